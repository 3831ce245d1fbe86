#pragma once

#include "engine/store.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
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

/// Paths as archives know them: no spaces around, "/" between the names and none in front. Case stays.
std::string NormalArchivePath(std::string_view path);

/// The names under which archives may hold a path: the path itself, with ".cache", and a ".dds" picture's
/// ".tga.cache". Made once, however many archives are asked. Empty for a blank path.
struct PdeNames {
    struct Name {
        std::string path;
        std::uint32_t hash;
    };
    std::vector<Name> all;

    explicit PdeNames(std::string_view path);
};

/// Entries by path, whose case doesn't matter.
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

/// One archive: a ".pde" file, or one in memory that bundles and downloads fill. All its entries are known by
/// path from the start; their bytes are read when somebody asks.
class PdeArchiveReader {
public:
    /// Opens a file and reads its directories. Throws std::runtime_error when that fails. What a damaged file
    /// names but can't hold is left out, with one line in the log.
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
    /// By the first of its names that is here.
    const PdeEntry* Find(const PdeNames& names) const;
    const PdeEntry* Find(std::string_view virtualPath) const { return Find(PdeNames(virtualPath)); }
    /// The bytes of an entry of this archive, ".cache" ones unpacked and on demand without the 8 bytes that
    /// lead pictures. None without an entry or when an archive in memory doesn't hold it. Throws
    /// std::runtime_error when it can't be unpacked.
    std::optional<eng::Bytes> ReadEntryUnpacked(const PdeEntry* entry, bool strip8HeaderForAssets) const;

    // Archives in memory.
    /// Makes an entry known, or changes its size, without bytes.
    void RegisterCatalogEntry(std::string_view fullPath, std::uint32_t size);
    /// Holds the bytes of an entry, packed as they would be in a file.
    void MountVirtualRaw(std::string_view groupName, std::string_view fullPath, eng::Bytes rawCacheBytes);
    /// Lets go of all bytes of a group and returns how many entries had some. The entries stay known.
    int EvictVirtualGroup(std::string_view groupName);

    /// Closes the file and lets go of held bytes; the entries stay listed.
    void Dispose();

    /// What stands in a ".cache" entry. Throws std::runtime_error for bytes that are none.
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
    mutable std::mutex _ioLock;
    mutable std::unordered_map<std::uint32_t, std::vector<std::uint32_t>> _fatCache;
    std::deque<PdeEntry> _entries;
    PdeEntryMap _entryMap;
    std::unordered_map<const PdeEntry*, eng::Bytes> _virtualRaw;
    std::unordered_map<std::string, std::vector<const PdeEntry*>> _virtualGroups;
    std::int64_t _directoryBytes = 0;
    int _refused = 0;
};

} // namespace lumivex
