#pragma once

#include "engine/space.h"

#include <string>
#include <vector>

/// Touch, keyboard and gyroscope state of the current frame. Tests drive the game through `feed`.
namespace eng {

enum class TouchPhase { Began, Moved, Still, Ended, Cancelled };

struct Touch {
    int finger = 0; ///< A small id from 0, also used in pointer events.
    TouchPhase phase = TouchPhase::Began;
    glm::vec2 position{0}; ///< pixels from the bottom left
    glm::vec2 delta{0};
};

/// Does not include the mouse.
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
/// Wheel notches since the last frame.
float wheel();

struct Gyroscope {
    bool available = false;
    glm::vec3 rate{0}; ///< rad/s about the screen's axes (right, up, toward the player) in landscape-left
    bool landscapeRight = false;
};
/// The first call enables the sensor.
const Gyroscope& gyroscope();

// What the canvas's input fields read.

/// Characters typed or pasted since the last frame, in composed form, with a '\b' in place for each backspace
/// (including key repeats): some input methods delete characters and send replacements at once.
const std::string& typedText();
/// The input method's composition string: shown, but not yet committed.
const std::string& composingText();
/// True on the key press and on each auto-repeat.
bool typed(Key key);
/// Enables text input, and shows the system keyboard and its candidates next to this rectangle in pixels.
void startTextInput(const Rect& area);
void stopTextInput();

/// Synthetic input for tests. It takes effect in the next frame.
namespace feed {
void touch(int finger, TouchPhase phase, const glm::vec2& position);
void key(Key key, bool down);
void mouse(const glm::vec2& position);
void wheel(float notches);
void gyroscope(const glm::vec3& rate, bool landscapeRight = false);
/// Types into the focused input field.
void text(const char* utf8);
void focus(bool gained);
void pause(bool paused);
} // namespace feed

} // namespace eng
