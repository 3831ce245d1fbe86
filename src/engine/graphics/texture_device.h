#pragma once

#include "engine/graphics/registry.h"
#include "engine/graphics/surface.h"
#include "engine/texture.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace eng {

/// What a texture keeps behind its numbers: the pixels, and what the device has of them. The device's half is
/// made when the texture is first drawn, so textures can be made before there is a device.
struct Texture::Device {
    Picture picture;
    std::vector<std::uint16_t> halfFloats;
    bool final = false;
    bool everFinal = false;                ///< stands among those that a pause looks after
    bool shared = false;                   ///< a built-in picture that others may ask for again
    std::unique_ptr<gfx::Surface> surface; ///< of render targets: nothing is uploaded

    GLuint name = 0;
    int generation = 0; ///< of the device that the name belongs to
    bool pixelsChanged = true, settingsChanged = true;
    int quality = -1; ///< the settings that were applied, as one number
};

} // namespace eng

namespace eng::gfx {

/// Textures whose pixels only the device has, once it has them.
Registry<Texture>& finalTextures();

/// Frees the device's texture, if that device is still there.
void deleteTexture(GLuint name, int generation);
/// The device's texture, with everything that changed brought up to date; it may be bound to the last unit.
GLuint textureName(const Texture& texture);
void bindTextureName(int unit, GLenum kind, GLuint name);
/// For work on textures that must not disturb what is bound for drawing.
inline constexpr int kWorkUnit = 15;
/// Nothing is known about the units any more.
void forgetTextures();

/// Transparent black pixels beside visible ones take their colour, so that filtering makes no dark rim. False
/// when the picture uses its alpha for something else or not at all.
bool bleedIntoTransparent(Picture& picture);
/// Half as large; where `alphaWeighs`, transparent pixels leave the colour alone.
Picture halved(const Picture& picture, bool alphaWeighs);

} // namespace eng::gfx
