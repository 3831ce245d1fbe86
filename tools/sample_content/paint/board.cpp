#include "tools/sample_content/paint/board.h"

#include "engine/space.h"

namespace sample {

Board::Board(TintedArt& art, Area area, const glm::vec2& low, const glm::vec2& high)
    : Board(
          art, area, [=](glm::vec2 share) { return low + (high - low) * share; },
          (high.x - low.x) / static_cast<float>(area.width)) {}

Board::Board(TintedArt& art, Area area, std::function<glm::vec2(glm::vec2)> placeOf, float unit)
    : _art(art), _area(area), _placeOf(std::move(placeOf)), _unit(unit) {}

void Board::ForPixels(const std::function<void(int, int, glm::vec2)>& visit) const {
    for (int y = 0; y < _area.height; ++y) {
        for (int x = 0; x < _area.width; ++x) {
            const glm::vec2 share((static_cast<float>(x) + 0.5f) / static_cast<float>(_area.width),
                                  1 - (static_cast<float>(y) + 0.5f) / static_cast<float>(_area.height));
            visit(_area.left + x, _area.top + y, _placeOf(share));
        }
    }
}

void Board::Paint(const Ink& ink, const Distance& distance, const Edge& edge) const {
    Paint([&](glm::vec2) { return ink; }, distance, edge);
}

void Board::Paint(const std::function<Ink(glm::vec2)>& ink, const Distance& distance,
                  const Edge& edge) const {
    ForPixels([&](int x, int y, glm::vec2 at) {
        const float away = distance(at);
        if (away > edge.line + _unit) return;
        if (edge.line > 0 && away > -_unit) {
            const float dark = eng::clamp01((edge.line - away) / _unit + 0.5f);
            _art.Shade(x, y, 1 - 0.42f * dark);
        }
        const float cover = eng::clamp01(0.5f - away / _unit);
        if (cover <= 0) return;
        Ink color = ink(at);
        if (edge.rim > 0 && away > -edge.rim) {
            const float up = distance(at + glm::vec2(0, edge.rim * 0.5f)) - away;
            const float strength = eng::smoothstep(1 + away / edge.rim);
            color = color.Lit(1 + strength * eng::clampLow(up / (edge.rim * 0.5f), -1.0f, 1.0f) * 0.24f);
        }
        _art.Cover(x, y, color, cover);
    });
}

void Board::Fill(const Ink& ink) const {
    ForPixels([&](int x, int y, glm::vec2) { _art.Cover(x, y, ink, 1); });
}

void Board::Glaze(const Ink& ink, const std::function<float(glm::vec2)>& share) const {
    ForPixels([&](int x, int y, glm::vec2 at) { _art.Cover(x, y, ink, eng::clamp01(share(at))); });
}

void Board::Shade(const std::function<float(glm::vec2)>& factor) const {
    ForPixels([&](int x, int y, glm::vec2 at) { _art.Shade(x, y, factor(at)); });
}

} // namespace sample
