#pragma once

#include <optional>

namespace lumivex {

class LumivexBattleController;
class LumivexDataManager;
class LumivexGameSystems;
struct Outcome;

/// The managers that the item screens read and change. They outlive every widget, so handlers capture it by
/// value.
struct ItemAccess {
    LumivexGameSystems& Player;
    LumivexBattleController& Battle;
    LumivexDataManager& Content;

    /// The selected class, always 0 to 3.
    int Occupation() const;
    int ActiveWeaponSlot() const;
    /// An index into the card catalog; -1 is the class's default card.
    int SelectedAvatarCardIndex() const;
    void RefreshShowroomHero() const;
};

/// None while one of the three managers is missing.
std::optional<ItemAccess> FindItemAccess();

/// Refreshes the header, then rebuilds the right panel.
void RefreshHeaderAndPanel();
/// Shows the message of a rule, whether it succeeded or not, and refreshes header and panel.
void ReportAndRefresh(const Outcome& outcome);
/// Tells the room about a changed loadout without waiting. Outside a room nothing is sent.
void SyncLoadoutWithRoom();

} // namespace lumivex
