#pragma once

#include "engine/space.h"

/// Staging of the battle's camera and crosshair.
namespace lumivex {

class LumivexBattleController;

/// Limited to 55 degrees either way; the camera settles on it.
void DebugSetCameraPitchForVerification(LumivexBattleController& battle, float pitchDeg);

/// Puts the first living enemy or boss into the most open direction and aims at it. Returns a point on its
/// chest, or zero without such an actor.
glm::vec3 DebugAimAndStageEnemyAheadForVerification(LumivexBattleController& battle, bool targetBoss,
                                                    float dist);

} // namespace lumivex
