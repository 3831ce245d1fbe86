#pragma once

#include "progression/outcome.h"

#include <string>

/// What the shop, the card deck and the pets tab charge, and the purchases that belong to no other rule.
namespace lumivex {

struct AvatarCardDefinition;
struct PcChestCatalogEntry;
struct PlayerState;
struct ShopItemRecord;

inline constexpr int kPetGoldPrice = 15000;
inline constexpr int kMaxDiscountPercent = 95;
inline constexpr int kMaxChestsPerPurchase = 50; ///< also of keys

/// The gold price of a catalog record after the service's discount; at least 1.
int ShopItemPrice(const ShopItemRecord& item, int discountPercent);
int ChestGoldPriceOf(const PcChestCatalogEntry& chest);
int ChestStarPriceOf(const PcChestCatalogEntry& chest);
int AvatarCardGoldPrice(const AvatarCardDefinition& card);

// These change the state only: the caller updates the hero and then calls `NotifyChanged`.

/// Pays in stamps, else in stars, else in gold.
Outcome TryBuyAvatarCard(PlayerState& player, const AvatarCardDefinition& card);
/// The pet is summoned immediately.
Outcome TryBuyPet(PlayerState& player, const std::string& petId, const std::string& petName);
/// All pets share one level.
Outcome TryFeedPet(PlayerState& player, const std::string& petId);
/// Grants the contents of a catalog record that is not a weapon, ring, pet or badge.
void GrantSupplyBundle(PlayerState& player);

} // namespace lumivex
