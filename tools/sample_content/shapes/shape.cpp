/*
 * Builds simple solids and moves, textures and merges them. Positions, normals, UVs and optional
 * weights share one index, so whatever adds or copies vertices has to keep the arrays in step. The
 * builders add points and triangles without normals and pass through `SmoothNormals`, which
 * derives them from the winding and splits vertices at creases; triangles therefore have to face
 * outward by then. The transforms return the shape for chaining and work around the origin, so
 * turning after moving swings a shape along an arc.
 */
#include "tools/sample_content/shapes/shape.h"

#include "engine/space.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <tuple>
#include <unordered_map>

namespace sample {

namespace {

/// A key that is equal for coincident points.
std::uint64_t PositionKey(const glm::vec3& p) {
    // Rounds to 1/8192 and keeps 21 bits per axis, 63 in all; 0.5 becomes 4096. The mask also
    // wraps, so coordinates 256 apart on an axis get the same key.
    const auto part = [](float x) { return static_cast<std::uint64_t>(std::lround(x * 8192)) & 0x1FFFFF; };
    return part(p.x) << 42 | part(p.y) << 21 | part(p.z);
}

// Adds no normal, so `normals` lags behind `positions` until `SmoothNormals` has run.
std::uint32_t AddPoint(Shape& shape, const glm::vec3& position, const glm::vec2& uv = {0, 0}) {
    shape.positions.push_back(position);
    shape.uv.push_back(uv);
    return static_cast<std::uint32_t>(shape.positions.size() - 1);
}

void AddTriangle(Shape& shape, std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    const glm::vec3 &p = shape.positions[a], &q = shape.positions[b], &r = shape.positions[c];
    const glm::vec3 across = glm::cross(q - p, r - p);
    // The cross product is as long as twice the area, so triangles below about 1e-7 in that
    // measure are dropped. Callers can thus emit quads that collapse, as for a box without a bevel
    // or at the pole of a lathed shape.
    if (glm::dot(across, across) < 1e-14f) return;
    shape.triangles.insert(shape.triangles.end(), {a, b, c});
}

void AddQuad(Shape& shape, std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
    AddTriangle(shape, a, b, c);
    AddTriangle(shape, a, c, d);
}

/// Orients every triangle of a convex shape around the origin to face outward.
void FaceOutward(Shape& shape) {
    for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
        const glm::vec3& a = shape.positions[shape.triangles[i]];
        const glm::vec3& b = shape.positions[shape.triangles[i + 1]];
        const glm::vec3& c = shape.positions[shape.triangles[i + 2]];
        // The sum of the corners points from the origin to the triangle's centre, at three times
        // the length, which doesn't affect the sign.
        if (glm::dot(glm::cross(b - a, c - a), a + b + c) < 0)
            std::swap(shape.triangles[i + 1], shape.triangles[i + 2]);
    }
}

float Cross(const glm::vec2& a, const glm::vec2& b) { return a.x * b.y - a.y * b.x; }

/// Triangulates a counter-clockwise outline by ear clipping.
std::vector<std::array<std::uint32_t, 3>> Triangulate(std::span<const glm::vec2> outline) {
    std::vector<std::uint32_t> left(outline.size());
    for (std::uint32_t i = 0; i < left.size(); ++i) left[i] = i;
    std::vector<std::array<std::uint32_t, 3>> triangles;
    const auto isEar = [&](std::size_t i) {
        const std::size_t n = left.size();
        const std::uint32_t ia = left[(i + n - 1) % n], ib = left[i], ic = left[(i + 1) % n];
        const glm::vec2 a = outline[ia], b = outline[ib], c = outline[ic];
        // An ear has to turn left, so straight and inward corners don't qualify. Another corner on
        // the border of the triangle rules it out as well.
        if (Cross(b - a, c - a) <= 0) return false;
        return std::none_of(left.begin(), left.end(), [&](std::uint32_t other) {
            const glm::vec2 p = outline[other];
            return other != ia && other != ib && other != ic && Cross(b - a, p - a) >= 0 &&
                   Cross(c - b, p - b) >= 0 && Cross(a - c, p - c) >= 0;
        });
    };
    // Each round clips one corner, so n corners give n - 2 triangles. If no ear is found, the
    // triangles so far are returned.
    while (left.size() >= 3) {
        std::size_t ear = 0;
        while (ear < left.size() && !isEar(ear)) ++ear;
        if (ear == left.size()) break;
        const std::size_t n = left.size();
        triangles.push_back({left[(ear + n - 1) % n], left[ear], left[(ear + 1) % n]});
        left.erase(left.begin() + static_cast<std::ptrdiff_t>(ear));
    }
    return triangles;
}

/// The outline inset.
std::vector<glm::vec2> Inset(std::span<const glm::vec2> outline, float by) {
    std::vector<glm::vec2> inner;
    const std::size_t n = outline.size();
    for (std::size_t i = 0; i < n; ++i) {
        const glm::vec2 in = eng::normalizeSafe(outline[i] - outline[(i + n - 1) % n]);
        const glm::vec2 out = eng::normalizeSafe(outline[(i + 1) % n] - outline[i]);
        // Both normals point inward for a counter-clockwise outline. Dividing their sum by 1 +
        // dot(a, b) shifts both edges by `by`: at a right angle the dot product is 0 and the point
        // moves by that much along each normal; on a straight run it is 1 and halves the doubled
        // normal.
        const glm::vec2 a(-in.y, in.x), b(-out.y, out.x);
        // A sharp corner would move far away.
        const float reach = std::max(0.3f, 1 + glm::dot(a, b));
        inner.push_back(outline[i] + (a + b) * (by / reach));
    }
    return inner;
}

} // namespace

Shape& Shape::Add(const Shape& other) {
    const auto offset = static_cast<std::uint32_t>(positions.size());
    // Runs before the positions are appended, because the padding relies on the old count. If
    // either shape has weights, the vertices of the other get the filler, which keeps one entry
    // per vertex.
    if (!other.weights.empty() || !weights.empty()) {
        weights.resize(positions.size(), {{0, 0, 0, 0}, {1, 0, 0, 0}});
        weights.insert(weights.end(), other.weights.begin(), other.weights.end());
        weights.resize(positions.size() + other.positions.size(), {{0, 0, 0, 0}, {1, 0, 0, 0}});
    }
    positions.insert(positions.end(), other.positions.begin(), other.positions.end());
    normals.insert(normals.end(), other.normals.begin(), other.normals.end());
    uv.insert(uv.end(), other.uv.begin(), other.uv.end());
    for (const std::uint32_t corner : other.triangles) triangles.push_back(corner + offset);
    return *this;
}

Shape& Shape::Move(const glm::vec3& by) {
    for (glm::vec3& p : positions) p += by;
    return *this;
}

Shape& Shape::Turn(const glm::vec3& degrees) {
    const glm::quat rotation = eng::euler(degrees);
    for (glm::vec3& p : positions) p = rotation * p;
    for (glm::vec3& n : normals) n = rotation * n;
    return *this;
}

Shape& Shape::Scale(const glm::vec3& by) {
    for (glm::vec3& p : positions) p *= by;
    // Dividing keeps normals perpendicular to a stretched surface: a scale of (2, 1, 1) turns (1,
    // 1, 0) into (0.5, 1, 0) before normalising. No factor may be zero.
    for (glm::vec3& n : normals) n = eng::normalizeSafe(n / by);
    // Mirroring an odd number of axes reverses the winding, so it is swapped back.
    if (by.x * by.y * by.z < 0) {
        for (std::size_t i = 0; i < triangles.size(); i += 3) std::swap(triangles[i + 1], triangles[i + 2]);
    }
    return *this;
}

Shape& Shape::Paint(Tone tone) {
    float low = positions.empty() ? 0 : positions[0].y, high = low;
    for (const glm::vec3& p : positions) {
        low = std::min(low, p.y);
        high = std::max(high, p.y);
    }
    // The half aims at the middle of one of 16 columns. Below, v falls from 0.97 at the lowest
    // point to 0.03 at the highest; a flat shape takes height 0.6, which gives 0.406.
    const float column = (static_cast<float>(tone) + 0.5f) / 16;
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const float height = high > low ? (positions[i].y - low) / (high - low) : 0.6f;
        uv[i] = {column, 0.97f - 0.94f * height};
    }
    return *this;
}

Shape& Shape::Tile(float metres) {
    Shape tiled;
    // Triangles projected along different axes need different UVs at a shared vertex, so it gets a
    // copy per axis.
    std::map<std::pair<std::uint32_t, int>, std::uint32_t> made;
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        const glm::vec3& a = positions[triangles[i]];
        const glm::vec3 side =
            glm::abs(glm::cross(positions[triangles[i + 1]] - a, positions[triangles[i + 2]] - a));
        // The largest component of the face normal picks the projection. Ties go to y, then x, so
        // a slope of exactly 45 degrees is mapped like a floor.
        const int axis = side.y >= side.x && side.y >= side.z ? 1 : (side.x >= side.z ? 0 : 2);
        for (std::size_t corner = i; corner < i + 3; ++corner) {
            const std::uint32_t old = triangles[corner];
            const auto [at, added] =
                made.try_emplace({old, axis}, static_cast<std::uint32_t>(tiled.positions.size()));
            if (added) {
                const glm::vec3& p = positions[old];
                tiled.positions.push_back(p);
                tiled.normals.push_back(normals[old]);
                if (!weights.empty()) tiled.weights.push_back(weights[old]);
                const glm::vec2 position = axis == 1   ? glm::vec2(p.x, -p.z)
                                           : axis == 0 ? glm::vec2(p.z, -p.y)
                                                       : glm::vec2(p.x, -p.y);
                tiled.uv.push_back(position / metres);
            }
            tiled.triangles.push_back(at->second);
        }
    }
    return *this = std::move(tiled);
}

Shape Box(const glm::vec3& size, float bevel) {
    const glm::vec3 half = size * 0.5f;
    // The limit lets opposite bevels meet but not cross.
    const float cut = std::min({bevel, half.x, half.y, half.z});
    Shape box;
    // Each corner has one point for each of its three faces; `at(corner, axis)` finds it.
    for (int corner = 0; corner < 8; ++corner) {
        // Bits 0, 1 and 2 of `corner` choose the signs of x, y and z. With size 2 and bevel 0.1,
        // corner 7 has the point (1, 0.9, 0.9) for axis 0. `at` relies on the order in which these
        // points are added.
        const glm::vec3 sign(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
        for (int axis = 0; axis < 3; ++axis) {
            glm::vec3 inset(cut);
            inset[axis] = 0;
            AddPoint(box, sign * (half - inset));
        }
    }
    const auto at = [](int corner, int axis) { return static_cast<std::uint32_t>(corner * 3 + axis); };
    for (int axis = 0; axis < 3; ++axis) {
        const int u = 1 << (axis + 1) % 3, v = 1 << (axis + 2) % 3, w = 1 << axis;
        for (const int side : {0, w})
            AddQuad(box, at(side, axis), at(side | u, axis), at(side | u | v, axis), at(side | v, axis));
        // The four edges along this axis, between the other two faces.
        const int first = (axis + 1) % 3, second = (axis + 2) % 3;
        for (const int edge : {0, u, v, u | v}) {
            AddQuad(box, at(edge, first), at(edge | w, first), at(edge | w, second), at(edge, second));
        }
    }
    for (int corner = 0; corner < 8; ++corner) AddTriangle(box, at(corner, 0), at(corner, 1), at(corner, 2));
    // The faces above are wound without regard to direction, and `SmoothNormals` trusts the
    // winding, so this has to come first.
    FaceOutward(box);
    SmoothNormals(box);
    return box;
}

// The profile holds radius and height and needs at least one point. It has to run from bottom to
// top for the sides to face outward.
Shape Lathe(std::span<const glm::vec2> profile, int sides) {
    Shape shape;
    const auto rows = static_cast<std::uint32_t>(profile.size());
    const float low = profile.front().y, high = profile.back().y;
    // There is one column more than there are sides: the last lies on the first but has u = 1
    // instead of 0. `SmoothNormals` groups points by position, so the seam leaves no crease.
    for (int side = 0; side <= sides; ++side) {
        // The front, +z, maps to the centre of the texture.
        const float fraction = static_cast<float>(side) / static_cast<float>(sides);
        const float angle = (fraction - 0.5f) * 2 * eng::kPi;
        for (const glm::vec2& point : profile) {
            const float v = high > low ? (high - point.y) / (high - low) : 0.5f;
            AddPoint(shape, {std::sin(angle) * point.x, point.y, std::cos(angle) * point.x}, {fraction, v});
        }
    }
    for (std::uint32_t side = 0; side < static_cast<std::uint32_t>(sides); ++side) {
        for (std::uint32_t row = 0; row + 1 < rows; ++row) {
            const std::uint32_t here = side * rows + row, next = here + rows;
            AddQuad(shape, here, next, next + 1, here + 1);
        }
    }
    for (const bool top : {false, true}) {
        const std::uint32_t row = top ? rows - 1 : 0;
        // An end on the axis is closed already and needs no cap.
        if (profile[row].x <= 0) continue;
        const std::uint32_t middle = AddPoint(shape, {0, profile[row].y, 0}, {0.5f, top ? 0.0f : 1.0f});
        for (std::uint32_t side = 0; side < static_cast<std::uint32_t>(sides); ++side) {
            const std::uint32_t here = side * rows + row, next = here + rows;
            AddTriangle(shape, middle, top ? here : next, top ? next : here);
        }
    }
    SmoothNormals(shape);
    return shape;
}

Shape Cylinder(float radius, float height, int sides, float bevel) {
    const float cut = std::min({bevel, radius, height * 0.5f}), half = height * 0.5f;
    // Radius 1, height 2 and bevel 0.1 give (0.9, -1), (1, -0.9), (1, 0.9) and (0.9, 1).
    const std::array<glm::vec2, 4> profile{
        {{radius - cut, -half}, {radius, cut - half}, {radius, half - cut}, {radius - cut, half}}};
    return Lathe(profile, sides);
}

Shape Ellipsoid(const glm::vec3& radii, int sides) {
    std::vector<glm::vec2> profile;
    const int rows = std::max(4, sides / 2);
    for (int i = 0; i <= rows; ++i) {
        const float angle = (static_cast<float>(i) / static_cast<float>(rows) - 0.5f) * eng::kPi;
        // The cosine leaves a rounding residue at the poles; an exact 0 makes their points
        // coincide, and `Lathe` adds no caps.
        profile.emplace_back(i == 0 || i == rows ? 0 : std::cos(angle), std::sin(angle));
    }
    return Lathe(profile, sides).Scale(radii);
}

// The outline has to run counter-clockwise: `Inset`, `Triangulate` and the winding of the sides
// depend on it. Its coordinates serve as UVs for all four rings, also the inset ones.
Shape Plate(std::span<const glm::vec2> outline, float thickness, float bevel) {
    const float half = thickness * 0.5f, cut = std::min(bevel, half);
    const std::vector<glm::vec2> inner = Inset(outline, cut);
    const auto n = static_cast<std::uint32_t>(outline.size());
    Shape shape;
    // Four rings from back to front.
    for (const auto& [z, narrow] : {std::pair(-half, true), std::pair(cut - half, false),
                                    std::pair(half - cut, false), std::pair(half, true)}) {
        for (std::uint32_t i = 0; i < n; ++i)
            AddPoint(shape, {narrow ? inner[i] : outline[i], z}, outline[i]);
    }
    for (std::uint32_t ring = 0; ring < 3; ++ring) {
        for (std::uint32_t i = 0; i < n; ++i) {
            const std::uint32_t next = (i + 1) % n;
            AddQuad(shape, ring * n + i, ring * n + next, (ring + 1) * n + next, (ring + 1) * n + i);
        }
    }
    // The back is wound the other way to face -z; the front uses the fourth ring, which starts at
    // 3 * n.
    for (const auto& [a, b, c] : Triangulate(inner)) {
        AddTriangle(shape, a, c, b);
        AddTriangle(shape, 3 * n + a, 3 * n + b, 3 * n + c);
    }
    // Except near corners where `Inset` limits the shift, the bevel slopes at 45 degrees. That is
    // beyond the limit of 40, so face, bevel and side keep separate normals.
    SmoothNormals(shape, 40);
    return shape;
}

void SmoothNormals(Shape& shape, float creaseDegrees) {
    struct Corner {
        glm::vec3 normal; ///< length proportional to the triangle's area
        glm::vec3 direction;
    };
    // Grouping by position instead of index lets faces meet across UV seams.
    std::unordered_map<std::uint64_t, std::vector<Corner>> positions;
    const auto faceOf = [&](std::size_t triangle) {
        const glm::vec3& a = shape.positions[shape.triangles[triangle]];
        const glm::vec3 normal = glm::cross(shape.positions[shape.triangles[triangle + 1]] - a,
                                            shape.positions[shape.triangles[triangle + 2]] - a);
        return Corner{normal, eng::normalizeSafe(normal)};
    };
    for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
        const Corner face = faceOf(i);
        for (std::size_t k = i; k < i + 3; ++k)
            positions[PositionKey(shape.positions[shape.triangles[k]])].push_back(face);
    }

    Shape smooth;
    std::map<std::tuple<std::uint32_t, std::uint64_t>, std::uint32_t> made;
    const float minimum = std::cos(glm::radians(creaseDegrees));
    for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
        const Corner face = faceOf(i);
        for (std::size_t k = i; k < i + 3; ++k) {
            const std::uint32_t old = shape.triangles[k];
            glm::vec3 sum(0);
            // Faces are compared with this triangle's own direction, not from neighbour to
            // neighbour, and larger ones weigh more. A limit of 40 degrees means a dot product of
            // at least 0.766, so the sides of a right-angled edge, at 0, stay apart.
            for (const Corner& other : positions[PositionKey(shape.positions[old])]) {
                if (glm::dot(other.direction, face.direction) >= minimum) sum += other.normal;
            }
            const glm::vec3 normal = eng::normalizeSafe(sum);
            // A vertex is split once per distinct normal. The old index in the key also keeps
            // copies with different UVs apart.
            const auto [at, added] = made.try_emplace({old, PositionKey(normal)},
                                                      static_cast<std::uint32_t>(smooth.positions.size()));
            if (added) {
                smooth.positions.push_back(shape.positions[old]);
                smooth.normals.push_back(normal);
                smooth.uv.push_back(shape.uv[old]);
                if (!shape.weights.empty()) smooth.weights.push_back(shape.weights[old]);
            }
            smooth.triangles.push_back(at->second);
        }
    }
    // Replaces the whole shape, which discards the old normals and the vertices that no triangle
    // uses.
    shape = std::move(smooth);
}

} // namespace sample
