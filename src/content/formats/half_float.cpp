/*
 * Expands all 65,536 half floats once into a table, so that a conversion is a single lookup.
 */
#include "content/formats/half_float.h"

#include <cmath>
#include <vector>

namespace lumivex {

namespace {

const std::vector<float>& Table() {
    static const std::vector<float> table = [] {
        std::vector<float> values(65'536);
        for (int half = 0; half < 65'536; ++half) {
            // 0x3C00 has exponent 15 and no fraction, giving 1; 0xC000 gives -2.
            const int exponent = half >> 10 & 31;
            const float part = static_cast<float>(half & 1023) / 1024.0f;
            float value = 0;
            if (exponent == 0)
                value = std::ldexp(part, -14);
            else if (exponent < 31)
                value = std::ldexp(1 + part, exponent - 15);
            values[static_cast<std::size_t>(half)] = half & 0x8000 ? -value : value;
        }
        return values;
    }();
    return table;
}

} // namespace

// Set during static initialisation, so static initialisers in other files can't count on it.
const float* const kHalfToFloatTable = Table().data();

} // namespace lumivex
