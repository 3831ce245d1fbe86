/*
 * Draws the book in which a raid's stage and difficulty are chosen, translates between stages and
 * boss maps, and carries the choice to and from a squad's room. `ExpeditionState` is what the
 * parts share: a tap on a tab or card first asks whether the player may choose, then writes the
 * state, adjusts the battle's setup, sends the choice and requests a rebuild that draws the book
 * afresh. In the other direction, `TakeSquadStage` reads stage and difficulty out of a room's data
 * into the same state.
 */
#include "ui/rooms/stage_book.h"

#include "battle/battle_controller.h"
#include "content/data_manager.h"
#include "content/maps/map_level.h"
#include "content/sprites/sprite_library.h"
#include "engine/text.h"
#include "net/cloud/live_room.h"
#include "progression/game_systems.h"
#include "progression/growth/boss_mastery.h"
#include "ui/mobile_ui_manager.h"
#include "ui/mode_icons.h"
#include "ui/rooms/room_context.h"
#include "ui/rooms/room_widgets.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {

using namespace eng;
using namespace room_style;

namespace {

constexpr Color kPageInk{0.24f, 0.14f, 0.06f, 1}, kLeather{0.3f, 0.19f, 0.1f, 0.98f};
// Lies to the right of the stage well, which ends at 0.68 of the page. Stats and buttons share it
// so that their edges line up.
constexpr Anchors::Span kStatsColumn{0.695f, 0.985f};

// Texts and figures that the book displays. The number that battle and room work with comes from
// `ExpeditionDifficultyTier` instead, so editing a figure here changes just the display.
struct Difficulty {
    std::string_view Tab, Name;
    int Level, Power, Stamina;
};
constexpr Difficulty kNormal{.Tab = "★\nThường", .Name = "Thường", .Level = 10, .Power = 0, .Stamina = 20};
constexpr Difficulty kElite{
    .Tab = "★★\nTinh Anh", .Name = "Tinh Anh", .Level = 20, .Power = 1200, .Stamina = 30};

const Difficulty& DifficultyOf(bool elite) { return elite ? kElite : kNormal; }

// Relies on `StageIndex` being in range, which the book ensures with its clamp before it draws the
// buttons that lead here.
const BossSkillDef& SelectedStage(const ExpeditionState& expedition) {
    return AllBossSkills.at(expedition.StageIndex);
}

/// Outside of a squad everybody may.
bool MayChoose(const ExpeditionState& expedition) {
    // A refused member gets a click and a message from here, so a handler needs only to return on
    // false. It must ask before it changes anything.
    if (expedition.View != ExpeditionView::CoopRoom || RoomContext::IsLocalPlayerHost()) return true;
    PlayUiClick();
    ShowToast("Chỉ Đội Trưởng được chọn Phó Bản và độ khó!");
    return false;
}

// The normal tab stands above the elite one, in the strip to the left of the frame.
void AddDifficultyTab(Object* holder, ExpeditionState& expedition, bool elite) {
    const bool lit = elite == expedition.Elite;
    const Ref<Image> tab =
        AddCard(format("DiffTab_{0}", elite ? 1 : 0), holder,
                {.At = elite ? Anchors(0, 0.5f, 0.135f, 0.71f) : Anchors(0, 0.73f, 0.135f, 0.94f),
                 .Fill = lit ? Color(0.56f, 0.13f, 0.11f, 1) : Color(0.26f, 0.27f, 0.3f, 1),
                 .Outline = lit ? ColGold : kBronze,
                 .Thickness = lit ? 1.8f : 1});
    AddRoomLabel("Lbl", &tab->object(), DifficultyOf(elite).Tab,
                 {.At = {0.04f, 0.04f, 0.96f, 0.96f}, .Size = 12, .Ink = lit ? ColGold : ColTextDim});
    MakeTappable(*tab, [&expedition, elite] {
        if (!MayChoose(expedition)) return;
        PlayUiTab();
        expedition.Elite = elite;
        // The battle's setup keeps the difficulty separately, as tier 2 for elite and 1 for
        // normal, so it has to change together with `Elite`.
        RoomContext::Setup().BotDifficultyTier = ExpeditionDifficultyTier(elite);
        // Reads the choice from the state, so it must follow the assignment above.
        SendSquadStage(expedition);
        RebuildLobbyRightContent();
    });
}

void AddStageCard(Object* well, ExpeditionState& expedition, int index) {
    const BossSkillDef& stage = AllBossSkills[index];
    const bool selected = index == expedition.StageIndex;
    // Fills a grid of two by two from the top left. Index 2 is even, hence left, and not below 2,
    // hence in the lower row. The grid holds four stages: index 4 would get the same place as
    // index 2.
    const Anchors::Span x = index % 2 == 0 ? Anchors::Span{0.03f, 0.487f} : Anchors::Span{0.513f, 0.97f};
    const Anchors::Span y = index < 2 ? Anchors::Span{0.51f, 0.87f} : Anchors::Span{0.125f, 0.485f};
    const Ref<Image> card = AddCard(format("ExpStageCard_{0}", index), well,
                                    {.At = Anchors::Spans(x, y),
                                     .Fill = kRowOdd,
                                     .Outline = selected ? kChosen : kLeather,
                                     .Thickness = selected ? 2.6f : 1});
    LumivexDataManager* content = RoomContext::Content();
    const Ref<Object> art = CreateV511CleanUncoveredMapArt(
        "StageArt", &card->object(),
        content->Sprites().LoadMapPreviewArtworkSprite(stage.PreviewMapTexturePath),
        {0.04f, 0.04f, 0.96f, 0.96f}, true);
    // The bar is a child of the artwork, and icon and title are children of the bar. Their anchors
    // are therefore fractions of the bar, which covers the lower 0.28 of the picture.
    const Ref<Image> bar = CreateImage("TitleBar", art, kShade);
    SetAnchors(bar, {0, 0, 1, 0.28f});
    AddIcon("ModeIcon", &bar->object(), ResolveCoreModeIconSprite(content, GameMode::BossRaid),
            {0.02f, 0.08f, 0.2f, 0.92f});
    AddRoomLabel("Title", &bar->object(), stage.DungeonTitle,
                 {.At = {0.22f, 0, 0.97f, 1},
                  .Size = 11,
                  .Ink = selected ? ColGold : kWhite,
                  .Align = Align::MiddleRight});
    MakeTappable(*card, [&expedition, index] {
        if (!MayChoose(expedition)) return;
        PlayCue(&MobileSoundSynthesizer::PlayMapSelect);
        expedition.StageIndex = index;
        // The stage is an index into the boss skills, while the battle needs a map index, so it is
        // translated first. Without boss maps the result is -1 and the battle keeps its map.
        if (const int map = BossMapOfStage(index); map >= 0) RoomContext::Battle().SelectMapByIndex(map);
        SendSquadStage(expedition);
        RebuildLobbyRightContent();
    });
}

void BuildStageWell(Object* page, ExpeditionState& expedition) {
    Object* well = &AddCard("LeftMapGridWell", page,
                            {.At = {0.025f, 0.03f, 0.68f, 0.97f}, .Fill = {0.72f, 0.6f, 0.4f, 1}})
                        ->object();
    const auto addPlate = [well](std::string_view name, std::string_view text, const Anchors& at) {
        AddRoomLabel("Txt", &AddCard(name, well, {.At = at, .Fill = kLeather})->object(), text,
                     {.Ink = ColGold});
    };
    addPlate("MapTopTag", "Phó Bản", {0.28f, 0.89f, 0.72f, 0.985f});
    // A stage's index is its position in `AllBossSkills`; reordering that table changes which
    // stage a stored index means.
    for (int i = 0; i < std::ssize(AllBossSkills); ++i) AddStageCard(well, expedition, i);
    // Labels only: all stages fit on one page.
    constexpr Anchors kPageStrip{0.3f, 0.018f, 0.7f, 0.105f};
    addPlate("PgL", "◀", RoomRailCell(kPageStrip, 0, 3, 0.02f));
    addPlate("Pg1", "1", RoomRailCell(kPageStrip, 1, 3, 0.02f));
    addPlate("PgR", "▶", RoomRailCell(kPageStrip, 2, 3, 0.02f));
}

void BuildStats(Object* page, bool elite) {
    const Difficulty& difficulty = DifficultyOf(elite);
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // The page can be drawn without the game systems and then shows 0 sweeps used.
    const int sweeps = systems ? systems->ExpeditionDailySweepsUsed : 0;
    const std::string stats = format("Cấp: Cấp {0}\n", difficulty.Level) + "Người: 1-4 người\n" +
                              format("Lực: {0}\n", difficulty.Power) +
                              format("Thể chất: {0}/lần\n", difficulty.Stamina) +
                              format("Càn quét: {0} ({1}/{2})", sweeps, sweeps, MaxExpeditionDailySweeps);
    AddRoomLabel("RightBookStats", page, stats,
                 {.At = Anchors::Spans(kStatsColumn, {0.48f, 0.95f}),
                  .Size = 12,
                  .Ink = kPageInk,
                  .Align = Align::UpperLeft})
        ->setLineSpacing(1.16f);
}

// Without the game systems a tap has no effect at all, not even a sound.
void Sweep(const ExpeditionState& expedition) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems) return;
    const MapLevelRecord* map = MapLevelAt(RoomContext::Content(), BossMapOfStage(expedition.StageIndex));
    // Without a map record a fixed code is passed, so the sweep is still attempted.
    const Outcome swept = systems->Bosses().TrySweepExpeditionStage(
        map ? map->Code : "LEVEL10001", SelectedStage(expedition).DungeonTitle, expedition.Elite);
    // Success decides only the sound; the message is shown either way. Header and page are then
    // rebuilt, and the page reads the number of used sweeps again.
    PlayCue(swept ? &MobileSoundSynthesizer::PlayUiBuy : &MobileSoundSynthesizer::PlayUiClick);
    ShowToast(swept.Message);
    RefreshLobbyHeader();
    RebuildLobbyRightContent();
}

// The handlers hold the state by reference and so act on the stage and difficulty at the time of
// the click. They do not ask `MayChoose`, since none of them alters the choice: a member of a
// squad may use them as well as its leader.
void BuildButtons(Object* page, const ExpeditionState& expedition) {
    AddRoomButton("BtnExpCanQuet", page, "Càn quét",
                  {.At = Anchors::Spans(kStatsColumn, {0.33f, 0.46f}),
                   .Fill = ColGoldDark,
                   .Border = ColGold,
                   .Subject = format("{0} {1}", expedition.StageIndex, expedition.Elite)},
                  [&expedition] { Sweep(expedition); });
    AddRoomButton("BtnExpGioiThieu", page, "Giới thiệu", {.At = Anchors::Spans(kStatsColumn, {0.18f, 0.31f})},
                  [&expedition] {
                      PlayUiClick();
                      ShowToast(format("[{0} • {1}]: Phối hợp 1-4 chiến binh vượt 3 ải Quái & Đại Boss!",
                                       SelectedStage(expedition).DungeonTitle,
                                       DifficultyOf(expedition.Elite).Name));
                  });
    AddRoomButton("BtnExpQua", page, "Phần thưởng", {.At = Anchors::Spans(kStatsColumn, {0.03f, 0.16f})},
                  [&expedition] {
                      PlayUiClick();
                      const BossSkillDef& stage = SelectedStage(expedition);
                      ShowToast(format("Thưởng [{0}]: {1}, Hành Trình Viễn Chinh, Thép Xịn & Vàng (mở Tinh "
                                       "Thông tại Kho & Kỹ Năng)!",
                                       stage.DungeonTitle, stage.BookName));
                  });
}

} // namespace

int BossMapOfStage(int stageIndex) {
    const std::vector<int> maps = GetMapIndicesForCoreMode(RoomContext::Content(), GameMode::BossRaid);
    // Stages wrap around when there are fewer boss maps: with 3 maps, stage 4 gives `maps[1]`. The
    // empty case must be caught first, because a remainder by zero is undefined. A negative stage
    // is raised to 0 before the remainder, which is unsigned and would turn it into some unrelated
    // index.
    return maps.empty() ? -1 : maps[std::max(stageIndex, 0) % maps.size()];
}

// With boss maps 7, 9 and 12, map 9 gives stage 1 and an unlisted map 5 gives stage 0. This
// reverses `BossMapOfStage` only where that did not wrap: of 3 maps, stage 4 comes back as 1. With
// more boss maps than stages the result can lie past the last stage, which is why the book clamps
// it.
int StageOfBossMap(const std::vector<int>& bossMaps, int mapIndex) {
    const auto stage = std::ranges::find(bossMaps, mapIndex);
    return stage == bossMaps.end() ? 0 : static_cast<int>(stage - bossMaps.begin());
}

std::string SquadRoomName(std::string_view mapTitle) { return format("Viễn Chinh: {0}", mapTitle); }

// Outside the waiting room, or without a room or boss map, this does nothing, so handlers may call
// it unconditionally. It does not check who is the leader; the handlers have done so through
// `MayChoose`.
void SendSquadStage(const ExpeditionState& expedition) {
    LiveRoom* room = expedition.View == ExpeditionView::CoopRoom ? RoomContext::Room() : nullptr;
    const int map = BossMapOfStage(expedition.StageIndex);
    if (!room || map < 0) return;
    const std::string title = MapTitleOfIndex(RoomContext::Content(), map, kUnknownBossMapTitle);
    // The tier travels in `zombieSubMode`, where `IsEliteRaid` reads it back: elite sends 2, which
    // is above the normal 1. The room's name is built from the map's title, so both change
    // together with the stage.
    const RoomConfigUpdate stage{.roomName = SquadRoomName(title),
                                 .engineMode = GameMode::BossRaid,
                                 .zombieSubMode = ExpeditionDifficultyTier(expedition.Elite),
                                 .mapIndex = map,
                                 .mapTitle = title};
    room->SendRoomSettingsAsync(stage);
}

// Reverses `SendSquadStage`. It changes the state alone; selecting the map for the battle and
// redrawing are left to the caller.
void TakeSquadStage(ExpeditionState& expedition, const CloudRoomDto& room) {
    expedition.StageIndex =
        StageOfBossMap(GetMapIndicesForCoreMode(RoomContext::Content(), GameMode::BossRaid), room.mapIndex);
    expedition.Elite = IsEliteRaid(room);
}

void BuildV532VienChinhParchmentBookWidget(Object* parent, ExpeditionState& expedition, const Anchors& at) {
    // Has to precede the drawing, because the handlers index the stages with this value and one
    // taken from a room may lie past the last stage. The corrected index is written back to the
    // shared state, not just used for display.
    expedition.StageIndex = std::clamp(expedition.StageIndex, 0, kBosses - 1);
    Object* holder = AddRoomArea("VienChinhMapBookHolder", parent, at);
    AddDifficultyTab(holder, expedition, false);
    AddDifficultyTab(holder, expedition, true);
    // Takes the width that the tabs leave, from 0.135 on. The page lies inside it, and the well,
    // stats and buttons are placed in fractions of the page, not of the holder.
    Object* frame = &AddCard("IronBookFrame", holder,
                             {.At = {0.135f, 0, 1, 1},
                              .Fill = {0.24f, 0.22f, 0.21f, 1},
                              .Outline = kBronze,
                              .Thickness = 1.6f})
                         ->object();
    Object* page = &AddCard("ParchmentPage", frame,
                            {.At = {0.018f, 0.022f, 0.982f, 0.978f}, .Fill = {0.95f, 0.86f, 0.66f, 1}})
                        ->object();
    BuildStageWell(page, expedition);
    BuildStats(page, expedition.Elite);
    BuildButtons(page, expedition);
}

} // namespace lumivex
