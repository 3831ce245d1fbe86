#pragma once

#include "engine/object.h"
#include "engine/render.h"
#include "models/animation/skeleton_animator.h"

#include <string>

namespace lumivex {

struct LeaderboardEntryInfo;
class LumivexDataManager;

/// The stage of the rankings: a turntable far away from the showroom, with lights and a camera of its own
/// that renders into a texture. It is built on first use and then kept.
class RankStage {
public:
    /// The yaws at which the hero faces the camera on the throne, and shows the weapon.
    static constexpr float kThroneYaw = 180, kWeaponYaw = 172;

    /// What the stage showed last.
    struct Inspected {
        std::string Name, Weapon;
        int Refit = 0;
    };

    RankStage() = default;
    ~RankStage();
    RankStage(const RankStage&) = delete;
    RankStage& operator=(const RankStage&) = delete;

    /// While it is active the hero moves and the camera renders every frame.
    void SetIsolatedRank3DStageActive(bool active);
    /// With its samples and depth the texture takes tens of megabytes, which a match needs more.
    void ReleaseTexture();
    /// Sizes the texture, and builds the stage when it is missing. An aspect up to 0.25 keeps the last one.
    void EnsureIsolatedRank3DStage(float targetAspect);
    /// Shows the stage with the row's hero. Like a turn, it is in the texture at the end of this frame.
    void RefreshIsolatedRank3DHero(const LeaderboardEntryInfo& entry, LumivexDataManager& content,
                                   float targetAspect);
    void RotateIsolatedRank3D(float deltaPixelsX);
    void SetIsolatedRank3DYaw(float yawDeg);
    /// For callers that read the texture before the frame's cameras have rendered.
    void RenderIsolatedRank3DCameraNow();
    void AttachIsolatedRankDragRotate(eng::Object* target);

    /// Seated on the throne, or standing with the weapon of `slot` (0 to 2). It also turns the hero to the
    /// front; all of it shows with the next refresh.
    void ChooseView(bool showThrone, int slot);
    bool ShowsThrone() const { return _rank3DShowThrone; }
    int WeaponSlot() const { return _rankSelectedWeaponSlot; }
    float Yaw() const { return _rank3DYaw; }

    eng::Ref<eng::RenderTarget> Texture() const { return _rank3DRt; }
    eng::Ref<eng::Camera> Camera() const { return _rank3DCam; }
    eng::Ref<eng::Object> Hero() const { return _rank3DHeroGo; }
    const Inspected& LastInspected() const { return _inspected; }

    /// The aspect that the texture was last sized for.
    float ViewportAspect = 1.55f;

private:
    void BuildStage();
    void ClearTurntable();
    void StepActors();

    eng::Ref<eng::Object> _rank3DRigRoot, _rank3DTurntable, _pedestal, _rank3DHeroGo;
    eng::Ref<eng::Camera> _rank3DCam;
    eng::Ref<eng::RenderTarget> _rank3DRt;
    eng::Ref<PdeSkeletonAnimator> _rank3DAnimator;
    float _rank3DYaw = kThroneYaw;
    bool _rank3DShowThrone = true;
    int _rankSelectedWeaponSlot = 0;
    Inspected _inspected;
};

} // namespace lumivex
