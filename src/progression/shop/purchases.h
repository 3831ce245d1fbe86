#pragma once

#include "progression/outcome.h"

#include <memory>
#include <string>
#include <string_view>

/// What the shop, the card deck and the pets tab charge, and the purchases that belong to no other rule.
namespace lumivex {

class LumivexGameSystems;
struct AvatarCardDefinition;
struct OwnedWeaponInstance;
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

/// Whether the active class has a weapon of that model.
bool OwnsWeapon(const PlayerState& player, const ShopItemRecord& item);
struct ShopPurchase : Outcome {
    std::shared_ptr<OwnedWeaponInstance> Weapon; ///< null for anything else
    bool IsCopy = false;                         ///< The player had such a weapon already.
};
/// Takes this price in gold for a catalog record. Rings, pets and badges are worn at once; a weapon is left
/// to the caller, since the slots are the battle's. Hold a `SaveBatch` until it is equipped.
ShopPurchase TryBuyShopItem(LumivexGameSystems& player, const ShopItemRecord& item, std::string_view title,
                            int price);

} // namespace lumivex
