/*
 * Draws the boss raid's lobby page and runs the squad's room behind it. The builder picks one of
 * three screens from the View in a state that the RoomContext owns, so handlers change that state
 * first and then ask for a rebuild. The stage screen leads to the squad browser or straight to
 * CreateSquad, which shows the room before the online service has answered and drops answers that
 * come after the player has moved on. In the room, StartRaid checks readiness, fills the shared
 * match setup and then either loads the battle itself or asks the online room to start it.
 */
#include "ui/rooms/expedition.h"

#include "battle/battle_controller.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/room_finder.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "progression/growth/boss_mastery.h"
#include "settings/room_lock.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/invites.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/rooms/stage_book.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

// Plates drawn in the squad's room. Those from index kSquadSize up are only shaded and never seat
// a player.
constexpr int kSlots = 8;
// Shared edge, as a fraction of the height from the bottom: the bar starts here and the portal art
// ends here, so both must use the same value.
constexpr float kTopBarBottom = 0.91f;

// The service object decides whether the refill is allowed, and its message is shown for success
// and failure alike. The rebuild is needed because the stamina bar reads its number only while it
// is being built.
void RefillStamina() {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    const Outcome refilled = systems->Bosses().TryRefillExpeditionStamina();
    PlayUiClick();
    ShowToast(refilled.Message);
    RefreshLobbyHeader();
    RebuildLobbyRightContent();
}

// Works without the game systems too, in which case the bar shows a full stamina.
void BuildTopBar(Object* root) {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    const int stamina = systems ? systems->ExpeditionStamina : MaxExpeditionStamina;
    Object* bar = &AddCard("VienChinhTopMaroon", root,
                           {.At = {0, kTopBarBottom, 1, 1},
                            .Fill = {0.32f, 0.1f, 0.1f, 1},
                            .Outline = kBronze,
                            .Thickness = 1})
                       ->object();
    AddRoomBanner(bar, "Viễn Chinh", {0.012f, 0.05f, 0.34f, 0.95f});
    AddRoomLabel("StaminaLabel", bar, "Thể lực hôm nay",
                 {.At = {0.42f, 0, 0.62f, 1}, .Align = Align::MiddleRight});
    Object* track = AddRoomWell("StaminaBarTrack", bar, {0.635f, 0.28f, 0.835f, 0.72f});
    // The cast keeps the division from being an integer one, which would give 0 for any stamina
    // below the maximum. The clamp limits the bar only: a stamina above the maximum fills the
    // track once, while the label still shows the real number.
    const float fraction = clamp01(static_cast<float>(stamina) / MaxExpeditionStamina);
    AddBarFill("StaminaFill", track, fraction, ColRarityGreen);
    AddRoomLabel("StaminaValue", bar, format("{0}/{1}", stamina, MaxExpeditionStamina),
                 {.At = {0.84f, 0, 0.925f, 1}, .Ink = ColGold});
    AddRoomButton("BtnRefillStamina", bar, "+",
                  {.At = {0.93f, 0.1f, 0.988f, 0.9f}, .Fill = ColEmerald, .Size = 20, .Subject = "stamina"},
                  RefillStamina);
}

} // namespace

// _state refers into the context, so the context must outlive this object. The browser's callback
// holds this object's address, so the object must stay where it was built. A squad made from the
// browser is open and is announced with a toast.
Expedition::Expedition(RoomContext& context, Invites& invites)
    : _context(context), _state(context.Rooms.Expedition), _invites(invites),
      _browser(context, [this] { _context.Ui.run(CreateSquad("", true)); }) {}

void Expedition::BuildV510VienChinhBossOnlyView(Object& panel) {
    // Everything below reads the stage index, so it is first brought into 0 to kBosses - 1.
    _state.StageIndex = std::clamp(_state.StageIndex, 0, kBosses - 1);
    // While the selection is locked, drawing this page must not change the mode or map that was
    // already chosen.
    if (!_context.IsSelectionLocked()) {
        RoomContext::Setup().SelectedGameMode = GameMode::BossRaid;
        // A negative result means the stage has no map to select, and the earlier map choice
        // stays.
        if (const int map = BossMapOfStage(_state.StageIndex); map >= 0)
            RoomContext::Battle().SelectMapByIndex(map);
    }
    Object* root = AddRoomArea("V510VienChinhRoot", &panel, {0.004f, 0.006f, 0.996f, 0.994f});
    root->add<RectangleMask>();
    // Inset, or its corners would stick out of the panel's round ones.
    CreateAspectCoverRawImage(
        "PortalArt", AddRoomArea("PortalArea", root, {0.008f, 0.012f, 0.992f, kTopBarBottom}),
        FirstUiArt({"ui_v532_vien_chinh_portal_bg", "ui_v510_boss_vienchinh_art"}), kWhite, 16.0f / 9);
    BuildTopBar(root);
    // Relies on the order of the enumerators, with Stages first and CoopRoom last. A view added
    // after CoopRoom would be turned back into CoopRoom here.
    _state.View = std::clamp(_state.View, ExpeditionView::Stages, ExpeditionView::CoopRoom);
    switch (_state.View) {
    case ExpeditionView::Stages:
        return BuildStageScreen(root);
    case ExpeditionView::RoomBrowser:
        return _browser.Build(root);
    case ExpeditionView::CoopRoom:
        return BuildCoopRoom(root);
    }
}

void Expedition::BuildStageScreen(Object* root) {
    Object* well = &AddCard("RightTranslucentWell", root,
                            {.At = {0.29f, 0.015f, 0.99f, 0.895f}, .Fill = kShade.withAlpha(0.62f)})
                        ->object();
    BuildV532VienChinhParchmentBookWidget(well, _state, {0.015f, 0.15f, 0.985f, 0.98f});
    // Cells 0 to 3 of one strip under the book. The strip ends at 0.128 and the book begins at
    // 0.15, so they don't overlap.
    const auto at = [](int index) { return RoomRailCell({0.015f, 0.02f, 0.985f, 0.128f}, index, 4, 0.014f); };
    AddRoomButton("BtnBackToSkyHub", well, "Lùi", {.At = at(0), .Size = 14, .Icon = kBackIcon}, [this] {
        PlayUiClick();
        _context.Show(ArenaView::WorldHub);
    });
    AddRoomButton("BtnBossSkillBooks", well, "T.Thông", {.At = at(1), .Size = 14},
                  [this] { OpenBossMastery(); });
    AddRoomButton("BtnVienChinhVaoDoi", well, "Vào đội",
                  {.At = at(2), .Fill = ColGoldDark, .Border = ColGold, .Size = 14, .Icon = kEnterIcon},
                  [this] {
                      PlayUiClick();
                      Show(ExpeditionView::RoomBrowser);
                  });
    // Hands over the password that is still in the state, so a squad made here can be locked from
    // the start.
    AddActionButton("BtnVienChinhTaoDoi", well, "Tạo đội", {.At = at(3), .Icon = kNewRoomIcon},
                    [this] { _context.Ui.run(CreateSquad(_state.RoomPassword, false)); });
}

// The book and chat share the left side, the squad list and its buttons the right. Everything is
// drawn from the current state, so a change in the room shows only after a rebuild.
void Expedition::BuildCoopRoom(Object* root) {
    BuildV532VienChinhParchmentBookWidget(root, _state, {0.01f, 0.25f, 0.6f, 0.895f});
    AddRoomChat(root,
                {.At = {0.01f, 0.015f, 0.6f, 0.236f},
                 .Name = "VienChinhRoomChatBox",
                 .InputName = "VcChatInp",
                 .SendName = "BtnVcSendChat",
                 .Placeholder = "Nhập chat đội Viễn Chinh...",
                 .ShownLines = 3,
                 .InputHeight = 0.32f},
                _state.ChatLog, _chatDraft, [this] { SendChat(); });

    Object* list = AddRoomWell("VienChinhCoopRightPanel", root, {0.612f, 0.015f, 0.99f, 0.895f});
    Object* header = AddRoomArea("PhongMatMaHdr", list, {0.04f, 0.925f, 0.96f, 0.995f});
    AddRoomLabel("Title", header, "Đội Viễn Chinh",
                 {.At = {0, 0, 0.55f, 1}, .Size = 15, .Ink = ColGold, .Align = Align::MiddleLeft});
    // The password is spelled out only for the host, and only if it is known here. Others, and a
    // host without it, read just that there is one.
    const bool knowsPassword = RoomContext::IsLocalPlayerHost() && !_state.RoomPassword.empty();
    const std::string lock = knowsPassword ? "Mật mã: " + _state.RoomPassword : "Có mật mã";
    AddRoomLabel("Lock", header, IsLocked() ? lock : "Công khai",
                 {.At = {0.55f, 0, 1, 1}, .Size = 12, .Ink = ColTextDim, .Align = Align::MiddleRight});
    BuildSlots(list);
    BuildCoopButtons(list);
}

// Seat 0 is the local player, whether or not he is the host, and the other members follow in the
// order of the list. With two mates, i = 1 and 2 read mates[0] and mates[1], while i = 3 fails the
// test 3 <= 2 and leaves an empty plate.
void Expedition::BuildSlots(Object* list) {
    const std::vector<CloudRoomMemberDto> mates = RoomContext::OtherMembers();
    for (int i = 0; i < kSlots; ++i) {
        const bool locked = i >= kSquadSize;
        Object* plate = AddSquadSlot(format("ExpCoopSlot_{0}", i), list, i, locked ? kShade : kRowEven);
        if (i == 0) {
            FillRoomSeat(
                plate, {.Occupation = RoomContext::Setup().SelectedOccupation,
                        .Name = format("LV {0}  {1}", RoomContext::LocalLevel(30), RoomContext::LocalName()),
                        .Ready = _context.Rooms.LocalRoomReady,
                        .IsLocal = true,
                        .IsHost = RoomContext::IsLocalPlayerHost()});
        } else if (!locked && i <= std::ssize(mates)) {
            const CloudRoomMemberDto& mate = mates[i - 1];
            FillRoomSeat(plate, {.Occupation = mate.occ,
                                 .Name = "LV 30  " + RoomMemberName(mate),
                                 .Ready = mate.ready,
                                 .IsHost = mate.slotId == RoomContext::HostSlot()});
        }
    }
}

// The captured look is that of the moment of building: ready only decides how the two lower
// buttons are drawn.
void Expedition::BuildCoopButtons(Object* list) {
    const bool ready = _context.Rooms.LocalRoomReady;
    AddRoomButton("BtnVcLobbyBack", list, "Rời đội",
                  {.At = Anchors::Spans({0.025f, 0.345f}, kSquadUpperButtons),
                   .Fill = ColCrimson,
                   .Icon = kBackIcon,
                   .Subject = _state.RoomName},
                  [this] { Leave(); });
    AddRoomButton("BtnVcLobbyInvite", list, "Mời",
                  {.At = Anchors::Spans({0.355f, 0.615f}, kSquadUpperButtons),
                   .Icon = InviteIcon(),
                   .IconRight = 0.38f},
                  [this] {
                      PlayUiClick();
                      _invites.OpenArenaFriendInviteModal(InviteTarget::Expedition);
                  });
    AddRoomButton("BtnVcLobbySetup", list, "Thiết lập",
                  {.At = Anchors::Spans({0.625f, 0.975f}, kSquadUpperButtons), .Icon = kSetupIcon},
                  [this] { ToggleLock(); });
    // The handler reads the flag again when pressed instead of using ready, so it flips the
    // current value even if that changed after the build.
    AddReadyToggle("BtnVcLobbyReady", list, Anchors::Spans({0.025f, 0.44f}, kSquadLowerButtons), ready,
                   [this] { _context.SetLocalRoomReady(!_context.Rooms.LocalRoomReady); });
    // The button can be pressed before the player is ready. StartRaid then refuses and says why.
    AddActionButton("BtnEnterVienChinh", list, "BẮT ĐẦU",
                    {.At = Anchors::Spans({0.45f, 0.975f}, kSquadLowerButtons),
                     .Size = 16,
                     .WarmBronze = !ready,
                     .Icon = kStartIcon,
                     .Subject = _state.RoomName},
                    [this] { StartRaid(); });
}

// The view must be stored before the rebuild, which chooses the screen from it.
void Expedition::Show(ExpeditionView view) {
    _state.View = view;
    RebuildLobbyRightContent();
}

// Leaves the arena for another tab: both the tab and its page are set before the highlights and
// the content are redrawn.
void Expedition::OpenBossMastery() {
    PlayUiTab();
    LobbyState& lobby = _context.Ui.Lobby();
    lobby.Tab = LobbyTab::Depot;
    lobby.Depot.SubTab = DepotPage::BossMastery;
    UpdateNavTabHighlights();
    RebuildLobbyRightContent();
}

// The password is taken by value because the routine outlives its caller and because leaving the
// old room may change the state it came from. The squad's room is shown before the first wait, so
// every later failure leaves the player in a usable local squad.
Routine Expedition::CreateSquad(std::string password, bool announce) {
    RoomState& rooms = _context.Rooms;
    // One room creation at a time: a second press while the first is waiting for the service does
    // nothing.
    if (rooms.Practice.IsCreatingRoom) co_return;
    // Lives until the routine ends, through every wait and every co_return. Invites::Dispatch
    // waits for the same creation instead of making a second room.
    const RoomCreation creating(rooms);
    if (!announce) PlayUiClick();
    LeaveAllLobbyWaitingRoomsAndDisconnect(true);
    // An earlier squad may have been locked.
    _state.RoomPassword = password;
    Show(ExpeditionView::CoopRoom);
    if (LumivexCloudOnlineService* cloud = SignedInCloud()) {
        // The visit is read after the earlier rooms were left, so that leaving them can't make it
        // look out of date.
        const int visit = rooms.Visit, selected = RoomContext::Setup().SelectedMapIndex;
        // A selected index without a map level falls back to map 0, so the room is never requested
        // for a map that doesn't exist in the content.
        const int mapIndex = MapLevelAt(RoomContext::Content(), selected) ? selected : 0;
        const std::string mapName = MapTitleOfIndex(RoomContext::Content(), mapIndex, kUnknownBossMapTitle);
        const RoomCreateRequest request{.roomName = SquadRoomName(mapName),
                                        .category = kCategoryBoss,
                                        .engineMode = GameMode::BossRaid,
                                        .zombieSubMode = ExpeditionDifficultyTier(_state.Elite),
                                        .mapIndex = mapIndex,
                                        .mapTitle = mapName,
                                        .maxPlayers = kSquadSize,
                                        .password = password};
        const CloudRoomCreateResponseDto reply = co_await cloud->Finder().CreateOnlineRoomAsync(request);
        bool connected = false;
        // A refusal, or an answer for an earlier visit, skips the connection and leaves connected
        // false.
        if (reply.ok && _context.IsCurrent(visit))
            connected = co_await _context.Connect(reply.roomId, request.category, GameMode::BossRaid,
                                                  mapIndex, mapName);
        // This test comes before the failure toast: a player who has moved on must not be told
        // about a squad he left.
        if (!_context.IsCurrent(visit)) co_return;
        if (!connected) {
            // The player can still fight alone.
            ShowToast("Chưa tạo được tổ đội trực tuyến — bạn vẫn có thể khiêu chiến một mình!");
            co_return;
        }
    }
    // Also reached without a signed-in service, where the squad is purely local.
    if (announce) ShowToast("Đã tạo tổ đội Viễn Chinh mới!");
}

// Surrounding blanks are cut, and a message of blanks alone does nothing and leaves the draft. The
// draft is cleared before the rebuild because the new input box is filled from it.
void Expedition::SendChat() {
    constexpr int kMaxLocalLines = 12;
    const std::string text = trim(_chatDraft);
    if (text.empty()) return;
    PlayUiClick();
    // The squad's own chat messages stay local.
    AppendRoomChatLine(_state.ChatLog, "[" + RoomContext::LocalName(kLeaderName) + "]: " + text,
                       kMaxLocalLines);
    _chatDraft.clear();
    RebuildLobbyRightContent();
}

// The connected room's own record decides when there is one, so a guest sees the lock without
// knowing the password. Otherwise a stored password counts as the lock.
bool Expedition::IsLocked() const {
    const LiveRoom* room = RoomContext::ConnectedRoom();
    return room && room->ActiveRoomMeta() ? room->ActiveRoomMeta()->hasPassword
                                          : !_state.RoomPassword.empty();
}

void Expedition::ToggleLock() {
    PlayUiClick();
    if (!RoomContext::IsLocalPlayerHost()) return ShowToast("Chỉ Đội Trưởng được đặt mật mã phòng!");
    // Must be read before the password changes, since without a connected room IsLocked judges by
    // that very field.
    const bool locking = !IsLocked();
    _state.RoomPassword = locking ? RoomLockPassword() : "";
    // An empty password is what unlocks the room. Without an online room the change stays in the
    // local state.
    if (LiveRoom* room = RoomContext::Room()) {
        const RoomConfigUpdate lock{.password = _state.RoomPassword};
        room->SendRoomSettingsAsync(lock);
    }
    ShowToast(locking ? "Đã đặt mật mã phòng: " + literal(_state.RoomPassword)
                      : "Đã mở khóa phòng công khai!");
    RebuildLobbyRightContent();
}

void Expedition::Leave() {
    PlayUiClick();
    LeaveAllLobbyWaitingRoomsAndDisconnect(false);
}

// All refusals come before the first write, so a refused start leaves the match setup untouched.
void Expedition::StartRaid() {
    if (RoomContext::RefusesStartWithoutMates()) return;
    if (!_context.Rooms.LocalRoomReady) {
        PlayUiClick();
        return ShowToast("Vui lòng ấn [Sẵn sàng] trong đội trước khi xuất phát Viễn Chinh!");
    }
    const std::vector<CloudRoomMemberDto> mates = RoomContext::OtherMembers();
    if (!ConfirmMatesReady(mates)) return;
    MatchSetup& setup = RoomContext::Setup();
    setup.SelectedGameMode = GameMode::BossRaid;
    setup.CustomPracticeBotCount = 0;
    // Both fields get the same tier, derived from the Elite switch.
    setup.BotDifficultyTier = setup.SelectedZombieSubMode = ExpeditionDifficultyTier(_state.Elite);
    // The list of mates leaves out the local player, hence the + 1: two mates make a room of 3,
    // unless kMaxRaidPlayers is lower.
    setup.CustomPracticeRoomMaxPlayers = std::min(static_cast<int>(mates.size()) + 1, kMaxRaidPlayers);
    if (!mates.empty() && RoomContext::DoesRoomWait()) {
        // The squad plays the room's stage. The battle loads when the room reports the start.
        RoomContext::Room()->SendRoomStartMatchAsync(kRandomMap, "", GameMode::Any);
        return;
    }
    // A single player's stage is the one in his book, which the loading tells the room.
    PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
    CoLoadAndEnterBattle();
}

} // namespace lumivex
