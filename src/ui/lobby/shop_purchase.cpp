/*
 * Prices a shop item and sells it to the player, then shows the result on the hero in the
 * showroom. `BuyForHero` makes the purchase first and touches the showroom only if that succeeded
 * and a showroom exists. A new weapon goes through `Equip`, which picks the slot with
 * `SlotForKind`.
 */
#include "ui/lobby/shop_purchase.h"

#include "battle/state/battle_state.h"
#include "battle/state/hero_loadout.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/catalogs/weapon_classes.h"
#include "net/cloud/cloud_state.h"
#include "net/cloud_service.h"
#include "progression/game_systems.h"
#include "progression/weapons/owned_weapon.h"
#include "ui/shell/lobby_services.h"

namespace lumivex {

namespace {

// The active slot is tested first, so it wins when several slots hold the kind. With slot 2 active
// and the kind only in slot 0, the result is 0; if no slot holds it, the result is 2.
int SlotForKind(const HeroLoadout& loadout, WeaponClass kind) {
    const auto holdsKind = [&](int slot) { return loadout.WeaponSlots[slot].WeaponClass == kind; };
    const int active = loadout.ActiveWeaponSlot;
    if (holdsKind(active)) return active;
    for (int slot = 0; slot < kBattleWeaponSlots; ++slot) {
        if (holdsKind(slot)) return slot;
    }
    return active;
}

void Equip(const ShowroomAccess& showroom, const OwnedWeaponInstance& weapon) {
    // A try-on that is still shown would hide the new weapon.
    showroom.Previews.ClearFrontPreviewState(false);
    LumivexBattleController& battle = showroom.Battle;
    const WeaponClass kind = ClassifyWeapon(weapon.Resource, weapon.Subtype);
    battle.Weapons().Slots().EquipWeaponInstanceToSlot(SlotForKind(*battle.State().Loadout, kind), &weapon,
                                                       false);
    // Comes last, so that the room is told of the loadout with the new weapon in it.
    SyncLoadoutWithRoom();
}

} // namespace

int CurrentShopPrice(const ShopItemRecord& item) {
    LumivexCloudOnlineService* cloud = LumivexCloudOnlineService::Instance();
    // Without a cloud service the discount is 0 percent.
    return ShopItemPrice(item, cloud ? cloud->State().LiveServerConfig.shopDiscountPercent : 0);
}

ShopPurchase BuyForHero(LumivexGameSystems& player, const ShopItemRecord& item, std::string_view title,
                        int price) {
    // Lives until the function returns, so the purchase, the equipping and the notification all
    // fall inside one batch.
    const PlayerChanges::SaveBatch batch(player);
    const ShopPurchase bought = TryBuyShopItem(player, item, title, price);
    if (!bought) return bought;
    if (const auto showroom = FindShowroom()) {
        if (!bought.Weapon)
            showroom->Stage.RefreshShowroomHero();
        else if (!bought.IsCopy)
            Equip(*showroom, *bought.Weapon);
    }
    player.NotifyChanged();
    return bought;
}

} // namespace lumivex
