#pragma once

#include "engine/space.h"

#include <optional>

namespace eng {
class Object;
}

namespace lumivex {

/// A rectangle on the ground. The vectors hold world x and z.
struct GroundRect {
    glm::vec2 Min{0}, Max{0};

    static GroundRect Around(const glm::vec3& point) { return {{point.x, point.z}, {point.x, point.z}}; }
    static GroundRect Under(const eng::Bounds& box) { return Around(box.low()).Merged(Around(box.high())); }

    glm::vec2 Size() const { return Max - Min; }
    bool IsLargerThan(float side) const { return Size().x > side && Size().y > side; }
    bool Contains(const glm::vec3& p) const {
        return p.x >= Min.x && p.x <= Max.x && p.z >= Min.y && p.z <= Max.y;
    }
    GroundRect Grown(float margin) const { return {Min - margin, Max + margin}; }
    GroundRect Shrunk(float margin) const { return Grown(-margin); }
    GroundRect Merged(const GroundRect& o) const { return {glm::min(Min, o.Min), glm::max(Max, o.Max)}; }
    GroundRect Clipped(const GroundRect& o) const { return {glm::max(Min, o.Min), glm::min(Max, o.Max)}; }
};

/// What the objects of a map say about its size.
struct MapExtent {
    eng::Bounds Ground{eng::kZero, {40, 10, 40}};
    std::optional<GroundRect> AirWalls;
    std::optional<float> WaterTop; ///< of the highest large, flat water surface
};
MapExtent MeasureMap(const eng::Object& map);

} // namespace lumivex
