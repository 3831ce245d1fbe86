#pragma once

#include "engine/object.h"
#include "updates/patches/patch_state.h"

#include <functional>
#include <memory>
#include <string>

namespace lumivex {

class ClientUpdateLock;  // client_update_lock.h: keeps an outdated client from playing
class DownloaderOverlay; // overlays/update_overlays.h

/// Keeps the downloadable content current. Each entry point starts a sync and returns at once. No sync
/// changes the loaded content during a battle.
class LumivexPatchUpdater final : public eng::Component, public PatchState {
public:
    using StatusCallback = std::function<void(const std::string&)>;

    LumivexPatchUpdater();
    ~LumivexPatchUpdater() override;

    /// None before the start and after the end of the game.
    static LumivexPatchUpdater* Instance();

    void wake() override;
    void update() override;
    void focusChanged(bool gained) override;
    void destroyedNow() override;

    /// For a start without base archives. `onReady` is called at most once: when they are mounted, or when
    /// the player closes the overlay after a failure.
    void BeginRequiredBaseDownload(std::function<void()> onReady);
    /// For a normal start; reports in toasts. Calls `onDone` at once while locked or updating.
    void StartBootAutoPatchCheck(std::function<void()> onDone = {});
    /// The player asked for a check.
    void RunInteractivePatchCheck(StatusCallback statusCallback);
    /// Shows the overlay only when there is something to download.
    void StartBackgroundIncrementalCheck(StatusCallback statusCallback);

    ClientUpdateLock& Lock();
    DownloaderOverlay& Overlay();

private:
    struct Features;
    bool IsBusyOrLocked();

    std::unique_ptr<Features> _features;
    bool _focusWasLost = false;
};

} // namespace lumivex
