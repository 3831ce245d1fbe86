#pragma once

#include "engine/asset.h"
#include "engine/texture.h"

#include <cstdint>
#include <string_view>

/// Materials for everything that comes from the archives, and for effects. Each call creates a new one, a
/// copy of a built-in base material where there is one; a texture may be null.
namespace lumivex {

/// The first lit shader that the engine supports.
std::string_view SafeFindFallbackShader();

/// Unlit.
eng::Ref<eng::Material> CreateSolidColorMaterial(const eng::Color& color);
eng::Ref<eng::Material> CreateUnlitTextureMaterial(eng::Texture* texture, const eng::Color& tint);

/// A white disc that fades outward, shared by all effects without an image of their own.
eng::Ref<eng::Texture> GetSoftRadialVfxTexture();
eng::Ref<eng::Material> CreateAdditiveVfxMaterial(eng::Texture* texture, const eng::Color& tint);
eng::Ref<eng::Material> CreatePdeParticleVfxMaterial(eng::Texture* texture, bool alphaBlended, float boost);
/// A tinted, glowing, blended character material.
eng::Ref<eng::Material> CreateAlphaVfxMaterial(eng::Texture* texture, const eng::Color& tint);

/// Characters and props. Blend mode 0 is opaque, 1 cutout, 2 and above blended. A shader override, by name,
/// takes precedence over the base materials; the offset is added to the render queue.
eng::Ref<eng::Material> CreateLumivexMaterial(eng::Texture* texture, std::uint32_t blendMode,
                                              std::string_view shaderOverride = {}, int queueOffset = 0,
                                              bool doubleSidedCutout = false);

/// The material data of one map surface, from its mesh file.
struct SceneSurface {
    std::uint32_t BlendMode = 0;
    std::string_view PixelShaderName, ColorMapPath;
    bool HasExplicitAlpha = false; ///< of the main texture
    eng::Texture* LightMap = nullptr;
    float LightMapIntensity = 1;
    float UvAnimSpeed = 0;
};
/// Chooses sky, water, glow, crystal, prop or plain surface by the names of shader and texture.
eng::Ref<eng::Material> CreateSceneAwareMaterial(eng::Texture* texture, const SceneSurface& surface);

/// The decal map tiled four ways, weighted by the mask.
struct TerrainTextures {
    eng::Texture *Color = nullptr, *Mask = nullptr, *Decal = nullptr, *LightMap = nullptr;
};
eng::Ref<eng::Material> CreateTerrainSplatMaterial(const TerrainTextures& textures, const glm::vec4& repeats,
                                                   float lightMapIntensity);

eng::Ref<eng::Material> CreateRealisticWaterMaterial(eng::Texture* bump,
                                                     const eng::Color& shallow = {0.14f, 0.72f, 0.88f, 0.68f},
                                                     const eng::Color& deep = {0.04f, 0.30f, 0.66f, 0.88f},
                                                     const glm::vec2& waveDirection = {0.68f, 0.73f},
                                                     float bumpPower = 0.86f);

} // namespace lumivex
