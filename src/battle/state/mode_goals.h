#pragma once

#include "battle/state/actor_ref.h"
#include "content/teams.h"
#include "engine/asset.h"
#include "engine/object.h"

#include <string>
#include <string_view>
#include <vector>

/// The objectives of the modes. Blue is the local side.
namespace lumivex {

inline constexpr std::string_view kChestIconPath = "ui/ingamef/skin_ingame_baoxiangicon.tga";

/// One pole of capture the flag.
struct CtfFlagpoleState {
    int Index = 0;
    std::string Label;
    glm::vec3 Position{0};
    eng::Ref<eng::Object> PoleRoot;
    eng::Ref<eng::Object> FlagSlider; ///< carries both flags up and down
    eng::Ref<eng::Object> BlueFlagModel, RedFlagModel;
    eng::Ref<eng::Object> ActiveVfxRoot;
    GoalOwner OwnerTeam = GoalOwner::Nobody;
    float CaptureBalance = 0; ///< +1 fully blue, -1 fully red
    bool IsHoistedTop = false;
    float HoistProgress01 = 0;
    int BuiltVfxStateKey = -1;
    float BaseSliderY = 1.6f, MidSliderY = 2.6f, TopSliderY = 4.2f;
    int LastBlueInZone = 0, LastRedInZone = 0;
    bool IsContestedInZone = false;
    eng::Ref<eng::Object> GroundZoneRingGo;
    eng::Ref<eng::Material> GroundZoneRingMat;
};

/// A timed action that the objective button starts.
enum class ObjectiveChannel { None = 0, EquipTreasure = 1, StealFlag = 2, HoistFlag = 3 };

/// The objective button, its running action and the status line of the zone that the hero stands in.
struct ObjectivePrompt {
    bool CanPlayerInteractObjective = false;
    std::string ObjectiveInteractLabel;
    std::string ObjectiveInteractIconPath{kChestIconPath};

    bool IsPlayerChannelingObjective = false;
    std::string ObjectiveChannelText;
    float ObjectiveChannelProgress01 = 0;
    ObjectiveChannel ObjectiveChannelKind = ObjectiveChannel::None;
    int ObjectiveChannelPoleIdx = -1;
    float ObjectiveChannelElapsed = 0, ObjectiveChannelDuration = 0;

    bool HasActiveCtfZoneHudStatus = false;
    std::string ActiveCtfZoneLabel;
    int ActiveCtfZoneBlueCount = 0, ActiveCtfZoneRedCount = 0;
    bool ActiveCtfZoneContested = false;
    float ActiveCtfZoneProgress01 = 0;
    GoalOwner ActiveCtfZoneOwnerTeam = GoalOwner::Nobody;
};

struct DominationGoal {
    float DominationZoneRadius = 5.8f;
    eng::Ref<eng::Object> DominationRingGo;
    eng::Ref<eng::Material> DominationHollowRingMat;
    float DomCaptureGauge = 0; ///< +1 fully blue, -1 fully red
    GoalOwner DomOwnerTeam = GoalOwner::Nobody;
    bool DomIsContested = false;
    float DominationProgress = 0.5f;
    float DomBlueBarFill01 = 0, DomRedBarFill01 = 0;
    float DomBlueRemainingSeconds = 300, DomRedRemainingSeconds = 300; ///< holding time still needed
};

struct FlagGoal {
    std::vector<CtfFlagpoleState> CtfPoles;
    float CtfBlueScoreAccum = 0, CtfRedScoreAccum = 0; ///< fractions of a point not yet scored
};

struct TreasureGoal {
    eng::Ref<eng::Object> TreasureChestGo; ///< inactive while somebody carries it
    glm::vec3 TreasureResetPos{0};
    float TreasureGroundIdleTimer = 0;
    eng::Ref<eng::Object> BlueTreasureVaultGo, RedTreasureVaultGo;
    std::vector<eng::Ref<eng::Object>> TreasureIngots;
    bool PlayerCarryingTreasure = false;
    eng::Ref<eng::Object> PlayerCarriedFlagVisual; ///< the chest on the hero's back
    ActorRef TreasureCarrierBot;
    GoalOwner TreasureCarrierTeam = GoalOwner::Nobody;
    std::string TreasureCarrierDisplayName;
};

struct BossGoal {
    int BossCurrentStage = 1, BossMaxStages = 3;
    std::string ActiveBossName;
    float ActiveBossHpRatio = 0;
    float BossRaidSkillTimer = 3.2f;
    int BossRaidSkillCycle = 0;
    float BossShockwaveTimer = 0;
    eng::Ref<eng::Object> Boss02GondolaGo;
};

struct ZombieGoal {
    float ZombiePreInfectionCountdown = 0;
    bool ZombieInfectionStarted = false;
    int ZombieSurvivorMoraleStacks = 0;
    bool IsLocalPlayerZombieHero = false;
    float ZombieSupplyDropTimer = 18;
};

struct TutorialGoal {
    int TutorialStep = 0;
    std::string TutorialPromptText;
    float TutStepTimer = 0;
    std::vector<eng::Ref<eng::Object>> TutorialObjects;
    std::vector<eng::Ref<eng::Object>> TutorialTargets;
    int TutorialTargetsAlive = 0;
    eng::Ref<eng::Object> TutorialGateLeft, TutorialGateRight, TutorialChestTr;
    glm::vec3 TutorialWaypointPos{0}; ///< the centre of the gate, on the ground
};

struct ModeGoals {
    ObjectivePrompt Prompt;
    DominationGoal Domination;
    FlagGoal Flags;
    TreasureGoal Treasure;
    BossGoal Boss;
    ZombieGoal Zombies;
    TutorialGoal Tutorial;
};

} // namespace lumivex
