/*
 * Builds the combat features once, wired to each other and to the lower facades, and hands out
 * references that last as long as the facade.
 */
#include "battle/combat/combat_facade.h"

#include "battle/combat/actor_damage.h"
#include "battle/combat/actor_death.h"
#include "battle/combat/conditions.h"
#include "battle/combat/hero_damage.h"
#include "battle/combat/kill_credit.h"
#include "battle/combat/match_end.h"
#include "battle/combat/shield_break.h"
#include "battle/combat/tutorial_targets.h"

namespace lumivex {

/// Each feature may use those before it.
struct CombatFacade::Features {
    // C++ builds members in the order of their declarations below, not of this list. A feature
    // that takes another by reference therefore has to be declared after it: death needs end and
    // credit, toActors needs death, barrier needs toActors, and toHero needs barrier.
    Features(BattleState& state, const Lower& lower)
        : end(state, lower.Effects, lower.View), targets(state, lower.Effects), credit(state, lower.Actors),
          death(state, {lower.Effects, lower.Actors, end, credit}), toActors(state, lower.Effects, death),
          barrier(state, lower.Effects, toActors),
          toHero(state, {lower.Effects, lower.View, lower.Actors, end, barrier}),
          conditions(state, lower.Effects, lower.Actors, toHero) {}

    MatchEnd end;
    TutorialTargets targets;
    KillCredit credit;
    ActorDeath death;
    ActorDamage toActors;
    ShieldBreak barrier;
    HeroDamage toHero;
    Conditions conditions;
};

CombatFacade::CombatFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// Defined here, where Features is complete, because unique_ptr needs the full type to delete it.
CombatFacade::~CombatFacade() = default;

MatchEnd& CombatFacade::End() { return _features->end; }
TutorialTargets& CombatFacade::Targets() { return _features->targets; }
KillCredit& CombatFacade::Credit() { return _features->credit; }
ActorDamage& CombatFacade::ToActors() { return _features->toActors; }
ShieldBreak& CombatFacade::Barrier() { return _features->barrier; }
HeroDamage& CombatFacade::ToHero() { return _features->toHero; }
Conditions& CombatFacade::HeroConditions() { return _features->conditions; }

} // namespace lumivex
