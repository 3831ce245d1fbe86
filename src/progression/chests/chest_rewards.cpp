/*
 * Resolves what a chest can drop and how each drop is described, counted and granted. Bonus item
 * ids are looked up among the battle quick items first and then in a table that ties each id to a
 * counter of the player. Weapon pools come from one of two sources: shop weapons that match a
 * treasure tier, or records built from the chest's own featured list. Both are ordered by sid with
 * the weapons usable by the class in front. Shop weapons are passed on as pointers without
 * ownership, while built records are owned by the pool.
 */
#include "progression/chests/chest_rewards.h"

#include "content/archive_store.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "progression/items/quick_items.h"
#include "progression/wallet.h"

#include <algorithm>

namespace lumivex {
namespace {

/// An item stored as a plain counter in the player's state.
struct CountedItem {
    std::string_view Id, Kind, DisplayName, Icon;
    int Grade;
    std::string_view EffectDesc;
    // A pointer to member lets the same table row serve both for reading the counter and for
    // adding to it.
    int PlayerState::*Holding;
};
// Ids must be written in lower case, since the lookup lowers only the id it is given. Icons are
// relative to "ui/skinf/", which is put in front when the item is described.
constexpr CountedItem kCountedItems[] = {
    {"steel", "material", "Thép Xịn", "lobby/wim_steel.tga", 2,
     "Nguyên liệu cơ bản để Cường hóa và Ghép chỉ số vũ khí.", &PlayerState::SteelCount},
    {"composite", "material", "Chất Dẻo", "lobby/wim_composite.tga", 2,
     "Vật liệu tổng hợp dùng cho Cường hóa và Ghép chỉ số vũ khí.", &PlayerState::CompositeCount},
    {"luck", "material", "Ổn Áp May Mắn", "lobby/intensify_luck.tga", 3,
     "Tăng gấp đôi điểm kinh nghiệm cường hóa nhận được.", &PlayerState::LuckGearCount},
    {"trans", "material", "Dầu Ăn Kế Thừa", "lobby/intensify_translation.tga", 4,
     "Chuyển giao 100% kinh nghiệm cường hóa sang vũ khí khác không hao hụt.",
     &PlayerState::TranslationGearCount},
    {"abrasive", "material", "Nước Hoa Quý", "lobby/wim_abrasive.tga", 3,
     "Phụ gia tinh luyện dùng khi Ghép thuộc tính phụ UP-02 cho vũ khí.", &PlayerState::AbrasiveCount},
    {"lock", "material", "Khóa Chỉ Số", "lobby/intensify_lock.tga", 4,
     "Giữ cố định loại thuộc tính phụ khi Ghép chỉ số vũ khí.", &PlayerState::PropertyLockCount},
    {"unbind", "material", "Thuốc Gỡ Ngọc", "lobby/intensify_release.tga", 3,
     "Tháo ngọc đã khảm trên Thẻ Avatar nguyên vẹn về túi.", &PlayerState::UnbindCardCount},
    {"drill", "material", "Mũi Khoan Thẻ", "lobby/intensify_notch.tga", 4,
     "Đục mở khóa lỗ khảm ngọc mới trên Thẻ Avatar.", &PlayerState::SocketDrillCount},
    {"pet_food", "material", "Thức Ăn Pet", "lobby/pet_food01.tga", 3,
     "Dinh dưỡng huấn luyện tăng cấp cho Pet 3D đồng hành.", &PlayerState::PetFoods},
    {"common_book", "material", "Sách Hành Trình Viễn Chinh", "lobby/book_worldview01.tga", 4,
     "Sách cổ dùng nâng cấp Tinh Thông Kỹ Năng Boss.", &PlayerState::CommonBossBookCount},
    {"tem", "currency", "Phiếu Tem Thưởng", "duihuanquan.tga", 4,
     "Cộng trực tiếp Tem dùng mua sắm & đấu giá.", &PlayerState::LocalTem},
    {"gold", "currency", "Túi Vàng May Mắn", "lobby/choujiang_jinbi.tga", 3,
     "Cộng trực tiếp Vàng vào tài khoản chung.", &PlayerState::LocalGold},
};

// The id is trimmed and lowered before the search, so " Steel " finds "steel". Null means that the
// id has no counter.
const CountedItem* FindCountedItem(std::string_view itemId) {
    const auto item = std::ranges::find(kCountedItems, eng::lower(eng::trim(itemId)), &CountedItem::Id);
    return item == std::end(kCountedItems) ? nullptr : &*item;
}

/// Weapons of a treasure chest have one of these in their names.
const std::vector<std::string_view>& SuffixesOfTier(int chestTier) {
    static const std::vector<std::string_view> bronze{"_02", "_03", "_04"};
    static const std::vector<std::string_view> silver{"_05", "_06", "_07", "_08", "_16"};
    static const std::vector<std::string_view> gold{"_09", "_10", "_11", "_12", "_13",
                                                    "_14", "_15", "_20", "_21", "_22"};
    // Tiers other than 0 and 1 count as gold, so an unexpected number still gives a list.
    return chestTier == 0 ? bronze : chestTier == 1 ? silver : gold;
}

bool IsOrdinaryWeapon(const ShopItemRecord& item) {
    return item.ShopTab == ShopItemKind::Weapon && !item.ChestOnly;
}

// The suffix may stand anywhere in the lowered resource name, not just at its end. The weapon must
// also have a mesh in the archives under one of two file names; otherwise the pool would offer
// something that has no model to show.
bool BelongsToTier(const ShopItemRecord& item, int chestTier, const ArchiveStore& archives) {
    const std::string& resource = item.LowerResource();
    const auto contained = [&](std::string_view suffix) {
        return resource.find(suffix) != std::string::npos;
    };
    if (std::ranges::none_of(SuffixesOfTier(chestTier), contained)) return false;
    const std::string folder = "mesh/weapon/" + resource;
    return archives.HasPdeEntry(folder + "/rv1_lod0.mesh.cache") ||
           archives.HasPdeEntry(folder + "/rvr1_lod0.mesh.cache");
}

/// The shop owns it.
ShopItemRef Borrowed(const ShopItemRecord& item) { return {ShopItemRef(), &item}; }

/// Usable ones first, then by sid.
template <class CanUse> void SortFor(std::vector<ShopItemRef>& pool, CanUse canUse) {
    const auto sid = [](const ShopItemRef& item) { return item->Sid; };
    // Checking first avoids a sort when the shop already lists its items by sid.
    if (!std::ranges::is_sorted(pool, {}, sid)) std::ranges::stable_sort(pool, {}, sid);
    // The partition has to be stable to keep the sid order within both groups. With sids 5, 2 and
    // 9, of which only 9 is usable, the result is 9, 2, 5.
    std::ranges::stable_partition(pool, [&](const ShopItemRef& item) { return canUse(*item); });
}

bool CanUseSubtype(Occupation occ, const ShopItemRecord& item) {
    return CanOccupationUseWeaponSubType(occ, item.Subtype);
}

// Builds a full weapon record from a featured entry, borrowing the sid and, if the entry has no
// name, the display name from a matching shop weapon.
ShopItemRecord MakeFeatured(const PcChestFeaturedWeapon& weapon, int keyGoldPrice, int& nextSid) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    const std::string token = ExtractWeaponFolderToken(weapon.Folder);
    const ShopItemRecord* const known = FindShopWeapon(token);
    ShopItemRecord item;
    // A usable shop sid is kept, and the counter advances only when there is none. Starting at
    // 871, an unknown weapon, one with shop sid 40 and another unknown one get 871, 40 and 872.
    item.Sid = known && known->Sid >= 1 ? known->Sid : nextSid++;
    item.ShopTab = ShopItemKind::Weapon;
    item.Subtype = ResolveWeaponSubTypeFromId(token);
    item.Resource = content ? content->Models().ResolveVerifiedWeaponMeshPath(token, item.Subtype)
                            : "mesh/weapon/" + token + "/rv1_lod0";
    item.DisplayName = !weapon.Name.empty()                   ? weapon.Name
                       : known && !known->DisplayName.empty() ? known->DisplayName
                                                              : token;
    const Occupation primary = ResolvePrimaryOccupationForWeapon(token);
    // Grenades suit all classes. A weapon without a primary class gets an empty mask, and any
    // other is limited to that one class.
    item.OccupationMask = item.Subtype == kGrenadeSubtype ? kAllClassesMask
                          : primary == Occupation::None   ? 0
                                                          : MaskOf(primary);
    item.Grade = std::clamp(weapon.Grade, 2, 5);
    item.ChestOnly = true;
    // The price follows the chest's key price but has a floor: a key price of 5000 gives 22000,
    // and one of 30000 gives 30000.
    item.GoldPrice = std::max(22000, keyGoldPrice);
    return item;
}

} // namespace

const ShopItemRecord* FindShopWeapon(std::string_view folder) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content) return nullptr;
    // The result points into the catalog's own list, so copy what you need instead of storing the
    // pointer.
    for (const ShopItemRecord& item : content->Shop().ShopItems) {
        if (item.ShopTab == ShopItemKind::Weapon && eng::equalCaseless(item.FolderToken(), folder))
            return &item;
    }
    return nullptr;
}

// The order of the lookups matters: granting and counting also try the quick items first, and an
// id has to mean the same item in all three.
BonusItemMeta ResolvePcChestBonusItemMeta(std::string_view itemId) {
    if (const BattleQuickItemDef* const item = FindBattleQuickItemDef(itemId))
        return {"medicine", std::string(item->Name), std::string(item->IconPath),
                std::clamp(item->Grade, 2, 5),
                std::string(item->EffectSummaryVi.empty() ? item->Description : item->EffectSummaryVi)};
    if (const CountedItem* const item = FindCountedItem(itemId))
        return {std::string(item->Kind), std::string(item->DisplayName),
                "ui/skinf/" + std::string(item->Icon), item->Grade, std::string(item->EffectDesc)};
    // An unknown id serves as its own display name, under the steel icon.
    return {"material", itemId.empty() ? "Vật Phẩm Phụ" : std::string(itemId), "ui/skinf/lobby/wim_steel.tga",
            2, "Vật phẩm hỗ trợ chiến đấu & chế tạo."};
}

ShownBonusItem DescribeBonusItem(const PcChestBonusItemEntry& item) {
    ShownBonusItem shown{item, ResolvePcChestBonusItemMeta(item.ItemId)};
    PcChestBonusItemEntry& entry = shown.Entry;
    // A name that merely repeats the id counts as unset, so that players see a proper name
    // instead.
    if (entry.Name.empty() || eng::equalCaseless(entry.Name, entry.ItemId))
        entry.Name = shown.Meta.DisplayName;
    if (entry.Kind.empty()) entry.Kind = shown.Meta.Kind;
    if (entry.IconPath.empty()) entry.IconPath = shown.Meta.IconPath;
    // A grade below 1 means unset and takes the item's own. The result is then held to 2 to 5, so
    // an entry grade of 0 with an item grade of 3 gives 3, while 1 gives 2 and 9 gives 5.
    entry.Grade = std::clamp(entry.Grade < 1 ? shown.Meta.Grade : entry.Grade, 2, 5);
    entry.Quantity = std::max(1, entry.Quantity);
    return shown;
}

ShownWing DescribeWing(const PcChestFeaturedWing& wing) {
    ShownWing shown;
    shown.Token = ExtractWingToken(wing.WingId);
    // The canonical name wins even if the chest supplies one; the token is the last resort.
    shown.DisplayName = TryResolveCanonicalWingVietnameseName(shown.Token)
                            .value_or(wing.Name.empty() ? shown.Token : wing.Name);
    shown.IconPath = "ui/skinf/lobby/" + shown.Token + "_indie.tga";
    shown.Grade = std::clamp(wing.Grade, 3, 5);
    return shown;
}

std::vector<PcChestFeaturedWing> WingsOf(const PcChestCatalogEntry& chest) {
    return chest.FeaturedWings.empty() ? BuildAll40FeaturedWings() : chest.FeaturedWings;
}

bool DropsWings(const PcChestCatalogEntry& chest) {
    return chest.IsWingChest || eng::equalCaseless(chest.Code, "ruong_canh");
}

std::string ChestRewards::GrantPcChestBonusItem(const PcChestBonusItemEntry& item) {
    // The same minimum of one applies when the item is described, so the amount granted matches
    // the amount shown.
    const int quantity = std::max(1, item.Quantity);
    if (FindBattleQuickItemDef(item.ItemId)) {
        _items.AddBattleMedicineCount(item.ItemId, quantity, false);
    } else {
        const CountedItem* const counted = FindCountedItem(item.ItemId);
        // Both branches name a counter in the player's state, not a copy of its value, so the
        // amount lands in the state directly.
        Earn(counted ? _player.*counted->Holding : _player.SteelCount, quantity);
    }
    return ResolvePcChestBonusItemMeta(item.ItemId).EffectDesc;
}

int ChestRewards::GetPcChestBonusItemOwnedCount(std::string_view itemId) {
    if (FindBattleQuickItemDef(itemId)) return _items.GetBattleMedicineCount(itemId);
    const CountedItem* const counted = FindCountedItem(itemId);
    // An id without a counter reports 0 and not the steel held.
    return counted ? _player.*counted->Holding : 0;
}

std::vector<ShopItemRef> ChestRewards::GetOfficialChestPreviewPool(int chestTier,
                                                                   Occupation currentOcc) const {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    std::vector<ShopItemRef> pool;
    if (!content) return pool;
    const std::vector<ShopItemRecord>& items = content->Shop().ShopItems;
    for (const ShopItemRecord& item : items) {
        if (IsOrdinaryWeapon(item) && !item.Resource.empty() &&
            BelongsToTier(item, chestTier, content->Archives()))
            pool.push_back(Borrowed(item));
    }
    // If no weapon passes the tier test, all ordinary weapons are offered, without the name and
    // mesh checks. The pool is then empty only if the shop has no ordinary weapon.
    if (pool.empty()) {
        for (const ShopItemRecord& item : items) {
            if (IsOrdinaryWeapon(item)) pool.push_back(Borrowed(item));
        }
    }
    SortFor(pool, [&](const ShopItemRecord& item) { return CanUseSubtype(currentOcc, item); });
    return pool;
}

std::vector<ShopItemRef> ChestRewards::GetPcChestRewardPool(int chestCatalogIdx,
                                                            Occupation currentOcc) const {
    // The catalog may be released on return: the pool entries point into the shop or own their
    // record, and none refers to the chest.
    const std::shared_ptr<const ChestCatalog> catalog = OfficialChestCatalog();
    return GetPcChestRewardPool(ChestAt(*catalog, chestCatalogIdx), currentOcc);
}

std::vector<ShopItemRef> ChestRewards::GetPcChestRewardPool(const PcChestCatalogEntry& chest,
                                                            Occupation currentOcc) const {
    const bool special =
        eng::equalCaseless(chest.Code, "giang_sinh") || eng::equalCaseless(chest.Code, "hac_vu_tru");
    // The featured list becomes the pool only if it has entries and the minimum grade is at least
    // 5, or if the chest has one of the two special codes. A special chest does not fall back to
    // the shop, so without featured weapons its pool is empty.
    if (!special && (chest.FeaturedWeapons.empty() || chest.MinGrade < 5)) {
        // Minimum grades 4 and up map to gold, 3 to silver and anything lower to bronze.
        const int tier = chest.MinGrade >= 4 ? 2 : chest.MinGrade == 3 ? 1 : 0;
        if (chest.OccLock <= Occupation::None) return GetOfficialChestPreviewPool(tier, currentOcc);
        // A locked chest is sorted for the class it is locked to, whatever class is being played.
        std::vector<ShopItemRef> pool = GetOfficialChestPreviewPool(tier, chest.OccLock);
        // Those that the class can use come first.
        const auto others = std::ranges::find_if_not(
            pool, [&](const ShopItemRef& item) { return CanUseSubtype(chest.OccLock, *item); });
        // The usable weapons form the front of the pool, so the rest can be cut off in one step.
        // If the very first one is unusable, none is usable, and the whole pool is kept rather
        // than left empty.
        if (others != pool.begin()) pool.erase(others, pool.end());
        return pool;
    }

    std::vector<ShopItemRef> pool;
    // The counter restarts on each call, so opening the same list again gives its unknown weapons
    // the same sids.
    int nextSid = 871;
    for (const PcChestFeaturedWeapon& weapon : chest.FeaturedWeapons) {
        if (!weapon.Folder.empty())
            pool.push_back(
                std::make_shared<ShopItemRecord>(MakeFeatured(weapon, chest.KeyGoldPrice, nextSid)));
    }
    // Here the test looks at the weapon's resource, not just its subtype as in the tier pools. It
    // only affects the order; unusable weapons stay in the pool.
    SortFor(pool,
            [&](const ShopItemRecord& item) { return CanOccupationUseWeapon(currentOcc, item.Resource); });
    return pool;
}

} // namespace lumivex
