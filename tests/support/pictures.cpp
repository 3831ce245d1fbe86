/*
 * Starts a platform without a window for each drawing test, saves rendered frames as PNG files and
 * shuts the platform down again. `SetUp` fixes the frame time before the test draws, so animations
 * advance by equal steps. Both frame methods run one whole frame before they read the screen back,
 * but only `picture` goes through the check for an empty drawing.
 */
#include "tests/support/pictures.h"

#include "engine/clock.h"
#include "engine/display.h"
#include "engine/graphics/device.h"
#include "engine/platform.h"
#include "engine/render.h"
#include "engine/scene/frame_hooks.h"
#include "engine/store.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

void stopPlatformOfTest() {
    // Cached textures that only the GPU holds are read back first, or they would be white in the next
    // context.
    eng::detail::pauseGraphics(true);
    eng::stopPlatform();
}

static void write(const eng::Bitmap& picture, const std::string& name) {
    eng::files::createFolders(LUMIVEX_PICTURES);
    const std::string file = std::string(LUMIVEX_PICTURES) + "/" + name + ".png";
    if (!eng::files::write(file, encodePng(picture))) throw std::runtime_error("can't write " + file);
}

void savePicture(const eng::Bitmap& picture, const std::string& name) {
    // No two unequal neighbours means that the whole picture has one colour, as after a mere
    // clear. A single differing pixel is enough to pass.
    if (std::ranges::adjacent_find(picture.pixels, std::not_equal_to()) == picture.pixels.end())
        throw std::runtime_error("nothing was drawn for " + name);
    write(picture, name);
}

void PictureTest::SetUp() {
    eng::StartOptions options;
    options.width = kWidth;
    options.height = kHeight;
    options.offscreen = true;
    options.dataFolder = _data.path();
    options.packageFolder = LUMIVEX_PACKAGE;
    eng::startPlatform(options);
    eng::clocks::fixFrameTime(1 / 60.0f);
    eng::environment() = {};
}

void PictureTest::TearDown() {
    eng::clearScene();
    stopPlatformOfTest();
}

eng::Bitmap PictureTest::frame(const std::string& name) {
    eng::runFrame();
    eng::Bitmap picture = eng::gfx::readScreen();
    write(picture, name);
    return picture;
}

void PictureTest::picture(const std::string& name) {
    eng::runFrame();
    savePicture(eng::gfx::readScreen(), name);
}

void PictureTest::setSize(int width, int height) { eng::setResolution(width, height, false); }
