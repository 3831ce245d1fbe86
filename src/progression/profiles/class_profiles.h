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

/// The four classes: one is active and lives in the player's fields, the others rest in their profiles. Also
/// how all of it is written and read, here and in the cloud.
///
/// After an import the profile is newer than the fields: load it first. Switching, peeking and every change
/// save the fields over it.
class ClassProfiles {
public:
    ClassProfiles(PlayerState& player, Arsenal& arsenal, TimedWings& wings, QuickItems& items,
                  SkillBook& skills)
        : _player(player), _arsenal(arsenal), _wings(wings), _items(items), _skills(skills) {}

    // One class
    /// A new character's, with its starter weapons.
    CharacterSlotIsolatedProfile BuildFreshIsolatedProfile(int occ);
    void InitializeIsolatedCharacterProfiles();
    /// Makes the class the active one. Everything in the fields is replaced.
    void LoadProfileIntoActiveRuntime(int occ);
    /// Only for the active class, and not while one is being loaded.
    void SaveActiveRuntimeIntoProfile(int occ, std::optional<int> equippedCardIdxOverride = {});
    /// Saves the active class with the card that it wears, loads the other one and writes all. No event.
    void SwitchActiveCharacterSlot(int newOcc, std::optional<int> currentEquippedCardIdx = {});
    /// Up to date; not to be kept across other operations.
    CharacterSlotIsolatedProfile& PeekCharacterProfile(int occ);
    int GetEquippedAvatarCardIndexForSlot(int occ) const;
    /// Writes all. No event.
    void SetEquippedAvatarCardIndexForActiveSlot(int cardIdx);
    /// Each slot a weapon of its own that the class may use; empty slots are filled from the bag.
    void EnsureUniqueEquippedSlots(int occ);

    // All of them
    /// As the profiles stand; save the active class first.
    void PersistCharacterProfilesToPrefs();
    void LoadCharacterProfilesFromPrefs();
    std::string ExportCloudEnvelopeJson();
    /// Loads the active class at its end. Money is not taken from it. Throws eng::JsonError for a malformed
    /// text; then nothing was changed.
    void ImportCloudEnvelopeJson(std::string_view json);

private:
    void LoadWeapons(int occ);
    void LoadCosmetics(CharacterSlotIsolatedProfile& profile);
    void LoadSkillsAndBosses(int occ, const CharacterSlotIsolatedProfile& profile);
    static void LoadAppearance(CustomAvatarDiyProfile& diy, const CharacterSlotIsolatedProfile& profile);
    /// Without the profiles.
    AllCharacterProfilesEnvelope BuildEnvelope() const;
    void TakeShared(const AllCharacterProfilesEnvelope& envelope);
    void TakeProfiles(AllCharacterProfilesEnvelope& envelope);

    PlayerState& _player;
    Arsenal& _arsenal;
    TimedWings& _wings;
    QuickItems& _items;
    SkillBook& _skills;
    EnvelopeWriter _writer;
};

/// With every field, the instance id included; none for none.
WeaponRef CloneWeaponInstance(const OwnedWeaponInstance* source);
/// There was a fifth class once; its weapons are now the first class's (bows) or the third's.
void RemoveRetiredClass(OwnedWeaponInstance& weapon);

} // namespace lumivex
