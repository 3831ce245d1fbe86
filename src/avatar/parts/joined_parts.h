#pragma once

#include "engine/object.h"

#include <vector>

namespace lumivex {

/// Saves draw calls: of these skinned parts of one character, those that look alike become one. The first of
/// them gets the meshes of all, and the others are destroyed.
void JoinParts(const std::vector<eng::Ref<eng::Object>>& parts);

} // namespace lumivex
