/*
 * Builds buttons and a text field around one face image: the component sits on the face's object,
 * and the texts and any icon are its children. The face comes first, from theme sprites or archive
 * art; where the archive art may be absent, a rounded card in its own colours stands in. Return
 * handling is added afterwards through the field's `ended` event, and `AttachAuthenticButtonIcon`
 * rearranges a button that is already finished.
 */
#include "ui/widgets/buttons.h"

#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/input.h"
#include "engine/text.h"
#include "ui/palette.h"
#include "ui/sprites/art_sheets.h"
#include "ui/sprites/frosted.h"
#include "ui/sprites/panels.h"
#include "ui/sprites/touch_controls.h"
#include "ui/sprites/ui_art.h"

namespace lumivex {

using namespace eng;

namespace {

/// The other states keep the toolkit's colours.
ButtonColors Tints(const Color& highlighted, const Color& pressed) {
    ButtonColors colors;
    // Normal and selected are the same white, so a button that stays selected after a tap looks
    // like an idle one.
    colors.normal = colors.selected = kWhite;
    colors.highlighted = highlighted;
    colors.pressed = pressed;
    return colors;
}

// `margin` is the fraction of the face left free on each side: {0.05, 0.08} gives the anchors
// 0.05, 0.08, 0.95 and 0.92. Both parts must stay below 0.5, or the edges cross.
Ref<Text> CreateLabel(std::string_view name, Graphic& face, std::string_view text, int fontSize,
                      const Color& color, const glm::vec2& margin) {
    const Ref<Text> label =
        CreateText(name, &face.object(), text, fontSize, FontStyle::Bold, color, Align::MiddleCenter);
    SetAnchors(label, {margin.x, margin.y, 1 - margin.x, 1 - margin.y});
    return label;
}

/// The first of these archive images, or null.
Ref<Sprite> FirstUiSprite(LumivexDataManager* dm, std::initializer_list<std::string_view> paths) {
    for (const std::string_view path : paths) {
        // Without a data manager every path counts as missing, so the caller takes its fallback
        // look.
        if (const Ref<Sprite> sprite = dm ? dm->Sprites().LoadUiSprite(path) : nullptr) return sprite;
    }
    return {};
}

constexpr std::string_view kRollIcon = "ui/ingamef/skin_ingame_fangun01.tga";

} // namespace

// The two colours are not painted themselves: they only select the theme, which then decides both
// the sprite and the ink.
Ref<Button> CreateGlossyButton(std::string_view name, Object* parent, const Color& background,
                               const Color& border, Ref<Text>& label, std::string_view text, int fontSize) {
    EnsureAiUiV28SkinsLoaded();
    const OmbreTheme theme = ClassifyOmbreTheme(background, border);
    const Ref<Image> face = CreateSprite(name, parent, GetLuxuryGlassButtonSprite(theme));
    const Ref<Button> button = face->object().add<Button>();
    button->setColors(Tints({1.08f, 1.08f, 1.1f, 1}, {0.8f, 0.84f, 0.92f, 1}));
    // A theme not named here gets white ink, so one with a light face needs a case of its own.
    const Color ink = theme == OmbreTheme::GoldSolar   ? Color(0.2f, 0.09f, 0.02f, 1)
                      : theme == OmbreTheme::RubyFlame ? Color(1, 0.92f, 0.94f, 1)
                                                       : kWhite;
    label = CreateLabel("Txt", *face, text, fontSize, ink, {0.05f, 0.05f});
    return button;
}

Ref<Button> CreateV508EmeraldActionButton(std::string_view name, Object* parent, std::string_view text,
                                          int fontSize, Ref<Text>& label, bool warmBronzeTint) {
    // This tint stays when artwork is found; the card fallback below replaces it with a full
    // colour.
    const Ref<Image> face = CreateImage(name, parent, warmBronzeTint ? Color(1, 0.76f, 0.44f, 1) : kWhite);
    std::string_view artName = "ui_v508_emerald_pill_btn";
    // A tint only darkens, so over the emerald art the bronze would come out as a dark green.
    if (constexpr std::string_view kTintable = "ui_v508_tintable_pill_btn";
        warmBronzeTint && LoadV508UiSprite(kTintable))
        artName = kTintable;
    if (const SpriteRef art = LoadV508UiSprite(artName)) {
        // The ends keep their shape however wide the button is.
        const float third = art->rect().height / 3;
        // The first load only measures the art, the second cuts it with borders of a third of its
        // height on all four sides. Art 96 high, for instance, gets borders of 32.
        face->setSprite(LoadV508UiSprite(artName, {third, third, third, third}));
        face->setKind(Image::Kind::Sliced);
    } else {
        ApplyChibiCard(face);
        face->setColor(warmBronzeTint ? ColGoldDark : ColEmerald);
        AddOutline(&face->object(), ColGold, 1.6f);
    }
    const Ref<Button> button = face->object().add<Button>();
    label = CreateLabel("Lbl", *face, text, fontSize, kWhite, {0.08f, 0.1f});
    // `fontSize` is the upper end of the range: a long text shrinks from it down to 10. A caller
    // should therefore not pass less than 10.
    label->setBestFit(10, fontSize);
    AddOutline(&label->object(), {0.03f, 0.09f, 0.12f, 0.94f}, 1.3f);
    return button;
}

// `dimmed` changes only the colours. The button isn't disabled here, so a caller that wants no
// clicks has to see to that itself.
Ref<Button> CreatePcCrimsonButton(std::string_view name, Object* parent, LumivexDataManager* dm,
                                  std::string_view text, int fontSize, bool dimmed) {
    const Ref<Image> face = CreateImage(name, parent, kWhite);
    if (const Ref<Sprite> art = FirstUiSprite(
            dm, {"ui/skinf/skin_common_select_box_down.tga", "ui/skinf/skin_common_select_box_normal.tga"})) {
        face->setSprite(art);
        face->setColor(dimmed ? Color(0.62f, 0.62f, 0.66f, 0.92f) : Color(1, 0.88f, 0.86f, 1));
    } else {
        ApplyChibiCard(face);
        // Without the artwork the crimson must come from the colour itself, hence values much
        // darker than the tints above.
        face->setColor(dimmed ? Color(0.28f, 0.22f, 0.2f, 0.94f) : Color(0.58f, 0.17f, 0.15f, 0.98f));
    }
    AddOutline(&face->object(), dimmed ? Color(0.45f, 0.4f, 0.36f, 0.75f) : Color(0.88f, 0.66f, 0.42f, 0.88f),
               1.1f);
    const Ref<Button> button = face->object().add<Button>();
    button->setColors(Tints({1.12f, 1.08f, 1.05f, 1}, {0.8f, 0.76f, 0.76f, 1}));
    const Color ink = dimmed ? Color(0.75f, 0.75f, 0.78f, 0.95f) : Color(0.98f, 0.94f, 0.88f, 1);
    // The label isn't handed out, so the text is fixed as far as the caller is concerned; a long
    // one shrinks down to 8.
    CreateLabel("Txt", *face, text, fontSize, ink, {0.05f, 0.08f})->setBestFit(8, fontSize);
    return button;
}

Ref<Button> CreateFrostedMovementButton(std::string_view name, Object* parent, int state, Ref<Text>& label,
                                        std::string_view text, int fontSize) {
    const Ref<Image> face = CreateSprite(name, parent, GetV50FrostedMovementPillSprite(state));
    const Ref<Button> button = face->object().add<Button>();
    button->setColors(Tints({1.08f, 1.1f, 1.12f, 1}, {0.78f, 0.84f, 0.92f, 1}));
    // Any state but 1 and 2 gets the ordinary ink, while the sprite look-up receives the number
    // unchanged.
    const Color ink = state == 1   ? kWhite
                      : state == 2 ? Color(1, 0.93f, 0.94f, 1)
                                   : Color(0.91f, 0.96f, 1, 0.96f);
    label = CreateLabel("Txt", *face, text, fontSize, ink, {0.05f, 0.05f});
    return button;
}

Ref<Button> CreateHudRoundBtn(std::string_view name, Object* parent, float x, float y, float size,
                              const Color& background, std::string_view text, std::string_view iconKind) {
    // The kind picks the colour of the circle as well as the icon. Kinds not listed, and an empty
    // one, are cyan.
    const std::string_view role = iconKind == "reload" || iconKind == "ads"  ? "emerald"
                                  : iconKind == "roll" || iconKind == "swap" ? "gold"
                                                                             : "cyan";
    const Ref<Image> face = CreateImage(name, parent, background);
    face->setSprite(GetFpsActionCircleSprite(role));
    face->setKeepsAspect(true);
    SetAnchoredBox(&face->rectangle(), x, y, size, size);
    const Ref<Button> button = face->object().add<Button>();
    // A button without an icon ends here, with its text over the whole face instead of in the
    // caption band at the bottom.
    if (iconKind.empty()) {
        CreateLabel("Lbl", *face, text, 14, kWhite, {0, 0});
        return button;
    }

    const Ref<Image> icon = CreateImage("Ic", &face->object(), {1, 1, 1, 0.95f});
    icon->setKeepsAspect(true);
    // Touches pass through the icon to the face that carries the button.
    icon->setTouchTarget(false);
    // Only "roll" has an archive image. If that doesn't load, it uses the icon sprite of its kind
    // like the others.
    const Ref<Sprite> art =
        iconKind == "roll" ? FirstUiSprite(LumivexDataManager::Instance(), {kRollIcon}) : nullptr;
    icon->setSprite(art ? art : GetFpsIconSprite(iconKind));
    // The archive image gets a larger box, 0.64 by 0.6 of the face, against 0.52 by 0.52 for the
    // other icons.
    if (art)
        SetAnchors(icon, {0.18f, 0.28f, 0.82f, 0.88f});
    else
        SetAnchors(icon, {0.24f, 0.32f, 0.76f, 0.84f});
    const Ref<Text> label =
        CreateText("Lbl", &face->object(), text, 11, FontStyle::Bold, kWhite, Align::LowerCenter);
    SetAnchors(label, {0.04f, 0.06f, 0.96f, 0.36f});
    return button;
}

Ref<InputField> CreateLuxuryInput(std::string_view name, Object* parent, std::string_view placeholder,
                                  std::string_view initial, bool isPassword) {
    const Ref<Image> face = CreateImage(name, parent, {0.07f, 0.08f, 0.1f, 0.96f});
    ApplyChibiCard(face);
    AddOutline(&face->object(), {0.72f, 0.58f, 0.32f, 0.88f}, 1.4f);
    const Ref<InputField> field = face->object().add<InputField>();
    const Ref<Text> hint =
        CreateText("PH", &face->object(), placeholder, 15, FontStyle::Italic, ColTextDim, Align::MiddleLeft);
    const Ref<Text> typed =
        CreateText("Text", &face->object(), "", 16, FontStyle::Bold, kWhite, Align::MiddleLeft);
    // Both texts share one area, so typing begins exactly where the placeholder stood.
    for (const Ref<Text>& text : {hint, typed}) SetAnchors(text, {0.04f, 0.06f, 0.96f, 0.94f});
    // The parts are connected and the masking is set before the initial text goes in, so a stored
    // password is never put into an unmasked field.
    field->setParts(typed, hint);
    field->setMasked(isPassword);
    field->setText(initial);
    return field;
}

// `ended` hands over only the text, not what ended the input. Its handlers ask this to tell Return
// from other endings.
bool ReturnWentDown() { return wentDown(Key::Return) || wentDown(Key::KeypadEnter); }

// Blank text neither sends nor refocuses. The focus does return when the button is unusable,
// because only the press checks for that.
void SendOnReturn(const Ref<InputField>& field, const Ref<Button>& button) {
    // Comes first, as sending may replace the field, and its successor takes over the focus.
    field->ended.add([field](const std::string& typed) {
        if (ReturnWentDown() && !blank(typed) && field) field->focus();
    });
    PressOnReturn(field, button);
}

void PressOnReturn(const Ref<InputField>& field, const Ref<Button>& button) {
    // The button is captured by value, since the handler outlives this call, and is checked only
    // when the event comes: by then it may be gone or unusable. Every call adds another handler,
    // so connecting the same pair twice would press twice.
    field->ended.add([button](const std::string& typed) {
        if (ReturnWentDown() && !blank(typed) && button && button->usable()) button->click();
    });
}

Ref<Image> AttachAuthenticButtonIcon(const Button* button, Text* label, Sprite* icon, bool verticalStack,
                                     float leftIconRightX) {
    if (!button || !icon) return {};
    // The name is how a later call finds the icon again; under a different name a second one would
    // be added.
    constexpr std::string_view kName = "AuthenticPdeIcon";
    const Ref<Object> known = button->object().find(kName);
    Ref<Image> image = known ? known->get<Image>() : nullptr;
    // Also reached when a child of that name exists but has no image. The settings below are
    // applied to new and reused icons alike, so a call can change both picture and layout.
    if (!image) image = CreateImage(kName, &button->object(), kWhite);
    image->setSprite(icon);
    image->setKeepsAspect(true);
    image->setTouchTarget(false);
    image->setColor(kWhite);
    // Puts the icon ahead of the label among the button's children, even if the label was created
    // first.
    image->object().moveToFirst();
    if (verticalStack) {
        // Icon and label meet at 0.36 of the height: the picture takes the part above, the text
        // the part below.
        SetAnchors(image, {0.15f, 0.36f, 0.85f, 0.94f});
        if (label) label->setAlign(Align::MiddleCenter);
        SetAnchors(label, {0.03f, 0.03f, 0.97f, 0.36f});
    } else {
        // With a right edge of 0.28 the icon spans 0.045 to 0.28 and the label 0.3 to 0.96. The
        // edge must lie between 0.045 and 0.94 for both to have a width.
        SetAnchors(image, {0.045f, 0.08f, leftIconRightX, 0.92f});
        if (label) label->setAlign(Align::MiddleLeft);
        SetAnchors(label, {leftIconRightX + 0.02f, 0.08f, 0.96f, 0.92f});
    }
    return image;
}

} // namespace lumivex
