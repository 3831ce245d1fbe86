/*
 * Draws the hero's health, shield and reload progress as slanted bars at the bottom of the screen.
 * Build creates the widgets once and registers the box as a control; after that the three update
 * methods can run in any order, since each touches only its own bar. Health comes from the
 * battle's vitals, the shield row from vitals, buffs or scope mode, and the reload bar from a
 * ready WeaponReadout.
 */
#include "ui/hud/vital_box.h"

#include "battle/actors/actors_facade.h"
#include "battle/actors/hero_buffs.h"
#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_vitals.h"
#include "battle/view/scope.h"
#include "ui/hud/control_registry.h"
#include "ui/hud/weapon_readout.h"
#include "ui/palette.h"
#include "ui/sprites/reticle_and_bars.h"
#include "ui/sprites/silhouettes.h"

#include <algorithm>

namespace lumivex::hud {

using eng::Align;

namespace {

constexpr Color kHealthy{0.22f, 0.9f, 0.2f}, kHurt{0.98f, 0.68f, 0.14f}, kCritical{0.95f, 0.22f, 0.24f};
constexpr std::string_view kShieldIcon = "ui/skinf/lobby/shield.tga";

} // namespace

void ShowHealth(eng::Image& gauge, const BattleState& state) {
    // The floor of 1 avoids a division by zero when the maximum is 0. Of 2600 health, 700 gives
    // 0.27 and red, 1300 gives 0.5 and amber, 1400 gives 0.54 and green.
    const float ratio = state.Vitals->PlayerHp / std::max(state.Vitals->PlayerMaxHp, 1.0f);
    gauge.setFillAmount(ratio);
    gauge.setColor(ratio < 0.28f ? kCritical : ratio < 0.52f ? kHurt : kHealthy);
}

void VitalBox::Build(eng::Object& panel, HudControlRegistry& controls) {
    // Anchor and pivot are both bottom centre, so y is the height of a widget's lower edge: health
    // fills 0 to 25, the shield 27 to 48, and the reload bar -4 to 0.
    const auto fromBottom = [](glm::vec2 position, glm::vec2 size) {
        return At(kBottomCenter, position, size, kBottomCenter);
    };
    const SpriteRef track = GetV48SkewedParallelogramSprite(true),
                    fill = GetV48SkewedParallelogramSprite(false);
    _root = AddGroup("VitalBox", &panel, fromBottom({0, 82}, {218, 52}));
    controls.RegisterHudControl("vital", _root->rectangle());

    eng::Object* health =
        ObjectOf(AddImage("HpTrackWell", _root, fromBottom({0, 0}, {214, 25}), kWhite, track));
    _healthFill = AddFill("HpFill", health, {0.012f, 0.08f, 0.988f, 0.92f}, {kHealthy, fill});
    AddHudIcon("HeartIc", health, {0.055f, 0.16f, 0.155f, 0.84f}, GetV48ActionSilhouetteSprite("heart"));
    _healthText = AddText("HpTxt", health, {0.172f, 0.02f, 0.88f, 0.98f}, "2600",
                          {.Size = 14, .Align = Align::MiddleLeft});

    _shieldWell =
        ObjectOf(Hidden(AddImage("ShieldTrackWell", _root, fromBottom({8, 27}, {214, 21}), kWhite, track)));
    _shieldFill = AddFill("ShFill", _shieldWell, {0.015f, 0.1f, 0.985f, 0.9f},
                          {.Tint = ColCyan, .Sprite = fill, .Amount = 0});
    _shieldIcon = ArchiveIcon(AddHudIcon("ShIcon", _shieldWell, {0.06f, 0.14f, 0.16f, 0.86f}, nullptr));
    _shieldIcon.Set(kShieldIcon);
    _shieldText = AddText("ShTxt", _shieldWell, {0.18f, 0.04f, 0.94f, 0.96f}, "",
                          {.Size = 11, .Align = Align::MiddleLeft, .FitMin = 8, .FitMax = 11});

    _reloadFill = Hidden(AddFill("ReloadFill", _root, fromBottom({0, -4}, {210, 4}), {ColGold, fill}));
}

void VitalBox::UpdateHealth(const BattleState& state) {
    ShowHealth(*_healthFill, state);
    // Rounded up, so 0.4 health left reads 1 and not 0.
    _healthText.Format("{0}", Ceiling(state.Vitals->PlayerHp));
}

void VitalBox::UpdateShield(const Frame& frame) {
    const HeroVitals& vitals = *frame.State.Vitals;
    const HeroBuffs& buffs = frame.Battle.Actors().Buffs();
    // Sets everything but the text, so each branch that calls it must write _shieldText itself.
    const auto show = [&](float amount, const Color& fill, std::string_view icon, const Color& ink) {
        _shieldWell->setActive(true);
        _shieldFill->setFillAmount(amount);
        _shieldFill->setColor(fill);
        _shieldIcon.Set(icon, kShieldIcon);
        _shieldText.SetColor(ink);
    };
    // The first match wins: shield points, then armour, then the guard stance. A remainder of 1 or
    // less counts as no shield.
    if (vitals.PlayerShield > 1) {
        show(vitals.PlayerShield / std::max(vitals.PlayerMaxShield, 1.0f), ColCyan, kShieldIcon, kWhite);
        _shieldText.Format("Khiên {0}", Ceiling(vitals.PlayerShield));
    } else if (buffs.IsIronWallArmorActive()) {
        // Armour and guard show a percentage in the text, not a remaining amount, so their bar
        // stays full.
        show(1, {0.95f, 0.68f, 0.14f, 0.96f}, "ui/skinf/lobby/defenseup.tga", {1, 0.95f, 0.72f});
        _shieldText.Format("Giáp -{0}%", buffs.ActiveIronWallReductionPct());
    } else if (frame.Sight == WeaponScopeOverlayMode::ShieldGuard) {
        show(1, {0.24f, 0.74f, 0.98f, 0.92f}, kShieldIcon, kWhite);
        _shieldText.Set("Đỡ -45%");
    } else {
        _shieldWell->setActive(false);
    }
}

void VitalBox::UpdateReload(const WeaponReadout& weapon) {
    Show(_reloadFill, weapon.Reloading);
    _reloadFill->setFillAmount(weapon.ReloadProgress);
}

} // namespace lumivex::hud
