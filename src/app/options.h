#pragma once

#include "engine/platform.h"

#include <string>
#include <vector>

namespace lumivex {

/// The command-line options.
struct Options {
    /// `./run` reads these lines too.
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
    std::string service; ///< if empty, the address comes from the settings
    bool streamPacks = false;
    bool help = false;

    /// Returns an error message, or an empty string on success.
    std::string Read(const std::vector<std::string>& arguments);
};

} // namespace lumivex
