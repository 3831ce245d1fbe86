/*
 * Switches the hero to a class and rebuilds what hangs on it: the active profile, the selected
 * card, the weapon and skill slots, and the showroom's hero. TakeClass does the work for both a
 * new choice and changed content. It activates the profile before it stores the new class, because
 * ActivateClass compares the class selected until then with the active profile.
 */
#include "battle/match/class_defaults.h"

#include "battle/showroom/showroom.h"
#include "battle/showroom/showroom_facade.h"
#include "battle/skills/skill_slots.h"
#include "battle/skills/skills_facade.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/state/match_setup.h"
#include "battle/weapons/weapon_specs.h"
#include "content/occupation.h"
#include "progression/game_systems.h"
#include "progression/profiles/class_profiles.h"

namespace lumivex {

void ClassDefaults::ApplyOccupationDefaults(Occupation occupation) {
    _state.Loadout->ActiveWeaponSlot = 0;
    _state.Loadout->PreviousWeaponSlot = 1;
    TakeClass(ClampOccupation(occupation));
}

// Keeps the class and, unlike ApplyOccupationDefaults, leaves the choice of weapon slot alone.
void ClassDefaults::TakeChangedContent() { TakeClass(_state.Setup->SelectedOccupation); }

void ClassDefaults::TakeClass(Occupation occupation) {
    ActivateClass(occupation);
    _state.Setup->SelectedOccupation = occupation;

    HeroLoadout& loadout = *_state.Loadout;
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot)
        loadout.WeaponSlots[slot] = CreateClassSlot(occupation, slot);
    _skills.Slots().SyncSkillSlotMetadata();

    Showroom& stage = _showroom.Stage();
    if (_state.Match->InBattle || !stage.HasStage()) return;
    stage.RefreshShowroomHero();
    stage.AlignShowroomToCenteredFacingYaw();
}

void ClassDefaults::ActivateClass(Occupation occupation) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    // TakeClass still rebuilds the slots after this return.
    if (!systems) return;
    systems->EnsureInitialized();
    MatchSetup& setup = *_state.Setup;
    ClassProfiles& profiles = systems->Profiles();
    const Occupation activeClass = systems->ActiveProfileOccupation();
    if (occupation == activeClass) {
        systems->ActiveDiyOccupation = occupation;
    } else if (setup.SelectedOccupation == activeClass) {
        // The selected card belongs to the class being left here, so it is handed over with the
        // switch.
        profiles.SwitchActiveCharacterSlot(occupation, setup.SelectedAvatarCardIndex);
    } else {
        // A save or a sign-in has loaded another class, and the selected card is not that class's.
        profiles.SwitchActiveCharacterSlot(occupation);
    }
    // Read after the branches, so the selection matches the new class whichever of them ran.
    setup.SelectedAvatarCardIndex = profiles.GetEquippedAvatarCardIndexForSlot(occupation);
    profiles.EnsureUniqueEquippedSlots(occupation);
}

} // namespace lumivex
