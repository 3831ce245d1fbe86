#pragma once

#include "engine/canvas/typeface.h"
#include "engine/ui_text.h"

#include <string_view>
#include <vector>

/// Parses a text with its tags and breaks it into lines, in canvas units.
namespace eng::canvas {

struct TextSetting {
    Font::Face* face = nullptr;
    float fontSize = 14;
    bool bold = false, tags = true;
    bool wraps = true, overflowsDown = true;
    float lineSpacing = 1;
    Align align = Align::UpperLeft;
    int bestFitMin = 0, bestFitMax = 0; ///< disabled while the max is 0
};

class TextLayout {
public:
    struct Glyph {
        const GlyphShape* shape;
        float size;  ///< as a multiple of the text's
        Pixel color; ///< used when `colored`
        bool colored, bold, space, lineEnd;
        int position; ///< in UTF-16 units from the start
        float x;      ///< from the box's left
    };
    struct Line {
        int first, end; ///< glyph indices
        float size;     ///< of its largest glyph, as a multiple of the text's
        float width;    ///< excluding trailing spaces
        float left;     ///< from the box's left
        float baseline; ///< down from the box's top
    };

    void read(std::string_view text, const TextSetting& setting);
    /// Breaks the parsed text into lines and places them in the box. A width of 0 or less disables wrapping.
    void arrange(const TextSetting& setting, const glm::vec2& box);
    /// The height of the parsed text, wrapped to this width, at the font size.
    float heightAt(const TextSetting& setting, float width);
    /// The width of the widest line without wrapping.
    float unwrappedWidth(const TextSetting& setting);

    const std::vector<Glyph>& glyphs() const { return _glyphs; }
    /// Excludes truncated lines.
    const std::vector<Line>& lines() const { return _lines; }
    float fontSize() const { return _fontSize; }
    /// UTF-16 units read.
    int length() const { return _length; }

private:
    /// False when a word had to be broken.
    bool breakLines(float fontSize, float width);
    float height(float fontSize, float spacing) const;
    float largestFit(const TextSetting& setting, const glm::vec2& box);

    std::vector<Glyph> _glyphs;
    std::vector<Line> _lines;
    float _fontSize = 0, _sizeAtEnd = 1;
    int _length = 0;
};

} // namespace eng::canvas
