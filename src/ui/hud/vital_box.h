#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

namespace lumivex {
class HudControlRegistry;
}

namespace lumivex::hud {

struct WeaponReadout;

/// Fills the image to the hero's health fraction, in red, amber or green.
void ShowHealth(eng::Image& gauge, const BattleState& state);

/// Health, shield and the thin reload bar above the hotbar.
class VitalBox {
public:
    void Build(eng::Object& panel, HudControlRegistry& controls);
    void UpdateHealth(const BattleState& state);
    void UpdateShield(const Frame& frame);
    void UpdateReload(const WeaponReadout& weapon);
    eng::Object& Root() const { return *_root; }

private:
    ObjectRef _root, _shieldWell;
    ImageRef _healthFill, _shieldFill, _reloadFill;
    ArchiveIcon _shieldIcon;
    Label _healthText, _shieldText;
};

} // namespace lumivex::hud
