#pragma once

namespace lumivex {
struct WeaponSlotDef;
}

namespace lumivex::hud {

struct Frame;

/// Such a weapon shows no ammunition count.
bool HasInfiniteAmmo(const WeaponSlotDef& weapon);

/// The active weapon's magazine, as several widgets show it.
struct WeaponReadout {
    explicit WeaponReadout(const Frame& frame);

    bool InfiniteAmmo;
    int Ammo;
    float AmmoRatio;
    bool Reloading;
    float ReloadProgress;

    /// What the round gauges show: the reload while there is one, else the ammunition.
    float Gauge() const { return Reloading ? ReloadProgress : AmmoRatio; }
};

} // namespace lumivex::hud
