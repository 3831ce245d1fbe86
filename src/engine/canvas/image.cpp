/*
 * Builds the triangles of sprite images and raw textures. A sprite image is first described as a
 * grid of four lines per axis, in canvas units and in UVs, which holds the borders, the aspect
 * ratio and the place in the texture. From that grid come up to nine quads, or a single cropped
 * quad or a fan of triangles when the image is partly filled. Setters mark the mesh as dirty where
 * its shape or UVs depend on the value.
 */
#include "engine/canvas/image_mesh.h"
#include "engine/space.h"
#include "engine/ui_mesh.h"

#include <cmath>

namespace eng {

Image::Image(const Color& color, Sprite* sprite, Kind kind)
    : Graphic(color, true), _sprite(sprite), _kind(kind) {}

void Image::setSprite(Sprite* sprite) {
    if (_sprite.get() == sprite) return;
    _sprite = sprite;
    setDirty();
}
void Image::setKind(Kind kind) {
    if (_kind == kind) return;
    _kind = kind;
    setDirty();
}
void Image::setKeepsAspect(bool keeps) {
    if (_keepsAspect == keeps) return;
    _keepsAspect = keeps;
    setDirty();
}
// Also switches the image to the filled kind, and rebuilds even if nothing differs.
void Image::setFill(Fill fill, float amount) {
    _fill = fill;
    _kind = Kind::Filled;
    _fillAmount = clamp01(amount);
    setDirty();
}
void Image::setFillAmount(float amount) {
    amount = clamp01(amount);
    if (_fillAmount == amount) return;
    _fillAmount = amount;
    // The amount is kept for other kinds too, but it affects the mesh only when filled.
    if (_kind == Kind::Filled) setDirty();
}

Ref<Texture> Image::texture() const { return _sprite ? _sprite->texture() : nullptr; }

void Image::build(std::vector<UiVertex>& triangles) {
    const canvas::ImageGrid grid = canvas::ImageGrid::of(*this);
    // Other kinds pass the full amount, so their fill direction has no effect.
    canvas::addImage(grid, color(), _kind == Kind::Filled ? _fillAmount : 1, _fill, triangles);
}

RawImage::RawImage(Texture* texture, const Color& color) : Graphic(color, true), _texture(texture) {}

void RawImage::setTexture(Texture* texture) {
    // Another texture uses the same UVs.
    _texture = texture;
}
void RawImage::setTextureRect(const Rect& part) {
    if (_textureRect == part) return;
    _textureRect = part;
    setDirty();
}

void RawImage::build(std::vector<UiVertex>& triangles) {
    // The texture rectangle is used directly as UVs, so it is given in fractions of the texture,
    // not in pixels.
    canvas::addQuad(canvas::Box(rectangle().rect()), canvas::Box(_textureRect), canvas::toPixel(color()),
                    triangles);
}

namespace canvas {

// Appends two triangles in the order lower left, upper left, upper right, then upper right, lower
// right, lower left. The repeated corners are exact copies, by which packing recognizes a quad and
// stores four vertices.
void addQuad(const Box& box, const Box& uv, Pixel color, std::vector<UiVertex>& triangles) {
    const std::size_t from = triangles.size();
    // Resized before the pointer is taken, since growing may move the storage.
    triangles.resize(from + 6);
    UiVertex* v = triangles.data() + from;
    const auto corner = [&](UiVertex& vertex, float x, float y, float u, float w) {
        vertex.position = {x, y, 0};
        vertex.color = color;
        vertex.uv = {u, w};
    };
    corner(v[0], box.low.x, box.low.y, uv.low.x, uv.low.y);
    corner(v[1], box.low.x, box.high.y, uv.low.x, uv.high.y);
    corner(v[2], box.high.x, box.high.y, uv.high.x, uv.high.y);
    v[3] = v[2];
    corner(v[4], box.high.x, box.low.y, uv.high.x, uv.low.y);
    v[5] = v[0];
}

ImageGrid ImageGrid::of(Image& image) {
    ImageGrid grid;
    Rect box = image.rectangle().rect();
    const Ref<Sprite> sprite = image.sprite();
    const Ref<Texture> texture = image.texture();
    if (!sprite || !texture) {
        // The outer columns and rows have no extent and are skipped later, which leaves one plain
        // quad over the whole rectangle.
        grid.x = {box.x, box.x, box.right(), box.right()};
        grid.y = {box.y, box.y, box.top(), box.top()};
        return grid;
    }

    const Rect& cut = sprite->rect();
    // Sliced images stretch their middle instead and keep the full box. The size checks also
    // prevent a division by zero.
    if (image.keepsAspect() && image.kind() != Image::Kind::Sliced && cut.width > 0 && cut.height > 0 &&
        box.width > 0 && box.height > 0) {
        const glm::vec2 pivot = image.rectangle().pivot();
        const float aspect = cut.width / cut.height;
        if (box.width / box.height > aspect) {
            const float width = box.height * aspect;
            // The spare space is shared out by the pivot. A 200 by 100 sprite in a 300 by 100 box
            // becomes 200 wide, and a pivot of 0.5 moves it 50 to the right.
            box.x += (box.width - width) * pivot.x;
            box.width = width;
        } else {
            const float height = box.width / aspect;
            box.y += (box.height - height) * pivot.y;
            box.height = height;
        }
    }

    // Without borders the inner lines fall on the outer ones, so only the middle cell has an area
    // and the image is a single quad.
    const Border border = image.kind() == Image::Kind::Sliced ? sprite->border() : Border{};
    const float unitsPerPixel = 100 / sprite->pixelsPerUnit();
    // Gives the canvas units per border pixel, reduced where the two borders wouldn't fit: borders
    // of 40 pixels in a size of 30 give 0.75 instead of 1. A negative size counts as 0.
    const auto fit = [&](float size, float borders) {
        const bool tooWide = borders > 0 && borders * unitsPerPixel > size;
        return tooWide ? std::max(size, 0.0f) / borders : unitsPerPixel;
    };
    // One factor for both axes, or the round corners of a low button would become ellipses.
    const float scale =
        std::min(fit(box.width, border.left + border.right), fit(box.height, border.bottom + border.top));
    // Borders are scaled on the canvas but not in the texture. With scale 2, a box from 0 to 200,
    // a cut from 10 to 60 in a 100 pixel texture and borders of 10, the lines are 0, 20, 180, 200
    // and the UVs 0.1, 0.2, 0.5, 0.6.
    const auto axis = [&](std::array<float, 4>& lines, std::array<float, 4>& uv, float low, float size,
                          float cutLow, float cutSize, float textureSize, float before, float behind) {
        const float near = before * scale, far = behind * scale;
        lines = {low, low + near, low + size - far, low + size};
        uv = {cutLow, cutLow + before, cutLow + cutSize - behind, cutLow + cutSize};
        for (float& u : uv) u /= std::max(textureSize, 1.0f);
    };
    axis(grid.x, grid.u, box.x, box.width, cut.x, cut.width, static_cast<float>(texture->width()),
         border.left, border.right);
    axis(grid.y, grid.v, box.y, box.height, cut.y, cut.height, static_cast<float>(texture->height()),
         border.bottom, border.top);
    return grid;
}

namespace {

/// Keeps `amount` of a full turn from the top: triangles between the centre and the outline.
void addTurn(const Box& box, const Box& uv, Pixel color, float amount, bool clockwise,
             std::vector<UiVertex>& triangles) {
    // Maps a point of the unit square to the box and to the UVs alike, so the picture stays in
    // place while it is being uncovered.
    const auto vertex = [&](const glm::vec2& p) {
        UiVertex v;
        v.position = {box.low + (box.high - box.low) * p, 0};
        v.color = color;
        v.uv = uv.low + (uv.high - uv.low) * p;
        return v;
    };
    // Where a ray from the centre meets the unit square's outline, at a fraction of a turn from the top.
    const auto outline = [&](float fraction) {
        const float angle = fraction * 2 * kPi;
        const glm::vec2 direction(std::sin(angle) * (clockwise ? 1.0f : -1.0f), std::cos(angle));
        // Stretches the direction until its larger component is 0.5. An eighth of a turn points
        // diagonally and so reaches the corner (1, 1), or (0, 1) when counterclockwise.
        return glm::vec2(0.5f) + direction * (0.5f / std::max(std::abs(direction.x), std::abs(direction.y)));
    };
    const UiVertex middle = vertex({0.5f, 0.5f});
    // The turn is split at the square's corners, since a single triangle across one would cut it
    // off. An amount of 0.5 gives three triangles: 0 to 0.125, to 0.375 and to 0.5.
    constexpr std::array<float, 6> kCorners{0, 0.125f, 0.375f, 0.625f, 0.875f, 1};
    for (std::size_t i = 0; i + 1 < kCorners.size() && kCorners[i] < amount; ++i) {
        triangles.push_back(middle);
        triangles.push_back(vertex(outline(kCorners[i])));
        triangles.push_back(vertex(outline(std::min(kCorners[i + 1], amount))));
        // Counterclockwise mirrors the outline, which would reverse the winding; swapping the last
        // two vertices restores it.
        if (!clockwise) std::swap(triangles[triangles.size() - 1], triangles[triangles.size() - 2]);
    }
}

/// Keeps `amount` of the box from one of its sides.
void crop(Box& box, float amount, Image::Fill fill) {
    const glm::vec2 size = box.high - box.low;
    switch (fill) {
    case Image::Fill::FromLeft:
        box.high.x = box.low.x + size.x * amount;
        break;
    case Image::Fill::FromRight:
        box.low.x = box.high.x - size.x * amount;
        break;
    case Image::Fill::FromBottom:
        box.high.y = box.low.y + size.y * amount;
        break;
    case Image::Fill::FromTop:
        box.low.y = box.high.y - size.y * amount;
        break;
    default:
        break;
    }
}

} // namespace

void addImage(const ImageGrid& grid, const Color& color, float amount, Image::Fill fill,
              std::vector<UiVertex>& triangles) {
    const Pixel pixel = toPixel(color);
    if (amount <= 0) return;
    if (amount < 1) {
        // Only the outermost lines are needed here: a partial amount comes from filled images,
        // whose grid has no borders.
        Box box{{grid.x[0], grid.y[0]}, {grid.x[3], grid.y[3]}};
        Box uv{{grid.u[0], grid.v[0]}, {grid.u[3], grid.v[3]}};
        if (fill == Image::Fill::Clockwise || fill == Image::Fill::CounterClockwise) {
            addTurn(box, uv, pixel, amount, fill == Image::Fill::Clockwise, triangles);
            return;
        }
        crop(box, amount, fill);
        crop(uv, amount, fill);
        addQuad(box, uv, pixel, triangles);
        return;
    }
    for (std::size_t row = 0; row < 3; ++row) {
        // Skips rows without height, such as those of missing borders, and the inner loop does the
        // same for columns. A full set of borders gives nine quads.
        if (grid.y[row + 1] <= grid.y[row]) continue;
        for (std::size_t column = 0; column < 3; ++column) {
            if (grid.x[column + 1] <= grid.x[column]) continue;
            addQuad({{grid.x[column], grid.y[row]}, {grid.x[column + 1], grid.y[row + 1]}},
                    {{grid.u[column], grid.v[row]}, {grid.u[column + 1], grid.v[row + 1]}}, pixel, triangles);
        }
    }
}

} // namespace canvas
} // namespace eng
