/*
 * Builds the frame of a dialog and closes it again. Both shells go the same way: Open checks the
 * box and creates the backdrop, Adopt closes the previous dialog and registers the new one, the
 * shell adds its box, title and close button, and Finish adds the body that the caller fills.
 * _active, _title and _onClose describe the one open dialog, and CloseActiveModal resets them
 * together.
 */
#include "ui/shell/modal_shell.h"

#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "ui/palette.h"
#include "ui/shell/root_canvas.h"
#include "ui/sprites/art_sheets.h"
#include "ui/sprites/frosted.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/buttons.h"

#include <stdexcept>
#include <utility>

namespace lumivex {

using namespace eng;

void ModalShell::Adopt(Object& overlay, OnClose onClose) {
    // Has to come before the two assignments. Afterwards it would destroy the new overlay and run
    // the new callback at once.
    CloseActiveModal();
    _active = &overlay;
    _onClose = std::move(onClose);
}

Ref<Object> ModalShell::Open(const Color& dim, const Anchors& box, OnClose onClose) {
    // Ranges passed by mistake instead of corners give an empty box.
    constexpr float kMinSize = 0.1f;
    // Ranges {0.2, 0.8} and {0.1, 0.9} read as corners run from x 0.2 to x 0.1, a width of -0.1.
    // This throws before anything is created or closed, so a dialog that is already open stays.
    if (box.Width() < kMinSize || box.Height() < kMinSize)
        throw std::invalid_argument("The box of a dialog has no area; use Anchors::Spans for ranges");
    return CreateDimmedOverlay("ModalBackdrop", dim, std::move(onClose));
}

Ref<Object> ModalShell::CreateDimmedOverlay(std::string_view name, const Color& dim, OnClose onClose) {
    const Ref<Rectangle> safeArea = _root.SafeAreaRect();
    // Without a safe area there is nothing to build under. The empty result makes both shells
    // return early, and the previous dialog stays open.
    if (!safeArea) return {};
    const Ref<Image> backdrop = CreateImage(name, &safeArea->object(), dim);
    backdrop->rectangle().stretch();
    DimPastSafeArea(*backdrop);
    // The previous dialog closes only here, when the new backdrop already exists.
    Adopt(backdrop->object(), std::move(onClose));
    return _active;
}

Ref<Object> ModalShell::Finish(Object& box, const Anchors& at) {
    const Ref<Object> body = CreateFullscreenPanel("ModalInnerBody", &box);
    SetAnchors(body->get<Rectangle>(), at);
    // Starts at the backdrop, so it covers the whole frame built so far. What the caller adds to
    // the body later is not reached by this call.
    EnsureUiLayerRecursive(_active);
    return body;
}

Ref<Object> ModalShell::CreateModalShell(std::string_view title, const Anchors& at, OnClose onClose) {
    EnsureAiUiV28SkinsLoaded();
    const Ref<Object> backdrop = Open({0.03f, 0.04f, 0.05f, 0.76f}, at, std::move(onClose));
    if (!backdrop) return {};
    const Ref<Image> box = CreateImage("ModalBox", backdrop, {0.085f, 0.095f, 0.115f, 0.985f});
    ApplyChibiCard(box);
    SetAnchors(box, at);
    AddOutline(&box->object(), {0.86f, 0.68f, 0.3f, 0.95f}, 2.4f);
    const Ref<Image> crown = CreateImage("ModalTopCrownBar", &box->object(), {0.28f, 0.14f, 0.11f, 0.98f});
    ApplyChibiCard(crown);
    SetAnchors(crown, {0.01f, 0.902f, 0.99f, 0.988f});
    AddOutline(&crown->object(), {0.76f, 0.58f, 0.28f, 0.88f}, 1.3f);

    Ref<Text> header;
    const Ref<Image> banner = CreateV508HeaderCrestBanner("MHdrBanner", &box->object(), title, 18, header);
    header->object().setName("MHdr");
    header->setBestFit(11, 18);
    // The top anchor of 1.036 lets the banner stick out above the box by 3.6% of the box's height.
    SetAnchors(banner, {0.22f, 0.9f, 0.78f, 1.036f});
    // Set only after Open, because closing the previous dialog clears _title.
    _title = &banner->rectangle();
    // The handler keeps `this`, so the shell must outlive its dialogs.
    const Ref<Button> close =
        CreateCleanCloseButton("Close", &box->object(), false, [this] { CloseActiveModal(); });
    SetAnchors(close->object().get<Rectangle>(), {0.916f, 0.908f, 0.982f, 0.984f});
    // The body ends at 0.888, just below the crown bar that starts at 0.902.
    return Finish(box->object(), {0.024f, 0.032f, 0.976f, 0.888f});
}

Ref<Object> ModalShell::CreateFrostedMovementModalShell(std::string_view title, const Anchors& at,
                                                        OnClose onClose) {
    const Ref<Object> backdrop = Open({0.03f, 0.06f, 0.11f, 0.72f}, at, std::move(onClose));
    if (!backdrop) return {};
    const Ref<Image> box = CreateSprite("ModalBox", backdrop, GetV50FrostedMovementPanelSprite(true));
    SetAnchors(box, at);
    const Ref<Text> header = CreateText("MHdr", &box->object(), title, 18, FontStyle::Bold,
                                        {0.96f, 0.99f, 1, 1}, Align::MiddleLeft);
    header->setBestFit(12, 18);
    SetAnchors(header, {0.048f, 0.878f, 0.885f, 0.956f});
    _title = &header->rectangle();
    Ref<Text> cross;
    const Ref<Button> close = CreateFrostedMovementButton("Close", &box->object(), 1, cross, "×", 20);
    close->clicked.add([this] { CloseActiveModal(); });
    SetAnchors(close->object().get<Rectangle>(), {0.902f, 0.88f, 0.96f, 0.954f});
    return Finish(box->object(), {0.024f, 0.038f, 0.976f, 0.865f});
}

void ModalShell::CloseActiveModal() {
    // Listeners run first, while Active() and Title() still describe the dialog that is closing.
    Closing.raise();
    destroy(std::exchange(_active, nullptr).get());
    _title = nullptr;
    // The callback is moved out before it runs, and _active is already null. So it may open
    // another dialog: the new callback lands in an empty _onClose, and the old one cannot run
    // twice.
    if (const OnClose onClose = std::exchange(_onClose, nullptr)) onClose();
}

Ref<Image> CreateFrostedMovementSectionCard(std::string_view name, Object* parent, const Anchors& at) {
    const Ref<Image> card = CreateSprite(name, parent, GetV50FrostedMovementPanelSprite(false));
    SetAnchors(card, at);
    return card;
}

Ref<Button> CreateCleanCloseButton(std::string_view name, Object* parent, bool isExitDoor,
                                   std::function<void()> onClick) {
    const OmbreTheme theme = isExitDoor ? OmbreTheme::RubyFlame : OmbreTheme::SkySapphire;
    const Ref<Image> face = CreateSprite(name, parent, GetLuxuryGlassButtonSprite(theme));
    const Ref<Button> button = face->object().add<Button>();
    ButtonColors colors;
    colors.highlighted = {1.12f, 1.12f, 1.12f, 1};
    colors.pressed = {0.82f, 0.85f, 0.92f, 1};
    button->setColors(colors);

    ButtonSprites sprites;
    SpriteRef normal;
    // Without the data manager or the normal picture, the button shows a plain "×" instead.
    if (LumivexDataManager* store = LumivexDataManager::Instance()) {
        const std::string art = isExitDoor ? "ui/skinf/skin_playgame_exit" : "ui/skinf/skin_info_closebutton";
        normal = store->Sprites().LoadUiSprite(art + "_normal.tga");
        sprites.highlighted = sprites.selected = store->Sprites().LoadUiSprite(art + "_hover.tga");
        sprites.pressed = store->Sprites().LoadUiSprite(art + "_down.tga");
    }
    if (normal) {
        const Ref<Image> icon = CreateImage("Icon", &face->object(), {});
        icon->setSprite(normal);
        icon->setKeepsAspect(true);
        // Touches pass through the icon to the glass face, which carries the button.
        icon->setTouchTarget(false);
        SetAnchors(icon, {0.14f, 0.14f, 0.86f, 0.86f});
        if (sprites.highlighted || sprites.pressed) {
            // The swapped sprites belong to the icon. With the face as target they would replace
            // the glass.
            button->setTarget(icon);
            button->setSprites(sprites);
        }
    } else {
        const Ref<Text> cross =
            CreateText("X", &face->object(), "×", 20, FontStyle::Bold, {}, Align::MiddleCenter);
        cross->rectangle().stretch();
    }
    button->clicked.add(std::move(onClick));
    return button;
}

} // namespace lumivex
