#pragma once

#include "content/weapon_class.h"

#include <array>
#include <string>

namespace lumivex {

inline constexpr int kBattleWeaponSlots = 3;
inline constexpr int kBattleSkillSlots = 4;

/// One of the local hero's weapons.
struct WeaponSlotDef {
    std::string DisplayName, ModelId;
    lumivex::WeaponClass WeaponClass = lumivex::WeaponClass::Smg;
    std::string KillIconPath;
    int BaseDamage = 0;
    float FireRate = 0;  ///< shots per second
    int BaseMagSize = 0; ///< above 899 the weapon has no magazine
    int ShootBulletCount = 1;
    int CurrentAmmo = 0;
    float ReloadSeconds = 1.4f;
    float CritChance = 0.06f, CritMultiplier = 2;
    float SpreadDeg = 1;
    float SplashRadius = 0;
    float Range = 0;
    float SlotReloadTimer = 0, SlotReloadDuration = 1.4f;
    float SlotIdleTimeSinceShot = 10;
    float SlotRegenAccum = 0; ///< the part of a round that a holstered weapon has regained

    bool IsSlotReloading() const { return SlotReloadTimer > 0; }
};

/// The weapon and skill slots of the local hero, and the state of the trigger.
struct HeroLoadout {
    /// Class selection fills all three, from the controller's wake-up on.
    std::array<WeaponSlotDef, kBattleWeaponSlots> WeaponSlots;
    int ActiveWeaponSlot = 0; ///< always 0 to 2
    int PreviousWeaponSlot = 1;

    float FireTimer = 0; ///< until the next shot may be fired
    float TimeSinceLastShot = 99;
    float SharedRpgFireCooldownTimer = 0, SharedRpgFireCooldownDuration = 2.25f;
    bool FireWasHeldPrev = false;
    int MeleeComboStep = 0;
    float MeleeComboWindowTimer = 0;
    int ActiveRemoteDetonatableCount = 0;

    // A model that a skill puts into the hands for a moment.
    bool TempBowVisualActive = false;
    float TempBowSkillRestoreTimer = 0;
    bool TempSpurtKnifeVisualActive = false;
    float TempSpurtKnifeTimer = 0;

    std::array<float, kBattleSkillSlots> SkillCooldowns{};
    std::array<float, kBattleSkillSlots> SkillMaxCooldowns{22, 18, 12, 20};
    std::array<std::string, kBattleSkillSlots> SkillNames{"Trị Liệu", "Xung Kích", "Mưa Tên", "Máy Hồi Máu"};
    std::array<std::string, kBattleSkillSlots> SkillIconPaths{
        "ui/skinf/lobby/cure.tga", "ui/skinf/lobby/shock.tga", "ui/skinf/lobby/rain.tga",
        "ui/skinf/lobby/energy.tga"};

    WeaponSlotDef& ActiveWeapon() { return WeaponSlots[ActiveWeaponSlot]; }
    const WeaponSlotDef& ActiveWeapon() const { return WeaponSlots[ActiveWeaponSlot]; }
    /// The model in hand and its name; an empty slot counts as the starter gun.
    std::string EquippedWeaponId() const {
        return ActiveWeapon().ModelId.empty() ? "mesh/weapon/smg_01/rv1_lod0" : ActiveWeapon().ModelId;
    }
    std::string ActiveWeaponName() const {
        return ActiveWeapon().DisplayName.empty() ? "Súng Chính" : ActiveWeapon().DisplayName;
    }
};

} // namespace lumivex
