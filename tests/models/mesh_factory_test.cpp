/*
 * Builds small parsed assets in memory and checks the meshes made from them: for drawing, bound to
 * a skeleton, and for colliders. Piece and Scenery supply flat pieces with a chosen texture,
 * shader or blend mode; AddRectangle and BoxWall supply walls for the physics list. Much of what
 * is checked is index arithmetic, as pieces are joined into one vertex list and bones are
 * renumbered to the skeleton's.
 */
#include "models/mesh_factory.h"

#include <gtest/gtest.h>

namespace lumivex {
namespace {

/// A flat piece of so many vertices in a row, and one triangle.
ParsedSubmeshData Piece(std::size_t vertices) {
    ParsedSubmeshData piece;
    for (std::size_t i = 0; i < vertices; ++i)
        piece.Vertices.emplace_back(static_cast<float>(i), static_cast<float>(i * i), 0);
    piece.Normals.assign(vertices, eng::kUp);
    piece.Uvs.assign(vertices, {0.25f, 0.75f});
    // The same point as in Uvs with v counted from the other end, 1 - 0.25 = 0.75. As they differ,
    // a test can tell which one a builder read.
    piece.RawDxUvs.assign(vertices, {0.25f, 0.25f});
    piece.Triangles = {0, 1, 2};
    return piece;
}

ParsedSubmeshData Scenery(std::string_view texture, std::string_view shader = "",
                          std::uint32_t blendMode = 0) {
    ParsedSubmeshData piece = Piece(3);
    piece.ColorMapPath = texture;
    piece.PixelShaderName = shader;
    piece.BlendMode = blendMode;
    return piece;
}

/// An upright or level rectangle of two triangles.
void AddRectangle(ParsedSubmeshData& piece, const glm::vec3& corner, const glm::vec3& a, const glm::vec3& b) {
    const int first = static_cast<int>(piece.Vertices.size());
    for (const glm::vec3& at : {corner, corner + a, corner + a + b, corner + b}) piece.Vertices.push_back(at);
    // Indices count from the vertices already there, and each rectangle brings four of its own,
    // even along shared edges. A box therefore has 24 vertices, and losing one face takes away
    // exactly four.
    for (const int index : {0, 1, 2, 0, 2, 3}) piece.Triangles.push_back(first + index);
}

ParsedSubmeshData BoxWall(const glm::vec3& low, const glm::vec3& size) {
    ParsedSubmeshData piece;
    const glm::vec3 x(size.x, 0, 0), y(0, size.y, 0), z(0, 0, size.z);
    AddRectangle(piece, low, x, y);
    AddRectangle(piece, low + z, x, y);
    AddRectangle(piece, low, z, y);
    AddRectangle(piece, low + x, z, y);
    AddRectangle(piece, low, x, z);
    AddRectangle(piece, low + y, x, z);
    return piece;
}

TEST(RenderMeshes, OneSubmeshForEachPiece) {
    ParsedMeshAsset parsed;
    EXPECT_FALSE(BuildCombinedRenderMesh(nullptr, "a"));
    EXPECT_FALSE(BuildCombinedRenderMesh(&parsed, "a"));
    parsed.Submeshes = {Piece(3), Piece(4)};
    parsed.Submeshes[1].Uv2s.assign(4, {1, 1});
    const auto mesh = BuildCombinedRenderMesh(&parsed, "a");
    EXPECT_EQ(mesh->name(), "a");
    EXPECT_EQ(mesh->vertexCount(), 7);
    // The second piece's 0, 1, 2 moved up by the three vertices of the first.
    EXPECT_EQ(mesh->data().submeshes[1], (std::vector<std::uint32_t>{3, 4, 5}));
    EXPECT_EQ(mesh->data().uv2[0], glm::vec2(0.25f, 0.75f)) << "the first uv stands in";
    EXPECT_EQ(mesh->data().uv2[3], glm::vec2(1, 1));
    EXPECT_TRUE(mesh->data().weights.empty());
}

TEST(RenderMeshes, BoundToASkeleton) {
    ParsedMeshAsset parsed;
    parsed.Bones = {"Hip", "head", "tail"};
    parsed.Submeshes = {Piece(5), Piece(3)};
    // Bones are matched by name, ignoring case: index 0 in the file is Hip and becomes the
    // skeleton's 4, index 1 is head and becomes 9. An index past the file's three names, such as
    // 255, becomes the fallback 3 passed below.
    parsed.Submeshes[0].RawBoneWeights = {
        {0, 1, 255, 255, 0.5f, 0.5f, 0, 0}, {0, 0, 0, 0, 0, 0, 0, 0}, {1, 0, 0, 0, -1, -2, 0, 0},
        {7, 1, 0, 0, 0.5f, 0.25f, 0, 0},    {2, 0, 0, 0, 1, 0, 0, 0},
    };
    const eng::OrderedMap<int> bones{{"root", 0}, {"hip", 4}, {"HEAD", 9}};
    const std::vector<glm::mat4> poses(10);
    const auto mesh = BuildSkinnedRenderMesh(&parsed, {bones, poses, 3}, "a");
    const auto& weights = mesh->data().weights;
    EXPECT_EQ(weights[0], (eng::BoneWeight{{4, 9, 3, 3}, {0.5f, 0.5f, 0, 0}}));
    EXPECT_EQ(weights[1], (eng::BoneWeight{{4}, {1}})) << "no weights: the file's first bone";
    EXPECT_EQ(weights[2], (eng::BoneWeight{{4}, {1}}));
    // Index 7 goes to the fallback and loses its weight of 0.5; the remaining 0.25 is scaled up to
    // 1.
    EXPECT_EQ(weights[3], (eng::BoneWeight{{3, 9, 4, 4}, {0, 1, 0, 0}})) << "a bone that isn't listed";
    EXPECT_EQ(weights[4].bone[0], 3) << "a bone that the skeleton lacks";
    // Here the fallback takes over, whereas a vertex without weights in a weighted piece went to
    // the file's first bone.
    EXPECT_EQ(weights[5], (eng::BoneWeight{{3}, {1}})) << "a piece without weights";
    EXPECT_EQ(mesh->data().bindPoses.size(), 10u);
}

TEST(RenderMeshes, ChangedWhileBuilt) {
    ParsedMeshAsset parsed;
    parsed.Submeshes = {Piece(6)};
    ParsedSubmeshData& piece = parsed.Submeshes[0];
    piece.Normals.assign(6, eng::kForward);
    // A single corner at 0.055 instead of 0.06 is enough to drop the first triangle. Its vertices
    // stay, so the second triangle keeps its indices 3, 4, 5.
    for (std::size_t i = 0; i < 6; ++i) piece.Vertices[i].z = i == 1 ? 0.055f : 0.06f;
    piece.Triangles = {0, 1, 2, 3, 4, 5};
    MeshChanges changes;
    changes.PushOut = 0.01f;
    changes.FrontFaceDecalOnly = true;
    changes.UvTransform = [](const glm::vec2& stored) { return stored * 2.0f; };
    const auto mesh = BuildSkinnedRenderMesh(&parsed, {{}, {}}, "a", changes);
    EXPECT_EQ(mesh->data().submeshes[0], (std::vector<std::uint32_t>{3, 4, 5}));
    EXPECT_FLOAT_EQ(mesh->data().positions[0].z, 0.07f);
    // The transform receives the raw uv, 0.25 doubled to 0.5; from Uvs, v would have come out as
    // 1.5.
    EXPECT_EQ(mesh->data().uv[0], glm::vec2(0.5f, 0.5f));
}

TEST(SceneColliders, WhatPlayersWalkThrough) {
    // Neighbouring rows mark the limits: skyline is no sky, street no tree, and the folder leaf
    // doesn't count. Grass inside a longer name or a tree needs a further hint, blend mode 1 or
    // s_cullnone, before it stops being solid.
    const std::tuple<std::string_view, std::string_view, std::uint32_t, bool> cases[] = {
        // texture, shader, blend mode, not solid
        {"", "", 0, false},
        {"mesh\\scene\\SKY_01.dds", "", 0, true},
        {"skyline.dds", "", 0, false},
        {"a/wall.dds", " S_Water01 ", 0, true},
        {"a/wall.dds", "s_uvanimation", 0, true},
        {"a/grass_02.dds", "", 0, true},
        {"a/ground_grass.dds", "", 0, false},
        {"a/ground_grass.dds", "", 1, true},
        {"a/tree01.dds", "", 0, false},
        {"a/tree01.dds", "s_cullnone", 0, true},
        {"a/street.dds", "", 1, false},
        {"a/big_magma.dds", "", 0, true},
        {"a/boss_light_d.dds", "", 0, true},
        {"a/boss_light_d2.dds", "", 0, false},
        {"leaf/wall.dds", "", 1, false},
    };
    for (const auto& [texture, shader, blendMode, notSolid] : cases)
        EXPECT_EQ(IsNonSolidSceneSubmesh(Scenery(texture, shader, blendMode)), notSolid) << texture << shader;
    EXPECT_TRUE(IsNonSolidSceneSubmesh({}));

    ParsedMeshAsset parsed;
    parsed.Submeshes = {Scenery("sky_1.dds"), Scenery("wall.dds")};
    EXPECT_EQ(BuildSceneSolidColliderMesh(&parsed, "a")->vertexCount(), 3);
    parsed.Submeshes.pop_back();
    // With nothing solid left the result is null, not an empty mesh.
    EXPECT_FALSE(BuildSceneSolidColliderMesh(&parsed, "a"));
}

TEST(SceneColliders, InvisibleWallsExcludeCeilingsAndBasePlates) {
    ParsedSubmeshData plate, ceiling = BoxWall({0, 0, 0}, {2, 30, 2});
    AddRectangle(plate, {-50, 0, -50}, {0, 0, 100}, {100, 0, 0});
    const std::tuple<std::string_view, ParsedSubmeshData, int> cases[] = {
        {"a large plate at the ground", plate, 0},
        {"a long wall with thickness", BoxWall({0, 0, 0}, {100, 10, 1}), 12},
        {"a tower loses its roof", ceiling, 10},
    };
    for (const auto& [name, piece, triangles] : cases) {
        ParsedMeshAsset parsed;
        parsed.PhysicsSubmeshes = {piece};
        const auto mesh = BuildPhysicsColliderMesh(&parsed, "a");
        // A piece that loses all its triangles gives a null mesh, counted here as 0. The tower
        // keeps 12 - 2 = 10.
        EXPECT_EQ(mesh ? mesh->triangleCount() : 0, triangles) << name;
    }
    ParsedMeshAsset tower;
    tower.PhysicsSubmeshes = {ceiling};
    EXPECT_EQ(BuildPhysicsColliderMesh(&tower, "a")->vertexCount(), 20) << "no vertex without a triangle";
}

} // namespace
} // namespace lumivex
