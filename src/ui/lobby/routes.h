#pragma once

#include "engine/ref.h"
#include "ui/lobby/lobby_tab.h"

#include <optional>
#include <string_view>

namespace eng {
class Object;
class Sprite;
} // namespace eng

/// What one folder of the interface calls of another. Only `routes.cpp` includes the owners. Without an
/// interface nothing happens.
namespace lumivex {

struct CloudRoomInviteDto;
struct HudControl;
struct OwnedWeaponInstance;
struct ShopItemRecord;

// screens/

void RefreshLoginSavedAccountControls();
void RefreshServerPillText();
void SetLoginStatusMessage(std::string_view message);
/// The login screen tells of an applied hotfix, the lobby redraws its tab.
void OnLiveHotfixApplied();

// lobby/

/// Clears the right panel and builds the selected tab. The caller's widgets are gone afterwards.
void RebuildLobbyRightContent();
/// Rewrites what the header and the stage show.
void RefreshLobbyHeader();
void UpdateNavTabHighlights();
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

// rooms/

void UpdateMatchmakingQueueTick(float dt);
/// Starts the routine that loads the map and enters the battle.
void CoLoadAndEnterBattle();
void AcceptPendingLiveRoomInvite();
/// Redraws the list of the dialog for inviting players, if that is the open one.
void RefreshArenaFriendInviteModal();
void OpenV512ParkNpcDialogModal();

// lobby/depot/

/// For a weapon or, without one, for a shop item. A weapon that the player doesn't own gets no actions.
void OpenWeaponDetailTooltipModal(const OwnedWeaponInstance* owned, const ShopItemRecord* shopItem);

// lobby/shop/

void OpenPcChestMachineModal(int initialChestIdx);

// lobby/ranking/

void OpenMilitaryRankModal();
/// Switches the ranking tab's own 3D stage on, creating it when missing, or off.
void SetIsolatedRank3DStageActive(bool active);
/// Switches it off and frees its texture, which a mere change of tab keeps.
void ReleaseIsolatedRank3DStage();

// lobby/social/

void PushWorldChatMessage(int channel, std::string_view sender, int rankTier, std::string_view message,
                          bool isMegaphone);
void ClearWorldChatLog();
/// Hides the chat ticker above the stage when it is shown.
void RefreshV511StageTopWorldChatTicker();
void OpenV511ExpandedWorldChatModal();
void OpenPcFriendsModal();
void OpenPcDailySignInModal();
void OpenGuildModal();
void OpenMissionsModal();
void OpenOnlineGiftcodeModal();
void OpenMailModal();
void OpenVipModal();

// settings/

/// A negative tab opens the one that was open last.
void OpenSettingsModal(int forceTab = -1);
void OpenMatchReportAndVoteKickModal();

// hud/

void ToggleOriginalGesturePopup();
void CloseOriginalGesturePopup();
void ApplySettingsToHud();
void ApplyResponsiveHudLayout();
/// A control that the player may move; null for an unknown key.
const HudControl* FindHudControl(std::string_view key);
/// What a slot of the hotbar shows; none before the first battle and for an empty slot.
eng::Ref<eng::Sprite> HudWeaponSlotIcon(int slot);
eng::Ref<eng::Sprite> HudItemSlotIcon(int slot);

} // namespace lumivex
