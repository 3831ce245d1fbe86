/*
 * Paints the menu pictures in code and adds them to the package as images. A scene is a stack of
 * layers on one Painting: sky and sun first, then clouds and islands or hills, and whatever is
 * nearest last. Later layers cover earlier ones, so the order of the calls is the order of depth.
 * Coordinates are pixels with y pointing up, and most shapes are given by a box, a function for
 * how much a point is covered and one for its colour.
 */
#include "engine/random.h"
#include "engine/space.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/shapes/painting.h"

#include <algorithm>
#include <cmath>

/// Menu backgrounds: islands in the sky, a plaza, a studio, and the same in winter. The lower third stays
/// plain, since the hero and the panels stand there.
namespace sample {
namespace {

using eng::Color;

// Positions are mostly shares of this size, but the sizes of clouds, islands and lamps are in
// pixels. Another picture size would spread the objects out without scaling them.
constexpr int kWidth = 1366, kHeight = 768;
constexpr float W = kWidth, H = kHeight;

/// Overlapping discs in one outline, white above and tinted at the bottom.
void Cloud(Painting& painting, const glm::vec2& at, float size, const Color& foot, float opacity = 1,
           const Color& head = {1, 1, 1, 1}) {
    // Each puff is an offset from `at` and a radius, in units of `size`. Together they reach from
    // -1.84 to 1.86 across and up to 1.38, which the box below has to contain.
    constexpr glm::vec3 kPuffs[] = {{-1.5f, 0.18f, 0.34f}, {-0.95f, 0.42f, 0.52f}, {-0.25f, 0.68f, 0.7f},
                                    {0.5f, 0.5f, 0.58f},   {1.1f, 0.3f, 0.42f},    {1.6f, 0.14f, 0.26f}};
    painting.Fill(
        {at.x - 2 * size, at.y, 4 * size, 1.5f * size},
        [&](float x, float y) {
            // The greatest depth inside any disc, in pixels. Taking the maximum merges the discs
            // into one outline without inner edges, and starting from 0 leaves the outside clear.
            float covered = 0;
            for (const glm::vec3& puff : kPuffs) {
                const glm::vec2 center = at + glm::vec2(puff.x, puff.y) * size;
                // Between the outer ones no gap shows at the bottom.
                const bool outer = std::abs(puff.x) > 1.2f;
                // Below its centre an inner puff is measured as if at the centre's height, which
                // extends the disc into a column down to the foot.
                const glm::vec2 point(x, outer ? y : std::max(y, center.y));
                covered = std::max(covered, puff.z * size - glm::distance(point, center));
            }
            // Fades the cloud in over the lowest 12 percent of its size, 6 pixels for a size of
            // 50, so the foot is flat but not hard.
            const float flatFoot = (y - at.y) / (0.12f * size);
            return eng::clamp01(covered / 2.5f) * eng::clamp01(flatFoot) * opacity;
        },
        [&](float, float y) { return Between(foot, head, (y - at.y) / (0.75f * size)); });
}

/// A meadow on a rock that narrows downwards.
void Island(Painting& painting, const glm::vec2& at, float size, const Color& meadow, const Color& rock,
            bool trees) {
    // Half the distance inside the rock's outline, so its edge softens over two pixels. `depth` is
    // 0 at the meadow and 1 at the tip.
    const auto under = [&](float x, float y) {
        const float depth = (at.y - y) / (0.8f * size);
        // Must come before std::pow, which gives NaN for a negative base with this exponent.
        if (depth < 0 || depth > 1) return 0.0f;
        const float ragged = 0.05f * std::sin(x * 0.11f) + 0.04f * std::sin(x * 0.27f + 1);
        // At a depth of 0.25 the rock still has about 65 percent of its half width. The ragged
        // part shrinks to nothing at the tip and adds at most 9 percent, so the box's 1.1 is wide
        // enough.
        const float half = size * (1 - std::pow(depth, 0.75f) + ragged * (1 - depth));
        return (half - std::abs(x - at.x)) / 2;
    };
    painting.Fill({at.x - 1.1f * size, at.y - 0.8f * size, 2.2f * size, 0.8f * size}, under,
                  [&](float x, float y) {
                      // Brighter to the left and darker downwards: at the meadow's height it goes
                      // from 0.85 at the left rim to 0.15 at the right one.
                      const float light = 0.5f - 0.35f * (x - at.x) / size - 0.4f * (at.y - y) / size;
                      return Between(Between(rock, {0.2f, 0.25f, 0.45f, 1}, 0.4f), rock, light + 0.25f);
                  });
    // The darker ellipse reaches 0.05 of the size further down than the meadow painted over it,
    // and shows as a rim in front.
    painting.Ellipse(at, {size, 0.17f * size}, Between(meadow, rock, 0.45f));
    painting.Ellipse(at + glm::vec2(0, 0.03f * size), {0.98f * size, 0.15f * size}, meadow);
    if (!trees) return;
    // Offset of the foot and radius of the crown, as shares of the island's size.
    for (const glm::vec3& tree :
         {glm::vec3(-0.55f, 0.05f, 0.17f), {-0.3f, 0.08f, 0.22f}, {0.45f, 0.05f, 0.2f}}) {
        const glm::vec2 foot = at + glm::vec2(tree.x, tree.y) * size;
        const float r = tree.z * size;
        // The trunk ends at r, inside the crown, which spans 0.4 r to 2.2 r and is painted over
        // it.
        painting.Polygon({foot + glm::vec2(-0.1f * r, 0), foot + glm::vec2(0.1f * r, 0),
                          foot + glm::vec2(0.1f * r, r), foot + glm::vec2(-0.1f * r, r)},
                         Between(rock, {0.3f, 0.2f, 0.15f, 1}, 0.5f));
        painting.Ellipse(foot + glm::vec2(0, 1.3f * r), {r, 0.9f * r},
                         Between(meadow, {0.1f, 0.35f, 0.3f, 1}, 0.3f));
        painting.Ellipse(foot + glm::vec2(-0.15f * r, 1.5f * r), {0.65f * r, 0.55f * r},
                         Between(meadow, {1, 1, 0.8f, 1}, 0.15f));
    }
}

// The colours that a scene's layers have in common, so that clouds and islands match the sky
// behind them. `sunAt` is in pixels.
struct Sky {
    Color low, high, sun, cloudFoot, meadow, rock;
    glm::vec2 sunAt;
};
constexpr Sky kNoon{{0.75f, 0.91f, 1, 1},    {0.18f, 0.56f, 0.88f, 1}, {1, 0.97f, 0.82f, 0.95f},
                    {0.7f, 0.85f, 0.98f, 1}, {0.62f, 0.84f, 0.83f, 1}, {0.55f, 0.72f, 0.9f, 1},
                    {0.16f * W, 0.88f * H}};
constexpr Sky kMorning{{1, 0.86f, 0.68f, 1},     {0.28f, 0.52f, 0.82f, 1}, {1, 0.9f, 0.62f, 0.95f},
                       {0.94f, 0.76f, 0.72f, 1}, {0.5f, 0.72f, 0.46f, 1},  {0.62f, 0.5f, 0.55f, 1},
                       {0.68f * W, 0.52f * H}};
constexpr Sky kWinter{{1, 0.62f, 0.66f, 1},    {0.07f, 0.2f, 0.72f, 1}, {1, 0.97f, 0.8f, 1},
                      {0.85f, 0.55f, 0.9f, 1}, {0.93f, 0.96f, 1, 1},    {0.47f, 0.56f, 0.8f, 1},
                      {0.8f * W, 0.75f * H}};

Painting SkyPainting(const Sky& sky) {
    Painting painting(kWidth, kHeight);
    // Below 0.12 H the gradient has not started yet. The sun's disc follows its glow, so the glow
    // doesn't tint it.
    painting.Gradient(sky.low, sky.high, 0.12f * H, H);
    painting.Glow(sky.sunAt, 420, sky.sun.withAlpha(0.75f));
    painting.Ellipse(sky.sunAt, {46, 46}, sky.sun, 10);
    return painting;
}

/// Far islands and clouds around them.
void FillSky(Painting& painting, const Sky& sky, bool trees) {
    // No cloud here has its foot below 0.36 H, and the islands end higher still, which leaves the
    // lower third to FillFoot.
    Cloud(painting, {0.42f * W, 0.8f * H}, 46, sky.cloudFoot, 0.75f);
    Cloud(painting, {0.9f * W, 0.86f * H}, 58, sky.cloudFoot, 0.8f);
    Island(painting, {0.63f * W, 0.72f * H}, 84, sky.meadow, sky.rock, trees);
    Island(painting, {0.87f * W, 0.6f * H}, 122, sky.meadow, sky.rock, trees);
    Island(painting, {0.33f * W, 0.6f * H}, 66, sky.meadow, sky.rock, trees);
    // Painted after the islands, so these clouds drift in front of them.
    Cloud(painting, {0.2f * W, 0.66f * H}, 72, sky.cloudFoot, 0.92f);
    Cloud(painting, {0.74f * W, 0.47f * H}, 64, sky.cloudFoot, 0.92f);
    Cloud(painting, {0.06f * W, 0.42f * H}, 92, sky.cloudFoot, 0.95f);
    Cloud(painting, {0.97f * W, 0.38f * H}, 104, sky.cloudFoot, 0.95f);
    Cloud(painting, {0.48f * W, 0.36f * H}, 54, sky.cloudFoot, 0.7f);
}

/// A sea of clouds along the lower edge.
void FillFoot(Painting& painting, const Color& near, const Color& far) {
    // From the farthest row to the nearest: the feet sink from 90 to 52.5 and 15 while the clouds
    // grow from 110 to 130.
    for (int row = 0; row < 3; ++row) {
        const float depth = static_cast<float>(row) / 2;
        // Centres run from -200 to 1400, or from -100 to 1500 in the shifted row, so no gap opens
        // at either side of the picture. Each cloud reaches about 200 to both sides and overlaps
        // its neighbours.
        for (int i = -1; i < 8; ++i)
            Cloud(painting,
                  {(static_cast<float>(i) + 0.5f * static_cast<float>(row % 2)) * 200, 90 - 75 * depth},
                  110 + 20 * depth, Between(far, near, depth), 0.55f,
                  Between(far, {1, 1, 1, 1}, 0.4f + 0.4f * depth));
    }
}

/// Round paving in perspective, with a star in the middle.
void Plaza(Painting& painting, const Color& light, const Color& dark) {
    // The centre is so low that the front of the disc falls below the picture. The far rim is at
    // 250, just within the lower third.
    const glm::vec2 center(W / 2, 40);
    constexpr glm::vec2 kRadii(760, 210);
    // A darker copy 26 pixels lower shows as the thickness of the slab.
    painting.Ellipse(center - glm::vec2(0, 26), kRadii, Between(dark, {0.15f, 0.15f, 0.3f, 1}, 0.5f));
    painting.Fill(
        {center.x - kRadii.x, center.y - kRadii.y, 2 * kRadii.x, 2 * kRadii.y},
        [&](float x, float y) { return (1 - glm::length((glm::vec2(x, y) - center) / kRadii)) * 100; },
        [&](float x, float y) {
            // Dividing by the radii turns the ellipse into a unit circle, so the pattern can be
            // laid out as if seen from above.
            const glm::vec2 p = (glm::vec2(x, y) - center) / kRadii;
            // `turn` runs from 0.5 to 1.5. It jumps by 1 at the left, and the joints still meet
            // there because the numbers of points and stones are whole.
            const float r = glm::length(p), turn = std::atan2(p.y, p.x) / eng::kTwoPi + 1;
            if (r < 0.3f) {
                // A triangle wave with eight peaks to the round. The star's edge swings between
                // 0.12 and 0.28, so its tips stay within the inner 0.3.
                const float point = std::abs(eng::repeat(turn * 8, 1) - 0.5f) * 2;
                return r < 0.12f + 0.16f * point ? Between(light, {1, 0.85f, 0.4f, 1}, 0.6f) : dark;
            }
            const float ring = std::floor((r - 0.3f) * 8), seam = eng::repeat((r - 0.3f) * 8, 1);
            // Each ring has six stones more than the one inside it, 18, 24, 30 and so on, which
            // keeps them from growing too long. Half a stone of shift per ring staggers the
            // joints.
            const float stones = 18 + 6 * ring, stone = turn * stones + 0.5f * ring;
            const bool gap = seam < 0.05f || eng::repeat(stone, 1) < 0.03f;
            // A sine of the stone's and the ring's number gives each stone a tone that looks
            // random but needs no stored state.
            const float tone = 0.5f + 0.5f * std::sin(std::floor(stone) * 2.3f + ring * 1.7f);
            return Between(dark, light, gap ? 0.1f : 0.55f + 0.4f * tone);
        });
}

/// A white pine with lights.
void SnowPine(Painting& painting, const glm::vec2& foot, float height) {
    const Color shade{0.04f, 0.5f, 0.38f, 1}, snow{0.93f, 0.97f, 1, 1};
    for (int tier = 0; tier < 4; ++tier) {
        // Tiers start at 0.12, 0.32, 0.52 and 0.72 of the height and get narrower. Each is 0.38
        // high, so it overlaps the one below, and the top tip ends at 1.1 times `height`.
        const float t = static_cast<float>(tier), low = height * (0.12f + 0.2f * t),
                    half = height * (0.3f - 0.06f * t);
        const glm::vec2 left = foot + glm::vec2(-half, low), right = foot + glm::vec2(half, low),
                        top = foot + glm::vec2(0, low + 0.38f * height);
        painting.Polygon({left, right, top}, shade);
        // The snow starts a quarter of the way up the left edge but 45 percent up the right one,
        // so more of the green shows on the right.
        painting.Polygon({left + (top - left) * 0.25f, foot + glm::vec2(0, low + 0.14f * height),
                          right + (top - right) * 0.45f, top},
                         snow);
        constexpr Color kLights[] = {{1, 0.78f, 0.3f, 1}, {1, 0.45f, 0.4f, 1}, {0.5f, 0.9f, 0.6f, 1}};
        for (int i = 0; i < 3; ++i) {
            const glm::vec2 at =
                left + (right - left) * (0.2f + 0.3f * static_cast<float>(i)) + glm::vec2(0, 0.02f * height);
            // Adding the tier shifts the colours, so lights above each other differ.
            painting.Glow(at, 0.07f * height, kLights[(i + tier) % 3]);
            painting.Ellipse(at, glm::vec2(0.014f * height), kLights[(i + tier) % 3]);
        }
    }
}

void SnowHills(Painting& painting) {
    // Each hill's crest is 62 lower than the last, so the later, nearer ones leave a strip of
    // those behind visible.
    for (int hill = 0; hill < 3; ++hill) {
        const float t = static_cast<float>(hill);
        painting.Fill(
            {0, 0, W, 0.4f * H},
            [&](float x, float y) {
                // Wavelength and phase change with the hill, so the crests don't run parallel. The
                // highest reaches about 256, below the box's top at 307.
                const float top = 0.3f * H - 62 * t + 26 * std::sin(x * (0.0045f + 0.001f * t) + 2.1f * t);
                return (top - y) / 2;
            },
            [&](float, float y) {
                // Shifting by 60 per hill moves the gradient along with the crest, which keeps
                // every crest about equally bright.
                return Between({0.4f, 0.62f, 1, 1}, {1, 0.97f, 1, 1}, (y + 60 * t) / (0.32f * H));
            });
    }
}

/// A small house in the snow with light in its windows.
void SnowHouse(Painting& painting, const glm::vec2& at, float size, const Color& wall) {
    // Corners are in units of the house's size, measured from the middle of its base.
    const auto box = [&](float x0, float y0, float x1, float y1, const Color& color) {
        painting.Polygon({at + glm::vec2(x0, y0) * size, at + glm::vec2(x1, y0) * size,
                          at + glm::vec2(x1, y1) * size, at + glm::vec2(x0, y1) * size},
                         color);
    };
    box(-0.5f, 0, 0.5f, 0.6f, wall);
    // Painted before the roof, which covers the chimney's lower end and so cuts it along the
    // slope.
    box(0.22f, 0.75f, 0.36f, 1.2f, Between(wall, {0.2f, 0.15f, 0.2f, 1}, 0.4f));
    painting.Polygon({at + glm::vec2(-0.68f, 0.55f) * size, at + glm::vec2(0.68f, 0.55f) * size,
                      at + glm::vec2(0, 1.2f) * size},
                     {0.94f, 0.97f, 1, 1});
    for (const float x : {-0.32f, 0.14f}) {
        // The glow comes after the walls, to light them, and before the pane, to leave that crisp.
        painting.Glow(at + glm::vec2(x + 0.09f, 0.32f) * size, 0.5f * size, {1, 0.8f, 0.4f, 0.8f});
        box(x, 0.2f, x + 0.18f, 0.42f, {1, 0.88f, 0.55f, 1});
    }
}

Painting LobbySky() {
    Painting painting = SkyPainting(kNoon);
    FillSky(painting, kNoon, false);
    FillFoot(painting, {0.86f, 0.95f, 1, 1}, {0.7f, 0.87f, 0.99f, 1});
    return painting;
}

// Takes the colours of the foot from the sky, so one function serves every hour.
Painting Scenery(const Sky& sky) {
    Painting painting = SkyPainting(sky);
    FillSky(painting, sky, true);
    FillFoot(painting, Between(sky.low, {1, 1, 1, 1}, 0.5f), sky.cloudFoot);
    return painting;
}

Painting LoginPlaza() {
    Painting painting = SkyPainting(kNoon);
    FillSky(painting, kNoon, true);
    FillFoot(painting, {0.86f, 0.95f, 1, 1}, {0.7f, 0.87f, 0.99f, 1});
    // Last, so that the paving covers the sea of clouds.
    Plaza(painting, {0.95f, 0.9f, 0.8f, 1}, {0.66f, 0.62f, 0.62f, 1});
    return painting;
}

/// An empty floor under lamps, for trying on outfits. The showroom brings its own pedestal.
Painting Studio() {
    Painting painting(kWidth, kHeight);
    painting.Gradient({0.33f, 0.44f, 0.68f, 1}, {0.13f, 0.19f, 0.36f, 1}, 0.25f * H, H);
    for (int i = 0; i < 12; ++i) { // panels on the wall
        // Each panel fills 84 percent of its twelfth of the wall, with 8 percent left free on both
        // sides.
        const float x = (static_cast<float>(i) + 0.08f) * W / 12, w = 0.84f * W / 12;
        painting.Polygon({{x, 0.3f * H}, {x + w, 0.3f * H}, {x + w, 0.9f * H}, {x, 0.9f * H}},
                         [](float, float y) {
                             return Color{0.5f, 0.65f, 0.95f, 0.2f * (1 - y / H) + 0.03f};
                         });
    }
    // The floor ends at 0.3 H, where the panels begin.
    painting.Polygon({{0, 0}, {W, 0}, {W, 0.3f * H}, {0, 0.3f * H}}, [](float, float y) {
        return Between({0.5f, 0.56f, 0.72f, 1}, {0.27f, 0.33f, 0.52f, 1}, y / (0.3f * H));
    });
    constexpr float kLamps[] = {0.25f, 0.52f, 0.8f};
    for (const float lamp : kLamps) {
        painting.Fill(
            {0, 0, W, H},
            [&](float x, float y) {
                // The beam's half width grows from 30 at the lamp to 260 at the lower edge.
                const float down = 1 - y / H, half = 30 + 230 * down;
                // Full over the inner half of the beam and fading towards its sides. The strength
                // falls from 0.26 at the top to 0.1 at the bottom.
                return eng::clamp01((1 - std::abs(x - lamp * W) / half) * 2) * (0.1f + 0.16f * (1 - down));
            },
            [](float, float) {
                return Color{1, 0.95f, 0.8f, 0.8f};
            });
        painting.Ellipse({lamp * W, H - 8}, {46, 18}, {1, 0.97f, 0.86f, 1}, 4);
    }
    // Only the first lamp throws a pool of light on the floor.
    painting.Glow({kLamps[0] * W, 0.2f * H}, 300, {1, 1, 0.92f, 0.45f});
    return painting;
}

/// Ribbons of green and violet light across the night sky.
void Aurora(Painting& painting) {
    for (int band = 0; band < 2; ++band) {
        const float t = static_cast<float>(band);
        // Height within the ribbon: 0 on its wavy lower edge and 1 at 190 pixels above it. The
        // second band lies 0.14 H higher.
        const auto rise = [=](float x, float y) {
            return (y - (0.6f + 0.14f * t) * H - 60 * std::sin(x * 0.005f + 2.4f * t) -
                    18 * std::sin(x * 0.016f)) /
                   190;
        };
        // The waves lower the edge by up to 78 pixels, to about 383, so the box may start at 0.45
        // H, which is 345.
        painting.Fill(
            {0, 0.45f * H, W, 0.55f * H},
            [&](float x, float y) {
                // Rises to full within the lowest seventh, about 27 pixels, and then fades out
                // slowly upwards. The last sine adds upright streaks.
                return eng::smoothstep(rise(x, y) * 7) * eng::smoothstep(1 - rise(x, y)) *
                       (0.62f - 0.2f * t + 0.1f * std::sin(x * 0.06f));
            },
            [&](float x, float y) {
                return Between({0.25f, 1, 0.72f, 1}, {0.75f, 0.4f, 1, 1}, rise(x, y) * 1.2f + 0.3f * t);
            });
    }
}

/// A sagging string of coloured lights, low enough for wide screens, which crop the upper edge.
void Garland(Painting& painting) {
    constexpr float kTop = 0.895f * H;
    constexpr Color kBulbs[] = {
        {1, 0.82f, 0.25f, 1}, {1, 0.3f, 0.32f, 1}, {0.35f, 1, 0.55f, 1}, {0.4f, 0.8f, 1, 1}};
    // The absolute sine gives four arcs across the picture, which hang from kTop and sag by 52 in
    // their middles.
    const auto wire = [](float x) { return kTop - 52 * std::abs(std::sin(x / W * 4 * eng::kPi)); };
    painting.Fill(
        {0, kTop - 66, W, 80}, [&](float x, float y) { return 2.5f - std::abs(y - wire(x)); },
        [](float, float) {
            return Color{0.05f, 0.22f, 0.16f, 1};
        });
    // 28 bulbs make seven for each arc, so none sits right at a point where two arcs meet.
    for (int i = 0; i < 28; ++i) {
        const float x = (static_cast<float>(i) + 0.5f) * W / 28;
        painting.Glow({x, wire(x) - 11}, 46, kBulbs[i % 4]);
        painting.Ellipse({x, wire(x) - 11}, {7, 10}, Between(kBulbs[i % 4], {1, 1, 1, 1}, 0.5f));
    }
}

Painting Winter(bool village) {
    Painting painting = SkyPainting(kWinter);
    Aurora(painting);
    // The fixed seed puts the stars in the same places on every run.
    eng::Random random(7);
    for (int i = 0; i < 140; ++i) {
        const float radius = random.range(2.0f, 5.0f);
        // Values in braces are evaluated from left to right, so x is drawn before y whatever the
        // compiler. Adding a draw to this loop would move all the later stars.
        painting.Glow({random.range(0.0f, W), random.range(0.45f * H, H)}, radius, {1, 1, 1, 0.9f});
    }
    Cloud(painting, {0.3f * W, 0.78f * H}, 56, kWinter.cloudFoot, 0.5f);
    Cloud(painting, {0.64f * W, 0.66f * H}, 70, kWinter.cloudFoot, 0.55f);
    Cloud(painting, {0.06f * W, 0.6f * H}, 84, kWinter.cloudFoot, 0.6f);
    // The hills come after the clouds and before the houses and pines, which stand on them.
    SnowHills(painting);
    if (village) {
        SnowHouse(painting, {0.16f * W, 0.29f * H}, 120, {0.9f, 0.26f, 0.24f, 1});
        SnowHouse(painting, {0.34f * W, 0.32f * H}, 84, {0.2f, 0.62f, 0.6f, 1});
        SnowHouse(painting, {0.83f * W, 0.27f * H}, 132, {0.92f, 0.52f, 0.2f, 1});
        for (const float x : {0.16f, 0.83f}) painting.Glow({x * W, 0.22f * H}, 260, {1, 0.72f, 0.3f, 0.55f});
        Garland(painting);
    }
    SnowPine(painting, {0.06f * W, 0.16f * H}, 260);
    SnowPine(painting, {0.94f * W, 0.15f * H}, 290);
    // Takes the place of the house on the right.
    if (!village) SnowPine(painting, {0.8f * W, 0.24f * H}, 170);
    return painting;
}

/// Gold around an empty centre.
Painting LoadingFrame() {
    constexpr float kFrame = 24;
    Painting painting(kWidth, kHeight);
    painting.Fill(
        {0, 0, W, H},
        [](float x, float y) {
            // Covers the 24 pixels next to each edge, with a hard inner border, and leaves the
            // rest untouched.
            return std::min({x, y, W - x, H - y}) < kFrame ? 1.0f : 0.0f;
        },
        [](float x, float y) {
            // From 0 at the picture's edge to 1 at the frame's inner border. The first tenth and
            // the last 8 percent become dark lines, and the gold between them is brightest in the
            // middle, like a rounded moulding.
            const float in = std::min({x, y, W - x, H - y}) / kFrame;
            if (in < 0.1f || in > 0.92f) return Color{0.42f, 0.24f, 0.08f, 1};
            const float bead = 1 - std::abs(in - 0.5f) * 2;
            return Between({0.78f, 0.5f, 0.14f, 1}, {1, 0.9f, 0.56f, 1}, bead * (0.7f + 0.3f * y / H));
        });
    return painting;
}

/// The terrace under the showroom's hero, seen from above: a compass star in a ring of paving stones.
Painting TerraceMedallion() {
    constexpr int kSide = 256;
    constexpr float kHalf = kSide / 2.0f;
    constexpr Color kStone{0.96f, 0.9f, 0.76f, 1}, kJoint{0.74f, 0.62f, 0.44f, 1};
    constexpr Color kGold{0.95f, 0.72f, 0.26f, 1}, kDarkGold{0.78f, 0.5f, 0.16f, 1};
    const glm::vec2 center(kHalf);
    // Transparent, but with the joint's colour, so that smoothing at the rim blends towards that
    // and not towards black.
    Painting painting(kSide, kSide, kJoint.withAlpha(0));
    const auto disc = [&](float radius, const Color& color) {
        painting.Ellipse(center, glm::vec2(radius * kHalf), color);
    };
    // Turns a heading in degrees and a share of the half side into a point of the picture, using
    // the engine's own sense of yaw.
    const auto point = [&](float degrees, float radius) {
        const glm::vec3 direction = eng::forwardOfYaw(degrees);
        return center + glm::vec2(direction.x, direction.z) * radius * kHalf;
    };
    // The stone disc leaves 0.025 of this one visible, about 3 pixels, as a border.
    disc(0.945f, kJoint);
    disc(0.92f, kStone);
    for (int i = 0; i < 16; ++i) {
        // The offset of half a step puts the joints at 11.25, 33.75 degrees and so on, so none is
        // hidden behind a ray of the star.
        const float angle = 22.5f * (static_cast<float>(i) + 0.5f);
        painting.Polygon({center, point(angle - 0.6f, 0.93f), point(angle + 0.6f, 0.93f)}, kJoint);
    }
    // Covers the inner ends of the joints, which all start at the centre. The blue disc then
    // leaves a gold ring of 0.06.
    disc(0.7f, kGold);
    disc(0.64f, {0.36f, 0.66f, 0.88f, 1});
    painting.Glow(center, 0.62f * kHalf, {0.8f, 0.94f, 1, 0.8f});
    // The short diagonal rays come first, so that the long ones lie on top of them.
    for (const int ray : {1, 3, 5, 7, 0, 2, 4, 6}) {
        const float angle = 45.0f * static_cast<float>(ray);
        const glm::vec2 tip = point(angle, ray % 2 == 0 ? 0.62f : 0.44f);
        // Each ray is split along its middle into a light and a dark half, which makes the flat
        // star look raised.
        painting.Polygon({center, point(angle - 45, 0.16f), tip}, kGold);
        painting.Polygon({center, point(angle + 45, 0.16f), tip}, kDarkGold);
    }
    return painting;
}

} // namespace

void MakeMenuImages(Package& package) {
    // Names are paths below kArtFolder without an extension. Each Painting is a temporary that is
    // gone before the next one is made, so only one is in memory at a time.
    const auto add = [&](const char* name, const Painting& painting) {
        package.ResourceImage(std::string(kArtFolder) + name, painting.Finish());
    };
    add("chibi_lobby_sky", LobbySky());
    add("chibi_login_plaza", LoginPlaza());
    add("chibi_charcreate_studio", Studio());
    add("UI_v511/ui_v511_hero_terrace_top", TerraceMedallion());
    add("UI_v513/ui_v513_loading_scenic_bg", Scenery(kNoon));
    add("UI_v513/ui_v513_loading_fullscreen_frame", LoadingFrame());
    add("UI_v532/ui_v532_login_backdrop", Scenery(kMorning));
    add("UI_v540/ui_v540_lobby_christmas", Winter(false));
    add("UI_v540/ui_v540_login_christmas", Winter(true));
}

} // namespace sample
