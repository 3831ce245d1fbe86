/*
 * Builds plane shapes as functions from a point to a signed distance. Transformations and
 * operators wrap copies of their operands in a new function, so a result doesn't depend on the
 * lifetime of its parts. Basic shapes come first, and the icons, glyphs and lettering are combined
 * from them. Evaluating a point runs through the whole nest of functions, so its cost grows with
 * the number of parts. Combined shapes keep the right sign, but their distance can be smaller in
 * size than the true one.
 */
#include "tools/sample_content/paint/figure.h"

#include "tools/sample_content/paint/flat_shapes.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace sample::figure {

using glm::vec2;

namespace {

// Start value for searching a minimum. Line and Polygon use it as a squared distance, so a line
// with a single point, which has no segments, is about 31623 away from everywhere and paints
// nothing.
constexpr float kFar = 1e9f;

std::vector<vec2> BowPoints(vec2 center, vec2 radii, float from, float to) {
    // About one segment per 15 degrees and at least three: from 165 to -38 is 203 degrees and
    // gives 13. An end angle below the start runs clockwise.
    const int steps = std::max(3, static_cast<int>(std::fabs(to - from) / 15));
    std::vector<vec2> points;
    for (int i = 0; i <= steps; ++i) {
        const float angle =
            glm::radians(glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps)));
        points.push_back(center + radii * vec2(std::cos(angle), std::sin(angle)));
    }
    return points;
}

float SquaredDistanceToSegment(vec2 point, vec2 from, vec2 to) {
    const vec2 along = to - from, offset = point - from;
    // Clamping keeps the nearest point on the segment, which gives lines their round ends. The
    // lower bound on the squared length avoids a division by zero when both ends coincide; t is
    // then 0 and the distance is to that point.
    const float t = std::clamp(glm::dot(offset, along) / std::max(glm::dot(along, along), 1e-9f), 0.0f, 1.0f);
    const vec2 away = offset - along * t;
    return glm::dot(away, away);
}

} // namespace

// Like the other transformations, this applies the inverse to the point asked about instead of
// changing the figure.
Figure Figure::Moved(float x, float y) const {
    return Figure([self = *this, by = vec2(x, y)](vec2 p) { return self(p - by); });
}

Figure Figure::Turned(float degrees) const {
    const float c = std::cos(glm::radians(degrees)), s = std::sin(glm::radians(degrees));
    // Turns the point clockwise, so the figure appears turned counter-clockwise. With 90 degrees,
    // (0, 1) looks up (1, 0) in the original.
    return Figure([self = *this, c, s](vec2 p) { return self({c * p.x + s * p.y, c * p.y - s * p.x}); });
}

Figure Figure::Scaled(float factor) const {
    // The result is multiplied back so that it remains a distance in the outer units; otherwise
    // outlines and smooth edges would change width with the size. The factor must be positive.
    return Figure([self = *this, factor](vec2 p) { return self(p / factor) * factor; });
}

Figure Figure::Grown(float amount) const {
    return Figure([self = *this, amount](vec2 p) { return self(p) - amount; });
}

Figure Figure::Border(float halfWidth) const {
    // The band lies on both sides of the outline: a disc of radius 1 with a half width of 0.1
    // becomes a ring from 0.9 to 1.1.
    return Figure([self = *this, halfWidth](vec2 p) { return std::fabs(self(p)) - halfWidth; });
}

Figure Figure::Mirrored() const {
    // Both sides look up the right half, so whatever the figure has left of x = 0 disappears.
    return Figure([self = *this](vec2 p) { return self({std::fabs(p.x), p.y}); });
}

Figure Figure::Flipped() const {
    return Figure([self = *this](vec2 p) { return self({-p.x, p.y}); });
}

Figure Figure::Around(int copies) const {
    Figure all = *this;
    for (int i = 1; i < copies; ++i)
        all = all | Turned(360.0f * static_cast<float>(i) / static_cast<float>(copies));
    return all;
}

Figure operator|(const Figure& a, const Figure& b) {
    return Figure([a, b](vec2 p) { return std::min(a(p), b(p)); });
}

Figure operator&(const Figure& a, const Figure& b) {
    return Figure([a, b](vec2 p) { return std::max(a(p), b(p)); });
}

Figure operator-(const Figure& a, const Figure& b) {
    // Negating a distance swaps inside and outside, so this is the intersection of a with
    // everything outside b.
    return Figure([a, b](vec2 p) { return std::max(a(p), -b(p)); });
}

Figure Disc(float x, float y, float radius) {
    return Figure([=](vec2 p) { return flat::Disc(p, {x, y}, radius); });
}

Figure Ring(float x, float y, float radius, float halfWidth) { return Disc(x, y, radius).Border(halfWidth); }

Figure Oval(float x, float y, float radiusX, float radiusY) {
    return Figure([=](vec2 p) { return flat::Oval(p, {x, y}, {radiusX, radiusY}); });
}

Figure Box(float x, float y, float halfX, float halfY, float round) {
    return Figure([=](vec2 p) { return flat::Box(p, {x, y}, {halfX, halfY}, round); });
}

Figure Line(std::vector<vec2> points, float halfWidth) {
    // Squared distances are compared and the root is taken once, after the nearest segment is
    // found.
    return Figure([points = std::move(points), halfWidth](vec2 p) {
        float nearest = kFar;
        for (std::size_t i = 1; i < points.size(); ++i)
            nearest = std::min(nearest, SquaredDistanceToSegment(p, points[i - 1], points[i]));
        return std::sqrt(nearest) - halfWidth;
    });
}

Figure Taper(vec2 from, vec2 to, float fromWidth, float toWidth) {
    return Figure([=](vec2 p) { return flat::Stroke(p, from, to, fromWidth, toWidth); });
}

Figure Bow(vec2 center, vec2 radii, float from, float to, float halfWidth) {
    return Line(BowPoints(center, radii, from, to), halfWidth);
}

Figure Polygon(std::vector<vec2> corners) {
    return Figure([corners = std::move(corners)](vec2 p) {
        float nearest = kFar;
        bool inside = false;
        // Starting at the last corner closes the outline, so the first corner needn't be repeated.
        // There must be at least one corner.
        vec2 from = corners.back();
        for (const vec2& to : corners) {
            nearest = std::min(nearest, SquaredDistanceToSegment(p, from, to));
            // Counts the edges that a ray to the right crosses; an odd number means inside,
            // whichever way the corners run. Testing both ends with the same comparison counts a
            // corner shared by two edges correctly and skips level edges, which would divide by
            // zero.
            if ((from.y > p.y) != (to.y > p.y) &&
                p.x < from.x + (to.x - from.x) * (p.y - from.y) / (to.y - from.y))
                inside = !inside;
            from = to;
        }
        return inside ? -std::sqrt(nearest) : std::sqrt(nearest);
    });
}

Figure Star(float x, float y, float outer, float inner, int points) {
    std::vector<vec2> corners;
    for (int i = 0; i < 2 * points; ++i) {
        const float angle = glm::radians(180.0f * static_cast<float>(i) / static_cast<float>(points));
        // Sine for x and cosine for y put the first tip at the top and go clockwise. With five
        // points the corners are 36 degrees apart, outer and inner in turn.
        corners.push_back(vec2(x, y) + (i % 2 ? inner : outer) * vec2(std::sin(angle), std::cos(angle)));
    }
    return Polygon(std::move(corners));
}

Figure Shield(float size) {
    // The outline continues to x = -0.2 although Mirrored drops that part. Were it closed at x =
    // 0, the middle would count as an edge, and bevels and borders would draw a seam there.
    return Polygon({{0, 0.92f},
                    {0.34f, 0.76f},
                    {0.74f, 0.7f},
                    {0.74f, 0.05f},
                    {0.64f, -0.32f},
                    {0.4f, -0.66f},
                    {0, -0.94f},
                    {-0.2f, -0.8f},
                    {-0.2f, 0.8f}})
        .Mirrored()
        .Grown(0.04f)
        .Scaled(size);
}

Figure Plus(float x, float y, float reach, float halfWidth) {
    return Box(x, y, reach, halfWidth, halfWidth * 0.35f) | Box(x, y, halfWidth, reach, halfWidth * 0.35f);
}

Figure Heart(float size) {
    return (Disc(0.44f, 0.34f, 0.52f) | Polygon({{0, -0.88f}, {0.82f, -0.01f}, {0, 0.5f}, {-0.82f, -0.01f}}))
        .Mirrored()
        .Scaled(size);
}

Figure Drop(float size) {
    return (Disc(0, -0.34f, 0.62f) | Polygon({{0, 1}, {-0.55f, -0.05f}, {0.55f, -0.05f}})).Scaled(size);
}

Figure Bolt(float size) {
    return Polygon(
               {{0.38f, 1}, {-0.58f, -0.14f}, {-0.08f, -0.14f}, {-0.36f, -1}, {0.6f, 0.22f}, {0.08f, 0.22f}})
        .Grown(0.03f)
        .Scaled(size);
}

Figure Skull(float size) {
    const Figure holes = Oval(0.36f, 0.06f, 0.23f, 0.26f) | Box(0.16f, -0.8f, 0.035f, 0.2f) |
                         Polygon({{0, -0.16f}, {0.12f, -0.4f}, {-0.12f, -0.4f}});
    // The holes list one eye and one gap between teeth on the right, plus the nose on the axis.
    // They are mirrored before they are cut out, which supplies the left ones.
    return ((Oval(0, 0.2f, 0.85f, 0.74f) | Box(0, -0.5f, 0.48f, 0.36f, 0.14f)) - holes.Mirrored())
        .Scaled(size);
}

Figure Arrow(float length, float halfWidth) {
    // The shaft ends inside the head so that no gap shows. With length 1 and half width 0.1 it
    // stops at 0.7, while the head spans 0.58 to 1.1. The tip exceeds the length by the half
    // width, like the shaft's round lower end.
    const float head = halfWidth * 3;
    return Line({{0, -length}, {0, length - head}}, halfWidth) |
           Polygon({{0, length + halfWidth}, {-head, length - head * 1.4f}, {head, length - head * 1.4f}});
}

Figure Glyph(char character, float halfWidth) {
    // The coordinates describe the middle of the strokes, between -1 and 1 in height, so a thicker
    // stroke grows outwards and inwards alike.
    const auto line = [=](std::vector<vec2> points) { return Line(std::move(points), halfWidth); };
    const auto bow = [=](vec2 center, vec2 radii, float from, float to) {
        return Bow(center, radii, from, to, halfWidth);
    };
    switch (character) {
    case '0':
        return Box(0, 0, 0.58f, 1, 0.57f).Border(halfWidth);
    case '1':
        return line({{-0.4f, 0.62f}, {0.14f, 1}, {0.14f, -1}});
    case '2':
        // The parts of a glyph have to meet: the bow ends at -38 degrees, near (0.43, 0.13), just
        // where the line begins. Change both together.
        return bow({0, 0.46f}, {0.55f, 0.54f}, 165, -38) | line({{0.43f, 0.13f}, {-0.56f, -1}, {0.58f, -1}});
    case '3':
        return bow({-0.03f, 0.53f}, {0.52f, 0.47f}, 150, -90) |
               bow({-0.03f, -0.47f}, {0.6f, 0.53f}, 90, -155);
    case '4':
        return line({{0.3f, -1}, {0.3f, 1}, {-0.64f, -0.42f}, {0.64f, -0.42f}});
    case '5':
        return line({{0.48f, 1}, {-0.42f, 1}, {-0.5f, 0.08f}, {-0.38f, 0.13f}}) |
               bow({-0.04f, -0.38f}, {0.61f, 0.62f}, 124, -145);
    case '6':
        return Ring(0, -0.42f, 0.58f, halfWidth) | bow({0.3f, -0.3f}, {0.88f, 1.3f}, 88, 180);
    case '7':
        return line({{-0.56f, 1}, {0.58f, 1}, {-0.18f, -1}});
    case '8':
        return Oval(0, 0.54f, 0.49f, 0.46f).Border(halfWidth) |
               Oval(0, -0.46f, 0.58f, 0.54f).Border(halfWidth);
    case '9':
        // Reuses the six, which works because glyphs are centred on the origin.
        return Glyph('6', halfWidth).Turned(180);
    case ':':
        return Disc(0, 0.48f, halfWidth * 1.25f) | Disc(0, -0.56f, halfWidth * 1.25f);
    case '?':
        return bow({0, 0.5f}, {0.54f, 0.5f}, 170, -65) | line({{0.23f, 0.05f}, {0, -0.14f}, {0, -0.32f}}) |
               Disc(0, -0.98f, halfWidth * 1.15f);
    case 'E':
        return line({{0.55f, 1}, {-0.5f, 1}, {-0.5f, -1}, {0.55f, -1}}) | line({{-0.5f, 0}, {0.4f, 0}});
    case 'I':
        return line({{0, -1}, {0, 1}});
    case 'L':
        return line({{-0.45f, 1}, {-0.45f, -1}, {0.55f, -1}});
    case 'U':
        return line({{0.56f, 1}, {0.56f, -0.4f}}).Mirrored() | bow({0, -0.4f}, {0.56f, 0.6f}, 180, 360);
    case '+':
        return line({{-0.5f, 0}, {0.5f, 0}}) | line({{0, -0.5f}, {0, 0.5f}});
    case 'M':
        return line({{-0.7f, -1}, {-0.7f, 1}, {0, -0.2f}, {0.7f, 1}, {0.7f, -1}});
    case 'P':
        return line({{-0.5f, -1}, {-0.5f, 1}, {0, 1}}) | bow({0, 0.42f}, {0.58f, 0.58f}, 90, -90) |
               line({{0, -0.16f}, {-0.5f, -0.16f}});
    case 'V':
        return line({{-0.6f, 1}, {0, -1}, {0.6f, 1}});
    case 'X':
        return line({{-0.7f, 0.7f}, {0.7f, -0.7f}}) | line({{-0.7f, -0.7f}, {0.7f, 0.7f}});
    default:
        // Lettering doesn't catch this, so one unsupported character, a space included, fails the
        // whole text.
        throw std::invalid_argument("no glyph for this character");
    }
}

Figure Lettering(std::string_view text, float halfWidth) {
    // The advance includes the stroke, so thicker letters keep their gaps. At a half width of 0.2
    // it is 1.82, and three glyphs stand at -1.82, 0 and 1.82. All glyphs advance equally, even a
    // narrow one.
    const float step = 1.42f + 2 * halfWidth;
    float x = -step * static_cast<float>(text.size() - 1) / 2;
    // A figure that is far from everywhere is the neutral start for a union; for an empty text it
    // is also the result, and nothing is painted.
    Figure all([](vec2) { return kFar; });
    for (const char character : text) {
        all = all | Glyph(character, halfWidth).Moved(x, 0);
        x += step;
    }
    return all;
}

} // namespace sample::figure
