#pragma once

#include <string>

namespace lumivex {

struct BattleState;

/// The local player's active skill slots: what the HUD shows of them, and whether they may be cast.
class SkillSlots {
public:
    explicit SkillSlots(BattleState& state) : _state(state) {}

    /// Refills the slots' names, icons and full cooldowns from the equipped skills.
    void SyncSkillSlotMetadata();

    /// Looks neither at the cooldown nor at the hero's life or the match phase. The reason is the text to
    /// show, and empty on success; without one nothing is allocated.
    bool CanUseActiveSkillSlot(int slotIndex, std::string* blockReason = nullptr) const;

    /// 2 to 4, by the selected class.
    int SlotCount() const;
    /// Negative for an empty slot or an index that the class doesn't have.
    int SkillIdInSlot(int slotIndex) const;

private:
    BattleState& _state;
};

/// The cooldown that a cast of the skill starts, at the player's level.
float SkillCooldownAtCast(int skillId);

} // namespace lumivex
