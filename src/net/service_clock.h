#pragma once

#include <cstdint>

/// The service's clock, as far as its messages tell. Times are Unix milliseconds; 0 is unknown.
namespace lumivex {

/// Sets the clock to the time of a message that has just arrived.
void SetServiceTime(std::int64_t now);
/// How long ago that was; 0 when unknown.
float SecondsSinceServiceTime(std::int64_t then);

} // namespace lumivex
