/*
 * Derives a map's ground box, air wall rectangle and water height in two passes, one over its
 * renderers and one over its mesh colliders. Names decide which group a box belongs to, and boxes
 * of one group are merged into one.
 */
#include "battle/arena/map_extent.h"

#include "battle/arena/scenery_names.h"
#include "engine/physics.h"
#include "engine/render.h"

namespace lumivex {

namespace {

void Include(std::optional<eng::Bounds>& all, const eng::Bounds& box) {
    // The first box starts the union. Beginning with a default box would pull the union towards
    // the origin.
    if (all)
        all->include(box);
    else
        all = box;
}

bool IsBackdropName(std::string_view name) {
    return IsWaterOrSkyName(name) || NameContains(name, "ocean") || NameContains(name, "far");
}

bool IsWater(const eng::Renderer& renderer) {
    const std::string& name = renderer.object().name();
    const eng::Ref<eng::Material> material = renderer.material();
    return NameContains(name, "water") || NameContains(name, "ocean") ||
           (material && NameContains(material->shaderName(), "water"));
}

} // namespace

MapExtent MeasureMap(const eng::Object& map) {
    MapExtent extent;
    std::optional<eng::Bounds> visible;
    for (const eng::Ref<eng::Renderer>& renderer : map.getAllInSubtree<eng::Renderer>(true)) {
        const eng::Bounds box = renderer->worldBounds();
        // Backdrops stay out of the visible box but still go through the water test below, since
        // water is itself a backdrop name.
        if (!IsBackdropName(renderer->object().name())) Include(visible, box);
        const bool isSurface = box.size().y < 8 && GroundRect::Under(box).IsLargerThan(24);
        if (isSurface && IsWater(*renderer) && (!extent.WaterTop || box.high().y > *extent.WaterTop))
            extent.WaterTop = box.high().y;
    }

    std::optional<eng::Bounds> ground, airWalls, anyCollider;
    for (const eng::Ref<eng::MeshCollider>& collider : map.getAllInSubtree<eng::MeshCollider>(true)) {
        const std::string& name = collider->object().name();
        const eng::Bounds box = collider->worldBounds();
        // Counts air walls and backdrops too, so that a map with no other colliders still gets a
        // size.
        Include(anyCollider, box);
        if (IsAirWallGroupName(name))
            Include(airWalls, box);
        else if (!IsBackdropName(name))
            Include(ground, box);
    }
    if (airWalls) extent.AirWalls = GroundRect::Under(*airWalls);
    // The first that exists wins: ground colliders, any colliders, visible meshes, then the
    // default box.
    extent.Ground = ground.value_or(anyCollider.value_or(visible.value_or(extent.Ground)));
    return extent;
}

} // namespace lumivex
