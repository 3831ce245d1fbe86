#pragma once

#include "progression/player_state.h"

namespace lumivex {

class MissionLog;
class SignInCalendar;

/// Today by the device's calendar, in days since 1970-01-01.
int LocalDayNow();

/// What the player gets anew every day: missions, sign-in gifts, salary, stamina, sweeps and the auction's
/// registrations.
class DailyRenewal {
public:
    DailyRenewal(PlayerState& player, MissionLog& missions, SignInCalendar& signIn)
        : _player(player), _missions(missions), _signIn(signIn) {}

    /// The values of a new player.
    void StartToday();
    /// Starts over what belongs to another day; true if it did. Saves nothing.
    bool RenewIfDayChanged();

private:
    void RenewDay();

    PlayerState& _player;
    MissionLog& _missions;
    SignInCalendar& _signIn;
};

} // namespace lumivex
