/*
 * Runs the battle's debug hooks against a live match and checks the positions, health, projectiles
 * and view angles they leave behind. Four tables hold rows of a name, a check and match options;
 * one parameterised test builds a new Scene from a row's options and hands it to the row's check.
 * A check usually adds actors well away from the hero, calls a hook that brings them into place,
 * and then reads the battle state or the probes. Some rows call hooks where there is nothing to
 * stage, or make them throw halfway, to see that temporary changes are undone.
 */
#include "battle/actors/actor_factory.h"
#include "battle/actors/actors_facade.h"
#include "battle/effects/boss_aura.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shockwave_instance.h"
#include "battle/effects/shot_visuals.h"
#include "battle/effects/vfx.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/pickups.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/ordnance/projectiles.h"
#include "battle/skills/skill_steps.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "content/occupation.h"
#include "devhooks/battle_stage.h"
#include "devhooks/combat_hooks.h"
#include "devhooks/match_stagings.h"
#include "devhooks/measurements.h"
#include "devhooks/mode_hooks.h"
#include "devhooks/ordnance_hooks.h"
#include "devhooks/placement_stagings.h"
#include "devhooks/player_hooks.h"
#include "devhooks/preview_frame.h"
#include "devhooks/state_probes.h"
#include "devhooks/sync_hooks.h"
#include "devhooks/view_hooks.h"
#include "devhooks/weapon_hooks.h"
#include "devhooks/weapon_stagings.h"
#include "engine/log.h"
#include "engine/render.h"
#include "models/animation/skeleton_animator.h"
#include "models/material_factory.h"
#include "progression/growth/skill_ids.h"
#include "tests/support/battle_match.h"
#include "tests/support/recording_room.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <optional>
#include <stdexcept>
#include <utility>

namespace lumivex {
namespace {

using testing::HasSubstr;

/// A running match in which nothing moves unless a hook steps it.
struct Scene : BattleMatch {
    // The references are bound before Start runs and stay in use when a row starts a second match
    // in the same scene. The ten hero steps add up to 0.2 s in which the hero can settle before a
    // row notes a floor height or a position.
    explicit Scene(const MatchOptions& options) : battle(Battle()), state(State()), stage(battle) {
        Start(options);
        // With no boss skill equipped, a row that lowers the hero's health meets only the skill
        // that its hook equips.
        Player().EquippedBossSkillIndex = -1;
        stage.Repeat(10, {{Stepped::Hero, 0.02f}});
    }

    BotActor& Add(const glm::vec3& offset, BattleTeam team = BattleTeam::Opponents) {
        // The name takes the number of actors before this one joins, so actors added in turn get
        // different names. The factory gets the hero's own place, and StandActorAt then applies
        // the offset.
        BotActor& actor = battle.Actors().Factory().CreateBot(
            {.Name = "Actor" + std::to_string(state.Actors->Count()), .Team = team, .Spawn = HeroPosition()});
        StandActorAt(actor, HeroPosition() + offset);
        actor.Hp = actor.MaxHp = 5000;
        // Without protection the actor can be hurt at once. The timers of 60 s outlast the few
        // seconds a row steps, so the actor neither shoots nor casts by itself and any change
        // comes from the hook.
        actor.SpawnProtection = 0;
        actor.FireTimer = 60;
        actor.SkillCds = {60, 60};
        return actor;
    }
    // About 35 m away, so a row that later finds this enemy near the hero or hurt knows that the
    // hook moved it or reached it.
    BotActor& AddFarEnemy() { return Add({25, 0, 25}); }
    BotActor& Boss() { return *stage.FirstActor(&BotActor::IsBoss); }
    // Height is left out, so a hero in the air and an actor on the ground compare by their
    // distance on the map.
    float DistanceTo(const glm::vec3& point) { return glm::length(Flattened(point - HeroPosition())); }
    float DistanceTo(const BotActor& actor) { return DistanceTo(actor.Root->position()); }
    /// In degrees, from where the hero's body faces.
    float BearingOf(const glm::vec3& point) {
        // The difference is signed and takes the short way round, so 0 means straight ahead even
        // where the yaws lie on either side of a full turn.
        return eng::deltaAngle(state.Motion->CharacterBodyYaw, eng::yawOf(point - HeroPosition()));
    }
    // A plain difference that isn't wrapped. Rows compare it with small angles, which works as
    // long as the hook sets both yaws from the same base.
    float CameraOrbit() const { return state.Aim->Yaw - state.Motion->CharacterBodyYaw; }
    float HealthShare() const { return state.Vitals->PlayerHp / state.Vitals->PlayerMaxHp; }
    void ExpectHolds(Occupation occupation, int slot, float pitch) const {
        EXPECT_EQ(state.Setup->SelectedOccupation, occupation);
        EXPECT_EQ(state.Loadout->ActiveWeaponSlot, slot);
        EXPECT_NEAR(state.Aim->Pitch, pitch, 0.01f);
    }
    void AddWater(const glm::vec3& center) {
        const eng::Ref<eng::Object> pond = AddBox(center, {20, 0.1f, 20}, "Water");
        // The box gets a real water material besides its name, so that it can pass for water by
        // either one.
        pond->get<eng::Renderer>()->setMaterials({CreateRealisticWaterMaterial(nullptr)});
    }

    LumivexBattleController& battle;
    BattleState& state;
    BattleStage stage;
};

/// Makes the rules that ask for the room or for the crosshair throw while the condition holds.
class FailingOutside final : public RecordingRoom {
public:
    // The condition is stored before the object registers itself, because the rules may ask as
    // soon as it is reachable. While the condition is false it acts as a room without a connection
    // and a crosshair without a point, so the rules run as they would offline.
    FailingOutside(BattleState& state, std::function<bool()> fails)
        : _state(state), _fails(std::move(fails)) {
        state.Outside->Room = this;
        state.Outside->CrosshairScreenPoint = [this] {
            ThrowIfDue();
            return std::optional<glm::vec2>();
        };
    }
    // Clears everything in Outside, not only the two entries set above. Both of them point to this
    // object, so it must be destroyed before the scene; a local variable inside a check is.
    ~FailingOutside() override { *_state.Outside = {}; }

    bool IsRoomWsConnected() const override {
        ThrowIfDue();
        return false;
    }
    // Goes through the connection query, so it throws under the same condition and otherwise
    // answers true: with no connection, the local player is the host.
    bool IsLocalPlayerAuthoritativeRoomHost() const override { return !IsRoomWsConnected(); }

private:
    void ThrowIfDue() const {
        if (_fails()) throw std::runtime_error("staged failure");
    }

    BattleState& _state;
    std::function<bool()> _fails;
};

// Without bots, actor counts and the choice of the first enemy depend only on what a row adds.
constexpr MatchOptions kAlone{.Map = kFlatFloor, .Bots = 0};
constexpr MatchOptions kRaid{.Map = "LEVEL10001", .Mode = GameMode::BossRaid, .Bots = 0};
constexpr MatchOptions kFlags{.Map = kFlatFloor, .Mode = GameMode::CaptureTheFlag, .Bots = 0};
constexpr MatchOptions kTreasure{.Map = kFlatFloor, .Mode = GameMode::Treasure, .Bots = 0};
// The only options here with bots, since an outbreak needs someone to turn into the mutant.
constexpr MatchOptions kZombies{.Mode = GameMode::Zombie, .Bots = 3};

struct Case {
    const char* Name;
    // A plain function pointer, so a row's lambda can't capture anything and must reach everything
    // through the scene.
    void (*Check)(Scene& s);
    MatchOptions Match = kAlone;
};
// GoogleTest finds this by argument lookup and prints the row's name in a failure instead of the
// raw bytes of the struct.
void PrintTo(const Case& row, std::ostream* out) { *out << row.Name; }

const Case kPlacements[] = {
    {"OpenLaneTakesTheFirstOfTheClearYaws",
     [](Scene& s) {
         // 200 is none of the yaws expected below, so a hook that left the view alone would be
         // noticed.
         s.state.Aim->Yaw = 200;
         StagePlayerInClearOpenLaneForVfxShowcase(s.battle, Occupation::Gunner, 1, 9);
         s.ExpectHolds(Occupation::Gunner, 1, 9);
         EXPECT_EQ(s.state.Aim->Yaw, 0);
         EXPECT_LT(s.DistanceTo(eng::lerp(s.state.Arena->BlueBasePos, s.state.Arena->CaptureCenter, 0.7f)),
                   3);
         // The plaza's shorter rays don't reach the wall that turns the lane.
         s.AddBox(s.HeroPosition() + glm::vec3(0, 1, 15), {4, 4, 1});
         StagePlayerInClearOpenLaneForVfxShowcase(s.battle, Occupation::Gunner, 1, 9);
         // The box is 2 m wide to each side and blocks yaw 0. A view turned by 30 degrees is
         // already about 8 m to the side when it gets as far as the box.
         EXPECT_EQ(s.state.Aim->Yaw, 30);
         DebugRelocatePlayerToOpenPlazaForVerification(s.battle);
         EXPECT_EQ(s.state.Aim->Yaw, 0);
         s.ExpectHolds(Occupation::Gunner, 1, 9);
     }},
    {"WithNoClearLaneTheYawStays",
     [](Scene& s) {
         s.state.Aim->Yaw = 200;
         s.stage.PlaceOnOpenGround(0);
         EXPECT_EQ(DebugYaw(s.state), 200);
     }},
    {"ClearingTheViewMovesOnlyWhatIsInTheWay",
     [](Scene& s) {
         s.PlaceHero({0, s.HeroPosition().y, 0});
         // The distances sit on both sides of a limit: in front, an actor at 6 m is in the way and
         // one at 7 m is not, while behind the hero 7 m is still too close. The one behind is a
         // teammate, so the team doesn't matter.
         const BotActor &near = s.Add({0, 0, 6}), &far = s.Add({0, 0, 7}),
                        &behind = s.Add({0, 0, -7}, BattleTeam::Local);
         DebugStageSupplyPickupForVerification(s.battle);
         eng::Object& box = *s.battle.Modes().Supplies().All()[0].Go;

         DebugClearBehindCameraBotsForVerification(s.battle);
         // The new place is 12.58 m from the hero, just under 12 degrees off the line of sight.
         // The actor from behind goes to the other side, so the two don't end up in the same spot.
         EXPECT_NEAR(near.Root->position().x, 2.586f, 0.01f);
         EXPECT_NEAR(near.Root->position().z, 12.31f, 0.01f);
         EXPECT_NEAR(behind.Root->position().x, -2.586f, 0.01f);
         EXPECT_EQ(far.Root->position().z, 7);
         // The supply box was staged ahead of the hero and is moved as well, to a place behind and
         // to the side.
         EXPECT_EQ(Flattened(box.position()), glm::vec3(6.5f, 0, -12));
     }},
    {"TurningAndPitching",
     [](Scene& s) {
         DebugTeleportPlayerForVerification(s.battle, {3, 1, 4}, 20, 5);
         EXPECT_EQ(s.state.Motion->LastSafePlayerPos, glm::vec3(3, 1, 4));
         EXPECT_EQ(DebugPlayerPos(s.state), glm::vec3(3, 1, 4));
         // Puts the body 15 degrees behind the aim, so the next check can tell whether a turn
         // keeps that gap.
         s.state.Motion->CharacterBodyYaw = 5;
         DebugTurnYawForVerification(s.battle, 70, 12);
         // The 70 degrees are added to both yaws, 20 + 70 and 5 + 70. The visible hero
         // nevertheless faces the aim: at 75 degrees its forward x would be 0.966, outside the
         // tolerance below.
         EXPECT_EQ(std::pair(DebugYaw(s.state), s.state.Motion->CharacterBodyYaw), std::pair(90.0f, 75.0f));
         EXPECT_NEAR(s.stage.Hero().forward().x, 1, 0.001f);
         EXPECT_GT(s.state.Aim->MainCamera->object().forward().x, 0.9f);
         EXPECT_EQ(s.state.Aim->Pitch, 12);
         DebugSetAimPitchForVerification(s.battle, 70);
         // The aim hook takes 70 as it is, while the camera hook below holds the same value to 55.
         EXPECT_EQ(s.state.Aim->Pitch, 70);
         DebugSetCameraPitchForVerification(s.battle, 70);
         EXPECT_EQ(DebugPitch(s.state), 55);
     }},
    {"SkyVistaFollowsTheSun",
     [](Scene& s) {
         const BotActor& enemy = s.Add({0, 0, -30});
         // The sun's height sets the pitch, from 4 with the sun at the horizon to -32 with it
         // overhead. Half the height gives -16.56 and not the midpoint of -14, so the relation
         // isn't a straight line.
         for (const auto& [height, pitch] : {std::pair(1.0f, -32.0f), {0.0f, 4.0f}, {0.5f, -16.56f}}) {
             eng::environment().sky->setVector("_SunDir", {0, height, 0, 0});
             DebugStageSkyVistaForVerification(s.battle, 0);
             EXPECT_NEAR(s.state.Aim->Pitch, pitch, 0.01f);
         }
         // The enemy began 30 m behind the hero and is brought close but 42 degrees aside, which
         // leaves the middle of the view to the sky.
         EXPECT_NEAR(s.DistanceTo(enemy), 10.5f, 0.01f);
         EXPECT_NEAR(s.BearingOf(enemy.Root->position()), 42, 0.1f);
     }},
    {"WaterIsFramedOnlyWhereItCanBeSeen",
     [](Scene& s) {
         const eng::LogCapture log;
         const glm::vec3 start = s.HeroPosition();
         EXPECT_FALSE(DebugFrameWaterSurfaceForVerification(s.battle));
         // The log keeps collecting, so this absence can be checked only before the first pond
         // exists. A map without water fails silently; one whose water can't be seen fails with a
         // message.
         EXPECT_FALSE(log.contains("[V37"));
         s.AddWater({0, 30, 0});
         EXPECT_FALSE(DebugFrameWaterSurfaceForVerification(s.battle));
         EXPECT_THAT(log.text(), HasSubstr("candidates x 48 water points!"));
         // A failed search has tried many places and must still leave the hero exactly where it
         // began.
         EXPECT_EQ(s.HeroPosition(), start);

         const glm::vec3 sea(100, -1, 0);
         // The pond overhead stays in the scene, so the hook has to pass it over and choose the
         // one that can be seen from a shore.
         s.AddWater(sea);
         EXPECT_TRUE(DebugFrameWaterSurfaceForVerification(s.battle));
         EXPECT_THAT(log.text(), HasSubstr("[V37-PASS] Water camera framed: shore=("));
         EXPECT_NEAR(s.BearingOf(sea), 0, 15);
         EXPECT_EQ(s.state.Aim->Pitch, 22);
     }},
    {"TheSeaAroundAMapIsFramed",
     [](Scene& s) {
         ASSERT_TRUE(DebugFrameWaterSurfaceForVerification(s.battle));
         EXPECT_TRUE(DebugMapBounds(s.battle).contains(s.HeroPosition()));
         // Points from the middle of the map to the hero. A positive dot product with the facing
         // means that the hero looks away from the middle, out over the sea.
         const glm::vec3 outwards = Flattened(s.HeroPosition() - s.state.Arena->CaptureCenter);
         EXPECT_GT(glm::dot(s.stage.Hero().forward(), outwards), 0);
     },
     {.Map = "LEVEL11", .Bots = 0}},
    {"TheProbesOfAnArena",
     [](Scene& s) {
         EXPECT_EQ(DebugMinWalkableY(s.state), 0);
         // The plane that kills lies 5.5 m below the lowest ground that can be walked on.
         EXPECT_EQ(DebugKillPlaneY(s.state), -5.5f);
         EXPECT_NEAR(DebugMapBounds(s.battle).center.y, DebugFloorY(s.state), 0.001f);
         EXPECT_EQ(Flattened(DebugBlueBasePos(s.state)), glm::vec3(-28, 0, -24));
         EXPECT_EQ(Flattened(DebugRedBasePos(s.state)), glm::vec3(28, 0, 24));
         EXPECT_LT(DebugBlueSpawns(s.state).front().x, 0);
         EXPECT_GT(DebugRedSpawns(s.state).front().x, 0);
     }},
    {"TheProbesOfARunAndAFall",
     [](Scene& s) {
         EXPECT_EQ(DebugPlayerAnimator(s.state), s.stage.Hero().getInSubtree<PdeSkeletonAnimator>().get());
         s.Input().JoystickMove = {0, 1};
         // 50 steps of 0.02 s are one second, time enough for the speed to settle so that the two
         // readings agree within 0.1.
         s.stage.Repeat(50, {{Stepped::Hero, 0.02f}});
         EXPECT_NEAR(DebugPlayerCurrentHorizSpeed(s.state), s.state.Probes->DebugLastPlayerMoveSpeed, 0.1f);
         EXPECT_FALSE(DebugIsPlayerHighFallRaisedArms(s.state));

         s.stage.LiftHero(30);
         const float peak = s.HeroPosition().y;
         // The fall steps the animator along with the hero, unlike the run above, because the
         // raised arms are a matter of the pose. The joystick is still held forward, which is why
         // only heights are compared.
         s.stage.Repeat(50, {{Stepped::Hero, 0.02f}, {Stepped::HeroAnimator, 0.02f}});
         EXPECT_LT(DebugPlayerVerticalVel(s.state), -10);
         EXPECT_NEAR(DebugPlayerAirborneDropMeters(s.state), peak - s.HeroPosition().y, 0.2f);
         EXPECT_TRUE(DebugIsPlayerHighFallRaisedArms(s.state));
     }},
    {"TheProbeOfAHeldSniperShot",
     [](Scene& s) {
         // Held comes first and released second, so the second pass also shows that the state ends
         // and doesn't stay on after the trigger is let go.
         for (const bool held : {true, false}) {
             s.Input().FireHeld = held;
             s.stage.Repeat(20, {{Stepped::Hero, 0.02f}});
             EXPECT_EQ(DebugIsSniperHoldAimActive(s.state), held);
         }
     },
     {.Map = kFlatFloor, .Occupation = Occupation::Assassin, .Bots = 0}},
    {"AnEffectBesideTheHero",
     [](Scene& s) {
         // Facing 90 degrees turns the hero's forward to +x, so the local offset of 2 m forward
         // must show up as 2 m in x. The effect is read as the root's last child, so nothing else
         // may be spawned in between.
         s.PlaceHero(s.HeroPosition(), 90);
         DebugSpawnAdjacentPcVfxForVerification(s.battle, kHealVfx, {0, 0, 2}, 1, 0.05f);
         EXPECT_EQ(s.state.Probes->DebugLastSpawnedPcVfxPath, kHealVfx);
         const eng::Object& effect = *s.state.Match->BattleRoot->children().back();
         EXPECT_NEAR(effect.position().x - s.HeroPosition().x, 2, 0.01f);
     }},
    {"OutOfBoundsKills",
     [](Scene& s) {
         DebugTriggerOutOfBoundsForVerification(s.battle);
         EXPECT_FALSE(s.state.Vitals->PlayerAlive);
         // The hook must not leave the bypass on, or the edge of the map would no longer count for
         // whatever runs next.
         EXPECT_FALSE(s.state.Probes->BypassPerimeterForDebugTest);
     }},
    {"WingsDrainHoldAndRelease",
     [](Scene& s) {
         const WingState& wing = s.state.Motion->Wing;
         const float floor = s.HeroPosition().y;
         // With no wing chosen, the hook has to equip one itself, which the mesh id below
         // confirms.
         Scene::Player().EquippedWingId.clear();
         s.PlaceHero(s.HeroPosition() + eng::kUp * 20.0f); // Too high to land within the staged time.
         DebugSimulateWingAirDrainNoMidairRecoveryForVerification(s.battle);
         EXPECT_THAT(EquippedWingMeshId(), HasSubstr("wing_01"));
         EXPECT_FALSE(wing.IsWingFlying);
         EXPECT_FALSE(s.Input().WingGlideHeld);
         EXPECT_GT(s.HeroPosition().y, floor + 0.2f);
         EXPECT_EQ(DebugWingEnergy(s.state), 0);
         EXPECT_TRUE(DebugWingExhaustedUntilLanded(s.state));

         // The drained wing stays exhausted until a landing, so holding and releasing need a new
         // match. It uses the same map, so the floor height noted above still holds, and the
         // settling steps of the constructor are repeated.
         s.Start(kAlone);
         s.stage.Repeat(10, {{Stepped::Hero, 0.02f}});
         DebugHoldJumpWingFlightForVerification(s.battle, true);
         EXPECT_TRUE(wing.IsWingFlying && s.Input().JumpHeld);
         EXPECT_GT(s.HeroPosition().y, floor + 4);
         EXPECT_NEAR(wing.WingEnergyNormalized(), 0.78f, 0.03f);
         DebugHoldJumpWingFlightForVerification(s.battle, false);
         EXPECT_FALSE(wing.IsWingFlying || s.Input().JumpHeld);
         const float height = s.HeroPosition().y;
         DebugTriggerWingFlightForVerification(s.battle);
         EXPECT_TRUE(wing.IsWingFlying);
         // This hook lifts the hero by 3.8 m at once, hence the tight tolerance; nothing is
         // stepped between the two readings.
         EXPECT_NEAR(s.HeroPosition().y, height + 3.8f, 0.001f);
         // Stops the row here if there is no flap, because the next line dereferences it.
         ASSERT_TRUE(DebugPlayerWingFlap(s.state));
         EXPECT_TRUE(DebugPlayerWingFlap(s.state)->IsGlidingOrAirborne);
     }},
    {"AJumpIsCaughtInTheAir",
     [](Scene& s) {
         const float floor = s.HeroPosition().y;
         DebugStageMidairJumpForVerification(s.battle);
         EXPECT_GT(s.HeroPosition().y, floor + 1);
         EXPECT_EQ(s.state.Aim->Pitch, 26);
     }},
    {"NothingIsStagedOutsideABattle",
     [](Scene& s) {
         s.battle.EnterShowroomMode();
         // Read after the switch to the showroom, so a change made by the switch itself isn't
         // blamed on a hook.
         const float pitch = s.state.Aim->Pitch, hp = s.state.Vitals->PlayerHp;
         // The hooks share one signature, which lets a single list call them all. A hook of the
         // same form can be added here; those with arguments or results follow below.
         for (const auto hook :
              {DebugRelocatePlayerToOpenPlazaForVerification, DebugTriggerOutOfBoundsForVerification,
               DebugClearBehindCameraBotsForVerification, DebugStageMidairJumpForVerification,
               DebugSimulateWingAirDrainNoMidairRecoveryForVerification,
               DebugFireBowAndCrossbowIntoGroundForVerification, DebugFireChemistCrossbowHitForVerification,
               DebugTriggerExplosiveRocketLaunchForVerification, DebugTriggerSingleArrowBlastForVerification,
               DebugShowcaseChemistExplosiveBlastLaunchForVerification,
               DebugStageChemistMephitisAndSprayerForVerification, DebugTriggerMovingKnifeSpinForVerification,
               DebugVerifyMeleeWallOcclusionForVerification, DebugTriggerZombieOutbreakForVerification})
             hook(s.battle);
         EXPECT_FALSE(DebugFrameWaterSurfaceForVerification(s.battle));
         EXPECT_EQ(DebugStageEnemyForTightHitboxVerification(s.battle).Target, nullptr);
         EXPECT_EQ(DebugSpawnEnemyHealingBottleAheadForVerification(s.battle), nullptr);
         EXPECT_EQ(DebugTriggerEnergyShieldHitAndExplodeForVerification(s.battle, 500), eng::kZero);
         // 999 and the 1.5 on the next line are what the readings hold when nothing was measured,
         // so a caller can't take them for a wave height or a multiplier from a shot.
         EXPECT_EQ(DebugV507StageHealingBottleAndMeasureWaves(s.battle).MinWaveOffsetY, 999);
         EXPECT_EQ(DebugV507VerifyWeaponStatDamageAndNoHeadshotCrit(s.battle).ExpectedCritMult, 1.5f);
         s.ExpectHolds(Occupation::Guardian, 0, pitch);
         EXPECT_EQ(s.state.Vitals->PlayerHp, hp);
     }},
};

const Case kWeapons[] = {
    {"HitShapesAreTight",
     [](Scene& s) {
         // The ally stands in the line of fire, and the only enemy is dead and far away. The hook
         // has to revive the enemy, choose it over the ally and clear the ally out of the way.
         const BotActor& ally = s.Add({0, 0, 3}, BattleTeam::Local);
         BotActor& enemy = s.AddFarEnemy();
         enemy.Alive = false;
         const HitboxReadings shots = DebugStageEnemyForTightHitboxVerification(s.battle);
         ASSERT_EQ(shots.Target, &enemy);
         EXPECT_NEAR(s.DistanceTo(ally), 14, 0.01f);
         // The shots beside the body and over the head must leave the full 5000. A hit shape that
         // is too wide would show here first.
         EXPECT_EQ(shots.SideMissAfter, 5000);
         EXPECT_EQ(shots.OverHeadAfter, 5000);
         // The tolerances on the chest and the head are about 5% because damage varies from shot
         // to shot here; rows that need an exact number call MakeDamageExact.
         EXPECT_NEAR(shots.ChestBefore - shots.ChestAfter, 660, 35);
         EXPECT_TRUE(shots.HeadWasHeadshot);
         EXPECT_NEAR(shots.HeadBefore - shots.HeadAfter, 220, 12);
     }},
    {"ABackstabWithALaggingBody",
     [](Scene& s) {
         // Without an enemy there is nothing to place, and the hook says so with null. The enemy
         // is added only afterwards for that reason.
         EXPECT_EQ(DebugStageEnemyForAssassinMeleeTest(s.battle, 1.5f, 40, true), nullptr);
         BotActor& enemy = s.AddFarEnemy();
         enemy.Hp = 10;
         ASSERT_EQ(DebugStageEnemyForAssassinMeleeTest(s.battle, 1.5f, 40, true), &enemy);
         s.ExpectHolds(Occupation::Assassin, 2, 5);
         // The hook raises the health of 10 to 2200, enough to survive the stab, and leaves the
         // maximum alone.
         EXPECT_EQ(std::pair(enemy.Hp, enemy.MaxHp), std::pair(2200.0f, 5000.0f));
         // The 40 passed in is how far the body lags: the aim is 40 degrees to the other side of
         // it. The spin that follows must still count as a backstab.
         EXPECT_EQ(s.CameraOrbit(), -40);
         DebugTriggerMovingKnifeSpinForVerification(s.battle);
         EXPECT_TRUE(s.state.Probes->DebugLastMeleeWasBackstab);
         EXPECT_LT(enemy.Hp, 2200);
         // The spin is done on the move, so the joystick has to be let go again afterwards.
         EXPECT_EQ(s.Input().JoystickMove, glm::vec2(0));
     }},
    {"ARaisedShield",
     [](Scene& s) {
         DebugEquipShieldForVerification(s.battle);
         s.ExpectHolds(Occupation::Guardian, 2, 10);
         EXPECT_EQ(s.state.Loadout->ActiveWeapon().WeaponClass, WeaponClass::Shield);
         EXPECT_TRUE(s.Input().AimToggled);
     }},
    {"AnEnemyBottleUnderTheCrosshair",
     [](Scene& s) {
         const DeployablePtr bottle = DebugSpawnEnemyHealingBottleAheadForVerification(s.battle);
         // Exactly this one bottle may be in the field, so the loss of health below can only come
         // from the shot at the crosshair.
         ASSERT_THAT(s.state.Field->Deployables, testing::ElementsAre(bottle));
         EXPECT_EQ(bottle->Hp, 650);
         DebugTriggerFireForVerification(s.battle, false);
         EXPECT_LT(bottle->Hp, 650);
     }},
    {"ArrowAndBoltStickInTheGround",
     [](Scene& s) {
         DebugFireBowAndCrossbowIntoGroundForVerification(s.battle);
         EXPECT_EQ(DebugActiveProjectileCount(s.battle), 0);
         EXPECT_EQ(DebugEmbeddedArrowCount(s.battle), 2);
     }},
    {"ACrossbowHitStealsLife",
     [](Scene& s) {
         DebugFireChemistCrossbowHitForVerification(s.battle);
         // With no enemy there is nothing to hit, and the hero is left at the 65% that the hook
         // sets. The second call starts from the same share, so anything above it was stolen by
         // the hit.
         EXPECT_FLOAT_EQ(s.HealthShare(), 0.65f);
         const BotActor& enemy = s.AddFarEnemy();
         DebugFireChemistCrossbowHitForVerification(s.battle);
         EXPECT_LT(enemy.Hp, 4700);
         EXPECT_GT(s.HealthShare(), 0.66f);
         EXPECT_FLOAT_EQ(s.CameraOrbit(), 14);
     }},
    {"ARocketUnderTheFeet",
     [](Scene& s) {
         const BotActor& enemy = s.AddFarEnemy();
         const float floor = s.HeroPosition().y;
         DebugTriggerExplosiveRocketLaunchForVerification(s.battle);
         EXPECT_GT(s.HeroPosition().y, floor + 0.5f);
         EXPECT_LT(enemy.Hp, 5000);
     }},
    {"AShellThrowsTheEnemy",
     [](Scene& s) {
         s.AddFarEnemy();
         DebugShowcaseChemistExplosiveBlastLaunchForVerification(s.battle);
         s.ExpectHolds(Occupation::Chemist, 0, 10);
         EXPECT_GT(s.state.Probes->DebugLastBlastAirborneHeight, 0.1f);
         EXPECT_THAT(s.state.Probes->DebugLastFiredProjectileMesh, HasSubstr("grenadelauncherbullet_01"));
         // The blast has already been measured, so the one projectile still counted is another
         // shell left in flight for the picture.
         EXPECT_EQ(DebugActiveProjectileCount(s.battle), 1);
     }},
    {"GasAndSprayer",
     [](Scene& s) {
         DebugStageChemistMephitisAndSprayerForVerification(s.battle);
         s.ExpectHolds(Occupation::Chemist, 1, 9);
         EXPECT_THAT(s.state.Probes->DebugLastSpawnedPcVfxPath, HasSubstr("atomizing"));
         EXPECT_EQ(s.CameraOrbit(), -28);
     }},
    {"OneBoltHitsAndOneFlies",
     [](Scene& s) {
         const BotActor& enemy = s.AddFarEnemy();
         DebugStageChemistCrossbowCloneForVerification(s.battle);
         s.ExpectHolds(Occupation::Chemist, 2, 8);
         EXPECT_LT(enemy.Hp, 4700);
         // Only one bolt is still in the air, so the average speed is that bolt's own.
         EXPECT_NEAR(DebugGetActiveProjectilesMetrics(s.battle).AvgSpeed, 18, 0.2f);
     }},
    {"OneArrowSticksAndOneFlies",
     [](Scene& s) {
         DebugStageGuardianBowAndArrowRainCloneForVerification(s.battle);
         s.ExpectHolds(Occupation::Guardian, 2, 11);
         EXPECT_EQ(DebugEmbeddedArrowCount(s.battle), 1);
         // With a single arrow in flight the centroid is the arrow's own position. The one in the
         // ground is counted apart as embedded.
         EXPECT_NEAR(s.DistanceTo(DebugGetActiveProjectilesMetrics(s.battle).Centroid), 3.09f, 0.05f);
         DebugClearProjectilesForVerification(s.battle);
         EXPECT_EQ(DebugActiveProjectileCount(s.battle), 0);
     }},
    {"ARocketWithAndWithoutImpact",
     [](Scene& s) {
         const BotActor& enemy = s.AddFarEnemy();
         DebugStageGunnerRpgCannonCloneForVerification(s.battle, true);
         EXPECT_LT(enemy.Hp, 4700);
         // After an impact nothing may be left flying, or the speed averaged for the second rocket
         // below would include the first.
         EXPECT_EQ(DebugActiveProjectileCount(s.battle), 0);
         DebugStageGunnerRpgCannonCloneForVerification(s.battle, false);
         s.ExpectHolds(Occupation::Gunner, 1, 9);
         EXPECT_NEAR(DebugGetActiveProjectilesMetrics(s.battle).AvgSpeed, 28, 0.2f);
         EXPECT_EQ(s.CameraOrbit(), -38);
     }},
    {"TheMarksOfAHitscanShot",
     [](Scene& s) {
         const BotActor& enemy = s.AddFarEnemy();
         DebugStageHitscanMuzzleShellsAndImpactsForVerification(s.battle);
         s.ExpectHolds(Occupation::Assassin, 1, 7);
         EXPECT_NEAR(s.DistanceTo(enemy), 6, 0.01f);
         EXPECT_EQ(DebugActiveTracerCount(s.battle), 1);
         EXPECT_EQ(s.battle.Effects().Shots().ActiveDecalCount(), 1);
     }},
    {"AnArrowBurnsItsFuseDown",
     [](Scene& s) {
         DebugTriggerSingleArrowBlastForVerification(s.battle);
         EXPECT_EQ(s.state.Probes->DebugDetonatedArrowCount, 1);
         // An arrow that has gone off must also leave the list of embedded ones, not just add to
         // the count of detonations.
         EXPECT_EQ(DebugEmbeddedArrowCount(s.battle), 0);
     }},
    {"AWallStopsASwingAndGoes",
     [](Scene& s) {
         const BotActor& enemy = s.AddFarEnemy();
         DebugVerifyMeleeWallOcclusionForVerification(s.battle);
         EXPECT_GT(s.state.Probes->DebugMeleeWallBlockedCount, 0);
         EXPECT_FALSE(eng::findObject("DebugOcclusionTestWall", true));
         // The wall is already gone at this point. Stepping another 0.3 s shows that a swing still
         // under way doesn't reach the enemy late.
         StepPreviewFrame(s.battle, 0.3f);
         EXPECT_EQ(enemy.Hp, 5000);
     }},
    {"ARocketJumpGoesHigher",
     [](Scene& s) {
         const glm::vec3 start = s.HeroPosition();
         const RocketJumpGains gains = DebugSimulateGunnerRocketJumpComparison(s.battle);
         // The jump with the rocket has to beat the plain one by more than half a metre, so a
         // small variation between the two runs doesn't pass for a gain.
         EXPECT_GT(gains.StandingGainY, 0.5f);
         EXPECT_GT(gains.RocketJumpGainY, gains.StandingGainY + 0.5f);
         // The hook plays two whole jumps and then puts the hero back exactly, with the jump
         // button released.
         EXPECT_EQ(s.HeroPosition(), start);
         EXPECT_EQ(s.state.Motion->VerticalVel, -2);
         EXPECT_FALSE(s.Input().JumpHeld);
     }},
    {"AHitBreaksOnlyTheLookOfTheIronWall",
     [](Scene& s) {
         // The hit takes away the visible wall only. The protection goes on, so the effect and the
         // damage reduction have to be kept as two separate states.
         const IronWallReadings wall = DebugTestIronWallHitBreakForVerification(s.battle);
         EXPECT_TRUE(wall.ActiveBeforeHit);
         EXPECT_TRUE(wall.VfxVisibleBeforeHit);
         EXPECT_FALSE(wall.VfxVisibleAfterHit);
         EXPECT_TRUE(wall.ReductionRemainsActive);
         EXPECT_TRUE(DebugIronWallVfxBrokenByHit(s.state));
     }},
    {"GrenadesByKey",
     [](Scene& s) {
         BotActor& enemy = s.AddFarEnemy();
         const glm::vec3 feet = enemy.Root->position();
         // Turns off the variation, so that the 880 below can be compared exactly.
         s.MakeDamageExact();
         // The team given is the grenade's owner. Thrown by the enemy's own side it does nothing,
         // and the same grenade from the hero's side takes 880. The capital and the spaces in the
         // key don't matter.
         DebugDetonateTacticalGrenadeAt(s.battle, " Grenade_52 ", feet + eng::kUp * 0.3f,
                                        BattleTeam::Opponents);
         EXPECT_EQ(enemy.Hp, 5000);
         DebugDetonateTacticalGrenadeAt(s.battle, " Grenade_52 ", feet + eng::kUp * 0.3f, BattleTeam::Local);
         EXPECT_EQ(enemy.Hp, 5000 - 880);
         EXPECT_TRUE(enemy.LastDamagedByPlayer);
         DebugDetonateTacticalGrenadeAt(s.battle, "", feet + eng::kUp * 0.3f, BattleTeam::Local);
         EXPECT_EQ(s.state.Field->SmokeCoverZones.size(), 1u);
     }},
    {"SlotsRoundsAndReloads",
     [](Scene& s) {
         // There is no slot 7. The model ends up in slot 2, which also becomes the active one, as
         // the name and the round count below show.
         DebugAssignSlotWeaponModel(s.battle, 7, "Thử", "mesh/weapon/machinegun_01/rv1_lod0");
         EXPECT_EQ(s.state.Loadout->ActiveWeaponName(), "Thử");
         const int full = DebugGetWeaponSlotAmmo(s.state, 2);
         DebugFireOneBulletActiveSlot(s.battle);
         DebugTriggerReloadActiveSlot(s.battle);
         EXPECT_TRUE(s.state.Loadout->ActiveWeapon().IsSlotReloading());
         // This shot goes off although the reload has just begun, so the slot is down two rounds:
         // one from the single bullet and one from here.
         DebugTriggerFireForVerification(s.battle, true);
         EXPECT_EQ(DebugGetWeaponSlotAmmo(s.state, 2), full - 2);
         // The probe answers 0 for a slot that doesn't exist.
         EXPECT_EQ(DebugGetWeaponSlotAmmo(s.state, 3), 0);
         EXPECT_NE(DebugCurrentRecoilPitch(s.state), 0);
         EXPECT_GT(DebugCurrentSpreadBloom(s.state), 0);
         // A shot is drawn either as a tracer or as a bullet cube, so only the sum of the two is
         // certain to be above 0.
         EXPECT_GT(DebugActiveTracerCount(s.battle) + DebugActiveBulletCubeCount(s.battle), 0);
     }},
    {"ADashThroughTwoEnemies",
     [](Scene& s) {
         s.AddFarEnemy();
         // One enemy isn't enough for a line of two, so the result is empty. The same call works
         // once the second has joined.
         EXPECT_FALSE(DebugStageTwoEnemiesInLineForSpurtVerification(s.battle, 3, 5));
         s.AddFarEnemy();
         const auto enemies = DebugStageTwoEnemiesInLineForSpurtVerification(s.battle, 3, 5);
         ASSERT_TRUE(enemies);
         Scene::Player().SkillLevelsById[kSkillDash] = 1;
         Scene::Player().EquippedActiveSkills[Occupation::Assassin][0] = kSkillDash;
         // The -1 still sets off the skill in the first slot, where the dash was put above.
         DebugTriggerSkillForVerification(s.battle, -1);
         EXPECT_TRUE(DebugIsSpurtWindingUp(s.state));
         EXPECT_FALSE(DebugIsTempSpurtKnifeActive(s.state)) << "the dash draws the real knife";
         StepPreviewFrame(s.battle, 0.4f);
         EXPECT_TRUE(DebugIsSpurtDashing(s.state));
         StepPreviewFrame(s.battle, 0.5f);
         // The larger of the two health values is below 5000, so both enemies were hit and not
         // just the first in line.
         EXPECT_LT(std::max(enemies->first->Hp, enemies->second->Hp), 5000);
     },
     {.Map = kFlatFloor, .Occupation = Occupation::Assassin, .Bots = 0}},
    {"SkillsOfTheHeroAndOfBots",
     [](Scene& s) {
         s.Add({0, 0, 2});
         Scene::Player().SkillLevelsById[kSkillShockwave] = 1;
         Scene::Player().EquippedActiveSkills[Occupation::Guardian][1] = kSkillShockwave;
         // A cooldown is set on purpose: the hook has to cast the skill in spite of it.
         s.state.Loadout->SkillCooldowns[1] = 9;
         DebugTriggerSkillForVerification(s.battle, 1);
         EXPECT_EQ(s.state.Probes->DebugLastShockwavePushedEnemyCount, 1);
         // Spawned directly, because the skill's own cast isn't what is counted here. The probe
         // must see exactly this one and keep it apart from the weakening effect.
         LxLegendsShockwaveVfxInstance::SpawnPushBackFx(s.HeroPosition(), nullptr, s.state.Match->BattleRoot);
         EXPECT_EQ(DebugActiveLxLegendsPushBackVfxCount(), 1);
         EXPECT_EQ(DebugActiveLxLegendsWeakenVfxCount(), 0);
         EXPECT_EQ(StoredTransferProgress(s.battle), 0);
         BotActor& gunner = s.AddFarEnemy();
         gunner.Occupation = Occupation::Gunner;
         // The gunner's skill timers stand at 60 s and it is far away. The hook has to get past
         // both, bringing it near and making it cast its shield.
         DebugTriggerAllBotSkillsForVerification(s.battle);
         EXPECT_TRUE(gunner.HasShield());
         EXPECT_LT(s.DistanceTo(gunner), 8);
     }},
};

const Case kEvents[] = {
    {"ABossCastsInFrontOfTheHero",
     [](Scene& s) {
         // The distance asked for is held between 6 and 16 m, so 30 ends at 16 and 2 ends at 6.
         for (const auto& [asked, metres] : {std::pair(30.0f, 16.0f), {2.0f, 6.0f}}) {
             DebugStageBossInFrontAndCastSkills(s.battle, asked);
             EXPECT_NEAR(s.DistanceTo(s.Boss()), metres, 0.01f);
             // The hero's place depends on the distance after the limit: 0.42 * 16 = 6.72 m from
             // the centre, and 0.42 * 6 = 2.52 m.
             EXPECT_NEAR(s.DistanceTo(s.state.Arena->CaptureCenter), 0.42f * metres, 0.01f);
         }
         EXPECT_FALSE(s.state.Probes->DebugLastBossSkillAnimClip.empty());
         DebugTriggerBossSkillForVerification(s.battle, 3);
         EXPECT_TRUE(s.Boss().HasShield());
         // Neither -1 nor 9 is usable as it stands, yet the barrier ends up equipped and the
         // hero's health is low enough to set it off.
         DebugForceLowHpAndBossProcForVerification(s.battle, -1, 9);
         EXPECT_EQ(Scene::Player().EquippedBossSkillIndex, kBossSkillBarrier);
         EXPECT_EQ(Scene::Player().BossSkillLevels[kBossSkillBarrier], 2);
         EXPECT_LE(s.state.Vitals->PlayerHp, 110);
         EXPECT_GT(DebugActiveProjectileCount(s.battle), 0);
     },
     kRaid},
    {"TheAurasOfBossSkills",
     [](Scene& s) {
         const BossAura& aura = s.battle.Effects().Aura();
         struct Row {
             int Asked, Equipped;
             float Shield, Share, Pitch;
         };
         // The last row asks for skill 9. It ends with skill 3 equipped but shows no aura and
         // gives no shield, so the aura and the 500 shield of the row before must be taken off
         // again.
         for (const Row& row :
              {Row{0, 0, 0, 0.22f, 42}, {2, 2, 0, 0.22f, 22}, {3, 3, 500, 0.28f, 22}, {9, 3, 0, 0.22f, 22}}) {
             DebugStageBossSkillProcOnlyForVerification(s.battle, row.Asked);
             EXPECT_EQ(EquippedBossSkillLevel(row.Equipped), 4);
             EXPECT_EQ(aura.IsShownFor(row.Equipped), row.Asked == row.Equipped);
             EXPECT_EQ(s.state.Vitals->PlayerShield, row.Shield);
             EXPECT_FLOAT_EQ(s.HealthShare(), row.Share);
             EXPECT_EQ(s.state.Aim->Pitch, row.Pitch);
         }
         // The reference turns false once its object is destroyed, which is how the next lines see
         // that the old aura was replaced and not kept beside the new one.
         const eng::Ref<eng::Object> old = aura.DebugBossProcVfxRoot();
         DebugStageBossSkillInitialBurstForVerification(s.battle, kBossSkillBarrier);
         EXPECT_FALSE(old);
         EXPECT_TRUE(aura.IsShownFor(kBossSkillBarrier));
         EXPECT_EQ(s.state.Aim->Pitch, 28);
         DebugConfigureLowHpBossProcForVerification(s.battle, kBossSkillFire, 0.9f);
         // Asked for 90%, the hook still keeps the hero just under 30%, since the skill is one for
         // low health.
         EXPECT_NEAR(s.HealthShare(), 0.29f, 0.005f);
         EXPECT_TRUE(aura.IsShownFor(kBossSkillFire));
     }},
    {"AHitSetsTheBarrierOff",
     [](Scene& s) {
         const glm::vec3 burst = DebugTriggerEnergyShieldHitAndExplodeForVerification(s.battle, 600);
         // The result is the centre of the burst, 1.45 m above the hero's feet.
         EXPECT_EQ(burst, s.HeroPosition() + eng::kUp * 1.45f);
         EXPECT_EQ(s.state.Vitals->PlayerShield, 0);
         EXPECT_FALSE(s.state.Status->BossBarrierArmed);
     }},
    {"TheChestIsShownAndTaken",
     [](Scene& s) {
         const glm::vec3 chest = DebugTreasureChestGo(s.state)->position();
         EXPECT_NE(DebugRedTreasureVaultGo(s.state), DebugBlueTreasureVaultGo(s.state));
         DebugStageModeShowcaseForVerification(s.battle, true, true);
         // The hero is moved to the chest and turned to face it; the chest itself stays, since its
         // position was read before the hook ran.
         EXPECT_NEAR(s.DistanceTo(chest), 5.2f, 0.01f);
         EXPECT_NEAR(s.BearingOf(chest), 0, 0.1f);
         DebugStageTreasureOrCtfShowcaseForVerification(s.battle, GameMode::Treasure, false);
         EXPECT_TRUE(s.state.Goals->Prompt.CanPlayerInteractObjective);
         // The flag decides between standing at the chest with the prompt shown and already
         // carrying it away, so both views can be staged in one match.
         DebugStageTreasureOrCtfShowcaseForVerification(s.battle, GameMode::Treasure, true);
         EXPECT_TRUE(s.state.Goals->Treasure.PlayerCarryingTreasure);
         EXPECT_FLOAT_EQ(s.CameraOrbit(), 24);
     },
     kTreasure},
    {"FlagpolesInEveryState",
     [](Scene& s) {
         const auto& poles = s.state.Goals->Flags.CtfPoles;
         // The first pole, the second and the last stand for three different states, so with fewer
         // than three poles they would overlap and the checks would contradict each other.
         ASSERT_GT(poles.size(), 2u);
         DebugStageTreasureOrCtfShowcaseForVerification(s.battle, GameMode::CaptureTheFlag, false);
         EXPECT_TRUE(poles[0].OwnerTeam == GoalOwner::Local && poles[0].IsHoistedTop);
         EXPECT_TRUE(poles[1].OwnerTeam == GoalOwner::Local && !poles[1].IsHoistedTop);
         EXPECT_EQ(poles.back().OwnerTeam, GoalOwner::Opponents);
         EXPECT_NEAR(s.DistanceTo(poles[1].Position), 3.38f, 0.01f);
         EXPECT_NEAR(s.BearingOf(poles[1].Position), 0, 0.1f);
     },
     kFlags},
    {"AnOutbreakAndItsMutant",
     [](Scene& s) {
         // In any other mode the hook must not create a mutant, although this match has bots that
         // could become one. The mode is switched in place, without a new match.
         s.state.Setup->SelectedGameMode = GameMode::TeamBattle;
         DebugTriggerZombieOutbreakForVerification(s.battle);
         EXPECT_EQ(DebugMutantBotCount(s.state), 0);
         s.state.Setup->SelectedGameMode = GameMode::Zombie;
         DebugTriggerZombieOutbreakForVerification(s.battle);
         ASSERT_EQ(DebugMutantBotCount(s.state), 1);
         const BotActor& mutant = *s.stage.FirstActor(&BotActor::IsMutant);
         // The mutant is moved close to the hero and straight ahead, so it can be seen as soon as
         // the outbreak starts.
         EXPECT_NEAR(s.DistanceTo(mutant), 4.8f, 0.01f);
         EXPECT_NEAR(s.BearingOf(mutant.Root->position()), 0, 0.1f);
         DebugStageModeShowcaseForVerification(s.battle, false, true);
         // Clearing the view has moved it on from 4.2 m ahead; it still looks back along the view.
         EXPECT_NEAR(s.DistanceTo(mutant), 12.58f, 0.01f);
         EXPECT_NEAR(glm::dot(mutant.Root->forward(), s.stage.Hero().forward()), -1, 0.001f);
         EXPECT_EQ(s.state.Aim->Pitch, 10);
     },
     kZombies},
    {"TheDominationGauge",
     [](Scene& s) {
         struct Row {
             float Progress, Blue, Red;
             GoalOwner Owner;
         };
         const DominationGoal& point = s.state.Goals->Domination;
         // A progress of 0.5 is neutral and each side's bar is twice the distance from it: (0.8 -
         // 0.5) * 2 = 0.6 for blue and (0.5 - 0.35) * 2 = 0.3 for red. 1.7 fills the blue bar and
         // no more. The owner follows the side, even when the bar isn't full.
         for (const Row& row : {Row{0.5f, 0, 0, GoalOwner::Nobody},
                                {0.8f, 0.6f, 0, GoalOwner::Local},
                                {1.7f, 1, 0, GoalOwner::Local},
                                {0.35f, 0, 0.3f, GoalOwner::Opponents}}) {
             DebugConfigureModeHudSnapshotForVerification(s.battle, {.Mode = GameMode::Domination,
                                                                     .ScoreRed = 4,
                                                                     .MatchSec = 77,
                                                                     .DomProg = row.Progress,
                                                                     .DomRedSec = 900});
             EXPECT_NEAR(point.DomBlueBarFill01, row.Blue, 1e-5f);
             EXPECT_NEAR(point.DomRedBarFill01, row.Red, 1e-5f);
             EXPECT_EQ(point.DomOwnerTeam, row.Owner);
         }
         // The 900 seconds asked for are held to 300.
         EXPECT_EQ(point.DomRedRemainingSeconds, 300);
         EXPECT_EQ(s.state.Match->ScoreRed, 4);
         EXPECT_EQ(s.state.Match->MatchTimeRemaining, 77);
         EXPECT_LT(glm::distance(DebugDominationRingGo(s.state)->position(), DebugCaptureCenter(s.state)), 1);
         EXPECT_TRUE(DebugMapBounds(s.battle).contains(DebugCaptureCenter(s.state) +
                                                       eng::kRight * DebugDominationZoneRadius(s.state)));
     },
     {.Map = kFlatFloor, .Mode = GameMode::Domination, .Bots = 0}},
    {"KillsHitsRadarAndTheEnd",
     [](Scene& s) {
         std::vector<KillBannerEvent> banners;
         // Declared after the list it writes to, so it is destroyed before the list is.
         const auto listener = s.state.Events->OnKillBannerDetailed.subscribe(
             [&](const auto& kill) { banners.push_back(kill); });
         DebugSimulateKillForVerification(s.battle, 0, true, false, "");
         const BotActor &ally = s.Add({9, 0, 0}, BattleTeam::Local), &enemy = s.AddFarEnemy(),
                        &second = s.AddFarEnemy();
         DebugSimulateKillForVerification(s.battle, 4, false, true, "icon");
         ASSERT_EQ(banners.size(), 2u);
         // Only the first kill of the match is first blood, so the second banner doesn't carry it.
         EXPECT_TRUE(banners[0].Streak == 1 && banners[0].IsFirstBlood && banners[0].IsHeadshot);
         EXPECT_TRUE(banners[1].Streak == 4 && !banners[1].IsFirstBlood && banners[1].IsRevenge);
         EXPECT_THAT(s.Kills, testing::ElementsAre(
                                  Scene::Kill{LocalPlayerName(), "Sói Vương", BattleTeam::Local,
                                              s.state.Loadout->ActiveWeapon().KillIconPath},
                                  Scene::Kill{LocalPlayerName(), enemy.Name, BattleTeam::Local, "icon"}));
         // Both kills count for the score, but the assist and the death can only come from the
         // second one, because these actors didn't exist during the first.
         EXPECT_EQ(std::tuple(s.state.Match->ScoreBlue, ally.Assists, enemy.Deaths), std::tuple(2, 1, 1));

         DebugSimulateAllyBotHitEnemyForVerification(s.battle);
         EXPECT_EQ(enemy.Hp, 5000 - 145);
         // The ally did the damage, so the player must not get the credit if this enemy dies
         // later.
         EXPECT_FALSE(enemy.LastDamagedByPlayer);
         // The 1 is the number of enemies that show up on the radar: the hero, the ally and the
         // first enemy get 2.6 s, and the second enemy stays hidden.
         DebugSimulateEnemyAndAllyFireForMinimapVerification(s.battle, 1);
         EXPECT_EQ(std::tuple(s.state.Status->PlayerRadarFireTimer, ally.RadarFireTimer, enemy.RadarFireTimer,
                              second.RadarFireTimer),
                   std::tuple(2.6f, 2.6f, 2.6f, 0.0f));
         DebugFinishMatchForVerification(s.battle, false);
         EXPECT_EQ(s.Won, false);
     }},
    {"HealthSuppliesAndMoves",
     [](Scene& s) {
         // A negative health is lifted to 1, and that last point survives a damage of 100. At half
         // health, further down, the same damage does count.
         DebugSetPlayerVitalForVerification(s.battle, -5, 2);
         DebugApplyDamageToPlayerForVerification(s.battle, 100);
         EXPECT_EQ(s.state.Vitals->PlayerHp, 1);
         DebugSetPlayerHpRatioForVerification(s.battle, 0.5f);
         DebugApplyDamageToPlayerForVerification(s.battle, 100);
         EXPECT_LT(s.HealthShare(), 0.5f);
         DebugStageSupplyPickupForVerification(s.battle);
         const eng::Object& box = *s.battle.Modes().Supplies().All()[0].Go;
         EXPECT_NEAR(s.DistanceTo(box.position()), 4.2f, 0.01f);
         // The second call moves the existing box and doesn't add another, so the reference taken
         // above stays good and the count stays 1.
         DebugStageSupplyPickupForVerification(s.battle);
         EXPECT_NEAR(s.DistanceTo(box.position()), 4.81f, 0.01f);
         EXPECT_EQ(DebugSupplyPickupCount(s.battle), 1);
         EXPECT_FALSE(DebugGetPlayerTimedBuffVfx(s.battle, kShieldVfx));
         s.battle.Effects().Fx().AttachTimedPcBuffVfx(s.state.Body->PlayerGo, kShieldVfx, 5);
         EXPECT_TRUE(DebugGetPlayerTimedBuffVfx(s.battle, kShieldVfx));

         const glm::vec3 start = s.HeroPosition();
         const eng::Object& bones = s.stage.Hero();
         // The weapon socket is measured in the hero's own space. A change there can only come
         // from the animation, so the next checks can tell a moving body from a moving hero.
         const auto pose = [&] { return bones.pointToLocal(s.state.Body->PlayerWeaponSocket->position()); };
         const glm::vec3 standing = pose();
         // Walks on the spot: the pose must change while the position stays exactly the same.
         DebugStepLocomotionForVerification(s.battle, {0, 1}, 0.3f);
         EXPECT_NE(pose(), standing);
         EXPECT_EQ(s.HeroPosition(), start);
         DebugTriggerDirectionalRollForVerification(s.battle, {1, 0});
         // Ten frames of 0.03 s cover the first 0.3 s of the roll, in which the hero really moves
         // more than a metre.
         for (int frame = 0; frame < 10; ++frame) DebugStepLookAndGameplayFrame(s.battle, 0.03f);
         EXPECT_GT(s.DistanceTo(start), 1);

         BotActor& peer = s.AddFarEnemy();
         peer.IsRemoteOnlinePlayer = true;
         // The slot number, not the order in the list, is what the lookup of remote players goes
         // by.
         peer.RemoteOnlineSlotId = 3;
         EXPECT_EQ(DebugRemoteOnlinePlayersCount(s.battle), 1);
         EXPECT_EQ(DebugGetRemoteOnlinePlayerRoot(s.battle, 3), peer.Root);
         DebugTriggerNoviceTutorialForVerification(s.battle);
         EXPECT_TRUE(s.state.Match->IsNoviceTutorialBattle);
     }},
};

const Case kMeasurements[] = {
    {"ShotsDealTheStatedDamage",
     [](Scene& s) {
         // Without an enemy nothing is fired, and the damage reads 0.
         EXPECT_EQ(DebugV507VerifyWeaponStatDamageAndNoHeadshotCrit(s.battle).ActualHeadNoCritDmg, 0);
         const float spread = s.state.Loadout->WeaponSlots[0].SpreadDeg;
         const BotActor& enemy = s.AddFarEnemy();
         const WeaponDamageReadings shots = DebugV507VerifyWeaponStatDamageAndNoHeadshotCrit(s.battle);
         // Head and body are told apart by the roll: the head shot deals the plain damage with no
         // critical hit, the body shot the damage times the multiplier. The tolerance of 1 allows
         // for rounding to whole points.
         EXPECT_EQ(shots.ActualHeadNoCritDmg, shots.ExpectedBulletDmg);
         EXPECT_NEAR(shots.ActualBodyCritDmg,
                     static_cast<float>(shots.ExpectedBulletDmg) * shots.ExpectedCritMult, 1);
         EXPECT_TRUE(!shots.HeadTriggeredCrit && shots.BodyTriggeredCrit);
         EXPECT_EQ(s.state.Loadout->WeaponSlots[0].SpreadDeg, spread);
         // The hook forces the critical roll and takes out the variation while it measures. Both
         // are global switches for the match, so they must be back to normal, and its listener
         // must be gone from the damage event.
         EXPECT_EQ(s.state.Probes->DebugForceCritRollMode, CritRollMode::Random);
         EXPECT_FALSE(s.state.Probes->DebugForceVarianceCenterMode);
         EXPECT_TRUE(s.state.Events->OnDamageDealt3D.empty());
         // The enemy isn't put back. It keeps the health that the hook gave it.
         EXPECT_EQ(enemy.MaxHp, 2400);
     }},
    {"AFailureInTheMiddleOfAShotRestoresTheRules",
     [](Scene& s) {
         const BotActor& enemy = s.AddFarEnemy();
         // A reference this time, so that it shows the value after the hook has failed and not the
         // one from before.
         const float& spread = s.state.Loadout->WeaponSlots[0].SpreadDeg;
         // The forced roll is the signal: the exception comes after the hook has changed the rules
         // and before it would put them back. Once the roll is random again the condition is
         // false, so the later checks can't throw.
         const FailingOutside outside(
             s.state, [&] { return s.state.Probes->DebugForceCritRollMode != CritRollMode::Random; });
         EXPECT_THROW(DebugV507VerifyWeaponStatDamageAndNoHeadshotCrit(s.battle), std::runtime_error);
         EXPECT_GT(spread, 0);
         EXPECT_EQ(s.state.Probes->DebugForceCritRollMode, CritRollMode::Random);
         EXPECT_FALSE(s.state.Probes->DebugForceVarianceCenterMode);
         EXPECT_TRUE(s.state.Events->OnDamageDealt3D.empty());
         // The failure came before the damage was dealt, so the enemy has its full staged health.
         EXPECT_EQ(std::pair(enemy.Hp, enemy.MaxHp), std::pair(2400.0f, 2400.0f));
     }},
    {"AFailureLeavesNoRoofAndNoWall",
     [](Scene& s) {
         s.AddFarEnemy();
         // Serves both as the trigger for the failure and as the check afterwards: the throw can
         // happen only while an obstacle stands, and none may stand once it has passed through the
         // hook.
         const auto obstacleStands = [] {
             return eng::findObject("DebugOverheadRoof_SolidCol", true) ||
                    eng::findObject("DebugOcclusionTestWall", true);
         };
         const FailingOutside outside(s.state, obstacleStands);
         EXPECT_THROW(DebugV507VerifyBotAntiSkyLaunch(s.battle), std::runtime_error);
         EXPECT_FALSE(obstacleStands());
         EXPECT_THROW(DebugVerifyMeleeWallOcclusionForVerification(s.battle), std::runtime_error);
         EXPECT_FALSE(obstacleStands());
     }},
    {"ABlastWeakensWithDistance",
     [](Scene& s) {
         const BlastFalloffReadings blast = DebugV507VerifyExplosionRadiusAndDistanceFalloff(s.battle);
         EXPECT_EQ(blast.RpgSplashRadius, s.state.Loadout->ActiveWeapon().SplashRadius);
         EXPECT_EQ(blast.FalloffAt0m3, 1);
         // Equality is allowed here because the full damage may reach beyond 0.3 m. From 1.7 m
         // outwards each step has to be weaker than the last.
         EXPECT_LE(blast.FalloffAt1m7, blast.FalloffAt0m3);
         EXPECT_LT(blast.FalloffAt2m8, blast.FalloffAt1m7);
         EXPECT_LT(blast.FalloffAt3m8, blast.FalloffAt2m8);
     }},
    {"OnlyAHighDropHurts",
     [](Scene& s) {
         const FallDamageReadings falls = DebugV507VerifyHighAltitudeFallDamage(s.battle);
         EXPECT_EQ(falls.HpLostNormalJump, 0);
         EXPECT_GT(falls.HpLostHighFlightDrop, 0);
         // The hook heals the hero after the hard landing, so the readings are the only trace of
         // the damage.
         EXPECT_EQ(s.HealthShare(), 1);
     }},
    {"ADashLeavesNoTrail",
     [](Scene& s) {
         int calls = 0;
         // The callback lets a caller look at the dash while it is under way. It has to run
         // exactly once, at a moment when the hero is really dashing.
         const DashReadings dash = DebugV507VerifyAssassinExtendedPhiDotDash(s.battle, [&] {
             ++calls;
             EXPECT_TRUE(DebugIsSpurtDashing(s.state));
         });
         EXPECT_EQ(calls, 1);
         EXPECT_GT(dash.DashDistanceMeters, 7);
         EXPECT_EQ(dash.ActiveTrailCountAfterEnd, 0);
     }},
    {"SpawnsAreCountedAndChecked",
     [](Scene& s) {
         ArenaLayout& arena = *s.state.Arena;
         // The centre of these two is (0, 0, 1). The red spawns below use the same z, so the
         // expected distance is simply their x or y.
         arena.BlueSpawns = {{0, 0, 0}, {0, 0, 2}};
         struct Row {
             std::vector<glm::vec3> Red;
             float Distance;
             bool Valid;
         };
         // The second row shows that height counts in the distance and that a spawn 121 m down is
         // invalid. The third shows that a team without spawns gives 0 and is invalid as well.
         for (const Row& row :
              {Row{{{30, 0, 1}}, 30, true}, Row{{{0, -121, 1}}, 121, false}, Row{{}, 0, false}}) {
             arena.RedSpawns = row.Red;
             const SpawnSeparation spawns = DebugV507GetCurrentMapSpawnSeparation(s.battle);
             EXPECT_EQ(std::tuple(spawns.BlueCount, spawns.RedCount, spawns.TeamCenterDistance,
                                  spawns.AllValidCoords),
                       std::tuple(2, static_cast<int>(row.Red.size()), row.Distance, row.Valid));
         }
         // Checked apart from the table because a distance worked out from NaN is equal to
         // nothing, not even itself, and would fail the comparison of the tuples.
         arena.RedSpawns = {{std::numeric_limits<float>::quiet_NaN(), 0, 0}};
         EXPECT_FALSE(DebugV507GetCurrentMapSpawnSeparation(s.battle).AllValidCoords);
     }},
    {"HealingWavesLieAtTheBottle",
     [](Scene& s) {
         // A bottle left over from an earlier staging. The hook has to destroy it, so that the
         // waves it measures belong to the new bottle alone.
         const eng::Ref<eng::Object> other = DebugSpawnEnemyHealingBottleAheadForVerification(s.battle)->Go;
         const HealingWaveReadings waves = DebugV507StageHealingBottleAndMeasureWaves(s.battle);
         EXPECT_FALSE(other);
         EXPECT_GT(waves.ActiveWaves, 0);
         // The heights are relative to the bottle, so the waves must lie between just below its
         // base and 1 m above. With a single wave the lowest and the highest may be the same.
         EXPECT_GT(waves.MinWaveOffsetY, -0.2f);
         EXPECT_LE(waves.MinWaveOffsetY, waves.MaxWaveOffsetY);
         EXPECT_LT(waves.MaxWaveOffsetY, 1);
         EXPECT_NEAR(s.DistanceTo(waves.BottleBasePos), 2.88f, 0.01f);
     }},
    {"ARoofKeepsABlastedBotDown",
     [](Scene& s) {
         EXPECT_EQ(DebugV507VerifyBotAntiSkyLaunch(s.battle), 0);
         s.AddFarEnemy();
         const float rise = DebugV507VerifyBotAntiSkyLaunch(s.battle);
         // The bot must leave the ground, or the roof would prove nothing, and must stay below
         // 1.95 m.
         EXPECT_GT(rise, 0);
         EXPECT_LT(rise, 1.95f);
         EXPECT_FALSE(eng::findObject("DebugOverheadRoof_SolidCol", true));
     }},
    {"AHitFromOneSide",
     [](Scene& s) {
         // Protection would swallow the damage, so the loss of health below shows that the hook
         // gets past it.
         s.state.Vitals->PlayerSpawnProtection = 5;
         DebugV507TriggerDirectionalDamageOnPlayer(s.battle, {-6, 0, 0}, 200);
         EXPECT_LT(s.HealthShare(), 1);
         // The vector passed in is an offset from the hero, not a point in the world; the hit is
         // recorded 6 m to one side of wherever the hero stands.
         EXPECT_EQ(s.state.Vitals->LastIncomingHitWorldPos, s.HeroPosition() + glm::vec3(-6, 0, 0));
     }},
};

class BattleHook : public testing::TestWithParam<Case> {};

TEST_P(BattleHook, Stages) {
    // Each row gets its own scene, built from the row's options, so no row can depend on another
    // one's actors or hooks. The scene outlives the check and anything the check declares.
    Scene scene(GetParam().Match);
    GetParam().Check(scene);
}

// The names become part of the test names, so within one table they have to be unique and made of
// letters, digits and underscores.
std::string NameOf(const testing::TestParamInfo<Case>& info) { return info.param.Name; }
INSTANTIATE_TEST_SUITE_P(Placements, BattleHook, testing::ValuesIn(kPlacements), NameOf);
INSTANTIATE_TEST_SUITE_P(Weapons, BattleHook, testing::ValuesIn(kWeapons), NameOf);
INSTANTIATE_TEST_SUITE_P(Events, BattleHook, testing::ValuesIn(kEvents), NameOf);
INSTANTIATE_TEST_SUITE_P(Measurements, BattleHook, testing::ValuesIn(kMeasurements), NameOf);

} // namespace
} // namespace lumivex
