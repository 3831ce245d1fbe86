/*
 * Turns the command line into start options, one argument at a time. Flags are stored at once,
 * while other options take the next argument as their value. Reading stops at the first fault, and
 * its message is the result; options before it are already stored.
 */
#include "app/options.h"

#include "net/net_settings.h"

#include <charconv>

namespace lumivex {
namespace {

/// Parses the whole string as a number from 1 to `maximum`.
bool ReadCount(std::string_view text, int maximum, int& count) {
    // Parsing stops at the first character that is no digit, so comparing the end refuses "60fps".
    // A number too large for an int gives an error.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), count);
    return error == std::errc() && end == text.data() + text.size() && count >= 1 && count <= maximum;
}

// "1366x768" splits into 1366 and 768. "x768" fails on its empty width, and "1x2x3" because "2x3"
// is not wholly a number.
bool ReadSize(std::string_view text, int& width, int& height) {
    constexpr int kMaxSide = 8192;
    const std::size_t cross = text.find('x');
    return cross != std::string_view::npos && ReadCount(text.substr(0, cross), kMaxSide, width) &&
           ReadCount(text.substr(cross + 1), kMaxSide, height);
}

} // namespace

std::string Options::Read(const std::vector<std::string>& arguments) {
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& name = arguments[i];
        if (name == "--help") {
            help = true;
            continue;
        }
        if (name == "--offscreen") {
            start.offscreen = true;
            continue;
        }
        if (name == "--stream-packs") {
            streamPacks = true;
            continue;
        }
        // Options that take plain text share one path through this pointer; null leaves the two
        // numeric options or an unknown name.
        std::string* text = name == "--picture"   ? &start.picture
                            : name == "--data"    ? &start.dataFolder
                            : name == "--package" ? &start.packageFolder
                            : name == "--service" ? &service
                                                  : nullptr;
        if (!text && name != "--size" && name != "--frames") return name + " is no option.";
        // This moves on to the value, which is taken whatever it looks like: "--data --help" names
        // a folder "--help".
        if (++i == arguments.size()) return name + " needs a value.";
        const std::string& value = arguments[i];
        if (text) {
            *text = value;
            // A temporary settings object only tests the address; the text itself is kept and
            // applied later, once the packaged settings are loaded.
            if (text == &service && !NetSettings().SetServiceUrl(value))
                return "--service needs an http or https address without a path.";
        } else if (name == "--frames") {
            if (!ReadCount(value, 1'000'000'000, start.frames)) return "--frames needs a number from 1.";
        } else {
            if (!ReadSize(value, start.width, start.height))
                return "--size needs width and height, for example 1366x768.";
            start.windowIsDisplay = true;
        }
    }
    return {};
}

} // namespace lumivex
