#pragma once

#include <string>

/// What other folders call of the rooms. Without an interface nothing happens.
namespace lumivex {

/// Starts the routine that loads the map and enters the battle.
void CoLoadAndEnterBattle();
void AcceptPendingLiveRoomInvite();
/// To the room that the player waits in, or else to a new party.
void InviteFriend(const std::string& account, const std::string& name);
/// From a match that has ended to the view of the room in which it was played.
void ReturnToRoom();
/// Opens the player's waiting room on the service again, which has closed it.
void ReopenRoom();
/// Reopens or leaves the room that the player waits in, if it is the one that is closed.
void HandleClosedRoom(const std::string& roomId, bool wasHost);
/// Redraws the list of the dialog for inviting players, if that is the open one.
void RefreshArenaFriendInviteModal();
void OpenV512ParkNpcDialogModal();

} // namespace lumivex
