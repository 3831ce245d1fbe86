/*
 * Loads models from the archives into a shared cache and builds scene objects from them. Public
 * calls first bring the model id into one normal form, and AssetsOf then returns the cached assets
 * or has MakeAssets build them. InstantiateModel puts a renderer and, on request, colliders on a
 * new object that uses the cached meshes and materials. Cached assets stay until ForgetModelsBelow
 * removes them or the cache itself is renewed.
 */
#include "models/model_factory.h"

#include "content/archive_store.h"
#include "content/catalogs/name_parts.h"
#include "engine/log.h"
#include "engine/particles.h"
#include "engine/physics.h"
#include "models/content_cache.h"
#include "models/mesh_factory.h"
#include "models/missing_assets.h"
#include "models/prop_rig.h"
#include "models/surface_materials.h"

#include <exception>
#include <unordered_map>

namespace lumivex {

namespace {

// The models are keyed by normalized id. Failed loads aren't kept there; the missing list only
// limits how often they are reported.
struct ModelCache {
    std::unordered_map<std::string, ModelAssets> models;
    eng::OrderedMap<eng::Ref<eng::Mesh>> skinnedProps;
    MissingAssets missing;
};

ModelCache& GetModelCache() {
    // Never deleted, so no cached mesh is released during the destruction of statics at exit.
    static auto& cache = *new ContentCache<ModelCache>;
    return cache.Get();
}

// Lets an id with either file ending share one cache entry with the bare id.
std::string NormalModelId(std::string_view modelId) {
    std::string id = NormalName(modelId);
    DropEnd(id, ".mesh.cache");
    DropEnd(id, ".mesh");
    return id;
}

std::string Named(std::string_view id, std::string_view ending) {
    return std::string(FileName(id)).append(ending);
}

/// Maps and props have a separate collision mesh; all other models collide with their render mesh.
bool HasSolidMesh(std::string_view id) {
    return id.starts_with("mesh/scene/") || id.starts_with("mesh/prop/");
}

/// Null for a model without anything to draw.
std::optional<ModelAssets> MakeAssets(const std::string& id) {
    const auto parsed = LumivexDataManager::Instance()->Archives().LoadParsedMesh(id);
    if (!parsed) return std::nullopt;
    ModelAssets assets;
    assets.Mesh = BuildCombinedRenderMesh(parsed.get(), FileName(id));
    // A model with physics submeshes but nothing to draw is rejected as well.
    if (!assets.Mesh) return std::nullopt;
    assets.PhysicsMesh = BuildPhysicsColliderMesh(parsed.get(), Named(id, "_phys"));
    if (HasSolidMesh(id))
        assets.SolidMesh = BuildSceneSolidColliderMesh(parsed.get(), Named(id, "_SolidCol"));
    assets.Materials = MakeSurfaceMaterials(id, *parsed);
    assets.Jointed = IsJointed(id, *parsed);
    return assets;
}

// The pointer leads into the map. Adding other models leaves it valid, but erasing this entry
// doesn't, so callers must not hold it across ForgetModelsBelow.
const ModelAssets* AssetsOf(const std::string& id) {
    LumivexDataManager* store = LumivexDataManager::Instance();
    if (id.empty() || !store || !store->Archives().HasLivePde()) return nullptr;
    ModelCache& cache = GetModelCache();
    if (const auto kept = cache.models.find(id); kept != cache.models.end()) return &kept->second;
    try {
        std::optional<ModelAssets> assets = MakeAssets(id);
        // Nothing is stored on failure, so the next request tries to load the model again.
        if (!assets) return nullptr;
        return &cache.models.insert_or_assign(id, std::move(*assets)).first->second;
    } catch (const std::exception& failure) {
        eng::logWarning("[PDE] InstantiateModel failed on {}: {}", id, failure.what());
        return nullptr;
    }
}

// A mesh that can't become a collider costs the object only its collision; the failure is logged
// and the object stays usable.
void AddCollider(eng::Object& object, eng::Mesh* mesh, std::string_view what, std::string_view id) {
    if (!mesh || mesh->vertexCount() <= 2) return;
    try {
        object.add<eng::MeshCollider>(mesh);
    } catch (const std::exception& failure) {
        eng::logWarning("[PDE] Skipped {} on {}: {}", what, id, failure.what());
    }
}

} // namespace

const ModelAssets* LoadModelAssets(std::string_view modelId) { return AssetsOf(NormalModelId(modelId)); }

eng::Ref<eng::Object> InstantiateModel(std::string_view modelId, bool addMeshCollider) {
    const std::string id = NormalModelId(modelId);
    const ModelAssets* assets = AssetsOf(id);
    if (!assets) {
        // An empty id or an absent data manager isn't reported, as neither says anything about a
        // particular model.
        if (!id.empty() && LumivexDataManager::Instance())
            GetModelCache().missing.Report("[PDE] Missing or unusable model", id);
        return {};
    }
    if (!addMeshCollider) {
        // Rigs are tried only for objects without colliders. If none results, the model is built
        // below as a single static mesh.
        if (eng::Ref<eng::Object> rig = InstantiatePropRig(id, *assets)) return rig;
    }

    eng::Ref<eng::Object> object = eng::Object::create(FileName(id));
    object->add<eng::MeshRenderer>(assets->Mesh, assets->Materials);
    if (!addMeshCollider) return object;

    // There is no fallback to the render mesh for maps and props: one whose pieces are all
    // passable gets no collider here.
    AddCollider(*object, HasSolidMesh(id) ? assets->SolidMesh : assets->Mesh, "MeshCollider", id);
    if (assets->PhysicsMesh) {
        // The invisible walls get a child object of their own, which keeps them apart from the
        // collider of the visible mesh.
        const auto walls = eng::Object::create("OriginalPhysicsAirWalls", object);
        AddCollider(*walls, assets->PhysicsMesh, "OriginalPhysicsAirWalls", id);
    }
    return object;
}

eng::Ref<eng::Mesh> FindSkinnedPropMesh(std::string_view key) {
    return GetModelCache().skinnedProps.get(key);
}
// The key is used as it stands, without the normalization of model ids, so storing and finding
// need the same spelling.
void KeepSkinnedPropMesh(std::string_view key, eng::Mesh* mesh) {
    GetModelCache().skinnedProps.set(key, mesh);
}

// Renderers that are passed over keep their present shadow settings. The markers match anywhere in
// the object's name and in any case, so "muzzle_01" is passed over too.
void EnableShadowsRecursive(eng::Object* root) {
    if (!root) return;
    for (const auto& renderer : root->getAllInSubtree<eng::Renderer>(true)) {
        const std::string& name = renderer->object().name();
        bool solid = !dynamic_cast<eng::ParticleSystem*>(renderer.get());
        for (const std::string_view marker : {"Shadow", "Vfx", "Flare", "Halo", "Sky", "Ring", "Muzzle"})
            solid = solid && !eng::containsCaseless(name, marker);
        if (!solid) continue;
        renderer->setReceivesShadow(true);
        renderer->setCastsShadow(true);
    }
}

// Both arguments are plain prefixes of normalized ids: "mesh/prop/a" also covers "mesh/prop/ab".
// An empty kept prefix matches every id, so nothing is erased then. Skinned props and the list of
// reported models are left alone.
void ForgetModelsBelow(std::string_view folder, std::string_view kept) {
    std::erase_if(GetModelCache().models, [&](const auto& model) {
        return model.first.starts_with(folder) && !model.first.starts_with(kept);
    });
}

} // namespace lumivex
