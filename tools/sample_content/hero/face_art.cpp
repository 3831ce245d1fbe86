/*
 * Paints three sheets of face parts from layered 2D shapes: eyes with brows on a 4 by 4 grid,
 * mouths on a 2 by 4 grid, and a single nose. Hashes of the token pick the proportions, so one
 * token gives the same face each time. Shapes are signed distances, negative inside, so std::max
 * intersects two of them and std::min joins them. Later layers cover earlier ones, which makes the
 * order of the Paint and Glaze calls part of the picture.
 */
#include "tools/sample_content/hero/face_art.h"

#include "engine/random.h"
#include "engine/space.h"
#include "tools/sample_content/paint/board.h"

#include <cmath>

namespace sample {

namespace {

using glm::vec2;

constexpr int kCell = 128;
const Ink kLash = Tint(1), kPupil = Tint(2), kWhite = Own({0.99f, 0.99f, 1});

/// A cell of -1..1, the nose on its left side.
Board Cell(TintedArt& art, int column, int row) {
    return {art, {column * kCell, row * kCell, kCell, kCell}, {-1, -1}, {1, 1}};
}

/// The parameters of one eye style.
struct EyeStyle {
    vec2 ball{0.5f, 0.6f};
    float slant = 0.02f; ///< outer corner above the inner one
    float lash = 0.085f; ///< thickness of the upper one
    float wing = 0.10f;  ///< how far it extends
    bool lowerLashes = false;
    float brow = 0.07f, browSlant = 0.05f;
    float iris = 0.83f; ///< of the eyeball's width
    int glints = 2;
};

/// A number from 0 to 1 derived from the token.
float Chance(std::string_view token, int which) {
    // The added letter gives each `which` its own hash: 0 hashes the token with 'a', 8 with 'i'. A
    // draw does not depend on the others, so adding or dropping one leaves the rest of a face as
    // it was.
    const std::uint32_t hash = eng::stableHash32(std::string(token) + static_cast<char>('a' + which));
    // The remainder runs from 0 to 999, so both ends can be reached: 999 gives exactly 1.
    return static_cast<float>(hash % 1000) / 999;
}

EyeStyle StyleOf(std::string_view token) {
    // Matches anywhere in the token, so "guardwoman" and "femalecommandos" both take the female
    // ranges.
    const auto has = [&](std::string_view part) { return token.find(part) != std::string_view::npos; };
    const bool female =
        has("woman") || has("female") || has("ten_") || has("shi") || has("xiao") || has("chun");
    // Maps a draw onto a range: 0.5 on the female slant of -0.04 to 0.1 gives 0.03. Reusing a
    // number within this function would tie two features together.
    const auto between = [&](int which, float a, float b) { return a + (b - a) * Chance(token, which); };
    EyeStyle style;
    style.ball = female ? vec2(between(0, 0.62f, 0.68f), between(1, 0.74f, 0.8f))
                        : vec2(between(0, 0.58f, 0.65f), between(1, 0.66f, 0.74f));
    style.slant = between(2, female ? -0.04f : -0.02f, 0.1f);
    style.lash = female ? between(3, 0.085f, 0.11f) : between(3, 0.07f, 0.095f);
    style.wing = female ? between(4, 0.14f, 0.22f) : between(4, 0.04f, 0.1f);
    style.lowerLashes = female;
    style.brow = female ? 0.042f : between(5, 0.06f, 0.095f);
    style.browSlant = between(6, -0.06f, 0.12f);
    style.iris = between(7, 0.78f, 0.9f);
    style.glints = Chance(token, 8) > 0.5f ? 3 : 2;
    return style;
}

constexpr float kMiddle = -0.16f;

void Brow(const Board& cell, const EyeStyle& style, float lift, float slant) {
    // The brow rides on the eyeball's height, so tall eyes push it up: a half height of 0.6 puts
    // it at -0.16 + 0.6 + 0.18 = 0.62 before the lift.
    const float y = kMiddle + style.ball.y + 0.18f + lift;
    cell.Paint(kLash, [&](vec2 p) {
        // The first point is the end near the nose. A positive slant lowers it and raises the
        // outer end: the angry 0.3 moves them by -0.18 and +0.27.
        return flat::Arc(p, {-0.42f, y - slant * 0.6f}, {0.05f, y + 0.1f}, {0.56f, y + slant - 0.03f},
                         style.brow * 0.45f, style.brow);
    });
}

/// The open eye. `narrowed` lowers the lid, in units of the cell.
void OpenEye(const Board& cell, const EyeStyle& style, float narrowed) {
    const vec2 middle(0.02f, kMiddle);
    const float lid = middle.y + style.ball.y * 0.86f - narrowed;
    // The lid cuts the eyeball off along a slanted line that bends down at both corners.
    const auto lidAt = [&](float x) {
        // -1 at the inner corner and 1 at the outer one, where the lid lies 0.2 lower than in the
        // middle, give or take the slant.
        const float away = (x - middle.x) / style.ball.x;
        return lid + style.slant * away - 0.2f * away * away;
    };
    const auto ball = [&](vec2 p) {
        // The visible eyeball is the oval below the lid. The iris and the pupil are intersected
        // with it too, so a narrowed lid cuts them off along with the white.
        return std::max(flat::Oval(p, middle, style.ball), (p.y - lidAt(p.x)) * 0.9f);
    };
    cell.Paint(
        [&](vec2 p) {
            // In the lid's shadow the white is a little blue.
            const float shade = eng::smoothstep((p.y - lidAt(p.x) + 0.3f) / 0.3f);
            return Own(eng::lerp(kWhite.base, eng::Color(0.74f, 0.79f, 0.90f), shade));
        },
        ball);

    const vec2 iris(style.ball.x * style.iris, style.ball.y * 0.93f), at(middle.x - 0.03f, middle.y + 0.02f);
    const auto irisShape = [&](vec2 p) { return std::max(flat::Oval(p, at, iris), ball(p)); };
    cell.Paint(
        [&](vec2 p) {
            // Dark above, glowing below, a darker ring around it.
            const float height = eng::clamp01((p.y - at.y) / (2 * iris.y) + 0.5f);
            // The ring is full at the iris's edge, where the distance is 0, and gone 0.1 further
            // in.
            const float ring = eng::smoothstep(1 + flat::Oval(p, at, iris) / 0.1f);
            const float glow = 0.98f - 0.78f * eng::smoothstep(height * 1.15f);
            // At the foot, away from the ring, the tone is 0.98 * 1.25 = 1.225; near the top it
            // falls to 0.2 * 1.25 = 0.25. The lower limit of 0.15 keeps the ring from pulling the
            // dark part down to nothing.
            return Tint(3, std::max(0.15f, glow * 1.25f - 0.42f * ring));
        },
        irisShape);
    cell.Paint(kPupil.Lit(0.6f), [&](vec2 p) {
        return std::max(flat::Oval(p, at + vec2(0, 0.05f), {iris.x * 0.44f, iris.y * 0.5f}), ball(p));
    });
    // Light falls through the iris and leaves a crescent opposite the glint.
    cell.Glaze(Tint(3, 1.7f), [&](vec2 p) {
        const float inside =
            -std::max(flat::Oval(p, at + vec2(0, -iris.y * 0.48f), {iris.x * 0.62f, iris.y * 0.34f}),
                      flat::Oval(p, at, iris * 0.92f));
        return 0.75f * eng::smoothstep(inside / 0.12f);
    });
    cell.Paint(kWhite, [&](vec2 p) {
        float glint = flat::Oval(p, at + vec2(-iris.x * 0.42f, iris.y * 0.42f), {0.125f, 0.15f});
        glint = std::min(glint, flat::Disc(p, at + vec2(iris.x * 0.42f, -iris.y * 0.42f), 0.062f));
        if (style.glints == 3)
            glint = std::min(glint, flat::Disc(p, at + vec2(iris.x * 0.2f, -iris.y * 0.68f), 0.035f));
        return glint;
    });

    const float left = middle.x - style.ball.x, right = middle.x + style.ball.x;
    // Painted after the eyeball, so it hides the hard edge where the lid cuts the white and the
    // iris. Its points all come from lidAt, which makes it follow any slant or narrowing.
    cell.Paint(kLash, [&](vec2 p) {
        // Thick over the eye, thicker still toward its outer corner, then out into a point.
        float lash =
            flat::Arc(p, {left - 0.03f, lidAt(left) - 0.1f}, {middle.x - 0.04f, lidAt(middle.x) + 0.035f},
                      {right + 0.03f, lidAt(right) - 0.03f}, style.lash * 0.4f, style.lash);
        lash = std::min(lash, flat::Stroke(p, {right - 0.16f, lidAt(right - 0.16f) + 0.01f},
                                           {right + 0.02f, lidAt(right) - 0.045f}, style.lash * 1.05f,
                                           style.lash * 0.5f));
        // The wing rises 0.6 for each unit it extends: 0.2 outward goes 0.12 up.
        return std::min(lash, flat::Stroke(p, {right, lidAt(right) - 0.03f},
                                           {right + style.wing, lidAt(right) + style.wing * 0.6f},
                                           style.lash * 0.8f, 0.01f));
    });
    if (style.lowerLashes) {
        const float foot = middle.y - style.ball.y;
        cell.Paint(kLash, [&](vec2 p) {
            return flat::Arc(p, {middle.x + 0.08f, foot - 0.005f}, {right - 0.12f, foot + 0.1f},
                             {right + 0.01f, foot + 0.34f}, 0.008f, 0.028f);
        });
    }
}

/// Closed eyes are an arc: up when they smile, down when they rest.
void ShutEye(const Board& cell, const EyeStyle& style, bool smiling) {
    // Smiling puts the ends near -0.22 and the middle at 0.04; resting puts them near -0.18 and
    // the middle at -0.38.
    const float bend = smiling ? 0.26f : -0.2f, y = kMiddle - (smiling ? 0.06f : 0.02f);
    const float x = style.ball.x * 1.02f;
    cell.Paint(kLash, [&](vec2 p) {
        float line =
            flat::Arc(p, {-x, y}, {0, y + bend}, {x, y + 0.02f}, style.lash * 0.5f, style.lash * 1.05f);
        if (style.lowerLashes) {
            line = std::min(line,
                            flat::Stroke(p, {x - 0.03f, y + 0.01f}, {x + 0.13f, y + (smiling ? 0.1f : -0.1f)},
                                         style.lash * 0.5f, 0.01f));
        }
        return line;
    });
}

/// An open mouth: dark inside, a tongue below, teeth above.
void OpenMouth(const Board& cell, vec2 middle, vec2 half, float corners, float upper = 0.55f) {
    const auto shape = [=](vec2 p) {
        // `upper` is the lip's height in units of the half height, and 1 would be the oval's top.
        // With a middle of -0.02, a half height of 0.34 and 0.55, the lip lies at 0.167; `corners`
        // is added in full at both sides.
        const float lip = middle.y + half.y * upper + corners * std::pow((p.x - middle.x) / half.x, 2.0f);
        return std::max(flat::Oval(p, middle, half), (p.y - lip) * 0.9f);
    };
    // The same shape grown by 0.045 goes first; the darker inside then covers all of it but a rim,
    // which remains as the lips' outline.
    cell.Paint(Tint(1), [&](vec2 p) { return shape(p) - 0.045f; });
    cell.Paint(Tint(1, 0.72f), shape);
    cell.Paint(Tint(2, 1.3f), [&](vec2 p) {
        return std::max(flat::Oval(p, middle - vec2(0, half.y * 0.85f), {half.x * 0.62f, half.y * 0.62f}),
                        shape(p) + 0.02f);
    });
    // The teeth fill the top quarter of the half height below the lip's middle, within 0.72 of the
    // half width, and stay 0.02 clear of the outline.
    cell.Paint(kWhite, [&](vec2 p) {
        return std::max(std::max(shape(p) + 0.02f, middle.y + half.y * (upper - 0.25f) - p.y),
                        std::fabs(p.x - middle.x) - half.x * 0.72f);
    });
}

void Line(const Board& cell, vec2 a, vec2 middle, vec2 b, float width) {
    cell.Paint(Tint(1), [=](vec2 p) { return flat::Arc(p, a, middle, b, width * 0.55f, width); });
}

} // namespace

TintedArt EyeArt(std::string_view token) {
    const EyeStyle style = StyleOf(token);
    TintedArt art(4 * kCell, 4 * kCell);
    OpenEye(Cell(art, 0, 0), style, 0);
    Brow(Cell(art, 0, 0), style, 0, style.browSlant);
    ShutEye(Cell(art, 2, 1), style, true);
    Brow(Cell(art, 2, 1), style, 0.03f, -0.03f);
    ShutEye(Cell(art, 1, 0), style, false);
    Brow(Cell(art, 1, 0), style, -0.04f, style.browSlant);
    // Only the lid needs the steeper slant, so the change is made on a copy. The brow gets its
    // slant as an argument and takes just its height and thickness from the style.
    EyeStyle angry = style;
    angry.slant += 0.16f;
    OpenEye(Cell(art, 3, 1), angry, 0.16f);
    Brow(Cell(art, 3, 1), style, -0.14f, 0.3f);
    return art;
}

TintedArt MouthArt(std::string_view token) {
    // Half the width, from 0.22 to 0.32. The other expressions scale it, so a wide mouth stays
    // wide on the whole sheet.
    const float wide = 0.22f + 0.1f * Chance(token, 0), thick = 0.028f + 0.012f * Chance(token, 1);
    const float tilt = (Chance(token, 2) - 0.5f) * 0.05f;
    TintedArt art(2 * kCell, 4 * kCell);
    const Board rest = Cell(art, 0, 0);
    // Hashes the bare token, without a letter, so the kind of mouth is drawn separately from its
    // size. Only the resting mouth has four kinds.
    switch (eng::stableHash32(std::string(token)) % 4) {
    case 0:
        Line(rest, {-wide, 0.04f - tilt}, {0, -0.09f}, {wide, 0.04f + tilt}, thick);
        break;
    case 1:
        // Like a cat's.
        Line(rest, {-wide, 0.05f}, {-wide * 0.5f, -0.07f}, {0, 0.03f}, thick);
        // Starts at the very point where the first arc ends, so the two join without a gap.
        Line(rest, {0, 0.03f}, {wide * 0.5f, -0.07f}, {wide, 0.05f}, thick);
        break;
    case 2:
        OpenMouth(rest, {0, 0.06f}, {wide * 1.05f, 0.2f}, 0.04f, 0.05f);
        break;
    default:
        // A half smile that shows a tooth.
        Line(rest, {-wide, -0.02f}, {wide * 0.2f, -0.09f}, {wide, 0.08f}, thick);
        rest.Paint(kWhite, [&](vec2 p) {
            return flat::Stroke(p, {wide * 0.45f, -0.045f}, {wide * 0.47f, -0.1f}, 0.03f, 0.006f);
        });
    }
    OpenMouth(Cell(art, 1, 3), {0, 0.1f}, {wide * 1.4f, 0.34f}, 0.07f, 0.05f);
    Line(Cell(art, 1, 1), {-wide * 0.9f, -0.07f}, {0, 0.05f}, {wide * 0.9f, -0.07f}, thick);
    OpenMouth(Cell(art, 0, 3), {0, -0.02f}, {wide * 1.15f, 0.34f}, 0.05f);
    return art;
}

TintedArt NoseArt(std::string_view token) {
    TintedArt art(64, 64);
    const Board cell(art, {0, 0, 64, 64}, {-1, -1}, {1, 1});
    const bool broad = Chance(token, 0) > 0.5f;
    cell.Glaze(Tint(1, 1.15f), [&](vec2 p) {
        // Negated as for the eye's crescent: the strength grows from the oval's edge inward over
        // 0.3, which leaves the nose without an outline.
        const float inside = -flat::Oval(p, {0, 0}, broad ? vec2(0.62f, 0.52f) : vec2(0.42f, 0.64f));
        return 0.85f * eng::smoothstep(inside / 0.3f);
    });
    return art;
}

} // namespace sample
