/*
 * Paints the clothes and the bare skin into textures for the shared hero body. Garments maps
 * texture names to painters; a painter takes boards for a limb and side from the art it gets, and
 * fills, paints and shades them. Shapes are functions of a board point that return a signed
 * distance, negative inside, so max intersects two shapes, min joins them and a minus sign inverts
 * one. Later paint lies over earlier paint, so the order of calls is the order of layers.
 */
#include "tools/sample_content/hero/outfits.h"

#include "tools/sample_content/hero/skin_boards.h"

#include "engine/space.h"

#include <cmath>

namespace sample {

namespace {

using glm::vec2;

constexpr Edge kPlate{0.010f, 0.004f}, kCloth{0.006f, 0.003f}, kSeam{0, 0.003f};

// Zero lies on the line y and the covered side is negative: Above(p, 0.785) at p.y = 0.8 gives
// -0.015.
float Above(vec2 p, float y) { return y - p.y; }
float Below(vec2 p, float y) { return p.y - y; }
// The larger of two half-planes is negative only between them: for 0.497 to 0.525, the middle at
// 0.511 gives -0.014 and 0.53 gives 0.005.
float Band(vec2 p, float low, float high) { return std::max(low - p.y, p.y - high); }
// Folds one half onto the other, so a shape placed at positive x shows up on both sides. Outlines
// that should run through the middle extend to x = -1, because an edge at x = 0 would leave a line
// along the fold.
vec2 Mirrored(vec2 p) { return {std::fabs(p.x), p.y}; }

/// Soft folds and the body's own shadows: lighter on top of the limb, darker where clothes lie on each other.
void ShadeTorso(TintedArt& art) {
    SkinBoard(art, Limb::Torso).Shade([](vec2 p) {
        // chest rises from 0 at a height of 0.5 to 1 at 0.75, and hem from 0 at 0.4 to 1 at 0.34.
        const float chest = eng::smoothstep((p.y - 0.5f) / 0.25f),
                    hem = eng::smoothstep((0.4f - p.y) / 0.06f);
        // The inner sine bends the folds so that they don't run straight down, and the absolute x
        // makes both halves alike. Below 0.5, where the jacket hangs loose, they are about three
        // times as strong.
        const float folds =
            std::sin(std::fabs(p.x) * 62 + 8 * std::sin(p.y * 30)) * (p.y < 0.5f ? 0.035f : 0.012f);
        const float underCollar = eng::smoothstep(1 - std::fabs(p.y - 0.775f) / 0.02f);
        // At 0.775, just below the collar, chest and underCollar are both 1: 0.93 + 0.09 - 0.16 =
        // 0.86, give or take 0.012 for the folds.
        return 0.93f + 0.09f * chest - 0.05f * hem + folds - 0.16f * underCollar;
    });
}
void ShadeArms(TintedArt& art) {
    SkinBoard(art, Limb::Arm, Side::Outer).Shade([](vec2 p) {
        // On arm boards y grows from the wrist to the shoulder, with the elbow near 0.14, so this
        // crease covers 0.105 to 0.175.
        const float elbow = eng::smoothstep(1 - std::fabs(p.y - 0.14f) / 0.035f);
        // The brightness falls from 1.05 along the middle to 0.92 at 0.13 to either side, which
        // makes the sleeve look rounder.
        return 1.05f - 0.13f * eng::smoothstep(std::fabs(p.x) / 0.13f) - 0.06f * elbow;
    });
}

void ZipAndHem(const Board& front, const Ink& zip, const Ink& hem) {
    // max ends the strip, which is 0.01 wide, at 0.785, where the collar of GuardianJacket begins.
    front.Paint(
        zip, [](vec2 p) { return std::max(std::fabs(p.x) - 0.005f, Below(p, 0.785f)); }, kSeam);
    front.Paint(
        hem, [](vec2 p) { return Below(p, 0.357f); }, kCloth);
}

// Three layers: the belt, the buckle over it, and the belt's ink again in the buckle's middle, so
// that the buckle reads as a frame. All share the centre 0.511, halfway between 0.497 and 0.525,
// and have to move together. Whatever a jacket painted there before, such as a zip, is covered.
void Belt(const Board& front, const Ink& belt, const Ink& buckle) {
    front.Paint(
        belt, [](vec2 p) { return Band(p, 0.497f, 0.525f); }, kPlate);
    front.Paint(
        buckle,
        [](vec2 p) {
            return flat::Box(p, {0, 0.511f}, {0.027f, 0.021f}, 0.008f);
        },
        kPlate);
    front.Paint(belt, [](vec2 p) { return flat::Box(p, {0, 0.511f}, {0.013f, 0.009f}, 0.004f); });
}

// Below means towards the hand here, so a larger height makes a longer cuff.
void Cuffs(const Board& outer, const Ink& cuff, float height) {
    outer.Paint(
        cuff, [=](vec2 p) { return Below(p, height); }, kCloth);
}

/// Blue soldiers behind a steel breastplate.
void GuardianJacket(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso), back = SkinBoard(art, Limb::Torso, Side::Back);
    front.Fill(Tint(1));
    ZipAndHem(front, Tint(2, 0.7f), Tint(3));
    front.Paint(
        Tint(1, 0.84f),
        [](vec2 p) {
            return flat::Box(Mirrored(p), {0.088f, 0.43f}, {0.033f, 0.03f}, 0.01f);
        },
        kCloth);
    // The flap overlaps the upper part of the pocket and therefore comes after it.
    front.Paint(
        Tint(2, 0.8f),
        [](vec2 p) {
            return flat::Box(Mirrored(p), {0.088f, 0.452f}, {0.036f, 0.011f}, 0.005f);
        },
        kCloth);
    Belt(front, Tint(2, 0.55f), Tint(3, 1.1f));
    // One field serves both boards, so the plate's edges have the same heights at front and back.
    for (const Board& side : {front, back}) {
        side.Paint(
            Tint(2, 1.45f),
            [](vec2 p) {
                return flat::Outline(Mirrored(p),
                                     {{-1, 0.552f},
                                      {0.05f, 0.552f},
                                      {0.085f, 0.6f},
                                      {0.085f, 0.7f},
                                      {0.06f, 0.745f},
                                      {-1, 0.745f}},
                                     0.006f);
            },
            kPlate);
        side.Paint(Tint(2, 1.15f), [](vec2 p) {
            return flat::Box(Mirrored(p), {0.045f, 0.572f}, {0.02f, 0.004f}, 0.003f);
        });
    }
    // A shield with a chevron.
    front.Paint(
        Tint(3, 1.12f),
        [](vec2 p) {
            return std::max(
                flat::Outline(Mirrored(p),
                              {{-1, 0.61f}, {0, 0.61f}, {0.034f, 0.645f}, {0.034f, 0.704f}, {-1, 0.704f}}),
                -1.0f);
        },
        kPlate);
    // One stroke rises from the middle at 0.66 to 0.683 at the side; its mirror image completes
    // the chevron.
    front.Paint(Tint(1, 1.05f), [](vec2 p) {
        return flat::Stroke(Mirrored(p), {0, 0.66f}, {0.024f, 0.683f}, 0.007f);
    });
    front.Paint(
        Tint(2, 0.9f), [](vec2 p) { return Above(p, 0.785f); }, kCloth);

    const Board arm = SkinBoard(art, Limb::Arm, Side::Outer);
    arm.Fill(Tint(1));
    arm.Paint(
        Tint(2, 1.45f),
        [](vec2 p) {
            return flat::Box(p, {0, 0.262f}, {0.07f, 0.04f}, 0.03f);
        },
        kPlate);
    arm.Paint(
        Tint(3, 1.1f), [](vec2 p) { return Band(p, 0.20f, 0.214f); }, kCloth);
    Cuffs(arm, Tint(2, 0.95f), 0.05f);
    // Shading comes last, so that folds and shadows also fall on the plate, the belt and the
    // cuffs.
    ShadeTorso(art);
    ShadeArms(art);
}

/// A tailored coat with pleats and a bow.
void GuardianDress(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso);
    front.Fill(Tint(1));
    // Comes directly after the fill, so the pleats stay out of the trimmings painted later. pleat
    // is a triangle wave with a period of 0.034: at x = 0 the factor is 0.88 + 0.34 * 0.5 = 1.05,
    // and at x = 0.017 it is 0.88.
    front.Shade([](vec2 p) {
        const float pleat = std::fabs(eng::repeat(p.x / 0.034f, 1) - 0.5f);
        return p.y < 0.5f ? 0.88f + 0.34f * pleat : 1.0f;
    });
    // min joins the hem and a narrow stripe above it, leaving a gap from 0.349 to 0.36 in the
    // coat's colour.
    front.Paint(
        Tint(3), [](vec2 p) { return std::min(Below(p, 0.349f), Band(p, 0.36f, 0.368f)); }, kSeam);
    front.Paint(
        Tint(2, 1.1f),
        [](vec2 p) {
            return flat::Outline(
                Mirrored(p), {{-1, 0.525f}, {0.05f, 0.525f}, {0.074f, 0.66f}, {0.05f, 0.72f}, {-1, 0.72f}},
                0.005f);
        },
        kPlate);
    front.Paint(
        Tint(3, 1.1f),
        [](vec2 p) {
            // repeat turns one disc into a column with a button every 0.04, for example at 0.57,
            // 0.61 and 0.65. Adding 1 above 0.66 makes the field positive there, so no button
            // shows higher up. The belt is painted next and lies over the column.
            return flat::Disc({std::fabs(p.x) - 0.026f, eng::repeat(p.y - 0.55f, 0.04f) - 0.02f}, {0, 0},
                              0.0065f) +
                   (p.y > 0.66f ? 1.0f : 0.0f);
        },
        kCloth);
    Belt(front, Tint(2, 0.6f), Tint(3, 1.1f));
    // Wide lapels and the bow between them.
    front.Paint(
        Tint(1, 1.22f),
        [](vec2 p) {
            return flat::Outline(
                Mirrored(p), {{0.012f, 0.67f}, {0.085f, 0.735f}, {0.075f, 0.79f}, {0.012f, 0.79f}}, 0.004f);
        },
        kCloth);
    front.Paint(
        Tint(3, 1.15f),
        [](vec2 p) {
            return flat::Outline(Mirrored(p), {{0, 0.712f}, {0.045f, 0.69f}, {0.05f, 0.745f}, {0, 0.725f}},
                                 0.006f);
        },
        kPlate);
    // The knot hides the place where the two mirrored wings meet at x = 0, so it has to follow
    // them.
    front.Paint(
        Tint(3, 0.9f),
        [](vec2 p) {
            return flat::Disc(p, {0, 0.718f}, 0.013f);
        },
        kPlate);
    front.Paint(
        Tint(2, 1), [](vec2 p) { return Above(p, 0.79f); }, kCloth);

    const Board arm = SkinBoard(art, Limb::Arm, Side::Outer);
    arm.Fill(Tint(1));
    arm.Paint(
        Tint(1, 1.2f), [](vec2 p) { return Above(p, 0.235f); }, kPlate);
    // The upper trim overlaps the sleeve's edge at 0.235; the lower one sits directly above the
    // cuff, which ends at 0.055.
    arm.Paint(
        Tint(3, 1.1f), [](vec2 p) { return std::min(Band(p, 0.225f, 0.236f), Band(p, 0.055f, 0.064f)); },
        kSeam);
    Cuffs(arm, Tint(2, 1.1f), 0.055f);
    ShadeTorso(art);
    ShadeArms(art);
}

/// A thick flight jacket with a fur collar and crossed ammunition belts.
void GunnerJacket(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso), back = SkinBoard(art, Limb::Torso, Side::Back);
    front.Fill(Tint(1, 1.1f));
    // Makes a field for everything above a wavy line. A larger wave gives narrower tufts: 150
    // repeats about every 0.042, 190 about every 0.033. y and wave are captured by value because
    // the returned function outlives them.
    const auto fur = [](float y, float wave) {
        return [=](vec2 p) { return y + 0.006f * std::sin(p.x * wave) - p.y; };
    };
    front.Paint(
        Tint(1, 0.85f),
        [](vec2 p) {
            return flat::Box(Mirrored(p), {0.095f, 0.435f}, {0.036f, 0.034f}, 0.01f);
        },
        kPlate);
    front.Paint(
        Tint(3, 1.1f),
        [](vec2 p) {
            return flat::Box(Mirrored(p), {0.095f, 0.46f}, {0.04f, 0.013f}, 0.006f);
        },
        kCloth);
    front.Paint(
        Tint(1, 0.6f), [](vec2 p) { return std::max(std::fabs(p.x) - 0.005f, Below(p, 0.78f)); }, kSeam);
    // Each strap is finished with its cartridges before the other tilt is drawn, so the second one
    // passes over the first.
    for (const float tilt : {1.0f, -1.0f}) {
        for (const Board& side : {front, back}) {
            const auto belt = [=](vec2 p) {
                return flat::Stroke(p, {-0.13f * tilt, 0.735f}, {0.11f * tilt, 0.53f}, 0.0165f);
            };
            side.Paint(Tint(3, 0.95f), belt, kPlate);
            // Cartridges across it.
            side.Paint(Tint(2, 1.1f),
                       [=](vec2 p) {
                           // The strap's own direction, its end minus its start: 0.11 + 0.13 =
                           // 0.24 and 0.53 - 0.735 = -0.205. If the strap's ends change, this
                           // vector and the start point below must change with them.
                           const vec2 direction = glm::normalize(vec2(0.24f * tilt, -0.205f));
                           const vec2 q = p - vec2(-0.13f * tilt, 0.735f);
                           const float along = glm::dot(q, direction),
                                       across = glm::dot(q, vec2(-direction.y, direction.x));
                           // Along the strap the box repeats every 0.02 without end, so the second
                           // term cuts the row off at the strap's outline, widened by 0.002.
                           return std::max(flat::Box({eng::repeat(along, 0.02f) - 0.01f, across}, {0, 0},
                                                     {0.0055f, 0.0115f}, 0.004f),
                                           belt(p) - 0.002f);
                       },
                       {0.004f, 0.0015f});
        }
    }
    Belt(front, Tint(3, 0.7f), Tint(2, 1.05f));
    // The minus sign turns "above the wavy line" into "below it", so the fur of the collar also
    // makes the hem.
    front.Paint(
        Tint(2, 1.05f), [&](vec2 p) { return -fur(0.362f, 190)(p); }, kCloth);
    front.Paint(Tint(2, 1.08f), fur(0.765f, 150), kPlate);

    const Board arm = SkinBoard(art, Limb::Arm, Side::Outer);
    arm.Fill(Tint(1, 1.1f));
    arm.Paint(
        Tint(3, 1.05f),
        [](vec2 p) {
            return flat::Box(p, {0, 0.27f}, {0.035f, 0.033f}, 0.008f);
        },
        kPlate);
    arm.Paint(Tint(2, 1.1f), [](vec2 p) {
        return flat::Outline(p, {{-0.016f, 0.255f}, {0.016f, 0.255f}, {0, 0.288f}});
    });
    arm.Paint(
        Tint(2, 1.05f), [](vec2 p) { return p.y - 0.055f - 0.005f * std::sin(p.x * 160); }, kCloth);
    ShadeTorso(art);
    ShadeArms(art);
}

/// The same leather, worn open and short over a shirt.
void GunnerCrop(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso);
    // The shirt is the base layer; the jacket is then painted over it everywhere except in the
    // opening.
    front.Fill(Tint(3, 1.02f));
    front.Paint(
        Tint(2, 1.05f),
        [](vec2 p) {
            return flat::Box(p, {0, 0.63f}, {0.03f, 0.016f}, 0.006f);
        },
        kCloth);
    front.Paint(
        Tint(1, 1.1f),
        [](vec2 p) {
            // The opening's half width is 0.038 at a height of 0.55 and grows to 0.0755 at 0.7.
            // Just above that the factor 0.4 brings it back to 0.053, and the step looks like the
            // notch of a lapel. Above ends the jacket at 0.555, which makes it short.
            return std::max(0.038f + 0.05f * eng::clamp01((p.y - 0.55f) / 0.2f) * (p.y > 0.7f ? 0.4f : 1) -
                                std::fabs(p.x),
                            Above(p, 0.555f));
        },
        kPlate);
    front.Paint(
        Tint(2, 0.95f), [](vec2 p) { return std::max(0.036f - std::fabs(p.x), Band(p, 0.555f, 0.572f)); },
        kCloth);
    front.Paint(
        Tint(1, 1.05f), [](vec2 p) { return Below(p, 0.475f); }, kCloth);
    // Pleats between 0.9 and 1.01, only below 0.47. The hem, the belt and the pouches come later
    // and stay free of them.
    front.Shade([](vec2 p) {
        return p.y < 0.47f ? 0.9f + 0.22f * std::fabs(eng::repeat(p.x / 0.05f, 1) - 0.5f) : 1.0f;
    });
    front.Paint(
        Tint(2), [](vec2 p) { return Below(p, 0.353f); }, kSeam);
    Belt(front, Tint(2, 0.8f), Tint(3, 1.1f));
    front.Paint(
        Tint(2, 1.1f),
        [](vec2 p) {
            return flat::Box(Mirrored(p), {0.1f, 0.475f}, {0.026f, 0.03f}, 0.008f);
        },
        kPlate);
    front.Paint(
        Tint(2, 1.08f), [](vec2 p) { return 0.768f - p.y; }, kPlate);

    const Board arm = SkinBoard(art, Limb::Arm, Side::Outer);
    arm.Fill(Tint(1, 1.1f));
    arm.Paint(
        Tint(3, 1), [](vec2 p) { return Band(p, 0.2f, 0.222f); }, kCloth);
    arm.Paint(
        Tint(2, 1.02f), [](vec2 p) { return Below(p, 0.06f); }, kCloth);
    ShadeTorso(art);
    ShadeArms(art);
}

/// Layers of cloth wrapped over each other, a wide sash.
void AssassinWrap(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso), back = SkinBoard(art, Limb::Torso, Side::Back);
    front.Fill(Tint(1));
    const auto lapel = [](vec2 p, float width) {
        // The bands aren't mirrored: the second one ends at (-0.005, 0.63), where it meets the
        // longer first one, so one side seems to lie over the other. Passing width in lets the
        // thin bright line run exactly along the middle of the broad band.
        return std::min(flat::Stroke(p, {0.1f, 0.8f}, {-0.055f, 0.52f}, width),
                        flat::Stroke(p, {-0.1f, 0.8f}, {-0.005f, 0.63f}, width));
    };
    front.Paint(
        Tint(2, 0.9f), [=](vec2 p) { return lapel(p, 0.019f); }, kPlate);
    front.Paint(Tint(1, 1.35f), [=](vec2 p) { return lapel(p, 0.0035f); });
    // The hanging end starts at 0.5, inside the sash's range of 0.48 to 0.545, and is painted
    // first so that the sash hides where it begins.
    front.Paint(
        Tint(2, 0.75f),
        [](vec2 p) {
            return flat::Stroke(p, {-0.04f, 0.5f}, {-0.055f, 0.34f}, 0.009f, 0.03f);
        },
        kCloth);
    front.Paint(
        Tint(2, 1), [](vec2 p) { return Below(p, 0.352f); }, kCloth);
    front.Paint(
        Tint(2, 1), [](vec2 p) { return Band(p, 0.48f, 0.545f); }, kPlate);
    front.Paint(
        Tint(3, 1.25f), [](vec2 p) { return Band(p, 0.506f, 0.519f); }, kCloth);
    front.Paint(
        Tint(3, 1.3f),
        [](vec2 p) {
            return flat::Box(p, {0.03f, 0.512f}, {0.014f, 0.02f}, 0.007f);
        },
        kPlate);
    back.Paint(
        Tint(3, 1.2f),
        [](vec2 p) {
            return flat::Disc(p, {0, 0.66f}, 0.04f);
        },
        kPlate);
    back.Paint(Tint(1, 1.1f), [](vec2 p) {
        // A crescent: the disc without a smaller one that is shifted up and to the side. At
        // (-0.02, 0.66) the terms are -0.009 and about -0.013, so the point is inside; at the
        // smaller disc's centre the second term is 0.024, so it is outside.
        return std::max(flat::Disc(p, {0, 0.66f}, 0.029f), -flat::Disc(p, {0.016f, 0.668f}, 0.024f));
    });
    front.Paint(
        Tint(3, 1.1f), [](vec2 p) { return Above(p, 0.782f); }, kPlate);

    const Board arm = SkinBoard(art, Limb::Arm, Side::Outer);
    arm.Fill(Tint(1));
    arm.Paint(
        Tint(2, 0.95f), [](vec2 p) { return Above(p, 0.25f); }, kPlate);
    // Bandages up to the elbow.
    arm.Paint([](vec2 p) { return Tint(2, 0.85f + 0.5f * eng::repeat((p.y + p.x * 0.25f) / 0.026f, 1)); },
              [](vec2 p) { return Below(p, 0.135f); }, kCloth);
    ShadeTorso(art);
    ShadeArms(art);
}

/// For one or two colours only: a short tunic with a flower.
void AssassinTunic(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso);
    front.Fill(Tint(1));
    front.Paint(
        Tint(2, 1),
        [](vec2 p) {
            // With its mirror image this fills a V that opens from a point at 0.66 to 0.06 on
            // either side at 0.79. The trim painted next follows its slanted edge.
            return flat::Outline(Mirrored(p), {{0, 0.66f}, {0.06f, 0.79f}, {-1, 0.79f}, {-1, 0.66f}});
        },
        kPlate);
    front.Paint(
        Tint(1, 1.4f),
        [](vec2 p) {
            return std::max(flat::Stroke(Mirrored(p), {0, 0.665f}, {0.062f, 0.795f}, 0.006f), -1.0f);
        },
        kCloth);
    front.Paint(
        Tint(2, 1), [](vec2 p) { return Band(p, 0.475f, 0.548f); }, kPlate);
    front.Paint(
        Tint(1, 1.3f), [](vec2 p) { return Band(p, 0.505f, 0.516f); }, kCloth);
    const vec2 flower(0.08f, 0.42f);
    front.Paint(
        Tint(2, 1.1f),
        [=](vec2 p) {
            const vec2 q = p - flower;
            // The radius varies with the angle between 0.020 and 0.034 and peaks five times per
            // turn, which gives five petals. atan2 gets x before y, so the angle counts from
            // straight up and one petal points there.
            return glm::length(q) - 0.027f - 0.007f * std::cos(5 * std::atan2(q.x, q.y));
        },
        kPlate);
    front.Paint(
        Tint(1, 1.5f), [=](vec2 p) { return flat::Disc(p, flower, 0.01f); }, kCloth);
    // The absolute sine makes scallops 0.012 high, one about every 0.075.
    front.Paint(
        Tint(2, 1), [](vec2 p) { return Below(p, 0.356f + 0.012f * std::fabs(std::sin(p.x * 42))); }, kCloth);
    front.Paint(
        Tint(2, 0.9f), [](vec2 p) { return Above(p, 0.785f); }, kPlate);

    const Board arm = SkinBoard(art, Limb::Arm, Side::Outer);
    arm.Fill(Tint(1));
    arm.Paint(
        Tint(2, 1), [](vec2 p) { return std::min(Band(p, 0.222f, 0.236f), Below(p, 0.1f)); }, kCloth);
    // Lies over the top of the cuff, which reaches up to 0.1, and so has to come after it.
    arm.Paint(
        Tint(1, 1.3f), [](vec2 p) { return Band(p, 0.085f, 0.1f); }, kCloth);
    ShadeTorso(art);
    ShadeArms(art);
}

/// Chemists keep their own colours: their cards specify plain grey.
const eng::Color kRubber{0.24f, 0.29f, 0.28f}, kAcid{0.45f, 0.86f, 0.36f}, kCoat{0.90f, 0.93f, 0.87f},
    kWarning{0.98f, 0.80f, 0.26f};
// The ink carries the fixed colour itself; the number still assigns it to a tint, which is 1
// unless the caller asks for 2.
Ink Mine(const eng::Color& color, int tint = 1) { return {tint, color}; }

void Hazard(const Board& board, vec2 at, float size) {
    board.Paint(
        Mine(kWarning),
        [=](vec2 p) {
            // The triangle is drawn around the origin in units of size. Multiplying the distance
            // by size afterwards brings it back to the board's units, so the edge looks alike on a
            // sign of 0.03 and on one of 0.05.
            return flat::Outline((p - at) / size, {{-1, -0.7f}, {1, -0.7f}, {0, 0.95f}}, 0.12f) * size;
        },
        kPlate);
    board.Paint(Mine(kRubber, 2), [=](vec2 p) {
        // A bar and a dot below it, joined by min, form the exclamation mark. Offsets and widths
        // all scale with size, so the mark keeps its place in the triangle.
        return std::min(flat::Stroke(p, at + vec2(0, 0.35f) * size, at + vec2(0, -0.1f) * size, 0.13f * size,
                                     0.08f * size),
                        flat::Disc(p, at + vec2(0, -0.42f) * size, 0.13f * size));
    });
}

void ChemistSuit(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso), back = SkinBoard(art, Limb::Torso, Side::Back);
    front.Fill(Mine(kCoat));
    front.Paint(
        Mine(kRubber, 2), [](vec2 p) { return std::max(std::fabs(p.x) - 0.012f, Below(p, 0.785f)); }, kSeam);
    front.Paint(
        Mine(kAcid), [](vec2 p) { return Band(p, 0.4f, 0.424f); }, kCloth);
    front.Paint(
        Mine(kRubber, 2), [](vec2 p) { return Below(p, 0.36f); }, kPlate);
    // Hoses from the collar to the belt.
    front.Paint(
        [](vec2 p) { return Mine(kRubber.scaled(0.9f + 0.5f * eng::repeat(p.y / 0.014f, 1)), 2); },
        [](vec2 p) {
            // The hose starts at 0.79 and ends at 0.52. Both ends are hidden by later layers: the
            // collar covers everything above 0.778, and the belt spans 0.497 to 0.525. Painting
            // either of them earlier would expose an end.
            return flat::Arc(Mirrored(p), {0.035f, 0.79f}, {0.088f, 0.64f}, {0.05f, 0.52f}, 0.0105f, 0.0105f);
        },
        kPlate);
    Belt(front, Mine(kRubber, 2), Mine(kAcid));
    Hazard(front, {0.0f, 0.66f}, 0.03f);
    Hazard(back, {0, 0.66f}, 0.05f);
    front.Paint(
        Mine(kRubber.scaled(1.15f), 2), [](vec2 p) { return Above(p, 0.778f); }, kPlate);

    const Board arm = SkinBoard(art, Limb::Arm, Side::Outer);
    arm.Fill(Mine(kCoat));
    arm.Paint(
        Mine(kAcid), [](vec2 p) { return Band(p, 0.2f, 0.222f); }, kCloth);
    arm.Paint(
        Mine(kRubber, 2), [](vec2 p) { return Below(p, 0.06f); }, kPlate);
    ShadeTorso(art);
    ShadeArms(art);
}

/// A white coat, open over a green dress.
void ChemistCoat(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso);
    // The dress is filled in first, then gets its belt and hem, and the coat goes over them, so
    // they show only in its opening.
    front.Fill(Mine(kAcid.scaled(0.92f)));
    front.Paint(
        Mine(kRubber, 2), [](vec2 p) { return std::min(Band(p, 0.5f, 0.528f), Below(p, 0.352f)); }, kCloth);
    front.Paint(
        Mine(kCoat),
        [](vec2 p) {
            // Half the width of the opening minus the distance from the middle, hence negative on
            // the coat. The opening is narrowest between 0.52 and 0.6 with 0.036, and widens to
            // 0.086 at 0.34 and to 0.056 at 0.75.
            return 0.036f + 0.05f * eng::clamp01((0.52f - p.y) / 0.18f) +
                   0.02f * eng::clamp01((p.y - 0.6f) / 0.15f) - std::fabs(p.x);
        },
        kPlate);
    front.Paint(
        Mine(kCoat.scaled(0.9f)),
        [](vec2 p) {
            return flat::Box(Mirrored(p), {0.125f, 0.45f}, {0.03f, 0.028f}, 0.008f);
        },
        kCloth);
    // These two strokes aren't mirrored: they stick out of the pocket at positive x only. The one
    // at 0.128 gets the warning colour, the one at 0.112 the acid.
    for (const float x : {0.112f, 0.128f}) {
        front.Paint(
            Mine(x > 0.12f ? kWarning : kAcid),
            [=](vec2 p) {
                return flat::Stroke(p, {x, 0.47f}, {x, 0.495f}, 0.0055f);
            },
            kCloth);
    }
    front.Paint(
        Mine(kWarning),
        [](vec2 p) {
            return flat::Disc(p, {0, 0.7f}, 0.011f);
        },
        kPlate);
    front.Paint(
        Mine(kCoat.scaled(1.04f)), [](vec2 p) { return Above(p, 0.782f); }, kPlate);

    const Board arm = SkinBoard(art, Limb::Arm, Side::Outer);
    arm.Fill(Mine(kCoat));
    arm.Paint(
        Mine(kAcid),
        [](vec2 p) {
            return flat::Box(p, {0, 0.255f}, {0.026f, 0.026f}, 0.006f);
        },
        kPlate);
    arm.Paint(Mine(kCoat), [](vec2 p) {
        // Two bars joined by min form a cross in the coat's colour on the square patch.
        return std::min(flat::Box(p, {0, 0.255f}, {0.016f, 0.0055f}),
                        flat::Box(p, {0, 0.255f}, {0.0055f, 0.016f}));
    });
    arm.Paint(
        Mine(kRubber, 2), [](vec2 p) { return Below(p, 0.05f); }, kCloth);
    ShadeTorso(art);
    ShadeArms(art);
}

/// Jackets hide what lies above the legs.
Board TrouserLegs(TintedArt& art, const Ink& cloth) {
    // The board is returned so that a painter can continue on the filled cloth. Both legs share
    // one region, so whatever is painted here appears on both.
    const Board leg = SkinBoard(art, Limb::Leg);
    leg.Fill(cloth);
    return leg;
}
void ShadeLegs(TintedArt& art) {
    SkinBoard(art, Limb::Leg).Shade([](vec2 p) {
        // under darkens the top of the leg from 0.29 upward and reaches its full 0.3 at 0.34,
        // where the jacket hangs over it.
        const float under = eng::smoothstep((p.y - 0.29f) / 0.05f),
                    knee = eng::smoothstep(1 - std::fabs(p.y - 0.155f) / 0.02f);
        return 1.04f - 0.3f * under - 0.07f * knee - 0.08f * eng::smoothstep(std::fabs(p.x) / 0.17f);
    });
}

void ArmouredTrousers(TintedArt& art) {
    const Board leg = TrouserLegs(art, Tint(1));
    // The stripe needs a board of its own: here x = 0 is the middle of the leg's outer side, not
    // of its front.
    SkinBoard(art, Limb::Leg, Side::Outer)
        .Paint(
            Tint(3), [](vec2 p) { return std::fabs(p.x) - 0.011f; }, kSeam);
    leg.Paint(
        Tint(2, 1.2f),
        [](vec2 p) {
            return flat::Box(p, {0, 0.19f}, {0.04f, 0.034f}, 0.016f);
        },
        kPlate);
    leg.Paint(Tint(2, 0.9f), [](vec2 p) { return flat::Box(p, {0, 0.19f}, {0.022f, 0.0045f}, 0.003f); });
    ShadeLegs(art);
}
void PatchedTrousers(TintedArt& art) {
    const Board leg = TrouserLegs(art, Tint(1));
    leg.Paint(
        Tint(2, 1.05f),
        [](vec2 p) {
            return flat::Box(p, {0.008f, 0.2f}, {0.034f, 0.03f}, 0.008f);
        },
        kPlate);
    // A second patch, on the outer side and a little higher than the one on the knee.
    SkinBoard(art, Limb::Leg, Side::Outer)
        .Paint(
            Tint(3, 1.15f),
            [](vec2 p) {
                return flat::Box(p, {0, 0.235f}, {0.03f, 0.03f}, 0.008f);
            },
            kPlate);
    leg.Paint(
        Tint(2), [](vec2 p) { return Below(p, 0.142f); }, kCloth);
    ShadeLegs(art);
}
void WrappedTrousers(TintedArt& art) {
    const Board leg = TrouserLegs(art, Tint(1, 1.02f));
    // The ink is a function of the point too. A sawtooth brightens each turn of the wrapping from
    // 0.85 to 1.30 over 0.022 and then drops back, which looks like overlapping layers; the share
    // of x tilts the turns.
    leg.Paint([](vec2 p) { return Tint(2, 0.85f + 0.45f * eng::repeat((p.y - p.x * 0.2f) / 0.022f, 1)); },
              [](vec2 p) { return Below(p, 0.195f); }, kCloth);
    SkinBoard(art, Limb::Leg, Side::Outer)
        .Paint(
            Tint(3, 1.1f),
            [](vec2 p) {
                return flat::Stroke(p, {0, 0.28f}, {0, 0.235f}, 0.013f);
            },
            kPlate);
    ShadeLegs(art);
}
void RubberTrousers(TintedArt& art) {
    const Board leg = TrouserLegs(art, Mine(kCoat.scaled(0.94f)));
    leg.Paint(
        Mine(kRubber),
        [](vec2 p) {
            return flat::Box(p, {0, 0.195f}, {0.036f, 0.032f}, 0.014f);
        },
        kPlate);
    // The band starts at 0.245, above the knee pad, so the two don't touch.
    leg.Paint(
        Mine(kAcid), [](vec2 p) { return Band(p, 0.245f, 0.262f); }, kCloth);
    ShadeLegs(art);
}

void Gloves(TintedArt& art, const Ink& leather, const Ink& back, const Ink& cuff) {
    const Board hand = SkinBoard(art, Limb::Hand, Side::Outer);
    hand.Fill(leather);
    hand.Paint(
        back,
        [](vec2 p) {
            return flat::Box(p, {0, 0.058f}, {0.03f, 0.022f}, 0.012f);
        },
        kPlate);
    // Between the fingers.
    hand.Paint(leather.Lit(0.62f), [](vec2 p) {
        // The nested absolute values give two lines at x = -0.012 and 0.012, each 0.0036 wide,
        // which separate three fingers. Below ends them at 0.032, short of the back of the hand.
        return std::max(std::fabs(std::fabs(p.x) - 0.012f) - 0.0018f, Below(p, 0.032f));
    });
    // y grows from the fingertips to the wrist, so the cuff is at the upper end.
    hand.Paint(
        cuff, [](vec2 p) { return Above(p, 0.088f); }, kPlate);
}

void Boots(TintedArt& art, const Ink& leather, const Ink& cap, const Ink& sole) {
    const Board front = SkinBoard(art, Limb::Foot);
    front.Fill(leather);
    front.Paint(
        cap,
        [](vec2 p) {
            return flat::Oval(p, {0, 0.02f}, {0.085f, 0.038f});
        },
        kPlate);
    front.Paint(
        cap, [](vec2 p) { return Band(p, 0.074f, 0.09f); }, kCloth);
    front.Paint(
        cap.Lit(1.12f), [](vec2 p) { return Above(p, 0.108f); }, kPlate);
    // Painted last, so that the sole also runs over the lower part of the toe cap.
    front.Paint(
        sole, [](vec2 p) { return Below(p, 0.017f); }, kSeam);
}

} // namespace

const std::vector<Garment>& Garments() {
    // Built on first use and shared from then on. Jackets and trousers choose their inks
    // themselves, and some trousers serve two textures. Gloves and shoes go through one painter
    // each, and the lambdas bind its inks: leather, back and cuff for gloves; leather, cap and
    // sole for boots.
    static const std::vector<Garment> all{
        {"outerwear/tex_guardman_outerwear", GuardianJacket},
        {"outerwear/tex_guardwoman_outerwear", GuardianDress},
        {"outerwear/tex_heavyman_outerwear", GunnerJacket},
        {"outerwear/tex_heavywoman_outerwear", GunnerCrop},
        {"outerwear/tex_malecommandos_outerwear", AssassinWrap},
        {"outerwear/tex_femalecommandos_outerwear", AssassinTunic},
        {"outerwear/tex_shenghuanan00_outerwear", ChemistSuit},
        {"outerwear/tex_shenghuanv03_outerwear", ChemistCoat},
        {"trousers/tex_guardman_trousers", ArmouredTrousers},
        {"trousers/tex_guardwoman_trousers", ArmouredTrousers},
        {"trousers/tex_heavyman_trousers", PatchedTrousers},
        {"trousers/tex_heavywoman_trousers", PatchedTrousers},
        {"trousers/tex_malecommandos_trousers", WrappedTrousers},
        {"trousers/tex_femalecommandos_trousers", WrappedTrousers},
        {"trousers/tex_shenghuanan00_trousers", RubberTrousers},
        {"glove/tex_guardman_glove",
         [](TintedArt& art) { Gloves(art, Tint(1), Tint(2, 1.1f), Tint(3, 1.2f)); }},
        {"glove/tex_guardwoman_glove",
         [](TintedArt& art) { Gloves(art, Tint(2, 1), Tint(1, 1.1f), Tint(3, 1.2f)); }},
        {"glove/tex_heavyman_glove", [](TintedArt& art) { Gloves(art, Tint(1, 1.2f), Tint(2), Tint(3)); }},
        {"glove/tex_heavywoman_glove", [](TintedArt& art) { Gloves(art, Tint(1, 1.2f), Tint(3), Tint(2)); }},
        {"glove/tex_malecommandos_glove",
         [](TintedArt& art) { Gloves(art, Tint(3, 1.1f), Tint(1, 1.1f), Tint(2)); }},
        {"glove/tex_femalecommandos_glove",
         [](TintedArt& art) { Gloves(art, Tint(3), Tint(1, 1.1f), Tint(2)); }},
        {"glove/tex_shenghuanan00_glove",
         [](TintedArt& art) { Gloves(art, Mine(kRubber), Mine(kAcid), Mine(kRubber)); }},
        {"glove/tex_shenghuanv03_glove",
         [](TintedArt& art) { Gloves(art, Mine(kRubber), Mine(kAcid), Mine(kCoat)); }},
        {"shoes/tex_guardman_shoes",
         [](TintedArt& art) { Boots(art, Tint(1, 1.35f), Tint(2), Tint(3, 0.95f)); }},
        {"shoes/tex_guardwoman_shoes",
         [](TintedArt& art) { Boots(art, Tint(2), Tint(1, 1.35f), Tint(3, 0.95f)); }},
        {"shoes/tex_heavyman_shoes", [](TintedArt& art) { Boots(art, Tint(2, 1.35f), Tint(1), Tint(3)); }},
        {"shoes/tex_heavywoman_shoes",
         [](TintedArt& art) { Boots(art, Tint(1), Tint(2, 1.35f), Tint(2, 1.1f)); }},
        {"shoes/tex_malecommandos_shoes",
         [](TintedArt& art) { Boots(art, Tint(1, 1.15f), Tint(1, 0.75f), Tint(2, 0.92f)); }},
        {"shoes/tex_femalecommandos_shoes",
         [](TintedArt& art) { Boots(art, Tint(1, 1.15f), Tint(2, 0.95f), Tint(2, 0.8f)); }},
        {"shoes/tex_shenghuanan00_shoes",
         [](TintedArt& art) { Boots(art, Mine(kRubber), Mine(kAcid), Mine(kWarning)); }},
        {"shoes/tex_shenghuanv03_shoes",
         [](TintedArt& art) { Boots(art, Mine(kCoat.scaled(0.95f)), Mine(kAcid), Mine(kRubber)); }},
    };
    return all;
}

TintedArt BareSkin(int colors) {
    TintedArt art(512, 512);
    // Every region gets the same base colour first, as the later steps cover only parts of them.
    for (const Limb limb : {Limb::Head, Limb::Torso, Limb::Arm, Limb::Hand, Limb::Leg, Limb::Foot})
        SkinBoard(art, limb).Fill({1, {0.585f, 0.545f, 0.52f}});
    const Board face = SkinBoard(art, Limb::Head);
    // Warm cheeks, and a little shade where the hair begins and below the chin.
    face.Glaze({1, {0.60f, 0.40f, 0.36f}}, [](vec2 p) {
        // An ellipse around (0.115, 0.972) and its mirror image: the strength is 0.62 at the
        // centre and fades to 0 at 0.048 sideways or 0.030 up and down.
        return 0.62f *
               eng::smoothstep(1 - glm::length((Mirrored(p) - vec2(0.115f, 0.972f)) / vec2(0.048f, 0.030f)));
    });
    face.Shade([](vec2 p) {
        // The hairline darkens by up to 0.1 between 1.13 and 1.18, the chin by up to 0.08 between
        // 0.9 and 0.86; the face in between stays at 1.02.
        return 1.02f - 0.1f * eng::smoothstep((p.y - 1.13f) / 0.05f) -
               0.08f * eng::smoothstep((0.9f - p.y) / 0.04f);
    });
    // Comes before the vest and the shorts, so that cloth lies over the markings and not the other
    // way round.
    if (colors == 2) {
        // Bright markings on cheeks, arms and legs.
        face.Paint(Tint(2), [](vec2 p) {
            return flat::Stroke(Mirrored(p), {0.11f, 1.0f}, {0.165f, 1.02f}, 0.007f, 0.002f);
        });
        SkinBoard(art, Limb::Arm, Side::Outer).Paint(Tint(2), [](vec2 p) {
            // A stripe 0.016 wide at 0.2 that climbs to 0.21 at 0.05 to either side, which forms a
            // shallow V.
            return std::fabs(p.y - 0.2f - 0.2f * std::fabs(p.x)) - 0.008f;
        });
        SkinBoard(art, Limb::Torso).Paint(Tint(2), [](vec2 p) {
            return std::fabs(flat::Disc(p, {0, 0.66f}, 0.03f)) - 0.006f;
        });
    }
    // Heroes are never naked: shorts and a vest are painted into the skin texture.
    SkinBoard(art, Limb::Torso)
        .Paint(
            Own({0.93f, 0.94f, 0.96f}),
            [](vec2 p) { return Band(p, 0.46f, 0.71f + (std::fabs(p.x) < 0.05f ? -0.02f : 0.03f)); }, kCloth);
    // The shorts begin at 0.46, exactly where the vest ends, so no skin shows between them.
    SkinBoard(art, Limb::Torso)
        .Paint(
            Own({0.30f, 0.36f, 0.46f}), [](vec2 p) { return Below(p, 0.46f); }, kCloth);
    // Torso and legs are separate regions, so the shorts continue here in the same colour and end
    // at 0.245 on the thigh.
    SkinBoard(art, Limb::Leg)
        .Paint(
            Own({0.30f, 0.36f, 0.46f}), [](vec2 p) { return Above(p, 0.245f); }, kCloth);
    return art;
}

} // namespace sample
