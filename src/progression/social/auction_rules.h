#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

/// The auction house's prices. The client and the local service both use them.
namespace lumivex {

/// Of a lot, in stamps.
inline constexpr int kMinAuctionPrice = 50;

/// The gold that listing a weapon for so long costs.
constexpr int AuctionListingFee(int hours) { return hours < 12 ? 500 : hours < 24 ? 1000 : 2000; }

/// The lowest bid that beats a standing one: 5 % above it, and at least one more.
inline std::int64_t LowestHigherBid(int standing) {
    // In single precision 100 x 1.05 is just below 105; in double precision it would round up to 106.
    const auto raised = static_cast<std::int64_t>(std::ceil(static_cast<float>(standing) * 1.05f));
    return std::max(raised, std::int64_t{standing} + 1);
}

} // namespace lumivex
