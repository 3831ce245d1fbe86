#pragma once

#include <cstdint>

namespace lumivex {

/// Half floats of the archive formats; infinities and NaNs read as 0.
extern const float* const kHalfToFloatTable;
inline float HalfToFloat(std::uint16_t half) { return kHalfToFloatTable[half]; }

} // namespace lumivex
