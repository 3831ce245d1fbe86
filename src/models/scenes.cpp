/*
 * Assembles a map's scenery from its models. A level with a list of its own is built from that
 * list; otherwise, or if nothing on it can be created, the scene is looked up by the level's code.
 * Both ways first release what earlier maps left in the caches, then collect the models under a
 * `SceneRoot`, which turns on shadows or gives up if it stayed empty.
 */
#include "models/scenes.h"

#include "content/archive_store.h"
#include "content/catalogs/name_parts.h"
#include "content/data_manager.h"
#include "content/maps/map_catalog.h"
#include "content/sprites/sprite_library.h"
#include "models/animation/name_rules.h"
#include "models/model_factory.h"

namespace lumivex {
namespace {

constexpr std::string_view kScenes = "mesh/scene/", kLobbyRooms = "mesh/scene/avatarroom";

/// A root with its models, destroyed again unless at least one could be created.
class SceneRoot {
public:
    explicit SceneRoot(std::string_view name)
        : _root(eng::Object::create(std::string("Scene_").append(name))) {}

    void Add(std::string_view modelId, bool collider) {
        // A model that can't be created is passed over, so one missing file doesn't cost the whole
        // scene.
        if (const auto model = InstantiateModel(modelId, collider)) model->setParent(_root, eng::Keep::Local);
    }
    eng::Ref<eng::Object> Finish() {
        if (_root->childCount() > 0) {
            EnableShadowsRecursive(_root);
            return _root;
        }
        eng::destroy(_root.get());
        return {};
    }
    bool Empty() const { return _root->childCount() == 0; }

private:
    eng::Ref<eng::Object> _root;
};

} // namespace

eng::Ref<eng::Object> InstantiateMapLevel(const MapLevelRecord* map, bool addColliders) {
    if (!map) return {};
    if (!map->ExplicitSceneMeshes.empty()) {
        std::string folder =
            map->SceneFolder.empty() ? std::string(kScenes) + eng::lower(map->Code) : map->SceneFolder;
        // Prefixes are compared as strings on release, so the folder must end in exactly one
        // slash, however many it came with.
        while (DropEnd(folder, "/")) {
        }
        ReleasePreviousSceneMemory(folder + "/");
        SceneRoot root(map->Code);
        for (const std::string& id : map->ExplicitSceneMeshes) {
            // The words are looked for in the whole id here, whereas `InstantiateCompleteScene`
            // uses a shorter list and only the file name.
            const bool far =
                HasAny(eng::lower(id), {"sky", "cloud", "water", "far", "light", "effect", "fog"});
            root.Add(id, addColliders && !far);
        }
        if (const auto made = root.Finish()) return made;
    }
    return InstantiateCompleteScene(map->Code, addColliders);
}

eng::Ref<eng::Object> InstantiateCompleteScene(std::string_view scenePathOrFolder, bool addColliders) {
    LumivexDataManager* store = LumivexDataManager::Instance();
    std::string path = NormalName(scenePathOrFolder);
    DropEnd(path, ".mesh.cache");
    if (!store || !store->Archives().HasLivePde() || path.empty()) return {};

    // The key is the scene's folder: "mesh/scene/level13/rock" gives "level13". A bare code such
    // as "level13" is its own key.
    std::string key(FileName(path));
    if (path.starts_with(kScenes)) {
        const std::string_view rest = std::string_view(path).substr(kScenes.size());
        key = rest.substr(0, rest.find('/'));
    }
    // Entering a lobby room releases nothing, so going back to the same map finds its assets still
    // cached.
    if (!Contains(key, "avatarroom")) ReleasePreviousSceneMemory(std::string(kScenes) + key + "/");

    SceneRoot root(key);
    for (const std::string& id : store->Maps().ResolveExplicitSceneMeshes(key, path)) {
        const bool far = HasAny(eng::lower(FileName(id)), {"sky", "cloud", "water"});
        root.Add(id, addColliders && !far);
    }
    // When no listed model could be created, the path itself is tried as a model.
    if (root.Empty()) root.Add(path, addColliders);
    return root.Finish();
}

void ReleasePreviousSceneMemory(std::string_view newScenePrefix) {
    struct Last {
        int store = 0;
        std::string prefix;
    };
    static Last& last = *new Last;
    LumivexDataManager* store = LumivexDataManager::Instance();
    if (!store) return;
    // Nothing is freed on the first call, for the same scene again, or after the data manager was
    // replaced. Going from "mesh/scene/level13/" to "mesh/scene/level14/" frees.
    if (last.store == store->id() && !last.prefix.empty() && last.prefix != newScenePrefix) {
        // Models, parsed meshes and textures are cached separately, so all three need clearing.
        // This covers every map except the lobby's, and so must happen before the new scene's
        // models are created.
        ForgetModelsBelow(kScenes, kLobbyRooms);
        store->Archives().ForgetParsedMeshesBelow(kScenes, kLobbyRooms);
        store->Sprites().DestroyTexturesBelow(kScenes, kLobbyRooms);
    }
    last = {store->id(), std::string(newScenePrefix)};
}

} // namespace lumivex
