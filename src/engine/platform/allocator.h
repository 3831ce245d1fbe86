#pragma once

namespace eng::detail {

/// Adapts the C library's allocator to a game that allocates and frees many images. It does nothing with
/// another library than the GNU one.
void tuneAllocator();

} // namespace eng::detail
