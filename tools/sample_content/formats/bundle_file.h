#pragma once

#include "engine/store.h"

#include <string>
#include <utility>
#include <vector>

/// Bundles bring entries and configuration texts into a running game.
namespace sample {

using NamedBytes = std::vector<std::pair<std::string, eng::Bytes>>;

/// The plain form; a name "HotConfig/….json" carries a configuration text. Entries in their archive form.
eng::Bytes PlainBundle(const NamedBytes& entries);
/// The container form; `known` are paths and sizes of entries that come without bytes.
eng::Bytes ContainerBundle(const NamedBytes& texts, const NamedBytes& entries,
                           const std::vector<std::pair<std::string, std::uint32_t>>& known = {});

} // namespace sample
