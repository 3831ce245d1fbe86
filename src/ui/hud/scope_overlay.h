#pragma once

#include "ui/hud/hud_frame.h"
#include "ui/hud/hud_label.h"

#include <string_view>

namespace lumivex::hud {

/// The view through an optical scope, and the range marks of thrown and lobbed weapons.
class ScopeOverlay {
public:
    void Build(eng::Object& panel);
    void UpdateScope(const Frame& frame);
    void UpdateArcSight(const Frame& frame);
    /// `center` is the middle of the screen as an anchor of the panel.
    void AlignTo(const glm::vec2& center);
    eng::Object& Root() const { return *_root; }

private:
    void BuildArcSight(eng::Object& panel);
    void ShowLens(std::string_view path);

    ObjectRef _root, _arcSight;
    ImageRef _lens, _bezel, _centerDot;
    Label _zoomLabel;
    std::string_view _lensPath;
};

} // namespace lumivex::hud
