#include "engine/clock.h"
#include "engine/ui_widgets.h"

#include <cmath>

namespace eng {
namespace {

/// The fraction of the velocity that remains after one second.
constexpr float kInertia = 0.135f;
/// The time in seconds to spring back from overscroll.
constexpr float kSpringBackSeconds = 0.1f;
/// The speed, in units per second, below which it stops.
constexpr float kStopSpeed = 1;
/// The speed from which on a player sees that it moves.
constexpr float kVisibleSpeed = 30;
/// How fast the speed follows the finger.
constexpr float kSpeedRate = 10;

/// Overscroll meets increasing resistance and is limited to the view's height.
float rubberBand(float beyond, float view) {
    if (view <= 0) return 0;
    return (1 - 1 / (std::abs(beyond) * 0.55f / view + 1)) * view * (beyond < 0 ? -1.0f : 1.0f);
}

} // namespace

void ScrollView::setContent(Rectangle* content) {
    _content = content;
    _speed = _offset = _lastRange = 0;
}

float ScrollView::scrollRange() const {
    const Rectangle* view = _content ? _content->parent() : nullptr;
    return view ? std::max(_content->height() - view->height(), 0.0f) : 0;
}

float ScrollView::offset() const {
    const Rectangle* view = _content ? _content->parent() : nullptr;
    if (!view) return 0;
    return _content->object().localPosition().y + _content->rect().top() - view->rect().top();
}

void ScrollView::setOffset(float offset) {
    _offset = offset;
    if (!_content) return;
    const float move = offset - this->offset();
    if (std::abs(move) > 0.001f)
        _content->setAnchoredPosition(_content->anchoredPosition() + glm::vec2(0, move));
}

float ScrollView::position() const {
    if (_wanted >= 0) return _wanted;
    const float all = scrollRange();
    return all > 0 ? clamp01(1 - offset() / all) : 1;
}

void ScrollView::setPosition(float position) {
    _wanted = clamp01(position);
    _laidOut = false;
    _speed = 0;
    setOffset((1 - _wanted) * scrollRange());
}

void ScrollView::setHeights() {
    if (!_content) return;
    const float all = scrollRange();
    if (_wanted >= 0) {
        setOffset((1 - _wanted) * all);
        _laidOut = true;
    } else if (all != _lastRange) {
        // Rows were added or removed: keep the content at the top in place.
        setOffset(_pointer == kNoPointer ? within(_offset) : _offset);
    }
    _lastRange = all;
}

std::optional<float> ScrollView::height(const glm::vec2& pixel) const {
    const auto local = _content ? screenToLocal(_content->parent(), pixel) : std::nullopt;
    return local ? std::optional(local->y) : std::nullopt;
}

void ScrollView::potentialDrag(PointerEvent& event) {
    // The touch that stops the list isn't meant for what happens to be under it.
    if (std::abs(_speed) > kVisibleSpeed) event.presses = false;
    _speed = 0;
}

void ScrollView::beginDrag(PointerEvent& event) {
    // Much of a flick is over in the first slow frame.
    const auto at = height(event.pressPosition);
    if (!at || _pointer != kNoPointer) return;
    _pointer = event.pointer;
    _wanted = -1;
    _offset = offset();
    _grabbed = _offset - *at;
}

void ScrollView::drag(PointerEvent& event) {
    const auto at = height(event.position);
    if (!at || _pointer != event.pointer) return;
    const float free = _grabbed + *at, inside = within(free);
    setOffset(inside + rubberBand(free - inside, _content->parent()->height()));
}

void ScrollView::endDrag(PointerEvent& event) {
    if (_pointer != event.pointer) return;
    _pointer = kNoPointer;
    followFinger();
}

void ScrollView::followFinger() {
    const float dt = std::min(unscaledDeltaTime(), 0.1f), now = offset();
    if (dt > 0) _speed += ((now - _lastSeen) / dt - _speed) * smoothing(kSpeedRate, dt);
    _lastSeen = now;
}

void ScrollView::pointerWheel(PointerEvent& event) {
    _wanted = -1;
    _speed = 0;
    setOffset(within(offset() - event.wheel * sensitivity));
}

void ScrollView::becameDisabled() {
    _pointer = kNoPointer;
    _speed = 0;
}

void ScrollView::lateUpdate() {
    if (!_content) return;
    if (_laidOut) _wanted = -1;
    if (_pointer != kNoPointer) return followFinger();
    const float dt = std::min(unscaledDeltaTime(), 0.1f), now = offset();
    if (dt <= 0) return;
    _lastSeen = now;
    const float inside = within(now);
    if (now != inside) {
        const float next = smoothDamp(now, inside, _speed, kSpringBackSeconds, 1e9f, dt);
        setOffset(std::abs(next - inside) < 0.05f ? inside : next);
        if (_offset == inside) _speed = 0;
    } else if (_speed != 0) {
        _speed *= std::pow(kInertia, dt);
        if (std::abs(_speed) < kStopSpeed) _speed = 0;
        setOffset(now + _speed * dt);
    }
}

} // namespace eng
