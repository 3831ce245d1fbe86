#pragma once

#include "content/occupation.h"
#include "content/weapon_class.h"
#include "engine/object.h"
#include "models/animation/animation_library.h"
#include "models/animation/bone_rig.h"
#include "models/animation/cloth_springs.h"
#include "models/animation/step_state.h"
#include "models/animation/weapon_grips.h"
#include "models/animation/weapon_sets.h"

#include <string>
#include <string_view>

namespace lumivex {

/// How an action blends over the current animation. Times are real seconds.
struct ActionBlend {
    bool fullBody = false;
    float speedMultiplier = 1;
    bool lockLegsWhenMoving = false;
    float blendIn = 0, blendOut = 0; ///< 0 uses the defaults
    float maxBlendWeight = 1;
};

/// One frame of an actor's movement, as reported by its owner.
struct LocomotionInput {
    glm::vec2 localMoveDir{0}; ///< x right, y forward; length 0 to 1
    bool grounded = true;
    bool jumping = false; ///< a jump begins or still rises
    float verticalVel = 0;
    float worldSpeedMps = -1; ///< if negative, estimated from the direction's length
    float yawTurnRateDegPerSec = 0;
    float fallDropMeters = 0; ///< since leaving the ground
    bool isHighJumpOrFall = false;
    float bodyYawLagDeg = 0; ///< how far the body lags behind the aim
};

/// Animates one skeleton: heroes, bosses, pets, wings and jointed props. A base clip drives the body, one
/// action is layered over it, and procedural motion adds leg direction, weapon aim and hair swing.
///
/// Owners tell it what to play; it steps itself once per frame, after all updates. A missing clip leaves the
/// pose unchanged.
class PdeSkeletonAnimator final : public eng::Component {
public:
    PdeSkeletonAnimator();
    ~PdeSkeletonAnimator() override;

    /// Builds the bones of a skeleton file. Call once, before playing anything; returns false if the file is
    /// unreadable.
    bool InitializeFromPde(std::string_view skelVirtualPath);
    static void ClearAllCaches() { ClearAnimationFiles(); }

    BoneRig Rig;

    // Set by the owner.
    std::string WeaponAnimSet = "smg_01";              ///< see weapon_sets.h
    Occupation CharacterOccupation = Occupation::None; ///< `None` is inferred from the weapon
    float AimPitchDeg = 0;
    bool InAimReadyPosture = false;
    bool IsActivelyWingFlying = false;
    bool IsBattleFrontPreview = false; ///< faces the player: no lag, no pitch
    bool DisableAutoLateUpdate = false;
    float StepThrottleInterval = 0; ///< seconds between steps for distant actors; 0 steps every frame
    std::string QueuedLoopVirtualClipPath;
    eng::Event<int> OnFootPlant{"OnFootPlant"}; ///< 0 left, 1 right

    const std::string& ActiveWeaponModelId() const { return _activeWeaponModelId; }
    /// Selects the weapon's animation set.
    void SetWeaponAnimFolderFromModel(std::string_view weaponModelId);
    bool InCombatStance() const { return _inCombatStance; }
    void SetInCombatStance(bool inCombat);

    // The base clip.
    void SetBaseClip(const ClipRecord& clip, bool loop, bool immediate = false,
                     bool preserveNormalizedPhase = false);
    void PlayWeaponState(std::string_view clipShortName, bool loop = true,
                         bool preserveNormalizedPhase = false);
    void PlayCustomClipPath(std::string_view virtualAnimPath, bool loop);
    bool PlayDirectVirtualClip(std::string_view virtualAnimPath, bool loop, bool immediate,
                               float playbackSpeed = 1, std::string_view queuedLoopAfter = {});
    void PlayDirectAvatarClip(std::string_view avatarClipShortName, bool loop);
    void PlayFlyState(std::string_view flyClipShortName = {});
    void PlayAvatarShowroomIdle(std::string_view poseKey = {});
    bool PlayLxChibiDeathClip(std::string_view killerWeaponOrIcon, bool byFall, int styleSeed);
    bool PlayLxChibiMatchEndClip(bool isVictory, bool isMvpOrSvp);
    /// Chooses the base clip from how the actor moves; once per frame, before the step.
    void UpdateLocomotion(const LocomotionInput& input);
    /// Stops at once, for an actor whose movement nobody updates any more.
    void Stand();
    /// Ends the steps of an actor who leaves the ground without `UpdateLocomotion`.
    void StopRunning();

    // The action overlay. The dead play none.
    void TriggerActionOverlay(std::string_view clipShortName, const ActionBlend& blend);
    void TriggerActionClipPath(std::string_view virtualAnimPath, const ActionBlend& blend);
    void TriggerWeaponShootOverlay(WeaponClass weaponClass, float fireIntervalSec, float speedMultiplier);
    /// A negative class means this hero's class.
    void TriggerGrenadeThrowAction(Occupation occupation = Occupation::None);
    bool PlayOriginalGesture(std::string_view gestureKey);
    bool TriggerAvatarTryOnReaction(std::string_view reactionKey);
    void CancelActiveGestureIfInterrupted();
    void SnapshotCurrentPoseForActionRetrigger();
    void NotifyContinuousFireStopped();
    void TriggerProceduralRecoilImpulse(float strength);
    /// Battle reports every shot and switch; no idle depends on it.
    void ResetCombatIdleFidget() {}
    void SetRollYawOffset(float yawOffsetDeg);
    void TriggerMeleeSpin(float sign);

    /// Advances all timers and poses the bones. A dt of 0 applies the pose immediately without advancing
    /// time.
    void StepAnimation(float dt);
    void lateUpdate() override;

    // Playback state.
    std::string_view ActiveClipName() const { return _baseClip ? std::string_view(_baseClip->Name) : ""; }
    std::string_view ActiveActionClipName() const {
        return _actionClip ? std::string_view(_actionClip->Name) : "";
    }
    std::string_view ActiveRunClipName() const { return _lastRunClip; }
    bool IsGestureActionActive() const { return _actionClip && _actionClip->Is(ClipTrait::Gesture); }
    bool IsFullBodyActionLockingLegs() const;
    bool IsRollActionActive() const { return ActionRuns(ClipTrait::Roll); }
    bool IsSpurtOrSkillActionActive() const { return ActionRuns(ClipTrait::Spurt); }
    float ActiveActionRemaining() const; ///< real seconds
    bool IsMeleeSpinning() const { return _meleeSpinTimer > 0; }
    float CurrentMeleeSpinAngleDeg() const { return _currentMeleeSpinAngleDeg; }

    // Clip selection by weapon and class. 0 guardian, 1 gunner, 2 assassin, 3 chemist.
    Occupation EffectiveOccupation() const;
    bool IsDualBladeMeleeActive() const;
    bool IsLuoiHaiScytheActive() const;
    bool IsMayCuaSawActive() const;
    /// `usedFallbackForward`: a straight run is substituted for a diagonal one.
    ClipRecord ResolveWeaponStateClip(std::string_view clipShortName, bool* usedFallbackForward = nullptr);
    ClipRecord ResolvePreferredBaseIdleClip() const;
    ClipRecord ResolveLxChibiSpinClip(std::string_view rollShortName) const;
    ClipRecord ResolveLxChibiWeaponActionClip(std::string_view shortAction) const;
    ClipRecord ResolveLxChibiLobbyShowroomClip() const;
    /// The duration in seconds, for timing an action; 0.7 when nothing is found.
    float GetClipDuration(std::string_view clipShortName, std::string_view explicitRelativePath = {}) const;
    float GetResolvedActionClipDuration(std::string_view clipShortName) const;
    /// Preloads a set's common clips.
    void PrewarmWeaponAnimSet(std::string_view animSet) const;

    // Readouts for developer tools.
    const MotionState& Motion() const { return _motion; }
    const ClothSprings& Springs() const { return _springs; }
    int DebugCachedGripHandIdxR() const { return _grips.DebugCachedGripHandIdxR(); }
    bool DebugIsHighFallRaisedArmsActive() const {
        return _motion.wasAirbornePrev && _motion.highFallTriggeredInAir;
    }
    float DebugPlaybackSpeed() const { return _playbackSpeed; }
    float DebugActionSpeed() const { return _actionSpeed; }
    float DebugActionBlend() const { return _actionBlend; }
    float DebugRollYawOffsetDeg() const { return _currentRollYawOffsetDeg; }
    int DebugSecondaryWeightedVertexCount = 0, DebugAliveArticulatedJointCount = 0, DebugFootPlantCount = 0;

private:
    using Positions = std::vector<glm::vec3>;
    using Rotations = std::vector<glm::quat>;
    struct Pose {
        Positions positions;
        Rotations rotations;
        void Set(std::size_t bone, const glm::vec3& position, const glm::quat& rotation) {
            positions[bone] = position;
            rotations[bone] = rotation;
        }
    };

    /// Properties derived from the held weapon. Cached until the weapon changes, since every step reads them.
    struct WeaponFacts {
        std::string weaponAnimSet, modelId;
        Occupation occupation = Occupation::None;
        int contentVersion = 0;
        HeldWeapon held;
        bool swaysArms = false, noFlourish = false;
        struct State {
            std::string name;
            ClipRecord clip;
            bool usedFallbackForward;
        };
        std::vector<State> states;
        ClipRecord shot;
    };
    WeaponFacts& Facts();
    ClipRecord FindWeaponStateClip(std::string_view name, bool& usedFallbackForward) const;
    std::string WeaponStateKey(std::string_view clipShortName) const;
    const ClipRecord& ShotClip();
    ClipRecord FindOverlayClip(std::string_view clipShortName) const;
    void RefreshCachedWeaponGripFromIdle();

    // Playback.
    bool ActionRuns(ClipTrait trait) const;
    /// The death clip stays until another base clip is played.
    bool LiesDead() const;
    void EnsureBaseClip();
    void ClearAction();
    void StartAction(const ClipRecord& clip, const ActionBlend& blend);
    void TakeActionBlend(const ActionBlend& blend);

    // The airborne and grounded branches of UpdateLocomotion.
    void MoveInAir(const LocomotionInput& input, float dt);
    void Land();
    void StandOrTurn(float yawTurnRate, float dt);
    void Run(const glm::vec2& direction, float magnitude, float worldSpeed, float dt);
    void SwitchRunClip(const ClipRecord& primary, bool sideChanged);

    // The stages of a step, in their order.
    void PlayQueuedLoop();
    void RaiseFootPlants(float cyclePhase);
    void SpinMelee(float dt);
    void VaryIdle();
    void VaryGaddiIdle();
    void VaryAvatarRoomIdle();
    void VaryShowroomIdle();
    void AdvanceCrossfade(StepFrame& step);
    void FindLocomotionLayers(StepFrame& step);
    void AdvanceAction(StepFrame& step);
    void TurnLegs(const StepFrame& step);
    void RaiseWeapon(StepFrame& step);
    void PoseBones(const StepFrame& step);
    void HideWeapons(const StepFrame& step);
    ClipSample SampleOf(const ClipRecord& clip, float seconds) const;
    static float Wrapped(const ClipRecord& clip, float seconds, bool loop);

    std::string _activeWeaponModelId;
    bool _inCombatStance = false;
    WeaponFacts _facts;
    MotionState _motion;
    WeaponGrips _grips;
    ClothSprings _springs;

    ClipRecord _baseClip;
    float _baseTime = 0, _playbackSpeed = 1;
    bool _baseLoop = true;
    ClipRecord _prevLiveClip; ///< keeps playing while it fades out
    float _prevLiveTime = 0, _prevLiveSpeed = 1;
    bool _prevLiveLoop = false;
    float _crossfadeTimer = 0, _activeCrossfadeDur = 0.155f;

    ClipRecord _locoSecondaryClip;
    float _locoSecondaryWeight = 0;
    int _lastRunSector = -1;
    std::string _lastRunClip = "stdrunforward";
    bool _lastRunUsedFallbackForward = false;
    float _prevNormalizedCycle = 0;

    ClipRecord _actionClip;
    float _actionTime = 0, _actionBlend = 0, _actionMaxWeight = 1, _actionSpeed = 1;
    float _actionBlendInReal = 0.055f, _actionBlendOutReal = 0.13f;
    bool _actionFullBody = false, _actionLockLegsWhenMoving = false;
    static constexpr float kActionRetriggerCrossfadeDur = 0.055f;
    float _actionRetriggerTimer = 0, _continuousShootKeepAliveTimer = 0;

    float _rollYawOffsetDeg = 0, _currentRollYawOffsetDeg = 0;
    float _meleeSpinTimer = 0, _meleeSpinDuration = 0.34f, _meleeSpinSign = 1, _currentMeleeSpinAngleDeg = 0;
    float _aimReadyUpperBlend = 0;

    float _actorPhaseOffset = 0, _aliveBreathPhase = 0, _idleOverlayTime = 0, _stepThrottleAccum = 0;
    bool _playingShowroomMenuFlourish = false, _playingGaddiVariant = false;
    int _showroomFlourishCycle = 0, _gaddiVariantCounter = 0, _avatarRoomIdleCycle = 0;

    Pose _blendFrom;           ///< where a cross-fade starts
    Pose _lastPureBone;        ///< of the last step, before smoothing
    Pose _smoothedJoint;       ///< as written to the bones
    Pose _actionRetriggerFrom; ///< the pose from which an action was retriggered
    bool _hasSmoothedJointState = false;
};

/// Plays a clip on the jointed props attached to a weapon socket.
void TriggerEquippedWeaponPropClip(const eng::Object* weaponSocket, std::string_view actionState, bool loop,
                                   float speed);

} // namespace lumivex
