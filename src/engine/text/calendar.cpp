/*
 * Reads the clocks and turns wall time into timestamps and local dates. `unixMillis` and
 * `unixTicks` ask the source set by `replaceUnixMillis` first, so everything derived from them
 * follows it. `nanoTicks` and `milliTicks` read the steady clock and ignore that source.
 */
#include "engine/clock.h"

#include <fmt/format.h>

#include <chrono>
#include <ctime>

namespace eng {
namespace {

using namespace std::chrono;

std::function<std::int64_t()>& replaced() {
    static std::function<std::int64_t()> source;
    return source;
}

/// Tenths of microseconds: the resolution of the services' timestamps.
std::int64_t unixTicks() {
    if (replaced()) return replaced()() * 10'000;
    return duration_cast<nanoseconds>(system_clock::now().time_since_epoch()).count() / 100;
}

} // namespace

std::int64_t unixMillis() {
    if (replaced()) return replaced()();
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

std::string isoUtcNow() {
    constexpr std::int64_t kSecond = 10'000'000;
    const std::int64_t ticks = unixTicks();
    std::int64_t seconds = ticks / kSecond, rest = ticks % kSecond;
    // Division truncates toward zero, so times before 1970 leave a negative rest. For -1 tick, 0
    // and -1 become second -1 and rest 9,999,999, which prints as 23:59:59.9999999.
    if (rest < 0) {
        rest += kSecond;
        --seconds;
    }
    const auto time = static_cast<std::time_t>(seconds);
    std::tm utc{};
    gmtime_r(&time, &utc);
    return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}Z", utc.tm_year + 1900, utc.tm_mon + 1,
                       utc.tm_mday, utc.tm_hour, utc.tm_min, utc.tm_sec, rest);
}

LocalDate localNow() { return localDate(unixMillis()); }

LocalDate localDate(std::int64_t unixMillis) {
    // Rounds down, so -1 ms belongs to second -1 and not to 0.
    const auto time = static_cast<std::time_t>(floor<seconds>(milliseconds(unixMillis)).count());
    std::tm local{};
    localtime_r(&time, &local);
    return {local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_wday,
            local.tm_hour,        local.tm_min,     local.tm_sec};
}

int daysInMonth(int year, int month) {
    // 2000 and 2024 give 29, 1900 gives 28.
    if (month == 2) return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0) ? 29 : 28;
    return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

std::string hourMinute(const LocalDate& when) { return fmt::format("{:02}:{:02}", when.hour, when.minute); }

std::int64_t nanoTicks() {
    return duration_cast<nanoseconds>(steady_clock::now().time_since_epoch()).count();
}

std::int32_t milliTicks() {
    // Keeps the low 32 bits, so the value turns negative after about 24.9 days and wraps around.
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(nanoTicks() / 1'000'000));
}

// An empty function brings back the system clock. Nothing locks the source, so don't replace it
// while another thread reads the time.
void clocks::replaceUnixMillis(std::function<std::int64_t()> source) { replaced() = std::move(source); }

} // namespace eng
