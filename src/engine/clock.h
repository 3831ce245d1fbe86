#pragma once

#include <cstdint>
#include <functional>
#include <string>

/// All clocks. Game rules read time only from here, so that tests can control it.
namespace eng {

// Frame times are not clamped; callers apply their own limit.
float deltaTime(); ///< scaled by the time scale
float unscaledDeltaTime();
double gameTime(); ///< scaled, since the start
/// Seconds since start-up. While the frame time is fixed, only frames advance it.
double realSeconds();
int frameNumber();
float timeScale();
void setTimeScale(float scale);

std::int64_t unixMillis(); ///< UTC
/// ISO 8601 in UTC with seven decimals and "Z".
std::string isoUtcNow();

struct LocalDate {
    int year = 1970, month = 1, day = 1;
    int weekday = 4; ///< 0 is Sunday
    int hour = 0, minute = 0, second = 0;
};
LocalDate localNow();
LocalDate localDate(std::int64_t unixMillis);
int daysInMonth(int year, int month);
/// "HH:mm"
std::string hourMinute(const LocalDate& when);

/// High-resolution and monotonic, for measurements.
std::int64_t nanoTicks();
/// Wraps around.
std::int32_t milliTicks();

/// For tests.
namespace clocks {
/// An empty function restores the real clock.
void replaceUnixMillis(std::function<std::int64_t()> source);
/// Fixes the duration of every frame; 0 restores measured time.
void fixFrameTime(float seconds);
bool frameTimeFixed();
/// Called by `runFrame`.
void beginFrame();
} // namespace clocks

} // namespace eng
