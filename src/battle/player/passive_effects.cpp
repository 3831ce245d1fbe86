/*
 * Applies the hero's passive effects frame by frame: the Gunner's healing and stored-damage blast,
 * card regeneration, the claw contact during overdrive and the equipped boss skill. The periodic
 * ones keep their timers in HeroStatus and advance them through Gathered or Elapsed. Enemies are
 * found with IsEnemyWithin and hurt through the actor damage, while the hero is healed through his
 * vitals. In a shared room, the transfer blast and the regeneration field are also announced to
 * the others. UpdateBossSkill returns a speed factor that the caller has to apply.
 */
#include "battle/player/passive_effects.h"

#include "audio/sound_synthesizer.h"
#include "battle/actors/hero_buffs.h"
#include "battle/combat/actor_damage.h"
#include "battle/effects/boss_aura.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/effects/visible_actions.h"
#include "battle/player/hero_rules.h"
#include "battle/skills/area_skills.h"
#include "battle/state/actor_list.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "content/occupation.h"
#include "content/teams.h"
#include "models/animation/skeleton_animator.h"
#include "net/battle_room.h"
#include "net/room_actions.h"
#include "progression/cards/card_gems.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>
#include <string>
#include <utility>

namespace lumivex {

namespace {

constexpr float kHealInterval = 2;
constexpr LevelTable<float> kTenacityHeal{40, 60, 80, 100, 120};
constexpr LevelTable<int> kTransferDamage{350, 420, 500, 590, 700};
constexpr float kTransferCapacity = 550, kTransferTriggerRange = 3;
constexpr float kContactRange = 2.8f;

/// True each time the timer has gathered the interval.
bool Gathered(float& timer, float dt, float interval) {
    // The first success comes a full interval after zero, and time beyond the interval is dropped:
    // with frames of 0.3 s, an interval of 2 takes seven frames, or 2.1 s.
    timer += dt;
    if (timer < interval) return false;
    timer = 0;
    return true;
}

/// True at once for a timer at zero, then after every interval.
bool Elapsed(float& timer, float dt, float interval) {
    // Moves only when it is called, so an effect that lapses with 0.4 s left goes on from there
    // when it returns.
    timer -= dt;
    if (timer > 0) return false;
    timer = interval;
    return true;
}

} // namespace

bool PassiveEffects::IsEnemyWithin(const BotActor& actor, float range) const {
    // An actor without a Root has no position and is out of range. The distance includes height,
    // so an enemy on a roof above may be too far away.
    return actor.Alive && actor.Team != BattleTeam::Local && actor.Root &&
           glm::distance(actor.Root->position(), _state.Body->Position()) <= range;
}

void PassiveEffects::UpdateClassPassives(float dt) {
    TickTenacity(dt);
    ReleaseTransferDamage();
    TickCardRegeneration(dt);
}

void PassiveEffects::TickTenacity(float dt) {
    HeroVitals& vitals = *_state.Vitals;
    // Other classes get level 0, which ends in the reset below.
    const int level =
        _state.Setup->SelectedOccupation == Occupation::Gunner ? LearnedSkillLevel(kSkillTenacity) : 0;
    if (level < 1 || vitals.PlayerHp >= vitals.PlayerMaxHp * 0.5f) {
        // Starting over at zero makes the hero wait a full interval each time his health falls
        // below half. At exactly half he isn't healed.
        _state.Status->TenacityTickTimer = 0;
        return;
    }
    if (!Gathered(_state.Status->TenacityTickTimer, dt, kHealInterval)) return;
    vitals.Heal(_state.Status->Conducted(AtLevel(kTenacityHeal, level)));
    _effects.Fx().SpawnAuthenticPcVfx("vfx/vfx_p_tenacity.vfx.cache", _state.Body->Position(),
                                      {.Parent = _state.Body->PlayerGo, .Scale = 0.9f, .Life = 1.2f});
}

void PassiveEffects::ReleaseTransferDamage() {
    if (_state.Setup->SelectedOccupation != Occupation::Gunner ||
        _state.Status->StoredTransferDmg < kTransferCapacity)
        return;
    const int level = LearnedSkillLevel(kSkillTransfer);
    bool triggered = false;
    for (const BotActor& actor : *_state.Actors)
        triggered = triggered || IsEnemyWithin(actor, kTransferTriggerRange);
    // Without the skill or an enemy close enough, the store stays full and the test is repeated in
    // the next frame.
    if (level < 1 || !triggered) return;

    const HeroBody& body = *_state.Body;
    const glm::vec3 position = body.Position();
    // Emptied before the hits are dealt, so one charge gives one blast.
    _state.Status->StoredTransferDmg = 0;
    _effects.Fx().ClearTimedPcBuffVfx(body.PlayerGo, kTransferStoredVfx);
    _effects.Actions().ShowCast(kSkillTransfer);
    if (IsSharedRoom(_state)) {
        ConnectedRoom(_state)->SendRoomWorldActionVfx(
            SkillAction{.SkillId = kSkillTransfer,
                        .WeaponSlot = _state.Loadout->ActiveWeaponSlot,
                        .Position = position,
                        .Direction = body.PlayerGo->forward()});
    }
    // One enemy within the trigger range sets the blast off, but it strikes those within the blast
    // range, which is a value of its own.
    for (BotActor& actor : *_state.Actors) {
        if (!IsEnemyWithin(actor, kTransferBlastRange)) continue;
        _damage.ApplyBotDamage(actor, {.Damage = AtLevel(kTransferDamage, level),
                                       .Crit = true,
                                       .HitWorldPos = position,
                                       .FromLocalPlayer = true});
    }
}

void PassiveEffects::TickCardRegeneration(float dt) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    const float heal = systems->Gems().GetCardGemStatBonuses(SelectedCardSid(*_state.Setup)).RegenPer2s;
    // Without a bonus the timer stands still, because the left side is tested first. Unlike
    // tenacity, this heals at any health and for every class.
    if (heal > 0 && Gathered(_state.Status->CardRegenTickTimer, dt, kHealInterval))
        _state.Vitals->Heal(_state.Status->Conducted(heal));
}

void PassiveEffects::UpdateOverreactionContact(float dt) {
    // The timer runs only during overdrive, and it is spent even if nobody is near: an enemy who
    // steps in just afterwards is safe for up to 0.65 s.
    if (_state.Status->OverdriveTimer <= 0 || !Elapsed(_state.Status->ChemistContactTickTimer, dt, 0.65f))
        return;
    bool swiped = false;
    for (BotActor& actor : *_state.Actors) {
        if (!IsEnemyWithin(actor, kContactRange)) continue;
        // One swipe serves all the enemies touched in this contact, and there is none if nobody is
        // in range.
        if (!std::exchange(swiped, true)) PlayClawSwipe();
        Infect(actor);
    }
}

void PassiveEffects::PlayClawSwipe() {
    const HeroBody& body = *_state.Body;
    // Alternates the two swipes from contact to contact.
    _bioClawComboToggle = !_bioClawComboToggle;
    if (body.PlayerAnimator) {
        const std::string_view swipe = _bioClawComboToggle ? "stdshoot2" : "stdshoot1";
        std::string clip = WeaponClipPath("knives_sh01", swipe);
        // Falls back to the other knife set if the first clip can't be loaded.
        if (!LoadOrGetClip(clip)) clip = WeaponClipPath("knives_01", swipe);
        body.PlayerAnimator->TriggerActionClipPath(
            clip, {.speedMultiplier = 1.28f, .blendIn = 0.03f, .blendOut = 0.12f});
    }
    const eng::Object& hero = *body.PlayerGo;
    _effects.Fx().SpawnAuthenticPcVfx(kClawScratchVfx,
                                      hero.position() + hero.forward() * 0.55f + eng::kUp * 0.78f,
                                      {.Rotation = hero.rotation(), .Scale = 0.95f});
    if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance())
        sound->PlayOverreactionClawSwipe();
}

void PassiveEffects::Infect(BotActor& enemy) {
    // Renews the 10 s and fetches the time that was left. An enemy with more than 0.5 s left was
    // already infected, so only his timers are renewed; otherwise the contacts, 0.65 s apart,
    // would pile up effects on him.
    const bool wasPuppet = std::exchange(enemy.PuppetTimer, 10.0f) > 0.5f;
    // Keeps a stronger poison: 200 per tick stays 200, while anything below 140 is raised to it.
    enemy.BeginPoison({.Seconds = 12,
                       .DmgPerTick = std::max(enemy.PoisonDmgPerTick, 140),
                       .IsPlague = true,
                       .FromLocalPlayer = true});
    if (wasPuppet) return;
    const glm::vec3 position = enemy.Root->position();
    _effects.Fx().SpawnAuthenticPcVfx(kPuppetVfx, position + eng::kUp * 0.7f,
                                      {.Parent = enemy.Root, .Scale = 0.88f, .Life = 1.5f});
    _effects.Fx().SpawnAuthenticPcVfx(kPlagueVfx, position + eng::kUp * 0.65f,
                                      {.Parent = enemy.Root, .Scale = 0.82f, .Life = 1.4f});
}

float PassiveEffects::UpdateBossSkill(float dt) {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return 1;
    HeroStatus& status = *_state.Status;
    const HeroVitals& vitals = *_state.Vitals;
    const int skill = systems->EquippedBossSkillIndex;
    const int level = EquippedBossSkillLevel(skill);

    // Runs down at any health and with any skill, so a barrier can be ready again by the time
    // health is low.
    status.BossBarrierCooldown = std::max(status.BossBarrierCooldown - dt, 0.0f);
    // Low health begins at 30 percent, but the mark is cleared only above 32. The gap keeps the
    // aura from flickering when health hovers around the limit.
    if (vitals.PlayerHp > vitals.PlayerMaxHp * 0.32f) status.IronWallVfxBrokenByHit = false;
    const bool active = vitals.PlayerAlive && level >= 1 && HasLowHealth(_state);
    status.IsBossSkillProcActive = active;

    float speedFactor = 1;
    bool showsAura = active;
    switch (skill) {
    case kBossSkillIronWall:
        // Only the aura is hidden here; the skill itself still counts as active.
        showsAura = active && !status.IronWallVfxBrokenByHit;
        break;
    case kBossSkillFire:
        if (active) TickBurningAura(level, dt);
        break;
    case kBossSkillLightning:
        if (!active) break;
        // Level 1 gives 1.17 and level 3 gives 1.23.
        speedFactor = 1.14f + 0.03f * static_cast<float>(level);
        TickRegenerationField(level, dt);
        break;
    case kBossSkillBarrier:
        if (active) RaiseBarrier(level);
        // Follows the shield, not the health: the aura stays while an armed barrier holds, even if
        // the hero has recovered in the meantime.
        showsAura = status.BossBarrierArmed && vitals.PlayerShield > 0.1f;
        break;
    default:
        break;
    }
    // Reached for every skill and also when nothing is active, so the aura learns that it is no
    // longer wanted.
    _effects.Aura().UpdatePlayerBossSkillProcVfx(showsAura, skill, dt);
    return speedFactor;
}

void PassiveEffects::TickBurningAura(int level, float dt) {
    if (!Elapsed(_state.Status->BossBurnTickTimer, dt, kFireAuraSeconds)) return;
    _effects.Actions().Perform(kSkillFireAura);
    // At level 2 a pulse takes 5 percent of the enemy's maximum, so 50 of 1000. Enemies with
    // little health still lose 28.
    const float fraction = 0.04f + 0.005f * static_cast<float>(level);
    for (BotActor& actor : *_state.Actors) {
        if (!IsEnemyWithin(actor, kFireAuraRange)) continue;
        _damage.ApplyBotDamage(
            actor, {.Damage = std::max(eng::roundEven(actor.MaxHp * fraction), 28), .FromLocalPlayer = true});
    }
}

void PassiveEffects::TickRegenerationField(int level, float dt) {
    if (!Elapsed(_state.Status->BossRegenTickTimer, dt, kLightningAuraSeconds)) return;
    // Multiplying by the interval makes the first factor a rate per second: 62 at level 3, however
    // long the interval is.
    _state.Vitals->Heal(static_cast<float>(12 * level + 26) * kLightningAuraSeconds);
    if (IsSharedRoom(_state)) {
        // The others repeat it for the bots.
        ConnectedRoom(_state)->SendRoomWorldActionVfx(
            SkillAction{.SkillId = kSkillRegenerationField,
                        .WeaponSlot = _state.Loadout->ActiveWeaponSlot,
                        .Level = level});
    }
    _area.Regenerate(HeroAsCaster(_state), level);
}

void PassiveEffects::RaiseBarrier(int level) {
    HeroStatus& status = *_state.Status;
    // A shield above 5 from any source holds the barrier back without using up its cooldown.
    if (status.BossBarrierCooldown > 0 || _state.Vitals->PlayerShield > 5) return;
    // Level 1 gives 400 and level 3 gives 600. The cooldown is set in the same step, so it counts
    // from the raising of the shield, not from its end.
    _buffs.BeginShield(static_cast<float>(400 + 100 * (level - 1)), 8);
    status.BossBarrierArmed = true;
    status.BossBarrierCooldown = 16;
    if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance())
        sound->PlaySkillById(kSkillShield);
}

} // namespace lumivex
