#pragma once

#include <glm/glm.hpp>

#include <cstdint>
#include <string>

struct SDL_Window;

/// The system's window with the graphics context in it. Without a display there is only a context; the
/// picture then lives in the renderer's own target.
namespace eng::window {

struct Wish {
    std::string title;
    glm::ivec2 size{0};
    bool offscreen = false;
    bool isDisplay = false; ///< stands for the whole display
};
/// Throws std::runtime_error, with words that help, where nothing can be drawn.
void open(const Wish& wish);
void close();
SDL_Window* handle();
/// The system took the graphics context away and made the present one.
void contextReplaced();
/// For checks: does that, and tells it as the system would.
void loseContext();

/// In the units of the system's own events, and in pixels.
glm::ivec2 size();
glm::ivec2 pixels();
/// Asks for another size; without a display it is simply taken.
void resize(const glm::ivec2& size);
void setFullScreen(bool fullScreen);

/// Shows the finished picture and then waits as the display settings say.
void present();
bool minimized();
/// How long each frame still has to wait for an even frame rate. It makes up for a frame that was a little
/// late, never for a long stop.
class Pace {
public:
    /// All in nanoseconds; a period of 0 never waits.
    std::int64_t wait(std::int64_t now, std::int64_t period);

private:
    std::int64_t _due = 0; ///< the end of the last frame
};

} // namespace eng::window
