#pragma once

#include "engine/space.h"

#include <functional>
#include <string>

/// The program and the device it runs on.
namespace eng {

struct Bitmap;

struct StartOptions {
    std::string title = "Lumivex";
    int width = 1366, height = 768;
    bool offscreen = false; ///< No window; automatic when there is no display.
    /// The window keeps its size and is treated as the whole display.
    bool windowIsDisplay = false;
    std::string dataFolder; ///< Empty selects the user's default folder.
    std::string packageFolder;
    int frames = 0;      ///< Exit after this many frames; 0 runs until the window closes.
    std::string picture; ///< a PNG of the last frame
};

/// Initializes the platform, runs `boot` once, then runs frames until `quit`. Returns the exit code.
int run(const StartOptions& options, const std::function<void()>& boot);
/// The same without the main loop, for tests, which call `runFrame` themselves. A second call changes the
/// folders and the size.
void startPlatform(const StartOptions& options);
void stopPlatform();

/// Exits after the current frame; the first call sets the exit code.
void quit(int code = 0);
/// The last finished frame.
Bitmap screenshot();
/// The same as a PNG. False when it can't be written.
bool saveScreenshot(const std::string& file);
/// True by default. Set it to false while no frame will be read back: without a display or a GPU, frames are
/// then rendered without MSAA at a quarter of the cost.
void expectScreenshots(bool expected);

struct Device {
    int memoryMegabytes = 0, graphicsMegabytes = 0; ///< 0 is unknown
    int processors = 1;
};
const Device& device();

/// In pixels from the bottom left; the whole screen unless overridden.
Rect safeArea();
void setSafeArea(const Rect& area);
void resetSafeArea();

} // namespace eng
