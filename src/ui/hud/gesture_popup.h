#pragma once

#include "ui/hud/hud_widgets.h"

namespace lumivex {
class MobileUIManager;
struct OfficialGestureOption;
} // namespace lumivex

namespace lumivex::hud {

/// The grid of gestures, for the battle's hero or the lobby's. It is rebuilt each time it opens.
class GesturePopup {
public:
    explicit GesturePopup(MobileUIManager& ui) : _ui(ui) {}

    void ToggleOriginalGesturePopup();
    void OpenOriginalGesturePopup();
    void CloseOriginalGesturePopup();
    /// None while it is closed.
    ObjectRef Root() const { return _overlay; }

private:
    void AddGestureButton(eng::Object& box, const OfficialGestureOption& gesture, const Placement& placement);
    void Play(const OfficialGestureOption& gesture);

    MobileUIManager& _ui;
    ObjectRef _overlay;
};

} // namespace lumivex::hud
