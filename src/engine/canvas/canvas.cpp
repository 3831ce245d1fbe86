/*
 * Keeps the list of live canvases in drawing order, places each canvas in the world, and converts
 * between screen pixels and rectangle coordinates. A canvas joins the list when constructed and
 * leaves it in `destroyedNow`. New cameras, plane distances and reference sizes lead to
 * `updateTransform`, which stores the pixel size and the scale that `scale` then returns until the
 * pixel size changes.
 */
#include "engine/canvas/access.h"
#include "engine/canvas/render_data.h"
#include "engine/display.h"

#include <algorithm>
#include <cmath>

namespace eng {

using canvas::Access;

namespace {
std::vector<Canvas*>& all() {
    static auto& live = *new std::vector<Canvas*>;
    return live;
}
} // namespace

// Returns the shared list itself, so creating a canvas during a loop over it can invalidate the
// iterators.
const std::vector<Canvas*>& canvas::canvases() {
    auto& live = all();
    std::erase_if(live, [](const Canvas* canvas) { return canvas->destroyed(); });
    // Their order seldom changes, so this check usually avoids the stable sort.
    const auto before = [](const Canvas* a, const Canvas* b) {
        return a->sortingOrder() < b->sortingOrder();
    };
    if (!std::is_sorted(live.begin(), live.end(), before)) {
        // Ids settle ties, since `std::sort` does not keep equal elements in order.
        std::sort(live.begin(), live.end(), [&](const Canvas* a, const Canvas* b) {
            return a->sortingOrder() != b->sortingOrder() ? before(a, b) : a->id() < b->id();
        });
    }
    return live;
}

Canvas::Canvas() : _renderData(std::make_shared<canvas::RenderData>()) {
    Access::partsOf(object()).canvas = this;
    all().push_back(this);
    updateTransform();
}

void Canvas::destroyedNow() {
    std::erase(all(), this);
    Access::Parts* parts = Access::partsIfAny(object());
    // Another canvas may have taken the entry since; only our own is cleared.
    if (parts && parts->canvas == this) parts->canvas = nullptr;
}

void Canvas::setCamera(Camera* camera) {
    _camera = camera;
    updateTransform();
}

void Canvas::setPlaneDistance(float distance) {
    _planeDistance = distance;
    updateTransform();
}

void Canvas::setReference(const glm::vec2& size, float match) {
    if (size == _referenceSize && match == _match) return;
    _referenceSize = size;
    _match = clamp01(match);
    updateTransform();
}

glm::vec2 Canvas::pixelSize() const {
    const glm::vec2 pixels = _camera ? _camera->pixelSize() : glm::vec2(screenSize());
    // At least one pixel each way, because `updateTransform` divides by the height and by a scale
    // derived from this size.
    return glm::max(pixels, glm::vec2(1));
}

float Canvas::scale() const {
    if (_referenceSize.x <= 0 || _referenceSize.y <= 0) return 1;
    const glm::vec2 pixels = pixelSize();
    // The stored scale holds only for the pixel size it was computed with.
    if (pixels != _placedSize || _placedScale <= 0) {
        // `_match` blends from the width ratio (0) to the height ratio (1). For a reference of
        // 1000 x 500 on 2000 x 2000 pixels the ratios are 2 and 4, and a match of 0.5 gives about
        // 2.83.
        const glm::vec2 ratio = pixels / _referenceSize;
        return std::pow(ratio.x, 1 - _match) * std::pow(ratio.y, _match);
    }
    return _placedScale;
}

/// On the camera's plane, or where one world unit is one screen pixel.
void Canvas::updateTransform() {
    const glm::vec2 pixels = pixelSize();
    // Makes `scale` compute afresh, as the reference may have changed while the pixel size did
    // not.
    _placedScale = 0;
    const float scale = this->scale();
    const bool resized = _placedSize != pixels;
    _placedSize = pixels;
    _placedScale = scale;

    glm::vec3 middle(pixels * 0.5f, 0);
    glm::quat turned = kIdentity;
    float unit = scale;
    if (_camera) {
        const glm::vec3 low = _camera->viewportToWorld({0.5f, 0, _planeDistance});
        const glm::vec3 high = _camera->viewportToWorld({0.5f, 1, _planeDistance});
        middle = (low + high) * 0.5f;
        turned = _camera->object().rotation();
        // World height of the view per pixel, times pixels per canvas unit: 9 world units over
        // 1080 pixels at scale 1.5 give 0.0125.
        unit = glm::distance(low, high) / pixels.y * scale;
    }
    Object& own = object();
    const Ref<Object> parent = own.parent();
    // The parent's transform is undone, so that the canvas lands in the same place under any
    // parent position. The lower limit on the parent's scale avoids a division by zero.
    const glm::vec3 position = parent ? parent->pointToLocal(middle) : middle;
    const glm::quat rotation = parent ? glm::inverse(parent->rotation()) * turned : turned;
    const glm::vec3 size =
        glm::vec3(unit) / (parent ? glm::max(parent->worldScale(), glm::vec3(1e-6f)) : kOne);
    // Each change invalidates all descendant transforms.
    if (own.localPosition() != position) own.setLocalPosition(position);
    if (own.localRotation() != rotation) own.setLocalRotation(rotation);
    if (own.localScale() != size) own.setLocalScale(size);
    // A new pixel size can leave position, rotation and scale equal, so it is announced
    // separately.
    if (resized) detail::transformChanged(own);
}

glm::vec2 worldToScreen(const glm::vec3& point, const Camera* camera) {
    return camera ? glm::vec2(camera->worldToScreen(point)) : glm::vec2(point);
}

std::optional<glm::vec2> screenToLocal(const Rectangle* rectangle, const glm::vec2& pixel) {
    if (!rectangle || rectangle->destroyed()) return {};
    const Ref<Canvas> canvas = rectangle->canvas();
    if (!canvas) return {};
    // The screen may have changed size since the last placement.
    Access::updateTransform(*canvas);
    const Ref<Camera> camera = canvas->camera();
    // Without a camera, world x and y are pixels, so the ray starts far in front and runs straight
    // ahead.
    const Ray ray = camera ? camera->screenRay(pixel) : Ray({pixel, -1e4f}, kForward);
    const Object& object = rectangle->object();
    const glm::vec3 from = object.pointToLocal(ray.origin), along = object.vectorToLocal(ray.direction);
    // Gives up on a ray parallel to the rectangle's plane and on values that are not finite.
    if (std::abs(along.z) < 1e-6f * glm::length(along) || !isFinite(from) || !isFinite(along)) return {};
    // The plane is z = 0 in local space; a negative distance means that it lies behind the ray's
    // start.
    const float distance = -from.z / along.z;
    if (distance < 0) return {};
    return glm::vec2(from + along * distance);
}

bool containsScreenPoint(const Rectangle* rectangle, const glm::vec2& pixel) {
    const auto local = screenToLocal(rectangle, pixel);
    return local && rectangle->rect().contains(*local);
}

glm::vec2 viewportToCanvas(const Canvas& canvas, const glm::vec2& point) {
    // Canvas coordinates start at the centre: on an 800 x 600 canvas, (1, 0.5) becomes (400, 0).
    return (point - glm::vec2(0.5f)) * canvas.size();
}

glm::vec2 localToLocal(const Rectangle& from, const glm::vec2& point, const Rectangle& to) {
    // Goes through world space and drops the depth relative to the target's plane.
    return glm::vec2(to.object().pointToLocal(from.object().pointToWorld({point, 0})));
}

} // namespace eng
