/*
 * Works out where the domination zone, the chest, the vaults and the flagpoles of the selected map
 * stand, and fits the points to the ground. Zone and vaults come from a table row if the scene has
 * one, else from the map's script, else from the two bases; flagpoles have no table and start with
 * the script. The arena's bases, floor height and walkable samples have to be filled in before.
 * ResolveFlagPoints also reads the arena's CaptureCenter, so that must be set first.
 */
#include "battle/modes/objective_points.h"

#include "battle/arena/ground.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "content/formats/parsed_mesh.h"
#include "content/maps/map_level.h"
#include "content/maps/map_nav_data.h"
#include "engine/geometry.h"
#include "engine/text.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <span>

namespace lumivex {

namespace {

/// How far the ground may lie above a point of a map's script.
constexpr float kScriptStepUp = 3.5f;

// Scene has to be written in lower case, because FindRow compares it exactly with the lowered map
// code.
struct DominationRow {
    std::string_view Scene;
    float ZoneRadius = 0;
    glm::vec3 Point{0};
    float MaxStepUp = 3.2f;
    bool FallsBackToFloor = false; ///< else to the point's own height
};

constexpr DominationRow kDominationRows[] = {
    {.Scene = "level1", .ZoneRadius = 5.5f, .Point = {0, 0.53f, 0}},
    {.Scene = "level2", .ZoneRadius = 5.8f, .Point = {0, 7.03f, 0.1f}},
    {.Scene = "level10", .ZoneRadius = 5.5f, .Point = {0, 0.1f, 0}, .FallsBackToFloor = true},
    {.Scene = "level21", .ZoneRadius = 5.6f, .Point = {0, 0.43f, 0}},
    {.Scene = "level22", .ZoneRadius = 5.8f, .Point = {0, 0.1f, 0}},
    {.Scene = "level25", .ZoneRadius = 6.0f, .Point = {0, 7.1f, -31.68f}, .MaxStepUp = 3.5f},
    {.Scene = "level28", .ZoneRadius = 5.5f, .Point = {0, 0.53f, 0}},
    {.Scene = "level36",
     .ZoneRadius = 5.8f,
     .Point = {0, 0.1f, 0},
     .MaxStepUp = 3.5f,
     .FallsBackToFloor = true},
};

struct TreasureRow {
    std::string_view Scene;
    std::optional<glm::vec3> Chest; ///< null where the scenery marks the position
    glm::vec3 BlueVault{0}, RedVault{0};
    float MaxStepUp = 0;
    bool AboveFloor = false; ///< the heights count from the arena's floor
};

constexpr TreasureRow kTreasureRows[] = {
    {.Scene = "level14",
     .Chest = glm::vec3(-0.19f, 3.89f, -0.38f),
     .BlueVault = {20.49f, 0.12f, -48.78f},
     .RedVault = {-20.47f, 0.12f, 48.78f},
     .MaxStepUp = 2.8f},
    {.Scene = "level19",
     .Chest = glm::vec3(0, 0.1f, 0),
     .BlueVault = {-47.988f, 0.1f, 5.005f},
     .RedVault = {48.012f, 0.1f, -4.995f},
     .MaxStepUp = 3},
    {.Scene = "level20",
     .Chest = glm::vec3(0, 0.2f, 0),
     .BlueVault = {-64, 0.15f, -9},
     .RedVault = {64, 0.15f, 9},
     .MaxStepUp = 3},
    {.Scene = "level23",
     .Chest = glm::vec3(0.09f, 0.4f, -0.04f),
     .BlueVault = {-64.46f, 0.4f, -0.1f},
     .RedVault = {64.4f, 0.4f, -0.08f},
     .MaxStepUp = 4.5f,
     .AboveFloor = true},
    {.Scene = "level35",
     .Chest = std::nullopt,
     .BlueVault = {-46.662f, 2.808f, 12.011f},
     .RedVault = {53.938f, 5.419f, -11.961f},
     .MaxStepUp = 3.5f},
};

// Returns the first row of the scene, or null, which sends the caller on to the script or the
// bases. The pointer leads into a constant table and stays valid. Callers name Row themselves,
// since it can't be deduced from a plain array.
template <class Row> const Row* FindRow(std::span<const Row> rows, const MatchSetup& setup) {
    const std::string scene = ResolveActiveMapSceneTokenLower(setup);
    const auto row = std::find_if(rows.begin(), rows.end(), [&](const Row& r) { return r.Scene == scene; });
    return row == rows.end() ? nullptr : &*row;
}

// Falls back to the height the point already has, where other callers pass the arena's floor.
glm::vec3 SnapAtOwnHeight(const BattleState& state, const glm::vec3& point, float maxStepUp) {
    return SnapGroundLocal(state, point, point.y, maxStepUp);
}

/// On the island of "level35" a decal in the scenery marks where the chest starts.
glm::vec3 ChestOnDecal(const BattleState& state, const glm::vec3& betweenVaults) {
    auto* content = LumivexDataManager::Instance();
    if (const auto mesh =
            content ? content->Archives().LoadParsedMesh("mesh/scene/level24/scene_ei04") : nullptr) {
        for (const ParsedSubmeshData& piece : mesh->Submeshes) {
            if (piece.Vertices.empty() || !eng::containsCaseless(piece.ColorMapPath, "ei_decal_x01"))
                continue;
            // The middle of the decal is the mean of its vertices. The check for an empty piece
            // above keeps this from dividing by zero, and the first piece that matches decides.
            const glm::vec3 mean = std::accumulate(piece.Vertices.begin(), piece.Vertices.end(), eng::kZero) /
                                   static_cast<float>(piece.Vertices.size());
            return SnapGroundLocal(state, mean + eng::kUp * 0.25f, mean.y, 3);
        }
    }
    // Reached without a data manager, without the mesh, or when no piece of it carries the decal.
    return SnapGroundLocal(state, betweenVaults, 2.5f, 4);
}

TreasurePoints TreasurePointsOf(const BattleState& state, const TreasureRow& row) {
    const float floor = state.Arena->FloorY;
    // With AboveFloor the table's heights are relative: on a floor at 2, a chest at 0.4 is looked
    // for at 2.4 and falls back to 2. Otherwise the heights are taken as they stand.
    const auto snap = [&](const glm::vec3& point) {
        return row.AboveFloor ? SnapGroundLocal(state, point + eng::kUp * floor, floor, row.MaxStepUp)
                              : SnapAtOwnHeight(state, point, row.MaxStepUp);
    };
    // The vaults are snapped first because the chest may need the point halfway between them. For
    // "level35" that is about x 3.64, z 0.03.
    const glm::vec3 blue = snap(row.BlueVault), red = snap(row.RedVault);
    return {row.Chest ? snap(*row.Chest) : ChestOnDecal(state, (blue + red) * 0.5f), blue, red};
}

} // namespace

glm::vec3 BetweenBases(const ArenaLayout& arena) { return (arena.BlueBasePos + arena.RedBasePos) * 0.5f; }

// Bases within 0.1 of each other count as coinciding, since normalizing an offset near zero gives
// no usable direction.
glm::vec3 BlueToRedDirection(const ArenaLayout& arena) {
    const glm::vec3 offset = eng::flat(arena.RedBasePos - arena.BlueBasePos);
    return eng::lengthSquared(offset) > 0.01f ? glm::normalize(offset) : eng::kForward;
}

std::string ResolveActiveMapSceneTokenLower(const MatchSetup& setup) {
    const MapLevelRecord* map = SelectedMapRecord(setup);
    return map && !map->Code.empty() ? eng::lower(eng::trim(map->Code)) : "level16";
}

// A navigation centre within 0.00001 of the origin counts as not set, and the desired point is
// used. If no walkable floor is found near the point, the closest walkable sample is taken, with
// height counting in the distance.
glm::vec3 FindWalkableCapturePoint(const BattleState& state, const glm::vec3& desired) {
    const ArenaLayout& arena = *state.Arena;
    const MapNavData* nav = arena.ActiveMapNav.get();
    const glm::vec3 point =
        nav && eng::lengthSquared(nav->CaptureCenter) >= 1e-10f ? nav->CaptureCenter : desired;
    if (const auto snapped =
            TrySnapWalkableNear(state, point, {.RayTop = 4, .RayLength = 16, .MaxFloorDeviation = 8}))
        return *snapped;

    const auto& samples = arena.WalkableArenaSamples;
    // min_element on an empty list returns end, which must not be dereferenced, so this case
    // leaves first with a plain ground snap.
    if (samples.empty()) return SnapGroundLocal(state, point, arena.FloorY, kFreeGroundSearch);
    return *std::min_element(samples.begin(), samples.end(), [&](const glm::vec3& a, const glm::vec3& b) {
        return eng::lengthSquared(a - point) < eng::lengthSquared(b - point);
    });
}

DominationPoint ResolveAuthenticDominationPoint(const BattleState& state) {
    if (const auto* row = FindRow<DominationRow>(kDominationRows, *state.Setup)) {
        // For "level10" a failed ground search gives the arena's floor; for "level1" it gives the
        // 0.53 of the table.
        const float fallbackY = row->FallsBackToFloor ? state.Arena->FloorY : row->Point.y;
        return {SnapGroundLocal(state, row->Point, fallbackY, row->MaxStepUp), row->ZoneRadius};
    }
    const MapLevelRecord* map = SelectedMapRecord(*state.Setup);
    if (map && map->HasLuaDominationPos)
        return {SnapAtOwnHeight(state, map->LuaDominationPos, kScriptStepUp), kDefaultZoneRadius};
    return {FindNearestWalkablePoint(state, BetweenBases(*state.Arena)), kDefaultZoneRadius};
}

// The chest's place is never read from the script: without a table row it stands between the
// bases.
TreasurePoints ResolveAuthenticTreasurePoints(const BattleState& state) {
    if (const auto* row = FindRow<TreasureRow>(kTreasureRows, *state.Setup))
        return TreasurePointsOf(state, *row);

    const ArenaLayout& arena = *state.Arena;
    const glm::vec3 chest = FindNearestWalkablePoint(state, BetweenBases(arena));
    const MapLevelRecord* map = SelectedMapRecord(*state.Setup);
    // Script vaults count only as a pair. With just one of them, both are derived from the bases,
    // so the two always come from the same source.
    if (map && map->HasLuaBlueVaultPos && map->HasLuaRedVaultPos) {
        return {chest, SnapAtOwnHeight(state, map->LuaBlueVaultPos, kScriptStepUp),
                SnapAtOwnHeight(state, map->LuaRedVaultPos, kScriptStepUp)};
    }
    // Each vault stands 2.4 in front of its base, towards the other one: bases at z -40 and 40
    // give vaults at -37.6 and 37.6.
    const glm::vec3 inward = BlueToRedDirection(arena) * 2.4f;
    return {chest, SnapGroundLocal(state, arena.BlueBasePos + inward, arena.FloorY, kFreeGroundSearch),
            SnapGroundLocal(state, arena.RedBasePos - inward, arena.FloorY, kFreeGroundSearch)};
}

std::vector<glm::vec3> ResolveFlagPoints(const BattleState& state) {
    const ArenaLayout& arena = *state.Arena;
    const MapLevelRecord* map = SelectedMapRecord(*state.Setup);
    // A single script position is not enough for the mode and is passed over. Beyond three, the
    // first three are kept in the script's order.
    if (map && map->LuaFlagPositions.size() >= 2) {
        std::vector<glm::vec3> points = map->LuaFlagPositions;
        points.resize(std::min(points.size(), kMaxFlagpoles));
        for (glm::vec3& point : points) point = SnapGroundLocal(state, point, arena.FloorY, 4);
        return points;
    }

    // The outer poles stand a little to either side of the line between the bases.
    const glm::vec3 line = eng::flat(arena.RedBasePos - arena.BlueBasePos);
    // May be 0 where the bases coincide. The division below runs only when the squared length
    // exceeds 0.1.
    const float length = glm::length(line);
    const glm::vec3 side =
        eng::lengthSquared(line) > 0.1f ? glm::cross(eng::kUp, line / length) : eng::kRight;
    // For bases 50 apart, 0.18 of the length is 9, within the limits, and the offset is 3.15. The
    // limits keep it between 1.4 and 3.85.
    const glm::vec3 offset = side * (0.35f * std::clamp(0.18f * length, 4.0f, 11.0f));
    // Goes 46% of the way from the base to the capture centre: from z -40 towards 0 that is -18.4.
    const auto towardsCenter = [&](const glm::vec3& base) {
        return eng::lerp(base, arena.CaptureCenter, 0.46f);
    };
    // The offsets have opposite signs, so the outer poles stand on different sides of the line
    // between the bases.
    return {FindNearestWalkablePoint(state, towardsCenter(arena.BlueBasePos) - offset),
            FindNearestWalkablePoint(state, arena.CaptureCenter),
            FindNearestWalkablePoint(state, towardsCenter(arena.RedBasePos) + offset)};
}

} // namespace lumivex
