/*
 * Derives the cell width of a grid from the visible width and the column count. `Recalculate`
 * gathers its inputs in an `Applied` record and leaves the cells alone while that matches the last
 * one, so frequent resize events cost little.
 */
#include "ui/widgets/grid_auto_sizer.h"

#include <algorithm>
#include <cmath>

namespace lumivex {
namespace {

/// Below this width, layout has not run yet.
constexpr float kLaidOut = 20;
constexpr float kNarrowestCell = 64;

} // namespace

float ResponsiveGridAutoSizer::VisibleWidth(float fallbackWidth) const {
    if (ViewportRect && ViewportRect->width() > kLaidOut) return ViewportRect->width();
    const eng::Rectangle* own = object().rectangle();
    return own && own->width() > kLaidOut ? own->width() : fallbackWidth;
}

bool ResponsiveGridAutoSizer::Fits(const Applied& wanted) const {
    // Width changes under half a unit are ignored. A cell of 40 or less can't come from here, so
    // it forces a new computation.
    return _applied && std::abs(wanted.Width - _applied->Width) < 0.5f && Grid->cellSize.x > 40 &&
           wanted.Columns == _applied->Columns && wanted.CellHeight == _applied->CellHeight &&
           wanted.Spacing == _applied->Spacing && wanted.HorizontalPadding == _applied->HorizontalPadding;
}

void ResponsiveGridAutoSizer::Recalculate(float fallbackWidth) {
    if (!Grid) Grid = object().get<eng::GridLayout>();
    if (!Grid) return;
    const auto side = static_cast<float>(std::max(HorizontalPadding / 2, 2));
    Grid->margins = {side, side, 6, 12};
    const Applied wanted{VisibleWidth(fallbackWidth), std::max(Columns, 1), CellHeight, Spacing,
                         HorizontalPadding};
    if (wanted.Width <= 40 || Fits(wanted)) return;
    _applied = wanted;
    const auto columns = static_cast<float>(wanted.Columns);
    // At a width of 400 with the default two columns, spacing and padding, 400 - 12 - 12 - 2
    // leaves 374, so each cell is 187 wide.
    const float available = wanted.Width - 2 * side - Spacing.x * (columns - 1) - 2;
    Grid->cellSize = {std::max(std::floor(available / columns), kNarrowestCell), CellHeight};
    Grid->spacing = Spacing;
}

} // namespace lumivex
