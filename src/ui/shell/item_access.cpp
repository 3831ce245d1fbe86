/*
 * Gives item screens access to the managers they work on, and the steps that show or send a change
 * afterwards. The getters read the battle at each call, so a kept `ItemAccess` follows later
 * selections.
 */
#include "ui/shell/item_access.h"

#include "battle/state/battle_state.h"
#include "content/data_manager.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "progression/outcome.h"
#include "ui/lobby/routes.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/shell/showroom_access.h"

namespace lumivex {

int ItemAccess::Occupation() const { return ClampOccIdx(Battle.Setup().SelectedOccupation); }
int ItemAccess::ActiveWeaponSlot() const { return Battle.State().Loadout.ActiveWeaponSlot; }
int ItemAccess::SelectedAvatarCardIndex() const { return Battle.Setup().SelectedAvatarCardIndex; }
void ItemAccess::RefreshShowroomHero() const { Battle.Showroom().Stage().RefreshShowroomHero(); }

// The members are references and can't be null, so a missing manager has to be caught here, before
// the struct exists.
std::optional<ItemAccess> FindItemAccess() {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    LumivexBattleController* battle = LumivexBattleController::Instance();
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!player || !battle || !content) return std::nullopt;
    return ItemAccess{*player, *battle, *content};
}

void RefreshHeaderAndPanel() {
    RefreshLobbyHeader();
    RebuildLobbyRightContent();
}

void ReportAndRefresh(const Outcome& outcome) {
    ShowToast(outcome.Message);
    RefreshHeaderAndPanel();
}

void SyncLoadoutWithRoom() {
    // Without a connected room socket the call is skipped, and nothing is stored for sending
    // later.
    if (auto* cloud = LumivexCloudOnlineService::Instance(); cloud && cloud->IsRoomWsConnected())
        cloud->Room().SendRoomSyncAppearance();
}

} // namespace lumivex
