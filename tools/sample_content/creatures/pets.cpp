/*
 * Builds two pets, a bird and a cat, as skinned meshes with skeletons and animation clips, and
 * paints a picture of claw strokes. A mesh starts as a blended solid whose surface is shared among
 * bones; eyes, feathers and other small parts are then added, already bound to bones, and the
 * whole is decimated and packed. One bone table per pet serves the mesh, the skeleton and the
 * clips, so its order must agree with the matching enum. The clips are functions that set the pose
 * for a moment t, built from waves and humps.
 */
#include "tools/sample_content/creatures/pets.h"

#include "tools/sample_content/creatures/modelling.h"
#include "tools/sample_content/effects/brush.h"
#include "tools/sample_content/hero/pose_curves.h"
#include "tools/sample_content/package.h"
#include "tools/sample_content/shapes/decimation.h"

#include "engine/space.h"

#include <array>
#include <cmath>
#include <string>

namespace sample {

namespace {

using glm::vec3;

/// A dark, shining eye that looks ahead and a little to its side.
Shape Eye(const vec3& at, float size, float yaw, Tone iris = Tone::Black) {
    // Built around the origin in multiples of size. A black iris needs no pupil, so the eye is
    // then a single dark ellipsoid with highlights.
    Shape eye =
        Toned(Ellipsoid({size, size * 1.24f, size * 0.55f}, 12), iris, iris == Tone::Black ? -0.1f : 0.2f);
    // The pupil is pushed forward by 0.36 of the size so that it shows in front of the iris.
    if (iris != Tone::Black)
        eye.Add(Toned(Ellipsoid({size * 0.5f, size * 0.86f, size * 0.3f}, 10), Tone::Black)
                    .Move({0, 0, size * 0.36f}));
    // The highlights keep the same side on both eyes instead of being mirrored, as if one light
    // fell on the face.
    eye.Add(Toned(Ellipsoid({size * 0.32f, size * 0.36f, size * 0.2f}, 8), Tone::White, 1)
                .Move({size * -0.3f, size * 0.5f, size * 0.46f}));
    eye.Add(Toned(Ellipsoid({size * 0.16f, size * 0.18f, size * 0.1f}, 6), Tone::White, 1)
                .Move({size * 0.32f, size * -0.42f, size * 0.5f}));
    // Turning comes before moving; the other way round the eye would swing about the model's
    // origin.
    return eye.Turn({-6, yaw, 0}).Move(at);
}

Shape Blush(const vec3& at, float size, float yaw) {
    return Toned(Ellipsoid({size, size * 0.6f, size * 0.3f}, 10), Tone::Red, 0.25f)
        .Turn({0, yaw, 0})
        .Move(at);
}

/// A flat, leaf-shaped feather between two points.
Shape Feather(const vec3& from, const vec3& to, float width, const vec3& across, Tone tone, float light = 0) {
    // Pairs of position along the feather and share of the width: widest at 0.62 and nearly closed
    // at the tip.
    const std::array<glm::vec2, 5> outline{
        {{0, 0.45f}, {0.3f, 0.9f}, {0.62f, 1}, {0.87f, 0.66f}, {1, 0.12f}}};
    // Thickness falls from 0.0132 at the root to 0.006 at the tip.
    std::vector<Section> sections;
    for (const glm::vec2& at : outline)
        sections.push_back({glm::mix(from, to, at.x), width * at.y, 0.012f * (1.1f - 0.6f * at.x)});
    return Toned(Loft(sections, across, 6), tone, light);
}

// Values are indices into the table below and into the arrays of a pose, so both lists must change
// together.
enum BirdBone { BirdRoot, BirdBody, BirdHead, BirdTail, BirdWingL, BirdWingR };
// Each row holds a name, the index of the parent and a position in model space. Left is negative
// x.
constexpr std::array<CreatureBone, 6> kBird{{
    {"root", -1, {0, 0, 0}},
    {"body", 0, {0, 0, 0}},
    {"head", 1, {0, 0.09f, 0}},
    {"tail", 1, {0, -0.03f, -0.12f}},
    {"wing_l", 1, {-0.125f, 0.045f, -0.02f}},
    {"wing_r", 1, {0.125f, 0.045f, -0.02f}},
}};

// The four legs must stay consecutive and in this order, because the mesh code counts through them
// from CatFrontL.
enum CatBone { CatRoot, CatBody, CatHead, CatTail, CatTailEnd, CatFrontL, CatBackL, CatFrontR, CatBackR };
// Positions are absolute here too: the tail's end stands at 0.29, not 0.29 above its parent.
constexpr std::array<CreatureBone, 9> kCat{{
    {"root", -1, {0, 0, 0}},
    {"body", 0, {0, 0.15f, 0}},
    {"head", 1, {0, 0.23f, 0.08f}},
    {"tail", 1, {0, 0.18f, -0.14f}},
    {"tail_end", 3, {0, 0.29f, -0.23f}},
    {"front_l", 1, {-0.055f, 0.13f, 0.07f}},
    {"back_l", 1, {-0.06f, 0.13f, -0.09f}},
    {"front_r", 1, {0.055f, 0.13f, 0.07f}},
    {"back_r", 1, {0.06f, 0.13f, -0.09f}},
}};

// The number of bones is deduced from the table, so one template serves both pets.
template <std::size_t N, class PoseAt>
void WriteClip(Package& package, const std::array<CreatureBone, N>& bones, const std::string& pet,
               const char* name, int frames, const PoseAt& pose) {
    package.Clip("animation/character/indie/pet/" + pet + "/" + name, CreatureClip(bones, frames, pose));
}

} // namespace

MeshFile BirdMesh() {
    // These numbers pick the colour from the tones below, so the two lists share one order.
    enum { Coat, Belly, Beak, Face };
    SdfModel body;
    // The wide blend melts body and head into one soft form, while the other parts use a small one
    // to keep their borders clear.
    body.Part(Coat).Blend(0.06f).Ball({0, 0, -0.005f}, {0.138f, 0.132f, 0.142f});
    body.Ball({0, 0.145f, 0.01f}, {0.138f, 0.126f, 0.130f});
    // Reaches 0.151 forward against 0.137 for the coat but ends well inside it at the back, so the
    // lighter colour shows only in front.
    body.Part(Belly).Blend(0.008f).Ball({0, 0.0f, 0.035f}, {0.110f, 0.122f, 0.116f});
    // Two overlapping balls stand about 0.01 proud of the head, forming a pale mask around the
    // eyes.
    body.Part(Face);
    for (const float side : {-1.0f, 1.0f})
        body.Ball({side * 0.046f, 0.135f, 0.058f}, {0.074f, 0.078f, 0.085f});
    body.Part(Beak).Blend(0.006f).Strand({{0, 0.125f, 0.125f}, {0, 0.120f, 0.165f}, {0, 0.104f, 0.190f}},
                                         {0.032f, 0.024f, 0.005f});
    constexpr std::array<Tone, 4> tones{Tone::Teal, Tone::Cream, Tone::Orange, Tone::White};
    // The surface is shared softly between body and head, so the neck bends without a crease. The
    // parts added later are bound to single bones and stay rigid.
    Shape bird = Skinned(ShadedSurface(body, 0.0165f, tones),
                         std::array<Reach, 2>{{{BirdBody, {0, 0, 0}, {0, -0.02f, 0}, 0.1f},
                                               {BirdHead, {0, 0.145f, 0}, {0, 0.15f, 0.1f}, 0.1f}}},
                         0.08f);

    const auto onHead = [&](Shape part) { bird.Add(Skinned(std::move(part), BirdHead)); };
    for (const float side : {-1.0f, 1.0f}) {
        onHead(Eye({side * 0.058f, 0.158f, 0.131f}, 0.027f, side * 22));
        onHead(Blush({side * 0.092f, 0.112f, 0.112f}, 0.021f, side * 42));
        // Folded feet below the belly.
        for (const float toe : {-1.0f, 0.0f, 1.0f}) {
            // The three toes share this heel and spread 0.022 to either side, dropping 0.016
            // toward their tips.
            const vec3 heel(side * 0.05f, -0.128f, 0.03f);
            bird.Add(
                Skinned(Toned(Horn({heel, heel + vec3(toe * 0.022f, -0.016f, 0.045f)}, {0.014f, 0.009f}, 6),
                              Tone::Orange),
                        BirdBody));
        }
    }
    // A crest of three feathers that bends back.
    constexpr std::array<vec3, 3> crest{{{0, 0.355f, -0.05f}, {0, 0.33f, -0.13f}, {0, 0.27f, -0.175f}}};
    // Each root lies lower and further back than the one before, following the skull from just
    // beneath its surface so that no gap shows.
    for (std::size_t i = 0; i < crest.size(); ++i)
        onHead(Feather({0, 0.25f - 0.02f * static_cast<float>(i), -0.02f - 0.035f * static_cast<float>(i)},
                       crest[i], 0.026f, eng::kRight, i == 0 ? Tone::Gold : Tone::Teal, 0.1f));
    // The outer feathers spread sideways and end 0.02 lower than the middle one; their tilted
    // across vectors make the fan slightly arched.
    for (const float side : {-1.0f, 0.0f, 1.0f})
        bird.Add(Skinned(Feather({side * 0.02f, -0.03f, -0.11f},
                                 {side * 0.085f, 0.0f - 0.02f * std::fabs(side), -0.285f}, 0.036f,
                                 {1, side * -0.3f, 0}, side == 0 ? Tone::Blue : Tone::Teal, 0.1f),
                         BirdTail));

    // Only the right wing is modelled; the left is mirrored from it further down.
    Shape wing = Toned(Ellipsoid({0.062f, 0.034f, 0.058f}, 12), Tone::Teal, 0.15f)
                     .Turn({0, 0, 12})
                     .Move({0.165f, 0.055f, -0.03f});
    // The feathers fan from 18 to 126 degrees in steps of 27, from nearly straight out to back and
    // inward, each shorter than the last.
    for (int i = 0; i < 5; ++i) {
        const float angle = glm::radians(18 + 27 * static_cast<float>(i));
        const vec3 from(0.165f, 0.052f, -0.035f), direction(std::cos(angle), 0.12f, -std::sin(angle));
        // The across vector is at right angles to the feather in the horizontal plane, which lays
        // the blade flat.
        wing.Add(Feather(from, from + direction * (0.165f - 0.014f * static_cast<float>(i)), 0.034f,
                         {std::sin(angle), 0, std::cos(angle)}, i % 2 ? Tone::Blue : Tone::Teal, 0.12f));
    }
    // Mirroring copies the bone numbers as well, so they are mapped to the left wing. The mapping
    // can ignore its argument because the wing is bound to a single bone.
    bird.Add(Mirrored(Skinned(std::move(wing), BirdWingR), [](int) { return static_cast<int>(BirdWingL); }));
    // Decimation comes last so that it covers the added parts too.
    return SkinnedMesh(Decimated(bird, 0.002f), kBird);
}

void WriteBirdRig(Package& package) {
    package.Skeleton("skeleton/bird", SkeletonFile(Relative(kBird)));
    // Opposite signs on the left make the wings move as mirror images. It replaces the whole turn
    // of both wings.
    const auto flap = [](CreaturePose& pose, float raise, float sweep) {
        pose.turn[BirdWingR] = {0, sweep, raise};
        pose.turn[BirdWingL] = {0, -sweep, -raise};
    };
    // The body sinks while the wings rise, and follows their stroke.
    WriteClip(package, kBird, "bird", "idle", 61, [&](float t, CreaturePose& pose) {
        // Wings swing between -22 and 46 degrees, five beats in the clip. Whole numbers of beats
        // let the end meet the start.
        flap(pose, 12 + 34 * Wave(t * 5), 6 * Wave(t * 5, 0.2f));
        pose.shift[BirdBody].y = 0.014f * Wave(t * 5, 0.42f);
        pose.turn[BirdBody] = {-6, 0, 4 * Wave(t)};
        // The two glances do not overlap: one ends at 0.45 and the other begins at 0.55.
        pose.turn[BirdHead] = {4, 20 * Hump(t, 0.1f, 0.45f) - 20 * Hump(t, 0.55f, 0.9f), 5 * Wave(t, 0.3f)};
        pose.turn[BirdTail] = {8 * Wave(t * 5, 0.5f), 0, 0};
    });
    // A somersault, and a proud look around.
    WriteClip(package, kBird, "bird", "idle02", 61, [&](float t, CreaturePose& pose) {
        // The roll runs from 0.12 to 0.57 and the proud pose starts at 0.58, once the bird is
        // upright again.
        const float roll = eng::smoothstep((t - 0.12f) / 0.45f), tucked = Hump(t, 0.1f, 0.6f),
                    proud = Hump(t, 0.58f, 1);
        // The roll stays at a full 360 degrees afterwards, which looks the same as none, so
        // nothing has to be unwound.
        pose.turn[BirdBody] = {-360 * roll - 14 * proud, 0, 0};
        pose.shift[BirdBody] = {0, 0.14f * tucked, 0};
        // Tucking cuts the beat from 34 to 14 degrees and sweeps the wings by 40.
        flap(pose, 12 + (34 - 20 * tucked) * Wave(t * 5) + 26 * proud, 40 * tucked);
        pose.turn[BirdHead] = {14 * tucked - 8 * proud, 24 * proud * Wave(t * 3), 0};
        pose.turn[BirdTail] = {-18 * tucked, 0, 0};
    });
    WriteClip(package, kBird, "bird", "run", 25, [&](float t, CreaturePose& pose) {
        flap(pose, 8 + 44 * Wave(t * 3), 16 + 12 * Wave(t * 3, 0.2f));
        pose.turn[BirdBody] = {30, 0, 4 * Wave(t)};
        pose.shift[BirdBody].y = 0.02f * Wave(t * 3, 0.42f);
        // Takes back most of the body's 30 degrees of pitch, so the bird still looks ahead.
        pose.turn[BirdHead] = {-24, 0, 0};
        pose.turn[BirdTail] = {-10 + 6 * Wave(t * 3, 0.4f), 0, 0};
    });
    // Draws back, then strikes twice with its feet.
    WriteClip(package, kBird, "bird", "help", 49, [&](float t, CreaturePose& pose) {
        // The phases overlap slightly, 0.24 to 0.34 and 0.52 to 0.56, so one movement flows into
        // the next without a stop.
        const float back = Hump(t, 0, 0.34f), strike = Hump(t, 0.24f, 0.56f) + Hump(t, 0.52f, 0.86f);
        pose.shift[BirdBody] = {0, 0.10f * back + 0.04f * strike, -0.14f * back + 0.24f * strike};
        // Leaning back by 52 degrees brings the feet to the front for the strike; the head turns
        // 34 the other way to keep its aim.
        pose.turn[BirdBody] = {18 * back - 52 * strike, 0, 0};
        flap(pose, 12 + 40 * (back + strike) + 22 * Wave(t * 6), -12 * strike);
        pose.turn[BirdHead] = {-10 * back + 34 * strike, 0, 0};
        pose.turn[BirdTail] = {26 * strike, 0, 0};
    });
}

MeshFile CatMesh() {
    // The order matches the tones passed to the surface further down.
    enum { Coat, Light, Stripe, Nose, Collar };
    SdfModel body;
    body.Part(Coat).Blend(0.04f);
    body.Strand({{0, 0.155f, 0.06f}, {0, 0.15f, -0.02f}, {0, 0.152f, -0.10f}}, {0.078f, 0.080f, 0.078f});
    body.Blend(0.028f).Ball({0, 0.285f, 0.095f}, {0.135f, 0.112f, 0.112f});
    for (const float side : {-1.0f, 1.0f}) {
        body.Ball({side * 0.085f, 0.255f, 0.105f}, {0.058f, 0.05f, 0.06f});
        body.Part(Coat).Blend(0.02f).Strand({{side * 0.075f, 0.36f, 0.085f}, {side * 0.098f, 0.425f, 0.075f}},
                                            {0.046f, 0.008f});
        // These depths equal those of the leg bones in kCat; moving one without the other would
        // bend the legs in the wrong place.
        for (const float z : {0.07f, -0.09f}) {
            body.Part(Coat).Blend(0.025f).Limb({side * 0.052f, 0.13f, z}, 0.042f, {side * 0.055f, 0.05f, z},
                                               0.034f);
            body.Part(Light).Blend(0.006f).Ball({side * 0.055f, 0.026f, z + 0.014f},
                                                {0.040f, 0.030f, 0.048f});
        }
    }
    body.Part(Light).Blend(0.006f);
    for (const float side : {-1.0f, 1.0f})
        body.Ball({side * 0.024f, 0.243f, 0.19f}, {0.042f, 0.033f, 0.032f});
    body.Ball({0, 0.218f, 0.175f}, {0.034f, 0.022f, 0.03f});
    body.Ball({0, 0.135f, 0.075f}, {0.062f, 0.070f, 0.070f});
    body.Part(Nose).Blend(0.003f).Ball({0, 0.266f, 0.212f}, {0.017f, 0.011f, 0.012f});
    // Stripes are offset slightly above the coat.
    body.Part(Stripe).Blend(0.003f);
    // Three stripes cross the back, 0.055 apart, and three run down the forehead. A back stripe
    // tops out at 0.235 where the trunk reaches about 0.230.
    for (int i = 0; i < 3; ++i) {
        const float z = 0.01f - 0.055f * static_cast<float>(i);
        body.Strand({{-0.062f, 0.196f, z - 0.01f}, {0, 0.222f, z}, {0.062f, 0.196f, z - 0.01f}},
                    {0.005f, 0.013f, 0.005f});
        // Gives -0.038, 0 and 0.038; the factor 0.8 draws the stripes together toward the nose.
        const float x = 0.038f * static_cast<float>(i - 1);
        body.Strand({{x, 0.392f, 0.10f}, {x * 0.8f, 0.368f, 0.172f}}, {0.011f, 0.005f});
    }
    body.Part(Collar).Blend(0.003f).Ring({0, 0.196f, 0.085f}, 0.076f, 0.014f, {-14, 0, 0});
    constexpr std::array<Tone, 5> tones{Tone::Orange, Tone::Cream, Tone::Wood, Tone::Red, Tone::Blue};
    // The head has a second reach for the muzzle, which juts far forward from the first.
    std::vector<Reach> reaches{{CatBody, {0, 0.16f, 0.03f}, {0, 0.16f, -0.10f}, 0.07f},
                               {CatHead, {0, 0.29f, 0.09f}, {0, 0.30f, 0.10f}, 0.11f},
                               {CatHead, {0, 0.25f, 0.17f}, {0, 0.25f, 0.2f}, 0.05f}};
    for (int leg = 0; leg < 4; ++leg) {
        const vec3 top = kCat[CatFrontL + leg].position;
        // The reach starts 0.05 below the joint, so the flank around the hip or shoulder stays
        // with the body.
        reaches.push_back({CatFrontL + leg, top - vec3(0, 0.05f, 0), {top.x, 0.02f, top.z + 0.02f}, 0.03f});
    }
    // A narrower transition than the bird's, as the legs stand close to each other and to the
    // trunk.
    Shape cat = Skinned(ShadedSurface(body, 0.0165f, tones), reaches, 0.035f);

    for (const float side : {-1.0f, 1.0f}) {
        cat.Add(Skinned(Eye({side * 0.062f, 0.293f, 0.188f}, 0.026f, side * 20, Tone::Green), CatHead));
        cat.Add(Skinned(
            Toned(Plate(std::array<glm::vec2, 3>{{{-0.022f, 0}, {0.022f, 0}, {0, 0.045f}}}, 0.008f, 0.003f),
                  Tone::Red, 0.3f)
                .Turn({-10, side * 8, side * -18})
                .Move({side * 0.082f, 0.362f, 0.118f}),
            CatHead));
        // Two whiskers on each side, 0.01 apart at the root and 0.032 at the tip.
        for (const float up : {0.0f, 1.0f})
            cat.Add(Skinned(Toned(Horn({{side * 0.055f, 0.242f + 0.01f * up, 0.205f},
                                        {side * 0.15f, 0.236f + 0.032f * up, 0.185f}},
                                       {0.0035f, 0.001f}, 4),
                                  Tone::White, 1),
                            CatHead));
    }
    // Bound to the body, so the bell stays put when the head turns.
    cat.Add(Skinned(
        Toned(Ellipsoid({0.019f, 0.019f, 0.019f}, 10), Tone::Gold, 0.2f).Move({0, 0.176f, 0.166f}), CatBody));
    const std::vector<vec3> line{{0, 0.17f, -0.15f},  {0, 0.20f, -0.21f},  {0, 0.27f, -0.235f},
                                 {0, 0.34f, -0.215f}, {0, 0.385f, -0.23f}, {0, 0.40f, -0.255f}};
    // The second bone takes over between the third and fourth points, close to where tail_end sits
    // in kCat.
    const std::vector<Reach> tail{{CatTail, line[0], line[2]}, {CatTailEnd, line[3], line[5]}};
    // Leaves out the last point, which belongs to the pale tip.
    cat.Add(Skinned(Toned(Horn({line.begin(), line.end() - 1}, {0.022f, 0.024f, 0.026f, 0.027f, 0.024f}, 8),
                          Tone::Orange),
                    tail, 0.08f));
    // Starts a little before the end of the orange part and is thicker there, 0.026 against 0.024,
    // so it covers the seam.
    cat.Add(Skinned(
        Toned(Horn({line[4] - vec3(0, 0.012f, -0.004f), line[4], line[5]}, {0.023f, 0.026f, 0.010f}, 8),
              Tone::Cream, 0.2f),
        tail, 0.08f));
    return SkinnedMesh(Decimated(cat, 0.002f), kCat);
}

void WriteCatRig(Package& package) {
    package.Skeleton("skeleton/cat", SkeletonFile(Relative(kCat)));
    // The tail's end swings 1.3 times as wide and with a phase of its own, so the movement seems
    // to travel along it.
    const auto swish = [](CreaturePose& pose, float t, float wide) {
        pose.turn[CatTail] = {6 * Wave(t, 0.1f), wide * 0.4f * Wave(t), wide * Wave(t)};
        pose.turn[CatTailEnd] = {10 * Wave(t, -0.1f), 0, wide * 1.3f * Wave(t, -0.18f)};
    };
    WriteClip(package, kCat, "cat", "idle", 91, [&](float t, CreaturePose& pose) {
        pose.shift[CatBody].y = 0.003f * Wave(t * 2);
        pose.turn[CatHead] = {3 * Wave(t * 2, 0.1f), 16 * Hump(t, 0.1f, 0.5f) - 12 * Hump(t, 0.55f, 0.92f),
                              7 * Wave(t, 0.2f)};
        // The legs hang from the body, so they take back its rise and fall to keep the paws still.
        // This must follow the line that sets the body's shift.
        for (const int leg : {CatFrontL, CatBackL, CatFrontR, CatBackR})
            pose.shift[static_cast<std::size_t>(leg)].y = -pose.shift[CatBody].y;
        swish(pose, t * 2, 15);
    });
    // Sits up and washes its ear with a paw.
    WriteClip(package, kCat, "cat", "idle02", 76, [&](float t, CreaturePose& pose) {
        // The rubbing is multiplied by a hump, so it fades in and out while the cat is already
        // sitting.
        const float up = Hump(t, 0.04f, 0.96f), rub = Hump(t, 0.2f, 0.85f) * Wave(t * 5);
        pose.turn[CatBody] = {-42 * up, 0, 0};
        pose.shift[CatBody] = {0, -0.02f * up, -0.03f * up};
        // Cancels the body's 42 degrees so that the hind legs stay level with the ground.
        pose.turn[CatBackL] = pose.turn[CatBackR] = {42 * up, 0, 0};
        pose.turn[CatHead] = {40 * up, -12 * up, -16 * up + 5 * rub};
        pose.turn[CatFrontL] = {12 * up, 0, 0};
        pose.turn[CatFrontR] = {-96 * up + 16 * rub, 0, 20 * up};
        swish(pose, t * 2, 12);
    });
    WriteClip(package, kCat, "cat", "run", 16, [&](float t, CreaturePose& pose) {
        // Front legs reach out while the back ones push off.
        const float stretch = Wave(t);
        // The constant lifts the middle of the bounce, which runs from -0.005 to 0.045.
        pose.shift[CatBody].y = 0.02f + 0.025f * Wave(t, 0.3f);
        pose.turn[CatBody] = {7 * Wave(t, 0.55f), 0, 0};
        pose.turn[CatHead] = {-7 * Wave(t, 0.5f), 0, 0};
        pose.turn[CatFrontL] = {-48 * stretch, 0, 0};
        // The slight phase difference between left and right keeps each pair of paws from moving
        // as one.
        pose.turn[CatFrontR] = {-48 * Wave(t, -0.08f), 0, 0};
        pose.turn[CatBackL] = {46 * Wave(t, 0.04f), 0, 0};
        pose.turn[CatBackR] = {46 * Wave(t, -0.04f), 0, 0};
        pose.turn[CatTail] = {-38 + 10 * Wave(t, 0.2f), 0, 0};
        pose.turn[CatTailEnd] = {-20 + 16 * Wave(t, 0.1f), 0, 0};
    });
    // Crouches, leaps and scratches.
    WriteClip(package, kCat, "cat", "help", 49, [&](float t, CreaturePose& pose) {
        // The leap begins before the crouch has ended. Scratching is scaled by the leap, so the
        // paws rest while the cat is on the ground.
        const float crouch = Hump(t, 0, 0.36f), leap = Hump(t, 0.24f, 0.95f), hit = leap * Wave(t * 4);
        pose.shift[CatBody] = {0, -0.03f * crouch + 0.12f * leap, -0.06f * crouch + 0.16f * leap};
        pose.turn[CatBody] = {8 * crouch - 46 * leap, 0, 0};
        pose.turn[CatHead] = {-8 * crouch + 38 * leap, 0, 4 * hit};
        // The scratch has opposite signs on the two front legs, so one paw strikes while the other
        // draws back.
        pose.turn[CatFrontL] = {-74 * leap + 42 * hit, 0, -14 * leap};
        pose.turn[CatFrontR] = {-74 * leap - 42 * hit, 0, 14 * leap};
        pose.turn[CatBackL] = pose.turn[CatBackR] = {-12 * crouch + 52 * leap, 0, 0};
        swish(pose, t * 4, 18);
    });
}

// For each point the strongest glow and the strongest core among four strokes are kept, so
// neighbours do not add up where they come close.
eng::Bitmap ClawImage() {
    return PaintImage(128, 128, [](const glm::vec2& p) {
        float alpha = 0, core = 0;
        for (int i = 0; i < 4; ++i) {
            // Strokes are centred on -0.48, -0.16, 0.16 and 0.48, and the outer two are shorter.
            const float position = -0.48f + 0.32f * static_cast<float>(i);
            // Each stroke runs down in an arc, thickest in its upper half.
            const float extent = i == 0 || i == 3 ? 0.68f : 0.88f,
                        t = eng::clamp01((extent - p.y) / (2 * extent));
            // The power of 0.7 moves the widest place to t of about 0.37, measured from the top.
            const float middle = position + 0.30f * p.y + 0.22f * p.y * p.y - 0.08f,
                        width = 0.115f * std::pow(std::sin(eng::kPi * std::pow(t, 0.7f)), 0.8f);
            // The width shrinks to zero at the tips and the glow divides by it, so points at or
            // beyond the ends must be skipped first.
            if (t <= 0 || t >= 1) continue;
            const float away = std::fabs(p.x - middle);
            alpha = std::max(alpha, 0.55f * eng::smoothstep(1 - away / (width * 2.2f)));
            // The core's edge lies at 0.62 of the width and is softened over 0.05, half of it on
            // either side.
            core = std::max(core, eng::smoothstep((width * 0.62f - away) / 0.05f + 0.5f));
        }
        // Fades from the translucent green glow to opaque white; away from the strokes alpha is 0.
        return eng::lerp(eng::Color(0.5f, 0.8f, 0.6f, alpha), {1, 1, 1, 1}, core);
    });
}

} // namespace sample
