/*
 * Draws the particle and decal textures by formula and hands each to a Package as a .dds image. A
 * shape is a function of a point p, which runs from -1 to 1 across the image with y upward, and
 * returns either a colour with alpha or a bare alpha. MakeEffectTextures runs four groups, whose
 * calls pass such functions through the small adding helpers to the painters; Sheet can come in
 * between to repeat a shape in a grid. Shapes keep no state: variety comes from p and from fixed
 * seeds, so a changed seed or constant changes only the images that use it.
 */
#include "engine/space.h"
#include "tools/sample_content/effects/brush.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

#include <array>
#include <string>

namespace sample {

namespace {

using eng::clamp01;
using eng::Color;
using eng::lerp;
using eng::smoothstep;

// Sheets share these pixels among their frames: a frame of a 2 x 2 sheet gets 64 x 64, one of a 3
// x 2 sheet about 43 x 64.
constexpr int kSide = 128;

// Here ink returns a Color including alpha, for shapes with shading or hues of their own; AddWhite
// takes a function that returns only a float.
template <class Ink> void Add(Package& package, const char* name, const Ink& ink) {
    package.Image(std::string("vfx/textures/") + name + ".dds", PaintImage(kSide, kSide, ink));
}
template <class Alpha> void AddWhite(Package& package, const char* name, const Alpha& alpha) {
    package.Image(std::string("vfx/textures/") + name + ".dds", PaintWhite(kSide, kSide, alpha));
}

/// A round cloud of bumps, each with a light top and a bluish underside.
Color Puff(const glm::vec2& p, std::uint32_t seed) {
    float edge = 0, light = 0.5f;
    // Lays one bump over those before it. The new light replaces the old where the bump covers it,
    // so later bumps look nearer, while edge only grows to the union of all. The -0.3 tilts the
    // height, which puts the light at the upper left. For a bump centred at y = 0, light runs from
    // 0.26 straight below the middle to 1.06, clamped to 1, straight above it.
    const auto bump = [&](const glm::vec2& middle, float radius) {
        const float inside = Within(glm::distance(p, middle), radius, 0.16f);
        const float height = (p.y - middle.y - 0.3f * (p.x - middle.x)) / radius;
        light = lerp(light, clamp01(0.66f + 0.40f * height + 0.22f * middle.y), inside);
        edge = std::max(edge, inside);
    };
    // Seven bumps in a ring form the outline; the hash shifts each one's angle and radius so that
    // the ring looks irregular.
    for (int i = 0; i < 7; ++i) {
        const float turn = (static_cast<float>(i) + 0.6f * Hash(i, 1, seed)) * eng::kPi * 2 / 7 + 0.4f;
        bump(glm::vec2(std::cos(turn), std::sin(turn)) * 0.44f, 0.30f + 0.10f * Hash(i, 2, seed));
    }
    // The large middle bump has to come last, because it covers the inner sides of the ring.
    bump({0.10f * (Hash(8, 1, seed) - 0.5f), 0.06f}, 0.44f);
    light = clamp01(light + 0.12f * (Clouds(p * 4.0f, seed) - 0.5f));
    // The second factor fades everything near radius 0.9, so that no bump is cut off straight at
    // the image's border.
    const float alpha = edge * Within(glm::length(p), 0.9f, 0.18f);
    return lerp(Color(0.64f, 0.68f, 0.80f), Color(1, 1, 1), smoothstep(light)).withAlpha(alpha);
}

/// One frame of a horizontal strip.
template <class Ink> auto Sheet(int columns, int rows, const Ink& ink) {
    // Scales p to grid units, takes the whole part as the cell and stretches the rest back to
    // -1..1 for ink. With 2 x 2 cells, p = (0.5, -0.5) gives cells (1.5, 0.5), so cell (1, 0),
    // local point (0, 0) and index 1. Indices count along x first, starting from the row at y =
    // -1. p must stay below 1, as 1 itself would give a cell past the last. The lambda holds its
    // own copy of ink, so it may outlive the argument.
    return [=](const glm::vec2& p) {
        const glm::vec2 cells = (p + 1.0f) * 0.5f * glm::vec2(columns, rows), cell = glm::floor(cells);
        return ink((cells - cell) * 2.0f - 1.0f, static_cast<std::uint32_t>(cell.x + cell.y * columns));
    };
}

// Falls from 1 in the middle to 0 at radius 1; a higher power draws it together, so that halfway
// out power 2 leaves 0.25. The clamp keeps the base of pow from going negative, which would give
// NaN for fractional powers.
float Glow(const glm::vec2& p, float power) { return std::pow(clamp01(1 - glm::length(p)), power); }

/// Long rays in the given number of directions.
float Rays(const glm::vec2& p, int count, float thin) {
    // Half the count is enough, because the absolute cosine peaks twice per period: 8 rays need
    // cos(4 * angle). A full turn then adds a whole multiple of pi, so there is no seam, even with
    // an odd count. A larger thin makes narrower rays.
    const float turn = AngleOf(p) * static_cast<float>(count) / 2;
    return std::pow(std::abs(std::cos(turn)), thin);
}

// A jagged line from top to bottom. It only collects the distance to the nearest segment, and
// turns that into a core and an optional halo at the end, so joints and forks don't add up to
// bright spots.
float Bolt(const glm::vec2& p, std::uint32_t seed, float halo = 0.55f) {
    float nearest = 9;
    glm::vec2 from{0.2f * (Hash(0, 0, seed) - 0.5f), 0.96f};
    for (int i = 1; i <= 7; ++i) {
        // The last joint returns to the middle, while the others stray by the hash to either side.
        const float side = i == 7 ? 0 : (Hash(i, 3, seed) - 0.5f) * 0.95f;
        const glm::vec2 to{side, 0.96f - 1.92f * static_cast<float>(i) / 7};
        nearest = std::min(nearest, DistanceToSegment(p, from, to));
        // Forks leave the third and fifth joints, downward and back across the middle, so that
        // they stay inside the image. The added 0.04 makes them look farther away, and so thinner
        // than the main line.
        if (i == 3 || i == 5)
            nearest = std::min(
                nearest, 0.04f + DistanceToSegment(p, to, to + glm::vec2(side > 0 ? -0.4f : 0.4f, -0.35f)));
        from = to;
    }
    // The halo ends at a distance of 0.3; with halo = 0 only the core remains.
    return clamp01(Within(nearest, 0.05f, 0.05f) + halo * std::pow(clamp01(1 - nearest / 0.3f), 2.0f));
}

/// Red at the edge, then orange, yellow, white.
Color Fire(float heat) {
    // Each branch stretches about a third of the range to a full blend: heat 0.5 gives 0.5 * 3 - 1
    // = 0.5, halfway from orange to yellow. Callers clamp heat to 0..1 first.
    if (heat < 0.33f) return lerp(Color(0.86f, 0.16f, 0.05f), Color(1, 0.46f, 0.06f), heat * 3);
    if (heat < 0.66f) return lerp(Color(1, 0.46f, 0.06f), Color(1, 0.84f, 0.22f), heat * 3 - 1);
    return lerp(Color(1, 0.84f, 0.22f), Color(1, 1, 0.92f), heat * 3 - 2);
}

/// The muzzle's star, seen from the front: long and short points alternating.
Color FlashStar(const glm::vec2& p) {
    // The circle is split into five sectors. tooth is 1 at their borders and 0 in their middles;
    // half peaks at both.
    const float part = AngleOf(p) / (2 * eng::kPi) * 5, tooth = std::abs(part - std::floor(part) - 0.5f) * 2;
    const float half = std::abs(part * 2 - std::floor(part * 2) - 0.5f) * 2;
    // The factor (1 - tooth) removes the small peak where a long point already stands. Long points
    // reach 0.26 + 0.66 = 0.92, the short ones between them 0.26 + 0.16 = 0.42.
    const float reach = 0.26f + 0.66f * std::pow(tooth, 2.6f) + 0.16f * std::pow(half, 3.0f) * (1 - tooth);
    // 1 in the middle, 0 on the outline and negative outside, where the alpha must end up 0;
    // smoothstep therefore has to limit its argument.
    const float inside = 1 - glm::length(p) / reach;
    return Fire(clamp01(0.15f + inside * 1.3f)).withAlpha(smoothstep(inside * 7));
}

/// Flames that leave the muzzle upward in the image: a long one between two short ones.
Color FlashTongue(const glm::vec2& p) {
    float heat = 0, alpha = 0;
    // Adds one flame, whose axis drifts sideways by lean on the way to its tip. Flames are merged
    // by maximum, so their order doesn't matter.
    const auto flame = [&](float lean, float length, float width) {
        const float along = (p.y + 0.94f) / length;
        // Besides skipping points beyond the flame's ends, this keeps both bases of pow below from
        // going negative.
        if (along <= 0 || along >= 1) return;
        const float side = p.x - lean * along + 0.03f * std::sin(along * 9) * along;
        // The small addend keeps the division in the next line finite where the width shrinks to
        // nothing.
        const float reach = width * std::pow(along, 0.4f) * std::pow(1 - along, 0.75f) + 0.001f;
        const float inside = 1 - std::abs(side) / reach;
        heat = std::max(heat, inside * (1.3f - 0.7f * along));
        alpha = std::max(alpha, smoothstep(inside * 4));
    };
    flame(-0.62f, 1.05f, 0.34f);
    flame(0.62f, 1.05f, 0.34f);
    // Starts at y = -0.94 like the others and ends at -0.94 + 1.86 = 0.92, just inside the image;
    // the short ones end at 0.11.
    flame(0, 1.86f, 0.66f);
    return Fire(clamp01(0.1f + heat)).withAlpha(alpha);
}

// Noise moves the outline: a lump value of 0.4 leaves the edge at 0.86, 0.6 pulls it in to about
// 0.78. Lower values would push it outward, which the last factor limits. The same noise shifts
// the heat, so that the surface is mottled too.
Color Fireball(const glm::vec2& p) {
    const float lumps = Clouds(p * 2.6f + 7.0f, 11), far = glm::length(p);
    const float inside = 0.86f - far - 0.42f * (lumps - 0.4f);
    return Fire(clamp01(inside * 1.15f + 0.35f * (lumps - 0.5f)))
        .withAlpha(smoothstep(inside * 6) * Within(far, 0.86f, 0.2f));
}

// A case standing on its base: from below, a wide rim, a narrow dark groove, the body and, above
// 0.55, a slimmer neck. The cosine across x shades it as a cylinder with its highlight at x =
// -0.1.
Color Shell(const glm::vec2& p) {
    const bool rim = p.y<-0.70f, groove = p.y> - 0.70f && p.y < -0.62f;
    const float width = rim ? 0.36f : groove ? 0.28f : p.y > 0.55f ? 0.29f : 0.34f;
    const float alpha = Within(std::abs(p.x), width, 0.05f) * Within(std::abs(p.y), 0.9f, 0.05f);
    const float light = 0.55f + 0.45f * std::cos((p.x + 0.1f) / 0.34f * 1.5f);
    const Color brass = lerp(Color(0.60f, 0.34f, 0.08f), Color(1, 0.86f, 0.42f), smoothstep(light));
    return (groove ? brass.scaled(0.6f) : brass).withAlpha(alpha);
}

// A lumpy outline with two flat tones, lit from the upper left. Whole multiples of the angle make
// the outline close without a step.
Color Chip(const glm::vec2& p) {
    const float turn = AngleOf(p);
    const float reach = 0.62f + 0.12f * std::cos(turn * 3 + 0.7f) + 0.08f * std::cos(turn * 5);
    const float light = p.x * -0.3f + p.y * 0.75f > 0.08f ? 1 : 0.66f;
    return Color(light, light, light).withAlpha(Within(glm::length(p), reach, 0.06f));
}

/// Round below, pointed above, with a white highlight.
Color Drop(const glm::vec2& p) {
    // Above this point the half width shrinks from 0.52 to 0 at y = -0.28 + 1.1 = 0.82; below it
    // is a circle of radius 0.52. Both have the same width at this height, so they join without a
    // notch; change the two radii together.
    const glm::vec2 middle{0, -0.28f};
    const float neck = clamp01((p.y - middle.y) / 1.1f);
    const float reach = p.y > middle.y ? 0.52f * std::pow(1 - neck, 0.9f) * std::sqrt(1 - neck * 0.3f) : 0;
    const float edge = p.y > middle.y ? Within(std::abs(p.x), reach, 0.07f) * Within(neck, 0.96f, 0.05f)
                                      : Within(glm::distance(p, middle), 0.52f, 0.07f);
    const float shine = Within(glm::distance(p, glm::vec2(-0.18f, -0.18f)), 0.13f, 0.1f);
    const float shade = 0.74f + 0.26f * smoothstep((p.y + 0.8f) / 0.9f);
    return lerp(Color(shade, shade, shade), Color(1, 1, 1), shine).withAlpha(edge);
}

/// A rounded plus with a light face and a darker rim.
Color Cross(const glm::vec2& p) {
    // Distance to a bar with rounded ends, negative inside; it reaches 0.55 + 0.12 = 0.67 along
    // and 0.14 + 0.12 = 0.26 across. It never drops below -0.12, so the limit of -0.07 for the
    // face must stay above that.
    const auto bar = [](const glm::vec2& q) {
        return glm::length(glm::max(glm::abs(q) - glm::vec2(0.55f, 0.14f), 0.0f)) - 0.12f;
    };
    // Swapping x and y gives the upright bar, and the minimum joins the two.
    const float away = std::min(bar(p), bar({p.y, p.x}));
    const float face = Within(away, -0.07f, 0.05f);
    return lerp(Color(0.62f, 0.62f, 0.62f), Color(1, 1, 1), face)
        .withAlpha(std::max(Within(away, 0, 0.05f), 0.45f * std::pow(clamp01(1 - away / 0.24f), 2.0f)));
}

// The sum of the two roots makes four thin points with hollow sides: it reaches 1 at distance 1 on
// the axes, but on the diagonals already at about x = y = 0.28. A soft glow fills the middle.
float Star(const glm::vec2& p) {
    const glm::vec2 a = glm::abs(p);
    const float arms = std::pow(a.x, 0.55f) + std::pow(a.y, 0.55f);
    return clamp01(smoothstep((1 - arms) * 5) + 0.5f * Glow(p * 1.5f, 2));
}

/// The sweep of a blade: thick and white at its leading end, thinning out behind.
Color Crescent(const glm::vec2& p) {
    // Spreads the angles from -0.5 to 3 radians over 0..1. Those outside are clamped to an end,
    // where the width is almost 0 and the last factor of alpha hides them.
    const float along = clamp01((AngleOf(p) + 0.5f) / 3.5f);
    // Widest at about along = 0.23, with roughly 0.33, then a long taper. The addend keeps the
    // division below finite.
    const float width = 0.75f * std::pow(along, 0.35f) * std::pow(1 - along, 1.2f) + 0.001f;
    const float depth = (0.93f - glm::length(p)) / width; // 0 at the outer edge, 1 at the inner one
    const float alpha = smoothstep(depth * 9) * smoothstep((1.25f - depth) * 2.2f) * smoothstep(width * 30);
    return lerp(Color(1, 1, 1), Color(0.10f, 0.52f, 1), smoothstep(depth * 1.7f - 0.25f)).withAlpha(alpha);
}

/// Two arrowheads that point upward, with a darker rim.
Color Chevrons(const glm::vec2& p) {
    // Mirroring x lets one stroke per arrowhead draw both of its sides. The strokes are parallel,
    // about 0.5 apart and 0.19 wide to each side, which leaves a gap of about 0.11 between the
    // arrowheads.
    const glm::vec2 half{std::abs(p.x), p.y};
    const float away = std::min(DistanceToSegment(half, {0, 0.7f}, {0.62f, 0.08f}),
                                DistanceToSegment(half, {0, 0}, {0.62f, -0.62f}));
    return lerp(Color(0.62f, 0.42f, 0.3f), Color(1, 1, 1), Within(away, 0.11f, 0.05f))
        .withAlpha(Within(away, 0.19f, 0.05f));
}

// General shapes, for which a bare alpha is enough except in the two smoke images, whose puffs
// have shading.
void MakeBasics(Package& package) {
    AddWhite(package, "vfx_glow", [](const glm::vec2& p) { return smoothstep(clamp01(1 - glm::length(p))); });
    AddWhite(package, "vfx_glow_1", [](const glm::vec2& p) {
        return clamp01(Glow(p, 2.4f) + Within(glm::length(p), 0.16f, 0.16f));
    });
    AddWhite(package, "vfx_glow_5", [](const glm::vec2& p) {
        return clamp01(0.85f * Glow(p, 1.6f) + 0.35f * Band(glm::length(p), 0.62f, 0.16f));
    });
    Add(package, "vfx_smoke01", [](const glm::vec2& p) { return Puff(p, 5); });
    Add(package, "vfx_smoke12",
        Sheet(2, 2, [](const glm::vec2& p, std::uint32_t i) { return Puff(p, 21 + 4 * i); }));
    // A bank of gas, seen from above.
    AddWhite(package, "vfx_gas", [](const glm::vec2& p) {
        // The angle grows with the distance, which twists the noise into a swirl.
        const float far = glm::length(p), turn = AngleOf(p) + 1.4f * far;
        const float billows = Clouds(glm::vec2(std::cos(turn), std::sin(turn)) * far * 3.4f + 9.0f, 17);
        // Dense billows pull the edge inward, yet the inside never gets thinner than a quarter, so
        // the bank has no holes.
        return smoothstep((0.98f - far - 0.4f * billows) * 2.2f) * clamp01(0.25f + 1.1f * billows);
    });
    AddWhite(package, "vfx_circle", [](const glm::vec2& p) {
        const float far = glm::length(p);
        return clamp01(Band(far, 0.86f, 0.07f) + 0.35f * Band(far, 0.80f, 0.2f));
    });
    AddWhite(package, "vfx_ringglow", [](const glm::vec2& p) { return Band(glm::length(p), 0.68f, 0.3f); });
    // Sharp outside, fading inward: it looks pushed outward.
    AddWhite(package, "vfx_blastwave", [](const glm::vec2& p) {
        const float far = glm::length(p);
        // Nine waves, a whole number, so the ring closes without a seam.
        const float ripples = 0.85f + 0.15f * std::cos(AngleOf(p) * 9);
        return Within(far, 0.93f, 0.05f) * std::pow(clamp01(far / 0.93f), 5.0f) * ripples;
    });
    AddWhite(package, "vfx_star01", Star);
    // Repeats the same star in each quarter, unlike Sheet, which gives its frames different
    // indices: p.x = 0.5 becomes fract(1.5) * 2 - 1 = 0, the middle of a star.
    AddWhite(package, "vfx_star_02",
             [](const glm::vec2& p) { return Star(glm::fract(p + 1.0f) * 2.0f - 1.0f); }); // 2 x 2
    AddWhite(package, "vfx_glow_01",
             [](const glm::vec2& p) { return 0.35f * Band(glm::length(p), 0, 0.9f); });
    AddWhite(package, "vfx_shockwave_10", [](const glm::vec2& p) { return 0.5f * Band(p.y, 0, 1); });
    AddWhite(package, "vfx_spark", [](const glm::vec2& p) {
        // Bright in front, thin behind.
        const float along = (p.y + 0.95f) / 1.9f;
        // Widens toward the front; the root stays at 1 until the last sixth, then rounds off the
        // head.
        const float width =
            0.06f + 0.34f * std::pow(clamp01(along), 1.4f) * std::sqrt(clamp01((1 - along) * 6));
        return Within(std::abs(p.x), width * 0.6f, width) * smoothstep(along * 1.6f) *
               Within(along, 0.97f, 0.06f);
    });
    // Head at the left, as trails expect; tracers look the same in both directions.
    AddWhite(package, "vfx_gun_trail2", [](const glm::vec2& p) {
        const float core = Within(std::abs(p.y), 0.6f, 0.4f) + 0.45f * smoothstep(1 - std::abs(p.y) / 0.9f);
        return clamp01(core) * smoothstep((1 - std::abs(p.x)) * 5);
    });
    // Fades only across its width, not toward its ends along x.
    AddWhite(package, "vfx_ribbon", [](const glm::vec2& p) {
        const float strands = 0.75f + 0.25f * std::sin(p.y * 9 + std::sin(p.x * 4));
        return smoothstep((1 - std::abs(p.y)) * 2.2f) * strands;
    });
}

// Shapes with colours of their own, besides the two white lightning images.
void MakeFireShapes(Package& package) {
    Add(package, "vfx_flash_star", FlashStar);
    Add(package, "vfx_flash_tongue", FlashTongue);
    Add(package, "vfx_fire", Fireball);
    Add(package, "vfx_flare_blue", [](const glm::vec2& p) {
        // Eight very narrow rays, which shrink to nothing at radius 1.
        const float rays = Rays(p, 8, 24) * std::pow(clamp01(1 - glm::length(p)), 1.2f);
        const float hot = clamp01(rays + Glow(p * 1.2f, 2.2f));
        return lerp(Color(0.16f, 0.55f, 1), Color(0.94f, 0.99f, 1), hot).withAlpha(hot);
    });
    Add(package, "vfx_shell", Shell);
    Add(package, "vfx_chip", Chip);
    Add(package, "vfx_drop", Drop);
    Add(package, "vfx_splash", [](const glm::vec2& p) { return Drop({p.x, -p.y}); }); // flies round end first
    Add(package, "vfx_cross", Cross);
    Add(package, "vfx_crescent", Crescent);
    Add(package, "vfx_chevrons", Chevrons);
    AddWhite(package, "vfx_lightning6", [](const glm::vec2& p) { return Bolt(p, 3); });
    // It slides through its quads, at whose edges a halo would be cut off.
    AddWhite(package, "vfx_lightning9",
             Sheet(3, 2, [](const glm::vec2& p, std::uint32_t i) { return Bolt(p, 40 + i, 0); }));
}

void MakeSigns(Package& package) {
    // A dome of hexagonal plates.
    AddWhite(package, "vfx_protect_cover", [](const glm::vec2& p) {
        const float far = glm::length(p);
        const glm::vec2 size{0.3f, 0.3f * 1.7320508f};
        // Offset of a point from the middle of its rectangular cell.
        const auto wrap = [&](const glm::vec2& q) { return q - size * glm::floor(q / size) - size * 0.5f; };
        // Two such grids, half a cell apart, hold the middles of all the hexagons, and the nearer
        // middle owns the point. The cell's ratio of 1 to the root of 3 puts all six neighbours at
        // the same distance, 0.3.
        const glm::vec2 a = wrap(p), b = wrap(p + size * 0.5f), in = glm::dot(a, a) < glm::dot(b, b) ? a : b;
        const glm::vec2 side = glm::abs(in);
        // 0 in the middle of a plate and 1 at its border, which is half the distance between
        // neighbours, 0.15, away.
        const float wall = std::max(side.x, side.x * 0.5f + side.y * 0.8660254f) / 0.15f;
        const float plates = 0.16f + 0.6f * smoothstep((wall - 0.78f) * 5);
        // Fainter in the middle than at the rim, as when looking through a curved shell.
        const float dome = 0.3f + 0.7f * std::pow(clamp01(far / 0.92f), 3.0f);
        return Within(far, 0.93f, 0.05f) * clamp01(plates * dome + 0.8f * Band(far, 0.88f, 0.08f));
    });
    AddWhite(package, "halo_defend", [](const glm::vec2& p) {
        const float far = glm::length(p), turn = AngleOf(p);
        // Cuts the inner ring into eight arcs. The eight points below use the cosine of the same
        // angle, so each stands exactly at a gap.
        const float gaps = smoothstep((std::abs(std::sin(turn * 4)) - 0.16f) * 8);
        const float points = far < 0.52f + 0.09f * std::pow(std::abs(std::cos(turn * 4)), 6.0f) ? 1.0f : 0.0f;
        return clamp01(Band(far, 0.86f, 0.1f) + gaps * Within(std::abs(far - 0.68f), 0.06f, 0.03f) +
                       0.55f * points * Band(far, 0.54f, 0.09f) + 0.16f * smoothstep(1 - far));
    });
    AddWhite(package, "halo_life", [](const glm::vec2& p) {
        const float far = glm::length(p);
        float crosses = 0;
        for (int i = 0; i < 6; ++i) {
            const float turn = static_cast<float>(i) * eng::kPi / 3;
            // Only the middle moves around the circle; p isn't rotated, so all six crosses stay
            // upright.
            const glm::vec2 q = glm::abs(p - 0.62f * glm::vec2(std::cos(turn), std::sin(turn)));
            const float bar =
                std::min(std::max(q.x - 0.11f, q.y - 0.035f), std::max(q.y - 0.11f, q.x - 0.035f));
            crosses = std::max(crosses, Within(bar, 0, 0.03f));
        }
        return clamp01(Band(far, 0.88f, 0.09f) + crosses + 0.5f * Band(far, 0.42f, 0.06f) +
                       0.2f * smoothstep(1 - far));
    });
    AddWhite(package, "aura_light4", [](const glm::vec2& p) {
        // A bright core in a wide halo, for lanterns and floating sparks.
        const float inside = clamp01(1 - glm::length(p));
        return clamp01(0.7f * inside * inside + smoothstep((inside - 0.6f) * 3));
    });
    AddWhite(package, "vfx_curtain", [](const glm::vec2& p) {
        // Light that rises from the ground.
        const float up = clamp01((p.y + 1) / 2);
        // The inner sine bends the phase of the outer one, so that the vertical streaks are
        // unevenly spaced.
        const float curtain = 0.6f + 0.4f * std::sin(p.x * 15 + 2 * std::sin(p.x * 5));
        return smoothstep((1 - std::abs(p.x)) * 1.6f) * std::pow(1 - up, 1.5f) * smoothstep(up * 14) *
               curtain;
    });
    AddWhite(package, "vfx_bio1", [](const glm::vec2& p) {
        const float far = glm::length(p);
        float rings = Band(far, 0.3f, 0.08f);
        for (int i = 0; i < 3; ++i) {
            const float turn = eng::kPi / 2 + static_cast<float>(i) * eng::kPi * 2 / 3;
            const glm::vec2 arm{std::cos(turn), std::sin(turn)};
            // Opens each ring on its outward side, within about 37 degrees of the arm's direction.
            // The tiny offset keeps normalize from getting a zero vector in the ring's exact
            // middle.
            const float open = glm::dot(glm::normalize(p - arm * 0.44f + 1e-4f), arm) < 0.8f ? 1.0f : 0.0f;
            rings = std::max(rings, open * Band(glm::distance(p, arm * 0.44f), 0.34f, 0.11f));
        }
        return clamp01(rings + 0.25f * Glow(p, 1.5f));
    });
}

/// A bullet hole decal: a dark hole, cracks, a light edge.
Color Hole(const glm::vec2& p, std::uint32_t seed, const Color& dust, float cracks) {
    const float far = glm::length(p), turn = AngleOf(p);
    // The radius varies between 0.18 and 0.42; the seed turns one wave against the other, so that
    // frames differ.
    const float ragged =
        0.3f + 0.07f * std::sin(turn * 5 + static_cast<float>(seed)) + 0.05f * std::sin(turn * 9);
    const float hole = Within(far, ragged, 0.08f);
    // The high power leaves seven hairlines. The half multiple of the angle doesn't show a seam,
    // because a full turn adds 7 pi and the sign is dropped. With cracks = 0 there are none.
    const float lines = std::pow(std::abs(std::sin(turn * 3.5f + static_cast<float>(seed))), 40.0f) *
                        Within(far, 0.78f, 0.3f) * cracks;
    const float chipped = Within(far, ragged + 0.2f, 0.16f);
    const Color ground = lerp(dust, Color(0.10f, 0.09f, 0.09f), std::max(hole, lines));
    // The strongest part sets the alpha, so the dark hole stays opaque within the fainter chipped
    // edge.
    return ground.withAlpha(std::max({hole, 0.8f * lines, 0.72f * chipped}));
}

void MakeDecals(Package& package) {
    // Like Add, but for the decals' folder.
    const auto add = [&](const char* name, const auto& ink) {
        package.Image(std::string("decal/textures/") + name + ".dds", PaintImage(kSide, kSide, ink));
    };
    add("shothole_stone", Sheet(2, 2, [](const glm::vec2& p, std::uint32_t i) {
            return Hole(p, i, {0.86f, 0.82f, 0.74f}, 1);
        }));
    // The offset gives seeds 5 to 8, so these outlines don't repeat those of the stone, 0 to 3.
    add("shothole_earth", Sheet(2, 2, [](const glm::vec2& p, std::uint32_t i) {
            return Hole(p, i + 5, {0.52f, 0.38f, 0.24f}, 0);
        }));
    add("shothole_wood", [](const glm::vec2& p) {
        // Scaling y by 0.72 stretches the hole to about 1.4 times its length along y.
        return Hole({p.x, p.y * 0.72f}, 2, {0.80f, 0.58f, 0.34f}, 1);
    });
    add("shothole_metal", [](const glm::vec2& p) {
        const float far = glm::length(p);
        const float shine = 0.5f + 0.5f * std::sin(AngleOf(p) * 2 + 0.8f);
        const Color rim = lerp(Color(0.44f, 0.50f, 0.56f), Color(0.92f, 0.96f, 1), shine);
        return lerp(rim, Color(0.08f, 0.09f, 0.11f), Within(far, 0.3f, 0.08f))
            .withAlpha(Within(far, 0.5f, 0.08f));
    });
    add("shothole_explosion", [](const glm::vec2& p) {
        // Noise roughens the distance itself, so the soot's edge frays, while up to 0.16 of extra
        // reach draws fourteen streaks.
        const float far = glm::length(p) + 0.3f * (Clouds(p * 3.0f, 9) - 0.5f);
        const float rays = 0.16f * Rays(p, 14, 3);
        return Color(0.11f, 0.10f, 0.10f, 0.86f * smoothstep((0.9f + rays - far) * 1.9f));
    });
    add("heat", [](const glm::vec2& p) {
        // One value drives both colour and alpha, so the glow turns red as it fades out.
        const float hot = clamp01(1.05f - glm::length(p) * 1.2f + 0.3f * (Clouds(p * 4.0f, 3) - 0.5f));
        return Fire(hot).withAlpha(smoothstep(hot * 1.6f));
    });
}

} // namespace

// The groups don't depend on each other, and every image has a name of its own; a new one needs an
// unused name in its folder.
void MakeEffectTextures(Package& package) {
    MakeBasics(package);
    MakeFireShapes(package);
    MakeSigns(package);
    MakeDecals(package);
}

} // namespace sample
