#pragma once

#include "net/lobby_protocol.h"
#include "tools/local_service/room.h"

#include <list>

namespace local_service {

/// All rooms and parks: making, finding, listing and ending them.
class RoomDirectory {
public:
    explicit RoomDirectory(const Clock& clock);

    /// Both return their reply or throw a `Refusal`.
    Outgoing Create(const Account& caller, const Incoming& request);
    Outgoing Matchmake(const Account& caller, const Incoming& request);

    /// Replaces the account's earlier room socket. Throws a `Refusal` without changing anything.
    void Join(std::string_view roomId, const Account& account, const Request& request,
              std::shared_ptr<Peer> peer);
    /// Null unless the account is in a room.
    Room* RoomOf(int accountId);
    void DelayMessages(int milliseconds);
    void Tick();

    LobbyRoomsSnapshot Listing() const;
    /// Whether the listing changed since the last call.
    bool TakeListingChange() { return std::exchange(_listingChanged, false); }

private:
    Room* ById(std::string_view roomId);
    Room* FindPark(const std::string& preferredId, int accountId);
    Room* FindMatch(const CloudRoomDto& wanted, bool anyMode, int accountId);
    Room& Open(Room::Setup setup);

    const Clock& _clock;
    /// Ends the ids of its rooms. The numbers begin at 1 again, and whoever returns to a room that an earlier
    /// run had must not land in a stranger's.
    const std::int64_t _startedAt;
    std::list<Room> _rooms;
    int _nextRoomNo = 1;
    int _delayMilliseconds = 0;
    bool _listingChanged = false;
};

} // namespace local_service
