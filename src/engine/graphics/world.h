#pragma once

#include "engine/graphics/registry.h"
#include "engine/render.h"

/// Everything that takes part in rendering, including inactive objects.
namespace eng::gfx {

struct World {
    Registry<Renderer> renderers;
    Registry<Camera> cameras;
    Registry<Light> lights;

    /// The layers that have renderers, if none was added and no object changed its layer since they were
    /// counted. Most cameras of a screen draw canvases only, and need not ask every renderer.
    std::uint32_t usedLayers = kAllLayers;
    int usedLayersVersion = -1;
};
World& world();

} // namespace eng::gfx
