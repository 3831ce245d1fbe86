/*
 * Decodes DDS and TGA files into bitmaps and shrinks bitmaps to a given size. Each decoder checks
 * the format and the size before it creates the image, and returns an empty bitmap for what it
 * doesn't handle. When the pixel data ends early, the part already read is kept and the rest stays
 * as it was created. Bitmaps hold their bottom row first, so rows that a file lists from the top
 * are written in reverse order.
 */
#include "content/formats/image_decoder.h"

#include "engine/space.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <span>

namespace lumivex {

namespace {

constexpr int kLargestSide = 4096;
constexpr std::size_t kDdsHeader = 128, kTgaHeader = 18;

// Bounds the memory that a header can ask for to 4096 x 4096 pixels. Sizes of zero are refused as
// well, since TryDecodeTga divides by the width.
bool SizeAllowed(std::uint32_t width, std::uint32_t height) {
    return width >= 1 && width <= kLargestSide && height >= 1 && height <= kLargestSide;
}

using Colors = std::array<eng::Pixel, 4>;

// Scales 5, 6 and 5 bits to 0-255, rounding down: a red of 16 becomes 131 and 31 becomes 255.
eng::Pixel DecodeRgb565(std::uint16_t color) {
    return {static_cast<std::uint8_t>((color >> 11) * 255 / 31),
            static_cast<std::uint8_t>((color >> 5 & 63) * 255 / 63),
            static_cast<std::uint8_t>((color & 31) * 255 / 31), 255};
}

eng::Pixel Interpolate(const eng::Pixel& a, const eng::Pixel& b, int weightA, int weightB) {
    const auto mix = [&](int x, int y) {
        return static_cast<std::uint8_t>((x * weightA + y * weightB) / (weightA + weightB));
    };
    return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), 255};
}

Colors ColorsOfBlock(std::uint16_t first, std::uint16_t second, bool hasOneBitAlpha) {
    const eng::Pixel a = DecodeRgb565(first), b = DecodeRgb565(second);
    // In BC1 the order of the two colours selects the mode: a first value not above the second
    // gives three colours and a transparent entry. BC2 and BC3 use four colours regardless of the
    // order.
    if (hasOneBitAlpha && first <= second) return {a, b, Interpolate(a, b, 1, 1), eng::Pixel{0, 0, 0, 0}};
    return {a, b, Interpolate(a, b, 2, 1), Interpolate(a, b, 1, 2)};
}

std::array<std::uint8_t, 8> AlphasOfBlock(int a, int b) {
    std::array<std::uint8_t, 8> table{static_cast<std::uint8_t>(a), static_cast<std::uint8_t>(b)};
    const int steps = a > b ? 7 : 5;
    // Endpoints 70 and 0 give 60, 50, 40, 30, 20 and 10 in between. If the first isn't larger,
    // only four values lie in between, entry 6 stays 0 and entry 7 becomes 255.
    for (int i = 1; i < steps; ++i)
        table[i + 1] = static_cast<std::uint8_t>((a * (steps - i) + b * i) / steps);
    if (steps == 5) table[7] = 255;
    return table;
}

/// The blocks of BC1, BC2 and BC3: 4 x 4 pixels in 8 bytes of colour, the latter two after 8 bytes of alpha.
void DecodeBlocks(eng::ByteView data, char kind, eng::Bitmap& image) {
    const std::size_t blockSize = kind == '1' ? 8 : 16;
    // Rounded up, so a width of 5 takes two blocks; the pixels beyond the edge are skipped below.
    const int across = (image.width + 3) / 4, down = (image.height + 3) / 4;
    const eng::ByteReader in(data);
    for (int block = 0; block < across * down; ++block) {
        const std::size_t at = static_cast<std::size_t>(block) * blockSize;
        if (at + blockSize > data.size()) return;
        const std::size_t color = at + blockSize - 8;
        const Colors colors =
            ColorsOfBlock(in.at<std::uint16_t>(color), in.at<std::uint16_t>(color + 2), kind == '1');
        const auto indices = in.at<std::uint32_t>(color + 4);
        const auto alphaBits = in.at<std::uint64_t>(at);
        const auto alphas =
            kind == '5' ? AlphasOfBlock(data[at], data[at + 1]) : std::array<std::uint8_t, 8>{};
        for (int i = 0; i < 16; ++i) {
            const int x = block % across * 4 + i % 4, y = block / across * 4 + i / 4;
            if (x >= image.width || y >= image.height) continue;
            eng::Pixel pixel = colors[indices >> 2 * i & 3];
            // Multiplying by 17 spreads 4 bits over the full range: 15 becomes 255.
            if (kind == '3') pixel.a = static_cast<std::uint8_t>((alphaBits >> 4 * i & 15) * 17);
            // The two endpoints fill the first 16 bits, then come 3 bits per pixel; the last pixel
            // starts at bit 61.
            if (kind == '5') pixel.a = alphas[alphaBits >> (16 + 3 * i) & 7];
            image.at(x, image.height - 1 - y) = pixel;
        }
    }
}

// Expects rows without padding. Pixel sizes other than 3 and 4 bytes use the pixel's first byte as
// an opaque grey.
void DecodeUncompressed(eng::ByteView data, std::size_t pixelSize, bool blueFirst, eng::Bitmap& image) {
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) {
            const std::size_t at = (static_cast<std::size_t>(y) * static_cast<std::size_t>(image.width) +
                                    static_cast<std::size_t>(x)) *
                                   pixelSize;
            if (at + pixelSize > data.size()) return;
            const std::uint8_t* p = data.data() + at;
            eng::Pixel& pixel = image.at(x, image.height - 1 - y);
            if (pixelSize == 3 || pixelSize == 4) {
                pixel = {p[blueFirst ? 2 : 0], p[1], p[blueFirst ? 0 : 2],
                         pixelSize == 4 ? p[3] : std::uint8_t{255}};
            } else {
                pixel = {p[0], p[0], p[0], 255};
            }
        }
    }
}

/// The pixels start out as transparent black, and most of a clothing layer stays so.
void FillRun(std::span<eng::Pixel> pixels, eng::Pixel value) {
    if (value == eng::Pixel{0, 0, 0, 0}) return;
    const std::array block{value, value, value, value};
    // Copies four pixels at a time; for a run of 10, the fill below handles the last 2.
    for (; pixels.size() >= block.size(); pixels = pixels.subspan(block.size()))
        std::memcpy(pixels.data(), block.data(), sizeof block);
    std::ranges::fill(pixels, value);
}

} // namespace

bool IsDds(eng::ByteView file) { return file.size() >= kDdsHeader && eng::textOf(file.first(4)) == "DDS "; }

eng::Bitmap TryDecodeDds(eng::ByteView file) {
    const eng::ByteReader in(file);
    const auto height = in.at<std::uint32_t>(12), width = in.at<std::uint32_t>(16);
    if (file.size() < kDdsHeader || !SizeAllowed(width, height)) return {};
    const bool hasCode = in.at<std::uint32_t>(80) & 4;
    const std::string code = eng::textOf(file.subspan(84, 4));
    if (hasCode && code != "DXT1" && code != "DXT3" && code != "DXT5") return {};

    eng::Bitmap image(static_cast<int>(width), static_cast<int>(height));
    const eng::ByteView data = file.subspan(kDdsHeader);
    if (hasCode) {
        // The last character, '1', '3' or '5', tells DecodeBlocks the block layout.
        DecodeBlocks(data, code[3], image);
    } else {
        // At least 1, so that a bit count below 8 can't make a pixel zero bytes long.
        const std::size_t pixelSize = std::max<std::uint32_t>(1, in.at<std::uint32_t>(88) / 8);
        DecodeUncompressed(data, pixelSize, in.at<std::uint32_t>(92) == 0x00FF0000u, image);
    }
    return image;
}

eng::Bitmap TryDecodeTga(eng::ByteView file) {
    const eng::ByteReader in(file);
    const auto width = in.at<std::uint16_t>(12), height = in.at<std::uint16_t>(14);
    const std::uint8_t kind = in.at<std::uint8_t>(2), bits = in.at<std::uint8_t>(16);
    if (file.size() < kTgaHeader || !SizeAllowed(width, height)) return {};
    if ((kind != 2 && kind != 10) || (bits != 24 && bits != 32)) return {};

    eng::Bitmap image(width, height);
    const bool topFirst = in.at<std::uint8_t>(17) & 0x20;
    const std::size_t pixelSize = bits / 8;
    // Skips the identification field, whose length is the first byte.
    std::size_t at = kTgaHeader + file[0], done = 0;
    const auto complete = [&] { return at + pixelSize <= file.size(); };
    const auto read = [&] {
        const std::uint8_t* p = file.data() + at;
        at += pixelSize;
        return eng::Pixel{p[2], p[1], p[0], pixelSize == 4 ? p[3] : std::uint8_t{255}};
    };
    const std::size_t total = image.pixels.size();
    // Yields the next `count` pixels of the file, in spans that stop at the end of a row.
    const auto forEachSpan = [&](std::size_t count, const auto& use) {
        // Advances `done`, and cuts a run that is longer than the rest of the image. With a width
        // of 10 and 8 pixels done, 5 more come as spans of 2 and 3.
        for (const std::size_t end = std::min(total, done + count); done < end;) {
            const std::size_t row = done / width, column = done % width;
            const std::size_t length = std::min(end - done, width - column);
            use(std::span(image.pixels)
                    .subspan((topFirst ? height - 1 - row : row) * width + column, length));
            done += length;
        }
    };
    // When the file ends, the rest of the span is left untouched, though forEachSpan still counts
    // it as done.
    const auto readEach = [&](std::span<eng::Pixel> pixels) {
        for (std::size_t i = 0; i < pixels.size() && complete(); ++i) pixels[i] = read();
    };
    // This uses up all pixels, so the packet loop below runs only for kind 10.
    if (kind == 2) forEachSpan(total, readEach);
    while (done < total && at < file.size()) {
        const std::uint8_t packet = file[at++];
        // 0x83 repeats one pixel 4 times; 0x03 is followed by 4 separate pixels.
        const std::size_t count = (packet & 0x7Fu) + 1;
        if (!complete()) break;
        if (packet & 0x80) {
            const eng::Pixel pixel = read();
            forEachSpan(count, [&](std::span<eng::Pixel> pixels) { FillRun(pixels, pixel); });
        } else {
            // Worked out beforehand, since reading moves `at`.
            const bool truncated = at + count * pixelSize > file.size();
            forEachSpan(count, readEach);
            if (truncated) break;
        }
    }
    return image;
}

eng::Bitmap Downscale(eng::Bitmap image, int maxDim) {
    const int longest = std::max(image.width, image.height);
    if (maxDim <= 0 || longest <= maxDim) return image;
    const float fraction = static_cast<float>(maxDim) / static_cast<float>(longest);
    const auto shrink = [&](int side) {
        // A thin side can round to 0, hence the minimum: 4096 x 2 reduced to 256 gives a height of
        // 0.125.
        return std::max(1, eng::roundEven(fraction * static_cast<float>(side)));
    };
    eng::Bitmap small(shrink(image.width), shrink(image.height));

    /// The source pixels along one axis that map to each output pixel.
    struct Part {
        int from, to;
    };
    // Ten source pixels for four outputs give a step of 2.5 and the ranges 0-1, 2-4, 5-6 and 7-9.
    // Raising `to` to at least `from` keeps each range non-empty, on which the divisions below
    // depend.
    const auto parts = [](int side, int count) {
        const float step = static_cast<float>(side) / static_cast<float>(count);
        std::vector<Part> all;
        for (int i = 0; i < count; ++i) {
            const int from = std::min(side - 1, static_cast<int>(step * static_cast<float>(i)));
            const int to = static_cast<int>(step * static_cast<float>(i + 1)) - 1;
            all.push_back({from, std::min(side - 1, std::max(from, to))});
        }
        return all;
    };
    const std::vector<Part> columns = parts(image.width, small.width);
    const std::vector<Part> rows = parts(image.height, small.height);
    eng::Pixel* out = small.pixels.data();
    for (const Part& row : rows) {
        for (const Part& column : columns) {
            std::uint64_t r = 0, g = 0, b = 0, a = 0, weight = 0, count = 0;
            for (int y = row.from; y <= row.to; ++y) {
                for (int x = column.from; x <= column.to; ++x) {
                    const eng::Pixel& p = image.at(x, y);
                    // Weighting by alpha keeps hidden colours from bleeding into visible edges:
                    // opaque red beside transparent black stays at 254. The added 1 keeps the
                    // weight above zero when all pixels are transparent. Alpha itself is a plain
                    // average, here 127.
                    const std::uint64_t w = p.a + 1u;
                    r += p.r * w;
                    g += p.g * w;
                    b += p.b * w;
                    a += p.a;
                    weight += w;
                    ++count;
                }
            }
            // NOLINTNEXTLINE(clang-analyzer-core.DivideZero): every part covers at least one pixel.
            *out++ = {static_cast<std::uint8_t>(r / weight), static_cast<std::uint8_t>(g / weight),
                      static_cast<std::uint8_t>(b / weight), static_cast<std::uint8_t>(a / count)};
        }
    }
    return small;
}

} // namespace lumivex
