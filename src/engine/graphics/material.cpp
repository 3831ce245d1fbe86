/*
 * Implements materials, the built-in template materials and property overrides. A property name
 * becomes a key, the shader's table turns the key into a slot, and the slot indexes either the
 * numbers or the textures of the state. Setters write through `State::changed()`, because the
 * material set stores a hash in the state that a direct write would leave stale. Overrides don't
 * know the shader, so they keep names and keys, which are matched to slots only when a material is
 * resolved.
 */
#include "engine/asset.h"

#include "engine/graphics/shader_table.h"
#include "engine/log.h"
#include "engine/texture.h"

namespace eng {
namespace {

using gfx::PropertyKind;
using gfx::ShaderProperty;

// Null for unknown names and for textures alike; getters then return `missing` and setters do
// nothing. The check of the kind is essential, because numbers and textures are separate arrays: a
// texture's slot would select an unrelated number.
const ShaderProperty* numberProperty(const Material::State& state, std::string_view name) {
    const ShaderProperty* property = state.shader->find(gfx::propertyKey(name));
    return property && property->kind != PropertyKind::Texture ? property : nullptr;
}
const ShaderProperty* textureProperty(const Material::State& state, std::string_view name) {
    const ShaderProperty* property = state.shader->find(gfx::propertyKey(name));
    return property && property->kind == PropertyKind::Texture ? property : nullptr;
}

// Unknown names give 0, so they read as off, and setting them leaves the bits as they were.
int keywordBit(std::string_view name) {
    if (name == "_ALPHATEST_ON") return gfx::kAlphaTestOn;
    if (name == "_ALPHABLEND_ON") return gfx::kAlphaBlendOn;
    if (name == "_EMISSION") return gfx::kEmissionOn;
    return 0;
}

} // namespace

bool shaderExists(std::string_view name) { return gfx::findShader(name) != nullptr; }

Material::Material(std::unique_ptr<State> state) : Asset({}), _state(std::move(state)) {}
Material::~Material() = default;

// Never returns null: an unknown shader is replaced by Lit, and the material then has Lit's
// properties and reports Lit's name.
Ref<Material> Material::create(std::string_view shaderName) {
    const gfx::ShaderInfo* shader = gfx::findShader(shaderName);
    if (!shader) {
        logWarning("[Render] No shader \"{}\": drawn as Lit", shaderName);
        shader = &gfx::shaderInfo(gfx::ShaderKind::Lit);
    }
    auto state = std::make_unique<State>();
    state->shader = shader;
    // Textures have no start value here, and writing directly is fine because nothing has seen
    // this state yet.
    for (const ShaderProperty& property : shader->properties) {
        if (property.kind != PropertyKind::Texture) state->values[property.slot] = property.start;
    }
    return new Material(std::move(state));
}

// The clone gets its own state, so later changes to one don't show in the other.
Ref<Material> Material::copy() const {
    const Ref<Material> clone = new Material(std::make_unique<State>(*_state));
    clone->setName(name());
    return clone;
}

const std::string& Material::shaderName() const {
    // Built once, on the first call, so that a reference to a string can be returned. The entries
    // are in the order of `ShaderKind`.
    static const auto names = [] {
        std::array<std::string, static_cast<std::size_t>(gfx::ShaderKind::Count)> all;
        for (std::size_t i = 0; i < all.size(); ++i) {
            all[i] = gfx::shaderInfo(static_cast<gfx::ShaderKind>(i)).name;
        }
        return all;
    }();
    return names[static_cast<std::size_t>(_state->shader->kind)];
}

bool Material::has(std::string_view property) const {
    return _state->shader->find(gfx::propertyKey(property)) != nullptr;
}
float Material::number(std::string_view property, float missing) const {
    const ShaderProperty* found = numberProperty(*_state, property);
    // Of a colour or vector, this is the first component.
    return found ? _state->values[found->slot].x : missing;
}
Color Material::color(std::string_view property, const Color& missing) const {
    const ShaderProperty* found = numberProperty(*_state, property);
    if (!found) return missing;
    const glm::vec4& v = _state->values[found->slot];
    return {v.x, v.y, v.z, v.w};
}
glm::vec4 Material::vector(std::string_view property, const glm::vec4& missing) const {
    const ShaderProperty* found = numberProperty(*_state, property);
    return found ? _state->values[found->slot] : missing;
}
Ref<Texture> Material::texture(std::string_view property) const {
    const ShaderProperty* found = textureProperty(*_state, property);
    return found ? _state->textures[found->slot] : nullptr;
}

void Material::setNumber(std::string_view property, float value) {
    if (const ShaderProperty* found = numberProperty(*_state, property)) {
        // Fills all four components: 0.5 on a colour property makes it (0.5, 0.5, 0.5, 0.5), alpha
        // included.
        _state->changed().values[found->slot] = glm::vec4(value);
    }
}
void Material::setColor(std::string_view property, const Color& value) {
    setVector(property, {value.r, value.g, value.b, value.a});
}
void Material::setVector(std::string_view property, const glm::vec4& value) {
    if (const ShaderProperty* found = numberProperty(*_state, property))
        _state->changed().values[found->slot] = value;
}
void Material::setTexture(std::string_view property, Texture* texture) {
    if (const ShaderProperty* found = textureProperty(*_state, property)) {
        _state->changed().textures[found->slot] = texture;
    }
}

bool Material::keyword(std::string_view name) const { return (_state->keywords & keywordBit(name)) != 0; }
void Material::setKeyword(std::string_view name, bool on) {
    const int bit = keywordBit(name);
    // With a bit of 0, both branches give back the same keywords.
    _state->changed().keywords =
        static_cast<std::uint8_t>(on ? _state->keywords | bit : _state->keywords & ~bit);
}

// A queue that was set wins; a negative one means automatic. Then an unlit material with an alpha
// of 0.5 gets 3000, and with an alpha of 1 the queue of its shader. `MaterialSet::indexOf` applies
// the same rule after overrides, so the two must change together.
int Material::queue() const {
    if (_state->queue >= 0) return _state->queue;
    const bool unlit = _state->shader->kind == gfx::ShaderKind::UnlitColor ||
                       _state->shader->kind == gfx::ShaderKind::UnlitTexture;
    return unlit && _state->values[gfx::kSlotColor].w < 1 ? 3000 : _state->shader->queue;
}
void Material::setQueue(int queue) { _state->changed().queue = queue; }

// Each template is created on its first request and shared from then on, so a change made by one
// caller is visible to all; `copy` it before changing it. Unknown paths give null.
Ref<Material> resourceMaterial(std::string_view path) {
    struct Template {
        std::string_view path, shader;
        int queue = -1;
    };
    static constexpr Template kTemplates[] = {
        {"BaseMaterials/AvatarOpaque", "Lumivex/CartoonLit", 2000},
        {"BaseMaterials/AvatarCutout", "Lumivex/CartoonLit", 2450},
        {"BaseMaterials/AvatarFade", "Lumivex/CartoonLit", 3000},
        {"BaseMaterials/AvatarUnlitColor", "Lumivex/UnlitColor"},
        {"BaseMaterials/AvatarUnlitTex", "Lumivex/UnlitTexture"},
        {"BaseMaterials/AvatarAdditiveVfx", "Lumivex/VfxAdditive"},
        {"BaseMaterials/AvatarTerrainSplat", "Lumivex/TerrainSplat"},
        {"BaseMaterials/AvatarRealisticWater", "Lumivex/RealisticWater"},
        {"BaseMaterials/RealisticSky", "Lumivex/RealisticSky"},
    };
    // Allocated and never freed, so that no material is destroyed during static destruction at
    // exit.
    static auto& cache = *new std::array<Ref<Material>, std::size(kTemplates)>;
    for (std::size_t i = 0; i < cache.size(); ++i) {
        const Template& base = kTemplates[i];
        if (base.path != path) continue;
        if (cache[i]) return cache[i];
        const Ref<Material> material = Material::create(base.shader);
        // "BaseMaterials/AvatarFade" becomes "AvatarFade"; without a slash, npos + 1 wraps to 0
        // and the whole path is kept.
        material->setName(path.substr(path.find('/') + 1));
        if (base.queue >= 0) material->setQueue(base.queue);
        // The queue decides the mode as well: 2450 is cut out and 3000 fades, while other
        // templates keep the shader's start values.
        if (base.queue == 2450) {
            material->setNumber("_AlphaTest", 1);
            material->setKeyword("_ALPHATEST_ON", true);
        } else if (base.queue == 3000) {
            // In `factorOf`, 5 is the source alpha and 10 is one minus it, which is ordinary alpha
            // blending.
            material->setNumber("_SrcBlend", 5);
            material->setNumber("_DstBlend", 10);
            material->setNumber("_ZWrite", 0);
            material->setKeyword("_ALPHABLEND_ON", true);
        }
        return cache[i] = material;
    }
    return {};
}

// Finds or adds the entry of a property. The reference points into a vector, so it holds only
// until another property is added.
PropertyOverrides::Value& PropertyOverrides::value(std::string_view property) {
    const std::uint32_t key = gfx::propertyKey(property);
    for (Value& known : _values) {
        if (known.key == key) return known;
    }
    _values.push_back({std::string(property), key, {}, {}, false});
    return _values.back();
}
void PropertyOverrides::setNumber(std::string_view property, float number) {
    setVector(property, glm::vec4(number));
}
void PropertyOverrides::setColor(std::string_view property, const Color& color) {
    setVector(property, {color.r, color.g, color.b, color.a});
}
void PropertyOverrides::setVector(std::string_view property, const glm::vec4& vector) {
    Value& entry = value(property);
    entry.number = vector;
    // The entry may still hold a texture from an earlier call; this flag tells which of the two
    // counts.
    entry.isTexture = false;
}
void PropertyOverrides::setTexture(std::string_view property, Texture* texture) {
    Value& entry = value(property);
    entry.texture = texture;
    entry.isTexture = true;
}
// Null if the property isn't overridden. The pointer is valid until another property is added.
const PropertyOverrides::Value* PropertyOverrides::find(std::string_view property) const {
    const std::uint32_t key = gfx::propertyKey(property);
    for (const Value& known : _values) {
        if (known.key == key) return &known;
    }
    return nullptr;
}

} // namespace eng
