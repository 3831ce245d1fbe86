#pragma once

#include "engine/space.h"

namespace eng {
class Object;
}

namespace lumivex {

struct BattleState;

/// The main camera leaves it out.
inline constexpr int kHiddenBlockersLayer = 29;

/// Call once the camera stands; `view` is where it looks from and along. Actors have no colliders that would
/// keep it away from them, so this hides the teammates between it and the hero, in a scope also those right
/// before it, the pet when it comes as near, and an enemy only while the camera is inside his head.
void HideViewBlockers(const BattleState& state, const eng::Ray& view, bool throughScope);

bool IsHiddenViewBlocker(const eng::Object& model);

} // namespace lumivex
