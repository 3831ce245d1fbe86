/*
 * Shows numbers as images cut from a sheet of glyphs. `DigitSheet` loads and caches the glyphs by
 * cell; `GlyphRow` and `ApplyScoreDigits` ask it for each character and place the results, the
 * first in sizes around a centre, the second by anchors.
 */
#include "ui/hud/bitmap_digits.h"

#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/text.h"

#include <algorithm>
#include <string>
#include <utility>

namespace lumivex::hud {

eng::Sprite* DigitSheet::Glyph(char character) {
    // An unknown character gets the index `_cells`, which the next line rejects. So does a colon
    // on a sheet of ten cells.
    const int cell = character == ':' ? 10 : character >= '0' && character <= '9' ? character - '0' : _cells;
    if (cell >= _cells) return nullptr;
    LumivexDataManager* content = LumivexDataManager::Instance();
    if (!content) return nullptr;
    SpriteLibrary& sprites = content->Sprites();
    // When the library's generation has changed, all cached glyphs are dropped and loaded anew on
    // demand.
    if (std::exchange(_generation, sprites.Generation()) != sprites.Generation()) _glyphs = {};
    SpriteRef& glyph = _glyphs[cell];
    // A failed load leaves the entry null, so the next call tries again.
    if (!glyph) glyph = sprites.LoadSlicedDigitSprite(_path, cell, _cells);
    return glyph;
}

eng::Sprite* DigitSheet::Digit(int digit) { return Glyph(static_cast<char>('0' + std::clamp(digit, 0, 9))); }

void GlyphRow::CreateBitmapGlyphPool(eng::Object* parent, std::string_view prefix, int count) {
    for (int i = 0; i < count; ++i) {
        const std::string name = eng::format("{0}_{1}", prefix, i);
        _images.push_back(Hidden(AddHudIcon(name, parent, CenteredBox(0, 0, 16, 20), nullptr)));
    }
}

void GlyphRow::SetBitmapGlyphRow(std::string_view text, DigitSheet& sheet, const GlyphLayout& layout,
                                 const Color& tint) {
    const std::size_t count = std::min(text.size(), _images.size());
    // The centre of the first glyph: three glyphs with a step of 10 stand at -10, 0 and 10 around
    // the centre.
    const float left = layout.Center.x - (static_cast<float>(count) - 1) * layout.StepX / 2;
    for (std::size_t i = 0; i < _images.size(); ++i) {
        eng::Image& image = *_images[i];
        // Null past the end of the text, which hides the spare images. A missing glyph leaves a
        // gap, as positions follow the index.
        eng::Sprite* glyph = i < count ? sheet.Glyph(text[i]) : nullptr;
        Show(&image, glyph != nullptr);
        if (!glyph) continue;
        SetIcon(&image, glyph);
        image.setColor(tint);
        const glm::vec2 position(left + static_cast<float>(i) * layout.StepX, layout.Center.y);
        Place(image.rectangle(), At(kCenter, position, layout.GlyphSize));
    }
}

void ApplyScoreDigits(std::span<const ImageRef> slots, eng::Text* fallbackTxt, int score, DigitSheet& sheet) {
    constexpr std::array kWidthByCount{0.34f, 0.27f, 0.22f, 0.18f};
    const std::string digits = std::to_string(std::clamp(score, 0, 9999));
    // All or nothing: one missing glyph sends the whole score to the text.
    const bool drawn = slots.size() >= digits.size() &&
                       std::ranges::all_of(digits, [&](char digit) { return sheet.Glyph(digit) != nullptr; });
    // The clamp to 0..9999 keeps the count between one and four digits, and so the index in range.
    const float width = kWidthByCount[digits.size() - 1];
    for (std::size_t i = 0; i < slots.size(); ++i) {
        if (!slots[i]) continue;
        eng::Image& image = *slots[i];
        const bool shown = drawn && i < digits.size();
        Show(&image, shown);
        if (!shown) continue;
        SetIcon(&image, sheet.Glyph(digits[i]));
        image.setColor({1, 1, 1, 1});
        // Two digits are 0.27 wide each and start at 0.23 and 0.5, so the row spans 0.23 to 0.77.
        const float left = 0.5f + width * (static_cast<float>(i) - static_cast<float>(digits.size()) / 2);
        Place(image.rectangle(), Placement(left, 0.33f, left + width, 0.83f));
    }
    if (!fallbackTxt) return;
    fallbackTxt->setText(digits);
    Show(fallbackTxt, !drawn);
}

} // namespace lumivex::hud
