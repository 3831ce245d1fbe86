#include "ui/hud/hud_label.h"

#include "ui/widgets/builders.h"
#include "ui/widgets/widget_factory.h"

namespace lumivex::hud {

Label AddText(std::string_view name, eng::Object* parent, const Placement& placement, std::string_view text,
              const TextStyle& style) {
    const auto made = AddLabel(
        name, parent, text,
        {.Size = style.Size, .Ink = style.Tint, .Align = style.Align, .Fit = {style.FitMin, style.FitMax}});
    Place(made->rectangle(), placement);
    return Label(made);
}

void Label::Set(std::string_view text) {
    _text->setText(text);
    _formatKey.reset();
}

void Label::SetColor(const Color& color) {
    if (color == _color) return;
    _color = color;
    SetTextColor(_text, color);
}

void ArchiveIcon::Set(std::string_view path, std::string_view fallbackPath) {
    if (path == _path) return;
    _path = path;
    SpriteRef sprite = ArchiveSprite(path);
    if (!sprite) sprite = ArchiveSprite(fallbackPath);
    SetIcon(_image, sprite);
}

} // namespace lumivex::hud
