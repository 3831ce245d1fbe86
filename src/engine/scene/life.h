#pragma once

#include "engine/ref.h"

#include <vector>

/// How objects are destroyed and freed; see ref.h.
namespace eng::detail {

struct Life {
    /// References are null from here on.
    static void markGone(Thing& thing) { thing._slot->id = 0; }
    static void free(Thing* thing) { delete thing; }
    static int users(const Thing& thing) { return thing._slot->users.load(std::memory_order_acquire); }
};

/// Frees assets that lost their last reference and were not referenced again.
void freeUnused();

/// Every object, component and asset that is not destroyed, for finding leaks.
std::vector<const Thing*> liveThings();

} // namespace eng::detail
