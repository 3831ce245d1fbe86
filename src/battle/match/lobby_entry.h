#pragma once

#include "battle/match/match_facade.h"

namespace eng {
class Object;
}

namespace lumivex {

/// Entering the lobby: at the start of the game, after a match, and out of the tutorial.
class LobbyEntry {
public:
    LobbyEntry(BattleState& state, const MatchFacade::Lower& folders) : _state(state), _folders(folders) {}

    /// Sets up cameras, lights and the stage, and selects the start map. New cameras are parented to `owner`.
    void EnsureCameraAndShowroom(eng::Object& owner);
    /// As `LumivexBattleController::ForgetChoices`.
    void ForgetChoices();
    /// Leaves a running match without a result.
    void EnterShowroomMode();
    /// Marks the tutorial as done, without its reward.
    void SkipNoviceTutorial();
    /// Call it when more art has been mounted, so that the hero on the stage shows it.
    void ShowNewlyMountedArt();

private:
    BattleState& _state;
    MatchFacade::Lower _folders;
};

} // namespace lumivex
