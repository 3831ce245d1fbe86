/*
 * Builds round gun parts by turning a lathe profile onto +z, and flat ones from boxes or extruded
 * outlines, each painted with a single tone.
 */
#include "tools/sample_content/weapons/gun_parts.h"

#include <algorithm>
#include <array>

namespace sample {

Shape Turned(std::span<const glm::vec2> profile, const glm::vec3& from, Tone tone, int sides) {
    // Turning comes before moving, so `from` is given in the weapon's axes and marks where profile
    // offset 0 lands.
    return Lathe(profile, sides).Paint(tone).Turn({90, 0, 0}).Move(from);
}

Shape Tube(float radius, float length, const glm::vec3& from, Tone tone, int sides) {
    // Thin tubes get a smaller bevel: radius 0.01 gives 0.003, leaving end rings of 0.007. Lengths
    // below twice the bevel would fold the profile back.
    const float edge = std::min(0.008f, radius * 0.3f);
    const std::array<glm::vec2, 4> profile{
        {{radius - edge, 0}, {radius, edge}, {radius, length - edge}, {radius - edge, length}}};
    return Turned(profile, from, tone, sides);
}

Shape Barrel(float radius, float length, const glm::vec3& from, Tone tone) {
    // The flare has a fixed length, so `length` must exceed 0.065.
    const float end = length - 0.065f;
    // The last point steps back inside the rim, hollowing the muzzle: length 0.3 puts the rim at
    // 0.3 and the recess at 0.288.
    const std::array<glm::vec2, 7> profile{{{radius, 0},
                                            {radius, end},
                                            {radius * 1.5f, end + 0.008f},
                                            {radius * 1.6f, end + 0.018f},
                                            {radius * 1.6f, length - 0.01f},
                                            {radius * 1.35f, length},
                                            {radius * 0.6f, length - 0.012f}}};
    return Turned(profile, from, tone);
}

Shape Block(const glm::vec3& size, const glm::vec3& center, Tone tone, float bevel) {
    return Box(size, bevel).Paint(tone).Move(center);
}

Shape SideCut(std::span<const glm::vec2> outline, float thickness, Tone tone, float bevel) {
    // This turn takes the outline's x to +z and leaves y up, so thickness runs along x.
    return Plate(outline, thickness, bevel).Paint(tone).Turn({0, -90, 0});
}

} // namespace sample
