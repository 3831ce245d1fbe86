/*
 * Draws the leaderboard tab of the lobby: a strip of boards, a scrolling table, and a card with
 * the selected player's hero and weapons. A build may start a fetch but draws from the cached
 * scores at once; if the fetch brings other scores than those drawn, the tab is rebuilt. A tap
 * that changes the board, the row or the view stores the choice in the members and then calls
 * RebuildLobbyRightContent, which builds the tab anew from them. Widgets thus last for one build,
 * while the selection, the stage and the scroll position outlive it.
 */
#include "ui/lobby/ranking/ranking_tab.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "content/catalogs/card_catalog.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/weapon_title.h"
#include "engine/clock.h"
#include "engine/task.h"
#include "engine/text.h"
#include "engine/ui_layout.h"
#include "models/item_icons.h"
#include "net/cloud/online_leaderboard.h"
#include "net/cloud_service.h"
#include "net/network_manager.h"
#include "progression/growth/military_rank.h"
#include "progression/player_limits.h"
#include "progression/profiles/class_slots.h"
#include "progression/social/leaderboard.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/combat_power.h"
#include "ui/lobby/idle_rebuild.h"
#include "ui/lobby/ranking/rank_modal.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/depot.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/art_views.h"
#include "ui/widgets/builders.h"
#include "ui/widgets/cell_grid.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>
#include <string>

namespace lumivex {

using namespace eng;

namespace {

constexpr Color kFrameFill{0.09f, 0.1f, 0.12f, 0.88f}, kHeaderFill{0.24f, 0.18f, 0.11f, 0.94f};
constexpr TextInk kPaleInk = InkWhite.withAlpha(0.95f);
constexpr Anchors::Span kFrameRow{0.028f, 0.88f};

struct Board {
    std::string_view Label, MetricName;
    int LeaderboardEntryInfo::*Metric;
};
// The position in this array is the category number. The tab order, the number in the icon's file
// name and the category passed to the fetch follow from it, so moving a board changes all three.
constexpr std::array<Board, 4> kBoards{
    {{"BXH Chiến Lực", "Lực Chiến", &LeaderboardEntryInfo::BattleForce},
     {"BXH Chiến Công", "Chiến Công", &LeaderboardEntryInfo::HonorPoints},
     {"BXH Viễn Chinh", "Viễn Chinh", &LeaderboardEntryInfo::ExpeditionScore},
     {"BXH Quân Đoàn", "Cống Hiến", &LeaderboardEntryInfo::GuildContribution}}};

// A number outside the array gives the first board, so -1 and 4 both end at kBoards[0]. Category
// is public and can be set from elsewhere.
const Board& BoardOf(int category) {
    return kBoards[category >= 0 && category < std::ssize(kBoards) ? category : 0];
}

// Tiers count from 1, the ladder's index from 0. The clamp catches tiers outside the ladder: 0
// gives the first name, and with 20 ranks tier 25 gives index 19, the last. The ladder must hold
// at least one rank.
const std::string& RankName(int tier) {
    const std::vector<MilitaryRankInfo>& ladder = MilitaryRankLadder();
    return ladder[std::clamp(tier, 1, static_cast<int>(ladder.size())) - 1].Name;
}

std::string_view ClassName(const LeaderboardEntryInfo& row) { return OccNames[row.Occupation]; }

std::string Subtitle(const LeaderboardEntryInfo& row) {
    return format("{0} • {1} • {2}", ClassName(row), RankName(row.RankTier), literal(row.GuildName));
}

Object& AddMaskedFrame(std::string_view name, Object& parent, const Anchors& at, const Color& fill) {
    Object& frame = AddCard(name, &parent, {.At = at, .Fill = fill})->object();
    frame.add<RectangleMask>();
    return frame;
}

/// A flat strip that takes no touches.
void AddBar(std::string_view name, Object& parent, const Anchors& at, const Color& color) {
    // These strips lie on tappable rows, tabs and cells and would otherwise catch their taps.
    const Ref<Image> bar = CreateImage(name, &parent, color);
    bar->setTouchTarget(false);
    SetAnchors(bar, at);
}

// place counts from 1, since it selects kMedals[place - 1]. Places 1 to 3 get a medal; if its
// picture isn't found, the label takes over, so second place still shows as a gold #2. From place
// 4 on the label is pale.
void AddPlace(Object& row, int place) {
    constexpr std::array<std::string_view, 3> kMedals{
        "ui/skinf/skin_rank_1st.tga", "ui/skinf/skin_rank_2nd.tga", "ui/skinf/skin_rank_3rd.tga"};
    constexpr Anchors kArea{0.018f, 0.15f, 0.106f, 0.85f};
    const bool podium = place <= std::ssize(kMedals);
    if (const Ref<Sprite> medal = podium ? ArchiveSprite({kMedals[place - 1]}) : nullptr)
        AddIcon("Medal", &row, medal, kArea);
    else
        AddLabel("Place", &row, format("#{0}", place), {.At = kArea, .Ink = podium ? InkGold : kPaleInk});
}

// index counts from 0 and picks one of two alternating stripes; the place shown is index + 1. The
// face is returned so that BuildTable can attach the tap.
Image& BuildTableRow(Object& list, const LeaderboardEntryInfo& entry, int index, const Board& board,
                     bool selected) {
    const Color stripe =
        index % 2 == 0 ? Color{0.14f, 0.16f, 0.19f, 0.88f} : Color{0.11f, 0.13f, 0.16f, 0.82f};
    const Ref<Image> face =
        AddCard(format("RankRow_{0}", index), &list, {.Fill = selected ? ColCardActive : stripe});
    Object& row = face->object();
    row.add<RowHeight>(60.0f);
    if (selected) AddBar("SelectedStrip", row, {0, 0.1f, 0.009f, 0.9f}, ColGold);
    AddPlace(row, index + 1);
    AddIcon("RankIcon", &row, LoadRankInsignia(entry.RankTier), {0.114f, 0.15f, 0.182f, 0.85f});
    AddIcon("ClassBadge", &row, LoadOfficialClassBadgeSprite(entry.Occupation),
            {0.19f, 0.22f, 0.246f, 0.78f});
    AddLabel("Nm", &row, literal(entry.PlayerName),
             {.At = {0.258f, 0.5f, 0.7f, 0.92f},
              .Ink = selected ? InkGold : InkWhite,
              .Align = Align::MiddleLeft,
              .Fit = {10, 13}});
    AddLabel("Sub", &row, Subtitle(entry),
             {.At = {0.258f, 0.08f, 0.7f, 0.5f},
              .Size = 10,
              .Ink = InkWhite.withAlpha(0.92f),
              .Align = Align::MiddleLeft,
              .Fit = {8, 10}});
    AddLabel("Metric", &row, format("{0:N0}", entry.*board.Metric),
             {.At = {0.7f, 0.2f, 0.97f, 0.8f}, .Size = 15, .Ink = InkGold, .Align = Align::MiddleRight});
    return *face;
}

void BuildInspectionHeader(Object& card, const LeaderboardEntryInfo& row, int place) {
    constexpr Anchors::Span kUpper{0.5f, 0.95f}, kLower{0.06f, 0.5f};
    Object* header =
        &AddCard("InspectHdr", &card, {.At = {0.018f, 0.882f, 0.982f, 0.984f}, .Fill = kHeaderFill})
             ->object();
    AddIcon("RankIcon", header, LoadRankInsignia(row.RankTier), {0.016f, 0.1f, 0.086f, 0.9f});
    AddIcon("ClassBadge", header, LoadOfficialClassBadgeSprite(row.Occupation),
            {0.094f, 0.16f, 0.148f, 0.84f});
    AddLabel("InspectTitle", header, format("HẠNG #{0} • {1}", place, literal(row.PlayerName)),
             {.At = Anchors::Spans({0.16f, 0.7f}, kUpper),
              .Size = 14,
              .Ink = InkGold,
              .Align = Align::MiddleLeft,
              .Fit = {11, 14}});
    AddLabel("InspectSub", header, Subtitle(row),
             {.At = Anchors::Spans({0.16f, 0.66f}, kLower),
              .Size = 11,
              .Ink = InkWhite.withAlpha(0.95f),
              .Align = Align::MiddleLeft,
              .Fit = {8, 11}});
    AddLabel("InspectPower", header, format("Lực Chiến: {0:N0}", row.BattleForce),
             {.At = Anchors::Spans({0.7f, 0.976f}, kUpper),
              .Size = 14,
              .Ink = InkGold,
              .Align = Align::MiddleRight,
              .Fit = {10, 14}});
    AddLabel("InspectScores", header,
             format("C.Công: {0:N0} • V.Chinh: {1:N0}", row.HonorPoints, row.ExpeditionScore),
             {.At = Anchors::Spans({0.66f, 0.976f}, kLower),
              .Size = 10,
              .Ink = InkWhite.withAlpha(0.92f),
              .Align = Align::MiddleRight,
              .Fit = {8, 10}});
}

// The colour shows the level's band: red from 20, violet from 16 to 19, green below. A weapon at
// +17 is violet. BuildWeaponSlot calls this only for levels above 0.
void AddRefitBadge(Object& slot, int refit) {
    const Color fill = refit >= 20   ? Color{0.84f, 0.2f, 0.18f}
                       : refit >= 16 ? Color{0.54f, 0.22f, 0.82f}
                                     : Color{0.14f, 0.52f, 0.26f};
    Object& badge = AddCard("RefitBadge", &slot,
                            {.At = {1, 1, 1, 1}, .Fill = fill.withAlpha(0.94f), .TakesTouches = false})
                        ->object();
    // With all four anchors at 1, the box takes no size from the slot and hangs on its top right
    // corner. The pivot is the box's own top right corner, so it sits 6 units in from the right
    // and 4 down.
    Rectangle& box = *badge.rectangle();
    box.setPivot({1, 1});
    box.setSizeDelta({34, 17});
    box.setAnchoredPosition({-6, -4});
    AddLabel("Tx", &badge, format("+{0}", refit), {.Size = 10});
}

// Tries three sources in turn: the equipped instance if the row is the local player's, the first
// shop item that matches, and last a record filled in here. A local player with no instance in
// that slot goes on to the shop search.
void OpenWeaponDetails(const LobbyServices& game, const LeaderboardEntryInfo& row, int slot) {
    if (row.IsLocalPlayer) {
        if (const WeaponRef own = game.Player.Weapons().GetEquippedWeaponInstance(row.Occupation, slot))
            return OpenWeaponDetailTooltipModal(own.get(), nullptr);
    }
    // Players carry the path of a model, most records of the shop name its folder.
    const std::string& weapon = row.GetWeaponAtSlot(slot);
    const std::string folder = ExtractWeaponFolderToken(weapon);
    const std::vector<ShopItemRecord>& items = game.Content.Shop().ShopItems;
    // Either the same resource, ignoring case, or the same folder is a match. An empty folder is
    // left out of the comparison, as it would equal that of an item without one and pick an
    // unrelated weapon.
    const auto sold = std::ranges::find_if(items, [&](const ShopItemRecord& item) {
        return equalCaseless(item.Resource, weapon) || (!folder.empty() && item.FolderToken() == folder);
    });
    if (sold != items.end()) return OpenWeaponDetailTooltipModal(nullptr, &*sold);
    // For a weapon that the shop doesn't list, the details come from its path alone. The grade is
    // resolved by the same call as the slot's accent colour, so the two agree. The record lives
    // only until this function returns.
    ShopItemRecord unsold;
    unsold.Resource = weapon;
    unsold.DisplayName = ShortWeaponTitle(weapon);
    unsold.Grade = game.Content.Grades().ResolveItemAuthenticGrade(weapon, 3);
    unsold.ChestOnly = true;
    OpenWeaponDetailTooltipModal(nullptr, &unsold);
}

} // namespace

// Fetches if the last fetch began more than 25 seconds ago, and draws without waiting for it. A
// rebuild after 10 seconds uses the cache, one after 26 asks again. With kNeverFetched at -99, the
// first build is past the limit even at clock 0.
void RankingTab::BuildTab6RankAndLeaderboard(Object& panel) {
    constexpr double kFetchIntervalSeconds = 25;
    if (realSeconds() - _boardFetchedAt > kFetchIntervalSeconds) _ui.run(FetchBoard());
    if (const auto game = FindLobbyServices()) BuildPcRanking3DLeaderboardPanel(*game, panel);
}

// The time is noted before the wait, so that rebuilds during the request don't each start another.
// Without a signed-in service it isn't noted, and the next build tries again. The comparison runs
// after the wait, thus against what the latest build drew.
Routine RankingTab::FetchBoard() {
    LumivexCloudOnlineService* const cloud = SignedInCloud();
    if (!cloud) co_return;
    _boardFetchedAt = realSeconds();
    // A rebuild for the same scores would only start the hero's pose anew.
    if (co_await cloud->Ranking().FetchOnlineLeaderboardAsync(Category) != _drawnBoard)
        co_await RebuildTabWhenIdle(_ui, LobbyTab::Ranking);
}

// Hands the local player's present name, class, weapon, refit level, card and battle force to
// BuildLeaderboardEntries along with the category, so the own row is built from local data and not
// from the last fetch.
std::vector<LeaderboardEntryInfo> RankingTab::Rows(const LobbyServices& game) const {
    const Occupation occupation = game.Occupation();
    const int worn = game.WornCardIndex();
    const std::vector<AvatarCardRef>& cards = game.Content.Cards().AvatarCards;
    // A negative index means no card and gives Sid 0. It has to be tested first: converted to
    // size_t it would become huge and end as the last card. An index past the end does take the
    // last one, so 12 with 10 cards gives 9.
    const int cardSid =
        worn < 0 || cards.empty() ? 0 : cards[std::min<std::size_t>(worn, cards.size() - 1)]->Sid;
    const std::string& slotName = game.Player.Slots().GetSavedClassSlot(occupation).Name;
    return game.Player.Ranking().BuildLeaderboardEntries(
        Category, {.Name = ActiveCharacterName(slotName.empty() ? kDefaultPlayerName : slotName),
                   .Occupation = occupation,
                   .PrimaryWeapon = game.Showroom.Battle.State().Loadout->WeaponSlots[0].ModelId,
                   .RefitLevel = game.Player.Weapons().GetEffectiveVisualRefitLevel(occupation, 0),
                   .CardIndex = std::max(-1, worn),
                   .BattleForce = CombatPower(game.Player, occupation, cardSid)});
}

// The tabs are built before the check for rows, so another board can be chosen when this one is
// empty. The selection is settled before the table and the card, which both depend on it.
void RankingTab::BuildPcRanking3DLeaderboardPanel(const LobbyServices& game, Object& parent) {
    game.Showroom.Stage.ClearShowroomInspection(true);
    game.Player.PreviewRefitLevelOverride = -1;

    Object& backdrop = AddCard("RankBackdrop", &parent,
                               {.At = {0.002f, 0.004f, 0.998f, 0.996f}, .Fill = {0.08f, 0.09f, 0.11f, 0.99f}})
                           ->object();
    backdrop.add<ShapeMask>();
    CreateAspectCoverRawImage("RankBackdropArt", &backdrop, LoadV508UiSprite("ui_v511_bxh_panel_backdrop"),
                              kWhite.withAlpha(0.94f), 16 / 9.0f);
    BuildBoardTabs(parent);

    _drawnBoard = game.Player.Online->CachedLeaderboard;
    const std::vector<LeaderboardEntryInfo> rows = Rows(game);
    if (rows.empty()) return;
    // New scores change the order. The selection stays with its player, unless another row was asked for.
    if (SelectedEntryIdx == _inspectedRow && !_inspectedAccount.empty()) {
        // A player drawn at index 4 who has climbed two places is found at 2, and the selection
        // moves along. If the account is no longer listed, the old index stays.
        const auto player = std::ranges::find(rows, _inspectedAccount, &LeaderboardEntryInfo::Account);
        if (player != rows.end()) SelectedEntryIdx = static_cast<int>(player - rows.begin());
    }
    // The list may have become shorter: index 30 with 20 rows becomes 19. Row and account are then
    // stored together, because the next build takes an index that differs from _inspectedRow as a
    // new request and doesn't follow the account.
    SelectedEntryIdx = std::clamp(SelectedEntryIdx, 0, static_cast<int>(rows.size()) - 1);
    _inspectedRow = SelectedEntryIdx;
    _inspectedAccount = rows[SelectedEntryIdx].Account;
    BuildTable(parent, rows);

    const LeaderboardEntryInfo& inspected = rows[SelectedEntryIdx];
    Object& card =
        AddMaskedFrame("RankInspectCard", parent, Anchors::Spans({0.494f, 0.978f}, kFrameRow), kFrameFill);
    BuildInspectionHeader(card, inspected, SelectedEntryIdx + 1);
    BuildViewport(card, game, inspected);
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) BuildWeaponSlot(card, game, inspected, slot);
    BuildStageButtons(card);
}

void RankingTab::BuildBoardTabs(Object& parent) {
    AddCard("RankTopBar", &parent,
            {.At = {0.022f, 0.888f, 0.978f, 0.98f}, .Fill = {0.11f, 0.13f, 0.16f, 0.86f}});
    for (int i = 0; i < std::ssize(kBoards); ++i) {
        const bool active = i == Category;
        const Ref<Image> face =
            AddCard(format("RankBoard_{0}", i), &parent,
                    {.At = RailCell(i, kBoards.size(), {0.028f, 0.896f, 0.972f, 0.973f}, 0.012f),
                     .Fill = active ? Color{0.76f, 0.5f, 0.1f, 0.96f} : ColCardGlass});
        Object& tab = face->object();
        if (active) AddBar("ActiveBar", tab, {0.12f, 0.03f, 0.88f, 0.14f}, {1, 0.9f, 0.44f, 0.96f});
        // The file numbers start at 01, so board 0 loads icon01. Without a picture the label keeps
        // the default anchors and leaves no room for one.
        const Ref<Sprite> icon = ArchiveSprite({format("ui/skinf/skin_rank_icon{0:00}_normal.tga", i + 1)});
        if (icon) AddIcon("Icon", &tab, icon, {0.06f, 0.14f, 0.2f, 0.9f});
        AddLabel("Lbl", &tab, kBoards[i].Label,
                 {.At = icon ? Anchors{0.2f, 0, 0.96f, 1} : Anchors{},
                  .Size = 14,
                  .Ink = active ? InkWhite : kPaleInk,
                  .Fit = {10, 14}});
        MakeTappable(*face, [this, i] { SelectBoard(i); });
    }
}

// An _inspectedRow of -1 can't equal row 0, which keeps the next build from following the old
// board's player to his place on the new one. Resetting _boardFetchedAt makes that build fetch the
// new category at once. All this must come before the rebuild, which reads it.
void RankingTab::SelectBoard(int category) {
    PlayUiTab();
    Category = category;
    SelectedEntryIdx = 0;
    _inspectedRow = -1;
    _stage.ChooseView(true, 0);
    _tableScroll.Reset();
    _boardFetchedAt = kNeverFetched;
    RebuildLobbyRightContent();
}

// Both indices get the same row, so the rebuild follows the account even if the order has changed
// since the table was drawn. account may belong to the tapped widget's handler and is therefore
// copied before the rebuild removes that widget. The scroll position is left alone.
void RankingTab::SelectRow(int row, const std::string& account) {
    PlayUiClick();
    SelectedEntryIdx = _inspectedRow = row;
    _inspectedAccount = account;
    _stage.ChooseView(true, 0);
    RebuildLobbyRightContent();
}

void RankingTab::BuildTable(Object& parent, const std::vector<LeaderboardEntryInfo>& rows) {
    const Board& board = BoardOf(Category);
    Object& table =
        AddMaskedFrame("RankTable", parent, Anchors::Spans({0.022f, 0.482f}, kFrameRow), kFrameFill);
    Object* header =
        &AddCard("TableHdr", &table, {.At = {0.014f, 0.912f, 0.986f, 0.984f}, .Fill = kHeaderFill})->object();
    const auto addColumn = [&](std::string_view name, std::string_view text, Anchors::Span x, Align align) {
        AddLabel(name, header, text,
                 {.At = Anchors::Spans(x, {0, 1}), .Size = 11, .Ink = InkGold, .Align = align});
    };
    addColumn("ColPlace", "HẠNG", {0.01f, 0.12f}, Align::MiddleCenter);
    addColumn("ColPlayer", "CHIẾN BINH • HỆ • QUÂN ĐOÀN", {0.25f, 0.68f}, Align::MiddleLeft);
    addColumn("ColMetric", upper(board.MetricName), {0.68f, 0.97f}, Align::MiddleRight);

    const Ref<Object> list = CreateScrollVertical(&table, {0.014f, 0.114f, 0.986f, 0.9f}, 4);
    _tableScroll.Attach(*list);
    const int count = static_cast<int>(rows.size());
    for (int i = 0; i < count; ++i) {
        // The handler copies the account because rows belongs to the build and is gone when a tap
        // comes.
        MakeTappable(
            BuildTableRow(*list, rows[i], i, board, i == SelectedEntryIdx),
            [this, i, account = rows[i].Account] { SelectRow(i, account); }, Button::Transition::None);
    }

    // If no row is marked as local, the search ends at the row count, and the next step lowers
    // that to the last row: with 50 rows, 50 becomes 49 and the bar shows #50.
    const auto flagged =
        static_cast<int>(std::ranges::find_if(rows, &LeaderboardEntryInfo::IsLocalPlayer) - rows.begin());
    const int ownIdx = std::min(flagged, count - 1);
    const LeaderboardEntryInfo& own = rows[ownIdx];
    const Ref<Image> bar = AddCard(
        "OwnRankBar", &table, {.At = {0.014f, 0.014f, 0.986f, 0.1f}, .Fill = kHeaderFill.withAlpha(0.96f)});
    AddLabel(
        "OwnRank", &bar->object(),
        format("★ Hạng của bạn: #{0} • {1} ({2})", ownIdx + 1, literal(own.PlayerName), ClassName(own)),
        {.At = {0.03f, 0, 0.68f, 1}, .Size = 12, .Ink = InkGold, .Align = Align::MiddleLeft, .Fit = {9, 12}});
    AddLabel("OwnMetric", &bar->object(), format("{0}: {1:N0}", board.MetricName, own.*board.Metric),
             {.At = {0.69f, 0, 0.97f, 1}, .Size = 12, .Align = Align::MiddleRight, .Fit = {9, 12}});
    MakeTappable(*bar, [this, ownIdx, account = own.Account] { SelectRow(ownIdx, account); });
}

// The hero is refreshed before the stage's texture and last inspected weapon are read. The layers
// are added from back to front: hall, floor band, hero, caption.
void RankingTab::BuildViewport(Object& card, const LobbyServices& game, const LeaderboardEntryInfo& row) {
    constexpr float kMinLaidOutSide = 24, kDefaultAspect = 1.72f;
    Object& frame =
        AddMaskedFrame("Rank3DViewport", card, {0.018f, 0.246f, 0.982f, 0.868f}, {0.06f, 0.13f, 0.26f, 1});
    // A frame that was just created may have no size yet. If its shorter side is 24 or less, the
    // aspect is 1.72, which also keeps a height of 0 out of the division; 860 by 430 gives 2.
    const float width = frame.rectangle()->width(), height = frame.rectangle()->height();
    _stage.RefreshIsolatedRank3DHero(
        row, game.Content, std::min(width, height) > kMinLaidOutSide ? width / height : kDefaultAspect);

    if (const SpriteRef hall = LoadV508UiSprite("ui_v511_bxh_throne_hall_stage"))
        CreateAspectCoverRawImage("ThroneHall", &frame, hall, kWhite, 4 / 3.0f);
    else
        CreateAspectCoverRawImage("ThroneHall", &frame, resourceSprite("RivivOri/chibi_lobby_sky_v510"),
                                  {0.75f, 0.85f, 1, 0.92f});
    AddBar("FloorBand", frame, {0, 0, 1, 0.14f}, {0.02f, 0.06f, 0.14f, 0.42f});
    const Ref<Object> view = CreateFullscreenPanel("Rank3DImage", &frame);
    view->add<RawImage>(_stage.Texture().get());
    _stage.AttachIsolatedRankDragRotate(view);

    const RankStage::Inspected& held = _stage.LastInspected();
    // The throne's gilded foot lies right behind the caption.
    AddBar("CaptionBand", frame, {0, 0, 1, 0.11f}, {0.02f, 0.04f, 0.1f, 0.8f});
    AddLabel("StageCaption", &frame,
             _stage.ShowsThrone()
                 ? "Ngai Vàng " + RankName(row.RankTier) +
                       " • Kéo để xoay 3D • Chạm súng bên dưới để xem cầm súng"
                 : format("Đang Cầm Vũ Khí 3D: {0} (+{1}) • Chạm lần nữa xem chi tiết chỉ số",
                          literal(ShortWeaponTitle(held.Weapon)), held.Refit),
             {.At = {0.04f, 0, 0.96f, 0.11f}, .Size = 11, .Ink = InkWhite.withAlpha(0.96f), .Fit = {9, 11}});
}

// The first tap on a slot puts its weapon on the stage and rebuilds. The new cell has shown set,
// so a second tap opens the details instead.
void RankingTab::BuildWeaponSlot(Object& card, const LobbyServices& game, const LeaderboardEntryInfo& row,
                                 int slot) {
    constexpr std::array<std::string_view, kBattleWeaponSlots> kTags{"SÚNG CHÍNH", "VŨ KHÍ PHỤ", "CẬN CHIẾN"};
    const std::string& weapon = row.GetWeaponAtSlot(slot);
    const bool shown = !_stage.ShowsThrone() && slot == _stage.WeaponSlot();
    const Color accent =
        shown ? ColGold
              : ResolveAuthenticRarityColor(game.Content.Grades().ResolveItemAuthenticGrade(weapon, 3));

    const Ref<Image> face =
        AddCard(format("RankWeapon_{0}", slot), &card,
                {.At = RailCell(slot, kBattleWeaponSlots, {0.018f, 0.098f, 0.982f, 0.232f}, 0.014f),
                 .Fill = shown ? ColCardActive : Color{0.14f, 0.16f, 0.19f, 0.9f}});
    Object& cell = face->object();
    AddBar("Underline", cell, {0.08f, 0, 0.92f, 0.045f}, accent);
    AddIcon("Icon", &cell, ResolveWeaponIconSprite(weapon), {0.1f, 0.27f, 0.9f, 0.82f});
    AddLabel("Tag", &cell, kTags[slot],
             {.At = {0.04f, 0.68f, 0.7f, 0.95f},
              .Size = 9,
              .Ink = InkWhite.withAlpha(0.88f),
              .Align = Align::UpperLeft});
    AddLabel("Nm", &cell, literal(ShortWeaponTitle(weapon)),
             {.At = {0.05f, 0.05f, 0.95f, 0.28f}, .Size = 11, .Ink = GradientInk(accent), .Fit = {8, 11}});
    if (const int refit = row.GetRefitAtSlot(slot); refit > 0) AddRefitBadge(cell, refit);
    // row is captured as a copy, since the list it refers to ends with the build. shown is the
    // state this cell was drawn with.
    MakeTappable(*face, [this, game, row, slot, shown] {
        PlayCue(&MobileSoundSynthesizer::PlayUiEquip);
        if (shown) return OpenWeaponDetails(game, row, slot);
        _stage.ChooseView(false, slot);
        RebuildLobbyRightContent();
    });
}

// The turn buttons act on the stage directly, while the toggle also changes the caption and the
// slot highlights and so needs a rebuild. It passes the current weapon slot on, so leaving the
// throne brings back the weapon chosen last.
void RankingTab::BuildStageButtons(Object& card) {
    constexpr Anchors::Span kRow{0.018f, 0.084f};
    constexpr float kStepPixels = 48;
    const bool throne = _stage.ShowsThrone();
    AddButton("RankTurnLeft", &card, "<<",
              {.At = Anchors::Spans({0.018f, 0.145f}, kRow), .Fill = ColCardActive},
              [this] { _stage.RotateIsolatedRank3D(-kStepPixels); });
    AddButton("RankFaceFront", &card, "Đối Diện",
              {.At = Anchors::Spans({0.158f, 0.488f}, kRow), .Fill = ColCardActive, .Border = ColGold},
              [this] {
                  PlayUiClick();
                  _stage.SetIsolatedRank3DYaw(RankStage::kThroneYaw);
              });
    AddButton("RankToggleView", &card, throne ? "Xem Vũ Khí 3D" : "Ngồi Ngai Vàng",
              {.At = Anchors::Spans({0.502f, 0.842f}, kRow),
               .Fill = throne ? ColGoldDark : ColCardActive,
               .Border = throne ? ColGold : kWhite},
              [this, throne] {
                  PlayUiClick();
                  _stage.ChooseView(!throne, _stage.WeaponSlot());
                  RebuildLobbyRightContent();
              });
    AddButton("RankTurnRight", &card, ">>",
              {.At = Anchors::Spans({0.855f, 0.982f}, kRow), .Fill = ColCardActive},
              [this] { _stage.RotateIsolatedRank3D(kStepPixels); });
}

} // namespace lumivex
