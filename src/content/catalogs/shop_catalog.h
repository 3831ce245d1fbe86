#pragma once

#include "engine/text.h"

#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

class GameTexts;
class ItemGrades;
class JsonValue;
class ModelCatalog;

enum class ShopItemKind { Prop, Weapon, Wing, Ring, Badge, Chest, Pet };

/// One thing that the shop, the chests and the item screens can show.
struct ShopItemRecord {
    int Sid = 0;
    int Type = 0;    ///< 2 is a weapon
    int Subtype = 0; ///< the weapon's subtype
    int OccupationMask = 0;
    ShopItemKind ShopTab{};
    std::string NameKey;
    std::string DisplayName;
    std::string Resource; ///< the canonical key for rings
    int Grade = 0;        ///< 1 to 5
    int GoldPrice = 0;
    bool ChestOnly = false;

    /// Whether `Resource` is this one, or a weapon of this folder; both in lower case.
    bool IsFor(std::string_view resource, std::string_view weaponFolder) const;
    /// `Resource` in lower case.
    const std::string& LowerResource() const;
    /// The weapon folder token of `Resource`.
    const std::string& FolderToken() const;

private:
    void Remember() const;
    /// Grades and names search all records for a weapon, so its names are cached.
    mutable std::string _named, _lower, _folder;
};

ShopItemKind ClassifyShopTab(int type, int subtype, std::string_view res);

/// Every item on offer: what "shop_config.json" lists, then every playable weapon of the archives that it
/// leaves out.
class ShopCatalog {
public:
    /// Registers itself with the texts and the grades, which read its records.
    ShopCatalog(const ModelCatalog& models, GameTexts& texts, ItemGrades& grades);
    ~ShopCatalog();
    ShopCatalog(const ShopCatalog&) = delete;
    ShopCatalog& operator=(const ShopCatalog&) = delete;

    /// In insertion order. Live rules and the cloud change it.
    std::vector<ShopItemRecord> ShopItems;
    /// What the last load called weapons, rings and badges, by folder or resource, also those that are hidden
    /// or were taken off the shop since: players may own them.
    eng::OrderedMap<std::string> LoadedNames;

    /// Also clears the names that live rules have written into the texts.
    void LoadShopCatalogFromConfig();

private:
    struct Seen;
    void AddConfigured(const JsonValue& value, Seen& seen);
    void AddWeaponsOfArchives(Seen& seen);

    const ModelCatalog& _models;
    GameTexts& _texts;
    ItemGrades& _grades;
};

} // namespace lumivex
