#pragma once

#include "engine/task.h"
#include "net/battle_room.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

class CloudContext;
class CloudSocket;
class LobbySocket;
class RoundTripMeter;

/// The client's copy of the joined room. Room messages keep it up to date; a screen may anticipate one.
struct RoomCopy {
    std::string ActiveOnlineRoomId; ///< of the room being joined or joined; empty when none
    std::optional<CloudRoomDto> ActiveRoomMeta;
    std::vector<CloudRoomMemberDto> ActiveRoomMembers;
    /// Both keep their values after a disconnect.
    int LocalRoomSlotId = 1;
    RoomTeam LocalRoomTeam = RoomTeam::Blue;
    /// Set by a staging hook: the room counts as connected without a socket, until the next disconnect.
    bool SimulatedOpen = false;
};

/// What the player has chosen in a waiting room and the service has not answered yet. It holds against older
/// messages of the room. While the room is lost or being created, it waits for the connection.
struct RoomChoices {
    std::optional<bool> ready;
    std::optional<RoomTeam> team;
    RoomConfigUpdate config;
};

/// The one room that the player is in: its socket, the client's copy of it, and every message that the client
/// sends there. The tasks of the senders end when the message was written, or at once when nothing is sent.
class LiveRoom final : public BattleRoom {
public:
    LiveRoom(CloudContext& context, std::shared_ptr<RoundTripMeter> meter, LobbySocket& lobby)
        : _context(context), _meter(std::move(meter)), _lobby(lobby) {}

    RoomCopy Copy;
    /// Gets each text message of the current socket, on the main thread.
    std::function<void(std::string_view)> Reader;

    /// The message's own record; null when it carried none.
    eng::Event<const CloudRoomDto*> OnRoomMatchStarted{"OnRoomMatchStarted"};
    /// The room is gone: the service has closed it or refuses the return to it. Its id, and whether the
    /// player was the host and may open it again.
    eng::Event<const std::string&, bool> OnRoomClosed{"OnRoomClosed"};
    /// Slot, account name and character name.
    eng::Event<int, const std::string&, const std::string&> OnRoomMemberLeft{"OnRoomMemberLeft"};
    eng::Event<const RoomChatLine&>& OnRoomChatReceived = On<RoomChatLine>();

    // The socket

    /// Drops any earlier room, opens the socket and waits briefly for the first snapshot, running queued
    /// messages meanwhile. False when signed out, refused, timed out, or replaced by another connect or a
    /// disconnect. `password` is for locked rooms; their creator and invited players need none.
    eng::Task<bool> ConnectRoomWebSocketAsync(std::string roomId, std::string category, GameMode engineMode,
                                              int mapIndex, std::string mapTitle, std::string password = "");
    /// Forgets the room at once; the leave message and the close handshake follow in the background.
    void DisconnectRoomWebSocket(bool sendExplicitLeave);
    bool IsRoomConnectInFlight() const { return _connecting != nullptr; }
    /// Whether the last connect ended at the room's password.
    bool WasPasswordWrong() const { return _refusalStatus == 403; }
    /// The connection broke, and nobody has left the room or joined another since.
    bool IsLost() const { return _visit && !_connecting && !IsRoomWsConnected(); }
    /// Others were with him in the room that is lost, or that he is returning to.
    bool HasLostMates() const;
    /// Joins the lost room again. It stays lost while the service can't be reached, and is forgotten when the
    /// service refuses.
    eng::Task<> RejoinAsync();
    const std::string& ActiveOnlineRoomId() const { return Copy.ActiveOnlineRoomId; }
    eng::Task<> SendRoomJsonAsync(std::string_view json);
    void SendBinaryWsPing();

    // The waiting room. What the player chooses shows in the copy at once.

    /// While a room is being created, what he chooses is for that one.
    void ExpectRoom(bool isExpected);
    eng::Task<> SendRoomSetReadyAsync(bool ready);
    eng::Task<> SendRoomSwapTeamAsync();
    /// Swaps the team unless it is this one already.
    void ChooseTeam(RoomTeam team);
    eng::Task<> SendRoomChatAsync(std::string_view text);
    eng::Task<> SendRoomConfigUpdateAsync(const RoomConfigUpdate& config);
    eng::Task<> SendRoomUpdateBotCountAsync(int botCount);
    /// As it is: what is missing stays as the room has it.
    eng::Task<> SendRoomSettingsAsync(const RoomConfigUpdate& settings);
    /// A negative index and `GameMode::Any` leave the choice to the room.
    eng::Task<> SendRoomStartMatchAsync(int resolvedMapIndex, std::string_view resolvedMapTitle,
                                        GameMode resolvedEngineMode);
    eng::Task<> SendRoomEnableBotFallbackAsync(int resolvedMapIndex, std::string_view resolvedMapTitle,
                                               GameMode resolvedEngineMode);
    eng::Task<> SendRoomMatchEndedAsync(std::optional<int> matchNo = {});
    eng::Task<> SendRoomSyncAppearanceAsync();

    // For the reader of the room's messages

    /// Replaces the record of the copy.
    void TakeRecord(CloudRoomDto record);
    /// The match begins now, though the record may still say that the room waits.
    void ShowStart();
    /// After a message has replaced the copy.
    void ShowChoices();
    /// After the first message of a connection.
    void SendWaitingChoices();
    void TakePong(int seq);

    // BattleRoom

    bool IsRoomWsConnected() const override;
    const CloudRoomDto* LostRecord() const override;
    bool IsLocalPlayerAuthoritativeRoomHost() const override;
    const CloudRoomDto* ActiveRoomMeta() const override {
        return Copy.ActiveRoomMeta ? &*Copy.ActiveRoomMeta : nullptr;
    }
    const std::vector<CloudRoomMemberDto>& ActiveRoomMembers() const override {
        return Copy.ActiveRoomMembers;
    }
    int LocalRoomSlotId() const override { return Copy.LocalRoomSlotId; }
    RoomTeam LocalRoomTeam() const override { return Copy.LocalRoomTeam; }
    const std::string& Username() const override;
    int LastPingMs() const override;

    bool SendBinaryBattleState(const PlayerStateFrame& state) override;
    void SendBinaryNpcSnapshot(std::span<const std::uint8_t> packet) override;
    void SendRoomSyncAppearance() override { SendRoomSyncAppearanceAsync(); }
    void RepeatStart() override;

private:
    /// The stay in one room, from the first connect until the player leaves, through any number of breaks.
    struct Visit {
        std::string roomId, category;
        GameMode engineMode{};
        int mapIndex = 0;
        std::string mapTitle, password;
        std::string start; ///< the message with which the player has last started a match
        double startSentAt = 0;
        /// As it was when the connection broke, until the room has sent it again.
        std::optional<CloudRoomDto> lostRecord;
        bool wasHost = false, isLossAnnounced = false;
    };

    eng::Task<bool> OpenSocket(std::shared_ptr<Visit> visit);
    void NoteLoss(Visit& visit);
    void ForgetCopy();
    void StartReceiving(const std::shared_ptr<CloudSocket>& socket);
    void SendPresence(std::string_view roomId, std::string_view screen);
    template <class Message> eng::Task<> SendAsync(const Message& message);
    template <class Message> eng::Task<> SendChoice(const Message& message);
    eng::Task<> SendStart(const std::string& json);
    CloudRoomMemberDto* OwnSeat();
    bool TakesChoices() const { return IsRoomWsConnected() || _visit || _isExpected; }
    void SendRoomText(std::string json) override { SendRoomJsonAsync(json); }

    CloudContext& _context;
    std::shared_ptr<RoundTripMeter> _meter;
    LobbySocket& _lobby;
    std::shared_ptr<CloudSocket> _roomWs;
    const CloudSocket* _connecting = nullptr;
    std::shared_ptr<Visit> _visit; ///< null outside a room
    int _refusalStatus = 0;        ///< of the last connect
    bool _isExpected = false;
    int _countedMatches = 0;
    RoomChoices _choices;
    int _lastChoicePing = 0;
};

} // namespace lumivex
