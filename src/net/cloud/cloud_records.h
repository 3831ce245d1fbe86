#pragma once

#include "engine/record.h"
#include "net/lobby_records.h"
#include "net/room_records.h"
#include "progression/social/online_world.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The requests and replies of the cloud service's HTTP API. Field names are the JSON keys. A field is
/// optional where a missing key means something else than an empty value; a missing key keeps the initial
/// value.
namespace lumivex {

// The profile

struct CloudAccountDto {
    int accountId = 0;
    std::string username;
    bool isGm = false;
    std::string mutedUntil;
};
ENG_RECORD(CloudAccountDto, accountId, username, isGm, mutedUntil)

struct CloudMaterialsDto {
    int steel = 0, composite = 0, luck = 0, trans = 0, abrasive = 0, lock = 0, unbind = 0, drill = 0;
    int commonBook = 0;
};
ENG_RECORD(CloudMaterialsDto, steel, composite, luck, trans, abrasive, lock, unbind, drill, commonBook)

/// The values that profiles, save replies and game-master changes all carry.
struct CloudBalances {
    int gold = 0, tem = 0, stars = 0, medals = 0;
    int vipLevel = 0;
    int chestKeys = 0;
    int militaryRank = 0; ///< 0 or less keeps the local rank
};

/// One change that a game master queued for the account.
struct CloudGmDeltaDto : CloudBalances {
    std::string kind; ///< "set_profile", "grant_item" or "sync_full_sql"
    std::string charName;
    bool fullUnlockAll = false;
    std::string weaponRes, weaponName;
    int weaponGrade = 0, weaponRefit = 0;
    std::string wingRes, ringRes, ringName;
    int ringGrade = 0, goldBonus = 0;
    Occupation activeOcc = Occupation::None;
    std::string slotsJson, envelopeJson;
    std::vector<int> chests;
};
ENG_RECORD(CloudGmDeltaDto, kind, gold, tem, stars, medals, vipLevel, chestKeys, militaryRank, charName,
           fullUnlockAll, weaponRes, weaponName, weaponGrade, weaponRefit, wingRes, ringRes, ringName,
           ringGrade, goldBonus, activeOcc, slotsJson, envelopeJson, chests)

struct CloudProfileSaveRequestDto : CloudBalances {
    int vipDays = 0;
    std::vector<int> chests;
    std::optional<CloudMaterialsDto> materials;
    Occupation activeOcc = Occupation::Guardian;
    // A summary for leaderboards; the client never takes it back.
    std::string charName, guildName;
    int battleForce = 0, honorPoints = 0, expeditionScore = 0, guildContrib = 0;
    int gender = 0, formIdx = 0, cardIdx = 0;
    std::vector<CloudWeaponSummaryDto> weaponsSummary;

    std::string slotsJson, envelopeJson;
};
ENG_RECORD(CloudProfileSaveRequestDto, gold, tem, stars, medals, vipLevel, vipDays, chestKeys, chests,
           materials, activeOcc, charName, guildName, militaryRank, battleForce, honorPoints, expeditionScore,
           guildContrib, gender, formIdx, cardIdx, weaponsSummary, slotsJson, envelopeJson)

/// The last save, with the changes that wait for the client.
struct CloudProfileDto : CloudProfileSaveRequestDto {
    int accountId = 0;
    std::string username;
    int profileRev = 0;
    std::vector<CloudGmDeltaDto> gmDeltas;
};
ENG_RECORD(CloudProfileDto, accountId, username, gold, tem, stars, medals, vipLevel, vipDays, chestKeys,
           chests, materials, activeOcc, charName, guildName, militaryRank, battleForce, honorPoints,
           expeditionScore, guildContrib, gender, formIdx, cardIdx, weaponsSummary, slotsJson, envelopeJson,
           profileRev, gmDeltas)

struct CloudProfileSaveResponseDto : CloudBalances {
    bool ok = false;
    bool gmDeltaApplied = false; ///< the reply carries changes, and the balances after them
    std::vector<CloudGmDeltaDto> gmDeltas;
};
ENG_RECORD(CloudProfileSaveResponseDto, ok, gmDeltaApplied, gmDeltas, gold, tem, stars, medals, vipLevel,
           chestKeys, militaryRank)

// Mails and rewards

struct CloudMailAttachmentDto {
    std::string kind;
    int sid = 0;
    std::string resource, name;
    int grade = 0, quantity = 0, refitLevel = 0;
    Occupation targetOccupation = Occupation::None; ///< `None` is every class
};
ENG_RECORD(CloudMailAttachmentDto, kind, sid, resource, name, grade, quantity, refitLevel, targetOccupation)

struct CloudMailDto {
    int id = 0;
    std::string sender;
    std::optional<std::string> title;
    std::string body;
    int giftGold = 0, giftTem = 0, giftStars = 0, giftKeys = 0, giftVip = 0;
    std::string giftWeaponRes, giftWeaponName;
    int giftWeaponGrade = 0, giftWeaponRefit = 0;
    std::string giftWingRes, giftRingRes;
    std::vector<std::optional<CloudMailAttachmentDto>> giftItems;
    bool claimed = false;
    std::string createdAt;
};
ENG_RECORD(CloudMailDto, id, sender, title, body, giftGold, giftTem, giftStars, giftKeys, giftVip,
           giftWeaponRes, giftWeaponName, giftWeaponGrade, giftWeaponRefit, giftWingRes, giftRingRes,
           giftItems, claimed, createdAt)
using CloudMailList = std::vector<std::optional<CloudMailDto>>;

// The auction, whose weapons may also come by mail

struct CloudAuctionListingDto {
    int lotId = 0, sid = 0;
    std::string resource, displayName;
    int subtype = 0, occupationMask = 0, grade = 0, refitLevel = 0;
    int fusionAttrType = -1;
    float fusionAttrValue = 0;
    std::string sellerName, sellerUsername;
    bool isOwnListing = false;
    int currentBidTem = 0, buyoutTem = 0;
    std::string highestBidder;
    bool localIsHighestBidder = false;
    int minutesLeft = 0, bidCount = 0;
    std::string weaponJson; ///< the seller's own record of the weapon, for him only
};
ENG_RECORD(CloudAuctionListingDto, lotId, sid, resource, displayName, subtype, occupationMask, grade,
           refitLevel, fusionAttrType, fusionAttrValue, sellerName, sellerUsername, isOwnListing,
           currentBidTem, buyoutTem, highestBidder, localIsHighestBidder, minutesLeft, bidCount, weaponJson)

struct CloudAuctionResponseDto {
    bool ok = false;
    std::string error, message;
    bool useBuyout = false; ///< the bid reached the buy-out price
    int lotId = 0, feeGold = 0, gold = 0, tem = 0;
    int newGold = -1, newTem = -1; ///< negative for unchanged
    std::optional<CloudAuctionListingDto> wonWeapon, returnedWeapon;
    std::vector<CloudAuctionListingDto> listings;
};
ENG_RECORD(CloudAuctionResponseDto, ok, error, message, useBuyout, lotId, feeGold, gold, tem, newGold, newTem,
           wonWeapon, returnedWeapon, listings)

struct CloudRewardDto {
    int gold = 0, tem = 0, stars = 0, keys = 0, vip = 0;
    std::string weaponRes, weaponName;
    int weaponGrade = 0, weaponRefit = 0;
    std::optional<CloudAuctionListingDto> wonWeapon; ///< describes that weapon in full, if it was bought
    std::string wingRes, ringRes, ringName;
    std::vector<CloudMailAttachmentDto> giftItems;
};
ENG_RECORD(CloudRewardDto, gold, tem, stars, keys, vip, weaponRes, weaponName, weaponGrade, weaponRefit,
           wonWeapon, wingRes, ringRes, ringName, giftItems)

struct CloudClaimResponseDto {
    bool ok = false;
    std::string error, code, description;
    std::optional<CloudRewardDto> reward;
};
ENG_RECORD(CloudClaimResponseDto, ok, error, code, description, reward)

// Chests, leaderboard

struct CloudChestBuyResponseDto {
    bool ok = false;
    std::string error, message;
    int gold = -1, stars = -1; ///< negative for unchanged
    std::vector<int> chests;
};
ENG_RECORD(CloudChestBuyResponseDto, ok, error, message, gold, stars, chests)

struct CloudLeaderboardResponseDto {
    bool ok = false;
    int category = 0;
    std::optional<std::vector<CloudLeaderboardEntryDto>> entries;
};
ENG_RECORD(CloudLeaderboardResponseDto, ok, category, entries)

/// The reply to the bootstrap and to the pull.
struct CloudBootstrapResponseDto {
    bool ok = false;
    std::string error;
    bool banned = false, maintenance = false;
    std::optional<CloudAccountDto> account;
    std::optional<CloudProfileDto> profile;
    std::optional<CloudServerConfigDto> serverConfig;
    std::optional<CloudMailList> mails;
    std::vector<CloudLeaderboardEntryDto> leaderboard;
    std::vector<CloudAuctionListingDto> auctionListings;
    std::optional<std::vector<CloudRoomDto>> rooms;
    std::vector<CloudParkChannelDto> parks;
    std::vector<CloudChatDto> chats;
    int onlineUsers = 0;
    /// The service no longer keeps the answered request that the bootstrap named: a save has carried its
    /// effect, or it was settled for another device.
    bool answeredRequestSettled = false;
};
ENG_RECORD(CloudBootstrapResponseDto, ok, error, banned, maintenance, account, profile, serverConfig, mails,
           leaderboard, auctionListings, rooms, parks, chats, onlineUsers, answeredRequestSettled)

/// None for an empty text. Throws eng::JsonError for any other text that is not a JSON object.
template <class Record> std::optional<Record> ReadCloudRecord(std::string_view text) {
    if (text.empty()) return std::nullopt;
    const eng::json::Document document(text);
    if (!document.root() || !document.root().isObject()) throw eng::JsonError("not a JSON object");
    Record record;
    eng::json::readValue(document.root(), record);
    return record;
}

/// The reply's own refusal text, else the fallback.
template <class Record> std::string ErrorOr(const std::optional<Record>& reply, std::string_view fallback) {
    return reply && !reply->error.empty() ? reply->error : std::string(fallback);
}

} // namespace lumivex
