#pragma once

#include "net/cloud/cloud_records.h"

#include <optional>
#include <string>
#include <string_view>

/// Writes what the service sends into the player's state. Callers hold an `ApplyingScope` meanwhile.
namespace lumivex {

class LumivexGameSystems;
struct WonWeapon;

int ClampRefit(int refitLevel);
/// 4 for a missing grade, else 2 to 5.
int GiftGrade(int grade);

/// False when a save of this profile would lose a class.
bool IsWellFormed(const CloudProfileDto& profile);
/// Whether an older client has saved it last, which counted chests by their places in the catalog.
bool LacksChestCodes(const CloudProfileDto& profile);
/// Replaces everything that belongs to an account with this account's. Own cards and bag pages of a device
/// where nobody has signed in yet are added to it. Throws eng::JsonError, before anything is changed, when
/// the envelope is malformed.
void ImportCloudProfile(LumivexGameSystems& systems, const CloudProfileDto& profile,
                        const std::string& username);
/// Loads the class that the profile names, or the first one that has a character, and takes the rank
/// unless it belongs to another class.
void LoadCloudProfileClass(LumivexGameSystems& systems, const CloudProfileDto& profile);
/// The wallet and chest keys as they are, the VIP level and the rank within their ranges. The rank is that of
/// `rankOcc`.
void TakeServerBalances(LumivexGameSystems& systems, const CloudBalances& balances, Occupation rankOcc);

/// True when the change has to be saved back to the service.
bool ApplyGmDelta(LumivexGameSystems& systems, const CloudGmDeltaDto& delta);

struct RewardItems {
    std::string weaponRes;
    std::string weaponName;
    int weaponGrade = 0;
    int weaponRefit = 0;
    std::string wingRes;
    std::string ringRes;
};
/// The weapon of an auction's lot, without its mastery. Old lots lack a number and get the given one.
WonWeapon WeaponOfLot(const CloudAuctionListingDto& lot, int sidOfOldLots);
/// Gives the active player a weapon that was bought at auction.
void GiveBoughtWeapon(LumivexGameSystems& systems, const CloudAuctionListingDto& lot);
/// Grants each of the three that is not blank, then persists the profile.
void GrantRewardItemIntoInventory(LumivexGameSystems& systems, const RewardItems& items);
void ApplyClaimedRewardToSystems(LumivexGameSystems& systems, const CloudRewardDto& reward);
std::string FormatRewardSummary(std::string_view prefix, const std::optional<CloudRewardDto>& reward);

/// Replaces the local mail list.
void SyncCloudMailsToSystems(LumivexGameSystems& systems, const CloudMailList& cloudMails);

} // namespace lumivex
