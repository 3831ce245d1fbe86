/*
 * Turns the hero's aim, motion and scope state into one camera pose per update. UpdateCamera
 * derives the aim mode from the scope overlay, smooths the field of view and the pivot, and calls
 * ReAim if the mode changed. GameplayPose then builds the pose behind the hero, which the
 * countdown flight or the front view may replace. The smoothed values and the last mode live in
 * HeroAim and carry over between updates, together with the anchor correction kept here. ReAim has
 * to run before GameplayPose, because it changes the yaw and pitch that the pose is built from.
 */
#include "battle/view/battle_camera.h"

#include "battle/arena/combat_rays.h"
#include "battle/effects/effects_facade.h"
#include "battle/effects/vfx.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/hero_body.h"
#include "battle/state/hero_motion.h"
#include "battle/state/hero_vitals.h"
#include "battle/state/match_progress.h"
#include "battle/view/aim_convergence.h"
#include "battle/view/camera_collision.h"
#include "battle/view/post_process.h"
#include "battle/view/scope.h"
#include "battle/view/view_blockers.h"
#include "engine/render.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace lumivex {

namespace {

// Smoothing rates per second.
constexpr float kFieldOfViewRate = 12, kPivotRate = 18, kPullInRate = 28, kLetOutRate = 10;
// A wall close behind the hero doesn't shorten the boom below this; the final SlideCamera then
// keeps the camera out of the wall.
constexpr float kMinBoom = 0.75f;
/// The centre of the top of the hero's capsule: no wall ever comes near it.
constexpr float kChestHeight = 1.05f;
constexpr float kHeadHeight = 1.15f, kHeadClearance = 0.55f;

// A step of 0 counts as one millisecond, so smoothed values still advance a little. Changes that
// must show at once skip the smoothing instead.
float SmoothingFactor(float rate, float dt) { return eng::smoothing(rate, std::max(dt, 0.001f)); }

// Every overlay apart from none and the two optical ones gives Aim, so raising the shield also
// brings the closer rig and the narrower view.
CameraAimMode CameraModeOf(WeaponScopeOverlayMode overlay) {
    using Overlay = WeaponScopeOverlayMode;
    if (overlay == Overlay::None) return CameraAimMode::Free;
    const bool optical = overlay == Overlay::SniperOptical || overlay == Overlay::CrossbowOptical;
    return optical ? CameraAimMode::Optical : CameraAimMode::Aim;
}

} // namespace

void BattleCamera::ToggleFrontPreviewCamera() {
    _state.Aim->IsFrontPreviewCameraActive = !_state.Aim->IsFrontPreviewCameraActive;
}

void BattleCamera::UpdateCamera(float dt) {
    HeroAim& aim = *_state.Aim;
    if (!_state.Body->PlayerGo || !aim.MainCamera) return;
    eng::Camera& camera = *aim.MainCamera;
    // A dead hero has no overlay, which puts the camera in Free mode and lets the aura and the
    // scope view go.
    const bool alive = _state.Vitals->PlayerAlive;
    const bool playing = _state.Match->InBattle && alive;
    const bool inCountdown = _state.Match->IsInPreMatchCountdown();

    const WeaponScopeOverlayMode overlay = alive ? _scope.ScopeOverlayMode() : WeaponScopeOverlayMode::None;
    const CameraAimMode mode = CameraModeOf(overlay);
    const bool optical = mode == CameraAimMode::Optical;
    UpdateShieldGuardAura(overlay == WeaponScopeOverlayMode::ShieldGuard, dt);

    // A change counts only between two consecutive gameplay updates. After the countdown, the
    // front view or a death the last mode is None, so the aim isn't corrected from a view that the
    // player didn't have.
    const bool modeChanged = playing && !inCountdown && !aim.IsFrontPreviewCameraActive &&
                             aim.LastCamAimMode != CameraAimMode::None && aim.LastCamAimMode != mode;
    // Entering or leaving an optical scope jumps to its field of view. A change between Free and
    // Aim eases, for example from 62 to 40 degrees.
    const bool scopeChanged = modeChanged && (optical || aim.LastCamAimMode == CameraAimMode::Optical);
    const float targetFieldOfView = TargetFieldOfView(mode);
    camera.fieldOfView = scopeChanged ? targetFieldOfView
                                      : eng::lerp(camera.fieldOfView, targetFieldOfView,
                                                  SmoothingFactor(kFieldOfViewRate, dt));

    // Only the pivot's height is smoothed, which softens steps and landings; x and z follow the
    // hero exactly. On a mode change the height snaps, so that ReAim and the new pose work from
    // the hero's real position.
    const glm::vec3 hero = _state.Body->Position();
    aim.SmoothedCamPivotY =
        modeChanged ? hero.y : eng::lerp(aim.SmoothedCamPivotY, hero.y, SmoothingFactor(kPivotRate, dt));
    const glm::vec3 pivot(hero.x, aim.SmoothedCamPivotY, hero.z);
    if (modeChanged) ReAim(pivot, mode);

    // Computed even when another view is shown: the countdown blends into this pose, and the boom
    // and the anchor correction stay up to date for the return to it.
    Pose pose = GameplayPose(pivot, mode, modeChanged, dt);
    // Cleared first and set again only in the gameplay branch. ReAim above still needed the old
    // value.
    aim.LastCamAimMode = CameraAimMode::None;
    // An optical scope takes precedence over the countdown flight and the front view.
    if (inCountdown && !optical) {
        pose = CountdownPose(pose, targetFieldOfView, camera.fieldOfView);
    } else if (aim.IsFrontPreviewCameraActive && !optical && alive) {
        pose = FrontViewPose(pivot);
    } else if (playing) {
        aim.LastCamAimMode = mode;
    }
    // The pose is written before the steps below, because UpdateSunExposure casts its ray from the
    // camera's new position.
    camera.object().setPositionAndRotation(pose.position, pose.rotation);
    UpdateSunExposure(dt);

    // A corner can push the camera into the hero's head, which would then fill the view.
    const bool insideHead = glm::distance(pose.position, hero + eng::kUp * kHeadHeight) < kHeadClearance;
    _scope.SetPlayerScopeHidden(optical || insideHead);
    HideViewBlockers(_state, {pose.position, pose.rotation * eng::kForward}, optical);
}

// Casts one ray towards the sun and eases the exposure to 0 if combat geometry blocks it, or to 1
// if not, so the glow fades instead of flickering at edges. When the sun isn't ahead the ray is
// skipped and the last exposure stays.
void BattleCamera::UpdateSunExposure(float dt) const {
    constexpr float kSceneDepth = 300, kRate = 14;
    const eng::Object& camera = _state.Aim->MainCamera->object();
    const auto post = camera.get<UltraPostProcessController>();
    if (!post || !post->enabled() || !post->IsSunAhead()) return;
    const eng::Ray toSun(camera.position(), glm::normalize(post->SunDirection));
    const float exposure = RaycastCombatWorld(_state, toSun, kSceneDepth) ? 0.0f : 1.0f;
    post->SunExposure = eng::lerp(post->SunExposure, exposure, SmoothingFactor(kRate, dt));
}

void BattleCamera::UpdateShieldGuardAura(bool shown, float dt) {
    if (!shown) {
        // The aura is hidden rather than destroyed, so raising the shield again can reuse it.
        if (_shieldGuardAuraGo) _shieldGuardAuraGo->setActive(false);
        return;
    }
    const QuadLook look{
        .Texture = "vfx/textures/vfx_protect_cover.dds", .Tint{0.28f, 0.85f, 1, 0.82f}, .Scale = 2.3f};
    _effects.Fx().EnsurePersistentAuraQuad(_shieldGuardAuraGo, "ShieldGuardAura3D", look, 0.88f);
    if (_shieldGuardAuraGo) _shieldGuardAuraGo->turn({0, 0, 95 * dt});
}

// The aim modes come before movement, and flying comes before the dash. A flying hero who aims
// gets 40 degrees, not 68.
float BattleCamera::TargetFieldOfView(CameraAimMode mode) const {
    if (mode == CameraAimMode::Optical) return _state.Aim->SniperHighZoom ? 14 : 24;
    if (mode == CameraAimMode::Aim) return 40;
    if (_state.Motion->Wing.IsWingFlying) return 68;
    return _state.Motion->Dash.SpurtDashTimer > 0 ? 66.5f : 62;
}

// The height is added along the world's up axis, while the shoulder and forward offsets turn with
// the view. Looking up or down therefore doesn't tilt the height offset.
glm::vec3 BattleCamera::Anchor(const glm::vec3& pivot, CameraAimMode mode) const {
    const CameraRigOffsets rig = GetCameraModeRigOffsets(mode, _state.Motion->Wing.IsWingFlying);
    return pivot + eng::kUp * rig.Height +
           ViewRotation(*_state.Aim) * glm::vec3(rig.Shoulder, 0, rig.ForwardOffset);
}

// Keeps the crosshair on its target across a mode change. It rebuilds the ray of the previous rig,
// finds the point it aims at and turns yaw and pitch until the new rig aims there as well.
void BattleCamera::ReAim(const glm::vec3& pivot, CameraAimMode mode) {
    const HeroAim& aim = *_state.Aim;
    const CameraAimMode previous = aim.LastCamAimMode;
    float boom = GetCameraModeRigOffsets(previous, _state.Motion->Wing.IsWingFlying).Distance;
    // A wall may have shortened the boom, so the smoothed length is closer to what was on screen
    // than the rig's full distance. Optical mode, or a length near zero, uses the rig's value.
    if (previous != CameraAimMode::Optical && aim.SmoothedCamDist > 0.05f) boom = aim.SmoothedCamDist;
    const glm::vec3 forward = ViewRotation(aim) * eng::kForward;
    // Includes the last anchor correction, so the ray starts where a wall had pushed the camera,
    // not at the rig's ideal place.
    const eng::Ray previousRay(Anchor(pivot, previous) + _anchorCorrection - forward * boom, forward);

    const glm::vec3 opticalEye =
        pivot + eng::kUp * GetCameraModeRigOffsets(CameraAimMode::Optical, false).Height;
    const glm::vec3 target =
        _convergence.ResolveExactAimConvergenceTarget(previousRay, previous, mode, opticalEye);
    _convergence.ConvergeYawPitchToCameraModeTarget(pivot, target, mode, aim.DisplayRecoilPitch,
                                                    aim.DisplayRecoilYaw);
}

BattleCamera::Pose BattleCamera::GameplayPose(const glm::vec3& pivot, CameraAimMode mode, bool modeChanged,
                                              float dt) {
    const bool snaps = modeChanged || mode == CameraAimMode::Optical;
    const glm::quat rotation = ViewRotation(*_state.Aim);
    const glm::vec3 backward = rotation * -eng::kForward;

    // The anchor lies outside the hero's capsule, so a wall beside or above him can swallow it.
    const glm::vec3 rigAnchor = Anchor(pivot, mode);
    // The old correction fades and is offered to the slide as a wish. If the wall is still there
    // the slide pushes the anchor out again; if not, the anchor glides back to the rig. Snapping
    // drops the correction at once.
    _anchorCorrection *= snaps ? 0 : 1 - SmoothingFactor(kLetOutRate, dt);
    const glm::vec3 chest = _state.Body->Position() + eng::kUp * kChestHeight;
    const glm::vec3 anchor = SlideCamera(_state, chest, rigAnchor + _anchorCorrection);
    _anchorCorrection = anchor - rigAnchor;

    float desired = GetCameraModeRigOffsets(mode, _state.Motion->Wing.IsWingFlying).Distance;
    // A rig without a boom needs no cast. Otherwise a hit at 2.0 gives a length of 1.86, and a hit
    // at 0.5 gives 0.75 because of the minimum.
    if (desired > 0.05f) {
        if (const std::optional<float> hit = CastCameraBoom(_state, {anchor, backward}, desired))
            desired = std::max(*hit - 0.14f, kMinBoom);
    }
    // A reference into HeroAim, so the length is kept for the next update and for ReAim.
    float& boom = _state.Aim->SmoothedCamDist;
    // Shortening is nearly three times as fast as lengthening: the camera gets clear of a wall
    // quickly and drifts back calmly.
    boom = snaps ? desired
                 : eng::lerp(boom, desired, SmoothingFactor(desired < boom ? kPullInRate : kLetOutRate, dt));

    // The boom has a minimum length and shortens gradually; neither may take the camera through a wall.
    return {SlideCamera(_state, anchor, anchor + backward * boom), rotation};
}

BattleCamera::Pose BattleCamera::CountdownPose(const Pose& gameplay, float gameplayFieldOfView,
                                               float& fieldOfView) const {
    constexpr float kOrbitFieldOfView = 58, kBlendSeconds = 1.2f;
    const ArenaLayout& arena = *_state.Arena;
    const float remaining = _state.Match->PreMatchCountdownRemaining;
    const glm::vec3 center = (arena.BlueBasePos + arena.RedBasePos) * 0.5f;
    // The clamps keep small and large arenas in view. Bases 60 units apart give a radius of 31.2
    // and a height of 37.2; at 28 apart the height is held at 24.
    const float span = std::clamp(glm::distance(arena.BlueBasePos, arena.RedBasePos), 28.0f, 82.0f);
    const float radius = span * 0.52f;
    const float height = std::clamp(span * 0.62f, 24.0f, 40.0f);
    // Turns by 0.2 radians a second, from 0.68 with 10 seconds left to 2.68 at zero.
    const float angle = (10 - remaining) * 0.2f + 0.68f;
    const glm::vec3 position = center + glm::vec3(std::cos(angle) * radius, height, std::sin(angle) * radius);
    const glm::quat rotation = eng::lookRotation(center + eng::kUp * 1.5f - position);

    // The blend starts in the last 1.2 seconds, is half done at 0.6 and complete at zero. The
    // flight then ends exactly in the gameplay pose, without a jump.
    const float blend = eng::smoothstep(1 - remaining / kBlendSeconds);
    fieldOfView = eng::lerp(kOrbitFieldOfView, gameplayFieldOfView, blend);
    return {eng::lerp(position, gameplay.position, blend), eng::slerp(rotation, gameplay.rotation, blend)};
}

BattleCamera::Pose BattleCamera::FrontViewPose(const glm::vec3& pivot) const {
    const eng::Object& hero = *_state.Body->PlayerGo;
    // Goes from 0 at a pitch of 8 degrees to 1 at 44. At a pitch of 26 it is 0.5, which raises the
    // camera to 27.5 degrees, lowers the look-at point to 0.57 above the pivot and sets the boom
    // to 2.825.
    const float lookDown = eng::clamp01((_state.Aim->Pitch - 8) / 36);
    const glm::vec3 flat = eng::normalizeSafe(hero.forward() + hero.right() * (0.24f * lookDown));
    const float elevation = glm::radians(10 + 35 * lookDown);
    const glm::vec3 direction =
        eng::normalizeSafe(flat * std::cos(elevation) + eng::kUp * std::sin(elevation));
    const glm::vec3 origin = pivot + eng::kUp * (0.84f - 0.54f * lookDown);

    float boom = 2.9f - 0.15f * lookDown;
    if (const std::optional<float> hit = CastCameraBoom(_state, {origin, direction}, boom))
        boom = std::max(*hit - 0.15f, 1.1f);
    const glm::vec3 chest = hero.position() + eng::kUp * kChestHeight;
    const glm::vec3 position = SlideCamera(_state, chest, origin + direction * boom);
    // The rotation is computed from the final position, so the view stays on the look-at point
    // even when a wall has moved the camera aside.
    return {position, eng::lookRotation(origin - position)};
}

} // namespace lumivex
