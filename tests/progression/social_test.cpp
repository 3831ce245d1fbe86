/*
 * Drives the guild, friend, auction and ranking classes through one fixture player and reads the
 * results back from that player's own fields. A test sets gold, stamps, the online lobby or the
 * cached leaderboard by hand, calls a Try method, then compares the message and the state left
 * behind. Steps within a test build on each other, because balances, ids and list positions carry
 * over from earlier calls. Changes to the lobby or the text store reach the friend list only
 * through RefreshFromOnlineWorld or ReloadRealFriendsFromPrefs, so those calls must come between a
 * change and its check.
 */
#include "progression/profiles/class_profile.h"
#include "progression/rewards/mail_entry.h"
#include "progression/social/auction_house.h"
#include "progression/social/auction_listing.h"
#include "progression/social/friend_book.h"
#include "progression/social/friend_records.h"
#include "progression/social/guild_hall.h"
#include "progression/social/guild_records.h"
#include "progression/social/leaderboard.h"
#include "progression/social/online_world.h"
#include "tests/progression/player_fixture.h"

namespace lumivex {
namespace {

// Adds nothing to PlayerTest; it only gives these tests a suite name of their own. GoogleTest
// builds a new fixture object for each test, so ids such as 5001 or 2001 can be written as
// constants.
class Social : public PlayerTest {};

TEST_F(Social, GuildsAreFoundedJoinedAndLeft) {
    GuildHall& guilds = player->Guilds();
    // Two blanks would fit the 1 to 14 range by length, so the refusal shows that the name is
    // trimmed before it is measured. The next name has 15 characters, one over the limit.
    EXPECT_REFUSED(guilds.TryCreateGuild("  ", 1, ""), "Tên Guild phải trong phạm vi 1 - 14 kí tự!");
    EXPECT_REFUSED(guilds.TryCreateGuild("Mười lăm ký tự!", 1, ""),
                   "Tên Guild phải trong phạm vi 1 - 14 kí tự!");
    EXPECT_REFUSED(guilds.TryCreateGuild("A", 1, std::string(91, 'x')), "Tuyên Ngôn Guild tối đa 90 kí tự!");
    // One gold below the price. The purchase that follows starts with 20,000, which leaves 10,000
    // after founding: exactly five donations of 2,000.
    player->LocalGold = 9999;
    EXPECT_REFUSED(guilds.TryCreateGuild("A", 1, ""), "Cần 10,000 Vàng để tạo Guild!");
    player->LocalGold = 20'000;
    // The braces must come through as plain text in the message and in the name, so a player's
    // name may not be treated as a format string. The blanks around it are cut off, 90 characters
    // is the longest declaration accepted, and the badge argument 3 ends up as BadgeIndex 8.
    EXPECT_DONE(guilds.TryCreateGuild(" {0}Đội ", 3, std::string(90, 'x')),
                "Thiết lập Guild [{0}Đội] thành công! (-10,000 Vàng)");
    EXPECT_EQ(player->Guild->BadgeIndex, 8);
    // The level is checked before each donation, so it must still be 1 after four of them and
    // change only with the fifth.
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(player->Guild->GuildLevel, 1);
        EXPECT_DONE(guilds.TryGuildDailyDonate(),
                    "Cống hiến +2,000 Quỹ Guild thành công: Nhận +150 Xu Guild!");
    }
    EXPECT_EQ(player->Guild->GuildLevel, 2);
    EXPECT_REFUSED(guilds.TryGuildDailyDonate(), "Cần 2,000 Vàng để Cống Hiến Guild!");
    // Founding gives 100 contribution and each donation adds 150, which makes 850. The same figure
    // is kept both on the guild and in the player's own member row, and the two must move
    // together.
    EXPECT_EQ(player->Guild->MyContribution, 100 + 5 * 150);
    EXPECT_EQ(player->Guild->Members[0].Contribution, player->Guild->MyContribution);
    EXPECT_REFUSED(guilds.TryJoinPresetGuild(2), "Hãy rời Guild hiện tại trước khi gia nhập Guild khác!");
    EXPECT_EQ(player->Guild->PublicName(), "{0}Đội");
    // Leaving puts the public name back to the default and clears the contribution, but the guild
    // coins stay, as the sum after the next join shows.
    guilds.LeaveGuild();
    EXPECT_EQ(player->Guild->PublicName(), "Chiến Binh Tự Do");
    EXPECT_EQ(player->Guild->MyContribution, 0) << "the ranking shows it";
    EXPECT_DONE(guilds.TryJoinPresetGuild(2), "Đã gia nhập Guild [Bách Phát]!");
    // Level and funds are those of the preset guild, not of the one founded above. The coins run
    // on: 500 + 750 from five donations + 250 = 1,500.
    EXPECT_EQ(std::tuple(player->Guild->GuildLevel, player->Guild->GuildFunds, player->Guild->GuildCoins),
              std::tuple(6, 75'000, 500 + 5 * 150 + 250));
    EXPECT_REFUSED(guilds.TryJoinPresetGuild(4), "Không tìm thấy Guild!");
    guilds.LeaveGuild();
    EXPECT_REFUSED(guilds.TryGuildDailyDonate(), "Bạn chưa tham gia Guild!");
}

TEST_F(Social, FriendsAreKeptForEachAccount) {
    FriendBook& friends = player->FriendList();
    // The leading blank and the capital letter both disappear in the storage key, so the same
    // account typed differently still finds its friends.
    player->Online->Username = " Hero99";
    EXPECT_EQ(friends.GetRealFriendsPrefKey(), "LX_REAL_FRIENDS_V533_hero99");
    player->Online->OnlineLobbyPlayers = {{"an", "An Nhiên", Occupation::Assassin, 5, "Battle", "r1"}};
    // Deliberately out of range, to show how an entry is brought into bounds when it becomes a
    // friend: occupation 9 turns into Chemist, card -4 into -1, rank tier 20 into 14 and VIP level
    // 12 into 10.
    player->Online->CachedLeaderboard = {{.username = "binh",
                                          .occupation = Occupation{9},
                                          .cardIdx = -4,
                                          .rankTier = 20,
                                          .vipLevel = 12,
                                          .weapons = {{"rpg_01", "", 7, 0}}}};
    EXPECT_REFUSED(friends.TryAddFriendByName("x"), "Tên người chơi phải từ 2 đến 24 ký tự!");
    // The lookup ignores case and outer blanks, while the message repeats the name as typed,
    // without the blanks.
    EXPECT_DONE(friends.TryAddFriendByName(" an nhiên "), "Đã thêm an nhiên vào Danh sách bạn bè!");
    EXPECT_DONE(friends.TryAddFriendByName("Binh"), "Đã thêm Binh vào Danh sách bạn bè!");
    EXPECT_REFUSED(friends.TryAddFriendByName("AN NHIÊN"), "AN NHIÊN đã nằm trong Danh sách bạn bè!");
    // New friends go to the front, so Binh, added last, has index 0.
    const PcFriendEntry &binh = player->Friends[0], &an = player->Friends[1];
    EXPECT_EQ(std::tuple(an.Online, an.StatusLabel, an.Gender, an.Level, an.VipLevel),
              std::tuple(true, std::string("Đang Online • Phòng Đấu"), 1, 20, 0));
    EXPECT_EQ(std::tuple(binh.Online, binh.Occupation, binh.AvatarCardIndex, binh.MilitaryRankTier,
                         binh.VipLevel, binh.WeaponResource, binh.WeaponRefitLevel),
              std::tuple(false, Occupation::Chemist, -1, 14, 10, std::string("rpg_01"), 7));

    // An open list goes on meaning the same friends after a reconnection.
    const int binhId = binh.Id, anId = an.Id;
    friends.ReloadRealFriendsFromPrefs();
    ASSERT_EQ(player->Friends.size(), 2u);
    EXPECT_EQ(std::pair(player->Friends[0].Id, player->Friends[1].Id), std::pair(binhId, anId));

    // The key depends on the user name, so after a reload another account starts with an empty
    // list and the first one's entries stay in the store under their own key.
    player->Online->Username = "other";
    friends.ReloadRealFriendsFromPrefs();
    EXPECT_TRUE(player->Friends.empty());
    // Only one of the four names survives: the second repeats the first in capitals, "q" is
    // shorter than two characters and the last is blank.
    store->setText("LX_REAL_FRIENDS_V533_other", R"({"names":["Hero99","HERO99","q"," "]})");
    friends.ReloadRealFriendsFromPrefs();
    ASSERT_EQ(player->Friends.size(), 1u);
    EXPECT_EQ(player->Friends[0].Id, 5001);
    // Unreadable text must not throw, nor harm another account: after the switch back, both
    // friends of the first account are there again.
    store->setText("LX_REAL_FRIENDS_V533_other", "{");
    friends.ReloadRealFriendsFromPrefs();
    player->Online->Username = " Hero99";
    friends.ReloadRealFriendsFromPrefs();
    EXPECT_EQ(player->Friends.size(), 2u);
}

TEST_F(Social, FriendsComeAndGo) {
    FriendBook& friends = player->FriendList();
    // Nobody is online or ranked yet, and the name is accepted all the same. The entry simply
    // counts as offline until a refresh finds a player for it.
    friends.TryAddFriendByName("An");
    EXPECT_REFUSED(friends.TrySendFriendWhisper(5001, "x", "Tôi"),
                   "Người chơi đang offline, không thể chat riêng!");
    player->Online->OnlineLobbyPlayers = {{"an", "An", Occupation::Assassin, 5, "Lobby", ""}};
    friends.RefreshFromOnlineWorld();
    EXPECT_TRUE(friends.TrySendFriendWhisper(5001, "x", "Tôi"));
    EXPECT_EQ(player->Friends[0].Occupation, Occupation::Assassin);
    // The leaderboard was read before the friend changed class.
    player->Online->CachedLeaderboard = {
        {.username = "an", .occupation = Occupation::Guardian, .cardIdx = 3, .rankTier = 2}};
    // The lobby is the fresher source and wins: the class stays Assassin and the rank tier 5, not
    // 2. The card index belongs to the Guardian row, so it is not taken over and reads -1.
    friends.RefreshFromOnlineWorld();
    const PcFriendEntry& an = player->Friends[0];
    EXPECT_EQ(std::tuple(an.Occupation, an.MilitaryRankTier, an.AvatarCardIndex),
              std::tuple(Occupation::Assassin, 5, -1));
    // The invitation label has to outlast a refresh, which would otherwise write the ordinary
    // online status over it.
    friends.TryInviteFriendToSquad(5001);
    friends.RefreshFromOnlineWorld();
    EXPECT_EQ(player->Friends[0].StatusLabel, "Đã gửi lời mời Tổ Đội");
    // Being in a room takes priority over the invitation label, even though the lobby entry's
    // scene text still says "Lobby".
    player->Online->OnlineLobbyPlayers[0].roomId = "r1";
    friends.RefreshFromOnlineWorld();
    EXPECT_EQ(player->Friends[0].StatusLabel, "Đang Online • Phòng Đấu");
    // Takes the lobby list out and leaves it empty, so the friend goes offline; the saved copy is
    // put back below.
    const auto online = std::exchange(player->Online->OnlineLobbyPlayers, {});
    friends.RefreshFromOnlineWorld();
    EXPECT_EQ(std::tuple(player->Friends[0].Online, player->Friends[0].StatusLabel),
              std::tuple(false, std::string("Bạn bè")));
    player->Online->OnlineLobbyPlayers = online;
    player->Online->OnlineLobbyPlayers[0].roomId.clear();
    friends.RefreshFromOnlineWorld();
    EXPECT_EQ(player->Friends[0].StatusLabel, "Đang Online • Sảnh Chờ") << "the invitation is over";
}

TEST_F(Social, AFriendIsKnownByHisAccountOnceHeWasSeen) {
    FriendBook& friends = player->FriendList();
    player->Online->Username = "me";
    // Written before accounts were stored.
    store->setText("LX_REAL_FRIENDS_V533_me", R"({"names":["An Nhiên","HộVệVN"]})");
    // The stored text has names but no accounts, so until a player with that name is seen, the
    // name alone decides who is a friend.
    friends.ReloadRealFriendsFromPrefs();
    EXPECT_TRUE(friends.IsFriend("an", "an nhiên")) << "not seen yet";
    using Players = std::vector<std::pair<const char*, const char*>>;
    // Replaces the whole lobby, refreshes, and returns the names of the friends now online. The
    // result follows the order of the friend list, not the order in which the players were passed.
    const auto whoIsOnline = [&](const Players& players) {
        player->Online->OnlineLobbyPlayers.clear();
        for (const auto& [account, character] : players)
            player->Online->OnlineLobbyPlayers.push_back({.username = account, .charName = character});
        friends.RefreshFromOnlineWorld();
        std::vector<std::string> names;
        for (const PcFriendEntry& entry : player->Friends) {
            if (entry.Online) names.push_back(entry.Name);
        }
        return names;
    };
    using Names = std::vector<std::string>;
    // "HộVệVN" is carried by eve and binh as well as by the player, so that friend stays offline
    // instead of being tied to a guess. "An Nhiên" fits one player only, which ties the entry to
    // the account an.
    EXPECT_EQ(whoIsOnline({{"eve", "HộVệVN"}, {"an", "An Nhiên"}, {"binh", "HộVệVN"}, {"me", "HộVệVN"}}),
              Names{"An Nhiên"})
        << "the other name can mean two players";
    EXPECT_REFUSED(friends.TryAddFriendByName("hộvệvn"),
                   "Có nhiều người tên hộvệvn, hãy nhập tên tài khoản!");
    // Matches by account now: the friend is listed as "An Nhiên", but the account an was learned
    // in the refresh above.
    EXPECT_REFUSED(friends.TryAddFriendByName("AN"), "AN đã nằm trong Danh sách bạn bè!");
    EXPECT_TRUE(friends.TryAddFriendByName("Binh"));

    // Reloading proves that the learned accounts were saved and do not live only in memory.
    friends.ReloadRealFriendsFromPrefs();
    // Strangers who carry a friend's name no longer match once the account is known, and a player
    // with an empty account matches nobody.
    EXPECT_EQ(whoIsOnline({{"eve", "An Nhiên"}, {"eva", "Binh"}, {"", ""}}), Names{});
    // Accounts are compared without regard to case, and a renamed character is still recognised.
    // The list keeps the name under which the friend was added.
    EXPECT_EQ(whoIsOnline({{"AN", "Bình Minh"}, {"binh", "X"}}), (Names{"Binh", "An Nhiên"}));
    EXPECT_FALSE(friends.IsFriend("eve", "An Nhiên"));
    EXPECT_TRUE(friends.IsFriend("an", "Bình Minh"));
}

TEST_F(Social, FriendsAreWrittenToAndInvited) {
    FriendBook& friends = player->FriendList();
    player->Online->OnlineLobbyPlayers = {{"an", "An", Occupation::Guardian, 1, "Lobby", ""}};
    friends.TryAddFriendByName("An");
    friends.TryAddFriendByName("Vắng");
    // The refusals are tried from the outside in: an unknown id, then a friend who is offline,
    // then a blank message to one who is online.
    EXPECT_REFUSED(friends.TrySendFriendWhisper(1, "x", "Tôi"), "Hãy chọn một người bạn!");
    EXPECT_REFUSED(friends.TrySendFriendWhisper(5002, "x", "Tôi"),
                   "Người chơi đang offline, không thể chat riêng!");
    EXPECT_REFUSED(friends.TrySendFriendWhisper(5001, " ", "Tôi"), "Hãy nhập nội dung tin nhắn!");
    // The last character takes two UTF-16 units and would be cut in half.
    EXPECT_DONE(friends.TrySendFriendWhisper(5001, std::string(119, 'a') + "😀😀", "Tôi"),
                "Đã gửi tin riêng tới An");
    // 119 letters leave room for one more unit under a limit of 120, so the first emoji is dropped
    // whole and the second goes with it.
    EXPECT_EQ(player->FriendWhispers[0].Text, std::string(119, 'a'));
    EXPECT_EQ(player->FriendWhispers[0].TimeLabel, "08:53");

    EXPECT_REFUSED(friends.TryInviteFriendToSquad(5002),
                   "Người chơi đang offline, không thể mời vào Tổ Đội!");
    EXPECT_DONE(friends.TryInviteFriendToSquad(5001), "Đã gửi lời mời Tổ Đội & Voice Chat tới An!");
    // Removing a friend must also withdraw the squad invitation, or an id without a friend would
    // remain among the invited.
    EXPECT_DONE(friends.TryRemoveFriend(5001), "An đã bị xóa khỏi danh sách bạn.");
    EXPECT_TRUE(player->SquadInvitedFriends.empty());
    player->FriendRequests = {{7, "An"}, {8, "Lan"}};
    friends.TryAddFriendByName("An");
    // Even the refused acceptance uses the request up, since the sender is a friend already. That
    // is why the second try finds no request.
    EXPECT_REFUSED(friends.TryAcceptFriendRequest(7), "An đã nằm trong Danh sách bạn bè!");
    EXPECT_REFUSED(friends.TryAcceptFriendRequest(7), "Lời mời không còn tồn tại!");
    EXPECT_DONE(friends.TryRejectFriendRequest(8), "Đã từ chối lời mời của Lan.");
}

TEST_F(Social, WeaponsAreAuctioned) {
    AuctionHouse& auction = player->Auction();
    const WeaponRef gun = give("smg_05", 4, 12);
    gun->FusionAttrType = 3;
    gun->FusionAttrValue = 6;
    const std::string id = gun->InstanceId;
    EXPECT_REFUSED(auction.TryRegisterWeaponForAuction("W1001", 50, 50, 6),
                   "Không thể đăng bán vũ khí đang trang bị!");
    EXPECT_REFUSED(auction.TryRegisterWeaponForAuction(id, 49, 50, 6),
                   "Giá khởi điểm và Giá niêm yết tối thiểu 50 Tem!");
    EXPECT_REFUSED(auction.TryRegisterWeaponForAuction(id, 60, 50, 6),
                   "Giá niêm yết không thể thấp hơn Giá khởi điểm.");
    player->LocalGold = 2000;
    // The call asks for 100 hours and gets 48, which is the 2,880 minutes checked below. The
    // weapon leaves the inventory while it is listed, so it cannot be used and sold at once.
    EXPECT_DONE(auction.TryRegisterWeaponForAuction(id, 50, 60, 100),
                "Đã đưa smg_05 (+12) lên Kệ Đấu Giá (-2,000 G phí thủ tục)!");
    EXPECT_EQ(player->Weapons().FindWeaponInstance(id), nullptr);
    EXPECT_EQ(player->AuctionListings[0].MinutesLeft, 2880);
    EXPECT_REFUSED(auction.TryBuyoutAuctionListing(2001), "Không thể mua lại vật phẩm do bản thân đăng bán!");
    EXPECT_DONE(auction.TryCancelOwnAuctionListing(2001),
                "Đã hủy đấu giá [smg_05 (+12)] và trả lại Kho Vũ Khí!");
    // A weapon that comes back from the shelf is rebuilt from the listing, so level, experience
    // and fused attribute must all have travelled with it.
    const OwnedWeaponInstance back = *player->WeaponInventory.back();
    EXPECT_EQ(std::tuple(back.RefitLevel, back.RefitExp, back.FusionAttrType, back.FusionMasteryRatio),
              std::tuple(12, 72'000, 3, 0.0f));

    PcAuctionListing lot;
    lot.LotId = 7;
    lot.Resource = lot.DisplayName = "rpg_05";
    lot.FusionAttrType = 0;
    lot.CurrentBidTem = 10;
    lot.BuyoutTem = 500;
    player->AuctionListings = {lot};
    player->LocalTem = 500;
    // 105 % of 10 is 10.5, rounded up to 11, so repeating the current bid is not enough.
    EXPECT_REFUSED(auction.TryPlaceAuctionBid(7, 10, ""),
                   "Giá phải cao hơn 105% giá đang đấu hiện tại (Tối thiểu 11 Tem)!");
    EXPECT_DONE(auction.TryPlaceAuctionBid(7, 300, ""), "Ra giá thành công 300 Tem cho rpg_05 (+10)!");
    EXPECT_REFUSED(auction.TryPlaceAuctionBid(7, 400, ""),
                   "Bạn đã là người ra giá cao nhất cho món hàng này.");
    // The 300 already bid count towards the buyout, so 200 of the 500 are still due and 199 is one
    // short. The message names the full price nevertheless.
    player->LocalTem = 199;
    EXPECT_REFUSED(auction.TryBuyoutAuctionListing(7),
                   "Xin lỗi, Tem không đủ (cần 500 Tem) để mua niêm yết!");
    player->LocalTem = 200;
    // The launcher goes to the Gunner's profile, whichever class is being played, and WonWeapon is
    // the very object stored there.
    const BuyoutOutcome won = auction.TryBuyoutAuctionListing(7);
    EXPECT_EQ(won.Message, "Mua thành công rpg_05 (+10) với 500 Tem! Đã chuyển vào Kho Vũ Khí.");
    EXPECT_EQ(won.WonWeapon, player->_charProfiles[Occupation::Gunner].Weapons.back());
    EXPECT_EQ(won.WonWeapon->FusionMasteryRatio, 0.75f);
    EXPECT_EQ(player->LocalTem, 0);
    EXPECT_EQ(player->Mails[0].Id, 903);

    lot.BuyoutTem = 100;
    // The local lot was copied into the list before, so it still has its first bid of 10 and no
    // bidder. A bid that reaches the buyout price closes the lot at once.
    player->AuctionListings = {lot};
    player->LocalTem = 100;
    EXPECT_TRUE(auction.TryPlaceAuctionBid(7, 100, ""));
    EXPECT_TRUE(player->AuctionListings.empty());
}

TEST_F(Social, GoldAndStampsAreExchanged) {
    player->LocalGold = 500'000;
    player->LocalTem = 0;
    // The flag picks the direction, true for gold into stamps. Of the 80 bundles asked for, 50 are
    // exchanged at 10,000 gold for 100 stamps each; a request for 0, as below, is raised to one
    // bundle.
    EXPECT_DONE(player->Auction().TryExchangeTemAndGold(true, 80),
                "Quy đổi thành công -500,000 Vàng -> +5,000 Tem!");
    EXPECT_REFUSED(player->Auction().TryExchangeTemAndGold(true, 0), "Không đủ 10,000 Vàng để đổi 100 Tem!");
    EXPECT_DONE(player->Auction().TryExchangeTemAndGold(false, 0),
                "Quy đổi thành công -100 Tem -> +10,000 Vàng!");
    // A lot with no time left still reads one minute, and minutes after an hour are padded to two
    // digits.
    EXPECT_EQ(FormatAuctionTimeLeft(0), "1 phút");
    EXPECT_EQ(FormatAuctionTimeLeft(125), "2 giờ 05 phút");
}

TEST_F(Social, TheLeaderboardListsEachPlayerOnce) {
    player->Online->Username = "me";
    // The row "ME" is the local player under another spelling and must be replaced, not listed
    // twice. The name "tôi" on account x, and "B" beside "b", check that rows are merged by
    // account and never by name.
    player->Online->CachedLeaderboard = {
        {.username = "ME", .playerName = "Cũ"},
        {.username = "x", .playerName = "tôi"},
        {.username = "a", .playerName = " ", .battleForce = 200},
        {.username = "b", .playerName = "B", .battleForce = 9000, .honorPoints = -1},
        {.username = "c", .playerName = "b"}};
    player->MatchesWonCount = 2;
    player->TotalCombatKills = 10;
    player->Guild->MyContribution = 70;
    const LocalRankRow local{.Name = "Tôi", .BattleForce = 5000};
    const auto rows = player->Ranking().BuildLeaderboardEntries(0, local);
    std::vector<std::string> accounts;
    for (const LeaderboardEntryInfo& row : rows) accounts.push_back(row.Account);
    // 9,000 beats the local 5,000. The other three end on equal force and keep the order they had
    // in the cached list.
    ASSERT_EQ(accounts, (std::vector<std::string>{"b", "me", "x", "a", "c"})) << "two pairs share a name";
    EXPECT_EQ(rows[0].PlayerName, "B");
    EXPECT_EQ(rows[1].PlayerName, "Tôi (Bạn)");
    EXPECT_EQ(std::tuple(rows[1].ExpeditionScore, rows[1].GuildContribution), std::tuple(890, 70));
    // A blank name is replaced by the account, a force of 200 is raised to 1,500, and a slot
    // without a weapon falls back to a default mesh.
    EXPECT_EQ(std::tuple(rows[3].PlayerName, rows[3].BattleForce, rows[3].GetWeaponAtSlot(2)),
              std::tuple(std::string("a"), 1500, std::string("mesh/weapon/knives_01/rv1_lod0")));
    EXPECT_TRUE(player->Ranking().BuildLeaderboardEntries(2, local)[0].IsLocalPlayer);

    // Two newcomers see each other in the same order.
    player->MatchesWonCount = player->TotalCombatKills = 0;
    // With no wins and no kills both players tie, and the cached order decides. The local row
    // therefore has to take the place its cached entry had, which reversing the list makes
    // visible.
    player->Online->CachedLeaderboard = {{.username = "x", .playerName = "X"}, {.username = "me"}};
    EXPECT_FALSE(player->Ranking().BuildLeaderboardEntries(2, local)[0].IsLocalPlayer);
    std::ranges::reverse(player->Online->CachedLeaderboard);
    EXPECT_TRUE(player->Ranking().BuildLeaderboardEntries(2, local)[0].IsLocalPlayer);

    LeaderboardEntryInfo bare;
    bare.WeaponId = "first";
    // With no weapon list at all, the slot falls back to the single WeaponId.
    EXPECT_EQ(bare.GetWeaponAtSlot(1), "first");
}

} // namespace
} // namespace lumivex
