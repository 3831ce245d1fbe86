/*
 * Builds the skinned meshes of the bosses from a table of designs and paints the image they share.
 * `BossMesh` runs a `Model` over one design, which tones each part, binds it to a bone and gathers
 * all in one shape; the result is then simplified, freed of hidden faces, scaled and joined with
 * the skeleton. A part finds its colour through its u coordinate, which picks one of 16 columns in
 * the image from `PlatesImage`. The two must therefore agree on the number of columns and on which
 * part of a column carries rivets.
 */
#include "tools/sample_content/creatures/bosses.h"

#include "tools/sample_content/hero/boss_skeleton.h"
#include "tools/sample_content/shapes/decimation.h"
#include "tools/sample_content/weapons/gun_parts.h"

#include "engine/space.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace sample {

namespace {

using glm::vec2;
using glm::vec3;
using Face = BossDesign::Face;

// Values left out take the defaults of `BossDesign`. A complete row ends with the claw mask that
// `Arm` tests: 1 for the left, 2 for the right, 3 for both; `true` counts as 1.
constexpr BossDesign kLooks[] = {
    {"boss_01_01", Face::Visor, Tone::Blue, Tone::Steel, Tone::Gold, Tone::Red, 1},
    {"boss_01_02", Face::Visor, Tone::Teal, Tone::White, Tone::Gold, Tone::Orange, 2},
    {"boss_01_03", Face::Visor, Tone::Slate, Tone::Red, Tone::Gold, Tone::Red, 3},
    {"boss_02_01", Face::Goggles, Tone::Leaf, Tone::Cream, Tone::Orange, Tone::Gold, 1, 1, 1},
    {"boss_02_02", Face::Goggles, Tone::Green, Tone::Slate, Tone::Orange, Tone::Red, 2, 1, 1},
    {"boss_03_01", Face::Bull, Tone::Red, Tone::Slate, Tone::Gold, Tone::Gold, 1},
    {"boss_03_02", Face::Bull, Tone::Black, Tone::Orange, Tone::Gold, Tone::White, 2},
    {"boss_04_01", Face::Cyclops, Tone::Violet, Tone::White, Tone::Teal, Tone::Teal, 1},
    {"boss_04_02", Face::Cyclops, Tone::Slate, Tone::Violet, Tone::Gold, Tone::Red, 2},
    {"boss01_001_monster_01", Face::Visor, Tone::Orange, Tone::Steel, Tone::Blue, Tone::Red, 1,
     kBossMinionScale, true},
    {"boss02_001_monster_01", Face::Goggles, Tone::Green, Tone::Cream, Tone::Black, Tone::Gold, 1,
     kBossMinionScale, 3},
    {"boss03_001_monster_01", Face::Bull, Tone::Rock, Tone::Red, Tone::Gold, Tone::White, 1, kBossMinionScale,
     1},
};

// Forward distance and height, measured from the head's centre. The top at 0.66 rises 0.15 above
// the skull, which ends at 0.05 + 0.46 = 0.51.
constexpr std::array<vec2, 9> kCrest{{{0.40f, 0.22f},
                                      {0.40f, 0.40f},
                                      {0.30f, 0.56f},
                                      {0.12f, 0.65f},
                                      {-0.10f, 0.66f},
                                      {-0.34f, 0.56f},
                                      {-0.56f, 0.36f},
                                      {-0.66f, 0.16f},
                                      {-0.42f, 0.10f}}};

// Builds one design. `Run` is meant for one call per object because it moves the collected shape
// out, and the design must outlive the model, which keeps a reference to it.
class Model {
public:
    explicit Model(const BossDesign& design) : _look(design), _sides(design.scale < 1 ? 12 : 16) {}

    Shape Run() {
        Trunk();
        Head();
        for (const float side : {-1.0f, 1.0f}) {
            Arm(side);
            // Side -1 gets legs 0 and 2, side 1 gets 1 and 3. `Leg` adds the number to `BossLegs`,
            // so the four bones must follow one another in the skeleton.
            for (const int leg : {0, 2}) Leg(leg + (side > 0 ? 1 : 0));
        }
        if (_look.stage >= 2) Armour();
        return std::move(_all);
    }

private:
    void Add(int bone, Shape shape, Tone tone, float light = 0) {
        // Each part hangs on a single bone and moves rigidly with it, so parts have to overlap at
        // the joints.
        _all.Add(Skinned(Toned(std::move(shape), tone, light), bone));
    }
    /// Eyes and lamps are smooth, and self-illuminated.
    void AddLamp(int bone, Shape shape, Tone tone, float light = 0.5f) {
        shape = Toned(std::move(shape), tone, light);
        // A tone's column is 1/16 of the image wide. The shift of 0.35 columns to the left leads
        // toward its plain part, which `PlatesImage` leaves free of seams and rivets.
        for (vec2& uv : shape.uv) uv.x -= 0.35f / 16;
        _all.Add(Skinned(std::move(shape), bone));
    }
    /// A large piece revolved around a vertical axis, with seams and rivets.
    void AddPlates(int bone, Shape shape, Tone tone, const vec3& axis = vec3(0), float light = 0) {
        std::vector<float> around;
        // Must match the number of sides `Trunk` gives its lathes, 22 or 18. It has to be even, or
        // the pattern would break where the circle closes.
        const int facets = static_cast<int>(shape.positions.size()) > 0 ? _sides + 6 : 1;
        for (const vec3& p : shape.positions) {
            const float turn = std::atan2(p.x - axis.x, p.z - axis.z) / eng::kTwoPi;
            // A triangle wave that spans two facets: 1 at one edge, 0 at the next, then 1 again.
            // Neighbouring facets mirror each other, so the texture has no jump between them.
            around.push_back(std::fabs(eng::repeat(turn * static_cast<float>(facets) / 2, 1) * 2 - 1));
        }
        shape = Toned(std::move(shape), tone, light);
        // Keeps u between 0.42 and 0.96 of the tone's column, inside the riveted part and clear of
        // the next tone. The middle, 0.69, is where `PlatesImage` puts the rivets.
        for (std::size_t i = 0; i < around.size(); ++i)
            shape.uv[i].x = (static_cast<float>(tone) + 0.42f + 0.54f * around[i]) / 16;
        _all.Add(Skinned(std::move(shape), bone));
    }
    /// Small ones need fewer sides.
    Shape Ball(const vec3& radii) const {
        const float size = std::max({radii.x, radii.y, radii.z});
        return Ellipsoid(radii, size < 0.13f ? 8 : size < 0.26f ? _sides - 4 : _sides);
    }
    Shape Disc(float radius, float thick, float edge) const {
        const std::array<vec2, 4> profile{{{radius - edge, -thick / 2},
                                           {radius, -thick / 2 + edge},
                                           {radius, thick / 2 - edge},
                                           {radius - edge, thick / 2}}};
        return Lathe(profile, _sides);
    }
    /// A band around an upright body.
    Shape Band(float radius, float height, float swell) const {
        // Both ends lie 0.06 inside the radius, so they sink into the body that the band wraps.
        // With radius 0.76 and swell 0.03 it runs from 0.70 out to 0.79 and back.
        const std::array<vec2, 5> profile{{{radius - 0.06f, -height / 2},
                                           {radius + swell * 0.7f, -height / 2 + 0.01f},
                                           {radius + swell, 0},
                                           {radius + swell * 0.7f, height / 2 - 0.01f},
                                           {radius - 0.06f, height / 2}}};
        return Lathe(profile, _sides + 6);
    }

    void Trunk() {
        const std::array<vec2, 6> chassis{
            {{0.30f, 1.02f}, {0.62f, 1.12f}, {0.76f, 1.26f}, {0.74f, 1.42f}, {0.56f, 1.52f}, {0.36f, 1.56f}}};
        AddPlates(BossPelvis, Lathe(chassis, _sides + 6), Tone::Slate);
        Add(BossPelvis, Band(0.76f, 0.12f, 0.03f).Move({0, 1.33f, 0}), _look.trim);
        // On a bone of its own, this spans y 1.5 to 1.7 and covers the gap between the chassis,
        // which ends at 1.56, and the belly, which begins at 1.62.
        Add(BossBody, Band(0.42f, 0.2f, 0.02f).Move({0, 1.6f, 0}), Tone::Black);
        // An egg-shaped belly.
        const std::array<vec2, 9> hull{{{0.42f, 1.62f},
                                        {0.72f, 1.70f},
                                        {0.90f, 1.90f},
                                        {0.98f, 2.14f},
                                        {0.96f, 2.38f},
                                        {0.84f, 2.62f},
                                        {0.62f, 2.80f},
                                        {0.34f, 2.90f},
                                        {0, 2.93f}}};
        AddPlates(BossChest, Lathe(hull, _sides + 6), _look.hull);
        Add(BossChest, Band(0.93f, 0.13f, 0.035f).Move({0, 1.93f, 0}), _look.plate);
        // The reactor glows through a round window.
        Add(BossChest, Disc(0.30f, 0.16f, 0.05f).Turn({90, 0, 0}).Move({0, 2.22f, 0.93f}), _look.trim);
        // Reaches z 1.07, past the front of its frame at 1.01, so the glow bulges out of the
        // window.
        AddLamp(BossChest, Ball({0.22f, 0.22f, 0.09f}).Move({0, 2.22f, 0.98f}), _look.eye);
        for (const float side : {-1.0f, 1.0f}) {
            Add(BossChest, Ball({0.05f, 0.05f, 0.04f}).Move({side * 0.50f, 2.02f, 0.84f}), _look.trim, 0.2f);
            // Exhausts.
            Add(BossChest,
                Horn({{side * 0.34f, 2.3f, -0.85f},
                      {side * 0.40f, 2.75f, -0.95f},
                      {side * 0.42f, 3.05f, -1.0f}},
                     {0.12f, 0.11f, 0.15f}, 10),
                Tone::Slate);
        }
        Add(BossChest, Ball({0.52f, 0.5f, 0.26f}).Move({0, 2.25f, -0.82f}), _look.plate);
    }

    void Head() {
        const vec3 middle(0, 3.02f, 0.34f);
        // Places a part relative to the head's centre. Light of 0.4 or more makes it a smooth
        // lamp; below that it keeps its rivets, as the flask with 0.35 does.
        const auto add = [&](Shape shape, const vec3& at, Tone tone, float light = 0) {
            shape.Move(middle + at);
            if (light >= 0.4f)
                AddLamp(BossHead, std::move(shape), tone, light);
            else
                Add(BossHead, std::move(shape), tone, light);
        };
        Add(BossFront, Band(0.30f, 0.2f, 0.03f).Move({0, 2.76f, 0.24f}), Tone::Black);
        add(Ball({0.56f, 0.46f, 0.50f}), {0, 0.05f, 0}, _look.hull, 0.05f);
        add(Ball({0.44f, 0.20f, 0.36f}), {0, -0.22f, 0.14f}, _look.plate);
        switch (_look.face) {
        case Face::Visor:
            add(Ball({0.49f, 0.17f, 0.40f}), {0, 0.08f, 0.15f}, Tone::Black);
            for (const float side : {-1.0f, 1.0f}) {
                add(Ball({0.13f, 0.055f, 0.07f}).Turn({0, side * 24, side * 14}),
                    {side * 0.2f, 0.09f, 0.505f}, _look.eye, 0.6f);
                add(Disc(0.17f, 0.12f, 0.04f).Turn({0, 0, 90}), {side * 0.56f, 0.04f, 0}, _look.trim);
            }
            add(SideCut(kCrest, 0.12f, _look.trim, 0.04f), {}, _look.trim);
            break;
        case Face::Goggles:
            for (const float side : {-1.0f, 1.0f}) {
                add(Disc(0.21f, 0.2f, 0.05f).Turn({90, side * 14, 0}), {side * 0.23f, 0.12f, 0.42f},
                    Tone::Slate);
                add(Ball({0.16f, 0.16f, 0.08f}), {side * 0.245f, 0.12f, 0.51f}, _look.eye, 0.45f);
                add(Ball({0.05f, 0.07f, 0.03f}), {side * 0.21f, 0.14f, 0.585f}, Tone::Black);
                add(Disc(0.13f, 0.2f, 0.04f).Turn({90, side * 38, 0}), {side * 0.26f, -0.24f, 0.44f},
                    _look.trim);
            }
            // A flask of boiling liquid.
            add(Ball({0.30f, 0.26f, 0.30f}), {0, 0.50f, -0.06f}, Tone::Green, 0.35f);
            add(Disc(0.22f, 0.10f, 0.03f), {0, 0.72f, -0.06f}, _look.trim);
            add(Disc(0.32f, 0.09f, 0.03f), {0, 0.36f, -0.06f}, Tone::Slate);
            break;
        case Face::Bull:
            for (const float side : {-1.0f, 1.0f}) {
                add(Ball({0.12f, 0.06f, 0.06f}).Turn({0, side * 20, side * 26}), {side * 0.23f, 0.12f, 0.46f},
                    _look.eye, 0.6f);
                add(Ball({0.17f, 0.055f, 0.10f}).Turn({0, side * 20, side * 26}),
                    {side * 0.23f, 0.205f, 0.43f}, Tone::Black);
                add(Ball({0.05f, 0.045f, 0.04f}), {side * 0.12f, -0.17f, 0.56f}, Tone::Black);
                add(Horn({{side * 0.42f, 0.22f, 0},
                          {side * 0.72f, 0.26f, 0.06f},
                          {side * 0.90f, 0.46f, 0.16f},
                          {side * 0.88f, 0.72f, 0.26f}},
                         {0.16f, 0.14f, 0.09f, 0.01f}, 10),
                    {}, Tone::Cream);
                add(Disc(0.17f, 0.09f, 0.03f).Turn({0, 0, 80}), {side * 0.52f, 0.22f, 0}, _look.trim);
            }
            add(Ball({0.28f, 0.2f, 0.2f}), {0, -0.16f, 0.36f}, _look.plate, 0.1f);
            add(Hoop(0.10f, 0.024f), {0, -0.30f, 0.57f}, _look.trim, 0.2f);
            break;
        case Face::Cyclops:
            // Ring, eyeball, iris and pupil share a centre line, and each ends a little further
            // forward: at 0.52, 0.61, 0.64 and 0.665. Otherwise one would vanish inside another.
            add(Disc(0.27f, 0.2f, 0.06f).Turn({90, 0, 0}), {0, 0.08f, 0.42f}, Tone::Black);
            add(Ball({0.20f, 0.20f, 0.11f}), {0, 0.08f, 0.50f}, Tone::White, 0.5f);
            add(Ball({0.125f, 0.125f, 0.06f}), {0, 0.08f, 0.58f}, _look.eye, 0.4f);
            add(Ball({0.055f, 0.075f, 0.03f}), {0, 0.08f, 0.635f}, Tone::Black);
            for (int i = 0; i < 5; ++i) {
                // A fan from -64 to 64 degrees in steps of 32, with lengths 0.30, 0.40, 0.50, 0.40
                // and 0.30, so the middle spike is the longest.
                const float turn = glm::radians(-64 + 32 * static_cast<float>(i)), length = i == 2  ? 0.50f
                                                                                            : i % 2 ? 0.40f
                                                                                                    : 0.30f;
                const vec3 direction(std::sin(turn), std::cos(turn), -0.15f),
                    from(0.42f * direction.x, 0.06f + 0.38f * direction.y, -0.05f);
                add(Horn({from, from + direction * (length * 0.55f), from + direction * length},
                         {0.10f, 0.085f, 0.01f}, 6),
                    {}, _look.trim, 0.15f);
            }
            break;
        }
    }

    void Arm(float side) {
        const int arm = side < 0 ? BossArmL : BossArmR, gun = side < 0 ? BossGunL : BossGunR;
        const auto at = [&](float x, float y, float z) { return vec3(side * x, y, z); };
        Add(arm, Ball({0.40f, 0.40f, 0.42f}).Move(at(1.06f, 2.58f, 0)), _look.plate);
        Add(arm, Disc(0.43f, 0.13f, 0.04f).Turn({0, 0, side * -62}).Move(at(1.04f, 2.55f, 0)), _look.trim);
        Add(arm,
            Horn({at(1.1f, 2.5f, 0.05f), at(1.24f, 2.22f, 0.16f), at(1.15f, 2.18f, 0.42f)},
                 {0.2f, 0.18f, 0.17f}, 10),
            Tone::Slate);
        Add(arm, Ball({0.21f, 0.21f, 0.21f}).Move(at(1.23f, 2.2f, 0.16f)), _look.trim);
        // The forearm widens toward its weapon.
        const std::array<vec2, 6> cuff{
            {{0.17f, 0}, {0.24f, 0.06f}, {0.28f, 0.24f}, {0.30f, 0.44f}, {0.26f, 0.47f}, {0.17f, 0.44f}}};
        // Lathes stand upright; the turn points the cuff forward, from z 0.32 to 0.79. It hangs on
        // the gun bone, so it can move apart from the upper arm.
        Add(gun, Lathe(cuff, _sides).Turn({90, 0, 0}).Move(at(1.1f, 2.2f, 0.32f)), _look.hull);
        // Without its bit the arm ends here, with an open cuff that leaves room for a weapon. A
        // mask of 1 gives claws to the left arm alone.
        if ((_look.claws & (side < 0 ? 1 : 2)) == 0) return;
        Add(gun, Ball({0.22f, 0.2f, 0.2f}).Move(at(1.1f, 2.2f, 0.86f)), Tone::Slate);
        for (int claw = 0; claw < 3; ++claw) {
            const float turn = glm::radians(90 + 120 * static_cast<float>(claw));
            const vec3 out(std::cos(turn), std::sin(turn), 0), wrist = at(1.1f, 2.2f, 0.86f);
            Add(gun,
                Horn({wrist + out * 0.12f, wrist + out * 0.27f + vec3(0, 0, 0.16f),
                      wrist + out * 0.13f + vec3(0, 0, 0.42f)},
                     {0.09f, 0.08f, 0.012f}, 8),
                _look.trim);
        }
    }

    void Leg(int number) {
        const auto bone = BossLegs + number;
        // The signs of the hip's position choose the quarter, so one set of numbers builds all
        // four legs. Apart from the ball at the hip, the parts have fixed places: a hip moved in
        // the skeleton wouldn't take them along.
        const vec3 hip = kBossSkeleton[static_cast<std::size_t>(bone)].position;
        const float side = hip.x < 0 ? -1.0f : 1.0f, ahead = hip.z < 0 ? -1.0f : 1.0f;
        const auto at = [&](float x, float y, float z) { return vec3(side * x, y, ahead * z); };
        Add(bone, Ball({0.24f, 0.24f, 0.24f}).Move(hip), Tone::Black);
        Add(bone,
            Horn({at(0.62f, 1.34f, 0.52f), at(0.86f, 1.36f, 0.74f), at(1.02f, 1.22f, 0.88f)},
                 {0.2f, 0.2f, 0.2f}, 10),
            _look.plate);
        Add(bone, Ball({0.25f, 0.25f, 0.25f}).Move(at(1.04f, 1.20f, 0.90f)), _look.trim);
        // A boot that widens toward the ground, with three toes.
        Add(bone,
            Horn({at(1.05f, 1.12f, 0.91f), at(1.10f, 0.85f, 0.95f), at(1.12f, 0.5f, 0.97f),
                  at(1.13f, 0.2f, 0.98f)},
                 {0.17f, 0.23f, 0.28f, 0.33f}, _sides),
            _look.hull);
        Add(bone, Band(0.30f, 0.13f, 0.03f).Move(at(1.125f, 0.36f, 0.975f)), _look.plate);
        Add(bone, Disc(0.36f, 0.14f, 0.05f).Move(at(1.13f, 0.12f, 0.98f)), Tone::Slate);
        for (const float toe : {-1.0f, 0.0f, 1.0f}) {
            // The middle toe points diagonally away from the body, at 45 degrees for a leg at
            // positive x and z; the others spread by 0.75 radians, about 43 degrees, to either
            // side.
            const float turn = std::atan2(side * 1.0f, ahead * 1.0f) + 0.75f * toe;
            Add(bone,
                Ball({0.12f, 0.10f, 0.17f})
                    .Turn({0, glm::degrees(turn), 0})
                    .Move(at(1.13f, 0.10f, 0.98f) + vec3(std::sin(turn), 0, std::cos(turn)) * 0.33f),
                _look.trim);
        }
    }

    /// Additions for later stages.
    void Armour() {
        for (const float side : {-1.0f, 1.0f}) {
            const int arm = side < 0 ? BossArmL : BossArmR;
            for (int i = 0; i < 3; ++i) {
                // 20, 54 and 88 degrees from upright, leaning outward. The spikes start 0.34 from
                // the centre of the shoulder ball, whose radius is 0.40, so their roots are inside
                // it.
                const float turn = glm::radians(20 + 34 * static_cast<float>(i));
                const vec3 direction(side * std::sin(turn), std::cos(turn), -0.1f),
                    from = vec3(side * 1.06f, 2.58f, 0) + direction * 0.34f;
                const float length = _look.stage > 2 ? 0.46f : 0.30f;
                Add(arm,
                    Horn({from, from + direction * (length * 0.5f), from + direction * length},
                         {0.11f, 0.08f, 0.01f}, 8),
                    _look.trim);
            }
            Add(BossChest,
                Ball({0.32f, 0.24f, 0.2f}).Turn({-20, side * 32, 0}).Move({side * 0.52f, 2.52f, 0.62f}),
                _look.plate, 0.1f);
        }
        Add(BossChest, Band(0.72f, 0.12f, 0.05f).Move({0, 2.72f, 0}), _look.trim);
        if (_look.stage < 3) return;
        for (int i = 0; i < 4; ++i) {
            const float y = 2.0f + 0.28f * static_cast<float>(i);
            Add(BossChest,
                Horn({{0, y, -1.0f}, {0, y + 0.1f, -1.2f}, {0, y + 0.3f, -1.36f}}, {0.12f, 0.09f, 0.01f}, 8),
                _look.trim);
        }
    }

    static Shape Hoop(float radius, float thick) {
        std::vector<Section> round;
        // Thirteen sections in steps of 30 degrees: the last repeats the first and closes the
        // ring.
        for (int i = 0; i <= 12; ++i) {
            const float turn = 0.5235988f * static_cast<float>(i);
            round.push_back({{radius * std::sin(turn), radius * std::cos(turn), 0}, thick, thick});
        }
        return Loft(round, eng::kForward, 6);
    }

    const BossDesign& _look;
    int _sides;
    Shape _all;
};

} // namespace

std::span<const BossDesign> BossDesigns() { return kLooks; }

MeshFile BossMesh(const BossDesign& design) {
    // Variants with more parts may use coarser geometry.
    const float error = 0.010f + 0.006f * static_cast<float>(design.stage);
    // The tolerance is 0.016 at stage 1 and 0.028 at stage 3. It applies to the full-sized model,
    // since scaling comes after; a small design is simplified in the same proportion.
    Shape shape = WithoutHidden(Decimated(Model(design).Run(), error));
    for (vec3& p : shape.positions) p *= design.scale;
    return SkinnedMesh(std::move(shape), kBossSkeleton, kPlatesPath);
}

eng::Bitmap PlatesImage() {
    constexpr int kColumn = 32, kHeight = 128;
    // One column of 32 pixels for each of 16 tones, in the order of their values; the divisions by
    // 16 in `Model` rely on this. Pixel 70 falls into column 2 at 0.2 of its width, in the plain
    // part.
    eng::Bitmap image(16 * kColumn, kHeight);
    for (int x = 0; x < image.width; ++x) {
        const eng::Color color = ColorOf(static_cast<Tone>(x / kColumn));
        const float across = (static_cast<float>(x % kColumn) + 0.5f) / kColumn;
        for (int y = 0; y < kHeight; ++y) {
            const float height = (static_cast<float>(y) + 0.5f) / kHeight;
            float light = 0.62f + 0.52f * height;
            // All but the left of each column is riveted plate: a seam, a lit edge below it, rivets above.
            if (across > 0.3f) {
                for (const float seam : {0.34f, 0.63f}) {
                    const float away = height - seam;
                    // `smoothstep` gets 1 on the seam and 0 or less from 0.014 away, which is
                    // under two pixels of 128. So the line is darkest in the middle, by 42
                    // percent, and fades out on both sides.
                    light *= 1 - 0.42f * eng::smoothstep(1 - std::fabs(away) / 0.014f);
                    light *= 1 + 0.16f * eng::smoothstep(1 - std::fabs(away + 0.022f) / 0.012f);
                    // The distance from a rivet's centre, which lies 0.69 across the column and
                    // 0.06 above the seam. The factors 2.6 and 0.4 multiply to 1.04, so both
                    // directions count nearly alike.
                    const float rivet =
                        glm::length(vec2((across - 0.69f) * 2.6f, away - 0.06f) * vec2(0.4f, 1));
                    light *= 1 + 0.28f * eng::smoothstep(1 - rivet / 0.024f) -
                             0.16f * eng::smoothstep(1 - std::fabs(rivet - 0.027f) / 0.008f);
                }
            }
            const auto part = [&](float c) {
                // Light grows with y up to about 1.14, and edges and rivets add to it, so the
                // product is clamped before the cast; adding 0.5 rounds to the nearest value.
                return static_cast<std::uint8_t>(eng::clamp01(c * light) * 255 + 0.5f);
            };
            image.at(x, y) = {part(color.r), part(color.g), part(color.b), 255};
        }
    }
    return image;
}

} // namespace sample
