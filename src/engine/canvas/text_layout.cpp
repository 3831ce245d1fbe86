/*
 * Turns text with style tags into positioned glyphs. read() must come first: it decodes the text
 * into glyphs with sizes relative to the font size, so that one reading serves any size or width.
 * The measuring methods and arrange() then break those glyphs into lines, each replacing the lines
 * of the call before, so arrange() has to run last before the positions are used. The literal()
 * function at the end protects text from being read as tags.
 */
#include "engine/canvas/text_layout.h"

#include "engine/canvas/image_mesh.h"
#include "engine/text.h"

#include <algorithm>

namespace eng::canvas {
namespace {

/// Rounding must not push the last glyph over the edge.
constexpr float kTolerance = 0.01f;

/// The style set by the open tags.
struct TagState {
    // Colors and sizes are stacks, so a closing tag restores the enclosing style. Bold is a count:
    // after two opening tags, one closing tag leaves the text bold.
    std::vector<Pixel> colors;
    std::vector<float> sizes;
    int bold = 0;

    void clear() {
        colors.clear();
        sizes.clear();
        bold = 0;
    }
};

/// Applies the tag that begins at `text` to the state. Returns its length, or 0 if it is not a tag.
std::size_t readTag(std::string_view text, float fontSize, TagState& state) {
    // A bracket that isn't closed within 24 bytes is ordinary text, which also bounds the search.
    const std::size_t close = text.substr(0, 24).find('>');
    if (close == std::string_view::npos) return 0;
    const std::string_view inner = text.substr(1, close - 1);
    const auto drop = [](auto& stack) {
        if (!stack.empty()) stack.pop_back();
    };
    if (inner == "b") {
        ++state.bold;
    } else if (inner == "/b") {
        state.bold = std::max(state.bold - 1, 0);
    } else if (inner == "/color") {
        drop(state.colors);
    } else if (inner == "/size") {
        drop(state.sizes);
    } else if (inner.starts_with("color=#")) {
        const auto color = parseHexColor(inner.substr(6));
        // A tag with a bad value returns 0 before changing the state, and so appears as text.
        if (!color) return 0;
        state.colors.push_back(toPixel(*color));
    } else if (inner.starts_with("size=")) {
        const auto size = parseInt(inner.substr(5));
        if (!size || *size < 1 || *size > 500 || fontSize <= 0) return 0;
        // Stored as a factor: size 30 at font size 20 gives 1.5, which still holds when best fit
        // picks another font size.
        state.sizes.push_back(static_cast<float>(*size) / fontSize);
    } else {
        return 0;
    }
    return close + 1;
}

/// Decodes the character at `at` and advances past it; invalid bytes give the replacement character.
char32_t nextCodePoint(std::string_view text, std::size_t& at) {
    const auto first = static_cast<std::uint8_t>(text[at]);
    if (first < 0x80) {
        ++at;
        return first;
    }
    std::size_t end = at + 1;
    while (end < text.size() && end < at + 4 && (static_cast<std::uint8_t>(text[end]) & 0xc0) == 0x80) ++end;
    const std::size_t length = first >= 0xf0 ? 4 : first >= 0xe0 ? 3 : 2;
    // Rejects stray continuation bytes, overlong two-byte forms and sequences cut short. Only one
    // byte is skipped, so decoding resumes at the next possible character.
    if (first < 0xc2 || end - at < length) {
        ++at;
        return 0xfffd;
    }
    // The mask keeps the payload bits of the first byte. For "é", bytes C3 A9, it leaves 3, and 3
    // << 6 | 0x29 gives E9.
    char32_t letter = first & (0x7f >> length);
    for (std::size_t i = 1; i < length; ++i)
        letter = letter << 6 | (static_cast<std::uint8_t>(text[at + i]) & 0x3f);
    at += length;
    return letter;
}

// Alignments are numbered row by row, three to a row: 5 is column 2, row 1.
int column(Align align) { return static_cast<int>(align) % 3; }
int row(Align align) { return static_cast<int>(align) / 3; }

} // namespace

void TextLayout::read(std::string_view text, const TextSetting& setting) {
    // Reused between calls to keep the capacity of its vectors, hence the clearing.
    static thread_local TagState tags;
    tags.clear();
    _glyphs.clear();
    _length = 0;
    for (std::size_t at = 0; at < text.size();) {
        if (text[at] == '<' && setting.tags) {
            if (const std::size_t length = readTag(text.substr(at), setting.fontSize, tags)) {
                at += length;
                // Tags produce no glyph but count in the positions, which therefore refer to the
                // source text: in "<b>x", x has position 3.
                _length += static_cast<int>(length);
                continue;
            }
        }
        const char32_t code = nextCodePoint(text, at);
        Glyph letter;
        letter.shape = &setting.face->shape(code);
        letter.size = tags.sizes.empty() ? 1 : tags.sizes.back();
        letter.colored = !tags.colors.empty();
        letter.color = letter.colored ? tags.colors.back() : Pixel{};
        letter.bold = setting.bold || tags.bold > 0;
        letter.lineEnd = code == '\n';
        letter.space = code == ' ' || code == '\t';
        letter.position = _length;
        letter.x = 0;
        // Positions count UTF-16 units, in which characters above 0xffff take two.
        _length += code > 0xffff ? 2 : 1;
        _glyphs.push_back(letter);
    }
    // Gives an empty last line its height, as it has no glyph to take a size from.
    _sizeAtEnd = tags.sizes.empty() ? 1 : tags.sizes.back();
}

// Fills each line with as many words as fit; a width of 0 breaks only at line ends. Returns false
// if a word had to be split.
bool TextLayout::breakLines(float fontSize, float width) {
    _lines.clear();
    bool noWordBroken = true;
    const int count = static_cast<int>(_glyphs.size());
    const auto advance = [&](const Glyph& letter) { return letter.shape->advance * letter.size * fontSize; };

    int first = 0, afterSpace = 0;
    float x = 0, widthAtBreak = 0; // without the spaces before `afterSpace`
    float seen = 0;                // up to the last character that isn't a space
    const auto close = [&](int end, float lineWidth) {
        float size = 0;
        for (int i = first; i < end; ++i) size = std::max(size, _glyphs[static_cast<std::size_t>(i)].size);
        // An empty line takes the size of its line-end character or, at the end of the text, of
        // the tags still open there.
        if (size == 0) size = first < count ? _glyphs[static_cast<std::size_t>(first)].size : _sizeAtEnd;
        _lines.push_back({first, end, size, lineWidth, 0, 0});
        x = seen = 0;
    };
    for (int i = 0; i < count; ++i) {
        const Glyph& letter = _glyphs[static_cast<std::size_t>(i)];
        if (letter.lineEnd) {
            close(i, seen);
            first = afterSpace = i + 1;
            continue;
        }
        const float step = advance(letter);
        // Spaces never start a new line, and those at its end don't count in its width, so aligned
        // text isn't shifted by them.
        if (letter.space) {
            x += step;
            widthAtBreak = seen;
            afterSpace = i + 1;
            continue;
        }
        // The first glyph of a line is kept even if it is too wide; breaking before it would add
        // empty lines forever.
        if (width > 0 && x + step > width + kTolerance && i > first) {
            const bool atSpace = afterSpace > first;
            noWordBroken = noWordBroken && atSpace;
            const int next = atSpace ? afterSpace : i;
            close(next, atSpace ? widthAtBreak : seen);
            first = afterSpace = next;
            // Goes back to measure the moved word again. With glyphs 10 wide and width 50, "aaa
            // bbb" overflows at the second b: the first line ends after the space with width 30,
            // and i returns to the first b.
            i = next - 1;
            continue;
        }
        x += step;
        seen = x;
    }
    // Also runs for empty text and after a final line break, so there is at least one line.
    close(count, seen);
    return noWordBroken;
}

float TextLayout::height(float fontSize, float spacing) const {
    float baseline = 0;
    for (std::size_t i = 0; i < _lines.size(); ++i) {
        // Spacing scales only the distances between baselines, not the space above the first line
        // or below the last.
        baseline += i == 0 ? kAscent * _lines[i].size
                           : (kDescent * _lines[i - 1].size + kAscent * _lines[i].size) * spacing;
    }
    return _lines.empty() ? 0 : (baseline + kDescent * _lines.back().size) * fontSize;
}

float TextLayout::heightAt(const TextSetting& setting, float width) {
    breakLines(setting.fontSize, setting.wraps ? width : 0);
    return height(setting.fontSize, setting.lineSpacing);
}

float TextLayout::unwrappedWidth(const TextSetting& setting) {
    breakLines(setting.fontSize, 0);
    float widest = 0;
    for (const Line& line : _lines) widest = std::max(widest, line.width);
    return widest;
}

// Tries whole sizes downwards and stops at the first that fits without splitting a word. The
// smallest size is returned untested, so its text may still overflow.
float TextLayout::largestFit(const TextSetting& setting, const glm::vec2& box) {
    const int minSize = std::max(setting.bestFitMin, 1);
    int size = std::max(setting.bestFitMax, minSize);
    if (box.x <= 0 || box.y <= 0) return static_cast<float>(minSize);
    // There is always at least one line.
    size = std::min(size, std::max(minSize, static_cast<int>((box.y + kTolerance) / kLineHeight)));
    for (; size > minSize; --size) {
        const auto tried = static_cast<float>(size);
        const bool whole = breakLines(tried, setting.wraps ? box.x : 0);
        if (!whole || height(tried, setting.lineSpacing) > box.y + kTolerance) continue;
        if (std::all_of(_lines.begin(), _lines.end(),
                        [&](const Line& line) { return line.width <= box.x + kTolerance; }))
            break;
    }
    return static_cast<float>(size);
}

void TextLayout::arrange(const TextSetting& setting, const glm::vec2& box) {
    _fontSize = setting.bestFitMax > 0 ? largestFit(setting, box) : setting.fontSize;
    // Needed after best fit too: when that falls back to the smallest size, the lines are still
    // those of the size tried before.
    breakLines(_fontSize, setting.wraps ? box.x : 0);

    float baseline = 0, total = 0;
    std::size_t shown = 0;
    for (; shown < _lines.size(); ++shown) {
        Line& line = _lines[shown];
        const float above = kAscent * line.size * _fontSize, below = kDescent * line.size * _fontSize;
        const float next = shown == 0 ? above
                                      : baseline + (kDescent * _lines[shown - 1].size * _fontSize + above) *
                                                       setting.lineSpacing;
        // The first line is always kept: an overflowing label is better than none.
        if (!setting.overflowsDown && shown > 0 && next + below > box.y + kTolerance) break;
        line.baseline = baseline = next;
        total = next + below;
    }
    // Lines that don't fit are dropped, but their glyphs remain without a new x, so only glyphs
    // within a line have valid positions.
    _lines.resize(shown);

    // Rows 0, 1 and 2 take none, half or all of the free height: box 100 and text 40 give 0, 30 or
    // 60. Overflowing text makes this negative and spills over the top.
    const float top = (box.y - total) * 0.5f * static_cast<float>(row(setting.align));
    for (Line& line : _lines) {
        line.baseline += top;
        line.left = (box.x - line.width) * 0.5f * static_cast<float>(column(setting.align));
        float x = line.left;
        for (int i = line.first; i < line.end; ++i) {
            Glyph& letter = _glyphs[static_cast<std::size_t>(i)];
            letter.x = x;
            x += letter.shape->advance * letter.size * _fontSize;
        }
    }
}

} // namespace eng::canvas

namespace eng {
namespace {

/// A zero-width character that separates a tag's bracket from its name.
constexpr std::string_view kJoiner = "\u2060";

/// Whether a "<" right before it would turn its start into a tag.
bool endsTag(std::string_view text) {
    // Without a closing bracket the whole rest counts as the name, since text appended later may
    // supply the bracket.
    const std::string_view inner = text.substr(0, text.find('>'));
    return inner == "b" || inner == "/b" || inner == "/color" || inner == "/size" ||
           inner.starts_with("color=") || inner.starts_with("size=");
}

} // namespace

std::string literal(std::string_view text) {
    std::string out;
    out.reserve(text.size() + 8);
    // Protects against a "<" that the caller puts before the result.
    if (endsTag(text)) out += kJoiner;
    for (const char c : text) {
        out += c;
        // The joiner becomes the first character inside the bracket, so readTag() matches no name
        // and the text appears unchanged.
        if (c == '<') out += kJoiner;
    }
    return out;
}

} // namespace eng
