/*
 * Builds the island under the showroom hero out of stacked cylinders and flat decals, and
 * recolours it between snow and grass. `BuildChibiShowroomPedestal` hangs the pieces under one
 * platform object and keeps it in `_pedestalShadowGo`; the other methods work on that object and
 * leave the scene alone until it exists. The two pieces that change with the season are found
 * again by name, so building and recolouring have to share the same name constants.
 */
#include "battle/showroom/pedestal.h"

#include "engine/mesh.h"
#include "engine/store.h"
#include "engine/text.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <string_view>
#include <vector>

namespace lumivex {

namespace {

constexpr std::string_view kPlatformName = "ChibiHeroSkyPlatform";
constexpr std::string_view kStoneCapName = "SkyTerraceStoneCap";
constexpr std::string_view kShelfName = "SkyIslandGrassShelf";

constexpr eng::Color kStone{0.95f, 0.88f, 0.72f}, kFrostedStone{0.95f, 0.93f, 0.88f};
constexpr eng::Color kGrass{0.5f, 0.74f, 0.36f}, kSnow{0.92f, 0.96f, 1};

struct RockTier {
    float height, width, thickness, turn;
    eng::Color color;
};
// Ordered from top to bottom: each tier sits lower and is narrower than the one before, which
// tapers the island. A tier's place in the array becomes the number in its object's name.
constexpr std::array kRockTiers{
    RockTier{.height = -0.084f, .width = 0.84f, .thickness = 0.03f, .turn = 15, .color{0.62f, 0.51f, 0.41f}},
    RockTier{.height = -0.12f, .width = 0.58f, .thickness = 0.032f, .turn = 42, .color{0.53f, 0.43f, 0.35f}},
    RockTier{.height = -0.154f, .width = 0.34f, .thickness = 0.028f, .turn = 70, .color{0.45f, 0.36f, 0.30f}},
};
// Depth over width: the top tier is 0.84 wide and 0.84 * 0.94, about 0.79, deep. Because the tiers
// aren't quite round, their different turns show in the outline.
constexpr float kRockDepthRatio = 0.94f;

eng::Ref<eng::Material> LitMaterial(const eng::Color& color, float metallic, float smoothness) {
    eng::Ref<eng::Material> material = eng::Material::create("Lumivex/Lit");
    material->setMainColor(color);
    material->setNumber("_Metallic", metallic);
    material->setNumber("_Glossiness", smoothness);
    return material;
}

eng::Ref<eng::Object> AddCylinder(eng::Object& platform, std::string_view name, float height,
                                  const glm::vec3& scale, const eng::Ref<eng::Material>& material) {
    eng::Ref<eng::Object> cylinder = eng::Object::create(name, &platform);
    cylinder->setLocalPosition({0, height, 0});
    cylinder->setLocalScale(scale);
    cylinder->add<eng::MeshRenderer>(eng::shapeMesh(eng::Shape::Cylinder), std::vector{material});
    return cylinder;
}

/// An unlit image that lies face up on the terrace.
eng::Ref<eng::Material> AddDecal(eng::Object& platform, std::string_view name, const glm::vec3& position,
                                 const glm::vec2& size, eng::Texture* texture) {
    eng::Ref<eng::Material> material = eng::Material::create("Lumivex/Sprite");
    material->setMainTexture(texture);
    const eng::Ref<eng::Object> quad = eng::Object::create(name, &platform);
    // The quarter turn about x lays the upright quad flat, so `size.y` becomes its depth along z.
    quad->setLocal(position, eng::euler(90, 0, 0));
    quad->setLocalScale({size, 1});
    const auto renderer =
        quad->add<eng::MeshRenderer>(eng::shapeMesh(eng::Shape::Quad), std::vector{material});
    renderer->setCastsShadow(false);
    renderer->setReceivesShadow(false);
    // The renderer has been given this material too, so the caller can still change tint and queue
    // through it.
    return material;
}

eng::Ref<eng::Texture> ContactShadowTexture() {
    constexpr int kSide = 64;
    // The middle between pixels 0 and 63, so the spot is symmetrical although the side is even.
    constexpr float kCenter = 31.5f;
    const auto byte = [](float value) { return static_cast<std::uint8_t>(eng::roundEven(value * 255)); };
    eng::Bitmap image(kSide, kSide);
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) {
            const float radius = glm::length(glm::vec2(x, y) - kCenter) / kCenter;
            // Fades from the centre to nothing at the rim: at radius 0.5 alpha is 0.42 * 0.5^1.85,
            // about 0.117, stored as 30. The corners lie beyond radius 1, where `pow` would get a
            // negative base and return NaN.
            const float alpha = radius < 1 ? 0.42f * std::pow(1 - radius, 1.85f) : 0;
            image.at(x, y) = {byte(0.14f), byte(0.09f), byte(0.04f), byte(alpha)};
        }
    }
    return eng::Texture::create(image);
}

// Changes only the main colour; metallic and smoothness stay as built. A missing child, renderer
// or material is passed over silently.
void Recolor(const eng::Object& platform, std::string_view childName, const eng::Color& color) {
    const eng::Ref<eng::Object> child = platform.find(childName);
    const eng::Ref<eng::Renderer> renderer = child ? child->get<eng::Renderer>() : nullptr;
    if (renderer && renderer->material()) renderer->material()->setMainColor(color);
}

} // namespace

void Pedestal::BuildChibiShowroomPedestal(eng::Object& root) {
    // Removes the earlier platform first, so that lookups by this name don't meet two of them.
    eng::destroy(root.find(kPlatformName));
    _pedestalShadowGo = eng::Object::create(kPlatformName, &root);
    eng::Object& platform = *_pedestalShadowGo;

    AddCylinder(platform, kStoneCapName, -0.018f, {1.04f, 0.018f, 1.04f}, LitMaterial(kStone, 0.05f, 0.3f));
    // Without the texture the terrace simply stays plain stone.
    if (const auto medallion = eng::resourceTexture("RivivOri/UI_v511/ui_v511_hero_terrace_top")) {
        const auto art =
            AddDecal(platform, "SkyTerraceMedallionArt", {0, 0.001f, 0}, {1.1f, 1.1f}, medallion);
        art->setMainColor({1, 0.98f, 0.94f});
        // Sorted by distance, the medallion would cover the contact shadow, which lies further back.
        art->setQueue(art->queue() - 1);
    }
    AddCylinder(platform, "SkyTerraceGoldBevel", -0.034f, {1.1f, 0.016f, 1.1f},
                LitMaterial({0.86f, 0.68f, 0.34f}, 0.32f, 0.52f));

    _christmasShowroomTheme = eng::preferences().getFlag("lx_cfg_christmas_theme", true);
    AddCylinder(platform, kShelfName, -0.052f, {1, 0.018f, 1},
                _christmasShowroomTheme ? LitMaterial(kSnow, 0.02f, 0.34f)
                                        : LitMaterial(kGrass, 0.02f, 0.18f));

    int index = 0;
    for (const RockTier& tier : kRockTiers) {
        AddCylinder(platform, eng::format("SkyRockTier_{0}", index++), tier.height,
                    {tier.width, tier.thickness, tier.width * kRockDepthRatio},
                    LitMaterial(tier.color, 0.04f, 0.15f))
            ->setLocalRotation(eng::euler(0, tier.turn, 0));
    }
    // At 0.003 it lies just above the medallion at 0.001, so the two quads don't share a plane.
    AddDecal(platform, "HeroBootsContactShadow", {0, 0.003f, 0.02f}, {0.68f, 0.52f}, ContactShadowTexture());
}

void Pedestal::SetVisible(bool visible) {
    if (_pedestalShadowGo) _pedestalShadowGo->setActive(visible);
}

// Before the first build only the flag changes. Nothing is written to the preferences, and a build
// reads them again, so a choice that should outlast a rebuild must be stored there as well.
void Pedestal::ApplyChristmasShowroomTheme(bool enabled) {
    _christmasShowroomTheme = enabled;
    if (!_pedestalShadowGo) return;
    Recolor(*_pedestalShadowGo, kShelfName, enabled ? kSnow : kGrass);
    Recolor(*_pedestalShadowGo, kStoneCapName, enabled ? kFrostedStone : kStone);
}

} // namespace lumivex
