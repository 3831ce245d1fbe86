/*
 * Waits frame by frame while the wanted tab is shown and the player is busy, then rebuilds;
 * leaving the lobby or the tab ends the wait without one.
 */
#include "ui/lobby/idle_rebuild.h"

#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/player_activity.h"
#include "ui/shell/screen_switch.h"

namespace lumivex {

eng::Routine RebuildTabWhenIdle(MobileUIManager& ui, LobbyTab tab) {
    const auto isShown = [&] { return ui.Screen() == ScreenState::Lobby && ui.Lobby().Tab == tab; };
    while (isShown() && IsPlayerBusyWith(*ui.Screens().Panel(ScreenState::Lobby))) co_await eng::nextFrame();
    if (isShown()) RebuildLobbyRightContent();
}

} // namespace lumivex
