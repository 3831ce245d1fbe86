#include "ui/hud/hud_sprites.h"

#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/text.h"
#include "ui/sprites/scopes.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <filesystem>
#include <string>
#include <utility>

namespace lumivex {

namespace {

/// `pixel(nx, ny, radius)` runs once for the life of the process.
template <class Draw> SpriteRef RoundSprite(std::string_view name, int size, const Draw& pixel) {
    return CachedSprite(name, [&] {
        return MakeCircleTexSprite(
            name, size, [&](float nx, float ny, float r, const auto&) { return pixel(nx, ny, r); });
    });
}

eng::Bitmap CutToLens(eng::Bitmap image) {
    constexpr float kSolidRadius = 0.904f, kOuterRadius = 0.924f;
    const glm::vec2 middle = glm::vec2(image.width - 1, image.height - 1) / 2.0f;
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) {
            const float radius = glm::length((glm::vec2(x, y) - middle) / glm::max(middle, 1.0f));
            eng::Pixel& pixel = image.at(x, y);
            if (radius >= kOuterRadius) {
                pixel = {0, 0, 0, 0};
            } else if (radius >= kSolidRadius) {
                const float kept = 1 - (radius - kSolidRadius) / (kOuterRadius - kSolidRadius);
                pixel.a = static_cast<std::uint8_t>(eng::roundEven(static_cast<float>(pixel.a) * kept));
            }
        }
    }
    return image;
}

Color EmblemPixel(int x, int y) {
    constexpr float kPixelsPerRadius = 46, kPointAngle = eng::kTwoPi / 5;
    const glm::vec2 point = (glm::vec2(x, y) - 63.5f) / 57.6f;
    const float radius = glm::length(point), toEdge = (radius - 1) * kPixelsPerRadius;
    if (toEdge > 1.2f) return kTransparent;
    const float angle =
        eng::repeat(std::atan2(point.x, point.y) + kPointAngle / 2, kPointAngle) - kPointAngle / 2;
    const float starRadius =
        std::min(0.96f, 0.42f / std::max(0.42f * std::cos(angle) + 0.74f * std::abs(std::sin(angle)), 0.18f));
    const float toStar = (radius - starRadius) * kPixelsPerRadius, height = Vertical(point.y);

    const Color lightGold = Mix({0.92f, 0.68f, 0.22f}, {1, 0.96f, 0.7f}, height);
    Color disc = Mix({0.09f, 0.08f, 0.14f}, {0.62f, 0.4f, 0.1f}, 0.6f * clamp01(1 - toStar / 12));
    if (toEdge > -6.2f) disc = toEdge > -3.6f ? lightGold : Color(0.42f, 0.27f, 0.07f);
    const Color face = angle < 0 ? Color(1, 0.82f, 0.28f) : Color(0.84f, 0.55f, 0.1f);
    const Color star =
        toStar > -2.8f ? lightGold : Mix(face, {1, 0.96f, 0.72f}, 0.55f * clamp01(1 - radius / 0.6f));
    return Mix(disc, star, clamp01((1.5f - toStar) * 1.45f)).withAlpha(clamp01((1.2f - toEdge) * 1.45f));
}

} // namespace

SpriteRef GetV48OrangeRadarConeCursorSprite() {
    return RoundSprite("V49OrangeRadarConeCursorUp", 128, [](float nx, float ny, float r) {
        const float side = std::abs(nx);
        Color color = kTransparent;
        const float angle = std::atan2(side, std::max(ny, 0.001f));
        if (r > 0.08f && r < 0.94f && ny > -0.02f && angle < 0.56f) {
            const float fade = clamp01((0.56f - angle) / 0.1f) * std::pow(clamp01(1 - r / 0.94f), 1.35f);
            color = {1, 0.66f, 0.16f, 0.44f * fade};
        }
        const float halfWidth = (0.36f - ny) * 0.43f, bottom = -0.45f * side - 0.1f;
        if (ny <= -0.22f || ny >= 0.36f || side > halfWidth + 0.035f || ny < bottom - 0.035f) return color;
        const float inside = std::min(halfWidth - side, ny - bottom);
        const float fill = clamp01((inside + 0.022f) * 30), cover = clamp01((inside + 0.052f) * 30);
        Color arrow(0.14f + 0.86f * fill, 0.06f + 0.6f * fill, 0.01f + 0.09f * fill, cover);
        if (inside > 0.04f) arrow = MixRgb(arrow, {1, 0.9f, 0.38f}, 0.42f);
        return Mix(color, arrow, cover);
    });
}

SpriteRef GetV49MinimapAllyChevronSprite() {
    return RoundSprite("V49MinimapAllyChevron", 64, [](float nx, float ny, float) {
        const float side = std::abs(nx), y = ny + 0.05f;
        const float bottom = -0.46f * side - 0.22f, halfWidth = (0.72f - y) * 0.56f;
        if (y < -0.52f || y > 0.72f || y < bottom - 0.09f || side > halfWidth + 0.09f) return kTransparent;
        const float inside = std::min(halfWidth - side, y - bottom), fill = clamp01((inside + 0.03f) * 14);
        const Color color(0.02f + 0.18f * fill, 0.08f + 0.8f * fill, 0.18f + 0.82f * fill,
                          clamp01((inside + 0.11f) * 14));
        return inside > 0.1f ? MixRgb(color, kWhite, 0.38f) : color;
    });
}

SpriteRef GetV49MinimapEnemyDiamondSprite() {
    return RoundSprite("V49MinimapEnemyDiamond", 64, [](float nx, float ny, float) {
        const float distance = std::abs(nx) + std::abs(ny);
        if (distance > 0.86f) return kTransparent;
        const float fill = clamp01((0.75f - distance) * 13);
        const Color color(0.16f + 0.84f * fill, 0.02f + 0.22f * fill, 0.03f + 0.17f * fill,
                          clamp01((0.86f - distance) * 13));
        return distance < 0.26f ? MixRgb(color, {1, 0.86f, 0.42f}, 0.55f) : color;
    });
}

SpriteRef GetV48CleanCrosshairSprite() {
    return RoundSprite("V48CleanCrosshair", 96, [](float nx, float ny, float r) {
        const float along = std::max(std::abs(nx), std::abs(ny)),
                    across = std::min(std::abs(nx), std::abs(ny));
        if (r <= 0.085f || (across <= 0.055f && along >= 0.22f && along <= 0.72f))
            return kWhite.withAlpha(0.96f);
        if (r <= 0.13f || (across <= 0.095f && along >= 0.18f && along <= 0.76f))
            return Color(0.06f, 0.1f, 0.14f, 0.75f);
        return kTransparent;
    });
}

SpriteRef GetScopeCenterPinpointSprite() {
    return RoundSprite("ScopeCenterPinpoint", 32, [](float, float, float r) {
        if (r <= 0.56f) return kWhite;
        return r > 0.94f ? kTransparent : Color(0.03f, 0.05f, 0.08f, 0.92f * clamp01((0.94f - r) / 0.38f));
    });
}

SpriteRef GetSniperScopeRimOnlySprite() { return BuildSniperScopeSpriteInternal(true); }
SpriteRef GetSniperScopeBezelSprite() { return BuildSniperScopeSpriteInternal(false); }

SpriteRef GetCircularMaskedScopeReticleSprite(std::string_view virtualPath) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content || virtualPath.empty()) return {};
    SpriteRef lens = CachedSprite(eng::format("CircularScopeReticle:{0}", virtualPath), [&]() -> SpriteRef {
        const auto texture = content->Sprites().LoadTexture(virtualPath, {.maxDim = 1024});
        if (!texture || !texture->readable()) return {};
        return CutSprite(CutToLens(texture->bitmap()),
                         "CircularScopeReticle_" + std::filesystem::path(virtualPath).stem().string());
    });
    return lens ? lens : content->Sprites().LoadUiSprite(virtualPath);
}

SpriteRef GetV48KillFeedPillSprite() {
    constexpr std::string_view kName = "V48KillFeedPill";
    const auto pixel = [](int x, int y) {
        const float distance = RoundBox{95.5f, 21.5f, 83.5f, 9.5f, 11}(Number(x), Number(y));
        if (distance > 0.8f) return kTransparent;
        Color color = Mix({0.08f, 0.14f, 0.2f, 0.58f}, {0.14f, 0.22f, 0.32f, 0.54f}, Number(y) / 43);
        if (distance > -1.4f) color = Mix(color, {0.68f, 0.84f, 0.98f, 0.34f}, 0.45f);
        const float towardsMiddle = 0.72f + 0.28f * clamp01(std::sin(eng::kPi * Number(x) / 191));
        return Faded(color, clamp01((0.8f - distance) * 1.4f) * towardsMiddle);
    };
    return CachedSprite(kName, [&] {
        return CutSprite(DrawBitmap(192, 44, pixel), kName, {.border = {16, 12, 16, 12}});
    });
}

SpriteRef GetDirectionalHitEdgeGradientSprite(int edgeIndex) {
    const int edge = std::clamp(edgeIndex, 0, 3);
    return RoundSprite(eng::format("DirHitEdgeGrad_{0}", edge), 96, [edge](float nx, float ny, float) {
        const float towardsEdge[] = {ny, -ny, -nx, nx};
        const float across = edge < 2 ? nx : ny;
        const float corners = 0.82f + 0.18f * std::min(across * across, 1.0f);
        return kWhite.withAlpha(std::pow(Vertical(towardsEdge[edge]), 1.72f) * corners);
    });
}

SpriteRef GetDirectionalHitCrescentSprite() {
    return RoundSprite("DirHitCrescentArcUp", 128, [](float nx, float ny, float r) {
        const float towardsTop = ny / std::max(r, 0.001f);
        if (ny <= 0.35f || r < 0.74f || r > 0.95f || towardsTop <= 0.62f) return kWhite.withAlpha(0);
        const float tip = r >= 0.88f && std::abs(nx) < 0.08f ? 1.15f : 1;
        return kWhite.withAlpha(tip * eng::smoothstep(1 - std::abs(r - 0.845f) / 0.105f) *
                                eng::smoothstep((towardsTop - 0.62f) / 0.38f));
    });
}

SpriteRef GetLumivexEmblemSprite() {
    constexpr std::string_view kName = "LumivexEmblem5PointFacetedGold";
    return CachedSprite(kName, [&] { return CutSprite(DrawBitmap(128, 128, EmblemPixel), kName); });
}

} // namespace lumivex
