/*
 * Reads the pose, scale, yaw and viewport positions of the lobby's stage through the battle
 * controller's showroom. The two viewport probes share a helper that projects a point above an
 * object through the main camera.
 */
#include "devhooks/showroom_hooks.h"

#include "battle/battle_controller.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/showroom/showroom_state.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "engine/render.h"
#include "engine/text.h"

namespace lumivex {

namespace {

glm::vec2 ViewportPointAbove(const LumivexBattleController& battle, const eng::Object* object, float height) {
    const eng::Ref<eng::Camera>& camera = battle.State().Aim->MainCamera;
    if (!camera || !object) return {0.5f, 0.5f};
    return camera->worldToViewport(object->position() + eng::kUp * height);
}

} // namespace

// A seated pose is known by its key's prefix, in upper or lower case.
bool DebugShowroomHeroStanding(LumivexBattleController& battle) {
    const eng::Ref<eng::Object> socket = battle.Showroom().Stage().RightSocket();
    return socket && socket->active() &&
           !eng::startsWithCaseless(battle.Showroom().State().ShowroomPoseKey, "gaddi");
}

// Reads x alone, which stands for the whole scale while the turntable is scaled evenly.
float DebugShowroomThroneScale(LumivexBattleController& battle) {
    const eng::Ref<eng::Object> turntable = battle.Showroom().Stage().Turntable();
    return turntable ? turntable->localScale().x : 1;
}

float DebugShowroomYaw(LumivexBattleController& battle) { return battle.Showroom().Stage().ShowroomYaw(); }

float DebugCenteredFacingYaw() { return Showroom::kCenteredFacingYaw; }

glm::vec2 DebugGetShowroomThroneViewportCenter(LumivexBattleController& battle) {
    return ViewportPointAbove(battle, battle.Showroom().Stage().Turntable(), 0.4f);
}

glm::vec2 DebugGetShowroomHeroViewportCenter(LumivexBattleController& battle) {
    return ViewportPointAbove(battle, battle.Showroom().Stage().Hero(), 0.52f);
}

} // namespace lumivex
