/*
 * Feeds small pictures, built byte by byte, to the DDS and TGA decoders and checks single pixels
 * of the result. Dds and Tga put a minimal header before the given data, so a test can vary one
 * field at a time. Decoded bitmaps count y from the bottom, which is why a file's first row often
 * turns up at the highest y. The last tests go through DecodeToTexture, which adds the alpha
 * verdict and the size limit.
 */
#include "content/formats/texture_decoder.h"

#include "content/formats/image_decoder.h"
#include "tools/sample_content/formats/image_file.h"

#include <gtest/gtest.h>

using namespace lumivex;
using eng::Pixel;

namespace {

// The tests fill this by position, as in {1, 1, "", 24}, so the order of the fields matters.
struct DdsHeader {
    std::uint32_t width = 4, height = 4;
    std::string code; ///< empty for uncompressed pixels
    std::uint32_t bits = 32, redMask = 0x00FF0000;
};
// The signature and 124 zero bytes make up the 128 bytes before the pixels; fields are then
// written over the zeros. Height comes before width in this format.
eng::Bytes Dds(const DdsHeader& header, const eng::Bytes& data) {
    eng::ByteWriter out;
    out.add("DDS ").zeros(124);
    out.put(12, header.height);
    out.put(16, header.width);
    // Flag 4 announces a four-character code; 0x41 combines 0x40 for RGB with 1 for alpha.
    out.put(80, std::uint32_t{header.code.empty() ? 0x41u : 4u});
    for (std::size_t i = 0; i < header.code.size(); ++i) out.put(84 + i, header.code[i]);
    out.put(88, header.bits);
    out.put(92, header.redMask);
    return out.add(data).take();
}

// Sizes are stored in their low byte alone, so keep them below 256. Kind 2 is plain true colour,
// kind 10 the run-length form, and descriptor 0x20 puts the top row first.
eng::Bytes Tga(int width, int height, int kind, int bits, int descriptor, const eng::Bytes& data) {
    eng::Bytes file(18);
    file[2] = static_cast<std::uint8_t>(kind);
    file[12] = static_cast<std::uint8_t>(width);
    file[14] = static_cast<std::uint8_t>(height);
    file[16] = static_cast<std::uint8_t>(bits);
    file[17] = static_cast<std::uint8_t>(descriptor);
    file.insert(file.end(), data.begin(), data.end());
    return file;
}

TEST(DdsPictures, Uncompressed) {
    const eng::Bytes pixel{0x10, 0x20, 0x30, 0x40};
    // Numbers are little-endian, so red mask 0x00FF0000 selects the third byte, 0x30. With mask
    // 0xFF the first byte is red instead.
    EXPECT_EQ(TryDecodeDds(Dds({1, 1}, pixel)).at(0, 0), (Pixel{0x30, 0x20, 0x10, 0x40}));
    EXPECT_EQ(TryDecodeDds(Dds({1, 1, "", 32, 0xFF}, pixel)).at(0, 0), (Pixel{0x10, 0x20, 0x30, 0x40}));
    // Without an alpha byte, pixels are opaque; a single 8-bit value fills all three colours.
    EXPECT_EQ(TryDecodeDds(Dds({1, 1, "", 24}, pixel)).at(0, 0), (Pixel{0x30, 0x20, 0x10, 255}));
    EXPECT_EQ(TryDecodeDds(Dds({1, 1, "", 8}, pixel)).at(0, 0), (Pixel{0x10, 0x10, 0x10, 255}));
    // The file's first row is the top one; what is missing stays transparent.
    const eng::Bitmap half = TryDecodeDds(Dds({1, 2}, pixel));
    EXPECT_EQ(half.at(0, 1).a, 0x40);
    EXPECT_EQ(half.at(0, 0), (Pixel{0, 0, 0, 0}));
}

TEST(DdsPictures, Blocks) {
    // Red and blue ends, the first four pixels take the four colours in turn.
    const eng::Bytes opaque{0x00, 0xF8, 0x1F, 0x00, 0xE4, 0, 0, 0};
    // The ends are 0xF800 and 0x001F. As the first is larger, the block has four colours. 0xE4
    // holds the indices 0, 1, 2, 3 from its low bits up.
    const eng::Bitmap four = TryDecodeDds(Dds({4, 4, "DXT1"}, opaque));
    EXPECT_EQ(four.at(0, 3), (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(four.at(1, 3), (Pixel{0, 0, 255, 255}));
    // Two thirds red and one third blue: 2 * 255 / 3 = 170 and 255 / 3 = 85.
    EXPECT_EQ(four.at(2, 3), (Pixel{170, 0, 85, 255}));
    EXPECT_EQ(four.at(3, 3), (Pixel{85, 0, 170, 255}));
    // Equal ends leave the fourth colour transparent.
    const eng::Bytes holes{0x00, 0xF8, 0x00, 0xF8, 0xFF, 0xFF, 0xFF, 0xFF};
    EXPECT_EQ(TryDecodeDds(Dds({4, 4, "DXT1"}, holes)).at(0, 0), (Pixel{0, 0, 0, 0}));

    // DXT3 puts 8 bytes of alpha before the colours, four bits a pixel, low half first. 0x21 gives
    // 1 * 17 and 2 * 17.
    eng::Bytes flat{0x21, 0, 0, 0, 0, 0, 0, 0};
    flat.insert(flat.end(), opaque.begin(), opaque.end());
    const eng::Bitmap nibbles = TryDecodeDds(Dds({4, 4, "DXT3"}, flat));
    EXPECT_EQ(nibbles.at(0, 3).a, 17);
    EXPECT_EQ(nibbles.at(1, 3).a, 34);

    // Two alpha ends, then three-bit codes from the low bits up: 0, 1 and 2. Code 2 is a blend, (6
    // * 200 + 60) / 7 = 180.
    eng::Bytes table{200, 60, 0b10'001'000, 0, 0, 0, 0, 0};
    table.insert(table.end(), opaque.begin(), opaque.end());
    const eng::Bitmap smooth = TryDecodeDds(Dds({4, 4, "DXT5"}, table));
    EXPECT_EQ(smooth.at(0, 3).a, 200);
    EXPECT_EQ(smooth.at(1, 3).a, 60);
    EXPECT_EQ(smooth.at(2, 3).a, 180);
    // An unsupported code, a side of 4097 and a side of 0 all give an empty bitmap.
    EXPECT_TRUE(TryDecodeDds(Dds({4, 4, "DXT2"}, table)).empty());
    EXPECT_TRUE(TryDecodeDds(Dds({4097, 4, "DXT1"}, opaque)).empty());
    EXPECT_TRUE(TryDecodeDds(Dds({0, 4, "DXT1"}, opaque)).empty());
}

TEST(TgaPictures, RowsAndRuns) {
    const eng::Bytes two{1, 2, 3, 4, 5, 6};
    EXPECT_EQ(TryDecodeTga(Tga(1, 2, 2, 24, 0, two)).at(0, 0), (Pixel{3, 2, 1, 255}));
    EXPECT_EQ(TryDecodeTga(Tga(1, 2, 2, 24, 0x20, two)).at(0, 1), (Pixel{3, 2, 1, 255}));
    // 0x83 repeats one pixel 4 times, and 0x00 brings one literal pixel. The data ends there, so
    // the sixth pixel stays transparent.
    const eng::Bitmap runs = TryDecodeTga(Tga(6, 1, 10, 24, 0, {0x83, 1, 2, 3, 0x00, 7, 8, 9}));
    EXPECT_EQ(runs.at(3, 0), (Pixel{3, 2, 1, 255}));
    EXPECT_EQ(runs.at(4, 0), (Pixel{9, 8, 7, 255}));
    EXPECT_EQ(runs.at(5, 0), (Pixel{0, 0, 0, 0}));
    // A run longer than the image.
    EXPECT_EQ(TryDecodeTga(Tga(1, 1, 10, 24, 0, {0xFF, 1, 2, 3})).at(0, 0), (Pixel{3, 2, 1, 255}));
    // In turn: no width, kind 1, 16 bits, a header of zeros, and a file one byte short of the
    // header.
    for (const eng::Bytes& bad : {Tga(0, 1, 2, 24, 0, two), Tga(1, 1, 1, 24, 0, two),
                                  Tga(1, 1, 2, 16, 0, two), eng::Bytes(18), eng::Bytes(17)})
        EXPECT_TRUE(TryDecodeTga(bad).empty());
}

TEST(Textures, RememberWhetherTheyUseTheirAlpha) {
    eng::Bitmap picture(10, 10, {9, 9, 9, 255});
    // Captures the picture by reference, so each call encodes the pixels as they are by then.
    const auto verdict = [&](bool opaque = false) {
        const auto texture = DecodeToTexture(sample::TgaFile(picture), "a", {.forceOpaqueAlpha = opaque});
        return HasExplicitAlpha(texture);
    };
    EXPECT_FALSE(verdict());
    // Three changed pixels out of a hundred are enough.
    picture.at(0, 0).a = picture.at(1, 0).a = 0;
    picture.at(2, 0).a = 100;
    EXPECT_TRUE(verdict());
    EXPECT_FALSE(verdict(true));
    // A picture that is transparent throughout doesn't count as using its alpha.
    for (Pixel& pixel : picture.pixels) pixel.a = 0;
    EXPECT_FALSE(verdict());
    EXPECT_FALSE(HasExplicitAlpha(nullptr));
}

TEST(Textures, AreDownscaledToTheMaxSize) {
    const eng::Bytes png = eng::encodePng(eng::Bitmap(1000, 500, {10, 20, 30, 255}));
    // PNG bytes under the name "a", which the test above uses for TGA, so the format must be told
    // from the content.
    const auto small = DecodeToTexture(png, "a", {.maxDim = 256});
    EXPECT_EQ(small->width(), 256);
    EXPECT_EQ(small->height(), 128);
    EXPECT_EQ(small->bitmap().at(100, 100), (Pixel{10, 20, 30, 255}));
    EXPECT_EQ(DecodeToTexture(png, "a", {})->width(), 1000);
}

} // namespace
