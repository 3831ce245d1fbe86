#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

class Arsenal;

inline constexpr int kMinBagPages = 3, kMaxBagPages = 10;

/// The bag screen's rules. A full bag never rejects items: pages only control how much is shown.
class WeaponBag {
public:
    WeaponBag(PlayerState& player, PlayerChanges& changes, Arsenal& arsenal)
        : _player(player), _changes(changes), _arsenal(arsenal) {}

    /// 3 to 10, with 24 slots each.
    int BagUnlockedPages() const { return _player.BagPages; }
    Outcome TryExpandBagPages();

    /// A weapon whose durability was never set counts as new: it is set to full for free, and the request is
    /// refused.
    Outcome TryRepairWeapon(std::string_view weaponInstanceId);
    /// The weapons of all classes.
    Outcome TryRepairAllWeapons();
    /// Makes every rented weapon permanent, charging the price or all remaining gold, whichever is less.
    Outcome TryRenewAllBagItems();

    /// Sorts equipped weapons by slot, then the rest best first.
    void AutoSortWeaponBag(Occupation occ);
    Outcome TryDeleteOrDecomposeBagWeapon(std::string_view weaponInstanceId);

private:
    PlayerState& _player;
    PlayerChanges& _changes;
    Arsenal& _arsenal;
};

} // namespace lumivex
