#pragma once

#include "engine/task.h"
#include "progression/outcome.h"

#include <string_view>

namespace lumivex {

class CloudContext;
class ProfileSync;

/// Applies the service's changes to the shop.
class OnlineShop {
public:
    OnlineShop(CloudContext& context, ProfileSync& profile) : _context(context), _profile(profile) {}

    /// Rebuilds the shop catalog and applies the service's discount, overrides and removals to it. True when
    /// all of them were applied.
    eng::Task<bool> FetchAndApplyOnlineShopOverridesAsync();
    /// Reports a purchase that was just made locally. The service charges its saved copy of the wallet, so
    /// the balances in its reply are taken only when that copy lacked nothing but this purchase. Otherwise
    /// the local ones stand, and a save follows.
    eng::Task<Outcome> SyncOnlineChestPurchaseAsync(std::string_view chestCode, int count,
                                                    std::string_view currency);

private:
    CloudContext& _context;
    ProfileSync& _profile;
};

} // namespace lumivex
