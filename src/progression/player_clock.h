#pragma once

#include "engine/clock.h"
#include "progression/player_state.h"

#include <cstdint>

namespace lumivex {

/// The time by which daily gifts come and timed wings go. It is the service's once the player has signed in,
/// so a wrong clock on the device neither gives nor takes anything.
class PlayerClock {
public:
    explicit PlayerClock(const PlayerState& player) : _player(player) {}

    /// Unix milliseconds.
    std::int64_t Now() const;
    /// In the device's time zone.
    eng::LocalDate Today() const { return eng::localDate(Now()); }
    /// False from the start until the sign-in, if the state belongs to an account. Nothing may expire or be
    /// renewed then.
    bool IsReliable() const { return _serviceTime > 0 || _player.OwnerAccount.empty(); }

    /// As an answer to the signed-in player has it. Time then goes on by itself, but for the device's sleep.
    /// 0 stands for a service that doesn't tell: the device's clock counts.
    void TakeServiceTime(std::int64_t now);

private:
    const PlayerState& _player;
    std::int64_t _serviceTime = 0; ///< of the last answer
    double _answeredAt = 0;        ///< by `eng::realSeconds`
};

} // namespace lumivex
