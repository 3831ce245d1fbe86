#pragma once

#include <glm/glm.hpp>

#include <vector>

/// Fingers, keys and tilt, as they are in this frame. Checks feed them by code and drive the game so.
namespace eng {

enum class TouchPhase { Began, Moved, Still, Ended, Cancelled };

struct Touch {
    int finger = 0; ///< a small number from 0, the same in pointer events
    TouchPhase phase = TouchPhase::Began;
    glm::vec2 position{0}; ///< pixels from the bottom left
    glm::vec2 delta{0};
};

/// The mouse is not a finger.
const std::vector<Touch>& touches();

enum class Key {
    Digit1,
    Digit2,
    Digit3,
    Digit4,
    Digit5,
    Digit6,
    Q,
    E,
    F,
    G,
    R,
    C,
    V,
    W,
    A,
    S,
    D,
    Space,
    LeftShift,
    Tab,
    Return,
    KeypadEnter,
    Escape,
    Backspace,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    Delete,
    MouseLeft,
    MouseRight,
    Count
};
bool held(Key key);
bool wentDown(Key key);
/// -1, 0 or 1 from A and D, W and S, and the arrows.
float horizontalAxis();
float verticalAxis();

glm::vec2 mousePosition();
/// Notches since the last frame.
float wheel();

struct Gyroscope {
    bool available = false;
    glm::vec3 rate{0}; ///< rad/s about the device's axes
    bool landscapeRight = false;
};
/// Switched on by the first call.
const Gyroscope& gyroscope();

/// What a check does in place of a person. It holds from the next frame on.
namespace feed {
void touch(int finger, TouchPhase phase, const glm::vec2& position);
void key(Key key, bool down);
void mouse(const glm::vec2& position);
void wheel(float notches);
void gyroscope(const glm::vec3& rate, bool landscapeRight = false);
/// Letters into the focused input field.
void text(const char* utf8);
void focus(bool gained);
void pause(bool paused);
} // namespace feed

} // namespace eng
