/*
 * Decides whether the local player can see an actor, from stealth, concussion and smoke. Presence,
 * side and status are checked before smoke, which needs the line of sight compared with the active
 * zones. The functions only read the battle state.
 */
#include "battle/arena/visibility.h"

#include "battle/state/battle_field.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "engine/geometry.h"
#include "engine/render.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr LevelTable<float> kEnemyRevealDistance{11, 10, 9, 8, 6};
constexpr float kCounterReconRevealDistance = 14;
constexpr float kEyeHeight = 0.95f, kSmokeCoreHeight = 1.05f;

glm::vec3 ObserverFoot(const BattleState& state) {
    // Without a body, the point 1.1 below the camera serves as the foot, so smoke is judged from
    // where the camera is.
    if (state.Body->PlayerGo || !state.Aim->MainCamera) return state.Body->Position();
    return state.Aim->MainCamera->object().position() - eng::kUp * 1.1f;
}

} // namespace

bool IsEnemyOfLocalPlayer(const BattleState& state, const BotActor& actor) {
    return !actor.IsAlly() || state.Setup->SelectedGameMode == GameMode::FreeForAll;
}

bool IsVisionBlockedBySmoke(const BattleState& state, const glm::vec3& observerFootPos,
                            const glm::vec3& targetFootPos) {
    const glm::vec3 eye = observerFootPos + eng::kUp * kEyeHeight;
    const glm::vec3 sight = targetFootPos - observerFootPos;
    // Keeps the division below finite when both feet coincide.
    const float sightSquared = std::max(eng::lengthSquared(sight), 1e-6f);
    return std::ranges::any_of(state.Field->SmokeCoverZones, [&](const ActiveSmokeCoverZone& zone) {
        const glm::vec3 core = zone.Center + eng::kUp * kSmokeCoreHeight;
        const glm::vec3 nearest = eye + sight * eng::clamp01(glm::dot(core - eye, sight) / sightSquared);
        return zone.Remaining > 0.02f && eng::distanceSquared(nearest, core) <= zone.Radius * zone.Radius;
    });
}

bool ShouldFullyHideEnemyStealthBot(const BattleState& state, const BotActor& actor) {
    if (!actor.Root || !IsEnemyOfLocalPlayer(state, actor)) return false;
    // Without a living player there is no distance to reveal by, so the enemy stays hidden.
    if (!state.Vitals->PlayerAlive || !state.Body->PlayerGo) return true;
    float reveal = AtLevel(kEnemyRevealDistance, actor.StealthSkillLevel);
    // The larger distance wins: 8 becomes 14 while the timer runs.
    if (state.Status->CounterReconTimer > kConditionActiveAbove)
        reveal = std::max(reveal, kCounterReconRevealDistance);
    return glm::distance(actor.Root->position(), state.Body->Position()) > reveal;
}

bool IsEnemyHiddenFromLocalPlayer(const BattleState& state, const BotActor& actor) {
    // Must come first, as the last line uses the actor's Root unchecked.
    if (!actor.IsPresent() || !IsEnemyOfLocalPlayer(state, actor)) return false;
    if (actor.StealthTimer > kConditionActiveAbove && ShouldFullyHideEnemyStealthBot(state, actor))
        return true;
    if (state.Status->PlayerConcussBlindTimer > kConditionActiveAbove) return true;
    return IsVisionBlockedBySmoke(state, ObserverFoot(state), actor.Root->position());
}

} // namespace lumivex
