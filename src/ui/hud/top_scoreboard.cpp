/*
 * Shows the scores and remaining time of the running match at the top of the screen. Build makes
 * one root with three groups under it, each with its own glyph rows. SyncTopScoreboardForMode then
 * turns the groups on or off by mode and redraws the visible ones from the battle state on each
 * call. Numbers pass through DrawScore and DrawClock, which take their digits from two sheets that
 * the layouts share. Only the mode layout swaps its art after Build, and it remembers the last
 * mode and sub-mode to avoid repeating that.
 */
#include "ui/hud/top_scoreboard.h"

#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "content/data_manager.h"
#include "ui/hud/control_registry.h"
#include "ui/mode_icons.h"
#include "ui/sprites/hud_plates.h"
#include "ui/sprites/touch_controls.h"

#include <algorithm>
#include <array>
#include <cstdio>

namespace lumivex::hud {

namespace {

constexpr Color kLeading{1, 0.84f, 0.16f}, kPale{0.88f, 0.91f, 0.96f}, kHot{1, 0.16f, 0.12f};
// Four glyphs hold the 9999 that ShownScore allows. A clock needs five, as in 09:30, and a sixth
// from 100 minutes on.
constexpr int kScoreGlyphs = 4, kClockGlyphs = 6;
constexpr float kTeamScoreX = 118, kOccupierX = 142;
constexpr std::string_view kDefaultFrame = "ui/ingamef/skin_ingame_mod_bg01.tga";

SpriteRef Art(std::string_view name) {
    return ArchiveSprite(eng::format("ui/ingamef/skin_ingame_{0}.tga", name));
}

void AddDisc(std::string_view name, eng::Object* parent, glm::vec2 center, float diameter,
             const Color& color) {
    AddImage(name, parent, At(kCenter, center, glm::vec2(diameter)), color, GetFpsActionCircleSprite("cyan"));
}

struct ModeFrameArt {
    std::string_view Path;
    glm::vec2 Size;
};

// The size goes with the picture, so both have to change together. Modes without a case of their
// own share the default frame.
ModeFrameArt FrameArtOf(GameMode mode) {
    switch (mode) {
    case GameMode::Zombie:
        return {"ui/ingamef/skin_ingame_mod_bg02.tga", {420, 90}};
    case GameMode::FreeForAll:
        return {"ui/ingamef/skin_ingame_jianmie_bg01.tga", {352, 97}};
    case GameMode::BossRaid:
        return {"ui/ingamef/skin_ingame_pve_bg.tga", {244, 96}};
    default:
        return {kDefaultFrame, {340, 102}};
    }
}

// Read in two places: DrawModeLayout puts the digits here, and ApplyModeArt takes the y for the
// clock icon, which keeps the two level.
glm::vec2 ClockCenterOf(GameMode mode) {
    return mode == GameMode::Zombie ? glm::vec2(18, -18) : glm::vec2(21, -24);
}

// Keeps a score within its four glyphs: -3 shows as 0 and 12000 as 9999. The callers compare the
// clamped values, so two scores above 9999 count as a tie.
int ShownScore(int score) { return std::clamp(score, 0, 9999); }

} // namespace

void TopScoreboard::Build(eng::Object& panel, HudControlRegistry& controls) {
    _root = ObjectOf(
        AddImage("TopScoreboard", &panel, At(kTopCenter, {0, -4}, {440, 114}, kTopCenter), kInvisible));
    controls.RegisterHudControl("topscore", _root->rectangle());
    BuildModeLayout();
    BuildTeamLayout();
    BuildDominationLayout();
}

void TopScoreboard::BuildModeLayout() {
    eng::Object* root = _modeRoot = AddGroup("TopScoreModBg", _root);
    _modeFrame = ArchiveIcon(AddHudIcon("ModBgFrame", root, CenteredBox(0, -2, 340, 102), nullptr));
    _modeFrame.Set(kDefaultFrame);
    _modeCrest = AddHudIcon("ModCrest", root, CenteredBox(0, 19, 64, 50), Art("duobao"));
    _modeClockIcon = AddHudIcon("ModTimeLbl", root, CenteredBox(-24, -24, 42, 18), Art("timeicon_bg"));
    _modeTimer.CreateBitmapGlyphPool(root, "ModTimG", kClockGlyphs);
    _modeLeft.CreateBitmapGlyphPool(root, "RedScG", kScoreGlyphs);
    _modeRight.CreateBitmapGlyphPool(root, "BlueScG", kScoreGlyphs);
}

void TopScoreboard::BuildTeamLayout() {
    constexpr Color kRim{0.86f, 0.9f, 0.96f, 0.95f};
    eng::Object* root = _teamRoot = AddGroup("TopScoreTdm", _root);
    // The fill is 6 units smaller than the rim disc, so a ring 3 units wide remains around it.
    AddDisc("TdmDomeRim", root, {0, 12}, 82, kRim);
    AddDisc("TdmDomeFill", root, {0, 12}, 76, {0.08f, 0.09f, 0.12f, 0.99f});
    Outlined(AddHudCard("TdmBridge", root, CenteredBox(0, -2, 176, 42), {0.09f, 0.11f, 0.14f, 0.98f}), kRim,
             2);
    AddHudIcon("TdmSwords", root, CenteredBox(0, 24, 64, 50), Art("tuanzhan"));
    // Falls back to a medallion for the same side when the archive lacks the picture.
    const auto medallion = [](std::string_view name, bool blue) {
        const SpriteRef art = Art(name);
        return art ? art : GetPcCircularScoreMedallionSprite(blue);
    };
    AddHudIcon("TdmRedBg", root, CenteredBox(-kTeamScoreX, -2, 96, 96), medallion("redbg01", false));
    AddHudIcon("TdmBlueBg", root, CenteredBox(kTeamScoreX, -2, 96, 96), medallion("bluebg01", true));
    _teamTimer.CreateBitmapGlyphPool(root, "TdmTimG", kClockGlyphs);
    _teamRed.CreateBitmapGlyphPool(root, "TdmRedG", kScoreGlyphs);
    _teamBlue.CreateBitmapGlyphPool(root, "TdmBlueG", kScoreGlyphs);
}

void TopScoreboard::BuildDominationLayout() {
    using Fill = eng::Image::Fill;
    eng::Object* root = _dominationRoot = AddGroup("TopScoreOccupy", _root);
    AddHudIcon("OccTrack", root, CenteredBox(0, -2, 336, 47), Art("zhandianbg"));
    // Red fills from the left and blue from the right, so both bars grow towards the centre. The
    // half fill lasts only until the first DrawDominationLayout.
    const auto addRow = [&](std::string_view name, float x, std::string_view art, Fill direction) {
        ImageRef row =
            AddFill(name, root, CenteredBox(x, -2, 118, 30), {.Direction = direction, .Amount = 0.5f});
        SetIcon(row, Art(art));
        return row;
    };
    _redOccupier.Row = addRow("OccRedRow", -72, "timebg_redrow01", Fill::FromLeft);
    _blueOccupier.Row = addRow("OccBlueRow", 72, "timebg_bluerow01", Fill::FromRight);
    AddHudIcon("OccCenterBg", root, CenteredBox(0, 0, 132, 73), Art("zhandianbg01"));
    AddHudIcon("OccCenterPin", root, CenteredBox(0, 16, 64, 50), Art("zhandian"));
    AddHudIcon("OccCenterTimLbl", root, CenteredBox(-22, -20, 38, 16), Art("timeicon_bg"));
    _dominationTimer.CreateBitmapGlyphPool(root, "OccCTimG", kClockGlyphs);

    // Sprite names are built from the side: Red gives timebg_red for the pill and
    // timebg_redicon_01 for the pin, and Art adds the folder, prefix and extension.
    const auto addDome = [&](Occupier& occupier, const std::string& side, float x) {
        const std::string name = "Occ" + side, art = "timebg_" + eng::lower(side);
        AddDisc(name + "DomeRim", root, {x, 4}, 92, {0.84f, 0.88f, 0.94f, 0.95f});
        AddDisc(name + "DomeDark", root, {x, 4}, 86, {0.1f, 0.12f, 0.15f, 0.96f});
        occupier.Glow = AddHudIcon(name + "Glow", root, CenteredBox(x, 4, 90, 90), Art("timebg_light"));
        AddHudIcon(name + "Pin", root, CenteredBox(x, 4, 86, 86), Art(art + "icon_01"));
        AddHudIcon(name + "Pill", root, CenteredBox(x, -34, 94, 34), Art(art));
    };
    addDome(_redOccupier, "Red", -kOccupierX);
    _redOccupier.Timer.CreateBitmapGlyphPool(root, "OccRTimG", kClockGlyphs);
    addDome(_blueOccupier, "Blue", kOccupierX);
    _blueOccupier.Timer.CreateBitmapGlyphPool(root, "OccBTimG", kClockGlyphs);
}

void TopScoreboard::SyncTopScoreboardForMode(const Frame& frame) {
    // A boss setup counts as BossRaid whatever mode is selected.
    const GameMode mode =
        IsBossMode(*frame.State.Setup) ? GameMode::BossRaid : frame.State.Setup->SelectedGameMode;
    _teamRoot->setActive(!frame.InPark && mode == GameMode::TeamBattle);
    _dominationRoot->setActive(!frame.InPark && mode == GameMode::Domination);
    // Depends on the order of the enumerators: a mode before CaptureTheFlag shows nothing unless
    // it is one of the two above.
    _modeRoot->setActive(!frame.InPark && mode >= GameMode::CaptureTheFlag);
    if (_teamRoot->active()) DrawTeamLayout(frame.State);
    if (_dominationRoot->active()) DrawDominationLayout(frame.State);
    if (_modeRoot->active()) DrawModeLayout(frame.State, mode);
}

void TopScoreboard::DrawScore(GlyphRow& row, int score, glm::vec2 center, const Color& tint, bool twoDigits) {
    // With twoDigits 7 becomes 07, while 12 stays as it is. A negative score would come out as
    // 0-3, so callers that pad clamp it with ShownScore first.
    const std::string text = twoDigits && score < 10 ? "0" + std::to_string(score) : std::to_string(score);
    row.SetBitmapGlyphRow(text, _scoreDigits, {center, {22, 29}, 19}, tint);
}

void TopScoreboard::DrawClock(GlyphRow& row, float seconds, const GlyphLayout& layout, const Color& tint) {
    // Rounding up keeps the clock above 00:00 until the time has really run out: 0.4 seconds show
    // as 00:01 and 59.2 as 01:00. Negative times show as 00:00.
    const int whole = std::max(Ceiling(seconds), 0);
    std::array<char, 16> text{};
    std::snprintf(text.data(), text.size(), "%02d:%02d", whole / 60, whole % 60);
    row.SetBitmapGlyphRow(text.data(), _clockDigits, layout, tint);
}

void TopScoreboard::DrawTeamLayout(const BattleState& state) {
    const int blue = ShownScore(state.Match->ScoreBlue), red = ShownScore(state.Match->ScoreRed);
    // Both comparisons are strict, so neither side is highlighted at a tie.
    DrawScore(_teamRed, red, {-kTeamScoreX, -2}, red > blue ? kLeading : kPale);
    DrawScore(_teamBlue, blue, {kTeamScoreX, -2}, blue > red ? kLeading : kPale);
    DrawClock(_teamTimer, state.Match->MatchTimeRemaining, {{0, -2}, {15, 20}, 13.5f});
}

void TopScoreboard::DrawDominationLayout(const BattleState& state) {
    const DominationGoal& goal = state.Goals->Domination;
    DrawClock(_dominationTimer, state.Match->MatchTimeRemaining, {{18, -20}, {10.5f, 14}, 9.5f});
    const auto draw = [&](Occupier& occupier, float x, float fill, float seconds, bool holds) {
        occupier.Row->setFillAmount(fill);
        Show(occupier.Glow, holds);
        DrawClock(occupier.Timer, seconds, {{x, -34}, {13, 17}, 11.5f}, holds ? kHot : kWhite);
    };
    // Red stands for the opponents and blue for the local side. When neither owns the goal, both
    // glows are hidden and both clocks are white.
    draw(_redOccupier, -kOccupierX, goal.DomRedBarFill01, goal.DomRedRemainingSeconds,
         goal.DomOwnerTeam == GoalOwner::Opponents);
    draw(_blueOccupier, kOccupierX, goal.DomBlueBarFill01, goal.DomBlueRemainingSeconds,
         goal.DomOwnerTeam == GoalOwner::Local);
}

void TopScoreboard::ApplyModeArt(GameMode mode, int zombieSubMode) {
    // Called on every draw, so the art is looked up only when the pair changes. _modeArt starts
    // empty, which lets the first call through.
    if (_modeArt == std::pair(mode, zombieSubMode)) return;
    _modeArt = {mode, zombieSubMode};
    const ModeFrameArt art = FrameArtOf(mode);
    _modeFrame.Set(art.Path, kDefaultFrame);
    _modeFrame.Widget().rectangle().setSizeDelta(art.Size);
    Show(_modeCrest, mode != GameMode::Zombie);
    SetIcon(_modeCrest, ResolveCoreModeIconSprite(LumivexDataManager::Instance(), mode, zombieSubMode));
    _modeCrest->rectangle().setAnchoredPosition({0, mode == GameMode::BossRaid ? 14 : 19});
    _modeClockIcon->rectangle().setAnchoredPosition({-24, ClockCenterOf(mode).y});
}

void TopScoreboard::DrawModeLayout(const BattleState& state, GameMode mode) {
    ApplyModeArt(mode, state.Setup->SelectedZombieSubMode);
    const int blue = ShownScore(state.Match->ScoreBlue), red = ShownScore(state.Match->ScoreRed);
    if (mode == GameMode::Zombie) {
        // Here the left row takes ScoreBlue and the right one ScoreRed, the reverse of the team
        // layout, and the colours are fixed instead of marking the leader.
        DrawScore(_modeLeft, blue, {-96, 6}, kLeading);
        DrawScore(_modeRight, red, {96, 6}, kWhite);
    } else if (mode == GameMode::BossRaid) {
        // The left row is not used for a boss. The empty text clears digits that an earlier mode
        // may have left in it.
        _modeLeft.SetBitmapGlyphRow({}, _scoreDigits, {}, kWhite);
        DrawScore(_modeRight, state.Goals->Boss.BossCurrentStage, {78, -2}, kLeading);
    } else {
        const float x = mode == GameMode::FreeForAll ? 122 : 119;
        const bool twoDigits = mode == GameMode::CaptureTheFlag || mode == GameMode::Treasure;
        DrawScore(_modeLeft, red, {-x, -2}, red > blue ? kLeading : kWhite, twoDigits);
        DrawScore(_modeRight, blue, {x, -2}, blue > red ? kLeading : kWhite, twoDigits);
    }
    DrawClock(_modeTimer, state.Match->MatchTimeRemaining, {ClockCenterOf(mode), {11, 14.5f}, 10});
}

} // namespace lumivex::hud
