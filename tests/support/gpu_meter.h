#pragma once

#include <cstdint>
#include <iosfwd>
#include <vector>

/// Counts what drawn frames ask of a phone's GPU, on machines without one. A program that contains this
/// replaces the OpenGL ES functions that the engine calls by ones that count and pass the call on.
///
/// Memory traffic is that of a tile-based GPU. When a render pass begins, each attachment with defined
/// contents is loaded, unless it is cleared or invalidated first; when the pass ends, each one that was
/// written is stored, unless it was invalidated before. A pass ends when another framebuffer is drawn to,
/// copied or read.
namespace gpu {

struct Phone {
    bool inTileResolve = false; ///< has GL_EXT_multisampled_render_to_texture
    /// False skips the rasterizing, which takes most of the time on a machine without a GPU.
    bool draws = true;
};
/// While this lives, an engine that starts takes the device for a phone's GPU instead of a software renderer.
class SimulatedPhone {
public:
    explicit SimulatedPhone(const Phone& phone = {});
    ~SimulatedPhone();
    SimulatedPhone(const SimulatedPhone&) = delete;
    SimulatedPhone& operator=(const SimulatedPhone&) = delete;
};

struct Pass {
    int width = 0, height = 0, samples = 1;
    bool color = false;
    int draws = 0;
    std::int64_t loaded = 0, stored = 0; ///< bytes
};

struct Traffic {
    std::vector<Pass> passes;
    int blits = 0, drawCalls = 0;
    std::int64_t copied = 0;   ///< bytes that blits read and wrote
    std::int64_t uploaded = 0; ///< bytes of textures, vertices and uniforms

    /// All attachment bytes that were loaded, stored or copied.
    std::int64_t moved() const;
};
std::ostream& operator<<(std::ostream& out, const Traffic& traffic);

/// Counts the calls of one frame, or of whatever runs in between.
void startCounting();
Traffic stopCounting();

/// What all textures, mipmaps included, take at present.
std::int64_t textureBytes();

} // namespace gpu
