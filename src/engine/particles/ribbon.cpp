/*
 * Turns a list of points into a camera-facing strip of triangles. Each point becomes one or more
 * cross-sections with a direction, since sharp bends may turn into short arcs. Each section is
 * then widened to two vertices, at right angles to the view direction, and neighbouring sections
 * are joined by two triangles. The section buffer is shared by all calls, so calls must not
 * overlap. Fewer than two points draw nothing.
 */
#include "engine/particles/ribbon.h"

#include "engine/graphics/draw_list.h"

#include <algorithm>

namespace eng::detail {

namespace {

/// One cross-section of the ribbon.
struct Section {
    RibbonPoint point;
    glm::vec3 forward{0};
};

RibbonPoint between(const RibbonPoint& a, const RibbonPoint& b, float t) {
    return {lerp(a.position, b.position, t), lerp(a.width, b.width, t), lerp(a.along, b.along, t),
            lerp(a.color, b.color, t)};
}

/// The cosine of 10 degrees. An arc around a smaller bend looks the same as its mean direction.
constexpr float kVisibleBend = 0.985f;

// The constructor does all the work and replaces the contents of `out`; the object is not needed
// afterwards.
class Sections {
public:
    Sections(std::vector<Section>& out, const std::vector<RibbonPoint>& points, int corners, bool closed)
        : _out(out), _corners(std::clamp(corners, 0, 16)) {
        _out.clear();
        const std::size_t count = points.size();
        if (count < 2) return;
        for (std::size_t i = 0; i < count; ++i) {
            const bool first = i == 0, last = i + 1 == count;
            if ((first || last) && !closed) {
                const glm::vec3 direction = first ? points[1].position - points[0].position
                                                  : points[i].position - points[i - 1].position;
                _out.push_back({points[i], normalizeSafe(direction)});
            } else {
                // In a closed ribbon the neighbours wrap round: the first point bends between the
                // last and the second.
                bend(points[first ? count - 1 : i - 1], points[i], points[last ? 0 : i + 1]);
            }
        }
        if (closed) {
            // The repeated section joins the end to the start. It needs vertices of its own,
            // because `along` must be 1 here.
            _out.push_back(_out.front());
            _out.back().point.along = 1;
        }
    }

private:
    void bend(const RibbonPoint& before, const RibbonPoint& here, const RibbonPoint& after) {
        const glm::vec3 in = here.position - before.position, out = after.position - here.position;
        const float inLength = glm::length(in), outLength = glm::length(out);
        const glm::vec3 from = normalizeSafe(in), to = normalizeSafe(out);
        if (_corners == 0 || inLength <= 0 || outLength <= 0 || glm::dot(from, to) > kVisibleBend) {
            const glm::vec3 mean = normalizeSafe(from + to);
            // The mean is zero when the ribbon turns straight back; the incoming direction then
            // replaces it.
            _out.push_back({here, mean == glm::vec3(0) ? from : mean});
            return;
        }
        // An arc from the one side of the point to the other; its control point is the point itself.
        const float reach = std::min({inLength * 0.5f, outLength * 0.5f, std::max(here.width, 0.02f)});
        // `reach` is at most half of either segment, so arcs at neighbouring points cannot
        // overlap. With segments of 4 and 1 and a width of 0.8 it is 0.5, and the arc begins 0.125
        // of the way back to `before`.
        const RibbonPoint a = between(here, before, reach / inLength),
                          b = between(here, after, reach / outLength);
        const int steps = _corners + 1;
        for (int i = 0; i <= steps; ++i) {
            const float t = static_cast<float>(i) / static_cast<float>(steps);
            // Interpolating twice gives a quadratic curve from `a` to `b`, for width, texture
            // position and colour too. With 3 corners, `t` is 0, 0.25, 0.5, 0.75 and 1: five
            // sections.
            const RibbonPoint p = between(between(a, here, t), between(here, b, t), t);
            const glm::vec3 mean = normalizeSafe(from * (1 - t) + to * t);
            _out.push_back({p, mean == glm::vec3(0) ? from : mean});
        }
    }

    std::vector<Section>& _out;
    int _corners;
};

} // namespace

void drawRibbon(gfx::DrawList& list, const Renderer& renderer, const Bounds& bounds,
                const std::vector<RibbonPoint>& points, int cornerVertices, bool closed) {
    static std::vector<Section>& sections = *new std::vector<Section>;
    Sections(sections, points, cornerVertices, closed);
    if (sections.size() < 2) return;

    const gfx::View& view = list.view();
    const auto count = static_cast<int>(sections.size());
    const gfx::Patch patch = list.patch(count * 2, (count - 1) * 6);
    const std::uint32_t normal = gfx::Vertex::packNormal(-view.forward);
    gfx::Vertex* to = patch.vertices.data();
    glm::vec3 side = view.right;
    for (const Section& section : sections) {
        const RibbonPoint& p = section.point;
        const glm::vec3 viewDirection =
            view.orthographic ? view.forward : normalizeSafe(p.position - view.position);
        // For unit vectors its squared length is the squared sine of their angle, so the limit of
        // 1e-4 is about 0.6 degrees.
        const glm::vec3 across = glm::cross(section.forward, viewDirection);
        // When viewed along its length, it keeps its previous side vector.
        if (glm::dot(across, across) > 1e-4f) side = glm::normalize(across);
        const auto byte = [](float x) { return static_cast<std::uint8_t>(clamp01(x) * 255.0f + 0.5f); };
        const Pixel color{byte(p.color.r), byte(p.color.g), byte(p.color.b), byte(p.color.a)};
        for (int edge = 0; edge < 2; ++edge, ++to) {
            to->position = p.position + side * (p.width * (edge ? 0.5f : -0.5f));
            to->normal = normal;
            to->uv = to->uv2 = {p.along, static_cast<float>(edge)};
            to->color = color;
        }
    }
    std::uint32_t* index = patch.indices.data();
    for (std::uint32_t i = 0; i + 1 < static_cast<std::uint32_t>(count); ++i) {
        // Section i owns the vertices 2i and 2i + 1. For i = 1 the triangles are 2, 4, 5 and 2, 5,
        // 3.
        for (const std::uint32_t corner : {0u, 2u, 3u, 0u, 3u, 1u}) *index++ = i * 2 + corner;
    }
    list.add(renderer, bounds);
}

} // namespace eng::detail
