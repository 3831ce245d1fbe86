#pragma once

#include "engine/object.h"
#include "engine/render.h"
#include "engine/scene/transform.h"
#include "engine/texture.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// The canvas: 2D images and text, laid out in resolution-independent units.
///
/// A `Canvas` is the root of a tree of objects that carry a `Rectangle`. Each may carry one `Graphic` (an
/// `Image`, `RawImage` or `Text`) and brings its rectangle along; a plain object gets one by
/// `object.getOrAdd<Rectangle>()`. Parents draw before their children, children in order, the last on top.
/// +y is up everywhere.
///
/// Changes are reflected immediately in every size and position that is read. Meshes and layout groups follow
/// at the end of the frame, or inside `forceLayout`. Moving, scaling, rotating and fading rebuild nothing.
///
/// Beside this header: ui_text.h (fonts and texts, included here), ui_layout.h (lists, grids, fitters),
/// ui_events.h (touches), ui_widgets.h (buttons, sliders, inputs, scroll views), ui_mesh.h (mesh effects).
namespace eng {

class Canvas;
class CanvasGroup;
class Graphic;
class LayoutPart;
class RectangleMask;
class RowHeight;
class ShapeMask;

namespace canvas {
struct Access; ///< Gives the canvas implementation access to private members.
struct CachedMesh;
struct RenderData;
} // namespace canvas

/// Where an object lies within its parent's rectangle, and how large it is.
///
/// Anchors are fractions of the parent and may lie outside 0..1. Size = the box between the anchors + size
/// delta. The pivot's position from the parent's lower left corner = anchorMin x parent + pivot x anchor box
/// + anchored position. The object's scale and rotation act about the pivot; setting its position moves the
/// anchored position.
class Rectangle final : public Component, private detail::PositionDriver {
public:
    Rectangle();

    const glm::vec2& anchorMin() const { return _anchorMin; }
    const glm::vec2& anchorMax() const { return _anchorMax; }
    const glm::vec2& pivot() const { return _pivot; }
    const glm::vec2& anchoredPosition() const { return _anchoredPosition; }
    const glm::vec2& sizeDelta() const { return _sizeDelta; }
    // Changing anchors or pivot keeps anchored position and size delta.
    void setAnchorMax(const glm::vec2& fraction) { setAnchors(_anchorMin, fraction); }
    void setAnchors(const glm::vec2& min, const glm::vec2& max);
    void setPivot(const glm::vec2& fraction);
    void setAnchoredPosition(const glm::vec2& position);
    void setSizeDelta(const glm::vec2& delta);

    /// From the anchors to the lower left and the upper right corner.
    glm::vec2 offsetMin() const { return _anchoredPosition - _sizeDelta * _pivot; }
    glm::vec2 offsetMax() const { return _anchoredPosition + _sizeDelta * (glm::vec2(1) - _pivot); }
    void setOffsets(const glm::vec2& min, const glm::vec2& max);
    /// Anchors with a gap of `min` and `max` to the corners; without gaps it fills the anchored box.
    void stretch(const glm::vec2& anchorMin = {0, 0}, const glm::vec2& anchorMax = {1, 1},
                 const glm::vec2& offsetMin = {0, 0}, const glm::vec2& offsetMax = {0, 0});

    /// Always up to date, also right after a change.
    glm::vec2 size() const;
    float width() const { return size().x; }
    float height() const { return size().y; }
    /// Gives it this size by its size delta.
    void setSize(const glm::vec2& size);
    /// In its own space, whose origin is the pivot.
    Rect rect() const;
    /// Lower left, upper left, upper right, lower right, in the world.
    std::vector<glm::vec3> worldCorners() const;

    /// The enclosing canvas, or null.
    Ref<Canvas> canvas() const;
    /// The parent's rectangle, or null.
    Rectangle* parent() const;

    void destroyedNow() override;

private:
    friend struct canvas::Access;
    /// The other canvas components of the object.
    struct Parts {
        Canvas* canvas = nullptr;
        Graphic* graphic = nullptr;
        RectangleMask* clip = nullptr;
        ShapeMask* mask = nullptr;
        CanvasGroup* group = nullptr;
        RowHeight* row = nullptr;
        std::vector<LayoutPart*> layout;
    };
    glm::vec3 localPosition() const override;
    void setLocalPosition(const glm::vec3& position) override;

    glm::vec2 _anchorMin{0.5f}, _anchorMax{0.5f}, _pivot{0.5f}, _anchoredPosition{0}, _sizeDelta{100};
    float _depth = 0;
    glm::vec2 _reportedSize{-1};
    Parts _parts;
};

/// The root of a tree of rectangles. It is drawn by a camera on a plane in front of it, or without a camera
/// as a screen overlay. Every property may change at any time.
///
/// A camera's canvas fills the view, and its objects have world positions that project to their pixels; the
/// camera draws only objects on its layers. On an overlay canvas, one world unit is one pixel.
class Canvas final : public Component {
public:
    Canvas();

    Ref<Camera> camera() const { return _camera; }
    void setCamera(Camera* camera);
    float planeDistance() const { return _planeDistance; }
    void setPlaneDistance(float distance);
    /// Higher draws later and is touched first.
    int sortingOrder() const { return _sortingOrder; }
    void setSortingOrder(int order) { _sortingOrder = order; }

    /// The reference resolution, and which side the scale matches: 0 the width, 1 the height. Without a
    /// reference resolution a unit is a pixel.
    void setReference(const glm::vec2& size, float match);
    const glm::vec2& referenceSize() const { return _referenceSize; }
    float match() const { return _match; }
    void setMatch(float match) { setReference(_referenceSize, match); }

    /// Pixels per unit.
    float scale() const;
    /// In units.
    glm::vec2 size() const { return pixelSize() / scale(); }
    /// Of the screen, or of what its camera draws to.
    glm::vec2 pixelSize() const;

    void destroyedNow() override;

private:
    friend struct canvas::Access;
    void updateTransform();
    Ref<Camera> _camera;
    float _planeDistance = 1;
    int _sortingOrder = 0;
    glm::vec2 _referenceSize{0};
    float _match = 0;
    glm::vec2 _placedSize{0};
    float _placedScale = 0;
    std::shared_ptr<canvas::RenderData> _renderData;
};

/// Runs all pending layout and rebuilds all canvas meshes now. When it returns, sizes set by lists and
/// fitters are final and the canvas can be rendered.
void forceLayout();

/// Converts a world position to pixels; without a camera, the position of an object on an overlay canvas.
glm::vec2 worldToScreen(const glm::vec3& point, const Camera* camera);
/// Pixels to the rectangle's own space, whose origin is its pivot. Null when the view's ray doesn't meet the
/// canvas, or for none.
std::optional<glm::vec2> screenToLocal(const Rectangle* rectangle, const glm::vec2& pixel);
bool containsScreenPoint(const Rectangle* rectangle, const glm::vec2& pixel);
/// 0..1 across the canvas's view, to units from its middle.
glm::vec2 viewportToCanvas(const Canvas& canvas, const glm::vec2& point);
/// A point of one rectangle's space in that of another.
glm::vec2 localToLocal(const Rectangle& from, const glm::vec2& point, const Rectangle& to);

struct UiVertex;

/// Something drawn in its object's rectangle. One per object.
class Graphic : public Component {
public:
    const Color& color() const { return _color; }
    void setColor(const Color& color);
    /// Changes only the opacity, which rebuilds nothing.
    void setAlpha(float alpha);
    /// Whether it is a raycast target or lets touches through. Opacity has no influence.
    bool touchTarget() const { return _touchTarget; }
    void setTouchTarget(bool takes) { _touchTarget = takes; }
    /// Multiplied with the colour as the last step, and may exceed 1: buttons show their state by it.
    const Color& tint() const { return _tint; }
    void setTint(const Color& tint) { _tint = tint; }

    Rectangle& rectangle() const;
    Ref<Canvas> canvas() const { return rectangle().canvas(); }

    /// Marks the mesh for a rebuild at the end of the frame.
    void setDirty() { _dirty = true; }
    /// Builds the mesh for the caller, effects included: a triangle list in canvas units from the pivot.
    std::vector<UiVertex> mesh();
    /// What its texture coordinates refer to; none is white.
    virtual Ref<Texture> texture() const { return {}; }

    void destroyedNow() override;

protected:
    explicit Graphic(const Color& color, bool touchTarget);
    ~Graphic() override;
    /// Adds triangles for the current size and colour.
    virtual void build(std::vector<UiVertex>& triangles) = 0;

private:
    friend struct canvas::Access;
    Color _color, _tint;
    bool _touchTarget, _dirty = true;
    std::unique_ptr<canvas::CachedMesh> _cachedMesh;
};

/// A coloured box or sprite. New ones take touches.
class Image final : public Graphic {
public:
    enum class Kind {
        Simple, ///< stretched, or fitted inside with its aspect kept
        Sliced, ///< borders keep their size; where the rectangle is too small, all four shrink alike
        Filled  ///< cropped to the fill amount
    };
    enum class Fill { FromLeft, FromRight, FromBottom, FromTop, Clockwise, CounterClockwise };

    explicit Image(const Color& color = {}, Sprite* sprite = nullptr, Kind kind = Kind::Simple);

    Ref<Sprite> sprite() const { return _sprite; }
    void setSprite(Sprite* sprite);
    Kind kind() const { return _kind; }
    void setKind(Kind kind);
    /// Fitted inside the rectangle and placed by its pivot.
    bool keepsAspect() const { return _keepsAspect; }
    void setKeepsAspect(bool keeps);
    /// Makes it a filled image. Radial ones turn about the centre and begin at the top.
    void setFill(Fill fill, float amount = 1);
    Fill fill() const { return _fill; }
    /// 0 to 1; also without a sprite.
    float fillAmount() const { return _fillAmount; }
    void setFillAmount(float amount);

    Ref<Texture> texture() const override;

private:
    void build(std::vector<UiVertex>& triangles) override;
    Ref<Sprite> _sprite;
    Kind _kind;
    Fill _fill = Fill::FromLeft;
    float _fillAmount = 1;
    bool _keepsAspect = false;
};

/// A part of a texture or render target, stretched. New ones take touches.
class RawImage final : public Graphic {
public:
    explicit RawImage(Texture* texture = nullptr, const Color& color = {});

    Ref<Texture> texture() const override { return _texture; }
    void setTexture(Texture* texture);
    /// In fractions of the texture, from the bottom left.
    const Rect& textureRect() const { return _textureRect; }
    void setTextureRect(const Rect& part);

private:
    void build(std::vector<UiVertex>& triangles) override;
    Ref<Texture> _texture;
    Rect _textureRect{0, 0, 1, 1};
};

/// Clips drawing and touches of everything below to its object's rectangle.
class RectangleMask final : public Component {
public:
    RectangleMask();
    void destroyedNow() override;
};

/// Clips drawing below to the opaque part of the image on its own object, and touches to the rectangle. The
/// image itself may be hidden. Children may overhang it and move under it. Masks nest.
class ShapeMask final : public Component {
public:
    bool showsImage; ///< May be changed at any time.

    explicit ShapeMask(bool showImage = true);
    void destroyedNow() override;
};

/// Opacity and interaction of a whole subtree. Nested groups multiply, and a child can't re-enable what a
/// parent disables.
class CanvasGroup final : public Component {
public:
    // Changes take effect with the next render or touch.
    float alpha = 1;
    bool interactable = true; ///< false disables every button, slider and input below
    bool takesTouches = true; ///< false lets touches through to what lies beneath

    CanvasGroup();
    void destroyedNow() override;
};

} // namespace eng

#include "engine/ui_text.h"
