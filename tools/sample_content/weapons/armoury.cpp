/*
 * Builds the models of weapons and projectiles from simple painted shapes and finds them by family
 * and number. `Weapon` tries the specially named grenades first, then the rows of `kFamilies`,
 * whose function builds the shape in the colours that `LookOf` picks for the number. Sizes are
 * applied last, to weapon and loaded projectile alike, so the two keep fitting together. Guns
 * point along z with y up, and the points in a family's row refer to the unscaled model, so
 * geometry and table have to change together.
 */
#include "tools/sample_content/weapons/armoury.h"

#include "tools/sample_content/shapes/sdf_model.h"
#include "tools/sample_content/weapons/gun_parts.h"

#include "engine/space.h"

#include <array>
#include <cmath>
#include <span>
#include <stdexcept>
#include <utility>
#include <vector>

namespace sample {

// The builders use only the colours; `size` is applied afterwards by `Weapon` and
// `LoadedProjectile`, as a factor about the origin.
struct WeaponLook {
    Tone body = Tone::Slate, metal = Tone::Steel, accent = Tone::Blue;
    float size = 1;
};

namespace {

/// Starter weapons use their class's colour, later ones bronze, silver, gold and more exotic colours.
WeaponLook LookOf(int number, Tone classTone) {
    // Only 1, 2, 5 and numbers without a case show the class's colour; the others look the same in
    // whichever family uses them. An unknown number is no error, but gets the look of 1 at normal
    // size.
    switch (number) {
    case 1:
        return {Tone::Slate, Tone::Steel, classTone};
    case 2:
        return {Tone::Cream, Tone::Slate, classTone};
    case 3:
        return {Tone::Wood, Tone::Steel, Tone::Orange};
    case 5:
        return {Tone::Steel, Tone::White, classTone, 1.03f};
    case 6:
        return {Tone::Slate, Tone::Steel, Tone::Red, 1.04f};
    case 9:
        return {Tone::Gold, Tone::Slate, Tone::Red, 1.06f};
    case 43:
        return {Tone::Red, Tone::Gold, Tone::Gold, 1.06f};
    case 47:
        return {Tone::Red, Tone::Orange, Tone::Gold, 1.06f};
    case 62:
        return {Tone::White, Tone::Teal, Tone::Gold, 1.08f};
    case 88:
        return {Tone::Black, Tone::Violet, Tone::Gold, 1.08f};
    case 91:
        return {Tone::Gold, Tone::Steel, Tone::Black};
    case 92:
        return {Tone::Steel, Tone::Slate, Tone::White};
    case 93:
        return {Tone::Blue, Tone::Steel, Tone::White};
    default:
        return {Tone::Slate, Tone::Steel, classTone};
    }
}

Shape Grip(Tone tone) {
    // The order matters here and in most parts below. `Paint` shades by height, so painting first
    // ties the shading to the part itself, however it is turned later. `Turn` works about the
    // origin, so the part is turned before it is moved away from there.
    return Box({0.052f, 0.15f, 0.066f}, 0.016f).Paint(tone).Turn({14, 0, 0}).Move({0, 0.015f, -0.012f});
}

Shape Stock(Tone tone, float length = 0.19f) {
    // The first coordinate is z, the second y, and the points run counter-clockwise with z to the
    // right, like the other outlines for `SideCut`. The front edge stays at z = -0.02, where it
    // meets the body, while `length` pushes the rear points back: by default the furthest lies at
    // -0.05 - 0.19 = -0.24.
    const std::array<glm::vec2, 7> outline{{{-0.03f - length, 0.045f},
                                            {-0.06f - length * 0.55f, 0.075f},
                                            {-0.02f, 0.095f},
                                            {-0.02f, 0.16f},
                                            {-0.03f - length * 0.9f, 0.17f},
                                            {-0.045f - length, 0.155f},
                                            {-0.05f - length, 0.06f}}};
    return SideCut(outline, 0.052f, tone);
}

Shape Guard(Tone tone) {
    // The turn lays the cylinder's axis across the gun, so that its round face shows from the
    // side.
    return Cylinder(0.03f, 0.016f, 12, 0.005f).Paint(tone).Turn({0, 0, 90}).Move({0, 0.062f, 0.052f});
}

/// A magazine bent forward like a banana.
Shape CurvedMagazine(Tone tone, Tone foot, float z) {
    std::vector<glm::vec2> outline;
    constexpr int kSteps = 6;
    // A point on a circle around (z + 0.30, 0.10). Step 0 lies level with the centre, and further
    // steps swing down and forward, up to 0.9 radians.
    const auto at = [&](int step, float radius) {
        const float angle = 0.9f * static_cast<float>(step) / kSteps;
        return glm::vec2(z + 0.30f - radius * std::cos(angle), 0.10f - radius * std::sin(angle));
    };
    // Down along the outer arc and back up along the inner one, which closes the outline
    // counter-clockwise, 0.30 - 0.235 = 0.065 wide.
    for (int step = 0; step <= kSteps; ++step) outline.push_back(at(step, 0.30f));
    for (int step = kSteps; step >= 0; --step) outline.push_back(at(step, 0.235f));
    Shape magazine = SideCut(outline, 0.044f, tone, 0.01f);
    // The middle of the lower end, where the foot goes. For z = 0.125 it is about z = 0.259, y =
    // -0.110; the outline's x becomes the shape's z in the `Move` below. The foot's 50 degrees
    // roughly follow the arc's end at 0.9 radians, or 51.6 degrees.
    const glm::vec2 low = (at(kSteps, 0.30f) + at(kSteps, 0.235f)) / 2.0f;
    magazine.Add(Box({0.054f, 0.026f, 0.078f}, 0.009f).Paint(foot).Turn({-50, 0, 0}).Move({0, low.y, low.x}));
    return magazine;
}

Shape SubmachineGun(const WeaponLook& look) {
    Shape gun = Block({0.074f, 0.092f, 0.29f}, {0, 0.135f, 0.10f}, look.body, 0.02f);
    gun.Add(Block({0.05f, 0.028f, 0.25f}, {0, 0.187f, 0.10f}, look.metal, 0.01f));
    gun.Add(Block({0.082f, 0.034f, 0.14f}, {0, 0.13f, 0.13f}, look.accent, 0.01f));
    gun.Add(Grip(look.body)).Add(Guard(look.metal)).Add(Stock(look.body));
    gun.Add(CurvedMagazine(look.metal, look.accent, 0.125f));
    // The barrel's start and length add up to 0.245 + 0.275 = 0.52, the z of the first point in
    // this family's row. The shotgun, machine gun, sniper rifle and grenade launcher follow the
    // same rule, so a barrel and its row have to change together.
    gun.Add(Barrel(0.022f, 0.275f, {0, 0.14f, 0.245f}, look.metal));
    gun.Add(Block({0.02f, 0.032f, 0.02f}, {0, 0.212f, 0.205f}, look.accent, 0.006f));
    return gun;
}

Shape Shotgun(const WeaponLook& look) {
    Shape gun = Block({0.078f, 0.105f, 0.20f}, {0, 0.13f, 0.07f}, look.metal, 0.024f);
    // The axes are 0.054 apart, a little more than twice the radius of 0.025, which leaves a
    // narrow gap. The family's row has its point at x = 0, between the two barrels.
    for (const float side : {-0.027f, 0.027f})
        gun.Add(Barrel(0.025f, 0.46f, {side, 0.155f, 0.15f}, look.metal));
    gun.Add(Block({0.095f, 0.062f, 0.16f}, {0, 0.108f, 0.30f}, look.accent, 0.026f));
    gun.Add(Grip(look.body)).Add(Guard(look.metal)).Add(Stock(look.body, 0.23f));
    gun.Add(Block({0.028f, 0.02f, 0.03f}, {0, 0.19f, 0.56f}, look.accent, 0.006f));
    return gun;
}

Shape MachineGun(const WeaponLook& look) {
    Shape gun = Block({0.10f, 0.12f, 0.34f}, {0, 0.145f, 0.11f}, look.body, 0.026f);
    gun.Add(Tube(0.052f, 0.30f, {0, 0.155f, 0.27f}, look.metal, 16));
    // The rings start at 0.30, 0.362, 0.424 and 0.486, on a tube that runs from 0.27 to 0.57.
    // Their radius of 0.060 against its 0.052 makes them stand out.
    for (int ring = 0; ring < 4; ++ring) {
        gun.Add(Tube(0.060f, 0.024f, {0, 0.155f, 0.30f + 0.062f * static_cast<float>(ring)},
                     ring % 2 ? look.accent : look.body, 16));
    }
    // Starts at 0.55, inside the end of the tube at 0.57, so that no gap shows.
    gun.Add(Barrel(0.030f, 0.17f, {0, 0.155f, 0.55f}, look.metal));
    gun.Add(
        Cylinder(0.088f, 0.085f, 18, 0.016f).Paint(look.metal).Turn({0, 0, 90}).Move({0, 0.035f, 0.155f}));
    // Shares its centre with the drum above but is 0.10 long instead of 0.085, so it stands out
    // 0.0075 on either side as a hub.
    gun.Add(Cylinder(0.045f, 0.10f, 12, 0.01f).Paint(look.accent).Turn({0, 0, 90}).Move({0, 0.035f, 0.155f}));
    const std::array<glm::vec2, 6> handle{
        {{0.04f, 0.20f}, {0.22f, 0.20f}, {0.22f, 0.225f}, {0.18f, 0.262f}, {0.08f, 0.262f}, {0.04f, 0.225f}}};
    gun.Add(SideCut(handle, 0.03f, look.accent));
    gun.Add(Grip(look.body)).Add(Stock(look.body, 0.15f));
    return gun;
}

Shape RocketLauncher(const WeaponLook& look) {
    // Pairs of radius and distance from the rear end. Starting at z = -0.36, the tube ends at
    // -0.36 + 0.82 = 0.46, where `LoadedRocket` puts its rocket. The last two points share a
    // distance and so form a flat rim, narrowing from 0.070 to 0.048.
    const std::array<glm::vec2, 8> tube{{{0.085f, 0},
                                         {0.090f, 0.02f},
                                         {0.060f, 0.14f},
                                         {0.055f, 0.16f},
                                         {0.055f, 0.76f},
                                         {0.070f, 0.78f},
                                         {0.070f, 0.82f},
                                         {0.048f, 0.82f}}};
    Shape gun = Turned(tube, {0, 0.16f, -0.36f}, look.body, 18);
    // Both bands lie on the straight middle of the tube, which runs from z = -0.20 to 0.40 with a
    // radius of 0.055.
    for (const float z : {-0.14f, 0.27f}) gun.Add(Tube(0.064f, 0.05f, {0, 0.16f, z}, look.accent, 18));
    gun.Add(Block({0.05f, 0.05f, 0.17f}, {0, 0.088f, 0.05f}, look.metal));
    gun.Add(Grip(look.metal));
    gun.Add(Box({0.045f, 0.11f, 0.05f}, 0.014f).Paint(look.metal).Move({0, 0.065f, 0.22f}));
    gun.Add(Block({0.022f, 0.085f, 0.035f}, {-0.05f, 0.245f, 0.12f}, look.accent, 0.008f));
    gun.Add(Tube(0.02f, 0.08f, {-0.05f, 0.275f, 0.08f}, look.metal, 10));
    return gun;
}

Shape SniperRifle(const WeaponLook& look) {
    Shape gun = Block({0.062f, 0.08f, 0.33f}, {0, 0.13f, 0.10f}, look.body, 0.02f);
    gun.Add(Barrel(0.016f, 0.44f, {0, 0.145f, 0.26f}, look.metal));
    gun.Add(Tube(0.026f, 0.12f, {0, 0.145f, 0.25f}, look.accent, 12));
    const std::array<glm::vec2, 8> scope{{{0.018f, 0},
                                          {0.030f, 0.012f},
                                          {0.030f, 0.05f},
                                          {0.018f, 0.07f},
                                          {0.018f, 0.15f},
                                          {0.034f, 0.175f},
                                          {0.034f, 0.225f},
                                          {0.026f, 0.225f}}};
    gun.Add(Turned(scope, {0, 0.225f, -0.01f}, look.metal));
    // The lens, with the same colour in each look. The scope ends at -0.01 + 0.225 = 0.215 and the
    // lens at 0.212 + 0.006 = 0.218, so it shows just in front of the rim; its radius of 0.024
    // fits the opening of 0.026.
    gun.Add(Tube(0.024f, 0.006f, {0, 0.225f, 0.212f}, Tone::Teal));
    gun.Add(Block({0.022f, 0.04f, 0.03f}, {0, 0.188f, 0.05f}, look.metal, 0.006f));
    gun.Add(Block({0.022f, 0.04f, 0.03f}, {0, 0.188f, 0.13f}, look.metal, 0.006f));
    gun.Add(Block({0.04f, 0.09f, 0.06f}, {0, 0.065f, 0.15f}, look.metal, 0.012f));
    gun.Add(Grip(look.body)).Add(Guard(look.metal)).Add(Stock(look.body, 0.24f));
    gun.Add(Block({0.056f, 0.03f, 0.12f}, {0, 0.178f, -0.14f}, look.accent, 0.012f));
    // The sign mirrors both the lean and the offset, which gives a pair of legs.
    for (const float side : {-1.0f, 1.0f}) {
        gun.Add(Cylinder(0.009f, 0.15f, 8, 0.003f)
                    .Paint(look.metal)
                    .Turn({0, 0, side * 24})
                    .Move({side * 0.035f, 0.07f, 0.40f}));
    }
    return gun;
}

Shape Pistol(const WeaponLook& look) {
    Shape gun = Block({0.056f, 0.066f, 0.25f}, {0, 0.118f, 0.075f}, look.metal, 0.014f);
    gun.Add(Block({0.05f, 0.035f, 0.18f}, {0, 0.078f, 0.055f}, look.body, 0.012f));
    // Ends at 0.19 + 0.03 = 0.22, just behind the 0.23 in the pistol's row.
    gun.Add(Tube(0.019f, 0.03f, {0, 0.12f, 0.19f}, look.body, 12));
    gun.Add(Block({0.062f, 0.02f, 0.10f}, {0, 0.118f, 0.09f}, look.accent, 0.006f));
    gun.Add(Block({0.016f, 0.016f, 0.02f}, {0, 0.156f, 0.17f}, look.accent, 0.004f));
    gun.Add(Grip(look.body)).Add(Guard(look.body));
    return gun;
}

/// A bent rod in the y-z plane, thinner toward its ends.
Shape Bent(float height, float depth, float thickness, Tone tone) {
    // Both sides of the rod are sampled from the lower tip to the upper: up along the front, back
    // down along the rear. The result is upright, with its middle at the origin.
    std::vector<glm::vec2> outline;
    constexpr int kSteps = 16;
    const auto at = [&](int step, float side) {
        // Runs from -1 at the lower tip through 0 at step 8 to 1 at the upper. The absolute value
        // is needed below, since a negative number has no real power of 1.7. At the tips the
        // thickness falls to 0.4 of the middle's, and z is -depth + depth / 4, or -0.75 of the
        // depth.
        const float fraction = 2.0f * static_cast<float>(step) / kSteps - 1;
        const float thin = thickness * (1 - 0.6f * std::abs(fraction));
        // Bent back once, and forward again at the tips.
        const float z =
            -depth * std::pow(std::abs(fraction), 1.7f) + 0.25f * depth * std::pow(fraction, 8.0f);
        return glm::vec2(z + side * thin, fraction * height / 2);
    };
    for (int step = 0; step <= kSteps; ++step) outline.push_back(at(step, 0.5f));
    for (int step = kSteps; step >= 0; --step) outline.push_back(at(step, -0.5f));
    return SideCut(outline, thickness * 0.9f, tone, thickness * 0.25f);
}

Shape Bow(const WeaponLook& look) {
    Shape bow = Bent(1.0f, 0.24f, 0.05f, look.body);
    bow.Add(Cylinder(0.034f, 0.17f, 12, 0.01f).Paint(look.accent));
    for (const float end : {-1.0f, 1.0f}) {
        bow.Add(Cylinder(0.030f, 0.03f, 12, 0.008f).Paint(look.metal).Move({0, end * 0.105f, 0}));
        // The caps sit on the tips of the rod: half its height of 1.0 up and down, and -0.75 *
        // 0.24 = -0.18 in z. They have to follow when the arguments of `Bent` change.
        bow.Add(Ellipsoid({0.03f, 0.045f, 0.03f}, 10).Paint(look.accent).Move({0, end * 0.5f, -0.18f}));
    }
    bow.Add(Cylinder(0.006f, 0.98f, 6, 0.001f).Paint(Tone::White).Move({0, 0, -0.19f}));
    return bow;
}

Shape Crossbow(const WeaponLook& look) {
    Shape gun = Block({0.06f, 0.07f, 0.44f}, {0, 0.115f, 0.12f}, look.body, 0.018f);
    // Turned about z, the rod's height lies across the gun. Its tips end up at z = 0.33 - 0.75 *
    // 0.11 = 0.2475, close to the string at 0.245 on the next line.
    gun.Add(Bent(0.50f, 0.11f, 0.046f, look.accent).Turn({0, 0, 90}).Move({0, 0.135f, 0.33f}));
    gun.Add(Cylinder(0.005f, 0.48f, 6, 0.001f).Paint(Tone::White).Turn({0, 0, 90}).Move({0, 0.155f, 0.245f}));
    gun.Add(Block({0.07f, 0.05f, 0.05f}, {0, 0.125f, 0.335f}, look.metal, 0.014f));
    gun.Add(Grip(look.body)).Add(Guard(look.metal)).Add(Stock(look.body, 0.15f));
    gun.Add(Tube(0.02f, 0.10f, {0, 0.165f, 0.0f}, look.metal, 10));
    return gun;
}

Shape GrenadeLauncher(const WeaponLook& look) {
    Shape gun = Block({0.07f, 0.08f, 0.17f}, {0, 0.13f, 0.03f}, look.body, 0.02f);
    gun.Add(Tube(0.092f, 0.13f, {0, 0.135f, 0.11f}, look.metal, 18));
    for (int chamber = 0; chamber < 6; ++chamber) {
        // Sixths of a full circle, in radians, beginning at the top. The chambers reach 0.064 +
        // 0.026 = 0.090 from the drum's axis and so stay within its radius of 0.092; being 0.15
        // long against 0.13, they show 0.01 at either end.
        const float angle = 1.0471976f * static_cast<float>(chamber);
        gun.Add(Tube(0.026f, 0.15f, {0.064f * std::sin(angle), 0.135f + 0.064f * std::cos(angle), 0.10f},
                     look.accent, 10));
    }
    gun.Add(Barrel(0.040f, 0.20f, {0, 0.165f, 0.24f}, look.metal));
    gun.Add(Box({0.045f, 0.10f, 0.05f}, 0.014f).Paint(look.body).Move({0, 0.07f, 0.32f}));
    gun.Add(Grip(look.body)).Add(Stock(look.body, 0.14f));
    return gun;
}

Shape Sprayer(const WeaponLook& look) {
    const std::array<glm::vec2, 8> tank{{{0, 0},
                                         {0.05f, 0.012f},
                                         {0.075f, 0.045f},
                                         {0.075f, 0.20f},
                                         {0.05f, 0.235f},
                                         {0.022f, 0.245f},
                                         {0.022f, 0.28f},
                                         {0, 0.28f}}};
    Shape gun = Turned(tank, {0, 0.17f, -0.17f}, look.body, 16);
    gun.Add(Tube(0.080f, 0.03f, {0, 0.17f, -0.04f}, look.metal, 16));
    gun.Add(Block({0.055f, 0.06f, 0.24f}, {0, 0.10f, 0.07f}, look.accent));
    // The last point steps back from 0.255 to 0.245, so the mouth is sunk 0.01 behind its rim. The
    // rim lies at z = 0.09 + 0.255 = 0.345, close to the 0.34 in the family's row.
    const std::array<glm::vec2, 6> nozzle{
        {{0.020f, 0}, {0.020f, 0.16f}, {0.045f, 0.23f}, {0.050f, 0.24f}, {0.050f, 0.255f}, {0.030f, 0.245f}}};
    gun.Add(Turned(nozzle, {0, 0.16f, 0.09f}, look.metal));
    gun.Add(Grip(look.body)).Add(Guard(look.metal));
    gun.Add(Ellipsoid({0.022f, 0.022f, 0.022f}, 10).Paint(Tone::Red).Move({0, 0.25f, 0.0f}));
    return gun;
}

Shape Knife(const WeaponLook& look) {
    // The tip is the point furthest forward, at z = 0.395; the row's first point lies slightly
    // behind it, at 0.38. The blade begins at 0.05, within the crosspiece.
    const std::array<glm::vec2, 7> blade{{{0.05f, -0.028f},
                                          {0.27f, -0.034f},
                                          {0.36f, -0.005f},
                                          {0.395f, 0.045f},
                                          {0.30f, 0.036f},
                                          {0.18f, 0.028f},
                                          {0.05f, 0.030f}}};
    Shape knife = SideCut(blade, 0.024f, look.metal, 0.011f);
    knife.Add(Block({0.05f, 0.10f, 0.028f}, {0, 0, 0.045f}, look.accent, 0.012f));
    knife.Add(Tube(0.022f, 0.11f, {0, 0, -0.075f}, look.body, 12));
    knife.Add(Ellipsoid({0.028f, 0.028f, 0.024f}, 12).Paint(look.accent).Move({0, 0, -0.085f}));
    return knife;
}

Shape Shield(const WeaponLook& look) {
    // Outlined from the front, then bent around the arm.
    const std::array<glm::vec2, 10> outline{{{0, -0.38f},
                                             {0.16f, -0.27f},
                                             {0.25f, -0.08f},
                                             {0.275f, 0.15f},
                                             {0.24f, 0.30f},
                                             {0, 0.34f},
                                             {-0.24f, 0.30f},
                                             {-0.275f, 0.15f},
                                             {-0.25f, -0.08f},
                                             {-0.16f, -0.27f}}};
    // Scales the outline about the origin. The layers are staggered in z so that each smaller one
    // sinks into the one behind it and still stands out in front.
    const auto layer = [&](float scale, float thickness, Tone tone, float ahead) {
        std::vector<glm::vec2> cut;
        for (const glm::vec2& point : outline) cut.push_back(point * scale);
        return Plate(cut, thickness, 0.014f).Paint(tone).Move({0, 0, ahead});
    };
    Shape shield = layer(1, 0.04f, look.metal, 0);
    shield.Add(layer(0.84f, 0.03f, look.body, 0.022f));
    shield.Add(layer(0.34f, 0.03f, look.accent, 0.046f));
    // Players see the inner side of their own shield: padding, and two straps across it.
    shield.Add(layer(0.86f, 0.02f, Tone::Wood, -0.024f));
    // Only edges can bend.
    for (const float x : {-0.2f, -0.1f, 0.0f, 0.1f, 0.2f})
        CutAlong(shield, [x](const glm::vec3& point) { return point.x - x; });
    // A parabola: points at x = 0.1 move back by 0.011, those at x = 0.275 by 0.083. The cuts
    // above provide the points in between that this needs.
    for (glm::vec3& point : shield.positions) point.z -= 1.1f * point.x * point.x;
    // The bend moved the points but not their normals. The handle and straps are added only after
    // this, so they stay straight and keep their own normals.
    SmoothNormals(shield);
    for (const float height : {-0.09f, 0.09f}) {
        shield.Add(Box({0.09f, 0.03f, 0.05f}, 0.01f).Paint(Tone::Wood).Move({0, height, -0.035f}));
    }
    shield.Add(Cylinder(0.018f, 0.2f, 10, 0.006f).Paint(Tone::Wood).Move({0, 0, -0.06f}));
    for (const float height : {-0.14f, 0.17f})
        shield.Add(Box({0.4f, 0.045f, 0.014f}, 0.004f).Paint(look.accent).Move({0, height, -0.07f}));
    // Brings the straps, built at z = -0.07, to z = 0 and the shield in front of it.
    return shield.Move({0, 0, 0.07f});
}

Shape Grenade(const WeaponLook& look) {
    Shape grenade = Ellipsoid({0.062f, 0.070f, 0.062f}, 16).Paint(look.body);
    // A band around the middle, visible because its radius of 0.064 exceeds the body's 0.062.
    grenade.Add(Cylinder(0.064f, 0.018f, 16, 0.005f).Paint(look.accent));
    grenade.Add(Cylinder(0.026f, 0.035f, 12, 0.006f).Paint(look.metal).Move({0, 0.078f, 0}));
    grenade.Add(
        Box({0.02f, 0.075f, 0.012f}, 0.004f).Paint(look.metal).Turn({-18, 0, 0}).Move({0, 0.065f, 0.045f}));
    return grenade;
}

/// Three of them, tied together.
Shape Firecrackers() {
    Shape bundle = Cylinder(0.060f, 0.022f, 16, 0.005f).Paint(Tone::Gold);
    for (const float turn : {0.0f, 120.0f, 240.0f}) {
        // Three directions 120 degrees apart. The axes end up about 0.054 from each other, less
        // than the tubes' diameter of 0.06, so the tubes touch without gaps.
        const glm::vec3 at = 0.031f * eng::forwardOfYaw(turn);
        bundle.Add(Cylinder(0.030f, 0.14f, 12, 0.006f).Paint(Tone::Red).Move(at));
        for (const float end : {-0.055f, 0.055f})
            bundle.Add(
                Cylinder(0.032f, 0.014f, 12, 0.004f).Paint(Tone::Gold).Move(at + glm::vec3(0, end, 0)));
        bundle.Add(Cylinder(0.006f, 0.04f, 6, 0.002f).Paint(Tone::Cream).Move(at + glm::vec3(0, 0.085f, 0)));
    }
    return bundle;
}

/// Its stick points down, out of the fist.
Shape FireworkRocket() {
    // Starts at 0.055, inside the body, whose upper end is at 0.13 / 2 = 0.065. It widens to
    // 0.054, beyond the body's 0.044, and the final radius of 0 closes the tip.
    const std::array<glm::vec2, 4> nose{{{0.050f, 0.055f}, {0.054f, 0.062f}, {0.020f, 0.125f}, {0, 0.135f}}};
    Shape rocket = Cylinder(0.044f, 0.13f, 16, 0.006f).Paint(Tone::Blue);
    for (const float height : {-0.035f, 0.015f})
        rocket.Add(Cylinder(0.046f, 0.022f, 16, 0.004f).Paint(Tone::White).Move({0, height, 0}));
    rocket.Add(Lathe(nose, 16).Paint(Tone::Red));
    return rocket.Add(Cylinder(0.009f, 0.22f, 8, 0.003f).Paint(Tone::Wood).Move({0.036f, -0.11f, 0}));
}

/// Turned halfway, so that both the player behind the hero and the icon's viewer recognize it.
Shape Heart() {
    Shape heart;
    for (const float side : {-1.0f, 1.0f})
        heart.Add(
            Ellipsoid({0.046f, 0.076f, 0.044f}, 16).Turn({0, 0, side * -38}).Move({side * 0.03f, 0, 0}));
    // Colours both halves at once. It has to come before the gold piece is added, since `Paint`
    // recolours everything already in the shape.
    heart.Paint(Tone::Red);
    heart.Add(Cylinder(0.018f, 0.04f, 12, 0.005f).Paint(Tone::Gold).Move({0, 0.05f, 0}));
    return heart.Turn({0, 45, 0});
}

Shape Turkey() {
    Shape bird = Ellipsoid({0.058f, 0.060f, 0.066f}, 16).Paint(Tone::Wood);
    // Moved first and turned afterwards, unlike most parts: the turn about the origin then swings
    // the feathers into a fan from -81 to 81 degrees. The remainder of a negative odd number is
    // -1, which also counts as true, so the colours alternate on both sides.
    for (int feather = -3; feather <= 3; ++feather) {
        bird.Add(Ellipsoid({0.019f, 0.052f, 0.010f}, 10)
                     .Paint(feather % 2 ? Tone::Orange : Tone::Red)
                     .Move({0, 0.075f, -0.055f})
                     .Turn({0, 0, 27 * static_cast<float>(feather)}));
    }
    bird.Add(
        Ellipsoid({0.022f, 0.045f, 0.022f}, 10).Paint(Tone::Wood).Turn({20, 0, 0}).Move({0, 0.055f, 0.05f}));
    bird.Add(Ellipsoid({0.028f, 0.028f, 0.028f}, 12).Paint(Tone::Wood).Move({0, 0.095f, 0.065f}));
    const std::array<glm::vec2, 2> beak{{{0.012f, 0}, {0, 0.032f}}};
    bird.Add(Turned(beak, {0, 0.092f, 0.088f}, Tone::Gold, 8));
    bird.Add(Ellipsoid({0.009f, 0.022f, 0.010f}, 8).Paint(Tone::Red).Move({0, 0.070f, 0.094f}));
    for (const float side : {-1.0f, 1.0f})
        bird.Add(
            Ellipsoid({0.006f, 0.008f, 0.006f}, 8).Paint(Tone::Black).Move({side * 0.022f, 0.102f, 0.081f}));
    return bird;
}

/// With petals of metal.
Shape Flower() {
    Shape flower = Ellipsoid({0.044f, 0.052f, 0.044f}, 16).Paint(Tone::Gold).Move({0, 0.02f, 0});
    // The first turn tilts the petal in place, the move takes it outward, and the last turn
    // carries it round the stem in steps of 60 degrees.
    for (int petal = 0; petal < 6; ++petal) {
        flower.Add(Ellipsoid({0.036f, 0.062f, 0.012f}, 12)
                       .Paint(petal % 2 ? Tone::Red : Tone::Orange)
                       .Turn({20, 0, 0})
                       .Move({0, 0.015f, 0.052f})
                       .Turn({0, 60 * static_cast<float>(petal), 0}));
    }
    flower.Add(Ellipsoid({0.054f, 0.03f, 0.054f}, 16).Paint(Tone::Green).Move({0, -0.042f, 0}));
    return flower.Add(Cylinder(0.024f, 0.035f, 12, 0.006f).Paint(Tone::Steel).Move({0, -0.08f, 0}));
}

/// Grenades that are named after something else.
constexpr std::pair<int, Shape (*)()> kNamedGrenades[] = {
    {22, Firecrackers}, {29, FireworkRocket}, {49, Heart}, {50, Turkey}, {52, Flower}};

/// As the weapon holds it.
Shape LoadedArrow() { return Arrow(kArrowLength).Move({0, 0.04f, -0.28f}); }
Shape LoadedBolt() { return Arrow(kBoltLength).Move({0, 0.165f, 0.12f}); }
// The tube's axis is at y = 0.16 and its mouth at z = 0.46. The rocket reaches 0.12 behind its own
// origin, so its tail sits inside the tube.
Shape LoadedRocket() { return Rocket().Move({0, 0.16f, 0.46f}); }

// Each row gives the name, the numbers, the builder, the class's colour and points on the unscaled
// model, and for bow, rpg and crossbow also the loaded projectile. `Weapon` does not check a
// number against the list. The grenade's numbers include those in `kNamedGrenades`, which never
// reach its builder.
constexpr WeaponFamily kFamilies[] = {
    {"smg", {1, 2, 3, 5, 6, 9, 62, 88}, SubmachineGun, Tone::Blue, {0, 0.14f, 0.52f}, {0, 0.08f, 0.15f}},
    {"shotgun", {1, 3, 5, 6, 9, 62, 88}, Shotgun, Tone::Blue, {0, 0.155f, 0.61f}, {0, 0.13f, 0.2f}},
    {"bow", {1, 3, 5, 9, 62, 88}, Bow, Tone::Blue, {0, 0.03f, 0.35f}, {0, 0.03f, 0}, LoadedArrow},
    {"machinegun",
     {1, 2, 3, 5, 6, 9, 62, 88},
     MachineGun,
     Tone::Orange,
     {0, 0.155f, 0.72f},
     {0, 0.08f, 0.16f}},
    {"rpg",
     {1, 2, 3, 5, 9, 62, 88},
     RocketLauncher,
     Tone::Orange,
     {0, 0.16f, 0.47f},
     {0, 0.16f, -0.3f},
     LoadedRocket},
    {"shield", {1, 3, 5, 9, 43, 62, 88}, Shield, Tone::Orange, {0, 0.28f, 0.08f}, {0, -0.36f, 0.05f}},
    {"sniperrifle",
     {1, 2, 3, 5, 6, 9, 62, 88},
     SniperRifle,
     Tone::Violet,
     {0, 0.145f, 0.7f},
     {0, 0.13f, 0.15f}},
    {"pistol", {1, 2, 3, 5, 9, 62, 88}, Pistol, Tone::Violet, {0, 0.12f, 0.23f}, {0, 0.1f, 0.03f}},
    {"knives", {1, 3, 5, 9, 47, 62, 88}, Knife, Tone::Violet, {0, 0.02f, 0.38f}, {0, 0, 0.2f}},
    {"grenadelauncher",
     {1, 2, 3, 5, 9, 62, 88},
     GrenadeLauncher,
     Tone::Green,
     {0, 0.165f, 0.44f},
     {0, 0.13f, 0.15f}},
    {"sprayer", {1, 3, 5, 6, 9, 62, 88}, Sprayer, Tone::Green, {0, 0.16f, 0.34f}, {0, 0.17f, -0.1f}},
    {"crossbow",
     {1, 3, 5, 9, 62, 88},
     Crossbow,
     Tone::Green,
     {0, 0.165f, 0.38f},
     {0, 0.165f, 0.1f},
     LoadedBolt},
    {"grenade", {1, 22, 29, 49, 50, 52, 62, 88, 91, 92, 93}, Grenade, Tone::Orange, {0, 0.05f, 0}},
};

} // namespace

std::span<const WeaponFamily> WeaponFamilies() { return kFamilies; }

Shape Weapon(std::string_view family, int number) {
    // Has to come before the families, where these numbers would give an ordinary grenade. Named
    // ones get neither a look nor a size.
    for (const auto& [named, make] : kNamedGrenades) {
        if (family == "grenade" && number == named) return make();
    }
    for (const WeaponFamily& row : kFamilies) {
        if (row.name != family) continue;
        const WeaponLook look = LookOf(number, row.classTone);
        return row.make(look).Scale(glm::vec3(look.size));
    }
    // Reached only for an unknown family; an unknown number still yields a weapon.
    throw std::invalid_argument("no such family of weapons");
}

// Call it only for a family whose `loaded` is set. Scaling about the same origin by the same
// factor keeps the projectile in place: for number 9, the rocket's z of 0.46 and the tube's mouth
// both become 0.4876.
Shape LoadedProjectile(const WeaponFamily& family, int number) {
    return family.loaded().Scale(glm::vec3(LookOf(number, family.classTone).size));
}

Shape Staff() {
    // The shaft runs from z = -0.35 to 0.70. The gold ends cover -0.36 to -0.27 and 0.64 to 0.73,
    // and the stone at 0.77 reaches back to 0.71, into the front one.
    Shape staff = Tube(0.022f, 1.05f, {0, 0, -0.35f}, Tone::Red, 12);
    for (const float z : {-0.36f, 0.64f}) staff.Add(Tube(0.032f, 0.09f, {0, 0, z}, Tone::Gold, 12));
    staff.Add(Ellipsoid({0.05f, 0.05f, 0.06f}, 14).Paint(Tone::Teal).Move({0, 0, 0.77f}));
    return staff;
}

Shape Arrow(float length) {
    // The origin lies 0.03 in front of the rear end. `length` includes the head and has to exceed
    // its 0.07: at 0.8 the shaft runs from -0.03 to 0.70 and the tip is at 0.77. Arrows longer
    // than 0.5 get a thicker shaft and larger feathers.
    const float thick = length > 0.5f ? 0.011f : 0.009f, tail = -0.03f, tip = 0.07f;
    Shape arrow = Tube(thick, length - tip, {0, 0, tail}, Tone::Wood, 8);
    const std::array<glm::vec2, 4> head{
        {{thick, 0}, {thick * 2.4f, 0.008f}, {thick * 1.2f, 0.04f}, {0, tip}}};
    arrow.Add(Turned(head, {0, 0, tail + length - tip}, Tone::Steel, 8));
    const float feather = length > 0.5f ? 0.13f : 0.06f;
    // The lower edge lies on the arrow's axis, hidden in the shaft, so turning about z is enough
    // to place all three feathers.
    const std::array<glm::vec2, 4> vane{
        {{tail, 0}, {tail + feather, 0}, {tail + feather * 0.7f, feather * 0.27f}, {tail, feather * 0.32f}}};
    for (const float turn : {0.0f, 120.0f, 240.0f})
        arrow.Add(SideCut(vane, 0.006f, Tone::Red, 0.002f).Turn({0, 0, turn}));
    return arrow;
}

Shape Rocket() {
    // Distances are measured from the rocket's origin, not its tail: it reaches 0.12 back and 0.30
    // forward, where the radius of 0 closes the nose.
    const std::array<glm::vec2, 8> body{{{0.018f, -0.12f},
                                         {0.030f, -0.10f},
                                         {0.026f, 0.02f},
                                         {0.052f, 0.09f},
                                         {0.056f, 0.16f},
                                         {0.040f, 0.24f},
                                         {0.018f, 0.29f},
                                         {0, 0.30f}}};
    Shape rocket = Turned(body, {0, 0, 0}, Tone::Red, 16);
    rocket.Add(Tube(0.058f, 0.022f, {0, 0, 0.115f}, Tone::Cream, 16));
    const std::array<glm::vec2, 4> fin{{{-0.12f, 0.02f}, {-0.01f, 0.02f}, {-0.07f, 0.075f}, {-0.13f, 0.08f}}};
    // The odd multiples of 45 degrees set the four fins diagonally, in an X.
    for (const float turn : {45.0f, 135.0f, 225.0f, 315.0f})
        rocket.Add(SideCut(fin, 0.012f, Tone::Slate, 0.004f).Turn({0, 0, turn}));
    return rocket;
}

Shape LauncherShell() {
    // Flat at the rear, where the radius is 0.036, and closed to a point in front. The gold band's
    // radius of 0.043 lifts it above the body's 0.040.
    const std::array<glm::vec2, 6> body{{{0.036f, -0.05f},
                                         {0.040f, -0.04f},
                                         {0.040f, 0.03f},
                                         {0.030f, 0.065f},
                                         {0.014f, 0.082f},
                                         {0, 0.085f}}};
    Shape shell = Turned(body, {0, 0, 0}, Tone::Green, 14);
    return shell.Add(Tube(0.043f, 0.016f, {0, 0, -0.012f}, Tone::Gold, 14));
}

} // namespace sample
