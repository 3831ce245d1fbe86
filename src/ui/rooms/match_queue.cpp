/*
 * Runs the wait for an online match, from opening the dialog to entering the battle. Opening
 * resets the run's state, shows the card and starts a search coroutine that asks the service for a
 * room and connects to it. Room events and the per-frame tick keep the count of real players
 * current, and the tick launches once the lineup is full, the room has started or the fallback
 * time is over. Launching and cancelling both close the dialog, and the flags in `_state` tell the
 * close handler whether the room has to be left. `_run` numbers the searches, so one that resumes
 * after its dialog has gone stops.
 */
#include "ui/rooms/match_queue.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "content/occupation.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/room_finder.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "progression/player_limits.h"
#include "progression/profiles/class_slot.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/rooms/room_context.h"
#include "ui/routes/rooms.h"
#include "ui/shell/modal_shell.h"
#include "ui/shell/screen_switch.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

constexpr int kMatchPlayers = 10;
constexpr float kMinFallbackSeconds = 2.5f;

/// By queue mode.
constexpr std::string_view kQueueNames[] = {"Ghép Nhanh Tự Động", "Đấu Đội 5v5",    "Chiếm Đóng 5v5",
                                            "Cướp Cờ 5v5",        "Đoạt Bảo 5v5",   "Sinh Tử 5v5",
                                            "Lạc Viên Zombie",    "Viễn Chinh Boss"};

// The enumerator's value is the position in the table, so the names must stay in the order of
// `QueueMode`.
std::string_view NameOf(QueueMode queue) { return kQueueNames[static_cast<int>(queue)]; }
bool IsRaidSelected() { return RoomContext::Setup().SelectedGameMode == GameMode::BossRaid; }
int TargetPlayers() { return IsRaidSelected() ? kMaxRaidPlayers : kMatchPlayers; }
// The configured time cannot go below the floor: a setting of 1 still waits 2.5 seconds.
float FallbackSeconds() { return std::max(MatchmakingAutoBotFallbackSeconds, kMinFallbackSeconds); }

// Null without a room and also while the room has no record yet, so callers need a default for
// both.
const CloudRoomDto* ActiveMeta() {
    const LiveRoom* room = RoomContext::Room();
    return room ? room->ActiveRoomMeta() : nullptr;
}

/// The local player counts also without a room.
int RealPlayers() {
    // The lower bound of 1 covers a connected room whose member list is still empty.
    const LiveRoom* room = RoomContext::ConnectedRoom();
    return room ? std::max(static_cast<int>(room->ActiveRoomMembers().size()), 1) : 1;
}

// The card's entry for the player while no roster is there. The account's name is used if there is
// one, else the default, and a created class slot passes that name on to `LocalName`. Without the
// game systems the rank is 1.
QueueCard::Player LonePlayer() {
    const Occupation occupation = ClampOccupation(RoomContext::Setup().SelectedOccupation);
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    const LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance();
    std::string name = cloud && !cloud->Username().empty() ? cloud->Username() : kDefaultPlayerName;
    if (systems && systems->SavedClassSlots[occupation].Created) name = RoomContext::LocalName(name);
    return {name, occupation, systems ? systems->MilitaryRankTier : 1, true};
}

// Both teams share one flat array: column 0 takes the first `kTeamSize` places and column 1 the
// rest, so the third player of column 1 is at `kTeamSize + 2`. `taken` counts the filled places of
// each column.
QueueCard::Lineup CurrentLineup() {
    QueueCard::Lineup lineup;
    const LiveRoom* room = RoomContext::ConnectedRoom();
    if (!room || room->ActiveRoomMembers().empty()) {
        lineup[0] = LonePlayer();
        return lineup;
    }
    std::array<int, 2> taken{};
    for (const CloudRoomMemberDto& member : room->ActiveRoomMembers()) {
        // Raiders are all on one side, whatever team the service has given them; otherwise Blue is
        // column 0 and any other team column 1.
        int column = IsRaidSelected() || member.team == RoomTeam::Blue ? 0 : 1;
        // A member whose column is full moves to the other one. If that is full as well, there is
        // no place left for anybody and the loop ends.
        if (taken[column] == QueueCard::kTeamSize) column = 1 - column;
        if (taken[column] == QueueCard::kTeamSize) break;
        // The slot id identifies the local player, with the account name as second means. An empty
        // member name is left out, since it would equal an empty local name.
        const bool local = member.slotId == room->LocalRoomSlotId() ||
                           (!member.username.empty() && equalCaseless(member.username, room->Username()));
        lineup[column * QueueCard::kTeamSize + taken[column]++] =
            QueueCard::Player{RoomMemberName(member), member.occ, member.rankTier, local};
    }
    return lineup;
}

/// A party is smaller than the match that it plays.
int PlacesOfMatch(const CloudRoomDto* meta) {
    // Without a record the selected mode decides. The size of a recorded room is clamped to the
    // permitted range, and a party with fewer than ten places is raised to ten.
    if (!meta) return TargetPlayers();
    const int places = std::clamp(meta->maxPlayers, kMinRoomSize, kMaxRoomSize);
    return equalCaseless(meta->category, kCategoryParty) ? std::max(places, kMatchPlayers) : places;
}

// Announces the start to the room's service in one of two ways: a plain start, or a start with
// bots for the empty places. The local copy of the record is changed first, and the caller must
// already have stored the bot count in the setup.
void SendStartToRoom(LiveRoom& room, bool fillWithBots) {
    const MatchSetup& setup = RoomContext::Setup();
    std::optional<CloudRoomDto>& meta = room.Copy.ActiveRoomMeta;
    const int capacity = PlacesOfMatch(meta ? &*meta : nullptr);
    // The battle reads the room's record within a few frames, mostly before the service has answered.
    room.ShowStart();
    if (meta) meta->maxPlayers = capacity;
    // Bots are requested only if they are wanted and the roster leaves places open; a full room
    // gets the plain start.
    if (!fillWithBots || std::ssize(room.ActiveRoomMembers()) >= capacity) {
        room.SendRoomStartMatchAsync(setup.SelectedMapIndex, setup.SelectedMapDisplayName,
                                     setup.SelectedGameMode);
        return;
    }
    if (meta) {
        meta->botFallback = true;
        meta->botCount = setup.CustomPracticeBotCount;
    }
    room.SendRoomEnableBotFallbackAsync(setup.SelectedMapIndex, setup.SelectedMapDisplayName,
                                        setup.SelectedGameMode);
}

} // namespace

// `_state` refers into the context, which therefore has to outlive the queue.
MatchQueue::MatchQueue(RoomContext& context) : _context(context), _state(context.Rooms.Queue) {}

bool MatchQueue::IsMatchmakingQueueOpen() const { return _state.IsOpen; }

std::string MatchQueue::CurrentMatchmakingStatusText() const { return _card ? _card->StatusText() : ""; }

void MatchQueue::OpenMatchmakingQueueModal() {
    if (!RoomContext::IsReady()) return;
    const MatchSetup& setup = RoomContext::Setup();
    const QueueMode queue = setup.SelectedMatchmakingQueueMode;
    _state.LaunchingBattle = false;
    // If no overlay comes back, the method ends with the queue still closed, and no search starts.
    const Ref<Object> overlay = _context.Ui.Modals().CreateDimmedOverlay(
        "MatchmakingCustomOverlay", {0.02f, 0.03f, 0.05f, 0.86f}, [this] { HandleClosed(); });
    if (!overlay) return;
    if (MobileSoundSynthesizer* sound = MobileSoundSynthesizer::Instance()) {
        sound->PlayBgm("bgm_room");
        sound->PlayEnvironmentAmbience("none");
    }
    // A room that another screen has asked for would replace the queue's.
    ++_context.Rooms.Visit;
    _context.AbortPendingConnect();

    // `LaunchingBattle` was cleared above and the other flags are cleared here, since the launch
    // guard and the close handler would otherwise act on the previous run.
    _state.IsOpen = true;
    _state.MatchStartedFromServer = _filledWithBots = _attemptedOnline = false;
    _elapsed = 0;
    _autoEnterEnabled = true;
    _realPlayers = 1;
    _card.emplace(*overlay, NameOf(queue), static_cast<int>(_context.Rooms.Party.Members.size()) + 1,
                  [this] { CancelOnlineMatchmakingQueue(); });
    _card->ShowMode(setup.SelectedGameMode, setup.SelectedZombieSubMode);
    RefreshMatchmakingLiveSlotsUi();
    // The number is raised before it is handed over, so the new search carries the current one and
    // any older search still waiting for a reply no longer matches.
    _context.Ui.run(BeginRealPlayerMatchmakingSearch(++_run, queue));
}

Routine MatchQueue::BeginRealPlayerMatchmakingSearch(int run, QueueMode queue) {
    _attemptedOnline = true;
    LumivexCloudOnlineService* cloud = SignedInCloud();
    // Ending here does not end the wait: the tick goes on counting and launches with bots after
    // the fallback time.
    if (!cloud || RoomContext::Battle().State().Match->IsNoviceTutorialBattle) co_return;
    // Subscribed before the first request, so that events raised during the waits below reach the
    // queue. `EndRun` drops the subscriptions.
    _roomEvents.push_back(cloud->Room().OnRoomMatchStarted.subscribe(
        [this](const CloudRoomDto* meta) { HandleMatchmakingServerMatchStarted(meta); }));
    _roomEvents.push_back(
        cloud->Room().OnRoomRosterUpdated.subscribe([this] { HandleMatchmakingServerRosterUpdated(); }));

    MatchmakeRequest request = RoomContext::MatchmakeRequestOfSelection();
    // A quick match accepts any mode only within the team category; with another category
    // selected, the mode stays fixed.
    request.anyMode = queue == QueueMode::QuickMatch && request.category == kCategoryTeam;
    const CloudRoomCreateResponseDto reply = co_await cloud->Finder().MatchmakeOnlineRoomAsync(request);
    // The dialog may have been closed or reopened during the wait. `EndRun` also empties `_card`,
    // so the code below may use the card only after this check.
    if (run != _run || !reply.ok || reply.roomId.empty()) co_return;

    RoomContext::SyncBattleControllerFromMatchedRoomCreateResult(reply);
    const MatchSetup& setup = RoomContext::Setup();
    _card->ShowMode(setup.SelectedGameMode, setup.SelectedZombieSubMode);
    // A mode without a queue of its own, such as zombie, keeps the name of the queue that was
    // searched.
    _card->ShowModeLine(format("Chế độ: {0}   •   Bản đồ: {1}",
                               NameOf(QueueModeOfTeamMode(setup.SelectedGameMode).value_or(queue)),
                               reply.mapTitle.empty() ? kRandomMapTitle : reply.mapTitle));

    const bool connected = co_await _context.ConnectWithSelection(reply.roomId, request.category);
    // When connecting fails, the queue stays open and the tick falls back to bots.
    if (run != _run || !connected) co_return;
    _realPlayers = RealPlayers();
    RefreshMatchmakingLiveSlotsUi();
    if (reply.joinedExisting) JoinRunningMatch(reply);
}

// Enters a match that was already under way when the service assigned the room. The room's own
// record decides the status, and the reply stands in while that record is absent or its status
// unknown. If the match is not running, the queue simply goes on waiting.
void MatchQueue::JoinRunningMatch(const CloudRoomCreateResponseDto& reply) {
    const CloudRoomDto* meta = ActiveMeta();
    const RoomStatus status = meta && meta->status != RoomStatus::Unknown ? meta->status : reply.status;
    if (!IsInMatch(status)) return;
    _state.MatchStartedFromServer = true;
    const int capacity = std::max(meta ? meta->maxPlayers : reply.maxPlayers, kMinRoomSize);
    // The remaining places count as bots: 10 places and 3 real players give 7. A raid gets none.
    const int bots = IsRaidSelected() ? 0 : std::max(capacity - _realPlayers, 0);
    const std::string label = bots > 0
                                  ? format("{0}/{1} Người + {2} Bot thông minh", _realPlayers, capacity, bots)
                                  : format("{0}/{1} Người thật • 0 Bot", _realPlayers, capacity);
    ShowToast(status == RoomStatus::Countdown
                  ? "⚡ Đã ghép vào phòng đang đếm ngược (" + label + ") — Xuất trận ngay!"
                  : "⚡ Đã ghép vào trận Online đang diễn ra (" + label + ") — Vào giữa trận ngay!");
    // The room has started by itself, so it is not told to start again.
    LaunchBattleFromMatchmakingQueue({.NotifyServerStart = false, .FillWithBots = bots > 0});
}

void MatchQueue::HandleMatchmakingServerRosterUpdated() {
    if (!_state.IsOpen) return;
    if (RoomContext::ConnectedRoom()) {
        _realPlayers = RealPlayers();
        const CloudRoomDto* meta = ActiveMeta();
        RoomContext::SyncBattleControllerFromMatchedRoomMeta(meta);
        // A roster update can also be the first sign of a running match. Only the flag is set
        // here; the next tick launches.
        if (meta && IsInMatch(meta->status)) _state.MatchStartedFromServer = true;
    }
    RefreshMatchmakingLiveSlotsUi();
}

// Marks the match as started but does not launch it. The tick does that, so `DisableAutoEnter`
// holds for a start by the service too.
void MatchQueue::HandleMatchmakingServerMatchStarted(const CloudRoomDto* meta) {
    if (!_state.IsOpen) return;
    _state.MatchStartedFromServer = true;
    RoomContext::SyncBattleControllerFromMatchedRoomMeta(meta);
    RefreshMatchmakingLiveSlotsUi();
}

void MatchQueue::UpdateMatchmakingQueueTick(float dt) {
    if (!_state.IsOpen || !RoomContext::IsReady()) return;
    _elapsed += dt;
    _card->ShowElapsed(_elapsed);
    _card->TurnRing(dt);
    const int target = TargetPlayers();
    // Capped at the target, so the number of missing players computed from it below is never
    // negative.
    const int realPlayers = std::min(RealPlayers(), target);
    // The roster's events redraw the slots, but a lost socket raises none.
    if (std::exchange(_realPlayers, realPlayers) != realPlayers) RefreshMatchmakingLiveSlotsUi();
    ShowStatus(target);
    if (const auto* cloud = LumivexCloudOnlineService::Instance()) _card->ShowPing(cloud->LastPingMs());
    if (_autoEnterEnabled) DecideLaunch(target);
}

void MatchQueue::ShowStatus(int target) {
    constexpr float kMinAssembleSeconds = 0.1f, kMaxShownSeconds = 1e6f;
    const CloudRoomDto* meta = ActiveMeta();
    // The room's own countdown takes precedence while it is above a tenth of a second; otherwise
    // the local fallback time counts down.
    const float remaining = meta && meta->assembleRemainingSec > kMinAssembleSeconds
                                ? meta->assembleRemainingSec
                                : FallbackSeconds() - _elapsed;
    // Clamping comes before the conversion, because a float outside the range of `int` has no
    // defined result. Rounding up shows 1.2 seconds as 2, and 0 appears only when nothing remains.
    const int seconds = static_cast<int>(std::ceil(std::clamp(remaining, 0.0f, kMaxShownSeconds)));
    const int real = _realPlayers, missing = target - real;
    if (missing == 0)
        _card->ShowStatus(format("✓ ĐỦ ĐỘI HÌNH ({0}/{1} NGƯỜI THẬT • 0 BOT) — Vào trận ngay!", real, target),
                          ColRarityGreen);
    else if (_state.MatchStartedFromServer)
        _card->ShowStatus(format("✓ Xuất trận 5v5: {0} Người thật + {1} Bot thông minh!", real, missing),
                          ColRarityGreen);
    else if (real == 1)
        _card->ShowStatus(format("Đang tìm người chơi trực tuyến ({0}/{1}) • Tự bù {2} Bot đủ 5v5 sau {3}s",
                                 real, target, missing, seconds),
                          ColGold);
    else
        _card->ShowStatus(format("✓ Đã ghép {0}/{1} người thật • Tìm thêm {2}s (thiếu sẽ bù {3} Bot đủ 5v5)",
                                 real, target, seconds, missing),
                          ColRarityGreen);
}

void MatchQueue::DecideLaunch(int target) {
    // The room's first message has arrived and reports a running match; the search is about to continue.
    if (const LiveRoom* room = RoomContext::ConnectedRoom(); room && room->IsRoomConnectInFlight()) return;
    const int real = _realPlayers, missing = target - real;
    // A full lineup or a started room launches at once. Otherwise the fallback time has to pass:
    // with 3 of 10 players, 7 are missing, and the launch then asks for bots.
    if (missing > 0 && !_state.MatchStartedFromServer) {
        if (_elapsed < FallbackSeconds()) return;
        _card->ShowStatus(
            format("Xuất trận 5v5: {0} Người thật + {1} Bot thông minh (người thật vẫn vào giữa trận được)!",
                   real, missing),
            ColRarityGreen);
        ShowToast(
            real == 1
                ? format(
                      "⚡ Tự động bù {0} Bot thông minh đủ đội hình 5v5 (người thật vẫn vào giữa trận được)!",
                      missing)
                : format("⚡ Xuất trận 5v5 kết hợp {0} Người thật + {1} Bot thông minh!", real, missing));
    }
    _filledWithBots = missing > 0;
    // The room is told to start only if the start did not come from it.
    LaunchBattleFromMatchmakingQueue(
        {.NotifyServerStart = !_state.MatchStartedFromServer, .FillWithBots = missing > 0});
}

void MatchQueue::RefreshMatchmakingLiveSlotsUi() {
    if (_card) _card->ShowLineup(CurrentLineup(), !IsRaidSelected());
}

// Both the search and the tick can get here, and the exchange lets only the first call of a run
// through.
void MatchQueue::LaunchBattleFromMatchmakingQueue(const Launch& launch) {
    // Set before the dialog closes, which would otherwise leave the room.
    if (std::exchange(_state.LaunchingBattle, true)) return;
    const CloudRoomDto* meta = ActiveMeta();
    const int capacity = PlacesOfMatch(meta);
    // Bots that the room's record already announces count as well, even if this launch did not ask
    // for them.
    const bool wantsBots = launch.FillWithBots || (meta && (meta->botFallback || meta->botCount > 0));
    MatchSetup& setup = RoomContext::Setup();
    setup.CustomPracticeRoomMaxPlayers = capacity;
    // Stored before the start is sent, because `SendStartToRoom` copies this number into the
    // record. With 10 places and 4 players it is 6.
    setup.CustomPracticeBotCount = wantsBots && !IsRaidSelected() ? std::max(capacity - RealPlayers(), 0) : 0;

    if (LiveRoom* room = RoomContext::ConnectedRoom(); room && launch.NotifyServerStart)
        SendStartToRoom(*room, launch.FillWithBots);
    CloseActiveModal();
    PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
    CoLoadAndEnterBattle();
}

// Ends the run before closing the dialog, so the close handler finds the queue closed and does not
// disconnect by itself. The decision is made here instead: a party or practice room stays
// connected, while a team or zombie room, or one without a known category, is left.
void MatchQueue::CancelOnlineMatchmakingQueue() {
    if (!_state.IsOpen) return;
    EndRun();
    _context.AbortPendingConnect();
    const CloudRoomDto* meta = ActiveMeta();
    const bool matchmade = !meta || meta->category.empty() || equalCaseless(meta->category, kCategoryTeam) ||
                           equalCaseless(meta->category, kCategoryZombie);
    if (RoomContext::ConnectedRoom() && matchmade) _context.Disconnect();
    CloseActiveModal();
}

// `LaunchingBattle` and `MatchStartedFromServer` stay untouched, since `HandleClosed` reads them
// right after this call.
void MatchQueue::EndRun() {
    _state.IsOpen = false;
    ++_run;
    _roomEvents.clear();
    _card.reset();
}

// The queue is still open here when the dialog was closed by a launch or by anything else than a
// cancel. The room is kept if a battle is being launched or the service has started the match.
void MatchQueue::HandleClosed() {
    if (_state.IsOpen) {
        EndRun();
        if (!_state.LaunchingBattle && !_state.MatchStartedFromServer) _context.Disconnect();
    }
    if (_context.Ui.Screen() == ScreenState::Lobby) _context.Ui.Screens().PlayScreenMusic();
}

} // namespace lumivex
