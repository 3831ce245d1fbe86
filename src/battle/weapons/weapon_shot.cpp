/*
 * Holds the aiming geometry and the target rules that the weapons share: the direction from the
 * muzzle, the view ray, and who or what may be hit.
 */
#include "battle/weapons/weapon_shot.h"

#include "battle/state/battle_field.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "engine/render.h"

namespace lumivex {

glm::vec3 WeaponShot::DirectionTo(const glm::vec3& target) const {
    const float distance = glm::distance(Muzzle, target);
    // Within 0.2 the division would blow up tiny offsets, and a target just behind the muzzle
    // would turn the shot around.
    return distance > 0.2f ? (target - Muzzle) / distance : AimRay.direction;
}

bool IsWeaponTarget(const BotActor& actor) { return actor.IsPresent() && !actor.IsAlly(); }

eng::Ray ViewCenterRay(const BattleState& state, const eng::Ray& fallback) {
    const eng::Camera* camera = state.Aim->MainCamera;
    return camera ? camera->viewportRay({0.5f, 0.5f}) : fallback;
}

float CameraDistanceToHero(const BattleState& state) {
    const eng::Camera* camera = state.Aim->MainCamera;
    return camera ? glm::distance(camera->object().position(), state.Body->Position()) : 0;
}

void ForEachEnemyDeployable(const BattleState& state,
                            const std::function<void(const DeployablePtr&)>& visit) {
    const std::vector<DeployablePtr>& deployables = state.Field->Deployables;
    for (std::size_t index = deployables.size(); index-- > 0;) {
        // One visit may remove several entries. If the list shrinks from five to two during the
        // visit to index 4, indices 3 and 2 are skipped and the walk goes on at 1.
        if (index >= deployables.size()) continue;
        // A copy, because the visit may take it out of the list.
        const DeployablePtr deployable = deployables[index];
        if (deployable->Destructible && deployable->OwnerTeam != BattleTeam::Local && deployable->Go)
            visit(deployable);
    }
}

} // namespace lumivex
