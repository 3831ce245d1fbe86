#pragma once

#include "engine/graphics/device.h"
#include "engine/graphics/shader_table.h"

#include <array>
#include <cstdint>
#include <vector>

/// The materials of one picture, each look once: many renderers carry own copies with equal values, and those
/// are drawn together.
namespace eng::gfx {

struct MaterialLook {
    std::array<glm::vec4, kMaterialSlots> values{};
    std::array<const Texture*, kMaterialTextures> textures{};
    ShaderKind shader = ShaderKind::Lit;
    bool cutout = false, blended = false;
    std::uint16_t queue = 2000;
    DrawState state;
    std::uint32_t uniforms = 0; ///< where its vectors stand in the picture's buffer
};

class MaterialSet {
public:
    /// Forgets everything; `seconds` drives what scrolls.
    void clear(double seconds);
    /// The place of the material's look, with a renderer's overrides on it.
    std::uint32_t place(const Material& material, const PropertyOverrides& overrides);
    MaterialLook& operator[](std::size_t i) { return _looks[i]; }
    const MaterialLook& operator[](std::size_t i) const { return _looks[i]; }
    std::size_t size() const { return _count; }

private:
    std::uint32_t place(const Material::State& state, const PropertyOverrides* overrides);

    std::vector<MaterialLook> _looks; ///< of which `_count` are in use
    std::size_t _count = 0;
    std::vector<std::uint32_t> _table; ///< by hash; 0 is empty, else place + 1
    std::vector<std::uint64_t> _hashes;
    double _seconds = 0;
    std::uint32_t _round = 0;
};

} // namespace eng::gfx
