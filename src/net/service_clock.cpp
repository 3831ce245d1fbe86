/*
 * Extrapolates the service's time from its latest message by the local seconds since that arrived.
 */
#include "net/service_clock.h"

#include "engine/clock.h"

#include <algorithm>

namespace lumivex {
namespace {

std::int64_t lastServiceTime = 0;
double arrivedAt = 0; ///< by `eng::realSeconds`

} // namespace

void SetServiceTime(std::int64_t now) {
    // An unknown time keeps the previous estimate.
    if (now <= 0) return;
    lastServiceTime = now;
    arrivedAt = eng::realSeconds();
}

float SecondsSinceServiceTime(std::int64_t then) {
    if (then <= 0 || lastServiceTime == 0) return 0;
    // For `then` 7000 and a last message of 10000 that came 2 s ago: 3 + 2 = 5 s.
    const double betweenMessages = (static_cast<double>(lastServiceTime) - static_cast<double>(then)) / 1000;
    return static_cast<float>(std::max(betweenMessages + eng::realSeconds() - arrivedAt, 0.0));
}

} // namespace lumivex
