/*
 * Decodes the raw input as an image, then a valid PNG or JPEG that the input has altered. Every
 * result goes through the same checks of size and pixel count, and small images must also survive
 * encoding and decoding unchanged.
 */
#include "engine/texture.h"

#include <turbojpeg.h>
#include <zlib.h>

#include <cstdlib>

namespace {

using File = std::vector<std::uint8_t>;

void read(std::span<const std::uint8_t> file) {
    const eng::Bitmap image = eng::decodeBitmap(file);
    // Negative sizes are ruled out before the casts below, where they would become huge.
    if (image.width < 0 || image.height < 0 || image.width > 4096 || image.height > 4096) std::abort();
    if (image.pixels.size() != static_cast<std::size_t>(image.width) * static_cast<std::size_t>(image.height))
        std::abort();
    // Encoding is limited to 65536 pixels, such as 256 by 256, to keep each run fast.
    if (image.empty() || image.pixels.size() > 1 << 16) return;
    // A decoded image round-trips through the encoder.
    if (eng::decodeBitmap(eng::encodePng(image)).pixels != image.pixels) std::abort();
}

eng::Bitmap sample() {
    eng::Bitmap image(24, 17);
    for (std::size_t i = 0; i < image.pixels.size(); ++i) {
        // The product wraps at 256: for i = 40 and step 7, 280 becomes 24. The pixels thus vary in
        // all channels, alpha included.
        const auto byte = [&](std::size_t step) { return static_cast<std::uint8_t>(i * step); };
        image.pixels[i] = {byte(7), byte(13), byte(29), byte(3)};
    }
    return image;
}

File sampleJpeg() {
    const eng::Bitmap image = sample();
    const tjhandle jpeg = tjInitCompress();
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    // A null buffer makes the library allocate the output, so it is copied and then released with
    // tjFree. The pitch of 0 means tightly packed rows.
    tjCompress2(jpeg, reinterpret_cast<const unsigned char*>(image.pixels.data()), image.width, 0,
                image.height, TJPF_RGBA, &bytes, &size, TJSAMP_420, 80, TJFLAG_PROGRESSIVE);
    File file(bytes, bytes + size);
    tjFree(bytes);
    tjDestroy(jpeg);
    return file;
}

/// The decoder stops at a wrong checksum, so every chunk gets a correct one.
void fixPngChecksums(File& file) {
    const auto number = [&](std::size_t at) {
        return static_cast<std::size_t>(file[at]) << 24 | static_cast<std::size_t>(file[at + 1]) << 16 |
               static_cast<std::size_t>(file[at + 2]) << 8 | file[at + 3];
    };
    // Chunks start after the 8-byte signature, and each has 12 bytes around its data: length, type
    // and checksum.
    for (std::size_t at = 8; at + 12 <= file.size();) {
        const std::size_t length = number(at);
        // The loop condition keeps this subtraction from wrapping. A length beyond the end leaves
        // no next chunk to find.
        if (length > file.size() - at - 12) return;
        // The checksum covers the type and the data but not the length field, hence 4 bytes are
        // skipped and 4 added.
        const auto sum =
            static_cast<std::uint32_t>(crc32(0, file.data() + at + 4, static_cast<unsigned>(length + 4)));
        // For a first chunk of 13 bytes, at goes from 8 to 29, and writing the checksum, highest
        // byte first, takes it to the next chunk at 33.
        at += 8 + length;
        for (int i = 0; i < 4; ++i) file[at++] = static_cast<std::uint8_t>(sum >> (24 - 8 * i));
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    read({data, size});
    if (size < 4) return 0;
    // Random bytes never pass the header check, so the input describes mutations of a valid file.
    static const std::array<File, 2> good{eng::encodePng(sample()), sampleJpeg()};
    const bool png = data[0] % 2 == 0;
    File file = good[png ? 0 : 1];
    // Three bytes make one change, two for the position, low byte first, and one for the value: 5,
    // 1, 200 writes 200 at 261, wrapped to the file's size.
    for (std::size_t i = 1; i + 3 <= size; i += 3)
        file[(data[i] | std::size_t{data[i + 1]} << 8) % file.size()] = data[i + 2];
    if (png) fixPngChecksums(file);
    read(file);
    return 0;
}
