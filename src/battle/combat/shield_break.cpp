/*
 * Ends the hero's shield and, if the barrier is armed, turns that end into a blast around him.
 * `EndPlayerShield` clears the points, timer, sound and look first, then hands over to the
 * explosion, which pushes and hurts the enemies in range.
 */
#include "battle/combat/shield_break.h"

#include "audio/sound_synthesizer.h"
#include "battle/combat/actor_damage.h"
#include "battle/effects/boss_aura.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "engine/geometry.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr float kPush = 4.2f, kMaxKnockbackSpeed = 6.5f;

int ExplosionDamage() {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // Level 1 gives 435 and level 2 gives 530. Missing game systems or a level of 0 count as level
    // 1.
    return 340 + 95 * std::max(systems ? systems->BossSkillLevels[kBossSkillBarrier] : 1, 1);
}

} // namespace

void ShieldBreak::EndPlayerShield() {
    _state.Vitals->PlayerShield = _state.Status->ShieldTimer = 0;
    if (auto* sound = MobileSoundSynthesizer::Instance()) sound->StopTimedSkillAudio(kSkillShield);
    _effects.Actions().HideBuff(_state.Body->PlayerGo, VisibleBuff::Shield);
    if (_state.Status->BossBarrierArmed) TriggerPlayerShieldBreakExplosion();
}

void ShieldBreak::TriggerPlayerShieldBreakExplosion() {
    // Disarmed before any damage is dealt, so a further `EndPlayerShield` can't set off the same
    // barrier twice.
    _state.Status->BossBarrierArmed = false;
    _effects.Aura().UpdatePlayerBossSkillProcVfx(false, kBossSkillBarrier);
    const eng::Object* hero = _state.Body->PlayerGo;
    if (!hero) return;

    Vfx& fx = _effects.Fx();
    fx.ClearTimedPcBuffVfx(hero, kTransferStoredVfx);
    fx.ClearTimedPcBuffVfx(hero, kOverreactionVfx);
    fx.ClearTimedPcBuffVfx(hero, kOverreactionEndVfx);
    _effects.Actions().Perform(kSkillBarrier);

    const glm::vec3 center = hero->position();
    // One hit serves every enemy: the damage doesn't fall off with distance.
    const ActorHit hit{
        .Damage = ExplosionDamage(), .Crit = true, .HitWorldPos = center, .FromLocalPlayer = true};
    for (BotActor& enemy : *_state.Actors) {
        if (!enemy.IsPresent() || enemy.IsAlly()) continue;
        const glm::vec3 position = enemy.Root->position();
        if (glm::distance(position, center) > kBarrierBlastRange) continue;
        // The push is horizontal only. An enemy almost exactly at the centre has no direction to
        // normalise, so he takes the damage without a push.
        if (const glm::vec3 away = eng::flat(position - center); eng::lengthSquared(away) > 0.001f) {
            enemy.BlastKnockbackVel =
                eng::clampLength(enemy.BlastKnockbackVel + glm::normalize(away) * kPush, kMaxKnockbackSpeed);
        }
        _damage.ApplyBotDamage(enemy, hit);
    }
}

} // namespace lumivex
