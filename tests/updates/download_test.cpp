/*
 * Runs the resumable download against a local HTTP service and checks what it leaves on disk, then
 * checks the size texts, manifest reading and version comparison as plain functions. The attempts
 * of a test share one FileDownload: bytes collect in a file with the suffix .part, and the
 * installed file must stay untouched until the whole content has passed. Tests of interruptions
 * disturb the service, expect a failure and then run a clean attempt, which must ask just for the
 * bytes still lacking.
 */
#include "updates/patches/file_download.h"

#include "tests/support/game_folders.h"
#include "tests/support/run_until.h"
#include "tests/support/update_server.h"
#include "updates/transfer.h"

#include <gmock/gmock.h>

#include <sys/resource.h>

#include <csignal>
#include <filesystem>

using namespace lumivex;
using local_service::Disturbance;

namespace {

class Download : public testing::Test, protected UpdateServer {
protected:
    static constexpr std::int64_t kSize = 400'000;
    static constexpr const char* kPath = "/dl/patches/file.bin";
    static constexpr const char* kInstalled = "the working file";

    Download() {
        // Numbered lines differ along the whole body, so bytes joined at a wrong offset cannot
        // equal the original.
        for (int line = 0; std::ssize(body) < kSize; ++line) body += std::to_string(line) + '\n';
        body.resize(kSize);
        Publish("patches/file.bin", body);
        download.File = {.FileName = "file.bin",
                         .Url = service.Url() + kPath,
                         .DestPath = folders.User("PdeData/file.bin", eng::bytesOf(kInstalled)),
                         .ExpectedSize = kSize,
                         .Sha256 = eng::upper(eng::sha256(eng::bytesOf(body)))};
    }
    ~Download() override { eng::clearScene(); }

    // Every attempt gets its own host object, while progress and result stay in the shared
    // download, so settings changed by a test carry over to the next attempt.
    eng::RoutineHandle Start() {
        struct Host final : eng::Component {};
        return eng::Object::create("Host")->add<Host>()->run(DownloadWithRangeResume(download));
    }
    bool Fetch() {
        const eng::RoutineHandle routine = Start();
        EXPECT_TRUE(RunUntil([&] { return !routine.running(); }));
        return download.Ok;
    }
    std::string Installed() const { return eng::files::readText(download.File.DestPath).value_or(""); }
    std::string Part() const { return download.File.DestPath + ".part"; }
    void LeavePart(std::string_view bytes) const { eng::files::write(Part(), eng::bytesOf(bytes)); }
    std::string LastRange() const { return RequestsTo(kPath).back().headers["range"]; }

    /// After a failed attempt: nothing is damaged, and the next one continues where the part file ends.
    void ExpectResume() {
        EXPECT_EQ(Installed(), kInstalled);
        // Read before the next attempt, which removes the part file. A missing file has length -1,
        // so both it and an empty one lead to a request without a range; 133333 held bytes lead to
        // bytes=133333-.
        const std::int64_t held = eng::files::length(Part());
        service.Disturb(kPath, std::nullopt);
        EXPECT_TRUE(Fetch());
        EXPECT_EQ(LastRange(), held > 0 ? eng::format("bytes={0}-", held) : "");
        EXPECT_TRUE(Installed() == body);
        EXPECT_FALSE(eng::files::exists(Part()));
        eng::files::write(download.File.DestPath, eng::bytesOf(kInstalled));
    }

    GameFolders folders;
    std::string body;
    FileDownload download;
};

TEST_F(Download, ACutConnectionFailsAndResumes) {
    for (const bool described : {true, false}) {
        // The second round gives neither size nor digest, so the broken connection itself must be
        // taken as the failure.
        if (!described) download.File.ExpectedSize = 0, download.File.Sha256.clear();
        for (const std::int64_t cut : {std::int64_t{0}, std::int64_t{1}, kSize / 3, kSize - 1}) {
            SCOPED_TRACE(cut);
            service.Disturb(kPath, Disturbance{.cutAfterBytes = cut});
            EXPECT_FALSE(Fetch());
            EXPECT_EQ(std::max<std::int64_t>(eng::files::length(Part()), 0), cut);
            ExpectResume();
        }
    }
}

TEST_F(Download, AStoppedOrStalledOneResumes) {
    service.Disturb(kPath, Disturbance{.bytesPerSecond = kSize / 4});
    std::string shown;
    download.ShowProgress = [&](const std::string& detail, float) { shown = detail; };
    eng::RoutineHandle routine = Start();
    ASSERT_TRUE(RunUntil([&] { return eng::files::length(Part()) > 0 && shown.ends_with("KB/s"); }));
    routine.stop();
    EXPECT_THAT(shown, testing::HasSubstr(" / 390.6 KB   •   "));
    ExpectResume();

    service.Disturb(kPath, Disturbance{.delayMilliseconds = 60'000});
    // The answer would come after 60 seconds, so the stall limit ends the attempt first. The limit
    // must go back up before the resuming attempt, which could otherwise stall too.
    download.StallSeconds = 0.05f;
    EXPECT_FALSE(Fetch());
    download.StallSeconds = 30;
    ExpectResume();
}

TEST_F(Download, AFullDiskFailsAndResumes) {
    rlimit unlimited{};
    getrlimit(RLIMIT_FSIZE, &unlimited);
    // Writing past RLIMIT_FSIZE raises SIGXFSZ, which would end the test process; ignored, the
    // write just returns an error, as on a full disk.
    const auto previous = std::signal(SIGXFSZ, SIG_IGN);
    // Without a size and a digest, only the failed write shows that the file is short.
    download.File.ExpectedSize = 0;
    download.File.Sha256.clear();
    for (const rlim_t room : {kSize / 2, kSize - 1}) {
        // Only the soft limit drops. The hard limit stays, as a process without privileges could
        // not raise it again.
        const rlimit limited{room, unlimited.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limited);
        const bool ok = Fetch();
        setrlimit(RLIMIT_FSIZE, &unlimited);
        EXPECT_FALSE(ok);
        EXPECT_EQ(eng::files::length(Part()), static_cast<std::int64_t>(room));
        ExpectResume();
    }
    std::signal(SIGXFSZ, previous);
}

TEST_F(Download, AWrongFileIsDiscarded) {
    // Same length with other content, one byte short, and four bytes too long. Such a part file
    // must go, because continuing it could never give the right digest.
    for (const std::string& served : {std::string(kSize, 'x'), body.substr(1), body + "more"}) {
        Publish("patches/file.bin", served);
        EXPECT_FALSE(Fetch());
        EXPECT_EQ(Installed(), kInstalled);
        EXPECT_EQ(eng::files::length(Part()), -1);
    }
}

TEST_F(Download, OneWithoutASizeIsLimited) {
    download.File.ExpectedSize = 0;
    download.File.Sha256.clear();
    download.MaxUnsizedBytes = kSize - 1;
    EXPECT_FALSE(Fetch());
    EXPECT_EQ(eng::files::length(Part()), -1);
    download.MaxUnsizedBytes = kSize;
    EXPECT_TRUE(Fetch());
}

TEST_F(Download, PartFilesThatCannotBeContinuedStartAgain) {
    // The part already holds every byte, so a range from 400000 would start past the end.
    LeavePart(body);
    EXPECT_TRUE(Fetch());
    EXPECT_EQ(LastRange(), "");

    LeavePart("stale");
    // The service sends the whole file despite the range; appending it would give stale followed
    // by the body.
    service.Disturb(kPath, Disturbance{.ignoreRange = true});
    EXPECT_TRUE(Fetch());
    EXPECT_TRUE(Installed() == body);

    LeavePart("damaged");
    EXPECT_TRUE(Fetch()) << "without another tap";
    EXPECT_TRUE(Installed() == body);

    // An error answer must not touch the held bytes, but 416 says that the range cannot be served.
    // The part file is then dropped, so the attempt after it can start from zero.
    LeavePart("kept");
    service.Disturb(kPath, Disturbance{.status = 503, .body = "busy"});
    EXPECT_FALSE(Fetch());
    EXPECT_EQ(eng::files::readText(Part()), "kept");
    service.Disturb(kPath, Disturbance{.status = 416});
    EXPECT_FALSE(Fetch());
    EXPECT_FALSE(eng::files::exists(Part()));
}

TEST_F(Download, ALocalFileIsCopiedAndChecked) {
    download.File.Url = "FILE://" + folders.User("a b.bin", eng::bytesOf("other"));
    EXPECT_FALSE(Fetch());
    EXPECT_EQ(Installed(), kInstalled);
    download.File.Url = "file://" + eng::replaceAll(folders.User("a b.bin", eng::bytesOf(body)), " ", "%20");
    EXPECT_TRUE(Fetch());
    EXPECT_TRUE(Installed() == body);
}

TEST_F(Download, AnEmptyFileArrivesWhenItsDigestIsGiven) {
    Publish("patches/file.bin", "");
    // An empty result counts only when the digest of no bytes vouches for it, since size 0 means
    // that no size was given.
    download.File.ExpectedSize = 0;
    download.File.Sha256.clear();
    EXPECT_FALSE(Fetch());
    EXPECT_EQ(Installed(), kInstalled);
    download.File.Sha256 = eng::sha256({});
    EXPECT_TRUE(Fetch());
    EXPECT_EQ(eng::files::length(download.File.DestPath), 0);
    EXPECT_TRUE(IsFileSatisfied(download.File.DestPath, 0, download.File.Sha256));
}

TEST_F(Download, AFileSatisfiesWhatItsEntryGives) {
    const std::string file = download.File.DestPath;
    EXPECT_TRUE(IsFileSatisfied(file, 0, ""));
    EXPECT_FALSE(IsFileSatisfied(file, 3, ""));
    EXPECT_FALSE(IsFileSatisfied(file, 0, "00"));
    EXPECT_FALSE(IsFileSatisfied(content.path(), 0, "00"));
    EXPECT_FALSE(IsFileSatisfied(folders.User("empty", {}), 0, ""));
    // 125829120 bytes are 120 * 1024 * 1024. At this length the size alone decides, as the digest
    // 00 cannot match.
    std::filesystem::resize_file(file, 125'829'120);
    EXPECT_TRUE(IsFileSatisfied(file, 125'829'120, "00"));
}

TEST(Transfer, TextsNameSizesAndSpeeds) {
    EXPECT_EQ(FormatDownloadStatsText(-1, 0, 0.5f), "0.0 KB");
    EXPECT_EQ(FormatDownloadStatsText(524'288, 1'048'576, 2048), "0.50 / 1.00 MB   •   2 KB/s");
    EXPECT_EQ(FormatDownloadStatsText(2'097'152, 0, 3'145'728), "2.00 MB   •   3.00 MB/s");
    // The total is raised to the received count, 2000 / 1024 giving 2.0, and a speed of 100 bytes
    // a second is shown as 1 KB/s.
    EXPECT_EQ(FormatDownloadStatsText(2000, 1000, 100), "2.0 / 2.0 KB   •   1 KB/s");
    EXPECT_EQ(AppendCacheBuster("File:///a"), "File:///a");
    EXPECT_THAT(AppendCacheBuster("http://a/b?c"), testing::MatchesRegex("http://a/b\\?c&t=[0-9]+"));
}

TEST(Manifest, NamesAndAddressesStayInsideTheGame) {
    const GameFolders folders;
    // A name keeps just its last part, after either kind of slash: ../../x/one.json becomes
    // one.json. Entries that leave no usable name, lack an address or use ftp or ws are skipped.
    const JsonValue root = PdeMiniJson::Deserialize(R"({"hotConfigs":[7,{"name":"a"},
        {"name":"../../x/one.json","url":"https://a/1"},{"name":"..\\two.json","url":"http://a/2"},
        {"name":"a/..","url":"http://a"},{"name":".","url":"http://a"},{"name":"a/","url":"http://a"},
        {"name":"..\u0000x","url":"http://a"},{"name":"b","url":"ftp://a/b"},{"name":"c","url":"ws://a/b"},
        {"name":"local","url":"file:///etc/hosts"}]})");
    const auto destinations = [&](std::string_view manifestUrl) {
        const PatchManifest manifest = ReadPatchManifest(root, manifestUrl).value();
        std::vector<std::string> paths;
        for (const PendingOtaFile& file : manifest.Files)
            paths.push_back(file.DestPath.substr(eng::files::dataFolder().size()));
        return eng::join(paths, " ");
    };
    EXPECT_EQ(destinations("https://a/manifest.json"), "/HotConfig/one.json /HotConfig/two.json");
    // A file address is taken only if the manifest itself came from one.
    EXPECT_EQ(destinations("file:///manifest.json"),
              "/HotConfig/one.json /HotConfig/two.json /HotConfig/local");
}

TEST(Manifest, OnlyANewerVersionOrBuildLocks) {
    EXPECT_EQ(CompareSemVer("v5.4.10", "5.4.9"), 1);
    EXPECT_EQ(CompareSemVer("5.4", "5.4.x.0"), 0);
    EXPECT_EQ(CompareSemVer(" ", "0"), -1);
    // The running build is 94 and its version 5.4.9. A real false switches the demand off, the
    // text no does not; an unmet version without a build number reports 94.
    const std::pair<const char*, int> requiredBuilds[] = {
        {"{}", 0},
        {R"({"minBuildNumber":95,"minSupportedClientVersion":"1","forceClientUpdate":"no"})", 95},
        {R"({"minBuildNumber":95,"forceClientUpdate":false})", 0},
        {R"({"minBuildNumber":"soon","minSupportedClientVersion":" 5.4.9 "})", 0},
        {R"({"minSupportedClientVersion":5.5})", 94},
    };
    for (const auto& [json, build] : requiredBuilds) {
        const auto required = FindUnmetClientRequirement(PdeMiniJson::Deserialize(json));
        EXPECT_EQ(required ? required->Build : 0, build) << json;
    }
}

} // namespace
