#include "engine/canvas/press_guard.h"

#include "engine/clock.h"

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

namespace eng::canvas {
namespace {

/// What a player needs to see a change and to hold back a tap.
constexpr double kSecondsToSee = 0.4;
/// On the same button. The presses of a double tap lie closer, those of somebody who taps four times a second
/// don't, however long he lets the finger rest.
constexpr double kSecondsBetweenPresses = 0.2;
/// A finger that rests may seem to lift for a shorter time.
constexpr double kSecondsLifted = 0.05;
/// A long frame gives no time to see what it has changed.
constexpr float kLongestSeenFrame = 0.05f;
/// In canvas units: the taps of a double tap lie so close.
constexpr float kSameTapDistance = 20;

struct Click {
    glm::vec2 pixel;
    double time;
    // Of the guarded button that took it
    std::size_t subject = 0;
    double pressTime = 0;
};
/// A guarded button that has left the screen.
struct Left {
    std::size_t subject;
    glm::vec2 place;
    double since, time;
};

struct Past {
    double now = 0;
    std::vector<Click> clicks;
    std::vector<Left> left;
};
Past& past() {
    static auto& all = *new Past;
    return all;
}

/// Several buttons may act on the same thing, each in its way.
std::size_t subjectOf(const Button& button, std::string_view subject) {
    return std::hash<std::string>{}(button.object().name() + '\n' + std::string(subject));
}

} // namespace

void passPressTime(float seconds) {
    Past& all = past();
    all.now += std::min(seconds, kLongestSeenFrame);
    const auto isOver = [&](const auto& event) { return all.now - event.time > kSecondsToSee; };
    std::erase_if(all.clicks, isOver);
    std::erase_if(all.left, isOver);
}

void noteClick(const glm::vec2& pixel) { past().clicks.push_back({pixel, past().now}); }

PressGuard::PressGuard(const Button& button, std::string_view subject)
    : _button(button), _subject(subjectOf(button, subject)) {}

void PressGuard::setSubject(std::string_view subject) {
    const std::size_t now = subjectOf(_button, subject);
    if (now == _subject) return;
    _subject = now;
    _since = past().now;
}

void PressGuard::notePress() { _pressTime = past().now; }

void PressGuard::noteClick() {
    if (past().clicks.empty()) return;
    past().clicks.back().subject = _subject;
    past().clicks.back().pressTime = _pressTime;
}

void PressGuard::look() {
    if (_firstFrame < 0) _firstFrame = frameNumber();
    if (_firstFrame == frameNumber()) return;
    const std::uint32_t version = _button.object().transformVersion();
    if (_seen && version == _version) return;
    _version = version;
    const glm::vec2 now = place();
    if (!_seen) {
        _seen = true;
        _since = past().now;
        for (const Left& left : past().left) {
            if (left.subject == _subject && isSamePlace(left.place, now))
                _since = std::min(_since, left.since);
        }
    } else if (!isSamePlace(_place, now)) {
        // A scrolling list moves less in one frame; this one has moved up because another row is gone.
        _since = past().now;
    }
    _place = now;
}

void PressGuard::leave() {
    if (_seen) past().left.push_back({_subject, _place, _since, past().now});
    _seen = false;
    _firstFrame = -1;
}

bool PressGuard::takesPress(const glm::vec2& pixel) {
    look();
    if (!_seen || past().now - _since < kSecondsToSee) return false;
    const Rectangle* rectangle = _button.object().rectangle();
    const Ref<Canvas> canvas = rectangle ? rectangle->canvas() : nullptr;
    const float reach = kSameTapDistance * (canvas ? canvas->scale() : 1);
    return std::ranges::none_of(past().clicks, [&](const Click& click) {
        const bool isSteadyTap = click.subject == _subject &&
                                 past().now - click.pressTime >= kSecondsBetweenPresses &&
                                 past().now - click.time >= kSecondsLifted;
        return !isSteadyTap &&
               (glm::distance(click.pixel, pixel) <= reach || containsScreenPoint(rectangle, click.pixel));
    });
}

glm::vec2 PressGuard::place() const {
    const Object& object = _button.object();
    const Ref<Canvas> canvas = object.rectangle() ? object.rectangle()->canvas() : nullptr;
    if (!canvas) return _place;
    const Rect rect = object.rectangle()->rect();
    const glm::vec3 middle(rect.x + rect.width / 2, rect.y + rect.height / 2, 0);
    return worldToScreen(object.pointToWorld(middle), canvas->camera()) / canvas->scale();
}

bool PressGuard::isSamePlace(const glm::vec2& a, const glm::vec2& b) const {
    const Rectangle* rectangle = _button.object().rectangle();
    return rectangle && glm::all(glm::lessThanEqual(glm::abs(a - b), rectangle->size() * 0.5f));
}

} // namespace eng::canvas
