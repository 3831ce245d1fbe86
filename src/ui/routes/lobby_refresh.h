#pragma once

/// Redraws what the lobby shows. Nearly every tab and dialog calls this, so a new function goes to `lobby.h`.
/// Without an interface nothing happens.
namespace lumivex {

/// Clears the right panel and builds the selected tab. The caller's widgets are gone afterwards.
void RebuildLobbyRightContent();
/// Rewrites what the header and the stage show.
void RefreshLobbyHeader();
/// For changes that raise no event of the player's state.
void RefreshHeaderAndPanel();
void UpdateNavTabHighlights();

} // namespace lumivex
