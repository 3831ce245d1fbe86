#pragma once

#include "tools/local_service/records.h"

#include <string_view>

namespace local_service {

class Clock;
class Database;
class Lobby;
struct Seed;

/// Mails and gift codes. Each pays once; the client adds the reward to its profile and saves.
class Gifts {
public:
    Gifts(Database& database, const Clock& clock, const Seed& seed, Lobby& lobby)
        : _database(database), _clock(clock), _seed(seed), _lobby(lobby) {}

    void Welcome(int accountId);
    /// Also tells a player who is online.
    void SendMail(int accountId, const Mail& mail);
    /// Newest first.
    std::vector<Mail> MailsOf(int accountId) const;

    /// Both throw a `Refusal` when there is nothing to get.
    Reward ClaimMail(int accountId, int mailId);
    Reward RedeemCode(int accountId, std::string_view code);

    // For those whose reward never arrived.
    void UndoClaim(int accountId, int mailId);
    void UndoRedemption(int accountId, std::string_view code);

private:
    void Store(int accountId, Mail mail);

    Database& _database;
    const Clock& _clock;
    const Seed& _seed;
    Lobby& _lobby;
};

} // namespace local_service
