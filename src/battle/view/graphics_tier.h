#pragma once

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
    const BattleState& _state;
    CameraStack& _cameras;
};

} // namespace lumivex
