/*
 * Gives the room screens one way to read the player and the current room, to prepare the next
 * match in `MatchSetup`, and to open or close the room's socket. The static functions look up the
 * battle controller and the cloud service anew at each call. A missing cloud service is handled,
 * but the battle controller is dereferenced unchecked, hence `IsReady` first. Late replies are
 * sorted out by a counter: `Disconnect` raises `Rooms.Visit`, and `IsCurrent` rejects a request
 * that began under an older number. `RoomCreation` brackets the request for a new room.
 */
#include "ui/rooms/room_context.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "content/data_manager.h"
#include "content/maps/map_level.h"
#include "content/occupation.h"
#include "engine/text.h"
#include "engine/ui_text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/lobby_socket.h"
#include "net/cloud/room_finder.h"
#include "net/cloud_service.h"
#include "net/room_host.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slot.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/stage_book.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>

namespace lumivex {

using namespace eng;

namespace {

// Null before the game systems exist. The slot follows the selected class, so the local name and
// level change with that selection.
const SavedClassCharacterSlot* LocalSlot() {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return nullptr;
    return &systems->SavedClassSlots[RoomContext::Setup().SelectedOccupation];
}

// Keeps whatever the arguments can't replace: an unknown mode leaves the selected mode, and an
// index without a map record leaves the selected map.
void SelectModeAndMap(GameMode engineMode, int mapIndex) {
    MatchSetup& setup = RoomContext::Setup();
    if (IsKnownGameMode(engineMode)) setup.SelectedGameMode = PlayedEngineMode(engineMode);
    // A park has its own map, and gives it the park's name.
    if (engineMode != GameMode::Park && MapLevelAt(RoomContext::Content(), mapIndex))
        RoomContext::Battle().SelectMapByIndex(mapIndex);
}

constexpr std::string_view kConnectingToast = "Đang kết nối với phòng...";

// The player himself counts even if the room reports nobody. With capacity 10 and 3 players, 9
// bots become 7. With 12 players the free places would be -2; the `max` makes that 0, because
// `clamp` is undefined when its upper bound lies below the lower one.
int BotsThatFit(int botCount, int capacity, int players) {
    return std::clamp(botCount, 0, std::max(capacity - std::max(players, 1), 0));
}

} // namespace

// Both are references, so the UI manager must outlive this object.
RoomContext::RoomContext(MobileUIManager& ui) : Ui(ui), Rooms(ui.Rooms()) {}

bool RoomContext::IsReady() { return LumivexBattleController::Instance() && Content(); }
LumivexBattleController& RoomContext::Battle() { return *LumivexBattleController::Instance(); }
MatchSetup& RoomContext::Setup() { return Battle().Setup(); }
LumivexDataManager* RoomContext::Content() { return LumivexDataManager::Instance(); }

LiveRoom* RoomContext::Room() {
    LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance();
    return cloud ? &cloud->Room() : nullptr;
}

LiveRoom* RoomContext::ConnectedRoom() {
    LiveRoom* room = Room();
    return room && room->IsRoomWsConnected() ? room : nullptr;
}

const CloudRoomDto* RoomContext::RoomRecord() {
    const LiveRoom* room = Room();
    return room ? room->LastRecord() : nullptr;
}

// A match counts as finished only if the last one has ended and was this same match. After its end
// the room's record may still say that it is being played, and without the comparison the player
// would be due in it again.
bool RoomContext::IsMatchDue(const CloudRoomDto* record) {
    if (!record || !IsInMatch(record->status)) return false;
    const MatchProgress& last = *Battle().State().Match;
    return !last.IsMatchEnded || last.Room != RoomMatch::Of(*record);
}

bool RoomContext::DoesRoomWait() {
    const LiveRoom* room = ConnectedRoom();
    return room && room->ActiveRoomMeta() && room->ActiveRoomMeta()->status == RoomStatus::Waiting;
}

std::string RoomContext::LocalName(std::string_view fallback) {
    const SavedClassCharacterSlot* slot = LocalSlot();
    return slot && !blank(slot->Name) ? slot->Name : std::string(fallback);
}

int RoomContext::LocalLevel(int fallback) {
    const SavedClassCharacterSlot* slot = LocalSlot();
    return slot ? slot->Level : fallback;
}

std::vector<CloudRoomMemberDto> RoomContext::OtherMembers() {
    const LiveRoom* room = ConnectedRoom();
    if (!room) return {};
    std::vector<CloudRoomMemberDto> others = room->ActiveRoomMembers();
    // Works on a copy, so the room's own member list keeps the player.
    std::erase_if(others, [room](const auto& member) { return member.slotId == room->LocalRoomSlotId(); });
    return others;
}

int RoomContext::HostSlot() {
    const LiveRoom* room = ConnectedRoom();
    return room ? HostSlotOf(*room) : 0;
}

bool RoomContext::IsLocalPlayerHost() {
    const int host = HostSlot();
    // `Room()` can't be null here: a host other than 0 comes only from a connected room.
    return host == 0 || host == Room()->LocalRoomSlotId();
}

// The stored flag outlasts this call: `RoomCreation` sends it again for a room that is requested
// later. The message goes to `Room()` and not `ConnectedRoom()`, so it is also handed over while
// the socket isn't open.
void RoomContext::SetLocalRoomReady(bool ready) const {
    Rooms.LocalRoomReady = ready;
    PlayCue(ready ? &MobileSoundSynthesizer::PlayBattleReady : &MobileSoundSynthesizer::PlayUiClick);
    if (LiveRoom* room = Room()) room->SendRoomSetReadyAsync(ready);
    if (Ui.Screen() == ScreenState::Lobby) RebuildLobbyRightContent();
}

// A blank draft does nothing and stays as it is. Otherwise the trimmed text is sent, so " hi "
// goes out as "hi", or is logged as "[name]: hi" if there is no room to send it to.
void RoomContext::SendChat(std::string& draft, std::vector<std::string>& log, std::string_view fallbackName) {
    const std::string text = trim(draft);
    if (text.empty()) return;
    PlayUiClick();
    // The line stays in its field until the others can read it.
    if (Room() && (Room()->IsLost() || Room()->IsRoomConnectInFlight())) return ShowToast(kConnectingToast);
    if (LiveRoom* room = ConnectedRoom())
        room->SendRoomChatAsync(text);
    else
        AppendRoomChatLine(log, "[" + LocalName(fallbackName) + "]: " + text);
    draft.clear();
    RebuildLobbyRightContent();
}

void RoomContext::UseDefaultRoomSize() {
    // Neither value can be a real choice. The bot count needs -1 because 0 is a valid result of
    // `BotsThatFit`, for a full room.
    Setup().CustomPracticeRoomMaxPlayers = 0;
    Setup().CustomPracticeBotCount = -1;
}

void RoomContext::SelectOfficialMatchOfMap(int mapIndex) {
    Battle().SelectMapByIndex(mapIndex);
    const MapLevelRecord* map = MapLevelAt(Content(), mapIndex);
    Setup().SelectedGameMode = GetOfficialEngineModeForMap(map);
    // Without a map record the sub-mode keeps its earlier value.
    if (map) Setup().SelectedZombieSubMode = ZombieSubModeOfMap(*map);
}

void RoomContext::KeepSelectedMapWithin(const std::vector<int>& mapIndices) {
    // An empty list changes nothing; `front` would be undefined for it.
    if (!mapIndices.empty() && std::ranges::find(mapIndices, Setup().SelectedMapIndex) == mapIndices.end())
        Battle().SelectMapByIndex(mapIndices.front());
}

MatchmakeRequest RoomContext::MatchmakeRequestOfSelection() {
    const MatchSetup& setup = Setup();
    return {.category = RoomCategoryOfMode(setup.SelectedGameMode),
            .engineMode = setup.SelectedGameMode,
            .zombieSubMode = setup.SelectedZombieSubMode,
            .mapIndex = setup.SelectedMapIndex,
            .mapTitle = setup.SelectedMapDisplayName};
}

void RoomContext::SyncBattleControllerFromMatchedRoomMeta(const CloudRoomDto* meta) {
    if (!meta || !IsReady()) return;
    SelectModeAndMap(meta->engineMode, meta->mapIndex);
    const LiveRoom* room = Room();
    // Without a cloud client only the mode and the map are taken over; size, bots and side stay as
    // they were.
    if (!room) return;
    MatchSetup& setup = Setup();
    setup.CustomPracticeRoomMaxPlayers = std::clamp(meta->maxPlayers, kMinRoomSize, kMaxRoomSize);
    // Uses the size clamped above, not the record's own. A room for 10 with 5 members and 6 wanted
    // bots gets 5.
    setup.CustomPracticeBotCount = BotsThatFit(meta->botCount, setup.CustomPracticeRoomMaxPlayers,
                                               static_cast<int>(room->ActiveRoomMembers().size()));
    setup.CustomPracticePlayerTeam = SideOfRoomTeam(room->LocalRoomTeam());
    // In a raid the difficulty tier goes into both fields and replaces the earlier sub-mode.
    if (meta->engineMode == GameMode::BossRaid)
        setup.BotDifficultyTier = setup.SelectedZombieSubMode = ExpeditionDifficultyTier(IsEliteRaid(*meta));
}

void RoomContext::SyncBattleControllerFromMatchedRoomCreateResult(const CloudRoomCreateResponseDto& reply) {
    if (!IsReady()) return;
    SelectModeAndMap(reply.engineMode, reply.mapIndex);
    const int capacity =
        reply.maxPlayers < kMinRoomSize ? kDefaultMatchSize : std::min(reply.maxPlayers, kMaxRoomSize);
    Setup().CustomPracticeRoomMaxPlayers = capacity;
    Setup().CustomPracticeBotCount = BotsThatFit(reply.botCount, capacity, reply.curPlayers);
}

// The strings are taken by value because a coroutine outlives the caller's expression; its frame
// holds them until the connection attempt ends.
Task<bool> RoomContext::Connect(std::string roomId, std::string category, GameMode engineMode, int mapIndex,
                                std::string mapTitle, std::string password) const {
    LumivexCloudOnlineService* cloud = SignedInCloud();
    if (!cloud || roomId.empty()) co_return false;
    // The party's room ends with its socket; an invitation must not name it later.
    if (Rooms.Party.RoomId != roomId) Rooms.Party.RoomId.clear();
    co_return co_await cloud->Room().ConnectRoomWebSocketAsync(roomId, category, engineMode, mapIndex,
                                                               mapTitle, password);
}

// Not a coroutine itself: the selection is copied into the arguments at the call, so choosing
// another map while connecting doesn't change the request.
Task<bool> RoomContext::ConnectWithSelection(std::string roomId, std::string category) const {
    const MatchSetup& setup = Setup();
    return Connect(std::move(roomId), std::move(category), setup.SelectedGameMode, setup.SelectedMapIndex,
                   setup.SelectedMapDisplayName);
}

void RoomContext::Disconnect() const {
    // Makes pending requests outdated. One that began at visit 4 finds 5 here, and `IsCurrent(4)`
    // is false.
    ++Rooms.Visit;
    Rooms.Party.RoomId.clear();
    if (LiveRoom* room = Room()) room->DisconnectRoomWebSocket(true);
}

void RoomContext::AbortPendingConnect() const {
    const LiveRoom* room = Room();
    // An open socket is left alone. So is a state with no attempt at all, where `Disconnect` would
    // needlessly outdate other pending requests.
    if (room && !room->IsRoomWsConnected() && (room->IsRoomConnectInFlight() || room->IsLost())) Disconnect();
}

void RoomContext::ReportRefusedRoom() {
    const LiveRoom* room = Room();
    ShowToast(room && room->WasPasswordWrong() ? "Mật mã phòng không đúng!"
                                               : "Không thể kết nối vào phòng (phòng đã đóng hoặc đã đầy)!");
    if (LumivexCloudOnlineService* cloud = SignedInCloud()) cloud->Lobby().RequestLobbyRoomsRefreshAsync();
}

bool RoomContext::RefusesStartWithoutMates() {
    if (!Room() || !Room()->HasLostMates()) return false;
    PlayUiClick();
    ShowToast(kConnectingToast);
    return true;
}

bool RoomContext::IsCurrent(int visit) const {
    // The visit alone isn't enough: a reply that arrives on another screen, such as in battle,
    // must not pull the player into a room.
    return visit == Rooms.Visit && Ui.Screen() == ScreenState::Lobby;
}

void RoomContext::Show(ArenaView view) const {
    Rooms.View = view;
    RebuildLobbyRightContent();
}

RoomCreation::RoomCreation(RoomState& rooms) : _rooms(rooms), _busy(rooms.Practice.IsCreatingRoom) {
    LiveRoom* room = RoomContext::Room();
    if (!room) return;
    room->ExpectRoom(true);
    // Passes on a flag that was set before the request; one set during it is sent by
    // `SetLocalRoomReady`.
    if (rooms.LocalRoomReady) room->SendRoomSetReadyAsync(true);
}

// Runs after success and failure alike, so the panel is rebuilt either way. The room is looked up
// again rather than kept, as the request can last many frames.
RoomCreation::~RoomCreation() {
    if (LiveRoom* room = RoomContext::Room()) room->ExpectRoom(false);
    _rooms.PanelDirty = true;
}

// Returns a reference into `member`, so the member must live as long as the name is used; don't
// pass a temporary and keep the result.
const std::string& RoomMemberName(const CloudRoomMemberDto& member) {
    return blank(member.charName) ? member.username : member.charName;
}

bool ConfirmMatesReady(const std::vector<CloudRoomMemberDto>& mates) {
    // Finds the first member in list order whose `ready` is false. An empty list has none, so a
    // player without mates passes.
    const auto waiting = std::ranges::find(mates, false, &CloudRoomMemberDto::ready);
    if (waiting == mates.end()) return true;
    PlayUiClick();
    ShowToast("Đồng đội " + literal(RoomMemberName(*waiting)) + " chưa ấn Sẵn sàng!");
    return false;
}

} // namespace lumivex
