#pragma once

#include "engine/graphics/view.h"

#include <array>
#include <vector>

/// Which lights fall on what. Lights and objects meet through the lights' layer masks; each object gets its
/// sun (the strongest directional light), the strongest others for every pixel, and the rest for its corners.
namespace eng::gfx {

inline constexpr std::size_t kMaxLights = 64;

/// Flags of an object, as the programs know them.
inline constexpr std::uint32_t kFogged = 1, kShadowed = 2, kFigure = 4, kTwoBones = 8, kSoft = 16;

class Lighting {
public:
    /// Takes the scene's lights that reach into the view.
    void gather(const View& view);

    std::size_t count() const { return _lights.size(); }
    /// As the programs read them: the place and 1 / range², or the direction toward it and 0.
    glm::vec4 place(std::size_t i) const { return _lights[i].place; }
    glm::vec4 color(std::size_t i) const { return _lights[i].color; }

    /// The light that casts the shadows of this picture, or none.
    const Light* shadowLight() const { return _shadowLight; }
    /// Sun, pixel lights and vertex lights of an object, in the form that the programs read. Pass only
    /// `kShadowed` for what receives shadows: it stays where the object's sun casts them.
    glm::uvec4 on(int layer, const Bounds& bounds, std::uint32_t flags) const;

private:
    struct Source {
        const Light* light;
        glm::vec4 place, color;
        float strength;
    };
    struct Choice {
        bool known = false;
        glm::uvec4 packed{0};
    };
    glm::uvec4 choose(int layer, const Bounds* bounds) const;

    std::vector<Source> _lights;                   ///< the strongest first, directional ones before points
    std::size_t _directional = 0;                  ///< how many of them are
    mutable std::array<Choice, 32> _withoutPoints; ///< what directional lights give to each layer
    const Light* _shadowLight = nullptr;
    std::size_t _shadowIndex = 0, _pixelLights = 4;
};

} // namespace eng::gfx
