#pragma once

#include "tools/sample_content/shapes/shape.h"

/// Building blocks for guns of all sizes. Barrels lie along +z.
namespace sample {

/// A lathed part along +z: each point is a radius and a z offset.
Shape Turned(std::span<const glm::vec2> profile, const glm::vec3& from, Tone tone, int sides = 12);
Shape Tube(float radius, float length, const glm::vec3& from, Tone tone, int sides = 12);
/// Has a thicker end, so that the muzzle is easy to see.
Shape Barrel(float radius, float length, const glm::vec3& from, Tone tone);
Shape Block(const glm::vec3& size, const glm::vec3& center, Tone tone, float bevel = 0.016f);
/// An outline seen from the right, z ahead and y up.
Shape SideCut(std::span<const glm::vec2> outline, float thickness, Tone tone, float bevel = 0.012f);

} // namespace sample
