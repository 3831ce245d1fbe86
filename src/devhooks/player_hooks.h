#pragma once

#include "engine/space.h"

/// Drives the local hero without the engine's frame.
namespace lumivex {

class LumivexBattleController;

/// Ending the countdown also puts the camera behind the hero.
void DebugSetPreMatchCountdown(LumivexBattleController& battle, float seconds);
/// With its ticks, the start cue and the toast.
void DebugStepPreMatchCountdown(LumivexBattleController& battle, float dt);
/// The hero, his shots and the camera; bots and objectives stand still.
void DebugStepLookAndGameplayFrame(LumivexBattleController& battle, float dt);
/// Ignores a running roll and the cooldown.
void DebugTriggerDirectionalRollForVerification(LumivexBattleController& battle, const glm::vec2& moveInput);
/// Plays the run animation for that stick value on the spot.
void DebugStepLocomotionForVerification(LumivexBattleController& battle, const glm::vec2& moveInput,
                                        float totalDt);

} // namespace lumivex
