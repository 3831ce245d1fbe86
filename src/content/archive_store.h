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

/// Every mounted archive, and which of them answers for a path: what was downloaded last lies on top, the
/// base archive at the bottom.
///
/// Paths may be written with "\", a leading "/" and in any case. Main thread only.
class ArchiveStore {
public:
    ArchiveStore();
    ~ArchiveStore();

    bool HasPdeEntry(std::string_view virtualPath) const { return FindPdeEntry(virtualPath) != nullptr; }
    /// None for a blank path. The entry lives until the next mount.
    const PdeEntry* FindPdeEntry(std::string_view virtualPath) const;
    /// An entry's bytes, unpacked; pictures are asked for without their 8 leading bytes. None for a missing
    /// or unreadable one.
    std::optional<eng::Bytes> LoadRawUnpacked(std::string_view virtualPath, bool strip8Header) const;
    /// A model's mesh by its id, kept until the caches are flushed. None for a missing or unreadable one.
    std::shared_ptr<const ParsedMeshAsset> LoadParsedMesh(std::string_view modelId);
    /// Those whose ids begin so are read anew next time, except those that begin with `kept`.
    void ForgetParsedMeshesBelow(std::string_view folder, std::string_view kept);

    bool HasLivePde() const { return _mainPde != nullptr; }
    int MainPdeEntryCount() const;
    int ViPdeEntryCount() const;
    int PatchPdeCount() const { return static_cast<int>(_patchPdes.size()); }
    /// None while it isn't mounted.
    const PdeArchiveReader* MainPde() const { return _mainPde.get(); }
    const PdeArchiveReader* ViPde() const { return _viPde.get(); }
    /// What lies above the base archives; the last one is on top.
    const std::vector<std::unique_ptr<PdeArchiveReader>>& PatchPdes() const { return _patchPdes; }

    /// Used when neither folder has the base archive; empty unless a developer sets them.
    std::string MainPdePath, ViPdePath;
    /// The player's copy, else the package's, else the fallback; empty without any.
    std::string ResolvePdePath(std::string_view fileName, const std::string& editorFallback) const;
    /// False when the game can't be played before its base archives were downloaded.
    bool HasBasePdesAvailable() const;

    void MountPdeArchivesIfPresent();
    /// All bundles that came with the program.
    void MountEmbeddedExtraV508Bundle();
    void MountSingleEmbeddedBundleResource(std::string_view resourcePath, std::string_view tag);
    void MountHighestPriorityOtaPatchesAndBundles();
    /// Puts a bundle on top in place of an earlier one of that tag, and returns how many entries it brought.
    int MountRawVirtualBundleBytes(eng::ByteView bytes, std::string_view tag);
    /// The same, and keeps the bytes for the next mount.
    void RegisterInMemoryOtaHotBundle(std::string_view tag, eng::Bytes bytes);
    void DisposePdeReaders();

    /// Empties everything that was made from archive content.
    void FlushRuntimeAssetCaches();
    /// Opens all archives anew, then reads the catalogs and the configuration again.
    void RemountAndReloadAll();
    /// The base archive in memory. Replaces archives of files by an empty one, and closes all others then.
    PdeArchiveReader& EnsureVirtualPdeMounted();
    /// Mounts what was downloaded since, then reads the catalogs and the configuration again.
    void ReloadCatalogAndConfigsFromVirtualPde();

    // Filled by the content store: empty all other caches; build the model catalog and load the
    // configuration.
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
