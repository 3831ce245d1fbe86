/*
 * Turns ids and equipped gear into the numbers that battle uses. The free functions derive ring,
 * badge and wing bonuses from the digits in an id; the class methods add refit levels, the fusion
 * attribute, gems, skills and the boss bonus. Both ways to ask for exact weapon stats meet in
 * StatsOf, which collects the bonuses as sums first and rounds and clamps last. Nothing is cached,
 * so a result is valid only until the player's state changes.
 */
#include "progression/weapons/stat_formulas.h"

#include "content/catalogs/item_grades.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/catalogs/weapon_mechanics.h"
#include "content/data_manager.h"
#include "content/occupation.h"
#include "content/weapon_class.h"
#include "progression/cards/card_gems.h"
#include "progression/growth/boss_mastery.h"
#include "progression/growth/skill_book.h"
#include "progression/growth/skill_ids.h"
#include "progression/profiles/class_profile.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>

namespace lumivex {
namespace {

// Compared directly with FusionAttrType, so the order is part of the data: Crit is 0 and
// AttackSpeed 8. Inserting or moving an entry changes what the number on an existing weapon
// selects.
enum Fusion { Crit, Accuracy, Rounds, Damage, FireRate, Reload, BlastRadius, CritDamage, AttackSpeed };

constexpr float kVarianceRatio = 0.05f;

constexpr LevelTable<float> kPiercingChance{0.03f, 0.05f, 0.08f, 0.11f, 0.15f};
constexpr LevelTable<float> kPiercingMultiplier{0.20f, 0.26f, 0.32f, 0.40f, 0.50f};
constexpr LevelTable<float> kVitalsChance{0.03f, 0.04f, 0.05f, 0.06f, 0.08f};

// Each point is worth 0.6 %, and the cap of 12 % is reached at 20 points.
float DamageFusion(const OwnedWeaponInstance& weapon) {
    return weapon.FusionAttrType == Damage ? std::min(0.006f * weapon.FusionAttrValue, 0.12f) : 0;
}

} // namespace

int ParseTrailingNumber(std::string_view text, int fallback) {
    // -1 marks that no digit was seen, so "0" yields 0 while a text without digits yields the
    // fallback.
    std::int64_t number = -1;
    for (const char letter : text) {
        if (letter < '0' || letter > '9') continue;
        number = std::max<std::int64_t>(number, 0) * 10 + (letter - '0');
        // Checked after each digit, which also keeps the 64-bit number from overflowing on a long
        // run of digits.
        if (number > std::numeric_limits<int>::max()) return fallback;
    }
    return number < 0 ? fallback : static_cast<int>(number);
}

// The grade picks a row and the number in the id varies the values within it, in cycles. Number 7
// at grade 3 gives 180 + 10 * 1 = 190 HP, 3.2 + 0.3 * 3 = 4.1 % crit chance and 4.2 + 0.4 * 3 =
// 5.4 % damage. Without a data manager, grade 3 is used.
RingBonuses GetRingStatBonuses(std::string_view ringRes) {
    if (ringRes.empty()) return {};
    const std::string key = NormalizeCanonicalRingKey(ringRes);
    const int n = ParseTrailingNumber(key, 1);
    LumivexDataManager* const content = LumivexDataManager::Instance();
    const int grade = content ? content->Grades().ResolveItemAuthenticGrade(key, 3) : 3;

    struct Row {
        int Hp;
        float Crit, CritStep;
        int CritCycle;
        float Damage, DamageStep;
    };
    // One row for each grade from 2 to 5, with crit and damage in percent; the return below
    // converts them to fractions.
    static constexpr Row kRows[] = {
        {120, 2.2f, 0.3f, 3, 3.0f, 0.3f},
        {180, 3.2f, 0.3f, 4, 4.2f, 0.4f},
        {260, 4.8f, 0.3f, 4, 6.5f, 0.5f},
        {360, 6.5f, 0.4f, 4, 9.5f, 0.5f},
    };
    // Lower grades use the first row and higher ones the last, so the index stays within 0 to 3.
    const Row& row = kRows[std::clamp(grade, 2, 5) - 2];
    return {row.Hp + 10 * (n % 6), (row.Crit + row.CritStep * static_cast<float>(n % row.CritCycle)) * 0.01f,
            (row.Damage + row.DamageStep * static_cast<float>(n % 4)) * 0.01f};
}

// An id without digits counts as number 8: 120 + 16 * 8 = 248 HP, 4.6 % defence and 4 % speed. The
// remainders make the values cycle, so a higher number isn't necessarily better.
BadgeBonuses GetBadgeStatBonuses(std::string_view badgeRes) {
    if (badgeRes.empty()) return {};
    const int n = ParseTrailingNumber(badgeRes, 8);
    return {120 + 16 * (n % 10), 0.03f + 0.008f * static_cast<float>(n % 6),
            0.04f + 0.015f * static_cast<float>(n % 4)};
}

// HP repeats after 12 numbers and speed after 5: number 11 gives 345 HP and 6 % speed, number 12
// only 180 HP but 7 %.
WingBonuses GetWingStatBonuses(std::string_view wingId) {
    if (wingId.empty()) return {};
    const int n = ParseTrailingNumber(wingId, 1);
    return {180 + 15 * (n % 12), 0.05f + 0.01f * static_cast<float>(n % 5)};
}

DamageBand ComputeWeaponDamageVarianceBand(int nominalDamage) {
    const int n = std::max(1, nominalDamage);
    // Below 12 damage doesn't vary; from 12 on it varies by at least 1. A nominal 200 gives a
    // spread of 10, hence 190 to 210.
    const int spread = n < 12 ? 0 : std::max(1, eng::roundEven(static_cast<float>(n) * kVarianceRatio));
    // The upper end is summed in 64 bits and then capped, as the sum could overflow an int.
    return {std::max(1, n - spread), static_cast<int>(std::min<std::int64_t>(
                                         std::int64_t{n} + spread, std::numeric_limits<int>::max()))};
}

RingBonuses StatFormulas::GetCombinedEquippedRingsBonuses() const {
    const RingBonuses a = GetRingStatBonuses(_player.EquippedRingSlot1);
    const RingBonuses b = GetRingStatBonuses(_player.EquippedRingSlot2);
    return {a.Hp + b.Hp, a.CritChance + b.CritChance, a.Damage + b.Damage};
}

// HP from all sources is summed raw, then cut to 48 % and capped at 560, which a raw sum of about
// 1167 reaches. A new source added before the last line is therefore worth less than half its face
// value.
float StatFormulas::GetBonusMaxHp(int currentCardSid) const {
    float hp = static_cast<float>(GetCombinedEquippedRingsBonuses().Hp +
                                  GetBadgeStatBonuses(_player.EquippedBadgeRes).Hp +
                                  GetWingStatBonuses(_player.EquippedWingId).Hp);
    // The equipped pet counts only while it is also owned. At pet level 10 it adds 140 + 220 = 360
    // raw HP.
    if (!_player.EquippedPetId.empty() && _player.OwnedPets.contains(_player.EquippedPetId))
        hp += 140 + 22 * static_cast<float>(_player.PetLevel);
    hp += _gems.GetCardGemStatBonuses(currentCardSid).Hp;
    return std::min(hp * 0.48f, 560.0f);
}

// The parts add up rather than compound: refit level 10 with 20 points of damage fusion gives 1 +
// 0.15 + 0.12 = 1.27 before the boss bonus, which an empty slot gets too. Ring damage isn't
// included here, only in StatsOf.
float StatFormulas::GetWeaponDamageMultiplier(Occupation occ, int slotIdx) const {
    const WeaponRef weapon = _arsenal.GetEquippedWeaponInstance(occ, slotIdx);
    if (!weapon) return 1 + _bosses.WeaponDamageBonus();
    return 1 + kDamagePerRefitLevel * static_cast<float>(weapon->RefitLevel) + DamageFusion(*weapon) +
           _bosses.WeaponDamageBonus();
}

float StatFormulas::GetWeaponFireRateMultiplier(Occupation occ, int slotIdx) const {
    const WeaponRef weapon = _arsenal.GetEquippedWeaponInstance(occ, slotIdx);
    if (!weapon) return 1;
    // Both attributes count the same, and unlike damage fusion they have no cap here.
    const bool boostsRate = weapon->FusionAttrType == FireRate || weapon->FusionAttrType == AttackSpeed;
    return 1 + 0.012f * static_cast<float>(weapon->RefitLevel) +
           (boostsRate ? 0.01f * weapon->FusionAttrValue : 0);
}

int StatFormulas::GetWeaponBonusMag(Occupation occ, int slotIdx) const {
    const WeaponRef weapon = _arsenal.GetEquippedWeaponInstance(occ, slotIdx);
    if (!weapon) return 0;
    // Integer division gives one extra round per four full levels: level 7 adds 1, level 20 adds
    // 5.
    return weapon->RefitLevel / 4 +
           (weapon->FusionAttrType == Rounds ? eng::roundEven(weapon->FusionAttrValue) : 0);
}

// A weapon has one fusion attribute, so at most one field leaves its neutral default. Damage,
// rounds and the two rate attributes end in the default case because the methods above already
// apply them.
FusionBonuses StatFormulas::GetWeaponFusionExtraBonuses(Occupation occ, int slotIdx) const {
    FusionBonuses bonuses;
    const WeaponRef weapon = _arsenal.GetEquippedWeaponInstance(occ, slotIdx);
    if (!weapon) return bonuses;
    const float value = weapon->FusionAttrValue;
    switch (weapon->FusionAttrType) {
    case Crit:
        bonuses.CritChance = 0.01f * value;
        break;
    case Accuracy:
        // One point narrows the spread to 0.65 of normal; the floor of 0.55 is reached at about
        // 1.3 points.
        bonuses.Spread = eng::clampLow(1 - 0.35f * value, 0.55f, 1.0f);
        break;
    case Reload:
        // The floor of 0.7 is reached at 30 points.
        bonuses.Reload = eng::clampLow(1 - 0.01f * value, 0.7f, 1.0f);
        break;
    case BlastRadius:
        bonuses.BlastRadius = value;
        break;
    case CritDamage:
        bonuses.CritMultiplier = 0.01f * value;
        break;
    default:
        break;
    }
    return bonuses;
}

WeaponStats StatFormulas::ComputeWeaponExactStatDamageAndCrit(const OwnedWeaponInstance* weapon,
                                                              const ShopItemRecord* shopItem) const {
    // An owned weapon takes precedence over the shop record. With neither, the empty resource and
    // subtype 0 go through the same path.
    const std::string_view resource = weapon     ? std::string_view(weapon->Resource)
                                      : shopItem ? std::string_view(shopItem->Resource)
                                                 : std::string_view();
    const int subtype = weapon ? weapon->Subtype : shopItem ? shopItem->Subtype : 0;
    return StatsOf(weapon, resource, ClassifyWeapon(resource, subtype));
}

WeaponStats StatFormulas::ComputeWeaponExactStatDamageAndCrit(const OwnedWeaponInstance& weapon,
                                                              WeaponClass weaponClass) const {
    return StatsOf(&weapon, weapon.Resource, weaponClass);
}

// Without mechanics for the resource, defaults stand in: 200 damage, 6 % crit chance, a multiplier
// of 2 and 8 pellets for a shotgun. The bonus block runs only for an owned weapon, while the
// limits at the end apply to base stats too.
WeaponStats StatFormulas::StatsOf(const OwnedWeaponInstance* weapon, std::string_view resource,
                                  WeaponClass weaponClass) const {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    const auto mechanics = content ? content->Weapons().ResolveWeaponMech(resource) : nullptr;

    const float base = mechanics ? mechanics->Damage : 200;
    // Only shotguns count more than one bullet, and at least six; for other classes the catalog's
    // bullet count is ignored.
    const int bullets = weaponClass != WeaponClass::Shotgun ? 1
                        : mechanics                         ? std::max(6, mechanics->ShootBulletCount)
                                                            : 8;
    float critChance = mechanics ? mechanics->CritChance : 0.06f;
    float critMultiplier = mechanics && mechanics->CritMultiplier >= 1.8f ? mechanics->CritMultiplier : 2;
    float damage = 1;

    if (weapon) {
        const RingBonuses rings = GetCombinedEquippedRingsBonuses();
        damage = 1 + kDamagePerRefitLevel * static_cast<float>(weapon->RefitLevel) + DamageFusion(*weapon) +
                 _bosses.WeaponDamageBonus() + rings.Damage;
        if (weapon->FusionAttrType == Crit) critChance += 0.008f * weapon->FusionAttrValue;
        critChance += rings.CritChance;
        // The gems are those of the card worn by the active class, whereas GetBonusMaxHp takes its
        // card from the caller.
        const CharacterSlotIsolatedProfile& hero = _player._charProfiles[_player._activeProfileOcc];
        critChance += _gems.GetCardGemStatBonuses(hero.EquippedAvatarCardSid).CritChance;
        if (weapon->FusionAttrType == CritDamage) critMultiplier += 0.01f * weapon->FusionAttrValue;
        // The skill bonuses need both the right active class and a matching weapon class.
        if (_player._activeProfileOcc == Occupation::Assassin && weaponClass == WeaponClass::SniperRifle) {
            const int piercing = _skills.GetSkillLevel(kSkillPiercing);
            critChance += SkillBonus(kPiercingChance, piercing);
            critMultiplier += SkillBonus(kPiercingMultiplier, piercing);
        }
        if (_player._activeProfileOcc == Occupation::Guardian &&
            (weaponClass == WeaponClass::Smg || weaponClass == WeaponClass::Pistol))
            critChance += SkillBonus(kVitalsChance, _skills.GetSkillLevel(kSkillVitals));
    }

    WeaponStats stats;
    // Rounding is done per bullet, before multiplying, so the total is a whole number of pellets'
    // damage: 45 * 1.015 rounds to 46, and eight pellets make 368, not 365.
    stats.PerBulletDamage = std::max(8, eng::roundEven(base * damage));
    stats.TotalDamage = static_cast<int>(std::min<std::int64_t>(std::int64_t{bullets} * stats.PerBulletDamage,
                                                                std::numeric_limits<int>::max()));
    // Clamped after all bonuses are in, so crit chance beyond 85 % is lost whatever its source.
    stats.CritChance = eng::clampLow(critChance, 0.0f, 0.85f);
    stats.CritMultiplier = eng::clampLow(critMultiplier, 1.5f, 3.0f);
    return stats;
}

int StatFormulas::ComputeWeaponEffectiveDisplayDamage(const OwnedWeaponInstance* weapon,
                                                      const ShopItemRecord* shopItem) const {
    return ComputeWeaponExactStatDamageAndCrit(weapon, shopItem).TotalDamage;
}

} // namespace lumivex
