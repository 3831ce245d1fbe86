/*
 * Maps an image's base name to a resource path and loads it as a cached sprite, optionally with
 * borders for slicing. The name's prefix alone chooses the folder; whether the art exists shows
 * only when the texture is requested, and `FirstUiArt` relies on that null result to move on to
 * its next candidate.
 */
#include "ui/sprites/ui_art.h"

#include "engine/text.h"

namespace lumivex {

std::string UiArtPath(std::string_view assetBaseName) {
    static constexpr std::pair<std::string_view, std::string_view> folders[] = {
        {"ui_v542_", "UI_v542/"}, {"ui_v540_", "UI_v540/"}, {"ui_v533_", "UI_v533/"},
        {"ui_v532_", "UI_v532/"}, {"ui_v513_", "UI_v513/"}, {"lxlegends_", "UI_v513/"},
        {"ui_v512_", "UI_v512/"}, {"ui_v511_", "UI_v511/"}, {"ui_v510_", "UI_v510/"}};
    std::string path(kUiArtFolder);
    // No prefix here begins another, so their order doesn't matter. Matching ignores case, but the
    // path keeps the name as given.
    for (const auto& [prefix, folder] : folders) {
        if (eng::startsWithCaseless(assetBaseName, prefix)) return path.append(folder).append(assetBaseName);
    }
    return path.append("UI_v508/").append(assetBaseName);
}

SpriteRef LoadV508UiSprite(std::string_view assetBaseName, const eng::Border& border) {
    if (assetBaseName.empty()) return {};
    // The border is part of the key because it is part of the sprite: the same art with two
    // borders needs two entries.
    const std::string key = std::string(assetBaseName) + "#" + eng::shortest(border.left) + "_" +
                            eng::shortest(border.bottom) + "_" + eng::shortest(border.right) + "_" +
                            eng::shortest(border.top);
    return CachedSprite(key, [&]() -> SpriteRef {
        const std::string path = UiArtPath(assetBaseName);
        const eng::Ref<eng::Texture> texture = eng::resourceTexture(path);
        if (!texture) return {};
        texture->makeFinal(); // this art is only drawn
        // Without a border the resource's own sprite serves; otherwise a new one spans the whole
        // texture.
        if (border == eng::Border{}) return eng::resourceSprite(path);
        const eng::Rect whole(0, 0, static_cast<float>(texture->width()),
                              static_cast<float>(texture->height()));
        SpriteRef sprite = eng::Sprite::create(texture, whole, {0.5f, 0.5f}, 100, border);
        sprite->setName(assetBaseName);
        return sprite;
    });
}

SpriteRef FirstUiArt(std::initializer_list<std::string_view> assetBaseNames) {
    for (const std::string_view name : assetBaseNames) {
        if (const SpriteRef art = LoadV508UiSprite(name)) return art;
    }
    return {};
}

} // namespace lumivex
