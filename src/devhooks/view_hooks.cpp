/*
 * Turns the battle's camera to a staged pitch, or sets up an enemy in front of the hero and aims
 * at it. The second works in two passes: it places the actor along an open lane and lets the
 * camera settle, then aims from where the camera really stands. The crosshair's target is
 * refreshed last, from the final view.
 */
#include "devhooks/view_hooks.h"

#include "battle/arena/ground.h"
#include "battle/battle_controller.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/match_progress.h"
#include "battle/view/battle_camera.h"
#include "battle/view/crosshair.h"
#include "battle/view/view_facade.h"
#include "content/teams.h"
#include "devhooks/battle_stage.h"
#include "engine/render.h"

#include <algorithm>

namespace lumivex {

namespace {

/// Long enough for all of the camera's smoothing to settle.
constexpr float kSettleSeconds = 5;

// Takes the first match in list order, not the nearest. A boss counts whatever its team, while an
// ordinary actor has to be outside the local team.
BotActor* FirstStageableActor(BattleState& state, bool boss) {
    for (BotActor& actor : *state.Actors) {
        if (actor.Alive && actor.Root && actor.IsBoss == boss && (boss || actor.Team != BattleTeam::Local))
            return &actor;
    }
    return nullptr;
}

} // namespace

void DebugSetCameraPitchForVerification(LumivexBattleController& battle, float pitchDeg) {
    battle.Staging().Aim->Pitch = std::clamp(pitchDeg, -55.0f, 55.0f);
    // One step of a quarter second moves the camera at once instead of on the next frame.
    battle.View().Camera().UpdateCamera(0.25f);
}

glm::vec3 DebugAimAndStageEnemyAheadForVerification(LumivexBattleController& battle, bool targetBoss,
                                                    float dist) {
    BattleState& state = battle.Staging();
    BotActor* actor = FirstStageableActor(state, targetBoss);
    if (!state.Match->InBattle || !state.Body->PlayerGo || !actor) return eng::kZero;

    constexpr float kRange = 24;
    const BattleStage stage(battle);
    const glm::vec3 eye = stage.At({.Up = 1.15f});
    // Without an open lane the hero keeps the present yaw.
    state.Aim->Yaw = stage.OpenLaneYaw(eye, kRange).value_or(state.Aim->Yaw);
    const glm::vec3 forward = eng::forwardOfYaw(state.Aim->Yaw);
    const float free = stage.ClearDistance({eye, forward}, kRange);
    // Keeps the actor 2 short of the obstacle, but lets the limit fall no lower than 4.5. For a
    // `dist` of 10, a free 24 gives 10, a free 8 gives 6 and a free 5 gives 4.5. A smaller `dist`,
    // such as 3, is used as it is.
    const glm::vec3 ahead = state.Body->Position() + forward * std::min(dist, std::max(free - 2, 4.5f));
    const glm::vec3 feet = SnapGroundLocal(state, ahead, state.Arena->FloorY, kFreeGroundSearch);
    // Set on the ground and turned back towards the hero.
    actor->Root->setPositionAndRotation(feet, eng::lookRotation(-forward));
    actor->SpawnProtection = 0;

    BattleCamera& camera = battle.View().Camera();
    state.Aim->Pitch = targetBoss ? -2 : 2;
    // Settles the camera on a rough pitch first, because the aim below is measured from its
    // position.
    camera.UpdateCamera(kSettleSeconds);
    if (state.Aim->MainCamera) {
        // Aims at 0.65 of the hit height, while the returned point lies at 0.72: for a height of 2
        // that is 1.3 and 1.44 above the feet.
        const glm::vec3 chest = feet + eng::kUp * (0.65f * actor->HitHeight);
        const glm::vec3 direction = eng::normalizeSafe(chest - state.Aim->MainCamera->object().position());
        state.Aim->Yaw = eng::yawOf(direction);
        state.Aim->Pitch = PitchAlong(direction, 0.8f);
        // The new angles need a second settling before the crosshair is refreshed.
        camera.UpdateCamera(kSettleSeconds);
    }
    battle.View().Targeting().RefreshCrosshairEnemyTarget(0.01f);
    return feet + eng::kUp * (0.72f * actor->HitHeight);
}

} // namespace lumivex
