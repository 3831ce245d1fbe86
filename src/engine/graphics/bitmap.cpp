/*
 * Decodes PNG and JPEG files into bitmaps and encodes bitmaps as PNG, with large pixel buffers
 * recycled between bitmaps. decodeBitmap picks the decoder by the first bytes of the data, and a
 * failure in either decoder yields an empty bitmap. Rows are stored bottom first, so decoding and
 * encoding both flip them. A Bitmap asks the shared pool for its pixels on construction and offers
 * them back on destruction, under the pool's mutex. The pool is emptied after enough frames
 * without a request for a pooled size.
 */
#include "engine/texture.h"

#include "engine/log.h"
#include "engine/scene/frame_hooks.h"

#include <png.h>
#include <turbojpeg.h>

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <deque>
#include <mutex>
#include <utility>

namespace eng {
namespace {

constexpr int kMaxSide = 4096;

/// The last few large pixel buffers. The C library gives such blocks back to the system when they are freed,
/// and a skin that is composed of several images would pay for the same page faults again and again.
class SpareBuffers {
public:
    /// A buffer of this size with arbitrary contents, or an empty one.
    std::vector<Pixel> take(std::size_t pixels) {
        if (!isPooled(pixels)) return {};
        const std::scoped_lock lock(_mutex);
        // A request counts as use even when nothing fits, so creating bitmaps of pooled sizes
        // keeps the pool alive.
        _idleFrames = 0;
        // Only an exact size match is reused, so the caller never has to resize a recycled buffer.
        const auto found = std::ranges::find(_buffers, pixels, &std::vector<Pixel>::size);
        if (found == _buffers.end()) return {};
        std::vector<Pixel> buffer = std::move(*found);
        _buffers.erase(found);
        _pixels -= pixels;
        return buffer;
    }

    void give(std::vector<Pixel> buffer) {
        if (!isPooled(buffer.size())) return;
        const std::scoped_lock lock(_mutex);
        _pixels += buffer.size();
        _buffers.push_back(std::move(buffer));
        // The oldest buffers go first until the total fits again: with four of 1024 x 1024 pixels
        // held, a fifth evicts the first.
        for (; _pixels > kMaxTotalPixels; _buffers.pop_front()) _pixels -= _buffers.front().size();
    }

    void endFrame() {
        constexpr int kMaxIdleFrames = 300;
        const std::scoped_lock lock(_mutex);
        // The count stands still while the pool is empty and starts over only in take(), so the
        // 300th frame without a request frees everything.
        if (_buffers.empty() || ++_idleFrames < kMaxIdleFrames) return;
        _buffers.clear();
        _pixels = 0;
    }

private:
    // In pixels: the smallest is 512 x 512, the largest 1024 x 1024, and the total allows four of
    // the largest.
    static constexpr std::size_t kMinPixels = 1 << 18, kMaxPixels = 1 << 20, kMaxTotalPixels = 4 << 20;
    static bool isPooled(std::size_t pixels) { return pixels >= kMinPixels && pixels <= kMaxPixels; }

    std::mutex _mutex;
    std::deque<std::vector<Pixel>> _buffers; ///< The oldest comes first.
    std::size_t _pixels = 0;
    int _idleFrames = 0;
};

SpareBuffers& spareBuffers() {
    static auto& the = *new SpareBuffers; // the last bitmaps are destroyed after all statics
    return the;
}

struct PngInput {
    std::span<const std::uint8_t> left;
    static void read(png_structp png, png_bytep into, std::size_t count) {
        auto* self = static_cast<PngInput*>(png_get_io_ptr(png));
        // png_error doesn't return, so the copy below never reads past the end of the file.
        if (count > self->left.size()) png_error(png, "the file ends early");
        std::memcpy(into, self->left.data(), count);
        self->left = self->left.subspan(count);
    }
};

// libpng requires that an error handler doesn't return. The jump lands in the setjmp of the helper
// that is running, which then returns false.
[[noreturn]] void pngFailed(png_structp png, png_const_charp /*message*/) { png_longjmp(png, 1); }
void pngWarned(png_structp, png_const_charp) {}

/// The library exits through longjmp, so nothing with a destructor may live in here.
bool readPngHeader(png_structp png, png_infop info, PngInput* input, int* width, int* height) {
    if (setjmp(png_jmpbuf(png))) return false;
    // A larger image is an error in png_read_info, before a bitmap is allocated for it.
    png_set_user_limits(png, kMaxSide, kMaxSide);
    png_set_chunk_cache_max(png, 64);
    png_set_chunk_malloc_max(png, 4u << 20);
    png_set_read_fn(png, input, &PngInput::read);
    png_read_info(png, info);
    // Whatever is stored becomes 8-bit RGBA; the file's gamma is left alone.
    png_set_expand(png);
    png_set_strip_16(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 0xff, PNG_FILLER_AFTER);
    png_set_interlace_handling(png);
    png_read_update_info(png, info);
    *width = static_cast<int>(png_get_image_width(png, info));
    *height = static_cast<int>(png_get_image_height(png, info));
    // Guards the row pointers of decodePng: libpng writes this many bytes per row, which must be
    // exactly one bitmap row, 400 bytes for a width of 100.
    return png_get_rowbytes(png, info) == static_cast<std::size_t>(*width) * sizeof(Pixel);
}

bool readPngRows(png_structp png, png_bytepp rows) {
    // A new setjmp is needed, since the one in readPngHeader became invalid when that function
    // returned.
    if (setjmp(png_jmpbuf(png))) return false;
    png_read_image(png, rows);
    return true;
}

Bitmap decodePng(std::span<const std::uint8_t> file) {
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, &pngFailed, &pngWarned);
    if (!png) return {};
    png_infop info = png_create_info_struct(png);
    PngInput input{file};
    Bitmap bitmap;
    int width = 0, height = 0;
    if (info && readPngHeader(png, info, &input, &width, &height)) {
        bitmap = Bitmap(width, height);
        // The row table is built here and not in readPngRows, so that a longjmp skips no
        // destructor.
        std::vector<png_bytep> rows(static_cast<std::size_t>(height));
        for (int y = 0; y < height; ++y) {
            // The first row of the file is the top one and goes to the highest y: in an image of
            // height 3, rows 0, 1, 2 go to y 2, 1, 0.
            rows[static_cast<std::size_t>(y)] = reinterpret_cast<png_bytep>(&bitmap.at(0, height - 1 - y));
        }
        if (!readPngRows(png, rows.data())) bitmap = {};
    }
    png_destroy_read_struct(&png, &info, nullptr);
    return bitmap;
}

Bitmap decodeJpeg(std::span<const std::uint8_t> file) {
    const tjhandle jpeg = tjInitDecompress();
    if (!jpeg) return {};
    int width = 0, height = 0, sampling = 0, space = 0;
    Bitmap bitmap;
    if (tjDecompressHeader3(jpeg, file.data(), file.size(), &width, &height, &sampling, &space) == 0 &&
        width > 0 && height > 0 && width <= kMaxSide && height <= kMaxSide) {
        bitmap = Bitmap(width, height);
        // Bottom-up matches the row order of decodePng. The scan limit makes a progressive file
        // with an excessive number of scans fail instead of taking very long.
        const int flags = TJFLAG_BOTTOMUP | TJFLAG_LIMITSCANS;
        // A warning indicates minor damage that other viewers tolerate too.
        if (tjDecompress2(jpeg, file.data(), file.size(),
                          reinterpret_cast<unsigned char*>(bitmap.pixels.data()), width, 0, height, TJPF_RGBA,
                          flags) != 0 &&
            tjGetErrorCode(jpeg) != TJERR_WARNING) {
            bitmap = {};
        }
    }
    tjDestroy(jpeg);
    return bitmap;
}

void appendPng(png_structp png, png_bytep bytes, std::size_t count) {
    auto* file = static_cast<std::vector<std::uint8_t>*>(png_get_io_ptr(png));
    file->insert(file->end(), bytes, bytes + count);
}

bool writePng(png_structp png, png_infop info, std::vector<std::uint8_t>* file, const Bitmap* bitmap,
              png_bytepp rows) {
    // After an error, file may hold part of an image; encodePng clears it.
    if (setjmp(png_jmpbuf(png))) return false;
    png_set_write_fn(png, file, &appendPng, nullptr);
    png_set_compression_level(png, 4);
    png_set_IHDR(png, info, static_cast<png_uint_32>(bitmap->width), static_cast<png_uint_32>(bitmap->height),
                 8, PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png, info);
    png_write_image(png, rows);
    png_write_end(png, nullptr);
    return true;
}

} // namespace

Bitmap::Bitmap(int w, int h, Pixel fill) : width(w), height(h) {
    const std::size_t count = static_cast<std::size_t>(w) * static_cast<std::size_t>(h);
    // A recycled buffer has the right size but old contents, so both branches below overwrite
    // every pixel.
    pixels = spareBuffers().take(count);
    // Decoders start from transparent black, and memset is several times faster than a loop over pixels.
    if (fill == Pixel{0, 0, 0, 0} && !pixels.empty())
        std::memset(static_cast<void*>(pixels.data()), 0, count * sizeof(Pixel));
    else
        pixels.assign(count, fill);
}

void detail::freeIdlePixels() { spareBuffers().endFrame(); }

Bitmap::~Bitmap() { spareBuffers().give(std::move(pixels)); }

Bitmap decodeBitmap(std::span<const std::uint8_t> file) {
    static constexpr std::uint8_t kPng[] = {0x89, 'P', 'N', 'G'}, kJpeg[] = {0xff, 0xd8, 0xff};
    const auto begins = [&](std::span<const std::uint8_t> with) {
        // The size is compared first, so that equal doesn't read past the end of a short file. A
        // file that is nothing but the signature is refused as well.
        return file.size() > with.size() && std::equal(with.begin(), with.end(), file.begin());
    };
    if (begins(kPng)) return decodePng(file);
    if (begins(kJpeg)) return decodeJpeg(file);
    return {};
}

std::vector<std::uint8_t> encodePng(const Bitmap& bitmap) {
    std::vector<std::uint8_t> file;
    if (bitmap.empty()) return file;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, &pngFailed, &pngWarned);
    if (!png) return file;
    png_infop info = png_create_info_struct(png);
    std::vector<png_bytep> rows(static_cast<std::size_t>(bitmap.height));
    for (int y = 0; y < bitmap.height; ++y) {
        // const_cast is needed because libpng takes mutable row pointers; writing only reads them.
        rows[static_cast<std::size_t>(y)] =
            reinterpret_cast<png_bytep>(const_cast<Pixel*>(&bitmap.at(0, bitmap.height - 1 - y)));
    }
    if (!info || !writePng(png, info, &file, &bitmap, rows.data())) file.clear();
    png_destroy_write_struct(&png, &info);
    return file;
}

} // namespace eng
