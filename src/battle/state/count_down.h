#pragma once

#include <algorithm>

namespace lumivex {

/// Lowers a running timer, not below 0. True in the step in which it runs out.
inline bool CountDown(float& timer, float dt) {
    if (timer <= 0) return false;
    timer = std::max(timer - dt, 0.0f);
    return timer <= 0;
}

} // namespace lumivex
