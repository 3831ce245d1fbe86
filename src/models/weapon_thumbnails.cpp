/*
 * Renders a weapon model once into an off-screen target and keeps the picture as a sprite, keyed
 * by the weapon token, so that later requests skip the rendering. A stage sets up model, light and
 * camera for one shot, reads the pixels back and tears everything down in its destructor. A
 * missing model, an empty picture or an exception gives a null sprite and keeps nothing, so the
 * next request tries again.
 */
#include "content/catalogs/model_catalog.h"
#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/log.h"
#include "engine/render.h"
#include "models/item_icons.h"
#include "models/model_factory.h"

#include <algorithm>
#include <exception>
#include <optional>

namespace lumivex {
namespace {

constexpr int kWidth = 160, kHeight = 112;
/// Far from everything else, and on a layer of its own.
constexpr glm::vec3 kStagePosition{0, -650, 0};

/// The temporary objects for one thumbnail. All are destroyed on return: several weapons may be rendered in
/// one frame, and none may appear in another's image.
class ThumbnailStage {
public:
    ThumbnailStage() : _targetBefore(eng::activeTarget()) {}
    ~ThumbnailStage() {
        // The earlier target becomes active again before ours is released, so a released target is
        // not left active.
        eng::setActiveTarget(_targetBefore);
        eng::RenderTarget::release(_target);
        for (const auto& object : {_camera, _light, _model}) eng::destroyNow(object.get());
    }
    // A copy would release the same target and destroy the same objects a second time.
    ThumbnailStage(const ThumbnailStage&) = delete;
    ThumbnailStage& operator=(const ThumbnailStage&) = delete;

    /// Empty when nothing of the model is visible.
    eng::Bitmap Render(std::string_view modelId) {
        _model = InstantiateModel(modelId);
        if (!_model) return {};
        _model->setPositionAndRotation(kStagePosition, eng::euler(8, -72, 4));
        // The light and the camera are masked to this layer, so a part left on another layer would
        // be missing from the picture.
        _model->setLayerInSubtree(eng::layers::kThumbnails);
        // Starts empty instead of as a box at the origin, which would stretch the bounds over the
        // 650 units up from the stage.
        std::optional<eng::Bounds> bounds;
        for (const auto& renderer : _model->getAllInSubtree<eng::Renderer>(true)) {
            if (bounds)
                bounds->include(renderer->worldBounds());
            else
                bounds = renderer->worldBounds();
        }
        if (!bounds) return {};
        _target =
            eng::RenderTarget::temporary({.width = kWidth, .height = kHeight, .depthBits = 16, .samples = 4});
        AddLight();
        AddCamera(*bounds)->render();
        eng::setActiveTarget(_target);
        eng::Bitmap image = _target->read();
        // The background is cleared to alpha 0, so a pixel with more alpha was drawn by the model.
        const bool visible = std::any_of(image.pixels.begin(), image.pixels.end(),
                                         [](const eng::Pixel& p) { return p.a > 0; });
        return visible ? image : eng::Bitmap();
    }

private:
    void AddLight() {
        _light = eng::Object::create("__WeaponThumbLight");
        _light->setRotation(eng::euler(28, -35, 0));
        const auto light = _light->add<eng::Light>();
        light->intensity = 1.45f;
        light->layerMask = eng::layerBit(eng::layers::kThumbnails);
    }
    eng::Ref<eng::Camera> AddCamera(const eng::Bounds& bounds) {
        _camera = eng::Object::create("__WeaponThumbCam");
        _camera->setPosition(bounds.center + glm::vec3(0, 0.05f, -4.5f));
        _camera->lookAt(bounds.center);
        const auto camera = _camera->add<eng::Camera>();
        // Disabled, so that it draws through the explicit render() call and not with the ordinary
        // frame.
        camera->setEnabled(false);
        camera->layerMask = eng::layerBit(eng::layers::kThumbnails);
        camera->clear = eng::Clear::Color;
        camera->background = {0, 0, 0, 0};
        camera->orthographic = true;
        const glm::vec3& half = bounds.extents;
        // The factor 0.7 is 112 / 160 and turns a half width into a half height. Extents of (1,
        // 0.2, 0.3) give 0.29 from the height and 1.32 * 0.7 = 0.924 from the width, so 0.924
        // wins. The minimums keep a tiny model from filling the frame: the result is at least 0.28
        // * 0.7 = 0.196.
        camera->orthographicHalfHeight = std::max(std::max(half.y * 1.45f, 0.18f),
                                                  std::max(std::max(half.x, half.z) * 1.32f, 0.28f) * 0.7f);
        // With the camera about 4.5 units from the centre, this keeps roughly 4.45 units in front
        // of the centre and 15.5 behind it.
        camera->nearPlane = 0.05f;
        camera->farPlane = 20;
        camera->setTarget(_target);
        return camera;
    }

    eng::Ref<eng::RenderTarget> _targetBefore, _target;
    eng::Ref<eng::Object> _model, _camera, _light;
};

} // namespace

eng::Ref<eng::Sprite> RenderOffscreenWeaponThumbnailSprite(std::string_view weaponToken) {
    LumivexDataManager* store = LumivexDataManager::Instance();
    if (!store || weaponToken.empty()) return {};
    const std::string key = "wpn3dthumb_" + std::string(weaponToken);
    if (const auto kept = store->Sprites().FindSprite(key)) return kept;
    try {
        // The stage is a temporary, so it is gone, and the earlier target active again, before the
        // texture is created. If Render throws, unwinding runs the same clean-up.
        const eng::Bitmap image =
            ThumbnailStage().Render(store->Models().ResolveVerifiedWeaponMeshPath(weaponToken, -1));
        if (image.empty()) return {};
        const auto texture = eng::Texture::create(image, false, key);
        texture->makeFinal();
        const auto sprite = eng::Sprite::create(texture);
        store->Sprites().KeepSprite(key, sprite);
        return sprite;
    } catch (const std::exception& failure) {
        eng::logWarning("[PDE] No thumbnail of {}: {}", weaponToken, failure.what());
        return {};
    }
}

} // namespace lumivex
