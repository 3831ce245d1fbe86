/*
 * Keeps the cooldowns of quick items by item id and answers questions about them by slot. Starting
 * a cooldown writes the remaining and the full time into two maps, then copies both into the
 * per-slot arrays. Queries look in the maps first and fall back on the arrays or the item's own
 * definition, so an item keeps its cooldown when it changes slots.
 */
#include "battle/actors/item_cooldowns.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_status.h"
#include "progression/game_systems.h"
#include "progression/items/quick_items.h"

#include <algorithm>
#include <optional>

namespace lumivex {

namespace {

constexpr float kEmptyItemSlotCooldown = 10;

// Null when the game systems don't exist or nothing is equipped there; the callers treat both
// alike.
const BattleQuickItemDef* EquippedItem(int slot) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    return systems ? systems->BattleItems().GetEquippedBattleQuickItem(slot) : nullptr;
}

/// The map's own search copies its key, and these run several times a frame over at most a few entries.
std::optional<float> Lookup(const eng::OrderedMap<float>& cooldowns, const BattleQuickItemDef* item) {
    if (!item) return std::nullopt;
    for (const auto& [id, seconds] : cooldowns) {
        if (eng::equalCaseless(id, item->Id)) return seconds;
    }
    return std::nullopt;
}

int ClampItemSlot(int slot) { return std::clamp(slot, 0, kBattleItemSlots - 1); }

} // namespace

bool ItemCooldowns::IsBattleQuickItemOnCooldown(int itemSlot) const {
    return GetBattleQuickItemCooldownRemaining(itemSlot) > 0.01f;
}

float ItemCooldowns::GetBattleQuickItemCooldownRemaining(int itemSlot) const {
    const HeroStatus& status = *_state.Status;
    const int slot = ClampItemSlot(itemSlot);
    const std::optional<float> left = Lookup(status.MedicineCooldownByRes, EquippedItem(slot));
    // The slot's own value counts only if its item has no entry in the map.
    return std::max(left.value_or(status.BattleItemCooldowns[slot]), 0.0f);
}

float ItemCooldowns::GetBattleQuickItemCooldownNormalized(int itemSlot) const {
    const HeroStatus& status = *_state.Status;
    const int slot = ClampItemSlot(itemSlot);
    const BattleQuickItemDef* item = EquippedItem(slot);
    const float full = item ? Lookup(status.MedicineMaxCooldownByRes, item).value_or(item->CooldownSec)
                            : status.BattleItemMaxCooldowns[slot];
    // With 3 s left of 12 this gives 0.25. The lower limit of 0.2 keeps a full time of zero from
    // dividing by zero.
    return eng::clamp01(GetBattleQuickItemCooldownRemaining(slot) / std::max(full, 0.2f));
}

void ItemCooldowns::StartItemCooldown(std::string_view itemId, float seconds) {
    _state.Status->MedicineCooldownByRes.set(itemId, seconds);
    // Both maps get the same time, so the normalized value starts at 1 for times of at least 0.2
    // s.
    _state.Status->MedicineMaxCooldownByRes.set(itemId, seconds);
    SyncBattleItemSlotCooldownsFromMap();
}

// Call it after equipped items change too, since the arrays otherwise still describe the previous
// ones.
void ItemCooldowns::SyncBattleItemSlotCooldownsFromMap() {
    HeroStatus& status = *_state.Status;
    for (int slot = 0; slot < kBattleItemSlots; ++slot) {
        const BattleQuickItemDef* item = EquippedItem(slot);
        // An item without an entry is ready, so its slot goes to 0 and loses what the previous
        // item left there.
        status.BattleItemCooldowns[slot] =
            std::max(Lookup(status.MedicineCooldownByRes, item).value_or(0), 0.0f);
        status.BattleItemMaxCooldowns[slot] =
            item ? std::max(Lookup(status.MedicineMaxCooldownByRes, item).value_or(item->CooldownSec), 1.0f)
                 : kEmptyItemSlotCooldown;
    }
}

} // namespace lumivex
