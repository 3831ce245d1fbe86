/*
 * Formats the system time plus the advanced offset as text, cut to whole seconds: 1999 ms past the
 * epoch is divided by 1000 and prints as second 1.
 */
#include "tools/local_service/clock.h"

#include <fmt/chrono.h>

#include <chrono>

namespace local_service {

std::int64_t Clock::Now() const {
    const auto sinceEpoch = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(sinceEpoch).count() + _offset;
}

std::string Clock::NowText() const {
    return fmt::format("{:%FT%TZ}", fmt::gmtime(static_cast<std::time_t>(Now() / 1000)));
}

std::string Clock::NowHeader() const {
    return fmt::format("{:%a, %d %b %Y %T GMT}", fmt::gmtime(static_cast<std::time_t>(Now() / 1000)));
}

} // namespace local_service
