#pragma once

namespace lumivex {

struct BattleState;
class EffectsFacade;
class Scope;

/// How long a shot shows its shooter on the enemies' radar.
inline constexpr float kRadarFireRevealSeconds = 2.6f;

/// What harms the hero for a while.
enum class HeroCondition { Poison, Burn, Slow, Wound, Concussion, MagneticSlow };

/// The buffs and conditions of the local hero. Each begins and ends in one function, which changes all that
/// belongs to it: timers, values, look, effects and sound. A buff without an end function runs out by itself.
/// `Conditions` inflicts poison, burning and slow, grenades and fields the magnetic slow and concussions.
class HeroBuffs {
public:
    HeroBuffs(BattleState& state, EffectsFacade& effects, Scope& sights)
        : _state(state), _effects(effects), _sights(sights) {}

    /// Bots notice the hero from close by only. Shots, throws, dashes and damage end it through
    /// `StealthLook::BreakPlayerStealth`. The longer time stays.
    void BeginStealth(float seconds);

    /// Replaces what is left of the last shield. `ShieldBreak::EndPlayerShield` ends it.
    void BeginShield(float points, float seconds);
    /// Adds to the shield, up to its highest value so far or `limit` if that is more. The longer time stays.
    void AddShield(float points, float seconds, float limit);

    /// The longer time stays.
    void BeginSpeedBoost(float seconds);
    /// Raises the heals that the hero receives by that fraction.
    void BeginConduction(float seconds, float extraHeal);
    /// Raises the damage of shots and dashes. The longer time stays.
    void BeginDamageCore(float seconds);

    /// Lends the hero that fraction of his maximum health. It never stacks.
    void BeginOverdrive(float seconds, float fractionOfMaxHp);
    void EndOverdrive();

    /// Weakens heals and steps. The longer time stays.
    void BeginWound(float seconds);
    /// True if it was running.
    bool EndCondition(HeroCondition condition);
    /// Ends all conditions and medicine heals.
    void ResetAllPlayerMedicineAndDebuffStates();
    /// Ends what a death ends: every buff, condition and dash, without sounds and end effects.
    void EndAllOnDeath();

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

private:
    void TakeBackLentHealth();

    BattleState& _state;
    EffectsFacade& _effects;
    Scope& _sights;
};

} // namespace lumivex
