#pragma once

#include <string_view>

namespace lumivex {

struct BattleState;
struct HeroLoadout;
struct OwnedWeaponInstance;
struct WeaponSlotDef;
class EffectsFacade;
class HeroHands;
class MeleeContacts;
class Scope;
class ShowroomFacade;

/// The hero's three weapon slots: equipping, switching, magazines and reloading. Outside battle a switch or
/// an equip poses the showroom hero instead. `weapon_specs.h` builds the slot records.
class WeaponSlots {
public:
    struct Dependencies {
        EffectsFacade& Effects;
        Scope& Sights;
        ShowroomFacade& Showroom;
        HeroHands& Hands;
        MeleeContacts& Melee;
    };
    WeaponSlots(BattleState& state, const Dependencies& uses);

    // Switching and equipping.

    /// The index wraps both ways.
    void SwitchToWeaponSlot(int slotIndex, bool playSwapSfx);
    /// Goes back to the slot used before.
    void CycleNextWeapon();
    /// Makes the slot active, with a full magazine. False for no weapon, one that the class can't use, or one
    /// that is in another slot and may not be moved. The index is clamped.
    bool EquipWeaponInstanceToSlot(int slotIdx, const OwnedWeaponInstance* weapon,
                                   bool allowSwapIfEquippedElsewhere);
    /// Equips the owned weapon of that model, else the bare model if the class can use it.
    void EquipWeaponToSlot(int slotIdx, std::string_view weaponModelId);

    // Magazines.

    /// With the bonus rounds of the equipped weapon. The index is clamped.
    int GetEffectiveMagSize(int slotIdx) const;
    /// Fills every magazine and ends every reload.
    void RefillAllMagazines();
    /// Nothing happens to a full, reloading or melee slot. The record must be one of the three slots.
    void StartReload(WeaponSlotDef& slot);
    /// Reloads the slot and, as the player's setting says, switches to another one meanwhile.
    void HandleOutOfAmmoAutoSwitch(WeaponSlotDef& emptiedSlot);
    /// Once per frame, alive or not. It also ticks an open melee swing.
    void TickWeaponSlotsReload(float dt);

    // For the HUD. An index outside 0 to 2 counts as a ready slot.

    int Ammo() const;
    int MagSize() const;
    /// False while the active slot merely waits for the rocket cooldown.
    bool IsReloading() const;
    float ReloadProgress() const;
    /// Also true while the slot waits for the rocket cooldown.
    bool IsWeaponSlotReloading(int slotIdx) const;
    float GetWeaponSlotReloadProgress(int slotIdx) const;
    /// All rocket launchers share one cooldown.
    bool IsSlotBlockedBySharedRpgCooldown(int slotIdx) const;
    float SharedRpgCooldownRemaining() const;
    float SharedRpgCooldownDuration() const;

private:
    void RefillVacatedSlot(int slotIdx);
    void ShowSwitchInBattle();
    void PoseShowroomHero(std::string_view modelId, bool playPropClip);
    void ClearTryOnWeapon();
    void Load(int slotIdx, WeaponSlotDef weapon);
    void ActivateEquipped(int slotIdx, std::string_view modelId);
    void RaiseWeaponSwitched();
    void ShowHandEffect(float scale, float life);

    int IndexOf(const WeaponSlotDef& slot) const;
    float ReloadDuration(int slotIdx) const;
    void ShowReload(const WeaponSlotDef& slot);
    void TickSlot(int slotIdx, float dt);
    int ChooseSlotAfterEmptying(int emptiedIdx, int switchMode) const;

    BattleState& _state;
    HeroLoadout& _loadout;
    Dependencies _uses;
};

} // namespace lumivex
