/*
 * Checks the ways a player receives goods: mails, the VIP purchase and trial, exchange packages
 * and the sign-in calendar. Requests answer with an Outcome whose message names the reward or the
 * reason for a refusal, so the tests compare messages and then balances. Many of the rules allow
 * something once, which is why requests are repeated and the player is restarted between them.
 */
#include "progression/items/quick_items.h"
#include "progression/profiles/class_profile.h"
#include "progression/rewards/mailbox.h"
#include "progression/rewards/sign_in_calendar.h"
#include "progression/rewards/vip_pass.h"
#include "tests/progression/player_fixture.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr std::int64_t kDay = 86'400'000;

class Rewards : public PlayerTest {};

TEST_F(Rewards, MailsGiveEverythingOnce) {
    MailEntry mail;
    mail.GiftGold = 5000;
    mail.GiftKeys = 6;
    mail.GiftVip = 3;
    mail.GiftWeaponRes = "rpg_05";
    mail.GiftWeaponGrade = 9;
    mail.GiftWeaponRefit = 25;
    mail.GiftWingRes = "wing13";
    mail.GiftRingRes = "ring07";
    // Gold and rpg_05 are named by a gift field and again by an attachment, yet given once:
    // 250,000 + 5,000 gold, and one weapon, which goes to the Gunner although the Guardian is
    // active. A quantity of 0 counts as 1, so bengdai rises from 30 to 31.
    mail.Attachments = {{.Kind = "gold", .Quantity = 1},
                        {.Kind = "Weapon", .Resource = "RPG_05"},
                        {.Kind = "avatar_card", .Sid = 100'901, .TargetOccupation = Occupation::Assassin},
                        {.Kind = "medicine", .Resource = "bengdai", .Quantity = 0},
                        {.Kind = "material", .Resource = "drill", .Quantity = 4}};

    std::vector<std::string> shown;
    for (const MailAttachmentItem& item : BuildEffectiveMailAttachments(mail)) shown.push_back(item.Kind);
    EXPECT_EQ(shown, (std::vector<std::string>{"gold", "Weapon", "avatar_card", "medicine", "material",
                                               "keys", "vip", "weapon", "wing"}));

    for (int twice = 0; twice < 2; ++twice) player->Mail().ClaimMailEntryRewardsLocally(mail);
    EXPECT_EQ(player->LocalGold, 255'000);
    EXPECT_EQ(std::tuple(player->ChestKeys, player->GoldKeys(), player->VipLevel), std::tuple(6, 6, 3));
    const WeaponList& gunner = player->_charProfiles[Occupation::Gunner].Weapons;
    ASSERT_EQ(gunner.size(), 6u);
    // Grade 9 and refit level 25 are cut to 5 and 20.
    EXPECT_EQ(std::tuple(gunner.back()->Sid, gunner.back()->Grade, gunner.back()->RefitLevel),
              std::tuple(98'500, 5, 20));
    EXPECT_EQ(player->OwnedWings.size(), 1u);
    EXPECT_EQ(player->EquippedRingSlot1, "ring07_indie");
    EXPECT_EQ(player->_charProfiles[Occupation::Assassin].OwnedCardSids.back(), 100'901);
    EXPECT_FALSE(player->OwnedCardSids.contains(100'901));
    EXPECT_EQ(player->BattleItems().GetBattleMedicineCount("bengdai"), 31);
    EXPECT_EQ(player->SocketDrillCount, 10);
}

TEST_F(Rewards, VipIsBoughtOrTriedOnce) {
    VipPass& vip = player->Vip();
    player->LocalStars = 7000;
    // The first call has to succeed, and then the second one is checked for its refusal. If the
    // first fails, a default Outcome takes its place, which does not carry the expected message.
    EXPECT_REFUSED(vip.TryActivateVipLevel(-1).Success ? vip.TryActivateVipLevel(-1) : Outcome(),
                   "Bạn đã sử dụng gói VIP Dùng Thử rồi!");
    EXPECT_EQ(
        std::tuple(vip.GetVipGoldBonusPct(), vip.GetVipTurnbrandFlips(), vip.GetEffectiveVipColumnIndex()),
        std::tuple(0.15f, 2, 1));
    // The mail has been there since the start.
    EXPECT_DONE(vip.TryActivateVipLevel(9), "Đã mở VIP 5 (30 ngày)! Tặng +50,000 Vàng!");
    // With the mail gone, the next purchase has to send it again and says so. The 300 stars are
    // exactly the price of VIP 1, so the purchase after it is refused; level 0 is raised to 1
    // there.
    player->Mails.clear();
    player->LocalStars = 300;
    EXPECT_DONE(vip.TryActivateVipLevel(1),
                "Đã mở VIP 1 (30 ngày)! Tặng +10,000 Vàng & đã gửi Bộ Avatar VIP 4 Class vào Hộp Thư!");
    EXPECT_REFUSED(vip.TryActivateVipLevel(0), "Không đủ 300 Sao (LX) để mở VIP 1!");
    // The column is the level plus one, because column 1 belongs to the trial. Level 7 counts as 5
    // and so gives column 6.
    for (const auto& [level, bonus, flips, column] :
         {std::tuple(-1, 0.0f, 1, 0), {1, 0.1f, 2, 2}, {3, 0.3f, 3, 4}, {7, 0.5f, 3, 6}}) {
        player->VipLevel = level;
        EXPECT_FLOAT_EQ(vip.GetVipExpBonusPct(), bonus);
        EXPECT_EQ(std::tuple(vip.GetVipTurnbrandFlips(), vip.GetEffectiveVipColumnIndex()),
                  std::tuple(flips, column));
    }
}

TEST_F(Rewards, TheVipTrialEndsWithTheSignInOrAtAHigherLevel) {
    player->VipLevel = 5;
    EXPECT_REFUSED(player->Vip().TryActivateVipLevel(-1), "VIP 5 của bạn đã tốt hơn gói Dùng Thử!");
    player->VipLevel = 1;
    player->Vip().TryActivateVipLevel(-1);
    EXPECT_FLOAT_EQ(player->Vip().GetVipGoldBonusPct(), 0.15f);
    // The trial ends with the session, but the mark that it was used is stored. The bonus falls
    // from 0.15 to the 0.1 of a plain VIP 1.
    restart();
    EXPECT_FLOAT_EQ(player->Vip().GetVipGoldBonusPct(), 0.1f);
    EXPECT_EQ(player->VipDaysRemaining, 30);
    EXPECT_TRUE(player->HasUsedVipTrial);

    player->VipLevel = 1;
    for (const auto& [level, trial] : {std::pair(1, true), {3, false}}) {
        // Setting level 1 again keeps the trial; going from 1 to 3 ends it.
        player->IsVipTrial = true;
        SetVipLevel(*player, level);
        EXPECT_EQ(player->IsVipTrial, trial) << level;
    }
}

TEST_F(Rewards, VipCardsAreMailedUntilTheyAreOwned) {
    const auto mails = [&] {
        return std::ranges::count_if(player->Mails,
                                     [](const MailEntry& mail) { return mail.Sender == "Hệ Thống VIP"; });
    };
    player->Vip().EnsureLocalVip1AvatarMailSent();
    EXPECT_EQ(mails(), 1);
    player->Mail().ClaimMailEntryRewardsLocally(player->Mails[0]);
    EXPECT_TRUE(player->OwnedCardSids.contains(100'901));
    restart();
    EXPECT_EQ(mails(), 0);
    // One class without its card is enough for a new mail, which goes to the front and takes the
    // id after 9200.
    player->_charProfiles[Occupation::Chemist].OwnedCardSids.pop_back();
    player->Mails[0].Id = 9200;
    player->Vip().EnsureLocalVip1AvatarMailSent();
    EXPECT_EQ(player->Mails[0].Id, 9201);
}

TEST_F(Rewards, PackagesExchangeWhatThereIs) {
    // Enough for the first package, but what remains is below the 500 of the next. The package
    // with the negative number is paid in Tem and uses up all 500.
    player->LocalStars = 600;
    player->LocalTem = 500;
    EXPECT_DONE(player->Vip().TryRechargeOrExchangePackage(3),
                "Đổi thành công +3 Khóa Vàng, +4 Khóa Bạc, +5 Khóa Đồng!");
    EXPECT_EQ(player->OwnedChestKeyCounts[2], 5);
    EXPECT_REFUSED(player->Vip().TryRechargeOrExchangePackage(2), "Không đủ 500 Sao!");
    EXPECT_DONE(player->Vip().TryRechargeOrExchangePackage(-3),
                "Đổi thành công +25 Thép Xịn, +25 Chất Dẻo & +2 Mũi Khoan!");
    EXPECT_EQ(player->LocalTem, 0);
}

TEST_F(Rewards, TheCalendarIsSignedOnceADay) {
    SignInCalendar& calendar = player->SignIn();
    // The VIP claim signs the day as well: the count goes from 3 to 4, and the plain claim is
    // refused afterwards.
    EXPECT_DONE(calendar.TryClaimDailyCalendarSign(true),
                "VIP Điểm Danh thành công: +25,000 Vàng, +450 Tem & +2 Khóa Vàng!");
    EXPECT_REFUSED(calendar.TryClaimDailyCalendarSign(true), "Hôm nay bạn đã nhận Quà VIP Điểm Danh rồi!");
    EXPECT_REFUSED(calendar.TryClaimDailyCalendarSign(false), "Hôm nay bạn đã Điểm Danh rồi!");
    EXPECT_EQ(player->SignedDaysCount, 4);
    EXPECT_DONE(calendar.TryClaimCumulativeSignReward(4),
                "Nhận Tích Lũy 4 Ngày: +8,000 Vàng, +4 Nguyên Liệu & +2 Ngọc Lv.2!");
    EXPECT_EQ(player->OwnedGems[0][1], 4);
    EXPECT_REFUSED(calendar.TryClaimCumulativeSignReward(4), "Đã nhận mốc Tích Lũy 4 ngày rồi!");
    EXPECT_REFUSED(calendar.TryClaimCumulativeSignReward(7),
                   "Cần tích lũy 7 ngày điểm danh (Hiện có: 4 ngày)!");

    LumivexDataManager& content = addContent();
    for (int sid = 100'001; sid <= 100'006; ++sid) {
        content.Cards().AvatarCards.push_back(std::make_shared<AvatarCardDefinition>());
        content.Cards().AvatarCards.back()->Sid = sid;
    }
    player->SignedDaysCount = 22;
    const int stars = player->LocalStars;
    EXPECT_DONE(calendar.TryClaimCumulativeSignReward(22),
                "Nhận Tích Lũy 22 Ngày: +44,000 Vàng, Thẻ Avatar Hiếm & Ngọc Lv.4!");
    EXPECT_TRUE(player->OwnedCardSids.contains(100'006));
    EXPECT_EQ(player->LocalStars, stars);
    // Makes the milestone claimable again. The card is owned by now, so 149 stars take its place.
    player->ClaimedCumulativeSignDays.clear();
    EXPECT_DONE(calendar.TryClaimCumulativeSignReward(22),
                "Nhận Tích Lũy 22 Ngày: +44,000 Vàng, Ngọc Lv.4, +149 Sao (đã có Thẻ)!");
    EXPECT_EQ(player->LocalStars, stars + 149);

    // A new player on the first of a month has signed nothing yet, and the count of the start stays until
    // then.
    now -= 8 * kDay;
    // Emptied before the restart, so that a new player begins on the 1st, eight days before the
    // 9th. `calendar` refers to the old player and is invalid afterwards, which is why the calls
    // below ask the new one.
    store->eraseAll();
    restart();
    EXPECT_TRUE(player->SignedDaysOfCurrentMonth.empty());
    EXPECT_EQ(player->SignedDaysCount, 2);
    player->VipLevel = 0;
    EXPECT_REFUSED(player->SignIn().TryClaimDailyCalendarSign(true),
                   "Cần kích hoạt VIP để nhận Quà VIP Điểm Danh!");
    EXPECT_DONE(player->SignIn().TryClaimDailyCalendarSign(false),
                "Điểm Danh ngày 1 thành công: +15,000 Vàng & +2 Khóa Bạc!");
    // From the first signing on, the count follows the days really signed this month, so it falls
    // from 2 to 1.
    EXPECT_EQ(player->SignedDaysCount, 1);
}

} // namespace
} // namespace lumivex
