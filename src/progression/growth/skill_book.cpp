/*
 * Edits skill levels, skill points and equipped slots in the shared PlayerState, checking requests
 * against the skill catalog. The active class's levels live in SkillLevelsById, while the other
 * classes keep theirs in paired lists in stored profiles, so the overloads that take an occupation
 * choose between the two. Successful upgrades, slot changes and non-zero refunds end with the
 * change event; SanitizeEquippedActiveSkills raises none.
 */
#include "progression/growth/skill_book.h"

#include "progression/profiles/class_profile.h"
#include "progression/wallet.h"

#include <algorithm>

namespace lumivex {

bool SkillBook::TryAssignActiveSkillSlot(Occupation occ, int slotIdx, int skillId) {
    occ = ClampOccupation(occ);
    const OfficialSkillDef* const skill = FindSkillDef(skillId);
    if (slotIdx < 0 || slotIdx >= GetActiveSkillSlotCount(occ) || !CanOccupationUseSkill(occ, skill) ||
        skill->IsPassive)
        return false;
    auto& slots = _player.EquippedActiveSkills[occ];
    // Hands the target slot's old skill to the slot that held skillId, so this must come before
    // the assignment below. With {3, 9, 0, -1}, putting 0 in slot 0 gives {3, 9, 3, -1}, then {0,
    // 9, 3, -1}.
    std::ranges::replace(slots, skillId, slots[slotIdx]);
    slots[slotIdx] = skillId;
    _changes.NotifyChanged();
    return true;
}

void SkillBook::ClearActiveSkillSlot(Occupation occ, int slotIdx) {
    occ = ClampOccupation(occ);
    const std::size_t slot = std::clamp(slotIdx, 0, 3);
    _player.EquippedActiveSkills[occ][slot] = -1;
    // The stored list can be shorter than the equipped slots, so it is written only where it
    // reaches.
    std::vector<int>& stored = _player._charProfiles[occ].ActiveSkillSlots;
    if (slot < stored.size()) stored[slot] = -1;
    _changes.NotifyChanged();
}

void SkillBook::SanitizeEquippedActiveSkills() {
    for (const Occupation occ : kOccupations) {
        auto& slots = _player.EquippedActiveSkills[occ];
        for (auto slot = slots.begin(); slot != slots.end(); ++slot) {
            const OfficialSkillDef* const skill = FindSkillDef(*slot);
            // The usability check must precede IsPassive because it rejects a null skill. Only
            // earlier slots are searched, so the first duplicate stays: for a class with two slots
            // that can use skill 1, {1, 1, 4, -1} becomes {1, -1, -1, -1}.
            if (slot - slots.begin() >= GetActiveSkillSlotCount(occ) || !CanOccupationUseSkill(occ, skill) ||
                skill->IsPassive || std::find(slots.begin(), slot, *slot) != slot)
                *slot = -1;
        }
    }
}

int SkillBook::GetSkillLevel(int skillId) const {
    const auto at = _player.SkillLevelsById.find(skillId);
    return at == _player.SkillLevelsById.end() ? 0 : std::clamp(at->second, 0, MaxSkillLevel);
}

int SkillBook::GetSkillLevel(int skillId, Occupation occ) const {
    occ = ClampOccupation(occ);
    const CharacterSlotIsolatedProfile& profile = _player._charProfiles[occ];
    // Uneven lists are read only as far as both reach. For the active class the loop never runs,
    // and a skill missing from the lists falls through to the live level.
    const std::size_t paired = std::min(profile.SkillIds.size(), profile.SkillLvs.size());
    for (std::size_t i = 0; occ != _player._activeProfileOcc && i < paired; ++i) {
        if (profile.SkillIds[i] == skillId) return std::clamp(profile.SkillLvs[i], 0, MaxSkillLevel);
    }
    return GetSkillLevel(skillId);
}

bool SkillBook::UpgradeSkill(int skillId) {
    const OfficialSkillDef* const skill = FindSkillDef(skillId);
    if (!skill) return false;
    if (skill->IsSpecialSkill()) return UpgradeSpecialSkill(skillId);
    const int level = GetSkillLevel(skillId);
    if (_player.SkillPoints <= 0 || level >= MaxSkillLevel) return false;
    --_player.SkillPoints;
    _player.SkillLevelsById[skillId] = level + 1;
    _changes.NotifyChanged();
    return true;
}

bool SkillBook::UpgradeSpecialSkill(int skillId) {
    const int level = GetSkillLevel(skillId);
    if (!FindSpecialSkillDef(skillId) || _player.SpecialSkillPoints <= 0 || level >= MaxSkillLevel)
        return false;
    --_player.SpecialSkillPoints;
    _player.SkillLevelsById[skillId] = level + 1;
    _changes.NotifyChanged();
    return true;
}

bool SkillBook::UpgradeSpecialSkill(Occupation occ, int skillId) {
    occ = ClampOccupation(occ);
    if (occ == _player._activeProfileOcc) return UpgradeSpecialSkill(skillId);
    CharacterSlotIsolatedProfile& profile = _player._charProfiles[occ];
    if (!FindSpecialSkillDef(skillId) || profile.SpecialSkillPoints <= 0) return false;
    // Pads missing levels with 0 and drops surplus ones, so ids and levels share an index and the
    // two push_back calls stay paired.
    profile.SkillLvs.resize(profile.SkillIds.size());
    const auto listed = std::ranges::find(profile.SkillIds, skillId);
    if (listed == profile.SkillIds.end()) {
        profile.SkillIds.push_back(skillId);
        profile.SkillLvs.push_back(1);
    } else {
        int& level = profile.SkillLvs[listed - profile.SkillIds.begin()];
        if (level >= MaxSkillLevel) return false;
        level = std::max(level, 0) + 1;
    }
    --profile.SpecialSkillPoints;
    _changes.NotifyChanged();
    return true;
}

int SkillBook::ResetOccupationSkills(Occupation occ) {
    const auto& slots = _player.EquippedActiveSkills[occ];
    int refund = 0;
    for (const OfficialSkillDef* skill : GetSkillsForOccupation(occ)) {
        // Passives and the skills in slots 0 and 1 keep level 1; the rest fall to 0. A passive at
        // level 4 refunds 3 points, and one at level 0 is not raised.
        const int kept = skill->IsPassive || slots[0] == skill->Id || slots[1] == skill->Id ? 1 : 0;
        const int level = GetSkillLevel(skill->Id);
        if (level <= kept) continue;
        refund += level - kept;
        _player.SkillLevelsById[skill->Id] = kept;
    }
    if (refund > 0) {
        Earn(_player.SkillPoints, refund);
        _changes.NotifyChanged();
    }
    return refund;
}

int SkillBook::ResetOccupationSpecialSkills(Occupation occ) {
    int refund = 0;
    for (const int id : OccupationSpecialSkillRosters[occ]) {
        refund += GetSkillLevel(id);
        _player.SkillLevelsById[id] = 0;
    }
    if (refund > 0) {
        Earn(_player.SpecialSkillPoints, refund);
        _changes.NotifyChanged();
    }
    return refund;
}

float SkillBook::GetSkillCooldownSeconds(int skillId) const {
    const OfficialSkillDef* const skill = FindSkillDef(skillId);
    if (!skill || skill->IsPassive || skill->CooldownByLv.empty()) return 15;
    const int last = static_cast<int>(skill->CooldownByLv.size()) - 1;
    // Level 1 reads entry 0, as does an unlearned skill. With {22, 21, 20, 18, 16}, level 3 gives
    // 20.
    return skill->CooldownByLv[std::clamp(GetSkillLevel(skillId) - 1, 0, last)];
}

float SkillBook::GetSkillPowerMultiplier(int skillId) const {
    // Levels 0 and 1 both give 1, level 3 gives 1.32 and level 5 gives 1.64.
    return 1 + 0.16f * static_cast<float>(std::max(0, GetSkillLevel(skillId) - 1));
}

} // namespace lumivex
