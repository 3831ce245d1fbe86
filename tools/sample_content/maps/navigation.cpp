#include "tools/sample_content/maps/navigation.h"

#include "engine/space.h"
#include "engine/store.h"

#include <fmt/format.h>

#include <cmath>
#include <vector>

namespace sample {

namespace {

constexpr float kBody = 0.35f; ///< metres that players keep from walls

bool IsDeck(const ArenaBlock& block) {
    return block.kind == ArenaBlock::Kind::Deck || block.kind == ArenaBlock::Kind::RoofedDeck;
}

/// One cell a metre, counted like the file does: columns from the scene's +x edge, rows from its -z edge.
class WalkGrid {
public:
    explicit WalkGrid(const ArenaPlan& plan)
        : columns(static_cast<int>(2 * plan.halfX)), rows(static_cast<int>(2 * plan.halfZ)), _plan(plan) {}

    const int columns, rows;

    bool Free(const glm::vec2& place) const {
        if (std::abs(place.x) > _plan.halfX - kBody || std::abs(place.y) > _plan.halfZ - kBody) return false;
        for (const ArenaBlock& block : _plan.blocks) {
            if (Blocks(block, place - block.center)) return false;
        }
        return true;
    }

    bool FreeWay(const glm::vec2& from, const glm::vec2& to) const {
        const int steps = static_cast<int>(glm::length(to - from) * 2) + 1;
        for (int i = 0; i <= steps; ++i) {
            if (!Free(glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps)))) return false;
        }
        return true;
    }

    eng::Bytes Mask() const {
        eng::Bytes mask(static_cast<std::size_t>((columns * rows + 7) / 8));
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < columns; ++column) {
                const glm::vec2 middle(_plan.halfX - 0.5f - static_cast<float>(column),
                                       0.5f + static_cast<float>(row) - _plan.halfZ);
                const auto bit = static_cast<std::size_t>(column + row * columns);
                if (Free(middle)) mask[bit / 8] = static_cast<std::uint8_t>(mask[bit / 8] | 1u << bit % 8);
            }
        }
        return mask;
    }

private:
    /// Decks are walked on, but entered by their ramps alone.
    static bool Blocks(const ArenaBlock& block, const glm::vec2& place) {
        const glm::vec2 at = glm::abs(place), half = block.size / 2.0f;
        const auto within = [&](float x, float z) { return at.x < x && at.y < z; };
        if (IsDeck(block)) {
            const float ramp = block.size.y / 4, reach = half.x + kRampLength;
            if (within(reach + 1, ramp - kBody) || within(half.x - 0.8f, half.y - 0.8f)) return false;
            if (within(reach, ramp + kBody)) return true;
        }
        return within(half.x + kBody, half.y + kBody);
    }

    const ArenaPlan& _plan;
};

float HeightAt(const ArenaPlan& plan, const glm::vec2& place) {
    for (const ArenaBlock& block : plan.blocks) {
        const glm::vec2 out = glm::abs(place - block.center) - block.size / 2.0f;
        if (IsDeck(block) && out.x < 0 && out.y < 0) return block.height;
    }
    return 0;
}

/// The file's x runs the other way.
std::string Point(const glm::vec2& place, float y = 0) {
    return fmt::format("[{:g}, {:g}, {:g}]", -place.x + 0.0f, y, place.y + 0.0f);
}

std::string Spawns(const ArenaPlan& plan, const glm::vec2& base) {
    std::string list;
    for (int i = 0; i < 8; ++i) {
        const float angle = 0.7853982f * static_cast<float>(i);
        const glm::vec2 place = base + 3.6f * glm::vec2(std::sin(angle), std::cos(angle));
        list += (i ? ", " : "") + Point(glm::round(place * 10.0f) / 10.0f, HeightAt(plan, place));
    }
    return list;
}

/// The middle, the bases, the capture places, the top of each deck and what lies round it, and the arena's
/// corners.
std::vector<glm::vec2> Waypoints(const ArenaPlan& plan, const WalkGrid& grid) {
    std::vector<glm::vec2> points{{0, 0}};
    const auto add = [&](const glm::vec2& place) {
        for (const glm::vec2& other : points) {
            if (glm::length(other - place) < 3) return;
        }
        if (grid.Free(place)) points.push_back(place);
    };
    for (const float side : {-1.0f, 1.0f}) {
        add({side * plan.baseX, 0});
        add({side * plan.baseX / 2, 0});
    }
    for (const ArenaBlock& block : plan.blocks) {
        if (!IsDeck(block)) continue;
        add(block.center);
        for (const float end : {-1.0f, 1.0f}) {
            add(block.center + glm::vec2(end * (block.size.x / 2 + kRampLength + 2.3f), 0));
            for (const float side : {-1.0f, 1.0f})
                add(block.center + glm::vec2(end, side) * (block.size / 2.0f + 2.0f));
        }
    }
    for (const glm::vec2& circle : plan.circles) add(circle);
    for (const glm::vec2& place : {glm::vec2(0.82f, 0.8f), glm::vec2(0.3f, 0.3f)}) {
        for (const float x : {-1.0f, 1.0f}) {
            for (const float z : {-1.0f, 1.0f}) add(place * glm::vec2(x * plan.halfX, z * plan.halfZ));
        }
    }
    return points;
}

} // namespace

std::string NavigationRecord(const ArenaPlan& plan) {
    const WalkGrid grid(plan);
    const std::vector<glm::vec2> points = Waypoints(plan, grid);
    std::string waypoints;
    for (std::size_t i = 0; i < points.size(); ++i) {
        std::string linked;
        for (std::size_t other = 0; other < points.size(); ++other) {
            const float away = glm::length(points[other] - points[i]);
            if (other == i || away > plan.halfX * 1.1f || !grid.FreeWay(points[i], points[other])) continue;
            linked += fmt::format("{}{}", linked.empty() ? "" : ", ", other);
        }
        waypoints +=
            fmt::format("{}\n        {{\"x\": {:g}, \"y\": {:g}, \"z\": {:g}, \"n\": [{}]}}", i ? "," : "",
                        -points[i].x + 0.0f, HeightAt(plan, points[i]), points[i].y, linked);
    }
    const glm::vec2 blue(-plan.baseX, 0), red(plan.baseX, 0);
    return fmt::format(
        R"({{
      "floorY": 0, "minX": {:g}, "maxX": {:g}, "minZ": {:g}, "maxZ": {:g},
      "blueBase": {}, "redBase": {}, "captureCenter": [0, 0, 0],
      "blueSpawns": [{}],
      "redSpawns": [{}],
      "walkGridW": {}, "walkGridH": {}, "walkMask": "{}",
      "waypoints": [{}
      ]
    }})",
        -plan.halfX, plan.halfX, -plan.halfZ, plan.halfZ, Point(blue), Point(red), Spawns(plan, blue),
        Spawns(plan, red), grid.columns, grid.rows, eng::base64(grid.Mask()), waypoints);
}

} // namespace sample
