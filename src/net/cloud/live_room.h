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
    /// The connection broke, and nobody has left the room or joined another since.
    bool IsLost() const { return _joined && !_connecting && !IsRoomWsConnected(); }
    /// Joins the lost room again, on the way of a late joiner. It stays lost while the service can't be
    /// reached, and is forgotten when the service refuses.
    eng::Task<> RejoinAsync();
    /// In the background no frame runs. The others of a match can't wait for that, least of all for their
    /// host, so after a few seconds the connection is dropped, and the room is lost until the return.
    void PauseChanged(bool paused);
    const std::string& ActiveOnlineRoomId() const { return Copy.ActiveOnlineRoomId; }
    eng::Task<> SendRoomJsonAsync(std::string_view json);
    void SendBinaryWsPing();

    // The waiting room

    eng::Task<> SendRoomSetReadyAsync(bool ready);
    eng::Task<> SendRoomSwapTeamAsync();
    eng::Task<> SendRoomChatAsync(std::string_view text);
    eng::Task<> SendRoomConfigUpdateAsync(const RoomConfigUpdate& config);
    /// Name the record first: the compiler miscompiles a record in braces inside `co_await`.
    void SendRoomConfigUpdateAsync(RoomConfigUpdate&&) = delete;
    eng::Task<> SendRoomUpdateBotCountAsync(int botCount);
    /// A negative index and `GameMode::Any` leave the choice to the room.
    eng::Task<> SendRoomStartMatchAsync(int resolvedMapIndex, std::string_view resolvedMapTitle,
                                        GameMode resolvedEngineMode);
    eng::Task<> SendRoomEnableBotFallbackAsync(int resolvedMapIndex, std::string_view resolvedMapTitle,
                                               GameMode resolvedEngineMode);
    eng::Task<> SendRoomMatchEndedAsync();
    eng::Task<> SendRoomSyncAppearanceAsync();

    // BattleRoom

    bool IsRoomWsConnected() const override;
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

    void SendBinaryBattleState(const PlayerStateFrame& state) override;
    void SendBinaryNpcSnapshot(std::span<const std::uint8_t> packet) override;
    void SendRoomSyncAppearance() override { SendRoomSyncAppearanceAsync(); }

private:
    /// The arguments of a connect that succeeded.
    struct Visit {
        std::string roomId, category;
        GameMode engineMode{};
        int mapIndex = 0;
        std::string mapTitle, password;
    };

    void StartReceiving(const std::shared_ptr<CloudSocket>& socket);
    void SendPresence(std::string_view roomId, std::string_view screen);
    template <class Message> eng::Task<> SendAsync(const Message& message);
    void SendRoomText(std::string json) override { SendRoomJsonAsync(json); }

    CloudContext& _context;
    std::shared_ptr<RoundTripMeter> _meter;
    LobbySocket& _lobby;
    std::shared_ptr<CloudSocket> _roomWs;
    const CloudSocket* _connecting = nullptr;
    std::optional<Visit> _joined;
    bool _refused = false; ///< by the service, in the last connect
    eng::CancelSource _backgroundStay;
};

} // namespace lumivex
