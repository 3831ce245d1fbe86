#pragma once

/// What other folders call of the depot. Without an interface nothing happens.
namespace lumivex {

struct OwnedWeaponInstance;
struct ShopItemRecord;

/// For a weapon or, without one, for a shop item. A weapon that the player doesn't own gets no actions.
void OpenWeaponDetailTooltipModal(const OwnedWeaponInstance* owned, const ShopItemRecord* shopItem);

} // namespace lumivex
