#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

namespace lumivex::hud {

/// The prompt of the tutorial's current step, and an arrow above the control that it asks for.
class TutorialBanner {
public:
    void Build(eng::Object& panel);
    void Update(const BattleState& state);
    bool IsShown() const { return _banner->active(); }

private:
    ObjectRef _banner;
    Label _prompt;
    ImageRef _arrow;
};

} // namespace lumivex::hud
