#include "tools/sample_content/maps/arena.h"

#include "engine/space.h"

#include <array>
#include <cmath>
#include <span>
#include <utility>

namespace sample {

namespace {

constexpr float kTile = 4; ///< metres covered by one texture repeat
constexpr const char* kFloor = "mesh/scene/level13/floor_stone.dds";
constexpr const char* kBrick = "mesh/scene/level13/wall_brick.dds";

Tone SideTone(float x) { return x < 0 ? Tone::Teal : Tone::Orange; }

/// A flat ring on the floor, low enough to walk over. Its ends lie below the floor, out of sight.
Shape Ring(float inner, float outer, float height) {
    const std::array<glm::vec2, 4> profile{
        {{outer, -0.02f}, {outer, height}, {inner, height}, {inner, -0.02f}}};
    return Lathe(std::span(profile).first(inner > 0 ? 4 : 3), 40);
}

class ArenaBuilder {
public:
    explicit ArenaBuilder(const ArenaPlan& plan) : _plan(plan) {}

    MeshFile Build() {
        Floor();
        for (const ArenaBlock& block : _plan.blocks) Place(block);
        Edge();
        if (_plan.surroundings) Surroundings();
        MeshFile mesh;
        mesh.pieces.push_back({std::move(_stone), kFloor, "s_scene"});
        mesh.pieces.push_back({std::move(_brick), kBrick, "s_scene"});
        mesh.pieces.push_back({std::move(_painted), kPalettePath, "s_scene"});
        mesh.pieces.push_back({AirWalls(), "", "s_physic"});
        return mesh;
    }

private:
    void Floor() {
        const float x = _plan.halfX, z = _plan.halfZ;
        _stone.Add(Box({2 * x, 1, 2 * z}, 0.02f).Move({0, -0.5f, 0}).Tile(kTile));
        for (const glm::vec2& circle : _plan.circles) {
            _painted.Add(Ring(6.6f, 7, 0.03f).Move({circle.x, 0, circle.y}).Paint(Tone::Gold));
            _painted.Add(Ring(1.6f, 1.9f, 0.03f).Move({circle.x, 0, circle.y}).Paint(Tone::Cream));
        }
        if (_plan.baseX <= 0) return;
        for (const float baseX : {-_plan.baseX, _plan.baseX}) {
            _painted.Add(Ring(4.3f, 4.8f, 0.04f).Move({baseX, 0, 0}).Paint(SideTone(baseX)));
            _painted.Add(Ring(0, 1.5f, 0.03f).Move({baseX, 0, 0}).Paint(SideTone(baseX)));
        }
    }

    void Place(const ArenaBlock& block) {
        switch (block.kind) {
        case ArenaBlock::Kind::Crate:
            Crate(block);
            break;
        case ArenaBlock::Kind::Wall:
            Wall(block);
            break;
        case ArenaBlock::Kind::Pillar:
            Pillar(block);
            break;
        case ArenaBlock::Kind::RoofedDeck:
            Roof(block);
            [[fallthrough]];
        case ArenaBlock::Kind::Deck:
            Deck(block);
            break;
        }
    }

    void Crate(const ArenaBlock& block) {
        const float side = block.size.x, height = block.height;
        Shape crate = Box({side * 0.94f, height, side * 0.94f}, 0.04f).Paint(Tone::Wood);
        for (const float level : {-0.40f, 0.40f})
            crate.Add(
                Box({side, height * 0.14f, side}, 0.04f).Move({0, level * height, 0}).Paint(Tone::Cream));
        for (const glm::vec2& corner :
             {glm::vec2(1, 1), glm::vec2(1, -1), glm::vec2(-1, 1), glm::vec2(-1, -1)}) {
            crate.Add(Box({side * 0.13f, height * 0.8f, side * 0.13f}, 0.03f)
                          .Move({corner.x * side * 0.435f, 0, corner.y * side * 0.435f})
                          .Paint(Tone::Cream));
        }
        _painted.Add(crate.Turn({0, block.turn, 0}).Move({block.center.x, height / 2, block.center.y}));
    }

    void Wall(const ArenaBlock& block) {
        const glm::vec2 size = block.size, at = block.center;
        const float height = block.height;
        _brick.Add(
            Box({size.x, height - 0.2f, size.y}, 0.04f).Move({at.x, height / 2 - 0.1f, at.y}).Tile(kTile));
        _painted.Add(Box({size.x + 0.24f, 0.26f, size.y + 0.24f}, 0.07f)
                         .Move({at.x, height - 0.13f, at.y})
                         .Paint(SideTone(at.x)));
        _painted.Add(
            Box({size.x + 0.16f, 0.3f, size.y + 0.16f}, 0.05f).Move({at.x, 0.12f, at.y}).Paint(Tone::Stone));
    }

    void Pillar(const ArenaBlock& block) {
        const float radius = block.size.x / 2, height = block.height;
        const std::array<glm::vec2, 8> profile{{{radius * 1.25f, 0},
                                                {radius * 1.25f, 0.35f},
                                                {radius, 0.55f},
                                                {radius * 0.92f, height * 0.5f},
                                                {radius, height - 0.6f},
                                                {radius * 1.3f, height - 0.35f},
                                                {radius * 1.3f, height - 0.06f},
                                                {radius * 1.2f, height}}};
        _painted.Add(Lathe(profile, 14).Paint(Tone::Stone).Move({block.center.x, 0, block.center.y}));
        _painted.Add(Cylinder(radius * 1.06f, 0.3f, 14, 0.05f)
                         .Paint(SideTone(block.center.x))
                         .Move({block.center.x, height * 0.5f, block.center.y}));
    }

    void Deck(const ArenaBlock& block) {
        const glm::vec2 size = block.size, at = block.center;
        const float top = block.height, rampWidth = size.y * 0.5f;
        _brick.Add(Box({size.x, top - 0.1f, size.y}, 0.04f).Move({at.x, top / 2 - 0.05f, at.y}).Tile(kTile));
        _stone.Add(
            Box({size.x - 0.9f, 0.2f, size.y - 0.9f}, 0.03f).Move({at.x, top - 0.1f, at.y}).Tile(kTile / 2));
        // Two colours meet in the middle, so that players know which side they are on.
        for (const float side : {-1.0f, 1.0f}) {
            _painted.Add(Box({size.x / 2, 0.24f, size.y + 0.2f}, 0.06f)
                             .Move({at.x + side * size.x / 4, top - 0.14f, at.y})
                             .Paint(SideTone(side)));

            const std::array<glm::vec2, 3> wedge{{{0, 0}, {kRampLength, 0}, {0, top}}};
            Shape ramp = Plate(wedge, rampWidth, 0.01f);
            if (side < 0) ramp.Turn({0, 180, 0});
            _stone.Add(ramp.Move({at.x + side * size.x / 2, 0, at.y}).Tile(kTile));
            for (const float edge : {-1.0f, 1.0f}) {
                const std::array<glm::vec2, 4> curb{
                    {{0, 0}, {kRampLength + 0.25f, 0}, {kRampLength + 0.25f, 0.12f}, {0, top + 0.1f}}};
                // Thicker than a bot's radius: one that drops off beside it must not touch its far side.
                Shape kerb = Plate(curb, 0.34f, 0.05f);
                if (side < 0) kerb.Turn({0, 180, 0});
                _painted.Add(kerb.Paint(Tone::Cream)
                                 .Move({at.x + side * size.x / 2, 0, at.y + edge * (rampWidth / 2 + 0.12f)}));
            }
        }
    }

    /// A wide curved roof on four red pillars, its eaves bent upward.
    void Roof(const ArenaBlock& block) {
        const float deck = block.height, clear = 3.3f;
        const glm::vec2 half = block.size / 2.0f;
        for (const glm::vec2& corner :
             {glm::vec2(1, 1), glm::vec2(1, -1), glm::vec2(-1, 1), glm::vec2(-1, -1)}) {
            const glm::vec3 foot(block.center.x + corner.x * (half.x - 0.9f), deck,
                                 block.center.y + corner.y * (half.y - 0.8f));
            _painted.Add(Cylinder(0.24f, clear + 0.4f, 12, 0.02f)
                             .Paint(Tone::Red)
                             .Move(foot + glm::vec3(0, clear / 2 + 0.2f, 0)));
            _painted.Add(
                Cylinder(0.38f, 0.3f, 12, 0.08f).Paint(Tone::Stone).Move(foot + glm::vec3(0, 0.15f, 0)));
            const glm::vec3 lantern = foot + glm::vec3(corner.x * 0.9f, clear - 0.55f, corner.y * 0.2f);
            _painted.Add(Ellipsoid({0.24f, 0.28f, 0.24f}, 10).Paint(Tone::Orange).Move(lantern));
            _painted.Add(
                Cylinder(0.03f, 0.7f, 6, 0.01f).Paint(Tone::Gold).Move(lantern + glm::vec3(0, 0.55f, 0)));
        }
        const float reach = half.x + 1.3f, depth = block.size.y + 1.6f;
        const glm::vec3 at(block.center.x, deck + clear, block.center.y);
        _painted.Add(Plate(RoofLine(reach, 0.26f), depth, 0.05f).Paint(Tone::Red).Move(at));
        for (float z = -depth / 2 + 0.3f; z < depth / 2; z += 0.92f) {
            _painted.Add(Plate(RoofLine(reach + 0.06f, 0.4f), 0.22f, 0.06f)
                             .Paint(Tone::Red)
                             .Move(at + glm::vec3(0, 0.1f, z)));
        }
        _painted.Add(
            Box({0.5f, 0.42f, depth + 0.5f}, 0.12f).Paint(Tone::Gold).Move(at + glm::vec3(0, 2.72f, 0)));
        for (const float end : {-1.0f, 1.0f}) {
            _painted.Add(Ellipsoid({0.34f, 0.5f, 0.34f}, 10)
                             .Paint(Tone::Gold)
                             .Move(at + glm::vec3(0, 3.0f, end * (depth / 2 + 0.2f))));
        }
    }

    static std::vector<glm::vec2> RoofLine(float reach, float thickness) {
        constexpr int kSteps = 14;
        std::vector<glm::vec2> line;
        const auto height = [&](float x) {
            const float fraction = std::abs(x) / reach;
            return 2.6f * std::pow(1 - fraction, 1.5f) + 0.55f * std::pow(fraction, 5.0f);
        };
        const auto at = [&](int step) { return (2.0f * static_cast<float>(step) / kSteps - 1) * reach; };
        for (int step = 0; step <= kSteps; ++step) line.emplace_back(at(step), height(at(step)) - thickness);
        for (int step = kSteps; step >= 0; --step) line.emplace_back(at(step), height(at(step)));
        return line;
    }

    /// A low wall with lantern posts around the floor.
    void Edge() {
        const float x = _plan.halfX + 0.5f, z = _plan.halfZ + 0.5f;
        for (const float side : {-1.0f, 1.0f}) {
            _brick.Add(Box({1, 1.6f, 2 * z + 1}, 0.04f).Move({side * x, 0.4f, 0}).Tile(kTile));
            _brick.Add(Box({2 * x - 1, 1.6f, 1}, 0.04f).Move({0, 0.4f, side * z}).Tile(kTile));
            _painted.Add(
                Box({1.3f, 0.24f, 2 * z + 1.3f}, 0.08f).Paint(SideTone(side)).Move({side * x, 1.3f, 0}));
            for (const float half : {-1.0f, 1.0f}) {
                _painted.Add(Box({x - 0.6f, 0.24f, 1.3f}, 0.08f)
                                 .Paint(SideTone(half))
                                 .Move({half * (x - 0.6f) / 2, 1.3f, side * z}));
            }
            const int posts = static_cast<int>(z / 5);
            for (int i = 0; i <= posts; ++i) {
                const float along = (2.0f * static_cast<float>(i) / static_cast<float>(posts) - 1) * z;
                Post({side * x, 0, along}, SideTone(side));
            }
            for (const float along : {-0.5f, 0.0f, 0.5f}) Post({along * x, 0, side * z}, Tone::Gold);
        }
    }

    void Post(const glm::vec3& at, Tone light) {
        _painted.Add(Box({0.8f, 2.6f, 0.8f}, 0.08f).Paint(Tone::Stone).Move(at + glm::vec3(0, 1, 0)));
        _painted.Add(
            Ellipsoid({0.36f, 0.4f, 0.36f}, 10).Paint(Tone::White).Move(at + glm::vec3(0, 2.62f, 0)));
        const std::array<glm::vec2, 4> hat{{{0, 0}, {0.62f, 0}, {0.3f, 0.22f}, {0, 0.42f}}};
        _painted.Add(Lathe(hat, 10).Paint(light).Move(at + glm::vec3(0, 2.9f, 0)));
    }

    /// Unreachable background scenery.
    void Surroundings() {
        const float x = _plan.halfX, z = _plan.halfZ, shore = 1.75f * std::max(x, z);
        const std::array<glm::vec2, 4> sand{{{shore + 16, -5}, {shore + 9, -3}, {shore, -1.2f}, {0, -1.2f}}};
        _painted.Add(Lathe(sand, 40).Paint(Tone::Cream));
        _painted.Add(Cylinder(shore - 2, 0.6f, 40, 0.25f).Paint(Tone::Leaf).Move({0, -1.2f, 0}));
        for (int i = 0; i < 46; ++i) {
            const float angle = eng::kTwoPi * (static_cast<float>(i) + 0.6f * Chance()) / 46;
            const float away = 1.18f + 0.45f * Chance();
            const glm::vec2 direction(std::sin(angle), std::cos(angle));
            // Along the rectangle's edge, then outward.
            const float reach = std::min(x / std::max(std::abs(direction.x), 0.01f),
                                         z / std::max(std::abs(direction.y), 0.01f));
            const glm::vec2 position = direction * (reach * away + 3);
            Tree({position.x, -0.9f, position.y}, 0.8f + 0.7f * Chance(),
                 i % 5 == 0 ? Tone::Orange : Tone::Green);
        }
        for (int i = 0; i < 12; ++i) {
            const float angle = eng::kTwoPi * (static_cast<float>(i) + 0.5f * Chance()) / 12;
            const float away = std::max(x, z) * (2.9f + 0.9f * Chance());
            const float width = 14 + 14 * Chance();
            _painted.Add(Ellipsoid({width, 8 + 9 * Chance(), width}, 18)
                             .Paint(i % 3 ? Tone::Leaf : Tone::Green)
                             .Move({std::sin(angle) * away, -5, std::cos(angle) * away}));
        }
    }

    void Tree(const glm::vec3& foot, float size, Tone leaves) {
        const std::array<glm::vec2, 3> trunk{{{0.34f, 0}, {0.2f, 1.2f}, {0.16f, 2.6f}}};
        Shape tree = Lathe(trunk, 7).Paint(Tone::Wood);
        for (const auto& [radii, position] :
             {std::pair(glm::vec3(1.7f, 1.3f, 1.7f), glm::vec3(0, 3.1f, 0)),
              std::pair(glm::vec3(1.2f, 1, 1.2f), glm::vec3(0.5f, 4.1f, 0.2f))}) {
            Shape crown = Ellipsoid(radii, 10);
            SmoothNormals(crown, 80);
            tree.Add(crown.Paint(leaves).Move(position));
        }
        _painted.Add(tree.Turn({0, 360 * Chance(), 0}).Scale(glm::vec3(size)).Move(foot));
    }

    Shape AirWalls() const {
        const float x = _plan.halfX, z = _plan.halfZ;
        const std::array<glm::vec2, 4> corners{{{-x, -z}, {-x, z}, {x, z}, {x, -z}}};
        Shape walls;
        for (std::size_t i = 0; i < 4; ++i) {
            const glm::vec2 from = corners[i], to = corners[(i + 1) % 4];
            const auto first = static_cast<std::uint32_t>(walls.positions.size());
            for (const auto& [position, height] :
                 {std::pair(from, 0.0f), std::pair(from, 10.0f), std::pair(to, 10.0f), std::pair(to, 0.0f)}) {
                walls.positions.emplace_back(position.x, height, position.y);
                walls.uv.emplace_back(0, 0);
            }
            // Seen from inside they run clockwise.
            for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u})
                walls.triangles.push_back(first + corner);
        }
        SmoothNormals(walls, 10);
        return walls;
    }

    /// A fixed random sequence.
    float Chance() {
        _seed = _seed * 1664525u + 1013904223u;
        return static_cast<float>(_seed >> 8) / 16777216.0f;
    }

    const ArenaPlan& _plan;
    Shape _stone, _brick, _painted;
    std::uint32_t _seed = 7;
};

void AddTwice(ArenaPlan& plan, ArenaBlock block) {
    plan.blocks.push_back(block);
    block.center = -block.center;
    plan.blocks.push_back(block);
}

} // namespace

MeshFile ArenaMesh(const ArenaPlan& plan) { return ArenaBuilder(plan).Build(); }

MeshPiece Sea() {
    // The inner rings put triangles near the shore, where a camera that searches for water can find them.
    const std::array<glm::vec2, 5> profile{{{400, -4}, {400, -3}, {130, -3}, {70, -3}, {0, -3}}};
    Shape sea = Lathe(profile, 48).Tile(9);
    return {std::move(sea), "mesh/scene/level13/wave_bump.dds", "s_water"};
}

ArenaPlan TutorialArena() {
    using Kind = ArenaBlock::Kind;
    ArenaPlan plan;
    plan.circles = {{0, 32}, {0, 0}, {0, -32}};
    plan.blocks.push_back({Kind::RoofedDeck, {0, 18}, {16, 10}, 2.4f});
    plan.blocks.push_back({Kind::Deck, {0, -18}, {16, 10}, 2.4f});
    for (const auto& [z, length] : {std::pair(-6.5f, 7.0f), std::pair(6.5f, 7.0f), std::pair(30.0f, 9.0f)})
        AddTwice(plan, {Kind::Wall, {-14.5f, z}, {0.8f, length}, 2.2f});
    for (const auto& [x, z, side, turn] :
         {std::array{20.5f, 12.5f, 1.8f, 8.0f}, std::array{22.6f, 13.2f, 1.4f, -14.0f},
          std::array{9.2f, 8.6f, 1.6f, 20.0f}, std::array{14.0f, 36.0f, 2.2f, 4.0f},
          std::array{-20.0f, 21.0f, 2.0f, -9.0f}, std::array{-18.2f, 19.4f, 1.5f, 30.0f}})
        AddTwice(plan, {Kind::Crate, {x, z}, {side, side}, side, turn});
    return plan;
}

ArenaPlan StartArena() {
    using Kind = ArenaBlock::Kind;
    ArenaPlan plan = TutorialArena();
    // Screens: no spawn point sees one of the other side.
    AddTwice(plan, {Kind::Wall, {-9.5f, 0}, {0.8f, 7.6f}, 2.2f});
    for (const float z : {-30.0f, 30.0f}) AddTwice(plan, {Kind::Wall, {-22, z}, {0.8f, 8}, 2.2f});
    plan.flankSpawns = {{-25, 30}, {-25, -30}, {-25, 32}, {-25, -32}};
    return plan;
}

ArenaPlan TreasureArena() {
    using Kind = ArenaBlock::Kind;
    ArenaPlan plan;
    plan.halfX = 68;
    plan.halfZ = 52;
    plan.baseX = 56;
    plan.circles = {{0, 0}};
    plan.blocks.push_back({Kind::RoofedDeck, {0, 26}, {18, 12}, 2.4f});
    plan.blocks.push_back({Kind::RoofedDeck, {0, -26}, {18, 12}, 2.4f});
    AddTwice(plan, {Kind::Deck, {-34, 28}, {14, 10}, 2.4f});
    AddTwice(plan, {Kind::Deck, {-34, -28}, {14, 10}, 2.4f});
    for (const auto& [x, z, length] : {std::array{-16.0f, 0.0f, 12.0f}, std::array{-28.0f, 12.0f, 9.0f},
                                       std::array{-28.0f, -12.0f, 9.0f}, std::array{-38.0f, -2.0f, 10.0f},
                                       std::array{-56.0f, 24.0f, 12.0f}, std::array{-56.0f, -26.0f, 12.0f}})
        AddTwice(plan, {Kind::Wall, {x, z}, {0.9f, length}, 2.2f});
    for (const auto& [x, z, side, turn] :
         {std::array{10.0f, 9.5f, 1.8f, 8.0f}, std::array{12.0f, 10.4f, 1.4f, -14.0f},
          std::array{24.0f, 3.0f, 2.0f, 20.0f}, std::array{30.0f, 42.0f, 2.2f, 4.0f},
          std::array{-30.0f, 44.0f, 2.0f, -9.0f}, std::array{46.0f, 14.0f, 1.6f, 30.0f},
          std::array{47.0f, 40.0f, 2.2f, 12.0f}, std::array{-48.0f, 38.0f, 1.8f, -20.0f}})
        AddTwice(plan, {Kind::Crate, {x, z}, {side, side}, side, turn});
    return plan;
}

ArenaPlan PillarArena(float halfX, float halfZ) {
    ArenaPlan plan;
    plan.halfX = halfX;
    plan.halfZ = halfZ;
    plan.baseX = halfX * 0.72f;
    for (const glm::vec2& at : {glm::vec2(0.5f, 0.5f), glm::vec2(0.5f, -0.5f), glm::vec2(0.42f, 0)})
        AddTwice(plan, {ArenaBlock::Kind::Pillar, at * glm::vec2(halfX, halfZ), {2.2f, 2.2f}, 5.5f});
    return plan;
}

} // namespace sample
