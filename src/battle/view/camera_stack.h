#pragma once

#include "engine/render.h"

namespace eng {
class Canvas;
}

namespace lumivex {

struct BattleState;

/// How the sun casts shadows at a quality tier. High frame rates trade shadow quality for speed.
eng::ShadowKind SunShadowsFor(int tier, int targetFps);

/// The three cameras that draw every frame (backdrop, 3D scene, UI), the two directional lights and the
/// ambient light. They are created once and reconfigured for the lobby or a battle.
class CameraStack {
public:
    explicit CameraStack(BattleState& state) : _state(state) {}

    /// Finds or creates all cameras and lights, set up for the lobby. New ones become children of `owner`.
    void EnsureCameras(eng::Object& owner);
    /// Does nothing while there is no main camera.
    void EnsureLayerCameras();
    void EnsureStudioAndSunLights(bool inBattle, bool isBoss);
    void SyncCameraStackForMode(bool inBattle);
    /// At the start of a match: no lens shift, the battle's background, the full quality tier.
    void PrepareForBattle(bool isBoss);
    void DisableLensShift();

    /// Captures backdrop, scene and UI of one frame. The canvas may be null.
    void RenderFullFrameToTexture(eng::RenderTarget& target, eng::Canvas* uiCanvas, int width, int height);

    eng::Ref<eng::Camera> MainCamera() const;
    eng::Ref<eng::Camera> BackdropCamera() const { return _backdropCam; }
    eng::Ref<eng::Camera> UiOverlayCamera() const { return _uiOverlayCam; }
    eng::Ref<eng::Light> KeySunLight() const { return _keySunLight; }
    eng::Ref<eng::Light> RimFillLight() const { return _rimFillLight; }

private:
    eng::Ref<eng::Camera> EnsureLayerCamera(std::string_view name, int layer);
    void EnsureLights();
    void Adopt(eng::Object& object) const;

    BattleState& _state;
    eng::Ref<eng::Object> _owner;
    eng::Ref<eng::Camera> _backdropCam, _uiOverlayCam;
    eng::Ref<eng::Light> _keySunLight, _rimFillLight;
};

} // namespace lumivex
