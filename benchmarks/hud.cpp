/*
 * Times one frame of the battle HUD while a fight is shown. A match is started off screen and its
 * actors are lined up before the hero; after that a single closure moves the view, gauges and
 * popups, updates the HUD, lays out the canvases and assembles the draw list. The same closure
 * serves the warm-up, the allocation count and the timed loop, so all three do the same work. A
 * single allocation in the counted steps marks the run as failed.
 */
#include "battle/state/actor_list.h"
#include "battle/state/battle_events.h"
#include "battle/state/bot_actor.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_status.h"
#include "battle/state/weapon_titles.h"
#include "benchmarks/allocations.h"
#include "benchmarks/target.h"
#include "engine/canvas/access.h"
#include "engine/canvas/render_data.h"
#include "engine/platform.h"
#include "engine/render.h"
#include "engine/scene/frame_hooks.h"
#include "tests/support/battle_match.h"
#include "ui/features.h"
#include "ui/hud/hud_groups.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/root_canvas.h"

#include <string>

namespace {

using namespace lumivex;

// The name must equal what the library builds from the function and its argument. The reporter
// looks limits up by name, and a result without one is printed but not judged.
const Target target{"HudFrame/actors:16", 4};

/// Everybody is in front of the hero, where plates and markers show, side by side and each farther away than
/// the one before. Otherwise plates would meet, or change places as the view sways, and their texts with
/// them.
void GatherActors(BattleState& battle) {
    const glm::quat view = eng::euler(0, battle.Aim->Yaw, 0);
    int index = 0;
    for (BotActor& actor : *battle.Actors) {
        // Rows of eight, 1.9 apart and centred on the view. Actor 9 gets x = 1.9 * (1 - 3.5) =
        // -4.75, y = 1.5 and z = 9.7, as index / 8 is a whole-number division.
        actor.Root->setPosition(battle.Body->Position() + view * glm::vec3(1.9f * (index % 8 - 3.5f),
                                                                           1.5f * (index / 8),
                                                                           7 + 0.3f * index));
        actor.ScoutMarkedTimer = 9;
        ++index;
    }
}

/// The HUD's update, its layout and the canvas's draw list. Views, gauges and popups move; no text changes.
void HudFrame(benchmark::State& state) {
    constexpr float kDt = 1 / 60.0f;
    static const TempFolder data;
    eng::StartOptions options;
    options.offscreen = true;
    options.width = 1366;
    options.height = 768;
    options.dataFolder = data.path();
    options.packageFolder = LUMIVEX_PACKAGE;
    eng::startPlatform(options);

    BattleMatch match(1, kDt);
    const auto ui = eng::Object::create("Ui")->add<MobileUIManager>();
    ui->InitializeUiSystem();
    match.Start({.Players = static_cast<int>(state.range(0))});
    // The screens ask for a sign-in only while the game plays.
    eng::setPlaying(false);
    ShowScreen(ScreenState::Battle);
    eng::setPlaying(true);
    BattleState& battle = match.State();
    GatherActors(battle);
    match.Frames(3);

    BattleHud& hud = ui->Features().Hud;
    eng::Canvas& canvas = *ui->Root().Canvas();
    eng::Object& camera = battle.Aim->MainCamera->object();
    // Every step turns the camera from this fixed rotation, so the sway does not add up.
    const glm::quat ahead = camera.rotation();
    const glm::vec3 hitPoint = camera.position() + camera.forward() * 8.0f;
    const std::string icon(kKillIconDefault);
    for (int i = 0; i < 4; ++i)
        battle.Events->OnKillFeed.raise("Sói Xám", "Mèo Ú",
                                        i % 2 == 0 ? BattleTeam::Opponents : BattleTeam::Local, icon);
    battle.Status->SpeedBoostTimer = battle.Status->PlayerSlowTimer = 9;
    int frame = 0;
    const auto step = [&] {
        // Climbs from 0 to 59/60 and drops back to 0 at each 60th step.
        const float wobble = static_cast<float>(++frame % 60) / 60;
        // The frame number paces the line-of-sight tests.
        eng::clocks::beginFrame();
        camera.setRotation(eng::euler(0, wobble, 0) * ahead);
        battle.Aim->Yaw += 1;
        battle.Aim->SpreadBloom = 0.03f * wobble;
        // Stays between 6.01 and 6.895, so whole seconds rounded up remain 7, and rounded down 6.
        battle.Loadout->SkillCooldowns[0] = 6.01f + 0.9f * wobble;
        for (BotActor& actor : *battle.Actors) actor.Hp = actor.MaxHp * (0.4f + 0.5f * wobble);
        // The warm-up's 200 steps raise these events 33 times. The amount is 120 each time, which
        // keeps the popups' text the same.
        if (frame % 6 == 0) {
            battle.Events->OnHitTarget.raise(120, false);
            battle.Events->OnDamageDealt3D.raise(hitPoint, 120, false, false);
        }
        hud.UpdateBattleHudLive(kDt);
        eng::detail::frameHooks().layoutCanvases();
        eng::canvas::Access::renderData(canvas)->assemble(canvas, eng::kAllLayers);
    };
    for (int i = 0; i < 200; ++i) step();
    // An empty HUD would meet the target easily, so the plates are checked before anything is
    // measured.
    if (ui->Screen() != ScreenState::Battle || hud.Groups().Overhead.EnemyPlateCount() < 4) {
        state.SkipWithError("the HUD shows no fight");
        return;
    }

    // Counted outside the library's loop, whose timer may allocate too. The counter is the sum
    // over 200 steps, not a mean.
    const long before = allocations();
    for (int i = 0; i < 200; ++i) step();
    const long during = allocations() - before;
    for (auto _ : state) step();
    state.counters["allocations"] = static_cast<double>(during);
    if (during > 0) state.SkipWithError("a frame without a new text allocates");
}
BENCHMARK(HudFrame)->ArgName("actors")->Arg(16)->Unit(benchmark::kMicrosecond);

} // namespace
