#pragma once

#include "engine/space.h"

#include <algorithm>
#include <optional>

namespace lumivex {

/// Life and death of the local hero.
struct HeroVitals {
    float PlayerHp = 2600, PlayerMaxHp = 2600;
    float PlayerShield = 0, PlayerMaxShield = 800;
    float PlayerSpawnProtection = 0;
    bool PlayerAlive = true;
    float RespawnTimer = 0;
    float PlayerDeathVisualTimer = 0; ///< until the dead hero's model is hidden
    bool IsOutOfBoundsWarning = false;
    std::optional<glm::vec3> LastIncomingHitWorldPos;

    float RespawnRemaining() const { return std::max(RespawnTimer, 0.0f); }
    /// Adds health up to the maximum.
    void Heal(float amount) { PlayerHp = std::min(PlayerMaxHp, PlayerHp + amount); }
};

} // namespace lumivex
