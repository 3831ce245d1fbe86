/*
 * Draws a table of both teams' players over the fight while it is pinned or Tab is held.
 * BuildTabScoreboardOverlay must run first, since the other methods use the overlay it creates,
 * and it also makes a fixed pool of six rows per side. Update and SetPinned decide whether the
 * overlay is active. A refresh then has the score feed fill the Data of each side, from which
 * ApplyScoreboardPool fills or hides the pooled rows.
 */
#include "ui/hud/tab_scoreboard.h"

#include "battle/battle_controller.h"
#include "battle/feeds/feeds_facade.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "engine/input.h"
#include "models/item_icons.h"
#include "ui/palette.h"
#include "ui/routes/settings.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/widget_factory.h"

namespace lumivex::hud {

using eng::Align;

namespace {

/// Name, kills, deaths, assists and score lie between these fractions of a panel's width.
constexpr float kColumnEdges[] = {0.125f, 0.515f, 0.61f, 0.705f, 0.8f, 0.975f};
constexpr Color kOwnRow{0.914f, 0.737f, 0.161f, 0.96f}, kOtherRow{0.84f, 0.865f, 0.9f, 0.56f};
/// The fight shows through faintly. The texts and cards of the settlement would make the rows unreadable.
constexpr Color kDimOverFight{0.01f, 0.02f, 0.04f, 0.84f}, kDimOverSettlement{0.03f, 0.06f, 0.14f, 0.97f};

Placement Column(int index) { return {kColumnEdges[index], 0.06f, kColumnEdges[index + 1], 0.94f}; }

Label Shadowed(Label label, float alpha) {
    AddOutline(&label.Widget().object(), {0, 0, 0, alpha}, 1);
    return label;
}

ImageRef Square(ImageRef image) {
    image->object().add<eng::AspectFitter>();
    return image;
}

// When the shared picture is in the archive, every class gets the same face. Otherwise the class
// portrait is tried, and the class badge stands in when there is none.
SpriteRef PortraitOf(Occupation occupation) {
    if (SpriteRef shared = ArchiveSprite("ui/skinf/skin_login_cat.tga")) return shared;
    const SpriteRef portrait = LoadOfficialClassPortraitSprite(occupation);
    return portrait ? portrait : LoadOfficialClassBadgeSprite(occupation);
}

} // namespace

void TabScoreboard::BuildTabScoreboardOverlay(eng::Object& panel) {
    const auto close = [this] { SetPinned(false); };
    const ImageRef dim = AddScreenDim("TabScoreboardOvl", panel, kDimOverFight);
    // The dim itself is the button, so a click beside the panels closes the board too. That only
    // unpins it: while Tab is held, the next Update shows it again.
    MakeButton(*dim, close, eng::Button::Transition::None);
    _overlay = ObjectOf(dim);
    BuildScoreboardTeamPanel(_red, false, 0.125f, 0.492f);
    BuildScoreboardTeamPanel(_blue, true, 0.508f, 0.875f);
    // Unpins before the modal opens, so that a pinned board does not stay up together with it.
    const auto report = [this] {
        SetPinned(false);
        OpenMatchReportAndVoteKickModal();
    };
    AddGlossyButton("OpenReportKickHdrBtn", _overlay, {0.34f, 0.145f, 0.58f, 0.2f},
                    {{0.28f, 0.11f, 0.12f, 0.9f}, ColGold, "⚑ Tố cáo Hack / Bỏ phiếu Kích (4/5)", 11}, report)
        .Label->setBestFit(8, 11);
    AddGlossyButton("CloseSbPill", _overlay, {0.59f, 0.145f, 0.72f, 0.2f},
                    {ColCardGlass, kWhite, "✕ Đóng Bảng Điểm", 11}, close);
}

void TabScoreboard::BuildScoreboardTeamPanel(Side& side, bool isBlue, float left, float right) {
    constexpr std::string_view kHeaders[] = {"Name", "K", "D", "A", "Score"};
    const ObjectRef column =
        AddGroup(isBlue ? "BlueSbPillColumn" : "RedSbPillColumn", _overlay, {left, 0.215f, right, 0.735f});
    const ImageRef pill =
        AddSliced("TeamHeaderPill", column, {0, 0.892f, 1, 0.996f}, kWhite,
                  GetOmbreCapsuleSprite(isBlue ? OmbreTheme::SkySapphire : OmbreTheme::RubyFlame, false));
    const ImageRef tint =
        AddHudCard("SolidTint", ObjectOf(pill), {},
                   isBlue ? Color(0.043f, 0.518f, 1, 0.97f) : Color(0.949f, 0.114f, 0.149f, 0.97f));
    for (int i = 0; i < std::ssize(kHeaders); ++i) {
        Shadowed(AddText(eng::format("Hdr_{0}", i), ObjectOf(tint), Column(i), kHeaders[i],
                         {.Size = 13, .Align = i == 0 ? Align::MiddleLeft : Align::MiddleCenter}),
                 0.45f);
    }
    for (int i = 0; i < std::ssize(side.Rows); ++i) side.Rows[i] = BuildRow(*column, i);
}

TabScoreboard::ScoreboardUiRow TabScoreboard::BuildRow(eng::Object& column, int index) {
    constexpr std::string_view kNumberNames[] = {"K", "D", "A", "Sc"};
    constexpr float kShadow = 0.55f;
    // Rows are 0.128 high and 0.144 apart, which leaves a gap of 0.016. The sixth, with index 5,
    // drops by 0.72 and spans 0.022 to 0.15, so a seventh would leave the column.
    const float drop = 0.144f * Number(index);
    ScoreboardUiRow row;
    row.Bg = Hidden(AddHudCard(eng::format("PillRow_{0}", index), &column,
                               {0, 0.742f - drop, 1, 0.87f - drop}, kOtherRow));
    eng::Object* root = ObjectOf(row.Bg);

    const SpriteRef disc = GetV48MinimapCircleMaskSprite();
    const ObjectRef holder = AddGroup("PortraitHolder", root, {0.012f, 0.06f, 0.122f, 0.94f});
    const ImageRef ring = Square(AddImage("PortRing", holder, {}, {0.95f, 0.78f, 0.34f, 0.98f}, disc));
    // The inset of 0.08 leaves the gold ring visible around the disc that masks the face.
    const ImageRef mask = AddImage("PortMask", ObjectOf(ring), Inset(0.08f), {0.96f, 0.93f, 0.84f}, disc);
    mask->object().add<eng::ShapeMask>(true);
    row.PortraitImg = AddHudIcon("AvatarFace", ObjectOf(mask), {}, nullptr);
    const ObjectRef badgeHolder = AddGroup("ClassBadgeHolder", root, {0.126f, 0.22f, 0.194f, 0.78f});
    row.ClassBadgeImg = Square(AddHudIcon("ClsBadge", badgeHolder, {}, nullptr));

    row.NameTxt = Shadowed(AddText("Nm", root, {0.2f, 0.06f, kColumnEdges[1], 0.94f}, "",
                                   {.Size = 13, .Align = Align::MiddleLeft, .FitMin = 9, .FitMax = 14}),
                           kShadow);
    for (int i = 0; i < std::ssize(row.Numbers); ++i) {
        row.Numbers[i] = Shadowed(
            AddText(kNumberNames[i], root, Column(i + 1), "0", {.Size = 15, .FitMin = 10, .FitMax = 16}),
            kShadow);
    }
    return row;
}

void TabScoreboard::SetPinned(bool pinned) {
    _pinned = pinned;
    _overlay->setActive(pinned);
    // Fills the rows at once, so that the board does not open with the values of its last showing.
    // Without a battle there is nothing to read, and the rows stay as they are.
    if (LumivexBattleController* battle = LumivexBattleController::Instance(); battle && pinned)
        RefreshTabScoreboardUi(*battle);
}

void TabScoreboard::Update(LumivexBattleController& battle) {
    _overlay->setActive(_pinned || eng::held(eng::Key::Tab));
    if (IsShown()) RefreshTabScoreboardUi(battle);
}

void TabScoreboard::RefreshTabScoreboardUi(LumivexBattleController& battle) {
    _overlay->get<eng::Image>()->setColor(battle.State().Match->IsMatchEnded ? kDimOverSettlement
                                                                             : kDimOverFight);
    // As in the rest of the HUD, the own side is blue, whichever base it started from.
    const bool swapped = IsLocalPlayerOnRedMapSide(battle.State());
    // On the red map side the two vectors trade places in the call. Only the players change
    // panels; the panels stay where they are.
    battle.Feeds().Scores().FillScoreboardRows(swapped ? _red.Data : _blue.Data,
                                               swapped ? _blue.Data : _red.Data);
    ApplyScoreboardPool(_red);
    ApplyScoreboardPool(_blue);
}

void TabScoreboard::ApplyScoreboardPool(Side& side) {
    for (std::size_t i = 0; i < side.Rows.size(); ++i) {
        ScoreboardUiRow& row = side.Rows[i];
        // With four players, rows 0 to 3 show and rows 4 and 5 are hidden. Players beyond the
        // sixth have no row and are left out.
        Show(row.Bg, i < side.Data.size());
        if (i >= side.Data.size()) continue;
        const ScoreboardRowData& player = side.Data[i];
        row.Bg->setColor(player.IsLocal ? kOwnRow : kOtherRow);
        // Sprites are looked up only when the class in this row changes. LastOcc starts empty, so
        // the first player always gets icons, and a row that was hidden keeps its icons for the
        // same class.
        if (row.LastOcc != player.Occupation) {
            row.LastOcc = player.Occupation;
            SetIcon(row.PortraitImg, PortraitOf(player.Occupation));
            SetIcon(row.ClassBadgeImg, LoadOfficialClassBadgeSprite(player.Occupation));
        }
        row.NameTxt.Format("{0}", Untrusted{player.Name});
        // The order must match the columns that BuildRow made and the headers above them.
        const int numbers[] = {player.Kills, player.Deaths, player.Assists, player.Score};
        for (std::size_t column = 0; column < row.Numbers.size(); ++column)
            row.Numbers[column].Format("{0}", numbers[column]);
    }
}

} // namespace lumivex::hud
