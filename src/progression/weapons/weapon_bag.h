#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace lumivex {

class Arsenal;
class LumivexDataManager;

/// The bag screen's rules. A full bag never rejects items: pages only control how much is shown.
class WeaponBag {
public:
    WeaponBag(PlayerState& player, PlayerChanges& changes, Arsenal& arsenal)
        : _player(player), _changes(changes), _arsenal(arsenal) {}

    /// 3 to 10, with 24 slots each; stored per device.
    int BagUnlockedPages() const;
    void SetBagUnlockedPages(int pages);
    Outcome TryExpandBagPages();

    /// A weapon whose durability was never set counts as new: it is set to full for free, and the request is
    /// refused.
    Outcome TryRepairWeapon(OwnedWeaponInstance* weapon);
    /// The weapons of all classes.
    Outcome TryRepairAllWeapons();
    /// Makes every rented weapon permanent, charging the price or all remaining gold, whichever is less.
    Outcome TryRenewAllBagItems();

    /// Sorts equipped weapons by slot, then the rest best first. Without a content store, uses the records'
    /// own grades.
    void AutoSortWeaponBag(Occupation occ, LumivexDataManager* content);
    Outcome TryDeleteOrDecomposeBagWeapon(const OwnedWeaponInstance* weapon);

private:
    PlayerState& _player;
    PlayerChanges& _changes;
    Arsenal& _arsenal;
};

} // namespace lumivex
