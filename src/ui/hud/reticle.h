#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_widgets.h"

namespace lumivex::hud {

struct WeaponReadout;

/// The crosshair between an arc for health and one for ammunition, with the reload banner below.
class Reticle {
public:
    void Build(eng::Object& panel);
    void UpdateArcs(const BattleState& state, const WeaponReadout& weapon);
    void UpdateReloadBanner(const Frame& frame, const WeaponReadout& weapon, bool scoreboardShown);
    void UpdateCrosshair(const Frame& frame);
    /// `center` is the middle of the screen as an anchor of the panel.
    void AlignTo(const glm::vec2& center);

private:
    void BuildReloadBanner();

    ObjectRef _arcs, _reloadBanner;
    ImageRef _healthArc, _ammoArc, _reloadFill, _crosshair;
};

} // namespace lumivex::hud
