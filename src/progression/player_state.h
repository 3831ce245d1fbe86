#pragma once

#include "content/occupation.h"
#include "engine/indirect.h"
#include "engine/text.h"
#include "progression/sid_set.h"
#include "progression/weapons/owned_weapon.h"

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace lumivex {

struct CharacterSlotIsolatedProfile;
struct CustomAvatarDiyProfile;
struct CustomCreatedAvatarCardRecord;
struct GuildStateData;
struct MailEntry;
struct MissionEntry;
struct OnlineWorld;
struct PcAuctionListing;
struct PcFriendEntry;
struct PcFriendRequestEntry;
struct PcWhisperMessage;
struct SavedClassCharacterSlot;

/// Opening chests earns gift points, and each milestone of them pays a reward once.
inline constexpr int kChestMilestones = 5, kPointsPerChestMilestone = 30;
inline constexpr int kMaxChestGiftPoints = kChestMilestones * kPointsPerChestMilestone;

/// Everything a player has, as plain fields. Screens, the battle and the cloud client read them all and write
/// some; code that writes one must call `NotifyChanged` afterwards.
///
/// Fields under "active class" hold the values of one class only. The other classes are stored in their
/// profiles and swapped in when the class is switched. The headers of the records are included where their
/// fields are used.
struct PlayerState {
    PlayerState();
    PlayerState(const PlayerState&);
    PlayerState& operator=(const PlayerState&);
    ~PlayerState();

    // Shared: money and materials
    int LocalGold = 250000;
    int LocalStars = 18000; ///< the premium currency
    int LocalMedals = 3600;
    int LocalTem = 12500;                       ///< stamps of the auction house
    int& LocalBoundStars() { return LocalTem; } ///< as the bag calls them
    int SteelCount = 140;
    int CompositeCount = 140;
    int LuckGearCount = 20;
    int TranslationGearCount = 10; ///< cooking oil
    int AbrasiveCount = 120;
    int PropertyLockCount = 35;
    int UnbindCardCount = 6;
    int SocketDrillCount = 6;
    int PetFoods = 25;

    // Shared: chests. Indices are those of the chest catalog; chests that it lacks at present follow. Call
    // `EnsureChestArraysSized` before using them.
    std::vector<int> OwnedChestCounts = std::vector<int>(13);
    std::vector<int> OwnedChestKeyCounts = std::vector<int>(13);
    std::vector<std::string> ChestCodes; ///< whose counts these are
    int ChestKeys = 0;                   ///< fit any treasure chest
    int ChestGiftPoints = 60;
    std::array<bool, kChestMilestones> ClaimedChestMilestones{};
    // The treasure chests' own keys are those of the first three chests of the catalog.
    int& GoldKeys() { return ChestKeyCount(0); }
    int& SilverKeys() { return ChestKeyCount(1); }
    int& BronzeKeys() { return ChestKeyCount(2); }

    // Active class: progress
    int SkillPoints = 20, SpecialSkillPoints = 20;
    int PlayerExp = 18500;
    int MilitaryRankTier = 1; ///< 1 to 14
    int HonorPoints = 0;
    int MatchesPlayedCount = 0, MatchesWonCount = 0, TotalCombatKills = 0;

    // Active class: weapons
    WeaponList WeaponInventory;   ///< in the order of the bag
    eng::OrderedSet OwnedWeapons; ///< resources
    /// Instance ids by class and slot. Only the active class's row is kept up to date; a row of a class not
    /// loaded in this run is empty. Read its profile instead.
    PerClass<std::array<std::string, 3>> EquippedWeaponInstanceIds;
    int PreviewRefitLevelOverride = -1; ///< shown on the showroom's weapon; -1 for none

    // Active class: equipment
    eng::OrderedSet OwnedWings, OwnedPets, OwnedRings, OwnedBadges;
    SidSet OwnedCardSids;
    std::string EquippedWingId, EquippedPetId;
    std::string EquippedRingSlot1, EquippedRingSlot2;
    std::string EquippedBadgeRes = "badge08";
    int PetLevel = 1;

    // Active class: skills and boss mastery
    std::map<int, int> SkillLevelsById;
    PerClass<std::array<int, 4>> EquippedActiveSkills{}; ///< skill ids by class and slot, -1 is an empty slot
    std::array<int, 4> BossSkillLevels{}, BossMasteryAttackPoints{}, BossMasteryDefendPoints{};
    int EquippedBossSkillIndex = -1; ///< -1 for none

    // Shared: the expedition
    std::array<int, 4> BossSkillBookCounts{};
    int CommonBossBookCount = 0;
    int ExpeditionStamina = 100;
    int ExpeditionDailySweepsUsed = 0;

    // Characters and their looks
    eng::Indirect<PerClass<SavedClassCharacterSlot>> SavedClassSlots;
    PerClass<int> SelectedDefaultForms{}; ///< 0 to 2
    int SelectedGender = 0;
    bool HasCompletedNovicePrompt = false;
    eng::Indirect<PerClass<CustomAvatarDiyProfile>> ClassDiyProfiles;
    Occupation ActiveDiyOccupation = Occupation::Guardian; ///< whose look the appearance screens edit
    std::optional<eng::Color> CustomDyeColor;

    // Shared: cards
    std::vector<CustomCreatedAvatarCardRecord> CustomAvatarCards;
    std::array<std::array<int, 5>, 4> OwnedGems{}; ///< counts by colour and level - 1
    std::map<int, std::array<int, 5>>
        CardEmbeddedGems;                       ///< by card: colour x 10 + level, 0 is an empty socket
    std::map<int, int> CardUnlockedSocketMasks; ///< by card: bit i for socket i

    // Shared: timed wings and battle items
    eng::OrderedMap<std::int64_t> WingExpiriesUnixMs; ///< by wing token; 0 is permanent
    std::array<std::string, 3> EquippedBattleItems{"bandage_02", "leechdom_first_aid_kit",
                                                   "leechdom_cardiac"};

    // Shared: privileges and the bag
    int VipLevel = 0; ///< 0 to 5
    int VipDaysRemaining = 0;
    bool IsVipTrial = false, HasUsedVipTrial = false;
    int BagPages = 4;

    // Starts over every day, together with the expedition's stamina and the auction's registrations
    int LocalDay = 0; ///< the day it belongs to, in days since 1970-01-01
    std::vector<MissionEntry> Missions;
    bool ClaimedRankSalaryToday = false;
    bool ParkNpcDailyGiftClaimed = false;
    int SignedDaysCount = 2;
    bool SignedToday = false, VipSignedToday = false;
    SidSet SignedDaysOfCurrentMonth, ClaimedCumulativeSignDays; ///< these start over every month

    // Not saved
    std::vector<MailEntry> Mails; ///< newest first

    // Other players
    eng::Indirect<GuildStateData> Guild;
    std::vector<PcFriendEntry> Friends;
    std::vector<PcFriendRequestEntry> FriendRequests;
    std::vector<PcWhisperMessage> FriendWhispers; ///< oldest first
    eng::OrderedSet SquadInvitedFriends;          ///< accounts
    bool FriendOnlineOnlyFilter = false, FriendInviteProtect = false;
    std::vector<PcAuctionListing> AuctionListings; ///< newest own one first
    eng::Indirect<OnlineWorld> Online;             ///< filled by the cloud client

    /// The account that all of this belongs to; empty on a device where nobody has signed in yet.
    std::string OwnerAccount;

    // Maintained by the rules; read `ActiveProfileOccupation` and `PeekCharacterProfile` instead
    eng::Indirect<PerClass<CharacterSlotIsolatedProfile>> _charProfiles;
    Occupation _activeProfileOcc = Occupation::Guardian;
    bool _isLoadingProfileRuntime = false;
    int _nextInstanceSeq = 1001;
    eng::OrderedMap<int> _battleMedicineCounts;
    bool _vip1FourClassMailSentLocal = false;
    int _nextFriendId = 5001;
    int _nextAuctionLotId = 2001;
    int _dailyAuctionRegisterRemaining = 10;

    Occupation ActiveProfileOccupation() const { return _activeProfileOcc; }

private:
    int& ChestKeyCount(std::size_t index) {
        if (OwnedChestKeyCounts.size() <= index) OwnedChestKeyCounts.resize(13);
        return OwnedChestKeyCounts[index];
    }
};

} // namespace lumivex
