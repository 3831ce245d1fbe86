#pragma once

#include "engine/graphics/view.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>

/// The sorted draws of one camera for one frame. Renderers that generate their own geometry (particles,
/// trails, lines) add it in `Renderer::draw`; meshes are collected by the list itself.
namespace eng::gfx {

/// The vertex of everything that is drawn with a material.
struct Vertex {
    glm::vec3 position{0};
    std::uint32_t normal = packNormal({0, 1, 0});
    glm::vec2 uv{0}, uv2{0};
    Pixel color{255, 255, 255, 255};

    /// Packs three signed 10-bit components.
    static constexpr std::uint32_t packNormal(const glm::vec3& n) {
        const auto part = [](float x) {
            return static_cast<std::uint32_t>(static_cast<int>(x * 511.0f + (x < 0 ? -0.5f : 0.5f))) & 1023u;
        };
        return part(n.x) | part(n.y) << 10 | part(n.z) << 20;
    }
};

/// Storage for one piece of world-space geometry. Indices are relative to its first vertex; triangles use the
/// same winding as meshes. Fill it completely before any other call on the list.
struct Patch {
    std::span<Vertex> vertices;
    std::span<std::uint32_t> indices;
};

struct PatchOptions {
    int material = 0; ///< index into the renderer's material list
    /// The sort distance among blended surfaces; defaults to the distance of the bounds' centre.
    std::optional<float> distance;
    /// Soft particles: fades at intersections, for camera-facing smoke. Where depth can't be read, the y of
    /// `uv2` is what remains of it, 0 to 1.
    bool soft = false;

    PatchOptions() = default;
};

class DrawList {
public:
    DrawList();
    ~DrawList();
    DrawList(const DrawList&) = delete;
    DrawList& operator=(const DrawList&) = delete;

    const View& view() const;
    /// Of the renderer whose `draw` is running.
    const Bounds& bounds() const;

    /// Returns storage that is valid until the frame is drawn; nothing is allocated once the list has grown.
    Patch patch(int vertices, int indices);
    /// Two triangles each: lower left, lower right, upper left, upper right as seen from the front.
    std::span<Vertex> quads(int count);
    /// Draws the last patch or quads with the renderer's material, its overrides and its layer.
    void add(const Renderer& renderer, const Bounds& bounds, const PatchOptions& options = {});

    /// Clears the list, then collects and sorts everything that the camera sees, including shadow casters.
    /// Works without a device.
    void prepare(const Camera& camera);
    /// How many draw calls it takes, shadows included.
    int drawCalls() const;
    /// The number of surfaces that they draw.
    int surfaces() const;

    struct State;
    State& state() const { return *_state; }

private:
    std::unique_ptr<State> _state;
};

} // namespace eng::gfx
