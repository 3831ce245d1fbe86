#pragma once

#include "engine/canvas/typeface.h"
#include "engine/ui_text.h"

#include <string_view>
#include <vector>

/// Reads a text with its tags and breaks it into lines, in canvas units.
namespace eng::canvas {

struct TextSetting {
    Font::Face* face = nullptr;
    float fontSize = 14;
    bool bold = false, tags = true;
    bool wraps = true, overflowsDown = true;
    float lineSpacing = 1;
    Align align = Align::UpperLeft;
    int bestFitMin = 0, bestFitMax = 0; ///< none while the larger is 0
};

class TextLayout {
public:
    struct Letter {
        const LetterShape* shape;
        float size;  ///< as a multiple of the text's
        Pixel color; ///< counts when `colored`
        bool colored, bold, space, lineEnd;
        int position; ///< in UTF-16 units from the start
        float x;      ///< from the box's left
    };
    struct Line {
        int first, end; ///< letters
        float size;     ///< of its largest letter, as a multiple of the text's
        float width;    ///< without spaces at its end
        float left;     ///< from the box's left
        float baseline; ///< down from the box's top
    };

    void read(std::string_view text, const TextSetting& setting);
    /// Breaks what was read into lines and places them in the box. A width of 0 or less doesn't break.
    void arrange(const TextSetting& setting, const glm::vec2& box);
    /// The height of what was read, broken at this width, at the font size.
    float heightAt(const TextSetting& setting, float width);
    /// The widest line as it was written.
    float widthUnbroken(const TextSetting& setting);

    const std::vector<Letter>& letters() const { return _letters; }
    /// Without those that were cut off.
    const std::vector<Line>& lines() const { return _lines; }
    float fontSize() const { return _fontSize; }
    /// UTF-16 units read.
    int length() const { return _length; }

private:
    /// False when a word had to be broken.
    bool breakLines(float fontSize, float width);
    float height(float fontSize, float spacing) const;
    float largestFit(const TextSetting& setting, const glm::vec2& box);

    std::vector<Letter> _letters;
    std::vector<Line> _lines;
    float _fontSize = 0, _sizeAtEnd = 1;
    int _length = 0;
};

} // namespace eng::canvas
