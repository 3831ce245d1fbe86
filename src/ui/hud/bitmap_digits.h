#pragma once

#include "ui/hud/hud_widgets.h"

#include <array>
#include <span>
#include <string_view>
#include <vector>

namespace lumivex::hud {

/// An archive image of equally wide glyphs: the digits 0 to 9 and, with an eleventh cell, the colon.
class DigitSheet {
public:
    DigitSheet(std::string_view path, int cells) : _path(path), _cells(cells) {}

    /// Null for another character, and while the image is missing.
    eng::Sprite* Glyph(char character);
    /// The digit is clamped to 0..9.
    eng::Sprite* Digit(int digit);

private:
    std::string_view _path;
    int _cells;
    std::array<SpriteRef, 11> _glyphs;
    int _generation = 0; ///< of the sprite library, when the glyphs were loaded
};

struct GlyphLayout {
    glm::vec2 Center, GlyphSize;
    float StepX;
};

/// A centred row of digits made of pooled images.
class GlyphRow {
public:
    void CreateBitmapGlyphPool(eng::Object* parent, std::string_view prefix, int count);
    /// Characters beyond the size of the pool are not drawn.
    void SetBitmapGlyphRow(std::string_view text, DigitSheet& sheet, const GlyphLayout& layout,
                           const Color& tint);

private:
    std::vector<ImageRef> _images;
};

/// Draws a score of up to four digits into `slots`, placed by anchors. The fallback shows it as text instead
/// when slots or glyphs are lacking.
void ApplyScoreDigits(std::span<const ImageRef> slots, eng::Text* fallbackTxt, int score, DigitSheet& sheet);

} // namespace lumivex::hud
