#include "tools/sample_content/paint/palette.h"
#include "tools/sample_content/groups.h"
#include "tools/sample_content/package.h"

#include "engine/space.h"

#include <array>
#include <cmath>

namespace sample {

namespace {

constexpr int kWidth = 512, kHeight = 64;

std::uint8_t Shaded(float part, float light) {
    return static_cast<std::uint8_t>(std::lround(std::min(1.0f, part * light) * 255));
}

} // namespace

eng::Color ColorOf(Tone tone) {
    /// In the order of `Tone`.
    constexpr std::array<const char*, 16> columns{"424D51", "738B95", "F2E0B8", "8A5A3A", "FCD152", "FA8A33",
                                                  "F04545", "38C7F5", "0CA7D3", "BD5CFA", "3DE07A", "80BD5C",
                                                  "C9B48F", "9E8269", "F5F7FA", "202327"};
    return *eng::parseHexColor(columns[static_cast<std::size_t>(tone)]);
}

eng::Bitmap PaletteTexture(const std::function<eng::Color(Tone)>& colorOf) {
    eng::Bitmap image(kWidth, kHeight);
    for (int x = 0; x < kWidth; ++x) {
        const eng::Color color = colorOf(static_cast<Tone>(x * 16 / kWidth));
        for (int y = 0; y < kHeight; ++y) {
            // Dark at the bottom, bright at the top, and a thin light line along the upper edge.
            const float height = static_cast<float>(y) / (kHeight - 1);
            const float light = y >= kHeight - 4 ? 1.25f : 0.7f + 0.4f * height;
            image.at(x, y) = {Shaded(color.r, light), Shaded(color.g, light), Shaded(color.b, light), 255};
        }
    }
    return image;
}

/// The palette texture that colours every model except heroes and maps.
void MakePalette(Package& package) {
    package.Image(kPalettePath, PaletteTexture([](Tone tone) { return ColorOf(tone); }));
}

} // namespace sample
