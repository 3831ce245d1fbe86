#pragma once

#include "engine/texture.h"

#include <GLES3/gl3.h>

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// The GPU layer under all rendering: programs, geometry, textures and state. Canvas and particles use it
/// too; the game never does.
///
/// Set the desired state for each draw; only differences reach the driver. Code that calls GL directly must
/// call `forgetState` afterwards.
namespace eng {
class Camera;
class RenderTarget;
} // namespace eng

namespace eng::gfx {

/// False until the platform has created a context, and after it is destroyed: everything below then does
/// nothing.
bool ready();

struct Limits {
    int textureSize = 2048, samples = 4, uniformAlignment = 256;
    float anisotropy = 1;
    bool halfFloatTargets = false;
    bool inTileResolve = false; ///< has GL_EXT_multisampled_render_to_texture
    bool software = false;      ///< software rendering: every texture that a shader may sample has a cost
};
const Limits& limits();

enum class Factor : std::uint8_t { Zero, One, SourceAlpha, OneMinusSourceAlpha };
enum class Cull : std::uint8_t { None, Back, Front };
enum class DepthTest : std::uint8_t { Off, LessEqual };

/// A blend mode. The target's alpha accumulates coverage; see the presets.
struct Blend {
    Factor source = Factor::One, destination = Factor::Zero;
    Factor alphaSource = Factor::One, alphaDestination = Factor::Zero;
    constexpr bool operator==(const Blend&) const = default;
    constexpr bool off() const { return *this == Blend{}; }
};
inline constexpr Blend kOpaque{};
inline constexpr Blend kAlphaBlend{Factor::SourceAlpha, Factor::OneMinusSourceAlpha, Factor::One,
                                   Factor::OneMinusSourceAlpha};
/// For premultiplied colours, such as a render target's. Those with an alpha of 0 are added.
inline constexpr Blend kPremultiplied{Factor::One, Factor::OneMinusSourceAlpha, Factor::One,
                                      Factor::OneMinusSourceAlpha};

struct DrawState {
    Blend blend = kOpaque;
    DepthTest depthTest = DepthTest::Off;
    bool depthWrite = false;
    Cull cull = Cull::None;
    bool mirrored = false; ///< front faces have reversed winding
    bool colorWrite = true;
    bool alphaWrite = true;
    bool alphaToCoverage = false;
    constexpr bool operator==(const DrawState&) const = default;
};
void setState(const DrawState& state);
/// Call after GL calls that bypassed this layer.
void forgetState();

/// A linked pair of shaders. Sources are GLSL ES 3.00 WITHOUT the version line; float and int are highp in
/// both, samplers too. Samplers named in `samplers` get the units 0, 1, 2… in that order.
class Program {
public:
    /// Logs the compiler output and returns null if the sources don't compile.
    static std::unique_ptr<Program> build(std::string_view name, std::string_view vertex,
                                          std::string_view fragment,
                                          std::span<const std::string_view> samplers = {});
    ~Program();
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    void use() const;
    /// -1 for an unused uniform. Query once and cache the result.
    int uniform(const char* name) const;
    // The program must be in use.
    static void set(int uniform, const glm::vec4& v);
    static void set(int uniform, const glm::mat4& m);

private:
    explicit Program(GLuint name);
    GLuint _name;
    int _generation;
};

struct Attribute {
    std::uint8_t location;
    std::uint8_t count; ///< component count
    GLenum type;        ///< GL_FLOAT, GL_UNSIGNED_BYTE…
    bool normalized = false;
    bool integer = false;
    std::uint16_t offset = 0;
};
struct VertexLayout {
    int stride = 0;
    std::span<const Attribute> attributes; ///< must live as long as the layout is used
};

/// Vertices and 16-bit or 32-bit indices on the GPU. Refilling is cheap: a frame still in flight keeps the
/// old data.
class Geometry {
public:
    explicit Geometry(const VertexLayout& layout);
    ~Geometry();
    Geometry(const Geometry&) = delete;
    Geometry& operator=(const Geometry&) = delete;

    void setVertices(std::span<const std::byte> bytes, bool changesOften);
    void setIndices(std::span<const std::uint16_t> indices, bool changesOften);
    void setIndices(std::span<const std::uint32_t> indices, bool changesOften);
    template <class T> void setVertices(std::span<const T> vertices, bool changesOften) {
        setVertices(std::as_bytes(vertices), changesOften);
    }
    /// Draws triangles with the current state, program and textures.
    void draw(int firstIndex, int indexCount, int instances = 1) const;

private:
    void setIndexBytes(std::span<const std::byte> bytes, bool changesOften);
    int _generation;
    GLuint _array = 0, _vertices = 0, _indices = 0;
    GLenum _indexType = GL_UNSIGNED_SHORT;
};

/// Binds a texture with its wrap, filter and mip settings, uploading any changes. A null or destroyed texture
/// binds as white.
void bindTexture(int unit, const Texture* texture);

/// Stretches the screen target to the window's framebuffer. That target has the render size and receives all
/// on-screen drawing.
void copyScreenToWindow(int windowWidth, int windowHeight);
Bitmap readScreen();

/// Whether edge quality on the screen matters. If not, software rendering can skip MSAA.
void setEdgeQualityMatters(bool seen);
bool edgeQualityMatters();

/// Draws all enabled cameras in depth order, onto a black screen.
void drawCameras();

/// What the canvas adds to each camera's image.
struct CanvasHooks {
    /// Called before the camera draws, to update sizes and meshes for its target.
    std::function<void(Camera&)> layout;
    /// Draws over the camera's output; its target is bound.
    std::function<void(Camera&)> draw;
};
CanvasHooks& canvasHooks();

/// Device startup and shutdown, with the context current.
void startDevice();
void stopDevice();
/// Changes with every device start; GL names from an earlier generation are invalid.
int deviceGeneration();

/// GL takes an offset into the bound buffer as a pointer.
inline const void* bufferOffset(std::uintptr_t bytes) {
    return reinterpret_cast<const void*>(bytes); // NOLINT(performance-no-int-to-ptr)
}

} // namespace eng::gfx
