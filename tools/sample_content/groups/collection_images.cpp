#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"
#include "tools/sample_content/paint/figure.h"

#include <fmt/format.h>

/// The chest machine's gifts, the rankings' tabs and hall, and the deck's empty slot.
namespace sample {

namespace {

using namespace figure;
using namespace ink;

Drawing Gift(const eng::Color& paper, const eng::Color& ribbon) {
    Drawing gift;
    gift.Solid(paper, Box(0, -0.32f, 0.62f, 0.5f, 0.08f))
        .Solid(paper, Box(0, 0.22f, 0.74f, 0.17f, 0.07f))
        .Lit(ribbon, Box(0, -0.21f, 0.13f, 0.6f))
        .Solid(ribbon, Oval(0.3f, 0, 0.3f, 0.17f).Turned(25).Moved(0, 0.48f).Mirrored())
        .Solid(ribbon, Disc(0, 0.48f, 0.14f));
    return gift;
}

/// A pipe from the gift bar up into the rewards drawer.
Drawing Connector() {
    constexpr eng::Color kBrass{0.66f, 0.48f, 0.22f};
    Drawing pipe(192, 128, 2.0f / 128, 0.04f);
    pipe.Solid(kBrass, Line({{-1.7f, -0.45f}, {0.3f, -0.45f}, {0.75f, 0}, {0.75f, 1.3f}}, 0.24f))
        .Solid(kGold, Box(-1, -0.45f, 0.09f, 0.34f, 0.04f))
        .Solid(kGold, Box(0.75f, 0.55f, 0.34f, 0.09f, 0.04f));
    return pipe;
}

Drawing EmptyCard() {
    constexpr eng::Color kLine{0.42f, 0.48f, 0.58f, 0.8f};
    const Figure card = Box(0, 0, 0.6f, 0.92f, 0.1f);
    Drawing slot(192, 256, 2.0f / 256, 0.02f);
    slot.Flat({0.16f, 0.19f, 0.24f, 0.8f}, card)
        .Flat(kLine, card.Border(0.014f))
        .Flat(kLine.withAlpha(0.35f),
              Disc(0, 0.3f, 0.27f) | (Oval(0, -0.42f, 0.4f, 0.42f) & Box(0, 0, 1, 0.45f)))
        .Solid(kGold, Plus(0, -0.62f, 0.13f, 0.04f));
    return slot;
}

/// Wide viewports show only its middle band.
Drawing ThroneHall() {
    const Figure all = Box(0, 0, 2, 2);
    Drawing hall(800, 600, 2.0f / 600, 0.008f);
    hall.Gradient({0.2f, 0.16f, 0.34f}, {0.06f, 0.08f, 0.2f}, all);
    for (const float x : {-0.82f, 0.0f, 0.82f}) {
        const float half = x == 0 ? 0.36f : 0.17f, top = x == 0 ? 0.24f : 0.28f;
        const Figure window = Box(x, (top - 0.25f) / 2, half, (top + 0.25f) / 2) | Disc(x, top, half);
        hall.Glow({0.5f, 0.62f, 1, 0.28f}, window, 0.22f)
            .Gradient({0.95f, 0.66f, 0.5f}, {0.16f, 0.3f, 0.72f}, window)
            .Flat(kGold.scaled(0.7f).withAlpha(1), window.Border(0.012f) | (Box(x, 0, 0.006f, 1) & window));
    }
    hall.Gradient({0.1f, 0.09f, 0.18f}, {0.62f, 0.5f, 0.8f}, Box(0, -0.72f, 2, 0.34f))
        .Flat({0.5f, 0.1f, 0.17f},
              Polygon({{-0.3f, -0.38f}, {0.3f, -0.38f}, {0.85f, -1.05f}, {-0.85f, -1.05f}}));
    for (const float x : {0.53f, 1.14f}) {
        hall.Lit({0.36f, 0.34f, 0.5f}, Box(x, 0.3f, 0.065f, 0.72f).Mirrored())
            .Lit({0.72f, 0.56f, 0.26f}, Box(x, -0.4f, 0.095f, 0.035f, 0.012f).Mirrored());
    }
    return hall;
}

} // namespace

void MakeCollectionImages(Package& package) {
    int number = 0;
    for (const eng::Color& paper : {kGreen, kBlue, kViolet, kOrange, kRed}) {
        ++number;
        package.Image(fmt::format("ui/skinf/baoxiang_zengdian{:02}_normal.tga", number),
                      Gift(paper, kGold).Finish());
        package.Image(fmt::format("ui/skinf/baoxiang_zengdian{:02}_disabled.tga", number),
                      Gift(kGrey, kSteel).Finish());
    }
    number = 0;
    for (const Figure& emblem : {Bolt(0.85f), Star(0, 0, 0.88f, 0.4f), Skull(0.8f), Shield(0.8f)})
        package.Image(fmt::format("ui/skinf/skin_rank_icon{:02}_normal.tga", ++number),
                      Drawing().Solid(kCream, emblem).Finish());
    package.Image("ui/skinf/skin_baoxiang_connector.tga", Connector().Finish());
    package.ResourceImage("RivivOri/UI_v508/ui_v508_avatar_card_empty", EmptyCard().Finish());
    package.ResourceImage("RivivOri/UI_v511/ui_v511_bxh_throne_hall_stage", ThroneHall().Finish());
}

} // namespace sample
