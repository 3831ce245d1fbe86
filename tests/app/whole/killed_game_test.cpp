/*
 * Kills a playing client at a random moment and checks that the next sign-in brings back what it
 * had saved, or something later. The client takes the steps of kJourney on command, while a
 * Journal writes down its progress and marks what counts as saved. A new client on the same data
 * folder then signs in, and its progress must be among the journal's states since the last mark.
 * The local service runs through both lives of the game.
 */
#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "progression/profiles/class_slot.h"
#include "tests/app/whole/progress.h"
#include "tests/support/game_driver.h"
#include "tests/support/second_client.h"
#include "tools/local_service/service.h"
#include "ui/features.h"
#include "ui/rooms/room_state.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <iterator>
#include <random>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

namespace lumivex {
namespace {

using Game = GameDriver;
using Arguments = const std::vector<std::string>&;

/// Stands in the journal after a progress that the game believes the service to have.
constexpr const char* kSavedMark = "saved";

/// Writes down each progress that the game passes through, so that it can be read after the kill.
class Journal : public eng::Component {
public:
    explicit Journal(const std::string& file) : _file(file) {}

    void lateUpdate() override {
        // Nothing is written before the sign-in.
        LumivexCloudOnlineService* const cloud = SignedInCloud();
        if (!cloud) return;
        if (const std::string now = ProgressLine(); now != _last) {
            // The flush hands the line to the system at once; a line still in the stream's buffer
            // would be lost with the killed process.
            _file << (_last = now) << '\n' << std::flush;
            _marked = false;
        }
        // A state is marked once, and only when no change waits to be saved and no save is under
        // way. Until then the service may still have an older state.
        if (_marked || cloud->Profile().IsDirty() || cloud->Profile().IsSaveInFlight()) return;
        _file << kSavedMark << '\n' << std::flush;
        _marked = true;
    }

private:
    std::ofstream _file;
    std::string _last;
    bool _marked = false;
};

void WaitFor(const std::function<bool()>& condition) {
    if (!Game::runUntil(condition, 60)) throw std::runtime_error("the journey is stuck: " + Game::toast());
}

void QueueForAMatch() {
    Game::tap("BtnQuickMatch");
    WaitFor([] { return !SignedInCloud()->Room().ActiveRoomMembers().empty(); });
    // Hands the queue its whole waiting time in one tick, so the wait for other players is over at
    // once.
    Game::ui().Features().Arena.Queue.UpdateMatchmakingQueueTick(MatchmakingAutoBotFallbackSeconds);
    WaitFor([] { return Game::screen() == ScreenState::Battle; });
}

void EndTheMatch() {
    MatchProgress& match = *LumivexBattleController::Instance()->Staging().Match;
    match.PreMatchCountdownRemaining = 0;
    // A moment is left so that the match ends through its own clock.
    match.MatchTimeRemaining = 0.05f;
    WaitFor([] { return Game::shown("RBack"); });
}

void BuyAWeapon() {
    Game::tap("NavTab_3");
    const std::size_t weapons = LumivexGameSystems::Instance()->WeaponInventory.size();
    // The service's prices may rebuild the shelf under the finger.
    WaitFor([&] {
        // Looks the item up and taps again on each check until the inventory has grown, because a
        // rebuilt shelf can swallow a tap.
        Game::tap(Game::find("ShopBalanced2x3Grid")->child(1)->name() + "/Buy");
        return LumivexGameSystems::Instance()->WeaponInventory.size() > weapons;
    });
}

void EquipAnotherWeapon() {
    Game::tap("NavTab_1");
    Game::tap("BagCell_3");
    if (Game::shown("Close")) Game::tap("Close");
    // Read after the cell has been chosen, so that only the tap on the slot can account for a
    // change.
    const std::string before = ProgressLine();
    Game::tap("QuickWpnSlot_1");
    if (ProgressLine() == before) throw std::runtime_error("nothing was equipped");
}

// The order is binding: each step starts on the screen where the one before it ended. A run is
// therefore always played from the first step.
const struct {
    const char* Name;
    void (*Take)(Occupation occupation);
} kJourney[] = {
    {"register", [](Occupation) { Game::signIn("alice", true); }},
    {"create", [](Occupation occupation) { Game::createCharacter("Alice", occupation); }},
    {"queue", [](Occupation) { QueueForAMatch(); }},
    {"match", [](Occupation) { EndTheMatch(); }},
    {"first card", [](Occupation) { Game::tap("FlipCard_0"); }},
    {"second card", [](Occupation) { Game::tap("FlipCard_3"); }},
    {"return", [](Occupation) { Game::tap("RBack"); }},
    {"buy", [](Occupation) { BuyAWeapon(); }},
    {"equip", [](Occupation) { EquipAnotherWeapon(); }},
};
constexpr int kSteps = std::size(kJourney);

std::string StartJournal(Arguments arguments) {
    eng::Object::create("Journal")->add<Journal>(arguments.at(0));
    return "";
}

/// The step, the class, and whether the player then rests for longer than a save is put off.
std::string TakeStep(Arguments arguments) {
    kJourney[std::stoi(arguments.at(0))].Take(Occupation{std::stoi(arguments.at(1))});
    if (arguments.at(2) == "1") Game::run(1.3f);
    return "";
}

/// Signs in, enters the lobby and returns the progress as the sign-in brought it.
std::string ComeBack(Arguments arguments) {
    Game::signIn("alice", arguments.at(0) == "register");
    // Read before the lobby opens and compared again inside it, since entering must not alter what
    // the sign-in brought.
    std::string progress = ProgressLine();
    if (LumivexGameSystems::Instance()
            ->SavedClassSlots[LumivexGameSystems::Instance()->ActiveProfileOccupation()]
            .Created) {
        Game::tap("EnterExistingRoleBtn");
        WaitFor([] { return Game::screen() == ScreenState::Lobby; });
        if (ProgressLine() != progress) throw std::runtime_error("the lobby made it " + ProgressLine());
    } else {
        // If the kill came before a character was saved, creating one must still work. The
        // progress returned is the one from before.
        Game::createCharacter("Alice");
    }
    return progress;
}

// The initializer registers the commands before main starts. The variable itself is not read.
[[maybe_unused]] const bool kOffered = SecondClient::offer("startJournal", StartJournal) &&
                                       SecondClient::offer("takeStep", TakeStep) &&
                                       SecondClient::offer("comeBack", ComeBack);

/// The last progress that the game took for saved, and all that came after it.
std::vector<std::string> SinceTheLastSave(const std::string& journal) {
    // Stands for the time before the first save. If the journal holds A, saved, B, C, the mark
    // drops all before A and the result is A, B, C. The list is never empty, so there is always a
    // last state to keep.
    std::vector<std::string> states{"no character"};
    std::ifstream file(journal);
    for (std::string line; std::getline(file, line);) {
        if (line == kSavedMark)
            states.erase(states.begin(), states.end() - 1);
        else
            states.push_back(line);
    }
    return states;
}

/// LUMIVEX_KILL_SEEDS=100 runs that many seeds in place of the usual few.
std::vector<int> Seeds() {
    // The usual seeds 1, 5 and 8 strike during "create", "second card" and "equip", as the step is
    // the seed modulo the nine steps.
    const char* const wanted = std::getenv("LUMIVEX_KILL_SEEDS");
    if (!wanted) return {1, 5, 8};
    std::vector<int> seeds;
    // Text that is not a number counts as 0 and yields no seeds.
    for (int seed = 0; seed < eng::parseInt(wanted).value_or(0); ++seed) seeds.push_back(seed);
    return seeds;
}

using KilledGame = testing::TestWithParam<int>;

TEST_P(KilledGame, ComesBackWithAllThatItHadSaved) {
    const int fatalStep = GetParam() % kSteps;
    // Class, delay and rests are drawn from this one generator, so a seed repeats its choices,
    // though not the exact moment of the kill. The delay ranges from 1,000 microseconds to 1,999
    // shifted left by 8, which is 511,744.
    std::mt19937 random(static_cast<unsigned>(GetParam()));
    const std::string occupation = std::to_string(random() % kOccupationCount);
    // Spread over orders of magnitude, as the steps take from a millisecond to a second.
    const std::chrono::microseconds delay((1000 + random() % 1000) << (random() % 9));
    SCOPED_TRACE(
        eng::format("killed {0} us into \"{1}\"", static_cast<int>(delay.count()), kJourney[fatalStep].Name));

    // The received requests are kept because they tell later whether the registration arrived.
    const local_service::Service service({.keepReceived = true});
    const TempFolder folder;
    {
        SecondClient game(service.Url(), folder / "data");
        const auto take = [&](int step) {
            game.call("takeStep", {std::to_string(step), occupation, std::to_string(random() % 2)});
        };
        game.call("startJournal", {folder / "journal"});
        for (int step = 0; step < fatalStep; ++step) take(step);
        // Declared after `game` and so destroyed before it: the thread is joined, and the kill has
        // happened, before the client goes away, even if the remaining steps finish early.
        const std::jthread killer([&] {
            std::this_thread::sleep_for(delay);
            game.kill();
        });
        try {
            for (int step = fatalStep; step < kSteps; ++step) take(step);
        } catch (const std::runtime_error& failure) {
            // The call under way when the client dies fails with this message. Any other one means
            // that a step itself went wrong.
            EXPECT_THAT(failure.what(), testing::HasSubstr("did not answer"));
        }
    }

    SecondClient game(service.Url(), folder / "data");
    game.screen(); // Once it has started, the service has long had the last request of the killed game.
    // A kill in the first step can come before or after the registration, and the service's record
    // decides how to sign in.
    const bool registered =
        std::ranges::count(service.Received(), "/api/register", &local_service::ReceivedItem::path) > 0;
    const std::string progress = game.call("comeBack", {registered ? "login" : "register"});
    // States after the last mark are accepted too: the service may have stored a save whose answer
    // the game did not live to see.
    EXPECT_THAT(SinceTheLastSave(folder / "journal"), testing::Contains(progress));
}

INSTANTIATE_TEST_SUITE_P(Seed, KilledGame, testing::ValuesIn(Seeds()), testing::PrintToStringParamName());

} // namespace
} // namespace lumivex
