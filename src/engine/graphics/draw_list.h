#pragma once

#include "engine/graphics/view.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

/// What one camera draws in one picture, ready and in order. Renderers with geometry of their own making
/// (particles, trails, lines) add theirs in `Renderer::draw`; meshes are collected by the list itself.
namespace eng::gfx {

/// The vertex of everything that is drawn with a material.
struct Vertex {
    glm::vec3 position{0};
    std::uint32_t normal = packNormal({0, 1, 0});
    glm::vec2 uv{0}, uv2{0};
    Pixel color{255, 255, 255, 255};

    /// Three signed numbers of ten bits.
    static constexpr std::uint32_t packNormal(const glm::vec3& n) {
        const auto part = [](float x) {
            return static_cast<std::uint32_t>(static_cast<int>(x * 511.0f + (x < 0 ? -0.5f : 0.5f))) & 1023u;
        };
        return part(n.x) | part(n.y) << 10 | part(n.z) << 20;
    }
};

/// Room for one piece of geometry in world space. Indices count from its first vertex; triangles follow the
/// rule of meshes. Write all of it before anything else is asked of the list.
struct Patch {
    std::span<Vertex> vertices;
    std::span<std::uint32_t> indices;
};

struct PatchLook {
    int material = 0; ///< the place in the renderer's list
    /// Sorts it among blended surfaces; without one the distance of the bounds' centre does.
    std::optional<float> distance;
    bool soft = false; ///< fades where it cuts into things, for smoke that faces the camera

    PatchLook() = default;
};

class DrawList {
public:
    DrawList();
    ~DrawList();
    DrawList(const DrawList&) = delete;
    DrawList& operator=(const DrawList&) = delete;

    const View& view() const;

    /// Room that stays until the picture is drawn; nothing is allocated once the list has grown.
    Patch patch(int vertices, int indices);
    /// Two triangles each: lower left, lower right, upper left, upper right as seen from the front.
    std::span<Vertex> quads(int count);
    /// Draws the last patch or quads with the renderer's material, its overrides and its layer.
    void add(const Renderer& renderer, const Bounds& bounds, const PatchLook& look = {});

    /// Empties the list, then collects and sorts everything that the camera sees, the shadows' casters too.
    /// Works without a device.
    void prepare(const Camera& camera);
    /// How many draw calls it takes, shadows included.
    int drawCalls() const;
    /// How many surfaces they show.
    int surfaces() const;

    struct State;
    State& state() const { return *_state; }

private:
    std::unique_ptr<State> _state;
};

} // namespace eng::gfx
