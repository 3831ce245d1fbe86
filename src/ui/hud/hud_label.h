#pragma once

#include "engine/text.h"
#include "ui/hud/hud_widgets.h"
#include "ui/palette.h"

#include <cstddef>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

/// Widgets that the HUD writes in every frame. They do work, and allocate, only when what they show changes.
namespace lumivex::hud {

struct TextStyle {
    int Size = 14;
    TextInk Tint = InkWhite;
    eng::Align Align = eng::Align::MiddleCenter;
    int FitMin = 0, FitMax = 0; ///< the range of the best fit; none keeps the size
};

/// An argument of `Label::Format` that another player may have written; tags in it print as they stand.
struct Untrusted {
    std::string_view Text;
};

class Label {
public:
    Label() = default;
    explicit Label(eng::Ref<eng::Text> text) : _text(std::move(text)) {}

    void Set(std::string_view text);
    /// As `eng::format`, which runs only when the pattern or an argument differs from the last call.
    template <class... Args>
    void Format(eng::detail::FormatPattern<sizeof...(Args)> pattern, const Args&... args) {
        std::size_t key = KeyOf(std::string_view(pattern.text));
        ((key = key * kKeyMultiplier + KeyOf(args)), ...);
        if (key == _formatKey) return;
        _text->setText(eng::format(pattern, Printable(args)...));
        _formatKey = key;
    }
    void SetColor(const Color& color);

    eng::Text& Widget() const { return *_text; }

private:
    static constexpr std::size_t kKeyMultiplier = 0x9e3779b97f4a7c15;

    static std::size_t KeyOf(std::string_view text) { return std::hash<std::string_view>()(text); }
    static std::size_t KeyOf(const Untrusted& text) { return KeyOf(text.Text); }
    template <class T>
    requires std::is_arithmetic_v<T>
    static std::size_t KeyOf(T number) { return std::hash<T>()(number); }
    static std::string Printable(const Untrusted& text) { return eng::literal(text.Text); }
    template <class T> static T Printable(T value) { return value; }

    eng::Ref<eng::Text> _text;
    std::optional<std::size_t> _formatKey;
    std::optional<Color> _color;
};

/// A bold text.
Label AddText(std::string_view name, eng::Object* parent, const Placement& placement, std::string_view text,
              const TextStyle& style);

/// An icon that shows images of the archives by path.
class ArchiveIcon {
public:
    ArchiveIcon() = default;
    explicit ArchiveIcon(ImageRef image) : _image(std::move(image)) {}

    void Set(std::string_view path, std::string_view fallbackPath = {});
    eng::Image& Widget() const { return *_image; }

private:
    ImageRef _image;
    std::string _path;
};

} // namespace lumivex::hud
