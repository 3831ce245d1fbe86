/*
 * Forwards free functions to the parts of the interface that carry them out. A call looks up the
 * interface manager, goes on to the owning feature and passes its arguments through unchanged. If
 * there is no manager, the call does nothing or returns a neutral value: the caller's fallback, an
 * empty optional or null. Nothing is cached here, so these functions hold no state and may be
 * called before the interface exists or after it has gone.
 */
#include "ui/features.h"
#include "ui/hud/control_registry.h"
#include "ui/lobby/depot/weapon_tooltip.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/depot.h"
#include "ui/routes/hud.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/ranking.h"
#include "ui/routes/rooms.h"
#include "ui/routes/screens.h"
#include "ui/routes/settings.h"
#include "ui/routes/shop.h"
#include "ui/routes/social.h"
#include "ui/screens/login_screen.h"

/// A feature's header includes much, and features call each other in circles. So that none includes another,
/// a call to another folder goes through a function of `routes/`, and only this file includes the owners.
namespace lumivex {
namespace {

// The one place where a missing manager turns into null, which the callers below must check. The
// pointer leads into the manager, so it is fetched anew for each call and not kept.
UiFeatures* Features() {
    MobileUIManager* ui = MobileUIManager::Instance();
    return ui ? &ui->Features() : nullptr;
}

} // namespace

// screens/

void RefreshLoginSavedAccountControls() {
    // The login screen hangs on the manager itself and not on its features, so the three functions
    // of this group check the manager directly.
    if (MobileUIManager* ui = MobileUIManager::Instance()) ui->Login().RefreshLoginSavedAccountControls();
}

void RefreshServerPillText() {
    if (MobileUIManager* ui = MobileUIManager::Instance()) ui->Login().RefreshServerPillText();
}

void SetLoginStatusMessage(std::string_view message) {
    if (MobileUIManager* ui = MobileUIManager::Instance()) ui->Login().SetLoginStatusMessage(message);
}

// lobby/

void RebuildLobbyRightContent() {
    // Handlers of widgets in the right panel should call this last, because their own widgets are
    // removed by it.
    if (UiFeatures* ui = Features()) ui->Lobby.RebuildLobbyRightContent();
}

void RefreshLobbyHeader() {
    if (UiFeatures* ui = Features()) ui->Lobby.RefreshLobbyHeader();
}

// Needs no check of its own, as each of the two calls looks up the interface for itself.
void RefreshHeaderAndPanel() {
    RefreshLobbyHeader();
    RebuildLobbyRightContent();
}

void UpdateNavTabHighlights() {
    if (UiFeatures* ui = Features()) ui->Lobby.UpdateNavTabHighlights();
}

void ResetLobbyUiStateForCleanClassEntry() {
    if (UiFeatures* ui = Features()) ui->Lobby.ResetLobbyUiStateForCleanClassEntry();
}

// The stage is a part of the lobby and is reached through it, as are the notices further down.
void ApplyShowroomFramingForTab(LobbyTab tab) {
    if (UiFeatures* ui = Features()) ui->Lobby.Stage().ApplyShowroomFramingForTab(tab);
}

float ComputeShowroomStageViewportCenterX(float fallbackX) {
    UiFeatures* ui = Features();
    // Returns the fallback unchanged without an interface, so a caller can use the result in its
    // layout without a check.
    return ui ? ui->Lobby.Stage().ComputeShowroomStageViewportCenterX(fallbackX) : fallbackX;
}

void RefreshActivePartyReturnOverlayPill() {
    if (UiFeatures* ui = Features()) ui->Lobby.Notices().RefreshActivePartyReturnOverlayPill();
}

void LeaveAllLobbyWaitingRoomsAndDisconnect(bool silent) {
    // Owned by the feature that also handles the return to a room, not by the lobby frame whose
    // header declares it.
    if (UiFeatures* ui = Features()) ui->Return.LeaveAllLobbyWaitingRoomsAndDisconnect(silent);
}

void EnsureOnlineServiceEventsBound() {
    if (UiFeatures* ui = Features()) ui->Bridge.EnsureOnlineServiceEventsBound();
}

std::optional<CloudRoomInviteDto> TakePendingInvite() {
    UiFeatures* ui = Features();
    // An empty result has two possible reasons, no interface or no pending invitation, and the
    // caller can't tell them apart. Taking hands the invitation over, so a second call doesn't
    // return the same one.
    return ui ? ui->Lobby.Notices().TakePendingInvite() : std::nullopt;
}

// Picks the feature that fills the panel. The features add to what is there, which is why the
// panel has to arrive empty.
void BuildLobbyTab(LobbyTab tab, eng::Object& panel) {
    UiFeatures* ui = Features();
    // One early check serves all the cases, which use `ui` without testing it again.
    if (!ui) return;
    // There is no default case, so a tab without an entry here leaves the panel empty. A new tab
    // needs its own case.
    switch (tab) {
    case LobbyTab::Arena:
        ui->Arena.BuildV508Tab0WorldHubAndPractice(panel);
        break;
    case LobbyTab::Depot:
        ui->Depot.BuildTab1DepotAndSkills(panel);
        break;
    case LobbyTab::Cards:
        ui->Cards.BuildV508Tab2CoreAvatarCards(panel);
        break;
    case LobbyTab::Shop:
        ui->Shop.BuildTab3FullShop(panel);
        break;
    case LobbyTab::Workshop:
        ui->Workshop.BuildTab4EnhanceAndRefit(panel);
        break;
    case LobbyTab::Pets:
        ui->Pets.BuildTab5PetsAndChests(panel);
        break;
    case LobbyTab::Ranking:
        ui->Ranking.BuildTab6RankAndLeaderboard(panel);
        break;
    case LobbyTab::Auction:
        ui->Auction.BuildPcAuctionHousePanel(panel);
        break;
    }
}

// rooms/

void ReturnToRoom() {
    // Shares its owner with the function that leaves the waiting rooms, so both ways out of a room
    // meet in one feature.
    if (UiFeatures* ui = Features()) ui->Return.ReturnToRoom();
}

void ReopenRoom() {
    if (UiFeatures* ui = Features()) ui->Arena.ReopenRoom();
}

void CoLoadAndEnterBattle() {
    // Reached through the entry part of the arena. Without an interface no battle is loaded, and
    // the caller gets no sign of it.
    if (UiFeatures* ui = Features()) ui->Arena.Entry.CoLoadAndEnterBattle();
}

void AcceptPendingLiveRoomInvite() {
    if (UiFeatures* ui = Features()) ui->Arena.Invitations.AcceptPendingLiveRoomInvite();
}

void InviteFriend(const std::string& account, const std::string& name) {
    // The arena decides where the invitation leads, while the calls about received invitations and
    // the invite dialog go to its `Invitations` part.
    if (UiFeatures* ui = Features()) ui->Arena.InviteFriend(account, name);
}

void HandleClosedRoom(const std::string& roomId, bool wasHost) {
    if (UiFeatures* ui = Features()) ui->Arena.HandleClosedRoom(roomId, wasHost);
}

void RefreshArenaFriendInviteModal() {
    if (UiFeatures* ui = Features()) ui->Arena.Invitations.RefreshArenaFriendInviteModal();
}

void OpenV512ParkNpcDialogModal() {
    if (UiFeatures* ui = Features()) ui->Arena.Park.OpenV512ParkNpcDialogModal();
}

// lobby/depot/

void OpenWeaponDetailTooltipModal(const OwnedWeaponInstance* owned, const ShopItemRecord* shopItem) {
    // Unlike its neighbours this calls a free function, which is given the interface to work with
    // because no feature object stands behind it.
    if (UiFeatures* ui = Features()) OpenWeaponTooltip(ui->Ui, owned, shopItem);
}

// lobby/shop/

void OpenPcChestMachineModal(int initialChestIdx) {
    // The chests are a feature beside the shop, so the dialog doesn't depend on the shop tab being
    // built.
    if (UiFeatures* ui = Features()) ui->Chests.OpenPcChestMachineModal(initialChestIdx);
}

// lobby/ranking/

void OpenMilitaryRankModal() {
    // The dialog has a feature of its own, apart from the ranking tab and its 3D stage below.
    if (UiFeatures* ui = Features()) ui->MilitaryRanks.OpenMilitaryRankModal();
}

void SetIsolatedRank3DStageActive(bool active) {
    if (UiFeatures* ui = Features()) ui->Ranking.Stage().SetIsolatedRank3DStageActive(active);
}

// Switches the stage off before its texture is freed, so that it isn't still active when the
// texture goes. The second lookup is needed because the first call keeps its own pointer to
// itself.
void ReleaseIsolatedRank3DStage() {
    SetIsolatedRank3DStageActive(false);
    if (UiFeatures* ui = Features()) ui->Ranking.Stage().ReleaseTexture();
}

// lobby/social/

void PushWorldChatMessage(int channel, std::string_view sender, int rankTier, std::string_view message,
                          bool isMegaphone) {
    // The text arrives as views and is passed on within the call, so the caller's strings need to
    // live only until it returns.
    if (UiFeatures* ui = Features())
        ui->Chat.PushWorldChatMessage(channel, sender, rankTier, message, isMegaphone);
}

void ClearWorldChatLog() {
    // Works on the log that the chat owns. The banners and the ticker have refresh functions of
    // their own below.
    if (UiFeatures* ui = Features()) ui->Chat.Log().Clear();
}

void RefreshMegaphoneBanners() {
    if (UiFeatures* ui = Features()) ui->Chat.RefreshMegaphoneBanners();
}

void RefreshV511StageTopWorldChatTicker() {
    if (UiFeatures* ui = Features()) ui->Chat.RefreshV511StageTopWorldChatTicker();
}

void OpenV511ExpandedWorldChatModal() {
    if (UiFeatures* ui = Features()) ui->Chat.OpenV511ExpandedWorldChatModal();
}

void OpenPcFriendsModal() {
    if (UiFeatures* ui = Features()) ui->Friends.OpenPcFriendsModal();
}

void RefreshPcFriendsModal() {
    // Separate from opening, so that a change in the friends' data can be shown without going
    // through the opening call again.
    if (UiFeatures* ui = Features()) ui->Friends.RefreshPcFriendsModal();
}

void OpenPcDailySignInModal() {
    if (UiFeatures* ui = Features()) ui->SignIn.OpenPcDailySignInModal();
}

void OpenGuildModal() {
    if (UiFeatures* ui = Features()) ui->Guild.OpenGuildModal();
}

void OpenMissionsModal() {
    if (UiFeatures* ui = Features()) ui->Missions.OpenMissionsModal();
}

void OpenOnlineGiftcodeModal() {
    if (UiFeatures* ui = Features()) ui->GiftCode.OpenOnlineGiftcodeModal();
}

void OpenMailModal() {
    if (UiFeatures* ui = Features()) ui->Mail.OpenMailModal();
}

void OpenVipModal() {
    if (UiFeatures* ui = Features()) ui->Vip.OpenVipModal();
}

// settings/

void OpenSettingsModal(int forceTab) {
    if (UiFeatures* ui = Features()) ui->Settings.OpenSettingsModal(forceTab);
}

void OpenMatchReportAndVoteKickModal() {
    // Handled by the settings feature, although it has its own dialog.
    if (UiFeatures* ui = Features()) ui->Settings.OpenMatchReportAndVoteKickModal();
}

// hud/

void ToggleOriginalGesturePopup() {
    if (UiFeatures* ui = Features()) ui->Hud.ToggleOriginalGesturePopup();
}

void CloseOriginalGesturePopup() {
    if (UiFeatures* ui = Features()) ui->Hud.CloseOriginalGesturePopup();
}

void ApplySettingsToHud() {
    // Kept apart from the layout call below, so a caller that changes both settings and layout
    // makes both calls.
    if (UiFeatures* ui = Features()) ui->Hud.ApplySettingsToHud();
}

void ApplyResponsiveHudLayout() {
    if (UiFeatures* ui = Features()) ui->Hud.ApplyResponsiveHudLayout();
}

const HudControl* FindHudControl(std::string_view key) {
    UiFeatures* ui = Features();
    // Null stands for an unknown key as well as for a missing interface, so callers must check
    // before they read the control.
    return ui ? ui->Hud.Controls().Find(key) : nullptr;
}

eng::Ref<eng::Sprite> HudWeaponSlotIcon(int slot) {
    UiFeatures* ui = Features();
    // The null pointer becomes an empty reference here, the same result as for an empty slot. A
    // caller thus handles both cases with one check.
    return ui ? ui->Hud.WeaponSlotIcon(slot) : nullptr;
}

eng::Ref<eng::Sprite> HudItemSlotIcon(int slot) {
    UiFeatures* ui = Features();
    return ui ? ui->Hud.ItemSlotIcon(slot) : nullptr;
}

} // namespace lumivex
