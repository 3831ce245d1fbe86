#pragma once

#include "engine/space.h"
#include "engine/texture.h"

#include <functional>
#include <vector>

/// Images painted from back to front. Positions are in pixels, y up.
namespace sample {

class Painting {
public:
    Painting(int width, int height, const eng::Color& ground = {0, 0, 0, 0});

    int Width() const { return _width; }
    int Height() const { return _height; }
    /// From the lower edge of a band to its upper one; below and above it the end colours continue.
    void Gradient(const eng::Color& low, const eng::Color& high, float from, float to);

    /// How much of a pixel a shape covers, and its colour there.
    using Shape = std::function<float(float x, float y)>;
    using Shade = std::function<eng::Color(float x, float y)>;
    /// Fills only inside that box.
    void Fill(const eng::Rect& box, const Shape& shape, const Shade& shade);

    /// Opaque up to `edge` pixels before its outline.
    void Ellipse(const glm::vec2& center, const glm::vec2& radii, const eng::Color& color, float edge = 1.5f);
    /// Light that fades to nothing at the radius.
    void Glow(const glm::vec2& center, float radius, const eng::Color& color);
    /// Vertices may have either winding; `shade` colours it.
    void Polygon(const std::vector<glm::vec2>& corners, const Shade& shade);
    void Polygon(const std::vector<glm::vec2>& corners, const eng::Color& color);

    eng::Bitmap Finish() const;

private:
    int _width, _height;
    std::vector<eng::Color> _pixels;
};

eng::Color Between(const eng::Color& a, const eng::Color& b, float t);

} // namespace sample
