/*
 * Sells chests and keys, opens chests and hands out milestone gifts, all by changing the player's
 * state. The methods check stock, keys, points or funds first, so a refusal spends nothing.
 * Catalog chests are drawn by ChestDraws and earn the gift points that the milestones test; the
 * three treasure tiers need just a key and draw one weapon from a pool of their own. Calls that
 * index the chest arrays for a purchase or an opening size them to the catalog beforehand.
 */
#include "progression/chests/chest_machine.h"

#include "content/catalogs/weapon_classes.h"
#include "engine/random.h"
#include "progression/chests/chest_holdings.h"
#include "progression/chests/chest_rewards.h"
#include "progression/growth/mission_log.h"
#include "progression/shop/purchases.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr int kMaxOpened = 10;
constexpr int kPointsPerChest = 10;
constexpr float kUsableTreasureFraction = 0.72f;

/// All of them when the class can use none.
std::vector<ShopItemRef> UsableBy(Occupation occ, const std::vector<ShopItemRef>& pool) {
    std::vector<ShopItemRef> usable;
    std::ranges::copy_if(pool, std::back_inserter(usable), [&](const ShopItemRef& item) {
        return CanOccupationUseWeapon(occ, item->Resource);
    });
    return usable.empty() ? pool : usable;
}

std::string DescribeWings(const PcChestCatalogEntry& chest, const std::vector<PcChestDropResult>& drops,
                          int opened, bool several) {
    // Also covers a single chest without drops, because the code below reads the first drop. A
    // duration of 0 days counts as permanent.
    if (several || drops.empty())
        return eng::format("★ Mở x{0} {1}: Nhận {2} Cánh 3D ({3} cánh Vĩnh Viễn)!", opened, chest.DisplayName,
                           drops.size(), std::ranges::count(drops, 0, &PcChestDropResult::DurationDays));
    const PcChestDropResult& wing = drops.front();
    return eng::format("★ Mở {0} trúng CÁNH 3D: {1} ({2}★ • {3})!", chest.DisplayName, wing.DisplayName,
                       wing.Grade,
                       wing.DurationDays > 0 ? eng::format("{0} Ngày", wing.DurationDays) : "VĨNH VIỄN");
}

std::string DescribeDrops(const PcChestCatalogEntry& chest, const std::vector<PcChestDropResult>& drops,
                          int opened, bool several) {
    if (several || drops.empty()) {
        // Whatever is not a weapon counts as an extra item: 10 drops with 7 weapons are reported
        // as 7 and 3.
        const auto weapons = std::ranges::count(drops, true, &PcChestDropResult::IsWeapon);
        return eng::format("Mở x{0} {1}: {2} Vũ Khí & {3} Vật Phẩm Phụ/Hồi Máu (+{4} Điểm Rương)!", opened,
                           chest.DisplayName, weapons, static_cast<std::int64_t>(drops.size()) - weapons,
                           kPointsPerChest * opened);
    }
    const PcChestDropResult& drop = drops.front();
    if (drop.IsWeapon)
        return eng::format("Mở {0} trúng SÚNG HIẾM: {1} ({2}★)!", chest.DisplayName, drop.DisplayName,
                           drop.Grade);
    return eng::format("Mở {0} nhận: {1} x{2} (+10 Điểm Rương)!", chest.DisplayName, drop.DisplayName,
                       drop.Quantity);
}

} // namespace

Outcome ChestMachine::TryBuyPcChests(int chestCatalogIdx, int quantity, bool preferStars) {
    EnsureChestArraysSized(_player);
    // Holding the pointer keeps the chest valid even if live rules replace the catalog meanwhile.
    const std::shared_ptr<const ChestCatalog> catalog = OfficialChestCatalog();
    const PcChestCatalogEntry& chest = ChestAt(*catalog, chestCatalogIdx);
    // The count is 64 bits wide so that the products with the prices are too.
    const std::int64_t count = std::clamp(quantity, 1, kMaxChestsPerPurchase);
    const std::int64_t gold = count * ChestGoldPriceOf(chest), stars = count * ChestStarPriceOf(chest);
    // With preferStars the order is stars, then gold; without it, gold, then stars. The full price
    // comes from one currency. After a failed first try in stars, the last attempt below just
    // fails again, as the balance has not changed.
    const bool starsFirst = preferStars && TrySpend(_player.LocalStars, stars);
    const bool inGold = !starsFirst && TrySpend(_player.LocalGold, gold);
    if (!starsFirst && !inGold && !TrySpend(_player.LocalStars, stars))
        return Refused(eng::format("Cần {0:N0} Vàng hoặc {1:N0} Sao để mua {2} {3}!", gold, stars, count,
                                   chest.DisplayName));
    int& held = _player.OwnedChestCounts[chest.Index];
    Earn(held, count);
    // Copied before the notification: should a listener resize the counts, the reference would no
    // longer be valid.
    const int now = held;
    _changes.NotifyChanged();
    return Done(eng::format(inGold ? "★ Đã mua +{0} {1} (-{2:N0} Vàng • Hiện có: x{3})!"
                                   : "★ Đã mua +{0} {1} (-{2:N0} Sao • Hiện có: x{3})!",
                            count, chest.DisplayName, inGold ? gold : stars, now));
}

// True only if keys have a star price and the player can pay for the whole quantity. With keys at
// 5 stars, three of them need 15; a player with 14 pays in gold for all three.
bool ChestMachine::PaysKeysInStars(const PcChestCatalogEntry& chest, int quantity) const {
    const std::int64_t stars =
        std::int64_t{std::clamp(quantity, 1, kMaxChestsPerPurchase)} * chest.KeyStarPrice;
    return stars > 0 && _player.LocalStars >= stars;
}

Outcome ChestMachine::TryBuyPcChestKeys(int chestCatalogIdx, int quantity) {
    EnsureChestArraysSized(_player);
    const std::shared_ptr<const ChestCatalog> catalog = OfficialChestCatalog();
    const PcChestCatalogEntry& chest = ChestAt(*catalog, chestCatalogIdx);
    const std::int64_t count = std::clamp(quantity, 1, kMaxChestsPerPurchase);
    const std::int64_t stars = count * chest.KeyStarPrice, gold = count * chest.KeyGoldPrice;
    const bool inStars = PaysKeysInStars(chest, quantity);
    // A gold total of 0 means that the key has no gold price, so the purchase is refused instead
    // of being free.
    if (inStars ? !TrySpend(_player.LocalStars, stars) : gold <= 0 || !TrySpend(_player.LocalGold, gold))
        return Refused(eng::format("Cần {0:N0} Sao hoặc {1:N0} Vàng để mua {2} chìa {3}!", stars, gold, count,
                                   chest.DisplayName));
    Earn(_player.OwnedChestKeyCounts[chest.Index], count);
    _changes.NotifyChanged();
    return Done(
        eng::format(inStars ? "Đã mua +{0} Chìa {1} ({2:N0} Sao)!" : "Đã mua +{0} Chìa {1} ({2:N0} Vàng)!",
                    count, chest.DisplayName, inStars ? stars : gold));
}

// The first three chests of the catalog also accept the player's general keys. With 2 own and 3
// general keys, the chest at index 1 has 5 usable keys, but the one at index 5 has 2. An index
// outside the arrays gives 0.
int ChestMachine::UsableKeys(int chestCatalogIdx) const {
    constexpr int kTreasureChests = 3;
    const std::vector<int>& counts = _player.OwnedChestKeyCounts;
    if (chestCatalogIdx < 0 || chestCatalogIdx >= std::ssize(counts)) return 0;
    int keys = counts[chestCatalogIdx];
    // Adds to the local copy; the player's counts stay as they are.
    if (chestCatalogIdx < kTreasureChests) Earn(keys, _player.ChestKeys);
    return keys;
}

ChestOutcome ChestMachine::OpenPcChestBatchRich(int chestCatalogIdx, int openCount, Occupation currentOcc) {
    EnsureChestArraysSized(_player);
    const std::shared_ptr<const ChestCatalog> catalog = OfficialChestCatalog();
    const PcChestCatalogEntry& chest = ChestAt(*catalog, chestCatalogIdx);
    const int count = std::clamp(openCount, 1, kMaxOpened);
    int& chests = _player.OwnedChestCounts[chest.Index];
    int& ownKeys = _player.OwnedChestKeyCounts[chest.Index];
    // Uses the chest's own index, as the one passed in may have been clamped.
    const int keys = UsableKeys(chest.Index);
    if (chests < count)
        return {Refused(eng::format("Cần mua thêm {0} {1} tại Cửa Hàng (hiện có {2}/{3}) trước khi mở!",
                                    count - chests, chest.DisplayName, chests, count))};
    if (keys < count)
        return {Refused(eng::format(
            "Cần mua thêm {0} Chìa {1} (hiện có {2}/{3}) — hãy bấm [Mua khóa] để mua chìa mở rương!",
            count - keys, chest.DisplayName, keys, count))};

    // Lives until the function returns, so that the spending, the drops, the points and the
    // mission progress belong to one batch.
    const PlayerChanges::SaveBatch batch(_changes);
    chests -= count;
    // The chest's own keys go first: opening 5 with 2 own keys takes those 2 and 3 general ones.
    // The check above guarantees that enough general keys exist, and for chests beyond the first
    // three it leaves this at 0.
    const int general = std::max(0, count - ownKeys);
    ownKeys -= count - general;
    _player.ChestKeys -= general;
    ChestOutcome outcome;
    outcome.Drops = _draws.Open(chest, count, currentOcc);
    // Success tells whether something dropped. Chests and keys are spent and points are earned in
    // either case.
    outcome.Success = !outcome.Drops.empty();
    outcome.Message =
        (DropsWings(chest) ? DescribeWings : DescribeDrops)(chest, outcome.Drops, count, openCount > 1);
    _player.ChestGiftPoints =
        std::min(kMaxChestGiftPoints, _player.ChestGiftPoints + kPointsPerChest * count);
    _missions.RecordMissionProgress("chest_1", count);
    return outcome;
}

Outcome ChestMachine::OpenPcChestBatch(int chestCatalogIdx, int openCount, Occupation currentOcc,
                                       WeaponList& drops) {
    ChestOutcome outcome = OpenPcChestBatchRich(chestCatalogIdx, openCount, currentOcc);
    // The caller's list is replaced, and is empty after a refusal. Only weapons go into it; other
    // drops show up just in the message.
    drops.clear();
    for (const PcChestDropResult& drop : outcome.Drops) {
        if (drop.Weapon) drops.push_back(drop.Weapon);
    }
    return outcome;
}

WeaponRef ChestMachine::Give(const ShopItemRecord& item, int grade, Occupation currentOcc,
                             Occupation* destOcc) {
    return _arsenal.GiveWonWeapon(WeaponFromShop(item, grade), currentOcc, destOcc);
}

WeaponOutcome ChestMachine::TryClaimPcChestMilestone(int milestoneIdx0To4, Occupation currentOcc) {
    // An index out of range claims the first or the last milestone. The index counts from 0, the
    // number in the messages from 1.
    const int i = std::clamp(milestoneIdx0To4, 0, kChestMilestones - 1), number = i + 1;
    if (_player.ChestGiftPoints < kPointsPerChestMilestone * number)
        return {Refused(eng::format("Rương Quà #{0} cần đủ {1}/150 Điểm Rương!", number,
                                    kPointsPerChestMilestone * number))};
    // Claiming does not use up points, so this flag is what stops a second claim.
    if (_player.ClaimedChestMilestones[i])
        return {Refused(eng::format("Đã nhận Rương Quà Tích Lũy #{0} rồi!", number))};

    const PlayerChanges::SaveBatch batch(_changes);
    // Rises in even steps: the first gift has 8000 gold and 300 tem, the fifth 24000 and 900.
    const int gold = 8000 + 4000 * i, tem = 300 + 150 * i;
    _player.ClaimedChestMilestones[i] = true;
    Earn(_player.LocalGold, gold);
    Earn(_player.LocalTem, tem);
    // The first index wraps around after four, the second does not: the fifth gift adds to [0][4].
    Earn(_player.OwnedGems[i % 4][i], 2);
    WeaponRef weapon;
    // From the third gift on there is a weapon as well.
    if (i >= 2) {
        const std::vector<ShopItemRef> pool =
            UsableBy(currentOcc, _rewards.GetPcChestRewardPool(0, currentOcc));
        // The choice is not random: the same pool gives the same weapon, and the remainder keeps
        // the index inside a small pool. With four weapons, the fifth gift takes entry 0. The
        // weapon is given at grade 5 whatever its shop grade.
        if (!pool.empty()) weapon = Give(*pool[i % pool.size()], 5, currentOcc);
    }
    _changes.NotifyChanged();
    // Reached by the first two gifts, and by later ones if the reward pool was empty.
    if (!weapon)
        return {Done(eng::format("Mở Rương Quà #{0}: +{1:N0} Vàng, +{2} Tem & +2 Ngọc!", number, gold, tem))};
    return {Done(eng::format("Mở Rương Quà #{0}: +{1:N0} Vàng, +{2} Tem & {3} (Cam 5★)!", number, gold, tem,
                             weapon->DisplayName)),
            weapon};
}

WeaponOutcome ChestMachine::OpenOfficialTreasureChest(int chestTier, Occupation currentOcc) {
    struct Tier {
        const char* Name;
        // A reference, so that spending a key through the tier changes the player's own counter.
        int& Keys;
        int KeyPrice, MinGrade;
    };
    const Tier tiers[] = {{"Rương Đồng", _player.BronzeKeys(), 120, 2},
                          {"Rương Bạc", _player.SilverKeys(), 240, 3},
                          {"Rương Vàng", _player.GoldKeys(), 400, 4}};
    const int tierIdx = std::clamp(chestTier, 0, 2);
    const Tier& tier = tiers[tierIdx];
    // The tier's own keys are used up before general ones. The reference selects the counter that
    // is checked here and reduced later.
    int& keys = tier.Keys > 0 ? tier.Keys : _player.ChestKeys;
    if (keys <= 0)
        return {
            Refused(eng::format("Bạn chưa có Chìa Khóa {0} ({1} Sao/khóa) — hãy mua chìa khóa trước khi mở!",
                                tier.Name, tier.KeyPrice))};
    const std::vector<ShopItemRef> pool = _rewards.GetOfficialChestPreviewPool(tierIdx, currentOcc);
    // Checked before the key is taken, so an empty pool costs nothing.
    if (pool.empty()) return {Refused("Rương tạm trống!")};

    const PlayerChanges::SaveBatch batch(_changes);
    --keys;
    // In 72% of cases the draw is limited to weapons that the class can use. UsableBy returns the
    // whole pool if there are none, so the list is not empty in either case.
    const std::vector<ShopItemRef> from =
        _random.unit() < kUsableTreasureFraction ? UsableBy(currentOcc, pool) : pool;
    const ShopItemRecord& item = *from[_random.range(0, static_cast<int>(from.size()))];
    Occupation destination = Occupation::Guardian;
    // The tier sets the lowest grade: from the silver chest a weapon of grade 2 comes out at 3,
    // while one of grade 5 stays at 5.
    const WeaponRef weapon = Give(item, std::max(tier.MinGrade, item.Grade), currentOcc, &destination);
    _missions.RecordMissionProgress("chest_1", 1);
    // The weapon may be stored with another class, and the message then names it. The current
    // class is clamped first, so that an out-of-range value is not mistaken for a different class.
    const std::string otherClassNote =
        destination == ClampOccupation(currentOcc)
            ? ""
            : eng::format(" (Lưu vào kho {0})", GetOccupationShortName(destination));
    return {Done(eng::format("Mở {0} trúng: {1} (Bậc {2}★){3}!", tier.Name, weapon->DisplayName,
                             weapon->Grade, otherClassNote)),
            weapon};
}

} // namespace lumivex
