/*
 * Turns opened chests into drops and grants each drop as soon as it is rolled. A chest that drops
 * wings takes its own path: roll a grade, pick a wing, roll a duration. For other chests one roll
 * falls on a featured weapon, a bonus item or, failing both, an ordinary weapon from a pool that
 * is built once per call. The random source, rewards, arsenal and wings are held by reference and
 * must outlive the object.
 */
#include "progression/chests/chest_draws.h"

#include "content/catalogs/weapon_classes.h"
#include "engine/random.h"
#include "progression/chests/chest_rewards.h"
#include "progression/items/timed_wings.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>
#include <numeric>

namespace lumivex {
namespace {

constexpr float kUsableFraction = 0.78f;
constexpr std::array<int, 3> kWingDays{3, 7, 0}; ///< 0 is permanent

template <std::size_t N> float Sum(const std::array<float, N>& rates) {
    return std::accumulate(rates.begin(), rates.end(), 0.0f);
}

/// The index selected by a random number up to the sum of the weights; the last entry takes any remainder.
template <std::size_t N> int Roll(eng::Random& chance, const std::array<float, N>& rates) {
    const float roll = chance.range(0.0f, Sum(rates));
    float reached = 0;
    // With weights 10, 60, 25 and 5, a roll of 65 passes 10 and stops at 70, giving index 1. The
    // loop leaves out the last weight, so rounding can't push the result out of range.
    for (std::size_t i = 0; i + 1 < N; ++i) {
        reached += rates[i];
        if (roll < reached) return static_cast<int>(i);
    }
    return static_cast<int>(N) - 1;
}

// A negative rate means unset. Left in, it would shrink the sum and make the running total go
// backwards.
template <class... Rates> std::array<float, sizeof...(Rates)> AtLeastZero(Rates... rates) {
    return {std::max(0.0f, rates)...};
}

bool CanDrop(const PcChestFeaturedWeapon& weapon) { return weapon.RatePercent > 0 && !weapon.Folder.empty(); }
bool CanDrop(const PcChestBonusItemEntry& item) { return item.RatePercent > 0 && !item.ItemId.empty(); }

// Must skip the same entries as Hit, or the width of a band in the roll would not match the
// entries that fill it.
template <class Entry> float SumOfRates(const std::vector<Entry>& entries) {
    float sum = 0;
    for (const Entry& entry : entries) sum += CanDrop(entry) ? entry.RatePercent : 0;
    return sum;
}

/// The first whose running sum exceeds the roll.
template <class Entry> const Entry* Hit(const std::vector<Entry>& entries, float roll) {
    float reached = 0;
    for (const Entry& entry : entries) {
        if (!CanDrop(entry)) continue;
        reached += entry.RatePercent;
        if (roll < reached) return &entry;
    }
    return nullptr;
}

} // namespace

/// A chest's ordinary weapons, and those of them that the class can use.
struct ChestDraws::Pool {
    std::vector<ShopItemRef> All, Usable;
};

// The grade comes from the caller, since a drop may be of another grade than the shop's record.
WonWeapon WeaponFromShop(const ShopItemRecord& item, int grade) {
    return {.Sid = item.Sid,
            .Resource = item.Resource,
            .Name = item.DisplayName,
            .Subtype = item.Subtype,
            .OccupationMask = item.OccupationMask,
            .Grade = grade};
}

std::vector<PcChestDropResult> ChestDraws::Open(const PcChestCatalogEntry& chest, int count,
                                                Occupation currentOcc) {
    if (DropsWings(chest)) return OpenWingChest(chest, count);

    // A chest's own class lock outranks the player's current class when choosing the favoured
    // weapons.
    const Occupation target = chest.OccLock > Occupation::None ? chest.OccLock : currentOcc;
    Pool pool{_rewards.GetPcChestRewardPool(chest, currentOcc), {}};
    std::ranges::copy_if(pool.All, std::back_inserter(pool.Usable), [&](const ShopItemRef& item) {
        return CanOccupationUseWeaponSubType(target, item->Subtype);
    });
    const auto grades = AtLeastZero(chest.RateGreen, chest.RateBlue, chest.RatePurple, chest.RateOrange);
    const bool rollsGrade = Sum(grades) > 0.01f;
    const float featuredRate = SumOfRates(chest.FeaturedWeapons), bonusRate = SumOfRates(chest.BonusItems);

    std::vector<PcChestDropResult> drops;
    for (int i = 0; i < count; ++i) {
        // With featured rates of 20 and bonus rates of 30, rolls below 20 give a featured weapon,
        // those below 50 a bonus item and the rest an ordinary weapon. If the rates add up to 130,
        // the range grows to 130: they keep their proportions and leave no room for ordinary
        // weapons.
        const float roll = _random.range(0.0f, std::max(featuredRate + bonusRate, 100.0f));
        if (const PcChestFeaturedWeapon* const featured = Hit(chest.FeaturedWeapons, roll)) {
            drops.push_back(GiveFeatured(*featured, currentOcc));
            continue;
        }
        // The featured band has been missed, so subtracting its width makes the bonus band start
        // at 0.
        if (const PcChestBonusItemEntry* const item = Hit(chest.BonusItems, roll - featuredRate)) {
            drops.push_back(GiveBonus(*item));
            continue;
        }
        // Indices 0 to 3 become grades 2 to 5. Here 0 stands for no rolled grade and turns off the
        // grade filter in PickFrom.
        const int rolled = rollsGrade ? 2 + Roll(_random, grades) : 0;
        if (const ShopItemRecord* const item = PickFrom(pool, rolled)) {
            // A rolled grade holds even if the pool had no weapon of that grade and PickFrom took
            // another one. Without a roll the weapon keeps its own grade, raised to the chest's
            // minimum.
            const int grade = rollsGrade ? rolled : std::max(chest.MinGrade, item->Grade);
            drops.push_back(
                GiveWeapon(WeaponFromShop(*item, grade), eng::format("Vũ khí phẩm {0}★", grade), currentOcc));
        }
    }
    return drops;
}

const ShopItemRecord* ChestDraws::PickFrom(const Pool& pool, int grade) {
    // The other 22% draw from the full pool, which includes the usable weapons too, so the real
    // share of usable ones is higher than 78%.
    const bool usable = !pool.Usable.empty() && _random.unit() < kUsableFraction;
    const std::vector<ShopItemRef>& items = usable ? pool.Usable : pool.All;
    if (items.empty()) return nullptr;
    const auto matches = [&](const ShopItemRef& item) {
        // Shop grades outside 2 to 5 count as the nearest one, so a weapon of grade 1 can be found
        // by a roll of 2.
        return grade > 0 && std::clamp(item->Grade, 2, 5) == grade;
    };
    const auto matching = static_cast<int>(std::ranges::count_if(items, matches));
    if (matching == 0) return items[_random.range(0, static_cast<int>(items.size()))].get();
    // Picks evenly among the matches without copying them: of three matches, a skip of 2 gives the
    // third. The skip must stay below the number of matches, or the search would run past the end.
    int skipped = _random.range(0, matching);
    auto picked = std::ranges::find_if(items, matches);
    while (skipped-- > 0) picked = std::find_if(picked + 1, items.end(), matches);
    return picked->get();
}

// Name and grade are read back from the weapon that the arsenal returns, so the drop shows what
// the player actually holds. The arsenal also fills in the class that received it.
PcChestDropResult ChestDraws::GiveWeapon(const WonWeapon& weapon, std::string summary,
                                         Occupation currentOcc) {
    PcChestDropResult drop;
    drop.IsWeapon = true;
    drop.Weapon = _arsenal.GiveWonWeapon(weapon, currentOcc, &drop.DestOccupation);
    drop.DisplayName = drop.Weapon->DisplayName;
    drop.Grade = drop.Weapon->Grade;
    drop.DetailSummary = std::move(summary);
    return drop;
}

PcChestDropResult ChestDraws::GiveFeatured(const PcChestFeaturedWeapon& featured, Occupation currentOcc) {
    const ShopItemRecord* const known = FindShopWeapon(featured.Folder);
    const int grade = std::clamp(featured.Grade, 2, 5);
    // A featured weapon need not be in the shop. Without a positive shop Sid it gets a random one
    // above 98000, and an unknown weapon has subtype and mask 0.
    return GiveWeapon({.Sid = known && known->Sid > 0 ? known->Sid : 98000 + _random.range(1, 999),
                       .Resource = featured.Folder,
                       .Name = featured.Name.empty() && known ? known->DisplayName : featured.Name,
                       .Subtype = known ? known->Subtype : 0,
                       .OccupationMask = known ? known->OccupationMask : 0,
                       .Grade = grade,
                       .RefitLevel = featured.Refit},
                      eng::format("Vũ khí hiếm {0}★", grade), currentOcc);
}

PcChestDropResult ChestDraws::GiveBonus(const PcChestBonusItemEntry& item) {
    const PcChestBonusItemEntry shown = DescribeBonusItem(item).Entry;
    PcChestDropResult drop;
    drop.ItemId = item.ItemId;
    drop.BonusKind = shown.Kind;
    drop.DisplayName = shown.Name;
    drop.IconPath = shown.IconPath;
    drop.Grade = shown.Grade;
    drop.Quantity = shown.Quantity;
    // The grant gets the chest's own entry, while the fields above come from its description.
    drop.DetailSummary = _rewards.GrantPcChestBonusItem(item);
    return drop;
}

std::vector<PcChestDropResult> ChestDraws::OpenWingChest(const PcChestCatalogEntry& chest, int count) {
    const std::vector<PcChestFeaturedWing> wings = WingsOf(chest);
    const auto grades = AtLeastZero(chest.RateBlue, chest.RatePurple, chest.RateOrange);
    auto durations = AtLeastZero(chest.WingRateDays3, chest.WingRateDays7, chest.WingRatePerm);
    // Without usable duration weights the default split applies: 55 for 3 days, 33 for 7 days and
    // 12 for permanent.
    if (Sum(durations) <= 0.01f) durations = {55, 33, 12};

    std::vector<PcChestDropResult> drops;
    for (int i = 0; i < count; ++i) {
        std::vector<PcChestFeaturedWing> candidates;
        if (Sum(grades) > 0.01f) {
            // Green is left out of the weights, so indices 0 to 2 become grades 3 to 5.
            const int grade = 3 + Roll(_random, grades);
            std::ranges::copy_if(wings, std::back_inserter(candidates), [&](const PcChestFeaturedWing& wing) {
                return std::clamp(wing.Grade, 3, 5) == grade;
            });
        }
        // No candidates means that no grade was rolled or no wing has it; the whole list then
        // takes part. The reference points into one of these two vectors, and both live until the
        // wing is granted.
        const PcChestFeaturedWing& wing = PickWing(candidates.empty() ? wings : candidates);
        drops.push_back(GiveWing(wing, kWingDays[Roll(_random, durations)]));
    }
    return drops;
}

// The list must not be empty. The minimum weight keeps a wing with rate 0 in the draw: beside one
// of 2.5 it weighs 0.05 of 2.55, about 2%.
const PcChestFeaturedWing& ChestDraws::PickWing(const std::vector<PcChestFeaturedWing>& wings) {
    const auto weight = [](const PcChestFeaturedWing& wing) { return std::max(0.05f, wing.RatePercent); };
    float sum = 0;
    for (const PcChestFeaturedWing& wing : wings) sum += weight(wing);
    const float roll = _random.range(0.0f, sum);
    float reached = 0;
    for (const PcChestFeaturedWing& wing : wings) {
        reached += weight(wing);
        if (reached >= roll) return wing;
    }
    return wings.front();
}

// WingId takes the mesh id that the grant reports, while ItemId keeps the token that was granted.
PcChestDropResult ChestDraws::GiveWing(const PcChestFeaturedWing& wing, int days) {
    const ShownWing shown = DescribeWing(wing);
    const WingGrant grant = _wings.GrantWingWithDuration(shown.Token, days);
    PcChestDropResult drop;
    drop.IsWing = true;
    drop.WingId = grant.MeshId;
    drop.DurationDays = days;
    drop.ItemId = shown.Token;
    drop.BonusKind = "wing";
    drop.DisplayName = shown.DisplayName;
    drop.IconPath = shown.IconPath;
    drop.Grade = shown.Grade;
    drop.DetailSummary = eng::format("Cánh 3D ({0})", grant.DurationLabelVi);
    return drop;
}

} // namespace lumivex
