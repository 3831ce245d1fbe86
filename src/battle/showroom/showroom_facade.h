#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class EffectsFacade;
class ViewFacade;

/// The hero on the lobby's stage.
class ShowroomFacade {
public:
    /// The folders before this one.
    struct Lower {
        EffectsFacade& Effects;
        ViewFacade& View;
    };

    ShowroomFacade(BattleState& state, const Lower& lower);
    ~ShowroomFacade();

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
