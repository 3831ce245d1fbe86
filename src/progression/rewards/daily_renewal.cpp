/*
 * Resets what the player may do once a day, at startup and again when the local date changes while
 * the game runs. Dates are handled as day numbers, so comparing two days is plain integer
 * arithmetic. A change of month also restarts the sign-in count and its calendar.
 */
#include "progression/rewards/daily_renewal.h"

#include "progression/growth/boss_mastery.h"
#include "progression/growth/mission_log.h"
#include "progression/rewards/sign_in_calendar.h"
#include "progression/social/auction_house.h"
#include "progression/social/guild_records.h"

#include <chrono>

namespace lumivex {
namespace {

using std::chrono::year_month_day;

year_month_day DateOf(int localDay) {
    return year_month_day(std::chrono::sys_days(std::chrono::days(localDay)));
}

// The year is compared too, so the same month a year later counts as another one.
bool InSameMonth(int a, int b) {
    const year_month_day first = DateOf(a), second = DateOf(b);
    return first.year() == second.year() && first.month() == second.month();
}

/// In days since 1970-01-01.
int DayNumberOf(const eng::LocalDate& day) {
    const year_month_day date(std::chrono::year(day.year),
                              std::chrono::month(static_cast<unsigned>(day.month)),
                              std::chrono::day(static_cast<unsigned>(day.day)));
    return static_cast<int>(std::chrono::sys_days(date).time_since_epoch().count());
}

} // namespace

// Renews without comparing to an earlier day and does not touch the count of signed days.
void DailyRenewal::StartToday() {
    _player.LocalDay = DayNumberOf(_clock.Today());
    _signIn.InitializeMonth();
    RenewDay();
}

bool DailyRenewal::RenewIfDayChanged() {
    if (!_clock.IsReliable()) return false;
    // The previous day is copied here because the field is overwritten before the months are
    // compared.
    const int today = DayNumberOf(_clock.Today()), last = _player.LocalDay;
    // Up to two days back is another time zone, and that day's gifts were taken there. More is a clock that
    // was wrong.
    constexpr int kDaysBetweenZones = 2;
    // With 20000 as the last day, 19998 to 20000 renew nothing, while 20001 and 19997 both do.
    if (today <= last && today >= last - kDaysBetweenZones) return false;
    _player.LocalDay = today;
    if (!InSameMonth(today, last)) {
        _player.SignedDaysCount = 0;
        _signIn.InitializeMonth();
    }
    RenewDay();
    return true;
}

// Expects the day, and the calendar after a change of month, to be set already.
void DailyRenewal::RenewDay() {
    _player.SignedToday = _player.VipSignedToday = _player.ClaimedRankSalaryToday = false;
    _player.ParkNpcDailyGiftClaimed = false;
    _player.Guild->CheckedInToday = false;
    _player.ExpeditionStamina = MaxExpeditionStamina;
    _player.ExpeditionDailySweepsUsed = 0;
    _player._dailyAuctionRegisterRemaining = kAuctionRegistrationsPerDay;
    _missions.InitializeMissions();
}

} // namespace lumivex
