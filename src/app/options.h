#pragma once

#include "engine/platform.h"

#include <string>
#include <vector>

namespace lumivex {

/// What the program was started with.
struct Options {
    static constexpr const char* kHelp =
        "Options:\n"
        "  --offscreen          without a display; by itself where there is none\n"
        "  --size 1366x768      of the window or the picture\n"
        "  --frames N           leave after N frames\n"
        "  --picture FILE.png   save the last frame\n"
        "  --data DIR           where the player's own things are kept\n"
        "  --package DIR        built-in resources and archives\n"
        "  --service URL        the cloud service; http://127.0.0.1:8090 by default\n"
        "  --stream-packs       for developers: run from the service's packs in place of the archives\n";

    eng::StartOptions start;
    std::string service; ///< empty leaves the address to the settings
    bool streamPacks = false;
    bool help = false;

    /// What is wrong with them, or an empty text.
    std::string Read(const std::vector<std::string>& arguments);
};

} // namespace lumivex
