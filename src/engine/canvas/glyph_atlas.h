#pragma once

#include "engine/canvas/typeface.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

/// The glyph atlas: every displayed glyph is rasterized once per size and packed into one coverage texture.
///
/// When full it grows, and at its max size it is cleared. Both change `generation`, and texts from an older
/// generation must be rebuilt.
namespace eng::canvas {

class GlyphAtlas {
public:
    /// A glyph's region in the atlas, including one texel of padding; row 0 is the top row.
    struct Glyph {
        std::uint16_t x = 0, y = 0, width = 0, height = 0;
        std::int16_t left = 0, top = 0; ///< pixels from the pen on the baseline to the upper left corner
    };

    explicit GlyphAtlas(int size = 1024, int maxSize = 4096) : _maxSize(maxSize) { reset(size); }

    /// The size at which a glyph is rasterized. Above the max it is scaled up instead, which is not
    /// noticeable and keeps one timer digit from filling the atlas.
    static float drawnSize(float pixelSize) { return pixelSize < 400 ? pixelSize : 400; }
    /// Takes a rasterized size. `pen` is the glyph origin in pixels; its subpixel offset is baked into the
    /// glyph. Null for a glyph without a bitmap.
    const Glyph* find(const GlyphShape& shape, float pixelSize, float pen, bool bold, bool italic);

    int generation() const { return _generation; }
    int size() const { return _size; }
    std::size_t glyphs() const { return _glyphs.size(); }
    const std::vector<std::uint8_t>& coverage() const { return _coverage; }
    /// Sets the GPU's max texture size; the atlas is reset if it exceeds that.
    void setMaxSize(int maxSize);

    /// The rows that changed since the last call, as a half-open range.
    struct Rows {
        int first = 0, end = 0;
    };
    Rows takeChanges();

private:
    struct Shelf {
        int y, height, used;
    };
    void reset(int size);
    bool allocate(int width, int height, int& x, int& y);
    void growOrClear();

    int _size = 0, _maxSize, _generation = 0, _top = 0;
    std::vector<std::uint8_t> _coverage;
    std::vector<Shelf> _shelves;
    std::unordered_map<std::uint64_t, Glyph> _glyphs;
    GlyphBitmap _bitmap;
    Rows _changed;
};

/// The atlas that all texts share.
GlyphAtlas& glyphAtlas();

} // namespace eng::canvas
