/*
 * Turns a frame's draw list into OpenGL calls. startPainter() creates the shared buffers; then,
 * for each list, paintShadows() must run before paint(), because it uploads the uniforms and
 * patches that both read, even when there are no shadows. Both send their draws through a
 * DrawBinder, which skips material and bone bindings that are already in place. stopPainter()
 * gives the GPU objects back.
 */
#include "engine/graphics/painter.h"

#include "engine/display.h"
#include "engine/graphics/draw_state.h"
#include "engine/graphics/programs.h"
#include "engine/graphics/texture_device.h"

#include <array>
#include <utility>

namespace eng::gfx {
namespace {

constexpr GLuint kCameraBlock = 0, kMaterialBlock = 1, kObjectsBlock = 2, kBonesBlockBinding = 3;

/// Both maps as layers of one texture.
struct ShadowTexture {
    GLuint texture = 0;
    std::array<GLuint, 2> framebuffers{};
    // Set once a layer has been cleared and left empty, so that further empty frames can skip it.
    std::array<bool, 2> clear{}; ///< without any caster
    int size = 0;

    void create(int texels) {
        // Also resets the `clear` flags, so each new layer is cleared before it is sampled; its
        // storage starts undefined.
        release();
        size = texels;
        glGenTextures(1, &texture);
        bindTextureName(kWorkUnit, GL_TEXTURE_2D_ARRAY, texture);
        glTexImage3D(GL_TEXTURE_2D_ARRAY, 0, GL_DEPTH_COMPONENT16, size, size, 2, 0, GL_DEPTH_COMPONENT,
                     GL_UNSIGNED_SHORT, nullptr);
        // In compare mode a lookup returns the outcome of a depth test instead of the depth, and
        // the linear filter can blend the outcomes of neighbouring texels.
        const auto set = [](GLenum what, GLenum value) {
            glTexParameteri(GL_TEXTURE_2D_ARRAY, what, static_cast<GLint>(value));
        };
        set(GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        set(GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        set(GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        set(GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        set(GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        set(GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
        glGenFramebuffers(2, framebuffers.data());
        // One framebuffer per layer, so that each map can be cleared and drawn by itself. They
        // have no colour attachment, hence no draw or read buffer.
        for (int layer = 0; layer < 2; ++layer) {
            glBindFramebuffer(GL_FRAMEBUFFER, framebuffers[static_cast<std::size_t>(layer)]);
            glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, texture, 0, layer);
            const GLenum none = GL_NONE;
            glDrawBuffers(1, &none);
            glReadBuffer(GL_NONE);
        }
    }
    void release() {
        if (!texture) return;
        deleteTexture(texture, deviceGeneration());
        glDeleteFramebuffers(2, framebuffers.data());
        *this = {};
    }
};

struct Painter {
    GLuint uniforms = 0;
    // Bytes allocated for `uniforms`; it grows but doesn't shrink while the painter runs.
    std::size_t capacity = 0;
    // Holds the geometry of draws that have no mesh device.
    std::unique_ptr<Geometry> patches;
    ShadowTexture shadows;
};
Painter& painter() {
    static Painter& the = *new Painter;
    return the;
}

/// Allocates new storage each time: the GPU may still be reading the previous frame's.
void upload(const DrawList::State& state) {
    Painter& p = painter();
    glBindBuffer(GL_UNIFORM_BUFFER, p.uniforms);
    // The extra block lets a range that starts near the end of the data still lie inside the
    // buffer, for example the bones of a mesh that uses only a few.
    const std::size_t wanted = state.uniformBytes + kBonesBlock; // blocks are bound whole
    // Half as much again, so that a slowly growing scene doesn't change the size each frame:
    // 100000 bytes reserve 150000.
    if (wanted > p.capacity) p.capacity = wanted * 3 / 2;
    glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(p.capacity), nullptr, GL_STREAM_DRAW);
    glBufferSubData(GL_UNIFORM_BUFFER, 0, static_cast<GLsizeiptr>(state.uniformBytes), state.uniforms.data());
    if (state.patchIndices.empty()) return;
    p.patches->setVertices(std::span<const Vertex>(state.vertices), true);
    p.patches->setIndices(std::span<const std::uint32_t>(state.patchIndices), true);
}

// OpenGL requires `offset` to be a multiple of the uniform buffer offset alignment, so the list
// must place its blocks accordingly.
void bindBlock(GLuint block, std::uint32_t offset, std::size_t size) {
    glBindBufferRange(GL_UNIFORM_BUFFER, block, painter().uniforms, static_cast<GLintptr>(offset),
                      static_cast<GLsizeiptr>(size));
}

/// Binds only what differs from the previous draw.
class DrawBinder {
public:
    // Keeps a reference, so the state must outlive the binder. A new binder assumes that nothing
    // is bound.
    explicit DrawBinder(const DrawList::State& state) : _state(state) {}

    void draw(const Draw& draw, const ProgramKind& kind, const DrawState& state) {
        const Program* program = programFor(kind);
        // Without a program the draw is left out, before any state or remembered binding changes.
        if (!program) return;
        program->use();
        setState(state);
        const ResolvedMaterial& resolved = _state.materials[draw.material];
        if (draw.textures) {
            // Effect draws bring their own textures, so the remembered material no longer matches
            // what is bound. The next ordinary draw must bind its material in full, even if it is
            // the same one as before.
            _material = ~0u;
            for (std::uint32_t i = 0; i < draw.textures; ++i)
                bindTexture(effectUnit(static_cast<int>(i)), _state.effectTextures[draw.firstTexture + i]);
        } else if (draw.material != _material) {
            _material = draw.material;
            bindBlock(kMaterialBlock, resolved.uniforms, sizeof(resolved.values));
            bindTextures(resolved);
        }
        bindBlock(kObjectsBlock, draw.objects, kObjectsPerDraw * sizeof(ObjectData));
        // A draw without bones leaves the last block bound, so a later draw with the same bones
        // needn't bind it again.
        if (draw.bones != kNoBones && draw.bones != _bones) {
            _bones = draw.bones;
            bindBlock(kBonesBlockBinding, draw.bones, kBonesBlock);
        }
        // A mesh's buffers may be uploaded right here, on its first draw.
        const Geometry& geometry = draw.device ? draw.device->geometry(*draw.mesh) : *painter().patches;
        geometry.draw(static_cast<int>(draw.firstIndex), static_cast<int>(draw.indexCount),
                      static_cast<int>(draw.instances));
    }

private:
    static void bindTextures(const ResolvedMaterial& resolved) {
        for (int unit = 0; unit < kMaterialTextures; ++unit) {
            const Texture* texture = resolved.textures[static_cast<std::size_t>(unit)];
            // Water without a texture of its own in unit 1 gets the generated ripples.
            if (!texture && unit == 1 && resolved.shader == ShaderKind::RealisticWater)
                texture = &rippleTexture();
            // Unit 0 is bound even without a texture, so that it doesn't show the previous
            // material's. Other units are left as they are.
            if (texture || unit == 0) bindTexture(unit, texture);
        }
    }

    const DrawList::State& _state;
    // All bits set means that nothing is bound yet.
    std::uint32_t _material = ~0u, _bones = ~0u;
};

void paintShadowMaps(const DrawList::State& state) {
    ShadowTexture& maps = painter().shadows;
    // The size starts at 0, so this also creates the maps on first use.
    if (maps.size != state.shadows.size) maps.create(state.shadows.size);
    DrawBinder binder(state);
    DrawState depth;
    depth.depthTest = DepthTest::LessEqual;
    depth.depthWrite = true;
    depth.colorWrite = false;
    glViewport(0, 0, maps.size, maps.size);
    for (std::size_t i = 0; i < 2; ++i) {
        const bool clear = state.shadowDraws[i].empty();
        // The exchange comes first, so the flag is updated in either case. When the last caster
        // disappears, the layer is cleared once more; from the next empty frame on it is skipped.
        if (std::exchange(maps.clear[i], clear) && clear) continue;
        glBindFramebuffer(GL_FRAMEBUFFER, maps.framebuffers[i]);
        // Must precede the clear: glClear obeys the depth mask, and would leave the old depths if
        // the previous state had depth writes off.
        setState(depth);
        glClear(GL_DEPTH_BUFFER_BIT);
        // Camera 0 belongs to the main view, so map `i` uses camera `i + 1`.
        bindBlock(kCameraBlock, state.cameras[i + 1], sizeof(CameraData));
        for (const Draw& draw : state.shadowDraws[i]) {
            binder.draw(draw,
                        {.skinned = draw.bones != kNoBones,
                         .cutout = state.materials[draw.material].cutout,
                         .depthOnly = true},
                        depth);
        }
    }
}

// These shaders make paint() fetch the scene's depth before the first blended draw that uses them.
bool wantsDepth(const ResolvedMaterial& resolved) {
    return resolved.shader == ShaderKind::RealisticWater || resolved.shader == ShaderKind::VfxAdditive;
}

} // namespace

void startPainter() {
    Painter& p = painter();
    // A capacity of 0 makes the first upload choose the buffer's size, and a shadow size of 0
    // leaves the maps to be created when first needed.
    p = {};
    glGenBuffers(1, &p.uniforms);
    p.patches = std::make_unique<Geometry>(surfaceLayout());
}

void stopPainter() {
    Painter& p = painter();
    // The names must be released before the reset below, which forgets them. The OpenGL context
    // must still be current.
    p.shadows.release();
    if (p.uniforms) glDeleteBuffers(1, &p.uniforms);
    p = {};
}

void paintShadows(DrawList& list) {
    const DrawList::State& state = list.state();
    if (!ready() || state.draws.empty()) return;
    // Comes before the shadow check, as paint() relies on this upload too.
    upload(state);
    if (!state.shadows.size) return;
    paintShadowMaps(state);
    // The shadow passes bound their own framebuffers and viewport, so the surface has to be bound
    // again.
    bindSurface(boundSurface());
}

void paint(DrawList& list, Surface& surface, bool edges) {
    const DrawList::State& state = list.state();
    // The same test as in paintShadows(), so a list that wasn't uploaded isn't painted either.
    if (!ready() || state.draws.empty()) return;
    DrawBinder binder(state);
    if (state.shadows.size) bindTextureName(kShadowUnit, GL_TEXTURE_2D_ARRAY, painter().shadows.texture);
    bindTexture(kDepthUnit, nullptr);
    bindTexture(kNoiseUnit, &noiseTexture());
    bindBlock(kCameraBlock, state.cameras[0], sizeof(CameraData));

    const bool coverage = edges && surface.multisampled();
    // To read depth in mid-scene, a mobile GPU stores and loads the whole target: too much with MSAA.
    bool depthTaken = !quality().softParticles || !surface.settings().depth || surface.multisampled();
    for (const Draw& draw : state.draws) {
        const ResolvedMaterial& resolved = state.materials[draw.material];
        // The first blended draw that needs depth triggers this. From then on the depth texture
        // and camera 3 stay bound for the remaining draws.
        if (!depthTaken && resolved.blended && wantsDepth(resolved)) {
            // Done once, after all opaque geometry is drawn.
            depthTaken = true;
            const GLuint depth = surface.depthTexture();
            bindTextureName(kDepthUnit, GL_TEXTURE_2D, depth);
            bindBlock(kCameraBlock, state.cameras[3], sizeof(CameraData));
        }
        // A copy, because several draws can share a material while mirroring belongs to the single
        // draw.
        DrawState drawn = resolved.state;
        drawn.mirrored = draw.mirrored;
        // Cutout edges use alpha as multisample coverage. Alpha writes are then off, so that these
        // values don't end up in the surface's alpha.
        const bool single = coverage && resolved.cutout && !resolved.blended;
        drawn.alphaToCoverage = single;
        drawn.alphaWrite = !single;
        // Effect draws override both the blending and the shader of their material.
        if (draw.textures) drawn.blend = kPremultiplied;
        binder.draw(draw,
                    {.shader = draw.textures ? ShaderKind::VfxAdditive : resolved.shader,
                     .skinned = draw.bones != kNoBones,
                     .cutout = resolved.cutout,
                     .coverage = single,
                     .shadows = state.shadows.size != 0,
                     .effects = draw.textures != 0},
                    drawn);
    }
}

} // namespace eng::gfx
