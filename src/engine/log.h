#pragma once

#include <fmt/format.h>

#include <string_view>

/// The log. Lines begin with the tag of their channel: "[PDE] ", "[Data] ", "[Battle] ". Never log a
/// password, a token or a URL's query.
namespace eng {

enum class LogLevel { Info, Warning, Error };
void writeLog(LogLevel level, std::string_view line);

template <class... Args> void logInfo(fmt::format_string<Args...> pattern, Args&&... args) {
    writeLog(LogLevel::Info, fmt::format(pattern, std::forward<Args>(args)...));
}
template <class... Args> void logWarning(fmt::format_string<Args...> pattern, Args&&... args) {
    writeLog(LogLevel::Warning, fmt::format(pattern, std::forward<Args>(args)...));
}
template <class... Args> void logError(fmt::format_string<Args...> pattern, Args&&... args) {
    writeLog(LogLevel::Error, fmt::format(pattern, std::forward<Args>(args)...));
}

/// Collects the lines written during its lifetime, for tests.
class LogCapture {
public:
    LogCapture();
    ~LogCapture();
    LogCapture(const LogCapture&) = delete;
    LogCapture& operator=(const LogCapture&) = delete;
    const std::string& text() const { return _text; }
    bool contains(std::string_view part) const { return _text.find(part) != std::string::npos; }

private:
    friend void writeLog(LogLevel, std::string_view);
    std::string _text;
    LogCapture* _outer;
};

} // namespace eng
