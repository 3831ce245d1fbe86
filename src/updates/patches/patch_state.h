#pragma once

#include <string>

namespace lumivex {

/// The preferences key of the applied content version.
inline constexpr const char* kPrefAssetVersionKey = "lx_patch_asset_ver";

/// What the patch updater's features share, and what others read of it.
struct PatchState {
    std::string ManifestUrl;
    /// For a game that runs from streamed packs: no archives are fetched, and all else stays in memory.
    bool InMemoryMode = false;

    /// A sync is running, or its overlay waits for the player to retry.
    bool IsUpdating = false;
    /// A check was asked for during a battle or a sync; it starts afterwards.
    bool HasPendingPostBattleHotfix = false;

    int LatestAssetVersion = 0;
    std::string LastPatchTitle, LastPatchNotes;
    /// By the running or the last sync.
    int LastDownloadedFileCount = 0;
};

/// Takes the version as the latest one and stores it.
void StoreAssetVersion(PatchState& state, int version);

} // namespace lumivex
