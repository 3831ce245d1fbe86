/*
 * Turns the color and alpha data of parsed effects into values for rendering. One function splits
 * a raw color into a color within 0 to 1 and a brightness factor; the other builds a gradient over
 * a particle's life from optional channel curves and alpha keys.
 */
#include "models/effects/effect_colors.h"

#include <algorithm>

namespace lumivex {

using eng::clamp01;
using eng::Color;

// Additive (3, 1.5, 0) becomes (1, 0.5, 0) with a boost of 2.2, the cap. Alpha-blended colors are
// scaled down alike, but their boost stays 1.
Color NormalizeVfxColor(float cr, float cg, float cb, bool alphaBlended, float& hdrBoost) {
    hdrBoost = 1;
    glm::vec3 color{cr, cg, cb};
    if (std::max({cr, cg, cb}) > 3.5f) color /= 255.0f; // written as bytes
    if (color.r + color.g + color.b < 0.03f) {
        if (!alphaBlended) return {1, 1, 1, 1}; // additive black is invisible
        return {clamp01(color.r), clamp01(color.g), clamp01(color.b), 1};
    }
    const float maximum = std::max({color.r, color.g, color.b, 1.0f});
    if (!alphaBlended && maximum > 1.05f) hdrBoost = std::min(maximum, 2.2f);
    color /= maximum;
    return {clamp01(color.r), clamp01(color.g), clamp01(color.b), 1};
}

eng::Gradient BuildColorAlphaGradient(const std::vector<ParsedPdeVfxKey>& keys, const eng::Curve* red,
                                      const eng::Curve* green, const eng::Curve* blue, const Color& baseRgb,
                                      bool isOneShot) {
    const auto usable = [](const eng::Curve* curve) {
        // A curve with a single key counts as missing, and its channel takes the base color if
        // another channel has a curve.
        return curve && curve->keys().size() >= 2 ? curve : nullptr;
    };
    red = usable(red);
    green = usable(green);
    blue = usable(blue);
    std::vector<eng::Gradient::ColorKey> colors;
    if (red || green || blue) {
        for (const float t : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
            const auto channel = [t](const eng::Curve* curve, float base) {
                return curve ? clamp01(curve->at(t)) : base;
            };
            colors.push_back(
                {t, {channel(red, baseRgb.r), channel(green, baseRgb.g), channel(blue, baseRgb.b)}});
        }
    } else {
        colors = {{0, {}}, {1, {}}};
    }

    std::vector<eng::Gradient::AlphaKey> alphas;
    if (keys.size() >= 2) {
        const std::size_t count = std::min<std::size_t>(keys.size(), eng::Gradient::kMaxKeys);
        for (std::size_t i = 0; i < count; ++i) {
            // Spreads the picks evenly from the first key to the last when there are more than the
            // gradient holds: 15 keys for 8 places give 0, 2, 4 and so on to 14.
            const double position = static_cast<double>(i) / static_cast<double>(count - 1) *
                                    static_cast<double>(keys.size() - 1);
            const auto& key =
                keys[count == keys.size() ? i : static_cast<std::size_t>(eng::roundEven(position))];
            alphas.push_back({clamp01(key.Time), key.Value});
        }
        // Stretches the last key to the end of life, whatever time it had.
        alphas.back().time = 1;
        // A one-shot effect still visible at its end would vanish abruptly, so it fades to zero.
        if (isOneShot && alphas.back().alpha > 0.25f) alphas.back().alpha = 0;
    } else {
        alphas = {{0, 0.85f}, {0.28f, 1}, {0.72f, 0.65f}, {1, 0}};
    }
    return {std::move(colors), std::move(alphas)};
}

} // namespace lumivex
