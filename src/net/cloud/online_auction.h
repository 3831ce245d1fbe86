#pragma once

#include "engine/task.h"
#include "progression/outcome.h"
#include "progression/weapons/owned_weapon.h"

#include <optional>
#include <string>
#include <vector>

namespace lumivex {

class CloudContext;
class LumivexGameSystems;
class ProfileSync;
struct CloudAuctionListingDto;

/// Replaces the player state's `AuctionListings` with the service's table.
void SyncAuctionListingsToSystems(LumivexGameSystems& systems,
                                  const std::vector<CloudAuctionListingDto>& rows);

/// The auction house at the service. While signed out, the four trading calls use the local rules. Messages
/// are ready to show.
class OnlineAuction {
public:
    OnlineAuction(CloudContext& context, ProfileSync& profile) : _context(context), _profile(profile) {}

    eng::Task<bool> FetchOnlineAuctionListingsAsync();
    eng::Task<Outcome> CreateOnlineAuctionListingAsync(WeaponRef wpn, int startTem, int buyoutTem,
                                                       int durationHours);
    /// A bid that reaches the buy-out price buys the weapon. Without a name the account's is sent.
    eng::Task<Outcome> BidOnlineAuctionListingAsync(int lotId, int bidTem,
                                                    std::optional<std::string> bidderName);
    eng::Task<Outcome> BuyoutOnlineAuctionListingAsync(int lotId);
    eng::Task<Outcome> CancelOnlineAuctionListingAsync(int lotId);

private:
    enum class Take { Buyout, Cancel };
    eng::Task<Outcome> TakeWeapon(Take take, int lotId);

    CloudContext& _context;
    ProfileSync& _profile;
};

} // namespace lumivex
