/*
 * Runs the patch updater, the client lock and the pack streamer against a local service and
 * watches what reaches the content, the overlays and the player. Tests publish files, start a
 * check by hand, by focus or at boot, and run frames until the work ends; errors come from
 * disturbing single addresses. Whether a pack took effect is read from an entry of known name that
 * it carries. Battle state and toasts are hooks of the fixture, so a test can begin a battle in
 * mid-sync. The last part draws the overlays in their states and taps their buttons.
 */
#include "content/archive_store.h"
#include "content/configuration.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/log.h"
#include "engine/platform.h"
#include "engine/ui_widgets.h"
#include "net/net_settings.h"
#include "tests/models/animation_fixture.h"
#include "tests/support/game_folders.h"
#include "tests/support/pictures.h"
#include "tests/support/preferences_in_memory.h"
#include "tests/support/run_until.h"
#include "tests/support/update_server.h"
#include "tools/sample_content/formats/bundle_file.h"
#include "updates/hotfix/hotfix_engine.h"
#include "updates/packs/resource_streamer.h"
#include "updates/patches/client_update_lock.h"
#include "updates/patches/patch_updater.h"
#include "updates/updates_outside.h"

#include <gmock/gmock.h>

using namespace lumivex;
using local_service::Disturbance;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// The pack's single entry has the given path, so IsMounted with that path tells whether this very
// pack was applied.
eng::Bytes PackOf(const std::string& path) { return sample::ContainerBundle({}, {{path, {1, 2, 3}}}); }
bool IsMounted(std::string_view path) {
    return LumivexDataManager::Instance()->Archives().LoadRawUnpacked(path, false).has_value();
}

void RunFrames(int count) {
    for (int frame = 0; frame < count; ++frame) eng::runFrame();
}

/// An updater and a streamer against a service, without archives and without the game around them.
class Updates : public testing::Test, protected UpdateServer {
protected:
    Updates() {
        // With 0.05 seconds a frame, waiting times in the game can be counted in frames: 40 frames
        // are two seconds.
        eng::clocks::fixFrameTime(0.05f);
        CurrentNetSettings().SetServiceUrl(service.Url());
        OutsideOfUpdates().InBattle = [this] { return inBattle; };
        OutsideOfUpdates().ShowToast = Listen();
        const eng::Ref<eng::Object> root = eng::Object::create("Root");
        root->add<LumivexDataManager>();
        updater = root->add<LumivexPatchUpdater>();
        streamer = root->add<WebGlResourceStreamer>();
    }
    ~Updates() override {
        // The objects go before the hooks and settings they use, and the hooks must go because
        // they hold this fixture.
        eng::clearScene();
        eng::clocks::fixFrameTime(0);
        OutsideOfUpdates() = {};
        CurrentNetSettings() = {};
    }

    LumivexPatchUpdater::StatusCallback Listen() {
        return [this](const std::string& message) { messages.push_back(message); };
    }
    // A failed ASSERT leaves just this helper; the test itself goes on.
    void WaitForEnd() {
        ASSERT_TRUE(RunUntil([&] { return !updater->IsUpdating; }));
    }
    void Check() {
        messages.clear();
        updater->StartBackgroundIncrementalCheck(Listen());
        WaitForEnd();
    }
    void WaitForStatus(std::string_view start) {
        ASSERT_TRUE(RunUntil([&] { return updater->Overlay().CurrentStatus().starts_with(start); }))
            << updater->Overlay().CurrentStatus();
    }
    void RegainFocus() const {
        // Focus counts as regained only after a loss, so both calls are needed.
        updater->focusChanged(false);
        updater->focusChanged(true);
    }
    static void Click(std::string_view button) { eng::findObject(button)->get<eng::Button>()->click(); }

    GameFolders folders;
    PreferencesInMemory preferences;
    eng::Ref<LumivexPatchUpdater> updater;
    eng::Ref<WebGlResourceStreamer> streamer;
    std::vector<std::string> messages;
    bool inBattle = false;
};

TEST_F(Updates, OnlyWhatDiffersIsDownloaded) {
    Publish("release.json", R"({"assetVersion":5})");
    Publish("bundles/a.pak", PackOf("a"));
    Publish("configs/b.json", "{}");
    Check();
    EXPECT_THAT(messages, ElementsAre("✓ Đã tự cập nhật & áp dụng Bản Vá Tự Cập Nhật Live #5 (2 gói)!"));
    EXPECT_TRUE(IsMounted("a"));

    // The number goes down but no file differs, so nothing is fetched and the text still names #5.
    Publish("release.json", R"({"assetVersion":4})");
    Check();
    EXPECT_THAT(messages,
                ElementsAre("✓ Đã đồng bộ dữ liệu tự cập nhật mới nhất (v5.4.9 • Bản Vá Live #5)!"));
    // The same two bytes in length, so only the digest shows that the file differs.
    folders.User("HotConfig/b.json", eng::bytesOf("[]"));
    Check();
    EXPECT_EQ(updater->LastDownloadedFileCount, 1);
    EXPECT_EQ(TryReadConfigText("b.json"), "{}");
    EXPECT_EQ(preferences->getInt("lx_patch_asset_ver"), 4);
    EXPECT_FALSE(updater->Overlay().Root());
}

TEST_F(Updates, AFailedFileIsNamedAndFetchedNextTime) {
    for (const bool inMemory : {false, true}) {
        // Each round has its own entry names, or packs mounted in the first round would satisfy
        // the second.
        const std::string tag = inMemory ? "memory" : "disk";
        updater->InMemoryMode = inMemory;
        Publish("release.json", inMemory ? R"({"assetVersion":20})" : R"({"assetVersion":1})");
        Publish("bundles/a.pak", PackOf("a" + tag));
        Publish("bundles/b.pak", PackOf("b" + tag));
        // The memory download meets a wrong digest.
        service.Disturb("/dl/bundles/a.pak",
                        Disturbance{.status = inMemory ? 200 : 500, .body = "0123456789"});
        Check();
        EXPECT_THAT(messages, ElementsAre(HasSubstr("còn thiếu 1 gói")));
        EXPECT_THAT(updater->Overlay().CurrentStatus(), testing::Not(HasSubstr("✓")));
        EXPECT_TRUE(IsMounted("b" + tag));
        service.Disturb("/dl/bundles/a.pak", std::nullopt);
        Check();
        EXPECT_TRUE(IsMounted("a" + tag));
    }
    Check();
    EXPECT_EQ(updater->LastDownloadedFileCount, 0);
}

TEST_F(Updates, AnOptionalCheckEndsQuietlyWithoutAManifest) {
    service.Disturb(kManifestPath, Disturbance{.status = 500});
    int done = 0;
    updater->StartBootAutoPatchCheck([&] { ++done; });
    // Both boot callbacks are called once each, 1 + 10, although the second arrives while the
    // first check runs. The interactive call joins too: it gets a request to wait and later the
    // closing text.
    updater->StartBootAutoPatchCheck([&] { done += 10; });
    updater->RunInteractivePatchCheck(Listen());
    WaitForEnd();
    EXPECT_EQ(done, 11);
    EXPECT_THAT(messages, ElementsAre("Đang tải bản vá tự cập nhật, vui lòng chờ giây lát...",
                                      "Đang sử dụng dữ liệu bản vá mới nhất đã lưu (v5.4.9)."));
    // Neither a page that is no JSON nor a version that is no number may disturb the player, so a
    // background check stays silent.
    for (const char* body : {"<html>", R"({"assetVersion":"new"})"}) {
        service.Disturb(kManifestPath, Disturbance{.status = 200, .body = body});
        Check();
        EXPECT_THAT(messages, IsEmpty());
    }
    EXPECT_EQ(done, 11);
}

TEST_F(Updates, RulesAreAppliedOnceAndOnlyWhenTheyChange) {
    int setUps = 0, notices = 0;
    OutsideOfUpdates().ApplyOccupationDefaults = [&] { ++setUps; };
    OutsideOfUpdates().OnLiveHotfixApplied = [&] { ++notices; };
    // Loading the configuration applies the rules as well. The counts show that a sync does not
    // announce or set up twice through this second way.
    const eng::Subscription link =
        LumivexDataManager::Instance()->ConfigurationLoaded.subscribe(ApplyHotfixToDataManager);
    Publish("configs/hotfix_rules.json", R"({"version":7})");
    Check();
    EXPECT_EQ(std::pair(setUps, notices), std::pair(1, 1));
    EXPECT_EQ(LumivexHotfixEngine().AppliedVersion, 7);
    RegainFocus();
    WaitForEnd();
    EXPECT_EQ(std::pair(setUps, notices), std::pair(1, 1));

    // An empty rules file is a change as well: it withdraws version 7 and leaves 0.
    Publish("configs/hotfix_rules.json", "");
    Check();
    EXPECT_EQ(std::pair(setUps, notices), std::pair(2, 2));
    EXPECT_EQ(LumivexHotfixEngine().AppliedVersion, 0);
}

TEST_F(Updates, AFirstDownloadWithoutArchivesOffersARetry) {
    // Only a patch pack is on offer, without a base archive, and that cannot start a game that has
    // none.
    Publish("bundles/a.pak", PackOf("a"));
    bool ready = false;
    updater->BeginRequiredBaseDownload([&] { ready = true; });
    WaitForStatus("LỖI ĐỊNH DẠNG MANIFEST");
    EXPECT_FALSE(ready);
    EXPECT_TRUE(eng::findObject("Btn_THỬ LẠI"));
}

TEST_F(Updates, AFailedRequiredDownloadWaitsForThePlayer) {
    Publish("base/extra.pde", PackOf("extra"));
    Publish("bundles/a.pak", PackOf("a"));
    Publish("bundles/b.pak", PackOf("b"));
    service.Disturb(kManifestPath, Disturbance{.status = 503});
    int ready = 0;
    updater->BeginRequiredBaseDownload([&] { ++ready; });
    WaitForStatus("KHÔNG THỂ KẾT NỐI MÁY CHỦ TẢI TÀI NGUYÊN: Lỗi mạng: HTTP 503\n");
    // 7 is valid JSON but no manifest. The failed download now waits for a tap, so regained focus
    // must not ask again; the count of two requests further down comes from the first attempt and
    // the tap.
    service.Disturb(kManifestPath, Disturbance{.status = 200, .body = "7"});
    RegainFocus();
    EXPECT_FALSE(RunUntil([&] { return ready > 0; }, 0.3));
    Click("Btn_THỬ LẠI");
    WaitForStatus("LỖI ĐỊNH DẠNG MANIFEST");
    EXPECT_EQ(RequestsTo(kManifestPath).size(), 2u);

    service.Disturb(kManifestPath, std::nullopt);
    // One missing pack stops the required download with a message, but a.pak is mounted, and
    // closing the overlay lets the game go on by calling ready once.
    service.Disturb("/dl/bundles/b.pak", Disturbance{.status = 404});
    Click("Btn_THỬ LẠI");
    WaitForStatus("TẢI TÀI NGUYÊN BỊ GIÁN ĐOẠN: Không tải được Gói vá lỗi trực tuyến b.pak");
    EXPECT_EQ(ready, 0);
    Click("Btn_ĐÓNG");
    EXPECT_EQ(ready, 1);
    EXPECT_TRUE(IsMounted("a"));
    EXPECT_FALSE(updater->IsUpdating || updater->Overlay().Root());
}

TEST_F(Updates, OnlyRegainedFocusOutsideABattleChecks) {
    // Focus that was not lost before starts nothing, nor does a return during a battle; hence a
    // single request in all.
    updater->focusChanged(true);
    inBattle = true;
    RegainFocus();
    EXPECT_FALSE(updater->IsUpdating);
    inBattle = false;
    RegainFocus();
    WaitForEnd();
    EXPECT_EQ(RequestsTo(kManifestPath).size(), 1u);
}

TEST_F(Updates, ASyncThatABattleOvertakesWaitsForItsEnd) {
    for (const bool inMemory : {false, true}) {
        const std::string entry = inMemory ? "memory" : "disk";
        updater->InMemoryMode = inMemory;
        Publish("bundles/a.pak", PackOf(entry));
        // The sync starts outside a battle, which then begins before further frames run. The
        // download may finish, but neither the mounting nor the overlay may come until the battle
        // ends. The 40 frames, two seconds, would let a premature mount show up.
        updater->RunInteractivePatchCheck({});
        inBattle = true;
        ASSERT_TRUE(RunUntil([&] { return updater->LastDownloadedFileCount == 1; }));
        RunFrames(40);
        EXPECT_FALSE(updater->Overlay().Root());
        EXPECT_FALSE(IsMounted(entry));
        inBattle = false;
        WaitForEnd();
        EXPECT_TRUE(IsMounted(entry));
    }
}

TEST_F(Updates, AnOutdatedClientIsLockedAndQuitsOnce) {
    ClientUpdateLock& lock = updater->Lock();
    // The demand for build 95 comes with status 500, so it must not lock the client.
    service.Disturb(kManifestPath, Disturbance{.status = 500, .body = R"({"minBuildNumber":95})"});
    EXPECT_TRUE(Await(VerifyClientIsLatestAsync()));
    service.Disturb(kManifestPath, std::nullopt);
    Publish("release.json", R"({"minBuildNumber":95})");
    Publish("bundles/a.pak", PackOf("a"));
    bool ready = false;
    updater->BeginRequiredBaseDownload([&] { ready = true; });
    WaitForEnd();
    // The gate takes the place of the overlay, and the base download ends without calling ready.
    EXPECT_TRUE(lock.Gate() && !updater->Overlay().Root());
    EXPECT_EQ(lock.LatestRequiredBuild(), 95);
    EXPECT_FALSE(Await(VerifyClientIsLatestAsync()));

    RunFrames(40);
    // A second demand replaces the stored requirement but must not cause a second quit: none has
    // come after the first two seconds, exactly one after three more. The version is trimmed, and
    // build 50 is raised to 94, the running one.
    lock.TriggerMandatoryClientUpdateLock(" 6.0 ", 50, true);
    updater->RunInteractivePatchCheck(Listen());
    EXPECT_EQ(lock.ForceQuitCount(), 0);
    RunFrames(60);
    EXPECT_EQ(lock.ForceQuitCount(), 1);
    EXPECT_EQ(std::pair(lock.LatestRequiredVersion(), lock.LatestRequiredBuild()),
              std::pair(std::string("6.0"), 94));
    EXPECT_FALSE(ready || updater->IsUpdating);
    EXPECT_THAT(RequestsTo("/dl/bundles/a.pak"), IsEmpty());

    lock.ResetForceUpdateLockForTesting();
    EXPECT_FALSE(lock.Gate());
    EXPECT_FALSE(Await(VerifyClientIsLatestAsync()));
}

TEST_F(Updates, TheBarShowsSmallProgressAndRoundsHalvesToEven) {
    DownloaderOverlay& overlay = updater->Overlay();
    overlay.SetUi("a", "b", 0.5f);
    EXPECT_EQ(overlay.CurrentStatus(), "a: b");
    overlay.BuildDownloaderOverlay();
    // A fill of 0.0005 is not drawn, and 0.005 is widened to 0.015. Percentages round halves to
    // the even number: 0.5 gives 0, 1.5 gives 2, 12.5 gives 12. A progress of 7 counts as 1.
    const std::tuple<float, float, const char*> cases[] = {{0.0005f, 0, "0%"},
                                                           {0.005f, 0.015f, "0%"},
                                                           {0.015f, 0.015f, "2%"},
                                                           {0.125f, 0.125f, "12%"},
                                                           {7, 1, "100%"}};
    for (const auto& [progress, width, percent] : cases) {
        overlay.SetUi("", "", progress);
        EXPECT_EQ(overlay.Dock().Fill->rectangle().anchorMax().x, width);
        EXPECT_EQ(overlay.Dock().Percent->text(), percent);
    }
}

TEST_F(Updates, APackIsAppliedUpToItsFault) {
    const auto failureOf = [](eng::ByteView pack) -> std::string {
        try {
            MountPackBytes("group", pack);
        } catch (const std::runtime_error& error) {
            return error.what();
        }
        return "";
    };
    const auto header = [](int version) {
        return eng::ByteWriter().add(std::string_view("LXPK")).add(version);
    };
    // Fewer than 16 bytes are passed over silently; from 16 on the magic is checked, and then the
    // version.
    EXPECT_EQ(failureOf(eng::Bytes(15)), "");
    EXPECT_EQ(failureOf(eng::Bytes(16)), "Invalid LXPK magic header");
    EXPECT_EQ(failureOf(header(2).zeros(12).bytes()), "Unsupported LXPK version 2");
    // Negative counts are read as none. With 11 bytes the third count lacks one byte, and reading
    // it must fail.
    EXPECT_EQ(failureOf(header(1).add(-1).add(-1).add(-1).bytes()), "");
    EXPECT_NE(failureOf(header(1).zeros(11).bytes()), "");
    // A huge count with an impossible length must end in an exception, not in a huge allocation or
    // a read past the data.
    for (const int length : {-1, 0x7FFFFFFF})
        EXPECT_NE(failureOf(header(1).add(0x7FFFFFFF).add(std::uint16_t{0}).add(length).zeros(9).bytes()),
                  "");

    eng::Bytes pack = sample::ContainerBundle({{"../pack.json", {'a', 0xFF}}},
                                              {{"first", {1}}, {"second", {2}}}, {{"known", 9}});
    eng::Bytes damaged = eng::gzip(pack);
    damaged.resize(damaged.size() / 2);
    EXPECT_NE(failureOf(damaged), "");
    // Without its last byte the pack breaks off in second. What came before stays: the config
    // file, the known entry and first. The config name loses its ../, and the invalid byte 0xFF
    // becomes U+FFFD.
    EXPECT_NE(failureOf(eng::ByteView(pack).first(pack.size() - 1)), "");
    EXPECT_EQ(TryReadConfigText("pack.json"), "a\uFFFD");
    EXPECT_TRUE(LumivexDataManager::Instance()->Archives().HasPdeEntry("known"));
    EXPECT_TRUE(IsMounted("first") && !IsMounted("second"));
    EXPECT_EQ(failureOf(eng::gzip(pack)), "");
    EXPECT_TRUE(IsMounted("second"));
}

using StreamedClips = AnimationTest;

TEST_F(StreamedClips, AFallbackGivesWayWhenThePackArrives) {
    eng::Object::create("Streamer")->add<WebGlResourceStreamer>();
    PutWeaponClip("smg_01", "stdidle");
    PutWeaponClip("smg_01", "stdreload");
    const auto hero = MakeHero();
    hero->WeaponAnimSet = "shotgun_01";
    // shotgun_01 has no clip yet, so the one of smg_01 is played. That choice must not be
    // remembered once the pack brings the right clip.
    hero->TriggerActionOverlay("stdreload", {});
    EXPECT_THAT(hero->ActiveActionClipName(), HasSubstr("smg_01"));

    const eng::Bytes clip = sample::ClipFile({{"skel_origin", {{}, {}}}});
    MountPackBytes("weapons", sample::ContainerBundle({}, {{WeaponClipPath("shotgun_01", "stdreload"),
                                                            sample::StoredCache(clip)}}));
    hero->TriggerActionOverlay("stdreload", {});
    EXPECT_THAT(hero->ActiveActionClipName(), HasSubstr("shotgun_01"));
}

class Packs : public Updates {
protected:
    /// The shard's file holds one entry of the same name.
    void AddShard(const std::string& group, const std::string& file, int part = 1, int totalParts = 1) {
        Publish("packs/" + file, PackOf(file));
        _shards.push_back(fmt::format(R"({{"group":"{}","file":"{}","part":{},"totalParts":{}}})", group,
                                      file, part, totalParts));
        // The whole manifest is published anew with each shard, so the last call leaves all of
        // them listed.
        Publish("packs/pack_manifest.json", R"({"shards":[)" + eng::join(_shards, ",") + "]}");
    }
    std::vector<std::string> FetchedFiles() const {
        std::vector<std::string> files;
        for (const local_service::ReceivedItem& item : service.Received()) {
            if (item.path.starts_with("/cdn/packs/") && !item.path.ends_with(".json"))
                files.push_back(item.path.substr(item.path.rfind('/') + 1));
        }
        return files;
    }
    void EnsureMap(const std::string& level) {
        const eng::RoutineHandle routine = streamer->run(streamer->CoEnsureGroupsForBattle(
            level, "Đảo", [this](float, const std::string& label) { messages.push_back(label); }));
        ASSERT_TRUE(RunUntil([&] { return !routine.running(); }));
    }

    std::vector<std::string> mounted;
    // Declared after the list, so the subscription ends before the list it fills is destroyed.
    eng::Subscription listening = streamer->OnPackGroupMounted.subscribe(
        [this](const std::string& group) { mounted.push_back(group); });

private:
    std::vector<std::string> _shards;
};

TEST_F(Packs, AMapNeedsItsSharedAndItsOwnGroups) {
    const auto groups = [&](const char* level) {
        return eng::join(streamer->GetRequiredGroupsForMap(level), " ");
    };
    // No manifest is loaded yet, so built-in lists answer. A blank level needs the shared group
    // alone, and the bare number 13 becomes map_level13.
    EXPECT_EQ(groups(" "), "02_combat_core");
    EXPECT_EQ(groups("13"), "02_combat_core map_level13");
    EXPECT_THAT(groups("LEVEL51"),
                StartsWith("02_combat_core map_level1 map_level3 map_level13 map_level17 map_level24 "));
    EXPECT_THAT(groups("level10004"), StartsWith("02_combat_core map_level10001"));
    EXPECT_THAT(groups("level10004"), HasSubstr("05_pets_wings_bosses"));
    AddShard("map_level17", "m17");
    // Running it loads the manifest. From then on map groups without a shard are left out: level51
    // keeps map_level17 of its long list, and the core group stays though it has no shard.
    EnsureMap("");
    EXPECT_EQ(groups("level51"), "02_combat_core map_level17");
}

TEST_F(Packs, TheBootStreamRetriesThenPatchesAndPrefetches) {
    int ready = 0;
    const auto waitForStage = [&](std::string_view stage) {
        return RunUntil([&] { return streamer->Overlay().Stage() == stage; });
    };
    streamer->BeginWebBootStream([&] { ++ready; });
    ASSERT_TRUE(waitForStage("KHÔNG THỂ TẢI DANH MỤC TÀI NGUYÊN WEB"));

    // The shards are listed out of order; the boot groups must still load by group and then by
    // part, ahead of the others.
    AddShard("03_weapons_arsenal", "weapons");
    AddShard("04_avatar_outfits", "outfits");
    AddShard("01_boot_lobby", "lobby2", 2, 2);
    AddShard("01_boot_lobby", "lobby1", 1, 2);
    AddShard("00_index_configs", "index");
    Publish("release.json", R"({"assetVersion":2})");
    Publish("bundles/good.pak", PackOf("good"));
    Publish("bundles/bad.pak", PackOf("bad"));
    Publish("configs/web.json", "{}");
    // A sound pack, but not the one the manifest describes, so its digest must keep it out while
    // good.pak is mounted.
    service.Disturb("/dl/bundles/bad.pak", Disturbance{.status = 200, .body = eng::textOf(PackOf("forged"))});
    service.Disturb("/cdn/packs/lobby2", Disturbance{.status = 200, .body = std::string(20, 'x')});
    Click("RetryBtn");
    ASSERT_TRUE(waitForStage("LỖI TẢI GÓI TÀI NGUYÊN KHỞI ĐỘNG"));
    EXPECT_EQ(streamer->Overlay().Dock().Detail->text(), "Không tải được lobby2: Invalid LXPK magic header");
    EXPECT_FALSE(streamer->IsBusyStreaming() || streamer->IsGroupLoaded("01_boot_lobby"));

    service.Disturb("/cdn/packs/lobby2", std::nullopt);
    Click("RetryBtn");
    ASSERT_TRUE(RunUntil([&] { return mounted.size() == 2; }));
    EXPECT_EQ(ready, 1);
    EXPECT_THAT(mounted, ElementsAre("04_avatar_outfits", "03_weapons_arsenal"));
    // The retry takes the boot groups from the start, index included. Outfits and weapons follow
    // afterwards, and only these two are announced as mounted.
    EXPECT_EQ(eng::join(FetchedFiles(), " "), "index lobby1 lobby2 index lobby1 lobby2 outfits weapons");
    EXPECT_TRUE(IsMounted("lobby2") && IsMounted("good") && !IsMounted("forged"));
    EXPECT_EQ(TryReadConfigText("web.json"), "{}");
    EXPECT_EQ(updater->LastDownloadedFileCount, 2);
    EXPECT_EQ(preferences->getInt("lx_patch_asset_ver"), 2);
    EXPECT_FALSE(streamer->Overlay().Root());
}

TEST_F(Packs, ABattleLoadsWholeGroupsAndEvictsOtherMaps) {
    AddShard("02_combat_core", "core");
    AddShard("map_level13", "m13a", 1, 2);
    AddShard("map_level13", "m13b", 2, 2);
    AddShard("map_level17", "m17");
    // Each half of the group fails once. Half a group must not count as loaded, and the core
    // group, mounted in the first round, must not be announced again.
    for (const char* broken : {"/cdn/packs/m13a", "/cdn/packs/m13b"}) {
        service.Disturb(broken, Disturbance{.status = 500});
        EnsureMap("level13");
        service.Disturb(broken, std::nullopt);
        EXPECT_FALSE(streamer->IsGroupLoaded("map_level13") || streamer->IsBusyStreaming());
        EXPECT_THAT(mounted, ElementsAre("02_combat_core"));
    }
    EnsureMap("level13");
    EXPECT_TRUE(streamer->IsGroupLoaded("MAP_level13"));
    EnsureMap("level13");
    EXPECT_EQ(messages.back(), "Tài nguyên bản đồ đã sẵn sàng!");

    // On loopback the download could end before the battle asks for it.
    service.Disturb("/cdn/packs/m17", Disturbance{.delayMilliseconds = 700});
    streamer->RequestGroupInBackground("map_level17");
    EnsureMap("level17");
    EXPECT_THAT(messages, testing::Contains("Đang đồng bộ gói map_level17..."));
    // The battle waits for the background download instead of starting a second one.
    EXPECT_EQ(RequestsTo("/cdn/packs/m17").size(), 1u);
    // Entering another map takes the entries of level13 away but keeps the shared group.
    EXPECT_TRUE(IsMounted("core") && IsMounted("m17") && !IsMounted("m13a"));
    EXPECT_FALSE(streamer->IsGroupLoaded("map_level13"));
}

class UpdatePictures : public PictureTest {
protected:
    /// Also checks that every text fits its rectangle.
    static eng::Bitmap Draw(const std::string& name) {
        eng::Bitmap picture = frame("updates_" + name);
        for (const eng::Ref<eng::Text>& text : eng::findComponents<eng::Text>()) {
            // A text may be shown smaller than its set size, so its preferred height is scaled by
            // the same ratio; one pixel is allowed for rounding.
            const float fitted =
                static_cast<float>(text->shownFontSize()) / static_cast<float>(text->fontSize());
            EXPECT_LE(text->preferredHeight() * fitted, text->rectangle().height() + 1)
                << name << ": " << text->text();
        }
        return picture;
    }
    static bool IsGold(const eng::Pixel& pixel) { return pixel.r > 220 && pixel.g > 170 && pixel.b < 110; }
};

TEST_F(UpdatePictures, TheThreeOverlaysInEachState) {
    setSize(1280, 720);
    const std::string transfer = "12.50 / 29.00 MB   •   3.20 MB/s";
    int retries = 0, closes = 0, quits = 0;
    DownloaderOverlay patches([&] { ++retries; }, [&] { ++closes; });
    patches.BuildDownloaderOverlay();
    patches.SetUi("", "Đang kết nối máy chủ vá lỗi tự động Cloudflare Edge...", 0.06f);
    Draw("patch_checking");
    patches.SetUi("", transfer, 0.43f);
    const eng::Bitmap downloading = Draw("patch_downloading");
    // A point of the fill, three pixels off its position. At 43 percent the fill must end left of
    // x = 640, the middle of the 1280 pixels.
    const glm::ivec2 bar = patches.Dock().Fill->object().position() - glm::vec3(0, 3, 0);
    EXPECT_TRUE(IsGold(downloading.at(bar.x, bar.y)));
    EXPECT_FALSE(IsGold(downloading.at(640, bar.y)));
    patches.SetUi("", "Đã cập nhật thành công Bản Thử (3 gói)!", 1);
    Draw("patch_done");
    patches.SetUi("", "Lỗi mạng: HTTP 503\nVui lòng kiểm tra Wi-Fi / 4G rồi bấm Thử Lại.", 0, true, true);
    Draw("patch_failed");
    setSize(1600, 720);
    Draw("patch_failed_20x9");
    TapOverlayButton("Btn_THỬ LẠI");
    TapOverlayButton("Btn_ĐÓNG");
    setSize(1280, 720);

    const eng::Ref<eng::Object> gate = BuildNonDismissibleForceUpdateGate([&] { ++quits; });
    Draw("forced_update");
    // The failed patch overlay still exists while the gate is up, so its retry callback must not
    // receive this tap: retries stays at 1 and only the quit counts.
    TapOverlayButton("Btn_THỬ LẠI");
    TapOverlayButton("Btn_THOÁT TRÒ CHƠI");
    EXPECT_THAT((std::array{retries, closes, quits}), ElementsAre(1, 1, 1));
    eng::destroy(gate);
    patches.DestroyOverlayNow();

    WebBootOverlay boot;
    boot.BuildBootOverlayUi([&] { ++retries; });
    boot.SetBootUi("", transfer, 0.43f, false);
    Draw("packs_downloading");
    boot.SetBootUi("", "Hoàn tất nạp dữ liệu tự cập nhật & giao diện gốc!", 1, false);
    Draw("packs_done");
    boot.SetBootUi("", "Vui lòng kiểm tra kết nối mạng và bấm Thử Lại.", 0, true);
    Draw("packs_failed");
    TapOverlayButton("RetryBtn");
    EXPECT_EQ(retries, 2);
    EXPECT_FALSE(eng::findObject("RetryBtn"));
}

} // namespace
