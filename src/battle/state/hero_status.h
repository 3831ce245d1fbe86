#pragma once

#include "battle/state/actor_ref.h"
#include "engine/space.h"
#include "engine/text.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

namespace lumivex {

inline constexpr int kBattleItemSlots = 3;
/// A condition counts as active while more seconds than this are left.
inline constexpr float kConditionActiveAbove = 0.05f;

/// A medicine that heals in ticks.
struct ActiveMedicineHealOverTime {
    std::string ItemId, IconPath, Label;
    int Amount = 0; ///< per tick
    float IntervalSec = 0;
    float AccumSec = 0;
    int TicksLeft = 0;

    float RemainingSec() const {
        const float wholeTicks = IntervalSec * static_cast<float>(TicksLeft - 1);
        return std::max(0.0f, wholeTicks + std::max(0.0f, IntervalSec - AccumSec));
    }
};

/// Poison or burning on the hero.
struct DamageOverTime {
    float TickAccum = 0;
    int DmgPerTick = 0;
    std::string Attacker;
    ActorRef AttackerBot;
};

/// Buffs, conditions and cooldowns of the local hero. Timers are seconds left.
struct HeroStatus {
    // Skills and pickups.
    float ShieldTimer = 0;
    float SpeedBoostTimer = 0;
    float StealthTimer = 0;
    bool IsPlayerStealthApplied = false; ///< the stealth look is on
    float OverdriveTimer = 0;
    float BioOverreactionBonusMaxHp = 0;
    float ChemistContactTickTimer = 0;
    float ConductionTimer = 0;
    float ConductionRecvBonus = 0.45f; ///< extra fraction of healing received while conduction runs
    float GuardianCureHotTimer = 0, GuardianCureHotPerSec = 0;
    float DamageSupplyTimer = 0;

    // Passive skills.
    float StoredTransferDmg = 0;
    float TenacityTickTimer = 0;
    float CardRegenTickTimer = 0;
    float PetAssistTimer = 6;
    float CounterReconTimer = 0;
    float PlayerCounterReconIcdTimer = 0, PlayerSmokeArrowIcdTimer = 0, BattleRefreshIcdTimer = 0;
    float PlayerRadarFireTimer = 0; ///< the hero shows on the enemies' radar
    double LastVitalsVfxTime = 0;   ///< unscaled

    // The equipped boss skill.
    bool IsBossSkillProcActive = false;
    bool BossBarrierArmed = false; ///< the shield explodes when it ends
    float BossBarrierCooldown = 0;
    float BossBurnTickTimer = 0, BossRegenTickTimer = 0;
    bool IronWallVfxBrokenByHit = false;

    // Conditions.
    float PlayerPoisonTimer = 0;
    DamageOverTime Poison{.Attacker = "Khí Độc"};
    float PlayerBurnTimer = 0;
    DamageOverTime Burn{.Attacker = "Lửa Thiêu"};
    float PlayerSlowTimer = 0;
    float PlayerWoundTimer = 0;
    float PlayerPoisonResistTimer = 0;
    float PlayerConcussBlindTimer = 0;
    float PlayerMagneticSlowTimer = 0;

    // Quick items. Cooldowns belong to item ids; the slots mirror them.
    std::vector<ActiveMedicineHealOverTime> ActiveMedicineHeals;
    eng::OrderedMap<float> MedicineCooldownByRes, MedicineMaxCooldownByRes;
    std::array<float, kBattleItemSlots> BattleItemCooldowns{};
    std::array<float, kBattleItemSlots> BattleItemMaxCooldowns{10, 120, 120};

    bool HasAnyPlayerDebuff() const {
        return std::max({PlayerPoisonTimer, PlayerBurnTimer, PlayerSlowTimer, PlayerWoundTimer,
                         PlayerConcussBlindTimer, PlayerMagneticSlowTimer}) > kConditionActiveAbove;
    }
    /// Opacity of the white flash of a concussion.
    float PlayerConcussFlashAlpha() const {
        return PlayerConcussBlindTimer <= 0.01f ? 0 : eng::smoothstep(PlayerConcussBlindTimer / 1.95f);
    }
    /// A heal as the hero receives it: raised while conduction runs.
    float Conducted(float heal) const {
        return ConductionTimer > 0 ? heal * (1 + ConductionRecvBonus) : heal;
    }
};

} // namespace lumivex
