#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

class Arsenal;

inline constexpr int kAuctionRegistrationsPerDay = 10;

std::string FormatAuctionTimeLeft(int minutesLeft);

struct BuyoutOutcome : Outcome {
    WeaponRef WonWeapon;
};

/// Local auctions of weapons for stamps; a signed-in player's auctions run on the service. Also exchanges
/// gold and stamps, which is always local.
class AuctionHouse {
public:
    AuctionHouse(PlayerState& player, PlayerChanges& changes, Arsenal& arsenal)
        : _player(player), _changes(changes), _arsenal(arsenal) {}

    void InitializeAuctionListingsDefaults();
    int DailyAuctionRegisterRemaining() const { return _player._dailyAuctionRegisterRemaining; }

    /// A bid that reaches the buy-out price buys the weapon.
    Outcome TryPlaceAuctionBid(int lotId, int bidTem, std::string_view bidderName);
    BuyoutOutcome TryBuyoutAuctionListing(int lotId);
    Outcome TryRegisterWeaponForAuction(std::string_view weaponInstanceId, int startPriceTem,
                                        int buyoutPriceTem, int durationHours);
    Outcome TryCancelOwnAuctionListing(int lotId);
    /// 10,000 gold for 100 stamps, both ways.
    Outcome TryExchangeTemAndGold(bool buyTemWithGold, int unitMultiplier);

private:
    PlayerState& _player;
    PlayerChanges& _changes;
    Arsenal& _arsenal;
};

} // namespace lumivex
