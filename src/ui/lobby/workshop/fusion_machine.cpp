/*
 * Builds the screen where a weapon gets a rolled secondary attribute, and runs the roll itself. A
 * grid of weapons stands on the left; on the right are the target, its attribute and mastery, the
 * materials and the fee. A tap in the grid writes the weapon's id to the shared workshop state,
 * and Fuse reads it back from there when its button is pressed. Between builds the class itself
 * keeps just the lock switch and the grid page.
 */
#include "ui/lobby/workshop/fusion_machine.h"

#include "engine/text.h"
#include "models/item_icons.h"
#include "progression/game_systems.h"
#include "progression/weapons/weapon_workshop.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/workshop/workshop_widgets.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/depot.h"
#include "ui/shell/lobby_services.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>
#include <array>

namespace lumivex {

using namespace eng;

namespace {

// Both are vertical. The pedestal well and the attribute panel share kUpperHalf, so they stand
// level side by side.
constexpr Anchors::Span kColumnHeight{0.024f, 0.974f}, kUpperHalf{0.505f, 0.9f};

void BuildPedestalWell(Object* chamber, const WeaponRef& target) {
    Object* well = AddDarkBox("PedestalWell", chamber, Anchors::Spans({0.035f, 0.445f}, kUpperHalf));
    AddIcon("GateLeft", well, ArchiveSprite({"ui/skinf/skin_guazai_icon_gate01.tga"}),
            {0.01f, 0.08f, 0.18f, 0.92f});
    AddIcon("GateRight", well, ArchiveSprite({"ui/skinf/skin_guazai_icon_gate02.tga"}),
            {0.82f, 0.08f, 0.99f, 0.92f});
    // The handler holds its own copy of target, because the reference parameter may be gone by the
    // time of a tap.
    CreateSquareFittedWeaponPedestal("UP02_TargetSlot", well, target.get(),
                                     {.At = {0.19f, 0.12f, 0.81f, 0.88f}, .Level = target->RefitLevel},
                                     [target] { OpenWeaponDetailTooltipModal(target.get(), nullptr); });
}

void BuildMasteryBar(Object* panel, const OwnedWeaponInstance& weapon) {
    // A negative type marks a weapon that has no attribute yet; BuildRoller goes by the same rule.
    const bool fused = weapon.FusionAttrType >= 0;
    const float mastery = clamp01(weapon.FusionMasteryRatio);
    Object* bar = AddWell("MasterBar", panel, {0.04f, 0.81f, 0.96f, 0.95f});
    // The fill starts at 0.01 and never ends before 0.03, so a sliver shows even at zero mastery.
    // A ratio of 0.5 ends at 0.495 and a full one at 0.99.
    if (fused)
        AddCard("Fill", bar,
                {.At = {0.01f, 0.1f, std::max(0.03f, mastery * 0.99f), 0.9f}, .Fill = ColGoldDark});
    AddLabel("MastLbl", bar,
             fused ? format("Độ thuần thục: {0}%", roundEven(mastery * 100)) : "Chưa ghép thuộc tính phụ",
             {.Size = 9});
}

/// The weapon's attribute between its neighbours in the catalog.
void BuildRoller(Object* panel, const OwnedWeaponInstance& weapon) {
    Object* roller = AddWell("AttrRoller", panel, {0.04f, 0.05f, 0.96f, 0.77f});
    const int type = weapon.FusionAttrType;
    if (type < 0) {
        AddLabel(
            "Hint", roller,
            "Quay ngẫu nhiên 1 trong 9 chỉ số:\nSát thương • Bạo kích • Xuyên giáp\nChính xác • Tốc bắn • "
            "Cơ động...",
            {.At = {0.03f, 0.05f, 0.97f, 0.95f}, .Size = 10, .Ink = ColCyan, .Fit = {8, 11}});
        return;
    }
    // Wraps around at both ends of the catalog. One full round is added before the last remainder
    // because C++ gives a negative remainder for a negative number: with N attributes, type 0 and
    // offset -1 give N - 1, and type N - 1 with offset 1 gives 0.
    const auto nameAt = [type](int offset) {
        return AllWeaponFusionAttrs[(type % kFusionAttributes + kFusionAttributes + offset) %
                                    kFusionAttributes]
            .Name;
    };
    constexpr Color kMuted{0.62f, 0.54f, 0.42f, 0.75f};
    AddLabel("A_Top", roller, nameAt(-1), {.At = {0.04f, 0.7f, 0.96f, 0.96f}, .Size = 10, .Ink = kMuted});
    AddLabel("A_Mid", AddDarkBox("MidActiveAttr", roller, {0.03f, 0.34f, 0.97f, 0.66f}, ColGold, 1.4f),
             format("{0}  {1}", nameAt(0), FormatFusionValue(type, weapon.FusionAttrValue)),
             {.At = {0.03f, 0, 0.97f, 1}, .Size = 12, .Ink = InkGold, .Fit = {9, 13}});
    AddLabel("A_Bot", roller, nameAt(1), {.At = {0.04f, 0.04f, 0.96f, 0.3f}, .Size = 10, .Ink = kMuted});
}

} // namespace

// Target has to be set, since it is dereferenced for the title, the pedestal and the costs.
void FusionMachine::BuildUp02FusionMachine(const LobbyServices& game, Object& panel,
                                           const WeaponList& classWeapons, const WeaponRef& target) {
    WorkshopViewState& view = _ui.Lobby().Workshop;
    Object* machine = AddMachineFrame("UP02_Machine", panel, 0.896f, 0.32f);
    Object* stock =
        AddTitledColumn("FusionLeftGridBox", machine, Anchors::Spans({0.02f, 0.42f}, kColumnHeight),
                        {"KHO VŨ KHÍ CHỌN GHÉP CHỈ SỐ"});
    // Here view names the state inside the manager, not a local copy, so the callback can still
    // write through it after this method has returned.
    BuildWorkshopWeaponGridPage(
        stock, classWeapons, {.Columns = 4, .SelectedId = view.TargetInstId}, _page,
        [&view](const OwnedWeaponInstance& weapon) { view.TargetInstId = weapon.InstanceId; });

    Object* chamber = AddTitledColumn(
        "FusionRightChamber", machine, Anchors::Spans({0.435f, 0.98f}, kColumnHeight),
        {.Text = NameWithLevel(*target, target->RefitLevel), .Name = "FusionWpnTitle", .Fit = {10, 14}});
    BuildPedestalWell(chamber, target);
    Object* attributes =
        AddDarkBox("AttrRollerPanel", chamber, Anchors::Spans({0.468f, 0.965f}, kUpperHalf), ColGoldDark);
    BuildMasteryBar(attributes, *target);
    BuildRoller(attributes, *target);
    BuildCosts(game, chamber, *target);
    // Part of each build, under the same kind that Fuse starts on a success.
    BuildSuccessOverlay(_ui.Result(), chamber,
                        {.Kind = ResultKind::Fusion,
                         .Name = "UP02_SuccessOverlay",
                         .At = {0.2f, 0.52f, 0.8f, 0.88f},
                         .Art = "ui/skinf/skin_hecheng_success_01.tga",
                         .FallbackArt = "ui/skinf/skin_hecheng_success_03.tga",
                         .Text = "LÊN!",
                         .TextSize = 26});
}

void FusionMachine::BuildCosts(const LobbyServices& game, Object* chamber,
                               const OwnedWeaponInstance& target) {
    const PlayerState& player = game.Player;
    // The values run in the order name, label, icon, stock, need, switch, buy key. The lock alone
    // has a switch, as it is optional; the abrasive passes nullptr there just to reach the key,
    // and the other two leave out both.
    const std::array<MaterialCell, 4> cells{{
        {"FusLock", "Khóa Chỉ Số", "ui/skinf/lobby/intensify_lock.tga", player.PropertyLockCount,
         FusionNeedLock, &_useFusionLock, "lock"},
        {"FusSteel", "Thép Xịn", kSteelIconPath, player.SteelCount, FusionNeedSteel},
        {"FusComp", "Chất Dẻo", kCompositeIconPath, player.CompositeCount, FusionNeedComposite},
        {"FusAbrasive", "Nước Hoa Quý", "ui/skinf/lobby/wim_abrasive.tga", player.AbrasiveCount,
         FusionNeedAbrasive, nullptr, "abrasive"},
    }};
    for (int i = 0; i < std::ssize(cells); ++i)
        BuildWorkshopMaterialCell(
            game, chamber, GridSlot(i, {2, 2}, {0.035f, 0.165f, 0.965f, 0.485f}, {0.024f, 0.014f}), cells[i]);
    AddFeeBox("FeeBox", chamber, format("Phí: {0:N0}", FusionGpCost), {0.035f, 0.04f, 0.42f, 0.13f});
    // The handler copies game but keeps a plain pointer to this object, which therefore has to
    // outlive the button.
    AddActionButton(
        "DoFuseBtn", chamber, "GHÉP VŨ KHÍ",
        {.At = {0.512f, 0.025f, 0.965f, 0.145f},
         .Subject = format("{0} {1} {2}", target.InstanceId, target.FusionAttrType, target.FusionAttrValue)},
        [this, game] { Fuse(game); });
}

void FusionMachine::Fuse(const LobbyServices& game) {
    // Read at the tap instead of being captured at the build, and copied so that later changes to
    // the view state do not reach it.
    const std::string target = _ui.Lobby().Workshop.TargetInstId;
    const Outcome outcome = game.Player.Workshop().TryFuseWeaponAttribute(target, _useFusionLock);
    // The overlay is started ahead of the refresh. A refusal skips the cue, the overlay and the
    // hero, yet is still reported below.
    if (outcome) {
        PlayCue(&MobileSoundSynthesizer::PlayUiGemCompound);
        _ui.Result().Start(ResultKind::Fusion);
        game.Showroom.Stage.RefreshShowroomHero();
    }
    ReportAndRefresh(outcome);
}

} // namespace lumivex
