/*
 * Turns the chest list of a hotfix from JSON into catalog entries. `ReadHotfixChestCatalog` picks
 * the entries that have a code, `ReadChest` fills one chest, and the list readers add its wings,
 * weapons and bonus items. Values that are missing or unreadable get a fallback, and numbers are
 * forced into range, so one bad field does not discard the chest.
 */
#include "updates/hotfix/hotfix_sections.h"

#include "content/catalogs/item_names.h"
#include "engine/text.h"
#include "updates/json_fields.h"

#include <algorithm>
#include <utility>

namespace lumivex {
namespace {

struct Bounds {
    int Min, Max;
};

// The fallback is clamped as well. Within {3, 5}, a grade of 9 becomes 5, and a fallback of 2
// would become 3.
int IntegerWithin(const JsonValue& value, int otherwise, Bounds bounds) {
    return std::clamp(ReadInteger(value).value_or(otherwise), bounds.Min, bounds.Max);
}
int Price(const JsonValue& value, int otherwise) {
    return std::max(ReadInteger(value).value_or(otherwise), 0);
}
// Only negative values are cut off. Weights have no upper limit and are not scaled to a sum here.
float Weight(const JsonValue& value, float otherwise) {
    return std::max(ReadNumber(value).value_or(otherwise), 0.0f);
}
// Limits to 0 to 100: 150 becomes 100, and -5 becomes 0.
float Percent(const JsonValue& value, float otherwise) { return std::min(Weight(value, otherwise), 100.0f); }

std::string DisplayNameOf(const JsonValue& chest, const std::string& code) {
    // The first key with a non-empty text wins, in this order. The code is the last resort.
    for (const std::string_view key : {"name", "displayName", "display_name"}) {
        if (std::string name = ReadTrimmedText(chest[key]); !name.empty()) return name;
    }
    return code;
}

std::vector<PcChestFeaturedWing> ReadFeaturedWings(const JsonValue& list) {
    std::vector<PcChestFeaturedWing> wings;
    for (const JsonValue& entry : list.Items()) {
        PcChestFeaturedWing wing{.WingId = ReadTrimmedText(entry["wingId"])};
        // An entry without an id is skipped, and the others are still read.
        if (wing.WingId.empty()) continue;
        // The id serves as the name if the catalog knows none. A name in the entry then takes
        // precedence over both.
        wing.Name = TryResolveCanonicalWingVietnameseName(wing.WingId).value_or(wing.WingId);
        AssignIfGiven(wing.Name, entry["name"].TextForm());
        wing.Grade = IntegerWithin(entry["grade"], wing.Grade, {3, 5});
        wing.RatePercent = Percent(entry["ratePercent"], wing.RatePercent);
        wings.push_back(std::move(wing));
    }
    return wings;
}

std::vector<PcChestFeaturedWeapon> ReadFeaturedWeapons(const JsonValue& list) {
    std::vector<PcChestFeaturedWeapon> weapons;
    for (const JsonValue& entry : list.Items()) {
        PcChestFeaturedWeapon weapon{.Folder = ReadTrimmedText(entry["folder"])};
        if (weapon.Folder.empty()) continue;
        // Unlike for wings, no catalog is asked: a weapon without a name shows its folder.
        weapon.Name = entry["name"].TextForm().value_or(weapon.Folder);
        weapon.Grade = IntegerWithin(entry["grade"], weapon.Grade, {2, 5});
        weapon.Refit = IntegerWithin(entry["refit"], weapon.Refit, {0, 20});
        weapon.RatePercent = Percent(entry["ratePercent"], weapon.RatePercent);
        weapons.push_back(std::move(weapon));
    }
    return weapons;
}

std::vector<PcChestBonusItemEntry> ReadBonusItems(const JsonValue& list) {
    std::vector<PcChestBonusItemEntry> items;
    for (const JsonValue& entry : list.Items()) {
        PcChestBonusItemEntry item{.ItemId = ReadTrimmedText(entry["itemId"])};
        if (item.ItemId.empty()) continue;
        item.Kind = eng::trim(entry["kind"].TextForm().value_or(item.Kind));
        // The name may stay empty here, as no substitute is filled in.
        item.Name = ReadTrimmedText(entry["name"]);
        item.IconPath = entry["iconPath"].TextForm().value_or("");
        item.Grade = IntegerWithin(entry["grade"], item.Grade, {1, 5});
        // A quantity of 0 or less becomes 1.
        item.Quantity = IntegerWithin(entry["qty"], item.Quantity, {1, 999'999});
        item.RatePercent = Percent(entry["ratePercent"], item.RatePercent);
        items.push_back(std::move(item));
    }
    return items;
}

PcChestCatalogEntry ReadChest(const JsonValue& entry, const std::string& code) {
    PcChestCatalogEntry chest;
    chest.Code = code;
    chest.DisplayName = DisplayNameOf(entry, code);
    chest.DrawerStyle = entry["iconStyle"].TextForm().value_or(code);
    // This code makes a wing chest in any letter case, even if the flag says false.
    chest.IsWingChest = entry["isWingChest"].Flag().value_or(false) || eng::equalCaseless(code, "ruong_canh");
    // A missing lock is stored as -1, which keeps it apart from class 0.
    chest.OccLock = Occupation{ReadInteger(entry["occLock"]).value_or(-1)};
    chest.ChestGoldPrice = Price(entry["chestGoldPrice"], chest.ChestGoldPrice);
    chest.ChestStarPrice = Price(entry["chestStarPrice"], chest.ChestStarPrice);
    // The key prices have their fallbacks here, while the chest prices above keep the defaults of
    // the entry type.
    chest.KeyStarPrice = Price(entry["keyStarPrice"], 200);
    chest.KeyGoldPrice = Price(entry["keyGoldPrice"], 10000);
    chest.KeyTemPrice = Price(entry["keyTemPrice"], 0);
    chest.MinGrade = IntegerWithin(entry["minGrade"], 2, {2, 5});
    // A listed chest is active unless the entry says otherwise.
    chest.Active = entry["active"].Flag().value_or(true);

    const JsonValue& durations = entry["wingDurationRates"];
    chest.WingRateDays3 = Weight(durations["days3"], chest.WingRateDays3);
    chest.WingRateDays7 = Weight(durations["days7"], chest.WingRateDays7);
    chest.WingRatePerm = Weight(durations["perm"], chest.WingRatePerm);
    chest.FeaturedWings = ReadFeaturedWings(entry["featuredWings"]);
    // Without a `rates` object the chest keeps its default rates. With one, a colour left out
    // counts as 0: giving only purple and orange sets green and blue to 0.
    if (const JsonValue& rates = entry["rates"]; rates.IsObject()) {
        chest.RateGreen = Weight(rates["green"], 0);
        chest.RateBlue = Weight(rates["blue"], 0);
        chest.RatePurple = Weight(rates["purple"], 0);
        chest.RateOrange = Weight(rates["orange"], 0);
    }
    chest.FeaturedWeapons = ReadFeaturedWeapons(entry["featuredWeapons"]);
    chest.BonusItems = ReadBonusItems(entry["bonusItems"]);
    // Tells an empty list from a missing one: `[]` yields no items but still sets this flag.
    chest.HasExplicitBonusItems = entry["bonusItems"].IsList();
    return chest;
}

} // namespace

std::vector<PcChestCatalogEntry> ReadHotfixChestCatalog(const JsonValue& list) {
    std::vector<PcChestCatalogEntry> chests;
    for (const JsonValue& entry : list.Items()) {
        // Entries without a code are dropped. The order is kept, and two entries with the same
        // code both stay in the result.
        if (const std::string code = ReadTrimmedText(entry["code"]); !code.empty())
            chests.push_back(ReadChest(entry, code));
    }
    return chests;
}

} // namespace lumivex
