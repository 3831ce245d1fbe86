/*
 * Loads the catalog's navigation data from two JSON files: one gives bases, spawns, walk grid and
 * waypoints per map, the other the playable rectangle and the dead volumes. LoadMapNavigation runs
 * one loader per file, each inside its own CatchAndLog, so an error in one file doesn't keep the
 * other from loading. Some helpers throw on values they can't use, which ends that file but keeps
 * the maps stored before. Since x is negated on the way in, ranges along x swap their ends.
 */
#include "content/catalogs/json_values.h"
#include "content/configuration.h"
#include "content/maps/map_catalog.h"
#include "engine/log.h"
#include "engine/store.h"

#include <cmath>
#include <stdexcept>

/// The two files that describe map navigation. Their x axis is mirrored.
namespace lumivex {

namespace {

glm::vec3 Mirrored(const glm::vec3& p) { return {-p.x, p.y, p.z}; }

std::vector<glm::vec3> MirroredPoints(const JsonValue& map, std::string_view key) {
    std::vector<glm::vec3> points = GetVec3Array(map, key);
    for (glm::vec3& point : points) point = Mirrored(point);
    return points;
}

float Coordinate(const JsonValue& value) {
    const std::optional<double> number = value.Number();
    // Written as a negated comparison so that NaN is refused too. The cap lies well inside float's
    // range, which keeps the cast below defined.
    if (!number || !(std::abs(*number) <= 1e30)) throw std::runtime_error("a coordinate is not a number");
    return static_cast<float>(*number);
}

int GridSize(const JsonValue& map, std::string_view key) {
    // Fractions are rounded to a whole number of cells, and a missing size counts as 0.
    const std::optional<int> cells = eng::toInt(std::nearbyint(GetFlt(map, key, 0)));
    if (!cells) throw std::runtime_error("a walk grid is too large");
    return *cells;
}

std::vector<MapWaypoint> ReadWaypoints(const JsonValue& list) {
    std::vector<MapWaypoint> points;
    // Neighbours are positions in this list and may point at later entries, so the count is taken
    // up front. For the same reason an entry can't be skipped: that would shift the indices after
    // it.
    const int count = static_cast<int>(list.Items().size());
    for (const JsonValue& item : list.Items()) {
        MapWaypoint point;
        point.Position = Mirrored({GetFlt(item, "x", 0), GetFlt(item, "y", 0), GetFlt(item, "z", 0)});
        for (const JsonValue& neighbor : item["n"].Items()) {
            const std::optional<int> index = neighbor.Integer();
            if (!index) throw std::runtime_error("a waypoint's neighbour is not an index");
            // With 3 waypoints, 0 to 2 are kept while -1 and 3 are dropped silently. A value that
            // isn't an integer ends the file instead.
            if (*index >= 0 && *index < count) point.Neighbors.push_back(*index);
        }
        points.push_back(std::move(point));
    }
    return points;
}

MapNavRef ReadMap(const std::string& key, const JsonValue& map) {
    auto nav = std::make_shared<MapNavData>();
    nav->Code = GetStr(map, "code", key);
    nav->FloorY = GetFlt(map, "floorY", 0);
    // Negation reverses the order, so the file's minimum becomes the maximum: minX -30 and maxX 50
    // give MaxX 30 and MinX -50.
    nav->MaxX = -GetFlt(map, "minX", -40);
    nav->MinX = -GetFlt(map, "maxX", 40);
    nav->MinZ = GetFlt(map, "minZ", -40);
    nav->MaxZ = GetFlt(map, "maxZ", 40);
    nav->BlueBase = Mirrored(GetVec3(map, "blueBase", {18, 0, -18}));
    nav->RedBase = Mirrored(GetVec3(map, "redBase", {-18, 0, 18}));
    nav->CaptureCenter = Mirrored(GetVec3(map, "captureCenter", {0, 0, 0}));
    nav->BlueSpawns = MirroredPoints(map, "blueSpawns");
    nav->RedSpawns = MirroredPoints(map, "redSpawns");
    nav->WalkGridW = GridSize(map, "walkGridW");
    nav->WalkGridH = GridSize(map, "walkGridH");
    // Text that can't be decoded leaves an empty mask and doesn't fail the map.
    if (map["walkMask"].IsText())
        nav->WalkMaskBytes = eng::fromBase64(map["walkMask"].Text()).value_or(eng::Bytes{});
    nav->Waypoints = ReadWaypoints(map["waypoints"]);
    return nav;
}

/// From any two opposite corners.
eng::Bounds MirroredBox(const std::vector<JsonValue>& corners) {
    // Reads six numbers without checking the size, so the caller must make sure they are there.
    // The corners are sorted after mirroring: x values 2 and 5 become -2 and -5, and -5 is the low
    // end.
    const glm::vec3 a(-Coordinate(corners[0]), Coordinate(corners[1]), Coordinate(corners[2]));
    const glm::vec3 b(-Coordinate(corners[3]), Coordinate(corners[4]), Coordinate(corners[5]));
    return eng::Bounds::between(glm::min(a, b), glm::max(a, b));
}

std::shared_ptr<TovarekMapBoundInfo> ReadBounds(const JsonValue& map) {
    auto bounds = std::make_shared<TovarekMapBoundInfo>();
    // The order is x, z, x, z, from any two opposite corners. X values 10 and -20 give MinX -10
    // and MaxX 20. A shorter list leaves the default limits in place.
    if (const auto& area = map["playableBounds"].Items(); area.size() >= 4) {
        const float x0 = Coordinate(area[0]), z0 = Coordinate(area[1]);
        const float x1 = Coordinate(area[2]), z1 = Coordinate(area[3]);
        bounds->MinX = -std::max(x0, x1);
        bounds->MaxX = -std::min(x0, x1);
        bounds->MinZ = std::min(z0, z1);
        bounds->MaxZ = std::max(z0, z1);
    }
    for (const JsonValue& volume : map["deadVolumes"].Items()) {
        if (volume.Items().size() >= 6) bounds->DeadVolumes.push_back(MirroredBox(volume.Items()));
    }
    return bounds;
}

template <class Load> void CatchAndLog(std::string_view file, Load load) {
    try {
        load();
    } catch (const std::exception& error) {
        eng::logWarning("[Data] Failed to parse {}: {}", file, error.what());
    }
}

} // namespace

void MapCatalog::LoadMapNavigation() {
    MapNavDatabase.clear();
    CatchAndLog("map_logic_spawns.json", [this] { LoadMapSpawns(); });
    TovarekBoundsByScene.clear();
    TovarekBoundsByCode.clear();
    CatchAndLog("tovarek_maps.json", [this] { LoadMapBounds(); });
}

void MapCatalog::LoadMapSpawns() {
    const auto text = TryReadConfigText("map_logic_spawns.json");
    const JsonValue root = PdeMiniJson::Deserialize(text.value_or(""));
    for (const auto& [key, map] : root["maps"].Members()) {
        if (map.IsObject()) MapNavDatabase.set(key, ReadMap(key, map));
    }
}

void MapCatalog::LoadMapBounds() {
    const auto text = TryReadConfigText("tovarek_maps.json");
    const JsonValue root = PdeMiniJson::Deserialize(text.value_or(""));
    for (const JsonValue& map : root["maps"].Items()) {
        // Codes are stored in upper case and scenes in lower case, so lookups must use the same
        // case.
        const std::string code = eng::upper(GetStr(map, "code", ""));
        const std::string scene = eng::lower(GetStr(map, "sourceScene", ""));
        if (!map.IsObject() || (code.empty() && scene.empty())) continue;
        const auto bounds = ReadBounds(map);
        if (!code.empty()) TovarekBoundsByCode.add(code, bounds);
        // A map whose code differs from its source scene is filed by code alone, so it can't stand
        // in for the scene's own map. Both tables share one bounds object.
        if (!scene.empty() && eng::equalCaseless(scene, code)) TovarekBoundsByScene.set(scene, bounds);
    }
}

} // namespace lumivex
