/*
 * Plays through the shop, the chests, the pets, the avatar cards and the rankings as a player
 * would, against the service of the fixture. Most tests tap widgets by name, then compare the
 * texts on the screen with the player's state. Tests of lasting results save the profile, restart
 * the client, sign in again and compare once more. Where a state is hard to reach by tapping, the
 * test writes it into the player or the catalog first, and such a value has to be set before the
 * tap that depends on it.
 */
#include "avatar/card_portraits.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/catalogs/card_catalog.h"
#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "devhooks/collection_hooks.h"
#include "engine/text.h"
#include "net/cloud/profile_sync.h"
#include "progression/cards/avatar_cards.h"
#include "progression/cards/diy_appearance.h"
#include "progression/chests/chest_rewards.h"
#include "progression/items/quick_items.h"
#include "progression/shop/purchases.h"
#include "progression/social/online_world.h"
#include "progression/weapons/arsenal.h"
#include "tests/app/shop/collection_fixture.h"
#include "tests/support/run_until.h"
#include "tests/support/scripted_client.h"
#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/shop/chest_popups.h"
#include "ui/palette.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/ranking.h"
#include "ui/routes/shop.h"

#include <gmock/gmock.h>

using namespace lumivex;
using testing::HasSubstr;

namespace {

// Chests and Pets are other names for this fixture and Cards derives from it, so a change to these
// helpers reaches all four groups of tests.
class Shop : public CollectionTest {
protected:
    /// The name of the n-th card on the page.
    static std::string cardName(int place, std::string_view grid = "ShopBalanced2x3Grid") {
        // Places count from 0: in a grid of two by three, 5 is the last card.
        return find(grid)->child(place)->name();
    }
    /// The last number on a widget, as a player reads it.
    static int lastNumber(std::string_view path) {
        // Without the commas "Giá: 1,200 Vàng" ends in the digits 1200. The end is the position
        // after the last digit and the start the one after the last character before it that isn't
        // a digit. A text without any digit makes stoi throw.
        const std::string shownText = eng::replaceAll(text(path), ",", "");
        const std::size_t end = shownText.find_last_of("0123456789") + 1;
        const std::size_t start = shownText.find_last_not_of("0123456789", end - 1) + 1;
        return std::stoi(shownText.substr(start, end - start));
    }
    /// Taps the button and checks that it took the gold that `pricePath` showed.
    static void buy(const std::string& button, const std::string& pricePath) {
        // The price is read before the tap, because the purchase may redraw the card or change the
        // label of its button.
        const int expected = player().LocalGold - lastNumber(pricePath);
        // One purchase has to raise Saved exactly once. The subscription lasts until the end of
        // this function, so each call counts only its own saves.
        int saves = 0;
        const eng::Subscription saved = player().Saved.subscribe([&] { ++saves; });
        tap(button);
        EXPECT_EQ(player().LocalGold, expected) << button;
        EXPECT_EQ(saves, 1) << button;
    }
    static void saveToCloud() {
        // Waits until the save is finished. A restart right after a save that is still under way
        // could come back with the older profile.
        Await(LumivexCloudOnlineService::Instance()->Profile().SaveProfileToCloudAsync());
    }
};

TEST_F(Shop, SellsEachKindAtTheShownPriceAndKeepsItOverARestart) {
    openShop();
    // The discount is put in after the shop has had its answer. The purchases are checked against
    // the price on the card and not against fixed numbers, so they fail when the shown price and
    // the charged one differ.
    LumivexCloudOnlineService::Instance()->State().LiveServerConfig.shopDiscountPercent = 10;
    tap("RarJump_1");
    tap("RarJump_2");
    const std::string card = find("ShopBalanced2x3Grid")->children().back()->name();
    const std::size_t weapons = player().WeaponInventory.size();
    buy(card + "/Buy", card + "/Pr");
    ASSERT_EQ(player().WeaponInventory.size(), weapons + 1);
    // Compared by folder token, because the inventory holds a resource and the loadout an id. The
    // new weapon is in hand without a separate tap.
    const std::string weapon = ExtractWeaponFolderToken(player().WeaponInventory.back()->Resource);
    EXPECT_EQ(ExtractWeaponFolderToken(game().Showroom.Battle.State().Loadout->EquippedWeaponId()), weapon);
    EXPECT_EQ(text(card + "/Buy"), "MUA THÊM");

    tap("ShopF_2");
    EXPECT_EQ(text("ShopAccSub_0"), "Nhẫn Chiến Thuật (2)");
    buy("Shop_602/Buy", "Shop_602/Pr");
    tap("Shop_602/EqRing2");
    EXPECT_EQ(text("Shop_602/RarityPill"), "ĐANG Ô 2");
    tap("ShopAccSub_1");
    buy("Shop_95002/Buy", "Shop_95002/Pr");
    const std::string pet = player().EquippedPetId;
    // Once the pet is owned, the same button takes it off and puts it on again. The second tap is
    // needed for the check after the restart, which expects it to be worn.
    tap("Shop_95002/Buy");
    EXPECT_EQ(player().EquippedPetId, "");
    tap("Shop_95002/Buy");
    tap("ShopAccSub_2");
    buy("Shop_613/Buy", "Shop_613/Pr");

    tap("ShopF_3");
    // Books and medicines show the price on the buying button itself, so both paths are the same.
    buy("ShopBook_4/BuyBk", "ShopBook_4/BuyBk");
    tap("ShopF_6");
    // The id is the widget's name without its first eight characters. Renaming these cards would
    // break the count that is looked up with it.
    const std::string medicine = cardName(5, "ShopMedicine2x3Grid"), medicineId = medicine.substr(8);
    buy(medicine + "/BuyMed", medicine + "/BuyMed");
    tap(medicine + "/QuickEq");
    EXPECT_THAT(text(medicine + "/QuickEq"), HasSubstr("ĐANG Ô"));
    const int medicines = player().BattleItems().GetBattleMedicineCount(medicineId),
              gold = player().LocalGold;

    saveToCloud();
    comeBack();
    EXPECT_EQ(player().LocalGold, gold);
    EXPECT_EQ(ExtractWeaponFolderToken(game().Showroom.Battle.State().Loadout->EquippedWeaponId()), weapon);
    EXPECT_EQ(player().EquippedRingSlot2, "ring07_indie");
    EXPECT_EQ(player().EquippedPetId, pet);
    EXPECT_EQ(player().EquippedBadgeRes, "badge12");
    EXPECT_EQ(player().CommonBossBookCount, 1);
    EXPECT_EQ(player().BattleItems().GetBattleMedicineCount(medicineId), medicines);
}

TEST_F(Shop, RefusesWithoutGoldAndEndsATryOnWithItsTab) {
    openShop();
    // Too little for the card, so the purchase has to leave both the gold and the inventory as
    // they were.
    player().LocalGold = 10;
    const std::size_t weapons = player().WeaponInventory.size();
    tap(cardName(1) + "/Buy");
    EXPECT_THAT(toast(), HasSubstr("Không đủ"));
    EXPECT_EQ(player().LocalGold, 10);
    EXPECT_EQ(player().WeaponInventory.size(), weapons);

    tap(cardName(1) + "/TryPreview");
    EXPECT_TRUE(game().Showroom.Shown.TryOn.HasTemporaryTryOnPreview());
    tap("ShopF_5");
    tap("ShopSpecSub_1");
    EXPECT_TRUE(shown("NothingForSale")) << "no melee weapon suits this class";
    // The try-on outlasts a change of filter inside the shop and ends only when another tab is
    // opened.
    EXPECT_TRUE(game().Showroom.Shown.TryOn.HasTemporaryTryOnPreview());
    tap("NavTab_5");
    EXPECT_FALSE(game().Showroom.Shown.TryOn.HasTemporaryTryOnPreview());
}

TEST_F(Shop, ARefusedRingIsNotAnnouncedAndAPropGivesSupplies) {
    openShop();
    tap("ShopF_2");
    tap("Shop_602/Buy");
    run(0.5f); // The next tap is not a double tap.
    ui().Toasts().Hide();
    // The card on the screen still offers the ring that the player no longer has, so the tap
    // reaches a refusal. The old toast was hidden first, so any text now would come from this tap.
    player().OwnedRings.clear();
    // Takes the first slot if its button still offers to wear the ring there, otherwise the
    // second.
    tap(text("Shop_602/EqRing1") == "ĐEO Ô 1" ? "Shop_602/EqRing1" : "Shop_602/EqRing2");
    EXPECT_EQ(toast(), "");

    // The prop is added without a price and is sold for 1,200, the price that a base of 0 stands
    // for.
    ShopItemRecord& prop = game().Content.Shop().ShopItems.emplace_back();
    prop.Sid = 7001;
    prop.ShopTab = ShopItemKind::Prop;
    prop.DisplayName = "Hộp Tiếp Tế";
    ui().Features().Shop.OpenShopView(7, -1, 0, 0);
    // Worked out before the tap: one prop adds 3 chest keys, 12 steel and 10 composite.
    const std::tuple expected(player().ChestKeys + 3, player().SteelCount + 12, player().CompositeCount + 10);
    EXPECT_THAT(text("Shop_7001/Pr"), HasSubstr("Giá: 1,200 Vàng"));
    const int gold = player().LocalGold;
    tap("Shop_7001/Buy");
    EXPECT_EQ(player().LocalGold, gold - 1200);
    EXPECT_EQ(std::tuple(player().ChestKeys, player().SteelCount, player().CompositeCount), expected);
}

TEST_F(Shop, PricesThatArriveUnderAFingerDoNotEatTheTap) {
    openShop();
    const auto oldButton = find("ShopF_3");
    auto& rebuild = LumivexCloudOnlineService::Instance()->Events().LobbyRightContentRebuildRequested;
    // The finger goes down before the rebuild is asked for and comes up after it. If the panel
    // were replaced in between, the release would miss the button that was pressed.
    const glm::vec2 finger = press(cardName(1) + "/TryPreview");
    rebuild.raise();
    run(0.1f);
    release(finger);
    EXPECT_TRUE(game().Showroom.Shown.TryOn.HasTemporaryTryOnPreview());
    run(0.1f);
    // The old button is gone after the release, which shows that the rebuild was put off and not
    // lost.
    EXPECT_FALSE(oldButton);
}

TEST_F(Shop, CorrectsFiltersAndPagesThatDoNotExist) {
    openShop();
    const int fetches = received("/api/online/shop");
    // The old id of the chests leads to the new one and page 99 becomes the last page, 2, as pages
    // count from 0. Sub-filters that don't fit the filter fall back to -1, and a page below 0
    // becomes 0.
    const struct {
        ShopViewState given, corrected;
    } cases[] = {{{kShopChestsOldId, -1, 99}, {kShopChests, -1, 2}},
                 {{kShopWeapons, 1001, -4}, {kShopWeapons, -1, 0}},
                 {{kShopSpecialWeapons, 6, 0}, {kShopSpecialWeapons, -1, 0}},
                 {{7, -1, 3}, {7, -1, 0}}};
    for (const auto& [given, corrected] : cases) {
        ui().Features().Shop.OpenShopView(given.Filter, given.WeaponSubFilter, 0, given.Page);
        const ShopViewState& view = ui().Lobby().Shop;
        EXPECT_EQ(std::tie(view.Filter, view.WeaponSubFilter, view.Page),
                  std::tie(corrected.Filter, corrected.WeaponSubFilter, corrected.Page));
    }
    // Correcting a view must not ask the service for prices again. As this waits for something
    // that should not happen, a passing run takes the full 0.3.
    EXPECT_FALSE(runUntil([&] { return received("/api/online/shop") > fetches; }, 0.3));
}

TEST_F(Shop, TellsTheServiceWhichCurrencyPaidForAChest) {
    openShop();
    tap("ShopF_4");
    const std::string card = cardName(3, "ShopChest2x3Grid");
    // The first round can pay 15000 gold. The second has only 5, so the same button takes 220
    // stars and leaves the gold alone.
    for (const int gold : {100000, 5}) {
        player().LocalGold = gold;
        // The service has to know the balance that was just set before the purchase is reported to
        // it.
        saveToCloud();
        const int stars = player().LocalStars;
        bool answered = false;
        // Subscribed before the tap, so that a quick answer isn't missed.
        const auto heard =
            LumivexCloudOnlineService::Instance()->Events().LobbyHeaderRefreshRequested.subscribe(
                [&] { answered = true; });
        tap(card + "/Buy1");
        ASSERT_TRUE(runUntil([&] { return answered; }));
        auto reports = service.Received();
        // Leaves only the reports of chest purchases, so the last one belongs to this round.
        std::erase_if(reports, [](const auto& item) { return item.path != "/api/online/chests/buy"; });
        EXPECT_THAT(reports.back().body,
                    HasSubstr(gold == 5 ? R"("currency":"stars")" : R"("currency":"gold")"));
        EXPECT_EQ(std::pair(player().LocalGold, player().LocalStars),
                  gold == 5 ? std::pair(gold, stars - 220) : std::pair(gold - 15000, stars));
    }
    // One chest from each round. The fourth card on the page belongs to index 0 of the player's
    // counts, so the place on the page is not the index of the chest.
    EXPECT_EQ(player().OwnedChestCounts[0], 2);
    saveToCloud();
    comeBack();
    EXPECT_EQ(player().OwnedChestCounts[0], 2);
}

TEST_F(Shop, SellsNoChestForAnotherPriceThanItsCardShows) {
    openShop();
    tap("ShopF_4");
    const std::string card = cardName(3, "ShopChest2x3Grid"), price = card + "/Buy1";
    const int gold = player().LocalGold;
    run(0.1f);
    // The catalog changes while the card still shows the old price. The first tap may only renew
    // the label and warn; the second one pays the 40,000 that the player has now seen.
    ApplyLiveChestCatalogFromHotfix({{.Code = "jin", .ChestGoldPrice = 40'000}});
    tap(price);
    EXPECT_EQ(player().LocalGold, gold);
    EXPECT_THAT(toast(), HasSubstr("hãy xem lại giá"));
    EXPECT_EQ(text(price), "Mua x1 (40,000 V)");
    tap(price);
    EXPECT_EQ(player().LocalGold, gold - 40'000);
    // Takes the changed price back, so that it doesn't stay in force after this test.
    ApplyLiveChestCatalogFromHotfix({});
}

using Chests = Shop;

TEST_F(Chests, AskForWhatIsMissingAndOpenOneAndTen) {
    openShop();
    OpenPcChestMachineModal(0);
    // The new account lacks what ten openings need, so the button leads to a request and from
    // there to the shop.
    tap("BtnOpen10");
    EXPECT_THAT(text("PromptText"), HasSubstr("x10"));
    tap("GoToShop");
    EXPECT_TRUE(shown("ShopChest2x3Grid"));

    player().OwnedChestCounts[0] = 12;
    tap(cardName(3, "ShopChest2x3Grid") + "/OpenNow");
    tap("BtnOpen1");
    EXPECT_THAT(text("BuyKey1"), HasSubstr("Sao"));
    const int gold = player().LocalGold;
    tap("BuyKey1");
    // A single key is paid in stars, so the gold must not move.
    EXPECT_EQ(player().LocalGold, gold);
    tap("BtnOpen1");
    EXPECT_TRUE(shown("Drop_0") && !shown("Drop_1"));
    // The last key is spent, so this only brings up the offer of keys and opens nothing. Of the 12
    // chests 1 + 10 are used. Of the keys 1 + 10 + 1 are bought and 11 used. One of each is left.
    tap("BtnOpenAgain");
    tap("BuyKey10");
    tap("BtnBuyKeys");
    tap("BuyKey1");
    tap("BtnOpen10");
    EXPECT_TRUE(shown("Drop_9"));
    tap("BtnConfirm");
    EXPECT_EQ(text("ChestCount"), "x 1");
    EXPECT_EQ(text("KeyCount"), "x 1");

    OpenPcChestMachineModal(1);
    EXPECT_FALSE(ui().Features().Chests.View.OpeningGlow) << "another chest was opened";
    tap("GiftTag_0");
    EXPECT_FALSE(shown("ResultBanner/Tip")) << "there is nothing to touch";
    tap("BtnConfirm");
    tap("BtnMilestone_4");
    EXPECT_TRUE(shown("ResultBanner/Tip"));
    tap("BtnConfirm");
    // A milestone that has been collected stays marked, so it can't be taken for a new one.
    EXPECT_EQ(text("BtnMilestone_4"), "Đã nhận");

    // The tuple holds copies, so the stock from before the restart can be compared with the player
    // who is loaded after it.
    const auto stock = [] {
        return std::tuple(player().OwnedChestCounts, player().OwnedChestKeyCounts,
                          player().WeaponInventory.size(), player().SteelCount, player().LocalGold,
                          player().LocalStars);
    };
    const auto before = stock();
    saveToCloud();
    comeBack();
    EXPECT_EQ(stock(), before);
}

TEST_F(Chests, GiveThingsOfTheirOwnNameAndRarity) {
    LumivexDataManager& content = game().Content;
    for (const PcChestCatalogEntry& chest : *OfficialChestCatalog()) {
        // The chest catalog repeats names and grades that the item tables also hold. This goes
        // through all the featured weapons, so a difference between the two sources shows up here
        // before a player sees two names for one thing.
        for (const PcChestFeaturedWeapon& weapon : chest.FeaturedWeapons) {
            EXPECT_EQ(content.Texts().ResolveShopItemDisplayByResource(weapon.Folder, ""), weapon.Name);
            EXPECT_EQ(content.Grades().ResolveItemAuthenticGrade(weapon.Folder, 2), weapon.Grade);
        }
        for (const PcChestFeaturedWing& wing : chest.FeaturedWings) {
            // Names and grades of wings are looked up by the mesh, so the wing's id has to be
            // turned into it first.
            const std::string worn = content.Texts().ResolveVerifiedWingMeshId(wing.WingId);
            EXPECT_EQ(content.Texts().ResolveShopItemDisplayByResource(worn, ""), wing.Name);
            EXPECT_EQ(content.Grades().ResolveItemAuthenticGrade(worn, 2), wing.Grade) << wing.Name;
        }
    }
}

TEST_F(Chests, KeepTheListScrolledWhenOneIsSelected) {
    tap("NavTab_5");
    tap("ChestDrawer_ruong_canh");
    run(0.1f);
    // The drawer lies two levels below the scroll view. A list that jumped back when the chest was
    // selected would fail the bound on its position.
    const auto scroll = find("ChestDrawer_ruong_canh")->parent()->parent()->get<eng::ScrollView>();
    EXPECT_LT(scroll->position(), 0.4f);
    // One step back from the first page wraps round to the last of four.
    tap("RewardPrev");
    EXPECT_EQ(text("RewardPage"), "4/4");
    tap("RewardCell_0");
    EXPECT_THAT(toast(), HasSubstr("★"));
}

TEST_F(Chests, TheRevealEquipsOnlyWhatTheClassCanUse) {
    const auto reveal = [](const WeaponRef& weapon, std::string_view button) {
        OpenChestRewardRevealModal(ui().Modals(), weapon, 2, "Trống");
        // The label is read before the tap, because the tap closes the card.
        const std::string label = text(button);
        tap(button);
        EXPECT_FALSE(shown("RevealCard"));
        return label;
    };
    const auto inHand = [] {
        return ExtractWeaponFolderToken(game().Showroom.Battle.State().Loadout->EquippedWeaponId());
    };
    const auto win = [](Occupation occupation) {
        // Puts the first weapon of the chest's pool for that class into the inventory without
        // equipping it. The pool's first entry has to exist, as at(0) would throw otherwise.
        const auto item = player().ChestPools().GetOfficialChestPreviewPool(2, occupation).at(0);
        return player().Weapons().AddWeaponInstance({.Sid = item->Sid,
                                                     .Resource = item->Resource,
                                                     .DisplayName = item->DisplayName,
                                                     .Subtype = item->Subtype,
                                                     .OccupationMask = item->OccupationMask});
    };
    const std::string before = inHand();
    // The account plays a Guardian, so one weapon fits and the other does not.
    const WeaponRef own = win(Occupation::Guardian), foreign = win(Occupation::Gunner);
    EXPECT_EQ(reveal(own, "BtnKeep"), "CẤT VÀO KHO");
    EXPECT_EQ(reveal(foreign, "BtnEquipNow"), "LƯU ĐÚNG CLASS");
    EXPECT_EQ(toast(), "Đã cất " + foreign->DisplayName + " vào kho Pháo Thủ!");
    // Without a weapon the dialog takes the path of one that can't be worn, and the toast falls
    // back to a general word and the player's own class.
    EXPECT_EQ(reveal(nullptr, "BtnEquipNow"), "LƯU ĐÚNG CLASS");
    EXPECT_EQ(toast(), "Đã cất vũ khí vào kho Hộ Vệ!");
    // None of the three closings so far may change the weapon in hand, not even the two through
    // the button that would equip a fitting one.
    EXPECT_EQ(inHand(), before);
    EXPECT_EQ(reveal(own, "BtnEquipNow"), "TRANG BỊ NGAY");
    EXPECT_EQ(inHand(), ExtractWeaponFolderToken(own->Resource));
    // If the chest had given the weapon that was already in hand, the check above would prove
    // nothing.
    EXPECT_NE(inHand(), before);
}

using Pets = Shop;

TEST_F(Pets, AreBoughtFedAndSaved) {
    tap("NavTab_5");
    tap("SubTabPets");
    // One short of the price has to be refused. With the exact price the purchase goes through and
    // leaves 0.
    player().LocalGold = kPetGoldPrice - 1;
    tap("Feed");
    EXPECT_EQ(toast(), "Cần mua Pet trước khi cho ăn!");
    tap("Main");
    EXPECT_EQ(toast(), "Không đủ 15,000 Vàng để mua Pet!");
    player().LocalGold = kPetGoldPrice;
    tap("Main");
    EXPECT_EQ(player().LocalGold, 0);
    tap("Feed");
    // After the purchase the same button no longer buys: it puts the pet away and then offers to
    // summon it.
    tap("Main");
    EXPECT_EQ(text("Main"), "TRIỆU HỒI PET");
    tap("TrySkill");

    // Only the client is restarted, with no sign-in and no wait for a cloud save, so the pet and
    // its level have to come from what the device keeps.
    restart();
    EXPECT_EQ(player().EquippedPetId, game().Content.Models().PetModels.front().Id);
    EXPECT_EQ(player().PetLevel, 2);
}

class Cards : public Shop {
protected:
    static const AvatarCardDefinition& draft() { return *ui().Lobby().Cards.DraftCard; }
    static const AvatarCardDefinition& worn() {
        // Call this only while a card is worn: the index is -1 for the basic look, and at() has no
        // such place.
        return *game().Content.Cards().AvatarCards.at(game().WornCardIndex());
    }
    static void finish(std::string_view name) {
        // The name and the button that commits are on the step after the editor, so this works
        // only while a draft is open there.
        tap("BtnWorkshopNextEmotion");
        type("CardNameInputField", name);
        tap("BtnCommitCustomAvatarCard");
    }
    // The deck shows six cards a page, so a worn card with index 8 is in slot 2. The page with
    // that card has to be the open one.
    static std::string wornSlot() { return eng::format("AvatarSlotWell_{0}", game().WornCardIndex() % 6); }
};

TEST_F(Cards, ADesignedCardIsPaidWornAndKept) {
    tap("NavTab_2");
    tap("BtnAvatarTao");
    tap("Swatch_10");
    tap("PcAvatarMainTab_1");
    tap("PartTile_2");
    tap("Swatch_5");
    tap("PcAvatarSubTab_2");
    tap("PartTile_1");
    tap("Swatch_5");
    tap("FaceUvBtn_1");
    tap("PcAvatarMainTab_2");
    tap("PartTile_1");
    // A copy, because the draft itself doesn't outlive the purchase and the saved card is compared
    // with this design after the restart.
    const AvatarCardDefinition designed = draft();
    EXPECT_FLOAT_EQ(designed.Eye.LeftOffset.x, 0.167f);
    EXPECT_EQ(designed.Eye.C3, V531PcAvatarPaletteColors[5]) << "the iris";

    tap("BtnWorkshopNextEmotion");
    tap("PcEmotionBtn_3");
    type("CardNameInputField", "Mèo Xanh");
    EXPECT_EQ(text("DraftNameCap"), "Mèo Xanh");
    // A rebuild makes a new input field, so the typed name survives only if it was kept with the
    // draft.
    RebuildLobbyRightContent();
    EXPECT_EQ(text("CardNameInputField"), "Mèo Xanh");
    // Less than the 149 that the card costs. The refused attempt has to keep the draft, since the
    // next one pays for the same card with stars.
    player().LocalTem = 100;
    const int stars = player().LocalStars;
    tap("BtnCommitCustomAvatarCard");
    EXPECT_EQ(toast(), "Không đủ 149 Tem để tạo Thẻ Avatar!");
    tap("PayWithSaoBtn");
    tap("BtnCommitCustomAvatarCard");
    EXPECT_EQ(player().LocalStars, stars - kCustomCardPrice);
    EXPECT_EQ(text(wornSlot() + "/BtnCardAct"), "Đang mặc");
    // The pose follows the chosen emotion, so emotion 3 gives card_03 until the player leaves the
    // tab.
    EXPECT_EQ(game().Showroom.Shown.ShowroomPoseKey, "card_03");
    tap("NavTab_3");
    EXPECT_EQ(game().Showroom.Shown.ShowroomPoseKey, kPoseArmedIdle);

    saveToCloud();
    comeBack();
    EXPECT_EQ(worn().DisplayName, "Mèo Xanh");
    EXPECT_EQ(worn().EmotionIndex, 3);
    // Hair and skin are compared as JSON, so each field that is written there has to survive the
    // way through the service.
    EXPECT_EQ(eng::toJson(worn().Hair), eng::toJson(designed.Hair));
    EXPECT_EQ(eng::toJson(worn().Skin), eng::toJson(designed.Skin));
    EXPECT_EQ(worn().DressLayers.size(), 1u);
}

TEST_F(Cards, TheWornCardStaysWhenAnEarlierOneIsDeleted) {
    tap("NavTab_2");
    for (const char* name : {"Một", "Hai"}) {
        tap("BtnAvatarTao");
        finish(name);
    }
    const int tem = player().LocalTem;
    // Editing a card that was already paid for costs nothing, which the unchanged stamps show.
    tap(wornSlot() + "/BtnEditCustomCard");
    finish("Ba");
    EXPECT_EQ(player().LocalTem, tem);

    // Focuses the card just before the worn one. Deleting it moves the worn card down by one, so
    // an index left as it was would point at the wrong card or past the end.
    ui().Features().Cards.Deck.FocusedSid =
        game().Content.Cards().AvatarCards[game().WornCardIndex() - 1]->Sid;
    tap("BtnAvatarXoa");
    EXPECT_EQ(text("ActiveCardTxt"), "Đang mặc: Ba");
    // The second deletion removes the worn card itself. The player falls back to the basic look
    // and no designed card remains.
    tap("BtnAvatarXoa");
    EXPECT_EQ(text("ActiveCardTxt"), "Đang mặc: Ngoại Hình Gốc");
    EXPECT_TRUE(player().CustomAvatarCards.empty());
}

TEST_F(Cards, TouchingTriesOnBuyingWearsAndLeavingEndsTheDraft) {
    // Takes a card away from the account so that there is one to buy.
    player().OwnedCardSids.erase(game().Content.Cards().AvatarCards[4]->Sid);
    tap("NavTab_2");
    ASSERT_EQ(text("AvatarSlotWell_4/BtnCardAct"), "Mua");
    // A tap on the card itself only previews it. The button inside it buys the card and wears it
    // at once; after that it takes the card off and puts it on in turn.
    tap("AvatarSlotWell_4");
    EXPECT_EQ(game().Showroom.Shown.TryOn.PreviewOverrideCardIdx, 4);
    EXPECT_NE(game().WornCardIndex(), 4);
    const int tem = player().LocalTem;
    tap("AvatarSlotWell_4/BtnCardAct");
    EXPECT_EQ(player().LocalTem, tem - kCustomCardPrice);
    EXPECT_EQ(game().WornCardIndex(), 4);
    tap("AvatarSlotWell_4/BtnCardAct");
    EXPECT_EQ(text("ActiveCardTxt"), "Đang mặc: Ngoại Hình Gốc");
    tap("AvatarSlotWell_4/BtnCardAct");

    // Goes as far as the emotions and back out, so the pose of the emotion has to give way to the
    // outfit pose again.
    for (const char* button : {"BtnAvatarTao", "BtnWorkshopNextEmotion", "PcEmotionBtn_5",
                               "BtnBackToWorkshop", "BtnWorkshopCancel"})
        tap(button);
    EXPECT_EQ(game().Showroom.Shown.ShowroomPoseKey, kPoseOutfit);
    tap("BtnAvatarTao");
    // Leaves the editor by another tab instead of its cancel button. The draft has to end all the
    // same, and the way back leads to the deck.
    tap("NavTab_5");
    EXPECT_FALSE(game().Showroom.Shown.PreviewDraftCard);
    tap("NavTab_2");
    EXPECT_TRUE(shown("CardDeckGridBox"));

    const int sid = worn().Sid;
    saveToCloud();
    comeBack();
    EXPECT_TRUE(player().OwnedCardSids.contains(sid));
    EXPECT_EQ(worn().Sid, sid);
}

TEST_F(Cards, NewPortraitsArriveOneAFrameAndCachedOnesAtOnce) {
    const auto portraitsShown = [] {
        return std::ranges::count_if(
            find("CardDeckGridBox")->getAllInSubtree<eng::Image>(),
            [](const auto& image) { return image->object().name() == "CardPortrait3D" && image->sprite(); });
    };
    // With the cache emptied all six portraits have to be made anew. The tab is selected by a
    // direct call, so the frames in the loop are the only ones that run between the checks.
    InvalidateCardPortraitCache();
    ui().Features().Lobby.SelectTab(LobbyTab::Cards);
    // The first portrait is there before any frame has run, and each frame adds one more up to
    // six. Making several at once would fail here, as would a frame that makes none.
    for (int expected = 1; expected <= 6; ++expected) {
        EXPECT_EQ(portraitsShown(), expected);
        eng::runFrame();
    }
    RebuildLobbyRightContent();
    // No frame runs after the rebuild, so all six can only have come from the cache.
    EXPECT_EQ(portraitsShown(), 6);
}

TEST_F(Cards, TheOlderStudioSellsForGoldTakesOffAndLeadsToTheInlay) {
    const int sid = game().Content.Cards().AvatarCards[4]->Sid;
    const std::string button = eng::format("Card_{0}/BtnWear", sid);
    player().OwnedCardSids.erase(sid);
    openStudio();
    const int price = lastNumber(button);
    // One gold short is refused with the price in the message; the exact price leaves 0 and wears
    // the card.
    player().LocalGold = price - 1;
    tap(button);
    EXPECT_EQ(toast(), eng::format("Không đủ {0:N0} Vàng!", price));
    player().LocalGold = price;
    tap(button);
    EXPECT_EQ(player().LocalGold, 0);
    EXPECT_EQ(worn().Sid, sid);

    // The studio is built by hand, so it is opened again after each change before its labels are
    // read.
    openStudio();
    EXPECT_EQ(text(button), "ĐANG MẶC");
    tap("BtnWearBaseChar");
    EXPECT_EQ(game().WornCardIndex(), -1);
    openStudio();
    EXPECT_EQ(text(button), "MẶC THẺ");
    tap("BtnGoInlay");
    EXPECT_TRUE(shown("Socket_0"));
}

TEST_F(Cards, SteppersNudgeTheFaceWithinItsLimits) {
    tap("NavTab_2");
    // An emptied strip serves as the place for steppers that the test builds itself.
    const auto bar = find("AvatarCardPriceStrip");
    ClearChildren(bar);
    float x = 0;
    for (const auto& [title, part] : {std::pair{"Eye", AvatarPart::Eye},
                                      {"Mouth", AvatarPart::Mouth},
                                      {"Nose", AvatarPart::Nose},
                                      {"Hair", AvatarPart::Hair}}) {
        BuildUvStepper(
            *bar, x, title, [part = part] { AdjustFaceUv(part, -0.25f, 0, -1, -10); },
            [part = part] { AdjustFaceUv(part, 0, 0.5f, 1, 10); });
        x += 0.2f;
    }
    const CustomAvatarDiyProfile& face = player().Appearance().AvatarDiy();
    const int revision = face.Revision;
    // The plus on the eye stops at a scale of 1.8 and the minus on the mouth at 0.5. The nose goes
    // down to 0.5 and then up by 1 to 1.5, so the limit is applied at each tap and not at the end.
    // The tap on the hair counts as the fifth revision.
    for (const char* button : {"Eye_P", "Mouth_M", "Nose_M", "Nose_P", "Hair_P"}) tap(button);
    EXPECT_EQ(std::tuple(face.EyeOffset, face.EyeScaleMul, face.EyeRotDeg),
              std::tuple(glm::vec2(0, 0.5f), 1.8f, 10.0f));
    EXPECT_EQ(std::pair(face.MouthOffset, face.MouthScaleMul), std::pair(glm::vec2(-0.25f, 0), 0.5f));
    EXPECT_EQ(std::pair(face.NoseOffset, face.NoseScaleMul), std::pair(glm::vec2(-0.25f, 0.5f), 1.5f));
    EXPECT_EQ(face.Revision, revision + 5);
}

using Rankings = CollectionTest;

TEST_F(Rankings, EachBoardIsSortedAndTheStageEndsWithTheTab) {
    tap("NavTab_6");
    for (int board = 0; board < 4; ++board) {
        // Without this the rows of the board before would satisfy the wait, and the values read
        // would be the old ones.
        player().Online->CachedLeaderboard.clear();
        tap(eng::format("RankBoard_{0}", board));
        ASSERT_TRUE(runUntil([] { return shown("RankRow_4"); }));
        std::vector<int> values;
        for (int row = 0; row < 5; ++row)
            values.push_back(
                std::stoi(eng::replaceAll(text(eng::format("RankRow_{0}/Metric", row)), ",", "")));
        // Equal neighbours are allowed; only a value larger than the one above it fails.
        EXPECT_TRUE(std::ranges::is_sorted(values, std::greater())) << board;
    }
    tap("OwnRankBar");
    EXPECT_EQ(DebugRank3DInspectedName(ui()), "alice (Bạn)");
    tap("RankWeapon_1");
    // Choosing this weapon turns the hero to 172. One turn to the right leaves 148.96, so the drag
    // has to bring back more than 11 degrees to pass 160.
    EXPECT_EQ(DebugRank3DYaw(ui()), 172);
    tap("RankTurnRight");
    EXPECT_FLOAT_EQ(DebugRank3DYaw(ui()), 172 - 23.04f);
    drag("Rank3DImage", {-60, 0});
    EXPECT_GT(DebugRank3DYaw(ui()), 160);
    const auto hero = DebugRank3DHeroGo(ui());
    // Several heroes have been shown by now, and only the current one may remain under its parent.
    EXPECT_EQ(hero->parent()->childCount(), 1);

    tap("NavTab_5");
    // Leaving the tab must stop the stage from drawing. The hero is kept and only its stage is
    // switched off, so the handle taken before can still be used.
    EXPECT_FALSE(ui().Features().Ranking.Stage().Camera()->enabled());
    EXPECT_FALSE(hero->parent()->parent()->active());
}

TEST_F(Rankings, ATapShowsThatPlayer) {
    tap("NavTab_6");
    ASSERT_TRUE(runUntil([] { return shown("RankRow_4"); }));
    for (const bool areKnown : {true, false}) {
        if (!areKnown) {
            // Empties the user names for the second round, so a row has to lead to its player
            // without them.
            for (CloudLeaderboardEntryDto& entry : player().Online->CachedLeaderboard) entry.username.clear();
        }
        // No row follows itself, so each tap has to change the player on the stage.
        for (const char* row : {"RankRow_2", "RankRow_1", "RankRow_3"}) {
            const std::string name = text(eng::format("{0}/Nm", row));
            tap(row);
            EXPECT_EQ(DebugRank3DInspectedName(ui()), name) << areKnown;
        }
    }
}

TEST_F(Rankings, ANewcomerHasNoScoreAndEveryWeaponHasDetails) {
    ScriptedClient(service.Url(), "bob")
        .Post("/profile/save", R"({"charName":"Bob","battleForce":9000000,"cardIdx":-1,"gender":1,)"
                               R"("weaponsSummary":[{"res":"mesh/weapon/smg_62/rv1_lod0","refit":12}]})");
    // The weapon in hand isn't the main one.
    game().Showroom.Battle.Weapons().Slots().SwitchToWeaponSlot(2, true);
    tap("NavTab_6");
    ASSERT_TRUE(runUntil([] { return showsText("Bob"); })) << "his score is newer than the sign-in";
    // Board 0 comes last, because the pictures after the loop are taken from it. It is also the
    // one where a newcomer's own value isn't checked for 0.
    for (const int board : {3, 2, 0}) {
        player().Online->CachedLeaderboard.clear();
        tap(eng::format("RankBoard_{0}", board));
        ASSERT_TRUE(runUntil([] { return shown("RankRow_5"); }));
        if (board != 0) EXPECT_THAT(text("OwnMetric"), testing::EndsWith(": 0"));
    }
    tap("OwnRankBar");
    look("ranking_newcomer");
    const auto weapon = [](int slot) {
        return player().Weapons().GetEquippedWeaponInstance(Occupation::Guardian, slot)->DisplayName;
    };
    for (int slot = 0; slot < 3; ++slot) {
        const std::string cell = eng::format("RankWeapon_{0}", slot);
        tap(cell);
        // The first tap on a weapon only selects it and the second opens its details, so the
        // details must not show in between.
        EXPECT_FALSE(shown("WpnName"));
        tap(cell);
        EXPECT_EQ(text("WpnName"), weapon(slot));
        tap("Close");
    }
    tapText("Bob");
    look("ranking_other_without_card");
    for (int i = 0; i < 2; ++i) tap("RankWeapon_0");
    // The saved profile holds only a resource and a refit level for this weapon, so the name has
    // to be found on this side.
    EXPECT_EQ(text("WpnName"), "Tiểu Liên Giáng Sinh");
    look("ranking_other_weapon");
}

TEST_F(Rankings, ABoardThatArrivesUnderAFingerDoesNotEatTheTap) {
    constexpr const char* kPath = "/api/online/leaderboard";
    // Lets the lobby's own request finish first. Otherwise its answer could be taken for the one
    // that the tab asks for.
    ASSERT_TRUE(runUntil([this] { return received(kPath) == 1; })) << "the lobby has asked, too";
    ScriptedClient(service.Url(), "bob").Post("/profile/save", R"({"charName":"Bob"})");
    // The service keeps the answer back until it is released, so it can be made to arrive while
    // the finger is down.
    service.Hold(kPath);
    tap("NavTab_6");
    const glm::vec2 finger = press("RankWeapon_1");
    const std::size_t before = player().Online->CachedLeaderboard.size();
    service.Release(kPath);
    ASSERT_TRUE(runUntil([&] { return player().Online->CachedLeaderboard.size() > before; }));
    run(0.1f);
    // The entries are already in the cache, yet the rows must stay as they were until the finger
    // is lifted.
    EXPECT_FALSE(showsText("Bob"));
    release(finger);
    // The tap on the old button still worked. Bob's row follows shortly after, so the new board
    // was put off and not dropped.
    EXPECT_EQ(DebugRank3DYaw(ui()), 172);
    run(0.1f);
    EXPECT_TRUE(showsText("Bob"));
}

TEST_F(Rankings, TheHeroIsInTheTextureAfterTheFirstFrameThatIsDrawn) {
    tap("NavTab_6");
    drawPicture("ranking_own");
    const eng::Bitmap stage = DebugRank3DRenderTexture(ui())->read();
    // Alpha is enough to tell the two apart: the hero covers the middle, while a corner keeps the
    // empty background.
    EXPECT_EQ(stage.at(stage.width / 2, stage.height / 2).a, 255);
    EXPECT_EQ(stage.at(0, stage.height - 1).a, 0);
}

TEST_F(Rankings, TheTextureFollowsTheAspectAndTheSalaryIsPaidOnce) {
    RankStage& stage = ui().Features().Ranking.Stage();
    // At a height of 720 an aspect of 1.552 gives 1117.44 and 1.56 gives 1123.2, and each ends at
    // the even number below. 3.0 and 0.5 would give 2160 and 360 but are held at 1908 and 540. An
    // aspect of 0 gets 1116, the same as 1.55.
    for (const auto& [aspect, width] :
         {std::pair{0.0f, 1116}, {1.552f, 1116}, {1.56f, 1122}, {3.0f, 1908}, {0.5f, 540}}) {
        stage.EnsureIsolatedRank3DStage(aspect);
        EXPECT_EQ(DebugRank3DRtSize(ui()), glm::ivec2(width, 720)) << aspect;
    }

    const int gold = player().LocalGold;
    OpenMilitaryRankModal();
    tap("BtnRankSalary");
    // The second tap must add nothing: the gold rises by 800 once, and the dialog stays open.
    tap("BtnRankSalary");
    EXPECT_EQ(player().LocalGold, gold + 800);
    EXPECT_TRUE(DebugMilitaryRankModalOpen(ui()));
    tap("BtnRankToArena");
    EXPECT_FALSE(DebugMilitaryRankModalOpen(ui()));
}

} // namespace
