#pragma once

#include "engine/task.h"
#include "net/cloud/unsent_changes.h"

#include <string>
#include <vector>

namespace lumivex {

class CloudContext;
class LiveRoom;
class LobbySocket;
class LumivexGameSystems;
struct CloudBootstrapResponseDto;
struct CloudGmDeltaDto;

/// Keeps the service's copy of the player's state up to date, and takes what game masters changed there.
///
/// Saves, pulls and trades take turns, so that the service never gets an older state after a newer one.
class ProfileSync {
public:
    ProfileSync(CloudContext& context, LobbySocket& lobby, LiveRoom& room)
        : _context(context), _lobby(lobby), _room(room) {}

    /// True when the service accepted the save. A save that was sent and failed is tried again after 30 s,
    /// or soon after the lobby socket has reconnected. While an unanswered request holds back all saves until
    /// the connection returns, it fails at once.
    eng::Task<bool> SaveProfileToCloudAsync();
    /// True when the service has all changes; it ends at once when it had them already.
    eng::Task<bool> SavePendingChangesAsync();

    /// While it lives, later saves wait, so the wallet that the service has stored stays as it is.
    struct Turn {
        eng::AsyncLock::Held Lock;
        bool ServiceIsUpToDate = false;
        int Gold = 0, Tem = 0; ///< at the start of the turn
    };
    /// For calls whose reply carries the wallet of the last save. Saves pending changes first.
    eng::Task<Turn> TakeTurnAsync();
    /// While one lives, nothing is saved at all, not even when the program ends.
    class NoSaves {
    public:
        explicit NoSaves(ProfileSync& profile) : _profile(profile) { ++_profile._noSaves; }
        ~NoSaves() {
            if (--_profile._noSaves == 0) _profile._savesTakeLong = false;
        }
        NoSaves(const NoSaves&) = delete;
        NoSaves& operator=(const NoSaves&) = delete;
        /// Nobody should wait for a save any more.
        void TakeLong() { _profile._savesTakeLong = true; }

    private:
        ProfileSync& _profile;
    };
    /// Fetches wallet, mails, configuration and game-master changes. Failures are silent; on success a
    /// message that is not empty is shown as a toast.
    eng::Task<> PullGmSyncNowAsync(std::string toastMessage = {});
    /// True while a change waits for its save.
    bool IsDirty() const { return _cloudSaveDirty; }
    /// Also true while a save waits for its turn.
    bool IsSaveInFlight() const { return _savesInFlight > 0; }
    /// The local changes that no accepted save has carried yet.
    int UnsavedChangeCount() const { return _localChangeCount - _savedChangeCount; }
    /// Rises with every local change and every save that is sent.
    int Revision() const { return _localChangeCount + _sentSaveCount; }
    /// Schedules a save although nothing changed here, because the service's copy may be wrong.
    void RequestSave();
    UnsentChanges& Unsent() { return _unsent; }

    // Called by the client itself.
    void HookSystemsChangeEvents();
    void UnhookSystemsChangeEvents() { _playerSaved.reset(); }
    /// Runs the debounced save and the debounced appearance sync.
    void Step(float dt);
    /// Before a pause or the end of the program, when no more frames may come. It does not wait for its turn.
    void FlushPendingSave();
    void DropPendingSave() { _cloudSaveDirty = _saveRequested = false; }
    /// Applies the changes in order and schedules their save.
    void ApplyGmDeltasInternal(LumivexGameSystems& systems, const std::vector<CloudGmDeltaDto>& deltas);

private:
    void HandleLocalSystemsChanged();
    void ScheduleSave(float seconds);
    bool CanSave() const;
    bool HasUnsentChanges() const { return _cloudSaveDirty || _saveRequested; }
    eng::Task<bool> SaveNow();
    eng::Task<bool> SendSave();
    void TakePull(const CloudBootstrapResponseDto& pulled, bool serviceIsUpToDate);

    CloudContext& _context;
    LobbySocket& _lobby;
    LiveRoom& _room;
    eng::Subscription _playerSaved;
    UnsentChanges _unsent;
    int _noSaves = 0;
    bool _savesTakeLong = false;
    bool _cloudSaveDirty = false;
    float _cloudSaveDebounceTimer = 0;
    eng::AsyncLock _turn;
    bool _saveRequested = false; ///< since the last save was sent
    bool _lastSaveAccepted = true;
    bool _wasTooLarge = false; ///< and the player knows
    bool _lobbyWasConnected = false;
    int _savesInFlight = 0;
    int _requestedPulls = 0, _servedPulls = 0;
    bool _lastPullTaken = false;
    int _localChangeCount = 0, _savedChangeCount = 0, _sentSaveCount = 0;
    int _savedGold = 0, _savedTem = 0; ///< what the service held after the last accepted save
    bool _roomAppearanceDirty = false;
    float _roomAppearanceDebounceTimer = 0;
};

} // namespace lumivex
