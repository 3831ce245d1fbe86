#pragma once

#include <memory>

namespace lumivex {

struct BattleState;

/// What the battle shows without changing it: props, effects, trails and tracers.
class EffectsFacade {
public:
    explicit EffectsFacade(BattleState& state);
    ~EffectsFacade();

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
