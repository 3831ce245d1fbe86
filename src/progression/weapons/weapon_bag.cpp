/*
 * Carries out the actions of the bag: buying pages, repairing, renewing, sorting and breaking
 * weapons down. The methods edit the player's own weapons through the references that the arsenal
 * hands out, and take or add currency on the same player state. NotifyChanged comes last, once
 * weapons and currency agree. Expanding, repairing and deleting can be refused for lack of gold or
 * by a rule, while renewing charges what the player can afford.
 */
#include "progression/weapons/weapon_bag.h"

#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "progression/shop/purchases.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>
#include <tuple>

namespace lumivex {
namespace {

constexpr int kSlotsPerPage = 24;
constexpr int kPageGold = 5000, kRenewGold = 500;
constexpr int kFullDurability = 100, kPermanent = 999;

// Zero or less means that durability was never set, not that the weapon is broken, so the repair
// prices below see only 1 to 99.
bool IsWorn(const OwnedWeaponInstance& weapon) {
    return weapon.Durability > 0 && weapon.Durability < kFullDurability;
}

/// Deleting never gives more than the shop takes for such a weapon, or took for this one in a sale.
int GoldForDeleting(const OwnedWeaponInstance& weapon) {
    // Grade 3 at refit level 4 is worth 2700 + 1400 = 4100. The floor of 800 applies before the
    // caps that follow, so a cheap purchase can still bring the result below it.
    int gold = std::max(800, 900 * weapon.Grade + 350 * weapon.RefitLevel);
    if (weapon.PaidGold > 0) gold = std::min(gold, weapon.PaidGold);
    LumivexDataManager* const content = LumivexDataManager::Instance();
    const std::string folder = ExtractWeaponFolderToken(weapon.Resource);
    if (!content || folder.empty()) return gold;
    // All matching items are visited, as several may share a folder, and the lowest price wins.
    // Items found only in chests don't limit the gold.
    for (const ShopItemRecord& item : content->Shop().ShopItems) {
        if (item.ShopTab == ShopItemKind::Weapon && !item.ChestOnly &&
            eng::equalCaseless(item.FolderToken(), folder))
            gold = std::min(gold, ShopItemPrice(item, 0));
    }
    return gold;
}

} // namespace

Outcome WeaponBag::TryExpandBagPages() {
    const int pages = BagUnlockedPages() + 1;
    // Tested before the gold is spent, so a request at the limit costs nothing.
    if (pages > kMaxBagPages) return Refused("Túi đồ đã được mở rộng tối đa (240 ô)!");
    if (!TrySpend(_player.LocalGold, kPageGold))
        return Refused(eng::format("Cần {0:N0} Vàng để mở thêm 24 ô Túi đồ!", kPageGold));
    _player.BagPages = pages;
    _changes.NotifyChanged();
    return Done(eng::format("★ Đã mở rộng Túi lên {0} trang ({1} ô)!", pages, pages * kSlotsPerPage));
}

Outcome WeaponBag::TryRepairWeapon(std::string_view weaponInstanceId) {
    const WeaponRef weapon = _arsenal.FindWeaponInstance(weaponInstanceId);
    if (!weapon) return Refused("Hãy chọn 1 trang bị cần sửa chữa!");
    // Two cases end here: a weapon already full, and one never set, which this line fills without
    // charge.
    if (!IsWorn(*weapon)) {
        weapon->Durability = kFullDurability;
        return Refused(eng::format("[{0}] đang đạt độ bền tối đa (100/100)!", weapon->DisplayName));
    }
    // Durability 40 costs 2500 - 1000 = 1500; from 94 upwards the minimum of 150 applies.
    const int price = std::max(150, 2500 - 25 * weapon->Durability);
    if (!TrySpend(_player.LocalGold, price))
        return Refused(eng::format("Cần {0:N0} Vàng để sửa chữa [{1}]!", price, weapon->DisplayName));
    weapon->Durability = kFullDurability;
    _changes.NotifyChanged();
    return Done(eng::format("★ Đã sửa [{0}] lên 100/100 độ bền (-{1:N0} Vàng)!", weapon->DisplayName, price));
}

Outcome WeaponBag::TryRepairAllWeapons() {
    const WeaponList all = _arsenal.GetAllOwnedWeaponsAcrossAllClasses();
    std::int64_t total = 0;
    int worn = 0;
    for (const WeaponRef& weapon : all) {
        // Unset weapons are filled before the total is known, so they stay full even if the player
        // can't pay for the rest.
        if (weapon->Durability <= 0) weapon->Durability = kFullDurability;
        if (!IsWorn(*weapon)) continue;
        ++worn;
        // Cheaper than a single repair: durability 40 costs 1200 here instead of 1500. The sum is
        // kept in 64 bits because it grows with the number of weapons.
        total += std::max(120, 2000 - 20 * weapon->Durability);
    }
    if (worn == 0) return Done("Toàn bộ trang bị trong Túi đều đang bền 100/100!");
    if (!TrySpend(_player.LocalGold, total))
        return Refused(eng::format("Cần {0:N0} Vàng để sửa toàn bộ {1} trang bị!", total, worn));
    for (const WeaponRef& weapon : all) weapon->Durability = kFullDurability;
    _changes.NotifyChanged();
    return Done(eng::format("★ Đã sửa toàn bộ {0} trang bị đạt 100/100 (-{1:N0} Vàng)!", worn, total));
}

Outcome WeaponBag::TryRenewAllBagItems() {
    int renewed = 0;
    for (const WeaponRef& weapon : _arsenal.GetAllOwnedWeaponsAcrossAllClasses()) {
        // Durability is restored for permanent weapons too, but only those that still had a
        // limited term are counted and charged.
        weapon->Durability = kFullDurability;
        if (weapon->RemainDays >= kPermanent) continue;
        weapon->RemainDays = kPermanent;
        ++renewed;
    }
    if (renewed == 0) return Done("Toàn bộ trang bị & vật phẩm trong Túi đều đang ở trạng thái Vĩnh Viễn!");
    const std::int64_t price = std::int64_t{renewed} * kRenewGold;
    // The clamp keeps gold from going below zero: three renewals cost 1500, but a player with 1000
    // pays 1000 and one with none pays nothing.
    Earn(_player.LocalGold, -std::clamp<std::int64_t>(_player.LocalGold, 0, price));
    _changes.NotifyChanged();
    return Done(eng::format("★ Đã gia hạn vĩnh viễn & bảo dưỡng {0} trang bị trong Túi!", renewed));
}

void WeaponBag::AutoSortWeaponBag(Occupation occ) {
    // Ascending: equipped weapons have slots 0 to 2, all others come after them.
    using Key = std::tuple<unsigned, int, int, int, int>;
    std::vector<std::pair<Key, WeaponRef>> sorted;
    for (const WeaponRef& weapon : _player.WeaponInventory) {
        // Null entries are left out, so sorting also removes them from the inventory.
        if (!weapon) continue;
        const int slot = _arsenal.FindEquippedSlotForInstance(occ, weapon->InstanceId);
        // In the unsigned first field a negative slot becomes a huge number and sorts last; as an
        // int it would come first. Grade and refit level are negated so that higher ones lead in
        // an ascending sort.
        sorted.push_back({{slot, -weapon->Grade, -weapon->RefitLevel, weapon->Subtype, weapon->Sid}, weapon});
    }
    // Only the keys are compared, and weapons with equal keys keep their previous order.
    std::ranges::stable_sort(sorted, {}, &std::pair<Key, WeaponRef>::first);
    _player.WeaponInventory.clear();
    for (auto& [key, weapon] : sorted) _player.WeaponInventory.push_back(std::move(weapon));
    _changes.NotifyChanged();
}

Outcome WeaponBag::TryDeleteOrDecomposeBagWeapon(std::string_view weaponInstanceId) {
    const WeaponRef weapon = _arsenal.FindWeaponInstance(weaponInstanceId);
    if (!weapon) return Refused("Hãy chọn 1 trang bị trong Túi trước khi xóa/phân tách!");
    const std::string name = weapon->DisplayName;
    if (_arsenal.IsWeaponEquippedAnywhere(weapon->InstanceId))
        return Refused(eng::format("[{0}] đang được trang bị — không thể xóa!", name));
    const WeaponList* const held = _arsenal.FindHoldingList(weapon.get());
    // The list must still hold three weapons after a deletion, so four is the fewest from which
    // one can go.
    if (!held || weapon->IsStarter || held->size() <= 3)
        return Refused(eng::format("[{0}] là vũ khí khởi đầu cố định — không thể xóa!", name));
    // Both rewards are worked out from the weapon before it is removed. Grade 3 at refit level 4
    // yields 6 + 4 = 10 steel.
    const int gold = GoldForDeleting(*weapon);
    const int steel = std::max(2, 2 * weapon->Grade + weapon->RefitLevel);
    _arsenal.RemoveWeapon(weapon.get());
    Earn(_player.LocalGold, gold);
    Earn(_player.SteelCount, steel);
    _changes.NotifyChanged();
    return Done(eng::format("★ Đã tách [{0}] nhận +{1:N0} Vàng & +{2} Thép Xịn!", name, gold, steel));
}

} // namespace lumivex
