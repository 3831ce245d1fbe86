/*
 * Paints the backgrounds, posters, cards, icons and button faces of the hub screens and stores
 * them as resource images. Each picture is built by a function that returns a finished
 * composition, and MakeHubPlates pairs it with its name. Coordinates have their origin in the
 * centre with y upwards, and the height of a canvas spans 2 units, so its half width equals its
 * aspect ratio. Later strokes cover earlier ones, which makes the order of the calls the depth
 * order of the picture. Stamps place a motif at a position and scale, and can be nested.
 */
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/paint/motifs.h"
#include "tools/sample_content/paint/symbols.h"

#include <string>

namespace sample {

namespace {

using namespace figure;
using namespace ink;
using eng::Color;

using namespace scenery;

constexpr Color kMeadow{0.48f, 0.82f, 0.34f}, kRock{0.66f, 0.46f, 0.32f}, kCloudShade{0.76f, 0.88f, 1},
    kSunlight{1, 0.98f, 0.85f};
constexpr Color kNoonLow{0.8f, 0.95f, 1}, kNoonHigh{0.2f, 0.58f, 0.95f};

// The origin lies between the feet of the stand, so callers place it by the point where it touches
// the ground. One leg is drawn and mirrored to get the other.
void StandingTarget(const Stamp& at) {
    at.Solid(kWood, Line({{0.22f, 0}, {0, 0.6f}}, 0.04f).Mirrored());
    motif::Target(at.At(0, 0.62f, 0.42f));
}

void Colosseum(const Stamp& at) {
    constexpr Color kSand{0.96f, 0.82f, 0.56f};
    // The pennants come first, so that the walls hide the lower ends of their poles.
    Pennant(at.At(-0.62f, 0.3f, 0.46f), kBlue);
    Pennant(at.At(0.62f, 0.3f, 0.46f), kRed);
    at.Solid(kSand, Oval(0, 0.04f, 0.72f, 0.2f) | Box(0, 0.2f, 0.72f, 0.16f))
        .Solid(kCream, Oval(0, 0.36f, 0.72f, 0.18f))
        .Lit(kSand.scaled(0.75f), Oval(0, 0.35f, 0.58f, 0.12f));
    for (int arch = -3; arch <= 3; ++arch) {
        const float x = 0.19f * static_cast<float>(arch);
        // The squared term lifts the outer arches along the curve of the wall: the middle one sits
        // at 0.02, the outermost at x = 0.57 sit at about 0.085.
        at.Flat(kWood.scaled(0.6f), Box(x, 0.02f + 0.2f * x * x, 0.05f, 0.1f, 0.045f));
    }
    at.Glow(kGold.withAlpha(0.8f), Disc(0, 0.62f, 0.15f), 0.35f);
    motif::CrossedBlades(at.At(0, 0.62f, 0.36f));
}

/// The hub's six islands, each inside the touch area of its mode.
Drawing Islands() {
    // No sky or other backdrop is painted here, only the islands, their paths and the clouds.
    Drawing plate(1024, 704, 2.0f / 704, 0.006f);
    const Stamp all(plate);
    // Five paths run from the central battlefield to the other islands. They are drawn before the
    // islands, which then cover both ends.
    for (const glm::vec2& to :
         {glm::vec2(-0.87f, 0.08f), {0.82f, 0.14f}, {-0.92f, -0.58f}, {0.86f, -0.58f}, {0, 0.5f}})
        all.Solid(kWood.scaled(1.25f), Line({{0, -0.4f}, to}, 0.016f));

    const Stamp castle = all.At(0, 0.52f, 0.38f);
    Island(castle, kMeadow, kRock);
    for (const float x : {-0.76f, 0.76f}) Tree(castle.At(x, 0, 0.42f), kGreen);
    Castle(castle.At(0, -0.08f, 1.08f), kBlue);

    const Stamp practice = all.At(-0.87f, 0.12f, 0.41f);
    Island(practice, kMeadow, kRock);
    // Positions from here on are relative to the island's own stamp, so moving or resizing an
    // island takes its scenery along.
    Tree(practice.At(-0.66f, 0.02f, 0.62f), kGreen);
    StandingTarget(practice.At(0.5f, 0.02f, 0.55f));
    StandingTarget(practice.At(-0.08f, -0.12f, 0.88f));

    const Stamp expedition = all.At(0.82f, 0.16f, 0.41f);
    Island(expedition, {0.72f, 0.9f, 0.98f}, {0.42f, 0.48f, 0.72f});
    for (const float x : {-0.7f, -0.56f, 0.58f, 0.74f})
        expedition.Solid(kViolet, Star(x, 0.12f, 0.5f - 0.42f * std::abs(x), 0.07f, 2));
    motif::Portal(expedition.At(0, 0.3f, 0.46f));

    const Stamp park = all.At(-0.92f, -0.56f, 0.46f);
    Island(park, kLime.scaled(0.95f), kRock);
    FerrisWheel(park.At(0.3f, 0.02f, 0.8f));
    Tree(park.At(-0.62f, 0, 0.62f), kPink);
    Fountain(park.At(-0.16f, -0.16f, 0.44f));

    const Stamp zombies = all.At(0.86f, -0.56f, 0.46f);
    Island(zombies, {0.5f, 0.42f, 0.66f}, {0.36f, 0.3f, 0.4f});
    zombies.Glow(kLime.withAlpha(0.7f), Oval(0, 0.1f, 0.3f, 0.1f), 0.5f);
    DeadTree(zombies.At(0.6f, 0, 0.8f));
    Tombstone(zombies.At(-0.66f, -0.04f, 0.3f));
    Tombstone(zombies.At(-0.42f, 0.08f, 0.4f));
    motif::ZombieHead(zombies.At(0.06f, 0.2f, 0.38f));

    // The battlefield is the last island, so it lies over whatever its neighbours and the paths
    // extend into its area.
    const Stamp battlefield = all.At(0, -0.36f, 0.48f);
    Island(battlefield, kMeadow, kRock);
    Colosseum(battlefield.At(0, 0, 1));
    // Each vector holds x, y and scale. The clouds come last and may drift over the islands.
    for (const glm::vec3& cloud : {glm::vec3(-0.6f, 0.82f, 0.14f),
                                   {1.1f, 0.86f, 0.11f},
                                   {-0.4f, -0.86f, 0.1f},
                                   {0.44f, -0.04f, 0.07f}})
        CloudBank(all.At(cloud.x, cloud.y, cloud.z), kCloudShade);
    return plate;
}

/// A meadow under the noon sky.
Drawing Lawn(int width, int height) {
    Drawing plate = Sky(width, height, kNoonLow, kNoonHigh, {-0.25f, 0.64f}, kSunlight);
    CloudBank(Stamp(plate, 0.4f, 0.62f, 0.2f), kCloudShade);
    CloudBank(Stamp(plate, -1.1f, 0.5f, 0.26f), kCloudShade);
    plate.Lit({0.42f, 0.74f, 0.6f}, Hills(0, 0.07f, 1)).Lit(kMeadow, Hills(-0.22f, 0.04f, 4));
    return plate;
}

// The screens crop the posters to a third of their height in width, and cover the lowest quarter.

Drawing PracticePoster() {
    // With a height of 2 units, the crop described above leaves x between about -0.33 and 0.33,
    // and the free part begins at y = -0.5. The motifs are centred or footed within these limits.
    Drawing plate = Lawn(360, 640);
    StandingTarget(Stamp(plate, 0.19f, -0.02f, 0.34f));
    StandingTarget(Stamp(plate, -0.06f, -0.28f, 0.64f));
    motif::HeroHead(Stamp(plate, 0.13f, -0.3f, 0.17f), kSky);
    return plate;
}

Drawing ParkPoster() {
    Drawing plate = Lawn(300, 720);
    FerrisWheel(Stamp(plate, 0, -0.14f, 0.68f));
    Tree(Stamp(plate, -0.3f, -0.3f, 0.4f), kPink);
    Fountain(Stamp(plate, 0.1f, -0.44f, 0.3f));
    return plate;
}

// Wide screens crop an eighth of the cards' height at the top and at the bottom.

Drawing NoviceCard() {
    // The crop leaves y between -0.75 and 0.75, which is why the lowest stand has its feet at
    // -0.7.
    Drawing plate = Lawn(640, 360);
    Tree(Stamp(plate, -1.45f, -0.45f, 0.95f), kGreen);
    StandingTarget(Stamp(plate, 1.35f, -0.35f, 0.7f));
    StandingTarget(Stamp(plate, 0.68f, -0.7f, 1.15f));
    motif::HeroHead(Stamp(plate, -0.55f, -0.14f, 0.6f), kSky);
    return plate;
}

Drawing VeteranCard() {
    Drawing plate = Sky(640, 360, kOrange, {0.4f, 0.16f, 0.5f}, {0, 0}, kCream);
    // Twelve rays, 30 degrees apart, each about 14 degrees wide, so rays and gaps are nearly
    // equal. Their length of 2.4 reaches beyond the corners, which lie about 2.04 from the centre.
    plate.Flat(kGold.withAlpha(0.22f), Polygon({{0, 0}, {-0.3f, 2.4f}, {0.3f, 2.4f}}).Around(12))
        .Solid(kWhite, Wings(3).Scaled(1.3f).Moved(0, -0.12f));
    motif::HeroHead(Stamp(plate, 0, -0.22f, 0.54f), kRed);
    // The crown follows the head so that it sits in front of it.
    plate.Solid(kGold, Crown(0.3f).Moved(0, 0.4f));
    return plate;
}

Drawing ZombiePoster() {
    Drawing plate =
        Sky(480, 640, {0.4f, 0.7f, 0.3f}, {0.12f, 0.06f, 0.26f}, {0.3f, 0.62f}, {0.92f, 1, 0.75f});
    plate.Lit({0.2f, 0.2f, 0.3f}, Hills(-0.12f, 0.07f, 2));
    DeadTree(Stamp(plate, -0.2f, 0.02f, 0.8f));
    Tombstone(Stamp(plate, 0.54f, -0.24f, 0.32f));
    motif::ZombieHead(Stamp(plate, 0.02f, -0.04f, 0.42f));
    // This nearest hill is drawn after the figures and hides their lower parts.
    plate.Solid({0.26f, 0.22f, 0.34f}, Hills(-0.4f, 0.03f, 5));
    return plate;
}

Drawing PortalHall() {
    Drawing plate = Sky(960, 540, {0.2f, 0.3f, 0.6f}, {0.04f, 0.05f, 0.16f}, {0, 0.1f}, kSky);
    plate.Lit({0.13f, 0.16f, 0.32f}, Hills(-0.3f, 0.12f, 0.5f))
        .Lit({0.09f, 0.1f, 0.22f}, Hills(-0.58f, 0.03f, 3));
    for (const float x : {0.95f, 1.45f})
        plate.Solid({0.3f, 0.24f, 0.6f}, Star(x, -0.35f, 0.4f * x, 0.1f, 2).Mirrored());
    // The stage book covers all but the left third.
    motif::Portal(Stamp(plate, -1.17f, 0.2f, 0.42f));
    return plate;
}

/// Dim, because the machines and their texts are shown in front of it.
Drawing Forge() {
    Drawing plate(768, 512, 2.0f / 512, 0.01f);
    // The box is far larger than the canvas, so the gradient fills it to the edges.
    plate.Gradient({0.3f, 0.17f, 0.1f}, {0.08f, 0.09f, 0.14f}, Box(0, 0, 9, 9));
    plate.Lit({0.17f, 0.18f, 0.24f},
              (Gear(0.55f, 10).Moved(1.3f, 0.7f) | Gear(0.32f, 8).Moved(1.25f, -0.12f)).Mirrored());
    plate.Glow(kOrange.withAlpha(0.5f), Disc(0, -0.3f, 0.15f), 1)
        .Solid(kSlate, Oval(0, -0.72f, 0.9f, 0.2f))
        .Solid(kGrey.scaled(0.7f), Oval(0, -0.62f, 0.72f, 0.15f));
    plate.Flat(kGold.withAlpha(0.7f), Oval(0, -0.62f, 0.58f, 0.1f).Border(0.008f));
    return plate;
}

Drawing Reactor() {
    Drawing plate(768, 512, 2.0f / 512, 0.01f);
    plate.Gradient({0.1f, 0.12f, 0.18f}, {0.16f, 0.2f, 0.3f}, Box(0, 0, 9, 9));
    plate.Solid(kSlate, Box(0, 0.2f, 1.6f, 0.05f) | Box(0, -0.2f, 1.6f, 0.05f))
        .Glow(kSky.withAlpha(0.5f), Disc(0, 0, 0.55f), 0.6f);
    // The dark disc covers the middle of the gear and leaves a toothed rim, with the bright ring
    // just inside the opening.
    plate.Solid(kSlate.scaled(1.3f), Gear(0.72f, 12))
        .Solid({0.06f, 0.12f, 0.22f}, Disc(0, 0, 0.48f))
        .Flat(kSky, Ring(0, 0, 0.44f, 0.012f));
    return plate;
}

/// A face for a button or title: three shading bands inside a thin gold rim.
Drawing Plate(int width, const Color& face, const Figure& outline) {
    Drawing plate(width, 96, 2.0f / 96, 0.05f);
    // Shrinking by 0.08 leaves a rim of nearly 4 pixels, as one unit is 48 pixels here. The gloss
    // is cut off below y = 0.25, so it lightens only the upper part of the face.
    const Figure inner = outline.Grown(-0.08f);
    plate.Solid(kGold, outline)
        .Gradient(face.scaled(0.55f), face.scaled(1.1f), inner)
        .Flat(kWhite.withAlpha(0.13f), inner.Grown(-0.05f) & Box(0, 1.25f, 9, 1));
    return plate;
}

Drawing AmmunitionBadge() {
    Drawing badge(192, 192, 2.0f / 192, 0.04f);
    badge.Solid(kGold, Shield(0.86f)).Lit(kRed.scaled(0.7f), Shield(0.74f));
    // The case is drawn after the tip and covers its lower half, so each pair reads as one round.
    for (const float x : {-0.32f, 0.0f, 0.32f})
        badge.Solid(kOrange, Oval(x, 0.24f, 0.1f, 0.28f)).Solid(kGold, Box(x, -0.06f, 0.11f, 0.26f, 0.03f));
    return badge;
}

Drawing ParkIcon() {
    Drawing icon(128, 128, 2.0f / 128, 0.035f);
    FerrisWheel(Stamp(icon, 0, -0.92f, 1.8f));
    return icon;
}

} // namespace

void MakeHubPlates(Package& package) {
    const auto add = [&](const char* name, const Drawing& plate) {
        package.ResourceImage(std::string(kArtFolder) + name, plate.Finish());
    };
    add("UI_v542/ui_v542_lumivex_6islands_clean", Islands());
    add("card_tan_binh", NoviceCard());
    add("card_cao_thu", VeteranCard());
    add("UI_v532/ui_v532_dau_tap_poster", PracticePoster());
    add("UI_v532/ui_v532_vien_chinh_portal_bg", PortalHall());
    add("UI_v532/ui_v532_nap_dan_badge", AmmunitionBadge());
    add("UI_v532/ui_v532_forge_pedestal_bg", Forge());
    add("UI_v513/ui_v513_tinhthong_reactor_mobile", Reactor());
    add("UI_v510/ui_v510_zombie_lacvien_art", ZombiePoster());
    add("UI_v512/ui_v512_pc_park_art", ParkPoster());
    add("UI_v512/ui_v512_pc_park_icon", ParkIcon());
    // Both buttons share this outline. The canvas of 336 by 96 has a half width of 3.5, so the
    // pill leaves 0.07 free on every side.
    const Figure pill = Box(0, 0, 3.43f, 0.93f, 0.5f);
    add("UI_v508/ui_v508_emerald_pill_btn", Plate(336, {0.16f, 0.72f, 0.42f}, pill));
    add("UI_v508/ui_v508_tintable_pill_btn", Plate(336, {0.74f, 0.6f, 0.5f}, pill));
    add("UI_v508/ui_v508_header_banner",
        Plate(528, {0.17f, 0.23f, 0.38f},
              Polygon({{-1, 0.78f}, {4.85f, 0.78f}, {5.28f, 0}, {4.85f, -0.78f}, {-1, -0.78f}})
                  .Grown(0.14f)
                  .Mirrored()));
}

} // namespace sample
