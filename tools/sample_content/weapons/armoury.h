#pragma once

#include "tools/sample_content/shapes/shape.h"

#include <string_view>

/// Weapons as toys for small heroes: thick, rounded and distinguishable by silhouette. The hand holds them at
/// the origin, the barrel points along +z.
namespace sample {

/// One weapon of a family ("smg", "bow"); the number chooses colours and a little of the shape.
Shape Weapon(std::string_view family, int number);
/// A long staff with a glowing head.
Shape Staff();

// Projectiles fly along +z.

/// Its tail ends 3 centimetres behind the origin.
Shape Arrow(float length);
Shape Rocket();
Shape LauncherShell();

} // namespace sample
