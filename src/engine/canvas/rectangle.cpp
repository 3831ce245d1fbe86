/*
 * Computes where a rectangle lies from its anchors, pivot, anchored position and size delta. The
 * setters store a value and report the changed transform; sizes and positions are worked out on
 * demand, going up the parents as far as they matter. A rectangle registers as the position driver
 * of its object and derives the local position from the layout.
 */
#include "engine/canvas/access.h"

namespace eng {

using canvas::Access;

Access::Parts& Access::partsOf(Object& object) {
    if (!object.rectangle()) object.add<Rectangle>();
    return object.rectangle()->_parts;
}

Rectangle::Rectangle() {
    // Only the first rectangle of an object drives it; destroyedNow likewise lets go only if it is
    // that one.
    if (!object().rectangle()) detail::setPositionDriver(object(), this, this);
}

void Rectangle::destroyedNow() {
    if (object().rectangle() == this) detail::setPositionDriver(object(), nullptr, nullptr);
}

void Rectangle::setAnchors(const glm::vec2& min, const glm::vec2& max) {
    // Equal values return early here and in the other setters, so repeating a layout doesn't mark
    // the transform as changed.
    if (min == _anchorMin && max == _anchorMax) return;
    _anchorMin = min;
    _anchorMax = max;
    detail::transformChanged(object());
}

void Rectangle::setPivot(const glm::vec2& fraction) {
    if (fraction == _pivot) return;
    _pivot = fraction;
    detail::transformChanged(object());
}

void Rectangle::setAnchoredPosition(const glm::vec2& position) {
    if (position == _anchoredPosition) return;
    _anchoredPosition = position;
    detail::transformChanged(object());
}

void Rectangle::setSizeDelta(const glm::vec2& delta) {
    if (delta == _sizeDelta) return;
    _sizeDelta = delta;
    detail::transformChanged(object());
}

void Rectangle::setOffsets(const glm::vec2& min, const glm::vec2& max) {
    // The size goes first, as the position is computed from the new delta. Offsets 10 and -10 with
    // pivot 0.5 give delta -20 and position 10 - 10 = 0.
    setSizeDelta(max - min);
    setAnchoredPosition(min + _sizeDelta * _pivot);
}

void Rectangle::stretch(const glm::vec2& anchorMin, const glm::vec2& anchorMax, const glm::vec2& offsetMin,
                        const glm::vec2& offsetMax) {
    setAnchors(anchorMin, anchorMax);
    setOffsets(offsetMin, offsetMax);
}

Rectangle* Rectangle::parent() const {
    const Ref<Object> parent = object().parent();
    return parent ? parent->rectangle() : nullptr;
}

glm::vec2 Rectangle::size() const {
    if (_parts.canvas) return _parts.canvas->size();
    // Most rectangles have coincident anchors on some axis, and don't depend on their ancestors on that axis.
    if (_anchorMin == _anchorMax) return _sizeDelta;
    const Rectangle* above = parent();
    return Access::size(*this, above ? above->size() : glm::vec2(0));
}

// Changes the delta by what is missing: size 180 with delta -20, to become 100, gets -20 + 100 -
// 180 = -100.
void Rectangle::setSize(const glm::vec2& size) { setSizeDelta(_sizeDelta + size - this->size()); }

Rect Rectangle::rect() const {
    const glm::vec2 all = size();
    // The pivot is the origin: 100 by 40 with a centred pivot starts at (-50, -20).
    return {-_pivot.x * all.x, -_pivot.y * all.y, all.x, all.y};
}

std::vector<glm::vec3> Rectangle::worldCorners() const {
    const Rect box = rect();
    const glm::mat4& toWorld = object().localToWorld();
    std::vector<glm::vec3> corners;
    corners.reserve(4);
    for (const glm::vec3& corner : {glm::vec3(box.x, box.y, 0), glm::vec3(box.x, box.top(), 0),
                                    glm::vec3(box.right(), box.top(), 0), glm::vec3(box.right(), box.y, 0)})
        corners.push_back(transformPoint(toWorld, corner));
    return corners;
}

Ref<Canvas> Rectangle::canvas() const {
    const Rectangle* at = this;
    while (at && !at->_parts.canvas) at = at->parent();
    // Null outside any canvas.
    return at ? at->_parts.canvas : nullptr;
}

// A canvas positions itself; its anchored position is its position.
glm::vec3 Rectangle::localPosition() const {
    if (_parts.canvas) return {_anchoredPosition, _depth};
    const Rectangle* above = parent();
    return above ? Access::localPositionIn(*this, above->size(), above->_pivot)
                 : glm::vec3(_anchoredPosition, _depth);
}

void Rectangle::setLocalPosition(const glm::vec3& position) {
    // Adding the difference keeps the share that comes from the anchors.
    _anchoredPosition += glm::vec2(position) - glm::vec2(localPosition());
    _depth = position.z;
}

} // namespace eng
