/*
 * Builds what surrounds an arena: ground or beach, lamps on the wall, landmarks, trees and far
 * hills, plus a separate sheet of sea. Scenery runs a SceneryBuilder once; its steps add to one
 * shared shape, from which the lights become a second piece. Place records the spots of landmarks
 * and Trees avoids them, so that order matters. Trees and Hills also draw from one pseudo-random
 * sequence, so an extra draw in the first moves everything after it.
 */
#include "tools/sample_content/maps/scenery.h"

#include "engine/space.h"
#include "tools/sample_content/maps/buildings.h"
#include "tools/sample_content/maps/lights.h"
#include "tools/sample_content/maps/plants.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <vector>

namespace sample {

namespace {

// The arena's floor is at 0, so the land around it lies a little lower. Sea and the beach in
// Ground write the level -3 out as a number, and must change along with kSeaLevel.
constexpr float kSeaLevel = -3, kGround = -0.6f;

// `size` scales the model but not `radius`, which sets the distance from the wall and the space
// kept free of trees.
struct Landmark {
    Shape (*make)();
    float angle; ///< degrees from +z to +x; blue players look towards 90
    float away;  ///< metres beyond the wall
    float radius;
    float size = 1;
    float foot = kGround;
};

// These wrappers fix the dimensions, because `make` takes no arguments.
Shape Cottage() { return House({7, 3.2f, 8}); }
Shape TownHouse() { return House({8, 5.6f, 9}); }
Shape Idol() { return StoneHead({3.4f, 7, 3}); }
Shape GreatFountain() { return Fountain(5, 7); }

// Angles near 90 lie ahead of the blue side and those near 270 ahead of the red one, so both ends
// have something to look at. Ships are far enough out to clear the beach: in an arena of half size
// 40 by 30, the one at 84 degrees is about 95 m from the middle, and the sand goes under water at
// 79 m.
constexpr Landmark kHarbour[] = {{Lighthouse, 98, 18, 4},
                                 {Cottage, 74, 8, 6},
                                 {Cottage, 255, 8, 6},
                                 {Cottage, 283, 10, 6},
                                 {Lighthouse, 272, 22, 4},
                                 {Ship, 84, 52, 1, 1.5f, kSeaLevel},
                                 {Ship, 110, 60, 1, 1.2f, kSeaLevel},
                                 {Ship, 262, 54, 1, 1.5f, kSeaLevel},
                                 {Ship, 12, 52, 1, 1.3f, kSeaLevel}};
constexpr Landmark kBlossom[] = {{FerrisWheel, 76, 20, 9},  {GreatFountain, 93, 8, 7}, {Pagoda, 106, 14, 7},
                                 {Pagoda, 264, 14, 7},      {Tent, 60, 10, 5},         {Tent, 280, 9, 5},
                                 {GreatFountain, 250, 9, 7}};
constexpr Landmark kVillage[] = {
    {Windmill, 82, 12, 5},      {MushroomHouse, 95, 7, 5},  {MushroomHouse, 70, 8, 5},
    {FerrisWheel, 110, 24, 9},  {MushroomHouse, 248, 7, 5}, {Windmill, 266, 13, 5},
    {MushroomHouse, 280, 8, 5}, {MushroomHouse, 350, 7, 5}, {MushroomHouse, 172, 7, 5}};
constexpr Landmark kAutumn[] = {{Pagoda, 88, 10, 7, 1.2f}, {Pagoda, 262, 12, 7, 1.2f}, {Cottage, 70, 9, 6},
                                {Cottage, 104, 9, 6},      {Cottage, 245, 9, 6},       {Cottage, 280, 9, 6},
                                {Pagoda, 10, 14, 7}};
constexpr Landmark kTown[] = {{ClockTower, 86, 10, 5}, {TownHouse, 66, 7, 6},    {TownHouse, 76, 12, 6},
                              {TownHouse, 97, 7, 6},   {TownHouse, 110, 10, 6},  {TownHouse, 246, 8, 6},
                              {TownHouse, 258, 11, 6}, {ClockTower, 270, 12, 5}, {TownHouse, 284, 7, 6},
                              {TownHouse, 350, 8, 6},  {TownHouse, 12, 10, 6},   {TownHouse, 170, 8, 6},
                              {TownHouse, 192, 10, 6}};
constexpr Landmark kJungle[] = {
    {StepPyramid, 84, 16, 12},  {Idol, 68, 7, 4},  {Idol, 101, 6, 4}, {Idol, 108, 9, 4},
    {StepPyramid, 268, 22, 12}, {Idol, 250, 7, 4}, {Idol, 284, 7, 4}, {Idol, 4, 7, 4}};
constexpr Landmark kSnow[] = {{FestiveTree, 88, 9, 6}, {Cottage, 72, 8, 6},  {Cottage, 104, 9, 6},
                              {Snowman, 80, 4, 2},     {Snowman, 97, 4, 2},  {FestiveTree, 268, 10, 6},
                              {Cottage, 250, 8, 6},    {Snowman, 259, 4, 2}, {Cottage, 284, 9, 6},
                              {Cottage, 8, 9, 6}};
constexpr Landmark kStation[] = {{SpaceRocket, 85, 12, 5, 1.3f}, {GlassDome, 102, 16, 10},
                                 {GlassDome, 66, 18, 10},        {SpaceRocket, 266, 13, 5, 1.3f},
                                 {GlassDome, 248, 16, 10},       {GlassDome, 6, 16, 10}};
constexpr Landmark kPlaza[] = {{FerrisWheel, 82, 14, 9, 1.15f}, {Tent, 66, 8, 5, 1.3f},
                               {Tent, 99, 7, 5, 1.3f},          {Tent, 110, 12, 5, 1.3f},
                               {Lighthouse, 264, 18, 4},        {Tent, 250, 8, 5, 1.3f},
                               {Tent, 278, 8, 5, 1.3f},         {Ship, 120, 62, 1, 1.4f, kSeaLevel}};
constexpr Landmark kLava[] = {{Volcano, 90, 70, 20, 1.3f}, {Volcano, 262, 80, 20, 1.2f}};

// The spans point into constant tables at namespace scope, so they stay valid for the whole run.
std::span<const Landmark> LandmarksOf(Look look) {
    switch (look) {
    case Look::Harbour:
        return kHarbour;
    case Look::Blossom:
        return kBlossom;
    case Look::Village:
        return kVillage;
    case Look::Autumn:
        return kAutumn;
    case Look::Town:
        return kTown;
    case Look::Jungle:
        return kJungle;
    case Look::Snow:
        return kSnow;
    case Look::Station:
        return kStation;
    case Look::Plaza:
        return kPlaza;
    case Look::Lava:
        break;
    }
    return kLava;
}

// Good for a single Build, which moves the collected shape out.
class SceneryBuilder {
public:
    SceneryBuilder(Look look, const glm::vec2& half) : _look(look), _half(half) {}

    MeshFile Build() {
        Ground();
        Lamps();
        for (const Landmark& landmark : LandmarksOf(_look)) Place(landmark);
        Trees();
        Hills();
        // This needs the finished shape, so it comes after the last step that adds to it and
        // before the move below.
        MeshPiece lights = TakeLights(_shape, _look);
        return {{{std::move(_shape), PalettePath(_look), "s_scene"}, std::move(lights)}, {}};
    }

private:
    void Ground() {
        const float shore = Shore();
        if (!RowOf(_look).hasSea) {
            // Lowering the disc by half its thickness puts its top at kGround.
            _shape.Add(Cylinder(shore * 4, 0.6f, 24, 0.25f).Paint(Tone::Leaf).Move({0, kGround - 0.3f, 0}));
            return;
        }
        // Runs from the outer edge inwards: the sand leaves the water 9 m beyond the shore, rises
        // to -1.2 at the shore and continues flat to the middle. The grass disc rests on it, as
        // its underside is also at -1.2, and ends 2 m before the slope.
        const std::array<glm::vec2, 4> sand{{{shore + 16, -5}, {shore + 9, -3}, {shore, -1.2f}, {0, -1.2f}}};
        _shape.Add(Lathe(sand, 32).Paint(Tone::Cream));
        _shape.Add(Cylinder(shore - 2, 0.6f, 32, 0.25f).Paint(Tone::Leaf).Move({0, kGround - 0.3f, 0}));
    }

    /// Posts on the outer wall, in the colour of their side.
    void Lamps() {
        // Half a metre beyond the arena's edge, so that the posts stand on the wall and not in the
        // playing area.
        const float x = _half.x + 0.5f, z = _half.y + 0.5f;
        for (const float side : {-1.0f, 1.0f}) {
            // A half.y of 30 gives 30.5 / 13 = 2, so five posts per side, 15.25 m apart and with
            // one at each corner. half.y must be at least 12.5 for `posts` to be 1 or more, as it
            // is a divisor below.
            const int posts = static_cast<int>(z / 13);
            for (int i = -posts; i <= posts; ++i)
                Lamp({side * x, 0, z * static_cast<float>(i) / static_cast<float>(posts)}, SideTone(side));
            for (const float along : {-0.5f, 0.0f, 0.5f}) Lamp({along * x, 0, side * z}, Tone::Gold);
        }
    }

    void Lamp(const glm::vec3& foot, Tone light) {
        // The post spans -0.3 to 2.3. The bulb above starts at 2.22 and ends at 3.02, so it sinks
        // into both post and hat without a gap.
        _shape.Add(Box({0.8f, 2.6f, 0.8f}, 0).Paint(Tone::Stone).Move(foot + glm::vec3(0, 1, 0)));
        const Shape bulb = Ellipsoid({0.36f, 0.4f, 0.36f}, 6).Paint(Tone::White);
        _shape.Add(Shining(bulb).Move(foot + glm::vec3(0, 2.62f, 0)));
        const std::array<glm::vec2, 4> hat{{{0, 0}, {0.62f, 0}, {0.3f, 0.22f}, {0, 0.42f}}};
        _shape.Add(Lathe(hat, 6).Paint(light).Move(foot + glm::vec3(0, 2.9f, 0)));
    }

    glm::vec2 Beyond(float degrees, float away) const {
        const float angle = glm::radians(degrees);
        const glm::vec2 direction(std::sin(angle), std::cos(angle));
        // The distance from the middle to the arena's edge is the shorter of the ways to its x and
        // z sides. With half sizes 40 and 30, 90 degrees gives 40 and 45 degrees gives 42.4; an
        // `away` of 10 then adds 12. The lower limit of 0.01 avoids dividing by zero along an
        // axis.
        const float edge = std::min(_half.x / std::max(std::abs(direction.x), 0.01f),
                                    _half.y / std::max(std::abs(direction.y), 0.01f));
        return direction * (edge + 2 + away);
    }

    void Place(const Landmark& landmark) {
        // Adding the radius keeps the landmark's near side, not its middle, `away` metres from the
        // wall.
        const glm::vec2 at = Beyond(landmark.angle, landmark.away + landmark.radius);
        _taken.emplace_back(at, landmark.radius + 1.5f);
        // Scaling and turning must precede the move, as they work about the origin. The extra 180
        // degrees turn the model's +z side back towards the arena.
        _shape.Add(landmark.make()
                       .Scale(glm::vec3(landmark.size))
                       .Turn({0, landmark.angle + 180, 0})
                       .Move({at.x, landmark.foot, at.y}));
    }

    void Trees() {
        constexpr int kTrees = 36;
        for (int i = 0; i < kTrees; ++i) {
            // Each tree has its own 10 degrees and strays up to 6 within them: tree 5 stands
            // between 50 and 56.
            const float angle = 360 * (static_cast<float>(i) + 0.6f * Chance()) / kTrees;
            const glm::vec2 at = Beyond(angle, 3 + 20 * Chance());
            const float size = 0.8f + 0.7f * Chance(), turn = 360 * Chance();
            const auto covers = [&](const auto& place) {
                return glm::distance(place.first, at) < place.second + size;
            };
            // All random numbers for this tree are drawn by now, so skipping it does not shift the
            // later ones. Beside a landmark of radius 6, a tree of size 1 is dropped if closer
            // than 6 + 1.5 + 1 = 8.5 m.
            if (std::ranges::any_of(_taken, covers)) continue;
            _shape.Add(Tree(_look, i % 3)
                           .Scale(glm::vec3(size))
                           .Turn({0, turn, 0})
                           .Move({at.x, kGround - 0.1f, at.y}));
        }
    }

    void Hills() {
        constexpr int kHills = 10;
        for (int i = 0; i < kHills; ++i) {
            const float angle = eng::kTwoPi * (static_cast<float>(i) + 0.5f * Chance()) / kHills;
            // Hills start at 2.9 times the larger half size, well outside the shore at 1.75. Their
            // centres are at -5 and their height radius is 8 to 17, so their tops reach 3 to 12.
            const float away = std::max(_half.x, _half.y) * (2.9f + 0.9f * Chance()),
                        width = 14 + 14 * Chance();
            _shape.Add(Ellipsoid({width, 8 + 9 * Chance(), width}, 12)
                           .Paint(i % 3 ? Tone::Leaf : Tone::Rock)
                           .Move({std::sin(angle) * away, -5, std::cos(angle) * away}));
        }
    }

    // A square arena's corners are 1.41 half sizes from the middle, so 1.75 leaves land all round.
    float Shore() const { return 1.75f * std::max(_half.x, _half.y); }

    /// A fixed random sequence.
    float Chance() {
        // A linear congruential generator that relies on unsigned wrap-around. The upper 24 bits
        // divided by 2^24 fit a float exactly, so the result is at least 0 and below 1. The
        // constant seed gives the same scenery in each run.
        _seed = _seed * 1664525u + 1013904223u;
        return static_cast<float>(_seed >> 8) / 16777216.0f;
    }

    const Look _look;
    const glm::vec2 _half;
    std::vector<std::pair<glm::vec2, float>> _taken; ///< the landmarks' positions and radii
    Shape _shape;
    std::uint32_t _seed = 7;
};

} // namespace

MeshFile Scenery(Look look, const glm::vec2& half) { return SceneryBuilder(look, half).Build(); }

// The same disc serves arenas of different sizes: its radius of 400 m does not depend on the plan,
// and the land simply covers its middle.
MeshPiece Sea() {
    // The inner rings put triangles near the shore, where a camera that searches for water can find them.
    const std::array<glm::vec2, 5> profile{{{400, -4}, {400, -3}, {130, -3}, {70, -3}, {0, -3}}};
    Shape sea = Lathe(profile, 48).Tile(9);
    return {std::move(sea), "mesh/scene/level13/wave_bump.dds", "s_water"};
}

} // namespace sample
