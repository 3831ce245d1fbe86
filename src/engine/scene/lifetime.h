#pragma once

#include "engine/ref.h"

#include <vector>

/// How objects are destroyed and freed; see ref.h.
namespace eng::detail {

struct Lifetime {
    /// References are null from here on.
    static void markDestroyed(RefTarget& target) { target._slot->id = 0; }
    static void free(RefTarget* target) { delete target; }
    static int users(const RefTarget& target) { return target._slot->users.load(std::memory_order_acquire); }
};

/// Frees assets that lost their last reference and were not referenced again.
void freeUnused();

/// Every object, component and asset that is not destroyed, for finding leaks.
std::vector<const RefTarget*> liveTargets();

} // namespace eng::detail
