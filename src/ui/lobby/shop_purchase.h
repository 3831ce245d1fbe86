#pragma once

#include "progression/shop/purchases.h"

#include <string_view>

/// What the shop's cards and the details of a weapon share when they sell.
namespace lumivex {

/// In gold, after the service's discount.
int CurrentShopPrice(const ShopItemRecord& item);

/// Buys for this price and puts the purchase on the hero. A weapon takes the slot that holds one of its kind,
/// else the one in hand. A copy stays in the bag: it is bought as material for the first one.
ShopPurchase BuyForHero(LumivexGameSystems& player, const ShopItemRecord& item, std::string_view title,
                        int price);

} // namespace lumivex
