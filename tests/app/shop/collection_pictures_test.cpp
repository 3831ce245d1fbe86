#include "devhooks/collection_hooks.h"
#include "engine/text.h"
#include "tests/app/shop/collection_fixture.h"
#include "ui/lobby/cards/card_studio.h"
#include "ui/lobby/shop/chest_popups.h"
#include "ui/widgets/widget_factory.h"

using namespace lumivex;

namespace {

using CollectionPictures = CollectionTest;

TEST_F(CollectionPictures, Shop) {
    openShop();
    for (const auto& [button, name] : {std::pair{"ShopF_0", "weapons"},
                                       {"ShopF_5", "special"},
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
    tap("BtnAvatarTao");
    tap("BtnWorkshopRandom");
    for (int tab = 0; tab < 5; ++tab) {
        tap(eng::format("PcAvatarMainTab_{0}", tab));
        tap("PartTile_1");
        look(eng::format("cards_editor_{0}", tab));
    }
    tap("PcAvatarMainTab_1");
    tap("PcAvatarSubTab_2");
    look("cards_editor_eyes");
    tap("BtnWorkshopNextEmotion");
    tap("PcEmotionBtn_7");
    look("cards_checkout");
    tap("BtnCommitCustomAvatarCard");
    look("cards_deck_custom");

    const auto panel = find("LobbyRightPanel");
    ClearChildren(panel);
    BuildTab2AvatarStudio(*panel, ui().Lobby());
    picture("cards_studio");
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

    player().OwnedChestCounts[0] = player().OwnedChestKeyCounts[0] = 20;
    OpenPcChestMachineModal(0);
    look("chests_modal");
    tap("BtnOpen10");
    look("chests_ten");
    DebugOpenTab5ChestsAndPreviewForVerification(ui(), true);
    look("chests_reveal");
    OpenChestPreviewModal(ui().Modals(), 2);
    look("chests_preview");
}

TEST_F(CollectionPictures, Rankings) {
    tap("NavTab_6");
    tap("RankBoard_0");
    ASSERT_TRUE(runUntil([] { return shown("RankRow_3"); }));
    look("ranking_throne");
    tap("RankRow_1");
    tap("RankWeapon_0");
    look("ranking_weapon");
    OpenMilitaryRankModal();
    look("ranking_military");
}

} // namespace
