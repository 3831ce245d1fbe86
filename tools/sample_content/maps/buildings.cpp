/*
 * Builds houses, landmarks and props out of simple solids. Small helpers make a painted piece by
 * turning a profile, cutting a plate, or placing a block or bar, and the public functions add such
 * pieces to one Shape, which they return by value. Pieces often overlap or sink into each other a
 * little, so that no gap shows where they meet. Tones are entries of a palette, so the same
 * building changes its colours with the look. Shining has to follow the paint, because it shifts
 * the texture coordinates of a painted piece.
 */
#include "tools/sample_content/maps/buildings.h"

#include "engine/space.h"
#include "tools/sample_content/maps/lights.h"
#include "tools/sample_content/maps/plants.h"

#include <array>
#include <cmath>
#include <span>

namespace sample {

namespace {

// Each point of the profile is a radius and a height, and the profile turns around the y axis. The
// list lives until the call ends, which is long enough for the span.
Shape Turned(std::initializer_list<glm::vec2> profile, int sides, Tone tone) {
    return Lathe(std::span(profile.begin(), profile.size()), sides).Paint(tone);
}

// The outline lies in the x-y plane and the thickness runs along z. Pieces that should face
// another way are turned afterwards.
Shape Sheet(std::initializer_list<glm::vec2> outline, float thickness, Tone tone, float bevel = 0.04f) {
    return Plate(std::span(outline.begin(), outline.size()), thickness, bevel).Paint(tone);
}

/// Without a bevel it needs a quarter of the triangles.
Shape Block(const glm::vec3& size, const glm::vec3& foot, Tone tone, float bevel = 0) {
    // The box is centred on the origin, so half its height lifts it until `foot` is the middle of
    // its underside.
    return Box(size, bevel).Paint(tone).Move(foot + glm::vec3(0, size.y / 2, 0));
}

/// A bar between two points.
Shape Bar(const glm::vec3& from, const glm::vec3& to, float thickness, Tone tone) {
    // The box is made with its length along z, turned until z points from one end to the other,
    // and then moved to the middle between both ends. Swapped ends give the same bar.
    const glm::vec3 along = to - from;
    Shape bar = Box({thickness, thickness, glm::length(along)}, 0).Paint(tone);
    // A direction within about 8 degrees of the vertical is almost parallel to the usual up
    // vector, which would leave the rotation undefined or unsteady. The x axis takes its place
    // there.
    const glm::vec3 up = std::abs(along.y) > 0.99f * glm::length(along) ? eng::kRight : eng::kUp;
    const glm::quat turn = eng::lookRotation(along, up);
    for (glm::vec3& point : bar.positions) point = turn * point;
    // Normals turn with the points but are not moved, since they are directions.
    for (glm::vec3& normal : bar.normals) normal = turn * normal;
    return bar.Move((from + to) * 0.5f);
}

/// A ring around the z axis with a square cross-section.
Shape Hoop(float radius, float width, Tone tone) {
    constexpr int kSides = 28;
    const float in = radius - width / 2, out = radius + width / 2, half = width / 2;
    // The first corner is repeated at the end to close the square, so five points make four faces.
    // With radius 10.5 and width 0.36 the ring reaches from 10.32 to 10.68.
    const std::array<glm::vec2, 5> section{
        {{out, -half}, {out, half}, {in, half}, {in, -half}, {out, -half}}};
    // Each of the 4 faces has 28 quads of 6 indices, so the first 672 indices are kept. The discs
    // behind them would fill the hole of the ring.
    Shape hoop = Lathe(section, kSides);
    // The discs that close the ends of other lathed shapes come last.
    hoop.triangles.resize(6 * (section.size() - 1) * kSides);
    // The normals are computed again because the set of triangles has changed.
    SmoothNormals(hoop);
    return hoop.Paint(tone).Turn({90, 0, 0});
}

// The angle of the i-th of `count` even steps around a circle, in radians for sin and cos.
// Shape::Turn takes degrees instead.
float Step(int i, int count) { return eng::kTwoPi * static_cast<float>(i) / static_cast<float>(count); }

} // namespace

// Plinth, posts, windows and doors have fixed sizes and just their places follow `size`, so a
// larger house gets longer walls between them, not larger windows.
Shape House(const glm::vec3& size) {
    const glm::vec3 half = size * 0.5f;
    Shape house = Block(size, {0, 0, 0}, Tone::Cream, 0.04f);
    house.Add(Block({size.x + 0.24f, 0.7f, size.z + 0.24f}, {0, 0, 0}, Tone::Stone));
    house.Add(Block({size.x + 0.2f, 0.26f, size.z + 0.2f}, {0, size.y - 0.3f, 0}, Tone::Wood));
    for (const float x : {-1.0f, 1.0f}) {
        for (const float z : {-1.0f, 1.0f})
            house.Add(Block({0.36f, size.y - 0.7f, 0.36f}, {x * half.x, 0.7f, z * half.z}, Tone::Wood));
        // Lit windows on the long sides, a door at each end.
        for (const float z : {-0.27f, 0.27f}) {
            // The frame's centre lies 0.01 outside the wall, so about half of its thickness shows.
            const glm::vec3 at(x * (half.x + 0.01f), 1.25f, z * size.z);
            house.Add(Block({0.18f, 1.3f, 1.3f}, at, Tone::Wood));
            // The pane is 0.06 thicker than its frame and stands out 0.03 on each side. Raised by
            // 0.14, it leaves an equal border above and below: 1.3 - 1.02 = 2 * 0.14.
            house.Add(Shining(Block({0.24f, 1.02f, 1.02f}, at + glm::vec3(0, 0.14f, 0), Tone::Gold)));
        }
        // Here x serves as the sign for the two ends along z, so each pass of the loop adds one
        // door.
        const glm::vec3 door(0, 0, x * (half.z + 0.04f));
        house.Add(Block({1.7f, 2.3f, 0.2f}, door, Tone::Stone));
        house.Add(Block({1.3f, 2.1f, 0.32f}, door, Tone::Wood));
    }
    // The roof rises 0.62 for each unit towards the middle. A house 8 wide has its eaves at 4.6
    // and a ridge of 2.85, and the gable below keeps the same slope up to 2.48.
    const float eave = half.x + 0.6f, ridge = 0.62f * eave;
    house.Add(Sheet({{-half.x, 0}, {half.x, 0}, {0, ridge * half.x / eave}}, size.z, Tone::Cream)
                  .Move({0, size.y, 0}));
    // The outline is an upside-down V with thickness, lower edge first. The extra unit of length
    // lets the roof hang over each gable by 0.5.
    house.Add(
        Sheet({{-eave, -0.3f}, {0, ridge - 0.02f}, {eave, -0.3f}, {eave, 0}, {0, ridge + 0.34f}, {-eave, 0}},
              size.z + 1, Tone::Red, 0.06f)
            .Move({0, size.y, 0}));
    return house.Add(Block({0.8f, 1.9f, 0.8f}, {half.x * 0.45f, size.y + 0.4f, half.z * 0.4f}, Tone::Stone));
}

Shape Fountain(float radius, float height) {
    // The profile climbs the outer wall, crosses the rim and drops to the basin's floor at 0.5. It
    // ends at radius 0, which closes the floor.
    Shape fountain = Turned({{radius, 0},
                             {radius, 0.62f},
                             {radius - 0.14f, 0.74f},
                             {radius - 0.5f, 0.74f},
                             {radius - 0.56f, 0.5f},
                             {0, 0.5f}},
                            20, Tone::Stone);
    // The water lies between the floor at 0.5 and the rim at 0.74. It is 0.01 wider than the
    // floor, so its edge is hidden in the wall.
    fountain.Add(Cylinder(radius - 0.55f, 0.06f, 20, 0.01f).Paint(Tone::Blue).Move({0, 0.56f, 0}));
    fountain.Add(
        Turned({{0.8f, 0.5f}, {0.42f, 1}, {0.34f, height * 0.7f}, {0, height * 0.72f}}, 10, Tone::Cream));
    // Both values are fractions, of the height and of the radius. With radius 4 and height 5 the
    // lower bowl is at 2.1 with radius 2, the upper one at 3.6 with radius 1.2.
    for (const auto& [level, reach] : {std::pair(0.42f, 0.5f), std::pair(0.72f, 0.3f)}) {
        const float y = level * height, r = reach * radius;
        fountain.Add(
            Turned({{0.3f, y - 0.34f}, {r, y}, {r, y + 0.14f}, {r - 0.14f, y + 0.14f}}, 16, Tone::Cream));
        fountain.Add(Cylinder(r - 0.12f, 0.05f, 16, 0).Paint(Tone::Blue).Move({0, y + 0.13f, 0}));
        // The bowl runs over, in thin bent streams.
        constexpr int kStreams = 11;
        // Each stream is two bars that share the point `bend`: a short one over the rim and a long
        // one down to y = 0.5. That is below the water's surface, which hides the lower end.
        for (int i = 0; i < kStreams; ++i) {
            const glm::vec3 out(std::sin(Step(i, kStreams)), 0, std::cos(Step(i, kStreams)));
            const glm::vec3 bend = out * (r + 0.2f) + glm::vec3(0, y - 0.1f, 0);
            fountain.Add(
                Shining(Bar(out * (r - 0.05f) + glm::vec3(0, y + 0.16f, 0), bend, 0.07f, Tone::Blue)));
            fountain.Add(Shining(Bar(bend, out * (r + 0.32f) + glm::vec3(0, 0.5f, 0), 0.06f, Tone::Blue)));
        }
    }
    return fountain.Add(
        Turned({{0.24f, height * 0.72f}, {0.12f, height * 0.9f}, {0.22f, height}, {0, height + 0.2f}}, 8,
               Tone::White));
}

// The outline scales with width and height, but the features stand out by fixed amounts whatever
// the size.
Shape StoneHead(const glm::vec3& size) {
    const float w = size.x, h = size.y, d = size.z;
    Shape head = Sheet({{-0.5f * w, 0},
                        {0.5f * w, 0},
                        {0.42f * w, 0.9f * h},
                        {0.3f * w, h},
                        {-0.3f * w, h},
                        {-0.42f * w, 0.9f * h}},
                       d, Tone::Stone, 0.12f);
    for (const float side : {-1.0f, 1.0f}) {
        // The same face is put on the front and the back. The blocks are centred on the surface,
        // so half of their depth shows: 0.25 for the nose, 0.15 for the brow and 0.04 for the
        // eyes.
        const float face = side * d / 2;
        head.Add(Block({0.86f * w, 0.12f * h, 0.3f}, {0, 0.7f * h, face}, Tone::Stone));
        head.Add(Block({0.2f * w, 0.3f * h, 0.5f}, {0, 0.42f * h, face}, Tone::Stone));
        head.Add(Block({0.44f * w, 0.07f * h, 0.24f}, {0, 0.24f * h, face}, Tone::Rock));
        for (const float eye : {-0.23f, 0.23f})
            head.Add(Block({0.16f * w, 0.08f * h, 0.08f}, {eye * w, 0.6f * h, face}, Tone::Black, 0.01f));
    }
    return head;
}

Shape MarketStall(const glm::vec3& size) {
    const glm::vec3 half = size * 0.5f;
    // The core takes half the width and carries the awning. What the lower block adds on both
    // sides forms the counters.
    Shape stall = Block({size.x * 0.5f, size.y - 0.35f, size.z}, {0, 0, 0}, Tone::Wood);
    stall.Add(Block({size.x, 0.95f, size.z}, {0, 0, 0}, Tone::Wood));
    stall.Add(Block({size.x + 0.16f, 0.12f, size.z + 0.16f}, {0, 0.93f, 0}, Tone::Cream));
    // Strips are about 0.9 wide. A stall 4.5 long gets 5 of them, each 1.02 wide because the
    // awning is 0.6 longer than the stall. A length under 0.45 rounds to no strips, and then
    // neither awning nor boards are added.
    const int strips = static_cast<int>(std::lround(size.z / 0.9f));
    const float width = (size.z + 0.6f) / static_cast<float>(strips), eave = half.x + 0.65f;
    for (int i = 0; i < strips; ++i) {
        // The middle of strip i, counted from 0.3 before the stall's end. In the example above
        // they run from -2.04 to 2.04.
        const float z = -half.z - 0.3f + width * (static_cast<float>(i) + 0.5f);
        stall.Add(
            Sheet({{-eave, -0.42f}, {0, 0.2f}, {eave, -0.42f}, {eave, -0.24f}, {0, 0.4f}, {-eave, -0.24f}},
                  width, i % 2 ? Tone::White : Tone::Red, 0.02f)
                .Move({0, size.y, z}));
    }
    // Boards along both counters, and goods in flat boxes.
    for (const float x : {-1.0f, 1.0f}) {
        for (int i = 0; i < strips; ++i) {
            // The boards share the number of strips but not the overhang, so they stay within the
            // stall. Each fills 0.78 of its step and leaves a gap to the next.
            const float z = size.z * ((static_cast<float>(i) + 0.5f) / static_cast<float>(strips) - 0.5f);
            stall.Add(Block({0.06f, 0.7f, 0.78f * size.z / static_cast<float>(strips)},
                            {x * half.x, 0.12f, z}, Tone::Rock));
        }
        for (const auto& [z, fruit] :
             {std::pair(-0.3f, Tone::Orange), std::pair(0.0f, Tone::Green), std::pair(0.3f, Tone::Violet)}) {
            // The height 1.05 is the top of the counter's slab, 0.93 + 0.12. Boxes at 0.76 of the
            // half width stand beside the core, which ends at 0.5.
            const glm::vec3 box(x * half.x * 0.76f, 1.05f, z * size.z);
            stall.Add(Block({0.4f, 0.12f, 1}, box, Tone::Cream));
            for (const float along : {-0.3f, 0.0f, 0.3f})
                stall.Add(
                    Ellipsoid({0.16f, 0.16f, 0.16f}, 6).Paint(fruit).Move(box + glm::vec3(0, 0.17f, along)));
        }
    }
    return stall;
}

// Two equal rims stand at z = -0.9 and 0.9, and the cabins hang between them from the same points
// where the spokes end.
Shape FerrisWheel() {
    constexpr float kRadius = 10.5f, kHub = 13;
    constexpr int kCabins = 12;
    Shape wheel;
    for (const float z : {-0.9f, 0.9f}) {
        wheel.Add(Hoop(kRadius, 0.36f, Tone::Red).Move({0, kHub, z}));
        wheel.Add(Hoop(kRadius * 0.6f, 0.2f, Tone::White).Move({0, kHub, z}));
        for (const float side : {-1.0f, 1.0f})
            wheel.Add(Bar({side * 5.2f, 0, z * 2.6f}, {0, kHub, z * 1.5f}, 0.6f, Tone::White));
    }
    for (int i = 0; i < kCabins; ++i) {
        const float turn = Step(i, kCabins);
        // The angle starts at the top and grows towards +x: cabin 0 is at the highest point, cabin
        // 3 at the height of the hub.
        const glm::vec3 out(std::sin(turn) * kRadius, std::cos(turn) * kRadius, 0), hub(0, kHub, 0);
        for (const float z : {-0.9f, 0.9f})
            wheel.Add(Bar(hub + glm::vec3(0, 0, z), hub + out + glm::vec3(0, 0, z), 0.16f, Tone::White));
        // Twelve cabins and four tones come out even, so the last cabin differs from the first one
        // beside it.
        constexpr std::array kTones{Tone::Orange, Tone::Blue, Tone::Gold, Tone::Violet};
        // The offset is straight down for every cabin instead of along its spoke, which keeps them
        // upright all round the wheel.
        const glm::vec3 cabin = hub + out - glm::vec3(0, 1.9f, 0);
        wheel.Add(
            Block({1.7f, 0.8f, 1.6f}, cabin, kTones[static_cast<std::size_t>(i) % kTones.size()], 0.2f));
        wheel.Add(Turned({{1.2f, 1.3f}, {0.7f, 1.7f}, {0, 1.95f}}, 8,
                         kTones[static_cast<std::size_t>(i) % kTones.size()])
                      .Move(cabin));
        wheel.Add(Block({0.14f, 0.7f, 0.14f}, cabin + glm::vec3(0, 0.7f, 0), Tone::White));
    }
    // The axle is 3.2 long and reaches 1.6 to each side, past the rims and the upper ends of the
    // legs at 1.35.
    wheel.Add(Cylinder(1.1f, 3.2f, 12, 0.2f).Turn({90, 0, 0}).Paint(Tone::Gold).Move({0, kHub, 0}));
    return wheel.Add(Block({12, 0.9f, 6.4f}, {0, 0, 0}, Tone::Stone, 0.2f));
}

Shape Lighthouse() {
    Shape tower = Turned({{3.4f, 0}, {3, 1.6f}, {2.9f, 1.7f}}, 12, Tone::Stone);
    for (int i = 0; i < 4; ++i) {
        // Each ring ends at the height and radius where the next begins, so the taper has no
        // steps: ring 0 goes from 2.4 to 2.18, and ring 1 starts at 2.18.
        const float low = 1.6f + 2.7f * static_cast<float>(i), radius = 2.4f - 0.22f * static_cast<float>(i);
        tower.Add(Turned({{radius, low}, {radius - 0.22f, low + 2.7f}}, 12, i % 2 ? Tone::Red : Tone::White));
    }
    tower.Add(Turned({{1.6f, 12.2f}, {2.1f, 12.5f}, {2.1f, 12.8f}, {1.2f, 12.9f}}, 12, Tone::Slate));
    // The lamp reaches from 12.85 to 14.75 and so touches both the gallery at 12.9 and the roof at
    // 14.7.
    tower.Add(Shining(Cylinder(1.1f, 1.9f, 10, 0.05f).Paint(Tone::Gold).Move({0, 13.8f, 0})));
    return tower.Add(Turned({{1.7f, 14.7f}, {0.9f, 15.7f}, {0.15f, 16.2f}, {0, 17.2f}}, 12, Tone::Red));
}

Shape Ship() {
    // The hull is a side view with its bow towards +x, cut as thick as the ship is broad. Its
    // lowest points are at -0.8, below the water at y = 0.
    Shape ship = Sheet({{-6.4f, 2.6f}, {-5.2f, -0.8f}, {4.8f, -0.8f}, {7.4f, 3.4f}, {4.2f, 2.2f}, {-3.4f, 2}},
                       4.2f, Tone::Wood, 0.9f);
    ship.Add(Block({3.4f, 2, 3.4f}, {-4.4f, 2, 0}, Tone::Wood));
    for (const auto& [x, height] : {std::pair(-1.6f, 10.5f), std::pair(2.6f, 9.0f)}) {
        ship.Add(Block({0.32f, height, 0.32f}, {x, 1.6f, 0}, Tone::Wood));
        for (const float level : {0.36f, 0.7f}) {
            // Higher sails are narrower, 5.56 at the lower level and 4.2 at the upper one. The
            // yard lies at y + 2.6, the top edge of the sail.
            const float width = 7 - 4 * level, y = 1.6f + level * height;
            ship.Add(Block({0.16f, 0.16f, width + 0.6f}, {x + 0.2f, y + 2.6f, 0}, Tone::Wood));
            Shape sail =
                Sheet({{-width / 2, 0}, {width / 2, 0}, {width * 0.44f, 2.6f}, {-width * 0.44f, 2.6f}}, 0.3f,
                      Tone::White, 0.12f);
            // Sheets face along z, so a quarter turn sets the sail across the ship, 0.5 in front
            // of its mast.
            ship.Add(sail.Turn({0, 90, 0}).Move({x + 0.5f, y, 0}));
        }
        // The flag's upper edge is at 1.6 + height, level with the top of the mast.
        ship.Add(Block({1.3f, 0.6f, 0.08f}, {x - 0.6f, 1 + height, 0}, Tone::Red));
    }
    // From the side its sails would be thin lines.
    return ship.Turn({0, 50, 0});
}

Shape Pagoda() {
    Shape tower = Block({7.4f, 0.9f, 7.4f}, {0, 0, 0}, Tone::Stone, 0.1f);
    for (int storey = 0; storey < 3; ++storey) {
        // Storeys are 4.1 apart and shrink from a half width of 2.7 to 2.1 and 1.5. A roof ends at
        // base + 4.2, so it reaches 0.1 into the storey above.
        const float base = 0.9f + 4.1f * static_cast<float>(storey),
                    half = 2.7f - 0.6f * static_cast<float>(storey);
        tower.Add(Block({2 * half, 2.6f, 2 * half}, {0, base, 0}, Tone::Cream));
        for (const float x : {-half, half}) {
            for (const float z : {-half, half})
                tower.Add(Block({0.36f, 2.6f, 0.36f}, {x, base, z}, Tone::Red));
        }
        // Four sides, with eaves that bend upward.
        Shape roof = Turned({{half + 2, base + 2.75f},
                             {half + 1, base + 2.8f},
                             {half * 0.8f, base + 3.7f},
                             {half * 0.6f, base + 4.2f}},
                            4, Tone::Red);
        // A lathed shape with four sides has its corners on the axes. The turn by 45 degrees
        // brings its sides parallel to the walls.
        tower.Add(roof.Turn({0, 45, 0}).Scale({1.15f, 1, 1.15f}));
    }
    return tower.Add(Turned({{0.9f, 13.2f}, {0.3f, 13.9f}, {0.4f, 14.4f}, {0, 15.6f}}, 8, Tone::Gold));
}

Shape ClockTower() {
    Shape tower = Block({4.6f, 12, 4.6f}, {0, 0, 0}, Tone::Stone, 0.1f);
    tower.Add(Block({5.4f, 0.8f, 5.4f}, {0, 0, 0}, Tone::Rock, 0.1f));
    tower.Add(Block({5.2f, 0.6f, 5.2f}, {0, 11.6f, 0}, Tone::Wood, 0.1f));
    for (const float side : {0.0f, 90.0f, 180.0f, 270.0f}) {
        Shape clock = Cylinder(1.5f, 0.3f, 14, 0.05f).Turn({90, 0, 0}).Paint(Tone::Gold);
        // The hands are thicker than the dial, 0.36 against 0.3, so they stand out from it by
        // 0.03.
        clock.Add(Block({0.16f, 1.1f, 0.36f}, {0, 0, 0}, Tone::Black, 0.02f));
        clock.Add(Block({0.8f, 0.16f, 0.36f}, {0.3f, 0, 0}, Tone::Black, 0.02f));
        // The clock moves out to the wall first and turns afterwards, which swings it around the
        // tower's axis. In the other order all four clocks would end up on the same side.
        tower.Add(clock.Move({0, 9.4f, 2.35f}).Turn({0, side, 0}));
    }
    Shape roof = Turned({{3.9f, 12.1f}, {0.3f, 17.6f}, {0, 18.6f}}, 4, Tone::Red);
    return tower.Add(roof.Turn({0, 45, 0}));
}

Shape Windmill() {
    Shape mill = Turned({{3, 0}, {2.6f, 2}, {1.9f, 8.4f}}, 10, Tone::Cream);
    mill.Add(Turned({{2.5f, 8.3f}, {1.6f, 9.8f}, {0, 11}}, 10, Tone::Red));
    mill.Add(Block({1.3f, 2.2f, 0.6f}, {0, 0, 2.6f}, Tone::Wood));
    for (int i = 0; i < 4; ++i) {
        // A wing starts at the origin and points up, so that turning it around z pivots it at the
        // hub. The move to the hub has to come last.
        Shape wing = Block({0.2f, 5.4f, 0.2f}, {0, 0, 0}, Tone::Wood);
        wing.Add(Block({1.5f, 4, 0.1f}, {0.7f, 1.2f, 0}, Tone::White));
        // The wings stand at 28, 118, 208 and 298 degrees. At z = 2.7 they clear the cap, whose
        // radius is 2.5, and with a length of 5.4 they stay at least 2.8 above the ground.
        mill.Add(wing.Turn({0, 0, 90 * static_cast<float>(i) + 28}).Move({0, 8.2f, 2.7f}));
    }
    return mill;
}

Shape MushroomHouse() {
    Shape house = Turned({{1.9f, 0}, {1.7f, 1.4f}, {1.5f, 3}}, 10, Tone::Cream);
    house.Add(
        Turned({{1.6f, 2.7f}, {3.5f, 2.5f}, {3.4f, 3.2f}, {2.4f, 4.9f}, {1, 5.8f}, {0, 6}}, 12, Tone::Red));
    for (int i = 0; i < 7; ++i) {
        // Spots alternate between two rings whose heights and radii lie on the cap's slope, so
        // about half of each spot shows. At height 3.7 the cap is 3.11 wide from its axis, at 4.6
        // it is 2.58.
        const float turn = Step(i, 7), up = i % 2 ? 4.6f : 3.7f, out = i % 2 ? 2.55f : 3.1f;
        house.Add(Ellipsoid({0.5f, 0.42f, 0.5f}, 6)
                      .Paint(Tone::White)
                      .Move({std::sin(turn) * out, up, std::cos(turn) * out}));
    }
    house.Add(Block({1.2f, 1.9f, 0.5f}, {0, 0, 1.65f}, Tone::Wood, 0.15f));
    return house.Add(Block({0.6f, 1.5f, 0.6f}, {-1.4f, 4.8f, 0}, Tone::Stone));
}

Shape StepPyramid() {
    Shape pyramid;
    for (int step = 0; step < 5; ++step) {
        // The sides shrink from 17 to 4.6. Each step is 2.2 high but the next starts after 2.1, so
        // they overlap by 0.1.
        const float side = 17 - 3.1f * static_cast<float>(step);
        pyramid.Add(Block({side, 2.2f, side}, {0, 2.1f * static_cast<float>(step), 0}, Tone::Stone, 0.15f));
    }
    for (const float side : {0.0f, 90.0f, 180.0f, 270.0f}) {
        // The ramp's slope runs just outside the edges of the steps: at height 2.2 it is 8.84 from
        // the axis, where the lowest step ends at 8.5.
        pyramid.Add(Sheet({{0, 0}, {10.5f, 0}, {2.2f, 11}, {0, 11}}, 3, Tone::Rock).Turn({0, side, 0}));
    }
    pyramid.Add(Block({3.8f, 2.6f, 3.8f}, {0, 10.4f, 0}, Tone::Stone, 0.1f));
    return pyramid.Add(Block({4.8f, 0.7f, 4.8f}, {0, 12.8f, 0}, Tone::Gold, 0.1f));
}

Shape Snowman() {
    Shape man;
    // The balls overlap, and the lowest reaches 0.2 below the ground, so the snowman doesn't
    // balance on a single point.
    for (const auto& [y, radius] : {std::pair(0.8f, 1.0f), std::pair(2.1f, 0.72f), std::pair(3.0f, 0.5f)})
        man.Add(Ellipsoid(glm::vec3(radius), 10).Paint(Tone::White).Move({0, y, 0}));
    man.Add(Cylinder(0.5f, 0.16f, 10).Paint(Tone::Blue).Move({0, 2.6f, 0}));
    man.Add(Cylinder(0.55f, 0.08f, 10).Paint(Tone::Black).Move({0, 3.36f, 0}));
    man.Add(Cylinder(0.36f, 0.55f, 10).Paint(Tone::Black).Move({0, 3.65f, 0}));
    Shape nose = Turned({{0.1f, 0}, {0, 0.5f}}, 6, Tone::Orange);
    // The cone is lathed upward, then tipped towards +z. Its base at 0.45 is hidden in the head,
    // whose radius is 0.5.
    return man.Add(nose.Turn({90, 0, 0}).Move({0, 3, 0.45f}));
}

Shape GlassDome() {
    Shape dome = Turned({{8, 0}, {8, 1.2f}, {7.4f, 1.6f}, {7, 1.6f}}, 16, Tone::Steel);
    dome.Add(Turned({{7.2f, 1.5f}, {6.6f, 4.4f}, {4.6f, 6.8f}, {0, 8}}, 16, Tone::Blue));
    // The points follow the profile of the glass slightly further out, so the bars lie on the dome
    // and not inside it.
    const std::array<glm::vec3, 4> rib{{{7.4f, 1.5f, 0}, {6.8f, 4.5f, 0}, {4.8f, 6.95f, 0}, {0, 8.1f, 0}}};
    // Each rib runs from the rim to the top as three bars, and eight of them 45 degrees apart meet
    // there.
    for (int i = 0; i < 8; ++i) {
        Shape bars;
        for (std::size_t joint = 0; joint + 1 < rib.size(); ++joint)
            bars.Add(Bar(rib[joint], rib[joint + 1], 0.3f, Tone::White));
        dome.Add(bars.Turn({0, 45 * static_cast<float>(i), 0}));
    }
    return dome;
}

Shape SpaceRocket() {
    Shape rocket = Turned({{1.2f, 1.6f}, {2, 3.4f}, {2.2f, 7}, {1.8f, 11}, {1.2f, 13.2f}}, 12, Tone::White);
    rocket.Add(Turned({{1.25f, 13.1f}, {0.6f, 15.4f}, {0, 17}}, 12, Tone::Orange));
    rocket.Add(Turned({{1.5f, 0.4f}, {0.9f, 1.7f}}, 10, Tone::Slate));
    for (int i = 0; i < 3; ++i) {
        // The outer corners of the fins are at y = 0 and carry the rocket, while the nozzle ends
        // at 0.4 above the ground.
        rocket.Add(Sheet({{1.7f, 1.6f}, {4, 0}, {4, 1.8f}, {1.9f, 5.6f}}, 0.4f, Tone::Violet)
                       .Turn({0, 120 * static_cast<float>(i) + 30, 0}));
    }
    return rocket.Add(Cylinder(0.9f, 0.5f, 12, 0.1f).Turn({90, 0, 0}).Paint(Tone::Blue).Move({0, 9, 1.9f}));
}

Shape Volcano() {
    // Beyond the rim at height 30 the profile goes down again to a crater floor at 27. The disc
    // added next lies between the two and reaches slightly into the crater's wall.
    Shape mountain = Turned({{34, 0}, {24, 7}, {14, 19}, {8, 29}, {6, 30}, {5, 27}, {0, 27}}, 18, Tone::Rock);
    mountain.Add(Cylinder(5.6f, 0.5f, 16).Paint(Tone::Orange).Move({0, 28.4f, 0}));
    for (int i = 0; i < 5; ++i) {
        // The outline follows the slope with its lower points inside the rock and its upper ones
        // above it, so a thin stream shows. Violet takes its colour from the look: in lava it is
        // an orange.
        Shape stream =
            Sheet({{13.4f, 18.4f}, {24, 6.4f}, {24.3f, 7.2f}, {14.4f, 19.3f}, {7.4f, 29.6f}, {5.6f, 29.6f}},
                  1.6f, Tone::Violet, 0.1f);
        mountain.Add(stream.Turn({0, 72 * static_cast<float>(i) + 14, 0}));
    }
    return mountain;
}

Shape Tent() {
    constexpr int kStrips = 10;
    Shape tent;
    for (int i = 0; i < kStrips; ++i) {
        const auto at = [&](int edge, float radius, float y) {
            const float turn = Step(i + edge, kStrips);
            return glm::vec3(std::sin(turn) * radius, y, std::cos(turn) * radius);
        };
        // Each strip has its own points, so that neighbours can differ in tone and keep a crease
        // between them. The number of strips is even, which lets red and white alternate all the
        // way round.
        Shape strip;
        // Two corners on the ground, two at the eaves and the tip. The first two triangles are the
        // wall, the third is the roof.
        strip.positions = {at(0, 3, 0), at(1, 3, 0), at(1, 3.5f, 2.4f), at(0, 3.5f, 2.4f), {0, 5.2f, 0}};
        // Every point needs its texture coordinate, as TakeLights reads both lists with the same
        // index.
        strip.uv.resize(strip.positions.size());
        strip.triangles = {0, 1, 2, 0, 2, 3, 3, 2, 4};
        SmoothNormals(strip, 10);
        tent.Add(strip.Paint(i % 2 ? Tone::White : Tone::Red));
    }
    tent.Add(Block({0.16f, 1.4f, 0.16f}, {0, 5, 0}, Tone::Wood));
    return tent.Add(Block({0.9f, 0.5f, 0.06f}, {0.45f, 5.8f, 0}, Tone::Gold));
}

Shape FestiveTree() {
    Shape tree = Tree(Look::Snow, 0).Scale(glm::vec3(2.8f));
    constexpr std::array kBaubles{Tone::Gold, Tone::Orange, Tone::Blue};
    for (int i = 0; i < 21; ++i) {
        // Steps of 2.4 radians, about 137 degrees, spread the baubles without visible columns.
        // They wind from height 2.8 and radius 4.1 up to 11.2 and 0.8, closer to the trunk as the
        // fir narrows.
        const float turn = 2.4f * static_cast<float>(i), height = 2.8f + 0.42f * static_cast<float>(i),
                    out = 4.1f - 0.165f * static_cast<float>(i);
        tree.Add(Ellipsoid(glm::vec3(0.34f), 6)
                     .Paint(kBaubles[static_cast<std::size_t>(i) % kBaubles.size()])
                     .Move({std::sin(turn) * out, height, std::cos(turn) * out}));
    }
    // Two square plates, one turned by 45 degrees, make a star with eight points.
    for (const float turn : {0.0f, 45.0f})
        tree.Add(Box({1.3f, 1.3f, 0.4f}, 0.05f).Paint(Tone::Gold).Turn({0, 0, turn}).Move({0, 13.9f, 0}));
    return tree;
}

} // namespace sample
