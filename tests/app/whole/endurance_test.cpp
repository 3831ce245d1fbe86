/*
 * Plays the same round of ten matches twice and compares what the process holds after each: open
 * descriptors, threads, heap and live engine objects. The first round fills the caches, so growth
 * during the second points to matches that left something behind. Each match leads from the hub
 * into a short fight and a drawn picture, and back to the hub with the room connection closed, so
 * both censuses are taken in the same situation.
 */
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "engine/asset.h"
#include "engine/clock.h"
#include "engine/input.h"
#include "engine/mesh.h"
#include "engine/random.h"
#include "engine/scene/lifetime.h"
#include "engine/texture.h"
#include "tests/app/rooms/rooms_fixture.h"
#include "tests/support/address_sanitizer.h"
#include "tests/support/peak_memory.h"

#include <fmt/format.h>

#include <filesystem>
#include <malloc.h>
#include <map>

#ifdef LUMIVEX_ADDRESS_SANITIZER
extern "C" std::size_t __sanitizer_get_current_allocated_bytes();
#endif

namespace {

using namespace lumivex;

constexpr std::int64_t kMegabyte = 1 << 20;

/// How much of each kind of resource the process holds.
using Census = std::map<std::string, std::int64_t>;

std::int64_t EntriesOf(const char* folder) {
    // The empty iterator is the end, so this counts the entries. Reading /proc/self/fd takes a
    // descriptor itself, in both censuses alike.
    return std::distance(std::filesystem::directory_iterator(folder), {});
}

std::int64_t HeapBytes() {
#ifdef LUMIVEX_ADDRESS_SANITIZER
    // The sanitizer brings its own allocator, which mallinfo2 does not describe.
    return static_cast<std::int64_t>(__sanitizer_get_current_allocated_bytes());
#else
    const struct mallinfo2 heap = mallinfo2();
    // Blocks in use within the arenas, and the large ones that are mapped on their own.
    return static_cast<std::int64_t>(heap.uordblks + heap.hblkhd);
#endif
}

const char* KindOf(const eng::RefTarget* thing) {
    if (dynamic_cast<const eng::Object*>(thing)) return "objects";
    if (dynamic_cast<const eng::Component*>(thing)) return "components";
    if (dynamic_cast<const eng::Texture*>(thing)) return "textures";
    if (dynamic_cast<const eng::Material*>(thing)) return "materials";
    if (dynamic_cast<const eng::Mesh*>(thing)) return "meshes";
    return "other assets";
}

Census TakeCensus() {
    // In whole megabytes, the heap comes under the same limit of ten as the other kinds.
    Census census{{"descriptors", EntriesOf("/proc/self/fd")},
                  {"threads", EntriesOf("/proc/self/task")},
                  {"heap megabytes", HeapBytes() / kMegabyte}};
    for (const eng::RefTarget* thing : eng::detail::liveTargets()) ++census[KindOf(thing)];
    return census;
}

class Endurance : protected DrawsOnMainThread, public RoomsTest {
protected:
    /// Ten matches, one of each mode, each from the hub and back to it.
    void playRound() {
        // Every round draws the same maps, so that it finds the caches filled.
        int seed = 0;
        for (int card = 0; card < 5; ++card) {
            eng::random().seed(++seed);
            tap("HubPlate_Battlefield");
            tap(fmt::format("CTMed_{}", card));
            tap("BtnChienTruongReady");
            tap("BtnEnterNow");
            ASSERT_TRUE(waitForMembers(1));
            skipQueueWait();
            ASSERT_NO_FATAL_FAILURE(play());
        }
        for (int subMode = 0; subMode < 3; ++subMode) {
            // Seeds 6 to 8, after the battlefield's five. The expedition and the park go on with
            // the numbers of seed 8.
            eng::random().seed(++seed);
            tap("HubPlate_Zombie");
            tap(fmt::format("ZombieSubMode_{}", subMode));
            tap("BtnEnterZombieNow");
            ASSERT_NO_FATAL_FAILURE(play());
        }
        tap("HubPlate_Expedition");
        tap("BtnVienChinhTaoDoi");
        ASSERT_TRUE(waitForMembers(1));
        getReady("BtnVcLobbyReady");
        tap("BtnEnterVienChinh");
        ASSERT_NO_FATAL_FAILURE(play());

        tap("HubPlate_Park");
        tap("BtnParkAutoEnter");
        ASSERT_NO_FATAL_FAILURE(play());
    }

    void play() {
        ASSERT_TRUE(waitForBattle());
        // Counts the mode that was really set up, so a button leading to the wrong mode shows in
        // the test's check of kPlayedModes.
        ++matchesByMode[battle().Setup->SelectedGameMode];
        battle().Match->PreMatchCountdownRemaining = 0;
        eng::feed::key(eng::Key::W, true);
        eng::feed::key(eng::Key::MouseLeft, true);
        run(4);
        eng::feed::key(eng::Key::W, false);
        eng::feed::key(eng::Key::MouseLeft, false);
        // Drawing hands the match's textures and meshes to the renderer.
        drawPicture("endurance", 640, 360);
        if (battle().Setup->SelectedGameMode == GameMode::Park) {
            tap("BtnLeaveParkNow");
        } else {
            ASSERT_NO_FATAL_FAILURE(finishMatch());
        }
        goToHub();
    }

    static void goToHub() {
        for (const char* back : {"BtnVcLobbyBack", "BtnVienChinhBrowserClose", "BtnBackToSkyHub"}) {
            // Each tap may uncover the next button of the list. Those that are not shown are
            // passed over, as the page reached depends on the mode.
            if (shown(back)) tap(back);
        }
        // A room connection that is still open would be counted among the descriptors.
        ASSERT_TRUE(runUntil([] { return shown("HubPlate_Park") && !room().IsRoomWsConnected(); }));
    }

    std::map<GameMode, int> matchesByMode;
};

TEST_F(Endurance, TwentyMatchesLeaveNothingBehind) {
    ASSERT_NO_FATAL_FAILURE(playRound());
    const Census first = TakeCensus();
    ASSERT_NO_FATAL_FAILURE(playRound());
    const Census second = TakeCensus();
    for (const GameMode mode : kPlayedModes) EXPECT_GE(matchesByMode[mode], 2) << static_cast<int>(mode);
    for (const auto& [kind, count] : second) {
        // A kind that turns up only in the second round has no first count; at() then throws and
        // the test fails.
        fmt::print("{:>16}: {} after ten matches, {} after twenty\n", kind, first.at(kind), count);
        // Whatever each match left behind would add at least ten.
        EXPECT_LT(count, first.at(kind) + 10) << kind;
    }
    ExpectPeakMemoryWithinBudget();
}

} // namespace
