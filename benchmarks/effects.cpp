/*
 * Times spawning an effect whose file is already loaded. A sample effect with four emitters is
 * mounted as a virtual archive entry, spawned once to fill the cache and to check the emitters,
 * and then spawned repeatedly under one parent. The clean-up runs with the timer paused.
 */
#include "benchmarks/target.h"
#include "content/archive_store.h"
#include "content/data_manager.h"
#include "engine/particles.h"
#include "models/effects/vfx_player.h"
#include "tools/sample_content/effects/templates.h"
#include "tools/sample_content/formats/cache_file.h"

namespace {

const Target effectSpawnTarget{"EffectSpawnCached", 2.5};

/// A shot's hit: four emitters of a file that was loaded before.
void EffectSpawnCached(benchmark::State& state) {
    using namespace lumivex;
    eng::Object::create("content")->add<LumivexDataManager>();
    sample::Effect effect = sample::Spark({1, 0.7f, 0.1f});
    // The check below expects exactly this number of particle systems.
    effect.resize(4);
    LumivexDataManager::Instance()->Archives().EnsureVirtualPdeMounted().MountVirtualRaw(
        "check", "vfx/vfx_bullet_check.vfx.cache", sample::StoredCache(sample::EffectFile(effect)));
    const eng::Ref<eng::Object> world = eng::Object::create("world");
    const auto spawn = [&] {
        return PdeVfxPlayer::Spawn("vfx/vfx_bullet_check.vfx.cache", {1, 2, 3}, eng::kIdentity, world);
    };
    // This first spawn reads the file, so the timed ones don't.
    if (!spawn() || eng::findComponents<eng::ParticleSystem>().size() != 4) {
        state.SkipWithError("the effect has no four emitters");
        return;
    }
    std::vector<eng::Ref<eng::Object>> spawned;
    for (auto _ : state) {
        // Roots are collected up to 64, then destroyed together, which keeps the scene from
        // growing with the iterations.
        spawned.push_back(spawn());
        if (spawned.size() < 64) continue;
        state.PauseTiming(); // as many as a battle has at a time
        for (const auto& root : spawned) eng::destroy(root);
        spawned.clear();
        // Destruction is deferred, so a frame has to run before the next batch.
        eng::runFrame();
        state.ResumeTiming();
    }
    PdeVfxPlayer::ClearCaches();
    eng::clearScene();
}
BENCHMARK(EffectSpawnCached)->Unit(benchmark::kMicrosecond);

} // namespace
