#include "ui/screens/class_choice.h"

#include "progression/game_systems.h"
#include "progression/profiles/class_slots.h"
#include "ui/palette.h"

namespace lumivex {

void ClassChoice::Choose() {
    CharUnarmedPreviewPose = CharFaceZoom = false;
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    IsCreatingNewCharSlot = !systems || !systems->Slots().HasAnyCreatedCharacter();
    if (IsCreatingNewCharSlot) return;

    const auto created = [&](int occ) { return systems->Slots().GetSavedClassSlot(occ).Created; };
    if (SelectedOccupation) {
        if (const int played = ClampOccIdx(SelectedOccupation()); created(played)) {
            CharSelectOcc = played;
            return;
        }
    }
    CharSelectOcc = ClampOccIdx(CharSelectOcc);
    for (int occ = 0; occ < 4 && !created(CharSelectOcc); ++occ) {
        if (created(occ)) CharSelectOcc = occ;
    }
}

} // namespace lumivex
