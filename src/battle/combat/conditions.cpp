/*
 * Keeps the hero's harmful conditions and medicine effects running. The Inflict methods store
 * timers and damage in HeroStatus, and the tick method, called with the frame time, counts them
 * down, deals the damage through HeroDamage and pays out heals over time. Poison and burn share
 * one path, driven by a table entry for each. Nothing is inflicted or ticked unless the hero is
 * alive in a running match, except that item cooldowns go on regardless.
 */
#include "battle/combat/conditions.h"

#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/actors/item_cooldowns.h"
#include "battle/combat/hero_damage.h"
#include "battle/effects/effect_paths.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/count_down.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_status.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/weapon_titles.h"
#include "content/occupation.h"
#include "net/room_protocol.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

constexpr LevelTable<float> kAssassinPoisonResistance{0.10f, 0.15f, 0.20f, 0.25f, 0.30f};
constexpr int kMinTickDamage = 10, kMinBurnDamage = 14;
constexpr float kWoundedHealFactor = 0.75f;
constexpr float kIronWallRearmHpFraction = 0.32f;
/// Frame times don't add up exactly. Without this a tick that is due with the last frame would come at some
/// frame rates and be lost at others.
constexpr float kTickSlack = 0.002f;

} // namespace

/// A condition that deals damage in ticks.
struct Conditions::Affliction {
    HeroCondition Condition;
    // Pointers to members let one Inflict and one Tick work on either condition's fields in
    // HeroStatus.
    float HeroStatus::*Timer;
    DamageOverTime HeroStatus::*Ticks;
    float TickSeconds;
    std::string_view KillIcon;
    std::string_view Effect;
    float EffectScale, EffectHeight;
};

const Conditions::Affliction Conditions::kPoison{.Condition = HeroCondition::Poison,
                                                 .Timer = &HeroStatus::PlayerPoisonTimer,
                                                 .Ticks = &HeroStatus::Poison,
                                                 .TickSeconds = 2,
                                                 .KillIcon = kKillIconGrenade,
                                                 .Effect = kPoisonVfx,
                                                 .EffectScale = 0.9f,
                                                 .EffectHeight = 0.45f};
const Conditions::Affliction Conditions::kBurn{.Condition = HeroCondition::Burn,
                                               .Timer = &HeroStatus::PlayerBurnTimer,
                                               .Ticks = &HeroStatus::Burn,
                                               .TickSeconds = 1,
                                               .KillIcon = kKillIconRocket,
                                               .Effect = kBurnVfx,
                                               .EffectScale = 0.85f,
                                               .EffectHeight = 0.15f};

bool Conditions::IsHeroInPlay() const {
    return _state.Match->InBattle && !_state.Match->IsMatchEnded && _state.Vitals->PlayerAlive;
}

// Spawn protection blocks new conditions only; Tick doesn't ask for it, so those already running
// go on.
bool Conditions::CanInflict(float durationSec) const {
    return IsHeroInPlay() && durationSec > 0 && _state.Vitals->PlayerSpawnProtection <= 0;
}

void Conditions::InflictPlayerPoison(float durationSec, int dmgPerTick, std::string_view attacker,
                                     const ActorRef& attackerBot) {
    // The resistance timer turns the poison away entirely, while the assassin's skill only weakens
    // it. The floor is applied after the skill: 12 damage at a factor of 0.7 rounds to 8 and is
    // raised to 10.
    if (_state.Status->PlayerPoisonResistTimer > kConditionActiveAbove) return;
    const int resisted =
        eng::roundEven(GetAssassinSelfPoisonResistanceMultiplier() * static_cast<float>(dmgPerTick));
    Inflict(kPoison, durationSec, std::max(kMinTickDamage, resisted), attacker, attackerBot);
}

void Conditions::InflictPlayerBurn(float durationSec, int dmgPerTick, std::string_view attacker,
                                   const ActorRef& attackerBot) {
    Inflict(kBurn, durationSec, std::max(kMinBurnDamage, dmgPerTick), attacker, attackerBot);
}

void Conditions::InflictPlayerSlow(float durationSec) {
    float& timer = _state.Status->PlayerSlowTimer;
    // The longer time wins and times don't add up: with 3 seconds left, a new slow of 2 changes
    // nothing.
    if (CanInflict(durationSec)) timer = std::max(timer, durationSec);
}

void Conditions::InflictPlayerWound(float durationSec) {
    if (CanInflict(durationSec)) _actors.Buffs().BeginWound(durationSec);
}

void Conditions::Inflict(const Affliction& kind, float durationSec, int dmgPerTick, std::string_view attacker,
                         const ActorRef& attackerBot) {
    if (!CanInflict(durationSec)) return;
    float& timer = (*_state.Status).*kind.Timer;
    DamageOverTime& ticks = (*_state.Status).*kind.Ticks;
    // Time and damage are merged separately, each keeping its maximum. A poison with 6 seconds
    // left at 10 damage, hit by one of 3 seconds at 20, goes on for 6 seconds at 20.
    timer = std::max(timer, durationSec);
    ticks.DmgPerTick = std::max(ticks.DmgPerTick, dmgPerTick);
    // The latest named attacker gets the later ticks, even if his dose was the weaker one. An
    // unnamed source leaves the earlier attacker in place.
    if (!attacker.empty()) {
        ticks.Attacker = attacker;
        ticks.AttackerBot = attackerBot;
    }
    _effects.Fx().AttachTimedPcBuffVfx(_state.Body->PlayerGo, kind.Effect, timer, kind.EffectScale,
                                       eng::kUp * kind.EffectHeight);
}

float Conditions::GetAssassinSelfPoisonResistanceMultiplier() const {
    const int level =
        _state.Setup->SelectedOccupation == Occupation::Assassin ? LearnedSkillLevel(kSkillPoisonBlade) : 0;
    // The table holds the share taken off, so an entry of 0.20 gives a factor of 0.8. Other
    // occupations and an unlearned skill give 1.
    return level > 0 ? 1 - AtLevel(kAssassinPoisonResistance, level) : 1;
}

int Conditions::AfterPoisonResistance(int damage, std::optional<HitToxin> toxin) const {
    constexpr float kGasFactor = 0.7f;
    constexpr int kMinGasDamage = 8;
    const bool resists = _state.Status->PlayerPoisonResistTimer > kConditionActiveAbove;
    const auto scaled = [&](float factor) { return eng::roundEven(factor * static_cast<float>(damage)); };
    // Gas is only softened by the resistance timer, and the skill doesn't affect it: 10 damage
    // becomes 7 and is raised to the minimum of 8. Poison is cancelled by the timer, or else
    // reduced by the skill.
    if (toxin == HitToxin::Gas) return resists ? std::max(scaled(kGasFactor), kMinGasDamage) : damage;
    if (toxin == HitToxin::Poison) return resists ? 0 : scaled(GetAssassinSelfPoisonResistanceMultiplier());
    return damage;
}

void Conditions::ApplyPlayerMedicineHealing(float baseHealAmount) {
    HeroVitals& vitals = *_state.Vitals;
    HeroStatus& status = *_state.Status;
    if (baseHealAmount <= 0 || !vitals.PlayerAlive) return;
    const bool wounded = status.PlayerWoundTimer > kConditionActiveAbove;
    vitals.Heal(status.Conducted(baseHealAmount) * (wounded ? kWoundedHealFactor : 1));
    // Tested after the heal and strictly above the limit: with 1000 maximum health the flag is
    // cleared once health exceeds 320.
    if (vitals.PlayerHp > kIronWallRearmHpFraction * vitals.PlayerMaxHp)
        status.IronWallVfxBrokenByHit = false;
}

void Conditions::TickPlayerMedicinesAndDebuffs(float dt) {
    TickItemCooldowns(dt);
    // Cooldowns have already run by this point, so they also recover while the hero is dead.
    if (!IsHeroInPlay()) return;

    HeroStatus& status = *_state.Status;
    CountDown(status.PlayerPoisonResistTimer, dt);
    CountDown(status.PlayerSlowTimer, dt);
    CountDown(status.PlayerWoundTimer, dt);
    HeroBuffs& buffs = _actors.Buffs();
    if (CountDown(status.PlayerConcussBlindTimer, dt)) buffs.EndCondition(HeroCondition::Concussion);
    if (CountDown(status.PlayerMagneticSlowTimer, dt)) buffs.EndCondition(HeroCondition::MagneticSlow);
    // Has to come before Tick(kPoison), so that resisted poison is ended before its next damage is
    // considered.
    if (status.PlayerPoisonTimer > 0 && status.PlayerPoisonResistTimer > kConditionActiveAbove)
        buffs.EndCondition(HeroCondition::Poison);
    Tick(kPoison, dt);
    Tick(kBurn, dt);
    TickMedicineHeals(dt);
}

void Conditions::TickItemCooldowns(float dt) {
    eng::OrderedMap<float>& cooldowns = _state.Status->MedicineCooldownByRes;
    // The finished ids are collected first because erasing from the map inside the loop could
    // upset the iteration. The slots are synced after the erasing, so they see the final map.
    std::vector<std::string> ready;
    for (auto& [itemId, seconds] : cooldowns) {
        seconds -= dt;
        if (seconds <= 0.001f) ready.push_back(itemId);
    }
    for (const std::string& itemId : ready) cooldowns.erase(itemId);
    _actors.Cooldowns().SyncBattleItemSlotCooldownsFromMap();
}

void Conditions::Tick(const Affliction& kind, float dt) {
    float& timer = (*_state.Status).*kind.Timer;
    DamageOverTime& ticks = (*_state.Status).*kind.Ticks;
    if (timer <= 0) return;
    CountDown(timer, dt);
    ticks.TickAccum += dt;
    // Poison of 6 seconds that starts with an empty TickAccum hurts at about 2, 4 and 6 seconds.
    // The full TickSeconds is taken off even when the slack lets a tick come early, so the small
    // debt carries over and the rhythm doesn't drift. A long frame can pay several ticks, and the
    // loop stops if one of them kills the hero.
    while (ticks.TickAccum >= kind.TickSeconds - kTickSlack && _state.Vitals->PlayerAlive) {
        ticks.TickAccum -= kind.TickSeconds;
        _damage.ApplyDamageToPlayer(std::max(ticks.DmgPerTick, kMinTickDamage), ticks.Attacker, kind.KillIcon,
                                    std::nullopt, ticks.AttackerBot);
    }
    // Ends the condition after the loop, so a tick due in the last frame still finds its damage
    // and attacker.
    if (timer <= 0) _actors.Buffs().EndCondition(kind.Condition);
}

void Conditions::TickMedicineHeals(float dt) {
    std::vector<ActiveMedicineHealOverTime>& heals = _state.Status->ActiveMedicineHeals;
    for (ActiveMedicineHealOverTime& heal : heals) {
        heal.AccumSec += dt;
        // A long frame catches up: with an interval of 1, 2.5 seconds gathered and 2 ticks left,
        // it heals twice. If damage has just killed the hero, the ticks are used up without
        // healing.
        for (; heal.AccumSec >= heal.IntervalSec && heal.TicksLeft >= 1; --heal.TicksLeft) {
            heal.AccumSec -= heal.IntervalSec;
            ApplyPlayerMedicineHealing(static_cast<float>(heal.Amount));
        }
    }
    // Spent heals are removed only after the loop, as erasing inside it would invalidate the
    // iteration.
    std::erase_if(heals, [](const ActiveMedicineHealOverTime& heal) { return heal.TicksLeft < 1; });
}

} // namespace lumivex
