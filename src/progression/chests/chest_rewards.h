#pragma once

#include "content/catalogs/shop_catalog.h"
#include "progression/chests/chest_catalog.h"
#include "progression/player_state.h"

#include <memory>

namespace lumivex {

class QuickItems;

/// What an item id of chests and mails stands for.
struct BonusItemMeta {
    std::string Kind;
    std::string DisplayName;
    std::string IconPath;
    int Grade = 2;
    std::string EffectDesc;
};
BonusItemMeta ResolvePcChestBonusItemMeta(std::string_view itemId);

/// A bonus item as shown in drops and previews; fields the chest leaves unset come from the item itself.
struct ShownBonusItem {
    PcChestBonusItemEntry Entry;
    BonusItemMeta Meta;
};
ShownBonusItem DescribeBonusItem(const PcChestBonusItemEntry& item);

struct ShownWing {
    std::string Token;
    std::string DisplayName;
    std::string IconPath;
    int Grade = 3;
};
ShownWing DescribeWing(const PcChestFeaturedWing& wing);

/// Wing chests give wings only.
bool DropsWings(const PcChestCatalogEntry& chest);
/// Returns all wings if the chest lists none.
std::vector<PcChestFeaturedWing> WingsOf(const PcChestCatalogEntry& chest);
/// The shop's first record of a weapon folder; null without a content store.
const ShopItemRecord* FindShopWeapon(std::string_view folder);

/// A shop record, or one created for a chest. Shop records are borrowed and valid only until the shop catalog
/// changes.
using ShopItemRef = std::shared_ptr<const ShopItemRecord>;

/// One row of a chest's preview.
struct PcChestRewardPreviewItem {
    bool IsWeapon = false;
    bool IsWing = false;
    std::string WingId;          ///< a wing token
    ShopItemRecord WeaponRecord; ///< of a weapon
    PcChestBonusItemEntry BonusItem;
    std::string DisplayName;
    std::string IconPath;
    std::string ResourcePath;
    int Grade = 3;
    int Quantity = 1;
    float RatePercent = 0; ///< 0 for ordinary weapons
    std::string EffectSummary;
};

/// What chests can drop: bonus items, and the weapons of the shop that fit a chest. A treasure chest is
/// identified by its tier (0 bronze, 1 silver, 2 gold), any other by its index in the catalog.
class ChestRewards {
public:
    ChestRewards(PlayerState& player, QuickItems& items) : _player(player), _items(items) {}

    /// Returns the item's effect text. Unknown ids give steel. Raises no event.
    std::string GrantPcChestBonusItem(const PcChestBonusItemEntry& item);
    int GetPcChestBonusItemOwnedCount(std::string_view itemId);

    // Weapons that the class can use come first. Empty without a content store.
    std::vector<ShopItemRef> GetOfficialChestPreviewPool(int chestTier, Occupation currentOcc) const;
    std::vector<ShopItemRef> GetPcChestRewardPool(int chestCatalogIdx, Occupation currentOcc) const;
    std::vector<ShopItemRef> GetPcChestRewardPool(const PcChestCatalogEntry& chest,
                                                  Occupation currentOcc) const;
    std::vector<PcChestRewardPreviewItem> GetPcChestFullPreviewItems(int chestCatalogIdx,
                                                                     Occupation currentOcc) const;

private:
    PlayerState& _player;
    QuickItems& _items;
};

} // namespace lumivex
