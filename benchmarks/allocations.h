#pragma once

/// Heap allocations of this thread since startup, for benchmarks of code that must not allocate.
long allocations();
