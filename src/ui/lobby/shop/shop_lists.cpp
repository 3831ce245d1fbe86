/*
 * Picks the records that the shop's categories offer and puts them in display order. Weapons,
 * rings, badges, chests and props come out of the item catalog through one shared filter, as
 * pointers to the catalog's own records, and weapons and rings are then sorted by rarity. Pets and
 * the built-in badges are generated as new records and returned by value, so the caller has to
 * keep that vector alive while it uses pointers into it. Chests for the chest page are returned as
 * indices into their own catalog.
 */
#include "ui/lobby/shop/shop_lists.h"

#include "content/catalogs/game_texts.h"
#include "content/catalogs/item_grades.h"
#include "content/catalogs/item_names.h"
#include "content/catalogs/model_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "content/data_manager.h"
#include "engine/text.h"
#include "progression/shop/purchases.h"
#include "ui/palette.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <utility>

namespace lumivex {

using namespace eng;

namespace {

constexpr int kMeleeSubtype = 6, kBombSubtype = 10;

template <class Predicate> ShopList Select(LumivexDataManager& content, Predicate keep) {
    ShopList list;
    for (ShopItemRecord& item : content.Shop().ShopItems) {
        if (keep(item)) list.push_back(&item);
    }
    return list;
}

/// Resolving a grade may search the whole catalog, so each key is computed once.
void SortByRarity(LumivexDataManager& content, ShopList& list, bool bySubtype) {
    using Keyed = std::pair<std::tuple<int, int, int, int>, ShopItemRecord*>;
    std::vector<Keyed> keyed;
    keyed.reserve(list.size());
    for (ShopItemRecord* item : list)
        keyed.push_back(
            {{RarityBucketOf(content, *item), bySubtype ? item->Subtype : 0, item->GoldPrice, item->Sid},
             item});
    // The projection compares the tuples alone, never the pointers, so records with equal keys
    // stay in catalog order. Price comes before id: within one bucket and subtype, 500 gold with
    // id 20 precedes 900 gold with id 3.
    std::ranges::stable_sort(keyed, {}, &Keyed::first);
    std::ranges::transform(keyed, list.begin(), &Keyed::second);
}

} // namespace

int RarityBucketOf(LumivexDataManager& content, const ShopItemRecord& item) {
    return GetAuthenticRaritySortBucket(
        content.Grades().ResolveItemAuthenticGrade(item.Resource, item.Grade));
}

ShopList ListWeapons(LumivexDataManager& content, Occupation occupation, bool special) {
    ShopList list = Select(content, [&](const ShopItemRecord& item) {
        return !item.ChestOnly && item.ShopTab == ShopItemKind::Weapon &&
               IsSpecialOrOtherWeapon(item.Resource, item.OccupationMask) == special &&
               CanOccupationUseWeapon(occupation, item.Resource);
    });
    SortByRarity(content, list, true);
    return list;
}

// Melee and bomb can overlap: a record of the bomb subtype whose resource contains "stick" is in
// both groups. Special guns are whatever neither test catches, so widening one of the tests also
// shrinks that group.
bool IsInSpecialGroup(const ShopItemRecord& item, int group) {
    const bool melee = item.Subtype == kMeleeSubtype || containsCaseless(item.Resource, "stick") ||
                       containsCaseless(item.Resource, "knives");
    const bool bomb = item.Subtype == kBombSubtype;
    switch (group) {
    case kMeleeGroup:
        return melee;
    case kBombGroup:
        return bomb;
    case kSpecialGunGroup:
        return !melee && !bomb;
    default:
        return true;
    }
}

ShopList ListRings(LumivexDataManager& content) {
    OrderedSet keys;
    ShopList list = Select(content, [&](const ShopItemRecord& item) {
        // The tab is tested first, so a record from another tab cannot claim a ring's key.
        return item.ShopTab == ShopItemKind::Ring && keys.add(NormalizeCanonicalRingKey(item.Resource));
    });
    SortByRarity(content, list, false);
    return list;
}

ShopList ListBadges(LumivexDataManager& content) {
    return Select(content, [](const ShopItemRecord& item) { return item.ShopTab == ShopItemKind::Badge; });
}

ShopList ListChestsAndProps(LumivexDataManager& content) {
    return Select(content, [](const ShopItemRecord& item) {
        return item.ShopTab == ShopItemKind::Chest || item.ShopTab == ShopItemKind::Prop;
    });
}

std::vector<ShopItemRecord> MakePetRecords(LumivexDataManager& content) {
    std::vector<ShopItemRecord> records;
    // Skipped models use up no number: if the second of three is an egg, the other two get 95001
    // and 95002. The ids follow the order of the model list and stay below the badges' 96001 for
    // up to 1000 pets.
    int nextSid = 95001;
    for (const ModelCatalogItem& pet : content.Models().PetModels) {
        if (pet.Id.empty() || containsCaseless(pet.Id, "/egg/") || equalCaseless(pet.Name, "egg")) continue;
        ShopItemRecord& record = records.emplace_back();
        record.Sid = nextSid++;
        record.ShopTab = ShopItemKind::Pet;
        record.Resource = pet.Id;
        record.DisplayName = TryResolveCanonicalPetVietnameseName(pet.Id, pet.Name);
        record.Grade = 4;
        record.GoldPrice = kPetGoldPrice;
    }
    return records;
}

std::vector<ShopItemRecord> MakeBadgeRecords(LumivexDataManager& content) {
    std::vector<ShopItemRecord> records;
    int nextSid = 96001;
    for (const std::string& resource : content.Models().BadgeResources) {
        if (resource.empty()) continue;
        ShopItemRecord& record = records.emplace_back();
        record.Sid = nextSid++;
        record.ShopTab = ShopItemKind::Badge;
        record.Resource = resource;
        record.DisplayName = content.Texts().ResolveShopItemDisplayByResource(
            resource, "Huy Hiệu Vinh Quang " + upper(resource));
        record.Grade = 3;
        record.GoldPrice = 3500;
    }
    return records;
}

std::vector<int> ListChestIndices(const ChestCatalog& catalog) {
    constexpr std::array kFeaturedOrder{12, 11, 10, 0, 1, 2, 5, 6, 7, 8, 9, 4, 3};
    const int size = static_cast<int>(catalog.size());
    std::vector<int> indices;
    const auto take = [&](int index) {
        // The size test has to come first, because the featured order names indices up to 12 and
        // the catalog may be shorter.
        if (index < size && catalog[index].Active && std::ranges::count(indices, index) == 0)
            indices.push_back(index);
    };
    std::ranges::for_each(kFeaturedOrder, take);
    // Adds the active chests that the featured order leaves out; the count test drops those
    // already taken. Five active chests come out as 0, 1, 2, 4, 3.
    for (int index = 0; index < size; ++index) take(index);
    return indices;
}

} // namespace lumivex
