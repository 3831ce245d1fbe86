#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_clock.h"
#include "progression/player_state.h"

#include <array>

namespace lumivex {

/// Numbers of signed days that bring a reward.
inline constexpr std::array<int, 6> CumulativeSignMilestones{2, 4, 7, 11, 16, 22};

/// Signing in once a day.
class SignInCalendar {
public:
    SignInCalendar(PlayerState& player, PlayerChanges& changes, const PlayerClock& clock)
        : _player(player), _changes(changes), _clock(clock) {}

    /// Starts a month, with the last three days marked as signed.
    void InitializeMonth();
    /// The day's reward, or its VIP gift, which signs the day too.
    Outcome TryClaimDailyCalendarSign(bool vipExtra);
    Outcome TryClaimCumulativeSignReward(int milestoneDays);
    /// The avatar card for 22 days; 0 if the hero has it already, who then gets its price in stars.
    int NewRareCardSid() const;

private:
    int SignedDays() const;
    void SignToday(int day);

    PlayerState& _player;
    PlayerChanges& _changes;
    const PlayerClock& _clock;
};

} // namespace lumivex
