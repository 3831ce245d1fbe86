/*
 * Picks a prop model that fits a footprint, measures it by its renderers and centres it on a
 * parent. Size and position come from the world bounds of the whole hierarchy, because a mesh may
 * lie far from its object's origin.
 */
#include "battle/actors/prop_fitting.h"

#include "battle/effects/props.h"
#include "engine/render.h"
#include "models/model_factory.h"

#include <iterator>
#include <optional>

namespace lumivex {

eng::Ref<eng::Object> InstantiateCompactSingleProp(float maxFootprintXZ,
                                                   std::initializer_list<std::string_view> paths) {
    for (const std::string_view& path : paths) {
        // Most maps have no model of their own, so only the last choice counts as missing in the log.
        if (&path != std::prev(paths.end()) && !LoadModelAssets(path)) continue;
        eng::Ref<eng::Object> prop = InstantiatePropNoCollider(path);
        if (!prop) continue;
        const glm::vec3 size = ComputeHierarchyRendererBounds(*prop).size();
        // The last test refuses models with next to no extent, such as one without renderers.
        if (size.x <= maxFootprintXZ && size.z <= maxFootprintXZ && glm::dot(size, size) >= 0.001f)
            return prop;
        // A refused model is already in the scene, so it must be removed before the next is tried.
        eng::destroy(prop);
    }
    return {};
}

eng::Bounds ComputeHierarchyRendererBounds(const eng::Object& object) {
    // Starts from the first renderer's bounds; an empty box at the origin would stretch the result
    // to there.
    std::optional<eng::Bounds> all;
    for (const eng::Ref<eng::Renderer>& renderer : object.getAllInSubtree<eng::Renderer>(true)) {
        if (all)
            all->include(renderer->worldBounds());
        else
            all = renderer->worldBounds();
    }
    return all.value_or(eng::Bounds());
}

eng::Bounds CenterPropAtWorldOrigin(eng::Object& prop, eng::Object& parent, PropAnchor anchor,
                                    float uniformScale) {
    prop.setParent(&parent, eng::Keep::Local);
    prop.setLocalPosition(eng::kZero);
    prop.setLocalScale(uniformScale);
    // Measured after parenting and scaling, since both change the world bounds.
    eng::Bounds bounds = ComputeHierarchyRendererBounds(prop);
    if (glm::dot(bounds.size(), bounds.size()) <= 1e-4f) return bounds;

    glm::vec3 anchorPoint = bounds.center;
    if (anchor == PropAnchor::Bottom) anchorPoint.y = bounds.low().y;
    // Moves the prop by the gap between anchor and parent: with the parent at x 5 and the mesh
    // centre at x 7, it shifts by -2.
    prop.setPosition(prop.position() + parent.position() - anchorPoint);
    return ComputeHierarchyRendererBounds(prop);
}

} // namespace lumivex
