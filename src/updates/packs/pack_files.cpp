/*
 * Turns streamed content into data the game can use, in two independent steps. ReadPackManifest
 * groups the shard entries of the JSON manifest and puts them in part order, which tells the
 * streamer what to download. MountPackBytes then takes the bytes of one downloaded pack, unpacks
 * gzip if needed, and lets ApplyContainer walk the records through a PackReader. Records take
 * effect as they are read, so a pack that breaks off halfway has already changed the content
 * store.
 */
#include "updates/packs/pack_files.h"

#include "content/archive_store.h"
#include "content/configuration.h"
#include "content/data_manager.h"
#include "models/animation/animation_library.h"
#include "updates/json_fields.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace lumivex {
namespace {

// An empty container already takes 20 bytes: 4 for the magic, 4 for the version and 4 for each of
// three counts. Below 16 bytes a payload is ignored; from 16 on, a malformed one throws.
constexpr std::size_t kSmallestPack = 16;
constexpr int kContainerVersion = 1;

/// 1 when the key is missing, but 0 when its value is null.
int ReadPartNumber(const JsonValue& shard, std::string_view key) {
    return HasKey(shard, key) ? ReadInteger(shard[key]).value_or(0) : 1;
}

/// Throws as soon as a field does not fit into what is left, before anything is allocated for it.
class PackReader {
public:
    explicit PackReader(eng::ByteView bytes) : _reader(bytes) {}

    std::int32_t Int32() { return Checked(_reader.i32()); }
    std::uint32_t UInt32() { return Checked(_reader.u32()); }
    // The count is signed and wide so that a negative Int32 length gets here unchanged. Converted
    // to unsigned first, -1 would become the largest possible length.
    eng::ByteView Bytes(std::int64_t count) {
        if (count < 0) throw std::runtime_error("A record of the pack has a negative length");
        return Checked(_reader.bytes(static_cast<std::uint64_t>(count)));
    }
    eng::ByteView LongBytes() { return Bytes(Int32()); }
    // The length is not checked by itself; this relies on the reader's failure flag still being
    // set when Bytes tests it.
    std::string ShortText() { return Decode(Bytes(_reader.u16())); }
    std::string LongText() { return Decode(LongBytes()); }
    void SkipExtra() { Bytes(_reader.u8()); }

private:
    template <class T> T Checked(T value) const {
        if (_reader.failed()) throw std::runtime_error("The pack ends inside a record");
        return value;
    }
    static std::string Decode(eng::ByteView bytes) {
        std::string text = eng::textOf(bytes);
        if (eng::validUtf8(text)) return text;
        return eng::fromUtf32(eng::toUtf32(text));
    }

    eng::ByteReader _reader;
};

void ApplyContainer(std::string_view groupName, eng::ByteView container, PdeArchiveReader& archive) {
    PackReader reader(container);
    if (eng::textOf(reader.Bytes(4)) != "LXPK") throw std::runtime_error("Invalid LXPK magic header");
    if (const int version = reader.Int32(); version != kContainerVersion)
        throw std::runtime_error(eng::format("Unsupported LXPK version {0}", version));

    // Each of the three lists starts with its count, and a count of zero or less skips the list.
    for (int configs = reader.Int32(); configs > 0; --configs) {
        const std::string name = reader.ShortText();
        SetVirtualConfigText(name, reader.LongText());
    }
    for (int catalogEntries = reader.Int32(); catalogEntries > 0; --catalogEntries) {
        const std::string path = reader.ShortText();
        const std::uint32_t size = reader.UInt32();
        // The extra bytes are unused but must be consumed, or the next entry would be read from
        // the wrong offset.
        reader.SkipExtra();
        archive.RegisterCatalogEntry(path, size);
    }
    for (int files = reader.Int32(); files > 0; --files) {
        const std::string path = reader.ShortText();
        const eng::ByteView data = reader.LongBytes();
        // Files carry the group's name, by which EvictOtherMaps later removes them. Configs and
        // catalog entries are not tied to a group.
        archive.MountVirtualRaw(groupName, path, {data.begin(), data.end()});
    }
}

} // namespace

std::optional<PackManifest> ReadPackManifest(const JsonValue& root) {
    if (!root["shards"].IsList()) return std::nullopt;
    PackManifest groups;
    for (const JsonValue& entry : root["shards"].Items()) {
        WebPackShardMeta shard{.Group = entry["group"].TextForm().value_or(""),
                               .FileName = entry["file"].TextForm().value_or("")};
        if (shard.Group.empty() || shard.FileName.empty()) continue;
        shard.Part = ReadPartNumber(entry, "part");
        shard.TotalParts = ReadPartNumber(entry, "totalParts");
        shard.Bytes = ReadByteCount(entry["bytes"]).value_or(0);
        groups[shard.Group].push_back(shard);
    }
    for (auto& group : groups) {
        // Stable, so shards with the same part number keep their order in the manifest.
        std::stable_sort(
            group.second.begin(), group.second.end(),
            [](const WebPackShardMeta& a, const WebPackShardMeta& b) { return a.Part < b.Part; });
    }
    return groups;
}

void MountPackBytes(std::string_view groupName, eng::ByteView rawPayload) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (rawPayload.size() < kSmallestPack || !content) return;
    PdeArchiveReader& archive = content->Archives().EnsureVirtualPdeMounted();
    ForgetResolvedClips();
    // A plain container starts with "LX", 0x4C 0x58, so it cannot be taken for gzip. The size
    // check above keeps both reads in range.
    const bool gzipped = rawPayload[0] == 0x1F && rawPayload[1] == 0x8B;
    if (!gzipped) return ApplyContainer(groupName, rawPayload, archive);
    const std::optional<eng::Bytes> container = eng::inflate(rawPayload);
    if (!container) throw std::runtime_error("The pack's gzip stream is damaged or too large");
    ApplyContainer(groupName, *container, archive);
}

} // namespace lumivex
