/*
 * Describes each shader in constant tables: its name and its properties with their kinds, slots,
 * start values and name keys. The slots are a contract with the program source, where a value's
 * slot becomes an index into the material's array and a texture's slot becomes its unit. Moving a
 * property here therefore moves it in the generated declarations too. Lookups go by kind, which is
 * a plain index, or by name, which is a search.
 */
#include "engine/graphics/shader_table.h"

#include "engine/texture.h"

namespace eng::gfx {
namespace {

using enum PropertyKind;

constexpr glm::vec4 all(float x) { return {x, x, x, x}; }
// The start value fills all four components, though the generated declaration reads only the
// first.
constexpr ShaderProperty number(std::string_view name, int slot, float start) {
    return {name, Number, static_cast<std::uint8_t>(slot), all(start), propertyKey(name)};
}
constexpr ShaderProperty entry(std::string_view name, PropertyKind kind, int slot, glm::vec4 start = all(0)) {
    return {name, kind, static_cast<std::uint8_t>(slot), start, propertyKey(name)};
}
// Texture slots are units and are counted apart from the value slots, so `_LightMap` in 1 takes no
// room from the vectors.
constexpr ShaderProperty texture(std::string_view name, int slot) { return entry(name, Texture, slot); }

// Shared entries keep the same slot in each table that lists them, so code can find them without
// knowing the shader.
constexpr ShaderProperty kMainTex = texture("_MainTex", 0),
                         kMainTexSt = entry("_MainTex_ST", Vector, kSlotMainTexSt, {1, 1, 0, 0}),
                         kColor = entry("_Color", Color, kSlotColor, all(1));

// The usual start values. A shader that needs others lists the same names and slots with its own
// numbers, as `kVfxAdditive` does.
constexpr ShaderProperty kCull = number("_Cull", kSlotCull, 2), kZWrite = number("_ZWrite", kSlotZWrite, 1),
                         kSrcBlend = number("_SrcBlend", kSlotSrcBlend, 1),
                         kDstBlend = number("_DstBlend", kSlotDstBlend, 0);

// The shader's own values begin at slot 8, after the shared ones.
constexpr ShaderProperty kCartoonLit[] = {
    kMainTex,
    kMainTexSt,
    kColor,
    kCull,
    kZWrite,
    kSrcBlend,
    kDstBlend,
    number("_AlphaTest", kSlotAlphaTest, 0),
    number("_Cutoff", kSlotCutoff, 0.36f),
    texture("_LightMap", 1),
    number("_HasLightMap", 8, 0),
    number("_LightmapIntensity", 9, 1),
    entry("_UvScroll", Speed, 10),
    entry("_EmissionColor", Color, 11, {0, 0, 0, 1}),
};

// `_Mode` takes the slot that `_AlphaTest` has in the table above, so whatever reads that slot
// treats both alike.
constexpr ShaderProperty kLit[] = {
    kMainTex,
    kMainTexSt,
    kColor,
    kCull,
    kZWrite,
    kSrcBlend,
    kDstBlend,
    number("_Mode", kSlotAlphaTest, 0),
    number("_Cutoff", kSlotCutoff, 0.5f),
    number("_Glossiness", 8, 0.5f),
    number("_Metallic", 9, 0),
    entry("_EmissionColor", Color, 11, {0, 0, 0, 1}),
};

// Has no `_MainTex_ST`, so the generated source falls back to the constant one.
constexpr ShaderProperty kUnlitColor[] = {kColor};
constexpr ShaderProperty kUnlitTexture[] = {kMainTex, kMainTexSt, kColor};
constexpr ShaderProperty kSprite[] = {kMainTex, kMainTexSt, kColor};

// These declarations serve the material variant only; the variant for effects is compiled without
// them.
constexpr ShaderProperty kVfxAdditive[] = {
    kMainTex,
    kMainTexSt,
    kColor,
    entry("_TintColor", Color, kSlotColor, all(1)), // the same value under another name
    number("_Cull", kSlotCull, 0),
    number("_ZWrite", kSlotZWrite, 0),
    number("_SrcBlend", kSlotSrcBlend, 5),
    number("_DstBlend", kSlotDstBlend, 1),
    number("_UseAlphaBlend", kSlotUseAlphaBlend, 0),
    number("_HasTexAlpha", kSlotHasTexAlpha, 1),
    number("_Intensity", kSlotIntensity, 1),
    number("_LuminanceTint", kSlotLuminanceTint, 0),
    number("_ViewZPull", kSlotViewZPull, 0),
};

// Uses all four units of a material. A fifth texture would land on the unit of the shadow map.
constexpr ShaderProperty kTerrainSplat[] = {
    kMainTex,
    kMainTexSt,
    kColor,
    texture("_LightMap", 1),
    texture("_MaskMap", 2),
    texture("_DecalMap", 3),
    entry("_RepeatRGBA", Vector, 8, all(16)),
    number("_HasSplat", 9, 0),
    number("_HasLightMap", 10, 0),
    number("_LightmapIntensity", 11, 1),
};

constexpr ShaderProperty kRealisticWater[] = {
    kMainTex,
    kMainTexSt,
    kColor,
    texture("_BumpMap", 1),
    entry("_ShallowColor", Color, 8, {0.14f, 0.72f, 0.88f, 0.68f}),
    entry("_DeepColor", Color, 9, {0.04f, 0.30f, 0.66f, 0.88f}),
    entry("_WaveDir", Speed, 10, {0.035f, 0.038f, -0.028f, 0.030f}),
    number("_BumpPow", 11, 0.86f),
};

// Its own values start at slot 2 instead of 8. Before adding a shared entry such as `kCull`, check
// its slot against these.
constexpr ShaderProperty kRealisticSky[] = {
    kColor,
    entry("_SkyTop", Color, 2, {0.14f, 0.52f, 0.96f, 1}),
    entry("_SkyHorizon", Color, 3, {0.68f, 0.88f, 1, 1}),
    entry("_SkyGround", Color, 4, {0.46f, 0.58f, 0.70f, 1}),
    entry("_SunDir", Vector, 5, {0.45f, 0.78f, 0.42f, 0}),
    entry("_SunColor", Color, 6, {1, 0.96f, 0.82f, 1}),
    number("_SunSize", 7, 0.04f),
    number("_SunCorona", 8, 1.65f),
    entry("_CloudColor", Color, 9, {1, 0.99f, 0.98f, 1}),
    entry("_CloudShadow", Color, 10, {0.62f, 0.76f, 0.92f, 1}),
    number("_CloudDensity", 11, 0.44f),
    number("_NightFactor", 12, 0),
    number("_StarIntensity", 13, 0),
};

// The screen programs are built without generated declarations, so these names and slots don't
// reach their source.
constexpr ShaderProperty kUltraPostProcess[] = {
    kMainTex,
    kMainTexSt,
    kColor,
    texture("_BloomTex", 1),
    number("_BloomThreshold", 8, 0.9f),
    number("_BloomIntensity", 9, 0.3f),
    number("_SharpenStrength", 10, 0.3f),
    number("_PostVibrance", 11, 1),
    entry("_SunScreenPos", Vector, 12, {0.72f, 0.78f, 0, 0}),
    number("_SunVisibility", 13, 0),
};

// Must follow the enum's order, as must `kBodies` in programs.cpp: `shaderInfo` goes by position
// and doesn't compare the kind stored in the entry.
constexpr std::array<ShaderInfo, static_cast<std::size_t>(ShaderKind::Count)> kShaders{{
    {ShaderKind::CartoonLit, "Lumivex/CartoonLit", 2000, kCartoonLit},
    {ShaderKind::Lit, "Lumivex/Lit", 2000, kLit},
    {ShaderKind::UnlitColor, "Lumivex/UnlitColor", 2000, kUnlitColor},
    {ShaderKind::UnlitTexture, "Lumivex/UnlitTexture", 2000, kUnlitTexture},
    {ShaderKind::Sprite, "Lumivex/Sprite", 3000, kSprite},
    {ShaderKind::VfxAdditive, "Lumivex/VfxAdditive", 3000, kVfxAdditive},
    {ShaderKind::TerrainSplat, "Lumivex/TerrainSplat", 2000, kTerrainSplat},
    {ShaderKind::RealisticWater, "Lumivex/RealisticWater", 2990, kRealisticWater},
    {ShaderKind::RealisticSky, "Lumivex/RealisticSky", 1010, kRealisticSky},
    {ShaderKind::UltraPostProcess, "Lumivex/UltraPostProcess", 5000, kUltraPostProcess},
}};

} // namespace

// Not checked, so `Count` must not be passed.
const ShaderInfo& shaderInfo(ShaderKind kind) { return kShaders[static_cast<std::size_t>(kind)]; }

// Needs the full name in the exact case, such as "Lumivex/Lit"; others give null. The result
// points into the constant table and stays valid throughout.
const ShaderInfo* findShader(std::string_view name) {
    for (const ShaderInfo& shader : kShaders) {
        if (shader.name == name) return &shader;
    }
    return nullptr;
}

} // namespace eng::gfx
