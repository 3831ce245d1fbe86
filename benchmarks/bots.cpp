/*
 * Measures the processor time of bots alone and of whole battle frames, up to the finished draw
 * lists but without drawing. A helper class sets up platform, match, sound and HUD, and replaces
 * the global drawing hooks with ones that only prepare the lists; a scripted hero then plays, and
 * each frame's time is recorded. Mean and 99th percentile share one recorded battle, while the
 * worst frame is sought in a new match for each mode. The bot benchmark needs no HUD: it
 * alternates a timed bot update with an untimed frame.
 */
#include "audio/sound_synthesizer.h"
#include "battle/bots/bot_frame.h"
#include "battle/bots/bots_facade.h"
#include "battle/state/battle_outside.h"
#include "battle/state/match_progress.h"
#include "benchmarks/allocations.h"
#include "benchmarks/target.h"
#include "benchmarks/thread_time.h"
#include "content/archive_store.h"
#include "content/game_mode.h"
#include "content/occupation.h"
#include "engine/canvas/access.h"
#include "engine/canvas/render_data.h"
#include "engine/graphics/draw_state.h"
#include "engine/platform.h"
#include "engine/random.h"
#include "engine/scene/frame_hooks.h"
#include "engine/ui.h"
#include "models/animation/animation_library.h"
#include "tests/support/recording_room.h"
#include "tests/support/scripted_hero.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/root_canvas.h"

#include <algorithm>
#include <array>
#include <memory>
#include <numeric>
#include <utility>
#include <vector>

using namespace lumivex;

namespace {

const Target botStep{"BotStep/bots:15/iterations:7200/manual_time", 5};
const Target meanFrame{"BattleFrame/actors:16/iterations:1/manual_time", 20};
const Target slowFrame{"BattleFrame99thPercentile/actors:16/iterations:1/manual_time", 60};
// One target for each played mode, built when the program starts. Mode 0 is named
// "WorstFrame/mode:0/iterations:1/manual_time", just as the benchmark library names that run, so a
// changed registration must be changed here too.
const auto worstFrames = [] {
    std::vector<Target> targets;
    for (std::size_t mode = 0; mode < kPlayedModes.size(); ++mode)
        targets.emplace_back(eng::format("WorstFrame/mode:{0}/iterations:1/manual_time", mode), 400);
    return targets;
}();

constexpr float kPhoneFrame = 1 / 120.0f;

/// A match with sound and HUD whose frames end with the finished draw lists.
class PlayedMatch {
public:
    explicit PlayedMatch(float frameSeconds) {
        static const TempFolder data;
        eng::StartOptions options;
        options.width = 640;
        options.height = 360;
        options.offscreen = true;
        options.dataFolder = data.path();
        options.packageFolder = LUMIVEX_PACKAGE;
        eng::startPlatform(options);
        eng::random().seed(1); // Every run plays the same match.
        // Copied after the platform has started, so the destructor brings back the hooks as the
        // start left them.
        _hooks = eng::detail::frameHooks();
        // The hooks hold a pointer to this object. It can be neither copied nor moved, and its
        // destructor takes them out before the list and the UI are gone.
        eng::detail::frameHooks().drawCameras = [this] {
            if (const auto camera = eng::mainCamera()) _list.prepare(*camera);
        };
        eng::detail::frameHooks().drawOverlays = [this] {
            // The hook is in place before the UI exists.
            if (!_ui) return;
            eng::Canvas& canvas = *_ui->Root().Canvas();
            eng::forceLayout();
            eng::canvas::Access::renderData(canvas)->assemble(canvas, eng::kAllLayers);
        };
        Match = std::make_unique<BattleMatch>(1, frameSeconds);
        eng::Object::create("Sound")->add<MobileSoundSynthesizer>();
        _ui = eng::Object::create("Ui")->add<MobileUIManager>();
        _ui->InitializeUiSystem();
        // Stays on for the object's whole life; the destructor switches it off again.
        ExpectMoreContent(true);
    }
    ~PlayedMatch() {
        ExpectMoreContent(false);
        eng::detail::frameHooks() = _hooks;
    }

    /// After the match has started. The screens ask for a sign-in only while the game plays.
    static void ShowHud() {
        // Playing is switched off just for the change of screen, since the battle screen would
        // otherwise ask for a sign-in.
        eng::setPlaying(false);
        ShowScreen(ScreenState::Battle);
        eng::setPlaying(true);
    }

    /// The processor time of each frame that the scripted hero plays.
    std::vector<double> Play(ScriptedHero& hero, float seconds) const {
        std::vector<double> frames;
        const BattleState& state = Match->State();
        const double end = eng::gameTime() + seconds;
        // Ends after the given game time or with the match, whichever comes first, so the number
        // of frames may be smaller than seconds times frame rate.
        for (int second = 0; eng::gameTime() < end && !state.Match->IsMatchEnded;) {
            hero.Play();
            // Every skill comes up in turn.
            if (const int now = static_cast<int>(eng::gameTime()); std::exchange(second, now) != now)
                Match->Input().SkillQueued = now % kBattleSkillSlots;
            // The hero's own decisions are made before the clock is read and do not count.
            const double start = ThreadSeconds();
            eng::runFrame();
            frames.push_back(ThreadSeconds() - start);
        }
        return frames;
    }

    std::unique_ptr<BattleMatch> Match;

private:
    eng::detail::FrameHooks _hooks;
    eng::gfx::DrawList _list;
    eng::Ref<MobileUIManager> _ui;
};

/// The bots' own frame in mid-fight. The rest of the frame runs unmeasured, with the bots held back.
void StepBots(benchmark::State& state) {
    // Serves as a switch: while this room is set, the bots are left to its host, so the ordinary
    // frame doesn't update them a second time.
    RecordingRoom asGuest;
    asGuest.host = false;
    asGuest.members.resize(2);
    BattleMatch match(1, kPhoneFrame);
    ExpectMoreContent(true); // As in the game, whose pack streamer always exists.
    match.Start({.Players = static_cast<int>(state.range(0)) + 1});
    match.Run(8);
    long allocated = 0;
    // 7200 iterations of 1/120 second make a minute of bot time.
    for (auto _ : state) {
        const long counted = allocations();
        const double start = ThreadSeconds();
        match.Battle().Bots().Frame().UpdateBots(kPhoneFrame);
        state.SetIterationTime(ThreadSeconds() - start);
        allocated += allocations() - counted;

        // The guest of a room leaves the bots to its host.
        match.State().Outside->Room = &asGuest;
        match.Frames();
        // Must be cleared before the next iteration, or the timed update would find the bots in a
        // guest's hands.
        match.State().Outside->Room = nullptr;
    }
    ExpectMoreContent(false);
    // Average per bot update. It is only reported and fails nothing.
    state.counters["allocations"] = static_cast<double>(allocated) / static_cast<double>(state.iterations());
    state.counters["kills"] = static_cast<double>(match.Kills.size());
}
BENCHMARK(StepBots)->Name("BotStep")->ArgName("bots")->Arg(15)->Iterations(7200)->UseManualTime()->Unit(
    benchmark::kMicrosecond);

/// A minute of team battle, played once for both figures; sorted.
const std::vector<double>& TeamBattleFrames(int actors) {
    // Filled by the first call and returned by all later ones, so the number of actors counts only
    // that first time. Both benchmarks pass 16; another value would get the frames of the first
    // battle.
    static const std::vector<double> frames = [&] {
        const PlayedMatch played(kPhoneFrame);
        played.Match->Start({.Players = actors});
        PlayedMatch::ShowHud();
        ScriptedHero hero(*played.Match);
        std::vector<double> times = played.Play(hero, 60);
        std::sort(times.begin(), times.end());
        return times;
    }();
    return frames;
}

void BattleFrame(benchmark::State& state) {
    const std::vector<double>& frames = TeamBattleFrames(static_cast<int>(state.range(0)));
    // The battle was measured beforehand; the single iteration only hands its mean to the library.
    for (auto _ : state)
        state.SetIterationTime(std::accumulate(frames.begin(), frames.end(), 0.0) /
                               static_cast<double>(frames.size()));
}
BENCHMARK(BattleFrame)
    ->ArgName("actors")
    ->Arg(16)
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

void BattleFrame99thPercentile(benchmark::State& state) {
    const std::vector<double>& frames = TeamBattleFrames(static_cast<int>(state.range(0)));
    // The frames are sorted, so an index gives the percentile. A full minute has about 7200
    // frames: index 7200 * 99 / 100 = 7128, with 71 slower frames after it. At least one frame is
    // needed.
    for (auto _ : state) state.SetIterationTime(frames[frames.size() * 99 / 100]);
}
BENCHMARK(BattleFrame99thPercentile)
    ->ArgName("actors")
    ->Arg(16)
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

/// The slowest frame after the countdown, from cold caches. The modes take turns in the hero's class.
void WorstFrame(benchmark::State& state) {
    // Runs parallel to kPlayedModes: the map at an index belongs to the mode at that index, so a
    // new mode needs an entry here as well.
    constexpr std::array kMapOfMode{"LEVEL13",    "LEVEL1",  "LEVEL7",  "LEVEL45",
                                    "LEVEL10002", "LEVEL19", "LEVEL38", "LEVEL13"};
    const int mode = static_cast<int>(state.range(0));
    for (auto _ : state) {
        const PlayedMatch played(1 / 60.0f);
        BattleMatch& match = *played.Match;
        // After the setup, so that content it left in these caches has to be loaded again during
        // the match.
        LumivexDataManager::Instance()->Archives().FlushRuntimeAssetCaches();
        match.Start({.Map = kMapOfMode[mode],
                     .Mode = kPlayedModes[mode],
                     .Occupation = OccupationInTurn(mode),
                     .SkipCountdown = false});
        PlayedMatch::ShowHud();
        match.Frames();
        // Frames of the countdown pass unmeasured; recording begins with the hero's play below.
        match.RunUntil([&] { return !match.State().Match->IsInPreMatchCountdown(); }, 11);

        ScriptedHero hero(match);
        hero.MakeChampion();
        const std::vector<double> frames = played.Play(hero, 90);
        const auto worst = std::max_element(frames.begin(), frames.end());
        state.SetIterationTime(*worst);
        // Tells where in the match the slow frame lies: index 600 is ten seconds into the play at
        // 60 frames a second.
        state.counters["frame"] = static_cast<double>(worst - frames.begin());
        state.counters["frames"] = static_cast<double>(frames.size());
    }
}
BENCHMARK(WorstFrame)
    ->ArgName("mode")
    ->DenseRange(0, kPlayedModes.size() - 1)
    ->Iterations(1)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

} // namespace
