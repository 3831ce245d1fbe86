/*
 * Stages short combat, movement and effect scenarios on the running battle, steps the ordinary
 * rules through them and returns the numbers that came out. Control runs from setting up a known
 * situation, through the battle's facades or a BattleStage, to reading vitals, probes or scene
 * objects. Staging order matters: the open-lane staging configures the occupation and the weapon
 * slot, so it comes before the values that a measurement sets by hand. Probe overrides and the
 * temporary roof are undone by scope guards, but the hero's new place and occupation stay.
 */
#include "devhooks/measurements.h"

#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/dash_trails.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/wave_rings.h"
#include "battle/ordnance/blasts.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/skills/skill_casting.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_field.h"
#include "battle/state/battle_probes.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/touch_input.h"
#include "battle/state/weapon_titles.h"
#include "battle/weapons/firing.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/occupation.h"
#include "devhooks/battle_stage.h"
#include "devhooks/placement_stagings.h"
#include "engine/mesh.h"
#include "engine/physics.h"
#include "engine/render.h"
#include "engine/trail.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_ids.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/stat_formulas.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace lumivex {

namespace {

using eng::kUp;

/// Snaps to the ground that an actor stands on, never to a floor above it.
constexpr float kOneStepUp = 0.85f;

// Bosses are passed over as well as allies. No actor may match, so both callers test the result
// for null before they use it.
BotActor* FirstEnemyWithModel(const BattleStage& stage) {
    return stage.FirstActor(
        [](const BotActor& actor) { return actor.IsPresent() && !actor.IsAlly() && !actor.IsBoss; });
}

// Hop offset and speed left over from earlier would move the actor off the height just given, and
// spawn protection would falsify a hit measured right afterwards.
void StandStill(BotActor& actor, const glm::vec3& position) {
    StandActorAt(actor, position);
    actor.HopOffsetY = actor.HopVelY = actor.SpawnProtection = 0;
}

// Starting from full health lets a loss be read as maximum minus current health, which is how Fall
// gets its result. A shield or spawn protection would hide part of that loss.
void MakeVulnerableAtFullHealth(HeroVitals& vitals) {
    vitals.PlayerSpawnProtection = vitals.PlayerShield = 0;
    vitals.PlayerHp = vitals.PlayerMaxHp;
}

/// Turning moves the camera, so the aim is corrected a few times.
void AimCameraAt(BattleStage& stage, const glm::vec3& point) {
    for (int pass = 0; pass < 4; ++pass) {
        // Taken afresh in every pass, since settling the camera has moved it away from where the
        // last direction was measured.
        const glm::vec3 direction =
            eng::normalizeSafe(point - stage.State.Aim->MainCamera->object().position());
        stage.Face(eng::yawOf(direction));
        stage.State.Aim->Pitch = PitchAlong(direction, 0.95f);
        stage.SettleCamera();
    }
}

/// Near the top of the nominal height, but never over the head of a shorter model.
float HeadShotHeight(const BotActor& actor) {
    const float nominal = 0.88f * actor.HitHeight;
    if (!actor.HeadBone) return nominal;
    // A model with a hit height of 1.8 has a nominal point at 1.58. If its head bone sits 1.1
    // above the root, the limit is 1.45 and the lower value wins.
    return std::min(nominal, actor.HeadBone->position().y - actor.Root->position().y + 0.35f);
}

// Clears what an earlier blast or fall left behind before the hero is moved. Vertical speed, peak
// height and the airborne flag are left to the caller, because the two drops start from different
// ones.
void PrepareDrop(BattleStage& stage, const glm::vec3& from) {
    MakeVulnerableAtFullHealth(*stage.State.Vitals);
    stage.State.Motion->BlastFallGraceTimer = 0;
    stage.State.Probes->DebugLastFallDamageApplied = 0;
    stage.MoveHero(from);
}

/// Lets go of all controls and returns the health that the landing costs.
float Fall(BattleStage& stage, int minSteps, int maxSteps) {
    BattleState& state = stage.State;
    state.Input->ResetAll();
    // Ends any wing flight that the caller set up, so what follows is a plain fall.
    state.Motion->Wing.IsWingFlying = state.Motion->Wing.IsGliding = false;
    for (int step = 1; step <= maxSteps; ++step) {
        stage.Step(Stepped::Hero, 0.02f);
        // Contact with the ground is ignored for the first minSteps steps, as the hero may still
        // count as grounded from before the lift. With 4 and 45 the loop ends at step 5 at the
        // earliest and after 0.9 s at the latest.
        if (step > minSteps && state.Body->PlayerCc->grounded()) break;
    }
    // Counts on PrepareDrop having filled the health. A hero that is still in the air after
    // maxSteps simply reports what it has lost so far.
    return state.Vitals->PlayerMaxHp - state.Vitals->PlayerHp;
}

/// Learns and equips the skill where that is needed, then casts it whatever its cooldown.
void CastSkill(BattleStage& stage, Occupation occupation, int skillId) {
    // Slot 1 is used when the skill isn't equipped yet or there are no game systems; a skill that
    // is already equipped is cast from its own slot.
    int slot = 1;
    if (LumivexGameSystems* systems = LumivexGameSystems::Instance()) {
        // A level of 1 or more is kept, so staging never lowers what has been learned.
        if (int& level = systems->SkillLevelsById[skillId]; level < 1) level = 3;
        auto& equipped = systems->EquippedActiveSkills[occupation];
        if (const auto found = std::ranges::find(equipped, skillId); found != equipped.end())
            slot = static_cast<int>(found - equipped.begin());
        // Writes the same value back when the skill was found, and otherwise replaces whatever
        // occupied slot 1.
        equipped[slot] = skillId;
    }
    stage.State.Loadout->SkillCooldowns[slot] = 0;
    stage.Battle.Skills().Casting().ActivateSkill(slot);
}

std::vector<eng::Ref<eng::LineRenderer>> WaveRingLines(const eng::Object& battleRoot) {
    std::vector<eng::Ref<eng::LineRenderer>> lines = battleRoot.getAllInSubtree<eng::LineRenderer>(true);
    // Ring lines are told from other line renderers by the name of their object alone, so a new
    // name where they are created would leave this list empty.
    std::erase_if(lines, [](const auto& line) { return line->object().name() != "HealingSoundWaveRing"; });
    return lines;
}

// The points must not be empty, because the sum is divided by their number. The caller returns
// before this when either team has no spawns.
glm::vec3 Average(const std::vector<glm::vec3>& points) {
    return std::accumulate(points.begin(), points.end(), eng::kZero) / static_cast<float>(points.size());
}

} // namespace

// Fires two real shots through the weapon's trigger and catches their damage from the damage
// event. The expected values are gathered beside them for the caller to compare. Without a
// suitable enemy only the expected half is filled.
WeaponDamageReadings DebugV507VerifyWeaponStatDamageAndNoHeadshotCrit(LumivexBattleController& battle) {
    StagePlayerInClearOpenLaneForVfxShowcase(battle, Occupation::Guardian, 0, 12);
    battle.Weapons().Slots().SwitchToWeaponSlot(0, false);
    BattleStage stage(battle);
    BattleState& state = stage.State;
    WeaponSlotDef& slot = state.Loadout->WeaponSlots[0];
    if (slot.ModelId.empty() || !state.Body->PlayerGo || !state.Aim->MainCamera) return {};
    state.Status->DamageSupplyTimer = slot.SlotReloadTimer = 0;
    // Two shots follow without a reload, so a magazine of one round is topped up to 10.
    slot.CurrentAmmo = std::max(slot.BaseMagSize, 10);

    WeaponDamageReadings readings{.ExpectedBulletDmg = std::max(slot.BaseDamage, 1),
                                  .ExpectedCritMult = slot.CritMultiplier};
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // The slot's base values are the fallback; an equipped weapon instance replaces them with its
    // computed stats.
    if (const WeaponRef weapon =
            systems ? systems->Weapons().GetEquippedWeaponInstance(state.Setup->SelectedOccupation, 0)
                    : nullptr) {
        const WeaponStats stats = systems->Stats().ComputeWeaponExactStatDamageAndCrit(weapon.get());
        readings.ExpectedBulletDmg = stats.PerBulletDamage;
        readings.ExpectedCritMult = stats.CritMultiplier;
    }

    BotActor* target = FirstEnemyWithModel(stage);
    if (!target) return readings;
    // The spread is copied while the guard is being made, before it is set to 0 below. The guard
    // comes after the null check because it writes to the target, which leaves with a fixed 2400
    // health.
    const ScopeExit restore([&, spread = slot.SpreadDeg] {
        slot.SpreadDeg = spread;
        state.Probes->DebugForceCritRollMode = CritRollMode::Random;
        state.Probes->DebugForceVarianceCenterMode = false;
        target->Hp = target->MaxHp = 2400;
    });
    slot.SpreadDeg = 0;
    state.Probes->DebugForceVarianceCenterMode = true;
    target->ShieldTimer = target->ShieldHp = target->WeakenedTimer = 0;
    // Ample health keeps the target standing for the second shot.
    target->Hp = target->MaxHp = 50000;
    StandStill(*target, stage.Ground(stage.At({.Ahead = 8}), kOneStepUp));
    stage.SettleCamera();

    const auto shoot = [&](float height, CritRollMode crit, int& damage, bool& wasCrit) {
        // Stays at -1 unless a damage event arrives, which tells a miss from a hit for 0. The
        // subscription ends with this call, so the second shot can't overwrite the first reading.
        // If one shot raises several events, the last one stays.
        damage = -1;
        const eng::Subscription listener =
            state.Events->OnDamageDealt3D.subscribe([&](glm::vec3, int dealt, bool critical, bool) {
                damage = dealt;
                wasCrit = critical;
            });
        AimCameraAt(stage, target->Root->position() + kUp * height);
        // Bloom from the first shot would push the second off its point, and a fire timer still
        // running would hold it back.
        state.Aim->SpreadBloom = state.Loadout->FireTimer = 0;
        state.Probes->DebugForceCritRollMode = crit;
        battle.Weapons().Trigger().FireWeapon();
    };
    // With critical rolls forced off, a critical result here could only come from the head hit
    // itself.
    shoot(HeadShotHeight(*target), CritRollMode::Never, readings.ActualHeadNoCritDmg,
          readings.HeadTriggeredCrit);
    shoot(0.48f * target->HitHeight, CritRollMode::Always, readings.ActualBodyCritDmg,
          readings.BodyTriggeredCrit);
    return readings;
}

// Evaluates the falloff formula at four distances instead of firing a rocket, so neither a target
// nor an arena is involved.
BlastFalloffReadings DebugV507VerifyExplosionRadiusAndDistanceFalloff(LumivexBattleController& battle) {
    battle.ApplyOccupationDefaults(Occupation::Gunner);
    battle.Weapons().Slots().SwitchToWeaponSlot(1, false);
    const float radius = battle.State().Loadout->WeaponSlots[1].SplashRadius;
    // High above any map, so that nothing gives cover.
    const auto falloffAt = [&](float distance) {
        // The blast lies 0.6 m above the capsule's feet, at x = 0. A splash radius below 2.5 m is
        // evaluated as 2.5, while the reading still returns the slot's own value.
        return ComputeCapsuleBlastFalloff(
            battle.State(), {0, 150, 0}, std::max(radius, 2.5f),
            {.FootPos = {distance, 149.4f, 0}, .Height = kHeroBlastHeight, .IgnoreLocalPlayer = true});
    };
    // Filled by position, so the order has to match the struct: the radius first, then the
    // falloffs from near to far.
    return {radius, falloffAt(0.3f), falloffAt(1.7f), falloffAt(2.8f), falloffAt(3.8f)};
}

FallDamageReadings DebugV507VerifyHighAltitudeFallDamage(LumivexBattleController& battle) {
    StagePlayerInClearOpenLaneForVfxShowcase(battle, Occupation::Guardian, 0, 12);
    BattleStage stage(battle);
    if (!stage.State.Body->PlayerGo || !stage.State.Body->PlayerCc) return {};
    HeroMotion& motion = *stage.State.Motion;
    const glm::vec3 ground = stage.Hero().position();
    FallDamageReadings readings;

    PrepareDrop(stage, ground + kUp * 1.6f);
    motion.VerticalVel = 0;
    // This drop writes its fall state by hand: already airborne, with the peak at the hero's own
    // height, so the rules see a fall of about 1.6 m.
    motion.AirbornePeakY = stage.Hero().position().y;
    motion.WasAirborneForFall = true;
    readings.HpLostNormalJump = Fall(stage, 4, 45);

    // The flight itself has to raise the peak from which the fall counts.
    PrepareDrop(stage, ground + kUp * 8.6f);
    motion.Wing.IsWingFlying = motion.Wing.IsGliding = true;
    motion.VerticalVel = 0.5f;
    // Were the peak still at ground level on landing, the 8.6 m drop would look like a fall of no
    // height. The two flight steps below are what can lift it.
    motion.AirbornePeakY = ground.y;
    motion.WasAirborneForFall = false;
    stage.Repeat(2, {{Stepped::Hero, 0.02f}});
    // The longer drop gets up to 85 steps, 1.7 s, to reach the ground.
    readings.HpLostHighFlightDrop = Fall(stage, 8, 85);
    stage.State.Vitals->PlayerHp = stage.State.Vitals->PlayerMaxHp;
    return readings;
}

DashReadings DebugV507VerifyAssassinExtendedPhiDotDash(LumivexBattleController& battle,
                                                       const std::function<void()>& midDashScreenshotHook) {
    constexpr float kStep = 0.02f;
    battle.ApplyOccupationDefaults(Occupation::Assassin);
    StagePlayerInClearOpenLaneForVfxShowcase(battle, Occupation::Assassin, 2, 18);
    BattleStage stage(battle);
    BattleState& state = stage.State;
    if (!state.Body->PlayerGo) return {};
    // Zeroed before the cast, so a dash that never starts reads as 0 and not as the distance of an
    // earlier one.
    state.Probes->DebugLastSpurtDashDistance = 0;
    CastSkill(stage, Occupation::Assassin, kSkillDash);

    // An empty function converts to false, and the loop then skips the screenshot part throughout.
    bool hookPending = static_cast<bool>(midDashScreenshotHook);
    for (int step = 0; step < 65; ++step) {
        for (const Stepped part : {Stepped::Hero, Stepped::Tracers, Stepped::HeroAnimator})
            stage.Step(part, kStep);
        stage.UpdateCamera(kStep);
        const float dashLeft = state.Motion->Dash.SpurtDashTimer;
        // The hook runs once, on the first step with between 0.14 and 0.28 s of the dash left.
        // With 0.30 s left the loop goes on; at 0.26 s the camera settles and the hook is called.
        if (!hookPending || dashLeft <= 0.14f || dashLeft >= 0.28f) continue;
        hookPending = false;
        stage.SettleCamera();
        midDashScreenshotHook();
    }
    const DashTrails& trails = battle.Effects().Trails();
    return {state.Probes->DebugLastSpurtDashDistance,
            trails.DebugActiveSpurtTrailVfxCount() + trails.DebugActiveSpurtGhostCount()};
}

// Measures between the centres of the two spawn groups, not between the nearest spawns. Blue
// points at x -20 and -10 and red ones at 10 and 20 have centres at -15 and 15, so the distance is
// 30.
SpawnSeparation DebugV507GetCurrentMapSpawnSeparation(const LumivexBattleController& battle) {
    const std::vector<glm::vec3>& blue = battle.State().Arena->BlueSpawns;
    const std::vector<glm::vec3>& red = battle.State().Arena->RedSpawns;
    SpawnSeparation spawns{.BlueCount = static_cast<int>(blue.size()),
                           .RedCount = static_cast<int>(red.size())};
    // With one side empty the counts are still reported and the coordinates stay invalid. Without
    // this return, all_of would accept the empty list and Average would divide by zero.
    if (blue.empty() || red.empty()) return spawns;
    const auto isUsable = [](const glm::vec3& point) { return eng::isFinite(point) && point.y >= -120; };
    spawns.AllValidCoords = std::ranges::all_of(blue, isUsable) && std::ranges::all_of(red, isUsable);
    spawns.TeamCenterDistance = glm::distance(Average(blue), Average(red));
    return spawns;
}

HealingWaveReadings DebugV507StageHealingBottleAndMeasureWaves(LumivexBattleController& battle) {
    constexpr float kStep = 0.03f;
    StagePlayerInClearOpenLaneForVfxShowcase(battle, Occupation::Guardian, 0, 12);
    BattleStage stage(battle);
    const eng::Object* root = stage.State.Match->BattleRoot;
    if (!stage.State.Body->PlayerGo || !root) return {};
    std::vector<DeployablePtr>& placed = stage.State.Field->Deployables;
    // The object is destroyed first, since its entry in the list is what leads to it.
    for (; !placed.empty(); placed.pop_back()) eng::destroy(placed.back()->Go);
    // Old ring objects and the ring list are both cleared, so the waves counted below belong to
    // this cast.
    for (const auto& line : WaveRingLines(*root)) eng::destroy(&line->object());
    battle.Effects().Rings().ResetForMatch();

    CastSkill(stage, Occupation::Guardian, kSkillHealingBeacon);
    // Gives the cast 0.36 s to place the bottle and send out waves before anything is read.
    stage.Repeat(12, {{Stepped::Deployables, kStep},
                      {Stepped::WaveRings, kStep},
                      {Stepped::Tracers, kStep},
                      {Stepped::HeroAnimator, kStep}});

    HealingWaveReadings readings;
    // Traps share this list, so the first other deployable that still has an object is taken as
    // the bottle.
    const auto bottle =
        std::ranges::find_if(placed, [](const DeployablePtr& it) { return !it->IsTrap && it->Go; });
    if (bottle != placed.end()) {
        readings.BottleBasePos = (*bottle)->Go->position();
        const eng::Object& hero = stage.Hero();
        // Stands the hero 2.85 m behind the bottle and 0.42 m to its left, which keeps the hero's
        // back from covering it in the view.
        stage.StandHeroAt(
            stage.Ground(readings.BottleBasePos - hero.forward() * 2.85f - hero.right() * 0.42f));
        stage.FaceToward(readings.BottleBasePos, 0.01f);
        stage.State.Aim->Pitch = 16;
        stage.SettleCamera();
    }
    readings.ActiveWaves = battle.Effects().Rings().DebugActiveHealingWaveCount();
    for (const auto& line : WaveRingLines(*root)) {
        if (line->points.empty()) continue;
        const float offset = line->points.front().y - readings.BottleBasePos.y;
        // The defaults of 999 and -999 let the first ring set both limits. Rings at 0.2 and 0.9
        // above the base give exactly these two values; without rings the defaults remain.
        readings.MinWaveOffsetY = std::min(readings.MinWaveOffsetY, offset);
        readings.MaxWaveOffsetY = std::max(readings.MaxWaveOffsetY, offset);
    }
    return readings;
}

float DebugV507VerifyBotAntiSkyLaunch(LumivexBattleController& battle) {
    BattleStage stage(battle);
    BotActor* bot = FirstEnemyWithModel(stage);
    if (!stage.State.Match->InBattle || !bot) return 0;
    const glm::vec3 ground = stage.Ground(bot->Root->position(), kOneStepUp);
    StandStill(*bot, ground);
    // Speed left from an earlier blast would be added to the rise measured here.
    bot->BlastKnockbackVel = eng::kZero;

    const auto roof =
        eng::createShape(eng::Shape::Cube, "DebugOverheadRoof_SolidCol", stage.State.Match->BattleRoot);
    // Set before the blasts, so the roof goes away however the function is left.
    const ScopeExit takeDown([&] { eng::destroyNow(roof); });
    // For a cube of unit size the underside lies at 1.95 - 0.175 = 1.775 m above the ground.
    roof->setPosition(ground + kUp * 1.95f);
    roof->setLocalScale({8, 0.35f, 8});
    for (const glm::vec3& offset : {eng::kForward * -0.45f, eng::kRight * 0.35f}) {
        battle.Ordnance().Blast().ApplyExplosionBlastImpulse({.Position = ground + offset,
                                                              .Radius = 3.3f,
                                                              .BaseUpVel = 15,
                                                              .BaseRadialVel = 11,
                                                              .OwnerTeam = BattleTeam::Local,
                                                              .IsFromLocalPlayer = true,
                                                              .Rays = 4});
    }
    // Tested on every step, because the model may disappear while the bots are stepped. The rise
    // reached until then still counts.
    const eng::Ref<eng::Object> body = bot->Root;
    float maxRise = 0;
    for (int step = 0; step < 80; ++step) {
        stage.Step(Stepped::Bots, 0.02f);
        if (body) maxRise = std::max(maxRise, body->position().y - ground.y);
    }
    return maxRise;
}

// The offset is in world axes and marks where the hit comes from: (0, 0, 5) is a source 5 m along
// z, whichever way the hero faces.
void DebugV507TriggerDirectionalDamageOnPlayer(LumivexBattleController& battle,
                                               const glm::vec3& worldOffsetFromPlayer, int dmg) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    MakeVulnerableAtFullHealth(*stage.State.Vitals);
    stage.State.Motion->RollTimer = 0;
    stage.SettleCamera();
    battle.Combat().ToHero().ApplyDamageToPlayer(dmg, "Xạ Thủ Đỏ", kKillIconDefault,
                                                 stage.Hero().position() + worldOffsetFromPlayer);
}

} // namespace lumivex
