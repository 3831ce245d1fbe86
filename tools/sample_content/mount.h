#pragma once

namespace sample {

class Package;

/// Puts a package's archive on top of the running content store, in memory. For checks and benchmarks.
void Mount(const Package& package);

} // namespace sample
