#pragma once

#include "engine/ui_widgets.h"
#include "ui/sprites/sprite_kit.h"
#include "ui/widgets/builders.h"

#include <functional>
#include <string_view>

/// The widget factory of the battle HUD. Unlike the cards of the menus (`ui/widgets/builders.h`), its images
/// let touches through unless they are told to take them.
namespace lumivex::hud {

using ImageRef = eng::Ref<eng::Image>;
using ObjectRef = eng::Ref<eng::Object>;
using ButtonRef = eng::Ref<eng::Button>;

inline constexpr glm::vec2 kCenter{0.5f, 0.5f}, kTopLeft{0, 1}, kTopCenter{0.5f, 1}, kTopRight{1, 1},
    kMiddleLeft{0, 0.5f}, kBottomLeft{0, 0}, kBottomCenter{0.5f, 0}, kBottomRight{1, 0};
/// The colour of an area that only takes touches or holds children.
inline constexpr Color kInvisible{0, 0, 0, 0.001f};

/// The tint of a button whose mode is on.
inline constexpr Color kToggledOn{1, 0.86f, 0.28f, 0.98f};

/// Where a widget lies in its parent. The default fills the parent.
struct Placement {
    constexpr Placement() = default;
    /// Fractions of the parent, so that the widget stretches with it.
    constexpr Placement(float x0, float y0, float x1, float y1) : AnchorMin(x0, y0), AnchorMax(x1, y1) {}

    glm::vec2 AnchorMin{0}, AnchorMax{1}, Pivot{0.5f}, Position{0}, Size{0};
};

/// A fixed size at an offset from one point of the parent.
constexpr Placement At(glm::vec2 anchor, glm::vec2 position, glm::vec2 size, glm::vec2 pivot = kCenter) {
    Placement placement(anchor.x, anchor.y, anchor.x, anchor.y);
    placement.Pivot = pivot;
    placement.Position = position;
    placement.Size = size;
    return placement;
}
constexpr Placement CenteredBox(float x, float y, float width, float height) {
    return At(kCenter, {x, y}, {width, height});
}
/// The same margin on all sides, as a fraction of the parent.
constexpr Placement Inset(float margin) { return {margin, margin, 1 - margin, 1 - margin}; }

void Place(eng::Rectangle& rectangle, const Placement& placement);

/// An empty rectangle that holds other widgets.
ObjectRef AddGroup(std::string_view name, eng::Object* parent, const Placement& placement = {});
/// Stretched over its rectangle; a plain colour without a sprite.
ImageRef AddImage(std::string_view name, eng::Object* parent, const Placement& placement, const Color& color,
                  eng::Sprite* sprite = nullptr);
ImageRef AddSliced(std::string_view name, eng::Object* parent, const Placement& placement, const Color& color,
                   eng::Sprite* sprite);
/// A rounded card.
ImageRef AddHudCard(std::string_view name, eng::Object* parent, const Placement& placement,
                    const Color& color);
/// Keeps its aspect, and draws nothing while it has no sprite.
ImageRef AddHudIcon(std::string_view name, eng::Object* parent, const Placement& placement,
                    eng::Sprite* sprite, const Color& color = kWhite);

struct FillStyle {
    Color Tint = kWhite;
    SpriteRef Sprite;
    eng::Image::Fill Direction = eng::Image::Fill::FromLeft;
    float Amount = 1;
};
ImageRef AddFill(std::string_view name, eng::Object* parent, const Placement& placement,
                 const FillStyle& style);
/// A hidden disc that darkens a round button by the fraction of its cooldown that is left.
ImageRef AddRadialCooldown(std::string_view name, eng::Object* button, const Color& color);
/// The icon of a skill or buff, clipped to the disc of an orb.
ImageRef AddMaskedOrbIcon(std::string_view name, eng::Object* orb);

/// Makes the image block touches to whatever lies beneath it.
ImageRef Blocking(ImageRef image);
ImageRef Outlined(ImageRef image, const Color& color, float thickness);
ImageRef Hidden(ImageRef image);
/// A hidden layer that darkens the whole screen, and not only its safe area.
ImageRef AddScreenDim(std::string_view name, eng::Object& panel, const Color& color);

/// Makes the image take touches. `onClick` may be empty.
ButtonRef MakeButton(eng::Image& image, std::function<void()> onClick,
                     eng::Button::Transition transition = eng::Button::Transition::Tint);
/// A button that still clicks when the thumb slides a little.
ButtonRef MakeGuardedButton(eng::Image& image, std::function<void()> onClick,
                            eng::Button::Transition transition = eng::Button::Transition::Tint);

struct GlossyStyle {
    Color Background, Border;
    std::string_view Text;
    int FontSize = 14;
};
struct GlossyButton {
    ButtonRef Button;
    eng::Ref<eng::Text> Label;
};
GlossyButton AddGlossyButton(std::string_view name, eng::Object* parent, const Placement& placement,
                             const GlossyStyle& style, std::function<void()> onClick);

inline eng::Object* ObjectOf(const eng::Component* widget) { return &widget->object(); }
inline void Show(const eng::Component* widget, bool shown) { widget->object().setActive(shown); }
inline bool IsShown(const eng::Component* widget) { return widget->object().active(); }
/// Leaves the cached transforms alone when nothing changes.
void SetScale(eng::Object& object, float scale);

/// The smallest integer that is not below the value.
int Ceiling(float value);

} // namespace lumivex::hud
