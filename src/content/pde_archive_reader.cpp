/*
 * Reads files out of an encrypted block archive, or out of memory for a virtual one. Opening an
 * archive walks its directory tree once and puts each accepted file into a caseless hash table;
 * later lookups use only that table. A read follows the chain of block numbers, decrypts the
 * blocks and unpacks entries whose path ends in ".cache". A virtual archive starts empty and is
 * filled by registering and mounting. The table, the groups and the mounted bytes all refer to
 * entries by address, so an entry must never move once added.
 */
#include "content/pde_archive_reader.h"

#include "content/caseless_hash.h"
#include "content/pde_format.h"
#include "engine/log.h"
#include "engine/text.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace lumivex {

namespace {

// The root has depth 0, so depth 32 is still read and 33 is refused.
constexpr int kDepthLimit = 32;
/// Block numbers have 31 bits; the top one is a flag for the archive writer.
constexpr std::uint32_t kNextBlock = 0x7FFF'FFFFu;

} // namespace

std::string NormalArchivePath(std::string_view path) {
    std::string normal = eng::trim(path);
    std::replace(normal.begin(), normal.end(), '\\', '/');
    // For a path of slashes alone the search returns npos, and the erase empties the string.
    // Callers treat an empty path as no entry.
    normal.erase(0, normal.find_first_not_of('/'));
    return normal;
}

// Entries by path

PdeNames::PdeNames(std::string_view path) {
    // The order is the order of preference in Find: "ui/a.dds" yields "ui/a.dds", "ui/a.dds.cache"
    // and "ui/a.tga.cache". An empty path yields no names and finds nothing.
    std::string normal = NormalArchivePath(path);
    if (normal.empty()) return;
    const auto add = [this](std::string name) {
        // Has to be taken before the next line moves the name away.
        const std::uint32_t hash = CaselessHash(name);
        all.push_back({std::move(name), hash});
    };
    all.reserve(3);
    add(normal);
    add(normal + ".cache");
    if (eng::endsWithCaseless(normal, ".dds")) add(normal.substr(0, normal.size() - 4) + ".tga.cache");
}

// Linear probing: returns the slot that holds the path, or the first free one, where it would go.
// The table must not be empty. The search ends because Set keeps at least half of the slots free.
PdeEntryMap::Slot& PdeEntryMap::SlotOf(std::string_view path, std::uint32_t hash) {
    // Works as a modulo because the size is a power of two: it starts at 64 and grows by a factor
    // of 4. With 64 slots, hash 71 starts at slot 7.
    const std::size_t mask = _slots.size() - 1;
    std::size_t at = hash & mask;
    while (_slots[at].entry &&
           (_slots[at].hash != hash || !eng::equalCaseless(_slots[at].entry->Path, path))) {
        at = (at + 1) & mask;
    }
    return _slots[at];
}

const PdeEntry* PdeEntryMap::Find(std::string_view path, std::uint32_t hash) const {
    if (_slots.empty()) return nullptr;
    return const_cast<PdeEntryMap*>(this)->SlotOf(path, hash).entry;
}

void PdeEntryMap::Set(PdeEntry* entry) {
    // With 64 slots, the 33rd entry makes 66 > 64 and the table grows to 256 first. This also
    // creates the table on the first call.
    if ((_count + 1) * 2 > _slots.size()) {
        std::vector<Slot> old(std::max<std::size_t>(64, _slots.size() * 4));
        old.swap(_slots);
        const std::size_t mask = _slots.size() - 1;
        for (const Slot& slot : old) {
            if (!slot.entry) continue;
            // Paths in the old table are already distinct, so a free slot is enough and no text is
            // compared.
            std::size_t at = slot.hash & mask;
            while (_slots[at].entry) at = (at + 1) & mask;
            _slots[at] = slot;
        }
    }
    const std::uint32_t hash = CaselessHash(entry->Path);
    Slot& slot = SlotOf(entry->Path, hash);
    // A path that is already present gets the new entry and isn't counted again, so the last of
    // several duplicates is the one found.
    if (!slot.entry) ++_count;
    slot = {hash, entry};
}

// Files

PdeArchiveReader::PdeArchiveReader(const std::string& pdePath)
    : _isVirtual(false), _filePath(pdePath), _file(eng::files::Reader::open(pdePath)) {
    if (!_file) throw std::runtime_error("can't open " + pdePath);
    if (_file->length() < std::int64_t{2} * pde::kBlockSize)
        throw std::runtime_error("no directory in " + pdePath);
    _directoryBytes = _file->length();
    // The root directory is a single block, number 0. The empty prefix keeps a leading slash out
    // of the paths.
    IndexDirectory(0, pde::kBlockSize, "", 0);
    if (_refused > 0) {
        eng::logWarning("[PDE] {} entries of {} can't be right and are left out", _refused, pdePath);
    }
}

PdeArchiveReader::PdeArchiveReader() : _isVirtual(true), _filePath("virtual://webgl-cdn") {}

PdeArchiveReader::~PdeArchiveReader() = default;

void PdeArchiveReader::IndexDirectory(std::uint32_t block, std::uint32_t size, const std::string& prefix,
                                      int depth) {
    // Directories share no blocks, so their total size never exceeds the file's. A cyclic one exhausts this
    // budget.
    if (depth > kDepthLimit || size > _directoryBytes) {
        ++_refused;
        return;
    }
    // Charged on each visit, before anything is read. The depth limit alone would not be enough: a
    // directory that lists itself several times would multiply at every level.
    _directoryBytes -= size;
    const eng::Bytes records = ReadRawBlocks(block, size);
    for (std::size_t at = 0; at + pde::kRecordSize <= records.size(); at += pde::kRecordSize) {
        const std::uint8_t* record = records.data() + at;
        if (record[0] != pde::kKindFile && record[0] != pde::kKindDirectory) continue;
        const auto* letters = reinterpret_cast<const char*>(record + 1);
        // A name that fills the whole field has no terminating zero, so the length is bounded by
        // the field.
        const std::string_view name(letters, strnlen(letters, pde::kNameSize));
        if (name.empty()) continue;

        PdeEntry entry;
        entry.Path.reserve(prefix.size() + 1 + name.size());
        if (!prefix.empty()) entry.Path.append(prefix).append(1, '/');
        entry.Path.append(name);
        std::memcpy(&entry.Block, record + 120, 4);
        std::memcpy(&entry.Size, record + 124, 4);
        // Directories are only walked and never become entries. A file larger than the archive is
        // refused because ReadRawBlocks allocates the full stated size before it reads.
        if (record[0] == pde::kKindDirectory)
            IndexDirectory(entry.Block, entry.Size, entry.Path, depth + 1);
        else if (entry.Size > _file->length())
            ++_refused;
        else
            AddEntry(std::move(entry));
    }
}

void PdeArchiveReader::AddEntry(PdeEntry entry) {
    // Entries point back to this reader, so it has to stay at its address while they are in use.
    entry.SourceArchive = this;
    _entries.push_back(std::move(entry));
    _entryMap.Set(&_entries.back());
}

void PdeArchiveReader::ReadDecrypted(std::int64_t offset, std::span<std::uint8_t> into) const {
    const std::int64_t available =
        std::clamp<std::int64_t>(_file->length() - offset, 0, static_cast<std::int64_t>(into.size()));
    _file->read(offset, into.first(static_cast<std::size_t>(available)));
    // The keystream depends on the position in the file, so the offset must be the one the bytes
    // were read from.
    pde::ApplyKeystream(into, offset);
}

std::uint32_t PdeArchiveReader::GetFatEntry(std::uint32_t block) const {
    const std::uint32_t segment = block / pde::kBlocksPerSegment;
    const std::int64_t offset = static_cast<std::int64_t>(segment) * pde::kSegmentSize;
    if (offset >= _file->length()) return 0; // a damaged chain points outside the file
    // Each segment starts with its own table of links, which is decrypted once and then kept. This
    // const method fills shared state without a lock, so reads from several threads need one
    // outside.
    std::vector<std::uint32_t>& fat = _fatCache[segment];
    if (fat.empty()) {
        fat.resize(pde::kBlocksPerSegment);
        ReadDecrypted(offset, {reinterpret_cast<std::uint8_t*>(fat.data()), pde::kBlockSize});
    }
    return fat[block % pde::kBlocksPerSegment];
}

// Every pass adds at least one byte, so even a circular chain ends once `size` is reached. If the
// chain ends early, the rest of the result stays zero.
eng::Bytes PdeArchiveReader::ReadRawBlocks(std::uint32_t startBlock, std::uint32_t size) const {
    eng::Bytes bytes(size);
    std::uint32_t block = startBlock;
    for (std::size_t done = 0; done < size;) {
        // Consecutive blocks are read in a single call.
        const std::int64_t offset = pde::OffsetOfBlock(block);
        std::size_t run = std::min<std::size_t>(pde::kBlockSize, size - done);
        std::uint32_t next = 0;
        while (done + run < size) {
            next = GetFatEntry(block) & kNextBlock;
            // Chain 5, 6, 9 gives one read for 5 and 6 and another for 9. A run also stops before
            // the first block of a segment, because that segment's link table lies in between.
            if (next != block + 1 || next % pde::kBlocksPerSegment == 0) break;
            block = next;
            run = std::min<std::size_t>(run + pde::kBlockSize, size - done);
        }
        ReadDecrypted(offset, std::span(bytes).subspan(done, run));
        done += run;
        if (done < size && next == 0) break;
        block = next;
    }
    return bytes;
}

// Queries

const PdeEntry* PdeArchiveReader::Find(const PdeNames& names) const {
    for (const PdeNames::Name& name : names.all) {
        if (const PdeEntry* entry = _entryMap.Find(name.path, name.hash)) return entry;
    }
    return nullptr;
}

// The path must already be normalized; no other spellings are tried.
const PdeEntry* PdeArchiveReader::FindExactly(std::string_view path) const {
    return _entryMap.Find(path, CaselessHash(path));
}

std::optional<eng::Bytes> PdeArchiveReader::ReadEntryUnpacked(const PdeEntry* entry,
                                                              bool strip8HeaderForAssets) const {
    if (!entry) return std::nullopt;
    const bool packed = eng::endsWithCaseless(entry->Path, ".cache");
    if (_isVirtual) {
        const auto held = _virtualRaw.find(entry);
        // The entry may be known from the catalog while its bytes were never mounted or have been
        // evicted.
        if (held == _virtualRaw.end()) return std::nullopt;
        return packed ? UnpackCache(held->second, strip8HeaderForAssets) : held->second;
    }
    if (!_file) throw std::runtime_error("the archive is closed");
    eng::Bytes raw = ReadRawBlocks(entry->Block, entry->Size);
    return packed ? UnpackCache(raw, strip8HeaderForAssets) : std::move(raw);
}

// In-memory archives

void PdeArchiveReader::RegisterCatalogEntry(std::string_view fullPath, std::uint32_t size) {
    std::string path = NormalArchivePath(fullPath);
    if (path.empty()) return;
    if (const PdeEntry* known = FindExactly(path)) {
        // Updated in place, so pointers handed out earlier stay valid.
        const_cast<PdeEntry*>(known)->Size = size;
        return;
    }
    PdeEntry entry;
    entry.Path = std::move(path);
    entry.Size = size;
    AddEntry(std::move(entry));
}

void PdeArchiveReader::MountVirtualRaw(std::string_view groupName, std::string_view fullPath,
                                       eng::Bytes rawCacheBytes) {
    const std::string path = NormalArchivePath(fullPath);
    if (path.empty()) return;
    // Comes first so that the path has an entry whose address can serve as the key. Mounting a
    // path again replaces its bytes.
    RegisterCatalogEntry(path, static_cast<std::uint32_t>(rawCacheBytes.size()));
    const PdeEntry* entry = FindExactly(path);
    _virtualRaw[entry] = std::move(rawCacheBytes);
    if (!groupName.empty()) _virtualGroups[std::string(groupName)].push_back(entry);
}

int PdeArchiveReader::EvictVirtualGroup(std::string_view groupName) {
    const auto group = _virtualGroups.find(std::string(groupName));
    if (group == _virtualGroups.end()) return 0;
    int released = 0;
    // An entry mounted twice in the group counts once, as the second erase finds nothing. The
    // entry itself stays in the catalog and can still be found, but reads give nullopt until it is
    // mounted again.
    for (const PdeEntry* entry : group->second) released += static_cast<int>(_virtualRaw.erase(entry));
    _virtualGroups.erase(group);
    return released;
}

// Entries and the table survive, so lookups still work afterwards. Reading an entry then throws
// for a file archive and gives nullopt for a virtual one.
void PdeArchiveReader::Dispose() {
    _virtualRaw.clear();
    _virtualGroups.clear();
    _file.reset();
}

} // namespace lumivex
