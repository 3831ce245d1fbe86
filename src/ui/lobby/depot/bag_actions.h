#pragma once

#include <string>

/// What the bag's controls do to an entry. Most of them rebuild the panel.
namespace lumivex {

struct LobbyServices;
struct OwnedWeaponInstance;
struct V539BagSlotItem;

/// Puts on, takes off, opens or performs, by the entry's kind.
void RunPrimaryBagAction(const LobbyServices& game, const V539BagSlotItem& entry);
/// Deletes a card or takes a weapon apart, without asking. Anything else, and none, only shows a hint.
void DeleteBagEntry(const LobbyServices& game, const V539BagSlotItem* entry);

/// The class that may use a weapon, as the refusals name it.
std::string RequiredClassOf(const OwnedWeaponInstance& weapon);
void ShowWrongClassToast(const OwnedWeaponInstance& weapon);
/// A weapon that sits in another slot changes places. False when the class can't use it.
bool EquipWeapon(const LobbyServices& game, int slot, const OwnedWeaponInstance& weapon);
void PerformGesture(const LobbyServices& game, const V539BagSlotItem& entry);

} // namespace lumivex
