/*
 * Joins pieces of GLSL into programs and hands them out by table lookup. The flags of a
 * `ProgramKind` become both the `#define`s in front of the source and the index in the table, so
 * the two must agree. `startPrograms` fills the table except for the variants that read shadow
 * maps, which `programFor` adds when one is first requested. `programFor` also maps requests that
 * need no program of their own onto shared ones. `stopPrograms` empties everything, after which
 * `startPrograms` has to run again.
 */
#include "engine/graphics/programs.h"

#include "engine/clock.h"
#include "engine/graphics/draw_state.h"
#include "engine/log.h"

#include <fmt/format.h>

#include <array>
#include <utility>

namespace eng::gfx {
namespace {

constexpr std::string_view kScene =
#include "engine/graphics/shaders/scene.glsl"
    ;
constexpr std::string_view kSurfaceVertex =
#include "engine/graphics/shaders/surface_vertex.glsl"
    ;
constexpr std::string_view kSurfaceFragment =
#include "engine/graphics/shaders/surface_fragment.glsl"
    ;
constexpr std::string_view kLighting =
#include "engine/graphics/shaders/lighting.glsl"
    ;
constexpr std::string_view kCoverage =
#include "engine/graphics/shaders/coverage.glsl"
    ;
constexpr std::string_view kDepthOnly =
#include "engine/graphics/shaders/depth_only.glsl"
    ;
constexpr std::string_view kScreenVertex =
#include "engine/graphics/shaders/screen_vertex.glsl"
    ;
constexpr std::string_view kScreenCopy =
#include "engine/graphics/shaders/screen_copy.glsl"
    ;
constexpr std::string_view kPostProcess =
#include "engine/graphics/shaders/ultra_post_process.glsl"
    ;

struct Body {
    bool lit; ///< by the sun and other lights
    std::string_view defines, fragment;
};
// Indexed by `ShaderKind`, so the order must follow the enum. The unlit shaders share one source
// and differ only in their defines.
constexpr std::array<Body, static_cast<std::size_t>(ShaderKind::Count)> kBodies{{
    {
        true,
        "",
#include "engine/graphics/shaders/cartoon_lit.glsl"
    },
    {
        true,
        "",
#include "engine/graphics/shaders/lit.glsl"
    },
    {
        false,
        "",
#include "engine/graphics/shaders/unlit.glsl"
    },
    {
        false,
        "#define TEXTURED\n",
#include "engine/graphics/shaders/unlit.glsl"
    },
    {
        false,
        "#define TEXTURED\n#define VERTEX_COLOR\n",
#include "engine/graphics/shaders/unlit.glsl"
    },
    {
        false,
        "#define VIEW_PULL\n",
#include "engine/graphics/shaders/vfx_additive.glsl"
    },
    {
        true,
        "",
#include "engine/graphics/shaders/terrain_splat.glsl"
    },
    {
        true,
        "",
#include "engine/graphics/shaders/realistic_water.glsl"
    },
    {
        false,
        "#define FARTHEST\n",
#include "engine/graphics/shaders/realistic_sky.glsl"
    },
    {false, "", ""}, // draws on the screen only
}};

/// The properties under their own names.
std::string declarations(const ShaderInfo& shader) {
    // Every value that is not a texture takes a whole vec4, so a property's slot is simply its
    // array index. Slot 15 is taken by `_Bias`, which leaves 0 to 14 for properties. For example,
    // `_Glossiness` in slot 8 becomes `material[8].x`, while the colour `_EmissionColor` in slot
    // 11 becomes `material[11]`.
    std::string text = "layout(std140) uniform Material { vec4 material[16]; };\n"
                       "#define _Bias material[15]\n";
    bool uv = false;
    for (const ShaderProperty& property : shader.properties) {
        if (property.kind == PropertyKind::Texture)
            text += fmt::format("uniform sampler2D {};\n", property.name);
        else
            text += fmt::format("#define {} material[{}]{}\n", property.name, property.slot,
                                property.kind == PropertyKind::Number ? ".x" : "");
        uv = uv || property.name == "_MainTex_ST";
    }
    // A shader without this property gets a constant of the same name, with scale 1 and offset 0,
    // so source that uses it still compiles.
    return uv ? text : text + "const vec4 _MainTex_ST = vec4(1, 1, 0, 0);\n";
}

/// What a material declares otherwise.
constexpr std::string_view kEffects =
#include "engine/graphics/shaders/effects.glsl"
    ;

// The position is the texture unit and has to match `effectUnit`: texture 4 goes to unit 7, where
// "image4" stands, because units 4 to 6 are taken.
constexpr std::array<std::string_view, kEffectTextures + 3> kEffectSamplers{
    "image0", "image1", "image2", "image3", "shadowMap", "sceneDepth", "noise",  "image4",
    "image5", "image6", "image7", "image8", "image9",    "image10",    "image11"};

// The position is the texture unit here too. A texture property's slot must be 0 to 3, or it would
// replace one of the fixed names behind them. Units the shader doesn't use keep an empty name.
std::array<std::string_view, 7> samplersOf(const ShaderInfo& shader) {
    std::array<std::string_view, 7> names{"", "", "", "", "shadowMap", "sceneDepth", "noise"};
    for (const ShaderProperty& property : shader.properties) {
        if (property.kind == PropertyKind::Texture) names[property.slot] = property.name;
    }
    return names;
}

// One for each combination of the six flags in `variantOf`. A seventh flag would need 128.
constexpr std::size_t kVariants = 64;
struct Programs {
    std::array<std::array<std::unique_ptr<Program>, kVariants>, static_cast<std::size_t>(ShaderKind::Count)>
        surfaces;
    std::array<std::unique_ptr<Program>, static_cast<std::size_t>(ScreenProgram::Count)> screen;
    bool withShadows = false; ///< those that read shadow maps were compiled
};
// Never deleted, so no program is destroyed along with the statics at exit; `stopPrograms` does it
// earlier.
Programs& programs() {
    static Programs& all = *new Programs;
    return all;
}

// One bit per flag: skinned, cutout and shadows together give 1 + 2 + 16 = 19. The shader is not
// included, as it picks the row.
std::size_t variantOf(const ProgramKind& kind) {
    return (kind.skinned ? 1u : 0u) | (kind.cutout ? 2u : 0u) | (kind.coverage ? 4u : 0u) |
           (kind.depthOnly ? 8u : 0u) | (kind.shadows ? 16u : 0u) | (kind.effects ? 32u : 0u);
}

bool isLit(ShaderKind shader) { return kBodies[static_cast<std::size_t>(shader)].lit; }

// The defines come first because the preprocessor only applies them to text that follows. Both
// stages start with the same head, so they agree on the variant and on the uniforms.
std::unique_ptr<Program> compile(const ProgramKind& kind) {
    const ShaderInfo& shader = shaderInfo(kind.shader);
    const Body& body = kBodies[static_cast<std::size_t>(kind.shader)];
    std::string head(body.defines);
    if (kind.skinned) head += "#define SKINNED\n";
    if (kind.cutout) head += "#define CUTOUT\n";
    if (kind.coverage) head += "#define COVERAGE\n";
    if (kind.depthOnly) head += "#define DEPTH_ONLY\n";
    if (kind.shadows) head += "#define SHADOWS\n";
    // Effects replace the material's declarations altogether. On a software renderer they are
    // compiled for a single texture.
    if (kind.effects)
        head += fmt::format("#define EFFECTS {}\n{}", limits().software ? 1 : kEffectTextures, kEffects);
    else
        head += declarations(shader);
    head += kScene;
    std::string fragment = head;
    fragment += kSurfaceFragment;
    // Neither lighting nor the shader's own body is included, which is why one shader's depth
    // programs can serve all the others.
    if (kind.depthOnly) {
        fragment += kDepthOnly;
    } else {
        if (isLit(kind.shader)) fragment += kLighting;
        // Relies on `CartoonLit` and `Lit` being first in the enum. They are also the only ones
        // that `prepareSurfaces` gives cutout variants.
        if (kind.shader <= ShaderKind::Lit) fragment += kCoverage;
        fragment += body.fragment;
    }
    // `samplers` only points into this array, so it must live until the program is built.
    const auto own = samplersOf(shader);
    std::span<const std::string_view> samplers = own;
    if (kind.effects) samplers = kEffectSamplers;
    return Program::build(shader.name, head + std::string(kSurfaceVertex), fragment, samplers);
}

void prepare(const ProgramKind& kind) {
    programs().surfaces[static_cast<std::size_t>(kind.shader)][variantOf(kind)] = compile(kind);
}

/// The programs that draw surfaces, or the variants of the lit ones that read shadow maps.
void prepareSurfaces(bool shadows) {
    for (const bool skinned : {false, true}) {
        for (std::size_t i = 0; i < static_cast<std::size_t>(ShaderKind::UltraPostProcess); ++i) {
            const auto shader = static_cast<ShaderKind>(i);
            // Depends on the enum's order: terrain, water and sky come last and have no skinned
            // variants. With `shadows` set, unlit shaders are skipped too. That makes 23 programs
            // without shadows and 14 with them.
            if ((skinned && shader >= ShaderKind::TerrainSplat) || (shadows && !isLit(shader))) continue;
            prepare({.shader = shader, .skinned = skinned, .shadows = shadows});
            if (shader > ShaderKind::Lit) continue;
            prepare({.shader = shader, .skinned = skinned, .cutout = true, .shadows = shadows});
            // Coverage is compiled only together with cutout, so asking for it alone finds no
            // program.
            prepare(
                {.shader = shader, .skinned = skinned, .cutout = true, .coverage = true, .shadows = shadows});
        }
    }
}

void logTimeSince(std::int64_t begin) {
    logInfo("[Render] Shaders compiled in {} ms", (nanoTicks() - begin) / 1'000'000);
}

} // namespace

void startPrograms() {
    const std::int64_t begin = nanoTicks();
    prepareSurfaces(false);
    prepare({.shader = ShaderKind::VfxAdditive, .effects = true});
    for (const bool skinned : {false, true}) {
        // Stored under `CartoonLit`, where `programFor` looks for every depth-only request.
        prepare({.shader = ShaderKind::CartoonLit, .skinned = skinned, .depthOnly = true});
        prepare({.shader = ShaderKind::CartoonLit, .skinned = skinned, .cutout = true, .depthOnly = true});
    }
    const std::string copy(kScreenCopy), post(kPostProcess);
    // The order gives the texture units: "source" is 0 and "bloomImage" is 1.
    constexpr std::string_view kSource[] = {"source"}, kWithBloom[] = {"source", "bloomImage"};
    const auto screen = [](ScreenProgram which, std::string_view name, const std::string& fragment,
                           std::span<const std::string_view> samplers) {
        programs().screen[static_cast<std::size_t>(which)] =
            Program::build(name, kScreenVertex, fragment, samplers);
    };
    screen(ScreenProgram::Copy, "copy", copy, kSource);
    screen(ScreenProgram::CopyTinted, "tinted copy", "#define TINTED\n" + copy, kSource);
    screen(ScreenProgram::Bloom, "Lumivex/UltraPostProcess", "#define BLOOM\n" + post, kSource);
    screen(ScreenProgram::Finish, "Lumivex/UltraPostProcess", post, kWithBloom);
    logTimeSince(begin);
}

// This also resets `withShadows`. If it stayed set, the shadow variants would be missing after a
// restart and never be compiled again.
void stopPrograms() { programs() = {}; }

const Program* programFor(const ProgramKind& kind) {
    ProgramKind wanted = kind;
    if (wanted.depthOnly) wanted.shader = ShaderKind::CartoonLit; // shadows are the same for all
    // Drops the flag where no such variant exists, so an unlit surface gets its plain program
    // instead of null.
    wanted.shadows = wanted.shadows && !wanted.depthOnly && isLit(wanted.shader);
    // The flag is set before compiling, so a failure isn't retried with every draw. The exchange
    // is evaluated only if shadows are still wanted, so other requests don't set it.
    if (wanted.shadows && !std::exchange(programs().withShadows, true)) {
        const std::int64_t begin = nanoTicks();
        prepareSurfaces(true);
        logTimeSince(begin);
    }
    // Null also for a combination that was never prepared, such as skinned terrain.
    return programs().surfaces[static_cast<std::size_t>(wanted.shader)][variantOf(wanted)].get();
}
const Program* screenProgram(ScreenProgram which) {
    return programs().screen[static_cast<std::size_t>(which)].get();
}

// Leaves vertex array 0 bound, so whoever draws a mesh next has to bind its own.
void drawFullScreen() {
    glBindVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

} // namespace eng::gfx
