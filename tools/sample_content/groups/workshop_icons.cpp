/*
 * Draws the icons of chests, keys, materials, card frames, poses and the fusion machine and stores
 * them under ui/skinf. MakeWorkshopIcons hands one IconWriter to five functions, which compose
 * Drawings from Figures and add them under names that are often built from tables. Layers are
 * painted in the order of the calls, so a later one covers an earlier one. The origin is the
 * middle of the icon, and a scale of 2 / height makes the height run from -1 to 1.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/icon_writer.h"
#include "tools/sample_content/paint/motifs.h"
#include "tools/sample_content/paint/symbols.h"

#include <fmt/format.h>

#include <array>
#include <cmath>
#include <utility>

namespace sample {

namespace {

using namespace figure;
using namespace ink;
using eng::Color;

Drawing ChestIcon(const Color& body, const Color& bands, bool open) {
    Drawing icon(192, 192, 2.0f / 192, 0.04f);
    motif::Chest(Stamp(icon), body, bands, open);
    return icon;
}

// The stone is placed by hand, 0.56 from the centre and turned by 40 degrees, so it does not
// follow if the shape of Key() changes.
Drawing KeyIcon(const Color& metal, const Color& stone) {
    return Drawing().Solid(metal, Key()).Lit(stone, Disc(0, 0.56f, 0.16f).Turned(40));
}

void AddChests(const IconWriter& add) {
    constexpr Color kBronze{0.84f, 0.5f, 0.26f}, kOlive{0.38f, 0.5f, 0.26f};
    constexpr struct {
        const char* code;
        Color body, bands;
        // Left out in the first six rows, which makes it false there. It adds jun_ to the name of
        // the key: huwei gives skin_baoxiang_yaoshi_jun_huwei_02, but jin gives
        // skin_baoxiang_yaoshi_jin_02.
        bool ofClass;
    } kChests[] = {{"jin", kGold, kOrange},         {"yin", kWhite, kSteel},
                   {"tong", kBronze, kCream},       {"mu", kWood, kGrey},
                   {"tie", kGrey, kSlate},          {"jun", kOlive, kGold},
                   {"huwei", kBlue, kGold, true},   {"zhongzhuang", kOrange, kSteel, true},
                   {"tuji", kViolet, kSteel, true}, {"shenghuazhuanjia", kGreen, kGold, true}};
    for (const auto& chest : kChests) {
        // The _02 and _close icons show the same closed chest, so it is drawn once.
        const Drawing closed = ChestIcon(chest.body, chest.bands, false);
        add(fmt::format("skin_baoxiang_{}_02", chest.code), closed);
        add(fmt::format("skin_baoxiang_{}_close", chest.code), closed);
        add(fmt::format("skin_baoxiang_{}_open", chest.code), ChestIcon(chest.body, chest.bands, true));
        add(fmt::format("skin_baoxiang_yaoshi_{}{}_02", chest.ofClass ? "jun_" : "", chest.code),
            KeyIcon(chest.body, chest.bands));
    }
    constexpr struct {
        const char* name;
        Color body, bands;
    } kSpecialChests[] = {
        {"christmas", kRed, kGreen}, {"hac_vu_tru", {0.18f, 0.12f, 0.36f}, kViolet}, {"wing", kSky, kWhite}};
    for (const auto& chest : kSpecialChests) {
        add(fmt::format("lobby/{}_chest", chest.name), ChestIcon(chest.body, chest.bands, false));
        add(fmt::format("lobby/{}_chest_open", chest.name), ChestIcon(chest.body, chest.bands, true));
        // The colours change places against the keys above: the metal takes the colour of the
        // bands and the stone that of the body, so christmas gets a green key with a red stone.
        add(fmt::format("lobby/{}_key", chest.name), KeyIcon(chest.bands, chest.body));
    }
    add("lobby/baoxiang_jin", ChestIcon(kGold, kOrange, false));
    add("lobby/skill_box", ChestIcon(kTeal, kCream, false));

    // The buttons that open one chest and ten.
    for (const auto& [number, count, face] : {std::tuple(1, "X1", kGreen), std::tuple(2, "X10", kOrange)}) {
        add(fmt::format("skin_baoxiang_icon0{}_normal", number),
            Drawing(160, 128, 2.0f / 128, 0.05f)
                .Solid(kGold, Box(0, 0, 1.18f, 0.92f, 0.36f))
                .Lit(face.scaled(0.85f), Box(0, 0, 1.08f, 0.82f, 0.28f))
                .Solid(kGold, Key().Turned(50).Scaled(0.62f).Moved(0, 0.4f))
                .Solid(kWhite, Lettering(count, 0.24f).Scaled(0.25f).Moved(0, -0.34f)));
    }
}

Drawing Book(const Color& cover, const Figure& emblem) {
    return Drawing()
        .Solid(kCream, Box(0.06f, -0.1f, 0.62f, 0.76f, 0.08f))
        .Solid(cover, Box(0, 0.06f, 0.66f, 0.76f, 0.1f))
        .Flat(kOutline.withAlpha(0.3f), Box(-0.54f, 0.06f, 0.1f, 0.74f))
        .Solid(kGold, emblem.Moved(0.1f, 0.08f));
}

// The intersection cuts the shackle off below 0.1 + lift, while the separate left leg stays put
// from -0.15 to 0.45. With lift 0 the right leg ends at 0.1, close to the top of the body at 0.08.
// With 0.17 it ends at 0.27 and hangs free, and the left leg still joins shackle and body.
Drawing Padlock(const Color& metal, float lift) {
    return Drawing()
        .Solid(kSteel, (Box(0, 0.2f + lift, 0.36f, 0.48f, 0.35f).Border(0.08f) & Box(0, 1 + lift, 1, 0.9f)) |
                           Box(-0.36f, 0.15f, 0.08f, 0.3f))
        .Solid(metal, Box(0, -0.38f, 0.62f, 0.46f, 0.14f))
        .Flat(kOutline, Taper({0, -0.28f}, {0, -0.56f}, 0.13f, 0.05f));
}

Drawing Bottle(const Color& liquid) {
    return Drawing()
        .Solid(kGold, Box(0, 0.68f, 0.2f, 0.17f, 0.06f))
        .Solid(kWhite, Box(0, -0.24f, 0.56f, 0.6f, 0.3f) | Box(0, 0.4f, 0.16f, 0.12f))
        .Lit(liquid, Box(0, -0.32f, 0.47f, 0.44f, 0.24f))
        .Flat(kWhite, Drop(0.24f).Moved(0, -0.3f));
}

void AddMaterials(const IconWriter& add) {
    const auto item = [&](std::string_view name, const Drawing& icon) {
        add(fmt::format("lobby/{}", name), icon);
    };
    // Modelled upright and turned part by part; the same -40 on each part keeps bit, body and
    // grooves aligned. Two items share the drawing.
    const Drawing drill = Drawing()
                              .Solid(kSteel, Roof(0, 0.05f, 0.3f, -1).Turned(-40))
                              .Solid(kOrange, Box(0, 0.44f, 0.36f, 0.38f, 0.12f).Turned(-40))
                              .Flat(kSlate, (Line({{-0.2f, -0.2f}, {0.22f, -0.1f}}, 0.025f) |
                                             Line({{-0.12f, -0.48f}, {0.14f, -0.4f}}, 0.025f))
                                                .Turned(-40));
    // The four discs of radius 0.19 overlap into a clover leaf, because the centres of neighbours
    // lie 0.34 apart and discs would just touch at 0.38.
    item("intensify_luck",
         Drawing().Solid(kGold, Gear(0.88f, 8)).Solid(kGreen, Disc(0.17f, 0.17f, 0.19f).Around(4)));
    item("intensify_lock", Padlock(kGold, 0));
    item("intensify_release", Padlock(kSky, 0.17f));
    item("intensify_notch", drill);
    item("gem_drill", drill);
    item("intensify_translation", Bottle(kOrange));
    item("intensify_abrasive", Drawing()
                                   .Solid(kViolet, Box(0, -0.1f, 0.74f, 0.36f, 0.12f).Turned(24))
                                   .Solid(kWhite, Star(-0.36f, 0.56f, 0.32f, 0.09f, 4)));
    item("wim_abrasive", Bottle(kPink));
    item("choujiang_jinbi",
         Drawing()
             .Solid(kRed, Oval(0, -0.26f, 0.72f, 0.6f) | Polygon({{0, 0.1f}, {0.42f, 0.8f}, {-0.42f, 0.8f}}))
             .Solid(kGold, Box(0, 0.36f, 0.3f, 0.07f, 0.06f) | Disc(0, -0.28f, 0.34f))
             .Flat(kOrange, Box(0, -0.28f, 0.11f, 0.11f, 0.02f)));
    item("pet_food01",
         Drawing()
             .Solid(kWood.scaled(1.2f), Cloud(0.68f).Moved(0, 0.22f))
             .Solid(kRed, Polygon({{-0.66f, 0}, {0.66f, 0}, {0.84f, -0.62f}, {-0.84f, -0.62f}}).Grown(0.04f))
             .Flat(kWhite, Heart(0.2f).Moved(0, -0.3f)));
    constexpr std::array kBossCovers{kRed, kBlue, kGreen, kViolet};
    for (std::size_t boss = 0; boss < kBossCovers.size(); ++boss)
        item(fmt::format("book_boss_0{}", boss + 1), Book(kBossCovers[boss], Skull(0.34f)));
    item("book_worldview01", Book(kTeal, Star(0, 0, 0.42f, 0.13f, 4)));
    item("skillbook_common", Book(kOrange.scaled(0.85f), Bolt(0.42f)));
    item("skillbook_currency", Book(kTeal, Star(0, 0, 0.4f, 0.18f)));
}

/// A frame around a field that is brightest at its centre.
Drawing Tile(int width, int height, const Color& rim, const Color& field) {
    const float halfWidth = static_cast<float>(width) / static_cast<float>(height);
    const Figure outline = Box(0, 0, halfWidth - 0.025f, 0.975f, 0.13f);
    Drawing tile(width, height, 2.0f / static_cast<float>(height), 0.022f);
    // The field lies 0.05 inside the outline, so the rim stays visible around it. The reach of the
    // glow follows the shorter half side: 1 - 0.08 = 0.92 for a square tile.
    return tile.Solid(rim, outline)
        .Gradient(field.scaled(0.2f), field.scaled(0.45f), outline.Grown(-0.05f))
        .Glow(field.withAlpha(0.6f), Disc(0, 0, 0.02f), std::min(halfWidth, 1.0f) - 0.08f);
}

/// A jewelled frame around the window that the portrait covers; a silhouette shows until it is rendered.
Drawing CardFrame(const Color& rim, const Color& field) {
    const Figure outline = Box(0, 0, 0.615f, 0.975f, 0.09f), window = Box(0.004f, -0.036f, 0.466f, 0.652f);
    const Figure corners =
        (Star(0.53f, 0.88f, 0.055f, 0.02f, 4) | Star(0.53f, -0.88f, 0.055f, 0.02f, 4)).Mirrored();
    Drawing card(208, 326, 2.0f / 326, 0.016f);
    // Painted from back to front. Ten wedges, each about 17 degrees wide, fill roughly half the
    // circle with rays, and the intersection clips them to the inner field. The window then covers
    // their middle, and the ornaments come last so that they lie on top of the rim.
    card.Solid(rim, outline)
        .Gradient(field.scaled(0.3f), field.scaled(0.75f), outline.Grown(-0.035f))
        .Flat(kWhite.withAlpha(0.1f),
              Polygon({{0, 0}, {-0.2f, 1.3f}, {0.2f, 1.3f}}).Around(10) & outline.Grown(-0.035f))
        .Solid(rim, window.Grown(0.022f))
        .Gradient(field.scaled(0.25f), field.scaled(0.5f), window)
        .Flat(kWhite.withAlpha(0.3f), Person(0.4f))
        .Flat(kCream, corners)
        .Solid(field, Star(0.55f, -0.036f, 0.075f, 0.04f, 4).Mirrored())
        .Solid(rim, Wings(3).Scaled(0.36f).Moved(0, 0.77f))
        .Solid(field, Star(0, 0.79f, 0.15f, 0.075f));
    return card;
}

void AddFrames(const IconWriter& add) {
    constexpr std::array kGrades{kGrey, kGreen, kBlue, kViolet, kOrange};
    for (std::size_t grade = 0; grade < kGrades.size(); ++grade)
        add(fmt::format("skin_common_weapon_bg0{}", grade + 1), Tile(96, 96, kGrades[grade], kGrades[grade]));
    for (int level = 1; level <= 20; ++level) {
        // The first test that holds wins, so the limits have to fall from 20 to 5: level 20 is
        // red, 15 to 19 orange, 10 to 14 violet, 5 to 9 blue and 1 to 4 green.
        const Color color = level >= 20   ? kRed
                            : level >= 15 ? kOrange
                            : level >= 10 ? kViolet
                            : level >= 5  ? kBlue
                                          : kGreen;
        add(fmt::format("skin_tooltips_level{:02}", level),
            Drawing(96, 48, 2.0f / 48, 0.09f)
                .Solid(color.scaled(0.8f), Box(0, 0, 1.86f, 0.86f, 0.6f))
                .Flat(kWhite, Lettering(fmt::format("+{}", level), 0.25f).Scaled(0.48f)));
    }
    for (const auto& [ending, rim, field] :
         {std::tuple("", kSteel, Color{0.4f, 0.75f, 1}), std::tuple("_hero", kGold, Color{0.9f, 0.5f, 1})}) {
        add(fmt::format("skin_avatarcard{}", ending), CardFrame(rim, field));
        add(fmt::format("skin_avatarcard_level{}", ending),
            Drawing(96, 40, 2.0f / 40, 0.1f)
                .Solid(rim, Box(0, 0, 2.25f, 0.86f, 0.8f))
                .Lit(field.scaled(0.5f), Box(0, 0, 2.05f, 0.66f, 0.62f)));
    }
}

/// The poses of the card workshop, distinguished by the arms.
void AddPoses(const IconWriter& add) {
    // Degrees by which the two arms are turned from the horizontal. {205, -25} is symmetrical, as
    // 180 - 205 = -25, and {180, 0} stretches both arms out level. The position in the list
    // becomes the number in the name, 00 to 08, so reordering the rows renames the poses.
    constexpr glm::vec2 kArmAngles[] = {{205, -25}, {200, 50}, {130, 50},  {180, 0}, {120, -20},
                                        {160, 60},  {235, 10}, {140, -50}, {110, 70}};
    for (int pose = 0; const glm::vec2& angles : kArmAngles) {
        const Figure arm = Line({{0, 0}, {0.72f, 0}}, 0.1f);
        // Each foot stands 0.16, 0.26 or 0.36 from the middle, repeating every three poses.
        const float stride = 0.16f + 0.1f * static_cast<float>(pose % 3);
        Drawing icon(96, 96, 2.0f / 96, 0.05f);
        // The arms turn about the origin first and are then moved to the shoulders; the other
        // order would swing them round the middle of the icon.
        icon.Solid(kSky, (arm.Turned(angles.x) | arm.Turned(angles.y)).Moved(0, -0.14f) |
                             Box(0, -0.28f, 0.2f, 0.24f, 0.1f) |
                             Line({{0.08f, -0.45f}, {stride, -0.82f}}, 0.1f).Mirrored());
        motif::HeroHead(Stamp(icon, 0, 0.42f, 0.52f), kOrange);
        add(fmt::format("skin_avatarroom_custom_0{}", pose++), icon);
    }
}

void AddMachines(const IconWriter& add) {
    Drawing altar(256, 256, 2.0f / 256, 0.012f);
    // The box has a half size of 9 and the picture one of 1, so the background fills the icon
    // without a visible edge.
    altar.Gradient({0.08f, 0.08f, 0.14f}, {0.14f, 0.13f, 0.24f}, Box(0, 0, 9, 9))
        .Glow(kViolet.withAlpha(0.4f), Disc(0, 0, 0.1f), 0.9f);
    // The figures are united before painting, so the translucent violet is not laid on twice where
    // they meet. The tips of the star reach 0.74, the radius of the inner ring.
    altar.Flat(kViolet.withAlpha(0.4f), Ring(0, 0, 0.84f, 0.008f) | Ring(0, 0, 0.74f, 0.004f) |
                                            Star(0, 0, 0.74f, 0.43f, 6).Border(0.004f));
    add("skin_hecheng_bg01", altar);
    const Drawing socket =
        Drawing().Solid(kSteel, Gear(0.92f, 6)).Solid(kSlate.scaled(0.7f), Disc(0, 0, 0.6f));
    add("skin_hecheng_icon02_01", socket);
    // The two clamps that hold the weapon in the fusion machine.
    for (const auto& [number, turn] : {std::pair(1, 0.0f), std::pair(2, 180.0f)}) {
        const Figure jaw = Line({{0.16f, 0.82f}, {-0.14f, 0.6f}, {-0.14f, -0.6f}, {0.16f, -0.82f}}, 0.1f);
        add(fmt::format("skin_guazai_icon_gate0{}", number),
            Drawing(64, 160, 2.0f / 160, 0.03f)
                .Solid(kSteel.scaled(0.8f), jaw.Turned(turn))
                .Solid(kGold, Box(-0.14f, 0, 0.17f, 0.3f, 0.08f).Turned(turn))
                .Lit(kSky, Box(-0.14f, 0, 0.06f, 0.2f, 0.05f).Turned(turn)));
    }
    add("skin_hecheng_icon04", Padlock(kGrey, 0));
    for (const auto& [name, word, color] :
         {std::tuple("success", "UP", kOrange), std::tuple("shengji", "EXP", kBlue)}) {
        add(fmt::format("skin_hecheng_{}_01", name),
            Drawing(192, 192, 2.0f / 192, 0.035f)
                .Solid(kGold, Star(0, 0, 0.95f, 0.72f, 12))
                .Lit(color, Disc(0, 0, 0.66f))
                .Solid(kWhite, Lettering(word, 0.24f).Scaled(0.22f)));
    }
    for (int frame = 1; frame <= 7; ++frame) {
        // Dividing by 8 leaves out both ends, where the sine is 0 and nothing would show: frame 1
        // has an alpha of 0.38, frame 4 the full 1 and frame 7 again 0.38. Meanwhile the ring
        // grows from 0.1 to 0.7, and the stars fly 0.1 ahead of it.
        const float time = static_cast<float>(frame) / 8;
        const Color light = kWhite.withAlpha(std::sin(eng::kPi * time));
        add(fmt::format("skin_hecheng_icon10_0{}", frame),
            Drawing()
                .Glow(light, Ring(0, 0, 0.8f * time, 0.02f), 0.25f)
                .Flat(light, Star(0, 0.1f + 0.8f * time, 0.14f, 0.035f, 4).Around(8)));
    }
}

} // namespace

void MakeWorkshopIcons(Package& package) {
    const IconWriter add{package, "ui/skinf"};
    AddChests(add);
    AddMaterials(add);
    AddFrames(add);
    AddPoses(add);
    AddMachines(add);
}

} // namespace sample
