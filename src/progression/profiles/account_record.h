#pragma once

#include "content/catalogs/avatar_card.h"
#include "progression/cards/custom_card_record.h"
#include "progression/social/guild_records.h"

#include <string>
#include <vector>

/// What an account owns beside its classes and the envelope's first fields. It has a key of its own at the
/// end of the envelope, which older readers skip.
namespace lumivex {

struct PlayerState;

/// The sockets of one card.
struct CardSocketsRecord {
    int Sid = 0;
    int OpenMask = 1;
    std::vector<int> Gems;
};
ENG_RECORD(CardSocketsRecord, Sid, OpenMask, Gems)

struct MissionRecord {
    std::string Id;
    int Progress = 0;
    bool Claimed = false;
};
ENG_RECORD(MissionRecord, Id, Progress, Claimed)

/// All of it holds for one day only, except the signed days, which hold for its month.
struct DailyRecord {
    int LocalDay = 0; ///< see `PlayerState`
    bool SignedToday = false, VipSignedToday = false, ClaimedRankSalary = false;
    int SignedDaysCount = 0;
    std::vector<int> SignedDays, ClaimedSignMilestones;
    std::vector<MissionRecord> Missions;
    int ExpeditionStamina = 100, ExpeditionSweepsUsed = 0;
    int AuctionRegistrationsLeft = 10;
    bool ClaimedParkGift = false;
};
ENG_RECORD(DailyRecord, LocalDay, SignedToday, VipSignedToday, ClaimedRankSalary, SignedDaysCount, SignedDays,
           ClaimedSignMilestones, Missions, ExpeditionStamina, ExpeditionSweepsUsed, AuctionRegistrationsLeft,
           ClaimedParkGift)

struct AccountRecord {
    std::string Owner; ///< the account's name; empty if nobody has signed in yet
    int ChestKeys = 0, ChestGiftPoints = 60;
    std::vector<int> ClaimedChestMilestones; ///< their indices
    std::vector<int> Gems;                   ///< counts, level by level for each colour
    std::vector<CardSocketsRecord> CardSockets;
    std::vector<int> BossBooks;
    int CommonBossBooks = 0;
    int VipLevel = 1, VipDays = 30;
    bool IsVipTrial = false, HasUsedVipTrial = false;
    GuildStateData Guild;
    int BagPages = 4;
    DailyRecord Daily;
    std::vector<CustomCreatedAvatarCardRecord> CustomCards;
    /// Which chests the envelope's counts and the service's belong to; missing from old saves. It is taken
    /// with the counts.
    std::vector<std::string> ChestCodes;
};
ENG_RECORD(AccountRecord, Owner, ChestKeys, ChestGiftPoints, ClaimedChestMilestones, Gems, CardSockets,
           BossBooks, CommonBossBooks, VipLevel, VipDays, IsVipTrial, HasUsedVipTrial, Guild, BagPages, Daily,
           CustomCards, ChestCodes)

AccountRecord AccountRecordOf(const PlayerState& player);
/// Brings every value into its range. The owner stays as it is: a service may hand over another account's
/// copy.
void TakeAccountRecord(PlayerState& player, const AccountRecord& record);
/// Adds the cards that are usable and not there yet. One whose sid another card has gets a new sid.
void AddCustomCards(PlayerState& player, const std::vector<CustomCreatedAvatarCardRecord>& cards);

} // namespace lumivex
