/*
 * Once a frame, `input::read` drains SDL's event queue, and `readEvent` turns each event into a
 * `feed` call, a change of the composing text, or an action on the app or its graphics. `read`
 * then calls `step` to make the queued input visible, and only afterwards tells components about a
 * changed pause or focus. Positions are converted from SDL's top-left origin to render pixels
 * counted from the bottom. The gyroscope is sampled in the same pass once it has been opened.
 */
#include "engine/display.h"
#include "engine/graphics/device.h"
#include "engine/input/input_state.h"
#include "engine/log.h"
#include "engine/platform.h"
#include "engine/platform/window.h"
#include "engine/scene/callbacks.h"
#include "engine/scene/frame_hooks.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

namespace eng {
namespace {

/// Mapped by physical key position, so that A, S, D and W are adjacent on every layout.
constexpr std::pair<SDL_Scancode, Key> kKeys[] = {
    {SDL_SCANCODE_1, Key::Digit1},
    {SDL_SCANCODE_2, Key::Digit2},
    {SDL_SCANCODE_3, Key::Digit3},
    {SDL_SCANCODE_4, Key::Digit4},
    {SDL_SCANCODE_5, Key::Digit5},
    {SDL_SCANCODE_6, Key::Digit6},
    {SDL_SCANCODE_Q, Key::Q},
    {SDL_SCANCODE_E, Key::E},
    {SDL_SCANCODE_F, Key::F},
    {SDL_SCANCODE_G, Key::G},
    {SDL_SCANCODE_R, Key::R},
    {SDL_SCANCODE_C, Key::C},
    {SDL_SCANCODE_V, Key::V},
    {SDL_SCANCODE_W, Key::W},
    {SDL_SCANCODE_A, Key::A},
    {SDL_SCANCODE_S, Key::S},
    {SDL_SCANCODE_D, Key::D},
    {SDL_SCANCODE_SPACE, Key::Space},
    {SDL_SCANCODE_LSHIFT, Key::LeftShift},
    {SDL_SCANCODE_TAB, Key::Tab},
    {SDL_SCANCODE_RETURN, Key::Return},
    {SDL_SCANCODE_KP_ENTER, Key::KeypadEnter},
    {SDL_SCANCODE_ESCAPE, Key::Escape},
    {SDL_SCANCODE_AC_BACK, Key::Escape},
    {SDL_SCANCODE_BACKSPACE, Key::Backspace},
    {SDL_SCANCODE_LEFT, Key::Left},
    {SDL_SCANCODE_RIGHT, Key::Right},
    {SDL_SCANCODE_UP, Key::Up},
    {SDL_SCANCODE_DOWN, Key::Down},
    {SDL_SCANCODE_HOME, Key::Home},
    {SDL_SCANCODE_END, Key::End},
    {SDL_SCANCODE_DELETE, Key::Delete},
};

/// Converts from normalized window coordinates, measured from its top left.
glm::vec2 pixelAt(float x, float y) { return glm::vec2(x, 1 - y) * glm::vec2(screenSize()); }
// Adds half a pixel to aim at the middle of the window's pixel. In a 200 x 100 window with a 400 x
// 200 render size, (0, 0) becomes (1, 199).
glm::vec2 mouseAt(int x, int y) {
    const glm::vec2 size(window::size());
    return pixelAt((static_cast<float>(x) + 0.5f) / size.x, (static_cast<float>(y) + 0.5f) / size.y);
}

/// The system's finger ids, indexed by our own small ids.
std::vector<SDL_FingerID>& fingers() {
    static auto& all = *new std::vector<SDL_FingerID>;
    return all;
}
// Marks a slot whose finger was lifted. Slots are never erased, because that would renumber the
// fingers still down.
constexpr SDL_FingerID kFree = -1;

void readFinger(const SDL_TouchFingerEvent& event) {
    auto& all = fingers();
    auto slot = std::find(all.begin(), all.end(), event.fingerId);
    TouchPhase phase = TouchPhase::Moved;
    if (event.type == SDL_FINGERDOWN) {
        phase = TouchPhase::Began;
        // A lifted finger's slot can still be in use by `State`, whose events may wait for a later
        // frame. Reusing it then would mix two fingers under one id, so such a slot is skipped.
        for (slot = all.begin(); slot != all.end(); ++slot) {
            if (*slot == kFree && !input::state().fingerInUse(static_cast<int>(slot - all.begin()))) break;
        }
        // Inserting may move the vector's storage, so `slot` is replaced by the iterator that
        // `insert` returns.
        if (slot == all.end()) slot = all.insert(slot, kFree);
        *slot = event.fingerId;
    }
    // A move or release of a finger whose press was not seen has no slot and is dropped.
    if (slot == all.end()) return;
    if (event.type == SDL_FINGERUP) {
        phase = TouchPhase::Ended;
        *slot = kFree;
    }
    feed::touch(static_cast<int>(slot - all.begin()), phase, pixelAt(event.x, event.y));
}

// Key repeats are not filtered out here, so a held key is fed as down again with each one.
void readKey(const SDL_KeyboardEvent& event) {
    for (const auto& [code, key] : kKeys) {
        if (event.keysym.scancode == code) feed::key(key, event.type == SDL_KEYDOWN);
    }
    const bool command = (event.keysym.mod & (KMOD_CTRL | KMOD_GUI)) != 0;
    // Paste goes by the layout's V, not by the physical position that `kKeys` uses, and needs text
    // input to be active.
    if (event.type == SDL_KEYDOWN && command && event.keysym.sym == SDLK_v && SDL_IsTextInputActive()) {
        // The characters are compared as unsigned because the bytes of non-ASCII UTF-8 characters
        // may be negative as plain `char` and would be replaced by spaces as well.
        if (char* pasted = SDL_GetClipboardText()) {
            // Input fields have one line, and a paste must not delete characters.
            std::replace_if(
                pasted, pasted + SDL_strlen(pasted),
                [](char c) { return static_cast<unsigned char>(c) < ' '; }, ' ');
            feed::text(pasted);
            SDL_free(pasted);
        }
    }
}

void readWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        return feed::focus(true);
    case SDL_WINDOWEVENT_FOCUS_LOST:
        return feed::focus(false);
    case SDL_WINDOWEVENT_MINIMIZED:
        if (!display().runInBackground) feed::pause(true);
        return;
    case SDL_WINDOWEVENT_RESTORED:
        // Sent even if minimizing did not pause; `read` compares the state before and after
        // `step`, so no callback follows without a change.
        return feed::pause(false);
    default:
        return;
    }
}

void readEvent(const SDL_Event& event) {
    switch (event.type) {
    case SDL_QUIT:
    case SDL_APP_TERMINATING:
        return quit();
    case SDL_APP_WILLENTERBACKGROUND:
        // Unlike minimizing, this pauses whatever `runInBackground` says.
        return feed::pause(true);
    case SDL_APP_DIDENTERFOREGROUND:
        return feed::pause(false);
    case SDL_RENDER_DEVICE_RESET:
        logWarning("[Engine] The graphics context was lost; everything is handed to the new one");
        window::contextReplaced();
        gfx::stopDevice(); // its resources are already gone
        detail::removeGraphics();
        return detail::installGraphics();
    case SDL_APP_LOWMEMORY:
        logWarning("[Engine] The system is short of memory");
        return detail::freeSpareGraphics();
    case SDL_WINDOWEVENT:
        return readWindow(event.window);
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        return readFinger(event.tfinger);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        return readKey(event.key);
    case SDL_MOUSEMOTION:
        return feed::mouse(mouseAt(event.motion.x, event.motion.y));
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        // The position goes first, so that a click lands where it was made even if no motion event
        // came before it.
        feed::mouse(mouseAt(event.button.x, event.button.y));
        if (event.button.button == SDL_BUTTON_LEFT || event.button.button == SDL_BUTTON_RIGHT)
            feed::key(event.button.button == SDL_BUTTON_LEFT ? Key::MouseLeft : Key::MouseRight,
                      event.type == SDL_MOUSEBUTTONDOWN);
        return;
    case SDL_MOUSEWHEEL:
        return feed::wheel(event.wheel.preciseY);
    case SDL_TEXTINPUT:
        // The finished text replaces the composition. `composing` changes at once, whereas the
        // text itself goes through `feed`.
        input::state().composing.clear();
        return feed::text(event.text.text);
    case SDL_TEXTEDITING:
        input::state().composing = event.edit.text;
        return;
    case SDL_TEXTEDITING_EXT:
        // SDL hands over ownership of this longer text, so it is copied and then freed.
        input::state().composing = event.editExt.text;
        SDL_free(event.editExt.text);
        return;
    default:
        return;
    }
}

template <class F> void notifyAll(const char* callback, F&& call) {
    // Each component is checked just before its own call, because an earlier callback may have
    // disabled it.
    for (const Ref<Component>& component : findComponents<Component>()) {
        if (component && component->activeAndEnabled()) detail::callBack(callback, *component, call);
    }
}

// Null until `openGyroscope` finds a gyroscope; while it is null, `readGyroscope` does nothing.
SDL_Sensor* sensor = nullptr;

} // namespace

void input::read() {
    // The window is tested before each poll. Without one no events are read, but the steps below
    // still run.
    SDL_Event event;
    while (window::handle() && SDL_PollEvent(&event)) readEvent(event);
    readGyroscope();

    State& now = state();
    // Copied before `step` changes them. Only the net change counts: a pause and resume within one
    // step call nothing.
    const bool focused = now.focused, paused = now.paused;
    now.step();
    if (now.paused != paused) {
        detail::pauseGraphics(now.paused);
        notifyAll("pauseChanged", [&](Component& component) { component.pauseChanged(now.paused); });
    }
    if (now.focused != focused)
        notifyAll("focusChanged", [&](Component& component) { component.focusChanged(now.focused); });
}

void input::openGyroscope() {
    static bool tried = false;
    // Only the first call does any work, so a failure is not retried.
    if (std::exchange(tried, true)) return;
    if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return;
    for (int i = 0; i < SDL_NumSensors() && !sensor; ++i) {
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_GYRO) sensor = SDL_SensorOpen(i);
    }
    // Keeps `available` true if it was already set elsewhere.
    state().gyroscope.available = state().gyroscope.available || sensor != nullptr;
}

void input::readGyroscope() {
    if (!sensor) return;
    Gyroscope& gyroscope = state().gyroscope;
    glm::vec3 rate(0);
    // SDL writes three floats starting at `x`. If reading fails, the previous rate stays.
    if (SDL_SensorGetData(sensor, &rate.x, 3) == 0) gyroscope.rate = landscapeRate(rate);
    gyroscope.landscapeRight = SDL_GetDisplayOrientation(0) == SDL_ORIENTATION_LANDSCAPE_FLIPPED;
}

void startTextInput(const Rect& area) {
    // Set before the headless check, so that the request shows in the state without a window too.
    input::state().keyboardShown = true;
    if (headless()) return;
    // `area` is in render pixels with y upward, while SDL wants window units with y downward. With
    // a window height of 400 and a render height of 800, an area at y 100 with height 60 gets its
    // top at 400 - 160 * 0.5 = 240 + 80 = 320 and a height of 30.
    const glm::vec2 scale = glm::vec2(window::size()) / glm::vec2(screenSize());
    const SDL_Rect rect{
        static_cast<int>(area.x * scale.x),
        static_cast<int>(static_cast<float>(window::size().y) - (area.y + area.height) * scale.y),
        static_cast<int>(area.width * scale.x), static_cast<int>(area.height * scale.y)};
    SDL_SetTextInputRect(&rect);
    // A phone's keyboard may have been put away without a word to us.
    if (!SDL_IsTextInputActive() || SDL_HasScreenKeyboardSupport()) SDL_StartTextInput();
}

void stopTextInput() {
    // An unfinished composition is discarded, not fed as text.
    input::state().composing.clear();
    input::state().keyboardShown = false;
    if (!headless()) SDL_StopTextInput();
}

} // namespace eng
