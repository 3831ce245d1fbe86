#pragma once

#include "engine/space.h"

#include <string_view>

namespace lumivex {

struct BattleState;
class Vfx;

struct RollClip {
    std::string_view Name;
    float CenterAngle = 0; ///< the direction that the clip itself rolls in
};
/// The angle is that between the view and the roll, to the right, in (-180, 180].
RollClip RollClipFor(float angle);

/// The hero's dodge: a short burst in the stick's direction, during which he takes no damage.
class DodgeRoll {
public:
    DodgeRoll(BattleState& state, Vfx& vfx) : _state(state), _vfx(vfx) {}

    /// A request that can't be served now is dropped.
    void HandleRollRequest(const glm::vec2& stick);
    /// Checks nothing. The direction is the stick's as seen from the camera.
    void TriggerPlayerDirectionalRoll(const glm::vec2& moveInput);
    /// The velocity that the running roll asks for.
    glm::vec3 RollVelocity() const;

private:
    void PlayClip(float angleToCamera);
    void SpawnEffects();

    BattleState& _state;
    Vfx& _vfx;
};

} // namespace lumivex
