/*
 * Builds the lobby screen, switches its tabs and refills the right panel for the tab held in the
 * shared lobby state. A tap stores the tab first and then asks for a rebuild, as do entering the
 * lobby, a change of the player's state and a pack group that gets mounted. The rebuild loop runs
 * one build at a time, and each build empties the panel, places it for the tab, sets what the
 * hero's stage shows and then lets the tab's own builder fill it. BuildLobbyScreen has to come
 * first, since without the panel a rebuild returns early.
 */
#include "ui/lobby/lobby_frame.h"

#include "engine/assert.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "progression/items/timed_wings.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/room_state.h"
#include "ui/routes/lobby.h"
#include "ui/routes/ranking.h"
#include "ui/routes/social.h"
#include "ui/shell/busy_scope.h"
#include "ui/shell/content_updates.h"
#include "ui/shell/frame_rate_watch.h"
#include "ui/shell/screen_switch.h"
#include "ui/shell/showroom_access.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/ui_cues.h"
#include "updates/packs/resource_streamer.h"

#include <utility>

namespace lumivex {

using namespace eng;

namespace {

// One button of the dock. Unused places in PackGroups stay empty strings, which RequestPacksOf
// skips.
struct TabInfo {
    std::string_view Label, Icon, FallbackIcon;
    std::array<std::string_view, 3> PackGroups; ///< what a browser build streams for it
};
/// In the order of `LobbyTab`.
constexpr std::array<TabInfo, kLobbyTabCount> kTabs{{
    {"ĐẤU TRƯỜNG", "ui/skinf/skin_icon_tuanzhan.tga", "ui/ingamef/skin_ingame_tuanzhan.tga", {}},
    {"TÚI & KỸ NĂNG", "ui/skinf/skin_menu_info.tga", "ui/skinf/skin_menu_2_friend.tga", {kWeaponPacks}},
    {"THẺ AVATAR", "ui/skinf/skin_menu_avatar.tga", "ui/skinf/skin_avatarcard.tga", {kOutfitPacks}},
    {"CỬA HÀNG", "ui/skinf/skin_menu_shop.tga", "ui/skinf/skin_common_jinbi.tga", {kWeaponPacks}},
    {"CƯỜNG HÓA", "ui/skinf/skin_menu_enhance.tga", "ui/skinf/skin_common_weaponup_icon.tga", {kWeaponPacks}},
    {"THÚ & RƯƠNG", "ui/skinf/skin_menu_tanbao.tga", "ui/skinf/skin_common_online_award.tga", {kPetPacks}},
    {"BẢNG XẾP HẠNG",
     "ui/skinf/skin_menu_rank.tga",
     "ui/skinf/skin_menu_2_junxian.tga",
     {kWeaponPacks, kOutfitPacks, kPetPacks}},
    {"ĐẤU GIÁ", "ui/skinf/skin_menu_auction.tga", "ui/skinf/skin_menu_auction_01.tga", {kWeaponPacks}},
}};

// Fractions of the lobby screen, left, bottom, right, top. All three panels fit between the dock,
// which ends at 0.124, and the header, which begins at 0.88; a change to either has to keep that
// gap.
constexpr Anchors kPanelBesideStage{0.38f, 0.13f, 0.99f, 0.874f};
constexpr Anchors kPanelOfHub{0.408f, 0.126f, 0.994f, 0.88f};
constexpr Anchors kPanelOfRanking{0.032f, 0.13f, 0.968f, 0.874f};
constexpr Color kFrameGold{0.84f, 0.66f, 0.3f};

// An override of 0 or more means that a level is being tried on, and -1 means none. The exchange
// ends the preview and tells whether there was one, so a second call, as in the rebuild right
// after SelectTab, returns without refreshing the hero again.
void EndRefitPreview() {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems || std::exchange(systems->PreviewRefitLevelOverride, -1) < 0) return;
    // The hero still has the glow of the level that was tried on.
    if (const auto showroom = FindShowroom()) showroom->Stage.RefreshShowroomHero();
}

void RequestPacksOf(LobbyTab tab) {
    const auto index = static_cast<std::size_t>(tab);
    if (index >= kTabs.size()) return;
    for (const std::string_view group : kTabs[index].PackGroups) {
        if (!group.empty()) RequestPackGroupInBackground(group);
    }
}

} // namespace

Ref<Object> LobbyFrame::BuildLobbyScreen(Object& safeArea) {
    const Ref<Object> panel = CreateFullscreenPanel("LobbyScreen", &safeArea);
    _header.Build(*panel);
    _stage.Build(*panel);
    _ping.Build(*panel);
    _notices.BuildActivePartyReturnOverlayPill(*panel);
    _lobbyRightContent = AddCard("LobbyRightPanel", panel,
                                 {.At = kPanelBesideStage,
                                  .Fill = ColBgDeep,
                                  .Outline = kFrameGold.withAlpha(0.85f),
                                  .Thickness = 1.6f});
    BuildDock(*panel);
    // The invite banner reaches over the right panel, which would hide its buttons if it came later.
    _notices.BuildInviteBanner(*panel);
    return panel;
}

void LobbyFrame::BuildDock(Object& panel) {
    constexpr float kWidth = 1.0f / kLobbyTabCount, kMargin = 0.003f;
    Object* dock = &AddCard("LobbyNavDock", &panel,
                            {.At = {0.01f, 0.008f, 0.99f, 0.124f},
                             .Fill = ColBgDeep,
                             .Outline = kFrameGold.withAlpha(0.92f),
                             .Thickness = 1.8f})
                        ->object();
    for (int i = 0; i < kLobbyTabCount; ++i) {
        const TabInfo& info = kTabs[i];
        const float x0 = kWidth * static_cast<float>(i);
        LabeledButton& tab = _navTabs[i];
        // The handler keeps its own copy of the index, as the tap comes long after the loop. It
        // also keeps a pointer to this frame, which therefore must not move or go away before the
        // buttons do.
        tab =
            AddButton(format("NavTab_{0}", i), dock, info.Label,
                      {.At = {x0 + kMargin, 0.07f, x0 + kWidth - kMargin, 0.93f}, .Size = 13, .Fit = {9, 13}},
                      [this, i] { SelectTab(static_cast<LobbyTab>(i)); });
        tab.Label->setOverflowsDown(false);
        AttachAuthenticButtonIcon(tab.Button, tab.Label, ArchiveSprite({info.Icon, info.FallbackIcon}), false,
                                  0.31f);
    }
}

// Brings back the lobby's own view of the hero after another screen. Without a showroom that part
// is skipped, but the highlights and the right panel are still brought up to date. A pending
// invite is looked at last, once the lobby stands.
void LobbyFrame::Enter() {
    if (const auto showroom = FindShowroom()) {
        showroom->Shown.ForceHideWingsForCharCreate = false;
        showroom->ClearPreviews();
        showroom->ChooseStandingPose();
        showroom->Stage.SetShowroomVisible(true);
        showroom->Battle.EnterShowroomMode();
        showroom->Stage.RefreshShowroomHero();
        showroom->Stage.AlignShowroomToCenteredFacingYaw();
    }
    _stage.ApplyShowroomFramingForTab(_ui.Lobby().Tab);
    RefreshLobbyHeader();
    UpdateNavTabHighlights();
    RebuildLobbyRightContent();
    _notices.ReviewPendingInvite();
}

// Undoes what the ranking changes, its own 3D stage, the hidden hero's stage and the wide panel,
// so that none of it outlasts the lobby. The next Enter rebuilds the panel and places it again for
// the selected tab.
void LobbyFrame::Leave() {
    _notices.HideInviteBanner();
    ReleaseIsolatedRank3DStage();
    _stage.SetVisible(true);
    SetAnchors(_lobbyRightContent, kPanelBesideStage);
}

void LobbyFrame::Step(float dt) {
    // The badge comes before the early return, so it is updated each frame even when there are no
    // game systems.
    _ping.UpdateLobbyPingBadgeLive(dt, _ui.FrameRate().Fps());
    LumivexGameSystems* const systems = LumivexGameSystems::Instance();
    if (!systems || !systems->Wings().TakeExpiry()) return;
    if (const auto showroom = FindShowroom()) showroom->Stage.RefreshShowroomHero();
    systems->NotifyChanged();
}

void LobbyFrame::SelectTab(LobbyTab tab) {
    PlayUiTab();
    // The arena's view is settled before the rebuild, because PlaceRightPanel chooses the panel's
    // size by it.
    if (tab == LobbyTab::Arena) {
        RoomState& rooms = _ui.Rooms();
        rooms.View = GetActiveWaitingPartyArenaSubView(rooms);
        rooms.Practice.CreateRoomModalOpen = false;
    }
    // Stored before the steps below, since the highlights and the rebuild read the tab from the
    // lobby state and not from the parameter.
    _ui.Lobby().Tab = tab;
    EndRefitPreview();
    // Moving to the ranking from another tab still ends the inspection, in MoveHeroToTab. Only a
    // tap on the ranking while it is already open keeps it.
    if (const auto showroom = FindShowroom(); showroom && tab != LobbyTab::Ranking)
        showroom->Stage.ClearShowroomInspection(true);
    if (auto* cloud = LumivexCloudOnlineService::Instance(); cloud && cloud->IsRoomWsConnected())
        cloud->Room().SendRoomSyncAppearance();
    _stage.ApplyShowroomFramingForTab(tab);
    UpdateNavTabHighlights();
    RebuildLobbyRightContent();
    // Comes after the build, which may have changed state that the header shows.
    RefreshLobbyHeader();
    _ui.Screens().PlayScreenMusic();
}

void LobbyFrame::UpdateNavTabHighlights() {
    for (int i = 0; i < kLobbyTabCount; ++i) {
        const LabeledButton& tab = _navTabs[i];
        // A button that hasn't been built has no face yet and is passed over.
        if (!tab.Face) continue;
        const bool selected = static_cast<LobbyTab>(i) == _ui.Lobby().Tab;
        tab.Face->setSprite(
            GetLuxuryGlassButtonSprite(selected ? OmbreTheme::GoldSolar : OmbreTheme::StarGlass));
        SetTextColor(tab.Label, selected ? Color{0.16f, 0.08f, 0.02f, 1} : Color{0.96f, 0.94f, 0.88f, 1});
    }
}

// Also renews the party pill, the stage and the chat ticker. When the systems or the showroom are
// absent, everything keeps its last content.
void LobbyFrame::RefreshLobbyHeader() {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    const auto showroom = FindShowroom();
    if (!systems || !showroom) return;
    _header.Refresh(*systems, showroom->Battle.Setup());
    _notices.RefreshActivePartyReturnOverlayPill();
    _stage.Refresh(*systems, *showroom);
    RefreshV511StageTopWorldChatTicker();
}

// Called at each rebuild because the streamer may not exist at the first one. Once subscribed, the
// stored subscription keeps it from being added twice. Packs mounted while another screen is shown
// need no rebuild, as Enter makes one.
void LobbyFrame::EnsureWebStreamerHook() {
    WebGlResourceStreamer* const streamer = WebGlResourceStreamer::Instance();
    if (_packGroupMounted || !streamer) return;
    _packGroupMounted = streamer->OnPackGroupMounted.subscribe([this](const std::string&) {
        if (_ui.Screen() == ScreenState::Lobby) RebuildLobbyRightContent();
    });
}

void LobbyFrame::RebuildLobbyRightContent() {
    EnsureWebStreamerHook();
    if (!_lobbyRightContent) return;
    // A call made during a build only leaves this flag set, and the outer call's loop picks it up.
    // If the first build asks for one more, the loop clears the flag, builds a second time and
    // stops. If all three builds ask, the count ends the loop before the exchange, so the flag
    // stays set and the assertion sees it.
    _rebuildAgain = true;
    if (_building) return;
    const BusyScope building(_building);
    // A build may bring state up to date once; one that asks for a rebuild every time is a bug.
    constexpr int kMaxBuilds = 3;
    for (int builds = 0; builds < kMaxBuilds && std::exchange(_rebuildAgain, false); ++builds)
        BuildSelectedTab();
    ENG_ASSERT(!_rebuildAgain);
}

// The tab is read once, so a build that changes the selection still finishes for the old tab; it
// has to ask for a rebuild to show the new one.
void LobbyFrame::BuildSelectedTab() {
    const LobbyTab tab = _ui.Lobby().Tab;
    Object& panel = _lobbyRightContent->object();
    ClearChildren(&panel);
    if (tab != LobbyTab::Ranking) SetIsolatedRank3DStageActive(false);
    PlaceRightPanel(tab);
    // The ranking has a 3D stage of its own.
    const bool showsHero = tab != LobbyTab::Ranking;
    _stage.SetVisible(showsHero);
    // The ranking's wide panel would cover all but the end of the badge.
    _ping.SetVisible(showsHero);
    _notices.RefreshActivePartyReturnOverlayPill();
    // A rebuild can also run while another screen is shown, and then the showroom's visibility is
    // left to that screen.
    if (const auto showroom = FindShowroom(); showroom && _ui.Screen() == ScreenState::Lobby)
        showroom->Stage.SetShowroomVisible(showsHero);
    RequestPacksOf(tab);
    if (tab != LobbyTab::Cards) CloseAvatarWorkshop();
    // The level being tried on survives rebuilds as long as the workshop previews it.
    if (!_stage.IsInEnhanceWorkshopPreview()) EndRefitPreview();
    // The hero is moved only when the tab differs from the last one built, so a rebuild of the
    // same tab keeps an inspection or a preview.
    if (std::exchange(_builtTab, tab) != tab) MoveHeroToTab(tab);
    BuildLobbyTab(tab, panel);
    RefreshV511StageTopWorldChatTicker();
}

// The ranking takes precedence, then the arena's hub, then the place beside the stage. The hub
// turns off the card's own image, and the mask, added on first use, clips only the ranking.
void LobbyFrame::PlaceRightPanel(LobbyTab tab) {
    Object& panel = _lobbyRightContent->object();
    const bool ranking = tab == LobbyTab::Ranking;
    const bool hub = tab == LobbyTab::Arena && _ui.Rooms().View == ArenaView::WorldHub;
    SetAnchors(&panel, ranking ? kPanelOfRanking : hub ? kPanelOfHub : kPanelBesideStage);
    _lobbyRightContent->setEnabled(!hub);
    panel.getOrAdd<RectangleMask>()->setEnabled(ranking);
}

// Puts the workshop back to the deck even without a showroom. The draft on the hero is cleared if
// the workshop was open or if a draft card is still previewed.
void LobbyFrame::CloseAvatarWorkshop() {
    const auto showroom = FindShowroom();
    const bool wasOpen =
        std::exchange(_ui.Lobby().Cards.Workshop, AvatarWorkshopState::Deck) != AvatarWorkshopState::Deck;
    if (showroom && (wasOpen || showroom->Shown.PreviewDraftCard))
        showroom->Stagings.ClearDraftAvatarCardPreview(
            true, _stage.ComputeShowroomStageViewportCenterX(kDefaultStageCenterX));
}

/// Buttons on the stage and in dialogs also lead to other tabs. A guest and what is tried on stay behind.
void LobbyFrame::MoveHeroToTab(LobbyTab tab) {
    const auto showroom = FindShowroom();
    if (!showroom || _ui.Screen() != ScreenState::Lobby) return;
    showroom->Stage.ClearShowroomInspection(true);
    showroom->Previews.ClearFrontPreviewState(true);
    _stage.ApplyShowroomFramingForTab(tab);
    RefreshLobbyHeader();
}

// Changes that arrive on another screen aren't lost, since Enter refreshes the header and the
// panel. During a build the header is refreshed at once and the panel's rebuild follows.
void LobbyFrame::HandleSystemsChanged() {
    if (_ui.Screen() != ScreenState::Lobby) return;
    RefreshLobbyHeader();
    RebuildLobbyRightContent();
}

// Resets state only and rebuilds nothing; the panel shows the result at its next rebuild.
void LobbyFrame::ResetLobbyUiStateForCleanClassEntry() {
    LobbyState& lobby = _ui.Lobby();
    lobby.Tab = LobbyTab::Arena;
    // The depot starts afresh except for the bag's tab and page, which are read from the old state
    // before it is overwritten.
    lobby.Depot = {.BagTopTab = lobby.Depot.BagTopTab, .BagPage = lobby.Depot.BagPage};
    lobby.Workshop = {};
    lobby.Shop = {};
    lobby.Cards = {};

    RoomState& rooms = _ui.Rooms();
    rooms.View = ArenaView::WorldHub;
    rooms.Expedition.View = ExpeditionView::Stages;
    rooms.Practice.CreateRoomModalOpen = rooms.Practice.EditExistingRoomMode = false;
    // The exchange clears ActiveRoom and hands its old value to the erase, so it no longer refers
    // to the room that leaves the list.
    std::erase(rooms.Practice.LocalRooms, std::exchange(rooms.Practice.ActiveRoom, nullptr));
    rooms.Queue.IsOpen = false;
    rooms.Party.Members.clear();

    EndRefitPreview();
    if (const auto showroom = FindShowroom()) showroom->ClearPreviews();
}

} // namespace lumivex
