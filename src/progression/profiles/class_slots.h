#pragma once

#include "progression/player_changes.h"
#include "progression/player_state.h"
#include "progression/profiles/class_slot.h"

#include <string_view>

namespace lumivex {

class ClassProfiles;

/// The characters: one per class at most, with name, gender and form.
class ClassSlots {
public:
    ClassSlots(PlayerState& player, PlayerChanges& changes, ClassProfiles& profiles)
        : _player(player), _changes(changes), _profiles(profiles) {}

    SavedClassCharacterSlot& GetSavedClassSlot(Occupation occ) { return _player.SavedClassSlots[occ]; }
    bool HasAnyCreatedCharacter() const;
    int GetSelectedDefaultForm(Occupation occ) const { return _player.SelectedDefaultForms[occ]; }
    void SetSelectedDefaultForm(Occupation occ, int formIdx);

    /// Creates the class's character or changes it.
    void SaveCharacterToClassSlot(Occupation occ, std::string_view charName, int gender, int formIdx,
                                  int level);
    /// Resets the class.
    void DeleteCharacterSlot(Occupation occ);
    /// Resets a class without a character to its first form and clears its appearance edits. Its possessions
    /// are kept.
    void ResetAppearanceOfEmptySlot(Occupation occ);
    void MarkNovicePromptCompleted();

    void PersistSavedClassSlots() const;
    void LoadSavedClassSlots();
    /// "1;Name;0;2;30|0;;0;0;1|…", for the cloud and the local save alike.
    std::string ExportCloudSlotsString() const;
    void ImportCloudSlotsString(std::string_view text);

private:
    void ResetClass(Occupation occ);
    void Read(std::string_view text);

    PlayerState& _player;
    PlayerChanges& _changes;
    ClassProfiles& _profiles;
};

} // namespace lumivex
