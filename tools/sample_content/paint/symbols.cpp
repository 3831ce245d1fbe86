/*
 * Builds reusable symbols by uniting, cutting and turning basic figures; nothing is painted here.
 * Most are modelled at a fixed size and scaled at the end, so details such as rounding grow along
 * with the symbol.
 */
#include "tools/sample_content/paint/symbols.h"

namespace sample::figure {

Figure Cloud(float size) {
    // The box fills the gaps between the discs and gives the cloud a flat base.
    return (Disc(-0.55f, -0.1f, 0.4f) | Disc(0, 0.2f, 0.55f) | Disc(0.56f, -0.08f, 0.42f) |
            Box(0, -0.25f, 0.6f, 0.25f))
        .Scaled(size);
}

Figure Flame(float size) {
    return (Disc(0, -0.36f, 0.6f) | Taper({0.02f, -0.2f}, {0.14f, 0.98f}, 0.5f, 0.02f) |
            Taper({-0.3f, -0.3f}, {-0.56f, 0.46f}, 0.28f, 0.02f) |
            Taper({0.35f, -0.3f}, {0.62f, 0.3f}, 0.24f, 0.02f))
        .Scaled(size);
}

Figure Dagger(float turn) {
    return (Polygon({{0, 0.76f}, {-0.17f, 0.36f}, {-0.15f, -0.24f}, {0.15f, -0.24f}, {0.17f, 0.36f}}) |
            Line({{-0.27f, -0.28f}, {0.27f, -0.28f}}, 0.06f) | Line({{0, -0.3f}, {0, -0.62f}}, 0.08f))
        .Turned(turn);
}

Figure Flask() {
    return Disc(0, -0.16f, 0.44f) | Box(0, 0.36f, 0.15f, 0.24f) | Box(0, 0.58f, 0.24f, 0.06f, 0.04f);
}

Figure Reticle(float radius) {
    // One mark crosses the ring at the top, from 0.16 inside to 0.18 outside, and is repeated in
    // four directions.
    return Ring(0, 0, radius, 0.05f) | Line({{0, radius - 0.16f}, {0, radius + 0.18f}}, 0.05f).Around(4);
}

Figure Wings(int feathers) {
    Figure wing = Taper({0.3f, 0.1f}, {0.9f, 0.48f}, 0.2f, 0.04f);
    // The first feather is always there, so a count of 1 or less gives one per side. Later ones
    // start lower and end shorter and flatter.
    for (int i = 1; i < feathers; ++i) {
        const float step = static_cast<float>(i);
        wing = wing |
               Taper({0.3f, 0.05f - 0.1f * step}, {0.92f - 0.08f * step, 0.46f - 0.3f * step}, 0.17f, 0.04f);
    }
    return wing.Mirrored();
}

Figure Gear(float radius, int teeth) {
    // The hole is cut after scaling, so its radius has to be multiplied here. The teeth begin at
    // 0.6, inside the disc, and end at 1.
    return (Disc(0, 0, 0.78f) | Box(0, 0.8f, 0.17f, 0.2f, 0.06f).Around(teeth)).Scaled(radius) -
           Disc(0, 0, 0.32f * radius);
}

Figure Key() {
    return (Ring(0, 0.56f, 0.3f, 0.12f) | Line({{0, 0.2f}, {0, -0.95f}}, 0.1f) |
            Box(0.2f, -0.84f, 0.2f, 0.08f, 0.03f) | Box(0.17f, -0.56f, 0.17f, 0.08f, 0.03f))
        .Turned(40);
}

Figure Person(float size) {
    // The box cuts the shoulders off straight at -0.8.
    return (Disc(0, 0.42f, 0.42f) | (Oval(0, -0.72f, 0.72f, 0.68f) & Box(0, -0.3f, 1, 0.5f))).Scaled(size);
}

Figure Crown(float size) {
    return Polygon({{-0.75f, -0.55f},
                    {0.75f, -0.55f},
                    {0.95f, 0.5f},
                    {0.42f, 0.05f},
                    {0, 0.72f},
                    {-0.42f, 0.05f},
                    {-0.95f, 0.5f}})
        .Grown(0.05f)
        .Scaled(size);
}

Figure Roof(float x, float y, float halfWidth, float height) {
    return Polygon({{x - halfWidth, y}, {x + halfWidth, y}, {x, y + height}});
}

} // namespace sample::figure
