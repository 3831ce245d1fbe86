#pragma once

#include "engine/space.h"

#include <optional>

namespace eng {

/// The distance along the ray at which it enters the box: 0 from inside, none when it misses.
std::optional<float> rayEntry(const Ray& ray, const Bounds& box);

/// Turns one unit direction towards another at an even angular speed, t limited to 0..1.
glm::vec3 slerpDirection(const glm::vec3& from, const glm::vec3& to, float t);

// Measures that ignore height.
inline glm::vec3 flat(const glm::vec3& v) { return {v.x, 0, v.z}; }
inline float flatDistance(const glm::vec3& a, const glm::vec3& b) { return glm::length(flat(a - b)); }

inline float lengthSquared(const glm::vec3& v) { return glm::dot(v, v); }
inline float distanceSquared(const glm::vec3& a, const glm::vec3& b) { return lengthSquared(a - b); }

} // namespace eng
