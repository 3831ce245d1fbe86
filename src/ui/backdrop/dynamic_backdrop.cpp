/*
 * Builds one canvas with a plate, a wash, rays, clouds, emblems and sparkles, and switches and
 * animates them for three scenes. EnsureInitialized creates the objects once from the constant
 * tables below. SetBackdropScene then picks the plate and decides what is shown, while update
 * passes the frame's time to StepAnimation as long as the backdrop is visible. The scene and the
 * theme are shared state and must be stored before the plate and the sparkle image are chosen,
 * because PlateOf and Snows read them.
 */
#include "ui/backdrop/dynamic_backdrop.h"

#include "battle/battle_controller.h"
#include "battle/state/battle_state.h"
#include "battle/state/match_progress.h"
#include "battle/view/camera_stack.h"
#include "battle/view/view_facade.h"
#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/clock.h"
#include "engine/store.h"
#include "ui/backdrop/backdrop_sprites.h"
#include "ui/widgets/aspect_cover_fitter.h"

#include <fmt/format.h>

#include <algorithm>
#include <span>

namespace lumivex {
namespace {

// The first controller to run EnsureInitialized is stored here. Another one that calls it returns
// before building a canvas, so that two skies don't overlap.
eng::Ref<ChibiDynamicBackdropController> instance;

constexpr int kLayer = 4;
constexpr float kPlaneDistance = 12;
// Colours the plate until an image is found. SetBackdropScene then changes it to white, since the
// blue would tint the painting.
constexpr eng::Color kPlainSky{0.22f, 0.62f, 0.96f, 1};

// The speed is in canvas units per second, to the right. A scale of 1 gives a cloud of 220 by 96
// units.
struct Cloud {
    glm::vec2 position;
    float scale, speed;
};
constexpr Cloud kClouds[] = {
    {{-460, 250}, 1.15f, 14}, {{-120, 305}, 0.95f, 9}, {{240, 235}, 1.25f, 18},
    {{560, 290}, 0.85f, 11},  {{50, 165}, 0.72f, 7},   {{-620, 195}, 1.05f, 12},
};
/// In the lobby, only the elements that float above the panels are shown.
constexpr float kHighCloud = 245;

constexpr glm::vec2 kEmblems[] = {{-530, 180}, {-210, 280}, {-60, 110}, {390, 220}};
constexpr std::string_view kEmblemImages[] = {"ui/skinf/lobby/wing01_indie.tga",
                                              "ui/skinf/lobby/choujiang_chibang.tga"};

/// The plates of a scene, the best first. Those with a folder come from the archives, which may be mounted
/// later.
constexpr std::string_view kLoginPlates[] = {"UI_v540/ui_v540_login_christmas",
                                             "ui/skinf/levellogin/bg_lay_0.dds",
                                             "chibi_login_plaza",
                                             "chibi_lobby_sky_v27",
                                             "chibi_lobby_sky_v23",
                                             "chibi_lobby_sky"};
constexpr std::string_view kStudioPlates[] = {"chibi_charcreate_studio",
                                              "chibi_lobby_sky_v27",
                                              "chibi_lobby_sky_v23",
                                              "chibi_lobby_sky",
                                              "mesh/scene/avatarroom/bg_wide01.dds",
                                              "chibi_login_plaza"};
constexpr std::string_view kLobbyPlates[] = {"UI_v540/ui_v540_lobby_christmas",
                                             "chibi_lobby_sky_v510",
                                             "chibi_lobby_sky_v509",
                                             "chibi_lobby_sky_v27",
                                             "chibi_lobby_sky_v23",
                                             "chibi_lobby_sky",
                                             "mesh/scene/avatarroom/bg_wide01.dds",
                                             "chibi_charcreate_studio",
                                             "chibi_login_plaza"};

// Any scene other than 0 and 1 gets the lobby's list. The tables differ in length, so the branches
// are spans of dynamic extent, which gives them a common type.
std::span<const std::string_view> PlateNames(int scene) {
    return scene == 0   ? std::span(kLoginPlates)
           : scene == 1 ? std::span<const std::string_view>(kStudioPlates)
                        : std::span<const std::string_view>(kLobbyPlates);
}

// The colour depends on the index and the theme alone, so recolouring a star is repeatable. With
// the theme on, stars 0, 3, 6 and so on are cream and the rest icy white; otherwise gold and light
// blue alternate.
eng::Color StarColor(std::size_t index, bool christmas) {
    if (christmas)
        return index % 3 == 0 ? eng::Color{1, 0.96f, 0.8f, 0.86f} : eng::Color{0.94f, 0.98f, 1, 0.9f};
    return index % 2 == 0 ? eng::Color{1, 0.92f, 0.42f, 0.78f} : eng::Color{0.55f, 0.94f, 1, 0.78f};
}

eng::Ref<eng::Image> AddImage(const std::string& name, eng::Canvas& canvas, const eng::Color& color,
                              eng::Sprite* sprite, const glm::vec2& position, const glm::vec2& size) {
    const eng::Ref<eng::Image> image =
        eng::Object::create(name, &canvas.object())->add<eng::Image>(color, sprite);
    // The images are decoration and must not take touches meant for the screens.
    image->setTouchTarget(false);
    image->rectangle().setAnchoredPosition(position);
    image->rectangle().setSizeDelta(size);
    return image;
}

/// Plates are the largest images and are only drawn, so their pixels are not kept beside the GPU's copy.
eng::Ref<eng::Texture> LoadPlate(std::string_view name) {
    // These files are read through the data manager, so the result is null until it exists.
    // PlateOf takes null as a reason to try the next name.
    if (name.ends_with(".dds")) {
        auto* data = LumivexDataManager::Instance();
        return data ? data->Sprites().LoadTexture(name, {1600, false, false}) : nullptr;
    }
    eng::Ref<eng::Texture> plate = eng::resourceTexture(fmt::format("RivivOri/{}", name));
    if (plate) plate->makeFinal();
    return plate;
}

void Show(const eng::Graphic* graphic, bool shown) {
    if (graphic) graphic->object().setActive(shown);
}

} // namespace

ChibiDynamicBackdropController* ChibiDynamicBackdropController::Instance() { return instance; }

void ChibiDynamicBackdropController::EnsureInitialized() {
    // A second controller stays without a canvas, which is why SetBackdropScene and StepAnimation
    // check for one.
    if (instance && instance != this) return;
    instance = this;
    if (_bgCanvas) return;
    _christmasTheme = eng::preferences().getInt("lx_cfg_christmas_theme", 1) != 0;
    BuildCanvas();
    BuildSky();
    BuildFloats();
    BuildStars();
    // Has to follow the build steps, so that their objects are already in the subtree.
    _bgCanvas->object().setLayerInSubtree(kLayer);
}

void ChibiDynamicBackdropController::BuildCanvas() {
    _bgCanvas = eng::Object::create("ChibiBackdropCanvas", &object())->add<eng::Canvas>();
    _bgCanvas->setPlaneDistance(kPlaneDistance);
    _bgCanvas->setSortingOrder(-20);
    _bgCanvas->setReference({1366, 768}, 0.5f);
    BindCamera();
}

/// From back to front: plate, wash, rays, clouds.
void ChibiDynamicBackdropController::BuildSky() {
    _bgPlate =
        eng::Object::create("AiChibiPlate", &_bgCanvas->object())->add<eng::RawImage>(nullptr, kPlainSky);
    _bgPlate->setTouchTarget(false);
    _bgPlate->rectangle().stretch({0, 0}, {1, 1}, {-28, -18}, {28, 18});

    const auto wash = AddImage("SkyLuminanceWash", *_bgCanvas, {0.75f, 0.92f, 1, 0.08f}, nullptr, {}, {});
    wash->rectangle().stretch();
    _washGo = &wash->object();

    const auto rays = AddImage("HeroSunburst", *_bgCanvas, {1, 0.92f, 0.55f, 0.28f}, GetBackdropRaySprite(),
                               {}, {720, 720});
    rays->rectangle().setAnchors({0.22f, 0.5f}, {0.22f, 0.5f});
    _sunburstRect = &rays->rectangle();

    for (const Cloud& cloud : kClouds) {
        const std::size_t index = _clouds.size();
        const auto image =
            AddImage(fmt::format("ChibiCloud_{}", index), *_bgCanvas, kWhite.withAlpha(0.52f),
                     GetBackdropCloudSprite(), cloud.position, glm::vec2(220, 96) * cloud.scale);
        // The phase grows by 1.4 from cloud to cloud, so they don't bob in step: cloud 2 starts at
        // 2.8.
        _clouds.push_back({image, cloud.speed, cloud.position.y, 1.4f * static_cast<float>(index)});
    }
}

void ChibiDynamicBackdropController::BuildFloats() {
    auto* data = LumivexDataManager::Instance();
    for (const glm::vec2& position : kEmblems) {
        const std::size_t index = _floats.size();
        const auto step = static_cast<float>(index);
        // Only the first two emblems have an image of their own, and they fall back to the star if
        // it or the data manager is missing. The other two use the star from the start, smaller
        // and more golden.
        const bool large = index < std::size(kEmblemImages);
        SpriteRef sprite;
        if (large && data) sprite = data->Sprites().LoadUiSprite(kEmblemImages[index]);
        const auto image =
            AddImage(fmt::format("ChibiFloatEmblem_{}", index), *_bgCanvas,
                     large ? eng::Color{1, 1, 1, 0.56f} : eng::Color{1, 0.88f, 0.35f, 0.72f},
                     sprite ? sprite : GetBackdropStarSprite(), position, glm::vec2(large ? 68 : 54));
        image->setKeepsAspect(true);
        // Each emblem swings wider and faster than the one before: number 0 moves 12 units up and
        // down at speed 1.6, number 3 moves 24 units at 2.95.
        _floats.push_back(
            {&image->rectangle(), position, 12 + 4 * step, 1.6f + 0.45f * step, 8, 2.1f * step});
    }
}

void ChibiDynamicBackdropController::BuildStars() {
    constexpr int kStars = 16;
    for (int i = 0; i < kStars; ++i) {
        // The remainders scatter the stars without random numbers, so the pattern is the same on
        // each start. Star 5 gets x = 410 - 600 = -190 and y = 485 % 480 - 220 = -215.
        const glm::vec2 position(82 * i % 1200 - 600, 97 * i % 480 - 220);
        const auto image =
            AddImage(fmt::format("StarSparkle_{}", i), *_bgCanvas, StarColor(_stars.size(), false),
                     GetBackdropStarSprite(), position, glm::vec2(16 + 6 * (i & 3)));
        _stars.push_back({image, 10 + 3.5f * static_cast<float>(i % 5),
                          2.4f + 0.9f * static_cast<float>(i % 3), 0.85f * static_cast<float>(i)});
    }
}

// Runs on each animated frame, so a backdrop camera that the battle provides later is picked up.
// That camera has priority. Without it the canvas keeps the camera it has, and the main camera
// only fills a gap.
void ChibiDynamicBackdropController::BindCamera() {
    LumivexBattleController* battle = LumivexBattleController::Instance();
    const eng::Ref<eng::Camera> own = battle ? battle->View().Cameras().BackdropCamera() : nullptr;
    const eng::Ref<eng::Camera> bound = _bgCanvas->camera();
    if (own && own.get() != bound.get())
        _bgCanvas->setCamera(own);
    else if (!bound)
        _bgCanvas->setCamera(eng::mainCamera());
}

// Searches from the best name on each call, so a better plate whose archive was mounted in the
// meantime replaces the present one. The present plate is returned when its own name comes up,
// which saves loading it again. With the theme off, the lobby's search starts at its second name.
// On null the caller leaves the old texture in place.
ChibiDynamicBackdropController::Plate ChibiDynamicBackdropController::PlateOf(int scene) {
    for (const std::string_view name : PlateNames(scene)) {
        if (!_christmasTheme && name.ends_with("_christmas")) continue;
        if (name == _plateName && _bgPlate->texture()) return _bgPlate->texture();
        if (const Plate plate = LoadPlate(name)) {
            // The view stays valid because it points to a literal in the tables above.
            _plateName = name;
            return plate;
        }
    }
    return nullptr;
}

/// The lobby's plate covers the canvas exactly; the others extend a little beyond its edges.
void ChibiDynamicBackdropController::FitPlate() {
    _bgPlate->rectangle().setAnchoredPosition({0, 0});
    _bgPlate->object().setLocalScale(_sceneMode == 2 ? 1.0f : 1.035f);
}

/// The lobby's sun and trees keep their shape on every screen. The studio is stretched instead, so that its
/// light falls on the hero.
void ChibiDynamicBackdropController::CropPlate(const eng::Texture& plate) {
    const eng::Ref<AspectCoverRawImageFitter> fitter =
        _bgPlate->object().getOrAdd<AspectCoverRawImageFitter>();
    constexpr float kUncropped = 0;
    fitter->SrcAspect = _sceneMode == 2 ? Number(plate.width()) / Number(plate.height()) : kUncropped;
    // Back to the whole image first, so that a crop made for the previous plate isn't carried into
    // the new fit.
    _bgPlate->setTextureRect({0, 0, 1, 1});
    fitter->ApplyFitNow();
}

void ChibiDynamicBackdropController::SetBackdropScene(bool visible, int sceneMode) {
    EnsureInitialized();
    _visible = visible;
    _sceneMode = std::clamp(sceneMode, 0, 2);
    if (!_bgCanvas) return;
    // Set before BindCamera runs below, so that a camera from an earlier battle doesn't stay bound
    // when there is no battle camera to replace it.
    _bgCanvas->setCamera(eng::mainCamera());
    _bgCanvas->object().setActive(visible);

    if (_bgPlate) {
        if (const Plate plate = PlateOf(_sceneMode)) {
            _bgPlate->setTexture(plate);
            _bgPlate->setColor(kWhite);
            CropPlate(*plate);
        }
        // Outside the lobby the edges are pushed outwards. On a canvas 1366 units wide the plate
        // becomes 1366 + 2 * 24 = 1414 wide, and FitPlate scales that to about 1463.
        const glm::vec2 bleed = _sceneMode == 2 ? glm::vec2(0) : glm::vec2(24, 14);
        _bgPlate->rectangle().setOffsets(-bleed, bleed);
        FitPlate();
    }
    if (_washGo) _washGo->setActive(_sceneMode == 1);
    if (_sunburstRect) {
        // The lobby hides the rays but still has an entry, so that each clamped scene is a valid
        // index.
        constexpr glm::vec2 kSunburstAnchors[] = {{0.5f, 0.78f}, {0.25f, 0.48f}, {0.22f, 0.48f}};
        const glm::vec2 anchor = kSunburstAnchors[_sceneMode];
        _sunburstRect->object().setActive(visible && _sceneMode != 2);
        _sunburstRect->setAnchors(anchor, anchor);
        _sunburstRect->setAnchoredPosition({0, 0});
    }
    for (const FloatItem& item : _floats) {
        if (item.Rect) item.Rect->object().setActive(visible && _sceneMode == 1);
    }
    for (const CloudItem& cloud : _clouds) {
        // In the lobby the clouds at heights 250, 305 and 290 stay, and those at 235, 165 and 195
        // are hidden.
        Show(cloud.Img, visible && (_sceneMode != 2 || cloud.BaseY >= kHighCloud));
        if (cloud.Img) cloud.Img->setAlpha(_sceneMode == 2 ? 0.18f : 0.52f);
    }
    // Stars and snow share the same images. StepStar chooses the motion by the same Snows test, so
    // picture and motion change together.
    const SpriteRef sparkle = Snows() ? GetBackdropSnowSprite() : GetBackdropStarSprite();
    for (const StarSparkle& star : _stars) {
        Show(star.Img, visible);
        if (star.Img) star.Img->setSprite(sparkle);
    }

    BindCamera();
    _bgCanvas->object().setLayerInSubtree(kLayer);
    // Comes last, when the canvas has its camera, plate and visibility, because IsBackdropActive
    // depends on the latter two.
    if (LumivexBattleController* battle = LumivexBattleController::Instance())
        battle->View().Cameras().SyncCameraStackForMode(battle->State().Match->InBattle);
}

void ChibiDynamicBackdropController::SetChristmasTheme(bool enabled) {
    EnsureInitialized();
    _christmasTheme = enabled;
    for (std::size_t i = 0; i < _stars.size(); ++i) {
        if (_stars[i].Img) _stars[i].Img->setColor(StarColor(i, enabled));
    }
    // The plate and the sparkle image depend on the theme, so the whole scene is applied again,
    // after the new theme is stored.
    SetBackdropScene(_visible, _sceneMode);
}

bool ChibiDynamicBackdropController::IsBackdropActive() const {
    // A plate texture is required: the plain sky colour alone doesn't count as an active backdrop.
    return _visible && _bgCanvas && _bgCanvas->object().activeInHierarchy() && ActivePlateTexture();
}

eng::Ref<eng::Texture> ChibiDynamicBackdropController::ActivePlateTexture() const {
    return _bgPlate ? _bgPlate->texture() : nullptr;
}

void ChibiDynamicBackdropController::update() {
    if (_visible) StepAnimation(eng::unscaledDeltaTime());
}

void ChibiDynamicBackdropController::StepAnimation(float dt) {
    if (!_visible || !_bgCanvas) return;
    BindCamera();
    // Limits the jump after a stall. If a frame takes two seconds, the fastest cloud moves 18 *
    // 0.1 = 1.8 units instead of 36.
    dt = std::clamp(dt, 0.01f, 0.1f);
    _time += dt;
    if (_sunburstRect) _sunburstRect->object().setLocalRotation(eng::euler(0, 0, 12 * _time));
    if (_bgPlate) FitPlate();
    for (const CloudItem& cloud : _clouds) {
        if (!cloud.Img) continue;
        eng::Rectangle& rect = cloud.Img->rectangle();
        // x continues from the last frame, while y is computed afresh from BaseY, so errors in
        // height can't add up. At 820 even the widest cloud, 275 units, has practically left a
        // canvas 1366 units wide, and it enters again from the left.
        const float x = rect.anchoredPosition().x + dt * cloud.Speed;
        rect.setAnchoredPosition(
            {x > 820 ? -820 : x, cloud.BaseY + 8 * std::sin(cloud.Phase + 0.9f * _time)});
    }
    for (const FloatItem& item : _floats) {
        if (!item.Rect) continue;
        // One sine drives both height and tilt, so an emblem leans furthest at the top and bottom
        // of its path.
        const float swing = std::sin(item.Phase + item.Speed * _time);
        const glm::vec2 offset(10 * std::sin(item.Phase + 0.8f * _time), item.AmpY * swing);
        item.Rect->setAnchoredPosition(item.BasePos + offset);
        item.Rect->object().setLocalRotation(eng::euler(0, 0, item.RotAmp * swing));
    }
    for (StarSparkle& star : _stars) {
        if (star.Img) StepStar(star, dt);
    }
}

/// Sparkles rise and twinkle; snow falls and sways.
void ChibiDynamicBackdropController::StepStar(StarSparkle& star, float dt) const {
    // Stays between 0.45 and 1, so a star doesn't go out completely. For snow the alpha varies
    // less, from 0.55 + 0.4 * 0.45 = 0.73 to 0.95.
    const float glow = 0.45f + 0.55f * std::abs(std::sin(star.Phase + star.PulseSpeed * _time));
    eng::Rectangle& rect = star.Img->rectangle();
    glm::vec2 at = rect.anchoredPosition();
    if (Snows()) {
        at.x += dt * 18 * std::sin(star.Phase + 1.35f * _time);
        // With drift speeds from 10 to 24, flakes fall 21 to 50.4 units a second. As sparkles, the
        // same stars rise at 10 to 24.
        at.y -= 2.1f * dt * star.DriftSpeed;
        if (at.y < -360) at.y = 380;
        if (at.x > 720)
            at.x = -720;
        else if (at.x < -720)
            at.x = 720;
    } else {
        at.y += dt * star.DriftSpeed;
        if (at.y > 320) at.y = -240;
    }
    rect.setAnchoredPosition(at);
    star.Img->setAlpha(Snows() ? 0.55f + 0.4f * glow : glow);
    star.Img->object().setLocalScale(Snows() ? 0.65f + 0.35f * glow : 0.72f + 0.45f * glow);
}

} // namespace lumivex
