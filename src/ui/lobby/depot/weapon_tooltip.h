#pragma once

namespace lumivex {

class MobileUIManager;
struct OwnedWeaponInstance;
struct ShopItemRecord;

/// Opens the dialog with the stats of a weapon or, without one, of a shop record. Neither has to outlive
/// the call. Only a record that the player owns can be equipped and enhanced; any other, such as the preview
/// of an auction listing, is only shown.
void OpenWeaponTooltip(MobileUIManager& ui, const OwnedWeaponInstance* weapon,
                       const ShopItemRecord* shopItem);

} // namespace lumivex
