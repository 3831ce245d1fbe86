#pragma once

#include "engine/graphics/view.h"

#include <array>
#include <vector>

/// Assigns lights to objects, matched by the lights' layer masks. Each object gets its sun (the strongest
/// directional light), the next strongest as per-pixel lights, and the rest as per-vertex lights.
namespace eng::gfx {

inline constexpr std::size_t kMaxLights = 64;

/// Per-object flags, as defined in the shaders.
inline constexpr std::uint32_t kFogged = 1, kShadowed = 2, kCharacter = 4, kTwoBones = 8, kSoft = 16;

class Lighting {
public:
    /// Collects the scene's lights that reach into the view.
    void gather(const View& view);

    std::size_t count() const { return _lights.size(); }
    /// In shader layout: the position and 1 / range², or the direction toward it and 0.
    glm::vec4 position(std::size_t i) const { return _lights[i].position; }
    glm::vec4 color(std::size_t i) const { return _lights[i].color; }

    /// The shadow-casting light for this frame, or null.
    const Light* shadowLight() const { return _shadowLight; }
    /// Sun, pixel lights and vertex lights of an object, in shader layout. Pass `kShadowed` only for shadow
    /// receivers: it is kept if the object's sun casts them.
    glm::uvec4 on(int layer, const Bounds& bounds, std::uint32_t flags) const;

private:
    struct Source {
        const Light* light;
        glm::vec4 position, color;
        float strength;
    };
    struct Choice {
        bool known = false;
        glm::uvec4 packed{0};
    };
    glm::uvec4 choose(int layer, const Bounds* bounds) const;

    std::vector<Source> _lights;  ///< the strongest first, directional ones before point lights
    std::size_t _directional = 0; ///< the number of directional lights
    mutable std::array<Choice, 32> _withoutPoints; ///< the directional lights chosen for each layer
    const Light* _shadowLight = nullptr;
    std::size_t _shadowIndex = 0, _pixelLights = 4;
};

} // namespace eng::gfx
