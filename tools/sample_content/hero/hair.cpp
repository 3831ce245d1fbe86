/*
 * Models hair, gas masks and ears as signed distance fields, turns them into meshes, and paints
 * the small textures they use. For hair, one model passes through the cap, the fringe, the back
 * and the accessories in that order, and BuildMesh then triangulates it, smooths its normals,
 * drops what the head hides and binds it to the head bone. Masks join at BuildMesh, while ears
 * make their own mesh without a bone. The part number set while modelling selects a column in
 * TextureUv, and these columns must match the ones WriteHairImage paints.
 */
#include "tools/sample_content/hero/hair.h"

#include "tools/sample_content/hero/hero_body.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/board.h"
#include "tools/sample_content/shapes/sdf_model.h"

#include "engine/space.h"

#include <algorithm>
#include <cmath>

namespace sample {

namespace {

using Extra = HairStyle::Extra;

// These paths have no suffix: BuildMesh and EarMesh append "_c.dds" for the mesh, while the image
// writers pass them on as they are.
const std::string kImage = "mesh/character/thirdperson/avatar/head/hair/tex_hair";
/// For chemists, whose cards specify plain grey: it has its own colours.
const std::string kChemistImage = "mesh/character/thirdperson/avatar/head/hair/tex_chemist_hair";
const std::string kMaskImage = "mesh/character/thirdperson/avatar/head/helmet/tex_mask";
const std::string kEarImage = "mesh/character/thirdperson/avatar/head/ear/tex_ear";

// The point that all yaw and pitch angles are measured from, with y up and z to the front. Moving
// it shifts every lock and accessory placed by angles.
constexpr glm::vec3 kMiddle{0, 1.055f, -0.012f};
/// The max thickness of a lock that lies flat.
constexpr float kHairThickness = 0.05f;
// Heights that become the texture's top and bottom rows; TextureUv clamps whatever lies beyond. A
// height of 1.05 falls in the middle, at 0.5.
constexpr float kCrown = 1.3f, kNape = 0.8f;

constexpr HairStyle kStyles[] = {
    {"guardman_hair_lod0", 6, 0.5f, 0.35f, 0.35f, 0.95f, Extra::Band},
    {"guardmans_hair_lod0", 5, 0.35f, -0.5f, 0.8f, 0.97f, Extra::None},
    {"guardman02_hair_lod0", 7, 0.7f, 0, 0.2f, 0.93f, Extra::Goggles},
    {"guardman01_hair_lod0", 5, 0.45f, 0.6f, 0.5f, 0.96f, Extra::None},
    {"guardwoman_hair_lod0", 6, 0.75f, 0.3f, 0.05f, 0.86f, Extra::Band},
    {"guardwomans_hair_lod0", 7, 0.8f, 0, 0.1f, 0.9f, Extra::Ponytail},
    {"guardwomanss_hair_lod0", 6, 0.7f, -0.4f, 0.15f, 0.88f, Extra::Twintails},
    {"guardwoman02_hair_lod0", 7, 0.85f, 0.1f, 0, 0.84f, Extra::Clip},
    {"heavyman_hair_lod0", 5, 0.25f, 0, 1, 0.98f, Extra::Goggles},
    {"heavymans_hair_lod0", 4, 0.2f, 0.4f, 0.9f, 0.98f, Extra::Scarf},
    {"heavymanss_hair_lod0", 6, 0.4f, -0.3f, 0.6f, 0.95f, Extra::Cap},
    {"heavymansss_hair_lod0", 5, 0.5f, 0.5f, 1, 0.96f, Extra::None},
    {"heavywoman_hair_lod0", 6, 0.65f, -0.3f, 0.25f, 0.92f, Extra::Goggles},
    {"heavywomans_hair_lod0", 5, 0.6f, 0.4f, 0.3f, 0.9f, Extra::Ponytail},
    {"heavywomanss_hair_lod0", 7, 0.75f, 0, 0.1f, 0.88f, Extra::Cap},
    {"heavywomansss_hair_lod0", 6, 0.7f, 0.2f, 0.2f, 0.9f, Extra::Bun},
    {"malecommandos_hair_lod0", 6, 0.8f, -0.45f, 0.45f, 0.92f, Extra::Ponytail},
    {"malecommandoss_hair_lod0", 5, 0.75f, 0.5f, 0.7f, 0.94f, Extra::Band},
    {"malecommandosss_hair_lod0", 7, 0.9f, -0.2f, 0.3f, 0.88f, Extra::None},
    {"malecommandos02_hair_lod0", 5, 0.6f, 0.2f, 0.9f, 0.93f, Extra::Scarf},
    {"femalecommandos_hair_lod0", 7, 0.85f, 0.2f, 0.1f, 0.88f, Extra::Bun},
    {"femalecommandoss_hair_lod0", 6, 0.8f, -0.3f, 0.2f, 0.9f, Extra::Ponytail},
    {"femalecommandos02_hair_lod0", 7, 0.75f, 0, 0.15f, 0.84f, Extra::Twintails},
    {"femalecommandos01_hair_lod0", 6, 0.8f, 0.45f, 0.05f, 0.86f, Extra::Clip},
    {"shenghuanv00_hair", 6, 0.75f, 0.35f, 0.1f, 0.87f, Extra::Goggles},
    {"shenghuanv01_hair_lod0", 7, 0.8f, -0.2f, 0.1f, 0.84f, Extra::Clip},
    {"shenghuanv02_hair", 6, 0.7f, 0.1f, 0.3f, 0.9f, Extra::Bun},
    {"shenghuanv03_hair", 6, 0.8f, -0.4f, 0.15f, 0.88f, Extra::Twintails},
};

/// On the head's surface, `out` above it. Yaw 0 is the front, positive to the hero's right; pitch 90 the
/// crown.
glm::vec3 OnHead(float yaw, float pitch, float out) {
    const float c = std::cos(glm::radians(pitch));
    const glm::vec3 direction(std::sin(glm::radians(yaw)) * c, std::sin(glm::radians(pitch)),
                              std::cos(glm::radians(yaw)) * c);
    // Starts outside the head and walks back along the ray by 0.95 of the remaining distance, so
    // the steps shrink as the surface nears. A step that ends inside has a negative distance and
    // is moved out again.
    glm::vec3 p = kMiddle + direction * 0.3f;
    for (int i = 0; i < 40; ++i) p -= direction * HeroHead().Distance(p) * 0.95f;
    // `out` is measured along the ray from kMiddle, not along the surface normal.
    return p + direction * out;
}

/// A pointed lock that lies on the head from one point to another, its middle `above` it.
void Lock(SdfModel& hair, glm::vec2 from, glm::vec2 to, float thick, float standOff, float above = 0.008f) {
    std::vector<glm::vec3> points;
    std::vector<float> radii;
    constexpr int kSteps = 6;
    for (int i = 0; i <= kSteps; ++i) {
        const float t = static_cast<float>(i) / kSteps;
        // Both ends are (yaw, pitch) in degrees and are interpolated as plain numbers. Yaw may
        // pass 180 or 360, but a lock across the back must count on, say from 170 to 190; going to
        // -170 would sweep around the face.
        const glm::vec2 at = from + (to - from) * t;
        // The stand-off grows with the square of t, so the root stays flat and mostly the tip
        // lifts: half way it is a quarter of `standOff`.
        points.push_back(OnHead(at.x, at.y, above + 0.008f * std::sin(eng::kPi * t) + standOff * t * t));
        // Swells, then tapers: a `thick` of 0.042 gives a radius of 0.023 at the root, 0.032 half
        // way and 0.0016 at the tip.
        radii.push_back(thick * (0.55f + 1.8f * t * (1 - t)) * (1 - t * t * 0.93f));
    }
    hair.Strand(points, radii);
}

void HangingTail(SdfModel& hair, const glm::vec3& from, const glm::vec3& direction, float length,
                 float thick) {
    std::vector<glm::vec3> points;
    std::vector<float> radii;
    for (int i = 0; i <= 6; ++i) {
        const float t = static_cast<float>(i) / 6;
        // The way along `direction` slows while the drop grows with the square of t, which bends
        // the tail over. A ponytail of 0.34 is about level with its knot half way, and its tip
        // ends 0.19 below and 0.20 behind.
        points.push_back(from + direction * (t * length * (1 - 0.35f * t)) -
                         glm::vec3(0, t * t * length * 0.85f, 0));
        radii.push_back(thick * (0.6f + 2.2f * t * (1 - t) * (1.1f - t * 0.5f)) * (1 - t * t * t * 0.85f));
    }
    hair.Strand(points, radii);
}

// Also the colour columns of the texture. Masks use the same numbers, where kHair merely means the
// main colour.
enum Part { kHair, kSecond, kThird };

/// A smooth intersection of two distances; a sharp edge would look jagged.
float Within(float a, float b) {
    constexpr float kRound = 0.008f;
    const glm::vec2 out(a + kRound, b + kRound);
    // Away from the edge this equals the larger distance. Where both are 0 it gives 0.0113 - 0.008
    // = 0.0033, so the sharp edge itself lies outside and is rounded off. The result is never
    // below the larger input, which the band's shortcut relies on.
    return glm::length(glm::max(out, 0.0f)) + std::min(std::max(out.x, out.y), 0.0f) - kRound;
}

/// The skull cap below all locks: the head inflated slightly, full at the crown, cut off at the hairline.
void Cap(SdfModel& hair, const HairStyle& style) {
    hair.Blend(0.02f).Field(
        [](const glm::vec3& p) {
            // The cap is 0.014 thick up to a height of 1.03 and 0.061 from 1.26 on.
            return HeroHead().Distance(p) - 0.014f - 0.047f * eng::smoothstep((p.y - 1.03f) / 0.23f);
        },
        {-0.24f, 0.84f, -0.24f}, {0.24f, 1.32f, 0.23f});
    // Everything added until Subtract(false) is carved out: first the face, then all below the
    // hairline. This has to happen before the locks are added, or they would be cut as well.
    hair.Subtract();
    hair.Ball({0, 1.0f, 0.2f}, {0.178f, 0.135f, 0.2f});
    // Negative below the hairline, which climbs toward the front. With `back` at 0.9 it lies at
    // 0.91 behind the head and at 0.98 where z is 0.14.
    hair.Field([back = style.back](
                   const glm::vec3& p) { return p.y - (back + 0.01f + 0.35f * std::max(p.z + 0.06f, 0.0f)); },
               {}, {});
    hair.Subtract(false);
}

void Fringe(SdfModel& hair, const HairStyle& style) {
    hair.Blend(0.018f);
    for (int i = 0; i < style.locks; ++i) {
        // Spreads the locks evenly from -1 to 1. It divides by locks - 1, so a style needs at
        // least two.
        const float position = static_cast<float>(i) / static_cast<float>(style.locks - 1) * 2 - 1;
        // Locks fall away from the parting.
        const float lean = eng::clampLow((position - style.parting) * 1.6f, -1.0f, 1.0f);
        const float yaw = position * 56,
                    length = style.fringe * (0.8f + 0.2f * std::cos(static_cast<float>(i) * 2.4f));
        // Roots gather near the parting while tips fan out. For the first style, lock 0 has
        // position -1 and lean -1: it starts at yaw 0.35 * 26 - 12 = -2.9 and ends at yaw -71,
        // pitch 21 - 29 * 0.5 = 6.5.
        Lock(hair, {style.parting * 26 + position * 12, 62}, {yaw + lean * 15, 21 - 29 * length}, 0.042f,
             0.012f + 0.05f * style.spikes);
    }
    // Two fixed locks on each side cover the temples, whatever the number of locks over the
    // forehead.
    for (const float side : {-1.0f, 1.0f}) {
        Lock(hair, {side * 62, 50}, {side * 72, -8 - 26 * style.fringe}, 0.042f, 0.006f);
        Lock(hair, {side * 84, 48}, {side * 92, -14 - 22 * style.fringe}, 0.046f,
             0.008f + 0.03f * style.spikes);
    }
}

void Back(SdfModel& hair, const HairStyle& style) {
    hair.Blend(0.022f);
    // Turns the height of the back into a pitch. 0.95 gives asin(-0.55), about -34 degrees. The
    // clamp keeps asin in its domain; below a height of 0.8745 it holds the pitch at about -72
    // degrees, and only the cap's hairline still follows `back`.
    const float low = glm::degrees(std::asin(eng::clampLow((style.back - kMiddle.y) / 0.19f, -0.95f, 0.5f)));
    for (int i = 0; i < 7; ++i) {
        const float yaw = 108 + 24 * static_cast<float>(i);
        // Neighbours lean opposite ways and end at different heights, which breaks up the lower
        // edge.
        Lock(hair, {yaw, 40}, {yaw + (i % 2 ? 5.0f : -5.0f), low - (i % 2 ? 4.0f : 10.0f)}, 0.055f,
             0.01f + 0.035f * style.spikes);
    }
    // Broad strands from the crown; those of wild hair end in tips that stand up.
    const bool covered = style.extra == Extra::Cap || style.extra == Extra::Scarf;
    const bool wild = style.spikes > 0.3f;
    // Seven strands, 51.4 degrees apart, go once around the crown. They are left out under a cap
    // or scarf, which lies only 0.062 to 0.066 above the head: with spikes of 1 a tip would stand
    // 0.028 + 0.085 = 0.113 out and pierce it.
    for (int i = 0; i < 7 && !covered; ++i) {
        const float yaw = 51.4f * static_cast<float>(i) + 15;
        Lock(hair, {yaw, 82}, {yaw + 24, 38 + 7 * std::sin(static_cast<float>(i) * 2.1f)}, 0.046f,
             wild ? 0.085f * style.spikes : 0.0f, 0.028f);
    }
}

/// Hair accessories sit on the hair's surface, wherever the locks are.
void AddAccessories(SdfModel& hair, const HairStyle& style) {
    // A snapshot of the hair alone. Measuring against `hair` itself would include the accessories
    // added so far and stack each new one on top of them.
    const SdfModel below = hair;
    const auto band = [&](float height, float half, float thick) {
        // Captures by value, the snapshot included, because the model is still sampled in
        // BuildMesh, after this method and its locals are gone.
        return [=](const glm::vec3& p) {
            // Distance to a slab that rises toward the front by 0.2 per unit of z.
            const float beside = std::fabs(p.y - height - 0.2f * p.z) - half;
            // Skips the costly distance to all locks far from the band. The slab's distance is
            // never more than Within would return, so the field does not overstate how far the
            // band is.
            if (beside > 0.03f) return beside;
            // Taut over the dents between the locks.
            const float head = HeroHead().Distance(p) - kHairThickness - thick;
            // Takes the outer of two surfaces: a thickness of 0.012 puts the band 0.062 above the
            // head, or 0.006 above the hair where a lock rises higher.
            return Within(std::min(below.Distance(p) - 0.5f * thick, head), beside);
        };
    };
    const auto cover = [&](float height, float slope, float thick) {
        return [=](const glm::vec3& p) {
            // Keeps the part above a sloped plane. It follows the head and not the locks, so the
            // cloth is smooth.
            return Within(HeroHead().Distance(p) - kHairThickness - thick, height + slope * p.z - p.y);
        };
    };
    const auto onHair = [&](float yaw, float pitch, float out) {
        const glm::vec3 direction = eng::normalizeSafe(OnHead(yaw, pitch, 0) - kMiddle);
        // Begins further out than OnHead does, as hair sticks out from the head, and comes to rest
        // on the hair's surface along that ray.
        glm::vec3 p = kMiddle + direction * 0.36f;
        for (int i = 0; i < 40; ++i) p -= direction * below.Distance(p) * 0.9f;
        return p + direction * out;
    };
    const glm::vec3 low(-0.28f, 0.95f, -0.28f), high(0.28f, 1.36f, 0.28f);
    // Far less blending than between locks, so accessories keep a clear edge. The setting stays in
    // force until changed, hence the larger values set again before tails.
    hair.Blend(0.004f);
    switch (style.extra) {
    case Extra::Band:
        hair.Part(kSecond).Field(band(1.152f, 0.021f, 0.012f), low, high);
        // Placed from the head rather than the hair, so the position of the knot does not vary
        // with the fringe.
        hair.Part(kThird).Ball(OnHead(0, 33, kHairThickness + 0.008f), {0.056f, 0.03f, 0.018f}, {-24, 0, 0});
        for (const float side : {-1.0f, 1.0f}) {
            hair.Part(kSecond).Strand({onHair(180, 12, 0.012f), onHair(180 + side * 12, -4, 0.04f),
                                       onHair(180 + side * 20, -22, 0.06f)},
                                      {0.014f, 0.024f, 0.014f});
        }
        break;
    case Extra::Goggles:
        hair.Part(kSecond).Field(band(1.155f, 0.019f, 0.011f), low, high);
        for (const float side : {-1.0f, 1.0f}) {
            hair.Part(kSecond).Ball(onHair(side * 19, 36, 0.008f), {0.058f, 0.05f, 0.026f},
                                    {-32, side * 19, 0});
            // The glass sits 0.017 further out than its rim and is 0.006 flatter, so it protrudes
            // by about 0.011.
            hair.Part(kThird).Ball(onHair(side * 19, 36, 0.025f), {0.041f, 0.035f, 0.02f},
                                   {-32, side * 19, 0});
        }
        break;
    case Extra::Ponytail:
        hair.Part(kThird).Ball(onHair(180, 32, 0.006f), {0.042f, 0.042f, 0.034f});
        hair.Part(kHair).Blend(0.016f);
        HangingTail(hair, onHair(180, 33, 0.015f), {0, 0.45f, -0.9f}, 0.34f, 0.064f);
        break;
    case Extra::Twintails:
        for (const float side : {-1.0f, 1.0f}) {
            const glm::vec3 knot = onHair(side * 108, 24, 0.004f);
            // Resets the blend because the first tail leaves it at 0.014, which would melt the
            // second knot into the hair.
            hair.Blend(0.004f).Part(kThird).Ball(knot, {0.034f, 0.04f, 0.04f});
            hair.Part(kHair).Blend(0.014f);
            HangingTail(hair, knot + glm::vec3(side * 0.014f, 0, 0), {side * 0.9f, 0.25f, -0.3f}, 0.34f,
                        0.054f);
        }
        break;
    case Extra::Bun:
        hair.Part(kHair).Ball(onHair(180, 66, 0.03f), {0.078f, 0.066f, 0.072f});
        hair.Part(kThird).Ring(onHair(180, 66, 0.006f), 0.067f, 0.018f, {-24, 0, 0});
        break;
    case Extra::Scarf:
        hair.Part(kSecond).Field(cover(1.15f, 0.14f, 0.012f), low, high);
        // 0.006 thicker than the cloth, so the band shows on top of it.
        hair.Part(kThird).Field(band(1.15f, 0.016f, 0.018f), low, high);
        hair.Part(kSecond).Strand({onHair(150, 14, 0.01f), onHair(155, -2, 0.04f), onHair(162, -22, 0.07f)},
                                  {0.02f, 0.03f, 0.014f});
        break;
    case Extra::Cap:
        hair.Part(kSecond).Field(cover(1.155f, 0.1f, 0.016f), low, high);
        hair.Part(kThird).Ball({0, 1.185f, 0.2f}, {0.125f, 0.015f, 0.1f}, {14, 0, 0});
        hair.Part(kThird).Ball(OnHead(0, 90, kHairThickness + 0.02f), {0.028f, 0.016f, 0.028f});
        break;
    case Extra::Clip:
        hair.Part(kThird).Ball(onHair(42, 26, 0.01f), {0.026f, 0.026f, 0.018f}, {-20, 42, 0});
        for (int i = 0; i < 5; ++i) {
            const float turn = glm::radians(72.0f * static_cast<float>(i));
            // Five petals, 72 degrees apart. Yaw gets 10 degrees and pitch 9, because at pitch 26
            // a degree of yaw is shorter: 10 * cos(26) is about 9, which makes the ring round.
            hair.Part(kSecond).Ball(onHair(42 + 10 * std::sin(turn), 26 + 9 * std::cos(turn), 0.004f),
                                    {0.026f, 0.026f, 0.016f}, {-20, 42, 0});
        }
        break;
    case Extra::None:
        break;
    }
    hair.Part(kHair);
}

/// The texture's columns: hair wraps once around the head, the other colours have a band each.
glm::vec2 TextureUv(int part, const glm::vec3& p) {
    const float v = eng::clamp01((kCrown - p.y) / (kCrown - kNape));
    if (part == kSecond) return {0.80f, v};
    if (part == kThird) return {0.93f, v};
    // The absolute value mirrors left and right, so there is no jump in u at the back where atan2
    // changes sign. It runs from 0.01 in front to 0.71 behind, short of the hair's border at 0.75.
    const float turn = std::fabs(std::atan2(p.x, p.z)) / eng::kPi;
    return {0.01f + 0.70f * turn, v};
}

/// The direction in which the distance grows over a few centimetres.
glm::vec3 SmoothedNormal(const SdfModel& sdf, const glm::vec3& p) {
    constexpr float kReach = 0.02f;
    constexpr glm::vec3 kCorners[] = {{1, -1, -1}, {-1, -1, 1}, {-1, 1, -1}, {1, 1, 1}};
    glm::vec3 sum(0);
    // The four corners of a tetrahedron sum to zero, so the constant part of the distance cancels
    // and the gradient remains, from four samples instead of six. Dents much narrower than the
    // reach are averaged out.
    for (const glm::vec3& corner : kCorners) sum += corner * sdf.Distance(p + corner * kReach);
    return eng::normalizeSafe(sum);
}

MeshFile BuildMesh(const SdfModel& sdf, float cell, const std::string& image) {
    SegmentedShape skin = sdf.TriangulateParts(cell, {0.0042f});
    // The exact normals follow every dent between two locks, which makes few triangles look crumpled.
    for (std::size_t i = 0; i < skin.shape.normals.size(); ++i)
        skin.shape.normals[i] = SmoothedNormal(sdf, skin.shape.positions[i]);
    // Geometry inside the head is not visible.
    SegmentedShape seen = skin;
    // Only triangles and their parts are rebuilt. All vertices stay, also those no longer used, so
    // the old indices remain valid.
    seen.shape.triangles.clear();
    seen.parts.clear();
    for (std::size_t i = 0; i < skin.parts.size(); ++i) {
        const std::span corners(&skin.shape.triangles[i * 3], 3);
        // A triangle goes only if all three corners lie deeper than 0.012. One that crosses the
        // surface stays, which avoids gaps along the hairline.
        const bool hidden = std::all_of(corners.begin(), corners.end(), [&](std::uint32_t corner) {
            return HeroHead().Distance(skin.shape.positions[corner]) < -0.012f;
        });
        if (hidden) continue;
        seen.shape.triangles.insert(seen.shape.triangles.end(), corners.begin(), corners.end());
        seen.parts.push_back(skin.parts[i]);
    }
    MeshFile mesh;
    mesh.pieces.emplace_back();
    mesh.pieces.back().shape = Mapped(seen, TextureUv);
    mesh.pieces.back().texture = image + "_c.dds";
    return OnBone(std::move(mesh), "head");
}

} // namespace

std::span<const HairStyle> HairStyles() { return kStyles; }

MeshFile HairMesh(const HairStyle& style) {
    SdfModel hair;
    Cap(hair, style);
    Fringe(hair, style);
    Back(hair, style);
    // Comes last, as it measures against the finished locks.
    AddAccessories(hair, style);
    return BuildMesh(hair, 0.0145f, style.token.starts_with("shenghua") ? kChemistImage : kImage);
}

MeshFile GasMaskMesh(int style) {
    SdfModel mask;
    // Styles 0 and 2 have the thicker shell, 0.028 above the head instead of 0.02. Both kinds end
    // at a height of 0.87.
    const bool hood = style % 2 == 0;
    const glm::vec3 low(-0.25f, 0.8f, -0.25f), high(0.25f, 1.32f, 0.28f);
    mask.Part(kHair).Blend(0.02f).Field(
        [=](const glm::vec3& p) {
            return Within(HeroHead().Distance(p) - (hood ? 0.028f : 0.02f), 0.87f - p.y);
        },
        low, high);
    // Snout, filter and two large round lenses.
    mask.Part(kSecond).Ball({0, 0.965f, 0.165f}, {0.088f, 0.072f, 0.065f});
    mask.Blend(0.006f);
    // Style 1 carries its filter to one side, from x 0.07 to 0.11; for the others the factor is 0
    // and it points straight ahead.
    const float side = style == 1 ? 1.0f : 0.0f;
    mask.Part(kThird).Limb({0.07f * side, 0.955f, 0.2f}, 0.046f, {0.11f * side, 0.94f, 0.25f}, 0.05f);
    // Adds a pair of side filters. They stay in the third colour, since the part set for the front
    // filter still applies.
    if (style >= 2) {
        for (const float at : {-1.0f, 1.0f})
            mask.Limb({at * 0.1f, 0.935f, 0.15f}, 0.036f, {at * 0.15f, 0.915f, 0.18f}, 0.04f);
    }
    for (const float at : {-1.0f, 1.0f}) {
        const glm::vec3 eye = OnHead(at * 23, 3, 0.03f);
        mask.Part(kSecond).Ball(eye, {0.068f, 0.068f, 0.034f}, {0, at * 23, 0});
        mask.Part(kThird).Ball(eye + glm::vec3(at * 0.008f, 0, 0.02f), {0.049f, 0.049f, 0.03f},
                               {0, at * 23, 0});
    }
    // A strap around the head from height 1.042 to 1.078. At 0.042 it lies above either shell.
    mask.Part(kSecond).Field(
        [](const glm::vec3& p) {
            return Within(HeroHead().Distance(p) - 0.042f, std::fabs(p.y - 1.06f) - 0.018f);
        },
        low, high);
    // Cups for the ears.
    for (const float at : {-1.0f, 1.0f})
        mask.Part(kSecond).Ball({at * 0.205f, 0.972f, 0.015f}, {0.036f, 0.062f, 0.056f});
    if (style == 3) mask.Part(kHair).Ball({0, 1.25f, -0.02f}, {0.03f, 0.045f, 0.14f});
    return BuildMesh(mask, 0.0165f, kMaskImage);
}

EarStyle EarStyleOf(std::string_view token) {
    // Tests the start of the token, not any place in it, so "femalecommandos" does not count as
    // "malecommandos" and gets the plain ear.
    if (token.starts_with("guardman")) return EarStyle::Small;
    if (token.starts_with("heavywoman")) return EarStyle::LongLobe;
    if (token.starts_with("malecommandos")) return EarStyle::Pointed;
    return token.starts_with("marcus") ? EarStyle::Round : EarStyle::Plain;
}

MeshFile EarMesh(EarStyle style, float side, const glm::quat& turn) {
    const glm::vec3 size = style == EarStyle::Small   ? glm::vec3(1, 0.8f, 0.85f)
                           : style == EarStyle::Round ? glm::vec3(1.2f, 1.1f, 1.45f)
                                                      : glm::vec3(1);
    SdfModel ear;
    ear.Blend(0.012f);
    ear.Ball({0, 0.006f, 0}, size * glm::vec3(0.02f, 0.044f, 0.034f), {0, side * 24, side * 8});
    if (style == EarStyle::LongLobe) ear.Ball({side * 0.004f, -0.046f, 0.004f}, {0.016f, 0.026f, 0.02f});
    if (style == EarStyle::Pointed)
        ear.Limb({0, 0.02f, -0.006f}, 0.022f, {side * 0.042f, 0.072f, -0.03f}, 0.007f);
    // Hollows the outward side; `side` mirrors the offset and the yaw for the other ear. It must
    // follow the lobe and the tip, as it carves what is already there.
    ear.Subtract().Ball({side * 0.024f, 0.01f, 0.006f}, size * glm::vec3(0.016f, 0.026f, 0.018f),
                        {0, side * 24, 0});
    MeshFile mesh;
    mesh.pieces.emplace_back();
    Shape& shape = mesh.pieces.back().shape = ear.TriangulateParts(0.011f).shape;
    for (std::size_t i = 0; i < shape.positions.size(); ++i) {
        // Reads the height before the next line turns the position, so v runs upright along the
        // ear: 0 at 0.05 and 1 at -0.05. A fixed u is enough because the image is a single colour.
        shape.uv[i] = {0.5f, shape.positions[i].y / 0.1f * -1 + 0.5f};
        // Undoes the rotation that the card applies later, so the ear ends up as modelled here.
        // Normals need the same turn, or the light would not match the shape.
        shape.positions[i] = glm::inverse(turn) * shape.positions[i];
        shape.normals[i] = glm::inverse(turn) * shape.normals[i];
    }
    mesh.pieces.back().texture = kEarImage + "_c.dds";
    return mesh;
}

void WriteHairImage(Package& package) {
    const auto write = [&](const std::string& path, const Ink& main, const Ink& second, const Ink& third,
                           bool gloss) {
        TintedArt art(256, 256);
        // The hair's board is 192 of 256 pixels wide, which is u up to 0.75. Its y points up,
        // against v: 1 is the crown.
        const Board hair(art, {0, 0, 192, 256}, {0, 0}, {1, 1});
        hair.Fill(main);
        hair.Shade([=](glm::vec2 p) {
            if (!gloss) return 0.82f + 0.26f * p.y;
            // Lighter toward the crown, a wavy ring of gloss, and a few broad strands with a line between.
            const float strand = std::fabs(eng::repeat(p.x * 6.3f + 0.35f * std::sin(p.y * 7), 1) - 0.5f) * 2;
            const float strands = (0.05f * strand - 0.15f * eng::smoothstep(1 - strand / 0.2f)) *
                                  eng::smoothstep((0.86f - p.y) / 0.2f); // they would meet at the crown
            // The gloss lies near y 0.70, so v is 0.30 and the height on the head 1.3 - 0.5 * 0.30
            // = 1.15.
            const float ring = 0.70f + 0.016f * std::sin(p.x * 46 + 1);
            const float shine = eng::smoothstep(1 - std::fabs(p.y - ring) / 0.04f);
            return 0.84f + 0.34f * p.y + strands + 0.34f * shine;
        });
        const Ink worn[] = {second, third};
        for (const int band : {0, 1}) {
            // Bands of 32 pixels from 192 and 224. The fixed u of 0.80 and 0.93 in TextureUv hit
            // pixels 205 and 238, well inside, so filtering does not pick up a neighbour's colour.
            const Board board(art, {192 + 32 * band, 0, 32, 256}, {0, 0}, {1, 1});
            board.Fill(worn[band]);
            board.Shade([](glm::vec2 p) { return 0.72f + 0.5f * p.y; });
        }
        art.Write(package, path);
    };
    write(kImage, Tint(1), Tint(2), Tint(3), true);
    write(kChemistImage, {1, {0.52f, 0.80f, 0.66f}}, {2, {0.24f, 0.29f, 0.28f}}, {3, {0.98f, 0.80f, 0.26f}},
          true);
    write(kMaskImage, {1, {0.82f, 0.86f, 0.78f}}, {2, {0.24f, 0.29f, 0.28f}}, {3, {0.45f, 0.86f, 0.36f}},
          false);
}

void WriteEarImage(Package& package) {
    TintedArt art(64, 64);
    const Board ear(art, {0, 0, 64, 64}, {0, 0}, {1, 1});
    ear.Fill(Tint(1));
    art.Write(package, kEarImage);
}

} // namespace sample
