#pragma once

#include <glm/glm.hpp>

#include <cstdint>
#include <string>

struct SDL_Window;
namespace eng {
struct Display;
}

/// The system's window and its graphics context. Without a display there is only a context; the image then
/// stays in the renderer's own target.
namespace eng::window {

struct Request {
    std::string title;
    glm::ivec2 size{0};
    bool offscreen = false;
    bool isDisplay = false; ///< represents the whole display
};
/// Throws std::runtime_error with a helpful message if rendering is unavailable.
void open(const Request& request);
void close();
SDL_Window* handle();
/// Call when the system has replaced a lost graphics context with the current one.
void contextReplaced();
/// For tests: simulates a context loss and reports it as the system would.
void loseContext();

/// In the units of the system's own events, and in pixels.
glm::ivec2 size();
glm::ivec2 pixels();
/// Requests a new size; without a display it is applied directly.
void resize(const glm::ivec2& size);
/// For tests without a display: the system gives the window another size, as it does for a split screen.
void resizedBySystem(const glm::ivec2& size);
void setFullScreen(bool fullScreen);

/// Presents the finished frame, then waits according to the display settings.
void present();
bool minimized();

/// How frames are timed: at the display's refreshes, or by the pacer.
struct Pace {
    bool waitForDisplay = false;
    /// The pacer's limit; 0 is none. While the display is waited for, it is a little above the display's
    /// rate: some drivers accept that request and don't wait.
    int framesPerSecond = 0;
    bool operator==(const Pace&) const = default;
};
/// Frames beyond the display's rate would never be seen. If the rate is unknown (0), the settings hold as
/// they are.
Pace paceFor(const Display& wanted, int displayRate);

/// Frame pacing: computes how long each frame must wait for a steady frame rate. It compensates for a
/// slightly late frame, but never for a long stall.
class FramePacer {
public:
    /// All in nanoseconds; a period of 0 never waits.
    std::int64_t wait(std::int64_t now, std::int64_t period);

private:
    std::int64_t _due = 0; ///< the end of the last frame
};

} // namespace eng::window
