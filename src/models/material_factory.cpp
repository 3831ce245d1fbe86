/*
 * Builds materials for scenes, water, terrain and effects, by copying a built-in base or, without
 * one, starting from a shader that exists. The public functions then set textures, numbers and a
 * render queue on the new material. `CreateSceneAwareMaterial` sits on top: it classifies a
 * surface by its shader and texture names and hands it to one of the others. The queue numbers
 * form one shared order, from the sky at 1010 through cut-outs at 2450 and water at 2990 to
 * effects above 3000, so change them together.
 */
#include "models/material_factory.h"

#include "engine/text.h"
#include "models/mesh_factory.h"

#include <cmath>
#include <initializer_list>

namespace lumivex {
namespace {

using eng::Color;
using eng::Material;
using eng::Ref;
using eng::Texture;

constexpr float kCutoff = 0.36f;

// The order of names is the preference; if none exists, the general fallback shader is used.
Ref<Material> OnFirstShaderOf(std::initializer_list<std::string_view> names) {
    for (const std::string_view name : names) {
        if (eng::shaderExists(name)) return Material::create(name);
    }
    return Material::create(SafeFindFallbackShader());
}

/// A copy of a built-in base material, or one on the first of these shaders that exists.
Ref<Material> CopyBase(std::string_view path, std::initializer_list<std::string_view> shaders) {
    const Ref<Material> base = eng::resourceMaterial(path);
    // Callers change the result at once, so they need a copy; writing to the base itself would
    // alter a shared material.
    return base ? base->copy() : OnFirstShaderOf(shaders);
}

void SetOptionalTexture(Material& material, std::string_view property, Texture* texture) {
    // A null texture leaves whatever the base material already has in that slot.
    if (texture) material.setTexture(property, texture);
}

/// Sets the same value under both of its names.
void SetTint(Material& material, const Color& tint) {
    material.setColor("_TintColor", tint);
    material.setColor("_Color", tint);
}

void SetLightMap(Material& material, Texture* lightMap, float intensity) {
    // Without a light map nothing is written, so the flag and intensity of the base remain.
    if (!lightMap) return;
    material.setTexture("_LightMap", lightMap);
    material.setNumber("_HasLightMap", 1);
    // An intensity of 3 is limited to 2.6, and 0.5 is raised to 0.8.
    material.setNumber("_LightmapIntensity", eng::clampLow(intensity, 0.8f, 2.6f));
}

/// A material on a bare shader has no blend state yet.
void SetUpBlendMode(Material& material, bool cutOut, bool blended) {
    material.setNumber("_Glossiness", 0.14f);
    material.setNumber("_Metallic", 0.02f);
    // Shaders without this property get only the two surface numbers above.
    if (!material.has("_Mode")) return;
    // Cut-out wins over blending. It writes depth, while a blended surface doesn't, so that it
    // can't hide what is drawn behind it later. With neither flag the shader's own defaults stay.
    if (cutOut) {
        material.setNumber("_Mode", 1);
        material.setNumber("_Cutoff", kCutoff);
        material.setNumber("_SrcBlend", 1);
        material.setNumber("_DstBlend", 0);
        material.setNumber("_ZWrite", 1);
        material.setKeyword("_ALPHATEST_ON", true);
        material.setQueue(2450);
    } else if (blended) {
        material.setNumber("_Mode", 2);
        material.setNumber("_SrcBlend", 5);
        material.setNumber("_DstBlend", 10);
        material.setNumber("_ZWrite", 0);
        material.setKeyword("_ALPHABLEND_ON", true);
        material.setQueue(3000);
    }
}

enum class SurfaceKind { Sky, Water, Glow, Crystal, Cartoon, Plain };

/// Selects a surface's material type by the names of its shader and texture. The first match wins.
SurfaceKind SurfaceKindOf(std::string_view shader, std::string_view image) {
    struct Rule {
        enum Kind { ShaderStarts, TextureHas, TextureEnds } kind;
        std::string_view text;
        SurfaceKind surfaceKind;
    };
    // Rules are tried from top to bottom, so a surface with shader "s_water" and "_sky" in its
    // texture name is a sky. The texts are lower case and the arguments must be too. The slash in
    // "/sky.dds" demands the whole file name, so "bluesky.dds" doesn't match.
    static constexpr Rule kRules[] = {
        {Rule::ShaderStarts, "s_colormap", SurfaceKind::Sky},
        {Rule::TextureHas, "_sky", SurfaceKind::Sky},
        {Rule::TextureHas, "sky0", SurfaceKind::Sky},
        {Rule::TextureHas, "skycube", SurfaceKind::Sky},
        {Rule::TextureEnds, "/sky.dds", SurfaceKind::Sky},
        {Rule::TextureEnds, "/sky_d.dds", SurfaceKind::Sky},
        {Rule::ShaderStarts, "s_water", SurfaceKind::Water},
        {Rule::ShaderStarts, "s_uvglowray", SurfaceKind::Glow},
        {Rule::ShaderStarts, "s_smoke", SurfaceKind::Glow},
        {Rule::ShaderStarts, "s_godray", SurfaceKind::Glow},
        {Rule::TextureHas, "glowray", SurfaceKind::Glow},
        {Rule::TextureHas, "godray", SurfaceKind::Glow},
        {Rule::TextureHas, "distortion_", SurfaceKind::Glow},
        {Rule::TextureHas, "flare", SurfaceKind::Glow},
        {Rule::ShaderStarts, "s_crystal", SurfaceKind::Crystal},
        {Rule::ShaderStarts, "w_cartoon", SurfaceKind::Cartoon},
    };
    for (const Rule& rule : kRules) {
        const bool applies = rule.kind == Rule::ShaderStarts ? shader.starts_with(rule.text)
                             : rule.kind == Rule::TextureHas ? image.find(rule.text) != std::string_view::npos
                                                             : image.ends_with(rule.text);
        if (applies) return rule.surfaceKind;
    }
    return SurfaceKind::Plain;
}

} // namespace

std::string_view SafeFindFallbackShader() {
    for (const std::string_view name : {"Lumivex/Lit", "Lumivex/UnlitTexture", "Lumivex/Sprite"}) {
        if (eng::shaderExists(name)) return name;
    }
    // Returned even if that shader doesn't exist, so the name is never empty.
    return "Lumivex/Lit";
}

Ref<Material> CreateSolidColorMaterial(const Color& color) {
    const Ref<Material> material = CopyBase("BaseMaterials/AvatarUnlitColor", {"Lumivex/UnlitColor"});
    material->setMainColor(color);
    return material;
}

Ref<Material> CreateUnlitTextureMaterial(Texture* texture, const Color& tint) {
    const Ref<Material> material = CopyBase("BaseMaterials/AvatarUnlitTex", {"Lumivex/UnlitTexture"});
    SetOptionalTexture(*material, "_MainTex", texture);
    material->setMainColor(tint);
    return material;
}

Ref<Texture> GetSoftRadialVfxTexture() {
    // Kept for the whole run. Callers pass on the raw pointer after their temporary reference is
    // gone, which works because this one still holds the texture.
    static auto& kept = *new Ref<Texture>;
    if (kept) return kept;
    eng::Bitmap image(64, 64);
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x) {
            // The centre 31.5 lies midway between pixels 0 and 63. The corners are about 1.41
            // radii away, so the clamp below makes them 0.
            const float away = glm::length(glm::vec2(x, y) - 31.5f) / 31.5f;
            // A smooth step flattens the slope at the centre and the rim. Half way out, t is 0.5
            // and so is the result, which is stored as 128.
            const float t = eng::clamp01(1 - away), soft = t * t * (3 - 2 * t);
            const auto value = static_cast<std::uint8_t>(soft * 255 + 0.5f);
            // Colour and alpha fall off together, so the disc fades out in additive as well as in
            // alpha blending.
            image.at(x, y) = {value, value, value, value};
        }
    }
    return kept = Texture::create(image, false, "SoftRadialVfx");
}

Ref<Material> CreateAdditiveVfxMaterial(Texture* texture, const Color& tint) {
    const Ref<Material> material =
        CopyBase("BaseMaterials/AvatarAdditiveVfx", {"Lumivex/VfxAdditive", "Lumivex/UnlitTexture"});
    material->setMainTexture(texture ? texture : GetSoftRadialVfxTexture().get());
    SetTint(*material, tint);
    material->setQueue(3030);
    return material;
}

Ref<Material> CreatePdeParticleVfxMaterial(Texture* texture, bool alphaBlended, float boost) {
    const Ref<Material> material = CopyBase(
        "BaseMaterials/AvatarAdditiveVfx", {"Lumivex/VfxAdditive", "Lumivex/UnlitTexture", "Lumivex/Sprite"});
    material->setMainTexture(texture ? texture : GetSoftRadialVfxTexture().get());
    SetTint(*material, {1, 1, 1, 1});
    material->setNumber("_DstBlend", alphaBlended ? 10 : 1);
    material->setNumber("_UseAlphaBlend", alphaBlended ? 1 : 0);
    // A null texture counts as having alpha because the soft disc that replaces it does.
    material->setNumber("_HasTexAlpha", !texture || texture->explicitAlpha() ? 1 : 0);
    // The boost is limited to 1 to 1.48 before the factor applies, so additive particles reach at
    // most about 1.81 and blended ones 1.48.
    material->setNumber("_Intensity", (alphaBlended ? 1 : 1.22f) * eng::clampLow(boost, 1.0f, 1.48f));
    // Blended particles take the lower queue, so that additive ones are drawn over them.
    material->setQueue(alphaBlended ? 3024 : 3032);
    return material;
}

Ref<Material> CreateAlphaVfxMaterial(Texture* texture, const Color& tint) {
    const Ref<Material> material = CreateLumivexMaterial(texture, 2, {}, 25);
    material->setMainColor(tint);
    // Only shaders with emission get this part; a white tint then glows at 0.45.
    if (material->has("_EmissionColor")) {
        material->setKeyword("_EMISSION", true);
        material->setColor("_EmissionColor",
                           {tint.r * 0.45f, tint.g * 0.45f, tint.b * 0.45f, tint.a * 0.45f});
    }
    return material;
}

Ref<Material> CreateLumivexMaterial(Texture* texture, std::uint32_t blendMode,
                                    std::string_view shaderOverride, int queueOffset,
                                    bool doubleSidedCutout) {
    // The double-sided flag overrides the blend mode: mode 2 with the flag is a cut-out, not a
    // blend.
    const bool cutOut = blendMode == 1 || doubleSidedCutout, blended = !cutOut && blendMode > 1;
    Ref<Material> material;
    if (shaderOverride.empty()) {
        Ref<Material> base;
        if (cutOut) base = eng::resourceMaterial("BaseMaterials/AvatarCutout");
        if (blended) base = eng::resourceMaterial("BaseMaterials/AvatarFade");
        // Also the substitute when the cut-out or fade base can't be found.
        if (!base) base = eng::resourceMaterial("BaseMaterials/AvatarOpaque");
        if (base) material = base->copy();
    }
    // Reached when a shader was named or no base exists. Only then is the blend state set up here,
    // as a copied base brings its own.
    if (!material) {
        material = OnFirstShaderOf({shaderOverride});
        SetUpBlendMode(*material, cutOut, blended);
    }
    // Repeats the cut-out state because a copied base doesn't go through `SetUpBlendMode`; the
    // culling number is what makes both faces show.
    if (doubleSidedCutout) {
        material->setNumber("_Cull", 0);
        material->setNumber("_AlphaTest", 1);
        material->setNumber("_Cutoff", kCutoff);
        material->setKeyword("_ALPHATEST_ON", true);
        material->setQueue(2450);
    }
    SetOptionalTexture(*material, "_MainTex", texture);
    // Relative to the queue reached so far, so it must come after the block above, whose absolute
    // 2450 would discard it. A blended material at 3000 with offset 25 ends at 3025.
    if (queueOffset != 0) material->setQueue(material->queue() + queueOffset);
    return material;
}

Ref<Material> CreateSceneAwareMaterial(Texture* texture, const SceneSurface& surface) {
    // Both names are lowered first because the rules compare lower-case text.
    const std::string shader = eng::lower(eng::trim(surface.PixelShaderName));
    const std::string image = eng::lower(eng::trim(surface.ColorMapPath));
    switch (SurfaceKindOf(shader, image)) {
    case SurfaceKind::Sky: {
        // Changes the texture itself, so other materials that share it repeat as well.
        if (texture) texture->setWrap(eng::Wrap::Repeat);
        const Ref<Material> material = CreateUnlitTextureMaterial(texture, {1, 1, 1, 1});
        material->setQueue(1010);
        return material;
    }
    case SurfaceKind::Water:
        return CreateRealisticWaterMaterial(texture);
    case SurfaceKind::Glow:
        return CreateAdditiveVfxMaterial(texture, {1, 0.96f, 0.85f, 0.36f});
    case SurfaceKind::Crystal:
        return CreateLumivexMaterial(texture, 2, {}, 10);
    case SurfaceKind::Cartoon:
        return CreateLumivexMaterial(texture, 0);
    case SurfaceKind::Plain:
        break;
    }
    // One sign is enough. Explicit alpha therefore makes a cut-out even of a surface whose blend
    // mode is 2, and each cut-out here is also double-sided.
    const bool cutout =
        surface.BlendMode == 1 || surface.HasExplicitAlpha || LooksLikeFoliageOrFenceTexture(image);
    const Ref<Material> material =
        CreateLumivexMaterial(texture, cutout ? 1 : surface.BlendMode, {}, 0, cutout);
    if (surface.LightMap) surface.LightMap->setWrap(eng::Wrap::Clamp);
    SetLightMap(*material, surface.LightMap, surface.LightMapIntensity);
    if (shader.starts_with("s_uvanimation")) {
        const float speed = surface.UvAnimSpeed;
        // A speed within 0.001 of zero counts as unset and becomes 0.18; a negative speed keeps
        // its direction.
        material->setVector("_UvScroll", {0, std::fabs(speed) > 0.001f ? speed : 0.18f, 0, 0});
    }
    return material;
}

Ref<Material> CreateTerrainSplatMaterial(const TerrainTextures& textures, const glm::vec4& repeats,
                                         float lightMapIntensity) {
    const Ref<Material> material =
        CopyBase("BaseMaterials/AvatarTerrainSplat", {"Lumivex/TerrainSplat", "Lumivex/CartoonLit"});
    SetOptionalTexture(*material, "_MainTex", textures.Color);
    SetOptionalTexture(*material, "_MaskMap", textures.Mask);
    SetOptionalTexture(*material, "_DecalMap", textures.Decal);
    material->setVector("_RepeatRGBA", repeats);
    // Splatting needs both the mask and the decal, so one without the other turns it off.
    material->setNumber("_HasSplat", textures.Mask && textures.Decal ? 1 : 0);
    // Set here as well, because `SetLightMap` returns early without a light map and would leave
    // the base's intensity.
    material->setNumber("_LightmapIntensity", eng::clampLow(lightMapIntensity, 0.8f, 2.6f));
    SetLightMap(*material, textures.LightMap, lightMapIntensity);
    return material;
}

Ref<Material> CreateRealisticWaterMaterial(Texture* bump, const Color& shallow, const Color& deep,
                                           const glm::vec2& waveDirection, float bumpPower) {
    const Ref<Material> material = CopyBase("BaseMaterials/AvatarRealisticWater", {"Lumivex/RealisticWater"});
    if (bump) {
        bump->setWrap(eng::Wrap::Repeat);
        // A shader without a bump slot receives the texture as its main one instead.
        material->setTexture(material->has("_BumpMap") ? "_BumpMap" : "_MainTex", bump);
    }
    material->setColor("_ShallowColor", shallow);
    material->setColor("_DeepColor", deep);
    const float length = glm::length(waveDirection);
    // A direction shorter than 0.1 is too small to normalise reliably, and zero would divide by
    // zero, so a fixed one of nearly unit length replaces it.
    const glm::vec2 w = length * length > 0.01f ? waveDirection / length : glm::vec2(0.68f, 0.73f);
    // Holds two directions: the second pair is the first turned by about a right angle and
    // slightly slower. For w = (1, 0) they are (0.052, 0) and (0, 0.044).
    material->setVector("_WaveDir", {0.052f * w.x, 0.052f * w.y, -0.038f * w.y, 0.044f * w.x});
    material->setNumber("_BumpPow", eng::clampLow(bumpPower, 0.35f, 1.45f));
    material->setQueue(2990);
    return material;
}

} // namespace lumivex
