#pragma once

#include <optional>
#include <string>
#include <vector>

/// Changes to the shop catalog that the cloud service and the hotfix rules both make. A value of another type
/// than the rule expects is ignored; a number that cannot be read as an integer throws std::runtime_error,
/// and earlier changes are kept.
namespace lumivex {

class JsonValue;
class LumivexDataManager;
struct ShopItemRecord;

/// 2 to 5.
int NormalizeShopGrade(int grade);
int RequireInteger(const JsonValue& value);

/// The keys "grade", "name" and "price" of one entry.
struct ShopItemOverride {
    std::optional<int> Grade; ///< normalized
    std::string Name;         ///< not trimmed; empty when not given
    std::optional<int> Price; ///< 0 or more

    static ShopItemOverride Read(const JsonValue& entry);
    void ApplyTo(ShopItemRecord& item) const;
};

/// From an object of overrides by weapon id or path. Changes the weapon tab and the grade table; adds
/// nothing.
void ApplyWeaponShopOverrides(LumivexDataManager& content, const JsonValue& overrides);
/// From an object of overrides by ring id or path. A ring that the shop lacks is added.
void ApplyRingShopOverrides(LumivexDataManager& content, const JsonValue& overrides);

// An empty list of grades keeps nothing. Chest-only weapons are never removed; chest-only rings are.
void KeepOnlyWeaponGrades(std::vector<ShopItemRecord>& items, const JsonValue& grades);
void KeepOnlyRingGrades(std::vector<ShopItemRecord>& items, const JsonValue& grades);
void RemoveShopWeapons(std::vector<ShopItemRecord>& items, const JsonValue& idsOrPaths);
void RemoveShopRings(std::vector<ShopItemRecord>& items, const JsonValue& idsOrPaths);

} // namespace lumivex
