#pragma once

#include "engine/ui_events.h"

#include <functional>

namespace lumivex {

/// Lets the player select a HUD control and drag it to a new position.
class HudDragHandleWidget final : public eng::Component, public eng::HandlesDown, public eng::HandlesDrag {
public:
    eng::Ref<eng::Canvas> RootCanvas;
    std::function<void()> OnSelect;
    /// In canvas units, since the last call.
    std::function<void(const glm::vec2&)> OnDraggedDelta;

    void pointerDown(eng::PointerEvent&) override {
        if (OnSelect) OnSelect();
    }
    void drag(eng::PointerEvent& event) override {
        constexpr float kMinScale = 0.25f;
        const float scale = RootCanvas ? std::max(RootCanvas->scale(), kMinScale) : 1;
        if (OnDraggedDelta) OnDraggedDelta(event.delta / scale);
    }
};

} // namespace lumivex
