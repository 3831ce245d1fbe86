/*
 * Takes the player from the lobby into a battle behind a loading overlay. `Load` is the coroutine
 * that runs the steps in order: show the artwork, settle the online room, stream the packs, load
 * the match and start it. The room comes before the packs because it can change the map in the
 * shared `MatchSetup`, which the later steps read. `_match` remembers which match is being loaded,
 * so that `Load` can tell at the end whether it is already over and go back to the lobby instead.
 */
#include "ui/rooms/battle_entry.h"

#include "avatar/textures/composited_textures.h"
#include "battle/battle_controller.h"
#include "battle/match/match_preload.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "content/maps/map_level.h"
#include "engine/clock.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "net/cloud/room_finder.h"
#include "net/cloud_service.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/park_view.h"
#include "ui/rooms/room_context.h"
#include "ui/routes/ranking.h"
#include "ui/routes/rooms.h"
#include "ui/shell/content_updates.h"
#include "ui/shell/loading_overlay.h"
#include "ui/sprites/ui_art.h"

#include <algorithm>
#include <cstdlib>

namespace lumivex {

using namespace eng;

namespace {

// Limits of the waits for the room. Together they hold the loading up for at most 3 + 2.5 + 2.2 +
// 2 = 9.7 seconds, apart from a frame by which each may overrun.
constexpr float kPendingConnectSeconds = 3, kMatchmakeSeconds = 2.5f, kConnectSeconds = 2.2f,
                kStartSeconds = 2;

constexpr std::string_view kBossArt = "ui_v533_load_boss_arena", kOrientalArt = "ui_v533_load_oriental",
                           kFortressArt = "ui_v533_load_skyfortress",
                           kCaribbeanArt = "ui_v533_load_caribbean";

constexpr std::string_view kOrientalCodes[] = {"LEVEL2", "LEVEL4", "LEVEL8", "LEVEL18", "LEVEL22", "LEVEL30"};
constexpr std::string_view kOrientalWords[] = {"thôn", "nguyệt", "quê", "phong", "cổ"};
constexpr std::string_view kFortressCodes[] = {"LEVEL5",  "LEVEL9",  "LEVEL10", "LEVEL14",
                                               "LEVEL17", "LEVEL21", "LEVEL31"};
constexpr std::string_view kFortressWords[] = {"pháo đài", "lâu đài", "thành", "đảo"};

/// The flag and the overlay last as long as the routine, however it ends.
class LoadingScope {
public:
    LoadingScope(QueueState& queue, LoadingOverlay& overlay) : _queue(queue), _overlay(overlay) {
        _queue.IsLoadingIntoBattle = true;
    }
    LoadingScope(const LoadingScope&) = delete;
    LoadingScope& operator=(const LoadingScope&) = delete;
    ~LoadingScope() {
        _overlay.Hide();
        _queue.IsLoadingIntoBattle = false;
    }

private:
    QueueState& _queue;
    LoadingOverlay& _overlay;
};

// Tests before it waits, so a condition that already holds costs no frame. The caller can't tell
// success from a timeout and has to check the state again. Unscaled time keeps the limit working
// when the game's time is slowed or stopped.
template <class Condition> Routine WaitUntil(Condition done, float limitSeconds) {
    for (float waited = 0; !done() && waited < limitSeconds; waited += unscaledDeltaTime())
        co_await nextFrame();
}

/// The room's first message brings the player's seat and the state of the match. On a slow connection it
/// arrives after the connect has stopped waiting for it.
bool IsRoomSettled() {
    // Having no room, or a closed socket with no connect under way, also counts as settled:
    // nothing is left to wait for. An open socket counts only once the room's record is there.
    const LiveRoom* room = RoomContext::Room();
    return !room || (!room->IsLost() && !room->IsRoomConnectInFlight() &&
                     (!room->IsRoomWsConnected() || room->ActiveRoomMeta()));
}

/// Whoever loses his line while a match is loading begins it as somebody who is away and returns.
bool IsAwayFromMatch() {
    const LiveRoom* room = RoomContext::Room();
    return room && RoomContext::IsMatchDue(room->LostRecord());
}

bool IsTutorialSelected() {
    const MapLevelRecord* map = MapLevelAt(RoomContext::Content(), RoomContext::Setup().SelectedMapIndex);
    return RoomContext::Battle().State().Match->IsNoviceTutorialBattle ||
           (map && equalCaseless(map->Code, "LEVEL15"));
}

} // namespace

// Candidates stand in order of priority, and the first one that applies and has a sprite wins.
// Without a map record the scene id takes the place of the code, while the theme words are looked
// up in the display name.
Ref<Sprite> ResolveV533MatchLoadingArtworkSprite(const MatchSetup& setup, LumivexDataManager* dm) {
    const MapLevelRecord* map = MapLevelAt(dm, setup.SelectedMapIndex);
    const std::string& code = map ? map->Code : setup.SelectedMapSceneId;
    const auto hasTheme = [&](const auto& codes, const auto& words) {
        return std::ranges::any_of(codes, [&](auto listed) { return equalCaseless(code, listed); }) ||
               std::ranges::any_of(
                   words, [&](auto word) { return containsCaseless(setup.SelectedMapDisplayName, word); });
    };
    constexpr std::string_view kByIndex[] = {kCaribbeanArt, kFortressArt, kOrientalArt};
    // The index picks a default when no theme fits: 4 % 3 = 1 gives the fortress. The remainder of
    // a negative index is negative, so `abs` turns -2 % 3 = -2 into 2, which stays inside the
    // array.
    const std::pair<bool, std::string_view> candidates[] = {
        {IsBossMode(setup) || setup.SelectedGameMode == GameMode::Zombie, kBossArt},
        {hasTheme(kOrientalCodes, kOrientalWords), kOrientalArt},
        {hasTheme(kFortressCodes, kFortressWords), kFortressArt},
        {true, kByIndex[std::abs(setup.SelectedMapIndex % 3)]},
        {true, kCaribbeanArt},
        {true, "ui_v513_loading_scenic_bg"}};
    for (const auto& [applies, name] : candidates) {
        // Missing artwork yields null here, so the search goes on to the next candidate.
        if (const SpriteRef art = applies ? LoadV508UiSprite(name) : nullptr) return art;
    }
    return {};
}

void BattleEntry::CoLoadAndEnterBattle() {
    if (!_context.Rooms.Queue.IsLoadingIntoBattle && RoomContext::IsReady()) _context.Ui.run(Load());
}

// The inner block bounds the life of `LoadingScope`. `isOver` is declared outside it because the
// choice of the next screen comes after the overlay is gone.
Routine BattleEntry::Load() {
    bool isOver = false;
    {
        LoadingOverlay& overlay = _context.Ui.Loading();
        const LoadingScope loading(_context.Rooms.Queue, overlay);
        // A room that a screen has asked for would be joined in the middle of the match.
        ++_context.Rooms.Visit;
        const CloudRoomDto* const record = RoomContext::RoomRecord();
        // An empty match replaces the one of an earlier load, which would otherwise be compared
        // with the new room's record.
        _match = RoomContext::IsMatchDue(record) ? RoomMatch::Of(*record) : RoomMatch{};
        ShowOverlay();
        ReleaseIsolatedRank3DStage();
        overlay.SetBattleLoadingProgress(0.15f);
        co_await nextFrame();

        overlay.SetBattleLoadingProgress(0.88f);
        // The tutorial and players who aren't signed in skip the room and its waits altogether.
        if (SignedInCloud() && !IsTutorialSelected()) {
            co_await SettleRoom();
            ShowOverlay(); // The room may play on another map.
        }
        co_await StreamPacksOfSelectedMap(RoomContext::Setup(), overlay);
        MatchLoader loader(RoomContext::Battle().State());
        while (loader.Step()) {
            // The loader's share of the bar runs from 0.88 to 0.95, so a progress of 0.5 shows as
            // 0.915.
            overlay.SetBattleLoadingProgress(0.88f + 0.07f * loader.Progress());
            co_await nextFrame();
        }
        // Now the loader holds what this match wears. Assets are freed at the end of a frame, so this can't
        // wait until it is built.
        CompositedCache().DropUnused();
        overlay.SetBattleLoadingProgress(0.95f);
        co_await nextFrame();

        // Asked only after the last slow step, since the match may end at any time during the
        // loading.
        isOver = HasMatchEnded();
        if (!isOver) {
            // A connect still under way must not land in a battle that starts without it. Only a
            // player who is away from a running match keeps it, as it may be his way back; the
            // tutorial never does.
            if (IsTutorialSelected() || !IsAwayFromMatch()) _context.AbortPendingConnect();
            RoomContext::Battle().StartBattle();
            overlay.SetBattleLoadingProgress(1);
            co_await nextFrame();
        }
    }
    // The overlay is hidden and the loading flag cleared by now, so the next screen begins without
    // them.
    if (!isOver) co_return ShowScreen(ScreenState::Battle);
    ReturnToRoom();
    ShowScreen(ScreenState::Lobby);
    ShowToast("Trận đấu đã kết thúc trong lúc tải bản đồ!");
}

void BattleEntry::ShowOverlay() {
    LoadingOverlay& overlay = _context.Ui.Loading();
    if (!overlay.FullscreenFrame) return;
    const MatchSetup& setup = RoomContext::Setup();
    overlay.SetArt(ResolveV533MatchLoadingArtworkSprite(setup, RoomContext::Content()));
    // `Load` calls this twice, so the frame is fetched only while it has no sprite. If the sprite
    // is missing, the image is switched off and the next call tries again.
    if (!overlay.FullscreenFrame->sprite()) {
        const SpriteRef frame = LoadV508UiSprite("ui_v513_loading_fullscreen_frame");
        overlay.FullscreenFrame->setSprite(frame);
        overlay.FullscreenFrame->setEnabled(frame != nullptr);
    }
    overlay.Show("ĐANG TẢI BẢN ĐỒ: " + upper(setup.SelectedMapDisplayName));
}

// Gives a connect already under way its chance before it looks for a room. Somebody returning to a
// match, or coming too late for it, needs neither a search nor a start.
Routine BattleEntry::SettleRoom() {
    co_await WaitUntil(IsRoomSettled, kPendingConnectSeconds);
    if (IsAwayFromMatch() || HasMatchEnded()) co_return;
    // A practice room that isn't connected still rules out the search, which would put its player
    // among strangers.
    if (!RoomContext::ConnectedRoom() && !_context.Rooms.Practice.ActiveRoom) co_await FindRoom();
    co_await StartWaitingRoom();
    // The connection may have changed during the waits, so the room is fetched again. From here on
    // `_match` is the match of this room, and `HasMatchEnded` judges by it.
    const LiveRoom* room = RoomContext::ConnectedRoom();
    if (!room || !room->ActiveRoomMeta()) co_return;
    _match = RoomMatch::Of(*room->ActiveRoomMeta());
    RoomContext::SyncBattleControllerFromMatchedRoomMeta(room->ActiveRoomMeta());
}

// Without a room record no match can have ended, so a battle without a room is always started.
bool BattleEntry::HasMatchEnded() const {
    const CloudRoomDto* record = RoomContext::RoomRecord();
    return record && _match.IsOverIn(*record);
}

Routine BattleEntry::FindRoom() {
    LumivexCloudOnlineService* cloud = SignedInCloud();
    if (!cloud) co_return;
    const MatchmakeRequest request = RoomContext::MatchmakeRequestOfSelection();
    Task<CloudRoomCreateResponseDto> search = cloud->Finder().MatchmakeOnlineRoomAsync(request);
    const auto answered = [&search] { return search.done(); };
    co_await WaitUntil(answered, kMatchmakeSeconds);
    // An answer after the limit is dropped, and the loading goes on without a room from this
    // search.
    if (!search.done()) co_return;
    const CloudRoomCreateResponseDto reply = search.result();
    if (!reply.ok) co_return;

    RoomContext::SyncBattleControllerFromMatchedRoomCreateResult(reply);
    // The chosen park may have become full.
    for (const V512ParkChannelEntry& park : _context.Rooms.Parks.Channels) {
        if (ParkRoomId(park) == reply.roomId) SelectPark(park);
    }
    const Task<bool> connect = _context.ConnectWithSelection(reply.roomId, request.category);
    // A finished connect isn't enough, because the first message with the room's record may still
    // be on its way. The result isn't read here; `SettleRoom` looks at the connection itself.
    const auto connected = [&connect] { return connect.done() && IsRoomSettled(); };
    co_await WaitUntil(connected, kConnectSeconds);
}

Routine BattleEntry::StartWaitingRoom() {
    const MatchSetup& setup = RoomContext::Setup();
    if (!RoomContext::DoesRoomWait() || setup.SelectedGameMode == GameMode::Park) co_return;
    // The others would stay in the queue or start another match in the same room. The answer brings the clock
    // that all of them go by.
    RoomContext::Room()->SendRoomStartMatchAsync(setup.SelectedMapIndex, setup.SelectedMapDisplayName,
                                                 setup.SelectedGameMode);
    // The battle plays this map even if the answer comes too late.
    RoomContext::Room()->Copy.ActiveRoomMeta->mapIndex = setup.SelectedMapIndex;
    // The request has no result to wait for, so the wait watches the room's own state until it
    // stops waiting.
    const auto started = [] { return !RoomContext::DoesRoomWait(); };
    co_await WaitUntil(started, kStartSeconds);
}

} // namespace lumivex
