/*
 * Brings the shop, the card editor, the chests, the pets and the rankings into chosen states and
 * takes a picture of each. The taps build on each other, so a picture depends on all the steps
 * before it in its test. Most states go through look, which hides the toasts, lets half a second
 * pass and takes two formats; picture is called directly where one format or another wait is
 * wanted. The assertions here only make sure that the wanted state is reached before the picture
 * is taken.
 */
#include "devhooks/collection_hooks.h"
#include "engine/text.h"
#include "models/animation/skeleton_animator.h"
#include "tests/app/shop/collection_fixture.h"
#include "ui/lobby/shop/chest_popups.h"
#include "ui/routes/ranking.h"
#include "ui/routes/shop.h"

#include <utility>
#include <vector>

using namespace lumivex;

namespace {

using CollectionPictures = CollectionTest;

TEST_F(CollectionPictures, Shop) {
    openShop();
    // The sub-tabs have to follow the filter that shows them: ShopSpecSub_1 comes after ShopF_5,
    // and the two ShopAccSub buttons after ShopF_2.
    for (const auto& [button, name] : {std::pair{"ShopF_0", "weapons"},
                                       {"ShopF_5", "special"},
                                       {"ShopSpecSub_1", "special_none"},
                                       {"ShopF_6", "medicine"},
                                       {"ShopF_3", "books"},
                                       {"ShopF_4", "chests"},
                                       {"ShopF_2", "rings"},
                                       {"ShopAccSub_1", "pets"},
                                       {"ShopAccSub_2", "badges"}}) {
        tap(button);
        look(eng::format("shop_{0}", name));
    }
}

TEST_F(CollectionPictures, Cards) {
    tap("NavTab_2");
    look("cards_deck");
    tap("Pg_3");
    look("cards_deck_rare");
    tap("BtnAvatarTao");
    tap("BtnWorkshopRandom");
    tap("BtnWorkshopNextEmotion");
    tap("PcEmotionBtn_7");
    look("cards_checkout");
    tap("BtnCommitCustomAvatarCard");
    look("cards_deck_custom");
}

class EditorPictures : public CollectionTest, public testing::WithParamInterface<int> {};

TEST_P(EditorPictures, EveryPageOfAMainTab) {
    // The test parameter is the index into this table. Its rows number the sub-tabs from 1 to 18
    // without a gap, so no two pages write to the same picture name.
    const std::vector<int> partsByTab[] = {
        {1}, {2, 3, 4, 5, 6, 7, 8}, {9, 10, 11, 12, 13}, {14}, {15, 16, 17, 18}};
    tap("NavTab_2");
    tap("BtnAvatarTao");
    tap("BtnWorkshopRandom");
    tap(eng::format("PcAvatarMainTab_{0}", GetParam()));
    for (const int part : partsByTab[GetParam()]) {
        tap(eng::format("PcAvatarSubTab_{0}", part));
        tap("PartTile_1");
        // The format pads to two digits, so part 3 gives cards_editor_03 and the pictures sort in
        // page order.
        look(eng::format("cards_editor_{0:00}", part));
    }
}
// The end of the range is excluded, so the values are 0 to 4, one for each row of partsByTab. A
// larger range would read past the table.
INSTANTIATE_TEST_SUITE_P(, EditorPictures, testing::Range(0, 5));

TEST_F(CollectionPictures, OlderStudio) {
    openStudio();
    look("cards_studio");
}

TEST_F(CollectionPictures, BeardsAndTrinkets) {
    tap("NavTab_2");
    tap("BtnAvatarTao");
    for (const int tile : {1, 2}) {
        for (const auto& [tab, parts] : {std::pair{4, std::vector{15, 16, 17, 18}}, {1, {2, 3, 7, 6}}}) {
            tap(eng::format("PcAvatarMainTab_{0}", tab));
            for (const int part : parts) {
                tap(eng::format("PcAvatarSubTab_{0}", part));
                // Some kinds of parts are worn in several layers, so the second round taps tile 0
                // before it picks tile 2.
                if (tile > 1) tap("PartTile_0");
                tap(eng::format("PartTile_{0}", tile));
            }
        }
        run(1.5f);
        picture(eng::format("cards_beard_{0}", tile));
    }
    tap("BtnWorkshopZoom");
    run(1.5f);
    picture("cards_trinkets");
}

TEST_F(CollectionPictures, PetsAndChests) {
    tap("NavTab_5");
    look("chests_tab");
    tap("BtnOpen1");
    look("chests_missing");
    CloseActiveModal();
    tap("BtnBuyKeys");
    look("chests_keys");
    CloseActiveModal();
    tap("SubTabPets");
    tap("Main");
    look("pets_tab");
}

TEST_F(CollectionPictures, ChestResults) {
    // One single and one tenfold opening use 11 of these 20 chests and keys, so neither runs into
    // the request for more.
    player().OwnedChestCounts[0] = player().OwnedChestKeyCounts[0] = 20;
    OpenPcChestMachineModal(0);
    look("chests_modal");
    tap("BtnOpen1");
    look("chests_one");
    tap("BtnConfirm");
    tap("BtnOpen10");
    look("chests_ten");
    tap("BtnConfirm");
    tap("BtnToggleRewards");
    look("chests_modal_closed");
    // Exactly enough for the one tenfold opening of the chest that is selected next.
    player().OwnedChestCounts.back() = player().OwnedChestKeyCounts.back() = 10;
    tap("ChestDrawer_ruong_canh");
    tap("BtnOpen10");
    look("chests_wings");
    DebugOpenTab5ChestsAndPreviewForVerification(ui(), true);
    look("chests_reveal");
    OpenChestPreviewModal(ui().Modals(), 2);
    look("chests_preview");
}

TEST_F(CollectionPictures, Rankings) {
    tap("NavTab_6");
    tap("RankBoard_0");
    // The rows appear once the board is there, so the taps on a row have to wait for them.
    ASSERT_TRUE(runUntil([] { return shown("RankRow_3"); }));
    look("ranking_throne");
    tap("RankRow_1");
    tap("RankWeapon_0");
    look("ranking_weapon");
    OpenMilitaryRankModal();
    look("ranking_military");
}

TEST_F(CollectionPictures, SeatedVariants) {
    tap("NavTab_6");
    // New scores may replace the hero at any time.
    const auto animator = [&] { return DebugRank3DHeroGo(ui())->getInSubtree<PdeSkeletonAnimator>(); };
    for (const std::string variant : {"gaddi_idle01", "gaddi_idle02", "gaddi_idle03"}) {
        const auto plays = [&] { return animator()->ActiveClipName().find(variant) != std::string::npos; };
        // Steps the animation directly until the wanted clip comes up. The limit of 200 steps, 20
        // seconds of animation, turns an idle that never plays into a failure instead of an
        // endless loop.
        for (int step = 0; step < 200 && !plays(); ++step) animator()->StepAnimation(0.1f);
        ASSERT_TRUE(plays()) << variant;
        run(0.6f);
        picture("ranking_" + variant);
    }
}

} // namespace
