#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class EffectsFacade;
class ShowroomFacade;
class ViewFacade;

/// Damage to actors and to the hero, deaths, and the end of the match.
class CombatFacade {
public:
    /// The folders before this one.
    struct Lower {
        EffectsFacade& Effects;
        ViewFacade& View;
        ShowroomFacade& Showroom;
        ActorsFacade& Actors;
    };

    CombatFacade(BattleState& state, const Lower& lower);
    ~CombatFacade();

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
