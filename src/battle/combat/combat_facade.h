#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class EffectsFacade;
class ViewFacade;

class ActorDamage;
class Conditions;
class HeroDamage;
class KillCredit;
class MatchEnd;
class ShieldBreak;
class TutorialTargets;

/// Damage to actors and to the hero, deaths, and the end of the match.
class CombatFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        EffectsFacade& Effects;
        ViewFacade& View;
        ActorsFacade& Actors;
    };

    CombatFacade(BattleState& state, const Lower& lower);
    ~CombatFacade();

    MatchEnd& End();
    TutorialTargets& Targets();
    KillCredit& Credit();
    ActorDamage& ToActors();
    ShieldBreak& Barrier();
    HeroDamage& ToHero();
    Conditions& HeroConditions();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
