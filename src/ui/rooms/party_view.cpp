/*
 * Draws the battlefield party screen and starts its match. Choosing a mode card writes the mode,
 * its queue and a randomly drawn map into the shared MatchSetup, and sends the same choice to the
 * live room if there is one. The squad list puts the player first, then online mates, then local
 * ones from PartyState. Start checks readiness and then splits: with online mates it asks the room
 * to start, and without them it opens the matchmaking queue. Handlers change shared state first
 * and then ask for a rebuild, since the widgets copy that state when they are built.
 */
#include "ui/rooms/party_view.h"

#include "battle/battle_controller.h"
#include "content/occupation.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "ui/mobile_ui_manager.h"
#include "ui/mode_icons.h"
#include "ui/rooms/invites.h"
#include "ui/rooms/match_queue.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

// One mode card: what it selects, its two texts and its place in the box. The texts are views, so
// they must point at storage that outlives the table, as literals do.
struct PartyMode {
    GameMode EngineMode;
    std::string_view Label, SubLabel;
    Anchors At;
};
constexpr Anchors::Span kUpperCards{0.425f, 0.815f}, kLowerCards{0.02f, 0.41f};
// Three cards above and two below, each 0.31 wide with gaps of 0.015. The lower pair takes 0.635,
// so it starts at (1 - 0.635) / 2 = 0.1825 to be centred. The no-break spaces in the sublabels
// keep their last two words on one line.
constexpr PartyMode kModes[] = {
    {GameMode::TeamBattle, "ĐẤU ĐỘI", "5v5 Hạ\u00A0gục", Anchors::Spans({0.02f, 0.33f}, kUpperCards)},
    {GameMode::Domination, "CHIẾM ĐÓNG", "5v5 Chiếm\u00A0điểm",
     Anchors::Spans({0.345f, 0.655f}, kUpperCards)},
    {GameMode::CaptureTheFlag, "CƯỚP CỜ", "5v5 Kéo\u00A0cờ", Anchors::Spans({0.67f, 0.98f}, kUpperCards)},
    {GameMode::Treasure, "ĐOẠT BẢO", "5v5 Rương\u00A0báu", Anchors::Spans({0.1825f, 0.4925f}, kLowerCards)},
    {GameMode::FreeForAll, "SINH TỬ", "5v5 Tiêu\u00A0diệt", Anchors::Spans({0.5075f, 0.8175f}, kLowerCards)},
};

// Applies a mode along with what follows from it. Start calls this again with the unchanged mode
// to draw a new map, so it must keep working when nothing about the mode changes.
void SelectPartyMode(GameMode engineMode) {
    MatchSetup& setup = RoomContext::Setup();
    setup.SelectedGameMode = engineMode;
    // A mode without a team queue of its own goes to the free-for-all queue.
    setup.SelectedMatchmakingQueueMode = QueueModeOfTeamMode(engineMode).value_or(QueueMode::FreeForAll);
    const int mapIndex = DrawRandomMap(GetMapIndicesForCoreMode(RoomContext::Content(), engineMode));
    RoomContext::Battle().SelectMapByIndex(mapIndex);
    // Mates in the room get the very map index drawn above; if each client drew for itself, the
    // maps would differ. Without a room the choice stays local.
    if (LiveRoom* room = RoomContext::Room()) {
        const RoomConfigUpdate config{.roomName = kPartyRoomName,
                                      .engineMode = engineMode,
                                      .mapIndex = mapIndex,
                                      .mapTitle = MapTitleOfIndex(RoomContext::Content(), mapIndex),
                                      .maxPlayers = kPartySize,
                                      .autoBalance = true};
        room->SendRoomConfigUpdateAsync(config);
    }
    RebuildLobbyRightContent();
}

void AddModeCard(Object* box, int index) {
    const PartyMode& mode = kModes[index];
    // Compared when the card is built, so SelectPartyMode has to end with a rebuild to move the
    // highlight.
    const bool active = mode.EngineMode == RoomContext::Setup().SelectedGameMode;
    const auto select = [engineMode = mode.EngineMode] { SelectPartyMode(engineMode); };
    const Ref<Image> card = AddCard(format("ChienTruongModeOnlyCard_{0}", index), box,
                                    {.At = mode.At,
                                     .Fill = active ? ColCardActive : kRowEven,
                                     .Outline = active ? ColGold : kBronze,
                                     .Thickness = active ? 2.4f : 1});
    // The medallion and the card around it share one select handler, so a tap on either chooses
    // the mode. The cue is added here for the card's own handler.
    BuildRoundPlaygameModeMedallion(format("CTMed_{0}", index), &card->object(),
                                    {.At = {0.05f, 0.28f, 0.95f, 0.97f},
                                     .EngineMode = mode.EngineMode,
                                     .Ribbon = mode.Label,
                                     .Active = active},
                                    select);
    AddRoomLabel("SubLabel", &card->object(), format("Map: Ngẫu Nhiên • {0}", mode.SubLabel),
                 {.At = {0.04f, 0.02f, 0.96f, 0.27f}, .Size = 11, .Ink = active ? ColGold : ColTextDim});
    MakeTappable(*card, [select] {
        PlayCue(&MobileSoundSynthesizer::PlayMapSelect);
        select();
    });
}

void BuildModeBox(Object* root) {
    Object* box = AddRoomWell("FourCornerModeArenaBox", root, {0.012f, 0.275f, 0.6f, 0.896f});
    Object* banner =
        &AddCard("RandomMapOnlyBanner", box, {.At = {0.02f, 0.835f, 0.98f, 0.982f}, .Fill = kRowEven})
             ->object();
    const Ref<Sprite> art = RandomMapSprite();
    // If the random map picture is missing, the icon of GameMode::Any takes its place.
    AddIcon("RandomMapArt", banner,
            art ? art : ResolveCoreModeIconSprite(RoomContext::Content(), GameMode::Any),
            {0.008f, 0.08f, 0.17f, 0.92f});
    AddRoomLabel(
        "Txt", banner,
        "BẢN ĐỒ CHIẾN TRƯỜNG: NGẪU NHIÊN 100%\nChỉ chọn Chế độ thi đấu — Đổi qua Túi/Shop/Avatar vẫn giữ "
        "nguyên Tổ Đội!",
        {.At = {0.185f, 0.02f, 0.99f, 0.98f}, .Size = 11, .Ink = ColCyan, .Align = Align::MiddleLeft});
    for (int i = 0; i < std::ssize(kModes); ++i) AddModeCard(box, i);
}

} // namespace

// _party refers to the state inside the context and isn't a copy, so the context must outlive this
// view, and the party survives when the view is rebuilt.
PartyView::PartyView(RoomContext& context, MatchQueue& queue, Invites& invites)
    : _context(context), _party(context.Rooms.Party), _queue(queue), _invites(invites) {}

void PartyView::BuildV510ChienTruongToDoiView(Object& panel) {
    _party.Joined = true;
    GameMode& mode = RoomContext::Setup().SelectedGameMode;
    // Must run before the cards are built, as they compare themselves with this mode. A mode with
    // no team queue, left over from another screen, becomes TeamBattle so that one card is lit; a
    // locked selection is left alone. mode is a reference, so this writes into the shared setup,
    // but the queue mode isn't updated here.
    if (!QueueModeOfTeamMode(mode) && !_context.IsSelectionLocked()) mode = GameMode::TeamBattle;

    Object* root = AddRoomViewRoot("V510ChienTruongRoot", panel, "Chiến Trường • Tổ Đội");
    BuildModeBox(root);
    // The draft is a member of the view, so half-typed text isn't lost with the widgets in a
    // rebuild.
    AddRoomChat(root,
                {.At = {0.012f, 0.022f, 0.6f, 0.262f},
                 .Name = "PcPartyChatLogBox",
                 .InputName = "PartyChatInput",
                 .SendName = "BtnPartyChatSend",
                 .Placeholder = "Nhập tin nhắn tổ đội Chiến Trường...",
                 .ShownLines = 4,
                 .InputHeight = 0.29f},
                _party.ChatLog, _chatDraft,
                [this] { RoomContext::SendChat(_chatDraft, _party.ChatLog, kLeaderName); });

    Object* list = AddRoomWell("PcDanhSachDoiPanel", root, {0.612f, 0.022f, 0.988f, 0.896f});
    AddRoomLabel("Heading", list, "Danh sách Tổ Đội",
                 {.At = {0.04f, 0.925f, 0.96f, 0.995f}, .Size = 15, .Ink = ColGold});
    BuildSlots(list);
    BuildButtons(list);
}

void PartyView::BuildSlots(Object* list) {
    const std::vector<CloudRoomMemberDto> mates = RoomContext::OtherMembers();
    const Occupation occupation = RoomContext::Setup().SelectedOccupation;
    for (int i = 0; i < kPartySize; ++i) {
        // Slot 0 is the player, so online counts from slot 1, and local counts on from the last
        // online mate. With two online mates, slots 1 and 2 give local -2 and -1, and slot 3 gives
        // local 0, the first entry of Members.
        const int online = i - 1, local = online - static_cast<int>(mates.size());
        // Also true for negative values, that is for the player and the online mates. Both sides
        // are signed, which this comparison relies on.
        const bool taken = local < std::ssize(_party.Members);
        Object* plate = AddSquadSlot(format("PartySlot_{0}", i), list, i, taken ? kRowEven : kRowOdd);
        if (i == 0) {
            FillRoomSeat(plate, {.Occupation = occupation,
                                 .Name = format("★ {0} (Lv.{1})", RoomContext::LocalName(),
                                                RoomContext::LocalLevel(1)),
                                 .Ready = _context.Rooms.LocalRoomReady,
                                 .IsLocal = true});
        } else if (local < 0) {
            const CloudRoomMemberDto& mate = mates[online];
            FillRoomSeat(plate, {.Occupation = mate.occ, .Name = RoomMemberName(mate), .Ready = mate.ready});
        } else if (taken) {
            // A local mate is just a name, so the occupation is derived from the slot number and
            // the player's own, and the seat counts as ready. The seat stops at 0.87 to leave
            // space for the remove button at 0.875.
            FillRoomSeat(plate, {.Occupation = OccupationInTurn(i + NumberOf(occupation)),
                                 .Name = _party.Members[local],
                                 .Ready = true,
                                 .Right = 0.87f});
            // The handler keeps a copy of the name rather than an index, which could mean another
            // mate once the list has changed.
            AddRoomButton(
                "BtnRemoveMate", plate, "✕",
                {.At = {0.875f, 0.1f, 0.99f, 0.9f}, .Fill = ColCrimson, .Subject = _party.Members[local]},
                [this, name = _party.Members[local]] { RemoveLocalMate(name); });
        }
    }
}

void PartyView::BuildButtons(Object* list) {
    // This copy sets the look of the buttons. The toggle and Start read the flag again when
    // tapped.
    const bool ready = _context.Rooms.LocalRoomReady;
    AddRoomButton("BtnBackToSkyHub", list, "Rời đội",
                  {.At = Anchors::Spans({0.025f, 0.345f}, kSquadUpperButtons),
                   .Fill = ColCrimson,
                   .Icon = kBackIcon,
                   .Subject = _party.RoomId},
                  [this] { Leave(); });
    AddRoomButton("BtnInvitePartyMate", list, "Mời",
                  {.At = Anchors::Spans({0.355f, 0.615f}, kSquadUpperButtons),
                   .Icon = InviteIcon(),
                   .IconRight = 0.38f},
                  [this] {
                      PlayUiClick();
                      _invites.OpenArenaFriendInviteModal(InviteTarget::Party);
                  });
    AddReadyToggle("BtnChienTruongReady", list, Anchors::Spans({0.625f, 0.975f}, kSquadUpperButtons), ready,
                   [this] { _context.SetLocalRoomReady(!_context.Rooms.LocalRoomReady); });
    const LabeledButton start = AddActionButton("BtnEnterNow", list, "BẮT ĐẦU TÌM TRẬN",
                                                {.At = Anchors::Spans({0.025f, 0.975f}, kSquadLowerButtons),
                                                 .Size = 16,
                                                 .WarmBronze = !ready,
                                                 .Subject = _party.RoomId},
                                                [this] { Start(); });
    // It stays tappable, since the tap tells what is missing.
    if (!ready) start.Face->object().getOrAdd<CanvasGroup>()->alpha = 0.5f;
}

void PartyView::RemoveLocalMate(const std::string& name) {
    // The name is looked up afresh, and one that is already gone is ignored. If two mates share a
    // name, the first is removed.
    const auto mate = std::ranges::find(_party.Members, name);
    if (mate == _party.Members.end()) return;
    PlayUiClick();
    _party.Members.erase(mate);
    RebuildLobbyRightContent();
}

void PartyView::Leave() {
    PlayUiClick();
    _context.Rooms.View = ArenaView::WorldHub;
    LeaveAllLobbyWaitingRoomsAndDisconnect(false);
}

// Starts the match by one of two routes after the shared checks. Each refusal returns before the
// map is drawn again or anything is sent.
void PartyView::Start() {
    if (RoomContext::RefusesStartWithoutMates()) return;
    if (!_context.Rooms.LocalRoomReady) {
        PlayUiClick();
        return ShowToast("Vui lòng ấn [Sẵn sàng] trong Danh sách đội trước khi vào trận!");
    }
    // A non-empty list is taken to mean that a live room exists, so Room() is used below without a
    // test.
    if (const std::vector<CloudRoomMemberDto> mates = RoomContext::OtherMembers(); !mates.empty()) {
        // The battle loads when the room reports the start.
        if (!ConfirmMatesReady(mates)) return;
        // Every match has another random map.
        SelectPartyMode(RoomContext::Setup().SelectedGameMode);
        // The mode and the drawn map went out just before in the config update, so this message
        // carries placeholders for them. The config has to be sent first.
        RoomContext::Room()->SendRoomStartMatchAsync(kRandomMap, "", GameMode::Any);
        return;
    }
    PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
    RoomContext::UseDefaultRoomSize();
    MatchSetup& setup = RoomContext::Setup();
    const std::vector<int> maps = GetMapIndicesForCoreMode(RoomContext::Content(), setup.SelectedGameMode);
    // If the mode has no maps, the map selected earlier stays.
    if (!maps.empty()) RoomContext::Battle().SelectMapByIndex(DrawRandomMap(maps));
    // Worked out again because the mode can change without its queue, as it does when building the
    // view falls back to TeamBattle.
    setup.SelectedMatchmakingQueueMode =
        QueueModeOfTeamMode(setup.SelectedGameMode).value_or(QueueMode::FreeForAll);
    _queue.OpenMatchmakingQueueModal();
}

} // namespace lumivex
