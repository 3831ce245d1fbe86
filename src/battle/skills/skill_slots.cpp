/*
 * Answers what the selected class has equipped in its active slots, copies that into the loadout
 * for display and decides whether a slot may be cast. The lookups all go through SkillIdInSlot,
 * whose negative result stands for no skill. SyncSkillSlotMetadata writes a snapshot, so it has to
 * run again after the class, the equipment or a cooldown changes.
 */
#include "battle/skills/skill_slots.h"

#include "battle/state/battle_queries.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_setup.h"
#include "content/occupation.h"
#include "progression/game_systems.h"
#include "progression/growth/skill_book.h"
#include "progression/growth/skill_ids.h"

#include <algorithm>

namespace lumivex {

namespace {

// Only fills SkillMaxCooldowns where a slot has no skill definition; a cast takes its cooldown
// from SkillCooldownAtCast.
constexpr float kEmptySlotCooldown = 15;
/// A little above the tenth that the cast costs.
constexpr float kMinHealthFractionForConduction = 0.105f;

} // namespace

// Never below 1.5 seconds: a skill with 0.8 gets 1.5, and so does any skill while the game systems
// don't exist.
float SkillCooldownAtCast(int skillId) {
    LumivexGameSystems* systems = LumivexGameSystems::Instance();
    return std::max(systems ? systems->Skills().GetSkillCooldownSeconds(skillId) : 0, 1.5f);
}

int SkillSlots::SlotCount() const { return GetActiveSkillSlotCount(_state.Setup->SelectedOccupation); }

int SkillSlots::SkillIdInSlot(int slotIndex) const {
    const LumivexGameSystems* systems = LumivexGameSystems::Instance();
    if (!systems || slotIndex < 0 || slotIndex >= SlotCount()) return -1;
    return systems->EquippedActiveSkills[_state.Setup->SelectedOccupation][slotIndex];
}

// Goes over all battle slots, not just those of the class: SkillIdInSlot gives -1 beyond
// SlotCount, so a class with fewer slots keeps no names or icons of the previous one. Running
// cooldowns are left alone.
void SkillSlots::SyncSkillSlotMetadata() {
    HeroLoadout& loadout = *_state.Loadout;
    for (int slot = 0; slot < kBattleSkillSlots; ++slot) {
        const OfficialSkillDef* skill = FindSkillDef(SkillIdInSlot(slot));
        loadout.SkillNames[slot] = skill ? skill->Name : "";
        loadout.SkillIconPaths[slot] = skill ? "ui/skinf/lobby/" + skill->IconName + ".tga" : "";
        loadout.SkillMaxCooldowns[slot] = skill ? SkillCooldownAtCast(skill->Id) : kEmptySlotCooldown;
    }
}

bool SkillSlots::CanUseActiveSkillSlot(int slotIndex, std::string* blockReason) const {
    const auto refuse = [&](std::string_view reason) {
        if (blockReason) *blockReason = reason;
        return false;
    };
    if (slotIndex < 0 || slotIndex >= SlotCount()) return refuse("Ô kỹ năng không khả dụng!");
    const int skillId = SkillIdInSlot(slotIndex);
    if (skillId < 0) return refuse("Chưa trang bị kỹ năng vào ô này!");
    const OfficialSkillDef* skill = FindSkillDef(skillId);
    if (!skill || skill->IsPassive) return refuse("Đây là kỹ năng Bị động, không thể bấm kích hoạt!");
    if (LearnedSkillLevel(skillId) < 1) {
        // Written out instead of calling refuse, since joining the text would allocate even when
        // nobody asked for the reason.
        if (blockReason) *blockReason = "Chưa học kỹ năng " + skill->Name + "!";
        return false;
    }

    const HeroVitals& vitals = *_state.Vitals;
    // With a maximum of 1000, 105 health is refused and 106 passes, which leaves 6 after a cost of
    // 100.
    if (skillId == kSkillConduction &&
        vitals.PlayerHp <= vitals.PlayerMaxHp * kMinHealthFractionForConduction)
        return refuse("HP dưới 10% không thể dùng Sinh Mệnh Truyền Đạo!");
    if (skillId == kSkillDash && FindKnifeOrMeleeWeaponSlot(*_state.Loadout) < 0)
        return refuse("Phi Đột chỉ dùng được khi có Dao trong 3 ô vũ khí!");
    if (skillId == kSkillArrowRain && FindBowWeaponSlot(*_state.Loadout) < 0)
        return refuse("Mưa Tên chỉ dùng được khi có Cung trong 3 ô vũ khí!");
    // Removes the text of an earlier refusal from a string that the caller uses again.
    if (blockReason) blockReason->clear();
    return true;
}

} // namespace lumivex
