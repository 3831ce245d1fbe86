#pragma once

#include "progression/chests/chest_catalog.h"
#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace eng {
class Random;
}

namespace lumivex {

class Arsenal;
class ChestRewards;
class MissionLog;
class TimedWings;

struct PcChestDropResult {
    bool IsWeapon = false;
    bool IsWing = false;
    std::string WingId;   ///< a mesh id
    int DurationDays = 0; ///< of a wing: 3, 7, or 0 for ever
    WeaponRef Weapon;
    int DestOccupation = -1; ///< the class that got the weapon
    std::string ItemId;      ///< or the wing token
    std::string BonusKind;   ///< "medicine", "material", "currency" or "wing"
    std::string DisplayName;
    std::string IconPath;
    int Grade = 3;
    int Quantity = 1;
    std::string DetailSummary;
};

struct ChestOutcome : Outcome {
    std::vector<PcChestDropResult> Drops;
};
struct WeaponOutcome : Outcome {
    WeaponRef Weapon; ///< none when none was given
};

/// Sells chests and keys and opens them. A place outside the catalog counts as the nearest.
class ChestMachine {
public:
    ChestMachine(PlayerState& player, PlayerChanges& changes, eng::Random& chance, ChestRewards& rewards,
                 Arsenal& arsenal, TimedWings& wings, MissionLog& missions)
        : _player(player), _changes(changes), _chance(chance), _rewards(rewards), _arsenal(arsenal),
          _wings(wings), _missions(missions) {}

    Outcome TryBuyPcChests(int chestCatalogIdx, int quantity, bool preferStars = false);
    /// With stars where there are enough.
    Outcome TryBuyPcChestKeys(int chestCatalogIdx, int quantity);

    /// Up to ten at once, each with a key.
    ChestOutcome OpenPcChestBatchRich(int chestCatalogIdx, int openCount, int currentOcc);
    /// The same, told by its weapons only.
    Outcome OpenPcChestBatch(int chestCatalogIdx, int openCount, int currentOcc, WeaponList& drops);

    /// For points that opening brings.
    WeaponOutcome TryClaimPcChestMilestone(int milestoneIdx0To4, int currentOcc);
    /// Bronze (0), silver (1) or gold (2), with its own key or a general one.
    WeaponOutcome OpenOfficialTreasureChest(int chestTier, int currentOcc);

private:
    struct Draw;
    void DrawWeapons(const PcChestCatalogEntry& chest, int count, int currentOcc, Draw& draw);
    void DrawWings(const PcChestCatalogEntry& chest, int count, Draw& draw);
    bool DrawFeaturedWeapon(const PcChestCatalogEntry& chest, float roll, int currentOcc, Draw& draw);
    bool DrawBonusItem(const PcChestCatalogEntry& chest, float roll, Draw& draw);

    PlayerState& _player;
    PlayerChanges& _changes;
    eng::Random& _chance;
    ChestRewards& _rewards;
    Arsenal& _arsenal;
    TimedWings& _wings;
    MissionLog& _missions;
};

} // namespace lumivex
