#pragma once

#include <bit>
#include <cmath>
#include <cstdint>

namespace eng::gfx {

/// Converts to IEEE half precision, rounding to nearest. Overflow gives the largest finite value, and NaN
/// gives 0.
inline std::uint16_t toHalfFloat(float x) {
    if (std::isnan(x)) return 0;
    const std::uint32_t bits = std::bit_cast<std::uint32_t>(x);
    const auto sign = static_cast<std::uint16_t>(bits >> 16 & 0x8000u);
    const float size = std::fabs(x);
    if (size >= 65504.0f) return static_cast<std::uint16_t>(sign | 0x7bffu);
    if (size < 6.103515625e-5f) { // subnormal: multiples of 2^-24
        return static_cast<std::uint16_t>(sign | static_cast<std::uint16_t>(std::lrint(size * 16777216.0f)));
    }
    // Adding half of the last kept bit carries into the exponent automatically.
    const std::uint32_t rounded = (bits & 0x7fffffffu) + 0xfffu + (bits >> 13 & 1u);
    return static_cast<std::uint16_t>(sign | static_cast<std::uint16_t>((rounded - 0x38000000u) >> 13));
}

} // namespace eng::gfx
