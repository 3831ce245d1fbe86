/*
 * Plays the lobby's social features as alice against a local service, while scripted clients act
 * as bob and eve over requests and sockets. Taps and typing drive the pages, and the results are
 * read from widgets, from the player's data and from the service's count of received messages.
 * Replies need frames to arrive, so most steps wait with runUntil before they check. Holding,
 * failing or cutting a reply exposes the time between a tap and its answer, where double taps and
 * lost connections matter. Balances and inventory are compared with values read just before the
 * action, so the order of those reads is part of each test.
 */
#include "content/catalogs/weapon_classes.h"
#include "devhooks/social_hooks.h"
#include "engine/input.h"
#include "engine/text.h"
#include "engine/ui_mesh.h"
#include "engine/ui_widgets.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/profile_sync.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "progression/growth/mission_log.h"
#include "progression/rewards/mail_entry.h"
#include "progression/social/auction_listing.h"
#include "progression/social/friend_book.h"
#include "progression/social/friend_records.h"
#include "progression/social/guild_records.h"
#include "progression/weapons/arsenal.h"
#include "tests/support/game_fixture.h"
#include "tests/support/scripted_client.h"
#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/rooms/room_state.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/social.h"
#include "ui/shell/showroom_access.h"
#include "ui/shell/toast_stack.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <climits>
#include <optional>
#include <utility>
#include <vector>

namespace lumivex {
namespace {

using eng::format;

class Social : public GameTest {
protected:
    // Each test of this fixture starts in the lobby, signed in as alice.
    Social() { enterLobby(); }

    static LumivexGameSystems& player() { return *LumivexGameSystems::Instance(); }
    void bothPictures(const std::string& name) {
        picture(name + "_16x9");
        picture(name + "_4x3", 1024, 768);
    }
    /// No reply to this path arrives before the actions are over.
    void withoutReply(const std::string& path, const std::function<void()>& actions) {
        service.Hold("/api/online" + path);
        actions();
        service.Release("/api/online" + path);
    }
    // True once the cover over the page has gone, false if it stays until runUntil gives up. Call
    // it after the tap that starts the trade.
    [[nodiscard]] static bool tradeEnds() {
        return runUntil([] { return !shown("TradeCover"); });
    }
    // Looks at the colors of the drawn vertices and not at the string, so a color tag that took
    // effect is found however the text was put together. The color is the FF945C that the tests
    // below try to smuggle in through names and chat lines.
    static bool hasSystemColor(std::string_view path) {
        return std::ranges::any_of(find(path)->get<eng::Text>()->mesh(), [](const eng::UiVertex& vertex) {
            return vertex.color == eng::Pixel{0xFF, 0x94, 0x5C, 255};
        });
    }
    static void openAuction() {
        tap("NavTab_7");
        // Waits for a lot the tests rely on, so that the list is filled before lotNamed is used. A
        // failed ASSERT ends only this helper, not the calling test.
        ASSERT_TRUE(runUntil([] { return showsText("Tiểu Liên Than Hồng"); }));
    }
    // Gives the id of the first lot with exactly this name, or 0 if none is listed. It reads the
    // player's current list, so the result can change as soon as the list is fetched again.
    static int lotNamed(std::string_view name) {
        const auto lot = std::ranges::find(player().AuctionListings, name, &PcAuctionListing::DisplayName);
        return lot == player().AuctionListings.end() ? 0 : lot->LotId;
    }
    // Won weapons and the money from sales come by mail, so the box is synchronized before
    // claiming. Older toasts are hidden first, because the waits look for toast texts and must not
    // match a leftover one.
    static void claimAllMails() {
        tap("BtnMail");
        ui().Toasts().Hide();
        tap("BtnRefreshCloudMail");
        // The notice of a new mail may arrive in the same frame and push these toasts into the lower lane.
        ASSERT_TRUE(runUntil([] { return showsText("Đã đồng bộ hộp thư"); }));
        run(0.1f);
        tap("BtnClaimAllMails");
        ASSERT_TRUE(runUntil([] { return showsText("Đã nhận thành công quà từ"); }));
        tap("Close");
    }
};

TEST(WorldChatLines, AreLimitedAndFiltered) {
    WorldChatLog log;
    // A line of nothing but spaces is refused with a null pointer.
    EXPECT_EQ(log.Add(0, "an", 1, "   ", false), nullptr);
    // The emoji takes four bytes, or two UTF-16 units, and must be dropped whole, leaving the 119
    // letters. The unknown channel 9 becomes System, and the blank sender gets a default name.
    const V511WorldChatEntry cut = *log.Add(9, " ", 99, std::string(119, 'a') + "😀", false);
    EXPECT_EQ(cut.Text, std::string(119, 'a'));
    EXPECT_EQ(cut.Channel, ChatChannel::System);
    EXPECT_EQ(cut.Sender, "Chiến Binh VN");
    // A megaphone line sent to channel 2 is listed under World as well as under Guild, but not
    // under Room. World counts exactly one line, so the System line above is not part of it.
    log.Add(2, "an", 1, "loa", true);
    EXPECT_EQ(log.Filtered(ChatChannel::World).size(), 1u);
    EXPECT_EQ(log.Filtered(ChatChannel::Guild).size(), 1u);
    EXPECT_TRUE(log.Filtered(ChatChannel::Room).empty());
    // The log already holds two lines, so 45 more would make 47. The limit of 45 drops the two
    // oldest, and the line "0" becomes the first.
    for (int i = 0; i < 45; ++i) log.Add(0, "an", 1, std::to_string(i), false);
    EXPECT_EQ(log.Lines().size(), 45u);
    EXPECT_EQ(log.Lines().front().Text, "0");
}

TEST(AuctionBids, RiseByFivePercentRoundedUp) {
    // Without a bid the starting price itself is enough, with no five percent on top.
    EXPECT_EQ(MinimumNextAuctionBid({.CurrentBidTem = 300, .BidCount = 0}), 300);
    // 10 gives 10.5 and rises to 11, 50 gives 52.5 and rises to 53, while 100 and 1000 divide
    // evenly. INT_MAX must stay where it is instead of overflowing.
    for (const auto& [current, next] :
         {std::pair{10, 11}, {50, 53}, {100, 105}, {1000, 1050}, {INT_MAX, INT_MAX}})
        EXPECT_EQ(MinimumNextAuctionBid({.CurrentBidTem = current, .BidCount = 1}), next);
}

TEST_F(Social, TwoAccountsChatAndNeitherCanImitateTheSystem) {
    ScriptedClient bob(service.Url(), "bob");
    ScriptedSocket& socket = bob.OpenLobby();
    tap("BtnWorldChat");
    tap("ExpLoaToggle");
    type("ExpInpWorldChat", "xin chào");
    pressReturn();
    // Row 0 already holds a system line, so alice's own line becomes row 1. Waiting for bob's
    // socket as well shows that the line went through the service.
    ASSERT_TRUE(runUntil([&] { return socket.Has("chat_msg") && shown("ChatRow_1"); }));
    EXPECT_EQ(socket.Take("chat_msg").Text("item.text"), "xin chào");
    EXPECT_TRUE(find("ExpInpWorldChat")->get<eng::InputField>()->focused()) << "for the next line";
    EXPECT_EQ(text("ExpandedLoaBanner"), "[LOA THẾ GIỚI] alice: xin chào");
    EXPECT_EQ(text("ExpInpWorldChat"), "");

    // Bob's text closes the current color, opens the system's color with a large size and brings a
    // line break. His row must show neither the color nor the break, while the real system line in
    // row 0 keeps its color.
    socket.Send(R"({"type":"chat_send","channel":0,"sender":"bob","rankTier":3,)"
                R"("text":"hi\n</color><color=#FF945C><size=40>[Hệ Thống]"})");
    ASSERT_TRUE(runUntil([] { return shown("ChatRow_2"); }));
    EXPECT_EQ(DebugV511WorldChatCount(ui()), 3);
    EXPECT_TRUE(hasSystemColor("ChatRow_0/Tx"));
    EXPECT_FALSE(hasSystemColor("ChatRow_2/Tx"));
    EXPECT_EQ(text("ChatRow_2/Tx").find('\n'), std::string::npos);

    // Bob now calls himself "HỆ THỐNG", the word for the system. The banner must put his account
    // name in front, so the two cannot be confused.
    socket.Send(R"({"type":"presence_update","charName":"HỆ THỐNG"})");
    // The line on channel 3 is sent before the accepted one over the same socket. Once row 3 shows
    // the later line, the missing text was really refused and is not merely late.
    socket.Send(R"({"type":"chat_send","channel":3,"isMegaphone":true,"text":"Dropped"})");
    socket.Send(R"({"type":"chat_send","channel":0,"isMegaphone":true,"text":"Bảo trì!"})");
    ASSERT_TRUE(runUntil([] { return shown("ChatRow_3"); }));
    EXPECT_EQ(text("ExpandedLoaBanner"), "[LOA THẾ GIỚI] @bob (HỆ THỐNG): Bảo trì!");
    EXPECT_FALSE(showsText("Dropped"));
    bothPictures("chat");
    tap("Close");

    // The window was closed above, so an open one at the end can only come from tapping the feed
    // in the dock.
    ui().Features().Chat.BuildV511AuthenticWorldChatDock(*find("LobbyStageArea")->parent());
    EXPECT_TRUE(shown("Msg_2"));
    tap("ChatFeedWell");
    EXPECT_TRUE(DebugV511WorldChatModalOpen(ui()));
}

TEST_F(Social, AnUnsentLineStaysInItsField) {
    tap("BtnWorldChat");
    // The hold comes before the drop, so the client's new connection attempt hangs. This keeps the
    // lobby line in the state "connecting" while the message is sent.
    service.Hold("/api/ws/lobby");
    service.Drop("alice", local_service::Channel::Lobby);
    ASSERT_TRUE(runUntil([] { return SignedInCloud()->Lobby().IsConnectInFlight(); }));
    type("ExpInpWorldChat", "xin chào");
    tap("ExpSendChatBtn");
    EXPECT_TRUE(runUntil([] { return text("ExpInpWorldChat") == "xin chào"; }));
    EXPECT_FALSE(shown("ChatRow_1"));

    service.Release("/api/ws/lobby");
    ASSERT_TRUE(runUntil([] { return SignedInCloud()->IsLobbyWsConnected(); }));
    // The second tap types nothing again: the text kept in the field is what gets sent, and only
    // then is the field emptied.
    tap("ExpSendChatBtn");
    EXPECT_TRUE(runUntil([] { return shown("ChatRow_1"); }));
    EXPECT_EQ(text("ExpInpWorldChat"), "");
}

TEST_F(Social, ASellerCannotColorHisLot) {
    const std::string name = "<color=#FF945C>Súng</color>";
    // Bob posts directly to the service, so the name with the tags does not pass through the
    // client's own form.
    ScriptedClient(service.Url(), "bob")
        .Post("/auction/create",
              R"({"resource":"smg_02","startTem":100,"buyoutTem":100,"displayName":")" + name + "\"}");
    openAuction();
    // The id is looked up again in each poll, because lotNamed gives 0 until the new lot has been
    // loaded.
    ASSERT_TRUE(runUntil([&] { return shown(format("Lot_{0}", lotNamed(name))); }));
    const std::string row = format("Lot_{0}", lotNamed(name));
    run(0.1f);
    // The name must appear with its tags as visible text and without their color. The tooltip is
    // checked separately, since it writes the name a second time.
    EXPECT_THAT(text(row + "/Nm"), testing::StartsWith(eng::literal(name)));
    EXPECT_FALSE(hasSystemColor(row + "/Nm"));
    tap(row + "/WpnFrame");
    ASSERT_TRUE(shown("TooltipDarkBg"));
    EXPECT_FALSE(showsText(name)) << "in the tooltip";
}

TEST_F(Social, SellsAWeaponForItsPriceLessTax) {
    openAuction();
    bothPictures("auction_shelf");
    tap(format("Buy_{0}", lotNamed("Tiểu Liên Than Hồng")));
    ASSERT_TRUE(tradeEnds());
    EXPECT_FALSE(showsText("Người bán: Hổ Vàng"));
    // The bought weapon comes by mail and is what gets sold next. The baselines are read only
    // after claiming, or the gifts from the mailbox would be counted as part of the sale.
    claimAllMails();
    const std::size_t weapons = player().WeaponInventory.size();
    const int tem = player().LocalTem, gold = player().LocalGold;

    tap("AhTab_2");
    tapText("Tiểu Liên Than Hồng (+5)");
    EXPECT_EQ(text("InpBuy"), "2475");
    type("InpStart", "1000");
    type("InpBuy", "2000");
    tap("Dur_24");
    // Leaves the form and comes back before posting. Bob later pays exactly 2000, so the typed
    // price has survived the change of tabs.
    tap("AhTab_0");
    tap("AhTab_2");
    bothPictures("auction_post");
    tap("BtnPostLot");
    ASSERT_TRUE(tradeEnds());
    EXPECT_TRUE(showsText("[Của bạn]"));
    tap("AhTab_1");
    bothPictures("auction_mine");
    // The weapon leaves the inventory and the gold fee is charged at posting, not at the sale.
    EXPECT_EQ(player().WeaponInventory.size(), weapons - 1);
    EXPECT_EQ(player().LocalGold, gold - 2000);

    const JsonText bought =
        ScriptedClient(service.Url(), "bob")
            .Post("/auction/buyout", "{\"lotId\":" + std::to_string(lotNamed("Tiểu Liên Than Hồng")) + "}");
    // Bob's balance falls by the full price, 12500 - 2000 = 10500, and the weapon reaches him with
    // its refit level of 5.
    EXPECT_EQ(bought.Int("newTem"), 12500 - 2000);
    EXPECT_EQ(bought.Int("wonWeapon.refitLevel"), 5);
    claimAllMails();
    // The tax is five percent and falls on the seller: of 2000 tem, 1900 arrive by mail.
    EXPECT_EQ(player().LocalTem, tem + 1900);
}

TEST_F(Social, WinsAWeaponByBidWithStampsJustBought) {
    claimAllMails();
    const ScriptedClient bob(service.Url(), "bob");
    bob.Post("/auction/create", R"({"resource":"smg_02","displayName":"Súng Của Bob","startTem":100,)"
                                R"("buyoutTem":1000,"durationHours":6})");
    openAuction();
    ASSERT_TRUE(runUntil([] { return showsText("Súng Của Bob"); }));
    const std::string bid = format("Bid_{0}", lotNamed("Súng Của Bob"));
    const std::size_t weapons = player().WeaponInventory.size();
    // Read before the exchange, so the 1000 tem bought through ExBtn_1 show up as tem + 1000
    // below.
    const int tem = player().LocalTem;
    tap("AhTab_1");
    bothPictures("auction_empty");
    tap("AhTab_3");
    bothPictures("auction_exchange");
    tap("ExBtn_1");
    tap("AhTab_0");

    service.Disturb("/api/online/auction/bid", {{.status = 500, .body = "{}"}});
    // The page is rebuilt while the bid is still waiting, so the answer must cope with widgets
    // that have been replaced. The failed bid must take nothing from the balance.
    withoutReply("/auction/bid", [&] {
        tap(bid);
        RebuildLobbyRightContent();
    });
    ASSERT_TRUE(toastSays("Không thể ra giá lúc này."));
    EXPECT_EQ(player().LocalTem, tem + 1000);

    service.Disturb("/api/online/auction/bid", std::nullopt);
    const int bids = received("/api/online/auction/bid");
    // Two taps before the answer may send only one request. The bid takes 100 of the 1000 tem just
    // bought, which leaves tem + 900.
    withoutReply("/auction/bid", [&] { tapTwice(bid); });
    ASSERT_TRUE(runUntil([] { return showsText("[Bạn dẫn giá!]"); }));
    ASSERT_TRUE(tradeEnds());
    EXPECT_EQ(received("/api/online/auction/bid"), bids + 1);
    EXPECT_EQ(player().LocalTem, tem + 900);

    // The lot runs for six hours, so seven hours end it. The weapon then comes by mail and the
    // balance stays the same, since the bid was paid when it was made. Bob receives 100 less five
    // percent, which is 95.
    service.Advance(7 * 3600);
    claimAllMails();
    EXPECT_EQ(player().WeaponInventory.size(), weapons + 1);
    EXPECT_EQ(player().LocalTem, tem + 900);
    EXPECT_EQ(bob.Get("/profile/pull").Int("mails.0.giftTem"), 95);
}

TEST_F(Social, ASoldLotLeavesTheShelfAndAnUnsoldOneIsOver) {
    ScriptedClient(service.Url(), "bob")
        .Post("/auction/create", R"({"resource":"smg_02","displayName":"Súng Của Bob","startTem":100,)"
                                 R"("buyoutTem":1000,"durationHours":6})");
    openAuction();
    ASSERT_TRUE(runUntil([] { return showsText("Súng Của Bob"); }));
    const int lot = lotNamed("Súng Của Bob");
    // Eve buys the lot without alice's client taking part. Alice then tries to buy the same id:
    // her trade has to end by itself, and the lot has to leave her shelf.
    ScriptedClient(service.Url(), "eve").Post("/auction/buyout", "{\"lotId\":" + std::to_string(lot) + "}");
    tap(format("Buy_{0}", lot));
    ASSERT_TRUE(tradeEnds());
    EXPECT_TRUE(runUntil([] { return !showsText("Súng Của Bob"); }));

    tap("AhTab_2");
    tap("BtnPostLot");
    ASSERT_TRUE(tradeEnds());
    // Sixty hours are enough for the lot just posted to run out. The tap on AhResetBtn afterwards
    // makes the page show it as expired.
    service.Advance(60 * 3600);
    tap("AhTab_1");
    tap("AhResetBtn");
    EXPECT_TRUE(runUntil([] { return showsText("Đã hết hạn"); }));
    bothPictures("auction_over");
}

TEST_F(Social, ASlowListingLocksTheLobbyAndCancellingReturnsTheWeapon) {
    // Keeps the tab's position while it is still free. tapAt later touches that point whatever
    // lies over it, which is how the lock is tested. openAuction follows because this tap itself
    // may change the page.
    const glm::vec2 shopTab = press("NavTab_3");
    release(shopTab);
    openAuction();
    const std::size_t weapons = player().WeaponInventory.size();
    const int gold = player().LocalGold, tem = player().LocalTem;
    tap("AhFastExBtn");
    withoutReply("/auction/create", [&] {
        tap("BtnPostLot");
        tapAt(shopTab);
        EXPECT_EQ(ui().Lobby().Tab, LobbyTab::Auction) << "no way to spend the fee or to salvage the weapon";
        EXPECT_TRUE(runUntil([] { return shown("TradeWait"); }));
        drawPicture("auction_waiting");
    });
    ASSERT_TRUE(tradeEnds());
    EXPECT_EQ(player().WeaponInventory.size(), weapons - 1);

    tap("AhTab_1");
    // A refused cancellation must leave the weapon with the lot. If it also came back to the
    // inventory, it would exist twice.
    service.Disturb("/api/online/auction/cancel", {{.status = 500, .body = "{}"}});
    tapText("Hủy Bán");
    ASSERT_TRUE(toastSays("Không thể hủy đăng bán."));
    EXPECT_EQ(player().WeaponInventory.size(), weapons - 1);
    service.Disturb("/api/online/auction/cancel", std::nullopt);
    tapText("Hủy Bán");
    ASSERT_TRUE(toastSays("trả lại Kho Vũ Khí"));
    EXPECT_TRUE(shown("EmptyAhBox"));

    // After the restart and a new sign-in, the weapon is still back and tem is unchanged. The 1000
    // gold for listing are not returned by the cancellation.
    restart();
    signIn("alice", false);
    EXPECT_EQ(player().WeaponInventory.size(), weapons);
    EXPECT_EQ(player().LocalGold, gold - 1000);
    EXPECT_EQ(player().LocalTem, tem);
}

TEST_F(Social, ATradeWithoutAConnectionCanBeLeftAndIsSettledAtTheNextSignIn) {
    claimAllMails();
    openAuction();
    const std::size_t weapons = player().WeaponInventory.size();
    const int tem = player().LocalTem;
    // The reply is cut before its first byte, so the client cannot know whether the purchase was
    // made.
    service.Disturb("/api/online/auction/buyout", {{.cutAfterBytes = 0}});
    tap(format("Buy_{0}", lotNamed("Tiểu Liên Than Hồng")));
    ASSERT_TRUE(runUntil([] { return shown("BtnLeaveTrade"); }));
    bothPictures("auction_without_connection");
    // Leaving the trade leads to the login screen and not back to the lobby, because only a new
    // sign-in can tell what became of it.
    tap("BtnLeaveTrade");
    ASSERT_EQ(screen(), ScreenState::Login);
    service.Disturb("/api/online/auction/buyout", std::nullopt);

    signIn("alice", false);
    // The service did carry out the purchase: 900 tem are gone, but the weapon still waits in the
    // mailbox. Claiming it adds one weapon and takes nothing more.
    EXPECT_EQ(player().WeaponInventory.size(), weapons);
    EXPECT_EQ(player().LocalTem, tem - 900);
    tap("EnterExistingRoleBtn");
    claimAllMails();
    EXPECT_EQ(player().WeaponInventory.size(), weapons + 1);
    EXPECT_EQ(player().LocalTem, tem - 900);
}

TEST_F(Social, TheShelfIsSearchedAndFilteredByKind) {
    // Collects the subtypes of the lots whose rows are visible. Sorting makes the comparison
    // independent of the order on the shelf.
    const auto shownLots = [] {
        std::vector<int> kinds;
        for (const PcAuctionListing& lot : player().AuctionListings) {
            if (shown(format("Lot_{0}", lot.LotId))) kinds.push_back(lot.Subtype);
        }
        std::ranges::sort(kinds);
        return kinds;
    };
    const struct {
        const char *Search, *Kind;
        std::vector<int> Found;
    } cases[] = {{"  ", "AhCat_0", {1, 2, 3, 15}},
                 {" MÁY ", "AhCat_0", {3, 15}},
                 {"máy", "AhCat_11", {15}},
                 {"", "AhCat_2", {2}},
                 {"bão", "AhCat_2", {}}};
    // The player is already typing while the list is on its way. The reply is released afterwards,
    // and the field must keep its focus for the whole time that runUntil watches it.
    withoutReply("/auction/list", [] {
        openAuction();
        type("AhSearchInp", "s");
    });
    EXPECT_FALSE(runUntil([] { return !find("AhSearchInp")->get<eng::InputField>()->focused(); }, 1))
        << "the fetch leaves the keyboard open";
    for (const auto& [search, kind, found] : cases) {
        type("AhSearchInp", search);
        tap("AhFindBtn");
        run(0.1f);
        tap(kind);
        EXPECT_EQ(shownLots(), found) << search << kind;
    }
    bothPictures("auction_shelf_empty");
    // The reset clears both the text and the category, so the four lots come back.
    tap("AhResetBtn");
    ASSERT_TRUE(runUntil([&] { return shownLots().size() == 4; }));
    EXPECT_EQ(text("AhSearchInp"), "");
    EXPECT_THAT(text(format("Lot_{0}/Sub", lotNamed("Súng Ngắm Than Hồng"))),
                testing::StartsWith("Sát Thủ • "));
    tap(format("Lot_{0}/WpnFrame", lotNamed("Súng Ngắm Than Hồng")));
    bothPictures("auction_tooltip");
}

TEST_F(Social, PicturesOfEmptyPages) {
    player().Mails.clear();
    player().VipLevel = 0; // The mailbox would offer the VIP gift.
    // With this answer the service cannot refill the mailbox that was just emptied.
    service.Disturb("/api/online/profile/pull", {{.status = 503}});
    tap("BtnMail");
    EXPECT_TRUE(shown("EmptyMail"));
    bothPictures("mail_empty");
    tap("Close");

    // Keeps only the weapons that are equipped somewhere, so none is left to offer for sale.
    std::erase_if(player().WeaponInventory, [](const WeaponRef& weapon) {
        return !player().Weapons().IsWeaponEquippedAnywhere(weapon->InstanceId);
    });
    openAuction();
    tap("AhTab_2");
    EXPECT_EQ(text("FTit"), "CHƯA CÓ VŨ KHÍ DƯ ĐỂ ĐĂNG BÁN");
    bothPictures("auction_post_empty");
    tap("BtnFriend");
    bothPictures("friends_empty");
    tap("FTab_1");
    bothPictures("friends_requests_empty");
    tap("FTab_2");
    bothPictures("friends_add");
    OpenV511ExpandedWorldChatModal();
    bothPictures("chat_empty");
}

TEST_F(Social, AMailAndAGiftCodePayOnce) {
    service.SendMail("alice",
                     R"({"title":"Quà","sender":"GM","body":"Chúc vui!","giftGold":25000,"giftTem":9999,)"
                     R"("giftKeys":1,"giftWeaponRes":"smg_02","giftWeaponName":"Súng","giftWeaponRefit":7})");
    tap("BtnMail");
    tap("BtnRefreshCloudMail");
    ASSERT_TRUE(runUntil([] { return showsText("Từ: GM"); }));
    // Holds on to another row of the list. If selecting a mail rebuilt the list, the same name
    // would find a different object.
    const eng::Ref<eng::Object> other = find("MailRow_2");
    tapText("Từ: GM");
    EXPECT_EQ(find("MailRow_2"), other) << "the list was built again";
    // 25000 gold is shortened to "25K".
    EXPECT_EQ(text("MailItemSlot_0/QtyPill"), "25K");
    bothPictures("mail");
    const int gold = player().LocalGold;
    // While the claim waits for its answer, the mail is selected again, claimed again and the box
    // closed. One request and one payment of 25000 must come of it, and the late answer must not
    // open the box again.
    withoutReply("/mails/claim", [] {
        tap("BtnClaimSelectedMail");
        tapText("Từ: GM");
        tap("BtnClaimSelectedMail");
        tap("Close");
    });
    ASSERT_TRUE(toastSays("Nhận Thư GM thành công"));
    EXPECT_EQ(received("/api/online/mails/claim"), 1);
    EXPECT_EQ(player().LocalGold, gold + 25000);
    EXPECT_FALSE(shown("MailOuterWell"));

    tap("BtnCode");
    // The code is typed in small letters with spaces around it and redeemed as TET2024. Its 20240
    // gold come on top of the 25000 from the mail, once, despite the two taps.
    type("InpGiftcode", " tet2024 ");
    withoutReply("/giftcode/redeem", [] {
        tap("BtnRedeemGc");
        tap("BtnRedeemGc");
    });
    ASSERT_TRUE(toastSays("Nhập Giftcode [TET2024] thành công"));
    EXPECT_EQ(received("/api/online/giftcode/redeem"), 1);
    EXPECT_EQ(player().LocalGold, gold + 25000 + 20240);
    bothPictures("gift_code");
}

TEST_F(Social, MissionsSignInAndVipPayByTheirRules) {
    player().MissionProgress().RecordMissionProgress("kill_10", 10);
    // Waits until the recorded progress has been saved. Otherwise the profile would be dirty
    // already, and the check after the claims would prove nothing.
    ASSERT_TRUE(runUntil([] { return !SignedInCloud()->Profile().IsDirty(); }));
    const int gold = player().LocalGold;
    tap("BtnMis");
    // win_1 is tapped without having been won, and kill_10 twice. Only the first tap on kill_10
    // may pay, which gives 3500 in total.
    for (const char* button : {"Mis_win_1/Clm", "Mis_kill_10/Clm", "Mis_kill_10/Clm"}) tap(button);
    EXPECT_EQ(player().LocalGold, gold + 3500);
    EXPECT_TRUE(SignedInCloud()->Profile().IsDirty());
    bothPictures("missions");
    tap("Close");

    tap("BtnSign");
    // The VIP sign-in counts as the day's normal one too, so the other button then reads as done.
    tap("BtnSignVip");
    EXPECT_EQ(text("BtnSignNormal"), "Đã Điểm Danh");
    tap("Claim_22");
    EXPECT_TRUE(toastSays("Cần tích lũy 22 ngày"));
    bothPictures("sign_in");

    OpenVipModal();
    // Read after the sign-in, so that a reward from it cannot distort the price of 1800 stars.
    const int stars = player().LocalStars;
    tap("ActVip_4");
    EXPECT_EQ(player().LocalStars, stars - 1800);
    EXPECT_EQ(text("BtnMoVip"), "Mở VIP 4");
    bothPictures("vip");
}

/// From a room of the host's own.
void invite(ScriptedClient& host) {
    // The invitation needs the id of an existing room, so the host creates one, connects to it and
    // only then writes to alice over the lobby socket.
    const std::string id =
        host.Post("/rooms/create", R"({"category":"practice","maxPlayers":4})").Text("roomId");
    host.OpenRoom(id);
    host.OpenLobby().Send(R"({"type":"room_invite","targetUsername":"alice","roomId":")" + id + "\"}");
}

TEST_F(Social, WhoeverIsProtectedIsInvitedByFriendsOnly) {
    ScriptedClient bob(service.Url(), "bob"), eve(service.Url(), "eve");
    player().FriendList().TryAddFriendByName("bob");
    tap("BtnFriend");
    tap("InviteProtectBtn");
    tap("Close");
    invite(eve);
    // Being received by the service is not yet being shown. The extra half second gives a banner
    // time to appear, so its absence means something.
    ASSERT_TRUE(runUntil([this] { return received("room_invite") == 1; }));
    run(0.5f);
    EXPECT_FALSE(shown("LiveRoomInviteBanner") || showsText("eve"));
    invite(bob);
    ASSERT_TRUE(runUntil([] { return shown("LiveRoomInviteBanner"); }));
    EXPECT_THAT(text("LiveRoomInviteBanner/InvTxt"), testing::HasSubstr("bob"));
    tap("BtnDeclineLiveInvite");
    // Switches the protection off again. Eve's second invitation must get through, which shows
    // that the setting, and nothing else about her, blocked the first.
    tap("BtnFriend");
    tap("InviteProtectBtn");
    tap("Close");
    invite(eve);
    EXPECT_TRUE(runUntil([] { return shown("LiveRoomInviteBanner"); }));
}

TEST_F(Social, TheBannerNamesTheInvitationThatItsButtonAccepts) {
    ScriptedClient bob(service.Url(), "bob"), eve(service.Url(), "eve");
    invite(bob);
    ASSERT_TRUE(runUntil([] { return shown("LiveRoomInviteBanner"); }));
    // Away from the lobby, eve's invitation is announced by a toast only. Back in the lobby, the
    // newer invitation must have replaced bob's in the text and also behind the button, so that
    // accepting leads into eve's room.
    ShowScreen(ScreenState::CharSelect);
    invite(eve);
    ASSERT_TRUE(toastSays("eve"));
    ShowScreen(ScreenState::Lobby);
    ASSERT_TRUE(runUntil([] { return shown("LiveRoomInviteBanner"); }));
    EXPECT_THAT(text("InvTxt"), testing::HasSubstr("eve"));
    tap("BtnAcceptLiveInvite");
    EXPECT_TRUE(runUntil([] {
        const auto& room = ui().Rooms().Practice.ActiveRoom;
        return room && room->HostName == "eve";
    }));
}

TEST_F(Social, AnInvitationOutlivesAShortBreakOfItsSendersLine) {
    ScriptedClient bob(service.Url(), "bob");
    invite(bob);
    ASSERT_TRUE(runUntil([] { return shown("LiveRoomInviteBanner"); }));
    // Lets the client ask once more who is online. 5.1 seconds are meant to outlast the pause
    // between two questions, and half a second more lets the answer take effect.
    const auto passQuestion = [this] {
        const int questions = received("online_list");
        run(5.1f);
        ASSERT_TRUE(runUntil([&] { return received("online_list") > questions; }));
        run(0.5f);
    };
    // Only bob's lobby connection is closed. One answer without him must not remove the banner,
    // and neither may the two after his return.
    bob.lobby.reset();
    passQuestion();
    EXPECT_TRUE(shown("LiveRoomInviteBanner"));
    bob.OpenLobby();
    for (int i = 0; i < 2; ++i) passQuestion();
    EXPECT_TRUE(shown("LiveRoomInviteBanner"));
}

TEST_F(Social, AFriendIsShownFromEveryTab) {
    // Nobody is signed in under this name, so the friend counts as offline: the squad invitation
    // only brings a notice and no party is joined.
    player().FriendList().TryAddFriendByName("Một Người Bạn Tên Dài");
    for (const int tab : {6, 2, 0}) {
        tap(format("NavTab_{0}", tab));
        tap("BtnFriend");
        tap("BtnSquadInv");
        EXPECT_THAT(toast(), testing::HasSubstr("offline"));
        EXPECT_FALSE(ui().Rooms().Party.Joined);
        tap("BtnView3D");
        // Hides the notice from the invitation, so that it does not cover the picture.
        ui().Toasts().Hide();
        run(0.3f);
        EXPECT_TRUE(shown("InspectBanner"));
        bothPictures(format("friend_in_3d_{0}", tab));
    }
    // Returns from the friend to the player's own figure before the pose is chosen.
    tap("BackSelfBtn");
    tap("NavTab_2");
    tap("Pose_Victory");
    EXPECT_EQ(FindShowroom()->Shown.ShowroomPoseKey, "victory");
    run(0.3f);
    bothPictures("victory_on_cards");
}

TEST_F(Social, AFriendInThreeDimensionsHoldsAWeaponOfHisClass) {
    player().FriendList().TryAddFriendByName("bob");
    ScriptedClient bob(service.Url(), "bob");
    for (const Occupation occupation : kOccupations) {
        bob.OpenLobby(format("&occ={0}", NumberOf(occupation)));
        tap("BtnFriend");
        // Waits for this round's occupation and not just for "online", because the list still
        // holds the previous round's value until the new presence arrives.
        ASSERT_TRUE(runUntil(
            [&] { return player().Friends[0].Online && player().Friends[0].Occupation == occupation; }));
        tap("BtnView3D");
        const std::string& weapon = FindShowroom()->Shown.Inspection.InspectedWeaponId;
        EXPECT_TRUE(CanOccupationUseWeapon(occupation, weapon)) << weapon;
    }
}

TEST_F(Social, AFriendKnownByHisHeroIsShownWithHisAccount) {
    player().FriendList().TryAddFriendByName("Rồng Lửa");
    tap("BtnFriend");
    EXPECT_TRUE(showsText("Rồng Lửa  (Lv."));
    ScriptedClient bob(service.Url(), "bob");
    // The name is percent-encoded because it travels in the query of the connection address. Once
    // it is known, the row adds the account name in brackets to the hero's name.
    bob.OpenLobby("&charName=" + eng::percentEncoded("Rồng Lửa"));
    EXPECT_TRUE(runUntil([] { return showsText("Rồng Lửa (bob)  (Lv."); }));
}

TEST_F(Social, AnOpenFriendListShowsWhoLeaves) {
    player().FriendList().TryAddFriendByName("bob");
    // Held in an optional so that bob can be destroyed in the middle of the test, which closes his
    // connection.
    std::optional<ScriptedClient> bob(std::in_place, service.Url(), "bob");
    bob->OpenLobby();
    tap("BtnFriend");
    ASSERT_TRUE(runUntil([] { return showsText("Đang Online"); }));
    tap("BtnSquadInv");
    ASSERT_TRUE(runUntil([] { return showsText("Đã gửi lời mời Tổ Đội"); }));
    type("WhisperInp", "đợi mình nhé");
    // Gives up the focus, so the draft has to survive the rebuilt list without the keyboard being
    // open.
    find("WhisperInp")->get<eng::InputField>()->blur();
    bob.reset();
    EXPECT_TRUE(runUntil([] { return showsText("Trạng thái: Bạn bè"); }));
    EXPECT_EQ(text("WhisperInp"), "đợi mình nhé") << "survives the rebuilt list";
}

TEST_F(Social, FriendAndGuildNamesCannotColorALine) {
    const std::string name = "<color=#FF945C>eve";
    // Passes when the name is shown in its escaped form and nowhere with working tags.
    const auto expectLiteral = [&](const char* where) {
        EXPECT_TRUE(showsText(eng::literal(name))) << where;
        EXPECT_FALSE(showsText(name)) << where;
    };
    player().FriendRequests.push_back({.Id = 7, .Name = name});
    tap("BtnFriend");
    tap("FTab_1");
    expectLiteral("request");
    tap("Acc_7");
    tap("FTab_0");
    expectLiteral("friend");
    tap("BtnView3D");
    // This text has tags switched off altogether, so the name needs no escaping here and
    // expectLiteral would not fit.
    EXPECT_FALSE(find("InspTxt")->get<eng::Text>()->readsTags());
    tap("BackSelfBtn");
    expectLiteral("toast");

    // The toast still carries the friend's name, and the guild check would find it there instead
    // of on the guild's page.
    ui().Toasts().Hide();
    tap("BtnGuild");
    type("GuildNameInp", "Rồng Vàng");
    tap("CreateGuildBtn");
    // Set directly in the data, past the form for new guilds. Tapping the tab draws the page again
    // with this name.
    player().Guild->GuildName = name;
    tap("GTab0");
    EXPECT_EQ(text("MHdr"), "Bang Hội • " + eng::literal(name));
    expectLiteral("guild");
}

TEST_F(Social, KeepsFriendsAndAGuild) {
    tap("BtnFriend");
    EXPECT_TRUE(shown("NoFriends"));
    bothPictures("friends_none");
    tap("FTab_2");
    type("AddFriendInp", "bob");
    pressReturn();
    ASSERT_EQ(player().Friends.size(), 1u);
    player().FriendRequests.push_back({.Id = 7, .Name = "<b>eve"});
    ScriptedClient bob(service.Url(), "bob");
    bob.OpenLobby();
    tap("FTab_0");
    // The whisper comes only after bob is seen online.
    ASSERT_TRUE(runUntil([] { return player().Friends[0].Online; }));
    type("WhisperInp", "đi săn boss nhé");
    tap("SendWhisper");
    EXPECT_TRUE(showsText("alice: đi săn boss nhé"));
    type("WhisperInp", "vào phòng đi");
    pressReturn();
    EXPECT_TRUE(showsText("alice: vào phòng đi"));
    bothPictures("friends");
    // Removes bob before the request is accepted, so the friend shown in 3D afterwards is the one
    // from the request.
    tap("BtnDelFr");
    tap("FTab_1");
    bothPictures("friends_requests");
    tap("Acc_7");
    tap("FTab_0");
    tap("BtnView3D");
    EXPECT_TRUE(shown("InspectBanner"));

    tap("BtnGuild");
    type("GuildNameInp", "Rồng Vàng");
    tap("PickBadge");
    // The picker lies over the form's texts.
    drawPicture("guild_badges_16x9");
    drawPicture("guild_badges_4x3", 1024, 768);
    tap("Bdg_1");
    bothPictures("guild_form");
    tap("CreateGuildBtn");
    EXPECT_EQ(text("MHdr"), "Bang Hội • Rồng Vàng");
    EXPECT_EQ(player().Guild->BadgeIndex, 1);
    tap("BtnDonate");
    EXPECT_THAT(text("GMem"), testing::HasSubstr("Cống hiến: 250"));
    bothPictures("guild_hall");
    tap("GTab1");
    // Joining another guild while still a member must change nothing.
    tap("JoinG_1");
    EXPECT_EQ(player().Guild->GuildName, "Rồng Vàng");
    bothPictures("guild_list");
    tap("GTab0");
    // Leaving asks first. Staying keeps the guild, and only the second round with ConfirmLeaveBtn
    // ends the membership and brings back the form.
    tap("BtnLeave");
    bothPictures("guild_leave");
    tap("StayInGuildBtn");
    EXPECT_EQ(text("MHdr"), "Bang Hội • Rồng Vàng");
    tap("BtnLeave");
    tap("ConfirmLeaveBtn");
    EXPECT_EQ(text("GuildNameInp"), "Rồng Vàng");
    tap("GTab1");
    // The same button that had no effect for a member now joins the other guild.
    tap("JoinG_1");
    EXPECT_EQ(text("MHdr"), "Bang Hội • Lam Ma Hội");
}

} // namespace
} // namespace lumivex
