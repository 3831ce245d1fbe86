/*
 * Builds the workshop panel in which one weapon is fed to another for refit exp, and carries out
 * the enhance. Each build works out a Forecast from the target, the chosen material and the
 * options, and the exp bar, pedestals and bulbs draw from it without changing the weapon. The
 * choice itself lives in the lobby's workshop state, apart from the luck option, which this object
 * holds. Taps change that state and the panel is then rebuilt from it, so a build must cope with
 * ids that no longer fit.
 */
#include "ui/lobby/workshop/enhance_machine.h"

#include "avatar/companions/refit_glow.h"
#include "engine/text.h"
#include "models/item_icons.h"
#include "progression/game_systems.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_refit.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/workshop/workshop_widgets.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/depot.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>

namespace lumivex {

using namespace eng;

namespace {

// Below 0 on purpose, since the build treats 0 and above as a level that is tried on.
constexpr int kNoPreview = -1;
constexpr Anchors::Span kColumnHeight{0.024f, 0.896f};

/// What an enhance would do with the present choice.
struct Forecast {
    // The real progress of the target; a level that is tried on never changes it.
    RefitBar Bar;
    int DisplayLevel = 0; ///< the real level, or the one that is tried on
    // Exp the chosen material and options would add; stays 0 at the highest level.
    int StagedExp = 0;
    // The level the weapon would have with the staged exp added to its own.
    int ReachedLevel = 0;
};

/// A weapon with refit progress is listed even when the rule will refuse it, so that the player learns why.
WeaponList MaterialCandidates(const Arsenal& arsenal, WeaponList weapons, const OwnedWeaponInstance& target) {
    // The list is passed by value, so the erase leaves the caller's class weapons whole for the
    // target grid.
    std::erase_if(weapons, [&](const WeaponRef& weapon) {
        // For a grade 4 target, an unequipped grade 3 weapon is spare. A grade 5 or an equipped
        // one is listed only if it has refit progress, and the target itself is never listed.
        const bool spare =
            !arsenal.IsWeaponEquippedAnywhere(weapon->InstanceId) && weapon->Grade <= target.Grade;
        return weapon->InstanceId == target.InstanceId || !(spare || HasRefitProgress(*weapon));
    });
    return weapons;
}

void BuildPreviewStrip(const LobbyServices& game, Object& panel) {
    constexpr std::array kLevels{kNoPreview, 10, 16, 20};
    constexpr int kCount = kLevels.size();
    for (int i = 0; i < kCount; ++i) {
        const int level = kLevels[i];
        // The services are copied into the handler, because the reference parameter need not live
        // until the tap.
        AddChoiceButton(
            format("Prev_{0}", i), &panel, level == kNoPreview ? "Thực Tế" : format("Thử +{0}", level),
            level == game.Player.PreviewRefitLevelOverride,
            {.At = RailCell(i, kCount, {0.016f, 0.848f, 0.984f, 0.898f}, 0.008f), .Size = 11}, [game, level] {
                // After a gesture the hero may stand without his weapon.
                game.Showroom.ChooseStandingPose();
                // Set before the panel is rebuilt, as the build reads it to choose the highlighted
                // button and the level to display.
                game.Player.PreviewRefitLevelOverride = level;
                game.Showroom.Stage.RefreshShowroomHero();
                PlayUiClick();
                RebuildLobbyRightContent();
            });
    }
}

void BuildExpBar(Object* machine, const Forecast& forecast) {
    constexpr float kLeft = 0.006f, kRight = 0.994f, kMinWidth = 0.015f;
    constexpr Anchors::Span kFillHeight{0.12f, 0.88f};
    const RefitBar& bar = forecast.Bar;
    const int staged = forecast.StagedExp;
    // A step below 1 counts as full, which also avoids a division by zero. With 30 of 120 exp the
    // fill is 0.25, and 60 staged exp raise the preview to 0.75.
    const auto fraction = [&](float exp) { return bar.StepExp < 1 ? 1 : clamp01(exp / Number(bar.StepExp)); };
    const float fill = fraction(Number(bar.ExpIntoLevel)),
                preview = fraction(Number(bar.ExpIntoLevel) + Number(staged));

    Object* track = AddDarkBox("ExpTrack", machine, {0.025f, 0.916f, 0.975f, 0.972f});
    // An empty bar gets no fill at all. Any progress shows at least a sliver, and the highest
    // level is drawn even with no exp into the step.
    if (bar.Level >= MaxRefitLevel || bar.ExpIntoLevel > 0)
        AddCard("ExpFill", track,
                {.At = Anchors::Spans({kLeft, std::max(kMinWidth, fill * kRight)}, kFillHeight),
                 .Fill = {0.95f, 0.72f, 0.18f, 0.96f}});
    if (staged <= 0) {
        AddLabel("ExpVal", track,
                 format("Kinh nghiệm cường hóa (+{0}):  {1} / {2}  ({3:0.#}%)", bar.Level, bar.ExpIntoLevel,
                        bar.StepExp, fill * 100),
                 {.Size = 11});
        return;
    }
    // Starts where the gold fill ends and is at least kMinWidth wide, so that a small gain can
    // still be seen. In the example of 0.25 and 0.75 it runs from 0.25 to about 0.746.
    AddCard("ExpPreviewFill", track,
            {.At = Anchors::Spans({std::max(kLeft, fill), std::max(fill + kMinWidth, preview * kRight)},
                                  kFillHeight),
             .Fill = {0.24f, 0.96f, 0.48f, 0.92f}});
    // The right-hand level is at least the next one: at +4 with too little exp to rise it still
    // reads +4 → +5. The percentage is the staged share of this step alone and is not capped, so
    // 300 exp on a step of 120 shows +250%.
    const Ref<Text> label =
        AddLabel("ExpVal", track,
                 format("Kinh nghiệm +{0} → +{1}:  {2} (+{3}) / {4}  (+{5:0.#}%)", bar.Level,
                        std::max(forecast.ReachedLevel, bar.Level + 1), bar.ExpIntoLevel, staged, bar.StepExp,
                        bar.StepExp < 1 ? 0 : Number(staged) * 100 / Number(bar.StepExp)),
                 {.Size = 11, .Ink = {0.62f, 1, 0.74f, 1}});
    // The light green text lies on the green fill.
    AddOutline(&label->object(), {0.02f, 0.1f, 0.05f, 0.95f}, 1.3f);
}

void BuildPedestals(WorkshopViewState& view, Object* forge, const WeaponRef& target,
                    const WeaponRef& material, int displayLevel) {
    constexpr int kFirstGlowingLevel = 10;
    constexpr Anchors::Span kHeight{0.625f, 0.895f};
    // Shows the displayed level, so a level that is tried on also changes the border: gold below
    // 10, the tier's accent from 10 on. The handler holds the WeaponRef itself and not just a raw
    // pointer.
    CreateSquareFittedWeaponPedestal(
        "UP01_TargetSlot", forge, target.get(),
        {.At = Anchors::Spans({0.05f, 0.41f}, kHeight),
         .Level = displayLevel,
         .Border = displayLevel < kFirstGlowingLevel ? ColGold : ResolveTierAccentColor(displayLevel)},
        [target] { OpenWeaponDetailTooltipModal(target.get(), nullptr); });
    AddLabel(
        "ForgeLink", forge, material ? "◀══" : "+",
        {.At = Anchors::Spans({0.41f, 0.59f}, kHeight), .Size = 18, .Ink = material ? InkGreen : InkGold})
        ->setWraps(false);
    // Built without a material too, with a null weapon and level 0, so that the slot keeps its
    // place.
    CreateSquareFittedWeaponPedestal("UP01_MatSlot", forge, material.get(),
                                     {.At = Anchors::Spans({0.59f, 0.95f}, kHeight),
                                      .Level = material ? material->RefitLevel : 0,
                                      .Border = ColCyan,
                                      .Selected = material != nullptr},
                                     [&view] {
                                         // The handler refers to the lobby's state and sees the id
                                         // as it is at the tap. With no material there is nothing
                                         // to take out or rebuild.
                                         if (view.MatInstId.empty()) return;
                                         view.RemoveMaterial();
                                         RebuildLobbyRightContent();
                                     });
}

void BuildLevelBulbs(Object* forge, const Forecast& forecast) {
    struct Look {
        Color Fill, Outline;
        TextInk Ink;
    };
    constexpr Look kLit{{0.96f, 0.72f, 0.16f, 0.96f}, ColGold, Color{0.16f, 0.08f, 0.02f}};
    constexpr Look kStaged{{0.24f, 0.92f, 0.46f, 0.92f}, ColRarityGreen, InkWhite};
    constexpr Look kDark{{0.14f, 0.16f, 0.2f, 0.92f}, {0.32f, 0.35f, 0.4f, 0.8f}, InkWhite};
    constexpr int kBulbs = 10;
    // Chosen by the real level: +10 still shows 1 to 10, and +11 moves on to 11 to 20. A level
    // that is tried on does not move the row, so +16 on a +3 weapon lights all ten bulbs.
    const int first = forecast.Bar.Level > kBulbs ? kBulbs + 1 : 1;
    for (int i = 0; i < kBulbs; ++i) {
        const int level = first + i;
        // The displayed level is tested first and wins over the staged one. With level 3 and a
        // reached level of 5, bulbs 1 to 3 are lit, 4 and 5 are green and the rest are dark.
        const Look& look = level <= forecast.DisplayLevel   ? kLit
                           : level <= forecast.ReachedLevel ? kStaged
                                                            : kDark;
        const Ref<Image> bulb = AddCard(format("Bulb_{0}", i), forge,
                                        {.At = RailCell(i, kBulbs, {0.04f, 0.53f, 0.96f, 0.602f}, 0.008f),
                                         .Fill = look.Fill,
                                         .Outline = look.Outline,
                                         .Thickness = 1,
                                         .TakesTouches = false});
        AddLabel("Txt", &bulb->object(), format("+{0}", level), {.Size = 8, .Ink = look.Ink, .Fit = {6, 9}});
    }
}

} // namespace

// The target must not be null, as it is dereferenced at once; the material may be missing.
void EnhanceMachine::BuildUp01EnhanceMachine(const LobbyServices& game, Object& panel,
                                             const WeaponList& classWeapons, const WeaponRef& target) {
    WorkshopViewState& view = _ui.Lobby().Workshop;
    const WeaponList candidates = MaterialCandidates(game.Player.Weapons(), classWeapons, *target);
    const WeaponRef material = FindListed(candidates, view.MatInstId);
    // Drops a chosen material that is no longer a candidate, for example because the player has
    // just made it the target.
    if (!material && !view.MatInstId.empty()) view.RemoveMaterial();
    // Has to come before the forecast, which reads RefitExp from the weapon.
    EnsureWeaponExpSyncedWithLevel(target.get());
    EnsureWeaponExpSyncedWithLevel(material.get());

    Forecast forecast{.Bar = ResolveRefitBarProgress(target->Grade, target->RefitExp)};
    const int level = forecast.Bar.Level, triedOn = game.Player.PreviewRefitLevelOverride;
    forecast.DisplayLevel = triedOn >= 0 ? triedOn : level;
    // At the highest level nothing is staged, so the bar keeps its plain text.
    if (level < MaxRefitLevel)
        forecast.StagedExp = PreviewStagedRefitExp(target.get(), material.get(), _useLuckGear, view.UseOil);
    // A local copy takes the staged exp; the weapon keeps its own until the enhance succeeds.
    int totalExp = target->RefitExp;
    Earn(totalExp, forecast.StagedExp);
    forecast.ReachedLevel = ResolveRefitLevelFromTotalExp(target->Grade, totalExp);

    BuildPreviewStrip(game, panel);
    Object* machine = AddMachineFrame("UP01_Machine", panel, 0.838f, 0.36f);
    BuildExpBar(machine, forecast);
    BuildWeaponGrids(game, machine, classWeapons, candidates);

    Object* forge = AddTitledColumn(
        "CenterForgeBox", machine, Anchors::Spans({0.312f, 0.688f}, kColumnHeight),
        {.Text = NameWithLevel(*target, forecast.DisplayLevel), .Name = "TargetNm", .Fit = {9, 13}});
    BuildPedestals(view, forge, target, material, forecast.DisplayLevel);
    BuildLevelBulbs(forge, forecast);
    BuildCosts(game, forge);
    // Added after the pedestals, whose height it spans.
    BuildSuccessOverlay(_ui.Result(), forge,
                        {.Kind = ResultKind::Enhance,
                         .Name = "UP01_SuccessOverlay",
                         .At = {0.16f, 0.56f, 0.84f, 0.92f},
                         .Art = "ui/skinf/skin_hecheng_shengji_01.tga",
                         .FallbackArt = "ui/skinf/skin_weapon_up_success_01.tga",
                         .Text = "LÊN EXP ++",
                         .TextSize = 22});
}

void EnhanceMachine::BuildWeaponGrids(const LobbyServices& game, Object* machine,
                                      const WeaponList& classWeapons, const WeaponList& candidates) {
    WorkshopViewState& view = _ui.Lobby().Workshop;
    Object* left = AddTitledColumn("LeftWpnBox", machine, Anchors::Spans({0.02f, 0.3f}, kColumnHeight),
                                   {"VŨ KHÍ CHÍNH"});
    // Only the target changes here. If the material does not suit the new target, the next build
    // removes it.
    BuildWorkshopWeaponGridPage(
        left, classWeapons, {.SelectedId = view.TargetInstId}, _targetPage,
        [&view](const OwnedWeaponInstance& weapon) { view.TargetInstId = weapon.InstanceId; });
    Object* right = AddTitledColumn("RightMatBox", machine, Anchors::Spans({0.7f, 0.98f}, kColumnHeight),
                                    {"PHÔI VŨ KHÍ PHỤ", ColCyan});
    BuildWorkshopWeaponGridPage(
        right, candidates, {.SelectedId = view.MatInstId, .SelectedOutline = ColCyan}, _materialPage,
        [this, game](const OwnedWeaponInstance& weapon) { ToggleMaterial(game, weapon); });
}

void EnhanceMachine::BuildCosts(const LobbyServices& game, Object* forge) {
    const PlayerState& player = game.Player;
    // Luck and oil are optional and carry a pointer to their flag; steel and composite have none.
    // Both flags live outside this function, so the pointers stay valid after it returns.
    const std::array<MaterialCell, 4> cells{{
        {"MatSteel", "Thép Xịn", kSteelIconPath, player.SteelCount, RefitNeedSteel},
        {"MatComp", "Chất Dẻo", kCompositeIconPath, player.CompositeCount, RefitNeedComposite},
        {"MatLuck", "Ổn Áp", "ui/skinf/lobby/intensify_luck.tga", player.LuckGearCount, RefitNeedLuck,
         &_useLuckGear, "luck"},
        {"MatTrans", "Dầu Ăn", kCookingOilIconPath, player.TranslationGearCount, RefitNeedTranslation,
         &_ui.Lobby().Workshop.UseOil, "translation"},
    }};
    for (int i = 0; i < std::ssize(cells); ++i)
        BuildWorkshopMaterialCell(
            game, forge, GridSlot(i, {2, 2}, {0.035f, 0.19f, 0.965f, 0.508f}, {0.024f, 0.012f}), cells[i]);
    AddFeeBox("FeeBox", forge, format("{0:N0}", RefitGpCost), {0.035f, 0.045f, 0.42f, 0.15f});
    AddActionButton("DoEnhanceBtn", forge, "CƯỜNG HÓA",
                    {.At = {0.45f, 0.03f, 0.965f, 0.165f},
                     .WarmBronze = true,
                     .Subject = _ui.Lobby().Workshop.TargetInstId + ' ' + _ui.Lobby().Workshop.MatInstId},
                    [this, game] { Enhance(game); });
}

void EnhanceMachine::ToggleMaterial(const LobbyServices& game, const OwnedWeaponInstance& weapon) {
    WorkshopViewState& view = _ui.Lobby().Workshop;
    // A second tap on the chosen weapon takes it out again.
    if (view.MatInstId == weapon.InstanceId) {
        view.RemoveMaterial();
        return;
    }
    view.MatInstId = weapon.InstanceId;
    // Sets the oil option afresh for each new material: on if the weapon has refit progress and
    // the player owns at least one oil, off otherwise, whatever was chosen before.
    view.UseOil = HasRefitProgress(weapon) && game.Player.TranslationGearCount >= 1;
}

void EnhanceMachine::Enhance(const LobbyServices& game) {
    // A copy, because the rebuild inside the call rewrites the ids.
    const WorkshopViewState chosen = _ui.Lobby().Workshop;
    const Outcome outcome = game.Player.Refit().TryRefitWeapon(chosen.TargetInstId, chosen.MatInstId,
                                                               _useLuckGear, chosen.UseOil);
    // After a failure this is skipped, so the material, the options and the tried-on level stay as
    // they were for another attempt.
    if (outcome) {
        PlayCue(&MobileSoundSynthesizer::PlayUiRefitSuccess);
        // Ends the try-on before the hero is refreshed, so that he shows the level just gained.
        game.Player.PreviewRefitLevelOverride = kNoPreview;
        // Goes to the live state, as chosen is only a copy.
        _ui.Lobby().Workshop.RemoveMaterial();
        _ui.Result().Start(ResultKind::Enhance);
        game.Showroom.Stage.RefreshShowroomHero();
    }
    // Runs for both outcomes, and last, so that a refresh finds the cleared material and the
    // started result.
    ReportAndRefresh(outcome);
}

} // namespace lumivex
