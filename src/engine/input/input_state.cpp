/*
 * Input events are collected as they arrive and turned into the state of one frame by
 * State::step(). Between steps, what the public functions report about touches, keys and typed
 * text holds still, while the queues and `_next` fill up. Finger events may stay queued for
 * several frames, so that every phase of a touch can be seen, whereas key events are all applied
 * at once. Positions are rescaled when the screen size changes, which has to happen before a new
 * position is stored.
 */
#include "engine/input/input_state.h"

#include "engine/display.h"

#include <algorithm>

namespace eng {
namespace input {

State& state() {
    static State& the = *new State;
    return the;
}

glm::vec2 ResolutionWatch::scale() {
    // Each call remembers the current size, so a change is reported once: from 1000x500 to
    // 2000x1000 gives (2, 2), then 1. Without a valid earlier size there is nothing to scale.
    const glm::vec2 size(screenSize()), before = std::exchange(_size, size);
    return before.x > 0 && before.y > 0 ? size / before : glm::vec2(1);
}

void State::adoptResolution() {
    const glm::vec2 scale = _resolution.scale();
    if (scale == glm::vec2(1)) return;
    for (Touch& touch : touches) {
        touch.position *= scale;
        touch.delta *= scale;
    }
    // Queued positions were measured in the old pixels as well, and may wait for several frames.
    for (FingerEvent& event : _fingers) event.position *= scale;
    mouse *= scale;
    _next.mouse *= scale;
}

bool State::fingerInUse(int finger) const {
    return std::any_of(touches.begin(), touches.end(),
                       [&](const Touch& touch) { return touch.finger == finger; });
}

void State::finger(int finger, TouchPhase phase, const glm::vec2& position) {
    // Must come before the push: the new position is already in current pixels and would otherwise
    // be scaled too.
    adoptResolution();
    _fingers.push_back({finger, phase, position});
}

void State::mouseMoved(const glm::vec2& position) {
    adoptResolution();
    _next.mouse = position;
}

void State::key(Key key, bool down) {
    // Count is no key, and would index past the end of `keys`.
    if (key >= Key::Count) return;
    _keys.emplace_back(key, down);
    // Put into the text itself, so that deletions keep their order among the typed characters.
    if (key == Key::Backspace && down) _next.text += '\b';
}

void State::focus(bool gained) {
    _next.focused = gained;
    // Stays set until the next step, so that losing and regaining the focus within one frame still
    // releases everything.
    _next.releaseHeld = _next.releaseHeld || !gained;
}

void State::pause(bool paused) {
    _next.paused = paused;
    _next.releaseHeld = _next.releaseHeld || paused;
}

void State::step() {
    adoptResolution();
    // Ended touches have been visible for one frame by now. They go before new events are applied,
    // which frees their finger id.
    std::erase_if(touches, [](const Touch& touch) {
        return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled;
    });
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Still;
        touch.delta = {};
    }
    // take() looks for postponed events in `_fingers`, so that queue has to be empty when the loop
    // starts and receives only what must wait.
    _waiting.swap(_fingers);
    for (const FingerEvent& event : _waiting) {
        if (!take(event)) _fingers.push_back(event);
    }
    _waiting.clear();

    for (Button& button : keys) button.wentDown = button.typed = false;
    for (const auto& [key, down] : _keys) {
        Button& button = keys[static_cast<std::size_t>(key)];
        if (down) {
            // A repeat arrives while the key is held and sets only `typed`. A press and release
            // within one frame leave `wentDown` true and `held` false.
            button.wentDown = button.wentDown || !button.held;
            button.typed = true;
        }
        button.held = down;
    }
    _keys.clear();

    mouse = _next.mouse;
    wheel = std::exchange(_next.wheel, 0.0f);
    text.swap(_next.text);
    _next.text.clear();
    focused = _next.focused;
    paused = _next.paused;
    interrupted = std::exchange(_next.releaseHeld, false);
    // Comes after the queued events, so that a press from the same frame doesn't remain held.
    if (interrupted) releaseHeld();
}

/// False when it has to wait for the next frame.
bool State::take(const FingerEvent& event) {
    const auto same = [&](const auto& one) { return one.finger == event.finger; };
    // Earlier pending events are applied first.
    if (std::any_of(_fingers.begin(), _fingers.end(), same)) return false;
    const auto touch = std::find_if(touches.begin(), touches.end(), same);
    if (event.phase == TouchPhase::Began) {
        if (touch != touches.end()) {
            // A touch whose end was never reported ends now.
            if (touch->phase != TouchPhase::Ended) touch->phase = TouchPhase::Cancelled;
            // The old touch is shown as finished for this frame; the next step removes it and then
            // accepts the new beginning.
            return false;
        }
        // Without multi-touch a second finger is dropped, yet counts as handled. Its later events
        // find no touch and are dropped below.
        if (touches.empty() || display().multiTouch)
            touches.push_back({event.finger, TouchPhase::Began, event.position, {}});
        return true;
    }
    if (touch == touches.end()) return true;
    // The beginning gets a frame of its own: a tap that starts and ends between two steps shows
    // Began in one frame and Ended in the next.
    if (touch->phase == TouchPhase::Began) return false;
    if (touch->phase == TouchPhase::Ended || touch->phase == TouchPhase::Cancelled) return true;
    // Several moves in one frame add up: from x = 10 to 14 and then 19 the delta is 4 + 5 = 9.
    const glm::vec2 delta = event.position - touch->position;
    touch->delta += delta;
    touch->position = event.position;
    if (event.phase != TouchPhase::Moved && event.phase != TouchPhase::Still)
        touch->phase = event.phase;
    else if (touch->delta != glm::vec2(0))
        touch->phase = TouchPhase::Moved;
    return true;
}

glm::vec3 landscapeRate(const glm::vec3& uprightRate) {
    // A quarter turn about the axis that points to the player: (1, 2, 3) becomes (-2, 1, 3).
    return {-uprightRate.y, uprightRate.x, uprightRate.z};
}

/// Releases are not reported while the app is in the background.
void State::releaseHeld() {
    for (Button& button : keys) button.held = false;
    for (Touch& touch : touches) touch.phase = TouchPhase::Cancelled;
}

} // namespace input

const std::vector<Touch>& touches() { return input::state().touches; }

bool wentDown(Key key) {
    return key < Key::Count && input::state().keys[static_cast<std::size_t>(key)].wentDown;
}
bool held(Key key) {
    // A tap between two frames counts as held for the frame that receives it.
    return key < Key::Count && (input::state().keys[static_cast<std::size_t>(key)].held || wentDown(key));
}
bool typed(Key key) { return key < Key::Count && input::state().keys[static_cast<std::size_t>(key)].typed; }

static float axis(Key low, Key otherLow, Key high, Key otherHigh) {
    // Opposite directions cancel out to 0, and two keys for the same direction still count as 1.
    return static_cast<float>((held(high) || held(otherHigh)) - (held(low) || held(otherLow)));
}
float horizontalAxis() { return axis(Key::A, Key::Left, Key::D, Key::Right); }
float verticalAxis() { return axis(Key::S, Key::Down, Key::W, Key::Up); }

glm::vec2 mousePosition() { return input::state().mouse; }
float wheel() { return input::state().wheel; }
const std::string& typedText() { return input::state().text; }
const std::string& composingText() { return input::state().composing; }

const Gyroscope& gyroscope() {
    input::openGyroscope();
    return input::state().gyroscope;
}

namespace feed {
void touch(int finger, TouchPhase phase, const glm::vec2& position) {
    input::state().finger(finger, phase, position);
}
void key(Key key, bool down) { input::state().key(key, down); }
void mouse(const glm::vec2& position) { input::state().mouseMoved(position); }
void wheel(float notches) { input::state().addWheel(notches); }
void gyroscope(const glm::vec3& rate, bool landscapeRight) {
    input::state().gyroscope = {true, rate, landscapeRight};
}
void text(const char* utf8) { input::state().addText(utf8); }
void focus(bool gained) { input::state().focus(gained); }
void pause(bool paused) { input::state().pause(paused); }
} // namespace feed

} // namespace eng
