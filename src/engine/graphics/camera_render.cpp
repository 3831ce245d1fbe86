/*
 * Renders cameras, with their scene, canvases and image effects, onto the screen or a render
 * target. drawCameras takes a sorted snapshot of the active cameras and renders them in turn.
 * Camera::render runs the layout and culling callbacks, collects the effects and a draw list,
 * paints shadows, and then draws either straight onto the goal or into a temporary target that is
 * resolved or passed through the effects. An effect may render another camera meanwhile, so the
 * draw lists and the effect stack allow nesting, and the previously bound surface is bound again
 * at the end.
 */
#include "engine/display.h"
#include "engine/graphics/device.h"
#include "engine/graphics/painter.h"
#include "engine/graphics/programs.h"
#include "engine/graphics/texture_device.h"
#include "engine/graphics/world.h"
#include "engine/scene/callbacks.h"
#include "engine/scene/frame_hooks.h"

#include <algorithm>

namespace eng {
namespace {

gfx::Surface& surfaceOf(const RenderTarget* target) {
    return target ? gfx::targetSurface(*target) : gfx::screenSurface();
}

/// Lists are pooled, since a camera may draw while another one collects.
class BorrowedList {
public:
    BorrowedList() {
        auto& free = spare();
        if (free.empty()) free.push_back(std::make_unique<gfx::DrawList>());
        _list = std::move(free.back());
        free.pop_back();
    }
    ~BorrowedList() { spare().push_back(std::move(_list)); }
    BorrowedList(const BorrowedList&) = delete;
    BorrowedList& operator=(const BorrowedList&) = delete;
    gfx::DrawList& operator*() const { return *_list; }

private:
    static std::vector<std::unique_ptr<gfx::DrawList>>& spare() {
        static auto& lists = *new std::vector<std::unique_ptr<gfx::DrawList>>;
        return lists;
    }
    std::unique_ptr<gfx::DrawList> _list;
};

void clear(const Camera& camera, bool color) {
    gfx::DrawState all;
    // glClear obeys the depth and color masks, so a mask left off by the last draw would keep old
    // depth.
    all.depthWrite = true;
    gfx::setState(all);
    const Color& background = camera.background;
    glClearColor(background.r, background.g, background.b, background.a);
    glClearStencil(0);
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT | (color ? GL_COLOR_BUFFER_BIT : 0u));
}

/// The image effects on the camera's object, in the order they were added. They are on a stack shared by all
/// cameras, since an effect may render another camera.
class Effects {
public:
    // Positions count from _from: if an outer camera has 2 effects on the stack, a nested one
    // starts at 2, and its destructor cuts the stack back to 2. Indices are used since the vector
    // may move when it grows.
    explicit Effects(Camera& camera) : _from(stack().size()) {
        detail::callEach("hasImageEffect", camera.object(), [](Component& component) {
            if (component.hasImageEffect()) stack().push_back(&component);
        });
        _size = stack().size() - _from;
    }
    ~Effects() { stack().resize(_from); }
    Effects(const Effects&) = delete;
    Effects& operator=(const Effects&) = delete;
    std::size_t size() const { return _size; }
    bool empty() const { return _size == 0; }
    Component* operator[](std::size_t i) const { return stack()[_from + i]; }

private:
    static std::vector<Ref<Component>>& stack() {
        static auto& all = *new std::vector<Ref<Component>>;
        return all;
    }
    std::size_t _from, _size = 0;
};

/// Each effect reads the previous result; the last one writes to the camera's target.
void runEffects(const Effects& effects, RenderTarget* rendered, RenderTarget* destination) {
    RenderTarget::Settings between = rendered->settings();
    // The steps between effects hold finished images, which need neither samples nor depth.
    between.samples = 1;
    between.depthBits = 0;
    Ref<RenderTarget> source = rendered;
    // With two effects the image goes from rendered to a temporary target and from there to
    // destination. The temporary one is released after the second effect; rendered is left to the
    // caller.
    for (std::size_t i = 0; i < effects.size(); ++i) {
        const bool last = i + 1 == effects.size();
        const Ref<RenderTarget> next =
            last ? Ref<RenderTarget>(destination) : RenderTarget::temporary(between);
        // An effect that draws nothing into next would break the chain, so an unchanged count of
        // writes leads to a plain copy below. That also covers a null effect.
        const int writes = surfaceOf(next).writes();
        if (Component* effect = effects[i]) {
            detail::callBack("imageEffect", *effect, [&](Component& c) { c.imageEffect(*source, next); });
        }
        if (surfaceOf(next).writes() == writes) blit(source, next);
        if (source != rendered) RenderTarget::release(source);
        source = next;
    }
}

/// Draws onto the bound and cleared surface, whose depth nobody reads afterwards.
void drawScene(Camera& camera, gfx::DrawList& list, gfx::Surface& surface, bool edges) {
    gfx::paint(list, surface, edges);
    if (gfx::canvasHooks().draw) gfx::canvasHooks().draw(camera);
    surface.discardDepth();
}

} // namespace

void Camera::render() {
    if (!gfx::ready() || destroyed()) return;
    if (gfx::canvasHooks().layout) gfx::canvasHooks().layout(*this);
    detail::callEach("beforeCull", object(), [&](Component& component) { component.beforeCull(*this); });
    // beforeCull may have destroyed the camera.
    if (destroyed()) return;

    RenderTarget* target = _target;
    const bool screen = !target;
    gfx::Surface& goal = surfaceOf(target);
    gfx::Surface* before = gfx::boundSurface(); // after a resize has replaced it
    const Effects effects(*this);
    const int samples = screen && multisampled && gfx::edgeQualityMatters() ? quality().antiAliasing : 1;

    const BorrowedList list;
    (*list).prepare(*this);
    gfx::paintShadows(*list);
    // With nothing in the list and no color to clear, multisampling isn't worth an intermediate
    // target.
    const bool empty = clear == Clear::DepthOnly && (*list).drawCalls() == 0;
    if (effects.empty() && (samples < 2 || empty)) {
        goal.bind();
        ::eng::clear(*this, clear != Clear::DepthOnly);
        drawScene(*this, *list, goal, false);
        // Whoever shows a texture has begun another pass by then.
        if (target) goal.resolve();
    } else {
        // MSAA and HDR need an intermediate target.
        const glm::vec2 size = pixelSize();
        RenderTarget::Settings settings;
        settings.width = static_cast<int>(size.x);
        settings.height = static_cast<int>(size.y);
        settings.format = hdr && !effects.empty() ? TargetFormat::HalfFloat : TargetFormat::Rgba8;
        settings.samples = screen ? samples : target->settings().samples;
        const Ref<RenderTarget> own = RenderTarget::temporary(settings);
        gfx::Surface& surface = gfx::targetSurface(*own);
        surface.bind();
        ::eng::clear(*this, clear != Clear::DepthOnly);
        // A camera that clears only depth draws over the picture already there, which the new
        // target lacks, so it is copied in first.
        if (clear == Clear::DepthOnly) gfx::copyOnto(surface, goal.texture());
        drawScene(*this, *list, surface, screen);
        if (effects.empty())
            surface.resolveInto(goal);
        else
            runEffects(effects, own, target);
        surface.discardSamples();
        RenderTarget::release(own);
    }
    // A camera rendered from within another one's effect must hand back the surface it found.
    gfx::bindSurface(before);
}

namespace gfx {

void drawCameras() {
    if (!ready()) return;
    Surface& screen = screenSurface();
    screen.startBlack();

    static auto& order = *new std::vector<Ref<Camera>>;
    order.clear();
    for (Camera* camera : world().cameras.all()) {
        if (camera->activeAndEnabled()) order.push_back(camera);
    }
    std::sort(order.begin(), order.end(), [](const Ref<Camera>& a, const Ref<Camera>& b) {
        // Lower depths come first and later cameras draw over them. Equal depths go by id, since
        // std::sort doesn't keep the order of equal elements.
        return a->depth != b->depth ? a->depth < b->depth : a.id() < b.id();
    });
    for (std::size_t i = 0; i < order.size(); ++i) {
        Camera* camera = order[i];
        // Checked again, because an earlier camera's callbacks may have switched this one off.
        if (camera && camera->activeAndEnabled()) camera->render();
    }
    order.clear();
    screen.bind();
}

} // namespace gfx
} // namespace eng
