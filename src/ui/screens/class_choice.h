#pragma once

#include "content/occupation.h"
#include "engine/object.h"

#include <string>

namespace lumivex {

/// Where the hero stands, as a fraction of the screen's width.
inline constexpr float CharPodiumCenterX = 0.25f;

/// The class that the character screen shows, and how its hero is posed and framed. The roster and the
/// creation form both work on it.
class ClassChoice {
public:
    Occupation CharSelectOcc = Occupation::Guardian; ///< 0 to 3
    bool IsCreatingNewCharSlot = false;              ///< the creation form is shown in place of the roster
    bool CharUnarmedPreviewPose = false;
    bool CharFaceZoom = false;

    /// The screen redraws its right panel and its preview toggle.
    eng::Event<> Changed{"ClassChoice::Changed"};

    /// On entering the screen: the class played last if it has a character, else one that has.
    void Choose();
    /// Dresses the hero as the chosen class and frames him.
    void ShowChosenClass() const;
    void ApplyCharSelectShowroomFraming() const;
    /// Switches between the armed pose and the one that shows the outfit.
    void TogglePreviewPose();
    void ResetView();

    /// Shows the class's character or, for an empty slot, the creation form.
    void PreviewCharacterSlotInCharSelect(Occupation targetOcc);
    /// Enters the lobby with the class's character; an empty slot opens the creation form instead.
    void SwitchClassAndEnterCleanMainLobby(Occupation targetOcc);
    /// Opens the creation form with the class's first form and no edits. Its weapons are kept.
    void BeginCreating(Occupation occ);
    void BackToRoster();

private:
    /// False for an empty slot, whose creation form is then shown.
    bool SelectCharacter(Occupation targetOcc);
};

/// Whether the class has a character.
bool HasCharacter(Occupation occ);
bool HasAnyCharacter();
/// Puts another of the class's three weapons into the hero's hands, with the swap sound.
void SwitchHeldWeapon(int slot);
/// Keeps the network manager's active character, if there is one, in step with the chosen one.
void RenameActiveCharacter(const std::string& name, Occupation occ);

} // namespace lumivex
