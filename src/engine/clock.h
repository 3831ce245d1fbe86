#pragma once

#include <cstdint>
#include <functional>
#include <string>

/// All clocks. Rules of the game ask only here, so that a check can set any of them.
namespace eng {

// Frame times are raw; who needs a limit sets one.
float deltaTime(); ///< scaled by the time scale
float unscaledDeltaTime();
double gameTime(); ///< scaled, since the start
/// Since the start. While the frame time is fixed, only frames move it on.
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

/// Fine and monotonic, for measuring.
std::int64_t nanoTicks();
/// Wraps.
std::int32_t milliTicks();

/// For checks.
namespace clocks {
/// An empty function returns to the real clock.
void replaceUnixMillis(std::function<std::int64_t()> source);
/// Every frame takes this long; 0 returns to measuring.
void fixFrameTime(float seconds);
bool frameTimeFixed();
/// Called by the frame.
void beginFrame();
} // namespace clocks

} // namespace eng
