#pragma once

#include "engine/ref.h"

/// How things are ended and freed; see ref.h.
namespace eng::detail {

struct Life {
    /// References read none from here on.
    static void markGone(Thing& thing) { thing._slot->id = 0; }
    static void free(Thing* thing) { delete thing; }
    static int users(const Thing& thing) { return thing._slot->users.load(std::memory_order_acquire); }
};

/// Frees what lost its last user and was not taken up again.
void freeUnused();

} // namespace eng::detail
