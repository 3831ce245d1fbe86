/*
 * Resolves materials and their overrides into an array without duplicates, which holds the values,
 * textures and draw state to draw with. After `clear`, `indexOf` fills a candidate at the end of
 * the array, hashes it and looks the hash up in an open-addressed table; a known hash returns the
 * existing index and abandons the candidate. Only new entries get their scrolling, mip biases and
 * draw state. A material without overrides also remembers its hash and index, which makes repeated
 * requests cheap.
 */
#include "engine/graphics/material_set.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>

namespace eng::gfx {
namespace {

// Multiplication carries changes only toward higher bits; the shift brings them back down, where
// `slotOf` takes its bits from.
std::uint64_t mix(std::uint64_t hash, std::uint64_t value) {
    hash = (hash ^ value) * 0x9e3779b97f4a7c15ull;
    return hash ^ hash >> 32;
}

// Entries are matched by this hash alone, so whatever affects the look of a material has to go in.
// It is taken before time and draw state are applied, so it stays the same from frame to frame.
std::uint64_t hashOf(const ResolvedMaterial& resolved, int keywords) {
    std::array<std::uint64_t, sizeof(resolved.values) / 8> words;
    std::memcpy(words.data(), static_cast<const void*>(resolved.values.data()), sizeof(resolved.values));
    // Independent lanes, since each multiplication would otherwise wait for the one before.
    constexpr std::size_t kLanes = 4;
    static_assert(words.size() % kLanes == 0);
    std::array<std::uint64_t, kLanes> lanes{1, 2, 3, 4};
    for (std::size_t i = 0; i < words.size(); i += kLanes) {
        for (std::size_t lane = 0; lane < kLanes; ++lane) lanes[lane] = mix(lanes[lane], words[i + lane]);
    }
    std::uint64_t hash = mix(static_cast<std::uint64_t>(resolved.shader) << 32 | resolved.queue,
                             static_cast<std::uint64_t>(keywords));
    for (const std::uint64_t lane : lanes) hash = mix(hash, lane);
    for (const Texture* texture : resolved.textures)
        hash = mix(hash, texture ? static_cast<std::uint64_t>(texture->id()) : 0);
    return hash;
}

Factor factorOf(float code) {
    switch (static_cast<int>(code)) {
    case 0:
        return Factor::Zero;
    case 5:
        return Factor::SourceAlpha;
    case 10:
        return Factor::OneMinusSourceAlpha;
    default:
        return Factor::One;
    }
}

// A destination of zero counts as opaque whatever the source is. Additive blending leaves the
// target's alpha alone, and everything else accumulates coverage: 0.5 over 0.5 gives 0.5 + 0.5 *
// 0.5 = 0.75.
Blend blendOf(Factor source, Factor destination) {
    if (destination == Factor::Zero) return kOpaque;
    if (destination == Factor::One) return {source, destination, Factor::Zero, Factor::One};
    return {source, destination, Factor::One, Factor::OneMinusSourceAlpha};
}

/// Blending, depth and culling, from the shader's properties.
void deriveDrawState(ResolvedMaterial& resolved, int keywords) {
    auto& v = resolved.values;
    DrawState& state = resolved.state;
    // Entries are reused after `clear`, so the state of an earlier material must not shine
    // through.
    state = {};
    state.depthTest = DepthTest::LessEqual;
    const auto cullOf = [&] {
        return v[kSlotCull].x < 0.5f ? Cull::None : v[kSlotCull].x < 1.5f ? Cull::Front : Cull::Back;
    };
    switch (resolved.shader) {
    case ShaderKind::CartoonLit:
    case ShaderKind::Lit: {
        const bool lit = resolved.shader == ShaderKind::Lit; // its mode sets both: 1 cut-out, 2 fade
        const float mode = v[kSlotAlphaTest].x;
        // A mode of 2 is a fade for Lit and thus not cut out, but for CartoonLit any mode above
        // 0.5 cuts out.
        resolved.cutout = (keywords & kAlphaTestOn) != 0 || (mode > 0.5f && (!lit || mode < 1.5f));
        // A fade was requested while the destination factor is still zero, which `blendOf` would
        // treat as opaque, so the usual alpha factors are filled in.
        if (v[kSlotDstBlend].x < 0.5f && ((lit && mode > 1.5f) || (keywords & kAlphaBlendOn) != 0)) {
            v[kSlotSrcBlend] = glm::vec4(5);
            v[kSlotDstBlend] = glm::vec4(10);
        }
        state.blend = blendOf(factorOf(v[kSlotSrcBlend].x), factorOf(v[kSlotDstBlend].x));
        state.depthWrite = v[kSlotZWrite].x > 0.5f;
        state.cull = cullOf();
        // With the keyword off, a value that is still set here must not reach the shader.
        if ((keywords & kEmissionOn) == 0) v[11] = glm::vec4(0);
        break;
    }
    case ShaderKind::UnlitColor:
    case ShaderKind::UnlitTexture: {
        // The same limit as for the automatic queue, so surfaces that blend are also the ones that
        // move to 3000.
        const bool transparent = v[kSlotColor].w < 1;
        if (transparent) state.blend = kAlphaBlend;
        state.depthWrite = !transparent;
        state.cull = Cull::Back;
        break;
    }
    case ShaderKind::VfxAdditive:
        // A destination code of 10 asks for alpha blending. The blend state below is the same
        // either way, so the shader has to be told.
        if (v[kSlotDstBlend].x > 9.5f) v[kSlotUseAlphaBlend] = glm::vec4(1);
        // The shader premultiplies by alpha itself; what it adds has none.
        state.blend = kPremultiplied;
        state.depthWrite = v[kSlotZWrite].x > 0.5f;
        state.cull = cullOf();
        break;
    case ShaderKind::TerrainSplat:
        state.depthWrite = true;
        state.cull = Cull::Back;
        break;
    case ShaderKind::RealisticSky:
        break;
    default:
        state.blend = kAlphaBlend;
    }
    resolved.blended = !state.blend.off();
}

} // namespace

void MaterialSet::clear(double seconds) {
    static std::atomic<std::uint32_t> lastFrameId{0};
    // Unique across all sets, because a material stores just one id: if another set has indexed it
    // since, the ids differ and it is looked up again here.
    _frameId = ++lastFrameId;
    _count = 0;
    _seconds = seconds;
    // The size must remain a power of two, since `slotOf` uses it as a mask.
    if (_table.empty()) _table.resize(1024);
    std::fill(_table.begin(), _table.end(), 0u);
}

std::uint32_t MaterialSet::indexOf(const Material& material, const PropertyOverrides& overrides) {
    const Material::State& state = material.state();
    // The result depends on the overrides too, so it can't be remembered in the material.
    if (!overrides.empty()) return indexOf(state, &overrides);
    if (state.frameId != _frameId) {
        state.frameId = _frameId;
        // Few materials change between two frames, and most are copies of one that is known already.
        const std::uint32_t known = state.hash ? _table[slotOf(state.hash)] : 0;
        // The table stores index + 1, which leaves 0 for empty slots; a hash of 0 likewise means
        // that none is known.
        state.index = known ? known - 1 : indexOf(state, nullptr);
    }
    return state.index;
}

// Returns the slot of the hash, or the free one where it belongs. The search ends because the
// table is never more than half full.
std::size_t MaterialSet::slotOf(std::uint64_t hash) const {
    const std::size_t mask = _table.size() - 1;
    std::size_t at = hash & mask;
    while (_table[at] && _hashes[_table[at] - 1] != hash) at = (at + 1) & mask;
    return at;
}

std::uint32_t MaterialSet::indexOf(const Material::State& state, const PropertyOverrides* overrides) {
    if (_count == _materials.size()) {
        _materials.resize(std::max<std::size_t>(_materials.size() * 2, 64));
        _hashes.resize(_materials.size());
    }
    // Not counted until `_count` is raised below, so returning early for a duplicate needs no
    // cleanup.
    ResolvedMaterial& resolved = _materials[_count];
    resolved.values = state.values;
    resolved.shader = state.shader->kind;
    resolved.cutout = false;
    resolved.uniforms = 0;
    for (std::size_t i = 0; i < kMaterialTextures; ++i) resolved.textures[i] = state.textures[i];
    if (overrides) {
        for (const PropertyOverrides::Value& value : overrides->values()) {
            const ShaderProperty* property = state.shader->find(value.key);
            if (!property) continue;
            if (property->kind != PropertyKind::Texture)
                resolved.values[property->slot] = value.number;
            else if (value.isTexture)
                resolved.textures[property->slot] = value.texture;
        }
    }
    const bool unlit =
        resolved.shader == ShaderKind::UnlitColor || resolved.shader == ShaderKind::UnlitTexture;
    // Uses the overridden colour: an override with an alpha of 0.5 moves an unlit material to
    // 3000.
    const int queue = state.queue >= 0                             ? state.queue
                      : unlit && resolved.values[kSlotColor].w < 1 ? 3000
                                                                   : state.shader->queue;
    resolved.queue = static_cast<std::uint16_t>(clampLow(queue, 0, 8191));

    const std::uint64_t hash = !overrides && state.hash ? state.hash : hashOf(resolved, state.keywords);
    if (!overrides) state.hash = hash;
    const std::size_t at = slotOf(hash);
    if (_table[at]) return _table[at] - 1;
    const auto index = static_cast<std::uint32_t>(_count);
    _hashes[_count++] = hash;
    _table[at] = index + 1;
    // The 513th material makes a table of 1024 grow to 2048. Slots depend on the size, so all of
    // them are filled again from the hashes.
    if (_count * 2 > _table.size()) { // grow; indices stay valid
        _table.assign(_table.size() * 2, 0u);
        for (std::size_t i = 0; i < _count; ++i)
            _table[slotOf(_hashes[i])] = static_cast<std::uint32_t>(i) + 1;
    }

    for (const ShaderProperty& property : state.shader->properties) {
        if (property.kind != PropertyKind::Speed) continue;
        glm::vec4& v = resolved.values[property.slot];
        for (int i = 0; i < 4; ++i) {
            // Turns a speed into an offset from 0 to 1: 0.25 after 10 seconds is 2.5, which leaves
            // 0.5, and -0.1 after 12 seconds is -1.2, which leaves 0.8. Doubles keep the fraction
            // precise when the time is large.
            const double moved = static_cast<double>(v[i]) * _seconds;
            v[i] = std::isfinite(moved) ? static_cast<float>(moved - std::floor(moved)) : 0;
        }
    }
    for (int i = 0; i < kMaterialTextures; ++i) {
        const Texture* texture = resolved.textures[static_cast<std::size_t>(i)];
        resolved.values[kSlotBias][i] = texture ? texture->mipBias() : 0;
    }
    // Comes after the overrides, which may change blending, and after hashing, because it rewrites
    // some of the values.
    deriveDrawState(resolved, state.keywords);
    return index;
}

} // namespace eng::gfx
