/*
 * Rewrites the triangles of a text mesh to colour and outline it. The gradient recolours vertices
 * in place, and the outline rebuilds the list with shifted copies in front of the originals. The
 * gradient has to run first, since the outline takes the glyphs as it finds them.
 */
#include "ui/widgets/text_effects.h"

#include "ui/sprites/sprite_kit.h"

#include <algorithm>
#include <array>

namespace lumivex {

using eng::UiVertex;

namespace {

constexpr float kDiagonal = 0.70710677f;
constexpr std::array<glm::vec2, 8> Dir8{{{1, 0},
                                         {-1, 0},
                                         {0, 1},
                                         {0, -1},
                                         {kDiagonal, kDiagonal},
                                         {-kDiagonal, kDiagonal},
                                         {kDiagonal, -kDiagonal},
                                         {-kDiagonal, -kDiagonal}}};
// Not unit vectors: each copy moves a full `OutlineWidth` both sideways and vertically.
constexpr std::array<glm::vec2, 4> Dir4{{{1, 1}, {-1, 1}, {1, -1}, {-1, -1}}};

/// The vertex limit of a canvas mesh, with some headroom for other effects.
constexpr std::size_t kOutlineBudget = 58'000, kShadowBudget = 60'000;

// Needs at least one vertex, because the results are dereferenced.
std::pair<float, float> VerticalRange(std::span<const UiVertex> vertices) {
    const auto [low, high] =
        std::minmax_element(vertices.begin(), vertices.end(),
                            [](const auto& a, const auto& b) { return a.position.y < b.position.y; });
    return {low->position.y, high->position.y};
}

} // namespace

void UiCartoonTextOutline::AppendShifted(const glm::vec2& offset, const eng::Color& color) {
    const eng::Pixel drawn = ToPixel(color);
    for (UiVertex vertex : _src) {
        vertex.position += glm::vec3(offset, 0);
        // Multiplies both opacities, so half-transparent text gets a fainter outline: 128 * 240 /
        // 255 = 120.
        vertex.color = {drawn.r, drawn.g, drawn.b, static_cast<std::uint8_t>(vertex.color.a * drawn.a / 255)};
        _out.push_back(vertex);
    }
}

void UiCartoonTextOutline::modifyMesh(std::vector<UiVertex>& triangles) {
    const std::size_t count = triangles.size();
    if (count == 0) return;
    _src.assign(triangles.begin(), triangles.end());
    _out.clear();
    // Long texts get a coarser outline, or none.
    std::span<const glm::vec2> directions;
    // Eight copies, the shadow and the original make 10 times the vertices, so this holds up to
    // 5800. Four copies make 6 times, up to 9666.
    if (10 * count <= kOutlineBudget)
        directions = Dir8;
    else if (6 * count <= kOutlineBudget)
        directions = Dir4;
    if (2 * count <= kShadowBudget && glm::dot(ShadowOffset, ShadowOffset) > 0.01f)
        AppendShifted(ShadowOffset, ShadowColor);
    // Later triangles are drawn over earlier ones, hence shadow, outline, then the glyphs on top.
    for (const glm::vec2& direction : directions) AppendShifted(direction * OutlineWidth, OutlineColor);
    _out.insert(_out.end(), _src.begin(), _src.end());
    triangles.assign(_out.begin(), _out.end());
}

void UiOmbreTextGradient::Tint(std::span<UiVertex> vertices, float from, float height) const {
    for (UiVertex& vertex : vertices) {
        // Zero height would divide by zero, so flat text gets one mixed colour.
        const float t = height > 0 ? clamp01((vertex.position.y - from) / height) : 0.65f;
        const Color color = Mix(BottomColor, TopColor, t);
        vertex.color = ToPixel(Faded(color, static_cast<float>(vertex.color.a) / 255));
    }
}

void UiOmbreTextGradient::modifyMesh(std::vector<UiVertex>& triangles) {
    if (triangles.empty()) return;
    constexpr std::size_t kPerLetter = 6;
    constexpr float kLineHeight = 1.85f, kMinSize = 12, kDefaultSize = 16, kLowestLetter = 4;
    const auto [foot, head] = VerticalRange(triangles);
    const eng::Ref<eng::Text> text = object().get<eng::Text>();
    const float size = text ? std::max(static_cast<float>(text->fontSize()), kMinSize) : kDefaultSize;
    // At size 16, a text taller than 29.6 units counts as several lines. The count must divide by
    // 6 because the loop below cuts the mesh into letters of two triangles.
    const bool severalLines = triangles.size() % kPerLetter == 0 && head - foot > size * kLineHeight;
    if (!severalLines) {
        Tint(triangles, foot, head - foot > 1 ? head - foot : 0);
        return;
    }
    const std::span<UiVertex> all(triangles);
    for (std::size_t i = 0; i < all.size(); i += kPerLetter) {
        const auto letter = all.subspan(i, kPerLetter);
        const auto [low, high] = VerticalRange(letter);
        // A dash 2 units high is treated as 4 high, so it reaches only the middle of the gradient
        // instead of squeezing all of it in.
        Tint(letter, low, std::max(high - low, kLowestLetter));
    }
}

} // namespace lumivex
