#pragma once

#include "engine/ui_mesh.h"

#include <array>
#include <vector>

namespace eng::canvas {

/// Stored as corners, so that neighbours share exact coordinates and no seams appear.
struct Box {
    glm::vec2 low{0}, high{0};
    Box(const glm::vec2& lower, const glm::vec2& upper) : low(lower), high(upper) {}
    explicit Box(const Rect& rect) : low(rect.x, rect.y), high(rect.right(), rect.top()) {}
};

/// Maps an image's texture onto its rectangle: four lines on each axis, between which it is stretched. In an
/// unsliced image only the outer lines are distinct.
struct ImageGrid {
    std::array<float, 4> x{}, y{}; ///< units from the pivot
    std::array<float, 4> u{0, 0, 1, 1}, v{0, 0, 1, 1};

    static ImageGrid of(Image& image);
};

inline Pixel toPixel(const Color& color) {
    const auto byte = [](float x) { return static_cast<std::uint8_t>(roundEven(clamp01(x) * 255)); };
    return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}
/// Six vertices: lower left, upper left, upper right, upper right, lower right, lower left.
void addQuad(const Box& box, const Box& uv, Pixel color, std::vector<UiVertex>& triangles);
void addImage(const ImageGrid& grid, const Color& color, float amount, Image::Fill fill,
              std::vector<UiVertex>& triangles);

} // namespace eng::canvas
