#pragma once

#include "engine/scene/transform.h"
#include "engine/ui_layout.h"
#include "engine/ui_mesh.h"

#include <vector>

namespace eng::canvas {

/// Gives the canvas sources access to each other's private members.
struct Access {
    using Parts = Rectangle::Parts;

    /// Returns the object's parts, creating a rectangle if it has none.
    static Parts& partsOf(Object& object);
    static Parts& parts(Rectangle& rectangle) { return rectangle._parts; }
    static const Parts& parts(const Rectangle& rectangle) { return rectangle._parts; }
    /// Returns existing parts only; never creates a rectangle.
    static Parts* partsIfAny(const Object& object) {
        Rectangle* rectangle = object.rectangle();
        return rectangle ? &rectangle->_parts : nullptr;
    }

    // The same computation as the rectangle's own, for traversals that already know the parent.
    static glm::vec2 size(const Rectangle& r, const glm::vec2& parent) {
        return (r._anchorMax - r._anchorMin) * parent + r._sizeDelta;
    }
    /// The pivot, relative to the parent's pivot.
    static glm::vec3 localPositionIn(const Rectangle& r, const glm::vec2& parent,
                                     const glm::vec2& parentPivot) {
        const glm::vec2 anchor = r._anchorMin + (r._anchorMax - r._anchorMin) * r._pivot;
        return {(anchor - parentPivot) * parent + r._anchoredPosition, r._depth};
    }

    static glm::vec2& reportedSize(Rectangle& rectangle) { return rectangle._reportedSize; }
    static void updateTransform(Canvas& canvas) { canvas.updateTransform(); }
    static std::shared_ptr<RenderData>& renderData(Canvas& canvas) { return canvas._renderData; }

    static bool& dirty(Graphic& graphic) { return graphic._dirty; }
    static Color& color(Graphic& graphic) { return graphic._color; }
    static std::unique_ptr<CachedMesh>& cachedMesh(Graphic& graphic) { return graphic._cachedMesh; }
    static void build(Graphic& graphic, std::vector<UiVertex>& triangles) { graphic.build(triangles); }

    static void setWidths(LayoutPart& part) { part.setWidths(); }
    static void setHeights(LayoutPart& part) { part.setHeights(); }
    static float neededHeight(const LayoutPart& part) { return part.neededHeight(); }
};

/// Live canvases, by sorting order and age: the last draws on top.
const std::vector<Canvas*>& canvases();

template <class T> bool on(const T* component) {
    return component && component->enabled() && !component->destroyed();
}

} // namespace eng::canvas
