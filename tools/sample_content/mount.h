#pragma once

namespace sample {

class Package;

/// Mounts a package's archive on top of the running content store, in memory. For tests and benchmarks.
void Mount(const Package& package);

} // namespace sample
