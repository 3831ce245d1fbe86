/*
 * Builds display-only objects and keeps the shadow disc under an actor in place.
 * AttachContactShadowDisc makes the disc once; after that one of the two update functions has to
 * run whenever the actor moves. One finds the ground by a ray, the other takes a known height and
 * does the placing for both.
 */
#include "battle/effects/props.h"

#include "battle/arena/combat_rays.h"
#include "battle/state/arena_layout.h"
#include "battle/state/battle_state.h"
#include "content/data_manager.h"
#include "content/sprites/sprite_library.h"
#include "engine/physics.h"
#include "engine/text.h"
#include "models/material_factory.h"
#include "models/model_factory.h"

#include <algorithm>
#include <optional>
#include <span>
#include <vector>

namespace lumivex {

using eng::Object;
using eng::Ref;

namespace {

constexpr int kContactShadowQueue = 3002;

glm::quat LyingFlat() { return eng::euler(90, 0, 0); }

// Draws a radial falloff: density is 1 at the centre and 0 at the rim and in the corners, and it
// is squared so the edge fades softly. Halfway out, 0.5 * 0.5 * 0.64 = 0.16 gives an alpha byte of
// 41.
Ref<eng::Texture> CreateContactShadowTexture() {
    constexpr int kSide = 64;
    constexpr float kHalf = (kSide - 1) / 2.0f;
    const auto toByte = [](float value) {
        return static_cast<std::uint8_t>(eng::roundEven(eng::clamp01(value) * 255));
    };
    eng::Bitmap image(kSide, kSide);
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) {
            const float density = eng::clamp01(1 - glm::length((glm::vec2(x, y) - kHalf) / kHalf));
            image.at(x, y) = {toByte(0.02f), toByte(0.04f), toByte(0.10f), toByte(density * density * 0.64f)};
        }
    }
    const Ref<eng::Texture> texture = eng::Texture::create(image, false, "ContactShadowRadial");
    texture->makeFinal();
    return texture;
}

// One texture serves all discs. It is drawn on first use, and the static reference keeps it alive
// behind the returned pointer.
eng::Texture* ContactShadowTexture() {
    static Ref<eng::Texture> texture;
    if (!texture) texture = CreateContactShadowTexture();
    return texture;
}

} // namespace

Ref<Object> InstantiatePropNoCollider(std::string_view pdePath) {
    if (!LumivexDataManager::Instance()) return {};
    Ref<Object> prop = InstantiateModel(pdePath, false);
    if (!prop) return {};
    for (const Ref<eng::Collider>& collider : prop->getAllInSubtree<eng::Collider>(true))
        eng::destroy(collider);
    return prop;
}

Ref<Object> InstantiateFirstProp(std::initializer_list<std::string_view> pdePaths) {
    for (const std::string_view path : pdePaths) {
        if (Ref<Object> prop = InstantiatePropNoCollider(path)) return prop;
    }
    return {};
}

Ref<Object> CreateBareShape(eng::Shape shape, std::string_view name, Object* parent,
                            eng::Material* material) {
    const Ref<Object> object = Object::create(name, parent);
    const auto renderer =
        object->add<eng::MeshRenderer>(eng::shapeMesh(shape), std::vector<Ref<eng::Material>>{material});
    renderer->setCastsShadow(false);
    renderer->setReceivesShadow(false);
    return object;
}

Ref<Object> CreateColoredShape(eng::Shape shape, std::string_view name, Object* parent,
                               const eng::Color& color) {
    return CreateBareShape(shape, name, parent, CreateSolidColorMaterial(color));
}

Ref<eng::Texture> LoadEffectTexture(std::string_view path, int maxDim) {
    LumivexDataManager* content = LumivexDataManager::Instance();
    return content ? content->Sprites().LoadTexture(path, {.maxDim = maxDim}) : nullptr;
}

// Walks the whole tree once for each name until one is found. The callback does not end the walk,
// so its test of `found` keeps the first match from being overwritten.
Ref<Object> FindBoneByNames(Object* root, std::initializer_list<std::string_view> names) {
    if (!root) return {};
    Ref<Object> found;
    for (const std::string_view name : names) {
        // An empty name would match an unnamed node.
        if (name.empty()) continue;
        root->forSubtree([&](Object& node) {
            if (!found && eng::equalCaseless(node.name(), name)) found = &node;
        });
        if (found) break;
    }
    return found;
}

// Tests all names against one node before going on, so the position in the tree decides and not
// the order of the names.
Ref<Object> FindBoneCaseInsensitive(Object* root, std::initializer_list<std::string_view> names) {
    if (!root) return {};
    std::vector<Object*> pending{root};
    pending.reserve(32);
    while (!pending.empty()) {
        Object* node = pending.back();
        pending.pop_back();
        const auto isItsName = [&](std::string_view name) { return eng::equalCaseless(node->name(), name); };
        if (std::ranges::any_of(names, isItsName)) return node;
        for (const Ref<Object>& child : node->children()) pending.push_back(child);
    }
    return {};
}

Ref<Object> AttachContactShadowDisc(Object* actorRoot, float diameter) {
    if (!actorRoot) return {};
    // Each disc needs a material of its own, because the update fades it through the material's
    // alpha.
    const Ref<eng::Material> material = eng::Material::create("Lumivex/Sprite");
    material->setMainTexture(ContactShadowTexture());
    material->setQueue(kContactShadowQueue);
    const Ref<Object> disc = CreateBareShape(eng::Shape::Quad, "CharacterContactShadow", actorRoot, material);
    disc->setLocal({0, 0.048f, 0}, LyingFlat());
    disc->setLocalScale({diameter, diameter, 1});
    return disc;
}

float RaycastStaticGroundBelowFeet(const BattleState& state, const Object* actorRoot,
                                   const glm::vec3& actorPos, float fallbackY) {
    CombatHits hits;
    const int count = eng::raycastAll({actorPos + eng::kUp * 0.25f, -eng::kUp}, 28, hits);
    std::optional<float> ground;
    for (const eng::Hit& hit : std::span(hits).first(count)) {
        if (hit.point.y > actorPos.y + 0.05f || hit.normal.y < 0.45f) continue;
        if (ground && hit.point.y <= *ground) continue;
        const Ref<Object> object = hit.object();
        if (!object || hit.collider->kind() == eng::ColliderKind::Character) continue;
        if (actorRoot && object->isBelow(actorRoot)) continue;
        if (!IsIgnoredCombatRayCollider(state, object, false)) ground = hit.point.y;
    }
    return ground.value_or(std::min(actorPos.y, fallbackY));
}

void UpdateContactShadow(const BattleState& state, Object* shadow, const Object* actorRoot,
                         const glm::vec3& actorPos, float baseDiameter) {
    if (!shadow) return;
    const float ground = RaycastStaticGroundBelowFeet(state, actorRoot, actorPos, state.Arena->FloorY);
    UpdateContactShadowWithKnownGround(shadow, actorPos, ground, baseDiameter);
}

void UpdateContactShadowWithKnownGround(Object* shadow, const glm::vec3& actorPos, float knownGroundY,
                                        float baseDiameter) {
    if (!shadow) return;
    // A ground reported above the feet is lowered to them, so the height is never negative.
    const float ground = std::min(actorPos.y, knownGroundY);
    const float height = actorPos.y - ground;
    // At height 2 the disc has 1 - 0.28 = 0.72 of its diameter and an alpha of 0.68. It stops
    // shrinking at about 5.1 and is fully faded at 6.25.
    const float size = std::clamp(1 - 0.14f * height, 0.28f, 1.0f) * baseDiameter;
    // Set in world space, since the disc is a child of the actor and would otherwise rise and turn
    // with it. The 0.045 keeps it out of the floor's plane.
    shadow->setPositionAndRotation({actorPos.x, ground + 0.045f, actorPos.z}, LyingFlat());
    shadow->setLocalScale({size, size, 1});

    if (!shadow->activeInHierarchy()) return;
    const auto renderer = shadow->get<eng::MeshRenderer>();
    const Ref<eng::Material> material = renderer ? renderer->material() : nullptr;
    // While the disc wears the cloak material, its colour is left alone.
    if (material && material->name() != kStealthGhostMaterialName)
        material->setMainColor({1, 1, 1, eng::clamp01(1 - 0.16f * height)});
}

} // namespace lumivex
