/*
 * Builds image objects for the interface. The cover images put a raw image and an
 * `AspectCoverRawImageFitter` on one object: the sprite's place in its texture becomes the
 * fitter's base region, and the fitter then crops that to the shape of the area. The rarity well
 * and the swatch are ordinary sprites and need no fitter.
 */
#include "ui/widgets/art_views.h"

#include "ui/sprites/item_slots.h"
#include "ui/widgets/aspect_cover_fitter.h"
#include "ui/widgets/widget_factory.h"

#include <algorithm>

namespace lumivex {
namespace {

/// The sprite's normalized region in its texture; `cropBottom` crops that fraction from the bottom.
eng::Rect TextureRectOf(const eng::Sprite& sprite, float cropBottom) {
    // The origin is at the bottom, so cropping raises `y` as well as reducing the height. A 512 x
    // 256 sprite at the origin of a 1024 x 512 texture, cropped by 0.25, gives y = 64 / 512 =
    // 0.125 and height = 192 / 512 = 0.375.
    const eng::Ref<eng::Texture> texture = sprite.texture();
    const eng::Rect& rect = sprite.rect();
    const auto w = static_cast<float>(std::max(texture->width(), 1));
    const auto h = static_cast<float>(std::max(texture->height(), 1));
    return {rect.x / w, (rect.y + rect.height * cropBottom) / h, rect.width / w,
            rect.height * (1 - cropBottom) / h};
}

eng::Ref<eng::RawImage> AddCoverImage(std::string_view name, eng::Object* parent, const eng::Sprite& sprite,
                                      const eng::Color& tint, float expectedTargetAspect, float cropBottom) {
    const eng::Ref<eng::Object> object = CreateFullscreenPanel(name, parent);
    const eng::Ref<eng::RawImage> image = object->add<eng::RawImage>(sprite.texture().get(), tint);
    image->setTouchTarget(false);
    const eng::Ref<AspectCoverRawImageFitter> fitter = object->add<AspectCoverRawImageFitter>();
    fitter->BaseUv = TextureRectOf(sprite, cropBottom);
    // This has to be the aspect after cropping, to agree with `BaseUv`; with the full height the
    // image would be stretched. All three fields must be set before `ApplyFitNow` reads them.
    fitter->SrcAspect = sprite.rect().width / std::max(sprite.rect().height * (1 - cropBottom), 1.0f);
    fitter->ExpectedTargetAspect = expectedTargetAspect;
    fitter->ApplyFitNow();
    return image;
}

} // namespace

eng::Ref<eng::RawImage> CreateAspectCoverRawImage(std::string_view name, eng::Object* parent,
                                                  const eng::Sprite* spr, const eng::Color& tint,
                                                  float expectedTargetAspect) {
    if (!spr || !spr->texture()) return nullptr;
    return AddCoverImage(name, parent, *spr, tint, expectedTargetAspect, 0);
}

eng::Ref<eng::Object> CreateV511CleanUncoveredMapArt(std::string_view name, eng::Object* parent,
                                                     const eng::Sprite* artSpr, const Anchors& at,
                                                     bool trimBakedBottomBar) {
    constexpr float kCaptionBar = 0.245f, kPreviewHeight = 300, kPreviewAspect = 1.45f,
                    kDefaultAspect = 2.25f;
    const eng::Ref<eng::Object> area = CreateFullscreenPanel(name, parent);
    SetAnchors(area->rectangle(), at);
    area->add<eng::RectangleMask>();
    // The area already exists here, so callers get an object to place things in even without art.
    if (!artSpr || !artSpr->texture()) return area;
    const eng::Rect& rect = artSpr->rect();
    // The size tells previews apart: 400 x 200 passes with an aspect of 2 and loses its lowest
    // 24.5% when trimming is requested, while 1024 x 512 is too tall and stays whole.
    const bool preview =
        rect.height <= kPreviewHeight && rect.width / std::max(rect.height, 1.0f) >= kPreviewAspect;
    AddCoverImage("MapPureSceneryRaw", area, *artSpr, kWhite, kDefaultAspect,
                  trimBakedBottomBar && preview ? kCaptionBar : 0);
    return area;
}

eng::Ref<eng::Image> CreateAuthenticRarityIconWell(std::string_view name, eng::Object* parent, int grade,
                                                   const Anchors& at, eng::Ref<eng::Image>& iconImg) {
    // Grades outside 2 to 5 use the nearest slot: 0 looks like 2, and 7 like 5.
    const eng::Ref<eng::Image> well =
        CreateSprite(name, parent, GetHarmonizedBattlefieldRaritySlotSprite(std::clamp(grade, 2, 5), false));
    SetAnchors(well, at);
    iconImg = CreateImage("Icon", &well->object(), kWhite);
    SetAnchors(iconImg, {0.09f, 0.11f, 0.91f, 0.91f});
    iconImg->setKeepsAspect(true);
    iconImg->setTouchTarget(false);
    return well;
}

SpriteRef GetNeutralWhiteRoundedSwatchSprite() {
    return CachedSprite("v540_neutral_white_swatch", [] {
        // 23.5 is the middle of the pixel indices 0 to 47, which keeps the shape symmetric.
        const RoundBox box{23.5f, 23.5f, 13.5f, 13.5f, 9};
        const auto pixel = [&](int x, int y) {
            const float distance = box(static_cast<float>(x), static_cast<float>(y));
            // A soft edge less than one pixel wide: full up to a distance of about 0.06, 0.54 at
            // 0.4 and gone at 0.8.
            return kWhite.withAlpha(clamp01((0.8f - distance) * 1.35f));
        };
        return CutSprite(DrawBitmap(48, 48, pixel), "v540_neutral_white_swatch",
                         {.border = {10, 10, 10, 10}});
    });
}

} // namespace lumivex
