#pragma once

#include "engine/input.h"

#include <array>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// What fingers, keys and sensors did, from the system or from a check: both go the same way.
namespace eng::input {

class State {
public:
    /// What comes is shown from the next step on.
    void finger(int finger, TouchPhase phase, const glm::vec2& position);
    void key(Key key, bool down);
    void mouseMoved(const glm::vec2& position) { _next.mouse = position; }
    void wheelTurned(float notches) { _next.wheel += notches; }
    void letters(std::string_view utf8) { _next.text += utf8; }
    void focus(bool gained);
    void pause(bool paused);

    /// Takes what came since the last frame. Of one finger only one change of phase is shown per frame, so a
    /// tap between two frames is seen as a press and a release; the rest waits for the next frame.
    void step();
    bool fingerInUse(int finger) const;

    std::vector<Touch> touches;
    struct Button {
        bool held = false, wentDown = false, typed = false;
    };
    std::array<Button, static_cast<std::size_t>(Key::Count)> keys{};
    glm::vec2 mouse{0};
    float wheel = 0;
    std::string text, composing;
    Gyroscope gyroscope;
    bool focused = true, paused = false;

private:
    struct FingerEvent {
        int finger;
        TouchPhase phase;
        glm::vec2 position;
    };
    bool take(const FingerEvent& event);
    void letGo();

    std::vector<FingerEvent> _fingers, _waiting;
    std::vector<std::pair<Key, bool>> _keys;
    struct {
        glm::vec2 mouse{0};
        float wheel = 0;
        std::string text;
        bool focused = true, paused = false, letGo = false;
    } _next;
};
State& state();

/// The frame's first step: the system's events, then the callbacks for focus and pause.
void read();
/// Sensors are asked only once somebody wants them.
void openGyroscope();
void readGyroscope();

} // namespace eng::input
