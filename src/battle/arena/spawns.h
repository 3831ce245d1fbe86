#pragma once

#include "engine/space.h"

#include <vector>

namespace lumivex {

struct BattleState;
enum class BattleTeam;

/// Fills the list up to between 4 and 8 points around a base: the map's own, a ring, then floor samples.
void FillValidatedTeamSpawns(const BattleState& state, std::vector<glm::vec3>& spawns,
                             const glm::vec3& ownBase, const glm::vec3& enemyBase, bool isBlueTeam);

struct RespawnPoint {
    glm::vec3 Position{0};
    glm::quat Facing = eng::kIdentity;
};
/// The team's spawn point that is farthest from its nearest enemy, with some randomness.
RespawnPoint SelectAuthenticRespawnPoint(const BattleState& state, BattleTeam team);

} // namespace lumivex
