/*
 * Tests whether a world point is walkable, by the bit mask if it is usable and by the bounding
 * rectangle otherwise, and uses that test to slide a blocked move along one axis.
 */
#include "content/maps/map_nav_data.h"

#include <algorithm>
#include <cmath>

namespace lumivex {

bool MapNavData::HasWalkMask() const {
    return WalkGridW >= 8 && WalkGridH >= 8 &&
           std::uint64_t{WalkMaskBytes.size()} * 8 >=
               static_cast<std::uint64_t>(WalkGridW) * static_cast<std::uint64_t>(WalkGridH);
}

bool MapNavData::IsWalkableWorldXZ(float x, float z) const {
    if (!HasWalkMask()) return x >= MinX && x <= MaxX && z >= MinZ && z <= MaxZ;
    const auto w = static_cast<float>(WalkGridW), h = static_cast<float>(WalkGridH);
    // Columns count down from MaxX: with X from -40 to 40 and 80 columns, x = 39.5 gives column 0,
    // while x = -40 gives 80, which is outside.
    const float column = std::floor((MaxX - x) / std::max(MaxX - MinX, 4.0f) * w);
    const float row = std::floor((z - MinZ) / std::max(MaxZ - MinZ, 4.0f) * h);
    // Checked as floats before the casts; NaN fails as well.
    if (!(column >= 0 && column < w && row >= 0 && row < h)) return false;
    const std::uint64_t bit = static_cast<std::uint64_t>(column) +
                              static_cast<std::uint64_t>(row) * static_cast<std::uint64_t>(WalkGridW);
    return bit / 8 < WalkMaskBytes.size() && (WalkMaskBytes[bit / 8] >> (bit % 8) & 1) != 0;
}

glm::vec3 MapNavData::ClampToWalkableWorldXZ(const glm::vec3& previous, const glm::vec3& next) const {
    constexpr float kMargin = 0.35f;
    const float x = eng::clampLow(next.x, MinX + kMargin, MaxX - kMargin);
    const float z = eng::clampLow(next.z, MinZ + kMargin, MaxZ - kMargin);
    if (!HasWalkMask() || IsWalkableWorldXZ(x, z)) return {x, next.y, z};
    if (IsWalkableWorldXZ(x, previous.z)) return {x, next.y, previous.z};
    if (IsWalkableWorldXZ(previous.x, z)) return {previous.x, next.y, z};
    if (IsWalkableWorldXZ(previous.x, previous.z)) return {previous.x, next.y, previous.z};
    // If the starting point is blocked too, the move goes through, so a player in a closed cell
    // can still leave it.
    return {x, next.y, z};
}

} // namespace lumivex
