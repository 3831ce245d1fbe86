#pragma once

#include "engine/object.h"

namespace lumivex {

/// The floating island under the showroom hero.
class Pedestal {
public:
    /// Replaces an earlier pedestal under `root`. Reads the stored seasonal preference.
    void BuildChibiShowroomPedestal(eng::Object& root);
    void SetVisible(bool visible);

    bool IsChristmasShowroomTheme() const { return _christmasShowroomTheme; }
    /// Recolours the existing pedestal: snow or grass.
    void ApplyChristmasShowroomTheme(bool enabled);

private:
    eng::Ref<eng::Object> _pedestalShadowGo;
    bool _christmasShowroomTheme = true;
};

} // namespace lumivex
