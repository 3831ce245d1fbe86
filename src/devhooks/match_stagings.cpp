/*
 * Arranges a running battle into scenes that can be looked at: bosses casting, the hero's boss
 * skills at low health, mode objectives, and kills or scores for the HUD. A typical staging wraps
 * the controller in a `BattleStage`, leaves early without a hero or a battle, writes the state,
 * places hero and actors, and then steps parts of the simulation for a fraction of a second so
 * that the effects become visible. The hero is placed before whatever stands relative to him, and
 * the camera settles after his place and pitch are set. The changes stay in the battle state;
 * nothing here restores them.
 */
#include "devhooks/match_stagings.h"

#include "battle/actors/hero_buffs.h"
#include "battle/combat/actor_damage.h"
#include "battle/combat/actor_hit.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/combat/kill_credit.h"
#include "battle/combat/match_end.h"
#include "battle/effects/boss_aura.h"
#include "battle/effects/effects_facade.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/objective_props.h"
#include "battle/modes/zombies.h"
#include "battle/skills/boss_skills.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_queries.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "battle/state/touch_input.h"
#include "content/game_mode.h"
#include "devhooks/battle_stage.h"
#include "devhooks/placement_stagings.h"
#include "devhooks/preview_frame.h"
#include "engine/physics.h"
#include "models/animation/skeleton_animator.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

namespace lumivex {

namespace {

using eng::kUp;

// Written straight into the smoothed camera distance, so that the camera doesn't have to glide
// there from an earlier one.
constexpr float kDefaultCameraDistance = 3.55f;
/// The hero doesn't turn to a focus within this squared distance.
constexpr float kOnTheSpot = 0.001f;

// Null without a living boss, so callers check the result before they use it.
BotActor* FirstLivingBoss(const BattleStage& stage) {
    return stage.FirstActor([](const BotActor& actor) { return actor.Alive && actor.IsBoss; });
}

// Without a hero body the boss's own root serves as the target.
void CastAtHero(const BattleStage& stage, BotActor& boss, BossSkillKind kind) {
    const eng::Object* target = stage.State.Body->PlayerGo ? stage.State.Body->PlayerGo : boss.Root;
    stage.Battle.Skills().OfBosses().CastBossRaidSkillVisual(boss, target, kind);
}

/// Equips the skill with the nearest valid index. A level below `minLevel` becomes `newLevel`.
void EquipBossSkill(int index, int minLevel, int newLevel) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    // The index is clamped before it is used to look up the level, so an index out of range picks
    // the first or last skill.
    systems->EquippedBossSkillIndex = std::clamp(index, kBossSkillIronWall, kBossSkillBarrier);
    // With a minimum of 1 and a new level of 2, level 0 becomes 2, while 1 and 3 stay as they are.
    if (int& level = systems->BossSkillLevels[systems->EquippedBossSkillIndex]; level < minLevel)
        level = newLevel;
}

// `atLeast` is in health points, not a fraction. With 0.22 and 45, a maximum of 1000 gives 220,
// but a maximum of 100 gives 45 instead of 22.
void SetHealthFraction(HeroVitals& vitals, float fraction, float atLeast) {
    vitals.PlayerHp = std::max(fraction * vitals.PlayerMaxHp, atLeast);
}

// Empty when no walkable place is found; the callers then fall back to `Ground` at the point they
// asked for.
std::optional<glm::vec3> WalkableNear(const BattleStage& stage, const glm::vec3& point, float rayTop,
                                      float rayLength) {
    return TrySnapWalkableNear(stage.State, point,
                               {.RayTop = rayTop, .RayLength = rayLength, .IgnoreBaseGrace = true});
}

// The ray's origin is where the hero's feet go. Only the yaw is taken from its direction; the
// pitch comes separately.
void FaceOpponentFrom(BattleStage& stage, const eng::Ray& view, float pitch) {
    stage.StandHeroAt(view.origin);
    stage.Face(eng::yawOf(view.direction));
    stage.State.Aim->Pitch = pitch;
    stage.State.Aim->SmoothedCamDist = kDefaultCameraDistance;
}

// The last argument is the direction used when `from` lies practically at the base, where no
// direction could be derived.
glm::vec3 TowardsBlueBase(const ArenaLayout& arena, const glm::vec3& from) {
    return FlatDirectionOr(arena.BlueBasePos - from, 0.1f, -eng::kForward);
}

void FrameTreasureChest(BattleStage& stage) {
    const eng::Ref<eng::Object> chest = eng::findObject("TreasureChest3D");
    const glm::vec3 focus = chest ? chest->position() : stage.State.Arena->CaptureCenter;
    glm::vec3 vantage = focus + TowardsBlueBase(*stage.State.Arena, focus) * 5.2f;
    // The ray starts 14 m above the vantage point and is 32 m long, so it finds a floor down to 18
    // m below it. Without one, the hero stands at the chest's height.
    vantage.y = SolidFloorBelow(vantage + kUp * 14.0f, 32).value_or(focus.y);
    stage.StandHeroAt(vantage);
    stage.FaceToward(focus, kOnTheSpot);
}

// The position is that of the feet; the yaw is in degrees.
struct Stance {
    glm::vec3 Position{0};
    float Yaw = 0;
};

/// A position near the map's centre with space for the camera behind the hero and for an actor ahead.
std::optional<Stance> FindOpenStance(const ArenaLayout& arena) {
    const glm::vec3 center = arena.CaptureCenter;
    const glm::vec3 toRed = FlatDirectionOr(arena.RedBasePos - arena.BlueBasePos, 0.1f, eng::kForward);
    // Tried in this order, and the first that fits wins: a quarter of the way from the centre to
    // the blue base, the centre itself, 4 m to its four sides, and last 6 m from the blue base
    // towards the red one.
    const std::array candidates{eng::lerp(center, arena.BlueBasePos, 0.25f),
                                center,
                                center + eng::kRight * 4.0f,
                                center - eng::kRight * 4.0f,
                                center + eng::kForward * 4.0f,
                                center - eng::kForward * 4.0f,
                                arena.BlueBasePos + toRed * 6.0f};
    for (const glm::vec3& candidate : candidates) {
        const std::optional<float> floor = SolidFloorBelow(candidate + kUp * 18.0f, 40);
        if (!floor) continue;
        const glm::vec3 feet(candidate.x, *floor, candidate.z);
        // Tries eight directions, from 0 to 315 degrees. The way back must be free for 4.6 m, more
        // than the default camera distance of 3.55 m, and the way ahead for 5.2 m, one metre more
        // than `FrameMutant` needs for its actor.
        for (int degrees = 0; degrees < 360; degrees += 45) {
            const auto yaw = static_cast<float>(degrees);
            const glm::vec3 forward = eng::forwardOfYaw(yaw);
            if (!eng::raycast({feet + kUp * 1.4f, -forward}, 4.6f) &&
                !eng::raycast({feet + kUp * 1.1f, forward}, 5.2f))
                return Stance{feet, yaw};
        }
    }
    return std::nullopt;
}

void FrameMutant(BattleStage& stage) {
    const ArenaLayout& arena = *stage.State.Arena;
    // When no candidate fits, the hero goes to the centre and keeps his yaw.
    const Stance stance = FindOpenStance(arena).value_or(Stance{arena.CaptureCenter, stage.State.Aim->Yaw});
    stage.StandHeroAt(stance.Position);
    stage.Face(stance.Yaw);
    const BotActor* mutant =
        stage.FirstActor([](const BotActor& actor) { return actor.IsMutant && actor.Root; });
    if (!mutant) return;
    // Measured from the hero, so he must already stand and face as chosen above.
    glm::vec3 spot = stage.At({.Ahead = 4.2f});
    spot.y = SolidFloorBelow(spot + kUp * 12.0f, 28).value_or(spot.y);
    // Turns the mutant against the hero's own direction, so that the two face each other.
    mutant->Root->setPositionAndRotation(spot, eng::lookRotation(-stage.Hero().forward()));
}

/// Gives three or more poles every look that a pole has, and views them in a row behind the second.
void FrameFlagpoles(BattleStage& stage, glm::vec3 toViewer) {
    // There must be at least three poles, since `poles[2]` is read below without a check; the
    // caller makes sure of that.
    std::vector<CtfFlagpoleState>& poles = stage.State.Goals->Flags.CtfPoles;
    const auto hold = [](CtfFlagpoleState& pole, GoalOwner owner, float balance, float hoist) {
        pole.OwnerTeam = owner;
        pole.CaptureBalance = balance;
        pole.IsHoistedTop = hoist >= 1;
        pole.HoistProgress01 = hoist;
    };
    hold(poles.front(), GoalOwner::Local, 1, 1);
    hold(poles.back(), GoalOwner::Opponents, -1, 1);
    hold(poles[1], GoalOwner::Local, 1, 0.45f);
    // With exactly three poles, `poles[2]` is also the last one and already has its look, so it is
    // changed only from four poles on.
    if (poles.size() > 3) hold(poles[2], GoalOwner::Opponents, -0.6f, 0.35f);
    // Runs after the states are written, because setting the fields alone doesn't redraw a pole.
    for (CtfFlagpoleState& pole : poles) stage.Battle.Modes().Props().RefreshCtfFlagpoleVisual(pole, false);

    const glm::vec3 focus = poles[1].Position;
    // Points from the third pole to the second, so a viewer on that side has the third behind the
    // second. If the two nearly coincide, the caller's direction stays.
    toViewer = FlatDirectionOr(focus - poles[2].Position, 0.316f, toViewer);
    // 2.95 m back and 1.65 m to the side put the hero about 3.4 m from the second pole, off the
    // line of the row, so that the poles don't cover one another.
    stage.StandHeroAt(stage.Ground(focus + toViewer * 2.95f + glm::cross(kUp, toViewer) * 1.65f, 3));
    stage.FaceToward(focus, kOnTheSpot);
    stage.State.Aim->Pitch = 10;
}

// The mutant must have a root, which the caller checks.
void FrameMutantAttack(BattleStage& stage, BotActor& mutant) {
    const glm::vec3 center = stage.State.Arena->CaptureCenter;
    glm::vec3 forward = FlatDirectionOr(stage.State.Arena->RedBasePos - center, 0.5f, eng::kForward);
    // If something blocks the 4.5 m behind the centre, the scene is turned round.
    if (eng::raycast({center + kUp * 1.4f, -forward}, 4.5f)) forward = -forward;
    const eng::Ray view(
        WalkableNear(stage, center - forward * 2.2f, 2.4f, 7).value_or(stage.Ground(center, 2)), forward);
    FaceOpponentFrom(stage, view, 5);

    // Counted from where the hero really stands after snapping, not from the centre, so that the
    // gap stays 4.8 m before the mutant's own spot is snapped.
    const glm::vec3 ahead = view.at(4.8f);
    StandActorAt(mutant, WalkableNear(stage, ahead, 2.2f, 6).value_or(stage.Ground(ahead, 2)));
    // Turned only after it has been placed, and towards the hero, so that the attack overlay plays
    // facing the camera.
    mutant.Root->setForward(-forward);
    if (mutant.Animator) mutant.Animator->TriggerActionOverlay("stdshoot", {});
    stage.SettleCamera();
}

} // namespace

// `skillKind` must be the number of an existing `BossSkillKind`, as the cast doesn't check it.
void DebugTriggerBossSkillForVerification(LumivexBattleController& battle, int skillKind) {
    const BattleStage stage(battle);
    BotActor* boss = FirstLivingBoss(stage);
    if (!stage.State.Match->InBattle || !boss) return;
    CastAtHero(stage, *boss, static_cast<BossSkillKind>(skillKind));
    StepPreviewFrame(battle, 0.18f);
}

void DebugStageBossInFrontAndCastSkills(LumivexBattleController& battle, float distance) {
    BattleStage stage(battle);
    BotActor* boss = FirstLivingBoss(stage);
    if (!stage.HasHero() || !boss || !boss->Root) return;
    const ArenaLayout& arena = *stage.State.Arena;
    // The axis runs from the centre to the boss's spawn. If these nearly coincide, the hero's own
    // direction is used, and the world's forward as a last resort.
    const glm::vec3 forward = FlatDirectionOr(arena.BossSpawn - arena.CaptureCenter, 0.5f,
                                              FlatDirectionOr(stage.Hero().forward(), 0.1f, eng::kForward));
    distance = std::clamp(distance, 6.0f, 16.0f);

    // With a distance of 10, the hero stands 4.2 m before the centre and the boss 5.8 m beyond it,
    // before either is snapped to walkable ground.
    const glm::vec3 heroSpot = arena.CaptureCenter - forward * (0.42f * distance);
    const eng::Ray view(WalkableNear(stage, heroSpot, 2.5f, 8).value_or(stage.Ground(heroSpot)), forward);
    FaceOpponentFrom(stage, view, 4);
    const glm::vec3 bossSpot = view.at(distance);
    StandActorAt(*boss, WalkableNear(stage, bossSpot, 2.8f, 9).value_or(stage.Ground(bossSpot)));

    // Cast once both stand in their places, since the effect is built from boss and target.
    CastAtHero(stage, *boss, BossSkillKind::Shockwave);
    stage.SettleCamera();
    StepPreviewFrame(battle, 0.28f);
}

// Other stagings build on this one and then overwrite parts of its result, such as the shield, the
// health or the pitch.
void DebugStageBossSkillProcOnlyForVerification(LumivexBattleController& battle, int bossIdx) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    BattleState& state = stage.State;
    EquipBossSkill(bossIdx, 4, 4);
    stage.PlaceOnOpenGround(12);
    state.Aim->Pitch = 22;

    const bool isBarrier = bossIdx == kBossSkillBarrier;
    // Only the barrier gets shield points and is armed; for other skills both are cleared, so that
    // nothing remains from an earlier staging.
    state.Vitals->PlayerShield = isBarrier ? 500 : 0;
    state.Status->BossBarrierArmed = isBarrier;
    // A maximum of 2000 gives 560 for the barrier and 440 for the others. With 1000, the barrier's
    // 280 is raised to 450.
    SetHealthFraction(*state.Vitals, isBarrier ? 0.28f : 0.22f, isBarrier ? 450 : 45);

    BossAura& aura = battle.Effects().Aura();
    aura.UpdatePlayerBossSkillProcVfx(true, bossIdx, 0.16f);
    const bool liesOnTheGround = bossIdx == kBossSkillIronWall || bossIdx == kBossSkillFire;
    if (aura.DebugBossProcVfxRoot() && liesOnTheGround) {
        // Eight steps of 0.16 s advance the ground effects by 1.28 s, and the steeper pitch then
        // replaces the 22 set above. Other effects get a single step.
        for (int step = 0; step < 8; ++step) aura.AnimateBossProcVfxRig(0.16f);
        state.Aim->Pitch = 42;
    } else {
        aura.AnimateBossProcVfxRig(0.18f);
    }
    DebugClearBehindCameraBotsForVerification(battle);
    // Has to follow the last change of the pitch, which differs between the two branches.
    stage.SettleCamera();
}

void DebugStageBossSkillInitialBurstForVerification(LumivexBattleController& battle, int bossIdx) {
    DebugStageBossSkillProcOnlyForVerification(battle, bossIdx);
    BossAura& aura = battle.Effects().Aura();
    // The staging before has already advanced the effect. The reset drops that aura, and the
    // single update that follows starts a new one without animating the rig further.
    aura.ResetForMatch();
    aura.UpdatePlayerBossSkillProcVfx(true, bossIdx, 0.22f);
    BattleStage stage(battle);
    stage.State.Aim->Pitch = 28;
    stage.SettleCamera();
}

void DebugForceLowHpAndBossProcForVerification(LumivexBattleController& battle, float hpRatio,
                                               int forceBossSkillIdx) {
    BattleStage stage(battle);
    if (!stage.State.Match->InBattle) return;
    EquipBossSkill(forceBossSkillIdx, 1, 2);
    SetHealthFraction(*stage.State.Vitals, eng::clamp01(hpRatio), 100);
    // The health is lowered before this step, so that the hero's own update meets the low value
    // together with the equipped skill.
    stage.Step(Stepped::Hero, 0.05f);
    if (BotActor* boss = FirstLivingBoss(stage); boss && stage.HasHero()) {
        CastAtHero(stage, *boss, BossSkillKind::Volley);
        CastAtHero(stage, *boss, BossSkillKind::Shockwave);
    }
    // Moves the fresh shots a little, so that they are seen in flight and not at their origin.
    stage.Step(Stepped::Tracers, 0.06f);
    stage.Step(Stepped::Projectiles, 0.04f);
}

void DebugConfigureLowHpBossProcForVerification(LumivexBattleController& battle, int bossSkillIdx,
                                                float hpRatio) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    EquipBossSkill(bossSkillIdx, 1, 1);
    HeroVitals& vitals = *stage.State.Vitals;
    // Keeps the health between 20 points and 29% of the maximum, whatever the ratio. With a
    // maximum of 1000, a ratio of 0.5 gives 290 instead of 500, and 0.01 gives 20 instead of 10.
    vitals.PlayerHp = eng::clampLow(vitals.PlayerMaxHp * hpRatio, 20.0f, 0.29f * vitals.PlayerMaxHp);
    // Six rounds of 0.03 s, 0.18 s in all, with the animator following the hero in each round.
    stage.Repeat(6, {{Stepped::Hero, 0.03f}, {Stepped::HeroAnimator, 0.03f}});
    stage.SettleCamera();
}

glm::vec3 DebugTriggerEnergyShieldHitAndExplodeForVerification(LumivexBattleController& battle,
                                                               int bulletDamage) {
    const BattleStage stage(battle);
    if (!stage.HasHero()) return eng::kZero;
    // Must come first: it sets a shield of 500 and a health of 28%, which the lines below replace.
    DebugStageBossSkillProcOnlyForVerification(battle, kBossSkillBarrier);
    BattleState& state = stage.State;
    // Cleared so that the protection after a spawn can't swallow the hit.
    state.Vitals->PlayerSpawnProtection = 0;
    state.Vitals->PlayerShield = 400;
    state.Status->BossBarrierArmed = true;
    state.Status->BossBarrierCooldown = 16;
    SetHealthFraction(*state.Vitals, 0.65f, 900);
    battle.Combat().ToHero().ApplyDamageToPlayer(bulletDamage, "Thiện Xạ",
                                                 "ui/ingamef/kill_weapon_icon/sniperrifle_m200.tga");
    StepPreviewFrame(battle, 0.14f);
    // Taken after the frame has run, 1.45 m above the hero's position at that moment.
    return stage.At({.Up = 1.45f});
}

void DebugStageModeShowcaseForVerification(LumivexBattleController& battle, bool aimTreasureChest,
                                           bool stageMutantAhead) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    if (aimTreasureChest)
        FrameTreasureChest(stage);
    else if (stageMutantAhead)
        FrameMutant(stage);
    // Applies to both scenes, and even when neither is asked for.
    stage.State.Aim->Pitch = 10;
    DebugClearBehindCameraBotsForVerification(battle);
}

void DebugStageTreasureOrCtfShowcaseForVerification(LumivexBattleController& battle, GameMode mode,
                                                    bool triggerInteract) {
    BattleStage stage(battle);
    if (!stage.HasHero()) return;
    BattleState& state = stage.State;
    const std::vector<CtfFlagpoleState>& poles = state.Goals->Flags.CtfPoles;
    const eng::Object* chest = state.Goals->Treasure.TreasureChestGo;
    glm::vec3 focus = state.Arena->CaptureCenter;
    // Without a second pole, or without a chest in the treasure mode, the focus stays at the
    // centre of the map.
    if (mode == GameMode::CaptureTheFlag && poles.size() >= 2) focus = poles[1].Position;
    if (mode == GameMode::Treasure && chest) focus = chest->position();

    const glm::vec3 toViewer = TowardsBlueBase(*state.Arena, focus);
    stage.StandHeroAt(stage.Ground(focus + toViewer * (triggerInteract ? 2.15f : 2.35f)));
    stage.FaceToward(focus, kOnTheSpot);
    state.Aim->Pitch = triggerInteract ? 15 : 18;
    // Replaces the placement and pitch above with a view along the row. It is left out when the
    // hero interacts, because it would overwrite the states of the poles.
    if (mode == GameMode::CaptureTheFlag && !triggerInteract && poles.size() > 2)
        FrameFlagpoles(stage, toViewer);

    stage.Step(Stepped::Objectives, 0.05f);
    if (triggerInteract) {
        state.Input->ObjectiveInteractQueued = true;
        // The interaction is queued once, and then 65 steps of 0.045 s, about 2.9 s, let it
        // progress. The view is turned by 24 degrees only afterwards.
        stage.Repeat(65, {{Stepped::Objectives, 0.045f}});
        state.Aim->Pitch = 16;
        state.Aim->Yaw += 24;
    }
    DebugClearBehindCameraBotsForVerification(battle);
}

// Writes the values straight into the state and runs no step, so the scene needs neither a hero
// nor a running battle.
void DebugConfigureModeHudSnapshotForVerification(LumivexBattleController& battle,
                                                  const ModeHudSnapshot& snapshot) {
    constexpr float kMaxHoldSeconds = 300;
    BattleState& state = battle.Staging();
    state.Setup->SelectedGameMode = snapshot.Mode;
    state.Match->MatchTimeRemaining = snapshot.MatchSec;
    state.Match->ScoreRed = snapshot.ScoreRed;
    state.Match->ScoreBlue = snapshot.ScoreBlue;

    DominationGoal& point = state.Goals->Domination;
    const float progress = eng::clamp01(snapshot.DomProg);
    point.DominationProgress = progress;
    // Maps 0 to 1 onto -1 to 1, and each bar shows one side of zero. A progress of 0.75 gives a
    // gauge of 0.5, a half-full blue bar and an empty red one.
    point.DomCaptureGauge = 2 * progress - 1;
    point.DomBlueBarFill01 = std::max(point.DomCaptureGauge, 0.0f);
    point.DomRedBarFill01 = eng::clamp01(-point.DomCaptureGauge);
    // At 0.65 and above the point is the local team's, at 0.35 and below the opponents', and
    // nobody's in between.
    point.DomOwnerTeam =
        progress >= 0.65f ? GoalOwner::Local : (progress <= 0.35f ? GoalOwner::Opponents : GoalOwner::Nobody);
    point.DomRedRemainingSeconds = std::clamp(snapshot.DomRedSec, 0.0f, kMaxHoldSeconds);
    point.DomBlueRemainingSeconds = std::clamp(snapshot.DomBlueSec, 0.0f, kMaxHoldSeconds);
}

void DebugTriggerZombieOutbreakForVerification(LumivexBattleController& battle) {
    BattleStage stage(battle);
    if (!stage.State.Match->InBattle || stage.State.Setup->SelectedGameMode != GameMode::Zombie) return;
    // Comes before the search, as the outbreak is what makes mutants.
    battle.Modes().Infection().TriggerAuthenticZombieOutbreak();
    const auto isMutant = [](const BotActor& actor) { return actor.Alive && actor.IsMutant; };
    // Prefers a living mutant of archetype 0 and takes any living one if there is none. Without
    // either, only the frame is stepped.
    BotActor* mutant = stage.FirstActor(
        [&](const BotActor& actor) { return isMutant(actor) && actor.MutantArchetype == 0; });
    if (!mutant) mutant = stage.FirstActor(isMutant);
    if (mutant && mutant->Root && stage.HasHero()) FrameMutantAttack(stage, *mutant);
    StepPreviewFrame(battle, 0.18f);
}

void DebugSimulateAllyBotHitEnemyForVerification(LumivexBattleController& battle) {
    const BattleStage stage(battle);
    BotActor* enemy = stage.FirstEnemy();
    if (!stage.State.Match->InBattle || !enemy) return;
    ActorHit hit;
    hit.Damage = 145;
    // Goes through the damage path for bots, so the hit isn't credited as one by the hero.
    battle.Combat().ToActors().ApplyBotDamage(*enemy, hit);
}

void DebugSimulateEnemyAndAllyFireForMinimapVerification(LumivexBattleController& battle, int countPerTeam) {
    BattleState& state = battle.Staging();
    if (!state.Match->InBattle) return;
    // Ends a running gesture and the idle fidget, so that they don't play while the hero counts as
    // firing.
    if (PdeSkeletonAnimator* animator = state.Body->PlayerAnimator) {
        animator->CancelActiveGestureIfInterrupted();
        animator->ResetCombatIdleFidget();
    }
    state.Status->PlayerRadarFireTimer = kRadarFireRevealSeconds;
    int allies = 0, enemies = 0;
    for (BotActor& actor : *state.Actors) {
        if (!actor.IsPresent()) continue;
        int& seen = actor.IsAlly() ? allies : enemies;
        // Counts present actors in list order, separately for each team. With 2, the first two
        // allies and the first two enemies are marked; with 0, none.
        if (++seen <= countPerTeam) actor.RadarFireTimer = kRadarFireRevealSeconds;
    }
}

void DebugSimulateKillForVerification(LumivexBattleController& battle, int targetStreak, bool headshot,
                                      bool revenge, std::string_view weaponIconPath) {
    const BattleStage stage(battle);
    BattleState& state = stage.State;
    MatchProgress& match = *state.Match;
    if (!match.InBattle) return;
    const GameMode mode = state.Setup->SelectedGameMode;
    match.KillStreak = std::max(targetStreak, 1);
    ++match.Kills;
    // In other modes a kill leaves the score alone.
    if (mode == GameMode::TeamBattle || mode == GameMode::FreeForAll) ++match.ScoreBlue;

    BotActor* victim = stage.FirstActor([](const BotActor& actor) { return !actor.IsAlly(); });
    if (!victim && state.Actors->Count() > 0) victim = &state.Actors[0];
    if (victim) ++victim->Deaths;
    if (BotActor* ally = stage.FirstActor(&BotActor::IsAlly)) ++ally->Assists;

    if (weaponIconPath.empty()) weaponIconPath = battle.Combat().Credit().ActiveWeaponKillIcon();
    // Filled before `FirstBloodTriggered` is set below, so that the first kill of a match is still
    // announced as first blood. Later calls find the flag set.
    const KillBannerEvent banner{.Streak = match.KillStreak,
                                 .IsFirstBlood = !match.FirstBloodTriggered,
                                 .IsHeadshot = headshot,
                                 .IsRevenge = revenge,
                                 .VictimName = victim ? victim->Name : "Sói Vương",
                                 .WeaponIconPath = std::string(weaponIconPath)};
    match.FirstBloodTriggered = true;
    state.Events->OnKillFeed.raise(LocalPlayerName(), banner.VictimName, BattleTeam::Local,
                                   banner.WeaponIconPath);
    state.Events->OnKillBannerDetailed.raise(banner);
}

// Doesn't look at `InBattle` itself and hands the outcome on to `FinishMatch`.
void DebugFinishMatchForVerification(LumivexBattleController& battle, bool blueWon) {
    battle.Combat().End().FinishMatch(blueWon);
}

} // namespace lumivex
