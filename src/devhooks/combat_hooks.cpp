/*
 * Places the local hero, sets its health and lays out supply boxes around it by writing to the
 * battle's staging state. Hits are the exception: they go through the combat code. The probes at
 * the end read the arena, the boxes and the timed effects without changing them. Stagings that
 * move something update both the stored position and the scene object, because the two are kept
 * separately.
 */
#include "devhooks/combat_hooks.h"

#include "battle/arena/ground.h"
#include "battle/battle_controller.h"
#include "battle/combat/combat_facade.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/props.h"
#include "battle/effects/vfx.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/pickups.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/view/battle_camera.h"
#include "battle/view/view_facade.h"
#include "engine/physics.h"

#include <algorithm>

namespace lumivex {

void DebugTeleportPlayerForVerification(LumivexBattleController& battle, const glm::vec3& position, float yaw,
                                        float pitch) {
    BattleState& state = battle.Staging();
    if (!state.Body->PlayerGo) return;
    Teleport(*state.Body->PlayerGo, state.Body->PlayerCc, position);
    state.Body->PlayerGo->setRotation(eng::euler(0, yaw, 0));
    // The object's rotation, the aim and the body's yaw have to agree, since each is stored on its
    // own.
    state.Aim->Yaw = state.Motion->CharacterBodyYaw = yaw;
    state.Aim->Pitch = pitch;
    // The remembered safe place moves along with the hero. Otherwise it would still name the spot
    // that the hero has left.
    state.Motion->LastSafePlayerPos = position;
    state.Motion->SafeSpawnRefY = position.y;
    // One large step of a second lets the camera catch up within this call.
    battle.View().Camera().UpdateCamera(1);
}

void DebugApplyDamageToPlayerForVerification(LumivexBattleController& battle, int dmg,
                                             const std::optional<glm::vec3>& attackerWorldPos) {
    // To reach an exact health value use `DebugSetPlayerVitalForVerification`, which writes it
    // directly.
    battle.Combat().ToHero().ApplyDamageToPlayer(dmg, "TestBot", {}, attackerWorldPos);
}

void DebugSetPlayerVitalForVerification(LumivexBattleController& battle, float hp, float spawnProtectionSec) {
    HeroVitals& vitals = *battle.Staging().Vitals;
    // With a maximum of 1000, a request for 5000 gives 1000 and one for -20 gives 1.
    vitals.PlayerHp = eng::clampLow(hp, 1.0f, vitals.PlayerMaxHp);
    vitals.PlayerSpawnProtection = std::max(spawnProtectionSec, 0.0f);
}

void DebugSetPlayerHpRatioForVerification(LumivexBattleController& battle, float ratio) {
    // With a maximum of 1000, a ratio of 0.25 gives 250 and a ratio of 0 gives 10. A ratio of 2
    // asks for 2000, which the called function cuts to 1000.
    DebugSetPlayerVitalForVerification(battle, std::max(battle.State().Vitals->PlayerMaxHp * ratio, 10.0f),
                                       0);
}

void DebugStageSupplyPickupForVerification(LumivexBattleController& battle) {
    const BattleState& state = battle.State();
    const eng::Object* hero = state.Body->PlayerGo;
    if (!state.Match->InBattle || !hero) return;
    // Takes distances along the hero's own axes and snaps the point to the ground there, so the
    // boxes follow the hero's facing and the terrain.
    const auto groundAt = [&](float right, float ahead) {
        const glm::vec3 point = hero->position() + hero->right() * right + hero->forward() * ahead;
        return SnapGroundLocal(state, point, state.Arena->FloorY, kFreeGroundSearch);
    };

    Pickups& supplies = battle.Modes().Supplies();
    const std::span<BattleSupplyPickup> boxes = supplies.All();
    // The first box goes 1.4 to the left and 4.6 ahead, the second 1.4 to the right and 6 ahead.
    // Further boxes keep their places.
    for (std::size_t index = 0; index < std::min<std::size_t>(boxes.size(), 2); ++index) {
        BattleSupplyPickup& box = boxes[index];
        box.BasePos = index == 0 ? groundAt(-1.4f, 4.6f) : groundAt(1.4f, 6);
        // A box without an object still gets its new base position.
        if (!box.Go) continue;
        box.Go->setPosition(box.BasePos);
        box.Go->setActive(true);
    }
    // A medkit is made only for an empty list. A map with a single box therefore gets no second
    // one.
    if (!boxes.empty()) return;

    const eng::Ref<eng::Object> box = eng::Object::create("SupplyPickup_Debug", state.Match->BattleRoot);
    box->setPosition(groundAt(0, 4.2f));
    eng::Ref<eng::Object> model = InstantiatePropNoCollider("mesh/prop/energy/capsule");
    // A plain cube stands in when the capsule mesh can't be loaded.
    if (!model) model = CreateColoredShape(eng::Shape::Cube, "Box", nullptr, {});
    model->setParent(box, eng::Keep::Local);
    // Only the model is raised. The box itself stays on the ground, and its position becomes the
    // base position below.
    model->setLocalPosition(eng::kUp * 0.55f);
    supplies.Add({.Kind = SupplyKind::Medkit,
                  .Label = "Hộp Hồi Máu (+750 HP)",
                  .Go = box,
                  .BasePos = box->position()});
}

eng::Ref<eng::Object> DebugGetPlayerTimedBuffVfx(LumivexBattleController& battle, std::string_view vfxPath) {
    return battle.Effects().Fx().FindTimedPcBuffVfx(battle.State().Body->PlayerGo, vfxPath);
}

eng::Bounds DebugMapBounds(const LumivexBattleController& battle) {
    const ArenaLayout& arena = *battle.State().Arena;
    eng::Bounds bounds = eng::Bounds::between({arena.MapBoundMinX, arena.FloorY - 12, arena.MapBoundMinZ},
                                              {arena.MapBoundMaxX, arena.FloorY + 12, arena.MapBoundMaxZ});
    // Keeps every extent at 0.5 or more, so an arena without width or depth still yields a box
    // with volume.
    bounds.extents = glm::max(bounds.extents, 0.5f);
    return bounds;
}

int DebugSupplyPickupCount(LumivexBattleController& battle) {
    return static_cast<int>(battle.Modes().Supplies().All().size());
}

} // namespace lumivex
