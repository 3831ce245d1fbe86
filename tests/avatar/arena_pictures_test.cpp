/*
 * Takes pictures of the battle arena by day, at sunset and at night, with three posed heroes in
 * it. Light sets the sun, fill light, fog and sky from one set of values; Show then renders a
 * close and a wide view through the camera that carries the post-processing. The scene and poses
 * are set up once and shared by all the pictures, so the light is what differs between them.
 */
#include "avatar/actors/hero_builder.h"
#include "models/scenes.h"
#include "tests/models/model_stage.h"
#include "tests/support/stage.h"

namespace lumivex {
namespace {

/// The post-processing of a battle.
struct PostPicture : eng::Component {
    eng::Ref<eng::Material> material = eng::Material::create("Lumivex/UltraPostProcess");
    bool hasImageEffect() const override { return true; }
    // Pass 0 draws the glow into a target of a quarter of the size, 341 by 192 for a picture of
    // 1366 by 768. Pass 1 joins it with the full picture.
    void imageEffect(eng::RenderTarget& source, eng::RenderTarget* destination) override {
        const auto bloom = eng::RenderTarget::temporary(
            {.width = source.width() / 4, .height = source.height() / 4, .depthBits = 0});
        eng::blit(&source, bloom, material, 0);
        material->setTexture("_BloomTex", bloom);
        eng::blit(&source, destination, material, 1);
        // The material reads the glow during the second pass, so the target can be given back only
        // after it.
        eng::RenderTarget::release(bloom);
    }
};

/// The arena in the light of its battles.
class ArenaPictures : public ModelStage {
protected:
    // Filled by position, not by name: twelve colours in this order, then six numbers. Moving a
    // field shifts the values of all three settings below without any compile error.
    struct Air {
        eng::Color skyTop, skyHorizon, skyGround, sunDisc, cloud, cloudShade, sun, fill, skyLight, sideLight,
            groundLight, fog;
        float sunLight, fillLight, night, stars, density, elevation;
    };
    static void Light(const Air& a) {
        const auto sun = eng::findComponent<eng::Light>();
        // The elevation is the sun's downward tilt in degrees: 27 by day and 16 at sunset, which
        // makes for longer shadows.
        sun->object().setRotation(eng::euler(a.elevation, 230, 0));
        sun->color = a.sun;
        sun->intensity = a.sunLight;
        sun->shadowStrength = 0.42f;
        sun->shadowBias = 0.025f;
        sun->shadowNormalBias = 0.22f;
        const auto fill = eng::Object::create("Fill")->add<eng::Light>();
        fill->object().setRotation(eng::euler(22, 146, 0));
        fill->color = a.fill;
        fill->intensity = a.fillLight;
        eng::Environment& air = eng::environment();
        // This replaces the whole environment, so the sky has to be set after it. Fog thickens
        // with the square of distance: by the usual formula, at 300 units the day's density of
        // 0.0008 leaves about 94% of a colour and the night's 0.0014 about 84%.
        air = {a.skyLight, a.sideLight, a.groundLight, eng::FogKind::ExponentialSquared, a.fog, 0, 300,
               a.density,  {}};
        // A copy, so that these colours don't end up in the shared sky material.
        air.sky = eng::resourceMaterial("BaseMaterials/RealisticSky")->copy();
        air.sky->setColor("_SkyTop", a.skyTop);
        air.sky->setColor("_SkyHorizon", a.skyHorizon);
        air.sky->setColor("_SkyGround", a.skyGround);
        air.sky->setColor("_SunColor", a.sunDisc);
        air.sky->setColor("_CloudColor", a.cloud);
        air.sky->setColor("_CloudShadow", a.cloudShade);
        air.sky->setNumber("_NightFactor", a.night);
        air.sky->setNumber("_StarIntensity", a.stars);
        // The sky wants the direction towards the sun, which is the opposite of where its light
        // goes. It is read from the object, so the rotation above must come first.
        air.sky->setVector("_SunDir", glm::vec4(-sun->object().forward(), 0));
    }
    static void Show(const std::string& name) {
        eng::Camera& eye = Look({-23.4f, 1.75f, -1.3f}, {-18, 0.85f, 0.9f}, 52);
        eye.clear = eng::Clear::Sky;
        eye.hdr = true;
        // Show runs three times. Without this check, a camera that is used again would get another
        // effect each time and have its glow and sharpening applied more than once.
        if (!eye.object().get<PostPicture>()) {
            const auto post = eye.object().add<PostPicture>()->material;
            post->setNumber("_BloomIntensity", 0.34f);
            post->setNumber("_SharpenStrength", 0.48f);
            post->setNumber("_PostVibrance", 1.18f);
        }
        picture("battle_" + name);
        // The wide view looks from above across the arena and has the same light and
        // post-processing settings.
        Look({-27, 7, -14}, {0, 0, 8}, 62);
        picture("battle_wide_" + name);
    }
};

TEST_F(ArenaPictures, ByDayAndNight) {
    // The level comes from content that may not be installed; then the test is skipped instead of
    // failing.
    if (!LumivexDataManager::Instance()->Archives().HasLivePde())
        GTEST_SKIP() << "without the sample content";
    setSize(1366, 768);
    const auto map = InstantiateCompleteScene("level13", false);
    ASSERT_TRUE(map);
    for (const auto& [place, yaw, weapon] : {std::tuple{glm::vec3(-21, 0, 0), 75.0f, "smg_01"},
                                             {glm::vec3(-17.6f, 0, 2.3f), 232.0f, "rpg_01"},
                                             {glm::vec3(-16.8f, 0, -0.6f), 262.0f, "shield_01"}}) {
        const BuiltActor hero = BuildAnimatedChibiHero({.WeaponId = weapon});
        hero.Root->setPositionAndRotation(place, eng::euler(0, yaw, 0));
        // Thirty steps of a sixtieth make half a second, enough to leave the starting pose.
        // Automatic updates then stop, so the heroes stand alike in all the pictures.
        for (int i = 0; i < 30; ++i) hero.Animator->StepAnimation(1 / 60.0f);
        hero.Animator->DisableAutoLateUpdate = true;
    }
    Light({{0.14f, 0.52f, 0.96f},
           {0.68f, 0.88f, 1},
           {0.46f, 0.58f, 0.70f},
           {1, 0.96f, 0.82f},
           {1, 0.99f, 0.98f},
           {0.62f, 0.76f, 0.92f},
           {1, 0.94f, 0.78f},
           {0.56f, 0.80f, 1},
           {0.76f, 0.86f, 0.98f},
           {0.70f, 0.78f, 0.90f},
           {0.54f, 0.60f, 0.70f},
           {0.64f, 0.84f, 0.99f},
           1.18f,
           0.36f,
           0,
           0,
           0.0008f,
           27});
    Show("day");
    // The lower sun is weaker and warmer, and the fog is a little thicker than by day.
    Light({{0.20f, 0.36f, 0.72f},
           {0.96f, 0.68f, 0.44f},
           {0.48f, 0.34f, 0.30f},
           {1, 0.84f, 0.52f},
           {1, 0.86f, 0.72f},
           {0.58f, 0.46f, 0.50f},
           {1, 0.86f, 0.68f},
           {0.64f, 0.72f, 0.96f},
           {0.76f, 0.70f, 0.84f},
           {0.76f, 0.66f, 0.58f},
           {0.56f, 0.50f, 0.54f},
           {0.80f, 0.62f, 0.50f},
           1,
           0.34f,
           0,
           0,
           0.001f,
           16});
    Show("sunset");
    // The only setting with night and stars above zero. The same light now shines blue and at 0.74
    // instead of 1.18.
    Light({{0.04f, 0.09f, 0.26f},
           {0.14f, 0.28f, 0.56f},
           {0.08f, 0.14f, 0.28f},
           {0.88f, 0.94f, 1},
           {0.36f, 0.48f, 0.72f},
           {0.14f, 0.22f, 0.40f},
           {0.55f, 0.74f, 1},
           {0.40f, 0.60f, 0.95f},
           {0.36f, 0.48f, 0.78f},
           {0.30f, 0.40f, 0.66f},
           {0.24f, 0.32f, 0.52f},
           {0.12f, 0.22f, 0.44f},
           0.74f,
           0.36f,
           1,
           1.5f,
           0.0014f,
           25});
    Show("night");
}

} // namespace
} // namespace lumivex
