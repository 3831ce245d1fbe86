/*
 * Draws the zombie lobby and keeps the shared match setup in step with the sub-mode held by the
 * view. The view itself stores only the sub-mode and the page; the chosen map lives in the setup
 * that all rooms share. A tap on a tab, card or page button changes one of these and then rebuilds
 * the right panel, so the widgets are drawn anew rather than updated. Both ways into a match apply
 * the selection once more before they start.
 */
#include "ui/rooms/zombie_view.h"

#include "battle/battle_controller.h"
#include "content/maps/map_level.h"
#include "engine/text.h"
#include "ui/mode_icons.h"
#include "ui/rooms/match_queue.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/rooms.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/pagination.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

constexpr Color kAccent{0.4f, 0.86f, 0.34f, 1}, kLightGreen{0.68f, 1, 0.46f, 1};
/// By sub-mode.
constexpr std::string_view kSubModeLabels[] = {"Zombie Sinh Hóa", "Chúa Cứu Thế (Hero)", "Đêm Người Sói"};

// Fills the left quarter of the view, which ends at 0.248, just short of the right panel's start
// at 0.26. The badge lies across the top of the poster, and `accent` colours both the outline and
// the badge's text.
void BuildV510LeftAiPosterColumn(Object* parent, std::string_view spriteBaseName, std::string_view badgeTitle,
                                 std::string_view caption, const Color& accent) {
    Object* frame = AddRoomPoster("LeftAiBannerFrame", parent,
                                  {.At = {0.014f, 0.022f, 0.248f, 0.896f},
                                   .Art = LoadV508UiSprite(spriteBaseName),
                                   .Aspect = 0.75f,
                                   .Caption = caption,
                                   .Outline = accent});
    const Ref<Image> badge =
        AddCard("PosterBadge", frame, {.At = {0.05f, 0.905f, 0.95f, 0.98f}, .Fill = kShade});
    AddRoomLabel("Txt", &badge->object(), badgeTitle, {.At = {0.04f, 0, 0.96f, 1}, .Ink = accent});
}

// What a grid needs to know about its maps. The defaults describe a team battle over the full
// height, so the zombie view sets its mode, sub-mode and span explicitly.
struct MapCardGrid {
    std::vector<int> Maps;
    GameMode EngineMode = GameMode::TeamBattle;
    int ZombieSubMode = 0;
    // The vertical share of the parent; the horizontal one is fixed by the grid.
    Anchors::Span Y{0, 1};
    /// The text below a map's name; the mode's badge without one.
    std::function<std::string(const MapLevelRecord&)> SubBadge;
};

// Draws one map as a card with art above and a footer below. The selection is read from the shared
// setup at build time, so a card changes its look only when the panel is rebuilt.
void AddMapCard(Object* tray, const Anchors& at, int mapIndex, const MapCardGrid& grid) {
    constexpr float kFooterTop = 1.0f / 3;
    LumivexDataManager* content = RoomContext::Content();
    // `mapIndex` must belong to an existing map, since the record is dereferenced without a check.
    // The indices come from the grid's list.
    const MapLevelRecord& map = *MapLevelAt(content, mapIndex);
    const bool selected = mapIndex == RoomContext::Setup().SelectedMapIndex;
    const Ref<Image> card = AddCard("BalancedMapCard_" + map.Code, tray,
                                    {.At = at,
                                     .Fill = selected ? ColCardActive : kRowOdd,
                                     .Outline = selected ? kChosen : kBronze,
                                     .Thickness = selected ? 2.6f : 1});
    // The art starts at `kFooterTop`, where the footer ends, so the two meet at a third of the
    // card's height without overlapping.
    CreateV511CleanUncoveredMapArt("MapArtViewport", &card->object(), MapPreviewSprite(&map),
                                   {0.035f, kFooterTop, 0.965f, 0.955f}, true);
    Object* footer = &AddCard("Footer", &card->object(),
                              {.At = {0.03f, 0.035f, 0.97f, kFooterTop},
                               .Fill = selected ? Color(0.36f, 0.24f, 0.1f, 0.96f) : kShade})
                          ->object();
    AddIcon("ModeIcon", footer, ResolveCoreModeIconSprite(content, grid.EngineMode, grid.ZombieSubMode),
            {0.02f, 0.14f, 0.2f, 0.86f});
    AddRoomLabel(
        "MapName", footer, MapCardName(map),
        {.At = {0.22f, 0.42f, 0.98f, 0.98f}, .Ink = selected ? ColGold : kWhite, .Align = Align::MiddleLeft});
    AddRoomLabel("Badge", footer,
                 grid.SubBadge ? grid.SubBadge(map)
                               : std::string(GetCoreModeFullBadgeVi(grid.EngineMode, grid.ZombieSubMode)),
                 {.At = {0.22f, 0.02f, 0.98f, 0.42f},
                  .Size = 10,
                  .Ink = selected ? ColCyan : Color(0.72f, 0.84f, 0.96f, 1),
                  .Align = Align::MiddleLeft,
                  .Fit = {7, 10}});
    // Captures the index alone, by value, because the grid and the map reference are gone or out
    // of scope by the time of the tap. The rebuild comes last, as it removes this very card.
    MakeTappable(*card, [mapIndex] {
        PlayCue(&MobileSoundSynthesizer::PlayMapSelect);
        RoomContext::Battle().SelectMapByIndex(mapIndex);
        RebuildLobbyRightContent();
    });
}

/// `page` is clamped, and changed by the page buttons: it must outlive them.
void BuildV510BalancedMapCardGrid(Object* parent, const MapCardGrid& grid, int& page) {
    constexpr int kColumns = 3, kPerPage = 6;
    Object* tray = AddRoomWell("BalancedMapTray", parent, Anchors::Spans({0.016f, 0.984f}, grid.Y));
    const int count = static_cast<int>(grid.Maps.size());
    // Rounds up, and counts an empty list as one page: 13 maps give 18 / 6 = 3 pages, and 0 maps
    // give 5 / 6 = 0, raised to 1. That keeps the upper bound of the clamp below from falling
    // under zero.
    const int pages = std::max((count + kPerPage - 1) / kPerPage, 1);
    // Writes the corrected page back to the caller. If page 2 was open and only 7 maps remain,
    // there are 2 pages and it becomes 1.
    page = std::clamp(page, 0, pages - 1);
    // Two rows must leave room for the page buttons, which reach up to 0.125. With 0.394 the lower
    // row ends at 0.965 - 0.394 - 0.032 - 0.394 = 0.145; without buttons, 0.449 takes it down to
    // 0.035.
    const float height = pages > 1 ? 0.394f : 0.449f;
    // The second condition ends a partly filled last page: with 8 maps, page 1 draws slots 0 and 1
    // for entries 6 and 7.
    for (int slot = 0; slot < kPerPage && page * kPerPage + slot < count; ++slot) {
        // Columns start at 0.018, 0.342 and 0.666. A card is 0.312 wide, which leaves a gap of
        // 0.012.
        const float x0 = 0.018f + 0.324f * static_cast<float>(slot % kColumns);
        const float top = slot < kColumns ? 0.965f : 0.965f - height - 0.032f;
        AddMapCard(tray, {x0, top - height, x0 + 0.312f, top}, grid.Maps[page * kPerPage + slot], grid);
    }
    if (pages == 1) return;
    BuildV508NumberedPagination(tray, page, pages, 0.02f, 0.125f, [&page](int picked) {
        page = picked;
        RebuildLobbyRightContent();
    });
}

} // namespace

void ZombieView::Enter() {
    // The page belongs to the map list of the former sub-mode, so it starts over.
    _mapPage = 0;
    SelectMatch();
}

// Can be const because it writes to the shared setup, not to the view. A map that already fits the
// sub-mode is not meant to change, so repeated calls are harmless to the player's choice.
void ZombieView::SelectMatch() const {
    RoomContext::Setup().SelectedGameMode = GameMode::Zombie;
    RoomContext::Setup().SelectedZombieSubMode = _subMode;
    RoomContext::KeepSelectedMapWithin(GetZombieMapIndicesForSubMode(RoomContext::Content(), _subMode));
}

void ZombieView::BuildV510LacVienZombieOnlyView(Object& panel) {
    // Other views write to the same setup, so each build claims it again for the zombie mode.
    // While the selection is locked the setup is left as it is, though tabs and grid still follow
    // `_subMode`.
    if (!_context.IsSelectionLocked()) SelectMatch();
    Object* root =
        AddRoomViewRoot("V510LacVienZombieRoot", panel, "Lạc Viên • Chế Độ Zombie", kAccent, kLightGreen);
    BuildV510LeftAiPosterColumn(root, "ui_v510_zombie_lacvien_art", "LẠC VIÊN SINH HÓA",
                                "Sau 12s đếm ngược, Vật Mẫu Zombie bùng phát lây nhiễm! Sống sót nhận Hòm "
                                "Tiếp Tế, tăng Sĩ Khí & hóa Chúa Cứu Thế kết liễu Zombie.",
                                kAccent);
    Object* right = AddRoomArea("RightLacVienPanel", root, {0.26f, 0.01f, 0.996f, 0.905f});
    BuildSubModeTabs(right);
    // The span lies between the button row, which ends at 0.122, and the tabs, which start at
    // 0.845.
    BuildV510BalancedMapCardGrid(right,
                                 {.Maps = GetZombieMapIndicesForSubMode(RoomContext::Content(), _subMode),
                                  .EngineMode = GameMode::Zombie,
                                  .ZombieSubMode = _subMode,
                                  .Y = {0.142f, 0.822f}},
                                 _mapPage);
    BuildButtons(right);
}

void ZombieView::BuildSubModeTabs(Object* parent) {
    // The loop index serves as the sub-mode's value, so the labels must stay in the order of those
    // values.
    constexpr int kTabs = std::size(kSubModeLabels);
    for (int subMode = 0; subMode < kTabs; ++subMode) {
        const bool current = subMode == _subMode;
        const Ref<Image> tab =
            AddCard(format("ZombieSubMode_{0}", subMode), parent,
                    {.At = RoomRailCell({0.016f, 0.845f, 0.984f, 0.985f}, subMode, kTabs, 0.014f),
                     .Fill = current ? Color(0.16f, 0.42f, 0.18f, 0.98f) : kRowEven,
                     .Outline = current ? kAccent : kBronze,
                     .Thickness = current ? 2.2f : 1});
        AddIcon("Icon", &tab->object(),
                ResolveCoreModeIconSprite(RoomContext::Content(), GameMode::Zombie, subMode),
                {0.04f, 0.14f, 0.28f, 0.86f});
        AddRoomLabel("Lbl", &tab->object(), kSubModeLabels[subMode],
                     {.At = {0.3f, 0.08f, 0.97f, 0.92f}, .Size = 14, .Ink = current ? kWhite : kLightGreen});
        MakeTappable(*tab, [this, subMode] {
            PlayCue(&MobileSoundSynthesizer::PlayMapSelect);
            // Has to precede `Enter`, which selects the mode and map from `_subMode`.
            _subMode = subMode;
            Enter();
            RebuildLobbyRightContent();
        });
    }
}

void ZombieView::BuildButtons(Object* parent) {
    constexpr Anchors::Span kRow{0.018f, 0.122f};
    // The handlers below copy this closure, since the local is gone once the buttons are built. It
    // selects the match again because the build skips that step while the selection is locked.
    const auto prepare = [this] {
        PlayCue(&MobileSoundSynthesizer::PlayBattleReady);
        RoomContext::UseDefaultRoomSize();
        SelectMatch();
    };
    AddRoomButton("BtnBackToSkyHub", parent, "Lùi",
                  {.At = Anchors::Spans({0.016f, 0.2f}, kRow), .Size = 14, .Icon = kBackIcon}, [this] {
                      PlayUiClick();
                      _context.Show(ArenaView::WorldHub);
                  });
    AddRoomButton("BtnZombieMatchmake", parent, "GHÉP LẠC VIÊN",
                  {.At = Anchors::Spans({0.35f, 0.65f}, kRow),
                   .Fill = ColGoldDark,
                   .Border = ColGold,
                   .Size = 14,
                   .Subject = "queue"},
                  [this, prepare] {
                      prepare();
                      // Set before the dialog opens, so that the queue starts from the zombie mode
                      // and not from one chosen elsewhere.
                      RoomContext::Setup().SelectedMatchmakingQueueMode = QueueMode::Zombie;
                      _queue.OpenMatchmakingQueueModal();
                  });
    AddActionButton("BtnEnterZombieNow", parent, "VÀO ZOMBIE",
                    {.At = Anchors::Spans({0.67f, 0.984f}, kRow), .Icon = kStartIcon, .Subject = "match"},
                    [prepare] {
                        // No queue mode is set here, as this way goes straight to loading the
                        // battle.
                        prepare();
                        CoLoadAndEnterBattle();
                    });
}

} // namespace lumivex
