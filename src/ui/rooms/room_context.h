#pragma once
#include "battle/state/match_setup.h"
#include "engine/task.h"
#include "net/room_records.h"
#include "progression/player_limits.h"
#include "ui/rooms/mode_tables.h"
#include "ui/rooms/room_state.h"
#include "ui/shell/busy_scope.h"

#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

class LiveRoom;
class LumivexBattleController;
class LumivexDataManager;
class MobileUIManager;
struct CloudRoomCreateResponseDto;
struct MatchmakeRequest;

// Fallbacks for missing names.
inline constexpr const char* kDefaultHostName = "Chủ phòng";
inline constexpr const char* kLeaderName = "Đội Trưởng";
inline constexpr const char* kDefaultPracticeRoomName = "Phòng Đấu Tập";
inline constexpr const char* kDefaultSquadName = "Phòng Viễn Chinh";
inline constexpr const char* kUnknownBossMapTitle = "Phó Bản Boss";

inline constexpr const char* kPartyRoomName = "Đội Chiến Trường";

/// A party is smaller than the match that it plays, five against five.
inline constexpr int kPartySize = 8, kDefaultMatchSize = 10;
/// The size of an expedition squad, and that of a raid that is found by matchmaking.
inline constexpr int kSquadSize = 4, kMaxRaidPlayers = 5;

/// What the room screens share: the managers, the room state, and the steps into and out of a room.
class RoomContext {
public:
    explicit RoomContext(MobileUIManager& ui);

    MobileUIManager& Ui;
    RoomState& Rooms;

    /// Whether the battle controller and the content store exist. Every entry point checks this; the other
    /// functions assume it.
    static bool IsReady();
    static LumivexBattleController& Battle();
    static MatchSetup& Setup();
    static LumivexDataManager* Content();
    /// Null without a cloud client.
    static LiveRoom* Room();
    /// Null unless the room socket is open.
    static LiveRoom* ConnectedRoom();
    /// The room's last record, also while its connection is lost.
    static const CloudRoomDto* RoomRecord();
    /// Whether that room plays a match that the player has not finished.
    static bool IsMatchDue(const CloudRoomDto* record);
    /// Whether the connected room's match has yet to be started.
    static bool DoesRoomWait();

    // The player and the others

    /// The name of the selected class's character, or `fallback` for a blank one.
    static std::string LocalName(std::string_view fallback = kDefaultPlayerName);
    static int LocalLevel(int fallback);
    /// The members of the connected room without the player, in the room's order.
    static std::vector<CloudRoomMemberDto> OtherMembers();
    /// The slot of the connected room's host, or 0 without a room and until its first message.
    static int HostSlot();
    /// Also true without a connected room.
    static bool IsLocalPlayerHost();
    /// Stores the flag, tells the room and rebuilds.
    void SetLocalRoomReady(bool ready) const;
    /// Sends the draft and empties it. The room returns the line; without one it goes straight into `log`.
    static void SendChat(std::string& draft, std::vector<std::string>& log, std::string_view fallbackName);

    // The next match

    /// From the queue's opening to the battle's start the selection is fixed: a rebuilt view leaves it alone.
    bool IsSelectionLocked() const { return Rooms.Queue.IsOpen || Rooms.Queue.IsLoadingIntoBattle; }
    /// Leaves the room size and the number of bots to the battle.
    static void UseDefaultRoomSize();
    /// Selects the map with its own mode, and in an outbreak its own kind.
    static void SelectOfficialMatchOfMap(int mapIndex);
    /// Selects the first of these maps unless one of them is selected.
    static void KeepSelectedMapWithin(const std::vector<int>& mapIndices);
    static MatchmakeRequest MatchmakeRequestOfSelection();
    /// Selects the room's match; a random map leaves the selected one.
    static void SyncBattleControllerFromMatchedRoomMeta(const CloudRoomDto* meta);
    static void SyncBattleControllerFromMatchedRoomCreateResult(const CloudRoomCreateResponseDto& reply);

    // Joining and leaving

    /// Opens the room socket in place of any other. False without a signed-in client.
    eng::Task<bool> Connect(std::string roomId, std::string category, GameMode engineMode, int mapIndex,
                            std::string mapTitle, std::string password = "") const;
    /// The same with the selected mode and map.
    eng::Task<bool> ConnectWithSelection(std::string roomId, std::string category) const;
    /// Closes the connection, also one that is still being opened, and ignores any pending replies. The
    /// player stays in his waiting room; `LeaveAllLobbyWaitingRoomsAndDisconnect` leaves that too.
    void Disconnect() const;
    /// Gives up a connection whose socket is not open yet, or is being opened again.
    void AbortPendingConnect() const;
    /// Tells that a room could not be joined, and asks for the list of rooms anew.
    static void ReportRefusedRoom();
    /// Tells a player whose line to his friends in the room has broken to wait for it, and returns whether it
    /// has. He would play the match that he starts now without them.
    static bool RefusesStartWithoutMates();
    /// Whether a request that began at `RoomState::Visit` may still join a room.
    bool IsCurrent(int visit) const;

    /// Switches the arena tab's view and rebuilds.
    void Show(ArenaView view) const;
};

/// Lasts as long as the request for a new room. Meanwhile room events ask for no rebuild, so one follows.
/// What the player has chosen before and during it holds in the new room.
class RoomCreation {
public:
    explicit RoomCreation(RoomState& rooms);
    RoomCreation(const RoomCreation&) = delete;
    RoomCreation& operator=(const RoomCreation&) = delete;
    ~RoomCreation();

private:
    RoomState& _rooms;
    BusyScope _busy;
};

/// The character's name, or else the account's.
const std::string& RoomMemberName(const CloudRoomMemberDto& member);
/// Whether all are ready. If not, a toast names the first who isn't.
bool ConfirmMatesReady(const std::vector<CloudRoomMemberDto>& mates);

} // namespace lumivex
