/*
 * Walks a subtree's renderers and requests the device geometry of each mesh that has triangles,
 * then binds their materials' textures to unit 0, so that this happens before the first draw.
 * Without a ready device nothing is done or queued.
 */
#include "engine/preload.h"

#include "engine/graphics/device.h"
#include "engine/graphics/mesh_device.h"
#include "engine/graphics/shader_table.h"
#include "engine/mesh.h"

namespace eng {

namespace {

// The kind tag is what makes each cast valid. Null means no mesh, and the caller still handles
// that renderer's materials.
const Mesh* meshOf(const Renderer& renderer) {
    switch (renderer.rendererKind()) {
    case RendererKind::Mesh:
        return static_cast<const MeshRenderer&>(renderer).mesh();
    case RendererKind::SkinnedMesh:
        return static_cast<const SkinnedRenderer&>(renderer).mesh();
    default:
        return nullptr;
    }
}

} // namespace

void uploadToGpu(const Texture* texture) {
    if (texture && gfx::ready()) gfx::bindTexture(0, texture);
}

void uploadToGpu(const Object& root) {
    if (!gfx::ready()) return;
    for (const Ref<Renderer>& renderer : root.getAllInSubtree<Renderer>(true)) {
        if (const Mesh* mesh = meshOf(*renderer); mesh && mesh->triangleCount() > 0)
            gfx::MeshDevice::of(*mesh).geometry(*mesh);
        for (const Ref<Material>& material : renderer->materials()) {
            if (!material) continue;
            for (const Ref<Texture>& texture : material->state().textures) uploadToGpu(texture.get());
        }
    }
}

} // namespace eng
