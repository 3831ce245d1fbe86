#include "benchmarks/target.h"

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/mesh.h"
#include "engine/physics.h"
#include "engine/platform.h"
#include "models/model_factory.h"

#include <filesystem>

using namespace lumivex;

namespace {

const Target cached{"ModelInstantiateCached", 0.5};
const Target load{"MapLoad", 5000};

/// The game's content on an empty stage, with a picture of 640 by 360 pixels.
class Stage {
public:
    Stage() {
        eng::StartOptions options;
        options.width = 640;
        options.height = 360;
        options.offscreen = true;
        options.dataFolder = std::filesystem::temp_directory_path() / "lumivex-benchmark";
        options.packageFolder = LUMIVEX_PACKAGE;
        eng::startPlatform(options);
        eng::Object::create("Content")->add<LumivexDataManager>();
        const auto camera = eng::Object::create("Camera");
        camera->add<eng::Camera>();
        camera->setPosition({0, 30, -50});
        camera->lookAt({0, 0, 0});
    }
    ~Stage() { eng::clearScene(); }
};

/// A second object of a prop that is known already.
void ModelInstantiateCached(benchmark::State& state) {
    const Stage stage;
    std::vector<eng::Ref<eng::Object>> made;
    for (auto _ : state) {
        made.push_back(InstantiateModel("mesh/weapon/smg_01/rv1_lod0"));
        if (made.size() < 1000) continue;
        state.PauseTiming();
        for (const auto& object : made) eng::destroy(object);
        made.clear();
        eng::runFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(ModelInstantiateCached)->Unit(benchmark::kMicrosecond);

/// The start map from the archive to its first picture, with everything that players collide with.
void MapLoad(benchmark::State& state) {
    const Stage stage;
    eng::runFrame();
    for (auto _ : state) {
        const auto map = InstantiateModel("mesh/scene/level13/scene_as01", true);
        EnableShadowsRecursive(map);
        if (!eng::raycast({{3, 5, 3}, {0, -1, 0}}, 100)) state.SkipWithError("no floor");
        eng::runFrame();

        state.PauseTiming();
        eng::destroyNow(map);
        LumivexDataManager::Instance()->Archives().FlushRuntimeAssetCaches();
        eng::runFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(MapLoad)->Unit(benchmark::kMillisecond);

} // namespace
