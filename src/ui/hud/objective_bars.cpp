/*
 * Shows the goals of the flag, treasure and boss modes, along with a button and a progress bar for
 * acting on them. Build creates all the widgets hidden and has to run before any update. Each
 * update first decides from the battle state whether its part is visible and returns early if not,
 * so texts, colours and fills are worked out only for what is on screen. The flag strip, treasure
 * line and boss bar depend on the game mode, while the button and the progress bar follow the
 * objective prompt alone. The button is the one way back into the battle, as it asks the mode's
 * rules to interact.
 */
#include "ui/hud/objective_bars.h"

#include "battle/battle_controller.h"
#include "battle/modes/modes_facade.h"
#include "battle/modes/objectives.h"
#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/state/mode_goals.h"
#include "ui/hud/touch_widgets.h"
#include "ui/palette.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/lists.h"

#include <algorithm>

namespace lumivex::hud {

using eng::Align;

namespace {

// Letter i names pole i, so the string has to be at least as long as the row of pole cells.
constexpr std::string_view kPoleLetters = "ABCD";
/// At the foot of the match clock, whose height doesn't follow that of the screen.
constexpr float kBelowClock = -98;

/// A dark capsule, or the archive's frame where there is one.
ObjectRef AddHiddenBar(std::string_view name, eng::Object& panel, const Placement& placement,
                       std::string_view framePath = {}, const Color& capsuleTint = kWhite) {
    // The tint reaches only the capsule; a frame from the archive is drawn in its own colours.
    const SpriteRef frame = ArchiveSprite(framePath);
    const ImageRef bar = frame ? AddImage(name, &panel, placement, kWhite, frame)
                               : AddSliced(name, &panel, placement, capsuleTint,
                                           GetOmbreCapsuleSprite(OmbreTheme::DarkTrack, false));
    return ObjectOf(Hidden(Blocking(bar)));
}

/// It stays hidden, since the top scoreboard shows the state of the zone.
void BuildDominationBar(eng::Object& panel) {
    const ObjectRef bar = AddHiddenBar("DomBar", panel, {0.36f, 0.835f, 0.64f, 0.875f});
    Blocking(AddImage("DomFill", bar, {0.01f, 0.14f, 0.5f, 0.86f}, ColCyan, Get3DCylindricalBarSprite()));
    AddText("DomTxt", bar, {}, "TRUNG LẬP 50%", {.Size = 12});
}

// The place depends on the count as well as the index, so cells have to be placed again whenever
// the number of shown poles changes.
Placement PoleCellPlacement(int index, int count) {
    float left = 0, right = 0;
    GetSymmetricalRailAnchors(index, count, 0.05f, 0.95f, 0.02f, left, right);
    return {left, 0.06f, right, 0.94f};
}

// The text is a view of a string literal, so it stays valid after the pole it describes has
// changed.
struct PoleStatus {
    std::string_view Text;
    Color Tint;
};

// The order of the checks matters: a contested zone hides who owns the pole, and only an owned
// pole can get the star for a flag at the top. A null pole reads as waiting, which differs from a
// pole that nobody owns.
PoleStatus StatusOf(const CtfFlagpoleState* pole) {
    if (!pole) return {"Chờ", kWhite};
    if (pole->IsContestedInZone) return {"Tranh!", ColGold};
    if (pole->OwnerTeam == GoalOwner::Local) return {pole->IsHoistedTop ? "Xanh★" : "Xanh", ColCyan};
    if (pole->OwnerTeam == GoalOwner::Opponents)
        return {pole->IsHoistedTop ? "Đỏ★" : "Đỏ", {1, 0.56f, 0.56f}};
    return {"Trống", kWhite};
}

// Any owner other than Nobody and Local gets the red flag.
void ShowFlagOf(ArchiveIcon& icon, GoalOwner owner) {
    if (owner == GoalOwner::Nobody)
        icon.Set("ui/ingamef/skin_ingame_title02_huiqi.tga", "ui/ingamef/skin_ingame_icon_toumingqi.tga");
    else if (owner == GoalOwner::Local)
        icon.Set("ui/ingamef/skin_ingame_title02_blueqi.tga", "ui/ingamef/skin_ingame_icon_blueqi.tga");
    else
        icon.Set("ui/ingamef/skin_ingame_title02_redqi.tga", "ui/ingamef/skin_ingame_icon_redqi.tga");
}

// The tutorial battle shows neither the flag strip nor the treasure line, even if its selected
// mode is one of theirs.
bool IsPlaying(const BattleState& state, GameMode mode) {
    return state.Setup->SelectedGameMode == mode && !state.Match->IsNoviceTutorialBattle;
}

} // namespace

void ObjectiveBars::Build(eng::Object& panel) {
    BuildDominationBar(panel);
    BuildFlagStrip(panel);
    BuildTreasureLine(panel);
    BuildInteractButton(panel);
    BuildChannelBar(panel);
    BuildBossBar(panel);
}

void ObjectiveBars::BuildFlagStrip(eng::Object& panel) {
    _flagStrip = AddHiddenBar("CtfFlagStrip", panel, At(kTopCenter, {0, -104}, {224, 32}, kTopCenter),
                              "ui/ingamef/skin_ingame_mod_duoqibg.tga");
    // The cells are first laid out as for four poles. UpdateFlagStrip spreads them again for the
    // number in play.
    for (int i = 0; i < std::ssize(_poles); ++i) {
        PoleCell& cell = _poles[i];
        cell.Root = ObjectOf(Blocking(
            AddImage(eng::format("CtfPole_{0}", i), _flagStrip, PoleCellPlacement(i, 4), kInvisible)));
        cell.Flag = ArchiveIcon(AddHudIcon("FlagIc", cell.Root, {0.04f, 0.06f, 0.42f, 0.94f}, nullptr));
        ShowFlagOf(cell.Flag, GoalOwner::Nobody);
        cell.Status = AddText("FlagTxt", cell.Root, {0.44f, 0.04f, 0.98f, 0.96f}, kPoleLetters.substr(i, 1),
                              {.Size = 10, .Align = Align::MiddleLeft, .FitMin = 8, .FitMax = 11});
        cell.Status.Widget().setWraps(false);
    }
}

void ObjectiveBars::BuildTreasureLine(eng::Object& panel) {
    _treasureBar =
        AddHiddenBar("TreasureStatusBar", panel, At(kTopCenter, {0, kBelowClock}, {450, 43}, kTopCenter));
    AddHudIcon("ChestIc", _treasureBar, {0.03f, 0.12f, 0.14f, 0.88f}, ArchiveSprite(kChestIconPath));
    _treasureText =
        AddText("ChestTxt", _treasureBar, {0.15f, 0.08f, 0.96f, 0.92f}, "RƯƠNG KHO BÁU Ở GIỮA BẢN ĐỒ",
                {.Size = 12, .Tint = InkGold, .FitMin = 9, .FitMax = 12});
}

void ObjectiveBars::BuildInteractButton(eng::Object& panel) {
    // The battle is looked up at the moment of the tap instead of being captured. The button can
    // thus outlast a battle, and a tap without one does nothing.
    const GlossyButton made = AddGlossyButton("ObjInteractBtn", &panel, {0.505f, 0.312f, 0.698f, 0.372f},
                                              {ColGoldDark, ColGold, "ĐEO RƯƠNG [E]", 14}, [] {
                                                  if (auto* battle = LumivexBattleController::Instance())
                                                      battle->Modes().Rules().RequestObjectiveInteract();
                                              });
    AttachHudTapDragGuard(made.Button);
    // The button's own label stays hidden, because the key, the icon and a separate text share its
    // face.
    Show(made.Label, false);
    _interactButton = ObjectOf(made.Button);
    _interactKey = AddHudIcon("KeyE", _interactButton, {0.04f, 0.14f, 0.19f, 0.86f},
                              ArchiveSprite("ui/ingamef/skin_ingame_e.tga"));
    _interactIcon = ArchiveIcon(AddHudIcon("ObjIc", _interactButton, {0.2f, 0.14f, 0.34f, 0.86f}, nullptr));
    _interactIcon.Set(kChestIconPath);
    _interactText = AddText("ObjLbl", _interactButton, {0.35f, 0.08f, 0.96f, 0.92f}, "ĐEO RƯƠNG",
                            {.Size = 13, .Tint = {0.18f, 0.08f, 0.02f}, .FitMin = 10, .FitMax = 14});
    _interactButton->setActive(false);
}

void ObjectiveBars::BuildChannelBar(eng::Object& panel) {
    // It ends before the wing button on every screen.
    _channelBar = AddHiddenBar("ObjChannelBar", panel, {0.498f, 0.382f, 0.705f, 0.424f},
                               "ui/ingamef/skin_ingame_progress_bg.tga", {0.05f, 0.1f, 0.22f, 0.92f});
    const SpriteRef art = ArchiveSprite("ui/ingamef/skin_ingame_progress.tga");
    // The fill starts empty. Its tint holds only until UpdateChannelBar first shows the bar, as
    // that colours it by the state of the zone.
    _channelFill = Blocking(AddFill(
        "ObjChannelFill", _channelBar, {0.03f, 0.18f, 0.97f, 0.82f},
        {.Tint = art ? kWhite : ColGold, .Sprite = art ? art : Get3DCylindricalBarSprite(), .Amount = 0}));
    _channelText = AddText("ObjChannelTxt", _channelBar, {}, "ĐANG KÉO CỜ...", {.Size = 12});
}

void ObjectiveBars::BuildBossBar(eng::Object& panel) {
    _bossBar = AddHiddenBar("BossBar", panel, At(kTopCenter, {0, kBelowClock}, {574, 41}, kTopCenter));
    AddHudIcon("BossPortrait", _bossBar, {0.014f, 0.1f, 0.088f, 0.9f},
               TrimmedArchiveSprite("ui/ingamef/skin_ingame_boss01_lv1_normal.tga"));
    eng::Object* well = ObjectOf(Blocking(
        AddHudCard("BossHpWell", _bossBar, {0.095f, 0.16f, 0.985f, 0.84f}, {0.06f, 0.08f, 0.16f, 0.92f})));
    _bossFill = Blocking(AddFill("BossFill", well, {0.008f, 0.1f, 0.992f, 0.9f},
                                 {.Tint = {1, 0.3f, 0.24f}, .Sprite = Get3DCylindricalBarSprite()}));
    _bossName = AddText("BossNm", well, {}, "BOSS", {.Size = 14});
}

void ObjectiveBars::UpdateBossBar(const Frame& frame) {
    const BossGoal& boss = frame.State.Goals->Boss;
    // Both conditions count: a ratio of 0 hides the bar in a boss mode, and a ratio left above 0
    // shows nothing in any other mode.
    _bossBar->setActive(boss.ActiveBossHpRatio > 0 && IsBossMode(*frame.State.Setup));
    if (!_bossBar->active()) return;
    // The scope hides the match clock. Above its lens there is just room for a smaller bar.
    _bossBar->rectangle()->setAnchoredPosition({0, frame.Scoped ? -2 : kBelowClock});
    // At 0.74 the bar of 574 by 41 takes up about 425 by 30.
    SetScale(*_bossBar, frame.Scoped ? 0.74f : 1);
    _bossFill->setFillAmount(boss.ActiveBossHpRatio);
    // The search through the name runs only when the name changes; its result is kept for the
    // updates in between.
    if (boss.ActiveBossName != _lastBossName) {
        _lastBossName = boss.ActiveBossName;
        _bossNameIncludesStage = eng::containsCaseless(_lastBossName, "Ải ");
    }
    // A name that already holds the stage is shown as it is. Any other gets it appended, so the
    // second of five stages adds "(Ải 2/5)".
    if (_bossNameIncludesStage)
        _bossName.Set(boss.ActiveBossName);
    else
        _bossName.Format("{0} (Ải {1}/{2})", boss.ActiveBossName, boss.BossCurrentStage, boss.BossMaxStages);
}

void ObjectiveBars::UpdateFlagStrip(const BattleState& state) {
    _flagStrip->setActive(IsPlaying(state, GameMode::CaptureTheFlag));
    if (!_flagStrip->active()) return;
    const auto& poles = state.Goals->Flags.CtfPoles;
    // While the battle has no poles yet, three waiting cells are shown. Otherwise the smaller of
    // the two sizes counts, so poles without a cell are left out and the index below stays within
    // both lists.
    const int shown = poles.empty() ? 3 : static_cast<int>(std::min(poles.size(), _poles.size()));
    for (int i = 0; i < std::ssize(_poles); ++i) {
        PoleCell& cell = _poles[i];
        cell.Root->setActive(i < shown);
        if (i >= shown) continue;
        Place(*cell.Root->rectangle(), PoleCellPlacement(i, shown));
        // Null for every cell while the list is empty, which gives the neutral flag and the
        // waiting text.
        const CtfFlagpoleState* pole = poles.empty() ? nullptr : &poles[i];
        ShowFlagOf(cell.Flag, pole ? pole->OwnerTeam : GoalOwner::Nobody);
        const PoleStatus status = StatusOf(pole);
        // A pole of the local side with its flag at the top reads "A: Xanh★".
        cell.Status.Format("{0}: {1}", kPoleLetters.substr(i, 1), status.Text);
        cell.Status.SetColor(status.Tint);
    }
}

void ObjectiveBars::UpdateTreasureLine(const BattleState& state) {
    _treasureBar->setActive(IsPlaying(state, GameMode::Treasure));
    if (!_treasureBar->active()) return;
    const TreasureGoal& treasure = state.Goals->Treasure;
    const Untrusted carrier{treasure.TreasureCarrierDisplayName};
    // The player's own case has to come first. Otherwise the branch for the local team could take
    // it and announce the player by name like any teammate. Each branch sets the colour too,
    // because the label keeps the one from the previous update.
    if (treasure.PlayerCarryingTreasure) {
        _treasureText.Set("BẠN ĐANG ĐEO RƯƠNG! VỀ KHO ĐỘI XANH (+250)");
        _treasureText.SetColor(ColGold);
    } else if (treasure.TreasureCarrierTeam == GoalOwner::Local) {
        _treasureText.Format("{0} ĐANG ĐEO RƯƠNG ĐỘI XANH!", carrier);
        _treasureText.SetColor(ColCyan);
    } else if (treasure.TreasureCarrierTeam == GoalOwner::Opponents) {
        _treasureText.Format("{0} ĐANG ĐEO RƯƠNG ĐỊCH — CHẶN NGAY!", carrier);
        _treasureText.SetColor({1, 0.54f, 0.54f});
    } else {
        _treasureText.Set("RƯƠNG KHO BÁU ĐANG MỞ — ĐẾN GẦN BẤM [ĐEO RƯƠNG]");
        _treasureText.SetColor(kWhite);
    }
}

void ObjectiveBars::UpdateInteractButton(const BattleState& state) {
    const ObjectivePrompt& prompt = state.Goals->Prompt;
    // Once the player is channeling, the button gives way to the channel bar, which the same flag
    // switches on.
    _interactButton->setActive(prompt.CanPlayerInteractObjective && !prompt.IsPlayerChannelingObjective);
    if (!_interactButton->active()) return;
    _interactText.Set(prompt.ObjectiveInteractLabel);
    // Without a path the icon stays as last set, which at first is the chest from
    // BuildInteractButton.
    if (!prompt.ObjectiveInteractIconPath.empty()) _interactIcon.Set(prompt.ObjectiveInteractIconPath);
    // With the chest on the hero's back, the key casts a skill.
    Show(_interactKey, !state.Goals->Treasure.PlayerCarryingTreasure);
}

void ObjectiveBars::UpdateChannelBar(const BattleState& state) {
    const ObjectivePrompt& prompt = state.Goals->Prompt;
    // Two things share this bar: the player's own channeling and the state of a flag zone. When
    // both apply, the channeling supplies the text and the progress.
    _channelBar->setActive(prompt.IsPlayerChannelingObjective || prompt.HasActiveCtfZoneHudStatus);
    if (!_channelBar->active()) return;
    const int blue = prompt.ActiveCtfZoneBlueCount, red = prompt.ActiveCtfZoneRedCount;
    const float progress = prompt.IsPlayerChannelingObjective ? prompt.ObjectiveChannelProgress01
                                                              : prompt.ActiveCtfZoneProgress01;
    if (prompt.IsPlayerChannelingObjective) {
        _channelText.Set(prompt.ObjectiveChannelText);
    } else if (prompt.ActiveCtfZoneContested) {
        _channelText.Format("{0}: TRANH CHẤP ({1}:{2})", prompt.ActiveCtfZoneLabel, blue, red);
    } else {
        // With two blue and one red player and a progress of 0.4, the label is followed by "Xanh 2
        // : 1 Đỏ • 40%".
        _channelText.Format("{0}: Xanh {1} : {2} Đỏ • {3}%", prompt.ActiveCtfZoneLabel, blue, red,
                            eng::roundEven(progress * 100));
    }
    // A zone that the opponents own stays red even when blue outnumbers them there, and red
    // players in the majority turn it red whoever owns it. A contest overrides both with gold.
    // These are the zone's values even while the text and the progress come from the player's
    // channeling.
    const bool losing = prompt.ActiveCtfZoneOwnerTeam == GoalOwner::Opponents || red > blue;
    _channelFill->setFillAmount(progress);
    _channelFill->setColor(prompt.ActiveCtfZoneContested ? ColGold
                           : losing                      ? Color(0.96f, 0.3f, 0.24f)
                                                         : ColCyan);
}

} // namespace lumivex::hud
