/*
 * Turns archive paths into textures and sprites that are created once and then shared. A sprite
 * request first normalises its path, builds a key from the path and every parameter that shapes
 * the result, and looks in the sprite cache. On a miss, `SourceOf` finds an image or a ready
 * sprite, a rectangle is chosen, and `Cut` makes the sprite. `KeepLoaded` then stores it with a
 * function that can repeat the request, which is how `Reloaded` replaces a sprite after a flush.
 * Pixels have to be measured before `Cut`, because cutting from an archive texture releases them.
 */
#include "content/sprites/sprite_library.h"

#include "content/archive_store.h"
#include "content/catalogs/name_parts.h"
#include "content/formats/image_decoder.h"
#include "engine/display.h"
#include "engine/text.h"
#include "settings/player_settings.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace lumivex {

namespace {

// Shared by `SourceOf` and `PixelsOf`, so that pixels decoded a second time have the same size as
// the texture. With different limits, a rectangle measured on one would not fit the other.
constexpr TextureOptions kSpriteSource{.maxDim = 512};

// A negative bias picks a more detailed mip level, so higher tiers look sharper. Tiers up to 2 get
// no bias.
float MipBias(int tier) { return tier >= 4 ? -0.45f : tier == 3 ? -0.25f : 0; }

// Interface images are clamped, so filtering at an edge doesn't blend in the opposite edge. Other
// textures may tile and therefore repeat.
void SetFiltering(eng::Texture& texture, bool forInterface, bool mipChain) {
    const int quality = LumivexSettings::Instance().GraphicsQuality;
    if (forInterface) {
        texture.setWrap(eng::Wrap::Clamp);
        texture.setFilter(eng::Filter::Bilinear);
        texture.setAnisotropy(quality < 3 ? 4 : 16);
        return;
    }
    texture.setWrap(eng::Wrap::Repeat);
    // Trilinear filtering blends between mip levels, so it is chosen only for a texture that has
    // them.
    texture.setFilter(mipChain && quality > 1 ? eng::Filter::Trilinear : eng::Filter::Bilinear);
    texture.setAnisotropy(quality < 1 ? 1 : quality < 3 ? 4 : 16);
    if (mipChain) texture.setMipBias(MipBias(quality));
}

eng::Rect FullRect(const eng::Texture& texture) {
    return {0, 0, static_cast<float>(texture.width()), static_cast<float>(texture.height())};
}

eng::Rect RectOf(int left, int bottom, int width, int height) {
    return {static_cast<float>(left), static_cast<float>(bottom), static_cast<float>(width),
            static_cast<float>(height)};
}

/// The visible bounds of the image, plus a margin.
eng::Rect VisiblePart(const eng::Texture& texture, const eng::Bitmap& image, int padPx) {
    // The bounds start inside out, so the first visible pixel sets all four. If there is none,
    // `right` stays -1, which is the test for an empty or fully transparent image below.
    int left = image.width, bottom = image.height, right = -1, top = -1;
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) {
            // Alpha below 13 of 255, about 5 percent, counts as invisible, so a faint haze doesn't
            // widen the bounds.
            if (image.at(x, y).a < 13) continue;
            left = std::min(left, x);
            right = std::max(right, x);
            bottom = std::min(bottom, y);
            // Rows are visited in rising order, so the latest visible row is also the highest and
            // needs no `max`.
            top = y;
        }
    }
    if (right < 0) return FullRect(texture);
    left = std::max(0, left - padPx);
    bottom = std::max(0, bottom - padPx);
    // `right` and `top` are inclusive, hence the + 1. In an image 64 wide with visible columns 10
    // to 20 and a margin of 2, `left` becomes 8 and the width is 23 - 8 = 15, which is 11 visible
    // columns and two margins.
    return RectOf(left, bottom, std::min(image.width, right + padPx + 1) - left,
                  std::min(image.height, top + padPx + 1) - bottom);
}

// Nearly transparent or nearly black. One channel above 8 is enough to make an opaque pixel count
// as artwork.
bool IsPadPixel(const eng::Pixel& p) { return p.a < 15 || (p.r <= 8 && p.g <= 8 && p.b <= 8); }

/// Map artwork without its bars. Every fourth pixel of a row or column is sampled.
eng::Rect ArtworkPart(const eng::Texture& texture, const eng::Bitmap& image) {
    // `PixelsOf` returns an empty bitmap when it can't get the pixels; the image is then used
    // whole.
    if (image.empty()) return FullRect(texture);
    // A few stray bright pixels don't make a row artwork. At a width of 512, 128 pixels are
    // sampled and more than 8 must be artwork; below a width of 64 a single one is enough.
    const auto rowHasArt = [&](int y) {
        int seen = 0;
        for (int x = 0; x < image.width; x += 4) seen += !IsPadPixel(image.at(x, y));
        return seen > image.width / 64;
    };
    // Both scans stop while one row is left, so `top` never falls below `bottom`, even if the
    // whole image is dark.
    int bottom = 0, top = image.height - 1;
    while (bottom < image.height - 1 && !rowHasArt(bottom)) ++bottom;
    while (top > bottom && !rowHasArt(top)) --top;
    // Only the rows kept above are sampled, so the bars over and under the artwork don't count
    // against a column.
    const auto columnHasArt = [&](int x) {
        int seen = 0;
        for (int y = bottom; y <= top; y += 4) seen += !IsPadPixel(image.at(x, y));
        return seen > (top - bottom + 1) / 64;
    };
    int left = 0, right = image.width - 1;
    while (left < image.width - 1 && !columnHasArt(left)) ++left;
    while (right > left && !columnHasArt(right)) --right;
    // Artwork only a few pixels wide is widened, then shifted to stay inside the image.
    const int width = std::min(image.width, std::max(right - left + 1, 16));
    const int height = std::min(image.height, std::max(top - bottom + 1, 16));
    // For a dark image 100 pixels high, the scans leave only row 99. The height grows to 16 and
    // the bottom moves to min(99, 84) = 84.
    return RectOf(std::min(left, image.width - width), std::min(bottom, image.height - height), width,
                  height);
}

} // namespace

eng::Ref<eng::Texture> SpriteLibrary::LoadTexture(std::string_view path, const TextureOptions& options) {
    const std::string clean = NormalName(path);
    if (clean.empty()) return {};
    // The path has to stay at the front of the key, because `DestroyTexturesBelow` selects entries
    // by how their keys begin.
    const std::string key = fmt::format("{}@{}_{}_{}", clean, options.maxDim, options.mipChain ? 1 : 0,
                                        options.forceOpaqueAlpha ? 1 : 0);
    if (const auto known = _texCache.find(key); known != _texCache.end() && known->second)
        return known->second;
    const auto bytes = _archives.LoadRawUnpacked(clean, true);
    if (!bytes) return {};
    auto texture = DecodeToTexture(*bytes, WithoutExtension(FileName(clean)), options);
    if (!texture) return {};
    SetFiltering(*texture, clean.starts_with("ui/"), options.mipChain);
    // Textures without mips stay readable here, so that `PixelsOf` can measure them before a
    // sprite is cut.
    if (options.mipChain) texture->makeFinal();
    _texCache.insert_or_assign(key, texture);
    return texture;
}

// Sets the engine-wide values, then goes through the cached textures, since each carries its own
// filter settings. Textures loaded later get theirs from `SetFiltering`, which reads the player's
// setting and not `tier`.
void SpriteLibrary::ApplyRuntimeTextureQuality(int tier) {
    eng::Quality& quality = eng::quality();
    quality.anisotropy = tier >= 3   ? eng::Anisotropy::Forced
                         : tier == 2 ? eng::Anisotropy::On
                                     : eng::Anisotropy::Off;
    quality.anisotropyLevel = tier >= 3 ? 16 : tier == 2 ? 4 : 1;
    for (const auto& [key, texture] : _texCache) {
        if (!texture) continue;
        texture->setAnisotropy(quality.anisotropyLevel);
        if (texture->hasMips()) texture->setMipBias(MipBias(tier));
    }
}

// Decodes afresh at each call and leaves the caches alone, so the caller may change the result
// freely.
eng::Bitmap SpriteLibrary::LoadRawPixels(std::string_view path, int maxDim) const {
    const auto bytes = _archives.LoadRawUnpacked(path, true);
    if (!bytes) return {};
    eng::Bitmap image = IsDds(*bytes) ? TryDecodeDds(*bytes) : TryDecodeTga(*bytes);
    const int longest = std::max(image.width, image.height);
    // An empty bitmap also leaves here if a limit is given, as its longest side is 0. The division
    // below therefore never has a zero divisor.
    if (maxDim <= 0 || longest <= maxDim) return image;

    // Nearest-neighbour sampling: mask colours must not mix.
    const float fraction = static_cast<float>(maxDim) / static_cast<float>(longest);
    const auto shrink = [&](int side) {
        // Keeps a thin side from vanishing: 1024 x 2 with a limit of 128 gives 128 x 1, although 2
        // * 0.125 rounds to 0.
        return std::max(1, eng::roundEven(static_cast<float>(side) * fraction));
    };
    eng::Bitmap small(shrink(image.width), shrink(image.height));
    for (int y = 0; y < small.height; ++y) {
        for (int x = 0; x < small.width; ++x) {
            small.at(x, y) = image.at(std::min(image.width - 1, image.width * x / small.width),
                                      std::min(image.height - 1, image.height * y / small.height));
        }
    }
    return small;
}

// Tries the archives, then a built-in sprite, then a built-in texture of the same file name. Both
// references may come back null, so callers test `image` first and otherwise pass on `sprite`.
SpriteLibrary::Source SpriteLibrary::SourceOf(const std::string& cleanPath, bool acceptSprite) {
    if (auto image = LoadTexture(cleanPath, kSpriteSource)) return {.image = image};
    const std::string stem(WithoutExtension(FileName(cleanPath)));
    if (stem.empty()) return {};
    const std::string builtIn = "CustomIcons/" + stem;
    if (acceptSprite) {
        if (auto sprite = eng::resourceSprite(builtIn)) return {.sprite = sprite};
    }
    // The mark stops `Cut` from releasing the pixels of a resource that this class doesn't own
    // alone.
    return {.image = eng::resourceTexture(builtIn), .builtIn = true};
}

// Needs a non-null `image`.
eng::Ref<eng::Sprite> SpriteLibrary::Source::Cut(const eng::Rect& rect, const eng::Border& border) const {
    if (!builtIn) image->makeFinal();
    return eng::Sprite::create(image, rect, {0.5f, 0.5f}, 100, border);
}

// The loaders share one cached texture per path, and the first sprite cut from it releases its
// pixels. A later request with another margin or key then decodes the file again.
eng::Bitmap SpriteLibrary::PixelsOf(const std::string& cleanPath, const eng::Texture& image) const {
    if (image.readable()) return image.bitmap();
    const auto bytes = _archives.LoadRawUnpacked(cleanPath, true);
    const auto decoded = bytes ? DecodeToTexture(*bytes, {}, kSpriteSource) : nullptr;
    return decoded ? decoded->bitmap() : eng::Bitmap();
}

eng::Ref<eng::Sprite> SpriteLibrary::LoadUiSprite(std::string_view path, const eng::Border& sliceBorder) {
    const std::string clean = NormalName(path);
    if (clean.empty()) return {};
    const std::string key = fmt::format("{}#{}_{}_{}_{}", clean, sliceBorder.left, sliceBorder.bottom,
                                        sliceBorder.right, sliceBorder.top);
    if (auto known = FindSprite(key)) return known;
    // A ready-made sprite can't take on other borders, so it is accepted only when none are asked
    // for. Otherwise the built-in texture is cut.
    const Source source = SourceOf(clean, sliceBorder == eng::Border{});
    auto sprite = source.image ? source.Cut(FullRect(*source.image), sliceBorder) : source.sprite;
    // The function owns a copy of the normalised path, since the caller's `path` may be gone when
    // it runs.
    KeepLoaded(key, sprite, [this, clean, sliceBorder] { return LoadUiSprite(clean, sliceBorder); });
    return sprite;
}

eng::Ref<eng::Sprite> SpriteLibrary::LoadTrimmedUiSprite(std::string_view path, int padPx) {
    const std::string clean = NormalName(path);
    if (clean.empty()) return {};
    const std::string key = fmt::format("{}#trimmed_{}", clean, padPx);
    if (auto known = FindSprite(key)) return known;
    const Source source = SourceOf(clean);
    auto sprite = source.sprite;
    // The pixels are read while the arguments are evaluated, before `Cut` releases them. A
    // ready-made sprite is returned uncropped.
    if (const auto& image = source.image)
        sprite = source.Cut(VisiblePart(*image, PixelsOf(clean, *image), padPx));
    KeepLoaded(key, sprite, [this, clean, padPx] { return LoadTrimmedUiSprite(clean, padPx); });
    return sprite;
}

eng::Ref<eng::Sprite> SpriteLibrary::LoadMapPreviewArtworkSprite(std::string_view path) {
    const std::string clean = NormalName(path);
    if (clean.empty()) return {};
    const std::string key = clean + "#map_art_v501";
    if (auto known = FindSprite(key)) return known;
    const Source source = SourceOf(clean);
    auto sprite = source.sprite;
    if (const auto& image = source.image) {
        // These images are used whole; dark edges in them are not taken for bars.
        const bool framed = clean.find("skinc_smallmap_") != std::string::npos ||
                            (image->width() == 306 && image->height() == 172);
        sprite = source.Cut(framed ? FullRect(*image) : ArtworkPart(*image, PixelsOf(clean, *image)));
    }
    KeepLoaded(key, sprite, [this, clean] { return LoadMapPreviewArtworkSprite(clean); });
    return sprite;
}

eng::Ref<eng::Sprite> SpriteLibrary::LoadSlicedDigitSprite(std::string_view sheetPath, int index, int count) {
    const std::string clean = NormalName(sheetPath);
    if (clean.empty()) return {};
    // The count is at least 1, which the clamp and the division need. Clamping before the key is
    // built lets an index of 12 in a sheet of 10 share the entry of glyph 9.
    const int glyphs = std::max(1, count);
    const int glyph = std::clamp(index, 0, glyphs - 1);
    const std::string key = fmt::format("{}#g{}of{}", clean, glyph, glyphs);
    if (auto known = FindSprite(key)) return known;
    const auto sheet = LoadTexture(clean, {.maxDim = 2048});
    if (!sheet || sheet->width() < glyphs) return {};
    // May be fractional. A sheet 640 wide with 10 glyphs gives 64 each, so glyph 3 starts at 192.
    const float width = static_cast<float>(sheet->width()) / static_cast<float>(glyphs);
    const auto sprite = eng::Sprite::create(
        sheet, {width * static_cast<float>(glyph), 0, width, static_cast<float>(sheet->height())});
    KeepLoaded(key, sprite,
               [this, clean, glyph, glyphs] { return LoadSlicedDigitSprite(clean, glyph, glyphs); });
    return sprite;
}

// Keys are lowered here and in `KeepSprite`, so both must change together.
eng::Ref<eng::Sprite> SpriteLibrary::FindSprite(std::string_view key) const {
    const auto known = _spriteCache.find(eng::lower(key));
    return known == _spriteCache.end() ? nullptr : known->second;
}
void SpriteLibrary::KeepSprite(std::string_view key, eng::Sprite* sprite) {
    if (sprite) _spriteCache.insert_or_assign(eng::lower(key), sprite);
}

void SpriteLibrary::KeepLoaded(std::string_view key, eng::Sprite* sprite, Loader loadAgain) {
    KeepSprite(key, sprite);
    // `insert` keeps an existing entry, so a sprite stored under a second key retains its first
    // loader.
    if (sprite) _loaderBySpriteId.insert({sprite->id(), std::move(loadAgain)});
}

eng::Ref<eng::Sprite> SpriteLibrary::Reloaded(eng::Sprite* sprite) {
    const auto loader = sprite ? _loaderBySpriteId.find(sprite->id()) : _loaderBySpriteId.end();
    if (loader == _loaderBySpriteId.end()) return sprite;
    // The loader may insert into this same map. The running function stays put, as `unordered_map`
    // never moves its elements, but a rehash invalidates `loader`, so it must not be used after
    // the call.
    if (eng::Ref<eng::Sprite> current = loader->second()) return current;
    return sprite;
}

// The loaders are kept, so that `Reloaded` still recognises sprites handed out before the flush.
void SpriteLibrary::FlushCaches() {
    ++_generation;
    _texCache.clear();
    _spriteCache.clear();
}

void SpriteLibrary::DestroyTexturesBelow(std::string_view folder, std::string_view kept) {
    const std::string start = NormalName(folder), keptStart = NormalName(kept);
    std::erase_if(_texCache, [&](const auto& entry) {
        if (!entry.first.starts_with(start)) return false;
        // Every text starts with an empty one, so without the first test an empty `kept` would
        // spare everything.
        if (!keptStart.empty() && entry.first.starts_with(keptStart)) return false;
        // Takes effect even if others still hold the texture, unlike `FlushCaches`, which only
        // drops references.
        eng::destroy(entry.second.get());
        return true;
    });
}

} // namespace lumivex
