#pragma once

#include "engine/object.h"

#include <vector>

namespace eng {
class Renderer;
}

namespace lumivex {

struct BattleState;
class CameraStack;

/// Scales shadows, the fill light and skinning to the effective quality tier.
class GraphicsTier {
public:
    GraphicsTier(const BattleState& state, CameraStack& cameras) : _state(state), _cameras(cameras) {}

    /// At the start of a match, and whenever the settings or the adaptive drop change.
    void ApplyEffectiveBattleGraphicsTier();

private:
    struct Unshadowed {
        eng::Ref<eng::Renderer> Renderer;
        bool Casts, Receives;
    };
    void RemoveSceneryShadows(eng::Object& root);
    void RestoreSceneryShadows();

    std::vector<Unshadowed> _unshadowed; ///< while the tier is too low for shadows
    const BattleState& _state;
    CameraStack& _cameras;
};

} // namespace lumivex
