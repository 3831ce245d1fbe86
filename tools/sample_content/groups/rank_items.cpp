/*
 * Models the things a player wears or sits on to show rank, and stores them as meshes in the
 * package. Rings and badges are built around the origin from toned shapes, moved to their place on
 * the body, turned into a palette mesh and bound to one bone. The throne is a single static shape
 * with its own texture: Of points its texture coordinates at a column for the material, and
 * WriteThroneImages paints those columns, so both must agree on the order of materials.
 */
#include "tools/sample_content/creatures/modelling.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/hero/hero_body.h"
#include "tools/sample_content/hero/hero_skeleton.h"
#include "tools/sample_content/package.h"

#include "engine/space.h"

#include <array>
#include <cmath>

namespace sample {

namespace {

using glm::vec2;
using glm::vec3;

/// A wide band around the mitten with its stone on the back of the hand.
MeshFile RingMesh(float side, Tone band, Tone stone, int facets) {
    std::vector<Section> round;
    constexpr int kSteps = 14;
    // Runs to kSteps inclusive: the last section repeats the first at a full turn, which closes
    // the band.
    for (int i = 0; i <= kSteps; ++i) {
        const float angle = eng::kTwoPi * static_cast<float>(i) / kSteps;
        round.push_back({{0, 0.043f * std::cos(angle), 0.052f * std::sin(angle)}, 0.010f, 0.006f});
    }
    Shape ring = Toned(Loft(round, eng::kRight, 6), band, 0.1f);
    ring.Add(Toned(Cylinder(0.020f, 0.012f, 10, 0.004f), band, 0.2f).Move({0, 0.048f, 0}));
    // Profile of the stone as radius and height: it widens from 0.013 to 0.0175, then narrows to
    // the axis at 0.019, so the top is closed. Lathe gives it as many sides as there are facets.
    const std::array<vec2, 4> cut{{{0.013f, 0}, {0.0175f, 0.007f}, {0.010f, 0.017f}, {0, 0.019f}}};
    ring.Add(Toned(Lathe(cut, facets), stone, 0.15f).Move({0, 0.051f, 0}));
    // Everything above is built around the origin, so this one move takes band, setting and stone
    // to the hand together. Negative x is the left side, as the choice of bone below shows.
    ring.Move({side * 0.468f, 0.718f, 0.002f});
    return OnBone(PaletteMesh(std::move(ring)), side < 0 ? "hand_l" : "hand_r");
}

// Outline points alternate between the outer and the inner radius, beginning straight up. With 5
// points there are 10 corners, 36 degrees apart.
Shape Star(int points, float outer, float inner, float thickness) {
    std::vector<vec2> outline;
    for (int i = 0; i < points * 2; ++i) {
        const float angle = eng::kPi / 2 + eng::kPi * static_cast<float>(i) / static_cast<float>(points);
        outline.push_back(vec2(std::cos(angle), std::sin(angle)) * (i % 2 ? inner : outer));
    }
    return Plate(outline, thickness, thickness * 0.3f);
}

/// Pinned to the left of the chest.
MeshFile BadgeMesh(Tone rim, Tone field, Tone sign, int points) {
    // A cylinder stands upright by default; the quarter turn makes its flat face look forward, and
    // only then is it moved ahead.
    const auto disc = [](float radius, float thick, Tone tone, float ahead) {
        return Toned(Cylinder(radius, thick, 18, thick * 0.4f).Turn({90, 0, 0}), tone, 0.1f)
            .Move({0, 0, ahead});
    };
    Shape badge = disc(0.034f, 0.012f, rim, 0);
    badge.Add(disc(0.027f, 0.010f, field, 0.004f));
    // Rim, field and sign get smaller and sit further ahead, at 0, 0.004 and 0.011, so each layer
    // stays visible in front of the one before.
    badge.Add(Toned(Star(points, 0.021f, 0.010f, 0.008f), sign, 0.25f).Move({0, 0, 0.011f}));
    for (const float side : {-1.0f, 1.0f}) {
        // One ribbon tail. The middle point of the lower edge is 0.008 higher than its corners,
        // which gives the swallowtail notch.
        const std::array<vec2, 5> ribbon{
            {{-0.010f, -0.030f}, {0, -0.022f}, {0.010f, -0.030f}, {0.010f, 0.012f}, {-0.010f, 0.012f}}};
        // Turned about its own origin before the move, so the two tails spread by 16 degrees each
        // way. The small negative z keeps them behind the rim.
        badge.Add(Toned(Plate(ribbon, 0.006f, 0.002f), field, -0.05f)
                      .Turn({0, 0, side * 16})
                      .Move({side * 0.011f, -0.034f, -0.002f}));
    }
    // The finished badge is tilted about its own centre first and then carried to the chest; in
    // the other order the turn would swing it away from its place.
    badge.Turn({-8, -26, 0}).Move({-0.046f, 0.652f, 0.079f});
    return OnBone(PaletteMesh(std::move(badge)), "chest");
}

/// The throne has its own texture: gold that takes the colour of a rank, velvet, dark wood and stones.
enum class Material { Gold, Velvet, Wood, Gem };
// Must equal the number of entries in Material. It sets the width of the texture columns and the
// size of the colour table, so a new material needs a change in all three.
constexpr int kMaterials = 4;

// Toned supplies the shading in uv.y; uv.x is then overwritten with the middle of the material's
// column. Velvet gets (1 + 0.5) / 4 = 0.375, column 24 of 64, well away from its neighbours at 16
// and 32, so texture filtering does not mix in their colours.
Shape Of(Material material, Shape shape, float light = 0) {
    shape = Toned(std::move(shape), Tone::Slate, light); // for the light
    for (vec2& uv : shape.uv) uv.x = (static_cast<float>(material) + 0.5f) / kMaterials;
    return shape;
}

/// The seat lies at height 0, the floor 0.752 below it.
MeshFile ThroneMesh() {
    constexpr float kFloor = -0.752f;
    Shape throne;
    // Adds one round step; at is measured up from the floor. The first step is 0.10 high and sits
    // at 0.05, half its height.
    const auto step = [&](float radius, float height, float at, Material material) {
        throne.Add(Of(material, Cylinder(radius, height, 28, 0.025f)).Move({0, kFloor + at, 0}));
    };
    step(0.86f, 0.10f, 0.05f, Material::Wood);
    step(0.80f, 0.03f, 0.11f, Material::Gold);
    step(0.68f, 0.10f, 0.16f, Material::Wood);
    step(0.62f, 0.03f, 0.22f, Material::Gold);
    // Each block is modelled at the origin as a rounded solid, triangulated and then moved. A
    // larger cell gives fewer triangles, which suits the plain wooden base.
    const auto block = [&](Material material, const vec3& center, const vec3& half, float round,
                           float cell = 0.035f) {
        SdfModel sdf;
        sdf.Block({0, 0, 0}, half, round);
        throne.Add(Of(material, sdf.Triangulate(cell)).Move(center));
    };
    // The three blocks overlap in height, so no gap shows: wood from -0.51 to -0.11, gold from
    // -0.16 to -0.09, velvet from -0.115 to 0.015.
    block(Material::Wood, {0, -0.31f, -0.02f}, {0.36f, 0.20f, 0.31f}, 0.05f, 0.05f);
    block(Material::Gold, {0, -0.125f, 0}, {0.40f, 0.035f, 0.35f}, 0.03f);
    block(Material::Velvet, {0, -0.05f, 0.01f}, {0.345f, 0.065f, 0.32f}, 0.06f);

    // A high back: gold frame, velvet in it, a fan of rays behind.
    const auto arch = [](float half, float low, float high, float swell) {
        std::vector<vec2> outline{{-half, low}, {half, low}};
        // The outline goes along the bottom, then over the top from right to left. The swell is
        // zero at both ends of the curve, so it meets the straight sides without a step.
        for (int i = 0; i <= 20; ++i) {
            const float angle = eng::kPi * static_cast<float>(i) / 20;
            outline.emplace_back((half + swell * std::sin(angle)) * std::cos(angle),
                                 high + half * 0.95f * std::sin(angle));
        }
        return outline;
    };
    // Nine rays from 18 to 162 degrees; number 4 points straight up. Even ones are long and gold,
    // odd ones short and of gem, so the fan is symmetrical and ends in gold on both sides.
    for (int ray = 0; ray < 9; ++ray) {
        const float angle = glm::radians(18.0f + 18 * static_cast<float>(ray)),
                    length = ray % 2 ? 0.25f : 0.34f;
        // Rays start 0.33 from the centre of the fan, behind the frame, which hides their roots.
        // The middle one begins at height 0.97, below the frame's top at about 1.0, and ends at
        // 1.31.
        const vec3 direction(std::cos(angle), std::sin(angle), 0),
            from = vec3(0, 0.64f, -0.32f) + direction * 0.33f;
        const std::array<vec2, 6> outline{
            {{0, 0.6f}, {0.25f, 0.95f}, {0.45f, 1}, {0.7f, 0.72f}, {0.9f, 0.36f}, {1, 0.1f}}};
        std::vector<Section> blade;
        for (const vec2& at : outline)
            blade.push_back({from + direction * (length * at.x), 0.062f * at.y, 0.034f * at.y});
        throne.Add(Of(ray % 2 ? Material::Gem : Material::Gold,
                      Loft(blade, glm::cross(direction, eng::kForward), 8), 0.1f));
    }
    throne.Add(
        Of(Material::Gold, Plate(arch(0.36f, -0.1f, 0.66f, 0.03f), 0.11f, 0.03f)).Move({0, 0, -0.30f}));
    // Smaller than the frame but thicker and further forward, so the velvet stands out from the
    // gold around it.
    throne.Add(Of(Material::Velvet, Plate(arch(0.27f, 0, 0.66f, 0.02f), 0.12f, 0.045f), 0.05f)
                   .Move({0, 0, -0.262f}));
    for (int row = 0; row < 4; ++row) {
        const float height = 0.24f + 0.15f * static_cast<float>(row);
        for (const float x : {-0.14f, -0.07f, 0.0f, 0.07f, 0.14f}) {
            // Staggers the studs: even rows keep the two at 0.07 either side, odd rows the other
            // three. Comparing floats with == works here because x is a copy of the same literals.
            if ((x == -0.07f || x == 0.07f) == (row % 2 == 0))
                throne.Add(Of(Material::Gold, Ellipsoid({0.018f, 0.018f, 0.012f}, 8), 0.2f)
                               .Move({x, height, -0.2f}));
        }
    }
    throne.Add(Of(Material::Gem, Ellipsoid({0.065f, 0.08f, 0.04f}, 12), 0.2f).Move({0, 0.95f, -0.23f}));

    for (const float side : {-1.0f, 1.0f}) {
        const auto rail = [&](Material material, const std::vector<vec3>& line,
                              const std::vector<float>& radii) {
            throne.Add(Of(material, Horn(line, radii, 10)));
        };
        rail(Material::Gold,
             {{side * 0.38f, 0.27f, -0.27f},
              {side * 0.40f, 0.23f, 0.05f},
              {side * 0.40f, 0.22f, 0.26f},
              {side * 0.40f, 0.20f, 0.34f}},
             {0.045f, 0.055f, 0.062f, 0.045f});
        // The post ends at height -0.12, inside the gold slab of the seat, so the joint does not
        // show.
        rail(Material::Wood,
             {{side * 0.39f, 0.20f, 0.22f}, {side * 0.38f, 0.05f, 0.25f}, {side * 0.38f, -0.12f, 0.27f}},
             {0.035f, 0.042f, 0.05f});
        throne.Add(Of(Material::Gem, Ellipsoid({0.045f, 0.045f, 0.045f}, 12), 0.2f)
                       .Move({side * 0.40f, 0.245f, 0.30f}));
        // Lion's paws.
        for (const float z : {-0.24f, 0.27f})
            throne.Add(
                Of(Material::Gold, Ellipsoid({0.085f, 0.06f, 0.10f}, 12)).Move({side * 0.33f, -0.49f, z}));
        throne.Add(Of(Material::Gold, Ellipsoid({0.055f, 0.065f, 0.055f}, 12), 0.1f)
                       .Move({side * 0.37f, 0.74f, -0.29f}));
    }
    MeshFile mesh;
    // This path must match the one under which WriteThroneImages stores the colour texture.
    mesh.pieces.push_back({std::move(throne), "mesh/prop/gaddi/tex_gaddi_d.dds"});
    return mesh;
}

// Paints four columns of 16 pixels, one for each material. Brightness rises from 0.62 in row 0 to
// 1.12 in row 63, which is the range that the shading in uv.y chooses from.
void WriteThroneImages(Package& package) {
    constexpr std::array<eng::Color, kMaterials> colors{
        {{0.98f, 0.78f, 0.30f}, {0.74f, 0.13f, 0.22f}, {0.34f, 0.22f, 0.24f}, {0.28f, 0.86f, 0.95f}}};
    eng::Bitmap diffuse(64, 64), mask(64, 64);
    // Clamping matters because the brightest rows exceed 1: gold's red reaches 0.98 * 1.12, about
    // 1.10. Adding 0.5 rounds to the nearest value, and 255.5 still truncates to 255.
    const auto byte = [](float x) { return static_cast<std::uint8_t>(255 * eng::clamp01(x) + 0.5f); };
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x) {
            const auto material = static_cast<std::size_t>(x * kMaterials / 64);
            const eng::Color c = colors[material].scaled(0.62f + 0.5f * static_cast<float>(y) / 63);
            diffuse.at(x, y) = {byte(c.r), byte(c.g), byte(c.b), 255};
            // The red channel of the mask is full for gold alone, so the other materials are left
            // out of it.
            const std::uint8_t ranked = material == 0 ? 255 : 0;
            mask.at(x, y) = {ranked, 0, 0, 255};
        }
    }
    package.Image("mesh/prop/gaddi/tex_gaddi_d.dds", diffuse);
    package.Image("mesh/prop/gaddi/tex_gaddi_m.dds", mask);
}

} // namespace

/// Items that show a player's rank and wealth: rings, badges, and the throne.
void MakeRankItems(Package& package) {
    const std::string folder = "mesh/character/thirdperson/avatar/indie/";
    // The sign of side decides the name here and the bone inside RingMesh, so the two must keep
    // the same meaning.
    for (const float side : {-1.0f, 1.0f}) {
        const char* end = side < 0 ? "_indie_l_lod0" : "_indie_r_lod0";
        package.Mesh(folder + "ring/mesh_ring01" + end, RingMesh(side, Tone::Gold, Tone::Red, 8));
        package.Mesh(folder + "ring/mesh_ring07" + end, RingMesh(side, Tone::White, Tone::Blue, 6));
    }
    package.Mesh(folder + "badge/mesh_badge08_lod0", BadgeMesh(Tone::Gold, Tone::Red, Tone::Gold, 5));
    package.Mesh(folder + "badge/mesh_badge01_lod0", BadgeMesh(Tone::Steel, Tone::Blue, Tone::White, 6));
    package.Mesh(folder + "badge/mesh_badge12_lod0", BadgeMesh(Tone::Gold, Tone::Blue, Tone::White, 8));
    package.Mesh("mesh/prop/gaddi/gaddi", ThroneMesh());
    WriteThroneImages(package);
}

} // namespace sample
