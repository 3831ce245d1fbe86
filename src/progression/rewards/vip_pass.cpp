/*
 * Manages the VIP level, the one-time trial and what follows from them: bonuses, the card mail and
 * the package exchanges. Level and trial live in the shared player state, and the getters let a
 * running trial win over the level, which is why a rise in level ends the trial. Buying a level
 * spends stars first, then sets the days, the level and the gift, adds the card mail if it is due,
 * and announces all of it once. SetVipLevel and EndVipTrial raise no event, so their callers must
 * notify.
 */
#include "progression/rewards/vip_pass.h"

#include "progression/player_limits.h"
#include "progression/profiles/class_profiles.h"
#include "progression/rewards/mail_entry.h"
#include "progression/wallet.h"

#include <algorithm>
#include <utility>

namespace lumivex {
namespace {

constexpr int kFirstMailId = 9101;
// Indexed by level, so it needs an entry for each level up to kMaxVipLevel. The first entry is not
// charged, as a purchase is clamped to level 1 or higher.
constexpr std::array<int, 6> kStarPrices{0, 300, 800, 1800, 3500, 7000};

// Recognises the card mail by its title or by the Guardian's card, which stands for the whole set.
// If the title in EnsureLocalVip1AvatarMailSent is reworded, the card still identifies the mail.
bool HoldsVipCards(const MailEntry& mail) {
    return (eng::containsCaseless(mail.Title, "VIP 1") && eng::containsCaseless(mail.Title, "Avatar")) ||
           std::ranges::any_of(mail.Attachments, [](const MailAttachmentItem& item) {
               return item.Kind == "avatar_card" &&
                      item.Sid == OfficialVip1AvatarCardSids[Occupation::Guardian];
           });
}

} // namespace

void SetVipLevel(PlayerState& player, int level) {
    // The new level is stored before EndVipTrial runs, because that function reads it to choose
    // the remaining days.
    const int before = std::exchange(player.VipLevel, std::clamp(level, 0, kMaxVipLevel));
    if (player.VipLevel > before) EndVipTrial(player);
}

void EndVipTrial(PlayerState& player) {
    // Clearing the flag while reading it makes a second call do nothing. With a level, 3 remaining
    // days become 30 and 45 stay 45; without one, they drop to 0.
    if (std::exchange(player.IsVipTrial, false))
        player.VipDaysRemaining = player.VipLevel >= 1 ? std::max(player.VipDaysRemaining, kMinVipDays) : 0;
}

// The trial's 15 % lies between VIP 1 with 10 % and VIP 2 with 20 %. Clamping keeps a stored level
// outside the range from giving a negative or excessive bonus.
float VipPass::GetVipGoldBonusPct() const {
    return _player.IsVipTrial ? 0.15f
                              : 0.1f * static_cast<float>(std::clamp(_player.VipLevel, 0, kMaxVipLevel));
}

int VipPass::GetVipTurnbrandFlips() const {
    if (_player.IsVipTrial) return 2;
    return _player.VipLevel <= 0 ? 1 : _player.VipLevel <= 2 ? 2 : 3;
}

int VipPass::GetEffectiveVipColumnIndex() const {
    if (_player.IsVipTrial) return 1;
    // Columns 0 and 1 are taken by no VIP and the trial, so each level sits one column further on:
    // VIP 3 is column 4.
    return _player.VipLevel <= 0 ? 0 : std::min(kMaxVipLevel, _player.VipLevel) + 1;
}

Outcome VipPass::TryActivateVipLevel(int targetLevelOrMinus1Trial) {
    if (targetLevelOrMinus1Trial == -1) {
        if (_player.HasUsedVipTrial) return Refused("Bạn đã sử dụng gói VIP Dùng Thử rồi!");
        // The trial's values replace those of the level, which would cost its owner a part of them.
        if (_player.VipLevel > 1)
            return Refused(eng::format("VIP {0} của bạn đã tốt hơn gói Dùng Thử!", _player.VipLevel));
        _player.IsVipTrial = _player.HasUsedVipTrial = true;
        _player.VipDaysRemaining = 3;
        _changes.NotifyChanged();
        return Done("Kích hoạt VIP Dùng Thử (cho lần đăng nhập này) thành công!");
    }
    // Any number other than -1 is pulled into range, so 0 buys level 1. The price is looked up
    // after the clamp, so charge and level match.
    const int level = std::clamp(targetLevelOrMinus1Trial, 1, kMaxVipLevel), price = kStarPrices[level];
    if (!TrySpend(_player.LocalStars, price))
        return Refused(eng::format("Không đủ {0:N0} Sao (LX) để mở VIP {1}!", price, level));
    const int gift = level * 10000;
    _player.VipDaysRemaining = 30;
    _player.IsVipTrial = false;
    // Buying a lower level keeps the higher one: a VIP 4 player who buys level 2 pays 800 stars,
    // stays VIP 4 and gets 20,000 gold.
    _player.VipLevel = std::max(level, _player.VipLevel);
    Earn(_player.LocalGold, gift);
    // Needs the level and the cleared trial flag from above, or it would send nothing. The
    // notification that follows covers the new mail as well.
    const bool mailed = EnsureLocalVip1AvatarMailSent();
    _changes.NotifyChanged();
    return Done(eng::format("Đã mở VIP {0} (30 ngày)! Tặng +{1:N0} Vàng{2}!", level, gift,
                            mailed ? " & đã gửi Bộ Avatar VIP 4 Class vào Hộp Thư" : ""));
}

// Cards are kept per class, so each profile is asked only for the card of its own class.
bool VipPass::OwnsAllVipCards() {
    for (const Occupation occ : kOccupations) {
        const std::vector<int>& owned = _profiles.PeekCharacterProfile(occ).OwnedCardSids;
        if (std::ranges::find(owned, OfficialVip1AvatarCardSids[occ]) == owned.end()) return false;
    }
    return true;
}

bool VipPass::EnsureLocalVip1AvatarMailSent() {
    // Worked out anew on each call from level and trial, so it is also true when no further mail
    // is needed.
    _player._vip1FourClassMailSentLocal = _player.VipLevel >= 1 && !_player.IsVipTrial;
    if (!_player._vip1FourClassMailSentLocal) return false;
    // A card mail still in the list, claimed or not, prevents a second one, and so does owning the
    // full set.
    if (std::ranges::any_of(_player.Mails, HoldsVipCards) || OwnsAllVipCards()) return false;

    MailEntry mail;
    mail.Id = kFirstMailId;
    // One pass finds a free Id in any order, since the candidate only rises: with 9101 and 9103 in
    // the list the result is 9104.
    for (const MailEntry& other : _player.Mails) {
        if (other.Id >= mail.Id) mail.Id = other.Id + 1;
    }
    mail.Sender = "Hệ Thống VIP";
    mail.Title = "Quà Đặc Quyền VIP 1 — Bộ Avatar Hoàng Gia 4 Class";
    mail.Body =
        "Chúc mừng Chiến Binh đạt cấp VIP 1! Hệ thống gửi tặng trọn bộ 4 Thẻ Avatar VIP 5★ riêng biệt "
        "cho cả 4 Class (Hộ Vệ, Pháo Thủ, Sát Thủ, Bác Học Điên). Bấm [Nhận Quà] để mở khóa vào Kho Thẻ "
        "Avatar của từng nhân vật!";
    for (const Occupation occ : kOccupations) {
        MailAttachmentItem card;
        card.Kind = "avatar_card";
        card.Sid = OfficialVip1AvatarCardSids[occ];
        card.Name = OfficialVip1AvatarNames[occ];
        card.Grade = 5;
        card.TargetOccupation = occ;
        mail.Attachments.push_back(std::move(card));
    }
    // Inserting at the front moves the other mails, so references into the list do not survive
    // this call.
    _player.Mails.insert(_player.Mails.begin(), std::move(mail));
    return true;
}

Outcome VipPass::TryRechargeOrExchangePackage(int packageIdx) {
    std::string message;
    // Any index outside 0 to 3, negative ones included, takes the default branch. Where a package
    // has a price, TrySpend comes before the first Earn, so a refusal changes nothing.
    switch (packageIdx) {
    case 0:
        Earn(_player.LocalStars, 5000);
        Earn(_player.LocalTem, 1000);
        message = "Nạp thành công +5,000 Sao (LX) & +1,000 Sao Tím Khóa!";
        break;
    case 1:
        Earn(_player.LocalStars, 20000);
        Earn(_player.LocalTem, 5000);
        message = "Nạp thành công +20,000 Sao (LX) & +5,000 Sao Tím Khóa!";
        break;
    case 2:
        if (!TrySpend(_player.LocalStars, 500)) return Refused("Không đủ 500 Sao!");
        Earn(_player.LocalGold, 60000);
        message = "Đổi thành công +60,000 Vàng!";
        break;
    case 3:
        if (!TrySpend(_player.LocalStars, 600)) return Refused("Không đủ 600 Sao!");
        Earn(_player.GoldKeys(), 3);
        Earn(_player.SilverKeys(), 4);
        Earn(_player.BronzeKeys(), 5);
        message = "Đổi thành công +3 Khóa Vàng, +4 Khóa Bạc, +5 Khóa Đồng!";
        break;
    default:
        if (!TrySpend(_player.LocalTem, 500)) return Refused("Không đủ 500 Sao Tím Khóa!");
        Earn(_player.SteelCount, 25);
        Earn(_player.CompositeCount, 25);
        Earn(_player.SocketDrillCount, 2);
        message = "Đổi thành công +25 Thép Xịn, +25 Chất Dẻo & +2 Mũi Khoan!";
    }
    _changes.NotifyChanged();
    return Done(message);
}

} // namespace lumivex
