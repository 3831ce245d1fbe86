#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace lumivex {

class Arsenal;
class LumivexDataManager;

/// The bag screen's rules. A full bag refuses nothing: pages only say how much is shown.
class WeaponBag {
public:
    WeaponBag(PlayerState& player, PlayerChanges& changes, Arsenal& arsenal)
        : _player(player), _changes(changes), _arsenal(arsenal) {}

    /// 3 to 10, with 24 places each; kept per device.
    int BagUnlockedPages() const;
    void SetBagUnlockedPages(int pages);
    Outcome TryExpandBagPages();

    /// A weapon whose wear was never set counts as new: it is set so for nothing, and the request refused.
    Outcome TryRepairWeapon(OwnedWeaponInstance* weapon);
    /// The weapons of all classes.
    Outcome TryRepairAllWeapons();
    /// Makes every rented weapon permanent, for as much of the price as there is gold.
    Outcome TryRenewAllBagItems();

    /// Equipped weapons by slot, then the best first. Without a content store by the records' own grades.
    void AutoSortWeaponBag(int occ, LumivexDataManager* content);
    Outcome TryDeleteOrDecomposeBagWeapon(const OwnedWeaponInstance* weapon);

private:
    PlayerState& _player;
    PlayerChanges& _changes;
    Arsenal& _arsenal;
};

} // namespace lumivex
