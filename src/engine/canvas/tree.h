#pragma once

#include "engine/canvas/access.h"

#include <vector>

/// A canvas's current hierarchy, flattened into visible and touchable items. Drawing and hit testing traverse
/// it afresh each time, so no change notification is needed.
namespace eng::canvas {

/// Transforms from a rectangle's local space to canvas units relative to the canvas centre. Computed
/// independently of world space, where a distant camera would lose pixels of precision.
struct Transform {
    glm::vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, at{0};

    Transform below(const Object& object, const glm::vec3& position) const;
    glm::vec2 point(const glm::vec2& p) const {
        return glm::vec2(x) * p.x + glm::vec2(y) * p.y + glm::vec2(at);
    }
    /// The inverse transform, for flat or tilted rectangles; fails for one seen edge-on.
    bool unproject(const glm::vec2& canvas, glm::vec2& local) const;
    /// Neither rotated nor mirrored.
    bool upright() const { return x.y == 0 && y.x == 0 && x.x > 0 && y.y > 0; }
};

struct Clip {
    glm::vec2 low{-1e9f}, high{1e9f};
    bool contains(const glm::vec2& p) const {
        return p.x >= low.x && p.y >= low.y && p.x < high.x && p.y < high.y;
    }
    bool empty() const { return low.x >= high.x || low.y >= high.y; }
    bool operator==(const Clip&) const = default;
};

/// A shape that clips its descendants, and its enclosing mask.
struct Mask {
    int outer = -1;
    Graphic* image = nullptr; ///< null for a plain rotated box
    Transform transform;
    Rect rect;
};

struct TreeItem {
    Graphic* graphic;
    Transform transform;
    glm::vec2 size, pivot;
    float alpha;
    int mask;
    Clip clip;
    bool touchable; ///< no group above lets touches through
    bool seen;      ///< not a mask that hides its own image
};

struct Tree {
    std::vector<TreeItem> shown; ///< from back to front
    std::vector<Mask> masks;
    /// Rectangles whose size differs from the one last reported to their components.
    std::vector<Rectangle*> resized;

    void walk(Canvas& canvas);
    /// Whether a point of the canvas lies inside all masks of that item.
    bool inside(const TreeItem& shown, const glm::vec2& point) const;

private:
    struct Above {
        Transform transform;
        glm::vec2 size, pivot;
        float alpha;
        int mask;
        Clip clip;
        bool touchable;
    };
    void visit(const Object& object, const Above& above);
    /// Adds the object at its transform, then its descendants.
    void show(const Object& object, const Access::Parts& parts, Above here);
    void visitChildren(const Object& object, const Above& above);
};

} // namespace eng::canvas
