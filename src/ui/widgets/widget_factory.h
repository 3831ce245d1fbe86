#pragma once

#include "engine/ui.h"
#include "engine/ui_mesh.h"
#include "engine/ui_widgets.h"
#include "ui/widgets/anchors.h"

#include <string_view>

/// The basic widgets of every screen. Names given here are looked up by other code. Positions are fractions
/// of the parent from its lower left corner, so that a widget grows with its parent.
///
/// Images receive touches by default; texts never do.
namespace lumivex {

void StretchFill(eng::Rectangle* rectangle);
void SetAnchors(eng::Rectangle* rectangle, const Anchors& at);
/// Accepts any component on the object: an image, a text, a button or an input field.
void SetAnchors(const eng::Component* widget, const Anchors& at);
void SetAnchors(eng::Object* object, const Anchors& at);
/// In canvas units from the parent's lower right corner, for buttons that keep their size.
void SetAnchoredBox(eng::Rectangle* rectangle, float x, float y, float w, float h);
/// Destroys the children in reverse order.
void ClearChildren(eng::Object* parent);

eng::Ref<eng::Object> CreateFullscreenPanel(std::string_view name, eng::Object* parent);
eng::Ref<eng::Image> CreateImage(std::string_view name, eng::Object* parent, const eng::Color& color);
/// White, with an image that is stretched, or sliced where it has borders.
eng::Ref<eng::Image> CreateSprite(std::string_view name, eng::Object* parent, eng::Sprite* sprite);
void ApplyChibiCard(eng::Image* image);
/// For a plain image that dims the whole screen but lies in the safe area: draws it up to the screen's edges,
/// so that no bright stripe remains beside a notch.
void DimPastSafeArea(eng::Image& dim);
eng::Ref<eng::Outline> AddOutline(eng::Object* object, const eng::Color& color, float thickness);

/// Light texts get a gradient with a dark outline, dark ones stay flat; bold ones above size 13 use the
/// display face.
eng::Ref<eng::Text> CreateText(std::string_view name, eng::Object* parent, std::string_view text, int size,
                               eng::FontStyle style, const eng::Color& color, eng::Align align);
eng::Ref<eng::Font> ResolveFont(bool preferDisplay);

/// `text` receives the title label.
eng::Ref<eng::Image> CreateV508HeaderCrestBanner(std::string_view name, eng::Object* parent,
                                                 std::string_view title, int fontSize,
                                                 eng::Ref<eng::Text>& text);

} // namespace lumivex
