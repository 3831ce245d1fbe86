/*
 * Turns touches on a track into a value, and shares them with a surrounding scroll view. A press
 * starts in potentialDrag, which sets the state that the later pointer methods go by: without a
 * list it slides at once, otherwise the first clear movement decides between sliding and
 * scrolling. Values pass through setValue, which moves the parts and then reports the change.
 */
#include "engine/canvas/text_input.h"
#include "engine/ui_widgets.h"

#include <cmath>

namespace eng {

/// How far, in canvas units, a touch goes before it either slides or scrolls the list.
static constexpr float kDecisionDistance = 10;

void Slider::setParts(Rectangle* fill, Rectangle* handle) {
    _fill = fill;
    _handle = handle;
    updateAnchors();
}

void Slider::setRange(float min, float max, bool wholeNumbers) {
    _min = min;
    _max = max;
    _wholeNumbers = wholeNumbers;
    setValue(_value);
    // Needed even after setValue, which returns early for an unchanged value although the new
    // range shifts its fraction.
    updateAnchors();
}

void Slider::setValue(float value) {
    if (!std::isfinite(value)) return;
    value = clampLow(value, _min, _max);
    if (_wholeNumbers) value = roundEven(value);
    if (value == _value) return;
    _value = value;
    updateAnchors();
    changed.call(_value);
}

void Slider::updateAnchors() {
    const float fraction = _max > _min ? clamp01((_value - _min) / (_max - _min)) : 0;
    if (_fill) _fill->setAnchorMax({fraction, _fill->anchorMax().y});
    if (_handle) _handle->setAnchors({fraction, _handle->anchorMin().y}, {fraction, _handle->anchorMax().y});
}

std::optional<float> Slider::along(const PointerEvent& event) const {
    const Rectangle* track = nullptr;
    for (const Ref<Rectangle>& part : {_handle, _fill}) {
        if (!track && part) track = part->parent();
    }
    if (!track) track = object().rectangle();
    const auto local = screenToLocal(track, event.position);
    if (!local || track->width() <= 0) return {};
    // The result may lie outside 0 to 1 when the finger leaves the track; setValue clamps what
    // comes of it.
    return (local->x - track->rect().x) / track->width();
}

void Slider::potentialDrag(PointerEvent& event) {
    // Small movements must arrive too, because drag applies its own distance before it decides.
    event.dragThreshold = false;
    _grabbed = 0;
    // The handle stays under the finger where it was grabbed.
    if (containsScreenPoint(_handle, event.position)) {
        if (const auto at = along(event)) _grabbed = *at - _handle->anchorMin().x;
    }
    _list = object().getInParents<ScrollView>();
    _press = _list ? Press::Undecided : Press::Slides;
    if (_list) _list->potentialDrag(event);
}

void Slider::pointerDown(PointerEvent& event) {
    if (_press == Press::Slides) slide(event);
}

void Slider::pointerClick(PointerEvent& event) {
    if (_press == Press::Undecided) slide(event);
}

void Slider::drag(PointerEvent& event) {
    if (_press == Press::Undecided) {
        const Ref<Canvas> canvas = object().rectangle()->canvas();
        const glm::vec2 travelled = glm::abs(event.position - event.pressPosition);
        if (glm::length(travelled) <= kDecisionDistance * (canvas ? canvas->scale() : 1)) return;
        _press = travelled.y > travelled.x ? Press::Scrolls : Press::Slides;
        if (_press == Press::Scrolls && _list) _list->beginDrag(event);
    }
    if (_press == Press::Slides) slide(event);
    if (_press == Press::Scrolls && _list) _list->drag(event);
}

void Slider::endDrag(PointerEvent& event) {
    if (_press == Press::Scrolls && _list) _list->endDrag(event);
}

void Slider::slide(const PointerEvent& event) {
    if (!_interactable || !canvas::usableByGroups(object())) return;
    // In a range from 0 to 10, a finger at 0.62 that grabbed the handle 0.02 off its anchor gives
    // 0.6 * 10 = 6.
    if (const auto at = along(event)) setValue(_min + (*at - _grabbed) * (_max - _min));
}

} // namespace eng
