/*
 * Counts the render passes, copies and texture bytes of a frame on a simulated phone. A test picks
 * the phone and the number of samples through start, which builds the scene; frame then draws
 * twice and counts the second time, and passesOf turns the count into names that can be compared
 * in order. Quality settings are shared state, changed after start and reset at the end of each
 * test.
 */
#include "engine/display.h"
#include "engine/platform.h"
#include "engine/preload.h"
#include "engine/ui.h"
#include "tests/support/gpu_meter.h"
#include "tests/support/pictures.h"
#include "tests/support/stage.h"

#include <gmock/gmock.h>

#include <string>
#include <vector>

namespace {

using namespace eng;
using testing::ElementsAre;

/// A lit scene with soft smoke, and a canvas over it that a camera of its own draws.
class GpuTraffic : public PictureTest {
protected:
    void start(const gpu::Phone& phone, int samples) {
        // The phone has to exist before the base SetUp. SetUp itself is empty below, because the
        // phone and samples differ from test to test.
        _phone.emplace(phone);
        PictureTest::SetUp();
        quality() = {.antiAliasing = samples};
        stage::sun();
        stage::thing(shapeMesh(Shape::Plane), stage::material("Lumivex/CartoonLit", {0.6f, 0.7f, 0.5f}));
        _box =
            stage::thing(shapeMesh(Shape::Cube), stage::material("Lumivex/CartoonLit", {0.9f, 0.4f, 0.3f}));
        const Ref<Object> smoke = createShape(Shape::Quad);
        smoke->get<MeshRenderer>()->setMaterial(
            stage::material("Lumivex/VfxAdditive", {0.5f, 0.5f, 1, 0.5f}));
        _scene = stage::camera({0, 2, -6}, {});
        _scene->layerMask = ~layerBit(layers::kUi);

        const Ref<Camera> overlay = Object::create("overlay")->add<Camera>();
        overlay->depth = 2;
        // Clearing depth alone keeps the scene's colours under the canvas. The layer masks split
        // the work: the scene camera leaves the UI layer out and this one draws nothing else.
        overlay->clear = Clear::DepthOnly;
        overlay->layerMask = layerBit(layers::kUi);
        overlay->multisampled = false;
        const Ref<Object> screen = Object::create("screen");
        screen->add<Canvas>()->setCamera(overlay);
        Object::create("text", screen)->add<Text>("120", 40);
        // Comes after the text is added, so that the text gets the layer too.
        screen->setLayerInSubtree(layers::kUi);
        quality().shadowDistance = 30;
    }
    void SetUp() override {}
    void TearDown() override {
        PictureTest::TearDown();
        quality() = {};
        _phone.reset();
    }

    /// Of a frame whose textures, meshes and targets are there already.
    static gpu::Traffic frame() {
        runFrame();
        gpu::startCounting();
        runFrame();
        return gpu::stopCounting();
    }

    /// Each pass in order, and whether it loads anything or stores more than its colours.
    static std::vector<std::string> passesOf(const gpu::Traffic& traffic) {
        std::vector<std::string> names;
        for (const gpu::Pass& pass : traffic.passes) {
            const std::int64_t pixels = std::int64_t{pass.width} * pass.height * pass.samples;
            std::string name = !pass.color        ? "shadow map"
                               : pass.samples > 1 ? std::to_string(pass.samples) + " samples"
                                                  : "screen";
            if (pass.loaded > 0) name += ", loaded";
            // Colour takes 4 bytes a sample and a shadow map 2, so anything stored beyond that is
            // taken to be depth. The product is 64 bits wide from its first factor on.
            if (pass.stored > pixels * (pass.color ? 4 : 2)) name += ", depth stored";
            names.push_back(std::move(name));
        }
        return names;
    }

    Ref<Object> _box;
    Ref<Camera> _scene;

private:
    std::optional<gpu::SimulatedPhone> _phone;
};

TEST_F(GpuTraffic, EachTargetIsDrawnInOnePass) {
    start({}, 4);
    // The four-sample picture is copied to the screen by the one blit, which is why the canvas
    // pass has to load.
    const gpu::Traffic traffic = frame();
    // The canvas is drawn over what the copy left on the screen.
    EXPECT_THAT(passesOf(traffic), ElementsAre("shadow map", "shadow map", "4 samples", "screen, loaded"))
        << traffic;
    EXPECT_EQ(traffic.blits, 1);
}

TEST_F(GpuTraffic, WithoutSamplesEverythingIsDrawnOnTheScreen) {
    start({}, 0);
    quality().softParticles = false;
    const gpu::Traffic traffic = frame();
    // Both cameras share the one screen pass here, so nothing is copied or loaded between them.
    EXPECT_THAT(passesOf(traffic), ElementsAre("shadow map", "shadow map", "screen")) << traffic;
    EXPECT_EQ(traffic.blits, 0);
}

TEST_F(GpuTraffic, SamplesStayInTheTileWhereTheDeviceCanResolveThem) {
    start({.inTileResolve = true}, 4);
    const gpu::Traffic traffic = frame();
    EXPECT_THAT(passesOf(traffic), ElementsAre("shadow map", "shadow map", "screen", "screen")) << traffic;
    EXPECT_EQ(traffic.blits, 0);
    // The picture is there, too.
    const Bitmap picture = screenshot();
    EXPECT_GT(stage::at(picture, *_scene, {0, 0.4f, -0.5f}).r, 100);
}

TEST_F(GpuTraffic, AnEmptyShadowMapIsClearedOnce) {
    start({}, 0);
    quality().softParticles = false;
    _box->setActive(false);
    for (MeshRenderer* renderer : findComponents<MeshRenderer>()) renderer->setCastsShadow(false);
    // The counted frame is the second one, so a clear of the shadow maps in the first doesn't show
    // up.
    const gpu::Traffic traffic = frame();
    EXPECT_THAT(passesOf(traffic), ElementsAre("screen")) << traffic;
}

TEST_F(GpuTraffic, HalvedTexturesLeaveTheirLargestLevelOut) {
    start({}, 0);
    quality().mipLimit = 1;
    texturesNeedReload(); // an earlier test's
    const Ref<Texture> texture = Texture::create(Bitmap(256, 256, {255, 0, 0, 255}), true);
    texture->makeFinal();
    const std::int64_t before = gpu::textureBytes();
    uploadToGpu(texture.get());
    // With the 256 level left out, the largest is 128 by 128 at 4 bytes a pixel, or 65536 bytes,
    // and the smaller levels add about a third: 87381 in whole numbers.
    EXPECT_EQ(gpu::textureBytes() - before, 128 * 128 * 4 * 4 / 3);
    EXPECT_FALSE(texturesNeedReload());
    quality().mipLimit = 0;
    EXPECT_TRUE(texturesNeedReload());
    EXPECT_FALSE(texturesNeedReload()) << "asked once";
}

} // namespace
