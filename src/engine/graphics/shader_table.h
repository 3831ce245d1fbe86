#pragma once

#include "engine/asset.h"

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

/// Each shader's name, its properties, and their locations in its uniform block.
///
/// A material's values are sixteen vectors, uploaded as is. The programs get their declarations from this
/// table, so that a property is defined once.
namespace eng::gfx {

inline constexpr int kMaterialSlots = 16, kMaterialTextures = 4;

enum class PropertyKind : std::uint8_t {
    Number,
    Color,
    Vector,
    Texture,
    Speed ///< a vector; shaders receive the accumulated offset, without whole repeats
};

constexpr std::uint32_t propertyKey(std::string_view name) {
    std::uint32_t hash = 2166136261u;
    for (const char c : name) hash = (hash ^ static_cast<std::uint8_t>(c)) * 16777619u;
    return hash;
}

struct ShaderProperty {
    std::string_view name;
    PropertyKind kind;
    std::uint8_t slot; ///< in the material's vectors or in its textures
    glm::vec4 start{0};
    std::uint32_t key = 0;
};

enum class ShaderKind : std::uint8_t {
    CartoonLit,
    Lit,
    UnlitColor,
    UnlitTexture,
    Sprite,
    VfxAdditive,
    TerrainSplat,
    RealisticWater,
    RealisticSky,
    UltraPostProcess,
    Count
};

struct ShaderInfo {
    ShaderKind kind;
    std::string_view name;
    int queue;
    std::span<const ShaderProperty> properties;

    const ShaderProperty* find(std::uint32_t key) const {
        for (const ShaderProperty& property : properties) {
            if (property.key == key) return &property;
        }
        return nullptr;
    }
};

const ShaderInfo& shaderInfo(ShaderKind kind);
/// Null for an unknown name.
const ShaderInfo* findShader(std::string_view name);

enum Keyword : std::uint8_t { kAlphaTestOn = 1, kAlphaBlendOn = 2, kEmissionOn = 4 };

// Slots that every shader shares, and those that decide how a surface is drawn.
inline constexpr int kSlotMainTexSt = 0, kSlotColor = 1, kSlotCull = 2, kSlotZWrite = 3, kSlotSrcBlend = 4,
                     kSlotDstBlend = 5, kSlotAlphaTest = 6, kSlotCutoff = 7;
/// Of effects.
inline constexpr int kSlotUseAlphaBlend = 8, kSlotHasTexAlpha = 9, kSlotIntensity = 10,
                     kSlotLuminanceTint = 11, kSlotViewZPull = 12;
/// Filled by the renderer: mip bias of the four textures.
inline constexpr int kSlotBias = 15;

} // namespace eng::gfx

namespace eng {

struct Material::State {
    const gfx::ShaderInfo* shader = nullptr;
    std::array<glm::vec4, gfx::kMaterialSlots> values{};
    std::array<Ref<Texture>, gfx::kMaterialTextures> textures;
    std::uint8_t keywords = 0;
    int queue = -1; ///< -1 follows the shader

    // Its index in the frame being collected, and the hash of all above, or 0 after a change; see
    // MaterialSet.
    mutable std::uint32_t frameId = 0, index = 0;
    mutable std::uint64_t hash = 0;
    State& changed() {
        hash = 0;
        return *this;
    }
};

} // namespace eng
