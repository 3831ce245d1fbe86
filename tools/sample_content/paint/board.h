#pragma once

#include "tools/sample_content/paint/flat_shapes.h"
#include "tools/sample_content/paint/tinted_art.h"

#include <functional>

namespace sample {

using Distance = std::function<float(glm::vec2)>;

/// The edge style of a painted piece: a lit upper and a shaded lower rim inside, a dark line around it. In
/// the board's units.
struct Edge {
    float rim = 0, line = 0;
};

/// A rectangle of an image with its own coordinate system, y up.
class Board {
public:
    /// In pixels from the image's upper left.
    struct Area {
        int left, top, width, height;
    };
    /// `low` and `high` are the lower left and upper right corner in the board's units.
    Board(TintedArt& art, Area area, const glm::vec2& low, const glm::vec2& high);
    /// `positionOf` takes fractions of the rectangle, `unit` is the width of a pixel.
    Board(TintedArt& art, Area area, std::function<glm::vec2(glm::vec2)> positionOf, float unit);

    void Paint(const Ink& ink, const Distance& distance, const Edge& edge = {}) const;
    void Paint(const std::function<Ink(glm::vec2)>& ink, const Distance& distance,
               const Edge& edge = {}) const;
    void Fill(const Ink& ink) const;
    /// Blends a translucent colour over the existing pixels, with opacity `fraction` from 0 to 1.
    void Glaze(const Ink& ink, const std::function<float(glm::vec2)>& fraction) const;
    /// Multiplies what is painted.
    void Shade(const std::function<float(glm::vec2)>& factor) const;

private:
    /// In pixels from the upper left corner.
    glm::vec2 PositionOf(float x, float y) const;
    /// Visits all pixels, or those that may lie within a margin around a piece.
    template <class Visit>
    void ForPixels(const Visit& visit, const Distance* reaches = nullptr, float margin = 0) const;
    TintedArt& _art;
    Area _area;
    std::function<glm::vec2(glm::vec2)> _positionOf;
    float _unit;
};

} // namespace sample
