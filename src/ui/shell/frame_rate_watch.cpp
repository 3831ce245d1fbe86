/*
 * Smooths the measured frame rate and lowers the graphics tier when a battle stays too slow.
 * `StepBattleQuality` relies on `Measure` for a current rate; it waits out a warm-up, then
 * collects slow time until a drop is due.
 */
#include "ui/shell/frame_rate_watch.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/view/graphics_tier.h"
#include "battle/view/view_facade.h"
#include "engine/object.h"
#include "settings/player_settings.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr float kWarmUpSeconds = 1.8f, kSlowSeconds = 2.2f;
/// As fractions of the frame rate that is asked for, up to 60: 46 and 54 frames a second.
constexpr float kSlow = 46 / 60.0f, kRecovered = 54 / 60.0f, kMaxExpectedFps = 60;

} // namespace

// Each frame moves the average by 12% of the difference: from 60, one frame at 30 gives 56.4.
void FrameRateWatch::Measure(float dt) {
    // Stalls are not representative of the frame rate.
    if (dt > 0.0001f && dt < 0.25f) _fpsSmoothed += (1 / dt - _fpsSmoothed) * 0.12f;
}

void FrameRateWatch::StepBattleQuality(float dt, bool onBattleScreen) {
    if (!onBattleScreen || !eng::playing()) {
        // Leaving the battle screen restarts the warm-up, while a pause keeps both timers.
        _adaptiveBattleWarmupTimer = _adaptiveLowFpsAccum = 0;
        return;
    }
    LumivexSettings& settings = LumivexSettings::Instance();
    LumivexBattleController* battle = LumivexBattleController::Instance();
    if (!settings.AutoAdaptiveFps || !battle || !battle->State().Match->InBattle ||
        battle->State().Match->IsPaused)
        return;
    // A target of 30 gives limits of 23 and 27; between them the slow time stays unchanged.
    const float expectedFps = std::min(static_cast<float>(settings.TargetFps), kMaxExpectedFps);
    if (_adaptiveBattleWarmupTimer < kWarmUpSeconds) {
        _adaptiveBattleWarmupTimer += dt;
        _adaptiveLowFpsAccum = 0;
    } else if (_fpsSmoothed < kSlow * expectedFps && settings.EffectiveQualityTier() >= 1) {
        _adaptiveLowFpsAccum += dt;
        if (_adaptiveLowFpsAccum < kSlowSeconds) return;
        _adaptiveLowFpsAccum = 0;
        // The drop can't exceed the chosen quality, so the tier can't fall below 0.
        settings.RuntimeAdaptiveTierDrop =
            std::min(settings.GraphicsQuality, settings.RuntimeAdaptiveTierDrop + 1);
        battle->View().Tier().ApplyEffectiveBattleGraphicsTier();
    } else if (_fpsSmoothed > kRecovered * expectedFps) {
        // Good frames reduce the accumulated slow time at half speed.
        _adaptiveLowFpsAccum = std::max(0.0f, _adaptiveLowFpsAccum - 0.5f * dt);
    }
}

} // namespace lumivex
