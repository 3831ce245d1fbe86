/*
 * Packs rasterized glyphs into one square coverage image and remembers where each one lies. A
 * lookup builds a key from everything that affects the bitmap; on a miss the glyph is drawn, given
 * a place on a shelf and copied in. When no shelf has room the image is enlarged or cleared, which
 * raises the generation and invalidates UVs computed before. Changed rows are gathered until the
 * caller takes them for upload.
 */
#include "engine/canvas/glyph_atlas.h"

#include "engine/log.h"

#include <algorithm>
#include <cmath>

namespace eng::canvas {
namespace {

/// Small glyphs are rasterized at several subpixel offsets, or their spacing would look uneven.
int subpixelSteps(float pixelSize) { return pixelSize < 28 ? 4 : pixelSize < 56 ? 2 : 1; }

} // namespace

GlyphAtlas& glyphAtlas() {
    static auto& atlas = *new GlyphAtlas;
    return atlas;
}

// Starts an empty atlas and marks all its rows as changed. Pointers returned by earlier lookups
// are invalid afterwards.
void GlyphAtlas::reset(int size) {
    _size = std::min(size, _maxSize);
    _coverage.assign(static_cast<std::size_t>(_size) * static_cast<std::size_t>(_size), 0);
    _shelves.clear();
    _glyphs.clear();
    _top = 0;
    _changed = {0, _size};
    ++_generation;
}

void GlyphAtlas::setMaxSize(int maxSize) {
    _maxSize = std::max(maxSize, 256);
    if (_size > _maxSize) reset(_maxSize);
}

void GlyphAtlas::growOrClear() {
    if (_size >= _maxSize) {
        reset(_size);
        return;
    }
    // Glyphs keep their texels; only their normalized UVs change.
    const int size = std::min(_size * 2, _maxSize);
    // Rows get longer, so each is copied on its own: texel (x, y) moves from y * _size + x to y *
    // size + x. The shelves stay valid and gain free space at their right ends.
    std::vector<std::uint8_t> grown(static_cast<std::size_t>(size) * static_cast<std::size_t>(size), 0);
    for (int row = 0; row < _size; ++row) {
        std::copy_n(_coverage.begin() + static_cast<std::ptrdiff_t>(row) * _size, _size,
                    grown.begin() + static_cast<std::ptrdiff_t>(row) * size);
    }
    _coverage = std::move(grown);
    _size = size;
    _changed = {0, _size};
    ++_generation;
}

bool GlyphAtlas::allocate(int width, int height, int& x, int& y) {
    // Shelves of a few heights, so that glyphs of one size share them.
    const int shelfHeight = (height + 3) & ~3;
    for (Shelf& shelf : _shelves) {
        if (shelf.height != shelfHeight || shelf.used + width > _size) continue;
        x = shelf.used;
        y = shelf.y;
        shelf.used += width;
        return true;
    }
    // A failed call changes nothing, so it can simply be repeated after growing.
    if (_top + shelfHeight > _size || width > _size) return false;
    _shelves.push_back({_top, shelfHeight, width});
    x = 0;
    y = _top;
    _top += shelfHeight;
    return true;
}

const GlyphAtlas::Glyph* GlyphAtlas::find(const GlyphShape& shape, float pixelSize, float pen, bool bold,
                                          bool italic) {
    if (!shape.file || shape.blank) return nullptr;
    const int steps = subpixelSteps(pixelSize);
    // With four steps a pen at 10.6 gives 2, drawn with a shift of 0.5. The remainder matters for
    // a tiny negative pen, whose fraction can round to 1 and would give step 4.
    const int subpixel = static_cast<int>((pen - std::floor(pen)) * static_cast<float>(steps)) % steps;
    // Sizes are rounded to quarter pixels, so 13.1 and 13.0 share a bitmap.
    const auto quarters = static_cast<std::uint64_t>(std::lround(pixelSize * 4));
    // Each value has its own bits and must stay within them: the glyph below 2^24, the quarters
    // below 2^16, the subpixel step in two bits.
    const std::uint64_t key = static_cast<std::uint64_t>(shape.file->number()) << 48 |
                              static_cast<std::uint64_t>(shape.glyph) << 24 | quarters << 8 |
                              static_cast<std::uint64_t>(subpixel) << 2 | (bold ? 2u : 0u) |
                              (italic ? 1u : 0u);
    const auto known = _glyphs.find(key);
    if (known != _glyphs.end()) return &known->second;

    const float shift = static_cast<float>(subpixel) / static_cast<float>(steps);
    shape.file->draw(shape.glyph, {static_cast<float>(quarters) / 4, shift, bold, italic}, _bitmap);
    Glyph letter;
    if (_bitmap.width > 0 && _bitmap.height > 0) {
        // One empty texel on each side keeps filtered sampling from picking up a neighbour. It is
        // zero because space is handed out once between clears.
        const int width = _bitmap.width + 2, height = _bitmap.height + 2;
        int x = 0, y = 0;
        // It may grow several times, and be cleared once at its max size.
        for (int attempt = 0; !allocate(width, height, x, y); ++attempt) {
            if (attempt == 6) {
                logWarning("[Canvas] A letter of {} by {} pixels finds no room", width, height);
                return nullptr;
            }
            growOrClear();
        }
        for (int row = 0; row < _bitmap.height; ++row) {
            std::copy_n(_bitmap.coverage.begin() + static_cast<std::ptrdiff_t>(row) * _bitmap.width,
                        _bitmap.width,
                        _coverage.begin() + static_cast<std::ptrdiff_t>(y + 1 + row) * _size + x + 1);
        }
        letter = {static_cast<std::uint16_t>(x),
                  static_cast<std::uint16_t>(y),
                  static_cast<std::uint16_t>(width),
                  static_cast<std::uint16_t>(height),
                  static_cast<std::int16_t>(_bitmap.left - 1),
                  static_cast<std::int16_t>(_bitmap.top + 1)};
        // An empty range is replaced, not merged, or row 0 would be included. Rows 10 to 20 and a
        // glyph at 40 of height 16 become 10 to 56.
        _changed = _changed.first == _changed.end
                       ? Rows{y, y + height}
                       : Rows{std::min(_changed.first, y), std::max(_changed.end, y + height)};
    }
    // A glyph with an empty bitmap is stored too, with zero size, so it isn't drawn again. Map
    // entries don't move when others are added, so the pointer holds until the atlas is cleared.
    return &_glyphs.emplace(key, letter).first->second;
}

GlyphAtlas::Rows GlyphAtlas::takeChanges() { return std::exchange(_changed, Rows{}); }

} // namespace eng::canvas
