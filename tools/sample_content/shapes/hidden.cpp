/*
 * Drops triangles that can't be seen because they are buried in another piece of the same shape.
 * Triangles are first gathered into connected pieces, each with its bounding box and bone. Each
 * triangle is then tested against the other pieces on its bone whose boxes overlap its own
 * piece's, by casting rays from its centre and corners. Only the triangle list shrinks; the
 * vertices stay, so that indices remain valid.
 */
#include "tools/sample_content/shapes/decimation.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>

namespace sample {

namespace {

/// A closed piece that moves as a whole.
struct Solid {
    std::vector<std::uint32_t> triangles; ///< their first vertices
    glm::vec3 low{1e9f}, high{-1e9f};
    int bone = 0;

    bool Contains(const Shape& shape, const glm::vec3& p) const {
        if (glm::any(glm::lessThan(p, low)) || glm::any(glm::greaterThan(p, high))) return false;
        // A ray crosses a closed surface an odd number of times only if it starts inside.
        bool inside = false;
        for (const std::uint32_t first : triangles) {
            const glm::vec3& a = shape.positions[shape.triangles[first]];
            const glm::vec3& b = shape.positions[shape.triangles[first + 1]];
            const glm::vec3& c = shape.positions[shape.triangles[first + 2]];
            // Tells on which side of an edge the point lies, seen along the x axis, the direction
            // of the ray.
            const auto side = [&](const glm::vec3& from, const glm::vec3& to) {
                return (to.y - from.y) * (p.z - from.z) - (to.z - from.z) * (p.y - from.y);
            };
            const float ab = side(a, b), bc = side(b, c), ca = side(c, a);
            // The ray can only hit the triangle if the point is on the same side of all three
            // edges.
            if ((ab < 0) != (bc < 0) || (bc < 0) != (ca < 0)) continue;
            const float all = ab + bc + ca;
            // The three values weigh the opposite corners and give the x of the hit. With a, b, c
            // at (2,0,0), (2,1,0), (2,0,1) and p at (0, 0.25, 0.25) they are ab 0.25, bc 0.5 and
            // ca 0.25, so x is 2, ahead of p, and counts. A sum of 0 is a triangle seen edge-on.
            if (all != 0 && (bc * a.x + ca * b.x + ab * c.x) / all > p.x) inside = !inside;
        }
        return inside;
    }
};

std::vector<Solid> SolidsOf(const Shape& shape) {
    std::vector<std::uint32_t> group(shape.positions.size());
    std::iota(group.begin(), group.end(), 0u);
    // Finds the representative of a vertex's group and shortens the chain on the way.
    const auto rootOf = [&](std::uint32_t i) {
        while (group[i] != i) i = group[i] = group[group[i]];
        return i;
    };
    std::map<std::array<float, 3>, std::uint32_t> indices;
    for (std::uint32_t i = 0; i < group.size(); ++i) {
        const glm::vec3& p = shape.positions[i];
        // Vertices at exactly the same position join one group, or pieces would fall apart where
        // normals or texture coordinates differ.
        group[i] = rootOf(indices.try_emplace({p.x, p.y, p.z}, i).first->second);
    }
    for (std::size_t i = 0; i < shape.triangles.size(); ++i)
        group[rootOf(shape.triangles[i])] = rootOf(shape.triangles[i - i % 3]);

    std::map<std::uint32_t, Solid> solids;
    for (std::uint32_t i = 0; i < shape.triangles.size(); ++i) {
        Solid& solid = solids[rootOf(shape.triangles[i])];
        if (i % 3 == 0) solid.triangles.push_back(i);
        const glm::vec3& p = shape.positions[shape.triangles[i]];
        solid.low = glm::min(solid.low, p);
        solid.high = glm::max(solid.high, p);
        // The main bone of the last corner visited stands for the whole piece. Without weights all
        // pieces share bone 0.
        if (!shape.weights.empty()) solid.bone = shape.weights[shape.triangles[i]].bone[0];
    }
    std::vector<Solid> all;
    for (auto& [root, solid] : solids) all.push_back(std::move(solid));
    return all;
}

} // namespace

Shape WithoutHidden(const Shape& shape) {
    const std::vector<Solid> solids = SolidsOf(shape);
    Shape seen = shape;
    seen.triangles.clear();
    for (const Solid& solid : solids) {
        std::vector<const Solid*> others;
        for (const Solid& other : solids) {
            // Boxes that merely touch don't count as overlapping.
            if (&other != &solid && other.bone == solid.bone &&
                glm::all(glm::lessThan(solid.low, other.high)) &&
                glm::all(glm::lessThan(other.low, solid.high)))
                others.push_back(&other);
        }
        for (const std::uint32_t first : solid.triangles) {
            const std::uint32_t* t = &shape.triangles[first];
            const std::array<glm::vec3, 3> corners{shape.positions[t[0]], shape.positions[t[1]],
                                                   shape.positions[t[2]]};
            // One single piece must contain the centre and all three corners, so a triangle that
            // pokes out at a corner stays. The tests use the original shape, so the order of the
            // pieces doesn't matter.
            const bool hidden = std::any_of(others.begin(), others.end(), [&](const Solid* other) {
                return other->Contains(shape, (corners[0] + corners[1] + corners[2]) / 3.0f) &&
                       std::all_of(corners.begin(), corners.end(),
                                   [&](const glm::vec3& corner) { return other->Contains(shape, corner); });
            });
            if (!hidden) seen.triangles.insert(seen.triangles.end(), t, t + 3);
        }
    }
    return seen;
}

} // namespace sample
