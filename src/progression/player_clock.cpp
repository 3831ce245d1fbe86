/*
 * Reckons the time as the service's last answer plus the real seconds since, or by the device's
 * clock before any.
 */
#include "progression/player_clock.h"

namespace lumivex {

std::int64_t PlayerClock::Now() const {
    if (_serviceTime == 0) return eng::unixMillis();
    return _serviceTime + static_cast<std::int64_t>((eng::realSeconds() - _answeredAt) * 1000);
}

void PlayerClock::TakeServiceTime(std::int64_t now) {
    _serviceTime = now > 0 ? now : eng::unixMillis();
    _answeredAt = eng::realSeconds();
}

} // namespace lumivex
