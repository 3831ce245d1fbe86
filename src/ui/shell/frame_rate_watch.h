#pragma once

namespace lumivex {

/// Measures the frame rate. A battle that the device can't hold loses one step of quality after the other;
/// every battle begins with all of them again.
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
