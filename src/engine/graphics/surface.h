#pragma once

#include "engine/texture.h"

#include <GLES3/gl3.h>

namespace eng::gfx {

/// A render target for cameras: a texture with its framebuffer, depth and stencil. With MSAA, the GPU
/// resolves the samples into the texture as it leaves the pass; one that can't do that has multisample
/// buffers, which are resolved by a copy.
class Surface {
public:
    struct Settings {
        int width = 1, height = 1;
        bool halfFloat = false; ///< 8 bits if the GPU can't render to half floats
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
    bool multisampled() const { return _samples != 0 || _resolvesInTile; }
    /// False once the device is destroyed.
    bool alive() const;

    /// Makes this the current render target. Its contents are kept, which a mobile GPU has to load.
    void bind();
    /// The same, for drawing over all of it with opaque colours: nothing is loaded.
    void bindToOverwrite();
    /// Whoever binds or reads this next finds it black. Clearing it only then costs no pass of its own.
    void startBlack() { _startsBlack = true; }
    /// Resolves the samples into the texture, if something was drawn since the last time.
    void resolve();
    /// Resolves them into another surface, or copies them if sizes or formats differ.
    void resolveInto(Surface& other);
    GLuint texture();
    /// The resolved framebuffer, for reading or copying.
    GLuint framebuffer();
    /// Resolves depth to one value per pixel in a texture of the same size. Returns 0 without depth.
    GLuint depthTexture();
    /// Invalidates depth and stencil, which saves a mobile GPU from writing them to memory. Call it after the
    /// last draw, while this is still bound: then they are in its tile memory.
    void discardDepth();
    /// Invalidates the samples, once they are resolved.
    void discardSamples();

    /// Incremented by each `bind`, to detect drawing.
    int writes() const { return _writes; }

private:
    friend void bindSurface(Surface* surface);
    bool attachInTile(int samples);
    Settings _settings;
    int _generation, _writes = 0;
    bool _resolvesInTile = false, _unresolved = false, _startsBlack = false;
    GLuint _texture = 0, _framebuffer = 0, _depth = 0;
    GLuint _samples = 0, _sampleColor = 0;
    GLuint _depthTexture = 0, _depthFramebuffer = 0;
};

/// The bound surface, or null.
Surface* boundSurface();
void bindSurface(Surface* surface);

/// The surface that the window shows; it has the render size.
Surface& screenSurface();
void dropScreenSurface();
/// Reads the pixels as 8-bit colours, the bottom row first; transparent without a device.
Bitmap readSurface(Surface& surface, int x, int y, int width, int height);

/// Draws the texture over all of the surface.
void copyOnto(Surface& surface, GLuint source);

/// A render target's surface, recreated when its size or the device changes.
Surface& targetSurface(const Texture& target);
/// The render target's texture, for sampling.
GLuint targetTexture(const Texture& target);

} // namespace eng::gfx
