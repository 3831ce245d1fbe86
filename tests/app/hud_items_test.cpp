/*
 * Checks that a tap on its HUD button uses each quick item and that each item has an icon. The
 * first test equips the items in turn and compares stock, cooldown, health and shield with the
 * item's own definition. The second watches the log for the message about a missing icon.
 */
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "engine/log.h"
#include "models/item_icons.h"
#include "progression/items/quick_item_catalog.h"
#include "progression/items/quick_items.h"
#include "tests/app/hud_fixture.h"

#include <string>

namespace lumivex {
namespace {

using HudItems = HudTest;

TEST_F(HudItems, ATapOnItsButtonUsesEachItem) {
    enterLobby();
    startMatch({});
    QuickItems& stock = player().BattleItems();
    int slot = 0;
    for (const BattleQuickItemDef& item : AllBattleQuickItems) {
        SCOPED_TRACE(item.Id);
        // Moves on a slot per item, so that the last tap's cooldown is not on the next button.
        slot = (slot + 1) % kBattleItemSlots;
        stock.EquipBattleQuickItem(slot, item.Id);
        const int count = stock.GetBattleMedicineCount(item.Id);
        HeroVitals& vitals = *state().Vitals;
        state().Status->ActiveMedicineHeals.clear();
        vitals.PlayerHp = 1000;
        vitals.PlayerShield = 0;
        vitals.PlayerSpawnProtection = 9; // against his own bombs

        tap("HudItem_" + std::to_string(slot));
        EXPECT_EQ(stock.GetBattleMedicineCount(item.Id), count - 1);
        EXPECT_NEAR(state().Status->BattleItemCooldowns[slot], item.CooldownSec, 0.2f);
        // An item that ticks heals nothing at once but leaves one running heal; otherwise a
        // HealAmount of 300 would give 1300.
        EXPECT_EQ(vitals.PlayerHp, 1000 + (item.TickSeconds > 0 ? 0 : item.HealAmount));
        EXPECT_EQ(vitals.PlayerShield, item.ShieldAmount);
        EXPECT_EQ(state().Status->ActiveMedicineHeals.size(), item.TickSeconds > 0 ? 1u : 0u);
    }
}

TEST_F(HudItems, EachHasAnIcon) {
    const eng::LogCapture log;
    for (const BattleQuickItemDef& item : AllBattleQuickItems) ResolveIconSprite(item);
    EXPECT_FALSE(log.contains("There is no icon")) << log.text();
}

} // namespace
} // namespace lumivex
