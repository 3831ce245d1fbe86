/*
 * Builds a signed distance field out of simple shapes and prepares meshes of it for texturing by
 * part. Each shape function wraps its formula in a lambda and hands it to `Field`, which stores it
 * with the current blend radius, part and subtract flag. `Distance` folds the shapes in the order
 * of their adding, so a subtraction carves what came before it and later shapes can fill the gap
 * again. `CutAlong` and `Mapped` then work on finished meshes, splitting triangles and duplicating
 * vertices.
 */
#include "tools/sample_content/shapes/sdf_model.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <tuple>

namespace sample {

namespace {

/// A smooth minimum of two distances.
float SoftMin(float a, float b, float k) {
    // A radius of zero would divide by zero below. Distances at least k apart give h = 0 and the
    // plain minimum. With a = 0.1, b = 0.12 and k = 0.04, h is 0.5 and the result 0.0975.
    if (k <= 0) return std::min(a, b);
    const float h = std::max(k - std::fabs(a - b), 0.0f) / k;
    return std::min(a, b) - h * h * k * 0.25f;
}

} // namespace

SdfModel& SdfModel::Blend(float metres) {
    _blendRadius = metres;
    return *this;
}
SdfModel& SdfModel::Part(int part) {
    _part = part;
    return *this;
}
SdfModel& SdfModel::Subtract(bool subtract) {
    _subtract = subtract;
    return *this;
}

// The settings are copied into the shape, so changing them later leaves it alone. The bounding
// sphere passes through the corners of the box: one of 2 by 2 by 2 has a reach of about 1.73.
SdfModel& SdfModel::Field(std::function<float(const glm::vec3&)> distance, const glm::vec3& low,
                          const glm::vec3& high) {
    // Subtracted shapes may be unbounded.
    const float reach = _subtract ? 1e6f : glm::length(high - low) * 0.5f;
    _primitives.push_back({std::move(distance), _blendRadius, _part, _subtract, (low + high) * 0.5f, reach});
    // A cut adds no volume, so it doesn't widen the bounds of the grid.
    if (!_subtract) {
        _low = glm::min(_low, low);
        _high = glm::max(_high, high);
    }
    return *this;
}

SdfModel& SdfModel::Ball(const glm::vec3& center, const glm::vec3& radii, const glm::vec3& turn) {
    const glm::quat back = glm::inverse(eng::euler(turn));
    const float reach = std::max({radii.x, radii.y, radii.z});
    return Field(
        [=](const glm::vec3& p) {
            const glm::vec3 q = back * (p - center);
            // `scaled` is 1 on the surface, and the slope converts the excess to an approximate
            // length. A ball of radius 2, seen from 3 away, gives 1.5 * 0.5 / 0.75 = 1. At the
            // centre the slope vanishes, so the smallest radius stands in.
            const float scaled = glm::length(q / radii), slope = glm::length(q / (radii * radii));
            return slope > 1e-5f ? scaled * (scaled - 1) / slope : -std::min({radii.x, radii.y, radii.z});
        },
        center - reach, center + reach);
}

SdfModel& SdfModel::Limb(const glm::vec3& a, float radiusA, const glm::vec3& b, float radiusB) {
    const glm::vec3 delta = b - a;
    // If both ends coincide, the lower limit avoids 0 / 0; t is then 0 and the shape a ball of
    // `radiusA`.
    const float length2 = std::max(glm::dot(delta, delta), 1e-9f);
    return Field(
        [=](const glm::vec3& p) {
            // Clamping t rounds off the ends. With radii of 0.1 and 0.06, t = 0.25 gives a radius
            // of 0.09.
            const float t = eng::clamp01(glm::dot(p - a, delta) / length2);
            return glm::length(p - a - delta * t) - (radiusA + (radiusB - radiusA) * t);
        },
        glm::min(a - radiusA, b - radiusB), glm::max(a + radiusA, b + radiusB));
}

SdfModel& SdfModel::Strand(const std::vector<glm::vec3>& points, const std::vector<float>& radii) {
    // A single shape, so that the strand doesn't swell where its pieces meet.
    glm::vec3 low(1e9f), high(-1e9f);
    // `radii` needs an entry for each point.
    for (std::size_t i = 0; i < points.size(); ++i) {
        low = glm::min(low, points[i] - radii[i]);
        high = glm::max(high, points[i] + radii[i]);
    }
    struct Link {
        glm::vec3 from, delta;
        float perLength2, radius, growth;
    };
    std::vector<Link> links;
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const glm::vec3 delta = points[i + 1] - points[i];
        links.push_back({points[i], delta, 1 / std::max(glm::dot(delta, delta), 1e-9f), radii[i],
                         radii[i + 1] - radii[i]});
    }
    return Field(
        [links = std::move(links)](const glm::vec3& p) {
            // A hard minimum is enough, as neighbouring links share the centre and radius of their
            // joint. With fewer than two points there are no links and the distance stays 1e9.
            float nearest = 1e9f;
            for (const Link& link : links) {
                const glm::vec3 away = p - link.from;
                const float t = eng::clamp01(glm::dot(away, link.delta) * link.perLength2);
                nearest =
                    std::min(nearest, glm::length(away - link.delta * t) - (link.radius + link.growth * t));
            }
            return nearest;
        },
        low, high);
}

SdfModel& SdfModel::Block(const glm::vec3& center, const glm::vec3& half, float round,
                          const glm::vec3& turn) {
    const glm::quat back = glm::inverse(eng::euler(turn));
    const float reach = glm::length(half);
    return Field(
        [=](const glm::vec3& p) {
            // The box shrinks by `round` and the distance is reduced by it afterwards, so the
            // outer size stays `half`. With half = 1 and round = 0.1, a point 1.5 along x has
            // out.x = 0.6 and a distance of 0.5. Inside, the largest negative component counts.
            const glm::vec3 out = glm::abs(back * (p - center)) - (half - round);
            return glm::length(glm::max(out, glm::vec3(0))) +
                   std::min(std::max({out.x, out.y, out.z}), 0.0f) - round;
        },
        center - reach, center + reach);
}

SdfModel& SdfModel::Ring(const glm::vec3& center, float radius, float thickness, const glm::vec3& turn) {
    const glm::quat back = glm::inverse(eng::euler(turn));
    const float reach = radius + thickness;
    return Field(
        [=](const glm::vec3& p) {
            // The ring lies in its local xz plane. The offset from its centre line combines the
            // distance within that plane and the height; `thickness` is the radius of the tube.
            const glm::vec3 q = back * (p - center);
            return glm::length(glm::vec2(glm::length(glm::vec2(q.x, q.z)) - radius, q.y)) - thickness;
        },
        center - reach, center + reach);
}

float SdfModel::Primitive::LowerBound(const glm::vec3& p) const { return glm::distance(p, middle) - reach; }

float SdfModel::Primitive::Combine(float distance, const glm::vec3& p) const {
    // Beyond the blend radius the soft minimum would return `distance` unchanged, so the call to
    // the shape's function is saved. The reach of 1e6 keeps subtracted shapes from being skipped
    // in models of ordinary size.
    if (LowerBound(p) > distance + blendRadius) return distance;
    const float here = this->distance(p);
    // Negating both ways gives a smooth maximum of `distance` and `-here`. Without blending, a
    // point 0.05 deep in the body and 0.02 deep in the cut ends up 0.02 outside.
    return subtract ? -SoftMin(-distance, here, blendRadius) : SoftMin(distance, here, blendRadius);
}

float SdfModel::Distance(const glm::vec3& p) const {
    float distance = kFar;
    for (const Primitive& primitive : _primitives) distance = primitive.Combine(distance, p);
    return distance;
}

glm::vec3 SdfModel::Normal(const glm::vec3& p) const {
    return Gradient(p, [this](const glm::vec3& q) { return Distance(q); });
}

int SdfModel::PartAt(const glm::vec3& p) const {
    int part = 0;
    float deepest = 1e9f;
    for (const Primitive& primitive : _primitives) {
        if (primitive.subtract || primitive.LowerBound(p) > deepest) continue;
        const float here = primitive.distance(p);
        // The strict comparison gives ties to the shape added first. Without any shape the part is
        // 0.
        if (here < deepest) {
            deepest = here;
            part = primitive.part;
        }
    }
    return part;
}

float SdfModel::PartDistance(int part, const glm::vec3& p) const {
    float own = 1e3f, others = 1e3f;
    for (const Primitive& primitive : _primitives) {
        // Each shape competes with the nearest one on its own side. The difference is zero where
        // both sides are equally near, which is where `TriangulateParts` cuts; own = 0.02 and
        // others = 0.05 give -0.03.
        float& nearest = primitive.part == part ? own : others;
        if (primitive.subtract || primitive.LowerBound(p) > nearest) continue;
        nearest = std::min(nearest, primitive.distance(p));
    }
    return own - others;
}

Shape PaintedSurface(const SdfModel& sdf, float cell) {
    const SegmentedShape surface = sdf.TriangulateParts(cell);
    std::map<int, glm::vec2> heights;
    for (std::size_t i = 0; i < surface.shape.triangles.size(); ++i) {
        const float y = surface.shape.positions[surface.shape.triangles[i]].y;
        glm::vec2& range = heights.try_emplace(surface.parts[i / 3], y, y).first->second;
        range = {std::min(range.x, y), std::max(range.y, y)};
    }
    // A part has a single u, so `Mapped` finds no seam inside a triangle. Part 3 gets 3.5 / 16 =
    // 0.21875, and v runs from 0.97 at the part's bottom to 0.03 at its top. The 0.01 keeps flat
    // parts from dividing by zero.
    return Mapped(surface, [&](int part, const glm::vec3& p) {
        const glm::vec2 range = heights[part];
        const float height = eng::clamp01((p.y - range.x) / std::max(range.y - range.x, 0.01f));
        return glm::vec2((static_cast<float>(part) + 0.5f) / 16, 0.97f - 0.94f * height);
    });
}

void CutAlong(Shape& shape, const std::function<float(const glm::vec3&)>& side) {
    std::vector<float> sides;
    for (const glm::vec3& p : shape.positions) sides.push_back(side(p));
    // Vertices close to the line snap to it: cutting beside them would leave slivers.
    const auto forEdges = [&](const auto& visit) {
        for (std::size_t i = 0; i < shape.triangles.size(); ++i)
            visit(shape.triangles[i], shape.triangles[i % 3 == 2 ? i - 2 : i + 1]);
    };
    // Holds each vertex's nearest crossing as a fraction of the edge, starting at the limit. Sides
    // of -0.01 and 0.09 give t = 0.1, so the first vertex moves. Moves are applied after the
    // search, so that crossings come from unmoved positions.
    std::vector<std::pair<float, glm::vec3>> moves(shape.positions.size(), {0.2f, {}});
    forEdges([&](std::uint32_t a, std::uint32_t b) {
        if (sides[a] * sides[b] >= 0) return;
        const float t = sides[a] / (sides[a] - sides[b]);
        const glm::vec3 cut = glm::mix(shape.positions[a], shape.positions[b], t);
        if (t < moves[a].first) moves[a] = {t, cut};
        if (1 - t < moves[b].first) moves[b] = {1 - t, cut};
    });
    for (std::size_t i = 0; i < moves.size(); ++i) {
        if (moves[i].first >= 0.2f) continue;
        shape.positions[i] = moves[i].second;
        // Zero belongs to both sides, so edges at this vertex need no further cut.
        sides[i] = 0;
    }

    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> cuts;
    // The ordered key gives two triangles the same vertex on their shared edge, so that no crack
    // opens. `sides` doesn't grow, because just the original corners are tested.
    const auto cutOf = [&](std::uint32_t a, std::uint32_t b) {
        const auto [at, added] = cuts.try_emplace({std::min(a, b), std::max(a, b)},
                                                  static_cast<std::uint32_t>(shape.positions.size()));
        if (added) {
            const float t = sides[a] / (sides[a] - sides[b]);
            shape.positions.push_back(glm::mix(shape.positions[a], shape.positions[b], t));
            shape.normals.push_back(eng::normalizeSafe(glm::mix(shape.normals[a], shape.normals[b], t)));
            shape.uv.push_back(glm::mix(shape.uv[a], shape.uv[b], t));
        }
        return at->second;
    };
    std::vector<std::uint32_t> triangles;
    for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
        const std::uint32_t* t = &shape.triangles[i];
        const auto [low, high] = std::minmax({sides[t[0]], sides[t[1]], sides[t[2]]});
        if (low >= 0 || high <= 0) {
            triangles.insert(triangles.end(), t, t + 3);
            continue;
        }
        // The corners on one side and the cuts next to them form a polygon that keeps the
        // triangle's winding. Sides of -1, 1 and 1 give a triangle and a quad, three triangles in
        // all. A corner at zero joins both polygons.
        for (const float sign : {-1.0f, 1.0f}) {
            std::vector<std::uint32_t> primitive;
            for (std::size_t k = 0; k < 3; ++k) {
                const std::uint32_t here = t[k], next = t[(k + 1) % 3];
                if (sides[here] * sign >= 0) primitive.push_back(here);
                if (sides[here] * sides[next] < 0) primitive.push_back(cutOf(here, next));
            }
            for (std::size_t k = 1; k + 1 < primitive.size(); ++k)
                triangles.insert(triangles.end(), {primitive[0], primitive[k], primitive[k + 1]});
        }
    }
    shape.triangles = std::move(triangles);
}

Shape Mapped(const SegmentedShape& surface, const std::function<glm::vec2(int, const glm::vec3&)>& positionOf,
             const std::function<glm::vec2(int, const glm::vec2&)>& areaOf) {
    const Shape& shape = surface.shape;
    Shape mapped;
    // A vertex gets one copy per part and half of the u range; the first triangle that needs a
    // copy sets its UV.
    std::map<std::tuple<std::uint32_t, int, bool>, std::uint32_t> made;
    for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
        const std::uint32_t* corner = &shape.triangles[i];
        const glm::vec3 middle =
            (shape.positions[corner[0]] + shape.positions[corner[1]] + shape.positions[corner[2]]) / 3.0f;
        const int part = surface.parts[i / 3];
        std::array<glm::vec2, 3> uvs;
        float low = 1, high = 0;
        for (std::size_t k = 0; k < 3; ++k) {
            uvs[k] = positionOf(part, shape.positions[corner[k]]);
            low = std::min(low, uvs[k].x);
            high = std::max(high, uvs[k].x);
        }
        // Corners more than half the range apart are taken to wrap around. With u = 0.95, 0.98 and
        // 0.03 and the centre at 0.97, the 0.03 becomes 1; with the centre on the left, the other
        // two become 0.
        const bool acrossTheSeam = high - low > 0.5f;
        // The triangle belongs to the side on which its centre lies.
        const bool toTheRight = acrossTheSeam && positionOf(part, middle).x > 0.5f;
        for (std::size_t k = 0; k < 3; ++k) {
            if (acrossTheSeam && (uvs[k].x > 0.5f) != toTheRight) uvs[k].x = toTheRight ? 1.0f : 0.0f;
            const auto [at, added] = made.try_emplace({corner[k], part, uvs[k].x > 0.5f},
                                                      static_cast<std::uint32_t>(mapped.positions.size()));
            if (added) {
                mapped.positions.push_back(shape.positions[corner[k]]);
                mapped.normals.push_back(shape.normals[corner[k]]);
                // The atlas region is applied last, since the seam test needs u in its full range.
                mapped.uv.push_back(areaOf ? areaOf(part, uvs[k]) : uvs[k]);
                if (!shape.weights.empty()) mapped.weights.push_back(shape.weights[corner[k]]);
            }
            mapped.triangles.push_back(at->second);
        }
    }
    return mapped;
}

} // namespace sample
