#pragma once

#include "engine/ui_widgets.h"

#include <cstddef>
#include <cstdint>
#include <string_view>

/// Keeps a press from a button whose effect the player had no time to see there.
namespace eng::canvas {

/// Call once a frame, before its touches.
void passPressTime(float seconds);
/// Every click, of whatever it was.
void noteClick(const glm::vec2& pixel);

/// Follows what a button acts on, and since when it has been shown at its place.
class PressGuard {
public:
    PressGuard(const Button& button, std::string_view subject);

    void setSubject(std::string_view subject);
    /// Call at least once a frame while the button is active.
    void look();
    /// Call when it stops being active: an equal button at this place continues it.
    void leave();
    /// Its button took a press, or the last click.
    void notePress();
    void noteClick();
    bool takesPress(const glm::vec2& pixel);

private:
    glm::vec2 place() const;
    /// Closer than half the button's size.
    bool isSamePlace(const glm::vec2& a, const glm::vec2& b) const;

    const Button& _button;
    std::size_t _subject;
    int _firstFrame = -1; ///< Its layout is final in the next one.
    bool _seen = false;
    double _since = 0, _pressTime = 0;
    glm::vec2 _place{0};        ///< its middle, in canvas units
    std::uint32_t _version = 0; ///< of the transform that it was computed from
};

} // namespace eng::canvas
