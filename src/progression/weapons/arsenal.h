#pragma once

#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

/// A weapon as a shop, a chest or a mail describes it.
struct NewWeapon {
    int Sid = 0;
    std::string Resource;
    std::string DisplayName;
    int Subtype = 0; ///< used only if the resource doesn't imply a subtype
    int OccupationMask = 0;
    int Grade = 2;
    int RefitLevel = 0;
    bool IsStarter = false;
};

/// A weapon that is won, given or handed back, as chests, mails, lots and the service name it.
struct WonWeapon {
    int Sid = 0;
    std::string Resource; ///< a folder's name or a mesh path
    std::string Name;     ///< blank for the weapon's short title
    int Subtype = 0;      ///< used only if the resource doesn't imply a subtype
    int OccupationMask = 0;
    int Grade = 0; ///< 4 if it is missing, else brought into 2 to 5
    int RefitLevel = 0;
    int FusionAttrType = -1;
    float FusionAttrValue = 0, FusionMasteryRatio = 0;
};

/// The owned weapons of all classes: those of the active class are in `WeaponInventory`, the others in their
/// profiles.
class Arsenal {
public:
    Arsenal(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    /// Adds to the active class; a weapon that it can't use goes where a chest would send it. Saves, but
    /// raises no event.
    WeaponRef AddWeaponInstance(const NewWeapon& weapon);
    /// Adds to the given class, or the one that the weapon belongs to. Saves, but raises no event.
    WeaponRef AddWeaponInstanceForChestDrop(const NewWeapon& weapon, Occupation activeOcc,
                                            Occupation* destOcc = nullptr);
    /// The same for a weapon that was won, whatever names it.
    WeaponRef GiveWonWeapon(const WonWeapon& won, Occupation activeOcc, Occupation* destOcc = nullptr);
    /// Returns a weapon that its owner had handed over, as it was then but for its id. Saves, but raises no
    /// event.
    WeaponRef TakeBackWeapon(const OwnedWeaponInstance& weapon, Occupation activeOcc);
    /// The next "W" number.
    std::string NextInstanceId();

    /// Searches all classes; null for an empty or unknown id.
    WeaponRef FindWeaponInstance(std::string_view instanceId) const;
    /// The active class's first, each weapon once.
    WeaponList GetAllOwnedWeaponsAcrossAllClasses() const;

    /// The weapon in a class's slot; otherwise the first weapon in the ACTIVE class's bag that this class may
    /// equip; otherwise null.
    WeaponRef GetEquippedWeaponInstance(Occupation occ, int slotIdx) const;
    /// 0 without a weapon.
    int GetEffectiveVisualRefitLevel(Occupation occ, int slotIdx) const;
    int GetShowroomPreviewRefitLevel(Occupation occ, int slotIdx, bool allowWorkshopPreview,
                                     int activeSlotIdx) const;
    /// -1 if the weapon is not equipped.
    int FindEquippedSlotForInstance(Occupation occ, std::string_view instanceId) const;
    bool IsWeaponEquippedAnywhere(std::string_view instanceId) const;

    /// The list that holds this exact record; null if no class owns it.
    WeaponList* FindHoldingList(const OwnedWeaponInstance* weapon);
    /// Removes this exact record from the class that owns it.
    bool RemoveWeapon(const OwnedWeaponInstance* weapon);

private:
    WeaponRef Make(const NewWeapon& weapon, int subtype, int occupationMask);

    PlayerState& _player;
    PlayerChanges& _changes;
};

/// Prices and damages are computed from these fields, which may come from outside.
void BringIntoRange(OwnedWeaponInstance& weapon);

/// Names the weapon as the live rules do, and by its own name again when they give it none.
void FollowLiveName(OwnedWeaponInstance& weapon);

/// False for a null weapon.
bool CanOccupationEquipOwnedWeapon(Occupation occ, const OwnedWeaponInstance* weapon);

} // namespace lumivex
