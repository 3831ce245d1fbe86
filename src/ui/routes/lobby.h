#pragma once

#include "ui/lobby/lobby_tab.h"

#include <optional>

namespace eng {
class Object;
}

/// What other folders call of the lobby's frame. Without an interface nothing happens.
namespace lumivex {

struct CloudRoomInviteDto;

void ApplyShowroomFramingForTab(LobbyTab tab);
/// Where the hero stands, as a fraction of the screen's width; `fallbackX` outside the lobby.
float ComputeShowroomStageViewportCenterX(float fallbackX);
/// Returns every lobby view to its first state, so that a character never inherits those of another.
void ResetLobbyUiStateForCleanClassEntry();
void RefreshActivePartyReturnOverlayPill();
/// Leaves the practice room, party and expedition. Unless `silent`, the right panel is rebuilt.
void LeaveAllLobbyWaitingRoomsAndDisconnect(bool silent);
void EnsureOnlineServiceEventsBound();
/// Hides the invite banner and hands the pending invitation over, if there is one.
std::optional<CloudRoomInviteDto> TakePendingInvite();
/// Fills the empty right panel. Only the lobby frame calls it.
void BuildLobbyTab(LobbyTab tab, eng::Object& panel);

} // namespace lumivex
