#pragma once

#include "engine/object.h"
#include "engine/random.h"

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

/// Taps, drags and types at random on whatever the running game shows, by touches only.
///
/// It prefers controls that it has rarely touched, and controls that have led to a place with such controls.
class Monkey {
public:
    struct Options {
        std::uint64_t seed = 1;
        /// It signs in with this account now and then, since random texts would never pass the login.
        std::string account;
        /// Called with the game time that a gesture took, so that a service can keep pace.
        std::function<void(float seconds)> timePassed;
    };

    explicit Monkey(Options options);

    /// One gesture. Throws `std::runtime_error` at a dead end, a place that nothing leads out of.
    void Act();

    /// The open dialog, else the screen with its tab and page or its mode.
    static std::string Place();
    /// One line for each place so far, with the number of actions there.
    std::string Coverage() const;
    int Actions() const { return _actions; }
    /// The last gestures, one a line, the oldest first.
    std::string LastActions() const;

private:
    struct Control {
        eng::Ref<eng::Object> object; ///< Null stands for waiting.
        std::string key;
        float weight = 0;
    };
    struct Target {
        Control control;
        glm::vec2 pixel{0};
    };
    struct Experience {
        int touches = 0;
        std::string ledTo; ///< The place that it last opened.
    };
    struct Visits {
        int actions = 0;
        float attraction = 0; ///< The appeal of its most appealing control, as last seen.
    };

    std::vector<Control> Controls(const std::string& place);
    /// Removes what it tries from `controls`. None when nothing is left, not even waiting.
    std::optional<Target> Choose(std::vector<Control>& controls);
    std::optional<glm::vec2> Reach(const eng::Object& object);
    void Operate(const Target& target, std::vector<Control>& others);

    void Tap(const glm::vec2& pixel);
    void TapTogether(const glm::vec2& first, const glm::vec2& second);
    void Drag(const glm::vec2& from, const glm::vec2& to, int frames);
    void Type(const Target& target);
    void SignIn();
    void Wait(float seconds);
    void Frames(int count);
    glm::vec2 AnyPixel();
    void Note(std::string_view gesture, std::string_view subject);

    Options _options;
    eng::Random _random;
    std::unordered_map<std::string, Experience> _controls;
    std::map<std::string, Visits> _places;
    std::deque<std::string> _lastActions;
    int _actions = 0, _actionsInThisPlace = 0;
};
