#pragma once

#include "engine/store.h"

/// The format of ".cache" entries: a header, then the payload, packed or stored.
namespace sample {

eng::Bytes StoredCache(eng::ByteView payload);
/// Packs the payload, or stores it uncompressed if packing would make it longer.
eng::Bytes PackedCache(eng::ByteView payload);

} // namespace sample
