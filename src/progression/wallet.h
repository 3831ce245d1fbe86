#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

/// Sums of money, materials and experience: added in 64 bits, kept within what a balance can hold. Prices
/// come from live rules and may be anything, so totals are 64-bit numbers too.
namespace lumivex {

inline void Earn(int& balance, std::int64_t amount) {
    balance = static_cast<int>(std::clamp<std::int64_t>(balance + amount, std::numeric_limits<int>::min(),
                                                        std::numeric_limits<int>::max()));
}

/// Takes all of it or nothing. Exactly enough succeeds and leaves 0.
inline bool TrySpend(int& balance, std::int64_t amount) {
    if (balance < amount) return false;
    Earn(balance, -amount);
    return true;
}

} // namespace lumivex
