/*
 * Builds the vertices and triangles of the basic shapes, each when it is first asked for. The
 * shape functions fill a Builder with flat faces, revolved profiles or a grid, and hand over its
 * data. shapeMesh picks the function by the enum's value and keeps the mesh, so that later calls
 * share it. Triangles run clockwise as seen from the side that their normals point to.
 */
#include "engine/mesh.h"
#include "engine/space.h"

#include <array>
#include <cmath>

namespace eng {
namespace {

struct Builder {
    Mesh::Data data;
    // Every triangle goes into submesh 0, so it must exist before the first one.
    Builder() { data.submeshes.emplace_back(); }

    std::uint32_t add(const glm::vec3& position, const glm::vec3& normal, const glm::vec2& uv) {
        data.positions.push_back(position);
        data.normals.push_back(normal);
        data.uv.push_back(uv);
        return static_cast<std::uint32_t>(data.positions.size() - 1);
    }
    void triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        data.submeshes[0].insert(data.submeshes[0].end(), {a, b, c});
    }
    /// `right` and `up` as seen from in front of the face, at full length.
    void face(const glm::vec3& center, const glm::vec3& right, const glm::vec3& up) {
        // The axes are left-handed: right x up points away from the viewer of a face.
        const glm::vec3 normal = -glm::normalize(glm::cross(right, up));
        const std::uint32_t a = add(center - (right + up) * 0.5f, normal, {0, 0});
        add(center + (right - up) * 0.5f, normal, {1, 0});
        add(center + (up - right) * 0.5f, normal, {0, 1});
        add(center + (right + up) * 0.5f, normal, {1, 1});
        triangle(a, a + 2, a + 3);
        triangle(a, a + 3, a + 1);
    }
    /// A profile of points (radius, height) with their normals, revolved about y; u goes around, v along.
    struct Ring {
        float radius, height;
        glm::vec2 normal;
        float v;
    };
    // Each ring gets sides + 1 vertices: the last lies on the first but has u = 0 instead of 1, so
    // that the texture doesn't run backwards across the last strip. The order of the rings decides
    // where the surface faces: outward if the profile climbs, down if it widens at one height, up
    // if it narrows.
    void lathe(std::span<const Ring> rings, int sides) {
        const auto first = static_cast<std::uint32_t>(data.positions.size());
        const auto across = static_cast<std::uint32_t>(sides + 1);
        for (const Ring& ring : rings) {
            for (int i = 0; i <= sides; ++i) {
                const float turn = static_cast<float>(i) / static_cast<float>(sides), angle = turn * 2 * kPi;
                const glm::vec3 out{std::sin(angle), 0, std::cos(angle)};
                add(out * ring.radius + kUp * ring.height, out * ring.normal.x + kUp * ring.normal.y,
                    {1 - turn, ring.v});
            }
        }
        for (std::uint32_t ring = 0; ring + 1 < rings.size(); ++ring) {
            for (std::uint32_t i = 0; i + 1 < across; ++i) {
                const std::uint32_t a = first + ring * across + i, above = a + across;
                // At a pole the ring's vertices coincide, and this triangle would have no area.
                // The test needs a radius of exactly 0 there.
                if (rings[ring].radius > 0) triangle(a, a + 1, above);
                if (rings[ring + 1].radius > 0) triangle(above, a + 1, above + 1);
            }
        }
    }
};

Mesh::Data quad() {
    Builder b;
    b.face({0, 0, 0}, kRight, kUp);
    // A plain return would copy, since a member of a local isn't moved implicitly.
    return std::move(b.data);
}

Mesh::Data cube() {
    Builder b;
    b.face({0, 0, -0.5f}, kRight, kUp);
    b.face({0.5f, 0, 0}, kForward, kUp);
    b.face({0, 0, 0.5f}, -kRight, kUp);
    b.face({-0.5f, 0, 0}, -kForward, kUp);
    b.face({0, 0.5f, 0}, kRight, kForward);
    b.face({0, -0.5f, 0}, kRight, -kForward);
    return std::move(b.data);
}

/// Hemispheres of radius 0.5 around (0, ±half, 0).
Mesh::Data capsule(float half) {
    constexpr int kRows = 12, kSides = 32;
    std::vector<Builder::Ring> rings;
    // Arc length from pole to pole, which spaces v evenly. With half = 0.5 it is 1.571 + 1 =
    // 2.571; the equators lie at 0.785 and 1.785, so v is 0.31 and 0.69.
    const float length = kPi * 0.5f + 2 * half;
    for (int side = -1; side <= 1; side += 2) {
        for (int row = 0; row <= kRows; ++row) {
            if (half == 0 && side == 1 && row == 0) continue; // the equator is there already
            const float fraction = static_cast<float>(row) / kRows;
            const float angle = (side < 0 ? fraction - 1 : fraction) * kPi * 0.5f;
            // The pole's normal is set outright: the cosine of a rounded quarter turn isn't
            // exactly 0, and lathe compares the radius with 0.
            const bool pole = side < 0 ? row == 0 : row == kRows;
            const glm::vec2 normal = pole ? glm::vec2(0, side) : glm::vec2(std::cos(angle), std::sin(angle));
            const float along = (angle + kPi * 0.5f) * 0.5f + (side > 0 ? 2 * half : 0);
            rings.push_back(
                {normal.x * 0.5f, normal.y * 0.5f + static_cast<float>(side) * half, normal, along / length});
        }
    }
    Builder b;
    b.lathe(rings, kSides);
    return std::move(b.data);
}

Mesh::Data cylinder() {
    Builder b;
    constexpr std::array<Builder::Ring, 2> wall{{{0.5f, -1, {1, 0}, 0}, {0.5f, 1, {1, 0}, 1}}};
    // Centre first here and rim first for the top, so that they face down and up. The rim vertices
    // repeat the wall's because their normals differ.
    constexpr std::array<Builder::Ring, 2> bottom{{{0, -1, {0, -1}, 0}, {0.5f, -1, {0, -1}, 1}}};
    constexpr std::array<Builder::Ring, 2> top{{{0.5f, 1, {0, 1}, 0}, {0, 1, {0, 1}, 1}}};
    b.lathe(wall, 32);
    const std::size_t caps = b.data.positions.size();
    b.lathe(bottom, 32);
    b.lathe(top, 32);
    // Replaces lathe's uv on the caps with a flat projection: the centre gets (0.5, 0.5), and the
    // radius of 0.5 keeps the rim within 0..1. z is negated at the bottom so that the image isn't
    // mirrored from below.
    for (std::size_t i = caps; i < b.data.positions.size(); ++i) {
        const glm::vec3& p = b.data.positions[i];
        b.data.uv[i] = {0.5f + p.x, 0.5f + (p.y > 0 ? p.z : -p.z)};
    }
    return std::move(b.data);
}

/// Ten by ten cells, so that per-vertex lighting is visible.
Mesh::Data plane() {
    Builder b;
    constexpr std::uint32_t kCells = 10;
    for (std::uint32_t z = 0; z <= kCells; ++z) {
        for (std::uint32_t x = 0; x <= kCells; ++x) {
            const glm::vec2 uv{static_cast<float>(x) / kCells, static_cast<float>(z) / kCells};
            b.add({uv.x * 10 - 5, 0, uv.y * 10 - 5}, kUp, uv);
        }
    }
    for (std::uint32_t z = 0; z < kCells; ++z) {
        for (std::uint32_t x = 0; x < kCells; ++x) {
            const std::uint32_t a = z * (kCells + 1) + x, behind = a + kCells + 1;
            b.triangle(a, behind, behind + 1);
            b.triangle(a, behind + 1, a + 1);
        }
    }
    return std::move(b.data);
}

struct ShapeKind {
    const char* name;
    Mesh::Data (*build)();
};
// In the order of the Shape enum, whose value shapeMesh uses as an index without a check.
constexpr ShapeKind kShapes[] = {
    {"Quad", &quad},
    {"Cube", &cube},
    {"Sphere", [] { return capsule(0); }},
    {"Capsule", [] { return capsule(0.5f); }},
    {"Cylinder", &cylinder},
    {"Plane", &plane},
};

} // namespace

Ref<Mesh> shapeMesh(Shape shape) {
    // Never freed, so these references aren't released during static destruction at exit.
    static auto& cache = *new std::array<Ref<Mesh>, std::size(kShapes)>;
    const auto index = static_cast<std::size_t>(shape);
    if (!cache[index]) cache[index] = Mesh::create(kShapes[index].build(), kShapes[index].name);
    return cache[index];
}

} // namespace eng
