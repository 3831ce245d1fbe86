/*
 * Shorthand for creating common widgets from style structs: a function calls the matching factory,
 * places the result by its anchors and applies the remaining options. Both kinds of labelled
 * button end in `Finish`, which handles what their styles have in common. Art comes from the data
 * manager's sprite library, and the lookups give null while there is no manager. `SetTextColor`
 * and `SetIcon` change widgets that already exist and accept null.
 */
#include "ui/widgets/builders.h"

#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/text_effects.h"
#include "ui/widgets/widget_factory.h"

#include <utility>

namespace lumivex {

using namespace eng;

namespace {

constexpr Color kInvisible{0, 0, 0, 0.001f};

// A template because the two button styles are separate types; both must offer `At`, `Icon`,
// `IconRight` and `Subject`.
template <class Style>
LabeledButton Finish(const Ref<Button>& button, const Ref<Text>& label, const Style& style,
                     std::function<void()> onClick) {
    SetAnchors(button, style.At);
    if (!style.Icon.empty())
        AttachAuthenticButtonIcon(button, label, ArchiveSprite({style.Icon}), false, style.IconRight);
    if (style.Subject) button->setSubject(*style.Subject);
    button->clicked.add(std::move(onClick));
    return {button, button->object().get<Image>(), label};
}

} // namespace

Ref<Text> AddLabel(std::string_view name, Object* parent, std::string_view text, const LabelStyle& style) {
    const Ref<Text> label =
        CreateText(name, parent, text, style.Size, style.Font, style.Ink.Tone, style.Align);
    // A gradient on the label would override a plain ink, so it is switched off and the exact tone
    // set.
    if (!style.Ink.IsGradient) {
        label->setColor(style.Ink.Tone);
        if (const auto gradient = label->object().get<UiOmbreTextGradient>()) gradient->setEnabled(false);
    }
    label->setBestFit(style.Fit.Min, style.Fit.Max);
    SetAnchors(label, style.At);
    return label;
}

void SetTextColor(Text* text, const Color& color) {
    if (!text) return;
    text->setColor(color);
    const Ref<UiOmbreTextGradient> gradient = text->object().get<UiOmbreTextGradient>();
    if (!gradient) return;
    // The fixed stops cover only a few hues, and a color that changes carries a meaning: keep it exactly.
    constexpr float kHighlight = 0.8f;
    // Moves a channel 80% of the way to 1: 0.5 becomes 0.9, and 0 becomes 0.8. The text therefore
    // runs from a pale tint at the top to the exact colour at the bottom.
    const auto lighter = [](float channel) { return channel + (1 - channel) * kHighlight; };
    gradient->TopColor = {lighter(color.r), lighter(color.g), lighter(color.b), 1};
    gradient->BottomColor = color.withAlpha(1);
    // Dark ink is drawn flat, without gradient or outline. The components are only disabled, so a
    // later light colour brings them back.
    const bool light = !ResolveTextOmbreStops(color).isDarkInk;
    gradient->setEnabled(light);
    if (const auto outline = text->object().get<UiCartoonTextOutline>()) outline->setEnabled(light);
    // The gradient's stops are plain fields, so the text has to be told that its look changed.
    text->setDirty();
}

Ref<Image> AddCard(std::string_view name, Object* parent, const CardStyle& style) {
    const Ref<Image> card = CreateImage(name, parent, style.Fill);
    ApplyChibiCard(card);
    SetAnchors(card, style.At);
    card->setTouchTarget(style.TakesTouches);
    if (style.Thickness > 0) AddOutline(&card->object(), style.Outline, style.Thickness);
    return card;
}

// Reveals part of a full-length bar instead of squeezing a short one, which keeps the rounded ends
// in shape. For 0.25 the masked part is a quarter of the track and the bar inside is 1 / 0.25 = 4
// times as wide, exactly the track's width. Returning early at 0 also avoids the division by zero.
void AddBarFill(std::string_view name, Object* track, float fraction, const Color& fill) {
    if (fraction <= 0) return;
    const Ref<Object> part = CreateFullscreenPanel(name, track);
    SetAnchors(part->get<Rectangle>(), {0, 0, fraction, 1});
    part->add<RectangleMask>();
    AddCard("Bar", part, {.At = {0, 0, 1 / fraction, 1}, .Fill = fill, .TakesTouches = false});
}

Ref<Image> AddTouchArea(std::string_view name, Object* parent, const Anchors& at) {
    // Unlike icons and labels, this image stays a touch target, which is its whole purpose.
    const Ref<Image> area = CreateImage(name, parent, kInvisible);
    SetAnchors(area, at);
    return area;
}

Ref<Sprite> ArchiveSprite(std::string_view path) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    return content ? content->Sprites().LoadUiSprite(path) : nullptr;
}

Ref<Sprite> TrimmedArchiveSprite(std::string_view path) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    return content ? content->Sprites().LoadTrimmedUiSprite(path, 1) : nullptr;
}

// Tries the paths in order and stops at the first that loads, so list the preferred art first.
Ref<Sprite> ArchiveSprite(std::initializer_list<std::string_view> paths) {
    for (const std::string_view path : paths) {
        if (Ref<Sprite> sprite = ArchiveSprite(path)) return sprite;
    }
    return {};
}

Ref<Image> AddIcon(std::string_view name, Object* parent, Sprite* sprite, const Anchors& at) {
    const Ref<Image> icon = CreateImage(name, parent, {});
    icon->setKeepsAspect(true);
    icon->setTouchTarget(false);
    SetAnchors(icon, at);
    SetIcon(icon, sprite);
    return icon;
}

void SetIcon(Image* icon, Sprite* sprite) {
    if (!icon) return;
    icon->setSprite(sprite);
    // An enabled image without a sprite would show as a plain rectangle.
    icon->setEnabled(sprite != nullptr);
}

LabeledButton AddButton(std::string_view name, Object* parent, std::string_view text,
                        const ButtonStyle& style, std::function<void()> onClick) {
    // Filled in by the factory call below, so it can't be used before that.
    Ref<Text> label;
    const Ref<Button> button =
        CreateGlossyButton(name, parent, style.Fill, style.Border, label, text, style.Size);
    label->setBestFit(style.Fit.Min, style.Fit.Max);
    return Finish(button, label, style, std::move(onClick));
}

// Applies no best-fit range, unlike `AddButton`, so the text size comes from the factory alone.
LabeledButton AddActionButton(std::string_view name, Object* parent, std::string_view text,
                              const ActionButtonStyle& style, std::function<void()> onClick) {
    Ref<Text> label;
    const Ref<Button> button =
        CreateV508EmeraldActionButton(name, parent, text, style.Size, label, style.WarmBronze);
    return Finish(button, label, style, std::move(onClick));
}

void PlaceLabelLeft(const LabeledButton& button, const Anchors& at) {
    button.Label->setAlign(Align::MiddleLeft);
    SetAnchors(button.Label, at);
}

// Each call adds another `Button` to the graphic's object, so call it once per graphic.
Ref<Button> MakeTappable(Graphic& graphic, std::function<void()> onClick, Button::Transition transition) {
    // Texts never receive touches, so they get a child that does.
    if (dynamic_cast<Text*>(&graphic))
        AddTouchArea("TouchArea", &graphic.object(), {});
    else
        graphic.setTouchTarget(true);
    const Ref<Button> button = graphic.object().add<Button>();
    button->setTransition(transition);
    button->clicked.add(std::move(onClick));
    return button;
}

} // namespace lumivex
