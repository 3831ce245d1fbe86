/*
 * Draws the icons of skills and conditions and writes them to the lobby folder of the package.
 * MakeSkillIcons makes one IconWriter and hands it to a function for each group, which calls it
 * with a name and a finished drawing. A drawing starts with Tile, the coloured background, and
 * gains layers by chained calls, with later layers over earlier ones. Figures are combined with |
 * for union, & for intersection and - for cutting out.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/drawing.h"
#include "tools/sample_content/paint/icon_writer.h"
#include "tools/sample_content/paint/symbols.h"

#include <fmt/format.h>

#include <functional>
#include <string_view>

namespace sample {

namespace {

using namespace figure;
using namespace ink;
using eng::Color;

/// The HUD shows these icons in round frames, so symbols stay within a radius of about 0.75.
Drawing Tile(const Color& color) {
    // Fills nearly the whole picture, which runs from -1 to 1, so the symbol's limit of 0.75
    // leaves a margin of background.
    const Figure tile = Box(0, 0, 0.99f, 0.99f, 0.22f);
    return Drawing()
        .Gradient(color.scaled(0.38f), color.scaled(0.92f), tile)
        .Glow(kWhite.withAlpha(0.2f), Disc(0, 0.05f, 0.2f), 0.72f);
}

// The overlap of two large discs forms an almond. Before scaling it reaches about 1.0 sideways and
// 1.18 - 0.62 = 0.56 up and down, so size is roughly half its width: Eye(0.72) is about 0.40 high
// from the middle, enough for an iris of 0.22.
Figure Eye(float size) { return (Disc(0, -0.62f, 1.18f) & Disc(0, 0.62f, 1.18f)).Scaled(size); }

// The leg and the foot both begin at x = -0.30, which gives a straight heel, and they overlap in
// height so that they join.
Figure Boot() { return Box(-0.08f, 0.12f, 0.22f, 0.42f, 0.06f) | Box(0.14f, -0.32f, 0.44f, 0.2f, 0.17f); }

void AddGuardianSkills(const IconWriter& add) {
    add("cure", Tile(kGreen).Solid(kWhite, Plus(0, 0, 0.58f, 0.2f)));
    // An arc of 56 degrees about the top, repeated every quarter turn, which leaves gaps of 34
    // degrees between the four.
    add("shock", Tile(kBlue)
                     .Solid(kSky, Bow({0, 0}, {0.66f, 0.66f}, 62, 118, 0.06f).Around(4))
                     .Solid(kWhite, Star(0, 0, 0.5f, 0.24f, 8)));
    // Twenty degrees more than a half turn, so the arrows fall at a slant. The three copies sit at
    // uneven heights to look scattered.
    const Figure falling = Arrow(0.44f, 0.06f).Turned(200);
    add("rain", Tile(kOrange).Solid(kWhite, falling.Moved(-0.42f, 0.04f) | falling.Moved(0.04f, -0.12f) |
                                                falling.Moved(0.36f, 0.16f)));
    // The battery's cap starts at height 0.40 and the body ends at 0.42, so the union has no seam.
    add("energy", Tile(kTeal)
                      .Solid(kLime, Bow({0, 0}, {0.68f, 0.68f}, -32, 32, 0.05f).Mirrored())
                      .Solid(kWhite, Box(0, -0.06f, 0.36f, 0.48f, 0.14f) | Box(0, 0.5f, 0.18f, 0.1f, 0.04f))
                      .Flat(kGreen.scaled(0.8f), Plus(0, -0.06f, 0.26f, 0.09f)));
    add("vitals", Tile(kGold).Solid(kWhite, Reticle(0.52f)).Solid(kRed, Heart(0.28f)));
}

void AddGunnerSkills(const IconWriter& add) {
    add("shield", Tile(kBlue).Solid(kWhite, Shield(0.68f)).Lit(kSky.scaled(0.85f), Shield(0.5f)));
    const Figure chevron = Line({{-0.16f, 0.42f}, {0.2f, 0}, {-0.16f, -0.42f}}, 0.11f);
    add("gallop", Tile(kTeal).Solid(kGold, chevron.Moved(-0.24f, 0)).Solid(kWhite, chevron.Moved(0.26f, 0)));
    add("tenacity", Tile(kWood).Solid(kSteel, Heart(0.66f)).Solid(kRed, Heart(0.38f)));
    // The oval is centred on the upper edge of the box and equally wide, so the case passes
    // smoothly into the tip.
    const Figure bullet = Box(0, -0.14f, 0.13f, 0.34f) | Oval(0, 0.2f, 0.13f, 0.34f);
    // Mirrored applies only to the moved bullet, since a method call binds before |. The result is
    // three bullets: one in the middle and one on each side.
    add("heavy", Tile(kRed).Solid(kGold, bullet | bullet.Moved(0.4f, -0.04f).Mirrored()));
    // The arc ends at 150 degrees, near (-0.47, 0.27), and the triangle sits there as its
    // arrowhead. Around(2) later adds the opposite arrow.
    const Figure turning = Bow({0, 0}, {0.54f, 0.54f}, 30, 150, 0.08f) |
                           Polygon({{-0.66f, 0.42f}, {-0.6f, 0.02f}, {-0.26f, 0.22f}});
    add("transfer",
        Tile(kViolet).Solid(kWhite, turning.Around(2)).Solid(kOrange, Star(0, 0, 0.28f, 0.14f, 6)));
}

void AddAssassinSkills(const IconWriter& add) {
    // A round head on a box, with two notches cut from the hem. The notches begin at -0.66, below
    // the box's edge at -0.6, so the cut leaves no sliver.
    const Figure ghost = (Disc(0, 0.18f, 0.46f) | Box(0, -0.2f, 0.46f, 0.4f)) -
                         Polygon({{0.03f, -0.66f}, {0.23f, -0.38f}, {0.43f, -0.66f}}).Mirrored();
    add("latent",
        Tile(kViolet).Solid(kWhite, ghost).Flat(kOutline, Oval(0.18f, 0.16f, 0.08f, 0.13f).Mirrored()));
    // The streaks are mirrored while upright and then turned by the dagger's own angle, so they
    // run parallel to it on both sides. Turning first would make them a V.
    add("spurt",
        Tile(kRed)
            .Flat(kGold, (Taper({0.34f, -0.56f}, {0.34f, 0.2f}, 0.01f, 0.06f).Mirrored()).Turned(-55))
            .Solid(kWhite, Dagger(-55)));
    // One jaw with three teeth pointing inwards; the outer tooth is mirrored, the middle one is
    // not. Around(2) supplies the opposite jaw.
    const Figure jaw = Bow({0, 0}, {0.6f, 0.5f}, 12, 168, 0.07f) |
                       (Polygon({{-0.12f, 0.48f}, {0, 0.14f}, {0.12f, 0.48f}}) |
                        Polygon({{0.22f, 0.44f}, {0.3f, 0.1f}, {0.46f, 0.32f}}).Mirrored());
    add("snare", Tile(kOrange).Solid(kSteel, jaw.Around(2)));
    // Slate is dark, and Tile darkens it further, so it is scaled up first: the gradient then runs
    // between 0.684 and 1.656 times slate.
    add("piercing", Tile(kSlate.scaled(1.8f))
                        .Solid(kRed, Ring(0, 0, 0.42f, 0.08f))
                        .Solid(kWhite, Arrow(0.68f, 0.07f).Turned(-45)));
    add("poison", Tile(kViolet.scaled(0.7f))
                      .Solid(kWhite, Dagger(25).Moved(-0.14f, 0))
                      .Solid(kLime, Drop(0.3f).Moved(0.4f, 0.12f)));
}

void AddChemistSkills(const IconWriter& add) {
    add("conduction", Tile(kPink)
                          .Solid(kWhite, Heart(0.66f))
                          .Flat(kRed, Line({{-0.5f, 0.1f},
                                            {-0.22f, 0.1f},
                                            {-0.1f, 0.3f},
                                            {0.08f, -0.2f},
                                            {0.2f, 0.1f},
                                            {0.5f, 0.1f}},
                                           0.05f)));
    // One slanted scratch, used three times in steps of 0.34 across and 0.08 down.
    const Figure claw = Oval(0, 0, 0.1f, 0.6f).Turned(-24);
    add("overreaction",
        Tile(kLime.scaled(0.8f)).Solid(kWhite, claw | claw.Moved(-0.34f, 0.08f) | claw.Moved(0.34f, -0.08f)));
    // Only the right fang and half of the gum are drawn. The gum's line begins at x = 0, so it
    // meets its mirror image without a gap.
    add("suckblood", Tile(kViolet.scaled(0.55f))
                         .Solid(kRed, Drop(0.42f).Moved(0, -0.24f))
                         .Solid(kWhite, (Polygon({{0.24f, 0.48f}, {0.44f, -0.06f}, {0.56f, 0.42f}}) |
                                         Line({{0, 0.52f}, {0.52f, 0.44f}}, 0.06f))
                                            .Mirrored()));
    // The parentheses keep the body out of Around: only the stalk with its knob is repeated, seven
    // times about the centre. The stalks start at the centre, so they are joined to the body.
    add("plague", Tile(kGreen.scaled(0.6f))
                      .Solid(kLime, Disc(0, 0, 0.38f) |
                                        (Line({{0, 0}, {0, 0.58f}}, 0.05f) | Disc(0, 0.6f, 0.1f)).Around(7))
                      .Flat(kGreen.scaled(0.5f), Disc(-0.12f, 0.1f, 0.1f) | Disc(0.14f, -0.1f, 0.07f)));
    add("gasbomb", Tile(kTeal.scaled(0.7f))
                       .Solid(kLime, Cloud(0.7f).Moved(0, 0.1f))
                       .Flat(kOutline, Skull(0.28f).Moved(0, 0.1f)));
}

void AddSpecialSkills(const IconWriter& add) {
    add("scout", Tile(kSky)
                     .Solid(kWhite, Eye(0.72f))
                     .Solid(kBlue, Disc(0, 0, 0.22f))
                     .Flat(kOutline, Disc(0, 0, 0.1f)));
    // The crack is subtracted from the heart, not painted on it, so the tile shows through.
    const Figure crack = Line({{0.04f, 0.6f}, {-0.12f, 0.16f}, {0.14f, -0.08f}, {-0.02f, -0.7f}}, 0.06f);
    add("deep_wound", Tile(kGrey).Solid(kRed, Heart(0.68f) - crack));
    add("counter_recon", Tile(kSlate.scaled(1.6f))
                             .Solid(kWhite, Eye(0.7f))
                             .Flat(kOutline, Disc(0, 0, 0.2f))
                             .Solid(kRed, Line({{-0.48f, -0.48f}, {0.48f, 0.48f}}, 0.07f)));
    add("healing_aegis", Tile(kGreen).Solid(kGold, Shield(0.68f)).Solid(kWhite, Plus(0, 0.04f, 0.3f, 0.1f)));
    // The arc covers 300 degrees, passing zero to end at 365, that is 5 degrees. The triangle's
    // base is there, near (0.56, 0.05), and its tip points on into the gap.
    add("battle_refresh", Tile(kBlue)
                              .Solid(kWhite, Bow({0, 0}, {0.56f, 0.56f}, 65, 365, 0.08f) |
                                                 Polygon({{0.34f, 0.02f}, {0.78f, 0.02f}, {0.52f, 0.36f}}))
                              .Solid(kGold, Bolt(0.34f)));
    add("smoke_arrow", Tile(kTeal)
                           .Solid(kSteel, Cloud(0.62f).Moved(-0.04f, -0.14f))
                           .Solid(kGold, Arrow(0.62f, 0.06f).Turned(-45)));
}

void AddBossSkills(const IconWriter& add) {
    // Joints of a wall, with the upright ones offset from row to row like brickwork. The level
    // ones span the whole width, so they are intersected with the shield to end at its edge.
    const Figure joints = Box(0, 0.2f, 1, 0.022f) | Box(0, -0.18f, 1, 0.022f) | Box(0, 0.5f, 0.022f, 0.3f) |
                          Box(0.22f, 0, 0.022f, 0.2f).Mirrored() | Box(0, -0.5f, 0.022f, 0.3f);
    add("defenseup", Tile(kGold).Solid(kSteel, Shield(0.7f)).Flat(kSlate, joints & Shield(0.7f)));
    add("fire",
        Tile(kRed.scaled(0.75f)).Solid(kOrange, Flame(0.68f)).Lit(kCream, Drop(0.3f).Moved(0, -0.26f)));
    add("bolt", Tile(kViolet).Solid(kGold, Bolt(0.7f)));
    // A three-pointed star with equal radii has six corners on one circle, a hexagon; Border keeps
    // just its outline.
    add("energybarrier", Tile(kBlue.scaled(0.7f))
                             .Solid(kSky, Star(0, 0, 0.6f, 0.6f, 3).Border(0.06f))
                             .Solid(kWhite, Disc(0, 0, 0.24f)));
}

void AddConditions(const IconWriter& add) {
    add("poisoned",
        Tile(kViolet.scaled(0.6f)).Solid(kLime, Flask()).Flat(kOutline, Skull(0.28f).Moved(0, -0.16f)));
    add("weak", Tile(kRed.scaled(0.6f)).Solid(kWhite, Arrow(0.5f, 0.15f).Turned(180).Moved(0, 0.06f)));
    add("concuss", Tile(kSlate.scaled(1.5f))
                       .Solid(kWhite, Oval(0, 0, 0.58f, 0.28f).Border(0.04f))
                       .Solid(kGold, Star(-0.36f, 0.26f, 0.28f, 0.13f) | Star(0.24f, -0.22f, 0.38f, 0.17f)));
    // The arrow is turned before it is moved. In the other order the half turn would also carry it
    // to the opposite side, to (-0.46, -0.3).
    add("grenade_magnetic_slow", Tile(kSky.scaled(0.7f))
                                     .Solid(kWhite, Boot().Moved(-0.14f, 0))
                                     .Solid(kRed, Arrow(0.22f, 0.07f).Turned(180).Moved(0.46f, 0.3f)));
}

} // namespace

void MakeSkillIcons(Package& package) {
    // All groups write to this one folder, so an icon's name has to be unique across them and not
    // just within its own group.
    const IconWriter add{package, "ui/skinf/lobby"};
    AddGuardianSkills(add);
    AddGunnerSkills(add);
    AddAssassinSkills(add);
    AddChemistSkills(add);
    AddSpecialSkills(add);
    AddBossSkills(add);
    AddConditions(add);
}

} // namespace sample
