#pragma once

#include "content/formats/texture_decoder.h"
#include "engine/texture.h"

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace lumivex {

class ArchiveStore;

/// Textures and sprites of the archives, created once and shared.
///
/// Paths are archive paths with their extension, such as "ui/skinf/skin_rank_1st.tga"; case, "\" and a
/// leading "/" don't matter. Each call returns null for a missing or unreadable image; failures are not
/// cached.
class SpriteLibrary {
public:
    explicit SpriteLibrary(const ArchiveStore& archives) : _archives(archives) {}

    /// `options` are part of the cache key: a different size gives a different texture. Its pixels can be
    /// read unless it has mip levels or a sprite has been cut from it.
    eng::Ref<eng::Texture> LoadTexture(std::string_view path, const TextureOptions& options = {});
    /// Sharpens or softens everything loaded so far for a quality tier.
    void ApplyRuntimeTextureQuality(int tier);
    /// Raw pixels for compositing, from DDS and TGA files only; empty if there is no such file.
    eng::Bitmap LoadRawPixels(std::string_view path, int maxDim = 0) const;

    // Sprites fall back on the built-in images below "CustomIcons/".

    eng::Ref<eng::Sprite> LoadUiSprite(std::string_view path, const eng::Border& sliceBorder = {});
    /// Cropped to its visible pixels and a margin.
    eng::Ref<eng::Sprite> LoadTrimmedUiSprite(std::string_view path, int padPx = 0);
    /// Without the dark or empty bars around the artwork.
    eng::Ref<eng::Sprite> LoadMapPreviewArtworkSprite(std::string_view path);
    /// One of several equally wide glyphs in a row.
    eng::Ref<eng::Sprite> LoadSlicedDigitSprite(std::string_view sheetPath, int index, int count);

    // Sprites created elsewhere (icons, thumbnails, portraits) are cached here under their own keys.

    eng::Ref<eng::Sprite> FindSprite(std::string_view key) const;
    void KeepSprite(std::string_view key, eng::Sprite* sprite);

    /// Called when the content store flushes its other caches. Textures that are still referenced stay alive.
    void FlushCaches();
    /// Changes with every flush, so that a holder of sprites knows when to load them again.
    int Generation() const { return _generation; }
    /// The current version of a sprite that was loaded from the archives, however long ago. Any other sprite,
    /// and one whose image is gone, is returned as it is.
    eng::Ref<eng::Sprite> Reloaded(eng::Sprite* sprite);
    /// Destroys the textures of maps no longer in use, except those under `kept`.
    void DestroyTexturesBelow(std::string_view folder, std::string_view kept = {});

private:
    /// A whole built-in sprite, or an image to cut one from.
    struct Source {
        eng::Ref<eng::Sprite> sprite;
        eng::Ref<eng::Texture> image;
        bool builtIn = false;

        /// Cuts the sprite and releases the pixels, unless other code may still read them.
        eng::Ref<eng::Sprite> Cut(const eng::Rect& rect, const eng::Border& border = {}) const;
    };
    Source SourceOf(const std::string& cleanPath, bool acceptSprite = true);
    /// The pixels of a source image; they are decoded again if the texture has released them.
    eng::Bitmap PixelsOf(const std::string& cleanPath, const eng::Texture& image) const;
    using Loader = std::function<eng::Ref<eng::Sprite>()>;
    void KeepLoaded(std::string_view key, eng::Sprite* sprite, Loader loadAgain);

    const ArchiveStore& _archives;
    std::unordered_map<std::string, eng::Ref<eng::Texture>> _texCache;
    std::unordered_map<std::string, eng::Ref<eng::Sprite>> _spriteCache;
    std::unordered_map<int, Loader> _loaderBySpriteId; ///< survives flushes
    int _generation = 0;
};

} // namespace lumivex
