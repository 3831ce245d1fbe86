#pragma once

#include "progression/weapons/owned_weapon.h"

#include <string>

namespace lumivex {

struct PcAuctionListing {
    int LotId = 0;
    int Sid = 0;
    std::string Resource;
    std::string DisplayName;
    int Subtype = 0;
    int OccupationMask = 0;
    int Grade = 4;
    int RefitLevel = 10;
    int FusionAttrType = -1;
    float FusionAttrValue = 0;
    std::string SellerName;
    bool IsOwnListing = false;
    int CurrentBidTem = 0; ///< the start price until someone bids
    int BuyoutTem = 0;
    std::string HighestBidder;
    bool LocalIsHighestBidder = false;
    int MinutesLeft = 720; ///< 0 when it has run out
    int BidCount = 0;
    WeaponRef OwnWeapon; ///< what an own listing of the local auction gives back
};

} // namespace lumivex
