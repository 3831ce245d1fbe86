/*
 * Plays one effect for each row of the table and joins six screenshots of it into a wide picture
 * to be looked at. SetUp builds a ground, a wall, a capsule, a sun and a camera; the test
 * photographs that bare scene, spawns the effect under a carrier, and runs frames up to each
 * moment. The bare shot has to come before the spawn, because the pixels that differ from it are
 * the proof that the effect can be seen. TearDown empties the player's caches before the base
 * class's own teardown.
 */
#include "content/data_manager.h"
#include "engine/mesh.h"
#include "engine/platform.h"
#include "engine/render.h"
#include "models/effects/vfx_instance.h"
#include "models/effects/vfx_player.h"
#include "models/material_factory.h"
#include "tests/support/pictures.h"

#include <array>
#include <cmath>

namespace {

using namespace eng;

/// One strip of six moments for each kind of effect, on a bright map beside something as large as a hero.
struct Strip {
    const char* name;
    const char* effect;
    bool lasting;
    // Seconds after the spawn, in ascending order, since the test's clock runs forward and cannot
    // return to an earlier moment.
    std::array<float, 6> moments;
    float height, distance; ///< of the effect, and of the camera
    glm::vec3 travel{0};    ///< of what carries it, each second
};
// googletest finds this by argument-dependent lookup and prints the name in its messages instead
// of the raw bytes of the struct.
void PrintTo(const Strip& strip, std::ostream* out) { *out << strip.name; }

class EffectStrips : public PictureTest, public testing::WithParamInterface<Strip> {
protected:
    void SetUp() override {
        PictureTest::SetUp();
        setSize(kWidth, kHeight);
        Object::create("content")->add<lumivex::LumivexDataManager>();

        const auto surface = [](Shape shape, const glm::vec3& place, const glm::vec3& size,
                                const Color& color) {
            const Ref<Object> object = createShape(shape);
            object->setPosition(place);
            object->setLocalScale(size);
            const Ref<Material> material = lumivex::CreateLumivexMaterial(nullptr, 0);
            material->setMainColor(color);
            object->get<Renderer>()->setMaterial(material);
        };
        surface(Shape::Plane, {0, 0, 0}, {4, 1, 4}, {0.90f, 0.84f, 0.72f});
        // The camera looks from negative z, so this wall at z = 4 is the backdrop behind the
        // effect.
        surface(Shape::Cube, {0, 1.5f, 4}, {14, 3, 0.5f}, {0.82f, 0.76f, 0.68f});
        surface(Shape::Capsule, {-0.95f, 0.62f, 0.5f}, {0.45f, 0.62f, 0.45f}, {0.22f, 0.62f, 0.88f});

        const Ref<Object> sun = Object::create("sun");
        sun->setRotation(euler(52, 30, 0));
        const Ref<Light> light = sun->add<Light>();
        light->shadows = ShadowKind::Soft;
        light->intensity = 1.35f;
        camera = Object::create("camera")->add<Camera>();
        camera->object().setTaggedMainCamera(true);
        camera->clear = Clear::Color;
        camera->background = {0.56f, 0.80f, 0.96f, 1};
        camera->fieldOfView = 40;
    }
    void TearDown() override {
        lumivex::PdeVfxPlayer::ClearCaches();
        PictureTest::TearDown();
    }

    // Taking a picture costs one frame, which also moves the effect on. The test counts that frame
    // into its clock.
    static Bitmap shot() {
        runFrame();
        return screenshot();
    }

    static constexpr int kWidth = 320, kHeight = 320;
    Ref<Camera> camera;
};

TEST_P(EffectStrips, LookLikeTheirNames) {
    const Strip& strip = GetParam();
    const glm::vec3 middle{0, strip.height, 0};
    camera->object().setPosition(middle + glm::vec3(0.25f, 0.36f, -1) * strip.distance);
    camera->object().lookAt(middle);
    const Bitmap before = shot();

    const Ref<Object> carrier = Object::create("carrier");
    // Half a second of travel before the middle. The trail moves 4 a second, so it starts at x =
    // -2 and crosses the middle about halfway through its moments of 0.2 to 0.9 s. With no travel
    // the carrier simply stays in the middle.
    carrier->setPosition(middle - strip.travel * 0.5f);
    const glm::quat aside = euler(0, 90, 0); // shots go to the right
    const Ref<Object> effect =
        lumivex::PdeVfxPlayer::Spawn(std::string("vfx/vfx_") + strip.effect + ".vfx.cache",
                                     carrier->position(), aside, carrier, 1, strip.lasting);
    ASSERT_TRUE(effect);

    Bitmap whole(kWidth * 6, kHeight);
    float now = 0;
    int changed = 0;
    for (std::size_t i = 0; i < strip.moments.size(); ++i) {
        camera->setEnabled(false); // only six pictures are wanted
        // Stops one frame early, because shot() runs the last one; the half frame on top rounds to
        // the nearest frame. For 0.05 s two frames run here and the third is the picture, at 3/60
        // s. For 0.02 s none runs here and the picture is taken at 1/60 s.
        for (; now + 1.5f / 60 < strip.moments[i]; now += 1 / 60.0f) {
            runFrame();
            carrier->setPosition(carrier->position() + strip.travel / 60.0f);
        }
        camera->setEnabled(true);
        const Bitmap shown = shot();
        now += 1 / 60.0f;
        for (int y = 0; y < kHeight; ++y) {
            for (int x = 0; x < kWidth; ++x) {
                const Pixel& pixel = shown.at(x, y);
                whole.at(static_cast<int>(i) * kWidth + x, y) = pixel;
                const Pixel& bare = before.at(x, y);
                // A pixel counts when its three channel differences add up to more than 40, so
                // slight noise does not. The count runs over all six pictures, and the same place
                // can count six times: 300 is a small part of the 614400 pixels compared.
                changed +=
                    std::abs(pixel.r - bare.r) + std::abs(pixel.g - bare.g) + std::abs(pixel.b - bare.b) > 40;
            }
        }
    }
    savePicture(whole, std::string("effect_") + strip.name);
    EXPECT_GT(changed, 300) << "it reads on a bright map";
}

// The name serves both as the test's suffix and in the picture's file name, so it has to be unique
// and made of letters, digits or underscores.
INSTANTIATE_TEST_SUITE_P(
    Effects, EffectStrips,
    testing::Values(
        Strip{"flash", "smg_01_mzflash_3rd", false, {0.02f, 0.05f, 0.08f, 0.12f, 0.2f, 0.35f}, 0.8f, 2.2f},
        Strip{"shell",
              "smg_01_bullets_out_3rd",
              false,
              {0.05f, 0.14f, 0.24f, 0.34f, 0.46f, 0.58f},
              0.66f,
              1.7f},
        Strip{"spark", "bullet_metal", false, {0.02f, 0.06f, 0.12f, 0.2f, 0.3f, 0.42f}, 0.8f, 2.6f},
        Strip{"dust", "bullet_stone", false, {0.03f, 0.1f, 0.2f, 0.32f, 0.46f, 0.62f}, 0.8f, 2.8f},
        Strip{"smoke", "grenade_smoke_cover", false, {0.08f, 0.25f, 0.5f, 0.8f, 1.05f, 1.25f}, 0.4f, 9},
        Strip{"trail", "rpg_smoke_trail", true, {0.2f, 0.34f, 0.48f, 0.62f, 0.76f, 0.9f}, 1, 5, {4, 0, 0}},
        Strip{"blast", "grenade_explosion", false, {0.03f, 0.1f, 0.2f, 0.38f, 0.65f, 1}, 0.1f, 7},
        Strip{"ring", "skill_1_cast_effect", false, {0.05f, 0.15f, 0.28f, 0.42f, 0.6f, 0.8f}, 0.05f, 4.5f},
        Strip{"halo", "halo_defend", true, {0.1f, 0.4f, 0.8f, 1.3f, 1.8f, 2.4f}, 0.05f, 4.5f},
        Strip{"cross", "s_huoli_blue", true, {0.1f, 0.4f, 0.8f, 1.3f, 1.8f, 2.4f}, 0.05f, 4.5f},
        Strip{"drip", "bullet_body", false, {0.03f, 0.08f, 0.15f, 0.25f, 0.38f, 0.55f}, 0.8f, 2.6f},
        Strip{"glow", "s_bow_glow", false, {0.03f, 0.08f, 0.16f, 0.26f, 0.38f, 0.55f}, 0.8f, 2.6f}),
    [](const auto& strip) { return std::string(strip.param.name); });

} // namespace
