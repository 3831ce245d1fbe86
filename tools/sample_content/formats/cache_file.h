#pragma once

#include "engine/store.h"

/// The form of ".cache" entries: a header, then the payload, packed or as it is.
namespace sample {

eng::Bytes StoredCache(eng::ByteView payload);
/// Packed; stored where that would be longer.
eng::Bytes PackedCache(eng::ByteView payload);

} // namespace sample
