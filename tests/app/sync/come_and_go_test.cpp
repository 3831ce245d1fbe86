// Clients leave a match, join it late, lose their lines, pause, and so change hosts. WALK_SEED and
// WALK_EVENTS select another or a longer run:
//
//     WALK_SEED=7 WALK_EVENTS=60 build/quick/tests/app_tests --gtest_filter='*ComeAndGo*'

#include "battle/battle_controller.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/vote_kick.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "engine/clock.h"
#include "engine/random.h"
#include "engine/record.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "tests/support/game_fixture.h"
#include "tests/support/run_until.h"
#include "tests/support/second_client.h"
#include "tests/support/stalling_proxy.h"
#include "ui/rooms/room_state.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <map>
#include <memory>
#include <ostream>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

namespace lumivex {
namespace {

/// What everybody in the room should see alike. Blue and red are the room's teams.
struct SharedView {
    // IsPlaying needs the battle screen and a running battle at once, so a client that is still
    // loading or back in the lobby reports false. IsLoading isn't compared between clients;
    // HaveEnded() uses it to tell a player who sits in the room from one on his way into the
    // match.
    bool IsPlaying = false, IsLoading = false, HasEnded = false;
    // Winner is a room team's number. It stays 0 while the match runs, after a draw, and in a
    // free-for-all.
    int Members = 0, Winner = 0;
    // These are compared as text, entry by entry, so a single differing kill or card shows up in
    // the failure message.
    std::vector<std::string> Bots, Table, Objectives;
    std::vector<int> Scores;
    float Clock = 0;
    // Values that move between two looks. They are compared with one tolerance of 5, so Describe()
    // scales each kind to suit it.
    std::vector<float> Gauges;
};
// The view leaves the client's process as JSON, written by "look" and read back by Player::Look().
ENG_RECORD(SharedView, IsPlaying, IsLoading, HasEnded, Members, Winner, Bots, Table, Objectives, Scores,
           Clock, Gauges)

LumivexBattleController& Battle() { return *LumivexBattleController::Instance(); }
LiveRoom& Room() { return LumivexCloudOnlineService::Instance()->Room(); }

// A goal's owner is stored relative to the client: a blue player's Local and a red player's
// Opponents are the same team. This turns both into the same room team number, with 0 for nobody.
int RoomOwner(const BattleState& state, GoalOwner owner) {
    if (owner == GoalOwner::Nobody) return 0;
    return static_cast<int>(
        RoomTeamOfSide(state, owner == GoalOwner::Local ? BattleTeam::Local : BattleTeam::Opponents));
}

// Set by the subscription that "watchResult" makes. It keeps the last match's outcome until the
// next one, so Describe() reads it only once a match has ended.
bool hasWon = false;

// Turns this client's own perspective into the room's, so that equal matches give equal views.
// Whatever is stored by side is mapped to blue and red, and whatever can't be shared is left out.
SharedView Describe() {
    const BattleState& state = Battle().State();
    const GameMode mode = state.Setup->SelectedGameMode;
    const MatchProgress& match = *state.Match;
    const bool isMirrored = RoomTeamOfSide(state, BattleTeam::Local) != RoomTeam::Blue;
    SharedView view{.IsPlaying = GameDriver::screen() == ScreenState::Battle && match.InBattle,
                    .IsLoading = MobileUIManager::Instance()->Rooms().Queue.IsLoadingIntoBattle,
                    .HasEnded = match.IsMatchEnded,
                    .Members = static_cast<int>(Room().ActiveRoomMembers().size()),
                    .Scores = {match.ScoreBlue, match.ScoreRed},
                    .Clock = match.MatchTimeRemaining};
    // The blue fields hold the local side's values on every client. A red player with ScoreBlue 3
    // and ScoreRed 7 gives {7, 3}, just as a blue player with 7 and 3 does.
    if (isMirrored) std::swap(view.Scores[0], view.Scores[1]);
    // In a free-for-all they are the player's own and the best other's. The table has them all.
    if (mode == GameMode::FreeForAll) view.Scores.clear();
    // Flags earn up to 25 points a second.
    if (mode == GameMode::CaptureTheFlag && !match.IsMatchEnded) {
        // The exchange leaves Scores empty, so the exact comparison has nothing to object to. A
        // fifth of the score against a tolerance of 5 lets two clients differ by less than 25
        // points, one second's worth. Once the match has ended the scores are compared exactly
        // again.
        for (const int score : std::exchange(view.Scores, {}))
            view.Gauges.push_back(static_cast<float>(score) / 5);
    }
    // The winner comes from the result event and not from the scores, so a client that was told
    // the wrong outcome differs from the others even if its scores agree.
    if (match.IsMatchEnded && match.ScoreBlue != match.ScoreRed && mode != GameMode::FreeForAll)
        view.Winner =
            static_cast<int>(RoomTeamOfSide(state, hasWon ? BattleTeam::Local : BattleTeam::Opponents));

    // The own row bears the slot id, the same key under which the others list this player as a
    // remote one. Thus three clients produce the same three rows, though each has another player
    // as its local one.
    view.Table.push_back(fmt::format("{} {}:{}", Room().LocalRoomSlotId(), match.Kills, match.Deaths));
    for (const BotActor& actor : *state.Actors) {
        if (actor.IsRemoteOnlinePlayer) {
            view.Table.push_back(
                fmt::format("{} {}:{}", actor.RemoteOnlineSlotId, actor.Kills, actor.Deaths));
            // Remote players stay out of Bots, since each client has a different set of them.
            continue;
        }
        // In a free-for-all the sides are relative to each player and have no common room team, so
        // all bots get 0.
        const int team =
            mode == GameMode::FreeForAll ? 0 : static_cast<int>(RoomTeamOfSide(state, actor.Team));
        view.Bots.push_back(fmt::format("{} {} team {} class {} card {} mutant {}", actor.SyncedNpcId,
                                        actor.Name, team, NumberOf(actor.Occupation), actor.AvatarCardIndex,
                                        actor.MutantArchetype));
        // In the boss modes the bots' kills and deaths aren't compared, only the players'.
        if (!IsBossMode(*state.Setup))
            view.Table.push_back(fmt::format("{} {}:{}", actor.Name, actor.Kills, actor.Deaths));
    }
    // The local player's row comes first on each client, so the unsorted tables would differ even
    // in the same match. Objectives need no sorting, as they are added in a fixed order.
    for (auto* list : {&view.Bots, &view.Table}) std::ranges::sort(*list);

    const ModeGoals& goals = *state.Goals;
    const int zoneOwner = RoomOwner(state, goals.Domination.DomOwnerTeam);
    view.Objectives.push_back(fmt::format("zone {}", zoneOwner));
    for (const CtfFlagpoleState& pole : goals.Flags.CtfPoles)
        view.Objectives.push_back(
            fmt::format("pole {} {}", RoomOwner(state, pole.OwnerTeam), pole.IsHoistedTop));
    // Behind the result nobody sees the chest, and whoever returns only then doesn't get it any more.
    const bool hasChest = mode == GameMode::Treasure && !match.IsMatchEnded;
    if (hasChest) view.Objectives.push_back("chest " + goals.Treasure.TreasureCarrierDisplayName);
    view.Objectives.push_back(fmt::format("infected {}", goals.Zombies.ZombieInfectionStarted));
    if (IsBossMode(*state.Setup))
        view.Objectives.push_back(fmt::format("stage {}", goals.Boss.BossCurrentStage));
    if (mode == GameMode::Domination) {
        // The seconds left are stored by side like the scores and need the same swap.
        view.Gauges = {goals.Domination.DomBlueRemainingSeconds, goals.Domination.DomRedRemainingSeconds};
        if (isMirrored) std::swap(view.Gauges[0], view.Gauges[1]);
    }
    // In percent, so the tolerance means five points of the boss's health. As a bare ratio from 0
    // to 1 no difference would ever be noticed.
    if (IsBossMode(*state.Setup)) view.Gauges.push_back(100 * goals.Boss.ActiveBossHpRatio);
    // Without an active chest there is no gauge at all. If only one client has the chest, the
    // lists differ in length, and that counts as a difference too.
    if (const eng::Object* chest = goals.Treasure.TreasureChestGo; hasChest && chest && chest->active())
        view.Gauges.push_back(chest->position().x);
    return view;
}

/// Empty when both see the same.
std::string Difference(const SharedView& a, const SharedView& b) {
    // Puts both lists in one line, so that a failure shows what each side has.
    const auto texts = [](const char* what, const auto& one, const auto& other) {
        return one == other
                   ? ""
                   : fmt::format("{}: [{}] [{}]\n", what, fmt::join(one, ", "), fmt::join(other, ", "));
    };
    // The views are taken one after the other.
    const auto near = [](float one, float other) { return std::abs(one - other) < 5; };
    std::string difference = texts("bots", a.Bots, b.Bots) + texts("table", a.Table, b.Table) +
                             texts("objectives", a.Objectives, b.Objectives) +
                             texts("scores", a.Scores, b.Scores);
    if (a.HasEnded != b.HasEnded) difference += "only one has ended\n";
    if (a.Winner != b.Winner) difference += fmt::format("winner: {} {}\n", a.Winner, b.Winner);
    // After the end the clocks no longer matter, as each may have stopped at another moment.
    if (!a.HasEnded && !near(a.Clock, b.Clock)) difference += fmt::format("clock: {} {}\n", a.Clock, b.Clock);
    // Lists of different lengths are never equal here, whatever their values.
    if (!std::ranges::equal(a.Gauges, b.Gauges, near)) difference += texts("gauges", a.Gauges, b.Gauges);
    return difference;
}

/// A whole stay in a match in a moment, while the line is down.
void PassSeconds(int seconds) {
    // Twenty frames make a second, so an absence of 6 s is about 120 frames, run as fast as the
    // machine can.
    constexpr float kFrame = 0.05f;
    eng::clocks::fixFrameTime(kFrame);
    for (int frame = 0; frame < seconds / kFrame; ++frame) eng::runFrame();
    // The fixed step must not outlive this call, or the waits that follow would run on it as well.
    eng::clocks::fixFrameTime(0);
}

/// While the hero is dead, the respawn card lies over the buttons.
void TapAlive(const char* button) {
    RunUntil([] { return Battle().State().Vitals->PlayerAlive; });
    GameDriver::tap(button);
}

/// After a match the player is back in this room.
void Sit(const std::string& roomId) {
    RoomState& rooms = MobileUIManager::Instance()->Rooms();
    // A fresh model that knows only its id takes the place of whatever room the client had before.
    rooms.Practice.ActiveRoom = std::make_shared<V508PracticeRoomModel>();
    rooms.Practice.ActiveRoom->CloudRoomId = roomId;
    rooms.View = ArenaView::PracticeRoom;
}

// Carries out one command inside the client's own process; the test reaches it through
// Client.call("walk", ...). Only "look" returns text, the others an empty string. A command that
// can't be carried out throws instead of returning.
std::string Walk(const std::vector<std::string>& command) {
    const std::string& verb = command.at(0);
    if (verb == "look") return eng::toJson(Describe());
    if (verb == "enter") {
        Sit(command.at(1));
        if (!Await(Room().ConnectRoomWebSocketAsync(command.at(1), "practice", GameMode::TeamBattle, 0, "")))
            throw std::runtime_error("the room refused");
        // Returns as soon as loading has begun, not when the match is on the screen. Step() relies
        // on this to cut the line in between, and "load" waits for the rest.
        if (!RunUntil([] { return MobileUIManager::Instance()->Rooms().Queue.IsLoadingIntoBattle; }))
            throw std::runtime_error("the match was not entered");
    } else if (verb == "sit") {
        Sit(command.at(1));
    } else if (verb == "load") {
        if (!RunUntil([] { return GameDriver::screen() == ScreenState::Battle; }, 60))
            throw std::runtime_error("the match never began");
    } else if (verb == "leave") {
        // A running match is left through the pause card, as a player would. Behind the result
        // that way isn't taken, and the client is put back into the lobby directly.
        if (Battle().State().Match->IsMatchEnded) {
            Battle().EnterShowroomMode();
            ShowScreen(ScreenState::Lobby);
        } else {
            TapAlive("PauseBtn");
            GameDriver::tap("PExit");
        }
    } else if (verb == "kick") {
        // Takes the first allied bot and skips the vote itself. If there is none, the command does
        // nothing. The loop ends right after the kick, so it doesn't walk on over a list that the
        // kick may have changed.
        for (const BotActor& actor : *Battle().State().Actors) {
            // Of the opponents there are no votes.
            if (actor.IsRemoteOnlinePlayer || !actor.IsAlly()) continue;
            Battle().Modes().Votes().ExecuteKickPlayerFromMatch(actor.Name);
            break;
        }
    } else if (verb == "pause") {
        TapAlive("PauseBtn");
    } else if (verb == "resume") {
        TapAlive("PResume");
    } else if (verb == "pass") {
        PassSeconds(std::stoi(command.at(1)));
    } else if (verb == "watchResult") {
        // Static, so that the subscription outlives this call. A second "watchResult" replaces the
        // first one.
        static eng::Subscription result;
        result =
            Battle().Events().OnMatchFinished.subscribe([](bool localSideWon) { hasWon = localSideWon; });
    } else if (verb == "announce") {
        Room().SendRoomSyncAppearanceAsync();
    } else {
        // A misspelt command fails the test instead of passing as a step that did nothing.
        throw std::invalid_argument("unknown command " + verb);
    }
    return "";
}
// The initialiser registers the command when the program starts, before any test runs. Nobody
// reads the value.
[[maybe_unused]] const bool kOffered = SecondClient::offer("walk", Walk);

// A text that isn't a number counts as 0. With WALK_EVENTS at 0 the walk goes straight to the end
// of the match.
int NumberFromEnvironment(const char* name, int otherwise) {
    const char* const text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
}

struct WalkedMode {
    const char* Name;
    const char* Map;
    GameMode Mode;
};
// GoogleTest finds this by its name and signature and prints the mode's name instead of the raw
// bytes of the struct.
void PrintTo(const WalkedMode& mode, std::ostream* out) { *out << mode.Name; }

// Three clients in one room, each behind a line of its own that can be cut. The parameters are the
// mode and the delay of the room's messages in milliseconds. The test process holds no match
// itself; it gives orders, advances the service's time and compares what the clients report.
class ComeAndGo : public testing::Test,
                  protected WithLocalService,
                  public testing::WithParamInterface<std::tuple<WalkedMode, int>> {
protected:
    struct Player {
        explicit Player(int servicePort) : Line(servicePort), Client(Line.Url()) {}
        SharedView Look() {
            SharedView view;
            eng::json::readValue(eng::json::Document(Client.call("walk", {"look"})).root(), view);
            return view;
        }
        // Must stand before Client, whose constructor needs the line's address. It also makes the
        // line outlive the client on destruction.
        StallingProxy Line;
        SecondClient Client;
        // Tells whether the pause card is open, so that Resume() taps its button only when it is
        // there.
        bool IsPaused = false;
    };

    std::string Do(int player, const std::vector<std::string>& command) {
        return players.at(player)->Client.call("walk", command);
    }

    /// Waits until all see the same match.
    testing::AssertionResult Agree(double seconds = 20) {
        // Cleared at each attempt, so a failure reports only what still differed at the last look
        // and not what had settled before.
        std::string difference;
        const bool agree = RunUntil(
            [&] {
                std::vector<SharedView> views;
                for (const auto& player : players) views.push_back(player->Look());
                difference.clear();
                for (std::size_t i = 0; i < views.size(); ++i) {
                    // While the match runs, each client must count all three members. After the
                    // end some may have left the room already, so the number is ignored.
                    if (!views[i].IsPlaying || (!views[i].HasEnded && views[i].Members != std::ssize(views)))
                        difference += fmt::format("{} sees {} members\n", i, views[i].Members);
                    // All are compared with the first one. For the gauges and the clock this means
                    // that two others may lie almost 10 apart, one above the first and one below.
                    if (i > 0) difference += Difference(views[0], views[i]);
                }
                return difference.empty();
            },
            seconds);
        if (agree) return testing::AssertionSuccess();
        return testing::AssertionFailure() << story << difference;
    }

    void StartTogether(const WalkedMode& mode) {
        // Set before anybody connects, so the whole match runs with the delay.
        service.DelayRoomMessages(std::get<int>(GetParam()));
        for (const char* name : {"anna", "binh", "chi"}) {
            players.push_back(std::make_unique<Player>(service.Port()));
            players.back()->Client.enterLobby(name);
            // Must come before the match, or its result would be missed and hasWon would keep its
            // old value.
            players.back()->Client.call("walk", {"watchResult"});
        }
        roomId = players[0]->Client.call(
            "play", {"create", mode.Map, std::to_string(static_cast<int>(mode.Mode)), "3", "5"});
        for (const auto& player : players) {
            player->Client.call("walk", {"sit", roomId});
            player->Client.call("play", {"join", roomId});
        }
        players[0]->Client.call("play", {"start"});
        service.Advance(11); // past the countdown
        ASSERT_TRUE(Agree(60));
        // Only after all agree, so that everybody is there when the infection starts.
        if (mode.Mode == GameMode::Zombie) players[0]->Client.call("play", {"outbreak"});
    }

    // The line goes down first and comes back last. In between, the service and the client live
    // through the same span separately, each without hearing from the other.
    void BreakOff(int player, int seconds) {
        StallingProxy& line = players[player]->Line;
        line.SetDown(true);
        // A short one passes in real time.
        if (seconds > 5) service.Advance(static_cast<float>(seconds));
        Do(player, {"pass", std::to_string(seconds)});
        line.SetDown(false);
    }

    /// One after the other loses his line, until maybe nobody is left, and all return in another order.
    void BreakOffTogether(eng::Random& random) {
        constexpr int kSeconds = 6;
        std::vector<int> away{0, 1, 2};
        const auto shuffle = [&] {
            // Swaps each place with a random one at or below it. The upper bound of range() is
            // excluded, so i + 1 lets an entry stay where it is.
            for (int i = static_cast<int>(away.size()) - 1; i > 0; --i)
                std::swap(away[i], away[random.range(0, i + 1)]);
        };
        shuffle();
        // Two or three of them go. With three the room is left without anybody.
        away.resize(random.range(2, 4));
        // Whoever lost his line earlier passes the time again in each round. With three away, the
        // first misses 18 s, the second 12 s and the third 6 s, while the service advances by 18 s
        // in all.
        for (std::size_t count = 1; count <= away.size(); ++count) {
            players[away[count - 1]]->Line.SetDown(true);
            service.Advance(kSeconds);
            for (std::size_t i = 0; i < count; ++i) Do(away[i], {"pass", std::to_string(kSeconds)});
        }
        shuffle();
        story += fmt::format("{} are away together\n", fmt::join(away, ", "));
        for (const int player : away) {
            players[player]->Line.SetDown(false);
            // The condition never holds, so this is a plain wait of 2 s. In half the cases the
            // next one returns right behind, otherwise the one before has time to settle in.
            if (random.range(0, 2) == 0) RunUntil([] { return false; }, 2);
        }
    }

    /// Everything happens once before anything happens again.
    void Step(eng::Random& random) {
        // Negative, so that they can't be mistaken for a number of seconds in the same list.
        enum : int { Leave = -5, Load, Pause, Kick, Together }; // The others are breaks of so many seconds.
        // The list holds eight events, so the default walk of eight has each of them once, in an
        // order that the seed decides.
        if (eventsLeft.empty()) eventsLeft = {Leave, Load, Pause, Kick, Together, 2, 25, 60};
        const auto next = eventsLeft.begin() + random.range(0, static_cast<int>(eventsLeft.size()));
        // Copied before the erase below, which makes the iterator invalid.
        const int event = *next, player = random.range(0, static_cast<int>(players.size()));
        eventsLeft.erase(next);
        const auto tell = [&](const std::string& what) { story += fmt::format("{} {}\n", player, what); };
        // The card lies over the fight until it is closed, so a player who paused earlier must
        // resume before he does anything else. Other paused players stay paused, and must still
        // agree with the rest.
        Resume(player);
        if (event == Leave) {
            tell("leaves and joins late");
            Rejoin(player);
        } else if (event == Load) {
            tell("loses his line while he joins late");
            Rejoin(player);
            // "enter" has returned while the match is still loading. The line goes down now,
            // "load" finishes without it, and only then does it come back.
            players[player]->Line.SetDown(true);
            Do(player, {"load"});
            players[player]->Line.SetDown(false);
        } else if (event == Pause) {
            tell("pauses, and is away behind the card");
            Do(player, {"pause"});
            players[player]->IsPaused = true;
            BreakOff(player, 10);
        } else if (event == Together) {
            BreakOffTogether(random);
        } else if (event == Kick) {
            // What a guest decides holds until the host's next word.
            tell("kicks a bot");
            Do(player, {"kick"});
        } else {
            // A long walk may otherwise outlast the match.
            const bool lastsLongEnough = players[player]->Look().Clock > static_cast<float>(event) + 30;
            // A break of 60 s needs more than 90 s on the clock. With 80 s left it becomes one of
            // 2 s.
            const int seconds = lastsLongEnough ? event : 2;
            tell(fmt::format("is away for {} s", seconds));
            BreakOff(player, seconds);
        }
    }

    void Resume(int player) {
        // The flag is cleared along with the question, so a second call doesn't tap again.
        if (std::exchange(players[player]->IsPaused, false)) Do(player, {"resume"});
    }

    // Doesn't wait for the match to appear. Agree() does so afterwards.
    void Rejoin(int player) {
        Do(player, {"leave"});
        Do(player, {"enter", roomId});
    }

    /// The time is up for all, but one of them has no line just then, is only loading the match, or has no
    /// line before the next match has begun.
    enum class Absence { HasNoLine, IsLoading, MissesMore };
    void PlayToTheEnd(int absent, Absence absence) {
        constexpr float kSecondsLeft = 3; // The service notices a silent line only after the end.
        const bool isLoading = absence == Absence::IsLoading;
        story += fmt::format("the end, {} {}\n", isLoading ? "loaded by" : "without", absent);
        // With the remainder these are the two who stay: if 2 is absent, they are 0 and 1.
        const int other = (absent + 1) % static_cast<int>(players.size());
        Resume(absent);
        if (isLoading) Do(absent, {"leave"});
        // With 200 s on the clock the service jumps by 197, and the last three pass in real time.
        service.Advance(players[other]->Look().Clock - kSecondsLeft);
        Do(other, {"announce"});
        if (isLoading) {
            // He enters in the last second, so the match ends while he is still loading it.
            ASSERT_TRUE(RunUntil([&] { return players[other]->Look().Clock < 1; }, 20)) << story;
            Do(absent, {"enter", roomId});
        } else {
            players[absent]->Line.SetDown(true);
        }
        const int third = (absent + 2) % static_cast<int>(players.size());
        // The two who stayed must see the end while the third still can't.
        ASSERT_TRUE(
            RunUntil([&] { return players[other]->Look().HasEnded && players[third]->Look().HasEnded; }, 20))
            << story;
        // His line stays down, and his client still shows the old match as running. PlayAgain()
        // takes over from there.
        if (absence == Absence::MissesMore) return PlayAgain(absent, Stands::InTheFight);
        players[absent]->Line.SetDown(false);
        ASSERT_TRUE(RunUntil([&] { return HaveEnded(); }, 20)) << story;
        // Who was still loading may be back in the room instead of at the result. Agree() would
        // then never succeed, as it wants everybody on the battle screen.
        if (!isLoading) ASSERT_TRUE(Agree(5));
    }
    /// Whoever was too late for the result is back in the room.
    bool HaveEnded() const {
        // One player who still fights or loads makes this false.
        return std::ranges::all_of(players, [](const auto& player) {
            const SharedView view = player->Look();
            return view.HasEnded || (!view.IsPlaying && !view.IsLoading);
        });
    }

    /// The next match begins while one of them has no line, wherever he stands.
    enum class Stands { InTheRoom, AtTheResult, InTheFight };
    void PlayAgain(int absent, Stands place) {
        story += fmt::format("the next match begins without {}, who is in place {}\n", absent,
                             static_cast<int>(place));
        const auto returnToRoom = [&](int player) {
            if (players[player]->Look().IsPlaying) Do(player, {"leave"});
        };
        // At the result or in the fight he loses his line before the others leave, so he hears
        // nothing of it. In the room he first leaves the old match with his line intact, and is
        // cut off just before the start.
        if (place != Stands::InTheRoom) players[absent]->Line.SetDown(true);
        for (int player = 0; player < std::ssize(players); ++player) {
            if (player != absent || place == Stands::InTheRoom) returnToRoom(player);
        }
        players[absent]->Line.SetDown(true);
        for (int player = 0; player < std::ssize(players); ++player) {
            if (player != absent) players[player]->Client.call("play", {"start"});
        }
        const int other = (absent + 1) % static_cast<int>(players.size());
        ASSERT_TRUE(RunUntil([&] { return players[other]->Look().IsPlaying; }, 60)) << story;
        service.Advance(31); // They fight already.
        players[absent]->Line.SetDown(false);
        // When his line returns, he first has to learn that the old match is over.
        if (place == Stands::InTheFight)
            ASSERT_TRUE(RunUntil([&] { return players[absent]->Look().HasEnded; }, 20)) << story;
        // Nobody orders him to enter the new match. Agree() holds only if he gets there by himself
        // once he is back in the room.
        if (place != Stands::InTheRoom) returnToRoom(absent);
        ASSERT_TRUE(Agree(60));
    }
    void TearDown() override {
        // For failures whose own message doesn't carry the story, so that the steps before them
        // are known in any case.
        if (HasFailure()) fmt::print("{}", story);
    }

    std::vector<std::unique_ptr<Player>> players;
    std::vector<int> eventsLeft;
    // The story begins with the seed and grows with each step, so a failed walk can be read and
    // repeated.
    std::string roomId, story;
};

TEST_P(ComeAndGo, AllSeeOneAndTheSameMatch) {
    const WalkedMode& mode = std::get<WalkedMode>(GetParam());
    const int seed = NumberFromEnvironment("WALK_SEED", 1), events = NumberFromEnvironment("WALK_EVENTS", 8);
    // Each mode gets its own sequence. Both delays of a mode start from the same one, so they can
    // be compared.
    eng::Random random(seed * 100 + static_cast<int>(mode.Mode));
    const auto anybody = [&] { return random.range(0, static_cast<int>(players.size())); };
    story = fmt::format("WALK_SEED={}\n", seed);
    // A failed ASSERT in a called method returns only from that method. This wrapper ends the test
    // as well.
    ASSERT_NO_FATAL_FAILURE(StartTogether(mode));
    // A side may win by points.
    for (int event = 0; event < events && !HaveEnded(); ++event) {
        Step(random);
        ASSERT_TRUE(Agree());
    }
    // Any of the three kinds of absence, as the upper bound is excluded.
    if (!HaveEnded()) ASSERT_NO_FATAL_FAILURE(PlayToTheEnd(anybody(), Absence{random.range(0, 3)}));
    // Skipped after MissesMore, when the next match is running already. InTheFight can't be drawn
    // here, since it needs a client that still believes in the old match; only PlayToTheEnd() asks
    // for it.
    if (HaveEnded()) PlayAgain(anybody(), Stands{random.range(0, 2)});
}

constexpr WalkedMode kWalkedModes[]{{"TeamBattle", "LEVEL13", GameMode::TeamBattle},
                                    {"Domination", "LEVEL1", GameMode::Domination},
                                    {"CaptureTheFlag", "LEVEL7", GameMode::CaptureTheFlag},
                                    {"FreeForAll", "LEVEL13", GameMode::FreeForAll},
                                    {"BossRaid", "LEVEL10001", GameMode::BossRaid},
                                    {"Treasure", "LEVEL19", GameMode::Treasure},
                                    {"Zombie", "LEVEL38", GameMode::Zombie}};
// Seven modes with two delays make fourteen tests, named like TeamBattle0ms and TeamBattle200ms.
// The names must be unique and contain only letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(EveryMode, ComeAndGo,
                         testing::Combine(testing::ValuesIn(kWalkedModes), testing::Values(0, 200)),
                         [](const auto& info) {
                             return std::get<WalkedMode>(info.param).Name +
                                    std::to_string(std::get<int>(info.param)) + "ms";
                         });

} // namespace
} // namespace lumivex
