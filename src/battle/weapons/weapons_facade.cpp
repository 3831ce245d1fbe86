/*
 * Builds the local hero's weapon features in one hidden struct and hands out references to them.
 * The features share the battle state and get the lower facades, or parts of them, through their
 * constructors. Firing comes last and uses most of the others.
 */
#include "battle/weapons/weapons_facade.h"

#include "battle/actors/actors_facade.h"
#include "battle/combat/combat_facade.h"
#include "battle/effects/effects_facade.h"
#include "battle/ordnance/ordnance_facade.h"
#include "battle/view/view_facade.h"
#include "battle/weapons/dash.h"
#include "battle/weapons/firing.h"
#include "battle/weapons/hitscan.h"
#include "battle/weapons/launch.h"
#include "battle/weapons/melee_contacts.h"
#include "battle/weapons/recoil.h"
#include "battle/weapons/sprayer.h"
#include "battle/weapons/weapon_slots.h"

namespace lumivex {

/// Each feature may use those before it.
struct WeaponsFacade::Features {
    Features(BattleState& state, const Lower& lower)
        : recoil(state, lower.View.Sights()), melee(state, lower.Effects.Fx(), lower.Combat.ToActors()),
          slots(state, {lower.Effects, lower.View.Sights(), lower.Showroom, lower.Actors.Hands(), melee}),
          hitscan(state, {lower.Effects, lower.View.Sights(), lower.Combat, lower.Ordnance.Placed()}),
          dash(state, lower.Effects, lower.Combat.ToActors()),
          launch(state, {lower.Effects, lower.View.Targeting(), lower.Ordnance, melee}),
          sprayer(state, {lower.Effects.Fx(), lower.View.Targeting(), lower.Combat.ToActors(),
                          lower.Ordnance.Placed()}),
          firing(state,
                 {lower.Effects, lower.View, lower.Actors, recoil, slots, hitscan, dash, launch, sprayer}) {}

    // Members are built in this order, whatever the initialiser list says. The slots and launch
    // take a reference to melee, and firing takes several more, so a feature must stay below those
    // it uses. Destruction runs in reverse.
    Recoil recoil;
    MeleeContacts melee;
    WeaponSlots slots;
    Hitscan hitscan;
    Dash dash;
    Launch launch;
    Sprayer sprayer;
    Firing firing;
};

WeaponsFacade::WeaponsFacade(BattleState& state, const Lower& lower)
    : _features(std::make_unique<Features>(state, lower)) {}
// It is defined here because the unique_ptr needs the complete Features type to delete it, and the
// header only declares that type.
WeaponsFacade::~WeaponsFacade() = default;

Recoil& WeaponsFacade::Kick() { return _features->recoil; }
MeleeContacts& WeaponsFacade::Melee() { return _features->melee; }
WeaponSlots& WeaponsFacade::Slots() { return _features->slots; }
Hitscan& WeaponsFacade::Bullets() { return _features->hitscan; }
Dash& WeaponsFacade::Spurt() { return _features->dash; }
Firing& WeaponsFacade::Trigger() { return _features->firing; }

// An open swing would otherwise be ticked on into the next match.
void WeaponsFacade::ResetForMatch() { _features->melee.CancelSwing(); }

} // namespace lumivex
