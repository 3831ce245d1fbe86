/*
 * Turns an ArenaPlan into the pieces of a mesh file. Floor, Place and Edge add their geometry to
 * three shared shapes, one for each texture: stone, brick and the painted palette. Build then
 * splits the lights off the painted shape, moves the shapes into pieces and adds the untextured
 * air walls last. Plans use vec2 for the floor, so a y in the plan becomes a z in the mesh. The
 * sign of x generally decides which side's tone a shape gets.
 */
#include "tools/sample_content/maps/arena_mesh.h"

#include "tools/sample_content/maps/buildings.h"
#include "tools/sample_content/maps/lights.h"
#include "tools/sample_content/maps/plants.h"

#include <array>
#include <cmath>
#include <span>
#include <utility>

namespace sample {

namespace {

constexpr float kTile = 4; ///< metres covered by one texture repeat

/// A flat ring on the floor, low enough to walk over. Its ends lie below the floor, out of sight.
Shape Ring(float inner, float outer, float height) {
    // With inner at 0 the third point already lies on the axis. The fourth would add only a strip
    // of zero width, so it is dropped and the ring becomes a disc.
    const std::array<glm::vec2, 4> profile{
        {{outer, -0.02f}, {outer, height}, {inner, height}, {inner, -0.02f}}};
    return Lathe(std::span(profile).first(inner > 0 ? 4 : 3), 64);
}

/// A ring in a tone's plain colour: the light line along the upper edge of painted shapes would cover all of
/// it.
Shape Marking(float inner, float outer, float height, Tone tone) {
    Shape ring = Ring(inner, outer, height).Paint(tone);
    for (glm::vec2& uv : ring.uv) uv.y = 0.5f;
    return ring;
}

// Good for a single Build, because that moves the collected shapes out of the members.
class ArenaBuilder {
public:
    ArenaBuilder(const ArenaPlan& plan, Look look) : _plan(plan), _look(look) {}

    MeshFile Build() {
        Floor();
        for (const ArenaBlock& block : _plan.blocks) Place(block);
        Edge();
        MeshFile mesh;
        // Has to run before _painted is moved into its piece, since it works on that shape.
        MeshPiece lights = TakeLights(_painted, _look);
        mesh.pieces.push_back({std::move(_stone), FloorPath(_look), "s_scene"});
        mesh.pieces.push_back({std::move(_brick), WallPath(_look), "s_scene"});
        mesh.pieces.push_back({std::move(_painted), PalettePath(_look), "s_scene"});
        // A piece without triangles is left out.
        if (!lights.shape.triangles.empty()) mesh.pieces.push_back(std::move(lights));
        mesh.pieces.push_back({AirWalls(), "", "s_physic"});
        return mesh;
    }

private:
    void Floor() {
        const float x = _plan.halfX, z = _plan.halfZ;
        // The slab is 1 thick and centred at -0.5, so the surface that players walk on is y = 0.
        _stone.Add(Box({2 * x, 1, 2 * z}, 0.02f).Move({0, -0.5f, 0}).Tile(kTile));
        for (const glm::vec2& circle : _plan.circles) {
            _painted.Add(Marking(6.6f, 7, 0.03f, Tone::Gold).Move({circle.x, 0, circle.y}));
            _painted.Add(Marking(1.6f, 1.9f, 0.03f, Tone::Cream).Move({circle.x, 0, circle.y}));
        }
        // The plan stores one base; the other is its reflection through the origin.
        for (const glm::vec2& base : {_plan.base, -_plan.base}) {
            const Tone tone = SideTone(base.x);
            _painted.Add(Marking(4.3f, 4.8f, 0.04f, tone).Move({base.x, 0, base.y}));
            _painted.Add(Marking(1.2f, 1.5f, 0.03f, tone).Move({base.x, 0, base.y}));
            _painted.Add(Marking(0, 0.7f, 0.03f, tone).Move({base.x, 0, base.y}));
        }
    }

    void Place(const ArenaBlock& block) {
        const glm::vec3 foot(block.center.x, 0, block.center.y);
        const glm::vec3 size(block.size.x, block.height, block.size.y);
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
            // Adds just what stands above the deck; the case below builds the deck itself.
            Roof(block);
            [[fallthrough]];
        case ArenaBlock::Kind::Deck:
            Deck(block);
            break;
        case ArenaBlock::Kind::House:
            _painted.Add(House(size).Move(foot));
            break;
        // A stall that is longer along x, such as 5 by 1.8, is built with x and z swapped and then
        // given a quarter turn, so that it still covers its own footprint.
        case ArenaBlock::Kind::Stall:
            // Its long side runs along z.
            _painted.Add(size.x > size.z ? MarketStall({size.z, size.y, size.x}).Turn({0, 90, 0}).Move(foot)
                                         : MarketStall(size).Move(foot));
            break;
        case ArenaBlock::Kind::Hedge:
            Hedge(size, foot);
            break;
        case ArenaBlock::Kind::Fountain:
            _painted.Add(Fountain(size.x / 2, size.y).Move(foot));
            break;
        case ArenaBlock::Kind::Tree:
            PlantedTree(size, foot);
            break;
        // The sizes are swapped here as well, to make up for the quarter turn.
        case ArenaBlock::Kind::Statue:
            // Facing both bases.
            _painted.Add(StoneHead({size.z, size.y, size.x - 0.5f}).Turn({0, 90, 0}).Move(foot));
            break;
        }
    }

    void Hedge(const glm::vec3& size, const glm::vec3& foot) {
        _painted.Add(
            Box({size.x, 0.5f, size.z}, 0.06f).Paint(Tone::Stone).Move(foot + glm::vec3(0, 0.25f, 0)));
        // The green box reaches from 0.2 up to the full height: at 1.9 it is 1.7 tall with its
        // centre at 1.05. Its lower end is hidden in the stone planter, which is 0.5 high.
        _painted.Add(Box({size.x - 0.12f, size.y - 0.2f, size.z - 0.12f}, 0.22f)
                         .Paint(Tone::Green)
                         .Move(foot + glm::vec3(0, size.y / 2 + 0.1f, 0)));
        // Rounds down, so a hedge 7.6 long gets 9 blossoms. One shorter than 0.8 gets none, and
        // the division in the loop is never reached.
        const int blossoms = static_cast<int>(size.z / 0.8f);
        for (int i = 0; i < blossoms; ++i) {
            // Puts each blossom in the middle of its equal share of the length: the first of 9 on
            // 7.6 lies at about -3.38, the last at 3.38.
            const float z = size.z * ((static_cast<float>(i) + 0.5f) / static_cast<float>(blossoms) - 0.5f);
            const float side = i % 2 ? 0.32f : -0.32f;
            _painted.Add(Ellipsoid({0.11f, 0.08f, 0.11f}, 6)
                             .Paint(i % 3 ? Tone::Violet : Tone::White)
                             .Move(foot + glm::vec3(side * size.x, size.y, z)));
        }
    }

    /// The crown is above the players' heads, and high enough for the camera behind them.
    void PlantedTree(const glm::vec3& size, const glm::vec3& foot) {
        _painted.Add(Box(size, 0.08f).Paint(Tone::Stone).Move(foot + glm::vec3(0, size.y / 2, 0)));
        // Taking the absolute z gives a tree and its mirrored twin the same variant: 20 and -20
        // both give 2.
        const int variant = static_cast<int>(std::abs(foot.z)) % 3;
        _painted.Add(
            Tree(_look, variant).Scale(glm::vec3(1.25f)).Move(foot + glm::vec3(0, size.y - 0.1f, 0)));
    }

    // The crate is put together around its own centre and turned before it is moved. Turning it
    // after the move would swing it around the arena's origin.
    void Crate(const ArenaBlock& block) {
        const float side = block.size.x, height = block.height;
        Shape crate = Box({side * 0.94f, height, side * 0.94f}, 0.04f).Paint(Tone::Wood);
        for (const float level : {-0.40f, 0.40f})
            crate.Add(Box({side, height * 0.14f, side}, 0).Move({0, level * height, 0}).Paint(Tone::Cream));
        for (const glm::vec2& corner :
             {glm::vec2(1, 1), glm::vec2(1, -1), glm::vec2(-1, 1), glm::vec2(-1, -1)}) {
            // The posts' outer faces lie at 0.435 + 0.065 = 0.5 of the side, flush with the bands
            // and slightly proud of the wooden box, which is 0.94 wide. They end at the middle of
            // the bands, so no gap shows between them.
            crate.Add(Box({side * 0.13f, height * 0.8f, side * 0.13f}, 0)
                          .Move({corner.x * side * 0.435f, 0, corner.y * side * 0.435f})
                          .Paint(Tone::Cream));
        }
        _painted.Add(crate.Turn({0, block.turn, 0}).Move({block.center.x, height / 2, block.center.y}));
    }

    void Wall(const ArenaBlock& block) {
        const glm::vec2 size = block.size, at = block.center;
        const float height = block.height;
        // Bricks stop 0.2 below the full height and the cap starts 0.26 below it, so the two
        // overlap by 0.06. For a wall of 2.2 the bricks end at 2.0 and the cap runs from 1.94 to
        // 2.2.
        _brick.Add(
            Box({size.x, height - 0.2f, size.y}, 0.04f).Move({at.x, height / 2 - 0.1f, at.y}).Tile(kTile));
        _painted.Add(Box({size.x + 0.24f, 0.26f, size.y + 0.24f}, 0.07f)
                         .Move({at.x, height - 0.13f, at.y})
                         .Paint(SideTone(at.x)));
        _painted.Add(
            Box({size.x + 0.16f, 0.3f, size.y + 0.16f}, 0.05f).Move({at.x, 0.12f, at.y}).Paint(Tone::Stone));
    }

    void Pillar(const ArenaBlock& block) {
        // Only size.x counts, as the pillar is round. The foot and the head are wider than that: a
        // size of 2.2 gives a radius of 1.1 and a head of 1.43.
        const float radius = block.size.x / 2, height = block.height;
        // The points must climb from foot to head, which holds for heights above 1.2. At 2.6 the
        // middle ones lie at 0.55, 1.3 and 2.0.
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
        // The upper face is exactly at the block's height, where the ramps end. It is inset by
        // 0.45 on each side, so that the painted rim shows around it.
        _stone.Add(
            Box({size.x - 0.9f, 0.2f, size.y - 0.9f}, 0.03f).Move({at.x, top - 0.1f, at.y}).Tile(kTile / 2));
        // Two colours meet in the middle, so that players know which side they are on.
        for (const float side : {-1.0f, 1.0f}) {
            // Ends 0.02 below the stone slab, so the two surfaces don't coincide. The tone follows
            // the half of the deck and not its place in the arena.
            _painted.Add(Box({size.x / 2, 0.24f, size.y + 0.2f}, 0.06f)
                             .Move({at.x + side * size.x / 4, top - 0.14f, at.y})
                             .Paint(SideTone(side)));

            // The length is fixed while the rise is the deck's height, so only a deck of 2.4 gets
            // the slope of 30 degrees that kRampLength is made for.
            const std::array<glm::vec2, 3> wedge{{{0, 0}, {kRampLength, 0}, {0, top}}};
            Shape ramp = Plate(wedge, rampWidth, 0.01f);
            // The wedge falls towards +x, so the ramp at the other end needs half a turn before it
            // is moved into place.
            if (side < 0) ramp.Turn({0, 180, 0});
            _stone.Add(ramp.Move({at.x + side * size.x / 2, 0, at.y}).Tile(kTile));
            for (const float edge : {-1.0f, 1.0f}) {
                const std::array<glm::vec2, 4> curb{
                    {{0, 0}, {kRampLength + 0.25f, 0}, {kRampLength + 0.25f, 0.12f}, {0, top + 0.1f}}};
                // Thicker than a bot's radius: one that drops off beside it must not touch its far side.
                Shape kerb = Plate(curb, 0.34f, 0.05f);
                if (side < 0) kerb.Turn({0, 180, 0});
                // With a thickness of 0.34 and its centre 0.12 outside the ramp, the kerb overlaps
                // the ramp's edge by 0.05 and leaves no slit.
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
            // The extra 0.4 lets the pillars end inside the curved roof plate, whose underside is
            // above the clear height at this point.
            _painted.Add(Cylinder(0.24f, clear + 0.4f, 12, 0.02f)
                             .Paint(Tone::Red)
                             .Move(foot + glm::vec3(0, clear / 2 + 0.2f, 0)));
            _painted.Add(
                Cylinder(0.38f, 0.3f, 12, 0.08f).Paint(Tone::Stone).Move(foot + glm::vec3(0, 0.15f, 0)));
            const glm::vec3 lantern = foot + glm::vec3(corner.x * 0.9f, clear - 0.55f, corner.y * 0.2f);
            _painted.Add(Shining(Ellipsoid({0.24f, 0.28f, 0.24f}, 10).Paint(Tone::Orange).Move(lantern)));
            _painted.Add(
                Cylinder(0.03f, 0.7f, 6, 0.01f).Paint(Tone::Gold).Move(lantern + glm::vec3(0, 0.55f, 0)));
        }
        const float reach = half.x + 1.3f, depth = block.size.y + 1.6f;
        const glm::vec3 at(block.center.x, deck + clear, block.center.y);
        _painted.Add(Plate(RoofLine(reach, 0.26f), depth, 0.05f).Paint(Tone::Red).Move(at));
        // Ribs at steps of 1.5, starting 0.3 inside one edge. Being thicker than the roof and
        // raised by 0.1, they stand out above and below it.
        for (float z = -depth / 2 + 0.3f; z < depth / 2; z += 1.5f) {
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

    // Outline of the roof seen from its end: along the underside from left to right, then back
    // along the top, 26 points in all. That is the same direction as the ramp's wedge.
    static std::vector<glm::vec2> RoofLine(float reach, float thickness) {
        constexpr int kSteps = 12;
        std::vector<glm::vec2> line;
        const auto height = [&](float x) {
            const float fraction = std::abs(x) / reach;
            // The first term falls from 2.6 at the ridge to 0 at the eaves, the second rises from
            // 0 to 0.55 there and bends them up. x must stay within the reach, or the first power
            // gets a negative base.
            return 2.6f * std::pow(1 - fraction, 1.5f) + 0.55f * std::pow(fraction, 5.0f);
        };
        const auto at = [&](int step) { return (2.0f * static_cast<float>(step) / kSteps - 1) * reach; };
        for (int step = 0; step <= kSteps; ++step) line.emplace_back(at(step), height(at(step)) - thickness);
        for (int step = kSteps; step >= 0; --step) line.emplace_back(at(step), height(at(step)));
        return line;
    }

    /// A low wall around the floor.
    void Edge() {
        // The walls are 1 thick, so this puts their inner faces exactly at the edge of the floor.
        const float x = _plan.halfX + 0.5f, z = _plan.halfZ + 0.5f;
        for (const float side : {-1.0f, 1.0f}) {
            _brick.Add(Box({1, 1.6f, 2 * z + 1}, 0.04f).Move({side * x, 0.4f, 0}).Tile(kTile));
            // Fits between the two walls above, which take the corners: with a halfX of 35 it is
            // 70 long.
            _brick.Add(Box({2 * x - 1, 1.6f, 1}, 0.04f).Move({0, 0.4f, side * z}).Tile(kTile));
            _painted.Add(
                Box({1.3f, 0.24f, 2 * z + 1.3f}, 0.08f).Paint(SideTone(side)).Move({side * x, 1.3f, 0}));
            for (const float half : {-1.0f, 1.0f}) {
                // Each half runs from the middle to x - 0.6, just under the inner edge of the side
                // cap at x - 0.65, so the caps meet without a gap.
                _painted.Add(Box({x - 0.6f, 0.24f, 1.3f}, 0.08f)
                                 .Paint(SideTone(half))
                                 .Move({half * (x - 0.6f) / 2, 1.3f, side * z}));
            }
        }
    }

    // Four quads, 10 high, along the edge of the floor, far above the low wall that can be seen.
    Shape AirWalls() const {
        const float x = _plan.halfX, z = _plan.halfZ;
        const std::array<glm::vec2, 4> corners{{{-x, -z}, {-x, z}, {x, z}, {x, -z}}};
        Shape walls;
        for (std::size_t i = 0; i < 4; ++i) {
            const glm::vec2 from = corners[i], to = corners[(i + 1) % 4];
            // Taken before the quad's own vertices are added, so its indices start there: 0, 4, 8
            // and 12. Neighbouring walls share no vertices.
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

    // A reference, so the plan must outlive the builder; in ArenaMesh the builder is gone by the
    // end of the statement.
    const ArenaPlan& _plan;
    const Look _look;
    Shape _stone, _brick, _painted;
};

} // namespace

MeshFile ArenaMesh(const ArenaPlan& plan, Look look) { return ArenaBuilder(plan, look).Build(); }

} // namespace sample
