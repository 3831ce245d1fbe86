#pragma once

#include "engine/space.h"

#include <cstdint>
#include <string_view>

/// Chance from one seedable source. Rules take a `Random&`, so that a check decides what falls.
namespace eng {

class Random {
public:
    explicit Random(std::uint64_t seed = 0x9e3779b97f4a7c15ull) { this->seed(seed); }
    void seed(std::uint64_t seed);
    std::uint32_t next();
    /// 0 to 1, both ends.
    float unit() { return static_cast<float>(next() >> 8) / 16777215.0f; }
    /// Both ends.
    float range(float low, float high) { return low + (high - low) * unit(); }
    /// Without the upper end; `low` where there is nothing between.
    int range(int low, int high);
    bool chance(float probability) { return unit() < probability; }
    glm::vec3 insideSphere();
    glm::vec2 insideDisc();
    glm::vec3 onSphere();

private:
    std::uint64_t _state = 0;
};

/// The game's own source, seeded by the time of the start.
Random& random();

/// FNV-1a: for seeds and keys that must outlive the run.
std::uint32_t stableHash32(std::string_view text);

} // namespace eng
