#pragma once

#include "progression/chests/chest_catalog.h"
#include "progression/weapons/owned_weapon.h"

namespace eng {
class Random;
}

namespace lumivex {

class Arsenal;
class ChestRewards;
class TimedWings;
struct WonWeapon;
struct ShopItemRecord;

struct PcChestDropResult {
    bool IsWeapon = false;
    bool IsWing = false;
    std::string WingId;   ///< a mesh id
    int DurationDays = 0; ///< of a wing: 3, 7, or 0 permanent
    WeaponRef Weapon;
    Occupation DestOccupation = Occupation::None; ///< the class that got the weapon
    std::string ItemId;                           ///< or the wing token
    std::string BonusKind;                        ///< "medicine", "material", "currency" or "wing"
    std::string DisplayName;
    std::string IconPath;
    int Grade = 3;
    int Quantity = 1;
    std::string DetailSummary;
};

/// Rolls the drops of opened chests and grants them to the player. Raises no event.
class ChestDraws {
public:
    ChestDraws(eng::Random& chance, ChestRewards& rewards, Arsenal& arsenal, TimedWings& wings)
        : _random(chance), _rewards(rewards), _arsenal(arsenal), _wings(wings) {}

    /// At most one drop per chest; a chest drops nothing only if the shop has no weapons.
    std::vector<PcChestDropResult> Open(const PcChestCatalogEntry& chest, int count, Occupation currentOcc);

private:
    struct Pool;
    std::vector<PcChestDropResult> OpenWingChest(const PcChestCatalogEntry& chest, int count);
    const PcChestFeaturedWing& PickWing(const std::vector<PcChestFeaturedWing>& wings);
    PcChestDropResult GiveWing(const PcChestFeaturedWing& wing, int days);
    PcChestDropResult GiveFeatured(const PcChestFeaturedWeapon& featured, Occupation currentOcc);
    PcChestDropResult GiveBonus(const PcChestBonusItemEntry& item);
    const ShopItemRecord* PickFrom(const Pool& pool, int grade);
    PcChestDropResult GiveWeapon(const WonWeapon& weapon, std::string summary, Occupation currentOcc);

    eng::Random& _random;
    ChestRewards& _rewards;
    Arsenal& _arsenal;
    TimedWings& _wings;
};

/// The shop's weapon as the player gets it, with a mesh that exists.
WonWeapon WeaponFromShop(const ShopItemRecord& item, int grade);

} // namespace lumivex
