#pragma once

#include "content/occupation.h"

namespace lumivex {

class ShowroomFacade;
class SkillsFacade;
struct BattleState;

/// Class selection.
class ClassDefaults {
public:
    ClassDefaults(BattleState& state, ShowroomFacade& showroom, SkillsFacade& skills)
        : _state(state), _showroom(showroom), _skills(skills) {}

    /// Makes the class the player's active one and takes its card, weapons and skills. Whatever is no class
    /// counts as the first.
    void ApplyOccupationDefaults(Occupation occupation);
    /// The same for the selected class, whose content has changed. The weapon in hand stays.
    void TakeChangedContent();

private:
    void TakeClass(Occupation occupation);
    void ActivateClass(Occupation occupation);

    BattleState& _state;
    ShowroomFacade& _showroom;
    SkillsFacade& _skills;
};

} // namespace lumivex
