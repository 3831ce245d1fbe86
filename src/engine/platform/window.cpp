/*
 * Owns the system window and its OpenGL ES context, and shows and times the frames. Opening fills
 * one shared state, which the size queries, the display settings and presentation then read. Each
 * presented frame derives its pace from the settings and the display's rate, applies changed
 * settings, copies the image to the window and sleeps for what is left of the frame's time.
 * Without a display the size is just a stored number, and nothing is copied or swapped.
 */
#include "engine/platform/window.h"

#include "engine/clock.h"
#include "engine/display.h"
#include "engine/graphics/device.h"
#include "engine/log.h"

#include <fmt/format.h>

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <thread>

namespace eng {
namespace {

struct State {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    bool headless = true, isDisplay = false;
    glm::ivec2 size{1366, 768}; ///< without a display
    glm::ivec2 resolution{0};   ///< 0 follows the window
    glm::ivec2 firstPixels{1};  ///< the window's size before the player resized it
    bool sleepNever = false;
    // -1 matches neither 0 nor 1, the values that are requested, so it forces a request at the
    // next frame.
    int swapInterval = -1; ///< as last requested from the system
    window::FramePacer pace;
};
State& state() {
    static State the;
    return the;
}

[[noreturn]] void fail(const char* what, const char* help) {
    // Copied first, because closing calls SDL again and could replace the message.
    const std::string reason = SDL_GetError();
    window::close();
    throw std::runtime_error(fmt::format("{}: {}. {}", what, reason, help));
}

/// The refresh rate of the display that shows the window, or 0.
int displayRate() {
    const State& s = state();
    SDL_DisplayMode mode;
    const int display = s.headless ? -1 : SDL_GetWindowDisplayIndex(s.window);
    return display >= 0 && SDL_GetCurrentDisplayMode(display, &mode) == 0 ? mode.refresh_rate : 0;
}

/// Applies to the system what changed since the last frame.
void applyDisplay(const window::Pace& pace) {
    State& s = state();
    const Display& wanted = display();
    if (s.sleepNever != wanted.sleepNever) {
        s.sleepNever = wanted.sleepNever;
        wanted.sleepNever ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
    }
    if (const int interval = pace.waitForDisplay ? 1 : 0; s.swapInterval != interval) {
        s.swapInterval = interval;
        SDL_GL_SetSwapInterval(interval);
    }
}

} // namespace

void window::open(const Request& request) {
    State& s = state();
    // SDL chooses its video driver during initialization, so this has to be set before it.
    if (request.offscreen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    SDL_SetHint(SDL_HINT_VIDEO_HIGHDPI_DISABLED, "0");
    // Touch and mouse events are kept separate.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // Otherwise Android's back gesture ends the game.
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_SetMainReady();
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        fail("The display can't be opened", "Try --offscreen to run without one");
    const std::string driver = SDL_GetCurrentVideoDriver();
    s.headless = driver == "offscreen" || driver == "dummy";
    if (s.headless && !request.offscreen)
        logWarning("[Engine] No display can be opened (check DISPLAY); running offscreen");
    s.size = glm::max(request.size, 1);
    s.isDisplay = request.isDisplay;
    Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    // Unless the player asked for a size, the game fills the monitor as it fills a phone's screen.
    if (SDL_DisplayMode mode; !s.headless && !s.isDisplay && SDL_GetDesktopDisplayMode(0, &mode) == 0) {
        // Replaces the requested size, which therefore counts only offscreen, when the window
        // stands for the display, or if the desktop's mode can't be read.
        s.size = {mode.w, mode.h};
        flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    }

    for (const auto& [attribute, value] :
         {std::pair{SDL_GL_CONTEXT_PROFILE_MASK, static_cast<int>(SDL_GL_CONTEXT_PROFILE_ES)},
          {SDL_GL_CONTEXT_MAJOR_VERSION, 3},
          {SDL_GL_CONTEXT_MINOR_VERSION, 0},
          {SDL_GL_DEPTH_SIZE, 0},
          {SDL_GL_STENCIL_SIZE, 0}})
        SDL_GL_SetAttribute(attribute, value);
    // Everything is drawn into the renderer's own target, so nothing shows in a window without a display.
    const glm::ivec2 initialSize = s.headless ? glm::ivec2(16) : s.size;
    s.window = SDL_CreateWindow(request.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                initialSize.x, initialSize.y, flags);
    constexpr const char* kHelp =
        "OpenGL ES 3.0 is needed; on Debian the packages libgl1-mesa-dri and libegl-mesa0 bring it";
    if (!s.window) fail("The window can't be opened", kHelp);
    s.context = SDL_GL_CreateContext(s.window);
    if (!s.context) fail("Nothing can be drawn", kHelp);
    // The baseline against which `screenSize` scales a chosen resolution.
    s.firstPixels = pixels();
    s.swapInterval = -1;
    // Starts from the system's actual setting, so that the first frame changes it only if the game
    // wants something else.
    s.sleepNever = SDL_IsScreenSaverEnabled() == SDL_FALSE;
}

// Also cleans up after an opening that failed halfway, hence the checks for a context and a
// window. The context goes before the window it draws to.
void window::close() {
    State& s = state();
    if (s.context) SDL_GL_DeleteContext(s.context);
    if (s.window) SDL_DestroyWindow(s.window);
    s.context = nullptr;
    s.window = nullptr;
    s.resolution = {};
    // With this set, the size queries return the stored size and don't ask SDL about a window that
    // is gone.
    s.headless = true;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool window::minimized() {
    return state().window && (SDL_GetWindowFlags(state().window) & SDL_WINDOW_MINIMIZED) != 0;
}

SDL_Window* window::handle() { return state().window; }

void window::contextReplaced() {
    state().context = SDL_GL_GetCurrentContext();
    // The swap interval belongs to the context, so the new one needs its own request.
    state().swapInterval = -1;
}

void window::loseContext() {
    SDL_GL_DeleteContext(state().context);
    state().context = SDL_GL_CreateContext(state().window);
    SDL_Event event{};
    event.type = SDL_RENDER_DEVICE_RESET;
    SDL_PushEvent(&event);
}

glm::ivec2 window::size() {
    const State& s = state();
    if (s.headless) return s.size;
    glm::ivec2 size;
    SDL_GetWindowSize(s.window, &size.x, &size.y);
    // At least 1, so that a size can be used as a divisor.
    return glm::max(size, 1);
}

glm::ivec2 window::pixels() {
    const State& s = state();
    if (s.headless) return s.size;
    glm::ivec2 size;
    SDL_GL_GetDrawableSize(s.window, &size.x, &size.y);
    return glm::max(size, 1);
}

void window::resize(const glm::ivec2& size) {
    State& s = state();
    s.size = glm::max(size, 1);
    // A new size drops the chosen resolution, and the pixels below become the new baseline.
    s.resolution = {};
    if (!s.headless) SDL_SetWindowSize(s.window, s.size.x, s.size.y);
    s.firstPixels = pixels();
}

// Unlike `resize`, this keeps the resolution and the baseline, so `screenSize` scales with the
// change.
void window::resizedBySystem(const glm::ivec2& size) { state().size = size; }

void window::setFullScreen(bool fullScreen) {
    const State& s = state();
    if (s.headless || s.isDisplay) return;
    const bool now = (SDL_GetWindowFlags(s.window) & SDL_WINDOW_FULLSCREEN_DESKTOP) != 0;
    if (now != fullScreen) SDL_SetWindowFullscreen(s.window, fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

// Each frame is due one period after the last one was, not after it ended, which makes up for
// small delays. With a period of 10 and the last frame due at 100, a call at 103 gives 110 and
// waits 7. A call at 150 also gives 110, more than a period ago, so the schedule restarts at 150
// without a wait. The wait is never longer than one period.
std::int64_t window::FramePacer::wait(std::int64_t now, std::int64_t period) {
    if (period <= 0) return 0;
    _due = std::min(_due + period, now + period);
    if (_due < now - period) _due = now;
    return std::max<std::int64_t>(_due - now, 0);
}

// The display sets the pace if vertical sync is on, no target is set or the target reaches its
// rate. The pacer's limit is then the rate plus a twentieth, rounded up: 60 gives 60 + 79 / 20 =
// 63. A target of 30 without vertical sync on that display doesn't wait for it and is paced at 30.
window::Pace window::paceFor(const Display& wanted, int displayRate) {
    const int rate = std::max(wanted.targetFrameRate, 0);
    if (displayRate <= 0) return {wanted.verticalSync > 0, rate};
    const bool waits = wanted.verticalSync > 0 || rate == 0 || rate >= displayRate;
    return {waits, waits ? displayRate + (displayRate + 19) / 20 : rate};
}

void window::present() {
    State& s = state();
    if (!s.window) return;
    const Pace pace = paceFor(display(), displayRate());
    // Comes before the swap, so that a changed interval already holds for this frame.
    applyDisplay(pace);
    if (s.headless) {
        // No swap submits the commands here, so they are flushed explicitly.
        glFlush();
    } else if (!minimized()) {
        const glm::ivec2 size = pixels();
        gfx::copyScreenToWindow(size.x, size.y);
        SDL_GL_SwapWindow(s.window);
    }
    // A fixed frame time means that a test is running, so don't wait.
    const int rate = clocks::frameTimeFixed() ? 0 : pace.framesPerSecond;
    // At 60 frames per second the period is 16,666,666 nanoseconds. A minimized window skips the
    // swap but is still paced here, so the loop doesn't spin.
    const std::int64_t wait = s.pace.wait(nanoTicks(), rate > 0 ? 1'000'000'000 / rate : 0);
    if (wait > 0) std::this_thread::sleep_for(std::chrono::nanoseconds(wait));
}

Display& display() {
    static Display the;
    return the;
}

// Multiplies before dividing, as these are integers. A resolution of 1280 by 720 chosen for a
// window of 2560 by 1440 becomes 640 by 720 when the window shrinks to 1280 by 1440.
glm::ivec2 screenSize() {
    const State& s = state();
    if (s.resolution.x <= 0) return window::pixels();
    // The resolution was chosen for the window as it opened. It follows a resize, such as a split screen or
    // an unfolded phone, or the image would be distorted.
    return glm::max(s.resolution * window::pixels() / s.firstPixels, 1);
}

void setResolution(int width, int height, bool fullScreen) {
    // A size that isn't positive changes nothing, not even the full screen mode.
    if (width <= 0 || height <= 0) return;
    state().resolution = {width, height};
    window::setFullScreen(fullScreen);
}

// The desktop's mode, whatever the window's size. The window's pixels stand in for it when there
// is no display, when the window represents one, or when SDL can't tell. An unknown display index
// falls back to the first display.
glm::ivec2 displayModeSize() {
    const State& s = state();
    SDL_DisplayMode mode;
    if (s.headless || s.isDisplay ||
        SDL_GetDesktopDisplayMode(std::max(SDL_GetWindowDisplayIndex(s.window), 0), &mode) != 0)
        return window::pixels();
    return {mode.w, mode.h};
}

bool headless() { return state().headless; }

} // namespace eng
