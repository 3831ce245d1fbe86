#pragma once

#include <string_view>

/// The class names of weapons, as configuration files, asset paths and room messages spell them.
namespace lumivex::weapon_class {

inline constexpr std::string_view kPistol = "pistol";
inline constexpr std::string_view kSmg = "smg";
inline constexpr std::string_view kMachineGun = "machinegun";
inline constexpr std::string_view kShotgun = "shotgun";
inline constexpr std::string_view kSniperRifle = "sniperrifle";
inline constexpr std::string_view kRpg = "rpg";
inline constexpr std::string_view kGrenade = "grenade";
inline constexpr std::string_view kGrenadeLauncher = "grenadelauncher";
inline constexpr std::string_view kBow = "bow";
inline constexpr std::string_view kCrossbow = "crossbow";
inline constexpr std::string_view kSprayer = "sprayer";
inline constexpr std::string_view kKnives = "knives";
inline constexpr std::string_view kShield = "shield";

} // namespace lumivex::weapon_class
