#pragma once

#include "engine/ui.h"
#include "engine/ui_widgets.h"
#include "ui/widgets/anchors.h"

/// Lists and grids that scroll, and rails. Positions are fractions of the parent.
namespace lumivex {

/// An empty view; its content is anchored to the top edge and grows downwards. Link the two by `setContent`
/// once the content sizes itself.
eng::Ref<eng::ScrollView> CreateScrollBase(eng::Object* parent, const Anchors& at,
                                           eng::Ref<eng::Object>& content);
/// Add rows with their own height to the returned list; their width is set automatically.
eng::Ref<eng::Object> CreateScrollVertical(eng::Object* parent, const Anchors& at, float spacing);
/// The cells take the width that the columns leave them; only the height of `cellSize` is kept.
eng::Ref<eng::Object> CreateScrollGrid(eng::Object* parent, const Anchors& at, int cols,
                                       const glm::vec2& cellSize, const glm::vec2& spacing);

/// Spreads items evenly; the last one ends exactly at `right`.
void GetSymmetricalRailAnchors(int idx, int count, float left, float right, float gap, float& x0, float& x1);

} // namespace lumivex
