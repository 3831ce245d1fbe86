#pragma once

#include "engine/space.h"

/// Who is hidden from whom.
namespace lumivex {

struct BattleState;
struct BotActor;

/// In free-for-all everybody is an enemy.
bool IsEnemyOfLocalPlayer(const BattleState& state, const BotActor& actor);

/// Whether smoke lies around either actor or between their eyes.
bool IsVisionBlockedBySmoke(const BattleState& state, const glm::vec3& observerFootPos,
                            const glm::vec3& targetFootPos);
/// Whether the actor, if it is stealthed, is invisible to the local player and not merely a ghost.
bool ShouldFullyHideEnemyStealthBot(const BattleState& state, const BotActor& actor);
/// By stealth, by the player's blindness or by smoke. Allies and the dead are never hidden.
bool IsEnemyHiddenFromLocalPlayer(const BattleState& state, const BotActor& actor);

} // namespace lumivex
