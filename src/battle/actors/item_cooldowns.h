#pragma once

#include <string_view>

namespace lumivex {

struct BattleState;

/// The cooldowns of the quick items. A cooldown belongs to its item and moves with it between slots, which
/// are clamped to 0 to 2.
class ItemCooldowns {
public:
    explicit ItemCooldowns(BattleState& state) : _state(state) {}

    bool IsBattleQuickItemOnCooldown(int itemSlot) const;
    float GetBattleQuickItemCooldownRemaining(int itemSlot) const;
    /// 1 right after the use, 0 when the item is ready.
    float GetBattleQuickItemCooldownNormalized(int itemSlot) const;
    void StartItemCooldown(std::string_view itemId, float seconds);
    void SyncBattleItemSlotCooldownsFromMap();

private:
    BattleState& _state;
};

} // namespace lumivex
