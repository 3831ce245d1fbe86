/*
 * Decides which sight the active weapon shows while aiming, and switches the hero's renderers off
 * and on. The overlay is worked out anew at each call from battle, aim toggle, wing flight and
 * weapon class. Hiding keeps state instead: a flag in the shared aim state and a list of the
 * renderers involved, which must change together.
 */
#include "battle/view/scope.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_status.h"
#include "battle/state/match_progress.h"
#include "battle/state/touch_input.h"
#include "content/weapon_class.h"
#include "engine/render.h"
#include "engine/text.h"

#include <array>
#include <string>
#include <string_view>
#include <utility>

namespace lumivex {

namespace {

using Mode = WeaponScopeOverlayMode;

Mode OverlayOf(WeaponClass weapon) {
    using enum WeaponClass;
    switch (weapon) {
    case SniperRifle:
        return Mode::SniperOptical;
    case Crossbow:
    case Bow:
        return Mode::CrossbowOptical;
    case GrenadeLauncher:
    case Grenade:
        return Mode::GrenadeArcSight;
    case MachineGun:
        return Mode::HeavyBraceSight;
    case Shield:
        return Mode::ShieldGuard;
    default:
        // Any weapon class not listed above gets the reflex sight, including one added later.
        return Mode::ReflexSight;
    }
}

} // namespace

bool IsAimedWeapon(const WeaponSlotDef& weapon) {
    return !TraitsOf(weapon.WeaponClass).IsMelee && weapon.WeaponClass != WeaponClass::Grenade;
}

WeaponScopeOverlayMode Scope::ScopeOverlayMode() const {
    if (!IsAimingDownSightsOrScoped() || _state.Motion->Wing.IsWingFlying) return Mode::None;
    return OverlayOf(_state.Loadout->ActiveWeapon().WeaponClass);
}

bool Scope::IsUsingOpticalScope() const {
    const Mode mode = ScopeOverlayMode();
    return mode == Mode::SniperOptical || mode == Mode::CrossbowOptical;
}

bool Scope::IsAimingDownSightsOrScoped() const { return _state.Match->InBattle && _state.Input->AimToggled; }

void Scope::SetPlayerScopeHidden(bool hide) {
    const HeroBody& body = *_state.Body;
    // Without this return, a second hide would find the renderers already disabled and replace the
    // list with an empty one, and showing would then bring nothing back.
    if (hide == _state.Aim->PlayerHiddenForScope || !body.PlayerGo) return;
    _state.Aim->PlayerHiddenForScope = hide;

    if (hide) {
        _hiddenRenderers = body.PlayerGo->getAllInSubtree<eng::Renderer>(true);
        // Renderers that were already off leave the list, so showing the hero does not switch them
        // on.
        std::erase_if(_hiddenRenderers, [](const auto& renderer) { return !renderer->enabled(); });
    }
    for (const eng::Ref<eng::Renderer>& renderer : _hiddenRenderers) {
        if (renderer) renderer->setEnabled(!hide);
    }
    if (!hide) _hiddenRenderers.clear();
    // Stealth keeps the pet away until it ends.
    if (body.BattlePet) body.BattlePet->setActive(!hide && !_state.Status->IsPlayerStealthApplied);
}

void Scope::CancelAim() {
    _state.Aim->SniperHoldAimActive = false;
    _state.Aim->SniperHighZoom = false;
    _state.Input->AimToggled = false;
    // This comes last but does not depend on the flags above; it does nothing if the hero is not
    // hidden.
    SetPlayerScopeHidden(false);
}

} // namespace lumivex
