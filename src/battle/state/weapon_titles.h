#pragma once

#include "content/catalogs/weapon_title.h"

#include <string_view>

/// What texts and the kill feed show of a weapon.
namespace lumivex {

inline constexpr std::string_view kKillIconDefault = "ui/ingamef/kill_weapon_icon/smg_ak74.tga";
inline constexpr std::string_view kKillIconFall = "ui/ingamef/kill_weapon_icon/beiju.tga";
inline constexpr std::string_view kKillIconRocket = "ui/ingamef/kill_weapon_icon/rpg_m3.tga";
inline constexpr std::string_view kKillIconGrenade = "ui/ingamef/kill_weapon_icon/grenade_m67.tga";
inline constexpr std::string_view kKillIconKnife = "ui/ingamef/kill_weapon_icon/knives_a16.tga";
inline constexpr std::string_view kKillIconArrow = "ui/ingamef/kill_weapon_icon/pang.tga";

std::string_view ResolveKillWeaponIcon(std::string_view modelId);
/// A texture path, or "PROC_SNIPER_HIP" for the sprite that the HUD draws itself.
std::string_view ResolveCrosshairSpritePath(std::string_view weaponClass);

} // namespace lumivex
