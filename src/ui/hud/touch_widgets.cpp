/*
 * Turns the events of one pointer into stick values, look deltas and held buttons.
 * SinglePointerWidget claims the first pointer it accepts and passes its life on to the subclass
 * as Pressed, Moved and Release, with movement converted to canvas units in Sample. PollTouch is a
 * second source for times when no drag events come. Stick and fire button also move on screen, and
 * their SyncRestPose belongs after a layout has placed them, so that they know where to return.
 * HudActionTapDragGuard stands apart and turns a slide that ends near its button into a click.
 */
#include "ui/hud/touch_widgets.h"

#include "engine/clock.h"
#include "engine/input.h"
#include "engine/ui_widgets.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

using namespace eng;
using glm::vec2;

namespace {

constexpr float kMinSquaredPixels = 0.00001f;
constexpr float kPressedScale = 0.94f;
constexpr float kFollowRate = 36, kReturnRate = 28;

float PixelsPerUnit(const Canvas* canvas) { return canvas ? std::max(canvas->scale(), 0.4f) : 1; }

// Keeps the direction: (30, 40) with a limit of 25 is halved to (15, 20). A zero vector never
// reaches the division.
vec2 Shortened(const vec2& vector, float maxLength) {
    const float length = glm::length(vector);
    return length > maxLength ? vector * (maxLength / length) : vector;
}

const Touch* FindTouch(int finger) {
    const auto found = std::ranges::find(touches(), finger, &Touch::finger);
    return found == touches().end() ? nullptr : &*found;
}

/// A drag also ends when the system cancels the touch or the button is hidden, and neither is a tap.
bool WasLifted(int pointer) {
    if (pointer < 0) return !held(Key::MouseLeft);
    return std::ranges::any_of(touches(), [&](const Touch& touch) {
        return touch.finger == pointer && touch.phase == TouchPhase::Ended;
    });
}

} // namespace

void SinglePointerWidget::pointerDown(PointerEvent& event) {
    event.dragThreshold = false;
    if (IsPressed() || !Accepts(event.position)) return;
    // Id and position are stored before Pressed runs, because AimFireHoldWidget relies on
    // IsPressed there to shrink the button.
    _activePointerId = event.pointer;
    _pressScreenPos = event.position;
    _lastSampleFrame = frameNumber();
    Pressed(event.position);
}

void SinglePointerWidget::drag(PointerEvent& event) {
    if (event.pointer != _activePointerId) return;
    // The engine keeps it right when the render resolution changes.
    _pressScreenPos = event.pressPosition;
    Sample(event.position, event.delta);
}

void SinglePointerWidget::pointerUp(PointerEvent& event) {
    if (event.pointer == _activePointerId) Release();
}

void SinglePointerWidget::pointerCancel(PointerEvent&) { Release(); }

void SinglePointerWidget::Sample(const vec2& screenPos, const vec2& pixels) {
    _lastSampleFrame = frameNumber();
    const bool counts = glm::dot(pixels, pixels) > kMinSquaredPixels;
    // A tiny movement still reaches Moved, with a zero delta, because the stick works from the
    // position alone.
    Moved(screenPos, counts ? SwipeLookWidget::NormalizeDelta(pixels, RootCanvas) : vec2(0));
}

void SinglePointerWidget::PollTouch() {
    // An event in this frame or the one before switches polling off, so the same movement is not
    // counted twice: after a drag in frame 100, polling can start in 102.
    if (!IsPressed() || frameNumber() - _lastSampleFrame <= 1) return;
    const Touch* touch = FindTouch(_activePointerId);
    if (!touch) return;
    if (touch->phase == TouchPhase::Moved) Sample(touch->position, touch->delta);
    if (touch->phase == TouchPhase::Ended || touch->phase == TouchPhase::Cancelled) Release();
}

bool VirtualJoystickWidget::Accepts(const vec2& screenPos) const {
    if (IsScreenPointBlockedByHudButton && IsScreenPointBlockedByHudButton(screenPos)) return false;
    if (FloatingMode || !Background) return true;
    const auto local = screenToLocal(Background, screenPos);
    // A fixed base takes touches a little beyond itself: at a width of 200 the reach is 112, and
    // below 175 it stays at 98.
    return local && glm::length(*local) <= std::max(98.0f, 0.56f * Background->width());
}

void VirtualJoystickWidget::Pressed(const vec2& screenPos) {
    if (FloatingMode && TouchZone && Background) {
        if (const auto local = screenToLocal(TouchZone, screenPos)) {
            constexpr vec2 kMargin{96};
            const vec2 size = TouchZone->size(), rest = Background->anchoredPosition();
            // Converts from the zone's pivot to its lower left corner. In a 600 by 400 zone with a
            // central pivot, (-250, -150) becomes (50, 50), which the margin then moves to (96,
            // 96).
            const vec2 thumb = *local + size * TouchZone->pivot();
            const vec2 inZone = glm::clamp(thumb, kMargin, glm::max(kMargin, size - kMargin));
            // The player may have moved the stick out of the zone.
            _floatingCenter = glm::distance(rest, thumb) < glm::distance(inZone, thumb) ? rest : inZone;
            Background->setAnchoredPosition(*_floatingCenter);
        }
    }
    Moved(screenPos, vec2(0));
}

void VirtualJoystickWidget::Moved(const vec2& screenPos, const vec2&) {
    const auto local = screenToLocal(Background, screenPos);
    if (!local || !Knob) return;
    const vec2 offset = Shortened(*local, MaxRadius);
    Knob->setAnchoredPosition(offset);
    const float travel = glm::length(offset) / std::max(MaxRadius, 1.0f);
    // Rescales what lies beyond the dead zone to 0 to 1, so the value does not jump at its edge.
    // With a radius of 72 and a dead zone of 0.08, an offset of 40 gives (0.556 - 0.08) / 0.92,
    // about 0.52.
    const float strength = clamp01((travel - Deadzone) / std::max(1 - Deadzone, 0.05f));
    if (OnValueChanged) OnValueChanged(normalizeSafe(offset) * strength);
}

void VirtualJoystickWidget::SyncRestPose() {
    if (!Background) return;
    // Call this only after a layout has placed the base: during a floating press it would
    // otherwise record the thumb's position as the rest position.
    DefaultCenter = Background->anchoredPosition();
    if (_floatingCenter) Background->setAnchoredPosition(*_floatingCenter);
}

void VirtualJoystickWidget::Release() {
    _floatingCenter.reset();
    _activePointerId = kNoPointer;
    if (Background && DefaultCenter != vec2(0)) Background->setAnchoredPosition(DefaultCenter);
    if (Knob) Knob->setAnchoredPosition(vec2(0));
    if (OnValueChanged) OnValueChanged(vec2(0));
}

vec2 SwipeLookWidget::NormalizeDelta(const vec2& rawPixelDelta, const Canvas* canvas) {
    constexpr float kMaxDelta = 160, kFramesPerSecond = 60, kMaxFrames = 6;
    // A frame of 1/60 second or less allows 160 units, 1/30 second allows 320, and six frames'
    // worth, 960, is the ceiling.
    const float limit = kMaxDelta * std::clamp(unscaledDeltaTime() * kFramesPerSecond, 1.0f, kMaxFrames);
    return glm::clamp(rawPixelDelta / PixelsPerUnit(canvas), -limit, limit);
}

void SwipeLookWidget::Moved(const vec2&, const vec2& delta) {
    if (delta != vec2(0) && OnSwipeDelta) OnSwipeDelta(delta);
}

void AimFireHoldWidget::SyncRestPose() {
    if (const Rectangle* rectangle = object().rectangle()) _restAnchoredPos = rectangle->anchoredPosition();
    const glm::vec3 scale = object().localScale();
    // Release restores this scale, so one near zero is replaced by 1. Otherwise the button would
    // stay invisible.
    _restLocalScale = glm::dot(scale, scale) > 0.01f ? scale : glm::vec3(1);
    _hasCapturedRest = true;
    // The layout has just overwritten the pressed scale. Without a layout in between, a second
    // call during a press would shrink the button again, to 0.8836.
    if (IsPressed()) object().setLocalScale(_restLocalScale * kPressedScale);
}

void AimFireHoldWidget::Pressed(const vec2&) {
    SyncRestPose();
    _longestDrag = 0;
    if (OnHoldChanged) OnHoldChanged(true);
}

void AimFireHoldWidget::Moved(const vec2& screenPos, const vec2& delta) {
    _longestDrag =
        std::max(_longestDrag, glm::distance(screenPos, _pressScreenPos) / PixelsPerUnit(RootCanvas));
    ApplyVisual360Follow(screenPos, false);
    if (ForwardDragAim && delta != vec2(0) && OnAimDragDelta) OnAimDragDelta(delta * DragAimMultiplier);
}

bool AimFireHoldWidget::IsLocked() const {
    return !Enable360VisualButtonFollow || (IsButtonPositionLocked && IsButtonPositionLocked());
}

void AimFireHoldWidget::EaseTowards(const vec2& position, float rate) {
    Rectangle& rectangle = *object().rectangle();
    const float fraction = smoothing(rate, std::clamp(unscaledDeltaTime(), 0.001f, 0.05f));
    rectangle.setAnchoredPosition(lerp(rectangle.anchoredPosition(), position, fraction));
}

void AimFireHoldWidget::ApplyVisual360Follow(const vec2& currentScreenPos, bool immediate) {
    Rectangle* rectangle = object().rectangle();
    if (!rectangle) return;
    if (IsLocked()) {
        _targetVisualOffset = vec2(0);
        if (_hasCapturedRest) rectangle->setAnchoredPosition(_restAnchoredPos);
        return;
    }
    const Ref<Object> parent = object().parent();
    // Anchored positions are in the parent's units: 60 pixels at a canvas scale of 1.5 under a
    // parent scaled by 2 make an offset of 20.
    const float parentScale = parent && parent->localScale().x > 0.1f ? parent->localScale().x : 1;
    _targetVisualOffset =
        Shortened((currentScreenPos - _pressScreenPos) / (PixelsPerUnit(RootCanvas) * parentScale),
                  std::max(MaxVisualDragRadius, 12.0f));
    if (immediate || !playing())
        rectangle->setAnchoredPosition(_restAnchoredPos + _targetVisualOffset);
    else
        EaseTowards(_restAnchoredPos + _targetVisualOffset, kFollowRate);
}

void AimFireHoldWidget::update() {
    Rectangle* rectangle = object().rectangle();
    if (!rectangle || !_hasCapturedRest) return;
    if (!IsPressed()) {
        if (glm::distance(rectangle->anchoredPosition(), _restAnchoredPos) > 0.2f)
            EaseTowards(_restAnchoredPos, kReturnRate);
        return;
    }
    // Easing goes on here because a finger at rest sends no drag events.
    if (IsLocked())
        rectangle->setAnchoredPosition(_restAnchoredPos);
    else
        EaseTowards(_restAnchoredPos + _targetVisualOffset, kFollowRate);
    PollTouch();
}

void AimFireHoldWidget::Release() {
    _targetVisualOffset = vec2(0);
    if (Rectangle* rectangle = object().rectangle(); rectangle && _hasCapturedRest) {
        rectangle->setAnchoredPosition(_restAnchoredPos);
        object().setLocalScale(_restLocalScale);
    }
    // The exchange clears the id before the callback, so a press ends with one report even if
    // Release is called again.
    if (std::exchange(_activePointerId, kNoPointer) != kNoPointer && OnHoldChanged) OnHoldChanged(false);
}

void HoldButtonWidget::Pressed(const vec2&) {
    if (OnHoldChanged) OnHoldChanged(true);
}

void HoldButtonWidget::Moved(const vec2&, const vec2& delta) {
    if (delta != vec2(0) && OnAimDragDelta) OnAimDragDelta(delta);
}

void HoldButtonWidget::Release() {
    _activePointerId = kNoPointer;
    // Reports false on each call, also when nothing was held, for example when an idle button is
    // disabled.
    if (OnHoldChanged) OnHoldChanged(false);
}

void HudActionTapDragGuard::endDrag(PointerEvent& event) {
    constexpr float kSlack = 28;
    const Ref<Button> button = object().get<Button>();
    if (!event.dragging || !WasLifted(event.pointer)) return;
    if (!button || !button->activeAndEnabled() || !button->usable()) return;
    if (RectContainsScreenPointWithPadding(object().rectangle(), event.position, kSlack)) button->click();
}

void AttachHudTapDragGuard(const Component* component) {
    // Reuses a guard that is there already, as two of them would click the button twice.
    if (component) component->object().getOrAdd<HudActionTapDragGuard>();
}

bool RectContainsScreenPointWithPadding(const Rectangle* rectangle, const vec2& screenPos, float pad) {
    const auto local = screenToLocal(rectangle, screenPos);
    if (!local) return false;
    // The local point and the box share one origin: a box from -50 to 50 with a pad of 28 accepts
    // 78 but not 79.
    const Rect box = rectangle->rect();
    return local->x >= box.x - pad && local->x <= box.right() + pad && local->y >= box.y - pad &&
           local->y <= box.top() + pad;
}

} // namespace lumivex
