/*
 * Sets up the cameras and the two directional lights that the lobby and the battle share.
 * EnsureCameras runs first, since it stores the owner and the main camera that the other methods
 * rely on. SyncCameraStackForMode then decides what each camera draws and clears, and can be
 * repeated after a change of mode, quality or sky. The backdrop camera draws before the main
 * camera and the interface camera after it. EnsureStudioAndSunLights gives the lights and the
 * ambient light base values, which the atmosphere refines for a match.
 */
#include "battle/view/camera_stack.h"

#include "battle/state/arena_layout.h"
#include "battle/state/battle_outside.h"
#include "battle/state/battle_state.h"
#include "battle/state/hero_aim.h"
#include "battle/state/match_progress.h"
#include "battle/view/lens_shift.h"
#include "battle/view/post_process.h"
#include "battle/view/view_blockers.h"
#include "engine/display.h"
#include "engine/ui.h"
#include "settings/player_settings.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace lumivex {

namespace {

constexpr std::string_view kKeyLightName = "Directional Light";
constexpr std::string_view kRimLightName = "Zerir Rim Fill Light";
// Indexed by quality tier, 0 to 4. The lobby replaces the value with its own shorter or longer
// distance.
constexpr std::array<float, 5> kBattleFarClipByTier{340, 480, 780, 1500, 1500};
constexpr float kLobbyFarClip = 600;

// Base values for the key light, the rim light and the ambient light; the angles are in degrees.
// In a match the atmosphere turns the key light anew and replaces the intensities and the ambient
// colours.
struct LightRig {
    glm::vec3 keyAngles;
    float keyIntensity, shadowStrength;
    glm::vec3 rimAngles;
    float rimIntensity;
    eng::Color ambientSky, ambientEquator, ambientGround;
};
constexpr LightRig kBattleLights{.keyAngles{38, -38, 0},
                                 .keyIntensity = 1.32f,
                                 .shadowStrength = 0.54f,
                                 .rimAngles{22, 146, 0},
                                 .rimIntensity = 0.46f,
                                 .ambientSky{0.88f, 0.94f, 1},
                                 .ambientEquator{0.74f, 0.82f, 0.92f},
                                 .ambientGround{0.56f, 0.62f, 0.70f}};
constexpr LightRig kBossLights{.keyAngles{38, -38, 0},
                               .keyIntensity = 1.16f,
                               .shadowStrength = 0.56f,
                               .rimAngles{22, 146, 0},
                               .rimIntensity = 0.46f,
                               .ambientSky{0.78f, 0.82f, 0.96f},
                               .ambientEquator{0.64f, 0.68f, 0.82f},
                               .ambientGround{0.46f, 0.50f, 0.62f}};
constexpr LightRig kLobbyLights{.keyAngles{34, -26, 0},
                                .keyIntensity = 1.24f,
                                .shadowStrength = 0.44f,
                                .rimAngles{18, 146, 0},
                                .rimIntensity = 0.48f,
                                .ambientSky{0.92f, 0.96f, 1},
                                .ambientEquator{0.78f, 0.84f, 0.93f},
                                .ambientGround{0.62f, 0.67f, 0.76f}};

int QualityTier() { return LumivexSettings::Instance().EffectiveQualityTier(); }

void ApplyTier(eng::Camera& camera, int tier) {
    camera.depth = 0;
    // The checked access throws for a tier outside 0 to 4 instead of reading past the table.
    camera.farPlane = kBattleFarClipByTier.at(static_cast<std::size_t>(tier));
    camera.hdr = tier >= kPostProcessTier;
    // Multisampling needs both a high enough tier and an antialiasing setting above zero.
    camera.multisampled = tier >= kPostProcessTier && eng::quality().antiAliasing > 0;
}

void DisableMsaaAndHdr(eng::Camera& camera) {
    camera.multisampled = false;
    camera.hdr = false;
}

// Gives null for a missing object, for an object without a light and for a light of another kind,
// so callers need just one test.
eng::Ref<eng::Light> DirectionalLightOf(const eng::Object* object) {
    const eng::Ref<eng::Light> light = object ? object->get<eng::Light>() : nullptr;
    return light && light->kind == eng::LightKind::Directional ? light : nullptr;
}

// Prefers the light with the expected name, then adopts another directional light of the scene,
// and creates one only as a last resort. The rim light is passed over, or one light would have to
// serve both roles.
eng::Ref<eng::Light> FindOrCreateKeyLight() {
    if (auto named = DirectionalLightOf(eng::findObject(kKeyLightName))) return named;
    for (const eng::Ref<eng::Light>& light : eng::findComponents<eng::Light>()) {
        if (light->kind == eng::LightKind::Directional && light->object().name() != kRimLightName)
            return light;
    }
    return eng::Object::create(kKeyLightName)->add<eng::Light>();
}

// Does nothing if the canvas or the camera is missing, so callers can pass on the result of a
// lookup. The whole subtree changes its layer because the layer cameras draw a single layer each.
void BindCanvas(eng::Canvas* canvas, eng::Camera* camera, int layer, float planeDistance) {
    if (!canvas || !camera) return;
    canvas->object().setLayerInSubtree(layer);
    canvas->setCamera(camera);
    canvas->setPlaneDistance(planeDistance);
}

/// The camera follows the screen's aspect again afterwards.
void RenderInto(eng::Camera& camera, eng::RenderTarget& target, float aspect) {
    const float previousAspect = camera.ownAspect;
    camera.ownAspect = aspect;
    camera.setTarget(&target);
    camera.render();
    camera.setTarget(nullptr);
    camera.ownAspect = previousAspect;
}

} // namespace

// Weighs the tier against the frame rate target, with 90 and above counting as high. Tier 2 gives
// hard shadows at 60 and none at 120; tier 3 gives soft ones at 60 and hard ones at 120.
eng::ShadowKind SunShadowsFor(int tier, int targetFps) {
    const bool highFrameRate = targetFps > 89;
    if (tier < 2 || (tier == 2 && highFrameRate)) return eng::ShadowKind::None;
    return tier == 2 || highFrameRate ? eng::ShadowKind::Hard : eng::ShadowKind::Soft;
}

eng::Ref<eng::Camera> CameraStack::MainCamera() const { return _state.Aim->MainCamera; }

// Takes in only objects without a parent, so an object that the scene has placed under another
// stays there. Before EnsureCameras there is no owner and nothing is moved.
void CameraStack::Adopt(eng::Object& object) const {
    if (_owner && !object.parent()) object.setParent(_owner, eng::Keep::World);
}

void CameraStack::EnsureCameras(eng::Object& owner) {
    // Set before the layer cameras and lights are ensured, because Adopt puts them under this
    // owner.
    _owner = &owner;
    eng::Ref<eng::Camera> camera = eng::mainCamera();
    if (!camera) {
        const eng::Ref<eng::Object> created = eng::Object::create("Main Camera");
        created->setTaggedMainCamera(true);
        camera = created->add<eng::Camera>();
    }
    // Has to precede EnsureLayerCameras, which returns at once without a main camera.
    _state.Aim->MainCamera = camera;
    // Tied to SlideCamera's radius of 0.24. At the widest field of view, 68 degrees, and a 21:9
    // screen, the corners of this near plane lie about 0.238 from the camera. A larger value here
    // would let them cut into walls.
    camera->nearPlane = 0.12f;
    ApplyTier(*camera, QualityTier());
    camera->object().getOrAdd<UltraPostProcessController>();
    camera->object().getOrAdd<CameraShowroomLensShift>();
    EnsureLayerCameras();
    EnsureStudioAndSunLights(false, false);
}

// Reuses an object of that name if there is one, so setting up again doesn't leave duplicates. The
// shared settings are written in either case, and the caller adds the clear mode, the near plane
// and the depth.
eng::Ref<eng::Camera> CameraStack::EnsureLayerCamera(std::string_view name, int layer) {
    eng::Ref<eng::Object> object = eng::findObject(name);
    if (!object) object = eng::Object::create(name);
    Adopt(*object);
    object->setPositionAndRotation(eng::kZero, eng::kIdentity);
    eng::Ref<eng::Camera> camera = object->getOrAdd<eng::Camera>();
    camera->layerMask = eng::layerBit(layer);
    camera->orthographic = false;
    camera->fieldOfView = 45;
    camera->farPlane = 100;
    DisableMsaaAndHdr(*camera);
    return camera;
}

// Creates just what is missing, so it can be called before each sync.
void CameraStack::EnsureLayerCameras() {
    if (!MainCamera()) return;
    if (!_backdropCam) {
        _backdropCam = EnsureLayerCamera("BackdropLayerCamera", eng::layers::kBackdrop);
        _backdropCam->clear = eng::Clear::Color;
        _backdropCam->background = {0.12f, 0.34f, 0.72f};
        _backdropCam->nearPlane = 0.2f;
        // Cameras draw in order of depth: the backdrop at -2, the main camera at 0, the interface
        // at 2.
        _backdropCam->depth = -2;
    }
    if (!_uiOverlayCam) {
        _uiOverlayCam = EnsureLayerCamera("UiOverlayCamera", eng::layers::kUi);
        // Clearing depth alone keeps the picture drawn so far, so the interface lies on top of it.
        _uiOverlayCam->clear = eng::Clear::DepthOnly;
        _uiOverlayCam->nearPlane = 0.05f;
        _uiOverlayCam->depth = 2;
    }
}

void CameraStack::SyncCameraStackForMode(bool inBattle) {
    EnsureLayerCameras();
    const auto& isBackdropActive = _state.Outside->IsBackdropActive;
    // The callback may be unset, so it is tested before it is called.
    const bool showsBackdrop = !inBattle && isBackdropActive && isBackdropActive();

    if (const eng::Ref<eng::Camera> camera = MainCamera()) {
        const int tier = QualityTier();
        // Resets the far plane for the battle, so the lobby's distance has to be set after this.
        ApplyTier(*camera, tier);
        // The interface has its own camera and would otherwise be drawn twice. Objects on the
        // hidden-blockers layer are left out of the picture.
        camera->layerMask = ~(eng::layerBit(eng::layers::kUi) | eng::layerBit(kHiddenBlockersLayer));
        if (inBattle) {
            camera->clear = eng::environment().sky ? eng::Clear::Sky : eng::Clear::Color;
        } else {
            camera->farPlane = kLobbyFarClip;
            // With a backdrop showing, only depth is cleared, or the main camera would wipe out
            // what the backdrop camera has drawn.
            camera->clear = showsBackdrop ? eng::Clear::DepthOnly : eng::Clear::Color;
            // Left to the backdrop camera in the lobby. In battle that camera is off and this
            // layer stays in the main camera's mask.
            camera->layerMask &= ~eng::layerBit(eng::layers::kBackdrop);
        }
        if (const auto post = camera->object().get<UltraPostProcessController>()) {
            post->setEnabled(inBattle && tier >= kPostProcessTier);
            // Copied at the time of the call, so a new sun direction reaches the post-processing
            // only through another sync.
            post->SunDirection = _state.Arena->ActiveSunDirection;
        }
    }
    if (_backdropCam) {
        DisableMsaaAndHdr(*_backdropCam);
        _backdropCam->setEnabled(showsBackdrop);
    }
    if (_uiOverlayCam) {
        DisableMsaaAndHdr(*_uiOverlayCam);
        _uiOverlayCam->setEnabled(true);
    }
}

void CameraStack::DisableLensShift() {
    const eng::Ref<eng::Camera> camera = MainCamera();
    if (!camera) return;
    if (const auto shift = camera->object().get<CameraShowroomLensShift>()) shift->Active = false;
    camera->resetProjection();
}

// Undoes the lobby's view. The background colour set here is provisional; the atmosphere's look
// replaces it.
void CameraStack::PrepareForBattle(bool isBoss) {
    DisableLensShift();
    if (const eng::Ref<eng::Camera> camera = MainCamera()) {
        camera->background = isBoss ? eng::Color(0.22f, 0.20f, 0.38f) : eng::Color(0.42f, 0.76f, 1);
        camera->object().getOrAdd<UltraPostProcessController>();
    }
    // Comes before the sync, which reads the quality tier for the far plane, HDR and
    // post-processing.
    LumivexSettings::Instance().RestoreQuality();
    SyncCameraStackForMode(true);
}

void CameraStack::EnsureLights() {
    if (!_keySunLight) {
        _keySunLight = FindOrCreateKeyLight();
        Adopt(_keySunLight->object());
    }
    if (!_rimFillLight) {
        _rimFillLight = DirectionalLightOf(eng::findObject(kRimLightName));
        if (!_rimFillLight) _rimFillLight = eng::Object::create(kRimLightName)->add<eng::Light>();
        Adopt(_rimFillLight->object());
    }
}

// Writes every value again on each call, so it also discards what an atmosphere has set on the
// lights. An atmosphere must therefore be applied after it.
void CameraStack::EnsureStudioAndSunLights(bool inBattle, bool isBoss) {
    EnsureLights();
    const int tier = QualityTier();
    const LightRig& battleRig = isBoss ? kBossLights : kBattleLights;
    // The boss flag selects a rig only in battle, but it tints both lights in the lobby too.
    const LightRig& rig = inBattle ? battleRig : kLobbyLights;

    eng::Light& key = *_keySunLight;
    key.setEnabled(true);
    key.shadows = SunShadowsFor(tier, LumivexSettings::Instance().TargetFps);
    key.shadowBias = 0.025f;
    key.shadowNormalBias = 0.22f;
    key.shadowStrength = rig.shadowStrength;
    key.color = isBoss ? eng::Color(1, 0.94f, 0.98f) : eng::Color(1, 0.985f, 0.95f);
    key.intensity = rig.keyIntensity;
    key.object().setRotation(eng::euler(rig.keyAngles));

    eng::Light& rim = *_rimFillLight;
    // The lowest tier does without the second light in battle; the lobby keeps it on every tier.
    rim.setEnabled(!inBattle || tier > 0);
    rim.shadows = eng::ShadowKind::None;
    rim.color = isBoss ? eng::Color(0.62f, 0.72f, 1) : eng::Color(0.68f, 0.86f, 1);
    rim.intensity = rig.rimIntensity;
    rim.object().setRotation(eng::euler(rig.rimAngles));

    eng::Environment& environment = eng::environment();
    environment.skyLight = rig.ambientSky;
    environment.equatorLight = rig.ambientEquator;
    environment.groundLight = rig.ambientGround;
    // Fog from the last match would otherwise remain in the lobby. In battle the fog is left to
    // the atmosphere.
    if (!inBattle) environment.fog = eng::FogKind::Off;
}

// Draws a frame by hand into a texture. The canvases are first bound to the layer cameras, since a
// canvas that isn't drawn by one of these cameras would be missing from the texture.
void CameraStack::RenderFullFrameToTexture(eng::RenderTarget& target, eng::Canvas* uiCanvas, int width,
                                           int height) {
    SyncCameraStackForMode(_state.Match->InBattle);
    if (const eng::Ref<eng::Object> backdrop = eng::findObject("ChibiBackdropCanvas"))
        BindCanvas(backdrop->get<eng::Canvas>(), _backdropCam, eng::layers::kBackdrop, 12);
    BindCanvas(uiCanvas, _uiOverlayCam, eng::layers::kUi, 1);
    // The canvases have just received a camera and a plane distance, so their layout is brought up
    // to date before they are drawn.
    eng::forceLayout();

    // The size sets the aspect alone: 1920 by 1080 gives about 1.78. A height of 0 counts as 1 to
    // avoid a division by zero.
    const float aspect = static_cast<float>(width) / static_cast<float>(std::max(height, 1));
    // These calls draw at once, so their order replaces the camera depths: backdrop, scene,
    // interface. Each later camera draws over the earlier picture as its clear mode allows.
    if (_backdropCam && _backdropCam->enabled()) RenderInto(*_backdropCam, target, aspect);
    if (const eng::Ref<eng::Camera> camera = MainCamera()) RenderInto(*camera, target, aspect);
    if (_uiOverlayCam && uiCanvas) RenderInto(*_uiOverlayCam, target, aspect);
}

} // namespace lumivex
