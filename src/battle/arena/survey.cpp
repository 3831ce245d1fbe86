/*
 * Measures a loaded map and turns it into the arena that the match is played in. The survey looks
 * up the map's records, picks a rectangle, casts a grid of rays down over it, and from the floor
 * samples derives the bounds, both bases, the spawns and the deadly heights. Results go straight
 * into `state.Arena`, where later steps and the spawn code read them back, so the order of the
 * steps matters. Missing records or samples lead to fallbacks rather than an early end. The
 * perimeter walls are built from the finished rectangle and so come after the survey.
 */
#include "battle/arena/survey.h"

#include "battle/arena/ground.h"
#include "battle/arena/map_extent.h"
#include "battle/arena/spawns.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_probes.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/data_manager.h"
#include "content/maps/map_catalog.h"
#include "engine/geometry.h"
#include "engine/physics.h"
#include "engine/text.h"
#include "models/material_factory.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <string>
#include <utility>

namespace lumivex {

namespace {

using Points = std::vector<glm::vec3>;

constexpr int kGridSide = 28;
constexpr std::size_t kMaxFfaSpawns = 24;
constexpr float kMinBaseGap = 9.5f;
/// A smaller rectangle can't be the playing area.
constexpr float kMinAreaSide = 16;
constexpr std::array<std::string_view, 3> kDeadlyWaterMaps{"LEVEL25", "LEVEL34", "LEVEL35"};

GroundRect BoundsOf(const ArenaLayout& arena) {
    return {{arena.MapBoundMinX, arena.MapBoundMinZ}, {arena.MapBoundMaxX, arena.MapBoundMaxZ}};
}

// Also moves the centre, whose height is FloorY, so FloorY has to be right before this runs. The y
// of a GroundRect holds the world's z.
void SetBounds(ArenaLayout& arena, const GroundRect& bounds) {
    arena.MapBoundMinX = bounds.Min.x;
    arena.MapBoundMaxX = bounds.Max.x;
    arena.MapBoundMinZ = bounds.Min.y;
    arena.MapBoundMaxZ = bounds.Max.y;
    const glm::vec2 center = (bounds.Min + bounds.Max) * 0.5f;
    arena.ArenaCenter = {center.x, arena.FloorY, center.y};
}

GroundRect RectOf(const MapNavData& nav) {
    return GroundRect::Around({nav.MinX, 0, nav.MinZ}).Merged(GroundRect::Around({nav.MaxX, 0, nav.MaxZ}));
}

std::string LastPathSegment(std::string_view path) {
    while (path.ends_with('/')) path.remove_suffix(1);
    // "maps/level13/" gives "level13". Without a slash the search returns npos, and adding 1 wraps
    // to 0, which keeps the whole text.
    return std::string(path.substr(path.find_last_of('/') + 1));
}

/// The step with which about `wanted` of `count` entries are visited.
std::size_t Stride(std::size_t count, std::size_t wanted) { return std::max<std::size_t>(count / wanted, 1); }

// Needs the bases, the bounds and any floor samples in place. The free-for-all list is overwritten
// with blue's points followed by red's, so further points must be added afterwards.
void FillSideSpawns(BattleState& state) {
    ArenaLayout& arena = *state.Arena;
    FillValidatedTeamSpawns(state, arena.BlueSpawns, arena.BlueBasePos, arena.RedBasePos, true);
    FillValidatedTeamSpawns(state, arena.RedSpawns, arena.RedBasePos, arena.BlueBasePos, false);
    arena.FfaArenaSpawns = arena.BlueSpawns;
    arena.FfaArenaSpawns.insert(arena.FfaArenaSpawns.end(), arena.RedSpawns.begin(), arena.RedSpawns.end());
    arena.BossSpawn = arena.RedBasePos;
}

// No floor samples are taken here, so the spawns come from the bases and the rings around them.
// The floor has to exist before they are searched.
void LayFlatFloor(BattleState& state) {
    const eng::Ref<eng::Object> floor =
        eng::createShape(eng::Shape::Plane, "FlatFloor", state.Match->BattleRoot);
    floor->setLocalScale({12, 1, 12});
    floor->get<eng::Renderer>()->setMaterial(CreateSolidColorMaterial({0.28f, 0.35f, 0.42f}));

    ArenaLayout& arena = *state.Arena;
    SetBounds(arena, GroundRect{}.Grown(56));
    arena.MinWalkableY = 0;
    arena.KillPlaneY = -5.5f;
    arena.BlueBasePos = {-28, 0.25f, -24};
    arena.RedBasePos = {28, 0.25f, 24};
    FillSideSpawns(state);
}

/// The height that most samples share.
float MostCommonHeight(const Points& samples) {
    constexpr float kSameFloor = 4.5f;
    std::vector<float> heights;
    heights.reserve(samples.size());
    for (const glm::vec3& sample : samples) heights.push_back(sample.y);
    std::ranges::sort(heights);
    // For each sample, two binary searches in the sorted heights count the samples within 4.5 of
    // it. With heights 0, 0.2, 0.4 and 12 the first three count 3 each, and the earliest of them,
    // 0, wins. The list must not be empty, as the result is dereferenced.
    return std::ranges::max_element(samples, {},
                                    [&](const glm::vec3& sample) {
                                        return std::ranges::upper_bound(heights, sample.y + kSameFloor) -
                                               std::ranges::lower_bound(heights, sample.y - kSameFloor);
                                    })
        ->y;
}

/// The samples that have at least three others around them, so that no base ends up on a lone ledge.
Points DenseSamples(const Points& samples) {
    Points dense;
    for (const glm::vec3& sample : samples) {
        const auto around = std::ranges::count_if(samples, [&](const glm::vec3& other) {
            return std::abs(other.y - sample.y) <= 2.2f && glm::distance(other, sample) <= 5.5f;
        });
        // The count includes the sample itself, hence the subtraction.
        if (around - 1 > 2) dense.push_back(sample);
    }
    return dense.size() >= 4 ? dense : samples;
}

/// Two points far apart, on one level and away from the edges: first the blue base, then the red one.
std::pair<glm::vec3, glm::vec3> FindBasePair(const Points& samples, const GroundRect& bounds) {
    // Room to the nearest edge is worth up to 8 units, or 11.2 points: 3 units give 4.2, while 8
    // and 20 both give 11.2.
    const auto clearance = [&](const glm::vec3& p) {
        const float toEdge =
            std::min({p.x - bounds.Min.x, bounds.Max.x - p.x, p.z - bounds.Min.y, bounds.Max.y - p.z});
        return 1.4f * std::clamp(toEdge, 0.0f, 8.0f);
    };
    const Points points = DenseSamples(samples);
    // Trying every pair is quadratic, so the stride keeps the points visited below 140: 350 points
    // give a stride of 5 and 70 visited, 139 a stride of 1.
    const std::size_t stride = Stride(points.size(), 70);
    std::pair best{points.front(), points.back()};
    float bestScore = std::numeric_limits<float>::lowest();
    for (std::size_t first = 0; first < points.size(); first += stride) {
        for (std::size_t second = first + stride; second < points.size(); second += stride) {
            const glm::vec3 &a = points[first], &b = points[second];
            // Two points 40 apart with full clearance and a height difference of 3 score 11.2 + 40
            // + 11.2 - 6.6 = 55.8.
            const float score =
                clearance(a) + eng::flatDistance(a, b) + clearance(b) - 2.2f * std::abs(a.y - b.y);
            if (score <= bestScore) continue;
            bestScore = score;
            best = {a, b};
        }
    }
    const glm::vec2 size = glm::max(bounds.Size(), 8.0f);
    // Blue gets the lower coordinate on the longer axis, so which point of the pair is blue
    // doesn't depend on the order of the samples.
    const bool reversed = size.x >= size.y ? best.first.x > best.second.x : best.first.z > best.second.z;
    if (reversed) std::swap(best.first, best.second);
    return best;
}

/// Finds the arena in one loaded map.
class Survey {
public:
    Survey(BattleState& state, const eng::Object& map)
        : _state(state), _arena(*state.Arena), _record(SelectedMapRecord(*state.Setup)),
          _extent(MeasureMap(map)), _ground(GroundRect::Under(_extent.Ground)) {}

    // The recorded floor height limits the sampling, which then replaces it with the measured one.
    // Side spawns need bounds and bases, and the free-for-all points extend the list that
    // FillSideSpawns resets. The deadly heights come last because spawns can still lower
    // MinWalkableY.
    void Run() {
        LookUpRecords();
        ChooseSamplingArea();
        SampleFloor();
        FitBoundsToSamples();
        PlaceBases();
        FillSideSpawns(_state);
        AddFreeForAllSpawns();
        FitBoundsToSpawns();
        SetDeadlyHeights();
    }

private:
    /// What gave the sampling area its edges.
    enum class BoundsSource { None, AirWalls, MapInfo };

    void LookUpRecords() {
        LumivexDataManager* content = LumivexDataManager::Instance();
        if (!content) return;
        const std::string& sceneId = _state.Setup->SelectedMapSceneId;
        const std::string scene =
            LastPathSegment(_record ? _record->SceneFolder : (sceneId.empty() ? "level13" : sceneId));
        const std::string code = _record ? _record->Code : scene;

        const MapCatalog& maps = content->Maps();
        _arena.ActiveMapNav = maps.MapNavDatabase.get(code);
        _arena.ActiveTovarekBounds = maps.TovarekBoundsByCode.get(code);
        // Bounds filed under the scene are taken only if code and scene are the same word, as they
        // are for a map without a record.
        if (!_arena.ActiveTovarekBounds && eng::equalCaseless(code, scene))
            _arena.ActiveTovarekBounds = maps.TovarekBoundsByScene.get(scene);
        _nav = _arena.ActiveMapNav.get();
        if (_nav) _arena.FloorY = _nav->FloorY;

        if (!_record || !_record->HasLuaMapInfo) return;
        const glm::vec2 center{_record->WorldMapCenterX, _record->WorldMapCenterZ};
        const glm::vec2 half = glm::vec2(_record->MapWorldWidth, _record->MapWorldHeight) * 0.5f;
        const GroundRect info{center - half, center + half}, core = _ground.Shrunk(10);
        // Both axes must overlap the ground less a rim of 10. On ground from 0 to 100 the core is
        // 10 to 90, so a rectangle from -40 to 5 is dropped.
        if (glm::all(glm::lessThan(info.Min, core.Max)) && glm::all(glm::greaterThan(info.Max, core.Min)))
            _mapInfo = info;
    }

    // Air walls count only if their rectangle is neither tiny nor huge and, with a navigation
    // record, holds both recorded bases, give or take 3 units.
    bool AirWallsFrameTheArena() const {
        if (!_extent.AirWalls || !_extent.AirWalls->IsLargerThan(kMinAreaSide)) return false;
        const glm::vec2 size = _extent.AirWalls->Size();
        if (std::max(size.x, size.y) > 265) return false;
        const GroundRect around = _extent.AirWalls->Grown(3);
        return !_nav || (around.Contains(_nav->BlueBase) && around.Contains(_nav->RedBase));
    }

    /// The wanted rectangle, kept on the ground and at least 12 wide.
    GroundRect FittedToGround(const GroundRect& wanted) const {
        GroundRect fitted;
        for (int axis = 0; axis < 2; ++axis) {
            // On ground from 0 to 100, a wanted -5 to 130 becomes 1 to 99, and 40 to 45 is widened
            // to 40 to 52.
            fitted.Min[axis] = eng::clampLow(wanted.Min[axis], _ground.Min[axis] + 1, _ground.Max[axis] - 2);
            const float narrowest = fitted.Min[axis] + 12;
            fitted.Max[axis] =
                wanted.Max[axis] < narrowest ? narrowest : std::min(_ground.Max[axis] - 1, wanted.Max[axis]);
        }
        return fitted;
    }

    // Takes the first usable source: air walls, the map script's rectangle, recorded bounds, the
    // navigation rectangle, then the bare ground. The last three leave `_boundsSource` at None, so
    // that the final bounds start from the samples instead of this area.
    void ChooseSamplingArea() {
        if (AirWallsFrameTheArena()) {
            _boundsSource = BoundsSource::AirWalls;
            _area = _extent.AirWalls->Shrunk(0.35f);
            return;
        }
        if (_mapInfo) {
            _area = _mapInfo->Shrunk(1.2f).Clipped(_ground.Shrunk(1));
            if (_area.IsLargerThan(kMinAreaSide)) {
                _boundsSource = BoundsSource::MapInfo;
                return;
            }
        }
        const TovarekMapBoundInfo* recorded = _arena.ActiveTovarekBounds.get();
        if (recorded && recorded->MaxX - recorded->MinX > 18) {
            const GroundRect bounds{{recorded->MinX, recorded->MinZ}, {recorded->MaxX, recorded->MaxZ}};
            _area = FittedToGround(bounds.Shrunk(1.5f));
        } else if (_nav && RectOf(*_nav).IsLargerThan(kMinAreaSide)) {
            _area = FittedToGround(RectOf(*_nav).Grown(4));
        } else {
            _area = _ground.Shrunk(1.5f);
        }
    }

    /// Every level under one grid point on which one can stand, from the top down to the main floor.
    void SampleColumn(const glm::vec2& point, Points& samples) const {
        // The ray starts 6 above the ground's top but at most 28 above the expected floor: with
        // the floor at 0, ground up to 20 gives 26, and up to 50 gives 28.
        const float top = std::min(_extent.Ground.high().y + 6, _arena.FloorY + 28);
        const float length = std::clamp(_extent.Ground.size().y + 20, 60.0f, 80.0f);
        std::array<eng::Hit, kMaxFloorHits> hits;
        for (const eng::Hit& hit : FloorsBelow({point.x, top, point.y}, length, 0.6f, hits)) {
            const glm::vec3 foot = hit.point + eng::kUp * kGroundLift;
            // Rejected levels skip the break below, so a blocked spot on the main floor doesn't
            // end the column.
            if (IsInDeadVolume(_state, foot, true) || !HasWalkableHeadroom(_state, foot)) continue;
            samples.push_back(foot);
            if (std::abs(foot.y - _arena.FloorY) < 2.4f) break;
        }
    }

    bool IsOnWalkMask(const glm::vec3& point) const {
        return !_nav || !_nav->HasWalkMask() || _nav->IsWalkableWorldXZ(point.x, point.z);
    }

    void SampleFloor() {
        Points raw;
        for (int i = 0; i < kGridSide; ++i) {
            // The half step puts the rays in the middle of the cells: an area from 0 to 56 is
            // sampled at 1, 3 and so on up to 55.
            for (int j = 0; j < kGridSide; ++j)
                SampleColumn(_area.Min + _area.Size() * ((glm::vec2(i, j) + 0.5f) / float{kGridSide}), raw);
        }
        if (raw.empty()) return;
        _arena.FloorY = MostCommonHeight(raw);
        for (const glm::vec3& sample : raw) {
            if (std::abs(sample.y - _arena.FloorY) <= 18 && IsOnWalkMask(sample))
                _arena.WalkableArenaSamples.push_back(sample);
        }
        // Only the walk mask can reject every sample, since the one that gave FloorY passes the
        // height test. The unmasked samples then stand in.
        if (_arena.WalkableArenaSamples.empty()) _arena.WalkableArenaSamples = std::move(raw);
    }

    // Air walls and the map script keep the sampling area and only widen it around the samples.
    // With other sources the samples alone are the start.
    GroundRect BoundsAround(const GroundRect& sampled) const {
        if (_boundsSource == BoundsSource::AirWalls)
            return _area.Merged(sampled.Grown(1.2f)).Clipped(_ground.Shrunk(0.6f));
        GroundRect bounds =
            _boundsSource == BoundsSource::MapInfo ? _area.Merged(sampled.Grown(1.8f)) : sampled.Grown(2.4f);
        if (_nav && RectOf(*_nav).IsLargerThan(12))
            bounds = bounds.Merged(RectOf(*_nav).Grown(1.2f)).Clipped(_ground.Shrunk(0.8f));
        // The samples are merged into the limit first, so this clipping can't cut off floor that
        // was found.
        if (_mapInfo) bounds = bounds.Clipped(_mapInfo->Shrunk(0.5f).Merged(sampled.Grown(1.2f)));
        return bounds;
    }

    void FitBoundsToSamples() {
        const Points& samples = _arena.WalkableArenaSamples;
        if (samples.empty()) {
            _arena.MinWalkableY = _arena.FloorY;
            SetBounds(_arena, _boundsSource == BoundsSource::AirWalls ? _area : _area.Grown(2));
        } else {
            eng::Bounds sampled{samples.front(), eng::kZero};
            for (const glm::vec3& sample : samples) sampled.include(sample);
            _arena.MinWalkableY = sampled.low().y;
            SetBounds(_arena, BoundsAround(GroundRect::Under(sampled)));
        }
        const glm::vec2 size = BoundsOf(_arena).Size();
        // The longer side sets the radius: 100 gives 65, while 40 would give 26 and is raised to
        // 38.
        _arena.ArenaRadius = std::clamp(0.65f * std::max(size.x, size.y), 38.0f, 180.0f);
    }

    std::optional<glm::vec3> SnapBase(const glm::vec3& recorded) const {
        if (!BoundsOf(_arena).Grown(1.5f).Contains(recorded)) return std::nullopt;
        return TrySnapNavAnchor(_state, recorded);
    }

    std::pair<glm::vec3, glm::vec3> ChooseBases() const {
        const std::optional<glm::vec3> blue = _nav ? SnapBase(_nav->BlueBase) : std::nullopt;
        const std::optional<glm::vec3> red = _nav ? SnapBase(_nav->RedBase) : std::nullopt;
        if (blue && red && eng::flatDistance(*blue, *red) >= kMinBaseGap) return {*blue, *red};

        if (_arena.WalkableArenaSamples.size() <= 3) {
            // There are too few samples for a pair search, so the bases go 8 units in from the
            // west and east edges, on the centre line.
            const auto groundAt = [&](float x) {
                return SnapGroundLocal(_state, {x, _arena.FloorY, _arena.ArenaCenter.z}, _arena.FloorY,
                                       kFreeGroundSearch);
            };
            return {groundAt(_arena.MapBoundMinX + 8), groundAt(_arena.MapBoundMaxX - 8)};
        }
        const auto found = FindBasePair(_arena.WalkableArenaSamples, BoundsOf(_arena));
        // One usable recorded base is paired with a found one. If the two are too close, as when
        // both recorded bases were, the found pair replaces them.
        const std::pair mixed{blue.value_or(found.first), red.value_or(found.second)};
        return eng::flatDistance(mixed.first, mixed.second) < kMinBaseGap ? found : mixed;
    }

    void PlaceBases() { std::tie(_arena.BlueBasePos, _arena.RedBasePos) = ChooseBases(); }

    // Adds to the spawns of both sides already in the list, up to 24 in all: first from about 14
    // waypoints, then, if the list is still short, from samples.
    void AddFreeForAllSpawns() {
        Points& spawns = _arena.FfaArenaSpawns;
        const auto addIfApart = [&](const glm::vec3& point, float minGap) {
            const auto tooClose = [&](const glm::vec3& spawn) {
                return glm::distance(spawn, point) < minGap;
            };
            if (spawns.size() < kMaxFfaSpawns && std::ranges::none_of(spawns, tooClose))
                spawns.push_back(point);
        };
        constexpr WalkableSearch kSearch{
            .RayTop = 2.8f, .RayLength = 7.5f, .IgnoreBaseGrace = true, .MaxClimb = 2.5f};
        const std::size_t waypoints = _nav ? _nav->Waypoints.size() : 0;
        for (std::size_t i = 0; i < waypoints; i += Stride(waypoints, 14)) {
            const glm::vec3& position = _nav->Waypoints[i].Position;
            if (!IsOnWalkMask(position)) continue;
            if (const auto floor = TrySnapWalkableNear(_state, position, kSearch)) addIfApart(*floor, 7.5f);
        }

        const Points& samples = _arena.WalkableArenaSamples;
        if (spawns.size() > 15 || samples.size() <= 7) return;
        for (std::size_t i = 0; i < samples.size(); i += Stride(samples.size(), 12))
            addIfApart(samples[i], 8);
    }

    void FitBoundsToSpawns() {
        GroundRect bounds = BoundsOf(_arena);
        // The free-for-all list holds both bases and the spawns of both sides too.
        for (const glm::vec3& spawn : _arena.FfaArenaSpawns) {
            bounds = bounds.Merged(GroundRect::Around(spawn).Grown(1.8f));
            _arena.MinWalkableY = std::min(_arena.MinWalkableY, spawn.y);
        }
        if (_mapInfo && _boundsSource != BoundsSource::AirWalls) {
            const GroundRect limit = _mapInfo->Shrunk(0.8f);
            const bool plausible = std::max(_record->MapWorldWidth, _record->MapWorldHeight) < 1200;
            if (plausible && limit.IsLargerThan(kMinAreaSide)) bounds = bounds.Clipped(limit);
        }
        SetBounds(_arena, bounds);
    }

    void SetDeadlyHeights() {
        // The higher of the two heights counts: with the floor at 0, a lowest point of -4 gives
        // -13.5, and one of -12 gives -18 instead of -21.5.
        _arena.KillPlaneY = std::max(_arena.MinWalkableY - 9.5f, _arena.FloorY - 18);
        std::optional<float> water = _extent.WaterTop;
        // On the listed maps the water stands at -0.35 at least: a measured -2 is raised, a
        // measured 1 stays.
        if (_record && std::ranges::count(kDeadlyWaterMaps, eng::upper(_record->Code)) > 0)
            water = std::max(water.value_or(_arena.WaterKillY), -0.35f);
        _arena.HasWaterKillSurface = water.has_value();
        if (water) _arena.WaterKillY = *water;
    }

    BattleState& _state;
    ArenaLayout& _arena;
    const MapLevelRecord* _record;
    const MapNavData* _nav = nullptr;
    // Members are initialized in the order of declaration, and `_ground` is computed from
    // `_extent`, which must stay before it.
    MapExtent _extent;
    GroundRect _ground;
    std::optional<GroundRect> _mapInfo; ///< the map script's rectangle, where it overlaps the ground
    GroundRect _area;                   ///< what the grid samples
    BoundsSource _boundsSource = BoundsSource::None;
};

} // namespace

// Resets what an earlier map left, except the sun's direction, which is read before the assignment
// replaces it.
void DiscoverPlayableFloorAndSpawns(BattleState& state, eng::Object* map) {
    *state.Arena = {
        .ArenaRadius = 64, .KillPlaneY = -7.5f, .ActiveSunDirection = state.Arena->ActiveSunDirection};
    if (map)
        Survey(state, *map).Run();
    else
        LayFlatFloor(state);
}

void BuildMapPerimeterSafetyWalls(BattleState& state, eng::Object* parent) {
    constexpr float kThickness = 2.4f, kHeight = 64;
    state.Probes->DebugPerimeterWallCount = 0;
    if (!parent) return;

    // `middles` runs through the walls' centres, so their inner faces lie on `inner`: an edge at
    // 50 puts the face at 50.6 and the centre at 51.8.
    const GroundRect inner = BoundsOf(*state.Arena).Grown(0.6f), middles = inner.Grown(kThickness / 2);
    // The extra 4 makes the walls cross at the corners, so no gap opens there.
    const glm::vec2 size = glm::max(inner.Size() + 4.0f, 20.0f), center = (inner.Min + inner.Max) * 0.5f;
    // With a height of 64 the walls reach from 20 below the floor to 44 above it, past the ceiling
    // at 34.
    const float wallY = state.Arena->FloorY + 12;
    // These names contain the air wall group's name, so IsNonGroundEnvironmentNameFast doesn't
    // take the walls for ground.
    const eng::Ref<eng::Object> group = eng::Object::create("OriginalPhysicsAirWalls_Perimeter", parent);
    const auto addWall = [&](const std::string& side, const glm::vec3& position, const glm::vec3& boxSize) {
        const eng::Ref<eng::Object> wall = eng::Object::create("OriginalPhysicsAirWalls_" + side, group);
        wall->setPosition(position);
        wall->add<eng::BoxCollider>(eng::kZero, boxSize);
        ++state.Probes->DebugPerimeterWallCount;
    };
    addWall("West", {middles.Min.x, wallY, center.y}, {kThickness, kHeight, size.y});
    addWall("East", {middles.Max.x, wallY, center.y}, {kThickness, kHeight, size.y});
    addWall("South", {center.x, wallY, middles.Min.y}, {size.x, kHeight, kThickness});
    addWall("North", {center.x, wallY, middles.Max.y}, {size.x, kHeight, kThickness});
    addWall("Ceiling", {center.x, state.Arena->FloorY + 34, center.y}, {size.x, kThickness, size.y});
}

} // namespace lumivex
