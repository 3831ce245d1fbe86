#pragma once

#include "engine/space.h"

namespace lumivex {

struct BattleState;
struct BotActor;
struct BotStep;
class ActorLife;

/// Seconds between the skeleton steps of an actor at that offset from the camera; 0 is every frame.
float AnimationStepInterval(int qualityTier, const glm::vec3& offsetFromCamera,
                            const glm::vec3& cameraForward);

/// What happens to a bot after it has decided: knockback, hops, the ground, a fall off the map, its shadow
/// and its running animation.
class BotBody {
public:
    BotBody(BattleState& state, ActorLife& life) : _state(state), _life(life) {}

    /// Moves the model to the working position.
    void Settle(BotStep& step);

private:
    void FollowGround(BotStep& step);
    void DieByFall(BotActor& bot);
    void Animate(const BotStep& step, const glm::vec3& displacement) const;

    BattleState& _state;
    ActorLife& _life;
};

} // namespace lumivex
