#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

/// Arithmetic for money, materials and experience: computed in 64 bits and clamped to the range of a balance.
/// Prices come from live rules and are unbounded, so totals are 64-bit numbers too.
namespace lumivex {

inline void Earn(int& balance, std::int64_t amount) {
    balance = static_cast<int>(std::clamp<std::int64_t>(balance + amount, std::numeric_limits<int>::min(),
                                                        std::numeric_limits<int>::max()));
}

/// Spends the whole amount or nothing. An exact balance succeeds and leaves 0.
inline bool TrySpend(int& balance, std::int64_t amount) {
    if (balance < amount) return false;
    Earn(balance, -amount);
    return true;
}

} // namespace lumivex
