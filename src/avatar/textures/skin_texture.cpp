/*
 * Paints a hero's skin and clothes into a single texture. BuildBodyAndHeadSkinTexture settles the
 * skin and the layers first, because the cache key is derived from them, and only decodes art if
 * no key matches. EffectiveLayers decides what is worn and in which order, Tinted loads each
 * piece, and PaintOver stacks them on the skin. SerializeLayers reduces an appearance to text,
 * both for the digest in the key and for comparing a card with the stored ones.
 */
#include "avatar/textures/skin_texture.h"

#include "avatar/art_folder.h"
#include "avatar/cards/custom_appearance.h"
#include "avatar/textures/composited_textures.h"
#include "avatar/textures/tinting.h"
#include "content/archive_store.h"
#include "content/catalogs/card_catalog.h"
#include "content/data_manager.h"
#include "engine/preload.h"
#include "settings/player_settings.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <iterator>
#include <utility>

namespace lumivex {

namespace {

// The canvas colour when the skin art is missing or has another size.
constexpr eng::Pixel kPlainSkin{204, 168, 148, 255};

bool IsDecal(const AvatarPartSpec& layer) { return eng::startsWithCaseless(layer.Name, "decal/"); }

/// The skin's own art, else that of the base model.
std::string SkinPath(std::string_view token) {
    const std::string own = AvatarArt("skin/tex_", token, "_c.dds");
    return LumivexDataManager::Instance()->Archives().HasPdeEntry(own)
               ? own
               : AvatarArt("basemodel/tex_", token, "_c.dds");
}

/// "trousers/x" is in that folder; without a folder it is outerwear.
std::string LayerPath(const std::string& name) {
    const std::size_t cut = name.find('/');
    // A slash at the very start doesn't count as a folder: "/x" is treated as outerwear named
    // "/x".
    const bool hasFolder = cut != std::string::npos && cut > 0;
    const std::string folder = hasFolder ? name.substr(0, cut) : "outerwear",
                      token = hasFolder ? name.substr(cut + 1) : name;
    return eng::equalCaseless(folder, "decal") ? AvatarArt("decal/tex_", token, "_c.dds")
                                               : AvatarArt("dress/", folder, "/tex_", token, "_c.dds");
}

eng::Bitmap Tinted(const std::string& path, const AvatarPartSpec& spec, int size) {
    return DecodeAndTintPixels(path, MaskPathOf(path), spec, size, TintMode::Body);
}

void PaintOver(eng::Bitmap& target, const eng::Bitmap& layer) {
    const auto over = [](eng::Pixel& below, const eng::Pixel& above) {
        if (above.a == 0) return;
        const auto mix = [&](int over, int under) {
            // Alpha of 252 or more counts as opaque. Otherwise 200 over 100 with alpha 128 gives
            // (25600 + 12700) / 255 = 150.
            return static_cast<std::uint8_t>(
                above.a >= 252 ? over : (over * above.a + under * (255 - above.a)) / 255);
        };
        below = {mix(above.r, below.r), mix(above.g, below.g), mix(above.b, below.b), 255};
    };
    if (layer.empty()) return;
    // Whole blocks need equal sizes and a width divisible by the block, else the last block would
    // run past the end of the pixels.
    if (layer.width == target.width && layer.height == target.height && layer.width % kPixelBlock == 0) {
        for (std::size_t i = 0; i < layer.pixels.size(); i += kPixelBlock) {
            const eng::Pixel* const from = &layer.pixels[i];
            // Most of a clothing layer is empty.
            if (from->a == 0 && IsFlatBlock(from)) continue;
            for (int k = 0; k < kPixelBlock; ++k) over(target.pixels[i + k], from[k]);
        }
        return;
    }
    // Picks the nearest source column for each target column, once for all rows. From 512 to 1024,
    // column 1023 reads 511, so the index stays inside the layer.
    std::vector<int> columns(static_cast<std::size_t>(target.width));
    for (int x = 0; x < target.width; ++x)
        columns[static_cast<std::size_t>(x)] = x * layer.width / target.width;
    for (int y = 0; y < target.height; ++y) {
        const eng::Pixel* from = &layer.at(0, y * layer.height / target.height);
        eng::Pixel* to = &target.at(0, y);
        for (const int column : columns) over(*to++, from[column]);
    }
}

std::vector<AvatarPartSpec> EffectiveLayers(const AvatarCardDefinition& card, bool includeDress,
                                            const CustomAvatarDiyProfile* diy,
                                            const std::optional<eng::Color>& dye) {
    std::vector<AvatarPartSpec> layers;
    std::ranges::copy_if(card.DressLayers, std::back_inserter(layers),
                         [](const AvatarPartSpec& layer) { return bool(layer); });
    if (diy) ReplaceDressLayers(layers, *diy, dye);
    // Without the dress only decals remain. This comes after the DIY replacement, so that it also
    // filters the layers from there.
    if (!includeDress) std::erase_if(layers, std::not_fn(IsDecal));
    if (dye) {
        for (AvatarPartSpec& layer : layers) {
            layer.C1 = *dye;
            layer.ColorCount = std::max(layer.ColorCount, 1);
        }
    }
    // A lower Order is painted earlier and ends up underneath. The sort must be stable so that
    // layers of equal Order keep their sequence and the key stays the same.
    std::stable_sort(layers.begin(), layers.end(),
                     [](const AvatarPartSpec& a, const AvatarPartSpec& b) { return a.Order < b.Order; });
    return layers;
}

// Copies only the skin and the layers into an otherwise default card, so differences in number or
// revision don't show in the text.
std::string SerializeLayers(const AvatarPartSpec& skin, std::vector<AvatarPartSpec> layers) {
    AvatarCardDefinition seen;
    seen.Skin = skin;
    seen.DressLayers = std::move(layers);
    return eng::toJson(seen);
}

/// Whether it looks like a stored card of that number. Cards of other players may carry an official number
/// with arbitrary contents.
bool MatchesStoredCard(const AvatarCardDefinition& card) {
    const CardCatalog& cards = LumivexDataManager::Instance()->Cards();
    // Several stored cards can have the same number, so all are searched and one match is enough.
    std::vector<AvatarCardRef> stored = cards.AvatarCards;
    for (const auto& genders : cards.OfficialClassPresetCards) {
        for (const auto& forms : genders) stored.insert(stored.end(), forms.begin(), forms.end());
    }
    return std::any_of(stored.begin(), stored.end(), [&](const AvatarCardRef& other) {
        if (!other || other->Sid != card.Sid) return false;
        // The stored object itself matches without the cost of serializing both cards.
        return other.get() == &card || SerializeLayers(other->Skin, other->DressLayers) ==
                                           SerializeLayers(card.Skin, card.DressLayers);
    });
}

} // namespace

eng::Ref<eng::Texture> BuildBodyAndHeadSkinTexture(const AvatarCardDefinition& card, bool includeDress,
                                                   const CustomAvatarDiyProfile* diy,
                                                   const std::optional<eng::Color>& customDye) {
    AvatarPartSpec skin = card.Skin;
    if (const DiyPartChannelConfig* chosen = ChosenPart(diy, AvatarPart::Skin)) {
        skin = MakeSpecFromDiy(*chosen);
        skin.ColorCount = chosen->ColorCount;
    }
    const std::vector<AvatarPartSpec> layers = EffectiveLayers(card, includeDress, diy, customDye);

    std::string key = fmt::format("card_{}_{}", card.Sid, includeDress ? "body" : "head");
    if (diy || customDye || card.EditRevision != 0 || skin) {
        // Combines both revisions: DIY 7 and card 2 give 2007. DIY 1007 and card 1 give the same
        // number, but the digest added below still separates different looks.
        const std::int64_t revision = (diy ? diy->Revision : 0) + card.EditRevision * std::int64_t{1000};
        key += fmt::format("_diy{}_{}_{}", revision, customDye ? ColorKey(*customDye) : "",
                           skin ? skin.Name + "_" + ColorKey(skin.C1) : "defskin");
    }
    // Heroes of one room share card numbers and revisions but not clothes.
    if (diy || customDye || card.EditRevision != 0 || card.IsCustomDiyCard || !MatchesStoredCard(card))
        key += AppearanceDigest(SerializeLayers(skin, layers));
    const int size = LumivexSettings::Instance().GraphicsQuality < 3 ? 512 : 1024;
    // The size is part of the key, so a change of the quality setting doesn't return a texture of
    // the old size.
    const std::string sized = fmt::format("{}_{}", key, size);
    if (const auto known = CompositedCache().Find(sized)) return known;

    // Many cards have the same face.
    const std::string bare = fmt::format("bare_{}", size) + AppearanceDigest(SerializeLayers(skin, {}));
    // Without layers the result depends only on skin and size, so any card may reuse it. Storing
    // it under this card's key too lets the next call return earlier.
    if (layers.empty()) {
        if (const auto known = CompositedCache().Find(bare)) {
            CompositedCache().Keep(sized, known);
            return known;
        }
    }
    eng::Bitmap image = Tinted(SkinPath(skin ? skin.Name : "onecolor_skin"), skin, size);
    // Makes the skin opaque, even where no layer will cover it. It must precede the resize,
    // because PaintOver skips pixels with zero alpha.
    for (eng::Pixel& pixel : image.pixels) pixel.a = 255;
    if (image.width != size || image.height != size) {
        // Moves the art out and puts a plain canvas of the right size in its place. PaintOver then
        // scales the art onto it, or leaves the plain colour if the art is empty.
        const eng::Bitmap base = std::exchange(image, eng::Bitmap(size, size, kPlainSkin));
        PaintOver(image, base);
    }
    for (const AvatarPartSpec& layer : layers) PaintOver(image, Tinted(LayerPath(layer.Name), layer, size));

    // Takes over the image's pixels, so all painting must be done by now.
    const auto texture = eng::Texture::create(std::move(image), true, key);
    ApplyUltraSharpSampling(texture, true);
    texture->makeFinal();
    // This frees the pixels for the next skin: a match composes dozens before it draws any.
    eng::uploadToGpu(texture.get());
    CompositedCache().Keep(sized, texture);
    // Only a skin without layers may be stored here; a dressed one would show its clothes on other
    // cards.
    if (layers.empty()) CompositedCache().Keep(bare, texture);
    return texture;
}

} // namespace lumivex
