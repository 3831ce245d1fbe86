/*
 * Composes small pictures from figures, painted from back to front through a Stamp. Stamp scales
 * and moves each figure before it hands it to the shared Drawing, so the motifs and scenery can
 * use their own coordinates at any size and be nested in one another. The order of the calls
 * matters: later parts cover the feet, edges and joints of earlier ones. Sky instead creates a
 * Drawing of its own, and Hills returns a figure for the caller to paint.
 */
#include "tools/sample_content/paint/motifs.h"

#include "tools/sample_content/paint/symbols.h"

#include <cmath>

namespace sample {

using namespace figure;
using namespace ink;
using eng::Color;

// Returns the same stamp so that calls can be chained. The stamp is const because only the drawing
// it refers to changes, and that drawing must outlive it.
const Stamp& Stamp::Flat(const Color& color, const Figure& figure) const {
    _drawing.Flat(color, Placed(figure));
    return *this;
}

const Stamp& Stamp::Lit(const Color& color, const Figure& figure) const {
    _drawing.Lit(color, Placed(figure));
    return *this;
}

const Stamp& Stamp::Solid(const Color& color, const Figure& figure) const {
    _drawing.Solid(color, Placed(figure));
    return *this;
}

const Stamp& Stamp::Glow(const Color& color, const Figure& figure, float reach) const {
    // The reach is a length in the stamp's own units, so it has to be scaled along with the
    // figure; at a scale of 0.5 a reach of 0.6 becomes 0.3.
    _drawing.Glow(color, Placed(figure), reach * _scale);
    return *this;
}

namespace motif {

void HeroHead(const Stamp& at, const Color& hair) {
    const Figure skull = Disc(0, 0.08f, 0.84f);
    // The polygon only shapes the zigzag lower edge. Its upper corners lie outside the skull, so
    // the intersection gives the fringe exactly the skull's curve there.
    const Figure fringe = skull & Polygon({{-1, 1},
                                           {-1, -0.3f},
                                           {-0.6f, 0.2f},
                                           {-0.36f, 0.02f},
                                           {-0.2f, 0.28f},
                                           {0.06f, 0.02f},
                                           {0.3f, 0.3f},
                                           {0.5f, 0.06f},
                                           {0.64f, 0.2f},
                                           {1, -0.3f},
                                           {1, 1}});
    // The full skull goes first as the hair at the back; the face then covers its middle and the
    // fringe covers the top of the face.
    at.Solid(hair.scaled(0.75f), skull)
        .Solid(kSkin, Oval(0, -0.2f, 0.72f, 0.64f))
        .Solid(hair, fringe)
        .Flat(kOutline,
              Oval(0.3f, -0.24f, 0.13f, 0.18f).Mirrored() | Bow({0, -0.52f}, {0.13f, 0.1f}, 200, 340, 0.025f))
        .Flat(kWhite, Disc(0.26f, -0.17f, 0.055f) | Disc(-0.34f, -0.17f, 0.055f))
        .Flat(kPink.withAlpha(0.6f), Oval(0.48f, -0.48f, 0.12f, 0.07f).Mirrored())
        .Solid(kSlate, Box(0, 0.5f, 0.72f, 0.06f, 0.05f))
        .Solid(kGold, Oval(0.26f, 0.52f, 0.19f, 0.14f).Mirrored());
}

void ZombieHead(const Stamp& at) {
    // The hair comes from a box slightly larger than the head, 0.76 by 0.84 against 0.74 by 0.8,
    // so it covers the head's edge as well.
    at.Solid({0.52f, 0.78f, 0.36f}, Box(0, 0, 0.74f, 0.8f, 0.5f))
        .Solid({0.32f, 0.2f, 0.42f}, Box(0, 0, 0.76f, 0.84f, 0.5f) & Polygon({{-1, 1},
                                                                              {-1, 0.2f},
                                                                              {-0.4f, 0.56f},
                                                                              {-0.2f, 0.36f},
                                                                              {0.1f, 0.62f},
                                                                              {0.4f, 0.4f},
                                                                              {1, 0.6f},
                                                                              {1, 1}}))
        .Solid(kCream, Disc(-0.3f, 0.04f, 0.23f) | Disc(0.33f, 0.02f, 0.15f))
        .Flat(kRed, Disc(-0.27f, 0.02f, 0.08f) | Disc(0.31f, 0.02f, 0.06f))
        .Flat(kOutline, Box(0, -0.46f, 0.36f, 0.13f, 0.1f))
        .Flat(kWhite, Box(-0.15f, -0.39f, 0.07f, 0.07f) | Box(0.14f, -0.53f, 0.07f, 0.06f));
}

void BossHead(const Stamp& at) {
    // The horns are painted first so that the head hides their roots, which start at (0.5, 0.3),
    // well inside the head box.
    at.Solid(kCream, Taper({0.5f, 0.3f}, {0.84f, 0.88f}, 0.2f, 0.02f).Mirrored())
        .Solid(kRed.scaled(0.8f), Box(0, -0.1f, 0.72f, 0.66f, 0.34f))
        .Solid(kSlate, Box(0, -0.58f, 0.5f, 0.26f, 0.1f))
        .Flat(kSteel,
              Box(0.1f, -0.58f, 0.05f, 0.16f).Mirrored() | Box(0.32f, -0.58f, 0.05f, 0.16f).Mirrored())
        .Solid(kGold, Polygon({{0.1f, -0.1f}, {0.52f, -0.08f}, {0.56f, 0.22f}}).Mirrored());
}

void CrossedBlades(const Stamp& at) {
    // Each sword is finished before the next begins, so the second lies over the first as a whole.
    // The blade may be longer than 1 because it is tilted: its tip at 1.15 turned by 42 degrees
    // ends about 0.77 to the side and 0.85 up.
    for (const float turn : {42.0f, -42.0f}) {
        at.Solid(kSteel,
                 Polygon({{0, 1.15f}, {-0.16f, 0.86f}, {-0.14f, -0.5f}, {0.14f, -0.5f}, {0.16f, 0.86f}})
                     .Turned(turn))
            .Solid(turn > 0 ? kBlue : kRed, Line({{0, -0.55f}, {0, -1}}, 0.1f).Turned(turn))
            .Solid(kGold, Line({{-0.28f, -0.54f}, {0.28f, -0.54f}}, 0.07f).Turned(turn));
    }
}

void Target(const Stamp& at) {
    at.Solid(kWhite, Disc(0, 0, 0.86f))
        .Flat(kRed, Ring(0, 0, 0.72f, 0.12f) | Ring(0, 0, 0.32f, 0.1f))
        .Flat(kGold, Disc(0, 0, 0.12f));
}

void Portal(const Stamp& at) {
    at.Glow(kSky.withAlpha(0.8f), Disc(0, 0, 0.8f), 0.5f).Flat({0.3f, 0.2f, 0.75f}, Disc(0, 0, 0.76f));
    // One arm runs from near the centre outwards, and the five turned copies form the swirl. The
    // rim and its stars follow last so that they lie on top.
    at.Flat(kSky.withAlpha(0.7f), Bow({0.28f, 0}, {0.38f, 0.38f}, 20, 170, 0.06f).Around(5))
        .Glow(kWhite, Disc(0, 0, 0.08f), 0.6f);
    at.Solid(kGrey, Ring(0, 0, 0.84f, 0.12f)).Solid(kSky, Star(0, 0.84f, 0.15f, 0.1f, 2).Around(8));
}

void Chest(const Stamp& at, const Color& body, const Color& bands, bool open) {
    // The straps are taller than the chest and get cut to the lid and to the box separately, which
    // keeps the bands of both parts in line.
    const Figure box = Box(0, -0.4f, 0.78f, 0.38f, 0.08f), straps = Box(0.54f, 0, 0.1f, 1).Mirrored();
    // An open lid stands upright from 0.02 to 0.86. The closed one is a strongly rounded box cut
    // off at y = 0, which leaves a curved top and a flat lower edge.
    const Figure lid =
        open ? Box(0, 0.44f, 0.74f, 0.42f, 0.2f) : Box(0, 0.02f, 0.84f, 0.6f, 0.4f) & Box(0, 0.5f, 1, 0.5f);
    // An open lid shows its inside, hence the darker tone.
    at.Solid(body.scaled(open ? 0.6f : 1.08f), lid).Lit(bands, lid & straps);
    if (open)
        at.Glow({1, 0.95f, 0.6f}, Oval(0, 0.1f, 0.4f, 0.2f), 0.5f)
            .Solid(kGold, Disc(0, 0.04f, 0.24f) | Disc(0.38f, -0.02f, 0.2f).Mirrored());
    // The front comes after the gold: the middle coin reaches down to -0.2, but the box, whose top
    // is at -0.02, hides that part, so the gold seems to lie inside.
    at.Solid(body, box).Lit(bands, box & straps).Solid(bands, Box(0, -0.03f, 0.82f, 0.06f, 0.04f));
    at.Solid(bands.scaled(1.1f), Shield(0.22f).Moved(0, -0.14f))
        .Flat(kOutline, Taper({0, -0.1f}, {0, -0.22f}, 0.055f, 0.025f));
}

} // namespace motif

namespace scenery {

namespace {
constexpr Color kStone{0.95f, 0.9f, 0.8f}, kLeaf{0.2f, 0.68f, 0.36f};
}

void Tree(const Stamp& at, const Color& crown) {
    // The trunk runs up to 0.5 while the middle disc of the crown begins at 0.44, so the crown
    // covers the joint.
    at.Solid(kWood, Taper({0, 0.04f}, {0, 0.5f}, 0.07f, 0.04f))
        .Solid(crown, Disc(0, 0.72f, 0.28f) | Disc(0.22f, 0.54f, 0.22f).Mirrored())
        .Flat(kWhite.withAlpha(0.28f), Disc(-0.08f, 0.8f, 0.13f) | Disc(-0.27f, 0.58f, 0.08f));
}

void DeadTree(const Stamp& at) {
    // Trunk and branches are united into one figure and painted in a single call, so that they
    // merge instead of overlapping as separate pieces.
    at.Solid({0.24f, 0.17f, 0.28f}, Taper({0, 0.05f}, {0.06f, 0.6f}, 0.09f, 0.045f) |
                                        Line({{0.06f, 0.6f}, {-0.06f, 0.82f}, {0, 1}}, 0.028f) |
                                        Line({{0.04f, 0.45f}, {0.3f, 0.62f}, {0.34f, 0.84f}}, 0.028f) |
                                        Line({{0.02f, 0.34f}, {-0.26f, 0.52f}, {-0.4f, 0.5f}}, 0.028f));
}

void Palm(const Stamp& at) {
    // The trunk follows an ellipse from 180 to 132 degrees, that is from (0, 0) to about (0.2,
    // 0.89), where the leaves are attached below. A change to one has to be matched in the other.
    at.Solid(kWood, Bow({0.6f, 0}, {0.6f, 1.2f}, 180, 132, 0.04f));
    // A leaf is the lens where two discs overlap. It begins almost at the origin and reaches to
    // about x = 0.43, so turning it before moving it fans the leaves out from the top of the
    // trunk.
    for (const float turn : {-30.0f, 20.0f, 70.0f, 115.0f, 165.0f, 210.0f})
        at.Solid(kLeaf,
                 (Disc(0.22f, -0.17f, 0.28f) & Disc(0.22f, 0.2f, 0.28f)).Turned(turn).Moved(0.2f, 0.9f));
}

void Tombstone(const Stamp& at) {
    // The rounded box extends down to -0.4 and the second box keeps only what is above the ground,
    // so the top is round and the foot is flat.
    at.Solid(kGrey, Box(0, 0.3f, 0.34f, 0.7f, 0.33f) & Box(0, 1, 1, 1))
        .Flat(kSlate, Box(0, 0.55f, 0.045f, 0.24f) | Box(0, 0.63f, 0.16f, 0.045f));
}

void Pennant(const Stamp& at, const Color& cloth) {
    // The pole is painted after the cloth so that it covers the edge where the cloth is attached.
    at.Solid(cloth, Polygon({{0, 0.98f}, {0.56f, 0.8f}, {0, 0.58f}}))
        .Solid(kGold, Line({{0, 0}, {0, 1}}, 0.028f));
}

void Castle(const Stamp& at, const Color& roofs) {
    // The roof is wider than the walls by 35 percent and its height follows from the width: the
    // middle tower has walls up to 0.66 and a roof of 0.345, about 1 in all.
    const auto tower = [&](float x, float halfWidth, float height) {
        at.Solid(kStone, Box(x, height / 2, halfWidth, height / 2))
            .Solid(roofs, Roof(x, height, 1.35f * halfWidth, 2.3f * halfWidth))
            .Flat(kSlate, Box(x, height - 0.12f, 0.028f, 0.06f, 0.028f));
    };
    // From back to front: flag, middle tower, inner towers, wall, outer towers, gate. The flag's
    // foot at 0.96 disappears behind the roof tip, which is painted next.
    Pennant(at.At(0, 0.96f, 0.2f), kRed);
    tower(0, 0.15f, 0.66f);
    for (const float side : {-1.0f, 1.0f}) tower(0.28f * side, 0.09f, 0.54f);
    // The battlements overlap the top of the wall, from 0.28 to 0.36 against 0.3, so the union
    // leaves no gap.
    at.Solid(kStone.scaled(0.92f),
             Box(0, 0.15f, 0.5f, 0.15f) | (Box(0.07f, 0.32f, 0.04f, 0.04f) | Box(0.21f, 0.32f, 0.04f, 0.04f) |
                                           Box(0.35f, 0.32f, 0.04f, 0.04f))
                                              .Mirrored());
    for (const float side : {-1.0f, 1.0f}) tower(0.52f * side, 0.11f, 0.4f);
    // The gate reaches below the ground and is cut at y = 0, which keeps its arch but gives it a
    // straight foot.
    at.Solid(kWood, Box(0, 0.04f, 0.09f, 0.18f, 0.09f) & Box(0, 1, 1, 1));
}

void Pagoda(const Stamp& at) {
    for (int storey = 0; storey < 3; ++storey) {
        // Storeys start at 0, 0.29 and 0.58 with half widths of 0.34, 0.26 and 0.18. Each roof
        // ends 0.32 above its storey's foot, so the next storey overlaps it by 0.03. The half roof
        // starts at x = -0.01 so that the mirrored halves overlap in the middle.
        const float y = 0.29f * static_cast<float>(storey), half = 0.34f - 0.08f * static_cast<float>(storey);
        at.Solid(kRed.scaled(0.85f), Box(0, y + 0.1f, half, 0.1f))
            .Flat(kGold,
                  Box(0, y + 0.08f, 0.04f, 0.06f) | Box(0.6f * half, y + 0.09f, 0.025f, 0.04f).Mirrored())
            .Solid(kTeal.scaled(0.7f), Polygon({{-0.01f, y + 0.18f},
                                                {half + 0.1f, y + 0.18f},
                                                {half + 0.2f, y + 0.28f},
                                                {half, y + 0.26f},
                                                {half - 0.12f, y + 0.32f},
                                                {-0.01f, y + 0.32f}})
                                           .Mirrored());
    }
    at.Solid(kGold, Taper({0, 0.92f}, {0, 1.08f}, 0.035f, 0.005f));
}

void Fountain(const Stamp& at) {
    // The jet of water begins at 170 degrees, near the upper bowl, climbs to 0.94 and falls
    // outwards to about (0.43, 0.24). Its mirror image makes the other jet.
    at.Solid(kStone, Oval(0, 0.1f, 0.72f, 0.22f))
        .Lit(kSky, Oval(0, 0.15f, 0.6f, 0.13f))
        .Solid(kStone, Taper({0, 0.18f}, {0, 0.5f}, 0.08f, 0.05f) | Oval(0, 0.52f, 0.26f, 0.07f))
        .Lit({0.72f, 0.94f, 1}, Bow({0.22f, 0.42f}, {0.22f, 0.52f}, 170, -20, 0.035f).Mirrored());
}

void FerrisWheel(const Stamp& at) {
    constexpr float kHub = 0.58f, kRadius = 0.4f;
    constexpr Color kCabins[] = {kRed, kGold, kSky, kViolet};
    // The rim and spokes are built around the origin, since the spokes are turned about it, and
    // only then moved up to the hub.
    at.Solid(kWhite,
             (Ring(0, 0, kRadius, 0.014f) | Line({{0, 0}, {0, kRadius}}, 0.007f).Around(8)).Moved(0, kHub))
        .Solid(kPink, Line({{0.22f, 0}, {0, kHub}}, 0.022f).Mirrored())
        .Solid(kGold, Disc(0, kHub, 0.05f));
    // The cabins are placed one by one because turned copies would tilt; these stay upright and
    // hang 0.04 below their point on the rim. The first is at (0, 0.94). With four colours for
    // eight cabins, opposite ones match.
    for (int i = 0; i < 8; ++i) {
        const float turn = eng::kTwoPi * static_cast<float>(i) / 8;
        at.Solid(kCabins[i % 4], Box(kRadius * std::sin(turn), kHub - 0.04f + kRadius * std::cos(turn), 0.06f,
                                     0.05f, 0.035f));
    }
}

void Ship(const Stamp& at) {
    // Here x is the position of the mast and y its scale, so the rear mast, with its sail and
    // pennant, is 0.8 times the size of the front one.
    for (const glm::vec2& mast : {glm::vec2(-0.24f, 0.8f), glm::vec2(0.16f, 1)}) {
        const Stamp rig = at.At(mast.x, 0.12f, mast.y);
        Pennant(rig.At(0, 0.7f, 0.24f), kRed);
        rig.Solid(kWood, Line({{0, 0}, {0, 0.76f}}, 0.014f))
            .Solid(kCream, Box(0, 0.44f, 0.22f, 0.26f, 0.06f) - Disc(-0.62f, 0.44f, 0.48f));
    }
    // The hull follows the rigging and hides the feet of the masts, which stand at 0.12, below the
    // deck line at 0.2.
    at.Solid(kWood, Polygon({{-0.6f, 0.3f},
                             {-0.46f, 0},
                             {0.42f, 0},
                             {0.7f, 0.26f},
                             {0.4f, 0.2f},
                             {-0.36f, 0.2f},
                             {-0.38f, 0.3f}}))
        .Flat(kGold, Disc(0, 0.11f, 0.025f) | Disc(0.2f, 0.11f, 0.025f).Mirrored());
}

void Island(const Stamp& at, const Color& meadow, const Color& rock) {
    const Figure cliff = Polygon({{-0.97f, -0.04f},
                                  {-0.84f, -0.36f},
                                  {-0.64f, -0.42f},
                                  {-0.5f, -0.64f},
                                  {-0.3f, -0.56f},
                                  {-0.04f, -0.86f},
                                  {0.2f, -0.62f},
                                  {0.4f, -0.68f},
                                  {0.6f, -0.42f},
                                  {0.82f, -0.36f},
                                  {0.97f, -0.04f}})
                             .Grown(0.02f);
    // The shadows are intersected with the cliff so that they can't spill past its edge. The
    // darker oval sits lower than the lit meadow and shows as a rim along the front, while both
    // cover the cliff's straight top.
    at.Solid(rock, cliff)
        .Flat(kOutline.withAlpha(0.2f), cliff & (Polygon({{0.3f, 0}, {-0.04f, -0.9f}, {1, -0.9f}, {1, 0}}) |
                                                 Polygon({{-0.42f, 0}, {-0.5f, -0.7f}, {-0.28f, -0.6f}})))
        .Solid(meadow.scaled(0.72f), Oval(0, -0.06f, 1, 0.28f))
        .Lit(meadow, Oval(0, 0, 0.98f, 0.26f))
        .Flat(kWhite.withAlpha(0.16f), Oval(0, -0.03f, 0.62f, 0.15f));
}

void CloudBank(const Stamp& at, const Color& shade) {
    const Figure puffs = Cloud(0.8f) | Cloud(0.5f).Moved(0.85f, -0.14f) | Cloud(0.42f).Moved(-0.85f, -0.18f);
    // The lighter copy is cut with the same cloud shifted up and to the left, so the shade remains
    // visible as a strip along the lower and right edges.
    at.Flat(shade, puffs).Flat(eng::lerp(shade, kWhite, 0.75f), puffs & puffs.Moved(-0.04f, 0.12f));
}

Drawing Sky(int width, int height, const Color& low, const Color& high, glm::vec2 sun, const Color& light) {
    // Size of a pixel in plate units: a height of 200 gives 0.01. Since the height fixes the
    // scale, a wider plate shows more to the sides instead of stretching.
    const float unit = 2.0f / static_cast<float>(height);
    Drawing plate(width, height, unit, 2.2f * unit);
    plate.Gradient(low, high, Box(0, 0, 9, 9))
        .Glow(light.withAlpha(0.75f), Disc(sun.x, sun.y, 0.1f), 0.9f)
        .Flat(light, Disc(sun.x, sun.y, 0.14f));
    return plate;
}

Figure Hills(float height, float swell, float phase) {
    // The height above the line exceeds the true distance on slopes, and the factor 0.8 makes up
    // for that. The parameters are captured by value because the figure is used after this
    // function returns. The line stays within 1.4 times `swell` of `height`.
    return Figure([=](glm::vec2 p) {
        return 0.8f * (p.y - height -
                       swell * (std::sin(2.1f * p.x + phase) + 0.4f * std::sin(4.7f * p.x + 2 * phase)));
    });
}

} // namespace scenery

} // namespace sample
