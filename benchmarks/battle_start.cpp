#include "audio/sound_synthesizer.h"
#include "avatar/textures/composited_textures.h"
#include "benchmarks/target.h"
#include "content/archive_store.h"
#include "engine/platform.h"
#include "engine/scene/frame_hooks.h"
#include "models/animation/animation_library.h"
#include "models/effects/vfx_player.h"
#include "tests/support/battle_match.h"

using namespace lumivex;

namespace {

const Target start{"BattleStart/actors:16", 15000};

/// From the lobby through the first frame of the countdown, with nothing cached. Meshes and textures are
/// uploaded, but the frame is not drawn: a software renderer would only measure itself.
void BattleStart(benchmark::State& state) {
    const TempFolder data;
    eng::startPlatform({.width = 640,
                        .height = 360,
                        .offscreen = true,
                        .dataFolder = data.path(),
                        .packageFolder = LUMIVEX_PACKAGE});
    const eng::detail::FrameHooks before = eng::detail::frameHooks();
    eng::detail::frameHooks().drawCameras = [] {};
    for (auto _ : state) {
        state.PauseTiming();
        {
            BattleMatch match;
            eng::Object::create("Sound")->add<MobileSoundSynthesizer>();
            LumivexDataManager::Instance()->Archives().FlushRuntimeAssetCaches();
            PdeVfxPlayer::ClearCaches();
            ClearAnimationFiles();
            CompositedCache().Clear();
            state.ResumeTiming();
            match.Start({.Players = static_cast<int>(state.range(0)), .SkipCountdown = false});
            match.Frames(1);
            state.PauseTiming();
            state.counters["actors"] = match.State().Actors.Count() + 1;
        }
        state.ResumeTiming();
    }
    eng::detail::frameHooks() = before;
}
BENCHMARK(BattleStart)->ArgName("actors")->Arg(16)->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace
