#pragma once

#include "engine/texture.h"

#include <GLES3/gl3.h>

namespace eng::gfx {

/// What cameras draw into: a texture with its framebuffer, depth and stencil, and, with several samples, the
/// buffers that hold them until they are averaged into the texture.
class Surface {
public:
    struct Settings {
        int width = 1, height = 1;
        bool halfFloat = false; ///< 8 bits where the device can't draw to half floats
        bool depth = true;      ///< with stencil
        int samples = 1;
        bool smooth = true;
        bool operator==(const Settings&) const = default;
    };

    explicit Surface(const Settings& settings);
    ~Surface();
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    const Settings& settings() const { return _settings; }
    bool multisampled() const { return _samples != 0; }
    /// False once the device has gone.
    bool alive() const;

    /// Everything is drawn here from now on.
    void bind();
    /// Averages the samples into the texture, if something was drawn since the last time.
    void resolve();
    /// Averages them into another surface, or copies them where sizes or formats differ.
    void resolveInto(Surface& other);
    GLuint texture();
    /// To read or copy from: resolved.
    GLuint framebuffer();
    /// The samples of depth, as one value a pixel, into a texture of the same size. 0 without depth.
    GLuint depthTexture();
    /// The samples and the depth won't be needed any more: spares a phone writing them to memory.
    void discardSamples();

    /// Grows with each `bind`: tells whether somebody drew.
    int writes() const { return _writes; }

private:
    friend void bindSurface(Surface* surface);
    Settings _settings;
    int _generation, _writes = 0;
    bool _unresolved = false;
    GLuint _texture = 0, _framebuffer = 0, _depth = 0;
    GLuint _samples = 0, _sampleColor = 0;
    GLuint _depthTexture = 0, _depthFramebuffer = 0;
};

/// The one that is bound, or none.
Surface* boundSurface();
void bindSurface(Surface* surface);

/// The picture that the window shows; it has the render size.
Surface& screenSurface();
void dropScreenSurface();
/// As 8-bit colours, the bottom row first; transparent without a device.
Picture readSurface(Surface& surface, int x, int y, int width, int height);

/// Draws the texture over all of the surface.
void copyOnto(Surface& surface, GLuint source);

/// A render target's own, made anew when its size or the device has changed.
Surface& targetSurface(const Texture& target);
/// For reading from it.
GLuint targetTexture(const Texture& target);

} // namespace eng::gfx
