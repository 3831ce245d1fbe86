#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class CombatFacade;
class EffectsFacade;
class OrdnanceFacade;
class ShowroomFacade;
class SkillsFacade;
class ViewFacade;
class WeaponsFacade;

/// The rules and objectives of the game modes.
class ModesFacade {
public:
    /// The folders before this one.
    struct Lower {
        EffectsFacade& Effects;
        ViewFacade& View;
        ShowroomFacade& Showroom;
        ActorsFacade& Actors;
        CombatFacade& Combat;
        OrdnanceFacade& Ordnance;
        WeaponsFacade& Weapons;
        SkillsFacade& Skills;
    };

    ModesFacade(BattleState& state, const Lower& lower);
    ~ModesFacade();

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
