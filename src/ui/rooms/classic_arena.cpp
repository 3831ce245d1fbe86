/*
 * Builds the classic arena tab, where the player picks a queue mode and a map and then starts a
 * match, a queue or a channel room. Nothing is stored here: the builders read the shared
 * `MatchSetup`, and the handlers for bots, modes and maps write to it and then have the lobby's
 * right side rebuilt, which shows the new state. The queue mode decides which maps the grid offers
 * and how a tapped map is selected. The network manager may be absent, so each use of it has an
 * offline branch.
 */
#include "ui/rooms/classic_arena.h"

#include "battle/battle_controller.h"
#include "content/maps/map_level.h"
#include "engine/text.h"
#include "engine/ui_layout.h"
#include "net/account/room_operations.h"
#include "net/network_manager.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_slots.h"
#include "ui/mobile_ui_manager.h"
#include "ui/rooms/match_queue.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

struct QueueButton {
    std::string_view Label;
    GameMode EngineMode;
};
/// By queue mode.
constexpr QueueButton kQueueButtons[] = {
    {"Ghép Nhanh", GameMode::Any},        {"Đấu Đội", GameMode::TeamBattle},
    {"Chiếm Đóng", GameMode::Domination}, {"Cướp Cờ", GameMode::CaptureTheFlag},
    {"Đoạt Bảo", GameMode::Treasure},     {"Hỗn Chiến", GameMode::FreeForAll},
    {"Sinh Hóa", GameMode::Zombie},       {"Viễn Chinh", GameMode::BossRaid}};
/// By engine mode; the match length and a bracket follow.
constexpr std::string_view kModeLines[] = {
    "Đấu Đội 5v5 (100 Hạ • ",   "Chiếm Đóng (150 • ", "Cướp Cờ (1000 • ", "Hỗn Chiến (30 • ",
    "Viễn Chinh Boss (3 Ải • ", "Đoạt Bảo (1000 • ",  "Sinh Hóa ("};
constexpr std::pair<std::string_view, Color> kBotTiers[] = {
    {"Bot: Tân Binh", ColEmerald}, {"Bot: Cao Thủ", ColCyanDark}, {"Bot: Siêu Cấp", ColCrimson}};

QueueMode SelectedQueue() { return RoomContext::Setup().SelectedMatchmakingQueueMode; }
// The enum value is the index, and `BuildQueueButtons` casts the index back into a mode. The table
// and `QueueMode` therefore have to keep the same order.
const QueueButton& ButtonOf(QueueMode queue) { return kQueueButtons[static_cast<int>(queue)]; }

const MapLevelRecord* MapAt(int index) { return MapLevelAt(RoomContext::Content(), index); }
const MapLevelRecord* SelectedMap() { return MapAt(RoomContext::Setup().SelectedMapIndex); }

std::string MatchLength(GameMode engineMode) {
    return FormatMatchDurationMmSs(GetOfficialMatchDurationSeconds(engineMode));
}

// Collects indices, not records, because the selection is kept as an index. An index without a
// record is skipped, so the test always gets a real map.
template <class Test> std::vector<int> MapsWhere(Test test) {
    std::vector<int> maps;
    for (int i = 0; i < MapLevelCount(RoomContext::Content()); ++i) {
        if (MapAt(i) && test(*MapAt(i))) maps.push_back(i);
    }
    return maps;
}

// Quick match has no single engine mode to filter by, so it takes the list of PvP maps. Each other
// queue offers the maps that support its mode.
std::vector<int> MapsOfSelectedQueue() {
    if (SelectedQueue() == QueueMode::QuickMatch) return GetPvpMapIndices(RoomContext::Content());
    return MapsWhere(
        [](const auto& map) { return MapSupportsGameMode(&map, ButtonOf(SelectedQueue()).EngineMode); });
}

// In quick match the map brings its official match with it. In the other queues the mode was
// already set by `PickQueueMode`, and only the map is selected.
void PickMap(int index) {
    if (SelectedQueue() == QueueMode::QuickMatch)
        RoomContext::SelectOfficialMatchOfMap(index);
    else
        RoomContext::Battle().SelectMapByIndex(index);
}

void PickQueueMode(QueueMode queue) {
    PlayCue(&MobileSoundSynthesizer::PlayMapSelect);
    // Stored first, because `PickMap` and `MapsOfSelectedQueue` below read the queue from the
    // setup.
    RoomContext::Setup().SelectedMatchmakingQueueMode = queue;
    if (queue == QueueMode::QuickMatch) {
        // Leaves out novice maps and codes that begin with LEVEL100 in any case: "level1001" is
        // dropped, while "LEVEL10" stays.
        const std::vector<int> maps = MapsWhere([](const MapLevelRecord& map) {
            return !startsWithCaseless(map.Code, "LEVEL100") && map.GameType != map_type::kNovice;
        });
        // With nothing to draw from, the map selected before stays.
        if (!maps.empty()) PickMap(DrawRandomMap(maps));
    } else {
        RoomContext::Setup().SelectedGameMode = ButtonOf(queue).EngineMode;
        RoomContext::KeepSelectedMapWithin(MapsOfSelectedQueue());
    }
    RebuildLobbyRightContent();
}

// The button starts this and doesn't wait for it, so the outcome reaches the player only as a
// toast.
Task<> CreateChannelRoom() {
    constexpr int kFallbackLevelId = 14, kPlaces = 8;
    LumivexNetworkManager* network = LumivexNetworkManager::Instance();
    if (!network) {
        ShowToast("Đang ở chế độ Offline — bấm VÀO NGAY để chiến Bot!");
        co_return;
    }
    const MatchSetup& setup = RoomContext::Setup();
    const MapLevelRecord* map = SelectedMap();
    const std::string name = "Phòng " + setup.SelectedMapDisplayName;
    const int uid = co_await network->Rooms().CreateServerRoomAsync(
        name, map ? map->LevelId : kFallbackLevelId,
        EngineModeToPcProtocolGameType(setup.SelectedGameMode, map), kPlaces);
    // The manager may have gone or been replaced while the request ran, so the old pointer isn't
    // used again. Only a positive uid stands for a created room.
    network = LumivexNetworkManager::Instance();
    if (uid > 0 && network) network->Rooms().JoinRoomChannelAndStartAsync(uid, false, false);
    ShowToast(uid > 0 ? format("Đã tạo phòng #{0}!", uid) : "Không tạo được phòng.");
}

void BuildTopRow(Object* root, MatchQueue& queue) {
    // Four cells share the rest of the row beside the header. A fifth button needs a new count
    // here, or it would fall outside the rail.
    const auto at = [](int index) { return RoomRailCell({0.3f, 0.915f, 0.99f, 0.988f}, index, 4, 0.008f); };
    AddRoomLabel(
        "Header", root, "ĐẤU TRƯỜNG 5v5",
        {.At = {0.015f, 0.915f, 0.29f, 0.988f}, .Size = 18, .Ink = ColGold, .Align = Align::MiddleLeft});
    // The stored tier is clamped before it serves as an index, and the tap counts on from the
    // clamped value: a stored 5 shows as tier 2, and the next tap gives (2 + 1) % 3 = 0.
    const int tier = std::clamp(RoomContext::Setup().BotDifficultyTier, 0, 2);
    AddRoomButton("BtnBotDifficulty", root, kBotTiers[tier].first,
                  {.At = at(0), .Fill = kBotTiers[tier].second}, [tier] {
                      RoomContext::Setup().BotDifficultyTier = (tier + 1) % 3;
                      RebuildLobbyRightContent();
                  });
    // The prompt is marked as completed before the battle starts. The button opens the battle
    // screen itself and doesn't go through the loading routine of the button for entering now.
    AddRoomButton("BtnReplayTutorial", root, "Tập Lại", {.At = at(1), .Subject = "match"}, [] {
        if (LumivexGameSystems* systems = LumivexGameSystems::Instance())
            systems->Slots().MarkNovicePromptCompleted();
        RoomContext::Battle().StartNoviceTutorialBattle();
        ShowScreen(ScreenState::Battle);
    });
    // The handler keeps a reference to the queue, which therefore has to outlive the panel's
    // buttons.
    AddRoomButton("BtnMatchmake", root, "GHÉP TRẬN",
                  {.At = at(2), .Fill = ColGoldDark, .Border = ColGold, .Subject = "queue"}, [&queue] {
                      PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
                      queue.OpenMatchmakingQueueModal();
                  });
    AddRoomButton("BtnEnterNow", root, "VÀO NGAY", {.At = at(3), .Fill = ColEmerald, .Subject = "match"}, [] {
        PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
        CoLoadAndEnterBattle();
    });
}

void BuildQueueButtons(Object* root) {
    constexpr int kPerRow = 4;
    // The first four modes fill the upper row and the rest the lower one: index 5 lands in the
    // lower row at cell 5 % 4 = 1. A ninth mode would need a third row, as 8 % 4 = 0 puts it on
    // top of the fifth.
    for (int i = 0; i < std::ssize(kQueueButtons); ++i) {
        const Anchors row =
            i < kPerRow ? Anchors(0.01f, 0.835f, 0.99f, 0.905f) : Anchors(0.01f, 0.758f, 0.99f, 0.828f);
        ButtonStyle style{.At = RoomRailCell(row, i % kPerRow, kPerRow, 0.008f), .Border = ColCyan};
        const auto queue = static_cast<QueueMode>(i);
        if (queue == QueueMode::TeamBattle) style.Icon = "ui/ingamef/skin_ingame_tuanzhan.tga";
        // The selected mode always gets the white border; its fill is crimson for the team battle
        // and gold for the others.
        if (queue == SelectedQueue()) {
            style.Fill = queue == QueueMode::TeamBattle ? ColCrimson : ColGoldDark;
            style.Border = kWhite;
        }
        AddRoomButton(format("QueueMode_{0}", i), root, kQueueButtons[i].Label, style,
                      [queue] { PickQueueMode(queue); });
    }
}

void BuildShowcase(Object* root) {
    const MatchSetup& setup = RoomContext::Setup();
    const MapLevelRecord* map = SelectedMap();
    LumivexNetworkManager* network = LumivexNetworkManager::Instance();
    Object* box = AddRoomWell("SelectedMapShowcase", root, {0.01f, 0.53f, 0.99f, 0.748f});
    CreateV511CleanUncoveredMapArt("MapArt", AddRoomArea("ArtArea", box, {0.01f, 0.06f, 0.27f, 0.94f}),
                                   MapPreviewSprite(map), {}, false)
        ->add<AspectFitter>(AspectFitter::Mode::FitInParent, 1.7790698f);
    AddRoomLabel(
        "MapLine", box, format("BẢN ĐỒ: {0} [{1}]", setup.SelectedMapDisplayName, map ? map->Code : ""),
        {.At = {0.285f, 0.68f, 0.8f, 0.96f}, .Size = 15, .Ink = ColGold, .Align = Align::MiddleLeft});
    AddRoomLabel("StatusChip", box,
                 network ? format("PHÒNG ({0})", network->State().Rooms.size()) : "SẴN SÀNG 5v5",
                 {.At = {0.81f, 0.68f, 0.985f, 0.96f}, .Ink = ColRarityGreen});
    // Quick match can leave a mode that has no line of its own. The clamp takes the nearest one
    // that has, so the index stays inside `kModeLines`.
    const GameMode mode = std::clamp(setup.SelectedGameMode, GameMode::TeamBattle, GameMode::Zombie);
    AddRoomLabel("ModeLine", box,
                 format("Chế độ: {0}{1}) • {2}", kModeLines[static_cast<std::size_t>(mode)],
                        MatchLength(mode), network ? "Máy chủ Online" : "Đấu Bot AI Chiến Thuật"),
                 {.At = {0.285f, 0.42f, 0.985f, 0.68f}, .Align = Align::MiddleLeft});
    AddRoomButton("BtnCreateOnlineRoom", box, "Tạo Phòng Online", {.At = {0.285f, 0.06f, 0.63f, 0.4f}},
                  [] { CreateChannelRoom(); });
    AddRoomButton("BtnRefreshMaps", box, "Làm Mới DS Bản Đồ", {.At = {0.64f, 0.06f, 0.985f, 0.4f}}, [] {
        if (LumivexNetworkManager* online = LumivexNetworkManager::Instance())
            online->Rooms().RefreshLobbyRoomsAsync();
        else
            ShowToast("Đã đồng bộ 49 bản đồ chuẩn PC theo từng chế độ!");
    });
}

void BuildMapGrid(Object* root) {
    const Ref<Object> grid = CreateScrollGrid(root, {0.01f, 0.012f, 0.99f, 0.52f}, 2, {364, 118}, {12, 10});
    // The list is computed anew at each build, so a change of queue mode changes the grid without
    // further work.
    for (const int index : MapsOfSelectedQueue()) {
        const MapLevelRecord* map = MapAt(index);
        const bool selected = index == RoomContext::Setup().SelectedMapIndex;
        const Ref<Image> face =
            AddCard("ArenaMap_" + map->Code, grid, {.Fill = selected ? ColCardActive : kRowEven});
        Object* card = &face->object();
        CreateV511CleanUncoveredMapArt("MapArt", card, MapPreviewSprite(map), {0.02f, 0.08f, 0.42f, 0.92f},
                                       false);
        // Each line is 0.28 high, and the starts 0.08, 0.36 and 0.64 lie just as far apart, so the
        // three stack without overlap up to 0.92. Another height needs other starts.
        const auto addLine = [card](std::string_view name, std::string_view text, float y0,
                                    const Color& ink) {
            AddRoomLabel(name, card, text,
                         {.At = {0.45f, y0, 0.98f, y0 + 0.28f}, .Ink = ink, .Align = Align::MiddleLeft});
        };
        addLine("Name", map->ShowName, 0.64f, kWhite);
        addLine(
            "Mode",
            format("{0} • {1}", GetPrimaryModeBadgeVi(map), MatchLength(GetOfficialEngineModeForMap(map))),
            0.36f, ColCyan);
        addLine("Code", selected ? map->Code + "  •  ✓ ĐANG CHỌN" : map->Code, 0.08f,
                selected ? ColGold : ColTextDim);
        // Captures the index and not the record, so a tap looks the map up afresh. The rebuild
        // afterwards moves the mark to the new card and updates the showcase.
        MakeTappable(*face, [index] {
            PlayCue(&MobileSoundSynthesizer::PlayMapSelect);
            PickMap(index);
            RebuildLobbyRightContent();
        });
    }
}

} // namespace

// The four parts take fixed bands of the root from top to bottom: above 0.915, 0.758 to 0.905,
// 0.53 to 0.748, and 0.012 to 0.52. Whoever makes one taller has to move its neighbours. Without a
// ready context the panel stays empty, since the parts read the setup and the battle without
// checks of their own.
void BuildTab0ArenaAndRooms(Object& panel, MatchQueue& queue) {
    if (!RoomContext::IsReady()) return;
    Object* root = AddRoomWell("ClassicArenaRoot", &panel, {});
    BuildTopRow(root, queue);
    BuildQueueButtons(root);
    BuildShowcase(root);
    BuildMapGrid(root);
}

} // namespace lumivex
