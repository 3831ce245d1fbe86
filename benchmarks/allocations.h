#pragma once

/// Heap allocations of this thread since the program began, for benchmarks of what must make none.
long allocations();
