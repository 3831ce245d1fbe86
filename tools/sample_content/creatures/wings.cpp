/*
 * Generates wings and capes from a table of styles: a skinned mesh, a painted texture, a skeleton
 * and its clips. WingMesh picks a shape function by kind. Wings are modelled as a right half in
 * unscaled dimensions, scaled at the end, simplified and mirrored, while a cape is built whole.
 * The shape functions address one half of the texture or the other through MapToTextureHalf, and
 * WingImage paints the two halves to match. Mesh and rig meet only in the bone tables, so
 * WriteWingRig needs the same size as the mesh, and capes need WriteCapeRig.
 */
#include "tools/sample_content/creatures/wings.h"

#include "tools/sample_content/creatures/modelling.h"
#include "tools/sample_content/effects/brush.h"
#include "tools/sample_content/hero/pose_curves.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/icon.h"
#include "tools/sample_content/shapes/decimation.h"

#include "engine/space.h"

#include <fmt/format.h>

#include <array>
#include <cmath>

namespace sample {

namespace {

using eng::Color;
using glm::vec2;
using glm::vec3;

/// Feathers and membranes use the texture's left half, plumage and bones its right one.
constexpr int kImageHeight = 128;

// Each row gives token, kind, size, then the colours light, main, tips and bone. The kind selects
// both the shape and the painter. Capes keep size 1 because CapeShape takes no size. A size above
// 2 also makes WingMesh simplify more coarsely.
constexpr WingStyle kStyles[] = {
    {"wing01", WingStyle::Feathers, 1.12f, "FFFFFF", "E4EEFF", "8FC4FF", "FFF6DC"},
    {"wing02", WingStyle::Dragon, 1.1f, "B06CFF", "5A2A9C", "231033", "2E2638"},
    {"wing03", WingStyle::Feathers, 0.82f, "FFFFFF", "FFF3D6", "FFC95E", "FFFFFF"},
    {"wing04", WingStyle::Dragon, 0.78f, "F26A5A", "8C1F3C", "2A0F1C", "33262E"},
    {"wing05", WingStyle::Feathers, 0.98f, "FFFFFF", "FFC9DF", "FF6FA8", "FFEBD0"},
    {"wing07", WingStyle::Feathers, 0.92f, "FFF3A8", "FFC93A", "F0752A", "FFE27A"},
    {"wing08", WingStyle::Feathers, 1.15f, "FFFFFF", "C2D2FF", "7A66F2", "FFF2C2"},
    {"wing09", WingStyle::Feathers, 0.8f, "FFD8B8", "F2553D", "A01C30", "FFE0C0"},
    {"wing12", WingStyle::Fairy, 1.0f, "E9FFF6", "54E6C8", "B56CFF", "FFF0B0"},
    {"wing13", WingStyle::Cape, 1.0f, "5A4E74", "2E2940", "D8344A", "3A3450"},
    {"wing14", WingStyle::Cape, 1.0f, "F25A50", "C4202C", "FFD24A", "8C1A22"},
    {"wing16", WingStyle::Cape, 1.0f, "9A74F0", "5B3AB0", "F0E0FF", "38246E"},
    {"wing17", WingStyle::Dragon, 1.15f, "FFB24A", "D8342E", "6E1626", "4A3A44"},
    // Bosses wear these too; heroes get them smaller.
    {"wing19", WingStyle::Feathers, 2.3f, "E8FFFF", "6FD9F2", "1F7FD0", "D8F4FF"},
    {"wing20", WingStyle::Feathers, 2.6f, "FFB08A", "E8363C", "541430", "FFD08A"},
    {"wing21", WingStyle::Cape, 1.0f, "8CD8FA", "3C9FE0", "FFFFFF", "2C6EA8"},
    {"wing22", WingStyle::Cape, 1.0f, "FFF6EA", "F0DCC8", "E23A40", "B02C34"},
    {"wing24", WingStyle::Feathers, 1.12f, "F0F6FF", "6C8CFF", "3A2AA8", "FFE9A0"},
    {"wing25", WingStyle::Feathers, 1.12f, "6A6488", "2B2838", "8A5BE0", "D8B050"},
    {"wing29", WingStyle::Fairy, 1.05f, "FFF4C0", "FF7AC0", "5A7CFF", "FFE27A"},
    {"wing30", WingStyle::Fairy, 0.95f, "FFE2A0", "D98A3A", "7A4426", "6E4A30"},
    {"wing42", WingStyle::Cape, 1.0f, "8A94A8", "4A5468", "E8EEF6", "C8D0DC"},
};

// The order must match kWingBones, because these values index it. Two more rules hang on it: a
// left bone stands three places before its right twin, and a tip directly follows its wing.
enum WingBone { Root, Chest, WingL, TipL, EndL, WingR, TipR, EndR };
/// "wing_vfx" bones are where trails begin.
constexpr std::array<CreatureBone, 8> kWingBones{{
    {"root", -1, {0, 0, 0}},
    {"chest", 0, {0, 0, 0}},
    {"wing_l", 1, {-0.04f, 0.02f, -0.03f}},
    {"tip_l", 2, {-0.27f, 0.17f, -0.11f}},
    {"wing_vfx_l", 3, {-0.54f, 0.26f, -0.2f}},
    {"wing_r", 1, {0.04f, 0.02f, -0.03f}},
    {"tip_r", 5, {0.27f, 0.17f, -0.11f}},
    {"wing_vfx_r", 6, {0.54f, 0.26f, -0.2f}},
}};
// Turns the right side's bones into the left side's when the mesh is mirrored: WingR, 5, becomes
// WingL, 2, and TipR, 6, becomes TipL, 3. Root, chest and bones already on the left stay as they
// are.
int MirroredBone(int bone) { return bone >= WingR ? bone - 3 : bone; }

/// Along the wing's own arm: the shoulder at 0, the wrist at 0.5, the last joint at 1.
vec3 OnArm(float t) {
    // Control points of a cubic Bézier curve. It starts at the shoulder and finishes at the end,
    // but elbow and wrist only pull it towards them: t = 0.5 gives about (0.214, 0.191, -0.098).
    const vec3 shoulder(0.035f, 0.0f, -0.025f), elbow(0.13f, 0.20f, -0.08f), wrist(0.29f, 0.24f, -0.12f),
        end(0.42f, 0.21f, -0.16f);
    // The weights are the Bernstein polynomials, which sum to 1. A t slightly above 1 extends the
    // curve past its end, which FeatherWing uses for the roll on the arm.
    const float u = 1 - t;
    return shoulder * (u * u * u) + elbow * (3 * u * u * t) + wrist * (3 * u * t * t) + end * (t * t * t);
}

// Squeezes coordinates from 0..1 into one half, with a margin of 0.02 so that filtering does not
// pick up colour from the other half. On the left, u runs from 0.02 to 0.48, on the right from
// 0.52 to 0.98. Apply it once to each part, before the part is added to a whole.
Shape MapToTextureHalf(Shape shape, bool right) {
    for (vec2& uv : shape.uv) uv = {0.02f + 0.46f * uv.x + (right ? 0.5f : 0.0f), 0.02f + 0.96f * uv.y};
    return shape;
}

/// Selects which of the two bones a part is bound to, by its position along the arm.
Shape OnWing(Shape shape, float t) {
    // Up to t = 0.4 the part follows WingR alone, from 0.7 on TipR alone, and at 0.55 both
    // equally.
    const float out = eng::smoothstep((t - 0.4f) / 0.3f);
    // Every vertex gets the same weights, so the part moves as one stiff piece and does not bend
    // at the joint.
    shape.weights.assign(shape.positions.size(), {{WingR, TipR}, {1 - out, out, 0, 0}});
    return shape;
}

// One feather, before the style's size is applied. FeatherWing fills in the first five values and
// leaves bend at its default.
struct Plume {
    vec3 root;
    float angle; ///< degrees in the wing's plane: 0 points outward, 90 up
    float length, width, thick;
    float bend = 0.25f; ///< how far the tip trails behind
};
Shape PlumeShape(const Plume& plume) {
    const float angle = glm::radians(plume.angle);
    // The direction leans backward by 0.22 for each unit outward, so plumes sweep away from the
    // back. The second vector is perpendicular to it within the wing's plane: for an angle of 0 it
    // points straight up.
    const vec3 direction(std::cos(angle), std::sin(angle), -0.22f),
        across(-std::sin(angle), std::cos(angle), 0);
    // Pairs of position along the plume and share of its full width. It is widest at 0.6 and
    // closes to a tenth at the tip.
    constexpr std::array<vec2, 6> kOutline{
        {{0, 0.30f}, {0.3f, 0.84f}, {0.6f, 1}, {0.82f, 0.84f}, {0.94f, 0.52f}, {1, 0.10f}}};
    std::vector<Section> rings;
    for (const vec2& at : kOutline) {
        vec3 p = plume.root + direction * (plume.length * at.x);
        // The square keeps the root straight and puts the curve near the tip. With a bend of 0.25
        // the tip trails by an eighth of the length, in addition to the lean of the direction.
        p.z -= plume.bend * plume.length * at.x * at.x * 0.5f;
        // Tips curl down a little, as feathers do.
        p -= across * (0.10f * plume.length * at.x * at.x);
        // Thickness follows the outline but also thins towards the tip: about 0.48 of the full
        // value at the root and 0.13 at the end.
        rings.push_back({p, plume.width * at.y, plume.thick * (0.25f + 0.75f * at.y) * (1 - 0.6f * at.x)});
    }
    return Loft(rings, across, 4);
}

// Layers three rows of plumes over each other, then covers their roots with a roll along the arm.
// The rows get shorter, thicker and further forward, so that each hides where the previous one
// begins.
Shape FeatherWing(float size) {
    Shape wing;
    const auto row = [&](int count, float from, float to, vec2 angles, vec2 lengths, float width, float thick,
                         float ahead, bool plumage) {
        for (int i = 0; i < count; ++i) {
            // A row needs at least two plumes, since this divides by count - 1.
            const float fraction = static_cast<float>(i) / static_cast<float>(count - 1),
                        t = from + (to - from) * fraction;
            // Makes the plumes near the middle of a row the longest. The factor is 0.59 at the
            // first plume, peaks at 1 just before the middle and falls to 0.54 at the last. In the
            // first row that gives lengths of about 0.24, 0.33 and 0.22, so the lower limit itself
            // is not reached.
            const float full = std::sin(eng::kPi * (0.2f + 0.62f * fraction));
            Plume plume{OnArm(t), angles.x + (angles.y - angles.x) * fraction,
                        lengths.x + (lengths.y - lengths.x) * full, width, thick};
            // Each lies a little over its neighbour.
            plume.root.z += ahead + 0.004f * static_cast<float>(i % 2);
            // The same t places the plume and chooses its bones, so plumes near the body follow
            // the wing and the outer ones follow the tip.
            wing.Add(OnWing(MapToTextureHalf(PlumeShape(plume), plumage), t));
        }
    };
    // Angles go from nearly straight down beside the body to 34 degrees upward at the end of the
    // arm. This row alone uses the feather drawing; the two shorter ones take plumage from the
    // right half.
    row(9, 0.16f, 1, {-84, 34}, {0.10f, 0.33f}, 0.042f, 0.011f, 0, false);
    row(7, 0.12f, 0.95f, {-74, 26}, {0.09f, 0.20f}, 0.040f, 0.020f, 0.002f, true);
    row(6, 0.08f, 0.92f, {-60, 20}, {0.06f, 0.105f}, 0.036f, 0.028f, 0.004f, true);
    // The arm itself is a soft roll of down.
    std::vector<Section> arm;
    // The radius is cut to 0.6 at the first section to close the roll at the shoulder, then tapers
    // from about 0.032 to 0.017.
    for (int i = 0; i <= 7; ++i) {
        const float t = static_cast<float>(i) / 7, thick = 0.034f * (1 - 0.5f * t) * (i == 0 ? 0.6f : 1);
        arm.push_back({OnArm(t * 1.02f) + vec3(0, 0.004f, 0.004f), thick, thick});
    }
    Shape roll = MapToTextureHalf(Loft(arm, eng::kUp, 8), true);
    // Keeps only a strip of the texture, about 0.10 to 0.20 in v, so the whole plumage drawing is
    // not stretched along the arm.
    for (vec2& uv : roll.uv) uv.y = 0.1f + 0.1f * uv.y;
    // The roll spans both bones, so it is weighted by its distance along the arm instead of as one
    // stiff piece like the plumes. The two reaches leave a gap around the middle, where the joint
    // bends.
    wing.Add(Skinned(std::move(roll), std::array<Reach, 2>{{{WingR, OnArm(0), OnArm(0.45f)},
                                                            {TipR, OnArm(0.55f), OnArm(1)}}}));
    // Scaling comes last because the reaches and dimensions above are all unscaled. WriteWingRig
    // scales the bones by the size it is given, and the two must agree.
    for (vec3& p : wing.positions) p *= size;
    return wing;
}

/// Four blades, like a dragonfly's wings.
Shape FairyWing(float size) {
    const auto leaf = [](const vec3& root, float angle, float length, float width) {
        const float turn = glm::radians(angle);
        const vec3 direction(std::cos(turn), std::sin(turn), -0.3f),
            across(-std::sin(turn), std::cos(turn), 0);
        constexpr std::array<vec2, 8> kOutline{{{0, 0.10f},
                                                {0.12f, 0.34f},
                                                {0.3f, 0.72f},
                                                {0.5f, 0.97f},
                                                {0.68f, 1},
                                                {0.84f, 0.8f},
                                                {0.95f, 0.44f},
                                                {1, 0.06f}}};
        std::vector<Section> rings;
        for (const vec2& at : kOutline) {
            // The second term bows the blade sideways, by at most 0.04 of its length at the middle
            // and not at all at either end. The third bends the tip backward by 0.12 of the
            // length.
            const vec3 p = root + direction * (length * at.x) +
                           across * (0.16f * length * at.x * (1 - at.x)) -
                           vec3(0, 0, 0.12f * length * at.x * at.x);
            rings.push_back({p, width * at.y, 0.007f});
        }
        return MapToTextureHalf(Loft(rings, across, 8), false);
    };
    // The last argument of OnWing is a choice of stiffness here, not a place on the arm. With 0.45
    // the upper blade takes 7% from the tip bone, the middle one with 0.5 takes 26%, and the lower
    // one with 0.4 takes nothing, so the blades spread apart when the tip turns.
    Shape wing = OnWing(leaf({0.03f, 0.03f, -0.03f}, 44, 0.62f, 0.135f), 0.45f);
    wing.Add(OnWing(leaf({0.035f, 0.0f, -0.025f}, 8, 0.47f, 0.105f), 0.5f));
    wing.Add(OnWing(leaf({0.03f, -0.03f, -0.02f}, -46, 0.36f, 0.085f), 0.4f));
    // A small spindle on the body's axis. Its sections are centred on x = 0, so the mirrored copy
    // falls on the same place.
    const std::array<Section, 5> stem{{{{0, -0.08f, -0.025f}, 0.004f, 0.004f},
                                       {{0, -0.04f, -0.02f}, 0.028f, 0.024f},
                                       {{0, 0.01f, -0.02f}, 0.036f, 0.030f},
                                       {{0, 0.05f, -0.02f}, 0.026f, 0.024f},
                                       {{0, 0.09f, -0.025f}, 0.004f, 0.004f}}};
    Shape gem = MapToTextureHalf(Loft(stem, eng::kRight, 8), true);
    wing.Add(OnWing(std::move(gem), 0));
    for (vec3& p : wing.positions) p *= size;
    return wing;
}

/// Fingers with a membrane between them, scalloped at its edge.
Shape DragonWing(float size) {
    const vec3 wrist(0.24f, 0.25f, -0.10f);
    // The ends of the fingers, from the upper one to the hero's own side.
    constexpr std::array<vec3, 5> kEnds{{{0.53f, 0.47f, -0.24f},
                                         {0.64f, 0.20f, -0.27f},
                                         {0.50f, -0.07f, -0.24f},
                                         {0.26f, -0.18f, -0.16f},
                                         {0.045f, -0.12f, -0.03f}}};
    // Gives a point of the wing's surface. Whole values of finger lie on a finger, fractions on
    // the membrane between two, and t runs from the wrist to the outer edge. At t = 0 every finger
    // value gives the wrist, so the surface is a fan.
    const auto onFinger = [&](float finger, float t) {
        // The limit keeps i + 1 inside the array: finger 4 becomes i = 3 with a fraction of 1,
        // which is the last end point.
        const auto i = std::min(static_cast<std::size_t>(finger), kEnds.size() - 2);
        // This is 0 on a finger and 1 halfway to the next. It shortens the way from the wrist, so
        // halfway the edge reaches only 76% of the distance, which produces the scallops.
        const float fraction = finger - static_cast<float>(i), between = std::sin(eng::kPi * fraction);
        const vec3 end = glm::mix(kEnds[i], kEnds[i + 1], fraction);
        // Fingers bend, and between two of them the membrane sags in an arc.
        vec3 p = glm::mix(wrist, end, t * (1 - 0.24f * between * t));
        // Bows the fingers without moving the wrist or the tips, as t * (1 - t) is 0 at both. The
        // bow is strongest for finger 0, at most (0.025, 0.015, 0.015), and gone for finger 4.
        p += vec3(0.05f, 0.03f, 0.03f) * (t * (1 - t) * (4 - finger) * 0.5f);
        p.z -= 0.025f * between * t;
        return p;
    };
    Shape wing;
    // Keep kAcross a multiple of 4, the number of gaps. Only then do columns of vertices fall
    // exactly on the fingers, where the bones are drawn.
    constexpr int kAcross = 16, kAlong = 6;
    Shape skin;
    for (int i = 0; i <= kAcross; ++i) {
        for (int k = 0; k <= kAlong; ++k) {
            const float finger = 4.0f * static_cast<float>(i) / kAcross, t = static_cast<float>(k) / kAlong;
            skin.positions.push_back(onFinger(finger, t));
            const float fraction = finger - std::floor(finger);
            // Rises from 0 on a finger to 1 halfway and returns to 0 at the next, so neighbouring
            // gaps can share the column of vertices on a finger without a jump in u.
            skin.uv.emplace_back(0.5f - 0.5f * std::cos(eng::kTwoPi * fraction), t);
        }
    }
    for (int i = 0; i < kAcross; ++i) {
        for (int k = 0; k < kAlong; ++k) {
            // Vertices are stored column by column, kAlong + 1 to each, so b is a's neighbour in
            // the next column. The last square has a = 110 and b + 1 = 118, the last of 119
            // vertices.
            const auto a = static_cast<std::uint32_t>(i * (kAlong + 1) + k), b = a + kAlong + 1;
            for (const std::uint32_t corner : {a, b, b + 1, a, b + 1, a + 1})
                skin.triangles.push_back(corner);
        }
    }
    SmoothNormals(skin, 80);
    wing.Add(Skinned(MapToTextureHalf(std::move(skin), false),
                     std::array<Reach, 2>{{{WingR, {0.05f, -0.1f, -0.03f}, {0.12f, 0.14f, -0.06f}, 0.05f},
                                           {TipR, wrist, kEnds[1], 0.06f}}},
                     0.12f));

    // Each bone of the wing is a stiff horn. The line and the radii need the same number of
    // entries, and t selects the skeleton's bones as in OnWing.
    const auto bone = [&](const std::vector<vec3>& line, const std::vector<float>& radii, float t) {
        wing.Add(OnWing(MapToTextureHalf(Horn(line, radii, 6), true), t));
    };
    bone({{0.03f, -0.04f, -0.015f}, {0.075f, 0.08f, -0.05f}, {0.15f, 0.19f, -0.08f}, wrist},
         {0.026f, 0.036f, 0.028f, 0.036f}, 0.3f);
    // Stops before the last end point, so the membrane's edge beside the body has no finger of its
    // own.
    for (std::size_t i = 0; i < kEnds.size() - 1; ++i) {
        const auto finger = static_cast<float>(i);
        // The points come from onFinger, so the bones follow the membrane's own curve. Going on to
        // 1.05 lets the claws stick out beyond its edge. With 0.62 they follow the tip bone by
        // 82%.
        bone({onFinger(finger, 0), onFinger(finger, 0.35f), onFinger(finger, 0.7f), onFinger(finger, 1.05f)},
             {0.028f, 0.020f, 0.015f, 0.003f}, 0.62f);
    }
    // The thumb's claw.
    bone({wrist, wrist + vec3(0.005f, 0.06f, 0.012f), wrist + vec3(0.045f, 0.115f, 0.02f)},
         {0.03f, 0.022f, 0.002f}, 0.62f);
    for (vec3& p : wing.positions) p *= size;
    return wing;
}

enum CapeBone { CapeRoot, CapeChest, CapeTop, CapeMiddle, CapeHem };
// A single chain, each bone the child of the one before, in the order of CapeBone. WriteCapeRig
// and the weights in CapeShape count upward from CapeTop.
constexpr std::array<CreatureBone, 5> kCapeBones{{
    {"root", -1, {0, 0, 0}},
    {"chest", 0, {0, 0, 0}},
    {"cape_top", 1, {0, 0.10f, -0.04f}},
    {"cape_middle", 2, {0, -0.12f, -0.09f}},
    {"cape_hem", 3, {0, -0.32f, -0.13f}},
}};

/// From collar to knee, in folds, its hem cut like a bat's wings.
Shape CapeShape() {
    constexpr int kAcross = 24, kDown = 12;
    Shape cape;
    for (int i = 0; i <= kAcross; ++i) {
        const float side = 2 * static_cast<float>(i) / kAcross - 1;
        for (int k = 0; k <= kDown; ++k) {
            const float t = static_cast<float>(k) / kDown;
            // Lifts the hem in four arcs and leaves points hanging at side = -1, -0.5, 0, 0.5 and
            // 1. The square of t keeps the effect near the hem.
            const float scallop = 0.055f * std::fabs(std::sin(side * eng::kPi * 2)) * t * t;
            // Half the width: 0.115 at the collar and about 0.30 at the hem.
            const float half = 0.115f + 0.19f * eng::smoothstep(t * 0.95f);
            // Folds start flat at the collar, where the cloth is held, and reach full depth at
            // about t = 0.71.
            const float fold = 0.016f * std::cos(side * eng::kPi * 4) * eng::smoothstep(t * 1.4f);
            // Wraps around the shoulders at the top and clears the legs at the bottom.
            const float round = 0.10f * side * side * (1 - 0.3f * t);
            cape.positions.emplace_back(side * half, 0.13f - 0.60f * t + scallop,
                                        -0.035f - 0.12f * eng::smoothstep(t) + round + fold);
            cape.uv.emplace_back(0.5f + 0.5f * side, t);
        }
    }
    for (int i = 0; i < kAcross; ++i) {
        for (int k = 0; k < kDown; ++k) {
            const auto a = static_cast<std::uint32_t>(i * (kDown + 1) + k), b = a + kDown + 1;
            for (const std::uint32_t corner : {a, b, b + 1, a, b + 1, a + 1})
                cape.triangles.push_back(corner);
        }
    }
    SmoothNormals(cape, 80);
    for (const vec3& p : cape.positions) {
        // Runs from 0 at the collar to 2.4 at the lowest points. It passes 1 at y = -0.12, the
        // height of cape_middle, and 2 at y = -0.37, below which the cloth follows the hem bone
        // alone.
        const float at = eng::clamp01((0.13f - p.y) / 0.6f) * 2.4f;
        // The limit of 1.99 keeps the index at 0 or 1, so the bone after it still exists. At y =
        // -0.22 the position is 1.4, which gives cape_middle 65% and cape_hem 35%.
        const auto bone = static_cast<std::uint16_t>(std::min(at, 1.99f));
        const float over = eng::smoothstep(std::min(at, 2.0f) - static_cast<float>(bone));
        cape.weights.push_back({{static_cast<std::uint16_t>(CapeTop + bone),
                                 static_cast<std::uint16_t>(CapeTop + std::min(bone + 1, 2))},
                                {1 - over, over, 0, 0}});
    }
    cape = MapToTextureHalf(std::move(cape), false);
    // A stiff collar and two clasps.
    std::vector<Section> collar;
    // Eleven sections from -116 to 116 degrees around the neck. Angle 0 is at the back, where the
    // collar stands highest; the gap is at the front. The first and last are half as wide.
    for (int i = 0; i <= 10; ++i) {
        const float angle = glm::radians(-116 + 23.2f * static_cast<float>(i));
        collar.push_back(
            {{0.118f * std::sin(angle), 0.15f + 0.03f * std::cos(angle), 0.068f - 0.112f * std::cos(angle)},
             0.042f * (i == 0 || i == 10 ? 0.5f : 1),
             0.012f});
    }
    // Added only after the weights above are computed, because that loop appends one entry for
    // each vertex of the cloth. The collar brings its own and follows CapeTop stiffly.
    cape.Add(Skinned(MapToTextureHalf(Loft(collar, eng::kUp, 6), true), CapeTop));
    return cape;
}

/// The pose of a pair of wings, in degrees: raised, swept back, and both again for the tips.
struct Flap {
    float raise = 0, sweep = 0, tipRaise = 0, tipSweep = 0;
};
// Both turns change sign with the side, so a positive raise lifts the left and the right wing
// alike. Only the wing and tip bones are set.
void Beat(CreaturePose& pose, const Flap& flap) {
    for (const float side : {-1.0f, 1.0f}) {
        const auto bone = static_cast<std::size_t>(side < 0 ? WingL : WingR);
        pose.turn[bone] = {0, side * flap.sweep, side * flap.raise};
        pose.turn[bone + 1] = {0, side * flap.tipSweep, side * flap.tipRaise};
    }
}

} // namespace

std::span<const WingStyle> WingStyles() { return kStyles; }

std::string WingImagePath(const WingStyle& style) {
    return fmt::format("mesh/character/thirdperson/avatar/indie/wing/tex_{}.dds", style.token);
}

MeshFile WingMesh(const WingStyle& style) {
    if (style.kind == WingStyle::Cape) return SkinnedMesh(CapeShape(), kCapeBones, WingImagePath(style));
    const Shape right = style.kind == WingStyle::Feathers ? FeatherWing(style.size)
                        : style.kind == WingStyle::Fairy  ? FairyWing(style.size)
                                                          : DragonWing(style.size);
    // Simplifying before mirroring keeps both sides identical. The tolerance grows with the size:
    // 1.12 gives about 0.0034, while 2.3, with the coarser factor, gives about 0.028.
    return SkinnedMesh(
        Mirrored(Decimated(right, style.size * (style.size > 2 ? 0.012f : 0.003f)), MirroredBone), kWingBones,
        WingImagePath(style));
}

eng::Bitmap WingImage(const WingStyle& style) {
    // The result is dereferenced without a check, so every colour in the table must parse.
    const auto color = [](std::string_view hex) { return *eng::parseHexColor(hex); };
    const Color light = color(style.light), main = color(style.main), tips = color(style.tips),
                bone = color(style.bone);
    // Colour passes from light to main over the first 55% of the length and on to tips between 50%
    // and 92%. Barbs, shaft and darker edges then change only the brightness or mix in more light.
    const auto feather = [&](vec2 p) { // x from edge to edge, y from the root down to the tip
        const float away = std::fabs(p.x);
        Color ink = eng::lerp(eng::lerp(light, main, eng::smoothstep(p.y / 0.55f)), tips,
                              eng::smoothstep((p.y - 0.5f) / 0.42f));
        const float barbs = 0.035f * std::sin((p.y * 26 + away * 5) * eng::kPi);
        const float shaft = eng::smoothstep(1 - away / 0.07f) * (1 - p.y);
        const float edge = eng::smoothstep((away - 0.68f) / 0.3f);
        ink = eng::lerp(ink, light, 0.6f * shaft);
        return ink.scaled(0.97f + barbs - 0.14f * edge + 0.1f * p.y);
    };
    const auto leaf = [&](vec2 p) {
        const float away = std::fabs(p.x);
        Color ink = eng::lerp(main, tips, eng::smoothstep((p.y - 0.3f) / 0.6f + 0.25f * away));
        // A vein appears wherever the sine crosses zero, that is where the sum inside is a whole
        // number. Subtracting away slants the veins against the shaft.
        const float veins =
                        eng::smoothstep(1 - std::fabs(std::sin((p.y * 5 - away * 1.6f) * eng::kPi)) / 0.16f),
                    shaft = eng::smoothstep(1 - away / 0.06f), rim = eng::smoothstep((away - 0.8f) / 0.1f);
        // Taking the strongest of the three instead of their sum keeps the mix at or below 1 where
        // lines cross.
        return eng::lerp(ink, light, std::max({0.6f * veins * (1 - away), shaft, rim * 0.9f}));
    };
    const auto membrane = [&](vec2 p) { // x = ±1 at a finger, 0 between two
        const float near = std::fabs(p.x);
        Color ink = eng::lerp(main, light, eng::smoothstep((p.y - 0.35f) / 0.7f) * (1 - 0.4f * near));
        const float veins =
            eng::smoothstep(1 - std::fabs(std::sin((p.y * 4 + near * 1.5f) * eng::kPi)) / 0.12f);
        // The two shares add up to 0.9 at most, so some of the membrane's own colour remains
        // everywhere.
        ink = eng::lerp(ink, tips, 0.35f * veins + 0.55f * eng::smoothstep((near - 0.55f) / 0.45f));
        return ink;
    };
    // Returns a distance that is negative inside the drawing, and cape turns it into ink: full
    // from -0.01 inward, none from 0.01 outward.
    const auto emblem = [&](vec2 p) {
        if (style.token == "wing22") {
            // Staggered dots: every other row is shifted by half a cell.
            const vec2 cell(eng::repeat(p.x * 3 + (eng::repeat(p.y * 3, 1) < 0.5f ? 0.5f : 0.0f), 1) - 0.5f,
                            eng::repeat(p.y * 6, 1) - 0.5f);
            // The factor stretches the soft border to 0.05 of a cell on either side of the dot's
            // edge.
            return (glm::length(cell) - 0.27f) * 0.2f;
        }
        if (style.token != "wing13")
            return StarShape(vec2(p.x * 0.72f, 0.66f - p.y), {0, 0}, 0.2f, 0.09f,
                             style.token == "wing42" ? 8 : 5);
        // A bat in the middle of the back: wings with a scalloped lower edge, a body with ears.
        const vec2 q = vec2(std::fabs(p.x), 0.64f - p.y) * 0.72f;
        // The wing's top is a parabola with its peak of 0.10 at q.x = 0.16, steeper outside than
        // inside. Since q.x is an absolute value, one side is described and both are drawn.
        const float upper = 0.10f - 0.9f * (q.x - 0.16f) * (q.x - 0.16f) * (q.x > 0.16f ? 3.4f : 1.6f),
                    lower = -0.035f + 0.035f * std::fabs(std::sin(q.x * 17)) + 0.10f * q.x;
        // The largest of several distances is the overlap of their shapes, here below the top,
        // above the lower edge and within 0.42 of the middle. The smallest, used below, joins
        // shapes.
        const float wings = std::max({q.y - upper, lower - q.y, q.x - 0.42f});
        const float body = std::min(glm::length(q * vec2(1.9f, 1)) - 0.085f,
                                    std::max(q.x - 0.045f, std::fabs(q.y - 0.09f) - 0.4f * q.x - 0.02f));
        return std::min(wings, body);
    };
    const auto cape = [&](vec2 p) {
        // The same number of waves as the folds in CapeShape, so light and relief run together
        // down the cloth.
        const float folds = 0.5f + 0.5f * std::cos(p.x * eng::kPi * 4);
        const Color ink = eng::lerp(main, light, 0.55f * folds + 0.2f * p.y);
        const float hem = eng::smoothstep((p.y - 0.9f) / 0.025f),
                    side = eng::smoothstep((std::fabs(p.x) - 0.93f) / 0.03f);
        const float sign = emblem(p);
        const float ink2 = std::max({hem, side, eng::smoothstep(0.5f - sign / 0.02f)});
        return eng::lerp(ink, tips, ink2);
    };
    const auto plumage = [&](vec2 p) {
        const float away = std::fabs(p.x);
        const Color ink = eng::lerp(bone, main, 0.75f * eng::smoothstep((p.y - 0.35f) / 0.6f));
        return ink.scaled(1.04f - 0.16f * eng::smoothstep((away - 0.5f) / 0.5f) +
                          0.03f * std::sin((p.y * 18 + away * 4) * eng::kPi));
    };
    // Only capes have drawings that need the width.
    return PaintImage(style.kind == WingStyle::Cape ? 128 : 64, kImageHeight, [&](const vec2& position) {
        // Turns the image's y, 1 at the top and -1 at the bottom, into 0 at the top and 1 at the
        // bottom, as the painters expect.
        const float down = 0.5f - 0.5f * position.y;
        Color ink;
        // Each half is stretched back to -1..1 for its painter: x = 0.5 becomes 0 in the right
        // half and x = -0.5 becomes 0 in the left.
        if (position.x >= 0)
            ink = plumage({2 * position.x - 1, down});
        else if (const vec2 p(2 * position.x + 1, down); style.kind == WingStyle::Feathers)
            ink = feather(p);
        else
            ink = style.kind == WingStyle::Fairy    ? leaf(p)
                  : style.kind == WingStyle::Dragon ? membrane(p)
                                                    : cape(p);
        return ink.withAlpha(1);
    });
}

// The size must be the one the mesh was built with, since it scales both the skeleton and the
// clips.
void WriteWingRig(Package& package, std::string_view token, float size) {
    package.Skeleton(fmt::format("skeleton/{}", token), SkeletonFile(Relative(kWingBones, size)));
    // This has to follow the skeleton, which keeps its own token; only the clips below are
    // redirected.
    if (token == "wing24") token = "wing23"; // the game looks for its clips there
    const auto clip = [&](const char* name, int frames, const auto& flap) {
        package.Clip(
            fmt::format("animation/character/indie/wing/{}/{}", token, name),
            CreatureClip(
                kWingBones, frames, [&](float t, CreaturePose& pose) { Beat(pose, flap(t)); }, size));
    };
    // A breathing motion, with an occasional shake of the feathers.
    const auto breathing = [&](const char* name, float raise, float sweep) {
        clip(name, 91, [=](float t) {
            const float shake = Hump(t, 0.62f, 0.8f) * Wave(t * 14);
            return Flap{raise + 5 * Wave(t) + 5 * shake, sweep - 7 * Wave(t, 0.1f),
                        6 * Wave(t, -0.12f) + 7 * shake, 4 - 5 * Wave(t, -0.08f)};
        });
    };
    // Spread in a showroom. In battle half folded, or they would hide the weapon from its own player. Which
    // clips the game plays there depends on the wings.
    const bool firstFour = token == "wing01" || token == "wing02" || token == "wing03" || token == "wing04";
    // Both lines write the same two motions, spread and half folded, under names that depend on
    // the wings: the first four store the spread one as jump, the others as showidle.
    breathing(firstFour ? "jump" : "showidle", 0, 8);
    breathing(firstFour ? "showidle" : "idle", -15, 56);
    // Down quickly, up slowly; the tips lag behind.
    const auto beat = [](float t, float lag) {
        // Goes from 1 to -1 during the first 42% of a cycle and back during the remaining 58%.
        // Wrapping the time lets a lagging value start in the previous cycle, so the end still
        // meets the beginning.
        const float turn = eng::repeat(t - lag, 1.0f);
        return turn < 0.42f ? 1 - 2 * eng::smoothstep(turn / 0.42f)
                            : -1 + 2 * eng::smoothstep((turn - 0.42f) / 0.58f);
    };
    // The wing's raise swings between 18 and -42 degrees. When it is lowest, at t = 0.42, the
    // tips, which lag by 0.14, are only at about -14 of their -26.
    clip("fly", 19, [&](float t) {
        return Flap{-12 + 30 * beat(t, 0), 6 - 12 * beat(t, 0.1f), -2 + 24 * beat(t, 0.14f),
                    8 * beat(t, 0.2f)};
    });
    // The wings lift to 22 degrees in the first quarter, then strike down to -44 by t = 0.6. The
    // tips start down later and finish at -22.
    clip("jumpup", 16, [](float t) {
        const float up = eng::smoothstep(t / 0.25f), down = eng::smoothstep((t - 0.25f) / 0.35f),
                    tip = eng::smoothstep((t - 0.38f) / 0.5f);
        return Flap{22 * up - 66 * down, -8 * up + 30 * down, 14 * up - 36 * tip, 14 * tip};
    });
    // Spread against the wind.
    clip("jumpdown", 25, [](float t) {
        return Flap{10 + 5 * Wave(t), -14 + 3 * Wave(2 * t), 12 + 7 * Wave(2 * t, -0.1f), -6};
    });
    // Settles from the spread pose of the fall to a raise of 0, a sweep of 8 and a tip sweep of 4,
    // the centre of the spread breathing motion. The spring has decayed to less than 1% by the
    // end.
    clip("regain", 16, [](float t) {
        const float fold = eng::smoothstep(t / 0.45f), spring = std::exp(-5 * t) * Wave(t * 1.6f, 0.25f);
        return Flap{12 * (1 - fold) - 14 * spring * fold, -14 * (1 - fold) + 8 * fold + 10 * spring,
                    -12 * spring, 4 * fold};
    });
}

// Takes no size, because CapeShape is not scaled either.
void WriteCapeRig(Package& package, std::string_view token) {
    package.Skeleton(fmt::format("skeleton/{}", token), SkeletonFile(Relative(kCapeBones)));
    /// Lifted backward by the given angle at each joint; `flutter` travels down through the cloth.
    const auto clip = [&](const char* name, int frames, const auto& lift, float flutter, float speed) {
        package.Clip(fmt::format("animation/character/indie/wing/{}/{}", token, name),
                     CreatureClip(kCapeBones, frames, [&](float t, CreaturePose& pose) {
                         for (std::size_t i = 0; i < 3; ++i) {
                             const auto lag = 0.16f * static_cast<float>(i);
                             // The first joint takes the full lift and the two below it 45% each,
                             // and the turns add up along the chain. Flutter grows from 0.4 at the
                             // top to 1.6 at the hem, and each joint lags 0.16 behind the one
                             // above.
                             pose.turn[CapeTop + i] = {lift(t) * (i == 0 ? 1 : 0.45f) +
                                                           flutter * (0.4f + 0.6f * static_cast<float>(i)) *
                                                               Wave(speed * t, -lag),
                                                       0, 0.35f * flutter * Wave(speed * t, 0.2f - lag)};
                         }
                     }));
    };
    clip(
        "idle", 91, [](float) { return 1.0f; }, 3, 1);
    clip(
        "fly", 25, [](float) { return 52.0f; }, 8, 2);
    clip(
        "jumpup", 16, [](float t) { return -4 * eng::smoothstep(t); }, 3, 1);
    clip(
        "jumpdown", 25, [](float) { return 64.0f; }, 9, 2);
    // The lift sinks from 60 degrees to 0 by 80% of the clip, close to the 1 degree of idle.
    clip(
        "regain", 16, [](float t) { return 60 * (1 - eng::smoothstep(t / 0.8f)); }, 3, 1);
}

} // namespace sample
