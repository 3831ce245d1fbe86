#pragma once

#include "progression/chests/chest_draws.h"
#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace lumivex {

class MissionLog;

struct ChestOutcome : Outcome {
    std::vector<PcChestDropResult> Drops;
};
struct WeaponOutcome : Outcome {
    WeaponRef Weapon; ///< null if no weapon was granted
};

/// Sells chests and keys and opens them. An out-of-range catalog index is clamped.
class ChestMachine {
public:
    ChestMachine(PlayerState& player, PlayerChanges& changes, eng::Random& chance, ChestRewards& rewards,
                 Arsenal& arsenal, TimedWings& wings, MissionLog& missions)
        : _player(player), _changes(changes), _random(chance), _rewards(rewards), _arsenal(arsenal),
          _missions(missions), _draws(chance, rewards, arsenal, wings) {}

    Outcome TryBuyPcChests(int chestCatalogIdx, int quantity, bool preferStars = false);
    /// Keys cost stars if the player has enough of them, and gold otherwise.
    bool PaysKeysInStars(const PcChestCatalogEntry& chest, int quantity) const;
    Outcome TryBuyPcChestKeys(int chestCatalogIdx, int quantity);

    /// General keys fit the first three chests of the catalog.
    int UsableKeys(int chestCatalogIdx) const;
    /// Up to ten at once, each with a key; its own ones first.
    ChestOutcome OpenPcChestBatchRich(int chestCatalogIdx, int openCount, Occupation currentOcc);
    /// Like the above, but reports only the weapons.
    Outcome OpenPcChestBatch(int chestCatalogIdx, int openCount, Occupation currentOcc, WeaponList& drops);

    /// Claims a reward for the points earned by opening chests.
    WeaponOutcome TryClaimPcChestMilestone(int milestoneIdx0To4, Occupation currentOcc);
    /// Bronze (0), silver (1) or gold (2), with its own key or a general one.
    WeaponOutcome OpenOfficialTreasureChest(int chestTier, Occupation currentOcc);

private:
    WeaponRef Give(const ShopItemRecord& item, int grade, Occupation currentOcc,
                   Occupation* destOcc = nullptr);

    PlayerState& _player;
    PlayerChanges& _changes;
    eng::Random& _random;
    ChestRewards& _rewards;
    Arsenal& _arsenal;
    MissionLog& _missions;
    ChestDraws _draws;
};

} // namespace lumivex
