/*
 * Measures what a battle's start costs the processor, either as a whole or as its longest single
 * frame. Each iteration makes a new match, empties the content, effect, animation and texture
 * caches, then runs the loader's steps, the start of the match and one frame through the same
 * stopwatch. The stopwatch keeps the sum and the maximum, and the two benchmarks differ only in
 * which of them they report. Camera drawing is switched off through the global frame hooks for the
 * duration.
 */
#include "audio/sound_synthesizer.h"
#include "avatar/textures/composited_textures.h"
#include "battle/match/match_preload.h"
#include "battle/state/actor_list.h"
#include "benchmarks/target.h"
#include "benchmarks/thread_time.h"
#include "content/archive_store.h"
#include "engine/platform.h"
#include "engine/scene/frame_hooks.h"
#include "models/animation/animation_library.h"
#include "models/effects/vfx_player.h"
#include "tests/support/battle_match.h"

#include <algorithm>

using namespace lumivex;

namespace {

const Target start{"BattleStart/actors:16", 15000};
const Target worstFrame{"BattleStartWorstFrame/actors:16", 2500};

/// From the lobby through the first frame of the countdown, with nothing cached: all of it, or its longest
/// frame. Meshes and textures are uploaded, but nothing is drawn: a software renderer would only measure
/// itself.
void MeasureStart(benchmark::State& state, bool worst) {
    const TempFolder data;
    eng::startPlatform({.width = 640,
                        .height = 360,
                        .offscreen = true,
                        .dataFolder = data.path(),
                        .packageFolder = LUMIVEX_PACKAGE});
    // The hooks are global, so they are copied here and put back at the end for the benchmarks
    // that follow.
    const eng::detail::FrameHooks before = eng::detail::frameHooks();
    eng::detail::frameHooks().drawCameras = [] {};
    for (auto _ : state) {
        BattleMatch match;
        eng::Object::create("Sound")->add<MobileSoundSynthesizer>();
        // After the match and the sound are set up, so that what they loaded into these caches is
        // dropped as well.
        LumivexDataManager::Instance()->Archives().FlushRuntimeAssetCaches();
        PdeVfxPlayer::ClearCaches();
        ClearAnimationFiles();
        CompositedCache().Clear();

        double longest = 0, sum = 0, last = 0;
        // Counts thread time, not wall time. For pieces of 40, 90, 70 and 50 ms the sum is 250 and
        // the longest is 90.
        const auto timed = [&](const auto& frame) {
            const double begin = ThreadSeconds();
            frame();
            last = ThreadSeconds() - begin;
            longest = std::max(longest, last);
            sum += last;
        };
        const MatchOptions options{.Players = static_cast<int>(state.range(0)), .SkipCountdown = false};
        match.Select(options);
        MatchLoader loader(match.State());
        // Each loader step counts as a frame of its own, including the last one, which returns
        // false.
        for (bool more = true; more;) timed([&] { more = loader.Step(); });
        // Keeps the highest value of all iterations; a new counter starts at zero.
        const auto report = [&](const char* name, double seconds) {
            benchmark::Counter& most = state.counters[name];
            most.value = std::max(most.value, seconds * 1000);
        };
        // Must come before the match starts: until here the longest piece can only be a loading
        // step.
        report("loading, ms", longest);
        timed([&] { match.Start(options); });
        report("StartBattle, ms", last);
        timed([&] { match.Frames(1); });
        report("first frame, ms", last);
        state.SetIterationTime(worst ? longest : sum);
        state.counters["actors"] = match.State().Actors->Count() + 1;
    }
    eng::detail::frameHooks() = before;
}
void BattleStart(benchmark::State& state) { MeasureStart(state, false); }
void BattleStartWorstFrame(benchmark::State& state) { MeasureStart(state, true); }
BENCHMARK(BattleStart)
    ->ArgName("actors")
    ->Arg(16)
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(BattleStartWorstFrame)
    ->ArgName("actors")
    ->Arg(16)
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
