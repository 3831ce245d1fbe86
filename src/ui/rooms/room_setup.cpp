/*
 * Draws the form that creates or edits a practice room and turns its draft into a room. The build
 * methods lay out fields, mode medallions and map cards from one shared `PracticeRoomDraft`. Taps
 * on those controls write to the draft and then request a rebuild, so the next build shows the new
 * choice. Confirming copies the draft into the active room or a new one. A new room is stored and
 * shown locally first, and a coroutine then tries to register it online, so the player doesn't
 * wait for the network.
 */
#include "ui/rooms/room_setup.h"

#include "content/maps/map_level.h"
#include "engine/text.h"
#include "net/account/room_operations.h"
#include "net/cloud/live_room.h"
#include "net/cloud/room_finder.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "progression/player_limits.h"
#include "ui/mobile_ui_manager.h"
#include "ui/mode_icons.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/seasonal_theme.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/pagination.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

// The size button steps through these in this order, so the array must stay free of duplicates.
constexpr int kRoomSizes[] = {2, 4, 6, 8, 10, 12, 16};
// The order here sets the position in the tray and the number in each medallion's object name.
constexpr GameMode kModes[] = {GameMode::TeamBattle, GameMode::Domination, GameMode::CaptureTheFlag,
                               GameMode::Treasure,   GameMode::FreeForAll, GameMode::Bla};
// Tied to the two rows of three in `AddMapCard`. A seventh slot there would get the second row's
// height again and cover the fourth card.
constexpr int kCardsPerPage = 6;
constexpr Anchors::Span kTrayWidth{0.14f, 0.975f};

// Steps to the next listed size and wraps at the end: 6 gives 8, and 16 gives 2. A size that isn't
// listed makes the search return the end, so it also gives 2.
int NextRoomSize(int size) {
    const int* current = std::ranges::find(kRoomSizes, size);
    return std::end(kRoomSizes) - current > 1 ? current[1] : kRoomSizes[0];
}

// The label is 0.112 wide, which fits it in front of its control: from 0.025 it ends at 0.137, and
// the left inputs start at 0.14.
void AddFieldLabel(std::string_view name, Object* card, std::string_view text, float x0, Anchors::Span y) {
    AddRoomLabel(name, card, text,
                 {.At = Anchors::Spans({x0, x0 + 0.112f}, y), .Ink = ColGold, .Align = Align::MiddleLeft});
}

// A random room also has a drawn map in `MapIndex`, so the flag is checked first and the title
// stands for the random choice, not for the map drawn.
std::string MapTitleOf(const V508PracticeRoomModel& room) {
    return MapTitleOfIndex(RoomContext::Content(), room.IsRandomMap ? kRandomMap : room.MapIndex);
}

// Reads the number at the time of the call, so call it once the room has the number that the
// player should see.
void Announce(const V508PracticeRoomModel& room) {
    ShowToast(format("Đã tạo phòng Đấu Tập #{0}: {1}!", room.RoomNumber, literal(room.RoomName)));
}

} // namespace

// `_practice` refers into the context's state, so the context must outlive this form.
RoomSetup::RoomSetup(RoomContext& context) : _context(context), _practice(context.Rooms.Practice) {}

void RoomSetup::BuildV508CreateOrEditRoomModalOverlay(Object& panel) {
    Object* dim =
        &AddCard("V508CreateRoomOverlayDim", &panel, {.Fill = {0.02f, 0.03f, 0.04f, 0.82f}})->object();
    _context.Ui.Season().Cover = dim;
    Object* card = &AddCard("CreateRoomCard", dim,
                            {.At = {0.095f, 0.025f, 0.905f, 0.975f},
                             .Fill = {0.12f, 0.135f, 0.165f, 1},
                             .Outline = ColGold,
                             .Thickness = 2.2f})
                        ->object();
    const Ref<Image> header = AddCard(
        "HeaderBar", card, {.At = {0.012f, 0.912f, 0.988f, 0.986f}, .Fill = {0.28f, 0.14f, 0.11f, 0.98f}});
    AddRoomLabel("Title", &header->object(),
                 _practice.EditExistingRoomMode ? "★ THIẾT LẬP PHÒNG ĐẤU TẬP" : "★ TẠO PHÒNG ĐẤU TẬP MỚI",
                 {.Size = 16, .Ink = ColGold});
    BuildFields(card);
    BuildModes(card);
    BuildMaps(card);

    // The buttons end at 0.104, just below the map tray, which starts at 0.116.
    constexpr Anchors::Span kRow{0.018f, 0.104f};
    AddActionButton("BtnCreateRoomOk", card, "✓ XÁC NHẬN", {.At = Anchors::Spans({0.22f, 0.5f}, kRow)},
                    [this] { Confirm(); });
    AddRoomButton("BtnCreateRoomClose", card, "ĐÓNG",
                  {.At = Anchors::Spans({0.54f, 0.78f}, kRow), .Fill = ColCrimson, .Size = 14}, [this] {
                      // Closing clears only the flag. The draft keeps what was entered.
                      PlayUiClick();
                      _practice.CreateRoomModalOpen = false;
                      RebuildLobbyRightContent();
                  });
}

// The two text inputs write to the draft as the player types and need no rebuild. The two buttons
// show draft values in their captions, so they ask for one.
void RoomSetup::BuildFields(Object* card) {
    constexpr Anchors::Span kUpper{0.83f, 0.898f}, kLower{0.748f, 0.818f};
    constexpr Anchors::Span kLeft{0.14f, 0.5f}, kRight{0.635f, 0.975f};
    // This refers to the stored draft, not to a local copy, so the callbacks that capture it by
    // reference stay valid after this method returns.
    PracticeRoomDraft& draft = _practice.Draft;
    AddFieldLabel("LName", card, "Tên phòng", 0.025f, kUpper);
    AddRoomInput("InpRoomName", card, Anchors::Spans(kLeft, kUpper), kDefaultPracticeRoomName,
                 draft.RoomName);
    AddFieldLabel("LPass", card, "Mật mã", 0.52f, kUpper);
    // Somebody who has become the host since doesn't know the password, so it stays.
    const bool fixed = _practice.EditExistingRoomMode && _practice.ActiveRoom &&
                       (_practice.IsCreatingRoom || !_practice.ActiveRoom->CloudRoomId.empty());
    // A room without a cloud id keeps an editable password unless a creation is running. The
    // password goes out with the creation request, and the update that `Edit` sends carries none,
    // so the field is locked from then on.
    AddRoomInput("InpRoomPass", card, Anchors::Spans(kRight, kUpper),
                 fixed ? "Chỉ đặt được khi tạo phòng" : "Bỏ trống = Công khai", draft.Password, true)
        ->setInteractable(!fixed);

    AddFieldLabel("LSize", card, "Số người", 0.025f, kLower);
    AddRoomButton("BtnMaxPlayers", card, format("{0} người   ▼", draft.MaxPlayers),
                  {.At = Anchors::Spans(kLeft, kLower), .Size = 13}, [&draft] {
                      PlayUiClick();
                      // The draft changes before the rebuild is requested, because the caption is
                      // made from it.
                      draft.MaxPlayers = NextRoomSize(draft.MaxPlayers);
                      RebuildLobbyRightContent();
                  });
    AddRoomButton("ChkAutoBal", card, draft.AutoBalance ? "✓ Tự cân bằng đội: BẬT" : "○ Tự cân bằng đội: TẮT",
                  {.At = Anchors::Spans({0.52f, kRight.To}, kLower),
                   .Fill = draft.AutoBalance ? ColEmerald : ColCardGlass,
                   .Size = 13},
                  [&draft] {
                      PlayUiClick();
                      draft.AutoBalance = !draft.AutoBalance;
                      RebuildLobbyRightContent();
                  });
}

void RoomSetup::BuildModes(Object* card) {
    constexpr int kCount = std::size(kModes);
    constexpr Anchors::Span kRow{0.59f, 0.736f};
    PracticeRoomDraft& draft = _practice.Draft;
    AddFieldLabel("LMode", card, "Chế độ", 0.025f, kRow);
    Object* tray = AddRoomWell("ModeTray", card, Anchors::Spans(kTrayWidth, kRow));
    for (int i = 0; i < kCount; ++i) {
        const GameMode mode = kModes[i];
        // The medallion's own tab cue is turned off for this tray. The highlight comes from
        // comparing with the draft, so a rebuild is enough to move it.
        BuildRoundPlaygameModeMedallion(format("CreateMode_{0}", i), tray,
                                        {.At = RoomRailCell({0.02f, 0.06f, 0.98f, 0.95f}, i, kCount, 0.012f),
                                         .EngineMode = mode,
                                         .Ribbon = GetCoreModeShortLabelVi(mode),
                                         .Active = mode == draft.EngineMode,
                                         .PlaysCue = false},
                                        [&draft, mode] {
                                            draft.EngineMode = mode;
                                            // The map list depends on the mode, so an old page or
                                            // map index may not exist in the new list. Both go
                                            // back to the start, even when the current mode is
                                            // tapped again.
                                            draft.MapPage = 0;
                                            draft.MapIndex = kRandomMap;
                                            RebuildLobbyRightContent();
                                        });
    }
}

// Shows one page of the maps that suit the draft's mode, with the random choice as the first card
// of the first page.
void RoomSetup::BuildMaps(Object* card) {
    PracticeRoomDraft& draft = _practice.Draft;
    AddFieldLabel("LMap", card, "Bản đồ", 0.025f, {0.5f, 0.578f});
    Object* tray = AddRoomWell("MapTray", card, Anchors::Spans(kTrayWidth, {0.116f, 0.578f}));
    std::vector<int> maps = GetMapIndicesForCoreMode(RoomContext::Content(), draft.EngineMode);
    // This entry also keeps the list from being empty, so there is at least one page and the clamp
    // below gets valid bounds.
    maps.insert(maps.begin(), kRandomMap);
    const int count = static_cast<int>(maps.size());
    // Rounds up: 12 entries make 2 pages and 13 make 3.
    const int pages = (count + kCardsPerPage - 1) / kCardsPerPage;
    // A page kept from a longer list is pulled back to the last one that exists, and the corrected
    // value is stored for the pagination below.
    draft.MapPage = std::clamp(draft.MapPage, 0, pages - 1);
    const int first = draft.MapPage * kCardsPerPage;
    // The second condition ends a partly filled last page. With 13 entries, page 2 starts at entry
    // 12 and shows one card.
    for (int slot = 0; slot < kCardsPerPage && first + slot < count; ++slot)
        AddMapCard(tray, slot, maps[first + slot]);
    const auto turnTo = [&draft](int page) {
        draft.MapPage = page;
        RebuildLobbyRightContent();
    };
    BuildV508NumberedPagination(tray, draft.MapPage, pages, 0.018f, 0.142f, turnTo, 0.5f, false);
}

void RoomSetup::AddMapCard(Object* tray, int slot, int mapIndex) {
    constexpr int kColumns = 3;
    constexpr Anchors kArt{0.035f, 0.055f, 0.965f, 0.945f};
    PracticeRoomDraft& draft = _practice.Draft;
    // A null record stands for the random choice in the rest of this method.
    const MapLevelRecord* map = MapLevelAt(RoomContext::Content(), mapIndex);
    const bool chosen = mapIndex == draft.MapIndex;
    const Color ink = chosen ? ColGold : kWhite;
    // Slot 4 falls in column 1 of the second row: it spans 0.346 to 0.654 across and 0.158 to 0.55
    // upwards.
    const float x0 = static_cast<float>(slot % kColumns) * 0.322f + 0.024f;
    const float top = slot < kColumns ? 0.965f : 0.55f;
    const Ref<Image> face = AddCard("MapCard_" + (map ? map->Code : "Random"), tray,
                                    {.At = {x0, top - 0.392f, x0 + 0.308f, top},
                                     .Fill = kRowOdd,
                                     .Outline = chosen ? kChosen : kBronze,
                                     .Thickness = chosen ? 2.6f : 1.2f});
    Object* card = &face->object();
    if (map) {
        Object* art = CreateV511CleanUncoveredMapArt("MapArt", card, MapPreviewSprite(map), kArt, true).get();
        // The strip is a child of the art and covers its lowest 28 percent, so the name stays
        // readable on a bright picture.
        const Ref<Image> strip = CreateImage("NameStrip", art, kShade);
        SetAnchors(strip, {0, 0, 1, 0.28f});
        // The icon follows the draft's mode, so it is the same on each map card in the tray.
        AddIcon("ModeIcon", &strip->object(),
                ResolveCoreModeIconSprite(RoomContext::Content(), draft.EngineMode),
                {0.01f, 0.06f, 0.16f, 0.94f});
        AddRoomLabel("MapName", &strip->object(), MapCardName(*map),
                     {.At = {0.18f, 0, 0.98f, 1}, .Size = 11, .Ink = ink, .Align = Align::MiddleLeft});
    } else if (const Ref<Sprite> art = RandomMapSprite()) {
        CreateV511CleanUncoveredMapArt("MapArt", card, art, kArt, false);
    } else {
        // The random card has a text title only when its picture can't be loaded.
        AddRoomLabel("MapName", card, kRandomMapTitle, {.Size = 14, .Ink = ink});
    }
    // The index is captured by value, since the parameter is gone by the time of the tap.
    MakeTappable(*face, [&draft, mapIndex] {
        draft.MapIndex = mapIndex;
        RebuildLobbyRightContent();
    });
}

void RoomSetup::Confirm() {
    // A second tap while a creation is running must not make another room.
    if (_practice.IsCreatingRoom) return;
    // Edit mode alone isn't enough: if the active room has gone in the meantime, the draft becomes
    // a new room.
    if (_practice.EditExistingRoomMode && _practice.ActiveRoom)
        Edit(*_practice.ActiveRoom);
    else
        Create();
}

// Writes only what the form controls. Number, host and cloud id are left alone, so the same method
// serves a new room and one that is already running.
void RoomSetup::ApplyDraft(V508PracticeRoomModel& room) const {
    const PracticeRoomDraft& draft = _practice.Draft;
    // A name of spaces counts as empty and gets the default; otherwise the outer spaces are cut.
    room.RoomName = blank(draft.RoomName) ? kDefaultPracticeRoomName : trim(draft.RoomName);
    room.Password = draft.Password;
    room.EngineMode = draft.EngineMode;
    room.MaxPlayers = draft.MaxPlayers;
    room.AutoBalance = draft.AutoBalance;
    // Any negative index means random. The room then gets a concrete map drawn from those of its
    // mode, and saving a random room again draws again.
    room.IsRandomMap = draft.MapIndex < 0;
    room.MapIndex = room.IsRandomMap
                        ? DrawRandomMap(GetMapIndicesForCoreMode(RoomContext::Content(), draft.EngineMode))
                        : draft.MapIndex;
}

// Changes the room in place, so everything that shares the model sees the new settings. Without a
// live room the change stays local.
void RoomSetup::Edit(V508PracticeRoomModel& room) {
    ApplyDraft(room);
    _practice.CreateRoomModalOpen = false;
    if (LiveRoom* live = RoomContext::Room()) {
        // Built after the draft has been applied, since it reads the room. A random room sends the
        // random marker here, not the map that was drawn.
        const RoomConfigUpdate config{.roomName = room.RoomName,
                                      .engineMode = room.EngineMode,
                                      .mapIndex = room.IsRandomMap ? kRandomMap : room.MapIndex,
                                      .mapTitle = MapTitleOf(room),
                                      .maxPlayers = room.MaxPlayers,
                                      .botCount = room.SimulatedBotCount,
                                      .autoBalance = room.AutoBalance};
        live->SendRoomConfigUpdateAsync(config);
    }
    ShowToast("Đã lưu thiết lập phòng Đấu Tập!");
    RebuildLobbyRightContent();
}

void RoomSetup::Create() {
    // Must come before the new room is set as active. Leaving a room also raises `Visit`, which
    // `Publish` records at its start to recognise outdated replies.
    LeaveAllLobbyWaitingRoomsAndDisconnect(true);
    const auto room = std::make_shared<V508PracticeRoomModel>();
    ApplyDraft(*room);
    // A provisional number. `Publish` replaces it if a service assigns one.
    room->RoomNumber = _practice.NextLocalRoomNo++;
    room->HostName = RoomContext::LocalName(ActiveCharacterName(kDefaultPlayerName));
    // The newest room is listed first. The list and `ActiveRoom` share one object, so a number
    // assigned later shows up in both.
    _practice.LocalRooms.insert(_practice.LocalRooms.begin(), room);
    _practice.ActiveRoom = room;
    _practice.ChatLog = {"Đã tạo phòng Đấu Tập: " + room->RoomName,
                         "Ấn [+ Thêm Bot] để thêm máy tập, [Mời] bạn bè và ấn [Sẵn sàng] để bắt đầu!"};
    _practice.CreateRoomModalOpen = false;
    ++CreatedRoomCount;
    // The service gives the room its number.
    if (!SignedInCloud()) Announce(*room);
    // The room is opened before it is published, so a failed request leaves the player in a
    // working local room.
    _context.Show(ArenaView::PracticeRoom);
    _context.Ui.run(Publish(room));
}

// The shared pointer is a coroutine parameter and is kept in its frame, so the model survives the
// waits even if the lists drop it.
Routine RoomSetup::Publish(std::shared_ptr<V508PracticeRoomModel> room) {
    // Lives in the coroutine frame as well, so it spans the waits and ends on each way out,
    // including the early returns.
    const RoomCreation creating(_context.Rooms);
    const int visit = _context.Rooms.Visit;
    LumivexNetworkManager* network = LumivexNetworkManager::Instance();
    const MapLevelRecord* map = MapLevelAt(RoomContext::Content(), room->MapIndex);
    // A signed-in player uses the cloud only. A failed cloud request doesn't fall back to the
    // socket server.
    if (LumivexCloudOnlineService* cloud = SignedInCloud()) {
        const RoomCreateRequest request{.roomName = room->RoomName,
                                        .category = kCategoryPractice,
                                        .engineMode = room->EngineMode,
                                        .mapIndex = room->MapIndex,
                                        .mapTitle = MapTitleOf(*room),
                                        .maxPlayers = room->MaxPlayers,
                                        .botCount = room->SimulatedBotCount,
                                        .autoBalance = room->AutoBalance,
                                        .password = room->Password};
        const CloudRoomCreateResponseDto reply = co_await cloud->Finder().CreateOnlineRoomAsync(request);
        // The player may have left during the wait, so an outdated reply is dropped before it
        // touches the room.
        if (!_context.IsCurrent(visit)) co_return;
        if (reply.roomNo > 0) room->RoomNumber = reply.roomNo;
        // Announced even when the request failed, then with the local number, because the room
        // still exists for the player.
        Announce(*room);
        if (!reply.ok || reply.roomId.empty()) co_return;
        // From here on the edit form treats the password as fixed.
        room->CloudRoomId = reply.roomId;
        co_await _context.Connect(reply.roomId, request.category, request.engineMode, request.mapIndex,
                                  request.mapTitle);
    } else if (network && network->IsConnectedToGame() && map) {
        // The server gets the level id and a game type instead of the title and mode, and a size
        // held within its limits. The model keeps the size that was chosen.
        const int uid = co_await network->Rooms().CreateServerRoomAsync(
            room->RoomName, map->LevelId,
            EngineModeToPcProtocolGameType(PlayedEngineMode(room->EngineMode), map),
            std::clamp(room->MaxPlayers, kMinRoomSize, kMaxRoomSize));
        // Zero means that no room was made, so the local number stays.
        if (uid == 0) co_return;
        room->ServerRoomUid = uid;
        room->RoomNumber = RoomIdOf(uid);
    }
}

} // namespace lumivex
