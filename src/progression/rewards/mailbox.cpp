/*
 * Builds the mails a player starts with, lists what a mail contains and pays a mail out once. A
 * mail carries gifts in two forms: plain fields such as gold or a weapon resource, and a list of
 * attachments. BuildEffectiveMailAttachments merges both for display and changes nothing, while
 * ClaimMailEntryRewardsLocally pays the fields first and then passes each attachment to
 * GiveAttachment. Amounts go straight into the shared player state, items through the systems the
 * mailbox was given. Display and payment are separate paths, so a new kind of gift has to be added
 * to both.
 */
#include "progression/rewards/mailbox.h"

#include "content/catalogs/item_names.h"
#include "content/catalogs/weapon_classes.h"
#include "progression/cards/avatar_cards.h"
#include "progression/chests/chest_holdings.h"
#include "progression/chests/chest_rewards.h"
#include "progression/items/quick_items.h"
#include "progression/items/ring_box.h"
#include "progression/items/timed_wings.h"
#include "progression/player_limits.h"
#include "progression/rewards/mail_entry.h"
#include "progression/rewards/vip_pass.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>

namespace lumivex {
namespace {

// A grade below 1 counts as not set and becomes 4. Others are held to 2 to 5, so 1 becomes 2 and 9
// becomes 5.
int GiftWeaponGradeOf(const MailEntry& mail) {
    return mail.GiftWeaponGrade < 1 ? 4 : std::clamp(mail.GiftWeaponGrade, 2, 5);
}

} // namespace

std::vector<MailAttachmentItem> BuildEffectiveMailAttachments(const MailEntry& mail) {
    // Works on a copy, so the mail keeps its own list. Gifts from the fields follow the
    // attachments.
    std::vector<MailAttachmentItem> items = mail.Attachments;
    // Skips an amount of zero or less, and a kind the list already has: an attachment of kind
    // "gold" takes the place of the gold field's entry.
    const auto addAmount = [&](const char* kind, std::string name, int grade, int gift, int quantity) {
        if (gift <= 0 || std::ranges::find(items, kind, &MailAttachmentItem::Kind) != items.end()) return;
        items.push_back({.Kind = kind, .Name = std::move(name), .Grade = grade, .Quantity = quantity});
    };
    addAmount("gold", "Vàng", 3, mail.GiftGold, mail.GiftGold);
    addAmount("tem", "Tem Đấu Giá", 4, mail.GiftTem, mail.GiftTem);
    addAmount("stars", "Sao LX", 5, mail.GiftStars, mail.GiftStars);
    addAmount("keys", "Chìa Khóa Rương", 4, mail.GiftKeys, mail.GiftKeys);
    // The level decides whether the entry appears and goes into its name. The quantity stays 1, as
    // a level is not an amount.
    addAmount("vip", eng::format("Đặc Quyền VIP {0}", mail.GiftVip), 5, mail.GiftVip, 1);

    const auto isAttached = [&](const char* kind, const std::string& resource) {
        return std::ranges::any_of(items, [&](const MailAttachmentItem& item) {
            return item.Kind == kind && eng::equalCaseless(item.Resource, resource);
        });
    };
    // An attached weapon with the same resource, in whatever case, already stands for this gift.
    // GiveAttachment skips that attachment in turn, so the weapon is shown once and given once.
    if (!mail.GiftWeaponRes.empty() && !isAttached("weapon", mail.GiftWeaponRes))
        items.push_back({.Kind = "weapon",
                         .Resource = mail.GiftWeaponRes,
                         .Name = mail.GiftWeaponName.empty() ? mail.GiftWeaponRes : mail.GiftWeaponName,
                         .Grade = GiftWeaponGradeOf(mail),
                         .RefitLevel = std::clamp(mail.GiftWeaponRefit, 0, 20),
                         .TargetOccupation = ResolvePrimaryOccupationForWeapon(mail.GiftWeaponRes)});
    if (!mail.GiftWingRes.empty() && !isAttached("wing", mail.GiftWingRes)) {
        // Without a token the label uses the whole resource name.
        const std::string token = ExtractWingToken(mail.GiftWingRes);
        items.push_back({.Kind = "wing",
                         .Resource = mail.GiftWingRes,
                         .Name = "Cánh " + eng::upper(token.empty() ? mail.GiftWingRes : token),
                         .Grade = 5});
    }
    return items;
}

void Mailbox::InitializeMails() {
    MailEntry welcome;
    welcome.Id = 1;
    welcome.Title = "Quà Tân Thủ Lumivex VN Mobile v2.0.0";
    welcome.Sender = "Bộ Chỉ Huy Lumivex";
    welcome.Body =
        "Chào mừng Chiến Binh đến với Lumivex VN Mobile v2.0.0! Tạo nhân vật 4 Hệ Chuẩn Gốc, Hướng Dẫn "
        "Tân Thủ Ải LEVEL15, Cánh Bay Tự Do, Ống Ngắm 4 Hệ, Đồ Họa Siêu Nét, Pet 3D Sống Động & 20 Skill "
        "Chuẩn 100%!";
    welcome.GiftGold = 80000;
    welcome.GiftStars = 6000;
    welcome.GiftKeys = 8;

    MailEntry supplies;
    supplies.Id = 2;
    supplies.Title = "Tiếp Tế Cường Hóa +20 & Ngọc Thẻ Avatar";
    supplies.Sender = "Hậu Cần Quân Đoàn";
    supplies.Body =
        "Gói tiếp tế hỗ trợ nâng Vũ Khí lên +10 / +16 / +20, Thức Tỉnh Cánh 3D, Nhẫn, Huy Hiệu & Khảm "
        "Ngọc Thẻ Avatar!";
    supplies.GiftGold = 50000;
    supplies.GiftStars = 4000;
    supplies.GiftKeys = 6;

    // The assignment replaces the whole list, so mails already in it are lost. Call this before
    // other code adds any.
    _player.Mails = {std::move(welcome), std::move(supplies)};
}

// Cards are found by Sid and unlocked for the class named in the item, so they and materials are
// handled before the check for an empty resource. A kind that matches no branch gives nothing.
void Mailbox::GiveAttachment(const MailEntry& mail, const MailAttachmentItem& item) {
    const std::string kind = eng::lower(item.Kind);
    // A quantity of zero or less counts as 1.
    const int quantity = std::max(1, item.Quantity);
    if (kind == "avatar_card")
        return _systems.Cards.UnlockAvatarCardForOccupation(item.Sid, item.TargetOccupation);
    if (kind == "material") {
        _systems.Bonus.GrantPcChestBonusItem({.ItemId = item.Resource, .Quantity = quantity});
        return;
    }
    if (item.Resource.empty()) return;
    // The caller has already paid the weapon named in the mail's own field, so an attachment with
    // that resource is passed over; otherwise the player would get it twice.
    if (kind == "weapon" && !eng::equalCaseless(item.Resource, mail.GiftWeaponRes))
        _systems.Weapons.GiveWonWeapon({.Sid = item.Sid < 1 ? 98501 : item.Sid,
                                        .Resource = item.Resource,
                                        .Name = item.Name,
                                        .Grade = item.Grade,
                                        .RefitLevel = item.RefitLevel},
                                       _player._activeProfileOcc);
    else if (kind == "wing")
        _systems.Wings.GrantWingWithDuration(item.Resource, 0);
    else if (kind == "ring")
        _systems.Rings.GrantRingToInventory(item.Resource, true);
    else if (kind == "medicine")
        _systems.Items.AddBattleMedicineCount(item.Resource, quantity, true);
}

void Mailbox::ClaimMailEntryRewardsLocally(MailEntry& claimed) {
    if (claimed.Claimed) return;
    // Marked before the first gift, so a second call on this entry, even from a handler during the
    // payout, stops at the check above.
    claimed.Claimed = true;
    // The list may grow, or be replaced by a handler, while gifts are given.
    const MailEntry mail = claimed;
    const PlayerChanges::SaveBatch batch(_changes);
    // Negative amounts count as zero, so a mail cannot take currency away.
    Earn(_player.LocalGold, std::max(0, mail.GiftGold));
    Earn(_player.LocalTem, std::max(0, mail.GiftTem));
    Earn(_player.LocalStars, std::max(0, mail.GiftStars));
    if (mail.GiftKeys > 0) {
        Earn(_player.ChestKeys, mail.GiftKeys);
        // Sizing the arrays comes before GoldKeys() is used; keep this order. The same number of
        // keys is added to both counters.
        EnsureChestArraysSized(_player);
        Earn(_player.GoldKeys(), mail.GiftKeys);
    }
    // A mail can only raise the level: VIP 2 in a mail leaves a VIP 4 player at 4. SetVipLevel
    // also ends a running trial if the level rises.
    SetVipLevel(_player, std::max(_player.VipLevel, mail.GiftVip));
    if (!mail.GiftWeaponRes.empty())
        _systems.Weapons.GiveWonWeapon({.Sid = 98500,
                                        .Resource = mail.GiftWeaponRes,
                                        .Name = mail.GiftWeaponName,
                                        .Grade = mail.GiftWeaponGrade,
                                        .RefitLevel = mail.GiftWeaponRefit},
                                       _player._activeProfileOcc);
    if (!mail.GiftWingRes.empty()) _systems.Wings.GrantWingWithDuration(mail.GiftWingRes, 0);
    if (!mail.GiftRingRes.empty()) _systems.Rings.GrantRingToInventory(mail.GiftRingRes, true);
    for (const MailAttachmentItem& item : mail.Attachments) GiveAttachment(mail, item);
    // Comes after the level and the attached cards are in place, as the check looks at both. It
    // may insert a mail at the front of the list, so `claimed` must not be used after it.
    if (_player.VipLevel > 0) _systems.Vip.EnsureLocalVip1AvatarMailSent();
    _changes.NotifyChanged();
}

} // namespace lumivex
