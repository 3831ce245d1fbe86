/*
 * Applies JSON rules to the loaded shop records. Overrides change matching items in place and also
 * store grades, and for rings names, in the shared lookup tables; filters erase items by grade or
 * by key. The rules need a loaded shop, and a later load rebuilds the records, so they must then
 * be applied again. A malformed integer throws, and overrides applied before it remain in effect.
 */
#include "content/catalogs/shop_rules.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "content/pde_mini_json.h"
#include "engine/text.h"

#include <algorithm>
#include <set>
#include <stdexcept>

namespace lumivex {
namespace {

constexpr int kAddedRingType = 2;
constexpr int kAddedRingSubtype = 103;
constexpr int kFirstAddedRingSid = 630001;
constexpr int kAddedRingFallbackGrade = 3;
constexpr int kRingGoldPerGrade = 1000;

bool IsWeapon(const ShopItemRecord& item) { return item.ShopTab == ShopItemKind::Weapon; }
// Chest-only weapons are exempt from both the grade filter and the removal list. Rings have no
// such exemption.
bool IsRemovableWeapon(const ShopItemRecord& item) { return IsWeapon(item) && !item.ChestOnly; }
bool IsRing(const ShopItemRecord& item) { return item.ShopTab == ShopItemKind::Ring; }

ShopItemOverride ReadTrimmed(const JsonValue& entry) {
    ShopItemOverride change = ShopItemOverride::Read(entry);
    change.Name = eng::trim(change.Name);
    return change;
}

void AddRing(LumivexDataManager& content, const std::string& key, const ShopItemOverride& change) {
    std::vector<ShopItemRecord>& items = content.Shop().ShopItems;
    ShopItemRecord ring;
    // The id follows the length of the list, which grows with each added ring: with 200 records
    // the next one gets 630201.
    ring.Sid = kFirstAddedRingSid + static_cast<int>(items.size());
    ring.Type = kAddedRingType;
    ring.Subtype = kAddedRingSubtype;
    ring.ShopTab = ShopItemKind::Ring;
    ring.NameKey = ring.Resource = key;
    ring.DisplayName =
        change.Name.empty() ? TryResolveCanonicalRingVietnameseName(key).value_or(key) : change.Name;
    ring.Grade = change.Grade ? *change.Grade
                              : content.Grades().ResolveItemAuthenticGrade(key, kAddedRingFallbackGrade);
    // A price from the rule is used even if it is 0. Otherwise grade 4 costs 4000, and grade 1
    // counts as 2 and costs 2000.
    ring.GoldPrice = change.Price.value_or(NormalizeShopGrade(ring.Grade) * kRingGoldPerGrade);
    items.push_back(std::move(ring));
}

void KeepOnlyGrades(std::vector<ShopItemRecord>& items, const JsonValue& grades,
                    bool (*removable)(const ShopItemRecord&)) {
    // Anything but a list leaves the items alone, while an empty list allows no grade and erases
    // every removable item.
    if (!grades.IsList()) return;
    std::set<int> allowed;
    for (const JsonValue& grade : grades.Items()) {
        if (!grade.Absent()) allowed.insert(NormalizeShopGrade(RequireInteger(grade)));
    }
    // Nothing is erased until all grades have been read, so a bad value throws with the items
    // untouched. Both sides are normalized, so an item of grade 1 stays if 1 or 2 is listed.
    std::erase_if(items, [&](const ShopItemRecord& item) {
        return removable(item) && !allowed.contains(NormalizeShopGrade(item.Grade));
    });
}

void RemoveByKey(std::vector<ShopItemRecord>& items, const JsonValue& idsOrPaths,
                 bool (*removable)(const ShopItemRecord&), std::string (*keyOf)(std::string_view)) {
    eng::OrderedSet keys;
    for (const JsonValue& id : idsOrPaths.Items()) {
        // The same function reduces the listed ids and the items' resources, so different forms of
        // one id can match. Ids that yield no key are ignored.
        const std::string key = keyOf(id.TextForm().value_or(""));
        if (!key.empty()) keys.add(key);
    }
    if (keys.empty()) return;
    std::erase_if(items, [&](const ShopItemRecord& item) {
        return removable(item) && keys.contains(keyOf(item.Resource));
    });
}

} // namespace

// Shop rules know the grades 2 to 5: 1 becomes 2 and 9 becomes 5.
int NormalizeShopGrade(int grade) { return std::clamp(grade, 2, 5); }

int RequireInteger(const JsonValue& value) {
    // Numbers written as text, such as "12", are accepted here.
    const std::optional<int> number = value.IsText() ? eng::parseInt(value.Text()) : value.Integer();
    if (!number) throw std::runtime_error("a value is not an integer");
    return *number;
}

// An absent grade or price stays unset and later means no change, which keeps it distinct from a
// price of 0. Negative prices become 0.
ShopItemOverride ShopItemOverride::Read(const JsonValue& entry) {
    ShopItemOverride change;
    if (!entry["grade"].Absent()) change.Grade = NormalizeShopGrade(RequireInteger(entry["grade"]));
    change.Name = entry["name"].TextForm().value_or("");
    if (!entry["price"].Absent()) change.Price = std::max(RequireInteger(entry["price"]), 0);
    return change;
}

void ShopItemOverride::ApplyTo(ShopItemRecord& item) const {
    // An empty name also means no change, so a rule cannot blank a name.
    if (!Name.empty()) item.DisplayName = Name;
    if (Grade) item.Grade = *Grade;
    if (Price) item.GoldPrice = *Price;
}

void ApplyWeaponShopOverrides(LumivexDataManager& content, const JsonValue& overrides) {
    for (const JsonValue::Member& entry : overrides.Members()) {
        const std::string key = eng::lower(ExtractWeaponFolderToken(entry.Key));
        if (!entry.Value.IsObject() || key.empty()) continue;
        const ShopItemOverride change = ReadTrimmed(entry.Value);
        // Stored even if no record matches, so the grade table knows the weapon whether or not the
        // shop lists it.
        if (change.Grade) content.Grades().AuthenticItemGrades[key] = *change.Grade;
        for (ShopItemRecord& item : content.Shop().ShopItems) {
            if (IsWeapon(item) && eng::equalCaseless(item.FolderToken(), key)) change.ApplyTo(item);
        }
    }
}

void ApplyRingShopOverrides(LumivexDataManager& content, const JsonValue& overrides) {
    for (const JsonValue::Member& entry : overrides.Members()) {
        const std::string key = NormalizeCanonicalRingKey(entry.Key);
        if (!entry.Value.IsObject() || key.empty()) continue;
        const ShopItemOverride change = ReadTrimmed(entry.Value);
        if (change.Grade) {
            content.Grades().AuthenticItemGrades[key] = *change.Grade;
            // The grade is stored under both forms of the key, for example "ring05_indie" and
            // "ring05", so a lookup with either finds it.
            content.Grades().AuthenticItemGrades[eng::replaceAll(key, "_indie", "")] = *change.Grade;
        }
        if (!change.Name.empty()) content.Texts().RingDisplayOverrides[key] = change.Name;

        bool matched = false;
        for (ShopItemRecord& item : content.Shop().ShopItems) {
            if (!IsRing(item) || !eng::equalCaseless(NormalizeCanonicalRingKey(item.Resource), key)) continue;
            change.ApplyTo(item);
            matched = true;
        }
        // Adding waits until the loop has ended, because push_back may reallocate the vector being
        // iterated.
        if (!matched) AddRing(content, key, change);
    }
}

void KeepOnlyWeaponGrades(std::vector<ShopItemRecord>& items, const JsonValue& grades) {
    KeepOnlyGrades(items, grades, IsRemovableWeapon);
}

void KeepOnlyRingGrades(std::vector<ShopItemRecord>& items, const JsonValue& grades) {
    KeepOnlyGrades(items, grades, IsRing);
}

void RemoveShopWeapons(std::vector<ShopItemRecord>& items, const JsonValue& idsOrPaths) {
    // Reducing to the folder token means one listed id removes every removable record of that
    // weapon folder.
    RemoveByKey(items, idsOrPaths, IsRemovableWeapon, ExtractWeaponFolderToken);
}

void RemoveShopRings(std::vector<ShopItemRecord>& items, const JsonValue& idsOrPaths) {
    RemoveByKey(items, idsOrPaths, IsRing, NormalizeCanonicalRingKey);
}

} // namespace lumivex
