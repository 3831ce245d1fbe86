#pragma once

#include "engine/store.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace lumivex {

class PdeArchiveReader;

struct PdeEntry {
    std::string Path; ///< without a leading "/", as the archive spells it
    std::uint32_t Block = 0;
    std::uint32_t Size = 0; ///< in the archive, still packed
    PdeArchiveReader* SourceArchive = nullptr;
};

/// Normalizes an archive path: trims whitespace, uses "/" as separator and strips a leading one. Case is
/// preserved.
std::string NormalArchivePath(std::string_view path);

/// The names under which archives may hold a path: the path itself, with ".cache", and a ".dds" image's
/// ".tga.cache". Computed once for all archives searched. Empty for a blank path.
struct PdeNames {
    struct Name {
        std::string path;
        std::uint32_t hash;
    };
    std::vector<Name> all;

    explicit PdeNames(std::string_view path);
};

/// Entries by case-insensitive path.
class PdeEntryMap {
public:
    const PdeEntry* Find(std::string_view path, std::uint32_t hash) const;
    /// Replaces an entry of the same path.
    void Set(PdeEntry* entry);

private:
    struct Slot {
        std::uint32_t hash = 0;
        PdeEntry* entry = nullptr;
    };
    Slot& SlotOf(std::string_view path, std::uint32_t hash);
    std::vector<Slot> _slots;
    std::size_t _count = 0;
};

/// One archive: a ".pde" file, or one in memory that bundles and downloads fill. All its entries are indexed
/// by path up front; their bytes are read on demand. Only the main thread uses it.
class PdeArchiveReader {
public:
    /// Opens a file and reads its directories. Throws std::runtime_error when that fails. Entries that a
    /// damaged file lists but can't contain are skipped, with one log line.
    explicit PdeArchiveReader(const std::string& pdePath);
    /// An empty archive in memory.
    PdeArchiveReader();
    ~PdeArchiveReader();
    PdeArchiveReader(const PdeArchiveReader&) = delete;
    PdeArchiveReader& operator=(const PdeArchiveReader&) = delete;

    bool IsVirtual() const { return _isVirtual; }
    const std::string& FilePath() const { return _filePath; }
    /// Names the bundle that an archive in memory was made from.
    std::string ArchiveTag;

    /// In the order of the directories; of two with the same path, `Find` gives the later one.
    const std::deque<PdeEntry>& Entries() const { return _entries; }
    /// Returns the entry for the first of the names that exists.
    const PdeEntry* Find(const PdeNames& names) const;
    const PdeEntry* Find(std::string_view virtualPath) const { return Find(PdeNames(virtualPath)); }
    /// Returns an entry's bytes. ".cache" entries are unpacked, optionally without the 8-byte image prefix.
    /// Returns nullopt for a null entry or one that an in-memory archive doesn't hold. Throws
    /// std::runtime_error if unpacking fails.
    std::optional<eng::Bytes> ReadEntryUnpacked(const PdeEntry* entry, bool strip8HeaderForAssets) const;

    // For in-memory archives. Registers an entry, or updates its size, without data.
    void RegisterCatalogEntry(std::string_view fullPath, std::uint32_t size);
    /// Stores the bytes of an entry, packed as they would be in a file.
    void MountVirtualRaw(std::string_view groupName, std::string_view fullPath, eng::Bytes rawCacheBytes);
    /// Releases all data of a group and returns how many entries had any. The entries stay registered.
    int EvictVirtualGroup(std::string_view groupName);

    /// Closes the file and releases held bytes; the entries stay listed.
    void Dispose();

    /// Unpacks the payload of a ".cache" entry. Throws std::runtime_error for invalid data.
    static eng::Bytes UnpackCache(eng::ByteView raw, bool strip8);

private:
    void IndexDirectory(std::uint32_t block, std::uint32_t size, const std::string& prefix, int depth);
    void AddEntry(PdeEntry entry);
    const PdeEntry* FindExactly(std::string_view path) const;
    eng::Bytes ReadRawBlocks(std::uint32_t startBlock, std::uint32_t size) const;
    void ReadDecrypted(std::int64_t offset, std::span<std::uint8_t> into) const;
    std::uint32_t GetFatEntry(std::uint32_t block) const;

    bool _isVirtual;
    std::string _filePath;
    std::unique_ptr<eng::files::Reader> _file;
    mutable std::unordered_map<std::uint32_t, std::vector<std::uint32_t>> _fatCache;
    std::deque<PdeEntry> _entries;
    PdeEntryMap _entryMap;
    std::unordered_map<const PdeEntry*, eng::Bytes> _virtualRaw;
    std::unordered_map<std::string, std::vector<const PdeEntry*>> _virtualGroups;
    std::int64_t _directoryBytes = 0;
    int _refused = 0;
};

} // namespace lumivex
