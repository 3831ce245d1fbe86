#include "progression/chests/chest_holdings.h"

#include "progression/chests/chest_catalog.h"

#include <algorithm>

namespace lumivex {

void EnsureChestArraysSized(PlayerState& player) {
    const std::size_t length = std::max<std::size_t>(13, OfficialChestCatalog()->size());
    for (std::vector<int>* counts : {&player.OwnedChestCounts, &player.OwnedChestKeyCounts}) {
        if (counts->size() < length) counts->resize(length);
    }
}

} // namespace lumivex
