#pragma once

#include "engine/task.h"
#include "ui/lobby/lobby_tab.h"

namespace lumivex {

class MobileUIManager;

/// Rebuilds the lobby's right panel for data that has arrived, once the player neither touches the screen nor
/// types. Nothing happens when the lobby no longer shows that tab.
eng::Routine RebuildTabWhenIdle(MobileUIManager& ui, LobbyTab tab);

} // namespace lumivex
