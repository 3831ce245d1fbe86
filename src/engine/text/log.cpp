/*
 * Writes log lines to stderr through one spdlog logger and copies them into every active
 * `LogCapture`. The captures form a linked list from the innermost outwards, guarded by one mutex.
 */
#include "engine/log.h"

#include "engine/assert.h"

#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

#include <mutex>

namespace eng {
namespace {

std::mutex captureLock;
LogCapture* innermost = nullptr;

spdlog::logger& logger() {
    // Never destroyed: background threads may still write during exit.
    static auto* const made = [] {
        auto* made = new spdlog::logger("game", std::make_shared<spdlog::sinks::stderr_color_sink_mt>());
        made->set_pattern("%^%v%$");
        made->flush_on(spdlog::level::info);
        return made;
    }();
    return *made;
}

} // namespace

void writeLog(LogLevel level, std::string_view line) {
    {
        // Held only while the captures are filled, not during the output.
        const std::lock_guard lock(captureLock);
        for (LogCapture* capture = innermost; capture; capture = capture->_outer)
            capture->_text.append(line).append("\n");
    }
    logger().log(level == LogLevel::Error     ? spdlog::level::err
                 : level == LogLevel::Warning ? spdlog::level::warn
                                              : spdlog::level::info,
                 spdlog::string_view_t(line.data(), line.size()));
}

bool detail::assertionFailed(const char* condition, const char* file, int line) {
    const std::string_view path = file;
    // Without a slash, `rfind` gives `npos`, and adding 1 wraps to 0, which keeps the whole path.
    logError("[Engine] Assertion failed: {} ({}:{})", condition, path.substr(path.rfind('/') + 1), line);
    return false;
}

LogCapture::LogCapture() {
    const std::lock_guard lock(captureLock);
    _outer = innermost;
    innermost = this;
}

LogCapture::~LogCapture() {
    const std::lock_guard lock(captureLock);
    // Captures must end in the reverse order of their creation, as this restores the outer one
    // unchecked.
    innermost = _outer;
}

} // namespace eng
