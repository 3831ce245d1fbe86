/*
 * Runs the dash through the phase flags and timers in DashState, which the caller's frame shares.
 * BeginWindup() arms it, BeginSpurtLinearPierceDash() starts the run, sweeps along the path cut
 * enemies, and ExecuteSpurtPhase2FinisherSlash() ends it with a slash at those not hit yet. Hits
 * from the sweep and the slash both go through HitIfInSight(), which computes the damage and
 * records the enemy in SpurtSlicedBots. That list and the stealth opener flag have to last until
 * the slash is over.
 */
#include "battle/weapons/dash.h"

#include "audio/sound_synthesizer.h"
#include "battle/arena/combat_rays.h"
#include "battle/arena/hit_shapes.h"
#include "battle/combat/actor_damage.h"
#include "battle/effects/dash_trails.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/skill_clips.h"
#include "battle/effects/stealth_look.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_setup.h"
#include "battle/weapons/melee_contacts.h"
#include "content/weapon_class.h"
#include "engine/geometry.h"
#include "models/animation/skeleton_animator.h"
#include "net/room_actions.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_ids.h"
#include "progression/weapons/stat_formulas.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace lumivex {

namespace {

constexpr float kWindupSeconds = 0.36f, kDashSeconds = 0.42f;
constexpr float kFinisherRange = 2.22f;
constexpr float kChestHeight = 1.05f;

glm::vec3 CenterOf(const BotActor& actor) {
    return actor.Root->position() + eng::kUp * (actor.HitHeight * 0.55f);
}

void PlaySlashCue() {
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlayWeaponFire(WeaponClass::Knives);
}

eng::Object& HandOrRoot(const HeroBody& body) {
    return body.PlayerWeaponSocket ? *body.PlayerWeaponSocket : *body.PlayerGo;
}

} // namespace

void Dash::BeginWindup(float sprintSeconds, bool fromStealth) {
    DashState& dash = _state.Motion->Dash;
    dash.SpurtStealthOpener = fromStealth;
    dash.SpurtWindupTimer = dash.SpurtWindupDuration = kWindupSeconds;
    // The run's timer stays at 0 during the wind-up; only its duration is stored, for
    // BeginSpurtLinearPierceDash() to start from.
    dash.SpurtDashTimer = 0;
    dash.SpurtDashDuration = kDashSeconds;
    dash.SpurtPhase2Pending = true;
    dash.SpurtPhase2Triggered = false;
    dash.SpurtTrailTick = 0.1f;
    dash.SpurtSlicedBots.Clear();
    dash.SpurtDashDir = eng::forwardOfYaw(_state.Aim->Yaw);
    dash.SpurtPostSpeedTimer = 0;
    // The bonus time is only stored here. The finishing slash copies it into SpurtPostSpeedTimer.
    dash.SpurtPostSpeedMaxDur = sprintSeconds;
    _state.Motion->SmoothedHorizVel = eng::kZero;

    eng::Object* hero = _state.Body->PlayerGo;
    // Without a hero object the phase state is set all the same; only the turn and the effects are
    // left out.
    if (!hero) return;
    hero->setForward(dash.SpurtDashDir);
    _effects.Trails().StopAndClearAllSpurtTrailingEffects();
    _effects.Actions().ShowCast(kSkillDash);
}

void Dash::BeginSpurtLinearPierceDash(std::string_view activeSlotModelId) {
    DashState& dash = _state.Motion->Dash;
    dash.SpurtDashTimer = dash.SpurtDashDuration;
    dash.SpurtWindupTimer = 0;
    dash.SpurtTrailTick = 0.03f;
    dash.SpurtSlicedBots.Clear();
    // Stealth may have begun or lasted since the wind-up, so it is looked at again, before it is
    // broken. A flag set by BeginWindup() is kept even if stealth has run out.
    if (_state.Status->StealthTimer > 0) {
        dash.SpurtStealthOpener = true;
        _effects.Stealth().BreakPlayerStealth(true, true);
    }

    if (eng::Object* hero = _state.Body->PlayerGo) {
        dash.SpurtDashStartPos = hero->position();
        _state.Probes->DebugLastSpurtDashDistance = 0;
        // A direction shorter than 0.1 falls back to where the hero faces, and one that is nearly
        // vertical once flattened falls back to kForward. The sweep and the facing then get a unit
        // vector.
        const glm::vec3 heading =
            eng::flat(eng::lengthSquared(dash.SpurtDashDir) < 0.01f ? hero->forward() : dash.SpurtDashDir);
        dash.SpurtDashDir = eng::lengthSquared(heading) < 0.01f ? eng::kForward : glm::normalize(heading);
        hero->setForward(dash.SpurtDashDir);
        ShowDashStart(activeSlotModelId);
        // Hits whoever stands right in front at once. The sweep adds 0.55 to the 0.85 given here,
        // so this path is 1.4 long.
        SweepSpurtPierceDamageAlongSegment(dash.SpurtDashStartPos,
                                           dash.SpurtDashStartPos + dash.SpurtDashDir * 0.85f);
    }
    PlaySlashCue();
}

// Needs PlayerGo, which the caller has checked.
void Dash::ShowDashStart(std::string_view modelId) {
    Vfx& vfx = _effects.Fx();
    eng::Object& hero = *_state.Body->PlayerGo;
    eng::Object& hand = HandOrRoot(*_state.Body);
    const float duration = _state.Motion->Dash.SpurtDashDuration;

    vfx.AttachTimedPcBuffVfx(&hero, kDashAccelerateVfx, duration + 0.04f, 0.88f, eng::kUp * 0.12f);
    _effects.Actions().Perform(VisibleAction::kDashStart);
    if (!eng::containsCaseless(modelId, "knives_08")) return;
    // Registered with the trails, which the finishing slash tells to stop, as the player may end
    // the dash before `duration` is over.
    _effects.Trails().RegisterSpurtTrailVfx(vfx.SpawnAuthenticPcVfx(
        kSawSmokeVfx, hand.position(),
        {.Rotation = hero.rotation(), .Parent = &hand, .Scale = 0.75f, .Life = duration}));
}

void Dash::SweepSpurtPierceDamageAlongSegment(const glm::vec3& segA, const glm::vec3& segB) {
    if (!_state.Body->PlayerGo) return;
    const DashState& dash = _state.Motion->Dash;
    const float heroY = _state.Body->Position().y;
    // The path is flattened, so height doesn't affect the projection below and is limited
    // separately. Its end lies 0.55 beyond segB, to reach enemies just ahead.
    const glm::vec3 path = eng::flat(segB + dash.SpurtDashDir * 0.55f - segA);
    const float pathLengthSquared = eng::lengthSquared(path);

    for (BotActor& actor : *_state.Actors) {
        if (!IsWeaponTarget(actor) || dash.SpurtSlicedBots.Contains(actor)) continue;
        const glm::vec3 position = actor.Root->position();
        if (std::abs(position.y - heroY) > 1.8f) continue;
        // Where along the path the enemy is nearest, from 0 at its start to 1 at its end. On a
        // path of 1.4 an enemy 0.7 ahead gives 0.5, and one behind segA gives 0. A path of almost
        // no length would divide by nearly zero, so its start is used.
        const float along = pathLengthSquared > 0.0001f
                                ? eng::clamp01(glm::dot(position - segA, path) / pathLengthSquared)
                                : 0;
        // A HitRadius of 0.5 gives a reach of 0.14 + 1.48 = 1.62 to either side.
        if (eng::flatDistance(position, segA + path * along) <= actor.HitRadius * 0.28f + 1.48f)
            HitIfInSight(actor, 1.02f);
    }
}

Dash::Cleave Dash::ComputeSpurtCleaveDamage() const {
    const HeroLoadout& loadout = *_state.Loadout;
    // The dash cuts with the knife even when another weapon is in hand; the active slot only
    // stands in if there is no knife or melee slot.
    const int knifeSlot = FindKnifeOrMeleeWeaponSlot(loadout);
    const int slot = knifeSlot >= 0 ? knifeSlot : loadout.ActiveWeaponSlot;
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    float multiplier =
        systems ? systems->Stats().GetWeaponDamageMultiplier(_state.Setup->SelectedOccupation, slot) : 1;
    if (_state.Status->DamageSupplyTimer > 0) multiplier *= 1.2f;

    // The floor of 240 applies after the weapon and supply multipliers but before those of level
    // and opener. At level 1 it gives 240 * 1.39 = 333.6, rounded to 334, and about 450 out of
    // stealth.
    const float weaponDamage =
        std::max(multiplier * static_cast<float>(loadout.WeaponSlots[slot].BaseDamage), 240.0f);
    const float levelFactor = 1.28f + 0.11f * static_cast<float>(std::max(LearnedSkillLevel(kSkillDash), 1));
    const float opener = _state.Motion->Dash.SpurtStealthOpener ? 1.35f : 1;
    return {.Damage = eng::roundEven(opener * levelFactor * weaponDamage),
            .PoisonLevel = LearnedSkillLevel(kSkillPoisonBlade)};
}

// An enemy behind cover isn't recorded as hit, so a later piece of the path or the finishing slash
// can still reach him.
void Dash::HitIfInSight(BotActor& enemy, float eyeHeight) {
    const glm::vec3 eye = _state.Body->Position() + eng::kUp * eyeHeight;
    if (HasCombatWorldLineOfSight(_state, eye, CenterOf(enemy), {.TargetRoot = enemy.Root}))
        ApplySpurtPierceHitToEnemy(enemy, ComputeSpurtCleaveDamage());
}

void Dash::ApplySpurtPierceHitToEnemy(BotActor& enemy, const Cleave& cleave) {
    DashState& dash = _state.Motion->Dash;
    // Recorded first, so neither a later sweep nor the finishing slash hits this enemy again.
    dash.SpurtSlicedBots.Add(enemy);
    const glm::vec3 center = CenterOf(enemy);
    // No chance is rolled: each hit of the dash is passed on as critical.
    _damage.ApplyBotDamage(
        enemy, {.Damage = cleave.Damage, .Crit = true, .HitWorldPos = center, .FromLocalPlayer = true});

    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->PlaySpurtSliceImpact();
    Vfx& vfx = _effects.Fx();
    vfx.SpawnAuthenticPcVfx(kBulletBodyVfx, center,
                            {.Rotation = eng::lookRotation(-dash.SpurtDashDir), .Scale = 0.95f});
    vfx.SpawnAuthenticPcVfx(
        kKnifeTrailVfx, center,
        {.Rotation = eng::lookRotation(dash.SpurtDashDir), .Scale = 0.85f, .Life = 0.32f});
    if (cleave.PoisonLevel >= 1) ApplyBladePoison(vfx, enemy, cleave.PoisonLevel);
}

void Dash::ExecuteSpurtPhase2FinisherSlash(bool autoAtDashEnd) {
    DashState& dash = _state.Motion->Dash;
    eng::Object* hero = _state.Body->PlayerGo;
    // Firing and the end of the dash can both ask for the slash, and the flag lets only the first
    // through. Without a hero the slash stays pending.
    if (dash.SpurtPhase2Triggered || !hero) return;
    dash.SpurtPhase2Pending = false;
    dash.SpurtPhase2Triggered = true;
    dash.SpurtDashTimer = 0;
    dash.SpurtPostSpeedTimer = std::max(dash.SpurtPostSpeedTimer, dash.SpurtPostSpeedMaxDur);
    HeroLoadout& loadout = *_state.Loadout;
    // A slash that the player triggers keeps the temporary knife in view for at least 0.44, so it
    // isn't swapped away in mid-swing.
    if (!autoAtDashEnd && loadout.TempSpurtKnifeVisualActive)
        loadout.TempSpurtKnifeTimer = std::max(loadout.TempSpurtKnifeTimer, 0.44f);

    BattleProbes& probes = *_state.Probes;
    probes.DebugLastSpurtDashDistance = std::max(probes.DebugLastSpurtDashDistance,
                                                 eng::flatDistance(hero->position(), dash.SpurtDashStartPos));
    probes.DebugLastMeleeComboStep = 3;

    _effects.Trails().StopAndClearAllSpurtTrailingEffects();
    // The hero turns before his forward is read, because the lunge, the aim ray's starting values
    // and the 68 degree test all follow it.
    if (eng::lengthSquared(dash.SpurtDashDir) > 0.01f) hero->setForward(dash.SpurtDashDir);
    const glm::vec3 forward = hero->forward();
    _state.Motion->SmoothedHorizVel = forward * 3.8f;
    _state.Motion->MeleeLungeVel = forward * (autoAtDashEnd ? 2 : 1.6f);
    PlayFinisherClip();
    PlaySlashCue();

    const eng::Ray aimRay = ViewCenterRay(_state, {hero->position() + eng::kUp * kChestHeight, forward});
    for (BotActor& actor : *_state.Actors) {
        if (IsWeaponTarget(actor) && !dash.SpurtSlicedBots.Contains(actor) && IsInFinisher(actor, aimRay))
            HitIfInSight(actor, kChestHeight);
    }
    // Cleared after the loop, since ComputeSpurtCleaveDamage() reads it for each enemy.
    dash.SpurtStealthOpener = false;
}

void Dash::PlayFinisherClip() {
    BattleProbes& probes = *_state.Probes;
    PdeSkeletonAnimator* animator = _state.Body->PlayerAnimator;
    // A chibi dash clip ends with a slash of its own.
    const std::string_view playing = animator ? animator->ActiveActionClipName() : "";
    // In this case the running clip is left to finish and no kDashSlash is told.
    if (eng::containsCaseless(playing, "/lx_chibi/") &&
        (eng::containsCaseless(playing, "spurt") || eng::containsCaseless(playing, "phidot"))) {
        probes.DebugLastSkillAnimClip = playing;
        return;
    }
    const std::string clip = ResolveKnifeSpurtAnimPath(animator, "stdspurt2");
    probes.DebugLastSkillAnimClip = clip;
    _effects.Actions().Tell(VisibleAction::kDashSlash);
    // Without an animator the probe and the action are still updated; only the clip is left out.
    if (!animator) return;
    animator->TriggerActionClipPath(clip, {.fullBody = true,
                                           .speedMultiplier = 1.12f,
                                           .lockLegsWhenMoving = true,
                                           .blendIn = 0.03f,
                                           .blendOut = 0.12f});
}

// Accepts in steps: anyone within 1.25 on any side, then those within reach and 68 degrees of the
// hero's forward, then those whose silhouette the aim ray meets.
bool Dash::IsInFinisher(const BotActor& actor, const eng::Ray& aimRay) const {
    const eng::Object& hero = *_state.Body->PlayerGo;
    const glm::vec3 offset = actor.Root->position() - hero.position();
    if (std::abs(offset.y) > 2.25f) return false;
    const float distance = glm::length(eng::flat(offset));
    // A HitRadius of 0.5 adds 0.36 for a reach of 2.58; below about 0.47 the addition stays at
    // 0.34. The ray test allows another 0.25, here up to 2.83.
    const float reach = kFinisherRange + std::max(actor.HitRadius * 0.72f, 0.34f);
    if (distance <= 1.25f) return true;
    if (distance <= reach && eng::angleBetween(hero.forward(), eng::flat(offset)) <= 68) return true;
    if (distance > reach + 0.25f) return false;
    // The ray's length counts from the camera, so the camera's distance to the hero is added to
    // the reach.
    const BodyRay crosshair{.Ray = aimRay,
                            .MinDist = 0.25f,
                            .MaxDist = CameraDistanceToHero(_state) + reach + 0.35f,
                            .ExtraRadius = 0.14f};
    return TryIntersectRayWithBotSilhouette(_state, crosshair, actor).has_value();
}

} // namespace lumivex
