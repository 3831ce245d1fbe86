/*
 * Tests how distance models become triangle meshes and how those meshes are then thinned, stripped
 * of hidden triangles and given texture coordinates. Small models are built in code, and the
 * results are judged by geometry: closed edges, facing, distance to the surface and triangle
 * counts. The first two helpers after the model work on any indexed triangle list and accept an
 * empty one, so size checks have to go with them.
 */
#include "engine/space.h"
#include "tools/sample_content/shapes/decimation.h"
#include "tools/sample_content/shapes/sdf_model.h"

#include <gtest/gtest.h>

#include <map>
#include <tuple>

using namespace sample;

namespace {

/// Two blended spheres with a third shape subtracted.
SdfModel Figure() {
    SdfModel sdf;
    sdf.Blend(0.05f).Part(3).Ball({0, 0.3f, 0}, {0.3f, 0.25f, 0.2f});
    sdf.Part(7).Limb({0, 0.45f, 0}, 0.12f, {0.1f, 0.9f, 0}, 0.08f);
    sdf.Blend(0.01f).Subtract().Ball({0.3f, 0.3f, 0.1f}, {0.12f, 0.12f, 0.12f});
    return sdf;
}

/// Each edge of a closed surface runs once in either direction.
bool IsClosed(const Shape& shape) {
    // A directed edge adds one to its own key and takes one from the reversed key. Triangle 0, 1,
    // 2 counts 0-1, and a neighbour running 1-0 cancels it. A hole or a flipped triangle leaves a
    // remainder. Corners are matched by index, so two vertices at the same position would count as
    // an open seam.
    std::map<std::tuple<std::uint32_t, std::uint32_t>, int> edges;
    for (std::size_t i = 0; i < shape.triangles.size(); ++i) {
        // The last corner of a triangle wraps to its first: index 5 pairs with 3, index 4 with 5.
        const std::uint32_t a = shape.triangles[i], b = shape.triangles[i % 3 == 2 ? i - 2 : i + 1];
        ++edges[{a, b}];
        --edges[{b, a}];
    }
    return std::all_of(edges.begin(), edges.end(), [](const auto& edge) { return edge.second == 0; });
}

// The cross product gives the side a triangle faces by its winding. A negative dot product with
// the summed corner normals means winding and normals disagree; a triangle without area gives zero
// and is not counted.
int FacingInward(const Shape& shape) {
    int count = 0;
    for (std::size_t i = 0; i < shape.triangles.size(); i += 3) {
        const std::uint32_t* t = &shape.triangles[i];
        const glm::vec3& a = shape.positions[t[0]];
        const glm::vec3 across = glm::cross(shape.positions[t[1]] - a, shape.positions[t[2]] - a);
        count += glm::dot(across, shape.normals[t[0]] + shape.normals[t[1]] + shape.normals[t[2]]) < 0;
    }
    return count;
}

TEST(SdfModels, IsMeshedIntoAClosedSurface) {
    const SdfModel sdf = Figure();
    for (const Shape& skin : {sdf.Triangulate(0.03f), sdf.TriangulateParts(0.03f).shape}) {
        // This counts indices, so more than 200 triangles are needed. An empty mesh would pass the
        // two checks that follow.
        ASSERT_GT(skin.triangles.size(), 600u);
        EXPECT_TRUE(IsClosed(skin));
        EXPECT_EQ(FacingInward(skin), 0);
        for (const glm::vec3& p : skin.positions) ASSERT_LT(std::fabs(sdf.Distance(p)), 0.004f);
    }
    // The factor of three treats parts as one entry per triangle and compares it with an index
    // count.
    EXPECT_LT(sdf.TriangulateParts(0.03f).parts.size() * 3, sdf.Triangulate(0.03f).triangles.size() / 2);
}

TEST(SdfModels, PartsMeetInLines) {
    const SdfModel sdf = Figure();
    const Shape skin = sdf.TriangulateParts(0.03f).shape;
    for (std::size_t i = 0; i < skin.triangles.size(); i += 3) {
        // Both start at zero, so a triangle wholly on one side gives 0. Corners at -0.02, 0.001
        // and 0.01 give 0.01 and fail; with 0.004 as the highest they pass.
        float low = 0, high = 0;
        for (std::size_t k = i; k < i + 3; ++k) {
            const float beyond = sdf.PartDistance(3, skin.positions[skin.triangles[k]]);
            low = std::min(low, beyond);
            high = std::max(high, beyond);
        }
        // No triangle reaches far into both.
        ASSERT_LT(std::min(-low, high), 0.006f);
    }
}

TEST(Decimation, KeepsFormAndSharpEdges) {
    const Shape ball = Ellipsoid({0.3f, 0.3f, 0.3f}, 48).Paint(Tone::Red);
    const Shape thin = Decimated(ball, 0.005f);
    EXPECT_LT(thin.triangles.size() * 4, ball.triangles.size());
    EXPECT_TRUE(IsClosed(thin));
    for (std::size_t i = 0; i < thin.triangles.size(); i += 3) {
        const std::uint32_t* t = &thin.triangles[i];
        // Corners can sit on the sphere while a large flat triangle cuts below it, so the centre
        // is measured, between 0.288 and 0.312.
        const glm::vec3 middle = (thin.positions[t[0]] + thin.positions[t[1]] + thin.positions[t[2]]) / 3.0f;
        EXPECT_NEAR(glm::length(middle), 0.3f, 0.012f);
    }
    const Shape box = Box({1, 1, 1}, 0.1f);
    EXPECT_EQ(Decimated(box, 0.01f).triangles.size(), box.triangles.size());
}

TEST(Decimation, RemovesTrianglesInsideAnotherPiece) {
    Shape both = Box({1, 1, 1});
    // Taken before Add, because the inner box makes the same shape grow.
    const std::size_t outer = both.triangles.size();
    both.Add(Box({0.2f, 0.2f, 0.2f}).Move({0.1f, 0.2f, 0}));
    EXPECT_EQ(WithoutHidden(both).triangles.size(), outer);
    // A piece on another bone can become visible.
    both.weights.assign(both.positions.size(), {{0}, {1}});
    // The second half of the positions is taken as the inner box. That relies on Add appending and
    // on both boxes having equally many vertices.
    for (std::size_t i = both.positions.size() / 2; i < both.positions.size(); ++i)
        both.weights[i].bone[0] = 1;
    EXPECT_EQ(WithoutHidden(both).triangles.size(), both.triangles.size());
}

TEST(SdfModels, AtlasRegionsDoNotOverlap) {
    SdfModel sdf;
    sdf.Part(0).Ball({0, 0, 0}, {0.3f, 0.3f, 0.3f});
    const Shape skin = Mapped(
        sdf.TriangulateParts(0.05f, {0.0001f}),
        [](int, const glm::vec3& p) {
            // The angle around the y axis becomes 0 to 1, and the second function squeezes that
            // into 0.25 to 0.5. A point straight along +z gets 0.5, then 0.375.
            return glm::vec2(0.5f + std::atan2(p.x, p.z) / eng::kTwoPi, 0.5f - p.y);
        },
        [](int, const glm::vec2& place) { return glm::vec2(0.25f + place.x * 0.25f, place.y); });
    for (std::size_t i = 0; i < skin.triangles.size(); i += 3) {
        const float a = skin.uv[skin.triangles[i]].x, b = skin.uv[skin.triangles[i + 1]].x,
                    c = skin.uv[skin.triangles[i + 2]].x;
        // No triangle spans the whole texture at the seam; only the pole's may be wide.
        const bool pole = std::fabs(skin.positions[skin.triangles[i]].y) > 0.25f;
        // The region is 0.25 wide, so 0.05 is a fifth of a turn. A triangle left joined across the
        // seam would span nearly the whole region.
        ASSERT_TRUE(pole || std::max({a, b, c}) - std::min({a, b, c}) < 0.05f);
        ASSERT_GE(std::min({a, b, c}), 0.25f);
        ASSERT_LE(std::max({a, b, c}), 0.5f);
    }
}

} // namespace
