#pragma once

#include "engine/graphics/view.h"

#include <array>

/// Where the sun's two shadow maps lie: a fine one round the near part of the view and a coarse one round all
/// that has shadows. They move in whole texels, so that edges stand still while the camera moves.
namespace eng::gfx {

struct ShadowMaps {
    struct Map {
        glm::mat4 worldToClip{1}, worldToMap{1}; ///< to -1..1, and to 0..1 for looking up
        Frustum casters;                         ///< open toward the sun
        float texel = 0;                         ///< in metres
    };
    std::array<Map, 2> maps;
    int size = 0; ///< texels a side; 0 without shadows
    float end = 0, strength = 0;
    bool soft = false;
    float bias = 0, normalBias = 0;

    static ShadowMaps of(const View& view, const Light* sun);

    /// Whether something casts a shadow that only the coarse map can show. Nobody looks there for what lies
    /// wholly in the fine one, nor sees what is smaller than its texels.
    bool coarseNeeds(const Bounds& bounds) const;
};

} // namespace eng::gfx
