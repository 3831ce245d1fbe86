#include "engine/graphics/device.h"
#include "engine/graphics/texture_device.h"
#include "engine/scene/frame_hooks.h"

namespace eng {
namespace gfx {

Registry<Texture>& finalTextures() {
    static auto& all = *new Registry<Texture>; // the last textures are destroyed after all statics
    return all;
}

namespace {

/// Reads textures back through one framebuffer.
class Reader {
public:
    Reader() {
        glGenFramebuffers(1, &_framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    }
    ~Reader() {
        glDeleteFramebuffers(1, &_framebuffer);
        bindSurface(boundSurface());
        forgetTextures(); // `read` changed the bindings
    }
    Reader(const Reader&) = delete;
    Reader& operator=(const Reader&) = delete;

    /// Empty if the GPU can't read it back.
    Bitmap read(const Texture& texture) const {
        // A mip level excluded by the quality settings can't be read, so it is re-enabled until the next
        // draw.
        Texture::Device& device = texture.device();
        glBindTexture(GL_TEXTURE_2D, device.name);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL, 0);
        device.settingsChanged = true;
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, device.name, 0);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) return {};
        Bitmap bitmap(device.size.x, device.size.y);
        glReadPixels(0, 0, bitmap.width, bitmap.height, GL_RGBA, GL_UNSIGNED_BYTE, bitmap.pixels.data());
        return bitmap;
    }

private:
    GLuint _framebuffer = 0;
};

} // namespace
} // namespace gfx

void detail::pauseGraphics(bool paused) {
    if (!gfx::ready()) return;
    const gfx::Reader reader;
    for (const Texture* texture : gfx::finalTextures().all()) {
        Texture::Device& device = texture->device();
        const bool uploaded = device.name != 0 && device.generation == gfx::deviceGeneration();
        // A texture that is not uploaded yet still has its pixels, and needs them.
        if (!device.final || !uploaded || device.pixelsChanged || !device.halfFloats.empty()) continue;
        device.bitmap = paused ? reader.read(*texture) : Bitmap();
    }
}

} // namespace eng
