#pragma once

#include "progression/player_changes.h"
#include "progression/player_state.h"
#include "progression/profiles/envelope_writer.h"

#include <optional>
#include <string_view>

namespace lumivex {

class Arsenal;
class QuickItems;
class SkillBook;
class TimedWings;

/// The four classes: one is active and is held in the player's fields, the others are stored in their
/// profiles. Also handles saving and loading, locally and in the cloud.
///
/// After an import the profile is newer than the fields: load it first. Switching, peeking and every change
/// save the fields over it.
class ClassProfiles {
public:
    ClassProfiles(PlayerState& player, PlayerChanges& changes, Arsenal& arsenal, TimedWings& wings,
                  QuickItems& items, SkillBook& skills)
        : _player(player), _changes(changes), _arsenal(arsenal), _wings(wings), _items(items),
          _skills(skills) {}

    // Operations on one class. Builds a new character's profile, with its starter weapons.
    CharacterSlotIsolatedProfile BuildFreshIsolatedProfile(Occupation occ);
    void InitializeIsolatedCharacterProfiles();
    /// Makes the class the active one. Everything in the fields is replaced.
    void LoadProfileIntoActiveRuntime(Occupation occ);
    /// Applies only to the active class, and not while one is being loaded.
    void SaveActiveRuntimeIntoProfile(Occupation occ, std::optional<int> equippedCardIdxOverride = {});
    /// Saves the active class with its equipped card, loads the other one and persists all profiles. Raises
    /// no event.
    void SwitchActiveCharacterSlot(Occupation newOcc, std::optional<int> currentEquippedCardIdx = {});
    /// Returns the up-to-date profile; do not keep the reference across other operations.
    CharacterSlotIsolatedProfile& PeekCharacterProfile(Occupation occ);
    int GetEquippedAvatarCardIndexForSlot(Occupation occ) const;
    /// Persists all profiles. Raises no event.
    void SetEquippedAvatarCardIndexForActiveSlot(int cardIdx);
    /// Ensures that each slot holds a distinct weapon that the class may use; empty slots are filled from the
    /// bag.
    void EnsureUniqueEquippedSlots(Occupation occ);

    // Operations on all classes. Saves the profiles as they are on the device, and marks them for the
    // service; save the active class first.
    void PersistCharacterProfilesToPrefs();
    void LoadCharacterProfilesFromPrefs();
    std::string ExportCloudEnvelopeJson();
    /// Finishes by loading the active class. Money is not imported. Throws eng::JsonError for malformed JSON,
    /// leaving the state unchanged.
    void ImportCloudEnvelopeJson(std::string_view json);

private:
    void LoadWeapons(Occupation occ);
    void LoadCosmetics(CharacterSlotIsolatedProfile& profile);
    void LoadSkillsAndBosses(Occupation occ, const CharacterSlotIsolatedProfile& profile);
    static void LoadAppearance(CustomAvatarDiyProfile& diy, const CharacterSlotIsolatedProfile& profile);
    /// Without the profiles.
    AllCharacterProfilesEnvelope BuildEnvelope() const;
    void TakeShared(const AllCharacterProfilesEnvelope& envelope);
    void TakeProfiles(AllCharacterProfilesEnvelope& envelope);

    PlayerState& _player;
    PlayerChanges& _changes;
    Arsenal& _arsenal;
    TimedWings& _wings;
    QuickItems& _items;
    SkillBook& _skills;
    EnvelopeWriter _writer;
};

/// Copies every field, including the instance id; returns null for null.
WeaponRef CloneWeaponInstance(const OwnedWeaponInstance* source);
/// Migrates weapons of the removed fifth class to the first class (bows) or the third.
void RemoveRetiredClass(OwnedWeaponInstance& weapon);

} // namespace lumivex
