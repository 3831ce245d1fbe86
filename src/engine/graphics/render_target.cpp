/*
 * Implements textures that can be drawn to, a pool that reuses temporary ones, and the choice of
 * the active target. A pooled target is handed out by `temporary`, marked idle by `release`, and
 * dropped once it has been idle for long enough or when spare memory is freed. A target's size and
 * its GPU surface may differ for a while: `resize` only records numbers, and `targetSurface`
 * replaces the surface when it is next needed. Code that needs the surface should therefore go
 * through `targetSurface`.
 */
#include "engine/render.h"

#include "engine/clock.h"
#include "engine/graphics/device.h"
#include "engine/graphics/texture_device.h"
#include "engine/log.h"
#include "engine/scene/frame_hooks.h"

#include <algorithm>
#include <cmath>

namespace eng {
namespace {

// The pool holds references, so idle targets stay alive until their entry is erased. An entry is
// created as it is handed out and so starts as taken; `releasedInFrame` means something only while
// it isn't.
struct Pool {
    struct Entry {
        Ref<RenderTarget> target;
        bool taken = true;
        int releasedInFrame = 0;
    };
    std::vector<Entry> entries;
};
Pool& pool() {
    static auto& the = *new Pool;
    return the;
}

// Compares depth bits exactly, although the surface only distinguishes between some and none.
bool same(const RenderTarget::Settings& a, const RenderTarget::Settings& b) {
    return a.width == b.width && a.height == b.height && a.depthBits == b.depthBits && a.format == b.format &&
           a.samples == b.samples && a.filter == b.filter;
}

gfx::Surface::Settings surfaceSettings(const RenderTarget::Settings& s) {
    return {.width = s.width,
            .height = s.height,
            .halfFloat = s.format == TargetFormat::HalfFloat,
            .depth = s.depthBits > 0,
            .samples = s.samples,
            .smooth = s.filter != Filter::Point};
}

/// Content drawn over a transparent background is premultiplied; images hold straight alpha.
Pixel straight(Pixel p) {
    // Zero alpha would divide by zero, and full alpha changes nothing.
    if (p.a == 0 || p.a == 255) return p;
    // Adding half the alpha rounds to nearest: 64 at alpha 128 gives (16320 + 64) / 128 = 128. A
    // part greater than alpha would exceed a byte, as 200 at alpha 100 gives 510, hence the limit.
    const auto divide = [&](int part) {
        return static_cast<std::uint8_t>(std::min(255, (part * 255 + p.a / 2) / p.a));
    };
    return {divide(p.r), divide(p.g), divide(p.b), p.a};
}

Ref<RenderTarget>& active() {
    static auto& target = *new Ref<RenderTarget>;
    return target;
}

} // namespace

RenderTarget::RenderTarget(const Settings& settings, std::string_view name) : Texture(name) {
    _settings = settings;
    _settings.width = clampLow(settings.width, 1, 4096);
    _settings.height = clampLow(settings.height, 1, 4096);
    _width = _settings.width;
    _height = _settings.height;
    _filter = settings.filter;
    _device->surface = std::make_unique<gfx::Surface>(surfaceSettings(_settings));
}

Ref<RenderTarget> RenderTarget::create(const Settings& settings, std::string_view name) {
    return new RenderTarget(settings, name);
}

// Nothing is cleared here: a reused target may still show what its last user drew.
Ref<RenderTarget> RenderTarget::temporary(const Settings& settings) {
    auto& entries = pool().entries;
    for (Pool::Entry& entry : entries) {
        if (entry.taken || !entry.target || !same(entry.target->settings(), settings)) continue;
        entry.taken = true;
        return entry.target;
    }
    // A camera has changed its format or samples. Holding both would double the largest allocation of all.
    std::erase_if(entries, [&](const Pool::Entry& entry) {
        // A target released in this very frame may be wanted again by the next camera, so it
        // stays.
        if (entry.taken || !entry.target || entry.releasedInFrame == frameNumber()) return false;
        const Settings& spare = entry.target->settings();
        // Only multisampled spares of the same size go. After a switch from 4 samples to 1, for
        // example, the old target is freed now instead of after the idle frames.
        if (spare.samples < 2 || spare.width != settings.width || spare.height != settings.height)
            return false;
        entry.target->device().surface.reset(); // the asset itself is freed only at the end of the frame
        destroy(entry.target.get());
        return true;
    });
    const Ref<RenderTarget> target = create(settings, "Temporary");
    entries.push_back({target});
    return target;
}

void RenderTarget::release(RenderTarget* target) {
    if (!target) return;
    // Only forgets the target; no other surface is bound until `setActiveTarget` is called.
    if (active() == target) active() = nullptr;
    for (Pool::Entry& entry : pool().entries) {
        // A target that didn't come from the pool matches no entry and is left alone.
        if (entry.target != target) continue;
        entry.taken = false;
        entry.releasedInFrame = frameNumber();
    }
}

void detail::freeIdleTargets() {
    // Sizes change with the window, and a screen without 3D would keep the samples of the one before.
    constexpr int kMaxIdleFrames = 16;
    // A target released in frame 100 is kept through frame 116 and dropped in 117.
    std::erase_if(pool().entries, [](const Pool::Entry& entry) {
        return !entry.taken && frameNumber() - entry.releasedInFrame > kMaxIdleFrames;
    });
}

void detail::freeSpareGraphics() {
    std::erase_if(pool().entries, [](const Pool::Entry& entry) { return !entry.taken; });
}

// The surface stays as it is until `targetSurface` notices the difference. Its content is not
// carried over to the new one.
void RenderTarget::resize(int width, int height) {
    _settings.width = _width = clampLow(width, 1, 4096);
    _settings.height = _height = clampLow(height, 1, 4096);
}

Bitmap RenderTarget::read() const {
    return read({0, 0, static_cast<float>(width()), static_cast<float>(height())});
}

Bitmap RenderTarget::read(const Rect& pixels) const {
    // The rectangle is cut to the target. On one 100 pixels wide, a rectangle from -10 to 20 reads
    // columns 0 to 19. One that lies outside ends up with no width or height and gives an empty
    // bitmap.
    const int x = static_cast<int>(clampLow(pixels.x, 0.0f, static_cast<float>(width())));
    const int y = static_cast<int>(clampLow(pixels.y, 0.0f, static_cast<float>(height())));
    const int right =
        static_cast<int>(clampLow(pixels.right(), static_cast<float>(x), static_cast<float>(width())));
    const int top =
        static_cast<int>(clampLow(pixels.top(), static_cast<float>(y), static_cast<float>(height())));
    if (right <= x || top <= y) return {};
    Bitmap bitmap = gfx::readSurface(gfx::targetSurface(*this), x, y, right - x, top - y);
    std::transform(bitmap.pixels.begin(), bitmap.pixels.end(), bitmap.pixels.begin(), &straight);
    return bitmap;
}

gfx::Surface& gfx::targetSurface(const Texture& target) {
    auto& surface = target.device().surface;
    const auto& settings = surface->settings();
    if (!surface->alive() || settings.width != target.width() || settings.height != target.height()) {
        // A copy, because `settings` refers into the surface that is about to be replaced.
        // References to the old surface end here as well.
        Surface::Settings next = settings;
        next.width = target.width();
        next.height = target.height();
        surface = std::make_unique<Surface>(next);
    }
    return *surface;
}

GLuint gfx::targetTexture(const Texture& target) { return targetSurface(target).texture(); }

Ref<RenderTarget> activeTarget() { return active(); }

void setActiveTarget(RenderTarget* target) {
    // Recorded even without a device, in which case nothing is bound. Null stands for the screen.
    active() = target;
    if (!gfx::ready()) return;
    (target ? gfx::targetSurface(*target) : gfx::screenSurface()).bind();
}

} // namespace eng
