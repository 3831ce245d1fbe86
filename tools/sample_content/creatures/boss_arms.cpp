/*
 * Models the weapons and shoulder pieces of bosses from simple solids and lists them in a table.
 * Every builder in the table takes two tones and a growth number and returns one finished `Shape`,
 * so that all fit the same function field; some ignore the number. A builder starts with its base
 * part and adds the others to it. `BossArms` hands out the table without building anything, so a
 * shape arises only when a caller runs an entry's builder.
 */
#include "engine/space.h"
#include "tools/sample_content/creatures/bosses.h"
#include "tools/sample_content/creatures/modelling.h"
#include "tools/sample_content/weapons/gun_parts.h"

#include <array>
#include <cmath>

/// Boss weapons. Each has its mount at the origin and points along +z; arms fill a cuff of 0.3 m.
namespace sample {

namespace {

using glm::vec2;
using glm::vec3;

/// A rotating ring of barrels.
Shape Minigun(Tone body, Tone accent, int grown) {
    // Growth 1 gives size 1.0 and length 0.95, growth 3 gives 1.2 and 1.14. The factor goes into
    // single measures, so the depth of the housing and the block below the gun stay the same.
    const float size = 0.9f + 0.1f * static_cast<float>(grown), length = 0.95f * size;
    Shape gun = Tube(0.25f * size, 0.34f, {0, 0, -0.04f}, body, 16);
    gun.Add(Tube(0.27f * size, 0.07f, {0, 0, 0.14f}, accent, 16));
    const int barrels = 4 + grown;
    for (int i = 0; i < barrels; ++i) {
        // Growth 1 to 3 gives five to seven barrels, spread evenly over the circle. The first
        // stands at the top, since the sine is 0 and the cosine 1 there.
        const float turn = eng::kTwoPi * static_cast<float>(i) / static_cast<float>(barrels);
        gun.Add(Tube(0.058f * size, length,
                     {0.14f * size * std::sin(turn), 0.14f * size * std::cos(turn), 0.26f}, Tone::Slate, 8));
    }
    // The rings sit at a share of the barrels' length and so move along when it grows: with length
    // 0.95 they are at z 0.77 and 1.10. The front one takes the accent tone.
    for (const float at : {0.62f, 0.96f})
        gun.Add(
            Tube(0.225f * size, 0.06f, {0, 0, 0.26f + (at - 0.08f) * length}, at > 0.9f ? accent : body, 16));
    gun.Add(Block({0.3f, 0.3f, 0.34f}, {0, -0.3f, 0.05f}, accent, 0.05f));
    return gun;
}

/// One wide barrel that fires rockets.
Shape RocketArm(Tone body, Tone accent, int grown) {
    const float size = 0.92f + 0.1f * static_cast<float>(grown);
    // Pairs of radius and distance along the barrel. The last point steps back from 1.04 to 1.02
    // and inward, which gives the muzzle a rim with an opening.
    const std::array<vec2, 8> tube{{{0.16f, 0},
                                    {0.26f, 0.04f},
                                    {0.26f, 0.26f},
                                    {0.20f, 0.34f},
                                    {0.20f, 0.80f},
                                    {0.28f, 0.94f},
                                    {0.28f, 1.04f},
                                    {0.19f, 1.02f}}};
    Shape gun = Turned(tube, {0, 0, -0.05f}, body, 16);
    gun.Add(Tube(0.27f, 0.09f, {0, 0, 0.08f}, accent, 16));
    const std::array<vec2, 4> tip{{{0.15f, 0}, {0.14f, 0.12f}, {0.07f, 0.25f}, {0, 0.28f}}};
    // The tip's base of 0.15 fits the opening of 0.19. It ends at 0.86 + 0.28 = 1.14, ahead of the
    // muzzle at 0.99, so the rocket shows.
    gun.Add(Turned(tip, {0, 0, 0.86f}, Tone::Red, 14));
    // Three fins for growth 1, at 0, 120 and 240 degrees; five for growth 3, 72 degrees apart.
    for (int fin = 0; fin < 2 + grown; ++fin) {
        const std::array<vec2, 4> outline{{{0.34f, 0.18f}, {0.72f, 0.18f}, {0.60f, 0.32f}, {0.40f, 0.32f}}};
        gun.Add(SideCut(outline, 0.05f, accent, 0.015f)
                    .Turn({0, 0, 360 * static_cast<float>(fin) / static_cast<float>(2 + grown)}));
    }
    return gun.Scale(vec3(size));
}

/// A box of small rockets on a shoulder.
Shape ShoulderPod(Tone body, Tone accent, int grown) {
    Shape pod = Block({0.42f, 0.40f, 0.52f}, {0, 0.2f, 0}, body, 0.08f);
    pod.Add(Block({0.46f, 0.09f, 0.42f}, {0, 0.2f, -0.02f}, accent, 0.03f));
    const int columns = grown > 2 ? 3 : 2;
    for (int column = 0; column < columns; ++column) {
        for (const float y : {0.11f, 0.29f}) {
            // Centres the columns on x = 0: two lie at -0.09 and 0.09, three at -0.12, 0 and 0.12.
            // With two rows that makes four or six rockets.
            const float x = 0.36f / static_cast<float>(columns) *
                            (static_cast<float>(column) - 0.5f * static_cast<float>(columns - 1));
            const std::array<vec2, 3> tip{{{0.055f, 0}, {0.05f, 0.06f}, {0, 0.12f}}};
            pod.Add(Tube(0.07f, 0.05f, {x, y, 0.24f}, Tone::Slate, 7));
            pod.Add(Turned(tip, {x, y, 0.27f}, Tone::Red, 7));
        }
    }
    return pod;
}

/// Fins and a dish that rise above the head.
Shape BackRack(Tone body, Tone accent, int) {
    Shape rack = Block({0.9f, 0.2f, 0.26f}, {0, 0.1f, -0.1f}, body, 0.07f);
    for (const float side : {-1.0f, 1.0f}) {
        // The profile runs out to the rim and back to radius 0 at a depth of 0.16, so the dish is
        // hollow in front.
        const std::array<vec2, 6> dish{
            {{0.06f, 0}, {0.10f, 0.10f}, {0.22f, 0.16f}, {0.28f, 0.26f}, {0.24f, 0.25f}, {0, 0.16f}}};
        rack.Add(Turned(dish, {0, 0, 0}, accent, 14).Turn({-32, 0, 0}).Move({side * 0.32f, 0.36f, -0.05f}));
        rack.Add(Horn({{side * 0.5f, 0.1f, -0.1f}, {side * 0.62f, 0.5f, -0.2f}, {side * 0.7f, 0.86f, -0.32f}},
                      {0.07f, 0.05f, 0.008f}, 8)
                     .Paint(accent));
    }
    return rack;
}

/// A tank with a wide nozzle.
Shape Sprinkler(Tone body, Tone accent, int grown) {
    const float size = 0.95f + 0.1f * static_cast<float>(grown);
    const std::array<vec2, 7> nozzle{{{0.20f, 0},
                                      {0.22f, 0.1f},
                                      {0.13f, 0.3f},
                                      {0.13f, 0.6f},
                                      {0.30f, 0.92f},
                                      {0.32f, 1.0f},
                                      {0.22f, 0.96f}}};
    Shape gun = Turned(nozzle, {0, 0, 0}, body, 16);
    for (const float z : {0.34f, 0.46f}) gun.Add(Tube(0.17f, 0.06f, {0, 0, z}, accent, 14));
    for (const float side : {-1.0f, 1.0f})
        gun.Add(Ellipsoid({0.17f, 0.17f, 0.28f}, 14).Paint(Tone::Green).Move({side * 0.26f, 0.22f, 0.16f}));
    gun.Add(Ellipsoid({0.14f, 0.14f, 0.06f}, 12).Paint(Tone::Green).Move({0, 0, 0.95f}));
    return gun.Scale(vec3(size));
}

/// A saw as long as an arm.
Shape Saw(Tone body, Tone accent, int) {
    Shape saw = Tube(0.25f, 0.3f, {0, 0, -0.04f}, body, 14);
    std::vector<vec2> outline;
    constexpr int kTeeth = 7;
    // The outline is one closed loop of z and y: forward along the lower teeth, around the nose
    // and back along the upper teeth. That is why the second loop counts down; counting up would
    // make the edge cross itself.
    for (int i = 0; i < kTeeth; ++i) {
        const float z = 0.25f + 0.14f * static_cast<float>(i);
        outline.insert(outline.end(), {{z, -0.15f}, {z + 0.10f, -0.24f}});
    }
    outline.insert(outline.end(), {{1.28f, -0.10f}, {1.34f, 0.02f}, {1.26f, 0.13f}});
    for (int i = kTeeth - 1; i >= 0; --i) {
        const float z = 0.25f + 0.14f * static_cast<float>(i);
        outline.insert(outline.end(), {{z + 0.08f, 0.24f}, {z, 0.15f}});
    }
    saw.Add(SideCut(outline, 0.07f, Tone::Steel, 0.02f));
    saw.Add(Block({0.13f, 0.16f, 0.95f}, {0, 0, 0.62f}, accent, 0.05f));
    return saw;
}

/// A staff's head: a crystal held by three claws.
Shape CrystalCannon(Tone body, Tone accent, int) {
    Shape gun = Tube(0.24f, 0.36f, {0, 0, -0.04f}, body, 14);
    const std::array<vec2, 5> crystal{{{0, 0}, {0.14f, 0.14f}, {0.17f, 0.34f}, {0.10f, 0.70f}, {0, 0.86f}}};
    gun.Add(Turned(crystal, {0, 0, 0.28f}, accent, 6));
    for (int claw = 0; claw < 3; ++claw) {
        // 30 degrees plus 120 for each claw, in radians: 30, 150 and 270, so one claw holds from
        // below.
        const float turn = 0.5235988f + 2.0943951f * static_cast<float>(claw);
        const vec3 out(std::cos(turn), std::sin(turn), 0);
        // Bows from 0.18 out to 0.32 and back to 0.17, around a crystal whose widest radius is
        // 0.17.
        gun.Add(Horn({out * 0.18f + vec3(0, 0, 0.2f), out * 0.32f + vec3(0, 0, 0.5f),
                      out * 0.17f + vec3(0, 0, 0.85f)},
                     {0.075f, 0.06f, 0.01f}, 8)
                    .Paint(Tone::Gold));
    }
    return gun;
}

Shape SpikedPad(Tone body, Tone accent, int) {
    Shape pad = Ellipsoid({0.36f, 0.24f, 0.36f}, 16).Paint(body).Move({0, 0.02f, 0});
    for (int i = 0; i < 5; ++i) {
        const float turn = 1.2566371f * static_cast<float>(i);
        // The first spike stands upright. The others lean out at 72, 144, 216 and 288 degrees
        // around it, so none leans straight ahead along z.
        const vec3 direction(i == 0 ? 0 : 0.55f * std::sin(turn), 0.9f, i == 0 ? 0 : 0.55f * std::cos(turn));
        pad.Add(Horn({direction * 0.18f, direction * 0.34f, direction * 0.52f}, {0.09f, 0.065f, 0.008f}, 8)
                    .Paint(accent));
    }
    return pad;
}

/// For human-sized creatures.
Shape SmallMinigun(Tone body, Tone accent, int) { return Minigun(body, accent, 1).Scale(vec3(0.5f)); }
Shape Bomb(Tone body, Tone accent, int) {
    Shape bomb = Ellipsoid({0.11f, 0.11f, 0.11f}, 14).Paint(body).Move({0, 0, 0.16f});
    // Slightly wider than the ball's 0.11 and centred on it, from z 0.145 to 0.175 around 0.16; an
    // equal radius would sink into the surface.
    bomb.Add(Tube(0.116f, 0.03f, {0, 0, 0.145f}, accent, 14));
    return bomb.Add(Cylinder(0.035f, 0.05f, 10).Paint(accent).Move({0, 0.12f, 0.16f}));
}

// Static data, so the span from `BossArms` stays valid for the whole run. The number matters just
// to builders that name their third parameter: Minigun, RocketArm, ShoulderPod and Sprinkler.
constexpr BossArm kArms[] = {
    {"ba01armlt_001", "ba01armlt_001", Minigun, Tone::Steel, Tone::Gold, 1},
    {"ba01armlt_002", "ba01armlt_002", Minigun, Tone::White, Tone::Orange, 2},
    {"ba01armlt_003", "ba01armlt_003", Minigun, Tone::Red, Tone::Gold, 3},
    {"ba01armrt_001", "ba01armrt_001", RocketArm, Tone::Steel, Tone::Gold, 1},
    {"ba01armrt_002", "ba01armrt_002", RocketArm, Tone::White, Tone::Orange, 2},
    {"ba01armrt_003", "ba01armrt_003", RocketArm, Tone::Red, Tone::Gold, 3},
    {"ba01armhlt_002", "ba01armhlt_002", ShoulderPod, Tone::White, Tone::Gold, 2},
    {"ba01armhlt_003", "ba01armhlt_003", ShoulderPod, Tone::Slate, Tone::Red, 3},
    {"ba01armhrt_002", "ba01armhrt_002", ShoulderPod, Tone::White, Tone::Gold, 2},
    {"ba01armhrt_003", "ba01armhrt_003", ShoulderPod, Tone::Slate, Tone::Red, 3},
    {"ba01armhmt_003", "ba01armhmt_003", BackRack, Tone::Slate, Tone::Gold, 3},
    {"ba02armrt_001", "ba02armrt_001", Sprinkler, Tone::Cream, Tone::Orange, 1},
    {"ba02armrt_002", "ba02armrt_002", Sprinkler, Tone::Slate, Tone::Orange, 2},
    {"ba03armlt_001", "ba03armlt_001", Saw, Tone::Slate, Tone::Red, 1},
    {"ba03armrt_001", "ba03armrt_001", RocketArm, Tone::Slate, Tone::Gold, 1},
    {"ba03armhlt_001", "ba03armhlt_001", SpikedPad, Tone::Slate, Tone::Gold, 1},
    {"ba03armhrt_001", "ba03armhrt_001", SpikedPad, Tone::Slate, Tone::Gold, 1},
    {"ba03armhmt_001", "ba03armhmt_001", BackRack, Tone::Slate, Tone::Orange, 2},
    {"ba04armlt_001", "ba04armlt_001", CrystalCannon, Tone::White, Tone::Teal, 1},
    {"ba04armrt_001", "ba04armrt_001", CrystalCannon, Tone::White, Tone::Violet, 1},
    {"ba04armhlt_001", "ba04armhlt_001", SpikedPad, Tone::White, Tone::Teal, 1},
    {"ba04armhrt_001", "ba04armhrt_001", SpikedPad, Tone::White, Tone::Teal, 1},
    {"ba01monster_machinegun", "ba01monster_machinegun_001", SmallMinigun, Tone::Steel, Tone::Blue, 1},
    {"ba03monster_grenade_001", "ba03monster_grenade_001", Bomb, Tone::Black, Tone::Gold, 1},
};

} // namespace

std::span<const BossArm> BossArms() { return kArms; }

} // namespace sample
