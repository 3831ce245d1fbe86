/*
 * Plain records whose fields are listed once more in ENG_RECORD, which lets the JSON code walk
 * them by name. The field names are the keys that clients see, so renaming one changes the
 * protocol. ProfileSummary is also stored as JSON in the database, and leaderboard rows are
 * derived from it, while Listing is nested in Mail and Reward.
 */
#pragma once

#include "content/occupation.h"
#include "engine/record.h"

#include <cstdint>
#include <string>
#include <vector>

/// The records of the HTTP API. They are declared apart from the game's, so that a misspelt key on either
/// side shows in a test. Those of the sockets are the game's: `net/lobby_protocol.h` and
/// `net/room_protocol.h`.
namespace local_service {

struct ServerConfig {
    bool maintenanceMode = false;
    std::string maintenanceMessage, announcementBanner;
    // The multipliers start at 1, the factor that changes nothing.
    float goldMultiplier = 1, expMultiplier = 1, enhanceRateMultiplier = 1, chestRareRateMultiplier = 1;
    int shopDiscountPercent = 0;
    bool autoBotFillEnabled = true;
    int defaultRoomBotCount = 6;
    bool christmasTheme = true;
};
ENG_RECORD(ServerConfig, maintenanceMode, maintenanceMessage, announcementBanner, goldMultiplier,
           expMultiplier, enhanceRateMultiplier, chestRareRateMultiplier, shopDiscountPercent,
           autoBotFillEnabled, defaultRoomBotCount, christmasTheme)

struct Materials {
    int steel = 0, composite = 0, luck = 0, trans = 0, abrasive = 0, lock = 0, unbind = 0, drill = 0,
        commonBook = 0;
};
ENG_RECORD(Materials, steel, composite, luck, trans, abrasive, lock, unbind, drill, commonBook)

struct WeaponSummary {
    // Leaderboard rows take over at most three of these from a profile, with both texts cleaned.
    std::string res, name;
    int refit = 0, grade = 0;
};
ENG_RECORD(WeaponSummary, res, name, refit, grade)

/// A saved profile without its two long texts. The start values are those of a new account.
struct ProfileSummary {
    // These values also fill in for keys that a save lacks: a record with only a gold of 100 is
    // stored with 100 gold and 12500 tem. Accounts without a saved row read them directly, so
    // changing them changes those accounts too.
    int gold = 250000, tem = 12500, stars = 18000, medals = 3600, vipLevel = 1, vipDays = 30, chestKeys = 0;
    std::vector<int> chests;
    Materials materials;
    int activeOcc = 0;
    // An empty guild name means no guild; the lobby's guild chat compares these names.
    std::string charName, guildName;
    // The rank goes out as rankTier in a RankRow. The other four are the scores that the
    // leaderboards sort by.
    int militaryRank = 0, battleForce = 0, honorPoints = 0, expeditionScore = 0, guildContrib = 0;
    int gender = 0, formIdx = 0, cardIdx = 0;
    std::vector<WeaponSummary> weaponsSummary;
};
// A field added to the struct has to be added here too, or the JSON code does not see it.
ENG_RECORD(ProfileSummary, gold, tem, stars, medals, vipLevel, vipDays, chestKeys, chests, materials,
           activeOcc, charName, guildName, militaryRank, battleForce, honorPoints, expeditionScore,
           guildContrib, gender, formIdx, cardIdx, weaponsSummary)

struct RankRow {
    // Stays 0 until Leaderboard has sorted its rows, then counts from 1.
    int rank = 0;
    std::string username, playerName;
    int occupation = 0, gender = 0, formIdx = 0, cardIdx = 0;
    std::string guildName;
    // Leaderboard picks one of the last four by category through pointers to members.
    int rankTier = 0, vipLevel = 0, battleForce = 0, honorPoints = 0, expeditionScore = 0, guildContrib = 0;
    std::vector<WeaponSummary> weapons;
};
ENG_RECORD(RankRow, rank, username, playerName, occupation, gender, formIdx, cardIdx, guildName, rankTier,
           vipLevel, battleForce, honorPoints, expeditionScore, guildContrib, weapons)

struct Attachment {
    std::string kind;
    int sid = 0;
    std::string resource, name;
    // The quantity starts at 1, so an attachment that sets none stands for a single item.
    int grade = 0, quantity = 1, refitLevel = 0, targetOccupation = -1;
};
ENG_RECORD(Attachment, kind, sid, resource, name, grade, quantity, refitLevel, targetOccupation)

struct Listing {
    // LastReplies reads listings back from kept replies to return a weapon after a buyout or a
    // cancelled sale, so what the weapon needs has to survive the trip through JSON.
    int lotId = 0, sid = 0;
    std::string resource, displayName;
    int subtype = 0, occupationMask = 0, grade = 0, refitLevel = 0, fusionAttrType = -1;
    float fusionAttrValue = 0;
    std::string sellerName, sellerUsername;
    bool isOwnListing = false;
    int currentBidTem = 0, buyoutTem = 0;
    std::string highestBidder;
    bool localIsHighestBidder = false;
    int minutesLeft = 0, bidCount = 0;
    std::string weaponJson; ///< the seller's own record of the weapon, for him only
};
ENG_RECORD(Listing, lotId, sid, resource, displayName, subtype, occupationMask, grade, refitLevel,
           fusionAttrType, fusionAttrValue, sellerName, sellerUsername, isOwnListing, currentBidTem,
           buyoutTem, highestBidder, localIsHighestBidder, minutesLeft, bidCount, weaponJson)

struct Mail {
    int id = 0;
    std::string sender, title, body;
    int giftGold = 0, giftTem = 0, giftStars = 0, giftKeys = 0, giftVip = 0;
    std::string giftWeaponRes, giftWeaponName;
    int giftWeaponGrade = 0, giftWeaponRefit = 0;
    Listing wonWeapon; ///< describes that weapon in full, if it was bought
    std::string giftWingRes, giftRingRes;
    std::vector<Attachment> giftItems;
    bool claimed = false;
    std::string createdAt;
};
ENG_RECORD(Mail, id, sender, title, body, giftGold, giftTem, giftStars, giftKeys, giftVip, giftWeaponRes,
           giftWeaponName, giftWeaponGrade, giftWeaponRefit, wonWeapon, giftWingRes, giftRingRes, giftItems,
           claimed, createdAt)

struct Reward {
    // Carries much the same gifts as Mail under shorter keys, such as gold for giftGold. The two
    // lists are separate, so a new kind of gift in one does not appear in the other.
    int gold = 0, tem = 0, stars = 0, keys = 0, vip = 0;
    std::string weaponRes, weaponName;
    int weaponGrade = 0, weaponRefit = 0;
    Listing wonWeapon;
    std::string wingRes, ringRes, ringName;
    std::vector<Attachment> giftItems;
};
ENG_RECORD(Reward, gold, tem, stars, keys, vip, weaponRes, weaponName, weaponGrade, weaponRefit, wonWeapon,
           wingRes, ringRes, ringName, giftItems)

inline constexpr int kMaxRankTier = 14;
// The lobby holds VIP levels between 0 and this, so a client that sends 9 is shown with 5.
inline constexpr int kMaxVipLevel = 5;
inline constexpr int kMaxRefitLevel = 20;
// In UTF-16 units. Passed to CleanText in place of its default of 64, so that a resource text of
// 200 units is not cut.
inline constexpr int kMaxResourceLength = 256;

} // namespace local_service
