/*
 * Runs the local service in-process and checks its accounts, gifts and auctions through HTTP and
 * lobby sockets, as a client would use them. Scripted clients hold a name and a token, and most
 * checks compare the reply's status, flags or balances with fixed numbers. Time in the auctions
 * passes only as far as service.Advance() says, so that lots of several hours end at once. The
 * steps within a test build on each other's balances and can't be reordered freely.
 */
#include "engine/store.h"
#include "engine/text.h"
#include "tests/support/scripted_client.h"
#include "tests/support/temp_folder.h"
#include "tools/local_service/service.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace local_service;
using testing::HasSubstr;
using testing::Not;

namespace {

// The rows share one service and run in order: the first creates the account that the second
// collides with and that the later logins use. Names are compared without regard to case, beyond
// ASCII too, while passwords must match exactly. The rows put a name of 1 or 25 characters, one
// with a tab, and a password of 3 characters outside the rules.
TEST(ServiceAccounts, RegistrationAndLoginFollowTheirRules) {
    Service service;
    const struct {
        std::string path, name, password;
        int status;
    } cases[] = {{"register", "Đạt", "abcd", 200},        {"register", "đẠT", "other", 409},
                 {"register", "x", "abcd", 400},          {"register", std::string(25, 'x'), "abcd", 400},
                 {"register", "a\tb", "abcd", 400},       {"register", "Bình", "abc", 400},
                 {"register", "'); DROP--", "abcd", 200}, {"login", "ĐẠT", "abcd", 200},
                 {"login", "Đạt", "abce", 401},           {"login", "Nobody", "abcd", 401}};
    for (const auto& c : cases) {
        const JsonText reply =
            PostJson(service.Url() + "/api/" + c.path,
                     "{\"username\":\"" + c.name + "\",\"password\":\"" + c.password + "\"}");
        EXPECT_EQ(reply.status, c.status) << c.name;
        // A token comes with success and with nothing else, so a refused login must not carry one.
        EXPECT_EQ(reply.Has("token"), c.status == 200) << c.name;
    }
    EXPECT_EQ(PostJson(service.Url() + "/api/login", "[").status, 400);
}

TEST(ServiceAccounts, ALoginEndsTheEarlierTokenAndItsSockets) {
    Service service;
    ScriptedClient first(service.Url(), "An");
    first.OpenLobby().Take("welcome");
    const ScriptedClient second(service.Url(), "An");
    // Waiting for the close proves that the service itself ended the old socket; the requests
    // after it then show that the old token is refused for HTTP and for a new socket alike.
    first.lobby->WaitUntilClosed();
    EXPECT_EQ(first.Get("/bootstrap").status, 401);
    EXPECT_EQ(first.OpenLobby().RefusalStatus(), 401);
    EXPECT_EQ(second.Get("/bootstrap").status, 200);
    EXPECT_EQ(second.Get("/nothing").status, 404);
}

// Uses a database file in a temporary folder, so that a second service can take up what the first
// one has stored.
TEST(ServiceAccounts, ARestartKeepsTokensAndProfilesButNoSecretInTheClear) {
    const TempFolder folder;
    std::optional<Service> service(Options{.databaseFile = folder / "service.sqlite"});
    ScriptedClient player(service->Url(), "An");
    EXPECT_EQ(player.Get("/bootstrap").Int("profile.gold"), 250000);
    // The high battleForce lifts the player to the top of the leaderboard that is read after the
    // restart. The tab in charName must survive storage and the way back through JSON.
    player.Post("/profile/save",
                "{\"gold\":7,\"battleForce\":99999,\"charName\":\"An\tAn\",\"envelopeJson\":\"{}\"}");

    // The service is destroyed before its file is read, so that the search for the token and the
    // password covers a database that is no longer in use.
    service.reset();
    const std::string stored = *eng::files::readText(folder / "service.sqlite");
    EXPECT_THAT(stored, Not(HasSubstr(player.token)));
    EXPECT_THAT(stored, Not(HasSubstr(ScriptedClient::kPassword)));

    // The client keeps its token and changes only its URL, since the new service may listen on
    // another port. Passing here therefore means that the token was recognised from the stored
    // data.
    player.url = service.emplace(Options{.databaseFile = folder / "service.sqlite"}).Url();
    const JsonText boot = player.Get("/bootstrap");
    EXPECT_EQ(boot.Int("profile.gold"), 7);
    EXPECT_EQ(boot.Text("profile.envelopeJson"), "{}");
    EXPECT_EQ(boot.Text("leaderboard.0.playerName"), "An\tAn");
    EXPECT_EQ(player.Get("/leaderboard?category=1").Text("entries.4.username"), "An");
}

TEST(ServiceGifts, MailsAndCodesPayOnceAndOnlyTheirOwner) {
    Service service;
    const ScriptedClient owner(service.Url(), "An"), other(service.Url(), "Bình");
    const std::string claim =
        "{\"mailId\":" + std::to_string(owner.Get("/bootstrap").Int("mails.0.id")) + "}";
    // The stranger tries first, while the mail is still unclaimed, so his refusal can only be
    // about ownership. The owner's second claim then fails because the first has paid.
    EXPECT_EQ(other.Post("/mails/claim", claim).status, 400);
    EXPECT_EQ(owner.Post("/mails/claim", claim).Int("reward.gold"), 500);
    EXPECT_EQ(owner.Post("/mails/claim", claim).status, 400);
    EXPECT_TRUE(owner.Get("/bootstrap").Flag("mails.0.claimed"));

    EXPECT_TRUE(owner.Post("/giftcode/redeem", R"({"code":"TET2024"})").Flag("ok"));
    // Lower case does not make the code a new one for an account that has used it, and one
    // account's use leaves it open to another.
    EXPECT_FALSE(owner.Post("/giftcode/redeem", R"({"code":"tet2024"})").Flag("ok"));
    EXPECT_TRUE(other.Post("/giftcode/redeem", R"({"code":"TET2024"})").Flag("ok"));
}

// Starts each test with one lot on sale: opening price 100, buyout 1000, six hours. Offering it
// costs the seller 500 gold.
class ServiceAuction : public testing::Test {
protected:
    void SetUp() override {
        const JsonText created = seller.Post(
            "/auction/create",
            R"({"resource":"smg_02","displayName":"Súng","startTem":100,"buyoutTem":1000,"durationHours":6})");
        ASSERT_EQ(created.Int("newGold"), 250000 - 500);
        // Left without its closing brace on purpose: Call() appends the bid and closes the object,
        // as in {"lotId":5,"bidTem":105}.
        lot = "{\"lotId\":" + std::to_string(created.Int("listings.0.lotId"));
    }
    JsonText Call(const ScriptedClient& caller, const std::string& action, int bid = 0) const {
        return caller.Post("/auction/" + action, lot + ",\"bidTem\":" + std::to_string(bid) + "}");
    }

    // Declared before the clients, because members are initialised in this order and each client
    // needs the service's URL.
    Service service;
    ScriptedClient seller{service.Url(), "Seller"}, an{service.Url(), "An"}, binh{service.Url(), "Bình"};
    std::string lot;
};

// Accounts begin with 12500 tem, so a bid of 100 leaves 12400. After it, 104 is too little and 105
// is enough. A bid at the buyout price is answered with a hint and costs nothing, which is why 105
// then leaves 12395.
TEST_F(ServiceAuction, TheHighestBidderWinsAndEverybodyElseIsPaidByMail) {
    an.OpenLobby();
    EXPECT_FALSE(Call(seller, "bid", 200).Flag("ok"));
    EXPECT_EQ(Call(an, "bid", 100).Int("newTem"), 12400);
    EXPECT_FALSE(Call(an, "bid", 200).Flag("ok"));
    EXPECT_FALSE(Call(binh, "bid", 104).Flag("ok"));
    EXPECT_TRUE(Call(binh, "bid", 1000).Flag("useBuyout"));
    EXPECT_EQ(Call(binh, "bid", 105).Int("newTem"), 12395);
    // The outbid player hears of his mail through the lobby at once, not only when the lot ends.
    an.lobby->Take("gm_mail");
    EXPECT_FALSE(Call(seller, "cancel").Flag("ok"));

    service.Advance(6 * 3600);
    EXPECT_EQ(an.Get("/bootstrap").Int("mails.0.giftTem"), 100);
    EXPECT_EQ(binh.Get("/bootstrap").Text("mails.0.giftWeaponRes"), "smg_02");
    // The seller gets 95 percent, rounded down: 105 times 0.95 is 99.75, paid as 99.
    EXPECT_EQ(seller.Get("/bootstrap").Int("mails.0.giftTem"), 99);
    EXPECT_FALSE(Call(an, "buyout").Flag("ok"));
}

TEST_F(ServiceAuction, ABuyoutCountsTheStandingBidAndNeedsTheRest) {
    // One tem short of the price of 1000, so the refusal is about the balance.
    binh.Post("/profile/save", R"({"tem":999})");
    EXPECT_FALSE(Call(binh, "buyout").Flag("ok"));
    Call(an, "bid", 300);
    const JsonText bought = Call(an, "buyout");
    // The bid of 300 is already paid, so the buyout takes only 700 more: 12500 - 300 - 700 =
    // 11500. The seller's 950 is 95 percent of the full price.
    EXPECT_EQ(bought.Int("newTem"), 11500);
    EXPECT_EQ(bought.Text("wonWeapon.resource"), "smg_02");
    EXPECT_EQ(seller.Get("/bootstrap").Int("mails.0.giftTem"), 950);
}

TEST_F(ServiceAuction, ALotThatRanOutWithoutBidsWaitsForItsSeller) {
    // Long after the lot's six hours, it is gone from the list that others see but still stands in
    // its seller's, who alone can take the weapon back.
    service.Advance(49 * 3600);
    EXPECT_EQ(an.Get("/auction/list").Size("listings"), 0);
    EXPECT_EQ(seller.Get("/auction/list").Size("listings"), 1);
    EXPECT_FALSE(Call(an, "cancel").Flag("ok"));
    EXPECT_EQ(Call(seller, "cancel").Text("returnedWeapon.resource"), "smg_02");
}

} // namespace
