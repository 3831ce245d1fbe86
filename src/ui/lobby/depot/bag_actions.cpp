/*
 * Carries out what the player does to one bag entry: it picks a branch by the entry's kind,
 * changes the player state or the showroom, and tells the result in a toast. The entry is a
 * snapshot taken when the list was built, so its equipped flag and slot hint describe the state
 * before the action, and the toasts rely on that. Branches that run to the end of the main switch
 * share a closing step that plays a cue, syncs the room and rebuilds the panel. Deleting goes
 * another way and refreshes by its own rules.
 */
#include "ui/lobby/depot/bag_actions.h"

#include "battle/player/avatar_gestures.h"
#include "battle/player/player_facade.h"
#include "battle/weapons/weapon_slots.h"
#include "battle/weapons/weapons_facade.h"
#include "content/catalogs/weapon_classes.h"
#include "engine/text.h"
#include "engine/ui.h"
#include "progression/cards/avatar_cards.h"
#include "progression/game_systems.h"
#include "progression/items/quick_item_catalog.h"
#include "progression/items/quick_items.h"
#include "progression/items/ring_box.h"
#include "progression/weapons/arsenal.h"
#include "progression/weapons/weapon_bag.h"
#include "ui/lobby/depot/bag_entries.h"
#include "ui/mobile_ui_manager.h"
#include "ui/routes/lobby_refresh.h"
#include "ui/routes/shop.h"
#include "ui/shell/lobby_services.h"
#include "ui/shell/showroom_access.h"
#include "ui/widgets/ui_cues.h"

#include <algorithm>

namespace lumivex {

using eng::format;

namespace {

/// Weapons of these stored subtypes go into the last slot, all others into the active one.
bool BelongsInLastSlot(int subtype) { return subtype == 7 || subtype == 15; }

// A weapon that already sits in a slot is not equipped again; the hero just switches to that slot.
// Otherwise the weapon goes into the slot chosen below.
void WieldWeapon(const LobbyServices& game, const OwnedWeaponInstance& weapon) {
    constexpr int kLastSlot = 2;
    const std::string name = eng::literal(weapon.DisplayName);
    const int held = game.Player.Weapons().FindEquippedSlotForInstance(game.Occupation(), weapon.InstanceId);
    // Slots count from 0 and a negative result means the weapon is in none. The toasts count from
    // 1, so slot 0 reads as Ô 1.
    if (held >= 0) {
        game.Showroom.Battle.Weapons().Slots().SwitchToWeaponSlot(held, true);
        ShowToast(format("Đang cầm [{0}] tại Ô {1}!", name, held + 1));
        return;
    }
    // Subtypes 7 and 15 go to index 2, shown as Ô 3, whichever slot is active.
    const int slot = BelongsInLastSlot(weapon.Subtype) ? kLastSlot : game.ActiveWeaponSlot();
    // The equip call runs inside the condition, so the toast reports what really happened.
    ShowToast(EquipWeapon(game, slot, weapon) ? format("★ Đã trang bị [{0}] vào Ô {1}!", name, slot + 1)
                                              : "Nhân vật hiện tại không thể trang bị [" + name + "]!");
}

void ToggleWing(const LobbyServices& game, const V539BagSlotItem& wing) {
    // A wing that is worn is taken off by passing no id; otherwise its model id is put on.
    game.Showroom.Stage.ApplyEquippedWingImmediate(wing.IsEquipped ? "" : wing.ResourceId, true, true);
    ShowToast(wing.IsEquipped ? "Đã tháo Cánh 3D!" : "★ Đã đeo " + wing.Title + "!");
}

void ToggleRing(const LobbyServices& game, const V539BagSlotItem& ring) {
    LumivexGameSystems& player = game.Player;
    if (ring.IsEquipped) {
        // The hint is the slot in which AddRings found this ring, 0 or 1.
        player.Rings().UnequipRingSlot(ring.EquippedSlotHint);
        ShowToast("Đã tháo " + ring.Title + "!");
    } else {
        // Index 1 is picked when the first slot is taken and the second is free. Both free gives
        // 0, and both taken also gives 0, so a third ring replaces the one in the first slot.
        const int slot = !player.EquippedRingSlot1.empty() && player.EquippedRingSlot2.empty() ? 1 : 0;
        player.Rings().EquipRingToSlot(slot, ring.ResourceId);
        ShowToast(format("★ Đã đeo {0} vào Ô Nhẫn {1}!", ring.Title, slot + 1));
    }
    // Comes after both branches so that the hero is redrawn with the new rings.
    game.Showroom.Stage.RefreshShowroomHero();
}

/// For the badge and the pet, of which the hero has one or none.
void ToggleWorn(const LobbyServices& game, const V539BagSlotItem& entry, std::string& worn) {
    // The reference is to a field of the player state itself, so this assignment is the whole
    // change and the notification has to follow it.
    worn = entry.IsEquipped ? "" : entry.ResourceId;
    game.Player.NotifyChanged();
    game.Showroom.Stage.RefreshShowroomHero();
}

void ToggleBattleItem(const LobbyServices& game, const V539BagSlotItem& item) {
    if (item.IsEquipped) {
        // The hint is an index from 0; the number shown to the player is shifted by
        // kFirstBattleItemSlotNumber.
        game.Player.BattleItems().EquipBattleQuickItem(item.EquippedSlotHint, "");
        ShowToast(format("Đã tháo [{0}] khỏi Ô {1}!", item.Title,
                         item.EquippedSlotHint + kFirstBattleItemSlotNumber));
        return;
    }
    const auto& slots = game.Player.EquippedBattleItems;
    const auto empty = std::ranges::find(slots, "");
    // Takes the first free slot: if only the third is free, the index is 2. With none free it
    // falls back to 0 and replaces the item there.
    const int slot = empty == slots.end() ? 0 : static_cast<int>(empty - slots.begin());
    game.Player.BattleItems().EquipBattleQuickItem(slot, item.ResourceId);
    ShowToast(format("★ Đã gắn [{0}] vào Ô {1}!", item.Title, slot + kFirstBattleItemSlotNumber));
}

void ToggleCard(const LobbyServices& game, const V539BagSlotItem& card) {
    // An index of -1 stands for no card. The other value is a position in the content store's card
    // list, so it holds only as long as that list isn't shifted.
    game.Showroom.Stage.SelectAvatarCard(card.IsEquipped ? -1 : card.AvatarCardListIdx);
    ShowToast(card.IsEquipped ? "Đã tháo Thẻ Avatar — về ngoại hình gốc!" : "★ Đã mặc " + card.Title + "!");
}

void DeleteCard(const LobbyServices& game, const V539BagSlotItem& card) {
    // Deleting may shift the catalog's indices, so ask first.
    const bool worn = game.WornCardIndex() == card.AvatarCardListIdx;
    // The card is named by its Sid here, while wearing goes by list index. The caller must have
    // checked that AvatarCardDef is set.
    const Outcome outcome = game.Player.Cards().TryDeleteAvatarCard(&game.Content, card.AvatarCardDef->Sid);
    if (outcome) {
        // Takes the look off the hero once the worn card is really gone. A refused deletion leaves
        // both the hero and the panel as they are and just shows the message.
        if (worn) game.Showroom.Stage.SelectAvatarCard(-1);
        RefreshHeaderAndPanel();
    }
    ShowToast(outcome.Message);
}

} // namespace

void RunPrimaryBagAction(const LobbyServices& game, const V539BagSlotItem& entry) {
    switch (entry.Kind) {
    case V539BagEntryKind::Weapon:
        // WeaponInst must be set for this kind, as it is dereferenced below. A refused weapon
        // returns before the cue and the refresh, since nothing has changed.
        if (!CanOccupationEquipOwnedWeapon(game.Occupation(), entry.WeaponInst.get())) {
            ShowWrongClassToast(*entry.WeaponInst);
            return;
        }
        WieldWeapon(game, *entry.WeaponInst);
        break;
    case V539BagEntryKind::Wing:
        ToggleWing(game, entry);
        break;
    case V539BagEntryKind::Ring:
        ToggleRing(game, entry);
        break;
    case V539BagEntryKind::Badge:
        // Hands over the player's own field, which ToggleWorn overwrites. The toast can still read
        // IsEquipped because the entry keeps its earlier value.
        ToggleWorn(game, entry, game.Player.EquippedBadgeRes);
        ShowToast(entry.IsEquipped ? "Đã tháo Huy Hiệu!" : "★ Đã gắn " + entry.Title + "!");
        break;
    case V539BagEntryKind::Pet:
        ToggleWorn(game, entry, game.Player.EquippedPetId);
        ShowToast(entry.IsEquipped ? "Đã cất Thú Cưng!" : "★ Đã triệu hồi " + entry.Title + "!");
        break;
    case V539BagEntryKind::BattleMedicine:
        ToggleBattleItem(game, entry);
        break;
    case V539BagEntryKind::Material:
        // A material has nothing to put on or take off, so just the shared steps after the switch
        // run.
        break;
    case V539BagEntryKind::Chest:
        // Opening the chest window changes no equipment here, so this returns before the equip
        // cue, the sync and the rebuild.
        OpenPcChestMachineModal(entry.ChestIndex);
        return;
    case V539BagEntryKind::Emotion:
        PerformGesture(game, entry);
        ShowToast("★ Biểu diễn " + entry.Title + "!");
        break;
    case V539BagEntryKind::AvatarCard:
        ToggleCard(game, entry);
        break;
    }
    // Reached by the cases that break out of the switch.
    PlayCue(&MobileSoundSynthesizer::PlayUiEquip);
    SyncLoadoutWithRoom();
    RefreshHeaderAndPanel();
}

void DeleteBagEntry(const LobbyServices& game, const V539BagSlotItem* entry) {
    // Goes by which pointer is filled, not by Kind: AddCards sets AvatarCardDef, WeaponEntry sets
    // WeaponInst, and the other builders set neither. The null check comes first because there may
    // be no selection.
    if (entry && entry->AvatarCardDef)
        DeleteCard(game, *entry);
    else if (entry && entry->WeaponInst)
        ReportAndRefresh(game.Player.Bag().TryDeleteOrDecomposeBagWeapon(entry->WeaponInst->InstanceId));
    else
        ShowToast("Chọn 1 vũ khí hoặc Thẻ Avatar DIY chưa mặc để tách/xóa!");
}

std::string RequiredClassOf(const OwnedWeaponInstance& weapon) {
    return WeaponClassLabel(weapon.Resource, "Phái khác");
}

void ShowWrongClassToast(const OwnedWeaponInstance& weapon) {
    ShowToast("Chỉ hệ [" + RequiredClassOf(weapon) + "] mới được đeo [" + eng::literal(weapon.DisplayName) +
              "]!");
}

// The slot counts from 0, unlike the numbers in the toasts.
bool EquipWeapon(const LobbyServices& game, int slot, const OwnedWeaponInstance& weapon) {
    return game.Showroom.Battle.Weapons().Slots().EquipWeaponInstanceToSlot(slot, &weapon, true);
}

void PerformGesture(const LobbyServices& game, const V539BagSlotItem& entry) {
    // AddGestures is what fills the clip key, so this is meant for entries of the Emotion kind.
    game.Showroom.Battle.Player().Gestures().TriggerOriginalAvatarGesture(entry.GestureClipKey);
}

} // namespace lumivex
