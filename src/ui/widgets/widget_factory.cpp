/*
 * Creates and places the basic UI objects: panels, images, texts, outlines and the header banner.
 * The creators build on one another, starting from `MakeObject`, and return the new widget for the
 * caller to anchor. Placement passes from a component to its object to its rectangle. Most helpers
 * accept null and then do nothing, so optional widgets need no check at the call.
 */
#include "ui/widgets/widget_factory.h"

#include "content/data_manager.h"
#include "ui/palette.h"
#include "ui/sprites/panels.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/text_effects.h"

namespace lumivex {

using namespace eng;

namespace {

/// Moves the edges outwards by more than any notch is wide.
class Overscan final : public MeshEffect {
    void modifyMesh(std::vector<UiVertex>& triangles) override {
        constexpr float kOverscan = 400;
        // Pushes each vertex away from the origin: x = -960 becomes -1360, and 960 becomes 1360.
        // This needs the origin inside the image, as a coordinate of 0 stays where it is.
        for (UiVertex& vertex : triangles)
            vertex.position += glm::sign(vertex.position) * glm::vec3(kOverscan, kOverscan, 0);
    }
};

} // namespace

void StretchFill(Rectangle* rectangle) {
    if (rectangle) rectangle->stretch();
}

void SetAnchors(Rectangle* rectangle, const Anchors& at) {
    if (rectangle) rectangle->stretch({at.X0, at.Y0}, {at.X1, at.Y1});
}
void SetAnchors(const Component* widget, const Anchors& at) {
    if (widget) SetAnchors(&widget->object(), at);
}
void SetAnchors(Object* object, const Anchors& at) {
    if (object) SetAnchors(object->getOrAdd<Rectangle>().get(), at);
}

void SetAnchoredBox(Rectangle* rectangle, float x, float y, float w, float h) {
    if (!rectangle) return;
    // Both anchors sit in the corner and the pivot is the centre, so `x` is negative for a box
    // inside the parent. With x = -100 and w = 120 it lies 40 to 160 units from the right edge.
    rectangle->setAnchors({1, 0}, {1, 0});
    rectangle->setPivot({0.5f, 0.5f});
    rectangle->setAnchoredPosition({x, y});
    rectangle->setSizeDelta({w, h});
}

void ClearChildren(Object* parent) {
    if (!parent) return;
    const auto children = parent->children();
    for (auto child = children.rbegin(); child != children.rend(); ++child) destroy(child->get());
}

// All creators here go through this function, which puts their objects on the UI layer.
static Ref<Object> MakeObject(std::string_view name, Object* parent) {
    const Ref<Object> object = Object::create(name, parent);
    object->setLayer(layers::kUi);
    return object;
}

Ref<Object> CreateFullscreenPanel(std::string_view name, Object* parent) {
    const Ref<Object> panel = MakeObject(name, parent);
    panel->getOrAdd<Rectangle>()->stretch();
    return panel;
}

Ref<Image> CreateImage(std::string_view name, Object* parent, const Color& color) {
    return MakeObject(name, parent)->add<Image>(color);
}

Ref<Image> CreateSprite(std::string_view name, Object* parent, Sprite* sprite) {
    const Ref<Image> image = CreateImage(name, parent, {});
    image->setSprite(sprite);
    // Slicing keeps the corners of a bordered sprite at their size while the middle stretches.
    if (sprite && !(sprite->border() == Border{})) image->setKind(Image::Kind::Sliced);
    return image;
}

// Leaves the colour alone, so callers can tint the card before or after.
void ApplyChibiCard(Image* image) {
    if (!image) return;
    image->setSprite(GetChibiRoundedSprite());
    image->setKind(Image::Kind::Sliced);
}

void DimPastSafeArea(Image& dim) { dim.object().add<Overscan>(); }

Ref<Outline> AddOutline(Object* object, const Color& color, float thickness) {
    if (!object) return {};
    // Reuses an existing outline, so a second call changes its colour and thickness instead of
    // stacking another.
    const Ref<Outline> outline = object->getOrAdd<Outline>();
    outline->setColor(color);
    outline->setDistance({thickness, -thickness});
    return outline;
}

// Falls back from the display face to the Vietnamese face, then to the engine's default, also when
// there is no data manager yet.
Ref<Font> ResolveFont(bool preferDisplay) {
    const LumivexDataManager* store = LumivexDataManager::Instance();
    if (store && preferDisplay && store->DisplayFont) return store->DisplayFont;
    if (store && store->VietnameseFont) return store->VietnameseFont;
    return defaultFont();
}

Ref<Text> CreateText(std::string_view name, Object* parent, std::string_view text, int size, FontStyle style,
                     const Color& color, Align align) {
    const Ref<Font> font = ResolveFont(style == FontStyle::Bold && size > 13);
    const Ref<Text> made = MakeObject(name, parent)->add<Text>(text, size, font);
    // The game's own faces are already bold.
    const bool plainFace = !font || font->name() == "LegacyRuntime" || font->name() == "Arial";
    const bool italic = style == FontStyle::Italic || style == FontStyle::BoldItalic;
    // With the game's faces, Bold becomes Normal and BoldItalic becomes Italic, or the weight
    // would be applied twice. Plain fallback faces keep the requested style.
    made->setStyle(plainFace ? style : italic ? FontStyle::Italic : FontStyle::Normal);
    made->setAlign(align);
    const TextOmbreStops stops = ResolveTextOmbreStops(color);
    // Dark text returns here with its flat colour and without mesh effects.
    if (stops.isDarkInk) {
        made->setColor(color);
        return made;
    }
    // Added before the outline, which would otherwise have its own copies recoloured by the
    // gradient.
    const auto gradient = made->object().add<UiOmbreTextGradient>();
    gradient->TopColor = stops.top;
    gradient->BottomColor = stops.bottom;
    const auto outline = made->object().add<UiCartoonTextOutline>();
    outline->OutlineColor = {0.02f, 0.04f, 0.09f, 0.94f};
    outline->OutlineWidth = size >= 20 ? 1.45f : size >= 15 ? 1.2f : 1.0f;
    outline->ShadowOffset = {0, -1.3f};
    return made;
}

Ref<Image> CreateV508HeaderCrestBanner(std::string_view name, Object* parent, std::string_view title,
                                       int fontSize, Ref<Text>& text) {
    const Ref<Image> banner = CreateImage(name, parent, {});
    if (const SpriteRef art = LoadV508UiSprite("ui_v508_header_banner")) {
        banner->setSprite(art);
    } else {
        // Without the artwork, a tinted card with a gold outline stands in, so the banner has a
        // background either way.
        ApplyChibiCard(banner);
        banner->setColor({0.13f, 0.15f, 0.18f, 0.97f});
        AddOutline(&banner->object(), ColGold, 1.8f);
    }
    text = CreateText("Title", &banner->object(), title, fontSize, FontStyle::Bold, {1, 0.92f, 0.64f, 1},
                      Align::MiddleCenter);
    // Long titles shrink towards size 10 to stay inside the label's box.
    text->setBestFit(10, fontSize);
    AddOutline(&text->object(), {0.05f, 0.08f, 0.16f, 0.95f}, 1.4f);
    SetAnchors(text, {0.1f, 0.12f, 0.9f, 0.88f});
    return banner;
}

} // namespace lumivex
