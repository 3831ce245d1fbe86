#pragma once

#include "engine/object.h"
#include "engine/render.h"
#include "engine/scene/place.h"
#include "engine/texture.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// The canvas: flat pictures and texts, laid out in units that don't depend on the screen.
///
/// A `Canvas` is the root of a tree of objects that carry a `Rectangle`. Each may carry one `Graphic` (an
/// `Image`, `RawImage` or `Text`) and brings its rectangle along; a plain object gets one by
/// `object.getOrAdd<Rectangle>()`. Parents draw before their children, children in order, the last on top.
/// +y is up everywhere.
///
/// What is set here holds at once for every size and place that is read. Meshes and layout groups follow at
/// the end of the frame, or inside `forceLayout`. Moving, scaling, turning and fading rebuild nothing.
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
struct Access; ///< the canvas's own sources look behind its classes through it
struct Drawn;
struct Picture;
} // namespace canvas

/// Where an object lies within its parent's rectangle, and how large it is.
///
/// Anchors are fractions of the parent and may lie outside 0..1. Size = the box between the anchors + size
/// delta. The pivot's place from the parent's lower left corner = anchorMin x parent + pivot x anchor box +
/// anchored position. The object's own scale and rotation act about the pivot; setting its position moves the
/// anchored position.
class Rectangle final : public Component, private detail::LocalPlace {
public:
    Rectangle();

    const glm::vec2& anchorMin() const { return _anchorMin; }
    const glm::vec2& anchorMax() const { return _anchorMax; }
    const glm::vec2& pivot() const { return _pivot; }
    const glm::vec2& anchoredPosition() const { return _anchoredPosition; }
    const glm::vec2& sizeDelta() const { return _sizeDelta; }
    // Changing anchors or pivot keeps anchored position and size delta.
    void setAnchorMin(const glm::vec2& fraction) { setAnchors(fraction, _anchorMax); }
    void setAnchorMax(const glm::vec2& fraction) { setAnchors(_anchorMin, fraction); }
    void setAnchors(const glm::vec2& min, const glm::vec2& max);
    void setPivot(const glm::vec2& fraction);
    void setAnchoredPosition(const glm::vec2& position);
    void setSizeDelta(const glm::vec2& delta);

    /// From the anchors to the lower left and the upper right corner.
    glm::vec2 offsetMin() const { return _anchoredPosition - _sizeDelta * _pivot; }
    glm::vec2 offsetMax() const { return _anchoredPosition + _sizeDelta * (glm::vec2(1) - _pivot); }
    void setOffsetMin(const glm::vec2& offset) { setOffsets(offset, offsetMax()); }
    void setOffsetMax(const glm::vec2& offset) { setOffsets(offsetMin(), offset); }
    void setOffsets(const glm::vec2& min, const glm::vec2& max);
    /// Anchors with a gap of `min` and `max` to the corners; without gaps it fills the anchored box.
    void stretch(const glm::vec2& anchorMin = {0, 0}, const glm::vec2& anchorMax = {1, 1},
                 const glm::vec2& offsetMin = {0, 0}, const glm::vec2& offsetMax = {0, 0});

    /// As it is now, whatever was changed a moment ago.
    glm::vec2 size() const;
    float width() const { return size().x; }
    float height() const { return size().y; }
    /// Gives it this size by its size delta.
    void setSize(const glm::vec2& size);
    /// In its own space, whose origin is the pivot.
    Rect rect() const;
    /// Lower left, upper left, upper right, lower right, in the world.
    std::vector<glm::vec3> worldCorners() const;

    /// The canvas above, or none.
    Ref<Canvas> canvas() const;
    /// The parent's rectangle, or none.
    Rectangle* parent() const;

    void destroyedNow() override;

private:
    friend struct canvas::Access;
    /// What else of the canvas sits on the object.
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
    glm::vec2 _toldSize{-1};
    Parts _parts;
};

/// The root of a tree of rectangles. Drawn by a camera on a plane before it, or without a camera over
/// everything. All of it may change at any time.
///
/// A camera's canvas fills the view, and its objects have world places that project to their pixels; the
/// camera draws only objects on its layers. Over everything, one world unit is one pixel.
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

    /// The size that the screens are designed for, and what the scale follows: 0 the width, 1 the height.
    /// Without a reference size a unit is a pixel.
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
    void place();
    Ref<Camera> _camera;
    float _planeDistance = 1;
    int _sortingOrder = 0;
    glm::vec2 _referenceSize{0};
    float _match = 0;
    glm::vec2 _placedSize{0};
    float _placedScale = 0;
    std::shared_ptr<canvas::Picture> _picture;
};

/// Runs all pending layout and rebuilds all canvas meshes now: sizes that lists and fitters set are right,
/// and a picture can be taken, when it returns.
void forceLayout();

/// A place in the world in pixels; without a camera, the place of an object on a canvas over everything.
glm::vec2 worldToScreen(const glm::vec3& point, const Camera* camera);
/// Pixels to the rectangle's own space, whose origin is its pivot. None when the view's ray doesn't meet the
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
    /// Whether it takes touches, or lets them through to what lies beneath. Opacity never matters.
    bool touchTarget() const { return _touchTarget; }
    void setTouchTarget(bool takes) { _touchTarget = takes; }
    /// Multiplied with the colour as the last step, and may exceed 1: buttons show their state by it.
    const Color& tint() const { return _tint; }
    void setTint(const Color& tint) { _tint = tint; }

    Rectangle& rectangle() const;
    Ref<Canvas> canvas() const { return rectangle().canvas(); }

    /// The mesh is built anew at the end of the frame.
    void setDirty() { _dirty = true; }
    /// Built anew for the caller, effects included: a triangle list in canvas units from the pivot.
    std::vector<UiVertex> mesh();
    /// What its texture coordinates refer to; none is white.
    virtual Ref<Texture> texture() const { return {}; }

    void destroyedNow() override;

protected:
    explicit Graphic(const Color& color, bool touchTarget);
    ~Graphic() override;
    /// Adds triangles for the present size, in the present colour.
    virtual void build(std::vector<UiVertex>& triangles) = 0;

private:
    friend struct canvas::Access;
    Color _color, _tint;
    bool _touchTarget, _dirty = true;
    std::unique_ptr<canvas::Drawn> _drawn;
};

/// A coloured box or sprite. New ones take touches.
class Image final : public Graphic {
public:
    enum class Kind {
        Simple, ///< stretched, or fitted inside with its aspect kept
        Sliced, ///< borders keep their size; they shrink in proportion where the rectangle is too small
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
    /// The rectangle takes the sprite's size: pixels x 100 / pixels per unit.
    void setNativeSize();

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
    bool showsImage; ///< change freely

    explicit ShapeMask(bool showImage = true);
    void destroyedNow() override;
};

/// Opacity and touches of a whole tree. Groups below groups multiply, and a "no" above can't be undone below.
class CanvasGroup final : public Component {
public:
    // Change freely; the next picture or touch follows.
    float alpha = 1;
    bool interactable = true; ///< false disables every button, slider and input below
    bool takesTouches = true; ///< false lets touches through to what lies beneath

    CanvasGroup();
    void destroyedNow() override;
};

} // namespace eng

#include "engine/ui_text.h"
