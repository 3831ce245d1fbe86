/*
 * Puts a signed-in game on the battle screen with a running match, as the base of the HUD tests. A
 * test enters the lobby, calls startMatch with the fields it cares about, then taps widgets or
 * changes the battle through the static accessors. Those reach singletons that outlive a test, so
 * the destructor puts back the safe area and the settings.
 */
#pragma once

#include "battle/battle_controller.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "content/game_mode.h"
#include "devhooks/hud_hooks.h"
#include "engine/input.h"
#include "engine/platform.h"
#include "progression/game_systems.h"
#include "settings/player_settings.h"
#include "tests/support/game_fixture.h"
#include "ui/shell/root_canvas.h"

#include <string_view>

namespace lumivex {

/// The whole game, signed in, with a match on the battle screen.
class HudTest : public GameTest {
protected:
    struct Match {
        std::string_view Map = "LEVEL13";
        GameMode Mode = GameMode::TeamBattle;
        int Bots = 0; ///< -1 fills the room
    };

    ~HudTest() override {
        eng::resetSafeArea();
        LumivexSettings::Instance().ResetToDefaults();
    }

    static LumivexBattleController& battle() { return *LumivexBattleController::Instance(); }
    static BattleState& state() { return battle().Staging(); }
    static LumivexGameSystems& player() { return *LumivexGameSystems::Instance(); }

    /// Skips the countdown.
    static void startMatch(const Match& match) {
        // value() throws for a code that has no map, so a mistyped one ends the test here.
        battle().SelectMapByIndex(FindMapIndexByCode(match.Map).value());
        battle().Setup().SelectedGameMode = match.Mode;
        battle().Setup().CustomPracticeBotCount = match.Bots;
        battle().StartBattle();
        state().Match->PreMatchCountdownRemaining = 0;
        ShowScreen(ScreenState::Battle);
        run(0.1f);
    }

    /// The middle of a widget that is shown, in pixels.
    static glm::vec2 centerOf(std::string_view path) {
        // Corners 0 and 2 lie opposite each other, so (0, 0) and (4, 2) give the middle (2, 1).
        const auto corners = find(path)->rectangle()->worldCorners();
        return eng::worldToScreen((corners[0] + corners[2]) / 2.0f, ui().Root().Canvas()->camera());
    }

    // Runs a frame per event, so that phases fed in a row are handled one by one.
    static void touch(int finger, eng::TouchPhase phase, const glm::vec2& pixel) {
        eng::feed::touch(finger, phase, pixel);
        eng::runFrame();
    }
};

} // namespace lumivex
