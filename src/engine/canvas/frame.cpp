/*
 * Plugs the canvases into the frame. A canvas is first laid out, which settles its sizes and
 * prepares its render data, and then drawn by assembling that data and submitting it with a matrix
 * to clip space. For canvases with an active camera both steps run through the hooks given to the
 * graphics device. The others are laid out in the frame's layout hook, and those without a camera
 * are drawn as overlays.
 */
#include "engine/canvas/access.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/pointers.h"
#include "engine/canvas/render_data.h"
#include "engine/canvas/text_input.h"
#include "engine/graphics/device.h"
#include "engine/graphics/surface.h"
#include "engine/scene/callbacks.h"
#include "engine/scene/frame_hooks.h"

namespace eng {
namespace canvas {
namespace {

/// Repeats layout until it converges. Resized components may resize others, so the number of passes is
/// capped.
void layOutUntilStable(Canvas& canvas) {
    Tree& tree = Access::renderData(canvas)->tree;
    // A round that finds no resized rectangle ends the work; after eight rounds the state is taken
    // as it is.
    for (int round = 0; round < 8; ++round) {
        if (canvas.object().activeInHierarchy()) {
            for (int pass = 0; pass < 4 && arrange(canvas.object()); ++pass) {
            }
        }
        tree.walk(canvas);
        if (tree.resized.empty()) return;
        // The callbacks may destroy rectangles or request layout again, so the loop runs over its
        // own copy and skips references that have become null.
        const std::vector<Ref<Rectangle>> resized(tree.resized.begin(), tree.resized.end());
        for (const Ref<Rectangle>& rectangle : resized) {
            if (!rectangle) continue;
            // Set before the callbacks, so that a size they change themselves differs from the
            // reported one again.
            Access::reportedSize(*rectangle) = rectangle->size();
            detail::callEach("resized", rectangle->object(), [](Component& c) { c.resized(); });
        }
    }
    // Reached only if the eighth round still found changes. Its callbacks ran after the last walk,
    // so the tree is walked once more.
    tree.walk(canvas);
}

void layOut(Canvas& canvas) {
    layOutUntilStable(canvas);
    Access::renderData(canvas)->prepare(canvas);
}

/// Layout runs game code, which may create and destroy canvases and request layout itself.
template <class F> void layOutEach(F&& wanted) {
    // A stack shared by nested calls: if the outer call holds entries 0 to 2, a nested one adds
    // from 3 on and cuts back to 3 at its end. Entries are reached by index because a nested push
    // may move the storage. A canvas destroyed meanwhile reads as null and is skipped.
    static auto& waiting = *new std::vector<Ref<Canvas>>;
    const std::size_t from = waiting.size();
    for (Canvas* canvas : canvases()) {
        if (wanted(*canvas)) waiting.push_back(canvas);
    }
    for (std::size_t i = from, end = waiting.size(); i < end; ++i) {
        if (Canvas* canvas = waiting[i]) layOut(*canvas);
    }
    waiting.resize(from);
}

void layOutAll() {
    layOutEach([](const Canvas&) { return true; });
}

/// A camera's canvases are laid out just before it draws.
void layOutRest() {
    // Takes the canvases without a camera or with an inactive one, and every canvas while the
    // graphics device isn't ready.
    layOutEach([](const Canvas& canvas) {
        const Ref<Camera> camera = canvas.camera();
        return !camera || !camera->activeAndEnabled() || !gfx::ready();
    });
}

void layOutFor(Camera& camera) {
    layOutEach([&](const Canvas& canvas) { return canvas.camera().get() == &camera; });
}

/// Maps from centred canvas units directly, bypassing world space, so that a distant camera loses no
/// precision.
glm::mat4 matrixFor(const Canvas& canvas, const Camera& camera) {
    const glm::mat4 projection = camera.projection();
    const float depth = -canvas.planeDistance();
    // Clip-space w on the canvas's plane: the plane distance for a usual perspective projection, 1
    // for an orthographic one.
    const float w = projection[2][3] * depth + projection[3][3];
    // The view's edges on the canvas's plane.
    const auto edge = [&](int axis, float side) {
        // Solves the projection's row for the view coordinate, including its offsets, so
        // off-centre projections work too. With w = 10, a diagonal term of 2 and no offsets, the
        // edges lie at -5 and 5.
        return (side * w - projection[2][axis] * depth - projection[3][axis]) / projection[axis][axis];
    };
    const glm::vec2 size = canvas.size();
    const glm::vec2 low(edge(0, -1), edge(1, -1)), high(edge(0, 1), edge(1, 1));
    const glm::vec2 unit = (high - low) / size;
    glm::mat4 toView(1);
    toView[0][0] = unit.x;
    toView[1][1] = unit.y;
    // View space looks along negative z, so canvas z grows away from the camera, at the scale of
    // y.
    toView[2][2] = -unit.y;
    toView[3] = {(low + high) * 0.5f, depth, 1};
    return projection * toView;
}

void drawFor(Camera& camera) {
    for (Canvas* canvas : canvases()) {
        if (canvas->camera().get() != &camera) continue;
        RenderData& renderData = *Access::renderData(*canvas);
        renderData.assemble(*canvas, camera.layerMask);
        renderData.submit(matrixFor(*canvas, camera));
    }
}

void drawOverlays() {
    for (Canvas* canvas : canvases()) {
        if (canvas->camera()) continue;
        RenderData& renderData = *Access::renderData(*canvas);
        renderData.assemble(*canvas, kAllLayers);
        const glm::vec2 size = canvas->size();
        glm::mat4 toClip(1);
        // Positions are relative to the centre: on a canvas 1920 wide, x = 960 lands on the clip
        // edge at 1.
        toClip[0][0] = 2 / size.x;
        toClip[1][1] = 2 / size.y;
        renderData.submit(toClip);
    }
    // The frame ends here.
    if (gfx::Surface* screen = gfx::boundSurface()) screen->discardDepth();
}

} // namespace
} // namespace canvas

void forceLayout() { canvas::layOutAll(); }

void detail::installCanvas() {
    FrameHooks& hooks = frameHooks();
    hooks.pointerEvents = [] {
        canvas::textInput().step();
        canvas::stepPointers();
    };
    hooks.leaving = canvas::releaseHeld;
    hooks.layoutCanvases = [] {
        canvas::textInput().endFrame();
        canvas::layOutRest();
    };
    hooks.drawOverlays = canvas::drawOverlays;
    gfx::canvasHooks() = {canvas::layOutFor, canvas::drawFor};
}

} // namespace eng
