#pragma once

#include "progression/growth/skill_catalog.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace lumivex {

/// Skill levels and the assignment of skills to active slots.
class SkillBook {
public:
    SkillBook(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    /// Accepts a skill of any level. A skill already in another slot is swapped.
    bool TryAssignActiveSkillSlot(Occupation occ, int slotIdx, int skillId);
    void ClearActiveSkillSlot(Occupation occ, int slotIdx);
    /// Clears every slot that holds an invalid skill.
    void SanitizeEquippedActiveSkills();

    /// 0 to 5, of the active class.
    int GetSkillLevel(int skillId) const;
    int GetSkillLevel(int skillId, Occupation occ) const;
    /// Special skills cost special points.
    bool UpgradeSkill(int skillId);
    bool UpgradeSpecialSkill(int skillId);
    bool UpgradeSpecialSkill(Occupation occ, int skillId);
    // These return the refunded points, and work on the active class's levels.
    int ResetOccupationSkills(Occupation occ);
    int ResetOccupationSpecialSkills(Occupation occ);

    float GetSkillCooldownSeconds(int skillId) const;
    float GetSkillPowerMultiplier(int skillId) const;

private:
    PlayerState& _player;
    PlayerChanges& _changes;
};

} // namespace lumivex
