/*
 * Turns an image file into a texture. The engine's own decoder is tried first and the DDS or TGA
 * decoder only if that yields nothing; the pixels are then optionally made opaque, checked for
 * cutouts, downscaled and uploaded. The result of the check is stored on the texture, where
 * `HasExplicitAlpha` reads it back.
 */
#include "content/formats/texture_decoder.h"

#include "content/formats/image_decoder.h"

#include <algorithm>
#include <utility>

namespace lumivex {

namespace {

constexpr std::size_t kShortestFile = 18;

/// Samples about 16,000 pixels: an image has cutouts if some are clearly transparent and some are not.
bool UsesAlpha(const eng::Bitmap& image) {
    // A 1024 x 1024 image has 1,048,576 pixels and gives a step of 64; small images are checked in
    // full.
    const std::size_t step = std::max<std::size_t>(1, image.pixels.size() / 16'384);
    int lowest = 255, highest = 0, faint = 0, visible = 0;
    for (std::size_t i = 0; i < image.pixels.size(); i += step) {
        const int alpha = image.pixels[i].a;
        lowest = std::min(lowest, alpha);
        highest = std::max(highest, alpha);
        faint += alpha <= 179;
        visible += alpha >= 48;
    }
    // A uniform alpha of 150 fails here, because there is no spread between lowest and highest.
    return lowest < 200 && lowest + 25 < highest && faint >= 2 && visible >= 1;
}

} // namespace

eng::Ref<eng::Texture> DecodeToTexture(eng::ByteView file, std::string_view nameHint,
                                       const TextureOptions& options) {
    if (file.size() < kShortestFile) return {};
    eng::Bitmap image = eng::decodeBitmap(file);
    if (image.empty()) image = IsDds(file) ? TryDecodeDds(file) : TryDecodeTga(file);
    if (image.empty()) return {};
    if (options.forceOpaqueAlpha) {
        for (eng::Pixel& pixel : image.pixels) pixel.a = 255;
    }
    // Has to run before the image is moved into `Downscale`.
    const bool usesAlpha = !options.forceOpaqueAlpha && UsesAlpha(image);
    auto texture = eng::Texture::create(Downscale(std::move(image), options.maxDim), options.mipChain,
                                        nameHint.empty() ? "PdeTex" : nameHint);
    if (texture) texture->setExplicitAlpha(usesAlpha);
    return texture;
}

bool HasExplicitAlpha(const eng::Texture* texture) { return texture && texture->explicitAlpha(); }

} // namespace lumivex
