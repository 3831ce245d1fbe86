#include "ui/screens/class_choice.h"

#include "progression/game_systems.h"
#include "progression/profiles/class_slots.h"
#include "ui/mobile_ui_manager.h"
#include "ui/palette.h"
#include "ui/shell/screen_switch.h"

namespace lumivex {

ClassChoice::ClassChoice(MobileUIManager& ui) {
    ui.Screens().OnEnter(ScreenState::CharSelect, SwitchStep::Prepare,
                         [this](const ScreenChange&) { Choose(); });
}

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
