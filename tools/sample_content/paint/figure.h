#pragma once

#include <glm/glm.hpp>

#include <functional>
#include <initializer_list>
#include <string_view>
#include <vector>

/// Plane shapes as values that can be combined and moved. Angles are degrees, counter-clockwise; y is up.
namespace sample::figure {

class Figure {
public:
    /// `distance` is signed and negative inside.
    explicit Figure(std::function<float(glm::vec2)> distance) : _distance(std::move(distance)) {}
    float operator()(glm::vec2 point) const { return _distance(point); }

    Figure Moved(float x, float y) const;
    Figure Turned(float degrees) const;
    Figure Scaled(float factor) const;
    /// Negative amounts shrink.
    Figure Grown(float amount) const;
    /// A line along the outline.
    Figure Border(float halfWidth) const;
    /// The right half and its mirror image.
    Figure Mirrored() const;
    Figure Flipped() const;
    /// Copies evenly spaced around the origin.
    Figure Around(int copies) const;

private:
    std::function<float(glm::vec2)> _distance;
};

Figure operator|(const Figure& a, const Figure& b);
Figure operator&(const Figure& a, const Figure& b);
Figure operator-(const Figure& a, const Figure& b);

Figure Disc(float x, float y, float radius);
Figure Ring(float x, float y, float radius, float halfWidth);
Figure Oval(float x, float y, float radiusX, float radiusY);
Figure Box(float x, float y, float halfX, float halfY, float round = 0);
/// A polyline with round ends.
Figure Line(std::vector<glm::vec2> points, float halfWidth);
/// A stroke whose half width runs from `fromWidth` to `toWidth`.
Figure Taper(glm::vec2 from, glm::vec2 to, float fromWidth, float toWidth);
/// Part of an ellipse's outline.
Figure Bow(glm::vec2 center, glm::vec2 radii, float from, float to, float halfWidth);
/// Any outline that doesn't cross itself.
Figure Polygon(std::vector<glm::vec2> corners);
Figure Star(float x, float y, float outer, float inner, int points = 5);
Figure Shield(float size);
Figure Plus(float x, float y, float reach, float halfWidth);
Figure Heart(float size);
Figure Drop(float size);
Figure Bolt(float size);
Figure Skull(float size);
/// Points up, from y = -length to y = length.
Figure Arrow(float length, float halfWidth);

/// A digit, ':', '?', '+' or one of the letters E, I, L, M, P, U, V, X; 2 high and about 1.2 wide without its
/// stroke.
Figure Glyph(char character, float halfWidth);
/// Glyphs side by side, centred on the origin.
Figure Lettering(std::string_view text, float halfWidth);

} // namespace sample::figure
