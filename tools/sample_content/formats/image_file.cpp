/*
 * Writes a bitmap as a run-length encoded 32-bit TGA. TgaFile emits the header and passes each row
 * to AddRow, which splits it into repeat and literal packets. OptimizedForRle is an optional,
 * lossy step before that, which lengthens the runs.
 */
#include "tools/sample_content/formats/image_file.h"

#include <algorithm>
#include <cstdlib>

namespace sample {

namespace {

// A packet's header byte keeps the count less 1 in seven bits.
constexpr int kLongestRun = 128;

void AddPixel(eng::ByteWriter& out, const eng::Pixel& pixel) {
    out.add(pixel.b).add(pixel.g).add(pixel.r).add(pixel.a);
}

// The row A A A B C becomes 0x82 A, then 0x01 B C. A literal packet stops before a pixel that
// starts a run.
void AddRow(eng::ByteWriter& out, const eng::Pixel* row, int width) {
    const auto equalFrom = [&](int x) {
        int end = x + 1;
        while (end < width && end - x < kLongestRun && row[end] == row[x]) ++end;
        return end - x;
    };
    for (int x = 0; x < width;) {
        if (const int run = equalFrom(x); run > 1) {
            out.add(static_cast<std::uint8_t>(0x80 | (run - 1)));
            AddPixel(out, row[x]);
            x += run;
            continue;
        }
        int end = x + 1;
        while (end < width && end - x < kLongestRun && equalFrom(end) == 1) ++end;
        out.add(static_cast<std::uint8_t>(end - x - 1));
        for (; x < end; ++x) AddPixel(out, row[x]);
    }
}

/// Alpha controls the cutout, so it is left unchanged.
bool NearlyEqual(const eng::Pixel& a, const eng::Pixel& b) {
    const auto near = [](int x, int y) { return std::abs(x - y) <= 2; };
    return a.a == b.a && near(a.r, b.r) && near(a.g, b.g) && near(a.b, b.b);
}

} // namespace

eng::Bitmap OptimizedForRle(eng::Bitmap image) {
    for (int y = 0; y < image.height; ++y) {
        for (int x = 1; x < image.width; ++x) {
            // Compares with the left pixel as already changed, so errors don't add up: 10 11 12 13
            // 14 becomes 10 10 10 13 13.
            if (NearlyEqual(image.at(x, y), image.at(x - 1, y))) image.at(x, y) = image.at(x - 1, y);
        }
    }
    return image;
}

eng::Bytes TgaFile(const eng::Bitmap& image) {
    eng::ByteWriter out;
    out.add(std::uint8_t{0}).add(std::uint8_t{0}).add(std::uint8_t{10}).zeros(9);
    out.add(static_cast<std::uint16_t>(image.width)).add(static_cast<std::uint16_t>(image.height));
    // 32 bits per pixel; 0x28 means 8 alpha bits and top row first, which is why the loop starts
    // at the bitmap's last row.
    out.add(std::uint8_t{32}).add(std::uint8_t{0x28});
    for (int y = image.height - 1; y >= 0; --y) AddRow(out, &image.at(0, y), image.width);
    return out.take();
}

} // namespace sample
