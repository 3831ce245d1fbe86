/*
 * Forwards plain function calls from one part of the interface to the feature object that does the
 * work, so that callers need none of the feature headers. The route starts at
 * MobileUIManager::Instance, which is asked anew on each call; no pointer is kept here between
 * calls. If there is no manager, a void function does nothing, and one with a result returns the
 * caller's fallback, nullopt or null. A rebuild passes through here twice:
 * RebuildLobbyRightContent goes to the lobby, which comes back to BuildLobbyTab for the selected
 * tab.
 */
#include "ui/lobby/routes.h"

#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/ui.h"
#include "ui/features.h"
#include "ui/hud/control_registry.h"
#include "ui/lobby/depot/weapon_tooltip.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/lobby_services.h"
#include "ui/shell/root_canvas.h"
#include "ui/shell/screen_switch.h"

namespace lumivex {
namespace {

// The one place that decides whether an interface exists. Test the result and use it within the
// same call, as a stored copy could outlive the manager.
UiFeatures* Features() {
    MobileUIManager* ui = MobileUIManager::Instance();
    return ui ? &ui->Features() : nullptr;
}

/// The screens are built once, so their images would otherwise show the old art until the next start.
void ReloadArchiveImages(const eng::Object* canvas) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content || !canvas) return;
    // Each image is given the reloaded form of the sprite it holds now, so this needs no list of
    // which picture belongs where.
    for (const eng::Ref<eng::Image>& image : canvas->getAllInSubtree<eng::Image>(true))
        image->setSprite(content->Sprites().Reloaded(image->sprite()));
}

} // namespace

// screens/

void RefreshLoginSavedAccountControls() {
    if (UiFeatures* ui = Features()) ui->Login.RefreshLoginSavedAccountControls();
}

void RefreshServerPillText() {
    if (UiFeatures* ui = Features()) ui->Login.RefreshServerPillText();
}

void SetLoginStatusMessage(std::string_view message) {
    if (UiFeatures* ui = Features()) ui->Login.SetLoginStatusMessage(message);
}

// Existing images are renewed first, then the screens get to rebuild, and only then is the current
// screen asked for its own step. On a screen other than login and lobby, just the first two steps
// run.
void OnLiveHotfixApplied() {
    UiFeatures* ui = Features();
    if (!ui) return;
    ReloadArchiveImages(ui->Ui.Root().CanvasObject());
    ui->Ui.Screens().RebuildWithArrivedArchives();
    if (ui->Ui.Screen() == ScreenState::Login) ui->Login.ShowHotfixNotice();
    if (ui->Ui.Screen() == ScreenState::Lobby) RefreshHeaderAndPanel();
}

// lobby/

void RebuildLobbyRightContent() {
    // Not to be called while a tab is being built, since that build is itself a part of the
    // rebuild. A tap handler should call it last.
    if (UiFeatures* ui = Features()) ui->Lobby.RebuildLobbyRightContent();
}

void RefreshLobbyHeader() {
    if (UiFeatures* ui = Features()) ui->Lobby.RefreshLobbyHeader();
}

void UpdateNavTabHighlights() {
    if (UiFeatures* ui = Features()) ui->Lobby.UpdateNavTabHighlights();
}

void ResetLobbyUiStateForCleanClassEntry() {
    if (UiFeatures* ui = Features()) ui->Lobby.ResetLobbyUiStateForCleanClassEntry();
}

void ApplyShowroomFramingForTab(LobbyTab tab) {
    if (UiFeatures* ui = Features()) ui->Lobby.Stage().ApplyShowroomFramingForTab(tab);
}

// Without an interface the fallback comes back unchanged, so 0.5 gives 0.5.
float ComputeShowroomStageViewportCenterX(float fallbackX) {
    UiFeatures* ui = Features();
    return ui ? ui->Lobby.Stage().ComputeShowroomStageViewportCenterX(fallbackX) : fallbackX;
}

void RefreshActivePartyReturnOverlayPill() {
    if (UiFeatures* ui = Features()) ui->Lobby.Notices().RefreshActivePartyReturnOverlayPill();
}

void LeaveAllLobbyWaitingRoomsAndDisconnect(bool silent) {
    if (UiFeatures* ui = Features()) ui->Return.LeaveAllLobbyWaitingRoomsAndDisconnect(silent);
}

void EnsureOnlineServiceEventsBound() {
    if (UiFeatures* ui = Features()) ui->Bridge.EnsureOnlineServiceEventsBound();
}

// An empty result can mean no interface or no invitation; the caller can't tell which.
std::optional<CloudRoomInviteDto> TakePendingInvite() {
    UiFeatures* ui = Features();
    return ui ? ui->Lobby.Notices().TakePendingInvite() : std::nullopt;
}

// The enum value alone decides; the numbers in the method names play no part. There is no default
// case, so a new LobbyTab value needs a case here, or its panel stays empty.
void BuildLobbyTab(LobbyTab tab, eng::Object& panel) {
    switch (tab) {
    case LobbyTab::Arena:
        if (UiFeatures* ui = Features()) ui->Arena.BuildV508Tab0WorldHubAndPractice(panel);
        break;
    case LobbyTab::Depot:
        if (UiFeatures* ui = Features()) ui->Depot.BuildTab1DepotAndSkills(panel);
        break;
    case LobbyTab::Cards:
        if (UiFeatures* ui = Features()) ui->Cards.BuildV508Tab2CoreAvatarCards(panel);
        break;
    case LobbyTab::Shop:
        if (UiFeatures* ui = Features()) ui->Shop.BuildTab3FullShop(panel);
        break;
    case LobbyTab::Workshop:
        if (UiFeatures* ui = Features()) ui->Workshop.BuildTab4EnhanceAndRefit(panel);
        break;
    case LobbyTab::Pets:
        if (UiFeatures* ui = Features()) ui->Pets.BuildTab5PetsAndChests(panel);
        break;
    case LobbyTab::Ranking:
        if (UiFeatures* ui = Features()) ui->Ranking.BuildTab6RankAndLeaderboard(panel);
        break;
    case LobbyTab::Auction:
        if (UiFeatures* ui = Features()) ui->Auction.BuildPcAuctionHousePanel(panel);
        break;
    }
}

// rooms/

void UpdateMatchmakingQueueTick(float dt) {
    if (UiFeatures* ui = Features()) ui->Arena.Queue.UpdateMatchmakingQueueTick(dt);
}

// Returns nothing to wait on, so the caller doesn't learn when, or whether, the battle was
// entered.
void CoLoadAndEnterBattle() {
    if (UiFeatures* ui = Features()) ui->Arena.Entry.CoLoadAndEnterBattle();
}

void AcceptPendingLiveRoomInvite() {
    if (UiFeatures* ui = Features()) ui->Arena.Invitations.AcceptPendingLiveRoomInvite();
}

void RefreshArenaFriendInviteModal() {
    if (UiFeatures* ui = Features()) ui->Arena.Invitations.RefreshArenaFriendInviteModal();
}

void OpenV512ParkNpcDialogModal() {
    if (UiFeatures* ui = Features()) ui->Arena.Park.OpenV512ParkNpcDialogModal();
}

// lobby/depot/

void OpenWeaponDetailTooltipModal(const OwnedWeaponInstance* owned, const ShopItemRecord* shopItem) {
    // Both pointers are handed on as they come, null included. The ranking tab sets one of them
    // and passes null for the other, and its shop item may be a local record that ends with the
    // call.
    if (UiFeatures* ui = Features()) OpenWeaponTooltip(ui->Ui, owned, shopItem);
}

// lobby/shop/

void OpenPcChestMachineModal(int initialChestIdx) {
    if (UiFeatures* ui = Features()) ui->Chests.OpenPcChestMachineModal(initialChestIdx);
}

// lobby/ranking/

void OpenMilitaryRankModal() {
    if (UiFeatures* ui = Features()) ui->MilitaryRanks.OpenMilitaryRankModal();
}

void SetIsolatedRank3DStageActive(bool active) {
    if (UiFeatures* ui = Features()) ui->Ranking.Stage().SetIsolatedRank3DStageActive(active);
}

void ReleaseIsolatedRank3DStage() {
    // The stage is switched off before its texture goes, so that it isn't still active when it
    // loses what it draws into.
    SetIsolatedRank3DStageActive(false);
    if (UiFeatures* ui = Features()) ui->Ranking.Stage().ReleaseTexture();
}

// lobby/social/

void PushWorldChatMessage(int channel, std::string_view sender, int rankTier, std::string_view message,
                          bool isMegaphone) {
    // A message that comes while there is no interface is dropped; nothing here keeps it for
    // later.
    if (UiFeatures* ui = Features())
        ui->Chat.PushWorldChatMessage(channel, sender, rankTier, message, isMegaphone);
}

void ClearWorldChatLog() {
    if (UiFeatures* ui = Features()) ui->Chat.Log().Clear();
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
    if (UiFeatures* ui = Features()) ui->Settings.OpenMatchReportAndVoteKickModal();
}

// hud/

void ToggleOriginalGesturePopup() {
    if (UiFeatures* features = Features()) features->Hud.ToggleOriginalGesturePopup();
}
void CloseOriginalGesturePopup() {
    if (UiFeatures* features = Features()) features->Hud.CloseOriginalGesturePopup();
}
void ApplySettingsToHud() {
    if (UiFeatures* features = Features()) features->Hud.ApplySettingsToHud();
}
void ApplyResponsiveHudLayout() {
    if (UiFeatures* features = Features()) features->Hud.ApplyResponsiveHudLayout();
}
// Null stands for a missing interface as well as for an unknown key, so callers need just one
// test.
const HudControl* FindHudControl(std::string_view key) {
    UiFeatures* features = Features();
    return features ? features->Hud.Controls().Find(key) : nullptr;
}
// The result is an empty reference when there is no interface, the same as for a slot without an
// icon.
eng::Ref<eng::Sprite> HudWeaponSlotIcon(int slot) {
    UiFeatures* features = Features();
    return features ? features->Hud.WeaponSlotIcon(slot) : nullptr;
}
eng::Ref<eng::Sprite> HudItemSlotIcon(int slot) {
    UiFeatures* features = Features();
    return features ? features->Hud.ItemSlotIcon(slot) : nullptr;
}

} // namespace lumivex
