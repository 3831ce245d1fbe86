#pragma once

#include <algorithm>
#include <array>
#include <cstddef>

/// The ids of the skill catalog.
namespace lumivex {

// Guardian.
inline constexpr int kSkillCure = 0, kSkillShockwave = 3, kSkillArrowRain = 9, kSkillHealingBeacon = 14,
                     kSkillVitals = 6;
// Gunner.
inline constexpr int kSkillShield = 1, kSkillGallop = 4, kSkillTenacity = 7, kSkillHeavyFire = 10,
                     kSkillTransfer = 12;
// Assassin.
inline constexpr int kSkillStealth = 2, kSkillPiercing = 5, kSkillPoisonBlade = 8, kSkillDash = 11,
                     kSkillTrap = 13;
// Chemist.
inline constexpr int kSkillConduction = 38, kSkillLifeSteal = 39, kSkillPlague = 40, kSkillGasShell = 41,
                     kSkillOverreaction = 42;
// Special skills.
inline constexpr int kSkillScout = 201, kSkillDeepWound = 202, kSkillCounterRecon = 203,
                     kSkillHealingAegis = 204, kSkillBattleRefresh = 205, kSkillSmokeArrow = 206;

// Of the boss skills; the room hears of them.
inline constexpr int kSkillFireAura = 36, kSkillRegenerationField = 57, kSkillBarrier = 92;

/// Values of `PlayerState::EquippedBossSkillIndex`.
inline constexpr int kBossSkillIronWall = 0, kBossSkillFire = 1, kBossSkillLightning = 2,
                     kBossSkillBarrier = 3;

/// One value for each of the levels 1 to 5.
template <class T> using LevelTable = std::array<T, 5>;

/// Any level will do, also one from a room message: those outside the table count as its nearest end.
template <class T, std::size_t N> constexpr T AtLevel(const std::array<T, N>& table, int level) {
    return table[std::clamp(level, 1, static_cast<int>(N)) - 1];
}

/// What a passive skill adds; nothing while it is not learned.
constexpr float SkillBonus(const LevelTable<float>& table, int level) {
    return level >= 1 ? AtLevel(table, level) : 0;
}

} // namespace lumivex
