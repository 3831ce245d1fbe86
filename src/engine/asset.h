#pragma once

#include "engine/ref.h"
#include "engine/space.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// Assets: meshes, textures, materials, fonts, clips. They are shared, and live while a Ref holds them or
/// until they are destroyed. A destroyed or missing texture draws as white.
namespace eng {

class Texture;

class Asset : public RefTarget {
public:
    const std::string& name() const { return _name; }
    void setName(std::string_view name) { _name = name; }

protected:
    explicit Asset(std::string_view name) : RefTarget(true), _name(name) {}

private:
    std::string _name;
};

void destroy(Asset* asset);
void destroyNow(Asset* asset);
/// The reference count; 1 tells a cache that it is the only holder.
int useCount(const Asset* asset);

/// How a surface is drawn: a named shader and values for its properties. Renderers share materials, so a
/// change shows on all of them; `Renderer::ownMaterial` makes a private copy.
class Material final : public Asset {
public:
    /// Takes the shader's default values and render queue. An unknown shader draws as Lit.
    static Ref<Material> create(std::string_view shaderName);
    Ref<Material> copy() const;

    const std::string& shaderName() const;
    /// A property that the shader lacks: `has` is false, getters give the default, setters do nothing.
    bool has(std::string_view property) const;
    float number(std::string_view property, float missing = 0) const;
    Color color(std::string_view property, const Color& missing = {}) const;
    glm::vec4 vector(std::string_view property, const glm::vec4& missing = {}) const;
    Ref<Texture> texture(std::string_view property) const;
    void setNumber(std::string_view property, float value);
    void setColor(std::string_view property, const Color& value);
    void setVector(std::string_view property, const glm::vec4& value);
    void setTexture(std::string_view property, Texture* texture);
    bool keyword(std::string_view name) const;
    void setKeyword(std::string_view name, bool on);
    int queue() const;
    void setQueue(int queue);

    // Aliases of "_MainTex" and "_Color"; `_MainTex_ST` is tiling (x, y) and offset (z, w).
    Ref<Texture> mainTexture() const { return texture("_MainTex"); }
    void setMainTexture(Texture* texture) { setTexture("_MainTex", texture); }
    Color mainColor() const { return color("_Color"); }
    void setMainColor(const Color& color) { setColor("_Color", color); }

    struct State; ///< for the renderer
    const State& state() const { return *_state; }

private:
    explicit Material(std::unique_ptr<State> state);
    ~Material() override;
    std::unique_ptr<State> _state;
};

/// False for a name that `Material::create` would draw as Lit.
bool shaderExists(std::string_view name);

/// A built-in base material by name, such as "BaseMaterials/AvatarOpaque", or null. Copy it before changing
/// it.
Ref<Material> resourceMaterial(std::string_view path);

/// Per-renderer property values that override those of its materials without copying them.
class PropertyOverrides {
public:
    void setNumber(std::string_view property, float value);
    void setColor(std::string_view property, const Color& value);
    void setVector(std::string_view property, const glm::vec4& value);
    void setTexture(std::string_view property, Texture* texture);
    void clear() { _values.clear(); }
    bool empty() const { return _values.empty(); }

    struct Value {
        std::string property;
        std::uint32_t key = 0; ///< Hash of the name.
        glm::vec4 number{0};
        Ref<Texture> texture;
        bool isTexture = false;
    };
    const std::vector<Value>& values() const { return _values; }
    /// Empty when that property is not set here.
    const Value* find(std::string_view property) const;

private:
    Value& value(std::string_view property);
    std::vector<Value> _values;
};

} // namespace eng
