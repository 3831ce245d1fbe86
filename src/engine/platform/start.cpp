/*
 * Takes the program from its first window to its exit code. Starting opens the window, hooks input
 * and presentation into the frame loop and installs the subsystems; stopping undoes this in an
 * order that keeps the graphics context until last. Between the two, frames run until an exit code
 * is set, which is the only thing that ends the loop. That code, the running flag and the safe
 * area override are shared by the functions here.
 */
#include "engine/display.h"
#include "engine/graphics/device.h"
#include "engine/input/input_state.h"
#include "engine/log.h"
#include "engine/object.h"
#include "engine/platform.h"
#include "engine/platform/allocator.h"
#include "engine/platform/window.h"
#include "engine/scene/frame_hooks.h"
#include "engine/store.h"
#include "engine/task.h"

#include <SDL.h>

#include <algorithm>
#include <optional>

namespace eng {
namespace {

bool running = false;
std::optional<int> exitCode;
std::optional<Rect> safeAreaOverride;

/// How long background tasks may run at exit, so that a room receives the leave message.
constexpr int kShutdownMilliseconds = 1000;

/// While the app is in the background, nothing runs and nothing is drawn.
void waitWhilePaused() {
    if (!input::state().paused) return;
    preferences().wait();
    detail::pauseSound(true);
    while (input::state().paused && !exitCode) {
        // The null event leaves whatever arrives in the queue for the read below. The timeout
        // rechecks both conditions twice a second even if no event comes.
        SDL_WaitEventTimeout(nullptr, 500);
        input::read();
    }
    detail::pauseSound(false);
}

} // namespace

void startPlatform(const StartOptions& options) {
    files::setFolders(options.dataFolder, options.packageFolder);
    const glm::ivec2 size(options.width, options.height);
    if (running) {
        window::resize(size);
        return;
    }
    window::open({options.title, size, options.offscreen, options.windowIsDisplay});
    // Set only once the window is open. If opening throws, `stopPlatform` then finds nothing to
    // undo.
    running = true;
    detail::tuneAllocator();
    detail::FrameHooks& hooks = detail::frameHooks();
    hooks.readPlatform = [] { input::read(); };
    hooks.hidden = window::minimized;
    hooks.present = [] { window::present(); };
    detail::installGraphics();
    detail::installCanvas();
    detail::installSound();
    detail::installParticles();
}

void stopPlatform() {
    if (!running) return;
    running = false;
    detail::removeSound();
    detail::removeGraphics();
    // The hooks call into the window, so they are cleared before it closes.
    detail::frameHooks() = {};
    window::close();
}

void quit(int code) {
    if (!exitCode) exitCode = code;
}

int run(const StartOptions& options, const std::function<void()>& boot) {
    exitCode.reset();
    try {
        startPlatform(options);
        preferences(); // another program may use this data folder
    } catch (const std::exception& failure) {
        logError("[Engine] {}", failure.what());
        stopPlatform();
        return 1;
    }
    if (boot) {
        try {
            boot();
        } catch (const std::exception& failure) {
            logError("[Engine] The start failed: {}", failure.what());
            quit(1);
        }
    }
    // The count rises after each frame: with `frames` at 3, the third frame makes it 3 and quits.
    // With 0 it never matches, as it is compared from 1 on. A failed boot has already set the
    // code, so no frame runs.
    for (int frame = 0; !exitCode; waitWhilePaused()) {
        // Only the last one is kept, and it is identified once the count is known.
        expectScreenshots(!options.picture.empty() && (options.frames <= 0 || frame + 1 == options.frames));
        runFrame();
        if (++frame == options.frames) quit();
    }
    // Reads the last frame while the graphics still exist. A failed save turns success into 1 but
    // keeps an earlier error code.
    if (!options.picture.empty() && !saveScreenshot(options.picture) && exitCode == 0) exitCode = 1;

    clearScene();
    detail::finishBackgroundWork(kShutdownMilliseconds);
    preferences().endFrame();
    preferences().wait();
    stopPlatform();
    return *exitCode;
}

Bitmap screenshot() { return gfx::readScreen(); }
void expectScreenshots(bool expected) { gfx::setEdgeQualityMatters(expected || !headless()); }

bool saveScreenshot(const std::string& file) {
    const Bitmap bitmap = screenshot();
    const bool saved = bitmap.width > 0 && files::write(file, encodePng(bitmap));
    if (!saved) logError("[Engine] The picture can't be written to {}", file);
    return saved;
}

const Device& device() {
    static const Device the{SDL_GetSystemRAM(), 0, std::max(SDL_GetCPUCount(), 1)};
    return the;
}

Rect safeArea() {
    const glm::vec2 size(screenSize());
    return safeAreaOverride.value_or(Rect(0, 0, size.x, size.y));
}
void setSafeArea(const Rect& area) { safeAreaOverride = area; }
void resetSafeArea() { safeAreaOverride.reset(); }

} // namespace eng
