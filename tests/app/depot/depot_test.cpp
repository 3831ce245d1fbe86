/*
 * Exercises the lobby's depot: the bag with its toolbar, the weapon card, the skill pages, boss
 * mastery and weapon dragging. Each test starts with the bag open, taps widgets by name and checks
 * the player's state, the gold spent or the toast. Bag entries are found by content: select builds
 * the list anew, pages to the entry and leaves it selected, which is what the toolbar then acts
 * on. Tests that write a player field directly call NotifyChanged when the screen must follow.
 */
#include "content/catalogs/shop_catalog.h"
#include "devhooks/inventory_hooks.h"
#include "engine/input.h"
#include "engine/platform.h"
#include "progression/cards/avatar_cards.h"
#include "progression/growth/skill_book.h"
#include "progression/growth/skill_catalog.h"
#include "progression/weapons/weapon_bag.h"
#include "tests/app/depot/depot_fixture.h"
#include "ui/lobby/depot/bag_entries.h"
#include "ui/routes/depot.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/toast_stack.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/weapon_drag.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace {

using namespace lumivex;
using eng::format;
using testing::ElementsAre;
using testing::HasSubstr;
using Kind = V539BagEntryKind;

class Depot : public ItemScreenTest {
protected:
    void SetUp() override {
        ItemScreenTest::SetUp();
        tap("NavTab_1");
    }
    static BagEntries entries() {
        return BuildV539BagEntriesForTab(ui().Lobby().Depot.BagTopTab, *FindLobbyServices());
    }
    /// Pages to the first matching entry of the shown folder and leaves it selected.
    static V539BagSlotItem select(const std::function<bool(const V539BagSlotItem&)>& wanted) {
        const BagEntries all = entries();
        const int index = static_cast<int>(std::ranges::find_if(all, wanted) - all.begin());
        const V539BagSlotItem entry = all.at(index);
        // A page has 24 cells and pages count from zero: entry 30 is cell 6 of page 1.
        while (DebugV539BagPage(ui()) != index / 24)
            tap(DebugV539BagPage(ui()) < index / 24 ? "BagPgNext" : "BagPgPrev");
        const std::string cell = format("BagCell_{0}", index % 24);
        // A tap on a selected cell acts on it, for example puts the item on, so a cell that is
        // selected already isn't tapped. If a card has opened, it is closed to leave the toolbar
        // free.
        if (!shown(cell + "/SelectedCornerTag")) tap(cell);
        if (ui().Modals().Active()) tap("Close");
        return entry;
    }
    static V539BagSlotItem select(Kind kind, bool equipped) {
        return select([=](const auto& entry) { return entry.Kind == kind && entry.IsEquipped == equipped; });
    }
    static void select(const WeaponRef& wanted) {
        select([&](const auto& entry) { return entry.WeaponInst == wanted; });
    }
    static WeaponRef addGunnersWeapon() {
        const WeaponRef added = player().Weapons().AddWeaponInstance(
            {.Resource = "mesh/weapon/rpg_02/rv1_lod0", .DisplayName = "RPG", .Grade = 5});
        player().NotifyChanged();
        return added;
    }
};

TEST_F(Depot, WeaponsAreListedBySlotThenClassThenGradeAndEquippedThreeWays) {
    const WeaponRef foreign = addGunnersWeapon(), spare = weapon(kFirstSpare),
                    better = weapon(kFirstSpare + 1);
    // Zero durability is replaced by 100 when the list is built, as the last check of this group
    // shows.
    spare->Durability = 0;
    const BagEntries listed = entries();
    for (int slot = 0; slot < 3; ++slot) EXPECT_EQ(listed[slot].WeaponInst->InstanceId, idInSlot(slot));
    // The slots come first, then the spares by grade. The gunner's weapon is last in spite of its
    // grade 5, because class counts before grade.
    EXPECT_EQ(listed[3].WeaponInst, better);
    EXPECT_EQ(listed[5].WeaponInst, spare);
    EXPECT_THAT(listed[6].SubInfo, HasSubstr("[Khác Phái: "));
    EXPECT_EQ(spare->Durability, 100);

    select(spare);
    tap("QuickWpnSlot_1");
    EXPECT_EQ(idInSlot(1), spare->InstanceId);
    EXPECT_EQ(toast(), "");

    select(better);
    tap("BagBtnEquip");
    EXPECT_EQ(idInSlot(1), better->InstanceId) << "the slot that was filled last is the active one";
    EXPECT_THAT(toast(), HasSubstr("vào Ô 2!"));

    tap("BagCell_1");
    EXPECT_THAT(text("EqState"), HasSubstr("Đang trang bị tại Ô 2"));
    const std::string displaced = idInSlot(0);
    // The weapon already sits in slot 1, so the two slots swap and neither is left empty.
    tap("BtnEquipSlot_0");
    EXPECT_FALSE(ui().Modals().Active());
    EXPECT_EQ(idInSlot(0), better->InstanceId);
    EXPECT_EQ(idInSlot(1), displaced);

    select(foreign);
    for (const char* button : {"QuickWpnClassLocked", "BagBtnEquip"}) {
        tap(button);
        EXPECT_THAT(toast(), HasSubstr("mới được đeo [RPG]!"));
    }
    tap("BtnBagWpnDetail");
    EXPECT_EQ(text("BtnEquipSlot_2"), "Khác Class");
    EXPECT_FALSE(usable("BtnEquipSlot_2"));
    // Being of another class bars the weapon from the slots, not from the upgrade machine.
    tap("GoUp01");
    EXPECT_TRUE(shown("UP01_Machine"));
}

TEST_F(Depot, TheToolbarStaysWithAWeaponThatMovesUpInTheList) {
    const WeaponRef spare = weapon(kFirstSpare);
    select(spare);
    // Once in a slot, the weapon moves from the spares up to cell 1. The selection must follow the
    // weapon and not the cell, or the toolbar would open the workshop for whatever took its old
    // place.
    tap("QuickWpnSlot_1");
    EXPECT_THAT(text("BagCell_1/SelectedCornerTag"), "✓");
    tap("BagBtnEnhance");
    EXPECT_EQ(ui().Lobby().Workshop.TargetInstId, spare->InstanceId);
}

TEST_F(Depot, TheToolbarOpensTheGemsOfTheSelectedCard) {
    tap("BagFolderTab_3");
    const V539BagSlotItem card = select([](const auto& entry) { return entry.AvatarCardListIdx == 5; });
    tap("BagBtnEnhance");
    EXPECT_EQ(text("PickCard_2"), card.AvatarCardDef->DisplayName);
    const int gems = player().OwnedGems[0][0];
    tap("BtnKham");
    EXPECT_EQ(player().OwnedGems[0][0], gems - 1);
    EXPECT_EQ(player().CardEmbeddedGems[card.AvatarCardDef->Sid][0], 1);
}

TEST_F(Depot, TheToolbarRepairsRenewsSortsAndDeletes) {
    const WeaponRef spare = weapon(kFirstSpare);
    spare->Durability = 60;
    weapon(0)->Durability = 50;
    select(spare);
    EXPECT_THAT(text("SelTitle"), HasSubstr("Độ bền: 60/100"));
    // The same 1000 is charged for 40 missing points here and for 50 below, and a full weapon
    // costs nothing.
    EXPECT_EQ(goldSpentBy("BagBtnRepairOne"), 1000);
    EXPECT_THAT(text("SelTitle"), HasSubstr("Độ bền: 100/100"));
    EXPECT_EQ(goldSpentBy("BagBtnRepairOne"), 0);
    EXPECT_EQ(goldSpentBy("BagBtnRepairAll"), 1000);
    EXPECT_GT(goldSpentBy("BtnBagRenewAll"), 0);
    EXPECT_EQ(spare->RemainDays, 999);
    EXPECT_EQ(goldSpentBy("BtnBagRenewAll"), 0);

    const int gold = player().LocalGold;
    // Two quick taps sell one weapon for 1800: the second must not reach the weapon that takes its
    // place. The pause below separates the next tap from this pair.
    tapTwice("BagBtnDelete");
    EXPECT_EQ(player().LocalGold, gold + 1800) << "and the next weapon stays";
    EXPECT_FALSE(player().Weapons().FindWeaponInstance(spare->InstanceId));
    run(0.3f);
    // Sorting selects the first cell, which holds an equipped weapon, so deletion is refused.
    tap("BagBtnSort");
    EXPECT_TRUE(shown("BagCell_0/SelectedCornerTag"));
    EXPECT_EQ(goldSpentBy("BagBtnDelete"), 0);
    EXPECT_THAT(toast(), HasSubstr("đang được trang bị"));

    select(weapon(kFirstSpare));
    tap("BagBtnEnhance");
    EXPECT_THAT(text("TargetNm"), HasSubstr(weapon(kFirstSpare)->DisplayName));
}

TEST_F(Depot, OnlyTheEquipmentFolderLocksPagesAndBuyingOpensThem) {
    EXPECT_FALSE(usable("BagPgPrev"));
    // Four pages are open at the start and the fifth is shown locked. Buying through one of its
    // cells opens it: 5 pages of 24 make the 120 in the title.
    tap("BagPg_5");
    EXPECT_FALSE(usable("BagPgNext"));
    EXPECT_EQ(text("BagCell_7"), "KHÓA");
    EXPECT_EQ(goldSpentBy("BagCell_7"), 5000);
    EXPECT_EQ(text("BagCell_7"), "");
    EXPECT_THAT(text("BagTitle"), HasSubstr("/120 ô"));

    // Enough for one page: 9999 less 5000 leaves 4999, so the second tap buys nothing. With the
    // page bought above, that makes 6.
    change(player().LocalGold, 9999);
    EXPECT_EQ(goldSpentBy("BagBtnExpand"), 5000);
    EXPECT_EQ(goldSpentBy("BagBtnExpand"), 0);
    EXPECT_EQ(player().Bag().BagUnlockedPages(), 6);

    player().BagPages = 10;
    // Page 99 is held to the last one. This function counts from zero and the buttons from one, so
    // page 10 is BagPg_11.
    DebugSelectV539BagTab(ui(), 1, 99);
    EXPECT_EQ(DebugV539BagPage(ui()), 10);
    EXPECT_TRUE(shown("BagPg_7") && shown("BagPg_11") && !shown("BagPg_6"));
    EXPECT_FALSE(showsText("KHÓA"));
}

TEST_F(Depot, WhatTheHeroWearsComesOffAndGoesOnAgain) {
    growAccount();
    const struct {
        Kind Of;
        std::string* Field;
        const char* ShopName;
    } worn[] = {{Kind::Wing, &player().EquippedWingId, "Cánh Thiên Thần"},
                {Kind::Badge, &player().EquippedBadgeRes, "Huy Hiệu Sao Vàng"},
                {Kind::Pet, &player().EquippedPetId, "Thú Cưng Chim Băng"}};
    for (const auto& [kind, field, shopName] : worn) {
        const V539BagSlotItem entry = select(kind, true);
        SCOPED_TRACE(entry.Title);
        EXPECT_EQ(entry.Title, shopName);
        EXPECT_EQ(text("BtnBagQuickPrimary"), "Tháo Trang Bị");
        tap("BtnBagQuickPrimary");
        EXPECT_EQ(*field, "");
        tap("SelectedCornerTag");
        EXPECT_EQ(*field, entry.ResourceId);
    }

    const std::string second = player().EquippedRingSlot2;
    // With both rings worn, none would be left to put on. This id isn't in the content, so it
    // frees the ring that was in slot 1.
    player().EquippedRingSlot1 = "ring99_indie"; // the sample content has only two rings
    player().NotifyChanged();
    const V539BagSlotItem third = select(Kind::Ring, false);
    tap("BagBtnEquip");
    EXPECT_EQ(player().EquippedRingSlot1, third.ResourceId);
    select([&](const auto& entry) { return entry.ResourceId == second; });
    // The ring is worn, so the button takes it off; pressed again, it fills the empty slot and
    // leaves the other ring.
    tap("BagBtnEquip");
    EXPECT_EQ(player().EquippedRingSlot2, "");
    tap("BagBtnEquip");
    EXPECT_EQ(player().EquippedRingSlot2, second);
}

TEST_F(Depot, ItemsAndGesturesActOnTheSecondTap) {
    tap("BagFolderTab_1");
    // Item slots are numbered on after the three weapons, so index 1 reads Ô 5.
    const V539BagSlotItem slotted = select([](const auto& entry) { return entry.EquippedSlotHint == 1; });
    EXPECT_THAT(slotted.SubInfo, HasSubstr("Đang ở Ô 5"));
    tap("QuickMedSlot_1");
    EXPECT_EQ(player().EquippedBattleItems[1], "");
    const V539BagSlotItem other = select(Kind::BattleMedicine, false);
    EXPECT_EQ(player().EquippedBattleItems[1], "");
    tap("SelectedCornerTag");
    EXPECT_EQ(player().EquippedBattleItems[1], other.ResourceId);
    EXPECT_EQ(text("QuickMedSlot_1"), "✓ Ô 5");
    tap("BagBtnDelete");
    EXPECT_THAT(toast(), HasSubstr("Chọn 1 vũ khí"));

    player().OwnedChestCounts[3] = 2;
    player().NotifyChanged();
    EXPECT_EQ(select([](const auto& entry) { return entry.ChestIndex == 3; }).Grade, 5);
    EXPECT_EQ(text("BtnBagQuickPrimary"), "Mở Rương Báu");
    tap("BtnBagQuickPrimary");
    EXPECT_TRUE(ui().Modals().Active()) << "the chest machine";
    CloseActiveModal();

    tap("BagFolderTab_2");
    tap("BagCell_1");
    EXPECT_TRUE(shown("BagCell_1/SelectedCornerTag"));
    EXPECT_THAT(toast(), testing::Not(HasSubstr("Biểu diễn")));
    tap("BagCell_1");
    EXPECT_THAT(toast(), HasSubstr("★ Biểu diễn Động Tác: "));
    // The old toast has the same words and would satisfy the check below. A quick pair of taps
    // must play the gesture here, unlike on the delete button.
    ui().Toasts().Hide();
    tapTwice("BagCell_2");
    EXPECT_THAT(toast(), HasSubstr("★ Biểu diễn Động Tác: "));
}

TEST_F(Depot, DeletingACardKeepsOrResetsTheWornOne) {
    player().OwnedCardSids.clear();
    tap("BagFolderTab_3");
    tap("BagBtnEquip");
    EXPECT_EQ(toast(), "Hãy chọn 1 vật phẩm trong Túi để trang bị!");

    const AvatarCardRef draft = CreateBlankHumanSkinAvatarCard();
    for (const char* name : {"Một", "Hai"})
        ASSERT_TRUE(player().Cards().SaveOrBuyCustomAvatarCard(LumivexDataManager::Instance(), draft.get(),
                                                               name, 0, true, 0));
    const auto titled = [](std::string title) {
        return [title](const auto& entry) { return entry.Title == title; };
    };
    for (const auto& entry : entries()) EXPECT_THAT(entry.SubInfo, HasSubstr("Có thể khảm 5 Ngọc"));
    select(titled("Hai"));
    // The button also takes a worn card off, so it is pressed just when the card isn't on yet.
    if (!shown("EquippedCornerE")) tap("BagBtnEquip");
    select(titled("Một"));
    // The worn card is kept as an index. Removing the earlier card shifts it down by one, and the
    // index must follow.
    tap("BagBtnDelete");
    ASSERT_EQ(entries().size(), 1u);
    EXPECT_TRUE(shown("BagCell_0/EquippedCornerE")) << "the worn card has moved up in the catalog";
    tap("BagBtnDelete");
    EXPECT_EQ(battle().Setup().SelectedAvatarCardIndex, -1);
    EXPECT_TRUE(shown("EmptySelHint"));
}

TEST_F(Depot, TheWeaponCardSellsShopWeaponsAndNeverEquipsAPreview) {
    // A copy outside the inventory isn't the hero's weapon, so the card shows it as goods. Without
    // a shop record there is nothing to buy either.
    OwnedWeaponInstance listing = *weapon(kFirstSpare);
    listing.RefitLevel = 7;
    OpenWeaponDetailTooltipModal(&listing, nullptr);
    EXPECT_EQ(text("WpnName"), listing.DisplayName + "  (+7)");
    EXPECT_THAT(text("EqState"), HasSubstr("Vật phẩm Cửa Hàng"));
    EXPECT_FALSE(shown("BtnEquipSlot_0") || shown("GoUp01") || shown("BuyNow"));

    ShopItemRecord item;
    item.DisplayName = "Súng Mới";
    item.ShopTab = ShopItemKind::Weapon;
    // A gunner's weapon: the price button is there, but a guardian can't press it. A chest-only
    // item has no button at all.
    item.Resource = "mesh/weapon/rpg_02/rv1_lod0";
    item.GoldPrice = 900;
    OpenWeaponDetailTooltipModal(nullptr, &item);
    EXPECT_FALSE(usable("BuyNow"));
    item.Resource = "mesh/weapon/smg_05/rv1_lod0";
    item.ChestOnly = true;
    OpenWeaponDetailTooltipModal(nullptr, &item);
    EXPECT_FALSE(shown("BuyNow"));

    item.ChestOnly = false;
    OpenWeaponDetailTooltipModal(nullptr, &item);
    EXPECT_EQ(numberIn("BuyNow"), 900);
    change(player().LocalGold, 899);
    EXPECT_EQ(goldSpentBy("BuyNow"), 0);
    EXPECT_EQ(toast(), "Không đủ 900 Vàng!");
    change(player().LocalGold, 900);
    EXPECT_EQ(goldSpentBy("BuyNow"), 900);
    EXPECT_EQ(toast(), "Đã mua & trang bị Súng Mới!");
    EXPECT_EQ(player().Weapons().FindWeaponInstance(idInSlot(0))->DisplayName, "Súng Mới");

    item.Resource = "mesh/weapon/knives_05/rv1_lod0";
    OpenWeaponDetailTooltipModal(nullptr, &item);
    EXPECT_THAT(text("StatRow_4"), HasSubstr("Cận chiến / Vô hạn"));

    // The gun bought before went to slot 0. The bow goes to slot 2, where the hero already has
    // one, so the slot depends on the kind of weapon.
    item.Resource = "mesh/weapon/bow_05/rv1_lod0";
    const std::string gun = idInSlot(0);
    // Pays for two bows at 900 each. The second is the same model, so it is added to the inventory
    // while the slot keeps the first.
    change(player().LocalGold, 1800);
    OpenWeaponDetailTooltipModal(nullptr, &item);
    tap("BuyNow");
    const WeaponRef bow = player().WeaponInventory.back();
    EXPECT_EQ(idInSlot(0), gun) << "the bow takes the other bow's slot";
    EXPECT_EQ(idInSlot(2), bow->InstanceId);
    OpenWeaponDetailTooltipModal(nullptr, &item);
    tap("BuyNow");
    EXPECT_EQ(toast(), "Đã mua thành công: Súng Mới!");
    EXPECT_NE(player().WeaponInventory.back(), bow);
    EXPECT_EQ(idInSlot(2), bow->InstanceId) << "a copy is material";

    // The weapon is lost while its card is open.
    const WeaponRef spare = weapon(kFirstSpare);
    // The card stays open after the weapon is removed. Its slot button must not put the id of a
    // lost weapon in the slot.
    OpenWeaponDetailTooltipModal(spare.get(), nullptr);
    player().Weapons().RemoveWeapon(spare.get());
    tap("BtnEquipSlot_2");
    EXPECT_NE(idInSlot(2), spare->InstanceId);
}

TEST_F(Depot, SkillsAreLearntSlottedAndReset) {
    tap("BtnBagOpenSkills");
    player().Skills().ResetOccupationSkills(Occupation::Guardian);
    const int id = player().EquippedActiveSkills[Occupation::Guardian][2], points = player().SkillPoints;
    const std::string row = format("Sk_{0}/", id);
    tap(row + "Q_3");
    EXPECT_THAT(toast(), HasSubstr("Hãy mở khóa ["));
    // Six taps for five levels: each level costs one point, and the sixth just raises the toast.
    // Hence SP is lower by 5, and the reset pays back 5.
    for (int level = 1; level <= 6; ++level) tap(row + "Upg");
    EXPECT_EQ(toast(), "Không đủ SP hoặc đã đạt cấp tối đa!");
    EXPECT_EQ(text(row + "Upg"), "MAX LV.5");
    EXPECT_THAT(text("SP"), HasSubstr(format("SP: {0}", points - 5)));

    tap(row + "Q_3");
    EXPECT_EQ(text(row + "Q_3"), "R ✓");
    EXPECT_THAT(text("EqPcSk_3"), HasSubstr("Lv.5"));
    tap("EqPcSk_3/UnSk");
    EXPECT_EQ(player().EquippedActiveSkills[Occupation::Guardian][3], -1);
    tap("ResetSP");
    EXPECT_EQ(toast(), "Đã hoàn trả 5 SP nghề Hộ Vệ!");

    tap("DepotSub_5");
    // A single point learns the passive, is missing for the next level and comes back on reset.
    change(player().SpecialSkillPoints, 1);
    tap("Upg");
    EXPECT_EQ(text("PassiveAuto"), "BỊ ĐỘNG • ĐANG HIỆU LỰC");
    tap("Upg");
    EXPECT_THAT(toast(), HasSubstr("Không đủ Điểm KN Đặc Biệt"));
    tap("ResetSP");
    EXPECT_EQ(player().SpecialSkillPoints, 1);

    // The value 4 leads to the bag, and the rebuild writes that page back to the state.
    ui().Lobby().Depot.SubTab = static_cast<DepotPage>(4);
    RebuildLobbyRightContent();
    EXPECT_TRUE(shown("V539ModernBagRoot") && !shown("DepotSub_0"));
    EXPECT_EQ(ui().Lobby().Depot.SubTab, DepotPage::Bag);
}

TEST_F(Depot, SteadyTapsEachRaiseWhatTheyRaise) {
    // The counter is a reference, so each comparison sees its current value. A tap lasts 0.08 s
    // with 0.17 s before the next, four a second, and each one must count even if the widgets are
    // rebuilt in between.
    const auto tapSteadily = [](std::string_view path, const int& raised) {
        const int before = raised;
        const glm::vec2 finger = press(path);
        for (int taps = 1; taps <= 5; ++taps) {
            run(0.08f);
            release(finger);
            EXPECT_EQ(raised, before + taps) << path;
            eng::forceLayout(); // these frames aren't drawn
            run(0.17f);
            // The touch starts at the old position, since the finger stays in place between taps.
            // The last round starts one too, which is lifted after the loop.
            eng::feed::touch(0, eng::TouchPhase::Began, finger);
            eng::runFrame();
        }
        release(finger);
        run(0.5f);
    };
    player().LocalGold = 100'000;
    tapSteadily("BagBtnExpand", player().BagPages);
    player().SkillPoints = 10;
    tap("BtnBagOpenSkills");
    const int lowest = GetSkillsForOccupation(Occupation::Guardian).back()->Id;
    int& level = player().SkillLevelsById[lowest];
    // Starting at 0 leaves room for five raises, and the 10 points cover them.
    level = 0;
    tapSteadily(format("Sk_{0}/Upg", lowest), level);
}

TEST_F(Depot, BossMasteryCostsWhatItShowsAndPlaysItsEffect) {
    player().CommonBossBookCount = player().BossSkillBookCounts[1] = 0;
    DebugOpenDepotBossSkillsForVerification(ui());
    tap("TinhThongDungeon_1");
    tap("BtnReactorKichHoat");
    EXPECT_THAT(toast(), HasSubstr("Hãy bấm [Tinh Thông]"));
    EXPECT_EQ(goldSpentBy("BtnTinhThongUpgrade"), 0);
    EXPECT_EQ(goldSpentBy("BtnBuyBossBooks"), 5000);
    EXPECT_EQ(text("ReqBossBookBox/Count"), "10/10");

    // The fee is read before the tap, so the price shown is compared with the price charged.
    const int fee = numberIn("TinhThongFeeBox");
    EXPECT_EQ(goldSpentBy("BtnTinhThongUpgrade"), fee);
    EXPECT_EQ(text("ReactorLed"), "1000/5000");
    EXPECT_TRUE(shown("TinhThongLvUpFlipbook") && shown("TinhThongLenBannerTxt"));
    EXPECT_TRUE(runUntil([] { return !shown("TinhThongLenBannerTxt"); }));
    EXPECT_THAT(text("TinhThongStatsBox"), HasSubstr("(vũ khí sát thương +5% khi K.Hoạt)"));
    tap("BtnReactorKichHoat");
    EXPECT_EQ(text("BtnReactorKichHoat"), "✓ Đang K.Hoạt");
    EXPECT_THAT(text("TinhThongStatsBox"), HasSubstr("(thuộc tính thẻ avatar +5%)"));

    // Conversion moves all the points to one side: attack then has 1000 and defence 0, so a second
    // try is refused. It plays the effect without the banner of a new level.
    tap("BtnConvertAttack");
    EXPECT_TRUE(shown("TinhThongLvUpFlipbook") && !shown("TinhThongLenBannerTxt"));
    EXPECT_EQ(text("LeftAtkTubeCount"), "1000");
    change(player().LocalGold, 4999); // a rebuild while the effect runs
    tap("BtnConvertAttack");
    EXPECT_THAT(toast(), HasSubstr("Điểm Thủ hiện bằng 0"));
    EXPECT_EQ(goldSpentBy("BtnBuyBossBooks"), 0);
    tap("BtnConvertDefend");
    EXPECT_EQ(text("RightDefTubeCount"), "1000");
    change(player().BossSkillLevels[1], 5);
    EXPECT_EQ(text("ReqBossBookBox/Count") + text("TinhThongFeeBox") + text("BtnTinhThongUpgrade"),
              "MAXTỐI ĐAĐã Tối Đa");
    picture("boss_reactor_full");
    // Leaves the page and lets a second pass, so that an effect still timed on it would run after
    // its widgets are gone.
    tap("DepotSub_0");
    run(1);
}

TEST_F(Depot, ACardIsDraggedOntoASlotAndARebuildEndsTheDrag) {
    const eng::Ref<eng::Object> panel = find("LobbyRightPanel");
    // The dragged card sits in a scrolling list, so its widget has to tell a drag from a scroll.
    const eng::Ref<eng::Object> list = CreateScrollVertical(panel, {0, 0, 0.4f, 1}, 0);
    eng::Object& card = AddCard("Dragged", list, {})->object();
    card.add<eng::RowHeight>(100.0f);
    const auto widget = card.add<DepotWeaponDragWidget>();
    for (int i = 0; i < 3; ++i) {
        const float foot = 0.3f * static_cast<float>(i);
        widget->DropTargets.emplace_back(
            &AddCard(format("Drop_{0}", i), panel, {.At = {0.7f, foot, 0.9f, foot + 0.2f}})->rectangle());
    }
    // Two indices for three targets: Drop_0 reports slot 2, Drop_1 slot 0, and Drop_2 nothing.
    widget->DropSlotIndices = {2, 0};
    std::vector<int> drops;
    std::vector<bool> states;
    const auto dropped = widget->OnDroppedToSlot.subscribe([&](int slot) { drops.push_back(slot); });
    const auto changed = widget->OnDragStateChanged.subscribe([&](bool on) { states.push_back(on); });

    // With 6 across and 60 along the list, the list takes the gesture. The wait lets it settle
    // before the next press.
    drag("Dragged", {6, -60});
    EXPECT_TRUE(states.empty()) << "a vertical drag scrolls";
    run(1);
    dragTo("Dragged", "Drop_1");
    dragTo("Dragged", "Drop_2"); // it has no slot index
    EXPECT_THAT(drops, ElementsAre(0));
    // The drop without a slot index still ends its drag, so the states come in pairs.
    EXPECT_THAT(states, ElementsAre(true, false, true, false));

    const glm::vec2 moved = press("Dragged") + glm::vec2(80, 0);
    eng::feed::touch(0, eng::TouchPhase::Moved, moved);
    run(0.05f);
    EXPECT_TRUE(shown("WeaponDragGhost"));
    // The rebuild comes in mid-drag. The ghost must go, and lifting the finger afterwards must not
    // count as a drop.
    player().NotifyChanged();
    release(moved);
    EXPECT_FALSE(shown("WeaponDragGhost"));
    EXPECT_THAT(drops, ElementsAre(0));
}

} // namespace
