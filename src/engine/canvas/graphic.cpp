/*
 * Connects graphics, masks, groups and mesh effects to their object, and turns a graphic into the
 * cached mesh that gets drawn. Setters only mark a graphic as dirty. The next refresh has it build
 * triangles, passes them through the object's enabled effects and packs them into quads with
 * bounds and a new version. Opacity is left out of the cached mesh, so fading causes no rebuild.
 */
#include "engine/canvas/access.h"
#include "engine/canvas/cached_mesh.h"
#include "engine/canvas/glyph_atlas.h"
#include "engine/canvas/image_mesh.h"
#include "engine/scene/callbacks.h"

#include <cstring>

namespace eng {

using canvas::Access;

namespace {
/// Takes the object's graphic slot if it is free.
template <class T> void attach(T* part, T* Access::Parts::*slot) {
    // The first live component keeps the slot; a further one of its kind on the same object
    // doesn't replace it.
    T*& current = Access::partsOf(part->object()).*slot;
    if (!current || current->destroyed()) current = part;
}
template <class T> void detach(T* part, T* Access::Parts::*slot) {
    Access::Parts* parts = Access::partsIfAny(part->object());
    // Clears the slot only if this component holds it, so destroying a second one doesn't unhook
    // the first.
    if (parts && parts->*slot == part) parts->*slot = nullptr;
}
} // namespace

RectangleMask::RectangleMask() { attach(this, &Access::Parts::clip); }
void RectangleMask::destroyedNow() { detach(this, &Access::Parts::clip); }
ShapeMask::ShapeMask(bool showImage) : showsImage(showImage) { attach(this, &Access::Parts::mask); }
void ShapeMask::destroyedNow() { detach(this, &Access::Parts::mask); }
CanvasGroup::CanvasGroup() { attach(this, &Access::Parts::group); }
void CanvasGroup::destroyedNow() { detach(this, &Access::Parts::group); }

Graphic::Graphic(const Color& color, bool touchTarget)
    : _color(color), _touchTarget(touchTarget), _cachedMesh(std::make_unique<canvas::CachedMesh>()) {
    attach(this, &Access::Parts::graphic);
}
Graphic::~Graphic() = default;
void Graphic::destroyedNow() { detach(this, &Access::Parts::graphic); }

Rectangle& Graphic::rectangle() const {
    // The result is unused; the call is made for its effect on the object, before the rectangle is
    // dereferenced.
    Access::partsOf(object());
    return *object().rectangle();
}

void Graphic::setColor(const Color& color) {
    // Alpha isn't compared because the cached mesh is built with alpha 1: going from opaque white
    // to half transparent white keeps the mesh.
    if (color.r != _color.r || color.g != _color.g || color.b != _color.b) setDirty();
    _color = color;
}
void Graphic::setAlpha(float alpha) { _color.a = alpha; }

namespace canvas {
namespace {

// Counts builds across all graphics and also supplies the versions, so no two builds share one and
// 0 means never built.
int built = 0;

// The list is a stack, as an effect may itself ask for a mesh: a nested call works above `from`
// and cuts the list back when done. Effects run in component order, each on the output of the one
// before, until no triangles are left.
void runEffects(Graphic& graphic, std::vector<UiVertex>& triangles) {
    // Effects may add or remove components; only those present now are run.
    static thread_local std::vector<MeshEffect*> effects;
    const std::size_t from = effects.size();
    for (Component* component : detail::componentsOf(graphic.object())) {
        auto* effect = dynamic_cast<MeshEffect*>(component);
        if (effect && effect->enabled()) effects.push_back(effect);
    }
    for (std::size_t i = from; i < effects.size() && !triangles.empty(); ++i) {
        detail::callBack("modifyMesh", *effects[i],
                         [&](Component& c) { static_cast<MeshEffect&>(c).modifyMesh(triangles); });
        if (triangles.size() > static_cast<std::size_t>(kMaxUiVertices))
            triangles.resize(static_cast<std::size_t>(kMaxUiVertices) / 6 * 6);
    }
    effects.resize(from);
}

// Exact comparison is enough, since the shared corners of a quad are copies of each other.
bool same(const UiVertex& a, const UiVertex& b) {
    return a.position == b.position && a.uv == b.uv && a.color == b.color;
}

// Turns each run of six vertices that repeats two corners into four, and a lone triangle into a
// quad whose second half has no area. Nine vertices, a quad and a triangle, become eight. Leftover
// vertices that make no full triangle are dropped. Without triangles, `low` stays above `high`.
void pack(const std::vector<UiVertex>& triangles, CachedMesh& into) {
    into.vertices.clear();
    into.vertices.reserve(triangles.size() / 6 * 4);
    glm::vec2 low(1e9f), high(-1e9f);
    const auto add = [&](const UiVertex& v) {
        const glm::vec2 position(v.position);
        low = glm::min(low, position);
        high = glm::max(high, position);
        into.vertices.push_back({position, v.uv, v.color, 0});
    };
    const std::size_t count = triangles.size() / 3 * 3;
    for (std::size_t i = 0; i < count;) {
        const UiVertex* v = triangles.data() + i;
        const bool quad = i + 6 <= count && same(v[2], v[3]) && same(v[5], v[0]);
        add(v[0]);
        add(v[1]);
        add(v[2]);
        add(quad ? v[4] : v[2]);
        i += quad ? 6 : 3;
    }
    into.low = low;
    into.high = high;
}

} // namespace

int meshesBuilt() { return built; }

void refresh(Graphic& graphic, const glm::vec2& size, float scale) {
    CachedMesh& cachedMesh = *Access::cachedMesh(graphic);
    if (!Access::dirty(graphic) && cachedMesh.size == size &&
        (cachedMesh.kind != CachedMesh::Kind::Text ||
         (cachedMesh.scale == scale && cachedMesh.atlasGeneration == glyphAtlas().generation())))
        return;

    static thread_local std::vector<UiVertex> triangles;
    triangles.clear();
    // Cleared before building, so that a change made during the build marks the graphic again.
    Access::dirty(graphic) = false;
    cachedMesh.size = size;
    cachedMesh.scale = scale;
    // Taken before the build: if the build itself makes the atlas grow or clear, the stored
    // generation is already old and the next refresh rebuilds the text.
    cachedMesh.atlasGeneration = glyphAtlas().generation();
    if (cachedMesh.version == 0) {
        if (dynamic_cast<Text*>(&graphic))
            cachedMesh.kind = CachedMesh::Kind::Text;
        else if (dynamic_cast<Image*>(&graphic))
            cachedMesh.kind = CachedMesh::Kind::Image;
    }
    Color& color = Access::color(graphic);
    // The graphic counts as opaque while it builds and its effects run; the real alpha is put back
    // afterwards.
    const float alpha = std::exchange(color.a, 1.0f);
    detail::callBack("build", graphic, [&](Component&) { Access::build(graphic, triangles); });
    runEffects(graphic, triangles);
    color.a = alpha;
    pack(triangles, cachedMesh);
    cachedMesh.version = ++built;
}

} // namespace canvas

// Builds afresh with the present alpha and leaves the cached mesh alone.
std::vector<UiVertex> Graphic::mesh() {
    std::vector<UiVertex> triangles;
    build(triangles);
    canvas::runEffects(*this, triangles);
    return triangles;
}

void MeshEffect::setDirty() {
    const Access::Parts* parts = Access::partsIfAny(object());
    if (parts && parts->graphic) parts->graphic->setDirty();
}

void Outline::setColor(const Color& color) {
    // Alpha counts here, unlike in a graphic's own colour, because it is baked into the copies.
    if (_color == color) return;
    _color = color;
    setDirty();
}
void Outline::setDistance(const glm::vec2& distance) {
    if (_distance == distance) return;
    _distance = distance;
    setDirty();
}

void Outline::modifyMesh(std::vector<UiVertex>& triangles) {
    const std::size_t count = triangles.size();
    // An outline needs five times the vertices; a mesh that would exceed the limit stays without
    // one.
    if (count * 5 > static_cast<std::size_t>(kMaxUiVertices)) return;
    // The original moves to the end, on top of its copies.
    triangles.resize(count * 5);
    // The first copy overwrites the start of the list, so the original must be moved first. With
    // 12 vertices it goes to 48 to 59 and the copies fill 0 to 47.
    std::copy_n(triangles.begin(), count, triangles.begin() + static_cast<std::ptrdiff_t>(count * 4));
    const UiVertex* original = triangles.data() + count * 4;
    const Pixel recolored = canvas::toPixel(_color);
    constexpr std::array<glm::vec2, 4> kCorners{{{1, 1}, {1, -1}, {-1, 1}, {-1, -1}}};
    for (std::size_t copy = 0; copy < kCorners.size(); ++copy) {
        const glm::vec3 shift(_distance * kCorners[copy], 0);
        UiVertex* to = triangles.data() + copy * count;
        for (std::size_t i = 0; i < count; ++i) {
            to[i] = original[i];
            to[i].position += shift;
            to[i].color = recolored;
            // Multiplies both alphas, so transparent parts get a fainter outline: 128 and 128 give
            // 64.
            to[i].color.a = static_cast<std::uint8_t>(original[i].color.a * recolored.a / 255);
        }
    }
}

} // namespace eng
