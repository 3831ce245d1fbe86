/*
 * Paints the skins and clothes of the mutants by evaluating small functions of a point over boards
 * taken from a TintedArt. Shape functions are negative inside, so std::max cuts one shape with
 * another and std::min joins two. Shared helpers lay down hide, face, cloth and boots, and one
 * painter per image calls them with its own colours and measures. Later layers cover earlier ones,
 * so the order of calls inside a painter is part of the picture. A table at the end pairs the
 * painters with their image paths and is handed out as a span.
 */
#include "tools/sample_content/creatures/mutants.h"

#include "tools/sample_content/effects/brush.h"
#include "tools/sample_content/hero/skin_boards.h"

#include "engine/space.h"

#include <cmath>

namespace sample {

namespace {

using eng::Color;
using glm::vec2;

constexpr Edge kCloth{0.006f, 0.003f}, kLine{0, 0.003f};

// Folds the left half onto the right, so a shape described once at positive x appears on both
// sides.
vec2 Mirrored(vec2 p) { return {std::fabs(p.x), p.y}; }

// Filled by position in the painters below, so the order of the fields matters. The dark colour
// also serves, scaled down, for the eye sockets and pupils.
struct Hide {
    Color main, dark, light, eye;
    bool fur = false;
    // Scales the half width of the mouth: 1 gives 0.084, and 1.12 gives about 0.094.
    float jaw = 1; ///< how wide the mouth is
};

/// Blotches or strokes of fur over the whole body, and a lighter belly.
void PaintHide(TintedArt& art, const Hide& hide) {
    // Raised before each limb is painted, so the six limbs use 6 to 11 and get different blotches.
    // Reordering the list of limbs would change the patterns.
    std::uint32_t seed = 5;
    for (const Limb limb : {Limb::Head, Limb::Torso, Limb::Arm, Limb::Hand, Limb::Leg, Limb::Foot}) {
        const Board board = SkinBoard(art, limb);
        board.Fill(Own(hide.main));
        ++seed;
        if (hide.fur) {
            // Two shades only, to match the rest of the art.
            board.Shade([](vec2 p) {
                // Bands repeat about every 0.029 in height, and the sine bends them by up to 0.4
                // of a band so that they read as tufts. The lighter shade takes the top 38 percent
                // of a band.
                const float tuft = eng::repeat(p.y * 34 + 0.4f * std::sin(p.x * 90), 1);
                return tuft > 0.62f ? 1.08f : 0.93f;
            });
        } else {
            // Blotches begin where the noise passes 0.56 and reach their full strength of 0.75 at
            // 0.61, which keeps their rims soft but narrow.
            board.Glaze(Own(hide.dark), [=](vec2 p) {
                return 0.75f * eng::smoothstep((Clouds(p * 22.0f + 40.0f, seed) - 0.56f) / 0.05f);
            });
        }
        // Comes after the fill and the pattern, so it darkens both together.
        if (limb == Limb::Hand || limb == Limb::Foot) board.Shade([](vec2) { return 0.82f; });
    }
    // The length is 1 on the rim of the belly's ellipse. The glaze is full up to 0.94 and gone at
    // 1.1, so it fades across the rim.
    SkinBoard(art, Limb::Torso).Glaze(Own(hide.light), [](vec2 p) {
        return 0.8f *
               eng::smoothstep((1.1f - glm::length((p - vec2(0, 0.58f)) / vec2(0.075f, 0.14f))) / 0.16f);
    });
}

/// Two eyes of unequal size that glow in dark sockets, and a mouth full of crooked teeth.
void PaintFace(TintedArt& art, const Hide& hide) {
    const Board face = SkinBoard(art, Limb::Head);
    // Sockets and eyes both take their centres from here, so they stay aligned. The eye at
    // negative x sits 0.008 higher.
    const auto socketAt = [](float side) { return vec2(side * 0.076f, side < 0 ? 1.058f : 1.05f); };
    // The stronger of the two sockets counts instead of their sum, so the shadow does not double
    // where they meet near the nose. It is full up to 0.83 of the radius and ends at 1.28.
    face.Glaze(Own(hide.dark.scaled(0.55f)), [&](vec2 p) {
        float near = 0;
        for (const float side : {-1.0f, 1.0f})
            near = std::max(near, 1.28f - glm::length((p - socketAt(side)) / vec2(0.062f, 0.062f)));
        return 0.92f * eng::smoothstep(near / 0.45f);
    });
    for (const float side : {-1.0f, 1.0f}) {
        const vec2 at = socketAt(side);
        const float size = side < 0 ? 0.047f : 0.038f;
        face.Paint(
            [&](vec2 p) {
                // Runs from 0 at the centre to 1 at the rim; the pale core holds up to 0.15 and
                // the full eye colour begins at 0.85.
                const float out = glm::distance(p, at) / size;
                return Own(eng::lerp(Color(1, 1, 0.86f), hide.eye, eng::smoothstep((out - 0.15f) / 0.7f)));
            },
            [&](vec2 p) {
                // The brow cuts the eye off, lower toward the nose.
                const float brow = (p.y - at.y) - size * 0.62f - (p.x - at.x) * side * 0.42f;
                // Keeps what lies both inside the disc and below the brow line. For the smaller
                // eye the line passes about 0.024 above the centre, and 0.02 nearer the nose it is
                // about 0.008 lower.
                return std::max(glm::distance(p, at) - size, brow);
            });
        // Painted after the eye to lie on top of it, and shifted slightly inward and down for a
        // squint.
        face.Paint(Own(hide.dark.scaled(0.25f)), [&](vec2 p) {
            return flat::Oval(p, at + vec2(-side * 0.004f, -0.004f), {size * 0.2f, size * 0.34f});
        });
    }
    // The centre line curves upward to the corners, and the opening thins with the cube of the
    // distance from the middle. The absolute value keeps that cube positive on the left side. The
    // second term cuts the mouth at 0.084, just before the height would reach zero at 0.086.
    const auto mouth = [&](vec2 p) {
        const float bow = 0.952f + 1.9f * p.x * p.x;
        return std::max(std::fabs(p.y - bow) -
                            0.023f * (1 - std::pow(std::fabs(p.x) / (0.086f * hide.jaw), 3.0f)),
                        std::fabs(p.x) - 0.084f * hide.jaw);
    };
    face.Paint(Own({0.23f, 0.06f, 0.09f}), mouth, kLine);
    face.Paint(Own({0.96f, 0.92f, 0.74f}), [&](vec2 p) {
        // The curve must match the one in the mouth, or the teeth would drift off its middle. A
        // tooth is 0.021 wide, and the quarter offset keeps the row from being symmetrical.
        const float bow = 0.952f + 1.9f * p.x * p.x, tooth = eng::repeat(p.x / 0.021f + 0.25f, 1) - 0.5f;
        // Half the dark gap between the upper and lower teeth: about 0.006 at the middle of a
        // tooth and 0.0145 at its sides, which makes points. The sine varies their length by
        // 0.003.
        const float gap = 0.006f + 0.017f * std::fabs(tooth) + 0.003f * std::sin(p.x * 210);
        // The added 0.002 leaves a thin dark rim between the teeth and the edge of the mouth.
        return std::max(mouth(p) + 0.002f, gap - std::fabs(p.y - bow));
    });
}

/// A scar with stitches.
void Stitches(const Board& board, vec2 from, vec2 to, const Color& color) {
    // A quarter turn of the scar's direction. Both ends must differ, because its length is a
    // divisor below.
    const vec2 delta = to - from, across(-delta.y, delta.x);
    board.Paint(Own(color), [=](vec2 p) { return flat::Stroke(p, from, to, 0.0032f); });
    // Stitches sit at 0.14, 0.38, 0.62 and 0.86 of the way, evenly about the middle. Each is 0.022
    // long however long the scar is.
    for (int i = 0; i < 4; ++i) {
        const vec2 at = from + delta * (0.14f + 0.24f * static_cast<float>(i)),
                   half = across / glm::length(across) * 0.011f;
        board.Paint(Own(color), [=](vec2 p) { return flat::Stroke(p, at - half, at + half, 0.0026f); });
    }
}

/// Torn trousers painted into the skin texture.
void Rags(TintedArt& art, const Color& cloth) {
    // Builds a shape that covers everything above a zigzag hem between y and y + 0.013. The values
    // are captured by copy because the returned function outlives this call.
    const auto torn = [](float y, float wave) {
        return [=](vec2 p) { return y + 0.013f * std::fabs(eng::repeat(p.x * wave, 1) * 2 - 1) - p.y; };
    };
    // The waist is a straight edge at 0.49; the torn hem belongs to the legs.
    SkinBoard(art, Limb::Torso)
        .Paint(
            Own(cloth), [](vec2 p) { return p.y - 0.49f; }, kCloth);
    SkinBoard(art, Limb::Leg).Paint(Own(cloth.scaled(0.94f)), torn(0.205f, 26), kCloth);
}

// Hide goes first because it fills whole boards, then the face, the scars and finally the trousers
// over them.
void PlainZombie(TintedArt& art) {
    const Hide hide{{0.56f, 0.72f, 0.46f}, {0.40f, 0.55f, 0.38f}, {0.72f, 0.82f, 0.60f}, {1, 0.80f, 0.10f}};
    PaintHide(art, hide);
    PaintFace(art, hide);
    Stitches(SkinBoard(art, Limb::Head), {0.03f, 1.15f}, {0.10f, 1.10f}, {0.24f, 0.30f, 0.24f});
    Stitches(SkinBoard(art, Limb::Torso), {-0.05f, 0.68f}, {0.02f, 0.60f}, {0.30f, 0.36f, 0.28f});
    Rags(art, {0.42f, 0.34f, 0.36f});
}
void MossZombie(TintedArt& art) {
    // The fur flag is spelled out only to reach the jaw after it, which widens this mouth by 12
    // percent.
    const Hide hide{
        {0.58f, 0.70f, 0.74f}, {0.42f, 0.66f, 0.34f}, {0.60f, 0.70f, 0.66f}, {1, 0.46f, 0.10f}, false, 1.12f};
    PaintHide(art, hide);
    PaintFace(art, hide);
    Stitches(SkinBoard(art, Limb::Head), {-0.13f, 0.98f}, {-0.09f, 0.91f}, {0.16f, 0.24f, 0.20f});
    Rags(art, {0.30f, 0.34f, 0.46f});
}
void BrownWolf(TintedArt& art) {
    // The eye colour stays empty because no face is painted for the wolves; it is read only by
    // PaintFace.
    PaintHide(art, {{0.60f, 0.46f, 0.36f}, {0.38f, 0.28f, 0.24f}, {0.86f, 0.74f, 0.58f}, {}, true});
    Rags(art, {0.28f, 0.36f, 0.52f});
}
void GreyWolf(TintedArt& art) {
    PaintHide(art, {{0.36f, 0.40f, 0.48f}, {0.20f, 0.22f, 0.28f}, {0.76f, 0.80f, 0.86f}, {}, true});
    Rags(art, {0.46f, 0.14f, 0.18f});
}

/// Cloth with a jagged, torn hem.
void Cloth(const Board& board, const Color& color, float low, float high, float teeth = 0.02f) {
    board.Paint(
        [=](vec2 p) {
            // Brightens from 0.90 at the hem to 1.06 at the top. The division needs high to differ
            // from low.
            return Own(color.scaled(0.90f + 0.16f * eng::smoothstep((p.y - low) / (high - low))));
        },
        [=](vec2 p) {
            // The lower edge zigzags between low and low + teeth, with a tooth about every 0.045,
            // while the upper edge is straight.
            return std::max(low + teeth * std::fabs(eng::repeat(p.x * 22, 1) * 2 - 1) - p.y, p.y - high);
        },
        kCloth);
}
void Patch(const Board& board, vec2 at, float half, const Color& color) {
    board.Paint(
        Own(color),
        [=](vec2 p) {
            return flat::Box(p, at, {half, half * 0.85f}, half * 0.25f);
        },
        kCloth);
    // Seams down the two sides in half the brightness, measured from the patch size so that they
    // follow any patch.
    for (const float side : {-1.0f, 1.0f})
        board.Paint(Own(color.scaled(0.5f)), [=](vec2 p) {
            return flat::Stroke(p, at + vec2(side * half, -half * 0.4f), at + vec2(side * half, half * 0.3f),
                                0.002f);
        });
}
void Straps(const Board& board, const Color& color, float bib) {
    board.Paint(
        Own(color),
        [=](vec2 p) {
            // The strap starts at 0.66, inside a bib that reaches up to 0.67, so the two join
            // without a gap.
            return std::min(flat::Box(p, {0, 0.60f}, {bib, 0.07f}, 0.01f),
                            flat::Stroke(Mirrored(p), {bib * 0.8f, 0.66f}, {0.07f, 0.80f}, 0.014f));
        },
        kCloth);
    board.Paint(
        Own({0.98f, 0.80f, 0.30f}),
        [=](vec2 p) {
            return flat::Disc(Mirrored(p), {bib * 0.82f, 0.655f}, 0.009f);
        },
        kCloth);
}
// Fills the whole foot but only the lower leg, up to 0.165, in a slightly lighter leather.
// Anything meant to show on the foot must be painted afterwards.
void Boots(TintedArt& art, const Color& leather, const Color& sole) {
    const Board foot = SkinBoard(art, Limb::Foot);
    foot.Fill(Own(leather));
    foot.Paint(
        Own(sole), [](vec2 p) { return p.y - 0.022f; }, kCloth);
    SkinBoard(art, Limb::Leg)
        .Paint(
            Own(leather.scaled(1.1f)), [](vec2 p) { return p.y - 0.165f; }, kCloth);
}
void Gloves(TintedArt& art, const Color& color) {
    const Board hand = SkinBoard(art, Limb::Hand);
    // Covers the hand below a wavy cuff between 0.086 and 0.110 and leaves the rest of the board
    // as it was.
    hand.Paint(
        Own(color), [](vec2 p) { return p.y - 0.098f - 0.012f * std::sin(p.x * 80); }, kCloth);
}

void GardenerCoat(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso), back = SkinBoard(art, Limb::Torso, Side::Back);
    Cloth(front, {0.90f, 0.82f, 0.66f}, 0.40f, 0.80f);
    // A chequered shirt below the dungarees.
    front.Glaze(Own({0.82f, 0.32f, 0.28f}), [](vec2 p) {
        // Comparing two sets of stripes for inequality gives a chequerboard with squares about
        // 0.023 wide.
        const bool on = (eng::repeat(p.x * 22, 1) < 0.5f) != (eng::repeat(p.y * 22, 1) < 0.5f);
        // The check starts at 0.52, below the 0.545 top of the dungarees painted next, so no plain
        // strip is left between them.
        return p.y > 0.52f && p.y < 0.79f && on ? 0.65f : 0.0f;
    });
    Cloth(front, {0.24f, 0.50f, 0.36f}, 0.335f, 0.545f);
    for (const Board& side : {front, back}) Straps(side, {0.24f, 0.50f, 0.36f}, 0.062f);
    Patch(front, {0.06f, 0.42f}, 0.026f, {0.86f, 0.62f, 0.30f});
    Cloth(SkinBoard(art, Limb::Arm, Side::Outer), {0.82f, 0.44f, 0.36f}, 0.19f, 0.4f);
}
void GardenerShoes(TintedArt& art) { Boots(art, {0.42f, 0.56f, 0.26f}, {0.26f, 0.30f, 0.18f}); }
void GardenerGloves(TintedArt& art) { Gloves(art, {0.92f, 0.74f, 0.42f}); }

void MinerCoat(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso), back = SkinBoard(art, Limb::Torso, Side::Back);
    Cloth(front, {0.94f, 0.52f, 0.20f}, 0.335f, 0.80f, 0.028f);
    for (const Board& side : {front, back}) {
        // Bands that shine in the dark.
        side.Paint(
            Own({0.95f, 0.96f, 0.80f}),
            [](vec2 p) {
                // One band runs across at 0.50, and two upright ones at 0.055 on either side are
                // cut off beneath it.
                return std::min(std::fabs(p.y - 0.50f) - 0.013f,
                                std::max(std::fabs(Mirrored(p).x - 0.055f) - 0.012f, 0.50f - p.y));
            },
            kCloth);
    }
    // Painted after the bands so that the closing line crosses them.
    front.Paint(
        Own({0.30f, 0.32f, 0.38f}), [](vec2 p) { return std::fabs(p.x) - 0.006f; }, kLine);
    Patch(front, {-0.09f, 0.42f}, 0.024f, {0.36f, 0.40f, 0.50f});
    const Board arm = SkinBoard(art, Limb::Arm, Side::Outer);
    Cloth(arm, {0.94f, 0.52f, 0.20f}, 0.13f, 0.4f);
    arm.Paint(
        Own({0.95f, 0.96f, 0.80f}), [](vec2 p) { return std::fabs(p.y - 0.215f) - 0.012f; }, kCloth);
}
void MinerShoes(TintedArt& art) { Boots(art, {0.40f, 0.30f, 0.26f}, {0.20f, 0.18f, 0.20f}); }
void MinerGloves(TintedArt& art) { Gloves(art, {0.34f, 0.38f, 0.46f}); }

void FisherCoat(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso);
    Cloth(front, {0.98f, 0.80f, 0.22f}, 0.335f, 0.85f, 0.016f);
    front.Paint(
        Own({0.82f, 0.60f, 0.12f}), [](vec2 p) { return std::fabs(p.x - 0.012f) - 0.005f; }, kLine);
    // Fasteners at heights 0.46, 0.545, 0.63 and 0.715, each wide enough to cross the off-centre
    // seam.
    for (int i = 0; i < 4; ++i)
        front.Paint(
            Own({0.32f, 0.26f, 0.24f}),
            [=](vec2 p) {
                return flat::Stroke(p, {-0.016f, 0.46f + 0.085f * static_cast<float>(i)},
                                    {0.028f, 0.46f + 0.085f * static_cast<float>(i)}, 0.0065f);
            },
            kCloth);
    Patch(front, {-0.085f, 0.44f}, 0.030f, {0.30f, 0.56f, 0.70f});
    Cloth(SkinBoard(art, Limb::Arm, Side::Outer), {0.98f, 0.80f, 0.22f}, 0.06f, 0.4f);
}

constexpr Color kLeather{0.20f, 0.22f, 0.30f}, kSilver{0.84f, 0.88f, 0.94f}, kWine{0.66f, 0.12f, 0.18f};

void HunterCoat(TintedArt& art) {
    const Board front = SkinBoard(art, Limb::Torso), back = SkinBoard(art, Limb::Torso, Side::Back);
    front.Fill(Own(kLeather));
    front.Shade([](vec2 p) { return 0.92f + 0.2f * eng::smoothstep((p.y - 0.45f) / 0.3f); });
    front.Paint(
        Own(kWine),
        [](vec2 p) {
            // The panel is 0.028 to either side up to 0.6, then widens to 0.048 at 0.8. The inner
            // maximum keeps it from narrowing lower down.
            return std::max(std::fabs(p.x) - 0.028f - 0.10f * std::max(p.y - 0.6f, 0.0f), 0.50f - p.y);
        },
        kCloth);
    // The belt at 0.512 hides the lower end of the wine panel, so it has to follow it.
    for (const Board& side : {front, back}) {
        side.Paint(
            Own(kSilver),
            [](vec2 p) {
                return std::min(std::fabs(p.y - 0.352f) - 0.006f, std::fabs(p.y - 0.512f) - 0.017f);
            },
            kCloth);
        // Narrower than the silver band beneath, leaving 0.007 of silver showing on either side.
        side.Paint(Own(kLeather.scaled(0.7f)), [](vec2 p) { return std::fabs(p.y - 0.512f) - 0.010f; });
    }
    // A cross for a buckle, and one on the back.
    const auto cross = [](vec2 at, float size) {
        // Both measures scale with size, so one shape serves buckle and back. The crossbar sits a
        // quarter of the size above the centre.
        return [=](vec2 p) {
            return std::min(
                flat::Box(p, at, {size * 0.3f, size}, size * 0.1f),
                flat::Box(p, at + vec2(0, size * 0.25f), {size * 0.72f, size * 0.28f}, size * 0.1f));
        };
    };
    front.Paint(Own(kSilver), cross({0, 0.51f}, 0.026f), kCloth);
    back.Paint(Own(kSilver), cross({0, 0.65f}, 0.06f), kCloth);
    const Board arm = SkinBoard(art, Limb::Arm, Side::Outer);
    arm.Fill(Own(kLeather));
    arm.Paint(
        Own(kWine), [](vec2 p) { return std::fabs(p.y - 0.20f) - 0.010f; }, kCloth);
    arm.Paint(
        Own(kSilver),
        [](vec2 p) {
            return flat::Box(p, {0, 0.265f}, {0.05f, 0.026f}, 0.016f);
        },
        kCloth);
}
void HunterTrousers(TintedArt& art) {
    SkinBoard(art, Limb::Leg).Fill(Own({0.30f, 0.30f, 0.38f}));
    SkinBoard(art, Limb::Leg)
        .Paint(
            Own(kLeather.scaled(0.7f)), [](vec2 p) { return std::fabs(p.y - 0.26f) - 0.009f; }, kCloth);
}
void HunterShoes(TintedArt& art) {
    // Must precede the buckle, since it fills the whole foot.
    Boots(art, kLeather, {0.52f, 0.30f, 0.22f});
    SkinBoard(art, Limb::Foot)
        .Paint(
            Own(kSilver),
            [](vec2 p) {
                return flat::Box(p, {0, 0.085f}, {0.022f, 0.012f}, 0.005f);
            },
            kCloth);
}
// The silver trim from 0.086 to 0.098 starts at the lowest dips of the glove's wavy cuff and
// covers them.
void HunterGloves(TintedArt& art) {
    Gloves(art, kWine);
    SkinBoard(art, Limb::Hand)
        .Paint(
            Own(kSilver), [](vec2 p) { return std::fabs(p.y - 0.092f) - 0.006f; }, kCloth);
}

// A new image needs only a painter and a row here.
constexpr MutantImage kImages[] = {
    {"skin/tex_jiangshishouling_skin", PlainZombie},
    {"skin/tex_mosszombie_skin", MossZombie},
    {"skin/tex_langren_skin", BrownWolf},
    {"skin/tex_langren02_skin", GreyWolf},
    {"dress/outerwear/tex_jiangshiyuanding_outerwear", GardenerCoat},
    {"dress/shoes/tex_jiangshiyuanding_shoes", GardenerShoes},
    {"dress/glove/tex_jiangshiyuanding_glove", GardenerGloves},
    {"dress/outerwear/tex_jiangshikg_outerwear", MinerCoat},
    {"dress/shoes/tex_jiangshikg_shoes", MinerShoes},
    {"dress/glove/tex_jiangshikg_glove", MinerGloves},
    {"dress/outerwear/tex_jiangshiyf_outerwear", FisherCoat},
    {"dress/outerwear/tex_zombiehunter_underwear", HunterCoat},
    {"dress/trousers/tex_zombiehunter_trousers", HunterTrousers},
    {"dress/shoes/tex_zombiehunter_shoes", HunterShoes},
    {"dress/glove/tex_zombiehunter_glove", HunterGloves},
};

} // namespace

// The table has static storage, so the span stays valid for the whole run.
std::span<const MutantImage> MutantImages() { return kImages; }

} // namespace sample
