#pragma once

#include "engine/space.h"

#include <memory>
#include <vector>

namespace lumivex {

struct MapNavData;
struct TovarekMapBoundInfo;

/// What the survey found out about the map. Blue and red are the map's halves here, not the players' sides.
struct ArenaLayout {
    float FloorY = 0;
    glm::vec3 ArenaCenter{0};
    float ArenaRadius = 56;
    float MapBoundMinX = -70, MapBoundMaxX = 70, MapBoundMinZ = -70, MapBoundMaxZ = 70;
    float MinWalkableY = -2;
    float KillPlaneY = -8;
    bool HasWaterKillSurface = false;
    float WaterKillY = -9999;
    std::shared_ptr<const MapNavData> ActiveMapNav; ///< none on maps without navigation data
    std::shared_ptr<const TovarekMapBoundInfo> ActiveTovarekBounds;

    glm::vec3 BlueBasePos{0}, RedBasePos{0};
    glm::vec3 BossSpawn{0};
    glm::vec3 CaptureCenter{0};
    std::vector<glm::vec3> BlueSpawns, RedSpawns; ///< never empty after the survey
    std::vector<glm::vec3> FfaArenaSpawns;
    std::vector<glm::vec3> WalkableArenaSamples;

    bool IsActiveMapNight = false;
    glm::vec3 ActiveSunDirection{0.45f, 0.78f, 0.42f}; ///< towards the sun

    int ValidatedWalkableSamples() const { return static_cast<int>(WalkableArenaSamples.size()); }
};

} // namespace lumivex
