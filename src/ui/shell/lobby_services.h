#pragma once

#include "battle/state/match_setup.h"
#include "content/data_manager.h"
#include "progression/game_systems.h"
#include "ui/lobby/routes.h"
#include "ui/shell/showroom_access.h"

#include <optional>

namespace lumivex {

/// The managers that a lobby tab reads and changes. They outlive every widget, so handlers may keep a copy.
struct LobbyServices {
    LumivexGameSystems& Player;
    LumivexDataManager& Content;
    ShowroomAccess Showroom;

    int Occupation() const { return Showroom.Battle.Setup().SelectedOccupation; }
    /// A place in the content store's card list; -1 is the character's own look.
    int WornCardIndex() const { return Showroom.Battle.Setup().SelectedAvatarCardIndex; }
};

/// None while one of the managers is missing.
inline std::optional<LobbyServices> FindLobbyServices() {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    LumivexDataManager* content = LumivexDataManager::Instance();
    const std::optional<ShowroomAccess> showroom = FindShowroom();
    if (!player || !content || !showroom) return std::nullopt;
    return LobbyServices{*player, *content, *showroom};
}

inline float StageCenterX() { return ComputeShowroomStageViewportCenterX(kDefaultStageCenterX); }

/// For changes that raise no event of the player's state.
inline void RefreshHeaderAndPanel() {
    RefreshLobbyHeader();
    RebuildLobbyRightContent();
}

} // namespace lumivex
