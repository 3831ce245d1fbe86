/*
 * Checks the binary mesh reader against files built by the sample writer, and the half float
 * conversion on its own. A file is assembled from pieces, each with a shape, shader name, textures
 * and parameters, turned into bytes and parsed back. Some tests then alter or cut those bytes at
 * fixed offsets, so a change to the layout on the writer's side moves the spots they hit. The
 * reader is expected to give back whatever it could still make sense of.
 */
#include "content/formats/half_float.h"
#include "content/formats/parsed_mesh.h"
#include "tools/sample_content/formats/mesh_file.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <limits>

using namespace lumivex;

namespace {

/// One triangle whose front looks up.
sample::Shape Triangle() {
    sample::Shape shape;
    shape.positions = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}};
    // One of length 1, one too long and one without a direction, so that normalising can be seen.
    shape.normals = {{0, 1, 0}, {0, 2, 0}, {0, 0, 0}};
    shape.uv = {{0, 0}, {0.25f, 0.75f}, {1, 1}};
    shape.triangles = {0, 1, 2};
    return shape;
}

sample::MeshPiece Piece(std::string shader) {
    sample::MeshPiece piece;
    piece.shape = Triangle();
    piece.shader = std::move(shader);
    return piece;
}

TEST(Mesh, RoundTrips) {
    sample::MeshFile file;
    file.pieces.push_back(Piece("w_Cartoon"));
    file.pieces[0].texture = "mesh/a.dds";
    // The slot is chosen by name regardless of case; "other" belongs to none and leaves no trace
    // in the checks below.
    file.pieces[0].moreTextures = {{"LIGHTMAP", "l"}, {"ColorMaskMap", "m"}, {"other", "o"}};
    const auto mesh = ParseBinaryMesh(file.Bytes());
    ASSERT_TRUE(mesh);
    ASSERT_EQ(mesh->Submeshes.size(), 1u);
    const ParsedSubmeshData& piece = mesh->Submeshes[0];
    EXPECT_EQ(piece.Vertices[1], glm::vec3(0, 0, 1));
    EXPECT_EQ(piece.Vertices[2], glm::vec3(1, 0, 0));
    EXPECT_EQ(piece.Normals[1], glm::vec3(0, 1, 0)); // of length 1
    EXPECT_EQ(piece.Normals[2], glm::vec3(0, 1, 0)); // up without a direction
    EXPECT_EQ(piece.RawDxUvs[1], glm::vec2(0.25f, 0.75f));
    // The usable coordinates have V turned over, 1 - 0.75 = 0.25, while the raw ones stay as
    // stored.
    EXPECT_EQ(piece.Uvs[1], glm::vec2(0.25f, 0.25f));
    EXPECT_EQ(piece.Uv2s.size(), 3u);
    EXPECT_EQ(piece.Triangles, (std::vector<int>{0, 1, 2}));
    EXPECT_EQ(piece.PixelShaderName, "w_Cartoon");
    EXPECT_EQ(piece.ColorMapPath, "mesh/a.dds");
    EXPECT_EQ(piece.LightMapPath, "l");
    EXPECT_EQ(piece.MaskMapPath, "m");
    EXPECT_EQ(mesh->TotalTriangles, 1);
    EXPECT_EQ(mesh->Bounds.center, glm::vec3(0.5f, 0, 0.5f));
    EXPECT_FALSE(mesh->HasPhysicsBounds);
}

TEST(Mesh, SkinnedVerticesNameTheirBones) {
    sample::MeshFile file;
    file.bones = {"hip", "đầu"};
    file.pieces.push_back(Piece("FaceAnim"));
    // The third vertex has NaN as a weight, which must come out as 0 rather than spread into the
    // skinning.
    file.pieces[0].shape.weights = {
        {{0, 1, 0, 0}, {0.25f, 0.75f, 0, 0}}, {{1, 0, 0, 0}, {1, 0, 0, 0}}, {{}, {NAN, 1, 0, 0}}};
    const auto mesh = ParseBinaryMesh(file.Bytes());
    EXPECT_EQ(mesh->MeshType, 2u);
    EXPECT_EQ(mesh->Bones, file.bones);
    const ParsedSubmeshData& piece = mesh->Submeshes.at(0);
    EXPECT_EQ(piece.RawBoneWeights[0].B1, 1);
    EXPECT_EQ(piece.RawBoneWeights[0].W1, 0.75f);
    EXPECT_EQ(piece.RawBoneWeights[2].W0, 0.0f);
    EXPECT_EQ(piece.RawDxUvs[1], glm::vec2(0.25f, 0.75f));
    EXPECT_EQ(piece.BlendMode, 2u);

    eng::Bytes broken = file.Bytes();
    // This byte lies in the first bone name. Once the names don't read as text, the file counts as
    // a mesh without bones, and no piece can be read from what follows.
    broken[16] = 7; // no letter: then these are not bones
    EXPECT_EQ(ParseBinaryMesh(broken)->MeshType, 1u);
    EXPECT_TRUE(ParseBinaryMesh(broken)->Submeshes.empty());
}

TEST(Mesh, PhysicsPiecesAreNotDrawn) {
    sample::MeshFile file;
    file.pieces = {Piece("S_PHYSIC"), Piece("s_scene")};
    // Moved far away so that the two bounds can't be confused: had the physics piece been
    // included, the centre of the drawn part would no longer be 0.5.
    file.pieces[0].shape.Move({10, 0, 0});
    const auto mesh = ParseBinaryMesh(file.Bytes());
    EXPECT_EQ(mesh->PhysicsSubmeshes.size(), 1u);
    EXPECT_EQ(mesh->Submeshes.size(), 1u);
    EXPECT_TRUE(mesh->HasPhysicsBounds);
    EXPECT_EQ(mesh->PhysicsBounds.center.x, 10.5f);
    EXPECT_EQ(mesh->Bounds.center.x, 0.5f);
    EXPECT_EQ(mesh->TotalTriangles, 1);
}

TEST(Mesh, ParametersAreKeptWithinLimits) {
    // Writes a file with a single parameter and returns a copy of the piece, since the mesh itself
    // is gone when the lambda ends.
    const auto read = [](std::string name, std::vector<float> values) {
        sample::MeshFile file;
        file.pieces.push_back(Piece("s_water"));
        file.pieces[0].parameters = {{std::move(name), std::move(values)}};
        return ParseBinaryMesh(file.Bytes())->Submeshes.at(0);
    };
    EXPECT_EQ(read("REPEATR", {0.5f}).TerrainRepeats.x, 1);
    EXPECT_EQ(read("repeatA", {100}).TerrainRepeats.w, 64);
    // The plain parameter sets all channels with factors of their own: 2 gives 4.4 in x but 4 in
    // w. Those with a channel letter set one channel, kept between 1 and 64.
    const glm::vec4 all = read("repeatC", {2}).TerrainRepeats;
    EXPECT_FLOAT_EQ(all.x, 4.4f);
    EXPECT_FLOAT_EQ(all.w, 4);
    EXPECT_EQ(read("Speed", {-9}).UvAnimSpeed, -4);
    EXPECT_EQ(read("Speed", {std::numeric_limits<float>::infinity()}).UvAnimSpeed, 0);
    EXPECT_EQ(read("Speed", {}).UvAnimSpeed, 0);
    // Two numbers aren't enough for a colour, so the default stays; the same goes for a wave
    // direction with one number.
    EXPECT_EQ(read("ShallowColor", {1, 1}).WaterShallowColor, ParsedSubmeshData().WaterShallowColor);
    EXPECT_FLOAT_EQ(read("DeepColor", {1, 0, 0}).WaterDeepColor.r, 0.45f);
    EXPECT_EQ(read("WaveDir", {3}).WaterWaveDir, glm::vec2(10, 12));
    EXPECT_EQ(read("WaveDir", {3, 4}).WaterWaveDir, glm::vec2(3, 4));
}

TEST(Mesh, DamagedFilesYieldTheDataBeforeTheDamage) {
    // 40 bytes is the least that counts as a mesh, even if it has no pieces.
    EXPECT_EQ(ParseBinaryMesh(eng::Bytes(39)), nullptr);
    ASSERT_TRUE(ParseBinaryMesh(eng::Bytes(40)));

    sample::MeshFile file;
    file.pieces = {Piece("s_scene"), Piece("s_scene")};
    const eng::Bytes whole = file.Bytes();
    const std::size_t first = 36;
    eng::Bytes odd = whole;
    // Three vertices of 52 bytes take up 156; shared among four that leaves 39, which is no known
    // vertex size, so one of the two pieces is lost.
    odd[first + 4] = 4; // vertices: 39 bytes each
    EXPECT_EQ(ParseBinaryMesh(odd)->Submeshes.size(), 1u);
    odd = whole;
    // The piece has three vertices, so 9 refers to none. It is still kept with a triangle list
    // that starts at 0.
    odd[first + 33 + 3 * 52] = 9; // the last corner
    EXPECT_EQ(ParseBinaryMesh(odd)->Submeshes.at(0).Triangles[0], 0);
    odd = whole;
    const float nothing = NAN;
    // Copied bytewise because offset 65 isn't aligned for a float. One NaN must not spoil the
    // bounds of the mesh.
    std::memcpy(odd.data() + first + 29, &nothing, 4);
    EXPECT_TRUE(eng::isFinite(ParseBinaryMesh(odd)->Bounds.center));

    std::size_t pieces = 0;
    // A longer prefix may never yield fewer pieces than a shorter one, and the whole file yields
    // both.
    for (std::size_t length = 40; length <= whole.size(); ++length) {
        const auto mesh = ParseBinaryMesh(eng::ByteView(whole).first(length));
        ASSERT_GE(mesh->Submeshes.size(), pieces) << length;
        pieces = mesh->Submeshes.size();
    }
    EXPECT_EQ(pieces, 2u);
}

TEST(Mesh, TerrainSharesNormalsAcrossSeams) {
    // Two slopes that meet at a ridge without sharing an index.
    sample::Shape slopes = Triangle();
    slopes.positions = {{0, 1, 0}, {0, 1, 1}, {1, 0, 0}};
    sample::Shape other = slopes;
    // Mirrored on X, this slope touches the first along the ridge, so vertices 3 and 4 lie exactly
    // on 0 and 1.
    other.Scale({-1, 1, 1});
    slopes.Add(other);
    sample::MeshFile file;
    file.pieces.push_back(Piece("s_Terrian"));
    file.pieces[0].shape = slopes;
    const auto mesh = ParseBinaryMesh(file.Bytes());
    const auto& normals = mesh->Submeshes.at(0).Normals;
    // The slopes lean by equal amounts to +X and -X, so their sum points straight up. Vertex 2 has
    // no partner and keeps its own slant, √0.5 in x.
    for (const int ridge : {0, 1, 3, 4})
        EXPECT_NEAR(normals.at(static_cast<std::size_t>(ridge)).y, 1, 1e-5f) << ridge;
    EXPECT_NEAR(normals.at(2).x, std::sqrt(0.5f), 1e-5f);
}

TEST(HalfFloats, ReadAndWrite) {
    // Infinities and NaN read as 0, so no such value gets into a mesh. The others include the
    // smallest number above zero and the largest finite one, 65504.
    const std::pair<std::uint16_t, float> cases[] = {
        {0x3C00, 1},    {0x0001, std::ldexp(1.0f, -24)}, {0xC000, -2}, {0x7C00, 0}, {0x7E00, 0}, {0xFC00, 0},
        {0x7BFF, 65504}};
    for (const auto& [half, value] : cases) EXPECT_EQ(HalfToFloat(half), value) << half;
    // Goes through zero and all positive finite patterns; each must survive the way to float and
    // back unchanged.
    for (int half = 0; half < 0x7C00; ++half) {
        const auto pattern = static_cast<std::uint16_t>(half);
        ASSERT_EQ(sample::HalfOf(HalfToFloat(pattern)), pattern);
    }
}

} // namespace
