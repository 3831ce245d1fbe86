/*
 * Times the making of game models at two extremes: one more object of a prop whose data is loaded,
 * and a whole map with emptied caches. Both clean up while the timer is paused, so destruction
 * does not count.
 */
#include "benchmarks/content_stage.h"
#include "benchmarks/target.h"

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/mesh.h"
#include "engine/physics.h"
#include "models/model_factory.h"

using namespace lumivex;

namespace {

const Target cached{"ModelInstantiateCached", 0.5};
const Target load{"MapLoad", 5000};

/// A second object of a prop that is known already.
void ModelInstantiateCached(benchmark::State& state) {
    const ContentStage stage;
    std::vector<eng::Ref<eng::Object>> made;
    for (auto _ : state) {
        // The objects are kept until there are 1000, so the timer is paused once in a thousand
        // iterations.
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

/// The start map from the archive to its first frame, with everything that players collide with.
void MapLoad(benchmark::State& state) {
    const ContentStage stage;
    eng::runFrame();
    for (auto _ : state) {
        const auto map = InstantiateModel("mesh/scene/level13/scene_as01", true);
        EnableShadowsRecursive(map);
        // A downward ray proves that the map came with its colliders.
        if (!eng::raycast({{3, 5, 3}, {0, -1, 0}}, 100)) state.SkipWithError("no floor");
        eng::runFrame();

        state.PauseTiming();
        eng::destroyNow(map);
        // Without this flush the next iteration would find the map's data in the caches instead of
        // loading it from the archive.
        LumivexDataManager::Instance()->Archives().FlushRuntimeAssetCaches();
        eng::runFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(MapLoad)->Unit(benchmark::kMillisecond);

} // namespace
