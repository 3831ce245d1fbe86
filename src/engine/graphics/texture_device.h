#pragma once

#include "engine/texture.h"

#include <cstdint>
#include <vector>

namespace eng {

/// What a texture keeps behind its numbers: the pixels, and what the device has of them. The device's half is
/// made when the texture is first drawn, so textures can be made before there is a device.
struct Texture::Device {
    Picture picture;
    std::vector<std::uint16_t> halfFloats;
    bool final = false;
    bool shared = false; ///< a built-in picture that others may ask for again

    unsigned name = 0; ///< of the device's texture
    int levels = 1;
    bool pixelsChanged = true, settingsChanged = true;
    int settingsVersion = -1; ///< of the quality settings that were applied
    bool target = false;      ///< drawn by cameras; nothing is uploaded
};

} // namespace eng

namespace eng::gfx {

/// Frees the device's texture when the device next has time for it; from any thread.
void releaseTexture(unsigned name);

} // namespace eng::gfx
