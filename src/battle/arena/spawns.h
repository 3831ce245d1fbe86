#pragma once

#include "engine/space.h"

#include <vector>

namespace lumivex {

struct BattleState;
struct CloudRoomMemberDto;
enum class GameMode : int;
enum class BattleTeam;

/// Fills the list up to between 4 and 8 points around a base: the map's own, a ring, then floor samples.
void FillValidatedTeamSpawns(const BattleState& state, std::vector<glm::vec3>& spawns,
                             const glm::vec3& ownBase, const glm::vec3& enemyBase, bool isBlueTeam);

/// Modes without sides, in which everybody starts anywhere and looks at the middle.
bool HasNoBases(GameMode mode);
/// The members of a side, or of a room without sides, take its points in the order of their slots. Every
/// client finds the same ones, and whoever plays alone the first.
glm::vec3 HeroStartPoint(const BattleState& state);
glm::vec3 StartPointOfMember(const BattleState& state, const CloudRoomMemberDto& member);

struct RespawnPoint {
    glm::vec3 Position{0};
    glm::quat Facing = eng::kIdentity;
};
/// The team's spawn point that is farthest from its nearest enemy, with some randomness.
RespawnPoint SelectAuthenticRespawnPoint(const BattleState& state, BattleTeam team);

} // namespace lumivex
