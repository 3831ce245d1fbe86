#pragma once

#include "ui/widgets/anchors.h"
#include "ui/widgets/lists.h"

#include <algorithm>

/// Anchors for fixed grids and rows of widgets, and pagination arithmetic.
namespace lumivex {

/// Cells in reading order from the upper left corner, in fractions of the parent.
struct CellGrid {
    int Columns = 1;
    float Left = 0, Top = 1;
    float PitchX = 0, PitchY = 0;
    float Width = 1, Height = 1;

    constexpr Anchors operator[](int index) const {
        const int column = index % Columns, row = index / Columns;
        const float x0 = Left + PitchX * static_cast<float>(column);
        const float y1 = Top - PitchY * static_cast<float>(row);
        return {x0, y1 - Height, x0 + Width, y1};
    }
};

/// One of `count` equally wide cells that fill the band.
inline Anchors RailCell(int index, int count, Anchors band, float gap) {
    GetSymmetricalRailAnchors(index, count, band.X0, band.X1, gap, band.X0, band.X1);
    return band;
}

/// The items [First, End) of the shown page.
struct PageRange {
    int First = 0, End = 0;
    int PageCount = 1;
};

/// Also clamps `page` to the existing pages. An empty list has one page.
constexpr PageRange ClampPage(int& page, int itemCount, int pageSize) {
    const int pageCount = std::max(1, (itemCount + pageSize - 1) / pageSize);
    page = std::clamp(page, 0, pageCount - 1);
    return {page * pageSize, std::min(itemCount, (page + 1) * pageSize), pageCount};
}

} // namespace lumivex
