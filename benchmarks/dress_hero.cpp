#include "avatar/actors/hero_builder.h"
#include "avatar/textures/composited_textures.h"
#include "benchmarks/content_stage.h"
#include "benchmarks/target.h"

using namespace lumivex;

namespace {

const Target known{"DressHero/known:1", 20};
const Target unseen{"DressHero/known:0", 1500};

/// A whole hero with his card and a weapon; "known" means that his textures are cached.
void DressHero(benchmark::State& state) {
    const ContentStage stage;
    const auto build = [] { return BuildAnimatedChibiHero({.WeaponId = "smg_01"}); };
    build();
    eng::runFrame();
    for (auto _ : state) {
        const BuiltActor hero = build();
        state.PauseTiming();
        eng::destroyNow(hero.Root);
        if (state.range(0) == 0) CompositedCache().Clear();
        eng::runFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(DressHero)->ArgName("known")->Arg(1)->Arg(0)->Unit(benchmark::kMillisecond);

} // namespace
