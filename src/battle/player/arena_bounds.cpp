/*
 * Checks the hero's position against the arena's rectangle, floor, water, kill plane and dead
 * volumes. RememberSafePosition stores good ground in the hero's motion state, and Enforce returns
 * him there or kills him through HeroDamage. A rescue therefore depends on a safe position having
 * been stored earlier.
 */
#include "battle/player/arena_bounds.h"

#include "battle/arena/ground.h"
#include "battle/combat/hero_damage.h"
#include "battle/player/hero_rules.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"

namespace lumivex {

namespace {

// The inset shrinks the rectangle and the margins, passed as negatives, widen it. A hero 1 outside
// is warned; one 4 outside dies.
constexpr float kSafeInset = 0.8f, kWarningMargin = 0.5f, kDeadlyMargin = 3.5f;
// Depths below the lowest walkable floor.
constexpr float kSafeDepth = 2, kRescueDepth = 2.6f, kWarningDepth = 5;

/// Water at or near the height of the floor is only scenery.
bool IsDrowned(const ArenaLayout& arena, float height) {
    // With the floor at 0 and water at -1, the hero drowns below -2.15. Water at -0.2 never drowns
    // him.
    return arena.HasWaterKillSurface && arena.WaterKillY < arena.MinWalkableY - 0.3f &&
           height < arena.WaterKillY - 1.15f;
}

} // namespace

void ArenaBounds::RememberSafePosition() {
    const glm::vec3 position = _state.Body->Position();
    if (IsGrounded(_state) && position.y >= _state.Arena->MinWalkableY - kSafeDepth &&
        IsPointInsideArenaRect(*_state.Arena, position, kSafeInset) &&
        !IsInDeadVolume(_state, position, false))
        _state.Motion->LastSafePlayerPos = position;
}

bool ArenaBounds::Enforce() {
    const ArenaLayout& arena = *_state.Arena;
    const glm::vec3 position = _state.Body->Position();
    // Cleared first, so neither a dead hero nor one in the tutorial keeps an old warning.
    _state.Vitals->IsOutOfBoundsWarning = false;
    if (!_state.Vitals->PlayerAlive) return true;

    // The kill plane holds in the tutorial too, or a hero who slips through the floor would fall for ever.
    bool lost = position.y < arena.KillPlaneY;
    if (!_state.Match->IsNoviceTutorialBattle) {
        const float depth = arena.MinWalkableY - position.y;
        const bool inDeadVolume = IsInDeadVolume(_state, position, false);
        _state.Vitals->IsOutOfBoundsWarning =
            !IsPointInsideArenaRect(arena, position, -kWarningMargin) || depth > kWarningDepth;
        lost = lost || IsDrowned(arena, position.y) ||
               !IsPointInsideArenaRect(arena, position, -kDeadlyMargin) ||
               (inDeadVolume && depth > kRescueDepth);

        const glm::vec3 safe = _state.Motion->LastSafePlayerPos;
        // A stored position of almost zero length counts as none. The rescue lifts him by 0.2 and
        // clears the vertical speed, or his fall would carry on from there.
        if (!lost && inDeadVolume && glm::dot(safe, safe) >= 1e-10f) {
            Teleport(*_state.Body->PlayerGo, _state.Body->PlayerCc, safe + eng::kUp * 0.2f);
            _state.Motion->VerticalVel = 0;
        }
    }
    if (lost) _damage.KillPlayerOutOfBounds();
    return !lost;
}

} // namespace lumivex
