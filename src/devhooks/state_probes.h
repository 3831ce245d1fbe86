/*
 * Gives read access to single values of the battle state, taken from its body, motion, aim and
 * arena parts. Each function reads the state at the moment of the call and stores nothing, so a
 * caller that follows a value has to ask again. The parts are used without a check and must exist.
 */
#pragma once

#include "avatar/wings/wing_flap.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "models/animation/skeleton_animator.h"

#include <span>

/// Reads the hero, the view and the arena. Without a hero the position is zero and the animators are none.
namespace lumivex {

inline glm::vec3 DebugPlayerPos(const BattleState& state) { return state.Body->Position(); }
// The length of the smoothed velocity, so it isn't negative and can lag behind a sudden change of
// speed.
inline float DebugPlayerCurrentHorizSpeed(const BattleState& state) {
    return glm::length(state.Motion->SmoothedHorizVel);
}
inline float DebugPlayerVerticalVel(const BattleState& state) { return state.Motion->VerticalVel; }
// How far the hero is below the highest point of the flight: a peak of 9.5 and a height of 6 give
// 3.5.
inline float DebugPlayerAirborneDropMeters(const BattleState& state) {
    return state.Motion->AirbornePeakY - state.Body->Position().y;
}
// The pointer passes no ownership, and it is null while there is no hero.
inline PdeSkeletonAnimator* DebugPlayerAnimator(const BattleState& state) {
    return state.Body->PlayerAnimator;
}
// The animator is tested first, so without a hero this is false.
inline bool DebugIsPlayerHighFallRaisedArms(const BattleState& state) {
    return state.Body->PlayerAnimator && state.Body->PlayerAnimator->DebugIsHighFallRaisedArmsActive();
}
inline WingFlapAnimator* DebugPlayerWingFlap(const BattleState& state) { return state.Body->PlayerWingFlap; }
inline float DebugWingEnergy(const BattleState& state) { return state.Motion->Wing.WingEnergy; }
inline bool DebugWingExhaustedUntilLanded(const BattleState& state) {
    return state.Motion->Wing.WingExhaustedUntilLanded;
}

inline float DebugYaw(const BattleState& state) { return state.Aim->Yaw; }
inline float DebugPitch(const BattleState& state) { return state.Aim->Pitch; }
inline bool DebugIsSniperHoldAimActive(const BattleState& state) { return state.Aim->SniperHoldAimActive; }

inline glm::vec3 DebugBlueBasePos(const BattleState& state) { return state.Arena->BlueBasePos; }
inline glm::vec3 DebugRedBasePos(const BattleState& state) { return state.Arena->RedBasePos; }
// A view of the arena's own list, not a copy. Don't keep it across a change of the spawns; the
// same holds for the red ones.
inline std::span<const glm::vec3> DebugBlueSpawns(const BattleState& state) {
    return state.Arena->BlueSpawns;
}
inline std::span<const glm::vec3> DebugRedSpawns(const BattleState& state) { return state.Arena->RedSpawns; }
inline float DebugFloorY(const BattleState& state) { return state.Arena->FloorY; }
inline float DebugKillPlaneY(const BattleState& state) { return state.Arena->KillPlaneY; }
inline float DebugMinWalkableY(const BattleState& state) { return state.Arena->MinWalkableY; }

} // namespace lumivex
