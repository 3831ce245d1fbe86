/*
 * Checks the store behind `Preferences` by reopening its file: what one instance wrote must be
 * read by the next, or by the same one while writing fails. A set changes the value in memory,
 * `endFrame` hands the frame over for writing, and `wait` lets that writing finish before a result
 * is checked. Failures are provoked with real means: a killed child process, a file size limit,
 * permissions and a path that can't exist. Those limits and rights belong to the whole process, so
 * each test that changes them puts them back itself.
 */
#include "engine/log.h"
#include "engine/object.h"
#include "engine/store.h"
#include "engine/text.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstring>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

using namespace eng;
using namespace std::string_literals;

TEST(Preferences, KeepsTypesOverRestarts) {
    const TempFolder folder;
    {
        Preferences store(folder / "p.db");
        EXPECT_TRUE(store.setInt("gold", -5));
        store.setFloat("volume", 0.1f);
        store.setFloat("whole", 5);
        store.setText("", "");
        // The key would break a statement that was pasted together from text, and the value has a
        // zero byte inside. The `s` suffix keeps the `x` behind that byte, which a plain C string
        // would lose.
        store.setText("profile_Đội's \"A\"; DROP TABLE entries", "tên\0x"s);
        store.setFlag("muted", true);
        store.setInt("gone", 1);
        store.endFrame();
        // Erased after the last `endFrame`, so only closing the store can still carry it to the
        // file.
        store.erase("gone");
    }
    Preferences store(folder / "p.db");
    EXPECT_EQ(store.getInt("gold"), -5);
    EXPECT_EQ(store.getFloat("volume"), 0.1f);
    EXPECT_EQ(store.getFloat("whole"), 5);
    EXPECT_EQ(store.getText("profile_Đội's \"A\"; DROP TABLE entries"), "tên\0x"s);
    EXPECT_TRUE(store.getFlag("muted"));
    // Missing differs from empty, and another type reads as the default.
    EXPECT_TRUE(store.has(""));
    EXPECT_EQ(store.getText("", "x"), "");
    EXPECT_FALSE(store.has("gone"));
    EXPECT_EQ(store.getText("gone", "x"), "x");
    EXPECT_EQ(store.getInt("volume", 7), 7);
    EXPECT_EQ(store.getText("gold", "x"), "x");
    EXPECT_EQ(store.getFloat("gold", 2), 2);
    // Setting a key with another type replaces the number instead of adding a second entry.
    store.setText("gold", "now text");
    EXPECT_EQ(store.getText("gold"), "now text");
    store.eraseAll();
    EXPECT_FALSE(store.has("gold"));
}

TEST(Preferences, SecondStartSaysWhatToDo) {
    const TempFolder folder;
    Preferences store(folder / "p.db");
    try {
        // The first store must still be open here, as that is what makes this constructor throw.
        Preferences second(folder / "p.db");
        FAIL() << "two programs share one store";
    } catch (const std::runtime_error& error) {
        EXPECT_TRUE(containsCaseless(error.what(), "already running")) << error.what();
        EXPECT_TRUE(containsCaseless(error.what(), "--data")) << error.what();
    }
    store.setInt("a", 1);
    store.endFrame();
    store.wait();
    // A set also reports whether earlier writing failed, so true here means that the refused
    // second start did not disturb the first store.
    EXPECT_TRUE(store.setInt("a", 2));
}

/// Writes frames until it is killed. In every frame the two long texts and the number agree.
[[noreturn]] void writeForEver(const std::string& file, int from) {
    Preferences store(file);
    for (int n = from;; ++n) {
        const std::string mark = format("{0:D8}", n);
        // The letter changes with the frame: for n = 28 it is 'a' + 2, a 'c'. A text mixed from
        // two frames would therefore show.
        store.setText("card", mark + std::string(200'000, static_cast<char>('a' + n % 26)) + mark);
        store.setInt("number", n);
        // Flushing in the middle of a frame must not make half of it permanent: "payment" is set
        // only afterwards, yet has to match "number" after a kill.
        store.flush();
        store.setText("payment", mark);
        store.endFrame();
        if (n % 3 == 0) store.wait();
    }
}

TEST(Preferences, AKillAtAnyMomentLeavesWholeFrames) {
    const TempFolder folder;
    const std::string file = folder / "p.db";
    int last = 0;
    // On a busy machine it takes more rounds, and longer ones, until the child has written enough.
    for (int round = 0; round < 25 || (last <= 25 && round < 200); ++round) {
        const pid_t child = fork();
        // The child never returns from this call, so it can't run the rest of the test. It counts
        // on from `last`, which makes the numbers grow over all rounds.
        if (child == 0) writeForEver(file, last + 1);
        // The delay grows from 3 ms in round 0 to about 45 ms in round 24, so the kill hits
        // different stages of opening and writing.
        std::this_thread::sleep_for(std::chrono::microseconds(3'000 + round * 1'733));
        kill(child, SIGKILL);
        // The child must be gone before the file is opened again, because a store that is still in
        // use is refused.
        waitpid(child, nullptr, 0);
        const Preferences store(file);
        const int n = store.getInt("number");
        // Equal is allowed, since the child may die before its first frame is stored. Smaller
        // would mean that a stored frame was lost.
        ASSERT_GE(n, last);
        last = n;
        if (n == 0) continue;
        const std::string mark = format("{0:D8}", n);
        ASSERT_EQ(store.getText("payment"), mark);
        ASSERT_EQ(store.getText("card"), mark + std::string(200'000, static_cast<char>('a' + n % 26)) + mark);
    }
    EXPECT_GT(last, 25) << "the child hardly wrote anything";
}

TEST(Preferences, AFullDiskIsReportedByTheNextSetAndRetriedLater) {
    const TempFolder folder;
    const std::string file = folder / "p.db";
    {
        Preferences store(file);
        store.setText("old", "kept");
        store.endFrame();
        store.wait();

        // By default this signal ends the process. Ignored, a write beyond the limit fails with an
        // error that the store can handle.
        signal(SIGXFSZ, SIG_IGN);
        rlimit before{};
        getrlimit(RLIMIT_FSIZE, &before);
        // Only the soft limit is lowered, so that it can be raised again below. The 300,000
        // characters can't fit into a file of 100,000 bytes.
        const rlimit full{100'000, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        const LogCapture log;
        // Still true, because the write that fails comes later. The next set is the first to
        // report it.
        EXPECT_TRUE(store.setText("profile", std::string(300'000, 'x')));
        store.endFrame();
        store.wait();
        // False speaks of the earlier write. The value itself is accepted and is found after the
        // restart below.
        EXPECT_FALSE(store.setInt("next", 1));
        EXPECT_FALSE(store.flush());
        EXPECT_TRUE(log.contains("[Preferences] writing failed"));
        EXPECT_EQ(store.getText("profile").size(), 300'000u); // the game goes on with it

        setrlimit(RLIMIT_FSIZE, &before);
        // No value is set again: this frame has to write everything that the failed one left over.
        store.endFrame();
        store.wait();
        EXPECT_TRUE(store.flush());
    }
    const Preferences store(file);
    EXPECT_EQ(store.getText("old"), "kept");
    EXPECT_EQ(store.getText("profile").size(), 300'000u);
    EXPECT_EQ(store.getInt("next"), 1);
}

TEST(Preferences, ADamagedFileIsBackedUp) {
    const TempFolder folder;
    // 5000 times 'x' is no database. Opening must keep these bytes under another name and start an
    // empty store.
    files::write(folder / "p.db", Bytes(5000, 'x'));
    {
        Preferences store(folder / "p.db");
        EXPECT_TRUE(store.setInt("a", 1));
    }
    EXPECT_EQ(Preferences(folder / "p.db").getInt("a"), 1);
    EXPECT_EQ(files::length(folder / "p.db.damaged-1"), 5000);
}

TEST(Preferences, FrameStoresWhatWasSetInIt) {
    const TempFolder folder;
    Preferences store(folder / "p.db");
    // `runFrame` ends the frame of the store that is installed here. It is taken out again before
    // the local variable goes out of scope.
    replacePreferences(&store);
    preferences().setText("card", "set in this frame");
    runFrame();
    store.wait();
    replacePreferences(nullptr);
    // Read while the store is open, as SQLite normally removes its write-ahead log when the last
    // connection closes.
    const auto written = files::readText(folder / "p.db-wal");
    ASSERT_TRUE(written);
    EXPECT_NE(written->find("set in this frame"), std::string::npos);
}

/// What was stored is still read where nothing more can be stored.
TEST(Preferences, SavingBeginsOnceThereIsSpaceAndGoesOnWhenItIsScarce) {
    const TempFolder folder;
    signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{0, before.rlim_max}, scarce{200'000, before.rlim_max};
    {
        const LogCapture log;
        // Set before the store is opened, so even creating the database fails at first.
        setrlimit(RLIMIT_FSIZE, &full);
        Preferences store(folder / "p.db");
        store.setInt("while full", 1);
        store.endFrame();
        store.wait();

        setrlimit(RLIMIT_FSIZE, &scarce);
        int kept = 0;
        for (char letter = 'a'; letter <= 'z'; ++letter) {
            // 26 texts of 40,000 characters make 1,040,000, over five times the limit. All can be
            // stored only if the space of earlier ones is used again.
            store.setText("profile", std::string(40'000, letter));
            store.endFrame();
            store.wait();
            kept += store.flush();
        }
        setrlimit(RLIMIT_FSIZE, &before);
        EXPECT_EQ(kept, 26);
    }
    EXPECT_EQ(Preferences(folder / "p.db").getInt("while full"), 1);
}

TEST(Preferences, AFullOrClosedFolderIsStillRead) {
    const TempFolder folder;
    const std::string file = folder / "p.db";
    const auto expectReadable = [&](const char* what) {
        const LogCapture log;
        Preferences store(file);
        EXPECT_EQ(store.getText("profile"), "kept") << what << ": " << log.text();
        store.setInt("next", 1);
        store.endFrame();
        store.wait();
        EXPECT_FALSE(store.flush()) << what;
        EXPECT_TRUE(log.contains("[Preferences]")) << what;
    };
    // The temporary is destroyed at the end of the statement, which writes the value and releases
    // the file.
    Preferences(file).setText("profile", "kept");

    signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{0, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    expectReadable("full");
    setrlimit(RLIMIT_FSIZE, &before);

    constexpr uid_t kNobody = 65534;
    chmod(folder.path().c_str(), 0555);
    chmod(file.c_str(), 0444);
    const bool root = geteuid() == 0;
    // Permission bits don't stop root, so the test gives up its effective user for a while.
    ASSERT_TRUE(!root || seteuid(kNobody) == 0);
    expectReadable("closed");
    // Comes before the `chmod`, which only the owner of the folder or root may do.
    ASSERT_TRUE(!root || seteuid(0) == 0);
    chmod(folder.path().c_str(), 0755);
}

TEST(Preferences, WithoutAFolderTheGameStillRuns) {
    // /dev/null is not a folder, so no file can be made below it, not even by root. Values then
    // live in memory only.
    Preferences store("/dev/null/p.db");
    EXPECT_FALSE(store.setInt("a", 1));
    EXPECT_EQ(store.getInt("a"), 1);
    store.endFrame();
    store.wait();
}

} // namespace
