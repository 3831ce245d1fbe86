#pragma once

namespace lumivex {

struct BattleState;
struct BotActor;
struct BotStep;
class ActorFactory;
class CombatFacade;
class EffectsFacade;

/// The whole behaviour of a mutant: its skill, the chase, the claw and the infection of survivors.
class MutantClaws {
public:
    MutantClaws(BattleState& state, EffectsFacade& effects, ActorFactory& factory, CombatFacade& combat)
        : _state(state), _effects(effects), _factory(factory), _combat(combat) {}

    void UpdateAuthenticMutantClawCombatAndSkills(BotStep& step, bool wayIsFree);

private:
    void UseArchetypeSkill(BotActor& mutant);
    void Chase(BotStep& step);
    void Claw(const BotStep& step);
    void Infect(BotActor& mutant, BotActor& survivor);

    BattleState& _state;
    EffectsFacade& _effects;
    ActorFactory& _factory;
    CombatFacade& _combat;
};

} // namespace lumivex
