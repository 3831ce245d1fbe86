/*
 * Checks the things a player carries: three battle items with their supplies, rings, and wings
 * that run out. Most tests feed in ids in other spellings, unknown ids or broken lists, then look
 * at the cleaned-up result and often at what is left of it after restart(). Time stands still
 * unless a test moves `now`, which the wing tests do by hand. State carries over from one step to
 * the next, so the order of steps counts.
 */
#include "progression/items/quick_items.h"
#include "progression/items/ring_box.h"
#include "progression/items/timed_wings.h"
#include "tests/progression/player_fixture.h"

namespace lumivex {
namespace {

// In milliseconds, the unit of `now` and of the stored wing expiries.
constexpr std::int64_t kDay = 86'400'000;
using Three = std::array<std::string, 3>;

class Items : public PlayerTest {};

TEST_F(Items, ThreeAreTakenIntoBattle) {
    player->BattleItems().EquipBattleQuickItem(0, "LEECHDOM_cardiac");
    EXPECT_EQ(player->EquippedBattleItems,
              (Three{"leechdom_cardiac", "leechdom_first_aid_kit", "bandage_02"}));
    // Slot 9 ends up as the last one, 2, and the empty id clears it.
    player->BattleItems().EquipBattleQuickItem(9, "");
    EXPECT_EQ(player->EquippedBattleItems[2], "");
    // An unknown id is ignored and reports no change, so the count stays at the two calls before
    // it.
    player->BattleItems().EquipBattleQuickItem(1, "no such thing");
    EXPECT_EQ(changes, 2);
    restart();
    EXPECT_EQ(player->EquippedBattleItems, (Three{"leechdom_cardiac", "leechdom_first_aid_kit", ""}));

    // The rows run in order on the same player. In the third, one item in two spellings is taken
    // once and the free slots are filled up; the blank text of the fourth changes nothing, so the
    // same result is expected again.
    const std::pair<const char*, Three> texts[] = {
        {",medkit_nano", {"", "leechdom_first_aid_kit", "bandage_02"}},
        {"none,none,none", {"bandage_02", "leechdom_first_aid_kit", "leechdom_cardiac"}},
        {"food_ham,FOOD_HAM", {"food_ham", "bandage_02", "leechdom_first_aid_kit"}},
        {" ", {"food_ham", "bandage_02", "leechdom_first_aid_kit"}},
    };
    for (const auto& [text, expected] : texts) {
        player->BattleItems().ApplyBattleItemsCsv(text);
        EXPECT_EQ(player->EquippedBattleItems, expected) << text;
    }
    store->eraseAll();
    // Only the older key exists now, so the restart has to carry its text over: the item is
    // exchanged, the empty slots stay empty, and the result is stored under the newer key.
    store->setText("LX_BattleQuickItems_v521", "shock_bomb,,");
    restart();
    EXPECT_EQ(player->EquippedBattleItems, (Three{"food_lobster", "", ""}));
    EXPECT_EQ(store->getText("LX_BattleQuickItems_v522"), "food_lobster,,");
}

TEST_F(Items, AreBoughtAndUsedUp) {
    QuickItems& items = player->BattleItems();
    // A negative count becomes 0. One that is missing or not a number does not: food_ham still
    // reads 15 and bandage_02 reads 30.
    items.ImportBattleMedicineCountsCsv("bengdai:-4, gold:5,food_ham:many,instrument_life:1,:3,bandage_02:");
    EXPECT_EQ(items.GetBattleMedicineCount("bengdai"), 0);
    EXPECT_EQ(items.GetBattleMedicineCount("food_ham"), 15);
    EXPECT_EQ(items.GetBattleMedicineCount("bandage_02"), 30);
    EXPECT_TRUE(items.TryConsumeBattleMedicine("instrument_life"));
    EXPECT_FALSE(items.TryConsumeBattleMedicine("instrument_life"));

    // From 0 to 9995, so the pack of 10 would make 10,005 and is held at 9999. The 600 gold pays
    // for one pack, which leaves the second refused.
    items.AddBattleMedicineCount("bengdai", 9995, false);
    player->LocalGold = 600;
    EXPECT_DONE(items.TryBuyBattleMedicinePack("bengdai"), "Đã mua Băng Y Tế +10 (Đang có: x9999)!");
    EXPECT_REFUSED(items.TryBuyBattleMedicinePack("bengdai"), "Không đủ 600 Vàng để mua Băng Y Tế x10!");
    EXPECT_REFUSED(items.TryBuyBattleMedicinePack("gold"), "Dược phẩm không hợp lệ!");
    restart();
    EXPECT_EQ(player->BattleItems().GetBattleMedicineCount("bengdai"), 9999);
    // A supply that was used up must stay at 0 and not be filled again on loading.
    EXPECT_EQ(player->BattleItems().GetBattleMedicineCount("instrument_life"), 0);

    EXPECT_EQ(FindBattleQuickItemDef("bengdai")->TotalHealAmount(), 210);
    EXPECT_EQ(FindBattleQuickItemDef("food_cookies")->TotalHealAmount(), 1140);
    EXPECT_EQ(FindBattleQuickItemDef("leechdom_first_aid_kit")->TotalHealAmount(), 220);
}

TEST_F(Items, RingsAreKeptUnderOneName) {
    // The ring is already owned under its mesh name. Granting it again must replace that entry,
    // not add a second.
    player->OwnedRings.add("mesh_ring07_l_lod0");
    EXPECT_EQ(player->Rings().GrantRingToInventory("ring07", true), "ring07_indie");
    EXPECT_EQ(player->OwnedRings.values(), std::vector<std::string>{"ring07_indie"});
    EXPECT_EQ(player->EquippedRingSlot1, "ring07_indie");
    player->Rings().GrantRingToInventory("ring05_indie", true);
    EXPECT_EQ(player->EquippedRingSlot2, "ring05_indie");
    // The slot argument counts from 0, so 1 means EquippedRingSlot2. The ring is worn in the other
    // slot already, and the two change places instead of one being worn twice.
    EXPECT_TRUE(player->Rings().EquipRingToSlot(1, "ring07"));
    EXPECT_EQ(player->EquippedRingSlot1, "ring05_indie");
    EXPECT_EQ(player->EquippedRingSlot2, "ring07_indie");
    EXPECT_FALSE(player->Rings().EquipRingToSlot(0, "ring09"));
    restart();
    EXPECT_EQ(player->EquippedRingSlot2, "ring07_indie");
    // Slot -3 is taken as the first, and the empty name clears it. EquippedRingRes() then falls
    // back to the second ring.
    EXPECT_TRUE(player->Rings().EquipRingToSlot(-3, ""));
    EXPECT_EQ(player->Rings().EquippedRingRes(), "ring07_indie");
}

TEST_F(Items, AWingExpiresWhileTheGameIsClosed) {
    const WingGrant grant = player->Wings().GrantWingWithDuration("wing13", 3);
    player->EquippedWingId = grant.MeshId;
    player->NotifyChanged();
    // Exported while the wing still has three days, so the import below brings back one that has
    // since run out.
    const std::string cloud = player->Profiles().ExportCloudEnvelopeJson();
    now += 4 * kDay;
    const auto expectNone = [&] {
        for (const Occupation occ : {Occupation::Assassin, Occupation::Guardian}) {
            player->Profiles().SwitchActiveCharacterSlot(occ);
            EXPECT_FALSE(player->Wings().HasOwnedWingByToken("wing13"));
            EXPECT_EQ(player->EquippedWingId, "");
        }
    };
    restart();
    expectNone();
    player->Profiles().ImportCloudEnvelopeJson(cloud);
    expectNone();
}

TEST_F(Items, WingsExpireInEveryClass) {
    TimedWings& wings = player->Wings();
    const std::int64_t first = now;
    const WingGrant grant = wings.GrantWingWithDuration("wing13", 7);
    EXPECT_EQ(grant.DurationLabelVi, "7 Ngày");
    player->EquippedWingId = grant.MeshId;
    now += 2 * kDay;
    wings.GrantWingWithDuration("Wing13", 3);
    // The second grant adds to the time left: 7 + 3 days from the first grant. Counting from the
    // moment of the second would give only day 5.
    EXPECT_EQ(player->WingExpiriesUnixMs.get("wing13"), first + 10 * kDay);
    player->NotifyChanged();
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Assassin);
    EXPECT_TRUE(player->Wings().HasOwnedWingByToken("wing13"));

    // Hours are rounded down beside days, 1.5 to 1h, and left out when there are none. Half an
    // hour alone is rounded up to 1.
    const std::pair<std::int64_t, const char*> labels[] = {{kDay + kDay / 16, "Còn 1 ngày 1h"},
                                                           {2 * kDay, "Còn 2 ngày"},
                                                           {kDay / 48, "Còn 1 giờ"},
                                                           {0, "Hết hạn"}};
    for (const auto& [left, label] : labels) {
        now = first + 10 * kDay - left;
        EXPECT_EQ(wings.GetWingRemainingLabelVi("wing13"), label);
    }
    // The last row set `now` to the very moment of expiry, which already counts as expired.
    EXPECT_FALSE(wings.HasOwnedWingByToken("wing13"));
    player->Profiles().SwitchActiveCharacterSlot(Occupation::Guardian);
    // The wing ran out while another class was active and must be taken off here as well.
    EXPECT_EQ(player->EquippedWingId, "");
    EXPECT_TRUE(player->OwnedWings.empty());

    // 0 days means for good, and a later grant of 5 days must not turn that into a limit.
    wings.GrantWingWithDuration("wing17", 0);
    EXPECT_EQ(wings.GrantWingWithDuration("wing17", 5).DurationLabelVi, "Vĩnh Viễn (Đã sở hữu)");
    player->WingExpiriesUnixMs.erase("wing17");
    EXPECT_EQ(wings.GrantWingWithDuration("wing17", 5).DurationLabelVi, "Vĩnh Viễn (Đã sở hữu)")
        << "in saves from before wings could expire";
    now += 4000 * kDay;
    player->NotifyChanged();
    restart();
    EXPECT_TRUE(player->Wings().HasOwnedWingByToken("wing17"));
    // A negative expiry is read as no expiry.
    player->Wings().ImportWingExpiriesList({{"wing02", -5}, {"", 4}});
    EXPECT_EQ(player->Wings().GetWingRemainingLabelVi("wing02"), "Vĩnh Viễn");

    // Another one runs out while this one is given.
    player->WingExpiriesUnixMs = {{"wing01", now}, {"wing02", 0}, {"wing03", now + 50 * kDay}};
    player->Wings().GrantWingWithDuration("wing02", 3);
    EXPECT_EQ(player->WingExpiriesUnixMs.get("wing02"), now + 3 * kDay);
}

} // namespace
} // namespace lumivex
