#pragma once

namespace lumivex {

/// Measures the frame rate. If the device can't sustain it in a battle, quality drops one tier at a time;
/// every battle starts at the full setting again.
class FrameRateWatch {
public:
    /// Unscaled seconds.
    void Measure(float dt);
    void StepBattleQuality(float dt, bool onBattleScreen);
    float Fps() const { return _fpsSmoothed; }

private:
    float _fpsSmoothed = 60;
    float _adaptiveBattleWarmupTimer = 0;
    float _adaptiveLowFpsAccum = 0;
};

} // namespace lumivex
