/*
 * Stands in for OpenGL ES and EGL functions and keeps a shadow of the state that decides memory
 * traffic: images, attachments and bindings. A replaced function hands the call on through NEXT,
 * unless the simulated phone answers or skips it, and reports to the one Meter. The Meter groups
 * clears and draws into passes and charges them with loads and stores. This shadow is kept up even
 * while nothing is counted, because what a pass must load depends on earlier passes. Counting
 * decides only whether the results reach Traffic, which stopCounting hands out.
 */
#include "tests/support/gpu_meter.h"

#include <fmt/format.h>

#include <EGL/egl.h>
#include <GLES3/gl3.h>
#include <dlfcn.h>

#include <algorithm>
#include <numeric>
#include <ostream>
#include <string_view>
#include <unordered_map>

namespace gpu {
namespace {

/// A texture or a renderbuffer.
struct Image {
    GLenum format = 0;
    int width = 0, height = 0, samples = 1;
    std::int64_t allBytes = 0;       ///< with its layers and mipmaps
    // Holds one bit per layer, so a layer index must stay below 32. Assigning a new Image clears
    // it, since fresh storage has no contents to load.
    std::uint32_t definedLayers = 0; ///< whose contents a pass would have to load

    // The first factor is 64 bits wide, which makes the whole product so. At 1280 x 720 with 4
    // samples of 4 bytes this gives 14,745,600 bytes for one layer, without mipmaps.
    std::int64_t layerBytes() const { return std::int64_t{width} * height * samples * pixelBytes(); }
    int pixelBytes() const {
        switch (format) {
        case GL_RGBA32F:
            return 16;
        case GL_RGBA16F:
            return 8;
        case GL_DEPTH_COMPONENT16:
            return 2;
        case GL_R8:
            return 1;
        // Formats not listed above count as 4 bytes, among them the usual 8-bit RGBA. A larger or
        // smaller format needs a case of its own, or its traffic is miscounted.
        default:
            return 4;
        }
    }
};

struct Attachment {
    bool texture = false;
    GLuint name = 0;
    std::uint32_t layer = 1; ///< its bit
    bool written = false;    ///< in the present pass
};

struct Framebuffer {
    Attachment color, depth;
};

struct Meter {
    Phone phone;
    bool simulated = false;

    std::unordered_map<GLuint, Image> textures, renderbuffers;
    std::unordered_map<GLuint, Framebuffer> framebuffers;
    std::unordered_map<GLuint, GLuint> boundTextures; ///< by unit
    GLuint unit = 0, renderbuffer = 0, drawn = 0, read = 0;

    bool counting = false, passOpen = false;
    GLuint passFramebuffer = 0;
    Pass pass;
    Traffic traffic;

    // Gives null for name 0, which means that nothing is attached, and for an image that was
    // deleted while still attached. The default framebuffer has no recorded attachments, so its
    // passes load and store nothing.
    Image* imageOf(const Attachment& attachment) {
        auto& images = attachment.texture ? textures : renderbuffers;
        const auto found = images.find(attachment.name);
        return attachment.name && found != images.end() ? &found->second : nullptr;
    }
    Image& boundTexture() { return textures[boundTextures[unit]]; }

    // Settles the stores of the open pass; without an open pass it does nothing. Written layers
    // become defined here, so a later pass that draws over them without a clear has to load them.
    void endPass() {
        if (!passOpen) return;
        passOpen = false;
        Framebuffer& target = framebuffers[passFramebuffer];
        for (Attachment* attachment : {&target.color, &target.depth}) {
            Image* image = imageOf(*attachment);
            if (!image || !attachment->written) continue;
            image->definedLayers |= attachment->layer;
            pass.stored += image->layerBytes();
        }
        // A pass is recorded as it ends, so one still open when counting stops must be ended
        // first.
        if (counting) traffic.passes.push_back(pass);
    }

    // Carries on the open pass if it belongs to the framebuffer now bound for drawing, so
    // consecutive draws to one target cost a single load and store.
    Framebuffer& beginPass() {
        // This reference outlives the insertion that endPass may make, because an unordered_map
        // keeps its elements in place when it grows.
        Framebuffer& target = framebuffers[drawn];
        if (passOpen && passFramebuffer == drawn) return target;
        endPass();
        passOpen = true;
        passFramebuffer = drawn;
        pass = {};
        target.color.written = target.depth.written = false;
        const Image *color = imageOf(target.color), *depth = imageOf(target.depth);
        // The color image gives the size, and the depth image does so only in a pass without
        // color. With neither, the pass stays at 0 x 0.
        if (const Image* any = color ? color : depth) {
            pass.width = any->width;
            pass.height = any->height;
            pass.samples = any->samples;
            pass.color = color != nullptr;
        }
        return target;
    }

    // Charges the load on the first write of a pass only. For example, two passes draw to a fresh
    // 1600 x 720 image of 4 bytes per pixel: the first loads nothing and stores 4,608,000 bytes,
    // the second loads these and stores as many again.
    void write(Attachment& attachment) {
        const Image* image = imageOf(attachment);
        if (!image || attachment.written) return;
        if (image->definedLayers & attachment.layer) pass.loaded += image->layerBytes();
        attachment.written = true;
    }

    void clear(GLbitfield parts) {
        Framebuffer& target = beginPass();
        for (Attachment* attachment : {&target.color, &target.depth}) {
            const GLbitfield part = attachment == &target.color ? GL_COLOR_BUFFER_BIT : GL_DEPTH_BUFFER_BIT;
            // Marking the attachment as written without a load is what makes a clear cheap: the
            // draws that follow find it written and skip the load, while endPass still charges the
            // store.
            if (parts & part) attachment->written = true;
        }
    }

    void invalidate(GLuint framebuffer, const GLenum* parts, GLsizei count) {
        Framebuffer& target = framebuffers[framebuffer];
        for (GLsizei i = 0; i < count; ++i) {
            Attachment& attachment = parts[i] == GL_COLOR_ATTACHMENT0 ? target.color : target.depth;
            // Without its bit the layer is not loaded by the next pass. Resetting the written mark
            // as well spares the open pass the store, as for a depth buffer that nobody reads
            // later.
            if (Image* image = imageOf(attachment)) image->definedLayers &= ~attachment.layer;
            if (passOpen && passFramebuffer == framebuffer) attachment.written = false;
        }
    }

    void draw() {
        Framebuffer& target = beginPass();
        // A draw counts as writing both attachments, whatever the depth and color masks are.
        write(target.color);
        write(target.depth);
        ++pass.draws;
        if (counting) ++traffic.drawCalls;
    }

    void copy(GLbitfield part) {
        // The pass must end before the images are looked at, because its results have to be in
        // memory for the copy to read them.
        endPass();
        Framebuffer &from = framebuffers[read], &to = framebuffers[drawn];
        const bool color = (part & GL_COLOR_BUFFER_BIT) != 0;
        Attachment& target = color ? to.color : to.depth;
        const Image* source = imageOf(color ? from.color : from.depth);
        Image* result = imageOf(target);
        // The copy gives the target contents, so a pass that draws there next without clearing
        // pays a load.
        if (result) result->definedLayers |= target.layer;
        if (!counting) return;
        ++traffic.blits;
        // Charges the full layer on both sides, not the blitted rectangle. A copy between two
        // single-sampled 1280 x 720 images of 4 bytes per pixel adds 2 x 3,686,400 bytes.
        traffic.copied += (source ? source->layerBytes() : 0) + (result ? result->layerBytes() : 0);
    }

    void attach(GLenum where, const Attachment& attachment) {
        Framebuffer& target = framebuffers[drawn];
        (where == GL_COLOR_ATTACHMENT0 ? target.color : target.depth) = attachment;
    }

    void upload(std::int64_t bytes, const void* data) {
        // Null data only reserves storage, so nothing is uploaded.
        if (counting && data) traffic.uploaded += bytes;
    }
};

Meter& meter() {
    // Never freed, so GL calls made while static objects are being destroyed still find it.
    static Meter& the = *new Meter;
    return the;
}

// The view covers a whole literal, so its data() ends with a zero, as callers of glGetStringi
// expect.
constexpr std::string_view kInTileResolve = "GL_EXT_multisampled_render_to_texture";

/// A phone resolves the samples as it writes a tile to memory, so they never take any. Here there are none.
void GL_APIENTRY AttachInTile(GLenum target, GLenum where, GLenum kind, GLuint texture, GLint level,
                              GLsizei) {
    // Goes through the replacement in this program, which records the attachment with the
    // texture's own single sample.
    glFramebufferTexture2D(target, where, kind, texture, level);
}
void GL_APIENTRY StoreInTile(GLenum target, GLsizei, GLenum format, GLsizei width, GLsizei height) {
    // The replacement turns 0 samples into 1, so the memory charged is that of the resolved image.
    glRenderbufferStorageMultisample(target, 0, format, width, height);
}

} // namespace

SimulatedPhone::SimulatedPhone(const Phone& phone) {
    meter().phone = phone;
    meter().simulated = true;
}
/// The next graphics context gives the same names to other images.
SimulatedPhone::~SimulatedPhone() { meter() = {}; }

std::int64_t Traffic::moved() const {
    // The sum starts from the 64-bit count of copied bytes, so it can't overflow an int. Uploads
    // are not part of it.
    return std::accumulate(passes.begin(), passes.end(), copied, [](std::int64_t sum, const Pass& pass) {
        return sum + pass.loaded + pass.stored;
    });
}

std::ostream& operator<<(std::ostream& out, const Traffic& traffic) {
    const auto megabytes = [](std::int64_t bytes) { return static_cast<double>(bytes) / 1e6; };
    for (const Pass& pass : traffic.passes) {
        // The three alternatives are ten characters wide for one-digit sample counts, which keeps
        // the columns in line.
        out << fmt::format("pass {:4} x {:<4} {} {:3} draws, loads {:5.1f} MB, stores {:5.1f} MB\n",
                           pass.width, pass.height,
                           !pass.color        ? "depth only"
                           : pass.samples > 1 ? fmt::format("{} samples ", pass.samples)
                                              : "          ",
                           pass.draws, megabytes(pass.loaded), megabytes(pass.stored));
    }
    return out << fmt::format("{} blits of {:.1f} MB, {} draw calls, {:.2f} MB uploaded, {:.1f} MB moved\n",
                              traffic.blits, megabytes(traffic.copied), traffic.drawCalls,
                              megabytes(traffic.uploaded), megabytes(traffic.moved()));
}

void startCounting() {
    // Ends the pass that is open before the counter is reset, so its draws and bytes don't leak
    // into the new count.
    meter().endPass();
    meter().traffic = {};
    meter().counting = true;
}

Traffic stopCounting() {
    // Has to run while counting is still on, or the last pass would be missing from the result.
    meter().endPass();
    meter().counting = false;
    return std::move(meter().traffic);
}

std::int64_t textureBytes() {
    std::int64_t sum = 0;
    for (const auto& [name, image] : meter().textures) sum += image.allBytes;
    return sum;
}

} // namespace gpu

// The functions below have the names and signatures of the library's own.
// NOLINTBEGIN(readability-inconsistent-declaration-parameter-name)
#define NEXT(function)                                                                                       \
    static const auto next = reinterpret_cast<decltype(&function)>(dlsym(RTLD_NEXT, #function))

using gpu::meter;

extern "C" {

const GLubyte* glGetString(GLenum name) {
    // Finds the library's function behind this one and keeps it for later calls. Calling
    // glGetString by name here would recurse.
    NEXT(glGetString);
    if (name == GL_RENDERER && meter().simulated) return reinterpret_cast<const GLubyte*>("Simulated phone");
    return next(name);
}

void glGetIntegerv(GLenum name, GLint* value) {
    NEXT(glGetIntegerv);
    next(name, value);
    if (name == GL_NUM_EXTENSIONS && meter().phone.inTileResolve) ++*value;
}

const GLubyte* glGetStringi(GLenum name, GLuint index) {
    NEXT(glGetStringi);
    GLint count = 0;
    // Asks the replacement above, whose count includes the added extension. If the driver has 30,
    // this gives 31, and index 30 is answered here while 0 to 29 go to the driver.
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    if (name == GL_EXTENSIONS && meter().phone.inTileResolve && index + 1 == static_cast<GLuint>(count))
        return reinterpret_cast<const GLubyte*>(gpu::kInTileResolve.data());
    return next(name, index);
}

__eglMustCastToProperFunctionPointerType eglGetProcAddress(const char* name) {
    NEXT(eglGetProcAddress);
    using Function = __eglMustCastToProperFunctionPointerType;
    if (meter().phone.inTileResolve) {
        // Comparing with a string_view compares characters; two plain pointers would compare
        // addresses.
        if (name == std::string_view("glFramebufferTexture2DMultisampleEXT"))
            return reinterpret_cast<Function>(gpu::AttachInTile);
        if (name == std::string_view("glRenderbufferStorageMultisampleEXT"))
            return reinterpret_cast<Function>(gpu::StoreInTile);
    }
    return next(name);
}

void glBindFramebuffer(GLenum target, GLuint framebuffer) {
    NEXT(glBindFramebuffer);
    next(target, framebuffer);
    // GL_FRAMEBUFFER sets both bindings. Binding ends no pass by itself: going to another
    // framebuffer and back without drawing there continues the same pass.
    if (target != GL_READ_FRAMEBUFFER) meter().drawn = framebuffer;
    if (target != GL_DRAW_FRAMEBUFFER) meter().read = framebuffer;
}

void glFramebufferTexture2D(GLenum target, GLenum where, GLenum kind, GLuint texture, GLint level) {
    NEXT(glFramebufferTexture2D);
    next(target, where, kind, texture, level);
    meter().attach(where, {.texture = true, .name = texture});
}

void glFramebufferTextureLayer(GLenum target, GLenum where, GLuint texture, GLint level, GLint layer) {
    NEXT(glFramebufferTextureLayer);
    next(target, where, texture, level, layer);
    meter().attach(where, {.texture = true, .name = texture, .layer = 1u << layer});
}

void glFramebufferRenderbuffer(GLenum target, GLenum where, GLenum kind, GLuint renderbuffer) {
    NEXT(glFramebufferRenderbuffer);
    next(target, where, kind, renderbuffer);
    meter().attach(where, {.name = renderbuffer});
}

void glDeleteFramebuffers(GLsizei count, const GLuint* names) {
    NEXT(glDeleteFramebuffers);
    // Must come before the erase: endPass looks the framebuffer up by name and would find an empty
    // one, which loses the stores of its last pass.
    meter().endPass();
    next(count, names);
    for (GLsizei i = 0; i < count; ++i) meter().framebuffers.erase(names[i]);
}

void glBindRenderbuffer(GLenum target, GLuint renderbuffer) {
    NEXT(glBindRenderbuffer);
    next(target, renderbuffer);
    meter().renderbuffer = renderbuffer;
}

void glRenderbufferStorageMultisample(GLenum target, GLsizei samples, GLenum format, GLsizei width,
                                      GLsizei height) {
    NEXT(glRenderbufferStorageMultisample);
    next(target, samples, format, width, height);
    meter().renderbuffers[meter().renderbuffer] = {format, width, height, std::max(samples, 1)};
}

void glDeleteRenderbuffers(GLsizei count, const GLuint* names) {
    NEXT(glDeleteRenderbuffers);
    next(count, names);
    // The driver may hand the name out again, and the new image must not inherit size or defined
    // contents.
    for (GLsizei i = 0; i < count; ++i) meter().renderbuffers.erase(names[i]);
}

void glInvalidateFramebuffer(GLenum target, GLsizei count, const GLenum* parts) {
    NEXT(glInvalidateFramebuffer);
    next(target, count, parts);
    meter().invalidate(target == GL_READ_FRAMEBUFFER ? meter().read : meter().drawn, parts, count);
}

void glClear(GLbitfield parts) {
    NEXT(glClear);
    // The work may be skipped but is still reported, so the counts are the same with and without
    // rasterizing.
    if (meter().phone.draws) next(parts);
    meter().clear(parts);
}

void glBlitFramebuffer(GLint x0, GLint y0, GLint x1, GLint y1, GLint toX0, GLint toY0, GLint toX1, GLint toY1,
                       GLbitfield parts, GLenum filter) {
    NEXT(glBlitFramebuffer);
    if (meter().phone.draws) next(x0, y0, x1, y1, toX0, toY0, toX1, toY1, parts, filter);
    meter().copy(parts);
}

void glReadPixels(GLint x, GLint y, GLsizei width, GLsizei height, GLenum format, GLenum type, void* pixels) {
    NEXT(glReadPixels);
    // Reading needs the finished pixels in memory, so the pass is charged with its stores first.
    meter().endPass();
    next(x, y, width, height, format, type, pixels);
}

void glDrawArrays(GLenum mode, GLint first, GLsizei count) {
    NEXT(glDrawArrays);
    if (meter().phone.draws) next(mode, first, count);
    meter().draw();
}

void glDrawElements(GLenum mode, GLsizei count, GLenum type, const void* indices) {
    NEXT(glDrawElements);
    if (meter().phone.draws) next(mode, count, type, indices);
    meter().draw();
}

void glDrawElementsInstanced(GLenum mode, GLsizei count, GLenum type, const void* indices,
                             GLsizei instances) {
    NEXT(glDrawElementsInstanced);
    if (meter().phone.draws) next(mode, count, type, indices, instances);
    meter().draw();
}

void glActiveTexture(GLenum unit) {
    NEXT(glActiveTexture);
    next(unit);
    meter().unit = unit;
}

void glBindTexture(GLenum target, GLuint texture) {
    NEXT(glBindTexture);
    next(target, texture);
    meter().boundTextures[meter().unit] = texture;
}

void glTexImage2D(GLenum target, GLint level, GLint format, GLsizei width, GLsizei height, GLint border,
                  GLenum pixelFormat, GLenum type, const void* pixels) {
    NEXT(glTexImage2D);
    next(target, level, format, width, height, border, pixelFormat, type, pixels);
    gpu::Image& image = meter().boundTexture();
    // Level 0 starts the record afresh and later levels add to it, so it must be specified first.
    // A 4 x 4 image of 4 bytes per pixel with two mipmaps adds up to 64 + 16 + 4 = 84 bytes, and
    // specifying it again doesn't count it twice.
    if (level == 0) image = {static_cast<GLenum>(format), width, height};
    // The internal format sets the size, not the layout of the caller's pixels.
    const std::int64_t bytes = std::int64_t{width} * height * image.pixelBytes();
    image.allBytes += bytes;
    meter().upload(bytes, pixels);
}

void glTexImage3D(GLenum target, GLint level, GLint format, GLsizei width, GLsizei height, GLsizei depth,
                  GLint border, GLenum pixelFormat, GLenum type, const void* pixels) {
    NEXT(glTexImage3D);
    next(target, level, format, width, height, depth, border, pixelFormat, type, pixels);
    gpu::Image& image = meter().boundTexture();
    // The image keeps the size of one layer, as a pass touches one at a time; the depth enters
    // only the total below.
    if (level == 0) image = {static_cast<GLenum>(format), width, height};
    const std::int64_t bytes = std::int64_t{width} * height * depth * image.pixelBytes();
    image.allBytes += bytes;
    meter().upload(bytes, pixels);
}

void glTexSubImage2D(GLenum target, GLint level, GLint x, GLint y, GLsizei width, GLsizei height,
                     GLenum pixelFormat, GLenum type, const void* pixels) {
    NEXT(glTexSubImage2D);
    next(target, level, x, y, width, height, pixelFormat, type, pixels);
    meter().upload(std::int64_t{width} * height * meter().boundTexture().pixelBytes(), pixels);
}

void glGenerateMipmap(GLenum target) {
    NEXT(glGenerateMipmap);
    next(target);
    gpu::Image& image = meter().boundTexture();
    // The levels shrink to a quarter each, and 1 + 1/4 + 1/16 and so on approaches 4/3. The total
    // is replaced, not increased, so generating the mipmaps again after each change is harmless.
    image.allBytes = image.layerBytes() * 4 / 3;
}

void glDeleteTextures(GLsizei count, const GLuint* names) {
    NEXT(glDeleteTextures);
    next(count, names);
    for (GLsizei i = 0; i < count; ++i) meter().textures.erase(names[i]);
}

void glBufferData(GLenum target, GLsizeiptr size, const void* data, GLenum usage) {
    NEXT(glBufferData);
    next(target, size, data, usage);
    meter().upload(size, data);
}

void glBufferSubData(GLenum target, GLintptr offset, GLsizeiptr size, const void* data) {
    NEXT(glBufferSubData);
    next(target, offset, size, data);
    meter().upload(size, data);
}

} // extern "C"
// NOLINTEND(readability-inconsistent-declaration-parameter-name)
