#pragma once

#include "content/weapon_class.h"

namespace lumivex {

struct BattleState;
class OrdnanceFacade;
class SkillsFacade;
class ViewFacade;
class WeaponsFacade;

/// Turns the action buttons and keys into weapon switches, reloads, skills, items, detonations and shots.
class ActionInput {
public:
    struct Dependencies {
        ViewFacade& View;
        OrdnanceFacade& Ordnance;
        WeaponsFacade& Weapons;
        SkillsFacade& Skills;
    };
    ActionInput(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    void HandleWeaponSelection();
    void HandleZoomRequest();
    /// Last in the frame, so that shots leave from where the hero now stands.
    void HandleActions(float dt);

private:
    struct Trigger {
        bool held = false;
        bool pressed = false, released = false; ///< in this frame
    };

    void HandleRequests();
    Trigger ReadTrigger();
    void StopContinuousFire();
    void HandleDetonation(Trigger& trigger);
    void HandleSniperHold(const Trigger& trigger, float dt);
    void HandleFire(const Trigger& trigger, float dt);
    bool IsAutoFireDue();
    bool IsBesideObjective() const;
    bool Holds(WeaponClass weaponClass) const;

    BattleState& _state;
    Dependencies _uses;
    bool _suppressFireUntilRelease = false;
};

} // namespace lumivex
