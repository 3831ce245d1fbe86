/*
 * Builds the throne for a player's rank, with a glow that moves around it. The rank tier is
 * reduced to one of four brackets, and each bracket has a texture that is computed on the CPU from
 * the diffuse picture and a mask, then cached. `InstantiateRankThrone` puts that texture on all
 * submeshes and adds the aura, whose moving parts are handed to `LobbyThroneVisualAnimator`; from
 * then on its `update` turns them every frame.
 */
#include "models/rank_throne.h"

#include "content/archive_store.h"
#include "content/data_manager.h"
#include "content/formats/parsed_mesh.h"
#include "content/sprites/sprite_library.h"
#include "engine/clock.h"
#include "engine/mesh.h"
#include "engine/text.h"
#include "models/bitmap_sampling.h"
#include "models/content_cache.h"
#include "models/material_factory.h"
#include "models/mesh_factory.h"

#include <array>
#include <cmath>

namespace lumivex {
namespace {

// Side of the composed texture in pixels, also used as the size limit when the two source pictures
// are loaded.
constexpr int kSide = 1024;
// Indexed by bracket. The texture cache takes its length from here, but `ThroneBracket` and
// `ComposeThroneImage` have the highest index 3 written into them, so a fifth tint needs changes
// there too.
constexpr std::array<eng::Color, 4> kTints{
    {{0.95f, 0.68f, 0.40f}, {0.78f, 0.92f, 1.00f}, {1.00f, 0.86f, 0.28f}, {0.62f, 0.96f, 1.00f}}};

glm::vec3 Clamped(const glm::vec3& color) { return glm::clamp(color, glm::vec3(0), glm::vec3(1)); }

glm::vec3 Tinted(const glm::vec3& color, float mask, const eng::Color& tint) {
    // Written as a negation so that a NaN mask also leaves the colour alone.
    if (!(mask > 0.02f)) return color;
    const float light = glm::dot(color, glm::vec3(0.299f, 0.587f, 0.114f));
    // The floor joins the slope without a step: 0.28 * 0.72 + 0.45 = 0.6516. It keeps dark areas
    // from turning the tint black. Full light gives 1.17, which is why the target is clamped.
    const float shade = light < 0.28f ? 0.6516f : std::min(light, 1.0f) * 0.72f + 0.45f;
    const glm::vec3 target = Clamped(glm::vec3(tint.r, tint.g, tint.b) * shade);
    // The weight is at most 0.65, so at least 35% of the original colour and its detail remains.
    return glm::mix(color, target, std::min(std::min(mask, 1.0f) * 0.65f, 1.0f));
}

eng::Ref<eng::Texture> MakeTexture(int bracket) {
    SpriteLibrary& library = LumivexDataManager::Instance()->Sprites();
    constexpr std::string_view kDiffuse = "mesh/prop/gaddi/tex_gaddi_d.dds",
                               kMask = "mesh/prop/gaddi/tex_gaddi_m.dds";
    const auto diffuse = library.LoadTexture(kDiffuse, {kSide}), mask = library.LoadTexture(kMask, {kSide});
    // Composing reads the pixels on the CPU. If either picture can't be read, the plain diffuse
    // texture serves instead, without a tint.
    if (!diffuse || !mask || !diffuse->readable() || !mask->readable())
        return library.LoadTexture(kDiffuse, {kSide, true});
    const auto texture = eng::Texture::create(ComposeThroneImage(diffuse->bitmap(), mask->bitmap(), bracket),
                                              true, eng::format("tex_gaddi_hd_b{0}", bracket));
    texture->setFilter(eng::Filter::Trilinear);
    texture->setAnisotropy(16);
    // A negative bias picks finer mip levels, which keeps the ornaments crisp at a distance.
    texture->setMipBias(-0.5f);
    texture->makeFinal();
    return texture;
}

/// Created once for each bracket.
eng::Ref<eng::Texture> ThroneTexture(int bracket) {
    static auto& kept = *new ContentCache<std::array<eng::Ref<eng::Texture>, kTints.size()>>;
    eng::Ref<eng::Texture>& texture = kept.Get()[static_cast<std::size_t>(bracket)];
    // A texture that couldn't be made leaves null in its place, so the next throne tries again.
    // The bracket is used as an index unchecked and must be 0 to 3.
    if (!texture) texture = MakeTexture(bracket);
    return texture;
}

/// Adds an additive glow of that colour, textured if the archives have the texture.
eng::Ref<eng::Object> AddGlow(eng::Object* parent, std::string_view name, eng::Shape shape,
                              std::string_view image, int largestSide, const eng::Color& tint) {
    const auto object = eng::Object::create(name, parent);
    const auto texture = LumivexDataManager::Instance()->Sprites().LoadTexture(image, {largestSide, true});
    const auto material = texture ? CreateAdditiveVfxMaterial(texture, tint) : CreateSolidColorMaterial(tint);
    const auto renderer =
        object->add<eng::MeshRenderer>(eng::shapeMesh(shape), std::vector<eng::Ref<eng::Material>>{material});
    // These shapes stand for light, so a shadow would give away the quad or sphere.
    renderer->setCastsShadow(false);
    return object;
}

void AddAura(eng::Object* throne) {
    const auto aura = eng::Object::create("ThroneRoyalAuraRoot", throne);
    // The aura's origin lies below the throne's, near its foot; the ring and the orbit are placed
    // relative to it.
    aura->setLocalPosition({0, -0.752f, 0});
    const auto animator = aura->add<LobbyThroneVisualAnimator>();

    const auto ring = AddGlow(aura, "ThroneGoldRuneRing", eng::Shape::Quad, "vfx/textures/vfx_ringglow.dds",
                              256, {1, 0.85f, 0.32f, 0.3f});
    // Lays the upright quad flat, a little above the aura's origin. Its own z axis is now
    // vertical, which is why the animator spins it about z.
    ring->setLocal({0, 0.01f, 0}, eng::euler(90, 0, 0));
    ring->setLocalScale({2.1f, 2.1f, 1});
    animator->GoldRing = ring;

    // The motes are children of this object, so turning it alone carries all six around.
    const auto orbit = eng::Object::create("ThroneStarOrbsOrbit", aura);
    orbit->setLocalPosition({0, 0.42f, 0});
    animator->OrbitRoot = orbit;
    for (int i = 0; i < 6; ++i) {
        const eng::Color tint =
            i % 2 == 0 ? eng::Color(1, 0.88f, 0.34f, 0.55f) : eng::Color(0.45f, 0.92f, 1, 0.55f);
        const auto mote = AddGlow(orbit, eng::format("ThroneStarMote_{0}", i), eng::Shape::Sphere,
                                  "vfx/textures/vfx_glow.dds", 128, tint);
        // The motes stand 60 degrees apart on a circle of radius 0.98, and their height goes
        // through two waves per round. Mote 1 is at 60 degrees: x 0.49, y 0.19, z 0.85; mote 2 is
        // at y -0.19.
        const float angle = glm::radians(60.0f * static_cast<float>(i));
        mote->setLocalPosition(
            {0.98f * std::cos(angle), 0.22f * std::sin(2 * angle), 0.98f * std::sin(angle)});
        mote->setLocalScale(0.032f);
    }
}

} // namespace

// Tiers up to 3 give 0, 4 to 7 give 1, 8 to 11 give 2 and anything higher gives 3, so every int
// has a valid bracket.
int ThroneBracket(int militaryRankTier) {
    return militaryRankTier <= 3 ? 0 : militaryRankTier <= 7 ? 1 : militaryRankTier <= 11 ? 2 : 3;
}

eng::Bitmap ComposeThroneImage(const eng::Bitmap& diffuse, const eng::Bitmap& mask, int bracket) {
    // With nothing to combine, the diffuse picture comes back as it is, in its own size.
    if (diffuse.empty() || mask.empty()) return diffuse;
    // Pixel 0 maps to 0 and pixel 1023 to 1, so the edges of source and result coincide.
    const auto position = [](int i) { return static_cast<float>(i) / (kSide - 1); };
    std::vector<glm::vec3> colors(static_cast<std::size_t>(kSide) * kSide);
    const auto at = [&](int x, int y) -> glm::vec3& {
        return colors[static_cast<std::size_t>(y) * kSide + static_cast<std::size_t>(x)];
    };
    // All colours are resampled before any is sharpened, because sharpening needs the untouched
    // neighbours on all four sides.
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) {
            const eng::Color color = SampleBilinearColor(diffuse, position(x), position(y));
            at(x, y) = {color.r, color.g, color.b};
        }
    }
    const eng::Color& tint = kTints[static_cast<std::size_t>(eng::clampLow(bracket, 0, 3))];
    eng::Bitmap result(kSide, kSide);
    for (int y = 0; y < kSide; ++y) {
        for (int x = 0; x < kSide; ++x) {
            // At a border the pixel itself stands in for the neighbour that would lie outside.
            const glm::vec3 around = (at(std::max(x - 1, 0), y) + at(std::min(x + 1, kSide - 1), y) +
                                      at(x, std::max(y - 1, 0)) + at(x, std::min(y + 1, kSide - 1))) *
                                     0.25f;
            // Exaggerates the difference from the neighbours: 0.6 among an average of 0.5 becomes
            // 0.634.
            const glm::vec3 sharp = Clamped(at(x, y) + (at(x, y) - around) * 0.34f);
            const eng::Color fraction = SampleBilinearColor(mask, position(x), position(y));
            // The curve adds contrast: values below about 0.43 get darker and those above
            // brighter, so 0.634 becomes 0.652. White would reach 1.08 and is clamped. The
            // stronger of the mask's red and green decides how much tint is applied.
            const glm::vec3 color = Tinted(Clamped(sharp * (sharp * 0.14f + 0.94f)),
                                           std::max(fraction.r, fraction.g) * 0.85f, tint) *
                                    255.0f;
            // Adding 0.5 rounds to the nearest step. The colour is already limited to 0 to 255, so
            // the result fits a byte.
            const auto byte = [](float part) { return static_cast<std::uint8_t>(part + 0.5f); };
            result.at(x, y) = {byte(color.r), byte(color.g), byte(color.b), 255};
        }
    }
    return result;
}

eng::Ref<eng::Object> InstantiateRankThrone(int militaryRankTier) {
    LumivexDataManager* store = LumivexDataManager::Instance();
    const auto parsed = store ? store->Archives().LoadParsedMesh("mesh/prop/gaddi/gaddi") : nullptr;
    if (!parsed || parsed->Submeshes.empty()) return {};
    const auto mesh = BuildCombinedRenderMesh(parsed.get(), "gaddi_throne");
    if (!mesh) return {};

    const auto texture = ThroneTexture(ThroneBracket(militaryRankTier));
    std::vector<eng::Ref<eng::Material>> materials;
    // Each submesh needs a material of its own in the list; they all share the one texture.
    for (int i = 0; i < mesh->submeshCount(); ++i) {
        const auto material = CreateLumivexMaterial(texture, 0);
        material->setNumber("_Glossiness", 0.46f);
        material->setNumber("_Metallic", 0.16f);
        materials.push_back(material);
    }
    const auto throne = eng::Object::create("RankThrone_Gaddi");
    throne->add<eng::MeshRenderer>(mesh, std::move(materials));
    AddAura(throne);
    return throne;
}

void LobbyThroneVisualAnimator::update() {
    // Speeds are in degrees per second, so they don't depend on the frame rate: the gold ring
    // takes 20 seconds for a round, the orbit about 16.
    const float dt = eng::deltaTime();
    if (GoldRing) GoldRing->turn({0, 0, 18 * dt});
    if (CyanRing) CyanRing->turn({0, 0, -14 * dt});
    if (OrbitRoot) OrbitRoot->turnInWorld({0, 22 * dt, 0});
    // Swings 6 degrees to either side, about every 4.5 seconds. The angle is set from the clock
    // rather than added up, so it can't drift.
    if (CrownStar)
        CrownStar->setLocalRotation(
            eng::euler(0, static_cast<float>(std::sin(1.4 * eng::gameTime()) * 6), 0));
}

} // namespace lumivex
