/*
 * Brings the renderer up and down and moves the finished screen surface to the window or into a
 * bitmap. The device starts first and stops last, and the `drawCameras` hook is set only while
 * everything that it needs is running.
 */
#include "engine/graphics/device.h"
#include "engine/graphics/painter.h"
#include "engine/graphics/programs.h"
#include "engine/graphics/texture_device.h"
#include "engine/scene/frame_hooks.h"

namespace eng {

void detail::installGraphics() {
    gfx::startDevice();
    gfx::startPrograms();
    gfx::startPainter();
    frameHooks().drawCameras = &gfx::drawCameras;
}

void detail::removeGraphics() {
    // Cleared first, so that no frame can call into a painter that has stopped.
    frameHooks().drawCameras = nullptr;
    gfx::stopPainter();
    gfx::stopPrograms();
    gfx::dropScreenSurface();
    gfx::stopDevice();
}

namespace gfx {

void copyScreenToWindow(int windowWidth, int windowHeight) {
    if (!ready()) return;
    const GLuint bitmap = screenSurface().texture();
    const Program* program = screenProgram(ScreenProgram::Copy);
    if (!program) return;
    bindSurface(nullptr);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, windowWidth, windowHeight);
    setState({});
    program->use();
    bindTextureName(0, GL_TEXTURE_2D, bitmap);
    drawFullScreen();
}

Bitmap readScreen() {
    if (!ready()) return {};
    Surface& screen = screenSurface();
    Bitmap bitmap = readSurface(screen, 0, 0, screen.settings().width, screen.settings().height);
    // Blending may leave other alpha values on the screen; the returned picture is opaque
    // throughout.
    for (Pixel& pixel : bitmap.pixels) pixel.a = 255;
    return bitmap;
}

} // namespace gfx
} // namespace eng
