/*
 * Puts the lobby into chosen depot and workshop views, and fills a class's arsenal with showcase
 * weapons. The view functions write the lobby state first and then bring the screen up to date, by
 * showing the lobby screen or by refreshing its parts. The arsenal function works on the player's
 * progress instead and ends with a profile sync.
 */
#include "devhooks/inventory_hooks.h"

#include "content/catalogs/item_names.h"
#include "content/catalogs/weapon_classes.h"
#include "progression/chests/chest_catalog.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_profile.h"
#include "progression/weapons/arsenal.h"
#include "ui/features.h"
#include "ui/lobby/lobby_state.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/shell/result_popup.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <vector>

namespace lumivex {
namespace {

/// The enumerator of that number, clamped between the first and `last`.
template <class Enum> Enum UpTo(int number, Enum last) {
    // With `ResultKind::Fusion` as the last one, which is 2, a 7 becomes 2 and a -1 becomes 0.
    return static_cast<Enum>(std::clamp(number, 0, static_cast<int>(last)));
}

} // namespace

void DebugOpenDepotBossSkillsForVerification(MobileUIManager& ui) {
    ui.Lobby().Tab = LobbyTab::Depot;
    ui.Lobby().Depot.SubTab = DepotPage::BossMastery;
    ShowScreen(ScreenState::Lobby);
}

int DebugV539BagTopTab(MobileUIManager& ui) { return static_cast<int>(ui.Lobby().Depot.BagTopTab); }
int DebugV539BagPage(MobileUIManager& ui) { return ui.Lobby().Depot.BagPage; }

void DebugSelectV539BagTab(MobileUIManager& ui, int bagTab, int page) {
    // Turns the page before the tab changes, so that the rebuild further down already finds the
    // chosen folder and page.
    ui.Features().Depot.Bag().TurnTo(UpTo(bagTab, BagFolder::AvatarCards), std::max(page, 0));
    ui.Lobby().Tab = LobbyTab::Depot;
    ui.Lobby().Depot.SubTab = DepotPage::Bag;
    ApplyShowroomFramingForTab(LobbyTab::Depot);
    UpdateNavTabHighlights();
    RebuildLobbyRightContent();
    RefreshLobbyHeader();
}

void DebugOpenEnhanceWorkshopForVerification(MobileUIManager& ui, int subTab, int popupKind,
                                             std::string_view targetInstId, std::string_view matInstId) {
    constexpr float kPopupSeconds = 1.5f;
    WorkshopViewState& view = ui.Lobby().Workshop;
    ui.Lobby().Tab = LobbyTab::Workshop;
    view.SubTab = UpTo(subTab, WorkshopPage::GemInlay);
    // The target survives an empty argument, but the material is overwritten even by an empty one.
    if (!targetInstId.empty()) view.TargetInstId = targetInstId;
    view.MatInstId = matInstId;
    ui.Result().Start(UpTo(popupKind, ResultKind::Fusion), kPopupSeconds);
    ShowScreen(ScreenState::Lobby);
}

void GrantCustomArsenalForVerification(LumivexGameSystems& player, Occupation occ) {
    occ = ClampOccupation(occ);
    const bool active = occ == player.ActiveProfileOccupation();
    // The class in play keeps its weapons in the live inventory, any other class in its stored
    // profile.
    WeaponList& weapons = active ? player.WeaponInventory : player._charProfiles[occ].Weapons;
    eng::OrderedSet folders;
    for (const WeaponRef& weapon : weapons) folders.add(ExtractWeaponFolderToken(weapon->Resource));

    std::vector<PcChestFeaturedWeapon> showcase = BuildChristmas62FeaturedWeapons();
    std::ranges::copy(BuildHacVuTru88FeaturedWeapons(), std::back_inserter(showcase));
    int sid = 98700;
    for (const PcChestFeaturedWeapon& shown : showcase) {
        // Counts skipped weapons too, so an entry's number depends only on its place in the
        // showcase: the first gets 98701.
        ++sid;
        const int subtype = ResolveWeaponSubTypeFromId(shown.Folder);
        // The folder is recorded only for a weapon that the class can use. A folder that is
        // already in the set, owned or granted earlier in this loop, is skipped.
        if (!CanOccupationUseWeaponSubType(occ, subtype) || !folders.add(shown.Folder)) continue;
        auto weapon = std::make_shared<OwnedWeaponInstance>();
        weapon->InstanceId = player.Weapons().NextInstanceId();
        weapon->Sid = sid;
        weapon->Resource = "mesh/weapon/" + shown.Folder + "/rv1_lod0";
        weapon->DisplayName = shown.Name;
        weapon->Subtype = subtype;
        weapon->OccupationMask = MaskOf(occ);
        weapon->Grade = 5;
        if (active) player.OwnedWeapons.add(weapon->Resource);
        weapons.push_back(std::move(weapon));
    }
    // Comes after the loop, so that the sync sees the complete list.
    player.SyncActiveCharacterProfile(true);
}

} // namespace lumivex
