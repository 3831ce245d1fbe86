/*
 * Checks that pictures come back from PNG and JPEG with the bottom row first, that cut-off or
 * oversized files give an empty bitmap, and that sprites are clipped to their texture. For the
 * size limit, a valid PNG header is patched to claim another width.
 */
#include "engine/texture.h"

#include "tests/support/stage.h"

#include <gtest/gtest.h>
#include <turbojpeg.h>
#include <zlib.h>

namespace {

using namespace eng;

/// Red below, blue above.
Bitmap twoColors() {
    Bitmap picture(16, 16, {0, 0, 255, 255});
    // The first 8 of 16 rows, which are the lower half because rows run upwards.
    for (int i = 0; i < 16 * 8; ++i) picture.pixels[static_cast<std::size_t>(i)] = {255, 0, 0, 255};
    return picture;
}

std::vector<std::uint8_t> jpeg(const Bitmap& picture) {
    const tjhandle handle = tjInitCompress();
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    // The flag matches the bitmap's row order. The library allocates the output, so tjFree() must
    // release it after the copy.
    tjCompress2(handle, reinterpret_cast<const unsigned char*>(picture.pixels.data()), picture.width, 0,
                picture.height, TJPF_RGBA, &bytes, &size, TJSAMP_444, 95, TJFLAG_BOTTOMUP);
    std::vector<std::uint8_t> file(bytes, bytes + size);
    tjFree(bytes);
    tjDestroy(handle);
    return file;
}

TEST(Pictures, BothFormatsBeginAtTheBottom) {
    for (const auto& file : {encodePng(twoColors()), jpeg(twoColors())}) {
        const Bitmap read = decodeBitmap(file);
        ASSERT_EQ(read.width, 16);
        // JPEG is lossy, hence the tolerance of 8.
        EXPECT_TRUE(stage::near(read.at(3, 2), {255, 0, 0, 255}, 8));
        EXPECT_TRUE(stage::near(read.at(3, 13), {0, 0, 255, 255}, 8));
        EXPECT_TRUE(decodeBitmap(std::span(file).first(file.size() / 3)).empty()) << "half a file";
    }
    EXPECT_TRUE(decodeBitmap({}).empty());
}

TEST(Pictures, HugeSidesAreRefusedByTheHeader) {
    std::vector<std::uint8_t> file = encodePng(Bitmap(1, 1));
    for (const auto& [side, accepted] : {std::pair{4097, false}, {1, true}}) {
        // The width is stored big-endian: 4097 gives 16 and 1 in its two low bytes.
        file[18] = static_cast<std::uint8_t>(side >> 8); // the width, with the header's checksum
        file[19] = static_cast<std::uint8_t>(side & 255);
        // The checksum covers the chunk's type and data, 4 + 13 bytes. Without a new one the file
        // would be refused for its sum rather than its width; the row with width 1 shows that the
        // patching works.
        const auto sum = crc32(0, file.data() + 12, 17);
        for (std::size_t i = 0; i < 4; ++i) file[29 + i] = static_cast<std::uint8_t>(sum >> (24 - 8 * i));
        EXPECT_EQ(!decodeBitmap(file).empty(), accepted) << side;
    }
}

TEST(Pictures, SpritesAreCutToTheirTexture) {
    const Ref<Texture> texture = Texture::create(Bitmap(10, 8));
    // From 6, only 4 of the 20 columns fit into a width of 10; the rows from -2 to 3 lose the two
    // below zero.
    EXPECT_EQ(Sprite::create(texture, {6, -2, 20, 5})->rect(), Rect(6, 0, 4, 3));
    texture->makeFinal();
    EXPECT_FALSE(texture->readable());
    EXPECT_TRUE(texture->bitmap().empty());
    // The pixels are gone, but the size is still known.
    EXPECT_EQ(Sprite::create(texture)->rect(), Rect(0, 0, 10, 8));
}

} // namespace
