#pragma once

#include "ui/hud/control_registry.h"
#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

namespace lumivex::hud {

/// The prompt of the tutorial's current step, and an arrow above the control or chest that it asks for.
class TutorialBanner {
public:
    explicit TutorialBanner(const HudControlRegistry& controls) : _controls(controls) {}

    void Build(eng::Object& panel);
    void Update(const BattleState& state);
    bool IsShown() const { return _banner->active(); }

private:
    /// In units from the panel's middle.
    glm::vec2 ArrowPosition(const BattleState& state) const;
    glm::vec2 Above(const eng::Rectangle& control) const;
    glm::vec2 Above(const eng::Object& thing, const BattleState& state) const;

    const HudControlRegistry& _controls;
    ObjectRef _banner;
    Label _prompt;
    ImageRef _arrow;
};

} // namespace lumivex::hud
