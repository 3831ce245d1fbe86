#pragma once

#include <string>

namespace sample {

/// Writes well-formed inputs into one subfolder for each fuzz target, so that fuzzing starts inside the
/// formats instead of failing at their headers. The package must have been written before.
void WriteFuzzSeeds(const std::string& packageFolder, const std::string& seedFolder);

} // namespace sample
