/*
 * Checks what starting a match builds and what leaving or restarting it clears away. The tests go
 * over the maps and modes, a floor without a map file, damaged or absent content, the tutorial,
 * the red side and the defaults of a class. Most start a BattleMatch and compare the arena, hero,
 * actors and setup with expected values. Effects and animation clips sit in caches that outlive a
 * single match, so tests that tamper with content must clear them before and after.
 */
#include "battle/arena/combat_rays.h"
#include "battle/arena/ground.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/match/hero_spawn.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "content/archive_store.h"
#include "content/maps/map_catalog.h"
#include "engine/geometry.h"
#include "engine/log.h"
#include "models/animation/animation_library.h"
#include "models/effects/vfx_player.h"
#include "progression/profiles/class_profiles.h"
#include "tests/support/battle_match.h"
#include "tests/support/recording_room.h"
#include "tools/sample_content/formats/bundle_file.h"
#include "tools/sample_content/formats/cache_file.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace lumivex {
namespace {

// Counts each object below the scene's roots. Equal totals before and after a match show that
// nothing was left behind.
int CountSceneObjects() {
    int count = 0;
    for (const eng::Ref<eng::Object>& root : eng::rootObjects())
        root->forSubtree([&](eng::Object&) { ++count; });
    return count;
}

/// They outlive the content store, and in the game the start-up connects them to it.
void ForgetEffectsAndClips() {
    PdeVfxPlayer::ClearCaches();
    ClearAnimationFiles();
}

/// The ground lies right under the point, inside the arena, with room to stand.
void ExpectStandingPlace(const BattleState& state, const glm::vec3& point) {
    std::array<eng::Hit, kMaxFloorHits> hits;
    // The search starts 0.05 above the point, so a floor at exactly its height still lies below
    // the start.
    const auto floors = FloorsBelow(point + eng::kUp * 0.05f, 0.45f, 0.6f, hits);
    EXPECT_FALSE(floors.empty()) << point.x << ", " << point.y << ", " << point.z;
    EXPECT_TRUE(IsPointInsideArenaRect(*state.Arena, point, 0.5f));
    EXPECT_TRUE(HasWalkableHeadroom(state, point));
    EXPECT_FALSE(IsInDeadVolume(state, point, true));
}

// Splits the maps over eight parameters, so that each part is a test of its own. A parameter is
// the first index, and the loop goes on in steps of eight: parameter 5 takes 5, 13, 21, 29, 37 and
// 45. Together they reach each of the 46 maps once.
class EveryMap : public testing::TestWithParam<int> {
public:
    static constexpr int kShards = 8;
};

TEST_P(EveryMap, StartsInEachOfItsModesWithEverybodyOnAFloor) {
    BattleMatch match;
    const std::vector<MapLevelRef> maps = LumivexDataManager::Instance()->Maps().MapLevels;
    ASSERT_EQ(maps.size(), 46u);
    for (std::size_t index = GetParam(); index < maps.size(); index += kShards) {
        for (const GameMode mode : kPlayedModes) {
            if (!MapSupportsGameMode(maps[index].get(), mode)) continue;
            SCOPED_TRACE(maps[index]->Code + " in mode " + std::to_string(static_cast<int>(mode)));
            // Created anew for each start, so a missing asset is reported under the map and mode
            // that asked for it.
            const eng::LogCapture log;
            match.Start({.Map = maps[index]->Code, .Mode = mode, .Players = 2});
            EXPECT_FALSE(log.contains("Missing")) << log.text();
            const BattleState& state = match.State();
            EXPECT_EQ(state.Setup->SelectedGameMode, mode);
            EXPECT_GT(state.Arena->ValidatedWalkableSamples(), 100);
            EXPECT_GT(eng::flatDistance(state.Arena->BlueBasePos, state.Arena->RedBasePos), 9.5f);
            const bool spawnsAnywhere =
                mode == GameMode::FreeForAll || mode == GameMode::Zombie || mode == GameMode::Park;
            for (const auto* spawns :
                 {&state.Arena->BlueSpawns, &state.Arena->RedSpawns, &state.Arena->FfaArenaSpawns}) {
                // The arena-wide spawns must be standing places only in the three modes named
                // above; the spawns of both bases are checked in each mode.
                if (spawns == &state.Arena->FfaArenaSpawns && !spawnsAnywhere) continue;
                for (const glm::vec3& spawn : *spawns) ExpectStandingPlace(state, spawn);
            }

            const glm::vec3 start = match.HeroPosition();
            // Without input the hero may only settle onto the floor. A start inside a wall or high
            // in the air would move him further than 0.3 or leave him ungrounded.
            match.Run(0.3f);
            EXPECT_TRUE(state.Body->PlayerCc->grounded());
            EXPECT_LT(glm::distance(start, match.HeroPosition()), 0.3f);
        }
    }
}
// The upper end of Range is excluded, so the parameters are 0 to 7.
INSTANTIATE_TEST_SUITE_P(MatchStart, EveryMap, testing::Range(0, EveryMap::kShards));

TEST(MatchStart, OnTheStartMapNoSpawnSeesAnEnemySpawnAndBotsFightOnBothFlanks) {
    BattleMatch match;
    match.Start();
    const BattleState& state = match.State();
    for (const glm::vec3& blue : state.Arena->BlueSpawns) {
        for (const glm::vec3& red : state.Arena->RedSpawns) {
            // Both ends are raised by one unit, so the line runs at body height and not along the
            // ground.
            EXPECT_FALSE(HasCombatWorldLineOfSight(state, blue + eng::kUp, red + eng::kUp))
                << blue.x << ", " << blue.z << " sees " << red.x << ", " << red.z;
        }
    }

    // Both flags live outside the lambda and stay set once raised, so the shots on the two flanks
    // need not fall in the same frame.
    bool north = false, south = false;
    const auto firedOnBothFlanks = [&] {
        for (const BotActor& bot : *state.Actors) {
            // A running fire timer marks a bot that has fired a moment ago.
            if (bot.RadarFireTimer <= 0) continue;
            north = north || bot.Root->position().z > 20;
            south = south || bot.Root->position().z < -20;
        }
        return north && south;
    };
    EXPECT_TRUE(match.RunUntil(firedOnBothFlanks, 60));
}

TEST(MatchStart, WithoutAMapFileTheMatchPlaysOnAFlatFloor) {
    BattleMatch match;
    match.Start({.Map = kFlatFloor, .Bots = 0});
    const ArenaLayout& arena = *match.State().Arena;
    EXPECT_EQ(arena.MapBoundMaxX, 56);
    EXPECT_EQ(arena.KillPlaneY, -5.5f);
    EXPECT_EQ(arena.BlueSpawns.size(), 8u);
    EXPECT_EQ(match.HeroPosition(), glm::vec3(-28, 0.25f, -24));
    // The direction (56, 48) leads from the start at (-28, -24) through the centre to (28, 24), a
    // yaw of about 49.4 degrees.
    EXPECT_NEAR(match.State().Aim->Yaw, eng::yawOf({56, 0, 48}), 0.01f);
    EXPECT_EQ(match.State().Probes->DebugPerimeterWallCount, 5);
}

TEST(MatchStart, ASecondStartLeavesNothingOfTheFirst) {
    BattleMatch match;
    // A frame runs before this count just as before the last one below, so both lobby counts are
    // taken under the same conditions.
    match.Frames(1);
    const int inLobby = CountSceneObjects();
    match.Start();
    const int fresh = CountSceneObjects();
    const int actors = match.State().Actors->Count();
    ASSERT_GT(actors, 0);

    // Twelve seconds of held fire and a poison timer give the second start something to clear:
    // input, score, debuffs and whatever the fight has spawned.
    match.Input().FireHeld = true;
    match.Run(12);
    match.State().Status->PlayerPoisonTimer = 5;
    // Neither handle keeps its target alive, so both must come up empty once the restart has
    // replaced the actor and the hero.
    const ActorRef oldActor = match.State().Actors[0].Ref();
    const eng::Ref<eng::Object> oldHero = match.State().Body->PlayerGo;

    match.Start();
    const BattleState& state = match.State();
    EXPECT_EQ(CountSceneObjects(), fresh);
    EXPECT_EQ(state.Actors->Count(), actors);
    EXPECT_TRUE(oldActor.expired());
    EXPECT_FALSE(oldHero);
    EXPECT_FALSE(state.Input->FireHeld);
    EXPECT_FALSE(state.Status->HasAnyPlayerDebuff());
    EXPECT_EQ(state.Match->ScoreBlue + state.Match->ScoreRed, 0);

    match.Run(5);
    match.Battle().EnterShowroomMode();
    match.Frames(1);
    EXPECT_FALSE(state.Match->InBattle);
    EXPECT_EQ(CountSceneObjects(), inLobby);
}

TEST(MatchStart, DamagedContentIsLoggedAndLeavesAMatchThatCanBePlayedAndLeft) {
    for (const std::string_view folder :
         {"mesh/scene/", "mesh/character/", "mesh/weapon/", "skeleton/", "vfx/"}) {
        SCOPED_TRACE(folder);
        BattleMatch match;
        ArchiveStore& archives = LumivexDataManager::Instance()->Archives();
        sample::NamedBytes damaged;
        for (const PdeEntry& entry : archives.MainPde()->Entries()) {
            if (!entry.Path.starts_with(folder) || !entry.Path.ends_with(".cache")) continue;
            eng::Bytes bytes = archives.LoadRawUnpacked(entry.Path, false).value();
            // Keeps half of the file but at most 40 bytes: 60 bytes shrink to 30, and 1000 to 40.
            // The start of the data is intact and the rest breaks off.
            bytes.resize(std::min<std::size_t>(bytes.size() / 2, 40));
            damaged.emplace_back(entry.Path, sample::StoredCache(bytes));
        }
        // If nothing were mounted, the match would load the intact files and the test would pass
        // over undamaged content.
        ASSERT_GT(archives.MountRawVirtualBundleBytes(sample::PlainBundle(damaged), "damaged"), 0);
        // Anything already loaded from the intact files must go, or the match would never read the
        // damaged ones.
        archives.FlushRuntimeAssetCaches();
        ForgetEffectsAndClips();

        const eng::LogCapture log;
        match.Start({.Players = 4});
        EXPECT_THAT(log.text(), testing::HasSubstr(folder));
        match.Input().FireHeld = true;
        match.Run(3);
        // Even with broken scene meshes there has to be a floor that keeps the hero from falling.
        EXPECT_GT(match.HeroPosition().y, -0.1f);
        match.Battle().EnterShowroomMode();
        match.Frames(1);
        EXPECT_FALSE(match.State().Match->InBattle);
    }
    // The caches outlive this test, and clips or effects read from damaged files must not reach
    // the next one.
    ForgetEffectsAndClips();
}

TEST(MatchStart, AMissingModelOrEffectIsLoggedOnce) {
    // An earlier request for the same names could have used up their single log line.
    ForgetEffectsAndClips();
    BattleMatch match;
    match.Start({.Map = kFlatFloor, .Bots = 0});
    const auto askForBoth = [&] {
        EXPECT_FALSE(InstantiatePropNoCollider("mesh/prop/absent/absent"));
        EXPECT_FALSE(match.Battle().Effects().Fx().SpawnAuthenticPcVfx("vfx/absent.vfx.cache", eng::kZero));
    };
    const eng::LogCapture log;
    askForBoth();
    const std::string firstLines = log.text();
    EXPECT_THAT(firstLines, testing::HasSubstr("mesh/prop/absent/absent"));
    EXPECT_THAT(firstLines, testing::HasSubstr("vfx/absent.vfx.cache"));
    askForBoth();
    // The second round fails just as the first did but adds no line.
    EXPECT_EQ(log.text(), firstLines);
}

// Each row gives the requested mode and the one really played. LEVEL10001 turns a team battle into
// a boss raid, and LEVEL43 turns domination into zombies. LEVEL15 is the tutorial when asked for a
// team battle but not when asked for the park, and in both cases it has no countdown.
TEST(MatchStart, TheMapDecidesOverModeTutorialAndMusic) {
    const struct {
        std::string_view Map;
        GameMode Mode, ModePlayed;
        bool Tutorial;
        float Countdown;
        std::string_view Music;
    } cases[]{
        {"LEVEL13", GameMode::TeamBattle, GameMode::TeamBattle, false, 10, "bgm_battle"},
        {"LEVEL10001", GameMode::TeamBattle, GameMode::BossRaid, false, 10, "bgm_battle2"},
        {"LEVEL43", GameMode::Domination, GameMode::Zombie, false, 10, "bgm_battle2"},
        {"LEVEL15", GameMode::TeamBattle, GameMode::TeamBattle, true, 0, "bgm_battle"},
        {"LEVEL15", GameMode::Park, GameMode::Park, false, 0, "bgm_lobby"},
    };
    BattleMatch match;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Map);
        match.Start({.Map = c.Map, .Mode = c.Mode, .Bots = 0, .SkipCountdown = false});
        const BattleState& state = match.State();
        EXPECT_EQ(state.Setup->SelectedGameMode, c.ModePlayed);
        EXPECT_EQ(state.Match->IsNoviceTutorialBattle, c.Tutorial);
        EXPECT_EQ(state.Match->PreMatchCountdownRemaining, c.Countdown);
        EXPECT_EQ(state.Match->ActiveBattleBgmKey, c.Music);
        // The two checks below concern only the zombie row.
        if (c.ModePlayed != GameMode::Zombie) continue;
        EXPECT_EQ(state.Setup->SelectedZombieSubMode, kZombieWerewolfNight);
        EXPECT_EQ(state.Goals->Zombies.ZombiePreInfectionCountdown, 12);
    }
}

TEST(MatchStart, TheRedSideStartsAtTheRedBaseAndTellsTheRoom) {
    // Declared before the match, which holds a pointer to it, so the room is destroyed after the
    // match.
    RecordingRoom room;
    room.team = RoomTeam::Red;
    BattleMatch match;
    match.Battle().Outside().Room = &room;
    match.Start({.Map = kFlatFloor, .Bots = 0});
    EXPECT_EQ(match.HeroPosition(), match.State().Arena->RedBasePos);
    EXPECT_EQ(room.appearanceSyncs, 1);
    // Exactly one state goes out, and it already carries the final start position rather than one
    // from before the hero was placed.
    ASSERT_EQ(room.states.size(), 1u);
    EXPECT_EQ(room.states[0].pos, match.HeroPosition());
    EXPECT_EQ(room.states[0].actionFlags, kActionAlive);
}

TEST(MatchStart, AHeroBeforeAWallFacesTheOpenDirectionNearestToTheTarget) {
    BattleMatch match;
    match.Start({.Map = kFlatFloor, .Bots = 0});
    const glm::vec3 target{0, 0, 30};
    EXPECT_EQ(ChooseInitialFacing(match.State(), eng::kZero, target), 0);
    match.AddBox({-2, 2, 4}, {6, 4, 1});
    // The wall reaches from x = -5 to x = 1, with its near side at z = 3.5. A line at 22.5 degrees
    // crosses that depth at x = 1.45, just past the edge, while the one at -22.5 would hit the
    // wall.
    EXPECT_EQ(ChooseInitialFacing(match.State(), eng::kZero, target), 22.5f);
    // A target only 0.3 away still gives a direction: +x is a yaw of 90.
    EXPECT_NEAR(ChooseInitialFacing(match.State(), {20, 0, 0}, {20.3f, 0, 0}), 90, 0.01f);
}

TEST(MatchStart, SkippingTheTutorialMarksItDoneWithoutItsReward) {
    BattleMatch match;
    // The profile must count as new, otherwise the flag checked after skipping would prove
    // nothing.
    match.Player().HasCompletedNovicePrompt = false;
    const int gold = match.Player().LocalGold;
    match.Battle().StartNoviceTutorialBattle();
    EXPECT_TRUE(match.State().Match->IsNoviceTutorialBattle);
    EXPECT_EQ(match.State().Actors->Count(), 0);

    match.Battle().SkipNoviceTutorial();
    EXPECT_FALSE(match.State().Match->InBattle);
    EXPECT_TRUE(match.Player().HasCompletedNovicePrompt);
    EXPECT_EQ(match.Player().LocalGold, gold);
    match.Start({.Bots = 0});
    EXPECT_FALSE(match.State().Match->IsNoviceTutorialBattle);
}

TEST(ClassDefaults, AClassLoadedBehindTheBattlesBackKeepsItsCard) {
    BattleMatch match;
    ClassProfiles& profiles = match.Player().Profiles();
    // The slot and its card change in the profiles directly, without the battle being told, so its
    // setup does not know of card 5.
    profiles.SwitchActiveCharacterSlot(Occupation::Assassin);
    profiles.SetEquippedAvatarCardIndexForActiveSlot(5);

    // If this change of class stored the battle's own card in the active slot, the Assassin's 5
    // would be lost.
    match.Battle().ApplyOccupationDefaults(Occupation::Guardian);
    EXPECT_EQ(profiles.GetEquippedAvatarCardIndexForSlot(Occupation::Assassin), 5);
    match.Battle().ApplyOccupationDefaults(Occupation::Assassin);
    EXPECT_EQ(match.State().Setup->SelectedAvatarCardIndex, 5);
    EXPECT_EQ(match.State().Loadout->ActiveWeapon().WeaponClass, WeaponClass::SniperRifle);
    // The value 7 falls back to the Guardian.
    match.Battle().ApplyOccupationDefaults(Occupation{7});
    EXPECT_EQ(match.State().Setup->SelectedOccupation, Occupation::Guardian);
}

TEST(MapChoice, TheIndexWrapsBothWays) {
    BattleMatch match;
    // With 46 maps, -1 becomes 45, 46 becomes 0 and 48 becomes 2. A plain remainder would not do
    // for the first, since -1 % 46 stays -1 in C++.
    for (const auto& [index, selected] : {std::pair{-1, 45}, {46, 0}, {48, 2}}) {
        match.Battle().SelectMapByIndex(index);
        const MatchSetup& setup = *match.State().Setup;
        EXPECT_EQ(setup.SelectedMapIndex, selected);
        // Whatever mode was selected before, the one set after the choice must be playable on the
        // new map.
        EXPECT_TRUE(MapSupportsGameMode(SelectedMapRecord(setup), setup.SelectedGameMode));
    }
}

} // namespace
} // namespace lumivex
