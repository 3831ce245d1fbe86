#pragma once

#include <string_view>

/// What other folders call of chat, friends, guild, mail and rewards. Without an interface nothing happens.
namespace lumivex {

void PushWorldChatMessage(int channel, std::string_view sender, int rankTier, std::string_view message,
                          bool isMegaphone);
void ClearWorldChatLog();
/// To call after writing `LobbyState::LatestMegaphone`.
void RefreshMegaphoneBanners();
/// Hides the chat ticker above the stage when it is shown.
void RefreshV511StageTopWorldChatTicker();
void OpenV511ExpandedWorldChatModal();
void OpenPcFriendsModal();
/// Shows who came and went, if the friend list is open.
void RefreshPcFriendsModal();
void OpenPcDailySignInModal();
void OpenGuildModal();
void OpenMissionsModal();
void OpenOnlineGiftcodeModal();
void OpenMailModal();
void OpenVipModal();

} // namespace lumivex
