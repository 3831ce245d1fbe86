/*
 * Decides when the player's profile is uploaded and merges what the service sends back. Local
 * changes start a countdown that Step runs down, and further changes restart it. Saves, pulls and
 * once-only requests share one lock, the turn, so that they follow one another; only
 * FlushPendingSave may go past it. Counters of local changes and of pulls let one request serve
 * several callers and show whether a reply is older than the local state. A failed save is
 * scheduled again.
 */
#include "net/cloud/profile_sync.h"

#include "net/cloud/cloud_context.h"
#include "net/cloud/cloud_grants.h"
#include "net/cloud/cloud_http.h"
#include "net/cloud/json_message.h"
#include "net/cloud/live_room.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/profile_upload.h"
#include "net/lobby_protocol.h"
#include "progression/game_systems.h"

#include <algorithm>
#include <exception>
#include <utility>

namespace lumivex {
namespace {

// Each change restarts this delay, so a burst ends in one save: changes at 0 and 1 second are
// uploaded at about 2.15 seconds.
constexpr float kSaveDebounceSeconds = 1.15f;
constexpr float kGmSaveDebounceSeconds = 0.25f;
constexpr float kSaveRetrySeconds = 30;
constexpr float kAppearanceDebounceSeconds = 0.08f;

} // namespace

// Listens to the player state that exists at this moment; without one, nothing is hooked.
void ProfileSync::HookSystemsChangeEvents() {
    if (LumivexGameSystems* const systems = LumivexGameSystems::Instance())
        _playerSaved = systems->Saved.subscribe([this] { HandleLocalSystemsChanged(); });
}

void ProfileSync::HandleLocalSystemsChanged() {
    // Noted even while a reply is being applied, when CanSave below refuses to schedule anything.
    if (_context.State.IsOnlineAuthenticated && !_context.IsAwaitingProfile()) _unsent.Changed();
    if (!CanSave()) return;
    ++_localChangeCount;
    ScheduleSave(kSaveDebounceSeconds);
    if (!_room.IsRoomWsConnected()) return;
    _roomAppearanceDirty = true;
    _roomAppearanceDebounceTimer = kAppearanceDebounceSeconds;
}

void ProfileSync::RequestSave() {
    if (!CanSave()) return;
    // If the game is killed first, the next sign-in must prefer what this device holds.
    _unsent.Changed();
    ScheduleSave(kSaveDebounceSeconds);
}

void ProfileSync::ScheduleSave(float seconds) {
    _cloudSaveDirty = true;
    _cloudSaveDebounceTimer = seconds;
}

// A reply that is being applied must not be sent straight back, and before the profile has
// arrived, a save could replace the service's copy with an incomplete local one.
bool ProfileSync::CanSave() const {
    return _context.State.IsOnlineAuthenticated && !_context.IsApplyingCloudState() &&
           !_context.IsAwaitingProfile();
}

void ProfileSync::Step(float dt) {
    if (!_context.State.IsOnlineAuthenticated) return;
    // A service that has come back need not wait out the retry delay.
    const bool lobbyConnected = _lobby.IsLobbyWsConnected();
    // The exchange stands first so that it records the connection on every step. Only the step on
    // which the lobby comes back shortens the delay, for example from 20 seconds to 1.15.
    if (!std::exchange(_lobbyWasConnected, lobbyConnected) && lobbyConnected)
        _cloudSaveDebounceTimer = std::min(_cloudSaveDebounceTimer, kSaveDebounceSeconds);
    if (_cloudSaveDirty && !IsSaveInFlight()) {
        _cloudSaveDebounceTimer -= dt;
        if (_cloudSaveDebounceTimer <= 0) SavePendingChangesAsync();
    }
    if (_roomAppearanceDirty && _room.IsRoomWsConnected()) {
        _roomAppearanceDebounceTimer -= dt;
        if (_roomAppearanceDebounceTimer <= 0) {
            _roomAppearanceDirty = false;
            _room.SendRoomSyncAppearanceAsync();
        }
    }
}

void ProfileSync::FlushPendingSave() {
    if (!HasUnsentChanges() || _noSaves > 0) return;
    // The turn is only tried and is free again after this line, so the ordinary save can take it.
    if (const bool turnIsFree = static_cast<bool>(_turn.tryTake()); turnIsFree) {
        SaveProfileToCloudAsync();
        return;
    }
    // Someone else holds the turn, and this save goes out without waiting for it.
    SaveNow();
    // It may overtake an older request, so another save follows if the game goes on.
    ScheduleSave(kSaveDebounceSeconds);
}

eng::Task<bool> ProfileSync::SaveProfileToCloudAsync() {
    if (!CanSave()) co_return false;
    if (_savesTakeLong) {
        RequestSave();
        co_return false;
    }
    const SessionTicket ticket = _context.Ticket();
    // Rewards from the service raise no change event, but they are saved through this call.
    ++_localChangeCount;
    // Raised before the wait, so a save that is already running does not count for this caller:
    // its snapshot may lack the latest changes.
    _saveRequested = true;
    ++_savesInFlight;
    const eng::AsyncLock::Held turn = co_await _turn.wait();
    --_savesInFlight;
    if (!ticket.IsCurrent()) co_return false;
    // One save serves all who waited together.
    if (!_saveRequested) co_return _lastSaveAccepted;
    co_return co_await SaveNow();
}

eng::Task<ProfileSync::Turn> ProfileSync::TakeTurnAsync() {
    const SessionTicket ticket = _context.Ticket();
    Turn turn;
    turn.Lock = co_await _turn.wait();
    const LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (systems && ticket.IsCurrent()) {
        turn.Gold = systems->LocalGold;
        turn.Tem = systems->LocalTem;
        turn.ServiceIsUpToDate = true;
        if (HasUnsentChanges()) {
            // Calls SaveNow directly, since SaveProfileToCloudAsync would wait for the turn that
            // is already held here.
            turn.ServiceIsUpToDate = co_await SaveNow();
            // The save's reply may have replaced the wallet, and that is not an earning.
            turn.Gold = _savedGold;
            turn.Tem = _savedTem;
        }
    }
    co_return turn;
}

eng::Task<bool> ProfileSync::SaveNow() {
    // Comes before the snapshot is taken, so that a change during the upload schedules a save of
    // its own.
    DropPendingSave();
    if (!CanSave() || _context.State.AuthToken.empty() || !LumivexGameSystems::Instance()) co_return false;
    const SessionTicket ticket = _context.Ticket();
    bool saved = false;
    ++_savesInFlight;
    try {
        saved = co_await SendSave();
    } catch (const std::exception&) {
        // An unreadable reply counts as a failed save.
    }
    --_savesInFlight;
    _lastSaveAccepted = saved;
    // The next sign-in replaces whatever was not uploaded, so a failed save is never forgotten.
    if (!saved && ticket.IsCurrent() && CanSave() && !_cloudSaveDirty) ScheduleSave(kSaveRetrySeconds);
    co_return saved;
}

eng::Task<bool> ProfileSync::SendSave() {
    const SessionTicket ticket = _context.Ticket();
    // Read together with the snapshot. If it is 7 now and a change during the upload makes it 8,
    // only 7 is marked as saved, and the later change still counts as unsaved.
    const int changeCount = _localChangeCount;
    ++_sentSaveCount;
    const CloudProfileSaveRequestDto request =
        BuildProfileSaveRequest(*LumivexGameSystems::Instance(), _context.State.Username);
    const UnsentChanges::Save sending = _unsent.Sending(request.envelopeJson, request.gold, request.tem);
    const WebReply reply =
        co_await SendCloudHttpAsync(_context.State, endpoints::kProfileSave, eng::toJson(request));
    const bool tooLarge = reply.code == kHttpPayloadTooLarge;
    // Only the first of several oversized saves in a row shows the message.
    if (!std::exchange(_wasTooLarge, tooLarge) && tooLarge)
        _context.Events.ToastRequested.raise(
            "Dữ liệu nhân vật quá lớn nên chưa lưu được lên máy chủ. Hãy xóa bớt Thẻ Avatar tự tạo!");
    if (!reply.ok) co_return false;
    const auto record = ReadCloudRecord<CloudProfileSaveResponseDto>(reply.text);
    // A successful status without a record counts as accepted; only an explicit refusal does not.
    if (record && !record->ok) co_return false;
    if (ticket.IsCurrent()) _unsent.Accepted(sending);
    // FlushPendingSave can make two saves overlap, and an older one that ends last must not lower
    // the count.
    _savedChangeCount = std::max(_savedChangeCount, changeCount);
    _savedGold = request.gold;
    _savedTem = request.tem;

    LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (!systems || !ticket.IsCurrent()) co_return true;
    if (record && record->gmDeltaApplied) {
        const CloudContext::ApplyingScope applying(_context);
        ApplyGmDeltasInternal(*systems, record->gmDeltas);
        TakeServerBalances(*systems, *record, request.activeOcc);
        _unsent.TookWallet(record->gold, record->tem);
        _savedGold = systems->LocalGold;
        _savedTem = systems->LocalTem;
        _context.Events.LobbyHeaderRefreshRequested.raise();
    }
    _lobby.SendLobbyJsonAsync(ClientMessageJson(LobbyPresenceUpdate{.charName = request.charName,
                                                                    .occ = request.activeOcc,
                                                                    .rankTier = systems->MilitaryRankTier,
                                                                    .vipLevel = systems->VipLevel}));
    co_return true;
}

eng::Task<bool> ProfileSync::SavePendingChangesAsync() {
    if (_noSaves > 0) co_return false;
    // Nothing is waiting and nothing is under way, so the service already has everything.
    if (!_cloudSaveDirty && !IsSaveInFlight()) co_return true;
    _cloudSaveDirty = false;
    co_return co_await SaveProfileToCloudAsync();
}

eng::Task<> ProfileSync::PullGmSyncNowAsync(std::string toastMessage) {
    if (!_context.State.IsOnlineAuthenticated || _context.IsAwaitingProfile()) co_return;
    const SessionTicket ticket = _context.Ticket();

    // Three calls get the numbers 1, 2 and 3. The first to get its turn marks 3 as served, and the
    // other two then return without a request.
    const int changesBefore = _localChangeCount, pull = ++_requestedPulls;
    Turn turn = co_await TakeTurnAsync();
    if (!ticket.IsCurrent()) co_return;
    // One reply serves all who asked before its request was sent, such as for each of many new mails.
    if (pull <= _servedPulls) {
        if (_lastPullTaken && !toastMessage.empty()) _context.Events.ToastRequested.raise(toastMessage);
        co_return;
    }

    _servedPulls = _requestedPulls;
    _lastPullTaken = false;
    try {
        const WebReply reply = co_await SendCloudHttpAsync(_context.State, endpoints::kProfilePull);
        if (!reply.ok || !ticket.IsCurrent()) co_return;
        const auto pulled = ReadCloudRecord<CloudBootstrapResponseDto>(reply.text);
        if (!pulled || !pulled->ok) co_return;
        // A change made since the call began is not in the pulled balances, which would undo it.
        TakePull(*pulled, turn.ServiceIsUpToDate && changesBefore == _localChangeCount);
        _lastPullTaken = true;
    } catch (const std::exception&) {
        co_return;
    }
    // The save at the end needs the turn, and holding on to it would block that save for good.
    turn.Lock.release();

    _context.Events.LobbyHeaderRefreshRequested.raise();
    _context.Events.LobbyRightContentRebuildRequested.raise();
    if (!toastMessage.empty()) _context.Events.ToastRequested.raise(toastMessage);
    if (_cloudSaveDirty) co_await SaveProfileToCloudAsync();
}

// Balances are taken when the service had everything, or when the reply carries deltas. Mails and
// configuration do not depend on the profile and are taken in any case.
void ProfileSync::TakePull(const CloudBootstrapResponseDto& pulled, bool serviceIsUpToDate) {
    const CloudContext::ApplyingScope applying(_context);
    LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (systems && pulled.profile) {
        ApplyGmDeltasInternal(*systems, pulled.profile->gmDeltas);
        if (serviceIsUpToDate || !pulled.profile->gmDeltas.empty()) {
            TakeServerBalances(*systems, *pulled.profile, pulled.profile->activeOcc);
            _unsent.TookWallet(pulled.profile->gold, pulled.profile->tem);
        }
    }
    if (systems && pulled.mails) SyncCloudMailsToSystems(*systems, *pulled.mails);
    if (pulled.serverConfig) _context.TakeServerConfig(*pulled.serverConfig);
}

void ProfileSync::ApplyGmDeltasInternal(LumivexGameSystems& systems,
                                        const std::vector<CloudGmDeltaDto>& deltas) {
    bool changed = false;
    // The `|=` evaluates its right side each time, so later deltas are applied even after one has
    // changed something.
    for (const CloudGmDeltaDto& delta : deltas) changed |= ApplyGmDelta(systems, delta);
    if (!changed) return;
    systems.SyncActiveCharacterProfile(true);
    // RequestSave would do nothing here, because the callers are still inside an ApplyingScope.
    ScheduleSave(kGmSaveDebounceSeconds);
}

} // namespace lumivex
