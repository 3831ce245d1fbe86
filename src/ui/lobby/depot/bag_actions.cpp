#include "ui/lobby/depot/bag_actions.h"

#include "battle/player/avatar_gestures.h"
#include "battle/player/player_facade.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "engine/text.h"
#include "progression/cards/avatar_cards.h"
#include "progression/game_systems.h"
#include "progression/items/quick_items.h"
#include "progression/items/ring_box.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_bag.h"
#include "ui/lobby/depot/bag_entries.h"
#include "ui/lobby/routes.h"
#include "ui/mobile_ui_manager.h"
#include "ui/shell/item_access.h"
#include "ui/shell/showroom_access.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>

namespace lumivex {

using eng::format;

namespace {

/// Weapons of these stored subtypes go into the last slot, all others into the active one.
bool BelongsInLastSlot(int subtype) { return subtype == 7 || subtype == 15; }

void WieldWeapon(const ItemAccess& items, const OwnedWeaponInstance& weapon) {
    constexpr int kLastSlot = 2;
    const std::string& name = weapon.DisplayName;
    const int held =
        items.Player.Weapons().FindEquippedSlotForInstance(items.Occupation(), weapon.InstanceId);
    if (held >= 0) {
        items.Battle.Weapons().Slots().SwitchToWeaponSlot(held, true);
        ShowToast(format("Đang cầm [{0}] tại Ô {1}!", name, held + 1));
        return;
    }
    const int slot = BelongsInLastSlot(weapon.Subtype) ? kLastSlot : items.ActiveWeaponSlot();
    ShowToast(EquipWeapon(items, slot, weapon) ? format("★ Đã trang bị [{0}] vào Ô {1}!", name, slot + 1)
                                               : "Nhân vật hiện tại không thể trang bị [" + name + "]!");
}

void ToggleWing(const ItemAccess& items, const V539BagSlotItem& wing) {
    items.Battle.Showroom().Stage().ApplyEquippedWingImmediate(wing.IsEquipped ? "" : wing.ResourceId, true,
                                                               true);
    ShowToast(wing.IsEquipped ? "Đã tháo Cánh 3D!" : "★ Đã đeo " + wing.Title + "!");
}

void ToggleRing(const ItemAccess& items, const V539BagSlotItem& ring) {
    LumivexGameSystems& player = items.Player;
    if (ring.IsEquipped) {
        player.Rings().UnequipRingSlot(ring.EquippedSlotHint);
        ShowToast("Đã tháo " + ring.Title + "!");
    } else {
        const int slot = !player.EquippedRingSlot1.empty() && player.EquippedRingSlot2.empty() ? 1 : 0;
        player.Rings().EquipRingToSlot(slot, ring.ResourceId);
        ShowToast(format("★ Đã đeo {0} vào Ô Nhẫn {1}!", ring.Title, slot + 1));
    }
    items.RefreshShowroomHero();
}

/// For the badge and the pet, of which the hero has one or none.
void ToggleWorn(const ItemAccess& items, const V539BagSlotItem& entry, std::string& worn) {
    worn = entry.IsEquipped ? "" : entry.ResourceId;
    items.Player.NotifyChanged();
    items.RefreshShowroomHero();
}

void ToggleBattleItem(const ItemAccess& items, const V539BagSlotItem& item) {
    if (item.IsEquipped) {
        items.Player.BattleItems().EquipBattleQuickItem(item.EquippedSlotHint, "");
        ShowToast(format("Đã tháo [{0}] khỏi Ô {1}!", item.Title,
                         item.EquippedSlotHint + kFirstBattleItemSlotNumber));
        return;
    }
    const auto& slots = items.Player.EquippedBattleItems;
    const auto empty = std::ranges::find(slots, "");
    const int slot = empty == slots.end() ? 0 : static_cast<int>(empty - slots.begin());
    items.Player.BattleItems().EquipBattleQuickItem(slot, item.ResourceId);
    ShowToast(format("★ Đã gắn [{0}] vào Ô {1}!", item.Title, slot + kFirstBattleItemSlotNumber));
}

void ToggleCard(const ItemAccess& items, const V539BagSlotItem& card) {
    items.Battle.Showroom().Stage().SelectAvatarCard(card.IsEquipped ? -1 : card.AvatarCardListIdx);
    ShowToast(card.IsEquipped ? "Đã tháo Thẻ Avatar — về ngoại hình gốc!" : "★ Đã mặc " + card.Title + "!");
}

void DeleteCard(const ItemAccess& items, const V539BagSlotItem& card) {
    // Deleting may shift the catalog's indices, so ask first.
    const bool worn = items.SelectedAvatarCardIndex() == card.AvatarCardListIdx;
    const Outcome outcome = items.Player.Cards().TryDeleteAvatarCard(&items.Content, card.AvatarCardDef->Sid);
    if (outcome) {
        if (worn) items.Battle.Showroom().Stage().SelectAvatarCard(-1);
        RefreshHeaderAndPanel();
    }
    ShowToast(outcome.Message);
}

} // namespace

void RunPrimaryBagAction(const ItemAccess& items, const V539BagSlotItem& entry) {
    switch (entry.Kind) {
    case V539BagEntryKind::Weapon:
        if (!CanOccupationEquipOwnedWeapon(items.Occupation(), entry.WeaponInst.get())) {
            ShowWrongClassToast(*entry.WeaponInst);
            return;
        }
        WieldWeapon(items, *entry.WeaponInst);
        break;
    case V539BagEntryKind::Wing:
        ToggleWing(items, entry);
        break;
    case V539BagEntryKind::Ring:
        ToggleRing(items, entry);
        break;
    case V539BagEntryKind::Badge:
        ToggleWorn(items, entry, items.Player.EquippedBadgeRes);
        ShowToast(entry.IsEquipped ? "Đã tháo Huy Hiệu!" : "★ Đã gắn " + entry.Title + "!");
        break;
    case V539BagEntryKind::Pet:
        ToggleWorn(items, entry, items.Player.EquippedPetId);
        ShowToast(entry.IsEquipped ? "Đã cất Thú Cưng!" : "★ Đã triệu hồi " + entry.Title + "!");
        break;
    case V539BagEntryKind::BattleMedicine:
        ToggleBattleItem(items, entry);
        break;
    case V539BagEntryKind::Material:
        break;
    case V539BagEntryKind::Chest:
        OpenPcChestMachineModal(entry.ChestIndex);
        return;
    case V539BagEntryKind::Emotion:
        PerformGesture(items, entry);
        ShowToast("★ Biểu diễn " + entry.Title + "!");
        break;
    case V539BagEntryKind::AvatarCard:
        ToggleCard(items, entry);
        break;
    }
    PlayCue(&MobileSoundSynthesizer::PlayUiEquip);
    SyncLoadoutWithRoom();
    RefreshHeaderAndPanel();
}

void DeleteBagEntry(const ItemAccess& items, const V539BagSlotItem* entry) {
    if (entry && entry->AvatarCardDef)
        DeleteCard(items, *entry);
    else if (entry && entry->WeaponInst)
        ReportAndRefresh(items.Player.Bag().TryDeleteOrDecomposeBagWeapon(entry->WeaponInst.get()));
    else
        ShowToast("Chọn 1 vũ khí hoặc Thẻ Avatar DIY chưa mặc để tách/xóa!");
}

std::string RequiredClassOf(const OwnedWeaponInstance& weapon) {
    return WeaponClassLabel(weapon.Resource, weapon.Subtype, "Phái khác");
}

void ShowWrongClassToast(const OwnedWeaponInstance& weapon) {
    ShowToast("Chỉ hệ [" + RequiredClassOf(weapon) + "] mới được đeo [" + weapon.DisplayName + "]!");
}

bool EquipWeapon(const ItemAccess& items, int slot, const OwnedWeaponInstance& weapon) {
    return items.Battle.Weapons().Slots().EquipWeaponInstanceToSlot(slot, &weapon, true);
}

void PerformGesture(const ItemAccess& items, const V539BagSlotItem& entry) {
    items.Battle.Player().Gestures().TriggerOriginalAvatarGesture(entry.GestureClipKey);
}

} // namespace lumivex
