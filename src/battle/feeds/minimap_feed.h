#pragma once

#include "engine/space.h"

#include <cstdint>
#include <vector>

namespace lumivex {

struct BattleState;
struct BotActor;

enum class MinimapMarkerKind : std::uint8_t {
    LocalPlayer = 0,
    Ally = 1,
    Enemy = 2,
    NeutralObjective = 3,
    BlueObjective = 4, ///< of the local side
    RedObjective = 5,
    Treasure = 6,
};

struct MinimapMarker {
    glm::vec2 Uv{0.5f}; ///< on the map image; both axes run against the world's
    float YawDeg = 0;
    MinimapMarkerKind Kind = MinimapMarkerKind::LocalPlayer;
    float FirePulse = 0; ///< 1 right after a shot, fading to 0
};

enum class RadarBlipKind { Ally = 1, Enemy = 2, BlueBase = 3, RedBase = 4 };

struct RadarBlip {
    glm::vec2 NormalizedOffset{0}; ///< x right, y ahead; at most 1 long
    RadarBlipKind Team = RadarBlipKind::Enemy;
};

/// What the local player's side knows about the map. The lists are cleared first and keep their capacity.
class MinimapFeed {
public:
    explicit MinimapFeed(const BattleState& state) : _state(state) {}

    /// Objectives, then actors, then the local player. Returns their number.
    int GetMinimapMarkers(std::vector<MinimapMarker>& outMarkers, float& mapAspect) const;
    void FillRadarBlips(std::vector<RadarBlip>& output, float radarWorldRange) const;
    /// Whether the player or a living ally has a clear line to the enemy.
    bool IsEnemySpottedOnTeamRadar(const BotActor& enemy) const;

private:
    struct MapArea;

    MapArea ResolveMapArea() const;
    void AddObjectives(const MapArea& area, std::vector<MinimapMarker>& markers) const;
    glm::vec3 TreasurePosition() const;
    bool ShowsOnMap(const BotActor& enemy) const;

    const BattleState& _state;
};

} // namespace lumivex
