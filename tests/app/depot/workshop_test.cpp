/*
 * Drives the workshop's pages by taps and compares three things: what the page shows, what the
 * player's account holds afterwards, and what the shared view state remembers. Prices and previews
 * are read from the page before the action, since the action redraws them, and are then checked
 * against the result. A refusal is recognised by no gold being spent, mostly together with its
 * toast. The steps of a test depend on their order, because stock and chosen weapons carry over
 * from one to the next.
 */
#include "battle/state/battle_queries.h"
#include "battle/state/match_setup.h"
#include "engine/input.h"
#include "engine/platform.h"
#include "progression/weapons/stat_formulas.h"
#include "progression/weapons/weapon_refit.h"
#include "progression/weapons/weapon_workshop.h"
#include "tests/app/depot/depot_fixture.h"
#include "ui/shell/showroom_access.h"

namespace {

using namespace lumivex;
using eng::format;
using testing::HasSubstr;

class Workshop : public ItemScreenTest {
protected:
    void SetUp() override {
        ItemScreenTest::SetUp();
        tap("NavTab_4");
    }
    static WorkshopViewState& view() { return ui().Lobby().Workshop; }
    /// Leaves the player with exactly the first cards of the catalog.
    static void ownCards(int count) {
        // The set is emptied first so that the count is exact, and the change is announced once,
        // after the last card is in.
        player().OwnedCardSids.clear();
        for (int i = 0; i < count; ++i) player().OwnedCardSids.add(sid(i));
        player().NotifyChanged();
    }
    static int sid(int catalogIndex) { return cardCatalog().at(catalogIndex)->Sid; }
};

TEST_F(Workshop, EnhancingCostsWhatItShowsAndGivesThePreviewedExp) {
    const WeaponRef target = weapon(0), material = weapon(kFirstSpare);
    EXPECT_FALSE(shown("RightMatBox/WSlot_0_1/Icon")) << "equipped and better weapons are no material";
    tap("RightMatBox/WSlot_0_0");
    // A tap on the forge's slot takes the material back, so it has to be chosen a second time for
    // the steps below.
    tap("UP01_MatSlot");
    EXPECT_EQ(view().MatInstId, "");
    tap("RightMatBox/WSlot_0_0");
    tap("MatLuck/Chk");
    tap("Prev_2");
    EXPECT_THAT(text("TargetNm"), HasSubstr("(+16)"));
    const std::string preview = text("ExpVal");

    // Nine is one short of the ten needed. The refusal must leave the gold and the chosen material
    // alone, and buying a pack of ten then gives 9 + 10 = 19.
    change(player().LuckGearCount, 9);
    EXPECT_EQ(goldSpentBy("DoEnhanceBtn"), 0);
    EXPECT_EQ(toast(), "Không đủ 10 Ổn Áp!");
    EXPECT_EQ(view().MatInstId, material->InstanceId);
    EXPECT_FALSE(shown("UP01_SuccessOverlay"));
    EXPECT_EQ(goldSpentBy("MatLuck/Buy"), 4000);
    EXPECT_EQ(text("MatLuck/Count"), "19/10");

    // These are read before the tap, which changes them: 19 luck gears become 9, and the steel
    // falls by 20.
    const int fee = numberIn("FeeBox"), steel = player().SteelCount, oil = player().TranslationGearCount;
    EXPECT_EQ(goldSpentBy("DoEnhanceBtn"), fee);
    EXPECT_EQ(text("MatLuck/Count"), "9/10");
    EXPECT_EQ(text("MatSteel/Count"), format("{0}/20", steel - 20));
    // The material brings no experience of its own, so no oil is used up.
    EXPECT_EQ(player().TranslationGearCount, oil);
    EXPECT_THAT(preview, HasSubstr(format("→ +{0}:  0 (+{1})", target->RefitLevel, target->RefitExp)));
    EXPECT_THAT(text("TargetNm"), HasSubstr(format("(+{0})", target->RefitLevel)));
    EXPECT_FALSE(player().Weapons().FindWeaponInstance(material->InstanceId));

    // The pop-up survives a rebuild, waits while the workshop is left, and ends by itself.
    run(1);
    tap("Prev_3");
    // Held across the change of page, to see that the hero wearing the tried-on level is gone and
    // not just hidden.
    const eng::Ref<eng::Object> glowingHero = FindShowroom()->Stage.Hero();
    tap("NavTab_1");
    EXPECT_EQ(player().PreviewRefitLevelOverride, -1);
    EXPECT_FALSE(glowingHero);
    // These two seconds away don't count for the pop-up. It has been seen for one second before
    // and ends within the next one after the return.
    run(2);
    tap("NavTab_4");
    EXPECT_TRUE(shown("UP01_SuccessOverlay"));
    run(1);
    EXPECT_FALSE(shown("UP01_SuccessOverlay"));

    tap("Prev_3");
    const eng::Ref<eng::Object> heroInAnotherMachine = FindShowroom()->Stage.Hero();
    tap("EnhSub_3");
    EXPECT_FALSE(heroInAnotherMachine) << "the gems' page shows no refit either";
}

TEST_F(Workshop, AMaterialWithExpSwitchesTheOilOnAndAFullTargetShowsNoPreview) {
    // Having a refit level puts this equipped weapon first among the materials. Choosing it ticks
    // the oil, but enhancing with it is refused at no cost.
    weapon(1)->RefitLevel = 2;
    player().NotifyChanged();
    tap("RightMatBox/WSlot_0_0");
    EXPECT_TRUE(shown("MatTrans/Chk/Mark"));
    EXPECT_EQ(goldSpentBy("DoEnhanceBtn"), 0);
    EXPECT_THAT(toast(), HasSubstr("vũ khí đang trang bị làm nguyên liệu"));

    change(weapon(0)->RefitLevel, MaxRefitLevel);
    EXPECT_THAT(text("ExpVal"), HasSubstr("(100%)"));
    EXPECT_FALSE(shown("ExpPreviewFill"));
    EXPECT_EQ(text("Bulb_0"), "+11");
    // One weapon can't be both, so making it the target has to empty the material's slot.
    tap("LeftWpnBox/WSlot_0_1");
    EXPECT_EQ(view().MatInstId, "") << "the material became the target";
    tap("UP01_TargetSlot");
    EXPECT_THAT(text("WpnName"), HasSubstr(weapon(1)->DisplayName));
}

TEST_F(Workshop, TheOilGoesWithTheMaterial) {
    // With the target's grade the second spare weapon is no longer too good to be a material,
    // which the third case needs.
    player().WeaponInventory[kFirstSpare + 1]->Grade = weapon(0)->Grade;
    const struct {
        const char* Name;
        std::vector<std::string> Taps;
    } ways[] = {{"taken back", {"RightMatBox/WSlot_0_0"}},
                {"taken off the forge", {"UP01_MatSlot"}},
                {"another one chosen", {"RightMatBox/WSlot_0_1"}},
                {"made the target", {"LeftWpnBox/WSlot_1_0"}},
                {"emptied", {"EnhSub_2", "DoInheritWeaponBtn", "EnhSub_0"}},
                {"used up", {"LeftWpnBox/WSlot_0_0", "RightMatBox/WSlot_0_0", "DoEnhanceBtn"}}};
    for (const auto& [name, taps] : ways) {
        // The cases share one inventory. Each round gives the material its levels back, returns
        // the target to the first slot and drops the old material, since a case such as "emptied"
        // has moved them.
        weapon(kFirstSpare)->RefitLevel = 2;
        view().TargetInstId = idInSlot(0);
        view().RemoveMaterial();
        player().NotifyChanged();
        tap("RightMatBox/WSlot_0_0");
        EXPECT_TRUE(shown("MatTrans/Chk/Mark"));
        for (const std::string& path : taps) tap(path);
        EXPECT_FALSE(shown("MatTrans/Chk/Mark")) << name;
    }
}

TEST_F(Workshop, TriedOnLevelsShowTheWeaponAfterAGesture) {
    tap("Pose_Victory");
    // Without this check the last line would also pass if the gesture had left the weapon in the
    // hand.
    ASSERT_FALSE(FindShowroom()->Stage.RightSocket()->activeInHierarchy());
    tap("Prev_1");
    EXPECT_TRUE(FindShowroom()->Stage.RightSocket()->activeInHierarchy());
}

TEST_F(Workshop, EachGridTurnsItsOwnPage) {
    for (int i = 0; i < 10; ++i) player().Weapons().AddWeaponInstance({.Resource = weapon(0)->Resource});
    player().NotifyChanged();
    tap("RightMatBox/PgR");
    // The two page labels are joined: the left grid is still at 1/2 while the right one has gone
    // to 2/2.
    EXPECT_EQ(text("LeftWpnBox/PgT") + text("RightMatBox/PgT"), "1/22/2");
    EXPECT_FALSE(usable("RightMatBox/PgR"));
    tap("LeftWpnBox/PgR");
    tap("LeftWpnBox/WSlot_0_0");
    // The first cell of the second page holds weapon 9, counted from zero, so nine weapons come
    // before it.
    EXPECT_EQ(view().TargetInstId, weapon(9)->InstanceId);

    // This removes the chosen target and the second page with it. The view has to fall back to the
    // one page left and to the weapon in the first slot.
    player().WeaponInventory.resize(kFirstSpare);
    player().NotifyChanged();
    EXPECT_EQ(text("LeftWpnBox/PgT"), "1/1");
    EXPECT_EQ(view().TargetInstId, idInSlot(0));
}

TEST_F(Workshop, ADoubleTapBuysTwiceOrIsRefusedWhole) {
    const int oil = player().TranslationGearCount;
    // A pack of five costs 4000, so 11,999 pays for two: 3999 gold is left, ten oil are added and
    // the third tap changes nothing.
    change(player().LocalGold, 11'999);
    for (int i = 0; i < 3; ++i) tap("MatTrans/Buy");
    EXPECT_EQ(player().LocalGold, 3999);
    EXPECT_EQ(player().TranslationGearCount, oil + 10);

    // A change from the service between press and release.
    change(player().LocalGold, 50'000);
    // The announcement rebuilds the page while the finger is down. The release must then not count
    // as a click on the new button, so neither gold nor experience moves.
    const glm::vec2 finger = press("DoEnhanceBtn");
    player().NotifyChanged();
    release(finger);
    EXPECT_EQ(player().LocalGold, 50'000);
    EXPECT_EQ(weapon(0)->RefitExp, 0);
}

TEST_F(Workshop, FusionRollsInRangeAndTheLockKeepsTheAttribute) {
    tap("EnhSub_1");
    tap("WSlot_1_0");
    const WeaponRef target = weapon(4);
    EXPECT_EQ(text("MastLbl"), "Chưa ghép thuộc tính phụ");
    // Six locks are one too few, but this weapon has no attribute to keep yet, so the first fusion
    // goes through with the lock ticked.
    change(player().PropertyLockCount, 6);
    tap("FusLock/Chk");
    const int fee = numberIn("FeeBox");
    EXPECT_EQ(goldSpentBy("DoFuseBtn"), fee);
    EXPECT_TRUE(shown("UP02_SuccessOverlay"));
    EXPECT_EQ(text("MastLbl"), "Độ thuần thục: 25%");
    const WeaponFusionAttrDef& rolled = AllWeaponFusionAttrs.at(target->FusionAttrType);
    // Which attribute comes out is random, so its value is checked against the limits of the one
    // that was rolled, both included.
    EXPECT_GE(target->FusionAttrValue, rolled.MinValue);
    EXPECT_LE(target->FusionAttrValue, rolled.MaxValue);
    EXPECT_THAT(text("A_Mid"), HasSubstr(std::string(rolled.Name)));

    // Now there is an attribute to keep, and the same six locks are refused.
    EXPECT_EQ(goldSpentBy("DoFuseBtn"), 0);
    EXPECT_EQ(toast(), "Không đủ 7 Khóa Chỉ Số!");
    EXPECT_EQ(goldSpentBy("FusLock/Buy"), 3500);
    EXPECT_EQ(goldSpentBy("FusAbrasive/Buy"), 2500);
    // A known attribute makes the wheel predictable. Its neighbours are unchanged after the
    // fusion, which shows that the lock held it. The purchase raised the locks from 6 to 13 and
    // the fusion took 7, hence 6/7.
    change(target->FusionAttrType, 0);
    EXPECT_EQ(goldSpentBy("DoFuseBtn"), fee);
    EXPECT_EQ(text("FusLock/Count"), "6/7");
    EXPECT_EQ(text("A_Top") + "|" + text("A_Bot"), "Tốc độ đánh|Chính xác");
    tap("EnhSub_1");
    EXPECT_FALSE(shown("UP02_SuccessOverlay"));
}

TEST_F(Workshop, AFusedAttributeStaysUntilItCouldBeRead) {
    tap("EnhSub_1");
    const glm::vec2 finger = press("DoFuseBtn");
    release(finger);
    // The pauses add up. After 0.3 s the tap is ignored and the mastery stays at 0.25; 0.45 s
    // later, 0.75 s after the first fusion, it counts and gives 0.5. Both ratios are exact in
    // binary, so they can be compared directly.
    for (const auto& [pause, mastery] : {std::pair(0.3f, 0.25f), {0.45f, 0.5f}}) {
        eng::forceLayout(); // these frames aren't drawn
        run(pause);
        tapAt(finger);
        EXPECT_EQ(weapon(0)->FusionMasteryRatio, mastery) << pause;
    }
}

TEST_F(Workshop, OnlyWhatThePlayerChoseIsInheritedOrEnhanced) {
    weapon(kFirstSpare)->RefitLevel = 6;
    weapon(kFirstSpare + 1)->RefitLevel = 2;
    // Enough for two inheritances at five oil each, so the second one can't be refused for want of
    // oil.
    change(player().TranslationGearCount, 10);
    tap("EnhSub_2");
    tap("EnhSub_0");
    EXPECT_EQ(view().TargetInstId, idInSlot(0));
    EXPECT_EQ(view().MatInstId, "") << "a look at the other page chose it";

    tap("EnhSub_2");
    // The destination is the player's choice here, while the source is still the one that the page
    // suggests.
    tap("InhDstCol/WSlot_0_1");
    tap("DoInheritWeaponBtn");
    const int exp = weapon(1)->RefitExp;
    EXPECT_GT(exp, 0);
    EXPECT_THAT(text("InhPreviewBox"), HasSubstr("Hãy chọn Súng Nguồn"));
    // The second spare weapon still has experience, yet it must not step in for the emptied source
    // until it is tapped.
    tap("DoInheritWeaponBtn");
    EXPECT_THAT(toast(), HasSubstr("chưa có kinh nghiệm"));
    EXPECT_EQ(weapon(1)->RefitExp, exp);
    tap("InhSrcCol/WSlot_0_1");
    EXPECT_THAT(text("InhPreviewBox"), HasSubstr("(+2 → +0)"));
}

TEST_F(Workshop, InheritingMovesThePreviewedExp) {
    tap("EnhSub_2");
    // No weapon has any experience yet, so there is nothing to pass on.
    tap("DoInheritWeaponBtn");
    EXPECT_THAT(toast(), HasSubstr("chưa có kinh nghiệm"));

    const WeaponRef source = weapon(kFirstSpare), destination = weapon(1);
    change(source->RefitLevel, 6);
    tap("InhDstCol/WSlot_0_1");
    const std::string preview = text("InhPreviewBox");
    // One short of five, so the first attempt leaves the source at +6. A pack of five makes nine,
    // and the inheritance leaves 4/5 without taking gold.
    change(player().TranslationGearCount, 4);
    tap("DoInheritWeaponBtn");
    EXPECT_EQ(source->RefitLevel, 6);
    tap("InhOilMat/Buy");
    EXPECT_EQ(goldSpentBy("DoInheritWeaponBtn"), 0);
    EXPECT_EQ(text("InhOilMat/Count"), "4/5");
    EXPECT_EQ(source->RefitLevel, 0);
    EXPECT_THAT(preview, HasSubstr(format("(+0 → +{0} • +{1:N0} EXP)", destination->RefitLevel,
                                          destination->RefitExp)));

    // With a single weapon left there is no pair of source and destination.
    player().WeaponInventory.resize(1);
    player().NotifyChanged();
    tap("DoInheritWeaponBtn");
    EXPECT_EQ(toast(), "Vui lòng chọn Súng Nguồn và Súng Đích!");
}

TEST_F(Workshop, GemsAreDrilledEmbeddedRemovedAndCompounded) {
    // With one card there is no next one to pick, and at the end none to inherit from.
    ownCards(1);
    tap("EnhSub_3");
    EXPECT_FALSE(shown("PickNext"));
    change(player().SocketDrillCount, 0);
    // Enough for one drill at 50 stars. The second tap is refused, leaves 49 and announces no
    // change, so the counter stays at one.
    change(player().LocalStars, 99);
    int changes = 0;
    const auto counted = player().OnSystemsChanged.subscribe([&] { ++changes; });
    tap("BtnBuyDrill");
    tap("BtnBuyDrill");
    EXPECT_EQ(toast(), "Không đủ 50 Sao (LX)!");
    EXPECT_EQ(player().LocalStars, 49);
    EXPECT_EQ(changes, 1) << "the purchase is saved";
    EXPECT_EQ(goldSpentBy("Drill_4"), 0);
    EXPECT_EQ(goldSpentBy("Drill_2"), 5000);
    EXPECT_EQ(text("SocketState_2"), "Đang chọn");

    tap("Gem_3_3");
    EXPECT_EQ(goldSpentBy("BtnKham"), 0);
    tap("Gem_3_2");
    EXPECT_EQ(goldSpentBy("BtnCompoundGem"), 0);
    const int fee = numberIn("FeeBox");
    EXPECT_EQ(goldSpentBy("BtnKham"), fee);
    EXPECT_EQ(goldSpentBy("BtnKham"), 0) << "the socket is filled";
    EXPECT_EQ(text("Attr_STA/V"), "+34") << "with the 5 % of the first boss";
    // One gem is in the socket and one is left. The removal brings the first back and compounding
    // the level below adds another, which makes the x3 further down.
    EXPECT_EQ(text("Gem_3_2"), "Lv2 x1");
    change(player().UnbindCardCount, 0);
    tap("Remove_2");
    EXPECT_EQ(toast(), "Hết Thuốc Gỡ Ngọc!");
    change(player().UnbindCardCount, 1);
    tap("Remove_2");
    tap("Gem_3_1");
    EXPECT_EQ(goldSpentBy("BtnCompoundGem"), 2000);
    EXPECT_EQ(text("Gem_3_2"), "Lv2 x3");

    tap("TabKeThua");
    tap("BtnCycleSource");
    EXPECT_EQ(toast(), "Cần ít nhất 2 Thẻ Avatar để kế thừa!");
}

TEST_F(Workshop, GemsGoIntoTheCardThatCountsInTheFight) {
    // Asks for the fighting card anew at each call, so the same expression follows the selection
    // made in the loop.
    const auto bonus = [] { return player().Stats().GetBonusMaxHp(SelectedCardSid(battle().Setup())); };
    ASSERT_EQ(battle().Setup().SelectedAvatarCardIndex, -1);
    const float withoutGems = bonus();
    tap("EnhSub_3");
    for (const int card : {-1, 4}) {
        SCOPED_TRACE(card);
        FindShowroom()->Stage.SelectAvatarCard(card);
        // The page is opened again after the selection, so that it takes up the new card. Card 4
        // starts without a bonus although the first round has filled a socket elsewhere.
        tap("EnhSub_3");
        EXPECT_EQ(bonus(), withoutGems);
        tap("BtnKham");
        EXPECT_GT(bonus(), withoutGems);
    }
}

TEST_F(Workshop, GemsPassFromCardToCardInBothViews) {
    ownCards(3);
    const auto gemOn = [](int card) { return player().CardEmbeddedGems[sid(card)][0]; };
    tap("EnhSub_3");
    tap("Gem_1_2");
    tap("BtnKham");
    // Gem_1_2 is stored as 12, and an empty socket as 0.
    ASSERT_EQ(gemOn(0), 12);
    tap("PickCard_1");
    tap("TabKeThua");
    tap("BtnCycleSource");
    // From card 0 the source moves past the target, card 1, to card 2. That one has no gems, so
    // nothing is charged; the next step comes round to card 0, which has one.
    EXPECT_THAT(text("BtnCycleSource"), HasSubstr(cardCatalog()[2]->DisplayName)) << "the target is skipped";
    EXPECT_EQ(goldSpentBy("BtnInheritGems"), 0);
    tap("BtnCycleSource");
    EXPECT_EQ(goldSpentBy("BtnInheritGems"), 5000);
    EXPECT_EQ(gemOn(1), 12);

    tap("EnhSub_2");
    tap("InhMode_1");
    tap("CardDstCol/CRow_2");
    tap("CardSrcCol/CRow_1");
    const int fee = numberIn("CardInhFee");
    EXPECT_EQ(goldSpentBy("DoInheritCardGemsBtn"), fee);
    // The first tap emptied card 1, so a repeat finds nothing to move and costs nothing.
    EXPECT_EQ(goldSpentBy("DoInheritCardGemsBtn"), 0);
    EXPECT_EQ(gemOn(1), 0);
    EXPECT_EQ(gemOn(2), 12);

    // Comes last because the steps above need the cards. Both pages have to cope with an empty
    // catalog.
    cardCatalog().clear();
    tap("InhMode_1");
    EXPECT_FALSE(shown("CardInhCenter"));
    tap("EnhSub_3");
    EXPECT_EQ(text("TargetName"), "Thẻ Đích");
}

TEST_F(Workshop, SalvageTakesSpareWeaponsAndSurvivesARebuildWhileScrolling) {
    const WeaponRef starter = weapon(kFirstSpare), spare = weapon(kFirstSpare + 1);
    starter->IsStarter = true;
    // No page has this number. The rebuild has to settle on a real one instead of showing nothing.
    view().SubTab = static_cast<WorkshopPage>(7);
    player().NotifyChanged();
    EXPECT_EQ(view().SubTab, WorkshopPage::Salvage);
    EXPECT_FALSE(shown("Dec_" + idInSlot(0)));
    tap("Dec_" + starter->InstanceId + "/DecBtn");
    EXPECT_THAT(toast(), HasSubstr("Tân Thủ"));

    // The finger goes down on a row and drags by 40, and the list is rebuilt in mid-drag. Three
    // weapons must still be listed after the release.
    const glm::vec2 finger = press("Dec_" + spare->InstanceId + "/IconWell") + glm::vec2(0, 40);
    eng::feed::touch(0, eng::TouchPhase::Moved, finger);
    run(0.05f);
    player().NotifyChanged();
    release(finger);
    EXPECT_THAT(text("SalvageHdr"), HasSubstr("(3 khẩu)"));

    const int steel = player().SteelCount;
    tapTwice("Dec_" + spare->InstanceId + "/DecBtn"); // the next weapon's button moves there
    EXPECT_THAT(toast(), HasSubstr(format("+{0} Thép Xịn", player().SteelCount - steel)));
    EXPECT_THAT(text("SalvageHdr"),
                HasSubstr(format("(2 khẩu)   •   Đang có: Thép Xịn {0:N0}", player().SteelCount)));
}

TEST_F(Workshop, TheSalvageListStaysWhereItWas) {
    // Makes the list long enough to scroll, so that a jump back to its start would be noticed.
    for (int i = 0; i < 20; ++i)
        player().Weapons().AddWeaponInstance({.Resource = "smg_05", .DisplayName = "Spare", .Subtype = 1});
    view().SubTab = WorkshopPage::Salvage;
    player().NotifyChanged();
    const std::size_t before = player().WeaponInventory.size();
    // The newest weapon is the last of the inventory. After it is salvaged the position has to
    // stay close to 0, where this row was tapped.
    tap("Dec_" + player().WeaponInventory.back()->InstanceId + "/DecBtn");
    run(0.1f);
    EXPECT_EQ(player().WeaponInventory.size(), before - 1);
    EXPECT_LT(find("SalvageShell")->getAllInSubtree<eng::ScrollView>().at(0)->position(), 0.1f);
}

} // namespace
