#pragma once

#include "content/occupation.h"

#include <string>
#include <vector>

namespace lumivex {

/// What the appearance editors offer for a part type: the class's own tokens first, then all others that the
/// archives have art for.
std::vector<std::string> GetCreationPartPool(Occupation occ, int gender, int partType);

} // namespace lumivex
