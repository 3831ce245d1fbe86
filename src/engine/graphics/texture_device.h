#pragma once

#include "engine/graphics/registry.h"
#include "engine/graphics/surface.h"
#include "engine/texture.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace eng {

/// A texture's backing data: its pixels and their GPU copy. The GPU copy is created on first draw, so
/// textures can be created before there is a device.
struct Texture::Device {
    Bitmap bitmap;
    std::vector<std::uint16_t> halfFloats;
    bool final = false;
    bool backedUpOnPause = false;          ///< registered among the textures that are backed up on pause
    bool shared = false;                   ///< a built-in image that may be requested again
    std::unique_ptr<gfx::Surface> surface; ///< of render targets: nothing is uploaded

    GLuint name = 0;
    int generation = 0; ///< of the device that the name belongs to
    glm::ivec2 size{0}; ///< as it was uploaded: at most the texture's own
    bool pixelsChanged = true, settingsChanged = true;
    int quality = -1; ///< the settings that were applied, packed into one value
};

} // namespace eng

namespace eng::gfx {

/// Textures whose pixels exist only on the GPU after upload.
Registry<Texture>& finalTextures();

/// Frees the GL texture, if its device still exists.
void deleteTexture(GLuint name, int generation);
/// Returns the GL texture with all changes uploaded; it may be bound to the last unit.
GLuint textureName(const Texture& texture);
void bindTextureName(int unit, GLenum kind, GLuint name);
/// For work on textures that must not disturb what is bound for drawing.
inline constexpr int kWorkUnit = 15;
/// Invalidates the cached texture bindings.
void forgetTextures();

/// Bleeds the colour of visible pixels into adjacent transparent black ones, so that filtering causes no dark
/// fringe. Returns false if the image uses its alpha for something else or not at all.
bool bleedIntoTransparent(Bitmap& bitmap);
/// Downsamples to half size; with `alphaWeighted`, transparent pixels don't affect the colour.
Bitmap halved(const Bitmap& bitmap, bool alphaWeighted);

} // namespace eng::gfx
