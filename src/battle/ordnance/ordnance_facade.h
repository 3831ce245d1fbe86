#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class CombatFacade;
class EffectsFacade;
class ShowroomFacade;
class ViewFacade;

/// What flies, sticks, explodes or stays on the field.
class OrdnanceFacade {
public:
    /// The folders before this one.
    struct Lower {
        EffectsFacade& Effects;
        ViewFacade& View;
        ShowroomFacade& Showroom;
        ActorsFacade& Actors;
        CombatFacade& Combat;
    };

    OrdnanceFacade(BattleState& state, const Lower& lower);
    ~OrdnanceFacade();

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
