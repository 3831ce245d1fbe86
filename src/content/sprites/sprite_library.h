#pragma once

#include "content/formats/texture_decoder.h"
#include "engine/texture.h"

#include <string>
#include <string_view>
#include <unordered_map>

namespace lumivex {

class ArchiveStore;

/// Textures and sprites of the archives, made once and shared.
///
/// Paths are archive paths with their ending, such as "ui/skinf/skin_rank_1st.tga"; case, "\" and a leading
/// "/" don't matter. Each call gives none for a missing or unreadable picture; nothing is remembered then.
class SpriteLibrary {
public:
    explicit SpriteLibrary(const ArchiveStore& archives) : _archives(archives) {}

    /// `options` are part of its identity: another size is another texture.
    eng::Ref<eng::Texture> LoadTexture(std::string_view path, const TextureOptions& options = {});
    /// Sharpens or softens everything loaded so far for a quality tier.
    void ApplyRuntimeTextureQuality(int tier);
    /// Pixels to compose other pictures from, of DDS and TGA files only; empty without one.
    eng::Picture LoadRawPixels(std::string_view path, int maxDim = 0) const;

    // Sprites fall back on the built-in pictures below "CustomIcons/".

    eng::Ref<eng::Sprite> LoadUiSprite(std::string_view path, const eng::Border& sliceBorder = {});
    /// Cut to its visible pixels and a margin.
    eng::Ref<eng::Sprite> LoadTrimmedUiSprite(std::string_view path, int padPx = 0);
    /// Without the dark or empty bars around the artwork.
    eng::Ref<eng::Sprite> LoadMapPreviewArtworkSprite(std::string_view path);
    /// One of several equally wide glyphs in a row.
    eng::Ref<eng::Sprite> LoadSlicedDigitSprite(std::string_view sheetPath, int index, int count);

    // Sprites that others made (icons, thumbnails, portraits) live here under keys of their own.

    eng::Ref<eng::Sprite> FindSprite(std::string_view key) const;
    void KeepSprite(std::string_view key, eng::Sprite* sprite);

    /// With the content store's other caches. Whoever still holds a texture keeps it.
    void FlushCaches();
    /// Ends the textures of maps that are left, except those below `kept`.
    void DestroyTexturesBelow(std::string_view folder, std::string_view kept = {});

private:
    /// A whole built-in sprite, or a picture to cut one from.
    struct Source {
        eng::Ref<eng::Sprite> sprite;
        eng::Ref<eng::Texture> picture;
    };
    Source SourceOf(const std::string& cleanPath, bool spriteServes = true);

    const ArchiveStore& _archives;
    std::unordered_map<std::string, eng::Ref<eng::Texture>> _texCache;
    std::unordered_map<std::string, eng::Ref<eng::Sprite>> _spriteCache;
};

} // namespace lumivex
