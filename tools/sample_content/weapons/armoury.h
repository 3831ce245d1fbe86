#pragma once

#include "tools/sample_content/shapes/shape.h"

#include <initializer_list>
#include <span>
#include <string_view>

/// Weapons as toys for small heroes: thick, rounded and distinguishable by silhouette. The hand holds them at
/// the origin, the barrel points along +z.
namespace sample {

struct WeaponLook;

/// The models of one kind of weapon, and where flashes, shots and glows start on them.
struct WeaponFamily {
    std::string_view name;
    /// Every folder that the game references directly: starter weapons, special ones, and what chests and
    /// shop sell.
    std::initializer_list<int> numbers;
    Shape (*make)(const WeaponLook&);
    Tone classTone;
    glm::vec3 muzzle{0};
    glm::vec3 magazine{0};       ///< or the base of the blade
    Shape (*loaded)() = nullptr; ///< the projectile, if it is seen in the weapon
};
std::span<const WeaponFamily> WeaponFamilies();

/// One weapon of a family ("smg", "bow"); the number chooses colours and a little of the shape.
Shape Weapon(std::string_view family, int number);
/// In the place and size that fit that weapon of a family with a visible projectile.
Shape LoadedProjectile(const WeaponFamily& family, int number);
/// A long staff with a glowing head.
Shape Staff();

// Projectiles fly along +z.

inline constexpr float kArrowLength = 1.06f, kBoltLength = 0.27f;

/// Its tail ends 3 centimetres behind the origin.
Shape Arrow(float length);
Shape Rocket();
Shape LauncherShell();

} // namespace sample
