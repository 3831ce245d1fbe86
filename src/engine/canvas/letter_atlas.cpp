/*
 * Draws letters on demand and packs them into a square picture of coverage, on horizontal shelves
 * filled from left to right. find answers from a table or draws the letter, asks place for a spot
 * and calls makeRoom until there is one. Growing or clearing raises the generation, which tells
 * holders of older coordinates to rebuild. Changed rows add up until takeChanges hands them over.
 */
#include "engine/canvas/letter_atlas.h"

#include "engine/log.h"

#include <algorithm>
#include <cmath>

namespace eng::canvas {
namespace {

/// Small glyphs are rasterized at several subpixel offsets, or their spacing would look uneven.
int placesBetweenPixels(float pixelSize) { return pixelSize < 28 ? 4 : pixelSize < 56 ? 2 : 1; }

} // namespace

LetterAtlas& letterAtlas() {
    // Allocated and not freed, so that it stays usable while static objects are destroyed at exit.
    static auto& atlas = *new LetterAtlas;
    return atlas;
}

void LetterAtlas::reset(int size) {
    _size = std::min(size, _largest);
    _coverage.assign(static_cast<std::size_t>(_size) * static_cast<std::size_t>(_size), 0);
    _shelves.clear();
    _letters.clear();
    _top = 0;
    _changed = {0, _size};
    ++_generation;
}

void LetterAtlas::setLargest(int largest) {
    _largest = std::max(largest, 256);
    if (_size > _largest) reset(_largest);
}

void LetterAtlas::makeRoom() {
    if (_size >= _largest) {
        reset(_size);
        return;
    }
    // Glyphs keep their texels; only their normalized UVs change.
    const int size = std::min(_size * 2, _largest);
    std::vector<std::uint8_t> grown(static_cast<std::size_t>(size) * static_cast<std::size_t>(size), 0);
    // Copied row by row because the row length changes: when 1024 grows to 2048, texel (5, 3)
    // moves from index 3077 to 6149.
    for (int row = 0; row < _size; ++row) {
        std::copy_n(_coverage.begin() + static_cast<std::ptrdiff_t>(row) * _size, _size,
                    grown.begin() + static_cast<std::ptrdiff_t>(row) * size);
    }
    _coverage = std::move(grown);
    _size = size;
    _changed = {0, _size};
    ++_generation;
}

bool LetterAtlas::place(int width, int height, int& x, int& y) {
    // Shelves of a few heights, so that glyphs of one size share them.
    const int shelfHeight = (height + 3) & ~3;
    for (Shelf& shelf : _shelves) {
        // Heights are rounded up to multiples of 4, so 13 and 16 share a shelf, while 17 needs one
        // of 20.
        if (shelf.height != shelfHeight || shelf.used + width > _size) continue;
        x = shelf.used;
        y = shelf.y;
        shelf.used += width;
        return true;
    }
    if (_top + shelfHeight > _size || width > _size) return false;
    _shelves.push_back({_top, shelfHeight, width});
    x = 0;
    y = _top;
    _top += shelfHeight;
    return true;
}

const LetterAtlas::Letter* LetterAtlas::find(const LetterShape& shape, float pixelSize, float pen, bool bold,
                                             bool italic) {
    if (!shape.file || shape.blank) return nullptr;
    const int places = placesBetweenPixels(pixelSize);
    // A pen at 10.6 with 4 places gives 2.4, cut to 2: a shift of half a pixel. The remainder
    // catches a pen just below a whole number, whose fraction can round to 1.
    const int between = static_cast<int>((pen - std::floor(pen)) * static_cast<float>(places)) % places;
    const auto quarters = static_cast<std::uint64_t>(std::lround(pixelSize * 4));
    // The fields must not overlap: the size in quarter pixels has 16 bits, the glyph 24, and the
    // place between pixels, at most 3, takes bits 2 and 3.
    const std::uint64_t key = static_cast<std::uint64_t>(shape.file->number()) << 48 |
                              static_cast<std::uint64_t>(shape.glyph) << 24 | quarters << 8 |
                              static_cast<std::uint64_t>(between) << 2 | (bold ? 2u : 0u) |
                              (italic ? 1u : 0u);
    const auto known = _letters.find(key);
    if (known != _letters.end()) return &known->second;

    const float shift = static_cast<float>(between) / static_cast<float>(places);
    shape.file->draw(shape.glyph, {static_cast<float>(quarters) / 4, shift, bold, italic}, _picture);
    Letter letter;
    if (_picture.width > 0 && _picture.height > 0) {
        const int width = _picture.width + 2, height = _picture.height + 2;
        int x = 0, y = 0;
        // It may grow several times, and be cleared once at its max size.
        for (int attempt = 0; !place(width, height, x, y); ++attempt) {
            // From 1024 to 4096 takes two doublings and a clearing, so a letter still without room
            // after that is larger than the atlas allows.
            if (attempt == 6) {
                logWarning("[Canvas] A letter of {} by {} pixels finds no room", width, height);
                return nullptr;
            }
            makeRoom();
        }
        for (int row = 0; row < _picture.height; ++row) {
            std::copy_n(_picture.coverage.begin() + static_cast<std::ptrdiff_t>(row) * _picture.width,
                        _picture.width,
                        _coverage.begin() + static_cast<std::ptrdiff_t>(y + 1 + row) * _size + x + 1);
        }
        letter = {static_cast<std::uint16_t>(x),
                  static_cast<std::uint16_t>(y),
                  static_cast<std::uint16_t>(width),
                  static_cast<std::uint16_t>(height),
                  static_cast<std::int16_t>(_picture.left - 1),
                  static_cast<std::int16_t>(_picture.top + 1)};
        // Rows 10 to 20 joined with a letter at 40 of height 12 become 10 to 52, the gap included.
        _changed = _changed.first == _changed.end
                       ? Rows{y, y + height}
                       : Rows{std::min(_changed.first, y), std::max(_changed.end, y + height)};
    }
    // Letters without pixels are stored too, with size zero, so that they aren't drawn again. The
    // pointer survives later insertions into the map, but not a reset.
    return &_letters.emplace(key, letter).first->second;
}

LetterAtlas::Rows LetterAtlas::takeChanges() { return std::exchange(_changed, Rows{}); }

} // namespace eng::canvas
