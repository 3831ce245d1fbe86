/*
 * Models flight devices from simple solids and lofts and lists them in a constant table. A row
 * holds a builder, two tones and a variant number, and calling the builder with the other three
 * yields the finished shape. Builders tone each part before adding it to the whole, because Toned
 * shades by the height within whatever it is given. Devices worn on the back are modelled in place
 * around the origin, while board, saucer and carpet are modelled around their own centre and moved
 * by kBelowFeet as the last step. ExhaustOf depends on the same split.
 */
#include "tools/sample_content/creatures/flight_devices.h"

#include "tools/sample_content/creatures/modelling.h"
#include "tools/sample_content/weapons/gun_parts.h"

#include "engine/space.h"

#include <array>
#include <cmath>

namespace sample {

namespace {

using glm::vec2;
using glm::vec3;

/// The distance from a rider's shoulder blades down to the surface they stand on.
constexpr vec3 kBelowFeet{0, -0.585f, 0.08f};

// A profile point is a radius and a height, so foot is where height 0 on the axis ends up. Moving
// after toning does not alter the shading, as Toned measures height from the part's own lowest
// point.
Shape Upright(std::span<const vec2> profile, const vec3& foot, Tone tone, int sides = 14) {
    return Toned(Lathe(profile, sides), tone).Move(foot);
}
// A light of 0.5, as used for flames and lamps, makes a part seem to glow: its lowest,
// downward-facing point gets a brightness of 0.62 instead of 0.12.
Shape Ball(const vec3& at, const vec3& radii, Tone tone, float light = 0) {
    return Toned(Ellipsoid(radii, 10), tone, light).Move(at);
}

/// Tanks with nozzles that point down; later ones have more of them, and fins.
Shape JetPack(Tone body, Tone accent, int variant) {
    Shape jet = Toned(Box({0.16f, 0.22f, 0.07f}, 0.03f), Tone::Slate).Move({0, -0.02f, -0.04f});
    // Variants 1 and 2 both get two tanks and differ only in the reach of their fins.
    const int tanks = variant == 0 ? 1 : variant >= 3 ? 4 : 2;
    for (int i = 0; i < tanks; ++i) {
        // Even i sits at negative x and odd i at positive x; from i = 2 on, a tank belongs to the
        // smaller, higher outer pair. For i = 3 both side and outer are 1, which gives size 0.75
        // and x = 0.085 + 0.13 = 0.215. A single tank stays in the middle and is enlarged instead.
        const float side = tanks == 1 ? 0 : i % 2 ? 1.0f : -1.0f, outer = i > 1 ? 1.0f : 0.0f;
        const float size = tanks == 1 ? 1.35f : 1 - 0.25f * outer;
        const vec3 at(side * (0.085f + 0.13f * outer), -0.16f + 0.05f * outer, -0.115f + 0.02f * outer);
        // The heights of the lowest three points are not scaled, so the rounded bottom is equally
        // tall on all tanks. The heights must keep rising: at the smallest size, 0.75, the fourth
        // point is at 0.165, still well above the third at 0.06.
        const std::array<vec2, 8> tank{{{0.03f * size, 0},
                                        {0.066f * size, 0.02f},
                                        {0.07f * size, 0.06f},
                                        {0.07f * size, 0.22f * size},
                                        {0.055f * size, 0.28f * size},
                                        {0.03f * size, 0.325f * size},
                                        {0.012f * size, 0.35f * size},
                                        {0, 0.355f * size}}};
        // Runs from the inside of the lip outwards and up to a disc at height 0.005. That disc has
        // the radius of the tank's bottom rim, 0.03 * size, and so fills the opening there.
        const std::array<vec2, 5> nozzle{{{0.03f * size, -0.075f},
                                          {0.058f * size, -0.08f},
                                          {0.052f * size, -0.03f},
                                          {0.03f * size, 0.005f},
                                          {0, 0.005f}}};
        jet.Add(Upright(tank, at, body)).Add(Upright(nozzle, at, Tone::Slate));
        jet.Add(
            Toned(Cylinder(0.074f * size, 0.03f, 14, 0.008f), accent).Move(at + vec3(0, 0.14f * size, 0)));
        jet.Add(Ball(at - vec3(0, 0.065f, 0), vec3(0.034f, 0.03f, 0.034f) * size, Tone::Orange, 0.5f));
    }
    if (variant == 0) return jet;
    for (const float side : {-1.0f, 1.0f}) {
        const float reach = variant >= 2 ? 0.42f : 0.3f;
        const std::array<vec2, 5> fin{{{0.14f, -0.06f},
                                       {reach, -0.12f},
                                       {reach + 0.04f, -0.02f},
                                       {reach - 0.06f, 0.08f},
                                       {0.14f, 0.10f}}};
        Shape blade = Toned(Plate(fin, 0.03f, 0.01f), accent);
        // The outline is drawn for positive x and mirrored for the other side. The turn that
        // follows has the sign of the side, so both fins sweep the same way; with an unsigned
        // angle one would point forwards and the other back.
        if (side < 0) blade.Scale({-1, 1, 1});
        jet.Add(blade.Turn({0, side * 16, 0}).Move({0, 0.03f, -0.1f}));
    }
    return jet;
}

/// Blades on a mast over the head.
Shape Rotor(Tone body, Tone accent, int variant) {
    Shape rotor = Toned(Box({0.14f, 0.18f, 0.08f}, 0.03f), body).Move({0, 0, -0.05f});
    rotor.Add(
        Toned(Horn({{0, 0.05f, -0.10f}, {0, 0.4f, -0.20f}, {0, 0.68f, -0.16f}}, {0.028f, 0.022f, 0.018f}, 8),
              Tone::Slate));
    const int blades = variant == 0 ? 5 : 4;
    for (int i = 0; i < blades; ++i) {
        const float turn = eng::kTwoPi * static_cast<float>(i) / static_cast<float>(blades);
        // The across vector is at right angles to the blade's direction, since the x and z
        // products cancel out. Its y of 0.25 pitches the blade by about 14 degrees; with 0 the
        // blades would lie flat.
        const vec3 direction(std::cos(turn), 0, std::sin(turn)), across(-direction.z, 0.25f, direction.x),
            hub(0, 0.69f, -0.16f);
        // Variant 0 has five short, broad blades, the others four long, narrow ones.
        const float wide = variant == 0 ? 0.085f : 0.045f, reach = variant == 0 ? 0.36f : 0.52f;
        const std::array<Section, 5> blade{{{hub + direction * 0.03f, wide * 0.4f, 0.01f},
                                            {hub + direction * (reach * 0.3f), wide * 0.9f, 0.01f},
                                            {hub + direction * (reach * 0.65f), wide, 0.009f},
                                            {hub + direction * (reach * 0.9f), wide * 0.7f, 0.007f},
                                            {hub + direction * reach, wide * 0.1f, 0.004f}}};
        rotor.Add(Toned(Loft(blade, across, 6), i % 2 ? accent : body, 0.2f));
    }
    return rotor.Add(Ball({0, 0.70f, -0.16f}, {0.05f, 0.045f, 0.05f}, Tone::Gold));
}

/// Boxing gloves on springs.
Shape SpringGloves(Tone body, Tone accent, int) {
    Shape gloves = Toned(Box({0.2f, 0.14f, 0.08f}, 0.03f), accent).Move({0, -0.02f, -0.05f});
    for (const float side : {-1.0f, 1.0f}) {
        std::vector<Section> spring;
        // Steps of an eighth of a turn make 30 / 8 = 3.75 coils. The offset circles in the y-z
        // plane while the axis itself runs outwards and up, from the box on the back to the glove.
        // Fewer steps per turn would make the coils visibly angular.
        for (int i = 0; i <= 30; ++i) {
            const float turn = 0.7853982f * static_cast<float>(i), t = static_cast<float>(i) / 30;
            const vec3 axis =
                glm::mix(vec3(side * 0.09f, -0.02f, -0.09f), vec3(side * 0.27f, 0.2f, -0.14f), t);
            spring.push_back({axis + vec3(0, std::cos(turn), std::sin(turn)) * 0.034f, 0.008f, 0.008f});
        }
        gloves.Add(Toned(Loft(spring, eng::kRight, 5), Tone::Steel, 0.2f));
        gloves.Add(Ball({side * 0.31f, 0.25f, -0.14f}, {0.082f, 0.09f, 0.075f}, body));
        gloves.Add(Ball({side * 0.255f, 0.27f, -0.09f}, {0.04f, 0.05f, 0.035f}, body));
        gloves.Add(Toned(Cylinder(0.055f, 0.04f, 12, 0.01f).Turn({0, 0, side * -42}), Tone::White)
                       .Move({side * 0.255f, 0.185f, -0.14f}));
    }
    return gloves;
}

/// Elongated in the hero's forward direction, with upturned ends.
Shape Board(Tone body, Tone accent, int variant) {
    const float length = variant == 3 ? 0.62f : 0.5f, width = variant == 2 ? 0.15f : 0.125f;
    std::vector<Section> deck, stripe;
    for (int i = 0; i <= 8; ++i) {
        // Here t runs from -1 at the tail to 1 at the nose. The fifth power keeps the deck wide
        // for most of its length: end is still about 0.87 at t = 0.75 and drops to 0 at the tips.
        // The max keeps a rounding error from putting a negative number under the root.
        const float t = static_cast<float>(i) / 4 - 1,
                    end = std::sqrt(std::max(1 - std::pow(std::fabs(t), 5.0f), 0.0f));
        const vec3 at(0, 0.07f * t * t * t * t, t * length);
        deck.push_back({at, width * (0.1f + 0.9f * end), 0.022f * (0.4f + 0.6f * end)});
        // The stripe is a second, slimmer loft that mostly lies inside the deck. In the middle its
        // top is at 0.006 + 0.020 = 0.026 against the deck's 0.022, so it stands out by 0.004
        // above and stays hidden below. The added 0.001 keeps its width above zero at the tips.
        stripe.push_back(
            {at + vec3(0, 0.006f, 0), width * 0.36f * end + 0.001f, 0.020f * (0.4f + 0.6f * end)});
    }
    Shape board = Toned(Loft(deck, eng::kRight, 10), body);
    board.Add(Toned(Loft(stripe, eng::kRight, 8), accent, 0.2f));
    for (const float z : {-0.55f, 0.5f}) {
        board.Add(Ball({0, -0.035f, z * length}, {0.08f, 0.03f, 0.09f}, Tone::Slate));
        board.Add(Ball({0, -0.055f, z * length}, {0.055f, 0.02f, 0.065f},
                       variant == 0 ? Tone::Orange : Tone::Blue, 0.5f));
    }
    // These coordinates are absolute and fit the length of 0.62 that only this variant has; the
    // bow starts inside the deck and ends at 0.72. Anyone who changes that length has to move them
    // too.
    if (variant == 3) { // a ship's bow, and a fin behind
        const std::array<vec2, 4> fin{{{-0.6f, 0}, {-0.42f, 0}, {-0.56f, 0.2f}, {-0.68f, 0.22f}}};
        board.Add(Toned(SideCut(fin, 0.03f, accent), accent));
        board.Add(
            Toned(Horn({{0, 0.02f, 0.5f}, {0, 0.08f, 0.66f}, {0, 0.16f, 0.72f}}, {0.06f, 0.04f, 0.005f}, 8),
                  accent));
    }
    return board.Move(kBelowFeet);
}

/// A plate for two feet with an engine below.
Shape Saucer(Tone body, Tone accent, int variant) {
    const float size = variant == 0 ? 1 : 0.62f;
    const std::array<vec2, 8> profile{{{0, -0.08f},
                                       {0.14f, -0.075f},
                                       {0.24f, -0.04f},
                                       {0.36f, -0.012f},
                                       {0.365f, 0.002f},
                                       {0.25f, 0.018f},
                                       {0.235f, 0.010f},
                                       {0, 0.010f}}};
    std::vector<vec2> scaled;
    // Only the radius shrinks, so a small saucer is as thick as the large one. Its rim is at 0.365
    // * 0.62 = 0.226.
    for (const vec2& p : profile) scaled.push_back({p.x * size, p.y});
    Shape saucer = Toned(Lathe(scaled, 24), body);
    for (int i = 0; i < 8; ++i) {
        const float turn = 0.7853982f * static_cast<float>(i);
        saucer.Add(Ball({0.295f * size * std::sin(turn), 0.008f, 0.295f * size * std::cos(turn)},
                        {0.022f, 0.012f, 0.022f}, accent, 0.4f));
    }
    saucer.Add(Ball({0, -0.08f, 0}, {0.12f * size, 0.03f, 0.12f * size}, Tone::Teal, 0.5f));
    if (variant == 2) { // bat's wings at its sides
        for (const float side : {-1.0f, 1.0f}) {
            const std::array<vec2, 7> wing{{{0, -0.02f},
                                            {0.07f, -0.05f},
                                            {0.13f, -0.02f},
                                            {0.2f, -0.04f},
                                            {0.26f, 0.06f},
                                            {0.12f, 0.07f},
                                            {0, 0.05f}}};
            // The turn lays the upright outline almost flat. The root at x = 0.2 is inside the
            // small saucer's rim at 0.226, so no gap shows. Mirroring comes after the move and
            // therefore carries the root to -0.2 as well.
            Shape blade = Toned(Plate(wing, 0.018f, 0.006f), accent).Turn({-70, 0, 0}).Move({0.2f, 0, 0});
            saucer.Add(side < 0 ? blade.Scale({-1, 1, 1}) : blade);
        }
    }
    return saucer.Move(kBelowFeet);
}

/// Cloth that ripples, with a border and tassels.
Shape Carpet(Tone body, Tone accent, int) {
    // Makes one sheet of cloth; half is half its width. The carpet stacks three of them, each
    // narrower, shorter and lifted a little more, so that the lower ones remain visible as
    // borders.
    const auto layer = [](float half, float length, float thick, float lift) {
        std::vector<Section> cloth;
        for (int i = 0; i <= 12; ++i) {
            const float t = static_cast<float>(i) / 6 - 1;
            // The sine gives nearly two waves over the length. The second term bends up only the
            // outer 30 percent at either end, by at most 0.05 * 0.3 = 0.015.
            cloth.push_back({{0, lift + 0.02f * std::sin(t * 6) + 0.05f * std::max(std::fabs(t) - 0.7f, 0.0f),
                              t * length},
                             half,
                             thick});
        }
        return Loft(cloth, eng::kRight, 8);
    };
    Shape carpet = Toned(layer(0.25f, 0.44f, 0.011f, 0), accent);
    carpet.Add(Toned(layer(0.20f, 0.39f, 0.010f, 0.004f), body));
    carpet.Add(Toned(layer(0.07f, 0.3f, 0.010f, 0.008f), accent, 0.15f));
    for (const float end : {-1.0f, 1.0f}) {
        for (int i = 0; i < 6; ++i) {
            // The sine is the cloth's own ripple at t = 1 or -1, so the tassels start at the
            // height of the edge. A change to the ripple in the layers must be repeated here.
            const vec3 at(-0.2f + 0.08f * static_cast<float>(i), 0.012f + 0.02f * std::sin(end * 6),
                          end * 0.44f);
            carpet.Add(Toned(Horn({at, at + vec3(0, -0.02f, end * 0.06f)}, {0.011f, 0.015f}, 5), Tone::Gold));
        }
    }
    return carpet.Move(kBelowFeet);
}

/// Slung over the shoulder.
Shape Broom(Tone body, Tone accent, int) {
    Shape broom = Toned(Horn({{0.3f, 0.42f, -0.06f}, {0.05f, 0.08f, -0.075f}, {-0.17f, -0.22f, -0.08f}},
                             {0.015f, 0.017f, 0.018f}, 8),
                        body);
    for (int i = 0; i < 14; ++i) {
        // Successive bristles are a golden angle apart, and the root makes the radius grow so that
        // they fill a disc evenly, without rows. The first has radius 0 and the last about 0.079.
        const float turn = 2.39996f * static_cast<float>(i), out = 0.022f * std::sqrt(static_cast<float>(i));
        const vec3 spread(out * std::cos(turn), 0.7f * out * std::sin(turn), out * std::sin(turn)),
            from(-0.165f, -0.215f, -0.08f);
        // A bristle starts close to the binding, bulges to 1.2 times its spread halfway and tapers
        // to a thin tip. Its course continues the line of the stick.
        broom.Add(Toned(Horn({from + spread * 0.3f, from + vec3(-0.085f, -0.115f, 0) + spread * 1.2f,
                              from + vec3(-0.19f, -0.25f, 0) + spread},
                             {0.015f, 0.017f, 0.003f}, 5),
                        i % 3 ? Tone::Gold : Tone::Stone));
    }
    return broom.Add(Ball({-0.17f, -0.22f, -0.08f}, {0.034f, 0.034f, 0.034f}, accent));
}

// A variant number has meaning only for its own builder; SpringGloves, Carpet and Broom ignore it.
// The table lives as long as the program, so the span handed out stays valid.
constexpr FlightDevice kDevices[] = {
    {"wing10", JetPack, Tone::Red, Tone::White, 0},    {"wing15", SpringGloves, Tone::Red, Tone::Slate, 0},
    {"wing18", JetPack, Tone::White, Tone::Blue, 2},   {"wing23", JetPack, Tone::Steel, Tone::Green, 1},
    {"wing31", JetPack, Tone::Black, Tone::Violet, 2}, {"wing32", Saucer, Tone::Black, Tone::Red, 2},
    {"wing33", Saucer, Tone::Steel, Tone::Gold, 0},    {"wing34", Carpet, Tone::Red, Tone::Gold, 0},
    {"wing35", Carpet, Tone::Violet, Tone::Green, 0},  {"wing36", Rotor, Tone::Violet, Tone::White, 0},
    {"wing37", Rotor, Tone::Slate, Tone::Orange, 1},   {"wing38", Saucer, Tone::Leaf, Tone::Gold, 1},
    {"wing40", Board, Tone::Red, Tone::Gold, 0},       {"wing41", Board, Tone::Leaf, Tone::Rock, 1},
    {"wing43", JetPack, Tone::Gold, Tone::Red, 3},     {"wing45", Broom, Tone::Wood, Tone::Violet, 0},
    {"wing46", Board, Tone::Teal, Tone::White, 2},     {"wing47", Board, Tone::White, Tone::Blue, 3},
};

} // namespace

std::span<const FlightDevice> FlightDevices() { return kDevices; }

// Tells ridden devices from worn ones by comparing builder functions. A new builder that ends with
// a move to kBelowFeet has to be added to the condition, or its trail would start at the rider's
// back. For ridden devices the trail starts 0.35 behind the centre, at z = -0.27.
glm::vec3 ExhaustOf(const FlightDevice& device) {
    const bool ridden = device.make == Board || device.make == Saucer || device.make == Carpet;
    return ridden ? kBelowFeet - vec3(0, 0, 0.35f) : vec3(0);
}

} // namespace sample
