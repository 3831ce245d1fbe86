#pragma once

#include "net/lobby_protocol.h"
#include "tools/local_service/accounts.h"
#include "tools/local_service/messages.h"
#include "tools/local_service/records.h"
#include "tools/local_service/transport.h"

#include <map>

namespace local_service {

class Clock;
class Profiles;
class RoomDirectory;

// The lobby speaks the game's protocol. A name that the service declares too means its own.
using namespace lumivex;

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
    const std::vector<CloudChatDto>& Chats() const { return _chats; }

private:
    struct Player {
        Account account;
        std::shared_ptr<Peer> peer;
        std::string charName;
        lumivex::Occupation occ = lumivex::Occupation::Guardian;
        int rankTier = 1, vipLevel = 0;
        Allowance chatLines{2, 64}, requests{5, 40};
    };

    static void LimitPresence(Player& player);
    void AnnouncePresence(int exceptAccountId) const;
    std::vector<CloudOnlinePlayerBriefDto> OnlinePlayers() const;
    void Handle(Player& sender, const LobbyRoomsRefresh& message) const;
    void Handle(Player& sender, const LobbyOnlineList& message) const;
    void Handle(Player& sender, const LobbyPresenceUpdate& message) const;
    void Handle(Player& sender, const LobbyChatSend& message);
    void Handle(Player& sender, const LobbyRoomInvite& invite) const;
    const Player* FindPlayer(std::string_view name) const;

    const Clock& _clock;
    const Profiles& _profiles;
    RoomDirectory& _rooms;
    std::map<int, Player> _players;
    std::vector<CloudChatDto> _chats;
    int _lastChatId = 0;
    std::int64_t _lastSnapshotAt = 0;
};

} // namespace local_service
