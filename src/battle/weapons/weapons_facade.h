#pragma once

#include <memory>

namespace lumivex {

struct BattleState;
class ActorsFacade;
class CombatFacade;
class EffectsFacade;
class OrdnanceFacade;
class ShowroomFacade;
class ViewFacade;

class Dash;
class Firing;
class Hitscan;
class MeleeContacts;
class Recoil;
class WeaponSlots;

/// The local hero's weapons.
class WeaponsFacade {
public:
    /// The folders before this one that it uses.
    struct Lower {
        EffectsFacade& Effects;
        ViewFacade& View;
        ShowroomFacade& Showroom;
        ActorsFacade& Actors;
        CombatFacade& Combat;
        OrdnanceFacade& Ordnance;
    };

    WeaponsFacade(BattleState& state, const Lower& lower);
    ~WeaponsFacade();

    Recoil& Kick();         ///< recoil.h
    MeleeContacts& Melee(); ///< melee_contacts.h
    WeaponSlots& Slots();   ///< weapon_slots.h
    Hitscan& Bullets();     ///< hitscan.h
    Dash& Spurt();          ///< dash.h
    Firing& Trigger();      ///< firing.h

    /// Forgets what the features keep of the last match. The shared records are reset by the match start.
    void ResetForMatch();

private:
    struct Features;
    std::unique_ptr<Features> _features;
};

} // namespace lumivex
