/*
 * Draws the lobby's workshop tab: a strip of five sub-tabs and, below it, the chosen page. The
 * page and the target weapon are kept in the lobby state, so a tap only has to change that state
 * and ask for a rebuild. A build filters the inventory to the current class once and hands that
 * list to the pages that deal with weapons. Salvage is built here; the other pages are left to
 * member objects.
 */
#include "ui/lobby/workshop/workshop_tab.h"

#include "engine/text.h"
#include "progression/game_systems.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_workshop.h"
#include "ui/lobby/lobby_state.h"
#include "ui/lobby/workshop/workshop_widgets.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/lobby_services.h"
#include "ui/sprites/item_slots.h"
#include "ui/widgets/lists.h"
#include "ui/widgets/ui_cues.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>
#include <array>

namespace lumivex {

using namespace eng;

namespace {

/// In the order of `WorkshopPage`.
constexpr std::array<std::string_view, 5> kSubTabs{"Cường Hóa", "Ghép Vũ Khí", "Kế Thừa", "Ngọc Thẻ",
                                                   "Phân Giải"};

// Filters a copy of the inventory; its entries are shared pointers, so the pages still work on the
// player's own weapons.
WeaponList ClassWeapons(const LobbyServices& game) {
    WeaponList weapons = game.Player.WeaponInventory;
    std::erase_if(weapons, [occ = game.Occupation()](const WeaponRef& weapon) {
        return !CanOccupationEquipOwnedWeapon(occ, weapon.get());
    });
    return weapons;
}

// Success adds a sound, but the message and the rebuild follow a refusal too.
void Salvage(const LobbyServices& game, const std::string& instanceId) {
    const Outcome outcome = game.Player.Workshop().TryDecomposeWeapon(instanceId);
    if (outcome) PlayCue(&MobileSoundSynthesizer::PlayUiGemCompound);
    ShowToast(literal(outcome.Message));
    RebuildLobbyRightContent();
}

void BuildSalvageCard(const LobbyServices& game, Object* grid, const OwnedWeaponInstance& weapon) {
    const int grade = weapon.Grade;
    Object* card = &AddCard("Dec_" + weapon.InstanceId, grid,
                            {.Fill = ResolveAuthenticRarityCardTint(grade, false),
                             .Outline = ResolveHarmonizedRarityBorderColor(grade, false),
                             .Thickness = 1.4f})
                        ->object();
    const Ref<Image> well =
        AddSquare("IconWell", card, GetHarmonizedBattlefieldRaritySlotSprite(grade, false),
                  {0.025f, 0.1f, 0.27f, 0.9f});
    AddWeaponImage(&well->object(), weapon, weapon.RefitLevel, kSmallBadgeSize);
    AddLabel("Nm", card, NameWithLevel(weapon, weapon.RefitLevel),
             {.At = {0.29f, 0.54f, 0.97f, 0.92f},
              .Ink = MixRgb(ResolveAuthenticRarityColor(grade), kWhite, 0.3f),
              .Align = Align::MiddleLeft,
              .Fit = {9, 13}});
    // The handler runs after this call has returned, so it holds copies of the services and the id
    // instead of references to the caller's locals.
    AddButton("DecBtn", card, "PHÂN GIẢI LẤY THÉP & CHẤT DẺO",
              {.At = {0.29f, 0.1f, 0.97f, 0.5f},
               .Fill = ColCrimson,
               .Size = 11,
               .Fit = {8, 11},
               .Subject = format("{0} {1}", weapon.InstanceId, weapon.RefitLevel)},
              [game, id = weapon.InstanceId] { Salvage(game, id); });
}

// Takes the list by value because it strikes out the equipped weapons; the caller's list stays
// whole. The count in the header is that of the weapons left.
void BuildSalvage(const LobbyServices& game, Object& panel, WeaponList spare, KeptScroll& scroll) {
    std::erase_if(spare, [&](const WeaponRef& weapon) {
        return game.Player.Weapons().IsWeaponEquippedAnywhere(weapon->InstanceId);
    });
    Object* shell = AddDarkBox("SalvageShell", &panel, {0.016f, 0.018f, 0.984f, 0.896f});
    AddLabel(
        "SalvageHdr", shell,
        format("PHÂN GIẢI VŨ KHÍ DƯ ({0} khẩu)   •   Đang có: Thép Xịn {1:N0} | Chất Dẻo {2:N0}",
               spare.size(), game.Player.SteelCount, game.Player.CompositeCount),
        {.At = {0.025f, 0.915f, 0.975f, 0.985f}, .Size = 12, .Ink = InkGold, .Align = Align::MiddleLeft});
    // An empty list gets this message, and the grid is still made, without cards.
    if (spare.empty())
        AddLabel("NothingSpare", shell, "Bạn không có vũ khí dư nào để phân giải.",
                 {.At = {0.05f, 0.4f, 0.95f, 0.6f}, .Size = 14});
    const Ref<Object> grid =
        CreateScrollGrid(shell, {0.015f, 0.02f, 0.985f, 0.905f}, 2, {364, 102}, {12, 10});
    for (const WeaponRef& weapon : spare) BuildSalvageCard(game, grid, *weapon);
    scroll.Attach(*grid);
}

} // namespace

void WorkshopTab::BuildTab4EnhanceAndRefit(Object& panel) {
    const std::optional<LobbyServices> game = FindLobbyServices();
    if (!game) return;
    WorkshopPage& page = _ui.Lobby().Workshop.SubTab;
    // `page` refers to the stored value, so the clamp repairs the state itself. It has to come
    // before the strip, which reads that state to mark the chosen tab: a stored 7 becomes
    // `Salvage`, and the fifth button lights up.
    page = std::clamp(page, WorkshopPage::Enhance, WorkshopPage::Salvage);
    BuildSubTabStrip(panel);
    const WeaponList weapons = ClassWeapons(*game);
    switch (page) {
    case WorkshopPage::Enhance:
        if (const WeaponRef target = ChooseTarget(*game, weapons))
            _enhance.BuildUp01EnhanceMachine(*game, panel, weapons, target);
        break;
    case WorkshopPage::Fusion:
        if (const WeaponRef target = ChooseTarget(*game, weapons))
            _fusion.BuildUp02FusionMachine(*game, panel, weapons, target);
        break;
    case WorkshopPage::Inherit:
        _inherit.BuildV532SymmetricInheritWorkshop(*game, panel, weapons);
        break;
    // The root ends at 0.895 so that it stays below the strip, which starts at 0.91.
    case WorkshopPage::GemInlay: {
        const Ref<Object> root = CreateFullscreenPanel("PcGemInlayRoot", &panel);
        SetAnchors(root.get(), {0.01f, 0.01f, 0.99f, 0.895f});
        _gems.BuildPcAvatarCardGemInlayPanel(*game, *root);
        break;
    }
    case WorkshopPage::Salvage:
        BuildSalvage(*game, panel, weapons, _salvageScroll);
        break;
    }
}

void WorkshopTab::BuildSubTabStrip(Object& panel) {
    constexpr int kCount = kSubTabs.size();
    // The index doubles as the page value, so `kSubTabs` has to match the pages in order and
    // number.
    for (int i = 0; i < kCount; ++i) {
        const auto page = static_cast<WorkshopPage>(i);
        const bool shown = page == _ui.Lobby().Workshop.SubTab;
        AddButton(format("EnhSub_{0}", i), &panel, kSubTabs[i],
                  {.At = RailCell(i, kCount, {0.016f, 0.91f, 0.984f, 0.982f}, 0.008f),
                   .Fill = shown ? ColGoldDark : ColCardGlass,
                   .Border = shown ? ColGold : ColCyan,
                   .Size = 13,
                   .Fit = {9, 13}},
                  [this, page] {
                      // Ends a running result first, or its overlay could still be up when its
                      // page is built again.
                      _ui.Result().Start(ResultKind::None);
                      _ui.Lobby().Workshop.SubTab = page;
                      PlayUiClick();
                      RebuildLobbyRightContent();
                  });
    }
}

// Tries the stored id, then the weapon in the active slot, then the first of the class. A stored
// id that is no longer listed, say after a salvage or a change of class, thus gives way to the
// equipped weapon, which is taken without a look at the list.
WeaponRef WorkshopTab::ChooseTarget(const LobbyServices& game, const WeaponList& classWeapons) {
    std::string& id = _ui.Lobby().Workshop.TargetInstId;
    WeaponRef target = FindListed(classWeapons, id);
    if (!target)
        target = game.Player.Weapons().GetEquippedWeaponInstance(game.Occupation(), game.ActiveWeaponSlot());
    if (!target && !classWeapons.empty()) target = classWeapons.front();
    // `id` refers to the lobby state, so this stores the choice; with no weapon the old id stays.
    if (target) id = target->InstanceId;
    return target;
}

} // namespace lumivex
