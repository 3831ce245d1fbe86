#pragma once

#include "engine/ref.h"

#include <vector>

namespace eng {
class Renderer;
}

namespace lumivex {

struct BattleState;
struct WeaponSlotDef;

enum class WeaponScopeOverlayMode {
    None = 0,
    SniperOptical = 1,
    CrossbowOptical = 2,
    GrenadeArcSight = 3,
    HeavyBraceSight = 4,
    ShieldGuard = 5,
    ReflexSight = 6,
};

/// False for knives, shields and grenades, which are not pointed at a target.
bool IsAimedWeapon(const WeaponSlotDef& weapon);

/// What aiming looks like with the active weapon, and the hero's visibility while the camera is in a scope.
class Scope {
public:
    explicit Scope(BattleState& state) : _state(state) {}

    /// `None` outside battle, in wing flight and while the aim toggle is off.
    WeaponScopeOverlayMode ScopeOverlayMode() const;
    bool IsUsingSniperScope() const { return ScopeOverlayMode() == WeaponScopeOverlayMode::SniperOptical; }
    bool IsUsingOpticalScope() const;
    bool IsAimingDownSightsOrScoped() const;

    /// Hides or shows the hero and the pet. Showing restores only what hiding took away.
    void SetPlayerScopeHidden(bool hide);
    /// Ends the sniper's hold, the aim toggle and the high zoom, and shows the hero again.
    void CancelAim();

private:
    BattleState& _state;
    std::vector<eng::Ref<eng::Renderer>> _hiddenRenderers;
};

} // namespace lumivex
