/*
 * Stages weapons, shots and skills in a battle and reads back the values that they change. The
 * triggers clear the timers in their way and then call the battle's own firing and casting, so the
 * effects come from the normal code. Stagings that need a hero on the field check for one first
 * and otherwise do nothing. Two of them also move bots into place, so that a dash or a volley of
 * skills has its actors where it needs them.
 */
#include "devhooks/weapon_hooks.h"

#include "battle/arena/combat_rays.h"
#include "battle/arena/ground.h"
#include "battle/battle_controller.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/shot_visuals.h"
#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/skills/bot_skills.h"
#include "battle/skills/skill_casting.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/actor_list.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/view/battle_camera.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/firing.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapon_specs.h"
#include "battle/weapons/weapons_facade.h"
#include "content/occupation.h"
#include "engine/log.h"

#include <algorithm>
#include <vector>

namespace lumivex {

namespace {

bool HasHeroInBattle(const BattleState& state) { return state.Match->InBattle && state.Body->PlayerGo; }

// Casts 24 rays, 15 degrees apart from 0 to 345, from 1.15 above the hero's position, and keeps
// the longest. A ray without a hit counts as the full 24. Ties keep the earlier yaw, so open
// ground on all sides gives 0.
float MostOpenYaw(const BattleState& state) {
    constexpr float kRange = 24;
    // Starts below zero, so even a first ray of length 0 is taken.
    float bestYaw = 0, bestDistance = -1;
    for (int step = 0; step < 24; ++step) {
        const float yaw = 15.0f * static_cast<float>(step);
        const auto wall = RaycastCombatWorld(
            state, {state.Body->Position() + eng::kUp * 1.15f, eng::forwardOfYaw(yaw)}, kRange);
        const float room = wall ? wall->distance : kRange;
        if (room <= bestDistance) continue;
        bestDistance = room;
        bestYaw = yaw;
    }
    return bestYaw;
}

BotActor* FindBotOfClass(ActorList& actors, Occupation occupation) {
    for (BotActor& actor : actors) {
        if (actor.IsPresent() && !actor.IsBoss && actor.Occupation == occupation) return &actor;
    }
    // With no bot of the class present, the actor at the class's number in the list stands in,
    // whatever its own class, as long as it has a root.
    const int index = NumberOf(occupation);
    return index < actors.Count() && actors[index].Root ? &actors[index] : nullptr;
}

} // namespace

void DebugAssignSlotWeaponModel(LumivexBattleController& battle, int slotIdx, std::string_view title,
                                std::string_view modelId) {
    slotIdx = ClampWeaponSlot(slotIdx);
    BattleState& state = battle.Staging();
    WeaponSlots& slots = battle.Weapons().Slots();
    WeaponSlotDef& slot = state.Loadout->WeaponSlots[slotIdx];
    slot = CreateSlotFromSpec(title, modelId);
    // The magazine size is asked for by slot number, so the new weapon has to be in the slot
    // already.
    slot.CurrentAmmo = slots.GetEffectiveMagSize(slotIdx);
    // Outside a battle the weapon shows on the lobby's hero, and there is no slot to switch to.
    if (!state.Match->InBattle) {
        battle.Showroom().Stage().RefreshShowroomHero();
        return;
    }
    // A switch to the active slot mounts its model only while another one counts as shown.
    state.Loadout->TempBowVisualActive = true;
    slots.SwitchToWeaponSlot(slotIdx, false);
}

void DebugTriggerReloadActiveSlot(LumivexBattleController& battle) {
    battle.Weapons().Slots().StartReload(battle.Staging().Loadout->ActiveWeapon());
}

// A slot number out of range differs from its clamped value and gives 0, rather than the ammo of a
// neighbouring slot.
int DebugGetWeaponSlotAmmo(const BattleState& state, int slotIdx) {
    return slotIdx == ClampWeaponSlot(slotIdx) ? state.Loadout->WeaponSlots[slotIdx].CurrentAmmo : 0;
}

void DebugTriggerFireForVerification(LumivexBattleController& battle, bool spawnSampleExplosion) {
    BattleState& state = battle.Staging();
    if (!HasHeroInBattle(state)) return;
    // The two timers are cleared so that neither the pause between shots nor a running reload
    // holds up the shot. The ammo stays as it is.
    state.Loadout->FireTimer = 0;
    state.Loadout->ActiveWeapon().SlotReloadTimer = 0;
    battle.Weapons().Trigger().FireWeapon();
    if (!spawnSampleExplosion) return;
    // Placed 5.8 in front of the hero, whether or not the shot hit something.
    battle.Effects().Shots().SpawnExplosionFx(state.Body->Position() + state.Body->PlayerGo->forward() * 5.8f,
                                              4.5f, state.Setup->SelectedOccupation == Occupation::Chemist,
                                              ExplosionKind::Grenade);
}

// Takes a round from the magazine without a shot, so there is no recoil or tracer. An empty
// magazine stays at 0.
void DebugFireOneBulletActiveSlot(LumivexBattleController& battle) {
    int& ammo = battle.Staging().Loadout->ActiveWeapon().CurrentAmmo;
    ammo = std::max(ammo - 1, 0);
}

// The recoil is kept in two parts, and their sum is the whole of it.
float DebugCurrentRecoilPitch(const BattleState& state) {
    return state.Aim->RecoilPitch + state.Aim->SustainedClimbPitch;
}

float DebugCurrentSpreadBloom(const BattleState& state) { return state.Aim->SpreadBloom; }

int DebugActiveTracerCount(LumivexBattleController& battle) {
    return battle.Effects().Shots().ActiveTracerCount();
}

int DebugActiveBulletCubeCount(LumivexBattleController& battle) {
    return battle.Effects().Shots().ActiveBulletVisualCount();
}

bool DebugIsSpurtWindingUp(const BattleState& state) { return state.Motion->Dash.SpurtWindupTimer > 0; }

bool DebugIsSpurtDashing(const BattleState& state) { return state.Motion->Dash.SpurtDashTimer > 0; }

bool DebugIsTempSpurtKnifeActive(const BattleState& state) {
    return state.Loadout->TempSpurtKnifeVisualActive;
}

bool DebugIronWallVfxBrokenByHit(const BattleState& state) { return state.Status->IronWallVfxBrokenByHit; }

// Sets the first two weapon targets that aren't bosses on one line in front of the hero, and
// returns them in the order of the two distances. With fewer than two it gives nothing and leaves
// the battle unchanged.
std::optional<std::pair<BotActor*, BotActor*>>
DebugStageTwoEnemiesInLineForSpurtVerification(LumivexBattleController& battle, float dist1, float dist2) {
    BattleState& state = battle.Staging();
    if (!HasHeroInBattle(state)) return std::nullopt;
    std::vector<BotActor*> enemies;
    for (BotActor& actor : *state.Actors) {
        if (IsWeaponTarget(actor) && !actor.IsBoss) enemies.push_back(&actor);
    }
    if (enemies.size() < 2) return std::nullopt;

    // The body takes the same yaw as the aim, so the hero faces along the line on which the
    // enemies are placed.
    state.Aim->Yaw = state.Motion->CharacterBodyYaw = MostOpenYaw(state);
    state.Aim->Pitch = 4;
    // Both enemies are measured from this one ray: distances of 4 and 7 put them 3 apart on the
    // same line.
    const eng::Ray ahead{state.Body->Position(), eng::forwardOfYaw(state.Aim->Yaw)};
    state.Body->PlayerGo->setForward(ahead.direction);
    for (const auto& [enemy, distance] : {std::pair(enemies[0], dist1), std::pair(enemies[1], dist2)}) {
        // The search for ground starts from the hero's own height, not from the arena's floor, so
        // a hero on a platform gets them near that level.
        enemy->Root->setPosition(SnapGroundLocal(state, ahead.at(distance), ahead.origin.y, 0.6f));
        enemy->Root->setForward(-ahead.direction);
        // Fills the health and raises its maximum to at least 3600, so they can take more damage:
        // 1000 becomes 3600, while 5000 stays.
        enemy->Hp = enemy->MaxHp = std::max(enemy->MaxHp, 3600.0f);
        // Spawn protection and running poison would both distort the damage that the dash is seen
        // to do.
        enemy->SpawnProtection = enemy->PoisonTimer = 0;
    }
    battle.View().Camera().UpdateCamera(1);
    return std::pair(enemies[0], enemies[1]);
}

void DebugTriggerSkillForVerification(LumivexBattleController& battle, int index) {
    BattleState& state = battle.Staging();
    if (!HasHeroInBattle(state)) return;
    // Limited before it is used as an index into the cooldowns: -1 means the first skill, and a
    // number past the end the last.
    index = std::clamp(index, 0, kBattleSkillSlots - 1);
    // A cooldown still running from an earlier cast would otherwise stand in the way.
    state.Loadout->SkillCooldowns[index] = 0;
    battle.Skills().Casting().ActivateSkill(index);
}

void DebugTriggerAllBotSkillsForVerification(LumivexBattleController& battle) {
    BattleState& state = battle.Staging();
    if (!HasHeroInBattle(state)) return;
    const eng::Object& hero = *state.Body->PlayerGo;
    int count = 0;
    for (const Occupation occupation : kOccupations) {
        BotActor* bot = FindBotOfClass(*state.Actors, occupation);
        if (!bot) continue;
        const auto place = static_cast<float>(occupation);
        // Spreads the bots in a slanting row, by class number: number 0 stands 6.2 ahead and 3.15
        // to the left, number 3 stands 10.1 ahead and 3.15 to the right.
        const glm::vec3 spot =
            hero.position() + hero.forward() * (6.2f + 1.3f * place) + hero.right() * ((place - 1.5f) * 2.1f);
        bot->Root->setPosition(SnapGroundLocal(state, spot, state.Arena->FloorY, kFreeGroundSearch));
        // Clears the cooldowns, so that both casts below start from a ready skill.
        bot->SkillCds = {};
        for (const int slot : {0, 1}) battle.Skills().OfBots().CastBotClassSkill(*bot, slot, &hero);
        // Counts the classes for which a bot was found, not the skills that were cast.
        ++count;
    }
    eng::logInfo("[VisualQA] Triggered 4-class bot 3D skills on {0} bots.", count);
}

} // namespace lumivex
