#pragma once

#include <string_view>

namespace eng {
class Object;
}

/// Maps mark what is neither floor nor cover by the names of their objects. Nothing here allocates.
namespace lumivex {

/// Ignores the case of ASCII letters in the name. The word must be in lower case.
bool NameContains(std::string_view name, std::string_view lowerWord);

/// "OriginalPhysicsAirWall", in any case and with or without its final s.
bool IsAirWallName(std::string_view name);
/// "OriginalPhysicsAirWalls", in any case.
bool IsAirWallGroupName(std::string_view name);
bool IsWaterOrSkyName(std::string_view name);
/// Air walls, water, sky and clouds: never ground, and no obstacle for bots.
bool IsNonGroundEnvironmentNameFast(std::string_view name);

/// True for the root itself too, false when there is no root.
bool IsPartOf(const eng::Object& object, const eng::Object* root);

} // namespace lumivex
