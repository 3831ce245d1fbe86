#pragma once

namespace lumivex {

class EffectsFacade;
class LumivexGameSystems;
class ViewFacade;
struct BattleState;

/// The only way in which a match ends.
class MatchEnd {
public:
    MatchEnd(BattleState& state, EffectsFacade& effects, ViewFacade& view)
        : _state(state), _effects(effects), _view(view) {}

    /// Freezes the battle, pays the rewards and raises `OnMatchFinished`; blue is the local side. Only the
    /// first call of a match acts, and none while the player awaits his room's result after a lost line. The
    /// rest of the current frame still runs.
    void FinishMatch(bool blueWon);

private:
    void PlayEndPose(bool won);
    void PayRewards(LumivexGameSystems& systems, bool won);

    BattleState& _state;
    EffectsFacade& _effects;
    ViewFacade& _view;
};

} // namespace lumivex
