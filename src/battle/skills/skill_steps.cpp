/*
 * Holds the stateless building blocks of skills: effects on a host, healing, placing things ahead
 * of the hero, and shockwaves. A shockwave is put together by the caller, who tests reach, takes a
 * direction, scales the push and then applies it or sends it to the room. The actor and velocity
 * arguments are changed in place, and the senders do nothing without a room.
 */
#include "battle/skills/skill_steps.h"

#include "battle/actors/actor_life.h"
#include "battle/arena/combat_rays.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "engine/geometry.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr glm::vec3 kWaist{0, 0.85f, 0};
constexpr float kMaxKnockbackSpeed = 14.5f;

} // namespace

void ShowEffectOn(EffectsFacade& effects, eng::Object& host, std::string_view effect, float scale,
                  float height) {
    effects.Fx().SpawnAuthenticPcVfx(effect, host.position() + eng::kUp * height,
                                     {.Parent = &host, .Scale = scale});
}

// Only the upper end is capped: 80 of 100 healed by 30 gives 100. The bar is refreshed last so
// that it shows the new value.
void HealActor(BotActor& actor, float amount) {
    actor.Hp = std::min(actor.MaxHp, actor.Hp + amount);
    RefreshOverheadBar(actor);
}

void SendBuffToAlly(const BattleState& state, const BotActor& ally, int skillId, float value,
                    float duration) {
    // Slot ids of remote players count from 1 here; a lower one means there is nobody to address.
    BattleRoom* room = state.Outside->Room;
    if (room && ally.IsRemoteOnlinePlayer && ally.RemoteOnlineSlotId >= 1)
        room->SendRoomAllySkillBuff(ally.RemoteOnlineSlotId, skillId, eng::roundEven(value), duration);
}

// Needs the hero's object to exist; ActivateSkill checks PlayerGo before it gets here.
eng::Ray HeroAhead(const BattleState& state) {
    return {state.Body->Position(), state.Body->PlayerGo->forward()};
}

// Walls are probed at waist height, but the result lies on the ray from the feet. For a trap, a
// wall at 1.2 gives 0.8, one at 0.6 gives the minimum of 0.5, and one at 2.25, the end of the
// probe, still allows the full 1.85.
glm::vec3 PlaceAhead(const BattleState& state, const eng::Ray& ahead, const Placement& placement) {
    const auto wall = RaycastCombatWorld(state, {ahead.origin + kWaist, ahead.direction}, placement.Probe);
    if (!wall) return ahead.at(placement.Distance);
    return ahead.at(
        std::clamp(wall->distance - placement.WallGap, placement.MinDistance, placement.Distance));
}

float ShockwaveFraction(std::string_view weaponModelId) {
    return eng::containsCaseless(weaponModelId, "shield") ? 0.42f : 1;
}

// Below a squared length of 0.001, about 0.03 units, the offset is too short to give a dependable
// direction, so the caster's facing replaces it.
glm::vec3 ShockwaveDirection(const eng::Object& caster, const glm::vec3& point) {
    const glm::vec3 offset = eng::flat(point - caster.position());
    return eng::normalizeSafe(eng::lengthSquared(offset) < 0.001f ? caster.forward() : offset);
}

// The distance includes height: 5 away and 4 up is about 6.4 and out of reach. It is tested first,
// which saves the sight check for points beyond the radius.
bool ShockwaveReaches(const BattleState& state, const glm::vec3& origin, const glm::vec3& point,
                      const eng::Object* targetRoot) {
    return glm::distance(origin, point) <= kShockwaveRadius &&
           HasCombatWorldLineOfSight(state, origin + kWaist, point + kWaist, {.TargetRoot = targetRoot});
}

// Limits the sum, not the single push: 10 plus 8 in the same direction ends at 14.5.
void AddKnockback(glm::vec3& velocity, const glm::vec3& push) {
    velocity = eng::clampLength(velocity + push, kMaxKnockbackSpeed);
}

// Lift and offset take the larger value, so a second hit neither stacks the hop nor weakens a
// higher one, while the pushes do add up.
void ThrowBack(BotActor& actor, const glm::vec3& push, float lift) {
    actor.HopVelY = std::max(actor.HopVelY, lift);
    actor.HopOffsetY = std::max(actor.HopOffsetY, 0.08f);
    if (actor.Animator) actor.Animator->PlayWeaponState("stdjumpup", false);
    AddKnockback(actor.BlastKnockbackVel, push);
}

void SendShockwaveToRoom(const BattleState& state, const BotActor& actor, const glm::vec3& direction,
                         float force, float lift) {
    BattleRoom* room = ConnectedRoom(state);
    if (!room || !actor.IsRemoteOnlinePlayer) return;
    room->SendRoomSkillKnockback({.targetSlot = actor.RemoteOnlineSlotId,
                                  .skillId = kSkillShockwave,
                                  .dir = direction,
                                  .force = force,
                                  .lift = lift});
}

void ShowShockwaveHit(EffectsFacade& effects, eng::Object& victim) {
    ShowEffectOn(effects, victim, "vfx/vfx_s_shock_receive.vfx.cache", 1, 0.12f);
}

} // namespace lumivex
