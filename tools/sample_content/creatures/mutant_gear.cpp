/*
 * Builds the meshes that mutants wear over a hero's body: hats, masks, collars, belts, things hung
 * on the chest or back, and claws. A builder makes primitives, lofts or distance-field surfaces,
 * tones them, turns and moves them into place and merges them into one Shape. Gear that hugs the
 * head samples the hero's head distance function, so it follows that shape. Some hats are modelled
 * for a bare head and then enlarged by OverHair, so their numbers are sizes before scaling. A
 * table pairs mesh paths with builders and is handed out through MutantMeshes, while Claws is
 * called directly with a kind and a side.
 */
#include "tools/sample_content/creatures/modelling.h"
#include "tools/sample_content/creatures/mutants.h"
#include "tools/sample_content/hero/hero_body.h"
#include "tools/sample_content/weapons/gun_parts.h"

#include "engine/space.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace sample {

namespace {

using glm::vec2;
using glm::vec3;

constexpr vec3 kSkull{0, 1.055f, -0.012f}; ///< the centre of a hero's head
// The box passed to Field with the head functions. The cuts made in those functions, at heights
// from 0.872 up, lie above its floor of 0.8, so the cut edges fall inside it.
constexpr vec3 kLow{-0.35f, 0.8f, -0.35f}, kHigh{0.35f, 1.4f, 0.35f};

/// The part of the head shape above a slanted line.
std::function<float(const vec3&)> OverHead(float height, float slope, float thick) {
    // The maximum of two distances is their intersection: a point is inside when it is within
    // `thick` of the head and also above height + slope * z. With height 1.135 and slope 0.1 the
    // edge lies at 1.15 where z is 0.15 and at 1.12 where z is -0.15. The parameters are captured
    // by value, so the function outlives this call.
    return
        [=](const vec3& p) { return std::max(HeroHead().Distance(p) - thick, height + slope * p.z - p.y); };
}
Shape Glow(const vec3& at, float size, Tone tone) {
    // Flattened to 60% in z, so it reads as a lens that faces forward.
    return Toned(Ellipsoid({size, size, size * 0.6f}, 12), tone, 0.8f).Move(at);
}
Shape Ball(const vec3& at, const vec3& radii, Tone tone, float light = 0) {
    return Toned(Ellipsoid(radii, 12), tone, light).Move(at);
}

/// A band that follows the head shape.
Shape HeadBand(float height, float out, float wide, float thick, float slope = 0) {
    // Traces a closed path around the head at one height, then lofts a strip along it. `out` is
    // the gap between the head and the middle of the strip.
    std::vector<Section> round;
    // The loop runs to kSteps inclusive, giving 27 rings of which the last lies on the first.
    // Without it the band would have a gap, as a loft does not join its ends.
    constexpr int kSteps = 26;
    for (int i = 0; i <= kSteps; ++i) {
        const float turn = eng::kTwoPi * static_cast<float>(i) / kSteps;
        const vec3 direction(std::sin(turn), 0, std::cos(turn));
        vec3 p = vec3(0, height, kSkull.z) + direction * 0.3f;
        // Walks inward from 0.3 outside the axis until the head's surface is reached. Each step
        // covers 95% of the reported distance to avoid overshooting; straight toward a surface 0.1
        // away, the rest shrinks to 0.005 and then 0.00025. Past the surface the distance turns
        // negative and the point steps back out.
        for (int step = 0; step < 24; ++step) p -= direction * (HeroHead().Distance(p) * 0.95f);
        p += direction * out;
        // Tilts after the search, so the fit is measured at the untilted height. The formula
        // matches the slanted line in OverHead, so a band and a shell given the same slope stay
        // parallel.
        p.y += slope * p.z;
        round.push_back({p, wide, thick});
    }
    // Widths point up here, so `wide` is half the band's height and `thick` is how far it reaches
    // in and out from the path.
    return Loft(round, eng::kUp, 6);
}

/// Enlarges a hat that fits a bare head. Players wear it over hair, which is thickest at the crown.
Shape OverHair(Shape hat, const vec3& factors) {
    // The fixed point of the scaling. Vertices at height 1.125 keep their height, those above rise
    // and those below sink: with a y factor of 1.7, a point at 1.21 goes to 1.2695.
    constexpr vec3 kRim{0, 1.125f, kSkull.z};
    for (vec3& p : hat.positions) p = kRim + (p - kRim) * factors;
    // Normals are divided by the factors where positions are multiplied, which keeps them
    // perpendicular to an unevenly stretched surface. No factor may be zero.
    for (vec3& normal : hat.normals) normal = eng::normalizeSafe(normal / factors);
    return hat;
}

/// A crown of bones, with horns.
Shape ChiefCrown() {
    SdfModel cap;
    // A thin shell over the upper head, filled out by a flat ball at the crown.
    cap.Field(OverHead(1.135f, 0.1f, 0.018f), kLow, kHigh).Ball({0, 1.21f, -0.02f}, {0.15f, 0.075f, 0.14f});
    Shape crown = ShadedSurface(cap, 0.022f, std::array{Tone::Wood});
    // x coordinates are multiplied by `side`, so one set of numbers gives both horns.
    for (const float side : {-1.0f, 1.0f}) {
        crown.Add(Toned(Horn({{side * 0.13f, 1.18f, 0.02f},
                              {side * 0.24f, 1.22f, 0.03f},
                              {side * 0.30f, 1.31f, 0.06f},
                              {side * 0.285f, 1.41f, 0.10f}},
                             {0.048f, 0.043f, 0.030f, 0.004f}, 10),
                        Tone::Cream));
        // A collar around the horn's root. Turning by 72 degrees away from upright lays its axis
        // 18 degrees above the horizontal, close to the horn's first stretch. The turn comes
        // before the move, so it happens around the collar's own centre.
        crown.Add(Toned(Cylinder(0.055f, 0.03f, 12, 0.01f).Turn({0, 0, side * -72}), Tone::Red, 0.1f)
                      .Move({side * 0.155f, 1.188f, 0.02f}));
    }
    for (int i = 0; i < 7; ++i) {
        // Seven spikes from -66 to 66 degrees in steps of 22, where 0 is straight ahead, so the
        // back stays free.
        const float turn = glm::radians(-66 + 22 * static_cast<float>(i));
        const vec3 foot(0.19f * std::sin(turn), 1.17f, 0.185f * std::cos(turn) - 0.012f);
        crown.Add(Toned(Horn({foot, foot + vec3(0, 0.05f, 0.004f), foot + vec3(0, 0.10f, -0.008f)},
                             {0.021f, 0.017f, 0.003f}, 6),
                        Tone::Cream, 0.1f));
    }
    // A small skull sits in the centre.
    crown.Add(Ball({0, 1.205f, 0.185f}, {0.045f, 0.042f, 0.035f}, Tone::White));
    for (const float side : {-1.0f, 1.0f})
        crown.Add(Ball({side * 0.017f, 1.203f, 0.215f}, {0.012f, 0.013f, 0.008f}, Tone::Black));
    // Scales the finished crown, horns and skull included. A horn tip at x 0.285 and y 1.41 ends
    // up at about 0.416 and 1.61.
    return OverHair(crown, {1.46f, 1.7f, 1.5f});
}
Shape ChiefShoulders() {
    Shape all;
    for (const float side : {-1.0f, 1.0f}) {
        all.Add(Ball({side * 0.125f, 0.76f, 0}, {0.068f, 0.05f, 0.072f}, Tone::Cream));
        for (const float z : {-0.035f, 0.035f})
            all.Add(Toned(Horn({{side * 0.135f, 0.79f, z},
                                {side * 0.165f, 0.84f, z * 1.3f},
                                {side * 0.16f, 0.885f, z * 1.5f}},
                               {0.02f, 0.014f, 0.003f}, 6),
                          Tone::Cream, 0.1f));
    }
    // Beads and a tooth on a string.
    for (int i = 0; i < 9; ++i) {
        // Nine beads from -72 to 72 degrees; the fifth, at 0, sits in the middle of the chest.
        const float turn = glm::radians(-72 + 18 * static_cast<float>(i));
        // The sine term lifts the beads toward the sides, so the string sags in front: 0.70 in the
        // middle and about 0.748 at the ends.
        const vec3 at(0.098f * std::sin(turn), 0.70f + 0.05f * std::fabs(std::sin(turn)),
                      0.088f * std::cos(turn) + 0.004f);
        all.Add(Ball(at, vec3(0.0155f), i % 2 ? Tone::Red : Tone::Gold));
    }
    return all;
}
Shape ChiefBelt() {
    // Lathe profiles are pairs of radius and height. This one starts and ends at radius 0.108,
    // leaving a ring that is open for the body.
    Shape all = Toned(
        Lathe(std::array<vec2, 4>{{{0.108f, 0.47f}, {0.126f, 0.475f}, {0.126f, 0.51f}, {0.108f, 0.515f}}},
              20),
        Tone::Wood);
    for (int i = 0; i < 9; ++i) {
        const float turn = glm::radians(40 * static_cast<float>(i));
        // The strips start at radius 0.13, just outside the belt's 0.126, so their upper ends are
        // not buried in it.
        const vec3 out(std::sin(turn), 0, std::cos(turn)), hip = out * 0.13f + vec3(0, 0.475f, 0);
        const std::array<Section, 4> strip{{{hip, 0.034f, 0.008f},
                                            {hip + out * 0.016f - vec3(0, 0.06f, 0), 0.040f, 0.008f},
                                            {hip + out * 0.03f - vec3(0, 0.12f, 0), 0.030f, 0.007f},
                                            {hip + out * 0.036f - vec3(0, 0.165f, 0), 0.006f, 0.005f}}};
        // The width direction is the tangent at this angle, at right angles to `out`, so each
        // strip lies flat against the hip instead of standing edge-on.
        all.Add(Toned(Loft(strip, {std::cos(turn), 0, -std::sin(turn)}, 6), i % 2 ? Tone::Rock : Tone::Wood,
                      0.05f));
    }
    return all.Add(Ball({0, 0.493f, 0.128f}, {0.032f, 0.030f, 0.018f}, Tone::White));
}

/// Straw hat over hair of grass.
Shape GardenerHat() {
    // The profile runs out along the underside of the brim, back over its top and up the crown.
    // Ending at radius 0 closes the top. Heights are local until the hat is moved to the head.
    Shape hat = Toned(Lathe(std::array<vec2, 7>{{{0.13f, 0},
                                                 {0.30f, -0.025f},
                                                 {0.315f, -0.018f},
                                                 {0.19f, 0.022f},
                                                 {0.165f, 0.10f},
                                                 {0.11f, 0.145f},
                                                 {0, 0.155f}}},
                            22),
                      Tone::Cream, -0.1f);
    hat.Add(Toned(
        Lathe(std::array<vec2, 4>{{{0.17f, 0.025f}, {0.193f, 0.03f}, {0.180f, 0.062f}, {0.16f, 0.064f}}}, 22),
        Tone::Red));
    // Done before the hair and the daisy are added, so those are placed directly in body space and
    // do not tilt with the hat.
    hat.Turn({-10, 0, -7}).Move({0.01f, 1.175f, -0.02f});
    for (int i = 0; i < 22; ++i) {
        // Locks run from 64 to 296 degrees, leaving 128 degrees open around the face. Dividing by
        // 21 puts the last of the 22 exactly on 296. Odd and even locks differ in length, which
        // makes the lower edge ragged.
        const float turn = glm::radians(64 + 232 * static_cast<float>(i) / 21),
                    extent = i % 2 ? 0.15f : 0.19f;
        // `from` is the root under the hat. The middle point of a lock lies 0.045 out and the tip
        // only 0.03, so the lock bulges and then curls back in.
        const vec3 out(std::sin(turn), 0, std::cos(turn)), from = out * 0.165f + vec3(0, 1.165f, -0.012f);
        hat.Add(Toned(Horn({from, from + out * 0.045f - vec3(0, extent * 0.5f, 0),
                            from + out * 0.03f - vec3(0, extent, 0)},
                           {0.026f, 0.022f, 0.003f}, 6),
                      i % 3 ? Tone::Leaf : Tone::Green, -0.05f));
    }
    // A daisy grows on it.
    const vec3 flower(0.13f, 1.24f, 0.115f);
    // The petals circle in the xy plane, so the daisy faces forward.
    for (int i = 0; i < 6; ++i) {
        const float turn = glm::radians(60 * static_cast<float>(i));
        hat.Add(Ball(flower + vec3(std::cos(turn), std::sin(turn), 0) * 0.026f, {0.018f, 0.018f, 0.009f},
                     Tone::White, 0.2f));
    }
    // Returned without OverHair, so the numbers above are the final sizes.
    return hat.Add(Ball(flower + vec3(0, 0, 0.008f), {0.015f, 0.015f, 0.011f}, Tone::Orange, 0.2f));
}
/// A pot on his back with a sunflower that looks over his shoulder.
Shape GardenerPot() {
    // The profile climbs the outer wall to a wider rim and turns down inside to height 0.13, which
    // leaves a visible lip.
    Shape pot = Toned(Lathe(std::array<vec2, 6>{{{0.045f, 0},
                                                 {0.072f, 0.115f},
                                                 {0.082f, 0.118f},
                                                 {0.082f, 0.145f},
                                                 {0.066f, 0.145f},
                                                 {0.06f, 0.13f}}},
                            14),
                      Tone::Orange, -0.1f)
                    .Move({0, 0.56f, -0.165f});
    // The soil sits at 0.69, which is the pot's offset of 0.56 plus the inner lip's 0.13. If the
    // pot is moved, the soil and the stem must move too, as they are placed on their own.
    pot.Add(Ball({0, 0.69f, -0.165f}, {0.064f, 0.016f, 0.064f}, Tone::Wood));
    pot.Add(Toned(
        Horn({{0, 0.69f, -0.165f}, {0.07f, 0.80f, -0.20f}, {0.19f, 0.90f, -0.18f}, {0.255f, 0.985f, -0.13f}},
             {0.014f, 0.013f, 0.012f, 0.011f}, 6),
        Tone::Leaf));
    // Just beyond the stem's last point, so the flower's disc covers the stem's end.
    const vec3 at(0.26f, 1.0f, -0.115f);
    // Built around the origin and turned as a whole before it is moved, so petals and disc keep
    // their arrangement.
    Shape flower;
    for (int i = 0; i < 10; ++i) {
        const float turn = glm::radians(36 * static_cast<float>(i));
        const vec3 direction(std::cos(turn), std::sin(turn), 0);
        const std::array<Section, 4> petal{{{direction * 0.03f, 0.016f, 0.005f},
                                            {direction * 0.055f, 0.020f, 0.006f},
                                            {direction * 0.078f, 0.013f, 0.005f},
                                            {direction * 0.09f, 0.002f, 0.002f}}};
        flower.Add(Toned(Loft(petal, {-direction.y, direction.x, 0}, 6), Tone::Gold, 0.2f));
    }
    flower.Add(Ball({0, 0, 0.006f}, {0.042f, 0.042f, 0.016f}, Tone::Wood));
    return pot.Add(flower.Turn({-8, 14, 0}).Move(at));
}

Shape MinerHelmet() {
    SdfModel shell;
    shell.Blend(0.004f).Field(OverHead(1.125f, -0.02f, 0.030f), kLow, kHigh);
    // A raised ridge along the crown from front to back.
    shell.Limb({0, 1.27f, 0.06f}, 0.020f, {0, 1.255f, -0.12f}, 0.020f);
    Shape helmet = ShadedSurface(shell, 0.021f, std::array{Tone::Red});
    // Has the shell's slope of -0.02 and runs 0.005 above its cut at 1.125, so it covers the cut
    // edge.
    helmet.Add(Toned(HeadBand(1.13f, 0.042f, 0.012f, 0.026f, -0.02f), Tone::Red, -0.1f));
    helmet.Add(Tube(0.048f, 0.055f, {0, 1.185f, 0.165f}, Tone::Slate, 14));
    helmet.Add(Glow({0, 1.185f, 0.218f}, 0.040f, Tone::White));
    // The lamp is enlarged along with the shell: the centre of its glow moves from z 0.218 to
    // about 0.31.
    return OverHair(helmet, {1.38f, 1.8f, 1.4f});
}
/// Dynamite across his chest, and a pickaxe on the back.
Shape MinerBandolier() {
    // The strap runs from the shoulder on the -x side to the hip on the +x side, at an even
    // radius.
    Shape all = Toned(Horn({{-0.085f, 0.775f, 0.02f},
                            {-0.03f, 0.70f, 0.088f},
                            {0.05f, 0.59f, 0.095f},
                            {0.115f, 0.515f, 0.03f}},
                           {0.016f, 0.016f, 0.016f, 0.016f}, 6),
                      Tone::Wood);
    for (int i = 0; i < 4; ++i) {
        // Dividing by 3 spreads the four sticks over both ends of the line, at t 0, 1/3, 2/3 and
        // 1.
        const float t = static_cast<float>(i) / 3;
        const vec3 at = glm::mix(vec3(-0.045f, 0.725f, 0.090f), vec3(0.07f, 0.575f, 0.102f), t);
        all.Add(Toned(Cylinder(0.0155f, 0.07f, 10, 0.004f), Tone::Red).Turn({0, 0, -38}).Move(at));
        // The offset points about 38 degrees from upright, the same way the stick leans, so the
        // fuse sits at its upper end. Change both together.
        all.Add(Ball(at + vec3(0.024f, 0.031f, 0), vec3(0.006f), Tone::Gold, 0.3f));
    }
    all.Add(
        Toned(Horn({{0.15f, 0.42f, -0.125f}, {-0.13f, 0.86f, -0.125f}}, {0.017f, 0.015f}, 8), Tone::Wood));
    // The pick's head shares the handle's depth of z -0.125 and passes close to the handle's upper
    // end. Its radii shrink to 0.004 at both ends to make points.
    return all.Add(Toned(Horn({{-0.27f, 0.74f, -0.125f},
                               {-0.19f, 0.82f, -0.125f},
                               {-0.11f, 0.86f, -0.125f},
                               {-0.01f, 0.90f, -0.125f},
                               {0.07f, 0.90f, -0.125f}},
                              {0.004f, 0.020f, 0.027f, 0.020f, 0.004f}, 8),
                         Tone::Steel));
}

Shape FisherHat() {
    Shape hat = Toned(Lathe(std::array<vec2, 8>{{{0.15f, 0.01f},
                                                 {0.265f, -0.05f},
                                                 {0.275f, -0.042f},
                                                 {0.215f, 0.015f},
                                                 {0.195f, 0.07f},
                                                 {0.155f, 0.125f},
                                                 {0.09f, 0.155f},
                                                 {0, 0.165f}}},
                            22),
                      Tone::Gold, 0.05f);
    // The brim is turned up in front and long behind.
    for (vec3& p : hat.positions) {
        // Picks the outer brim in local coordinates, so this has to run before the hat is turned
        // and moved. The profile points at radius 0.265 and 0.275 qualify; the one at 0.215 is too
        // high and stays put.
        if (p.y < 0.01f && glm::length(vec2(p.x, p.z)) > 0.2f) {
            // The lift grows with z, so the brim bends up gradually from the sides. At z 0.275 it
            // is 0.056, which takes the edge from -0.042 to 0.014.
            p.y += p.z > 0 ? 0.055f * p.z / 0.27f : 0;
            // Behind the head the edge goes from z -0.275 to about -0.336.
            p.z *= p.z < 0 ? 1.22f : 1;
        }
    }
    // The vertices were moved by hand, so the old normals no longer fit the brim.
    SmoothNormals(hat);
    hat.Turn({-6, 0, 0}).Move({0, 1.155f, -0.015f});
    // A hook with a lure.
    hat.Add(Toned(Horn({{0.12f, 1.225f, 0.14f}, {0.14f, 1.19f, 0.165f}, {0.17f, 1.19f, 0.15f}},
                       {0.006f, 0.006f, 0.003f}, 5),
                  Tone::Steel));
    hat.Add(Ball({0.11f, 1.235f, 0.138f}, {0.02f, 0.014f, 0.014f}, Tone::Red, 0.2f));
    // The hook and lure are already part of the hat, so they keep their place on it when it grows.
    return OverHair(hat, {1.26f, 1.25f, 1.3f});
}
/// Two fish and a net's float on his belt.
Shape FisherCatch() {
    Shape all;
    // Adds one fish to `all`. It hangs head up: the sections narrow to the tail's root at -0.065
    // and then widen into a thin fin.
    const auto fish = [&](float yaw, float size, Tone tone) {
        const std::array<Section, 7> body{{{{0, 0.075f, 0}, 0.006f, 0.004f},
                                           {{0, 0.055f, 0}, 0.018f, 0.014f},
                                           {{0, 0.015f, 0}, 0.032f, 0.020f},
                                           {{0, -0.03f, 0}, 0.026f, 0.016f},
                                           {{0, -0.065f, 0}, 0.009f, 0.007f},
                                           {{0, -0.085f, 0}, 0.030f, 0.005f},
                                           {{0, -0.10f, 0}, 0.036f, 0.003f}}};
        Shape one = Toned(Loft(body, eng::kRight, 8), tone, 0.05f);
        // The eye is on the +z side alone, the side that the turn below points away from the body.
        one.Add(Ball({0.014f, 0.042f, 0.014f}, vec3(0.007f), Tone::White, 0.4f));
        one.Add(Ball({0.014f, 0.042f, 0.020f}, vec3(0.0035f), Tone::Black));
        const float turn = glm::radians(yaw);
        // Scale and turn act around the fish's own origin, and the move comes last, so `size` does
        // not change its distance from the hip. The same yaw sets the place and the facing.
        all.Add(one.Scale(vec3(size))
                    .Turn({-12, yaw, 0})
                    .Move({0.158f * std::sin(turn), 0.41f, 0.15f * std::cos(turn)}));
    };
    fish(38, 1.1f, Tone::Blue);
    fish(66, 0.9f, Tone::Orange);
    all.Add(Toned(
        Lathe(std::array<vec2, 4>{{{0.108f, 0.485f}, {0.122f, 0.488f}, {0.122f, 0.508f}, {0.108f, 0.512f}}},
              18),
        Tone::Wood));
    for (const float yaw : {-40.0f, -70.0f}) {
        const float turn = glm::radians(yaw);
        // The test on yaw tells the two floats apart: -40 gives red, -70 gives white.
        all.Add(Ball({0.145f * std::sin(turn), 0.455f, 0.14f * std::cos(turn)}, vec3(0.030f),
                     yaw > -50 ? Tone::Red : Tone::White));
    }
    return all;
}

/// A wolf's whole head over the hero's.
Shape WolfHead(Tone fur, Tone light, Tone eye, bool wild) {
    // Models fur, muzzle and nose as three parts of one surface, then adds eyes, brows, ears and
    // teeth as separate shapes. `wild` adds a mane and changes nothing else.
    SdfModel head;
    head.Blend(0.03f).Field(
        [](const vec3& p) { return std::max(HeroHead().Distance(p) - 0.020f, 0.875f - p.y); }, kLow, kHigh);
    for (const float side : {-1.0f, 1.0f}) {
        head.Strand(
            {{side * 0.10f, 1.19f, -0.02f}, {side * 0.145f, 1.31f, -0.01f}, {side * 0.165f, 1.385f, 0.0f}},
            {0.07f, 0.045f, 0.006f});
        // Whiskers stick out in tufts.
        for (int i = 0; i < 3; ++i)
            head.Strand({{side * 0.15f, 1.03f - 0.05f * static_cast<float>(i), 0.04f},
                         {side * (0.265f - 0.02f * static_cast<float>(i)),
                          0.985f - 0.055f * static_cast<float>(i), 0.0f}},
                        {0.05f, 0.004f});
    }
    // Shapes added from here on belong to part 1, until the next Part call. Before it they belong
    // to part 0, the fur.
    head.Part(1).Blend(0.012f).Limb({0, 0.995f, 0.14f}, 0.068f, {0, 0.975f, 0.255f}, 0.046f);
    head.Ball({0, 0.935f, 0.16f}, {0.056f, 0.034f, 0.075f});
    for (const float side : {-1.0f, 1.0f}) head.Ball({side * 0.075f, 0.965f, 0.13f}, {0.055f, 0.05f, 0.05f});
    head.Part(2).Blend(0.004f).Ball({0, 1.005f, 0.293f}, {0.029f, 0.021f, 0.020f});
    // Tones are listed by part, so their order must follow the Part numbers: fur 0, muzzle 1, nose
    // 2.
    Shape wolf = ShadedSurface(head, 0.0205f, std::array{fur, light, Tone::Black});
    for (const float side : {-1.0f, 1.0f}) {
        // To mirror a rotation in x, the angles around y and z change sign and the one around x
        // does not, which is why -8 has no `side`.
        wolf.Add(Toned(Ellipsoid({0.040f, 0.027f, 0.018f}, 12), eye, 0.8f)
                     .Turn({-8, side * 20, side * 22})
                     .Move({side * 0.082f, 1.082f, 0.178f}));
        // Set 0.016 in front of the eye's centre, so that the pupil shows on its surface.
        wolf.Add(Ball({side * 0.080f, 1.082f, 0.194f}, {0.008f, 0.018f, 0.008f}, Tone::Black));
        wolf.Add(Toned(Ellipsoid({0.055f, 0.016f, 0.022f}, 10), Tone::Black)
                     .Turn({0, side * 20, side * 26})
                     .Move({side * 0.085f, 1.118f, 0.172f}));
        // The red inner ear lies a little in front of the fur ear, following its line to a lower
        // tip.
        wolf.Add(Toned(Horn({{side * 0.125f, 1.22f, 0.038f},
                             {side * 0.148f, 1.30f, 0.032f},
                             {side * 0.16f, 1.35f, 0.018f}},
                            {0.028f, 0.020f, 0.003f}, 6),
                       Tone::Red, 0.1f));
        for (int i = 0; i < 3; ++i) {
            // Teeth step back along the muzzle and outward as it widens: z 0.255, 0.220 and 0.185,
            // with x 0.028, 0.036 and 0.044. The front one reaches down to 0.915 and is the fang;
            // the others stop at 0.930.
            const float z = 0.255f - 0.035f * static_cast<float>(i),
                        x = side * (0.028f + 0.008f * static_cast<float>(i));
            wolf.Add(
                Toned(Horn({{x, 0.955f, z}, {x, i == 0 ? 0.915f : 0.930f, z + 0.004f}}, {0.0085f, 0.001f}, 5),
                      Tone::White, 0.5f));
        }
    }
    if (!wild) return wolf;
    // A mane of spikes from the brow to the nape.
    for (int i = 0; i < 7; ++i) {
        // This angle runs in the yz plane: 0 is forward, 90 up and 180 back. The spikes go from 66
        // to 192 degrees, over the crown to just below the back of the head.
        const float turn = glm::radians(66 + 21 * static_cast<float>(i));
        const vec3 out(0, std::sin(turn), std::cos(turn)), from = kSkull + out * 0.17f;
        // The growing -z offsets sweep the spikes backward.
        wolf.Add(
            Toned(Horn({from, from + out * 0.07f - vec3(0, 0, 0.02f), from + out * 0.12f - vec3(0, 0, 0.06f)},
                       {0.045f, 0.032f, 0.003f}, 6),
                  Tone::Red, 0.05f));
    }
    return wolf;
}
// The mesh table stores builders that take no arguments, so each colouring needs a function of its
// own.
Shape BrownWolfHead() { return WolfHead(Tone::Rock, Tone::Cream, Tone::Gold, false); }
Shape GreyWolfHead() { return WolfHead(Tone::Slate, Tone::White, Tone::Red, true); }

/// A collar of thick fur with something hanging from it.
Shape FurCollar(Tone fur, Tone tips, Tone sign) {
    Shape collar;
    for (int row = 0; row < 2; ++row) {
        for (int i = 0; i < 14; ++i) {
            // The second row is shifted by half a step, about 12.9 degrees, so its tufts fall
            // between those of the first.
            const float turn = eng::kTwoPi * (static_cast<float>(i) + 0.5f * static_cast<float>(row)) / 14;
            const vec3 out(std::sin(turn), 0, std::cos(turn));
            const float y = 0.80f - 0.03f * static_cast<float>(row),
                        reach = 0.075f + 0.024f * static_cast<float>(row);
            // The collar is an ellipse, 1.2 times as wide as it is deep, to suit the shoulders.
            // The upper row starts at x 0.09 and z 0.075; the lower one is wider by 0.024 before
            // that factor.
            const vec3 from = out * vec3(reach * 1.2f, 0, reach) + vec3(0, y, -0.008f);
            collar.Add(Toned(Horn({from, from + out * vec3(0.05f, 0, 0.035f) - vec3(0, 0.035f, 0),
                                   from + out * vec3(0.055f, 0, 0.04f) - vec3(0, 0.09f, 0)},
                                  {0.036f, 0.030f, 0.003f}, 6),
                             row == 0 ? tips : fur));
        }
    }
    collar.Add(Ball({0, 0.675f, 0.125f}, {0.028f, 0.030f, 0.014f}, sign, 0.25f));
    return collar;
}
Shape BrownCollar() { return FurCollar(Tone::Wood, Tone::Rock, Tone::Gold); }
Shape GreyCollar() { return FurCollar(Tone::Slate, Tone::White, Tone::Red); }

/// A wide hat over a mask with glowing lenses.
Shape HunterMask() {
    SdfModel mask;
    mask.Blend(0.006f).Field(
        [](const vec3& p) {
            // Intersects a 0.014 thick shell with the heights from 0.872 to 1.2, so the mask is
            // open at the top and at the neck.
            return std::max({HeroHead().Distance(p) - 0.014f, 0.872f - p.y, p.y - 1.2f});
        },
        kLow, kHigh);
    mask.Part(1).Ball({0, 0.955f, 0.165f}, {0.068f, 0.058f, 0.045f});
    Shape all = ShadedSurface(mask, 0.0205f, std::array{Tone::Cream, Tone::Slate});
    // The strap runs at the height of the goggles, 1.06.
    all.Add(Toned(HeadBand(1.062f, 0.018f, 0.016f, 0.007f), Tone::Slate));
    for (const float side : {-1.0f, 1.0f}) {
        // The first turn tips the cylinder to face forward, inside Toned, so its tone is worked
        // out in that position. The second then angles it outward by 22 degrees to its side.
        all.Add(Toned(Cylinder(0.056f, 0.04f, 16, 0.01f).Turn({90, 0, 0}), Tone::Slate)
                    .Turn({0, side * 22, 0})
                    .Move({side * 0.075f, 1.06f, 0.178f}));
        all.Add(Toned(Ellipsoid({0.042f, 0.042f, 0.018f}, 14), Tone::Blue, 0.7f)
                    .Turn({0, side * 22, 0})
                    .Move({side * 0.083f, 1.06f, 0.197f}));
        // The -0.012 is not multiplied by `side`, so both glints lie on the same side of their
        // lenses, as from one light.
        all.Add(Ball({side * 0.083f - 0.012f, 1.074f, 0.212f}, {0.010f, 0.010f, 0.005f}, Tone::White, 1));
    }
    for (int i = 0; i < 3; ++i)
        all.Add(
            Ball({0, 0.975f - 0.018f * static_cast<float>(i), 0.212f - 0.002f * static_cast<float>(i * i)},
                 {0.026f, 0.004f, 0.006f}, Tone::Black));
    Shape hat = Toned(Lathe(std::array<vec2, 9>{{{0.14f, 0},
                                                 {0.335f, -0.012f},
                                                 {0.345f, 0},
                                                 {0.32f, 0.012f},
                                                 {0.185f, 0.02f},
                                                 {0.17f, 0.12f},
                                                 {0.155f, 0.165f},
                                                 {0.09f, 0.175f},
                                                 {0, 0.16f}}},
                            24),
                      Tone::Slate, -0.05f);
    // The test on the radius spares the crown, which is at most 0.185 wide. At the edge, with x
    // 0.345, the rise is about 0.13; straight ahead it is 0.
    for (vec3& p : hat.positions) // The brim curves up at both sides.
        p.y += 1.1f * p.x * p.x * (glm::length(vec2(p.x, p.z)) > 0.2f ? 1.0f : 0.0f);
    // Must follow the bending, and comes before the band and buckle are added, so those keep their
    // own normals.
    SmoothNormals(hat);
    hat.Add(Toned(
        Lathe(std::array<vec2, 4>{{{0.17f, 0.022f}, {0.192f, 0.025f}, {0.184f, 0.065f}, {0.165f, 0.067f}}},
              24),
        Tone::Red));
    hat.Add(Toned(Cylinder(0.024f, 0.012f, 12, 0.004f).Turn({90, 0, 0}), Tone::Gold, 0.2f)
                .Move({0, 0.045f, 0.19f}));
    // Only the hat is enlarged, as the mask already fits the face. Without its tilt, the opening
    // goes from 1.165 to 1.185 by scaling and to 1.15 by the last move, which hides the mask's
    // upper edge at 1.2.
    return all.Add(OverHair(hat.Turn({-4, 0, 0}).Move({0, 1.165f, -0.015f}), {1.22f, 1.5f, 1.24f})
                       .Move({0, -0.035f, 0}));
}
/// A long red scarf.
Shape HunterScarf() {
    SdfModel scarf;
    scarf.Blend(0.014f).Ring({0, 0.815f, -0.006f}, 0.076f, 0.032f, {-8, 0, 0});
    // Two tails of different length fall down the back. A strand takes one radius per point, so
    // both lists must grow together.
    scarf.Strand(
        {{-0.03f, 0.81f, -0.09f}, {-0.06f, 0.76f, -0.17f}, {-0.11f, 0.66f, -0.22f}, {-0.13f, 0.54f, -0.25f}},
        {0.022f, 0.034f, 0.036f, 0.014f});
    scarf.Strand({{0.0f, 0.81f, -0.095f}, {0.02f, 0.74f, -0.17f}, {0.04f, 0.62f, -0.21f}},
                 {0.02f, 0.030f, 0.012f});
    return ShadedSurface(scarf, 0.0165f, std::array{Tone::Red});
}
/// Vials of holy water across his chest.
Shape HunterVials() {
    // The same strap as the miner's with x mirrored, and slightly thinner.
    Shape all = Toned(Horn({{0.085f, 0.775f, 0.02f},
                            {0.03f, 0.70f, 0.088f},
                            {-0.05f, 0.59f, 0.095f},
                            {-0.115f, 0.515f, 0.03f}},
                           {0.015f, 0.015f, 0.015f, 0.015f}, 6),
                      Tone::Wood);
    for (int i = 0; i < 3; ++i) {
        const vec3 at =
            glm::mix(vec3(0.04f, 0.715f, 0.094f), vec3(-0.065f, 0.58f, 0.104f), static_cast<float>(i) / 2);
        all.Add(Toned(Cylinder(0.016f, 0.048f, 10, 0.005f), Tone::Blue, 0.3f).Turn({0, 0, 38}).Move(at));
        // The cork lies along the vial's lean of 38 degrees, now toward -x, so it has to change
        // with that turn.
        all.Add(Ball(at + vec3(-0.018f, 0.024f, 0), vec3(0.011f), Tone::Gold, 0.1f));
    }
    for (const float side : {-1.0f, 1.0f})
        all.Add(Ball({side * 0.122f, 0.757f, 0}, {0.056f, 0.034f, 0.058f}, Tone::Steel));
    return all;
}

// Each entry holds a mesh path, the name of a place on the body and the builder. Builders are
// stored as functions and not run here, so listing a mesh costs nothing until someone calls it.
constexpr MutantMesh kMeshes[] = {
    {"head/helmet/mesh_jiangshishouling_helmet", "head", ChiefCrown},
    {"trinket/upperbody/mesh_jiangshishouling_trinket02_lod0", "chest", ChiefShoulders},
    {"trinket/lowerbody/mesh_jiangshishouling_trinket01_lod0", "back_a", ChiefBelt},
    {"head/hair/mesh_jiangshiyuanding_hair_lod0", "head", GardenerHat},
    {"trinket/upperbody/mesh_jiangshiyuanding_trinket_lod0", "chest", GardenerPot},
    {"head/helmet/mesh_jiangshikg_helmet_lod0", "head", MinerHelmet},
    {"trinket/upperbody/mesh_jiangshikg_trinket_lod0", "chest", MinerBandolier},
    {"head/helmet/mesh_jiangshiyf_helmet", "head", FisherHat},
    {"trinket/lowerbody/mesh_jiangshiyf_trinket01_lod0", "back_a", FisherCatch},
    {"head/helmet/mesh_langren_helmet_lod0", "head", BrownWolfHead},
    {"trinket/upperbody/mesh_langren_trinket_lod0", "chest", BrownCollar},
    {"head/helmet/mesh_langren02_helmet_lod0", "head", GreyWolfHead},
    {"trinket/upperbody/mesh_langren02_trinket_lod0", "chest", GreyCollar},
    {"head/helmet/mesh_zombiehunter_helmet_lod0", "head", HunterMask},
    {"trinket/upperbody/mesh_zombiehunter_trinket01_lod0", "neck", HunterScarf},
    {"trinket/upperbody/mesh_zombiehunter_trinket02_lod0", "chest", HunterVials},
};

} // namespace

// The span points at a constant table with static lifetime, so callers may keep it.
std::span<const MutantMesh> MutantMeshes() { return kMeshes; }

// Makes a grip and a fan of curved blades around the origin, pointing to +z. `kind` counts from 1,
// and only the sign of `side` matters: a negative one mirrors the result in x.
Shape Claws(int kind, float side) {
    struct Look {
        Tone blade, band;
        int blades;
        float length, thick, bend;
    };
    constexpr std::array<Look, 6> looks{{{Tone::Steel, Tone::Orange, 2, 0.30f, 0.022f, 0.4f},
                                         {Tone::Steel, Tone::Leaf, 4, 0.25f, 0.013f, 0.15f},
                                         {Tone::Steel, Tone::Gold, 1, 0.30f, 0.026f, 1.1f},
                                         {Tone::Cream, Tone::Red, 3, 0.28f, 0.022f, 0.45f},
                                         {Tone::White, Tone::Wood, 4, 0.23f, 0.018f, 0.55f},
                                         {Tone::Red, Tone::Black, 4, 0.29f, 0.020f, 0.5f}}};
    // Kinds out of range take the nearest look: 0 gives the first and 9 the sixth.
    const Look& look = looks[static_cast<std::size_t>(std::clamp(kind, 1, 6) - 1)];
    Shape claws = Toned(Box({0.10f, 0.05f, 0.06f}, 0.02f), look.band).Move({0, 0.03f, 0.035f});
    claws.Add(Tube(0.058f, 0.05f, {0, 0, -0.055f}, look.band, 12));
    for (int i = 0; i < look.blades; ++i) {
        // Spreads the blades evenly from -1 to 1; four of them get -1, -1/3, 1/3 and 1. A single
        // blade is put in the middle, as the formula would divide zero by zero.
        const float across =
            look.blades == 1 ? 0 : static_cast<float>(i) / static_cast<float>(look.blades - 1) * 2 - 1;
        // `direction` is not normalised: its z is 1, so each blade reaches exactly `length`
        // forward, however far it fans out.
        const vec3 from(0.042f * across, 0.035f, 0.05f), direction(0.16f * across, 0.1f, 1),
            down(0, -look.bend * look.length * 0.5f, 0);
        const auto at = [&](float t) {
            // The drop grows with the square of t, so a blade leaves the grip nearly straight and
            // curves down toward its tip. For the third look, with length 0.30 and bend 1.1, the
            // tip is at y 0.035 + 0.03 - 0.165 + 0.055 = -0.045.
            return from + direction * (look.length * t) + down * (t * t) + vec3(0, 0.05f * look.bend * t, 0);
        };
        const std::array<Section, 5> blade{{{at(0), look.thick, look.thick},
                                            {at(0.3f), look.thick * 1.15f, look.thick * 0.8f},
                                            {at(0.6f), look.thick * 0.9f, look.thick * 0.6f},
                                            {at(0.85f), look.thick * 0.5f, look.thick * 0.35f},
                                            {at(1), 0.001f, 0.001f}}};
        // With the width pointing up, the blades are taller than they are broad beyond the root,
        // like an edge for slashing.
        claws.Add(Toned(Loft(blade, eng::kUp, 6), look.blade, 0.1f));
    }
    // Mirroring comes last, so the grip and all blades flip together.
    return side < 0 ? claws.Scale({-1, 1, 1}) : claws;
}

} // namespace sample
