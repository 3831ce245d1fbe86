/*
 * Mounts the game's archives and bundles and finds entries across them. Two base archives lie at
 * the bottom; patches and virtual bundles are stacked in _patchPdes, where a later one hides the
 * same path in an earlier one. Mounting therefore runs from lowest to highest priority: base,
 * packaged patches, embedded bundles, downloaded patches, bundle files, then bundles kept in
 * memory. Parsed meshes are cached apart from the archives, so the reload functions flush that
 * cache before they change what is mounted.
 */
#include "content/archive_store.h"

#include "content/configuration.h"
#include "content/formats/parsed_mesh.h"
#include "engine/log.h"
#include "engine/text.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace lumivex {

namespace {

/// A smaller base archive is an incomplete download.
constexpr std::int64_t kSmallestBaseArchive = 1'048'576;
// A plain list has no signature, so its record count is the only check on whether the bytes can be
// one.
constexpr std::uint32_t kMaxPlainRecords = 20'000;

// They are mounted in this order, so a later bundle wins over an earlier one. The tag is what
// keeps a bundle from being mounted twice.
constexpr struct {
    const char *resource, *tag;
} kEmbeddedBundles[] = {
    {"ServerConfig/extra_v508_pde_bundle", "v508_extra"},
    {"ServerConfig/extra_v526_lx2_samurai_bundle", "v526_lx2_samurai"},
    {"ServerConfig/extra_v536_christmas_bundle", "v536_christmas"},
    {"ServerConfig/extra_v541_hacvutru_bundle", "v541_hacvutru"},
    {"ServerConfig/extra_v542_wings_bundle", "v542_wings"},
};

// Without a separator, find_last_of gives npos, and npos + 1 wraps to 0, so the whole path is
// returned.
std::string FileName(std::string_view path) { return std::string(path.substr(path.find_last_of("/\\") + 1)); }

/// Lists files by case-insensitive name; `replace` decides whether a second file of the same name replaces
/// the first.
void AddByName(std::map<std::string, std::string>& files, const std::vector<std::string>& found,
               bool replace) {
    for (const std::string& file : found) {
        // Assigning lets the later file win, while emplace does nothing when the name is already
        // there. The map also sorts the files by upper-case name, which becomes their mounting
        // order.
        if (replace)
            files[eng::upper(FileName(file))] = file;
        else
            files.emplace(eng::upper(FileName(file)), file);
    }
}

// The count decides whether the archive gets mounted at all; with 0 it is dropped.
struct BundleContent {
    std::unique_ptr<PdeArchiveReader> archive;
    int count = 0;
};

std::string ShortText(eng::ByteReader& reader) { return reader.text(reader.u16()); }

/// Counts and lengths of containers are signed.
std::uint32_t ReadCount(eng::ByteReader& reader) {
    // A negative value must be refused before the cast, which would turn -1 into 4294967295.
    const std::int32_t amount = reader.i32();
    if (amount < 0 || reader.failed()) throw std::runtime_error("a count or length can't be right");
    return static_cast<std::uint32_t>(amount);
}

void ThrowIfTruncated(const eng::ByteReader& reader) {
    if (reader.failed()) throw std::runtime_error("the bundle ends early");
}

// The layout is a signature, a version, config texts, catalog entries and files, each of the last
// three with a count in front. A truncated container throws, and its archive is then dropped as a
// whole. Config texts are handed over as they are read, before the rest has been checked.
void ReadContainer(eng::ByteView bytes, std::string_view tag, BundleContent& content) {
    eng::ByteReader reader(bytes);
    reader.skip(4);
    // For another version the count stays 0, so the caller mounts nothing.
    if (reader.i32() != 1) return;
    for (std::uint32_t left = ReadCount(reader); left > 0; --left) {
        const std::string name = ShortText(reader);
        std::string text = reader.text(ReadCount(reader));
        ThrowIfTruncated(reader);
        SetVirtualConfigText(name, std::move(text));
    }
    for (std::uint32_t left = ReadCount(reader); left > 0; --left) {
        const std::string path = ShortText(reader);
        const std::uint32_t size = reader.u32();
        // A length byte and that many bytes follow the size. They aren't used, but have to be
        // passed over to reach the next record.
        reader.skip(reader.u8());
        ThrowIfTruncated(reader);
        content.archive->RegisterCatalogEntry(path, size);
    }
    const std::uint32_t files = ReadCount(reader);
    for (std::uint32_t left = files; left > 0; --left) {
        const std::string path = ShortText(reader);
        const eng::ByteView data = reader.bytes(ReadCount(reader));
        ThrowIfTruncated(reader);
        content.archive->MountVirtualRaw(tag, path, {data.begin(), data.end()});
    }
    // Only the files count. A container with nothing but config texts and catalog entries has its
    // archive dropped.
    content.count = static_cast<int>(files);
}

// Each record is a 16-bit name length, the name, a 32-bit data length and the data.
void ReadPlainList(eng::ByteView bytes, std::string_view tag, BundleContent& content) {
    eng::ByteReader reader(bytes);
    const std::uint32_t records = reader.u32();
    if (records < 1 || records > kMaxPlainRecords) return;
    // Six bytes are the smallest record: two for the name length and four for the data length,
    // with both empty.
    while (content.count < static_cast<int>(records) && reader.remaining() >= 6) {
        const std::string name = ShortText(reader);
        const eng::ByteView data = reader.bytes(reader.u32());
        // Unlike in a container, the records before a truncated one are kept and mounted.
        if (reader.failed()) return;
        ++content.count;
        // JSON files below HotConfig go to the config texts instead of the archive, yet they count
        // as records like the others.
        if (eng::startsWithCaseless(name, "HotConfig/") && eng::endsWithCaseless(name, ".json"))
            SetVirtualConfigText(name, eng::textOf(data));
        else
            content.archive->MountVirtualRaw(tag, name, {data.begin(), data.end()});
    }
}

} // namespace

std::string PersistentPdeDir() { return eng::files::path(eng::files::dataFolder(), "PdeData"); }
std::string HotBundleDir() { return eng::files::path(eng::files::dataFolder(), "HotBundles"); }

ArchiveStore::ArchiveStore() = default;
ArchiveStore::~ArchiveStore() = default;

// Queries

int ArchiveStore::MainPdeEntryCount() const {
    return _mainPde ? static_cast<int>(_mainPde->Entries().size()) : 0;
}
int ArchiveStore::ViPdeEntryCount() const { return _viPde ? static_cast<int>(_viPde->Entries().size()) : 0; }

// The last mounted patch or bundle is asked first, then the Vietnamese base archive, then the main
// one. The first hit wins.
const PdeEntry* ArchiveStore::FindPdeEntry(std::string_view virtualPath) const {
    const PdeNames names(virtualPath);
    if (names.all.empty()) return nullptr;
    // Season bundles contain their own loading images, which must not replace the maps'.
    const bool loadingImage = eng::startsWithCaseless(names.all[0].path, "ui/mapsandbg/loading/");
    for (auto at = _patchPdes.rbegin(); at != _patchPdes.rend(); ++at) {
        const PdeArchiveReader& archive = **at;
        // The path and the tag are both checked, because a virtual bundle is known by its tag:
        // "v526_lx2_samurai" is passed over for a loading image, and the search goes on below it.
        if (loadingImage && (eng::containsCaseless(archive.FilePath(), "lx2") ||
                             eng::containsCaseless(archive.ArchiveTag, "lx2"))) {
            continue;
        }
        if (const PdeEntry* entry = archive.Find(names)) return entry;
    }
    for (const PdeArchiveReader* base : {_viPde.get(), _mainPde.get()}) {
        if (const PdeEntry* entry = base ? base->Find(names) : nullptr) return entry;
    }
    return nullptr;
}

// A missing entry and one that can't be unpacked both give nullopt; only the second leaves a
// warning.
std::optional<eng::Bytes> ArchiveStore::LoadRawUnpacked(std::string_view virtualPath,
                                                        bool strip8Header) const {
    const PdeEntry* entry = FindPdeEntry(virtualPath);
    if (!entry) return std::nullopt;
    try {
        return entry->SourceArchive->ReadEntryUnpacked(entry, strip8Header);
    } catch (const std::exception& error) {
        eng::logWarning("[PDE] Can't unpack {}: {}", entry->Path, error.what());
        return std::nullopt;
    }
}

// The cache key is the lower-case path without its mesh ending, so "A/B.mesh" and "a/b.mesh.cache"
// share one entry. Without a main archive the result is null, even for a mesh that is cached.
std::shared_ptr<const ParsedMeshAsset> ArchiveStore::LoadParsedMesh(std::string_view modelId) {
    std::string id = eng::lower(NormalArchivePath(modelId));
    if (id.empty() || !_mainPde) return nullptr;
    for (const std::string_view ending : {".mesh.cache", ".mesh"}) {
        if (id.ends_with(ending)) id.resize(id.size() - ending.size());
    }
    if (const auto known = _parsedMeshCache.find(id); known != _parsedMeshCache.end()) return known->second;

    // The ".mesh.cache" form wins wherever it is found, even over a ".mesh" in a patch of higher
    // priority.
    const PdeEntry* entry = FindPdeEntry(id + ".mesh.cache");
    if (!entry) entry = FindPdeEntry(id + ".mesh");
    if (!entry) return nullptr;
    try {
        const auto bytes = entry->SourceArchive->ReadEntryUnpacked(entry, false);
        std::shared_ptr<const ParsedMeshAsset> mesh = bytes ? ParseBinaryMesh(*bytes) : nullptr;
        if (bytes && (!mesh || (mesh->Submeshes.empty() && mesh->PhysicsSubmeshes.empty())))
            eng::logWarning("[PDE] No usable submesh in {}", id);
        // A mesh without submeshes is warned about but still cached and returned. A null result
        // isn't cached, so the next call tries again.
        if (mesh) _parsedMeshCache[id] = mesh;
        return mesh;
    } catch (const std::exception& error) {
        eng::logWarning("[PDE] ParseBinaryMesh skipped {}: {}", id, error.what());
        return nullptr;
    }
}

// The keys are lower-case and the comparison is exact, so both arguments must be lower-case too.
// An empty `kept` matches every key, and then nothing is removed.
void ArchiveStore::ForgetParsedMeshesBelow(std::string_view folder, std::string_view kept) {
    std::erase_if(_parsedMeshCache, [&](const auto& entry) {
        return entry.first.starts_with(folder) && !entry.first.starts_with(kept);
    });
}

// Mounting

std::string ArchiveStore::ResolvePdePath(std::string_view fileName, const std::string& editorFallback) const {
    const std::string packageData = eng::files::path(eng::files::packageFolder(), "data");
    // The download folder comes first, so a downloaded archive replaces the packaged one.
    for (const std::string& folder : {PersistentPdeDir(), packageData}) {
        std::string file = eng::files::path(folder, fileName);
        if (eng::files::length(file) > kSmallestBaseArchive) return file;
    }
    // The fallback only has to exist; the size limit doesn't apply to it.
    return !editorFallback.empty() && eng::files::exists(editorFallback) ? editorFallback : std::string();
}

bool ArchiveStore::HasBasePdesAvailable() const {
    if (MainPdeEntryCount() > 0 && ViPdeEntryCount() > 0) return true;
    // Files on disk don't count after a mount that failed or found an empty base archive;
    // otherwise the same files would be reported as available again.
    return !_foundFilesWereEmpty && !ResolvePdePath("Lumivex.pde", MainPdePath).empty() &&
           !ResolvePdePath("Lumivex_vi_vn.pde", ViPdePath).empty();
}

void ArchiveStore::MountBase(const char* fileName, const std::string& fallback,
                             std::unique_ptr<PdeArchiveReader>& reader) {
    const std::string file = ResolvePdePath(fileName, fallback);
    if (file.empty()) return;
    // The old reader is released before the new one opens. If opening throws, the reader stays
    // null.
    reader.reset();
    reader = std::make_unique<PdeArchiveReader>(file);
    eng::logInfo("[PDE] Mounted {} ({} entries) from {}", fileName, reader->Entries().size(), file);
}

void ArchiveStore::MountPdeArchivesIfPresent() {
    try {
        // A base archive that exists but has no entries has to be downloaded again, so it counts as missing.
        _foundFilesWereEmpty = true;
        // If either call throws, the flag keeps its value of true and everything after it in this
        // block is skipped, patches included.
        MountBase("Lumivex.pde", MainPdePath, _mainPde);
        MountBase("Lumivex_vi_vn.pde", ViPdePath, _viPde);
        _foundFilesWereEmpty = (_mainPde && MainPdeEntryCount() == 0) || (_viPde && ViPdeEntryCount() == 0);

        // Names are compared as text, so patch_10.pde is mounted before patch_9.pde and loses to
        // it.
        std::map<std::string, std::string> patches;
        AddByName(patches,
                  eng::files::list(eng::files::path(eng::files::packageFolder(), "data"), "patch_*.pde"),
                  false);
        for (const auto& [name, file] : patches) {
            // Each patch has its own try, so a damaged one doesn't stop those after it.
            try {
                auto reader = std::make_unique<PdeArchiveReader>(file);
                eng::logInfo("[PDE] Mounted base patch archive {} ({} entries) from {}", FileName(file),
                             reader->Entries().size(), file);
                _patchPdes.push_back(std::move(reader));
            } catch (const std::exception& error) {
                eng::logWarning("[PDE] Skipped corrupt base patch {}: {}", file, error.what());
            }
        }
        MountEmbeddedExtraV508Bundle();
        MountHighestPriorityOtaPatchesAndBundles();
    } catch (const std::exception& error) {
        eng::logError("[PDE] Failed to mount PDE archives: {}", error.what());
    }
}

void ArchiveStore::MountEmbeddedExtraV508Bundle() {
    for (const auto& bundle : kEmbeddedBundles)
        MountSingleEmbeddedBundleResource(bundle.resource, bundle.tag);
}

void ArchiveStore::MountSingleEmbeddedBundleResource(std::string_view resourcePath, std::string_view tag) {
    // Mounting again would remove the bundle and append it at the top, above downloaded patches.
    // Skipping it keeps its place when content is reloaded without disposing the readers.
    for (const auto& archive : _patchPdes) {
        if (archive->IsVirtual() && archive->ArchiveTag == tag) return;
    }
    if (const auto bytes = eng::resources::bytes(resourcePath)) MountRawVirtualBundleBytes(*bytes, tag);
}

void ArchiveStore::MountHighestPriorityOtaPatchesAndBundles() {
    try {
        std::vector<std::string> patches = eng::files::list(PersistentPdeDir(), "patch_*.pde");
        std::stable_sort(patches.begin(), patches.end(), [](const std::string& a, const std::string& b) {
            return eng::upper(FileName(a)) < eng::upper(FileName(b));
        });
        for (const std::string& file : patches) {
            // This can run while earlier patches are still mounted. The full path is compared, so
            // a downloaded patch with the name of a packaged one is mounted as well, above it.
            const bool mounted = std::any_of(_patchPdes.begin(), _patchPdes.end(), [&](const auto& archive) {
                return archive->FilePath() == file;
            });
            if (mounted) continue;
            try {
                auto reader = std::make_unique<PdeArchiveReader>(file);
                eng::logInfo("[PDE-OTA] Mounted OTA patch archive {} ({} entries)", FileName(file),
                             reader->Entries().size());
                _patchPdes.push_back(std::move(reader));
            } catch (const std::exception& error) {
                eng::logWarning("[PDE-OTA] Skipped corrupt OTA patch {}: {}", file, error.what());
            }
        }

        // The key includes the extension, so a.bundle and a.pak are both mounted. A.BUNDLE sorts
        // first, which leaves a.pak on top.
        std::map<std::string, std::string> bundles;
        AddByName(bundles, eng::files::list(HotBundleDir(), "*.pak"), true);
        AddByName(bundles, eng::files::list(HotBundleDir(), "*.bundle"), true);
        for (const auto& [name, file] : bundles) {
            const auto bytes = eng::files::read(file);
            if (bytes)
                MountRawVirtualBundleBytes(*bytes, "ota_" + FileName(file));
            else
                eng::logWarning("[PDE-OTA] Skipped corrupt HotBundle {}: it can't be read", file);
        }
    } catch (const std::exception& error) {
        eng::logWarning("[PDE-OTA] Error scanning persistent OTA dirs: {}", error.what());
    }
    // This stands outside the try, so bundles in memory are mounted even when scanning the folders
    // fails.
    for (const auto& [tag, bytes] : _inMemoryHotBundles) MountRawVirtualBundleBytes(bytes, tag);
}

// Returns the number of entries, or 0 when nothing was mounted.
int ArchiveStore::MountRawVirtualBundleBytes(eng::ByteView bytes, std::string_view tag) {
    if (bytes.size() < 8 || eng::blank(tag)) return 0;
    // A bundle with the same tag is removed before the new one is read, so it is gone even if the
    // new one proves unusable. With the append below, the replacement also moves to the top.
    std::erase_if(_patchPdes, [&](const auto& archive) {
        return archive->IsVirtual() && eng::equalCaseless(archive->ArchiveTag, tag);
    });
    try {
        // It is declared out here because `bytes` may point into it until the bundle has been
        // read.
        eng::Bytes unwrapped;
        // These two bytes mark gzip data. The format is checked after unpacking, so both kinds of
        // bundle may be packed.
        if (bytes.size() >= 18 && bytes[0] == 0x1F && bytes[1] == 0x8B) {
            auto inflated = eng::inflate(bytes);
            if (!inflated) throw std::runtime_error("its packing is damaged");
            unwrapped = std::move(*inflated);
            bytes = unwrapped;
        }
        BundleContent content{std::make_unique<PdeArchiveReader>(), 0};
        content.archive->ArchiveTag = tag;
        if (bytes.size() >= 16 && eng::textOf(bytes.first(4)) == "LXPK")
            ReadContainer(bytes, tag, content);
        else
            ReadPlainList(bytes, tag, content);
        if (content.count < 1) return 0;
        _patchPdes.push_back(std::move(content.archive));
        eng::logInfo("[PDE] Mounted virtual bundle '{}' ({} entries) at highest priority", tag,
                     content.count);
        return content.count;
    } catch (const std::exception& error) {
        eng::logWarning("[PDE] Failed to mount virtual bundle {}: {}", tag, error.what());
        return 0;
    }
}

void ArchiveStore::RegisterInMemoryOtaHotBundle(std::string_view tag, eng::Bytes bytes) {
    if (eng::blank(tag) || bytes.size() < 8) return;
    std::erase_if(_inMemoryHotBundles,
                  [&](const auto& bundle) { return eng::equalCaseless(bundle.first, tag); });
    // The bytes are kept because disposing the readers drops the mounted bundle, and a later mount
    // rebuilds it from here. The call below must use the stored copy, since `bytes` has been moved
    // from.
    _inMemoryHotBundles.emplace_back(std::string(tag), std::move(bytes));
    MountRawVirtualBundleBytes(_inMemoryHotBundles.back().second, tag);
}

// Bundles kept in memory and the parsed meshes survive this.
void ArchiveStore::DisposePdeReaders() {
    _patchPdes.clear();
    _viPde.reset();
    _mainPde.reset();
}

// Changing content while the program runs

void ArchiveStore::FlushRuntimeAssetCaches() {
    _parsedMeshCache.clear();
    if (OnFlush) OnFlush();
}

// The order matters: cached content goes before the readers do, and OnReload runs last so that its
// listener finds the new archives.
void ArchiveStore::RemountAndReloadAll() {
    FlushRuntimeAssetCaches();
    DisposePdeReaders();
    MountPdeArchivesIfPresent();
    if (OnReload) OnReload();
}

// Replacing a missing or file-based main archive drops every other mounted archive too. Further
// calls return the same virtual archive and leave the rest alone.
PdeArchiveReader& ArchiveStore::EnsureVirtualPdeMounted() {
    if (!_mainPde || !_mainPde->IsVirtual()) {
        DisposePdeReaders();
        _mainPde = std::make_unique<PdeArchiveReader>();
    }
    return *_mainPde;
}

// The readers aren't disposed here, so a virtual main archive keeps its entries. Embedded bundles
// and patches already mounted are skipped, while downloaded bundles are replaced by tag and return
// to the top.
void ArchiveStore::ReloadCatalogAndConfigsFromVirtualPde() {
    FlushRuntimeAssetCaches();
    MountEmbeddedExtraV508Bundle();
    MountHighestPriorityOtaPatchesAndBundles();
    if (OnReload) OnReload();
}

} // namespace lumivex
