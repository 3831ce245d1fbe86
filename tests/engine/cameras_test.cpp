/*
 * Renders small scenes and judges the engine's cameras by the colours of a few pixels. The fixture
 * supplies flat coloured quads and a camera at z -3 that looks towards positive z; a test adds
 * lights, targets or image effects and then takes a picture. World points are looked up in the
 * picture through a camera, so that camera must be the one whose view is being checked. Where
 * lighting or bloom is involved, two readings are compared instead of expecting exact colours.
 */
#include "tests/support/pictures.h"
#include "tests/support/stage.h"

#include "engine/display.h"

namespace {

using namespace eng;
using stage::at;
using stage::near;

constexpr Pixel kRed{255, 0, 0, 255}, kGreen{0, 255, 0, 255}, kBlack{0, 0, 0, 255};

class Cameras : public PictureTest {
protected:
    static Ref<Object> pane(const Color& color, const glm::vec3& place, int layer = 0,
                            const char* shader = "Lumivex/UnlitColor") {
        const Ref<Object> object =
            stage::thing(shapeMesh(Shape::Quad), stage::material(shader, color), place);
        object->setLayer(layer);
        return object;
    }
    static Ref<Camera> plain(float depth, std::uint32_t mask, Clear clear = Clear::Color) {
        const Ref<Camera> camera = stage::camera({0, 0, -3}, {});
        camera->depth = depth;
        camera->layerMask = mask;
        camera->clear = clear;
        camera->background = {0, 0, 0, 1};
        return camera;
    }
};

TEST_F(Cameras, DrawByDepthAndLayer) {
    pane({1, 0, 0}, {-0.4f, 0, 0}, layers::kBackdrop);
    pane({0, 1, 0}, {0.4f, 0, 1}); // farther away, but its camera comes later
    // The backdrop camera's depth of -2 puts it first. The hero camera then clears depth but not
    // colour, so at x 0.05, where both panes lie, the green one wins although the red one is
    // nearer.
    const Ref<Camera> hero = plain(0, ~layerBit(layers::kBackdrop), Clear::DepthOnly),
                      backdrop = plain(-2, layerBit(layers::kBackdrop));
    Bitmap seen = frame("cameras");
    EXPECT_TRUE(near(at(seen, *hero, {-0.8f, 0, 0}), kRed)) << "depth only keeps the lower camera's picture";
    EXPECT_TRUE(near(at(seen, *hero, {0.05f, 0, 0}), kGreen));
    // With the backdrop camera off, no enabled camera clears the colour, so the pixel must come
    // out black rather than keep red from the previous frame.
    backdrop->setEnabled(false);
    seen = frame("cameras_window_is_black");
    EXPECT_TRUE(near(at(seen, *hero, {-0.8f, 0, 0}), kBlack));
}

TEST_F(Cameras, LightsReachTheirLayersOnly) {
    const Ref<Light> light = stage::sun({0, 0, 0});
    light->layerMask = layerBit(0);
    const Ref<Camera> eye = plain(0, kAllLayers);
    pane({1, 1, 1}, {-0.6f, 0, 0}, 0, "Lumivex/CartoonLit");
    pane({1, 1, 1}, {0.6f, 0, 0}, 3, "Lumivex/CartoonLit");
    const Bitmap seen = frame("light_layers");
    EXPECT_GT(stage::brightness(at(seen, *eye, {-0.6f, 0, 0})),
              stage::brightness(at(seen, *eye, {0.6f, 0, 0})) + 40);
}

TEST_F(Cameras, FurtherLightsAreNeverDropped) {
    const Ref<Camera> eye = plain(0, kAllLayers);
    stage::thing(shapeMesh(Shape::Plane), stage::material("Lumivex/CartoonLit", {1, 1, 1}), {0, 0, 1},
                 {0.3f, 1, 0.3f})
        ->setRotation(euler(-90, 0, 0));
    const Ref<Object> lamp = Object::create("lamp");
    const Ref<Light> light = lamp->add<Light>();
    light->kind = LightKind::Point;
    light->color = {0, 1, 0};
    light->range = 4;
    const int pixelLights = quality().pixelLights;
    // With 0 pixel lights allowed the lamp still has to reach the surface, so both settings must
    // show the same kind of gain: more green, while red stays within 4 levels because the lamp is
    // pure green.
    for (const int count : {4, 0}) {
        quality().pixelLights = count;
        light->intensity = 1;
        const Pixel with = at(frame("point_light_" + std::to_string(count)), *eye, {0.2f, 0.2f, 1});
        light->intensity = 0;
        const Pixel without = at(frame("point_light_off"), *eye, {0.2f, 0.2f, 1});
        EXPECT_GT(with.g, without.g + 20) << count;
        EXPECT_NEAR(with.r, without.r, 4) << count;
    }
    quality().pixelLights = pixelLights;
}

TEST_F(Cameras, TargetsKeepATransparentBackground) {
    const Ref<Camera> eye = plain(0, kAllLayers);
    eye->background = {0, 0, 0, 0};
    eye->setEnabled(false);
    Bitmap holes(4, 4, {0, 0, 255, 0}); // an opaque surface covers whatever its texture's alpha says
    const Ref<Texture> picture = Texture::create(holes);
    stage::thing(shapeMesh(Shape::Quad), stage::material("Lumivex/CartoonLit", {}, picture), {-1, 0.6f, 0});
    pane({1, 0, 0, 0.5f}, {1, 0.6f, 0});
    pane({1, 1, 0, 1}, {-1, -0.6f, 0}, 0, "Lumivex/VfxAdditive");
    stage::sun({0, 0, 0});
    for (const int samples : {1, 4}) {
        const Ref<RenderTarget> target =
            RenderTarget::create({.width = 128, .height = 96, .samples = samples});
        eye->setTarget(target);
        eye->render();
        const Bitmap seen = target->read();
        savePicture(seen, "target_" + std::to_string(samples));
        ASSERT_EQ(seen.width, 128);
        EXPECT_EQ(at(seen, *eye, {}).a, 0);
        EXPECT_EQ(at(seen, *eye, {-1, 0.6f, 0}).a, 255);
        EXPECT_GT(at(seen, *eye, {-1, 0.6f, 0}).b, 100);
        // Half opaque red over an empty background keeps its full 255, with alpha 0.5 * 255, about
        // 128; premultiplied colour would read 128 in red as well.
        EXPECT_TRUE(near(at(seen, *eye, {1, 0.6f, 0}), {255, 0, 0, 128})) << "straight alpha";
        EXPECT_EQ(at(seen, *eye, {-1, -0.6f, 0}).a, 0) << "what glows covers nothing";
        EXPECT_EQ(target->read({0, 0, 10, 5}).height, 5);
        eye->setTarget(nullptr);
    }
}

TEST_F(Cameras, TargetsCanBeSampledByOtherCameras) {
    // The smaller depth makes the target's camera run before the one that samples it in the same
    // frame. The quad is not on layer 3, so the target holds just the background colour.
    const Ref<Camera> small = plain(-1, layerBit(3)), eye = plain(0, layerBit(0));
    const Ref<RenderTarget> target = RenderTarget::create({.width = 64, .height = 64});
    small->setTarget(target);
    small->background = {0, 1, 0, 1};
    stage::thing(shapeMesh(Shape::Quad), stage::material("Lumivex/UnlitTexture", {}, target));
    EXPECT_TRUE(near(at(frame("target_as_texture"), *eye, {}), kGreen));
    // The material keeps the same target object, so resizing must not leave it bound to the old
    // image; the new background colour tells the two apart.
    target->resize(32, 16);
    small->background = {1, 0, 0, 1};
    EXPECT_TRUE(near(at(frame("target_as_texture"), *eye, {}), kRed));
    EXPECT_EQ(target->read().width, 32);
}

/// Copies the image through a material, or leaves it alone.
struct Tint : Component {
    Ref<Material> material;
    int calls = 0;
    bool hasImageEffect() const override { return true; }
    void imageEffect(RenderTarget& source, RenderTarget* destination) override {
        ++calls;
        if (material) blit(&source, destination, material);
    }
};

TEST_F(Cameras, ImageEffectsFollowEachOther) {
    const Ref<Camera> eye = plain(0, kAllLayers);
    eye->background = {1, 1, 1, 1};
    // The idle effects sit on both sides of the tinting one, so the picture has to pass through
    // unchanged before and after it: white times 1, 0.5, 0 gives 255, 128, 0.
    const Ref<Tint> idle = eye->object().add<Tint>(), tint = eye->object().add<Tint>(),
                    last = eye->object().add<Tint>();
    tint->material = stage::material("Lumivex/UnlitTexture", {1, 0.5f, 0});
    EXPECT_TRUE(near(frame("image_effects").at(50, 50), {255, 128, 0, 255}))
        << "an unwritten one gets the source";
    EXPECT_EQ(idle->calls + tint->calls + last->calls, 3);
}

TEST_F(Cameras, PostProcessingAddsBloomAndVibrance) {
    const Ref<Camera> eye = plain(0, kAllLayers);
    // All three channels stay below the bloom threshold of 0.7, so the glow has to come from the
    // white pane. Red is the weakest channel, the one that more vibrance pushes down.
    eye->background = {0.30f, 0.34f, 0.42f, 1};
    pane({1, 1, 1}, {});
    const Ref<Material> post = Material::create("Lumivex/UltraPostProcess");
    post->setNumber("_BloomThreshold", 0.7f);
    post->setNumber("_BloomIntensity", 0.9f);
    post->setNumber("_PostVibrance", 1.5f);
    struct Post : Component {
        Ref<Material> material;
        bool hasImageEffect() const override { return true; }
        void imageEffect(RenderTarget& source, RenderTarget* destination) override {
            const Ref<RenderTarget> bloom =
                RenderTarget::temporary({.width = 160, .height = 90, .depthBits = 0});
            // Pass 0 fills the small target that pass 1 reads as _BloomTex, so the order is fixed,
            // and the release has to wait until the second blit is done with it.
            blit(&source, bloom, material, 0);
            material->setTexture("_BloomTex", bloom);
            blit(&source, destination, material, 1);
            RenderTarget::release(bloom);
        }
    };
    const Bitmap without = frame("post_off");
    eye->object().add<Post>()->material = post;
    const Bitmap with = frame("post_on");
    const glm::vec3 beside{0.56f, 0, 0}, far{2, 1, 0};
    EXPECT_GT(at(with, *eye, beside).r, at(without, *eye, beside).r + 8) << "light spills over the edge";
    EXPECT_LT(at(with, *eye, far).r, at(without, *eye, far).r) << "colours grow apart";
    post->setNumber("_SunVisibility", 1);
    // Fractions of the picture from the lower left: 0.1 and 0.9 of 640 by 360 is pixel 64, 324,
    // close to the 70, 320 sampled below.
    post->setVector("_SunScreenPos", {0.1f, 0.9f, 0, 0});
    const Bitmap glow = frame("post_sun");
    EXPECT_GT(glow.at(70, 320).r, with.at(70, 320).r + 20);
}

TEST_F(Cameras, TemporaryTargetsAreReusedUntilTheyAreIdle) {
    const RenderTarget::Settings settings{.width = 160, .height = 90, .samples = 4};
    const Ref<RenderTarget> first = RenderTarget::temporary(settings);
    for (int i = 0; i < 40; ++i) {
        RenderTarget::release(first);
        runFrame();
        // Taking the target again restarts its idle time, so 40 frames spread over the loop do not
        // retire it, whereas 40 in a row after the last release do.
        ASSERT_EQ(RenderTarget::temporary(settings), first);
    }
    RenderTarget::release(first);
    for (int i = 0; i < 40; ++i) runFrame();
    const Ref<RenderTarget> second = RenderTarget::temporary(settings);
    EXPECT_NE(second, first);
    RenderTarget::release(second);
}

TEST_F(Cameras, ScreenPointsAndOwnProjection) {
    const Ref<Camera> eye = plain(0, kAllLayers);
    pane({0, 1, 0}, {0, 0, 0});
    glm::mat4 moved = eye->projection();
    // Column 2, row 0 scales view z into clip x, and w is minus z, so a point on the axis lands at
    // minus this value: -0.5, which is (-0.5 + 1) / 2 = 0.25 of the width.
    moved[2][0] = 1 - 2 * 0.25f; // the axis at a quarter of the width
    eye->setProjection(moved);
    EXPECT_NEAR(eye->worldToViewport({}).x, 0.25f, 1e-5f);
    EXPECT_TRUE(near(frame("own_projection").at(kWidth / 4, kHeight / 2), kGreen));
    const glm::vec3 place{0.7f, -0.2f, 2};
    EXPECT_LT(glm::distance(eye->screenToWorld(eye->worldToScreen(place)), place), 1e-3f);
    const Ray ray = eye->screenRay(glm::vec2(eye->worldToScreen(place)));
    // The cross product of two unit vectors is as long as the sine of their angle, so a length
    // near zero means that the ray runs along the line through the place.
    EXPECT_LT(glm::length(glm::cross(glm::normalize(place - ray.origin), ray.direction)), 1e-3f);
    eye->resetProjection();
    EXPECT_NEAR(eye->worldToViewport({}).x, 0.5f, 1e-5f);
}

} // namespace
