/*
 * Keeps the table of texts by id and works out display names for weapons and shop items, and mesh
 * ids for wings. Loading fills VietnameseTexts from two dictionaries and the live rules in turn;
 * Translate reads the table, and weapon titles are built on Translate. The lookup by resource
 * leaves that table aside: it goes through the override maps, the shop's records, the built-in
 * names and the shop's loaded names. Shop may be null, in which case the shop's steps drop out.
 */
#include "content/catalogs/game_texts.h"

#include "content/archive_store.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/name_parts.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/configuration.h"
#include "content/pde_mini_json.h"

namespace lumivex {

// Starts by emptying the table, so texts set earlier through ApplyLiveTexts are lost on a reload
// unless one of the files holds them too. A dictionary that can't be read is skipped.
void GameTexts::LoadGameTexts() {
    VietnameseTexts.clear();
    if (const auto text = TryReadConfigText("game_text_id_to_text.json"))
        ParseSimpleJsonDictionaryText(*text, VietnameseTexts, false);
    if (const auto text = TryReadConfigText("game_text_vi_vn.json"))
        ParseSimpleJsonDictionaryText(*text, VietnameseTexts, true);
    // The other rules are applied at the end of the load, when maps, cards and items have taken their names.
    const JsonValue rules = PdeMiniJson::Deserialize(TryReadConfigText("hotfix_rules.json").value_or(""));
    ApplyLiveTexts(rules["text_overrides"]);
}

void GameTexts::ApplyLiveTexts(const JsonValue& overrides) {
    for (const JsonValue::Member& entry : overrides.Members()) {
        // Values without a text form and entries with an empty id are skipped. A blank text passes
        // this check and replaces the loaded one, after which Translate uses its fallback.
        const std::optional<std::string> text = entry.Value.TextForm();
        if (text && !entry.Key.empty()) VietnameseTexts.set(entry.Key, *text);
    }
}

std::string GameTexts::Translate(std::string_view key, std::optional<std::string_view> fallback) const {
    if (key.empty()) return std::string(fallback.value_or(""));
    const std::string* text = VietnameseTexts.find(key);
    if (text && !eng::blank(*text) && !ContainsCjk(*text)) {
        const std::string trimmed = eng::trim(*text);
        // Neither letter case nor surrounding spaces hide an id: " ui_title" counts as one. A text
        // that passes is returned untrimmed.
        bool isId = false;
        for (const std::string_view start : {"id_", "UI_", "tips_", "button_", "msgbox_"})
            isId = isId || eng::startsWithCaseless(trimmed, start);
        if (!isId) return *text;
    }
    return std::string(fallback.value_or(key));
}

std::string GameTexts::FriendlyWeaponTitleVi(std::string_view folder, int subType) const {
    const std::string key = "id_datalist_" + std::string(folder);
    // Without a fallback, Translate hands back the key itself for a missing text, so a name equal
    // to the key means that there is no title. One is then composed: "rifle_m4a1" gives the label
    // of the sub-type and "M4A1".
    std::string name = Translate(key);
    if (!name.empty() && name != key && !ContainsCjk(name)) return name;
    const std::size_t underscore = folder.find('_');
    // A folder whose first underscore is its last character is kept whole, since nothing would be
    // left of it.
    if (underscore != std::string_view::npos && underscore + 1 < folder.size())
        folder.remove_prefix(underscore + 1);
    return std::string(GetWeaponSubTypeLabel(subType)) + " " + eng::upper(folder);
}

std::string GameTexts::ResolveVerifiedWingMeshId(std::string_view wingTokenOrPath) const {
    if (eng::blank(wingTokenOrPath)) return {};
    const std::string token = ExtractWingToken(wingTokenOrPath);
    if (token.empty()) return eng::trim(wingTokenOrPath);
    // Ids are compared by token, so folder and spelling may differ; the catalog's own id is
    // returned.
    for (const ModelCatalogItem& wing : _models.WingModels) {
        if (ExtractWingToken(wing.Id) == token) return wing.Id;
    }
    const std::string start = "mesh/character/thirdperson/avatar/indie/wing/mesh_" + token;
    // For "wing07" this tries "mesh_wing07_indie_lod0", then "mesh_wing07_lod0", each as a cached
    // and as a plain mesh. If none is found, the first form is returned unchecked, so a result
    // doesn't prove that the mesh exists.
    for (const std::string_view end : {"_indie_lod0", "_lod0"}) {
        const std::string id = start + std::string(end);
        if (_archives.HasPdeEntry(id + ".mesh.cache") || _archives.HasPdeEntry(id + ".mesh")) return id;
    }
    return start + "_indie_lod0";
}

std::string GameTexts::ResolveShopItemDisplayByResource(std::string_view resOrPath,
                                                        std::string_view fallback) const {
    if (resOrPath.empty()) return std::string(fallback);
    std::string raw = eng::lower(eng::trim(resOrPath));
    std::replace(raw.begin(), raw.end(), '\\', '/');
    static const std::vector<ShopItemRecord> kNoRecords;
    const std::vector<ShopItemRecord>& records = Shop ? Shop->ShopItems : kNoRecords;

    // Any resource containing "ring" enters here, even if the letters are part of another word.
    // One that matches no ring name falls through to the steps below.
    if (const std::string key = Contains(raw, "ring") ? NormalizeCanonicalRingKey(raw) : ""; !key.empty()) {
        const std::string* override = RingDisplayOverrides.find(key);
        if (override && !eng::blank(*override)) return *override;
        for (const ShopItemRecord& record : records) {
            if (record.ShopTab == ShopItemKind::Ring && !record.DisplayName.empty() &&
                NormalizeCanonicalRingKey(record.Resource) == key)
                return record.DisplayName;
        }
        if (auto name = TryResolveCanonicalRingVietnameseName(key)) return *name;
        if (const std::string* name = Shop ? Shop->LoadedNames.find(key) : nullptr) return *name;
    }
    if (Contains(raw, "wing")) {
        if (auto name = TryResolveCanonicalWingVietnameseName(raw)) return *name;
    }
    std::string weapon = ExtractWeaponFolderToken(raw);
    if (weapon.empty()) weapon = std::string(WithoutExtension(FileName(raw)));
    for (const ShopItemRecord& record : records) {
        const bool named = record.Type == 2 || record.ShopTab == ShopItemKind::Badge;
        if (named && !record.DisplayName.empty() && record.IsFor(weapon, weapon)) return record.DisplayName;
    }
    // Weapon overrides are asked after the shop's records, so one shows only if no record supplied
    // a name. For rings the overrides come first.
    if (const std::string* name = WeaponDisplayOverrides.find(weapon)) return *name;
    if (auto name = TryResolveSpecialWeaponVietnameseName(weapon)) return *name;
    const std::string* const name = Shop ? Shop->LoadedNames.find(weapon) : nullptr;
    return name ? *name : std::string(fallback);
}

} // namespace lumivex
