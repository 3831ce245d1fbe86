#pragma once

#include "content/occupation.h"

#include <array>
#include <string>
#include <vector>

namespace lumivex {

inline constexpr int MaxSkillLevel = 5;

struct OfficialSkillDef {
    int Id = 0;
    lumivex::Occupation Occupation =
        lumivex::Occupation::Guardian; ///< `None` means every class whose roster lists it
    int SubType = 1;                   ///< 3 is a special skill
    std::string Name;
    std::string IconName;
    bool IsPassive = false;
    std::string RequiredWeaponClass; ///< empty for any
    std::vector<float> CooldownByLv; ///< seconds
    std::string ShortDesc;
    std::vector<std::string> EffectsByLevel;

    bool IsSpecialSkill() const { return SubType == 3; }
    const std::string& GetEffectDescForLevel(int level) const;
};

// Live rules change the skills in place.
std::vector<OfficialSkillDef>& AllOfficialSkills();
std::vector<OfficialSkillDef>& AllSpecialSkills();
/// Undoes what live rules have changed.
void RestoreBuiltInSkills();
/// Ids of each class's special skills, as they are shown.
extern const PerClass<std::array<int, 4>> OccupationSpecialSkillRosters;

/// Looks up official skills, then special ones; null if not found.
const OfficialSkillDef* FindSkillDef(int skillId);
const OfficialSkillDef* FindSpecialSkillDef(int skillId);
bool CanOccupationUseSkill(Occupation occ, const OfficialSkillDef* skill);
std::vector<const OfficialSkillDef*> GetSkillsForOccupation(Occupation occ);
std::vector<const OfficialSkillDef*> GetSpecialSkillsForOccupation(Occupation occ);
int GetActiveSkillSlotCount(Occupation occ);

} // namespace lumivex
