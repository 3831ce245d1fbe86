/*
 * Loads and caches what effects are drawn with: parsed effects, particle materials and meshes,
 * along with overrides set at run time. Paths of effects, meshes and overrides are normalized
 * before they serve as keys, so different spellings share an entry. Everything lives in one shared
 * set of maps without a lock, so calls must not overlap between threads. Nothing is cached while
 * the data manager is missing, except for materials, which are then made without a texture.
 */
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "content/pde_archive_reader.h"
#include "content/sprites/sprite_library.h"
#include "engine/mesh.h"
#include "engine/text.h"
#include "models/effects/effect_traits.h"
#include "models/effects/vfx_instance.h"
#include "models/effects/vfx_player.h"
#include "models/material_factory.h"
#include "models/missing_assets.h"
#include "models/model_factory.h"

#include <fmt/format.h>

#include <algorithm>
#include <unordered_map>

namespace lumivex::PdeVfxPlayer {

using eng::Ref;

namespace {

// A null effect or mesh is an entry of its own: it records a failure, so that the load is not
// repeated.
struct Caches {
    std::unordered_map<std::string, std::shared_ptr<const ParsedPdeVfxAsset>> effects;
    std::unordered_map<std::string, Ref<eng::Material>> materials;
    std::unordered_map<std::string, Ref<eng::Mesh>> meshes; ///< null if it can't be loaded
    std::unordered_map<std::string, HotfixVfxOverride> overrides;
    MissingAssets missing;
};
Caches& caches() {
    // Never deleted, so the references held here are not released during the teardown of statics
    // at exit.
    static Caches& all = *new Caches;
    return all;
}

std::string NormalPath(std::string_view path) { return eng::lower(NormalArchivePath(path)); }

// Tries the path as given, then its bare file name in the known folders: "a/b/spark" is sought as
// "vfx/textures/spark" next. A path without a slash is its own file name, since npos + 1 wraps to
// 0.
Ref<eng::Texture> LoadEffectTexture(std::string_view path) {
    auto* content = LumivexDataManager::Instance();
    if (!content || path.empty()) return nullptr;
    const auto load = [&](const std::string& from, int side) {
        TextureOptions options;
        options.maxDim = side;
        return content->Sprites().LoadTexture(from, options);
    };
    if (auto texture = load(std::string(path), 512)) return texture;
    const std::string name(path.substr(path.rfind('/') + 1));
    for (const auto& [folder, side] :
         {std::pair{"vfx/textures/", 512}, std::pair{"mesh/prop/bulletshell/", 256},
          std::pair{"decal/textures/", 256}}) {
        if (auto texture = load(folder + name, side)) return texture;
    }
    return nullptr;
}

} // namespace

std::shared_ptr<const ParsedPdeVfxAsset> LoadVfx(std::string_view vfxVirtualPath) {
    const std::string path = NormalPath(vfxVirtualPath);
    if (path.empty()) return nullptr;
    auto& cache = caches().effects;
    if (const auto known = cache.find(path); known != cache.end()) return known->second;
    auto* content = LumivexDataManager::Instance();
    // Leaves before anything is cached, so the effect can still load once the manager exists.
    if (!content) return nullptr;
    const auto bytes = content->Archives().LoadRawUnpacked(path, false);
    if (!bytes) {
        caches().missing.Report("[PdeVfxPlayer] Missing effect", path);
        return nullptr;
    }
    auto asset = ParseVfxCache(path, *bytes);
    if (!asset) caches().missing.Report("[PdeVfxPlayer] No usable emitter in", path);
    // Also stores null for an effect that was read but could not be used. A file that was not
    // found is not stored, and the next call looks for it again.
    return cache[path] = std::move(asset);
}

// Materials are shared by all callers with the same key, so a change to a returned one shows in
// each effect that uses it.
Ref<eng::Material> GetOrCreateParticleMaterial(std::string_view texPath, bool alphaBlended, float hdrBoost,
                                               bool luminanceTint, int queueOffset, float viewZPull) {
    // The key rounds the boost to tenths and the pull to hundredths. Boosts of 1.38 and 1.42 both
    // give 14 and share the material that was made first.
    const float boost = hdrBoost >= 1 ? std::min(hdrBoost, 2.35f) : 1;
    const std::string key =
        fmt::format("{}|{}|{}|{}|{}|{}", texPath, alphaBlended ? 1 : 0, eng::roundEven(10 * boost),
                    luminanceTint ? 1 : 0, queueOffset, eng::roundEven(100 * viewZPull));
    auto& cache = caches().materials;
    if (const auto known = cache.find(key); known != cache.end() && known->second) return known->second;

    const Ref<eng::Material> material =
        CreatePdeParticleVfxMaterial(LoadEffectTexture(texPath), alphaBlended, hdrBoost);
    if (!material) return nullptr;
    if (luminanceTint) material->setNumber("_LuminanceTint", 1);
    if (viewZPull > 0.001f) material->setNumber("_ViewZPull", viewZPull);
    // An offset of 0 keeps the queue that the factory chose.
    if (queueOffset != 0) material->setQueue(3000 + queueOffset);
    return cache[key] = material;
}

Ref<eng::Mesh> GetOrLoadVfxMesh(std::string_view rawMeshPath) {
    std::string key = NormalPath(rawMeshPath);
    for (const std::string_view ending : {".mesh.cache", ".mesh"}) {
        if (!key.ends_with(ending)) continue;
        key.resize(key.size() - ending.size());
        break;
    }
    if (key.empty()) return nullptr;
    auto& cache = caches().meshes;
    if (const auto known = cache.find(key); known != cache.end()) return known->second;
    // Must come before the load, or a null from a missing manager would be cached as a lasting
    // failure.
    if (!LumivexDataManager::Instance()) return nullptr;
    const ModelAssets* model = LoadModelAssets(key);
    return cache[key] = model ? model->Mesh : nullptr;
}

// Replaces an earlier override under the same key and ignores an empty one.
void SetHotfixOverride(std::string_view keyOrPath, const HotfixVfxOverride& spec) {
    if (std::string key = NormalPath(keyOrPath); !key.empty()) caches().overrides[std::move(key)] = spec;
}

// An override for the full path wins over one for the bare name. The pointer is valid until the
// overrides are cleared; setting others does not move it.
const HotfixVfxOverride* FindHotfixOverride(std::string_view vfxVirtualPath) {
    const auto& overrides = caches().overrides;
    if (overrides.empty()) return nullptr;
    const std::string path = NormalPath(vfxVirtualPath);
    for (const std::string& key : {path, std::string(BareEffectName(path))}) {
        if (const auto found = overrides.find(key); !key.empty() && found != overrides.end())
            return &found->second;
    }
    return nullptr;
}

void ClearHotfixOverrides() { caches().overrides.clear(); }

// Keeps the overrides, which have their own clearing call. Effects, materials and meshes still
// referenced elsewhere live on, but the next request loads them anew.
void ClearCaches() {
    caches().effects.clear();
    caches().materials.clear();
    caches().meshes.clear();
    caches().missing = {};
    PdeVfxInstance::ActiveInstances().clear();
}

} // namespace lumivex::PdeVfxPlayer
