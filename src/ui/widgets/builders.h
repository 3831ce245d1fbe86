#pragma once

#include "engine/ui_widgets.h"
#include "ui/palette.h"
#include "ui/widgets/anchors.h"

#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

/// One call per widget of a screen: each creates it through the widget factory, places it and connects it.
///
///     AddButton("Buy", card, "MUA", {.At = {0.1f, 0.05f, 0.9f, 0.2f}, .Fill = ColEmerald}, [this] { Buy();
///     });
namespace lumivex {

/// The range of font sizes in which a text shrinks to fit; disabled by default.
struct BestFit {
    int Min = 0, Max = 0;
};

struct LabelStyle {
    Anchors At;
    int Size = 13;
    TextInk Ink = InkWhite;
    eng::Align Align = eng::Align::MiddleCenter;
    BestFit Fit{};
    eng::FontStyle Font = eng::FontStyle::Bold;
};
eng::Ref<eng::Text> AddLabel(std::string_view name, eng::Object* parent, std::string_view text,
                             const LabelStyle& style);
/// Shades the text from a lighter tone down to the color. Use it instead of `setColor`, which a gradient
/// would paint over.
void SetTextColor(eng::Text* text, const eng::Color& color);

struct CardStyle {
    Anchors At;
    eng::Color Fill = ColCardGlass;
    eng::Color Outline;
    float Thickness = 0; ///< 0 is no outline
    bool TakesTouches = true;
};
/// An image with the rounded card look.
eng::Ref<eng::Image> AddCard(std::string_view name, eng::Object* parent, const CardStyle& style);
/// The filled part of a progress bar. Its left end keeps the shape of the whole bar however short it is.
void AddBarFill(std::string_view name, eng::Object* track, float fraction, const eng::Color& fill);
/// An invisible image that only catches touches.
eng::Ref<eng::Image> AddTouchArea(std::string_view name, eng::Object* parent, const Anchors& at);

/// The archive image, or null. The look-up allocates: keep it out of steady frames.
eng::Ref<eng::Sprite> ArchiveSprite(std::string_view path);
/// The first of these that loads, or null.
eng::Ref<eng::Sprite> ArchiveSprite(std::initializer_list<std::string_view> paths);
/// Cut to the visible pixels.
eng::Ref<eng::Sprite> TrimmedArchiveSprite(std::string_view path);
/// Keeps its aspect and ignores touches. Without a sprite it draws nothing instead of a white box.
eng::Ref<eng::Image> AddIcon(std::string_view name, eng::Object* parent, eng::Sprite* sprite,
                             const Anchors& at);
/// Changes the sprite of an icon; null hides it.
void SetIcon(eng::Image* icon, eng::Sprite* sprite);

struct ButtonStyle {
    Anchors At;
    eng::Color Fill = ColCardGlass;
    eng::Color Border;
    int Size = 12;
    BestFit Fit{};
    std::string_view Icon; ///< an archive path; the icon is placed left of the label, up to `IconRight`
    float IconRight = 0.28f;
    std::optional<std::string> Subject; ///< see `Button::setSubject`
};
struct ActionButtonStyle {
    Anchors At;
    int Size = 14;
    bool WarmBronze = false;
    std::string_view Icon;
    float IconRight = 0.28f;
    std::optional<std::string> Subject;
};
struct LabeledButton {
    eng::Ref<eng::Button> Button;
    eng::Ref<eng::Image> Face;
    eng::Ref<eng::Text> Label;
};
/// A glossy button. It plays no cue by itself.
LabeledButton AddButton(std::string_view name, eng::Object* parent, std::string_view text,
                        const ButtonStyle& style, std::function<void()> onClick = {});
/// An emerald action button.
LabeledButton AddActionButton(std::string_view name, eng::Object* parent, std::string_view text,
                              const ActionButtonStyle& style, std::function<void()> onClick = {});
/// Aligns a button's label to the left of the given area.
void PlaceLabelLeft(const LabeledButton& button, const Anchors& at);
/// Turns an image or a text into a button.
eng::Ref<eng::Button> MakeTappable(eng::Graphic& graphic, std::function<void()> onClick,
                                   eng::Button::Transition transition = eng::Button::Transition::Tint);

} // namespace lumivex
