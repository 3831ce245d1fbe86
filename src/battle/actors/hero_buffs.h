#pragma once

#include <string_view>

namespace lumivex {

struct BattleState;
class EffectsFacade;

/// How long a shot shows its shooter on the enemies' radar.
inline constexpr float kRadarFireRevealSeconds = 2.6f;

/// The local hero's passive skills, the reset of its conditions, and the cooldowns of its quick items.
class HeroBuffs {
public:
    HeroBuffs(BattleState& state, EffectsFacade& effects) : _state(state), _effects(effects) {}

    /// Hides the hero from the radar for a while. False while the skill is on cooldown or not learned.
    bool TryProcPassiveCounterRecon();
    /// Seconds for which a shot shows the hero on the enemies' radar.
    float GetPassiveRadarFireRevealDuration() const;
    /// Shortens the running skill cooldowns after a kill or assist.
    void TriggerBattleRefreshCooldownReduction();

    bool IsIronWallArmorActive() const;
    /// 0 while the iron wall is not active.
    int ActiveIronWallReductionPct() const;
    bool IsIronWallVfxVisible() const;
    bool IsGunnerTenacityActive() const;
    bool IsPlayerCriticallyWounded() const;

    /// Ends all conditions and medicine heals. A death keeps the item cooldowns, a match start doesn't.
    void ResetAllPlayerMedicineAndDebuffStates(bool resetCooldowns);

    // Item slots are clamped to 0 to 2. A cooldown belongs to its item and moves with it between slots.

    bool IsBattleQuickItemOnCooldown(int itemSlot) const;
    float GetBattleQuickItemCooldownRemaining(int itemSlot) const;
    /// 1 right after the use, 0 when the item is ready.
    float GetBattleQuickItemCooldownNormalized(int itemSlot) const;
    void StartItemCooldown(std::string_view itemId, float seconds);
    void SyncBattleItemSlotCooldownsFromMap();

private:
    BattleState& _state;
    EffectsFacade& _effects;
};

} // namespace lumivex
