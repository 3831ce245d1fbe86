#pragma once

#include "engine/task.h"
#include "net/lobby_records.h"

#include <string>

namespace lumivex {

class CloudContext;
struct CloudEndpoint;

struct RoomCreateRequest {
    std::string roomName;
    std::string category; ///< "practice", "boss" or "party"
    GameMode engineMode = GameMode::TeamBattle;
    int zombieSubMode = 0;
    int mapIndex = 0;
    std::string mapTitle;
    int maxPlayers = 0;
    int botCount = 0;
    bool autoBalance = false;
    std::string password; ///< empty for an open room
};

struct MatchmakeRequest {
    std::string category; ///< "team", "boss", "zombie" or "park"
    GameMode engineMode = GameMode::TeamBattle;
    int zombieSubMode = 0;
    int mapIndex = 0;
    std::string mapTitle;
    std::string preferredParkId;
    bool autoPickPark = false;
    bool anyMode = false; ///< any engine mode of the category will do
};

/// Asks the service for a room; the caller then connects to it. Neither call fails: a refusal has `ok` false
/// and perhaps an `error` to show.
class RoomFinder {
public:
    explicit RoomFinder(CloudContext& context) : _context(context) {}

    eng::Task<CloudRoomCreateResponseDto> CreateOnlineRoomAsync(const RoomCreateRequest& request);
    eng::Task<CloudRoomCreateResponseDto> MatchmakeOnlineRoomAsync(const MatchmakeRequest& request);

private:
    std::string PlayerName() const;
    eng::Task<CloudRoomCreateResponseDto> Post(const CloudEndpoint& endpoint, std::string body);

    CloudContext& _context;
};

} // namespace lumivex
