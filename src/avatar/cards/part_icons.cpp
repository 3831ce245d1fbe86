/*
 * Finds a small picture for an avatar part, or for the head of a class's built-in appearance. A
 * part's token is normalised and looked up among prepared icons first; failing that, an icon is
 * cut from a face texture or painted from a skin or clothing texture, and a stock icon is the last
 * resort. Icons made here are kept in the sprite library under keys built from kind and token, so
 * a later request finds them without decoding again. The preset functions choose a part and reuse
 * the same lookup.
 */
#include "avatar/cards/part_icons.h"

#include "avatar/art_folder.h"
#include "avatar/textures/face_decals.h"
#include "avatar/textures/tinting.h"
#include "content/archive_store.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "content/occupation.h"
#include "content/sprites/sprite_library.h"

#include <algorithm>

namespace lumivex {
namespace {

const std::string kIcons = "ui/avatarui/itemicons/";
constexpr int kFaceSize = 256, kThumbnailSize = 128;

/// A token as used in icon names, with and without its level of detail suffix.
struct IconName {
    std::string full, plain;

    // Lower-casing comes first so that the prefix and suffix tests match any case. "
    // Custom/Hat_LOD0 " gives full "hat_lod0" and plain "hat"; the 7 and 5 are the lengths of
    // "custom/" and "_lod0".
    explicit IconName(std::string_view token) : full(eng::lower(eng::trim(token))) {
        if (full.starts_with("custom/")) full.erase(0, 7);
        plain = full;
        if (plain.ends_with("_lod0")) plain.resize(plain.size() - 5);
    }
};

eng::Ref<eng::Sprite> PreparedIcon(SpriteLibrary& sprites, const IconName& name) {
    // Exact names come before looser ones, and the first that loads wins. For "hat_lod0" the
    // useful tries are "hat_lod0.tga", then "hat.tga", then the lobby folder; for "hat" the second
    // try adds the suffix.
    for (const std::string& path :
         {kIcons + name.full + ".tga", kIcons + name.full + "_lod0.tga", kIcons + name.plain + ".tga",
          kIcons + name.plain + "_lod0.tga", "ui/skinf/lobby/" + name.plain + ".tga"}) {
        if (auto sprite = sprites.LoadUiSprite(path)) return sprite;
    }
    return {};
}

/// The first frame of a face texture, as it is stored.
eng::Ref<eng::Sprite> FaceIcon(SpriteLibrary& sprites, const std::string& token, std::string_view folder,
                               const FaceGrid& grid) {
    // The folder is part of the key, so an eye and a mouth with the same token do not share an
    // icon.
    const std::string key = eng::format("partthumb_{0}_{1}", folder, token);
    if (auto known = sprites.FindSprite(key)) return known;
    const auto texture =
        sprites.LoadTexture(AvatarArt("head/", folder, "/tex_", token, "_c.dds"), {.maxDim = kFaceSize});
    if (!texture) return {};
    // One grid cell is the size of a frame. The rectangle starts one cell below the texture's full
    // height because y counts up from the bottom: with a height of 256 and cells 64 high, it
    // starts at 192.
    const glm::vec2 cell(texture->width() / grid.Columns, texture->height() / grid.Rows);
    auto sprite = eng::Sprite::create(texture.get(),
                                      {0, static_cast<float>(texture->height()) - cell.y, cell.x, cell.y});
    sprites.KeepSprite(key, sprite.get());
    return sprite;
}

/// The texture path of a skin or a piece of clothing; empty for parts that are meshes.
std::string PaintedPartPath(const ArchiveStore& archives, const std::string& token, AvatarPart part) {
    const auto path = [&](std::string_view folder) { return AvatarArt(folder, "/tex_", token, "_c.dds"); };
    switch (part) {
    case AvatarPart::Skin:
        // The archive is asked for the skin folder first; a token missing there is taken to be in
        // the base model folder, without a second check.
        return archives.HasPdeEntry(path("skin")) ? path("skin") : path("basemodel");
    case AvatarPart::Underwear:
    case AvatarPart::Outerwear:
        return path("dress/outerwear");
    case AvatarPart::Trousers:
        return path("dress/trousers");
    case AvatarPart::Glove:
        return path("dress/glove");
    case AvatarPart::Shoes:
        return path("dress/shoes");
    case AvatarPart::Decal:
        return path("decal");
    default:
        return {};
    }
}

// Parts without a painted texture, such as hair, give null here, and the caller then falls back to
// a stock icon.
eng::Ref<eng::Sprite> PaintedIcon(LumivexDataManager& content, const std::string& token, AvatarPart part) {
    const int partType = static_cast<int>(part);
    // The part type belongs in the key because colours are looked up by type: underwear and
    // outerwear use the same texture path but may be tinted differently.
    const std::string key = eng::format("partthumb_tex_{0}_{1}", partType, token);
    if (auto known = content.Sprites().FindSprite(key)) return known;
    const std::string path = PaintedPartPath(content.Archives(), token, part);
    if (path.empty()) return {};
    AvatarPartSpec spec;
    spec.Name = token;
    int earType = 0;
    // The template's colours are written straight into the spec used for tinting. The result is
    // not checked, so a part without a template still gets an icon, and the ear type is only there
    // to satisfy the call.
    content.Cards().TryGetPcAvatarPartTemplate(partType, token, spec.ColorCount, spec.C1, spec.C2, spec.C3,
                                               earType);
    const eng::Bitmap image =
        DecodeAndTintPixels(path, MaskPathOf(path), spec, kThumbnailSize, TintMode::Body);
    // A failed decode is not cached, so the next request tries again.
    if (image.empty()) return {};
    auto sprite = eng::Sprite::create(eng::Texture::create(image, false, key).get());
    content.Sprites().KeepSprite(key, sprite.get());
    return sprite;
}

/// The built-in appearance of a class. An out-of-range form or gender is clamped; an invalid class maps to
/// the first.
const AvatarCardDefinition* Preset(Occupation occ, int gender, int formIdx) {
    // The pointer is borrowed from the catalogue's own reference, so callers should use it at once
    // and not store it.
    LumivexDataManager* const content = LumivexDataManager::Instance();
    return content ? content->Cards()
                         .OfficialClassPresetCards[occ][static_cast<std::size_t>(std::clamp(gender, 0, 1))]
                                                  [static_cast<std::size_t>(std::clamp(formIdx, 0, 2))]
                         .get()
                   : nullptr;
}

} // namespace

// Null without a content store or a token, and otherwise only if the stock icons fail to load as
// well. The part type matters only when no prepared icon exists; an unknown type has no painted
// path and ends at the stock icon.
eng::Ref<eng::Sprite> ResolveAvatarPartIconSprite(std::string_view partToken, int partType) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content || partToken.empty()) return {};
    SpriteLibrary& sprites = content->Sprites();
    const IconName name(partToken);
    if (auto icon = PreparedIcon(sprites, name)) return icon;

    const AvatarPart part = static_cast<AvatarPart>(partType);
    eng::Ref<eng::Sprite> icon;
    // The normalised name is passed on rather than the raw token, so spellings that differ in case
    // or in the "custom/" prefix share one cached icon.
    if (part == AvatarPart::Eye)
        icon = FaceIcon(sprites, name.full, "eye", kEyeGrid);
    else if (part == AvatarPart::Mouth)
        icon = FaceIcon(sprites, name.full, "mouth", kMouthGrid);
    else if (part == AvatarPart::Nose)
        icon = FaceIcon(sprites, name.full, "nose", kNoseGrid);
    else
        icon = PaintedIcon(*content, name.full, part);
    if (!icon) icon = sprites.LoadUiSprite(kIcons + "guardman_hair_lod0.tga");
    return icon ? icon : sprites.LoadUiSprite("ui/skinf/lobby/cure.tga");
}

// Only builds the path and does not check that the file exists. The helmet's name is preferred to
// the hair's; if there is no preset or the name is empty, the class decides between two stock hair
// icons.
std::string GetDefaultPresetHeadIconPath(Occupation occ, int gender, int formIdx) {
    const AvatarCardDefinition* const preset = Preset(occ, gender, formIdx);
    const std::string head = !preset ? "" : preset->Helmet ? preset->Helmet.Name : preset->Hair.Name;
    if (!head.empty()) return kIcons + head + ".tga";
    return kIcons + (ClampOccupation(occ) != Occupation::Guardian ? "heavyman_hair_lod0.tga"
                                                                  : "guardman_hair_lod0.tga");
}

eng::Ref<eng::Sprite> GetDefaultPresetHeadIconSprite(Occupation occ, int gender, int formIdx) {
    LumivexDataManager* const content = LumivexDataManager::Instance();
    if (!content) return {};
    if (const AvatarCardDefinition* const preset = Preset(occ, gender, formIdx)) {
        // The pairs hold references into the preset, so no spec is copied. Their order is the
        // order of preference, and absent parts are skipped in the loop.
        const std::pair<AvatarPart, const AvatarPartSpec&> parts[] = {{AvatarPart::Helmet, preset->Helmet},
                                                                      {AvatarPart::Hair, preset->Hair},
                                                                      {AvatarPart::Eye, preset->Eye}};
        for (const auto& [type, part] : parts) {
            if (!part) continue;
            if (auto icon = ResolveAvatarPartIconSprite(part.Name, static_cast<int>(type))) return icon;
        }
    }
    // Reached when there is no preset, or when none of its parts gave an icon.
    auto icon = content->Sprites().LoadUiSprite(GetDefaultPresetHeadIconPath(occ, gender, formIdx));
    return icon ? icon : content->Sprites().LoadUiSprite(kIcons + "guardman_hair_lod0.tga");
}

} // namespace lumivex
