/*
 * Paints the pictures for the chest machine, the rankings and an empty card slot, and stores them
 * in the package. Painters for stretched panels use Panel, which takes places as fractions of the
 * image and converts them to pixels around its centre; the others use Drawing with a scale of
 * their own. Layers cover one another in the order of the calls, and Finish then gives the image
 * to store.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"
#include "tools/sample_content/paint/figure.h"
#include "tools/sample_content/paint/symbols.h"

#include <fmt/format.h>

#include <string_view>

/// The chest machine, the rankings' tabs, backdrop and hall, and the deck's empty slot.
namespace sample {

namespace {

using namespace figure;
using namespace ink;

constexpr eng::Color kBrass{0.66f, 0.48f, 0.22f};

/// An image that the screen stretches over a panel, painted in the panel's own fractions.
class Panel : public Drawing {
public:
    // The scale of 1 makes one unit a pixel, where most drawings below pass 2 / height and so span
    // two units from bottom to top.
    Panel(int width, int height)
        : Drawing(width, height, 1, 1.5f), _size(static_cast<float>(width), static_cast<float>(height)) {}

    /// From the lower left to the upper right corner; `round` is in pixels.
    Figure Area(glm::vec2 min, glm::vec2 max, float round) const {
        // Box takes a centre and half extents. In the 360 x 440 chamber, the area from (0.14,
        // 0.912) to (0.86, 0.975) is centred at (0, 195.1) with half extents of 129.6 and 13.9.
        const glm::vec2 center = At((min + max) / 2.0f), half = (max - min) / 2.0f * _size;
        return Box(center.x, center.y, half.x, half.y, round);
    }
    // The origin is the middle of the image and y points up, so the fraction (0, 0) becomes (-180,
    // -220) in a 360 x 440 panel.
    glm::vec2 At(glm::vec2 fraction) const { return (fraction - 0.5f) * _size; }

    /// Dark blue steel in a brass rim, from the lower edge up to `top`.
    Panel& Housing(float top = 1) {
        // The outline starts 2 pixels inside the area, so that the dark rim grown by 2 ends at the
        // area's edge. Counted from that edge, the brass then shows from 2 to 5 pixels, a dark
        // line from 5 to 6 and the steel from 6 inwards. Each layer covers the middle of the one
        // before, so the order matters.
        const Figure outline = Area({0, 0}, {1, top}, 12).Grown(-2);
        Flat(kOutline, outline.Grown(2))
            .Gradient(kBrass.scaled(0.8f), kGold.scaled(0.9f), outline)
            .Flat(kOutline, outline.Grown(-3))
            .Gradient({0.11f, 0.13f, 0.2f}, {0.22f, 0.26f, 0.38f}, outline.Grown(-4));
        return *this;
    }
    // The brass goes down first and 1.5 pixels larger, so the dark filling leaves it visible as a
    // thin rim.
    Panel& Recess(const Figure& area) {
        Flat(kBrass, area.Grown(1.5f)).Gradient({0.08f, 0.09f, 0.15f}, {0.04f, 0.05f, 0.09f}, area);
        return *this;
    }
    /// One on each side.
    Panel& Rivets(glm::vec2 right) {
        // Mirrored adds the left rivet, which works because x = 0 is the middle: 0.93 of a 360
        // pixel width gives 154.8 and -154.8.
        const glm::vec2 center = At(right);
        Solid(kGold, Disc(center.x, center.y, 3).Mirrored());
        return *this;
    }

private:
    // Needed only while painting: the painters return a plain Drawing, which leaves this member
    // behind.
    glm::vec2 _size;
};

/// The title, a lit window with the chest's pedestal, and the well of the two counters.
Drawing Chamber() {
    Panel chamber(360, 440);
    // Used three times below: as a recess, as the area of the coloured gradient that covers the
    // recess's dark filling but not its rim, and to clip the rays. The rays are 260 long and the
    // window is about 320 x 224, so without the clipping they would run over the housing.
    const Figure window = chamber.Area({0.055f, 0.385f}, {0.945f, 0.895f}, 22);
    const float middle = chamber.At({0.5f, 0.63f}).y, floor = chamber.At({0.5f, 0.445f}).y;
    chamber.Housing()
        .Recess(chamber.Area({0.14f, 0.912f}, {0.86f, 0.975f}, 12))
        .Recess(chamber.Area({0.42f, 0.09f}, {0.638f, 0.275f}, 8))
        .Recess(window)
        .Rivets({0.93f, 0.945f})
        .Rivets({0.93f, 0.05f})
        .Gradient({0.4f, 0.2f, 0.6f}, {0.08f, 0.12f, 0.36f}, window)
        .Flat(kCream.withAlpha(0.07f),
              Polygon({{0, 0}, {-34, 260}, {34, 260}}).Around(12).Moved(0, middle) & window)
        .Solid(kBrass, Oval(0, floor - 6, 118, 17))
        .Solid(kGold, Oval(0, floor + 2, 104, 14));
    return chamber;
}

Drawing RewardsDrawer() {
    Panel drawer(400, 440);
    return drawer.Housing()
        .Recess(drawer.Area({0.3f, 0.912f}, {0.74f, 0.972f}, 12))
        .Recess(drawer.Area({0.11f, 0.158f}, {0.93f, 0.888f}, 8))
        .Rivets({0.94f, 0.945f})
        .Rivets({0.94f, 0.05f})
        .Solid(kBrass, drawer.Area({0.045f, 0.36f}, {0.07f, 0.68f}, 5));
}

/// The top stays clear, because the chamber and the list reach over it.
Drawing GiftBar() {
    Panel bar(512, 168);
    const glm::vec2 prize = bar.At({0.915f, 0.606f});
    // The housing ends at 0.885 of 168 pixels, which leaves about 19 pixels unpainted above it.
    return bar.Housing(0.885f)
        .Recess(bar.Area({0.083f, 0.56f}, {0.855f, 0.652f}, 6))
        .Rivets({0.965f, 0.11f})
        .Solid(kGold, Star(prize.x, prize.y, 19, 9));
}

Drawing ChestDrawer() {
    Panel drawer(224, 96);
    const glm::vec2 handle = drawer.At({0.87f, 0.66f});
    drawer.Housing()
        .Glow(kSky.withAlpha(0.3f), Disc(0, handle.y, 2), 30)
        .Solid(kBrass, Box(handle.x, handle.y, 3, 14, 3).Mirrored());
    return drawer;
}

/// The face of a small button, a label or a bar.
Drawing Strip(const eng::Color& color) {
    Panel strip(96, 32);
    const Figure outline = strip.Area({0, 0}, {1, 1}, 4);
    return strip.Gradient(color.scaled(0.62f), color, outline)
        .Flat(kWhite.withAlpha(0.12f), strip.Area({0.02f, 0.56f}, {0.98f, 0.94f}, 3));
}

/// Low in contrast, because it shows only between the panels and faintly through them.
Drawing RankingBackdrop() {
    // Two units span the height, so y runs from -1 to 1 and x to about 1.78 on either side; the
    // box with half extents of 2 covers it all. The glow and the rays start at y = 1.1, just above
    // the upper edge.
    Drawing backdrop(640, 360, 2.0f / 360, 0.01f);
    return backdrop.Gradient({0.06f, 0.07f, 0.16f}, {0.2f, 0.17f, 0.4f}, Box(0, 0, 2, 2))
        .Glow(kGold.withAlpha(0.3f), Disc(0, 1.1f, 0.1f), 1.3f)
        .Flat(kCream.withAlpha(0.06f),
              Polygon({{0, 0}, {-0.25f, 3.2f}, {0.25f, 3.2f}}).Around(20).Moved(0, 1.1f))
        .Flat(kGold.withAlpha(0.3f), Wings(3).Scaled(0.6f).Moved(-0.9f, -0.2f));
}

void AddChestMachine(Package& package) {
    const auto add = [&](std::string_view name, const Drawing& drawing) {
        package.Image(fmt::format("ui/skinf/skin_{}.tga", name), drawing.Finish());
    };
    add("baoxiang_bg01", Chamber());
    add("baoxiang_bg02", RewardsDrawer());
    add("baoxiang_zengdiankuang", GiftBar());
    add("baoxiang_drawer", ChestDrawer());
    add("common_select_box_down", Strip({0.76f, 0.2f, 0.2f}));
    add("common_select_box_normal", Strip({0.1f, 0.12f, 0.18f}));
    add("hecheng_bg04_bar02", Strip(kOrange));
    add("menu_2_mail_new2", Strip(kGreen.scaled(0.8f)));
    add("hecheng_success_03",
        Drawing(192).Glow(kWhite, Disc(0, 0, 0.6f), 0.38f).Flat(kWhite, Star(0, 0, 1, 0.4f, 16)));
}

Drawing Gift(const eng::Color& paper, const eng::Color& ribbon) {
    Drawing gift;
    // One loop of the bow is turned and lifted before Mirrored makes the other, so the two lean
    // symmetrically. The knot comes last and covers the place where they meet.
    gift.Solid(paper, Box(0, -0.32f, 0.62f, 0.5f, 0.08f))
        .Solid(paper, Box(0, 0.22f, 0.74f, 0.17f, 0.07f))
        .Lit(ribbon, Box(0, -0.21f, 0.13f, 0.6f))
        .Solid(ribbon, Oval(0.3f, 0, 0.3f, 0.17f).Turned(25).Moved(0, 0.48f).Mirrored())
        .Solid(ribbon, Disc(0, 0.48f, 0.14f));
    return gift;
}

/// A pipe from the gift bar up into the rewards drawer.
Drawing Connector() {
    Drawing pipe(192, 128, 2.0f / 128, 0.04f);
    // The visible area is 3 units wide and 2 high. The line starts at x = -1.7 and ends at y =
    // 1.3, both outside it, so the pipe is cut off by the edges and shows no ends.
    pipe.Solid(kBrass, Line({{-1.7f, -0.45f}, {0.3f, -0.45f}, {0.75f, 0}, {0.75f, 1.3f}}, 0.24f))
        .Solid(kGold, Box(-1, -0.45f, 0.09f, 0.34f, 0.04f))
        .Solid(kGold, Box(0.75f, 0.55f, 0.34f, 0.09f, 0.04f));
    return pipe;
}

Drawing EmptyCard() {
    constexpr eng::Color kLine{0.42f, 0.48f, 0.58f, 0.8f};
    const Figure card = Box(0, 0, 0.6f, 0.92f, 0.1f);
    Drawing slot(192, 256, 2.0f / 256, 0.02f);
    // The figure is a disc for the head and an oval for the shoulders. The oval reaches down to
    // -0.84, but the box cuts it at -0.45, which keeps the place of the plus sign at -0.62 free.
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
    // A window is a box from y = -0.25 up to `top`, with a disc as its arch. The middle one ends
    // at 0.24 + 0.36 = 0.6, the outer ones at 0.28 + 0.17 = 0.45.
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
    // The pillars stand in the gaps between the windows, which end at 0.36 and run from 0.65 to
    // 0.99. They are painted after the floor, because their feet reach slightly below its far edge
    // at -0.38.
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
        // Counted up before use, so green is 01 and red is 05. The disabled picture is the same
        // grey gift for each number.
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
    AddChestMachine(package);
    package.ResourceImage("RivivOri/UI_v511/ui_v511_bxh_panel_backdrop", RankingBackdrop().Finish());
    package.Image("ui/skinf/skin_baoxiang_connector.tga", Connector().Finish());
    package.ResourceImage("RivivOri/UI_v508/ui_v508_avatar_card_empty", EmptyCard().Finish());
    package.ResourceImage("RivivOri/UI_v511/ui_v511_bxh_throne_hall_stage", ThroneHall().Finish());
}

} // namespace sample
