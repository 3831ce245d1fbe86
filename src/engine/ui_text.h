#pragma once

#include "engine/ui.h"

#include <string>
#include <string_view>

/// Fonts and texts on the canvas.
///
/// Every text understands <color=#RRGGBB>, <b>, <size=n> and their closing tags; anything else is printed
/// unchanged. Strings from other players or the server go through `literal` before they are put into a text.
namespace eng {

/// A font face with a fallback chain for the glyphs it lacks: all Vietnamese letters, arrows, stars and the
/// game's emoji in monochrome.
class Font final : public Asset {
public:
    struct Face; ///< for the canvas
    Face& face() const { return *_face; }

private:
    friend Ref<Font> resourceFont(std::string_view path);
    friend Ref<Font> defaultFont();
    Font(std::string_view name, std::shared_ptr<Face> face);
    std::shared_ptr<Face> _face;
};

/// A built-in font, such as "Fonts/LumivexVN"; named for its file. Null for a missing one.
Ref<Font> resourceFont(std::string_view path);
/// Named "LegacyRuntime"; what a text without a font shows.
Ref<Font> defaultFont();

/// Escapes rich-text tags in other players' names and messages.
std::string literal(std::string_view text);

enum class FontStyle { Normal, Bold, Italic, BoldItalic };
enum class Align {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

/// A text in its object's rectangle. Sizes are canvas units; glyphs are drawn at the size they have on the
/// screen. It never takes touches.
///
/// Its mesh has six vertices per visible character, none for spaces and line breaks.
class Text final : public Graphic {
public:
    explicit Text(std::string_view text = {}, int size = 14, Font* font = nullptr);

    const std::string& text() const { return _text; }
    void setText(std::string_view text);
    Ref<Font> font() const { return _font; }
    void setFont(Font* font);
    int fontSize() const { return _fontSize; }
    void setFontSize(int size);
    FontStyle style() const { return _style; }
    void setStyle(FontStyle style);
    Align align() const { return _align; }
    void setAlign(Align align);
    /// A multiple of the font's own.
    float lineSpacing() const { return _lineSpacing; }
    void setLineSpacing(float multiple);
    /// Lines break at the rectangle's width, at spaces, a word longer than a line anywhere; or run on beyond
    /// it.
    bool wraps() const { return _wraps; }
    void setWraps(bool wraps);
    /// Whether text that is too tall overflows the rectangle or loses its last lines.
    bool overflowsDown() const { return _overflowsDown; }
    void setOverflowsDown(bool overflows);
    /// Off: tags print as they were written.
    bool readsTags() const { return _readsTags; }
    void setReadsTags(bool reads);
    /// The largest whole size from `min` to `max` at which the wrapped text fits the rectangle, at least
    /// `min`; it replaces the font size, also upwards.
    void setBestFit(int min, int max);
    void clearBestFit() { setBestFit(0, 0); }
    bool bestFit() const { return _bestFitMax > 0; }
    int bestFitMin() const { return _bestFitMin; }
    int bestFitMax() const { return _bestFitMax; }

    /// The effective font size.
    int shownFontSize() const;
    /// The width of the text without wrapping.
    float preferredWidth() const;
    /// Of the text wrapped at the rectangle's width.
    float preferredHeight() const;
    /// The caret before the character at a UTF-16 position, relative to the pivot: x, and the bottom and top
    /// of its line.
    glm::vec3 caret(int position) const;
    /// The UTF-16 position nearest to a point of its own space.
    int positionAt(const glm::vec2& point) const;

private:
    friend struct canvas::Access;
    void build(std::vector<UiVertex>& triangles) override;
    void changed();
    std::string _text;
    Ref<Font> _font;
    int _fontSize, _bestFitMin = 0, _bestFitMax = 0;
    FontStyle _style = FontStyle::Normal;
    Align _align = Align::UpperLeft;
    float _lineSpacing = 1;
    bool _wraps = true, _overflowsDown = true, _readsTags = true;
    mutable float _measuredWidth = -1, _measuredHeight = 0;
};

} // namespace eng
