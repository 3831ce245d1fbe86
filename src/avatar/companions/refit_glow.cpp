/*
 * Wraps a weapon in glowing quads whose colour, number and size grow with its refit tier.
 * AttachToWeapon measures where the effect should run, creates one child object and has its
 * controller build ribbons, glows, sparks and bolts along that line. Each quad is stored as a node
 * with its rest position, rest scale and animation settings. The late update then computes every
 * frame's pose from those rest values and a shared clock.
 */
#include "avatar/companions/refit_glow.h"

#include "avatar/companions/effect_quad.h"
#include "content/data_manager.h"
#include "engine/clock.h"
#include "engine/mesh.h"
#include "engine/space.h"
#include "models/animation/weapon_joints.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace lumivex {

namespace {

// AttachToWeapon also finds an earlier effect by this name.
constexpr const char* kObjectName = "WeaponRefitVfx";

// The glow count must be at least 2, since the spacing divides by the count minus one.
struct TierStyle {
    eng::Color first, second, third;
    float intensity;
    int glows;
    float glowSize;
    int sparks;
    float sparkSize;
    int bolts;
};
// Indexed by tier minus one.
constexpr TierStyle kTiers[] = {{.first = {0.06f, 0.42f, 1, 0.56f},
                                 .second = {0.28f, 0.84f, 1, 0.6f},
                                 .third = {0.14f, 0.68f, 1, 0.48f},
                                 .intensity = 1.08f,
                                 .glows = 5,
                                 .glowSize = 0.16f,
                                 .sparks = 6,
                                 .sparkSize = 0.13f,
                                 .bolts = 4},
                                {.first = {1, 0.34f, 0.01f, 0.56f},
                                 .second = {1, 0.56f, 0.06f, 0.58f},
                                 .third = {0.95f, 0.2f, 0, 0.5f},
                                 .intensity = 1.14f,
                                 .glows = 6,
                                 .glowSize = 0.19f,
                                 .sparks = 8,
                                 .sparkSize = 0.14f,
                                 .bolts = 6},
                                {.first = {1, 0.05f, 0.06f, 0.62f},
                                 .second = {1, 0.16f, 0.1f, 0.64f},
                                 .third = {0.86f, 0.02f, 0.04f, 0.54f},
                                 .intensity = 1.24f,
                                 .glows = 7,
                                 .glowSize = 0.22f,
                                 .sparks = 10,
                                 .sparkSize = 0.16f,
                                 .bolts = 10}};

struct TierTextures {
    eng::Ref<eng::Texture> ribbon, glow, spark, bolt;
    bool boltSheet = false; ///< several bolts in one texture
};
// Each image has substitutes, so a missing texture changes the look and doesn't drop the quads.
TierTextures TexturesOf(int tier) {
    TierTextures images;
    images.glow = FindEffectTexture({"vfx_glow"});
    images.ribbon = FindEffectTexture({tier == 1 ? "vfx_smoke01" : "vfx_fire", "vfx_glow"});
    const auto star = FindEffectTexture({"vfx_glow_5", "vfx_star2", "vfx_glow"}),
               flare = FindEffectTexture({"vfx_flare_blue"});
    images.spark = tier == 1 && flare ? flare : star;
    const auto lightning = FindEffectTexture({tier == 3 ? "vfx_lightning9" : "vfx_lightning6"});
    // Tier 2 uses the glow. Tier 1 prefers the flare, then lightning, and tier 3 takes lightning;
    // both end at the glow.
    images.bolt = tier == 2 ? images.glow : tier == 1 && flare ? flare : lightning ? lightning : images.glow;
    // The null check matters: with both textures missing, the comparison alone would be true.
    images.boltSheet = lightning && images.bolt == lightning;
    return images;
}

/// Where the weapon begins and ends, along its barrel or blade.
struct Span {
    // Stands in when the weapon has no mesh with vertices.
    eng::Bounds bounds{{0, 0.08f, 0.25f}, {0.09f, 0.09f, 0.28f}};
    glm::vec3 start{0}, end{0};
};
Span SpanOf(const eng::Object& weapon, std::string_view folder) {
    Span span;
    eng::Ref<eng::Mesh> mesh;
    if (const auto skinned = weapon.getInSubtree<eng::SkinnedRenderer>(true)) mesh = skinned->mesh();
    // A plain mesh wins over a skinned one if the weapon has both.
    if (const auto plain = weapon.getInSubtree<eng::MeshRenderer>(true)) mesh = plain->mesh();
    if (mesh && mesh->vertexCount() > 0) span.bounds = mesh->bounds();
    const glm::vec3 &center = span.bounds.center, half = span.bounds.extents;
    // Without muzzle data the line runs along z through the centre, reaching further forward than
    // back. A centre at 0.25 with half depth 0.2 gives 0.12 to 0.42.
    span.start = center - glm::vec3(0, 0, 0.65f * half.z);
    span.end = center + glm::vec3(0, 0, 0.85f * half.z);
    if (folder.empty()) return span;
    const WeaponMuzzle muzzle = ResolveWeaponMuzzleOffsets(folder);
    // A muzzle position within 0.1 of the origin counts as not set, and the line from the bounds
    // is kept.
    if (glm::dot(muzzle.muzzlePos, muzzle.muzzlePos) <= 0.01f) return span;
    span.end = muzzle.muzzlePos;
    span.start = glm::dot(muzzle.mzPos, muzzle.mzPos) > 0.005f ? 0.35f * muzzle.mzPos
                                                               : center + 0.15f * (muzzle.muzzlePos - center);
    return span;
}

} // namespace

void WeaponRefitVfxController::BuildVisuals(const eng::Bounds& bounds, const glm::vec3& start,
                                            const glm::vec3& end, int tier, bool isMeleeOrShield) {
    _tier = tier;
    // The clamp keeps the index inside the table even for tier 0.
    const TierStyle& style = kTiers[static_cast<std::size_t>(std::clamp(tier, 1, 3) - 1)];
    const TierTextures images = TexturesOf(tier);
    const auto step = static_cast<float>(tier);
    const glm::vec3 size = bounds.size(), axis = end - start;
    // If start and end nearly coincide, the longest side of the bounds serves as length.
    const float length = glm::length(axis),
                weaponLength = length > 0.12f ? length : std::max({size.x, size.y, size.z});
    // Avoids dividing by a length near zero; the longer of z and y then gives the direction.
    const glm::vec3 direction = length > 0.05f ? axis / length : size.z >= size.y ? eng::kForward : eng::kUp;

    // The caller passes a node with only its animation settings, and the rest is filled in here.
    // The material is kept in the node so that StepVfx can scroll its texture directly.
    const auto add = [&](const std::string& name, const eng::Ref<eng::Texture>& image,
                         const eng::Color& color, float intensity, const glm::vec3& position,
                         const glm::vec3& scale, VfxNode node) -> eng::Object& {
        node.Tr = AddEffectQuad(object(), name, image, color);
        node.Mat = node.Tr->get<eng::Renderer>()->material();
        node.Mat->setNumber("_Intensity", intensity);
        node.BaseLocalPos = position;
        node.BaseScale = scale;
        node.Flicker = true;
        node.Tr->setLocalPosition(position);
        node.Tr->setLocalScale(scale);
        _nodes.push_back(node);
        return *node.Tr;
    };

    // The wider cross side counts up to 0.24, so one wide part can't bloat the ribbons. A side of
    // 0.18 gives 0.13, or 0.166 for melee weapons and shields.
    const float thickness = eng::clampLow(std::min(std::max(size.x, size.y), 0.24f) * 0.72f, 0.085f, 0.175f) *
                            (isMeleeOrShield ? 1.28f : 1);
    const glm::vec3 ribbon(eng::clampLow(weaponLength, 0.38f, 1.48f) * 1.18f,
                           (1.42f + 0.24f * step) * thickness, 1);
    // Four crossed planes, 45 degrees apart around the weapon's line, so the ribbon isn't seen
    // edge-on in all of them at once.
    for (int i = 0; i < 4; ++i) {
        const bool even = i % 2 == 0;
        eng::Object& quad =
            add(fmt::format("RefitRibbon_{}", i), images.ribbon, even ? style.third : style.first,
                style.intensity, (start + end) * 0.5f, ribbon,
                {.Phase = 1.15f * static_cast<float>(i),
                 .Speed = step + 5.2f,
                 .UvScroll = {-0.5f * step - 1.65f, even ? 0.3f : -0.3f}});
        // The right-hand rotation applies first: the quad rolls about its own x axis, which is
        // then aligned with the weapon. Swapped, the roll would tilt the ribbons off the line.
        quad.setLocalRotation(eng::fromTo(eng::kRight, direction) *
                              eng::euler(12 + 45 * static_cast<float>(i), 0, 0));
    }
    for (int i = 0; i < style.glows; ++i) {
        // Runs from 0 at the start to 1 at the end, with glows growing from 0.85 to 1.1 of the
        // tier's size.
        const float at = static_cast<float>(i) / static_cast<float>(style.glows - 1);
        add(fmt::format("RefitGlow_{}", i), images.glow, i == style.glows - 1 ? style.second : style.first,
            style.intensity, start + axis * at, glm::vec3(style.glowSize * (0.85f + 0.25f * at)),
            {.Phase = 0.9f * static_cast<float>(i), .Speed = step + 4.2f, .Billboard = true});
    }
    for (int i = 0; i < style.sparks; ++i) {
        // Each spark sits in the middle of an equal slot, and the phases are spread over a full
        // turn. With 6 sparks the first lies at 1/12 of the line and neighbours are 60 degrees
        // apart.
        const auto k = static_cast<float>(i), count = static_cast<float>(style.sparks);
        add(fmt::format("RefitOrbitSpark_{}", i), images.spark, i % 2 == 0 ? style.second : style.first,
            1.05f * style.intensity, start + axis * ((k + 0.5f) / count), glm::vec3(style.sparkSize),
            {.Phase = eng::kTwoPi * k / count,
             .Speed = 6.2f + 1.2f * step,
             .Billboard = true,
             .OrbitRadius = 0.075f + 0.02f * step});
    }
    for (int i = 0; i < style.bolts; ++i) {
        const auto n = static_cast<float>(i);
        add(fmt::format("RefitBolt_{}", i), images.bolt, i % 2 == 0 ? style.first : style.second,
            1.04f * style.intensity,
            start + axis * std::min(1.0f, (n + 0.45f) / static_cast<float>(style.bolts)),
            {0.22f + 0.036f * step, 0.2f + 0.034f * step, 1},
            {.Phase = 1.25f * n,
             .Speed = step + 8.8f,
             .Billboard = true,
             .OrbitRadius = 0.038f * step,
             .UvScroll = {2.2f, 0.55f}});
        // Shows a third by a half of the sheet, so one cell at a time. It changes the node just
        // added, and takes effect because bolts scroll: StepVfx writes the tiling only for
        // scrolling nodes.
        if (images.boltSheet) _nodes.back().UvTiling = {0.3333f, 0.5f};
    }
}

// Runs late so that billboards copy the camera's rotation after regular updates have moved it.
void WeaponRefitVfxController::lateUpdate() { StepVfx(eng::deltaTime()); }

void WeaponRefitVfxController::StepVfx(float dt) {
    // The clock gains at least 0.016 s per call, so the glow keeps moving even when delta time is
    // zero.
    _time += std::max(dt, 0.016f);
    const auto eye = eng::mainCamera();
    for (const VfxNode& node : _nodes) {
        if (!node.Tr) continue;
        if (node.Billboard && eye) node.Tr->setRotation(eye->object().rotation());
        // Swings between 0.64 and 1.08 of the rest scale. Starting from the rest scale and not the
        // current one keeps it from drifting.
        if (node.Flicker)
            node.Tr->setLocalScale(node.BaseScale *
                                   (0.86f + 0.22f * std::sin(node.Phase + node.Speed * _time)));
        // Circles the rest position once in about 1.1 s, with a smaller sway along z. The node's
        // speed affects only the flicker.
        if (node.OrbitRadius > 0.001f) {
            const float a = node.Phase + 5.8f * _time, r = node.OrbitRadius;
            node.Tr->setLocalPosition(
                node.BaseLocalPos +
                glm::vec3(r * std::cos(a), r * std::sin(a), 0.55f * r * std::sin(node.Phase + 0.75f * a)));
        }
        // Wrapping at 10 keeps the offsets small. As 10 is a whole number of texture repeats, a
        // repeating texture shows no jump.
        if (node.UvScroll != glm::vec2(0))
            node.Mat->setVector("_MainTex_ST", {node.UvTiling, std::fmod(node.UvScroll.x * _time, 10.0f),
                                                std::fmod(node.UvScroll.y * _time, 10.0f)});
    }
}

void AttachToWeapon(eng::Object* weapon, int refitLevel, bool isMeleeOrShield,
                    std::string_view weaponFolder) {
    if (!weapon || refitLevel < 10 || !LumivexDataManager::Instance()) return;
    // Replaces the effect of an earlier call, so that effects don't pile up on one weapon.
    eng::destroy(weapon->find(kObjectName).get());
    // Measured before the new effect exists, as its quads carry mesh renderers that the search
    // could pick up.
    const Span span = SpanOf(*weapon, weaponFolder);
    eng::Object::create(kObjectName, weapon)
        ->add<WeaponRefitVfxController>()
        ->BuildVisuals(span.bounds, span.start, span.end, ResolveTier(refitLevel), isMeleeOrShield);
}

// Levels 10 to 15 are tier 1, 16 to 19 tier 2, 20 and up tier 3. Tier 0 means no effect.
int ResolveTier(int refitLevel) { return refitLevel > 19 ? 3 : refitLevel > 15 ? 2 : refitLevel > 9 ? 1 : 0; }

// Needs one colour per tier including 0, as the tier is used directly as index.
eng::Color ResolveTierAccentColor(int refitLevel) {
    constexpr eng::Color accents[] = {
        {0.75f, 0.8f, 0.88f}, {0.14f, 0.52f, 1}, {1, 0.42f, 0.04f}, {0.96f, 0.12f, 0.14f}};
    return accents[ResolveTier(refitLevel)];
}

} // namespace lumivex
