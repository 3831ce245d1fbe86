/*
 * Keeps track of the OpenGL context's state and limits, and wraps shader programs and vertex
 * geometry. startDevice needs a current context; while ready() is false, setState, Program::build,
 * the Geometry constructor and the destructors make no OpenGL calls. Each start increases a
 * generation number that programs and geometry remember, so that objects from an earlier context
 * aren't deleted in a later one. setState and Program::use skip calls that the cached state shows
 * to be redundant, so forgetState has to follow when other code has changed that state directly.
 */
#include "engine/graphics/device.h"

#include "engine/graphics/texture_device.h"
#include "engine/log.h"

#include <algorithm>
#include <optional>

namespace eng::gfx {
namespace {

int generation = 0;

struct Device {
    bool ready = false;
    Limits limits;
    std::optional<DrawState> state; ///< empty if the state is unknown
    // The program last passed to glUseProgram; 0 if none or unknown.
    GLuint program = 0;
};
Device& device() {
    static Device the;
    return the;
}

GLenum factorOf(Factor factor) {
    // Indexed by the value of Factor, so both must list the factors in the same order.
    static constexpr GLenum kFactors[] = {GL_ZERO, GL_ONE, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA};
    return kFactors[static_cast<std::size_t>(factor)];
}

void enable(GLenum what, bool on) {
    if (on)
        glEnable(what);
    else
        glDisable(what);
}

bool hasExtension(std::string_view name) {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i) {
        const auto* text = reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, static_cast<GLuint>(i)));
        // Compares whole names, since one extension's name can be the beginning of another's.
        if (text && name == text) return true;
    }
    return false;
}

} // namespace

bool ready() { return device().ready; }

namespace {
bool seen = true;
}
void setEdgeQualityMatters(bool now) { seen = now; }
// With software rendering this follows the last setEdgeQualityMatters and is true before the
// first; otherwise it is true regardless.
bool edgeQualityMatters() { return seen || !limits().software; }
int deviceGeneration() { return generation; }
const Limits& limits() { return device().limits; }

void startDevice() {
    Device& the = device();
    the = {};
    ++generation;
    forgetTextures();
    GLint value = 0;
    const auto getInteger = [&](GLenum what) {
        glGetIntegerv(what, &value);
        return value;
    };
    // The lower bounds apply if the driver reports less, so 0 samples become 1.
    the.limits.textureSize = std::max(2048, getInteger(GL_MAX_TEXTURE_SIZE));
    the.limits.samples = std::max(1, getInteger(GL_MAX_SAMPLES));
    the.limits.uniformAlignment = std::max(16, getInteger(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT));
    // The list of extensions decides: some drivers report a framebuffer as complete although they can't draw
    // to it.
    the.limits.halfFloatTargets =
        hasExtension("GL_EXT_color_buffer_half_float") || hasExtension("GL_EXT_color_buffer_float");
    the.limits.inTileResolve = hasExtension("GL_EXT_multisampled_render_to_texture");
    const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    for (const std::string_view name : {"llvmpipe", "softpipe", "SwiftShader"})
        the.limits.software = the.limits.software || renderer.find(name) != std::string_view::npos;
    // Anisotropic filtering is too slow with software rendering.
    if (!the.limits.software && hasExtension("GL_EXT_texture_filter_anisotropic")) {
        constexpr GLenum kMaxAnisotropy = 0x84ff;
        glGetFloatv(kMaxAnisotropy, &the.limits.anisotropy);
    }
    glFrontFace(GL_CW);
    glDisable(GL_DITHER);
    // Rows are tightly packed. With the default alignment of 4, OpenGL would expect a 3-byte row
    // to take up 4 bytes.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    the.ready = true;
    logInfo("[Render] {}, {}", renderer, reinterpret_cast<const char*>(glGetString(GL_VERSION)));
}

// Also makes ready() false, so programs and geometry destroyed later make no calls without a
// context.
void stopDevice() { device() = {}; }

void forgetState() {
    device().state.reset();
    device().program = 0;
    forgetTextures();
}

void setState(const DrawState& wanted) {
    if (!ready()) return;
    // After forgetState or a start, every group below is sent, whatever the defaults in known say.
    const bool all = !device().state;
    const DrawState known = device().state.value_or(DrawState{});
    if (!all && wanted == known) return;

    if (all || wanted.blend != known.blend) {
        enable(GL_BLEND, !wanted.blend.off());
        glBlendFuncSeparate(factorOf(wanted.blend.source), factorOf(wanted.blend.destination),
                            factorOf(wanted.blend.alphaSource), factorOf(wanted.blend.alphaDestination));
    }
    if (all || wanted.depthTest != known.depthTest || wanted.depthWrite != known.depthWrite) {
        // With the depth test disabled, the GPU doesn't write depth either.
        enable(GL_DEPTH_TEST, wanted.depthTest != DepthTest::Off || wanted.depthWrite);
        // With writing but no test wanted, the test stays enabled and lets everything pass, which
        // is how depth still gets written.
        glDepthFunc(wanted.depthTest == DepthTest::Off ? GL_ALWAYS : GL_LEQUAL);
        glDepthMask(wanted.depthWrite);
    }
    if (all || wanted.cull != known.cull) {
        enable(GL_CULL_FACE, wanted.cull != Cull::None);
        glCullFace(wanted.cull == Cull::Front ? GL_FRONT : GL_BACK);
    }
    if (all || wanted.mirrored != known.mirrored) glFrontFace(wanted.mirrored ? GL_CCW : GL_CW);
    if (all || wanted.colorWrite != known.colorWrite || wanted.alphaWrite != known.alphaWrite) {
        const bool color = wanted.colorWrite;
        glColorMask(color, color, color, color && wanted.alphaWrite);
    }
    if (all || wanted.alphaToCoverage != known.alphaToCoverage) {
        enable(GL_SAMPLE_ALPHA_TO_COVERAGE, wanted.alphaToCoverage);
    }
    device().state = wanted;
}

namespace {

// #version has to come first in the source, so this text precedes each shader, and the shaders
// themselves must not contain that line.
constexpr std::string_view kHeader = "#version 300 es\n"
                                     "precision highp float;\n"
                                     "precision highp int;\n"
                                     "precision highp sampler2D;\n"
                                     "precision highp sampler2DShadow;\n"
                                     "precision highp sampler2DArrayShadow;\n";

// Works for shaders and programs, which have separate functions of the same form. The length
// includes the final zero: for "oops" and a line break it is 6, and both trailing characters are
// removed.
template <class Get, class GetLog> std::string infoLog(GLuint name, Get get, GetLog getLog) {
    GLint length = 0;
    get(name, GL_INFO_LOG_LENGTH, &length);
    std::string text(static_cast<std::size_t>(std::max(length, 0)), '\0');
    if (length > 0) getLog(name, length, nullptr, text.data());
    while (!text.empty() && (text.back() == '\0' || text.back() == '\n')) text.pop_back();
    return text;
}

GLuint compile(GLenum kind, std::string_view program, std::string_view source) {
    const GLuint shader = glCreateShader(kind);
    const char* texts[] = {kHeader.data(), source.data()};
    // Explicit lengths, since a string_view needn't end with a zero.
    const GLint lengths[] = {static_cast<GLint>(kHeader.size()), static_cast<GLint>(source.size())};
    glShaderSource(shader, 2, texts, lengths);
    glCompileShader(shader);
    GLint done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done) return shader;
    logError("[Render] The {} shader of \"{}\" doesn't compile: {}",
             kind == GL_VERTEX_SHADER ? "vertex" : "fragment", program,
             infoLog(shader, glGetShaderiv, glGetShaderInfoLog));
    glDeleteShader(shader);
    return 0;
}

} // namespace

std::unique_ptr<Program> Program::build(std::string_view name, std::string_view vertex,
                                        std::string_view fragment,
                                        std::span<const std::string_view> samplers) {
    if (!ready()) return nullptr;
    const GLuint vertexShader = compile(GL_VERTEX_SHADER, name, vertex);
    const GLuint fragmentShader = compile(GL_FRAGMENT_SHADER, name, fragment);
    if (!vertexShader || !fragmentShader) {
        // Either may be 0, which glDeleteShader ignores.
        glDeleteShader(vertexShader);
        glDeleteShader(fragmentShader);
        return nullptr;
    }
    const GLuint linked = glCreateProgram();
    // Owned from here on, so the return after a failed link deletes the program.
    std::unique_ptr<Program> program(new Program(linked));
    glAttachShader(linked, vertexShader);
    glAttachShader(linked, fragmentShader);
    glLinkProgram(linked);
    // Only marks them for deletion: they live on while attached and go away with the program.
    glDeleteShader(vertexShader);
    glDeleteShader(fragmentShader);
    GLint done = 0;
    glGetProgramiv(linked, GL_LINK_STATUS, &done);
    if (!done) {
        logError("[Render] The shaders of \"{}\" don't link: {}", name,
                 infoLog(linked, glGetProgramiv, glGetProgramInfoLog));
        return nullptr;
    }
    static constexpr const char* kBlocks[] = {"Camera", "Material", "Objects", "Bones"};
    // The position in kBlocks is the binding point, so Bones is at 3. Uniform buffers have to be
    // bound to the same numbers. A block that the shaders don't use has no index and is skipped.
    for (GLuint binding = 0; binding < std::size(kBlocks); ++binding) {
        const GLuint block = glGetUniformBlockIndex(linked, kBlocks[binding]);
        if (block != GL_INVALID_INDEX) glUniformBlockBinding(linked, block, binding);
    }
    // glUniform1i below affects the current program, so this one must be in use. Sampler i reads
    // texture unit i from then on.
    program->use();
    for (std::size_t unit = 0; unit < samplers.size(); ++unit) {
        const int location = program->uniform(std::string(samplers[unit]).c_str());
        if (location >= 0) glUniform1i(location, static_cast<GLint>(unit));
    }
    return program;
}

Program::Program(GLuint name) : _name(name), _generation(generation) {}
Program::~Program() {
    // A program from an earlier context isn't deleted, because its number may now belong to
    // another one.
    if (!ready() || _generation != generation) return;
    // OpenGL may give the number to the next program, and use() would then wrongly take it for the
    // current one.
    if (device().program == _name) device().program = 0;
    glDeleteProgram(_name);
}

void Program::use() const {
    if (device().program == _name) return;
    device().program = _name;
    glUseProgram(_name);
}
int Program::uniform(const char* name) const { return glGetUniformLocation(_name, name); }
// Applies to the program in use, so use() comes first.
void Program::set(int uniform, const glm::vec4& v) { glUniform4f(uniform, v.x, v.y, v.z, v.w); }
// glm stores matrices by columns as OpenGL expects, hence no transposition.
void Program::set(int uniform, const glm::mat4& m) { glUniformMatrix4fv(uniform, 1, GL_FALSE, &m[0][0]); }

Geometry::Geometry(const VertexLayout& layout) : _generation(generation) {
    if (!ready()) return;
    glGenVertexArrays(1, &_array);
    glGenBuffers(1, &_vertices);
    glGenBuffers(1, &_indices);
    glBindVertexArray(_array);
    glBindBuffer(GL_ARRAY_BUFFER, _vertices);
    for (const Attribute& attribute : layout.attributes) {
        const void* offset = bufferOffset(attribute.offset);
        glEnableVertexAttribArray(attribute.location);
        // Only glVertexAttribIPointer hands integers to the shader unconverted.
        if (attribute.integer)
            glVertexAttribIPointer(attribute.location, attribute.count, attribute.type, layout.stride,
                                   offset);
        else
            glVertexAttribPointer(attribute.location, attribute.count, attribute.type, attribute.normalized,
                                  layout.stride, offset);
    }
    // The vertex array records this binding while it is bound, so it has to come before the array
    // is unbound.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices);
    glBindVertexArray(0);
}

Geometry::~Geometry() {
    if (!ready() || _generation != generation) return;
    glDeleteVertexArrays(1, &_array);
    glDeleteBuffers(1, &_vertices);
    glDeleteBuffers(1, &_indices);
}

void Geometry::setVertices(std::span<const std::byte> bytes, bool changesOften) {
    if (!_array) return;
    glBindBuffer(GL_ARRAY_BUFFER, _vertices);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(bytes.size()), bytes.data(),
                 changesOften ? GL_STREAM_DRAW : GL_STATIC_DRAW);
}

void Geometry::setIndexBytes(std::span<const std::byte> bytes, bool changesOften) {
    if (!_array) return;
    // Binding the vertex array also binds its index buffer.
    glBindVertexArray(_array);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(bytes.size()), bytes.data(),
                 changesOften ? GL_STREAM_DRAW : GL_STATIC_DRAW);
    // Unbound again, so that no later index buffer binding ends up in this array.
    glBindVertexArray(0);
}
void Geometry::setIndices(std::span<const std::uint16_t> indices, bool changesOften) {
    // Remembered for draw, which has to read the indices at the same width.
    _indexType = GL_UNSIGNED_SHORT;
    setIndexBytes(std::as_bytes(indices), changesOften);
}
void Geometry::setIndices(std::span<const std::uint32_t> indices, bool changesOften) {
    _indexType = GL_UNSIGNED_INT;
    setIndexBytes(std::as_bytes(indices), changesOften);
}

void Geometry::draw(int firstIndex, int indexCount, int instances) const {
    if (!_array || indexCount <= 0 || instances <= 0) return;
    glBindVertexArray(_array);
    // The offset is in bytes: index 6 is at 12 with 16-bit indices and at 24 with 32-bit ones.
    const std::uintptr_t size = _indexType == GL_UNSIGNED_SHORT ? 2 : 4;
    const void* first = bufferOffset(static_cast<std::uintptr_t>(firstIndex) * size);
    if (instances == 1)
        glDrawElements(GL_TRIANGLES, indexCount, _indexType, first);
    else
        glDrawElementsInstanced(GL_TRIANGLES, indexCount, _indexType, first, instances);
}

CanvasHooks& canvasHooks() {
    // Never destroyed, so the hooks stay usable while statics are being destroyed. Camera::render
    // skips those that aren't set.
    static auto& hooks = *new CanvasHooks;
    return hooks;
}

} // namespace eng::gfx
