/*
 * Lays out strings and turns them into textured quads, and answers questions about size and caret
 * position. Setters that change something go through changed, which drops the measured height and
 * marks the graphic dirty. The queries and build read the text into one shared layout, arrange or
 * measure it there and use the result at once. Mesh building also asks the glyph atlas for each
 * visible letter.
 */
#include "engine/text.h"
#include "engine/canvas/access.h"
#include "engine/canvas/glyph_atlas.h"
#include "engine/canvas/image_mesh.h"
#include "engine/canvas/text_layout.h"

#include <cmath>

namespace eng {

using canvas::TextLayout;
using canvas::TextSetting;

namespace {

/// One shared instance: texts are laid out one after the other.
TextLayout& layout() {
    // A result of arranged is valid only until another text is laid out or measured, since they
    // all overwrite this object. It is never destroyed, so it has no place in the order of
    // destruction at exit.
    static auto& shared = *new TextLayout;
    return shared;
}

TextSetting settingOf(const Text& text) {
    const Ref<Font> font = text.font() ? text.font() : defaultFont();
    TextSetting setting;
    // Only a pointer: the font must outlive the use of the setting.
    setting.face = &font->face();
    setting.fontSize = static_cast<float>(text.fontSize());
    setting.bold = text.style() == FontStyle::Bold || text.style() == FontStyle::BoldItalic;
    setting.tags = text.readsTags();
    setting.wraps = text.wraps();
    setting.overflowsDown = text.overflowsDown();
    setting.lineSpacing = text.lineSpacing();
    setting.align = text.align();
    setting.bestFitMin = text.bestFitMin();
    setting.bestFitMax = text.bestFitMax();
    return setting;
}

/// The whole text, laid out in its rectangle.
const TextLayout& arranged(const Text& text) {
    const TextSetting setting = settingOf(text);
    layout().read(text.text(), setting);
    layout().arrange(setting, text.rectangle().size());
    return layout();
}

} // namespace

Text::Text(std::string_view text, int size, Font* font)
    : Graphic({}, false), _text(composed(text)), _font(font), _fontSize(std::max(size, 1)) {}

void Text::changed() {
    // No real width is negative, so preferredHeight measures again.
    _measuredWidth = -1;
    setDirty();
}

void Text::setText(std::string_view text) {
    // The game itself never produces decomposed characters, and most assignments repeat the current text.
    if (_text == text) return;
    // The stored text is the composed form. A decomposed string therefore differs from it on each
    // assignment and is composed again.
    _text = composed(text);
    changed();
}
void Text::setFont(Font* font) {
    if (_font.get() == font) return;
    _font = font;
    changed();
}
void Text::setFontSize(int size) {
    // Limited before the comparison, so that setting 0 repeatedly counts as 1 and changes nothing.
    size = std::max(size, 1);
    if (_fontSize == size) return;
    _fontSize = size;
    changed();
}
void Text::setStyle(FontStyle style) {
    if (_style == style) return;
    _style = style;
    changed();
}
void Text::setAlign(Align align) {
    if (_align == align) return;
    _align = align;
    changed();
}
void Text::setLineSpacing(float multiple) {
    if (_lineSpacing == multiple) return;
    _lineSpacing = multiple;
    changed();
}
void Text::setWraps(bool wraps) {
    if (_wraps == wraps) return;
    _wraps = wraps;
    changed();
}
void Text::setOverflowsDown(bool overflows) {
    if (_overflowsDown == overflows) return;
    _overflowsDown = overflows;
    changed();
}
void Text::setReadsTags(bool reads) {
    if (_readsTags == reads) return;
    _readsTags = reads;
    changed();
}
void Text::setBestFit(int min, int max) {
    if (_bestFitMin == min && _bestFitMax == max) return;
    _bestFitMin = min;
    _bestFitMax = max;
    changed();
}

int Text::shownFontSize() const {
    return bestFit() ? static_cast<int>(arranged(*this).fontSize()) : _fontSize;
}

float Text::preferredWidth() const {
    const TextSetting setting = settingOf(*this);
    layout().read(_text, setting);
    return layout().unwrappedWidth(setting);
}

float Text::preferredHeight() const {
    const float width = _wraps ? rectangle().width() : 0;
    // The height depends on the width only if lines wrap. Otherwise the key is 0, and resizing the
    // rectangle costs no new measurement.
    if (_measuredWidth != width) {
        const TextSetting setting = settingOf(*this);
        layout().read(_text, setting);
        _measuredHeight = layout().heightAt(setting, width);
        _measuredWidth = width;
    }
    return _measuredHeight;
}

// Returns x, then the lower and upper end of the caret. Lines are searched from the last, so a
// position at a line's start belongs to that line and not to the end of the one before. Within the
// line, the caret stands behind the last glyph whose position is smaller. A line without glyphs at
// the end starts at the text's length.
glm::vec3 Text::caret(int position) const {
    const TextLayout& laidOut = arranged(*this);
    const Rect box = rectangle().rect();
    const auto at = [&](const TextLayout::Line& line, float x) {
        const float baseline = box.top() - line.baseline, size = line.size * laidOut.fontSize();
        return glm::vec3(box.x + x, baseline - canvas::kDescent * size, baseline + canvas::kAscent * size);
    };
    const auto& lines = laidOut.lines();
    for (std::size_t i = lines.size(); i-- > 0;) {
        const TextLayout::Line& line = lines[i];
        const int start = line.first < static_cast<int>(laidOut.glyphs().size())
                              ? laidOut.glyphs()[static_cast<std::size_t>(line.first)].position
                              : laidOut.length();
        if (position < start && i > 0) continue;
        float x = line.left;
        for (int l = line.first; l < line.end; ++l) {
            const TextLayout::Glyph& letter = laidOut.glyphs()[static_cast<std::size_t>(l)];
            if (letter.position >= position) break;
            x = letter.x + letter.shape->advance * letter.size * laidOut.fontSize();
        }
        return at(line, x);
    }
    // Without any lines, the caret spans the left edge of the box.
    return {box.x, box.y, box.top()};
}

// Takes the first line whose lower edge is below the point, or the last line for points further
// down. A glyph's middle decides: if it starts at 20 and is 10 wide, 24 gives its own position and
// 26 that of the next.
int Text::positionAt(const glm::vec2& point) const {
    const TextLayout& laidOut = arranged(*this);
    const Rect box = rectangle().rect();
    const float x = point.x - box.x, down = box.top() - point.y;
    const TextLayout::Line* line = nullptr;
    for (const TextLayout::Line& candidate : laidOut.lines()) {
        line = &candidate;
        if (down < candidate.baseline + canvas::kDescent * candidate.size * laidOut.fontSize()) break;
    }
    if (!line) return 0;
    for (int l = line->first; l < line->end; ++l) {
        const TextLayout::Glyph& letter = laidOut.glyphs()[static_cast<std::size_t>(l)];
        if (x < letter.x + letter.shape->advance * letter.size * laidOut.fontSize() * 0.5f)
            return letter.position;
    }
    // Right of the last glyph's middle, the result is where the next line's first glyph stands, or
    // the text's length.
    return line->end < static_cast<int>(laidOut.glyphs().size())
               ? laidOut.glyphs()[static_cast<std::size_t>(line->end)].position
               : laidOut.length();
}

void Text::build(std::vector<UiVertex>& triangles) {
    if (_text.empty()) return;
    const TextLayout& laidOut = arranged(*this);
    const Ref<Canvas> canvas = this->canvas();
    const float scale = canvas ? canvas->scale() : 1;
    const bool italic = _style == FontStyle::Italic || _style == FontStyle::BoldItalic;
    const Rect box = rectangle().rect();
    const Pixel plain = canvas::toPixel(color());
    canvas::GlyphAtlas& atlas = canvas::glyphAtlas();

    triangles.reserve(laidOut.glyphs().size() * 6);
    for (const TextLayout::Line& line : laidOut.lines()) {
        // Lines snap to whole pixels, or their glyphs would blur.
        const float baseline = std::round((box.top() - line.baseline) * scale);
        for (int l = line.first; l < line.end; ++l) {
            const TextLayout::Glyph& letter = laidOut.glyphs()[static_cast<std::size_t>(l)];
            if (letter.shape->blank) continue;
            const float size = letter.size * laidOut.fontSize();
            const float drawnSize = canvas::GlyphAtlas::drawnSize(size * scale);
            // Makes up for the difference between the wanted size and the one in the atlas: for 30
            // pixels wanted and 32 drawn, the quad shrinks by 0.9375. Positions are in pixels up
            // to addQuad, where the division by scale returns them to canvas units.
            const float stretch = size * scale / drawnSize;
            const float pen = (box.x + letter.x + letter.shape->inset * size) * scale;
            const auto* entry = atlas.find(*letter.shape, drawnSize, pen, letter.bold, italic);
            // A glyph without an entry is left out. If the atlas changes its generation,
            // RenderData::prepare goes through the texts again.
            if (!entry || entry->width == 0) continue;

            const float left = std::floor(pen) + static_cast<float>(entry->left) * stretch;
            const float top = baseline + static_cast<float>(entry->top) * stretch;
            const glm::vec2 low(left, top - static_cast<float>(entry->height) * stretch);
            const glm::vec2 high(left + static_cast<float>(entry->width) * stretch, top);
            const float texel = 1 / static_cast<float>(atlas.size());
            // The atlas counts its rows from the top.
            const glm::vec2 uvLow(entry->x * texel, (entry->y + entry->height) * texel);
            // The upper edge of the quad takes the smaller row, so v runs against y.
            const glm::vec2 uvHigh((entry->x + entry->width) * texel, entry->y * texel);
            Pixel pixel = plain;
            if (letter.colored) {
                pixel = letter.color;
                // A tag replaces the colour, but its alpha is still scaled by the text's: 128 *
                // 128 / 255 gives 64.
                pixel.a = static_cast<std::uint8_t>(letter.color.a * plain.a / 255);
            }
            canvas::addQuad({low / scale, high / scale}, {uvLow, uvHigh}, pixel, triangles);
        }
    }
}

} // namespace eng
