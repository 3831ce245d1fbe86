#pragma once

#include "engine/object.h"

#include <string>
#include <string_view>

namespace lumivex {

struct BattleState;
struct BuiltActor;
class CameraStack;
struct HeroAppearance;
class PdeSkeletonAnimator;
class Pedestal;
struct ShowroomState;

/// How the camera sees the stage. The defaults are the lobby's view.
struct ShowroomFraming {
    float TargetScreenX = 0.22f; ///< where the hero stands, 0 at the left edge and 1 at the right
    float Distance = 5.1f;
    float LookY = 0.38f;
    float CamY = 0.54f;
    float Fov = 36;
};

/// The hero on a turntable, shown outside battle. He is rebuilt whenever what he wears or holds changes.
class Showroom {
public:
    /// The turntable's yaw at which the hero faces the camera.
    static constexpr float kCenteredFacingYaw = 180;

    Showroom(BattleState& battle, ShowroomState& shown, CameraStack& cameras, Pedestal& pedestal)
        : _battle(battle), _shown(shown), _cameras(cameras), _pedestal(pedestal) {}

    /// Sets up stage, light and camera for the lobby, once the battle is left. The first call creates them.
    void ShowStage();
    /// For the length of a battle; `ShowroomVisible` stays as it is.
    void HideStage();
    bool HasStage() const { return _turntable; }
    void SetShowroomVisible(bool visible);
    bool ShowroomVisible() const { return _showroomVisible; }
    void ApplyBalancedShowroomLighting();

    /// Every frame outside battle.
    void Step(float dt);

    /// Does nothing before the stage exists. A failure of the hero builder reaches the caller.
    void RefreshShowroomHero(bool animateStepDown = false);
    /// Rebuilds nothing while nobody is inspected.
    void ClearShowroomInspection(bool refreshHero);
    void SetShowroomAnimationPose(std::string_view poseKey);
    /// A negative index keeps the active slot.
    void StepDownFromThroneToHoldWeapon(int slotIndex);
    /// Equips the card for the active class.
    void SelectAvatarCard(int cardIdx);
    /// Equips the wing, or none for a blank id.
    void ApplyEquippedWingImmediate(std::string_view wingIdOrEmpty, bool refreshShowroomIfLobby = true,
                                    bool preserveShowroomYaw = true);
    void PlayTryOnReaction(std::string_view reactionKey);

    // The camera. Both do nothing in battle.
    void SetShowroomCameraNormalized(const ShowroomFraming& framing);
    /// Moves the camera sideways instead of shifting the lens, in front of a plain background.
    void SetShowroomCameraFraming(float horizontalShift, float distance, float targetY, float camY);

    // The turntable.
    float ShowroomYaw() const { return _showroomYaw; }
    void SetShowroomYaw(float yawDeg);
    void AlignShowroomToCenteredFacingYaw() { SetShowroomYaw(kCenteredFacingYaw); }
    /// By a horizontal drag.
    void RotateShowroom(float deltaPixelsX);

    bool HasShowroomWingMounted() const;
    std::string MountedShowroomWingToken() const;
    eng::Ref<eng::Object> Turntable() const { return _turntable; }
    eng::Ref<eng::Object> Hero() const { return _showroomHeroTr; }
    eng::Ref<eng::Object> RightSocket() const { return _showroomRightSocket; }
    eng::Ref<PdeSkeletonAnimator> Animator() const;

    // The parts of `Step` that manual stepping repeats.
    void StepHoldRotation(float dt);
    void StepDescent(float dt);

private:
    bool IsThroneMode() const;
    HeroAppearance ChooseAppearance() const;
    int ChooseRefitLevel() const;
    std::string ChoosePoseKey() const;
    void PlaceThrone();
    void PlaceHero(const BuiltActor& hero, std::string_view poseKey, bool animateStepDown);

    BattleState& _battle;
    ShowroomState& _shown;
    CameraStack& _cameras;
    Pedestal& _pedestal;

    eng::Ref<eng::Object> _showroomRoot, _turntable;
    eng::Ref<eng::Object> _showroomHeroTr, _showroomRightSocket, _showroomPet;
    eng::Ref<PdeSkeletonAnimator> _showroomAnimator;
    glm::vec3 _showroomPetBaseLocalPos{0.76f, -0.34f, 0.34f};
    glm::vec3 _stepStartLocalPos{0}, _stepTargetLocalPos{0};
    float _stepDownAnimT = 1;
    float _showroomYaw = kCenteredFacingYaw;
    bool _showroomVisible = true;
};

} // namespace lumivex
