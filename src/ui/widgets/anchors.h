#pragma once

namespace lumivex {

/// A rectangle in fractions of the parent, measured from its lower left corner. It is written as two corners,
/// `{x0, y0, x1, y1}`, or by its ranges with `Spans`.
struct Anchors {
    /// A range along one axis.
    struct Span {
        float From, To;
    };

    /// Fills the parent.
    constexpr Anchors() = default;
    constexpr Anchors(float x0, float y0, float x1, float y1) : X0(x0), Y0(y0), X1(x1), Y1(y1) {}
    /// `Anchors::Spans({x0, x1}, {y0, y1})`, the usual way to describe the box of a dialog.
    static constexpr Anchors Spans(Span x, Span y) { return {x.From, y.From, x.To, y.To}; }

    constexpr float Width() const { return X1 - X0; }
    constexpr float Height() const { return Y1 - Y0; }

    float X0 = 0, Y0 = 0, X1 = 1, Y1 = 1;
};

} // namespace lumivex
