/*
 * Turns a shape name into a white icon with a soft shadow. Each shape is a plain function that
 * says whether a point lies inside it, in coordinates from -1 to 1 with y up, and a table maps
 * names to these functions. The sprite function looks the shape up once, samples it several times
 * per pixel and caches the result by name; the hit test asks the same function, so both agree on
 * the outline. A new shape needs a function and a table row.
 */
#include "ui/sprites/silhouettes.h"
#include "engine/space.h"

#include <array>

namespace lumivex {

namespace {

using Shape = bool (*)(float x, float y);

bool between(float v, float low, float high) { return v >= low && v <= high; }
bool stroke(float x, float y, float ax, float ay, float bx, float by, float width) {
    return EvalSegmentDist(x, y, ax, ay, bx, by) <= width;
}
float length(float x, float y) { return std::sqrt(x * x + y * y); }

bool eye(float x, float y) {
    // Cuts the corners of the eye; without it the lid band would run on to about x = 0.73.
    if (std::abs(x) > 0.68f) return false;
    const float lid = 0.34f * (1 - x * x / 0.46f), ay = std::abs(y);
    // The outline follows the lid curve, 0.05 outward and 0.075 inward; the second part is a ring
    // for the iris with an open centre.
    return ay <= lid + 0.05f && (std::abs(ay - lid) <= 0.075f || between(length(x, y), 0.06f, 0.17f));
}

bool padlock(float x, float y) {
    const float ax = std::abs(x);
    if (between(y, -0.5f, 0.06f) && ax <= 0.36f) {
        // The body without its keyhole, a round hole at y = -0.16 with a slot below it.
        return length(x, y + 0.16f) > 0.075f && !(ax <= 0.038f && between(y, -0.34f, -0.16f));
    }
    // The legs span 0.155 to 0.265 from the middle, the same as the arch's radii, and overlap both
    // body and arch so that no seam shows.
    return (between(y, 0.05f, 0.22f) && std::abs(ax - 0.21f) <= 0.055f) ||
           (y >= 0.2f && between(length(x, y - 0.2f), 0.155f, 0.265f));
}

bool pause(float x, float y) {
    return std::abs(y) <= 0.44f && (std::abs(x + 0.2f) <= 0.095f || std::abs(x - 0.2f) <= 0.095f);
}

bool gear(float x, float y) {
    const float r = length(x, y);
    // The cosine peaks every 45 degrees, which gives eight teeth, each about 19 degrees wide.
    return between(r, 0.23f, 0.5f) || (r > 0.5f && r <= 0.68f && std::cos(8 * std::atan2(y, x)) > 0.26f);
}

bool heart(float x, float y) {
    const float hx = 1.22f * x, hy = 1.22f * y + 0.12f, a = hx * hx + hy * hy - 0.34f;
    // The implicit heart curve. On the middle axis it reduces to hy * hy <= 0.34, so the shape
    // runs from y = -0.58 to 0.38.
    return a * a * a - hx * hx * hy * hy * hy <= 0;
}

bool wing(float x, float y) {
    return stroke(x, y, -0.42f, -0.34f, 0.44f, 0.38f, 0.085f) ||
           stroke(x, y, -0.32f, -0.06f, 0.38f, 0.14f, 0.075f) ||
           stroke(x, y, -0.22f, -0.26f, 0.28f, -0.1f, 0.068f);
}

/// A cartridge that points to the upper left.
bool bullet45(float x, float y) {
    // Rotates by 45 degrees: u runs along the cartridge towards its tip, w across it. The ranges
    // of u below leave gaps that separate tip, case and base.
    const float u = (y - x) * 0.7071068f, w = (y + x) * 0.7071068f, aw = std::abs(w);
    if (between(u, 0.165f, 0.6f)) {
        const float t = (u - 0.165f) / 0.435f;
        // The clamp keeps a rounding error at the very tip from giving pow a negative base.
        return aw <= 0.172f * std::pow(clamp01(1 - t * t), 0.62f);
    }
    if (between(u, -0.32f, 0.125f)) {
        // A narrow slit left open along the case as a highlight.
        if (u > -0.24f && u < 0.02f && w > 0.085f && w < 0.13f) return false;
        // Narrows from 0.198 to 0.172, the width at which the tip begins.
        return aw <= 0.198f - 0.026f * clamp01((u - 0.04f) / 0.085f);
    }
    return between(u, -0.465f, -0.375f) && aw <= 0.205f;
}

bool reloadBullet(float x, float y) {
    // Scaling the point up shrinks the shape: the cartridge ends at 0.6 / 1.75 = 0.34, well inside
    // the ring of arrows.
    if (bullet45(1.75f * x, 1.75f * y)) return true;
    const float degrees = std::atan2(y, x) * 180 / eng::kPi;
    // The second arc is the first turned by 180 degrees, as 24 - 180 = -156 and 148 - 180 = -32.
    // The arrowheads below are paired the same way, so change both halves together.
    if (std::abs(length(x, y) - 0.58f) <= 0.05f && (between(degrees, 24, 148) || between(degrees, -156, -32)))
        return true;
    return EvalTriangleHit(x, y, 0.655f, 0.29f, 0.595f, 0.075f, 0.53f, 0.236f) ||
           EvalTriangleHit(x, y, -0.655f, -0.29f, -0.595f, -0.075f, -0.53f, -0.236f);
}

bool speaker(float x, float y) {
    const float ay = std::abs(y);
    if (between(x, -0.46f, -0.22f) && ay <= 0.18f) return true;
    // The cone starts at the box's half height of 0.18 and opens to 0.44 at x = 0.08.
    if (between(x, -0.24f, 0.08f) && ay <= 0.18f + 0.82f * (x + 0.24f)) return true;
    const float wx = x - 0.06f, d = length(wx, y);
    // Two sound waves around x = 0.06, each limited to about 45 degrees up and down.
    return std::abs(std::atan2(y, wx)) <= 0.78f &&
           (std::abs(d - 0.24f) <= 0.042f || std::abs(d - 0.42f) <= 0.042f);
}

bool mic(float x, float y) {
    const float ax = std::abs(x);
    if (ax <= 0.17f && between(y, -0.06f, 0.44f)) {
        if (between(y, 0.1f, 0.28f)) return true;
        // Beyond the straight middle, the distance is taken to the nearer cap centre; 0.0289 is
        // the cap radius 0.17 squared.
        const float dy = y > 0.28f ? y - 0.28f : y - 0.1f;
        return x * x + dy * dy <= 0.0289f;
    }
    return (between(length(x, y - 0.1f), 0.27f, 0.35f) && y <= 0.12f) ||
           (between(y, -0.44f, -0.22f) && ax <= 0.045f) || (std::abs(y + 0.44f) <= 0.045f && ax <= 0.22f);
}

bool kdBars(float x, float y) {
    const auto bar = [=](float center, float top) {
        return std::abs(x - center) <= 0.085f && between(y, -0.44f, top);
    };
    return bar(-0.3f, 0.06f) || bar(0, 0.44f) || bar(0.3f, 0.24f);
}

bool swapArrows(float x, float y) {
    // Each shaft runs 0.06 into its arrowhead to leave no gap. The lower arrow is the upper one
    // turned by 180 degrees.
    return (between(x, -0.48f, 0.24f) && std::abs(y - 0.22f) <= 0.075f) ||
           EvalTriangleHit(x, y, 0.18f, 0.42f, 0.18f, 0.02f, 0.52f, 0.22f) ||
           (between(x, -0.24f, 0.48f) && std::abs(y + 0.22f) <= 0.075f) ||
           EvalTriangleHit(x, y, -0.18f, -0.42f, -0.18f, -0.02f, -0.52f, -0.22f);
}

bool adsScope(float x, float y) {
    const float r = length(x, y), ax = std::abs(x), ay = std::abs(y);
    return std::abs(r - 0.52f) <= 0.062f || r <= 0.09f || (ax <= 0.052f && between(ay, 0.2f, 0.74f)) ||
           (ay <= 0.052f && between(ax, 0.2f, 0.74f));
}

bool rollBoot(float x, float y) {
    // Speed lines are tested in image coordinates, before the point is turned into the boot's own
    // axes.
    if (stroke(x, y, -0.56f, 0.26f, -0.24f, 0.1f, 0.032f) ||
        stroke(x, y, -0.58f, 0.06f, -0.26f, -0.08f, 0.032f) ||
        stroke(x, y, -0.5f, -0.16f, -0.22f, -0.26f, 0.03f) ||
        stroke(x, y, -0.16f, -0.48f, 0.22f, -0.48f, 0.028f) ||
        stroke(x, y, 0.04f, -0.56f, 0.38f, -0.56f, 0.024f)) {
        return true;
    }
    // Turns the point by 32 degrees around (0.12, 0.05): n runs along the sole to the toe, which
    // points down to the right, and o runs up from the sole.
    const float n = 0.848f * (x - 0.12f) - 0.53f * (y - 0.05f),
                o = 0.53f * (x - 0.12f) + 0.848f * (y - 0.05f);
    // The sole ends at -0.09 and the upper starts at -0.06, which leaves a thin gap between them.
    if (between(n, -0.3f, 0.34f) && between(o, -0.15f, -0.09f)) return true;
    if (!between(n, -0.3f, 0.35f) || !between(o, -0.06f, 0.28f)) return false;
    if (n <= -0.04f) return o <= 0.27f;
    // The instep slopes from 0.15 at the shaft to about 0.05 at n = 0.22, where the round toe
    // takes over.
    if (n <= 0.22f) return o <= 0.15f - 0.14f * clamp01((n + 0.04f) / 0.35f);
    return length(n - 0.24f, o - 0.005f) <= 0.098f;
}

bool jumpBoot(float x, float y) {
    for (int i = 0; i < 4; ++i) {
        const float step = static_cast<float>(i);
        // Four bars with a common foot, each 0.095 taller than the one to its left.
        if (std::abs(x - (-0.24f + 0.165f * step)) <= 0.046f && between(y, -0.58f, -0.35f + 0.095f * step))
            return true;
    }
    // The same construction as the rolling boot, turned by 24 degrees the other way, so the toe
    // points up.
    const float h = 0.9135f * (x + 0.04f) + 0.4067f * (y - 0.18f),
                l = 0.9135f * (y - 0.18f) - 0.4067f * (x + 0.04f);
    if (between(h, -0.34f, 0.36f) && between(l, -0.145f, -0.085f)) return true;
    if (!between(h, -0.34f, 0.37f) || !between(l, -0.055f, 0.3f)) return false;
    if (h <= -0.05f) return l <= 0.29f;
    if (h > 0.24f) return length(h - 0.26f, l - 0.01f) <= 0.105f;
    const float instep = 0.16f - 0.14f * clamp01((h + 0.05f) / 0.38f);
    // Two slits cut 0.045 deep into the top of the instep.
    const bool laces = l > instep - 0.045f && (std::abs(h - 0.03f) < 0.022f || std::abs(h - 0.12f) < 0.022f);
    return l <= instep && !laces;
}

bool reportShield(float x, float y) {
    if (!between(y, -0.6f, 0.56f)) return false;
    // Half the shield's width at this height. Both formulas give 0.48 at y = 0.06, so the sides
    // join without a step.
    const float edge = y >= 0.06f ? 0.48f - 0.04f * clamp01((y - 0.06f) * 2)
                                  : 0.02f + 0.46f * std::pow(clamp01((y + 0.6f) / 0.66f), 0.72f);
    const float ax = std::abs(x);
    if (ax > edge) return false;
    const float dy = y + 0.25f;
    // The outline, a thicker top edge, and an exclamation mark; 0.005184 is its dot's radius 0.072
    // squared.
    return edge - ax <= 0.095f || y >= 0.45f || x * x + dy * dy <= 0.005184f ||
           (ax <= 0.065f && between(y, -0.08f, 0.3f));
}

// The size must match the rows: too few would leave entries with a null function.
constexpr std::array<std::pair<std::string_view, Shape>, 16> shapes{{{"eye", eye},
                                                                     {"padlock", padlock},
                                                                     {"pause", pause},
                                                                     {"gear", gear},
                                                                     {"heart", heart},
                                                                     {"wing", wing},
                                                                     {"reload_bullet", reloadBullet},
                                                                     {"bullet45", bullet45},
                                                                     {"speaker", speaker},
                                                                     {"mic", mic},
                                                                     {"kd_bars", kdBars},
                                                                     {"swap_arrows", swapArrows},
                                                                     {"ads_scope", adsScope},
                                                                     {"roll_boot", rollBoot},
                                                                     {"jump_boot", jumpBoot},
                                                                     {"report_shield", reportShield}}};

// Never returns null, so callers may call the result directly; an unknown name gets a shape that
// contains no point.
Shape shapeOf(std::string_view kind) {
    for (const auto& [name, shape] : shapes) {
        if (name == kind) return shape;
    }
    return [](float, float) { return false; };
}

} // namespace

bool EvalV48SilhouetteHit(std::string_view kind, float nx, float ny) { return shapeOf(kind)(nx, ny); }

SpriteRef GetV48ActionSilhouetteSprite(std::string_view kind) {
    if (kind.empty()) return {};
    // An unknown kind is cached too, as a blank sprite under its own name.
    const std::string name = "V48Sil_" + std::string(kind);
    return CachedSprite(name, [&] {
        const Shape inside = shapeOf(kind);
        const auto draw = [inside](int x, int y) {
            int covered = 0, shadowed = 0;
            // Four samples per pixel smooth the edges, so coverage moves in steps of a quarter.
            for (const float oy : {-0.33f, 0.33f}) {
                for (const float ox : {-0.33f, 0.33f}) {
                    // The factor is 2 / 159, which puts the outermost pixel centres at -1 and 1.
                    const float sx = (static_cast<float>(x) + ox - 79.5f) * 0.012578616f;
                    const float sy = (static_cast<float>(y) + oy - 79.5f) * 0.012578616f;
                    covered += inside(sx, sy) ? 1 : 0;
                    // Sampling up and to the left moves the shadow down and to the right, by about
                    // two pixels.
                    shadowed += inside(sx - 0.022f, sy + 0.028f) ? 1 : 0;
                }
            }
            const float m = static_cast<float>(covered) / 4, shadow = static_cast<float>(shadowed) / 4;
            // White laid over a shadow of 0.42: a pixel half covered and fully shadowed gets 0.5 +
            // 0.42 * 0.5 = 0.71 alpha.
            return Mix({0.04f, 0.08f, 0.14f}, kWhite, m).withAlpha(clamp01(m + shadow * 0.42f * (1 - m)));
        };
        return CutSprite(DrawBitmap(160, 160, draw), name);
    });
}

} // namespace lumivex
