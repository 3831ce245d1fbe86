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

class Asset : public Thing {
public:
    const std::string& name() const { return _name; }
    void setName(std::string_view name) { _name = name; }

protected:
    explicit Asset(std::string_view name) : Thing(true), _name(name) {}

private:
    std::string _name;
};

void destroy(Asset* asset);
void destroyNow(Asset* asset);
/// How many references hold it: 1 tells a cache that only it still does.
int useCount(const Asset* asset);

/// How a surface is drawn: a shader by name and values for its properties. Renderers share materials, so a
/// change shows on all of them; `Renderer::ownMaterial` makes a copy of its own.
class Material final : public Asset {
public:
    /// Start values and queue as the shader says. An unknown shader draws as Lit.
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

    // Other names of "_MainTex" and "_Color"; `_MainTex_ST` is tiling (x, y) and offset (z, w).
    Ref<Texture> mainTexture() const { return texture("_MainTex"); }
    void setMainTexture(Texture* texture) { setTexture("_MainTex", texture); }
    Color mainColor() const { return color("_Color"); }
    void setMainColor(const Color& color) { setColor("_Color", color); }

    struct State; ///< for the renderer
    State& state() { return *_state; }
    const State& state() const { return *_state; }

private:
    explicit Material(std::unique_ptr<State> state);
    ~Material() override;
    std::unique_ptr<State> _state;
};

/// False for a name that `Material::create` would draw as Lit.
bool shaderExists(std::string_view name);

/// A named base material of the built-in "BaseMaterials/" set, such as "BaseMaterials/AvatarOpaque", or none.
/// Copy it before changing it.
Ref<Material> resourceMaterial(std::string_view path);

/// Property values of one renderer that stand before its materials' own, without a copy of them.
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
        std::uint32_t key = 0; ///< of the name, for comparing
        glm::vec4 number{0};
        Ref<Texture> texture;
        bool isTexture = false;
    };
    const std::vector<Value>& values() const { return _values; }
    /// None when that property isn't set here.
    const Value* find(std::string_view property) const;

private:
    Value& value(std::string_view property);
    std::vector<Value> _values;
};

} // namespace eng
