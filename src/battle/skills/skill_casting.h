#pragma once

namespace lumivex {

struct BattleState;
class AreaSkills;
class ClassSkills;
class GuardianSkills;
class SkillSlots;
class WeaponSlots;

/// The steps that every cast of the local player takes before its skill acts.
class SkillCasting {
public:
    struct Dependencies {
        WeaponSlots& Weapons;
        SkillSlots& Slots;
        GuardianSkills& Guardian;
        ClassSkills& OtherClasses;
        AreaSkills& Area;
    };
    SkillCasting(BattleState& state, const Dependencies& uses) : _state(state), _uses(uses) {}

    /// Casts the skill in that slot; a refusal by the cast rule is shown as a toast. The cooldown starts
    /// before the effect and is never refunded.
    void ActivateSkill(int index);

private:
    void DrawWeaponFor(int skillId);
    void AnnounceToRoom(int skillId, int level) const;
    void Dispatch(int skillId, int level);

    BattleState& _state;
    Dependencies _uses;
};

} // namespace lumivex
