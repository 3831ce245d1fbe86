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

/// The device under everything that draws: programs, geometry, textures, state. Canvas and particles use it
/// too; the game never does.
///
/// Ask for the state you want at each draw: only differences reach the driver. Whoever calls GL directly
/// calls `forgetState` afterwards.
namespace eng {
class Camera;
class RenderTarget;
} // namespace eng

namespace eng::gfx {

/// False until the platform has made a context (and after it is gone): everything below then does nothing.
bool ready();

struct Limits {
    int textureSize = 2048, samples = 4, uniformAlignment = 256;
    float anisotropy = 1;
    bool halfFloatTargets = false;
    bool software = false; ///< the processor draws: then every texture that a shader may look at costs
};
const Limits& limits();

enum class Factor : std::uint8_t { Zero, One, SourceAlpha, OneMinusSourceAlpha };
enum class Cull : std::uint8_t { None, Back, Front };
enum class DepthTest : std::uint8_t { Off, LessEqual };

/// How colours meet what is there. The target's alpha collects coverage: see the three ready ones.
struct Blend {
    Factor source = Factor::One, destination = Factor::Zero;
    Factor alphaSource = Factor::One, alphaDestination = Factor::Zero;
    constexpr bool operator==(const Blend&) const = default;
    constexpr bool off() const { return *this == Blend{}; }
};
inline constexpr Blend kOpaque{};
inline constexpr Blend kAlphaBlend{Factor::SourceAlpha, Factor::OneMinusSourceAlpha, Factor::One,
                                   Factor::OneMinusSourceAlpha};
/// For colours that are already multiplied by their alpha, such as a render target's.
inline constexpr Blend kPremultiplied{Factor::One, Factor::OneMinusSourceAlpha, Factor::One,
                                      Factor::OneMinusSourceAlpha};
inline constexpr Blend kAdditive{Factor::One, Factor::One, Factor::Zero, Factor::One};

struct DrawState {
    Blend blend = kOpaque;
    DepthTest depthTest = DepthTest::Off;
    bool depthWrite = false;
    Cull cull = Cull::None;
    bool mirrored = false; ///< the front runs the other way round
    bool colorWrite = true;
    bool alphaWrite = true;
    bool alphaToCoverage = false;
    constexpr bool operator==(const DrawState&) const = default;
};
void setState(const DrawState& state);
/// After calls to GL that went past this layer.
void forgetState();

/// A linked pair of shaders. Sources are GLSL ES 3.00 WITHOUT the version line; float and int are highp in
/// both, samplers too. Samplers named in `samplers` get the units 0, 1, 2… in that order.
class Program {
public:
    /// Logs the compiler's words and gives none for sources that don't build.
    static std::unique_ptr<Program> build(std::string_view name, std::string_view vertex,
                                          std::string_view fragment,
                                          std::span<const std::string_view> samplers = {});
    ~Program();
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    void use() const;
    /// -1 for a uniform that isn't used. Ask once and keep it.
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
    std::uint8_t count; ///< of numbers
    GLenum type;        ///< GL_FLOAT, GL_UNSIGNED_BYTE…
    bool normalized = false;
    bool integer = false;
    std::uint16_t offset = 0;
};
struct VertexLayout {
    int stride = 0;
    std::span<const Attribute> attributes; ///< must live as long as the layout is used
};

/// Vertices and 16-bit or 32-bit indices on the device. Filling again is cheap: a picture that the device is
/// still drawing keeps its old ones.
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
    /// Triangles, with the state, program and textures that are set.
    void draw(int firstIndex, int indexCount, int instances = 1) const;

private:
    void setIndexBytes(std::span<const std::byte> bytes, bool changesOften);
    int _generation;
    GLuint _array = 0, _vertices = 0, _indices = 0;
    GLenum _indexType = GL_UNSIGNED_SHORT;
};

/// With its own wrap, filter and mip settings. None and a destroyed one are white. Uploads what changed.
void bindTexture(int unit, const Texture* texture);

/// The picture that the window shows: it has the render size, and everything for the screen is drawn into it.
/// Copies it, stretched, to the window's own buffer.
void copyScreenToWindow(int windowWidth, int windowHeight);
Picture readScreen();

/// Whether somebody will see the screen's edges. If not, the processor needn't draw several samples.
void setEdgesSeen(bool seen);
bool edgesSeen();

/// All enabled cameras by depth, onto a black screen.
void drawCameras();

/// What the canvas adds to each camera's picture.
struct CanvasHooks {
    /// Before the camera draws: sizes and meshes for what it draws to.
    std::function<void(Camera&)> layout;
    /// Over everything that the camera drew; its target is set.
    std::function<void(Camera&)> draw;
};
CanvasHooks& canvasHooks();

/// Start and end of the device, with the context current.
void startDevice();
void stopDevice();
/// Another number for every start: names of an earlier device mean nothing any more.
int deviceGeneration();

} // namespace eng::gfx
