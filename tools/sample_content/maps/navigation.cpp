/*
 * Writes an arena's navigation record as JSON text, sampling the plan's blocks at points instead
 * of solving the geometry exactly. NavigationRecord sets a WalkGrid over the plan and asks it
 * whether spots and straight paths are free; its answers decide the spread-out starts, the
 * waypoints, their links and the walk mask. Calculations use scene coordinates, with a vec2's y
 * holding the scene's z, and x is mirrored just when output is made. Waypoints refer to each other
 * by index, so their list must keep its order once links are worked out.
 */
#include "tools/sample_content/maps/navigation.h"

#include "engine/space.h"
#include "engine/store.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace sample {

namespace {

constexpr float kBody = 0.35f;     ///< clearance in metres between players and walls
constexpr float kClearance = 0.7f; ///< extra clearance for waypoints and their links
constexpr glm::vec2 kDiagonals[] = {{-1, -1}, {-1, 1}, {1, -1}, {1, 1}};

/// One cell per metre, indexed as in the file: columns from the scene's +x edge, rows from its -z edge.
class WalkGrid {
public:
    // A halfX of 20 gives 40 columns; a fraction of a cell is cut off. The grid keeps a reference
    // to the plan, which must outlive it.
    explicit WalkGrid(const ArenaPlan& plan)
        : columns(static_cast<int>(2 * plan.halfX)), rows(static_cast<int>(2 * plan.halfZ)), _plan(plan) {}

    const int columns, rows;

    bool Free(const glm::vec2& position) const {
        if (std::abs(position.x) > _plan.halfX - kBody || std::abs(position.y) > _plan.halfZ - kBody)
            return false;
        for (const ArenaBlock& block : _plan.blocks) {
            if (Blocks(block, position - block.center)) return false;
        }
        return true;
    }

    // Samples lie less than half a metre apart: 3 m give 7 steps of 0.43 m. The added step also
    // keeps the division valid when both ends are the same point.
    bool IsPathClear(const glm::vec2& from, const glm::vec2& to) const {
        const int steps = static_cast<int>(glm::length(to - from) * 2) + 1;
        for (int i = 0; i <= steps; ++i) {
            if (!Free(glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps)))) return false;
        }
        return true;
    }

    /// Bots cut corners, so a link needs clearance on both sides.
    bool IsPathWide(const glm::vec2& from, const glm::vec2& to) const {
        // The ends must differ, since a zero vector has no direction to normalise; Neighbours
        // skips the point itself.
        const glm::vec2 along = glm::normalize(to - from), aside = glm::vec2(along.y, -along.x) * kClearance;
        return IsPathClear(from, to) && IsPathClear(from + aside, to + aside) &&
               IsPathClear(from - aside, to - aside);
    }

    // Together with kBody, this asks for 1.05 m between a waypoint and a wall, measured along an
    // axis.
    bool Open(const glm::vec2& position) const {
        return std::ranges::all_of(
                   kDiagonals,
                   [&](const glm::vec2& corner) { return Free(position + corner * kClearance); }) &&
               Free(position);
    }

    // Packs one bit per cell, row by row, lowest bit first, rounded up to whole bytes. With 40
    // columns, column 3 of row 1 is bit 43, which is bit 3 of byte 5. A cell is judged by its
    // middle alone.
    eng::Bytes Mask() const {
        eng::Bytes mask(static_cast<std::size_t>((columns * rows + 7) / 8));
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < columns; ++column) {
                const glm::vec2 middle(_plan.halfX - 0.5f - static_cast<float>(column),
                                       0.5f + static_cast<float>(row) - _plan.halfZ);
                const auto bit = column + static_cast<std::size_t>(row) * columns;
                if (Free(middle)) mask[bit / 8] = static_cast<std::uint8_t>(mask[bit / 8] | 1u << bit % 8);
            }
        }
        return mask;
    }

private:
    /// Decks are walkable, but entered only by their ramps.
    static bool Blocks(const ArenaBlock& block, const glm::vec2& position) {
        // Blocks are symmetrical about their centre, so folding the position into one quadrant
        // lets a single test serve all four.
        const glm::vec2 at = glm::abs(position), half = block.size / 2.0f;
        const auto within = [&](float x, float z) { return at.x < x && at.y < z; };
        if (block.IsDeck()) {
            // Ramps take the middle half of the deck's z extent. For an 8 by 8 deck, |z| below
            // 1.65 is free along the ramps and 1 m past their feet, and so is the top up to 3.2 m
            // from the middle on each axis. What remains blocked is the ramps' edges, 1.65 to
            // 2.35, and the deck's rim, 3.2 to 4.35. The free areas must be tested first, because
            // the blocked rectangles cover them too.
            const float ramp = block.size.y / 4, reach = half.x + kRampLength;
            if (within(reach + 1, ramp - kBody) || within(half.x - 0.8f, half.y - 0.8f)) return false;
            if (within(reach, ramp + kBody)) return true;
        }
        return within(half.x + kBody, half.y + kBody);
    }

    const ArenaPlan& _plan;
};

// A ramp falls evenly from the deck's edge: halfway along one beside a deck 2 m high, the result
// is 1. Blocks that are not decks are passed over, so a point inside one gives the ground's 0.
float HeightAt(const ArenaPlan& plan, const glm::vec2& position) {
    for (const ArenaBlock& block : plan.blocks) {
        const glm::vec2 out = glm::abs(position - block.center) - block.size / 2.0f;
        if (!block.IsDeck() || out.y >= 0 || out.x >= kRampLength) continue;
        if (out.x < 0) return block.height;
        // out.y is negative inside the deck's extent, so this picks the middle half, where the
        // ramp is.
        if (out.y < -block.size.y / 4) return block.height * (1 - out.x / kRampLength);
    }
    return 0;
}

/// The file's x axis is mirrored.
std::string Point(const glm::vec2& position, float y = 0) {
    // Adding 0 turns a negative zero into a plain one, which would otherwise be printed as "-0".
    return fmt::format("[{:g}, {:g}, {:g}]", -position.x + 0.0f, y, position.y + 0.0f);
}

/// Whether no block that is higher than a player stands between two points.
bool Sees(const ArenaPlan& plan, const glm::vec2& from, const glm::vec2& to) {
    constexpr float kEyes = 1.6f;
    const int steps = static_cast<int>(glm::length(to - from) * 3) + 1;
    for (int i = 0; i <= steps; ++i) {
        const glm::vec2 point = glm::mix(from, to, static_cast<float>(i) / static_cast<float>(steps));
        for (const ArenaBlock& block : plan.blocks) {
            const glm::vec2 out = glm::abs(point - block.center) - block.size / 2.0f;
            if (block.height > kEyes && std::max(out.x, out.y) < 0) return false;
        }
    }
    return true;
}

/// Points of the -x side besides its base, each as far from the others as possible.
std::vector<glm::vec2> SpreadOut(const ArenaPlan& plan, const WalkGrid& grid) {
    constexpr std::size_t kPoints = 7;
    constexpr float kApart = 12, kCameraRoom = 5.5f, kFarthest = 33;
    std::vector<glm::vec2> candidates;
    for (float x = kCameraRoom - plan.halfX; x <= -0.3f * plan.halfX; x += 2) {
        for (float z = kCameraRoom - plan.halfZ; z <= plan.halfZ - kCameraRoom; z += 2) {
            // `behind` lies 4.4 m further from the arena's middle, room for a camera at the back
            // of a player who faces inwards. Candidates have x below zero, so normalize gets a
            // direction.
            const glm::vec2 point(x, z), behind = point + kCameraRoom * 0.8f * glm::normalize(point);
            // -point is where an enemy starts, as the red side uses the same points negated. A
            // start must therefore be hidden from its own mirror image as well as from the enemy
            // base.
            if (grid.Open(point) && grid.IsPathClear(point, behind) && HeightAt(plan, point) == 0 &&
                glm::distance(point, plan.base) < kFarthest && !Sees(plan, point, -plan.base) &&
                !Sees(plan, point, -point))
                candidates.push_back(point);
        }
    }
    std::vector<glm::vec2> chosen;
    // Each round takes the candidate whose nearest chosen point, or base, is farthest away. Once
    // the best gap is under 12 m the search ends, so fewer than 7 points, or none, can come back.
    // A chosen point then has a gap of 0 and cannot be taken twice.
    while (chosen.size() < kPoints) {
        const auto gap = [&](const glm::vec2& point) {
            float nearest = glm::distance(point, plan.base);
            for (const glm::vec2& other : chosen) {
                nearest = std::min(nearest, glm::distance(point, other));
                if (Sees(plan, point, -other)) return 0.0f;
            }
            return nearest;
        };
        const auto best = std::ranges::max_element(candidates, {}, gap);
        if (best == candidates.end() || gap(*best) < kApart) break;
        chosen.push_back(*best);
    }
    return chosen;
}

/// Beside and before the base, so that the outer wall leaves room for the camera.
std::vector<glm::vec2> AroundBase(const ArenaPlan& plan) {
    // Offsets are metres towards the arena's middle and then sideways, so the base must not be at
    // the middle itself. With a base at (-30, 0), the offset (1, 3) gives (-29, 3).
    const glm::vec2 forward = -glm::normalize(plan.base), aside(-forward.y, forward.x);
    std::vector<glm::vec2> points;
    for (const glm::vec2& offset :
         {glm::vec2(1, 3), glm::vec2(1, -3), glm::vec2(2.5f, 5.6f), glm::vec2(2.5f, -5.6f),
          glm::vec2(4.5f, 3), glm::vec2(4.5f, -3), glm::vec2(-0.5f, 6.4f)})
        points.push_back(plan.base + offset.x * forward + offset.y * aside);
    return points;
}

/// `side` is 1 for the blue side, -1 for the red one.
std::string ListOf(const std::vector<glm::vec2>& points, float side) {
    std::string list;
    for (const glm::vec2& point : points) list += (list.empty() ? "" : ", ") + Point(point * side);
    return list;
}

// This also limits the links in Neighbours to 1.45 spacings: 8.7 m on a 6 m grid, just over its
// diagonal of 8.5 m.
float GridSpacing(const ArenaPlan& plan) { return plan.halfX > 40 ? 8 : 6; }

/// A bot skips the waypoint nearest to it and walks straight to the next one, so they must lie close together
/// wherever something is in the way: along and beside the ramps, and around decks and walls. A grid fills the
/// rest.
std::vector<glm::vec2> Waypoints(const ArenaPlan& plan, const WalkGrid& grid) {
    std::vector<glm::vec2> points;
    // Earlier points win, since a later one closer than minGap is dropped. Circles and bases
    // therefore come first and the grid last.
    const auto add = [&](const glm::vec2& position, float minGap = 1.5f) {
        const auto tooNear = [&](const glm::vec2& other) { return glm::length(other - position) < minGap; };
        if (grid.Open(position) && std::ranges::none_of(points, tooNear))
            points.push_back(glm::round(position * 10.0f) / 10.0f);
    };
    for (const glm::vec2& circle : plan.circles) add(circle);
    for (const float side : {1.0f, -1.0f}) add(side * plan.base);

    for (const ArenaBlock& block : plan.blocks) {
        const glm::vec2 half = block.size / 2.0f;
        const float rampEnd = half.x + kRampLength, besideRamp = block.size.y / 4 + 1.7f;
        for (const glm::vec2& corner : kDiagonals) {
            const auto addAt = [&](float x, float z) { add(block.center + corner * glm::vec2(x, z)); };
            if (block.IsDeck()) {
                // Offsets of 0 give the same spot for several corners; the gap test in `add` drops
                // the repeats.
                for (const float x : {0.0f, half.x - 2.5f, rampEnd - 1.2f, rampEnd + 2.3f}) addAt(x, 0);
                addAt(rampEnd + 1.5f, besideRamp);
                addAt(half.x + 1.7f, besideRamp);
                addAt(0, half.y + 1.7f);
            }
            if (block.kind == ArenaBlock::Kind::Crate) continue;
            addAt(half.x + 1.7f, half.y + 1.7f);
            if (block.IsDeck()) continue;
            addAt(half.x + 1.7f, 0);
            if (half.x > 2) addAt(0, half.y + 1.7f);
        }
    }

    const float spacing = GridSpacing(plan);
    // Truncation keeps the grid centred: a halfX of 45 gives 45 / 8 = 5, so x runs from -40 to 40.
    const glm::ivec2 last = glm::vec2(plan.halfX, plan.halfZ) / spacing;
    for (int x = -last.x; x <= last.x; ++x) {
        for (int z = -last.y; z <= last.y; ++z) add(glm::vec2(x, z) * spacing, spacing / 2);
    }
    return points;
}

/// Nearest first: among paths of equally many links, the bots' search then finds a straight one. Of equally
/// near ones, those on one side seen from the middle come first, so that both teams' paths are alike.
std::vector<std::size_t> Neighbours(const ArenaPlan& plan, const WalkGrid& grid,
                                    const std::vector<glm::vec2>& points, std::size_t of) {
    const auto distance = [&](std::size_t other) { return glm::length(points[other] - points[of]); };
    std::vector<std::size_t> linked;
    for (std::size_t other = 0; other < points.size(); ++other) {
        if (other != of && distance(other) <= 1.45f * GridSpacing(plan) &&
            grid.IsPathWide(points[of], points[other]))
            linked.push_back(other);
    }
    // Distances are compared in steps of 0.1 m, so that nearly equal ones tie. The second value is
    // a cross product, which stays the same when point and step are both negated: (-10, 0) with
    // step (0, 6) and (10, 0) with step (0, -6) both give -60.
    const auto rank = [&](std::size_t other) {
        const glm::vec2 step = points[other] - points[of];
        return std::pair(std::lround(distance(other) * 10), points[of].x * step.y - points[of].y * step.x);
    };
    std::ranges::stable_sort(linked, {}, rank);
    return linked;
}

} // namespace

std::string NavigationRecord(const ArenaPlan& plan, Spawns spawns) {
    const WalkGrid grid(plan);
    const std::vector<glm::vec2> starts = spawns == Spawns::Spread ? SpreadOut(plan, grid) : AroundBase(plan);
    const std::vector<glm::vec2> points = Waypoints(plan, grid);
    std::string waypoints;
    for (std::size_t i = 0; i < points.size(); ++i) {
        // A point's place in this array is its number in the "n" lists, so none may be left out or
        // moved.
        waypoints += fmt::format("{}\n        {{\"x\":{:g},\"y\":{:.2g},\"z\":{:g},\"n\":[{}]}}",
                                 i ? "," : "", -points[i].x + 0.0f, HeightAt(plan, points[i]), points[i].y,
                                 fmt::join(Neighbours(plan, grid, points, i), ","));
    }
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
        -plan.halfX, plan.halfX, -plan.halfZ, plan.halfZ, Point(plan.base), Point(-plan.base),
        ListOf(starts, 1), ListOf(starts, -1), grid.columns, grid.rows, eng::base64(grid.Mask()), waypoints);
}

} // namespace sample
