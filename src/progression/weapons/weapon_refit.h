#pragma once

#include "progression/outcome.h"
#include "progression/player_changes.h"
#include "progression/player_state.h"

#include <array>
#include <string_view>

namespace lumivex {

class Arsenal;
class MissionLog;

inline constexpr int MaxRefitLevel = 20;
// The cost of one refit step.
inline constexpr int RefitGpCost = 20000;
inline constexpr int RefitNeedSteel = 20, RefitNeedComposite = 20;
inline constexpr int RefitNeedLuck = 10, RefitNeedTranslation = 5;

/// Experience from each level to the next.
using RefitSteps = std::array<int, MaxRefitLevel>;
const RefitSteps& ResolveRefitLevelTable(int grade);
int ResolveRefitLevelFromTotalExp(int grade, int totalExp);

struct RefitBar {
    int Level = 0;
    int ExpIntoLevel = 0;
    int StepExp = 0; ///< at the top level the bar is full
};
RefitBar ResolveRefitBarProgress(int grade, int totalExp);
/// A weapon whose level was set directly gets at least the experience of that level.
void EnsureWeaponExpSyncedWithLevel(OwnedWeaponInstance* weapon);
/// Changes the grade and converts the experience, whose steps depend on it, so that the level stays.
void Regrade(OwnedWeaponInstance& weapon, int grade);
/// Keeps a grade that was won above the catalog's.
void FollowCatalogGrade(OwnedWeaponInstance& weapon, int catalogGrade);
int ResolveRefitBaseMaterialExp(int grade);
/// The experience gained by feeding a weapon; 0 if either is null or both are the same.
int PreviewStagedRefitExp(OwnedWeaponInstance* target, OwnedWeaponInstance* material, bool useLuck,
                          bool useTranslation);
/// The experience from one step, with or without a weapon to feed.
int PreviewRefitSupportExp(OwnedWeaponInstance* target, OwnedWeaponInstance* material, bool useLuck,
                           bool useTranslation);

struct RefitOutcome : Outcome {
    int Exp = 0; ///< gained or moved
    int NewLevel = 0;
};

/// Refit levels are bought with experience: from a step, from another weapon, or at once up to a milestone.
class WeaponRefit {
public:
    WeaponRefit(PlayerState& player, PlayerChanges& changes, Arsenal& arsenal, MissionLog& missions)
        : _player(player), _changes(changes), _arsenal(arsenal), _missions(missions) {}

    /// The material weapon is consumed; an empty or unknown id means no material.
    RefitOutcome TryRefitWeapon(std::string_view targetInstanceId, std::string_view materialInstanceId,
                                bool useLuck, bool useTranslation);
    /// The source weapon is kept and reset to level 0.
    RefitOutcome TryTransferWeaponExpOnlyWithCookingOil(std::string_view sourceInstanceId,
                                                        std::string_view targetInstanceId);
    Outcome TryQuickRefitToMilestone(std::string_view targetInstanceId, int targetLevel);

private:
    void Finish();

    PlayerState& _player;
    PlayerChanges& _changes;
    Arsenal& _arsenal;
    MissionLog& _missions;
};

} // namespace lumivex
