#include "ui/hud/hud_widgets.h"

#include "ui/hud/touch_widgets.h"
#include "ui/sprites/circular_hud.h"
#include "ui/sprites/panels.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/widget_factory.h"

#include <cmath>
#include <utility>

namespace lumivex::hud {

using namespace eng;

void Place(Rectangle& rectangle, const Placement& placement) {
    rectangle.setAnchors(placement.AnchorMin, placement.AnchorMax);
    rectangle.setPivot(placement.Pivot);
    rectangle.setAnchoredPosition(placement.Position);
    rectangle.setSizeDelta(placement.Size);
}

ObjectRef AddGroup(std::string_view name, Object* parent, const Placement& placement) {
    ObjectRef group = CreateFullscreenPanel(name, parent);
    Place(*group->rectangle(), placement);
    return group;
}

ImageRef AddImage(std::string_view name, Object* parent, const Placement& placement, const Color& color,
                  Sprite* sprite) {
    ImageRef image = CreateImage(name, parent, color);
    image->setSprite(sprite);
    image->setTouchTarget(false);
    Place(image->rectangle(), placement);
    return image;
}

ImageRef AddSliced(std::string_view name, Object* parent, const Placement& placement, const Color& color,
                   Sprite* sprite) {
    ImageRef image = AddImage(name, parent, placement, color, sprite);
    image->setKind(Image::Kind::Sliced);
    return image;
}

ImageRef AddHudCard(std::string_view name, Object* parent, const Placement& placement, const Color& color) {
    return AddSliced(name, parent, placement, color, GetChibiRoundedSprite());
}

ImageRef AddHudIcon(std::string_view name, Object* parent, const Placement& placement, Sprite* sprite,
                    const Color& color) {
    ImageRef image = AddImage(name, parent, placement, color);
    image->setKeepsAspect(true);
    SetIcon(image, sprite);
    return image;
}

ImageRef AddFill(std::string_view name, Object* parent, const Placement& placement, const FillStyle& style) {
    ImageRef image = AddImage(name, parent, placement, style.Tint, style.Sprite);
    image->setFill(style.Direction, style.Amount);
    return image;
}

ImageRef AddRadialCooldown(std::string_view name, Object* button, const Color& color) {
    return Hidden(AddFill(name, button, {},
                          {color, GetV48MinimapCircleMaskSprite(), Image::Fill::CounterClockwise, 0}));
}

ImageRef AddMaskedOrbIcon(std::string_view name, Object* orb) {
    const ImageRef mask = AddImage("IcMask", orb, Inset(0.1f), kWhite, GetV48MinimapCircleMaskSprite());
    mask->object().add<ShapeMask>(false);
    return AddHudIcon(name, ObjectOf(mask), Inset(-0.08f), nullptr);
}

ImageRef Blocking(ImageRef image) {
    image->setTouchTarget(true);
    return image;
}

ImageRef Outlined(ImageRef image, const Color& color, float thickness) {
    AddOutline(ObjectOf(image), color, thickness);
    return image;
}

ImageRef Hidden(ImageRef image) {
    Show(image, false);
    return image;
}

ImageRef AddScreenDim(std::string_view name, Object& panel, const Color& color) {
    ImageRef dim = AddImage(name, &panel, {}, color);
    DimPastSafeArea(*dim);
    return Hidden(dim);
}

ButtonRef MakeButton(Image& image, std::function<void()> onClick, Button::Transition transition) {
    image.setTouchTarget(true);
    ButtonRef button = image.object().add<Button>();
    button->setTransition(transition);
    button->clicked.add(std::move(onClick));
    return button;
}

ButtonRef MakeGuardedButton(Image& image, std::function<void()> onClick, Button::Transition transition) {
    ButtonRef button = MakeButton(image, std::move(onClick), transition);
    AttachHudTapDragGuard(button);
    return button;
}

GlossyButton AddGlossyButton(std::string_view name, Object* parent, const Placement& placement,
                             const GlossyStyle& style, std::function<void()> onClick) {
    GlossyButton made;
    made.Button = CreateGlossyButton(name, parent, style.Background, style.Border, made.Label, style.Text,
                                     style.FontSize);
    Place(*made.Button->object().rectangle(), placement);
    made.Button->clicked.add(std::move(onClick));
    return made;
}

void SetScale(Object& object, float scale) {
    if (object.localScale() != glm::vec3(scale)) object.setLocalScale(scale);
}

int Ceiling(float value) { return roundEven(std::ceil(value)); }

} // namespace lumivex::hud
