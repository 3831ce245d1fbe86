/*
 * Works out prices and carries out purchases of cards, pets and shop records. The price functions
 * only read a record and fill in a fallback where no price is set. A purchase hands nothing over
 * until TrySpend has succeeded, then changes the player state or calls the system that owns the
 * item. TryBuyShopItem does not work out a price itself but charges what the caller passes.
 */
#include "progression/shop/purchases.h"

#include "content/catalogs/avatar_card.h"
#include "content/catalogs/shop_catalog.h"
#include "content/catalogs/weapon_classes.h"
#include "engine/text.h"
#include "progression/cards/avatar_cards.h"
#include "progression/chests/chest_catalog.h"
#include "progression/chests/chest_draws.h"
#include "progression/game_systems.h"
#include "progression/items/ring_box.h"
#include "progression/wallet.h"
#include "progression/weapons/arsenal.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace lumivex {

namespace {

// The new pet replaces the equipped one at once. Direct purchases and pet records of the shop both
// end here.
void GivePet(PlayerState& player, const std::string& petId) {
    player.OwnedPets.add(petId);
    player.EquippedPetId = petId;
}

} // namespace

int ShopItemPrice(const ShopItemRecord& item, int discountPercent) {
    constexpr int kDefaultPrice = 1200;
    const int base = item.GoldPrice >= 1 ? item.GoldPrice : kDefaultPrice;
    if (discountPercent < 1) return base;
    // Multiplied in 64 bits, so a high price cannot overflow. A price of 1,250 at 15 % gives 85 *
    // 1,250 = 106,250, or 1,062.5, which lrint rounds to 1,062, as halves go to the even number by
    // default. A price of 5 at 95 % would round to 0 and is raised to 1.
    const std::int64_t hundredths = std::int64_t{100 - std::min(discountPercent, kMaxDiscountPercent)} * base;
    return std::max(1, static_cast<int>(std::lrint(static_cast<float>(hundredths) / 100.0f)));
}

// Without a price of its own a chest costs as much as its key, but at least 2,500.
int ChestGoldPriceOf(const PcChestCatalogEntry& chest) {
    return chest.ChestGoldPrice >= 1 ? chest.ChestGoldPrice : std::max(2500, chest.KeyGoldPrice);
}

// The same rule in stars: a key price of 30 gives 45, one of 60 gives 60.
int ChestStarPriceOf(const PcChestCatalogEntry& chest) {
    return chest.ChestStarPrice >= 1 ? chest.ChestStarPrice : std::max(45, chest.KeyStarPrice);
}

int AvatarCardGoldPrice(const AvatarCardDefinition& card) {
    constexpr std::int64_t kMinPrice = 2000, kGoldPerStar = 100;
    // A Price of 149 gives 14,900 gold, while 10 is raised to the minimum of 2,000. The cap comes
    // before the cast, so the result fits an int.
    return static_cast<int>(
        std::clamp<std::int64_t>(card.Price * kGoldPerStar, kMinPrice, std::numeric_limits<int>::max()));
}

Outcome TryBuyAvatarCard(PlayerState& player, const AvatarCardDefinition& card) {
    // The chain stops at the first currency that suffices, so at most one of them is charged.
    if (!TrySpend(player.LocalTem, kCustomCardPrice) && !TrySpend(player.LocalStars, kCustomCardPrice) &&
        !TrySpend(player.LocalGold, AvatarCardGoldPrice(card)))
        return Refused("Cần 149 Tem hoặc 149 Sao để mở Thẻ Avatar!");
    player.OwnedCardSids.add(card.Sid);
    return Done("Đã tạo & trang bị Thẻ Avatar: " + card.DisplayName + "!");
}

Outcome TryBuyPet(PlayerState& player, const std::string& petId, const std::string& petName) {
    if (!TrySpend(player.LocalGold, kPetGoldPrice)) return Refused("Không đủ 15,000 Vàng để mua Pet!");
    GivePet(player, petId);
    return Done("Đã mua & triệu hồi " + petName + "!");
}

Outcome TryFeedPet(PlayerState& player, const std::string& petId) {
    // Checked before the food is spent, so a refusal costs nothing.
    if (!player.OwnedPets.contains(petId)) return Refused("Cần mua Pet trước khi cho ăn!");
    if (!TrySpend(player.PetFoods, 1)) return Refused("Hết thức ăn Pet!");
    Earn(player.PetLevel, 1);
    return Done(eng::format("Pet tăng lên Lv.{0}!", player.PetLevel));
}

bool OwnsWeapon(const PlayerState& player, const ShopItemRecord& item) {
    // Models are compared by folder token, so a different record of the same model counts as
    // owned. A record without a token is ruled out first; otherwise it would match weapons whose
    // resource yields none.
    return !item.FolderToken().empty() &&
           std::ranges::any_of(player.WeaponInventory, [&](const WeaponRef& weapon) {
               return weapon &&
                      eng::equalCaseless(ExtractWeaponFolderToken(weapon->Resource), item.FolderToken());
           });
}

ShopPurchase TryBuyShopItem(LumivexGameSystems& player, const ShopItemRecord& item, std::string_view title,
                            int price) {
    if (!TrySpend(player.LocalGold, price)) return {Refused(eng::format("Không đủ {0:N0} Vàng!", price)), {}};
    ShopPurchase bought{Done(eng::format("Đã mua thành công: {0}!", title)), {}};
    switch (item.ShopTab) {
    case ShopItemKind::Weapon:
        // Has to be asked before the weapon is given, as the new weapon would match itself.
        bought.IsCopy = OwnsWeapon(player, item);
        bought.Weapon = player.Weapons().GiveWonWeapon(WeaponFromShop(item, item.Grade),
                                                       player.ActiveProfileOccupation());
        // GiveWonWeapon also serves gifts and auctions, so the two fields that mark a purchase are
        // set afterwards.
        bought.Weapon->PaidGold = price;
        bought.Weapon->WonGrade = 0;
        break;
    case ShopItemKind::Ring:
        player.Rings().GrantRingToInventory(item.Resource, true);
        break;
    case ShopItemKind::Pet:
        GivePet(player, item.Resource);
        break;
    case ShopItemKind::Badge:
        player.OwnedBadges.add(item.Resource);
        player.EquippedBadgeRes = item.Resource;
        break;
    // The remaining kinds of record all pay out this same bundle.
    default:
        Earn(player.ChestKeys, 3);
        Earn(player.SteelCount, 12);
        Earn(player.CompositeCount, 10);
        break;
    }
    return bought;
}

} // namespace lumivex
