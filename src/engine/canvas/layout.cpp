/*
 * Sizes and places the rectangles of an object tree in two walks started by arrange. The first
 * goes from parents to children for widths, since a row's width follows from its parent's; the
 * second goes from children to parents for heights, since a list's height follows from its rows.
 * Parts enter themselves in their object's Access::Parts when constructed and leave it when
 * destroyed, and the walks find them there. A file-wide flag gathers whether a rectangle changed.
 */
#include "engine/canvas/layout.h"

#include "engine/canvas/access.h"

#include <algorithm>
#include <cmath>

namespace eng {

using canvas::Access;

RowHeight::RowHeight(float preferredHeight, float minimumHeight)
    : preferred(preferredHeight), minimum(minimumHeight) {
    // An object has a single row entry, so a later RowHeight takes the place of an earlier one.
    Access::partsOf(object()).row = this;
}
void RowHeight::destroyedNow() {
    Access::Parts* parts = Access::partsIfAny(object());
    // A newer RowHeight may hold the entry by now; clearing it then would unregister the wrong
    // one.
    if (parts && parts->row == this) parts->row = nullptr;
}

LayoutPart::LayoutPart() { Access::partsOf(object()).layout.push_back(this); }
void LayoutPart::destroyedNow() {
    if (Access::Parts* parts = Access::partsIfAny(object())) std::erase(parts->layout, this);
}

namespace {

// Cleared by arrange and set wherever a rectangle is changed; being shared, it allows one arrange
// at a time.
bool moved = false;

/// Rewriting the same value would invalidate all descendant transforms. Rounding differences are ignored.
void place(Rectangle& rectangle, const glm::vec2& anchorMin, const glm::vec2& anchorMax,
           const glm::vec2& size, const glm::vec2& position) {
    const auto near = [](const glm::vec2& a, const glm::vec2& b) {
        return std::abs(a.x - b.x) < 0.005f && std::abs(a.y - b.y) < 0.005f;
    };
    if (rectangle.anchorMin() == anchorMin && rectangle.anchorMax() == anchorMax &&
        near(rectangle.sizeDelta(), size) && near(rectangle.anchoredPosition(), position))
        return;
    rectangle.setAnchors(anchorMin, anchorMax);
    rectangle.setSizeDelta(size);
    rectangle.setAnchoredPosition(position);
    moved = true;
}

/// Calls `visit` with each child that occupies space.
template <class F> void eachRow(const Object& object, F&& visit) {
    for (const Object* child : detail::childrenOf(object)) {
        if (child->active() && child->rectangle()) visit(*child->rectangle());
    }
}
int rowsOf(const Object& object) {
    int count = 0;
    eachRow(object, [&](Rectangle&) { ++count; });
    return count;
}

float heightOf(const Rectangle& row) {
    const RowHeight* own = Access::parts(row).row;
    // The larger of the two wins: 30 preferred and 40 minimum give 40. If both are negative, the
    // rectangle's present height counts.
    const float wanted = canvas::on(own) ? std::max(own->preferred, own->minimum) : -1;
    return wanted >= 0 ? wanted : row.height();
}

constexpr glm::vec2 kTopLeft{0, 1};

/// Positions it by its upper left corner, down and to the right of its parent's.
void placeFromTopLeft(Rectangle& row, const glm::vec2& corner, const glm::vec2& size) {
    // Positions count upwards from the anchor to the pivot, hence the minus signs: corner (10,
    // 20), size (100, 40) and a central pivot give (60, -40).
    place(row, kTopLeft, kTopLeft, size,
          {corner.x + size.x * row.pivot().x, -corner.y - size.y * (1 - row.pivot().y)});
}

} // namespace

void VerticalLayout::setWidths() {
    if (!controlsWidth || !expandsWidth) return;
    const float width = std::max(object().rectangle()->width() - margins.left - margins.right, 0.0f);
    eachRow(object(), [&](Rectangle& row) {
        const glm::vec2 size = row.size();
        // The distance of 0 from the top is provisional; setHeights replaces it in the second
        // walk. Rows that already have the width are skipped, or they would jump to the top and
        // back and report a move on every pass.
        if (std::abs(size.x - width) >= 0.005f) placeFromTopLeft(row, {margins.left, 0}, {width, size.y});
    });
}

void VerticalLayout::setHeights() {
    const glm::vec2 own = object().rectangle()->size();
    const int rows = rowsOf(object());
    if (rows == 0) return;
    const float inner = std::max(own.x - margins.left - margins.right, 0.0f);
    // Spare height is shared equally: 200 available, 140 needed and 3 rows give 20 each, added to
    // the rows if controlsHeight is set and otherwise to the gaps after them. It is computed
    // before the loop resizes the rows that neededHeight measures.
    const float spare = expandsHeight ? std::max(own.y - neededHeight(), 0.0f) / static_cast<float>(rows) : 0;
    float down = margins.top;
    eachRow(object(), [&](Rectangle& row) {
        const float height = heightOf(row) + (controlsHeight ? spare : 0);
        const float width = controlsWidth && expandsWidth ? inner : row.width();
        placeFromTopLeft(row, {margins.left, down}, {width, height});
        down += height + (controlsHeight ? 0 : spare) + spacing;
    });
}

float VerticalLayout::neededHeight() const {
    float height = margins.top + margins.bottom;
    int rows = 0;
    eachRow(object(), [&](Rectangle& row) {
        height += heightOf(row);
        ++rows;
    });
    // Gaps lie between rows, so one row has none and an empty list needs just its margins.
    return height + spacing * static_cast<float>(std::max(rows - 1, 0));
}

void GridLayout::setHeights() {
    const int columns = std::max(this->columns, 1);
    const int wide = std::min(rowsOf(object()), columns);
    // Three cells of 50 with a spacing of 10 make 3 * 60 - 10 = 170; an inner width of 200 then
    // leaves 15 on either side.
    const float block = static_cast<float>(wide) * (cellSize.x + spacing.x) - spacing.x;
    const float inner = object().rectangle()->width() - margins.left - margins.right;
    const float left = margins.left + (inner - block) * 0.5f;
    int index = 0;
    eachRow(object(), [&](Rectangle& cell) {
        const glm::vec2 at(index % columns, index / columns);
        placeFromTopLeft(cell, glm::vec2(left, margins.top) + at * (cellSize + spacing), cellSize);
        ++index;
    });
}

float GridLayout::neededHeight() const {
    const int columns = std::max(this->columns, 1);
    // Rounds up: 7 cells in 3 columns give (7 + 2) / 3 = 3 rows.
    const int rows = (rowsOf(object()) + columns - 1) / columns;
    const float cells = rows > 0 ? static_cast<float>(rows) * (cellSize.y + spacing.y) - spacing.y : 0;
    return margins.top + cells + margins.bottom;
}

void ContentFitter::setHeights() {
    const Access::Parts& parts = *Access::partsIfAny(object());
    // Stays negative if no part asks for a height; then a text is asked, and without one the
    // rectangle is left alone.
    float height = -1;
    for (const LayoutPart* part : parts.layout) {
        if (canvas::on(part)) height = std::max(height, Access::neededHeight(*part));
    }
    if (height < 0) {
        if (const auto* text = dynamic_cast<const Text*>(parts.graphic)) height = text->preferredHeight();
    }
    Rectangle& own = *object().rectangle();
    if (height < 0 || std::abs(own.height() - height) < 0.005f) return;
    own.setSize({own.width(), height});
    moved = true;
}

void AspectFitter::setWidths() {
    Rectangle& own = *object().rectangle();
    const Rectangle* parent = own.parent();
    if (!parent || !(aspect > 0.0001f)) return;
    const glm::vec2 available = parent->size();
    // In a parent of 1600 by 900 with an aspect of 1, CoverParent goes by the width and yields
    // 1600 by 1600; otherwise the height decides and yields 900 by 900.
    const bool byWidth =
        (available.x / std::max(available.y, 0.0001f) > aspect) == (mode == Mode::CoverParent);
    const glm::vec2 size =
        byWidth ? glm::vec2(available.x, available.x / aspect) : glm::vec2(available.y * aspect, available.y);
    // It fills the parent and is offset as the ratio requires, so that it follows a resize immediately.
    place(own, {0, 0}, {1, 1}, size - available, (own.pivot() - glm::vec2(0.5f)) * (size - available));
}

namespace canvas {
namespace {

void widths(const Object& object) {
    if (Access::Parts* parts = Access::partsIfAny(object)) {
        for (LayoutPart* part : parts->layout) {
            if (on(part)) Access::setWidths(*part);
        }
    }
    for (const Object* child : detail::childrenOf(object)) {
        if (child->active()) widths(*child);
    }
}

void heights(const Object& object) {
    for (const Object* child : detail::childrenOf(object)) {
        if (child->active()) heights(*child);
    }
    const Access::Parts* parts = Access::partsIfAny(object);
    if (!parts || parts->layout.empty()) return;
    // The object's own height first: rows are placed from its top.
    for (LayoutPart* part : parts->layout) {
        if (on(part) && dynamic_cast<ContentFitter*>(part)) Access::setHeights(*part);
    }
    for (LayoutPart* part : parts->layout) {
        if (part && on(part) && !dynamic_cast<ContentFitter*>(part)) Access::setHeights(*part);
    }
}

} // namespace

bool arrange(Object& root) {
    moved = false;
    widths(root);
    heights(root);
    return moved;
}

} // namespace canvas
} // namespace eng
