#pragma once

#include <functional>
#include <string>

namespace local_service {

struct Account;
class Auction;
class Database;
class Gifts;

/// Requests that give or take something, and whose reply may get lost. Each account's last reply is kept
/// until its next save, which holds the effect. A repeated request gets it again; a sign-in without a save
/// settles it so that nothing is lost or doubled.
class LastReplies {
public:
    LastReplies(Database& database, Auction& auction, Gifts& gifts)
        : _database(database), _auction(auction), _gifts(gifts) {}

    struct Call {
        std::string id; ///< the client's; without one every request counts as new
        std::string route;
        std::string body;
    };
    std::string AnswerOnce(const Account& caller, const Call& call,
                           const std::function<std::string()>& answer);
    void Forget(const Account& account);
    /// `answeredId` names the request whose effect the signing-in device holds, though it has not saved it.
    /// False if another one was kept, or none.
    bool Settle(const Account& account, const std::string& answeredId);

private:
    Database& _database;
    Auction& _auction;
    Gifts& _gifts;
};

} // namespace local_service
