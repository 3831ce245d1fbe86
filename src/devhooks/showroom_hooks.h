#pragma once

#include "engine/space.h"

/// Measures what the lobby's stage shows.
namespace lumivex {

class LumivexBattleController;

/// The hero is armed and not seated.
bool DebugShowroomHeroStanding(LumivexBattleController& battle);
float DebugShowroomThroneScale(LumivexBattleController& battle);
float DebugShowroomYaw(LumivexBattleController& battle);
/// The yaw at which the hero faces the camera.
float DebugCenteredFacingYaw();
// In the viewport; its centre when there is nothing to measure.
glm::vec2 DebugGetShowroomThroneViewportCenter(LumivexBattleController& battle);
glm::vec2 DebugGetShowroomHeroViewportCenter(LumivexBattleController& battle);

} // namespace lumivex
