#pragma once

#include "engine/space.h"

#include <string>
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

// What the canvas's input fields read.

/// Letters typed or pasted since the last frame, composed, with '\b' for each backspace (repeats too) where
/// it was typed: some input methods take letters back and send others in one go.
const std::string& typedText();
/// Letters that the input method may still change; they are shown but don't count yet.
const std::string& composingText();
/// Went down, or repeats while it is held.
bool typed(Key key);
/// Lets the system send text, and shows its keyboard and proposals beside that place in pixels.
void startTextInput(const Rect& place);
void stopTextInput();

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
