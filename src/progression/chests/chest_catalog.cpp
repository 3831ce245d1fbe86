/*
 * Keeps the chest catalog that the rest of the game reads: the built-in chests with the live ones
 * laid over them. Readers take a shared pointer to the current catalog and must keep it for as
 * long as they use a chest from it. Applying live rules starts again from the built-in list,
 * settles art, gaps and index of the live chests, and then publishes the result as one new
 * catalog. After that the player's chest arrays are resized, because they follow the catalog's
 * order.
 */
#include "progression/chests/chest_catalog.h"

#include "engine/text.h"
#include "progression/game_systems.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr std::string_view kWithdrawnCode = "ichigo_moi";

// Hands out the pointer itself by reference, so that applying live rules can swap it. Holders of
// the former pointer keep their catalog alive.
std::shared_ptr<const ChestCatalog>& Current() {
    static auto catalog = std::make_shared<const ChestCatalog>(BuildOfficialChestCatalog());
    return catalog;
}

// The predicate keeps a view, so the text behind the code must outlive it.
auto HasCode(std::string_view code) {
    return [code](const PcChestCatalogEntry& chest) { return eng::equalCaseless(chest.Code, code); };
}

/// The style of a live chest is the code of the built-in one that it looks like.
void TakeArtOfBuiltIn(PcChestCatalogEntry& chest, const ChestCatalog& builtIn) {
    const std::string_view style = chest.DrawerStyle.empty() ? chest.Code : chest.DrawerStyle;
    const auto named = std::ranges::find_if(builtIn, HasCode(style));
    // An unknown style gets the art of the first built-in chest, so that list must not be empty.
    const PcChestCatalogEntry& model = named == builtIn.end() ? builtIn.front() : *named;
    chest.DrawerStyle = model.DrawerStyle;
    chest.DrawerIconPath = model.DrawerIconPath;
    chest.ClosedSpritePath = model.ClosedSpritePath;
    chest.OpenSpritePath = model.OpenSpritePath;
    chest.KeyIconPath = model.KeyIconPath;
}

// A price below 1 counts as not supplied: a live gold price of 0 over 15000 becomes 15000. An
// empty bonus list is kept if the live rules gave it explicitly.
void FillGaps(PcChestCatalogEntry& live, const PcChestCatalogEntry& old) {
    if (live.ChestGoldPrice < 1) live.ChestGoldPrice = old.ChestGoldPrice;
    if (live.ChestStarPrice < 1) live.ChestStarPrice = old.ChestStarPrice;
    if (live.FeaturedWeapons.empty()) live.FeaturedWeapons = old.FeaturedWeapons;
    if (live.FeaturedWings.empty()) live.FeaturedWings = old.FeaturedWings;
    if (!live.HasExplicitBonusItems && live.BonusItems.empty()) live.BonusItems = old.BonusItems;
}

} // namespace

std::shared_ptr<const ChestCatalog> OfficialChestCatalog() { return Current(); }

const PcChestCatalogEntry& ChestAt(const ChestCatalog& catalog, int index) {
    // The catalog must hold at least one chest, or the upper bound falls below the lower.
    return catalog[std::clamp(index, 0, static_cast<int>(catalog.size()) - 1)];
}

bool ApplySpecialChestArt(PcChestCatalogEntry& chest) {
    const std::string style = eng::lower(chest.DrawerStyle.empty() ? chest.Code : chest.DrawerStyle);
    // The style is already in lower case, so the wanted names must be too.
    const auto is = [&](std::string_view wanted, std::string_view code) {
        return style == wanted || eng::equalCaseless(chest.Code, code);
    };
    const auto draw = [&](const char* name, const std::string& closed, const std::string& open,
                          const std::string& key) {
        const std::string lobby = "ui/skinf/lobby/";
        chest.DrawerStyle = name;
        chest.DrawerIconPath = chest.ClosedSpritePath = lobby + closed;
        chest.OpenSpritePath = lobby + open;
        chest.KeyIconPath = lobby + key;
    };
    if (is("christmas_chest", "giang_sinh")) {
        draw("christmas_chest", "christmas_chest.tga", "christmas_chest.tga", "christmas_key.tga");
    } else if (is("hac_vu_tru_chest", "hac_vu_tru")) {
        draw("hac_vu_tru_chest", "hac_vu_tru_chest.tga", "hac_vu_tru_chest_open.tga", "hac_vu_tru_key.tga");
    } else if (is("wing_chest", "ruong_canh") || chest.IsWingChest) {
        // Also flags a chest that was recognised just by its style or code.
        chest.IsWingChest = true;
        draw("wing_chest", "wing_chest.tga", "wing_chest_open.tga", "wing_key.tga");
    } else {
        return false;
    }
    return true;
}

void ApplyLiveChestCatalogFromHotfix(std::vector<PcChestCatalogEntry> liveList) {
    const ChestCatalog builtIn = BuildOfficialChestCatalog();
    ChestCatalog merged = builtIn;
    for (PcChestCatalogEntry& live : liveList) {
        if (live.Code.empty() || eng::equalCaseless(live.Code, kWithdrawnCode)) continue;
        if (!ApplySpecialChestArt(live)) TakeArtOfBuiltIn(live, builtIn);
        const auto known = std::ranges::find_if(merged, HasCode(live.Code));
        // For a new chest this is the current size, which is the place that push_back gives it.
        live.Index = static_cast<int>(known - merged.begin());
        if (known == merged.end()) {
            merged.push_back(std::move(live));
        } else {
            // Must come before the move, which overwrites the entry that the gaps are filled from.
            FillGaps(live, *known);
            *known = std::move(live);
        }
    }
    Current() = std::make_shared<const ChestCatalog>(std::move(merged));
    if (LumivexGameSystems* const systems = LumivexGameSystems::Instance()) systems->EnsureChestArraysSized();
}

int FindPcChestCatalogIndexByCode(std::string_view chestCode) {
    if (chestCode.empty()) return -1;
    const std::shared_ptr<const ChestCatalog> catalog = OfficialChestCatalog();
    const auto chest = std::ranges::find_if(*catalog, HasCode(chestCode));
    return chest == catalog->end() ? -1 : static_cast<int>(chest - catalog->begin());
}

int GetActivePcChestCount() {
    const std::shared_ptr<const ChestCatalog> catalog = OfficialChestCatalog();
    return std::max(1, static_cast<int>(std::ranges::count(*catalog, true, &PcChestCatalogEntry::Active)));
}

} // namespace lumivex
