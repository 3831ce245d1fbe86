#pragma once

#include "engine/space.h"

#include <cstdint>
#include <optional>
#include <string_view>

namespace lumivex {

/// What a weapon is; the submachine gun comes first. It is found out once, where a name comes from: when a
/// slot is loaded, a message arrives or a catalog is read (`ClassifyWeapon`). After that only this travels.
enum class WeaponClass : std::uint8_t {
    Smg,
    Pistol,
    MachineGun,
    Shotgun,
    SniperRifle,
    Rpg,
    Grenade,
    GrenadeLauncher,
    Bow,
    Crossbow,
    Sprayer,
    Knives,
    Shield
};
inline constexpr int kWeaponClassCount = static_cast<int>(WeaponClass::Shield) + 1;

/// In degrees.
struct RecoilPattern {
    float Climb = 0.24f;    ///< of the aim
    float Kick = 0.48f;     ///< of the camera only
    float Sideways = 0.14f; ///< at most, to either side
    float BloomStep = 0.22f, BloomCap = 1.9f;
};

/// The flying streak of a bullet, and the shape of one that is shown as a solid body.
struct BulletLook {
    float StreakSpeed = 152, StreakLength = 0.96f, StreakWidth = 0.058f;
    eng::Color StreakTint{1, 0.94f, 0.62f, 0.96f}; ///< of the local hero's
    float Speed = 165;
    eng::Color Color{1, 0.86f, 0.26f};
    float Thickness = 0.042f, Length = 0.34f;
    bool IsDrop = false;
};

struct WeaponSound {
    std::string_view Fire = "wpn_smg";
    float FireVolume = 0.58f;
    float SwapPitch = 1, SwapVolume = 0.72f;
    std::string_view SwapLayer; ///< over the sound of the swap
    float SwapLayerVolume = 0;
    std::string_view Reload = "wpn_reload_smg";
};

/// All that follows from a weapon's class alone. A class that doesn't name a value shares the submachine
/// gun's.
struct WeaponTraits {
    std::string_view Name; ///< as configuration files, asset paths and room messages spell it
    bool IsMelee = false;
    bool IsExplosive = false;
    bool IsSingleShot = false; ///< for bots, who fire the others in bursts
    bool HasLongRange = false; ///< for bots
    bool ShowsRound = false;   ///< The weapon's model holds the round that it fires next.
    std::string_view Crosshair = "ui/weapon/smg.dds";
    float WalkSpeed = 1;   ///< of the hero who holds it
    float ArmKick = 0.75f; ///< of the hero's arms at each shot
    RecoilPattern Recoil{};
    BulletLook Bullet{};
    WeaponSound Sound{};
    float RemoteShotInterval = 0.115f; ///< Other players only report that they fire.
};
const WeaponTraits& TraitsOf(WeaponClass weapon);

/// None for an unknown name. Ignores case.
std::optional<WeaponClass> FindWeaponClass(std::string_view name);

/// The values of `WeaponTraits::Name`.
namespace weapon_class {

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

} // namespace weapon_class

} // namespace lumivex
