#pragma once

#include "content/pde_archive_reader.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace lumivex {

struct ParsedMeshAsset; // formats/parsed_mesh.h

// Folders of the player's data: base archives and downloaded patches, configuration texts, downloaded
// bundles.
std::string PersistentPdeDir();
std::string HotConfigDir();
std::string HotBundleDir();

/// Every mounted archive, and which of them serves a path: the latest download has the highest priority, the
/// base archive the lowest.
///
/// Paths may be written with "\", a leading "/" and in any case. Main thread only.
class ArchiveStore {
public:
    ArchiveStore();
    ~ArchiveStore();

    bool HasPdeEntry(std::string_view virtualPath) const { return FindPdeEntry(virtualPath) != nullptr; }
    /// Null for a blank path. The entry is valid until the next mount.
    const PdeEntry* FindPdeEntry(std::string_view virtualPath) const;
    /// An entry's unpacked bytes; images are requested without their 8-byte prefix. Returns nullopt for a
    /// missing or unreadable entry.
    std::optional<eng::Bytes> LoadRawUnpacked(std::string_view virtualPath, bool strip8Header) const;
    /// A model's mesh by its id, cached until the caches are flushed. Null for a missing or unreadable one.
    std::shared_ptr<const ParsedMeshAsset> LoadParsedMesh(std::string_view modelId);
    /// Evicts the meshes whose ids have this prefix, except those that begin with `kept`.
    void ForgetParsedMeshesBelow(std::string_view folder, std::string_view kept);

    bool HasLivePde() const { return _mainPde != nullptr; }
    int MainPdeEntryCount() const;
    int ViPdeEntryCount() const;
    int PatchPdeCount() const { return static_cast<int>(_patchPdes.size()); }
    /// Null while it isn't mounted.
    const PdeArchiveReader* MainPde() const { return _mainPde.get(); }
    const PdeArchiveReader* ViPde() const { return _viPde.get(); }
    /// The archives above the base archives; the last has the highest priority.
    const std::vector<std::unique_ptr<PdeArchiveReader>>& PatchPdes() const { return _patchPdes; }

    /// Used when neither folder has the base archive; empty unless a developer sets them.
    std::string MainPdePath, ViPdePath;
    /// The player's copy, else the package's, else the fallback; empty if none exists.
    std::string ResolvePdePath(std::string_view fileName, const std::string& editorFallback) const;
    /// False when the game can't be played before its base archives were downloaded.
    bool HasBasePdesAvailable() const;

    void MountPdeArchivesIfPresent();
    /// Mounts all bundles shipped with the program.
    void MountEmbeddedExtraV508Bundle();
    void MountSingleEmbeddedBundleResource(std::string_view resourcePath, std::string_view tag);
    void MountHighestPriorityOtaPatchesAndBundles();
    /// Mounts a bundle on top, replacing any earlier one with that tag, and returns its entry count.
    int MountRawVirtualBundleBytes(eng::ByteView bytes, std::string_view tag);
    /// The same, and keeps the bytes for the next mount.
    void RegisterInMemoryOtaHotBundle(std::string_view tag, eng::Bytes bytes);
    void DisposePdeReaders();

    /// Clears all caches derived from archive content.
    void FlushRuntimeAssetCaches();
    /// Reopens all archives, then reloads the catalogs and the configuration.
    void RemountAndReloadAll();
    /// Returns the in-memory base archive. A file-backed one is replaced by an empty one, and all other
    /// archives are then closed.
    PdeArchiveReader& EnsureVirtualPdeMounted();
    /// Mounts new downloads, then reloads the catalogs and the configuration.
    void ReloadCatalogAndConfigsFromVirtualPde();

    // Set by the content store. `OnFlush` clears all other caches; `OnReload` builds the model catalog and
    // loads the configuration.
    std::function<void()> OnFlush, OnReload;

private:
    void MountBase(const char* fileName, const std::string& fallback,
                   std::unique_ptr<PdeArchiveReader>& reader);

    std::unique_ptr<PdeArchiveReader> _mainPde, _viPde;
    std::vector<std::unique_ptr<PdeArchiveReader>> _patchPdes;
    std::vector<std::pair<std::string, eng::Bytes>> _inMemoryHotBundles;
    std::unordered_map<std::string, std::shared_ptr<const ParsedMeshAsset>> _parsedMeshCache;
    bool _foundFilesWereEmpty = false;
};

} // namespace lumivex
