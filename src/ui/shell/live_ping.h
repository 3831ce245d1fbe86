#pragma once

#include <algorithm>

namespace lumivex {

/// The ping to show for a measured one, in milliseconds; 0 or less means not measured yet.
constexpr int ShownPingMs(int measuredMs) { return measuredMs <= 0 ? 22 : std::clamp(measuredMs, 4, 999); }

/// The same for the cloud client's last measurement.
int ResolveLiveNetworkPingMs();

} // namespace lumivex
