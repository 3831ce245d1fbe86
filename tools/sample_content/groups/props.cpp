/*
 * Builds the battle props from code and stores them under the ids of a table. Rounded, merged
 * forms are described as an SdfModel and turned into a surface at the end. Simple or thin ones are
 * put together from primitives, and the flag is written vertex by vertex. All take their colours
 * from the shared palette through a Tone. The table pairs an id with a function that takes no
 * arguments, which lets the models be built in parallel before they are stored in order.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/in_parallel.h"
#include "tools/sample_content/maps/arena.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/shapes/sdf_model.h"

#include "engine/space.h"

#include <array>
#include <cmath>

/// Battle props: chests, supplies, traps, targets, gates and flags. Their base is at y = 0.
namespace sample {

namespace {

/// A point on a circle, `degrees` from the front to the right.
glm::vec3 Round(float degrees, float radius, float height) {
    // Zero degrees lies on +z and 90 on +x: with radius 0.2, 90 degrees gives (0.2, height, 0).
    const float turn = glm::radians(degrees);
    return {std::sin(turn) * radius, height, std::cos(turn) * radius};
}

/// A flower of metal that has opened around a glowing core: it heals nearby players.
Shape Beacon() {
    SdfModel sdf;
    sdf.Blend(0.015f).Part(Tone::Slate).Ball({0, 0.06f, 0}, {0.25f, 0.06f, 0.25f});
    sdf.Part(Tone::Steel).Ring({0, 0.075f, 0}, 0.2f, 0.028f);
    // Five petals, 72 degrees apart. Each leans out from radius 0.15 to 0.25 and then rises almost
    // straight to 0.27.
    for (int i = 0; i < 5; ++i) {
        const float at = 72 * static_cast<float>(i);
        sdf.Blend(0.006f).Part(Tone::White);
        sdf.Strand({Round(at, 0.15f, 0.1f), Round(at, 0.25f, 0.22f), Round(at, 0.27f, 0.36f)},
                   {0.045f, 0.052f, 0.018f});
        // Runs slightly closer to the axis than the petal, so the teal shows on its inner face.
        sdf.Part(Tone::Teal).Strand({Round(at, 0.2f, 0.16f), Round(at, 0.215f, 0.27f)}, {0.018f, 0.014f});
    }
    sdf.Part(Tone::Steel).Limb({0, 0.1f, 0}, 0.07f, {0, 0.2f, 0}, 0.045f);
    sdf.Part(Tone::Green).Ball({0, 0.36f, 0}, {0.105f, 0.125f, 0.105f});
    sdf.Part(Tone::White).Ring({0, 0.36f, 0}, 0.112f, 0.016f, {18, 0, 0});
    return PaintedSurface(sdf, 0.018f);
}

/// A white case with a green cross on every side.
Shape MedicineCase() {
    SdfModel sdf;
    sdf.Blend(0.008f).Part(Tone::White).Block({0, 0.2f, 0}, {0.3f, 0.2f, 0.2f}, 0.055f);
    // Blocks are given by centre and half extents. This band is 0.01 larger than the case to each
    // side, so it stands out instead of sinking into the white.
    sdf.Part(Tone::Green).Block({0, 0.205f, 0}, {0.31f, 0.024f, 0.21f}, 0.012f);
    // The front and back get a cross of two bars, the ends a steel knob. The bars reach z = 0.22,
    // past the band at 0.21.
    for (const float side : {-1.0f, 1.0f}) {
        sdf.Part(Tone::Green).Block({0, 0.215f, side * 0.2f}, {0.035f, 0.105f, 0.02f}, 0.01f);
        sdf.Block({0, 0.215f, side * 0.2f}, {0.105f, 0.035f, 0.02f}, 0.01f);
        sdf.Part(Tone::Steel).Ball({side * 0.31f, 0.2f, 0}, {0.02f, 0.05f, 0.06f});
    }
    sdf.Part(Tone::Green).Block({0, 0.4f, 0}, {0.03f, 0.018f, 0.1f}, 0.01f);
    sdf.Block({0, 0.4f, 0}, {0.1f, 0.018f, 0.03f}, 0.01f);
    sdf.Part(Tone::Slate)
        .Strand({{-0.1f, 0.4f, 0.1f}, {-0.07f, 0.465f, 0.1f}, {0.07f, 0.465f, 0.1f}, {0.1f, 0.4f, 0.1f}},
                {0.018f, 0.018f, 0.018f, 0.018f});
    return PaintedSurface(sdf, 0.019f);
}

/// An open crate with a row of fat cartridges.
Shape AmmunitionCase() {
    SdfModel sdf;
    sdf.Blend(0.006f).Part(Tone::Leaf).Block({0, 0.14f, 0}, {0.31f, 0.14f, 0.19f}, 0.035f);
    sdf.Part(Tone::Slate).Block({0, 0.275f, 0}, {0.32f, 0.022f, 0.2f}, 0.014f);
    sdf.Block({0, 0.035f, 0}, {0.32f, 0.03f, 0.2f}, 0.014f);
    sdf.Part(Tone::Gold).Block({0, 0.15f, 0.185f}, {0.11f, 0.045f, 0.018f}, 0.012f);
    for (int i = 0; i < 5; ++i) {
        // The cartridges stand 0.1 apart, from -0.2 to 0.2. At a radius of 0.042 that leaves a gap
        // of 0.016, which keeps them separate.
        const float x = -0.2f + 0.1f * static_cast<float>(i);
        // Starts below the crate's top at 0.28, so the lower end is hidden.
        sdf.Part(Tone::Gold).Limb({x, 0.25f, 0}, 0.042f, {x, 0.38f, 0}, 0.042f);
        sdf.Part(Tone::Orange).Limb({x, 0.415f, 0}, 0.034f, {x, 0.465f, 0}, 0.012f);
    }
    return PaintedSurface(sdf, 0.019f);
}

/// Open jaws around a plate.
Shape Snare() {
    SdfModel sdf;
    sdf.Blend(0.006f).Part(Tone::Steel).Ring({0, 0.035f, 0}, 0.23f, 0.03f);
    sdf.Part(Tone::Orange).Ball({0, 0.035f, 0}, {0.12f, 0.03f, 0.12f});
    sdf.Part(Tone::Slate).Limb({-0.24f, 0.035f, 0}, 0.034f, {0.24f, 0.035f, 0}, 0.034f);
    for (int i = 0; i < 14; ++i) {
        // Teeth are 25.7 degrees apart. The half step puts gaps at the front and back and a tooth
        // at each side, at 90 and 270 degrees.
        const float at = 360.0f / 14 * (static_cast<float>(i) + 0.5f);
        // A tooth leans inwards, from radius 0.23 on the ring to a thin tip at 0.185.
        sdf.Part(Tone::White).Limb(Round(at, 0.23f, 0.05f), 0.026f, Round(at, 0.185f, 0.135f), 0.006f);
    }
    for (const float side : {-1.0f, 1.0f})
        sdf.Part(Tone::Red).Ball({side * 0.265f, 0.045f, 0}, {0.045f, 0.042f, 0.045f});
    return PaintedSurface(sdf, 0.0155f);
}

/// Planks and golden bands under a round lid.
Shape TreasureChest() {
    SdfModel sdf;
    sdf.Blend(0.006f).Part(Tone::Wood).Block({0, 0.16f, 0}, {0.38f, 0.16f, 0.25f}, 0.03f);
    // The upper half of a cylinder lying along x, as a field that is negative inside. `grow`
    // inflates the curve and the ends, which gives the bands a slightly larger copy of the same
    // lid.
    const auto lid = [](float grow) {
        // Captures by value, because the function is used after `lid` has returned.
        return [=](const glm::vec3& p) {
            // The factor flattens the arch: its top is 0.25 / 1.12 = 0.223 above the rim at 0.335
            // instead of 0.25.
            const float round = glm::length(glm::vec2((p.y - 0.335f) * 1.12f, p.z)) - 0.25f - grow;
            // The largest of the distances is the intersection: inside the curve, between the ends
            // and above the rim.
            return std::max({round, std::fabs(p.x) - 0.38f - grow, 0.335f - p.y});
        };
    };
    // Encloses the lid and its bands. The bands are the highest, at 0.335 + 0.268 / 1.12 = 0.574.
    const glm::vec3 low(-0.42f, 0, -0.3f), high(0.42f, 0.62f, 0.3f);
    sdf.Part(Tone::Wood).Field(lid(0), low, high);
    for (const float x : {-0.27f, 0.27f}) {
        sdf.Part(Tone::Gold)
            .Field(
                [=, top = lid(0.018f)](const glm::vec3& p) {
                    // A box around the chest's body, from the floor to the rim and 0.018 beyond
                    // its front and back, as far as the lid is grown. Its x is not used.
                    const glm::vec3 out = glm::abs(p - glm::vec3(0, 0.165f, 0)) - glm::vec3(1, 0.17f, 0.268f);
                    // The minimum joins lid and box into one outline, and the maximum cuts a slice
                    // 0.084 wide out of it.
                    return std::max(std::min(top(p), std::max(out.y, out.z)), std::fabs(p.x - x) - 0.042f);
                },
                low, high);
    }
    sdf.Part(Tone::Gold).Block({0, 0.335f, 0}, {0.395f, 0.024f, 0.265f}, 0.012f);
    sdf.Block({0, 0.02f, 0}, {0.395f, 0.022f, 0.265f}, 0.012f);
    sdf.Block({0, 0.33f, 0.265f}, {0.062f, 0.075f, 0.028f}, 0.018f);
    sdf.Part(Tone::Black).Ball({0, 0.335f, 0.295f}, {0.016f, 0.022f, 0.012f});
    return PaintedSurface(sdf, 0.0205f);
}

/// A heap of coins and gems that players carry away.
Shape Gold() {
    Shape heap = Ellipsoid({0.27f, 0.15f, 0.24f}, 18).Move({0, 0.015f, 0}).Paint(Tone::Gold);
    for (int i = 0; i < 52; ++i) {
        const auto n = static_cast<float>(i);
        // Coins go from the rim to the top. The square root spreads them evenly over the area:
        // coin 0 lies at 0.31, coin 26 at 0.219 and the last one at 0.043.
        const float out = 0.31f * std::sqrt(1 - n / 52);
        // Follows a dome over that distance, so the height grows steadily from 0.012 at the rim to
        // almost 0.187.
        const float height = 0.012f + 0.175f * (1 - std::pow(out / 0.31f, 2.0f));
        heap.Add(Cylinder(0.058f, 0.021f, 14, 0.005f)
                     .Turn({34 * std::cos(n * 2.4f), 0, 34 * std::sin(n * 1.7f)})
                     .Move(Round(n * 137.5f, out, height))
                     .Paint(Tone::Gold));
    }
    const std::array<Tone, 3> gems{Tone::Red, Tone::Blue, Tone::Green};
    for (std::size_t i = 0; i < gems.size(); ++i) {
        // The outline of a gem as radius and height, from the lower tip over the widest point to
        // the flat top. It starts and ends at radius 0, which closes it.
        const std::array<glm::vec2, 4> cut{{{0, -0.055f}, {0.045f, 0}, {0.03f, 0.028f}, {0, 0.028f}}};
        heap.Add(Lathe(cut, 7)
                     .Turn({18, 0, 12})
                     .Move(Round(30 + 120 * static_cast<float>(i), 0.14f, 0.2f))
                     .Paint(gems[i]));
    }
    return heap;
}

// A post on a flat foot, with two struts that meet it at a height of 0.42.
Shape TargetStand() {
    SdfModel sdf;
    sdf.Blend(0.01f).Part(Tone::Slate).Ball({0, 0.035f, 0}, {0.26f, 0.045f, 0.2f});
    sdf.Part(Tone::Wood).Limb({0, 0.05f, 0}, 0.04f, {0, 0.9f, 0}, 0.034f);
    for (const float side : {-1.0f, 1.0f}) sdf.Limb({side * 0.17f, 0.05f, 0}, 0.028f, {0, 0.42f, 0}, 0.026f);
    // Cuts away what lies below the floor, where p.y is negative: the foot reaches down to 0.035 -
    // 0.045 = -0.01. Without blending the cut stays sharp.
    sdf.Subtract().Blend(0).Field([](const glm::vec3& p) { return p.y; }, {}, {});
    return PaintedSurface(sdf, 0.019f);
}

/// Rings of red and white, the centre at the origin of the upper half.
Shape Target() {
    Shape target;
    const std::array<Tone, 5> rings{Tone::Slate, Tone::White, Tone::Red, Tone::White, Tone::Red};
    const std::array<float, 5> radii{0.37f, 0.345f, 0.26f, 0.175f, 0.09f};
    for (std::size_t i = 0; i < rings.size(); ++i) {
        // Smaller discs are thicker, so each one stands out 0.006 from the one around it on both
        // faces. With equal thickness the faces would coincide and flicker.
        const float thick = 0.05f + 0.012f * static_cast<float>(i);
        target.Add(Cylinder(radii[i], thick, 28, 0.008f).Turn({90, 0, 0}).Paint(rings[i]));
    }
    // Raised by the largest radius, so the lower edge touches y = 0.
    return target.Move({0, 0.37f, 0.02f});
}

/// One leaf of a gate, 2.3 wide, its lock at the inner edge. `side` is -1 for the left one.
Shape GateLeaf(float side) {
    Shape gate;
    for (int i = 0; i < 6; ++i) {
        // Planks are 0.38 apart but 0.392 wide, so they overlap and leave no slits. They are
        // tallest at the inner edge: on the left leaf 2.49 at x = 0.95 and 2.32 at x = -0.95.
        const float x = -0.95f + 0.38f * static_cast<float>(i),
                    height = 2.5f - 0.09f * std::fabs(x - side * -1.1f);
        gate.Add(Box({0.392f, height, 0.14f}, 0.03f).Move({x, height / 2, 0}).Paint(Tone::Wood));
    }
    for (const float y : {0.45f, 1.25f, 2.0f}) {
        gate.Add(Box({2.3f, 0.16f, 0.2f}, 0.03f).Move({0, y, 0}).Paint(Tone::Slate));
        for (int i = 0; i < 6; ++i) {
            // The crossbars end at 0.1 to either side, so rivets centred at 0.105 stand out on
            // both faces.
            for (const float face : {-0.105f, 0.105f}) {
                gate.Add(Ellipsoid({0.045f, 0.045f, 0.03f}, 8)
                             .Move({-0.95f + 0.38f * static_cast<float>(i), y, face})
                             .Paint(Tone::Steel));
            }
        }
    }
    // The left leaf has its inner edge at +x, hence the reversed sign.
    gate.Add(Box({0.2f, 0.42f, 0.24f}, 0.04f).Move({-side * 1.02f, 1.25f, 0}).Paint(Tone::Gold));
    return gate;
}

/// Three poles of one map in one mesh, as far apart as the battle expects.
Shape FlagPoles() {
    Shape poles;
    // Each circle has a waypoint at its centre. Bots can't find a path to a solid pole that isn't on a
    // waypoint.
    for (const glm::vec2& circle : PlanOf(Layout::Yard).circles) {
        // The plan is flat: its y is the z of the world.
        const glm::vec3 at(circle.x, 0, circle.y);
        const std::array<glm::vec2, 7> foot{{{0.62f, 0},
                                             {0.62f, 0.1f},
                                             {0.5f, 0.16f},
                                             {0.3f, 0.2f},
                                             {0.24f, 0.34f},
                                             {0.12f, 0.4f},
                                             {0.09f, 0.42f}}};
        poles.Add(Lathe(foot, 20).Move(at).Paint(Tone::Stone));
        // Reaches from 0.35 to 4.45, so that its ends are hidden in the foot and in the ball.
        poles.Add(Cylinder(0.065f, 4.1f, 12).Move(at + glm::vec3(0, 2.4f, 0)).Paint(Tone::Steel));
        poles.Add(Ellipsoid({0.13f, 0.13f, 0.13f}, 14).Move(at + glm::vec3(0, 4.47f, 0)).Paint(Tone::Gold));
    }
    return poles;
}

/// A flag that waves along +x, its pole at the origin: cloth between two golden borders.
Shape Flag(Tone cloth) {
    constexpr int kAcross = 14, kDown = 4;
    struct Strip {
        float from, to;
        Tone tone;
    };
    Shape flag;
    // The strips don't share vertices, though their edges coincide. A vertex has a single texture
    // coordinate, and a shared one would smear the colours from one tone to the next.
    for (const Strip& strip :
         {Strip{0, 0.1f, Tone::Gold}, Strip{0.1f, 0.9f, cloth}, Strip{0.9f, 1, Tone::Gold}}) {
        // The two faces lie 0.024 apart and have opposite normals, so the cloth is lit properly
        // from either side.
        for (const float face : {1.0f, -1.0f}) {
            // Indices of this grid start here, after the vertices of the grids before it.
            const auto first = static_cast<std::uint32_t>(flag.positions.size());
            for (int y = 0; y <= kDown; ++y) {
                for (int x = 0; x <= kAcross; ++x) {
                    const float u = static_cast<float>(x) / kAcross;
                    const float v = strip.from + (strip.to - strip.from) * static_cast<float>(y) / kDown;
                    // The wave grows with u, so the cloth stays still at the pole and swings most
                    // at the free end, which also sags by 0.12.
                    const float phase = u * 7.5f - v * 0.8f;
                    flag.positions.emplace_back(u * 1.9f, 4.25f - 1.2f * v - 0.12f * u * u,
                                                0.13f * std::sin(phase) * u + face * 0.012f);
                    flag.normals.push_back(
                        eng::normalizeSafe(glm::vec3(-0.5f * std::cos(phase) * u, 0, 1) * face));
                    // The middle of the tone's column among the palette's 16, so that neighbouring
                    // tones don't bleed in. The second coordinate moves along the column's shading
                    // with the wave.
                    flag.uv.emplace_back((static_cast<float>(strip.tone) + 0.5f) / 16,
                                         0.4f - 0.3f * std::sin(phase) * u);
                }
            }
            for (std::uint32_t y = 0; y < kDown; ++y) {
                for (std::uint32_t x = 0; x < kAcross; ++x) {
                    // A row has 15 vertices, one more than its cells, so the vertex below is 15
                    // further on.
                    const std::uint32_t at = first + y * (kAcross + 1) + x, below = at + kAcross + 1;
                    const std::array<std::uint32_t, 6> front{at, below, at + 1, at + 1, below, below + 1};
                    // The same two triangles wound the other way round, so that they face
                    // backwards.
                    const std::array<std::uint32_t, 6> back{at, at + 1, below, at + 1, below + 1, below};
                    for (const std::uint32_t corner : face > 0 ? front : back)
                        flag.triangles.push_back(corner);
                }
            }
        }
    }
    return flag;
}

// A plain function pointer, so a model that needs an argument is wrapped in a lambda without
// captures.
struct Prop {
    const char* id;
    Shape (*model)();
};
constexpr Prop kProps[] = {
    {"mesh/prop/energy/energy", Beacon},
    {"mesh/prop/energy/capsule", MedicineCase},
    {"mesh/prop/bullet/bullet", AmmunitionCase},
    {"mesh/prop/snare/snare", Snare},
    {"mesh/prop/treasurechest/treasurechest_01", TreasureChest},
    {"mesh/prop/treasurechest/statictreasurechest_01", TreasureChest},
    {"mesh/prop/treasurechest/gold_01", Gold},
    {"mesh/prop/guntarget/obbase", TargetStand},
    {"mesh/prop/guntarget/obtarger06", Target},
    {"mesh/prop/gate/novdoorwood_l", [] { return GateLeaf(-1); }},
    {"mesh/prop/gate/novdoorwood_r", [] { return GateLeaf(1); }},
    {"mesh/scene/level7/flag_pole", FlagPoles},
    {"mesh/scene/level7/flag_blue", [] { return Flag(Tone::Blue); }},
    {"mesh/scene/level7/flag_red", [] { return Flag(Tone::Red); }},
};

} // namespace

void MakeProps(Package& package) {
    // The models share no state that changes, so they can be built side by side. The package is
    // filled afterwards, in the order of the table.
    const auto models = InParallel(std::size(kProps), [](std::size_t i) { return kProps[i].model(); });
    for (std::size_t i = 0; i < std::size(kProps); ++i) package.Mesh(kProps[i].id, PaletteMesh(*models[i]));
}

} // namespace sample
