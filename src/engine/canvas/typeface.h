#pragma once

#include "engine/store.h"
#include "engine/ui_text.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

/// Font files and glyph rasterization. Lengths are multiples of the font size, so that lines break at the
/// same place on every screen.
namespace eng::canvas {

/// Space above and below the baseline that every line has, whatever its face: the diacritics of Vietnamese
/// capitals reach that high.
inline constexpr float kAscent = 1.05f, kDescent = 0.30f, kLineHeight = kAscent + kDescent;

/// One rasterized glyph: coverage from the top row down.
struct GlyphBitmap {
    int width = 0, height = 0;
    int left = 0, top = 0; ///< pixels from the origin on the baseline to the upper left corner
    std::vector<std::uint8_t> coverage;
};

class FontFile {
public:
    /// `weight` emboldens every glyph by that amount. Null if the bytes are not a font.
    static std::shared_ptr<FontFile> open(Bytes bytes, float weight);
    ~FontFile();
    FontFile(const FontFile&) = delete;
    FontFile& operator=(const FontFile&) = delete;

    int number() const { return _number; }
    /// 0 for a missing character.
    unsigned glyph(char32_t letter) const;
    float advance(unsigned glyph) const;
    bool blank(unsigned glyph) const;
    /// The glyph's visible extent: from its origin to its left edge, and from there to its right edge.
    struct Extent {
        float left = 0, width = 0;
    };
    Extent extent(unsigned glyph) const;

    struct GlyphStyle {
        float pixelSize = 14;
        float shift = 0; ///< pixels to the right, 0 to 1
        bool bold = false, italic = false;
    };
    /// Reuses the image's memory.
    void draw(unsigned glyph, const GlyphStyle& style, GlyphBitmap& into) const;

private:
    FontFile(Bytes bytes, float weight, void* face);
    Bytes _bytes;
    float _weight;
    void* _face;
    int _number;
};

/// A character's glyph and its advance.
struct GlyphShape {
    const FontFile* file = nullptr;
    unsigned glyph = 0;
    float advance = 0;
    float inset = 0;    ///< from the pen to the glyph's own origin
    bool blank = false; ///< invisible, such as a space
    bool known = false;
};

} // namespace eng::canvas

namespace eng {

/// A font's fallback chain of files; the first that has a glyph wins.
struct Font::Face {
    explicit Face(std::vector<std::shared_ptr<canvas::FontFile>> chain) : files(std::move(chain)) {}
    const canvas::GlyphShape& shape(char32_t letter) {
        if (letter < _common.size()) {
            canvas::GlyphShape& shape = _common[letter];
            return shape.known ? shape : find(letter, shape);
        }
        canvas::GlyphShape& shape = _otherGlyphs[letter];
        return shape.known ? shape : find(letter, shape);
    }

private:
    const canvas::GlyphShape& find(char32_t letter, canvas::GlyphShape& into);
    std::vector<std::shared_ptr<canvas::FontFile>> files;
    std::array<canvas::GlyphShape, 0x500> _common;
    std::unordered_map<char32_t, canvas::GlyphShape> _otherGlyphs;
    float _digitAdvance = -1;
};

} // namespace eng
