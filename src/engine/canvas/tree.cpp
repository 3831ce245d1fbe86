/*
 * Flattens a canvas's hierarchy, depth first, into items from back to front, the masks around them
 * and the rectangles whose size changed. What a parent passes down travels by value in an `Above`,
 * so a change made for one branch never reaches its siblings, while the three lists are shared by
 * the whole walk. Items refer to masks by index, so `inside` needs the lists of the same walk that
 * produced the item.
 */
#include "engine/canvas/tree.h"

#include <cmath>

namespace eng::canvas {

Transform Transform::below(const Object& object, const glm::vec3& position) const {
    const glm::quat& turn = object.localRotation();
    const glm::vec3& scale = object.localScale();
    Transform child;
    // The position is in the parent's space, so it uses the parent's axes; the object's own turn
    // and scale affect only what lies below it.
    child.at = x * position.x + y * position.y + z * position.z + at;
    if (turn == kIdentity) {
        child.x = x * scale.x;
        child.y = y * scale.y;
        child.z = z * scale.z;
        return child;
    }
    const glm::mat3 turned = glm::mat3_cast(turn);
    const auto axis = [&](const glm::vec3& a) { return x * a.x + y * a.y + z * a.z; };
    child.x = axis(turned[0] * scale.x);
    child.y = axis(turned[1] * scale.y);
    child.z = axis(turned[2] * scale.z);
    return child;
}

bool Transform::unproject(const glm::vec2& canvas, glm::vec2& local) const {
    // Solves p = x * a + y * b by Cramer's rule, ignoring depth. With x = (2, 0), y = (0, 4) and p
    // = (4, 8), the area is 8 and the result (2, 2).
    const float area = x.x * y.y - x.y * y.x;
    if (std::abs(area) < 1e-12f) return false;
    const glm::vec2 p = canvas - glm::vec2(at);
    local = {(p.x * y.y - p.y * y.x) / area, (p.y * x.x - p.x * x.y) / area};
    return true;
}

void Tree::walk(Canvas& canvas) {
    shown.clear();
    masks.clear();
    resized.clear();
    const Object& root = canvas.object();
    if (!root.activeInHierarchy() || !canvas.enabled() || !root.rectangle()) return;
    Access::updateTransform(canvas);

    Rectangle& rectangle = *root.rectangle();
    const glm::vec2 size = canvas.size();
    if (size != Access::reportedSize(rectangle)) resized.push_back(&rectangle);
    // Its local origin is its pivot, as usual; canvas coordinates are relative to the centre.
    Above here{{}, size, rectangle.pivot(), 1, -1, {}, true};
    // With pivot (0, 0) and size 800 by 600 the origin lands at (-400, -300), the lower corner.
    here.transform.at = glm::vec3((rectangle.pivot() - glm::vec2(0.5f)) * size, 0);
    show(root, Access::parts(rectangle), here);
}

void Tree::visitChildren(const Object& object, const Above& above) {
    for (const Object* child : detail::childrenOf(object)) {
        if (child->active()) visit(*child, above);
    }
}

void Tree::visit(const Object& object, const Above& above) {
    Rectangle* rectangle = object.rectangle();
    if (!rectangle) {
        // A plain object between rectangles has no size of its own.
        Above here = above;
        here.transform = above.transform.below(object, object.localPosition());
        // Rectangles below are laid out against an empty parent, but still inherit alpha, mask and
        // clip.
        here.size = glm::vec2(0);
        visitChildren(object, here);
        return;
    }
    const Access::Parts& parts = Access::parts(*rectangle);
    if (parts.canvas) return; // draws itself

    const glm::vec2 size = Access::size(*rectangle, above.size);
    if (size != Access::reportedSize(*rectangle)) resized.push_back(rectangle);
    show(object, parts,
         {above.transform.below(object, Access::localPositionIn(*rectangle, above.size, above.pivot)), size,
          rectangle->pivot(), above.alpha, above.mask, above.clip, above.touchable});
}

void Tree::show(const Object& object, const Access::Parts& parts, Above here) {
    if (on(parts.group)) {
        // Alphas multiply: 0.5 inside 0.5 gives 0.25.
        here.alpha *= clamp01(parts.group->alpha);
        here.touchable = here.touchable && parts.group->takesTouches;
    }
    const bool masking = on(parts.mask) && parts.graphic && !parts.graphic->destroyed();
    if (on(parts.graphic)) {
        // Added before its own clip and mask are applied below, so these affect only descendants.
        shown.push_back({parts.graphic, here.transform, here.size, here.pivot, here.alpha, here.mask,
                         here.clip, here.touchable, !masking || parts.mask->showsImage});
    }
    const auto addMask = [&](Graphic* image) {
        const glm::vec2 low = -here.pivot * here.size;
        // The enclosing mask is stored before `here.mask` moves on to the new one, which links the
        // chain that `inside` follows.
        masks.push_back({here.mask, image, here.transform, {low.x, low.y, here.size.x, here.size.y}});
        here.mask = static_cast<int>(masks.size()) - 1;
    };
    if (on(parts.clip)) {
        if (here.transform.upright()) {
            const glm::vec2 low = here.transform.point(-here.pivot * here.size);
            const glm::vec2 high = here.transform.point((glm::vec2(1) - here.pivot) * here.size);
            // Upright boxes intersect to a single box. If they don't overlap, low exceeds high and
            // the clip contains no point.
            here.clip = {glm::max(here.clip.low, low), glm::min(here.clip.high, high)};
        } else {
            addMask(nullptr);
        }
    }
    if (masking) addMask(parts.graphic);
    visitChildren(object, here);
}

bool Tree::inside(const TreeItem& item, const glm::vec2& point) const {
    if (!item.clip.contains(point)) return false;
    for (int at = item.mask; at >= 0; at = masks[static_cast<std::size_t>(at)].outer) {
        const Mask& mask = masks[static_cast<std::size_t>(at)];
        glm::vec2 local;
        // A mask seen edge-on can't be unprojected and so contains nothing.
        if (!mask.transform.unproject(point, local) || !mask.rect.contains(local)) return false;
    }
    return true;
}

} // namespace eng::canvas
