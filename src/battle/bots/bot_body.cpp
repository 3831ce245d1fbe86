/*
 * Turns the position a bot wants into the one its model gets. `Settle` adds what is left of a
 * blast, puts the result on the floor, then either kills the bot below the kill plane or moves the
 * model, its shadow and its animation. The floor height is kept twice between frames: exact, to
 * decide what can be climbed, and smoothed, to place the model, with the hop added on top.
 */
#include "battle/bots/bot_body.h"

#include "battle/actors/actor_life.h"
#include "battle/arena/ground.h"
#include "battle/arena/navigation.h"
#include "battle/arena/scenery_names.h"
#include "battle/bots/bot_step.h"
#include "battle/effects/props.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_events.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/weapon_titles.h"
#include "engine/geometry.h"
#include "engine/physics.h"
#include "models/animation/skeleton_animator.h"
#include "settings/player_settings.h"

#include <algorithm>
#include <array>
#include <string>

namespace lumivex {

namespace {

constexpr float kHopGravity = 19, kMaxHopHeight = 0.54f;
constexpr float kMaxStepUp = 0.62f, kMaxHopStepUp = 0.12f;
/// The steepest floor rises by this much a metre.
constexpr float kMaxSlope = 1.5f;
/// Lower ledges don't reach the body beside them.
constexpr float kMinLedge = 0.4f;
/// Wider than the cracks between the parts of a map.
constexpr float kFootRadius = 0.04f;

void Hop(BotActor& bot, float dt) {
    if (bot.HopOffsetY <= 0 && bot.HopVelY <= 0) return;
    // The speed is limited before gravity is taken off. Launched at 3.5, a hop peaks near 3.5 *
    // 3.5 / (2 * 19) = 0.32, below the height cap.
    bot.HopVelY = std::clamp(bot.HopVelY, -20.0f, 3.5f) - kHopGravity * dt;
    bot.HopOffsetY = std::min(bot.HopOffsetY + bot.HopVelY * dt, kMaxHopHeight);
    if (bot.HopOffsetY < 0) bot.HopOffsetY = bot.HopVelY = 0;
}

/// The highest surface that a bot reaches from here. Below one that is nearer there may be the floor inside a
/// solid.
float HighestStep(const BattleState& state, const glm::vec3& feet) {
    std::array<eng::Hit, kMaxFloorHits> hits;
    // The search starts 0.62 above the feet, so higher surfaces are out of reach, and ends 16
    // below them. Parts of the player's object are skipped, or a bot would step onto the player.
    // With no floor at all the height stays as it is.
    for (const eng::Hit& hit : FloorsBelow(feet + eng::kUp * kMaxStepUp, kMaxStepUp + 16, 0.55f, hits)) {
        if (!IsPartOf(hit.collider->object(), state.Body->PlayerGo)) return hit.point.y + kGroundLift;
    }
    return feet.y;
}

float GroundUnderFeet(const BattleState& state, const glm::vec3& feet) {
    float ground = HighestStep(state, feet);
    // Tells a crack from a ledge. If the centre drops more than 0.4, points 0.04 to each side are
    // tried: over a crack, with feet at 2 and a floor at 0 below, a side point finds 2 and ends
    // the search. Past a real edge the points on the far side stay low, and the highest result
    // counts.
    for (const glm::vec3& side : {eng::kRight, -eng::kRight, eng::kForward, -eng::kForward}) {
        if (ground >= feet.y - kMinLedge) break;
        ground = std::max(ground, HighestStep(state, feet + side * kFootRadius));
    }
    return ground;
}

} // namespace

float AnimationStepInterval(int qualityTier, const glm::vec3& offsetFromCamera,
                            const glm::vec3& cameraForward) {
    const float distance = glm::length(offsetFromCamera);
    // The distance is tested first, so an actor at the camera's own spot causes no division by
    // zero. About 102 degrees or more off the view direction counts as behind. At tier 2 an actor
    // 15 ahead steps every 0.016 seconds, one 10 behind every 0.032.
    const bool behind = distance > 9 && glm::dot(cameraForward, offsetFromCamera / distance) < -0.2f;
    if (qualityTier <= 1) {
        if (distance > 22 || behind) return 0.048f;
        return distance > 11 ? 0.032f : 0.016f;
    }
    if (qualityTier == 2) {
        if (distance > 24 || behind) return 0.032f;
        return distance > 13 ? 0.016f : 0;
    }
    return distance > 28 || behind ? 0.0165f : 0;
}

void BotBody::Settle(BotStep& step) {
    BotActor& bot = step.Bot;
    if (eng::lengthSquared(bot.BlastKnockbackVel) > 0.01f) {
        step.Position =
            MoveBotAvoidingWalls(_state, step.Position, bot.BlastKnockbackVel * step.Rates.Dt, bot.IsBoss);
        bot.BlastKnockbackVel = eng::lerp(bot.BlastKnockbackVel, eng::kZero, step.Rates.KnockbackDecay);
    }
    FollowGround(step);
    if (step.Position.y < _state.Arena->KillPlaneY) {
        DieByFall(bot);
        return;
    }

    // Has to be measured before the model moves; afterwards it would be zero.
    const glm::vec3 displacement = step.Position - bot.Root->position();
    bot.Root->setPosition(step.Position);
    // The base height includes the lift above the surface, which is taken off again for the
    // shadow. The hop is left out, so the shadow stays on the ground.
    const float groundY = std::max(_state.Arena->MinWalkableY, bot.GroundBaseY - kGroundLift);
    UpdateContactShadowWithKnownGround(bot.ContactShadow, step.Position, groundY, bot.IsBoss ? 2.65f : 1.12f);
    Animate(step, displacement);
}

void BotBody::FollowGround(BotStep& step) {
    BotActor& bot = step.Bot;
    const ArenaLayout& arena = *_state.Arena;
    glm::vec3& position = step.Position;
    const float base = bot.HasGroundBaseY ? bot.GroundBaseY : position.y - bot.HopOffsetY;
    // The smoothed height lags behind on a ramp. A climb counted from it would end below the surface.
    const float footing = std::clamp(bot.FootingY, base, base + kMaxStepUp);
    Hop(bot, step.Rates.Dt);

    float ground = GroundUnderFeet(_state, {position.x, footing, position.z});
    // In mid-hop a bot climbs slopes only, so that hopping doesn't get it onto crates and walls. Its body
    // would pass over a low edge, into the solid behind.
    const glm::vec3 start = bot.Root->position();
    // A move of 0.1 allows 0.15 for the slope and 0.12 for a step, so a rise of 0.3 in mid-hop
    // takes the bot back to where it stood.
    const float slope = kMaxSlope * eng::flatDistance(position, start);
    if (bot.HopOffsetY > 0.03f && ground > footing + kMaxHopStepUp + slope) {
        position = {start.x, position.y, start.z};
        ground = footing;
    }
    // Under a low ceiling the climb is refused by keeping the old height. Bosses skip this test.
    if (ground > footing + 0.18f && !bot.IsBoss &&
        !HasWalkableHeadroom(_state, {position.x, ground, position.z}))
        ground = footing;
    if (ground < footing - kMinLedge)
        position = StepClearOfWalls(_state, {position.x, ground, position.z}, bot.IsBoss);
    // With a base of 1, a ground of 1.4 and a follow rate of 0.25 the model stands at 1.1, but the
    // next frame's climb counts from 1.4.
    bot.FootingY = ground;
    bot.GroundBaseY = eng::lerp(base, ground, step.Rates.GroundFollow);
    bot.HasGroundBaseY = true;
    position.y = bot.GroundBaseY + bot.HopOffsetY;

    position = ClampIntoArenaRect(arena, position, 0.4f);
    if (position.y >= arena.MinWalkableY - 1.5f) return;
    // Puts a bot from far below the walkable minimum back near the arena's floor. `FootingY` needs
    // no reset, as the next frame clamps it to the range above the new base.
    position = SnapGroundLocal(_state, {position.x, arena.FloorY, position.z}, arena.FloorY, 6);
    bot.GroundBaseY = position.y;
    bot.HopOffsetY = bot.HopVelY = 0;
}

void BotBody::DieByFall(BotActor& bot) {
    bot.Alive = false;
    bot.KillStreak = 0;
    ++bot.Deaths;
    _life.CleanupBotEffectsOnDeath(bot);
    bot.Root->setActive(false);
    bot.RespawnTimer = bot.IsBoss ? 999 : 3.5f;
    _state.Events->OnKillFeed.raise(bot.Name, "Rơi Khỏi Bản Đồ", bot.Team, std::string(kKillIconFall));
}

void BotBody::Animate(const BotStep& step, const glm::vec3& displacement) const {
    BotActor& bot = step.Bot;
    // Uses the way really covered, so the run of a bot held by a wall dies down. It is kept up to
    // date without an animator too.
    bot.SmoothedHorizVel = eng::lerp(bot.SmoothedHorizVel, eng::flat(displacement) / step.Rates.FlooredDt,
                                     step.Rates.VelocityFollow);
    PdeSkeletonAnimator* animator = bot.Animator;
    if (!animator) return;

    animator->StepThrottleInterval = 0;
    if (_state.Aim->MainCamera && !bot.IsBoss) {
        const eng::Object& camera = _state.Aim->MainCamera->object();
        animator->StepThrottleInterval =
            AnimationStepInterval(LumivexSettings::Instance().EffectiveQualityTier(),
                                  step.Position - camera.position(), camera.forward());
    }

    // A bot with no speed of its own is measured against 3.48, a slow one against 2.2 at least, so
    // the division stays bounded. Moving at 2.2 with a speed of 4.4 gives 0.5.
    const float referenceSpeed = std::max(step.MoveSpeed > 0.1f ? step.MoveSpeed : 3.48f, 2.2f);
    const glm::vec3 local = bot.Root->directionToLocal(bot.SmoothedHorizVel) / referenceSpeed;
    animator->UpdateLocomotion({.localMoveDir = {local.x, local.z},
                                .grounded = bot.HopOffsetY <= 0.08f,
                                .jumping = bot.HopVelY > 0.8f,
                                .verticalVel = bot.HopVelY,
                                .worldSpeedMps = glm::length(bot.SmoothedHorizVel)});
}

} // namespace lumivex
