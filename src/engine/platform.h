#pragma once

#include "engine/space.h"

#include <functional>
#include <string>

/// The program and the device it runs on.
namespace eng {

struct Picture;

struct StartOptions {
    std::string title = "Lumivex";
    int width = 1366, height = 768;
    bool offscreen = false; ///< no window; by itself where there is no display
    /// The window keeps its size and stands for the whole display.
    bool windowIsDisplay = false;
    std::string dataFolder; ///< empty takes the user's own
    std::string packageFolder;
    int frames = 0;      ///< leave after so many; 0 runs until the window closes
    std::string picture; ///< a PNG of the last frame
};

/// Brings the platform up, runs `boot` once, then frames until `quit`. Returns the exit code.
int run(const StartOptions& options, const std::function<void()>& boot);
/// The same without the loop, for checks: they call `runFrame` themselves. A second call changes folders and
/// size.
void startPlatform(const StartOptions& options);
void stopPlatform();

/// Leaves after the present frame; the first call counts.
void quit(int code = 0);
/// The last finished frame.
Picture screenPicture();
/// The same as a PNG. False when it can't be written.
bool savePicture(const std::string& file);
/// True from the start. Set it to false while nobody looks: where neither a display nor a graphics chip is
/// there, frames then cost a quarter, with plain edges.
void expectPictures(bool expected);

struct Device {
    int memoryMegabytes = 0, graphicsMegabytes = 0; ///< 0 is unknown
    int processors = 1;
};
const Device& device();

/// In pixels from the bottom left; the whole screen unless a check or a player says otherwise.
Rect safeArea();
void setSafeArea(const Rect& area);
void resetSafeArea();

} // namespace eng
