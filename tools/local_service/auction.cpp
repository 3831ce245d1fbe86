/*
 * Runs an auction market on the lots table, where each row holds seller, leader, end time and the
 * listing as JSON. Seller 0 is the market itself and leader 0 means no bid yet. Bids and buyouts
 * are charged at once to the payer's profile summary, while refunds, sale proceeds and weapons won
 * at closing go out as mail. A lot leaves the table when it is sold, cancelled or undone, and a
 * market lot also when it expires without a bid. Replies carry a fresh list of lots, so changes
 * are written before the reply is built.
 */
#include "tools/local_service/auction.h"

#include "engine/text.h"
#include "progression/social/auction_rules.h"
#include "tools/local_service/clock.h"
#include "tools/local_service/gifts.h"
#include "tools/local_service/profiles.h"

#include <algorithm>
#include <utility>

namespace local_service {
namespace {

// A longer weaponJson is stored as empty text; the lot is still listed.
constexpr std::size_t kMaxWeaponLength = 4096;
// The mail text in PaySeller states the matching 5% and has to change together with this.
constexpr int kSellerSharePercent = 95;
constexpr std::int64_t kMinute = 60'000;
constexpr const char* kMailSender = "Hệ Thống Đấu Giá";
constexpr const char* kLotIsGone = "Hàng đã bán, hoặc bị người bán hủy.";

// Until someone bids, currentBidTem is the starting price, so the first bid may equal it. Later
// bids must reach the next step above the current one.
int MinimumBid(const Listing& listing) {
    if (listing.bidCount == 0) return listing.currentBidTem;
    return ClampAmount(lumivex::LowestHigherBid(listing.currentBidTem));
}

/// As everybody but its seller may see it.
Listing ForOthers(Listing listing) {
    listing.weaponJson.clear();
    return listing;
}

std::string Title(const Listing& listing) {
    return eng::format("{0} (+{1})", listing.displayName, listing.refitLevel);
}

// The listing travels in the mail as given, so the caller decides whether weaponJson goes along.
Mail WeaponMail(const char* title, std::string body, const Listing& weapon) {
    return {.sender = kMailSender,
            .title = title,
            .body = std::move(body),
            .giftWeaponRes = weapon.resource,
            .giftWeaponName = weapon.displayName,
            .giftWeaponGrade = weapon.grade,
            .giftWeaponRefit = weapon.refitLevel,
            .wonWeapon = weapon};
}

} // namespace

void Auction::StockEmptyMarket(const std::vector<Listing>& lots) {
    // Expired market lots that have a leader are kept for CloseDueLots to settle.
    _database.Run("DELETE FROM lots WHERE seller = 0 AND leader = 0 AND ends_at <= ?", {_clock.Now()});
    // One running lot is enough to skip stocking, even if a player put it up.
    if (!_database.Run("SELECT id FROM lots WHERE ends_at > ?", {_clock.Now()}).empty()) return;
    for (const Listing& listing : lots) Insert(0, listing);
}

void Auction::CloseDueLots() {
    // Lots without a leader are passed over: market ones are deleted by StockEmptyMarket, and a
    // player's own stays until its seller cancels it.
    for (const Lot& lot : Select("SELECT * FROM lots WHERE leader != 0 AND ends_at <= ?", {_clock.Now()})) {
        const Listing& listing = lot.listing;
        // A lot left in the table would be settled again on the next call. The lot here is a copy,
        // so its fields remain usable, and the winner already paid when bidding.
        Remove(lot);
        _gifts.SendMail(lot.leader, WeaponMail("Đấu giá thành công",
                                               eng::format("Bạn đã thắng đấu giá [{0}] với {1:N0} Tem.",
                                                           Title(listing), listing.currentBidTem),
                                               ForOthers(listing)));
        PaySeller(lot, listing.currentBidTem);
    }
}

std::vector<Listing> Auction::ListingsFor(const Account& viewer) const {
    const std::int64_t now = _clock.Now();
    std::vector<Listing> listings;
    // Other viewers get lots that are still running and not named in last_replies. Sellers also
    // see their own expired or held-back lots, which lets them cancel these.
    for (const Lot& lot :
         Select("SELECT * FROM lots WHERE (ends_at > ? AND id NOT IN (SELECT lot FROM last_replies)) OR "
                "seller = ? ORDER BY id DESC",
                {now, viewer.id})) {
        Listing& listing = listings.emplace_back(ForOthers(lot.listing));
        listing.isOwnListing = lot.seller == viewer.id;
        listing.localIsHighestBidder = lot.leader == viewer.id;
        // Rounds up, so a running lot never shows 0: 61,000 ms left gives 120,999 / 60,000 = 2
        // minutes, and 1 ms gives 1. An expired lot yields zero or less before clamping.
        listing.minutesLeft = ClampAmount((lot.endsAt - now + kMinute - 1) / kMinute);
    }
    return listings;
}

Outgoing Auction::Create(const Account& seller, const Incoming& request) {
    const int hours = request.Int("durationHours", 6, 48);
    const std::string weapon = request.Get<std::string>("weaponJson");
    // Seller names come from the account and its profile, not from the request. The minutesLeft
    // stored here sets the end time in Insert and later tells UndoCreate which fee was paid.
    const Listing listing{.sid = request.Get<int>("sid"),
                          .resource = request.Text("resource", kMaxResourceLength),
                          .displayName = request.Text("displayName"),
                          .subtype = request.Get<int>("subtype"),
                          .occupationMask = request.Get<int>("occupationMask"),
                          .grade = request.Int("grade", 1, 5),
                          .refitLevel = request.Int("refitLevel", 0, kMaxRefitLevel),
                          .fusionAttrType = request.Get("fusionAttrType", -1),
                          .fusionAttrValue = request.Get<float>("fusionAttrValue"),
                          .sellerName = CharacterName(seller),
                          .sellerUsername = seller.name,
                          .currentBidTem = request.Get<int>("startTem"),
                          .buyoutTem = request.Get<int>("buyoutTem"),
                          .minutesLeft = hours * 60,
                          .weaponJson = weapon.size() <= kMaxWeaponLength ? weapon : ""};
    if (listing.resource.empty()) throw Refusal("Hãy chọn Vũ Khí trong Kho để đăng ký đấu giá!");
    if (std::min(listing.currentBidTem, listing.buyoutTem) < lumivex::kMinAuctionPrice)
        throw Refusal("Giá khởi điểm và Giá niêm yết tối thiểu 50 Tem!");
    // Equal prices are allowed. With both at 100 Tem, a bid of 99 is too low and 100 is answered
    // with useBuyout, so such a lot sells at its fixed price.
    if (listing.buyoutTem < listing.currentBidTem)
        throw Refusal("Giá niêm yết không thể thấp hơn Giá khởi điểm.");
    const int fee = lumivex::AuctionListingFee(hours);
    // Paying comes after the other checks, so a refused listing costs no gold.
    const std::optional<int> gold = Pay(seller, &ProfileSummary::gold, fee);
    if (!gold)
        throw Refusal(eng::format(
            "Xin lỗi, Vàng không đủ ({0:N0} G) trả phí thủ tục, không thể đăng ký đấu giá.", fee));

    Insert(seller.id, listing);
    return Success(seller,
                   eng::format("Đã đưa {0} lên Kệ Đấu Giá (-{1:N0} G phí thủ tục)!", Title(listing), fee))
        .Add("newGold", *gold);
}

Outgoing Auction::Bid(const Account& bidder, const Incoming& request) {
    Lot lot = OpenLot(request);
    Listing& listing = lot.listing;
    const int bid = request.Get<int>("bidTem");
    if (lot.seller == bidder.id) throw Refusal("Không thể đấu giá vật phẩm do bản thân bán.");
    if (lot.leader == bidder.id) throw Refusal("Bạn đã là người ra giá cao nhất cho món hàng này.");
    // Nothing is charged here; the reply points the caller to Buyout. Testing this before the
    // minimum keeps a bid at the buyout price from being refused when the next bid step lies above
    // that price.
    if (bid >= listing.buyoutTem) return Outgoing().Add("ok", false).Add("useBuyout", true);
    if (const int minimum = MinimumBid(listing); bid < minimum)
        throw Refusal(
            eng::format("Giá phải cao hơn 105% giá đang đấu hiện tại (Tối thiểu {0:N0} Tem)!", minimum));
    const std::optional<int> tem = Pay(bidder, &ProfileSummary::tem, bid);
    if (!tem) throw Refusal(eng::format("Xin lỗi, Tem không đủ (cần {0:N0} Tem), không thể đấu giá.", bid));

    // Must run before currentBidTem is overwritten, because the refund is read from it. If 300
    // replaces a bid of 200, the old leader gets 200 back.
    RefundLeader(lot);
    listing.currentBidTem = bid;
    listing.highestBidder = CharacterName(bidder);
    ++listing.bidCount;
    // The end time is left alone, so a late bid does not extend the auction.
    _database.Run("UPDATE lots SET leader = ?, listing = ? WHERE id = ?",
                  {bidder.id, eng::toJson(listing), listing.lotId});
    return Success(bidder, eng::format("Ra giá thành công {0:N0} Tem cho {1}!", bid, Title(listing)))
        .Add("newTem", *tem);
}

Outgoing Auction::Buyout(const Account& buyer, const Incoming& request) {
    const Lot lot = OpenLot(request);
    const Listing& listing = lot.listing;
    if (lot.seller == buyer.id) throw Refusal("Không thể mua lại vật phẩm do bản thân đăng bán!");
    const bool leads = lot.leader == buyer.id;
    // A leader has already paid the current bid and owes just the rest: with a buyout of 1,000 and
    // a leading bid of 600, 400 is charged. Bid keeps leading bids below the buyout price, so the
    // difference stays positive.
    const std::optional<int> tem =
        Pay(buyer, &ProfileSummary::tem, listing.buyoutTem - (leads ? listing.currentBidTem : 0));
    if (!tem)
        throw Refusal(
            eng::format("Xin lỗi, Tem không đủ (cần {0:N0} Tem) để mua niêm yết!", listing.buyoutTem));

    Remove(lot);
    // Refunding a buyer who leads would return Tem that the reduced charge has already counted.
    if (!leads) RefundLeader(lot);
    PaySeller(lot, listing.buyoutTem);
    return Success(buyer, eng::format("Mua thành công {0} với {1:N0} Tem! Đã chuyển vào Kho Vũ Khí.",
                                      Title(listing), listing.buyoutTem))
        .Add("newTem", *tem)
        .Add("wonWeapon", ForOthers(listing));
}

Outgoing Auction::Cancel(const Account& seller, const Incoming& request) {
    // Uses RequestedLot rather than OpenLot, so a seller can also take back a lot that has expired
    // or is still held back.
    const Lot lot = RequestedLot(request);
    if (lot.seller != seller.id) throw Refusal("Không tìm thấy vật phẩm đăng bán của bạn!");
    // The leader's Tem has already been taken, so the lot must end in a sale.
    if (lot.leader != 0) throw Refusal("Đã có người ra giá, không thể hủy đăng bán.");
    Remove(lot);
    // The listing goes back whole, with its weaponJson, because the seller needs the weapon
    // itself.
    return Success(seller, eng::format("Đã hủy đấu giá [{0}] và trả lại Kho Vũ Khí!", Title(lot.listing)))
        .Add("returnedWeapon", lot.listing);
}

// Returns 0 when the seller has no lots.
int Auction::NewestLotOf(const Account& seller) const {
    const auto newest =
        _database.Run("SELECT id FROM lots WHERE seller = ? ORDER BY id DESC LIMIT 1", {seller.id});
    return newest.empty() ? 0 : newest[0].Int(0);
}

// Does nothing if the lot is gone or belongs to someone else, so a repeated call cannot return the
// fee twice.
void Auction::UndoCreate(const Account& seller, int lotId) {
    for (const Lot& lot : Select("SELECT * FROM lots WHERE id = ? AND seller = ?", {lotId, seller.id})) {
        Remove(lot);
        ProfileSummary profile = _profiles.SummaryOf(seller.id);
        // The stored minutesLeft is still the full duration, since ListingsFor changes copies:
        // 1,440 / 60 gives the fee for 24 hours. The sum is made in 64 bits so that it cannot
        // overflow before clamping.
        profile.gold = ClampAmount(std::int64_t{profile.gold} +
                                   lumivex::AuctionListingFee(lot.listing.minutesLeft / 60));
        _profiles.StoreSummary(seller.id, profile);
    }
}

void Auction::UndoCancel(const Account& seller, const Listing& listing) {
    Listing back = listing;
    // With no time left the lot is back but already expired: nobody can bid on it or buy it, while
    // its seller still sees it and can cancel again.
    back.minutesLeft = 0;
    Insert(seller.id, back);
}

void Auction::MailWonWeapon(const Account& buyer, const Listing& listing) {
    _gifts.SendMail(
        buyer.id,
        WeaponMail("Vũ khí đã mua", eng::format("Vũ khí [{0}] mà bạn đã mua.", Title(listing)), listing));
}

// Reads columns by position, so queries must select the whole row, and the table must keep the
// order id, seller, leader, ends_at, listing. A listing that does not parse makes the whole call
// throw.
std::vector<Auction::Lot> Auction::Select(const char* sql,
                                          std::initializer_list<Database::Value> parameters) const {
    std::vector<Lot> lots;
    for (const Database::Row& row : _database.Run(sql, parameters)) {
        lots.push_back({.seller = row.Int(1),
                        .leader = row.Int(2),
                        .endsAt = row.Int64(3),
                        .listing = eng::fromJson<Listing>(row.Text(4)).value()});
        // The JSON is written before the row has an id, so the id column is the one to trust.
        lots.back().listing.lotId = row.Int(0);
    }
    return lots;
}

Auction::Lot Auction::RequestedLot(const Incoming& request) const {
    const std::vector<Lot> lots = Select("SELECT * FROM lots WHERE id = ?", {request.Get<int>("lotId")});
    if (lots.empty()) throw Refusal(kLotIsGone);
    return lots.front();
}

Auction::Lot Auction::OpenLot(const Incoming& request) const {
    Lot lot = RequestedLot(request);
    // A lot is on offer once its seller's save no longer holds the weapon.
    const bool unsaved =
        !_database.Run("SELECT lot FROM last_replies WHERE lot = ?", {lot.listing.lotId}).empty();
    // A lot ending exactly now counts as closed, in line with the comparisons in ListingsFor and
    // CloseDueLots.
    if (lot.endsAt <= _clock.Now() || unsaved) throw Refusal(kLotIsGone);
    return lot;
}

// The leader is not set here, so the column must default to 0 for the lot to count as having no
// bids.
void Auction::Insert(int seller, const Listing& listing) {
    _database.Run("INSERT INTO lots (seller, ends_at, listing) VALUES (?, ?, ?)",
                  {seller, _clock.Now() + listing.minutesLeft * kMinute, eng::toJson(listing)});
}

void Auction::Remove(const Lot& lot) { _database.Run("DELETE FROM lots WHERE id = ?", {lot.listing.lotId}); }

// Falls back to the account name when nothing is left of the character name after cleaning.
std::string Auction::CharacterName(const Account& account) const {
    const std::string name = CleanText(_profiles.SummaryOf(account.id).charName);
    return name.empty() ? account.name : name;
}

// Returns the balance after payment, or nullopt with the profile untouched when funds are short.
// Paying the exact balance is allowed and leaves 0. The amount must not be negative, as that would
// add money.
std::optional<int> Auction::Pay(const Account& payer, int ProfileSummary::*currency, int amount) {
    ProfileSummary profile = _profiles.SummaryOf(payer.id);
    if (profile.*currency < amount) return std::nullopt;
    profile.*currency -= amount;
    _profiles.StoreSummary(payer.id, profile);
    return profile.*currency;
}

void Auction::RefundLeader(const Lot& lot) {
    if (lot.leader == 0) return;
    _gifts.SendMail(lot.leader,
                    {.sender = kMailSender,
                     .title = "Hoàn Tem đấu giá",
                     .body = eng::format("Đã có người trả giá cao hơn cho [{0}].", Title(lot.listing)),
                     .giftTem = lot.listing.currentBidTem});
}

// Market lots have nobody to pay. Division drops the fraction: a price of 105 gives 9,975 / 100 =
// 99 Tem. Multiplying in 64 bits keeps large prices from overflowing.
void Auction::PaySeller(const Lot& lot, int price) {
    if (lot.seller == 0) return;
    _gifts.SendMail(lot.seller, {.sender = kMailSender,
                                 .title = "Đã bán vũ khí",
                                 .body = eng::format("[{0}] đã được bán với giá {1:N0} Tem (trừ 5% thuế).",
                                                     Title(lot.listing), price),
                                 .giftTem = ClampAmount(std::int64_t{price} * kSellerSharePercent / 100)});
}

// Reads the listings at the time of the call, so callers must finish their lot changes first.
Outgoing Auction::Success(const Account& caller, const std::string& message) const {
    return Outgoing::Ok().Add("message", message).Add("listings", ListingsFor(caller));
}

} // namespace local_service
