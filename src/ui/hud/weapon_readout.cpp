/*
 * Takes one snapshot of the active weapon's ammunition and reload state from a frame, for widgets
 * to share.
 */
#include "ui/hud/weapon_readout.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/weapon_class.h"
#include "ui/hud/hud_frame.h"

#include <algorithm>

namespace lumivex::hud {

// Knives and shields qualify by class, other weapons by a magazine of 900 or more.
bool HasInfiniteAmmo(const WeaponSlotDef& weapon) {
    return weapon.BaseMagSize > 899 || weapon.WeaponClass == WeaponClass::Knives ||
           weapon.WeaponClass == WeaponClass::Shield;
}

WeaponReadout::WeaponReadout(const Frame& frame) {
    const WeaponSlots& slots = frame.Battle.Weapons().Slots();
    InfiniteAmmo = HasInfiniteAmmo(frame.State.Loadout->ActiveWeapon());
    Ammo = slots.Ammo();
    // At least 1, so that an empty magazine size cannot divide by zero; 12 rounds of 30 give 0.4.
    const auto magazine = static_cast<float>(std::max(slots.MagSize(), 1));
    AmmoRatio = InfiniteAmmo ? 1 : eng::clamp01(static_cast<float>(Ammo) / magazine);
    Reloading = slots.IsReloading();
    ReloadProgress = slots.ReloadProgress();
}

} // namespace lumivex::hud
