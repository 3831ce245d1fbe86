#pragma once

#include "content/occupation.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

struct PcChestFeaturedWeapon {
    std::string Folder; ///< weapon folder token
    std::string Name;
    int Grade = 4;
    int Refit = 0;
    float RatePercent = 5;
};

struct PcChestFeaturedWing {
    std::string WingId;
    std::string Name;
    int Grade = 4;
    float RatePercent = 2.5f;
};

struct PcChestBonusItemEntry {
    std::string ItemId;
    std::string Kind = "material"; ///< "medicine", "material" or "currency"
    std::string Name;
    std::string IconPath;
    int Grade = 3;
    int Quantity = 1;
    float RatePercent = 5;
};

struct PcChestCatalogEntry {
    int Index = 0; ///< its index in the catalog
    std::string Code;
    std::string DisplayName;
    std::string DrawerStyle; ///< picks the art; silver is spelled "sliver"
    bool IsWingChest = false;
    std::string DrawerIconPath, ClosedSpritePath, OpenSpritePath, KeyIconPath;
    int ChestGoldPrice = 15000, ChestStarPrice = 220;
    int KeyStarPrice = 0, KeyGoldPrice = 0;
    int KeyTemPrice = 0; ///< stored, but never charged
    int MinGrade = 0;
    Occupation OccLock = Occupation::Guardian; ///< the class whose weapons it favours
    bool Active = true;
    /// Weights of the grades 2 to 5; if all are negative, no grade is rolled.
    float RateGreen = -1, RateBlue = -1, RatePurple = -1, RateOrange = -1;
    float WingRateDays3 = 55, WingRateDays7 = 33, WingRatePerm = 12;
    bool HasExplicitBonusItems = false; ///< true if live rules supplied the list, even an empty one
    std::vector<PcChestFeaturedWeapon> FeaturedWeapons;
    std::vector<PcChestFeaturedWing> FeaturedWings;
    std::vector<PcChestBonusItemEntry> BonusItems;
};

/// Chests by index. A catalog is immutable and replaced as a whole, so holders always see a consistent
/// snapshot; in the next one a live chest may have another index.
using ChestCatalog = std::vector<PcChestCatalogEntry>;
std::shared_ptr<const ChestCatalog> OfficialChestCatalog();
/// An out-of-range index is clamped.
const PcChestCatalogEntry& ChestAt(const ChestCatalog& catalog, int index);

/// The thirteen built-in chests.
ChestCatalog BuildOfficialChestCatalog();
std::vector<PcChestBonusItemEntry> BuildStandardChestDefaultBonusItems(int minGrade);
std::vector<PcChestBonusItemEntry> BuildChristmasChestBonusItems();
std::vector<PcChestFeaturedWeapon> BuildChristmas62FeaturedWeapons();
std::vector<PcChestFeaturedWeapon> BuildHacVuTru88FeaturedWeapons();
std::vector<PcChestFeaturedWing> BuildAll40FeaturedWings();

/// The Christmas, dark universe and wing chests have their own art, regardless of live rules. They are
/// identified by style or code; returns false for any other chest.
bool ApplySpecialChestArt(PcChestCatalogEntry& chest);

/// Overlays live chests on the built-in ones, replacing those of earlier calls.
void ApplyLiveChestCatalogFromHotfix(std::vector<PcChestCatalogEntry> liveList);

/// -1 for an unknown or empty code.
int FindPcChestCatalogIndexByCode(std::string_view chestCode);
/// At least 1.
int GetActivePcChestCount();

} // namespace lumivex
