#pragma once

#include "content/teams.h"

namespace eng {
class Object;
}

namespace lumivex {

struct BattleState;
struct BotActor;
struct SkillAction;
class EffectsFacade;

struct SkillCaster {
    const eng::Object& Root;
    BattleTeam Team = BattleTeam::Local;
    bool IsRemote = false;
};
SkillCaster HeroAsCaster(const BattleState& state);

/// What a player's skills do to the actors around him; what they do to himself is left to the caller. His own
/// client tells the other players what becomes of them. The bots belong to the host, so every client repeats
/// here what remote players do to them: the host for good, the others until its next snapshot.
class AreaSkills {
public:
    AreaSkills(BattleState& state, EffectsFacade& effects) : _state(state), _effects(effects) {}

    void Cure(const SkillCaster& caster, float heal);
    void Shield(const SkillCaster& caster, float points);
    void SpeedUp(const SkillCaster& caster, float seconds);
    void TransferLife(BotActor& ally, float heal);
    void Regenerate(const SkillCaster& caster, int level);
    /// Pushes enemies away and interrupts their fire. Returns their number.
    int Push(const SkillCaster& caster, int level);

    /// Who gets the hero's life transfer: the ally with the smallest fraction of his health left. Null
    /// without one.
    BotActor* FindWeakestAlly() const;

    /// The `Detail` with which the hero's cast is announced.
    int DetailOf(int skillId) const;
    /// The cast of a remote player. A skill that acts on nobody else does nothing.
    void Repeat(const BotActor& caster, const SkillAction& cast);

private:
    void PushBack(const SkillCaster& caster, BotActor& enemy, float distance, int level);

    BattleState& _state;
    EffectsFacade& _effects;
};

// The strength of skills by their level.

float CureHeal(int level);
float ShieldPoints(int level, float casterMaxHp);
float SpeedBoostSeconds(int level);
/// What the caster of a life transfer pays, and what the ally gets.
float TransferCost(float casterMaxHp);
float TransferHeal(int level, float casterMaxHp);

} // namespace lumivex
