/*
 * Plays an account's economy through the client's cloud objects: mails, gift codes, auction, shop,
 * chests and leaderboard. Most tests sign in, act, and compare the player with sums worked out
 * from the starting 250000 gold and 12500 tem, or read the recorded requests to see what was sent.
 * Much of it is about order: unsaved changes go to the service before a trade, and a late reply
 * must not undo what happened meanwhile. Faults are staged by fixing, delaying, holding or cutting
 * the reply of one path.
 */
#include "content/catalogs/shop_catalog.h"
#include "net/cloud/online_auction.h"
#include "net/cloud/online_leaderboard.h"
#include "net/cloud/online_mail.h"
#include "net/cloud/online_shop.h"
#include "progression/chests/chest_machine.h"
#include "progression/rewards/mail_entry.h"
#include "progression/social/auction_house.h"
#include "progression/social/auction_listing.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_refit.h"
#include "tests/net/cloud_client.h"

using namespace lumivex;
using testing::FieldsAre;
using testing::StartsWith;

namespace {

class CloudEconomy : public CloudClientTest {
protected:
    CloudEconomy() { StartGame(true); }
    // Throws when the lot is missing, which ends the test at the lookup. The result is a copy, so
    // it stays valid when the listings are replaced.
    PcAuctionListing Lot(std::string_view resource) const {
        const auto lot = std::ranges::find(player->AuctionListings, resource, &PcAuctionListing::Resource);
        if (lot == player->AuctionListings.end()) throw std::runtime_error("no such lot");
        return *lot;
    }
};

TEST_F(CloudEconomy, MailsAndCodesPayOnce) {
    OnlineMail& mail = cloud->Mail();
    // Still signed out: a blank code is refused for being blank, and only a code with text gets as
    // far as the missing connection.
    EXPECT_EQ(Await(mail.RedeemGiftcodeAsync("  ")).Message, "Vui lòng nhập Mã Quà Tặng (Giftcode)!");
    EXPECT_EQ(Await(mail.RedeemGiftcodeAsync("x")).Message, "Chưa kết nối máy chủ Online.");
    SignIn("an");

    const MailEntry welcome = player->Mails.at(0);
    eng::Task<Outcome> claim = mail.ClaimOnlineMailAsync(&player->Mails[0]);
    // The claim is still running and was given a pointer to the first mail. Inserting 50 entries
    // in front moves that mail to index 50 and may reallocate the list, so the claim has to find
    // its mail again instead of keeping the pointer.
    player->Mails.insert(player->Mails.begin(), 50, MailEntry());
    EXPECT_THAT(Await(std::move(claim)), FieldsAre(true, "★ Nhận Thư GM thành công: +500 Vàng!"));
    EXPECT_EQ(Await(mail.ClaimOnlineMailAsync(&player->Mails[50])).Message, "Thư này đã nhận trước đó.");
    // This copy was made before the claim, so it does not show the mail as taken. It must still
    // not pay a second time.
    EXPECT_FALSE(Await(mail.ClaimOnlineMailAsync(&welcome)).Success);

    // The code is trimmed and put in capitals, so the padded lower-case text and the plain one
    // below are the same code, and the second use is refused.
    EXPECT_EQ(Await(mail.RedeemGiftcodeAsync(" tet2024 ")).Message,
              "★ Nhập Giftcode [TET2024] thành công: +20,240 Vàng, +200 Tem, +100 Sao!");
    EXPECT_FALSE(Await(mail.RedeemGiftcodeAsync("TET2024")).Success);
    // That is 270740: each reward is counted once, and the refused repeats added nothing.
    EXPECT_EQ(player->LocalGold, 250000 + 500 + 20240);
    // The last save already carries the new gold, so a reward does not wait for some later change
    // to be stored.
    EXPECT_EQ(JsonText{Requests(kSavePath).back().body}.Int("gold"), player->LocalGold);

    // A failed status gives the general refusal, while a successful status with a body that is not
    // JSON is reported as a connection error.
    Answer("/api/online/giftcode/redeem", 500, "");
    EXPECT_EQ(Await(mail.RedeemGiftcodeAsync("A")).Message, "Giftcode không hợp lệ!");
    Answer("/api/online/giftcode/redeem", 200, "<html>");
    EXPECT_THAT(Await(mail.RedeemGiftcodeAsync("A")).Message, StartsWith("Lỗi kết nối máy chủ: "));
}

TEST_F(CloudEconomy, AWeaponGoesToTheAuctionAndComesBack) {
    SignIn("an");
    OnlineAuction& auction = cloud->Auction();
    EXPECT_EQ(Await(auction.CreateOnlineAuctionListingAsync(
                        player->Weapons().GetEquippedWeaponInstance(Occupation::Guardian, 0), 100, 200, 12))
                  .Message,
              "Không thể đăng bán vũ khí đang trang bị!");
    const WeaponRef weapon = player->Weapons().AddWeaponInstance(
        {.Sid = 5, .Resource = "smg_05", .DisplayName = "Súng \"A\"", .Grade = 4});
    weapon->RefitLevel = 9;
    weapon->FusionAttrType = 2;
    weapon->FusionAttrValue = 0.035f;
    const std::size_t owned = player->WeaponInventory.size();

    // Only the first price differs from the call that succeeds, 10 against 100. A refused listing
    // must leave the weapon in the inventory.
    EXPECT_FALSE(Await(auction.CreateOnlineAuctionListingAsync(weapon, 10, 200, 12)).Success);
    EXPECT_EQ(player->WeaponInventory.size(), owned);
    EXPECT_TRUE(Await(auction.CreateOnlineAuctionListingAsync(weapon, 100, 200, 12)).Success);
    // The weapon leaves the inventory while it is listed, so it cannot be equipped or listed
    // again. Cancelling below brings the count back.
    EXPECT_EQ(player->WeaponInventory.size(), owned - 1);
    EXPECT_LT(player->LocalGold, 250000) << "the fee";
    EXPECT_EQ(Lot(weapon->Resource).SellerName, "Bạn (Đang bán)");

    EXPECT_TRUE(Await(auction.CancelOnlineAuctionListingAsync(Lot(weapon->Resource).LotId)).Success);
    EXPECT_EQ(player->WeaponInventory.size(), owned);
}

/// A weapon of which every field differs from a new one's, on each of the ways that a weapon can take.
class TravellingWeapon : public CloudEconomy {
protected:
    static constexpr const char* kCancelPath = "/api/online/auction/cancel";
    static constexpr const char* kBuyoutPath = "/api/online/auction/buyout";

    // Registers both accounts once, so every later sign-in passes false. The seller comes last and
    // is therefore the one signed in when the test body starts.
    TravellingWeapon() {
        SignIn("binh");
        SignIn("an");
    }
    void GiveWeapon(const std::string& name) {
        const WeaponRef weapon = player->Weapons().GiveWonWeapon(
            {.Sid = 5, .Resource = "smg_05", .Name = name, .Grade = 5, .RefitLevel = 9},
            Occupation::Guardian);
        weapon->FusionAttrType = 2;
        weapon->FusionAttrValue = 3.5f;
        weapon->FusionMasteryRatio = 0.75f;
        // This is what a buyer should end up with: the name, grade, refit level and fusion type
        // and value of the sold weapon, with the values these fields have now. The changes below
        // belong to the seller's copy only, so the mastery ratio of 0.5, the extra refit
        // experience, the durability of 60 and the 999 days do not travel with a sale.
        bought = *weapon;
        weapon->FusionMasteryRatio = 0.5f;
        weapon->RefitExp += 77;
        weapon->Durability = 60;
        weapon->RemainDays = 999;
        owned = *weapon;
    }
    /// On another device.
    void ExpectAtNextSignIn(const std::string& account, OwnedWeaponInstance expected) {
        // The save comes first, so that the account's stored profile has the weapon before the
        // game ends.
        EXPECT_TRUE(Await(cloud->Profile().SaveProfileToCloudAsync()));
        EndGame();
        StartGame(true);
        SignIn(account, false);
        int found = 0;
        for (const WeaponRef& weapon : player->Weapons().GetAllOwnedWeaponsAcrossAllClasses()) {
            // The name identifies the weapon, as its instance id may change on the way. Each way
            // uses its own description as the name, so weapons from earlier rounds are passed
            // over.
            if (weapon->DisplayName != expected.DisplayName) continue;
            ++found;
            // These three fields are copied from the weapon found and so drop out of the
            // comparison. All others that the JSON contains must match.
            expected.InstanceId = weapon->InstanceId;
            expected.CatalogGrade = weapon->CatalogGrade;
            expected.WonGrade = weapon->WonGrade;
            EXPECT_EQ(eng::toJson(*weapon), eng::toJson(expected));
        }
        // Exactly one: zero means the weapon was lost on the way, two that it was duplicated.
        EXPECT_EQ(found, 1);
    }
    // Gives 0 when no listing has the weapon's name. The id is looked up at each call because a
    // restart replaces the listings.
    int Lot() const {
        const auto lot =
            std::ranges::find(player->AuctionListings, owned.DisplayName, &PcAuctionListing::DisplayName);
        return lot == player->AuctionListings.end() ? 0 : lot->LotId;
    }
    // The snapshot in owned is only a copy, so the live weapon is looked up by its instance id
    // before it is listed.
    void Post() {
        const WeaponRef weapon = player->Weapons().FindWeaponInstance(owned.InstanceId);
        EXPECT_TRUE(Await(cloud->Auction().CreateOnlineAuctionListingAsync(weapon, 100, 200, 12)));
    }
    void PostAndChangeAccount() {
        Post();
        SignIn("binh", false);
    }
    // Pulling first brings the mail into the local list, where the newest one stands at index 0.
    void ClaimNewestMail() {
        Await(cloud->Profile().PullGmSyncNowAsync());
        EXPECT_TRUE(Await(cloud->Mail().ClaimOnlineMailAsync(&player->Mails.at(0))));
    }
    /// The service does it, but the game ends without knowing.
    void CutOff(const char* path, const std::string& account,
                const std::function<eng::Task<Outcome>()>& call) {
        // No byte of the reply gets out, although the service handles the request.
        service->Disturb(path, local_service::Disturbance{.cutAfterBytes = 0});
        const std::size_t before = Requests(path).size();
        const eng::Task<Outcome> running = call();
        // Waits until the service has recorded the request. Ending the game earlier could mean
        // that the trade never took place.
        ASSERT_TRUE(RunUntil([&] { return Requests(path).size() > before; }));
        EndGame();
        // The path must work normally again before the next sign-in, because the test may repeat
        // the same call.
        service->Disturb(path, std::nullopt);
        StartGame(true);
        SignIn(account, false);
    }

    OwnedWeaponInstance owned, bought;
};

TEST_F(TravellingWeapon, KeepsWhatMakesItsWorth) {
    // Both calls look up the lot when they run, not when the table is built, since the weapon is
    // not listed until a way is travelled.
    const auto cancel = [&] { return cloud->Auction().CancelOnlineAuctionListingAsync(Lot()); };
    const auto buy = [&] { return cloud->Auction().BuyoutOnlineAuctionListingAsync(Lot()); };
    const struct {
        const char* what;
        std::function<void()> travel;
        bool isBought = false;
    } ways[] = {{"stored", [] {}},
                {"listed and withdrawn",
                 [&] {
                     Post();
                     EXPECT_TRUE(Await(cancel()));
                 }},
                {"withdrawn without a reply",
                 [&] {
                     Post();
                     CutOff(kCancelPath, "an", cancel);
                     // The service has already carried out the first cancel. The repeated one must
                     // still succeed and hand the weapon back once.
                     EXPECT_TRUE(Await(cancel()));
                 }},
                {"the auction of a player who is signed out",
                 [&] {
                     // Without this flag the local auction rules answer instead of the service. It
                     // is set again before the profile is saved at the end of the round.
                     cloud->State().IsOnlineAuthenticated = false;
                     Post();
                     EXPECT_TRUE(Await(cancel()));
                     cloud->State().IsOnlineAuthenticated = true;
                 }},
                {"sold",
                 [&] {
                     PostAndChangeAccount();
                     EXPECT_TRUE(Await(buy()));
                 },
                 true},
                {"sold without a reply, so that it comes by mail",
                 [&] {
                     PostAndChangeAccount();
                     CutOff(kBuyoutPath, "binh", buy);
                     ClaimNewestMail();
                 },
                 true},
                {"won by the highest bid, which comes by mail",
                 [&] {
                     PostAndChangeAccount();
                     // The bid equals the start price of 100 and stays below the buyout price of
                     // 200, so it leads without buying.
                     EXPECT_TRUE(
                         Await(cloud->Auction().BidOnlineAuctionListingAsync(Lot(), 100, std::nullopt)));
                     // The lot was listed for 12 hours, so 13 hours later it has ended and the
                     // weapon is in the winner's mail.
                     service->Advance(13 * 3600);
                     ClaimNewestMail();
                 },
                 true}};
    for (const auto& [what, travel, isBought] : ways) {
        SCOPED_TRACE(what);
        // The round before may have ended in the buyer's account, so each one begins by returning
        // to the seller's.
        SignIn("an", false);
        GiveWeapon(what);
        travel();
        ExpectAtNextSignIn(isBought ? "binh" : "an", isBought ? bought : owned);
    }
}

TEST_F(CloudEconomy, ABidAtTheBuyoutPriceBuys) {
    OnlineAuction& auction = cloud->Auction();
    EXPECT_FALSE(Await(auction.BidOnlineAuctionListingAsync(1, 300, "An")).Success);
    EXPECT_TRUE(Requests("/api/online/auction/bid").empty()) << "signed out, the local rules answer";
    SignIn("an");
    // An empty list beforehand shows that the lots used below come from the fetch and not from the
    // sign-in.
    player->AuctionListings.clear();
    ASSERT_TRUE(Await(auction.FetchOnlineAuctionListingsAsync()));

    EXPECT_TRUE(
        Await(auction.BidOnlineAuctionListingAsync(Lot("sprayer_06").LotId, 150, std::nullopt)).Success);
    // A leading bid is paid at once, leaving 12350 tem.
    EXPECT_EQ(player->LocalTem, 12500 - 150);
    EXPECT_TRUE(Lot("sprayer_06").LocalIsHighestBidder);
    // The service has already booked the trade, so the new balance needs no save.
    EXPECT_FALSE(cloud->Profile().IsDirty());

    // 900 reaches this lot's buyout price, so the bid buys the weapon at once: 12500 - 150 - 900
    // leaves 11450 tem, and the lot is gone from the list.
    EXPECT_TRUE(Await(auction.BidOnlineAuctionListingAsync(Lot("smg_06").LotId, 900, "An")).Success);
    EXPECT_EQ(player->LocalTem, 12500 - 150 - 900);
    const OwnedWeaponInstance& won = *player->WeaponInventory.back();
    EXPECT_EQ(std::tuple(won.Sid, won.RefitLevel, won.FusionAttrType), std::tuple(98600, 5, -1));
    EXPECT_EQ(player->AuctionListings.size(), 3u);

    // The status decides: the body claims success and a balance of 1, but neither may be taken
    // over.
    Answer("/api/online/auction/buyout", 500, R"({"ok":true,"newTem":1})");
    EXPECT_EQ(Await(auction.BuyoutOnlineAuctionListingAsync(2)).Message, "Không thể mua đứt vũ khí này.");
    EXPECT_EQ(player->LocalTem, 12500 - 150 - 900);
}

TEST_F(CloudEconomy, ATradeKeepsEarningsThatAreNotSavedYet) {
    SignIn("an");
    OnlineAuction& auction = cloud->Auction();
    const int lotId = Lot("sprayer_06").LotId;
    const auto earn = [&](int tem) {
        player->LocalTem += tem;
        player->NotifyChanged();
    };
    // Earned locally and not yet known to the service. The trade must store it first, or the
    // balance in its reply would leave out the 1000.
    earn(1000);
    EXPECT_TRUE(Await(auction.BidOnlineAuctionListingAsync(lotId, 150, "An")).Success);
    EXPECT_EQ(player->LocalTem, 12500 + 1000 - 150);

    earn(500);
    // With the save failing, the trade is refused rather than made on an outdated balance, so all
    // 13850 tem stay.
    Answer(kSavePath, 500, "");
    EXPECT_EQ(Await(auction.BuyoutOnlineAuctionListingAsync(lotId)).Message, "Không thể mua đứt vũ khí này.");
    EXPECT_EQ(player->LocalTem, 12500 + 1000 - 150 + 500);
}

TEST_F(CloudEconomy, AGrantInTheSaveBeforeATradeCountsOnce) {
    SignIn("an");
    const int lotId = Lot("sprayer_06").LotId;
    // Marks the profile as changed, so that a save goes out ahead of the bid.
    player->NotifyChanged();
    // The save's reply raises the balance to 50000 through a grant, and the bid's reply already
    // includes that: 50000 - 150 = 49850. Adding the grant to the second reply again would count
    // it twice.
    Answer(kSavePath, 200, R"({"ok":true,"gmDeltaApplied":true,"tem":50000})");
    Answer("/api/online/auction/bid", 200, R"({"ok":true,"newTem":49850})");
    EXPECT_TRUE(Await(cloud->Auction().BidOnlineAuctionListingAsync(lotId, 150, "An")).Success);
    EXPECT_EQ(player->LocalTem, 49850);
}

TEST_F(CloudEconomy, ARewardThatArrivesDuringASlowTradeOrPullIsKept) {
    SignIn("an");
    // Puts a mail worth 1000 tem in the list, starts a slow request, and claims the mail between
    // the service's receipt of that request and its reply. The pull must come before the delay,
    // because the second use slows down pulling itself.
    const auto claimDuring = [&](const std::string& path, const auto& start) {
        service->SendMail("an", R"({"title":"Quà","giftTem":1000})");
        Await(cloud->Profile().PullGmSyncNowAsync());
        const std::size_t requests = Requests(path).size();
        Delay(path, 400);
        auto slow = start();
        ASSERT_TRUE(RunUntil([&] { return Requests(path).size() > requests; }));
        EXPECT_TRUE(Await(cloud->Mail().ClaimOnlineMailAsync(&player->Mails.at(0))).Success);
        Await(std::move(slow));
    };
    claimDuring("/api/online/auction/bid", [&] {
        return cloud->Auction().BidOnlineAuctionListingAsync(Lot("sprayer_06").LotId, 150, "An");
    });
    // The bid's reply may hold a balance from before the claim, yet both must count: 13350 tem.
    // The second round adds another 1000.
    EXPECT_EQ(player->LocalTem, 12500 - 150 + 1000);
    claimDuring("/api/online/profile/pull", [&] { return cloud->Profile().PullGmSyncNowAsync(); });
    EXPECT_EQ(player->LocalTem, 12500 - 150 + 2000);
    SignIn("an", false);
    EXPECT_EQ(player->LocalTem, 12500 - 150 + 2000) << "as the service has it";
}

class ShopOverrides : public CloudClientTest {
protected:
    ShopOverrides() {
        // The replies to the pings at the start would overwrite the discount, however late they come.
        Answer("/api/online/ping", 500, "");
        StartGame(true);
    }
};

TEST_F(ShopOverrides, StartFromTheLocalCatalog) {
    // A reference to the live list, so its size follows each fetch.
    const std::vector<ShopItemRecord>& items = LumivexDataManager::Instance()->Shop().ShopItems;
    const std::size_t all = items.size();
    const auto fetch = [&](const char* reply) {
        Answer("/api/online/shop", 200, reply);
        return Await(cloud->Shop().FetchAndApplyOnlineShopOverridesAsync());
    };
    // A discount of 120 is limited to 95. An empty grade list is a real filter and removes items;
    // it does not mean that no filter was given.
    EXPECT_TRUE(fetch(R"({"ok":true,"shopDiscountPercent":120,"allowedGrades":[]})"));
    EXPECT_EQ(cloud->State().LiveServerConfig.shopDiscountPercent, 95);
    EXPECT_LT(items.size(), all);
    // The text "true" is not a boolean, so the reply is refused before the shop is touched and the
    // shortened list stays.
    EXPECT_FALSE(fetch(R"({"ok":"true"})"));
    EXPECT_LT(items.size(), all);
    // This reply is accepted at first and fails on its grade. By then the list has been rebuilt
    // from the local catalog, so every item is back.
    EXPECT_FALSE(fetch(R"({"ok":true,"allowedGrades":["x"]})"));
    EXPECT_EQ(items.size(), all);
}

TEST_F(CloudEconomy, ChestPurchasesTakeOnlyWhatTheReplyNames) {
    // Signed out, the call succeeds without sending anything, which is why the first recorded
    // request below is the later one.
    EXPECT_THAT(Await(cloud->Shop().SyncOnlineChestPurchaseAsync("gold", 1, "gold")), FieldsAre(true, ""));
    SignIn("an");
    player->OwnedChestCounts[1] = 4;
    EXPECT_TRUE(Await(cloud->Shop().SyncOnlineChestPurchaseAsync("c1", 80, "gold")).Success);
    // 80 chests were asked for, but one request carries at most 50.
    EXPECT_EQ(Requests("/api/online/chests/buy").at(0).body,
              R"({"chestCode":"c1","count":50,"currency":"gold"})");

    // The reply names stars and a single chest count. Chest 0 becomes 3, while chest 1 keeps its 4
    // and the gold stays as it was.
    Answer("/api/online/chests/buy", 200, R"({"ok":true,"stars":20,"chests":[3]})");
    EXPECT_TRUE(Await(cloud->Shop().SyncOnlineChestPurchaseAsync("c1", 1, "gold")).Success);
    EXPECT_EQ(std::tuple(player->LocalGold, player->LocalStars, player->OwnedChestCounts[0],
                         player->OwnedChestCounts[1]),
              std::tuple(250000, 20, 3, 4));
    Answer("/api/online/chests/buy", 500, "");
    EXPECT_THAT(Await(cloud->Shop().SyncOnlineChestPurchaseAsync("c1", 1, "gold")),
                FieldsAre(false, "Không thể đồng bộ mua rương."));
}

TEST_F(CloudEconomy, AChestReplyNeitherUndoesUnsavedChangesNorChargesTwice) {
    SignIn("an");
    ProfileSync& profile = cloud->Profile();
    const auto spend = [&] {
        player->LocalGold -= 700;
        player->NotifyChanged();
    };
    // Clearing the disturbance at the end lets later saves through, but the 700 gold spent are
    // still unsaved when the purchase is reported.
    const auto failToSave = [&] {
        spend();
        Answer(kSavePath, 500, "");
        EXPECT_FALSE(Await(profile.SavePendingChangesAsync()));
        service->Disturb(kSavePath, std::nullopt);
    };
    const auto save = [&] { profile.FlushPendingSave(); };
    const auto nothing = [] {};
    // Only the last case may take over the reply's numbers. In the others something was spent or
    // saved around the purchase, so the reply may describe an older state than the player's.
    const struct {
        const char* what;
        std::function<void()> before, meanwhile;
        bool replyIsTaken = false;
    } cases[] = {{"spent before", spend, nothing},
                 {"spent meanwhile", nothing, spend},
                 {"a failed save", failToSave, nothing},
                 {"overtaken by its own save", nothing, save},
                 {"nothing else happened", nothing, nothing, true}};
    const std::string path = "/api/online/chests/buy";
    Answer(path, 200, R"({"ok":true,"gold":123,"chests":[77]})");
    for (const auto& [what, before, meanwhile, replyIsTaken] : cases) {
        SCOPED_TRACE(what);
        // Each case starts with nothing unsaved, so changes left by the one before cannot decide
        // its result.
        ASSERT_TRUE(Await(profile.SavePendingChangesAsync()));
        before();
        // The purchase is made and paid for locally first. The call below only reports it, so the
        // gold must not be charged again by the reply.
        ASSERT_TRUE(player->Chests().TryBuyPcChests(0, 1));
        // Holding the path keeps the reply back until Release, so that meanwhile surely runs
        // before it arrives.
        service->Hold(path);
        eng::Task<Outcome> report = cloud->Shop().SyncOnlineChestPurchaseAsync("jin", 1, "gold");
        meanwhile();
        service->Release(path);
        // Taken after all local changes but before the reply is handled, so it is the state that
        // an ignored reply must leave.
        const std::pair local(player->LocalGold, player->OwnedChestCounts[0]);
        EXPECT_TRUE(Await(std::move(report)).Success);
        EXPECT_EQ(std::pair(player->LocalGold, player->OwnedChestCounts[0]),
                  replyIsTaken ? std::pair(123, 77) : local);
        EXPECT_TRUE(profile.IsDirty());
    }
}

TEST_F(CloudEconomy, TheLeaderboardSurvivesAFailedFetch) {
    SignIn("an");
    EXPECT_EQ(Await(cloud->Ranking().FetchOnlineLeaderboardAsync(9)).at(0).playerName, "Tiến Sĩ Lá");
    // Category 9 is out of range and is sent as 3.
    EXPECT_EQ(Requests("/api/online/leaderboard").back().query.at("category"), "3");
    // A reply without entries must not empty the board: five rows are still shown.
    Answer("/api/online/leaderboard", 200, R"({"ok":true})");
    EXPECT_EQ(Await(cloud->Ranking().FetchOnlineLeaderboardAsync(1)).size(), 5u);
}

} // namespace
