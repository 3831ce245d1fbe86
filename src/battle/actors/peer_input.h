#pragma once

#include "engine/space.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <string_view>

/// Checks of the values that other members of a room choose.
namespace lumivex {

/// Far beyond every map and speed, and small enough that squares and sums stay finite.
inline constexpr float kMaxPeerMagnitude = 100000;
/// Scores, kills and deaths are cut here, so that counting on can't overflow.
inline constexpr int kMaxPeerCount = 1000000;

/// False for NaN and infinity too.
inline bool IsUsablePeerValue(float value) { return std::abs(value) <= kMaxPeerMagnitude; }
inline bool IsUsablePeerValue(const glm::vec3& v) {
    return IsUsablePeerValue(v.x) && IsUsablePeerValue(v.y) && IsUsablePeerValue(v.z);
}

/// Raises a count to what the room reports; it never goes down.
inline void RaiseToReported(int& count, int reported) {
    count = std::max(count, std::min(reported, kMaxPeerCount));
}

/// Longer names belong to no asset, and would only fill logs and caches.
inline constexpr std::size_t kMaxPeerAssetName = 128;

/// Whether the text may become a part of an archive path: short, relative, and without "..".
inline bool IsSafePeerAssetName(std::string_view name) {
    const auto isRefused = [](char letter) {
        return letter == ':' || static_cast<unsigned char>(letter) < ' ';
    };
    return name.size() <= kMaxPeerAssetName && !name.starts_with('/') && !name.starts_with('\\') &&
           name.find("..") == std::string_view::npos && std::ranges::none_of(name, isRefused);
}

} // namespace lumivex
