#pragma once

#include "tools/sample_content/shapes/shape.h"

/// What guns of all sizes are put together from. Barrels lie along +z.
namespace sample {

/// A turned part along +z: each point is a radius and how far ahead it lies.
Shape Turned(std::span<const glm::vec2> profile, const glm::vec3& from, Tone tone, int sides = 12);
Shape Tube(float radius, float length, const glm::vec3& from, Tone tone, int sides = 12);
/// With a thicker end, so that everybody sees where the shots come from.
Shape Barrel(float radius, float length, const glm::vec3& from, Tone tone);
Shape Block(const glm::vec3& size, const glm::vec3& center, Tone tone, float bevel = 0.016f);
/// An outline seen from the right, z ahead and y up.
Shape SideCut(std::span<const glm::vec2> outline, float thickness, Tone tone, float bevel = 0.012f);

} // namespace sample
