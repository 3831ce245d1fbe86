#pragma once

#include "tools/sample_content/paint/figure.h"

#include "engine/space.h"
#include "engine/texture.h"

#include <vector>

namespace sample {

/// The colours that the interface's images share.
namespace ink {
inline constexpr eng::Color kOutline{0.10f, 0.10f, 0.17f}, kWhite{0.98f, 0.99f, 1}, kCream{1, 0.92f, 0.74f},
    kGold{1, 0.8f, 0.26f}, kOrange{0.99f, 0.55f, 0.18f}, kRed{0.94f, 0.24f, 0.24f}, kPink{1, 0.52f, 0.68f},
    kViolet{0.66f, 0.38f, 0.96f}, kBlue{0.16f, 0.56f, 0.98f}, kSky{0.45f, 0.86f, 1},
    kTeal{0.08f, 0.7f, 0.72f}, kGreen{0.24f, 0.8f, 0.42f}, kLime{0.68f, 0.94f, 0.26f},
    kWood{0.62f, 0.38f, 0.2f}, kSteel{0.72f, 0.79f, 0.87f}, kGrey{0.52f, 0.56f, 0.62f},
    kSlate{0.2f, 0.24f, 0.31f}, kSkin{1, 0.82f, 0.66f};
} // namespace ink

/// An image painted with figures from back to front. The origin is its centre and y is up.
class Drawing {
public:
    using Figure = figure::Figure;

    /// A square icon that spans from -1 to 1.
    explicit Drawing(int side = 128) : Drawing(side, side, 2.0f / static_cast<float>(side), 0.06f) {}
    /// `unit` is the size of a pixel and `outline` the width of the dark line, both in the figures' units.
    Drawing(int width, int height, float unit, float outline);
    /// Continues painting over an existing image.
    Drawing(const eng::Bitmap& ground, float unit, float outline);

    Drawing& Flat(const eng::Color& color, const Figure& figure);
    /// From `low` at the image's lower edge to `high` at its upper edge.
    Drawing& Gradient(const eng::Color& low, const eng::Color& high, const Figure& figure);
    /// Lit from above, with a bright upper and a shaded lower edge.
    Drawing& Lit(const eng::Color& color, const Figure& figure);
    /// Lit, with a dark outline.
    Drawing& Solid(const eng::Color& color, const Figure& figure);
    /// Fades to nothing at `reach` outside the figure.
    Drawing& Glow(const eng::Color& color, const Figure& figure, float reach);

    eng::Bitmap Finish() const;

private:
    /// Calls `paint(point, distance)` for the pixels within `margin` of the figure and blends in its result.
    template <class Paint> void Cover(const Figure& figure, float margin, const Paint& paint);
    float Coverage(float distance) const;
    float HeightFraction(glm::vec2 point) const;

    int _width, _height;
    float _unit, _outline;
    std::vector<glm::vec4> _pixels; ///< premultiplied by alpha
};

} // namespace sample
