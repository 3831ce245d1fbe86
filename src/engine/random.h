#pragma once

#include "engine/space.h"

#include <cstdint>
#include <string_view>

/// A seedable random generator. Game rules take a `Random&`, so that tests can inject a seeded one.
namespace eng {

class Random {
public:
    explicit Random(std::uint64_t seed = 0x9e3779b97f4a7c15ull) { this->seed(seed); }
    void seed(std::uint64_t seed);
    std::uint32_t next();
    /// 0 to 1, inclusive.
    float unit() { return static_cast<float>(next() >> 8) / 16777215.0f; }
    /// Both ends inclusive.
    float range(float low, float high) { return low + (high - low) * unit(); }
    /// Excludes the upper end; returns `low` for an empty range.
    int range(int low, int high);
    bool chance(float probability) { return unit() < probability; }
    glm::vec3 insideSphere();
    glm::vec2 insideDisc();
    glm::vec3 onSphere();

private:
    std::uint64_t _state = 0;
};

/// The shared generator, seeded with the start time.
Random& random();

/// FNV-1a, for seeds and keys that must be stable across runs.
std::uint32_t stableHash32(std::string_view text);

} // namespace eng
