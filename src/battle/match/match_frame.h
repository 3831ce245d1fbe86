#pragma once

#include "battle/match/match_facade.h"

namespace lumivex {

/// The battle's clock: one frame of the countdown or of the running match, or of the showroom outside both.
class MatchFrame {
public:
    MatchFrame(BattleState& state, const MatchFacade::Lower& folders) : _state(state), _folders(folders) {}

    /// A longer frame counts as this long, so that the match slows down instead of skipping.
    static constexpr float kMaxStep = 0.05f;

    /// Nothing moves while the match is paused or has ended.
    void Step(float frameSeconds);
    /// After everything has moved: look, camera and crosshair.
    void LateStep(float frameSeconds);

    void ResetForMatch();

private:
    bool IsPaused() const;
    bool IsRunning() const;
    void PauseScene();
    void StepCountdown(float dt);
    void StepParkClock(float dt);
    /// False when the time is up.
    bool StepMatchClock(float dt);
    void StepChannelPing(float dt);
    void StepFeatures(float dt);

    BattleState& _state;
    MatchFacade::Lower _folders;
    float _pingTimer = 0;
    float _overtime = 0; ///< since the clock has run out
    bool _sceneIsPaused = false;
    double _parkNextPeriodAnchorSec = 0;
};

} // namespace lumivex
