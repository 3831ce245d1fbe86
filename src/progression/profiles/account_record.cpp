/*
 * Turns what an account owns outside its classes into a storable record and back. AccountRecordOf
 * copies the live values as they are, while TakeAccountRecord treats the record as untrusted
 * input: it clamps numbers, drops unknown entries and writes the result over the player. The owner
 * and the chest codes are written to the record but not read back here. Helpers in pairs, such as
 * SocketsOf with TakeSockets and DailyRecordOf with TakeDaily, must stay in step, since one reads
 * what the other wrote. AddCustomCards merges into the cards already held, so it also works alone.
 */
#include "progression/profiles/account_record.h"

#include "progression/cards/avatar_cards.h"
#include "progression/cards/card_gems.h"
#include "progression/growth/boss_mastery.h"
#include "progression/growth/mission_entry.h"
#include "progression/player_limits.h"
#include "progression/player_state.h"
#include "progression/profiles/class_profile.h"
#include "progression/rewards/vip_pass.h"
#include "progression/weapons/weapon_bag.h"

#include <algorithm>

namespace lumivex {
namespace {

// Leaves some 147 million numbers below the limit of int for cards that are numbered on from the
// highest sid.
constexpr int kLastCardSid = 2'000'000'000;
constexpr std::size_t kMaxGuildMembers = 100;

int NotNegative(int value) { return std::max(value, 0); }

/// Copies as many as both have.
template <std::size_t N> void TakeCounts(const std::vector<int>& stored, std::array<int, N>& held) {
    // A short stored list leaves the remaining counts as they were: three stored values for an
    // array of four don't touch the fourth.
    for (std::size_t i = 0; i < std::min(stored.size(), N); ++i) held[i] = NotNegative(stored[i]);
}

// The tens hold the colour from 0, the last digit the level from 1. So 23 is colour 2 at level 3,
// if both limits allow it, while 20 has level 0 and is no gem.
bool IsGem(int socketValue) {
    return socketValue > 0 && socketValue / 10 < kGemColors && socketValue % 10 >= 1 &&
           socketValue % 10 <= kGemLevels;
}

// Only cards that differ from the untouched state are listed, which keeps the save from growing
// with each card looked at.
std::vector<CardSocketsRecord> SocketsOf(const PlayerState& player) {
    std::vector<CardSocketsRecord> cards;
    for (const auto& [sid, mask] : player.CardUnlockedSocketMasks) {
        const auto gems = player.CardEmbeddedGems.find(sid);
        const bool anyGem = gems != player.CardEmbeddedGems.end() &&
                            std::ranges::any_of(gems->second, [](int socket) { return socket != 0; });
        // Looking at a card creates its entry.
        if (mask == DefaultUnlockedCardSocketMask && !anyGem) continue;
        // Gems stays empty for a card that has more sockets open but nothing in them.
        cards.push_back({.Sid = sid, .OpenMask = mask, .Gems = {}});
        if (anyGem) cards.back().Gems.assign(gems->second.begin(), gems->second.end());
    }
    return cards;
}

void TakeSockets(PlayerState& player, const std::vector<CardSocketsRecord>& cards) {
    // One bit per socket: three sockets would give binary 111, which is 7.
    constexpr int kAllSockets = (1 << kCardSockets) - 1;
    player.CardUnlockedSocketMasks.clear();
    player.CardEmbeddedGems.clear();
    for (const CardSocketsRecord& card : cards) {
        // The AND drops bits of sockets that don't exist, and the OR opens the default ones again,
        // so a stored mask of 0 becomes the default mask.
        player.CardUnlockedSocketMasks[card.Sid] =
            (card.OpenMask & kAllSockets) | DefaultUnlockedCardSocketMask;
        auto& sockets = player.CardEmbeddedGems[card.Sid];
        for (std::size_t i = 0; i < std::min(card.Gems.size(), sockets.size()); ++i)
            sockets[i] = IsGem(card.Gems[i]) ? card.Gems[i] : 0;
    }
}

// Designated initializers must follow the order in which DailyRecord declares its fields.
DailyRecord DailyRecordOf(const PlayerState& player) {
    DailyRecord daily{.LocalDay = player.LocalDay,
                      .SignedToday = player.SignedToday,
                      .VipSignedToday = player.VipSignedToday,
                      .ClaimedRankSalary = player.ClaimedRankSalaryToday,
                      .SignedDaysCount = player.SignedDaysCount,
                      .SignedDays = player.SignedDaysOfCurrentMonth.values(),
                      .ClaimedSignMilestones = player.ClaimedCumulativeSignDays.values(),
                      .Missions = {},
                      .ExpeditionStamina = player.ExpeditionStamina,
                      .ExpeditionSweepsUsed = player.ExpeditionDailySweepsUsed,
                      .AuctionRegistrationsLeft = player._dailyAuctionRegisterRemaining,
                      .ClaimedParkGift = player.ParkNpcDailyGiftClaimed};
    // The target isn't stored; TakeDaily takes it from the player's own mission list.
    for (const MissionEntry& mission : player.Missions)
        daily.Missions.push_back({mission.Id, mission.Progress, mission.Claimed});
    return daily;
}

void TakeDaily(PlayerState& player, const DailyRecord& daily) {
    constexpr int kDaysOfAMonth = 31, kLastLocalDay = 1'000'000;
    player.LocalDay = std::clamp(daily.LocalDay, 0, kLastLocalDay);
    player.SignedToday = daily.SignedToday;
    player.VipSignedToday = daily.VipSignedToday;
    player.ClaimedRankSalaryToday = daily.ClaimedRankSalary;
    player.ParkNpcDailyGiftClaimed = daily.ClaimedParkGift;
    player.SignedDaysCount = std::clamp(daily.SignedDaysCount, 0, kDaysOfAMonth);
    // Used for milestones too, as they are also day numbers from 1 to 31; anything else is
    // dropped.
    const auto takeDays = [](const std::vector<int>& stored, SidSet& held) {
        held.clear();
        for (const int day : stored) {
            if (day >= 1 && day <= kDaysOfAMonth) held.add(day);
        }
    };
    takeDays(daily.SignedDays, player.SignedDaysOfCurrentMonth);
    takeDays(daily.ClaimedSignMilestones, player.ClaimedCumulativeSignDays);
    // Needs player.Missions to be filled beforehand. A stored mission that isn't in that list is
    // ignored, and a listed one without a record keeps its progress.
    for (const MissionRecord& stored : daily.Missions) {
        const auto mission = std::ranges::find(player.Missions, stored.Id, &MissionEntry::Id);
        if (mission == player.Missions.end()) continue;
        // A target lowered since the save also lowers the progress. std::clamp requires that
        // Target isn't negative.
        mission->Progress = std::clamp(stored.Progress, 0, mission->Target);
        mission->Claimed = stored.Claimed;
    }
    player.ExpeditionStamina = std::clamp(daily.ExpeditionStamina, 0, MaxExpeditionStamina);
    player.ExpeditionDailySweepsUsed = NotNegative(daily.ExpeditionSweepsUsed);
    player._dailyAuctionRegisterRemaining = NotNegative(daily.AuctionRegistrationsLeft);
}

// Takes the guild by value, so the record it came from stays unchanged.
GuildStateData InRange(GuildStateData guild) {
    constexpr int kMaxGuildLevel = 10;
    guild.GuildLevel = std::clamp(guild.GuildLevel, 1, kMaxGuildLevel);
    for (int* amount : {&guild.GuildFunds, &guild.GuildCoins, &guild.MyContribution})
        *amount = NotNegative(*amount);
    // The size test matters because resize would otherwise fill a smaller guild up with blank
    // members.
    if (guild.Members.size() > kMaxGuildMembers) guild.Members.resize(kMaxGuildMembers);
    return guild;
}

} // namespace

// The player must have a guild object, since the pointer is followed without a test.
AccountRecord AccountRecordOf(const PlayerState& player) {
    AccountRecord record;
    record.Owner = player.OwnerAccount;
    record.ChestKeys = player.ChestKeys;
    record.ChestGiftPoints = player.ChestGiftPoints;
    for (int i = 0; i < kChestMilestones; ++i) {
        if (player.ClaimedChestMilestones[i]) record.ClaimedChestMilestones.push_back(i);
    }
    // Flattens the table colour by colour, so a count lies at colour * kGemLevels + level, both
    // from 0. With five levels, OwnedGems[2][3] goes to index 13.
    for (const auto& levels : player.OwnedGems)
        record.Gems.insert(record.Gems.end(), levels.begin(), levels.end());
    record.CardSockets = SocketsOf(player);
    record.BossBooks.assign(player.BossSkillBookCounts.begin(), player.BossSkillBookCounts.end());
    record.CommonBossBooks = player.CommonBossBookCount;
    record.VipLevel = player.VipLevel;
    record.VipDays = player.VipDaysRemaining;
    record.IsVipTrial = player.IsVipTrial;
    record.HasUsedVipTrial = player.HasUsedVipTrial;
    record.Guild = *player.Guild;
    record.BagPages = player.BagPages;
    record.Daily = DailyRecordOf(player);
    record.CustomCards = player.CustomAvatarCards;
    record.ChestCodes = player.ChestCodes;
    return record;
}

void TakeAccountRecord(PlayerState& player, const AccountRecord& record) {
    player.ChestKeys = NotNegative(record.ChestKeys);
    player.ChestGiftPoints = std::clamp(record.ChestGiftPoints, 0, kMaxChestGiftPoints);
    player.ClaimedChestMilestones = {};
    // The flags were cleared above, so a milestone missing from the list counts as unclaimed.
    // Indices outside the array are skipped.
    for (const int i : record.ClaimedChestMilestones) {
        if (i >= 0 && i < kChestMilestones) player.ClaimedChestMilestones[i] = true;
    }
    // Undoes the flattening: with five levels, index 13 returns to colour 2, level 3. Gems beyond
    // the end of a short list keep their counts.
    for (std::size_t i = 0; i < std::min(record.Gems.size(), std::size_t{kGemColors} * kGemLevels); ++i)
        player.OwnedGems[i / kGemLevels][i % kGemLevels] = NotNegative(record.Gems[i]);
    TakeSockets(player, record.CardSockets);
    TakeCounts(record.BossBooks, player.BossSkillBookCounts);
    player.CommonBossBookCount = NotNegative(record.CommonBossBooks);
    player.VipLevel = std::clamp(record.VipLevel, 0, kMaxVipLevel);
    player.VipDaysRemaining = NotNegative(record.VipDays);
    player.IsVipTrial = record.IsVipTrial;
    player.HasUsedVipTrial = record.HasUsedVipTrial;
    // Comes after the four VIP fields are set, so that it works on the loaded values and not on
    // the previous ones.
    EndVipTrial(player);
    *player.Guild = InRange(record.Guild);
    player.BagPages = std::clamp(record.BagPages, kMinBagPages, kMaxBagPages);
    TakeDaily(player, record.Daily);
    // AddCustomCards only adds, so without this the previous cards would remain among the loaded
    // ones.
    player.CustomAvatarCards.clear();
    AddCustomCards(player, record.CustomCards);
}

// The list passed in must not be the player's own, because that one grows while this one is
// walked.
void AddCustomCards(PlayerState& player, const std::vector<CustomCreatedAvatarCardRecord>& cards) {
    std::vector<CustomCreatedAvatarCardRecord>& held = player.CustomAvatarCards;
    for (const CustomCreatedAvatarCardRecord& card : cards) {
        // New cards are numbered from the highest sid.
        if (!card.Card || !IsCustomCreatedAvatarCard(card.Card->Sid) || card.Card->Sid > kLastCardSid)
            continue;
        CustomCreatedAvatarCardRecord added = card;
        // The copied record still refers to the caller's card. A separate card lets the sid change
        // below without altering the caller's.
        added.Card = CloneAvatarCardDefinition(card.Card.get());
        const auto same = std::ranges::find_if(held, [&](const CustomCreatedAvatarCardRecord& known) {
            return known.Card->Sid == added.Card->Sid;
        });
        if (same != held.end()) {
            // Same sid and same creation time mean the same card, which is already there. A
            // different time means two cards that happened to get the same number.
            if (same->CreatedIso == added.CreatedIso) continue;
            added.Card->Sid = NextCustomCardSid(held);
            // The key contains the sid, so it has to change with it.
            added.Card->DisplayKey = eng::format("custom_avatar_{0}", added.Card->Sid);
            if (const Occupation owner = added.OwnerOccupation; IsKnownOccupation(owner))
                player._charProfiles[owner].OwnedCardSids.push_back(added.Card->Sid);
        }
        // Added at once, so later cards in the list are compared with this one too and can't take
        // its sid.
        held.push_back(std::move(added));
    }
}

} // namespace lumivex
