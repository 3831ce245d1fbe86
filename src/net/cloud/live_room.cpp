/*
 * Carries one stay in a room through connecting, breaks, rejoining and leaving. `_visit` holds
 * what a rejoin needs and outlives the socket, while `_roomWs` is new for each attempt; after a
 * wait, the coroutines compare the one they started with to the current one and give up if it was
 * replaced. Received messages are posted from the network thread to the main queue, which hands
 * text to `Reader` and raises events for binary frames. On a break, the room's record moves from
 * the copy into the visit until the service sends a new one.
 */
#include "net/cloud/live_room.h"

#include "engine/text.h"
#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_socket.h"
#include "net/cloud/json_message.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/local_loadout.h"
#include "net/cloud/round_trip_meter.h"
#include "net/lobby_protocol.h"
#include "net/net_settings.h"
#include "net/player_state_frame.h"
#include "net/room_host.h"

#include <utility>

namespace lumivex {
namespace {

constexpr int kConnectTimeoutMs = 4000;
// With the step below, the wait for the first snapshot is at most about 18 * 20 = 360 ms.
constexpr int kSnapshotWaitSteps = 18;
constexpr int kSnapshotWaitStepMs = 20;

// Builds the query part of an address: "?" before the first pair, "&" before later ones. Only
// values are percent-encoded, so keys must be plain.
class Query {
public:
    Query& Add(std::string_view key, std::string_view value) {
        _text.append(_text.empty() ? "?" : "&").append(key).append("=").append(eng::percentEncoded(value));
        return *this;
    }
    Query& Add(std::string_view key, int value) { return Add(key, std::to_string(value)); }
    const std::string& Text() const { return _text; }

private:
    std::string _text;
};

// Runs for each connect, so a rejoin gathers the loadout again. The result contains the token and
// must not be logged or shown.
Query MemberQuery(const CloudState& state) {
    const LocalLoadout loadout = GatherLocalLoadout(state.Username);
    Query query;
    query.Add("token", state.AuthToken).Add("charName", loadout.charName).Add("occ", NumberOf(loadout.occ));
    query.Add("gender", loadout.gender).Add("form", loadout.formIdx).Add("rank", loadout.rankTier);
    query.Add("cardSid", loadout.cardSid).Add("maxHp", loadout.maxHp);
    query.Add("w0", loadout.weapons[0]).Add("w1", loadout.weapons[1]).Add("w2", loadout.weapons[2]);
    query.Add("r0", loadout.refits[0]).Add("r1", loadout.refits[1]).Add("r2", loadout.refits[2]);
    query.Add("wing", loadout.wingId);
    return query;
}

// The size is tested first, because an empty frame has no kind byte to read.
bool IsPlayerStateFrame(eng::ByteView frame) {
    return frame.size() >= kMinPlayerStateFrameSize && frame[0] == kFrameKindPlayerState;
}

bool IsNpcSnapshot(eng::ByteView frame) {
    return frame.size() >= kMinNpcSnapshotSize && frame[0] == kFrameKindNpcSnapshot;
}

} // namespace

bool LiveRoom::IsRoomWsConnected() const { return Copy.SimulatedOpen || (_roomWs && _roomWs->IsOpen()); }

// Between the break and the first rejoin, the record still lies in the copy. From then on the
// visit holds it, also while a new connect is under way, when `IsLost` is false.
const CloudRoomDto* LiveRoom::LostRecord() const {
    if (!_visit) return nullptr;
    if (_visit->lostRecord) return &*_visit->lostRecord;
    return IsLost() ? ActiveRoomMeta() : nullptr;
}

bool LiveRoom::HasLostMates() const {
    // The count includes the player himself, so 2 means one mate.
    const CloudRoomDto* record = LostRecord();
    return record && record->curPlayers > 1;
}

const std::string& LiveRoom::Username() const { return _context.State.Username; }

int LiveRoom::LastPingMs() const { return _meter->LastPingMs(); }

// Without a connection, the local player decides as the host would.
bool LiveRoom::IsLocalPlayerAuthoritativeRoomHost() const {
    return !IsRoomWsConnected() || HostSlotOf(*this) == LocalRoomSlotId();
}

eng::Task<bool> LiveRoom::ConnectRoomWebSocketAsync(std::string roomId, std::string category,
                                                    GameMode engineMode, int mapIndex, std::string mapTitle,
                                                    std::string password) {
    if (!_context.State.IsOnlineAuthenticated || roomId.empty()) co_return false;
    // Must come before the disconnect, which clears the visit that is compared here. Choices
    // survive a new connect to the same room and those made for a room that is being created.
    if (_visit && _visit->roomId != roomId && !_isExpected) _choices = {};
    // Without an explicit leave, so the choices kept above aren't cleared.
    DisconnectRoomWebSocket(false);
    Copy.ActiveOnlineRoomId = roomId;
    const auto visit = _visit =
        std::make_shared<Visit>(Visit{roomId, category, engineMode, mapIndex, mapTitle, password});
    const bool joined = co_await OpenSocket(visit);
    // A newer connect may have set its own visit during the wait; that one must stay.
    if (!joined && _visit == visit) _visit = nullptr;
    co_return joined;
}

eng::Task<bool> LiveRoom::OpenSocket(std::shared_ptr<Visit> visit) {
    Query query = MemberQuery(_context.State);
    query.Add("category", visit->category)
        .Add("mode", static_cast<int>(visit->engineMode))
        .Add("map", visit->mapIndex)
        .Add("mapTitle", visit->mapTitle);
    if (!visit->password.empty()) query.Add("password", visit->password);
    const std::string address =
        CurrentNetSettings().WsBaseUrl + "/api/ws/room/" + eng::percentEncoded(visit->roomId) + query.Text();
    const char* const screen = IsBattleRunning() ? "Battle" : "Lobby";

    // After each wait a disconnect or another connect may have replaced the socket. The fields are theirs
    // then.
    const auto socket = _roomWs = std::make_shared<CloudSocket>(_meter);
    // Serves only as a flag that a connect is running. Until it is cleared, `IsLost` is false and
    // no second rejoin starts.
    _connecting = socket.get();
    const bool opened = co_await socket->Open(address, kConnectTimeoutMs);
    if (_roomWs != socket) co_return false;
    _refusalStatus = socket->RefusalStatus();
    if (!opened) {
        _roomWs = nullptr;
        _connecting = nullptr;
        co_return false;
    }

    SendPresence(visit->roomId, screen);
    // Must run before the wait below, which would otherwise never see a snapshot.
    StartReceiving(socket);
    socket->RunFastWsPingWarmupBurstAsync();
    // Running out of steps is no failure: an open socket counts as joined, and the snapshot may
    // follow later.
    for (int step = 0; step < kSnapshotWaitSteps && !Copy.ActiveRoomMeta && socket->IsOpen(); ++step) {
        co_await eng::delayMs(kSnapshotWaitStepMs);
        // Applies the waiting messages here, so the snapshot can arrive before this task ends. One
        // of them may disconnect the room, which is why the socket is compared again afterwards.
        if (_roomWs == socket) _context.MainQueue->Drain(CloudActionQueue::Failures::Ignore);
        if (_roomWs != socket) co_return false;
    }
    _connecting = nullptr;
    // A snapshot counts even if the socket has closed since. The visit then remains, and `IsLost`
    // reports the break.
    co_return Copy.ActiveRoomMeta || socket->IsOpen();
}

eng::Task<> LiveRoom::RejoinAsync() {
    if (!IsLost()) co_return;
    const auto visit = _visit;
    // Must precede `ForgetCopy`, since it reads the record and the seat from the copy.
    NoteLoss(*visit);
    // The flag is set only outside a battle. A loss during one is thus announced by the first
    // attempt after it, and once only.
    if (!IsBattleRunning() && !std::exchange(visit->isLossAnnounced, true))
        _context.Events.ToastRequested.raise("Mất kết nối với phòng — đang kết nối lại...");
    ForgetCopy();
    if (_roomWs) _roomWs->Drop();
    _refusalStatus = 0;
    const bool joined = co_await OpenSocket(visit);
    // The player may have left meanwhile, or joined another room. Of the kind 5xx are a service that is
    // starting and a gateway without one.
    if (joined || _visit != visit || _refusalStatus < 400 || _refusalStatus >= 500) co_return;
    // The refused attempt has left no socket, so no leave message is sent; the argument only
    // clears the choices. A 404 leads here, while a 503 or no answer leaves the room lost for
    // another attempt.
    DisconnectRoomWebSocket(true);
    if (!IsBattleRunning()) _context.Events.ToastRequested.raise("Phòng đấu đã đóng.");
    OnRoomRosterUpdated.raise();
    // The local `visit` still holds the id and the host flag, though the disconnect has cleared
    // the member.
    OnRoomClosed.raise(visit->roomId, visit->wasHost);
}

void LiveRoom::NoteLoss(Visit& visit) {
    // Another break before the record has come belongs to the same loss.
    if (visit.lostRecord || !Copy.ActiveRoomMeta) return;
    visit.lostRecord = Copy.ActiveRoomMeta;
    visit.wasHost = HostSlotOf(*this) == LocalRoomSlotId();
    visit.isLossAnnounced = false;
    const CloudRoomMemberDto* seat = OwnSeat();
    if (!seat || visit.lostRecord->status != RoomStatus::Waiting) return;
    // He takes the same seat again.
    _choices.ready = _choices.ready.value_or(seat->ready);
    // A choice the player has already made wins over what the seat shows.
    _choices.team = _choices.team.value_or(LocalRoomTeam());
}

// Leaves the room id, slot and team, which a rejoin still uses.
void LiveRoom::ForgetCopy() {
    Copy.ActiveRoomMeta.reset();
    Copy.ActiveRoomMembers.clear();
}

void LiveRoom::TakeRecord(CloudRoomDto record) {
    const std::optional<CloudRoomDto>& known =
        _visit && _visit->lostRecord ? _visit->lostRecord : Copy.ActiveRoomMeta;
    // If the service doesn't number its matches, this client does. Each stay in a room begins with a new
    // number, so that nobody takes its match for one that he has played before.
    if (record.matchNo == 0) {
        // With the count at 4, the first record of a stay gets 5, keeps it while the match is
        // played, and the return to waiting gives 6. After a break, the lost record is the one
        // compared, so a rejoin alone doesn't raise the number.
        if (!known || (known->status == RoomStatus::Playing && record.status == RoomStatus::Waiting))
            ++_countedMatches;
        record.matchNo = _countedMatches;
    }
    Copy.ActiveRoomMeta = std::move(record);
    if (_visit) _visit->lostRecord.reset();
}

void LiveRoom::ShowStart() {
    std::optional<CloudRoomDto>& record = Copy.ActiveRoomMeta;
    // A match that is already running is not put back to its countdown.
    if (!record || IsInMatch(record->status)) return;
    record->status = RoomStatus::Countdown;
    record->serverNowMs = 0;
}

void LiveRoom::StartReceiving(const std::shared_ptr<CloudSocket>& socket) {
    // The queue runs an action only while the client lives; messages of a replaced socket are dropped.
    const std::weak_ptr<CloudSocket> source = socket;
    socket->StartReceiving([this, source, queue = _context.MainQueue](eng::WebSocketMessage received) {
        const eng::ByteView frame = eng::bytesOf(received.data);
        // Drops unknown or too short binary frames on the network thread, before they take room in
        // the queue.
        if (received.binary && !IsPlayerStateFrame(frame) && !IsNpcSnapshot(frame)) return;
        queue->Post([this, source, message = std::move(received)] {
            // The null test is needed: with no current socket, an expired source would also
            // compare equal.
            if (!_roomWs || _roomWs != source.lock()) return;
            // Viewed anew, because the string has moved into this action and the earlier view may
            // no longer point at its bytes.
            const eng::ByteView bytes = eng::bytesOf(message.data);
            if (!message.binary)
                _context.MainQueue->RunGuarded([&] { Reader(message.data); });
            else if (IsPlayerStateFrame(bytes))
                OnRemotePlayerBinaryState.raise(bytes);
            else
                OnRemoteNpcBinarySnapshot.raise(bytes);
        });
    });
}

// Clears the state before it touches the socket. With an explicit leave, the message is handed
// over before the close, which still writes what is queued; in the other cases the socket is just
// dropped.
void LiveRoom::DisconnectRoomWebSocket(bool sendExplicitLeave) {
    if (sendExplicitLeave) _choices = {};
    Copy.SimulatedOpen = false;
    Copy.ActiveOnlineRoomId.clear();
    ForgetCopy();
    _connecting = nullptr;
    _visit = nullptr;
    if (const std::shared_ptr<CloudSocket> socket = std::exchange(_roomWs, nullptr)) {
        if (sendExplicitLeave && socket->IsOpen()) {
            socket->SendText(ClientMessageJson(RoomLeave{}));
            socket->CloseInBackground("Leave");
        } else {
            socket->Drop();
        }
    }
    // Goes through the lobby's socket, so it doesn't depend on the room's connection.
    SendPresence("", "Lobby");
}

void LiveRoom::SendPresence(std::string_view roomId, std::string_view screen) {
    _lobby.SendLobbyJsonAsync(
        ClientMessageJson(LobbyPresenceUpdate{.roomId = std::string(roomId), .screen = std::string(screen)}));
}

eng::Task<> LiveRoom::SendRoomJsonAsync(std::string_view json) {
    // Makes its own copy of the text, as the write may outlast what the view points to.
    if (_roomWs) co_await _roomWs->SendText(std::string(json));
}

void LiveRoom::SendBinaryWsPing() {
    if (_roomWs) _roomWs->SendBinaryPing();
}

// Slot and team come from the copy, not from the caller. False means that nothing was sent: there
// is no open socket, or an earlier write hangs.
bool LiveRoom::SendBinaryBattleState(const PlayerStateFrame& state) {
    if (!_roomWs) return false;
    PlayerStateBytes frame;
    PackPlayerStateFrame(state, Copy.LocalRoomSlotId, Copy.LocalRoomTeam, frame);
    return _roomWs->TrySendBinary(frame);
}

void LiveRoom::SendBinaryNpcSnapshot(std::span<const std::uint8_t> packet) {
    // Applies the same minimum as the receiving side, which would discard a shorter packet. A
    // snapshot dropped behind a hanging write isn't repeated.
    if (_roomWs && packet.size() >= kMinNpcSnapshotSize) _roomWs->TrySendBinary(packet);
}

} // namespace lumivex
