/*
 * Checks the clock's calendar functions against a fixed instant and time zone, process-wide
 * settings that the fixture's destructor clears.
 */
#include "engine/clock.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

namespace {

using namespace eng;

class Calendar : public ::testing::Test {
protected:
    Calendar() {
        setenv("TZ", "Asia/Ho_Chi_Minh", 1);
        tzset();
    }
    ~Calendar() override {
        clocks::replaceUnixMillis(nullptr);
        unsetenv("TZ");
        tzset();
    }
};

TEST_F(Calendar, LocalAndUtc) {
    clocks::replaceUnixMillis(
        [] { return std::int64_t{1'709'226'305'042}; }); // 29 February 2024, 17:05:05 UTC
    EXPECT_EQ(isoUtcNow(), "2024-02-29T17:05:05.0420000Z");
    const LocalDate now = localNow();
    // The zone is seven hours ahead of UTC, so 17:05 on 29 February is already 00:05 on 1 March, a
    // Friday.
    EXPECT_EQ(now.year * 10000 + now.month * 100 + now.day, 20240301);
    EXPECT_EQ(now.weekday, 5);
    EXPECT_EQ(hourMinute(now), "00:05");
    // Just before the epoch it is still 1969 in UTC, but the local clock already shows 1 January
    // 1970.
    EXPECT_EQ(localDate(-1).year, 1970);
    clocks::replaceUnixMillis(nullptr);
    EXPECT_GT(unixMillis(), 1'709'226'305'042);
}

TEST_F(Calendar, MonthLengths) {
    EXPECT_EQ(daysInMonth(2024, 2), 29);
    EXPECT_EQ(daysInMonth(2023, 2), 28);
    EXPECT_EQ(daysInMonth(1900, 2), 28);
    EXPECT_EQ(daysInMonth(2000, 2), 29);
    EXPECT_EQ(daysInMonth(2024, 4), 30);
    EXPECT_EQ(daysInMonth(2024, 12), 31);
}

} // namespace
