#pragma once

#include "engine/space.h"

#include <optional>
#include <string>

namespace lumivex {

enum class CritRollMode { Random = 0, Never = 1, Always = 2 };

/// Switches with which tests and staging disable randomness and safety checks in the rules. They outlive
/// matches.
struct BattleSwitches {
    CritRollMode DebugForceCritRollMode = CritRollMode::Random;
    bool DebugForceVarianceCenterMode = false; ///< damage rolls return the nominal damage
    int DebugAtmosphereOverride = -1;          ///< a sky mode, or -1 for the map's own
    bool BypassPerimeterForDebugTest = false;
    std::optional<glm::vec2> DebugSyntheticGyroRateRad; ///< replaces the gyroscope and switches it on
};

/// Read-outs that add up or stay over the whole run.
struct RunProbes {
    int DebugBotShotsFiredCount = 0;
    std::string DebugLastBossSkillAnimClip;
    float DebugLastPlayerMoveSpeed = 0, DebugLastFallDamageApplied = 0;
    std::string DebugLastRollClip;
    int DebugPerimeterWallCount = 0, DebugNightLanternCount = 0;
    bool DebugAimAssistTargetAcquired = false;
    float DebugLastAimAssistPullDeg = 0;
    int DebugLastShockwavePushedEnemyCount = 0, DebugLastArrowShowerVolleyCount = 0;
    std::string DebugLastSpawnedPcVfxPath;
    int DebugTotalPcVfxSpawnCount = 0;
    float DebugLastSpurtDashDistance = 0;
};

/// Readouts that are reset for every match.
struct MatchProbes {
    int DebugDetonatedArrowCount = 0, DebugDestroyedDeployableCount = 0, DebugBloodSiphonBeamCount = 0;
    int DebugBlastLaunchCount = 0;
    float DebugLastBlastAirborneHeight = 0;
    int DebugMeleeWallBlockedCount = 0, DebugLastMeleeComboStep = 0;
    bool DebugLastMeleeWasBackstab = false;
    std::string DebugLastFiredProjectileMesh;
    std::string DebugLastSkillAnimClip;
    std::string DebugActiveBossProcVfxPath;
};

/// What tests and staging set and inspect.
struct BattleProbes : BattleSwitches, RunProbes, MatchProbes {};

} // namespace lumivex
