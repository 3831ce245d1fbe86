/*
 * Checks what a player owns by tapping through the lobby as a player would and comparing the
 * interface with the player's state. The helpers of the fixture switch heroes, find bag cells and
 * move the calendar of the test's `service`. The game learns of a new time from an answer of that
 * service, so moving the calendar is paired with a save. The test of random trades leaves the
 * interface out and calls the purchase, bag, refit and auction code directly, because it runs
 * thousands of trades.
 */
#include "content/catalogs/shop_catalog.h"
#include "engine/random.h"
#include "engine/text.h"
#include "net/cloud/cloud_state.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "progression/items/timed_wings.h"
#include "progression/profiles/class_profiles.h"
#include "progression/profiles/class_slots.h"
#include "progression/shop/purchases.h"
#include "progression/social/auction_house.h"
#include "progression/social/auction_listing.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_bag.h"
#include "progression/weapons/weapon_refit.h"
#include "tests/app/shop/collection_fixture.h"
#include "tests/support/run_until.h"
#include "ui/features.h"
#include "ui/lobby/depot/bag_entries.h"
#include "ui/lobby/lobby_state.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <functional>
#include <string>
#include <vector>

using namespace lumivex;
using std::chrono::hours;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

/// What a player owns, followed through days, restarts and changes of the hero.
class Belongings : public CollectionTest {
protected:
    static void saveToCloud() {
        Await(LumivexCloudOnlineService::Instance()->Profile().SaveProfileToCloudAsync());
    }
    /// The next answer tells the game.
    void pass(hours time) {
        // The calendar is moved in seconds: `hours(2)` arrives as 7200.
        service.AdvanceCalendar(std::chrono::duration<double>(time).count());
        saveToCloud();
    }
    static void openRoster() {
        tap("BtnOut");
        tap("ConfirmClassSwitchBtn");
    }
    static void createSecondHero() {
        openRoster();
        tap("CreateNew_1");
        tap("EnterLobbyBtn");
        // A failed assertion here leaves this helper only; the calling test goes on.
        ASSERT_TRUE(runUntil([] { return screen() == ScreenState::Lobby; }));
        // Clears what entering the lobby may have announced, so that a later look at the toasts
        // finds its own.
        ui().Toasts().Hide();
    }
    /// Opens the bag. The cell of the first entry on its first page that matches, or empty.
    static std::string cellOf(const std::function<bool(const V539BagSlotItem&)>& wanted) {
        tap("NavTab_1");
        // Relies on the cells being numbered in the order of these entries: the third entry lies
        // in `BagCell_2`.
        const BagEntries entries = BuildV539BagEntriesForTab(BagFolder::Equipment, game());
        const auto found = std::ranges::find_if(entries, wanted);
        return found == entries.end() ? "" : eng::format("BagCell_{0}", found - entries.begin());
    }
    static std::string cellOfWing() {
        return cellOf([](const V539BagSlotItem& entry) { return entry.Kind == V539BagEntryKind::Wing; });
    }
    static void wearTheWing() {
        const std::string cell = cellOfWing();
        // The button below acts on the selected cell, so the tap is needed just when the wing's
        // cell is not selected yet.
        if (!shown(cell + "/SelectedCornerTag")) tap(cell);
        tap("BtnBagQuickPrimary");
        ASSERT_NE(player().EquippedWingId, "");
    }
    // Opens the window anew for each reading and closes it again, so it has to be called with the
    // window closed.
    static std::string vipStanding() {
        tap("HdrVipBtn");
        std::string standing = text("TagTx");
        tap("Close");
        return standing;
    }
};

TEST_F(Belongings, AWingForThreeDaysLeavesBothHeroesWhileTheGameIsClosed) {
    player().Wings().GrantWingWithDuration("wing05", 3);
    wearTheWing();
    createSecondHero();
    wearTheWing();
    picture("wing_for_three_days");
    saveToCloud();
    // Three days are 72 hours. The wing is checked at 71 and, after two more, at 73, so both sides
    // of the limit are covered.
    pass(hours(71));
    comeBack();
    EXPECT_NE(player().EquippedWingId, "");

    pass(hours(2));
    comeBack();
    // Joined, the two texts are empty only if no wing lies in the bag and none is worn. A failure
    // prints whichever is left.
    EXPECT_EQ(cellOfWing() + player().EquippedWingId, "");
    picture("wing_after_three_days");
    openRoster();
    // The first hero wore the wing too when the second was created, and must have lost it without
    // having been played since.
    tap("RoleSlotCard_0");
    tap("EnterExistingRoleBtn");
    EXPECT_EQ(cellOfWing() + player().EquippedWingId, "");
}

TEST_F(Belongings, AWingThatRunsOutInTheLobbyIsTakenOff) {
    player().Wings().GrantWingWithDuration("wing05", 3);
    wearTheWing();
    // The reference turns empty once its object is destroyed. The check below thus proves that the
    // winged figure has left the stage, not just that an id was cleared.
    const eng::Ref<eng::Object> wingedHero = game().Showroom.Stage.Hero();
    pass(hours(73));
    run(0.1f);
    EXPECT_FALSE(wingedHero);
    picture("wing_ran_out_in_lobby");
}

TEST_F(Belongings, ExactChangeBuysAndOneLessDoesNot) {
    using Purse = int PlayerState::*;
    // Pointers to members let a row of the table name the purse that has to pay.
    constexpr Purse kGold = &PlayerState::LocalGold, kTem = &PlayerState::LocalTem,
                    kStars = &PlayerState::LocalStars;
    const struct {
        std::vector<const char*> Way; ///< the taps that lead to the button
        const char* Button;
        Purse PaidFrom;
        int Price;
    } offers[] = {{{"NavTab_3", "ShopF_2", "ShopAccSub_0"}, "Shop_602/Buy", kGold, 6800},
                  {{"NavTab_3", "ShopF_2", "ShopAccSub_1"}, "Shop_95002/Buy", kGold, 15000},
                  {{"NavTab_3", "ShopF_2", "ShopAccSub_2"}, "Shop_613/Buy", kGold, 7600},
                  {{"NavTab_3", "ShopF_3"}, "ShopBook_4/BuyBk", kGold, 1800},
                  {{"NavTab_3", "ShopF_4"}, "Buy1", kGold, 25000},
                  {{"NavTab_3", "ShopF_6"}, "BuyMed", kGold, 600},
                  {{"NavTab_5", "SubTabPets"}, "Main", kGold, 15000},
                  {{"NavTab_1"}, "BagBtnExpand", kGold, 5000},
                  {{"NavTab_4", "EnhSub_0"}, "DoEnhanceBtn", kGold, 20000},
                  {{"NavTab_4", "EnhSub_0"}, "MatTrans/Buy", kGold, 4000},
                  {{"NavTab_4", "EnhSub_1"}, "DoFuseBtn", kGold, 4000},
                  {{"NavTab_4", "EnhSub_3", "Gem_0_1"}, "BtnKham", kGold, 1000},
                  {{"NavTab_4", "EnhSub_3"}, "BtnBuyDrill", kStars, 50},
                  {{"HdrVipBtn"}, "ActVip_3", kStars, 800},
                  {{"NavTab_7", "AhTab_3"}, "ExBtn_0", kGold, 10000},
                  {{"NavTab_7", "AhTab_3"}, "ExBtn_2", kTem, 100}};
    openShop();
    for (const auto& offer : offers) {
        SCOPED_TRACE(offer.Button);
        const auto tapWith = [&](int money) {
            // A window left open by the previous attempt would stand in the way of the next taps.
            if (shown("Close")) tap("Close");
            // Only the offer's own purse is filled, so a price taken from another one makes the
            // purchase fail.
            player().LocalGold = player().LocalTem = player().LocalStars = 0;
            player().*offer.PaidFrom = money;
            player().NotifyChanged();
            for (const char* step : offer.Way) tap(step);
            run(0.5f);
            ui().Toasts().Hide();
            // Taken after the way to the button has been walked, so that changes made by opening
            // pages do not count as a purchase.
            const std::string before = player().Profiles().ExportCloudEnvelopeJson();
            tap(offer.Button);
            // A refusal has to be announced just as a purchase is.
            EXPECT_NE(toast(), "");
            return player().Profiles().ExportCloudEnvelopeJson() != before;
        };
        // The refusal comes first because it must leave everything unchanged for the purchase. In
        // the first row 6799 gold must change nothing, while 6800 must buy and leave 0.
        EXPECT_FALSE(tapWith(offer.Price - 1));
        EXPECT_TRUE(tapWith(offer.Price));
        EXPECT_EQ(player().*offer.PaidFrom, 0);
    }
}

TEST_F(Belongings, ADeletedWeaponPaysWhatIsSaidAndNeverMoreThanItCost) {
    openShop();
    // The discount matters because a payout based on the full price would let a player buy at 95
    // percent off, delete the weapon and gain gold.
    for (const int discount : {0, 50, 95}) {
        LumivexCloudOnlineService::Instance()->State().LiveServerConfig.shopDiscountPercent = discount;
        tap("NavTab_3");
        int gold = player().LocalGold;
        tap(find("ShopBalanced2x3Grid")->child(1)->name() + "/Buy");
        // The price is measured as the gold that left the purse, so the test does not depend on
        // the catalogue's numbers.
        const int price = gold - player().LocalGold;
        // Relies on a purchase being added at the end of the inventory.
        const WeaponRef bought = player().WeaponInventory.back();

        // It is in hand, and another one has to take its place.
        run(0.5f);
        tap(cellOf([](const V539BagSlotItem& entry) { return !entry.IsEquipped; }));
        tap("BtnEquipSlot_0");
        run(0.5f);
        // Looks for this very instance, since another weapon may have had another price.
        tap(cellOf([&](const V539BagSlotItem& entry) { return entry.WeaponInst == bought; }));
        tap("Close");
        run(0.5f);
        gold = player().LocalGold;
        tap("BagBtnDelete");
        const int paid = player().LocalGold - gold;
        EXPECT_GT(paid, 0);
        EXPECT_LE(paid, price) << discount;
        EXPECT_THAT(toast(), HasSubstr(eng::format("+{0:N0} Vàng", paid)));
    }
}

TEST_F(Belongings, NoRoundOfTradesMakesMoney) {
    LumivexGameSystems& p = player();
    // The fixed seed repeats the same trades in each run, so a failure can be reproduced.
    eng::Random dice(1);
    std::vector<ShopItemRecord> weapons = game().Content.Shop().ShopItems;
    std::erase_if(weapons, [](const ShopItemRecord& item) {
        return item.ShopTab != ShopItemKind::Weapon || item.ChestOnly;
    });
    const auto owned = [&] { return p.Weapons().GetAllOwnedWeaponsAcrossAllClasses(); };
    // Draws from what is owned at the moment of the call, because the trades add and remove
    // weapons. At least one weapon has to exist.
    const auto anyWeapon = [&] { return owned()[dice.range(0, std::ssize(owned()))]->InstanceId; };
    // Turns goods back into money, so that the purses alone can be compared. Lots are cancelled
    // first, which lets their weapons be sold in the second loop. The listings are copied because
    // cancelling changes the list that is being walked.
    const auto sellAll = [&] {
        for (const PcAuctionListing& lot : std::vector(p.AuctionListings))
            p.Auction().TryCancelOwnAuctionListing(lot.LotId);
        for (const WeaponRef& weapon : owned()) p.Bag().TryDeleteOrDecomposeBagWeapon(weapon->InstanceId);
    };
    const std::function<void()> trades[] = {
        [&] {
            const ShopItemRecord& item = weapons[dice.range(0, std::ssize(weapons))];
            // Each purchase draws its own discount, so that a cheap purchase can meet any way of
            // selling.
            TryBuyShopItem(p, item, item.DisplayName, ShopItemPrice(item, dice.range(0, 95)));
        },
        [&] { p.Bag().TryDeleteOrDecomposeBagWeapon(anyWeapon()); },
        [&] { p.Refit().TryQuickRefitToMilestone(anyWeapon(), dice.range(1, 4)); },
        [&] { p.Refit().TryTransferWeaponExpOnlyWithCookingOil(anyWeapon(), anyWeapon()); },
        [&] { p.Auction().TryRegisterWeaponForAuction(anyWeapon(), 50, 50, 6); },
        [&] { p.Auction().TryExchangeTemAndGold(dice.chance(0.5f), 1); },
        [&] { p.Profiles().SwitchActiveCharacterSlot(Occupation{dice.range(0, kOccupationCount)}); },
        [&] { p.Slots().DeleteCharacterSlot(Occupation{dice.range(0, kOccupationCount)}); }};
    // Puts both currencies on one scale, at 100 gold for 1 Tem: 10,000,000 gold and 50 Tem make
    // 10,005,000.
    const auto wealth = [&] { return std::int64_t{p.LocalGold} + 100 * std::int64_t{p.LocalTem}; };
    // Sells what the player starts with, which would otherwise look like a gain in the first
    // round.
    sellAll();
    for (int round = 0; round < 40; ++round) {
        // Purse and materials are refilled before the wealth is measured, so the refill itself is
        // not counted as a gain.
        p.LocalGold = 10'000'000;
        p.SteelCount = p.CompositeCount = p.TranslationGearCount = 10'000;
        const std::int64_t before = wealth();
        // With all of them at once, what one gains would be lost by others.
        const std::array chosen{dice.range(0, std::ssize(trades)), dice.range(0, std::ssize(trades))};
        // The inner draw gives 0 or 1 and so picks one of the two chosen trades. Both may be the
        // same, which tries that trade by itself.
        for (int i = 0; i < 60; ++i) trades[chosen[dice.range(0, 2)]]();
        sellAll();
        ASSERT_LE(wealth(), before) << "by the trades " << chosen[0] << " and " << chosen[1];
    }
}

TEST_F(Belongings, AnOwnDesignServesAllHeroesAndReturnsItsGems) {
    for (const char* button : {"NavTab_2", "BtnAvatarTao", "BtnWorkshopNextEmotion",
                               "BtnCommitCustomAvatarCard", "NavTab_4", "EnhSub_3", "Gem_0_1"})
        tap(button);
    // This label is the measure for the whole test: it must change when the gem is set and read
    // the same again once the design is gone.
    const std::string gems = text("Gem_0_1");
    tap("BtnKham");
    ASSERT_NE(text("Gem_0_1"), gems);
    picture("gem_in_own_design");

    createSecondHero();
    ui().Features().Cards.Deck.Page = 3;
    tap("NavTab_2");
    // The card is found through its edit button, whose parent bears the card's name. The page set
    // above has to be the one that shows it.
    const std::string design = find("BtnEditCustomCard")->parent()->name();
    EXPECT_EQ(text(design + "/BtnCardAct"), "Mặc");
    picture("own_design_of_another_hero");
    // Wearing a design that another hero has made must cost nothing, so the Tem is compared around
    // the tap.
    const int tem = player().LocalTem;
    tap(design + "/BtnCardAct");
    EXPECT_EQ(text(design + "/BtnCardAct"), "Đang mặc");
    EXPECT_EQ(player().LocalTem, tem);

    run(0.5f);
    // The second hero removes the design here, yet the label is compared with the one that the
    // first hero saw, so the gems have to be shared as well.
    for (const char* button : {"BtnAvatarXoa", "NavTab_4", "EnhSub_3"}) tap(button);
    EXPECT_EQ(text("Gem_0_1"), gems);
}

TEST_F(Belongings, TheParkPaysItsGiftOnceADay) {
    const auto askForGift = [] {
        ui().Features().Arena.Park.OpenV512ParkNpcDialogModal();
        const int before = player().LocalGold;
        tap("BtnParkNpcGift");
        return player().LocalGold - before;
    };
    EXPECT_EQ(askForGift(), 500);
    // Saving and coming back in between shows that the refusal does not rest on the memory of the
    // running game.
    saveToCloud();
    comeBack();
    EXPECT_EQ(askForGift(), 0);
    tap("Close");
    // A full 24 hours reach the next day whatever the hour at which the calendar stands.
    pass(hours(24));
    run(0.1f);
    EXPECT_EQ(askForGift(), 500);
}

TEST_F(Belongings, AVipLevelCountsDuringTheTrialWhichEndsWithTheSession) {
    tap("HdrVipBtn");
    tap("ActVip_1");
    tap("Close");
    EXPECT_THAT(vipStanding(), StartsWith("VIP Trial (lần đăng nhập này)"));
    service.SendMail("alice",
                     R"({"title":"Quà VIP","sender":"GM","giftVip":3,"giftRingRes":"ring07_indie"})");
    tap("BtnMail");
    tap("BtnRefreshCloudMail");
    ASSERT_TRUE(runUntil([] { return showsText("Từ: GM"); }));
    tapText("Từ: GM");
    EXPECT_THAT(text("MailAttachmentSlotsTray"), HasSubstr("Nhẫn Lam Ngọc"));
    picture("mail_vip_and_ring");
    tap("BtnClaimSelectedMail");
    ASSERT_TRUE(toastSays("VIP 3, Nhẫn Lam Ngọc"));
    tap("Close");
    // The gift has to take the place of the trial that is still running, and it brings a term of
    // its own.
    EXPECT_THAT(vipStanding(), StartsWith("VIP 3 (30 ngày)"));

    player().VipLevel = 1; // A trial is refused above that.
    // A session can end by coming back to the game or by signing out and in again; the trial must
    // not outlive either.
    const std::function<void()> ends[] = {comeBack, [] {
                                              tap("BtnCfg");
                                              tap("LogoutOrClearAccBtn");
                                              run(0.1f);
                                              signIn("alice", false);
                                              tap("EnterExistingRoleBtn");
                                          }};
    for (const auto& endSession : ends) {
        // The trial can be used once, so its mark is cleared before each way of ending the
        // session.
        player().HasUsedVipTrial = false;
        run(0.5f);
        tap("HdrVipBtn");
        tap("ActVip_1");
        tap("Close");
        EXPECT_THAT(vipStanding(), StartsWith("VIP Trial"));
        // Saved while the trial is still running, to show that the trial's level does not find its
        // way into the stored profile.
        saveToCloud();
        endSession();
        // The player's own level 1 has to return, with the 30 days that came with the mail's gift.
        EXPECT_THAT(vipStanding(), StartsWith("VIP 1 (30 ngày)"));
    }
}

} // namespace
