/*
 * Keeps the sign-ins of the current month and pays their rewards. A daily claim marks today in the
 * player state's set of signed days and pays at once. A cumulative claim compares the number of
 * signed days with a milestone and pays each milestone once. Refusals come before any change, so a
 * refused claim leaves the state as it was, and a successful one ends in a single NotifyChanged.
 */
#include "progression/rewards/sign_in_calendar.h"

#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "progression/cards/avatar_cards.h"
#include "progression/wallet.h"

#include <algorithm>

namespace lumivex {

void SignInCalendar::InitializeMonth() {
    const int today = _clock.Today().day;
    _player.SignedDaysOfCurrentMonth.clear();
    // On the 10th this marks 7, 8 and 9; on the 2nd only day 1, and on the 1st nothing, since days
    // before the month began are cut off.
    for (int day = std::max(1, today - 3); day < today; ++day) _player.SignedDaysOfCurrentMonth.add(day);
    _player.SignedToday = _player.VipSignedToday = false;
    _player.SignedDaysCount = SignedDays();
    _player.ClaimedCumulativeSignDays.clear();
}

// The stored count and the set may differ and the larger wins: a count of 9 with 7 days in the set
// gives 9.
int SignInCalendar::SignedDays() const {
    return std::max(_player.SignedDaysCount, _player.SignedDaysOfCurrentMonth.size());
}

void SignInCalendar::SignToday(int day) {
    _player.SignedToday = true;
    // The set ignores a day it already has, so its size can serve as the count.
    _player.SignedDaysOfCurrentMonth.add(day);
    _player.SignedDaysCount = _player.SignedDaysOfCurrentMonth.size();
}

Outcome SignInCalendar::TryClaimDailyCalendarSign(bool vipExtra) {
    const int today = _clock.Today().day;
    if (!vipExtra) {
        if (_player.SignedToday) return Refused("Hôm nay bạn đã Điểm Danh rồi!");
        SignToday(today);
        Earn(_player.LocalGold, 15000);
        Earn(_player.SilverKeys(), 2);
        _changes.NotifyChanged();
        return Done(eng::format("Điểm Danh ngày {0} thành công: +15,000 Vàng & +2 Khóa Bạc!", today));
    }
    if (_player.VipLevel <= 0 && !_player.IsVipTrial)
        return Refused("Cần kích hoạt VIP để nhận Quà VIP Điểm Danh!");
    if (_player.VipSignedToday) return Refused("Hôm nay bạn đã nhận Quà VIP Điểm Danh rồi!");
    _player.VipSignedToday = true;
    // Taking the VIP gift first counts as the day's sign-in, after which the ordinary claim is
    // refused. Ordinary first and VIP second pays both.
    if (!_player.SignedToday) SignToday(today);
    Earn(_player.LocalGold, 25000);
    Earn(_player.LocalTem, 450);
    Earn(_player.GoldKeys(), 2);
    _changes.NotifyChanged();
    return Done(eng::format("VIP Điểm Danh thành công: +{0:N0} Vàng, +450 Tem & +2 Khóa Vàng!", 25000));
}

// Gives 0 if the content is not loaded, the catalog has no usable entry at this index, or the card
// is owned already. The caller then pays stars instead.
int SignInCalendar::NewRareCardSid() const {
    constexpr std::size_t kRareCard = 5;
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content || content->Cards().AvatarCards.size() <= kRareCard) return 0;
    const AvatarCardRef& card = content->Cards().AvatarCards[kRareCard];
    return card && !_player.OwnedCardSids.contains(card->Sid) ? card->Sid : 0;
}

Outcome SignInCalendar::TryClaimCumulativeSignReward(int milestoneDays) {
    const int days = std::max(1, milestoneDays);
    if (SignedDays() < days)
        return Refused(
            eng::format("Cần tích lũy {0} ngày điểm danh (Hiện có: {1} ngày)!", days, SignedDays()));
    // Adding fails for a milestone already in the set, so check and record are one step. It
    // follows the day count check, because a refusal there must not use up the milestone.
    if (!_player.ClaimedCumulativeSignDays.add(days))
        return Refused(eng::format("Đã nhận mốc Tích Lũy {0} ngày rồi!", days));
    // Scales with the milestone: 7 days bring 14,000 gold and 7 of each material.
    const int gold = days * 2000;
    Earn(_player.LocalGold, gold);
    Earn(_player.SteelCount, days);
    Earn(_player.CompositeCount, days);
    std::string message;
    // Tested from the highest milestone down, since 22 would also pass the test for 16.
    if (days >= 22) {
        Earn(_player.OwnedGems[3][3], 1);
        if (const int card = NewRareCardSid()) {
            _player.OwnedCardSids.add(card);
            message = eng::format("Nhận Tích Lũy 22 Ngày: +{0:N0} Vàng, Thẻ Avatar Hiếm & Ngọc Lv.4!", gold);
        } else {
            Earn(_player.LocalStars, kCustomCardPrice);
            message = eng::format("Nhận Tích Lũy 22 Ngày: +{0:N0} Vàng, Ngọc Lv.4, +{1} Sao (đã có Thẻ)!",
                                  gold, kCustomCardPrice);
        }
    } else if (days >= 16) {
        Earn(_player.GoldKeys(), 3);
        Earn(_player.LocalTem, 800);
        message = eng::format("Nhận Tích Lũy 16 Ngày: +{0:N0} Vàng, +3 Khóa Vàng & +800 Tem!", gold);
    } else {
        // The remainder picks the first gem index: 2 days give index 2, 4 days give 0, and both 7
        // and 11 give 3.
        Earn(_player.OwnedGems[days % 4][1], 2);
        message = eng::format("Nhận Tích Lũy {0} Ngày: +{1:N0} Vàng, +{2} Nguyên Liệu & +2 Ngọc Lv.2!", days,
                              gold, days);
    }
    _changes.NotifyChanged();
    return Done(std::move(message));
}

} // namespace lumivex
