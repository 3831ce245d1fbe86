#pragma once

#include "engine/space.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace lumivex {

struct MapWaypoint {
    glm::vec3 Position{0};
    std::vector<int> Neighbors; ///< indices into the same list, all of them valid
};

/// A map's navigation data, in world coordinates.
struct MapNavData {
    std::string Code;
    float FloorY = 0;
    float MinX = -40, MaxX = 40, MinZ = -40, MaxZ = 40;
    glm::vec3 BlueBase{0}, RedBase{0}, CaptureCenter{0};
    std::vector<glm::vec3> BlueSpawns, RedSpawns;
    std::vector<MapWaypoint> Waypoints;
    /// One bit per cell, row by row from `MinZ`; a row's first cell lies at `MaxX`. A set bit is walkable.
    int WalkGridW = 0, WalkGridH = 0;
    std::vector<std::uint8_t> WalkMaskBytes;

    bool HasWalkMask() const;
    /// Without a mask, tests against the bounding rectangle.
    bool IsWalkableWorldXZ(float x, float z) const;
    /// Returns the end position of a move, clamped to the rectangle and sliding along walls where blocked.
    glm::vec3 ClampToWalkableWorldXZ(const glm::vec3& previous, const glm::vec3& next) const;
};
using MapNavRef = std::shared_ptr<MapNavData>;

/// Where players may be on a map of the desktop edition, and where they die.
struct TovarekMapBoundInfo {
    float MinX = 0, MaxX = 0, MinZ = 0, MaxZ = 0;
    std::vector<eng::Bounds> DeadVolumes;
};

} // namespace lumivex
