#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <string_view>

namespace lumivex {

struct BossSkillDef {
    int SkillId;
    int BossIdx;
    std::string_view MapCode;
    std::string_view DungeonTitle;
    std::string_view PreviewMapTexturePath;
    int BooksPerUpgrade = 10;
    int GoldBase = 5000;
    std::string_view Name;
    std::string_view IconPath, DisabledIconPath;
    std::string_view BookRes, BookName, BookIconPath;
    int ShopBookPrice = 0;
    std::string_view ShortDesc;
    std::string_view PrimaryPcVfxPath, SecondaryPcVfxPath;
    std::string_view AttachBoneKey = "root";
};
inline constexpr int kBosses = 4;
inline constexpr int kMaxBossMasteryLevel = 5, kMaxBossMasteryPoints = 5000;
extern const std::array<BossSkillDef, kBosses> AllBossSkills;

inline constexpr std::string_view CommonBossBookIconPath = "ui/skinf/lobby/book_worldview01.tga";
inline constexpr int CommonBossBookPrice = 1800;
inline constexpr int MaxExpeditionStamina = 100, MaxExpeditionDailySweeps = 2;

int GetBossBooksNeededForDungeon(int bossIdx, int level);
int GetBossBooksNeededForNextLevel(int level);
int GetBossUpgradeGoldCostForDungeon(int bossIdx, int level);
int GetBossUpgradeGoldCost(int level);

/// Mastery of the four expedition bosses, their books, and the expedition's stamina. A boss index outside 0
/// to 3 is clamped.
class BossMastery {
public:
    BossMastery(PlayerState& player, PlayerChanges& changes) : _player(player), _changes(changes) {}

    int TotalBossMasteryLevels() const;
    int TotalBossMasteryVentureForce() const;
    int GetBossMasteryTotalExp(int bossIdx) const;
    // In percent, with one decimal.
    float GetBossMasteryAttackBonusPercent(int bossIdx) const;
    float GetBossMasteryDefendBonusPercent(int bossIdx) const;
    // As fractions, of the boss whose skill is in use.
    float WeaponDamageBonus() const;
    float CardAttributeBonus() const;

    /// 0 to 3 a boss's own books, 4 the common ones.
    Outcome TryBuyBossBook(int bookIndex, int quantity);
    /// The common books and the boss's own that one level requires, for a fixed price.
    Outcome TryBuyBossBookSet(int bossIdx);
    /// Puts the boss's skill in use if the player has none in use.
    Outcome TryUpgradeBossSkill(int bossIdx);
    /// Moves all points to attack, or all to defence.
    Outcome TryConvertBossMasteryPolarity(int bossIdx, bool toAttack);
    bool TryEquipBossSkill(int bossIdx);

    Outcome TryRefillExpeditionStamina();
    Outcome TrySweepExpeditionStage(std::string_view mapCode, std::string_view stageTitle, bool elite);
    /// Call after an expedition; returns the text to show.
    std::string RecordBossBookDrop(std::string_view mapCode, bool bossKilledOrWon);
    /// Boss skills trigger automatically, so there is nothing to cycle through.
    void CycleNextBossSkillInBattle() {}

private:
    PlayerState& _player;
    PlayerChanges& _changes;
};

} // namespace lumivex
