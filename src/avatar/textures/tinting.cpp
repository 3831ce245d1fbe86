/*
 * Colours avatar art in place, using a mask whose channels weigh up to three part colours at each
 * pixel. DecodeAndTintPixels loads both images and hands them to TintPixels, which runs one Tinter
 * over the whole image and saves work in flat areas. The Tinter remembers its last input and
 * result, so the same instance has to see all the pixels for that to pay off. The other functions
 * derive a mask path, set texture filtering and compress highlights.
 */
#include "avatar/textures/tinting.h"

#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/text.h"
#include "settings/player_settings.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace lumivex {

namespace {

/// Cards come from other players too: non-finite values are treated as grey.
glm::vec3 Tint(const eng::Color& color) {
    // 0.5 is the neutral value: in both modes a fully masked pixel keeps its base colour under it.
    const auto channel = [](float value) { return std::isfinite(value) ? value : 0.5f; };
    return {channel(color.r), channel(color.g), channel(color.b)};
}

class Tinter {
public:
    Tinter(const AvatarPartSpec& spec, TintMode mode)
        : _first(Tint(spec.C1)), _second(spec.ColorCount >= 2 ? Tint(spec.C2) : glm::vec3(0)),
          _third(spec.ColorCount >= 3 ? Tint(spec.C3) : glm::vec3(0)), _colors(spec.ColorCount), _mode(mode) {
    }

    eng::Pixel operator()(eng::Pixel pixel, eng::Pixel mask) {
        // A channel without a colour is cleared, so that it counts towards the untinted rest. Left
        // at 255, it would bring in a zero colour and turn a body pixel black.
        if (_colors < 2) mask.g = 0;
        if (_colors < 3) mask.b = 0;
        // Transparent pixels return here, so nothing equal to the initial _lastPixel reaches the
        // check below, and _result is never read before Compute has set it.
        if (pixel.a == 0 || (mask.r | mask.g | mask.b) == 0) return pixel;
        // Art has flat areas, so a pixel usually equals its neighbour.
        mask.a = 0;
        if (pixel != _lastPixel || mask != _lastMask) {
            _lastPixel = pixel;
            _lastMask = mask;
            _result = Compute(pixel, mask);
        }
        return _result;
    }

private:
    eng::Pixel Compute(const eng::Pixel& pixel, const eng::Pixel& mask) const {
        constexpr float unit = 0.003921569f;
        const glm::vec3 base = glm::vec3(pixel.r, pixel.g, pixel.b) * unit,
                        m = glm::vec3(mask.r, mask.g, mask.b) * unit;
        // Overlapping channels can add up to more than 1; without the limit the untinted share
        // would become negative.
        const float rest = 1 - std::min(1.0f, m.x + m.y + m.z);
        const glm::vec3 sum = _first * m.x + _second * m.y + _third * m.z;
        glm::vec3 color;
        if (_mode == TintMode::Face) {
            // Under a full mask, a colour of 1 gives white, 0.5 gives the base, and 0 gives 2 *
            // base - 1, cut off at black.
            color = base + (1.0f - base) * 2.0f * (sum + rest / 2 - 0.5f);
        } else {
            color = base * (2.0f * sum + rest);
            const float brightest = std::max({color.x, color.y, color.z});
            // One factor for all three channels keeps the hue. A brightest channel of 2 ends at
            // about 0.999, and a channel of 1 beside it at about 0.5.
            if (brightest > 1.008f)
                color *= ((1 - std::exp((brightest - 1.008f) / -0.35f)) * 0.015f + 0.985f) / brightest;
        }
        const auto byte = [](float value) {
            return static_cast<std::uint8_t>(std::lrint(eng::clamp01(value) * 255));
        };
        return {byte(color.x), byte(color.y), byte(color.z), pixel.a};
    }

    glm::vec3 _first, _second, _third;
    int _colors;
    TintMode _mode;
    eng::Pixel _lastPixel{0, 0, 0, 0}, _lastMask{0, 0, 0, 0}, _result;
};

} // namespace

void TintPixels(eng::Bitmap& color, const eng::Bitmap& mask, const AvatarPartSpec& spec, TintMode mode) {
    if (spec.ColorCount <= 0 || mask.empty() || color.empty()) return;
    // Handed on by reference below: a copy for each block would lose the remembered pixel.
    Tinter tint(spec, mode);
    if (mask.width == color.width && mask.height == color.height) {
        std::size_t i = 0;
        // Most blocks lie inside a flat area, and need one result for all their pixels.
        for (; i + kPixelBlock <= color.pixels.size(); i += kPixelBlock) {
            eng::Pixel* const pixels = &color.pixels[i];
            const eng::Pixel* const masks = &mask.pixels[i];
            const bool flat = IsFlatBlock(pixels);
            if (flat && pixels->a == 0) continue;
            if (flat && IsFlatBlock(masks))
                std::fill_n(pixels, kPixelBlock, tint(*pixels, *masks));
            else
                std::transform(pixels, pixels + kPixelBlock, masks, pixels, std::ref(tint));
        }
        for (; i < color.pixels.size(); ++i) color.pixels[i] = tint(color.pixels[i], mask.pixels[i]);
        return;
    }
    // The sizes differ, so the mask is sampled by scaled coordinates. With an image 512 wide and a
    // mask 256 wide, x = 511 reads column 255; rounding down keeps the index inside the mask.
    for (int y = 0; y < color.height; ++y) {
        for (int x = 0; x < color.width; ++x) {
            eng::Pixel& pixel = color.at(x, y);
            pixel = tint(pixel, mask.at(x * mask.width / color.width, y * mask.height / color.height));
        }
    }
}

eng::Bitmap DecodeAndTintPixels(std::string_view cTexPath, std::string_view mTexPath,
                                const AvatarPartSpec& spec, int maxDim, TintMode mode) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return {};
    const SpriteLibrary& art = content->Sprites();
    eng::Bitmap color = art.LoadRawPixels(cTexPath, maxDim);
    if (!color.empty() && spec.ColorCount > 0)
        TintPixels(color, art.LoadRawPixels(mTexPath, maxDim), spec, mode);
    return color;
}

std::string MaskPathOf(std::string_view colorPath) {
    std::string mask(colorPath);
    if (eng::endsWithCaseless(mask, "_c.dds") || eng::endsWithCaseless(mask, "_c.tga"))
        mask[mask.size() - 5] = 'm';
    return mask;
}

void ApplyUltraSharpSampling(eng::Texture* texture, bool hasMips) {
    if (!texture) return;
    const int quality = LumivexSettings::Instance().GraphicsQuality;
    texture->setFilter(hasMips && quality > 1 ? eng::Filter::Trilinear : eng::Filter::Bilinear);
    texture->setAnisotropy(quality < 1 ? 1 : quality < 3 ? 4 : 16);
    if (hasMips) texture->setMipBias(quality >= 4 ? -0.45f : quality == 3 ? -0.25f : 0.0f);
}

// The curve meets the straight part at 0.78. An input of 1 gives about 0.90, and negative input
// gives 0.
float SoftHighlightKnee(float v) {
    if (v <= 0) return 0;
    return v <= 0.78f ? v : 0.78f + 0.22f * (1 - std::exp(-(v - 0.78f) / 0.28f));
}

} // namespace lumivex
