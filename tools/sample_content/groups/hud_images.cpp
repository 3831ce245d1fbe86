/*
 * Draws the images of the in-game display: digits, score frames, mode symbols, kill icons, scope
 * lenses and the result screen. Most are flat drawings made of figures, while the weapon icons are
 * rendered from the weapon meshes. The small helpers return or extend a Drawing, so calls can be
 * chained, and the Make functions finish the drawings and store them by name. These functions
 * share nothing but the package they write to. Drawings use either canvas units, through Sized, or
 * a canvas that is 2 units high, so the numbers of one kind do not fit the other.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"
#include "tools/sample_content/paint/rasterizer.h"
#include "tools/sample_content/paint/symbols.h"
#include "tools/sample_content/weapons/armoury.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <string>

namespace sample {

namespace {

using namespace figure;
using namespace ink;
using eng::Color;
using glm::vec2;

constexpr Color kPanel{0.11f, 0.13f, 0.18f}, kTeamBlue{0.1f, 0.46f, 0.9f}, kTeamRed{0.84f, 0.17f, 0.19f};

void AddIngame(Package& package, std::string_view name, const Drawing& drawing) {
    package.Image(fmt::format("ui/ingamef/skin_ingame_{}.tga", name), drawing.Finish());
}

/// A drawing whose units are those of the canvas, for an image of that size.
Drawing Sized(float width, float height) {
    // Draws two pixels per unit, but fewer where the longer side would exceed 512 pixels. A 96 by
    // 96 canvas becomes 192 by 192 pixels, while one 340 wide gets about 1.5 pixels per unit.
    // Passing the inverse as the unit size keeps coordinates independent of this choice.
    const float pixels = std::min(2.0f, 512 / std::max(width, height));
    return {static_cast<int>(width * pixels), static_cast<int>(height * pixels), 1 / pixels, 1.4f};
}

// Layers three copies of one outline: the rim shows for 2 units, a dark line for the next 0.8, and
// the fill takes the rest. It draws into the given drawing and returns that same object, so the
// caller has to keep it alive. The widths are in canvas units and suit only drawings from Sized.
Drawing& Plate(Drawing& drawing, const Color& fill, const Figure& outline, const Color& rim = kGold) {
    return drawing.Solid(rim, outline).Flat(kOutline, outline.Grown(-2)).Lit(fill, outline.Grown(-2.8f));
}

Drawing PlateOf(float width, float height, const Color& fill, float round, const Color& rim = kGold) {
    Drawing drawing = Sized(width, height);
    // The outline stays 2 units away from the canvas edge. The local drawing is returned by value,
    // so the reference from Plate is copied before the local ends.
    return Plate(drawing, fill, Box(0, 0, width / 2 - 2, height / 2 - 2, round), rim);
}

// Puts the characters in equal cells from left to right, so a digit's value is also the index of
// its cell. Cells are three quarters as wide as high: a height of 64 gives 48 pixels, and ten
// digits fill 480 by 64. The height should be divisible by 4, as the integer division would
// otherwise make the pixel cells narrower than the unit cells and the glyphs would drift.
Drawing DigitStrip(std::string_view characters, int cellHeight, const Color& low, const Color& high) {
    const int cells = static_cast<int>(characters.size());
    constexpr float kCellHeight = 3.0f, kCellWidth = kCellHeight * 0.75f;
    Drawing strip(cellHeight * 3 / 4 * cells, cellHeight, kCellHeight / static_cast<float>(cellHeight), 0);
    // Centre of the first cell, with the strip centred on 0. Ten cells of 2.25 units start at
    // -10.125 and end at 10.125.
    float x = -kCellWidth * static_cast<float>(cells - 1) / 2;
    for (const char character : characters) {
        const Figure glyph = Glyph(character, 0.235f).Moved(x, 0);
        // The grown copy underneath serves as the outline, since the strip is drawn with flat
        // layers.
        strip.Flat(kOutline, glyph.Grown(0.17f)).Gradient(low, high, glyph);
        x += kCellWidth;
    }
    return strip;
}

void MakeDigits(Package& package) {
    AddIngame(package, "b01_number0_9", DigitStrip("0123456789", 64, kWhite.scaled(0.9f), kWhite));
    // The colon follows the digits as cell 10, so the cells of the digits stay where they are in
    // the other strips.
    AddIngame(package, "s_number0_9", DigitStrip("0123456789:", 64, kWhite, kWhite));
    // The countdown is drawn at a quarter of the screen height.
    AddIngame(package, "countdown0_9", DigitStrip("0123456789", 256, kGold, kWhite));
    AddIngame(package, "kill_number0_9", DigitStrip("0123456789", 64, kOrange, kCream));
    AddIngame(package, "kill_x", Drawing(64).Solid(kGold, Glyph('X', 0.26f).Scaled(0.8f)));
}

/// A score wing on each side of a clock, below the position of the mode's crest.
Drawing ScoreFrame(float width, float height, float scoreX, float scoreY, const Color& left,
                   const Color& right) {
    Drawing frame = Sized(width, height);
    // The connecting bar ends at the centres of the wings. It is drawn first, so the wings cover
    // its ends.
    Plate(frame, kPanel, Box(0, scoreY - 2, scoreX, 11, 6), kSteel);
    Plate(frame, left, Box(-scoreX, scoreY, 42, 24, 14));
    Plate(frame, right, Box(scoreX, scoreY, 42, 24, 14));
    return frame;
}

Drawing& ClockDome(Drawing& frame, float crestY) {
    // The disc and the box are joined before plating, so one rim runs round both and no line
    // crosses the place where they meet.
    return Plate(frame, kPanel, Disc(0, crestY, 27) | Box(0, -20, 56, 16, 12));
}

void MakeScoreFrames(Package& package) {
    // The first colour is the left wing: here red is left and blue is right. The wings reach 119 +
    // 42 = 161 units from the centre, inside the half width of 170.
    Drawing teams = ScoreFrame(340, 102, 119, 0, kTeamRed, kTeamBlue);
    AddIngame(package, "mod_bg01", ClockDome(teams, 21));
    Drawing solo = ScoreFrame(352, 97, 122, 0, kViolet.scaled(0.7f), kTeamBlue);
    AddIngame(package, "jianmie_bg01", ClockDome(solo, 19));
    Drawing infection = ScoreFrame(420, 90, 96, 8, kTeamBlue, kGreen.scaled(0.6f));
    // This frame has its own, smaller dome instead of ClockDome, because its crest is part of the
    // image.
    Plate(infection, kPanel, Disc(0, 14, 23) | Box(0, -16, 54, 16, 12)).Solid(kLime, Skull(14).Moved(0, 16));
    AddIngame(package, "mod_bg02", infection);
    Drawing raid = ScoreFrame(244, 96, 78, 0, kTeamRed.scaled(0.7f), kViolet.scaled(0.6f));
    AddIngame(package, "pve_bg", ClockDome(raid, 17).Solid(kCream, Skull(15).Moved(-82, 0)));

    // Both teams get the same four images, which differ only in name and colour.
    for (const auto& [team, color] : {std::pair("red", kTeamRed), std::pair("blue", kTeamBlue)}) {
        Drawing medallion = Sized(96, 96);
        AddIngame(package, fmt::format("{}bg01", team),
                  Plate(medallion, color, Disc(0, 0, 39), kSteel)
                      .Flat(kWhite.withAlpha(0.22f), Ring(0, 0, 31, 0.8f)));
        AddIngame(package, fmt::format("timebg_{}", team), PlateOf(94, 34, color.scaled(0.45f), 14, color));
        AddIngame(package, fmt::format("timebg_{}row01", team), Sized(118, 30).Lit(color, Box(0, 0, 59, 10)));
        // The drop is turned upside down to make a map pin with its point at the bottom.
        AddIngame(package, fmt::format("timebg_{}icon_01", team),
                  Drawing()
                      .Solid(color, Drop(0.52f).Turned(180).Moved(0, 0.14f))
                      .Flat(kWhite, Disc(0, 0.32f, 0.14f)));
    }
    AddIngame(package, "zhandianbg",
              Sized(336, 47).Solid(kSteel, Box(0, 0, 160, 14, 8)).Flat(kPanel, Box(0, 0, 158, 12, 6)));
    Drawing center = Sized(132, 73);
    AddIngame(package, "zhandianbg01", Plate(center, kPanel, Disc(0, 9, 25) | Box(0, -20, 52, 14, 11)));
    AddIngame(package, "timebg_light",
              Drawing()
                  .Glow(kGold, Ring(0, 0, 0.84f, 0.03f), 0.14f)
                  .Glow(kGold.withAlpha(0.5f), Disc(0, 0, 0.3f), 0.6f));
    AddIngame(package, "timeicon_bg",
              Sized(42, 18).Flat(kGold, Ring(0, 0, 6.8f, 1.1f) | Line({{0, 4}, {0, 0}, {3, -1.6f}}, 0.9f)));
    AddIngame(package, "mod_duoqibg", PlateOf(224, 32, kPanel, 12));
    AddIngame(package, "progress_bg", PlateOf(256, 32, kPanel, 12));
    // Nearly white, since the HUD tints it with a team's colour.
    AddIngame(package, "progress", Sized(240, 20).Lit(kWhite.scaled(0.74f), Box(0, 0, 120, 10, 8)));
}

// The sword is drawn upright and turned about the origin. It returns the drawing it was given, so
// a nested call with the opposite angle adds a second sword across the first.
Drawing& Sword(Drawing& drawing, float turn) {
    return drawing
        .Solid(
            kSteel,
            Polygon({{0, 1}, {-0.14f, 0.78f}, {-0.14f, -0.4f}, {0.14f, -0.4f}, {0.14f, 0.78f}}).Turned(turn))
        .Solid(kGold,
               (Line({{-0.28f, -0.44f}, {0.28f, -0.44f}}, 0.07f) | Line({{0, -0.44f}, {0, -0.86f}}, 0.08f))
                   .Turned(turn));
}

Drawing Flag(const Color& cloth) {
    return Drawing(96)
        .Solid(cloth, Polygon({{-0.5f, 0.78f},
                               {0.1f, 0.66f},
                               {0.82f, 0.7f},
                               {0.52f, 0.28f},
                               {0.82f, -0.16f},
                               {0.1f, -0.2f},
                               {-0.5f, -0.08f}}))
        .Solid(kGold, Line({{-0.58f, 0.8f}, {-0.58f, -0.82f}}, 0.09f));
}

Drawing Chest(float size) {
    // Scales each part about the origin, so the chest keeps its proportions at every size. At 1.04
    // the lid has a half width of about 0.89 and still fits the canvas.
    const auto sized = [=](const Figure& figure) { return figure.Scaled(size); };
    return Drawing()
        .Solid(kWood, sized(Box(0, -0.34f, 0.82f, 0.38f, 0.08f)))
        .Solid(kWood.scaled(1.15f), sized(Box(0, 0.1f, 0.86f, 0.6f, 0.45f) & Box(0, 0.55f, 1, 0.5f)))
        .Lit(kGold, sized(Box(0.52f, -0.04f, 0.1f, 0.68f).Mirrored()))
        .Solid(kGold, sized(Box(0, 0, 0.19f, 0.23f, 0.07f)))
        .Flat(kOutline, sized(Disc(0, 0, 0.07f)));
}

Drawing Monster(const Color& skin, const Color& eyes, bool horns) {
    Drawing face;
    // Horns come before the head, which then hides their roots.
    if (horns) face.Solid(kCream, Taper({0.42f, 0.3f}, {0.72f, 0.78f}, 0.18f, 0.02f).Mirrored());
    return face.Solid(skin, Box(0, -0.1f, 0.62f, 0.6f, 0.42f))
        .Solid(eyes, Polygon({{0.12f, -0.02f}, {0.46f, 0.2f}, {0.4f, -0.1f}}).Mirrored())
        .Flat(kOutline, Box(0, -0.42f, 0.34f, 0.1f, 0.08f))
        .Flat(kWhite, Polygon({{0.1f, -0.32f}, {0.19f, -0.5f}, {0.28f, -0.32f}}).Mirrored());
}

Drawing KillMedal(const Color& metal, const Color& field, int feathers) {
    Drawing medal;
    // Zero feathers means a medal without wings. Wings go behind the shield, so they are drawn
    // first.
    if (feathers > 0) medal.Solid(metal, Wings(feathers));
    return medal.Solid(metal, Shield(0.68f))
        .Lit(field, Shield(0.54f))
        .Solid(kWhite, Skull(0.32f).Moved(0, 0.04f));
}

void MakeSymbols(Package& package) {
    Drawing swords;
    AddIngame(package, "tuanzhan", Sword(Sword(swords, 42), -42));
    AddIngame(package, "duobao", Chest(0.78f));
    AddIngame(package, "baoxiangicon", Chest(1.04f));
    // The hole is subtracted from the pin, so the background shows through it, whereas the pins of
    // the teams have a white disc painted there.
    AddIngame(package, "zhandian",
              Drawing().Solid(kGold, Drop(0.62f).Turned(180).Moved(0, -0.04f) - Disc(0, 0.17f, 0.18f)));
    AddIngame(package, "duoqi", Flag(kGold));
    AddIngame(package, "jianmie_icon1",
              Drawing()
                  .Solid(kRed, Ring(0, 0, 0.66f, 0.06f) | Line({{0, 0.6f}, {0, 0.84f}}, 0.06f).Around(4))
                  .Solid(kWhite, Skull(0.44f)));
    // The three names share one picture.
    for (const char* name : {"boss01_lv1_normal", "boss_icon01", "pve_icon01"})
        AddIngame(package, name, Monster(kRed, kGold, true));
    AddIngame(package, "zombie_icon1", Monster(kGreen, kGold, false));
    AddIngame(package, "zombie_icon2", Monster(kViolet, kLime, false));
    AddIngame(package, "zombie_icon3", Monster(kGrey, kRed, true));
    AddIngame(package, "zombie_hero",
              Drawing().Solid(kBlue, Shield(0.8f)).Solid(kGold, Star(0, 0.04f, 0.46f, 0.2f)));
    AddIngame(package, "e",
              Drawing(64)
                  .Solid(kWhite, Box(0, 0, 0.86f, 0.86f, 0.24f))
                  .Flat(kOutline, Glyph('E', 0.2f).Scaled(0.46f)));
    // The arc stops at 360 degrees, at the point (0.56, 0), and the triangle sits on that end as
    // an arrowhead pointing along the turn.
    AddIngame(package, "fangun01",
              Drawing().Solid(kSky, Bow({0, 0}, {0.56f, 0.56f}, 60, 360, 0.14f) |
                                        Polygon({{0.22f, -0.04f}, {0.9f, -0.04f}, {0.6f, 0.42f}})));
    AddIngame(package, "kill_icon1", KillMedal({0.88f, 0.58f, 0.34f}, kSlate, 0));
    AddIngame(package, "kill_icon2", KillMedal(kSteel, kTeamBlue, 2));
    AddIngame(package, "kill_icon3", KillMedal(kGold, kTeamRed, 4));
    AddIngame(package, "kill_fuchou",
              Drawing()
                  .Solid(kRed, Star(0, 0, 0.92f, 0.6f, 9))
                  .Lit(kOrange, Disc(0, 0, 0.56f))
                  .Solid(kWhite, Skull(0.42f)));

    // The three families of file names do not use the same word for each owner: the third is hui
    // in two of them and touming in the icons. Hence a name for each family.
    constexpr struct {
        const char *title, *marker, *station;
        Color color;
    } kOwners[] = {
        {"blue", "blue", "blue", kBlue}, {"red", "red", "red", kRed}, {"hui", "touming", "hui", kSteel}};
    for (const auto& owner : kOwners) {
        AddIngame(package, fmt::format("title02_{}qi", owner.title), Flag(owner.color));
        AddIngame(package, fmt::format("icon_{}qi", owner.marker), Flag(owner.color));
        package.Image(fmt::format("ui/ingamef/zhandian_smallmapicon_{}.tga", owner.station),
                      Drawing(64)
                          .Solid(kWhite, Disc(0, 0, 0.88f))
                          .Lit(owner.color, Disc(0, 0, 0.72f))
                          .Flat(kWhite, Star(0, 0, 0.52f, 0.22f))
                          .Finish());
    }
}

/// A white side view with the barrel to the right, as large as fits.
eng::Bitmap KillIcon(std::string_view family) {
    constexpr int kWidth = 112, kHeight = 64, kSamples = 3;
    // The order matters here: the turns come before the bounds are measured, and the bounds are
    // read before the shape is moved into the mesh.
    Shape weapon = Weapon(family, 1);
    // An upright bow would be a thin line in such a wide, low image.
    if (family == "bow") weapon.Turn({55, 0, 0});
    if (family == "crossbow") weapon.Turn({0, 0, 60});
    glm::vec3 low(1e9f), high(-1e9f);
    for (const glm::vec3& position : weapon.positions) {
        low = glm::min(low, position);
        high = glm::max(high, position);
    }
    const glm::vec3 center = (low + high) / 2.0f;
    // Length runs along z and is converted to the height it needs at this aspect ratio; the larger
    // demand wins. A weapon 7 long and 1 high needs 7 * 64 / 112 = 4, which gives a half height of
    // 2.08 and a half width of 3.64. Using 0.52 instead of 0.5 leaves a narrow margin.
    const float halfHeight = 0.52f * std::max(high.y - low.y, (high.z - low.z) * kHeight / kWidth);
    const MeshFile mesh = PaletteMesh(std::move(weapon));
    // The camera stands on the positive x side and looks at the middle of the bounds.
    const View side = View::LookingAt(center + glm::vec3(4, 0, 0), center,
                                      {halfHeight * kWidth / kHeight, halfHeight}, false);
    // Renders three times as large in both directions, 336 by 192, so 9 samples make up one pixel
    // of the icon.
    return Raster(mesh, side, kWidth * kSamples, kHeight * kSamples)
        .Resolve(kSamples, [](const Fragment& fragment, vec2) {
            // Empty samples are transparent white rather than black, so the silhouette gets no
            // dark fringe where they mix with the weapon.
            if (!fragment.piece) return Color(1, 1, 1, 0);
            // Surfaces facing the camera are full white and those seen edge-on drop to 0.8, which
            // keeps some relief in the icon.
            return kWhite.scaled(0.8f + 0.2f * std::fabs(fragment.normal.x));
        });
}

void MakeKillIcons(Package& package) {
    // Several names map to one family and therefore show the same weapon.
    constexpr std::pair<const char*, const char*> kIcons[] = {{"smg_ak74", "smg"},
                                                              {"sniperrifle_m200", "sniperrifle"},
                                                              {"machinegun_dp", "machinegun"},
                                                              {"shotgun_m37", "shotgun"},
                                                              {"pistol_target", "pistol"},
                                                              {"rpg_m3", "rpg"},
                                                              {"rpg_rpg7", "rpg"},
                                                              {"grenade_m67", "grenade"},
                                                              {"knives_a16", "knives"},
                                                              {"knives_01", "knives"},
                                                              {"pang", "bow"},
                                                              {"bow", "bow"},
                                                              {"bow_01", "bow"},
                                                              {"crossbow", "crossbow"}};
    for (const auto& [name, family] : kIcons)
        package.Image(fmt::format("ui/ingamef/kill_weapon_icon/{}.tga", name), KillIcon(family));
    // This icon shows a falling figure instead of a weapon, drawn from strokes on a canvas of the
    // same 112 by 64 pixels.
    const Figure falling = Disc(0.62f, -0.5f, 0.3f) | Line({{0.3f, -0.25f}, {-0.25f, 0.1f}}, 0.19f) |
                           Line({{0.8f, 0.4f}, {0.3f, -0.15f}, {-0.1f, -0.7f}}, 0.11f) |
                           Line({{-0.3f, 0.82f}, {-0.25f, 0.1f}, {-0.75f, 0.1f}, {-1.05f, 0.5f}}, 0.12f);
    package.Image("ui/ingamef/kill_weapon_icon/beiju.tga",
                  Drawing(112, 64, 2.0f / 64, 0).Flat(kWhite, falling).Finish());
}

void MakeLenses(Package& package) {
    constexpr Color kLine{0.03f, 0.04f, 0.06f, 0.9f};
    // The square covers the whole image, so what remains is the area outside the lens, a circle of
    // radius 0.93.
    const Figure shade = Box(0, 0, 2, 2) - Disc(0, 0, 0.93f);
    package.Image(
        "ui/weapon/sniperrifle.dds",
        Drawing(512)
            .Glow(kLine.withAlpha(0.55f), shade, 0.2f)
            .Flat(kLine, Line({{0, 0.03f}, {0, 1}}, 0.002f).Around(4))
            .Flat(kLine, Taper({0, 0.56f}, {0, 1}, 0.005f, 0.014f).Around(4))
            .Flat(kLine, (Disc(0, 0.14f, 0.007f) | Disc(0, 0.28f, 0.007f) | Disc(0, 0.42f, 0.007f)).Around(4))
            .Finish());
    Drawing crossbow(512);
    const Color glowing = kLime.withAlpha(0.85f);
    crossbow.Glow({0.02f, 0.16f, 0.08f, 0.55f}, shade, 0.2f)
        .Flat(kLine, Line({{0, 0.12f}, {0, 1}}, 0.002f).Around(4))
        .Flat(glowing, Ring(0, 0, 0.12f, 0.003f));
    for (const float drop : {0.24f, 0.38f, 0.52f})
        crossbow.Flat(glowing, Line({{0, -drop}, {0.16f - 0.2f * drop, -drop - 0.03f}}, 0.003f).Mirrored());
    package.Image("ui/weapon/crossbow.dds", crossbow.Finish());
}

constexpr float kCardWidth = 224, kCardHeight = 272;

/// The lower third is dark, for the two lines of text.
Drawing Card(const Color& field, const Color& rim) {
    // One unit is one pixel here, so motifs added to a card need sizes in pixels. The inner field
    // is 104 by 128 from the centre, and the rim 7 more, which leaves 1 pixel to the edge.
    Drawing card(static_cast<int>(kCardWidth), static_cast<int>(kCardHeight), 1, 2);
    const Figure inner = Box(0, 0, kCardWidth / 2 - 8, kCardHeight / 2 - 8, 11);
    return card.Lit(rim, inner.Grown(7))
        .Gradient(field.scaled(0.25f), field, inner)
        .Flat(kWhite.withAlpha(0.07f),
              Polygon({{0, 0}, {-34, 220}, {34, 220}}).Around(10).Moved(0, 14) & inner)
        .Flat(kPanel.withAlpha(0.85f), Box(0, -116, kCardWidth, 64) & inner);
}

Drawing Banner(bool victory) {
    const Color metal = victory ? kGold : kGrey, cloth = victory ? kTeamRed : kSlate;
    Drawing banner(512, 192, 2.0f / 192, 0.035f);
    if (victory) banner.Glow(kGold.withAlpha(0.5f), Oval(0, 0, 1.2f, 0.3f), 0.7f);
    // The ribbon tails come first, since the feathers and the main ribbon lie in front of them.
    banner.Solid(
        cloth.scaled(0.7f),
        Polygon({{1.2f, -0.36f}, {2.3f, -0.36f}, {2.05f, -0.6f}, {2.3f, -0.86f}, {1.2f, -0.86f}}).Mirrored());
    // Counts down so that the lowest feather is drawn first and the top one overlaps the rest. In
    // victory the tips rise to 0.78, from -0.12 for the lowest; in defeat they stay between -0.21
    // and 0.3, so the wings droop.
    for (int feather = 3; feather >= 0; --feather) {
        const float step = static_cast<float>(feather), lift = victory ? 0.78f : 0.3f;
        banner.Solid(metal, Taper({0.5f, 0.1f - 0.13f * step},
                                  {2.1f - 0.2f * step, lift - (victory ? 0.3f : 0.17f) * step}, 0.22f, 0.06f)
                                .Mirrored());
    }
    banner.Solid(cloth, Box(0, -0.5f, 1.6f, 0.23f, 0.04f));
    if (victory) {
        return banner
            .Solid(kGold, (Star(0.95f, -0.5f, 0.15f, 0.065f) | Star(1.33f, -0.5f, 0.12f, 0.05f)).Mirrored())
            .Solid(metal, Shield(0.92f))
            .Lit(kTeamBlue, Shield(0.76f))
            .Solid(kGold, Star(0, 0.06f, 0.52f, 0.23f));
    }
    const Figure crack =
        Line({{0.1f, 1}, {-0.14f, 0.4f}, {0.16f, 0.05f}, {-0.1f, -0.35f}, {0.04f, -1}}, 0.04f);
    return banner.Solid(metal, Shield(0.92f))
        .Lit(kTeamRed.scaled(0.55f), Shield(0.76f))
        .Flat(kOutline, crack & Shield(0.93f));
}

void MakeSettlement(Package& package) {
    const auto add = [&](std::string_view name, const Drawing& drawing) {
        package.Image(fmt::format("ui/skinf/skin_jiesuan_{}.tga", name), drawing.Finish());
    };
    add("card1", Card({0.16f, 0.3f, 0.62f}, kGold)
                     .Solid(kGold, Box(0, 0, 50, 50, 10).Turned(45).Moved(0, 36))
                     .Lit(kPanel, Box(0, 0, 44, 44, 7).Turned(45).Moved(0, 36))
                     .Solid(kGold, Glyph('?', 0.22f).Scaled(26).Moved(0, 36)));
    add("card2", Card({0.14f, 0.58f, 0.74f}, kSteel));
    add("card3", Card({0.62f, 0.3f, 0.86f}, kGold));
    for (int stars = 1; stars <= 3; ++stars) {
        Drawing strip(192, 64, 2.0f / 64, 0.09f);
        for (int i = 0; i < stars; ++i)
            strip.Solid(kGold, Star(0.95f * static_cast<float>(2 * i + 1 - stars), -0.06f, 0.82f, 0.4f));
        add(fmt::format("card_{}star", stars), strip);
    }
    add("mvp", Drawing(192)
                   .Solid(kGold, Star(0, 0, 0.92f, 0.74f, 12))
                   .Lit(kOrange, Disc(0, 0, 0.64f))
                   .Solid(kTeamRed, Box(0, 0, 0.86f, 0.33f, 0.08f))
                   .Flat(kWhite, Lettering("MVP", 0.24f).Scaled(0.19f).Moved(0.02f, 0))
                   .Flat(kCream, Star(0, 0.5f, 0.1f, 0.045f) | Star(0, -0.51f, 0.1f, 0.045f)));
    add("icon_month_turnbrand_normal",
        Drawing(96)
            .Solid(kBlue, Box(0, 0, 0.46f, 0.64f, 0.1f).Turned(18).Moved(-0.24f, 0))
            .Solid(kGold, Box(0, 0, 0.46f, 0.64f, 0.1f).Turned(-12).Moved(0.26f, 0))
            .Flat(kRed, Star(0.26f, 0, 0.32f, 0.14f)));
    package.Image("ui/ingamef/skin_jiesuan_shengli.tga", Banner(true).Finish());
    package.Image("ui/ingamef/skin_jiesuan_shibai.tga", Banner(false).Finish());
}

} // namespace

void MakeHudImages(Package& package) {
    MakeDigits(package);
    MakeScoreFrames(package);
    MakeSymbols(package);
    MakeKillIcons(package);
    MakeLenses(package);
    MakeSettlement(package);
}

} // namespace sample
