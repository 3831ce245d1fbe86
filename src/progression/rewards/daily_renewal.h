#pragma once

#include "progression/player_clock.h"
#include "progression/player_state.h"

namespace lumivex {

class MissionLog;
class SignInCalendar;

/// What the player gets anew every day: missions, sign-in gifts, salary, stamina, sweeps and the auction's
/// registrations.
class DailyRenewal {
public:
    DailyRenewal(PlayerState& player, MissionLog& missions, SignInCalendar& signIn, const PlayerClock& clock)
        : _player(player), _missions(missions), _signIn(signIn), _clock(clock) {}

    /// The values of a new player.
    void StartToday();
    /// Starts over what belongs to another day; true if it did. Saves nothing.
    bool RenewIfDayChanged();

private:
    void RenewDay();

    PlayerState& _player;
    MissionLog& _missions;
    SignInCalendar& _signIn;
    const PlayerClock& _clock;
};

} // namespace lumivex
