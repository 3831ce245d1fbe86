#pragma once

#include "content/weapon_class.h"

namespace lumivex {

struct BattleState;
class Scope;

/// Recoil may push the view further than look input can.
inline constexpr float kMinRecoilPitch = -68, kMaxRecoilPitch = 72;

/// The kick of the camera and the bloom of the spread after a shot. The player's frame lets both recover.
class Recoil {
public:
    Recoil(BattleState& state, const Scope& scope) : _state(state), _scope(scope) {}

    /// Also kicks the hero's arms.
    void ApplyPostShotRecoilAndImpulse(WeaponClass weaponClass);
    void ApplyAuthentic4ClassWeaponRecoilAndBloom(WeaponClass weaponClass, bool ads, bool optical);

    /// How far the HUD's crosshair is open, 0 to 1.
    float CrosshairSpreadNormalized() const;

private:
    BattleState& _state;
    const Scope& _scope;
};

} // namespace lumivex
