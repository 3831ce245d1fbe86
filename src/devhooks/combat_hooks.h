#pragma once

#include "engine/object.h"

#include <optional>
#include <string_view>

/// Stages the local hero's position and health. What they change is read through `State()`.
namespace lumivex {

class LumivexBattleController;

/// The position counts as safe, and the camera follows at once.
void DebugTeleportPlayerForVerification(LumivexBattleController& battle, const glm::vec3& position, float yaw,
                                        float pitch);

/// A hit by "TestBot".
void DebugApplyDamageToPlayerForVerification(LumivexBattleController& battle, int dmg,
                                             const std::optional<glm::vec3>& attackerWorldPos = std::nullopt);
/// Leaves at least 1 health.
void DebugSetPlayerVitalForVerification(LumivexBattleController& battle, float hp, float spawnProtectionSec);
/// Leaves at least 10 health, and ends the spawn protection.
void DebugSetPlayerHpRatioForVerification(LumivexBattleController& battle, float ratio);

/// Moves the first two supply boxes in front of the hero, or makes a medkit there when the map has none.
void DebugStageSupplyPickupForVerification(LumivexBattleController& battle);

/// The hero's timed effect of that path, or none.
eng::Ref<eng::Object> DebugGetPlayerTimedBuffVfx(LumivexBattleController& battle, std::string_view vfxPath);

/// The arena's rectangle as a box 24 high around its floor.
eng::Bounds DebugMapBounds(const LumivexBattleController& battle);

int DebugSupplyPickupCount(LumivexBattleController& battle);

} // namespace lumivex
