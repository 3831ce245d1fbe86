#include "avatar/textures/tinting.h"

#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/text.h"
#include "settings/player_settings.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace lumivex {
namespace {

constexpr float kByte = 0.003921569f;
constexpr float kKnee = 1.008f;

using Channels = std::array<float, 3>;

/// The three colours of a part; those that it doesn't use leave the art as it is.
std::array<Channels, 3> ColorsOf(const AvatarPartSpec& spec) {
    constexpr float kGrey = 0.5f;
    const auto number = [](float value) { return std::isfinite(value) ? value : kGrey; };
    const auto channels = [&](const eng::Color& color, bool used) {
        return used ? Channels{number(color.r), number(color.g), number(color.b)}
                    : Channels{kGrey, kGrey, kGrey};
    };
    return {channels(spec.C1, true), channels(spec.C2, spec.ColorCount >= 2),
            channels(spec.C3, spec.ColorCount >= 3)};
}

/// Very bright colours keep a little difference instead of all becoming white.
void BendHighlights(Channels& value) {
    const float greatest = std::max({value[0], value[1], value[2]});
    if (greatest <= kKnee) return;
    const float factor = ((1 - std::exp((greatest - kKnee) / -0.35f)) * 0.015f + 0.985f) / greatest;
    for (float& channel : value) channel *= factor;
}

std::uint8_t ToByte(float value) {
    return static_cast<std::uint8_t>(eng::clampLow(eng::roundEven(eng::clamp01(value) * 255), 0, 255));
}

} // namespace

void TintPixels(eng::Picture& color, const eng::Picture& mask, const AvatarPartSpec& spec, TintMode mode) {
    if (spec.ColorCount <= 0 || mask.empty()) return;
    const std::array<Channels, 3> tints = ColorsOf(spec);
    const bool second = spec.ColorCount >= 2, third = spec.ColorCount >= 3;
    for (int y = 0; y < color.height; ++y) {
        const int maskY = static_cast<int>(std::int64_t{y} * mask.height / color.height);
        for (int x = 0; x < color.width; ++x) {
            eng::Pixel& pixel = color.at(x, y);
            if (pixel.a == 0) continue;
            const eng::Pixel& at =
                mask.at(static_cast<int>(std::int64_t{x} * mask.width / color.width), maskY);
            const float m1 = static_cast<float>(at.r) * kByte;
            const float m2 = second ? static_cast<float>(at.g) * kByte : 0;
            const float m3 = third ? static_cast<float>(at.b) * kByte : 0;
            const float rest = 1 - std::min(1.0f, m1 + m2 + m3);

            const Channels base{static_cast<float>(pixel.r) * kByte, static_cast<float>(pixel.g) * kByte,
                                static_cast<float>(pixel.b) * kByte};
            Channels value;
            for (std::size_t c = 0; c < 3; ++c) {
                const float tint = tints[0][c] * m1 + tints[1][c] * m2 + tints[2][c] * m3;
                value[c] = mode == TintMode::Body ? base[c] * (2 * tint + rest)
                                                  : base[c] + (1 - base[c]) * 2 * (tint + rest / 2 - 0.5f);
            }
            if (mode == TintMode::Body) BendHighlights(value);
            pixel.r = ToByte(value[0]);
            pixel.g = ToByte(value[1]);
            pixel.b = ToByte(value[2]);
        }
    }
}

eng::Picture DecodeAndTintPixels(std::string_view cTexPath, std::string_view mTexPath,
                                 const AvatarPartSpec& spec, int maxDim, TintMode mode) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content) return {};
    eng::Picture color = content->Sprites().LoadRawPixels(cTexPath, maxDim);
    if (!color.empty() && spec.ColorCount > 0)
        TintPixels(color, content->Sprites().LoadRawPixels(mTexPath, maxDim), spec, mode);
    return color;
}

std::string MaskPathOf(std::string_view colorPath) {
    std::string path(colorPath);
    for (const std::string_view ending : {"_c.dds", "_c.tga"}) {
        if (eng::endsWithCaseless(path, ending)) path[path.size() - 5] = 'm';
    }
    return path;
}

void ApplyUltraSharpSampling(eng::Texture* texture, bool hasMips) {
    if (!texture) return;
    const int quality = LumivexSettings::Instance().GraphicsQuality;
    texture->setFilter(hasMips && quality > 1 ? eng::Filter::Trilinear : eng::Filter::Bilinear);
    texture->setAnisotropy(quality < 1 ? 1 : quality <= 2 ? 4 : 16);
    if (hasMips) texture->setMipBias(quality >= 4 ? -0.45f : quality == 3 ? -0.25f : 0);
}

float SoftHighlightKnee(float v) {
    if (v <= 0) return 0;
    return v <= 0.78f ? v : 0.78f + 0.22f * (1 - std::exp(-(v - 0.78f) / 0.28f));
}

} // namespace lumivex
