#pragma once

#include "tools/local_service/accounts.h"
#include "tools/local_service/database.h"
#include "tools/local_service/messages.h"
#include "tools/local_service/records.h"

namespace local_service {

class Clock;
class Gifts;
class Profiles;

/// What a caller pays is taken from his stored profile. What anybody receives comes as a mail, because his
/// next save would overwrite the wallet. The operations return their reply or throw a `Refusal`.
class Auction {
public:
    Auction(Database& database, const Clock& clock, Profiles& profiles, Gifts& gifts)
        : _database(database), _clock(clock), _profiles(profiles), _gifts(gifts) {}

    /// Lists these lots, without a seller, if nothing is on offer.
    void StockEmptyMarket(const std::vector<Listing>& lots);
    /// Sells every lot whose time is over to its highest bidder.
    void CloseDueLots();

    /// Newest first, as this account sees them.
    std::vector<Listing> ListingsFor(const Account& viewer) const;
    Outgoing Create(const Account& seller, const Incoming& request);
    Outgoing Bid(const Account& bidder, const Incoming& request);
    Outgoing Buyout(const Account& buyer, const Incoming& request);
    Outgoing Cancel(const Account& seller, const Incoming& request);

    /// 0 if the account has none.
    int NewestLotOf(const Account& seller) const;
    // For sellers and buyers whom the reply never reached.
    /// The weapon is still in the seller's profile.
    void UndoCreate(const Account& seller, int lotId);
    /// The lot comes back with its time over, for its seller only.
    void UndoCancel(const Account& seller, const Listing& listing);
    void MailWonWeapon(const Account& buyer, const Listing& listing);

private:
    /// An account id of 0 means nobody.
    struct Lot {
        int seller = 0, leader = 0;
        std::int64_t endsAt = 0;
        Listing listing;
    };

    std::vector<Lot> Select(const char* sql, std::initializer_list<Database::Value> parameters) const;
    Lot RequestedLot(const Incoming& request) const;
    /// The requested lot, if its time is not over.
    Lot OpenLot(const Incoming& request) const;
    void Insert(int seller, const Listing& listing);
    void Remove(const Lot& lot);
    std::string CharacterName(const Account& account) const;
    /// The new balance, or none when it is too low.
    std::optional<int> Pay(const Account& payer, int ProfileSummary::*currency, int amount);
    void RefundLeader(const Lot& lot);
    void PaySeller(const Lot& lot, int price);
    Outgoing Success(const Account& caller, const std::string& message) const;

    Database& _database;
    const Clock& _clock;
    Profiles& _profiles;
    Gifts& _gifts;
};

} // namespace local_service
