#pragma once

#include "engine/graphics/view.h"

#include <array>

/// Places the sun's two shadow cascades: a fine one around the near part of the view and a coarse one around
/// the whole shadow range. They snap to texels, so that edges don't shimmer as the camera moves.
namespace eng::gfx {

struct ShadowMaps {
    struct Map {
        glm::mat4 worldToClip{1}, worldToMap{1}; ///< to -1..1, and to 0..1 for sampling
        Frustum casters;                         ///< open toward the sun
        float texel = 0;                         ///< in metres
    };
    std::array<Map, 2> maps;
    int size = 0; ///< texels per side; 0 without shadows
    float end = 0, strength = 0;
    bool soft = false;
    float bias = 0, normalBias = 0;

    static ShadowMaps of(const View& view, const Light* sun);

    /// Whether a caster must be drawn into the coarse map. Casters entirely inside the fine map or smaller
    /// than a coarse texel are skipped.
    bool needsCoarseMap(const Bounds& bounds) const;
};

} // namespace eng::gfx
