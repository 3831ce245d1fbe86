/*
 * Checks how the hero and bots die, how their bodies fall, how the hero returns, and how the
 * arena's limits warn, kill or push back. Most tests cause a death through the damage facade or by
 * placing the hero out of bounds, then advance time around the respawn, which comes between 2.9
 * and 3.2 seconds after death. What they verify is mostly leftover state: velocities, cooldowns,
 * queued input and visuals that must not survive into the next life.
 */
#include "battle/combat/actor_damage.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/stealth_look.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_probes.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "content/maps/map_nav_data.h"
#include "tests/battle/lone_hero.h"
#include "tests/support/recording_room.h"

#include <memory>
#include <utility>

namespace lumivex {
namespace {

TEST(HeroRespawn, BringsTheHeroBackWholeAndAtRest) {
    LoneHero hero;
    BattleState& state = hero.State();
    RecordingRoom room;
    state.Outside->Room = &room;
    // Leaves one round in the magazine and keeps the previous count as the value the respawn must
    // restore.
    const int magazine = std::exchange(state.Loadout->ActiveWeapon().CurrentAmmo, 1);
    state.Loadout->SkillCooldowns[1] = 30;
    state.Motion->VerticalVel = 12;
    // Both velocities would throw the hero if they outlived his death, which is what the distance
    // check at the end of the test looks for.
    state.Motion->BlastKnockbackVel = {20, 0, 0};
    hero.Battle().Combat().ToHero().ApplyDamageToPlayer(99999, "Bot", "");

    // Brackets the respawn: still dead and hidden at 2.9 seconds, alive and visible at 3.2.
    hero.StepHero(2.9f);
    EXPECT_FALSE(state.Vitals->PlayerAlive);
    EXPECT_FALSE(state.Body->PlayerGo->active());
    hero.StepHero(0.3f);
    EXPECT_TRUE(state.Vitals->PlayerAlive && state.Body->PlayerGo->active());
    EXPECT_EQ(state.Vitals->PlayerHp, state.Vitals->PlayerMaxHp);
    // At most 0.3 seconds have passed since the respawn, so nearly all of the protection must
    // remain.
    EXPECT_GT(state.Vitals->PlayerSpawnProtection, 2.7f);
    EXPECT_EQ(state.Loadout->ActiveWeapon().CurrentAmmo, magazine);
    EXPECT_EQ(state.Loadout->SkillCooldowns[1], 0);
    // Exactly one message may go out, and the position in it is the reference for where the hero
    // stands.
    ASSERT_EQ(room.Sent<RoomRespawn>().size(), 1u);
    EXPECT_LT(glm::distance(hero.HeroPosition(), room.Sent<RoomRespawn>()[0].pos), 0.2f)
        << "the old blast throws nobody";
    // The room was declared after the hero and is destroyed before him, so the battle must let go
    // of the pointer first.
    state.Outside->Room = nullptr;
}

TEST(HeroRespawn, ForgetsWhatWasAskedOfTheDyingHero) {
    LoneHero hero;
    BattleState& state = hero.State();
    hero.Battle().Combat().ToHero().ApplyDamageToPlayer(99999, "Bot", "");
    // Replaces the whole input after the lethal hit, so both requests arrive while the hero is
    // dead. A roll timer or a cooldown on skill 0 after the respawn would show that one of them
    // was kept.
    hero.Input() = {.DodgeRollQueued = true, .SkillQueued = 0};
    hero.Run(3.2f);
    ASSERT_TRUE(state.Vitals->PlayerAlive);
    EXPECT_EQ(state.Motion->RollTimer, 0);
    EXPECT_EQ(state.Loadout->SkillCooldowns[0], 0);
}

TEST(Corpses, FallToTheGroundAndNotOffTheMap) {
    BattleMatch match;
    match.Start({.Map = kFlatFloor, .Bots = 1});
    BattleState& state = match.State();
    BotActor& bot = state.Actors[0];
    CombatFacade& combat = match.Battle().Combat();
    for (const bool overTheVoid : {false, true}) {
        // x = 500 lies beyond the flat floor, so the second round has nothing under the bodies.
        const glm::vec3 air{overTheVoid ? 500.0f : 0.0f, 6, 0};
        match.PlaceHero(air);
        state.Motion->VerticalVel = 12;
        bot.Root->setPosition(air + eng::kRight * 3.0f);
        // Clears the protection on both, as the second round begins after a respawn that grants it
        // anew.
        bot.SpawnProtection = state.Vitals->PlayerSpawnProtection = 0;
        combat.ToHero().ApplyDamageToPlayer(99999, "Bot", "");
        combat.ToActors().ApplyBotDamage(bot, {.Damage = 99999, .FromLocalPlayer = true});
        match.Run(1.2f);
        for (const eng::Object* body : {state.Body->PlayerGo.get(), bot.Root.get()}) {
            EXPECT_TRUE(body->active());
            // Over the floor a body ends at y = 0 despite its upward speed of 12; over the void it
            // stays at its starting height of 6.
            EXPECT_NEAR(body->position().y, overTheVoid ? air.y : 0, 0.1f);
        }
        // Together with the 1.2 seconds above this makes 5.2, well past the hero's respawn, so the
        // next round starts with a living hero.
        match.Run(4);
    }
}

TEST(HeroRespawn, ShowsTheShadowOfAHeroWhoFellInStealth) {
    LoneHero hero;
    BattleState& state = hero.State();
    state.Status->StealthTimer = 20;
    hero.Battle().Effects().Stealth().SetPlayerStealthVisual(true, false);
    // One unit below the kill plane is enough to kill within a single frame, without any damage
    // call.
    hero.PlaceHero({0, state.Arena->KillPlaneY - 1, 0});
    hero.Frames();
    ASSERT_FALSE(state.Vitals->PlayerAlive);
    hero.Run(3.2f);
    EXPECT_TRUE(state.Body->PlayerContactShadow->activeInHierarchy());
}

TEST(ArenaBounds, WarnsAtTheEdgeAndKillsFurtherOut) {
    struct Case {
        const char* what;
        float outside, height;
        bool tutorial, warns, dies;
    };
    // Distances count from the bound at x = 10. At x = 12 the hero is warned, at x = 16 he dies
    // without the warning being set. In the tutorial the side limit does nothing, but the fall
    // still kills.
    const Case cases[] = {
        {"inside", -2, 0, false, false, false},      {"at the edge", 2, 0, false, true, false},
        {"far out", 6, 0, false, false, true},       {"below the map", -2, -30, false, false, true},
        {"tutorial edge", 6, 0, true, false, false}, {"tutorial fall", -2, -30, true, false, true}};
    for (const Case& c : cases) {
        LoneHero hero;
        BattleState& state = hero.State();
        state.Probes->BypassPerimeterForDebugTest = true;
        state.Match->IsNoviceTutorialBattle = c.tutorial;
        state.Arena->MapBoundMaxX = 10;
        hero.PlaceHero({10 + c.outside, hero.Floor + c.height, 0});
        // Acts as a probe: a frame that runs to its end consumes the request, while a lethal one
        // stops earlier and leaves it queued.
        hero.Input().ReloadQueued = true;
        hero.Frames();
        EXPECT_EQ(state.Vitals->IsOutOfBoundsWarning, c.warns) << c.what;
        EXPECT_EQ(!state.Vitals->PlayerAlive, c.dies) << c.what;
        EXPECT_EQ(hero.Input().ReloadQueued, c.dies) << "the kill ends the frame: " << c.what;
    }
}

TEST(ArenaBounds, PullsTheHeroOutOfADeadVolume) {
    LoneHero hero;
    auto bounds = std::make_shared<TovarekMapBoundInfo>();
    bounds->DeadVolumes.emplace_back(glm::vec3(0, hero.Floor, 4), glm::vec3(3, 0.3f, 2));
    hero.State().Arena->ActiveTovarekBounds = bounds;
    hero.Input().JoystickMove = {0, 1};
    hero.Run(2);
    // Two seconds of walking towards the volume leave the hero short of its centre at z = 4, and
    // the contact costs no health.
    EXPECT_NEAR(hero.HeroPosition().z, 1.9f, 0.15f);
    EXPECT_EQ(hero.State().Vitals->PlayerHp, hero.State().Vitals->PlayerMaxHp);
}

} // namespace
} // namespace lumivex
