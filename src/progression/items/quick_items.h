#pragma once

#include "progression/items/quick_item_catalog.h"
#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace lumivex {

struct ConsumeOutcome {
    bool Success = false;
    int Remaining = 0;
    explicit operator bool() const { return Success; }
};

/// Three equipped battle items and a stock of each, under preference keys of their own.
class QuickItems {
public:
    QuickItems(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    /// Null for an empty slot.
    const BattleQuickItemDef* GetEquippedBattleQuickItem(int slot) const;
    /// An empty id clears the slot. An item already in another slot is swapped.
    void EquipBattleQuickItem(int slot, std::string_view itemId);

    int GetBattleMedicineCount(std::string_view itemId);
    void AddBattleMedicineCount(std::string_view itemId, int units, bool notify);
    Outcome TryBuyBattleMedicinePack(std::string_view itemId);
    ConsumeOutcome TryConsumeBattleMedicine(std::string_view itemId);

    /// Grants the starting stock of every item that has no count yet, or of all items after a reset.
    void EnsureStarterBattleMedicinesSeeded(bool forceReset);
    void LoadBattleQuickItemsFromPrefs();
    void PersistBattleQuickItemsToPrefs() const;

    /// "bengdai:30,bandage_02:30,…"
    std::string ExportBattleMedicineCountsCsv() const;
    void ImportBattleMedicineCountsCsv(std::string_view text);
    std::string ExportBattleItemsCsv() const;
    /// An empty entry leaves its slot empty; "none" takes a default.
    void ApplyBattleItemsCsv(std::string_view text);

private:
    int& Count(const BattleQuickItemDef& item);

    PlayerState& _player;
    PlayerChanges& _changes;
};

} // namespace lumivex
