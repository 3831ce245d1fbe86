#pragma once

#include "engine/ui.h"

/// Components that position and size rectangles automatically, at the end of the frame or in `forceLayout`.
/// Inactive and destroyed children take no space.
namespace eng {

struct Margins {
    float left = 0, right = 0, top = 0, bottom = 0;
    constexpr bool operator==(const Margins&) const = default;
};

/// Gives its object a height of its own as a row of a list.
class RowHeight final : public Component {
public:
    /// The larger one counts; below 0 is none.
    float preferred, minimum;
    explicit RowHeight(float preferredHeight = -1, float minimumHeight = -1);
    void destroyedNow() override;
};

/// The base of the layout components below.
class LayoutPart : public Component {
public:
    void destroyedNow() override;

protected:
    LayoutPart();

private:
    friend struct canvas::Access;
    /// Widths are set top-down, then heights and positions bottom-up.
    virtual void setWidths() {}
    virtual void setHeights() = 0;
    /// The height that this component needs; negative if it has no preference.
    virtual float neededHeight() const { return -1; }
};

/// Stacks the children from the top. A row with a `RowHeight` has that height, others keep their own.
class VerticalLayout final : public LayoutPart {
public:
    // These may be changed at any time.
    float spacing = 0;
    Margins margins;
    bool controlsWidth = false, controlsHeight = false;
    bool expandsWidth = false, expandsHeight = false; ///< Expanded rows share the spare space equally.

    float preferredHeight() const { return neededHeight(); }

private:
    void setWidths() override;
    void setHeights() override;
    float neededHeight() const override;
};

/// Cells of one size in fixed columns, from the top, the block in the middle; an incomplete last row begins
/// at the block's left.
class GridLayout final : public LayoutPart {
public:
    // These may be changed at any time.
    int columns = 2;
    glm::vec2 cellSize{100}, spacing{0};
    Margins margins;

    float preferredHeight() const { return neededHeight(); }

private:
    void setHeights() override;
    float neededHeight() const override;
};

/// Makes the object as high as its list, grid or wrapped text needs.
class ContentFitter final : public LayoutPart {
    void setHeights() override;
};

/// Keeps width / height: the largest such rectangle inside the parent, or the smallest that covers it.
class AspectFitter final : public LayoutPart {
public:
    enum class Mode { FitInParent, CoverParent };
    // These may be changed at any time.
    Mode mode;
    float aspect;
    explicit AspectFitter(Mode how = Mode::FitInParent, float widthByHeight = 1)
        : mode(how), aspect(widthByHeight) {}

private:
    void setWidths() override;
    void setHeights() override {}
};

} // namespace eng
