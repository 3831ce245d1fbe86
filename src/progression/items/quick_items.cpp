/*
 * Manages the three equipped battle items and the stock of each catalog item, both held in
 * PlayerState and saved as comma-separated text in the preferences. Edits look the item up in the
 * catalog, change the state, save both texts and then raise the change event, which
 * AddBattleMedicineCount can leave out. Loading seeds the starter stock, lays the saved counts
 * over it and restores the slots last.
 */
#include "progression/items/quick_items.h"

#include "engine/store.h"
#include "progression/wallet.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr std::string_view BattleItemsPrefsKey = "LX_BattleQuickItems_v522";
constexpr std::string_view LegacyBattleItemsPrefsKeyV521 = "LX_BattleQuickItems_v521";
constexpr std::string_view BattleMedicineCountsPrefsKey = "LX_BattleMedicineCounts_v522";

constexpr int kMaxUnits = 9999;
constexpr std::array<std::string_view, 3> kDefaults{"bandage_02", "leechdom_first_aid_kit",
                                                    "leechdom_cardiac"};

// Takes 64 bits so that callers can add before clamping without overflow: 9990 + 20 becomes 9999.
int ClampUnits(std::int64_t units) { return static_cast<int>(std::clamp<std::int64_t>(units, 0, kMaxUnits)); }

} // namespace

const BattleQuickItemDef* QuickItems::GetEquippedBattleQuickItem(int slot) const {
    return FindBattleQuickItemDef(_player.EquippedBattleItems[std::clamp(slot, 0, 2)]);
}

void QuickItems::EquipBattleQuickItem(int slot, std::string_view itemId) {
    std::string& target = _player.EquippedBattleItems[std::clamp(slot, 0, 2)];
    if (eng::blank(itemId)) {
        target.clear();
    } else {
        const BattleQuickItemDef* const item = FindBattleQuickItemDef(itemId);
        // An unknown id leaves before anything is changed or saved.
        if (!item) return;
        for (std::string& other : _player.EquippedBattleItems) {
            // Keeps an item in one slot only by trading places: with A, B, C, equipping C in slot
            // 0 gives C, B, A. If the target was empty, the item simply moves.
            if (&other != &target && eng::equalCaseless(other, item->Id)) other = target;
        }
        target = item->Id;
    }
    PersistBattleQuickItemsToPrefs();
    _changes.NotifyChanged();
}

void QuickItems::EnsureStarterBattleMedicinesSeeded(bool forceReset) {
    if (forceReset) _player._battleMedicineCounts.clear();
    if (_player._battleMedicineCounts.size() >= AllBattleQuickItems.size()) return;
    // Gives at least 5 units of each item, even if the catalog asks for fewer. Seeding neither
    // saves nor raises the event.
    for (const BattleQuickItemDef& item : AllBattleQuickItems)
        _player._battleMedicineCounts.add(item.Id, std::max(5, item.StarterQuantity));
}

int& QuickItems::Count(const BattleQuickItemDef& item) {
    // Seeding first means that the lookup below finds a starter amount instead of creating an
    // entry for an untouched stock.
    EnsureStarterBattleMedicinesSeeded(false);
    return _player._battleMedicineCounts[item.Id];
}

int QuickItems::GetBattleMedicineCount(std::string_view itemId) {
    const BattleQuickItemDef* const item = FindBattleQuickItemDef(itemId);
    return item ? std::max(0, Count(*item)) : 0;
}

void QuickItems::AddBattleMedicineCount(std::string_view itemId, int units, bool notify) {
    const BattleQuickItemDef* const item = FindBattleQuickItemDef(itemId);
    if (!item || units <= 0) return;
    int& count = Count(*item);
    count = ClampUnits(std::int64_t{count} + units);
    PersistBattleQuickItemsToPrefs();
    if (notify) _changes.NotifyChanged();
}

Outcome QuickItems::TryBuyBattleMedicinePack(std::string_view itemId) {
    const BattleQuickItemDef* const item = FindBattleQuickItemDef(itemId);
    if (!item) return Refused("Dược phẩm không hợp lệ!");
    const int price = std::max(100, item->ShopPackGoldPrice);
    const int units = std::max(1, item->ShopPackQuantity);
    if (!TrySpend(_player.LocalGold, price))
        return Refused(eng::format("Không đủ {0:N0} Vàng để mua {1} x{2}!", price, item->Name, units));
    int& count = Count(*item);
    count = ClampUnits(std::int64_t{count} + units);
    PersistBattleQuickItemsToPrefs();
    // Copied before the event, so the message reports this purchase even if a listener changes the
    // stock.
    const int now = count;
    _changes.NotifyChanged();
    return Done(eng::format("Đã mua {0} +{1} (Đang có: x{2})!", item->Name, units, now));
}

ConsumeOutcome QuickItems::TryConsumeBattleMedicine(std::string_view itemId) {
    const BattleQuickItemDef* const item = FindBattleQuickItemDef(itemId);
    if (!item) return {};
    int& count = Count(*item);
    if (count < 1) return {};
    const int remaining = --count;
    PersistBattleQuickItemsToPrefs();
    _changes.NotifyChanged();
    return {true, remaining};
}

void QuickItems::PersistBattleQuickItemsToPrefs() const {
    eng::Preferences& store = eng::preferences();
    store.setText(BattleItemsPrefsKey, ExportBattleItemsCsv());
    store.setText(BattleMedicineCountsPrefsKey, ExportBattleMedicineCountsCsv());
    store.flush();
}

void QuickItems::LoadBattleQuickItemsFromPrefs() {
    EnsureStarterBattleMedicinesSeeded(false);
    const eng::Preferences& store = eng::preferences();
    // Must run before the slots are restored: the migration below saves both texts and would
    // otherwise overwrite the stored counts with starter amounts.
    ImportBattleMedicineCountsCsv(store.getText(BattleMedicineCountsPrefsKey));
    if (store.has(BattleItemsPrefsKey)) {
        ApplyBattleItemsCsv(store.getText(BattleItemsPrefsKey));
    } else if (store.has(LegacyBattleItemsPrefsKeyV521)) {
        ApplyBattleItemsCsv(store.getText(LegacyBattleItemsPrefsKeyV521));
        // Writes the slots under the current key, so the next load no longer reads the older one.
        PersistBattleQuickItemsToPrefs();
    }
}

std::string QuickItems::ExportBattleMedicineCountsCsv() const {
    std::string text;
    for (const BattleQuickItemDef& item : AllBattleQuickItems) {
        if (!text.empty()) text += ',';
        const int* const count = _player._battleMedicineCounts.find(item.Id);
        // An item without an entry is written with the amount that seeding would give it, since
        // this const method cannot seed.
        text.append(item.Id).append(":").append(
            std::to_string(count ? std::max(0, *count) : std::max(5, item.StarterQuantity)));
    }
    return text;
}

void QuickItems::ImportBattleMedicineCountsCsv(std::string_view text) {
    EnsureStarterBattleMedicinesSeeded(false);
    for (const std::string& raw : eng::split(text, ',')) {
        const std::string entry = eng::trim(raw);
        const std::size_t colon = entry.find(':');
        // Skips entries without an id or a number, such as ":5" or "bandage_02:". Items that the
        // text leaves out keep their present count.
        if (colon == std::string::npos || colon == 0 || colon + 1 == entry.size()) continue;
        const BattleQuickItemDef* const item = FindBattleQuickItemDef(entry.substr(0, colon));
        const std::optional<int> count = eng::parseInt(entry.substr(colon + 1));
        if (item && count) Count(*item) = ClampUnits(*count);
    }
}

std::string QuickItems::ExportBattleItemsCsv() const {
    // An empty slot becomes an empty field, as in "a,,c", so the later items keep their positions
    // and ApplyBattleItemsCsv can tell a cleared slot from a missing one.
    return eng::join({_player.EquippedBattleItems.begin(), _player.EquippedBattleItems.end()}, ",");
}

void QuickItems::ApplyBattleItemsCsv(std::string_view text) {
    if (eng::blank(text)) return;
    const std::vector<std::string> entries = eng::split(text, ',');
    eng::OrderedSet used;
    for (std::size_t slot = 0; slot < _player.EquippedBattleItems.size(); ++slot) {
        std::string& target = _player.EquippedBattleItems[slot];
        if (slot < entries.size() && eng::blank(entries[slot])) {
            target.clear();
            continue;
        }
        target = slot < entries.size() ? NormalizeOrMigrateBattleItemId(entries[slot]) : "";
        // Unknown, repeated and missing entries get the first default not yet used by an earlier
        // slot. For "bandage_02,,bandage_02", slot 0 keeps its item, slot 1 stays empty and slot 2
        // becomes leechdom_first_aid_kit.
        if (target.empty() || used.contains(target)) {
            const auto free = std::ranges::find_if(kDefaults, [&](auto id) { return !used.contains(id); });
            target = free == kDefaults.end() ? "" : *free;
        }
        if (!target.empty()) used.add(target);
    }
}

} // namespace lumivex
