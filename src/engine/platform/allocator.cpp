#include "engine/platform/allocator.h"

#include <cerrno>
#include <cstdlib>
#include <malloc.h>
#include <sys/mman.h>

// The sanitizers bring an allocator of their own.
#ifdef __has_feature
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
#define ENG_SANITIZED
#endif
#endif
#if defined(__GLIBC__) && !defined(ENG_SANITIZED) && !defined(__SANITIZE_ADDRESS__) &&                       \
    !defined(__SANITIZE_THREAD__)

void eng::detail::tuneAllocator() {
    // Small blocks stay in the heap when they are freed, so that a panel that is rebuilt at every tap doesn't
    // pay for the same page faults again and again.
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
    // Images get mappings of their own. Among small blocks that outlive them they would leave gaps of some
    // hundred megabytes.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
}

/// Replaces the library's function, from which the software renderer gets its textures and render targets.
/// Large ones are put on huge pages: a new skin otherwise costs over a thousand page faults, which in a
/// virtual machine take most of the time that a match needs to load.
extern "C" int posix_memalign(void** block, std::size_t alignment, std::size_t size) noexcept {
    constexpr std::size_t kHugePage = 2 << 20;
    if (alignment < sizeof(void*) || (alignment & (alignment - 1)) != 0) return EINVAL;
    const bool large = size >= kHugePage && alignment <= kHugePage;
    void* const allocated = memalign(large ? kHugePage : alignment, size);
    if (!allocated) return ENOMEM;
    if (large) madvise(allocated, size - size % kHugePage, MADV_HUGEPAGE);
    *block = allocated;
    return 0;
}

#else

void eng::detail::tuneAllocator() {}

#endif
