#pragma once

#include <string>
#include <string_view>

/// Weapon animation sets: the folder of clips used to hold a weapon, named after a family and a number
/// ("smg_01", "knives_sh03"). Names are case-insensitive.
namespace lumivex {

/// The set for a weapon model, given by id or mesh path.
std::string ResolveWeaponAnimFolder(std::string_view weaponModelId);
/// The family's base set, the fallback for clips that a set lacks.
std::string_view ResolveWeaponFamily8WayFallback(std::string_view weaponAnimSet);
/// The name of the weapon's own skeleton in "skeleton/".
std::string ResolveAuthoritativeWeaponSkeletonKey(std::string_view folderOrModelId);

bool IsLeftHandPrimaryWeaponSet(std::string_view animSet);
/// Long guns, whose foregrip the left hand holds.
bool IsTwoHandedForegripWeaponSet(std::string_view animSet);
bool IsTwoHandedAnyWeaponSet(std::string_view animSet);

// Paths of clips by their short names.
std::string WeaponClipPath(std::string_view weaponAnimSet, std::string_view clipShortName);
std::string ChibiClipPath(std::string_view name);
std::string AvatarClipPath(std::string_view name);
std::string GestureClipPath(std::string_view name);

} // namespace lumivex
