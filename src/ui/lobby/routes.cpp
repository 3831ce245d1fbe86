#include "ui/lobby/routes.h"

#include "ui/features.h"
#include "ui/mobile_ui_manager.h"

namespace lumivex {
namespace {

UiFeatures* Features() {
    MobileUIManager* ui = MobileUIManager::Instance();
    return ui ? &ui->Features() : nullptr;
}

} // namespace

// screens/

void RefreshLoginSavedAccountControls() {}
void RefreshServerPillText() {}

// lobby/

void RebuildLobbyRightContent() {}
void RefreshLobbyHeader() {}
void UpdateNavTabHighlights() {}
void ApplyShowroomFramingForTab(LobbyTab) {}
float ComputeShowroomStageViewportCenterX(float fallbackX) { return fallbackX; }
void ResetLobbyUiStateForCleanClassEntry() {}
void RefreshActivePartyReturnOverlayPill() {}
void LeaveAllLobbyWaitingRoomsAndDisconnect(bool) {
    if (UiFeatures* ui = Features()) ui->Return.LeaveAllLobbyWaitingRoomsAndDisconnect();
}
void EnsureOnlineServiceEventsBound() {}

void BuildLobbyTab(LobbyTab tab, eng::Object&) {
    switch (tab) {
    case LobbyTab::Arena:
        break;
    case LobbyTab::Depot:
        break;
    case LobbyTab::Cards:
        break;
    case LobbyTab::Shop:
        break;
    case LobbyTab::Workshop:
        break;
    case LobbyTab::Pets:
        break;
    case LobbyTab::Ranking:
        break;
    case LobbyTab::Auction:
        break;
    }
}

// rooms/

void UpdateMatchmakingQueueTick(float) {}
void CoLoadAndEnterBattle() {}
void AcceptPendingLiveRoomInvite() {}
void RefreshArenaFriendInviteModal() {}
void OpenV512ParkNpcDialogModal() {}

// lobby/depot/

void OpenWeaponDetailTooltipModal(const OwnedWeaponInstance*, const ShopItemRecord*) {}

// lobby/shop/

void OpenPcChestMachineModal(int) {}

// lobby/ranking/

void OpenMilitaryRankModal() {}
void SetIsolatedRank3DStageActive(bool) {}

// lobby/social/

void PushWorldChatMessage(int, std::string_view, int, std::string_view, bool) {}
void ClearWorldChatLog() {}
void RefreshV511StageTopWorldChatTicker() {}
void OpenV511ExpandedWorldChatModal() {}
void OpenPcFriendsModal() {}
void OpenPcDailySignInModal() {}
void OpenGuildModal() {}
void OpenMissionsModal() {}
void OpenOnlineGiftcodeModal() {}
void OpenMailModal() {}
void OpenVipModal() {}

// settings/

void OpenSettingsModal(int) {}
void OpenMatchReportAndVoteKickModal() {}

// hud/

void ToggleOriginalGesturePopup() {}
void CloseOriginalGesturePopup() {}
void ApplySettingsToHud() {}
void ApplyResponsiveHudLayout() {}

} // namespace lumivex
