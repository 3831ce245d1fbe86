/*
 * Paints the item icons as layered vector shapes and stores them under the skin's lobby folder.
 * MakeItemIcons binds one writer to the package and hands it to four painters, which call it with
 * a resource name and a complete Drawing. Layers are listed from back to front, so a shape added
 * later covers what lies beneath it. The origin is the centre of the icon, y points up, and shapes
 * stay within roughly one unit of it.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"
#include "tools/sample_content/paint/icon_writer.h"
#include "tools/sample_content/paint/symbols.h"

#include <fmt/format.h>

#include <cmath>
#include <functional>
#include <string_view>

namespace sample {

namespace {

using namespace figure;
using namespace ink;
using eng::Color;

void AddMedicines(const IconWriter& add) {
    add("bengdai", Drawing()
                       .Solid(kCream.scaled(0.9f), Box(0.3f, -0.42f, 0.58f, 0.2f, 0.04f))
                       .Solid(kWhite, Disc(-0.2f, 0, 0.62f))
                       .Flat(kSteel, Ring(-0.2f, 0, 0.42f, 0.025f))
                       .Solid(kGrey, Disc(-0.2f, 0, 0.16f)));
    // Box takes a centre, half extents and a corner radius. A radius of 0.26 on a half height of
    // 0.28 gives the strip round ends.
    const Figure plaster = Box(0, 0, 0.92f, 0.28f, 0.26f);
    add("bandage_02", Drawing()
                          .Solid(kOrange, plaster.Turned(-40))
                          .Solid(kSkin, plaster.Turned(40))
                          .Lit(kWhite, Box(0, 0, 0.28f, 0.24f, 0.04f).Turned(40))
                          .Flat(kRed, Plus(0, 0, 0.17f, 0.06f)));
    add("leechdom_first_aid_kit", Drawing()
                                      .Solid(kSteel, Box(0, 0.5f, 0.3f, 0.22f, 0.12f).Border(0.06f))
                                      .Solid(kRed, Box(0, -0.14f, 0.86f, 0.62f, 0.16f))
                                      .Lit(kWhite, Plus(0, -0.14f, 0.4f, 0.14f)));
    // The syringe is laid out upright and each layer is turned by the same -45 degrees, which
    // keeps the parts aligned. Negative angles turn clockwise, so the needle tip at (0, -1.1)
    // lands near (-0.78, -0.78) and the upper left stays free for the heart.
    add("leechdom_cardiac",
        Drawing()
            .Solid(kSteel,
                   (Line({{0, -1.1f}, {0, 0.9f}}, 0.035f) | Box(0, 0.94f, 0.24f, 0.06f, 0.05f)).Turned(-45))
            .Solid(kWhite, (Box(0, 0, 0.26f, 0.56f, 0.1f) | Box(0, 0.56f, 0.4f, 0.06f, 0.05f)).Turned(-45))
            .Lit(kRed, Box(0, -0.12f, 0.19f, 0.38f, 0.06f).Turned(-45))
            .Solid(kPink, Heart(0.3f).Moved(-0.54f, 0.54f)));
    const Figure flask =
        Polygon(
            {{-0.18f, 0.6f}, {-0.18f, 0.2f}, {-0.62f, -0.74f}, {0.62f, -0.74f}, {0.18f, 0.2f}, {0.18f, 0.6f}})
            .Grown(0.08f);
    // The liquid is the flask shrunk by 0.07, which leaves a white rim, and cut by a box whose top
    // edge is at -0.5 + 0.5 = 0.
    add("leechdom_blood_serum", Drawing()
                                    .Solid(kWood, Box(0, 0.72f, 0.18f, 0.16f, 0.05f))
                                    .Solid(kWhite, flask)
                                    .Lit(kGreen, flask.Grown(-0.07f) & Box(0, -0.5f, 1, 0.5f))
                                    .Flat(kLime, Disc(-0.14f, -0.46f, 0.1f) | Disc(0.14f, -0.24f, 0.07f)));
    // The knobs reach from 0.5 to 0.86 and go beneath the disc of radius 0.7, so just their outer
    // 0.16 shows.
    add("instrument_life", Drawing()
                               .Solid(kGold, Box(0, 0.68f, 0.16f, 0.18f, 0.05f).Around(4))
                               .Solid(kSteel, Disc(0, 0, 0.7f))
                               .Solid(kBlue, Disc(0, 0, 0.5f))
                               .Lit(kWhite, Heart(0.36f)));
}

void AddFood(const IconWriter& add) {
    constexpr Color kDough{0.93f, 0.68f, 0.34f};
    add("food_cookies",
        Drawing()
            .Solid(kDough, Disc(0, 0, 0.8f) - (Disc(0.72f, 0.5f, 0.28f) | Disc(0.46f, 0.72f, 0.22f)))
            .Flat(kWood.scaled(0.55f), Disc(-0.34f, 0.3f, 0.12f) | Disc(0.12f, 0.08f, 0.1f) |
                                           Disc(-0.28f, -0.3f, 0.11f) | Disc(0.34f, -0.36f, 0.13f)));
    // Turned pivots on the icon's origin, not on the shape's own centre. The cut face at (0,
    // -0.56) therefore moves to about (-0.4, -0.4), where the white disc marks its middle.
    add("food_ham", Drawing()
                        .Solid(kWhite, Line({{0, 0}, {0.62f, 0.62f}}, 0.1f) | Disc(0.58f, 0.76f, 0.14f) |
                                           Disc(0.76f, 0.58f, 0.14f))
                        .Solid({0.76f, 0.34f, 0.18f}, Taper({-0.28f, -0.28f}, {0.26f, 0.26f}, 0.58f, 0.22f))
                        .Lit(kPink, Oval(0, -0.56f, 0.44f, 0.26f).Turned(-45))
                        .Flat(kWhite, Disc(-0.4f, -0.4f, 0.08f)));
    // Mirrored keeps the shape and adds its reflection across x = 0, so one claw, its legs and one
    // eye are enough.
    add("food_lobster", Drawing()
                            .Solid(kRed, (Line({{0.1f, 0}, {0.52f, 0.16f}, {0.56f, 0.4f}}, 0.06f) |
                                          Line({{0, -0.16f}, {0.46f, -0.26f}}, 0.04f) |
                                          (Oval(0.56f, 0.56f, 0.27f, 0.33f) -
                                           Taper({0.54f, 0.56f}, {0.5f, 0.95f}, 0.01f, 0.11f)))
                                             .Mirrored())
                            .Solid(kOrange, Polygon({{0, -0.4f}, {-0.34f, -0.86f}, {0.34f, -0.86f}}))
                            .Solid(kRed, Oval(0, -0.12f, 0.25f, 0.52f))
                            .Flat(kWhite, Disc(0.1f, 0.2f, 0.06f).Mirrored()));
    add("gift_mooncake", Drawing()
                             .Solid(kOrange.scaled(0.85f), Disc(0, 0, 0.7f) | Disc(0, 0.66f, 0.2f).Around(12))
                             .Lit(kGold, Disc(0, 0, 0.56f))
                             .Flat(kWood, Oval(0, 0.24f, 0.11f, 0.19f).Border(0.03f).Around(4)));
    // Mirroring has to come before turning: the two wrapper ends then stay opposite each other on
    // a slanted line.
    add("gift_sweet",
        Drawing()
            .Solid(kSky, Polygon({{0.3f, 0}, {0.92f, -0.36f}, {0.92f, 0.36f}}).Mirrored().Turned(30))
            .Solid(kPink, Disc(0, 0, 0.48f))
            .Flat(kWhite, Bow({0.2f, 0}, {0.2f, 0.2f}, 0, 180, 0.05f).Around(3)));
    const Figure leaf = Polygon({{0, 0.68f}, {-0.7f, -0.58f}, {0.7f, -0.58f}}).Grown(0.16f);
    // Both wrapping leaves are intersected with the white body, so their tilted boxes cannot spill
    // over its outline.
    add("gift_zongzi", Drawing()
                           .Solid(kWhite, leaf)
                           .Solid(kGreen.scaled(0.75f), leaf & Box(0, -0.7f, 2, 0.85f).Turned(22))
                           .Solid(kGreen, leaf & Box(0, -0.9f, 2, 0.75f).Turned(-24))
                           .Flat(kRed, Line({{-0.74f, -0.42f}, {0.74f, -0.42f}}, 0.04f)));
    // The hook's arc ends at x = 0.1 - 0.36 = -0.26, exactly where the straight stem begins.
    const Figure cane =
        Bow({0.1f, 0.36f}, {0.36f, 0.36f}, 0, 180, 0.15f) | Line({{-0.26f, 0.36f}, {-0.26f, -0.76f}}, 0.15f);
    Drawing candy;
    candy.Solid(kWhite, cane);
    // Intersecting with the cane trims each slanted band to the cane's width.
    for (const float y : {-0.7f, -0.3f, 0.1f, 0.5f}) candy.Flat(kRed, cane & Box(0, y, 2, 0.09f).Turned(30));
    add("christmas_candy", candy);
}

// Adds the shared ring, cap and lever to a body. The sign is given around the origin and moved
// down by 0.22 here, but the body is used as it comes, so callers must already centre it at y =
// -0.22.
Drawing Grenade(const Color& color, const Figure& body, const Color& signColor, const Figure& sign) {
    return Drawing()
        .Solid(kGold, Ring(-0.36f, 0.64f, 0.17f, 0.035f))
        .Solid(color, body)
        .Solid(kSteel,
               Box(0, 0.56f, 0.2f, 0.15f, 0.04f) | Line({{0, 0.7f}, {0.42f, 0.62f}, {0.7f, 0.1f}}, 0.06f))
        .Flat(signColor, sign.Moved(0, -0.22f));
}

void AddGrenades(const IconWriter& add) {
    add("grenade_91",
        Grenade(kGold, Box(0, -0.22f, 0.46f, 0.64f, 0.2f), kOutline, Star(0, 0, 0.38f, 0.16f, 8)));
    add("grenade_92", Grenade(kGrey, Box(0, -0.22f, 0.52f, 0.64f, 0.08f), kWhite,
                              Disc(-0.2f, -0.06f, 0.18f) | Disc(0, 0.1f, 0.22f) | Disc(0.2f, -0.06f, 0.18f)));
    add("grenade_93", Grenade(kBlue, Disc(0, -0.22f, 0.64f), kWhite, Bolt(0.44f)));
}

Drawing Gem(const Color& color, int sides) {
    // With an inner radius of outer * cos(pi / sides), the star's notches fall on the midpoints of
    // a regular polygon's edges, so the star becomes that polygon. For 4 sides the inner radius is
    // 0.84 * 0.707 = 0.594, a square standing on a corner.
    const Figure cut = Star(0, 0, 0.84f, 0.84f * std::cos(eng::kPi / static_cast<float>(sides)), sides);
    return Drawing()
        .Solid(color.scaled(0.8f), cut)
        .Flat(kWhite.withAlpha(0.3f), Line({{0, 0}, {0, 0.8f}}, 0.015f).Around(sides))
        .Lit(color.scaled(1.15f), cut.Scaled(0.58f))
        .Flat(kWhite, Star(-0.24f, 0.28f, 0.22f, 0.05f, 4));
}

/// The icons on a match's reward cards.
void AddRewards(const IconWriter& add) {
    add("yaoshi_jin", Drawing().Solid(kGold, Key()));
    // Grown widens the half width to 0.42, so the mirrored pair at x = 0.45 keeps a gap of 0.06
    // between the two bars.
    const Figure ingot =
        Polygon({{-0.38f, -0.2f}, {0.38f, -0.2f}, {0.27f, 0.2f}, {-0.27f, 0.2f}}).Grown(0.04f);
    const auto stack = [&](const Color& metal) {
        return Drawing()
            .Solid(metal.scaled(0.88f), ingot.Moved(0.45f, -0.34f).Mirrored())
            .Solid(metal, ingot.Moved(0, 0.2f))
            .Flat(kWhite, Star(0.44f, 0.56f, 0.24f, 0.055f, 4));
    };
    add("wim_steel", stack(kSteel));
    add("wim_composite", stack(kGold));
    add("gem_01", Gem(kSteel, 4));
    // A gem gains a corner with each level.
    for (const auto& [word, color] : {std::pair("red", kRed), std::pair("yellow", kGold),
                                      std::pair("green", kGreen), std::pair("blue", kBlue)}) {
        // Levels are strings because they are pasted into the resource name as they stand: red
        // with "05_01" becomes gem_red05_01, cut with 8 sides.
        for (const auto& [level, sides] :
             {std::pair("02", 4), std::pair("03", 5), std::pair("04", 6), std::pair("05_01", 8)})
            add(fmt::format("gem_{}{}", word, level), Gem(color, sides));
    }
}

} // namespace

void MakeItemIcons(Package& package) {
    const IconWriter add{package, "ui/skinf/lobby"};
    AddMedicines(add);
    AddFood(add);
    AddGrenades(add);
    AddRewards(add);
}

} // namespace sample
