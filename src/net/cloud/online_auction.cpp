/*
 * Keeps the auction table of the player state in step with the service and carries out trades, by
 * the local auction rules while nobody is signed in. An online trade hands its JSON body to Trade,
 * which waits for its turn among the saves and checks the session afterwards. The caller then
 * applies wallet, weapon and listings without another wait in between. It does so inside an
 * ApplyingScope, during which ProfileSync accepts no save, so the save that follows a moved weapon
 * has to come after the scope has closed.
 */
#include "net/cloud/online_auction.h"

#include "content/catalogs/weapon_classes.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_grants.h"
#include "net/cloud/cloud_http.h"
#include "net/cloud/json_message.h"
#include "net/cloud/local_loadout.h"
#include "net/cloud/once_only_request.h"
#include "net/cloud/profile_sync.h"
#include "progression/game_systems.h"
#include "progression/social/auction_house.h"
#include "progression/social/auction_listing.h"
#include "progression/social/auction_rules.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>
#include <cstdint>
#include <exception>

namespace lumivex {
namespace {

// Goes into the weapon that is rebuilt from a cancelled lot when the lot's own weapon record
// cannot be used.
constexpr int kReturnedWeaponSid = 98601;
constexpr const char* kNoSystemsText = "Chưa khởi tạo hệ thống.";

using AuctionReply = std::optional<CloudAuctionResponseDto>;

// A subtype below 1 counts as missing, and the one that the resource id resolves to is used
// instead.
int SubtypeOf(const CloudAuctionListingDto& lot) {
    return lot.subtype >= 1 ? lot.subtype : ResolveWeaponSubTypeFromId(lot.resource);
}

/// Adds to a balance of the reply what the player has earned since the service's copy was made.
void KeepEarnings(int& replied, int stored, int now) {
    // A negative balance means that the reply had none. It must stay negative, because the callers
    // take over only balances of 0 and more.
    if (replied < 0) return;
    // With 1000 stored, 400 replied and 1050 held now, the 50 earned meanwhile turn the reply into
    // 450. The subtraction is done in 64 bits, where two int values cannot overflow.
    Earn(replied, std::int64_t{now} - stored);
    // Below zero the balance would read as a missing one, and the callers would skip it.
    replied = std::max(replied, 0);
}

/// A call that the service pays for from the last saved wallet, and whose reply replaces the local one. Saves
/// wait until the caller has applied the reply, provided that it does so before it next waits. The reply has
/// `ok` only when the call succeeded, its session is still the current one, and the player's state exists.
/// Throws eng::JsonError for an unreadable body.
eng::Task<AuctionReply> Trade(CloudContext& context, ProfileSync& profile, const CloudEndpoint& endpoint,
                              std::string body) {
    // Taken before the wait, so that it stands for the session that asked and not for one that
    // began meanwhile.
    const SessionTicket ticket = context.Ticket();
    const OnceOnlyReply answer =
        co_await SendOnceOnlyAsync(context, profile, endpoint, std::move(body), true);
    // Looked up after the wait, since the player state may have changed or gone while the request
    // ran.
    const LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (!ticket.IsCurrent() || !systems) co_return std::nullopt;
    AuctionReply reply = ReadCloudRecord<CloudAuctionResponseDto>(answer.Reply.text);
    if (!reply) co_return reply;
    reply->ok &= answer.Reply.ok;
    // A refused reply still goes back, because the callers read its message and `useBuyout`.
    // Neither its wallet nor its request id is recorded.
    if (!reply->ok) co_return reply;
    const ProfileSync::Turn& turn = answer.Turn;
    // These are the service's own balances, so they are recorded before KeepEarnings adds local
    // earnings to them. Where the reply has none, the balance that the turn started with is used.
    profile.Unsent().TookWallet(reply->newGold >= 0 ? reply->newGold : turn.Gold,
                                reply->newTem >= 0 ? reply->newTem : turn.Tem);
    profile.Unsent().Answered(answer.RequestId);
    KeepEarnings(reply->newGold, turn.Gold, systems->LocalGold);
    KeepEarnings(reply->newTem, turn.Tem, systems->LocalTem);
    co_return reply;
}

bool Succeeded(const AuctionReply& reply) { return reply && reply->ok; }

// The weapon travels twice: as single fields, and whole as `weaponJson`, the field that
// TakeBackWeapon tries first when a lot comes back. `OwnName` is shown to buyers unless it is
// empty.
std::string ListingJson(const OwnedWeaponInstance& weapon, int startTem, int buyoutTem, int durationHours,
                        std::string_view sellerName) {
    return JsonMessage()
        .Int("sid", weapon.Sid)
        .Text("resource", weapon.Resource)
        .Text("displayName", weapon.OwnName.empty() ? weapon.DisplayName : weapon.OwnName)
        .Int("subtype", weapon.Subtype)
        .Int("occupationMask", weapon.OccupationMask)
        .Int("grade", weapon.Grade)
        .Int("refitLevel", weapon.RefitLevel)
        .Int("fusionAttrType", weapon.FusionAttrType)
        .Float("fusionAttrValue", weapon.FusionAttrValue)
        .Int("startTem", startTem)
        .Int("buyoutTem", buyoutTem)
        .Int("durationHours", durationHours)
        .Text("sellerName", sellerName)
        .Text("weaponJson", eng::toJson(weapon))
        .Json();
}

void TakeBackWeapon(LumivexGameSystems& systems, const CloudAuctionListingDto& lot) {
    std::optional<OwnedWeaponInstance> weapon;
    try {
        weapon = eng::fromJson<OwnedWeaponInstance>(lot.weaponJson);
    } catch (const eng::JsonError&) {
        // The lot describes it too.
    }
    const Occupation occ = systems.ActiveProfileOccupation();
    // A record that parses but names no resource is as useless as an unreadable one. Both lead to
    // a weapon built from the fields of the lot.
    if (weapon && !weapon->Resource.empty()) {
        systems.Weapons().TakeBackWeapon(*weapon, occ);
        return;
    }
    systems.Weapons().GiveWonWeapon(WeaponOfLot(lot, kReturnedWeaponSid), occ);
}

} // namespace

void SyncAuctionListingsToSystems(LumivexGameSystems& systems,
                                  const std::vector<CloudAuctionListingDto>& rows) {
    // The table is rebuilt and not merged, so a lot that is missing from `rows` disappears, and
    // empty `rows` leave an empty table.
    systems.AuctionListings.clear();
    for (const CloudAuctionListingDto& row : rows) {
        if (row.resource.empty()) continue;
        const std::string seller = row.sellerName.empty() ? "Chiến Binh" : row.sellerName;
        // Values are forced into a range that can be shown. With -3 minutes left, for example, the
        // seller sees 0 and everyone else 1, and a price below kMinAuctionPrice is raised to it.
        systems.AuctionListings.push_back(
            {.LotId = row.lotId,
             .Sid = row.sid,
             .Resource = row.resource,
             .DisplayName = row.displayName.empty() ? row.resource : row.displayName,
             .Subtype = SubtypeOf(row),
             .OccupationMask = row.occupationMask,
             .Grade = GiftGrade(row.grade),
             .RefitLevel = ClampRefit(row.refitLevel),
             .FusionAttrType = row.fusionAttrType,
             .FusionAttrValue = row.fusionAttrValue,
             .SellerName = row.isOwnListing ? "Bạn (Đang bán)" : seller,
             .IsOwnListing = row.isOwnListing,
             .CurrentBidTem = std::max(row.currentBidTem, kMinAuctionPrice),
             .BuyoutTem = std::max(row.buyoutTem, kMinAuctionPrice),
             .HighestBidder = row.highestBidder,
             .LocalIsHighestBidder = row.localIsHighestBidder,
             // Only the seller still sees a lot that has run out.
             .MinutesLeft = std::max(row.minutesLeft, row.isOwnListing ? 0 : 1),
             .BidCount = std::max(row.bidCount, 0)});
    }
}

// Any failure returns false before the table is touched, so the listings of the last successful
// call stay.
eng::Task<bool> OnlineAuction::FetchOnlineAuctionListingsAsync() {
    if (!_context.State.IsOnlineAuthenticated || !LumivexGameSystems::Instance()) co_return false;
    try {
        const SessionTicket ticket = _context.Ticket();
        const WebReply list = co_await SendCloudHttpAsync(_context.State, endpoints::kAuctionList);
        const AuctionReply reply = ReadCloudRecord<CloudAuctionResponseDto>(list.text);
        // The session and the player state were checked before the request, but either may have
        // ended while it ran.
        if (!list.ok || !Succeeded(reply) || !ticket.IsCurrent() || !LumivexGameSystems::Instance())
            co_return false;
        SyncAuctionListingsToSystems(*LumivexGameSystems::Instance(), reply->listings);
        co_return true;
    } catch (const std::exception&) {
        co_return false;
    }
}

eng::Task<Outcome> OnlineAuction::CreateOnlineAuctionListingAsync(WeaponRef wpn, int startTem, int buyoutTem,
                                                                  int durationHours) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems || !wpn) co_return Refused("Hãy chọn Vũ Khí chưa trang bị trong Kho để đăng bán!");
    if (!_context.State.IsOnlineAuthenticated)
        co_return systems->Auction().TryRegisterWeaponForAuction(wpn->InstanceId, startTem, buyoutTem,
                                                                 durationHours);
    // The local rules are not consulted online, so this check has to be made here, before the
    // weapon is offered.
    if (systems->Weapons().IsWeaponEquippedAnywhere(wpn->InstanceId))
        co_return Refused("Không thể đăng bán vũ khí đang trang bị!");

    const SessionTicket ticket = _context.Ticket();
    const std::string seller = SlotNameOr(systems->ActiveProfileOccupation(), _context.State.Username);
    try {
        const AuctionReply reply =
            co_await Trade(_context, _profile, endpoints::kAuctionCreate,
                           ListingJson(*wpn, startTem, buyoutTem, durationHours, seller));
        if (!Succeeded(reply)) co_return Refused(ErrorOr(reply, "Không thể đăng bán lúc này."));
        {
            // Changes made in this block come from the service and must not schedule a save of
            // their own. The block ends before the save below, which would otherwise be turned
            // down by CanSave.
            const CloudContext::ApplyingScope applying(_context);
            // The earlier pointer dates from before the wait. A successful Trade vouches for this
            // one, as nothing waits in between.
            systems = LumivexGameSystems::Instance();
            // Loading a class meanwhile makes new records, so the weapon is found again by its id.
            if (const WeaponRef owned = systems->Weapons().FindWeaponInstance(wpn->InstanceId))
                systems->Weapons().RemoveWeapon(owned.get());
            if (reply->newGold >= 0) systems->LocalGold = reply->newGold;
            SyncAuctionListingsToSystems(*systems, reply->listings);
            systems->SyncActiveCharacterProfile(true);
        }
        // Uploads the profile without the sold weapon. Trade has ended and given up its turn by
        // now, which this save needs for itself. Its result is not looked at: the listing stands,
        // and a failed save is retried later.
        co_await _profile.SaveProfileToCloudAsync();
        co_return Done(reply->message.empty() ? "Đã đăng bán vũ khí lên Nhà Đấu Giá!" : reply->message);
    } catch (const std::exception& failure) {
        co_return Refused(std::string("Lỗi mạng khi đăng đấu giá: ") + failure.what());
    }
}

eng::Task<Outcome> OnlineAuction::BidOnlineAuctionListingAsync(int lotId, int bidTem,
                                                               std::optional<std::string> bidderName) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) co_return Refused(kNoSystemsText);
    // A missing name goes to the local rules as an empty one, whereas the service gets the
    // account's name.
    if (!_context.State.IsOnlineAuthenticated)
        co_return systems->Auction().TryPlaceAuctionBid(lotId, bidTem, bidderName.value_or(""));

    const SessionTicket ticket = _context.Ticket();
    const std::string body = JsonMessage()
                                 .Int("lotId", lotId)
                                 .Int("bidTem", bidTem)
                                 .Text("bidderName", bidderName.value_or(_context.State.Username))
                                 .Json();
    try {
        const AuctionReply reply = co_await Trade(_context, _profile, endpoints::kAuctionBid, body);
        if (Succeeded(reply)) {
            const CloudContext::ApplyingScope applying(_context);
            systems = LumivexGameSystems::Instance();
            if (reply->newTem >= 0) systems->LocalTem = reply->newTem;
            SyncAuctionListingsToSystems(*systems, reply->listings);
            systems->SyncActiveCharacterProfile(true);
            co_return Done(reply->message);
        }
        // The service answers a bid that amounts to a purchase with a refusal and `useBuyout`.
        // That refusal left the wallet alone, and its turn is over, so the buyout can start as a
        // request of its own.
        if (reply && reply->useBuyout) co_return co_await BuyoutOnlineAuctionListingAsync(lotId);
        co_return Refused(ErrorOr(reply, "Không thể ra giá lúc này."));
    } catch (const std::exception& failure) {
        co_return Refused(std::string("Lỗi mạng khi đấu giá: ") + failure.what());
    }
}

// Returns the task of TakeWeapon as it is, without being a coroutine itself.
eng::Task<Outcome> OnlineAuction::BuyoutOnlineAuctionListingAsync(int lotId) {
    return TakeWeapon(Take::Buyout, lotId);
}

eng::Task<Outcome> OnlineAuction::CancelOnlineAuctionListingAsync(int lotId) {
    return TakeWeapon(Take::Cancel, lotId);
}

// Buying out and cancelling differ in the endpoint, in the reply field that holds the weapon, in
// how the weapon is handed over and in the texts. Only a buyout changes the tem balance.
eng::Task<Outcome> OnlineAuction::TakeWeapon(Take take, int lotId) {
    const bool buying = take == Take::Buyout;
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) co_return Refused(kNoSystemsText);
    if (!_context.State.IsOnlineAuthenticated) {
        if (buying) co_return systems->Auction().TryBuyoutAuctionListing(lotId);
        co_return systems->Auction().TryCancelOwnAuctionListing(lotId);
    }

    const SessionTicket ticket = _context.Ticket();
    const CloudEndpoint& endpoint = buying ? endpoints::kAuctionBuyout : endpoints::kAuctionCancel;
    const std::string body = JsonMessage().Int("lotId", lotId).Json();
    try {
        const AuctionReply reply = co_await Trade(_context, _profile, endpoint, body);
        if (!Succeeded(reply))
            co_return Refused(
                ErrorOr(reply, buying ? "Không thể mua đứt vũ khí này." : "Không thể hủy đăng bán."));
        {
            const CloudContext::ApplyingScope applying(_context);
            systems = LumivexGameSystems::Instance();
            if (buying && reply->newTem >= 0) systems->LocalTem = reply->newTem;
            const auto& lot = buying ? reply->wonWeapon : reply->returnedWeapon;
            // A reply may succeed without naming a weapon. The listings are still replaced then,
            // but nothing is added to the arsenal.
            if (lot && !lot->resource.empty())
                buying ? GiveBoughtWeapon(*systems, *lot) : TakeBackWeapon(*systems, *lot);
            SyncAuctionListingsToSystems(*systems, reply->listings);
            systems->SyncActiveCharacterProfile(true);
        }
        // Puts the weapon into the service's copy of the profile. It has to stay outside the block
        // above, where saves are refused.
        co_await _profile.SaveProfileToCloudAsync();
        co_return Done(reply->message);
    } catch (const std::exception& failure) {
        co_return Refused(std::string(buying ? "Lỗi mạng khi mua đứt: " : "Lỗi mạng khi hủy bán: ") +
                          failure.what());
    }
}

} // namespace lumivex
