/*
 * Builds the waiting room of a practice match from the active room's model and carries out its
 * controls. ArrangePracticeSides turns the model and the other members into two columns of seats,
 * which BuildSide draws. A tap goes through Handler to an action, and those that alter the room
 * change the model first and then ask for a rebuild of the view. Start settles the map, puts the
 * match into the battle controller and then goes one of three ways: through the connected room,
 * through the socket server, or straight into a local battle.
 */
#include "ui/rooms/practice_room.h"

#include "battle/battle_controller.h"
#include "battle/state/bot_shares.h"
#include "content/occupation.h"
#include "engine/text.h"
#include "net/account/room_operations.h"
#include "net/cloud/live_room.h"
#include "net/network_manager.h"
#include "net/room_host.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/invites.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

// Plates drawn in a column, whatever the room's size. BuildSide shows those past the side's
// capacity as locked.
constexpr int kSeatsPerSide = 8;
// Passed to MapTitleOfIndex by both the map card and the start message, so the two agree on the
// title of an index.
constexpr std::string_view kUnknownMapTitle = "Biển Caribê";
// Fifteen names, indexed by seat plus the side's offset. With eight seats and a largest offset of
// 7 the index reaches 14, the last name, so the modulo in BotSeat matters only if seats or offsets
// grow.
constexpr std::string_view kBotNicknames[] = {"SấmSét", "Titan",    "GióLốc",  "BăngTuyết", "HỏaNgục",
                                              "LamMa",  "SóiVương", "ÁcQuỷĐỏ", "VẩyRồng",   "BóngĐêm",
                                              "NgânHà", "DượcSư",   "BầuTrời", "DaoTím",    "PháoĐài"};

// What differs between the two columns. Wing and Seats are horizontal spans; BuildSide pairs them
// with shared heights, which keeps the rows of both sides level.
struct SideLook {
    std::string_view Name, Title;
    Anchors::Span Wing, Seats;
    Color WingFill, SeatFill;
    /// A bot's class and nickname follow its seat, counted from these.
    int FirstBotClass, FirstBotNickname;
};
constexpr SideLook kRedLook{.Name = "Red",
                            .Title = "RED",
                            .Wing = {0, 0.445f},
                            .Seats = {0, 0.494f},
                            .WingFill = {0.847f, 0.286f, 0.235f},
                            .SeatFill = {0.36f, 0.14f, 0.15f},
                            .FirstBotClass = 0,
                            .FirstBotNickname = 0};
// The spans mirror the red ones. Red's wing ends at 0.445 and this one starts at 0.555, which
// leaves the middle free for the shield.
constexpr SideLook kBlueLook{.Name = "Blue",
                             .Title = "BLUE",
                             .Wing = {0.555f, 1},
                             .Seats = {0.506f, 1},
                             .WingFill = {0.282f, 0.51f, 0.776f},
                             .SeatFill = {0.13f, 0.24f, 0.38f},
                             .FirstBotClass = 3,
                             .FirstBotNickname = 7};
// The height shared by both wings and the shield. It must stay above 0.816, where BuildSide puts
// the top of the first seat.
constexpr Anchors::Span kWingRow{0.828f, 0.908f};

// A mode without a case of its own reads as "Sinh Tử", so a newly added mode gets that name until
// it has a case here.
std::string_view ModeName(GameMode engineMode) {
    switch (engineMode) {
    case GameMode::TeamBattle:
        return "Đấu Đội";
    case GameMode::Domination:
        return "Chiếm Đóng";
    case GameMode::CaptureTheFlag:
        return "Cướp Cờ";
    case GameMode::Treasure:
        return "Đoạt Bảo";
    case GameMode::Bla:
        return "Đặt Bom (BLA)";
    default:
        return "Sinh Tử";
    }
}

/// A room's name may be longer than the two lines that the card has for it.
std::string NameOnMapCard(const std::string& name) {
    // The dots count towards the limit: a name of 40 is cut to 29 and then gets three dots, 32 at
    // most. The trim keeps a space at the cut from standing before the dots.
    constexpr int kMaxLength = 32;
    return length16(name) <= kMaxLength ? name : trim(left16(name, kMaxLength - 3)) + "...";
}

// The level is a fixed text here, unlike that of the local player's seat. The host is recognised
// by slot, not by name.
RoomSeat MemberSeat(const CloudRoomMemberDto& member) {
    return {.Occupation = member.occ,
            .Name = "LV 30  " + RoomMemberName(member),
            .Ready = member.ready,
            .IsHost = member.slotId == RoomContext::HostSlot()};
}

// Nothing is stored about a single bot; its look comes from its place in the column. In blue seat
// 2 it takes occupation turn 2 + 3 = 5 and nickname (2 + 7) % 15 = 9, "BóngĐêm". When a member
// joins that side and the bots move down, the looks stay with the seats.
RoomSeat BotSeat(const SideLook& side, int seat) {
    return {.Occupation = OccupationInTurn(seat + side.FirstBotClass),
            .Name =
                format("[BOT] {0}", kBotNicknames[(seat + side.FirstBotNickname) % std::size(kBotNicknames)]),
            .Ready = true};
}

// The 1 is the local player, who is not among the other members. A room for 8 with 3 others has 8
// - 3 - 1 = 4 places; an overfull room gives 0.
int SlotsForBots(const V508PracticeRoomModel& room, std::size_t otherMembers) {
    return std::max(room.MaxPlayers - static_cast<int>(otherMembers) - 1, 0);
}

} // namespace

// The result is worked out anew from the model and the member list on each call, so it holds no
// state that could go stale.
PracticeSides ArrangePracticeSides(const V508PracticeRoomModel& room,
                                   const std::vector<CloudRoomMemberDto>& others) {
    PracticeSides sides;
    auto& [red, blue] = sides;
    // An odd place goes to blue: a room for 5 gives red 2 and blue 3. Red keeps at least one place
    // even in a room for 1.
    red.Capacity = std::max(room.MaxPlayers / 2, 1);
    blue.Capacity = room.MaxPlayers - red.Capacity;
    (room.PlayerTeam == MapSide::Red ? red : blue).HasLocalPlayer = true;
    for (const CloudRoomMemberDto& member : others)
        (SideOfRoomTeam(member.team) == MapSide::Red ? red : blue).Members.push_back(member);

    // Humans() is read here, so the local player and the members must already be in their columns;
    // otherwise the bots would be shared out over places that are taken. Blue comes before red in
    // this call.
    const BotShares shares =
        ShareOutBots(room.SimulatedBotCount, room.MaxPlayers, blue.Humans(), red.Humans());
    blue.Bots = shares.Blue;
    red.Bots = shares.Red;
    return sides;
}

// Empty names in the record leave the model's own in place. Sizes, bots and side are taken in any
// status, but mode and map only outside a match, so that the settings chosen for the room outlast
// it.
void TakePracticeRoomRecord(V508PracticeRoomModel& room, const CloudRoomDto& meta, RoomTeam localRoomTeam) {
    if (!meta.roomName.empty()) room.RoomName = meta.roomName;
    if (!meta.hostName.empty()) room.HostName = meta.hostName;
    room.MaxPlayers = std::clamp(meta.maxPlayers, kMinRoomSize, kMaxRoomSize);
    // The bound is that of the largest room, not of this one, so more bots may be wanted than fit.
    // ArrangePracticeSides, RemoveBot and SelectMatchOfPracticeRoom each deal with the surplus.
    room.SimulatedBotCount = std::clamp(meta.botCount, 0, kMaxRoomSize - 1);
    room.PlayerTeam = SideOfRoomTeam(localRoomTeam);
    // During a match the record has what is played, such as the map that was drawn.
    if (IsInMatch(meta.status)) return;
    if (IsKnownGameMode(meta.engineMode)) room.EngineMode = meta.engineMode;
    room.IsRandomMap = IsRandomMapRecord(meta.mapIndex, meta.mapTitle);
    // An index without a level leaves the previous map in the model, while the random flag above
    // has already been updated.
    if (MapLevelAt(RoomContext::Content(), meta.mapIndex)) room.MapIndex = meta.mapIndex;
}

// A random room may give another map on the next call. Start therefore calls this once and uses
// the same index for the battle controller and for the message to the room.
int ResolvePracticeMap(const V508PracticeRoomModel& room) {
    LumivexDataManager* content = RoomContext::Content();
    return room.IsRandomMap ? DrawRandomMap(GetMapIndicesForCoreMode(content, room.EngineMode))
                            : ClampMapIndex(content, room.MapIndex);
}

// The mode has to be set before the map, because selecting the map may replace it. Code that needs
// the mode really played must read it from the setup afterwards, as Start does.
void SelectMatchOfPracticeRoom(const V508PracticeRoomModel& room, int mapIndex) {
    MatchSetup& setup = RoomContext::Setup();
    // A map that doesn't support the mode replaces it by its own.
    setup.SelectedGameMode = PlayedEngineMode(room.EngineMode);
    RoomContext::Battle().SelectMapByIndex(mapIndex);
    setup.CustomPracticeRoomMaxPlayers = std::clamp(room.MaxPlayers, kMinRoomSize, kMaxRoomSize);
    setup.CustomPracticeRoomAutoBalance = room.AutoBalance;
    setup.CustomPracticePlayerTeam = room.PlayerTeam;
    // One place is kept for the local player: 9 bots wanted in a room for 6 become 5. Other
    // members are not subtracted here.
    setup.CustomPracticeBotCount = std::clamp(room.SimulatedBotCount, 0, SlotsForBots(room, 0));
}

PracticeRoom::PracticeRoom(RoomContext& context, Invites& invites)
    : _context(context), _practice(context.Rooms.Practice), _invites(invites) {}

// The room is looked up when the handler runs, not when the button is built, and the tap does
// nothing if no room is active by then. The function holds this object's address, so it must not
// outlive it.
std::function<void()> PracticeRoom::Handler(Action action) {
    return [this, action] {
        if (const auto room = _practice.ActiveRoom) (this->*action)(*room);
    };
}

void PracticeRoom::BuildV508PracticeWaitingRoomView(Object& panel) {
    V508PracticeRoomModel& room = *_practice.ActiveRoom;
    Object* root =
        AddRoomViewRoot("V508PracticeWaitingRoom", panel, format("Phòng Đấu Tập #{0}", room.RoomNumber));
    BuildMapCard(root, room);
    // The draft is a member of this object rather than of the view, so it outlasts a rebuild.
    AddRoomChat(root,
                {.At = {0.012f, 0.022f, 0.29f, 0.43f},
                 .Name = "PracticeRoomChatBox",
                 .InputName = "RoomChatInp",
                 .SendName = "BtnRoomChatSend",
                 .Placeholder = "Chat phòng...",
                 .ShownLines = 7,
                 .InputHeight = 0.17f},
                _practice.ChatLog, _chatDraft,
                [this] { RoomContext::SendChat(_chatDraft, _practice.ChatLog, "Chiến Binh"); });

    // With a connected room, its own record of the player's side replaces the model's on each
    // build. This has to come before ArrangePracticeSides, which places the local player by
    // PlayerTeam.
    if (const LiveRoom* live = RoomContext::ConnectedRoom())
        room.PlayerTeam = SideOfRoomTeam(live->LocalRoomTeam());
    Object* right = AddRoomArea("PracticeRoster", root, {0.3f, 0.008f, 0.99f, 0.896f});
    Object* bar = AddRoomWell("LineupBar", right, {0, 0.92f, 1, 1});
    AddRoomLabel("LineupHint", bar, "Đội Hình Thi Đấu (Chạm ô trống phe kia để đổi phe)",
                 {.At = {0.02f, 0, 0.77f, 1}, .Size = 12, .Ink = ColCyan, .Align = Align::MiddleLeft});
    AddRoomButton("BtnSwapTeam", bar, "⇄ Đổi Phe",
                  {.At = {0.78f, 0.06f, 0.995f, 0.94f}, .Fill = ColGoldDark, .Border = ColGold},
                  Handler(&PracticeRoom::SwapSide));
    const PracticeSides sides = ArrangePracticeSides(room, RoomContext::OtherMembers());
    BuildSide(right, MapSide::Red, sides.Red);
    BuildSide(right, MapSide::Blue, sides.Blue);
    const Ref<Image> shield = AddCard("VsShield", right,
                                      {.At = Anchors::Spans({0.455f, 0.545f}, kWingRow),
                                       .Fill = ColCardActive,
                                       .Outline = ColGold,
                                       .Thickness = 1.6f});
    AddRoomLabel("Txt", &shield->object(), "VS", {.Size = 18, .Ink = ColGold});
    BuildButtons(right);
}

void PracticeRoom::BuildMapCard(Object* root, const V508PracticeRoomModel& room) {
    const Ref<Image> face = AddCard(
        "GoldRivetedMapCard", root,
        {.At = {0.012f, 0.445f, 0.29f, 0.896f}, .Fill = kWell, .Outline = ColGold, .Thickness = 1.8f});
    Object* card = &face->object();
    const Ref<Sprite> sprite = room.IsRandomMap
                                   ? RandomMapSprite()
                                   : MapPreviewSprite(MapLevelAt(RoomContext::Content(), room.MapIndex));
    Object* art = CreateV511CleanUncoveredMapArt("MapArt", card, sprite, {0.03f, 0.46f, 0.97f, 0.975f},
                                                 !room.IsRandomMap)
                      .get();
    // A random room goes without the title strip as long as its picture is there; if that is
    // missing, the strip is what tells the player that the map is random.
    if (!room.IsRandomMap || !sprite) {
        const Ref<Image> strip = CreateImage("TitleStrip", art, kShade);
        SetAnchors(strip, {0, 0, 1, 0.22f});
        AddRoomLabel("MapTitle", &strip->object(),
                     room.IsRandomMap
                         ? kRandomMapTitle
                         : MapTitleOfIndex(RoomContext::Content(), room.MapIndex, kUnknownMapTitle),
                     {.At = {0.03f, 0, 0.97f, 1}, .Ink = ColGold});
    }
    // The values are owning strings because some of them are temporaries, such as the shortened
    // name; a view of those would dangle by the time the loop reads it.
    const std::pair<std::string_view, std::string> rows[] = {
        {"Tên phòng", NameOnMapCard(room.RoomName)},
        {"Chủ phòng", room.HostName},
        {"Chế độ", std::string(ModeName(room.EngineMode))},
        {"Tối đa", format("{0} người", room.MaxPlayers)}};
    constexpr float kTop = 0.445f, kPitch = 0.106f;
    // Rows run downwards from kTop. The fourth spans 0.127 to 0.021, so a fifth would fall below
    // the card unless the pitch shrinks.
    for (int i = 0; i < std::ssize(rows); ++i) {
        const float top = kTop - kPitch * static_cast<float>(i);
        Object* row = AddRoomArea(format("InfoRow_{0}", i), card, {0.05f, top - kPitch, 0.97f, top});
        AddRoomLabel("Key", row, rows[i].first,
                     {.At = {0, 0, 0.38f, 1}, .Size = 11, .Ink = ColGold, .Align = Align::MiddleLeft});
        AddRoomLabel("Value", row, rows[i].second,
                     {.At = {0.39f, 0, 1, 1}, .Size = 12, .Align = Align::MiddleLeft});
    }
    // The whole card is a second way to the settings, next to the setup button.
    MakeTappable(*face, Handler(&PracticeRoom::OpenEditRoomSetup));
}

// Fills the column from the top in a fixed order: local player, members, bots, free seats, locked
// seats. The tests in the loop rely on that order, each one assuming that those before it have
// failed.
void PracticeRoom::BuildSide(Object* parent, MapSide side, const PracticeSide& seats) {
    constexpr float kTop = 0.816f, kPitch = 0.0855f, kHeight = 0.077f;
    const bool red = side == MapSide::Red;
    const SideLook& look = red ? kRedLook : kBlueLook;
    Object* wing = &AddCard(format("{0}Wing", look.Name), parent,
                            {.At = Anchors::Spans(look.Wing, kWingRow), .Fill = look.WingFill})
                        ->object();
    // The counts face each other across the shield.
    AddRoomLabel("Side", wing, look.Title, {.At = {0.3f, 0, 0.7f, 1}, .Size = 18});
    AddRoomLabel("Count", wing, std::to_string(seats.Count()),
                 {.At = red ? Anchors(0.8f, 0, 1, 1) : Anchors(0, 0, 0.2f, 1), .Size = 18});

    for (int seat = 0; seat < kSeatsPerSide; ++seat) {
        // In a room for 10 each side has capacity 5, so seats 5 to 7 are locked: they get a plate
        // but no content and no tap.
        const bool locked = seat >= seats.Capacity;
        const bool local = seat == 0 && seats.HasLocalPlayer;
        // The eighth seat has its top at 0.816 - 7 * 0.0855 = 0.2175 and ends at 0.1405, just
        // above the buttons, which reach up to 0.122.
        const float top = kTop - kPitch * static_cast<float>(seat);
        const Ref<Image> plate = AddCard(format("{0}Slot_{1}", look.Name, seat), parent,
                                         {.At = Anchors::Spans(look.Seats, {top - kHeight, top}),
                                          .Fill = locked ? kRowEmpty : look.SeatFill,
                                          .Outline = ColGold,
                                          .Thickness = local ? 1.6f : 0});
        if (locked) continue;
        if (local) {
            FillRoomSeat(&plate->object(), {.Occupation = RoomContext::Setup().SelectedOccupation,
                                            .Name = format("LV {0}  {1}", RoomContext::LocalLevel(30),
                                                           RoomContext::LocalName()),
                                            .Ready = _context.Rooms.LocalRoomReady,
                                            .IsLocal = true,
                                            .IsHost = RoomContext::IsLocalPlayerHost()});
        } else if (seat < seats.Humans()) {
            // The local player takes seat 0 without being in Members, so on that side seat 1 shows
            // Members[0]. On the other side seat 0 does.
            FillRoomSeat(&plate->object(), MemberSeat(seats.Members[seat - (seats.HasLocalPlayer ? 1 : 0)]));
        } else if (seat < seats.Count()) {
            FillRoomSeat(&plate->object(), BotSeat(look, seat));
        } else if (!seats.HasLocalPlayer) {
            // Free seats react only on the side where the player is not. The tap changes sides but
            // does not claim this very seat, since the player is drawn in seat 0.
            MakeTappable(*plate, Handler(&PracticeRoom::SwapSide));
        }
    }
}

void PracticeRoom::BuildButtons(Object* parent) {
    // All buttons share one row and differ only in their horizontal span.
    const auto at = [](float x0, float x1) { return Anchors(x0, 0.016f, x1, 0.122f); };
    const bool ready = _context.Rooms.LocalRoomReady;
    const std::string room = std::to_string(_practice.ActiveRoom->RoomNumber);
    AddRoomButton("BtnLeavePracticeRoom", parent, "Rời phòng",
                  {.At = at(0, 0.14f), .Fill = ColCrimson, .Subject = room}, Handler(&PracticeRoom::Leave));
    AddRoomButton("BtnAddBot", parent, "+Bot", {.At = at(0.146f, 0.236f)}, Handler(&PracticeRoom::AddBot));
    AddRoomButton("BtnRemoveBot", parent, "-Bot", {.At = at(0.242f, 0.332f)},
                  Handler(&PracticeRoom::RemoveBot));
    AddRoomButton("BtnPracticeInvite", parent, "Mời",
                  {.At = at(0.338f, 0.458f), .Icon = InviteIcon(), .IconRight = 0.42f}, [this] {
                      PlayUiClick();
                      _invites.OpenArenaFriendInviteModal(InviteTarget::PracticeRoom);
                  });
    AddRoomButton("BtnPracticeSetup", parent, "Thiết lập", {.At = at(0.464f, 0.634f), .Icon = kSetupIcon},
                  Handler(&PracticeRoom::OpenEditRoomSetup));
    // The flag is read again at the tap instead of being captured, so the toggle works from the
    // state at that moment.
    AddReadyToggle("BtnPracticeReady", parent, at(0.64f, 0.8f), ready,
                   [this] { _context.SetLocalRoomReady(!_context.Rooms.LocalRoomReady); });
    // For a guest the last button does not start anything: Start toggles the ready flag instead,
    // and the label tells which way.
    const char* guestLabel = ready ? "Chờ Chủ" : "Sẵn sàng";
    AddActionButton("BtnStartPracticeMatch", parent,
                    RoomContext::IsLocalPlayerHost() ? "Bắt đầu" : guestLabel,
                    {.At = at(0.806f, 1), .WarmBronze = !ready, .Icon = kStartIcon, .Subject = room},
                    Handler(&PracticeRoom::Start));
}

// Works on a copy of the settings, so the room itself is unchanged here. The draft marks a random
// map by kRandomMap in MapIndex, where the room has a separate flag.
void PracticeRoom::OpenEditRoomSetup(V508PracticeRoomModel& room) {
    PlayUiClick();
    _practice.Draft = {.RoomName = room.RoomName,
                       .Password = room.Password,
                       .EngineMode = room.EngineMode,
                       .MapIndex = room.IsRandomMap ? kRandomMap : room.MapIndex,
                       .MaxPlayers = room.MaxPlayers,
                       .AutoBalance = room.AutoBalance};
    // Both flags go up before the rebuild: one opens the dialog, the other makes it edit this room
    // instead of creating one.
    _practice.EditExistingRoomMode = _practice.CreateRoomModalOpen = true;
    RebuildLobbyRightContent();
}

// The model changes even without a live room. With a connected one, the next build takes the side
// from that room again.
void PracticeRoom::SwapSide(V508PracticeRoomModel& room) {
    PlayUiClick();
    room.PlayerTeam = room.PlayerTeam == MapSide::Red ? MapSide::Blue : MapSide::Red;
    if (LiveRoom* live = RoomContext::Room())
        live->ChooseTeam(room.PlayerTeam == MapSide::Red ? RoomTeam::Red : RoomTeam::Blue);
    RebuildLobbyRightContent();
}

void PracticeRoom::AddBot(V508PracticeRoomModel& room) {
    PlayUiClick();
    // In a room for 8 with 2 other members, 5 bots are accepted and the sixth tap gets the
    // message, with nothing sent.
    if (room.SimulatedBotCount >= SlotsForBots(room, RoomContext::OtherMembers().size()))
        return ShowToast(format("Phòng đã đủ tối đa {0} vị trí!", room.MaxPlayers));
    ++room.SimulatedBotCount;
    if (LiveRoom* live = RoomContext::Room()) live->SendRoomUpdateBotCountAsync(room.SimulatedBotCount);
    // The socket server is a separate route from the live room and is asked only when the room has
    // an id there; 0 means that it has none.
    if (auto* network = LumivexNetworkManager::Instance(); network && room.ServerRoomUid != 0)
        network->Rooms().FillRoomWithServerBotsAsync(room.ServerRoomUid);
    RebuildLobbyRightContent();
}

void PracticeRoom::RemoveBot(V508PracticeRoomModel& room) {
    PlayUiClick();
    // More may be wanted than have a place, since the room has become smaller or fuller.
    const PracticeSides sides = ArrangePracticeSides(room, RoomContext::OtherMembers());
    // Counts down from the bots that have a seat. If 5 are wanted but 2 are seated, this stores 1;
    // going from 5 to 4 would leave the view as it was and the tap without effect.
    room.SimulatedBotCount = std::max(sides.Red.Bots + sides.Blue.Bots - 1, 0);
    if (LiveRoom* live = RoomContext::Room()) live->SendRoomUpdateBotCountAsync(room.SimulatedBotCount);
    RebuildLobbyRightContent();
}

// The log line needs the room's name, so it is written before leaving. Nothing reads the room
// after the last call.
void PracticeRoom::Leave(V508PracticeRoomModel& room) {
    PlayUiClick();
    _practice.ChatLog.push_back("Rời phòng:" + room.RoomName);
    _context.Rooms.View = ArenaView::PracticeBrowser;
    LeaveAllLobbyWaitingRoomsAndDisconnect(false);
}

// The same handler serves host and guest. A guest only toggles the ready flag; a host goes on to
// the checks and then to one of the three ways into the battle.
void PracticeRoom::Start(V508PracticeRoomModel& room) {
    if (RoomContext::RefusesStartWithoutMates()) return;
    const bool ready = _context.Rooms.LocalRoomReady;
    if (!RoomContext::IsLocalPlayerHost()) {
        _context.SetLocalRoomReady(!ready);
        // Here ready is still the value from before the toggle, so the message appears when the
        // guest has become ready, not when the flag is withdrawn.
        if (!ready) ShowToast("✓ Đã Sẵn sàng — chờ Chủ phòng (" + literal(room.HostName) + ") bắt đầu!");
        return;
    }
    // The host has to be ready as well, and this is checked before the other members are.
    if (!ready) {
        PlayUiClick();
        return ShowToast("Vui lòng ấn [Sẵn sàng] trước khi vào trận Đấu Tập!");
    }
    if (!ConfirmMatesReady(RoomContext::OtherMembers())) return;

    const int mapIndex = ResolvePracticeMap(room);
    SelectMatchOfPracticeRoom(room, mapIndex);
    // Set for all three routes. The list of rooms reads this flag to show a local room as being
    // played.
    room.InProgress = true;
    if (LiveRoom* live = RoomContext::ConnectedRoom()) {
        // The battle loads when the room reports the start.
        live->SendRoomStartMatchAsync(mapIndex,
                                      MapTitleOfIndex(RoomContext::Content(), mapIndex, kUnknownMapTitle),
                                      RoomContext::Setup().SelectedGameMode);
        return;
    }
    PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
    // This match is local. A room that is still being joined is not told about it.
    _context.Disconnect();
    // Without this id the list no longer takes the local room for a duplicate of a cloud room, so
    // it can have a row of its own.
    room.CloudRoomId.clear();
    if (LumivexNetworkManager::Instance() && room.ServerRoomUid != 0)
        _context.Ui.run(StartOnSocketServer(room.ServerRoomUid));
    else
        CoLoadAndEnterBattle();
}

// Start has already checked that the network manager exists and that the id is not 0. The id is
// passed by value, so the routine doesn't depend on the room model while it waits.
Routine PracticeRoom::StartOnSocketServer(int roomUid) {
    // Noted before the wait, because the player may leave the room during it. If the visit is no
    // longer current afterwards, the battle isn't loaded over whatever is shown by then.
    const int visit = _context.Rooms.Visit;
    co_await LumivexNetworkManager::Instance()->Rooms().JoinRoomChannelAndStartAsync(roomUid, true, true);
    if (_context.IsCurrent(visit)) CoLoadAndEnterBattle();
}

} // namespace lumivex
