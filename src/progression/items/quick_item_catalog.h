#pragma once

#include <span>
#include <string>
#include <string_view>

namespace lumivex {

/// On screen, the battle item slots follow the weapon slots 1 to 3.
inline constexpr int kFirstBattleItemSlotNumber = 4;

/// A consumable that a hero takes into battle.
struct BattleQuickItemDef {
    int Sid = 0;
    std::string_view Id;
    std::string_view Name;
    std::string_view ShortTag; ///< on the battle's buttons
    std::string_view IconPath;
    int Grade = 2;
    int Marker = 1; ///< 1 bandage, 2 medicine or device, 7 food, 9 tactical grenade
    float CooldownSec = 0;
    int HealAmount = 0;  ///< per tick, or instantly
    int TickSeconds = 0; ///< 0 means instant
    int DurationSeconds = 0;
    int ShieldAmount = 0;
    bool ClearsAllDebuffs = false, ClearsPoison = false, ClearsWound = false;
    bool ResistsPoison = false; ///< for the duration
    std::string_view ThrowsGrenadeModel;
    int ShopPackGoldPrice = 900;
    int ShopPackQuantity = 10;
    int StarterQuantity = 20;
    std::string_view EffectSummaryVi;
    std::string_view Description;

    int TotalHealAmount() const;
};

extern const std::span<const BattleQuickItemDef> AllBattleQuickItems;

/// Returns the canonical catalog id, migrating legacy ids. Empty for unknown ids.
std::string_view NormalizeOrMigrateBattleItemId(std::string_view rawId);
/// Null for an id outside the catalog.
const BattleQuickItemDef* FindBattleQuickItemDef(std::string_view itemId);

} // namespace lumivex
