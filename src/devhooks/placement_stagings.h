#pragma once

#include "content/occupation.h"
#include "engine/space.h"

#include <string_view>

/// Places the hero and frames the view. Without a running battle and a hero only the pitch setter acts.
namespace lumivex {

class LumivexBattleController;

/// Takes the class and weapon, then stands on open ground facing the longest free lane.
void StagePlayerInClearOpenLaneForVfxShowcase(LumivexBattleController& battle, Occupation occupation,
                                              int weaponSlot, float pitchDeg);
/// The same position; class, weapon and pitch stay.
void DebugRelocatePlayerToOpenPlazaForVerification(LumivexBattleController& battle);
/// Moves near actors ahead and to the sides, and near supply boxes and ingots behind the camera.
void DebugClearBehindCameraBotsForVerification(LumivexBattleController& battle);
void DebugTurnYawForVerification(LumivexBattleController& battle, float deltaYawDeg, float pitchDeg);
void DebugSetAimPitchForVerification(LumivexBattleController& battle, float pitchDeg);

/// Looks from an open spot at about the sun's height. A negative pitch looks up.
void DebugStageSkyVistaForVerification(LumivexBattleController& battle, float pitchUpDeg);
/// False when the map has no water, or no position from which it can be seen.
bool DebugFrameWaterSurfaceForVerification(LumivexBattleController& battle);
/// The offset is in the hero's own space.
void DebugSpawnAdjacentPcVfxForVerification(LumivexBattleController& battle, std::string_view vfxPath,
                                            const glm::vec3& localOffset, float scale, float stepSec);

void DebugTriggerOutOfBoundsForVerification(LumivexBattleController& battle);
void DebugHoldJumpWingFlightForVerification(LumivexBattleController& battle, bool hold);
/// Flies 1.3 seconds on almost no energy, with the first wing if none is equipped.
void DebugSimulateWingAirDrainNoMidairRecoveryForVerification(LumivexBattleController& battle);
/// Stops 0.36 seconds into a jump.
void DebugStageMidairJumpForVerification(LumivexBattleController& battle);

} // namespace lumivex
