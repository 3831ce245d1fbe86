#pragma once

#include "engine/object.h"

#include <string>
#include <string_view>
#include <vector>

namespace lumivex {

class PdeSkeletonAnimator;

enum class WingMotionState {
    None = -1,
    ShowroomIdle,
    GroundIdle,
    GroundRun,
    JumpAscent,
    AirborneFall,
    ActiveFlight,
    LandingRegain,
};

/// Animates a wing on its owner's back. The owner sets its state every frame, and it steps itself after all
/// updates.
class WingFlapAnimator final : public eng::Component {
public:
    // The owner's state.
    bool IsGlidingOrAirborne = false;
    bool IsInBattle = false; ///< false in showrooms
    bool IsOwnerMoving = false;
    bool IsActiveWingFlight = false;
    bool IsRisePhase = false;
    float OwnerVerticalVelocity = 0;

    // Set when the wing is mounted.
    bool IsHoverboard = false;
    eng::Ref<PdeSkeletonAnimator> WingSkeleton; ///< null for a rigid wing
    std::string WingToken, WingAnimFolder;
    std::string OwnerFlyClip; ///< the owner's pose in flight, for `PlayFlyState`
    eng::Ref<eng::Object> OwnerCharacterRoot;
    eng::Ref<PdeSkeletonAnimator> OwnerCharacterSkeleton;
    eng::Ref<eng::Object> FireSocket;
    std::vector<eng::Ref<eng::Object>> AmbientEquipVfxRoots, FlightTrailVfxRoots;

    /// Captures the current transform as the rest pose, on the first call only.
    void CaptureRest();
    void StepFlap(float dt);
    void TriggerTakeoffBurstVfx();
    /// For rendering with a transparent background.
    void SetTransparentRtVfxSuppressed(bool suppressed);

    void wake() override;
    void lateUpdate() override;

private:
    void AlignWithOwner();
    void ShowEffects();
    WingMotionState ChooseState() const;
    void FlapProcedurally(float dt);
    void PlayClipOf(WingMotionState state);
    std::string ResolveFirstExistingWingClip(const std::vector<std::string_view>& candidates) const;
    void PinRootBone();

    float _phase = 0;
    glm::vec3 _baseLocalPos{0}, _baseLocalScale{1};
    glm::quat _baseLocalRot = eng::kIdentity;
    bool _captured = false;
    WingMotionState _currentState = WingMotionState::None;
    float _regainTimer = 0;
    bool _wasFlyingOrAirPrev = false;
};

} // namespace lumivex
