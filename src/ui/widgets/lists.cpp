/*
 * Builds scroll lists from a masked view and a content panel inside it. `CreateScrollBase` makes
 * both but doesn't connect them; the vertical and grid variants add their layout and then do so
 * through `LinkContent`. They return the content, since rows are added there, and the view is its
 * parent.
 */
#include "ui/widgets/lists.h"

#include "engine/ui_layout.h"
#include "ui/widgets/grid_auto_sizer.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {
namespace {

constexpr eng::Margins kListMargins{6, 6, 6, 12};

/// Fits the content's height to its children.
void LinkContent(eng::ScrollView& scroll, eng::Object& content) {
    content.add<eng::ContentFitter>();
    scroll.setContent(content.rectangle());
}

} // namespace

eng::Ref<eng::ScrollView> CreateScrollBase(eng::Object* parent, const Anchors& at,
                                           eng::Ref<eng::Object>& content) {
    const eng::Ref<eng::Image> view = CreateImage("ScrollView", parent, {0.03f, 0.05f, 0.1f, 0.45f});
    ApplyChibiCard(view);
    SetAnchors(view, at);
    view->object().add<eng::RectangleMask>();
    content = CreateFullscreenPanel("Content", &view->object());
    content->rectangle()->setPivot({0.5f, 1});
    // The content hangs from the view's upper edge with its pivot there, so it grows downwards as
    // rows are added.
    content->rectangle()->stretch({0, 1}, {1, 1});
    return view->object().add<eng::ScrollView>();
}

eng::Ref<eng::Object> CreateScrollVertical(eng::Object* parent, const Anchors& at, float spacing) {
    eng::Ref<eng::Object> content;
    const eng::Ref<eng::ScrollView> scroll = CreateScrollBase(parent, at, content);
    const eng::Ref<eng::VerticalLayout> list = content->add<eng::VerticalLayout>();
    list->spacing = spacing;
    list->margins = kListMargins;
    list->controlsWidth = list->expandsWidth = true;
    LinkContent(*scroll, *content);
    return content;
}

eng::Ref<eng::Object> CreateScrollGrid(eng::Object* parent, const Anchors& at, int cols,
                                       const glm::vec2& cellSize, const glm::vec2& spacing) {
    constexpr float kDefaultPanelWidth = 800, kLaidOut = 120, kNarrowest = 220;
    eng::Ref<eng::Object> content;
    const eng::Ref<eng::ScrollView> scroll = CreateScrollBase(parent, at, content);
    const eng::Ref<eng::GridLayout> grid = content->add<eng::GridLayout>();
    grid->columns = cols;
    grid->cellSize = cellSize;
    grid->spacing = spacing;
    grid->margins = kListMargins;
    LinkContent(*scroll, *content);

    const eng::Ref<ResponsiveGridAutoSizer> sizer = content->add<ResponsiveGridAutoSizer>();
    sizer->ViewportRect = scroll->object().rectangle();
    sizer->Columns = cols;
    sizer->CellHeight = cellSize.y;
    sizer->Spacing = spacing;
    const eng::Rectangle* panel = parent ? parent->rectangle() : nullptr;
    const float width = panel && panel->width() > kLaidOut ? panel->width() : kDefaultPanelWidth;
    // Used until the view has a measured width. An area half as wide as a panel without layout
    // counts as 0.5 * 800 = 400.
    sizer->Recalculate(std::max(kNarrowest, at.Width() * width));
    return content;
}

void GetSymmetricalRailAnchors(int idx, int count, float left, float right, float gap, float& x0, float& x1) {
    const int gaps = std::max(count - 1, 0);
    // Three cells from 0 to 1 with gaps of 0.05 are (1 - 0.1) / 3 = 0.3 wide, so cell 1 spans 0.35
    // to 0.65. A count of 0 is treated as 1.
    const float width = std::max(0.01f, (right - left - static_cast<float>(gaps) * gap) /
                                            static_cast<float>(std::max(count, 1)));
    x0 = left + static_cast<float>(idx) * (width + gap);
    // The last cell ends exactly at `right`, so rounding errors can't leave the row uneven.
    x1 = idx == gaps ? right : x0 + width;
}

} // namespace lumivex
