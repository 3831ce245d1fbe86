/*
 * Paints the lobby's icons: the logo, class symbols, ranks, currencies, menu entries, buttons,
 * game modes and a few fallbacks. MakeLobbyIcons passes one writer through six painters, and a
 * name may carry a subfolder of its own, as the mode icons do. Helpers that return a Drawing let
 * several icons share a picture or add a layer to it, while motifs that paint into a Stamp are
 * turned into Drawings by Icon. Layers go from back to front in the order they are added.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/icon_writer.h"
#include "tools/sample_content/paint/motifs.h"
#include "tools/sample_content/paint/symbols.h"

#include <fmt/format.h>

#include <array>

namespace sample {

namespace {

using namespace figure;
using namespace ink;
using eng::Color;

// Indexed by occupation in the same order as the symbols and portrait numbers in AddEntry.
constexpr std::array kClassColors{kBlue, kOrange, kViolet, kGreen};

// Gives a motif a fresh drawing to paint into and returns the result. The motif function can be
// passed directly if a Stamp is its sole argument; others need a lambda to supply the rest. The
// Stamp refers to the local drawing, so paint must not keep it after the call.
template <class Paint> Drawing Icon(Paint paint) {
    Drawing icon;
    paint(Stamp(icon));
    return icon;
}

// The field's radius is 0.14 smaller than the disc behind it, which leaves a gold rim.
Drawing Medallion(const Color& field) {
    return Drawing().Solid(kGold, Disc(0, 0, 0.9f)).Lit(field, Disc(0, 0, 0.76f));
}

Drawing Logo() {
    // The scale of 2 / 208 units per pixel makes the logo 2 units high and 512 * 2 / 208 = 4.92
    // units wide, so x runs to about 2.46 on both sides.
    Drawing logo(512, 208, 2.0f / 208, 0.045f);
    Figure word = Glyph('L', 0.27f).Moved(-4.9f, 0);
    // Letters are placed by hand at full size and merged into one figure, so that the outline and
    // gradient below treat the word as a whole. The X is made from two crossing strokes with the
    // same 0.27 thickness as the glyphs.
    for (const auto& [letter, x] :
         {std::pair('U', -3.3f), {'M', -1.35f}, {'I', 0.2f}, {'V', 1.55f}, {'E', 3.3f}, {'X', 5.15f}})
        word = word | (letter == 'X'
                           ? Line({{-0.62f, 1}, {0.62f, -1}}, 0.27f) | Line({{-0.62f, -1}, {0.62f, 1}}, 0.27f)
                           : Glyph(letter, 0.27f))
                          .Moved(x, 0);
    // Scaling works from the origin, so the first move is in letter units and the last in logo
    // units. The L at -4.9 ends up at (-4.9 - 0.2) * 0.34 = -1.73 and the X at 4.95 * 0.34 = 1.68,
    // both within the plate's half width of 1.95.
    word = word.Moved(-0.2f, 0).Scaled(0.34f).Moved(0, -0.32f);
    // Fills the gaps between the letters, whose edges would be lit otherwise.
    const Figure plate = word.Grown(0.13f) | Box(0, -0.32f, 1.95f, 0.5f, 0.1f);
    logo.Solid(kWhite, Wings(3).Scaled(0.95f).Moved(0, 0.42f)).Solid(kGold, Star(0, 0.52f, 0.42f, 0.2f));
    logo.Solid(kBlue.scaled(0.7f), plate)
        .Flat(kOutline, word.Grown(0.035f))
        .Gradient(kOrange, {1, 1.2f, 0.6f}, word);
    return logo;
}

void AddEntry(const IconWriter& add) {
    add("skin_login_logo", Logo());
    // The mouth is half an arc that starts at x = 0.12 - 0.12 = 0, so its mirror image joins it in
    // the middle. In the first two layers Mirrored binds to the polygon alone; the nose and head
    // are already symmetrical.
    add("skin_login_cat",
        Drawing()
            .Solid(kOrange, Oval(0, -0.16f, 0.84f, 0.68f) |
                                Polygon({{0.15f, 0.4f}, {0.72f, 0.84f}, {0.78f, 0}}).Mirrored())
            .Flat(kPink, Polygon({{0.4f, 0.42f}, {0.65f, 0.64f}, {0.67f, 0.28f}}).Mirrored() |
                             Oval(0, -0.28f, 0.09f, 0.06f))
            .Flat(kOutline,
                  (Oval(0.34f, -0.06f, 0.1f, 0.16f) | Bow({0.12f, -0.38f}, {0.12f, 0.11f}, 180, 340, 0.025f))
                      .Mirrored()));

    const std::array symbols{Shield(0.48f), Flame(0.52f), Dagger(-40).Scaled(0.85f), Flask().Scaled(0.85f)};
    // The portraits swap the first two numbers: occupation 0 gets skin_common_icon01 but
    // skin_zhiye02_icon. The loop runs over the symbols and indexes this array and the class
    // colors without a bounds check, so all three must grow together.
    constexpr std::array kPortraitNumbers{2, 1, 3, 4};
    for (std::size_t occupation = 0; occupation < symbols.size(); ++occupation) {
        const Color& color = kClassColors[occupation];
        add(fmt::format("skin_common_icon0{}", occupation + 1),
            Medallion(color).Solid(kWhite, symbols[occupation]));
        add(fmt::format("skin_zhiye0{}_icon", kPortraitNumbers[occupation]),
            Icon([&](const Stamp& at) { motif::HeroHead(at, color); }));
    }
}

/// Chevrons on bronze, then stars on silver and gold, and wings for the two highest.
Drawing RankInsignia(int tier) {
    // Four tiers share a metal, and the remainder gives 1 to 4 marks. Tier 4 is group 0 with 4
    // marks, tier 9 is group 2 with 1, and tier 14 is group 3 with 2. A tier above 16 would make
    // group 4, for which at() throws.
    const int group = (tier - 1) / 4, marks = (tier - 1) % 4 + 1;
    constexpr std::array kMetals{Color{0.85f, 0.56f, 0.32f}, kSteel, kGold, kGold};
    constexpr std::array kFields{Color{0.24f, 0.4f, 0.24f}, Color{0.14f, 0.3f, 0.6f},
                                 Color{0.66f, 0.14f, 0.16f}, Color{0.42f, 0.2f, 0.66f}};
    const Color& metal = kMetals.at(static_cast<std::size_t>(group));
    Drawing icon;
    // Wings go in before the shield so that it covers their roots. The shield is also smaller in
    // this group, 0.68 instead of 0.88, to leave room for them.
    if (group == 3) icon.Solid(kWhite, Wings(marks + 1));
    const float size = group == 3 ? 0.68f : 0.88f;
    icon.Solid(metal, Shield(size)).Lit(kFields.at(static_cast<std::size_t>(group)), Shield(size - 0.13f));
    // Tier 13 shows a star, and higher ones show a crown.
    if (group == 3)
        return icon.Lit(kGold, marks == 1 ? Star(0, 0.04f, 0.42f, 0.19f) : Crown(0.42f).Moved(0, 0.06f));
    if (group == 0) {
        for (int i = 0; i < marks; ++i) {
            // Spaces the chevrons 0.26 apart and centres the stack on zero: three marks give y =
            // 0.26, 0 and -0.26.
            const float y = 0.13f * static_cast<float>(marks - 1 - 2 * i);
            icon.Lit(kCream, Line({{-0.36f, y + 0.14f}, {0, y - 0.08f}, {0.36f, y + 0.14f}}, 0.065f));
        }
        return icon;
    }
    // A single star needs its own case, since Around would leave it 0.29 above the centre. Several
    // stars are spread evenly around the origin, and just then is the whole ring lifted by 0.05;
    // moving them earlier would change the ring's radius.
    return icon.Lit(
        metal.scaled(1.15f),
        (marks == 1 ? Star(0, 0, 0.44f, 0.2f) : Star(0, 0.29f, 0.24f, 0.11f).Around(marks)).Moved(0, 0.05f));
}

void AddStatus(const IconWriter& add) {
    for (int tier = 1; tier <= 14; ++tier)
        add(fmt::format("skin_junxian_icon_{:02}", tier), RankInsignia(tier));
    // The length of this array sets the number of levels, which count from 0. Level 0 also differs
    // by its steel crown.
    constexpr std::array kVipColors{kGrey, kGreen, kBlue, kViolet, kOrange, kRed};
    for (std::size_t level = 0; level < kVipColors.size(); ++level) {
        add(fmt::format("skin_vip_lv{}", level),
            Drawing()
                .Solid(level == 0 ? kSteel : kGold, Crown(0.62f).Moved(0, 0.42f))
                .Solid(kVipColors[level], Box(0, -0.38f, 0.86f, 0.46f, 0.2f))
                .Flat(kWhite, Lettering(fmt::format("V{}", level), 0.26f).Scaled(0.26f).Moved(0, -0.38f)));
    }
    add("skin_common_jinbi", Drawing()
                                 .Solid(kGold, Disc(0, 0, 0.84f))
                                 .Flat(kOrange, Ring(0, 0, 0.62f, 0.04f))
                                 .Solid(kOrange, Box(0, 0, 0.2f, 0.2f, 0.04f)));
    add("skin_common_xingbi", Drawing()
                                  .Solid(kSky, Star(0, -0.04f, 0.84f, 0.44f).Grown(0.06f))
                                  .Lit(kWhite, Star(0, -0.04f, 0.44f, 0.22f)));
    // Three holes on the top edge, repeated for the four sides. Their centres at 0.8 lie just
    // outside the paper's edge at 0.78, so each one cuts a notch of nearly half a circle.
    const Figure perforation = (Disc(0, 0.8f, 0.1f) | Disc(0.4f, 0.8f, 0.1f).Mirrored()).Around(4);
    const Drawing stamp = Drawing()
                              .Solid(kCream, Box(0, 0, 0.78f, 0.78f) - perforation)
                              .Lit(kViolet, Box(0, 0, 0.54f, 0.54f, 0.06f))
                              .Lit(kGold, Crown(0.4f));
    // The same picture is stored under two names.
    add("skin_common_duihuanquan", stamp);
    add("duihuanquan", stamp);
    add("skin_common_xunzhang", Drawing()
                                    .Solid(kRed, Line({{0.36f, 0.72f}, {0, 0}}, 0.17f).Mirrored())
                                    .Solid(kGold, Disc(0, -0.34f, 0.54f))
                                    .Lit(kCream, Star(0, -0.34f, 0.38f, 0.17f)));
}

// The ribbon comes last because it crosses both box and lid: it spans -0.83 to 0.41, from just
// above the bottom of the box to the top of the lid. The bow's loops go in first, so the lid hides
// their lower part.
Drawing Gift(const Color& paper) {
    return Drawing()
        .Solid(kGold, Oval(0.3f, 0.6f, 0.24f, 0.15f).Border(0.07f).Mirrored())
        .Solid(paper, Box(0, -0.34f, 0.66f, 0.5f, 0.06f))
        .Solid(paper.scaled(1.12f), Box(0, 0.24f, 0.8f, 0.17f, 0.06f))
        .Lit(kGold, Box(0, -0.21f, 0.14f, 0.62f));
}

Drawing Envelope() {
    return Drawing()
        .Solid(kCream, Box(0, -0.04f, 0.86f, 0.6f, 0.1f))
        .Flat(kWood, Line({{-0.78f, 0.48f}, {0, -0.14f}, {0.78f, 0.48f}}, 0.04f))
        .Solid(kRed, Heart(0.2f).Moved(0, -0.14f));
}

// Handle and head are turned separately by the same angle around the same origin, which keeps them
// joined. The head's color makes it a steel hammer or a wooden gavel.
Drawing Hammer(const Color& head) {
    return Drawing()
        .Solid(kWood.scaled(1.2f), Line({{0, 0.3f}, {0, -0.95f}}, 0.1f).Turned(-40))
        .Solid(head, Box(0, 0.46f, 0.52f, 0.27f, 0.08f).Turned(-40));
}

Drawing Card() {
    Drawing card;
    card.Solid(kGold, Box(0, 0, 0.66f, 0.88f, 0.12f))
        .Lit(kViolet, Box(0, 0, 0.55f, 0.77f, 0.06f))
        .Solid(kWhite, Person(0.58f));
    return card;
}

// The smaller person is painted first and so stands behind the larger one.
Drawing Friends() {
    return Drawing()
        .Solid(kPink, Person(0.68f).Moved(0.38f, 0.1f))
        .Solid(kSky, Person(0.82f).Moved(-0.28f, -0.08f));
}

// Adds a round badge in the lower right corner. The icon is taken by value, so the caller's
// drawing stays as it was. The sign must be centred on the origin and fit into the badge's radius
// of 0.38; the plus used below reaches 0.24.
Drawing WithSign(Drawing icon, const Color& color, const Figure& sign) {
    return icon.Solid(color, Disc(0.52f, -0.52f, 0.38f)).Flat(kWhite, sign.Moved(0.52f, -0.52f));
}

void AddMenus(const IconWriter& add) {
    add("skin_menu_info",
        Drawing()
            .Solid(kWood, Bow({0, 0.55f}, {0.28f, 0.28f}, 0, 180, 0.06f))
            .Solid(kOrange, Box(0, -0.14f, 0.7f, 0.72f, 0.3f))
            .Solid(kWood, Box(0, 0.3f, 0.7f, 0.28f, 0.24f) | Box(0, -0.5f, 0.4f, 0.2f, 0.08f))
            .Solid(kGold, Box(0, 0.04f, 0.12f, 0.14f, 0.04f)));
    add("skin_menu_avatar", Card());
    add("skin_menu_shop",
        Drawing()
            .Solid(kCream, Box(0, -0.36f, 0.7f, 0.48f, 0.05f))
            .Flat(kTeal, Box(-0.3f, -0.5f, 0.17f, 0.32f) | Box(0.28f, -0.32f, 0.24f, 0.17f))
            .Solid(kRed,
                   Polygon({{-0.86f, 0.12f}, {0.86f, 0.12f}, {0.62f, 0.74f}, {-0.62f, 0.74f}}).Grown(0.04f))
            .Flat(kWhite,
                  Polygon({{0.16f, 0.1f}, {0.52f, 0.1f}, {0.38f, 0.76f}, {0.12f, 0.76f}}).Mirrored()));
    add("skin_menu_enhance", Hammer(kSteel).Solid(kGold, Star(-0.56f, 0.56f, 0.32f, 0.1f, 4)));
    add("skin_menu_auction", Hammer(kWood.scaled(1.3f)).Solid(kGold, Box(0.44f, -0.7f, 0.42f, 0.13f, 0.08f)));
    add("skin_menu_tanbao", Icon([](const Stamp& at) { motif::Chest(at, kWood, kGold, true); }));
    // Cutting the oval at y = 0.8 gives the cup its flat rim. The oval's bottom is at 0.62 - 0.84
    // = -0.22, and the stem rises to -0.16, so the two overlap without a gap.
    add("skin_menu_rank",
        Drawing()
            .Solid(kGold.scaled(0.9f), Ring(0.56f, 0.36f, 0.24f, 0.06f).Mirrored())
            .Solid(kGold, (Oval(0, 0.62f, 0.56f, 0.84f) & Box(0, 0, 1, 0.8f)) | Box(0, -0.4f, 0.1f, 0.24f))
            .Solid(kWood, Box(0, -0.72f, 0.44f, 0.14f, 0.05f))
            .Flat(kWhite, Star(0, 0.36f, 0.28f, 0.12f)));
    add("skin_menu_guild", Drawing()
                               .Solid(kGold, Shield(0.88f))
                               .Lit(kRed, Shield(0.74f))
                               .Solid(kCream, Crown(0.42f).Moved(0, 0.08f)));
    // Shared by the two icons below, each of which moves it onto its own sheet.
    const Figure tick = Line({{-0.36f, 0}, {-0.1f, -0.28f}, {0.4f, 0.3f}}, 0.1f);
    add("skin_menu_mission", Drawing()
                                 .Solid(kWood, Box(0, -0.06f, 0.68f, 0.82f, 0.1f))
                                 .Lit(kWhite, Box(0, -0.08f, 0.55f, 0.68f))
                                 .Solid(kSteel, Box(0, 0.72f, 0.28f, 0.14f, 0.08f))
                                 .Lit(kGreen, tick.Moved(0, -0.1f)));
    add("skin_menu_2_sign", Drawing()
                                .Solid(kWhite, Box(0, -0.06f, 0.78f, 0.76f, 0.14f))
                                .Solid(kRed, Box(0, 0.5f, 0.78f, 0.22f, 0.12f))
                                .Solid(kSteel, Box(0.4f, 0.72f, 0.06f, 0.16f, 0.05f).Mirrored())
                                .Lit(kGreen, tick.Moved(0, -0.28f)));
    // Tier 9 is the first gold rank, a shield with one star.
    add("skin_menu_2_junxian", RankInsignia(9));
    add("skin_menu_2_friend", Friends());
    add("skin_menu_2_huodong", Gift(kRed));
    add("skin_menu_2_mail", Envelope());
    // Appends a red dot to a fresh envelope, so both mail icons keep the same base.
    add("skin_menu_2_mail_new", Envelope().Solid(kRed, Disc(0.62f, 0.58f, 0.28f)));
    add("skin_menu_2_message",
        Drawing()
            .Solid(kWhite,
                   Box(0, 0.16f, 0.84f, 0.56f, 0.34f) | Polygon({{-0.5f, 0}, {-0.5f, -0.82f}, {0.2f, -0.2f}}))
            .Flat(kBlue, Disc(0, 0.16f, 0.11f) | Disc(0.38f, 0.16f, 0.11f).Mirrored()));
    add("skin_menu_2_setup", Drawing().Solid(kSteel, Gear(0.88f, 8)));
    add("skin_common_online_award", Gift(kTeal));
    add("skin_common_weaponup_icon", Drawing().Solid(kGreen, Arrow(0.64f, 0.24f)));
    add("skin_common_camera_normal",
        Drawing()
            .Solid(kSteel, Box(0, -0.1f, 0.86f, 0.56f, 0.16f) | Box(0, 0.48f, 0.3f, 0.18f, 0.08f))
            .Solid(kBlue, Disc(0, -0.1f, 0.36f))
            .Flat(kWhite, Disc(-0.1f, 0.02f, 0.09f)));
    add("skin_room_icon_host", Drawing().Solid(kGold, Crown(0.88f)).Flat(kRed, Disc(0, -0.18f, 0.13f)));
    add("skin_guide_arrow_down", Drawing().Solid(kGold, Arrow(0.64f, 0.24f).Turned(180)));
}

void AddButtons(const IconWriter& add) {
    // A plus turned by 45 degrees serves as the cross, both for the close button and for the
    // delete badge.
    const Figure plus = Plus(0, 0, 0.24f, 0.07f), cross = Plus(0, 0, 0.8f, 0.16f).Turned(45);
    // Shared by the enter and exit icons. Adding a layer changes a Drawing in place, so each icon
    // starts from its own copy.
    const Drawing door = Drawing()
                             .Solid(kWood, Box(0.24f, 0, 0.54f, 0.82f, 0.08f))
                             .Flat(kSlate, Box(0.24f, -0.06f, 0.4f, 0.72f));
    add("skin_button_icon_back", Drawing().Solid(kCream, Arrow(0.66f, 0.22f).Turned(90)));
    // Arrow points up by itself, so -90 aims it right, into the door, and 90 aims it left. The
    // turn comes before the move, as it would otherwise swing the arrow around the icon's centre.
    add("skin_button_icon_enter",
        Drawing(door).Solid(kGreen, Arrow(0.48f, 0.15f).Turned(-90).Moved(-0.28f, 0)));
    add("skin_playgame_exit_normal",
        Drawing(door).Solid(kRed, Arrow(0.48f, 0.15f).Turned(90).Moved(-0.3f, 0)));
    add("skin_button_icon_start",
        Drawing().Solid(kGold, Polygon({{-0.5f, 0.68f}, {0.72f, 0}, {-0.5f, -0.68f}}).Grown(0.1f)));
    add("skin_button_icon_newroom",
        WithSign(
            Drawing().Solid(kCream, Box(0, -0.34f, 0.58f, 0.46f)).Solid(kRed, Roof(0, 0.14f, 0.84f, 0.68f)),
            kGreen, plus));
    add("skin_button_icon_invite", WithSign(Drawing().Solid(kSky, Person(0.95f)), kGreen, plus));
    add("skin_button_icon_friend", Friends());
    add("skin_button_icon_camera",
        Drawing()
            .Solid(kCream, Box(0, -0.1f, 0.82f, 0.54f, 0.14f) | Box(0, 0.48f, 0.32f, 0.18f, 0.08f))
            .Solid(kBlue, Disc(0, -0.1f, 0.34f)));
    add("skin_button_icon_createcard", WithSign(Card(), kGreen, plus));
    add("skin_button_icon_deletecard", WithSign(Card(), kRed, plus.Turned(45)));
    add("skin_info_closebutton_normal", Drawing().Solid(kWhite, cross));
    add("skin_common_skill_plus_normal",
        Drawing().Solid(kGreen, Box(0, 0, 0.84f, 0.84f, 0.24f)).Solid(kWhite, plus.Scaled(2.2f)));
}

void AddModes(const IconWriter& add) {
    // Puts the mode icons into the lobby subfolder with their common prefix, so "baopo" becomes
    // lobby/skin_icon_baopo.
    const auto mode = [&](const char* name, const Drawing& icon) {
        add(fmt::format("lobby/skin_icon_{}", name), icon);
    };
    add("skin_icon_tuanzhan", Icon(motif::CrossedBlades));
    add("skin_boss_small_icon", Icon(motif::BossHead));
    mode("tuanzhan", Icon(motif::CrossedBlades));
    mode("zhandian",
         Drawing().Solid(kSky, Reticle(0.68f).Grown(0.03f)).Solid(kGold, Star(0, 0, 0.4f, 0.18f)));
    // The oval base is added after the pennant to cover the foot of its pole.
    mode("duoqi", Icon([](const Stamp& at) {
                      scenery::Pennant(at.At(-0.42f, -0.86f, 1.72f), kRed);
                  }).Solid(kSteel, Oval(-0.42f, -0.78f, 0.36f, 0.12f)));
    mode("jianmie", Drawing().Solid(kRed, Star(0, 0, 0.94f, 0.66f, 10)).Solid(kWhite, Skull(0.52f)));
    mode("baopo", Drawing()
                      .Solid(kWood, Line({{0.2f, 0.3f}, {0.42f, 0.6f}}, 0.09f))
                      .Solid(kOrange, Star(0.52f, 0.66f, 0.34f, 0.15f, 8))
                      .Solid(kSlate, Disc(-0.12f, -0.2f, 0.66f))
                      .Flat(kWhite.withAlpha(0.7f), Oval(-0.36f, 0.08f, 0.16f, 0.1f).Turned(20)));
    mode("duobao", Icon([](const Stamp& at) { motif::Chest(at, kWood, kGold, false); }));
    mode("shenghua", Icon(motif::ZombieHead));
    mode("jiushizhu", Drawing().Solid(kWhite, Wings(3)).Solid(kGold, Dagger(0).Scaled(1.2f)));
    mode("langren", Drawing()
                        .Solid(kCream, Disc(0, 0, 0.84f))
                        .Solid(kRed, (Taper({0, 0.6f}, {0, -0.7f}, 0.11f, 0.01f) |
                                      Taper({0.36f, 0.5f}, {0.34f, -0.5f}, 0.1f, 0.01f).Mirrored())
                                         .Turned(-25)));
    // The pips are one in the centre and four in the corners, turned by the same 14 degrees as the
    // die so that they stay square to its sides.
    mode("suiji", Drawing()
                      .Solid(kWhite, Box(0, 0, 0.7f, 0.7f, 0.2f).Turned(14))
                      .Flat(kRed, (Disc(0, 0, 0.13f) | Disc(0.36f, 0.36f, 0.13f).Around(4)).Turned(14)));
}

/// The fallback for items without their own icon.
void AddFallbacks(const IconWriter& add) {
    // The stone's lowest edge at 0.14 lies below the top of the band, so it is painted afterwards
    // to look set into the ring.
    for (const auto& [name, stone] :
         {std::pair("ring01", kRed), std::pair("ring02", kSky), std::pair("ring07", kBlue)})
        add(fmt::format("lobby/{}_indie", name),
            Drawing()
                .Solid(kGold, Ring(0, -0.24f, 0.5f, 0.11f))
                .Solid(
                    stone,
                    Polygon({{0, 0.14f}, {0.4f, 0.58f}, {0.22f, 0.84f}, {-0.22f, 0.84f}, {-0.4f, 0.58f}})));
    // The negative height turns the Roof shape upside down, which makes it a beak pointing down.
    add("lobby/bird05", Drawing()
                            .Solid(kSky, Disc(0, -0.06f, 0.72f) | Oval(0.7f, -0.24f, 0.18f, 0.32f).Mirrored())
                            .Flat(kWhite, Oval(0, -0.36f, 0.44f, 0.38f))
                            .Flat(kOutline, Oval(0.26f, 0.2f, 0.08f, 0.12f).Mirrored())
                            .Solid(kOrange, Roof(0, 0.08f, 0.14f, -0.22f)));
}

} // namespace

void MakeLobbyIcons(Package& package) {
    const IconWriter add{package, "ui/skinf"};
    AddEntry(add);
    AddStatus(add);
    AddMenus(add);
    AddButtons(add);
    AddModes(add);
    AddFallbacks(add);
}

} // namespace sample
