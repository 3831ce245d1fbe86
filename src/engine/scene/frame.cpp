/*
 * Runs one frame as a fixed sequence: input, component starts and updates, tasks, late updates,
 * particles and sound, freeing, layout, drawing, storing and presenting. Subsystems take part
 * through the hook table, whose empty slots are skipped. Component steps and particles run only
 * while `playing` is set; the remaining steps go on without it.
 */
#include "engine/clock.h"
#include "engine/log.h"
#include "engine/scene/callbacks.h"
#include "engine/scene/frame_hooks.h"
#include "engine/scene/scene.h"
#include "engine/tasks/completion.h"

namespace eng {

using detail::SceneAccess;

detail::Scene& detail::scene() {
    static Scene& all = *new Scene; // handles of static objects may access it during process exit
    return all;
}

detail::FrameHooks& detail::frameHooks() {
    static FrameHooks& hooks = *new FrameHooks;
    return hooks;
}

void detail::StepList::forget(bool (*shouldRemove)(const Component*)) {
    for (auto& [order, components] : _byOrder) std::erase_if(components, shouldRemove);
}

bool playing() { return detail::scene().playing; }
void setPlaying(bool playing) { detail::scene().playing = playing; }

namespace {

template <class... Args> void step(const char* name, const std::function<void(Args...)>& hook, Args... args) {
    if (hook) detail::guarded(name, [&] { hook(args...); });
}

/// Includes components that are added or enabled meanwhile.
void startWaiting() {
    auto& waiting = detail::scene().waitingForStart;
    // Each pass sorts and starts what was waiting when it began. If two wait and starting one adds
    // a third, the first pass covers 0 to 2 and the next 2 to 3, so a late entry is not sorted in
    // front of started ones. Entries are reached by index because an addition may reallocate the
    // vector.
    for (std::size_t from = 0; from < waiting.size();) {
        const std::size_t to = waiting.size();
        const auto begin = waiting.begin();
        std::sort(begin + static_cast<std::ptrdiff_t>(from), begin + static_cast<std::ptrdiff_t>(to),
                  SceneAccess::stepsBefore);
        for (; from < to; ++from) SceneAccess::start(*waiting[from]);
    }
    waiting.clear();
}

} // namespace

void runFrame() {
    detail::Scene& scene = detail::scene();
    detail::FrameHooks& hooks = detail::frameHooks();
    if (scene.inFrame) {
        logError("[Engine] A frame was asked for inside a frame");
        return;
    }
    scene.inFrame = true;

    clocks::beginFrame();
    step("the platform", hooks.readPlatform);
    step("pointer events", hooks.pointerEvents);
    if (scene.playing) {
        startWaiting();
        scene.updates.each([](Component& component) {
            if (SceneAccess::steps(component))
                detail::callBack("update", component, [](Component& c) { c.update(); });
        });
    }
    detail::runTasks();
    // The flag is read again here because an update or a task may have changed it.
    if (scene.playing) {
        scene.lateUpdates.each([](Component& component) {
            if (SceneAccess::steps(component))
                detail::callBack("lateUpdate", component, [](Component& c) { c.lateUpdate(); });
        });
    }
    if (scene.playing) step("the particles", hooks.advanceParticles, deltaTime());
    step("the sound", hooks.stepSound);
    detail::freeDestroyed();
    detail::freeIdlePixels();
    detail::freeIdleTargets();
    step("the layout", hooks.layoutCanvases);
    // Without a `hidden` hook the frame counts as visible. Storing and presenting run either way.
    if (!hooks.hidden || !hooks.hidden()) {
        step("the cameras", hooks.drawCameras);
        step("the overlays", hooks.drawOverlays);
    }
    step("storing", hooks.storeChanges);
    step("the picture", hooks.present);

    scene.inFrame = false;
}

} // namespace eng
