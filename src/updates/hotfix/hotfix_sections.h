#pragma once

#include "progression/chests/chest_catalog.h"

#include <vector>

/// The larger sections of the hotfix rules. Both throw std::runtime_error for a value that cannot be
/// converted.
namespace lumivex {

class JsonValue;
class LumivexDataManager;
struct HotfixInfo;

/// Weapon and ring overrides, with the shop's filters and removals.
void ApplyWeaponAndShopRules(const JsonValue& rules, LumivexDataManager& content, HotfixInfo& info);

/// The valid chests of a "chest_catalog" list, with defaults and bounds applied.
std::vector<PcChestCatalogEntry> ReadHotfixChestCatalog(const JsonValue& list);

} // namespace lumivex
