#pragma once

#include "battle/state/actor_ref.h"

#include <optional>
#include <string_view>

namespace lumivex {

class ActorsFacade;
class EffectsFacade;
class HeroDamage;
struct BattleState;
enum class HitToxin;

/// Poison, burning, slow and wounds on the local hero, and the medicines that heal it over time.
class Conditions {
public:
    Conditions(BattleState& state, EffectsFacade& effects, ActorsFacade& actors, HeroDamage& damage)
        : _state(state), _effects(effects), _actors(actors), _damage(damage) {}

    // The longer time and the stronger tick stay. A dead or protected hero catches nothing.
    // `HeroBuffs::EndCondition` ends them.
    void InflictPlayerPoison(float durationSec, int dmgPerTick, std::string_view attacker,
                             const ActorRef& attackerBot = {});
    void InflictPlayerBurn(float durationSec, int dmgPerTick, std::string_view attacker,
                           const ActorRef& attackerBot = {});
    void InflictPlayerSlow(float durationSec);
    void InflictPlayerWound(float durationSec);

    float GetAssassinSelfPoisonResistanceMultiplier() const;
    /// What the hero's resistance leaves of a hit of gas, or of the poison that another client counts.
    int AfterPoisonResistance(int damage, std::optional<HitToxin> toxin) const;
    /// Raised by conduction, lowered by a wound.
    void ApplyPlayerMedicineHealing(float baseHealAmount);

    /// Item cooldowns always run; conditions and heals only while the hero lives.
    void TickPlayerMedicinesAndDebuffs(float dt);

private:
    struct Affliction;

    bool IsHeroInPlay() const;
    bool CanInflict(float durationSec) const;
    void Inflict(const Affliction& kind, float durationSec, int dmgPerTick, std::string_view attacker,
                 const ActorRef& attackerBot);
    void Tick(const Affliction& kind, float dt);
    void TickItemCooldowns(float dt);
    void TickMedicineHeals(float dt);

    static const Affliction kPoison, kBurn;

    BattleState& _state;
    EffectsFacade& _effects;
    ActorsFacade& _actors;
    HeroDamage& _damage;
};

} // namespace lumivex
