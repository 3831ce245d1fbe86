/*
 * Replaces global new and delete with malloc and free, counting each request in a thread-local
 * number that freeing never lowers.
 */
#include "benchmarks/allocations.h"

#include <cstdlib>
#include <new>

static thread_local long made = 0;
long allocations() { return made; }

// The array and nothrow forms come here too.
void* operator new(std::size_t size) {
    ++made;
    // malloc(0) may return null, which would pass for a failure here.
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
