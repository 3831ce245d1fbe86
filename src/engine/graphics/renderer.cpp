/*
 * Registers renderers and lights with one world from construction to destruction, and manages the
 * materials of a renderer. Materials are shared until `ownMaterial` replaces one with a copy. The
 * copy's id is remembered, so asking again returns it instead of copying once more.
 */
#include "engine/render.h"

#include "engine/graphics/world.h"

#include <algorithm>

namespace eng {

gfx::World& gfx::world() {
    static World& all = *new World; // the last components may be destroyed after all statics
    return all;
}

Renderer::Renderer(RendererKind kind, std::vector<Ref<Material>> materials)
    : _kind(kind), _materials(std::move(materials)) {
    gfx::world().renderers.add(this);
}
Renderer::~Renderer() { gfx::world().renderers.remove(this); }

Light::Light() { gfx::world().lights.add(this); }
Light::~Light() { gfx::world().lights.remove(this); }

Environment& environment() {
    static Environment& the = *new Environment;
    return the;
}

void Renderer::setMaterials(std::vector<Ref<Material>> materials) { _materials = std::move(materials); }

Ref<Material> Renderer::material(int index) const {
    return index >= 0 && index < static_cast<int>(_materials.size())
               ? _materials[static_cast<std::size_t>(index)]
               : Ref<Material>();
}

void Renderer::setMaterial(Material* material, int index) {
    if (index < 0) return;
    // Slots in between are filled with null: setting index 3 after a single material leaves 1 and
    // 2 empty, so code that walks the materials must check each.
    if (index >= static_cast<int>(_materials.size())) _materials.resize(static_cast<std::size_t>(index) + 1);
    _materials[static_cast<std::size_t>(index)] = material;
}

Ref<Material> Renderer::ownMaterial(int index) {
    Ref<Material> shared = material(index);
    // Ids belong to this renderer alone, so a copy passed to another renderer is copied again
    // there.
    if (!shared ||
        std::find(_ownMaterials.begin(), _ownMaterials.end(), shared.id()) != _ownMaterials.end()) {
        return shared;
    }
    const Ref<Material> own = shared->copy();
    _ownMaterials.push_back(own.id());
    setMaterial(own, index);
    return own;
}

} // namespace eng
