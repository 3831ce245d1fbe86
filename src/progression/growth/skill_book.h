#pragma once

#include "progression/growth/skill_catalog.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

namespace lumivex {

/// Levels of skills, and which skills sit in the active slots.
class SkillBook {
public:
    SkillBook(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    /// Any level will do. A skill that sits in another slot changes places.
    bool TryAssignActiveSkillSlot(int occ, int slotIdx, int skillId);
    void ClearActiveSkillSlot(int occ, int slotIdx);
    /// Empties every slot that holds what it may not.
    void SanitizeEquippedActiveSkills();

    /// 0 to 5, of the active class.
    int GetSkillLevel(int skillId) const;
    int GetSkillLevel(int skillId, int occ) const;
    /// Special skills cost special points.
    bool UpgradeSkill(int skillId);
    bool UpgradeSpecialSkill(int skillId);
    bool UpgradeSpecialSkill(int occ, int skillId);
    // These return the points given back, and work on the active class's levels.
    int ResetOccupationSkills(int occ);
    int ResetOccupationSpecialSkills(int occ);

    float GetSkillCooldownSeconds(int skillId) const;
    float GetSkillPowerMultiplier(int skillId) const;

private:
    PlayerState& _player;
    PlayerChanges& _changes;
};

} // namespace lumivex
