#pragma once

#include "engine/space.h"

#include <optional>

namespace lumivex {

struct BattleState;

/// How far the camera's boom can extend before it touches anything but the hero or an actor.
std::optional<float> CastCameraBoom(const BattleState& state, const eng::Ray& boom, float length);

/// Moves the camera from a free position towards `to`, sliding along visible geometry. The result leaves
/// space for the whole near plane, so the view never cuts into a wall.
glm::vec3 SlideCamera(const BattleState& state, const glm::vec3& from, const glm::vec3& to);

} // namespace lumivex
