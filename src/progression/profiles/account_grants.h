#pragma once

#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace lumivex {

class Arsenal;
class ClassProfiles;
class LumivexDataManager;

/// Bulk grants to whole accounts, which a game master orders.
class AccountGrants {
public:
    AccountGrants(PlayerState& player, PlayerChanges& changes, Arsenal& arsenal, ClassProfiles& profiles)
        : _player(player), _changes(changes), _arsenal(arsenal), _profiles(profiles) {}

    /// Grants everything to all classes. Without a content store, grants only money, materials and levels.
    void GrantFullOfflineTestAccountResources(LumivexDataManager* content);

private:
    void FillShared(LumivexDataManager* content);
    void FillLevels(CharacterSlotIsolatedProfile& profile, Occupation occ);
    void FillCosmetics(CharacterSlotIsolatedProfile& profile, LumivexDataManager& content);
    void FillWeapons(CharacterSlotIsolatedProfile& profile, Occupation occ, LumivexDataManager& content);

    PlayerState& _player;
    PlayerChanges& _changes;
    Arsenal& _arsenal;
    ClassProfiles& _profiles;
};

} // namespace lumivex
