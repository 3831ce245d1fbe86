#pragma once

#include "engine/input.h"

#include <array>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Touch, key and sensor input. Events from the system and from tests take the same path.
namespace eng::input {

/// Positions are in pixels of the render resolution, which may change while a finger rests on the screen.
class ResolutionWatch {
public:
    /// The factor for positions that were kept since the last call.
    glm::vec2 scale();

private:
    glm::vec2 _size{0};
};

class State {
public:
    /// Queued events become visible at the next step.
    void finger(int finger, TouchPhase phase, const glm::vec2& position);
    void key(Key key, bool down);
    void mouseMoved(const glm::vec2& position);
    void addWheel(float notches) { _next.wheel += notches; }
    void addText(std::string_view utf8) { _next.text += utf8; }
    void focus(bool gained);
    void pause(bool paused);

    /// Applies the events queued since the last frame. Each finger shows at most one phase change per frame,
    /// so a tap between two frames is seen as a press and then a release; the remaining events wait for the
    /// next frame.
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
    bool keyboardShown = false; ///< as last requested; the player may have put it away
    Gyroscope gyroscope;
    bool focused = true, paused = false;
    bool interrupted = false; ///< in this frame the app lost the focus, and with it everything held

private:
    struct FingerEvent {
        int finger;
        TouchPhase phase;
        glm::vec2 position;
    };
    void adoptResolution();
    bool take(const FingerEvent& event);
    void releaseHeld();

    ResolutionWatch _resolution;
    std::vector<FingerEvent> _fingers, _waiting;
    std::vector<std::pair<Key, bool>> _keys;
    struct {
        glm::vec2 mouse{0};
        float wheel = 0;
        std::string text;
        bool focused = true, paused = false, releaseHeld = false;
    } _next;
};
State& state();

/// Sensors report about the axes of a phone held upright, and the game is played on its side: this is the
/// rate about the axes of the screen in landscape-left.
glm::vec3 landscapeRate(const glm::vec3& uprightRate);

/// The frame's first step: the system's events, then the callbacks for focus and pause.
void read();
/// Sensors are opened only on first use.
void openGyroscope();
void readGyroscope();

} // namespace eng::input
