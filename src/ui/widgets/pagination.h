#pragma once

#include "engine/object.h"

#include <functional>

namespace lumivex {

/// Arrows, and between them up to five pages around the current one. Pages count from 0.
void BuildV508NumberedPagination(eng::Object* parent, int currentPage, int totalPages, float y0, float y1,
                                 std::function<void(int)> onSelectPage, float centerX = 0.5f,
                                 bool playClickSfx = true);

} // namespace lumivex
