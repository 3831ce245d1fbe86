/*
 * Draws portraits of avatar cards off screen and keeps the finished sprites in a small cache. A
 * request becomes a key made from the card, the pose and, with overrides, the player's state. On a
 * miss a temporary studio is set up, a hero is dressed and posed in it, and a camera draws him in
 * front of a backlight. The studio changes the global environment and the masks of the scene's
 * lights and restores both when destroyed, so it must outlive the rendering. Cache and use counter
 * are shared by all calls without a lock, so callers have to stay on one thread.
 */
#include "avatar/card_portraits.h"

#include "avatar/card_dresser.h"
#include "avatar/face/face_animator.h"
#include "avatar/textures/composited_textures.h"
#include "content/data_manager.h"
#include "engine/mesh.h"
#include "engine/render.h"
#include "models/animation/skeleton_animator.h"
#include "models/material_factory.h"
#include "progression/cards/diy_appearance.h"
#include "progression/game_systems.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace lumivex {

namespace {

/// Only the studio's own lights and camera see it.
constexpr std::uint32_t kStudioMask = eng::layerBit(eng::layers::kPortraitStudio);
constexpr int kWidth = 320, kHeight = 448;
constexpr eng::Color kBackground{0.92f, 0.96f, 1};
// The vertical angle in degrees. The camera, its distance and the size of the backlight are all
// worked out from it, so they stay in step when it changes.
constexpr float kFieldOfView = 26;

/// A portrait takes 0.6 MB, and every edit of an own card makes a new one.
constexpr std::size_t kMaxPortraits = 64;

struct CachedPortraitSprite {
    eng::Ref<eng::Sprite> Portrait;
    std::uint64_t LastUse = 0;
};
std::unordered_map<std::string, CachedPortraitSprite>& CardPortraitSpriteCache() {
    static std::unordered_map<std::string, CachedPortraitSprite> cache;
    return cache;
}
// A running count instead of a clock: no two uses get the same number, so the oldest entry is
// always unambiguous.
std::uint64_t NextUse() {
    static std::uint64_t uses = 0;
    return ++uses;
}

// Returns the eye and mouth states for an emotion. Numbers outside 0 to 8 take the nearest entry:
// 5 gives {3, 3}, and 12 gives the last pair, {0, 3}.
std::pair<int, int> FaceOf(int emotionIndex) {
    constexpr std::array<std::pair<int, int>, 9> faces{
        {{0, 0}, {0, 2}, {1, 0}, {0, 2}, {2, 0}, {3, 3}, {1, 0}, {3, 0}, {0, 3}}};
    return faces[static_cast<std::size_t>(std::clamp(emotionIndex, 0, 8))];
}

/// Excludes all other lights from the studio; the destructor destroys its objects. It has an ambient
/// light of its own, so that a portrait looks the same whichever scene was shown when it was first needed.
class Studio {
public:
    explicit Studio(int sid) : root(eng::Object::create(fmt::format("CardPortraitStudio_{}", sid))) {
        root->setPosition(glm::vec3(-640));
        eng::Environment& ambient = eng::environment();
        ambient.fog = eng::FogKind::Off;
        ambient.skyLight = {1, 1, 1.04f};
        ambient.equatorLight = {0.98f, 0.94f, 0.92f};
        ambient.groundLight = {0.9f, 0.8f, 0.78f};
        // Runs before the studio adds its own lights, so that only the scene's lights lose the
        // studio layer. Their old masks are kept for the destructor.
        for (const auto& light : eng::findComponents<eng::Light>(true)) {
            _masks.emplace_back(light, light->layerMask);
            light->layerMask &= ~kStudioMask;
        }
    }
    ~Studio() {
        eng::environment() = _sceneEnvironment;
        for (const auto& [light, mask] : _masks) {
            // A light that no longer exists by now is skipped.
            if (light) light->layerMask = mask;
        }
        eng::destroyNow(root.get());
    }
    // A copy would restore the scene and destroy the root a second time.
    Studio(const Studio&) = delete;
    Studio& operator=(const Studio&) = delete;

    void AddLight(const char* name, const glm::vec3& turn, const eng::Color& color, float intensity) {
        const auto light = eng::Object::create(name, root)->add<eng::Light>();
        light->object().setRotation(eng::euler(turn));
        light->color = color;
        light->intensity = intensity;
        // Limits the light to the studio layer, so that it doesn't brighten the running scene.
        light->layerMask = kStudioMask;
    }

    eng::Ref<eng::Object> root;

private:
    // This initializer runs before the constructor's body, so it saves the scene's values before
    // the studio overwrites them.
    eng::Environment _sceneEnvironment = eng::environment();
    std::vector<std::pair<eng::Ref<eng::Light>, std::uint32_t>> _masks;
};

/// The bounds of everything drawn, excluding large effects.
eng::Bounds FramingBox(const eng::Object& hero) {
    // This default box around the standing hero is returned only if no renderer qualifies.
    eng::Bounds box(hero.position() + glm::vec3(0, 0.72f, 0), {0.325f, 0.69f, 0.275f});
    bool first = true;
    for (const auto& renderer : hero.getAllInSubtree<eng::Renderer>(true)) {
        const eng::Bounds bounds = renderer->worldBounds();
        // Leaves out renderers with practically no size, whose diagonal is below about 0.003, and
        // those whose extents vector is longer than 4. Either kind would distort the framing.
        if (glm::dot(bounds.size(), bounds.size()) < 0.00001f || glm::length(bounds.extents) > 4) continue;
        // The first box that counts replaces the default instead of growing it, so the default
        // never widens the result.
        if (std::exchange(first, false))
            box = bounds;
        else
            box.include(bounds);
    }
    return box;
}

// Picks the distance at which both height and width fit, with margins of 12 and 14 percent.
// Extents of {0.325, 0.69, 0.275} need about 3.35 for the height and, with the width raised to
// 0.38, about 2.63. The larger one plus 0.12 for the depth gives 3.47, which lies within the
// limits of 1.95 and 3.85.
void FitCameraTo(eng::Camera& camera, const eng::Bounds& box) {
    const float t = std::tan(glm::radians(kFieldOfView / 2));
    const float vertical = std::max(box.extents.y, 0.56f) * 1.12f / t;
    const float horizontal = std::max(box.extents.x, 0.38f) * 1.14f / (t * kWidth / kHeight);
    const float distance =
        eng::clampLow(box.extents.z * 0.45f + std::max(vertical, horizontal), 1.95f, 3.85f);
    // The camera stands on the positive z side, slightly raised, and looks back at the middle of
    // the box.
    camera.object().setPosition(box.center + glm::vec3(0, 0.03f, distance));
    camera.object().lookAt(box.center);
}

/// Rays in the colour of the card's rarity, which fade into the background toward the corners.
eng::Bitmap BacklightImage(int grade) {
    constexpr std::array<eng::Color, 4> kGreenToOrange{
        {{0.3f, 0.86f, 0.56f}, {0.24f, 0.64f, 1}, {0.7f, 0.42f, 1}, {1, 0.66f, 0.16f}}};
    constexpr float kRayCount = 14;
    // Grades 0 and 1 count as blue, as on the outline of the card's slot.
    const eng::Color& rarity = kGreenToOrange[grade < 2 ? 1 : std::min(grade, 5) - 2];
    eng::Bitmap image(kWidth / 2, kHeight / 2);
    const glm::vec2 size(image.width, image.height);
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) {
            // Maps the pixels to -1 to 1 on both axes, so column 80 of 160 becomes 0. The radius
            // is thus about 1 at the middle of each side and 1.41 in the corners, whatever the
            // image's proportions.
            const glm::vec2 point = glm::vec2(x, y) * 2.0f / size - 1.0f;
            const float radius = glm::length(point);
            // The cosine peaks once per ray around the circle, and smoothstep turns the wave into
            // rays with soft edges. The ray count must be a whole number, or the rays would be
            // uneven where the angle wraps around.
            const float ray =
                glm::smoothstep(-0.2f, 0.2f, std::cos(kRayCount * std::atan2(point.x, point.y)));
            // Zero in the centre, full between radius 0.55 and 0.9, and practically zero again in
            // the corners, because 1.42 lies just beyond their 1.41.
            const float glow =
                glm::smoothstep(0.0f, 0.55f, radius) * (1 - glm::smoothstep(0.9f, 1.42f, radius));
            // At full glow the rarity colour has a share of 0.95 on a ray and 0.68 between two
            // rays.
            const eng::Color color = lerp(kBackground, rarity, glow * (0.68f + 0.27f * ray));
            // Adding 0.5 rounds to the nearest byte value, where the conversion alone would cut
            // off the fraction.
            const glm::u8vec3 bytes(glm::vec3(color.r, color.g, color.b) * 255.0f + 0.5f);
            image.at(x, y) = {bytes.r, bytes.g, bytes.b, 255};
        }
    }
    return image;
}

/// Fills the camera's view, behind any hero.
void AddBacklight(eng::Camera& camera, int grade) {
    constexpr float kDistance = 6;
    // The height the camera sees at this distance: 12 times the tangent of 13 degrees, about 2.77,
    // and so about 1.98 in width. The distance must stay between the camera's near and far planes.
    const float height = 2 * kDistance * std::tan(glm::radians(kFieldOfView / 2));
    const auto backlight = eng::Object::create("StudioBacklight", &camera.object());
    // The camera draws only this layer, so without it the backlight would be invisible.
    backlight->setLayer(eng::layers::kPortraitStudio);
    backlight->setLocalPosition({0, 0, kDistance});
    backlight->setLocalScale({height * kWidth / kHeight, height, 1});
    backlight->add<eng::MeshRenderer>(
        eng::shapeMesh(eng::Shape::Quad),
        std::vector{CreateUnlitTextureMaterial(eng::Texture::create(BacklightImage(grade)), {})});
}

eng::Bitmap RenderPortrait(Studio& studio, const eng::Object& hero, int grade) {
    studio.AddLight("StudioKeyLight", {24, 198, 0}, {1, 0.99f, 0.97f}, 0.84f);
    studio.AddLight("StudioFillLight", {18, 30, 0}, {0.8f, 0.9f, 1}, 0.28f);
    const auto camera = eng::Object::create("StudioCam", studio.root)->add<eng::Camera>();
    // The camera stays disabled and draws only through the explicit render call below, not as part
    // of the regular frames.
    camera->setEnabled(false);
    camera->clear = eng::Clear::Color;
    camera->background = kBackground;
    camera->layerMask = kStudioMask;
    camera->fieldOfView = kFieldOfView;
    camera->nearPlane = 0.2f;
    camera->farPlane = 20;
    camera->multisampled = false;
    // Measures the hero as he stands now, so dressing, posing and turning him must be finished.
    // The backlight hangs on the camera and follows wherever this puts it.
    FitCameraTo(*camera, FramingBox(hero));
    AddBacklight(*camera, grade);
    const auto target = eng::RenderTarget::create({.width = kWidth, .height = kHeight});
    camera->setTarget(target);
    camera->render();
    return target->read();
}

/// The forms of a class share one card number, and heroes of one room share numbers and revisions too.
std::string Digest(const AvatarCardDefinition& card, const LumivexGameSystems* player,
                   const CustomAvatarDiyProfile* diy) {
    // The whole card goes in, so two cards with the same number and revision but different
    // contents get different portraits.
    std::string all = eng::toJson(card);
    // Whatever the dresser takes from the player has to be included here. If a new item is left
    // out, changing it would keep showing the old portrait.
    if (player) {
        all += fmt::format("|{}", NumberOf(player->ActiveDiyOccupation));
        if (player->CustomDyeColor) all += ColorKey(*player->CustomDyeColor);
        all += fmt::format("|{}|{}|{}", player->EquippedRingSlot1, player->EquippedRingSlot2,
                           player->EquippedBadgeRes);
    }
    if (diy) {
        for (const auto& [type, part] : diy->Parts) {
            all += fmt::format("|{}{}{}{}{}{}", type, part.Token, part.ColorCount, ColorKey(part.C1),
                               ColorKey(part.C2), ColorKey(part.C3));
        }
    }
    return AppearanceDigest(all);
}

std::string KeyOf(const AvatarCardDefinition& card, bool applyCustomOverrides, std::string_view pose) {
    // Without overrides neither player nor profile enters the key, so changes to the player's own
    // look leave those portraits valid.
    LumivexGameSystems* player = applyCustomOverrides ? LumivexGameSystems::Instance() : nullptr;
    const CustomAvatarDiyProfile* diy = player ? &player->Appearance().AvatarDiy() : nullptr;
    return fmt::format("v535_{}_{}_{}_er{}_em{}_{}{}", card.Sid, applyCustomOverrides ? 1 : 0,
                       diy ? diy->Revision : 0, card.EditRevision, card.EmotionIndex, pose,
                       Digest(card, player, diy));
}

// A pose given by the caller wins over the card's emotion. Without one, emotion 0 or less means
// "victory", not the "idlea" that ResolveEmotionPoseKey returns. The cache check and the rendering
// both come through here, so they agree on the key.
std::string PoseOf(const AvatarCardDefinition& card, std::string_view poseKey) {
    if (!poseKey.empty()) return std::string(poseKey);
    return card.EmotionIndex < 1 ? "victory" : ResolveEmotionPoseKey(card.EmotionIndex);
}

eng::Ref<eng::Sprite> CachedPortrait(const std::string& key) {
    auto& portraits = CardPortraitSpriteCache();
    const auto known = portraits.find(key);
    if (known == portraits.end()) return nullptr;
    // Finding a portrait counts as a use, so even asking whether it is cached protects it from
    // being dropped soon.
    known->second.LastUse = NextUse();
    return known->second.Portrait;
}

/// The portrait that was not asked for the longest makes room.
void Remember(const std::string& key, const eng::Ref<eng::Sprite>& portrait) {
    auto& portraits = CardPortraitSpriteCache();
    // Makes room before inserting, so there are never more than 64 entries. The scan for the
    // lowest count visits all of them, but only after a portrait had to be rendered.
    if (portraits.size() >= kMaxPortraits)
        portraits.erase(
            std::ranges::min_element(portraits, {}, [](const auto& entry) { return entry.second.LastUse; }));
    portraits.insert_or_assign(key, CachedPortraitSprite{portrait, NextUse()});
}

} // namespace

bool IsAvatarCardPortraitCached(const AvatarCardDefinition& card, bool applyCustomOverrides,
                                std::string_view poseKey) {
    return CachedPortrait(KeyOf(card, applyCustomOverrides, PoseOf(card, poseKey))) != nullptr;
}

std::string ResolveEmotionPoseKey(int emotionIndex) {
    // Emotion 3 gives "card_03". The upper limit of 8 keeps the number to one digit, as the fixed
    // zero in front requires.
    return emotionIndex < 1 ? "idlea" : fmt::format("card_0{}", std::min(emotionIndex, 8));
}

eng::Ref<eng::Sprite> RenderAvatarCardPortraitSprite(const AvatarCardDefinition* card,
                                                     bool applyCustomOverrides, std::string_view poseKey) {
    if (!card || !LumivexDataManager::Instance()) return {};
    const std::string pose = PoseOf(*card, poseKey);
    const std::string key = KeyOf(*card, applyCustomOverrides, pose);
    if (const auto known = CachedPortrait(key)) return known;

    // Created only after a cache miss. Its destructor runs on each way out, including the early
    // return below, so the scene gets its lights and environment back even if the skeleton is
    // missing.
    Studio studio(card->Sid);
    const auto hero = eng::Object::create("ChibiHero", studio.root);
    const auto skeleton = hero->add<PdeSkeletonAnimator>();
    // Nothing is remembered on failure, so the next request tries again.
    if (!skeleton->InitializeFromPde("skeleton/basemodel.skel.cache")) return {};
    skeleton->WeaponAnimSet = "smg_01";
    BuildCardOntoCharacter(hero, skeleton, card, {}, applyCustomOverrides);
    skeleton->PlayAvatarShowroomIdle(pose);
    // Moves 0.28 seconds into the pose. The picture is taken within this call, so no regular
    // update would advance the animation first.
    skeleton->StepAnimation(0.28f);
    // The face animator is looked up on the finished hero, so this has to follow the dressing;
    // without one the expression is left alone.
    if (const auto face = hero->get<ChibiFaceExpressionAnimator>()) {
        const auto [eye, mouth] = FaceOf(card->EmotionIndex);
        face->SetExpressionState(eye, mouth, 10);
        face->StepAnimation(0.02f);
    }
    hero->setLocalRotation(eng::euler(0, -12, 0));
    // Must come after all parts are attached: a part added later would keep its own layer and be
    // missing from the picture.
    hero->setLayerInSubtree(eng::layers::kPortraitStudio);

    const auto image = eng::Texture::create(RenderPortrait(studio, *hero, card->Grade), false,
                                            fmt::format("CardPortrait_{}", card->Sid));
    image->makeFinal();
    auto portrait = eng::Sprite::create(image);
    Remember(key, portrait);
    return portrait;
}

// Drops all portraits at once; each is rendered again when it is next requested.
void InvalidateCardPortraitCache() { CardPortraitSpriteCache().clear(); }

} // namespace lumivex
