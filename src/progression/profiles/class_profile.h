#pragma once

#include "content/occupation.h"
#include "progression/profiles/account_record.h"
#include "progression/weapons/owned_weapon.h"

#include <cstdint>
#include <optional>

/// The stored form of the player: one profile per class, and the envelope that holds all of them with what
/// the classes share. Its JSON text is both the local save and the cloud profile, so names and order are
/// fixed.
namespace lumivex {

/// One part of a class's custom appearance.
struct SerializedDiyChannelEntry {
    int PartType = 0;
    std::string Token;
    int ColorCount = 3;
    eng::Color C1{0.5f, 0.5f, 0.5f, 1}, C2{0.5f, 0.5f, 0.5f, 1}, C3{0.5f, 0.5f, 0.5f, 1};

    friend bool operator==(const SerializedDiyChannelEntry&, const SerializedDiyChannelEntry&) = default;
};
ENG_RECORD(SerializedDiyChannelEntry, PartType, Token, ColorCount, C1, C2, C3)

struct CharacterSlotIsolatedProfile {
    lumivex::Occupation Occupation = lumivex::Occupation::Guardian;
    WeaponList Weapons;
    std::vector<std::string> EquippedWeaponIds{"", "", ""};
    std::vector<std::string> OwnedWings;
    std::string EquippedWingId;
    std::vector<std::string> OwnedPets;
    std::string EquippedPetId;
    int PetLevel = 1;
    std::vector<std::string> OwnedRings;
    std::string EquippedRingSlot1, EquippedRingSlot2;
    std::vector<std::string> OwnedBadges;
    std::string EquippedBadgeRes = "badge08";
    std::vector<int> OwnedCardSids;
    int EquippedAvatarCardIndex = -1; ///< index in the content store's card list
    int SkillPoints = 20, SpecialSkillPoints = 20;
    std::vector<int> SkillIds, SkillLvs; ///< parallel arrays
    std::vector<int> ActiveSkillSlots{0, 0, 0, 0};
    std::vector<int> BossSkillLevels{0, 0, 0, 0};
    std::vector<int> BossMasteryAttackPoints{0, 0, 0, 0}, BossMasteryDefendPoints{0, 0, 0, 0};
    int EquippedBossSkillIndex = 0;
    int MilitaryRankTier = 1, HonorPoints = 0, PlayerExp = 18500;
    int MatchesPlayedCount = 0, MatchesWonCount = 0, TotalCombatKills = 0;
    std::vector<SerializedDiyChannelEntry> LockedDiyParts;
    glm::vec2 EyeOffset{0};
    float EyeRotDeg = 0, EyeScaleMul = 1;
    glm::vec2 MouthOffset{0};
    float MouthScaleMul = 1;
    glm::vec2 NoseOffset{0};
    float NoseScaleMul = 1;
    int EquippedAvatarCardSid = 0; ///< of the card at that index, which an update of the list may move
};
ENG_RECORD(CharacterSlotIsolatedProfile, Occupation, Weapons, EquippedWeaponIds, OwnedWings, EquippedWingId,
           OwnedPets, EquippedPetId, PetLevel, OwnedRings, EquippedRingSlot1, EquippedRingSlot2, OwnedBadges,
           EquippedBadgeRes, OwnedCardSids, EquippedAvatarCardIndex, SkillPoints, SpecialSkillPoints,
           SkillIds, SkillLvs, ActiveSkillSlots, BossSkillLevels, BossMasteryAttackPoints,
           BossMasteryDefendPoints, EquippedBossSkillIndex, MilitaryRankTier, HonorPoints, PlayerExp,
           MatchesPlayedCount, MatchesWonCount, TotalCombatKills, LockedDiyParts, EyeOffset, EyeRotDeg,
           EyeScaleMul, MouthOffset, MouthScaleMul, NoseOffset, NoseScaleMul, EquippedAvatarCardSid)

/// One time-limited wing.
struct WingExpiryRecord {
    std::string WingId;               ///< the wing token
    std::int64_t ExpiresAtUnixMs = 0; ///< 0 is permanent
};
ENG_RECORD(WingExpiryRecord, WingId, ExpiresAtUnixMs)

struct AllCharacterProfilesEnvelope {
    Occupation ActiveOcc = Occupation::Guardian;
    int NextInstanceSeq = 1500;
    int SharedGold = 250000, SharedTem = 12500, SharedStars = 18000, SharedMedals = 3600;
    int SharedSteel = 140, SharedComposite = 140, SharedLuck = 20, SharedTrans = 10, SharedAbrasive = 120;
    int SharedLock = 35, SharedUnbind = 6, SharedDrill = 6, SharedPetFoods = 25;
    std::vector<int> ChestCounts, ChestKeyCounts;
    std::vector<WingExpiryRecord> WingExpiries;
    std::string BattleItemsCsv = "bandage_02,leechdom_first_aid_kit,leechdom_cardiac";
    std::string BattleMedicineCountsCsv;
    /// Four profiles, indexed by class. Old saves may hold a fifth, for a removed class.
    std::vector<CharacterSlotIsolatedProfile> Profiles;
    std::optional<AccountRecord> Account; ///< missing from old saves
};
ENG_RECORD(AllCharacterProfilesEnvelope, ActiveOcc, NextInstanceSeq, SharedGold, SharedTem, SharedStars,
           SharedMedals, SharedSteel, SharedComposite, SharedLuck, SharedTrans, SharedAbrasive, SharedLock,
           SharedUnbind, SharedDrill, SharedPetFoods, ChestCounts, ChestKeyCounts, WingExpiries,
           BattleItemsCsv, BattleMedicineCountsCsv, Profiles, Account)

} // namespace lumivex
