/*
 * Shows the active weapon in a round dial with an ammunition arc, and smaller discs around it for
 * the weapon slots. Taps only call the two callbacks; the wheel changes when SyncWeapons reads the
 * loadout for icons and highlight, and when Update takes a WeaponReadout for count and arc. Build
 * has to run before either.
 */
#include "ui/hud/weapon_wheel.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "models/item_icons.h"
#include "ui/hud/weapon_readout.h"
#include "ui/palette.h"
#include "ui/sprites/circular_hud.h"
#include "ui/widgets/widget_factory.h"

namespace lumivex::hud {

void WeaponWheel::Build(eng::Object& panel, const std::function<void()>& cycleWeapon,
                        const std::function<void(int)>& selectWeapon) {
    constexpr auto kNoTransition = eng::Button::Transition::None;
    // Disc i stands for weapon slot i, in the callback and in SyncWeapons alike, so this order and
    // the slots' order belong together. The list needs an entry for each element of _satellites.
    constexpr glm::vec2 kSatellites[] = {{-64, 24}, {0, 68}, {64, 24}};
    const SpriteRef ring = GetV48FrostedCircleButtonSprite(false);
    _root = AddGroup("CircularWeaponWheelHud", &panel, At(kTopRight, {-318, -138}, {132, 132}));
    MakeGuardedButton(
        *AddImage("WheelDisc", _root, {}, {0.08f, 0.1f, 0.14f, 0.62f}, GetV48MinimapCircleMaskSprite()),
        cycleWeapon, kNoTransition);
    AddHudIcon("WheelRim", _root, {}, ring, kWhite.withAlpha(0.78f));
    _ammoArc = AddFill("WheelAmmoArc", _root, {},
                       {{1, 0.76f, 0.18f, 0.96f}, ring, eng::Image::Fill::CounterClockwise});
    _activeIcon = AddHudIcon("ActiveGunIcon", _root, {0.18f, 0.24f, 0.84f, 0.84f}, nullptr);
    _ammo = AddText("WheelAmmoTxt", _root, {0.18f, 0.1f, 0.76f, 0.36f}, "30",
                    {.Size = 16, .Align = eng::Align::LowerLeft});
    AddOutline(&_ammo.Widget().object(), {0.03f, 0.05f, 0.08f, 0.92f}, 1.3f);
    for (int i = 0; i < std::ssize(_satellites); ++i) {
        Satellite& satellite = _satellites[i];
        satellite.Disc = AddHudIcon(eng::format("CircWpnSat_{0}", i), _root,
                                    At(kCenter, kSatellites[i], {44, 44}), ring, {0.1f, 0.12f, 0.16f, 0.82f});
        // Copies the callback and the index, since the loop variable is gone by the time of a tap
        // and the caller's function may be too.
        MakeGuardedButton(
            *satellite.Disc, [selectWeapon, i] { selectWeapon(i); }, kNoTransition);
        satellite.Icon = AddHudIcon("Ic", ObjectOf(satellite.Disc), {0.12f, 0.14f, 0.88f, 0.86f}, nullptr);
    }
    // Starts hidden, and Update does nothing until the root is activated.
    _root->setActive(false);
}

void WeaponWheel::SyncWeapons(const BattleState& state) {
    for (int i = 0; i < std::ssize(_satellites); ++i) {
        const Satellite& satellite = _satellites[i];
        const SpriteRef icon = ResolveWeaponIconSprite(state.Loadout->WeaponSlots[i].ModelId);
        const bool active = i == state.Loadout->ActiveWeaponSlot;
        SetIcon(satellite.Icon, icon);
        satellite.Icon->setColor(active ? ColGold : Color(0.92f, 0.95f, 1, 0.85f));
        satellite.Disc->setColor(active ? Color(0.32f, 0.24f, 0.08f, 0.95f)
                                        : Color(0.1f, 0.12f, 0.16f, 0.78f));
        // If the active slot matches no disc, the middle keeps its previous icon.
        if (active) SetIcon(_activeIcon, icon);
    }
}

void WeaponWheel::Update(const WeaponReadout& weapon) {
    if (!_root->active()) return;
    if (weapon.InfiniteAmmo)
        _ammo.Set("∞");
    else
        _ammo.Format("{0}", weapon.Ammo);
    // Follows the reload while there is one, else the ammunition; an infinite weapon that is not
    // reloading gives 1, a full ring.
    _ammoArc->setFillAmount(weapon.Gauge());
}

} // namespace lumivex::hud
