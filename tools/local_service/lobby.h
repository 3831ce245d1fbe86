#pragma once

#include "tools/local_service/accounts.h"
#include "tools/local_service/messages.h"
#include "tools/local_service/records.h"
#include "tools/local_service/transport.h"

#include <map>

namespace local_service {

class Clock;
class Profiles;
class RoomDirectory;

/// The lobby sockets: presence, chat, invitations and the room list.
class Lobby {
public:
    Lobby(const Clock& clock, const Profiles& profiles, RoomDirectory& rooms)
        : _clock(clock), _profiles(profiles), _rooms(rooms) {}

    /// Replaces the account's earlier lobby socket.
    void Join(const Account& account, const Request& request, std::shared_ptr<Peer> peer);
    /// Closes the account's socket.
    void Leave(int accountId);
    void HandleText(int accountId, const Incoming& message);
    /// Sends the room list to everybody when it has changed, at most once a second.
    void Tick();

    /// Null unless the account is online.
    Peer* PeerOf(int accountId) const;
    int OnlineCount() const { return static_cast<int>(_players.size()); }
    /// Oldest first.
    const std::vector<ChatLine>& Chats() const { return _chats; }

private:
    struct Player {
        Account account;
        std::shared_ptr<Peer> peer;
        std::string charName;
        int occ = 0, rankTier = 1, vipLevel = 0;
    };

    static void LimitPresence(Player& player);
    void AnnouncePresence(int exceptAccountId) const;
    std::string RoomsSnapshot() const;
    std::vector<OnlinePlayer> OnlinePlayers() const;
    void Chat(const Player& sender, const Incoming& message);
    void Invite(const Player& sender, const Incoming& message);
    const Player* FindPlayer(std::string_view name) const;

    const Clock& _clock;
    const Profiles& _profiles;
    RoomDirectory& _rooms;
    std::map<int, Player> _players;
    std::vector<ChatLine> _chats;
    int _lastChatId = 0;
    std::int64_t _lastSnapshotAt = 0;
};

} // namespace local_service
