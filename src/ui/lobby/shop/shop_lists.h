#pragma once

#include "content/catalogs/shop_catalog.h"
#include "progression/chests/chest_catalog.h"

#include <vector>

/// What each category of the shop lists, and in which order.
namespace lumivex {

class LumivexDataManager;

/// Points into the catalog or into a list of generated records; valid for one build.
using ShopList = std::vector<ShopItemRecord*>;

// The groups of the special weapons. They share the sub-filter with the weapon subtypes.
inline constexpr int kMeleeGroup = 1001, kBombGroup = 1002, kSpecialGunGroup = 1003;

/// 0 green to 3 orange.
int RarityBucketOf(LumivexDataManager& content, const ShopItemRecord& item);

/// The ordinary or the special weapons that a class can use, by rarity, subtype, price and id.
ShopList ListWeapons(LumivexDataManager& content, Occupation occupation, bool special);
/// Any other group holds every weapon.
bool IsInSpecialGroup(const ShopItemRecord& item, int group);
/// One record for each ring, by rarity, price and id.
ShopList ListRings(LumivexDataManager& content);
/// The catalog's badges; when it has none, the shop offers `MakeBadgeRecords` instead.
ShopList ListBadges(LumivexDataManager& content);
ShopList ListChestsAndProps(LumivexDataManager& content);

std::vector<ShopItemRecord> MakePetRecords(LumivexDataManager& content);
std::vector<ShopItemRecord> MakeBadgeRecords(LumivexDataManager& content);

/// The catalog indices of the active chests, the featured ones first.
std::vector<int> ListChestIndices(const ChestCatalog& catalog);

} // namespace lumivex
