#pragma once

#include "engine/ui.h"

#include <functional>
#include <utility>
#include <vector>

/// Touches on the canvas.
///
/// The topmost graphic that takes touches is hit. For each kind of event, the hit object or its nearest
/// ancestor that handles this kind gets it, never something beneath. A component handles a kind by deriving
/// from its interface below; an `EventTrigger` attaches plain functions.
///
/// Order: enter, potential drag, down; begin drag, drag...; up, click, end drag, exit. Up and cancel go to
/// the pressed object wherever the finger is by then, also when it is deactivated or destroyed while
/// pressed.
namespace eng {

struct PointerEvent {
    int pointer = 0;       ///< the finger's id in `touches()`; -1 is the left mouse button
    glm::vec2 position{0}; ///< pixels from the bottom left
    glm::vec2 delta{0};    ///< pixels since the last event of this pointer
    glm::vec2 pressPosition{0};
    Ref<Camera> pressCamera; ///< Of the canvas that was pressed; null for an overlay canvas.
    float wheel = 0;         ///< notches, up is positive
    bool dragging = false;   ///< a drag began since the press
    /// A drag begins after more than one pixel. Handlers of potential drag and down may switch that off: then
    /// it begins with any movement.
    bool dragThreshold = true;
    /// Handlers of potential drag may switch this off: then the touch can only drag, and presses nothing.
    bool presses = true;
};

enum class PointerKind {
    Enter,
    Exit,
    PotentialDrag,
    Down,
    Up,
    Click,
    BeginDrag,
    Drag,
    EndDrag,
    Cancel, ///< The system cancelled the touch.
    Wheel
};

struct HandlesEnter {
    virtual void pointerEnter(PointerEvent& event) = 0;
};
struct HandlesExit {
    virtual void pointerExit(PointerEvent& event) = 0;
};
struct HandlesPotentialDrag {
    virtual void potentialDrag(PointerEvent& event) = 0;
};
struct HandlesDown {
    virtual void pointerDown(PointerEvent& event) = 0;
};
struct HandlesUp {
    virtual void pointerUp(PointerEvent& event) = 0;
};
struct HandlesClick {
    virtual void pointerClick(PointerEvent& event) = 0;
};
struct HandlesBeginDrag {
    virtual void beginDrag(PointerEvent& event) = 0;
};
struct HandlesDrag {
    virtual void drag(PointerEvent& event) = 0;
};
struct HandlesEndDrag {
    virtual void endDrag(PointerEvent& event) = 0;
};
struct HandlesCancel {
    virtual void pointerCancel(PointerEvent& event) = 0;
};
struct HandlesWheel {
    virtual void pointerWheel(PointerEvent& event) = 0;
};

/// Plain functions per kind of event. It handles only the kinds that were added.
class EventTrigger final : public Component {
public:
    using Function = std::function<void(PointerEvent&)>;
    void on(PointerKind kind, Function function);
    void clear() { _functions.clear(); }
    bool handles(PointerKind kind) const;
    void call(PointerKind kind, PointerEvent& event);

private:
    std::vector<std::pair<PointerKind, std::shared_ptr<Function>>> _functions;
};

/// Presses anew with every pointer that was put down on this object or below it. Call it after hiding a
/// cover, so that fingers that rest on it reach what it covered.
void pressBeneath(const Object& cover);

/// The topmost object that a touch at this pixel would hit, or null.
Ref<Object> objectAt(const glm::vec2& pixel);

} // namespace eng
