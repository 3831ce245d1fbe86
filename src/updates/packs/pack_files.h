#pragma once

#include "engine/store.h"
#include "engine/text.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The files that streamed content comes in: the pack manifest and the packs. Neither is trusted.
namespace lumivex {

class JsonValue;

/// One pack file of a group.
struct WebPackShardMeta {
    std::string Group;
    std::string FileName; ///< below the CDN's base address
    int Part = 1;         ///< from 1
    int TotalParts = 1;
    std::int64_t Bytes = 0; ///< 0 when unknown
};

/// By group, each in part order.
using PackManifest = eng::OrderedMap<std::vector<WebPackShardMeta>>;

/// None without a "shards" list. Throws std::runtime_error for a part number or size that is no number.
std::optional<PackManifest> ReadPackManifest(const JsonValue& root);

/// Applies an "LXPK" container, plain or in gzip, to the content store, whose archive in memory takes the
/// place of those on disk. Throws std::runtime_error for a malformed one; the records before the fault stay.
/// Nothing happens without a content store, or for fewer than 16 bytes.
void MountPackBytes(std::string_view groupName, eng::ByteView rawPayload);

} // namespace lumivex
