#pragma once

#include "engine/graphics/registry.h"
#include "engine/render.h"

/// Everything that takes part in rendering, including inactive objects.
namespace eng::gfx {

struct World {
    Registry<Renderer> renderers;
    Registry<Camera> cameras;
    Registry<Light> lights;
};
World& world();

} // namespace eng::gfx
