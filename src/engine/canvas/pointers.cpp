/*
 * Turns the touches and mouse state of a frame into events for components. Each finger and the
 * mouse has a lasting Pointer; hitAt finds the topmost touchable graphic at its position, and
 * hover, press, move and lift look from there up the parents for the nearest handler and dispatch
 * through send. The trees of the canvases are walked only when needed: once a handler has run,
 * send clears treesValid, and the next hitAt walks them again. Handlers may change or destroy
 * anything, so targets are kept as Refs and checked again before use.
 */
#include "engine/canvas/pointers.h"

#include "engine/canvas/access.h"
#include "engine/canvas/press_guard.h"
#include "engine/canvas/render_data.h"
#include "engine/canvas/text_input.h"
#include "engine/clock.h"
#include "engine/input/input_state.h"
#include "engine/scene/callbacks.h"
#include "engine/ui_widgets.h"

#include <algorithm>
#include <memory>
#include <tuple>

namespace eng {

// Empty functions are dropped here, so call can invoke what it finds. Shared ownership makes the
// copy of the list in call cheap.
void EventTrigger::on(PointerKind kind, Function function) {
    if (function) _functions.emplace_back(kind, std::make_shared<Function>(std::move(function)));
}
bool EventTrigger::handles(PointerKind kind) const {
    return std::any_of(_functions.begin(), _functions.end(),
                       [&](const auto& entry) { return entry.first == kind; });
}
void EventTrigger::call(PointerKind kind, PointerEvent& event) {
    // A callback may destroy the trigger or add to it.
    const auto now = _functions;
    // The copy shares ownership of the functions, so one that is running outlives its trigger.
    // Functions added meanwhile wait for the next event.
    for (const auto& [of, function] : now) {
        if (of == kind) detail::guarded(this, [&] { (*function)(event); });
    }
}

namespace canvas {
namespace {

// Shares the number space of the fingers, so no finger may have it. stepPointers also exempts it
// from the search for vanished fingers.
constexpr int kMouse = -1;
/// The drag threshold, in canvas units, before a list takes the press from a button; a thumb moves during a
/// tap.
constexpr float kDragStealDistance = 10;

/// All canvases, the topmost first: overlays, then in camera order.
const std::vector<Canvas*>& fromTop() {
    // Each call refills the same vector, so the returned reference shows the new order after the
    // next call.
    static auto& sorted = *new std::vector<Canvas*>;
    sorted = canvases();
    const auto depth = [](const Canvas* canvas) {
        const Ref<Camera> camera = canvas->camera();
        return camera ? camera->depth : 1e9f;
    };
    // Descending by depth, then sorting order, then id: at equal depth, order 5 comes before order
    // 2. The id settles ties, so overlapping canvases don't swap between frames.
    std::sort(sorted.begin(), sorted.end(), [&](const Canvas* a, const Canvas* b) {
        return std::tuple(depth(a), a->sortingOrder(), a->id()) >
               std::tuple(depth(b), b->sortingOrder(), b->id());
    });
    return sorted;
}

// Both are null where nothing was hit; press accepts that too.
struct Hit {
    Ref<Object> object;
    Ref<Canvas> canvas;
};

/// The hierarchies as they were when the last event ran; a handler may have changed everything.
bool treesValid = false;

Hit hitAt(const glm::vec2& pixel) {
    const std::vector<Canvas*>& sorted = fromTop();
    if (!treesValid) {
        // One flag stands for all trees, so all are walked together.
        for (Canvas* canvas : sorted) Access::renderData(*canvas)->tree.walk(*canvas);
        treesValid = true;
    }
    for (Canvas* canvas : sorted) {
        const Tree& tree = Access::renderData(*canvas)->tree;
        // From pixels to canvas units from the middle: on a canvas of 800 by 600 pixels with scale
        // 2, pixel (500, 400) becomes (50, 50).
        const glm::vec2 point = (pixel - canvas->pixelSize() * 0.5f) / canvas->scale();
        // Backwards, so that of two overlapping graphics the later one is hit. The test comes
        // before the decrement, which keeps the unsigned index from wrapping and skips an empty
        // tree.
        for (std::size_t i = tree.shown.size(); i-- > 0;) {
            const TreeItem& shown = tree.shown[i];
            if (!shown.touchable || !shown.graphic->touchTarget()) continue;
            glm::vec2 local;
            if (!shown.transform.unproject(point, local)) continue;
            // Moves the origin from the pivot to the lower corner. With size 100 by 40 and a pivot
            // in the middle, (-50, -20) becomes (0, 0) and is inside; (50, 0) becomes (100, 20)
            // and is outside, because the far edges don't belong to the rectangle.
            local += shown.pivot * shown.size;
            if (local.x < 0 || local.y < 0 || local.x >= shown.size.x || local.y >= shown.size.y) continue;
            if (tree.inside(shown, point)) return {&shown.graphic->object(), canvas};
        }
    }
    return {};
}

/// Calls the component if it handles this event type; without an event it only tests for that.
bool handle(Component& component, PointerKind kind, PointerEvent* event) {
    if (auto* trigger = dynamic_cast<EventTrigger*>(&component)) {
        if (!trigger->handles(kind)) return false;
        if (event) trigger->call(kind, *event);
        return true;
    }
    // The interface to look for follows from the member function's type. The result says whether
    // the component has that interface, even if no event was given.
    const auto as = [&]<class T>(void (T::*call)(PointerEvent&)) {
        auto* handler = dynamic_cast<T*>(&component);
        if (handler && event)
            detail::callBack("a pointer event", component, [&](Component&) { (handler->*call)(*event); });
        return handler != nullptr;
    };
    switch (kind) {
    case PointerKind::Enter:
        return as(&HandlesEnter::pointerEnter);
    case PointerKind::Exit:
        return as(&HandlesExit::pointerExit);
    case PointerKind::PotentialDrag:
        return as(&HandlesPotentialDrag::potentialDrag);
    case PointerKind::Down:
        return as(&HandlesDown::pointerDown);
    case PointerKind::Up:
        return as(&HandlesUp::pointerUp);
    case PointerKind::Click:
        return as(&HandlesClick::pointerClick);
    case PointerKind::BeginDrag:
        return as(&HandlesBeginDrag::beginDrag);
    case PointerKind::Drag:
        return as(&HandlesDrag::drag);
    case PointerKind::EndDrag:
        return as(&HandlesEndDrag::endDrag);
    case PointerKind::Cancel:
        return as(&HandlesCancel::pointerCancel);
    case PointerKind::Wheel:
        return as(&HandlesWheel::pointerWheel);
    }
    return false;
}

// Inactive and disabled components don't count, so nearest passes over them to the parent.
bool handles(const Object& object, PointerKind kind) {
    const auto& components = detail::componentsOf(object);
    return std::any_of(components.begin(), components.end(), [&](Component* component) {
        return component->activeAndEnabled() && handle(*component, kind, nullptr);
    });
}

// Starts with the object itself. A hit on a label without a click handler thus reaches the button
// that contains it.
Ref<Object> nearest(const Ref<Object>& from, PointerKind kind) {
    for (Ref<Object> at = from; at; at = at->parent()) {
        if (handles(*at, kind)) return at;
    }
    return {};
}

/// Dispatches to all handlers on that object, in the order they were added.
bool send(const Ref<Object>& object, PointerKind kind, PointerEvent& event) {
    if (!object) return false;
    bool taken = false;
    const auto& there = detail::componentsOf(*object);
    // A copy of Refs, because a handler may add or destroy components while this runs. Each one is
    // tested right before its turn, as an earlier handler may have disabled it.
    const std::vector<Ref<Component>> components(there.begin(), there.end());
    for (const Ref<Component>& component : components) {
        // The call stands left of the "or", so that a handler that took the event doesn't keep it
        // from the next ones.
        if (component && component->activeAndEnabled()) taken = handle(*component, kind, &event) || taken;
    }
    if (taken) treesValid = false;
    return taken;
}

// The count so far, and the id of the release whose events are running. The first release gets 1,
// so 0 is free to mean none.
int releases = 0, release = 0;

/// Whether a button there refuses presses for now.
bool refuses(const Ref<Object>& object, const glm::vec2& pixel) {
    const Ref<Button> button = object ? object->get<Button>() : nullptr;
    return button && !button->takesPress(pixel);
}

// What one finger or the mouse is doing, kept between frames. All its events go out in the same
// PointerEvent, so what a handler writes there can be read back, as press does.
struct Pointer {
    PointerEvent event;
    bool down = false;
    Ref<Object> entered; ///< got the last enter
    Ref<Object> exits;   ///< will get the exit
    Ref<Object> touched; ///< the topmost object at the press
    Ref<Object> pressed, dragged;
    float stealDistance = 0; ///< pixels before a drag takes the press from another object

    // Enter and exit are tracked apart, since an object may handle only one of them. Moving
    // between two children of the same handler sends nothing; otherwise the exit goes out before
    // the enter.
    void hover(const Ref<Object>& hit) {
        const Ref<Object> enters = nearest(hit, PointerKind::Enter), leaves = nearest(hit, PointerKind::Exit);
        if (exits && exits.get() != leaves.get())
            send(std::exchange(exits, nullptr), PointerKind::Exit, event);
        exits = leaves;
        if (enters.get() == entered.get()) return;
        entered = enters;
        send(entered, PointerKind::Enter, event);
    }

    // pressBeneath calls this again for a pointer that is already down, so every field of the
    // press is set anew.
    void press(const Hit& hit) {
        down = true;
        touched = hit.object;
        event.pressPosition = event.position;
        event.pressCamera = hit.canvas ? hit.canvas->camera() : nullptr;
        event.dragging = false;
        // Set before the potential drag goes out, so that its handler can clear them: without
        // presses nothing gets the press, without dragThreshold the drag begins with the first
        // movement.
        event.dragThreshold = event.presses = true;
        dragged = nearest(hit.object, PointerKind::Drag);
        pressed = nearest(hit.object, PointerKind::Down);
        if (!pressed) pressed = nearest(hit.object, PointerKind::Click);
        // Only the press is refused; the drag target stays, so a list can still be dragged by that
        // button.
        if (refuses(pressed, event.position)) pressed = nullptr;
        // Only where two different objects compete for the finger. At a canvas scale of 2 the
        // distance is 20 pixels; 0 means that nothing is taken away.
        stealDistance = dragged && pressed && dragged.get() != pressed.get() && hit.canvas
                            ? kDragStealDistance * hit.canvas->scale()
                            : 0;
        send(nearest(hit.object, PointerKind::PotentialDrag), PointerKind::PotentialDrag, event);
        if (!event.presses) pressed = nullptr;
        textInput().pressed(pressed);
        send(pressed, PointerKind::Down, event);
    }

    void move() {
        if (!down || !dragged || event.delta == glm::vec2(0)) return;
        if (!event.dragging) {
            const float travelled = glm::distance(event.position, event.pressPosition);
            // Measured from the press and not from the last frame, so slow movement adds up. With
            // a steal distance of 20, a finger 15 pixels away is still tapping, and one at 21
            // drags.
            if (travelled <= (stealDistance > 0 ? stealDistance : event.dragThreshold ? 1.0f : 0.0f)) return;
            event.dragging = true;
            // The other object gets its up here, and as pressed is now null, lift sends it no
            // click.
            if (stealDistance > 0) send(std::exchange(pressed, nullptr), PointerKind::Up, event);
            send(dragged, PointerKind::BeginDrag, event);
        }
        send(dragged, PointerKind::Drag, event);
    }

    void lift(const Hit& hit) {
        down = false;
        release = ++releases;
        // Taken out before any event, so that a handler which deactivates these objects doesn't
        // cause a second up through leave.
        const Ref<Object> was = std::exchange(pressed, nullptr), moved = std::exchange(dragged, nullptr);
        send(was, PointerKind::Up, event);
        // Tested after the up, whose handler may have destroyed the object. A finger that was
        // lifted elsewhere doesn't click.
        if (was && handles(*was, PointerKind::Click) &&
            nearest(hit.object, PointerKind::Click).get() == was.get()) {
            // What it acts on may have changed under the finger.
            const bool counts = !refuses(was, event.position);
            // After the question above, because a click noted at this very pixel would count
            // against the button. Before the event, because PressGuard::noteClick marks the newest
            // click as its own.
            noteClick(event.position);
            if (counts) send(was, PointerKind::Click, event);
        }
        if (event.dragging) send(moved, PointerKind::EndDrag, event);
        event.dragging = false;
        release = 0;
    }

    void cancel() {
        down = false;
        const Ref<Object> was = std::exchange(pressed, nullptr), moved = std::exchange(dragged, nullptr);
        // An up replaces the cancel only where no component handled that; a click never follows.
        if (!send(was, PointerKind::Cancel, event)) send(was, PointerKind::Up, event);
        if (event.dragging) send(moved, PointerKind::EndDrag, event);
        event.dragging = false;
    }

    void adoptResolution(const glm::vec2& scale) {
        event.position *= scale;
        event.pressPosition *= scale;
        stealDistance *= scale.y;
    }

    // All targets are taken out first, so a handler that runs below finds none of them still set.
    void leave(const Object& leaving) {
        const auto below = [&](const Ref<Object>& object) { return object && object->isBelow(&leaving); };
        const Ref<Object> was = below(pressed) ? std::exchange(pressed, nullptr) : nullptr;
        const Ref<Object> moved = below(dragged) ? std::exchange(dragged, nullptr) : nullptr;
        const Ref<Object> left = below(exits) ? std::exchange(exits, nullptr) : nullptr;
        if (below(entered)) entered = nullptr;
        send(was, PointerKind::Up, event);
        if (event.dragging) send(moved, PointerKind::EndDrag, event);
        send(left, PointerKind::Exit, event);
    }
};

/// There are few pointers, and their addresses are stable while handlers run.
std::vector<std::unique_ptr<Pointer>>& pointers() {
    static auto& all = *new std::vector<std::unique_ptr<Pointer>>;
    return all;
}

Pointer& pointer(int id) {
    for (const auto& one : pointers()) {
        if (one->event.pointer == id) return *one;
    }
    pointers().push_back(std::make_unique<Pointer>());
    pointers().back()->event.pointer = id;
    return *pointers().back();
}

void moveTo(Pointer& pointer, const glm::vec2& position, bool fresh) {
    // The last position of a new touch belongs to an earlier one and would give a false jump.
    pointer.event.delta = fresh ? glm::vec2(0) : position - pointer.event.position;
    pointer.event.position = position;
}

void stepFinger(const Touch& touch) {
    Pointer& finger = pointer(touch.finger);
    const bool begins = touch.phase == TouchPhase::Began;
    // A touch whose end was never reported.
    if (begins && finger.down) finger.cancel();
    moveTo(finger, touch.position, begins);
    // The rest of a touch that was cancelled, or whose start wasn't seen, is ignored until the
    // next one begins.
    if (!begins && !finger.down) return;
    if (touch.phase == TouchPhase::Cancelled) {
        finger.cancel();
        finger.hover({});
        return;
    }
    const Hit hit = hitAt(touch.position);
    finger.hover(hit.object);
    if (begins) finger.press(hit);
    finger.move();
    if (touch.phase != TouchPhase::Ended) return;
    // If the trees are still valid, no handler has run since the hit was found, and it holds.
    // Otherwise the release is judged by what lies there now.
    finger.lift(treesValid ? hit : hitAt(touch.position));
    finger.hover({});
}

void stepMouse() {
    static bool seen = false;
    const glm::vec2 position = mousePosition();
    Pointer& mouse = pointer(kMouse);
    const bool held = eng::held(Key::MouseLeft), pressed = wentDown(Key::MouseLeft);
    // A phone has no mouse, and a corner of the screen must not look hovered.
    if (!seen && position == mouse.event.position && !held && !pressed) return;
    moveTo(mouse, position, !seen);
    seen = true;
    const Hit hit = hitAt(position);
    mouse.hover(hit.object);
    if (pressed && !mouse.down) mouse.press(hit);
    mouse.move();
    if (mouse.down && input::state().interrupted)
        mouse.cancel();
    else if (mouse.down && !held)
        mouse.lift(treesValid ? hit : hitAt(position));
    if (const float notches = wheel(); notches != 0) {
        // Set only for this event; the later ones share the object and must not carry the notches.
        mouse.event.wheel = notches;
        send(nearest(hit.object, PointerKind::Wheel), PointerKind::Wheel, mouse.event);
        mouse.event.wheel = 0;
    }
}

} // namespace

int runningRelease() { return release; }

void stepPointers() {
    treesValid = false;
    static input::ResolutionWatch resolution;
    // Before the touches are read, so that old and new positions are in the same pixels and the
    // deltas are right.
    if (const glm::vec2 scale = resolution.scale(); scale != glm::vec2(1)) {
        for (const auto& one : pointers()) one->adoptResolution(scale);
    }
    passPressTime(unscaledDeltaTime());
    static auto& fingers = *new std::vector<Touch>; // handlers may feed others
    fingers = touches();
    for (const auto& one : pointers()) {
        const int id = one->event.pointer;
        const bool there =
            id == kMouse || std::any_of(fingers.begin(), fingers.end(),
                                        [&](const Touch& touch) { return touch.finger == id; });
        // A finger that is down but no longer reported gets a cancel, never a click.
        if (there || !one->down) continue;
        one->cancel();
        one->hover({});
    }
    for (const Touch& touch : fingers) stepFinger(touch);
    stepMouse();
    treesValid = false;
}

void releaseHeld(Object& leaving) {
    // By index, since a handler might make the list grow.
    for (std::size_t i = 0; i < pointers().size(); ++i) pointers()[i]->leave(leaving);
}

} // namespace canvas

// The cover must already be hidden or untouchable, or the new hit test finds it again. Only
// pointers whose press landed below it are pressed anew.
void pressBeneath(const Object& cover) {
    canvas::treesValid = false;
    for (std::size_t i = 0; i < canvas::pointers().size(); ++i) {
        canvas::Pointer& pointer = *canvas::pointers()[i];
        if (pointer.down && pointer.touched && pointer.touched->isBelow(&cover))
            pointer.press(canvas::hitAt(pointer.event.position));
    }
}

Ref<Object> objectAt(const glm::vec2& pixel) {
    canvas::treesValid = false;
    return canvas::hitAt(pixel).object;
}

} // namespace eng
