#pragma once

namespace lumivex {

class LumivexBattleController;
struct BattleState;
struct MobileTouchInputState;
enum class WeaponScopeOverlayMode;

namespace hud {

/// What the widget groups need to know during one update.
struct Frame {
    Frame(LumivexBattleController& battle, float dt);

    LumivexBattleController& Battle;
    const BattleState& State;
    float Dt; ///< unscaled seconds
    WeaponScopeOverlayMode Sight;
    bool Scoped;   ///< looking through an optical scope
    bool OnTarget; ///< alive, with an enemy under the crosshair
    bool InPark;
};

/// The battle's input record; null while there is no battle controller.
MobileTouchInputState* TouchInput();

} // namespace hud
} // namespace lumivex
