/*
 * Tests chests from their catalog through buying and opening to the rewards and the saved counts.
 * The catalog is shared by the whole program and is built from fixed chests plus a live list that
 * a test can replace at any time. A player's chests and keys are counted by catalog index, so
 * replacing the list has to move the counts along with the chest codes. The fixture fills the shop
 * with weapons, because the chests draw their pools from it, and clears the live list when a test
 * ends.
 */
#include "progression/chests/chest_holdings.h"
#include "progression/chests/chest_machine.h"
#include "progression/chests/chest_rewards.h"
#include "progression/growth/mission_entry.h"
#include "tests/progression/old_envelope.h"
#include "tests/progression/player_fixture.h"

#include <algorithm>
#include <map>

namespace lumivex {
namespace {

// Indices into the built-in catalog. It has 13 chests, so those of a live list that are new start
// at 13.
constexpr int kGold = 0, kWood = 3, kGuardian = 6, kChristmas = 10, kWings = 12;

class Chests : public PlayerTest {
protected:
    // Lists twelve weapons, four kinds in three series, with Sids from 1 to 12.
    Chests() : content(addContent()) {
        int sid = 1;
        for (const char* series : {"_02", "_06", "_09"}) {
            for (const char* kind : {"sniperrifle", "smg", "rpg", "sprayer"}) {
                ShopItemRecord item;
                item.Sid = sid++;
                item.ShopTab = ShopItemKind::Weapon;
                item.Resource = std::string(kind) + series;
                item.DisplayName = item.Resource;
                item.Grade = 3;
                // The letters tell the kinds apart: a second letter n means sniperrifle, a first
                // letter r rpg, a second letter m smg, and what remains is sprayer.
                item.Subtype = kind[1] == 'n' ? 2 : kind[0] == 'r' ? 11 : kind[1] == 'm' ? 1 : 15;
                content.Shop().ShopItems.push_back(item);
            }
        }
    }
    // The catalog isn't part of the player and would carry a test's live chests into the next
    // test.
    ~Chests() override { ApplyLiveChestCatalogFromHotfix({}); }

    void Hold(int chest, int chests, int keys) {
        player->OwnedChestCounts[chest] = chests;
        player->OwnedChestKeyCounts[chest] = keys;
    }

    /// Live rules with these chests, beside the built-in ones.
    static void Sell(const std::vector<std::string>& codes) {
        // The entries have nothing but a code, so a code that is already built in adds no chest.
        ChestCatalog live;
        for (const std::string& code : codes) live.push_back({.Code = code});
        ApplyLiveChestCatalogFromHotfix(live);
    }
    // Looked up by code, since the index changes with the live list. For an unknown code the index
    // is -1, and at() throws instead of reading another chest's count.
    std::pair<int, int> Held(std::string_view code) const {
        const int chest = FindPcChestCatalogIndexByCode(code);
        return {player->OwnedChestCounts.at(chest), player->OwnedChestKeyCounts.at(chest)};
    }

    LumivexDataManager& content;
};

TEST_F(Chests, LiveChestsOverrideTheBuiltIn) {
    std::vector<PcChestCatalogEntry> live(4);
    live[0].Code = "JIN";
    live[0].DisplayName = "Vàng Mới";
    // A price of 0 means that none is given, so the built-in 15'000 stays. An empty bonus list
    // would be taken the same way, which is why the flag below has to say that it is meant.
    live[0].ChestGoldPrice = 0;
    live[0].HasExplicitBonusItems = true;
    live[1].Code = "tet";
    live[1].DrawerStyle = "yin";
    live[2].Code = "ichigo_moi";
    live[3].Code = "canh_moi";
    live[3].DrawerStyle = "Wing_Chest";
    ApplyLiveChestCatalogFromHotfix(live);
    const std::shared_ptr<const ChestCatalog> catalog = OfficialChestCatalog();
    // 13 built-in chests plus "tet" and "canh_moi". "JIN" replaces one whatever its case, and
    // "ichigo_moi" gets no place of its own.
    ASSERT_EQ(catalog->size(), 15u);
    EXPECT_EQ(catalog->at(0).DisplayName, "Vàng Mới");
    EXPECT_EQ(catalog->at(0).ChestGoldPrice, 15'000);
    EXPECT_TRUE(catalog->at(0).BonusItems.empty());
    EXPECT_EQ(catalog->at(0).KeyIconPath, "ui/skinf/skin_baoxiang_yaoshi_jin_02.tga");
    EXPECT_EQ(catalog->at(13).DrawerStyle, "sliver");
    EXPECT_EQ(catalog->at(13).Index, 13);
    EXPECT_TRUE(catalog->at(14).IsWingChest);
    // The player's counts grow with the catalog at once, without a restart.
    EXPECT_EQ(player->OwnedChestKeyCounts.size(), 15u);
    EXPECT_EQ(FindPcChestCatalogIndexByCode("HAC_VU_TRU"), 11);
    EXPECT_EQ(FindPcChestCatalogIndexByCode(""), -1);

    // The next list starts from the built-in ones again.
    live.resize(1);
    ApplyLiveChestCatalogFromHotfix(live);
    EXPECT_EQ(OfficialChestCatalog()->size(), 13u);
    EXPECT_EQ(GetActivePcChestCount(), 13);
}

TEST_F(Chests, OfOneKindAddUpWhenTheServiceHasThemUnderTwoNames) {
    Sell({"tet"});
    const int chest = FindPcChestCatalogIndexByCode("tet");
    Hold(chest, 3, 0);
    // "tet" and "#13" name the same chest. Their counts are added to each other but not to the 3
    // held before, which the service's numbers replace.
    TakeChestCounts(*player, {5, 6}, {"tet", eng::format("#{0}", chest)});
    EXPECT_EQ(player->OwnedChestCounts[chest], 5 + 6);
}

TEST_F(Chests, AndKeysAreBought) {
    ChestMachine& machine = player->Chests();
    // Pays for 50 chests at 15'000 each. The order for 60 is cut to 50, the most in one purchase,
    // and uses up the gold, so the next one is paid in stars.
    player->LocalGold = 50 * 15'000;
    player->LocalStars = 220;
    EXPECT_DONE(machine.TryBuyPcChests(kGold, 60), "★ Đã mua +50 Rương Vàng (-750,000 Vàng • Hiện có: x50)!");
    // A quantity of 0 is raised to 1.
    EXPECT_DONE(machine.TryBuyPcChests(kGold, 0), "★ Đã mua +1 Rương Vàng (-220 Sao • Hiện có: x51)!");
    EXPECT_REFUSED(machine.TryBuyPcChests(kGold, 2), "Cần 30,000 Vàng hoặc 440 Sao để mua 2 Rương Vàng!");
    // Both currencies would do now, so it is the last argument that makes the purchase cost stars.
    player->LocalGold = player->LocalStars = 20'000;
    EXPECT_DONE(machine.TryBuyPcChests(kGold, 1, true), "★ Đã mua +1 Rương Vàng (-220 Sao • Hiện có: x52)!");
    EXPECT_DONE(machine.TryBuyPcChestKeys(kGold, 2), "Đã mua +2 Chìa Rương Vàng (640 Sao)!");
    EXPECT_EQ(player->GoldKeys(), 2);

    // Prices of live rules are unbounded: their totals must not overflow into a gift.
    std::vector<PcChestCatalogEntry> live(1);
    live[0].Code = "jin";
    live[0].ChestGoldPrice = live[0].ChestStarPrice = 2'000'000'000;
    live[0].KeyGoldPrice = live[0].KeyStarPrice = 2'000'000'000;
    ApplyLiveChestCatalogFromHotfix(live);
    EXPECT_FALSE(machine.TryBuyPcChests(kGold, 50));
    EXPECT_FALSE(machine.TryBuyPcChestKeys(kGold, 50));
    // Gold is untouched by the purchases in stars and by the refused ones.
    EXPECT_EQ(player->LocalGold, 20'000);
}

TEST_F(Chests, OpenWithAKeyEach) {
    ChestMachine& machine = player->Chests();
    // One chest and seven keys are missing for ten. The message names the chest alone, so chests
    // are checked before keys.
    Hold(kWood, 9, 3);
    EXPECT_REFUSED(machine.OpenPcChestBatchRich(kWood, 10, Occupation::Guardian),
                   "Cần mua thêm 1 Rương Gỗ tại Cửa Hàng (hiện có 9/10) trước khi mở!");
    EXPECT_REFUSED(machine.OpenPcChestBatchRich(kWood, 9, Occupation::Guardian),
                   "Cần mua thêm 6 Chìa Rương Gỗ (hiện có 3/9) — hãy bấm [Mua khóa] để mua chìa mở rương!");
    // A refusal must not announce a change, as nothing was taken.
    EXPECT_EQ(changes, 0);

    // Enough for exactly 40 batches of ten, so both counts have to end at 0.
    Hold(kWood, 400, 400);
    std::map<std::string, int> kinds;
    const std::size_t before = player->Weapons().GetAllOwnedWeaponsAcrossAllClasses().size();
    for (int i = 0; i < 40; ++i) {
        const ChestOutcome opened = machine.OpenPcChestBatchRich(kWood, 10, Occupation::Guardian);
        ASSERT_EQ(opened.Drops.size(), 10u);
        for (const PcChestDropResult& drop : opened.Drops) ++kinds[drop.IsWeapon ? "weapon" : drop.BonusKind];
    }
    EXPECT_EQ(player->OwnedChestCounts[kWood] + player->OwnedChestKeyCounts[kWood], 0);
    // 400 chests were opened, but the points stop at 150, which is what the last milestone asks
    // for.
    EXPECT_EQ(player->ChestGiftPoints, 150);
    EXPECT_EQ(player->Missions[3].Progress, 1);
    // 45 percent of 400 drops is 180. The spread of such a draw is about 10, so a margin of 40
    // makes a chance failure very rare.
    EXPECT_NEAR(kinds["weapon"], 180, 40); // 45 in 100
    // A drop that shows a weapon must also have put one into the bag.
    EXPECT_EQ(player->Weapons().GetAllOwnedWeaponsAcrossAllClasses().size() - before,
              static_cast<std::size_t>(kinds["weapon"]));
}

TEST_F(Chests, SpecialOnesGiveTheirOwn) {
    Hold(kChristmas, 10, 10);
    for (const PcChestDropResult& drop :
         player->Chests().OpenPcChestBatchRich(kChristmas, 10, Occupation::Guardian).Drops) {
        // The chest gives other items too, and the rules below are about its weapons.
        if (!drop.IsWeapon) continue;
        EXPECT_EQ(drop.Grade, 5);
        EXPECT_TRUE(drop.Weapon->DisplayName.ends_with("Giáng Sinh"));
    }
    // One more than a batch, so that a single opening can be looked at afterwards.
    Hold(kWings, 11, 11);
    const ChestOutcome ten = player->Chests().OpenPcChestBatchRich(kWings, 10, Occupation::Guardian);
    EXPECT_EQ(ten.Drops.size(), 10u);
    const PcChestDropResult wing =
        player->Chests().OpenPcChestBatchRich(kWings, 1, Occupation::Guardian).Drops.at(0);
    EXPECT_TRUE(wing.IsWing);
    EXPECT_GE(wing.Grade, 3);
    EXPECT_TRUE(player->OwnedWings.contains(wing.WingId));
    EXPECT_EQ(wing.IconPath, "ui/skinf/lobby/" + wing.ItemId + "_indie.tga");
}

TEST_F(Chests, PoolsFitTheClass) {
    const auto resources = [](const std::vector<ShopItemRef>& pool) {
        std::vector<std::string> names;
        for (const ShopItemRef& item : pool) names.push_back(item->Resource);
        return names;
    };
    // No mesh is mounted, so every ordinary weapon counts; those of the class come first.
    const auto pool = resources(player->ChestPools().GetOfficialChestPreviewPool(7, Occupation::Assassin));
    ASSERT_EQ(pool.size(), 12u);
    // Asked for Assassin, the pool starts with the sniper rifles, followed by the other kinds in
    // shop order.
    EXPECT_EQ(std::vector(pool.begin(), pool.begin() + 4),
              (std::vector<std::string>{"sniperrifle_02", "sniperrifle_06", "sniperrifle_09", "smg_02"}));
    // A chest made for one class keeps to that class, even when another one asks.
    EXPECT_EQ(resources(player->ChestPools().GetPcChestRewardPool(kGuardian, Occupation::Assassin)),
              (std::vector<std::string>{"smg_02", "smg_06", "smg_09"}));

    const auto christmas = player->ChestPools().GetPcChestRewardPool(kChristmas, Occupation::Guardian);
    ASSERT_EQ(christmas.size(), 13u);
    EXPECT_EQ(
        std::tuple(christmas[0]->Sid, christmas[0]->Grade, christmas[0]->GoldPrice, christmas[0]->ChestOnly),
        std::tuple(871, 5, 22'000, true));

    EXPECT_EQ(player->ChestPools().GetPcChestFullPreviewItems(kWings, Occupation::Guardian).size(), 40u);
    const auto rows = player->ChestPools().GetPcChestFullPreviewItems(kWood, Occupation::Guardian);
    // Nine bonus items come first, then the twelve weapons of the shop, so row 9 is the first
    // weapon.
    ASSERT_EQ(rows.size(), 9u + 12);
    EXPECT_EQ(rows[0].EffectSummary,
              "[Vật Phẩm Hồi Máu/Chiến Thuật] +42 HP / 2s (10s = +210 HP) • Cầm máu (Tỉ lệ: 9%)");
    EXPECT_EQ(rows[9].EffectSummary, "Vũ khí trong rương (3★)");
}

TEST_F(Chests, BonusItemsLandInTheirCounts) {
    player->SteelCount = 0;
    player->LocalGold = 0;
    ChestRewards& rewards = player->ChestPools();
    // Ids are trimmed and compared without case, and a quantity of 0 is accepted.
    rewards.GrantPcChestBonusItem({.ItemId = " STEEL ", .Quantity = 0});
    rewards.GrantPcChestBonusItem({.ItemId = "whatever", .Quantity = 3});
    rewards.GrantPcChestBonusItem({.ItemId = "gold", .Quantity = 5000});
    EXPECT_EQ(std::tuple(player->SteelCount, player->LocalGold), std::tuple(4, 5000));
    EXPECT_EQ(rewards.GetPcChestBonusItemOwnedCount("whatever"), 0);
    // Adding 5000 would pass the largest 32-bit number, so the gold has to stop there instead of
    // turning negative.
    player->LocalGold = 2'147'483'000;
    rewards.GrantPcChestBonusItem({.ItemId = "gold", .Quantity = 5000});
    EXPECT_EQ(player->LocalGold, 2'147'483'647);
}

TEST_F(Chests, MilestonesArePaidOnce) {
    player->ChestGiftPoints = 149;
    // Milestones count from 0, and 9 is brought down to the last one, #5. It is one point short.
    EXPECT_REFUSED(player->Chests().TryClaimPcChestMilestone(9, Occupation::Guardian),
                   "Rương Quà #5 cần đủ 150/150 Điểm Rương!");
    // A lower milestone can be claimed while the last is still out of reach.
    EXPECT_DONE(player->Chests().TryClaimPcChestMilestone(0, Occupation::Guardian),
                "Mở Rương Quà #1: +8,000 Vàng, +300 Tem & +2 Ngọc!");
    player->ChestGiftPoints = 150;
    const WeaponOutcome last = player->Chests().TryClaimPcChestMilestone(4, Occupation::Guardian);
    EXPECT_EQ(last.Message, "Mở Rương Quà #5: +24,000 Vàng, +900 Tem & smg_06 (Cam 5★)!");
    EXPECT_EQ(last.Weapon->Grade, 5);
    EXPECT_EQ(player->OwnedGems[0][4], 2);
    EXPECT_REFUSED(player->Chests().TryClaimPcChestMilestone(4, Occupation::Guardian),
                   "Đã nhận Rương Quà Tích Lũy #5 rồi!");
}

TEST_F(Chests, GeneralKeysOpenTheFirstThree) {
    for (const auto& [chest, opens] : {std::pair(0, true), {2, true}, {kWood, false}}) {
        // One key of its own and two general ones are just enough for three chests. Wood doesn't
        // take general keys, so it is refused, and then neither count may change.
        Hold(chest, 3, 1);
        player->ChestKeys = 2;
        EXPECT_EQ(player->Chests().OpenPcChestBatchRich(chest, 3, Occupation::Guardian).Success, opens)
            << chest;
        EXPECT_EQ(std::tuple(player->OwnedChestKeyCounts[chest], player->ChestKeys),
                  opens ? std::tuple(0, 0) : std::tuple(1, 2));
    }
}

TEST_F(Chests, BelongToTheirEventWhateverTheNextOneSells) {
    // They get the indices 13 and 14, so Hold(14, ...) below fills "tet_2".
    Sell({"tet_1", "tet_2"});
    Hold(kWood, 7, 0);
    Hold(14, 10, 4);
    player->NotifyChanged();
    const auto expectHeld = [&](std::string_view event) {
        EXPECT_EQ(Held("mu"), std::pair(7, 0)) << event;
        EXPECT_EQ(Held("tet_2"), std::pair(10, 4)) << event;
        // Index 13 is "tet_1" or "he_1", of which the player has none, so a count there has
        // slipped to the wrong chest.
        EXPECT_EQ(player->OwnedChestCounts[13], 0) << event;
    };
    // "tet_2" moves to 15 and "he_2" takes its old place at 14.
    Sell({"he_1", "he_2", "tet_2"});
    expectHeld("another order");
    // The chest disappears from the catalog here, yet its count has to be kept until a later list
    // has it again.
    Sell({});
    Sell({"he_1", "tet_2"});
    expectHeld("after a time without events");

    // The rules change while the game is closed.
    const std::vector<std::vector<std::string>> releases{{"he_1", "tet_2"}, {}, {"he_1", "he_2", "tet_2"}};
    for (const std::vector<std::string>& live : releases) {
        // The player is destroyed before the rules change, so it can't move its counts itself. The
        // next start has to match them from the saved record.
        eng::destroyNow(&player->object());
        Sell(live);
        start();
        // Saves under the current rules, also under those without "tet_2", where a careless save
        // would drop its count.
        player->NotifyChanged();
    }
    expectHeld("after restarts");
}

TEST_F(Chests, OfAnOlderRecordWaitForTheRulesOfTheirEvent) {
    const std::vector<std::string> tet{"tet_1", "tet_2"}, none;
    // The record is first read either with its event's chests in the catalog or with none, and
    // must come out the same.
    for (const std::vector<std::string>& atStart : {tet, none}) {
        eng::destroyNow(&player->object());
        std::string old = kEnvelopeOfAnEvent;
        std::erase(old, '\n');
        store->setText("LX_IsolatedCharProfiles_v46", old);
        Sell(atStart);
        start();
        // Saving and loading once more shows that counts still waiting for their chest survive
        // being written again.
        player->NotifyChanged();
        restart();
        // The chests of the event come back first, in the order the record was made with. The next
        // list then puts "he_2" at index 14, where "tet_2" was, and it must not inherit the 10
        // chests.
        Sell(tet);
        Sell({"he_1", "he_2", "tet_2"});
        EXPECT_EQ(Held("tet_2"), std::pair(10, 4)) << atStart.size();
        EXPECT_EQ(Held("he_2"), std::pair(0, 0)) << atStart.size();
        EXPECT_EQ(Held("ruong_canh"), std::pair(2, 0)) << atStart.size();
    }
}

TEST_F(Chests, TreasureChestsTakeTheirOwnKeysFirst) {
    // One key of each sort, so it shows which is spent: the gold one goes and the general one
    // stays.
    player->GoldKeys() = 1;
    player->ChestKeys = 1;
    const WeaponOutcome opened = player->Chests().OpenOfficialTreasureChest(5, Occupation::Guardian);
    EXPECT_TRUE(opened.Success);
    EXPECT_GE(opened.Weapon->Grade, 4);
    EXPECT_EQ(std::tuple(player->GoldKeys(), player->ChestKeys), std::tuple(0, 1));
    player->NotifyChanged();
    restart();
    EXPECT_EQ(player->GoldKeys(), 0); // a spent key stays spent

    player->ChestKeys = 1;
    // With an empty shop there is nothing to win, and the refusal has to come before the key is
    // spent.
    const std::vector<ShopItemRecord> items = std::exchange(content.Shop().ShopItems, {});
    EXPECT_REFUSED(player->Chests().OpenOfficialTreasureChest(0, Occupation::Guardian), "Rương tạm trống!");
    EXPECT_EQ(player->ChestKeys, 1);
    content.Shop().ShopItems = items;
    // Uses up the general key that the refusal left, so the next try finds none. Its index -1 is
    // treated like the first chest, the one the message names.
    EXPECT_TRUE(player->Chests().OpenOfficialTreasureChest(0, Occupation::Guardian));
    EXPECT_REFUSED(player->Chests().OpenOfficialTreasureChest(-1, Occupation::Guardian),
                   "Bạn chưa có Chìa Khóa Rương Đồng (120 Sao/khóa) — hãy mua chìa khóa trước khi mở!");
}

} // namespace
} // namespace lumivex
