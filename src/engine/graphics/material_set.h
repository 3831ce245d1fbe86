#pragma once

#include "engine/graphics/device.h"
#include "engine/graphics/shader_table.h"

#include <array>
#include <cstdint>
#include <vector>

/// The deduplicated materials of one frame. Many renderers have their own copies with equal values, and those
/// are batched.
namespace eng::gfx {

struct ResolvedMaterial {
    std::array<glm::vec4, kMaterialSlots> values{};
    std::array<const Texture*, kMaterialTextures> textures{};
    ShaderKind shader = ShaderKind::Lit;
    bool cutout = false, blended = false;
    std::uint16_t queue = 2000;
    DrawState state;
    std::uint32_t uniforms = 0; ///< offset of its vectors in the frame's buffer; 0 if no draw reads them
};

class MaterialSet {
public:
    /// Clears the set; `seconds` drives scrolling.
    void clear(double seconds);
    /// Returns the index of the material's values with a renderer's overrides applied.
    std::uint32_t indexOf(const Material& material, const PropertyOverrides& overrides);
    ResolvedMaterial& operator[](std::size_t i) { return _materials[i]; }
    const ResolvedMaterial& operator[](std::size_t i) const { return _materials[i]; }
    std::size_t size() const { return _count; }

private:
    std::uint32_t indexOf(const Material::State& state, const PropertyOverrides* overrides);
    /// Where the table has that hash, or has room for it.
    std::size_t slotOf(std::uint64_t hash) const;

    std::vector<ResolvedMaterial> _materials; ///< of which `_count` are in use
    std::size_t _count = 0;
    std::vector<std::uint32_t> _table; ///< by hash; 0 is empty, else index + 1
    std::vector<std::uint64_t> _hashes;
    double _seconds = 0;
    std::uint32_t _frameId = 0;
};

} // namespace eng::gfx
