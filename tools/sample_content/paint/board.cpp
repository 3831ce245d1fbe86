/*
 * Paints shapes given as signed distance functions onto a rectangle of a shared image. ForPixels
 * walks the rectangle in blocks, converts pixel centres to board units and hands both coordinates
 * to a visitor, which shades or covers the art. Calls take effect at once, so later pieces lie
 * over earlier ones. The art is held by reference and must outlive the board.
 */
#include "tools/sample_content/paint/board.h"

#include "engine/space.h"

#include <algorithm>

namespace sample {

// The pixel size comes from the width alone, so both axes need the same scale for round edges.
// From x = -1 to 1 over 128 pixels it is 0.015625.
Board::Board(TintedArt& art, Area area, const glm::vec2& low, const glm::vec2& high)
    : Board(
          art, area, [=](glm::vec2 fraction) { return low + (high - low) * fraction; },
          (high.x - low.x) / static_cast<float>(area.width)) {}

Board::Board(TintedArt& art, Area area, std::function<glm::vec2(glm::vec2)> positionOf, float unit)
    : _art(art), _area(area), _positionOf(std::move(positionOf)), _unit(unit) {}

// Rows count downwards but the board's y points up, hence the 1 - y.
glm::vec2 Board::PositionOf(float x, float y) const {
    return _positionOf({x / static_cast<float>(_area.width), 1 - y / static_cast<float>(_area.height)});
}

template <class Visit>
void Board::ForPixels(const Visit& visit, const Distance* reaches, float margin) const {
    constexpr int kBlock = 8;
    for (int top = 0; top < _area.height; top += kBlock) {
        for (int left = 0; left < _area.width; left += kBlock) {
            const int bottom = std::min(top + kBlock, _area.height),
                      right = std::min(left + kBlock, _area.width);
            if (reaches) {
                // Most of a board is far from a piece: one sample at a block's centre detects that.
                const auto corner = [&](int x, int y) {
                    return PositionOf(static_cast<float>(x), static_cast<float>(y));
                };
                const glm::vec2 middle = PositionOf(static_cast<float>(left + right) * 0.5f,
                                                    static_cast<float>(top + bottom) * 0.5f);
                float radius = 0;
                for (const glm::vec2& at :
                     {corner(left, top), corner(right, top), corner(left, bottom), corner(right, bottom)})
                    radius = std::max(radius, glm::distance(at, middle));
                // Within a block a true distance differs from the one at its centre by at most the
                // radius. Twice that leaves room for distance functions that change up to twice as
                // fast.
                if ((*reaches)(middle) > margin + 2 * radius) continue;
            }
            for (int y = top; y < bottom; ++y) {
                for (int x = left; x < right; ++x)
                    visit(_area.left + x, _area.top + y,
                          PositionOf(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f));
            }
        }
    }
}

void Board::Paint(const Ink& ink, const Distance& distance, const Edge& edge) const {
    Paint([&](glm::vec2) { return ink; }, distance, edge);
}

void Board::Paint(const std::function<Ink(glm::vec2)>& ink, const Distance& distance,
                  const Edge& edge) const {
    const auto paint = [&](int x, int y, glm::vec2 at) {
        const float away = distance(at);
        if (away > edge.line + _unit) return;
        // The dark line is shaded before the piece is covered, so it darkens what lies beneath and
        // not the piece itself. It reaches one pixel inwards, which keeps a bright seam from
        // showing through the half covered edge pixels.
        if (edge.line > 0 && away > -_unit) {
            const float dark = eng::clamp01((edge.line - away) / _unit + 0.5f);
            _art.Shade(x, y, 1 - 0.42f * dark);
        }
        // Coverage is 0.5 exactly on the outline and runs from 1 to 0 across one pixel.
        const float cover = eng::clamp01(0.5f - away / _unit);
        if (cover <= 0) return;
        Ink color = ink(at);
        if (edge.rim > 0 && away > -edge.rim) {
            // A second sample slightly higher tells which way the edge faces: the distance grows
            // upwards at an upper edge and shrinks at a lower one. The colour factor thus runs
            // from 0.76 to 1.24 at the outline and fades to 1 at the rim's depth.
            const float up = distance(at + glm::vec2(0, edge.rim * 0.5f)) - away;
            const float strength = eng::smoothstep(1 + away / edge.rim);
            color = color.Lit(1 + strength * eng::clampLow(up / (edge.rim * 0.5f), -1.0f, 1.0f) * 0.24f);
        }
        _art.Cover(x, y, color, cover);
    };
    ForPixels(paint, &distance, edge.line + _unit);
}

void Board::Fill(const Ink& ink) const {
    ForPixels([&](int x, int y, glm::vec2) { _art.Cover(x, y, ink, 1); });
}

void Board::Glaze(const Ink& ink, const std::function<float(glm::vec2)>& fraction) const {
    ForPixels([&](int x, int y, glm::vec2 at) { _art.Cover(x, y, ink, eng::clamp01(fraction(at))); });
}

void Board::Shade(const std::function<float(glm::vec2)>& factor) const {
    ForPixels([&](int x, int y, glm::vec2 at) { _art.Shade(x, y, factor(at)); });
}

} // namespace sample
