/*
 * Texture pixels and sampling settings are brought to the GPU on demand. textureName() is the
 * centre: it compares the device generation, the change flags and the packed quality settings with
 * what was last applied, and then runs uploadPixels() and applySettings() as needed. Uploads
 * happen on the work unit, while drawing binds through a cache of the name on each unit. That
 * cache must be told of every binding made elsewhere, or reset with forgetTextures(). The image
 * helpers shrink pictures and repair the colour under transparent pixels before they are uploaded.
 */
#include "engine/graphics/texture_device.h"

#include "engine/display.h"
#include "engine/graphics/device.h"
#include "engine/preload.h"

#include <algorithm>
#include <array>
#include <utility>

namespace eng::gfx {
namespace {

// The name last bound to each unit; ~0u stands for unknown, and forces the next bind through to
// GL.
std::array<GLuint, 16> bound{};
int activeUnit = -1;

void setActiveUnit(int unit) {
    if (activeUnit == unit) return;
    activeUnit = unit;
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
}

constexpr Pixel kTransparentBlack{0, 0, 0, 0};

/// The most levels that the quality settings kept out of a texture whose pixels are gone.
int lostLevels = 0;

/// The quality settings that decide how textures are sampled.
int qualityNumber() {
    // One integer makes the check in textureName() a single comparison. The fields start at bits
    // 0, 8 and 16: a mip limit of 1, an anisotropy mode of 2 and a level of 4 give 1 + 512 +
    // 262144 = 262657.
    const Quality& q = quality();
    return q.mipLimit | static_cast<int>(q.anisotropy) << 8 | q.anisotropyLevel << 16;
}

void uploadLevel(int level, const Bitmap& bitmap) {
    glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, bitmap.width, bitmap.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 bitmap.pixels.data());
}

/// An opaque image needs no copy.
bool isOpaque(const Bitmap& bitmap) {
    return !bitmap.empty() &&
           std::ranges::all_of(bitmap.pixels, [](const Pixel& pixel) { return pixel.a == 255; });
}

bool exceeds(const glm::ivec2& size, const glm::ivec2& other) { return size.x > other.x || size.y > other.y; }

/// What the device and the quality settings allow. Larger levels are not even kept in memory.
glm::ivec2 sizeToDraw(const Texture& texture) {
    glm::ivec2 size(texture.width(), texture.height());
    const auto halve = [&] { size = glm::max(size / 2, 1); };
    // Small textures, and those without mips, are exempt from the quality limit, but not from the
    // device's maximum. With a maximum of 2048 and a mip limit of 1, a mipmapped 4096x1024 texture
    // becomes 2048x512 for the device and then 1024x256 for the quality.
    const int skipped = texture.hasMips() && std::max(size.x, size.y) > 64 ? quality().mipLimit : 0;
    while (std::max(size.x, size.y) > limits().textureSize) halve();
    for (int i = 0; i < clampLow(skipped, 0, 3); ++i) halve();
    return size;
}

void uploadPixels(const Texture& texture) {
    Texture::Device& device = texture.device();
    if (!device.halfFloats.empty()) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA16F, texture.width(), texture.height(), 0, GL_RGBA,
                     GL_HALF_FLOAT, device.halfFloats.data());
        // With a maximum level of 0 the texture is complete for GL although no smaller levels
        // exist.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
        return;
    }
    // Without this hint a driver allocates the first level alone, and then the whole chain again.
    if (texture.hasMips()) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    Bitmap changed;
    const Bitmap* bitmap = &device.bitmap;
    bool alphaWeighted = false;
    // An empty bitmap doesn't count as opaque and takes this branch too. The bleeding works on a
    // copy, so that a readable texture keeps the pixels it was given.
    if (!isOpaque(*bitmap)) {
        // Lost with an earlier device: white, like a missing one.
        changed = bitmap->empty() ? Bitmap(1, 1, {255, 255, 255, 255}) : *bitmap;
        alphaWeighted = bleedIntoTransparent(changed);
        bitmap = &changed;
    }
    for (const glm::ivec2 size = sizeToDraw(texture); exceeds({bitmap->width, bitmap->height}, size);) {
        // halved() returns a new bitmap, so it may read from `changed` while its result is on the
        // way there.
        changed = halved(*bitmap, alphaWeighted);
        bitmap = &changed;
    }
    device.size = {bitmap->width, bitmap->height};
    // The pixels are dropped after this upload, so the skipped levels can only come back by
    // loading the image again; texturesNeedReload() reports that.
    if (device.final && texture.hasMips()) lostLevels = std::max(lostLevels, quality().mipLimit);
    uploadLevel(0, *bitmap);
    int level = 0;
    // GL averages without regard to alpha, which would mix the colour of transparent pixels into
    // the smaller levels. Only images that don't need the weighting are left to it.
    if (texture.hasMips() && !alphaWeighted) {
        glGenerateMipmap(GL_TEXTURE_2D);
        // Just an upper bound: GL stops at the last level that the size allows.
        level = 15;
    }
    // Here `changed` holds level 0, since `alphaWeighted` is only set together with it. An 8x4
    // image continues with 4x2, 2x1 and 1x1, so `level` ends at 3.
    while (texture.hasMips() && alphaWeighted && std::max(changed.width, changed.height) > 1) {
        changed = halved(changed, true);
        uploadLevel(++level, changed);
    }
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, level);
}

void applySettings(const Texture& texture) {
    const Quality& q = quality();
    const auto set = [](GLenum what, GLenum value) {
        glTexParameteri(GL_TEXTURE_2D, what, static_cast<GLint>(value));
    };
    const GLenum wrap = texture.wrap() == Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    set(GL_TEXTURE_WRAP_S, wrap);
    set(GL_TEXTURE_WRAP_T, wrap);
    const bool smooth = texture.filter() != Filter::Point;
    GLenum shrink = smooth ? GL_LINEAR : GL_NEAREST;
    if (texture.hasMips()) {
        shrink = !smooth                                 ? GL_NEAREST_MIPMAP_NEAREST
                 : texture.filter() == Filter::Trilinear ? GL_LINEAR_MIPMAP_LINEAR
                                                         : GL_LINEAR_MIPMAP_NEAREST;
        // Pixels that exist only on the GPU were perhaps uploaded at a higher quality.
        const glm::ivec2 size = texture.device().size, wanted = sizeToDraw(texture);
        // Skips the levels that are larger than now wanted: 1024 uploaded and 256 wanted gives 2.
        // If nothing is too large this is 0, which also undoes an earlier skip.
        int first = 0;
        while (exceeds({size.x >> first, size.y >> first}, wanted)) ++first;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_BASE_LEVEL, first);
    }
    set(GL_TEXTURE_MIN_FILTER, shrink);
    set(GL_TEXTURE_MAG_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
    if (limits().anisotropy > 1) {
        // Off overrides the texture's own level, and Forced only raises it: a texture with 2 and a
        // forced level of 8 gets 8, one with 16 keeps 16. The result is then limited to what the
        // device can do, and to 1 without mips.
        int level = q.anisotropy == Anisotropy::Off ? 1 : texture.anisotropy();
        if (q.anisotropy == Anisotropy::Forced) level = std::max(level, q.anisotropyLevel);
        constexpr GLenum kAnisotropy = 0x84fe;
        glTexParameterf(
            GL_TEXTURE_2D, kAnisotropy,
            clampLow(static_cast<float>(texture.hasMips() ? level : 1), 1.0f, limits().anisotropy));
    }
}

GLuint whiteTexture() {
    // The reference is never destroyed, so no GL call results from it at exit. The bitmap stays
    // readable, so a new device gets the pixel uploaded again.
    static Ref<Texture>& white = *new Ref<Texture>;
    if (!white) white = Texture::create(Bitmap(1, 1, {255, 255, 255, 255}), false, "White");
    return textureName(*white);
}

} // namespace

bool bleedIntoTransparent(Bitmap& bitmap) {
    bool holes = false, visible = false;
    for (const Pixel& pixel : bitmap.pixels) {
        if (pixel.a == 0) {
            // Colour under zero alpha means that the image carries data there, which must not be
            // overwritten. Nothing has been changed at this point.
            if (pixel != kTransparentBlack) return false;
            holes = true;
        } else {
            visible = true;
        }
    }
    if (!holes || !visible) return false;

    // Reading from an unchanged copy keeps filled pixels from spreading further, so exactly one
    // ring around the visible pixels is coloured.
    const Bitmap original = bitmap;
    for (int y = 0; y < bitmap.height; ++y) {
        for (int x = 0; x < bitmap.width; ++x) {
            if (original.at(x, y).a != 0) continue;
            // The mean of up to nine pixels, weighted by alpha. Neighbours with a red of 200 at
            // alpha 255 and 100 at alpha 85 give (51000 + 8500) / 340 = 175. The alpha remains 0,
            // so the pixel stays invisible.
            int r = 0, g = 0, b = 0, weight = 0;
            for (int v = std::max(y - 1, 0); v <= std::min(y + 1, bitmap.height - 1); ++v) {
                for (int u = std::max(x - 1, 0); u <= std::min(x + 1, bitmap.width - 1); ++u) {
                    const Pixel& p = original.at(u, v);
                    r += p.r * p.a;
                    g += p.g * p.a;
                    b += p.b * p.a;
                    weight += p.a;
                }
            }
            // No visible neighbour: the pixel stays black, and the division below never sees a
            // zero.
            if (weight == 0) continue;
            bitmap.at(x, y) = {static_cast<std::uint8_t>(r / weight), static_cast<std::uint8_t>(g / weight),
                               static_cast<std::uint8_t>(b / weight), 0};
        }
    }
    return true;
}

Bitmap halved(const Bitmap& bitmap, bool alphaWeighted) {
    Bitmap half(std::max(bitmap.width / 2, 1), std::max(bitmap.height / 2, 1));
    // In a dimension of one pixel the offset is 0, so the same pixel is read twice instead of one
    // beyond the edge. With an odd size the last row or column is left out: 5 columns become 2,
    // from columns 0 to 3.
    const int right = bitmap.width > 1 ? 1 : 0, up = bitmap.height > 1 ? 1 : 0;
    for (int y = 0; y < half.height; ++y) {
        const Pixel *low = &bitmap.at(0, 2 * y * up), *high = &bitmap.at(0, 2 * y * up + up);
        for (int x = 0; x < half.width; ++x) {
            const int at = 2 * x * right;
            const std::array<Pixel, 4> corners{low[at], low[at + right], high[at], high[at + right]};
            int r = 0, g = 0, b = 0, a = 0;
            for (const Pixel& p : corners) {
                const int weight = alphaWeighted ? p.a : 1;
                r += p.r * weight;
                g += p.g * weight;
                b += p.b * weight;
                a += p.a;
            }
            // Rounds to the nearest. For weighted colours the divisor is the sum of the alphas:
            // two opaque pixels with a red of 200 and two transparent ones give 102000 / 510 = 200
            // instead of a darkened 100, and an alpha of 128.
            const auto mean = [](int sum, int by) { return static_cast<std::uint8_t>((sum + by / 2) / by); };
            if (!alphaWeighted) // by a constant, which is several times faster
                half.at(x, y) = {mean(r, 4), mean(g, 4), mean(b, 4), mean(a, 4)};
            else
                half.at(x, y) = a ? Pixel{mean(r, a), mean(g, a), mean(b, a), mean(a, 4)} : kTransparentBlack;
        }
    }
    return half;
}

void forgetTextures() {
    bound.fill(~0u);
    activeUnit = -1;
}

void bindTextureName(int unit, GLenum kind, GLuint name) {
    GLuint& known = bound[static_cast<std::size_t>(unit)];
    if (known == name) return;
    known = name;
    setActiveUnit(unit);
    glBindTexture(kind, name);
}

void deleteTexture(GLuint name, int generation) {
    // A name from an earlier device may by now belong to another texture on the current one, so it
    // must not be deleted.
    if (!name || !ready() || generation != deviceGeneration()) return;
    // GL may hand out the deleted name again; with the stale entry, bindTextureName() would take
    // the new texture for bound and skip it.
    std::replace(bound.begin(), bound.end(), name, ~0u);
    glDeleteTextures(1, &name);
}

GLuint textureName(const Texture& texture) {
    Texture::Device& device = texture.device();
    if (device.surface) return targetTexture(texture);
    if (device.generation != deviceGeneration()) {
        device.generation = deviceGeneration();
        // The old name vanished with its device and is only forgotten. Both flags are raised
        // because the new GL texture starts without pixels or parameters.
        device.name = 0;
        device.pixelsChanged = device.settingsChanged = true;
    }
    const int quality = qualityNumber();
    if (device.name && !device.pixelsChanged && !device.settingsChanged && device.quality == quality) {
        return device.name;
    }
    // Readable pixels are uploaded again when the quality settings ask for another size.
    if (device.name && texture.hasMips() && !device.bitmap.empty() && device.size != sizeToDraw(texture))
        device.pixelsChanged = true;
    if (!device.name) glGenTextures(1, &device.name);
    setActiveUnit(kWorkUnit);
    // This binding bypasses bindTextureName(), so the cache is updated by hand. It has to bind
    // even if the name is known, as the GL calls below act on the active unit.
    bound[kWorkUnit] = device.name;
    glBindTexture(GL_TEXTURE_2D, device.name);
    if (device.pixelsChanged) {
        uploadPixels(texture);
        // Destroying the bitmap, unlike assigning to it, lets the next one reuse its buffer.
        if (device.final) std::exchange(device.bitmap, {});
    }
    // Has to follow the upload: it derives the base level from the size stored there, and replaces
    // the filter that was set as a hint.
    applySettings(texture);
    device.pixelsChanged = device.settingsChanged = false;
    device.quality = quality;
    return device.name;
}

void bindTexture(int unit, const Texture* texture) {
    if (!ready()) return;
    // textureName() runs before the call, so an upload that switches to the work unit is over when
    // the requested unit is selected.
    bindTextureName(unit, GL_TEXTURE_2D,
                    texture && !texture->destroyed() ? textureName(*texture) : whiteTexture());
}

} // namespace eng::gfx

bool eng::texturesNeedReload() {
    // True once after the mip limit falls below what final textures were uploaded with: 2 levels
    // lost and a limit of 0 now. The reset lets the uploads that follow record their own loss.
    if (gfx::lostLevels <= quality().mipLimit) return false;
    gfx::lostLevels = 0;
    return true;
}
