/*
 * Plays whole matches from start to result, to check that the modes end by their own rules and pay
 * out. One table-driven suite lets a scripted champion win; another leaves the hero idle and
 * measures how the bots behave. Rows of both share one case type, whose function pointer judges
 * the resulting BattleState. Separate tests cover a boss put in by scene id, opponents without
 * rivals, repeatability by seed and the tutorial. The player's account is reached through a static
 * function rather than through a match, so earnings are compared as differences from values read
 * beforehand.
 */
#include "battle/modes/tutorial.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "content/game_mode.h"
#include "content/occupation.h"
#include "engine/geometry.h"
#include "engine/log.h"
#include "tests/support/match_watch.h"
#include "tests/support/scripted_hero.h"

#include <gmock/gmock.h>

#include <ostream>
#include <tuple>

namespace lumivex {
namespace {

struct MatchCase {
    // PrintTo writes this name and PrintToStringParamName turns it into the test's suffix, so it
    // must be unique within its suite and hold nothing but letters, digits and underscores.
    const char* Name;
    MatchOptions Options;
    /// Whether the state at the end is the one that the case is about.
    bool (*EndedAsExpected)(const BattleState&);
    // Not part of Options: the played-match test writes it into the setup itself before Start.
    // Rows that leave it out play infection.
    int ZombieSubMode = kZombieInfection;
};
void PrintTo(const MatchCase& c, std::ostream* out) { *out << c.Name; }

std::string Summary(const BattleState& state) {
    const MatchProgress& match = *state.Match;
    return eng::format("{0}:{1}, {2} kills, {3} s left", match.ScoreBlue, match.ScoreRed, match.Kills,
                       match.MatchTimeRemaining);
}

// Without mutants the loop finds nothing to object to, so the result must also ask whether the
// outbreak has happened; otherwise a match that has just begun would count as cleared. A dead
// mutant that is not yet executed for good still makes this false.
bool AllMutantsExecuted(const BattleState& state) {
    for (const BotActor& actor : *state.Actors) {
        if (actor.IsMutant && !actor.PermanentlyExecuted) return false;
    }
    return state.Goals->Zombies.ZombieInfectionStarted;
}
// The score is a template argument because the case holds a plain function pointer, which cannot
// carry a value of its own. The comparison is exact: BlueHas<100> rejects 99 and also 101.
template <int Score> bool BlueHas(const BattleState& state) { return state.Match->ScoreBlue == Score; }

class PlayedMatchTest : public testing::TestWithParam<MatchCase> {};

TEST_P(PlayedMatchTest, AStrongHeroWinsByTheModesOwnRuleAndIsPaid) {
    BattleMatch match;
    const eng::LogCapture log;
    match.State().Setup->SelectedZombieSubMode = GetParam().ZombieSubMode;
    match.Start(GetParam().Options);
    ASSERT_EQ(match.State().Setup->SelectedGameMode, GetParam().Options.Mode);
    const int starsBefore = BattleMatch::Player().LocalStars;

    ScriptedHero hero(match);
    hero.MakeChampion();
    // The comma expression lets the hero act and then yields whether there is a result, so he
    // plays one turn for each check of the condition. The limit of 620 ends a match that he fails
    // to decide.
    match.RunUntil([&] { return hero.Play(), match.Won.has_value(); }, 620);

    const BattleState& state = match.State();
    RecordProperty("result", Summary(state));
    // Won is an optional, so this fails both for a lost match and for one that ran into the limit
    // without a result.
    EXPECT_EQ(match.Won, true) << Summary(state);
    // Time must be left on the clock, which shows that the goal of the mode ended the match and
    // not the timeout.
    EXPECT_GT(state.Match->MatchTimeRemaining, 0) << Summary(state);
    EXPECT_TRUE(GetParam().EndedAsExpected(state)) << Summary(state);
    // A win pays 160 stars and 12 for each kill: the free-for-all row, which ends at 30 kills,
    // must bring 160 + 360 = 520.
    EXPECT_EQ(BattleMatch::Player().LocalStars - starsBefore, 160 + 12 * state.Match->Kills);
    EXPECT_EQ(log.text(), "");
}

// Each row pairs a map with the end that its mode must reach. The three zombie rows share a mode
// and a condition and differ by map or sub-mode; the boss rows differ by map alone.
INSTANTIATE_TEST_SUITE_P(
    EveryMode, PlayedMatchTest,
    testing::Values(MatchCase{"TeamBattle", {.Map = "LEVEL13", .Mode = GameMode::TeamBattle}, BlueHas<100>},
                    MatchCase{"Domination", {.Map = "LEVEL1", .Mode = GameMode::Domination}, BlueHas<150>},
                    MatchCase{"Flags", {.Map = "LEVEL7", .Mode = GameMode::CaptureTheFlag}, BlueHas<1000>},
                    MatchCase{"FreeForAll",
                              {.Map = "LEVEL45", .Mode = GameMode::FreeForAll},
                              [](const BattleState& state) { return state.Match->Kills == 30; }},
                    MatchCase{"Treasure", {.Map = "LEVEL19", .Mode = GameMode::Treasure}, BlueHas<1000>},
                    MatchCase{"Infection", {.Map = "LEVEL38", .Mode = GameMode::Zombie}, AllMutantsExecuted},
                    MatchCase{"Saviour",
                              {.Map = "LEVEL40", .Mode = GameMode::Zombie},
                              AllMutantsExecuted,
                              kZombieSaviour},
                    MatchCase{"Werewolves", {.Map = "LEVEL43", .Mode = GameMode::Zombie}, AllMutantsExecuted},
                    MatchCase{"DurableSlayer", {.Map = "LEVEL10001", .Mode = GameMode::BossRaid}, BlueHas<3>},
                    MatchCase{"HeatSlayer", {.Map = "LEVEL10002", .Mode = GameMode::BossRaid}, BlueHas<3>},
                    MatchCase{"EnergyCore", {.Map = "LEVEL10003", .Mode = GameMode::BossRaid}, BlueHas<3>},
                    MatchCase{"LavaLord", {.Map = "LEVEL10009", .Mode = GameMode::BossRaid}, BlueHas<3>}),
    testing::PrintToStringParamName());

TEST(WholeMatchTest, TheDepotLeaderCanBeBeatenThoughNoMapOffersHim) {
    BattleMatch match;
    // Selecting and starting are separate calls here, so that the scene id can be replaced in
    // between. Set before Select, it could be overwritten by the scene of the chosen map.
    match.Select({.Map = "LEVEL10003", .Mode = GameMode::BossRaid});
    match.State().Setup->SelectedMapSceneId = "mesh/scene/level10006";
    match.Battle().StartBattle();
    ScriptedHero hero(match);
    hero.MakeChampion();
    match.RunUntil([&] { return hero.Play(), match.Won.has_value(); }, 620);
    EXPECT_EQ(match.Won, true);
    EXPECT_EQ(match.State().Goals->Boss.ActiveBossName, "Ải 3/3: Thủ Lĩnh Kho Năng Lượng (Đợt 3)");
}

bool BothScored(const BattleState& state) { return state.Match->ScoreBlue > 0 && state.Match->ScoreRed > 0; }
bool AnyScored(const BattleState& state) { return state.Match->ScoreBlue + state.Match->ScoreRed > 0; }

class IdleHeroTest : public testing::TestWithParam<MatchCase> {};

// No ScriptedHero is created, so whatever happens comes from the bots. The watch observes the
// first stretch of up to 150; the second stretch merely waits for the expected state and ends on
// its first check if that is already reached. A lost match ends the wait too, because an optional
// holding false still counts as set.
TEST_P(IdleHeroTest, BotsPlayOnTheirOwnAndNoneStaysStuck) {
    BattleMatch match;
    match.Start(GetParam().Options);
    ASSERT_EQ(match.State().Setup->SelectedGameMode, GetParam().Options.Mode);
    MatchWatch watch(match);
    match.RunUntil([&] { return watch.Observe(), match.Won.has_value(); }, 150);
    // Even sides may fight over a chest for longer than that before one brings it home.
    match.RunUntil([&] { return match.Won || GetParam().EndedAsExpected(match.State()); }, 450);

    RecordProperty("result", Summary(match.State()) + "; " + watch.Stuck.Where);
    EXPECT_TRUE(GetParam().EndedAsExpected(match.State())) << Summary(match.State());
    // Each measure keeps its worst value together with a description of where it occurred, which
    // the failure message prints.
    EXPECT_LT(watch.Stuck.Value, 12) << watch.Stuck.Where;
    EXPECT_LT(watch.Buried.Value, 1) << watch.Buried.Where;
    EXPECT_LE(watch.KnifeKill.Value, 6) << watch.KnifeKill.Where;
    EXPECT_EQ(watch.UncreditedKills, 0);
}

// The conditions ask for signs of activity, not for a finished match. The park row is the reverse:
// it holds from the start and fails if a bot fires a shot.
INSTANTIATE_TEST_SUITE_P(
    EveryMode, IdleHeroTest,
    testing::Values(
        MatchCase{"TeamBattle", {.Map = "LEVEL13", .Mode = GameMode::TeamBattle}, BothScored},
        MatchCase{
            "TeamBattleWithoutWaypoints", {.Map = kFlatFloor, .Mode = GameMode::TeamBattle}, BothScored},
        MatchCase{"Domination", {.Map = "LEVEL2", .Mode = GameMode::Domination}, AnyScored},
        MatchCase{"DominationOffCentre", {.Map = "LEVEL25", .Mode = GameMode::Domination}, AnyScored},
        MatchCase{"Flags", {.Map = "LEVEL7", .Mode = GameMode::CaptureTheFlag}, AnyScored},
        MatchCase{"FlagsFromTheScript", {.Map = "LEVEL16", .Mode = GameMode::CaptureTheFlag}, AnyScored},
        MatchCase{"FreeForAll",
                  {.Map = "LEVEL45", .Mode = GameMode::FreeForAll},
                  [](const BattleState& state) { return state.Match->Deaths > 0; }},
        MatchCase{"Treasure", {.Map = "LEVEL14", .Mode = GameMode::Treasure}, AnyScored},
        MatchCase{"TreasureFarVaults", {.Map = "LEVEL23", .Mode = GameMode::Treasure}, AnyScored},
        MatchCase{
            "Zombies",
            {.Map = "LEVEL38", .Mode = GameMode::Zombie},
            [](const BattleState& state) { return state.Actors[0].Deaths + state.Actors[0].Kills > 0; }},
        MatchCase{"BossRaid",
                  {.Map = "LEVEL10001", .Mode = GameMode::BossRaid},
                  [](const BattleState& state) { return state.Actors[3].Hp < state.Actors[3].MaxHp; }},
        MatchCase{"Park",
                  {.Map = "LEVEL13", .Mode = GameMode::Park},
                  [](const BattleState& state) { return state.Probes->DebugBotShotsFiredCount == 0; }}),
    testing::PrintToStringParamName());

TEST(WholeMatchTest, UnopposedBotsWinByTheRuleOfTheMode) {
    BattleMatch match;
    for (const auto& [map, mode, score] : {std::tuple("LEVEL1", GameMode::Domination, 150),
                                           std::tuple("LEVEL7", GameMode::CaptureTheFlag, 1000),
                                           std::tuple("LEVEL19", GameMode::Treasure, 1000)}) {
        match.Start({.Map = map, .Mode = mode});
        ActorList& actors = *match.State().Actors;
        // Counting down keeps the remaining indices valid while Remove shortens the list. The
        // scene object goes first, because it is reached through the entry that Remove takes away.
        for (int i = actors.Count() - 1; i >= 0; --i) {
            if (!actors[i].IsAlly()) continue;
            eng::destroy(actors[i].Root.get());
            actors.Remove(actors[i]);
        }
        // The hero stays on the map without acting, so he gets a long spawn protection instead of
        // being removed like his bots.
        match.State().Vitals->PlayerSpawnProtection = 1000;
        const int starsBefore = BattleMatch::Player().LocalStars;
        ASSERT_TRUE(match.RunToEnd()) << map;
        // The result must be set and false; an undecided match would fail here as well.
        EXPECT_EQ(match.Won, false) << map;
        EXPECT_EQ(match.State().Match->ScoreRed, score) << map;
        // A loss pays 55 stars here, against at least 160 for a win.
        EXPECT_EQ(BattleMatch::Player().LocalStars - starsBefore, 55) << map;
        // On a map without flagpoles this loop checks nothing.
        for (const CtfFlagpoleState& pole : match.State().Goals->Flags.CtfPoles)
            EXPECT_TRUE(pole.IsHoistedTop) << pole.Label;
    }
}

TEST(WholeMatchTest, TheSameSeedGivesTheSameKillFeed) {
    // Each call builds its own match, so runs share nothing through it. The condition never
    // becomes true and the full 60 is played, and the kill list is returned by value because the
    // match ends with the call.
    const auto play = [](std::uint64_t seed) {
        BattleMatch match(seed);
        match.Start({.Map = "LEVEL13"});
        ScriptedHero hero(match);
        match.RunUntil([&] { return hero.Play(), false; }, 60);
        return match.Kills;
    };
    const auto first = play(7);
    // Two empty lists would be equal for any seed, so a minimum number of kills gives the
    // comparisons below something to compare.
    ASSERT_GE(first.size(), 8u);
    EXPECT_TRUE(play(7) == first);
    EXPECT_FALSE(play(8) == first);
}

TEST(WholeMatchTest, TheTutorialIsCompletedByFollowingItsHints) {
    BattleMatch match;
    const BattleState& state = match.State();
    const TutorialGoal& course = state.Goals->Tutorial;
    LumivexGameSystems& player = BattleMatch::Player();
    ScriptedHero hero(match);

    // Each run also shows that nothing of the one before is left over.
    for (const Occupation occupation : kOccupations) {
        match.Battle().ApplyOccupationDefaults(occupation);
        const int bronzeKeys = player.BronzeKeys(), silverKeys = player.SilverKeys(), gold = player.LocalGold;
        // The same BattleMatch serves all occupations. A result left from the previous run would
        // satisfy the condition of RunUntil at its first check.
        match.Won.reset();
        match.Battle().StartNoviceTutorialBattle();
        ASSERT_EQ(state.Actors->Count(), 0);
        match.Run(2);
        ASSERT_EQ(GetTutorialHintKey(state), "move");

        std::vector<std::string> hints;
        // Runs once per check: it records the hint if it differs from the last one, clears the
        // previous input and then does what the hint asks. Clearing comes before acting, since
        // afterwards it would wipe the input just given.
        const auto followHint = [&] {
            const std::string hint(GetTutorialHintKey(state));
            if (hints.empty() || hints.back() != hint) hints.push_back(hint);
            match.Input().ResetAll();
            if (hint == "move") match.Input().JoystickMove = {0, 0.5f};
            if (hint == "aim") match.Input().SwipeLookDelta = {12, 0};
            if (hint == "fire") {
                // Targets that are no longer active are skipped, so he moves on to the next one as
                // they fall. He aims one unit above the target's position.
                for (const auto& target : course.TutorialTargets) {
                    if (!target->active()) continue;
                    hero.LookAt(target->position() + eng::kUp);
                    hero.Fire(true);
                    break;
                }
            }
            if (hint == "fly") hero.WalkTo(course.TutorialWaypointPos);
            // The Guardian passes this step by queueing a skill, the other occupations by
            // switching to weapon slot 1, which is the second because slots count from zero.
            if (hint == "skill" && occupation == Occupation::Guardian) match.Input().SkillQueued = 3;
            if (hint == "skill" && occupation != Occupation::Guardian)
                match.Input().SelectWeaponSlotQueued = 1;
            if (hint == "chest") hero.WalkTo(course.TutorialChestTr->position());
            return match.Won.has_value();
        };
        ASSERT_TRUE(match.RunUntil(followHint, 40)) << course.TutorialPromptText;

        // Repeats in a row were merged, so a hint that came back after another one would add an
        // entry and fail this check.
        EXPECT_THAT(hints, testing::ElementsAre("move", "aim", "fire", "fly", "skill", "chest", ""));
        EXPECT_EQ(match.Won, true);
        EXPECT_TRUE(player.HasCompletedNovicePrompt);
        EXPECT_EQ(player.BronzeKeys() - bronzeKeys, 2);
        EXPECT_EQ(player.SilverKeys() - silverKeys, 1);
        // A lower bound: with 300 gold gained in the match, the player must be at least 5300
        // richer.
        EXPECT_GE(player.LocalGold - gold, 5000 + state.Match->LastMatchGainedGold);
    }
}

} // namespace
} // namespace lumivex
