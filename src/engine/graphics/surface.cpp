/*
 * Creates render targets and keeps track of the one being drawn to. Drawing starts with bind,
 * which counts a write and marks sample buffers as unresolved; texture and framebuffer resolve
 * them once the result is wanted. `current` records the bound surface, and functions that bind
 * other framebuffers for their own work end by binding a surface again. GL names belong to one
 * device generation: after it, the surface counts as dead and its names aren't deleted.
 */
#include "engine/graphics/surface.h"

#include "engine/display.h"
#include "engine/graphics/device.h"
#include "engine/graphics/texture_device.h"
#include "engine/log.h"

#include <EGL/egl.h>
#include <GLES2/gl2ext.h>

#include <algorithm>
#include <memory>
#include <utility>

namespace eng::gfx {
namespace {

Surface* current = nullptr;
std::unique_ptr<Surface> screen;

GLuint makeDepth(int width, int height, int samples) {
    GLuint depth = 0;
    glGenRenderbuffers(1, &depth);
    glBindRenderbuffer(GL_RENDERBUFFER, depth);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, width, height);
    return depth;
}

void attachDepth(GLuint depth) {
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, depth);
}

/// The requested sample count, or the max that this format supports.
int possibleSamples(GLenum format, int wanted) {
    // 0 means a plain buffer. Otherwise the smallest of three limits wins: wanting 8 where the
    // others allow 4 gives 4.
    if (wanted < 2) return 0;
    GLint maxSamples = 0;
    glGetInternalformativ(GL_RENDERBUFFER, format, GL_SAMPLES, 1, &maxSamples); // the highest comes first
    return std::min({wanted, static_cast<int>(maxSamples), limits().samples});
}

// Checks the framebuffer bound now and just logs; the surface stays in use. The sample count it
// prints is the requested one, which possibleSamples may have lowered.
void reportIncomplete(const Surface::Settings& s) {
    const GLenum status = glCheckFramebufferStatus(GL_FRAMEBUFFER);
    if (status == GL_FRAMEBUFFER_COMPLETE) return;
    logError("[Render] The device can't draw to {} x {} pixels with {} samples (0x{:x})", s.width, s.height,
             s.samples, status);
}

} // namespace

Surface::Surface(const Settings& settings) : _settings(settings), _generation(deviceGeneration()) {
    _settings.width = clampLow(settings.width, 1, limits().textureSize);
    _settings.height = clampLow(settings.height, 1, limits().textureSize);
    if (!ready()) return;
    const Settings& s = _settings;
    // _settings keeps the request even if the format falls back to 8 bits, so readSurface has to
    // repeat this test.
    const bool half = s.halfFloat && limits().halfFloatTargets;
    const GLenum format = half ? GL_RGBA16F : GL_RGBA8;

    glGenTextures(1, &_texture);
    bindTextureName(kWorkUnit, GL_TEXTURE_2D, _texture);
    glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format), s.width, s.height, 0, GL_RGBA,
                 half ? GL_HALF_FLOAT : GL_UNSIGNED_BYTE, nullptr);
    // The texture has a single level, and GL's default minifying filter expects mipmaps, without
    // which it would be incomplete.
    const GLint filter = s.smooth ? GL_LINEAR : GL_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);

    glGenFramebuffers(1, &_framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture, 0);
    const int samples = possibleSamples(format, s.samples);
    // On failure, the texture is attached without samples again and _depth is 0, so the code below
    // can go on from there.
    if (samples > 1 && attachInTile(samples)) {
        bindSurface(current); // the calls above changed the bindings
        return;
    }
    if (samples > 1) {
        // Checks the texture's framebuffer while it is still bound. From here on, drawing goes to
        // _samples, and _framebuffer receives the resolved colours.
        reportIncomplete(s);
        glGenFramebuffers(1, &_samples);
        glBindFramebuffer(GL_FRAMEBUFFER, _samples);
        glGenRenderbuffers(1, &_sampleColor);
        glBindRenderbuffer(GL_RENDERBUFFER, _sampleColor);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, s.width, s.height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _sampleColor);
    }
    if (s.depth) {
        // Depth joins whichever framebuffer is bound, and needs the colour's sample count for it
        // to be complete.
        _depth = makeDepth(s.width, s.height, samples > 1 ? samples : 0);
        attachDepth(_depth);
    }
    reportIncomplete(s);
    bindSurface(current); // the calls above changed the bindings
}

/// With GL_EXT_multisampled_render_to_texture, the samples exist in tile memory only.
bool Surface::attachInTile(int samples) {
    if (!limits().inTileResolve) return false;
    const auto attachTexture = reinterpret_cast<PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC>(
        eglGetProcAddress("glFramebufferTexture2DMultisampleEXT"));
    const auto storeDepth = reinterpret_cast<PFNGLRENDERBUFFERSTORAGEMULTISAMPLEEXTPROC>(
        eglGetProcAddress("glRenderbufferStorageMultisampleEXT"));
    if (!attachTexture || !storeDepth) return false;
    attachTexture(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture, 0, samples);
    if (_settings.depth) {
        glGenRenderbuffers(1, &_depth);
        glBindRenderbuffer(GL_RENDERBUFFER, _depth);
        storeDepth(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, _settings.width, _settings.height);
        attachDepth(_depth);
    }
    _resolvesInTile = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    if (_resolvesInTile) return true;
    // This format can't be drawn so.
    attachDepth(0);
    glDeleteRenderbuffers(1, &_depth);
    _depth = 0;
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture, 0);
    return false;
}

Surface::~Surface() {
    // A later bindSurface(current) would otherwise use a dangling pointer.
    if (current == this) current = nullptr;
    // On a new device, the same numbers may name other objects.
    if (!alive()) return;
    deleteTexture(_texture, _generation);
    deleteTexture(_depthTexture, _generation);
    const GLuint framebuffers[] = {_framebuffer, _samples, _depthFramebuffer};
    const GLuint buffers[] = {_depth, _sampleColor};
    glDeleteFramebuffers(3, framebuffers);
    glDeleteRenderbuffers(2, buffers);
}

bool Surface::alive() const { return ready() && _generation == deviceGeneration(); }

// Counts as a write even if nothing is drawn afterwards. A pending black start is carried out
// here, for colour alone; depth and stencil are left to the caller.
void Surface::bind() {
    ++_writes;
    _unresolved = _samples != 0;
    bindSurface(this);
    if (!std::exchange(_startsBlack, false) || !alive()) return;
    setState({});
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

// Cancels a pending black start first, or bind would clear pixels that are about to be
// overwritten. Pixels left undrawn afterwards are undefined.
void Surface::bindToOverwrite() {
    _startsBlack = false;
    bind();
    const GLenum color = GL_COLOR_ATTACHMENT0;
    if (alive()) glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &color);
}

void Surface::resolve() {
    // Must precede the test of _unresolved: bind clears and marks the samples unresolved, so that
    // the black reaches the texture too.
    if (_startsBlack) {
        Surface* before = current;
        bind();
        bindSurface(before);
    }
    if (!_unresolved) return;
    _unresolved = false;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _samples);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _framebuffer);
    glBlitFramebuffer(0, 0, _settings.width, _settings.height, 0, 0, _settings.width, _settings.height,
                      GL_COLOR_BUFFER_BIT, GL_NEAREST);
    bindSurface(current); // the calls above changed the bindings
}

void Surface::resolveInto(Surface& other) {
    const Settings &a = _settings, &b = other._settings;
    // A blit can resolve straight from sample buffers into a target without samples, if size and
    // format are equal. In other cases the resolved texture is drawn onto it. Comparing the
    // requested halfFloat suffices, because both surfaces fall back alike.
    if (!_samples || other.multisampled() || a.width != b.width || a.height != b.height ||
        a.halfFloat != b.halfFloat) {
        const GLuint source = texture();
        other.bindToOverwrite();
        copyOnto(other, source);
        return;
    }
    other.bindToOverwrite();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _samples);
    glBlitFramebuffer(0, 0, a.width, a.height, 0, 0, a.width, a.height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    // Until the next bind, texture() returns what was resolved earlier, without this drawing.
    _unresolved = false; // the texture is no longer needed
    bindSurface(&other);
}

GLuint Surface::texture() {
    resolve();
    return _texture;
}
GLuint Surface::framebuffer() {
    resolve();
    return _framebuffer;
}

// Copies anew at each call, into a texture made by the first. Call it after drawing the depth and
// before discardDepth, which leaves it undefined. Stencil isn't copied.
GLuint Surface::depthTexture() {
    if (!_depth) return 0;
    if (!_depthTexture) {
        glGenTextures(1, &_depthTexture);
        bindTextureName(kWorkUnit, GL_TEXTURE_2D, _depthTexture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH24_STENCIL8, _settings.width, _settings.height, 0,
                     GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, nullptr);
        for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) {
            // Linear filtering without depth comparison would make a depth texture incomplete.
            glTexParameteri(GL_TEXTURE_2D, filter, GL_NEAREST);
        }
        for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) {
            glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
        }
        glGenFramebuffers(1, &_depthFramebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, _depthFramebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, _depthTexture, 0);
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, _samples ? _samples : _framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, _depthFramebuffer);
    glBlitFramebuffer(0, 0, _settings.width, _settings.height, 0, 0, _settings.width, _settings.height,
                      GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    bindSurface(current); // the calls above changed the bindings
    return _depthTexture;
}

void Surface::discardDepth() {
    const GLenum depth = GL_DEPTH_STENCIL_ATTACHMENT;
    // Invalidation applies to the bound framebuffer, so without the test of current it could drop
    // another surface's depth.
    if (_depth && current == this && alive()) glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &depth);
}

// Doesn't check for unresolved drawing, which would be lost. The samples are undefined afterwards,
// so the next pass has to clear or cover them.
void Surface::discardSamples() {
    if (!_samples || !alive()) return;
    glBindFramebuffer(GL_FRAMEBUFFER, _samples);
    const GLenum color = GL_COLOR_ATTACHMENT0;
    glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &color);
    bindSurface(current); // the calls above changed the bindings
}

Bitmap readSurface(Surface& surface, int x, int y, int width, int height) {
    Bitmap bitmap(width, height);
    if (!surface.alive()) return bitmap;
    // framebuffer() resolves first, because glReadPixels can't read from multisample buffers.
    glBindFramebuffer(GL_FRAMEBUFFER, surface.framebuffer());
    if (surface.settings().halfFloat && limits().halfFloatTargets) {
        std::vector<float> floats(bitmap.pixels.size() * 4);
        glReadPixels(x, y, width, height, GL_RGBA, GL_FLOAT, floats.data());
        auto* bytes = reinterpret_cast<std::uint8_t*>(bitmap.pixels.data());
        for (std::size_t i = 0; i < floats.size(); ++i) {
            // Clamps, then rounds: 0.5 becomes 128, and 2.0 becomes 255 instead of overflowing the
            // byte.
            bytes[i] = static_cast<std::uint8_t>(clamp01(floats[i]) * 255 + 0.5f);
        }
    } else {
        glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bitmap.pixels.data());
    }
    bindSurface(current);
    return bitmap;
}

Surface* boundSurface() { return current; }

// Unlike Surface::bind, it counts no write, marks nothing unresolved and leaves a black start
// pending, which suits restoring a binding. For null or a dead surface it just clears the record;
// GL's framebuffer and viewport stay as they were.
void bindSurface(Surface* surface) {
    if (!surface || !surface->alive()) {
        current = nullptr;
        return;
    }
    current = surface;
    glBindFramebuffer(GL_FRAMEBUFFER, surface->_samples ? surface->_samples : surface->_framebuffer);
    glViewport(0, 0, surface->_settings.width, surface->_settings.height);
}

// The reference holds until a later call finds another size or device, or until dropScreenSurface,
// so ask again instead of keeping it. A new surface starts black, as its pixels are undefined.
Surface& screenSurface() {
    const glm::ivec2 size = screenSize();
    if (!screen || !screen->alive() || screen->settings().width != size.x ||
        screen->settings().height != size.y) {
        screen = std::make_unique<Surface>(Surface::Settings{.width = size.x, .height = size.y});
        screen->startBlack();
    }
    return *screen;
}
void dropScreenSurface() { screen.reset(); }

} // namespace eng::gfx
