/*
 * Produces the frames shown on face decals and the UV mapping that places them. FaceDecalSheet
 * cuts a cell out of a tinted grid, and AlignDecalFrameVerticallyToReference can then shift it to
 * the height of another frame; both store results through KeepFrame in the composited cache and
 * look there before touching pixels. NormalizeNoseSpec brings a nose's placement and colour into a
 * usable range, and MakeFaceUvTransform turns placement values into a function over UVs.
 */
#include "avatar/textures/face_decals.h"

#include "avatar/art_folder.h"
#include "avatar/textures/composited_textures.h"
#include "avatar/textures/tinting.h"
#include "engine/text.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

constexpr eng::Color kDarkNose{0.36f, 0.21f, 0.16f};
/// With fewer visible pixels a cell of the grid counts as empty.
constexpr int kMinVisiblePixels = 16;
/// A texture this small is a placeholder that marks an empty cell.
constexpr int kEmptyMark = 1;

eng::Ref<eng::Texture> KeepFrame(const eng::Bitmap& image, const std::string& key) {
    const auto texture = eng::Texture::create(image, false, key);
    // The UV transform can leave the 0 to 1 range. Clamping repeats the edge pixels there, where
    // wrapping would draw the decal again.
    texture->setWrap(eng::Wrap::Clamp);
    CompositedCache().Keep(key, texture);
    return texture;
}

/// So that neighbours never bleed in.
void ClearBorder(eng::Bitmap& frame) {
    for (int y = 0; y < frame.height; ++y) {
        const bool edgeRow = y < 2 || y >= frame.height - 2;
        for (int x = 0; x < frame.width; ++x) {
            if (edgeRow || x < 2 || x >= frame.width - 2) frame.at(x, y).a = 0;
        }
    }
}

/// The centre row of an image's visible part, as a fraction of its height; nullopt for an empty image.
std::optional<double> VisibleCenterY(const eng::Bitmap& image) {
    double rows = 0, alpha = 0;
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) {
            const int a = image.at(x, y).a;
            // Faint pixels are ignored; the others count by their alpha. Alpha 200 in row 10 and
            // 100 in row 40 give a centre at row 20.
            if (a <= 16) continue;
            rows += static_cast<double>(a) * y;
            alpha += a;
        }
    }
    if (alpha <= 32) return {};
    return rows / alpha / image.height;
}

} // namespace

// Decodes on the first call and keeps the result, even an empty one, so missing art is not loaded
// again by the same sheet. The sheet holds the spec by reference, so the spec must outlive it.
const eng::Bitmap& FaceDecalSheet::Grid() {
    if (!_grid) {
        const std::string path = AvatarArt("head/", _art.SubFolder, "/tex_", _art.Spec.Name, "_c.dds");
        _grid = DecodeAndTintPixels(path, MaskPathOf(path), _art.Spec, 1024, TintMode::Face);
    }
    return *_grid;
}

eng::Ref<eng::Texture> FaceDecalSheet::BuildFaceDecalFrameTexture(int column, int row) {
    const AvatarPartSpec& spec = _art.Spec;
    if (!spec) return {};
    const int columns = std::max(_art.Grid.Columns, 1), rows = std::max(_art.Grid.Rows, 1);
    // Clamped before the key is built, so a request outside the grid shares the entry of the
    // nearest cell.
    column = std::clamp(column, 0, columns - 1);
    row = std::clamp(row, 0, rows - 1);
    // The first frame is never replaced by a placeholder, which ends the recursion below after one
    // step.
    const bool first = column == 0 && row == 0;
    const std::string key =
        fmt::format("card_{}_face_{}_{}_{}x{}_c{}_r{}_v{}_{}_{}_{}_{}", _art.CardSid, _art.SubFolder,
                    spec.Name, _art.Grid.Columns, _art.Grid.Rows, column, row, _art.Revision, spec.ColorCount,
                    ColorKey(spec.C1), ColorKey(spec.C2), ColorKey(spec.C3));
    // A placeholder is recognised by its width of 1; real frames are at least 8 wide.
    if (const auto known = CompositedCache().Find(key))
        return known->width() == kEmptyMark ? BuildFaceDecalFrameTexture() : known;

    const eng::Bitmap& grid = Grid();
    if (grid.empty()) return {};
    eng::Bitmap frame(std::max(8, grid.width / columns), std::max(8, grid.height / rows));
    int visible = 0;
    for (int y = 0; y < frame.height; ++y) {
        // Rows of the grid count from the top, but bitmap rows from the bottom. In a 1024 high
        // grid with 4 rows, row 0 starts at 768 and row 3 at 0. The clamp matters for tiny grids,
        // where the minimum frame size of 8 exceeds a cell.
        const int fromY = std::clamp(grid.height - (row + 1) * frame.height + y, 0, grid.height - 1);
        for (int x = 0; x < frame.width; ++x) {
            frame.at(x, y) = grid.at(std::min(column * frame.width + x, grid.width - 1), fromY);
            visible += frame.at(x, y).a >= 15;
        }
    }
    if (visible < kMinVisiblePixels && !first) {
        // Remembers that the cell is empty, so the next request needs neither the grid nor the
        // count.
        KeepFrame(eng::Bitmap(kEmptyMark, kEmptyMark), key);
        return BuildFaceDecalFrameTexture();
    }
    ClearBorder(frame);
    const auto texture = KeepFrame(frame, key);
    ApplyUltraSharpSampling(texture, false);
    return texture;
}

AvatarPartSpec NormalizeNoseSpec(const AvatarPartSpec& source) {
    if (!source) return {};
    AvatarPartSpec nose = source;
    const float usual = eng::containsCaseless(source.Name, "jiu_nose") ? 16.8f : 11.2f;
    // Both axes must exceed 0.1, else the scale counts as unset and the usual one is used.
    const bool scaled = source.LeftScale.x > 0.1f && source.LeftScale.y > 0.1f;
    nose.LeftScale = scaled ? glm::clamp(source.LeftScale, 2.5f, 22.0f) : glm::vec2(usual);
    nose.LeftOffset.x = eng::clampLow(source.LeftOffset.x, -0.15f, 0.15f);
    const float y = source.LeftOffset.y;
    // A y of about 0 counts as unset and gets the default. Other values are limited: -0.6 becomes
    // -0.42, and 0.1 becomes -0.05.
    nose.LeftOffset.y = std::fabs(y) < 0.001f ? -0.2847f : eng::clampLow(y, -0.42f, -0.05f);
    // A nearly black first colour is replaced by the dark brown.
    if (source.C1.r + source.C1.g + source.C1.b < 0.08f) nose.C1 = kDarkNose;
    nose.ColorCount = std::max(source.ColorCount, 1);
    return nose;
}

eng::Ref<eng::Texture> AlignDecalFrameVerticallyToReference(eng::Texture* frame, eng::Texture* referenceFrame,
                                                            std::string_view cacheKey) {
    if (!frame || !referenceFrame || frame == referenceFrame) return frame;
    // A hit is returned without comparing images, so the key must identify both the frame and the
    // reference.
    if (const auto known = CompositedCache().Find(cacheKey)) return known;
    const eng::Bitmap& image = frame->bitmap();
    const auto middle = VisibleCenterY(image), wanted = VisibleCenterY(referenceFrame->bitmap());
    if (!middle || !wanted) return frame;
    // Centres at 0.40 and 0.45 of a 256 pixel frame differ by 12.8, so the image moves by 13 rows
    // towards higher y.
    const int shift = eng::roundEven((*wanted - *middle) * image.height);
    if (std::abs(shift) < 2) return frame;

    eng::Bitmap moved(image.width, image.height);
    for (int y = 0; y < moved.height; ++y) {
        const int from = y - shift;
        // Skips rows outside the source as well as its first and last row; the target rows keep
        // the new bitmap's initial pixels.
        if (from < 1 || from > image.height - 2) continue;
        for (int x = 0; x < moved.width; ++x) moved.at(x, y) = image.at(x, from);
    }
    return KeepFrame(moved, std::string(cacheKey));
}

std::function<glm::vec2(const glm::vec2&)> MakeFaceUvTransform(const glm::vec2& offset, float rotRad,
                                                               const glm::vec2& scale, bool mirrorHorizontal,
                                                               const FaceGrid& grid) {
    const float c = std::cos(rotRad), s = std::sin(rotRad);
    // Multiplying by the grid makes the decal smaller: with 4 columns and scale 1, stored x from
    // 0.375 to 0.625 spans the whole frame. A negative factor mirrors it.
    const glm::vec2 stretch = scale * glm::vec2(mirrorHorizontal ? -grid.Columns : grid.Columns, grid.Rows);
    return [=](const glm::vec2& position) {
        // Rotation and scaling happen around the centre, so 0.5 is subtracted here and added back
        // at the end. The last step also flips y: without offset, rotation or scaling, 0.6 becomes
        // 0.4.
        const glm::vec2 p = position + offset - 0.5f;
        const glm::vec2 turned(p.x * c - p.y * s, p.x * s + p.y * c);
        return glm::vec2(turned.x * stretch.x + 0.5f, 1 - (turned.y * stretch.y + 0.5f));
    };
}

} // namespace lumivex
