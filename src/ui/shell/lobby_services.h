#pragma once

#include "battle/state/match_setup.h"
#include "content/data_manager.h"
#include "progression/game_systems.h"
#include "ui/palette.h"
#include "ui/shell/showroom_access.h"

#include <optional>

namespace lumivex {

struct Outcome;

/// The managers that a lobby tab reads and changes. They outlive every widget, so handlers may keep a copy.
struct LobbyServices {
    LumivexGameSystems& Player;
    LumivexDataManager& Content;
    ShowroomAccess Showroom;

    /// Always 0 to 3.
    lumivex::Occupation Occupation() const {
        return ClampOccupation(Showroom.Battle.Setup().SelectedOccupation);
    }
    int ActiveWeaponSlot() const;
    /// An index in the content store's card list; -1 is the character's own look.
    int WornCardIndex() const { return Showroom.Battle.Setup().SelectedAvatarCardIndex; }
};

/// Empty while one of the managers is missing.
inline std::optional<LobbyServices> FindLobbyServices() {
    LumivexGameSystems* player = LumivexGameSystems::Instance();
    LumivexDataManager* content = LumivexDataManager::Instance();
    const std::optional<ShowroomAccess> showroom = FindShowroom();
    if (!player || !content || !showroom) return std::nullopt;
    return LobbyServices{*player, *content, *showroom};
}

/// Where the hero stands, as a fraction of the screen's width.
float StageCenterX();

/// Shows the message of a rule, whether it succeeded or not, and refreshes header and panel.
void ReportAndRefresh(const Outcome& outcome);
/// Tells the room about a changed loadout without waiting. Outside a room nothing is sent.
void SyncLoadoutWithRoom();

} // namespace lumivex
