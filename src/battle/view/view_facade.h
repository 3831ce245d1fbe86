#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class EffectsFacade;

/// Cameras, lights and atmosphere, and how the player looks and aims.
class ViewFacade {
public:
    /// The folders before this one.
    struct Lower {
        EffectsFacade& Effects;
    };

    ViewFacade(BattleState& state, const Lower& lower);
    ~ViewFacade();

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
