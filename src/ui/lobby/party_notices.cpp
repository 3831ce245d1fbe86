/*
 * Runs two notices over the lobby: a pill that leads back to the waiting room, and a banner for
 * the latest room invite. An invite is stored, shown and, after a few seconds, checked against a
 * fresh list of online players, which keeps it, checks it once more or drops it. One invite is
 * pending at a time, and a newer one replaces it. TakePendingInvite is how it ends, whether
 * declined, answered by the roster or given up. The widgets may be missing, in which case the
 * methods that show them do nothing.
 */
#include "ui/lobby/party_notices.h"

#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "progression/player_limits.h"
#include "progression/social/friend_book.h"
#include "progression/social/online_world.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_state.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/routes/social.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

constexpr int kRoomChatChannel = 1;

// Returns a reference into the invite, which must outlive its use.
const std::string& InviterOf(const CloudRoomInviteDto& invite) {
    return blank(invite.fromName) ? invite.fromUsername : invite.fromName;
}

// Names in this text are chosen by other players, so the toast passes it through literal and the
// banner has tag reading switched off.
std::string TextOf(const CloudRoomInviteDto& invite) {
    return format("📩 [{0}] mời bạn vào {1} ({2})!", InviterOf(invite), invite.roomName, invite.mapTitle);
}

/// The player is in its room, or the inviter has come to him.
bool IsAnswered(const CloudRoomInviteDto& invite) {
    // Without a connected room no invite counts as answered.
    const LiveRoom* room = RoomContext::ConnectedRoom();
    if (!room) return false;
    return room->ActiveOnlineRoomId() == invite.roomId ||
           std::ranges::any_of(room->ActiveRoomMembers(), [&](const CloudRoomMemberDto& member) {
               return equalCaseless(member.username, invite.fromUsername);
           });
}

// The order decides when several rooms are active: the practice room first, then the party. The
// expedition is what remains, so call this only when HasActiveLobbyWaitingParty holds.
std::string PillText(const RoomState& rooms) {
    if (const auto& room = rooms.Practice.ActiveRoom)
        return format("★ PHÒNG ĐẤU TẬP #{0} • QUAY LẠI", room->RoomNumber);
    return rooms.Party.Joined ? "★ ĐANG TRONG TỔ ĐỘI • QUAY LẠI" : "★ ĐỘI VIỄN CHINH • QUAY LẠI";
}

} // namespace

void PartyNotices::BuildActivePartyReturnOverlayPill(Object& lobbyParent) {
    const Ref<Image> pill = AddCard("ActivePartyReturnPill", &lobbyParent,
                                    {.At = {0.154f, 0.836f, 0.372f, 0.878f},
                                     .Fill = {0.11f, 0.28f, 0.17f, 0.96f},
                                     .Outline = ColGold,
                                     .Thickness = 1.6f});
    MakeTappable(*pill, [this] { ReturnToWaitingRoom(); });
    _activePartyReturnPillGo = &pill->object();
    _activePartyReturnPillTxt =
        AddLabel("Txt", _activePartyReturnPillGo, "★ ĐANG TRONG TỔ ĐỘI • VỀ PHÒNG",
                 {.At = {0.04f, 0.06f, 0.96f, 0.94f}, .Size = 11, .Ink = InkGold, .Fit = {8, 12}});
    // Hidden until a refresh finds a waiting room. The label above is a placeholder that the
    // refresh replaces before the pill is seen.
    _activePartyReturnPillGo->setActive(false);
}

void PartyNotices::BuildInviteBanner(Object& lobbyParent) {
    Object* banner = &AddCard("LiveRoomInviteBanner", &lobbyParent,
                              {.At = {0.28f, 0.795f, 0.78f, 0.874f},
                               .Fill = {0.11f, 0.13f, 0.16f, 0.98f},
                               .Outline = ColGold,
                               .Thickness = 2})
                          ->object();
    _pendingInviteBannerGo = banner;
    _pendingInviteBannerTxt =
        AddLabel("InvTxt", banner, "Lời mời vào Tổ Đội",
                 {.At = {0.03f, 0.1f, 0.63f, 0.9f}, .Size = 12, .Align = Align::MiddleLeft, .Fit = {9, 13}});
    _pendingInviteBannerTxt->setReadsTags(false);
    _pendingInviteBannerTxt->setOverflowsDown(false);
    const LabeledButton accept =
        AddActionButton("BtnAcceptLiveInvite", banner, "✓ Vào Đội",
                        {.At = {0.645f, 0.12f, 0.825f, 0.88f}, .Size = 12}, AcceptPendingLiveRoomInvite);
    const auto decline = [this] {
        PlayUiClick();
        // Declining only forgets the invite; nothing is sent to the inviter.
        TakePendingInvite();
    };
    const LabeledButton refuse =
        AddButton("BtnDeclineLiveInvite", banner, "✕ Bỏ Qua",
                  {.At = {0.835f, 0.12f, 0.985f, 0.88f}, .Fill = ColCrimson}, decline);
    // Kept so that ShowPendingInvite can attach the id of the current room to both.
    _inviteButtons = {accept.Button, refuse.Button};
    banner->setActive(false);
}

void PartyNotices::RefreshActivePartyReturnOverlayPill() {
    if (!_activePartyReturnPillGo) return;
    const RoomState& rooms = _ui.Rooms();
    // Both parts are needed: the room's view can still be selected in the arena while another tab
    // is open, and then the pill must appear.
    const bool lookingAtRoom =
        _ui.Lobby().Tab == LobbyTab::Arena && rooms.View == GetActiveWaitingPartyArenaSubView(rooms);
    // The ranking's wide panel covers all but a thin line of it.
    const bool covered = _ui.Lobby().Tab == LobbyTab::Ranking;
    const bool shown = HasActiveLobbyWaitingParty(rooms) && !lookingAtRoom && !covered;
    _activePartyReturnPillGo->setActive(shown);
    if (shown) _activePartyReturnPillTxt->setText(PillText(rooms));
}

void PartyNotices::ReturnToWaitingRoom() {
    RoomState& rooms = _ui.Rooms();
    // The room may have closed since the pill was last refreshed, so a tap can come too late.
    if (!HasActiveLobbyWaitingParty(rooms)) return;
    // Read before anything is changed, because the view is derived from the same room state that
    // is modified below.
    const ArenaView view = GetActiveWaitingPartyArenaSubView(rooms);
    PlayUiTab();
    CloseActiveModal();
    _ui.Lobby().Tab = LobbyTab::Arena;
    rooms.View = view;
    rooms.Practice.CreateRoomModalOpen = false;
    UpdateNavTabHighlights();
    RebuildLobbyRightContent();
    RefreshLobbyHeader();
}

void PartyNotices::ReceiveInvite(const CloudRoomInviteDto& invite) {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    // With the protection on, invites from anyone but friends are dropped without a notice. Before
    // the player's data exists nothing is filtered.
    const bool isUnwanted = player && player->FriendInviteProtect &&
                            !player->FriendList().IsFriend(invite.fromUsername, invite.fromName);
    // Returning here leaves an earlier pending invite untouched.
    if (isUnwanted || IsAnswered(invite)) return;
    PushWorldChatMessage(
        kRoomChatChannel, "Hệ Thống", kMaxRankTier,
        format("{0} vừa mời bạn vào phòng [{1}] ({2})!", InviterOf(invite), invite.roomName, invite.mapTitle),
        false);
    ShowToast(literal(TextOf(invite)));
    _pendingInviteDto = invite;
    // Resets the check, so a list requested for the previous invite does not count against this
    // one.
    _isInviteInQuestion = _roomSeemedEmpty = false;
    // Outside the lobby the invite stays stored, and ReviewPendingInvite can bring its banner up
    // later.
    if (_ui.Screen() == ScreenState::Lobby) ShowPendingInvite();
}

void PartyNotices::HandleRoster() {
    RefreshActivePartyReturnOverlayPill();
    if (_pendingInviteDto && IsAnswered(*_pendingInviteDto)) TakePendingInvite();
}

void PartyNotices::ShowPendingInvite() {
    if (!_pendingInviteBannerGo) return;
    // Requires a pending invite, as the optional is read without a test. ReceiveInvite has just
    // set it, and HandleOnlinePlayers has checked it.
    const CloudRoomInviteDto& invite = *_pendingInviteDto;
    _pendingInviteBannerTxt->setText(TextOf(invite));
    for (const Ref<Button>& button : _inviteButtons) button->setSubject(invite.roomId);
    _pendingInviteBannerGo->setActive(true);
    QuestionInviteLater();
}

void PartyNotices::QuestionInviteLater() {
    // Stops the earlier wait, so that only one is running and the five seconds start anew.
    _inviteQuestion.stop();
    _inviteQuestion = _ui.run(WaitAndQuestionInvite());
}

Routine PartyNotices::WaitAndQuestionInvite() {
    constexpr float kSeconds = 5;
    co_await waitSeconds(kSeconds);
    // Fetched after the wait, since the player may have signed out or left the lobby meanwhile. In
    // that case the chain of checks ends here.
    LumivexCloudOnlineService* cloud = SignedInCloud();
    // The lobby opens with a review.
    if (cloud && _ui.Screen() == ScreenState::Lobby) QuestionInvite(*cloud);
}

void PartyNotices::QuestionInvite(LumivexCloudOnlineService& cloud) {
    // Set before the request, so that the reply finds the question open.
    _isInviteInQuestion = true;
    cloud.Lobby().RequestOnlinePlayersListAsync();
}

void PartyNotices::ReviewPendingInvite() {
    LumivexCloudOnlineService* cloud = SignedInCloud();
    if (_pendingInviteDto && cloud) QuestionInvite(*cloud);
}

void PartyNotices::HideInviteBanner() {
    if (_pendingInviteBannerGo) _pendingInviteBannerGo->setActive(false);
}

void PartyNotices::HandleOnlinePlayers() {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // The exchange comes last, so the question is used up only when there is an invite to judge.
    // Lists that arrive without an open question are ignored.
    if (!_pendingInviteDto || !systems || !std::exchange(_isInviteInQuestion, false)) return;
    // Its host may have gone; whoever is there still expects the player.
    const auto& players = systems->Online->OnlineLobbyPlayers;
    const bool isEmpty = std::ranges::find(players, _pendingInviteDto->roomId,
                                           &CloudOnlinePlayerBriefDto::roomId) == players.end();
    if (!isEmpty) {
        // Showing it again also starts the next wait, so the invite is checked repeatedly for as
        // long as its room has someone in it.
        ShowPendingInvite();
    } else if (_roomSeemedEmpty) {
        TakePendingInvite();
    } else {
        // Whoever is reconnecting to the lobby is missing in the list.
        QuestionInviteLater();
    }
    // Two empty results in a row are needed to drop the invite. After empty, present, empty it is
    // still held, and one more empty result removes it.
    _roomSeemedEmpty = isEmpty;
}

// Hands the invite over and leaves none behind, so it can be taken only once. The result is empty
// when nothing was pending.
std::optional<CloudRoomInviteDto> PartyNotices::TakePendingInvite() {
    _inviteQuestion.stop();
    HideInviteBanner();
    return std::exchange(_pendingInviteDto, std::nullopt);
}

} // namespace lumivex
