#pragma once

#include "tools/sample_content/shapes/shape.h"

#include <span>
#include <string_view>

/// All featherless flight devices: jets and rotors on the back, and boards, carpets and saucers below the
/// feet. All are rigid, with their root at the origin between the shoulder blades.
namespace sample {

struct FlightDevice {
    std::string_view token;
    Shape (*make)(Tone body, Tone accent, int variant);
    Tone body, accent;
    int variant;
};
std::span<const FlightDevice> FlightDevices();
/// Where its trail begins: on the back, or below the feet of a rider.
glm::vec3 ExhaustOf(const FlightDevice& device);

} // namespace sample
