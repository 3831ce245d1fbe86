#pragma once

#include "engine/ui_layout.h"

#include <optional>

namespace lumivex {

/// Makes the cells of a grid as wide as its columns can be, so that a list of cards fills every phone.
class ResponsiveGridAutoSizer final : public eng::Component {
public:
    // Change freely, then call `Recalculate`.
    eng::Ref<eng::GridLayout> Grid;        ///< defaults to the one on its own object
    eng::Ref<eng::Rectangle> ViewportRect; ///< provides the width
    int Columns = 2;
    float CellHeight = 126;
    glm::vec2 Spacing{12};
    int HorizontalPadding = 12; ///< left and right together

    /// Also runs automatically whenever its rectangle changes. The given width is used before the first
    /// layout.
    void Recalculate(float fallbackWidth);

    void wake() override { Recalculate(0); }
    void becameEnabled() override { Recalculate(0); }
    void resized() override { Recalculate(0); }

private:
    /// What the cells were computed for.
    struct Applied {
        float Width;
        int Columns;
        float CellHeight;
        glm::vec2 Spacing;
        int HorizontalPadding;
    };
    bool Fits(const Applied& wanted) const;
    float VisibleWidth(float fallbackWidth) const;
    std::optional<Applied> _applied;
};

} // namespace lumivex
