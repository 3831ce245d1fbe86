#pragma once

#include "progression/player_state.h"

#include <cstdint>
#include <string_view>

namespace lumivex {

class Arsenal;
class BossMastery;
class CardGems;
class SkillBook;
struct ShopItemRecord;
enum class WeaponClass : std::uint8_t;

// Bonuses in hit points and in fractions: 0.05 is 5 %.

struct RingBonuses {
    int Hp = 0;
    float CritChance = 0, Damage = 0;
};
struct BadgeBonuses {
    int Hp = 0;
    float Defence = 0, Speed = 0;
};
struct WingBonuses {
    int Hp = 0;
    float Speed = 0;
};
struct DamageBand {
    int Min = 1, Max = 1;
};
struct WeaponStats {
    int PerBulletDamage = 0;
    int TotalDamage = 0; ///< of all pellets
    float CritChance = 0, CritMultiplier = 0;
};
struct FusionBonuses {
    float CritChance = 0, CritMultiplier = 0; ///< additive
    float Spread = 1, Reload = 1;             ///< multiplicative
    float BlastRadius = 0;                    ///< additive
};

/// What each refit level adds to a weapon's damage.
inline constexpr float kDamagePerRefitLevel = 0.015f;

/// Concatenates ALL digits in the string into one number: "ring12_indie" is 12, "w3b5" is 35.
int ParseTrailingNumber(std::string_view text, int fallback);
RingBonuses GetRingStatBonuses(std::string_view ringRes);
BadgeBonuses GetBadgeStatBonuses(std::string_view badgeRes);
WingBonuses GetWingStatBonuses(std::string_view wingId);
/// The range over which hit damage varies around a weapon's nominal damage.
DamageBand ComputeWeaponDamageVarianceBand(int nominalDamage);
/// Always 1: grades act through the weapon's own damage.
constexpr float GetWeaponGradeMultiplier(const OwnedWeaponInstance*) { return 1; }

/// Derives battle stats from the player's progression. Read-only.
class StatFormulas {
public:
    StatFormulas(const PlayerState& player, const Arsenal& arsenal, const CardGems& gems,
                 const SkillBook& skills, const BossMastery& bosses)
        : _player(player), _arsenal(arsenal), _gems(gems), _skills(skills), _bosses(bosses) {}

    RingBonuses GetCombinedEquippedRingsBonuses() const;
    float GetBonusMaxHp(int currentCardSid) const;

    float GetWeaponDamageMultiplier(Occupation occ, int slotIdx) const;
    float GetWeaponFireRateMultiplier(Occupation occ, int slotIdx) const;
    /// In rounds.
    int GetWeaponBonusMag(Occupation occ, int slotIdx) const;
    FusionBonuses GetWeaponFusionExtraBonuses(Occupation occ, int slotIdx) const;

    /// A shop record alone gives the base stats of that weapon. Rings, gems, boss and skills are always those
    /// of the active class.
    WeaponStats ComputeWeaponExactStatDamageAndCrit(const OwnedWeaponInstance* weapon,
                                                    const ShopItemRecord* shopItem = nullptr) const;
    /// The same for a caller who knows the weapon's class, which is otherwise found by its name.
    WeaponStats ComputeWeaponExactStatDamageAndCrit(const OwnedWeaponInstance& weapon,
                                                    WeaponClass weaponClass) const;
    int ComputeWeaponEffectiveDisplayDamage(const OwnedWeaponInstance* weapon,
                                            const ShopItemRecord* shopItem = nullptr) const;

private:
    /// Without a weapon the base stats of that resource.
    WeaponStats StatsOf(const OwnedWeaponInstance* weapon, std::string_view resource,
                        WeaponClass weaponClass) const;

    const PlayerState& _player;
    const Arsenal& _arsenal;
    const CardGems& _gems;
    const SkillBook& _skills;
    const BossMastery& _bosses;
};

} // namespace lumivex
