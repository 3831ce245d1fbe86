/*
 * Produces pseudo-random numbers from one 64-bit state, plus points on spheres and discs, and
 * hashes strings. Equal seeds repeat the same sequence, while the shared `random()` source is
 * seeded from the clocks.
 */
#include "engine/random.h"

#include "engine/clock.h"
#include "engine/space.h"

#include <cmath>

namespace eng {

void Random::seed(std::uint64_t seed) { _state = seed; }

std::uint32_t Random::next() {
    // SplitMix64: every seed is a good one, also 0 and its neighbours.
    std::uint64_t z = _state += 0x9e3779b97f4a7c15ull;
    z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9ull;
    z = (z ^ z >> 27) * 0x94d049bb133111ebull;
    return static_cast<std::uint32_t>((z ^ z >> 31) >> 32);
}

int Random::range(int low, int high) {
    if (high <= low) return low;
    const auto choices = static_cast<std::uint64_t>(std::int64_t{high} - low);
    // Scales 32 random bits down to the choices, so `high` is never returned: for 1 to 7,
    // 0x80000000 gives 1 + 3 = 4.
    return static_cast<int>(low + static_cast<std::int64_t>(choices * next() >> 32));
}

glm::vec3 Random::onSphere() {
    const float z = range(-1.0f, 1.0f), turn = range(0.0f, kTwoPi);
    // Rounding must not push the root's argument below 0.
    const float ring = std::sqrt(std::max(0.0f, 1 - z * z));
    return {ring * std::cos(turn), ring * std::sin(turn), z};
}

glm::vec3 Random::insideSphere() {
    const glm::vec3 direction = onSphere();
    // Volume grows with the cube of the radius; without the root, points would crowd the centre.
    return direction * std::cbrt(unit());
}

glm::vec2 Random::insideDisc() {
    const float turn = range(0.0f, kTwoPi), distance = std::sqrt(unit());
    return {distance * std::cos(turn), distance * std::sin(turn)};
}

Random& random() {
    static Random source(static_cast<std::uint64_t>(nanoTicks()) ^ static_cast<std::uint64_t>(unixMillis())
                                                                       << 20);
    return source;
}

std::uint32_t stableHash32(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    for (const char c : text) hash = (hash ^ static_cast<std::uint8_t>(c)) * 16777619u;
    return hash;
}

} // namespace eng
