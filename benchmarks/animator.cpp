/*
 * Steps a row of heroes through locomotion and animation and fails the run if a measured step
 * allocates on this thread. One lambda plays a frame for all heroes; it serves both the warm-up
 * and the timed loop, and both go on with the same clock. The shot is triggered before the counter
 * is read, so only the locomotion update and the animation step are held to zero allocations.
 */
#include "benchmarks/allocations.h"
#include "benchmarks/target.h"
#include "content/data_manager.h"
#include "models/animation/skeleton_animator.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/mount.h"
#include "tools/sample_content/package.h"

#include <cmath>

using namespace lumivex;

namespace {

const Target step{"AnimatorStep/heroes:16", 12};

/// Heroes who run in curves, aim and shoot: the base clip with its neighbour, the raised weapon, the shot,
/// sockets and springs.
void AnimatorStep(benchmark::State& state) {
    eng::Object::create("content")->add<LumivexDataManager>();
    sample::Package package;
    sample::MakeSkeletons(package);
    sample::MakeHeroClips(package);
    sample::Mount(package);

    std::vector<eng::Ref<PdeSkeletonAnimator>> heroes;
    for (int i = 0; i < state.range(0); ++i) {
        const auto hero = eng::Object::create("hero")->add<PdeSkeletonAnimator>();
        hero->object().setPosition({static_cast<float>(i), 0, 0});
        hero->InitializeFromPde("skeleton/basemodel.skel.cache");
        hero->SetInCombatStance(true);
        hero->AimPitchDeg = 20;
        heroes.push_back(hero);
    }
    float time = 0;
    long allocated = 0;
    const auto frame = [&] {
        time += 1 / 60.0f;
        for (std::size_t i = 0; i < heroes.size(); ++i) {
            // The index shifts the phase, so no two heroes turn in step.
            const float heading = 0.6f * std::sin(time + static_cast<float>(i));
            // True for about one frame in six, so each hero shoots some ten times a second.
            if (static_cast<int>(time * 60) % 6 == 0)
                heroes[i]->TriggerWeaponShootOverlay(WeaponClass::Smg, 0.1f, 1);
            const long before = allocations();
            heroes[i]->UpdateLocomotion(
                {.localMoveDir = {std::sin(heading), std::cos(heading)}, .worldSpeedMps = 3});
            heroes[i]->StepAnimation(1 / 60.0f);
            allocated += allocations() - before;
        }
    };
    // 480 frames are eight seconds of play, in which buffers can grow to their final size; their
    // allocations are dropped by the reset below.
    for (int i = 0; i < 480; ++i) frame();
    allocated = 0;
    for (auto _ : state) frame();
    if (allocated > 0) state.SkipWithError("a step allocates");
    eng::clearScene();
}
BENCHMARK(AnimatorStep)->ArgName("heroes")->Arg(16)->Unit(benchmark::kMicrosecond);

} // namespace
