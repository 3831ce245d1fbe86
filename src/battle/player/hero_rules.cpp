/*
 * Answers small questions about the hero that several steps of his frame share, such as ground
 * contact, low health, stick direction and total velocity. The functions keep no state of their
 * own and leave the BattleState unchanged.
 */
#include "battle/player/hero_rules.h"

#include "battle/arena/ground.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "engine/physics.h"
#include "engine/text_focus.h"

namespace lumivex {

bool WasKeyPressed(eng::Key key) { return eng::wentDown(key) && !eng::typingText(); }

// Also false while the hero has no character controller.
bool IsGrounded(const BattleState& state) { return state.Body->PlayerCc && state.Body->PlayerCc->grounded(); }

bool IsFirmlyGrounded(const BattleState& state) {
    // Ground contact dates from the last move, so a launch or take-off can begin while it still
    // holds; the two timers rule that out.
    return IsGrounded(state) && state.Motion->BlastLaunchAirTimer <= 0 &&
           state.Motion->Wing.WingRiseTimer <= 0.05f;
}

bool HasLowHealth(const BattleState& state) {
    return state.Vitals->PlayerHp <= state.Vitals->PlayerMaxHp * kLowHealthFraction;
}

glm::vec3 StickDirection(const glm::vec2& stick, float cameraYaw, float squaredDeadZone) {
    const bool deflected = glm::dot(stick, stick) > squaredDeadZone;
    // A stick pushed fully right has a yaw of 90, so with the camera at 30 the result points to
    // 120.
    return eng::forwardOfYaw(cameraYaw + (deflected ? eng::yawOf({stick.x, 0, stick.y}) : 0));
}

glm::vec3 CombinedVelocity(const BattleState& state) {
    return state.Motion->SmoothedHorizVel + state.Motion->MeleeLungeVel + state.Motion->BlastKnockbackVel;
}

float HeightOverGround(const BattleState& state, float maxStepUp) {
    const glm::vec3 position = state.Body->Position();
    return position.y - SnapGroundLocal(state, position, state.Arena->FloorY, maxStepUp).y;
}

} // namespace lumivex
