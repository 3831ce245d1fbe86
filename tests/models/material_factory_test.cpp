/*
 * Calls the material constructors and reads back shader names, queues, keywords and properties,
 * without drawing anything. Most tests run a table of inputs and expected values through one
 * constructor; the others build a few materials by hand to show limits and fallbacks. A
 * constructor may also alter a texture that it is given, which the light map test checks.
 */
#include "models/material_factory.h"

#include <gtest/gtest.h>

#include <string>

namespace lumivex {
namespace {

using eng::Material;
using eng::Ref;
using eng::Texture;

Ref<Texture> Bitmap(bool explicitAlpha = false) {
    const Ref<Texture> texture = Texture::create(eng::Bitmap(2, 2, {90, 120, 150, 255}));
    texture->setExplicitAlpha(explicitAlpha);
    return texture;
}

TEST(MaterialFactory, ParticlesFollowBlendingAndBoost) {
    struct Case {
        bool texture, alpha, blended;
        float boost, intensity, hasTexAlpha;
        int queue;
    };
    // Additive rows carry a factor of 1.22 that blended ones lack: boost 1 gives 1.22, and boost 3
    // is held at 1.48 before the factor. In the blended rows 0.5 is raised to 1, while 1.2 passes
    // unchanged.
    for (const Case& c : {Case{false, false, false, 3, 1.22f * 1.48f, 1, 3032},
                          {false, false, true, 0.5f, 1, 1, 3024},
                          {true, false, true, 1.2f, 1.2f, 0, 3024},
                          {true, true, false, 1, 1.22f, 1, 3032}}) {
        const Ref<Texture> texture = c.texture ? Bitmap(c.alpha) : nullptr;
        const Ref<Material> material = CreatePdeParticleVfxMaterial(texture, c.blended, c.boost);
        EXPECT_FLOAT_EQ(material->number("_Intensity"), c.intensity);
        EXPECT_EQ(material->number("_HasTexAlpha"), c.hasTexAlpha);
        EXPECT_EQ(material->number("_UseAlphaBlend"), c.blended ? 1 : 0);
        EXPECT_EQ(material->number("_DstBlend"), c.blended ? 10 : 1);
        EXPECT_EQ(material->queue(), c.queue);
        // Null is replaced by the soft radial texture. Those rows expect _HasTexAlpha 1 though
        // their alpha column is false, as that column only feeds Bitmap.
        EXPECT_EQ(material->mainTexture(), c.texture ? texture : GetSoftRadialVfxTexture());
    }
}

TEST(MaterialFactory, BlendModesChooseTheBase) {
    // The fourth argument shifts the queue: 3000 for mode 2 plus 25 makes 3025.
    const Ref<Material> opaque = CreateLumivexMaterial(nullptr, 0),
                        cutOut = CreateLumivexMaterial(nullptr, 1),
                        blended = CreateLumivexMaterial(nullptr, 2, {}, 25),
                        leaves = CreateLumivexMaterial(nullptr, 0, {}, 0, true);
    EXPECT_EQ(opaque->queue(), 2000);
    EXPECT_EQ(cutOut->queue(), 2450);
    EXPECT_EQ(cutOut->number("_Cull"), 2);
    EXPECT_EQ(blended->queue(), 3025);
    // The last argument turns an opaque surface into a cut-out one: mode 0 lands in the queue of
    // mode 1, but with _Cull 0 instead of 2.
    EXPECT_EQ(leaves->queue(), 2450);
    EXPECT_EQ(leaves->number("_Cull"), 0);
    EXPECT_TRUE(leaves->keyword("_ALPHATEST_ON"));

    // Mode 3 comes out as 2 with the plain blended queue, rather than being refused.
    const Ref<Material> bare = CreateLumivexMaterial(nullptr, 3, "Lumivex/Lit");
    EXPECT_EQ(bare->shaderName(), "Lumivex/Lit");
    EXPECT_EQ(bare->number("_Mode"), 2);
    EXPECT_EQ(bare->queue(), 3000);
    // An unknown shader name still yields a material; the result is used at once, so a null here
    // would crash the test.
    EXPECT_EQ(CreateLumivexMaterial(nullptr, 0, "No such shader")->shaderName(), SafeFindFallbackShader());
}

TEST(MaterialFactory, SceneSurfacesAreChosenByName) {
    struct Case {
        const char *shader, *picture;
        std::uint32_t blendMode;
        const char* expected;
        int queue;
    };
    // The rows show which hint wins. A sky picture beats blend mode 1, and w_cartoon stays at
    // queue 2000 with the same mode that moves s_plain to 2450. Shader names are compared without
    // regard to case or outer spaces, as in " s_Crystal ".
    for (const Case& c : {Case{"", "maps/City/Sky_D.dds", 1, "Lumivex/UnlitTexture", 1010},
                          {"S_ColorMap_01", "", 0, "Lumivex/UnlitTexture", 1010},
                          {" s_Crystal ", "wall.dds", 0, "Lumivex/CartoonLit", 3010},
                          {"s_water_flow", "wall.dds", 0, "Lumivex/RealisticWater", 2990},
                          {"s_smoke", "wall.dds", 0, "Lumivex/VfxAdditive", 3030},
                          {"s_plain", "lens_flare.dds", 0, "Lumivex/VfxAdditive", 3030},
                          {"w_cartoon", "wall.dds", 1, "Lumivex/CartoonLit", 2000},
                          {"s_plain", "wall.dds", 1, "Lumivex/CartoonLit", 2450},
                          {"s_plain", "wall.dds", 0, "Lumivex/CartoonLit", 2000}}) {
        SCOPED_TRACE(std::string(c.shader) + " " + c.picture);
        SceneSurface surface;
        surface.BlendMode = c.blendMode;
        surface.PixelShaderName = c.shader;
        surface.ColorMapPath = c.picture;
        // A missing texture leaves the surface untextured and affects nothing else.
        for (const Ref<Texture>& texture : {Ref<Texture>(), Bitmap()}) {
            const Ref<Material> material = CreateSceneAwareMaterial(texture, surface);
            EXPECT_EQ(material->shaderName(), c.expected);
            EXPECT_EQ(material->queue(), c.queue);
        }
    }
}

TEST(MaterialFactory, LightMapsAndScrollingAreKeptInRange) {
    const Ref<Texture> lightMap = Bitmap();
    // Starts as Repeat, so the Clamp below must have been set by the constructor, on the shared
    // texture itself and not on a copy.
    lightMap->setWrap(eng::Wrap::Repeat);
    SceneSurface surface;
    surface.PixelShaderName = "s_uvanimation";
    surface.LightMap = lightMap;
    surface.LightMapIntensity = 5;
    const Ref<Material> material = CreateSceneAwareMaterial(Bitmap(), surface);
    EXPECT_FLOAT_EQ(material->number("_LightmapIntensity"), 2.6f);
    EXPECT_EQ(material->number("_HasLightMap"), 1);
    EXPECT_EQ(lightMap->wrap(), eng::Wrap::Clamp);
    EXPECT_EQ(material->vector("_UvScroll"), glm::vec4(0, 0.18f, 0, 0));

    // Terrain has a lower limit: 0.1 is raised to 0.8, even with no light map given.
    const Ref<Material> ground = CreateTerrainSplatMaterial({.Mask = lightMap}, {1, 2, 3, 4}, 0.1f);
    EXPECT_FLOAT_EQ(ground->number("_LightmapIntensity"), 0.8f);
    EXPECT_EQ(ground->number("_HasSplat"), 0) << "the mask alone is not enough";
    EXPECT_EQ(ground->number("_HasLightMap"), 0);
}

TEST(MaterialFactory, WavesHaveOneSpeed) {
    struct Case {
        glm::vec2 given, expected;
    };
    // (3, 4) has length 5 and becomes (0.6, 0.8). A zero vector can't be scaled to length 1, so a
    // fixed direction replaces it.
    for (const Case& c : {Case{{0, 0}, {0.68f, 0.73f}}, {{3, 4}, {0.6f, 0.8f}}}) {
        const glm::vec4 wave = CreateRealisticWaterMaterial(nullptr, {}, {}, c.given, 9)->vector("_WaveDir");
        EXPECT_FLOAT_EQ(wave.x, 0.052f * c.expected.x);
        EXPECT_FLOAT_EQ(wave.z, -0.038f * c.expected.y);
    }
}

} // namespace
} // namespace lumivex
