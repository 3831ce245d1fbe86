/*
 * Times a steady frame of many particle systems: the simulation step followed by the preparation
 * of a camera's draw list. The systems are filled and run for a while first, so that the timed
 * frames neither grow buffers nor start from empty. Allocations in the timed loop beyond a small
 * allowance mark the run as failed.
 */
#include "engine/particles.h"

#include "benchmarks/allocations.h"
#include "benchmarks/target.h"
#include "engine/graphics/draw_list.h"
#include "engine/particles/simulation.h"

namespace {

using namespace eng;

const Target particlesTarget{"Particles/systems:64/live:100", 12};

/// Sparks as the game's effects have them: curves, colours, gravity.
ParticleSettings sparks(int live, std::uint32_t seed) {
    ParticleSettings settings;
    settings.seed = seed;
    settings.lifetime = {0.9f, 1.1f};
    // Lifetimes average one second, so a rate of 100 keeps about 100 sparks alive. The burst at
    // time 0 provides them at once, and the limit caps them.
    settings.rate = static_cast<float>(live);
    settings.limit = live;
    settings.bursts = {{0, live}};
    settings.shape = EmitterShape::Cone;
    settings.speed = {1, 3};
    settings.gravity = 0.5f;
    settings.rotation = {0, 6};
    settings.spin = 1;
    settings.sizeOverLife = {{0, 0.4f, 0, 4}, {0.2f, 1}, {1, 0.2f, -1}};
    settings.colorOverLife =
        Gradient({{0, Color(1, 1, 1)}, {0.5f, Color(1, 0.8f, 0.3f)}, {1, Color(1, 0.3f, 0)}},
                 {{0, 0}, {0.1f, 1}, {0.7f, 1}, {1, 0}});
    settings.columns = settings.rows = 2;
    settings.sheetCycles = 1;
    return settings;
}

/// One frame: all systems step, and a camera that sees them all builds their vertices.
void Particles(benchmark::State& state) {
    const Ref<Material> material = Material::create("Lumivex/VfxAdditive");
    const auto live = static_cast<int>(state.range(1));
    for (int i = 0; i < state.range(0); ++i) {
        const Ref<Object> object = Object::create("effect");
        // An 8 by 8 grid for 64 systems, from -4 to 3 both ways. System 10 stands at (-2, -3, 20)
        // and has seed 11, the same in every run.
        object->setPosition({i % 8 - 4, i / 8 - 4, 20});
        object->add<ParticleSystem>(sparks(live, static_cast<std::uint32_t>(i + 1)), material.get());
    }
    const Ref<Camera> camera = Object::create("camera")->add<Camera>();
    gfx::DrawList list;
    const auto frame = [&] {
        detail::advanceParticleSystems(1 / 60.0f);
        list.prepare(*camera);
    };
    // Five seconds at 60 frames a second, several times the longest lifetime of 1.1 s.
    for (int i = 0; i < 300; ++i) frame();
    const long before = allocations();
    for (auto _ : state) frame();
    // The allowance below is 8 plus one for each 100 iterations: 1000 iterations may allocate 18
    // times.
    const long during = allocations() - before;
    long count = 0;
    // Read before the scene is cleared, while the systems still exist.
    for (const auto& system : findComponents<ParticleSystem>()) count += system->count();
    state.counters["live"] = static_cast<double>(count);
    state.counters["allocations"] = static_cast<double>(during);
    clearScene();
    // The benchmark library's timer allocates a few times.
    if (during > 8 + static_cast<long>(state.iterations()) / 100)
        state.SkipWithError("a steady frame allocates");
}
BENCHMARK(Particles)->ArgNames({"systems", "live"})->Args({64, 100})->Unit(benchmark::kMicrosecond);

} // namespace
