/*
 * Checks that the clients of one room keep a common match: clocks, scores, results, objectives,
 * bots and the coming and going of members. A test sits down as host or guest, edits the fake
 * room's record and member list, starts a match, raises room events and runs frames, then compares
 * the battle state and the sent messages with what that seat should have. The record is what a
 * joiner or a returning player reads, the events are what a running match hears. Scores and owners
 * travel as the blue team sees them, so in team modes a red guest must swap them both on arrival
 * and on sending.
 */
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/treasure.h"
#include "battle/modes/vote_kick.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/skills/boss_skills.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/synced_id.h"
#include "battle/state/touch_input.h"
#include "battle/sync/objective_sync.h"
#include "models/effects/vfx_instance.h"
#include "net/room_actions.h"
#include "net/service_clock.h"
#include "progression/profiles/class_profile.h"
#include "tests/battle/sync/hostile_member.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

namespace lumivex {
namespace {

using testing::ElementsAre;

class RoomSync : public testing::Test, protected OnlineMatch {
protected:
    using OnlineMatch::Run;

    // The hero's side comes first, whatever its colour: a red guest in a room standing at 3 to 5
    // reads 5 and 3.
    std::pair<int, int> Scores() { return {state.Match->ScoreBlue, state.Match->ScoreRed}; }
    void Hit(BotActor& victim, const ActorHit& hit) {
        Battle().Combat().ToActors().ApplyBotDamage(victim, hit);
    }
    // Wraps the payload in an objective message whose scores keep their defaults, for tests that
    // are about the objective alone.
    void ReceivePayload(const OnlineObjectiveStatePayload& payload) {
        ReceiveObjective({.objectiveJson = eng::toJson(payload)});
    }
    // Decodes the newest objective message. At least one must have been sent since the list was
    // last cleared, as back() on an empty list is undefined.
    OnlineObjectiveStatePayload SentPayload() {
        OnlineObjectiveStatePayload payload;
        eng::json::readValue(eng::json::Document(Room.Sent<RoomObjectiveSync>().back().objectiveJson).root(),
                             payload);
        return payload;
    }

    BattleState& state = State();
};

TEST_F(RoomSync, AJoinerTakesTheRoomsClocks) {
    constexpr std::int64_t kArrival = 1'000'000;
    struct Case {
        RoomStatus Status;
        float CountdownLeft, MatchLeft, Countdown, Clock;
        float Age = 0; ///< of the room's record, when the match is loaded; 0 is unknown
    };
    // The age of the record is taken off its clocks. A countdown of 9 that is 4 seconds old leaves
    // 5; one of 3 that is 23 old ended 20 seconds ago, so the match of 480 stands at 460; 120
    // left, 20 old, gives 100. Without an age the limits show: 0.05 counts as no countdown and
    // gives the full 10, 0.2 is raised to 0.35, 25 is cut to 10, and 1.5 seconds of match become
    // 2. A waiting room's figures are ignored for 10 and 600.
    for (const Case& c :
         {Case{RoomStatus::Countdown, 9, 0, 5, 480, 4}, Case{RoomStatus::Countdown, 3, 0, 0, 460, 23},
          Case{RoomStatus::Playing, 0, 120, 0, 100, 20}, Case{RoomStatus::Countdown, 0.05f, 0, 10, 480},
          Case{RoomStatus::Countdown, 0.2f, 0, 0.35f, 480}, Case{RoomStatus::Countdown, 25, 0, 10, 480},
          Case{RoomStatus::Playing, 5, 1.5f, 0, 2}, Case{RoomStatus::Playing, 5, 120, 0, 120},
          Case{RoomStatus::Waiting, 5, 120, 10, 600}}) {
        Sit(kGuest);
        Room.meta =
            CloudRoomDto{.status = c.Status,
                         .scoreBlue = 3,
                         .scoreRed = 5,
                         .countdownRemainingSec = c.CountdownLeft,
                         .matchRemainingSec = c.MatchLeft,
                         .matchDurationSec = 480,
                         .serverNowMs = c.Age > 0 ? kArrival - static_cast<std::int64_t>(c.Age * 1000) : 0};
        // Has to come before the start, which compares this time with serverNowMs to get the
        // record's age.
        SetServiceTime(kArrival);
        Start({.Map = kFlatFloor, .SkipCountdown = false});
        // Loading the test's own match takes a moment too.
        const float tolerance = c.Age > 0 ? 2 : 0;
        EXPECT_NEAR(state.Match->PreMatchCountdownRemaining, c.Countdown, tolerance) << c.MatchLeft;
        EXPECT_NEAR(state.Match->MatchTimeRemaining, c.Clock, tolerance) << c.MatchLeft;
        const bool previousMatch = c.Status == RoomStatus::Waiting;
        // The guest is red, so the room's 3 to 5 reads 5 to 3 for him. A waiting room still shows
        // the points of its last match, which must not be carried over.
        EXPECT_EQ(Scores(), previousMatch ? std::pair(0, 0) : std::pair(5, 3));
    }
}

// Two frames of 7 seconds have to take 14 off the clock while connected, or this client would fall
// behind the room. Without a connection a long frame hardly moves it.
TEST_F(RoomSync, TheClockKeepsUpWithTheOthersThroughLongFrames) {
    for (const bool connected : {true, false}) {
        StartAs(kHost);
        Room.connected = connected;
        const float before = state.Match->MatchTimeRemaining;
        const float usual = FrameSeconds();
        SetFrameTime(7);
        Frames(2);
        // Restored inside the loop, because the next round reads FrameSeconds() as the usual
        // length.
        SetFrameTime(usual);
        EXPECT_NEAR(before - state.Match->MatchTimeRemaining, connected ? 14 : 0, connected ? 0.01f : 0.5f);
    }
}

// The waiting room still records stage 3 and 3 points from the raid before. Taken at their word
// they would end the new raid in its first moments instead of beginning it at stage 1.
TEST_F(RoomSync, ARaidDoesNotInheritTheVictoryOfThePreviousOne) {
    Sit(kHost);
    Room.meta = CloudRoomDto{.status = RoomStatus::Waiting, .scoreBlue = 3, .bossStage = 3};
    Start({.Map = "LEVEL10001", .Mode = GameMode::BossRaid});
    Run(0.5f);
    EXPECT_FALSE(state.Match->IsMatchEnded);
    EXPECT_EQ(state.Goals->Boss.BossCurrentStage, 1);
}

TEST_F(RoomSync, TheResultIsReadFromTheLocalSeat) {
    struct Case {
        int Seat;
        GameMode Mode;
        int Winner;
        bool Won;
        int LocalScore;
    };
    // The room says 4 to 9 and team 2 wins in team battle. The host reads a defeat with 4, the
    // guest a victory with 9. In a raid the members share a side, so the guest there wins with
    // team 1 and keeps the 4 unswapped.
    for (const Case& c :
         {Case{kHost, GameMode::TeamBattle, 2, false, 4}, Case{kGuest, GameMode::TeamBattle, 2, true, 9},
          Case{kGuest, GameMode::BossRaid, 1, true, 4}}) {
        StartAs(c.Seat, c.Mode);
        Run(0.3f);
        Room.Sent<RoomObjectiveSync>().clear();
        // Late enough in the match for the result to be believed at once; an early one may be held
        // back, as the next test shows.
        state.Match->MatchTimeRemaining = 20;
        // The room has never heard of them.
        if (c.Mode == GameMode::TeamBattle) state.Match->ScoreBlue = state.Match->ScoreRed = 10;
        Room.OnRoomMatchResult.raise({.winnerTeam = c.Winner, .scoreBlue = 4, .scoreRed = 9});
        EXPECT_EQ(Won, c.Won) << static_cast<int>(c.Mode);
        EXPECT_EQ(state.Match->ScoreBlue, c.LocalScore) << static_cast<int>(c.Mode);
        // The local 10 to 10 gives way to the room's result and must not be reported back after
        // it.
        EXPECT_TRUE(Room.Sent<RoomObjectiveSync>().empty());
    }
    StartAs(kHost, GameMode::Park);
    Room.OnRoomMatchResult.raise({.winnerTeam = 1});
    EXPECT_FALSE(Won);
}

// A victory at 999 points arrives when the match has barely begun. As long as the other member's
// frames keep coming, here every half second for 4 seconds, he is evidently still playing and the
// result waits. Once he has been silent for another 4 seconds it is accepted.
TEST_F(RoomSync, AnEndThatCanNotBeTrueYetWaitsUntilTheOthersStop) {
    for (const GameMode mode : {GameMode::TeamBattle, GameMode::Zombie, GameMode::BossRaid}) {
        StartAs(kGuest, mode, 1);
        ReceiveFrame(Standing({-12, 0, 1}));
        Room.OnRoomMatchResult.raise({.winnerTeam = 1, .scoreBlue = 999});
        for (int i = 0; i < 8; ++i) {
            Run(0.5f);
            ReceiveFrame(Standing({-12, 0, 1}));
        }
        EXPECT_FALSE(state.Match->IsMatchEnded) << static_cast<int>(mode);
        EXPECT_LT(Scores().first + Scores().second, 20) << static_cast<int>(mode);
        Run(4);
        EXPECT_TRUE(state.Match->IsMatchEnded) << static_cast<int>(mode);
    }
}

// A reported score is weighed against the time played, and an impossible one is dropped whole
// rather than cut down. With 597 seconds left, 99 points are refused and the score stays 0; with
// 400 left they are taken. In domination 149 is still too much at 500 and possible at 400.
TEST_F(RoomSync, NoSideIsAheadOfWhatItCanHaveDone) {
    struct Case {
        GameMode Mode;
        float Clock;
        int Claimed, Taken;
    };
    for (const Case& c :
         {Case{GameMode::TeamBattle, 597, 99, 0}, Case{GameMode::TeamBattle, 400, 99, 99},
          Case{GameMode::CaptureTheFlag, 597, 990, 0}, Case{GameMode::CaptureTheFlag, 400, 990, 990},
          Case{GameMode::Domination, 500, 149, 0}, Case{GameMode::Domination, 400, 149, 149}}) {
        StartAs(kGuest, c.Mode);
        state.Match->MatchTimeRemaining = c.Clock;
        ReceiveObjective({.scoreBlue = c.Claimed,
                          .objectiveJson = eng::toJson(OnlineObjectiveStatePayload{.domBlueRem = 2})});
        EXPECT_EQ(state.Match->ScoreRed, c.Taken) << static_cast<int>(c.Mode) << c.Clock;
        // The macro's two arguments are the comparisons "< 3" and "c.Taken > 0". The clock of 2
        // sent for blue belongs to the guest's opponents, and it may be taken only together with
        // the score.
        if (c.Mode == GameMode::Domination)
            EXPECT_EQ(state.Goals->Domination.DomRedRemainingSeconds<3, c.Taken> 0);
    }
}

// The host compares a guest's claim with where his last frame put him: 30 units from the pole it
// is ignored, 2 units from it the flag is his.
TEST_F(RoomSync, AGuestTakesNoFlagFromAfar) {
    StartAs(kHost, GameMode::CaptureTheFlag);
    const CtfFlagpoleState& pole = state.Goals->Flags.CtfPoles.at(0);
    const FlagReport taken{pole.Index, GoalOwner::Opponents};
    ReceiveFrame(Standing(pole.Position + eng::kRight * 30.0f));
    ReceivePayload({.flags = {taken}});
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Nobody);
    ReceiveFrame(Standing(pole.Position + eng::kRight * 2.0f));
    ReceivePayload({.flags = {taken}});
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Opponents);
}

// The host keeps his own recent capture against old news, but this must not lock out a guest who
// really stands at the pole. The hero walks off first, which leaves the guest alone there.
TEST_F(RoomSync, AGuestCanTakeTheFlagThatTheHostHasJustTaken) {
    StartAs(kHost, GameMode::CaptureTheFlag);
    const CtfFlagpoleState& pole = state.Goals->Flags.CtfPoles.at(0);
    PlaceHero(pole.Position + eng::kRight * 2.0f);
    Input().ObjectiveInteractQueued = true;
    ASSERT_TRUE(RunUntil([&] { return pole.OwnerTeam == GoalOwner::Local; }, 1));
    Frames();
    PlaceHero({45, 0.2f, -45});
    ReceiveFrame(Standing(pole.Position));
    ReceivePayload({.flags = {{pole.Index, GoalOwner::Opponents}}});
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Opponents);
}

// The holding clock starts at 180. If the guest ran it down as well, his figure would drift from
// the host's between reports.
TEST_F(RoomSync, OnlyTheHostCountsTheHoldingTime) {
    for (const int seat : {kHost, kGuest}) {
        StartAs(seat, GameMode::Domination);
        state.Goals->Domination.DomOwnerTeam = GoalOwner::Local;
        Run(2);
        EXPECT_EQ(state.Goals->Domination.DomBlueRemainingSeconds < 179, seat == kHost);
    }
}

// Losing the connection leaves the guest playing by himself with 40 points and 30 kills. On his
// return the room's record replaces these, bots' kills included: 0 to 3 from his red seat, 2
// kills, and 400 seconds on the clock.
TEST_F(RoomSync, WhoeverReturnsForgetsWhatHeHasPlayedAlone) {
    StartAs(kGuest, GameMode::TeamBattle, 2);
    Room.meta->status = RoomStatus::Playing;
    Room.meta->scoreBlue = 3;
    Room.members[1].kills = 2;
    // The connected state has to be seen for a few frames before the loss, so that this counts as
    // a break in a running match.
    Frames(2);
    // The pause card doesn't hide the loss, nor the return.
    Battle().SetPaused(true);
    Room.connected = false;
    Frames(2);
    EXPECT_EQ(state.Actors->Count(), 3);
    state.Match->ScoreBlue = 40;
    state.Match->Kills = 30;
    Npc(0).Kills = 9;
    Room.meta->matchRemainingSec = 400;
    Room.connected = true;
    Frames(2);
    EXPECT_EQ(Scores(), std::pair(0, 3));
    EXPECT_EQ(state.Match->Kills, 2);
    EXPECT_EQ(Npc(0).Kills, 0);
    EXPECT_NEAR(state.Match->MatchTimeRemaining, 400, 1);
    EXPECT_FALSE(state.Actors->FindRemotePlayer(kHost)) << "he may have stopped meanwhile";
    // The first frame heard after the return puts the host's hero back; until then the member list
    // alone isn't enough.
    ReceiveFrame(Standing(eng::kZero));
    EXPECT_TRUE(state.Actors->FindRemotePlayer(kHost));
}

// The other member has left meanwhile, so nobody can send the current state and the room's record
// is the only source. The hero's lonely owner, Opponents, is dropped for the recorded one. The
// score is checked with "at least" because he, as host, counts on from 50 during the second that
// follows.
TEST_F(RoomSync, WhoeverReturnsFirstCountsOnFromWhereTheOthersWere) {
    StartAs(kHost, GameMode::Domination);
    Room.meta->status = RoomStatus::Playing;
    Room.meta->matchRemainingSec = state.Match->MatchTimeRemaining = 400;
    Frames(2);
    Room.connected = false;
    Frames(2);
    state.Goals->Domination.DomOwnerTeam = GoalOwner::Opponents;
    Room.members.pop_back();
    Room.meta->scoreBlue = 50;
    Room.meta->objectiveJson = eng::toJson(
        OnlineObjectiveStatePayload{.domOwner = GoalOwner::Local, .domBlueRem = 110, .domRedRem = 180});
    Room.connected = true;
    Run(1);
    EXPECT_GE(state.Match->ScoreBlue, 50);
    EXPECT_EQ(state.Goals->Domination.DomOwnerTeam, GoalOwner::Local);
}

// The opposite of the tests before: he was alone already, so nobody played on without him and his
// own progress is the match. The carried chest and his 12 kills survive although the room's list
// says 4 kills.
TEST_F(RoomSync, WhoeverPlaysAloneKeepsWhatHeHasDoneDuringABreakAndTellsTheRoom) {
    StartAs(kHost, GameMode::Treasure);
    Room.meta->status = RoomStatus::Playing;
    Room.members.pop_back();
    Room.OnRoomRosterUpdated.raise();
    // Marks the match as one without company. Otherwise the member who has just left would still
    // count as recent, and the room's record might take precedence.
    state.Match->LastCompanyAt = kNever;
    PlaceHero(eng::kZero);
    state.Goals->Treasure.PlayerCarryingTreasure = true;
    Room.connected = false;
    Frames(2);
    EXPECT_TRUE(state.Goals->Treasure.PlayerCarryingTreasure);
    state.Match->Kills = 12;
    Room.members[0].kills = 4;
    Room.Sent<RoomObjectiveSync>().clear();
    Room.states.clear();
    // The connection is back but still busy for two frames, so the first messages have to wait and
    // must not be lost.
    Room.connected = Room.isBusy = true;
    Frames(2);
    Room.isBusy = false;
    Run(0.5f);
    ASSERT_FALSE(Room.states.empty()) << "it takes him for dead";
    EXPECT_TRUE(Room.states[0].actionFlags & kActionAlive);
    ASSERT_FALSE(Room.Sent<RoomObjectiveSync>().empty());
    EXPECT_EQ(SentPayload().treasureCarrierSlot, kHost);
    EXPECT_EQ(state.Match->Kills, 12);
}

TEST_F(RoomSync, WhoeverBecomesTheHostBeforeItsFirstSnapshotBeginsWhereTheMatchIs) {
    // Makes the guest the host the way a room does when the first member leaves: the list shrinks,
    // the role changes, and then the roster event tells the match.
    const auto loseHost = [&] {
        Room.members.erase(Room.members.begin());
        Room.host = true;
        Room.OnRoomRosterUpdated.raise();
    };
    Sit(kGuest);
    Room.meta->status = RoomStatus::Playing;
    Room.meta->bossStage = 2;
    Start({.Map = "LEVEL10001", .Mode = GameMode::BossRaid});
    // No snapshot has arrived, so the raid's stage can come only from the record. The first boss
    // is dead in the list and that of stage 2 alive; starting from stage 1 would undo the room's
    // progress.
    loseHost();
    std::vector<std::pair<int, bool>> bosses;
    for (const BotActor& actor : *state.Actors) {
        if (actor.IsBoss) bosses.emplace_back(actor.SyncedNpcId, actor.Alive);
    }
    EXPECT_THAT(bosses, ElementsAre(std::pair(0, false), std::pair(SyncedIdOfStage(2, 0), true)));

    Sit(kGuest, 3);
    Room.members[1].team = Room.team = RoomTeam::Blue;
    Room.meta->status = RoomStatus::Playing;
    // The same for a zombie match whose outbreak is under way. A new host who knew no mutants
    // would see one side empty and could end the match at once, so a bot has to become a mutant.
    Room.meta->objectiveJson =
        eng::toJson(OnlineObjectiveStatePayload{.survivors = 3, .mutants = 2, .outbreak = true});
    Start({.Map = kFlatFloor, .Mode = GameMode::Zombie, .Bots = 3, .Players = 5});
    loseHost();
    Run(1);
    EXPECT_FALSE(state.Match->IsMatchEnded);
    EXPECT_TRUE(Npc(0).IsMutant);
}

// The clock runs out while he is away, with him 100 points ahead. For 20 seconds he gets no
// result, as the room may know a different one. If he returns, the record counts and he has lost 0
// to 7; if he is still away 11 seconds later, his own score decides and he wins.
TEST_F(RoomSync, WhoeverIsAwayWaitsAWhileForTheRoomsResult) {
    for (const bool returns : {true, false}) {
        StartAs(kGuest, GameMode::TeamBattle, 2);
        Room.meta->status = RoomStatus::Playing;
        Room.meta->matchRemainingSec = 100;
        Frames(2);
        Room.connected = false;
        Frames(2);
        state.Match->ScoreBlue = 100;
        state.Match->MatchTimeRemaining = 0.05f;
        Run(20);
        EXPECT_FALSE(state.Match->IsMatchEnded);
        Room.connected = returns;
        Room.meta->status = RoomStatus::Waiting;
        Room.meta->matchNo = 1;
        Room.meta->scoreBlue = 7;
        Run(returns ? 0.1f : 11);
        EXPECT_EQ(Won, !returns);
        if (returns) EXPECT_EQ(Scores(), std::pair(0, 7));
    }
}

TEST_F(RoomSync, WhoeverFightsFollowsTheRoomFromMatchToMatch) {
    constexpr int kOwn = 4, kOfTheRoom = 9;
    struct Case {
        const char* Record;
        RoomStatus Status;
        int MatchNo;
        bool Ends, RepeatsStart;
        int Score; ///< that he sees afterwards
    };
    // The match number rises when a match ends, so number and status together tell what became of
    // match 1. Waiting at 1 means the room missed its start, which is repeated. Playing at 1 is
    // the same match, with the room's score. Waiting at 2 holds the result of match 1. Waiting at
    // 3 or playing at 2 has already moved on: his match ends, but with his own 4, since the
    // recorded 9 belongs to another match.
    for (const Case& c : {Case{"not begun", RoomStatus::Waiting, 1, false, true, kOwn},
                          Case{"plays it", RoomStatus::Playing, 1, false, false, kOfTheRoom},
                          Case{"waits after it", RoomStatus::Waiting, 2, true, false, kOfTheRoom},
                          Case{"waits after the next", RoomStatus::Waiting, 3, true, false, kOwn},
                          Case{"plays the next", RoomStatus::Playing, 2, true, false, kOwn}}) {
        SCOPED_TRACE(c.Record);
        Sit(kGuest);
        Room.meta->matchNo = 1;
        Room.meta->status = RoomStatus::Playing;
        Start({.Map = kFlatFloor});
        state.Match->MatchTimeRemaining = Room.meta->matchRemainingSec = 20;
        state.Match->ScoreBlue = kOwn;
        Room.connected = false;
        Frames(2);
        EXPECT_FALSE(state.Match->IsMatchEnded);
        Room.meta->status = c.Status;
        Room.meta->matchNo = c.MatchNo;
        // The room's red score is the one a guest reads as his own, so the 9 is expected in
        // ScoreBlue below.
        Room.meta->scoreRed = kOfTheRoom;
        // Cleared after the match has started, so that the count covers only what the return
        // causes.
        Room.repeatedStarts = 0;
        Room.connected = true;
        Frames(2);
        EXPECT_EQ(state.Match->IsMatchEnded, c.Ends);
        EXPECT_EQ(Room.repeatedStarts > 0, c.RepeatsStart);
        EXPECT_EQ(state.Match->ScoreBlue, c.Score);
    }
    // The result of the last case is open. Nothing of the next match reaches it.
    Room.OnRoomRosterUpdated.raise();
    ReceiveObjective({.scoreBlue = 50, .scoreRed = 50});
    Frames(2);
    EXPECT_EQ(Scores(), std::pair(kOwn, 0));
}

// The room's number has moved on, so the raid is over for him, but the record no longer tells how
// it went. Time left on his clock means the boss fell, hence a victory; a clock at 0 means it
// didn't.
TEST_F(RoomSync, ARaidThatEndedWithoutHimWasWonUnlessItsTimeWasUp) {
    for (const float secondsLeft : {300.0f, 0.0f}) {
        SCOPED_TRACE(secondsLeft);
        StartAs(kGuest, GameMode::BossRaid);
        Frames(1);
        Room.connected = false;
        Frames(1);
        state.Match->MatchTimeRemaining = secondsLeft;
        Room.meta->matchNo = 1;
        Room.meta->status = RoomStatus::Playing;
        Room.connected = true;
        Frames(1);
        EXPECT_TRUE(state.Match->IsMatchEnded);
        EXPECT_EQ(Won, secondsLeft > 0);
    }
}

// A member in the list who sends no frames is given time to load. After that a bot takes his
// place, so the sides stay as strong as before, and his first frame swaps the two back. The number
// of actors is 3 throughout.
TEST_F(RoomSync, WhoeverIsNotHeardIsNotThere) {
    StartAs(kHost, GameMode::TeamBattle, 2);
    Frames(2);
    EXPECT_TRUE(state.Actors->FindRemotePlayer(kGuest)) << "he may still be loading";
    Room.meta->status = RoomStatus::Playing;
    // Puts the room well into the match, which makes the member's silence too long to be explained
    // by loading.
    Room.meta->matchRemainingSec = 570;
    Run(1.5f);
    EXPECT_FALSE(state.Actors->FindRemotePlayer(kGuest));
    EXPECT_EQ(state.Actors->Count(), 3) << "a bot stands in";
    ReceiveFrame(Standing(eng::kZero));
    EXPECT_TRUE(state.Actors->FindRemotePlayer(kGuest));
    EXPECT_EQ(state.Actors->Count(), 3);
}

TEST_F(RoomSync, AFreeForAllIsWonByWhoeverNobodyHasOutscored) {
    struct Case {
        int Own, Member, Bot;
        bool Won;
        int BestOther;
    };
    for (const bool timeOut : {false, true}) {
        // The second score is the best of the others, not their sum. A tie still wins: 2 against 2
        // and 2 is a victory, 0 against a bot's 27 and 3 against 4 are not.
        for (const Case& c : {Case{2, 1, 0, true, 1}, Case{2, 2, 2, true, 2}, Case{0, 0, 27, false, 27},
                              Case{3, 4, 0, false, 4}}) {
            StartAs(kGuest, GameMode::FreeForAll, 1);
            state.Match->Kills = c.Own;
            Other().Kills = c.Member;
            Npc(0).Kills = c.Bot;
            Frames();
            EXPECT_EQ(Scores(), std::pair(c.Own, c.BestOther));
            state.Match->MatchTimeRemaining = timeOut ? 0.01f : 20;
            // The message names the host as winner with 4 to 9, and neither may count here: the
            // outcome and the scores come from the kills this client knows, just as when the time
            // runs out.
            if (!timeOut) Room.OnRoomMatchResult.raise({.winnerTeam = kHost, .scoreBlue = 4, .scoreRed = 9});
            Frames(2);
            EXPECT_EQ(Won, c.Won) << c.Own << c.Member << c.Bot;
            EXPECT_EQ(Scores(), std::pair(c.Own, c.BestOther));
        }
    }
}

// The two bots stand 3 units apart, much nearer to each other than to the guest 8 units away, and
// the hero is in a far corner. The first reported hit must still be aimed at the guest, and the
// bots' joint health must not change.
TEST_F(RoomSync, TheBotsOfAFreeForAllAttackEveryMemberButNotEachOther) {
    StartAs(kHost, GameMode::FreeForAll, 2);
    PlaceHero({45, 0.2f, -45});
    for (int id : {0, 1}) Npc(id).Root->setPosition({-20, 0, 3.0f * static_cast<float>(id)});
    ReceiveFrame(Standing({-12, 0, 1}));
    const float health = Npc(0).Hp + Npc(1).Hp;
    ASSERT_TRUE(RunUntil([&] { return !Room.Sent<RoomCombatHit>().empty(); }, 20));
    EXPECT_EQ(Room.Sent<RoomCombatHit>()[0].targetSlot, kGuest);
    EXPECT_EQ(Npc(0).Hp + Npc(1).Hp, health);
}

// Start points are not sent; each client works them out. The test builds the same room from four
// seats, collects the places of the four members as each seat sees them, and compares these lists
// with one another. If they differed, a member would appear somewhere else on his friends' screens
// until his first frame.
TEST_F(RoomSync, EveryClientFindsTheSameStartPointsAndNobodySharesOne) {
    using Points = std::map<std::string, glm::vec3>;
    for (const GameMode mode :
         {GameMode::TeamBattle, GameMode::FreeForAll, GameMode::Zombie, GameMode::BossRaid, GameMode::Park}) {
        std::vector<Points> seen;
        for (const int slotId : {1, 2, 3, 5}) {
            const bool sides = mode == GameMode::TeamBattle;
            const auto team = [&](int slot) {
                return sides && slot % 2 == 0 ? RoomTeam::Red : RoomTeam::Blue;
            };
            Room.members.clear();
            // The list is deliberately out of order, so a start point taken from the position in
            // the list instead of the slot would be of no use as a sorted rule. The names are the
            // slot numbers, which makes them keys that mean the same in every seat.
            for (const int slot : {5, 2, 1, 3})
                Room.members.push_back(
                    {.slotId = slot, .charName = std::to_string(slot), .team = team(slot)});
            Room.meta = CloudRoomDto{.botCount = 4};
            Room.slotId = slotId;
            Room.team = team(slotId);
            Start({.Map = "LEVEL13", .Mode = mode, .Bots = 4, .Players = 8});
            Room.OnRoomRosterUpdated.raise();
            Points& points = seen.emplace_back();
            // The hero isn't among the actors, so he is added by hand under his own slot; with him
            // every list has four entries.
            points[std::to_string(slotId)] = HeroPosition();
            for (const BotActor& actor : *state.Actors) {
                if (actor.IsRemoteOnlinePlayer) points[actor.Name] = actor.Root->position();
            }
            // The bots' distance is not checked in the park and in raids.
            if (mode == GameMode::Park || mode == GameMode::BossRaid) continue;
            for (const BotActor& bot : *state.Actors) {
                for (const auto& [name, point] : points)
                    EXPECT_TRUE(bot.IsRemoteOnlinePlayer || glm::distance(bot.Root->position(), point) > 0.7f)
                        << static_cast<int>(mode) << bot.Name << name;
            }
        }
        for (const Points& points : seen) {
            ASSERT_EQ(points.size(), 4u);
            for (const auto& [name, point] : points) {
                EXPECT_LT(glm::distance(point, seen[0][name]), 0.01f)
                    << static_cast<int>(mode) << " " << name;
                // Distances are compared by name within one seat's view: two members must be more
                // than 0.7 units apart, while the same member may differ by less than 0.01 between
                // seats.
                for (const auto& [other, otherPoint] : points)
                    EXPECT_TRUE(name == other || glm::distance(point, otherPoint) > 0.7f)
                        << static_cast<int>(mode) << name << other;
            }
        }
    }
}

// The pause card stops the match only for a player without company. With another member the clock
// loses its second and the effect stays enabled; alone, both stand still.
TEST_F(RoomSync, AMatchWithOthersGoesOnBehindThePauseCard) {
    for (const bool alone : {false, true}) {
        StartAs(kHost, GameMode::TeamBattle, 2);
        if (alone) Room.members.pop_back();
        const eng::Ref<eng::Object> buff = Battle().Effects().Fx().AttachTimedPcBuffVfx(
            state.Body->PlayerGo, "vfx/vfx_halo_defend.vfx.cache", 60);
        ASSERT_TRUE(buff);
        Battle().SetPaused(true);
        const float clock = state.Match->MatchTimeRemaining;
        Run(1);
        EXPECT_NEAR(clock - state.Match->MatchTimeRemaining, alone ? 0 : 1, 0.01f);
        EXPECT_EQ(buff->get<PdeVfxInstance>()->enabled(), !alone);
    }
}

// His clock stood still while the room's went on. When the friend arrives the two have to agree,
// so the room's 300 replaces his time even with the pause card still open.
TEST_F(RoomSync, WhoeverHasPausedAloneTakesTheRoomsClockWhenAFriendJoins) {
    StartAs(kHost, GameMode::TeamBattle, 2);
    const CloudRoomMemberDto other = Room.members.back();
    Room.members.pop_back();
    Battle().SetPaused(true);
    Run(1);
    Room.members.push_back(other);
    Room.meta->status = RoomStatus::Playing;
    Room.meta->matchRemainingSec = 300;
    Room.OnRoomRosterUpdated.raise();
    EXPECT_NEAR(state.Match->MatchTimeRemaining, 300, 0.1f);
}

// A third member takes a bot's place and the total stays at 5: the guest, three bots and he. When
// he goes, a bot with the synced id 17 is back on the same side. The id is unfindable during his
// stay, which shows that the bot really left.
TEST_F(RoomSync, MembersAndBotsTakeEachOthersPlacesOnTheHost) {
    StartAs(kHost, GameMode::TeamBattle, 4);
    Run(1.1f);
    for (int visit = 0; visit < 2; ++visit) {
        Room.members.push_back({.slotId = 3, .charName = "Chi", .team = RoomTeam::Red});
        Room.OnRoomRosterUpdated.raise();
        EXPECT_EQ(state.Actors->Count(), 5);
        EXPECT_FALSE(state.Actors->FindRemotePlayer(3)->IsAlly());
        EXPECT_EQ(state.Actors->FindSyncedNpc(17), nullptr);
        // The first time he only passes through the room.
        if (visit > 0) ReceiveFrame(Standing(eng::kZero), 3);
        Frames(1);

        Room.members.pop_back();
        Room.OnRoomRosterUpdated.raise();
        EXPECT_EQ(state.Actors->FindSyncedNpc(17)->Name, "Thợ Săn Lam Ma");
        EXPECT_FALSE(state.Actors->FindSyncedNpc(17)->IsAlly());
    }
    // Two visits leave one pair of toasts: on the first he sent no frame, so neither his coming
    // nor his going is announced.
    EXPECT_THAT(Toasts, ElementsAre("⚡ Chiến binh [Chi] vừa tham chiến trực tuyến!",
                                    "⚡ Chi đã rời trận — Đã mở vị trí ghép người mới!"));

    // Without bots in the record the places are left empty, and the guest is the only actor
    // besides the hero.
    Room.meta->botCount = 0;
    Room.OnRoomRosterUpdated.raise();
    EXPECT_EQ(state.Actors->Count(), 1);
}

TEST_F(RoomSync, ABotThatStoodInForAMemberGoesWhenHeReturns) {
    StartAs(kHost, GameMode::TeamBattle, 2);
    state.Setup->CustomPracticeRoomMaxPlayers = 10;
    for (int visit = 0; visit < 3; ++visit) {
        const CloudRoomMemberDto other = Room.members.back();
        Room.members.pop_back();
        Room.OnRoomRosterUpdated.raise();
        EXPECT_EQ(state.Actors->Count(), 3);
        Room.members.push_back(other);
        Room.OnRoomRosterUpdated.raise();
        EXPECT_EQ(state.Actors->Count(), 3);
    }
}

TEST_F(RoomSync, TheTableOfTheResultListsWhoeverComesTooOftenOrGoesFirst) {
    StartAs(kHost, GameMode::TeamBattle, 2);
    const CloudRoomMemberDto other = Room.members.back();
    // Four quick departures and returns exceed what the match admits, so the member is kept out of
    // the battle although the room lists him.
    for (int visit = 0; visit < 4; ++visit) {
        Room.members.pop_back();
        Room.OnRoomRosterUpdated.raise();
        Room.members.push_back(other);
        Room.OnRoomRosterUpdated.raise();
    }
    EXPECT_FALSE(state.Actors->FindRemotePlayer(kGuest));
    // Once the match has ended the limit no longer serves a purpose, and the result's table has to
    // show whoever is in the room.
    state.Match->IsMatchEnded = true;
    Run(8);
    EXPECT_TRUE(state.Actors->FindRemotePlayer(kGuest));

    const int listed = state.Actors->Count();
    Toasts.clear();
    Room.members.pop_back();
    Room.meta->botCount = 0; // for the next match
    // From now on the table is frozen against departures: the member who leaves stays listed, the
    // bots remain despite the new count, and no toast covers the result.
    Room.OnRoomRosterUpdated.raise();
    EXPECT_TRUE(state.Actors->FindRemotePlayer(kGuest));
    EXPECT_EQ(state.Actors->Count(), listed);
    EXPECT_THAT(Toasts, ElementsAre());
}

TEST_F(RoomSync, AGuestHasTheBotsOfTheHostWhateverHisOwnListSays) {
    StartAs(kHost, GameMode::TeamBattle, 4);
    // Describes the bots in terms that both seats share. The team is converted to the room's
    // colours, because the hero-relative side of the same bot is opposite on host and guest.
    const auto describe = [&] {
        std::set<std::tuple<int, std::string, int, int, RoomTeam>> bots;
        for (const BotActor& bot : *state.Actors) {
            if (!bot.IsRemoteOnlinePlayer)
                bots.emplace(bot.SyncedNpcId, bot.Name, bot.AvatarCardIndex, NumberOf(bot.Occupation),
                             RoomTeamOfSide(state, bot.Team));
        }
        return bots;
    };
    Battle().Modes().Votes().ExecuteKickPlayerFromMatch(Npc(0).Name);
    const auto onHost = describe();
    Frames(2);
    const std::vector<std::uint8_t> snapshot = Room.snapshots.back();

    StartAs(kGuest, GameMode::TeamBattle, 4);
    // The guest removes a different bot than the host did, so the lists truly differ before the
    // snapshot arrives. Afterwards the guest must have the host's three, which means regaining one
    // and losing another.
    Battle().Modes().Votes().ExecuteKickPlayerFromMatch(Npc(2).Name);
    EXPECT_NE(describe(), onHost);
    Room.OnRemoteNpcBinarySnapshot.raise(snapshot);
    EXPECT_EQ(describe(), onHost);
    EXPECT_EQ(onHost.size(), 3u);

    // An empty snapshot is a valid statement that there are no bots, not a missing one.
    ReceiveSnapshot({});
    EXPECT_TRUE(describe().empty());
}

TEST_F(RoomSync, AnIdleHeroSendsFiveFramesASecondAndAChangeAtOnce) {
    // A power of two keeps the sum of frame times exact, so the count of about 10 frames in 2
    // seconds doesn't suffer from rounding.
    SetFrameTime(1.0f / 64);
    StartAs(kGuest);
    Run(1);
    Room.states.clear();
    Run(2);
    EXPECT_NEAR(Room.states.size(), 10, 1);
    EXPECT_EQ(Room.states.back().actionFlags, kActionAlive);

    // Only the view turns. Waiting for the next regular frame could take a fifth of a second, so
    // the change has to go out within two frames.
    state.Aim->Yaw += 0.6f;
    Frames(2);
    EXPECT_EQ(Room.states.back().yaw, state.Aim->Yaw);
    Input().JoystickMove = {0, 1};
    Input().FireHeld = true;
    Run(0.5f);
    EXPECT_EQ(Room.states.back().actionFlags, kActionAlive | kActionMoving | kActionFiring | kActionAiming);
    // With every weapon reloading the trigger is still held, but no shot leaves. The firing flag
    // must drop while aiming and moving remain, or the others would see shots that don't exist.
    for (WeaponSlotDef& weapon : state.Loadout->WeaponSlots) weapon.SlotReloadTimer = 9;
    Run(0.5f);
    EXPECT_EQ(Room.states.back().actionFlags, kActionAlive | kActionMoving | kActionAiming)
        << "a finger on the trigger is no shot";
    EXPECT_GT(glm::length(Room.states.back().velocity), 1);
    EXPECT_TRUE(Room.snapshots.empty());
}

// Alone in a battle there is nobody to watch the hero, but the score is still put into the room's
// record for whoever joins. The park is the reverse: states are sent and no objective is.
TEST_F(RoomSync, AMemberAloneSendsItsStateOnlyInThePark) {
    for (const GameMode mode : {GameMode::TeamBattle, GameMode::Park}) {
        StartAs(kHost, mode, 2);
        state.Match->ScoreRed = 1;
        Room.members.pop_back();
        Room.states.clear();
        Room.Sent<RoomObjectiveSync>().clear();
        Run(0.5f);
        EXPECT_EQ(Room.states.empty(), mode != GameMode::Park);
        EXPECT_EQ(Room.Sent<RoomObjectiveSync>().empty(), mode == GameMode::Park);
        EXPECT_TRUE(Room.snapshots.empty());
    }
}

// The room's 2 to 5 is the guest's 5 to 2, and equal scores aren't sent. His 7 passes the 5 and
// goes out once, turned back to 2 to 7. The second round would fail if what was last reported
// outlived the match, because the same 7 would then look old.
TEST_F(RoomSync, ScoresAreSentWhenTheyPassTheRoomsInEveryMatch) {
    for (int round = 0; round < 2; ++round) {
        StartAs(kGuest, GameMode::CaptureTheFlag);
        ReceiveObjective({.scoreBlue = 2, .scoreRed = 5});
        Room.Sent<RoomObjectiveSync>().clear();
        Run(0.6f);
        EXPECT_TRUE(Room.Sent<RoomObjectiveSync>().empty());
        state.Match->ScoreBlue = 7;
        Run(0.6f);
        ASSERT_EQ(Room.Sent<RoomObjectiveSync>().size(), 1u) << round;
        EXPECT_EQ(std::pair(Room.Sent<RoomObjectiveSync>()[0].scoreBlue,
                            Room.Sent<RoomObjectiveSync>()[0].scoreRed),
                  std::pair(2, 7));
    }
}

TEST_F(RoomSync, DominationIsMirroredAndItsClocksOnlyFall) {
    StartAs(kGuest, GameMode::Domination);
    state.Match->MatchTimeRemaining = 400;
    DominationGoal& zone = state.Goals->Domination;
    // The guest mirrors the message: blue's clock of 25 becomes red's, Local becomes Opponents,
    // and the gauge changes its sign. The 0.8 meant for his own side is not taken and his clock
    // stays at 180. The later 30 is ignored because a holding clock can't rise.
    ReceivePayload({.domOwner = GoalOwner::Local, .domGauge = 0.75f, .domBlueRem = 25, .domRedRem = 0.8f});
    ReceivePayload({.domOwner = GoalOwner::Local, .domGauge = 0.75f, .domBlueRem = 30});
    EXPECT_EQ(zone.DomRedRemainingSeconds, 25);
    EXPECT_EQ(zone.DomBlueRemainingSeconds, 180);
    EXPECT_EQ(zone.DomOwnerTeam, GoalOwner::Opponents);
    EXPECT_EQ(zone.DomCaptureGauge, -0.75f);

    // As the new host he no longer obeys the other member's domination report. He sends what he
    // had mirrored, turned back to blue's view, so owner and gauge return to the signs in which
    // they came.
    Room.host = true;
    ReceivePayload({.domOwner = GoalOwner::Opponents, .domGauge = -1});
    Run(0.3f);
    EXPECT_EQ(SentPayload().domOwner, GoalOwner::Local);
    EXPECT_GT(SentPayload().domGauge, 0.5f);
    EXPECT_NEAR(SentPayload().domBlueRem, 25, 0.5f);
}

// Follows one chest on the host through being taken, dropped, claimed by an absent member, and
// left behind by one who goes. In each state exactly one of two things should hold: the chest lies
// visible somewhere, or somebody carries it.
TEST_F(RoomSync, TheChestFollowsItsRemoteCarrier) {
    StartAs(kHost, GameMode::Treasure);
    TreasureGoal& treasure = state.Goals->Treasure;
    ReceiveFrame(Standing(treasure.TreasureChestGo->position()));
    Run(0.3f);
    EXPECT_FALSE(Other().CarryingTreasure) << "standing near it is not enough";

    // The chest changes hands by the member's own message; his nearness alone, above, does
    // nothing.
    ReceivePayload({.treasureCarrierSlot = kGuest});
    EXPECT_FALSE(treasure.TreasureChestGo->active());
    EXPECT_EQ(Other().CarriedObjectiveVisual->name(), "RemoteOnlineCarriedChest3D");
    EXPECT_EQ(treasure.TreasureCarrierTeam, GoalOwner::Opponents);

    ReceivePayload({.treasureX = 9, .treasureZ = 4, .hasTreasureCoords = true});
    EXPECT_EQ(treasure.TreasureChestGo->position(), glm::vec3(9, 0, 4));
    EXPECT_TRUE(treasure.TreasureCarrierBot.expired());
    EXPECT_EQ(treasure.TreasureCarrierDisplayName, "");

    // He may appear only after the message about him.
    const CloudRoomMemberDto other = Room.members.back();
    // The message comes while the carrier has no actor here. It has to be remembered and applied
    // when he appears, or the chest would be neither carried nor visible.
    Room.members.pop_back();
    Room.OnRoomRosterUpdated.raise();
    ReceivePayload({.treasureCarrierSlot = kGuest});
    Room.members.push_back(other);
    Room.OnRoomRosterUpdated.raise();
    Frames();
    EXPECT_TRUE(Other().CarryingTreasure);
    // A changed refit alters the member's looks, and the carried chest hangs on the same figure,
    // so it has to survive the change.
    Room.members[1].refit1 = 3;
    Room.OnRoomRosterUpdated.raise();
    EXPECT_TRUE(Other().CarriedObjectiveVisual) << "new looks don't take it from him";
    Room.members.pop_back();
    Room.OnRoomRosterUpdated.raise();
    EXPECT_TRUE(treasure.TreasureChestGo->active());
    EXPECT_TRUE(treasure.TreasureCarrierBot.expired());
    Frames();
    EXPECT_EQ(SentPayload().treasureCarrierSlot, 0) << "the host says where it lies";
    EXPECT_TRUE(SentPayload().hasTreasureCoords);

    // A slot of 0 means nobody carries it and the coordinates count. The hero's own carrying is
    // reported with his slot.
    treasure.PlayerCarryingTreasure = true;
    Frames();
    EXPECT_EQ(SentPayload().treasureCarrierSlot, kHost);
}

// Both clients believe they have the chest, and each hears the other's claim. Comparing the slots
// gives the same answer on both without a further exchange: the host keeps it and the guest gives
// it up.
TEST_F(RoomSync, OfTwoWhoTakeTheChestTogetherTheLowerSlotKeepsIt) {
    for (const int seat : {kHost, kGuest}) {
        StartAs(seat, GameMode::Treasure);
        const TreasureGoal& treasure = state.Goals->Treasure;
        PlaceHero({45, 0.2f, -45});
        Battle().Modes().Chest().CompletePlayerEquipTreasure();
        Frames();
        EXPECT_EQ(SentPayload().treasureCarrierSlot, seat);
        ReceivePayload({.treasureCarrierSlot = OtherSlot()});
        const bool keeps = seat < OtherSlot();
        EXPECT_EQ(treasure.PlayerCarryingTreasure, keeps);
        EXPECT_EQ(Other().CarryingTreasure, !keeps);
        EXPECT_FALSE(treasure.TreasureChestGo->active());
        Room.Sent<RoomObjectiveSync>().clear();
        Frames();
        // The one who keeps it repeats his claim once, and the loser is silent. If both repeated
        // theirs, the two claims could go on crossing.
        EXPECT_EQ(Room.Sent<RoomObjectiveSync>().size(), keeps ? 1u : 0u) << "only the carrier insists";
    }
}

// The press starts a channel that the other member's claim must break off. The chest then returns
// to the same spot with the hero still beside it; a channel that had merely been suspended would
// now finish by itself.
TEST_F(RoomSync, AChannelEndsWhenSomebodyElseTakesTheChest) {
    StartAs(kGuest, GameMode::Treasure);
    PlaceHero(state.Goals->Treasure.TreasureResetPos + eng::kRight);
    Input().ObjectiveInteractQueued = true;
    Run(0.3f);
    ASSERT_TRUE(state.Goals->Prompt.IsPlayerChannelingObjective);
    ReceivePayload({.treasureCarrierSlot = kHost});
    Frames();
    EXPECT_FALSE(state.Goals->Prompt.IsPlayerChannelingObjective);
    const glm::vec3 chest = state.Goals->Treasure.TreasureResetPos;
    ReceivePayload(
        {.treasureX = chest.x, .treasureY = chest.y, .treasureZ = chest.z, .hasTreasureCoords = true});
    Run(1);
    EXPECT_FALSE(state.Goals->Treasure.PlayerCarryingTreasure) << "not without another press";
}

TEST_F(RoomSync, IngotsPayTheirOwnPlayerAndOnTheHostTheBots) {
    for (const int seat : {kHost, kGuest}) {
        StartAs(seat, GameMode::Treasure, 1);
        PlaceHero({45, 0.2f, -45});
        const auto& ingots = state.Goals->Treasure.TreasureIngots;
        for (const auto& ingot : ingots) ingot->setActive(false);
        // Lays the first ingot at the actor's feet for some frames and returns the sum of both
        // scores. Hiding the other ingots first keeps a chance pickup out of that sum.
        const auto offer = [&](const BotActor& actor) {
            ingots[0]->setActive(true);
            ingots[0]->setPosition(actor.Root->position());
            Frames();
            ingots[0]->setActive(false);
            return state.Match->ScoreBlue + state.Match->ScoreRed;
        };
        Npc(0).Root->setPosition({45, 0, 45});
        // The other member's copy is tried first, while the sum is still 0, as the scores add up.
        // His own client pays him, so he earns nothing here in either seat. The bot earns 50 on
        // the host alone, otherwise both clients would pay for the same ingot.
        EXPECT_EQ(offer(Other()), 0);
        EXPECT_EQ(offer(Npc(0)), seat == kHost ? 50 : 0);
    }
}

TEST_F(RoomSync, TheHostDecidesWhatBotsDoWithTheChest) {
    for (const int seat : {kHost, kGuest}) {
        StartAs(seat, GameMode::Treasure, 2);
        TreasureGoal& treasure = state.Goals->Treasure;
        for (const eng::Ref<eng::Object>& ingot : treasure.TreasureIngots) ingot->setActive(false);
        PlaceHero({45, 0.2f, -45});
        BotActor& bot = Npc(1);
        const auto visit = [&](const glm::vec3& point) {
            bot.Root->setPosition(point);
            Frames(2);
            return bot.CarryingTreasure;
        };
        const bool host = seat == kHost;
        // Bots are coded below zero so that they can't collide with the members' slots or with 0
        // for nobody: synced id 0 gives -1, id 1 gives -2.
        const int carrier = -1 - bot.SyncedNpcId;
        EXPECT_EQ(visit(treasure.TreasureResetPos), host);
        if (host)
            EXPECT_EQ(SentPayload().treasureCarrierSlot, carrier);
        else
            ReceivePayload({.treasureCarrierSlot = carrier});
        EXPECT_TRUE(bot.CarryingTreasure);

        const eng::Object& vault =
            bot.IsAlly() ? *treasure.BlueTreasureVaultGo : *treasure.RedTreasureVaultGo;
        // On the host the bot hands in the chest at its vault for 200 points. The guest's copy at
        // the same place goes on carrying and pays nothing until the host's message comes.
        EXPECT_EQ(visit(vault.position()), !host);
        EXPECT_EQ(state.Match->ScoreBlue + state.Match->ScoreRed, host ? 200 : 0);
        if (host) {
            EXPECT_EQ(SentPayload().treasureCarrierSlot, 0);
            continue;
        }
        const glm::vec3 start = treasure.TreasureResetPos;
        // The chest back at its starting point, after a bot had it, tells the guest that it was
        // delivered, which is why he shows the toast with the 200 points.
        ReceivePayload(
            {.treasureX = start.x, .treasureY = start.y, .treasureZ = start.z, .hasTreasureCoords = true});
        EXPECT_FALSE(bot.CarryingTreasure);
        EXPECT_TRUE(treasure.TreasureChestGo->active());
        EXPECT_EQ(Toasts.back(), bot.Name + " giao Rương (+200 Điểm)! Kho báu đã thiết lập lại!");
    }
}

// The guest's capture counts on his screen at once and is sent at the next chance. Reports the
// host wrote before hearing of it may still be on the way and mustn't take the flag back.
TEST_F(RoomSync, AGuestsFlagIsReportedAtOnceAndOutlivesOlderReports) {
    StartAs(kGuest, GameMode::CaptureTheFlag);
    CtfFlagpoleState& pole = state.Goals->Flags.CtfPoles.at(1);
    PlaceHero(pole.Position + eng::kRight * 2.0f);
    Input().ObjectiveInteractQueued = true;
    Room.Sent<RoomObjectiveSync>().clear();
    ASSERT_TRUE(RunUntil([&] { return pole.OwnerTeam == GoalOwner::Local; }, 1));
    Frames();
    ASSERT_EQ(SentPayload().flags.size(), 1u);
    EXPECT_EQ(SentPayload().flags[0].pole, pole.Index);
    EXPECT_EQ(SentPayload().flags[0].owner, GoalOwner::Opponents) << "as the blue team sees it";

    PlaceHero({45, 0.2f, -45});
    // As blue sees them: no owner is the state from before the capture, Opponents confirms it, and
    // a hoisted flag of Local is a later loss.
    const FlagReport older{.pole = pole.Index}, taken{pole.Index, GoalOwner::Opponents},
        lost{pole.Index, GoalOwner::Local, true};
    ReceivePayload({.flags = {older}});
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Local);
    ReceivePayload({.flags = {taken}});
    // The host has confirmed the capture by now, so a different owner is news and no longer an old
    // report. It is taken with its hoisted flag.
    ReceivePayload({.flags = {lost}});
    EXPECT_EQ(pole.OwnerTeam, GoalOwner::Opponents);
    EXPECT_TRUE(pole.IsHoistedTop);
    EXPECT_TRUE(pole.RedFlagModel->active());
}

// The hero stands 2 units from the pole for 8 seconds without pressing anything. On the host this
// captures and hoists the flag and earns points; on the guest nothing may change, as no report has
// come. The host's messages list the poles in full, the guest's above just the one he took.
TEST_F(RoomSync, TheHostDecidesWhoHoldsTheFlagsAndWhatTheyPay) {
    for (const int seat : {kHost, kGuest}) {
        StartAs(seat, GameMode::CaptureTheFlag);
        const CtfFlagpoleState& pole = state.Goals->Flags.CtfPoles.at(0);
        PlaceHero(pole.Position + eng::kRight * 2.0f);
        Run(8);
        const bool host = seat == kHost;
        EXPECT_EQ(pole.OwnerTeam, host ? GoalOwner::Local : GoalOwner::Nobody);
        EXPECT_EQ(pole.IsHoistedTop, host);
        EXPECT_EQ(state.Match->ScoreBlue > 0, host);
        if (host) EXPECT_EQ(SentPayload().flags.size(), state.Goals->Flags.CtfPoles.size());
    }
}

// One record serves three starts, and each mode reads its own part of it. The blue flag is the red
// guest's opponents' from the beginning, the host already carries the chest, and a finished
// outbreak gives an immediate result.
TEST_F(RoomSync, ALateJoinerFindsTheObjectivesAsTheyAre) {
    const FlagReport flag{.pole = 2, .owner = GoalOwner::Local, .hoisted = true};
    Sit(kGuest);
    Room.meta->status = RoomStatus::Playing;
    Room.meta->objectiveJson =
        eng::toJson(OnlineObjectiveStatePayload{.treasureCarrierSlot = kHost, .flags = {flag}});
    Start({.Map = kFlatFloor, .Mode = GameMode::CaptureTheFlag, .Players = 2});
    EXPECT_EQ(state.Goals->Flags.CtfPoles.at(2).OwnerTeam, GoalOwner::Opponents);
    EXPECT_TRUE(state.Goals->Flags.CtfPoles.at(2).IsHoistedTop);
    Start({.Map = kFlatFloor, .Mode = GameMode::Treasure, .Players = 2});
    EXPECT_TRUE(Other().CarryingTreasure);
    Room.meta->objectiveJson =
        eng::toJson(OnlineObjectiveStatePayload{.outbreak = true, .outbreakIsOver = true});
    Start({.Map = kFlatFloor, .Mode = GameMode::Zombie, .Players = 2});
    EXPECT_EQ(Won, false) << "nobody is left to play with";
}

TEST_F(RoomSync, FlagPointsComeNoFasterWhenAnotherMemberReportsThemToo) {
    StartAs(kHost, GameMode::CaptureTheFlag);
    CtfFlagpoleState& pole = state.Goals->Flags.CtfPoles.at(0);
    pole.OwnerTeam = GoalOwner::Local;
    pole.IsHoistedTop = true;
    // The other member is a little ahead. The pole earns 7 points a second.
    for (int report = 0; report < 40; ++report) {
        Run(0.1f);
        // The reported score stays about a point ahead: after 1.1 seconds the hero has earned 7.7
        // and hears 8. Merging must take the higher of the two. Adding them, or earning on top of
        // what was heard without limit, would end well above 7 times 4 seconds, that is 28.
        ReceiveObjective({.scoreBlue = report * 7 / 10 + 1});
    }
    EXPECT_NEAR(state.Match->ScoreBlue, 28, 1);
}

// Records a snapshot after the bots have moved, been hurt, died and scored, and replays it to a
// guest who saw none of it.
TEST_F(RoomSync, AGuestShowsTheBotsAsTheHostHasThem) {
    StartAs(kHost, GameMode::TeamBattle, 4);
    Run(2);
    Hit(Npc(1), {.Damage = 300});
    Hit(Npc(3), {.Damage = 9000});
    Npc(2).Kills = 7;
    std::vector<BotActor> onHost;
    std::vector<glm::vec3> positions;
    for (int id = 0; id < 4; ++id) {
        onHost.push_back(Npc(id));
        // The positions are stored apart, since a copied actor's Root is a handle to the same
        // object and gives no record of where it stood.
        positions.push_back(Npc(id).Root->position());
    }
    const glm::vec3 facing = Npc(0).Root->forward();
    Frames();
    const std::vector<std::uint8_t> snapshot = Room.snapshots.back();
    // Three bytes of header and 22 for each of the four bots, 91 in all. A change of this size
    // concerns sender and receiver alike.
    ASSERT_EQ(snapshot.size(), 3u + 4 * 22);

    StartAs(kGuest, GameMode::TeamBattle, 4);
    Room.OnRemoteNpcBinarySnapshot.raise(snapshot);
    Run(1);
    for (int id = 0; id < 3; ++id) {
        EXPECT_LT(glm::distance(Npc(id).Root->position(), positions[id]), 0.01f) << id;
        EXPECT_NEAR(Npc(id).Hp, onHost[id].Hp, 0.5f);
        // The same bot is an ally on one side and an opponent on the other, so an equal Team would
        // mean that the guest forgot to swap.
        EXPECT_NE(Npc(id).Team, onHost[id].Team);
        EXPECT_EQ(Npc(id).Kills, onHost[id].Kills) << "a late joiner has seen none of them";
    }
    EXPECT_EQ(Npc(3).Deaths, 1);
    EXPECT_LT(eng::angleBetween(Npc(0).Root->forward(), facing), 0.1f);
    Run(5);
    EXPECT_FALSE(Npc(3).Root->active()) << "only the host revives";

    // With the role of host the guest takes over the bots' lives as well: the dead one revives,
    // and the first one starts to move from where the snapshots had left it.
    Room.host = true;
    Run(1);
    EXPECT_TRUE(Npc(3).Alive);
    EXPECT_GT(glm::distance(Npc(0).Root->position(), positions[0]), 0.2f);
}

TEST_F(RoomSync, SnapshotsCountOnlyFromTheHostAndAsFarAsTheyReach) {
    StartAs(kGuest, GameMode::TeamBattle, 2);
    const NpcRecord record{.Flags = kAlive, .Health = 120, .MaxHealth = 300};
    // Three snapshots that must leave no trace: one from slot 3, which isn't the host; one with a
    // position that is not a number; and one of 5 bytes, which ends after the header and two bytes
    // of the first record.
    ReceiveSnapshot({record}, 3);
    ReceiveSnapshot({{.Flags = kAlive, .Position = {0, std::nanf(""), 0}}});
    Room.OnRemoteNpcBinarySnapshot.raise(eng::Bytes{kFrameKindNpcSnapshot, kHost, 16, 0, kAlive});
    EXPECT_FALSE(Npc(0).HasRemoteInterpSnapshot);

    // An unknown id is skipped without losing the records behind it. The health of 120 is taken,
    // while the maximum stays at the guest's own 500 instead of the 300 sent.
    ReceiveSnapshot({{.Id = 77}, record});
    EXPECT_EQ(std::pair(Npc(0).Hp, Npc(0).MaxHp), std::pair(120.0f, 500.0f));
    Frames();
    ReceiveSnapshot({record});
    EXPECT_NEAR(Npc(0).RemoteInterpDuration, 0.055f, 0.0001f);
}

TEST_F(RoomSync, BotKillsAreDecidedByTheHostAndCreditedToTheGuest) {
    StartAs(kHost, GameMode::TeamBattle, 2);
    // The guest only reports damage; the host finds that it kills and announces it. Raising that
    // announcement on the host again, as the room may do, has to leave one point, one kill and one
    // entry in the list.
    Room.OnRemoteNpcDamaged.raise(
        {.attackerSlot = kGuest, .attackerName = "Bình", .npcIndex = 0, .damage = 9000});
    ASSERT_EQ(Room.Sent<RoomNpcKill>().size(), 1u);
    RoomNpcKill kill = Room.Sent<RoomNpcKill>()[0];
    kill.scoreRed = 1;
    Room.OnRemoteNpcKilled.raise(kill);
    EXPECT_EQ(Scores(), std::pair(0, 1));
    EXPECT_EQ(Other().Kills, 1);
    EXPECT_EQ(Kills.size(), 1u);

    StartAs(kGuest, GameMode::TeamBattle, 2);
    // On a guest even fatal damage leaves the bot alive until the host's message, which then
    // credits him with the kill and the point.
    Hit(Npc(0), {.Damage = 9000, .AttackerName = "another member's arrow"});
    EXPECT_TRUE(Npc(0).Alive);
    Room.OnRemoteNpcKilled.raise(kill);
    EXPECT_EQ(Scores(), std::pair(1, 0));
    EXPECT_EQ(state.Match->Kills, 1);
    ReceiveSnapshot({{}});
    EXPECT_TRUE(Npc(0).Root->active()) << "its fall is shown to the end";
    // Neither slot nor name of the killer is given, so the list falls back to a general label for
    // an opponent.
    Room.OnRemoteNpcKilled.raise({.npcIndex = 1, .killerTeam = RoomTeam::Blue, .victimName = "Bot"});
    EXPECT_EQ(Kills.back().Killer, "Kẻ Địch");
}

// Thirty kills are announced when 3 seconds have been played. Whether they are credited to the
// host or to the guest, the count must stay under 15 and the match must go on.
TEST_F(RoomSync, NoHostWinsByNamingHimselfTheKiller) {
    for (const int killer : {kHost, kGuest}) {
        StartAs(kGuest, GameMode::FreeForAll, 2);
        state.Match->MatchTimeRemaining = 597;
        for (int i = 0; i < 30; ++i)
            Room.OnRemoteNpcKilled.raise(
                {.killerSlot = killer, .killerTeam = RoomTeam::Blue, .victimTeam = RoomTeam::Red});
        Run(0.1f);
        EXPECT_LT(std::max(Other().Kills, state.Match->Kills), 15) << killer;
        EXPECT_FALSE(state.Match->IsMatchEnded) << killer;
    }
}

TEST_F(RoomSync, AZombieGuestFollowsInfectionsAndTakesCountsAndResultFromTheHost) {
    Sit(kGuest, 3);
    Room.members[1].team = Room.team = RoomTeam::Blue;
    Start({.Map = kFlatFloor, .Mode = GameMode::Zombie, .Bots = 3, .Players = 5});
    // The flags alone turn the copies into the leader and an infected bot, names included.
    ReceiveSnapshot({{0, kAlive | kMother}, {1, kAlive}, {2, kAlive | kVictim}});
    Frames();
    EXPECT_EQ(Npc(0).Name, "Thủ Lĩnh Zombie");
    EXPECT_THAT(Npc(2).Name, testing::StartsWith("[Nhiễm]"));
    ReceivePayload({.survivors = 3, .mutants = 2, .outbreak = true});
    // In zombie mode the scores are the counts of survivors and mutants, 3 and 2, so the 5 in the
    // ordinary score field must have no effect.
    ReceiveObjective({.scoreBlue = 5});
    EXPECT_EQ(Scores(), std::pair(3, 2));
    EXPECT_TRUE(state.Goals->Zombies.ZombieInfectionStarted);

    // What dies here may live on the host, who hears of respawns sooner.
    ReceiveSnapshot({{0, kMother, {}, 0, 1}, {1}, {2, kVictim, {}, 0, 1}});
    Other().Alive = state.Vitals->PlayerAlive = false;
    Run(1);
    EXPECT_FALSE(state.Match->IsMatchEnded);
    ReceivePayload({.outbreak = true, .outbreakIsOver = true, .survivorsWon = true});
    EXPECT_EQ(Won, true);
}

// With two members and no bots there is nobody to infect, so the host adds a mutant of his own.
// The test checks that it takes no member's place and that a guest gets it from the snapshot.
TEST_F(RoomSync, AFullRoomGetsItsMutantsInAdditionOnEveryScreen) {
    const auto sit = [&](int slotId) {
        Sit(slotId);
        Room.members[1].team = Room.team = RoomTeam::Blue;
        Room.meta->botFallback = true;
        Start({.Map = kFlatFloor, .Mode = GameMode::Zombie, .Bots = 0, .Players = 2});
    };
    sit(kHost);
    ASSERT_EQ(state.Actors->Count(), 1);
    state.Goals->Zombies.ZombiePreInfectionCountdown = 0;
    Frames(2);
    EXPECT_TRUE(Npc(0).IsMutant);
    // Whoever comes takes nobody's place.
    Room.members.push_back({.slotId = 3, .charName = "Chi", .team = RoomTeam::Blue});
    Room.OnRoomRosterUpdated.raise();
    Frames(2);
    // The other member, the newcomer and the mutant. With the hero that makes three survivors
    // against one mutant.
    EXPECT_EQ(state.Actors->Count(), 3);
    EXPECT_EQ(Scores(), std::pair(3, 1));
    const std::vector<std::uint8_t> snapshot = Room.snapshots.back();

    sit(kGuest);
    Room.OnRemoteNpcBinarySnapshot.raise(snapshot);
    EXPECT_EQ(state.Actors->Count(), 2);
    EXPECT_EQ(Npc(0).Name, "Thủ Lĩnh Zombie");
    EXPECT_FALSE(Npc(0).IsAlly());
}

// Slot 0 means that no member struck, so the name is looked up among the bots. With a member's
// slot the same name belongs to that member, and the bot called alike mustn't get the kill.
TEST_F(RoomSync, TheHerosDeathCountsForTheReportedBotButNotForAPlayersNamesake) {
    for (const auto& [attackerSlot, botKills] : {std::pair(0, 1), {kHost, 0}}) {
        StartAs(kGuest, GameMode::TeamBattle, 2);
        state.Vitals->PlayerSpawnProtection = 0;
        RoomCombatDamage hit;
        hit.attackerSlot = attackerSlot;
        hit.attackerName = Npc(0).Name;
        hit.targetSlot = kGuest;
        hit.damage = 90000;
        Room.OnRemoteCombatDamage.raise(hit);
        EXPECT_FALSE(state.Vitals->PlayerAlive);
        EXPECT_EQ(Npc(0).Kills, botKills) << attackerSlot;
    }
}

TEST_F(RoomSync, ALateJoinerMeetsTheRaidsCurrentBoss) {
    const MatchOptions raid{.Map = "LEVEL10001", .Mode = GameMode::BossRaid};
    // Defeated bosses remain in the list, so the last one found is the boss of the current stage.
    const auto lastBoss = [&] {
        BotActor* boss = nullptr;
        for (BotActor& actor : *state.Actors) boss = actor.IsBoss ? &actor : boss;
        return boss;
    };
    Sit(kHost);
    Start(raid);
    // The first two blows fell the bosses of two stages. The third takes 23000 from the last one
    // and leaves it at half its health, which the guest has to show as a ratio of 0.5.
    for (const int damage : {99999, 99999, 23000})
        Room.OnRemoteNpcDamaged.raise({.npcIndex = 0, .damage = damage});
    Frames();
    const int bossId = lastBoss()->SyncedNpcId;
    const std::vector<std::uint8_t> snapshot = Room.snapshots.back();
    Room.OnRemoteNpcDamaged.raise({.npcIndex = bossId, .damage = 99999});
    EXPECT_EQ(Won, true);
    EXPECT_EQ(Room.Sent<RoomObjectiveSync>().back().scoreBlue, 3) << "the last point reaches the guests";

    Sit(kGuest);
    // The record brings the stage and the snapshot the health. With both, the guest has the first
    // boss dead and the third with the id it has on the host.
    Room.meta->bossStage = 3;
    Start(raid);
    Room.OnRemoteNpcBinarySnapshot.raise(snapshot);
    EXPECT_FALSE(Npc(0).Alive);
    EXPECT_EQ(lastBoss()->SyncedNpcId, bossId);
    EXPECT_TRUE(lastBoss()->HasRemoteInterpSnapshot);
    EXPECT_EQ(lastBoss()->Hp, 23000);
    EXPECT_EQ(state.Goals->Boss.ActiveBossHpRatio, 0.5f);
}

TEST_F(RoomSync, AGuestSeesTheBossWalkShootAndDieAndIsHurtOnlyByItsWaves) {
    const MatchOptions raid{.Map = "LEVEL10001", .Mode = GameMode::BossRaid};
    const auto boss = [&]() -> BotActor& {
        for (BotActor& actor : *state.Actors) {
            if (actor.IsBoss) return actor;
        }
        throw std::runtime_error("no boss");
    };
    Sit(kHost);
    Start(raid);
    PlaceHero(boss().Root->position() - boss().Root->forward() * 12.0f);
    ReceiveFrame(Standing(HeroPosition()));
    // Lets the boss fight until it has used its ultimate, so that the recording holds the kinds
    // needed below. The hero's health is refilled at every check, as his death would end the
    // supply of actions.
    ASSERT_TRUE(RunUntil(
        [&] {
            state.Vitals->PlayerHp = state.Vitals->PlayerMaxHp;
            return std::ranges::any_of(Room.Sent<RoomActionVfx>(), [](const RoomActionVfx& action) {
                const auto cast = ReadAction<BossSkillAction>(action);
                return cast && BossSkillKind{cast->Skill} == BossSkillKind::Ultimate;
            });
        },
        30));
    // Takes the recording and empties the room's list in one step, before the guest's match adds
    // to it.
    std::vector<RoomActionVfx> actions = std::exchange(Room.Sent<RoomActionVfx>(), {});
    Hit(boss(), {.Damage = 99999, .RemoteAttackerSlot = kGuest, .AttackerName = "Bình"});
    ASSERT_EQ(Room.Sent<RoomNpcKill>().size(), 1u);

    Sit(kGuest);
    Start(raid);
    state.Vitals->PlayerSpawnProtection = 0;
    // Keeps the guest's own boss from starting a shockwave by its timer; any damage then comes
    // from the replayed actions.
    state.Goals->Boss.BossShockwaveTimer = 1000;
    const glm::vec3 from = boss().Root->position();
    state.Probes->DebugLastBossSkillAnimClip = "";
    int rockets = 0;
    std::set<std::string> clips;
    // The shockwave begins at the boss, the ultimate at its target. Rockets are the host's to report.
    const glm::vec3 beside = from + boss().Root->forward() * 8.0f;
    // The damage a replayed action should do to the hero: 180 for a shockwave, 155 for the
    // ultimate and 0 for everything else, rockets included.
    const auto damageOf = [](const RoomActionVfx& action) {
        const auto cast = ReadAction<BossSkillAction>(action);
        if (!cast) return 0;
        const BossSkillKind kind{cast->Skill};
        return kind == BossSkillKind::Shockwave ? 180 : kind == BossSkillKind::Ultimate ? 155 : 0;
    };
    std::set<int> damages;
    for (RoomActionVfx& action : actions) {
        // Hero and action are put at the same point, 8 units before the boss. This lies within
        // reach of a wave that starts at the boss as well as of the ultimate, which starts at the
        // action's position.
        PlaceHero(beside);
        action.slotId = kHost;
        action.pos = beside;
        ReceiveSnapshot({{.Flags = kAlive | kBoss, .Position = from + eng::kForward * 0.5f}});
        Room.OnRemotePlayerWorldActionVfx.raise(action);
        rockets += static_cast<int>(Battle().Ordnance().Flying().Active().size());
        clips.insert(state.Probes->DebugLastBossSkillAnimClip);
        Run(1.1f);
        damages.insert(damageOf(action));
        EXPECT_NEAR(state.Vitals->PlayerMaxHp - state.Vitals->PlayerHp, damageOf(action), 15)
            << action.kind << action.skillId;
        // Refilled after each action so that losses don't add up and the next difference is that
        // action's own.
        state.Vitals->PlayerHp = state.Vitals->PlayerMaxHp;
    }
    // The three amounts are 0, 155 and 180. Without this check a recording that lacked one of the
    // waves would pass unnoticed.
    EXPECT_EQ(damages.size(), 3u);
    EXPECT_GT(rockets, 0);
    EXPECT_GT(clips.size(), 1u) << "a skill too";
    EXPECT_FALSE(boss().HasShield());

    // Taken before the kill, since afterwards the boss may no longer be found under that name.
    const std::string name = boss().Name;
    Room.OnRemoteNpcKilled.raise(Room.Sent<RoomNpcKill>().at(0));
    ASSERT_EQ(Kills.size(), 1u);
    EXPECT_EQ(Kills[0].Victim, name);
}

// The parameter is an index into kPlayedModes, so the suite below runs the test once for each
// played mode.
class HostileRoom : public RoomSync, public testing::WithParamInterface<int> {};

TEST_P(HostileRoom, NoMessageCorruptsTheMatch) {
    // Floods a running match with messages made from 20000 random bytes, from either seat. Play()
    // has to report nothing, and the player's saved belongings must come through.
    for (const int seat : {kHost, kGuest}) {
        // With --gtest_shuffle, every repetition sends other messages.
        const int shuffleSeed = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
        // Mode and seat both enter the seed. Without shuffling the first term is 0, so a failing
        // run can be repeated with the same bytes.
        eng::Random random(shuffleSeed * 100 + GetParam() * 2 + seat);
        eng::Bytes bytes(20000);
        for (std::uint8_t& byte : bytes) byte = static_cast<std::uint8_t>(random.range(0, 256));
        StartAs(seat, kPlayedModes[GetParam()], 2);
        // Noted before the messages arrive, as the checks at the end compare against the gold and
        // weapons of this moment.
        const int gold = Player().LocalGold;
        const std::size_t weapons = Player().WeaponInventory.size();
        EXPECT_EQ(HostileMember(*this, bytes).Play(), "") << seat;

        // The saved profile reads back, has lost nothing, and has gained a match's pay at most.
        Player().NotifyChanged();
        const auto saved = eng::fromJson<AllCharacterProfilesEnvelope>(
                               eng::preferences().getText("LX_IsolatedCharProfiles_v46"))
                               .value();
        EXPECT_GE(saved.SharedGold, gold);
        EXPECT_LT(saved.SharedGold, gold + 100'000);
        EXPECT_GE(Player().WeaponInventory.size(), weapons);
    }
}
INSTANTIATE_TEST_SUITE_P(EveryMode, HostileRoom, testing::Range<int>(0, kPlayedModes.size()));

} // namespace
} // namespace lumivex
