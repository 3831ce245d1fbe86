/*
 * Runs the auction for the player: bidding, buying out, listing and withdrawing weapons, and
 * exchanging gold and stamps. Lots live in the player state and are looked up by LotId for each
 * action. A weapon the player lists leaves the arsenal and is held by its lot until a withdrawal
 * gives it back. Stamps are taken when a bid is placed, so a later buyout charges only the rest.
 * Each action makes its checks and payment before it touches lots or weapons, and notifies at the
 * end.
 */
#include "progression/social/auction_house.h"

#include "progression/rewards/mail_entry.h"
#include "progression/social/auction_listing.h"
#include "progression/social/auction_rules.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr int kFirstLotId = 2001;
constexpr int kGoldPerUnit = 10000, kTemPerUnit = 100, kMaxUnits = 50;

// Gives end() for an unknown lot. The iterator holds only until the list is next changed.
auto FindLot(std::vector<PcAuctionListing>& listings, int lotId) {
    return std::ranges::find(listings, lotId, &PcAuctionListing::LotId);
}

} // namespace

std::string FormatAuctionTimeLeft(int minutesLeft) {
    // Zero or negative time shows as 1 minute. From 60 on the text has hours too: 125 splits into
    // 2 hours and 5 minutes.
    const int minutes = std::max(1, minutesLeft);
    return minutes < 60 ? eng::format("{0} phút", minutes)
                        : eng::format("{0} giờ {1:00} phút", minutes / 60, minutes % 60);
}

void AuctionHouse::InitializeAuctionListingsDefaults() {
    _player.AuctionListings.clear();
    // The Ids can start over because the list has just been emptied, so no lot is left to clash
    // with.
    _player._nextAuctionLotId = kFirstLotId;
}

Outcome AuctionHouse::TryPlaceAuctionBid(int lotId, int bidTem, std::string_view bidderName) {
    const auto lot = FindLot(_player.AuctionListings, lotId);
    if (lot == _player.AuctionListings.end()) return Refused("Hàng đã bán, hoặc bị người bán hủy.");
    if (lot->IsOwnListing) return Refused("Không thể đấu giá vật phẩm do bản thân bán.");
    // A leading player cannot raise the bid, so each lead is paid for with a single charge.
    // TryBuyoutAuctionListing relies on this when it deducts CurrentBidTem.
    if (lot->LocalIsHighestBidder) return Refused("Bạn đã là người ra giá cao nhất cho món hàng này.");
    const std::int64_t lowest = LowestHigherBid(lot->CurrentBidTem);
    if (bidTem < lowest)
        return Refused(
            eng::format("Giá phải cao hơn 105% giá đang đấu hiện tại (Tối thiểu {0:N0} Tem)!", lowest));
    // A bid that reaches the buyout price becomes a purchase at that price: 600 offered on a lot
    // with a buyout of 500 costs 500. This must come before the spend below, or the player would
    // pay both.
    if (bidTem >= lot->BuyoutTem) return TryBuyoutAuctionListing(lotId);
    if (!TrySpend(_player.LocalTem, bidTem))
        return Refused(eng::format("Xin lỗi, Tem không đủ (cần {0:N0} Tem), không thể đấu giá.", bidTem));
    lot->CurrentBidTem = bidTem;
    lot->HighestBidder = bidderName.empty() ? "Bạn" : bidderName;
    lot->LocalIsHighestBidder = true;
    ++lot->BidCount;
    // Formatted before NotifyChanged, because a handler that changes the listings would invalidate
    // `lot`.
    std::string message = eng::format("Ra giá thành công {0:N0} Tem cho {1} (+{2})!", bidTem,
                                      lot->DisplayName, lot->RefitLevel);
    _changes.NotifyChanged();
    return Done(std::move(message));
}

BuyoutOutcome AuctionHouse::TryBuyoutAuctionListing(int lotId) {
    const auto lot = FindLot(_player.AuctionListings, lotId);
    if (lot == _player.AuctionListings.end()) return {Refused("Hàng đã bán, hoặc bị người bán hủy.")};
    if (lot->IsOwnListing) return {Refused("Không thể mua lại vật phẩm do bản thân đăng bán!")};
    // The leader's bid is already spent: with a buyout of 500 and an own bid of 300, only 200 more
    // are charged. The lower bound of 0 keeps a bid above the buyout price from turning the charge
    // negative.
    const std::int64_t paid = lot->LocalIsHighestBidder ? lot->CurrentBidTem : 0;
    if (!TrySpend(_player.LocalTem, std::max<std::int64_t>(0, lot->BuyoutTem - paid)))
        return {
            Refused(eng::format("Xin lỗi, Tem không đủ (cần {0:N0} Tem) để mua niêm yết!", lot->BuyoutTem))};

    // Held across all the steps below, since the state is incomplete in between: the lot is gone
    // before the weapon has arrived.
    const PlayerChanges::SaveBatch batch(_changes);
    // The lot's data is moved out first, as the weapon, the receipt and the message still need it
    // once the erase has made `lot` invalid.
    const PcAuctionListing bought = std::move(*lot);
    _player.AuctionListings.erase(lot);
    const WeaponRef weapon = _arsenal.GiveWonWeapon({.Sid = bought.Sid,
                                                     .Resource = bought.Resource,
                                                     .Name = bought.DisplayName,
                                                     .Subtype = bought.Subtype,
                                                     .OccupationMask = bought.OccupationMask,
                                                     .Grade = bought.Grade,
                                                     .RefitLevel = bought.RefitLevel,
                                                     .FusionAttrType = bought.FusionAttrType,
                                                     .FusionAttrValue = bought.FusionAttrValue,
                                                     .FusionMasteryRatio = 0.75f},
                                                    _player._activeProfileOcc);

    MailEntry receipt;
    receipt.Id = static_cast<int>(_player.Mails.size()) + 900;
    receipt.Title = "Mua thành công tại Nhà Đấu Giá";
    receipt.Sender = "Hệ Thống Đấu Giá";
    receipt.Body = eng::format("Bạn đã mua đứt [{0} (+{1})] với giá {2:N0} Tem. Vũ khí đã gửi thẳng vào Kho!",
                               bought.DisplayName, bought.RefitLevel, bought.BuyoutTem);
    // The weapon has already been handed over, so the mail serves as a receipt with nothing left
    // to claim.
    receipt.Claimed = true;
    _player.Mails.insert(_player.Mails.begin(), std::move(receipt));
    _changes.NotifyChanged();
    return {Done(eng::format("Mua thành công {0} (+{1}) với {2:N0} Tem! Đã chuyển vào Kho Vũ Khí.",
                             bought.DisplayName, bought.RefitLevel, bought.BuyoutTem)),
            weapon};
}

Outcome AuctionHouse::TryRegisterWeaponForAuction(std::string_view weaponInstanceId, int startPriceTem,
                                                  int buyoutPriceTem, int durationHours) {
    if (_player._dailyAuctionRegisterRemaining <= 0) return Refused("Số lần đấu giá hôm nay đã hết.");
    // This reference keeps the weapon alive after RemoveWeapon has taken it from the arsenal,
    // while its fields are copied into the lot.
    const WeaponRef weapon = _arsenal.FindWeaponInstance(weaponInstanceId);
    if (!weapon) return Refused("Hãy chọn Vũ Khí trong Kho để đăng ký đấu giá!");
    // Refused for a weapon in use, so the removal below does not pull it out from under a slot.
    if (_arsenal.IsWeaponEquippedAnywhere(weaponInstanceId))
        return Refused("Không thể đăng bán vũ khí đang trang bị!");
    if (startPriceTem < kMinAuctionPrice || buyoutPriceTem < kMinAuctionPrice)
        return Refused("Giá khởi điểm và Giá niêm yết tối thiểu 50 Tem!");
    if (buyoutPriceTem < startPriceTem) return Refused("Giá niêm yết không thể thấp hơn Giá khởi điểm.");
    const int fee = AuctionListingFee(durationHours);
    // The fee is the last thing that can refuse and the first that changes anything, so a failed
    // registration costs neither gold nor one of the day's attempts.
    if (!TrySpend(_player.LocalGold, fee))
        return Refused(eng::format(
            "Xin lỗi, Vàng không đủ ({0:N0} G) trả phí thủ tục, không thể đăng ký đấu giá.", fee));

    --_player._dailyAuctionRegisterRemaining;
    _arsenal.RemoveWeapon(weapon.get());
    PcAuctionListing lot;
    // Takes the present number and moves the counter on: the first lot after a reset gets 2001 and
    // leaves 2002 for the next.
    lot.LotId = _player._nextAuctionLotId++;
    lot.Sid = weapon->Sid;
    lot.Resource = weapon->Resource;
    lot.DisplayName = weapon->DisplayName;
    lot.Subtype = weapon->Subtype;
    lot.OccupationMask = weapon->OccupationMask;
    lot.Grade = weapon->Grade;
    lot.RefitLevel = weapon->RefitLevel;
    lot.FusionAttrType = weapon->FusionAttrType;
    lot.FusionAttrValue = weapon->FusionAttrValue;
    lot.SellerName = "Bạn (Đang bán)";
    lot.IsOwnListing = true;
    lot.CurrentBidTem = startPriceTem;
    lot.BuyoutTem = buyoutPriceTem;
    // The duration is held to 6 to 48 hours: 2 hours become 360 minutes, 72 become 2,880.
    lot.MinutesLeft = std::clamp(durationHours, 6, 48) * 60;
    // Besides the copied fields the lot keeps the weapon itself, which is what a withdrawal
    // returns. It also marks the lot as one that can be withdrawn.
    lot.OwnWeapon = weapon;
    _player.AuctionListings.insert(_player.AuctionListings.begin(), std::move(lot));
    _changes.NotifyChanged();
    return Done(eng::format("Đã đưa {0} (+{1}) lên Kệ Đấu Giá (-{2:N0} G phí thủ tục)!", weapon->DisplayName,
                            weapon->RefitLevel, fee));
}

Outcome AuctionHouse::TryCancelOwnAuctionListing(int lotId) {
    const auto lot = FindLot(_player.AuctionListings, lotId);
    // A lot without an OwnWeapon cannot be withdrawn. Neither the fee nor the day's registration
    // is given back by a withdrawal.
    if (lot == _player.AuctionListings.end() || !lot->OwnWeapon)
        return Refused("Không tìm thấy vật phẩm đăng bán của bạn!");
    const PlayerChanges::SaveBatch batch(_changes);
    // Moving the lot into a local keeps its weapon alive past the erase, until the arsenal has
    // taken it back.
    const PcAuctionListing withdrawn = std::move(*lot);
    _player.AuctionListings.erase(lot);
    _arsenal.TakeBackWeapon(*withdrawn.OwnWeapon, _player._activeProfileOcc);
    _changes.NotifyChanged();
    return Done(eng::format("Đã hủy đấu giá [{0} (+{1})] và trả lại Kho Vũ Khí!", withdrawn.DisplayName,
                            withdrawn.RefitLevel));
}

Outcome AuctionHouse::TryExchangeTemAndGold(bool buyTemWithGold, int unitMultiplier) {
    // Between 1 and 50 units change hands per call, so 0 counts as 1 and 80 as 50. Three units are
    // 30,000 gold against 300 stamps, at the same rate in both directions. The cap also keeps the
    // gold at 500,000 or less, well within an int.
    const int units = std::clamp(unitMultiplier, 1, kMaxUnits);
    const int gold = units * kGoldPerUnit, tem = units * kTemPerUnit;
    if (buyTemWithGold) {
        if (!TrySpend(_player.LocalGold, gold))
            return Refused(eng::format("Không đủ {0:N0} Vàng để đổi {1:N0} Tem!", gold, tem));
        Earn(_player.LocalTem, tem);
        _changes.NotifyChanged();
        return Done(eng::format("Quy đổi thành công -{0:N0} Vàng -> +{1:N0} Tem!", gold, tem));
    }
    if (!TrySpend(_player.LocalTem, tem))
        return Refused(eng::format("Không đủ {0:N0} Tem để đổi {1:N0} Vàng!", tem, gold));
    Earn(_player.LocalGold, gold);
    _changes.NotifyChanged();
    return Done(eng::format("Quy đổi thành công -{0:N0} Tem -> +{1:N0} Vàng!", tem, gold));
}

} // namespace lumivex
