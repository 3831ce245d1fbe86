/*
 * Draws one texture over a whole surface: plainly, tinted by a material's main color, or through
 * one of two post-processing passes. blit picks the program by the material's shader kind, binds
 * the source to texture unit 0, binds the target, draws, and then binds the surface that was bound
 * before. postProcess only sets up the program, its uniforms and the bloom texture on unit 1; the
 * draw call is blit's. copyOnto is the smaller form and leaves its surface bound.
 */
#include "engine/graphics/device.h"
#include "engine/graphics/programs.h"
#include "engine/graphics/texture_device.h"
#include "engine/render.h"

#include <algorithm>

namespace eng {
namespace gfx {

void copyOnto(Surface& surface, GLuint source) {
    const Program* program = screenProgram(ScreenProgram::Copy);
    if (!program) return;
    if (boundSurface() != &surface) surface.bind();
    program->use();
    setState({});
    bindTextureName(0, GL_TEXTURE_2D, source);
    drawFullScreen();
}

namespace {

struct PostUniforms {
    const Program* program = nullptr;
    // -1 is what OpenGL returns for a uniform that isn't in use, and setting location -1 has no
    // effect.
    int texel = -1, amount = -1, sun = -1;
};

/// One of the two passes of post-processing.
void postProcess(const Texture& source, const Surface& to, const Material& material, int pass) {
    const ScreenProgram which = pass == 0 ? ScreenProgram::Bloom : ScreenProgram::Finish;
    const Program* program = screenProgram(which);
    if (!program) return;
    program->use();
    static std::array<PostUniforms, 2> known;
    PostUniforms& at = known[pass == 0 ? 0 : 1];
    // The locations are looked up again only when the pass gets another program.
    if (at.program != program) {
        at = {program, program->uniform("texel"), program->uniform("amount"), program->uniform("sun")};
    }
    const Ref<Texture> bloom = material.texture("_BloomTex");
    const auto one = [](const Texture* texture) {
        // The size of one texel in texture coordinates, 0.005 and 0.01 for 200 x 100; zeros
        // without a texture.
        return texture ? 1.0f / glm::vec2(texture->width(), texture->height()) : glm::vec2(0);
    };
    Program::set(at.texel, glm::vec4(one(&source), one(bloom)));
    Program::set(at.amount,
                 glm::vec4(material.number("_BloomThreshold"), bloom ? material.number("_BloomIntensity") : 0,
                           material.number("_SharpenStrength"), material.number("_PostVibrance")));
    const glm::vec4 sun = material.vector("_SunScreenPos");
    const float aspect = static_cast<float>(to.settings().width) / static_cast<float>(to.settings().height);
    Program::set(at.sun, glm::vec4(sun.x, sun.y, std::max(material.number("_SunVisibility"), 0.0f), aspect));
    bindTexture(1, bloom);
}

} // namespace
} // namespace gfx

void blit(Texture* source, RenderTarget* destination, Material* material, int pass) {
    if (!gfx::ready() || !source) return;
    gfx::Surface& to = destination ? gfx::targetSurface(*destination) : gfx::screenSurface();
    gfx::Surface* before = gfx::boundSurface(); // after a resize has replaced it
    gfx::setState({});
    if (material && material->state().shader->kind == gfx::ShaderKind::UltraPostProcess) {
        gfx::bindTexture(0, source);
        to.bindToOverwrite();
        gfx::postProcess(*source, to, *material, pass);
    } else {
        const gfx::Program* program =
            gfx::screenProgram(material ? gfx::ScreenProgram::CopyTinted : gfx::ScreenProgram::Copy);
        // Checked before the target is bound, so that leaving here keeps the bound surface.
        if (!program) return;
        gfx::bindTexture(0, source);
        to.bindToOverwrite();
        program->use();
        if (material) {
            const Color tint = material->mainColor();
            gfx::Program::set(program->uniform("tint"), glm::vec4(tint.r, tint.g, tint.b, tint.a));
        }
    }
    gfx::drawFullScreen();
    gfx::bindSurface(before);
}

} // namespace eng
