#pragma once

#include "engine/space.h"

#include <cstddef>
#include <string>
#include <vector>

/// Where the objectives of the selected map stand: by a table for the known maps, by the map's script or by
/// its bases for the others.
namespace lumivex {

struct ArenaLayout;
struct BattleState;
struct MatchSetup;

inline constexpr std::size_t kMaxFlagpoles = 3;
inline constexpr float kDefaultZoneRadius = 5.8f;

struct DominationPoint {
    glm::vec3 Center{0};
    float ZoneRadius = 0;
};

struct TreasurePoints {
    glm::vec3 Chest{0}, BlueVault{0}, RedVault{0};
};

glm::vec3 BetweenBases(const ArenaLayout& arena);
/// Horizontal and of length 1; forward where the bases coincide.
glm::vec3 BlueToRedDirection(const ArenaLayout& arena);

/// The selected map's code in lower case; "level16" without one.
std::string ResolveActiveMapSceneTokenLower(const MatchSetup& setup);
/// The navigation data's centre, or else the desired point, on walkable floor.
glm::vec3 FindWalkableCapturePoint(const BattleState& state, const glm::vec3& desired);
DominationPoint ResolveAuthenticDominationPoint(const BattleState& state);
TreasurePoints ResolveAuthenticTreasurePoints(const BattleState& state);
/// Two or three points for a map whose scenery has no flagpoles, from the blue base to the red one.
std::vector<glm::vec3> ResolveFlagPoints(const BattleState& state);

} // namespace lumivex
