/*
 * Wipes the live names and dual-wield flags, then takes each weapon rule through mechanics, grade,
 * name, shop records and the weapons that the player owns, and finally thins out the shop.
 * Overrides come before the filters of their kind, so grades set by the rules are in place when a
 * filter looks at them. The shop's list is one vector changed in place; nothing here puts a
 * removed record back, which is left to a rebuild of the catalog.
 */
#include "updates/hotfix/hotfix_sections.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/shop_rules.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/weapon_mechanics.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_refit.h"
#include "updates/hotfix/hotfix_engine.h"
#include "updates/json_fields.h"

#include <memory>
#include <utility>

namespace lumivex {
namespace {

/// A class's record is shared with its weapons, so a rule that names a class changes them all.
WeaponMechSpec& FindOrAddSpec(WeaponMechanics& mechanics, const std::string& token, const std::string& key) {
    // The search goes from the narrowest record to the widest: the weapon by its token, the weapon
    // by the key as given, the class, and at last a new record with default values.
    std::shared_ptr<WeaponMechSpec> spec = mechanics.WeaponItemMechanics.get(token);
    if (!spec) spec = mechanics.WeaponItemMechanics.get(key);
    if (!spec) spec = mechanics.WeaponClassMechanics.get(key);
    if (!spec) spec = std::make_shared<WeaponMechSpec>();
    spec->ClassName = ResolveCanonicalWeaponClass(token, 0);
    // Stored under the token whatever the source, so the next rule for this weapon finds it at the
    // first step. The map's share of the ownership also keeps the returned reference valid.
    mechanics.WeaponItemMechanics.set(token, spec);
    return *spec;
}

void ApplyMechanics(const JsonValue& entry, WeaponMechSpec& spec) {
    // The short key wins by being present, even with a null: {"dmg": null, "damage": 40} leaves
    // the damage as it was.
    AssignIfGiven(spec.Damage, ReadNumber(entry[HasKey(entry, "dmg") ? "dmg" : "damage"]));
    AssignIfGiven(spec.FireRate, ReadNumber(entry["rate"]));
    AssignIfGiven(spec.Magazine, ReadInteger(entry["mag"]));
    AssignIfGiven(spec.ReloadSeconds, ReadNumber(entry["reload"]));
    AssignIfGiven(spec.CritChance, ReadNumber(entry["crit"]));
    AssignIfGiven(spec.SplashRadius, ReadNumber(entry["splash"]));
    AssignIfGiven(spec.Range, ReadNumber(entry["range"]));
    AssignIfGiven(spec.SpreadDeg, ReadNumber(entry["spread"]));
}

// Empty while there are no game systems, so rules can be applied before a game is set up.
WeaponList OwnedWeapons() {
    LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    return systems ? systems->Weapons().GetAllOwnedWeaponsAcrossAllClasses() : WeaponList();
}

void ApplyToOwnedWeapons(const ShopItemOverride& change, const std::string& token) {
    for (const WeaponRef& weapon : OwnedWeapons()) {
        if (weapon->Resource.empty()) continue;
        if (!eng::equalCaseless(ExtractWeaponFolderToken(weapon->Resource), token)) continue;
        FollowLiveName(*weapon);
        // The name is followed on every match, but the grade only when this rule gives one.
        if (change.Grade) FollowCatalogGrade(*weapon, *change.Grade);
    }
}

void ApplyWeapon(const JsonValue::Member& entry, LumivexDataManager& content) {
    const std::string key = eng::lower(eng::trim(entry.Key));
    std::string token = eng::lower(ExtractWeaponFolderToken(key));
    // A key from which no folder token can be taken still serves as its own token, so the rule is
    // not lost.
    if (token.empty()) token = key;

    ApplyMechanics(entry.Value, FindOrAddSpec(content.Weapons(), token, key));
    if (const auto dualWield = entry.Value["dual_wield"].Flag())
        HotfixDualWieldOverrides.set(token, *dualWield);

    const ShopItemOverride change = ShopItemOverride::Read(entry.Value);
    if (change.Grade) content.Grades().AuthenticItemGrades.set(token, *change.Grade);
    // A rule about mechanics alone is done here, as shop records and owned weapons have nothing to
    // take from it. A price alone is enough to go on.
    if (change.Name.empty() && !change.Grade && !change.Price) return;
    // The name has to be in the overrides before ApplyToOwnedWeapons has the owned weapons follow
    // the live names.
    if (!change.Name.empty()) content.Texts().WeaponDisplayOverrides.set(token, change.Name);
    for (ShopItemRecord& item : content.Shop().ShopItems) {
        // No stop at the first match: several shop records may share one token.
        if (!item.Resource.empty() && eng::equalCaseless(item.FolderToken(), token)) change.ApplyTo(item);
    }
    ApplyToOwnedWeapons(change, token);
}

/// The manual list takes the place of the plain one only beside a grade filter.
std::vector<JsonValue> RemovalList(const JsonValue& rules, std::string_view gradesKey,
                                   std::string_view manualKey, std::string_view plainKey) {
    // An empty manual list still counts as a list. With a grade filter present and the manual list
    // [], nothing is removed by name, whatever the plain list holds.
    const bool manual = HasKey(rules, gradesKey) && rules[manualKey].IsList();
    std::vector<JsonValue> names = rules[manual ? manualKey : plainKey].Items();
    std::erase_if(names, [](const JsonValue& name) { return !name.TextForm(); });
    return names;
}

/// Unlike the cloud service's list, this one also matches a ring as written and without "_indie".
void RemoveRings(std::vector<ShopItemRecord>& items, const std::vector<JsonValue>& names) {
    eng::OrderedSet keys;
    for (const JsonValue& name : names) {
        const std::string text = ReadTrimmedText(name);
        for (const std::string& key : {text, NormalizeCanonicalRingKey(text)}) {
            // An empty key would match a ring record that has no resource.
            if (!key.empty()) keys.add(key);
        }
    }
    if (keys.empty()) return;
    // Names are compared in three forms. A ring "ring_a_indie" goes when the list says "ring_a",
    // because the last form drops the suffix.
    std::erase_if(items, [&](const ShopItemRecord& item) {
        return item.ShopTab == ShopItemKind::Ring &&
               (keys.contains(item.Resource) || keys.contains(NormalizeCanonicalRingKey(item.Resource)) ||
                keys.contains(eng::replaceAll(item.Resource, "_indie", "")));
    });
}

} // namespace

void ApplyWeaponAndShopRules(const JsonValue& rules, LumivexDataManager& content, HotfixInfo& info) {
    // These tables hold nothing but live overrides, so emptying them takes back whatever the new
    // rules no longer mention.
    HotfixDualWieldOverrides.clear();
    content.Texts().RingDisplayOverrides.clear();
    content.Texts().WeaponDisplayOverrides.clear();
    // Run once on the emptied tables, so a weapon whose override was dropped gives up its live
    // name. Those that still have one get it again in the loop below.
    for (const WeaponRef& weapon : OwnedWeapons()) FollowLiveName(*weapon);
    info.LastPatchedWeaponCount = 0;
    for (const JsonValue::Member& entry : rules["weapon_overrides"].Members()) {
        if (!entry.Value.IsObject()) continue;
        ApplyWeapon(entry, content);
        ++info.LastPatchedWeaponCount;
    }

    // The reference is to the vector itself and stays good while the calls below add or erase
    // records.
    std::vector<ShopItemRecord>& items = content.Shop().ShopItems;
    KeepOnlyWeaponGrades(items, rules["shop_allowed_grades"]);
    RemoveShopWeapons(items, JsonValue(RemovalList(rules, "shop_allowed_grades",
                                                   "shop_manual_removed_weapons", "shop_removed_weapons")));
    // Placed between the weapon filters and the ring filters, so rings are changed before they are
    // judged.
    ApplyRingShopOverrides(content, rules["ring_overrides"]);
    KeepOnlyRingGrades(items, rules["shop_allowed_ring_grades"]);
    RemoveRings(items, RemovalList(rules, "shop_allowed_ring_grades", "shop_manual_removed_rings",
                                   "shop_removed_rings"));
}

} // namespace lumivex
