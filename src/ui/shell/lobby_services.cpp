/*
 * Reads the state that the lobby tabs need, and passes the result of their actions on to the
 * player, the header and panel, and the online room.
 */
#include "ui/shell/lobby_services.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "engine/ui.h"
#include "net/cloud/live_room.h"
#include "net/cloud_service.h"
#include "progression/outcome.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby.h"
#include "ui/routes/lobby_refresh.h"

namespace lumivex {

int LobbyServices::ActiveWeaponSlot() const { return Showroom.Battle.State().Loadout->ActiveWeaponSlot; }

float StageCenterX() { return ComputeShowroomStageViewportCenterX(kDefaultStageCenterX); }

void ReportAndRefresh(const Outcome& outcome) {
    // A message may name a weapon that came from another player.
    ShowToast(eng::literal(outcome.Message));
    RefreshHeaderAndPanel();
}

void SyncLoadoutWithRoom() {
    // The service is checked before it is asked about its connection, because Instance() can give
    // null.
    if (auto* cloud = LumivexCloudOnlineService::Instance(); cloud && cloud->IsRoomWsConnected())
        cloud->Room().SendRoomSyncAppearance();
}

} // namespace lumivex
