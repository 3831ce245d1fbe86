/*
 * Works out what an explosion does to the bodies around it: how long they are blinded, how fast
 * they are thrown, and what fraction of the splash damage reaches them. The methods of Blasts
 * treat the hero first and the present actors after him, writing timers and velocities straight
 * into the shared battle state. An impulse updates the hero's blast stack before it launches him,
 * since the launch speed depends on that stack. The falloff functions only return a fraction,
 * which depends on distance and, except for bosses, on cover.
 */
#include "battle/ordnance/blasts.h"

#include "battle/arena/boss_hit_shapes.h"
#include "battle/arena/combat_rays.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/vfx.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/touch_input.h"
#include "engine/clock.h"
#include "engine/geometry.h"
#include "engine/input.h"
#include "engine/physics.h"
#include "models/animation/skeleton_animator.h"

#include <algorithm>

namespace lumivex {

using eng::kUp;

namespace {

constexpr std::string_view kJumpUpState = "stdjumpup";
// The cap on the stack bounds the chain bonus in LaunchHero: 1 + 0.14 * (6 - 1) = 1.7 for a blast
// of one ray, 1.28 for a rocket.
constexpr int kRocketRays = 4, kMaxBlastStack = 6;
/// A blast whose upward speed is not above this only pushes sideways.
constexpr float kMinLaunchSpeed = 0.05f;

/// Away from the blast on the ground plane; `fallback` for a blast straight below.
glm::vec3 PushDirection(const glm::vec3& fromBlast, const glm::vec3& fallback) {
    const glm::vec3 away = eng::flat(fromBlast);
    // The limit is a squared length, so it means 0.1 units. Normalizing a vector of almost no
    // length would give a useless direction.
    return eng::lengthSquared(away) < 0.01f ? fallback : glm::normalize(away);
}

} // namespace

void Blasts::InflictConcussFlashBlindAt(const glm::vec3& blastPos, float radius, float durationSec) {
    const float reach = std::max(radius, 2.5f);
    // A duration of 5 gives 5 at the centre and 3.9 at the edge of reach; short durations are
    // raised to 4.2 and 2.7.
    const float nearBlindness = std::max(durationSec, 4.2f),
                farBlindness = std::max(0.78f * durationSec, 2.7f);
    // Raises the timer, and says whether the flash has reached those eyes at all.
    const auto blind = [&](float& timer, const eng::Object& root, float measuredHeight, bool ignoreHero) {
        const glm::vec3 feet = root.position();
        const float distance = glm::distance(blastPos, feet + kUp * measuredHeight);
        if (distance > reach) return false;
        // Within 1.35 units walls do not help. Farther out the ray ends 1.05 above the feet,
        // whatever height the distance was measured at.
        if (distance > 1.35f &&
            !HasCombatWorldLineOfSight(_state, blastPos + kUp * 0.25f, feet + kUp * 1.05f,
                                       {.TargetRoot = &root, .LocalPlayer = ignoreHero})) {
            return false;
        }
        // A weaker flash never shortens a blindness that is already running.
        timer = std::max(timer, eng::lerp(nearBlindness, farBlindness, distance / reach));
        return true;
    };

    float& heroTimer = _state.Status->PlayerConcussBlindTimer;
    eng::Object* hero = _state.Body->PlayerGo;
    // The call to blind comes last because it changes the timer, and the effect then lasts as long
    // as the raised timer.
    if (_state.Vitals->PlayerAlive && hero && blind(heroTimer, *hero, 0.85f, false))
        _vfx.AttachTimedPcBuffVfx(hero, kConcussHeadVfx, heroTimer, 0.8f);
    for (BotActor& actor : *_state.Actors) {
        if (!actor.IsPresent()) continue;
        if (!blind(actor.ConcussBlindTimer, *actor.Root, std::max(0.6f * actor.HitHeight, 0.75f), true))
            continue;
        actor.ConcussHeadVfxGo =
            _vfx.AttachTimedPcBuffVfx(actor.Root, kConcussHeadVfx, actor.ConcussBlindTimer, 0.8f);
    }
}

void Blasts::ApplyExplosionBlastImpulse(const BlastImpulse& asked) {
    BlastImpulse blast = asked;
    // LaunchHero and PushActor divide by the radius, so they rely on this minimum.
    blast.Rays = std::max(blast.Rays, 1);
    blast.Radius = std::max(blast.Radius, 3.2f);

    HeroMotion& motion = *_state.Motion;
    // While the timer runs, rays add up; otherwise the count starts again. Two quick rockets give
    // 4, then min(8, 6) = 6. Blasts too far away to move the hero count as well.
    motion.RecentBlastStackCount = motion.RecentBlastStackTimer > 0
                                       ? std::min(motion.RecentBlastStackCount + blast.Rays, kMaxBlastStack)
                                       : blast.Rays;
    motion.RecentBlastStackTimer = 0.55f;

    if (blast.BaseUpVel > kMinLaunchSpeed && _state.Vitals->PlayerAlive && _state.Body->PlayerGo)
        LaunchHero(blast);
    for (BotActor& actor : *_state.Actors) {
        // The local player's blasts push actors of both teams; anyone else's spare the owner's
        // team.
        if (actor.IsPresent() && (blast.IsFromLocalPlayer || actor.Team != blast.OwnerTeam))
            PushActor(blast, actor);
    }
}

bool Blasts::IsHeroJumping() const {
    if (_state.Input->JumpHeld || _state.Input->JumpQueued || eng::held(eng::Key::Space)) return true;
    if (_state.Body->PlayerCc && !_state.Body->PlayerCc->grounded()) return true;
    // A jump pressed up to 0.34 before the blast still counts, even if the hero is back on the
    // ground.
    return eng::gameTime() - _state.Motion->LastJumpInputTime <= 0.34;
}

void Blasts::LaunchHero(const BlastImpulse& blast) {
    const HeroBody& body = *_state.Body;
    HeroMotion& motion = *_state.Motion;
    const glm::vec3 fromBlast = body.Position() + kUp * 0.72f - blast.Position;
    const float distance = glm::length(fromBlast);
    if (distance > 1.18f * blast.Radius) return;

    // The divisor is a little larger than the cutoff above, so a hero at the very edge still has a
    // closeness of about 0.05.
    const float closeness = eng::clamp01(1 - distance / (1.24f * blast.Radius));
    const float chainBonus =
        1 + 0.14f * static_cast<float>(std::max(motion.RecentBlastStackCount - blast.Rays, 0));
    const bool jumping = IsHeroJumping();
    float launchSpeed = 0;
    if (blast.Rays >= kRocketRays && blast.IsFromLocalPlayer) {
        // At closeness 1 a first rocket gives a jumping hero 15.8; a second in quick succession
        // would give 20.2 and is held at 17.2. Without a jump the stack has no influence.
        launchSpeed = jumping ? std::clamp(chainBonus * (11.8f + 4 * closeness), 11.5f, 17.2f)
                              : eng::lerp(5.8f, 8.2f, closeness);
        // A rocket jump costs health, but never the last of it.
        float& health = _state.Vitals->PlayerHp;
        // At 240 health or less the jump is free. Above that, a closeness of 0.4 costs 30.
        if (health > 240)
            health = std::max(health - static_cast<float>(eng::roundEven(75 * closeness)), 150.0f);
    } else {
        const float rayFactor = blast.Rays >= kRocketRays ? 1.12f : blast.Rays >= 2 ? 0.92f : 0.68f;
        // Rockets of others also come here. The lower limit means that even a weak blast lifts a
        // hero in reach by at least 6.8 * 0.64, about 4.35.
        const float upSpeed = std::clamp(rayFactor * blast.BaseUpVel * chainBonus, 6.8f, 16.8f);
        launchSpeed = upSpeed * eng::lerp(0.64f, 0.88f, closeness);
        if (jumping) launchSpeed = std::clamp(launchSpeed * 1.38f, 9.5f, 15.6f);
    }
    // A jumping hero rising at 10 and launched at 12 leaves at 10 + 5.04 = 15.04, while a falling
    // one still gets the full 12. Without a jump the faster of the two speeds wins.
    motion.VerticalVel =
        jumping ? std::min(std::max(motion.VerticalVel + 0.42f * launchSpeed, launchSpeed), 17.4f)
                : std::max(motion.VerticalVel, launchSpeed);
    const float pushSpeed = blast.BaseRadialVel * (0.45f + 0.55f * closeness) * (jumping ? 1.22f : 0.82f);
    motion.BlastKnockbackVel += PushDirection(fromBlast, -body.PlayerGo->forward()) * pushSpeed;

    motion.BlastFallGraceTimer = 3.4f;
    motion.BlastLaunchAirTimer = jumping ? 0.46f : 0.32f;
    motion.WasGroundedPrev = false;
    // Raised rather than set, so a longer grace period already running is kept.
    motion.AirborneGraceTimer = std::max(motion.AirborneGraceTimer, 0.26f);
    if (body.PlayerCc && body.PlayerCc->enabled()) body.PlayerCc->move(kUp * 0.16f);
    if (body.PlayerAnimator) body.PlayerAnimator->PlayWeaponState(kJumpUpState);
    ++_state.Probes->DebugBlastLaunchCount;
    _vfx.SpawnVfxRing(
        body.Position() + kUp * 0.28f,
        {.Texture = "vfx/textures/vfx_blastwave.dds", .Tint = {1, 0.82f, 0.32f, 0.88f}, .Scale = 2.8f},
        0.34f);
}

void Blasts::PushActor(const BlastImpulse& blast, BotActor& actor) {
    constexpr float kMaxHopSpeed = 3.4f;
    const glm::vec3 fromBlast = actor.Root->position() + kUp * 0.85f - blast.Position;
    const float distance = glm::length(fromBlast);
    if (distance > 1.12f * blast.Radius) return;

    const float closeness = eng::clamp01(1 - distance / (1.15f * blast.Radius));
    if (blast.BaseUpVel > kMinLaunchSpeed) {
        const float hop = 1.5f + 1.8f * closeness;
        // The hop is at most 3.3, which keeps the lower bound of the clamp below the upper one.
        actor.HopVelY = std::clamp(actor.HopVelY, hop, kMaxHopSpeed);
        actor.HopOffsetY = std::clamp(actor.HopOffsetY, 0.08f, 0.42f);
        if (actor.Animator) actor.Animator->PlayWeaponState(kJumpUpState);
        ++_state.Probes->DebugBlastLaunchCount;
    }
    const float pushSpeed = eng::lerp(2.2f, 0.65f * blast.BaseRadialVel, closeness);
    const glm::vec3 push = PushDirection(fromBlast, actor.Root->forward()) * pushSpeed;
    // The limit applies to the sum, so repeated blasts cannot build up speed without end.
    actor.BlastKnockbackVel = eng::clampLength(actor.BlastKnockbackVel + push, 7.5f);
}

float ComputeCapsuleBlastFalloff(const BattleState& state, const glm::vec3& blastPos, float splashRadius,
                                 const BlastTarget& target) {
    constexpr float kFullDamageWithin = 1.5f, kEdgeFraction = 0.35f;
    // Never below 0.45, so the clamp on the next line keeps valid bounds even for a very low
    // target.
    const float top = std::max(target.Height - 0.15f, 0.45f);
    const glm::vec3 closest = target.FootPos + kUp * std::clamp(blastPos.y - target.FootPos.y, 0.25f, top);
    const float distance = glm::distance(blastPos, closest);
    if (distance > splashRadius) return 0;

    const RayIgnores ignores{.TargetRoot = target.Root, .LocalPlayer = target.IgnoreLocalPlayer};
    // Cover is ignored up to 0.95, leaves the edge fraction up to 1.65, and blocks everything
    // beyond.
    if (distance > 0.95f && !HasCombatWorldLineOfSight(state, blastPos + kUp * 0.14f, closest, ignores))
        return distance <= 1.65f ? kEdgeFraction : 0;
    // With a splash radius of 4, a distance of 2.75 is halfway to the edge and gives 1 - 0.65 *
    // 0.5 = 0.675. The minimum divisor covers radii close to 1.5.
    const float towardsEdge =
        (distance - kFullDamageWithin) / std::max(splashRadius - kFullDamageWithin, 0.25f);
    return 1 - (1 - kEdgeFraction) * eng::clamp01(towardsEdge);
}

float BlastFalloffOnHero(const BattleState& state, const glm::vec3& blastPos, float splashRadius) {
    if (!state.Vitals->PlayerAlive || !state.Body->PlayerGo) return 0;
    return ComputeCapsuleBlastFalloff(
        state, blastPos, splashRadius,
        {.FootPos = state.Body->Position(), .Height = kHeroBlastHeight, .Root = state.Body->PlayerGo});
}

float BlastFalloffOnActor(const BattleState& state, const glm::vec3& blastPos, float splashRadius,
                          const BotActor& actor) {
    return ComputeCapsuleBlastFalloff(state, blastPos, splashRadius,
                                      {.FootPos = actor.Root->position(),
                                       .Height = actor.HitHeight,
                                       .Root = actor.Root,
                                       .IgnoreLocalPlayer = true});
}

SplashFraction SplashOnActor(const BattleState& state, const glm::vec3& blastPos, float splashRadius,
                             const BotActor& actor) {
    if (!actor.IsBoss) return {.Factor = BlastFalloffOnActor(state, blastPos, splashRadius, actor)};

    const BossAimPoint closest = GetClosestBossVulnerablePoint(state, actor, blastPos);
    const float distance = glm::distance(blastPos, closest.Point);
    if (distance > splashRadius + 1.65f) return {};
    // With a splash radius of 4, a boss takes the full factor up to 2.2 and 0.38 at the cutoff of
    // 5.65.
    return {.Factor = 1 - 0.62f * eng::clamp01((distance - 2.2f) / std::max(splashRadius - 0.55f, 0.5f)),
            .OnWeakPoint = closest.Part == BossPart::WeakPoint && distance <= 1.8f};
}

} // namespace lumivex
