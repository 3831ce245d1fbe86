#pragma once

namespace lumivex {

class LumivexBattleController;

/// Advances the showroom or a staged battle by hand. In battle, timers, shots and animations run in steps of
/// at most 0.02 seconds; nobody reads input or thinks.
void StepPreviewFrame(LumivexBattleController& battle, float dt);

} // namespace lumivex
