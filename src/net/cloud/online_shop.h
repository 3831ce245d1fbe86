#pragma once

#include "engine/task.h"
#include "progression/outcome.h"

#include <string_view>

namespace lumivex {

class CloudContext;

/// Applies the service's changes to the shop.
class OnlineShop {
public:
    explicit OnlineShop(CloudContext& context) : _context(context) {}

    /// Rebuilds the shop catalog and applies the service's discount, overrides and removals to it. True when
    /// all of them were applied.
    eng::Task<bool> FetchAndApplyOnlineShopOverridesAsync();
    /// Reports a purchase that was already made locally, and takes the balances that the service answers.
    eng::Task<Outcome> SyncOnlineChestPurchaseAsync(std::string_view chestCode, int count,
                                                    std::string_view currency);

private:
    CloudContext& _context;
};

} // namespace lumivex
