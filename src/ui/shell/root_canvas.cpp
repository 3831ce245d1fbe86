/*
 * Creates the canvas and its fixed layers once, and keeps references to them for the screens,
 * dialogs and effects built later. Siblings created later are drawn in front, so the order of the
 * calls in BuildRootCanvas decides what covers what. The login backdrop is the exception, since it
 * moves itself to the back.
 */
#include "ui/shell/root_canvas.h"

#include "battle/battle_controller.h"
#include "battle/view/camera_stack.h"
#include "battle/view/view_facade.h"
#include "engine/render.h"
#include "engine/ui_layout.h"
#include "ui/sprites/ui_art.h"
#include "ui/widgets/widget_factory.h"

namespace lumivex {

using namespace eng;

namespace {

constexpr glm::vec2 kReferenceSize{1366, 768};
/// Full-bleed layers extend this far past every edge, so that no seam shows.
constexpr glm::vec2 kBleed{4, 4};

Ref<Object> MakeFullBleed(std::string_view name, Object& canvas) {
    const Ref<Object> object = CreateFullscreenPanel(name, &canvas);
    // The lower corner moves out by 4 units and the upper corner too, so the layer is 8 units
    // wider and higher than the canvas.
    object->get<Rectangle>()->setOffsets(-kBleed, kBleed);
    return object;
}

} // namespace

void EnsureUiLayerRecursive(Object* root) {
    if (root) root->setLayerInSubtree(layers::kUi);
}

Ref<Object> RootCanvas::CanvasObject() const {
    return _canvas ? Ref<Object>(&_canvas->object()) : Ref<Object>();
}

void RootCanvas::BuildRootCanvas(Object& manager) {
    if (_canvas) return;
    const Ref<Object> root = Object::create("LumivexMobileCanvas", &manager);
    root->setLayer(layers::kUi);
    _canvas = root->add<eng::Canvas>();
    LumivexBattleController* battle = LumivexBattleController::Instance();
    const Ref<Camera> own = battle ? battle->View().Cameras().UiOverlayCamera() : nullptr;
    // Without a battle controller or its overlay camera, the main camera draws the interface.
    _canvas->setCamera(own ? own : mainCamera());
    _canvas->setPlaneDistance(1);
    _canvas->setSortingOrder(10);
    _canvas->setReference(kReferenceSize, 0.5f);

    _safeAreaRect = CreateFullscreenPanel("SafeAreaRoot", root)->get<Rectangle>();
    BuildLoginBackdrop(*root);

    const Ref<Object> effects = MakeFullBleed("BattleFullBleedFxRoot", *root);
    const Ref<CanvasGroup> group = effects->add<CanvasGroup>();
    // The effects lie in front of the safe area, so they would otherwise take the touches meant
    // for the HUD below them.
    group->interactable = false;
    group->takesTouches = false;
    effects->setActive(false);
    _battleFullBleedFx = effects->get<Rectangle>();
}

void RootCanvas::BuildLoginBackdrop(Object& canvas) {
    _loginFullBleedBg = MakeFullBleed("LoginFullBleedBackdrop", canvas);
    // It is created after the safe area and would cover the screens if it stayed there.
    _loginFullBleedBg->moveToFirst();
    // Each call adds a layer in front of the one before: base tone, art, then shade. The opaque
    // base tone fills the screen when no art is found.
    const auto layer = [&](std::string_view name, const Color& color) {
        const Ref<Image> image = CreateImage(name, _loginFullBleedBg, color);
        image->setTouchTarget(false);
        image->rectangle().stretch();
        return image;
    };
    layer("BaseTone", {0.08f, 0.11f, 0.18f, 1});
    if (const SpriteRef art =
            FirstUiArt({"ui_v540_login_christmas", "ui_v532_login_backdrop", "ui_v513_loading_scenic_bg"})) {
        _loginScenicArt = layer("LoginScenicArt", {});
        _loginScenicArt->setSprite(art);
        const Rect& size = art->rect();
        // The ratio is width to height, so 1600 by 900 gives 1.78. A height of 1 or less falls
        // back to 16:9, which also avoids a division by zero.
        _loginScenicArt->object().add<AspectFitter>(AspectFitter::Mode::CoverParent,
                                                    size.height > 1 ? size.width / size.height : 16 / 9.0f);
    }
    layer("LoginSoftShade", {0.03f, 0.05f, 0.1f, 0.22f});
}

} // namespace lumivex
